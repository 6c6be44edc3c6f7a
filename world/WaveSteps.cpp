// How waves travel: the water moves cell by cell, and the plate swings in the patterns that its drive frequency wakes.
#include "world/WaveLab.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
constexpr int columns = WaveLab::columns;
constexpr int longestLayer = 864;   // steps

// Where a host's curve keeps changing the wave speed, standing waves gain energy without end. The hardest playing
// stays below a third of these bounds.
constexpr float fastest = 64.0f;    // height per step
constexpr float highest = 256.0f;

// Not std::clamp: with it the compiler works on one cell at a time.
float within(float bound, float value) noexcept { return std::max(-bound, std::min(bound, value)); }

// All wet cells and some dry ones, row by row. Within a row the count is fixed and "work" writes into an array of its
// own: only so does the compiler work on several cells at once. At ten times the pace this runs 48,000 times a second.
template <typename Work>
void forEachRow(const WaveLab& lab, Work&& work) noexcept
{
    if (lab.cellCount == 0)
        return;
    const int last = lab.cells[(std::size_t) lab.cellCount - 1] / columns;
    for (int row = lab.cells[0] / columns; row <= last; ++row)
        work((std::size_t) (row * columns + 1));
}
constexpr std::size_t rowLength = columns - 2;
using Row = std::array<float, rowLength>;

// At a wall a cell meets its own mirror image.
float bendAtShore(const float* cell, const bool* wet, float wallSign) noexcept
{
    const float mirrored = wallSign * *cell;
    return (wet[-1] ? cell[-1] : mirrored) + (wet[1] ? cell[1] : mirrored)
           + (wet[-columns] ? cell[-columns] : mirrored) + (wet[columns] ? cell[columns] : mirrored) - 4.0f * *cell;
}
} // namespace

float WaveLab::read(const Field& field, Vec p) noexcept
{
    const float u = std::clamp((p.x - corner.x) / cellSize - 0.5f, 0.0f, 40.999f);
    const float v = std::clamp((p.y - corner.y) / cellSize - 0.5f, 0.0f, 26.999f);
    const int column = (int) u;
    const int row = (int) v;
    const float right = u - (float) column;
    const float down = v - (float) row;
    const float* above = &field[(std::size_t) (row * columns + column)];
    const float* below = above + columns;
    return (1.0f - down) * ((1.0f - right) * above[0] + right * above[1])
           + down * ((1.0f - right) * below[0] + right * below[1]);
}

bool WaveLab::touchesWall(int cell) const noexcept
{
    const bool* here = &wet[(std::size_t) cell];
    return !(here[-1] && here[1] && here[-columns] && here[columns]);
}

void WaveLab::findShore() noexcept
{
    shore.loss = wallLoss;
    shore.kept.fill(0.0f);
    shore.count = 0;
    for (int n = 0; n < cellCount; ++n)
    {
        const std::int32_t cell = cells[(std::size_t) n];
        shore.kept[(std::size_t) cell] = touchesWall(cell) ? wallLoss : 1.0f;
        if (touchesWall(cell))
            shore.cells[(std::size_t) shore.count++] = cell;
    }
}

// How far the four neighbours stand above a cell, all together. Dry cells get values without a meaning.
WaveLab::Field WaveLab::bend(const Field& field) const noexcept
{
    Field bent {};
    forEachRow(*this, [&](std::size_t start)
    {
        const float* from = &field[start];
        float* to = &bent[start];
        for (int i = 0; i < (int) rowLength; ++i)    // signed: it also looks back
            to[i] = from[i - 1] + from[i + 1] + from[i - columns] + from[i + columns] - 4.0f * from[i];
    });
    for (int n = 0; n < shore.count; ++n)
    {
        const auto cell = (std::size_t) shore.cells[(std::size_t) n];
        bent[cell] = bendAtShore(&field[cell], &wet[cell], wallSign);
    }
    return bent;
}

WaveLab::Field WaveLab::acceleration(const Field& height) noexcept
{
    Field result = bend(height);
    if (dispersion > 0.0f)
        curvature = result;
    const float pace = speedSquared;
    forEachRow(*this, [&](std::size_t start)
    {
        for (std::size_t cell = start; cell < start + rowLength; ++cell)
            result[cell] = speedMap[cell] * pace * result[cell];
    });
    if (dispersion > 0.0f)
    {
        const Field resistance = bend(curvature);
        const float stiffness = -0.018f * dispersion;
        forEachRow(*this, [&](std::size_t start)
        {
            for (std::size_t cell = start; cell < start + rowLength; ++cell)
                result[cell] += stiffness * resistance[cell];
        });
    }
    return result;
}

void WaveLab::advance(FieldGrid& grid) noexcept
{
    if (shore.loss != wallLoss)
        findShore();
    advanceSources(grid);
    const Field push = acceleration(grid.height);
    forEachRow(*this, [&](std::size_t start)
    {
        Row velocity, height;
        for (std::size_t i = 0; i < rowLength; ++i)
            velocity[i] = damping * shore.kept[start + i] * (grid.velocity[start + i] + push[start + i]);
        for (std::size_t i = 0; i < rowLength; ++i)
            height[i] = grid.height[start + i] + velocity[i];
        for (std::size_t i = 0; i < rowLength; ++i)
            grid.velocity[start + i] = within(fastest, velocity[i]);
        for (std::size_t i = 0; i < rowLength; ++i)
            grid.height[start + i] = within(highest, height[i]);
    });
}

void WaveLab::advanceLayers() noexcept
{
    for (std::size_t layer = 0; layer < layerCount; ++layer)
    {
        if (layerAge[layer] == 0)
            continue;
        advance(layers[layer]);
        layerAge[layer] = layerAge[layer] < longestLayer ? layerAge[layer] + 1 : 0;
    }
}

Impacts WaveLab::advanceVisual(bool sustain, float sensitivity) noexcept
{
    Impacts events;
    if (experiment == WaveExperiment::chladniPlate)
    {
        if (sustain)
            plateDrive += (0.73f - plateDrive) * 0.13f;
        advancePlate(visual);
        return events;
    }
    advance(visual);
    advanceLayers();
    // The first steps after a clearing are silent.
    if (layerCount == 0 || ++warmup < 4)
        return events;
    fadeMeters();
    detectReflection(events, sensitivity);
    detectInterference(events, sensitivity);
    return events;
}

std::array<float, WaveLab::pickupCount> WaveLab::advanceAudio() noexcept
{
    const bool plate = experiment == WaveExperiment::chladniPlate;
    if (plate)
        advancePlate(audio);
    else
        advance(audio);
    std::array<float, pickupCount> samples {};
    for (std::size_t pickup = 0; pickup < samples.size(); ++pickup)
        if (pickupMask >> pickup & 1u)
            samples[pickup] = plate ? audio.velocity[pickup] : read(audio.velocity, pickups[pickup]);
    return samples;
}

float WaveLab::pickupMovement(std::size_t pickup) const noexcept
{
    const Vec p = pickups[pickup];
    const Vec aside { cellSize, 0.0f };
    const float slope = read(visual.height, p + aside) - read(visual.height, p - aside);
    const float movement = std::hypot(4.0f * read(visual.velocity, p), 1.6f * slope);
    return movement / (1.0f + movement);
}
} // namespace kelmo
