// Ripples on a jet of liquid grow until it breaks into drops; detectors along the jet sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::jet
{
inline constexpr const char* waveCountNames[] = {
    "1 wave", "2 waves", "3 waves", "4 waves", "6 waves", "8 waves", "12 waves"
};

inline constexpr ParameterRow parameters[] = {
    { "workshopJet", "Capillary Jet room", toggle(false) },
    { "jetRadius", "Unperturbed jet radius (millimetres)", number(0.35f, 2.4f, 0.001f, 0.8f, 0.65f) },
    { "jetDensity", "Liquid density (kilograms per cubic metre)", number(600.0f, 1590.0f, 1.0f, 998.0f) },
    { "jetTension", "Surface tension (millinewtons per metre)", number(18.0f, 95.0f, 0.1f, 72.0f) },
    { "jetViscosity", "Dynamic viscosity (millipascal seconds)", number(0.2f, 180.0f, 0.01f, 1.0f, 0.28f) },
    { "jetLength", "Periodic cell length in jet radii", number(20.0f, 45.0f, 0.01f, 28.0f) },
    { "jetAmplitude", "Starting wave amplitude in jet radii", number(0.003f, 0.16f, 0.001f, 0.025f, 0.61f) },
    { "jetPhase", "Starting wave phase in turns", number(0.0f, 1.0f, 0.001f, 0.17f) },
    { "jetClock", "Played capillary times per second", number(0.35f, 13.0f, 0.01f, 5.0f, 0.62f) },
    { "jetProbeA", "Probe A along periodic cell", number(0.0f, 1.0f, 0.001f, 0.24f) },
    { "jetProbeB", "Probe B along periodic cell", number(0.0f, 1.0f, 0.001f, 0.69f) },
    { "jetNeck", "Neck detector in unperturbed radii", number(0.27f, 0.96f, 0.001f, 0.76f) },
    { "jetBulge", "Bulge detector in unperturbed radii", number(1.05f, 1.58f, 0.001f, 1.26f) },
    { "jetPulse", "Starting axial velocity pulse", number(0.02f, 0.72f, 0.001f, 0.17f, 0.61f) },
    { "jetMode", "Number of waves in the cell", choice(waveCountNames, 2) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Capillary Jet",
        .key = "jet",
        .events = { Contact::jetSeed, Contact::jetLimit },
        .observable = { "Neck radius", "mm", Timbre::warm },
        .parameters = parameters,
        .toggle = "workshopJet",
        .eventsFollow = false,
    };
};
} // namespace kelmo::jet
