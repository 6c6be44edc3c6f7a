// The Moon and the Sun pull at a turning ocean; high and low water sound at two gauges.
#pragma once

#include "rooms/Room.h"

namespace kelmo::tide
{
inline constexpr const char* responseNames[] = { "Equilibrium ocean", "Damped basin mode" };

inline constexpr ParameterRow parameters[] = {
    { "workshopTides", "Tidal Forces room", toggle(false) },
    { "tideResponse", "Tidal ocean response", choice(responseNames) },
    { "tideDistance", "Lunar orbit radius in Earth radii", number(28.0f, 90.0f, 0.01f, 60.27f) },
    { "tideMoonMass", "Moon mass multiplier", number(0.0f, 3.0f, 0.01f, 1.0f) },
    { "tideSolar", "Solar tide strength multiplier", number(0.0f, 2.0f, 0.01f, 1.0f) },
    { "tideSpin", "Earth sidereal rotation period (hours)", number(10.0f, 96.0f, 0.0001f, 23.9345f, 0.56f) },
    { "tideBasinPeriod", "Natural basin period (hours)", number(3.0f, 32.0f, 0.01f, 13.0f) },
    { "tideDamping", "Basin damping ratio", number(0.03f, 1.2f, 0.001f, 0.22f) },
    { "tideClock", "Astronomical hours per lab second", number(1.0f, 36.0f, 0.05f, 12.0f) },
    { "tideMoonOffset", "Lunar orbital phase offset (deg)", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "tideGaugeA", "Gauge A longitude (east degrees)", number(0.0f, 359.9f, 0.1f, 24.0f) },
    { "tideGaugeB", "Gauge B longitude (east degrees)", number(0.0f, 359.9f, 0.1f, 120.0f) },
    { "tideLocked", "Lock Earth's rotation to the Moon", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Tidal Forces",
        .key = "tide",
        .events = { Contact::tideHighA, Contact::tideNeap },
        .observable = { "Gauge A elevation", "m", Timbre::warm },
        .parameters = parameters,
        .toggle = "workshopTides",
    };
};
} // namespace kelmo::tide
