// A column carries its load until it suddenly bows to one side; bowing and straightening sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::buckling
{
inline constexpr const char* modes[] = { "First mode", "Second mode", "Third mode" };

inline constexpr ParameterRow parameters[] = {
    { "workshopBuckling", "Euler Buckling room", toggle(false) },
    { "bucklingMode", "Constrained column mode", choice(modes) },
    { "bucklingLength", "Original column length (m)", number(0.25f, 2.0f, 0.001f, 0.7f) },
    { "bucklingWidth", "Rectangular section width (mm)", number(4.0f, 40.0f, 0.01f, 16.0f) },
    { "bucklingThickness", "Bending section thickness (mm)", number(0.5f, 5.0f, 0.01f, 2.4f) },
    { "bucklingElastic", "Young modulus (GPa)", number(2.0f, 220.0f, 0.1f, 69.0f, 0.57f) },
    { "bucklingLoad", "Axial force / critical force", number(0.0f, 1.38f, 0.001f, 0.9f) },
    { "bucklingRate", "Cycling load frequency (Hz)", number(0.05f, 2.5f, 0.01f, 0.34f) },
    { "bucklingDepth", "Cycling load amplitude", number(0.02f, 0.6f, 0.001f, 0.25f) },
    { "bucklingHeight", "Sensor distance from unloaded axis", number(0.015f, 0.35f, 0.001f, 0.12f) },
    { "bucklingCycle", "Cycle the axial load", toggle(false) },
    { "bucklingGuide", "Show probe and comparison branch", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Euler Buckling",
        .key = "buckling",
        .events = { Contact::bucklingOnset, Contact::bucklingProbe },
        .observable = { "Column deflection", "mm", Timbre::warm },
        .parameters = parameters,
        .toggle = "workshopBuckling",
    };
};
} // namespace kelmo::buckling
