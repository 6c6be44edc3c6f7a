// The map with the quake's waves, the stations' traces, and the place to which their readings point.
#include "rooms/Seismic.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::seismic
{
namespace
{
using namespace hues;

// ---- Controls

constexpr ControlRow controls[] = {
    fader("seismicDepth", "Focus depth (km)").help("Set the depth below the epicentre for the next quake."),
    fader("seismicSpeed", "P speed (km/s)"),
    fader("seismicRatio", "S / P speed ratio")
        .help("Choose the shear-wave velocity as a fraction of the faster compression-wave velocity."),
    fader("seismicRate", "Presentation speed"),
    fader("seismicPrecision", "Pick resolution (s)")
        .help("Round the P and S picks to this time increment before reconstructing the focus. Zero keeps exact picks."),
    fader("seismicStrength", "Source strength")
        .help("Adjust sonification and trace amplitude without changing the travel times."),
    button("seismicTrigger", "Trigger quake").gesture(mainGesture)
        .help("Trigger a quake at the current epicentre and record both wave arrivals at each station. Play MIDI to choose "
              "the onset pitch and transpose the arrival cues."),
    toggle("seismicEstimate", "Show reconstruction")
        .help("Draw the circles calculated from the picked arrival times and mark the reconstructed epicentre."),
};
// A row that has a height but no name is a gap. The names must match the identifiers in the table
// above.
constexpr LayoutRow rows[] = {
    { 36, { "seismicDepth" } },
    { 36, { "seismicSpeed" } },
    { 36, { "seismicRatio" } },
    { 36, { "seismicRate" } },
    { 36, { "seismicPrecision" } },
    { 36, { "seismicStrength" } },
    { 27, { "seismicTrigger" } },     { 6 },
    { 27, { "seismicEstimate" } },    { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour pHue(0xff92e7ed), sHue(0xfff1ac73);
// Indexed by station, as stationIds is. A larger stationCount would still compile and fill the
// missing places with null pointers, so both lists must grow with it.
constexpr const char* letters[stationCount] = { "A", "B", "C" };
constexpr struct { const char* x; const char* y; } stationIds[stationCount] = {
    { "seismicAX", "seismicAY" }, { "seismicBX", "seismicBY" }, { "seismicCX", "seismicCY" }
};

// The view keeps two grounds apart: next() is what the settings hold now, shown() is what the
// current quake was recorded with. Waves, ranges, stations and traces come from shown(), while
// next() gives the faint rings for things moved since and the places the mouse can take hold of.
// paintStill and its helpers read nothing but the area and constants, so whatever depends on state
// or settings belongs in paint.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Click or drag on the map to start a quake at the chosen place. Drag a station to move it for the next "
               "recording.";
    }

private:
    const State& state() const { return picture.state; }
    const Ground& next() const { return picture.settings.ground; }                 // where the player has put everything
    // Before the first quake this is the same object as next(), so nothing appears as moved.
    // Afterwards it is the ground kept in the state, so a changed setting does not bend the
    // picture of a quake already recorded.
    const Ground& shown() const { return state().launched ? state().ground : next(); }

    Rectangle<float> map() const;              // 36 by 23 km
    float kilometre() const { return map().getWidth() / 36.0f; }                   // in px
    // The origin is the centre of the map, and y grows downwards as on the screen. At 10 px per
    // km, { -4, 2 } lies 40 px left of the centre and 20 px below it. press() reverses this
    // mapping, so the two must change together.
    Point screen(Vec place) const { return map().getCentre() + Point(place.x, place.y) * kilometre(); }
    Rectangle<float> table() const;
    Rectangle<float> traces() const;
    Rectangle<float> traceOf(std::size_t station) const;

    void drawMap(Graphics&) const;
    void drawTableHead(Graphics&) const;
    void drawTraceLines(Graphics&) const;

    void drawFronts(Graphics&) const;
    void drawRanges(Graphics&) const;
    void drawSource(Graphics&) const;
    void drawStation(Graphics&, std::size_t) const;
    void drawHits(Graphics&) const;
    void drawArrivals(Graphics&) const;
    void drawResult(Graphics&, Rectangle<float>) const;
    void drawTrace(Graphics&, std::size_t station) const;
};

// An area of 1000 by 700 gives a space of 614 by 319.5 px. The height allows 13.89 px per km and
// the width 17.06, so the map becomes about 500 by 319.5 px, centred in that space. In a very low
// area top meets bottom and the map shrinks to nothing instead of getting a negative size.
Rectangle<float> View::map() const
{
    const float bottom = 0.605f * area.getHeight(), top = std::min(96.0f, bottom);
    const Rectangle<float> space(33.0f, top + 4.0f, std::max(0.68f * area.getWidth() - 66.0f, 0.0f),
                                 std::max(bottom - top - 8.0f, 0.0f));
    // One unit for both directions keeps circles round: the wave fronts and ranges are drawn with
    // a single radius.
    const float unit = std::min(space.getWidth() / 36.0f, space.getHeight() / 23.0f);
    return space.withSizeKeepingCentre(36.0f * unit, 23.0f * unit);
}

// Built from map() so that both boxes share their top and height. In an area 1000 px wide it
// starts at 688 and is 291 px wide.
Rectangle<float> View::table() const
{
    const float left = 0.68f * area.getWidth() + 8.0f;
    return map().withX(left).withWidth(std::max(area.getWidth() - 21.0f - left, 0.0f));
}

Rectangle<float> View::traces() const
{
    // The 31 px below the map hold the heading, which drawTraceLines puts 20 px above the panel.
    const float top = map().getBottom() + 31.0f;
    return { 35.0f, top, std::max(area.getWidth() - 70.0f, 0.0f), std::max(area.getHeight() - 51.0f - top, 0.0f) };
}

Rectangle<float> View::traceOf(std::size_t station) const
{
    // Equal strips from top to bottom in station order. The 22 px cut off at the left are where
    // drawTraceLines writes the letter.
    const float height = traces().getHeight() / (float) stationCount;
    return traces().withTrimmedLeft(22.0f).withTrimmedRight(4.0f).withHeight(height)
                   .translated(0.0f, height * (float) station);
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, map().getCentre(),
              { .title = "Seismic Array", .accent = sHue, .subject = "GEOPHYSICS",
                .hint = "Click or play MIDI to trigger a quake  /  Drag a station",
                .inner = 0xff243732, .outer = 0xff0d1518, .edge = pHue.withAlpha(0.22f) });
    drawBadge(g, area, "HOMOGENEOUS CRUST", pale);
    drawMap(g);
    drawTableHead(g);
    drawTraceLines(g);
}

void View::drawMap(Graphics& g) const
{
    const Rectangle<float> face = map();
    // Each removeFromLeft shortens the strip, so the second share counts from what is left: 38 %,
    // then 48 % of the other 62 %, about 30 %, and the rest for the shear wave.
    Rectangle<float> names = face.withY(face.getY() - 22.0f).withHeight(16.0f);
    caption(g, "STATION MAP", names.removeFromLeft(0.38f * names.getWidth()), pHue, 10.7f, true);
    caption(g, "P compression", names.removeFromLeft(0.48f * names.getWidth()), pHue, 10.2f, false);
    caption(g, "S shear", names, sHue, 10.2f, false);

    drawBox(g, face, 8.0f, Colour(0xff122421));
    // The last lines are at 16 and 8 km because the next step, 20 and 12, would fall outside the
    // half width of 18 and the half height of 11.5 km. The lines through the origin are brighter.
    for (int x = -16; x <= 16; x += 4)
    {
        g.setColour(pHue.withAlpha(x == 0 ? 0.2f : 0.09f));
        verticalLine(g, screen({ (float) x, 0.0f }).x, face.getY(), face.getBottom());
    }
    for (int y = -8; y <= 8; y += 4)
    {
        g.setColour(pHue.withAlpha(y == 0 ? 0.2f : 0.09f));
        horizontalLine(g, screen({ 0.0f, (float) y }).y, face.getX(), face.getRight());
    }
    g.setColour(pHue.withAlpha(0.23f));
    g.drawRoundedRectangle(face, 8.0f, 1.0f);

    const Point corner = face.getBottomLeft();
    g.setColour(pale.withAlpha(0.62f));
    // As long as one mesh of the grid, and derived from kilometre(), so it stays true at every
    // size of the window.
    g.drawLine({ corner.translated(15.0f, -10.0f), corner.translated(15.0f + 4.0f * kilometre(), -10.0f) }, 1.15f);
    caption(g, "4 km", { corner.x + 15.0f, corner.y - 27.0f, 48.0f, 15.0f }, pale, 9.4f, false);
}

using Columns = std::array<Rectangle<float>, 4>;           // the station's letter, P, S, and the time between them
// The heading and the readings both split their rows here, which keeps them aligned. The row is
// passed by value, so the caller's rectangle stays whole. A row of 260 px gives 20, 80, 80 and 80.
Columns columnsOf(Rectangle<float> row)
{
    Columns columns { row.removeFromLeft(20.0f) };
    // Taken before the loop, since each removeFromLeft makes the row narrower.
    const float width = row.getWidth() / 3.0f;
    for (std::size_t i = 1; i < columns.size(); ++i)
        columns[i] = row.removeFromLeft(width);
    return columns;
}

void View::drawTableHead(Graphics& g) const
{
    drawBox(g, table(), 9.0f, Colour(0xff172521), pHue.withAlpha(0.18f));

    // The two lines of 18 px taken here are the 36 px that drawArrivals skips. Change them
    // together.
    Rectangle<float> lines = inset(table(), 9.0f, 9.0f);
    caption(g, "FIRST ARRIVALS", lines.removeFromTop(18.0f), pHue, 10.4f, true);
    const Columns columns = columnsOf(lines.removeFromTop(18.0f));
    const struct { const char* name; Colour colour; } heads[] = { { "P (s)", pHue }, { "S (s)", sHue }, { "S - P", ivory } };
    for (std::size_t i = 0; i < std::size(heads); ++i)
        caption(g, heads[i].name, columns[i + 1], heads[i].colour, 10.1f, true, Justification::centred);
}

void View::drawTraceLines(Graphics& g) const
{
    const Rectangle<float> panel = traces();
    caption(g, "ILLUSTRATIVE SEISMOGRAMS", panel.withY(panel.getY() - 20.0f).withHeight(16.0f), pHue, 10.6f, true);
    drawBox(g, panel, 7.0f, Colour(0xff13211f));
    for (std::size_t station = 0; station < stationCount; ++station)
    {
        const Rectangle<float> trace = traceOf(station);
        g.setColour(pale.withAlpha(0.24f));
        // The line of rest, around which drawTrace swings the recording.
        horizontalLine(g, trace.getCentreY(), trace.getX(), trace.getRight());
        caption(g, letters[station], { panel.getX() + 4.0f, trace.getCentreY() - 7.0f, 14.0f, 14.0f }, pale, 10.0f, true);
    }
}

// ---- What moves

void View::paint(Graphics& g) const
{
    drawReading(g, area, "P " + String(shown().speed, 2) + "  /  S " + String(shown().shearSpeed(), 2) + " km/s", pHue,
                12.3f);
    {
        // The fronts grow beyond the map, so they are clipped to it. The saved state ends with
        // this block; otherwise the table and the traces would be clipped as well.
        const Graphics::ScopedSaveState clip(g);
        g.reduceClipRegion(map().toNearestInt());
        if (state().launched)
            drawFronts(g);
        // Without a located fix there is no position or depth for drawRanges to use.
        if (picture.settings.estimate && state().fix.located)
            drawRanges(g);
        // The source and stations come after the rings, so that the rings do not run across their
        // discs.
        drawSource(g);
        for (std::size_t station = 0; station < stationCount; ++station)
            drawStation(g, station);
        drawHits(g);
    }
    drawArrivals(g);
    for (std::size_t station = 0; state().launched && station < stationCount; ++station)
        drawTrace(g, station);
    drawNote(g, area, String(state().time, 2) + " s", pHue);
    if (state().note >= 0)
        drawNote(g, area.withTrimmedRight(68.0f /* for the time */), "MIDI " + noteName(state().note), lavender);
}

// Each wave where it is now, and where it was just before.
void View::drawFronts(Graphics& g) const
{
    const struct { double speed; Colour colour; } waves[] = { { shown().speed, pHue }, { shown().shearSpeed(), sHue } };
    // From the oldest to the newest, so the bright present front is painted last, over its own
    // trail. The trail's alpha falls with age: 0.25 at 0.24 s, half of that at 0.48 s and a third
    // at 0.72 s.
    constexpr struct { double ago; float alpha, width; } fronts[] = {
        { 0.72, 0.0833f, 0.85f }, { 0.48, 0.125f, 0.85f }, { 0.24, 0.25f, 0.85f }, { 0.0, 0.77f, 1.65f }
    };
    for (const auto& wave : waves)
        for (const auto& [ago, alpha, width] : fronts)
        {
            // The clamp keeps the trail from asking for a time before the quake. A radius of zero
            // means there is nothing to draw at the surface yet.
            const double radius = surfaceRadius(wave.speed, std::max(state().time - ago, 0.0), shown().depth);
            if (radius <= 0.0)
                continue;
            g.setColour(wave.colour.withAlpha(state().running ? alpha : 0.37f * alpha));
            ring(g, screen(shown().source), (float) radius * kilometre(), width);
        }
}

// As far from each station as its readings say. The rings cross above the source.
void View::drawRanges(Graphics& g) const
{
    const Fix& fix = state().fix;
    g.setColour(lavender.withAlpha(0.62f));
    for (std::size_t station = 0; station < stationCount; ++station)
    {
        // The range is the straight distance down to the focus, worked out with the speeds of the
        // recorded quake and not with the present faders.
        const double range = rangeFromDelay(shown(), state().arrivals[station]);
        // The range is the long side of a right triangle with the depth as one leg: 13 km at a
        // depth of 5 km gives a circle of 12 km. When the picks disagree a range can be shorter
        // than the depth, and the clamp then avoids the root of a negative number.
        const auto radius = (float) std::sqrt(std::max(range * range - fix.depth * fix.depth, 0.0));
        const float size = 2.0f * radius * kilometre();
        Path circle, dashes;
        circle.addEllipse(Rectangle<float>(size, size).withCentre(screen(shown().stations[station])));
        constexpr float lengths[] = { 3.0f, 4.0f };
        // The dashed stroke comes back as an outline, 3 px on and 4 px off, so it is filled and
        // not stroked again.
        juce::PathStrokeType(0.9f).createDashedStroke(dashes, circle, lengths, 2);
        g.fillPath(dashes);
    }
    const Point place = screen(fix.position);
    g.setColour((fix.consistent ? lavender : pale).withAlpha(0.83f));
    for (const float slope : { 7.0f, -7.0f })
        g.drawLine({ place - Point(7.0f, slope), place + Point(7.0f, slope) }, 1.5f);
    ring(g, place, 12.0f, 1.1f);
}

void View::drawSource(Graphics& g) const
{
    const Point quake = screen(shown().source), prepared = screen(next().source);
    // The ring marks where the next quake will start. It is left out when it would lie within a
    // pixel of the present source.
    if (!state().launched || quake.getDistanceFrom(prepared) > 1.0f)
    {
        g.setColour(sHue.withAlpha(0.68f));
        ring(g, prepared, 6.0f, 1.3f);
    }
    if (state().launched)
        light(g, quake, sHue, 4.3f);
}

void View::drawStation(Graphics& g, std::size_t station) const
{
    const Arrivals& arrivals = state().arrivals[station];
    const Point place = screen(shown().stations[station]), prepared = screen(next().stations[station]);
    // Before the first quake both places are the same, so this does not apply. The line runs to
    // the centre and is then covered by the disc.
    if (place.getDistanceFrom(prepared) > 1.0f)                // it was moved since this quake
    {
        g.setColour(pHue.withAlpha(0.35f));
        ring(g, prepared, 7.0f, 1.0f);
        g.drawLine({ prepared, place }, 0.7f);
    }
    const Rectangle<float> disc = Rectangle<float>(17.0f, 17.0f).withCentre(place);
    g.setColour(Colour(0xff172e2b));
    g.fillEllipse(disc);
    // The S arrival is tested first because it comes after P; in the other order the disc would
    // stay in the colour of P.
    g.setColour((arrivals.sHeard ? sHue : arrivals.pHeard ? pHue : pale).withAlpha(0.91f));
    g.drawEllipse(disc, 1.25f);
    caption(g, letters[station], disc, ivory, 9.9f, true, Justification::centred);
}

void View::drawHits(Graphics& g) const
{
    eachFlash(Room::card.events, 460.0, [&](const Flash& flash, float age)
    {
        // Whatever is neither a fix nor a P arrival gets the S colour, so a new kind of contact
        // needs its own case.
        const Colour colour = flash.contact == Contact::seismicFix ? lavender
                              : flash.contact == Contact::seismicP ? pHue
                                                                   : sHue;
        g.setColour(colour.withAlpha(0.7f * (1.0f - age)));
        // Flash positions are scaled by mapScale, and dividing brings back the kilometres that
        // screen() expects. The ring widens from 6 px at age 0 to 22 px at age 1, where it has
        // faded out.
        ring(g, screen({ flash.position.x / mapScale.x, flash.position.y / mapScale.y }), 6.0f + 16.0f * age, 1.3f);
    });
}

void View::drawArrivals(Graphics& g) const
{
    Rectangle<float> lines = inset(table(), 9.0f, 9.0f).withTrimmedTop(36.0f);
    for (std::size_t station = 0; station < stationCount; ++station)
    {
        const Arrivals& arrivals = state().arrivals[station];
        const Columns columns = columnsOf(lines.removeFromTop(24.0f));
        caption(g, letters[station], columns[0], ivory, 10.1f, true);
        // The difference needs no test of its own for P, since the slower S wave is heard last.
        // Until a wave is heard its cell shows a dash.
        const struct { double time; bool isKnown; Colour colour; } readings[] = {
            { arrivals.p, arrivals.pHeard, pHue }, { arrivals.s, arrivals.sHeard, sHue },
            { arrivals.s - arrivals.p, arrivals.sHeard, ivory }
        };
        for (std::size_t i = 0; i < std::size(readings); ++i)
            caption(g, readings[i].isKnown ? String(readings[i].time, 2) : String("-"), columns[i + 1], readings[i].colour,
                    11.1f, true, Justification::centred);
    }
    lines.removeFromTop(7.0f);
    drawResult(g, lines);
}

String kilometres(double length)
{
    // Rounding comes first because -0.004 would otherwise print as -0.00. It rounds to -0.
    return String(std::round(100.0 * length) / 100.0 + 0.0, 2);            // the sum turns -0 into 0
}

void View::drawResult(Graphics& g, Rectangle<float> lines) const
{
    const Fix& fix = state().fix;
    // The order matters: the fix says something about the stations or the picks once all three S
    // arrivals are in, and consistency counts only for a located fix.
    const char* const status = !allHeard(state()) ? "Awaiting three S arrivals"
                               : !fix.located     ? "Stations nearly collinear"
                               : fix.consistent   ? "Reconstructed hypocentre"
                                                  : "Picks give no common depth";
    caption(g, status, lines.removeFromTop(20.0f), lavender, 10.6f, true);
    if (!fix.located)
        return;
    const String place = "X " + kilometres(fix.position.x) + "  Y " + kilometres(fix.position.y) + " km";
    caption(g, place, lines.removeFromTop(23.0f), ivory, 13.7f, true);
    // A located fix can still lack a common depth. The position is shown all the same, with the
    // range error in place of the depth.
    const String depth = fix.consistent ? "Depth  " + kilometres(fix.depth) : "Range error " + kilometres(fix.residual);
    caption(g, depth + " km", lines.removeFromTop(20.0f), lavender, 11.1f, false);
}

void View::drawTrace(Graphics& g, std::size_t station) const
{
    const Rectangle<float> face = traceOf(station);
    const Arrivals& arrivals = state().arrivals[station];
    // At least 6 s, so short quakes share one time scale and the division cannot be by zero. On a
    // strip 600 px wide, 1.5 s then lies 150 px from the left edge.
    const double span = std::max(6.0, state().end);
    const auto x = [&](double time) { return face.getX() + (float) (time / span) * face.getWidth(); };

    constexpr int samples = 300;
    Path trace;
    trace.startNewSubPath(x(0.0), face.getCentreY());
    for (int i = 1; i <= samples; ++i)
    {
        // The samples spread over the time passed so far, so the trace grows to the right at a
        // constant cost. After 6 s they are 0.02 s apart.
        const double time = i * state().time / samples;
        const double swing = wavelet(time - arrivals.p, false) + wavelet(time - arrivals.s, true);
        // Subtracted because y grows downwards. At strength 1 a swing of 1 reaches the top of the
        // strip.
        trace.lineTo(x(time), face.getCentreY() - 0.5f * face.getHeight() * shown().strength * (float) swing);
    }
    g.setColour(ivory.withAlpha(0.81f));
    g.strokePath(trace, juce::PathStrokeType(0.9f));

    const struct { double time; bool isHeard; Colour colour; } marks[] = { { arrivals.p, arrivals.pHeard, pHue },
                                                                           { arrivals.s, arrivals.sHeard, sHue } };
    for (const auto& mark : marks)
    {
        if (!mark.isHeard)
            continue;
        g.setColour(mark.colour);
        verticalLine(g, x(mark.time), face.getRelativePoint(0.0f, 0.16f).y, face.getRelativePoint(0.0f, 0.84f).y);
    }
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (!event.mods.isLeftButtonDown() || !map().contains(event.position))
        return {};
    // Centre and unit are copied at the press, so the whole drag uses one mapping. The unit cannot
    // be zero here, as an empty map contains no point and the test above has already returned.
    const auto valueAt = [centre = map().getCentre(), unit = kilometre()](Point mouse)
    {
        const Point place = (mouse - centre) / unit;
        return Vec { place.x, place.y };
    };
    // Tested against next(), so a station moved since the quake is taken by its faint ring and not
    // by its old disc. Where two are within reach, the first letter wins.
    for (std::size_t station = 0; station < stationCount; ++station)
        if (event.position.getDistanceFrom(screen(next().stations[station])) <= 14.0f)
            return Grip { .x = stationIds[station].x, .y = stationIds[station].y, .valueAt = valueAt };
    // Everywhere else the press moves the source. The quake starts on release, through the same
    // gesture as the button, so it uses the final place. The callback holds this view, so the grip
    // must not outlive it.
    return Grip { .x = "seismicSourceX", .y = "seismicSourceY", .valueAt = valueAt, .jumps = true,
                  .released = [this](Point) { post(mainGesture); } };
}
} // namespace

const RoomPage& Room::page()
{
    // Static, so the returned reference stays valid; it refers to the tables above, which also
    // last as long as the program.
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::seismic
