// Streams of electrons run through each other and bunch up; two probes and the growing field sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::plasma
{
inline constexpr const char* regimes[] = { "Two electron streams", "Maxwellian packet" };

inline constexpr ParameterRow parameters[] = {
    { "workshopPlasma", "Plasma Streams room", toggle(false) },
    { "plasmaRegime", "Electron distribution", choice(regimes) },
    { "plasmaWaveNumber", "Plasma fundamental wavenumber", number(0.16f, 1.4f, 0.001f, 0.5f) },
    { "plasmaDrift", "Electron stream drift speed", number(0.12f, 3.0f, 0.001f, 1.35f) },
    { "plasmaBeamSpread", "Stream thermal spread", number(0.025f, 0.9f, 0.001f, 0.18f, 0.54f) },
    { "plasmaThermalSpeed", "Maxwellian thermal speed", number(0.2f, 2.0f, 0.001f, 1.0f) },
    { "plasmaSeed", "Initial density modulation", number(0.0f, 0.2f, 0.0001f, 0.025f, 0.55f) },
    { "plasmaClock", "Plasma time units per second", number(0.2f, 42.0f, 0.01f, 12.0f, 0.56f) },
    { "plasmaThreshold", "Fundamental field gate", number(0.004f, 0.9f, 0.001f, 0.12f, 0.52f) },
    { "plasmaImpulse", "Plasma velocity kick", number(0.01f, 0.9f, 0.001f, 0.18f, 0.58f) },
    { "plasmaVelocityRange", "Phase space velocity range", number(0.75f, 8.0f, 0.01f, 3.4f) },
    { "plasmaProbeA", "Plasma probe A position", number(0.0f, 1.0f, 0.0001f, 0.22f) },
    { "plasmaProbeB", "Plasma probe B position", number(0.0f, 1.0f, 0.0001f, 0.67f) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Plasma Streams",
        .key = "plasma",
        .events = { Contact::plasmaKick, Contact::plasmaDecay },
        .observable = { "Electric field at probe A", "", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopPlasma",
        .eventsFollow = false,
    };
};
} // namespace kelmo::plasma
