// A long pendulum swings while the Earth turns below it; it sounds at the centre, at its turns and on the pegs.
#pragma once

#include "rooms/Room.h"

namespace kelmo::foucault
{
inline constexpr ParameterRow parameters[] = {
    { "workshopFoucault", "Foucault Pendulum room", toggle(false) },
    { "foucaultLatitude", "Geographic latitude (degrees)", number(-90.0f, 90.0f, 0.01f, 48.85f) },
    { "foucaultLength", "Cable length (m)", number(1.0f, 110.0f, 0.01f, 67.0f) },
    { "foucaultAmplitude", "Release angle (degrees)", number(0.5f, 12.0f, 0.01f, 9.5f) },
    { "foucaultHeading", "Release bearing (degrees)", number(-180.0f, 180.0f, 0.1f, -45.0f) },
    { "foucaultGate", "Floor gate bearing (degrees)", number(-180.0f, 180.0f, 0.1f, 90.0f) },
    { "foucaultLapseRate", "Precession hours per second", number(0.1f, 6.0f, 0.01f, 1.8f) },
    { "foucaultSwingSpeed", "Swing playback multiplier", number(0.4f, 6.0f, 0.01f, 2.5f) },
    { "foucaultPegs", "Floor pegs", whole(0, 24, 16) },
    { "foucaultLapse", "Precession time lapse", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Foucault Pendulum",
        .key = "foucault",
        .events = { Contact::foucaultRelease, Contact::foucaultGate },
        .observable = { "Pendulum precession", "°/h", Timbre::warm, 1.25f },
        .parameters = parameters,
        .toggle = "workshopFoucault",
    };
};
} // namespace kelmo::foucault
