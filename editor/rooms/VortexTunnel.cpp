// The wind around the cylinder as a map of its whirls or its speed, and the lift that they bring.
#include "rooms/VortexTunnel.h"

#include "editor/DisplayPicture.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::vortex
{
namespace
{
using namespace hues;

// ---- Controls

constexpr ControlRow controls[] = {
    choice("flowView", "Tunnel field").help("View signed vorticity or local flow speed at each lattice point."),
    fader("flowReynolds", "Reynolds Re")
        .help("Adjust viscosity while holding inlet speed fixed. Lower Reynolds numbers dissipate disturbances "
              "faster."),
    fader("flowDiameter", "Diameter")
        .help("Set the cylinder diameter in grid cells. Changing its shape reinitializes the flow."),
    fader("flowRate", "Steps/s")
        .help("Set the number of lattice steps per second at 1x. The audio thread caps the tunnel at 950 steps per "
              "second."),
    fader("flowLift", "Lift threshold")
        .help("Play each signed lift event after its coefficient crosses this magnitude, alternating positive and "
              "negative."),
    fader("flowProbeLevel", "Probe threshold")
        .help("The probes ring when normalized vorticity exceeds this magnitude. Drag A and B to move your "
              "measurements."),
    fader("flowPulse", "Gust strength").help("Set the transverse velocity pulse from a click or MIDI note."),
    fader("flowX", "Cylinder X").help("Slide the obstacle along the tunnel. This reinitializes the wake."),
    fader("flowY", "Cylinder Y").help("Move the obstacle toward either wall. This reinitializes the wake."),
    button("flowGustUp", "Gust up").gesture(gustUp).help("Push a small patch of fluid upward behind the cylinder."),
    button("flowGustDown", "Gust down").gesture(gustDown)
        .help("Push a small patch of fluid downward behind the cylinder."),
    toggle("flowVectors", "Velocity vectors").help("Overlay arrows from the computed local velocities."),
};
// The ids repeat those of the controls above, so renaming one there means renaming it here. The
// switches at the end come from Room::card.events, the same list whose flashes drawEvents draws.
constexpr LayoutRow layout[] = {
    { 45, { "flowView" } },                               { 7 },
    { 36, { "flowReynolds", "flowDiameter" } },
    { 36, { "flowRate", "flowLift" } },
    { 36, { "flowProbeLevel", "flowPulse" } },
    { 36, { "flowX", "flowY" } },
    { 25, { "flowGustUp", "flowGustDown" } },             { 5 },
    { 27, { "flowVectors" } },                            { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour accent { 0xff9ef0e1 }, pink { 0xffdb97d1 }, ground { 0xff101e2a };
// The index is the probe's number, shared with probeNames, picture.settings.probes and the first
// two rows of ids in press(). Their order has to stay the same, or a drag would move one probe
// under the other's name.
const Colour probeColours[] = { accent, pink };
constexpr const char* probeNames[] = { "A", "B" };

// update() turns each new picture into the two things kept here, the coloured map and the curve of
// lifts, and the painting methods are const and just read them. Places on the screen are worked
// out afresh from the area at each call, so nothing has to be renewed after a resize.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag the cylinder or the vorticity probes. Left-click the flow for a downward gust, right-click for an "
               "upward gust.";
    }

private:
    // The tunnel is the root of the layout: the history hangs below it, the figures stand to its
    // right, and both the painting and the mouse measure from it.
    Rectangle<float> tunnel() const;
    Rectangle<float> history() const;
    Rectangle<float> trace() const;
    // Places are shares of the tunnel, from (0, 0) at the top left to (1, 1) at the bottom right,
    // and not cells or pixels. Thus { 0.5, 0.5 } is the middle at any window size.
    Point screen(Vec place) const { return tunnel().getRelativePoint(place.x, place.y); }
    Point cylinder() const { return screen({ picture.settings.cylinder.x, picture.settings.cylinder.y }); }
    // The diameter is in cells and the tunnel is as wide as its columns, so width / columns is the
    // size of a cell in pixels. At 4 px a cell, a diameter of 20 gives 0.5 * 20 * 4 = 40 px.
    float radius() const { return 0.5f * picture.settings.cylinder.diameter * tunnel().getWidth() / columns; }

    void drawTunnel(Graphics&) const;
    void drawEnds(Graphics&) const;
    void drawVelocities(Graphics&) const;
    void drawCylinder(Graphics&) const;
    void drawProbe(Graphics&, std::size_t) const;
    void drawEvents(Graphics&) const;
    void drawLift(Graphics&) const;
    void drawFigures(Graphics&) const;

    // Null until the first update(), which is why update() tests for that before it keeps an old
    // map.
    juce::Image map;                       // a pixel for each cell
    // The length belongs with the 239 in drawLift, which is this number less one. Change both
    // together, or the full curve no longer spans the face.
    History<float, 240> lifts;
};

Rectangle<float> View::tunnel() const
{
    Rectangle<float> space = inset(area, 24.0f, 0.0f);
    // This column is kept free for the figures. With 852 px left after the margins it takes 0.24 *
    // 852, about 204 px, and the limits keep it readable in a narrow window and modest in a wide
    // one.
    space.removeFromRight(std::clamp(0.24f * space.getWidth(), 141.0f, 210.0f));
    space.removeFromTop(72.0f);
    space.removeFromBottom(51.0f);
    // The height is the smaller of two limits: half the width, and 64% of the free height, so that
    // the lift history finds room below. A space of 648 by 477 px gives min(324, 305) = 305 px.
    return space.withHeight(std::min(0.5f * space.getWidth(), 0.64f * space.getHeight()));
}

Rectangle<float> View::history() const
{
    // The history starts 15 px below the tunnel and ends 38 px above the bottom of the area. In a
    // very low window the difference would turn negative, so the height stops at zero and drawLift
    // then leaves the curve out.
    const float top = tunnel().getBottom() + 15.0f;
    return { tunnel().getX(), top, tunnel().getWidth(), std::max(area.getHeight() - 38.0f - top, 0.0f) };
}

Rectangle<float> View::trace() const
{
    // The 16 px taken from the top keep the curve clear of the heading that paintStill writes into
    // the same box. Grid and curve both use this rectangle, which keeps them aligned.
    Rectangle<float> face = inset(history(), 14.0f, 12.0f);
    face.removeFromTop(16.0f);
    return face;
}

// ---- What the view keeps

Colour colourOf(Picture::Cell cell, FlowView view)
{
    static const Colour whirls[] = { Colour(0xffcf78ba), Colour(0xff6be9de) }, slow { 0xff428782 }, fast { 0xffb8e6e0 };
    // Whirls of 93 or more look alike. The square root below lifts the weak ones: a curl of 23 is
    // a quarter of the range but gets about half of the full colour. The sign picks the hue alone,
    // and zero leaves the ground colour.
    const float curl = std::min(std::abs((float) cell.curl) / 93.0f, 1.0f);
    if (view == FlowView::vorticity)
        return ground.interpolatedWith(whirls[cell.curl < 0 ? 0 : 1], std::sqrt(curl));
    const float speed = std::hypot((float) cell.x, (float) cell.y) / 60.0f;        // of the stream's
    // Up to the stream's own speed the colour goes from the ground to slow, and beyond it from
    // slow to fast. A cell with x = 90 and y = 0 has speed 1.5, so it is fully slow and then 0.85
    // * 0.5 = 0.425 of the way to fast. The end is reached at about 2.2 times the stream.
    return ground.interpolatedWith(slow, std::min(speed, 1.0f))
        .interpolatedWith(fast, std::clamp(0.85f * (speed - 1.0f), 0.0f, 1.0f));
}

void View::update(const Picture& before, const Picture& now)
{
    // A step count that has fallen means the flow began anew, and the old lifts must not be joined
    // to the new ones by a line.
    if (entered || now.steps < before.steps)
        lifts.clear();
    // One value is added for each picture whose step count differs, however many lattice steps lie
    // between, so the curve halts while the flow rests. The test for an empty history gives it a
    // first point even then.
    if (lifts.isEmpty() || now.steps != before.steps)
        lifts.add(now.lift);
    // Colouring the cells is the costly part, so the map is kept as long as nothing it shows has
    // changed. The view and the cylinder are compared as well, because they can change while the
    // step count stands still.
    if (!map.isNull() && now.steps == before.steps && now.settings.view == before.settings.view
        && now.settings.cylinder == before.settings.cylinder)
        return;
    // The image is not cleared first, since the loops below write each of its pixels. Anyone who
    // makes them skip cells must clear it.
    map = juce::Image(juce::Image::RGB, columns, rows, false);
    juce::Image::BitmapData pixels(map, juce::Image::BitmapData::writeOnly);
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
        {
            // The cells lie row after row, and drawVelocities reads them with the same index.
            const Picture::Cell cell = now.cells[(std::size_t) (row * columns + column)];
            pixels.setPixelColour(column, row, colourOf(cell, now.settings.view));
        }
}

// ---- Painting

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, tunnel().getTopLeft(),
                 { .title = "VORTEX TUNNEL", .accent = accent,
                   .subject = "Flow past a circular cylinder  /  Two-dimensional lattice Boltzmann model",
                   .hint = "Drag the cylinder or either probe  /  Click for a gust  /  Right-click reverses it",
                   .inner = 0xff22313e, .outer = 0xff11141e, .edge = accent.withAlpha(0.22f) });
    drawBox(g, history(), 10.0f, Colour(0xff101925));
    const Rectangle<float> heading = inset(history(), 14.0f, 8.0f).removeFromTop(19.0f), face = trace();
    caption(g, "LIFT HISTORY", heading, pale, 10.0f, true);
    caption(g, "C L", heading, ivory, 11.0f, false, Justification::centredRight);
    g.setColour(pale.withAlpha(0.22f));
    // The middle of the face is a lift of zero, as drawLift counts from there upward and downward.
    // The six upright lines that follow cut the width into seven equal parts.
    horizontalLine(g, face.getCentreY(), face.getX(), face.getRight());
    for (float line = 1.0f; line < 7.0f; ++line)
    {
        const float x = face.getX() + line / 7.0f * face.getWidth();
        verticalLine(g, x, face.getY(), face.getBottom());
    }
}

