// Light knocks electrons out of a metal plate; they sound as they arrive on the other side or turn back.
#pragma once

#include "rooms/Room.h"

namespace kelmo::photoelectric
{
inline constexpr const char* cathodeNames[] = { "Cesium", "Sodium", "Zinc", "Copper", "Custom" };
inline constexpr const char* distributionNames[] = { "Maximum energy", "Uniform energy" };

inline constexpr ParameterRow parameters[] = {
    { "workshopPhoto", "Photoelectric Cell room", toggle(false) },
    { "photoCathode", "Photocathode", choice(cathodeNames) },
    { "photoFunction", "Custom work function (eV)", number(0.5f, 5.8f, 0.01f, 2.25f) },
    { "photoWavelength", "Photon wavelength (nm)", number(220.0f, 780.0f, 0.1f, 405.0f) },
    { "photoVoltage", "Retarding voltage (V)", number(-2.0f, 7.0f, 0.001f, 0.35f) },
    { "photoEfficiency", "Quantum efficiency", number(0.0f, 1.0f, 0.01f, 0.85f) },
    { "photoFlux", "Photon flux per second", number(0.0f, 14.0f, 0.01f, 4.0f) },
    { "photoSpectrum", "Electron energy distribution", choice(distributionNames, 1) },
    { "photoLamp", "Continuous photon lamp", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Photoelectric Cell",
        .key = "photo",
        .events = { Contact::photoPhoton, Contact::photoBlocked },
        .observable = { "Maximum electron energy", "eV", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopPhoto",
    };
};
} // namespace kelmo::photoelectric
