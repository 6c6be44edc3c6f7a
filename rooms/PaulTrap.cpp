/*
 * Moves three ions through a field that pulls along one axis while it pushes along the other, and
 * reports what can be heard of it. A new field is first turned into a and q for each ion, and a
 * trial run over one cycle decides whether each axis is stable. Launches and changes of that
 * verdict set bits in state.pending, which the next step announces before it moves the ions. Each
 * due tick takes one step of 160 per cycle, where an ion may cross a gate or escape; an escaped
 * one rests until it is launched again.
 */
#include "rooms/PaulTrap.h"

#include "common/Turn.h"

#include <cmath>
#include <numbers>

namespace kelmo::paul
{
namespace
{
// Phase per step. The field goes as cos 2t, so a cycle is pi long and not two pi.
constexpr double h = std::numbers::pi / stepsPerCycle;
// In aperture radii. It leaves a new ion some way to go before 1, where it counts as escaped.
constexpr float furthestStart = 0.91f;

constexpr struct { Vec position, velocity; } starts[] = { { { 0.18f, -0.24f }, { 0.016f, 0.018f } },
                                                          { { -0.26f, 0.19f }, { -0.02f, 0.021f } },
                                                          { { 0.32f, 0.11f }, { 0.009f, -0.017f } } };

// The alternating field over a cycle, two values for each step.
const auto radio = []
{
    // Even entries belong to the start of a step, odd ones to its middle. Step 159 also reads
    // entry 320, hence the one beyond twice 160.
    std::array<double, 2 * stepsPerCycle + 1> wave;
    for (std::size_t i = 0; i < wave.size(); ++i)
        wave[i] = std::cos((double) i * std::numbers::pi / stepsPerCycle);
    // The end of the last step meets the same field as the start of the first, without a rounding
    // error between cycles.
    wave.back() = 1.0;
    return wave;
}();

struct Motion
{
    double x;
    double v;
};

// One step of Runge and Kutta's method for x'' = -(a + 2 q cos 2t) x.
Motion swing(Motion now, double a, double q, std::uint32_t step)
{
    // half counts half steps from the start of this one: 0, 1 or 2. A positive a + 2 q cos 2t
    // gives a pull back to the middle.
    const auto pull = [&](std::size_t half) { return -(a + 2.0 * q * radio[2 * step + half]); };
    const double start = pull(0), middle = pull(1), end = pull(2);
    const auto [x, v1] = now;
    const double a1 = start * x;
    // Each trial slope starts again from x and v1: the two in the middle go half a step, the last
    // a whole one. The result weighs them 1, 2, 2, 1.
    const double v2 = v1 + h / 2.0 * a1, a2 = middle * (x + h / 2.0 * v1);
    const double v3 = v1 + h / 2.0 * a2, a3 = middle * (x + h / 2.0 * v2);
    const double v4 = v1 + h * a3, a4 = end * (x + h * v3);
    return { x + h / 6.0 * (v1 + 2.0 * v2 + 2.0 * v3 + v4), v1 + h / 6.0 * (a1 + 2.0 * a2 + 2.0 * a3 + a4) };
}

void report(Contact contact, float x, float energy, int note, Impacts& impacts)
{
    impacts.add({ .position = { x, 0.0f }, .energy = energy, .speed = 2.3f * energy + 1.2f, .impulse = energy,
                  .note = std::clamp(note, 24, 108), .contact = contact });
}
} // namespace

// What a whole cycle makes of two different starts tells how all go on.
Axis axis(double a, double q)
{
    // The starts are unit place and unit speed. As the equation is linear, every other motion is a
    // mixture of these two.
    Motion one { 1.0, 0.0 }, other { 0.0, 1.0 };
    for (std::uint32_t step = 0; step < stepsPerCycle; ++step)
    {
        one = swing(one, a, q, step);
        other = swing(other, a, q, step);
    }
    // Half the trace of the cycle's matrix. Without friction its determinant is 1, so between -1
    // and 1 it is the cosine of the turn per cycle, and beyond that the motion grows. Without a
    // field, one stays at 1 and other keeps speed 1: half is 1, and the free ion counts as not
    // stable.
    const double half = (one.x + other.v) / 2.0;
    return { .beta = std::acos(std::clamp(half, -1.0, 1.0)) / std::numbers::pi,
             .growth = std::acosh(std::max(1.0, std::abs(half))) / std::numbers::pi,
             .stable = std::abs(half) < 0.999999999 };
}

// Halves the interval from 0 to 0.5 eighteen times, which leaves about 0.000002. Returns 0 where q
// lies outside 0 to 1 or is unstable even without bias. The y axis has -a and -q, but the sign of
// q merely shifts the field by half a cycle, so testing -a with the same q is enough.
double firstDomainHalfWidth(double q)
{
    if (q <= 0.0 || q >= 1.0 || !axis(0.0, q).stable)
        return 0.0;
    double low = 0.0, high = 0.5;
    for (int i = 0; i < 18; ++i)
    {
        const double a = (low + high) / 2.0;
        (axis(-a, q).stable && axis(a, q).stable ? low : high) = a;
    }
    return (low + high) / 2.0;
}

// Megahertz times millimetres gives 1000 m/s. At 2 MHz, 1 mm and mass 40 the speed is about 12566
// m/s and the scale 0.0153 per volt; 16 volts of drive then make q about 0.49, and 0.15 volts of
// bias make a about 0.009.
double fieldScale(const Field& field, std::size_t ion)
{
    constexpr double charge = 1.602176634e-19, massUnit = 1.66053906892e-27;           // coulomb, kilogram
    const double speed = fullTurn * field.frequency * field.radius * 1000.0;    // m/s
    return charge / (field.masses[ion] * massUnit * speed * speed);
}

AllSpecies compute(const Field& field)
{
    AllSpecies all;
    for (std::size_t ion = 0; ion < all.size(); ++ion)
    {
        const double scale = fieldScale(field, ion), a = 4.0 * field.bias * scale, q = 2.0 * field.drive * scale;
        // What pulls along x pushes along y, so the second axis takes both signs reversed; move
        // does the same.
        all[ion] = { a, q, axis(a, q), axis(-a, -q) };
    }
    return all;
}

double Species::curvature(std::uint32_t step) const { return a + 2.0 * q * radio[2 * step]; }

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    settings = {
        .field = { .drive = p.value("paulDrive"),
                   .bias = p.value("paulBias"),
                   .frequency = p.value("paulFrequency"),
                   .radius = p.value("paulRadius"),
                   .masses = { p.value("paulMassA"), p.value("paulMassB"), p.value("paulMassC") } },
        .rate = p.value("paulRate"),
        .gates = { p.value("paulGateX"), p.value("paulGateY") },
        .kick = p.value("paulKick"),
        .species = std::clamp(p.whole("paulSpecies"), 0, 2),
        .strobe = p.isOn("paulStrobe"),
    };
    if (pass.restored && state.cycles + state.step + state.pending == 0)   // recorded before anyone had been here
        reset();
    // To judge a field takes longer than a sample. A single change counts at once, but of a host's curve only one value
    // for each picture.
    maySolve |= pass.pictureDue || pass.entered || pass.restored;
    // The order matters: maySolve is used up only when the field really differs, so an unchanged
    // field leaves the permission for the next change.
    if (settings.field == solved || !std::exchange(maySolve, false))
        return false;
    solved = settings.field;
    const AllSpecies before = std::exchange(species, compute(solved));
    // After a restore the pending bits come with the state, so the comparison must not add to
    // them.
    for (std::size_t ion = 0; ion < species.size() && !pass.restored; ++ion)
        if (species[ion].isConfined() != before[ion].isConfined())
            state.pending |= 1u << ion;
    return false;
}

