// The Earth and the Moon at rest, the five places that rest with them, and the way of the probe between them.
#include "rooms/ThreeBody.h"

#include "editor/rooms/RoomPage.h"

#include <algorithm>

namespace kelmo::threeBody
{
namespace
{
using namespace hues;

// ---- Controls

constexpr ControlRow controls[] = {
    choice("probePreset", "Initial orbit"),
    fader("probeSpeed", "Model speed"),
    fader("probeKick", "Initial velocity offset")
        .help("Change the preset's initial Y velocity and start the probe again."),
    fader("probeSection", "Section height")
        .help("The probe plays a different note when it crosses this line in either direction."),
};
constexpr LayoutRow rows[] = {
    { 45, { "probePreset" } },        { 7 },
    { 36, { "probeSpeed" } },
    { 36, { "probeKick" } },
    { 36, { "probeSection" } },       { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

constexpr float throwSpeed = 2.3f;             // units of speed for a unit of the mouse's way
// A throw longer than 3.5 / 2.3, about 1.52 units, reaches this limit; beyond it just the
// direction still counts.
constexpr float fastestThrow = 3.5f;

class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    // The section line is the one part of paintStill that follows a setting, so its height stands
    // for the whole still layer.
    float stillDependsOn() const override { return picture.settings.section; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag from a launch position to choose the probe's initial velocity. The section and impacts play separate "
               "events.";
    }

private:
    struct Throw                               // in the probe's units
    {
        Vec from;
        Vec to;
    };
    // Two steps: toMap takes the probe's units to the room's map, and RoomMap takes the map to
    // pixels of the present area. placeUnder runs the same way backwards, so a drag starts where
    // it is drawn.
    Point screen(double x, double y) const { return RoomMap(area).toScreen(toMap(x, y)); }
    Vec placeUnder(Point mouse) const { return fromMap(RoomMap(area).toWorld(mouse)); }
    void drawLines(Graphics&) const;
    void drawSection(Graphics&) const;
    void drawBodies(Graphics&) const;
    void drawTrail(Graphics&) const;
    void drawThrow(Graphics&) const;

    // Points are kept on the map and not in pixels, so the trail still fits after the area changes
    // size; drawTrail converts them anew at each paint.
    History<Vec, 960> trail;                   // on the room's map
    // Holds a value while a drag is under way: press fills it, the grip's ended empties it, and
    // drawThrow draws nothing without it.
    std::optional<Throw> aim;
};

void View::update(const Picture& before, const Picture& now)
{
    // A new launch, or a step count that has dropped, means that the probe began again. Without
    // clearing, a straight line would join the old path to the new start.
    if (now.state.launches != before.state.launches || now.state.steps < before.state.steps)
        trail.clear();
    // An unchanged step count adds nothing, so a halted probe does not fill the trail with one
    // repeated point. An empty trail takes the point anyway, which records the start after a
    // clear.
    if (trail.isEmpty() || now.state.steps != before.state.steps)
        trail.add(toMap(now.state.probe.x, now.state.probe.y));
}

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, area.getCentre(),
              { .title = "Three-Body Lab", .accent = teal, .subject = "ROTATING EARTH-MOON FRAME",
                .hint = "Drag to launch   /   Section crossings play notes",
                .inner = 0xff152a42, .outer = 0xff090e19, .edge = teal.withAlpha(0.23f) });

