// Two kinds of particles wander through a membrane; passages and first arrivals at two probes sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::diffusion
{
inline constexpr ParameterRow parameters[] = {
    { "workshopDiffusion", "Brownian Diffusion room", toggle(false) },
    { "diffusionDA", "Species A diffusivity", number(0.0f, 0.84f, 0.001f, 0.24f) },
    { "diffusionDB", "Species B diffusivity", number(0.0f, 0.84f, 0.001f, 0.52f) },
    { "diffusionPassA", "Membrane transmission for species A", number(0.0f, 1.0f, 0.001f, 0.8f) },
    { "diffusionPassB", "Membrane transmission for species B", number(0.0f, 1.0f, 0.001f, 0.2f) },
    { "diffusionDivider", "Membrane position (micrometres)", number(-2.8f, 2.8f, 0.1f, 0.0f) },
    { "diffusionProbeRadius", "Probe radius (micrometres)", number(0.15f, 0.65f, 0.01f, 0.32f) },
    { "diffusionProbeAX", "Diffusion probe A X", number(-3.0f, 3.0f, 0.01f, -1.15f) },
    { "diffusionProbeAY", "Diffusion probe A Y", number(-1.8f, 1.8f, 0.01f, -0.8f) },
    { "diffusionProbeBX", "Diffusion probe B X", number(-3.0f, 3.0f, 0.01f, 1.15f) },
    { "diffusionProbeBY", "Diffusion probe B Y", number(-1.8f, 1.8f, 0.01f, 0.8f) },
    { "diffusionBurst", "Particles per injection", whole(4, 96, 36) },
    { "diffusionMembrane", "Selective membrane", toggle(true) },
    { "diffusionAbsorb", "Absorbing outside walls", toggle(false) },
    { "diffusionDensity", "Concentration overlay", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Brownian Diffusion",
        .key = "diffusion",
        .events = { Contact::diffusionInject, Contact::diffusionOut },
        .observable = { "Tracer mean square displacement", "µm²", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopDiffusion",
    };
};
} // namespace kelmo::diffusion
