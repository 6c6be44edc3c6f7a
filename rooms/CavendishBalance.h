// Heavy balls pull at a beam that hangs from a fibre; its slow swing sounds, and tells how strong gravity is.
#pragma once

#include "rooms/Room.h"

namespace kelmo::torsion
{
inline constexpr ParameterRow parameters[] = {
    { "workshopTorsion", "Cavendish Balance room", toggle(false) },
    { "torsionArm", "Balance half-arm length (m)", number(0.3f, 1.35f, 0.001f, 0.91f) },
    { "torsionTestMass", "Mass of one test sphere (kg)", number(0.15f, 1.6f, 0.001f, 0.73f) },
    { "torsionSourceMass", "Mass of one attractor (kg)", number(20.0f, 215.0f, 0.1f, 158.0f) },
    { "torsionBeamMass", "Torsion beam mass (kg)", number(0.05f, 2.0f, 0.001f, 0.42f) },
    { "torsionPoleX", "Attractor x position (m)", number(0.24f, 1.5f, 0.001f, 0.91f) },
    { "torsionPoleY", "Attractor gap (m)", number(0.2f, 0.8f, 0.001f, 0.233f) },
    { "torsionSpring", "Fibre stiffness (micronewton metres per radian)", number(50.0f, 650.0f, 0.1f, 205.0f, 0.55f) },
    { "torsionDamping", "Torsion damping ratio", number(0.035f, 0.32f, 0.001f, 0.12f) },
    { "torsionInputG", "Simulated G multiplier", number(0.45f, 1.5f, 0.001f, 1.0f) },
    { "torsionMirror", "Optical lever length (m)", number(0.25f, 7.5f, 0.01f, 2.0f) },
    { "torsionGate", "Optical gate displacement (mm)", number(-30.0f, 30.0f, 0.01f, 2.2f) },
    { "torsionPluck", "Pluck deflection (milliradians)", number(0.3f, 7.0f, 0.01f, 2.0f) },
    { "torsionClock", "Simulated seconds per real second", number(10.0f, 600.0f, 0.1f, 150.0f, 0.59f) },
    { "torsionMagnify", "Visual beam twist multiplier", number(1.0f, 260.0f, 0.1f, 135.0f) },
    { "torsionReveal", "Reveal the reference value", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Cavendish Balance",
        .key = "torsion",
        .events = { Contact::torsionCalibrate, Contact::torsionGravity },
        .observable = { "Laser spot displacement", "mm", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopTorsion",
        .eventsFollow = false,
    };
};
} // namespace kelmo::torsion