void Room::reset()
{
    // 7 sets the bits of all three ions, so the next step says of each whether it will stay.
    // Cycles, launch counts and samples start afresh.
    state = { .pending = 7 };
    for (std::size_t ion = 0; ion < state.ions.size(); ++ion)
        state.ions[ion] = { .position = starts[ion].position, .velocity = starts[ion].velocity, .alive = true };
}

void Room::press(const Key& key, Impacts& impacts)
{
    // Thirty degrees for each semitone, and the ion by the remainder of three. Note 64 puts ion B
    // at 120 degrees, moving at right angles to its radius.
    const float angle = (float) (key.note % 12) * (float) fullTurn / 12.0f;
    const Vec direction { std::cos(angle), std::sin(angle) };
    launch((std::size_t) key.note % 3, direction * 0.37f, quarterTurn(direction) * key.velocity, key.note, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    const auto noteOf = [&](std::size_t ion) { return gesture.root + 60 + 7 * (int) ion; };
    if (gesture.code == mainGesture)
        launchDefault((std::size_t) settings.species, noteOf((std::size_t) settings.species), impacts);
    else if (gesture.code == launchAll)
        for (std::size_t ion = 0; ion < state.ions.size(); ++ion)
            launchDefault(ion, gesture.root + 60 + 7 * (int) ion, impacts);
    else if (launchA <= gesture.code && gesture.code < launchA + 3)
    {
        const auto ion = (std::size_t) (gesture.code - launchA);
        const Vec place = gesture.point;
        // A drag longer than 0.04 sets the velocity itself. Within about 0.063 of the middle the
        // sideways turn would give almost none, so a fixed one steps in; elsewhere the ion circles
        // with a slight inward pull.
        const Vec velocity = dot(gesture.drag, gesture.drag) > 0.0016f ? gesture.drag * 2.4f
                             : dot(place, place) < 0.004f              ? Vec { 0.8f, 0.2f }
                                                                       : quarterTurn(place) * 1.8f - place * 0.4f;
        launch(ion, place, velocity, noteOf(ion), impacts);
    }
}

void Room::launch(std::size_t index, Vec position, Vec velocity, int note, Impacts& impacts)
{
    // Shortens the radius but keeps the direction. The distance is above 0.91 here, so the
    // division cannot meet zero.
    if (const float distance = length(position); distance > furthestStart)
        position = position * (furthestStart / distance);
    Ion& ion = state.ions[index];
    // The whole ion is replaced, which also drops its old sample; the launch count is read before
    // that and carried over.
    ion = { .position = position, .velocity = velocity * settings.kick, .alive = true, .launches = ion.launches + 1 };
    state.pending |= 1u << index;
    report(Contact::paulLaunch, position.x * 2.5f, 0.63f, note, impacts);
}

// At the kick that is set at first, an ion starts as it does after a reset.
void Room::launchDefault(std::size_t ion, int note, Impacts& impacts)
{
    // The factor is 1 / 0.06 and cancels a kick of 0.06 in launch; at 0.12 the ion starts twice as
    // fast.
    launch(ion, starts[ion].position, starts[ion].velocity * 16.666668f, note, impacts);
}

void Room::advance(const Tick& tick, Impacts& impacts)
{
    // The argument is the share of a step that falls to this tick. A rate of 8 asks for 1280 steps
    // a second; the cap of 6400 is 40 cycles a second and matters only when time runs faster.
    if (state.clock.isDue(std::min(tick.timeScale * settings.rate * stepsPerCycle, 6400.0) * tick.seconds))
        step(tick.root, impacts);
}

void Room::step(int root, Impacts& impacts)
{
    constexpr int intervals[] = { 0, 7, 12 };
    for (std::size_t ion = 0; ion < state.ions.size(); ++ion)
    {
        const int note = root + 60 + intervals[ion];
        // The verdict comes before the move, so a fresh launch is judged before the ion can
        // escape.
        if ((state.pending >> ion & 1u) != 0)
        {
            if (species[ion].isConfined())
                report(Contact::paulStable, 0.0f, 0.45f, note + 19, impacts);
            else
                report(Contact::paulUnstable, 0.0f, 0.57f, note - 12, impacts);
        }
        if (state.ions[ion].alive)
            move(ion, note, impacts);
    }
    state.pending = 0;
    // Counts only after the moves, since they read the field of the current step.
    if (++state.step < stepsPerCycle)
        return;
    state.step = 0;
    ++state.cycles;
    if (settings.field.drive > 0.0)
        report(Contact::paulStrobe, 0.0f, 0.35f, root + 48, impacts);
}

void Room::move(std::size_t index, int note, Impacts& impacts)
{
    Ion& ion = state.ions[index];
    const Vec before = ion.position;
    const auto& [a, q, xAxis, yAxis] = species[index];
    const Motion x = swing({ before.x, ion.velocity.x }, a, q, state.step);
    const Motion y = swing({ before.y, ion.velocity.y }, -a, -q, state.step);
    ion.position = { (float) x.x, (float) y.x };
    ion.velocity = { (float) x.v, (float) y.v };
    // Puts the ion back on the edge, so that its place stays within the aperture. The gates below
    // still see this last stretch.
    if (dot(ion.position, ion.position) >= 1.0f)
    {
        ion.position = ion.position * (1.0f / length(ion.position));
        ion.alive = false;
        report(Contact::paulEscape, 3.0f * ion.position.x, 0.73f, note - 17, impacts);
    }

    // Reaching the line counts, leaving it does not. With a gate at 0.1, going from 0.08 to 0.1
    // sounds and going on to 0.12 stays silent, so one passage gives one sound.
    const auto crosses = [](float from, float to, float gate)
    {
        return (from < gate && gate <= to) || (from > gate && gate >= to);
    };
    if (crosses(before.x, ion.position.x, settings.gates.x))
        report(Contact::paulGateX, -0.9f, std::min(std::abs(ion.velocity.x), 1.0f) * 0.13f + 0.44f, note + 5, impacts);
    if (crosses(before.y, ion.position.y, settings.gates.y))
        report(Contact::paulGateY, 0.9f, std::min(std::abs(ion.velocity.y), 1.0f) * 0.13f + 0.43f, note + 10, impacts);
    // After the move of step 159 the cycle is complete, so samples are taken at the same phase of
    // the field.
    if (ion.alive && state.step == stepsPerCycle - 1 && settings.field.drive > 0.0)
    {
        ion.sample = ion.position;
        ion.sampled = true;
    }
}

Reading Room::measure() const
{
    const auto chosen = (std::size_t) settings.species;
    const Ion& ion = state.ions[chosen];
    const double distance = length(ion.position);
    // Places are in aperture radii, hence the factor to millimetres. Ion A starts at distance 0.3,
    // which reads 0.3 mm at a radius of 1 mm.
    return { .value = settings.field.radius * distance,
             .pitch = 0.6 * distance + 0.14 + 0.15 * std::abs(species[chosen].q),
             .level = ion.alive ? 0.78 : 0.05,
             .brightness = species[chosen].isConfined() ? 0.16 : 0.7,
             .pan = ion.position.x };
}

void Room::archive(Archive& archive)
{
    const auto shorterThan = [&](Vec value, float squared)
    {
        archive.require(dot(value, value) < squared);
    };
    archive.fraction(state.clock.phase);
    archive(state.cycles);
    // swing uses the step as an index into radio, so 160 would read past its end.
    archive.within(state.step, 0, stepsPerCycle - 1);
    archive.within(state.pending, 0, 7);
    for (Ion& ion : state.ions)
    {
        archive(ion.position, ion.velocity, ion.sample, ion.alive, ion.sampled, ion.launches);
        // Slightly more than 1, as an ion set back on the edge may exceed it by rounding. A place
        // that is not a number fails the comparison too.
        shorterThan(ion.position, 1.01f);
        shorterThan(ion.velocity, 1024.0f);
        shorterThan(ion.sample, 1.01f);
    }
}
} // namespace kelmo::paul
