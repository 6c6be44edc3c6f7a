// Nuclei decay one by one in front of a detector; each decay sounds, and so does what the detector notices.
#pragma once

#include "rooms/Room.h"

namespace kelmo::decay
{
inline constexpr const char* presets[] = { "Mo-99 / Tc-99m", "Ba-140 / La-140", "Cs-137 / Ba-137m" };
inline constexpr const char* materials[] = { "Clear path", "Aluminum", "Lead" };
inline constexpr const char* counterTypes[] = { "Non-extending dead time", "Extending dead time" };
inline constexpr int capacity = 384;   // nuclei

inline constexpr ParameterRow parameters[] = {
    { "workshopDecay", "Radioactive Decay room", toggle(false) },
    { "decayChain", "Radioactive chain", choice(presets) },
    { "decayMaterial", "Gamma shield material", choice(materials) },
    { "decayCounter", "Detector dead-time model", choice(counterTypes) },
    { "decayHalfLife", "Accelerated parent half-life (s)", number(3.0f, 60.0f, 0.05f, 8.0f, 0.55f) },
    { "decayDistance", "Source to detector distance (cm)", number(0.8f, 32.0f, 0.05f, 3.4f, 0.58f) },
    { "decayAperture", "Detector aperture radius (cm)", number(0.6f, 10.0f, 0.05f, 4.5f) },
    { "decayEfficiency", "Intrinsic detector efficiency", number(0.0f, 1.0f, 0.01f, 0.9f) },
    { "decayThickness", "Shield thickness (mm)", number(0.0f, 70.0f, 0.05f, 0.0f, 0.58f) },
    { "decayDeadTime", "Lab detector dead time (ms)", number(0.0f, 280.0f, 1.0f, 24.0f, 0.52f) },
    { "decaySample", "Initial parent count", whole(0, capacity, 128) },
    { "decayAddition", "Parent nuclei per load", whole(1, 96, 24) },
    { "decaySeed", "Random sample seed", whole(1, 9999, 27) },
    { "decayStretch", "Stretch the fastest daughters", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Radioactive Decay",
        .key = "decay",
        .events = { Contact::decayParent, Contact::decayLoad },
        .observable = { "Expected detector rate", "s⁻¹", Timbre::warm },
        .parameters = parameters,
        .toggle = "workshopDecay",
    };
};
} // namespace kelmo::decay
