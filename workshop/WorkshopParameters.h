// Which room of the Experiments page is open, and how it is listened to.
#pragma once

#include "common/ParameterRow.h"

namespace kelmo
{
inline constexpr const char* workshopNames[] = { "Optics", "Rhythm", "Mechanics" };
inline constexpr const char* workshopExtendedNames[] = {   // the first leaves the choice to workshopNames
    "Original rooms", "Solar System", "Lorenz Attractor"
};
inline constexpr const char* cueDensityNames[] = { "Full rate", "Balanced" };

// In the host's order; a blank line marks where it lists controls of other subjects in between.
inline constexpr ParameterRow workshopParameters[] = {
    { "workshopActive", "Experiments laboratory", toggle(false) },
    { "workshopMode", "Experiment room", choice(workshopNames) },

    { "globalTime", "Global time scale (0 follows legacy speed)", number(0.0f, 10.0f, 0.01f, 0.0f) },
    { "workshopExtended", "Additional experiment room", choice(workshopExtendedNames) },

    { "workshopListen", "Listen to the experiment measurement", toggle(false) },
    { "workshopListenGain", "Live experiment audio level", number(0.0f, 1.0f, 0.01f, 0.72f) },
    { "workshopTuneLive", "Tune live sonification to the scale", toggle(false) },
    { "workshopCueDensity", "Experiment cue density", choice(cueDensityNames, 1) },
};
} // namespace kelmo
