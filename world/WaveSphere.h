// Balls that the player drops over the Wave Tank: they fall, splash and are gone.
#pragma once

#include "common/Vec.h"

#include <array>

namespace kelmo
{
struct WaveSphere
{
    Vec position;           // where it will land
    float height = 0.0f;    // above the water
    float speed = 0.0f;     // downwards
    bool active = false;
};
using WaveSpheres = std::array<WaveSphere, 12>;
} // namespace kelmo
