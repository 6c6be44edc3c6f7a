/*
 * Cuts a room's view into places and paints titles, hints, cards and grid lines into them. The
 * field comes first, since the column beside it takes its top and height from the field. The text
 * functions cut their own strips from the view and don't depend on one another. Nothing is kept
 * between calls, and the functions for lines and grids draw in the colour the caller has set on
 * the Graphics.
 */
#include "editor/rooms/Cards.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
using namespace hues;

namespace
{
// Hint and reading share this strip, 14 px high and 6 px above the bottom edge, so long texts can
// meet.
Rectangle<float> hintLine(Rectangle<float> view) { return inset(view, 24.0f, 6.0f).removeFromBottom(14.0f); }
} // namespace

Rectangle<float> content(Rectangle<float> view) { return inset(view, 24.0f, 0.0f); }

Rectangle<float> fieldBeside(Rectangle<float> view, float top, float below, float columnWidth)
{
    const Rectangle<float> inner = content(view);
    // In a view smaller than its margins the size stops at 0 instead of turning negative.
    return { inner.getX(), view.getY() + top, std::max(inner.getWidth() - columnWidth, 0.0f),
             std::max(view.getHeight() - top - below, 0.0f) };
}

Rectangle<float> columnBeside(Rectangle<float> view, Rectangle<float> field, float gap)
{
    const float left = field.getRight() + gap;
    return field.withX(left).withWidth(std::max(content(view).getRight() - left, 0.0f));
}

void drawTitles(Graphics& g, Rectangle<float> view, const char* title, const String& subtitle, Colour colour)
{
    Rectangle<float> lines = inset(view, 24.0f, 14.0f);
    caption(g, title, lines.removeFromTop(22.0f), colour, 14.0f, true);
    caption(g, subtitle, lines.removeFromTop(23.0f), pale, 11.0f, false);
}

void drawBadge(Graphics& g, Rectangle<float> view, const String& text, Colour colour)
{
    caption(g, text, inset(view, 24.0f, 14.0f).removeFromTop(20.0f), colour, 9.0f, true, Justification::centredRight);
}

void drawHint(Graphics& g, Rectangle<float> view, const String& hint)
{
    caption(g, hint, hintLine(view), pale, 9.5f, false);
}

void drawHintReading(Graphics& g, Rectangle<float> view, const String& text, Colour colour)
{
    caption(g, text, hintLine(view), colour, 9.5f, true, Justification::centredRight);
}

void drawCard(Graphics& g, Rectangle<float> card, Colour fill, float corner, Colour edge)
{
    g.setColour(fill);
    g.fillRoundedRectangle(card, corner);
    // The default edge is a transparent colour, so a card drawn without one gets no outline.
    if (edge.isTransparent())
        return;
    g.setColour(edge);
    g.drawRoundedRectangle(card, corner, 1.0f);
}

void drawQuantities(Graphics& g, Rectangle<float> card, std::span<const Readout> quantities)
{
    Rectangle<float> lines = inset(card, 11.0f, 8.0f);
    const float height = lines.getHeight() / (float) quantities.size();
    for (const auto& [name, value, colour] : quantities)
    {
        Rectangle<float> line = lines.removeFromTop(height);
        caption(g, name, line.removeFromTop(14.0f), pale, 9.0f, true);
        const float width = juce::GlyphArrangement::getStringWidth(textFont(15.0f, true), value);
        // A value too wide for the card gets a smaller font: 100 px of text in an 80 px line is
        // drawn at 12 instead of 15.
        caption(g, value, line.removeFromTop(23.0f), colour, 15.0f * std::min(1.0f, line.getWidth() / width), true);
    }
}

void drawColumn(Graphics& g, float x, float top, float bottom)
{
    g.drawVerticalLine(juce::roundToInt(x), top, bottom);
}

void drawRow(Graphics& g, float y, float left, float right)
{
    g.drawHorizontalLine(juce::roundToInt(y), left, right);
}

void drawGrid(Graphics& g, Rectangle<float> area, Point origin, float spacing)
{
    const auto first = [spacing](float start, float line)
    {
        return line + spacing * std::ceil((start - line) / spacing);
    };
    for (float x = first(area.getX(), origin.x); x < area.getRight(); x += spacing)
        drawColumn(g, x, area.getY(), area.getBottom());
    for (float y = first(area.getY(), origin.y); y < area.getBottom(); y += spacing)
        drawRow(g, y, area.getX(), area.getRight());
}
} // namespace kelmo
