// The journey as the station draws it, with time upwards; beside it what both clocks show, and how the ship's own ticks.
#include "rooms/Relativity.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::relativity
{
namespace
{
using namespace hues;

// ---- Controls

constexpr ControlRow controls[] = {
    fader("relativitySpeed", "Cruise speed (v/c)")
        .help("Change the speed of both legs. Drag the turnaround marker to preview a different flight."),
    fader("relativityLeg", "Station seconds / leg")
        .help("Duration of one leg in the station frame. The ship switches direction at this time."),
    fader("relativityGap", "Mirror gap (light-s)")
        .help("Set the transverse gap in both identical light clocks. A tick is one photon round trip."),
    fader("relativityRate", "Presentation speed")
        .help("Speed up or slow down the illustration without changing the model's clock ratios."),
    button("relativityStart", "Start flight").gesture(mainGesture)
        .help("Launch both clocks together from the station. A MIDI note also starts a flight."),
    toggle("relativityLoop", "Repeat flight").help("Start a new comparison after the reunion."),
};
// An entry with a number and no ids, such as { 6 }, stands between groups of controls. The order
// here is the order of the page and need not match that of the table above.
constexpr LayoutRow rows[] = {
    { 36, { "relativitySpeed" } },
    { 36, { "relativityLeg" } },
    { 36, { "relativityGap" } },
    { 36, { "relativityRate" } },
    { 27, { "relativityStart" } },    { 6 },
    { 27, { "relativityLoop" } },     { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

constexpr float reach = 18.0f;                 // px around a marker that the mouse may press

// All positions derive from area by way of diagram() and event(), so the drawing and the mouse
// agree about where a marker is.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    // The still picture writes times and distances beside its grid, and these grow with the leg.
    // Speed and gap do not show in it, so dragging the turnaround leaves it as it is.
    float stillDependsOn() const override { return settings().leg; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Click the departure marker to synchronize both clocks. Drag the turnaround horizontally to set the cruise "
               "speed.";
    }

private:
    const Settings& settings() const { return picture.settings; }
    double now() const { return picture.state.time; }

    // The diagram. Light runs at 45 degrees, so a second is as long as a light-second.
    Rectangle<float> diagram() const
    {
        // Both sizes stop at zero when the window is too small, and press() relies on that to
        // recognise a diagram without extent.
        return { 33.0f, 104.0f, std::max(0.59f * area.getWidth() - 42.0f, 0.0f),
                 std::max(area.getHeight() - 152.0f, 0.0f) };
    }
    float second() const                       // in px
    {
        // The smaller scale wins, so that 1.78 legs fit across and 2.16 legs fit upwards. A
        // diagram of 356 by 540 px gives min(200, 250) = 200 px per leg, which for a leg of 10 s
        // makes 20 px per second. The leg must be above zero.
        return std::min(diagram().getWidth() / 1.78f, diagram().getHeight() / 2.16f) / settings().leg;
    }
    Point event(double x, double time) const
    {
        // Place and time share one scale, which is what keeps light at 45 degrees. Screen y grows
        // downwards, so time is subtracted. At 20 px per second, event(3, 5) lies 60 px right of
        // the departure and 100 px above it.
        return diagram().getBottomLeft().translated(28.0f + second() * (float) x, -13.0f - second() * (float) time);
    }
    Point turnaround() const { return event(distance(settings(), settings().leg), settings().leg); }

    Rectangle<float> readings() const;
    Rectangle<float> lightClock() const;

    void drawCoordinates(Graphics&) const;
    void drawCones(Graphics&) const;
    void drawJourney(Graphics&) const;
    void drawSignals(Graphics&) const;
    void drawPresent(Graphics&) const;
    void drawMarkers(Graphics&) const;
    void drawReadings(Graphics&) const;
    void drawLightClock(Graphics&) const;
    const char* phase() const;
};

Rectangle<float> View::readings() const
{
    // The column starts just right of the diagram, which ends near 0.59 of the width. Its height
    // stays below half the diagram's, which leaves the light clock its room underneath.
    const float left = 0.6f * area.getWidth() + 4.0f;
    return { left, 104.0f, std::max(area.getWidth() - 23.0f - left, 0.0f),
             std::min(0.49f * diagram().getHeight(), 157.0f) };
}

Rectangle<float> View::lightClock() const      // with its title
{
    // The light clock takes what the readings leave, down to the lower edge of the diagram, and
    // gets height zero if nothing is left.
    const float top = readings().getBottom() + 10.0f;
    return readings().withY(top).withHeight(std::max(diagram().getBottom() - top, 0.0f));
}

void drawLine(Graphics& g, std::initializer_list<Point> points, Colour colour)
{
    Path path;
    // The first point is recognised by its address, so the loop variable has to stay a reference.
    // A copy would have another address and no subpath would be started.
    for (const Point& point : points)
        &point == points.begin() ? path.startNewSubPath(point) : path.lineTo(point);
    luminousPath(g, path, colour);
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, area.getCentre().translated(0.0f, -22.0f),
              { .title = "Relativity Clocks", .accent = lavender, .subject = "SPECIAL RELATIVITY",
                .hint = "Drag the turnaround to change cruise speed",
                .inner = 0xff232c46, .outer = 0xff0e1320, .edge = lavender.withAlpha(0.24f) });
    drawNote(g, area, "Ideal instantaneous turn", pale, false);

    Rectangle<float> names = diagram().withY(diagram().getY() - 24.0f).withHeight(18.0f);
    // removeFromLeft cuts the strip down, so the three captions depend on their order, and the
    // second share is taken from what remains. Of 200 px the title gets 92, Station 48.6 and Ship
    // the last 59.4.
    caption(g, "STATION SPACETIME", names.removeFromLeft(0.46f * names.getWidth()), lavender, 11.0f, true);
    caption(g, "Station", names.removeFromLeft(0.45f * names.getWidth()), teal, 10.5f, false);
    caption(g, "Ship", names, gold, 10.5f, false);

    drawBox(g, readings(), 8.0f, Colour(0xff161d30), lavender.withAlpha(0.19f));
    // The title takes 21 px off the top and the box gets the rest. drawLightClock() trims the same
    // 21 px, so the two figures have to change together.
    Rectangle<float> clock = lightClock();
    caption(g, "TRANSVERSE SHIP CLOCK", clock.removeFromTop(21.0f), lavender, 10.5f, true);
    drawBox(g, clock, 8.0f, Colour(0xff171f31), lavender.withAlpha(0.14f));
    // This box is filled with an opaque colour, so the grid and the cones have to follow it.
    drawBox(g, diagram(), 8.0f, Colour(0xff131b2d), lavender.withAlpha(0.16f));
    drawCoordinates(g);
    drawCones(g);
}

void View::drawCoordinates(Graphics& g) const
{
    const Rectangle<float> face = diagram();
    // Right-aligned labels end just before the station's line, which stands 28 px inside the
    // diagram. Each is 16 px high and centred on its grid line.
    const auto mark = [&](const String& text, int y)
    {
        caption(g, text, { face.getX() - 4.0f, (float) y - 8.0f, 23.0f, 16.0f }, pale, 9.8f, false,
                Justification::centredRight);
    };
    // Nine lines divide the flight into eighths. With the reunion at 20 s they are 2.5 s apart,
    // the even ones read 0.0, 5.0, 10.0, 15.0 and 20.0, and the one at 17.5 s carries the name of
    // the axis instead of a number.
    for (int line = 0; line <= 8; ++line)
    {
        const double time = line * settings().reunion() / 8.0;
        const int y = juce::roundToInt(event(0.0, time).y);
        g.setColour(lavender.withAlpha(0.09f));
        g.drawHorizontalLine(y, face.getX(), face.getRight());
        if (line % 2 == 0)
            mark(String(time, 1), y);
        else if (line == 7)
            mark("t (s)", y);
    }

    // The strip under the line of time zero, which event() keeps 13 px above the lower edge. The
    // axis name takes its right end first, so that the check below can keep the numbers out of it.
    Rectangle<float> names = face.withTop(event(0.0, 0.0).y + 1.0f).withTrimmedRight(8.0f);
    caption(g, "x (light-s)", names.removeFromRight(48.0f), pale, 9.5f, false, Justification::centredRight);
    for (int line = 1; line <= 5; ++line)
    {
        // For a leg of 10 s the columns stand at 3.2, 6.4, 9.6, 12.8 and 16.0 light-seconds.
        const double x = 0.32 * line * settings().leg;
        const int column = juce::roundToInt(event(x, 0.0).x);
        // In a small diagram the fixed 28 px on the left push the last columns over the edge.
        // Columns run to the right, so none after this one would fit either.
        if ((float) column > face.getRight() - 5.0f)
            break;
        g.setColour(lavender.withAlpha(0.1f));
        g.drawVerticalLine(column, face.getY() + 3.0f, names.getY());
        const Rectangle<float> place(names.withX((float) column - 17.0f).withWidth(34.0f));
        // A number that would touch the axis name is left out, while its line stays.
        if (place.getRight() < names.getRight())
            caption(g, String(x, 1), place, pale, 9.5f, false, Justification::centred);
    }
}

// How far light comes that leaves with the ship, and the light that meets it at its return.
void View::drawCones(Graphics& g) const
{
    // The dashes run as far sideways as the whole flight lasts, which can be wider than the
    // diagram, so they are clipped. The saved state lifts the clip again on return.
    const Graphics::ScopedSaveState clip(g);
    g.reduceClipRegion(diagram().toNearestInt());
    const double end = settings().reunion();
    g.setColour(lavender.withAlpha(0.26f));
    drawDashes(g, event(0.0, 0.0), event(end, end));
    // Light that arrives at the reunion, traced back to time zero. For a reunion at 20 s it
    // crosses the other line at 10 light-seconds and 10 s, and a ship slower than light turns to
    // the left of that crossing.
    drawDashes(g, event(0.0, end), event(end, 0.0));
}

// ---- What moves

void View::paint(Graphics& g) const
{
    drawBadge(g, area, phase(), teal);
    drawReading(g, area, "v/c  " + String(settings().speed, 3), gold);
    {
        // The clip ends with this block, so the rings and captions of the markers may reach beyond
        // the diagram.
        const Graphics::ScopedSaveState clip(g);
        g.reduceClipRegion(diagram().toNearestInt());
        drawJourney(g);
        drawSignals(g);
        drawPresent(g);
    }
    drawMarkers(g);
    drawReadings(g);
    drawLightClock(g);
}

const char* View::phase() const
{
    // This comes first because a finished flight may no longer be running and would otherwise read
    // as waiting at the station. The small tolerance accepts a time that falls short by rounding.
    if (now() >= settings().reunion() - 1.0e-9)
        return "REUNITED";
    if (!picture.state.running)
        return "AT THE STATION";
    return now() <= settings().leg ? "OUTBOUND" : "RETURN LEG";
}

void View::drawJourney(Graphics& g) const
{
    const Point departure = event(0.0, 0.0), reunion = event(0.0, settings().reunion());
    drawLine(g, { departure, reunion }, teal);
    drawLine(g, { departure, turnaround(), reunion }, gold);
}

// The ship's last ticks on their way home.
void View::drawSignals(Graphics& g) const
{
    const double period = shipPeriod(settings()), ahead = picture.state.ahead[shipClock];
    // Ticks are numbered with the part of a tick that the clock was ahead at departure. With a
    // period of 2 s, 0.25 ahead and 7 s gone, 7 / 2 + 0.25 = 3.75, so the latest tick is 3.
    const int latest = (int) (now() / period + ahead);
    // At most six ticks are shown. Starting above ahead makes every sending time positive, so no
    // signal is drawn from before the departure.
    for (int tick = std::max({ latest - 5, 1, (int) ahead + 1 }); tick <= latest; ++tick)
    {
        // Tick 3 of that example was sent at (3 - 0.25) * 2 = 5.5 s. In these units the distance
        // to the station is also the light's travel time in seconds.
        const double sent = (tick - ahead) * period, way = distance(settings(), sent);
        // The clamp stops the light at the station. Sent 3 light-seconds away at 5.5 s, by 7 s it
        // has come 1.5 and is drawn at 1.5 light-seconds.
        const double done = std::clamp(now() - sent, 0.0, way);
        const double sinceArrival = std::max(now() - arrival(settings(), sent), 0.0);
        const Point front = event(way - done, sent + done);
        // After arrival a signal fades from 0.83 to 0.12 in just under 1.9 s, and stays that faint
        // until newer ticks push it out.
        g.setColour(lavender.withAlpha((float) std::clamp(0.83 - 0.38 * sinceArrival, 0.12, 0.83)));
        g.drawLine({ event(way, sent), front }, 1.4f);
        disc(g, front, 2.85f);
    }
}

void View::drawPresent(Graphics& g) const
{
    const Point station = event(0.0, now());
    g.setColour(teal.withAlpha(0.24f));
    // A level line joins events that are simultaneous for the station, so the ship's light is
    // drawn at the same height.
    drawDashes(g, station, { diagram().getRight(), station.y });
    light(g, station, teal, 4.1f);
    light(g, event(distance(settings(), now()), now()), gold, 4.0f);
}

void View::drawMarkers(Graphics& g) const
{
    const Point turn = turnaround(), reunion = event(0.0, settings().reunion());
    g.setColour(gold.withAlpha(0.79f));
    // The ring is smaller than the area that takes the mouse, which press() measures with reach.
    ring(g, turn, 7.0f, 1.4f);
    g.setColour(lavender.withAlpha(0.71f));
    ring(g, event(0.0, 0.0), 7.0f, 1.4f);
    caption(g, "Turnaround", { turn.x + 12.0f, turn.y - 11.5f, 88.0f, 17.0f }, gold, 10.2f, false);
    caption(g, "Reunion", { reunion.x + 11.0f, reunion.y - 8.0f, 75.0f, 15.0f }, teal, 10.2f, false);
}

void View::drawReadings(Graphics& g) const
{
    const double shipTime = properTime(settings(), now());
    // Away comes first and back second, in the order of the label. The two factors are reciprocals
    // in special relativity: at 0.6 of light speed they are 0.5 and 2.
    const String rates = String(doppler(settings(), false), 2) + "x / " + String(doppler(settings(), true), 2) + "x";
    const Readout lines[] = {
        { "Station clock", String(now(), 2) + " s", teal },
        { "Ship proper time", String(shipTime, 2) + " s", gold },
        { "Clock difference", String(now() - shipTime, 2) + " s", ivory },
        { "Lorentz factor", String(lorentzFactor(settings()), 3), ivory },
        { "Radio rate away / back", rates, lavender },
    };
    drawMeters(g, inset(readings(), 10.0f, 7.0f), lines, lavender.withAlpha(0.11f));
}

// The ship moves on while its light runs between the mirrors: the longer way takes the light longer.
void View::drawLightClock(Graphics& g) const
{
    Rectangle<float> panel = inset(lightClock().withTrimmedTop(21.0f), 17.0f, 13.0f);
    const Rectangle<float> names = panel.removeFromBottom(16.0f);
    caption(g, "One inertial leg", names, pale, 10.2f, false);
    caption(g, String(settings().gap, 2) + " light-s gap", names, gold, 10.2f, false, Justification::centredRight);

    // While light crosses a gap of 1, the ship moves by the Lorentz factor times its speed. At 0.6
    // that is 1.25 * 0.6 = 0.75, and the slanted way is sqrt(1 + 0.75 * 0.75) = 1.25, the Lorentz
    // factor itself.
    const auto drift = (float) (lorentzFactor(settings()) * settings().speed);     // for a way across of 1
    // The zigzag is two drifts wide, with 0.55 of a gap to spare. At a drift of 0.75, a panel 205
    // px wide and 200 px high gives min(100, 118) = 100 px. The gap setting itself changes the
    // caption, not this drawing.
    const float gap = std::min(panel.getWidth() / (2.0f * drift + 0.55f), 0.59f * panel.getHeight());
    const float upper = panel.getCentreY() - 0.5f * gap, lower = panel.getCentreY() + 0.5f * gap;
    g.setColour(gold.withAlpha(0.28f));
    for (const float mirror : { upper, lower })
        g.drawLine(panel.getX(), mirror, panel.getRight(), mirror, 1.4f);

    // On the return leg the zigzag is mirrored and runs from right to left. The exact moment of
    // the turn still counts as outbound, as it does in phase().
    const float middle = panel.getCentreX(), lean = now() > settings().leg ? -drift * gap : drift * gap;
    const Point start(middle - lean, lower), top(middle, upper), end(middle + lean, lower);
    drawLine(g, { start, top, end }, gold);
    const double ticks = shipTicks(settings(), picture.state);
    // The fraction of the tick is stretched to 0..2: below 1 the light rises, from 1 on it falls.
    // At 3.75 ticks the share is 1.5, halfway down the second slope.
    const auto share = 2.0f * (float) (ticks - std::floor(ticks));
    light(g, share < 1.0f ? start + (top - start) * share : top + (end - top) * (share - 1.0f), lavender, 4.1f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& press)
{
    // An empty diagram has a scale of zero, and the grip below would divide by it.
    if (!press.mods.isLeftButtonDown() || diagram().isEmpty())
        return {};
    const Point departure = event(0.0, 0.0), turn = turnaround();
    // The turnaround is tested first, so a slow flight whose two markers lie close together can
    // still be dragged.
    if (press.position.getDistanceFrom(turn) > reach)
    {
        if (press.position.getDistanceFrom(departure) <= reach)
            post(mainGesture);
        return {};
    }
    // The offset between mouse and marker is kept, so the speed does not jump when the drag
    // begins. With 200 px for light speed and the marker 120 px out, the speed is 0.6. Moving the
    // mouse 20 px to the right from wherever it took hold gives 140 / 200 = 0.7.
    const float light = departure.x + press.position.x - turn.x, fastest = second() * settings().leg;
    return Grip {
        .x = "relativitySpeed",
        .valueAt = [light, fastest](Point mouse) { return Vec { (mouse.x - light) / fastest, 0.0f }; },
    };
}
} // namespace

const RoomPage& Room::page()
{
    // The page is static because the caller gets a reference to it.
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::relativity
