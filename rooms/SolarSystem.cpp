/*
 * Carries planets and moons round in steps and adds an impact when one sweeps across a gate. A
 * body's state is its phase, a share of a turn; for a planet this grows evenly with time, not with
 * angle. phaseAt turns a gate's direction into such a phase, and pointOf goes the other way by
 * solving Kepler's equation. Planets move before moons, so that a moon's sound is placed around
 * its planet's new position.
 */
#include "rooms/SolarSystem.h"

#include "common/Turn.h"

#include <cmath>

namespace kelmo::solar
{
namespace
{
constexpr double gateEnds[] = { 0.0, 0.5 };    // turns from its angle

// What a body covers in a step, in turns. The end is not yet brought back below 1.
struct Sweep
{
    double from;
    double to;

    // Compares the whole turns past the gate at both ends, so a gate may lie outside 0 to 1. From
    // 0.98 to 1.01 with the gate at 0, the floors are 0 and 1: passed. A step that ends on the
    // gate counts and one that starts there does not, so no crossing sounds twice.
    bool passes(double gate) const
    {
        return from <= to ? std::floor(to - gate) > std::floor(from - gate)
                          : std::ceil(from - gate) > std::ceil(to - gate);
    }
};

Sweep move(double& phase, double turns)
{
    const Sweep sweep { phase, phase + turns };
    // Only the stored phase is wrapped. Were the sweep's end wrapped too, passes would take it for
    // a run backwards.
    phase = fraction(sweep.to);
    return sweep;
}

// Seconds. The musical ones bring 2.1 s for Mercury and 15 s for Neptune; the true ones last a second for 24 days.
double periodOf(const Planet& planet, bool sidereal)
{
    return sidereal ? planet.period * 365.25 / 24.0 : 3.25 * std::pow(planet.period, 0.3);
}
double periodOf(const Moon& moon, bool sidereal)
{
    const double days = std::abs(moon.period);
    // The power needs a positive base, so the sign is put back afterwards: Triton gets about -2.38
    // s on the musical clock, and its phase falls.
    return std::copysign(sidereal ? days / 24.0 : 1.4 * std::pow(days, 0.3), moon.period);
}

// The phase at which a planet stands in a direction, given in turns.
double phaseAt(const Planet& planet, double direction)
{
    const double e = planet.eccentricity;
    const double angle = fullTurn * (direction - planet.perihelion / 360.0);
    // From the angle at the Sun to Kepler's eccentric angle. The positive divisor that both
    // arguments share is left out, as atan2 needs only their ratio and signs.
    const double eccentric = std::atan2(std::sin(angle) * std::sqrt(1.0 - e * e), std::cos(angle) + e);
    return fraction((eccentric - e * std::sin(eccentric)) / fullTurn);
}

Vec atEccentricAngle(const Planet& planet, double angle, float axis)
{
    const double e = planet.eccentricity;
    // Taking off e puts the Sun, a focus of the ellipse, at the origin instead of the centre.
    const double along = (std::cos(angle) - e) * axis;
    const double across = std::sqrt(1.0 - e * e) * std::sin(angle) * axis;
    const double tilt = fullTurn * planet.perihelion / 360.0;
    return { (float) (along * std::cos(tilt) - across * std::sin(tilt)),
             (float) -(along * std::sin(tilt) + across * std::cos(tilt)) };
}
} // namespace

// ---- The map

float displayAxis(const Planet& planet)
{
    // Must follow the first and last rows of the table: it brings Mercury to 0.44, Earth to about
    // 0.90 and Neptune to 2.53.
    constexpr double span = 4.3526002410191165;    // of the logarithm, from Mercury to Neptune
    return 2.09f * (float) (std::log(planet.axis / planets[0].axis) / span) + 0.44f;
}

Vec onEllipse(const Planet& planet, double turns, float axis)
{
    return atEccentricAngle(planet, fullTurn * turns, axis);
}

Vec pointOf(const Planet& planet, double phase, float axis)
{
    const double e = planet.eccentricity, mean = fullTurn * phase;
    double angle = mean;
    // The divisor is at least 1 - e, about 0.79 for Mercury, so it cannot reach zero.
    for (int i = 0; i < 5; ++i)                    // Newton's steps towards Kepler's angle
        angle -= (angle - e * std::sin(angle) - mean) / (1.0 - e * std::cos(angle));
    return atEccentricAngle(planet, angle, axis);
}

float moonRadius(std::size_t moon)
{
    double widest = 0.0;
    for (const Moon& other : moons)
        if (other.parent == moons[moon].parent)
            widest = std::max(widest, other.radius);
    // The root draws the inner moons outwards: Io, at 0.22 of Callisto's distance, lands at 0.57.
    return 0.73f * (float) std::sqrt(moons[moon].radius / widest) + 0.22f;
}

Vec moonPoint(std::size_t moon, double phase)
{
    return Vec { (float) std::cos(fullTurn * phase), (float) -std::sin(fullTurn * phase) } * moonRadius(moon);
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    settings = { p.value("solarSpeed"), p.value("solarGate"), p.value("solarMoonGate"), p.whole("solarFocus"),
                 p.choice<MoonScope>("solarMoonMode"), p.isOn("solarClock"), p.isOn("solarDiameter") };
    for (std::size_t body = 0; body < settings.notes.size(); ++body)
        settings.notes[body] = p.whole(cached::solarNotes + body);
    if (pass.restored && state.moons == State().moons)     // a take that was recorded before anyone had been here
        reset();
    return false;
}

void Room::reset()
{
    clock = {};
    // Longitude less perihelion is the phase: Mercury starts at (252.25 - 77.458) / 360, about
    // 0.486.
    for (std::size_t i = 0; i < planetCount; ++i)
        state.planets[i] = fraction((planets[i].longitude - planets[i].perihelion) / 360.0);
    for (std::size_t j = 0; j < moonCount; ++j)
        state.moons[j] = fraction(0.13 + 0.381966 * (double) j);    // by the golden section: no two side by side
}

void Room::step(int root, Impacts& impacts)
{
    for (std::size_t i = 0; i < planetCount; ++i)
        movePlanet(i, root, impacts);
    for (std::size_t j = 0; j < moonCount; ++j)
        moveMoon(j, root, impacts);
}

void Room::movePlanet(std::size_t i, int root, Impacts& impacts)
{
    const Planet& planet = planets[i];
    // Moves before the note is looked at, so a silenced body keeps its place in the orbit.
    const Sweep sweep = move(state.planets[i], settings.speed / periodOf(planet, settings.sidereal) * roomStep);
    const int note = noteOf(i, planet.note, root);
    if (note < 0)
        return;
    // The half turn is added to the direction, before phaseAt: on an uneven pace the opposite end
    // is not half a period away.
    for (const double end : std::span(gateEnds).first(settings.diameter ? 2 : 1))
        if (const double gate = phaseAt(planet, settings.gate / 360.0 + end); sweep.passes(gate))
            impacts.add({ .position = pointOf(planet, gate, displayAxis(planet)), .energy = 5.2f, .speed = 5.2f,
                          .note = note, .contact = Contact::solarPlanet });
}

void Room::moveMoon(std::size_t j, int root, Impacts& impacts)
{
    const Moon& moon = moons[j];
    const Sweep sweep = move(state.moons[j], settings.speed / periodOf(moon, settings.sidereal) * roomStep);
    const int note = noteOf(planetCount + j, moon.note, root);
    if (note < 0 || !settings.hearsMoonsOf(moon.parent))
        return;
    // A moon's pace is even, so the gate's angle serves as its phase.
    for (const double end : std::span(gateEnds).first(settings.diameter ? 2 : 1))
        if (const double gate = settings.moonGate / 360.0 + end; sweep.passes(gate))
        {
            const auto parent = (std::size_t) moon.parent;
            const Vec centre = pointOf(planets[parent], state.planets[parent], displayAxis(planets[parent]));
            impacts.add({ .position = centre + moonPoint(j, gate) * moonScale, .energy = 2.1f, .speed = 2.1f,
                          .note = note, .contact = Contact::solarMoon });
        }
}

// Negative: the body is silent.
int Room::noteOf(std::size_t body, int ownNote, int root) const
{
    // Only -1 takes the root into account; a chosen note stays put when the root changes, and -2
    // passes through as silence.
    return settings.notes[body] == automaticNote ? root + ownNote : settings.notes[body];
}

Reading Room::measure() const
{
    const auto focus = (std::size_t) settings.focus;
    const Planet& planet = planets[focus];
    // With an axis of 1 the place is a share of the orbit's size, which the pan uses for planets
    // near and far alike.
    const Vec place = pointOf(planet, state.planets[focus], 1.0f);
    const double distance = length(place) * planet.axis;
    const double turnsPerSecond = settings.speed / periodOf(planet, settings.sidereal);
    return { .value = distance,
             .pitch = 0.75 - 0.15 * std::log(distance) + 0.22 * std::tanh(std::log(turnsPerSecond / 0.2)),
             .level = 0.55,
             .brightness = 0.15 + 2.0 * planet.eccentricity,
             .pan = 0.72 * place.x };
}

void Room::archive(Archive& archive)
{
    archive(state.planets, state.moons);
    // A NaN fails these comparisons as well.
    const auto isPhase = [](double share) { return share >= 0.0 && share < 1.0; };
    archive.require(std::ranges::all_of(state.planets, isPhase) && std::ranges::all_of(state.moons, isPhase));
}
} // namespace kelmo::solar
