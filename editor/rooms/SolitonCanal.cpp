// The canal with its waves and gauges, what the surface was before, and how far the waves have pushed each other.
#include "rooms/SolitonCanal.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::canal
{
namespace
{
using namespace hues;

// ---- Controls

constexpr RoomTab tabs[] = {
    { "Water", "Set the depth, gravity and moving frame." },
    { "Waves", "Adjust the incoming solitons." },
    { "Gauges", "Set both wave gauges and their shared elevation gate." },
    { "Cues", "Select the seven sound events independently." },
};

// The three height faders share this text, as the start faders share the next one, so a change of
// wording reaches A, B and C together.
constexpr const char* heightHelp =
    "Set this wave's incoming height relative to the water depth. A taller wave is narrower and faster.";
constexpr const char* startHelp =
    "Set the incoming centre in water depths. Drag the corresponding handle below the water surface.";

// The rows below and View::press() refer to these controls by their id strings, so an id has to
// change in all of these places at once.
constexpr ControlRow controls[] = {
    fader("canalDepth", "Depth (m)")
        .help("Set the still-water depth. The physical speed of a small wave is the square root of gravity times depth."),
    fader("canalGravity", "Gravity (m/s²)").help("Set the gravitational acceleration used for physical speed and time."),
    fader("canalSpan", "Visible span")
        .help("Choose the visible channel length in water depths. The exact solution extends beyond the view."),
    fader("canalClock", "Local clock").help("Set the number of shallow-water time units played per real second."),
    fader("canalDrift", "Frame drift")
        .help("Set the moving frame's additional speed relative to the small-wave speed. Both gauges move with this "
              "frame."),
    toggle("canalReference", "Show free profiles")
        .help("Overlay the sum of the incoming profiles extrapolated independently, so their phase offsets are visible "
              "after an encounter."),
    toggle("canalLoop", "Repeat encounter")
        .help("Start a new pass automatically after the last encounter and its outgoing wave motion."),

    fader("canalCount", "Waves")
        .help("Select up to three waves. Two inputs with exactly the same height share one soliton speed."),
    fader("canalHeightA", "A height / depth").help(heightHelp),
    fader("canalHeightB", "B height / depth").help(heightHelp),
    fader("canalHeightC", "C height / depth").help(heightHelp),
    fader("canalStartA", "A start").help(startHelp),
    fader("canalStartB", "B start").help(startHelp),
    fader("canalStartC", "C start").help(startHelp),

    fader("canalGateA", "Gauge A").help("Set the position of the first wave-height gauge in the moving frame."),
    fader("canalGateB", "Gauge B").help("Set the position of the second wave-height gauge in the moving frame."),
    fader("canalThreshold", "Level / depth")
        .help("Set the water elevation at which each gauge makes an independent sound when crossed upward."),

    button("canalLaunch", "Launch").gesture(launchWaves)
        .help("Launch the selected waves from their incoming positions. A MIDI note plays the same launch at its own "
              "pitch."),
    button("canalReturn", "Return to start").gesture(returnToStart)
        .help("Show the initial profiles and wait for Launch."),
};
// The number in onTab counts along the tabs array from 0, so moving a tab there means renumbering
// here. Rows with an empty list only add space. Launch and Return stay in reach on the first three
// tabs and give way to the event switches on the last.
constexpr LayoutRow rows[] = {
    { 36, { "canalDepth", "canalGravity" }, onTab<0> },
    { 36, { "canalSpan", "canalClock" }, onTab<0> },
    { 36, { "canalDrift" }, onTab<0> },                   { 5, {}, onTab<0> },
    { 27, { "canalReference" }, onTab<0> },               { 6, {}, onTab<0> },
    { 27, { "canalLoop" }, onTab<0> },                    { 6, {}, onTab<0> },

    { 36, { "canalCount" }, onTab<1> },
    { 36, { { "canalHeightA", 139 }, "canalStartA" }, onTab<1> },
    { 36, { { "canalHeightB", 139 }, "canalStartB" }, onTab<1> },
    { 36, { { "canalHeightC", 139 }, "canalStartC" }, onTab<1> },

    { 36, { "canalGateA", "canalGateB" }, onTab<2> },
    { 36, { "canalThreshold" }, onTab<2> },

    { 5, {}, notOnTab<0> },
    { 27, { "canalLaunch", "canalReturn" }, notOnTab<3> },
    eventSwitches(Room::card.events, onTab<3>),
};

// ---- The picture

const Colour foam { 0xff75e5d9 }, sky { 0xff76a9ea }, board { 0xff101b27 }, well { 0xff0c1521 }, grid { 0xff36516b };
// Indexed by gauge. drawMeasurements() writes the same two colours out by name, so both places
// have to change together.
const Colour gaugeColours[] = { gold, lavender };
// Four on, five off. drawSurface() passes the length 2 by hand, so a longer pattern needs a new
// count there.
constexpr float dashes[] = { 4.0f, 5.0f };
// The first two letters also label the gauge tabs, so renaming the waves renames the gauges.
constexpr const char* waveNames[] = { "A", "B", "C" };

// Draws from the current picture and keeps nothing between pictures but the history image and its
// row count, which only update() writes. Painting and the mouse both ask the same layout methods
// for places, so a handle moved there is moved for both.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    // Apart from the area, the vertical scale is all that paintStill() takes from the picture,
    // through the level lines. If the still part comes to use another changing value, that value
    // has to count here as well.
    float stillDependsOn() const override { return highest(); }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    // Only the source handles come and go with the settings; the two gauges and the level are
    // there at every setting.
    int handles() const override { return picture.settings.waves.count; }
    String help() const override
    {
        return "Drag the source handles to set the incoming positions, the gauge tabs to move their sensors, or the "
               "level tab to change their threshold.";
    }

private:
    Rectangle<float> stage() const;
    Rectangle<float> plot() const;
    Rectangle<float> trace() const;
    Rectangle<float> side() const;
    // Shared by two layers: the still title stands at its left and the moving crest count at its
    // right.
    Rectangle<float> stageTop() const { return inset(stage(), 11.0f, 5.0f).removeFromTop(16.0f); }
    float highest() const;                     // the height at the top of the plot, in depths
    // Turns a share of the visible span into x, with 0 at the left edge and 1 at the right. It
    // doesn't clamp, so callers with places outside the view must do that or skip them.
    float across(double share) const { return plot().getX() + (float) share * plot().getWidth(); }
    // Heights are in water depths, and still water lies on the bottom edge of the plot. With
    // highest() at 0.34, a height of 0.17 comes out halfway up. press() holds the inverse for the
    // level tab, so the two must change together.
    float levelOf(double height) const { return plot().getBottom() - (float) height / highest() * plot().getHeight(); }
    // Positions count from the centre of the moving view: with a span of 40, a crest 10 beyond the
    // centre gets 10 / 40 + 0.5 = 0.75. Results below 0 or above 1 are out of view.
    double shareAt(double position) const
    {
        return (position - picture.state.centre) / picture.settings.gauges.span + 0.5;
    }
    Point sourceHandle(std::size_t wave) const;
    Point gaugeHandle(std::size_t gauge) const;
    Point levelHandle() const { return { plot().getRight(), levelOf(picture.settings.gauges.threshold) }; }

    void drawLines(Graphics&) const;
    void drawNames(Graphics&) const;
    void drawSurface(Graphics&) const;
    void drawWater(Graphics&, Path water) const;
    void drawDepth(Graphics&, float height) const;
    void drawGauge(Graphics&, std::size_t) const;
    void drawLevel(Graphics&) const;
    void drawSources(Graphics&) const;
    void drawTrace(Graphics&) const;
    void drawSide(Graphics&) const;
    void drawWave(Graphics&, std::size_t, Rectangle<float> card) const;
    void drawMeasurements(Graphics&, Rectangle<float>) const;

    // The height of the history image, and so also the number of pictures it can remember.
    static constexpr int traceRows = 166;
    juce::Image past;                          // a row for each picture, the newest at the bottom
    // How many rows at the bottom of the image hold real samples, from 0 to traceRows. drawTrace()
    // shows these alone, so the blank rows above never appear.
    int pastRows = 0;
};

// ---- Layout: handles are drawn and taken where these say

Rectangle<float> View::stage() const
{
    Rectangle<float> work = inset(area, 24.0f, 0.0f);
    work.removeFromTop(61.0f);
    work.removeFromBottom(161.0f);
    // The side panel takes 32% of the width, held between 155 and 255, plus a gap of 14; the 169
    // is 155 + 14. A width of 400 would give 128, so the panel gets 155; a width of 1000 would
    // give 320, so it gets 255. side() starts after the same 14, so the gap has to change in both.
    const float share = 0.32f * work.getWidth();
    work.removeFromRight(share < 155.0f ? 169.0f : std::min(share, 255.0f) + 14.0f);
    return work;
}

Rectangle<float> View::plot() const
{
    // The 28 above leave room for the captions of stageTop(). The 65 below hold the gauge tabs at
    // 10 and 25 and the source handles at 48, all measured from the bottom of the plot.
    Rectangle<float> face = inset(stage(), 16.0f, 0.0f);
    face.removeFromTop(28.0f);
    face.removeFromBottom(65.0f);
    return face;
}

Rectangle<float> View::trace() const
{
    // The 31 above make room for the caption that drawNames() sets 20 above the trace. In a very
    // low area top would pass bottom, and the min and max then give an empty rectangle, not one of
    // negative height.
    const float top = stage().getBottom() + 31.0f, bottom = area.getHeight() - 31.0f;
    return { stage().getX(), std::min(top, bottom), stage().getWidth(), std::max(bottom - top, 0.0f) };
}

Rectangle<float> View::side() const
{
    // Takes what stage() left free on the right and runs from the top of the stage to the bottom
    // of the trace.
    const float left = stage().getRight() + 14.0f;
    return { left, stage().getY(), std::max(area.getWidth() - 24.0f - left, 0.0f),
             std::max(trace().getBottom() - stage().getY(), 0.0f) };
}

// Waves that do not feel each other can add up.
float View::highest() const
{
    double sum = 0.0;
    // Only the free profiles need a taller scale, so without them it stays at 0.34. Coincident
    // waves are left out of the sum.
    if (picture.settings.showsReference)
        for (const Soliton& soliton : picture.model.solitons)
            sum += soliton.isDistinct ? soliton.height : 0.0;
    // Leaves 6% of headroom over the sum. Heights of 0.2 and 0.15 give 1.06 * 0.35 = 0.371, while
    // two of 0.1 give 0.212 and fall back to 0.34. The floor also keeps levelOf() from dividing by
    // zero.
    return (float) std::max(1.06 * sum, 0.34);
}

Point View::sourceHandle(std::size_t wave) const
{
    // Starts count from the middle of the view and not from state.centre, so the handles stand
    // still while the frame moves. With a span of 40, a start of -12 lies at 0.2. A start of -30
    // would lie at -0.25, and the clamp keeps its handle at the left edge, where it can still be
    // taken.
    const double share = picture.settings.waves.starts[wave] / picture.settings.gauges.span + 0.5;
    return { across(std::clamp(share, 0.0, 1.0)), plot().getBottom() + 48.0f };
}

Point View::gaugeHandle(std::size_t gauge) const
{
    // Gauge places are already shares of the span. The tabs hang 15 apart in height, more than the
    // reach of 13 in press(), so with both gauges at one place the centre of each tab still picks
    // its own gauge.
    return { across(picture.settings.gauges.places[gauge]), plot().getBottom() + (gauge == 0 ? 10.0f : 25.0f) };
}

// ---- The past

Colour colourOf(float height)
{
    // Built on the first call and then kept, because update() asks for a colour for every column
    // of a new row.
    static const juce::ColourGradient colours = []
    {
        juce::ColourGradient all(Colour(0xff0b1520), 0.0f, 0.0f, Colour(0xfff6d59c), 1.0f, 0.0f, false);
        all.addColour(0.4, Colour(0xff215a83));
        all.addColour(0.83, Colour(0xff74e9d3));
        return all;
    }();
    // The root gives low waves more of the colour range: a height of 0.07 is a quarter of 0.28 but
    // gets the colour halfway along. From 0.28 up the last colour holds. The clamp has to come
    // first, since a slightly negative height would make the root NaN.
    return colours.getColourAtPosition(std::sqrt(std::clamp(height / 0.28f, 0.0f, 1.0f)));
}

void View::update(const Picture& before, const Picture& now)
{
    // One image column for each surface sample, read from the type, so the image follows if the
    // number of samples changes.
    constexpr int columns = (int) std::tuple_size_v<decltype(Picture::surface)>;
    // Old rows are only worth keeping while they continue the same run at the same scale. A new
    // generation, a clock that went back or another span would put rows that don't belong together
    // into one image, so the history starts again.
    if (entered || past.isNull() || now.state.generation != before.state.generation || now.state.time < before.state.time
        || now.settings.gauges.span != before.settings.gauges.span)
    {
        past = juce::Image(juce::Image::RGB, columns, traceRows, true);
        pastRows = 0;
    }
    // While time stands still, no row is added, or a waiting canal would scroll its history away.
    // An empty history passes, so that the first picture after a reset is recorded even at rest.
    if (pastRows > 0 && now.state.time == before.state.time)
        return;
    // Moves everything up by one row. The oldest row falls off the top, and the bottom row is free
    // to be overwritten.
    past.moveImageSection(0, 0, 0, 1, columns, traceRows - 1);
    // Opened after the move, on the bottom row alone. Its coordinates count from that row, which
    // is why the loop writes at y = 0.
    juce::Image::BitmapData newest(past, 0, traceRows - 1, columns, 1, juce::Image::BitmapData::writeOnly);
    for (int x = 0; x < columns; ++x)
        newest.setPixelColour(x, 0, colourOf(now.surface[(std::size_t) x]));
    pastRows = std::min(pastRows + 1, traceRows);
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, stage().getCentre(),
                 { .title = "SOLITON CANAL", .accent = foam, .subject = "Shallow-water waves in a moving frame",
                   .inner = 0xff163748, .outer = 0xff101421, .edge = foam.withAlpha(0.2f) });
    drawBadge(g, area, "KORTEWEG-DE VRIES", sky);
    drawLowHint(g, area, "Drag sources along the bottom rail   /   Move two gauges or their level");
    g.setColour(board);
    g.fillRoundedRectangle(stage(), 11.0f);
    g.fillRoundedRectangle(side(), 10.0f);
    g.setColour(well);
    // Reaches 3 below the plot because the water is drawn and clipped 2 below it.
    g.fillRoundedRectangle(plot().withHeight(plot().getHeight() + 3.0f), 6.0f);
    g.fillRoundedRectangle(trace(), 8.0f);
    drawLines(g);
    drawNames(g);
}

