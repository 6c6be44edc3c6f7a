// What some rooms' pictures share: titles over the experiment, a field to its left, cards beside it, a line of hints.
#pragma once

#include "editor/rooms/Painting.h"

#include <span>

namespace kelmo
{
// From the units of a simulation to the screen.
struct Projection
{
    Point origin;
    float scale;                           // px per unit

    template <typename Number> Point at(Number x, Number y) const
    {
        return { origin.x + scale * (float) x, origin.y + scale * (float) y };
    }
    Point at(Vec place) const { return at(place.x, place.y); }
    Vec toWorld(Point point) const { return { (point.x - origin.x) / scale, (point.y - origin.y) / scale }; }
};

// ---- Places
Rectangle<float> content(Rectangle<float> view);                       // all of it but for its margins at the sides
// Below the titles and above `below` px, to the left of a column that takes a share of the width within limits.
Rectangle<float> fieldBeside(Rectangle<float> view, float top, float below, float columnWidth);
Rectangle<float> columnBeside(Rectangle<float> view, Rectangle<float> field, float gap);       // as high as the field

// ---- Drawing
void drawTitles(Graphics&, Rectangle<float> view, const char* title, const String& subtitle, Colour);
void drawBadge(Graphics&, Rectangle<float> view, const String&, Colour);       // the state, in the upper right corner
void drawHint(Graphics&, Rectangle<float> view, const String& hint);
void drawHintReading(Graphics&, Rectangle<float> view, const String&, Colour); // at the right of the hint's line
void drawCard(Graphics&, Rectangle<float>, Colour fill, float corner, Colour edge = {});
void drawQuantities(Graphics&, Rectangle<float> card, std::span<const Readout>);
void drawColumn(Graphics&, float x, float top, float bottom);                  // lines of one whole pixel
void drawRow(Graphics&, float y, float left, float right);
void drawGrid(Graphics&, Rectangle<float>, Point origin, float spacing);       // of such lines
} // namespace kelmo
