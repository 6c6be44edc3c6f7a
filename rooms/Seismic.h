// An earthquake reaches three stations in two waves; every arrival sounds, and at last the place they point to.
#pragma once

#include "rooms/Room.h"

namespace kelmo::seismic
{
inline constexpr ParameterRow parameters[] = {
    { "workshopSeismic", "Seismic Array room", toggle(false) },
    { "seismicSourceX", "Epicentre east (km)", number(-17.0f, 17.0f, 0.01f, -2.4f) },
    { "seismicSourceY", "Epicentre map Y (km)", number(-10.5f, 10.5f, 0.01f, -0.9f) },
    { "seismicAX", "Seismic station A east (km)", number(-17.0f, 17.0f, 0.01f, -11.6f) },
    { "seismicAY", "Seismic station A map Y (km)", number(-10.5f, 10.5f, 0.01f, -5.7f) },
    { "seismicBX", "Seismic station B east (km)", number(-17.0f, 17.0f, 0.01f, 11.9f) },
    { "seismicBY", "Seismic station B map Y (km)", number(-10.5f, 10.5f, 0.01f, -3.8f) },
    { "seismicCX", "Seismic station C east (km)", number(-17.0f, 17.0f, 0.01f, 1.2f) },
    { "seismicCY", "Seismic station C map Y (km)", number(-10.5f, 10.5f, 0.01f, 7.7f) },
    { "seismicDepth", "Hypocentre depth (km)", number(0.0f, 12.0f, 0.01f, 5.0f) },
    { "seismicSpeed", "P-wave velocity (km/s)", number(4.0f, 8.5f, 0.01f, 6.0f) },
    { "seismicRatio", "S/P velocity ratio", number(0.37f, 0.83f, 0.0001f, 0.5833333f) },
    { "seismicRate", "Seismic playback speed", number(0.2f, 3.5f, 0.01f, 1.0f) },
    { "seismicPrecision", "Pick resolution (s)", number(0.0f, 0.6f, 0.01f, 0.0f) },
    { "seismicStrength", "Source sonification strength", number(0.15f, 1.0f, 0.01f, 0.85f) },
    { "seismicEstimate", "Show hypocentre reconstruction", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Seismic Array",
        .key = "seismic",
        .events = { Contact::seismicSource, Contact::seismicFix },
        .observable = { "Predicted station A P–S delay", "s", Timbre::warm },
        .parameters = parameters,
        .toggle = "workshopSeismic",
    };
};
} // namespace kelmo::seismic
