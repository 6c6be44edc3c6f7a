// A charged capacitor empties through a coil and a resistor; its voltage sounds whenever it passes zero.
#pragma once

#include "rooms/Room.h"

namespace kelmo::rlc
{
inline constexpr ParameterRow parameters[] = {
    { "circuitOhms", "Series resistance (ohms)", number(1.0f, 500.0f, 0.01f, 12.0f) },
    { "circuitInductance", "Inductance (mH)", number(4.0f, 24.0f, 0.01f, 10.0f) },
    { "circuitCapacitance", "Capacitance (uF)", number(2.0f, 20.0f, 0.01f, 5.0f) },
    { "circuitVoltage", "Initial capacitor voltage (V)", number(1.0f, 20.0f, 0.01f, 8.0f) },
    { "workshopCircuit", "RLC Circuit room", toggle(false) },
};

struct Settings
{
    float ohms = 12.0f;
    float inductance = 10.0f;      // mH
    float capacitance = 5.0f;      // µF
    float voltage = 8.0f;          // of the capacitor when it is released
};

struct State
{
    double time = 0.0;             // seconds in the circuit since the release: 200 times slower than ours
    float voltage = 0.0f;          // at the release
    bool running = false;          // it was released
};

struct Sample
{
    double voltage;                // volt, across the capacitor
    double current;                // ampere; negative while a positive voltage falls
};
Sample sample(const Settings&, double time, double startVoltage);    // exact at any time

double angularFrequency(const Settings&);                            // radians per second, without resistance
double criticalOhms(const Settings&);                                // from here on the voltage no longer swings
double dampingRatio(const Settings&);                                // 1 is critical

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "RLC Circuit",
        .key = "circuit",
        .events = { Contact::circuitRelease, Contact::circuitFalling },
        .observable = { "Capacitor voltage", "V", Timbre::bright, 1.42f },
        .parameters = parameters,
        .toggle = "workshopCircuit",
        .startsAnew = true,
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset() { state = {}; }
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;
    StepClock clock;

private:
    void release(float voltage, int root, Impacts&);
};
} // namespace kelmo::rlc
