// A laser pulse turns into light of half the wavelength inside a crystal; both colours sound where they come out.
#pragma once

#include "rooms/Room.h"

namespace kelmo::shg
{
inline constexpr ParameterRow parameters[] = {
    { "workshopCrystal", "Nonlinear Crystal room", toggle(false) },
    { "crystalWavelength", "Pump wavelength (nm)", number(420.0f, 1350.0f, 1.0f, 1064.0f) },
    { "crystalAngle", "Wavevector to optic axis (degrees)", number(0.0f, 90.0f, 0.001f, 22.78f) },
    { "crystalPolarization", "Polarization away from ordinary (degrees)", number(0.0f, 90.0f, 0.1f, 0.0f) },
    { "crystalLength", "Crystal length (mm)", number(0.3f, 15.0f, 0.01f, 7.0f) },
    { "crystalIrradiance", "Pump irradiance (GW/cm²)", number(0.0f, 0.7f, 0.0001f, 0.16f, 0.52f) },
    { "crystalPosition", "Probe fraction along crystal", number(0.03f, 0.97f, 0.001f, 0.55f) },
    { "crystalThreshold", "Output detection threshold (normalized)", number(0.001f, 0.25f, 0.0001f, 0.01f, 0.54f) },
    { "crystalTravel", "Pulse preview travel (s)", number(0.15f, 2.0f, 0.01f, 0.64f) },
    { "crystalComparison", "Undepleted-pump comparison", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Nonlinear Crystal",
        .key = "crystal",
        .events = { Contact::crystalPulse, Contact::crystalProbe },
        .observable = { "Second harmonic power", "%", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopCrystal",
    };
};
} // namespace kelmo::shg
