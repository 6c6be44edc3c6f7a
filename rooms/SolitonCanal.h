// Solitary waves overtake each other in a canal; two gauges and the meeting crests sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::canal
{
inline constexpr ParameterRow parameters[] = {
    { "workshopCanal", "Soliton Canal room", toggle(false) },
    { "canalDepth", "Still water depth (metres)", number(0.15f, 2.5f, 0.001f, 0.8f, 0.64f) },
    { "canalGravity", "Gravity (metres per second squared)", number(0.2f, 27.0f, 0.01f, 9.81f, 0.67f) },
    { "canalSpan", "Visible canal in water depths", number(24.0f, 85.0f, 0.1f, 52.0f) },
    { "canalClock", "Played shallow-water time units per second", number(12.0f, 165.0f, 0.1f, 90.0f) },
    { "canalDrift", "Additional frame speed relative to shallow-water speed", number(-0.1f, 0.25f, 0.0001f, 0.05f) },
    { "canalHeightA", "Wave A relative amplitude", number(0.025f, 0.27f, 0.0001f, 0.24f) },
    { "canalHeightB", "Wave B relative amplitude", number(0.025f, 0.27f, 0.0001f, 0.075f) },
    { "canalHeightC", "Wave C relative amplitude", number(0.025f, 0.27f, 0.0001f, 0.038f) },
    { "canalStartA", "Wave A incoming position in water depths", number(-42.0f, 42.0f, 0.01f, -15.0f) },
    { "canalStartB", "Wave B incoming position in water depths", number(-42.0f, 42.0f, 0.01f, 2.5f) },
    { "canalStartC", "Wave C incoming position in water depths", number(-42.0f, 42.0f, 0.01f, 16.0f) },
    { "canalGateA", "Wave gauge A in the moving frame", number(0.0f, 1.0f, 0.001f, 0.36f) },
    { "canalGateB", "Wave gauge B in the moving frame", number(0.0f, 1.0f, 0.001f, 0.68f) },
    { "canalThreshold", "Gauge threshold in water depths", number(0.015f, 0.2f, 0.001f, 0.052f) },
    { "canalCount", "Solitons in the canal", whole(1, 3, 2) },
    { "canalReference", "Overlay noninteracting profiles", toggle(true) },
    { "canalLoop", "Repeat the encounter", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Soliton Canal",
        .key = "canal",
        .events = { Contact::canalLaunch, Contact::canalReference },
        .observable = { "Gauge A wave height", "m", Timbre::warm, 1.42f },
        .parameters = parameters,
        .toggle = "workshopCanal",
    };
};
} // namespace kelmo::canal
