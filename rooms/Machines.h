// What each of the four mechanisms does with time, a key and the mouse.
#pragma once

#include "common/Turn.h"
#include "rooms/Mechanics.h"

#include <algorithm>
#include <cmath>

namespace kelmo::mechanics
{
struct Machine
{
    void (*advance)(State&, const Settings&, int root, Impacts&);      // one step
    void (*press)(State&, const Settings&, const Key&, Impacts&);
    void (*hold)(State&, const Settings&, const Gesture&, Impacts&);   // one of the drags of Mechanics.h
    Reading (*measure)(const State&, const Settings&);
};
extern const Machine pendulumKeys, harp, coupledPendulums;             // Pendulums.cpp
extern const Machine trammel;                                          // Trammel.cpp

// ---- What they have in common

inline constexpr auto step = (float) roomStep;             // seconds

inline Vec down(float angle) { return { std::sin(angle), std::cos(angle) }; }
inline float angleOf(Vec arm) { return std::atan2(arm.x, arm.y); }
inline float wrapped(float angle) { return std::remainder(angle, (float) fullTurn); }

inline bool crosses(float before, float now, float mark) { return (before < mark) != (now < mark); }
// An angle that jumps from one side of the top to the other has crossed nothing.
inline bool swingsPast(float before, float now, float mark)
{
    return std::abs(now - before) < 1.0f && crosses(before, now, mark);
}

inline void sound(Impacts& impacts, Contact contact, Vec place, float energy, int note)
{
    impacts.add({ .position = place, .energy = energy, .speed = std::sqrt(energy), .note = note, .contact = contact });
}
} // namespace kelmo::mechanics
