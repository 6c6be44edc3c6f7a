// Three beads race down their tracks; each sounds at a gate and on arrival.
#pragma once

#include "rooms/Room.h"

namespace kelmo::cycloid
{
inline constexpr const char* modes[] = { "Fastest descent", "Equal-time descent" };
inline constexpr const char* bodies[] = { "Sliding point", "Solid sphere", "Solid cylinder", "Thin hoop" };

inline constexpr ParameterRow parameters[] = {
    { "workshopCycloid", "Cycloid Race room", toggle(false) },
    { "cycloidMode", "Cycloid experiment", choice(modes) },
    { "cycloidBody", "Rolling body", choice(bodies) },
    { "cycloidSpan", "Run width (m)", number(0.5f, 30.0f, 0.001f, 7.0f, 0.63f) },
    { "cycloidHeight", "Vertical drop (m)", number(0.5f, 15.0f, 0.001f, 3.2f, 0.62f) },
    { "cycloidGravity", "Track gravity (m/s squared)", number(0.1f, 274.0f, 0.01f, 9.81f, 0.31f) },
    { "cycloidInitialSpeed", "Launch speed (m/s)", number(0.0f, 10.0f, 0.01f, 0.0f, 0.62f) },
    { "cycloidCurveX", "Custom curve horizontal handle", number(0.02f, 0.98f, 0.001f, 0.18f) },
    { "cycloidCurveY", "Custom curve vertical handle", number(0.12f, 2.5f, 0.001f, 0.78f) },
    { "cycloidGate", "Track gate fraction", number(0.05f, 0.95f, 0.001f, 0.35f) },
    { "cycloidClock", "Track motion clock", number(0.1f, 5.0f, 0.01f, 1.0f, 0.61f) },
    { "cycloidStartA", "Bead A signed start", number(-0.98f, 0.98f, 0.001f, -0.82f) },
    { "cycloidStartB", "Bead B signed start", number(-0.98f, 0.98f, 0.001f, 0.56f) },
    { "cycloidStartC", "Bead C signed start", number(-0.98f, 0.98f, 0.001f, 0.3f) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Cycloid Race",
        .key = "cycloid",
        .events = { Contact::cycloidRelease, Contact::cycloidFinishC },
        .observable = { "Cycloid bead speed", "m/s", Timbre::warm },
        .parameters = parameters,
        .toggle = "workshopCycloid",
        .eventsFollow = false,
    };
};
} // namespace kelmo::cycloid
