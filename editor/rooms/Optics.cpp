// The mirror or the glass, the ways of all rays, and the light that runs along them to the detector.
#include "rooms/Optics.h"

#include "editor/ScopeDrawing.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>
#include <tuple>

namespace kelmo::optics
{
namespace
{
using namespace hues;

// ---- Controls

template <Shape shape> bool is(const Editor& editor) { return editor.chosen("optShape") == (int) shape; }
bool choosesBeam(const Editor& editor) { return !is<Shape::parabola>(editor); }    // its rays are always parallel
// The parabola counts as a beam whatever the toggle says, since the toggle is hidden for it and
// may hold an old value.
bool hasBeam(const Editor& editor) { return !choosesBeam(editor) || editor.isOn("optParallel"); }

// These ids are shared with the rows below, with the handles and with the calls of set() further
// down, so a change of name has to reach all of them.
constexpr ControlRow controls[] = {
    expandedChoice("optShape", "Geometry", "optExtended"),
    fader("optRays", "Rays per pulse"),
    fader("optDense", "Ray override")
        .help("Choose up to 96 rays. Set to zero to use the original rays-per-pulse control."),
    fader("optAngle", "Beam direction"),
    fader("optLoss", "Boundary loss"),
    fader("optEgg", "Egg deformation"),
    fader("optCorner", "Mirror angle"),
    fader("optIndex", "Glass index"),
    toggle("optFocus", "Reference points"),
    toggle("optLoop", "Repeat pulse"),
    toggle("optParallel", "Parallel rays")
        .help("Emit a parallel beam across the beam width. A parabolic mirror always uses parallel rays."),
    toggle("optBeads", "Billiard beads")
        .help("Show the moving ray fronts as beads with persistent paths. Reflecting billiards and ideal light rays share "
              "specular paths."),
    fader("optAperture", "Beam width"),
};
// A row may end with a condition on the editor, and then belongs to the page only while that
// holds: with the glass chosen, "optIndex" has a place and "optEgg" and "optCorner" have none. The
// gap after the beam toggles repeats their condition so that it goes away with them.
constexpr LayoutRow rows[] = {
    { 45, { "optShape" } },                      { 7 },
    { 36, { "optRays" } },
    { 36, { "optDense" } },
    { 36, { "optAngle" } },
    { 36, { "optLoss" } },
    { 36, { "optEgg" }, is<Shape::egg> },
    { 36, { "optCorner" }, is<Shape::corner> },
    { 36, { "optIndex" }, is<Shape::glass> },
    { 4 },
    { 27, { "optFocus", "optLoop" } },           { 6 },
    { 27, { "optParallel", "optBeads" }, choosesBeam }, { 6, {}, choosesBeam },
    { 36, { "optAperture" }, hasBeam },          { 6 },
    eventSwitch(Contact::optReflect),
    eventSwitch(Contact::optRefract, is<Shape::glass>),
    eventSwitch(Contact::optArrival),
};

// ---- The picture

struct Handle
{
    // The ids of the two controls that hold a place, one for each coordinate.
    const char* x;
    const char* y;
};
constexpr Handle source { "optSourceX", "optSourceY" }, sensor { "optSensorX", "optSensorY" };
// The order is that of settings().probes, and the index is also the bit in the probe mask.
constexpr Handle probes[] = { { "optProbeAX", "optProbeAY" }, { "optProbeBX", "optProbeBY" } };

class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    // A count rather than a value of the picture: update() raises it when the standing layer has
    // to be painted again.
    float stillDependsOn() const override { return (float) stills; }
    int handles() const override { return (int) picture.settings.shape; }

    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;

private:
    Colour colourOf(const Segment&) const;
    Rectangle<float> statusLine() const;
    void drawFrame(Graphics&) const;
    void drawShape(Graphics&) const;
    void drawWays(Graphics&) const;
    void drawStatus(Graphics&) const;
    void drawPulse(Graphics&, const Segment&) const;
    void drawSource(Graphics&) const;
    void drawReceivers(Graphics&) const;
    void drawArrivals(Graphics&) const;

    std::optional<Grip> pressApparatus(Point) const;
    std::optional<int> probeAt(Point) const;
    void addProbe(Vec place) const;
    void moveReferencePoints() const;
    Grip grip(const Handle&) const;

    const Settings& settings() const { return picture.settings; }
    const Trace& trace() const { return picture.trace; }
    RoomMap map() const { return RoomMap(area); }

    // Decides which layer holds the rays. paintStill() draws them when this is true and paint()
    // when it is false, so they appear exactly once.
    bool lightRests() const { return rest >= 10; }

