// All of this is drawn up to 60 times a second: shapes only, and no picture that would have to be made for it.
#include "editor/ScopeDrawing.h"

#include <cmath>

namespace kelmo
{
// Uses the colour or gradient that the caller has set, so set it first. The clip ends with the
// call.
void fillWithin(Graphics& g, const juce::Path& path)
{
    // It needs a name: an unnamed object would be destroyed at the end of its own statement, and
    // the clip would be undone before the fill.
    const OnlyWithin small(g, path.getBounds());
    g.fillPath(path);
}

void drawScopePanel(Graphics& g, Rectangle<int> area)
{
    const auto panel = area.toFloat();
    g.setGradientFill(
        juce::ColourGradient::vertical(Colour(0xff22232c), panel.getY(), palette::background, panel.getBottom()));
    g.fillRoundedRectangle(panel, 12.0f);
    g.setColour(palette::edge);
    // Half a pixel inwards, so that the whole width of the line falls inside the panel and on one
    // pixel row.
    g.drawRoundedRectangle(panel.reduced(0.5f), 12.0f, 1.0f);
    // The same inset and caption height that SoundGuideView::paint() skips; change both together.
    write(g, "SOUND WAVES", area.reduced(22, 17).removeFromTop(19), tracked(10.5f), palette::accent);
}

void drawPlot(Graphics& g, Rectangle<float> area, float corner)
{
    g.setColour(Colour(0xff101923));
    g.fillRoundedRectangle(area, corner);
    g.setColour(palette::edge);
    g.drawRoundedRectangle(area.reduced(0.5f), corner, 1.0f);
}

void drawGridPlot(Graphics& g, Rectangle<float> area)
{
    drawPlot(g, area, 7.0f);
    g.setColour(palette::edge.withAlpha(0.8f));
    for (int k = 1; k < 8; ++k)
    {
        const float x = area.getX() + area.getWidth() * (float) k / 8.0f;
        g.drawVerticalLine(juce::roundToInt(x), area.getY() + 3.0f, area.getBottom() - 3.0f);
    }
    for (int k = 1; k < 4; ++k)
    {
        const float y = area.getY() + area.getHeight() * (float) k / 4.0f;
        g.drawHorizontalLine(juce::roundToInt(y), area.getX() + 3.0f, area.getRight() - 3.0f);
    }
}

void strokeTrace(Graphics& g, const juce::Path& trace, Colour colour, float width, float glowWidth)
{
    // The glow reaches only half its width beyond the trace. The other half leaves room for the
    // pointed joins of the thin line.
    const OnlyWithin small(g, trace.getBounds().expanded(glowWidth));
    // Multiplies the alpha the colour already has: 0.5 becomes 0.08. The glow goes first, so that
    // the line lies on top of it.
    g.setColour(colour.withMultipliedAlpha(0.16f));
    g.strokePath(trace, juce::PathStrokeType(glowWidth, juce::PathStrokeType::beveled));    // pointed corners show
    g.setColour(colour);
    g.strokePath(trace, juce::PathStrokeType(width));
}

void drawDot(Graphics& g, juce::Point<float> centre, float diameter, Colour colour)
{
    const auto dot = Rectangle<float>(diameter, diameter).withCentre(centre);
    const OnlyWithin small(g, dot);
    g.setColour(colour);
    g.fillEllipse(dot);
}

// The gradient runs from the top to the bottom of this very path, so it has to be made again when
// the path changes.
juce::ColourGradient downThrough(const juce::Path& path, Colour top, Colour foot)
{
    const auto bounds = path.getBounds();
    return juce::ColourGradient::vertical(top, bounds.getY(), foot, bounds.getBottom());
}

String signedLevel(float value, int decimals)
{
    // The sign is written by hand and abs() keeps String from adding its own. Zero counts as
    // positive: "+0.0". The minus is no ASCII character, hence utf8().
    return utf8(value < 0.0f ? "−" : "+") + String(std::abs(value), decimals);
}
} // namespace kelmo
