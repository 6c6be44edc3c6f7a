/*
 * Swings a magnet on a spring through a coil and couples it to the current that it induces. A
 * press resets the state and lets the magnet go from rest; from then on step integrates position,
 * velocity, current and heat together and compares the result with the latches, the position
 * before and the last direction of the current to find what sounds. The flux and its slope from
 * fluxAt feed both the voltage and the force, so the energy that the magnet loses is what the
 * circuit takes up.
 */
#include "rooms/FaradayCoil.h"

#include "common/Turn.h"
#include "rooms/RungeKutta.h"

#include <cmath>
#include <utility>

namespace kelmo::induction
{
namespace
{
constexpr double magnetMass = 0.048;                           // kg
constexpr double halfMagneticConstant = fullTurn * 1.0e-7;     // Vs/Am
constexpr double weakestCurrent = 0.00035;                     // A; what is less has no direction
constexpr double rearming = 0.55;                              // share of the trigger below which the next pulse counts

// No release comes near. But a spring that is tuned anew in time with the swing would drive the magnet out of all bounds.
constexpr double farthest = 2.0;                               // m

// Indices into Quantities; the last one is their number and has to stay at the end.
enum { position, velocity, current, heat, quantities };
using Quantities = std::array<double, quantities>;

Quantities rateOf(const Quantities& now, const Settings& s)
{
    const double slope = fluxAt(s, now[position]).slope, spring = fullTurn * s.frequency;
    // The same force as in magnetForce, but left out when the motor drives. The current still
    // flows then, yet it cannot slow the magnet.
    const double brake = s.open || s.drive ? 0.0 : slope * now[current] / magnetMass;
    // The entries not named here start at 0, so in an open circuit current and heat stay as they
    // are.
    Quantities rate { now[velocity], -spring * spring * now[position] + brake };
    if (!s.open)
    {
        // The voltage left after the resistance, divided by the inductance; the 1000 turns mH into
        // H. With 3 ohm, 100 mH, 0.01 A and the magnet at rest the current changes by -0.3 A/s.
        rate[current] = (-s.resistance * now[current] - now[velocity] * slope) * 1000.0 / s.inductance;
        rate[heat] = s.resistance * now[current] * now[current];
    }
    return rate;
}
} // namespace

Flux fluxAt(const Settings& s, double z)
{
    const double radius = 0.001 * s.radius, squared = radius * radius + z * z;
    // The flux of a dipole on the axis of a round coil. It is greatest in the plane, about 0.014
    // Wb with the default settings.
    const double linkage = s.turns * s.moment * halfMagneticConstant * radius * radius / (squared * std::sqrt(squared));
    // The derivative of the linkage by z. It is 0 in the plane and changes sign there, so one
    // passage gives two pulses of opposite voltage. It is steepest at half the radius from the
    // plane.
    return { linkage, -3.0 * z * linkage / squared };
}

double emf(const Settings& s, const Motion& m) { return -fluxAt(s, m.position).slope * m.velocity; }
double magnetForce(const Settings& s, const Motion& m) { return s.open ? 0.0 : fluxAt(s, m.position).slope * m.current; }

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    // A new release offset does not move a magnet that already swings; press reads it at the next
    // start.
    settings = { .release = p.value("faradayRelease"),
                 .radius = p.value("faradayRadius"),
                 .moment = p.value("faradayMoment"),
                 .resistance = p.value("faradayResistance"),
                 .inductance = p.value("faradayInductance"),
                 .frequency = p.value("faradayFrequency"),
                 .trigger = p.value("faradayTrigger"),
                 .turns = p.whole("faradayTurns"),
                 .open = p.isOn("faradayOpen"),
                 .drive = p.isOn("faradayDrive") };
    return false;
}

void Room::reset()
{
    clock = {};
    state = { .releases = state.releases + 1 };
}

void Room::press(const Key& key, Impacts& impacts)
{
    const float offset = (0.6f * key.velocity + 0.4f) * settings.release;
    // Has to come before the position is set, since it wipes the whole state.
    reset();
    // Odd notes start on the other side of the coil. With a release of -120 mm and a velocity of
    // 0.5, note 60 starts at -0.084 m and note 61 at 0.084 m.
    state.motion.position = 0.001 * (key.note % 2 == 0 ? offset : -offset);
    state.running = true;
    sound(state.motion.position, 3.8f, key.root + 58, Contact::faradayRelease, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture)
        press({ .note = 60, .velocity = 1.0f, .root = gesture.root }, impacts);
}

