// A charged drop of oil drifts between two plates; it sounds at two detectors and when an electron comes or goes.
#pragma once

#include "rooms/Room.h"

namespace kelmo::oil
{
inline constexpr ParameterRow parameters[] = {
    { "workshopOil", "Millikan Oil Drop room", toggle(false) },
    { "oilRadius", "Drop radius (µm)", number(0.4f, 3.0f, 0.001f, 1.4f) },
    { "oilCharge", "Initial excess electrons", whole(-12, 12, 3) },
    { "oilVoltage", "Upper electrode voltage relative to lower (V)", number(-1800.0f, 1800.0f, 0.1f, 900.0f) },
    { "oilGap", "Plate separation (mm)", number(0.7f, 6.0f, 0.01f, 2.0f) },
    { "oilPressure", "Air pressure (kPa)", number(22.0f, 120.0f, 0.005f, 101.325f) },
    { "oilViscosity", "Air viscosity (µPa·s)", number(13.0f, 25.0f, 0.01f, 18.3f) },
    { "oilLowGate", "Lower detector height", number(-0.94f, -0.1f, 0.001f, -0.64f) },
    { "oilHighGate", "Upper detector height", number(0.1f, 0.94f, 0.001f, 0.64f) },
    { "oilSpeed", "Chamber time acceleration", number(1.0f, 20.0f, 0.1f, 5.0f) },
    { "oilField", "Apply the field in manual trials", toggle(true) },
    { "oilSlip", "Use Cunningham slip correction", toggle(true) },
    { "oilBrownian", "Include thermal diffusion", toggle(true) },
    { "oilReveal", "Show simulated charge", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Millikan Oil Drop",
        .key = "oil",
        .events = { Contact::oilRelease, Contact::oilPlate },
        .observable = { "Terminal speed", "mm/s", Timbre::warm },
        .parameters = parameters,
        .toggle = "workshopOil",
    };
};
} // namespace kelmo::oil