void View::paint(Graphics& g) const
{
    drawTunnel(g);
    drawLift(g);
    drawFigures(g);
}

void View::drawTunnel(Graphics& g) const
{
    Path edge;
    edge.addRoundedRectangle(tunnel(), 11.0f);
    // The saved state takes the rounded clip away again on return, so that drawLift and
    // drawFigures can paint outside the tunnel.
    const Graphics::ScopedSaveState state(g);
    g.reduceClipRegion(edge);
    drawEnlarged(g, map, tunnel());
    drawEnds(g);
    if (picture.settings.vectors)
        drawVelocities(g);
    // The order of drawing is the order of depth: the cylinder covers the map and the arrows, the
    // probes stay visible on top of it, and the flashes come last before the edge.
    drawCylinder(g);
    for (std::size_t probe = 0; probe < std::size(probeNames); ++probe)
        drawProbe(g, probe);
    drawEvents(g);
    g.setColour(accent.withAlpha(0.45f));
    g.strokePath(edge, juce::PathStrokeType(1.0f));
}

// Towards the outlet the air is calmed, so what one sees there is less than the wake.
void View::drawEnds(Graphics& g) const
{
    // The shade begins at column 102 and grows from clear to dense at the right edge. The 102 is a
    // column, so it must be looked at again when the width of the lattice changes.
    const Rectangle<float> outlet = tunnel().withLeft(tunnel().getRelativePoint(102.0f / columns, 0.0f).x);
    g.setGradientFill({ Colour(0x000e1722), outlet.getTopLeft(), Colour(0xb9151e2e), outlet.getTopRight(), false });
    g.fillRect(outlet);
    g.setColour(pale.withAlpha(0.19f));
    verticalLine(g, outlet.getX(), outlet.getY(), outlet.getBottom());
    const Rectangle<float> names = inset(tunnel(), 11.0f, 7.0f).removeFromTop(18.0f);
    caption(g, "INFLOW", names, pale, 9.0f, true);
    caption(g, "OUTLET", names, pale, 9.0f, true, Justification::centredRight);
}