    int stills = 0;                        // how often what stands still has changed
    int rest = 0;                          // pictures since the light took another way, up to 10
};

// While the player turns the light, its ways are drawn with each picture. When they come to rest, they join what stands
// still: to paint all of that anew takes several times as long.
void View::update(const Picture& before, const Picture& now)
{
    // These values change the standing layer at once. Other settings affect it only through the
    // rays, which leave that layer as soon as a setting changes.
    const auto shapeOf = [](const Picture& each)
    { return std::tuple(each.settings.shape, each.settings.egg, each.settings.corner, each.beads); };
    // Read before rest changes, so that the comparison below notices the switch in either
    // direction.
    const bool rested = lightRests();
    // Any changed setting starts the count again. During a drag rest stays at 0 and stills does
    // not move, unless the shape itself changes. Ten updates after the last change the rays join
    // the standing layer and stills goes up once; the next change takes them out and raises it
    // once more.
    rest = entered || now.settings != before.settings ? 0 : std::min(rest + 1, 10);
    if (entered || shapeOf(now) != shapeOf(before) || lightRests() != rested)
        ++stills;
}

// A hue for each ray, from teal around the circle.
Colour View::colourOf(const Segment& segment) const
{
    // The rays spread over 0.88 of the circle, so the last does not come back to the colour of the
    // first. Of 24 rays, ray 0 gets 0.47, ray 12 gets 0.91, and ray 23 gets 1.31, which the next
    // line wraps to 0.31. All pieces of one ray share its hue.
    const float hue = (float) segment.ray * 0.88f / (float) settings().rays + 0.47f;
    return Colour::fromHSV(hue - std::floor(hue), 0.6f, 1.0f, 1.0f);
}

// The bottom 23 pixels of the frame, shared by the text of drawStatus() on the right and the ticks
// of drawArrivals() on the left.
Rectangle<float> View::statusLine() const { return map().frame().removeFromBottom(23.0f); }

void View::paintStill(Graphics& g) const
{
    drawFrame(g);
    g.setColour(teal.withAlpha(0.12f));
    // One dot for each whole unit of the world, which gives a scale to the places that are
    // dragged.
    for (int x = -4; x <= 4; ++x)
        for (int y = -2; y <= 2; ++y)
            disc(g, map().toScreen({ (float) x, (float) y }), 1.0f);
    // An empty outline means there is no trace to draw yet. paint() and press() make the same
    // test, so until then the room shows its frame and dots and takes no clicks.
    if (trace().outline.count == 0)
        return;
    drawShape(g);
    if (lightRests())
        drawWays(g);
}

void View::drawFrame(Graphics& g) const
{
    const char* const law = settings().shape == Shape::glass      ? "n₁ sin θ₁ = n₂ sin θ₂"
                            : settings().shape == Shape::parabola ? "y = y₀ − x² / 4f"
                                                                  : "θᵢ = θᵣ";
    drawTitle(g, area, area.getCentre(),
              { .title = picture.beads ? "Billiard beads" : "Light paths", .accent = teal,
                .subject = "GEOMETRIC OPTICS",
                .hint = "Drag source or receivers  /  Double-click to add  /  Right-click to remove",
                .inner = 0xff102731, .outer = 0xff10131a, .edge = teal.withAlpha(0.24f) });
    drawFormula(g, area, law);
}

void View::drawShape(Graphics& g) const
{
    const auto& outline = trace().outline;
    Path path;
    // The first point is recognised by its address, so the loop has to run over references: a copy
    // would not match, and the path would have no proper start.
    for (const Vec& point : outline)
        &point == outline.begin() ? path.startNewSubPath(map().toScreen(point)) : path.lineTo(map().toScreen(point));
    // An open mirror keeps its two ends and gets no fill. For a closed shape the last point is
    // joined to the first, and the fill goes down before the bright outline.
    if (isClosed(settings().shape))
    {
        path.closeSubPath();
        g.setColour(teal.withAlpha(0.045f));
        g.fillPath(path);
    }
    luminousPath(g, path, teal);
    if (settings().shape == Shape::corner)
    {
        // For the corner, the second point of the outline is where the two mirrors meet, and the
        // angle is written below it.
        const Point vertex = map().toScreen(outline.entries[1]);
        caption(g, String(settings().corner, 1) + utf8("°"), { vertex.x - 34.0f, vertex.y + 8.0f, 68.0f, 20.0f }, teal,
                12.0f, true, Justification::centred);
    }
}

// There can be hundreds, so each prepares only its own rows.
void drawWay(Graphics& g, Point from, Point to, float width)
{
    // The box of a horizontal or vertical line has no height or no width, so it is widened by the
    // stroke; otherwise the clip would cut the line away.
    const OnlyWithin small(g, Rectangle<float>(from, to).expanded(width));
    g.drawLine({ from, to }, width);
}

void View::drawWays(Graphics& g) const
{
    const Graphics::ScopedSaveState clip(g);
    g.reduceClipRegion(map().frame().expanded(10.0f).toNearestInt());
    for (const Segment& segment : trace().segments)
    {
        // A piece that has lost light at a boundary is drawn fainter in proportion.
        g.setColour(colourOf(segment).withAlpha((picture.beads ? 0.22f : 0.14f) * segment.intensity));
        drawWay(g, map().toScreen(segment.from), map().toScreen(segment.to), 0.9f);
    }
}

void View::drawStatus(Graphics& g) const
{
    const int arrivals = trace().arrivals.count;
    // A spread needs at least two arrivals, so none and one have their own words. The times are in
    // seconds: a spread of 0.0042 reads "4.2 ms spread".
    const String result = arrivals == 0   ? "No detector hit"
                          : arrivals == 1 ? "Single arrival"
                                          : String(1000.0f * trace().spread(), 1) + " ms spread";
    caption(g, String(arrivals) + " / " + String(settings().rays) + utf8(" rays   ·   ") + result, statusLine(), pale,
            12.0f, false, Justification::centredRight);
}

void View::paint(Graphics& g) const
{
    if (trace().outline.count == 0)
        return;
    if (!lightRests())
        drawWays(g);
    const Graphics::ScopedSaveState clip(g);
    // Holds for all that follows in this method; drawWays() above sets its own clip. The pulses
    // come first so that source, receivers and ticks lie over them.
    g.reduceClipRegion(map().frame().expanded(10.0f).toNearestInt());
    for (const Segment& segment : trace().segments)
        drawPulse(g, segment);
    drawSource(g);
    drawReceivers(g);
    drawStatus(g);
    drawArrivals(g);
    drawFlashes(g);
}

// The way that the light has come on this piece, and its front. Once it has ended, it lingers for a moment.
void View::drawPulse(Graphics& g, const Segment& segment) const
{
    // A piece that runs from 0.2 to 0.5 s is visible from 0.2 to 0.77 s on the picture's clock.
    if (picture.clock < segment.start || picture.clock > segment.end + 0.27f)
        return;
    // The share of the piece already covered: at 0.35 s the piece from 0.2 to 0.5 s is at 0.5. The
    // lower bound avoids a division by zero for a piece without duration, and the cap at 1 holds
    // the front at the end while the piece lingers.
    const float progress = std::min((picture.clock - segment.start) / std::max(segment.end - segment.start, 0.0001f), 1.0f);
    const auto at = [&](float share) { return map().toScreen(segment.from + (segment.to - segment.from) * share); };
    // A bead pulls a tail of at most 0.18 of the piece, so at progress 0.5 it reaches back to
    // 0.32. Light fills the whole way from the start of the piece.
    const Point from = at(picture.beads ? std::max(progress - 0.18f, 0.0f) : 0.0f), front = at(progress);
    const Colour colour = colourOf(segment);
    g.setColour(colour.withAlpha(0.26f * segment.intensity));
    drawWay(g, from, front, 4.2f);
    g.setColour(colour.withAlpha(0.83f * segment.intensity));
    drawWay(g, from, front, 1.4f);
    // The bright front goes out when the piece is finished, so that no dot is left at the boundary
    // while the ray goes on along its next piece. Beads shrink above 48 rays to keep them apart.
    if (progress < 1.0f)
        light(g, front, colour, !picture.beads ? 2.45f : settings().rays <= 48 ? 5.1f : 3.2f);
}

void View::drawSource(Graphics& g) const
{
    // Taken from the trace and not from the settings, because with the reference points on the two
    // can differ; moveReferencePoints() exists to bring them together.
    const Point place = map().toScreen(trace().source);
    g.setColour(gold);
    if (settings().isBeam())
        ring(g, place, 5.0f, 1.0f);
    else
        light(g, place, gold, 5.5f);
    caption(g, settings().isBeam() ? "BEAM" : "SOURCE", { place.x - 34.0f, place.y - 29.5f, 68.0f, 19.0f }, gold, 9.0f, true,
            Justification::centred);
}

void View::drawReceivers(Graphics& g) const
{
    const auto drawReceiver = [&](Point place, float width, float dot)
    {
        // The ring has the receiver's radius in the world, scaled to the screen, whereas widths
        // and dots are in pixels.
        ring(g, place, receiverRadius * map().scale, width);
        disc(g, place, dot);
    };
    const Point place = map().toScreen(trace().sensor);
    const float outer = receiverRadius * map().scale + 4.0f;
    g.setColour(teal.withAlpha(0.85f));
    drawReceiver(place, 1.5f, 2.0f);
    ring(g, place, outer, 0.6f);
    caption(g, "DETECTOR", { place.x - 36.0f, place.y - outer - 19.0f, 72.0f, 19.0f }, teal, 9.0f, true,
            Justification::centred);

    g.setColour(lavender);
    // Probes are drawn where the settings put them, and only those whose bit is set in the mask.
    for (int probe = 0; probe < 2; ++probe)
        if (settings().hasProbe(probe))
            drawReceiver(map().toScreen(settings().probes[probe]), 1.55f, 2.4f);
}

// When the light reaches the detector, over the time of the flash.
void View::drawArrivals(Graphics& g) const
{
    if (trace().arrivals.count == 0)
        return;
    Rectangle<float> strip = inset(statusLine(), 1.0f, 5.0f);
    strip.setWidth(std::max(0.31f * map().frame().getWidth() - 2.0f, 0.0f));
    g.setColour(teal.withAlpha(0.28f));
    g.drawLine(strip.getX(), strip.getCentreY(), strip.getRight(), strip.getCentreY(), 1.0f);
    for (const float arrival : trace().arrivals)
    {
        // With a duration of 2 s, an arrival at 0.5 s stands a quarter of the way along the strip.
        // The lower bound avoids a division by zero.
        const float x = strip.getX() + arrival * strip.getWidth() / std::max(trace().duration, 0.01f);
        // A tick turns gold once the clock has reached its arrival.
        g.setColour(picture.clock >= arrival ? gold : teal.withAlpha(0.68f));
        g.drawLine(x, strip.getY(), x, strip.getBottom(), 1.35f);
    }
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (trace().outline.count == 0 || !isOnMap(event))
        return {};

    // Probes are looked up before source and sensor, so a probe that lies over one of them is the
    // one that gets dragged.
    const auto probe = probeAt(event.position);
    if (takesAway(event))
    {
        // Clears the probe's bit and leaves its place as it is: with both probes present, removing
        // the first takes the mask from 3 to 2. The return below holds for a miss as well, so such
        // a click does not set off a flash.
        if (probe)
            set("optProbeMask", (float) (settings().probeMask & ~(1 << *probe)));
        return {};
    }
    if (probe)
        return grip(probes[*probe]);
    // A double-click is kept from the apparatus, so one on the source puts a probe there instead
    // of starting a drag.
    if (!isDoubleClick(event))
        return pressApparatus(event.position);
    addProbe(map().toWorld(event.position));
    return {};
}

// The source or the sensor. Anywhere else it is the trigger of the next flash.
std::optional<Grip> View::pressApparatus(Point point) const
{
    const float toSource = map().toScreen(trace().source).getDistanceFrom(point);
    const float toSensor = map().toScreen(trace().sensor).getDistanceFrom(point);
    // Distances are in screen pixels, so the reach of 24 is the same at any scale of the map.
    // Where both are in reach the nearer one is taken, and the source on a tie.
    if (std::min(toSource, toSensor) > 24.0f)
    {
        post(mainGesture);
        return {};
    }
    // This has to come before the drag writes its first value. The places are stored first and
    // "optFocus" goes off last, so that neither point jumps when the settings take over.
    if (settings().focus)
        moveReferencePoints();
    return grip(toSource <= toSensor ? source : sensor);
}

std::optional<int> View::probeAt(Point point) const
{
    // Where the two probes overlap, the first one wins.
    for (int probe = 0; probe < 2; ++probe)
        if (settings().hasProbe(probe) && map().toScreen(settings().probes[probe]).getDistanceFrom(point) <= 18.0f)
            return probe;
    return {};
}

void View::addProbe(Vec place) const
{
    // Takes the first free slot; when both are in use, the double-click has no effect.
    for (int probe = 0; probe < 2; ++probe)
        if (!settings().hasProbe(probe))
        {
            set(probes[probe].x, place.x);
            set(probes[probe].y, place.y);
            // The bit is set after the place, so that the probe does not show up at its former
            // position. The shift binds tighter than the "or": a mask of 1 with probe 1 gives 1 |
            // 2 = 3. The return ends the search, so that one click adds one probe.
            return set("optProbeMask", (float) (settings().probeMask | 1 << probe));
        }
}

// They become the player's own places, so that the one which is not dragged stays where it is.
void View::moveReferencePoints() const
{
    set(source.x, trace().source.x);
    set(source.y, trace().source.y);
    set(sensor.x, trace().sensor.x);
    set(sensor.y, trace().sensor.y);
    set("optFocus", 0.0f);
}

Grip View::grip(const Handle& handle) const
{
    // The map is copied at the press, so a drag keeps the same scale to its end. Both coordinates
    // of the result are used here, x and y each for its own control.
    return { .x = handle.x, .y = handle.y, .valueAt = [shown = map()](Point point) { return shown.toWorld(point); } };
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::optics