void View::drawLines(Graphics& g) const
{
    const Rectangle<float> face = plot();
    for (int line = 0; line <= 8; ++line)
    {
        g.setColour(grid.withAlpha(line == 4 ? 0.69f : 0.39f));
        verticalLine(g, across(line / 8.0), face.getY(), face.getBottom());
    }
    g.setColour(grid.withAlpha(0.48f));
    // A line for every 0.05 of depth, short of the top: at 0.34 that makes six, from 0.05 to 0.30.
    for (int line = 1; 0.05f * (float) line < highest(); ++line)
        horizontalLine(g, levelOf(0.05 * line), face.getX(), face.getRight());
    g.setColour(grid);
    // The rail of the source handles. Their height doesn't depend on the wave, so wave 0 can stand
    // for all.
    horizontalLine(g, sourceHandle(0).y, face.getX(), face.getRight());
}

void View::drawNames(Graphics& g) const
{
    caption(g, "WATER SURFACE", stageTop(), pale, 9.0f, true);
    const Rectangle<float> aboveTrace = trace().withY(trace().getY() - 20.0f).withHeight(16.0f);
    caption(g, "SPACE-TIME HISTORY", aboveTrace, pale, 9.0f, true);
    caption(g, "New samples at bottom", aboveTrace, sky, 9.0f, false, Justification::centredRight);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    const std::size_t crests = picture.crests.list.count;
    caption(g, String((int) crests) + (crests == 1 ? " CREST" : " CRESTS"), stageTop(), foam, 9.0f, true,
            Justification::centredRight);
    // Surface first, so that the gauge lights, the level and the handles lie on top of the water.
    drawSurface(g);
    for (std::size_t gauge = 0; gauge < picture.gauges.size(); ++gauge)
        drawGauge(g, gauge);
    drawLevel(g);
    drawSources(g);
    drawTrace(g);
    drawSide(g);

    const auto& waves = picture.settings.waves;
    // A unit of model time is the time a small wave takes to travel one water depth. At a depth of
    // 0.5 m and 2 m/s that is 0.25 s, so a time of 40 reads as 10 s. The max keeps the division
    // away from zero.
    const double seconds = picture.state.time * waves.depth / std::max(picture.model.shallowSpeed, 0.1);
    const double metres = picture.settings.gauges.span * waves.depth;
    drawLowNote(g, area, String(seconds, 2) + " s   /   " + String(metres, 1) + " m", foam);
}

