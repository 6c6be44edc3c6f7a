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

// For as long as it lives, only this part is drawn on. The framework prepares every pixel row of the clip region, and
// anew for each shape: a small one takes a tenth of the time where only its own rows are in the region.
class OnlyWithin
{
public:
    OnlyWithin(Graphics& g, Rectangle<float> area) : state(g)
    {
        g.reduceClipRegion(area.getSmallestIntegerContainer());
    }

private:
    Graphics::ScopedSaveState state;
};

void fillWithin(Graphics&, const juce::Path&);              // only its own rows, in the colour that is set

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
juce::ColourGradient downThrough(const juce::Path&, Colour top, Colour foot);

String signedLevel(float value, int decimals);             // "+0.5", "−0.5"
} // namespace kelmo
