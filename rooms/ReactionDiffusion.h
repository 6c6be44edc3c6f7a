// Two chemicals grow spots and stripes in a dish; two probes and the number of islands sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::reaction
{
inline constexpr const char* initialNames[] = { "Blank", "Centre seed", "Five seeds" };

inline constexpr ParameterRow parameters[] = {
    { "workshopReaction", "Reaction-Diffusion room", toggle(false) },
    { "reactionFeed", "Gray–Scott feed", number(0.0f, 0.09f, 0.0001f, 0.0545f) },
    { "reactionKill", "Gray–Scott decay", number(0.015f, 0.09f, 0.0001f, 0.062f) },
    { "reactionDu", "Reactant U diffusion", number(0.008f, 0.22f, 0.001f, 0.16f) },
    { "reactionDv", "Reactant V diffusion", number(0.002f, 0.17f, 0.001f, 0.08f) },
    { "reactionRate", "Model iterations per second", number(35.0f, 300.0f, 1.0f, 180.0f) },
    { "reactionBrush", "Reagent brush radius (cells)", number(2.0f, 11.0f, 0.1f, 5.0f) },
    { "reactionThreshold", "Reaction concentration threshold", number(0.07f, 0.5f, 0.001f, 0.18f) },
    { "reactionProbeAX", "Reaction probe A X", number(-0.96f, 0.96f, 0.001f, -0.28f) },
    { "reactionProbeAY", "Reaction probe A Y", number(-0.94f, 0.94f, 0.001f, -0.25f) },
    { "reactionProbeBX", "Reaction probe B X", number(-0.96f, 0.96f, 0.001f, 0.32f) },
    { "reactionProbeBY", "Reaction probe B Y", number(-0.94f, 0.94f, 0.001f, 0.25f) },
    { "reactionInitial", "Initial reagent pattern", choice(initialNames, 2) },
    { "reactionWrap", "Periodic reactor edges", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Reaction-Diffusion",
        .key = "reaction",
        .events = { Contact::reactionSeed, Contact::reactionDecrease },
        .observable = { "Probe A concentration", "%", Timbre::soft, 1.25f },
        .parameters = parameters,
        .toggle = "workshopReaction",
    };
};
} // namespace kelmo::reaction
