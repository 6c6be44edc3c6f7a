// Wind sheds vortices behind a cylinder; its lift and two probes in the wake sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::vortex
{
inline constexpr const char* views[] = { "Vorticity", "Flow speed" };

inline constexpr ParameterRow parameters[] = {
    { "workshopVortexTunnel", "Vortex Tunnel room", toggle(false) },
    { "flowReynolds", "Inlet Reynolds number", number(18.0f, 165.0f, 0.1f, 110.0f) },
    { "flowDiameter", "Cylinder diameter in lattice cells", number(12.0f, 20.0f, 0.25f, 16.0f) },
    { "flowX", "Cylinder axial position", number(0.11f, 0.4f, 0.001f, 0.23f) },
    { "flowY", "Cylinder vertical position", number(0.3f, 0.7f, 0.001f, 0.5f) },
    { "flowRate", "Tunnel steps per second", number(180.0f, 950.0f, 1.0f, 680.0f) },
    { "flowLift", "Lift detector threshold", number(0.06f, 0.65f, 0.01f, 0.16f) },
    { "flowProbeLevel", "Vorticity probe threshold", number(0.15f, 3.5f, 0.01f, 0.85f) },
    { "flowPulse", "Transverse gust strength", number(0.005f, 0.15f, 0.001f, 0.07f) },
    { "flowProbeAX", "Wake probe A horizontal position", number(0.05f, 0.95f, 0.001f, 0.55f) },
    { "flowProbeAY", "Wake probe A vertical position", number(0.08f, 0.92f, 0.001f, 0.4f) },
    { "flowProbeBX", "Wake probe B horizontal position", number(0.05f, 0.95f, 0.001f, 0.66f) },
    { "flowProbeBY", "Wake probe B vertical position", number(0.08f, 0.92f, 0.001f, 0.6f) },
    { "flowView", "Wind tunnel field", choice(views) },
    { "flowVectors", "Show local flow vectors", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Vortex Tunnel",
        .key = "flow",
        .events = { Contact::flowLiftUp, Contact::flowGust },
        .observable = { "Lift coefficient", "", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopVortexTunnel",
    };
};
} // namespace kelmo::vortex