void View::drawVelocities(Graphics& g) const
{
    constexpr float scale = 0.15f, shortest = 2.0f;        // px
    g.setColour(ivory.withAlpha(0.4f));
    // One arrow for 7 rows and 10 columns keeps the field readable. Both loops start inside the
    // edge, so no arrow is centred on the first row or column.
    for (int row = 7; row < rows; row += 7)
        for (int column = 5; column < columns; column += 10)
        {
            const Picture::Cell& cell = picture.cells[(std::size_t) (row * columns + column)];
            // Half the arrow lies on each side of the cell's place. Air at the stream's speed, 60
            // units, gives 0.15 * 60 = 9 px, and arrows of 2 px or less, below some 13 units, are
            // left out because little but the head would show.
            const Point half(0.5f * scale * cell.x, 0.5f * scale * cell.y);
            const Point centre = screen({ (float) column / columns, (float) row / rows });
            if (2.0f * half.getDistanceFromOrigin() > shortest)
                g.drawArrow({ centre - half, centre + half }, 0.8f, 3.0f, 4.0f);
        }
}

void View::drawCylinder(Graphics& g) const
{
    const Rectangle<float> body = Rectangle<float>(2.0f * radius(), 2.0f * radius()).withCentre(cylinder());
    g.setColour(Colour(0xff09131d).withAlpha(0.64f));
    // The dark rim reaches 5 px beyond the body, the same margin within which press() takes hold
    // of the cylinder.
    disc(g, cylinder(), radius() + 5.0f);
    g.setGradientFill({ Colour(0xff729698), body.getTopLeft(), Colour(0xff172230), body.getBottomRight(), false });
    g.fillEllipse(body);
    g.setColour(ivory.withAlpha(0.53f));
    g.drawEllipse(body, 1.4f);
    // A small cylinder would give the inner ring a negative radius, hence the limit at zero.
    ring(g, cylinder(), std::max(radius() - 6.0f, 0.0f), 0.75f);
    g.drawLine({ cylinder().translated(-4.0f, 0.0f), cylinder().translated(4.0f, 0.0f) }, 1.0f);
    g.drawLine({ cylinder().translated(0.0f, -4.0f), cylinder().translated(0.0f, 4.0f) }, 1.0f);
}

