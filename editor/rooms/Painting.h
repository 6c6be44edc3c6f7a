// What the rooms' pictures are made of: the titles and hints around an experiment, what the player reads off, strokes, and
// places. Each room begins with drawTitle() or drawHeadline(); the rest is there to choose from.
#pragma once

#include "common/Vec.h"
#include "editor/Theme.h"

#include <cstdint>
#include <optional>
#include <span>

namespace kelmo
{
// Every file that draws a room uses these.
using juce::Colour;
using juce::Graphics;
using juce::Justification;
using juce::Path;
using juce::Rectangle;
using juce::String;
using Gradient = juce::ColourGradient;
using Point = juce::Point<float>;          // on the screen, in px from the view's upper left corner

namespace hues
{
inline const Colour ivory { 0xfff7ece4 };  // titles and highlights
inline const Colour pale { 0xffa6adbc };   // what explains
inline const Colour gold { 0xfff3c592 };
inline const Colour lavender { 0xffc3b0ff };
inline const Colour teal { 0xff8de5e1 };
inline const Colour rose { 0xffe899aa };
inline const Colour trio[] = { teal, gold, lavender };     // for three of a kind
inline const Colour metals[] = { gold, teal, lavender, rose };
} // namespace hues

Colour colourOfLight(double wavelength);   // nm; ultraviolet and infrared have colours, too

// ---- Around the experiment: a panel that fills the view, with its light there, the titles, and what the mouse can do
struct Heading
{
    const char* title;
    Colour accent;                         // of the upper line
    const char* subject;                   // UTF-8, as the hint
    const char* hint = "";
    juce::uint32 inner;                    // the panel's colours, as 0xffrrggbb
    juce::uint32 outer;
    Colour edge {};
};
void drawTitle(Graphics&, Rectangle<float> view, Point light, const Heading&);     // large, below a small subject
void drawHeadline(Graphics&, Rectangle<float> view, Point light, const Heading&);  // small: leaves more room below

// In the upper right corner: what it is, and beside a large title its value.
void drawBadge(Graphics&, Rectangle<float> view, const String&, Colour);
void drawReading(Graphics&, Rectangle<float> view, const String& value, Colour, float size = 18.0f);
void drawFormula(Graphics&, Rectangle<float> view, const char* utf8);              // in place of both

// Below an experiment with a large title: a hint that moves or has a colour, and at the right a reading or a remark.
void drawHint(Graphics&, Rectangle<float> view, const String&, Colour = hues::pale, bool bold = false);
void drawNote(Graphics&, Rectangle<float> view, const String&, Colour, bool bold = true);
// The same for an experiment that reaches further down: smaller, and closer to the edge.
void drawLowHint(Graphics&, Rectangle<float> view, const String&);
void drawLowNote(Graphics&, Rectangle<float> view, const String&, Colour, bool bold = true);

// ---- Texts and what can be read off the experiment
String fixed(double number, int decimals);                         // as a meter shows it: never "-0.00"
String upToTwoDecimals(double number);                             // none from 1,000 on, where a meter has no room

// One line of text, narrower where it would not fit.
void caption(Graphics&, const String& text, Rectangle<float> area, Colour, float height, bool bold,
             Justification = Justification::centredLeft);
// The same around a point: the name of something in the picture.
void label(Graphics&, const String& text, Point centre, Colour, float height, bool bold = true);

struct Readout
{
    const char* name;                      // UTF-8
    String value;
    Colour colour;
};
// Values below their names, one below the other; those that the column is too low for get less, or none.
void drawReadouts(Graphics&, Rectangle<float> column, float rowHeight, std::span<const Readout>, float size = 16.0f);
// In single lines that share the area: names on the left, values on the right, and a rule below each.
void drawMeters(Graphics&, Rectangle<float> area, std::span<const Readout>, Colour rules = {}, float size = 14.0f);

// ---- Strokes
void drawBox(Graphics&, Rectangle<float>, float corner, const juce::FillType&, Colour edge = {}, float width = 1.0f);
void horizontalLine(Graphics&, float y, float left, float right);  // of one whole pixel
void verticalLine(Graphics&, float x, float top, float bottom);
void drawGrid(Graphics&, Rectangle<float>, Point origin, float spacing);           // of such lines
void drawDashes(Graphics&, Point start, Point end, float width = 1.0f);
void disc(Graphics&, Point centre, float radius);
void ring(Graphics&, Point centre, float radius, float width);
void light(Graphics&, Point centre, Colour, float radius);         // a ball with its halo
void luminousPath(Graphics&, const Path&, Colour);                 // a line that glows

// A curve through many points. One that lies within a pixel or so of the one before is not seen, but would cost time.
class Trace
{
public:
    void add(Point);
    const Path& path() const { return line; }
    operator const Path&() const { return line; }

private:
    Path line;
    std::optional<Point> last;
};

// Five lines each way, with their numbers below and on the left.
struct Ruler
{
    double low, high;
    int decimals;
};
void drawRulers(Graphics&, Rectangle<float> plot, Ruler across, Ruler up);

// ---- Places. The framework's own float rectangles turn inside out where they are too small; these shrink to nothing.
Rectangle<float> inset(Rectangle<float>, float sides, float topAndBottom);
Point shareOf(Rectangle<float> area, Point place);                 // (0, 0) is the upper left corner, (1, 1) the lower right

Rectangle<float> content(Rectangle<float> view);                   // all of it but for its margins at the sides
// Below the titles and above `below` px, to the left of a column that takes a share of the width within limits.
Rectangle<float> fieldBeside(Rectangle<float> view, float top, float below, float columnWidth);
Rectangle<float> columnBeside(Rectangle<float> view, Rectangle<float> field, float gap);   // as high as the field

// An experiment with a plot below it, and a column of readouts beside both.
struct Sections
{
    Rectangle<float> stage, plot, readouts;
};
struct ColumnWidth
{
    float share;                           // of the view
    float narrowest, widest;               // px
};
Sections sectionsOf(Rectangle<float> view, ColumnWidth, float stageShare /* of the height */);

// ---- From the units of a simulation to the screen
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

// A world of 10 by 6.05 units around (0, 0), as large as the view has room below a large title.
struct RoomMap
{
    explicit RoomMap(Rectangle<float> view);

    Point toScreen(Vec place) const { return { centre.x + scale * place.x, centre.y + scale * place.y }; }
    Vec toWorld(Point) const;              // (0, 0) in a view without room
    Rectangle<float> frame() const;        // of the whole world

    Point centre;
    float scale;                           // px per unit
};
} // namespace kelmo