void Room::step(int root, Impacts& impacts)
{
    if (!state.running)
        return;
    if (settings.open)
    {
        // Opening the circuit drops the current at once, before the integration, and forgets its
        // direction. The first current after closing is therefore no reversal and stays silent.
        state.motion.current = 0.0;
        state.currentSign = 0;
    }
    const Motion before = state.motion;
    const Quantities now { before.position, before.velocity, before.current, state.heat };
    const Quantities next = rungeKutta(now, roomStep, [this](const Quantities& q) { return rateOf(q, settings); });
    state.motion = { next[position], next[velocity], next[current] };
    state.heat = next[heat];
    ++state.steps;
    // Stops the magnet at the limit, which also takes the voltage to 0; the current goes on by
    // itself.
    if (std::abs(state.motion.position) > farthest)
        state.motion = { std::copysign(farthest, next[position]), 0.0, next[current] };
    // These calls read the new motion, so they follow the integration and the limit.
    hearPulse(1.0, state.positiveLatch, root + 64, Contact::faradayPositive, impacts);
    hearPulse(-1.0, state.negativeLatch, root + 54, Contact::faradayNegative, impacts);
    hearPlane(before.position, root, impacts);
    hearCurrent(root, impacts);
}

// Each pulse of the voltage sounds once.
void Room::hearPulse(double sign, bool& latch, int note, Contact contact, Impacts& impacts)
{
    const double voltage = sign * emf(settings, state.motion), trigger = 0.001 * settings.trigger;
    // With a trigger of 8 mV the pulse sounds at 8 and can sound again only after falling below
    // 4.4. In between the latch stays as it is, so a voltage that wavers about the trigger does
    // not sound repeatedly.
    if (!latch && voltage >= trigger)
    {
        latch = true;
        sound(state.motion.position, (float) std::min(10.0 * voltage, 3.5) + 3.5f, note, contact, impacts);
    }
    else if (voltage < rearming * trigger)
        latch = false;
}

void Room::hearPlane(double before, int root, Impacts& impacts) const
{
    const double now = state.motion.position;
    // Arriving exactly in the plane counts and leaving it does not, so a step that ends at 0 gives
    // one sound and not two.
    if ((before < 0.0 && now >= 0.0) || (before > 0.0 && now <= 0.0))
        sound(0.0, 4.1f, root + (state.motion.velocity >= 0.0 ? 73 : 70), Contact::faradayCentre, impacts);
}

void Room::hearCurrent(int root, Impacts& impacts)
{
    // A faint current leaves currentSign alone, so the last clear direction is remembered through
    // the passage at 0.
    if (std::abs(state.motion.current) <= weakestCurrent)
        return;
    const int sign = state.motion.current > 0.0 ? 1 : -1;
    // Stores the new direction and compares the old one. An old value of 0 matches neither sign,
    // so the first current is silent.
    if (std::exchange(state.currentSign, sign) == -sign)
        sound(state.motion.position, 3.4f, root + (sign > 0 ? 77 : 69), Contact::faradayCurrent, impacts);
}

void Room::sound(double place, float strength, int note, Contact contact, Impacts& impacts) const
{
    impacts.add({ .position = { (float) (mapScale * place), 0.0f }, .energy = strength, .speed = strength, .note = note,
                  .contact = contact });
}

Reading Room::measure() const
{
    const double voltage = 1000.0 * emf(settings, state.motion);
    // Bends the voltage into -1 to 1; 55 mV gives about 0.76. Pitch and pan keep the sign, level
    // and brightness drop it.
    const double swing = std::tanh(voltage / 55.0);
    return { .value = voltage, .pitch = 0.5 + 0.5 * swing, .level = std::abs(swing), .brightness = std::abs(swing),
             .pan = 0.72 * swing };
}

void Room::archive(Archive& archive)
{
    archive(state.motion.position, state.motion.velocity, state.motion.current, state.heat);
    archive.require(state.heat >= 0.0);
    archive(state.steps, state.releases);
    archive.within(state.currentSign, -1, 1);
    // The latches belong to the state, as a pulse that has sounded would otherwise sound again.
    archive(state.running, state.positiveLatch, state.negativeLatch);
}
} // namespace kelmo::induction
