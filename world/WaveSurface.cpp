// Finds the crests under the pickups and moves the sand of the plate.
#include "world/WaveSurface.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
// Turns the state of the tank into events, once per call of advance. Each pickup is checked for a
// crest first; then, if the plate is on with its grains, every grain slides towards a still line
// and may report that it has come to rest. Latches and cooldowns kept between calls stop one crest
// or a crowd of grains from sounding again and again.
constexpr std::int32_t settled = 10;   // steps near a still line after which a grain has come to rest

template <typename Number>
Number squared(Number value) noexcept { return value * value; }
} // namespace

void WaveSurface::scatter() noexcept
{
    // Two sequences of remainders spread the grains evenly without a pattern.
    for (int i = 0; i < (int) grains.size(); ++i)
        grains[(std::size_t) i] = {
            ((float) ((47 * i + 13) % 156) / 156.0f - 0.5f) * 5.55f + 0.07f * std::sin((float) i),
            ((float) ((103 * i + 57) % 157) / 157.0f - 0.5f) * 5.55f + 0.07f * std::cos((float) i),
            0
        };
    grainCount = (std::int32_t) grains.size();
    settledCount = 0;
    settleCooldown = 0;
}

ExperimentEvents WaveSurface::advance(const WaveLab& lab, bool plate, bool grainsOn, float crest,
                                      const Notes& notes) noexcept
{
    ExperimentEvents events;
    for (std::size_t pickup = 0; pickup < notes.size(); ++pickup)
        detectCrest(events, lab, pickup, crest, notes[pickup]);
    if (plate && grainsOn)
    {
        // A count of 0 means not yet scattered; scatter sets it, so the grains keep their places
        // from then on.
        if (grainCount == 0)
            scatter();
        // Below this drive the grains stay put, and settledCount keeps its last value.
        if (lab.plateDrive >= 0.036f)
            moveGrains(events, lab);
    }
    return events;
}

void WaveSurface::detectCrest(ExperimentEvents& events, const WaveLab& lab, std::size_t pickup, float crest,
                              std::int32_t note) noexcept
{
    bool& latched = crestLatched[pickup];
    std::int32_t& cooldown = crestCooldown[pickup];
    if ((lab.pickupMask >> pickup & 1u) == 0)
    {
        latched = false;
        cooldown = 0;
        return;
    }
    const float height = lab.read(lab.visual.height, lab.pickups[pickup]);
    cooldown = std::max(cooldown - 1, 0);
    // Released well below the threshold, so that ripples around it don't retrigger: a crest of
    // 0.043 lets go under about 0.012.
    if (height < 0.28f * crest)
        latched = false;
    if (height <= crest || latched)
        return;
    // Latched before the cooldown is checked: a crest that comes too early is dropped, not played
    // late.
    latched = true;
    if (cooldown != 0)
        return;
    // Heights up to 0.067 give 1, those from 0.467 on give 7.
    const float energy = std::clamp(15.0f * height, 1.0f, 7.0f);
    events.add({ .position = lab.pickups[pickup], .energy = energy, .speed = std::sqrt(energy), .note = note,
                 .contact = crestEvents[pickup] });
    cooldown = 10;
}

void WaveSurface::moveGrains(ExperimentEvents& events, const WaveLab& lab) noexcept
{
    settleCooldown = std::max(settleCooldown - 1, 0);
    settledCount = 0;
    for (Grain& grain : grains)
    {
        slide(grain, lab);
        rest(grain, events, lab);
        settledCount += grain.still >= settled;
    }
}

// Down the slope of the squared amplitude: towards a line where the plate stands still.
void WaveSurface::slide(Grain& grain, const WaveLab& lab) noexcept
{
    constexpr float reach = 0.036f;
    constexpr float edge = 2.82f;

    // Copies of the old place: the y step must not see the x that has just moved.
    const auto [x, y, still] = grain;
    const auto strength = [&](float atX, float atY) { return squared(lab.plateAmplitude({ atX, atY })); };
    const float pace = std::min(1.4f * lab.plateDrive + 0.85f, 2.3f);
    grain.x = std::clamp(x - pace * (strength(x + reach, y) - strength(x - reach, y)), -edge, edge);
    grain.y = std::clamp(y - pace * (strength(x, y + reach) - strength(x, y - reach)), -edge, edge);
}

void WaveSurface::rest(Grain& grain, ExperimentEvents& events, const WaveLab& lab) noexcept
{
    // Written as a negation so that an amplitude that is not a number counts as moving.
    if (!(std::abs(lab.plateAmplitude({ grain.x, grain.y })) < 0.065f))
    {
        grain.still = 0;
        return;
    }
    // Counts one past settled and stops, so the test for equality holds in a single step per rest.
    grain.still = std::min(grain.still + 1, settled + 1);
    if (grain.still != settled || settleCooldown != 0)
        return;
    events.add({ .position = { grain.x, grain.y }, .energy = 3.2f, .speed = 1.78885f, .note = 69,
                 .contact = Contact::grainSettled });
    // Shared by all grains: at most one of them sounds in eight steps.
    settleCooldown = 8;
}
} // namespace kelmo