void View::drawProbe(Graphics& g, std::size_t probe) const
{
    const Point centre = screen(picture.settings.probes[probe]);
    light(g, centre, probeColours[probe], 3.9f);
    g.setColour(probeColours[probe].withAlpha(0.84f));
    ring(g, centre, 10.0f, 1.35f);
    caption(g, probeNames[probe], { centre.x + 5.0f, centre.y - 20.0f, 24.0f, 24.0f }, ivory, 12.0f, true,
            Justification::centred);
}

void View::drawEvents(Graphics& g) const
{
    eachFlash(Room::card.events, 520.0, [&](const Flash& flash, float age)
    {
        const bool isPink = flash.contact == Contact::flowLiftUp || flash.contact == Contact::flowProbeB;
        g.setColour((isPink ? pink : accent).withAlpha(0.8f * (1.0f - age)));
        // The position counts from the middle of the tunnel, which is 5 units wide and 3 high
        // here: x = 1.25 becomes 1.25 / 5 + 0.5 = 0.75 of the width. As the age goes from 0 to 1
        // the ring widens from 11 to 30 px and fades out.
        ring(g, screen({ flash.position.x / 5.0f + 0.5f, flash.position.y / 3.0f + 0.5f }), 11.0f + 19.0f * age, 1.45f);
    });
}

