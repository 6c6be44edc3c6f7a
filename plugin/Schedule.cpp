// Every event of every simulation arrives here: it sounds at once, or waits for its place in the song.
#include "plugin/Processor.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
// Samples until the next grid point, or to the nearest one, which may lie before the event.
std::int64_t samplesToGrid(double beat, float grid, bool nearest, double quarterNotesPerSample) noexcept
{
    const double target = (nearest ? std::round(beat / grid) : std::ceil(beat / grid - 1.0e-8)) * grid;
    return std::llround((target - beat) / quarterNotesPerSample);
}

// Plays and takes out what is due; the rest keeps its order.
template <typename Entry, std::size_t capacity, typename Play>
void playDue(std::array<Entry, capacity>& entries, std::size_t& count, std::int64_t now, Play play)
{
    const auto isDue = [now](const Entry& entry) { return entry.due <= now; };
    if (std::none_of(entries.begin(), entries.begin() + count, isDue))
        return;
    std::size_t kept = 0;
    for (std::size_t i = 0; i < count; ++i)
        if (isDue(entries[i]))
            play(entries[i]);
        else
            entries[kept++] = entries[i];
    count = kept;
}
} // namespace

void Processor::schedule(const Impact& impact, bool midiOn, int offset)
{
    if (lab == Lab::waves && impact.contact >= Contact::drop && impact.contact <= Contact::cancel)
        liveWaveMonitor.pendingEvents |= (std::uint8_t) (1 << ((int) impact.contact - (int) Contact::drop));
    showEvent(staging.scheduledEvents, staging.scheduledCount, impact,
              std::clamp(std::sqrt(impact.energy) * 0.32f, 0.08f, 1.0f), -1, impact.barrier);
    changed = true;

    const bool heardOnlyAmongBodies = impact.role == collisionRole && impact.contact != Contact::sphere;
    if (!isOn(eventPlace(impact.contact)) || heardOnlyAmongBodies)
        return;
    const std::int64_t wait = samplesUntilDue(offset);
    if (wait > 0 && pendingEventCount < pendingEvents.size())
        pendingEvents[pendingEventCount++] = { impact, sampleClock + wait };
    else
        strike(impact, midiOn, offset);
}

void Processor::showEvent(Snapshot::EventRing& ring, std::uint64_t& count, const Impact& impact, float strength,
                          int note, int barrier) noexcept
{
    ++count;
    ring[count % ring.size()] = { impact.position, strength, impact.contact, count, note, impact.sector, barrier };
}

// To reach back to a grid point that has passed, everything is held for the look-ahead, also while no tempo is known.
std::int64_t Processor::samplesUntilDue(int offset) const noexcept
{
    const int held = latencyFor(quantizeMode);
    const double tempo = frameClock.quarterNotesPerSample;
    if (gridStep <= 0.0f || tempo <= 0.0)
        return held;
    const double beat = frameClock.ppqPosition + (offset - frameOffset) * tempo;
    return held + samplesToGrid(beat, gridStep, held > 0, tempo);
}

void Processor::renderQueue(bool midiOn, int offset)
{
    playDue(pendingEvents, pendingEventCount, sampleClock,
            [&](const PendingEvent& event) { strike(event.impact, midiOn, offset); });
}

void Processor::renderArpeggios(bool midiOn, int offset)
{
    playDue(arpeggios, arpeggioCount, sampleClock, [&](const ArpeggioNote& event)
    {
        if (!isOn(eventPlace(event.impact.contact)))
            return;
        startVoice(event.impact, event.note, event.velocity);
        if (midiOn && event.channel > 0)
            triggerMidi(event.note, event.velocity, event.channel, offset, 0.093f);
    });
}
} // namespace kelmo
