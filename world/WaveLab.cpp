// The shape of the tank: its outline, the obstacles of the experiments, and the barriers that the player draws.
#include "world/WaveLab.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace kelmo
{
namespace
{
// Turns the settings of the tank into the list of wet cells and keeps what is derived from it in
// step. configure and the barrier methods change the outline, the obstacle or the drawn cells;
// rebuildMask, or resizeSlits when only the opening changed, then decides which cells are wet.
// listWater lists them and drops the stored shore and pickup placement, and clear stills the
// waves. configurePickups searches that list, so the geometry has to be set before it.
constexpr float pi = 3.14159265f;

struct Wall
{
    float loss;
    float sign;
};
// The order has to match the values of Material, because configure uses the material as an index;
// a new material needs a row here.
constexpr Wall walls[] = { { 0.935f, -1.0f }, { 0.993f, -1.0f }, { 0.999f, -1.0f }, { 0.81f, 1.0f } };   // by Material

constexpr float obstacleX = 0.12f;
// The centres of column 21 lie at x = 0.119, within the reach of 0.126; the next column, at 0.357,
// is 0.237 away.
constexpr float obstacleReach = 0.53f * WaveLab::cellSize;   // takes in exactly one column of cells
constexpr int obstacleColumn = (int) ((obstacleX - WaveLab::corner.x) / WaveLab::cellSize);
constexpr float slowRegion = 0.43f;                          // of the squared wave speed, where the water refracts

// A regular polygon, stretched; its sides are kept as normals because the tests of a moving source run at audio rate.
struct Polygon
{
    Polygon(int sides, float width) noexcept
        : sideCount(sides), halfWidth(width), apothem(std::cos(pi / (float) sides))
    {
        for (int side = 0; side < sides; ++side)
        {
            // The half step puts the normal in the middle of a side, and the quarter turn puts a
            // corner at negative y: the first normal of the pentagon points to -54 degrees.
            const float angle = ((float) side + 0.5f) * (2.0f * pi / (float) sides) - pi / 2.0f;
            normals[(std::size_t) side] = { std::cos(angle), std::sin(angle) };
        }
    }

    bool contains(Vec p) const noexcept
    {
        // Undoes the stretching, so that one apothem serves all sides of a polygon with corners at
        // distance 1.
        const Vec unit { p.x / halfWidth, p.y / 3.02f };
        return std::all_of(normals.begin(), normals.begin() + sideCount,
                           [&](Vec normal) { return dot(normal, unit) <= apothem; });
    }

    int sideCount;
    float halfWidth;
    float apothem;
    std::array<Vec, 6> normals {};
};
const Polygon pentagon(5, 3.02f);
const Polygon hexagon(6, 3.2f);

bool inEllipse(Vec p, float halfWidth, float halfHeight) noexcept
{
    const Vec unit { p.x / halfWidth, p.y / halfHeight };
    return dot(unit, unit) <= 1.0f;
}

float distanceSquared(Vec a, Vec b) noexcept { return dot(a - b, a - b); }

template <typename Action>
void forEachInnerCell(Action&& action)   // the border stays dry, so that every wet cell has four neighbours
{
    // Goes through the cells by increasing index, which is what gives listWater its sorted list.
    for (int row = 1; row < WaveLab::rows - 1; ++row)
        for (int column = 1; column < WaveLab::columns - 1; ++column)
            action((std::size_t) (row * WaveLab::columns + column), WaveLab::point(column, row));
}
} // namespace

Vec WaveLab::point(int column, int row) noexcept
{
    return { ((float) column + 0.5f) * cellSize + corner.x, ((float) row + 0.5f) * cellSize + corner.y };
}

int WaveLab::cellAt(Vec p) noexcept
{
    // The cast cuts off the fraction: (0.1, 0.1) is row 14 and column 21, so cell 609.
    return (int) ((p.y - corner.y) / cellSize) * columns + (int) ((p.x - corner.x) / cellSize);
}

bool WaveLab::contains(TankShape shape, Vec p) noexcept
{
    switch (shape)
    {
        case TankShape::square: return std::abs(p.x) <= 2.94f && std::abs(p.y) <= 2.94f;
        case TankShape::circle: return inEllipse(p, 2.98f, 2.98f);
        case TankShape::ellipse: return inEllipse(p, 4.62f, 2.8f);
        case TankShape::pentagon: return pentagon.contains(p);
        case TankShape::hexagon: return hexagon.contains(p);
    }
    // Reached when a stored number matches none of the shapes; no point is then inside.
    return false;
}

bool WaveLab::barrier(WaveExperiment experiment, Vec p, float aperture) noexcept
{
    // Written as a negation so that an x that is not a number counts as outside the obstacle.
    if (!(std::abs(p.x - obstacleX) <= obstacleReach))
        return false;
    switch (experiment)
    {
        case WaveExperiment::singleSlit: return std::abs(p.y) > 0.39f * aperture;
        // The slits are centred on y = 0.9 and -0.9. At aperture 1 the upper one is open from 0.62
        // to 1.18.
        case WaveExperiment::doubleSlit: return std::abs(std::abs(p.y) - 0.9f) > 0.28f * aperture;
        case WaveExperiment::solidBarrier: return true;
        default: return false;
    }
}

bool WaveLab::configure(TankShape tank, Material wall, float speed, float damp, WaveExperiment chosen, float slit,
                        float stiffness) noexcept
{
    dispersion = stiffness;
    const bool hasSlits = chosen == WaveExperiment::singleSlit || chosen == WaveExperiment::doubleSlit;
    // The mask also counts as changed while none has been built, so the first call builds one even
    // with default settings.
    const bool otherTank = !maskValid || shape != tank || experiment != chosen;
    const bool otherSlits = hasSlits && aperture != slit;
    if (otherTank)
    {
        shape = tank;
        experiment = chosen;
        aperture = slit;
        // Comes after the three assignments, because the mask is worked out from them.
        commitBarriers();
    }
    else if (otherSlits)
        resizeSlits(slit);
    // Wave speed and damping change without stilling the water. Speed 1 without stiffness gives
    // 0.66, squared about 0.436; more stiffness lowers it.
    const float waveSpeed = (0.46f * speed + 0.2f) / (0.4f * stiffness + 1.0f);
    speedSquared = waveSpeed * waveSpeed;
    damping = 0.99935f - 0.032f * damp;
    wallLoss = walls[(int) wall].loss;
    wallSign = walls[(int) wall].sign;
    return otherTank || otherSlits;
}

// A host's curve asks for another width on every sample, and few widths open or close a cell.
void WaveLab::resizeSlits(float width) noexcept
{
    const float before = std::exchange(aperture, width);
    const auto changes = [&](Vec p) { return barrier(experiment, p, before) != barrier(experiment, p, width); };
    bool cellChanges = false;
    // Only the obstacle's column can change. In a single slit, going from width 1 to 1.2 moves the
    // edge from 0.39 to 0.468, between the centres at 0.357 and 0.595, so the waves run on; width
    // 0.9 puts it at 0.351 and closes a cell.
    for (int row = 1; row < rows - 1; ++row)
        if (const Vec p = point(obstacleColumn, row); changes(p))
        {
            wet[(std::size_t) cellAt(p)] = canExcite(p);
            cellChanges = true;
        }
    if (cellChanges)
    {
        listWater();
        clear();
    }
    else if (std::any_of(placed.positions.begin(), placed.positions.end(), changes))
        placed = {};
}

void WaveLab::rebuildMask() noexcept
{
    maskValid = true;
    forEachInnerCell([this](std::size_t cell, Vec p)
    {
        wet[cell] = canExcite(p);
        speedMap[cell] = experiment == WaveExperiment::refraction && p.x - 0.46f * p.y > 0.0f ? slowRegion : 1.0f;
    });
    listWater();
}

void WaveLab::listWater() noexcept
{
    cellCount = 0;
    // A negative loss marks the shore as out of date. Whatever changes a wet cell has to come
    // through here, or the shore and the pickups would go on using the old water.
    shore.loss = -1.0f;
    placed = {};
    forEachInnerCell([this](std::size_t cell, Vec)
    {
        if (wet[cell])
            cells[(std::size_t) cellCount++] = (std::int32_t) cell;
    });
}

void WaveLab::FieldGrid::clear() noexcept
{
    height.fill(0.0f);
    velocity.fill(0.0f);
    sources.fill({});
}

void WaveLab::clear() noexcept
{
    // Leaves mask, settings and pickups as they are. It follows a change of cells because a cell
    // that turns dry must not keep its height.
    visual.clear();
    audio.clear();
    for (FieldGrid& layer : layers)
        layer.clear();
    platePhaseVisual = platePhaseAudio = plateDrive = 0.0f;
    layerAge = {};
    meters = {};
    nextLayer = layerCount = 0;
    warmup = 0;
}

bool WaveLab::addBarrier(Vec a, Vec b, bool commit) noexcept
{
    constexpr float shortest = 0.1f;
    // The brush reaches about 0.714 of a cell, just over half a cell's diagonal, so a line leaves
    // no gaps wherever it runs between centres.
    constexpr float brushSquared = 0.51f * cellSize * cellSize;

    const Vec along = b - a;
    // Also keeps the length of zero out of the division below.
    if (dot(along, along) < shortest * shortest)
        return false;
    const Vec middle = (a + b) * 0.5f;
    // Half the line plus one cell is more than the brush can reach, so this circle leaves out no
    // cell that would be marked.
    const float reach = 0.5f * length(along) + cellSize;
    placed = {};
    forEachInnerCell([&](std::size_t cell, Vec p)
    {
        // A stroke is up to 96 lines, most of them short, and all arrive in one block.
        if (distanceSquared(p, middle) > reach * reach)
            return;
        // The share of the way from a to b that lies nearest to the cell, held to 0 to 1 so that
        // the ends are round and the line does not run on past them.
        const float share = std::clamp(dot(p - a, along) / dot(along, along), 0.0f, 1.0f);
        if (distanceSquared(p, a + along * share) < brushSquared && contains(shape, p))
            userBarriers[cell] = true;
    });
    // Without the commit only the drawn cells are noted, so a stroke of many lines can pay for one
    // rebuild at its end.
    if (commit)
        commitBarriers();
    return true;
}

void WaveLab::commitBarriers() noexcept
{
    rebuildMask();
    clear();
}

void WaveLab::clearBarriers() noexcept { restoreBarriers({}); }

void WaveLab::restoreBarriers(const CellMask& mask) noexcept
{
    userBarriers = mask;
    commitBarriers();
}

Vec WaveLab::nearestWater(Vec p, Vec fallback) const noexcept
{
    float nearest = INFINITY;
    for (int n = 0; n < cellCount; ++n)
    {
        const Vec centre = centreOf(cells[(std::size_t) n]);
        // The first of equally near cells wins. With no wet cell the fallback is returned
        // unchanged.
        if (const float distance = distanceSquared(p, centre); distance < nearest)
        {
            nearest = distance;
            fallback = centre;
        }
    }
    return fallback;
}

bool WaveLab::configurePickups(const std::array<Vec, pickupCount>& positions, std::uint32_t mask) noexcept
{
    // A host's automation asks 48,000 times a second, and the nearest water takes a search.
    const PickupRequest request { positions, mask, true };
    // Stores the new request and compares it with the old one in one go. An emptied placement has
    // valid false and so never matches.
    if (std::exchange(placed, request) == request)
        return false;
    const auto before = pickups;
    // Only the bits of the last two pickups are taken from the caller: 5 becomes 4 | 3, so 7.
    const auto maskBefore = std::exchange(pickupMask, (mask & 12u) | (std::uint32_t) stereoPickups);
    for (std::size_t n = 0; n < pickups.size(); ++n)
    {
        // A pickup that is switched off keeps its wanted place even on dry ground. Switching it on
        // changes the mask, so the request differs and the place is checked then.
        const bool free = (pickupMask >> n & 1u) == 0 || canExcite(positions[n]);
        pickups[n] = free ? positions[n] : nearestWater(positions[n], pickups[n]);
    }
    // Compares what came out, not what was asked: another request that ends at the same places
    // returns false.
    return pickupMask != maskBefore || pickups != before;
}
} // namespace kelmo
