// A hot-air engine turns; its strokes, the extremes of its pressure and the work of each turn sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::stirling
{
inline constexpr ParameterRow parameters[] = {
    { "workshopStirling", "Stirling Engine room", toggle(false) },
    { "stirlingCold", "Compression-side temperature (K)", number(235.0f, 800.0f, 1.0f, 295.0f) },
    { "stirlingHot", "Expansion-side temperature (K)", number(235.0f, 1150.0f, 1.0f, 675.0f) },
    { "stirlingPhase", "Expansion piston phase lead (deg)", number(-180.0f, 180.0f, 0.1f, 90.0f) },
    { "stirlingCharge", "Mean charge pressure (kPa)", number(75.0f, 2400.0f, 1.0f, 350.0f, 0.64f) },
    { "stirlingColdStroke", "Compression piston swept volume (cc)", number(30.0f, 300.0f, 1.0f, 125.0f) },
    { "stirlingHotStroke", "Expansion piston swept volume (cc)", number(30.0f, 300.0f, 1.0f, 105.0f) },
    { "stirlingDeadVolume", "Regenerator void volume (cc)", number(2.0f, 180.0f, 1.0f, 38.0f) },
    { "stirlingClearance", "Relative piston clearance", number(0.06f, 0.55f, 0.001f, 0.18f) },
    { "stirlingSpeed", "Crank revolutions per second", number(0.15f, 3.0f, 0.01f, 0.65f) },
    { "stirlingGate", "Instrumented crank angle (deg)", number(0.0f, 359.9f, 0.1f, 45.0f) },
    { "stirlingCycle", "Repeat the cycle", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Stirling Engine",
        .key = "stirling",
        .events = { Contact::stirlingExpand, Contact::stirlingWork },
        .observable = { "Gas pressure", "kPa", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopStirling",
    };
};
} // namespace kelmo::stirling
