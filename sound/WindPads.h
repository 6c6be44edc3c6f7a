// Each wind zone of the Particle Lab hums a soft tone while bodies drift through it.
#pragma once

#include <array>

namespace kelmo
{
struct WindPad
{
    double phase = 0.0;        // radians
    double swayPhase = 0.0;    // radians, of the slow change of timbre
    double frequency = 0.0;    // hertz
    float level = 0.0f;
    float target = 0.0f;       // how much of the zone is filled, 0 to 1
};
using WindPads = std::array<WindPad, 3>;
} // namespace kelmo
