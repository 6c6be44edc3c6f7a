/*
 * Lets particles of two species walk at random over a lattice and turns what happens to them into
 * sound events. Room::inject appends tracers; Room::step derives hop chances from the
 * diffusivities, moves tracers through hop, lets touchProbes mark first arrivals and drops what a
 * wall absorbs. Events gather in the tallies, which report empties every 18 steps. measure and
 * picture read the same State through statistics.
 */
#include "rooms/Diffusion.h"

#include <cmath>

namespace kelmo::diffusion
{
namespace
{
constexpr Vec corner { 3.2f, 2.0f };                   // lower right, of the chamber
// A chance of 1 becomes 2^32, above each 32-bit draw, and a chance of 0 is above none, so the
// strict comparisons hold at both ends.
constexpr double always = 0x1p32;                      // chances count in this, as the numbers that are drawn

Cell cellAt(Vec place)
{
    // The clamp comes before the cast, so places outside land in the edge cells: x = 0.05 gives
    // 3.25 / 0.1 = 32.5, column 32, and x = 5 gives column 63.
    const auto index = [](float way, int count)
    { return (std::uint8_t) std::clamp(way / cellSize, 0.0f, (float) (count - 1)); };
    return { index(place.x + corner.x, cellColumns), index(place.y + corner.y, cellRows) };
}

double squaredDistance(Cell a, Cell b)
{
    const Vec way = centreOf(a) - centreOf(b);
    return dot(way, way);
}
} // namespace

Vec centreOf(Cell cell)
{
    return Vec { ((float) cell.column + 0.5f) * cellSize, ((float) cell.row + 0.5f) * cellSize } - corner;
}

int membraneColumn(const Settings& settings)
{
    // The clamp leaves at least one column on either side. A divider of 0 gives 3.2 / 0.1 = 32, so
    // columns 0 to 31 lie to the left.
    return std::clamp((int) std::lround((settings.divider + corner.x) / cellSize), 1, cellColumns - 1);
}

// Goes back from the rounded column, so it agrees with the edge that hop tests rather than with
// the raw divider.
float membranePosition(const Settings& settings) { return (float) membraneColumn(settings) * cellSize - corner.x; }

std::array<Species, 2> statistics(const State& state, const Settings& settings)
{
    std::array<Species, 2> both {};
    const int membrane = membraneColumn(settings);
    for (const Tracer& tracer : state.inside())
    {
        Species& species = both[tracer.species];
        ++species.count;
        species.left += tracer.cell.column < membrane;
        species.meanSquare += squaredDistance(tracer.cell, tracer.start);
        // The difference covers only the time since this tracer came in, even if the diffusivity
        // has changed meanwhile.
        species.expected += state.spread[tracer.species] - tracer.startSpread;
    }
    for (Species& species : both)
        if (species.count > 0)
        {
            species.meanSquare /= species.count;
            species.expected /= species.count;
        }
    return both;
}

bool Room::configure(const Parameters& p, const Pass&)
{
    // Filled by position, so the order must follow the fields of Settings; two swapped switches
    // would still compile.
    settings = { { p.value("diffusionDA"), p.value("diffusionDB") },
                 { p.value("diffusionPassA"), p.value("diffusionPassB") },
                 { Vec { p.value("diffusionProbeAX"), p.value("diffusionProbeAY") },
                   Vec { p.value("diffusionProbeBX"), p.value("diffusionProbeBY") } },
                 p.value("diffusionDivider"), p.value("diffusionProbeRadius"), p.whole("diffusionBurst"),
                 p.isOn("diffusionMembrane"), p.isOn("diffusionAbsorb"), p.isOn("diffusionDensity") };
    return false;
}

void Room::reset()
{
    clock = {};
    renew(state);
}

void Room::press(const Key& key, Impacts& impacts)
{
    const int species = key.note > 66 ? 1 : 0;
    // Velocity 1 brings the full burst. At 0.5, a burst of 36 gives 0.675 * 36 = 24.3, so 24
    // particles.
    inject(inlets[species], species, (int) std::lround((0.65f * key.velocity + 0.35f) * (float) settings.burst), key.root,
           impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    // The codes are consecutive, so the difference is the species index.
    if (gesture.code == injectA || gesture.code == injectB)
        inject(gesture.point, gesture.code - injectA, settings.burst, gesture.root, impacts);
}

void Room::inject(Vec place, int species, int count, int root, Impacts& impacts)
{
    // Only free places are filled: with 400 tracers inside, a burst of 36 brings in 20. With none
    // free, no event sounds either.
    count = std::min(count, (int) mostTracers - state.count);
    if (count < 1)
        return;
    const Cell cell = cellAt(place);
    for (Tracer& tracer : std::span(state.tracers).subspan((std::size_t) state.count, (std::size_t) count))
        tracer = { cell, cell, (std::uint8_t) species, 0, state.spread[(std::size_t) species] };
    state.count += count;

    const float strength = std::min(0.032f * (float) count, 2.1f) + 3.3f;
    impacts.add({ .position = centreOf(cell) * 1.4f, .energy = strength, .speed = strength,
                  .note = root + (species == 0 ? 55 : 62), .contact = Contact::diffusionInject });
}

void Room::step(int root, Impacts& impacts)
{
    std::array<double, 2> chances {};                  // to hop
    for (std::size_t species = 0; species < chances.size(); ++species)
    {
        const double spread = 4.0 * settings.diffusivity[species] * roomStep;
        state.spread[species] += spread;
        // A hop taken with chance p adds p * 0.01 to the expected mean square, so a spread of
        // 0.004 needs p = 0.4. The cap allows one hop a step at most.
        chances[species] = always * std::min(spread / 0.01, 1.0);      // one hop is 0.01 µm²
    }
    for (std::int32_t i = 0; i < state.count;)
    {
        Tracer& tracer = state.tracers[(std::size_t) i];
        // hop draws its own numbers only after this draw succeeds, so changing the order of the
        // tests changes the whole random sequence that follows.
        if (chances[tracer.species] > state.random.next() && !hop(tracer))
        {
            tracer = state.tracers[(std::size_t) --state.count];       // the last has not moved yet, and is next
            continue;
        }
        // Also runs for a tracer that stayed put, as it may have come in inside a probe, or the
        // probe may have been moved onto it.
        touchProbes(tracer);
        ++i;
    }

    constexpr int stepsBetweenReports = 18;
    if (++state.steps % stepsBetweenReports == 0)
        report(root, impacts);
}

// To a neighbouring cell, if the walls and the membrane allow it. False: a wall has kept it.
bool Room::hop(Tracer& tracer)
{
    constexpr struct { int right, down; } ways[] = { { 1, 0 }, { -1, 0 }, { 0, 1 }, { 0, -1 } };
    // The top two bits of the draw pick one of the four ways with equal weight.
    const auto [right, down] = ways[state.random.next() >> 30];
    const int column = tracer.cell.column + right, row = tracer.cell.row + down;
    // Tested as int before the cast below, where column -1 would become 255.
    if (column < 0 || column >= cellColumns || row < 0 || row >= cellRows)
    {
        if (settings.absorb)
            state.tallies[absorbed].add(centreOf(tracer.cell));
        // An absorbing wall makes step remove the tracer; otherwise it stays in its cell and its
        // turn is spent.
        return !settings.absorb;
    }
    const Cell target { (std::uint8_t) column, (std::uint8_t) row };
    const int membrane = membraneColumn(settings);
    // Only a move between the two sides asks for passage: with the membrane at 32, that is 31 to
    // 32 or back.
    if (settings.membrane && (tracer.cell.column < membrane) != (column < membrane))
    {
        const bool passes = always * settings.passage[tracer.species] > state.random.next();
        state.tallies[passes ? passed : rejected].add(centreOf(target));
        if (!passes)
            return true;
    }
    tracer.cell = target;
    return true;
}

// Only the first arrival counts.
void Room::touchProbes(Tracer& tracer)
{
    const Vec place = centreOf(tracer.cell);
    for (std::size_t probe = 0; probe < settings.probes.size(); ++probe)
    {
        const Vec way = place - settings.probes[probe];
        const auto mark = (std::uint8_t) (1u << probe);
        // Compares squares, which saves the root; a cell centre exactly on the rim counts as
        // inside.
        if ((tracer.reached & mark) != 0 || dot(way, way) > settings.probeRadius * settings.probeRadius)
            continue;
        tracer.reached |= mark;
        // Relies on reachedB following reachedA in Happening.
        state.tallies[reachedA + probe].add(place);
    }
}

// What happened lately sounds as one event of each kind, from the middle of where it happened.
void Room::report(int root, Impacts& impacts)
{
    // Indexed by Happening, so the rows must keep the order of that enum.
    constexpr struct { Contact contact; int interval; } cues[happenings] = {
        { Contact::diffusionPass, 65 },   { Contact::diffusionReject, 54 }, { Contact::diffusionProbeA, 70 },
        { Contact::diffusionProbeB, 77 }, { Contact::diffusionOut, 46 } };
    for (std::size_t kind = 0; kind < happenings; ++kind)
    {
        Tally& tally = state.tallies[kind];
        if (tally.recent == 0)
            continue;
        const auto recent = (float) tally.recent;
        // One event gives 3.25, four give 0.72 * 2 + 3.25 = 4.69, and from 18 on it stays at 6.25.
        const float strength = std::min(0.72f * std::log2(recent), 3.0f) + 3.25f;
        impacts.add({ .position = tally.sum * (1.4f / recent), .energy = strength, .speed = strength,
                      .note = root + cues[kind].interval, .contact = cues[kind].contact });
        tally = { .total = tally.total };
    }
}

Reading Room::measure() const
{
    const auto [a, b] = statistics(state, settings);
    // At least 1, so an empty chamber measures 0 instead of dividing by 0.
    const double total = std::max(1, a.count + b.count);
    const double meanSquare = (a.count * a.meanSquare + b.count * b.meanSquare) / total;
    const double pitch = 0.5 * std::log1p(meanSquare);
    return { .value = meanSquare,
             .pitch = pitch,
             .level = 0.42,
             .brightness = pitch,
             .pan = 0.35 * (b.count - a.count) / total };
}

Picture Room::picture() const
{
    Picture picture { settings, statistics(state, settings), {}, {}, state.count };
    std::ranges::transform(state.tallies, picture.totals.begin(), &Tally::total);
    // Walkers beyond the count stay zeroed; readers go through Picture::inside.
    std::ranges::transform(state.inside(), picture.walkers.begin(),
                           [](const Tracer& tracer) { return Picture::Walker { tracer.cell, tracer.species }; });
    return picture;
}

void Room::archive(Archive& archive)
{
    // The count comes first, since it decides how many tracers follow.
    archive.within(state.count, 0, (std::int32_t) mostTracers);
    archive(state.steps, state.random.state, state.spread);
    archive.require(state.steps >= 0 && state.random.state != 0);
    const auto archiveCell = [&](Cell& cell)
    {
        archive.within(cell.column, 0, cellColumns - 1);
        archive.within(cell.row, 0, cellRows - 1);
    };
    for (Tracer& tracer : archive.first(state.count, state.tracers))
    {
        archiveCell(tracer.cell);
        archiveCell(tracer.start);
        archive.within(tracer.species, 0, 1);
        archive.within(tracer.reached, 0, 3);
        archive(tracer.startSpread);
        // Needs the spreads restored above. A start beyond the present spread would make the
        // expected value in statistics negative.
        archive.require(0.0 <= tracer.startSpread && tracer.startSpread <= state.spread[tracer.species & 1u]);
    }
    for (Tally& tally : state.tallies)
    {
        archive(tally.total);
        // A tracer adds at most one event of a kind in a step, and report clears after 18 steps.
        archive.within(tally.recent, 0, 18 * mostTracers);
        archive(tally.sum);
    }
}
} // namespace kelmo::diffusion
