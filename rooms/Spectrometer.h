// Charged particles curve through a magnetic field and sound at every detector layer that they pass.
#pragma once

#include "rooms/Room.h"

namespace kelmo::spectrometer
{
inline constexpr const char* speciesNames[] = {
    "Electron", "Positron", "Muon (-)", "Alpha particle", "Electron + positron"
};

inline constexpr ParameterRow parameters[] = {
    { "workshopMagnet", "Magnetic Spectrometer room", toggle(false) },
    { "magnetSpecies", "Injected particle", choice(speciesNames, 4) },
    { "magnetField", "Magnetic field (T)", number(-1.65f, 1.65f, 0.001f, 0.35f) },
    { "magnetMomentum", "Transverse momentum (MeV/c)", number(8.0f, 240.0f, 0.1f, 68.0f) },
    { "magnetHeading", "Injection heading (degrees clockwise)", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "magnetSweep", "Track display speed (m/s)", number(0.1f, 2.5f, 0.01f, 0.8f) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Magnetic Spectrometer",
        .key = "magnet",
        .events = { Contact::magnetLaunch, Contact::magnetExit },
        .observable = { "Track curvature magnitude", "1/m", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopMagnet",
    };
};
} // namespace kelmo::spectrometer