void View::drawLift(Graphics& g) const
{
    constexpr float most = 1.8f;
    const Rectangle<float> face = trace();
    Path line;
    for (std::size_t i = 0; i < lifts.size(); ++i)
    {
        // Age is counted back from the newest value, which sits at the right edge. A short history
        // therefore grows leftward: with 60 values the oldest has age 59 / 239 and stands at about
        // 0.75 of the width.
        const float age = (float) (lifts.size() - 1 - i) / 239.0f;
        // Lifts beyond 1.8 either way are held at the edge of the face. A lift of 0.9 lands at 0.5
        // - 0.25 = 0.25 of the height from the top, so positive lift points up.
        const Point point = face.getRelativePoint(1.0f - age, 0.5f - 0.5f * std::clamp(lifts[i] / most, -1.0f, 1.0f));
        i == 0 ? line.startNewSubPath(point) : line.lineTo(point);
    }
    if (!face.isEmpty())
        luminousPath(g, line, accent);
}

void View::drawFigures(Graphics& g) const
{
    // The names bind to the members of Picture by position, so a change of their order or number
    // has to be repeated here. A Strouhal number of zero stands for no result yet and shows as a
    // word. The advective time is the way of the stream in diameters: at 0.1 cells a step, 2000
    // steps past 20 cells make 10.
    const auto& [settings, cells, curls, lift, drag, strouhal, steps] = picture;
    const Readout readouts[] = {
        { "REYNOLDS", fixed(settings.reynolds, 1), accent },
        { "STROUHAL", strouhal > 0.0f ? fixed(strouhal, 3) : String("Measuring"), ivory },
        { "DRAG C D", fixed(drag, 3), ivory },
        { "LIFT C L", fixed(lift, 3), lift >= 0.0f ? accent : pink },
        { "CURL A  /  B", fixed(curls[0], 2) + "  /  " + fixed(curls[1], 2), pink },
        { "ADVECTIVE TIME", fixed((double) steps * streamSpeed / settings.cylinder.diameter, 1), pale },
    };
    const float left = tunnel().getRight() + 17.0f;
    drawReadouts(g, { left, tunnel().getY(), std::max(area.getWidth() - 24.0f - left, 0.0f),
                      std::max(area.getHeight() - 24.0f - tunnel().getY(), 0.0f) }, 43.0f, readouts, 16.5f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    // The row number decides the test below: 0 and 1 are the probes, 2 is the cylinder. Since the
    // probes come first, one that lies on the cylinder can still be picked up.
    constexpr const char* ids[][2] = { { "flowProbeAX", "flowProbeAY" }, { "flowProbeBX", "flowProbeBY" },
                                       { "flowX", "flowY" } };
    const Point mouse = event.position;
    // The face is copied into the function because the grip goes on calling it after press() has
    // returned.
    const auto placeUnder = [face = tunnel()](Point point)
    {
        const Point share = shareOf(face, point);
        return Vec { share.x, share.y };
    };
    if (!tunnel().contains(mouse))
        return {};
    const bool isOnCylinder = mouse.getDistanceFrom(cylinder()) <= radius() + 5.0f;
    const auto isOnProbe = [&](std::size_t probe)
    {
        // The reach of 14 px is a little more than the drawn ring of 10 px, which makes the probe
        // easier to catch.
        return mouse.getDistanceFrom(screen(picture.settings.probes[probe])) <= 14.0f;
    };
    if (event.mods.isLeftButtonDown())
        for (std::size_t i = 0; i < std::size(ids); ++i)
            if (i < 2 ? isOnProbe(i) : isOnCylinder)
                return Grip { .x = ids[i][0], .y = ids[i][1], .valueAt = placeUnder, .jumps = true };
    // A left click on a probe has already returned its grip, but a right click there still sends a
    // gust. A press on the cylinder never does, whatever the button.
    if (!isOnCylinder)
        post(event.mods.isRightButtonDown() ? gustUp : gustDown, placeUnder(mouse));
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, layout, makeRoomView<View> };
    return page;
}
} // namespace kelmo::vortex
