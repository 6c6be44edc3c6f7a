// The player stirs the wave tank, drops balls into it, stills it, and puts up its two extra pickups.
#include "plugin/Processor.h"

#include "world/WaveParameters.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
bool reachesWater(WaveSphere& sphere, float gravity) noexcept
{
    // The height uses the speed from before the step, which makes the fall exact for steady
    // gravity; swapped, the two lines would take the ball too far down.
    sphere.height -= sphere.speed * stepSeconds + 0.5f * gravity * stepSeconds * stepSeconds;
    sphere.speed += gravity * stepSeconds;
    return sphere.height <= 0.0f;
}
} // namespace

void Processor::exciteWave(Vec point, float strength, int offset, int note)
{
    if (lab != Lab::waves || !waveLab.canExcite(point))
        return;
    const auto exciter = choice<Exciter>("waveSource");
    waveLab.excite(point, exciter, strength);
    const bool octaveUp = exciter == Exciter::sineBurst && note < 0;
    reportDrop(point, strength, note, octaveUp ? 12 : 0, offset);
}

void Processor::reportDrop(Vec point, float strength, int note, int step, int offset)
{
    // The sign of the strength is dropped: -2 gives a speed of 2 and an energy of 1.4.
    const float speed = std::abs(strength);
    schedule({ .position = point, .energy = 0.7f * speed, .speed = speed, .note = note, .contact = Contact::drop,
               .step = step }, isOn("midi"), offset);
}

void Processor::stepWaveSpheres(int offset)
{
    sphereClock += frameStepsPerSample;
    // Whole steps are run and the remainder is kept: at 0.4 steps per sample the third sample
    // brings the clock to 1.2, runs one step and leaves 0.2.
    for (; sphereClock >= 1.0; sphereClock -= 1.0)
        for (WaveSphere& sphere : waveSpheres)
            if (sphere.active && reachesWater(sphere, value("gravity")))
                splash(sphere, offset);
}

void Processor::splash(WaveSphere& sphere, int offset)
{
    // Cleared first, so that a ball for which no point is found disappears without a sound instead
    // of falling on.
    sphere.active = false;
    Vec point = sphere.position;
    if (!waveLab.nearestExcitation(point))
        return;
    // A speed of 5 gives 1; below 0.75 it counts as 0.15, above 10 as 2.
    const float strength = std::clamp(sphere.speed / 5.0f, 0.15f, 2.0f);
    waveLab.excite(point, Exciter::waterDrop, strength);
    reportDrop(point, strength, -1, 0, offset);
}

void Processor::clearWaveTank()
{
    cutPickups();
    waveSpheres = {};
    waveSurface = {};
    waveLab.clear();
    clearWaveFlares();
    silenceVoices();
}

void Processor::clearWaveFlares() noexcept
{
    forgetPendingSounds();
    liveWaveMonitor.restart();
    staging.struckEvents.fill({});
    staging.scheduledEvents.fill({});
    staging.struckCount = staging.scheduledCount = 0;
    ++staging.resetCount;
}

void Processor::clearPickupMix() noexcept
{
    pickupLimiterGain = 1.0f;
    pickupFilters.fill({});
}

void Processor::cutPickups() noexcept
{
    clearPickupMix();
    previousPickups = currentPickups = {};
    lastingBridge.raise();
}

void Processor::setWavePickup(int index, Vec position, bool on)
{
    if (isReplaying() || (index != 2 && index != 3))
        return;
    const int bit = 1 << index;
    // The stereo pickups are put in whatever the stored mask says, and this pickup's own bit is
    // taken out, so that on and off start from the same mask.
    const int others = ((int) storedValue("pickupMask") | WaveLab::stereoPickups) & ~bit;
    if (on)
    {
        // The place is written before the mask, so that the pickup is not switched on at its old
        // one.
        writeParameter(pickupParameters[index][0], position.x);
        writeParameter(pickupParameters[index][1], position.y);
    }
    writeParameter("pickupMask", (float) (on ? others | bit : others));
}
} // namespace kelmo
