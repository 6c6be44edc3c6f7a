// The wind hums: a soft tone for each zone, louder the more bodies drift through it, and heard from where the zone is.
#include "plugin/Processor.h"

#include "common/Turn.h"
#include "sound/Pitch.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
constexpr float silentLevel = 1.0e-5f;

void turnOn(double& phase, double step) noexcept
{
    phase += step;
    if (phase >= fullTurn)
        phase -= fullTurn;
}

// Fuller wind brightens the tone and makes it sway faster.
float nextSample(WindPad& pad, double turnPerHertz) noexcept
{
    const double fill = pad.target;
    turnOn(pad.phase, turnPerHertz * pad.frequency);
    turnOn(pad.swayPhase, turnPerHertz * (2.8 * fill + 0.48));
    const double tone = 0.66 * std::sin(pad.phase)
                        + (0.24 * fill + 0.16) * std::sin(2.0 * pad.phase + 0.38 * std::sin(pad.swayPhase))
                        + 0.07 * fill * std::sin(3.0 * pad.phase);
    return (float) tone * pad.level * 0.13f;
}
} // namespace

void Processor::setWindTargets() noexcept
{
    std::array<float, 3> occupancy {};
    if (lab != Lab::waves && isOn(eventPlace(Contact::wind)))
        occupancy = world.windOccupancy();
    for (int zone = 0; zone < 3; ++zone)
    {
        WindPad& pad = windPads[(std::size_t) zone];
        pad.target = occupancy[(std::size_t) zone];
        if (pad.target <= 0.0f || value("windPadMix") <= 0.0f)
            continue;
        // The note of a body that enters the zone at its centre.
        const Impact entry { .position = controls.wind[(std::size_t) zone].centre, .contact = Contact::wind,
                             .step = 5 * zone, .windZone = zone };
        const int note = constrainNote(pitchFor(entry), isOn("chord"));
        pad.frequency = hertzOf(note);
    }
}

Stereo Processor::renderWindPads() noexcept
{
    const float mix = value("windPadMix");
    const auto isSilent = [](const WindPad& pad) { return pad.level < silentLevel; };
    if (mix == 0.0f && std::all_of(windPads.begin(), windPads.end(), isSilent))
        return {};

    const auto glide = (float) (27.0 / sampleRate);
    Stereo sum;
    for (std::size_t zone = 0; zone < windPads.size(); ++zone)
    {
        WindPad& pad = windPads[zone];
        const float goal = lab == Lab::waves ? 0.0f : mix * pad.target;
        pad.level += (goal - pad.level) * glide;
        if (isSilent(pad))
            continue;
        const float sample = nextSample(pad, fullTurn / sampleRate);
        const float place = std::clamp(controls.wind[zone].centre.x / 4.75f, -1.0f, 1.0f);
        sum += sidesAt(place) * sample;
    }
    return sum;
}
} // namespace kelmo
