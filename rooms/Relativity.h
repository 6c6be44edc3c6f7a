// One clock travels and comes home younger than its twin; both tick aloud, and so do the signals between them.
#pragma once

#include "rooms/Room.h"

namespace kelmo::relativity
{
inline constexpr ParameterRow parameters[] = {
    { "workshopRelativity", "Relativity Clocks room", toggle(false) },
    { "relativitySpeed", "Cruise speed as a fraction of c", number(0.0f, 0.95f, 0.001f, 0.8f) },
    { "relativityLeg", "Station seconds per leg", number(1.25f, 12.0f, 0.01f, 4.0f) },
    { "relativityGap", "Light clock mirror gap (light-seconds)", number(0.16f, 1.2f, 0.01f, 0.36f) },
    { "relativityRate", "Clock illustration playback speed", number(0.2f, 3.5f, 0.01f, 1.0f) },
    { "relativityLoop", "Repeat the light-clock journey", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Relativity Clocks",
        .key = "relativity",
        .events = { Contact::relativityLab, Contact::relativityReunion },
        .observable = { "Traveller's clock rate", "%", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopRelativity",
    };
};
} // namespace kelmo::relativity
