// A moon of loose rubble circles too close to its planet; knocks, snapping bonds and the break-up sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::roche
{
inline constexpr ParameterRow parameters[] = {
    { "workshopRoche", "Roche Limit room", toggle(false) },
    { "rocheDistance", "Orbit distance in primary radii", number(1.11f, 5.0f, 0.001f, 2.18f) },
    { "rocheDensity", "Satellite to primary density ratio", number(0.22f, 2.4f, 0.001f, 0.68f, 0.73f) },
    { "rocheCohesion", "Aggregate cohesive strength", number(0.0f, 1.0f, 0.001f, 0.0f) },
    { "rocheDamping", "Granular contact damping", number(0.0f, 1.0f, 0.001f, 0.58f) },
    { "rocheClock", "Roche normalized time per second", number(0.12f, 4.2f, 0.01f, 2.4f) },
    { "rocheGate", "Radial gate relative to Hill radius", number(0.38f, 2.55f, 0.001f, 1.0f) },
    { "rocheSpin", "Initial spin relative to orbit rotation", number(-1.35f, 1.35f, 0.001f, 0.0f) },
    { "rocheKick", "Roche kick amplitude", number(0.045f, 1.6f, 0.001f, 0.28f, 0.52f) },
    { "rocheZoom", "Roche local view magnification", number(0.23f, 3.0f, 0.01f, 1.0f, 0.63f) },
    { "rocheBonds", "Show intact cohesive bonds", toggle(true) },
    { "rocheTraces", "Show fragment trails", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Roche Limit",
        .key = "roche",
        .events = { Contact::rocheKick, Contact::rochePrimary },
        .observable = { "Radial tidal acceleration", "", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopRoche",
        .eventsFollow = false,
    };
};
} // namespace kelmo::roche
