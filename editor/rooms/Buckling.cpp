// The column between its hinges, its load against the way that its end gives, and the figures of both.
#include "rooms/Buckling.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::buckling
{
namespace
{
using namespace hues;

// ---- Controls

constexpr ControlRow controls[] = {
    choice("bucklingMode", "Buckling mode")
        .help("Compare the first natural buckling shape with the second and third constrained configurations."),
    fader("bucklingLength", "Span (m)")
        .help("Set the uncompressed length. The critical force scales as the inverse square of length."),
    fader("bucklingWidth", "Width (mm)").help("Set the out-of-plane width of the rectangular cross-section."),
    fader("bucklingThickness", "Depth (mm)")
        .help("Set the depth in the bending plane. The critical force scales with the cube of this depth."),
    fader("bucklingElastic", "Young (GPa)")
        .help("Set the Young modulus. Typical comparison values are about 69 GPa for aluminium and 200 GPa for steel."),
    fader("bucklingLoad", "Load / critical load")
        .help("Move the load across one to start buckling. Drag the right hinge left to increase the axial force."),
    fader("bucklingHeight", "Probe / span")
        .help("Set the detection height as a fraction of the rod's uncompressed length."),
    fader("bucklingRate", "Cycle (Hz)").help("Set the frequency of the drive that varies the compressive load."),
    fader("bucklingDepth", "Cycle depth")
        .help("Set how far the cycling force swings above and below the manual setpoint."),
    button("bucklingUpper", "Choose upper").gesture(chooseUpper)
        .help("Select the buckled equilibrium that begins upwards from the left hinge."),
    button("bucklingLower", "Choose lower").gesture(chooseLower)
        .help("Select the mirrored buckled equilibrium that begins downwards from the left hinge."),
    button("bucklingPulse", "Load pulse").gesture(loadPulse)
        .help("Apply a short rising and falling load. MIDI even notes pick the upper branch, odd notes pick the lower "
              "branch, and velocity controls the peak load."),
    toggle("bucklingCycle", "Cycle load")
        .help("Sweep the input force periodically to compare repeated buckling and unloading."),
    toggle("bucklingGuide", "Guides").help("Draw the opposite equilibrium and movable optical probes."),
};
// Rows find their controls by name, so a control renamed in the table above has to be renamed here
// too. press() also uses the names "bucklingHeight" and "bucklingLoad".
constexpr LayoutRow rows[] = {
    { 45, { "bucklingMode" } },                           { 7 },
    { 36, { "bucklingLength", "bucklingWidth" } },
    { 36, { "bucklingThickness", "bucklingElastic" } },
    { 36, { { "bucklingLoad", 127 }, "bucklingHeight" } },
    { 36, { "bucklingRate", "bucklingDepth" } },          { 3 },
    { 27, { "bucklingUpper", "bucklingLower" } },         { 6 },
    { 27, { "bucklingPulse", "bucklingCycle" } },         { 6 },
    { 27, { "bucklingGuide" } },                          { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour accent { 0xffefc28a }, steel { 0xffc5c9d8 }, dark { 0xff202331 };

// Nothing here computes the physics: the view reads an equilibrium from the picture and turns it
// into pixels. Drawing and mouse handling go through the same stage(), scale() and screen(), so a
// handle is grabbed where it is seen. Change the geometry there and both follow.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    // The still layer reads the length for the millimetres under the plot, and its other marks
    // follow from the area and fixed shares. If paintStill() comes to use a further setting, this
    // value has to change with that setting as well.
    float stillDependsOn() const override { return picture.settings.length; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    int handles() const override { return picture.settings.guides ? 1 : 0; }
    String help() const override
    {
        return "Drag the right hinge to compress the rod. Drag an optical probe to set its height. Click above or below "
               "the rod to choose the equilibrium.";
    }

private:
    Rectangle<float> stage() const;
    // The smaller bound wins. On a stage of 600 by 300 px that is min(342, 468) = 342 px. A crest
    // of 0.4 of the length then lies 0.456 of the stage height from the axis, still within the
    // upper or lower half.
    float scale() const                    // px for the length of the column
    {
        return std::min(1.14f * stage().getHeight(), 0.78f * stage().getWidth());
    }
    // Places are in shares of the uncompressed length, with x from the left hinge and y upwards,
    // hence the minus sign. The middle of the stage is x = 0.5, so the left hinge stays put under
    // load while the right one moves in. With a scale of 300 px, { 1, 0 } lies 150 px right of the
    // centre.
    Point screen(Vec place) const
    {
        return stage().getCentre().translated(scale() * (place.x - 0.5f), -scale() * place.y);
    }
    Point hinge() const { return screen({ (float) picture.column.chord, 0.0f }); }
    // Each half wave takes chord / mode, and its crest is halfway along it. For a chord of 0.9 in
    // mode 2 that gives x = 0.225. The mode has to count from 1, since 0 would divide by zero. A
    // side of 1 is above the axis and -1 below.
    Point sensor(int side) const           // beside the first crest
    {
        const auto x = (float) picture.column.chord / (2.0f * (float) picture.settings.mode);
        return screen({ x, (float) side * picture.settings.sensor });
    }
    Rectangle<float> plotPanel() const;
    Rectangle<float> plot() const;
    Point onPlot(const Equilibrium&, double load) const;

    void drawStage(Graphics&) const;
    void drawPlot(Graphics&) const;
    void drawLevels(Graphics&) const;
    void drawColumn(Graphics&) const;
    void drawHinge(Graphics&, Point, Colour) const;
    void drawLoad(Graphics&) const;
    void drawSensors(Graphics&) const;
    void drawFigures(Graphics&) const;
};

Rectangle<float> View::stage() const
{
    Rectangle<float> work = inset(area, 24.0f, 24.0f);
    work.removeFromTop(46.0f);
    work.removeFromBottom(32.0f);
    // The strip taken off the right is where drawFigures() writes. A work area 752 px wide gives
    // it 188 px, one of 1000 px stops at 205 and one of 500 px still gives 145.
    work.removeFromRight(std::clamp(0.25f * work.getWidth(), 145.0f, 205.0f));
    // withHeight() keeps the top edge, so the 44 percent left below goes to plotPanel().
    return work.withHeight(0.56f * work.getHeight());
}

Rectangle<float> View::plotPanel() const
{
    // The height of the area serves as a y coordinate here, which holds as long as the area begins
    // at zero. In a low window top would pass bottom; the limits below then leave an empty panel
    // and not one of negative height.
    const float top = stage().getBottom() + 19.0f, bottom = area.getHeight() - 32.0f;
    return { stage().getX(), std::min(top, bottom), stage().getWidth(), std::max(bottom - top, 0.0f) };
}

Rectangle<float> View::plot() const
{
    const Rectangle<float> panel = plotPanel();
    // The margins are 28 px left, 15 right, 29 above and 24 below, for the level captions, the
    // title and the millimetres. drawPlot() and drawLevels() place their text by these numbers, so
    // change them together.
    return { panel.getX() + 28.0f, panel.getY() + 29.0f, std::max(panel.getWidth() - 43.0f, 0.0f),
             std::max(panel.getHeight() - 53.0f, 0.0f) };
}

// How much of its length the column's end gives: the same for every column under the same share of its critical force.
double shorteningOf(const Equilibrium& column) { return std::max(1.0 - column.chord, 0.0); }

// Worked out once, at the first call, from a default column, because the share does not depend on
// the settings. onPlot() divides by it, so highestLoad has to lie above 1, where the column has
// begun to bend and its end has moved.
double mostShortening()
{
    static const double most = shorteningOf(equilibrium({}, highestLoad));
    return most;
}

// Load 0 is at the bottom and highestLoad at the top. Neither share is clamped, so a load beyond
// highestLoad would land above the plot.
Point View::onPlot(const Equilibrium& column, double load) const
{
    return plot().getRelativePoint((float) (shorteningOf(column) / mostShortening()), (float) (1.0 - load / highestLoad));
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, stage().getCentre(),
                 { .title = "EULER BUCKLING", .accent = accent,
                   .subject = "Pinned ends  /  Nonlinear elastica under compression",
                   .hint = "Drag the hinge to load  /  Move either sensor  /  Click a side to choose the branch",
                   .inner = 0xff262932, .outer = 0xff10131d });
    drawStage(g);
    drawPlot(g);
}

void View::drawStage(Graphics& g) const
{
    const Rectangle<float> face = stage();
    drawBox(g, face, 10.0f, dark.darker(0.34f), steel.withAlpha(0.2f));
    for (int line = 1; line < 8; ++line)
    {
        const Point cross = face.getRelativePoint((float) line / 8.0f, (float) line / 8.0f);
        g.setColour(steel.withAlpha(line == 4 ? 0.14f : 0.057f));
        verticalLine(g, cross.x, face.getY() + 7.0f, face.getBottom() - 7.0f);
        horizontalLine(g, cross.y, face.getX() + 7.0f, face.getRight() - 7.0f);
    }
    g.setColour(steel.withAlpha(0.25f));
    // This spans the uncompressed length, so the gap between its right end and the moved hinge
    // shows the shortening.
    g.drawLine({ screen({ 0.0f, 0.0f }), screen({ 1.0f, 0.0f }) }, 1.0f);
}

void View::drawPlot(Graphics& g) const
{
    const Rectangle<float> panel = plotPanel();
    drawBox(g, panel, 9.0f, dark.darker(0.36f));
    caption(g, "LOAD AND END SHORTENING", inset(panel, 10.0f, 0.0f).removeFromTop(21.0f), pale, 10.4f, true);
    drawLevels(g);

    Path curve;
    // Up to the critical load the end does not move. The curve therefore starts at no load, and
    // its first segment rises straight up to load 1.
    curve.startNewSubPath(plot().getBottomLeft());
    constexpr int steps = 79;
    for (int i = 0; i <= steps; ++i)
    {
        // The product is a double before it is divided by steps, so no step is lost to integer
        // division. The loads run from 1 at i = 0 to highestLoad at i = 79.
        const double load = 1.0 + (highestLoad - 1.0) * i / steps;
        curve.lineTo(onPlot(equilibrium({}, load), load));
    }
    luminousPath(g, curve, accent);

    // A copy is cut up, since removing a strip alters the rectangle. The 15 px and then 29 px
    // taken off its sides bring both captions under the ends of the plot.
    Rectangle<float> foot = Rectangle<float>(panel).removeFromBottom(20.0f);
    foot.removeFromRight(15.0f);
    caption(g, String(mostShortening() * picture.settings.length * 1000.0, 1) + " mm", foot, pale, 10.0f, false,
            Justification::centredRight);
    foot.removeFromLeft(29.0f);
    caption(g, "0 mm", foot, pale, 10.0f, false);
}

void View::drawLevels(Graphics& g) const
{
    const Rectangle<float> face = plot();
    // The levels reach the comparison with 1.0 unchanged from this list, so testing doubles for
    // equality is sound here. A computed level might miss it.
    for (const double level : { 0.0, 0.5, 1.0, highestLoad })
    {
        const float y = onPlot({}, level).y;
        g.setColour(level == 1.0 ? accent.withAlpha(0.32f) : pale.withAlpha(0.15f));
        horizontalLine(g, y, face.getX(), face.getRight());
        caption(g, String(level, 2), { face.getX() - 27.0f, y - 7.0f, 23.0f, 14.0f }, level == 1.0 ? accent : pale, 9.6f,
                false, Justification::centredRight);
    }
}

// ---- What moves

void View::paint(Graphics& g) const
{
    // The order is the stacking: the hinges cover the ends of the line, and the moving mark lies
    // over the still curve, which was drawn from the same onPlot().
    drawColumn(g);
    drawHinge(g, screen({}), steel);
    drawHinge(g, hinge(), accent);
    drawLoad(g);
    if (picture.settings.guides)
        drawSensors(g);
    light(g, onPlot(picture.column, picture.state.load), teal, 4.6f);
    drawFigures(g);
}

// It glows where it bends most; dashed, its mirror image, which would carry the load as well.
void View::drawColumn(Graphics& g) const
{
    const Equilibrium& column = picture.column;
    const Shape shape = shapeOf(column, picture.state.branch);
    // A modulus of zero means a straight column, whose mirror image would lie on the column
    // itself.
    if (picture.settings.guides && column.modulus > 0.0)
    {
        Path mirrored, dashes;
        mirrored.startNewSubPath(screen({}));
        for (const Vec& place : shape)
            mirrored.lineTo(screen({ place.x, -place.y }));
        constexpr float lengths[] = { 5.0f, 5.0f };
        // The dashed stroke comes back as outlines, so it is filled and not stroked. The 2 is the
        // number of entries in lengths: 5 px drawn, 5 px left out.
        juce::PathStrokeType(1.0f).createDashedStroke(dashes, mirrored, lengths, 2);
        g.setColour(lavender.withAlpha(0.29f));
        g.fillPath(dashes);
    }
    Path line;
    line.startNewSubPath(screen({}));
    for (const Vec& place : shape)
        line.lineTo(screen(place));
    // The wide faint stroke goes first and the narrow bright one on top, which makes the glow.
    constexpr struct { float alpha, width; } strokes[] = { { 0.31f, 6.5f }, { 0.98f, 2.5f } };
    for (const auto& [alpha, width] : strokes)
    {
        // Between pinned ends the bending moment grows with the distance from the axis, so a
        // vertical gradient can show it. With 300 px for the length and a deflection of 0.2 it
        // reaches 60 px each way. The floor of 1 px keeps its two ends apart when the column is
        // straight.
        const float axis = screen({}).y, reach = std::max(scale() * (float) column.deflection, 1.0f);
        const Colour crest = (column.deflection > 0.0 ? accent : steel).withAlpha(alpha);
        juce::ColourGradient colours(crest, 0.0f, axis - reach, crest, 0.0f, axis + reach, false);
        colours.addColour(0.5, steel.withAlpha(alpha));
        g.setGradientFill(colours);
        g.strokePath(line, juce::PathStrokeType(width));
    }
}

void View::drawHinge(Graphics& g, Point at, Colour colour) const
{
    Path foot;
    foot.addTriangle(at, at.translated(-13.0f, 23.0f), at.translated(13.0f, 23.0f));
    g.setColour(dark.brighter(0.72f));
    g.fillPath(foot);
    g.setColour(colour.withAlpha(0.76f));
    g.strokePath(foot, juce::PathStrokeType(1.0f));
    g.drawLine({ at.translated(-17.0f, 26.0f), at.translated(17.0f, 26.0f) }, 1.1f);
    light(g, at, colour, 4.7f);
}

void View::drawLoad(Graphics& g) const
{
    const Point at = hinge();
    // Without load the arrow still starts 19 px from the hinge, beyond its tip at 8 px, so it
    // keeps pointing left. At the critical load it starts at 50 px.
    const float length = 19.0f + 31.0f * (float) picture.state.load;
    g.setColour(accent.withAlpha(0.82f));
    g.drawArrow({ at.translated(length, 0.0f), at.translated(8.0f, 0.0f) }, 1.3f, 5.6f, 7.0f);
    caption(g, "P", { at.x + 0.68f * length - 10.0f, at.y - 27.0f, 20.0f, 20.0f }, accent, 11.7f, true);
}

void View::drawSensors(Graphics& g) const
{
    for (const int side : { -1, 1 })
    {
        const Point at = sensor(side);
        g.setColour(teal.withAlpha(0.34f));
        horizontalLine(g, at.y, at.x - 16.0f, at.x + 24.0f);
        // Both probes share one height, but the branch tells which side the rod is on, and that
        // one alone lights up.
        light(g, at, picture.state.isDetected && picture.state.branch == side ? ivory : teal, 4.0f);
    }
}

void View::drawFigures(Graphics& g) const
{
    // The names are bound by position, so they have to follow the order and number of Picture's
    // members.
    const auto& [settings, state, column] = picture;
    const auto millimetres = [&](double share) { return String(share * settings.length * 1000.0, 2) + " mm"; };
    const char* const name = column.modulus == 0.0 ? "Straight" : state.branch > 0 ? "Upper branch" : "Lower branch";
    const Readout lines[] = {
        { "EQUILIBRIUM", name, accent },
        { "AXIAL FORCE", String(column.force, 2) + " N", ivory },
        { "CRITICAL FORCE", String(column.critical, 2) + " N", accent },
        { "LOAD RATIO", String(state.load, 3), teal },
        { "END SHORTENING", millimetres(shorteningOf(column)), ivory },
        { "PEAK DEFLECTION", millimetres(column.deflection), teal },
        { "PEAK BENDING MOMENT", String(column.moment, 3) + utf8(" N·m"), ivory },
    };
    Rectangle<float> side = inset(area, 24.0f, 24.0f);
    side.removeFromTop(46.0f);
    // What remains is the strip that stage() left free, less a gap of 21 px.
    side.removeFromLeft(stage().getWidth() + 21.0f);
    drawReadouts(g, side, 42.0f, lines);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Point mouse = event.position;
    // The floor of 1 px keeps the divisions below finite when the stage has no size.
    const float middle = stage().getCentreY(), unit = std::max(scale(), 1.0f);
    if (!event.mods.isLeftButtonDown() || !stage().contains(mouse))
        return {};
    const auto isNear = [&](int side) { return mouse.getDistanceFrom(sensor(side)) <= 14.0f; };
    // Handles are tried before the plain click, so grabbing one does not also switch the branch.
    // Hidden probes cannot be grabbed.
    if (picture.settings.guides && (isNear(-1) || isNear(1)))
        return Grip { .x = "bucklingHeight",
                      .valueAt = [=](Point now) { return Vec { std::abs(now.y - middle) / unit, 0.0f }; } };
    // The load is changed relative to its value at the press. The hinge's place could not give it,
    // since below the critical load the hinge stands still. At a unit of 300, dragging 30 px left
    // adds 0.142.
    if (mouse.getDistanceFrom(hinge()) <= 24.0f)
        return Grip { .x = "bucklingLoad", .valueAt = [=, start = value("bucklingLoad")](Point now)
                      { return Vec { start + 1.42f * (mouse.x - now.x) / unit, 0.0f }; } };
    // Screen y grows downwards, so a smaller y is above the axis.
    post(mouse.y < middle ? chooseUpper : chooseLower);
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::buckling
