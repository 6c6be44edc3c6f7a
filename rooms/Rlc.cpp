/*
 * Works out how a charged capacitor discharges through a coil and a resistor, and turns this into
 * sounds and a reading. A release stores the starting voltage and sets the time to zero; step()
 * then moves the time on and compares the sign of the voltage before and after. The voltage comes
 * from a closed formula of the time, so no error builds up from step to step. The settings are
 * read anew for each sample, so a change also bends a discharge that is already running.
 */
#include "rooms/Rlc.h"

#include "common/Turn.h"

#include <cmath>

namespace kelmo::rlc
{
namespace
{
constexpr double slowness = 200.0;          // so that a ringing of hundreds of hertz becomes a rhythm
constexpr double longestTime = 60.0;        // seconds in the circuit
constexpr double quietest = 0.012;          // volt; what swings less makes no sound

// The voltage at a moment, and how fast it changes: both for 1 volt at the start.
struct Course
{
    double voltage;
    double slope;
};

Course courseOf(double time, double frequency, double damping)
{
    // Above zero the circuit swings, below zero it creeps towards zero. With 10 mH, 5 µF and 12
    // ohms the frequency is 4472 and the damping 600 per second, so it swings.
    const double balance = frequency * frequency - damping * damping;
    const double decay = std::exp(-damping * time);
    // Close to critical damping the other two branches would divide by a root near zero, so the
    // limit formula takes over.
    if (frequency * frequency * 1.0e-8 > std::abs(balance))
        return { (1.0 + damping * time) * decay, -damping * damping * time * decay };
    if (balance > 0.0)
    {
        const double swing = std::sqrt(balance);
        return { decay * (std::cos(swing * time) + damping / swing * std::sin(swing * time)),
                 -decay * frequency * frequency * std::sin(swing * time) / swing };
    }
    const double spread = std::sqrt(-balance);
    const double slow = -frequency * frequency / (damping + spread);    // as a difference it would lose its digits
    const double fast = -damping - spread;
    // The two weights add up to 1 and their slopes cancel at time 0, because the current in a coil
    // cannot jump.
    const double slowPart = -fast / (2.0 * spread) * std::exp(slow * time);
    const double fastPart = slow / (2.0 * spread) * std::exp(fast * time);
    return { slowPart + fastPart, slow * slowPart + fast * fastPart };
}
} // namespace

double angularFrequency(const Settings& s) { return 1.0 / std::sqrt((double) s.inductance * s.capacitance * 1.0e-9); }
double criticalOhms(const Settings& s) { return 0.002 * s.inductance * angularFrequency(s); }
double dampingRatio(const Settings& s) { return s.ohms / criticalOhms(s); }

Sample sample(const Settings& s, double time, double startVoltage)
{
    const Course course = courseOf(time, angularFrequency(s), s.ohms / (0.002 * s.inductance));
    return { startVoltage * course.voltage, startVoltage * course.slope * s.capacitance * 1.0e-6 };
}

bool Room::configure(const Parameters& p, const Pass&)
{
    const Settings before = settings;
    settings = { p.value("circuitOhms"), p.value("circuitInductance"), p.value("circuitCapacitance"),
                 p.value("circuitVoltage") };
    // The voltage is left out, since a running discharge keeps the one stored at its release.
    return settings.ohms != before.ohms || settings.inductance != before.inductance
           || settings.capacitance != before.capacitance;
}

void Room::press(const Key& key, Impacts& impacts)
{
    release((0.8f * key.velocity + 0.2f) * settings.voltage, key.root, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture)
        release(settings.voltage, gesture.root, impacts);
}

void Room::release(float voltage, int root, Impacts& impacts)
{
    clock = {};
    state = { .time = 0.0, .voltage = voltage, .running = true };
    impacts.add({ .position = { -3.9f, -1.55f }, .energy = 4.5f, .speed = 4.5f, .note = root + 55,
                  .contact = Contact::circuitRelease });
}

void Room::step(int root, Impacts& impacts)
{
    if (!state.running)
        return;
    // Only the signs at both ends of a step are compared, so a step must stay shorter than half a
    // swing: at 4 mH and 2 µF that is 0.28 ms in the circuit, or 56 ms slowed down.
    const bool wasNegative = sample(settings, state.time, state.voltage).voltage < 0.0;
    state.time = std::min(state.time + roomStep / slowness, longestTime);
    const Sample now = sample(settings, state.time, state.voltage);

    const double impedance = std::sqrt((double) (settings.inductance / settings.capacitance) * 1000.0);
    // At a zero crossing the coil holds all the energy, so this is the height of the swing. From 8
    // volts the default circuit first crosses with 0.142 ampere; times 44.7 ohms that gives 6.35
    // volts and a strength of 3.8.
    const double swing = impedance * std::abs(now.current);    // volt
    const bool isNegative = now.voltage < 0.0;
    if (!(swing >= quietest) || wasNegative == isNegative)
        return;
    const auto strength = (float) std::min(0.6 * swing, 7.0);
    impacts.add({ .energy = strength, .speed = strength, .note = root + (isNegative ? 60 : 67),
                  .contact = isNegative ? Contact::circuitFalling : Contact::circuitRising });
}

Reading Room::measure() const
{
    // Before the first release the stored voltage is still 0, so the reading shows the voltage
    // that is set.
    const Sample now = state.time > 0.0 ? sample(settings, state.time, state.voltage)
                                        : Sample { settings.voltage, sample(settings, 0.0, state.voltage).current };
    const double tone = angularFrequency(settings) / fullTurn;    // hertz
    return { .value = now.voltage,
             .pitch = 0.42 + 0.28 * std::tanh(now.voltage / 7.0) + 0.16 * std::tanh(std::log(tone / 700.0)),
             .level = 0.3 + 0.0375 * std::abs(now.voltage),
             .brightness = std::abs(now.current) / 0.09,
             .pan = now.voltage / 20.0 };
}

void Room::archive(Archive& archive)
{
    archive.within(state.time, 0.0, longestTime);
    archive.within(state.voltage, 0.0f, 20.0f);
    archive(state.running);
}
} // namespace kelmo::rlc
