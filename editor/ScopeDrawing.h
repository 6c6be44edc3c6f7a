// What the scopes of Sound Waves have in common: dark glass, a fine grid, and traces that glow.
#pragma once

#include "editor/Theme.h"

namespace kelmo
{
// Every file that draws a scope uses these.
using juce::Colour;
using juce::Graphics;
using juce::Justification;
using juce::Rectangle;
using juce::String;

void drawScopePanel(Graphics&, Rectangle<int> area);       // with the caption of the page
void drawPlot(Graphics&, Rectangle<float> area, float corner);
void drawGridPlot(Graphics&, Rectangle<float> area);

// Path::isEmpty() cannot tell where a trace begins: it overlooks a first point.
inline void addPoint(juce::Path& trace, float x, float y, bool isFirst)
{
    if (isFirst)
        trace.startNewSubPath(x, y);
    else
        trace.lineTo(x, y);
}
void strokeTrace(Graphics&, const juce::Path&, Colour, float width, float glowWidth);
void drawDot(Graphics&, juce::Point<float> centre, float diameter, Colour);

String signedLevel(float value, int decimals);             // "+0.5", "−0.5"
} // namespace kelmo