void View::drawSurface(Graphics& g) const
{
    // Undoes the clip on leaving, since the gauge tabs and sources drawn afterwards lie below the
    // plot.
    const Graphics::ScopedSaveState state(g);
    g.reduceClipRegion(plot().expanded(0.0f, 2.0f).toNearestInt());
    // Spreads the samples evenly, with the first on the left edge and the last on the right. It
    // takes the surface and the free profiles alike, so both share one scale and can be compared.
    const auto pathOf = [&](const auto& heights)
    {
        Path path;
        path.startNewSubPath(plot().getX(), levelOf(heights[0]));
        for (std::size_t i = 1; i < heights.size(); ++i)
            path.lineTo(across((double) i / (double) (heights.size() - 1)), levelOf(heights[i]));
        return path;
    };
    const Path surface = pathOf(picture.surface);
    // drawWater() closes its own copy of the path at the bottom. The path here stays open, so the
    // bright line follows the surface only.
    drawWater(g, surface);
    luminousPath(g, surface, foam);
    if (picture.settings.showsReference)
    {
        Path dashed;
        // The result is the outline of the dashes, so it is filled and not stroked.
        juce::PathStrokeType(1.0f).createDashedStroke(dashed, pathOf(picture.reference), dashes, 2);
        g.setColour(gold.withAlpha(0.69f));
        g.fillPath(dashed);
    }
    for (const Crest& crest : picture.crests.list)
        if (const double share = shareAt(crest.position); share >= 0.0 && share <= 1.0)
            light(g, { across(share), levelOf(crest.height) }, foam, 3.7f);
}

