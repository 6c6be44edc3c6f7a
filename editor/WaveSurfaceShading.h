// The picture of the water from above: crests and troughs in two colours, lit from the upper left.
#pragma once

#include "world/WaveLab.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace kelmo::waveView
{
inline const juce::Colour crestColour { 0xff66f1de }, troughColour { 0xffac8ef2 };

inline constexpr int pixelsPerCell = 5;
inline constexpr int width = WaveLab::columns * pixelsPerCell;
inline constexpr int height = WaveLab::rows * pixelsPerCell;

// Overwrites an RGB image of that size. Contours are lines of equal height.
void shadeSurface(juce::Image&, const WaveLab::Field& heights, float contrast, bool contours);

juce::Path boundary(TankShape);     // of the water, in the tank's units
} // namespace kelmo::waveView
