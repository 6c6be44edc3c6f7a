// The water is heard through its pickups: the ripples themselves, and a tone that swells where the surface moves.
#include "plugin/Processor.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace kelmo
{
namespace
{
// Takes out what is too slow to be heard, then rounds off the ripples' edges twice.
float filtered(PickupFilter& filter, float sample, float slow, float band) noexcept
{
    // lowState trails the sample and only the difference goes on: a steady input of 1 draws it to
    // 1 and the output to 0.
    filter.lowState += slow * (sample - filter.lowState);
    filter.bandState += band * ((sample - filter.lowState) - filter.bandState);
    filter.outState += band * (filter.bandState - filter.outState);
    return filter.outState;
}

// A mask of 5 holds pickups 0 and 2. The pickup must be below 32, the width of the mask.
bool isSet(std::uint32_t mask, std::size_t pickup) noexcept { return (mask >> pickup & 1u) != 0; }
} // namespace

void Processor::configureWavePickups() noexcept
{
    std::array<Vec, WaveLab::pickupCount> positions;
    // A pickup's cached values lie five apart: 0 and 1 are its place, and further down 2 is the
    // level and 3 the side.
    for (std::size_t k = 0; k < positions.size(); ++k)
        positions[k] = { value(cached::pickups + 5 * k), value(cached::pickups + 5 * k + 1) };

    const auto positionsBefore = waveLab.pickups;
    const auto maskBefore = waveLab.pickupMask;
    if (!waveLab.configurePickups(positions, (std::uint32_t) whole("pickupMask")))
        return;
    // Only pickups that moved or were switched get a new time. A mask going from 3 to 7 differs in
    // 4, which marks pickup 2.
    for (std::size_t k = 0; k < positions.size(); ++k)
        if (waveLab.pickups[k] != positionsBefore[k] || isSet(waveLab.pickupMask ^ maskBefore, k))
            liveWaveMonitor.pickupMovedAt[k] = liveWaveMonitor.steps;
    changed = true;
}

PickupSound Processor::renderWavePickups(float slow, float band, float movement) noexcept
{
    const auto samples = waveLab.advanceAudio();
    const bool plate = waveLab.experiment == WaveExperiment::chladniPlate;   // heard as it is
    const bool surfaceSounds = value("waveSurfaceMix") > 0.0f;
    PickupSound sum;
    for (std::size_t k = 0; k < samples.size(); ++k)
    {
        PickupFilter& filter = pickupFilters[k];
        if (!isSet(waveLab.pickupMask, k))
        {
            // A pickup that is off forgets its filter, so that it starts from rest when it is
            // switched on again.
            filter = {};
            continue;
        }
        const Stereo sides = sidesAt(value(cached::pickups + 5 * k + 3));
        const float level = value(cached::pickups + 5 * k + 2);
        if (plate)
        {
            sum.ripples += sides * (samples[k] * level);
            continue;
        }
        sum.ripples += sides * (filtered(filter, samples[k], slow, band) * level);
        // With the mix at zero the movement is drawn to 0 rather than held, so that a tone turned
        // up later swells anew.
        const float moving = surfaceSounds ? waveLab.pickupMovement(k) : 0.0f;
        filter.movementState += movement * (moving - filter.movementState);
    }
    // Comes after the loop, because it reads the movementState that the loop brings up to date.
    sum.surface = surfaceLoudness();
    return sum;
}

// How loud the tone of the moving surface is.
Stereo Processor::surfaceLoudness() const noexcept
{
    const float mix = value("waveSurfaceMix");
    Stereo sum;
    if (mix == 0.0f || waveLab.experiment == WaveExperiment::chladniPlate)
        return sum;
    // A movementState of 1, a mix of 0.5 and a level of 0.8 give 0.036 before the sides are
    // applied.
    for (std::size_t k = 0; k < pickupFilters.size(); ++k)
        if (isSet(waveLab.pickupMask, k))
            sum += sidesAt(value(cached::pickups + 5 * k + 3))
                   * (pickupFilters[k].movementState * 0.09f * mix * value(cached::pickups + 5 * k + 2));
    return sum;
}
} // namespace kelmo
