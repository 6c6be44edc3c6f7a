// Particles run against a barrier; some bounce back and some appear behind it, each with its own sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::tunneling
{
inline constexpr ParameterRow parameters[] = {
    { "workshopTunneling", "Quantum Tunneling room", toggle(false) },
    { "tunnelEnergy", "Incident particle energy (eV)", number(0.02f, 3.0f, 0.001f, 0.24f) },
    { "tunnelHeight", "Barrier height (eV)", number(0.0f, 2.0f, 0.001f, 0.35f) },
    { "tunnelWidth", "Single barrier width (nm)", number(0.08f, 1.4f, 0.001f, 0.6f) },
    { "tunnelGap", "Free space between barriers (nm)", number(0.15f, 4.8f, 0.001f, 1.25f) },
    { "tunnelMass", "Effective mass (electron masses)", number(0.02f, 1.2f, 0.001f, 0.067f) },
    { "tunnelFlux", "Beam trials per second", number(0.5f, 12.0f, 0.1f, 2.0f) },
    { "tunnelDouble", "Double potential barrier", toggle(false) },
    { "tunnelBeam", "Continuous particle beam", toggle(false) },
    { "tunnelLog", "Logarithmic transmission spectrum", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Quantum Tunneling",
        .key = "tunnel",
        .events = { Contact::tunnelSource, Contact::tunnelOver },
        .observable = { "Transmission probability", "%", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopTunneling",
    };
};
} // namespace kelmo::tunneling
