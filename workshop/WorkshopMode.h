// The Experiments page: three workshops, the Solar System, the Lorenz Attractor and 39 science rooms.
#pragma once

#include "plugin/ParameterRow.h"
#include "rooms/ScienceRooms.h"

#include <cstdint>

namespace kelmo
{
// Stored projects and takes number these: append, never reorder. From rlc on they follow scienceRooms.
enum class WorkshopMode : std::int32_t
{
    optics, rhythm, mechanics, solar, lorenz, rlc, threeBody, polarization, spectrometer, gas, ising, relativity,
    photoelectric, seismic, electrostatic, michelson, tunneling, foucault, induction, diffusion, blackbody, reaction,
    rotor, gravlens, shg, oil, buckling, zeeman, helmholtz, vortex, stirling, decay, tide, spin, plasma, cycloid,
    doppler, torsion, roche, josephson, paul, jet, echo, canal, count
};
inline constexpr int firstScienceRoom = (int) WorkshopMode::rlc;
static_assert(firstScienceRoom + std::size(scienceRooms) == (std::size_t) WorkshopMode::count);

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
