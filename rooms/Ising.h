// A field of tiny magnets falls into order and turns over; reversals, order and sudden jumps sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::ising
{
inline constexpr const char* initialNames[] = { "Random", "All up", "All down", "Split domains" };

inline constexpr ParameterRow parameters[] = {
    { "workshopIsing", "Ising Magnetism room", toggle(false) },
    { "isingInitial", "Initial magnetic domains", choice(initialNames, 3) },
    { "isingTemperature", "Ising temperature kT/J", number(0.4f, 6.2f, 0.001f, 2.15f) },
    { "isingField", "External field H/J", number(-2.0f, 2.0f, 0.001f, 0.0f) },
    { "isingRate", "Monte Carlo sweeps per second", number(2.0f, 35.0f, 0.1f, 15.0f) },
    { "isingAmplitude", "Field cycle amplitude", number(0.15f, 2.0f, 0.001f, 1.6f) },
    { "isingFrequency", "Field cycles per second", number(0.03f, 0.75f, 0.001f, 0.11f) },
    { "isingOrder", "Ordering threshold", number(0.25f, 0.98f, 0.001f, 0.74f) },
    { "isingCycle", "Cycle the external field", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Ising Magnetism",
        .key = "ising",
        .events = { Contact::isingReversal, Contact::isingSeed },
        .observable = { "Magnetization", "%", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopIsing",
    };
};
} // namespace kelmo::ising
