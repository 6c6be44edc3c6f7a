// Two chambers of air hum through their necks and a bridge between them; the pressure itself is heard.
#pragma once

#include "rooms/Room.h"

namespace kelmo::helmholtz
{
inline constexpr ParameterRow parameters[] = {
    { "workshopHelmholtz", "Helmholtz Resonance room", toggle(false) },
    { "helmholtzVolumeA", "Chamber A volume (litres)", number(0.12f, 4.0f, 0.001f, 1.0f, 0.52f) },
    { "helmholtzVolumeB", "Chamber B volume (litres)", number(0.12f, 4.0f, 0.001f, 1.0f, 0.52f) },
    { "helmholtzRadius", "Outer neck radius (mm)", number(4.0f, 18.0f, 0.01f, 12.0f) },
    { "helmholtzLength", "Outer neck length (mm)", number(18.0f, 160.0f, 0.1f, 45.0f) },
    { "helmholtzLinkRadius", "Bridge radius (mm)", number(2.0f, 16.0f, 0.01f, 7.0f) },
    { "helmholtzLinkLength", "Bridge length (mm)", number(20.0f, 220.0f, 0.1f, 75.0f) },
    { "helmholtzQuality", "Modal quality factor", number(3.0f, 150.0f, 0.1f, 30.0f, 0.6f) },
    { "helmholtzPickup", "Virtual microphone balance", number(-1.0f, 1.0f, 0.001f, -0.45f) },
    { "helmholtzLevel", "Pressure monitor level", number(0.0f, 1.0f, 0.01f, 0.5f) },
    { "helmholtzConnected", "Connect both resonator chambers", toggle(true) },
    { "helmholtzMonitor", "Hear the calculated pressure", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Helmholtz Resonance",
        .key = "helmholtz",
        .events = { Contact::helmholtzA, Contact::helmholtzExchange },
        .parameters = parameters,
        .toggle = "workshopHelmholtz",
    };
};
} // namespace kelmo::helmholtz
