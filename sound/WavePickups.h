// Small microphones on the water: each hears how fast the surface rises and falls beneath it.
#pragma once

#include "common/Stereo.h"

namespace kelmo
{
struct PickupFilter
{
    float lowState = 0.0f;         // the slow part, which is taken out
    float bandState = 0.0f;
    float outState = 0.0f;
    float movementState = 0.0f;    // how much the visible surface moves, smoothed
};

// What a step of the audio grid brings to the ear.
struct PickupSound
{
    Stereo ripples;
    Stereo surface;                // how loud the tone of the moving surface is
};
} // namespace kelmo
