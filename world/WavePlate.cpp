// The plate of the Wave Tank: its drive frequency decides which pattern it swings in, for the eye and for the pickups.
#include "world/WaveLab.h"

#include "common/Turn.h"

#include <cmath>

namespace kelmo
{
namespace
{
constexpr float pi = 3.14159265f;
constexpr float halfSize = 2.94f;   // of the square tank

struct Mode                         // "across" half waves from left to right and "down" from top to bottom, and turned
{
    float hz;
    std::size_t across;
    std::size_t down;
};
constexpr Mode modes[] = { { 75.0f, 1, 2 }, { 120.0f, 2, 2 }, { 150.0f, 1, 3 }, { 195.0f, 2, 3 },
                           { 255.0f, 1, 4 }, { 270.0f, 3, 3 }, { 375.0f, 3, 4 } };
static_assert(std::size(modes) == std::tuple_size_v<decltype(WaveLab::PlateResonance::divisors)>);

using Sines = std::array<float, 5>; // of 0 to 4 half waves at one coordinate

Sines sinesAt(float coordinate) noexcept
{
    const float share = (coordinate + halfSize) / (2.0f * halfSize);
    Sines sines {};
    for (std::size_t n = 1; n < sines.size(); ++n)
        sines[n] = std::sin((float) n * pi * share);
    return sines;
}

const struct CentreSines            // the picture needs them for every cell, 72 times a second
{
    CentreSines() noexcept
    {
        for (std::size_t column = 0; column < columns.size(); ++column)
            columns[column] = sinesAt(WaveLab::point((int) column, 0).x);
        for (std::size_t row = 0; row < rows.size(); ++row)
            rows[row] = sinesAt(WaveLab::point(0, (int) row).y);
    }

    std::array<Sines, WaveLab::columns> columns;
    std::array<Sines, WaveLab::rows> rows;
} centreSines;

WaveLab::PlateResonance resonanceAt(float hz) noexcept
{
    WaveLab::PlateResonance resonance { hz, {} };
    for (std::size_t n = 0; n < std::size(modes); ++n)
    {
        const float detuning = (hz - modes[n].hz) / 16.0f;
        resonance.divisors[n] = detuning * detuning + 1.0f;
    }
    return resonance;
}

float swing(const Sines& x, const Sines& y, const WaveLab::PlateResonance& resonance) noexcept
{
    float sum = 0.0f;
    for (std::size_t n = 0; n < std::size(modes); ++n)
    {
        const auto [hz, across, down] = modes[n];
        const float pattern = across == down ? x[across] * y[down] : 0.5f * (x[across] * y[down] - x[down] * y[across]);
        sum += pattern / resonance.divisors[n];
    }
    return sum;
}
} // namespace

float WaveLab::plateAmplitude(Vec p) const noexcept
{
    return swing(sinesAt(p.x), sinesAt(p.y), resonance.hz == plateHz ? resonance : resonanceAt(plateHz));
}

void WaveLab::advancePlate(FieldGrid& grid) noexcept
{
    if (resonance.hz != plateHz)
        resonance = resonanceAt(plateHz);
    if (&grid == &visual)
        showPlate();
    else
        soundPlate(grid);
}

void WaveLab::showPlate() noexcept
{
    // 52 times slower than it sounds, so that the eye can follow.
    platePhaseVisual = std::remainder(plateHz * (float) fullTurn / 3744.0f + platePhaseVisual, (float) fullTurn);
    plateDrive *= 0.997f - 0.4f * (1.0f - damping);
    const float scale = std::sin(platePhaseVisual) * plateDrive;
    for (int n = 0; n < cellCount; ++n)
    {
        const auto cell = (std::size_t) cells[(std::size_t) n];
        const Sines& x = centreSines.columns[cell % columns];
        const Sines& y = centreSines.rows[cell / columns];
        visual.height[cell] = scale * swing(x, y, resonance);
    }
}

void WaveLab::soundPlate(FieldGrid& grid) noexcept
{
    platePhaseAudio = std::remainder(plateHz * (float) fullTurn / 4800.0f + platePhaseAudio, (float) fullTurn);
    const float scale = std::sin(platePhaseAudio) * plateDrive;
    for (std::size_t pickup = 0; pickup < pickups.size(); ++pickup)
        if (pickupMask >> pickup & 1u)
            grid.velocity[pickup] = scale * plateAmplitude(pickups[pickup]) * 0.62f;
}
} // namespace kelmo
