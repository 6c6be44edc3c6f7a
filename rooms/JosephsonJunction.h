// Current through a superconducting junction turns its phase round and round; slips and locks sound.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::josephson
{
inline constexpr ParameterRow parameters[] = {
    { "workshopJunction", "Josephson Junction room", toggle(false) },
    { "junctionBias", "DC bias / critical current", number(-2.8f, 2.8f, 0.001f, 1.12f) },
    { "junctionRf", "Microwave amplitude / critical current", number(0.0f, 2.5f, 0.001f, 0.8f) },
    { "junctionFrequency", "Microwave frequency / junction frequency", number(0.18f, 2.2f, 0.001f, 0.75f) },
    { "junctionBeta", "McCumber parameter", number(0.08f, 20.0f, 0.001f, 0.4f, 0.32f) },
    { "junctionIc", "Critical current (microampere)", number(0.5f, 28.0f, 0.01f, 8.0f, 0.6f) },
    { "junctionResistance", "Shunt resistance (ohms)", number(0.5f, 44.0f, 0.01f, 15.0f, 0.67f) },
    { "junctionPulse", "Current impulse / critical current", number(0.03f, 2.0f, 0.001f, 0.42f, 0.54f) },
    { "junctionClock", "Junction time units per second", number(1.0f, 55.0f, 0.01f, 16.0f) },
    { "junctionGate", "Voltage gate / characteristic voltage", number(0.05f, 4.0f, 0.001f, 0.6f, 0.54f) },
    { "junctionSweepSpan", "Bias sweep amplitude / critical current", number(0.12f, 2.6f, 0.001f, 0.95f) },
    { "junctionSweepPeriod", "Bias sweep period (normalized time)", number(100.0f, 1400.0f, 0.1f, 560.0f) },
    { "junctionTraceSpan", "Waveform time span (normalized time)", number(12.0f, 190.0f, 0.1f, 48.0f, 0.58f) },
    { "junctionSweep", "Scan the bias current", toggle(false) },
    { "junctionDisplay", "Show current-voltage trace", toggle(false) },
};

// Currents are shares of the critical current Ic, voltages of Ic times the resistance R; time follows from both.
struct Settings
{
    double bias = 1.12;
    double rf = 0.8;               // microwave amplitude
    double frequency = 0.75;       // radians per unit of time
    double beta = 0.4;             // McCumber's parameter: inertia of the phase
    double criticalCurrent = 8.0;  // µA
    double resistance = 15.0;      // ohm
    double pulse = 0.42;
    double clock = 16.0;           // units of time in a second
    double gate = 0.6;
    double sweepSpan = 0.95;
    double sweepPeriod = 560.0;
    double traceSpan = 48.0;
    bool sweep = false;
    bool display = false;          // the current-voltage plot

    double voltageScale() const { return criticalCurrent * 1.0e-6 * resistance; }                // volt
    double characteristicHz() const { return criticalCurrent * 1.0e-6 * resistance * 483597848416984.0; }
};

struct State
{
    double phase = 0.0;            // radians, -pi to pi
    double voltage = 0.0;
    double drivePhase = 0.0;       // of the microwave, 0 to 2 pi
    double time = 0.0;
    double meanVoltage = 0.0;
    double pulseCurrent = 0.0;
    StepClock clock;
    double sweepPhase = 0.0;       // 0 to 1
    std::int64_t winding = 0;      // whole turns taken out of the phase
    double lastCycle = 0.0;        // turns of the phase at the end of the last microwave cycle
    std::array<double, 8> advances {};    // and over each of the last ones, as a ring
    std::uint64_t samples = 0;     // cycles that were looked at, up to 9
    std::uint64_t ringIndex = 0;
    int step = 0;                  // turns for each cycle while the phase is locked
    bool locked = false;
    bool unlockPending = false;
    bool aboveGate = false;
};

double biasNow(const State&, const Settings&);
double currentNow(const State&, const Settings&);
double plateauVoltage(const State&, const Settings&);          // measured over the last cycles

struct Picture
{
    Settings settings;
    State state;
};

enum { positivePulse = 64, negativePulse };            // gestures

struct Room
{
    static constexpr RoomCard card {
        .title = "Josephson Junction",
        .key = "junction",
        .events = { Contact::junctionPulse, Contact::junctionStrobe },
        .observable = { "Junction DC voltage", "µV", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopJunction",
        .eventsFollow = false,
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset() { state = {}; }
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void advance(const Tick&, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;

private:
    void inject(float strength, int note, Impacts&);
    void step(double length, int root, Impacts&);
    void watchGate(int root, Impacts&);
};
} // namespace kelmo::josephson