void View::drawWater(Graphics& g, Path water) const
{
    const Rectangle<float> face = plot();
    water.lineTo(face.getRight(), face.getBottom() + 2.0f);
    water.lineTo(face.getX(), face.getBottom() + 2.0f);
    water.closeSubPath();
    // The gradient is tied to heights and not to the surface: 0.27 and above are brightest
    // wherever they occur, so a tall crest looks lighter than a low one.
    juce::ColourGradient depths(foam.withAlpha(0.86f), face.getX(), levelOf(0.27), Colour(0xff165984), face.getX(),
                                face.getBottom(), false);
    depths.addColour(0.61, Colour(0xff247b9a));
    g.setGradientFill(depths);
    g.fillPath(water);
    for (const float height : { 0.025f, 0.051f, 0.079f, 0.107f, 0.138f, 0.17f, 0.203f })
        drawDepth(g, height);
}

// A line through the water, from each side of a wave to the other. To clip it to the surface would take ten times longer.
void View::drawDepth(Graphics& g, float height) const
{
    const auto& surface = picture.surface;
    const int y = juce::roundToInt(levelOf(height));
    // Where the run of water above this height began. It starts at the left edge, for a surface
    // that is already higher there.
    float left = plot().getX();
    g.setColour(foam.withAlpha(0.2f));
    for (std::size_t i = 1; i < surface.size(); ++i)
    {
        const float before = surface[i - 1] - height, now = surface[i] - height;
        // No crossing between these two samples. A sample exactly at the height counts as above,
        // so touching the line isn't counted twice.
        if ((before < 0.0f) == (now < 0.0f))
            continue;
        // The crossing on a straight line between the samples. For a height of 0.05 between 0.04
        // and 0.06, before is -0.01 and now is 0.01, which gives -0.01 / -0.02 = 0.5, halfway. The
        // signs differ here, so the divisor can't be zero.
        const float x = across(((double) (i - 1) + before / (before - now)) / (double) (surface.size() - 1));
        // Only a falling crossing ends a run and draws it; a rising one just marks where the next
        // begins.
        if (now < 0.0f)
            g.drawHorizontalLine(y, left, x);
        left = x;
    }
    // A wave cut off by the right edge has no falling crossing, so its run is drawn here.
    if (surface.back() >= height)
        g.drawHorizontalLine(y, left, plot().getRight());
}

