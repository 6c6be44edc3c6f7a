// What the pictures of all rooms have in common: their panel and type, light that glows, and the world they lie in.
#pragma once

#include "common/Vec.h"
#include "editor/Theme.h"

#include <cstdint>
#include <initializer_list>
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

String fixed(double number, int decimals);                          // as a meter shows it: never "-0.00"

// ---- Areas. The framework's own float rectangles turn inside out where they are too small; these shrink to nothing.
Rectangle<float> inset(Rectangle<float>, float sides, float topAndBottom);
Point shareOf(Rectangle<float> area, Point place);                 // (0, 0) is the upper left corner, (1, 1) the lower right

// ---- The panel that a room fills, with its light in the middle and its edge
struct Panel
{
    juce::uint32 inner;                    // colours, as 0xffrrggbb
    juce::uint32 outer;
    Colour edge;                           // with its alpha; transparent: no line
    Point outerAt {};                      // shares of the area: where the outer colour is reached
    float edgeInset = 0.6f;                // px
    Point innerAt { 0.5f, 0.5f };
};
void drawPanel(Graphics&, Rectangle<float> area, const Panel&);

// One line of text, narrower where it would not fit.
void caption(Graphics&, const String& text, Rectangle<float> area, Colour, float height, bool bold,
             Justification = Justification::centredLeft);

// The same around a point: the name of something in the picture.
void label(Graphics&, const String& text, Point centre, Colour, float height, bool bold = true);

// What can be read off an experiment. The functions that draw a list of them differ in where names and values stand.
struct Readout
{
    const char* name;                      // UTF-8
    String value;
    Colour colour;
};
// Names on the left, values on the right, and a line below each.
void drawMeters(Graphics&, Rectangle<float> area, std::initializer_list<Readout>, Colour lines,
                float textHeight = 10.5f);

// ---- Strokes
void horizontalLine(Graphics&, float y, float left, float right);  // of one whole pixel
void verticalLine(Graphics&, float x, float top, float bottom);
void drawGrid(Graphics&, Rectangle<float>, Point origin, float spacing);    // of such lines
void drawDashes(Graphics&, Point start, Point end, float width = 1.0f);
void luminousPath(Graphics&, const Path&, Colour);                 // a line that glows
void disc(Graphics&, Point centre, float radius);
void ring(Graphics&, Point centre, float radius, float width);
void light(Graphics&, Point centre, Colour, float radius);         // a ball with its halo
void drawBox(Graphics&, Rectangle<float>, float corner, const juce::FillType&, Colour edge = {}, float edgeWidth = 1.0f);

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

// ---- Around experiments that need the space of a large title
struct Headline
{
    const char* title;
    Colour accent;
    const char* subject;                   // UTF-8, as the hint
    const char* hint;                      // what one can do with the mouse
    juce::uint32 inner;                    // the panel's colours, as 0xffrrggbb
    juce::uint32 outer;
    Colour edge {};
};
void drawHeadline(Graphics&, Rectangle<float> view, Point light, const Headline&);     // lit from the experiment's middle

// Values below their names, one below the other; those that the column is too low for get less, or none. `size` is that
// of the values' type.
void drawReadouts(Graphics&, Rectangle<float> column, float rowHeight, std::span<const Readout>, float size = 16.0f);

// The same in single lines, with the values on the right.
void drawReadoutLines(Graphics&, Rectangle<float> column, float rowHeight, std::span<const Readout>);

// ---- Around experiments that need still more space. Returns the line below the title, for the subject.
struct Masthead
{
    const char* title;
    Colour accent;
    const char* field;                     // of physics
    Colour fieldColour;
    juce::uint32 inner;                    // the panel's colours, as 0xffrrggbb
    juce::uint32 outer;
    Colour edge;
};
Rectangle<float> drawMasthead(Graphics&, Rectangle<float> view, Point light, const Masthead&);

// ---- An experiment with a plot below it, and a column of readouts beside both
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

// Five lines each way, with their numbers below and on the left.
struct Scale
{
    double low, high;
    int decimals;
};
void drawScales(Graphics&, Rectangle<float> plot, Scale across, Scale up);

// ---- Places
Rectangle<float> content(Rectangle<float> view);                       // all of it but for its margins at the sides
// Below the titles and above `below` px, to the left of a column that takes a share of the width within limits.
Rectangle<float> fieldBeside(Rectangle<float> view, float top, float below, float columnWidth);
Rectangle<float> columnBeside(Rectangle<float> view, Rectangle<float> field, float gap);       // as high as the field

void drawTitles(Graphics&, Rectangle<float> view, const char* title, const String& subtitle, Colour);
void drawBadge(Graphics&, Rectangle<float> view, const String&, Colour);       // the state, in the upper right corner
void drawHint(Graphics&, Rectangle<float> view, const String& hint);
void drawHintReading(Graphics&, Rectangle<float> view, const String&, Colour); // at the right of the hint's line
void drawQuantities(Graphics&, Rectangle<float> card, std::span<const Readout>);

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

// ---- The world of most rooms: 10 by 6.05 units around (0, 0), as large as the view has room below its titles
struct RoomMap
{
    explicit RoomMap(Rectangle<float> view);

    Point toScreen(Vec place) const { return { centre.x + scale * place.x, centre.y + scale * place.y }; }
    Vec toWorld(Point) const;              // (0, 0) in a view without room
    Rectangle<float> frame() const;        // of the whole world

    Point centre;
    float scale;                           // px per unit
};

// What stands around that world in the rooms that have no panel of their own.
struct MapFrame
{
    const char* subject;
    Colour accent;
    juce::uint32 inner;                    // 0xffrrggbb
    const char* title;
    const char* formula;                   // UTF-8, as the hint
    const char* hint;
};
void drawMapFrame(Graphics&, Rectangle<float> view, const MapFrame&);
} // namespace kelmo
