// Ions tremble in an alternating field; they sound as they cross two lines of light, or escape.
#pragma once

#include "rooms/Room.h"

namespace kelmo::paul
{
inline constexpr const char* speciesNames[] = { "Ion A", "Ion B", "Ion C" };

inline constexpr ParameterRow parameters[] = {
    { "workshopPaul", "Paul Ion Trap room", toggle(false) },
    { "paulDrive", "RF peak amplitude (volts)", number(0.0f, 70.0f, 0.01f, 16.0f, 0.7f) },
    { "paulBias", "Quadrupole DC bias (volts)", number(-8.0f, 8.0f, 0.01f, 0.15f) },
    { "paulFrequency", "RF source frequency (megahertz)", number(1.5f, 8.0f, 0.001f, 2.0f, 0.57f) },
    { "paulRadius", "Characteristic aperture radius (millimetres)", number(0.65f, 3.5f, 0.001f, 1.0f, 0.64f) },
    { "paulRate", "Played RF cycles per second", number(0.35f, 24.0f, 0.01f, 8.0f, 0.6f) },
    { "paulMassA", "Ion A mass (atomic mass units)", number(9.0f, 215.0f, 0.1f, 40.0f) },
    { "paulMassB", "Ion B mass (atomic mass units)", number(9.0f, 215.0f, 0.1f, 88.0f) },
    { "paulMassC", "Ion C mass (atomic mass units)", number(9.0f, 215.0f, 0.1f, 174.0f) },
    { "paulGateX", "X detector in aperture radii", number(-0.86f, 0.86f, 0.001f, 0.1f) },
    { "paulGateY", "Y detector in aperture radii", number(-0.86f, 0.86f, 0.001f, -0.1f) },
    { "paulKick", "Starting ion velocity per normalized RF time", number(0.008f, 0.48f, 0.001f, 0.06f, 0.58f) },
    { "paulSpecies", "Ion selected for injection", choice(speciesNames) },
    { "paulStrobe", "Show RF-synchronous samples", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Paul Ion Trap",
        .key = "paul",
        .events = { Contact::paulLaunch, Contact::paulStrobe },
        .observable = { "Selected ion radius", "mm", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopPaul",
        .eventsFollow = false,
    };
};
} // namespace kelmo::paul