void View::drawGauge(Graphics& g, std::size_t gauge) const
{
    const Colour colour = gaugeColours[gauge];
    const bool isHigh = picture.state.isHigh[gauge];
    const Point handle = gaugeHandle(gauge);
    const Rectangle<float> tab = Rectangle<float>(17.0f, 14.0f).withCentre(handle);
    g.setColour(colour.withAlpha(isHigh ? 0.78f : 0.37f));
    drawDashes(g, { handle.x, plot().getY() }, handle);
    drawBox(g, tab, 3.0f, isHigh ? colour.darker(0.55f) : well, colour.withAlpha(0.52f), 0.8f);
    caption(g, waveNames[gauge], tab, isHigh ? ivory : colour, 9.0f, true, Justification::centred);
    light(g, { handle.x, levelOf(picture.gauges[gauge]) }, colour, 2.9f);
}

void View::drawLevel(Graphics& g) const
{
    const Point handle = levelHandle();
    g.setColour(lavender.withAlpha(0.53f));
    drawDashes(g, { plot().getX(), handle.y }, handle);
    g.fillRoundedRectangle(Rectangle<float>(8.0f, 10.0f).withCentre(handle), 2.0f);
}

void View::drawSources(Graphics& g) const
{
    for (std::size_t wave = 0; wave < (std::size_t) picture.settings.waves.count; ++wave)
    {
        const Point centre = sourceHandle(wave);
        g.setColour(well);
        disc(g, centre, 7.6f);
        g.setColour(trio[wave].withAlpha(0.75f));
        ring(g, centre, 7.6f, 0.9f);
        caption(g, waveNames[wave], Rectangle<float>(14.0f, 14.0f).withCentre(centre), trio[wave], 8.5f, true,
                Justification::centred);
    }
}

