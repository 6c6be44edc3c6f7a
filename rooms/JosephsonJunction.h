// Current through a superconducting junction turns its phase round and round; slips and locks sound.
#pragma once

#include "rooms/Room.h"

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
};
} // namespace kelmo::josephson
