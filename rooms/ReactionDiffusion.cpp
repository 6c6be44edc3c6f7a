/*
 * Runs a Gray-Scott reaction on a grid of two concentrations, u and v, and sounds what changes in
 * v. When an iteration is due, step() computes it, reads two probes and, at every twelfth, counts
 * the islands above the threshold; the last probe states and island count are kept, so that only
 * differences are reported. Keys and gestures paint seeds into the dish or wash them out between
 * iterations. Changes of feed and decay are approached gradually, except after a fill or a
 * restore.
 */
#include "rooms/ReactionDiffusion.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace kelmo::reaction
{
namespace
{
constexpr float timeStep = 0.75f;                  // of an iteration
constexpr float mostConcentration = 1.5f;
constexpr float settling = 1.0f / 180.0f;          // share of the way to another feed or decay that an iteration takes
constexpr int iterationsPerCount = 12;

struct Cell                                        // a place in the grid, between the cells
{
    float column;
    float row;
};
// Places run from -1 to 1 on both axes, with -1 on the first cell and 1 on the last. Places
// outside give cells outside, so callers must clamp or check.
Cell cellAt(Vec place) { return { (place.x + 1.0f) / 2.0f * (columns - 1), (place.y + 1.0f) / 2.0f * (rows - 1) }; }

constexpr std::size_t indexOf(int row, int column) { return (std::size_t) (row * columns + column); }

// The neighbours of a cell on a line. Where nothing passes an edge, a cell there is its own neighbour.
struct Neighbours
{
    int before;
    int after;
};
constexpr Neighbours neighboursOf(int cell, int count, bool wraps)
{
    return { cell > 0 ? cell - 1 : wraps ? count - 1 : 0, cell < count - 1 ? cell + 1 : wraps ? 0 : count - 1 };
}

void report(Contact contact, Vec place, float strength, int note, Impacts& impacts)
{
    impacts.add({ .position = { 4.3f * place.x, 2.7f * place.y }, .energy = strength, .speed = strength, .note = note,
                  .contact = contact });
}
} // namespace

float valueAt(const Grid& grid, Vec place)
{
    const Cell cell = cellAt(place);
    const float x = std::clamp(cell.column, 0.0f, columns - 1.0f), y = std::clamp(cell.row, 0.0f, rows - 1.0f);
    const int column = (int) x, row = (int) y;
    // In the last column this is the column itself, so nothing is read beyond the grid; its share
    // is 0 there anyway.
    const int right = std::min(column, columns - 2) + 1, below = std::min(row, rows - 2) + 1;
    const float rightShare = x - (float) column, lowerShare = y - (float) row;
    // Blends two neighbouring cells of a line: at column 3.25 it takes 0.75 of column 3 and 0.25
    // of column 4. The two lines are then blended in the same way.
    const auto between = [=, &grid](int line)
    {
        return grid[indexOf(line, column)] * (1.0f - rightShare) + grid[indexOf(line, right)] * rightShare;
    };
    return between(row) * (1.0f - lowerShare) + between(below) * lowerShare;
}

Islands islandsIn(const Grid& grid, float threshold, bool wraps)
{
    constexpr int smallest = 4;                    // cells
    std::array<bool, cellCount> seen {};
    // Serves as the queue of the search as well. A cell is marked as seen when it enters, so it
    // enters once at most and the array cannot overflow. Only the entries below size have been
    // written.
    std::array<std::uint16_t, cellCount> island;   // its cells, in the order in which they were found
    int size = 0;
    const auto find = [&](int row, int column)
    {
        const std::size_t cell = indexOf(row, column);
        if (!seen[cell] && grid[cell] >= threshold)
        {
            seen[cell] = true;
            island[(std::size_t) size++] = (std::uint16_t) cell;
        }
    };

    Islands islands;
    for (int start = 0; start < (int) cellCount; ++start)
    {
        // If the start is already seen or below the threshold, size stays 0, the search ends at
        // once and nothing is added.
        size = 0;
        find(start / columns, start % columns);
        for (int next = 0; next < size; ++next)
        {
            const int row = island[(std::size_t) next] / columns, column = island[(std::size_t) next] % columns;
            const Neighbours across = neighboursOf(column, columns, wraps), along = neighboursOf(row, rows, wraps);
            // Only cells that share a side are joined; islands that touch at a corner count as
            // two.
            find(row, across.before);
            find(row, across.after);
            find(along.before, column);
            find(along.after, column);
        }
        // Specks below the smallest size still count as covered, though not as islands.
        islands.coverage += size;
        islands.count += size >= smallest ? 1 : 0;
    }
    return islands;
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    const std::int32_t before = settings.initial;
    settings = { .feed = p.value("reactionFeed"),
                 .kill = p.value("reactionKill"),
                 .du = p.value("reactionDu"),
                 .dv = p.value("reactionDv"),
                 .rate = p.value("reactionRate"),
                 .brush = p.value("reactionBrush"),
                 .threshold = p.value("reactionThreshold"),
                 .probes { { { p.value("reactionProbeAX"), p.value("reactionProbeAY") },
                             { p.value("reactionProbeBX"), p.value("reactionProbeBY") } } },
                 .initial = p.whole("reactionInitial"),
                 .wraps = p.isOn("reactionWrap") };
    // The gliding feed and kill are not archived, so after a restore they start at their targets.
    if (pass.restored)
        settle();
    if (!state.ready)                              // also in a take that was recorded before anyone had been here
        reset();
    return settings.initial != before;
}

void Room::settle()
{
    feed = settings.feed;
    kill = settings.kill;
}

void Room::fill(int pattern)
{
    constexpr Vec five[] = { { -0.34f, -0.35f }, { 0.35f, 0.25f }, { -0.45f, 0.36f }, { 0.29f, -0.43f },
                             { -0.02f, 0.08f } };
    renew(state);
    clock = {};
    settle();
    state.u.fill(1.0f);
    // Pattern 1 is one large seed in the middle, 2 is five smaller ones; any other number, like
    // the 0 of clearDish, leaves the dish without seeds.
    if (pattern == 1)
        paint({}, 7.0f, false);
    else if (pattern == 2)
        for (const Vec place : five)
            paint(place, 5.4f, false);
    // Taken after painting, so that the next iterations report only what happens from here on, not
    // the filling itself.
    state.islands = islandsIn(state.v, settings.threshold, settings.wraps);
    for (std::size_t i = 0; i < settings.probes.size(); ++i)
        state.isHigh[i] = valueAt(state.v, settings.probes[i]) >= settings.threshold;
    state.ready = true;
}

void Room::press(const Key& key, Impacts& impacts)
{
    // The twelve notes of an octave go round a circle in steps of 30 degrees, of which only the
    // sideways part is used: note 60 paints in the middle, 63 at 0.74 to the right, 69 as far to
    // the left. Notes below 60 wash.
    const float angle = (float) (key.note % 12) * std::numbers::pi_v<float> / 6.0f;
    paint({ 0.74f * std::sin(angle), 0.0f }, settings.brush * (0.55f + 0.45f * key.velocity), key.note < 60, key.root,
          impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == seed || gesture.code == wash)
        paint(gesture.point, settings.brush, gesture.code == wash, gesture.root, impacts);
    else if (gesture.code == clearDish)
        fill(0);
}

void Room::paint(Vec place, float radius, bool washes, int root, Impacts& impacts)
{
    place = { std::clamp(place.x, -1.0f, 1.0f), std::clamp(place.y, -1.0f, 1.0f) };
    if (paint(place, radius, washes))
        report(washes ? Contact::reactionWash : Contact::reactionSeed, place, 3.5f, root + (washes ? 53 : 61), impacts);
}

bool Room::paint(Vec place, float radius, bool washes)
{
    constexpr float smallestChange = 0.008f;
    const Cell centre = cellAt(place);
    const int middleRow = (int) std::round(centre.row), middleColumn = (int) std::round(centre.column);
    const int reach = (int) std::ceil(radius);
    bool changes = false;
    for (int row = middleRow - reach; row <= middleRow + reach; ++row)
        for (int column = middleColumn - reach; column <= middleColumn + reach; ++column)
        {
            const bool isInside = row >= 0 && row < rows && column >= 0 && column < columns;
            const float distance = std::hypot((float) column - centre.column, (float) row - centre.row);
            // Full strength reaches out to about 0.41 of the radius, then falls evenly to 0 at the
            // rim; halfway out it is 0.85.
            const float strength = std::clamp(1.7f * (1.0f - distance / radius), 0.0f, 1.0f);
            if (strength == 0.0f || (!isInside && !settings.wraps))
                continue;
            // Adding the size before the remainder brings cells beyond the upper or left edge back
            // in on the other side. This holds as long as the brush reaches no further than the
            // grid is wide or high.
            const std::size_t cell = indexOf((row + rows) % rows, (column + columns) % columns);
            float &u = state.u[cell], &v = state.v[cell];
            const float uBefore = u, vBefore = v;
            // Seeding only lowers u, to 0.47 at full strength, and only raises v, to 0.53, so a
            // second seed on the same spot changes nothing and is not heard. Washing moves u
            // towards 1 and v towards 0.
            u = washes ? u + (1.0f - u) * strength : std::min(u, 1.0f - 0.53f * strength);
            v = washes ? v * (1.0f - strength) : std::max(v, 0.53f * strength);
            changes |= std::abs(u - uBefore) >= smallestChange || std::abs(v - vBefore) >= smallestChange;
        }
    return changes;
}

void Room::step(int root, Impacts& impacts)
{
    // At most one iteration runs in a room step, whatever the rate.
    if (!state.iterations.isDue(settings.rate * (float) roomStep))
        return;
    iterate();
    readProbes(root, impacts);
    // The number counts iterations, not room steps. Islands that come and go between two counts
    // are not noticed.
    if (++state.steps % iterationsPerCount == 0)
        countIslands(root, impacts);
}

// Gray and Scott: U + 2V become 3V, U is fed, and V decays.
void Room::iterate()
{
    // After 180 iterations about 37% of the old difference is left.
    feed += settling * (settings.feed - feed);
    kill += settling * (settings.kill - kill);
    // Copies, because each cell has to see its neighbours as they were before this iteration;
    // working in place would let the order of the loops shape the pattern.
    const Grid u = state.u, v = state.v;
    const Settings& s = settings;
    for (int row = 0; row < rows; ++row)
    {
        const Neighbours along = neighboursOf(row, rows, s.wraps);
        for (int column = 0; column < columns; ++column)
        {
            const Neighbours across = neighboursOf(column, columns, s.wraps);
            const std::size_t cell = indexOf(row, column);
            const auto spread = [&](const Grid& grid)
            {
                // The sum of the differences to the four neighbours. A cell that is its own
                // neighbour at an edge adds a difference of 0, so nothing flows out there.
                return grid[indexOf(row, across.before)] + grid[indexOf(row, across.after)]
                       + grid[indexOf(along.before, column)] + grid[indexOf(along.after, column)] - 4.0f * grid[cell];
            };
            // What the reaction takes from u it adds to v, so these terms cancel between the two.
            // A fresh seed with u 0.47 and v 0.53 gives about 0.132.
            const float reacting = u[cell] * v[cell] * v[cell];
            const float uChange = s.du * spread(u) - reacting + feed * (1.0f - u[cell]);
            const float vChange = s.dv * spread(v) + reacting - (feed + kill) * v[cell];
            // archive() demands the same bounds, so loosening them here would make it reject
            // running dishes.
            state.u[cell] = std::clamp(u[cell] + timeStep * uChange, 0.0f, mostConcentration);
            state.v[cell] = std::clamp(v[cell] + timeStep * vChange, 0.0f, mostConcentration);
        }
    }
}

void Room::readProbes(int root, Impacts& impacts)
{
    for (std::size_t i = 0; i < settings.probes.size(); ++i)
    {
        // A high probe falls only clearly below the threshold, else it would flutter there.
        const float level = (state.isHigh[i] ? 0.87f : 1.0f) * settings.threshold;
        // With a threshold of 0.2 a probe rises at 0.2 and falls only below 0.174.
        const bool isHigh = valueAt(state.v, settings.probes[i]) >= level;
        if (std::exchange(state.isHigh[i], isHigh) != isHigh)
            report(isHigh ? Contact::reactionRising : Contact::reactionFalling, settings.probes[i], 3.9f,
                   root + (isHigh ? 66 : 56) + 5 * (int) i, impacts);
    }
}

void Room::countIslands(int root, Impacts& impacts)
{
    const Islands now = islandsIn(state.v, settings.threshold, settings.wraps);
    // Only the net change is heard: one island lost and another gained cancel out. The note moves
    // further with larger changes, up to 8 steps.
    const int more = now.count - state.islands.count, step = std::min(std::abs(more), 8);
    state.islands = now;
    if (more != 0)
        report(more > 0 ? Contact::reactionIncrease : Contact::reactionDecrease, {}, 4.6f,
               root + (more > 0 ? 75 : 48) + step, impacts);
}

Reading Room::measure() const
{
    const double a = valueAt(state.v, settings.probes[0]), b = valueAt(state.v, settings.probes[1]);
    // Saturates once the first probe reads 0.5. The pitch below then runs from 0.12 to at most
    // 0.95.
    const double strength = std::sqrt(std::clamp(2.0 * a, 0.0, 1.0));
    return { .value = 100.0 * a,
             .pitch = 0.43 * strength + 0.12 + 0.4 * std::clamp((settings.feed + settings.kill) / 0.18, 0.0, 1.0),
             .level = 0.63 * strength + 0.22,
             .brightness = std::sqrt(std::clamp(2.0 * b, 0.0, 1.0)),
             .pan = settings.probes[0].x / 3.0 };
}

Picture Room::picture() const
{
    return { state.v, settings, { valueAt(state.v, settings.probes[0]), valueAt(state.v, settings.probes[1]) },
             state.steps, state.islands };
}

void Room::archive(Archive& archive)
{
    archive.fraction(state.iterations.phase);
    archive(state.steps);
    archive.within(state.islands.count, 0, (int) cellCount);
    // Each counted island covers several cells, so the coverage cannot be less than the count.
    archive.within(state.islands.coverage, state.islands.count, (int) cellCount);
    archive(state.ready, state.isHigh);
    // A dish that was not yet filled has no grids in the archive; configure() fills it when it
    // finds it not ready.
    if (!state.ready)
        return;
    archive(state.u, state.v);
    for (const Grid* grid : { &state.u, &state.v })
        for (const float concentration : *grid)
            archive.require(0.0f <= concentration && concentration <= mostConcentration);
}
} // namespace kelmo::reaction
