/*
 * Plays up to three solitary waves that overtake each other in a canal. modelOf turns their
 * heights and starts into a sum of exponentials, the exact many-soliton solution of the
 * Korteweg-de Vries equation, and surfaceAt reads height and slope from it at any place and time,
 * so nothing is integrated and no error builds up. The room only advances a time and a drifting
 * view; after each step it compares crossings, crests and gauges with the state of the step before
 * and reports what changed. Heights count in depths of the water.
 */
#include "rooms/SolitonCanal.h"

#include <cmath>

namespace kelmo::canal
{
namespace
{
constexpr double stepsPerSecond = 150.0;
constexpr double longestTime = 1400.0;
constexpr double lowestCrest = 0.015;

// How two waves change each other: the closer their heights, the farther they push.
double interaction(const Soliton& a, const Soliton& b)
{
    // Steepnesses of 2 to 1 give 2 ln(1/3), about -2.2. Equal ones would give minus infinity,
    // which is why only distinct waves may come here.
    return 2.0 * std::log(std::abs(a.steepness - b.steepness) / (a.steepness + b.steepness));
}

void addSoliton(Model& model, const Waves& waves, std::size_t i)
{
    const double height = waves.heights[i], start = waves.starts[i];
    // Looks at the waves added so far, so of two equal heights the first one stays and the later
    // is left out of pairs, terms and crests.
    const bool isDistinct = std::ranges::none_of(model.solitons, [height](const Soliton& other)
    {
        return other.isDistinct && std::abs(other.height - height) <= 1.0e-5;
    });
    const double steepness = std::sqrt(0.75 * height);
    // A height of 0.48 gives a steepness of 0.6 and a speed of 0.24. Start and origin begin alike;
    // meet then moves the origin of a slower wave.
    model.solitons[i] = { height, steepness, 0.5 * height, start, start, 0.0, isDistinct };
    // The area under one wave is twice its height over its steepness, in squared depths; the depth
    // squared makes it an area in the canal's own units.
    if (isDistinct)
        model.volume += 2.0 * waves.depth * waves.depth * height / steepness;
}

// The faster wave is pushed ahead and the slower one back, wherever they meet.
void meet(Model& model, std::size_t i, std::size_t j)
{
    const bool firstIsFaster = model.solitons[i].speed > model.solitons[j].speed;
    Soliton& faster = model.solitons[firstIsFaster ? i : j];
    Soliton& slower = model.solitons[firstIsFaster ? j : i];
    const double push = interaction(faster, slower);           // negative
    faster.shift -= push / (2.0 * faster.steepness);
    slower.shift += push / (2.0 * slower.steepness);
    // In the sum of exponentials a slower wave that is still ahead stands in front of its origin
    // by just this much. Moving the origin back cancels that, so the wave sets out from its start
    // and shows the push only after the meeting.
    slower.origin += push / (2.0 * slower.steepness);

    // Where the unpushed paths cross: starts of -10 and 5 with speeds 0.3 and 0.1 meet after 75,
    // at 12.5. A negative time means that the faster wave was ahead from the beginning, so there
    // is no crossing to sound.
    const double time = (slower.start - faster.start) / (faster.speed - slower.speed);
    if (time < 0.0)
        return;
    model.crossings.add({ time, faster.speed * time + faster.start, (std::int32_t) (firstIsFaster ? j : i) });
    // Leaves time for the two waves to part before the run ends.
    model.horizon = std::max(model.horizon, time + 150.0);
}

template <typename Visit> void forEachPair(const Model& model, unsigned subset, Visit visit)
{
    // Bit i of the subset stands for wave i.
    const auto isIn = [&](std::size_t i) { return model.solitons[i].isDistinct && (subset >> i & 1u) != 0; };
    for (std::size_t i = 0; i < mostWaves; ++i)
        for (std::size_t j = i + 1; j < mostWaves; ++j)
            if (isIn(i) && isIn(j))
                visit(i, j);
}

// Adds one exponential for a set of waves: the sum of their exponents and of the interaction of
// each pair among them. The empty set gives the constant 1, without which a single wave would have
// no shape. A set with a wave that is not distinct is dropped whole.
void addTerm(Model& model, unsigned subset)
{
    Term term {};
    for (std::size_t i = 0; i < mostWaves; ++i)
        if ((subset >> i & 1u) != 0)
        {
            const Soliton& soliton = model.solitons[i];
            if (!soliton.isDistinct)
                return;
            term.perLength += 2.0 * soliton.steepness;
            term.perTime -= 2.0 * soliton.steepness * soliton.speed;
            term.phase -= 2.0 * soliton.steepness * soliton.origin;
        }
    forEachPair(model, subset, [&](std::size_t i, std::size_t j)
    {
        term.phase += interaction(model.solitons[i], model.solitons[j]);
    });
    model.terms.add(term);
}

// Where crests can be: wide enough for each wave, pushed or not.
std::pair<double, double> reachOf(const Model& model, double time)
{
    double left = 1.0e9, right = -1.0e9;
    for (const Soliton& soliton : model.solitons)
        if (soliton.isDistinct)
        {
            // At 2.5 over the steepness from its crest a lone wave has sunk below 3 % of its
            // height.
            const double centre = soliton.speed * time + soliton.start, width = 2.5 / soliton.steepness;
            left = std::min(left, centre + std::min(soliton.shift, 0.0) - width);
            right = std::max(right, centre + std::max(soliton.shift, 0.0) + width);
        }
    return { left, right };
}

Crest crestBetween(const Model& model, double left, double right, double time)
{
    // Needs a rising slope on the left and none on the right, as crestsAt ensures. Nine halvings
    // leave 1/512 of the interval.
    for (int halving = 0; halving < 9; ++halving)
    {
        const double middle = (left + right) / 2.0;
        (surfaceAt(model, middle, time).slope > 0.0 ? left : right) = middle;
    }
    const double top = (left + right) / 2.0;
    return { top, surfaceAt(model, top, time).height };
}
} // namespace

Model modelOf(const Waves& waves)
{
    Model model;
    model.shallowSpeed = std::sqrt(waves.depth * waves.gravity);
    for (std::size_t i = 0; i < (std::size_t) waves.count; ++i)
        addSoliton(model, waves, i);
    // Has to wait until all waves are added, and must come before the terms, which take up the
    // origins that meet moves. 7 selects all three waves.
    forEachPair(model, 7, [&](std::size_t i, std::size_t j) { meet(model, i, j); });
    model.horizon = std::min(model.horizon, longestTime);
    for (unsigned subset = 0; subset < 8; ++subset)
        addTerm(model, subset);
    return model;
}

// Height is 4/3 of the second derivative of the logarithm of the sum, and slope 4/3 of the third.
// Both come without differences, as the variance and third central moment of perLength under the
// weights. For one wave of height 0.48 at its crest, the weights are 1 and 1 and perLength is 0
// and 1.2: the mean is 0.6, the variance 0.36, the height 0.48 and the slope 0.
Surface surfaceAt(const Model& model, double x, double time)
{
    std::array<double, 8> weights {};
    double largest = 0.0;                          // taken out, or the weights would overflow
    for (std::size_t i = 0; i < model.terms.count; ++i)
    {
        const Term& term = model.terms.entries[i];
        weights[i] = term.perLength * x + term.perTime * time + term.phase;
        largest = std::max(largest, weights[i]);
    }
    double sum = 0.0, mean = 0.0;
    for (std::size_t i = 0; i < model.terms.count; ++i)
    {
        // The greatest weight becomes 1, so the sum below cannot be zero.
        weights[i] = std::exp(weights[i] - largest);
        sum += weights[i];
        mean += weights[i] * model.terms.entries[i].perLength;
    }
    mean /= sum;
    double square = 0.0, cube = 0.0;
    for (std::size_t i = 0; i < model.terms.count; ++i)
    {
        const double distance = model.terms.entries[i].perLength - mean;
        square += weights[i] * distance * distance;
        cube += weights[i] * distance * distance * distance;
    }
    return { 4.0 / 3.0 * square / sum, 4.0 / 3.0 * cube / sum };
}

// The waves as they would run without pushing each other: simply added, each on its path from the
// start.
double referenceAt(const Model& model, double x, double time)
{
    double height = 0.0;
    for (const Soliton& soliton : model.solitons)
        if (soliton.isDistinct)
        {
            const double distance = soliton.steepness * (x - (soliton.speed * time + soliton.start));
            // The squared hyperbolic secant written with a decaying exponential, which goes to 0
            // far from the crest where a cosh would overflow.
            const double decay = std::exp(-2.0 * std::abs(distance));
            height += 4.0 * soliton.height * decay / ((1.0 + decay) * (1.0 + decay));
        }
    return height;
}

Crests crestsAt(const Model& model, double time)
{
    constexpr int parts = 160;
    const auto [left, right] = reachOf(model, time);
    Crests crests;
    double x = left;
    Surface before = surfaceAt(model, x, time);
    for (int i = 1; i <= parts; ++i)
    {
        const double next = left + i * (right - left) / parts;
        const Surface now = surfaceAt(model, next, time);
        // A slope of exactly 0 closes a rise but does not open one, so a crest that falls on a
        // sample is counted once. The height keeps out faint ripples.
        if (before.slope > 0.0 && now.slope <= 0.0 && std::max(before.height, now.height) > lowestCrest)
        {
            const Crest crest = crestBetween(model, x, next, time);
            crests.list.add(crest);
            if (crest.height > crests.highest.height)
                crests.highest = crest;
        }
        x = next;
        before = now;
    }
    return crests;
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    settings.clock = p.value("canalClock");
    settings.drift = p.value("canalDrift");
    settings.showsReference = p.isOn("canalReference");
    settings.repeats = p.isOn("canalLoop");

    const Gauges gauges { p.value("canalSpan"), { p.value("canalGateA"), p.value("canalGateB") },
                          p.value("canalThreshold") };
    // The exchange stores the new gauges first, so syncGauges already reads them. A restored take
    // keeps the flags that it was saved with.
    if (std::exchange(settings.gauges, gauges) != gauges && !pass.restored)
        syncGauges();

    const Waves waves { p.value("canalDepth"), p.value("canalGravity"),
                        { p.value("canalHeightA"), p.value("canalHeightB"), p.value("canalHeightC") },
                        { p.value("canalStartA"), p.value("canalStartB"), p.value("canalStartC") },
                        std::clamp(p.whole("canalCount"), 1, (int) mostWaves) };
    // Other waves start anew, and to find their crests takes half a sample's time. A single change counts at once, but of
    // a host's curve only one value for each picture.
    mayStartAnew |= pass.pictureDue || pass.entered || pass.restored;
    // The permission is used up only when the waves do differ; until then it waits for the next
    // change.
    const bool isNew = waves != settings.waves && std::exchange(mayStartAnew, false);
    if (isNew)
    {
        settings.waves = waves;
        model = modelOf(waves);
    }
    // restart raises the generation, so 0 means that no run was ever prepared.
    if (pass.restored && state.generation == 0)    // a take that was recorded before anyone had been here
        reset();
    return isNew;
}

void Room::restart(bool running)
{
    // The crests of the start are the baseline for watchCrests; otherwise the first step would
    // sound a merger or a parting.
    const Crests crests = crestsAt(model, 0.0);
    state = { .topHeight = crests.highest.height, .generation = state.generation + 1,
              .crestCount = (std::int32_t) crests.list.count, .isRunning = running };
    // Comes after the new state, whose time and centre it reads. A gauge that starts under a wave
    // stays silent.
    syncGauges();
}

void Room::launch(int note, Impacts& impacts)
{
    restart(true);
    report(Contact::canalLaunch, 0.61, 0.0, note, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture || gesture.code == launchWaves)
        launch(gesture.root + 60, impacts);
    else if (gesture.code == returnToStart)
        restart(false);
}

void Room::advance(const Tick& tick, Impacts& impacts)
{
    // The product is the share of a step in one tick: 1/320 for a tick of 1/48000 s. While the run
    // stands still, the clock is not asked.
    if (state.isRunning && state.clock.isDue(stepsPerSecond * tick.seconds))
        step(tick, impacts);
}

void Room::step(const Tick& tick, Impacts& impacts)
{
    const double before = state.time;
    // The last step is cut short to end at the horizon.
    const double length = std::min(model.horizon - before, tick.timeScale * settings.clock / stepsPerSecond);
    state.time += length;
    state.centre += length * settings.drift;
    // Time and centre are already advanced here, as all three calls read them; the old time marks
    // where the step began.
    passCrossings(before, tick.root, impacts);
    watchCrests(tick.root, impacts);
    readGauges(tick.root, impacts);
    if (state.time < model.horizon)
        return;
    // A repeat starts over without the sound of a launch.
    if (settings.repeats)
        restart(true);
    else
        state.isRunning = false;
}

void Room::passCrossings(double before, int root, Impacts& impacts)
{
    // Open at the old time and closed at the new one, so a crossing on the border of two steps
    // sounds once. The slower wave's index picks the note, 69 to 71 above the root.
    for (const Crossing& crossing : model.crossings)
        if (before < crossing.time && crossing.time <= state.time)
        {
            ++state.crossingsPassed;
            report(Contact::canalReference, 0.55, crossing.position - state.centre, root + 69 + crossing.slower, impacts);
        }
}

// The highest crest sinks while two waves merge, and rises again as they part.
void Room::watchCrests(int root, Impacts& impacts)
{
    constexpr double smallestChange = 2.0e-6;
    const Crests crests = crestsAt(model, state.time);
    const double position = crests.highest.position - state.centre;
    const auto count = (std::int32_t) crests.list.count;
    if (count < state.crestCount)
    {
        // Each merger may have a minimum of its own.
        state.isFalling = state.hadMinimum = false;
        report(Contact::canalMerge, 0.67, position, root + 52, impacts);
    }
    else if (count > state.crestCount)
        report(Contact::canalSeparate, 0.67, position, root + 76, impacts);

    // Twins that were left out are not counted, or the waves would seem merged for the whole run.
    const auto waves = std::ranges::count_if(model.solitons, [](const Soliton& s) { return s.isDistinct; });
    const double change = crests.highest.height - state.topHeight;
    // Sounds once, when the top has sunk by more than the smallest change in some step and later
    // rises by more than it in another. Smaller changes leave the search as it is.
    if (count < waves && !state.hadMinimum)
    {
        if (change < -smallestChange)
            state.isFalling = true;
        else if (state.isFalling && change > smallestChange)
        {
            state.hadMinimum = true;
            report(Contact::canalMinimum, 0.58, position, root + 59, impacts);
        }
    }
    state.crestCount = count;
    state.topHeight = crests.highest.height;
}

void Room::readGauges(int root, Impacts& impacts)
{
    constexpr double hysteresis = 0.002;
    constexpr struct { Contact contact; int interval; } cues[] = { { Contact::canalProbeA, 64 },
                                                                   { Contact::canalProbeB, 71 } };
    for (std::size_t gauge = 0; gauge < std::size(cues); ++gauge)
    {
        const double height = heightAt(gauge);
        // With a threshold of 0.2 a gauge sounds at 0.202 and is ready again only at 0.198. In
        // between it keeps its flag, so a surface that lingers at the threshold does not chatter.
        if (height <= settings.gauges.threshold - hysteresis)
            state.isHigh[gauge] = false;
        else if (height >= settings.gauges.threshold + hysteresis && !std::exchange(state.isHigh[gauge], true))
            report(cues[gauge].contact, std::clamp(2.1 * height + 0.45, 0.48, 0.83), offsetOf(gauge),
                   root + cues[gauge].interval, impacts);
    }
}

// A gauge that is moved, or a threshold, makes no sound.
void Room::syncGauges()
{
    for (std::size_t gauge = 0; gauge < state.isHigh.size(); ++gauge)
        state.isHigh[gauge] = heightAt(gauge) >= settings.gauges.threshold;
}

// Places are shares of the visible span: 0.25 of a span of 40 is 10 to the left of the middle.
double Room::offsetOf(std::size_t gauge) const { return (settings.gauges.places[gauge] - 0.5) * settings.gauges.span; }

double Room::heightAt(std::size_t gauge) const
{
    return surfaceAt(model, offsetOf(gauge) + state.centre, state.time).height;
}

// The visible canal is 6 units of the room wide; `position` counts from its middle.
void Room::report(Contact contact, double strength, double position, int note, Impacts& impacts) const
{
    // What happens out of view sounds at the edge: 30 from the middle of a span of 40 would be 4.5
    // and becomes 3.
    const double x = std::clamp(position * 6.0 / settings.gauges.span, -3.0, 3.0);
    impacts.add({ .position = { (float) x, 0.0f }, .energy = (float) strength, .speed = (float) (2.7 * strength + 1.4),
                  .impulse = (float) strength, .note = std::clamp(note, 24, 108), .contact = contact });
}

Reading Room::measure() const
{
    const double height = heightAt(0) * settings.waves.depth;      // m
    return { .value = height,
             .pitch = 1.65 * height + 0.23 + 0.26 * std::tanh(std::log(model.shallowSpeed / 2.8)),
             .level = 2.3 * height + 0.2,
             .brightness = 2.2 * height,
             .pan = 1.2 * (settings.gauges.places[0] - 0.5) };
}

Picture Room::picture() const
{
    // The two empty members at the end are filled below, at places that include both edges of the
    // view.
    Picture picture { settings, model, state, crestsAt(model, state.time), { heightAt(0), heightAt(1) }, {}, {} };
    for (std::size_t i = 0; i < picture.surface.size(); ++i)
    {
        const double share = (double) i / (double) (picture.surface.size() - 1);
        const double x = (share - 0.5) * settings.gauges.span + state.centre;
        picture.surface[i] = (float) surfaceAt(model, x, state.time).height;
        picture.reference[i] = (float) referenceAt(model, x, state.time);
    }
    return picture;
}

void Room::archive(Archive& archive)
{
    // The bound is the cap that modelOf puts on the horizon, so the two have to change together.
    // The model itself is not stored; configure builds it from the parameters.
    archive.within(state.time, 0.0, longestTime);
    archive.fraction(state.clock.phase);
    archive.within(state.centre, -351.0, 351.0);
    archive.within(state.topHeight, 0.0, 3.0);
    archive(state.generation);
    // Three waves form three pairs, and each pair crosses at most once in a run.
    archive.within(state.crossingsPassed, 0, 3);
    archive.within(state.crestCount, 0, 4);
    archive(state.isHigh, state.isRunning, state.isFalling, state.hadMinimum);
}
} // namespace kelmo::canal
