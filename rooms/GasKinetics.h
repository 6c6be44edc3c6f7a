// Molecules bounce in a chamber with a piston; the hardest knocks on piston, heat bath and each other sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::gas
{
inline constexpr const char* mixtureNames[] = { "Light", "Heavy", "50:50 mixture" };

inline constexpr ParameterRow parameters[] = {
    { "workshopGas", "Gas Kinetics room", toggle(false) },
    { "gasCount", "Molecule count", whole(8, 64, 40) },
    { "gasMixture", "Gas species", choice(mixtureNames, 2) },
    { "gasWidth", "Target chamber width", number(1.35f, 5.6f, 0.01f, 4.7f) },
    { "gasRate", "Piston speed", number(0.25f, 3.3f, 0.01f, 1.15f) },
    { "gasSeedTemp", "Initial thermal energy", number(0.18f, 5.0f, 0.01f, 1.0f) },
    { "gasBathTemp", "Heat bath thermal energy", number(0.18f, 5.0f, 0.01f, 1.3f) },
    { "gasBath", "Thermal bottom wall", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Gas Kinetics",
        .key = "gas",
        .events = { Contact::gasPiston, Contact::gasMolecule },
        .observable = { "Gas temperature", "", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopGas",
    };
};
} // namespace kelmo::gas
