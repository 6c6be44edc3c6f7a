/*
 * Draws the furniture around and inside an experiment and works out where its parts stand. Panels,
 * titles, notes and readouts put their text through caption(), which changes the font and colour
 * of the Graphics, so whoever draws on afterwards sets a colour again. The plain strokes, such as
 * disc() and horizontalLine(), use the fill that is set when they are called. The functions for
 * places are arithmetic on rectangles, mostly by way of inset(), and only Trace and RoomMap keep
 * anything between calls.
 */
#include "editor/rooms/Painting.h"

#include <algorithm>
#include <cmath>
#include <iterator>

namespace kelmo
{
// Blends the two stops around the wavelength. Beyond the table its end colours hold: 200 gives the
// colour of 220, and 900 that of 780.
Colour colourOfLight(double wavelength)
{
    struct Stop
    {
        double wavelength;
        Colour colour;
    };
    static const Stop stops[] = {
        { 220.0, Colour(0xff503598) }, { 391.0, Colour(0xff8c57ec) }, { 430.0, Colour(0xff606dff) },
        { 475.0, Colour(0xff52adff) }, { 515.0, Colour(0xff65dec4) }, { 551.0, Colour(0xffa5e76e) },
        { 587.0, Colour(0xfff1db62) }, { 630.0, Colour(0xffff935e) }, { 780.0, Colour(0xffbd4f64) },
    };
    // The binary search needs the stops in ascending order. It finds the first one that is not
    // below the wavelength: for 533 that is 551, with 515 below it.
    const Stop* const above = std::lower_bound(std::begin(stops), std::end(stops), wavelength,
                                               [](const Stop& stop, double length) { return stop.wavelength < length; });
    // Without a stop below, std::prev() would leave the table.
    if (above == std::begin(stops))
        return stops[0].colour;
    if (above == std::end(stops))
        return std::prev(above)->colour;
    const Stop& below = *std::prev(above);
    // For 533 this is 18 / 36 = 0.5. A wavelength that equals a stop gives 1, and so exactly the
    // colour of that stop.
    const double share = (wavelength - below.wavelength) / (above->wavelength - below.wavelength);
    return below.colour.interpolatedWith(above->colour, (float) share);
}

// ---- Around the experiment

static void fillPanel(Graphics& g, Rectangle<float> view, Point light, Point dark, const Heading& heading)
{
    constexpr float corner = 13.0f;
    // The gradient is radial: the inner colour sits at the light, and the outer one is reached at
    // the distance of the dark point.
    g.setGradientFill({ Colour(heading.inner), light, Colour(heading.outer), dark, true });
    g.fillRoundedRectangle(view, corner);
    g.setColour(heading.edge);
    // A heading without an edge colour has a transparent one and gets no outline. The inset of 0.6
    // px keeps the 1 px stroke within the view.
    if (!heading.edge.isTransparent())
        g.drawRoundedRectangle(inset(view, 0.6f, 0.6f), corner, 1.0f);
}

// The lines take 18 and 36 px below a margin of 16, so the titles end 70 px below the view's top,
// which is where sectionsOf() starts its stage.
void drawTitle(Graphics& g, Rectangle<float> view, Point light, const Heading& heading)
{
    fillPanel(g, view, light, view.getTopRight(), heading);
    Rectangle<float> titles = inset(view, 21.0f, 16.0f);
    caption(g, utf8(heading.subject), titles.removeFromTop(18.0f), heading.accent, 11.0f, true);
    caption(g, heading.title, titles.removeFromTop(36.0f), hues::ivory, 26.0f, true);
    drawHint(g, view, utf8(heading.hint));
}

void drawHeadline(Graphics& g, Rectangle<float> view, Point light, const Heading& heading)
{
    fillPanel(g, view, light, view.getBottomRight(), heading);
    // The titles end at 14 + 44 = 58 px. The first line takes 21 of the 44, and the second is
    // centred in the 23 that are left.
    Rectangle<float> titles = inset(view, 24.0f, 14.0f).removeFromTop(44.0f);
    caption(g, heading.title, titles.removeFromTop(21.0f), heading.accent, 13.0f, true);
    caption(g, utf8(heading.subject), titles, hues::pale, 11.5f, false);
    caption(g, utf8(heading.hint), inset(view, 24.0f, 9.0f).removeFromBottom(20.0f), hues::pale, 10.7f, false);
}

void drawBadge(Graphics& g, Rectangle<float> view, const String& text, Colour colour)
{
    caption(g, text, inset(view, 22.0f, 15.0f).removeFromTop(20.0f), colour, 10.0f, true, Justification::centredRight);
}

void drawReading(Graphics& g, Rectangle<float> view, const String& value, Colour colour, float size)
{
    caption(g, value, inset(view, 22.0f, 33.0f).removeFromTop(30.0f), colour, size, true, Justification::centredRight);
}

// Its strip, from 16 to 41 px below the top, runs across those of drawBadge() and drawReading(),
// so it cannot be combined with them.
void drawFormula(Graphics& g, Rectangle<float> view, const char* utf8Text)
{
    caption(g, utf8(utf8Text), inset(view, 22.0f, 16.0f).removeFromTop(25.0f), hues::pale, 14.0f, false,
            Justification::centredRight);
}

// Hint and note share one strip, flush left and flush right. Each may use its full width, so the
// two texts have to be short enough together.
static Rectangle<float> footOf(Rectangle<float> view) { return inset(view, 22.0f, 13.0f).removeFromBottom(18.0f); }
static Rectangle<float> lowFootOf(Rectangle<float> view) { return inset(view, 24.0f, 6.0f).removeFromBottom(14.0f); }

void drawHint(Graphics& g, Rectangle<float> view, const String& hint, Colour colour, bool bold)
{
    caption(g, hint, footOf(view), colour, 11.0f, bold);
}

void drawNote(Graphics& g, Rectangle<float> view, const String& note, Colour colour, bool bold)
{
    caption(g, note, footOf(view), colour, 11.0f, bold, Justification::centredRight);
}

void drawLowHint(Graphics& g, Rectangle<float> view, const String& hint)
{
    caption(g, hint, lowFootOf(view), hues::pale, 9.5f, false);
}

void drawLowNote(Graphics& g, Rectangle<float> view, const String& note, Colour colour, bool bold)
{
    caption(g, note, lowFootOf(view), colour, 9.5f, bold, Justification::centredRight);
}

// ---- Texts and what can be read off

String fixed(double number, int decimals)
{
    // Rounding comes before formatting, because -0.004 with two decimals would otherwise keep its
    // sign. Here it becomes -0.4, then -0, and is shown as 0.00.
    const double places = std::pow(10.0, decimals);
    const double rounded = std::round(number * places) / places + 0.0;    // the sum turns -0 into 0
    // JUCE takes 0 decimals to mean that no number of places is set, so whole numbers go through
    // an integer.
    return decimals > 0 ? String(rounded, decimals) : String((juce::int64) rounded);
}

// 999.5 gives 999.50, and 1234.5 gives 1235.
String upToTwoDecimals(double number) { return fixed(number, std::abs(number) < 1000.0 ? 2 : 0); }

// drawMeters() measures with this font and caption() draws with it. Both must use the same one, or
// the extra spacing of small bold text would be missing from the measured width.
static juce::Font captionFont(float height, bool bold)
{
    const juce::Font font = textFont(height, bold);
    return bold && height < 14.0f ? font.withExtraKerningFactor(0.1f) : font;
}

void caption(Graphics& g, const String& text, Rectangle<float> area, Colour colour, float height, bool bold,
             Justification justification)
{
    g.setFont(captionFont(height, bold));
    g.setColour(colour);
    // The area is rounded to whole pixels. The 1 allows a single line, and the 0 leaves it to
    // JUCE's default how far the text may be squeezed.
    g.drawFittedText(text, juce::roundToInt(area.getX()), juce::roundToInt(area.getY()),
                     juce::roundToInt(area.getWidth()), juce::roundToInt(area.getHeight()), justification, 1, 0.0f);
}

void label(Graphics& g, const String& text, Point centre, Colour colour, float height, bool bold)
{
    caption(g, text, Rectangle<float>(160.0f, 18.0f).withCentre(centre), colour, height, bold, Justification::centred);
}

void drawReadouts(Graphics& g, Rectangle<float> column, float rowHeight, std::span<const Readout> readouts, float size)
{
    // The value is centred in its part of the row. Without this limit it would drift away from its
    // name as the rows get higher.
    constexpr float farthest = 30.0f;      // px below its name that a value takes in a high row
    for (const Readout& readout : readouts)
    {
        Rectangle<float> row = column.removeFromTop(rowHeight);
        caption(g, utf8(readout.name), row.removeFromTop(0.93f * size), hues::pale, 0.63f * size, true);
        caption(g, readout.value, row.removeFromTop(farthest), readout.colour, size, true);
    }
}

void drawMeters(Graphics& g, Rectangle<float> area, std::span<const Readout> readouts, Colour rules, float size)
{
    // With no readouts this divides by zero in floating point, which does no harm as the loop then
    // never uses the result.
    const float height = area.getHeight() / (float) readouts.size();
    for (const Readout& readout : readouts)
    {
        Rectangle<float> row = area.removeFromTop(height);
        if (!rules.isTransparent())
        {
            g.setColour(rules);
            horizontalLine(g, row.getBottom(), row.getX(), row.getRight());
        }
        // The value takes the width it needs and the name gets the rest, so in a narrow row the
        // name is squeezed first. Rounding up and the extra pixel make up for the rounding in
        // caption().
        const float width = juce::GlyphArrangement::getStringWidth(captionFont(size, true), readout.value);
        caption(g, readout.value, row.removeFromRight(std::ceil(width) + 1.0f), readout.colour, size, true,
                Justification::centredRight);
        caption(g, utf8(readout.name), row.withTrimmedRight(6.0f), hues::pale, std::max(0.75f * size, 9.0f), false);
    }
}

// ---- Strokes

void drawBox(Graphics& g, Rectangle<float> box, float corner, const juce::FillType& fill, Colour edge, float edgeWidth)
{
    if (box.isEmpty())
        return;
    g.setFillType(fill);
    g.fillRoundedRectangle(box, corner);
    if (edge.isTransparent())
        return;
    g.setColour(edge);
    // The stroke is centred on the outline, so half of its width lies outside the box.
    g.drawRoundedRectangle(box, corner, edgeWidth);
}

void horizontalLine(Graphics& g, float y, float left, float right)
{
    g.drawHorizontalLine(juce::roundToInt(y), left, right);
}

void verticalLine(Graphics& g, float x, float top, float bottom)
{
    g.drawVerticalLine(juce::roundToInt(x), top, bottom);
}

void drawGrid(Graphics& g, Rectangle<float> area, Point origin, float spacing)
{
    // Gives the first grid line at or after the start. With the start at 12, a line at 50 and a
    // spacing of 20, ceil(-1.9) is -1 and the result 30. The spacing must be positive, or the
    // loops would step away from their end.
    const auto first = [spacing](float start, float line)
    {
        return line + spacing * std::ceil((start - line) / spacing);
    };
    for (float x = first(area.getX(), origin.x); x < area.getRight(); x += spacing)
        verticalLine(g, x, area.getY(), area.getBottom());
    for (float y = first(area.getY(), origin.y); y < area.getBottom(); y += spacing)
        horizontalLine(g, y, area.getX(), area.getRight());
}

// The dashes of a line to the right or down are filled at once, which is ten times faster than one by one.
void drawDashes(Graphics& g, Point start, Point end, float width)
{
    constexpr float dash = 4.0f, period = 9.0f;                // px
    const float half = 0.5f * width;
    const bool isLevel = end.x >= start.x && std::abs(end.y - start.y) < 0.5f;
    // Lines that slant, or that run left or up, take JUCE's slower way.
    if (!isLevel && (end.y < start.y || std::abs(end.x - start.x) >= 0.5f))
    {
        constexpr float dashes[] = { dash, period - dash };
        g.drawDashedLine({ start, end }, dashes, 2, width);
        return;
    }
    const float length = isLevel ? end.x - start.x : end.y - start.y;
    juce::RectangleList<float> dashes;
    for (float way = 0.0f; way < length; way += period)
    {
        // The last dash is cut at the end: a length of 20 gives dashes at 0, 9 and 18 that are 4,
        // 4 and 2 long.
        const float size = std::min(dash, length - way);
        dashes.addWithoutMerging(isLevel ? Rectangle<float>(start.x + way, start.y - half, size, 2.0f * half)
                                         : Rectangle<float>(start.x - half, start.y + way, 2.0f * half, size));
    }
    g.fillRectList(dashes);
}

void disc(Graphics& g, Point centre, float radius)
{
    g.fillEllipse(Rectangle<float>(2.0f * radius, 2.0f * radius).withCentre(centre));
}

void ring(Graphics& g, Point centre, float radius, float width)
{
    g.drawEllipse(Rectangle<float>(2.0f * radius, 2.0f * radius).withCentre(centre), width);
}

void light(Graphics& g, Point centre, Colour colour, float radius)
{
    const float halo = 2.25f * radius;
    // The halo fades to nothing exactly at its rim, so no edge shows. The ball is drawn over it.
    g.setGradientFill({ colour.withAlpha(0.38f), centre, colour.withAlpha(0.0f), centre.translated(halo, 0.0f), true });
    disc(g, centre, halo);
    // The highlight sits up and to the left. The gradient reaches about 2.05 radii and the ball's
    // far side lies 1.64 from the highlight, so the darkest colour is not quite reached.
    g.setGradientFill({ colour.interpolatedWith(hues::ivory, 0.32f), centre.translated(-0.4f * radius, -0.5f * radius),
                        colour.darker(0.65f), centre.translated(radius, radius), true });
    disc(g, centre, radius);
}

void luminousPath(Graphics& g, const Path& path, Colour colour)
{
    // From wide and faint to narrow and strong, so that the core lies on top. For an opaque colour
    // the three add up to an opacity of about 0.92 there.
    constexpr struct { float alpha, width; } strokes[] = { { 0.08f, 9.0f }, { 0.23f, 3.0f }, { 0.88f, 1.1f } };
    for (const auto& stroke : strokes)
    {
        g.setColour(colour.withAlpha(stroke.alpha));
        g.strokePath(path, juce::PathStrokeType(stroke.width));
    }
}

void Trace::add(Point point)
{
    if (!last)
        line.startNewSubPath(point);
    else if (point.getDistanceSquaredFrom(*last) >= 2.0f)
        line.lineTo(point);
    else
        return;
    last = point;
}

void drawRulers(Graphics& g, Rectangle<float> plot, Ruler across, Ruler up)
{
    if (plot.isEmpty())
        return;
    const auto numberAt = [](Ruler ruler, float share)
    {
        return fixed(ruler.low + share * (ruler.high - ruler.low), ruler.decimals);
    };
    for (int line = 0; line <= 4; ++line)
    {
        const float share = (float) line / 4.0f;
        // Shares count from the left and from the bottom, while y grows downwards, hence 1 -
        // share. A ruler from 0 to 2 reads 0, 0.5, 1, 1.5 and 2.
        const Point foot = plot.getRelativePoint(share, 1.0f), side = plot.getRelativePoint(0.0f, 1.0f - share);
        // Set anew for each pair of lines, as the captions change it.
        g.setColour(hues::pale.withAlpha(0.18f));
        verticalLine(g, foot.x, plot.getY(), plot.getBottom());
        horizontalLine(g, side.y, plot.getX(), plot.getRight());
        caption(g, numberAt(across, share), { foot.x - 23.0f, foot.y + 3.0f, 46.0f, 14.0f }, hues::pale, 9.5f, false,
                Justification::centred);
        caption(g, numberAt(up, share), { side.x - 36.0f, side.y - 7.0f, 31.0f, 14.0f }, hues::pale, 9.5f, false,
                Justification::centredRight);
    }
}

// ---- Places

Rectangle<float> inset(Rectangle<float> area, float sides, float topAndBottom)
{
    return { area.getX() + sides, area.getY() + topAndBottom, std::max(area.getWidth() - 2.0f * sides, 0.0f),
             std::max(area.getHeight() - 2.0f * topAndBottom, 0.0f) };
}

Point shareOf(Rectangle<float> area, Point place)
{
    const Point way = place - area.getPosition();
    // The lower limit of 1 px avoids a division by zero. Places outside the area give shares below
    // 0 or above 1.
    return { way.x / std::max(area.getWidth(), 1.0f), way.y / std::max(area.getHeight(), 1.0f) };
}

Rectangle<float> content(Rectangle<float> view) { return inset(view, 24.0f, 0.0f); }

// The column width includes the gap that columnBeside() takes off later. In a view 800 wide, 270
// leaves a field of 482, and a gap of 14 then leaves a column of 256.
Rectangle<float> fieldBeside(Rectangle<float> view, float top, float below, float columnWidth)
{
    const Rectangle<float> inner = content(view);
    return { inner.getX(), view.getY() + top, std::max(inner.getWidth() - columnWidth, 0.0f),
             std::max(view.getHeight() - top - below, 0.0f) };
}

Rectangle<float> columnBeside(Rectangle<float> view, Rectangle<float> field, float gap)
{
    const float left = field.getRight() + gap;
    return field.withX(left).withWidth(std::max(content(view).getRight() - left, 0.0f));
}

Sections sectionsOf(Rectangle<float> view, ColumnWidth column, float stageShare)
{
    constexpr float top = 70.0f, foot = 36.0f;
    const Rectangle<float> inner = inset(view, 24.0f, 0.0f);
    // The limits must be in order for std::clamp. The width includes the 17 px gap before the
    // readouts, so the narrowest has to be more than that.
    const float side = std::clamp(column.share * inner.getWidth(), column.narrowest, column.widest);
    const float width = std::max(inner.getWidth() - side, 0.0f);
    // A view 600 high with a stage share of 0.6 gives a stage of 286.8 px and a plot of 193.2. The
    // heights count from 0, so the view has to begin there.
    const float height = stageShare * std::max(view.getHeight() - 122.0f, 0.0f);
    const float below = top + height + 14.0f;
    return { { inner.getX(), top, width, height },
             { inner.getX(), below, width, std::max(view.getHeight() - foot - below, 0.0f) },
             { inner.getX() + width + 17.0f, top + 2.0f, side - 17.0f,
               std::max(view.getHeight() - foot - top - 2.0f, 0.0f) } };
}

RoomMap::RoomMap(Rectangle<float> view)
{
    // Above stand the titles, below the hints.
    const Rectangle<float> inner(view.getX() + 25.0f, view.getY() + 94.0f, std::max(view.getWidth() - 50.0f, 0.0f),
                                 std::max(view.getHeight() - 170.0f, 0.0f));
    centre = inner.getCentre();
    // The tighter direction decides. A view of 800 by 600 leaves 750 by 430, and of 75 and 71.07
    // px per unit the smaller one fits both.
    scale = std::min(inner.getWidth() / 10.0f, inner.getHeight() / 6.05f);
}

Vec RoomMap::toWorld(Point point) const
{
    // A view too small for its margins has a scale of 0, which must not be divided by.
    return scale > 0.0f ? Vec { (point.x - centre.x) / scale, (point.y - centre.y) / scale } : Vec {};
}

Rectangle<float> RoomMap::frame() const { return Rectangle<float>(10.0f * scale, 6.05f * scale).withCentre(centre); }
} // namespace kelmo
