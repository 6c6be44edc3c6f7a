// A probe flies between the Earth and the Moon; it sounds as it crosses a line, or hits one of them.
#pragma once

#include "rooms/Room.h"

namespace kelmo::threeBody
{
inline constexpr const char* presetNames[] = { "L1 Lyapunov", "Lunar retrograde", "L4 Trojan" };

inline constexpr ParameterRow parameters[] = {
    { "workshopProbe", "Three-Body Lab room", toggle(false) },
    { "probePreset", "Probe initial orbit", choice(presetNames) },
    { "probeSpeed", "Probe speed", number(0.1f, 2.0f, 0.01f, 1.0f) },
    { "probeKick", "Probe tangential velocity offset", number(-0.26f, 0.26f, 0.0001f, 0.0f) },
    { "probeSection", "Probe section height", number(-0.65f, 0.65f, 0.001f, 0.0f) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Three-Body Lab",
        .key = "probe",
        .events = { Contact::probeSection, Contact::probeImpact },
        .observable = { "Jacobi constant", "", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopProbe",
    };
};
} // namespace kelmo::threeBody
