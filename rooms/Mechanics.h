// Pendulums swing over keys and strings, and a trammel draws its ellipse past detectors: each pass plays a note.
#pragma once

#include "rooms/Room.h"

#include <cstdint>

namespace kelmo
{
enum class MechanismMode : std::int32_t { pendulumKeys, archimedesTrammel, doublePendulumHarp, coupledPendulums };
inline constexpr const char* mechanismNames[] = { "Pendulum keys", "Archimedes trammel", "Double pendulum harp" };
inline constexpr const char* mechanismExtensions[] = { "Original mechanism", "Coupled pendulums" };
inline constexpr const char* trammelArmNames[] = { "Off", "Rigid", "Pendulum" };

inline constexpr ParameterRow mechanicsParameters[] = {
    { "trammelSensorsA", "Tracer detector positions", whole(0, 65535, 0) },
    { "trammelSensorsB", "Tracer detector positions", whole(0, 65535, 0) },
    { "trammelSensorsC", "Tracer detector positions", whole(0, 65535, 0) },
    { "trammelTracks", "Trammel paths", whole(1, 3, 1) },
    { "trammelTrackRadius", "Additional circle radius", number(0.25f, 1.0f, 0.01f, 0.78f) },
    { "trammelArmMode", "Arm extension", choice(trammelArmNames) },
    { "trammelArmLength", "Arm extension length", number(0.18f, 1.2f, 0.01f, 0.65f) },
    { "trammelArmDamping", "Extension damping", number(0.0f, 4.0f, 0.01f, 0.15f) },
    { "pendulumCount", "Active pendulum keys", whole(1, 4, 4) },
    { "harpLinks", "Harp links", whole(2, 3, 2) },
    { "harpSecondLength", "Harp second length", number(0.0f, 2.45f, 0.001f, 0.0f) },
    { "harpThirdLength", "Harp third length", number(0.25f, 1.35f, 0.001f, 0.64f) },

    { "mechanicStyle", "Mechanism", choice(mechanismNames) },
    { "coupledMode", "Additional mechanism", choice(mechanismExtensions) },
    { "pendulumCoupling", "Pendulum spring coupling", number(0.0f, 14.0f, 0.01f, 1.8f) },
    { "pendulumDamping", "Coupled pendulum damping", number(0.0f, 2.0f, 0.001f, 0.035f) },
    { "pendulumLength", "First pendulum length", number(0.42f, 1.23f, 0.001f, 0.85f) },
    { "pendulumSpread", "Length increase per pendulum", number(0.0f, 0.38f, 0.001f, 0.26f) },
    { "keyArca", "Key 1 angle", number(-1.45f, 1.45f, 0.001f, 0.0f) },
    { "keyArcb", "Key 2 angle", number(-1.45f, 1.45f, 0.001f, -0.09f) },
    { "keyArcc", "Key 3 angle", number(-1.45f, 1.45f, 0.001f, 0.05f) },
    { "keyArcd", "Key 4 angle", number(-1.45f, 1.45f, 0.001f, 0.0f) },
    { "trammelWidth", "Trammel semimajor axis", number(1.3f, 4.1f, 0.01f, 3.1f) },
    { "trammelRatio", "Trammel axis ratio", number(0.16f, 0.69f, 0.001f, 0.44838712f) },
    { "trammelRate", "Trammel rotations per second", number(0.04f, 1.5f, 0.001f, 0.2f) },
    { "trammelSensor", "Trammel detector phase", number(0.0f, 1.0f, 0.001f, 0.125f) },
    { "harpStringA", "Harp string 1", number(-1.45f, 1.45f, 0.001f, -0.69f) },
    { "harpStringB", "Harp string 2", number(-1.45f, 1.45f, 0.001f, -0.23f) },
    { "harpStringC", "Harp string 3", number(-1.45f, 1.45f, 0.001f, 0.23f) },
    { "harpStringD", "Harp string 4", number(-1.45f, 1.45f, 0.001f, 0.69f) },
};

namespace mechanics
{
struct Room
{
    static constexpr RoomCard card {
        .title = "Mechanics",
        .key = "mechanic",
        .events = { Contact::mechanicKey, Contact::mechanicSensor },
        .observable = { "Horizontal motion", "m", Timbre::warm },
        .parameters = mechanicsParameters,
    };
};
} // namespace mechanics
} // namespace kelmo
