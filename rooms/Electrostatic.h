// A charged bead runs between fixed charges and sounds as it crosses a chosen level of their potential.
#pragma once

#include "rooms/Room.h"

namespace kelmo::electrostatic
{
inline constexpr ParameterRow parameters[] = {
    { "workshopElectric", "Electrostatic Bench room", toggle(false) },
    { "electricAX", "Source A position X", number(-4.4f, 4.4f, 0.01f, -1.55f) },
    { "electricAY", "Source A position Y", number(-2.35f, 2.2f, 0.01f, -0.65f) },
    { "electricAQ", "Source A charge", number(-4.0f, 4.0f, 0.01f, 2.0f) },
    { "electricBX", "Source B position X", number(-4.4f, 4.4f, 0.01f, 1.55f) },
    { "electricBY", "Source B position Y", number(-2.35f, 2.2f, 0.01f, -0.65f) },
    { "electricBQ", "Source B charge", number(-4.0f, 4.0f, 0.01f, -2.0f) },
    { "electricCX", "Source C position X", number(-4.4f, 4.4f, 0.01f, 0.0f) },
    { "electricCY", "Source C position Y", number(-2.35f, 2.2f, 0.01f, 1.05f) },
    { "electricCQ", "Source C charge", number(-4.0f, 4.0f, 0.01f, 0.0f) },
    { "electricMeterX", "Field probe position X", number(-4.55f, 4.55f, 0.01f, 0.0f) },
    { "electricMeterY", "Field probe position Y", number(-2.48f, 2.42f, 0.01f, 1.52f) },
    { "electricTracerQ", "Tracer charge", number(-2.0f, 2.0f, 0.01f, 1.0f) },
    { "electricTracerMass", "Tracer mass", number(0.25f, 4.0f, 0.01f, 1.0f) },
    { "electricGate", "Equipotential trigger level", number(-4.0f, 4.0f, 0.01f, 0.0f) },
    { "electricRate", "Electrostatic presentation speed", number(0.25f, 2.8f, 0.01f, 1.0f) },
    { "electricGrounded", "Grounded conducting plane", toggle(false) },
    { "electricContours", "Show equipotential contours", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Electrostatic Bench",
        .key = "electric",
        .events = { Contact::electricLaunch, Contact::electricGround },
        .observable = { "Probe potential", "V", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopElectric",
    };
};
} // namespace kelmo::electrostatic
