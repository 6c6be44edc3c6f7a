// Light passes a row of polarizers; how much arrives at the photodiode is heard as pitch and loudness.
#pragma once

#include "rooms/Room.h"

namespace kelmo::polarization
{
inline constexpr const char* sourceNames[] = { "Linear", "Circular", "Unpolarized" };
inline constexpr const char* elementNames[] = { "Empty", "Linear polarizer", "Quarter-wave plate", "Half-wave plate" };

inline constexpr ParameterRow parameters[] = {
    { "workshopPolar", "Polarization Bench room", toggle(false) },
    { "polarSource", "Polarization source", choice(sourceNames) },
    { "polarMiddle", "Middle optical element", choice(elementNames, 1) },
    { "polarInputAngle", "Input polarization axis", number(0.0f, 180.0f, 0.1f, 0.0f) },
    { "polarFirstAngle", "First polarizer axis", number(0.0f, 180.0f, 0.1f, 0.0f) },
    { "polarMiddleAngle", "Middle optic axis", number(0.0f, 180.0f, 0.1f, 45.0f) },
    { "polarAnalyzer", "Analyzer axis", number(0.0f, 180.0f, 0.1f, 90.0f) },
    { "polarScanHz", "Analyzer half-turns per second", number(0.1f, 2.5f, 0.01f, 0.6f) },
    { "polarScan", "Scan analyzer angle", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Polarization Bench",
        .key = "polar",
        .events = { Contact::polarReading, Contact::polarMinimum },
        .observable = { "Analyzer transmission", "%", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopPolar",
    };
};
} // namespace kelmo::polarization