    g.reduceClipRegion(RoomMap(area).frame().getSmallestIntegerContainer());
    drawLines(g);
    drawSection(g);
    drawBodies(g);
}

void View::drawLines(Graphics& g) const
{
    const RoomMap map(area);
    const Rectangle<float> frame = map.frame();
    constexpr float spacing = 0.65f;
    g.setColour(teal.withAlpha(0.09f));
    for (int line = 0; line < 10; ++line)
        horizontalLine(g, map.toScreen({ 0.0f, spacing * (float) line - 3.0f }).y, frame.getX(), frame.getRight());
    for (int line = 0; line < 16; ++line)
        verticalLine(g, map.toScreen({ spacing * (float) line - 5.0f, 0.0f }).x, frame.getY(), frame.getBottom());
}

void View::drawSection(Graphics& g) const
{
    const Rectangle<float> frame = RoomMap(area).frame();
    const float y = screen(0.0, picture.settings.section).y;
    constexpr float dashes[] = { 5.0f, 6.0f };
    g.setColour(gold.withAlpha(0.5f));
    g.drawDashedLine({ frame.getX(), y, frame.getRight(), y }, dashes, 2, 1.0f);
    caption(g, "Section", { frame.getX() + 9.0f, y - 20.0f, 66.0f, 17.0f }, gold, 11.5f, true);
}

void View::drawBodies(Graphics& g) const
{
    int number = 0;
    // The labels L1, L2 and on come from the order of lagrangePoints, so a change of order there
    // would rename the places.
    for (const Vec place : lagrangePoints)
    {
        const Point centre = screen(place.x, place.y);
        g.setColour(lavender.withAlpha(0.45f));
        ring(g, centre, 4.2f, 0.9f);
        label(g, "L" + String(++number), centre.translated(0.0f, -15.0f), lavender, 11.0f);
    }
    const struct { const Body& body; const char* name; Colour colour; float radius; } bodies[] = {
        { earth, "Earth", Colour(0xff67b9ff), 15.0f }, { moon, "Moon", Colour(0xffd2c8b5), 8.0f }
    };
    for (const auto& [body, name, colour, radius] : bodies)
    {
        const Point centre = screen(body.x, 0.0);
        light(g, centre, colour, radius);
        label(g, name, centre.translated(0.0f, radius + 12.5f), pale, 12.0f);
    }
}

void View::paint(Graphics& g) const
{
    const Motion& probe = picture.state.probe;
    drawNote(g, area, "Jacobi  " + String(jacobi(probe), 5), gold);

    g.reduceClipRegion(RoomMap(area).frame().getSmallestIntegerContainer());
    drawTrail(g);
    light(g, screen(probe.x, probe.y), picture.state.running ? gold : Colour(0xffef9075), 3.1f);
    drawFlashes(g);
    drawThrow(g);
}

void View::drawTrail(Graphics& g) const
{
    const RoomMap map(area);
    Path path;
    for (std::size_t i = 0; i < trail.size(); ++i)
        i == 0 ? path.startNewSubPath(map.toScreen(trail[i])) : path.lineTo(map.toScreen(trail[i]));
    luminousPath(g, path, teal);
}

void View::drawThrow(Graphics& g) const
{
    if (!aim)
        return;
    const Point from = screen(aim->from.x, aim->from.y), to = screen(aim->to.x, aim->to.y);
    g.setColour(gold);
    g.drawArrow({ from, to }, 1.4f, 8.0f, 11.0f);
    ring(g, from, 6.0f, 1.1f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (!event.mods.isLeftButtonDown() || !RoomMap(area).frame().contains(event.position))
        return {};
    const Vec from = placeUnder(event.position);
    // Start and end are the same at first, so a click without a drag launches the probe from that
    // place with zero velocity.
    aim = { from, from };
    return Grip {
        .moved = [this](Point mouse) { aim->to = placeUnder(mouse); },
        .released = [this](Point mouse)
        {
            // This reads aim, so it has to run before ended resets it.
            const Vec velocity = (placeUnder(mouse) - aim->from) * throwSpeed;
            // The divisor is at least 1, so throws below the limit keep their speed. A drag of 2
            // units gives a speed of 4.6, an excess of 1.314, and so a launch at 3.5 in the same
            // direction.
            const float excess = std::max(length(velocity) / fastestThrow, 1.0f);
            post(ActionKind::launchThreeBody, aim->from, velocity * (1.0f / excess));
        },
        .ended = [this] { aim.reset(); },
        .aims = true,
    };
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::threeBody