void View::drawTrace(Graphics& g) const
{
    // The same side inset of 16 as in plot(), so the history lies under the surface to within a
    // pixel, and across() and gaugeHandle() give the right x for both.
    const juce::Rectangle<int> face = inset(trace(), 16.0f, 7.0f).toNearestInt();
    // Every row keeps its height while the history fills up: with 83 of 166 rows the image covers
    // the lower half and grows upward from there.
    const int height = juce::roundToInt((float) (pastRows * face.getHeight()) / (float) traceRows);
    g.setImageResamplingQuality(Graphics::mediumResamplingQuality);
    // Images are drawn with the current opacity, which an earlier translucent colour would
    // otherwise have set.
    g.setOpacity(1.0f);
    if (height > 0)
        g.drawImage(past, face.getX(), face.getBottom() - height, face.getWidth(), height, 0, traceRows - pastRows,
                    past.getWidth(), pastRows);

    const auto top = (float) face.getY(), bottom = (float) face.getBottom();
    g.setColour(grid.withAlpha(0.6f));
    verticalLine(g, across(0.5), top, bottom);
    for (std::size_t gauge = 0; gauge < picture.gauges.size(); ++gauge)
    {
        const float x = gaugeHandle(gauge).x;
        g.setColour(gaugeColours[gauge].withAlpha(0.37f));
        drawDashes(g, { x, top }, { x, bottom });
    }
}

void View::drawSide(Graphics& g) const
{
    Rectangle<float> rest = inset(side(), 11.0f, 9.0f);
    caption(g, "OUTGOING PHASE SHIFTS", rest.removeFromTop(15.0f), pale, 9.0f, true);
    caption(g, "Relative to freely travelling profiles", rest.removeFromTop(14.0f), pale, 9.0f, false);
    rest.removeFromTop(7.0f);
    for (std::size_t wave = 0; wave < (std::size_t) picture.settings.waves.count; ++wave)
    {
        drawWave(g, wave, rest.removeFromTop(53.0f));
        rest.removeFromTop(5.0f);
    }
    rest.removeFromTop(7.0f);
    drawMeasurements(g, rest);
}

