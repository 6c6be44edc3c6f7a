// A magnet swings through a coil; the pulses of voltage that it makes there sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::induction
{
inline constexpr ParameterRow parameters[] = {
    { "workshopFaraday", "Faraday Coil room", toggle(false) },
    { "faradayRelease", "Magnet release offset (mm)", number(-200.0f, 200.0f, 0.1f, -120.0f) },
    { "faradayRadius", "Coil radius (mm)", number(22.0f, 100.0f, 0.1f, 45.0f) },
    { "faradayMoment", "Signed dipole moment (A m squared)", number(-5.0f, 5.0f, 0.01f, 2.4f) },
    { "faradayResistance", "Circuit resistance (ohms)", number(0.0f, 18.0f, 0.01f, 3.0f) },
    { "faradayInductance", "Circuit inductance (mH)", number(35.0f, 300.0f, 0.1f, 100.0f) },
    { "faradayFrequency", "Mechanical frequency (Hz)", number(0.3f, 2.0f, 0.01f, 0.88f) },
    { "faradayTrigger", "Voltage event threshold (mV)", number(2.0f, 250.0f, 0.1f, 8.0f) },
    { "faradayTurns", "Number of coil turns", whole(1, 750, 420) },
    { "faradayOpen", "Open circuit", toggle(false) },
    { "faradayDrive", "Drive magnet at fixed amplitude", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Faraday Coil",
        .key = "faraday",
        .events = { Contact::faradayRelease, Contact::faradayCurrent },
        .observable = { "Induced EMF", "mV", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopFaraday",
    };
};
} // namespace kelmo::induction
