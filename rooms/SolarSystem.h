// Eight planets and twelve moons circle the Sun; each sounds as it crosses a gate.
#pragma once

#include "rooms/Room.h"

namespace kelmo::solar
{
inline constexpr const char* planetNames[] = {
    "Mercury", "Venus", "Earth", "Mars", "Jupiter", "Saturn", "Uranus", "Neptune"
};
inline constexpr const char* moonNames[] = {
    "Moon", "Phobos", "Deimos", "Io", "Europa", "Ganymede", "Callisto", "Enceladus", "Titan", "Ariel", "Titania",
    "Triton"
};
inline constexpr const char* moonModeNames[] = { "Hidden", "Selected system", "All systems" };
inline constexpr const char* clockNames[] = { "Musical", "Sidereal ratios" };

inline constexpr ParameterRow parameters[] = {
    { "solarFocus", "Inspect planet", choice(planetNames, 4) },
    { "solarMoonMode", "Moon scope", choice(moonModeNames, 1) },
    { "solarClock", "Orbital clock", choice(clockNames) },
    { "solarSpeed", "Orbital speed", number(0.1f, 3.0f, 0.01f, 1.0f) },
    { "solarGate", "Solar gate angle", number(-180.0f, 180.0f, 1.0f, 0.0f) },
    { "solarMoonGate", "Moon gate angle", number(-180.0f, 180.0f, 1.0f, 0.0f) },
    { "solarDiameter", "Both ends of each gate", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Solar System",
        .key = "solar",
        .events = { Contact::solarPlanet, Contact::solarMoon },
        .observable = { "Orbital distance", "AU", Timbre::soft },
        .parameters = parameters,
    };
};
} // namespace kelmo::solar