void View::drawWave(Graphics& g, std::size_t wave, Rectangle<float> card) const
{
    const Soliton& soliton = picture.model.solitons[wave];
    const double depth = picture.settings.waves.depth;
    // Rounded to the three shown decimals before the sign is chosen, so a shift of 0.0004 m reads
    // 0.000 m without a plus.
    const double shift = std::round(1000.0 * soliton.shift * depth) / 1000.0 + 0.0;      // m; the sum turns -0 into 0
    const String push = (shift > 0.0 ? "+" : "") + String(shift, 3) + " m";
    drawBox(g, card, 6.0f, well);
    card = inset(card, 8.0f, 4.0f);
    Rectangle<float> row = card.removeFromTop(15.0f);
    caption(g, waveNames[wave] + ("    " + String(100.0 * soliton.height * depth, 1)) + " cm",
            row.removeFromLeft(0.47f * row.getWidth()), trio[wave], 10.6f, true);
    if (!soliton.isDistinct)
        row = card.removeFromBottom(15.0f);            // so many words need one of their own
    caption(g, soliton.isDistinct ? push : "Coincident speed", row, trio[wave], 10.0f, true, Justification::centredRight);
    // The model holds speed as an excess over the small-wave speed: 0.1 at 2 m/s reads as 2.2 m/s.
    const double speed = (1.0 + soliton.speed) * picture.model.shallowSpeed;
    caption(g, "Speed " + String(speed, 3) + " m/s", card, pale, 9.0f, false);
}

void View::drawMeasurements(Graphics& g, Rectangle<float> rest) const
{
    // Binds the members of Picture by their order, so adding, removing or moving one there means
    // changing this line too.
    const auto& [settings, model, state, crests, gauges, surface, reference] = picture;
    const auto centimetres = [&](double height) { return String(100.0 * height * settings.waves.depth, 2) + " cm"; };
    const Readout lines[] = {
        { "Gauge A", centimetres(gauges[0]), gold },
        { "Gauge B", centimetres(gauges[1]), lavender },
        { "Excess area", String(model.volume, 4) + utf8(" m²"), foam },
        { "Frame speed", String((1.0 + settings.drift) * model.shallowSpeed, 3) + " m/s", sky },
        { "Reference crossings", String(state.crossingsPassed), pale },
    };
    drawMeters(g, rest.withHeight(20.0f * (float) std::size(lines)), lines, {}, 10.7f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const auto isNear = [&](Point handle) { return event.position.getDistanceFrom(handle) <= 13.0f; };
    // Holds a copy of the plot rectangle, and the grips below copy it in turn, because they are
    // asked for values after press() has returned.
    const auto along = [face = plot()](Point mouse) { return std::clamp(shareOf(face, mouse).x, 0.0f, 1.0f); };
    if (!event.mods.isLeftButtonDown())
        return {};
    // The first handle in reach wins, so where handles overlap the level goes before the gauges
    // and the gauges before the sources. The scale is taken at the press: in a plot 200 high with
    // a top of 0.34, a mouse 100 above the bottom gives 0.17.
    if (isNear(levelHandle()))
        return Grip { .x = "canalThreshold", .valueAt = [face = plot(), top = highest()](Point mouse)
                      { return Vec { (face.getBottom() - mouse.y) * top / std::max(face.getHeight(), 1.0f), 0.0f }; } };
    for (std::size_t gauge = 0; gauge < 2; ++gauge)
        if (isNear(gaugeHandle(gauge)))
            return Grip { .x = gauge == 0 ? "canalGateA" : "canalGateB",
                          .valueAt = [=](Point mouse) { return Vec { along(mouse), 0.0f }; } };
    constexpr const char* starts[] = { "canalStartA", "canalStartB", "canalStartC" };
    // Only selected waves can be taken, as only theirs are drawn. The value is the inverse of
    // sourceHandle(): a share of 0.2 with a span of 40 gives -12, and a drag can't go beyond half
    // the span either way.
    for (std::size_t wave = 0; wave < (std::size_t) picture.settings.waves.count; ++wave)
        if (isNear(sourceHandle(wave)))
            return Grip { .x = starts[wave], .valueAt = [=, span = (float) picture.settings.gauges.span](Point mouse)
                          { return Vec { (along(mouse) - 0.5f) * span, 0.0f }; } };
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    // One constant page serves every caller. It refers to the tables above, so the order of tabs
    // there is the order the row conditions count in.
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>, .tabs = tabs };
    return page;
}
} // namespace kelmo::canal
