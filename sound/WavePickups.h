// Small microphones on the water: each hears how fast the surface rises and falls beneath it.
#pragma once

namespace kelmo
{
struct PickupFilter
{
    float lowState = 0.0f;         // the slow part, which is taken out
    float bandState = 0.0f;
    float outState = 0.0f;
    float movementState = 0.0f;    // how much the visible surface moves, smoothed
};
} // namespace kelmo
