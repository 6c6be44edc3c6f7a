// Two chaotic paths start side by side and drift apart; each sounds as it rises through a plane.
#pragma once

#include "rooms/Room.h"

namespace kelmo::lorenz
{
inline constexpr ParameterRow parameters[] = {
    { "lorenzSigma", "Sigma", number(4.0f, 18.0f, 0.01f, 10.0f) },
    { "lorenzRho", "Rho", number(5.0f, 38.0f, 0.01f, 28.0f) },
    { "lorenzBeta", "Beta", number(1.0f, 4.0f, 0.001f, 2.6666667f) },
    { "lorenzSeparation", "Initial separation", number(0.0f, 0.1f, 0.0001f, 0.01f) },
    { "lorenzSection", "Section height", number(10.0f, 38.0f, 0.01f, 27.0f) },
    { "lorenzSpeed", "Integration speed", number(0.1f, 2.0f, 0.01f, 1.0f) },
    { "lorenzRotation", "View rotation", number(-180.0f, 180.0f, 1.0f, 0.0f) },
    { "lorenzSecond", "Show and play trajectory B", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Lorenz Attractor",
        .key = "lorenz",
        .events = { Contact::lorenzA, Contact::lorenzB },
        .observable = { "Attractor Z", "", Timbre::bright },
        .parameters = parameters,
    };
};
} // namespace kelmo::lorenz
