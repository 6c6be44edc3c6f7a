/*
 * Simulates a square of magnets, each pulled by its four neighbours and a common field, and turns
 * its large changes into events. step() moves the field and the clocks on; when a sweep is due, it
 * runs sweep() and hands the magnetization from before it to listen(). Single magnets are turned
 * through turn(), which keeps the sum and the bond energy up to date, while code that writes spins
 * directly has to call count() afterwards. The spins are zero at first, so reset() or a filled
 * archive must come before the first sweep.
 */
#include "rooms/Ising.h"

#include "common/Turn.h"

#include <cmath>
#include <cstdlib>

namespace kelmo::ising
{
namespace
{
constexpr auto stepLength = (float) roomStep;          // seconds
constexpr float longestPulse = 0.85f, strongestPulse = 2.0f;
constexpr float clear = 0.13f;                         // a magnetization below has no direction

// Adding the side first turns -1 into 27 instead of a negative remainder; this holds down to one
// whole side below zero.
constexpr int siteAt(int column, int row) { return (row + side) % side * side + (column + side) % side; }

// Left, right, up and down of each magnet.
constexpr auto neighbours = []
{
    std::array<std::array<std::int16_t, 4>, sites> table {};
    for (int row = 0; row < side; ++row)
        for (int column = 0; column < side; ++column)
            table[(std::size_t) siteAt(column, row)] = {
                (std::int16_t) siteAt(column - 1, row), (std::int16_t) siteAt(column + 1, row),
                (std::int16_t) siteAt(column, row - 1), (std::int16_t) siteAt(column, row + 1) };
    return table;
}();

int spinsAround(const State& state, int site)
{
    int sum = 0;
    for (const std::int16_t neighbour : neighbours[(std::size_t) site])
        sum += state.spins[(std::size_t) neighbour];
    return sum;
}

void turn(State& state, int site)
{
    std::int8_t& spin = state.spins[(std::size_t) site];
    // Both totals change by the old spin, so they come before the flip. An up magnet among four
    // others that are up adds 8 to the bond energy and takes 2 from the sum.
    state.bondEnergy += 2 * spin * spinsAround(state, site);
    state.sum -= 2 * spin;
    spin = (std::int8_t) -spin;
}

void count(State& state)
{
    // With all 784 magnets up, this reaches -3136, and the bond energy becomes -1568.
    int twice = 0;
    state.sum = 0;
    for (int site = 0; site < sites; ++site)
    {
        state.sum += state.spins[(std::size_t) site];
        twice -= state.spins[(std::size_t) site] * spinsAround(state, site);
    }
    state.bondEnergy = twice / 2;                      // each pair was met from both ends
}

std::int8_t firstSpin(State& state, int initial, int column)
{
    switch (initial)
    {
        case 0: return (state.random.next() & 1u) != 0 ? 1 : -1;
        case 1: return 1;
        case 2: return -1;
        default: return column < side / 2 ? 1 : -1;
    }
}

int signOf(float magnetization) { return magnetization > clear ? 1 : magnetization < -clear ? -1 : 0; }

Vec placeOf(int column, int row)
{
    // The centres of the cells spread over 8 by 5 units around the origin, so column 0 lies at
    // about -3.86.
    return { (((float) column + 0.5f) / side - 0.5f) * 8.0f, (((float) row + 0.5f) / side - 0.5f) * 5.0f };
}

void report(Contact contact, Vec place, float strength, int note, Impacts& impacts)
{
    impacts.add({ .position = place, .energy = strength, .speed = strength, .note = note, .contact = contact });
}
} // namespace

float magnetization(const State& state) { return (float) state.sum / sites; }

float effectiveField(const State& state, const Settings& settings)
{
    // A triangle wave: phase 0 pulls down with the full amplitude, 0.5 pulls up with it, and at
    // 0.25 and 0.75 the swing is zero.
    const float swing = settings.cycle ? (1.0f - 4.0f * std::abs(state.phase - 0.5f)) * settings.amplitude : 0.0f;
    return swing + settings.field + (state.pulseTime > 0.0f ? state.pulseField : 0.0f);
}

float energyPerSpin(const State& state, const Settings& settings)
{
    return ((float) state.bondEnergy - (float) state.sum * effectiveField(state, settings)) / sites;
}

bool Room::configure(const Parameters& p, const Pass& pass)
{
    const std::int32_t before = settings.initial;
    settings = { p.whole("isingInitial"), p.value("isingTemperature"), p.value("isingField"), p.value("isingRate"),
                 p.value("isingAmplitude"), p.value("isingFrequency"), p.value("isingOrder"), p.isOn("isingCycle") };
    if (pass.restored && state.generation == 0)
        reset();                                       // a take may have been stored before there was a field
    // Tells the caller only of a new starting pattern; the other settings act on the field as it
    // stands.
    return settings.initial != before;
}

void Room::reset()
{
    clock = {};
    // All but the number of starts goes back to its default, the random seed included, so a random
    // start lays out the same field each time.
    state = { .generation = state.generation + 1 };
    for (int site = 0; site < sites; ++site)
        state.spins[(std::size_t) site] = firstSpin(state, settings.initial, site % side);
    count(state);
    // Sign and order come from the new field itself. Else a start with all magnets up would sound
    // as newly ordered after its first sweep.
    state.sign = signOf(magnetization(state));
    state.ordered = std::abs(magnetization(state)) >= settings.order;
}

// A key holds a field of its own against the magnets, upwards from middle C on.
void Room::press(const Key& key, Impacts&)
{
    // The field runs from 0.45 at velocity 0 to 2 at velocity 1. A new key replaces the pulse of
    // the last one instead of adding to it.
    const float field = std::min(1.55f * key.velocity + 0.45f, strongestPulse);
    state.pulseField = key.note < 60 ? -field : field;
    state.pulseTime = longestPulse;
}

// The mouse turns the magnets around a place: up with argument 0, else down.
void Room::launch(const Gesture& gesture, Impacts& impacts)
{
    const auto cellOf = [](float place) { return (int) std::clamp(place, 0.0f, (float) (side - 1)); };
    const int column = cellOf(gesture.point.x), row = cellOf(gesture.point.y);
    const int spin = gesture.code == 0 ? 1 : -1;
    bool changed = false;
    // The two loops cover a diamond of 13 magnets, five of them in its middle row; at an edge it
    // continues on the opposite side.
    for (int down = -2; down <= 2; ++down)
        for (int right = std::abs(down) - 2; right <= 2 - std::abs(down); ++right)
            if (const int site = siteAt(column + right, row + down); state.spins[(std::size_t) site] != spin)
            {
                turn(state, site);
                changed = true;
            }
    // Painting over magnets that already point this way stays silent.
    if (changed)
        report(Contact::isingSeed, placeOf(column, row), 2.9f, gesture.root + (spin > 0 ? 72 : 60), impacts);
}

void Room::advance(const Tick& tick, Impacts& impacts)
{
    clock.run(tick.steps, [&] { step(tick, impacts); });
}

void Room::step(const Tick& tick, Impacts& impacts)
{
    if (settings.cycle)
        state.phase = fraction(state.phase + settings.frequency * stepLength);
    state.pulseTime = std::max(state.pulseTime - stepLength, 0.0f);
    state.quietTime = std::max(state.quietTime - stepLength, 0.0f);
    state.sweepClock += settings.rate * stepLength;
    if (state.sweepClock < 1.0f)
        return;
    // The remainder is kept, so the sweeps hold their rate on average even though they start only
    // on whole steps.
    state.sweepClock -= 1.0f;
    ++state.sweeps;
    // Taken right before the sweep, so magnets painted since the last one do not count as a jump.
    const float before = magnetization(state);
    const int lastTurned = sweep(effectiveField(state, settings));
    listen(before, lastTurned, tick, impacts);
}

// A turn that saves energy always happens, another the more often the warmer it is. Returns the last magnet that turned.
int Room::sweep(float field)
{
    constexpr double always = 0x1p32;
    std::array<std::array<double, 5>, 2> chances {};   // for a spin down or up, and -4, -2 ... 4 around it
    for (int up = 0; up < 2; ++up)
        for (int around = 0; around < 5; ++around)
        {
            // The energy that a turn would cost. An up magnet among four up ones, without a field,
            // costs 8; at a temperature of 2.15 it turns in exp(-8 / 2.15), or about 2.4 %, of its
            // tries. The field stays the same for the whole sweep, so ten chances cover every
            // case.
            const float cost = 2.0f * (up != 0 ? 1.0f : -1.0f) * ((float) (2 * around - 4) + field);
            chances[(std::size_t) up][(std::size_t) around] =
                cost <= 0.0f ? always : always * std::exp(-cost / settings.temperature);
        }

    int turned = 0, last = 0;
    for (int attempt = 0; attempt < sites; ++attempt)
    {
        // Magnets are drawn by chance, so one sweep may try some of them several times and others
        // not at all.
        const auto site = (int) (state.random.next() % sites);
        const bool isUp = state.spins[(std::size_t) site] > 0;
        const int around = (spinsAround(state, site) + 4) / 2;
        // A chance of 2^32 lies above any 32-bit number, so a turn that costs nothing is never
        // refused.
        if (chances[isUp][(std::size_t) around] <= state.random.next())
            continue;
        turn(state, site);
        last = site;
        ++turned;
    }
    state.acceptance = (float) turned / sites;
    // If no magnet turned this is 0, which does no harm: the magnetization has not moved either,
    // and listen() returns before it uses the place.
    return last;
}

void Room::listen(float before, int lastTurned, const Tick& tick, Impacts& impacts)
{
    const float now = magnetization(state), strength = std::abs(now);
    if (const int sign = signOf(now); sign != 0)
    {
        // The last clear sign outlives any time spent near zero, so a slow reversal sounds too,
        // and just once. A start without a clear sign has 0 here and reports none.
        if (sign == -state.sign)
            report(Contact::isingReversal, { 2.0f * (float) sign, 0.0f }, 5.6f, tick.root + (sign > 0 ? 64 : 52), impacts);
        state.sign = sign;
    }

    constexpr float hysteresis = 0.07f;
    // At the default threshold of 0.74, order begins at 0.74 and ends only below 0.67, so small
    // wavering does not repeat the event.
    if (state.ordered)
        state.ordered = strength >= settings.order - hysteresis;
    else if (strength >= settings.order)
    {
        state.ordered = true;
        report(Contact::isingOrder, { 3.0f * now, -1.9f }, 6.2f, tick.root + (now > 0.0f ? 76 : 67), impacts);
    }

    const float jump = std::abs(now - before);
    // Each turn moves the magnetization by 2 / 784, so a jump takes at least 40 more turns one way
    // than the other.
    if (jump < 0.1f || state.quietTime > 0.0f)
        return;
    // step() counts this down in the room's own time; at a time scale of 2 the pause is therefore
    // 0.32 seconds long.
    state.quietTime = 0.16f * std::max(tick.timeScale, 1.0f);
    report(Contact::isingBurst, placeOf(lastTurned % side, lastTurned / side), std::min(16.0f * jump + 2.0f, 7.5f),
           tick.root + (now > before ? 57 : 50), impacts);
}

Reading Room::measure() const
{
    const double now = magnetization(state);
    return { .value = 100.0 * now,
             .pitch = 0.5 * (now + 1.0),
             .level = 0.5 * std::abs(now) + 0.35,
             .brightness = 0.7 * (1.0 - std::abs(now)),
             .pan = 0.62 * now };
}

void Room::archive(Archive& archive)
{
    // A field that was never started stores only this flag and its zero generation; the rest is
    // left out.
    bool isFilled = state.generation != 0;
    archive(isFilled, state.generation);
    archive.require(state.generation >= 0 && isFilled == (state.generation != 0));
    if (!isFilled)
        return;
    archive.within(state.sign, -1, 1);
    archive(state.sweeps, state.random.state);
    archive.require(state.sweeps >= 0 && state.random.state != 0);
    archive.within(state.phase, 0.0f, 1.0f);
    archive.within(state.sweepClock, 0.0f, 1.0f);
    archive.require(state.phase < 1.0f && state.sweepClock < 1.0f);
    archive.within(state.acceptance, 0.0f, 1.0f);
    archive.within(state.pulseField, -strongestPulse, strongestPulse);
    archive.within(state.pulseTime, 0.0f, longestPulse);
    archive(state.quietTime, state.ordered);
    archive.require(state.quietTime >= 0.0f);
    for (std::int8_t& spin : state.spins)
    {
        archive(spin);
        archive.require(spin == 1 || spin == -1);
    }
    // The sum and the bond energy are not stored but follow from the spins, so they cannot
    // disagree with them.
    count(state);
}
} // namespace kelmo::ising
