// A thrown body spins and turns over again and again; every flip and every pass through a light gate sounds.
#pragma once

#include "rooms/Room.h"

namespace kelmo::rotor
{
inline constexpr const char* axisNames[] = { "Minimum I1", "Intermediate I2", "Maximum I3" };

inline constexpr ParameterRow parameters[] = {
    { "workshopRotor", "Rigid Body Rotation room", toggle(false) },
    { "rotorAxis", "Initial principal axis", choice(axisNames, 1) },
    { "rotorSpin", "Initial spin (Hz)", number(0.12f, 4.0f, 0.001f, 1.3f) },
    { "rotorTilt", "Initial angular-velocity tilt", number(0.0f, 30.0f, 0.01f, 6.0f) },
    { "rotorHeading", "Tilt azimuth", number(-180.0f, 180.0f, 0.1f, 12.0f) },
    { "rotorMiddle", "Intermediate moment / minimum", number(1.02f, 4.0f, 0.01f, 1.85f) },
    { "rotorGap", "Maximum minus intermediate moment", number(0.02f, 0.99f, 0.01f, 0.75f) },
    { "rotorGate", "Optical gate azimuth", number(-180.0f, 180.0f, 0.1f, 90.0f) },
    { "rotorShowGate", "Enable rotor optical gate", toggle(true) },
    { "rotorAxes", "Show principal axes", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Rigid Body Rotation",
        .key = "rotor",
        .events = { Contact::rotorLaunch, Contact::rotorFlipPositive },
        .observable = { "Rotational energy", "", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopRotor",
    };
};
} // namespace kelmo::rotor
