// Two glowing paths through the attractor, and the plane whose crossings sound.
#include "rooms/Lorenz.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::lorenz
{
namespace
{
using namespace hues;

// ---- Controls

constexpr ControlRow controls[] = {
    fader("lorenzSigma", "Sigma"),
    fader("lorenzRho", "Rho"),
    fader("lorenzBeta", "Beta"),
    fader("lorenzSeparation", "Initial offset")
        .help("Change trajectory B's initial X position relative to A. This restarts both trajectories."),
    fader("lorenzSection", "Section height")
        .help("Choose the Z plane. Only crossings from below to above play a note."),
    fader("lorenzSpeed", "Model speed"),
    fader("lorenzRotation", "View rotation").help("Rotate the phase-space view around its Z axis."),
    toggle("lorenzSecond", "Trajectory B").help("Show trajectory B and enable its crossings."),
};
// The names must match those in the controls above. Rows with only a height are gaps.
constexpr LayoutRow rows[] = {
    { 36, { "lorenzSigma" } },
    { 36, { "lorenzRho" } },
    { 36, { "lorenzBeta" } },
    { 36, { "lorenzSeparation" } },
    { 36, { "lorenzSection" } },
    { 36, { "lorenzSpeed" } },
    { 36, { "lorenzRotation" } },     { 5 },
    { 27, { "lorenzSecond" } },       { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    // The section height is the one setting that changes the still layer. The rotation is left out
    // because the only projected point there lies on the Z axis.
    float stillDependsOn() const override { return picture.settings.section; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag to rotate the projection. A note plays when a trajectory crosses the horizontal section upward in "
               "Z.";
    }

private:
    // Both positions are kept even while trajectory B is hidden, so its whole trail is there as
    // soon as it is switched on.
    struct Moment
    {
        Position a;
        Position b;
    };
    // The trail holds model positions and is projected anew at each painting, so a rotation turns
    // the whole path and not just its newest part.
    Point screen(const Position& position) const
    {
        return RoomMap(area).toScreen(project(position, picture.settings.rotation));
    }
    // The member pointer chooses trajectory a or b, so one function draws both from the same
    // history.
    void drawTrail(Graphics&, Position Moment::* path, Colour) const;

    History<Moment, 900> trail;
};

void View::update(const Picture& before, const Picture& now)
{
    // A new generation or a falling step count means that the model has restarted. Without
    // clearing, a straight line would join the old path to the new start.
    if (now.state.generation != before.state.generation || now.state.steps < before.state.steps)
        trail.clear();
    // An unchanged step count adds no copy, so the trail's length follows the model and not the
    // rate of pictures. An empty trail takes the position at once.
    if (trail.isEmpty() || now.state.steps != before.state.steps)
        trail.add({ now.state.a, now.state.b });
}

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, area.getCentre(),
              { .title = "Lorenz Attractor", .accent = lavender, .subject = "DETERMINISTIC CHAOS",
                .hint = "Drag to rotate   /   Upward crossings play notes",
                .inner = 0xff202343, .outer = 0xff0b1020, .edge = lavender.withAlpha(0.26f) });

    const RoomMap map(area);
    const Rectangle<float> frame = map.frame();
    g.setColour(lavender.withAlpha(0.12f));
    for (int line = -4; line <= 4; ++line)
        verticalLine(g, map.toScreen({ (float) line, 0.0f }).x, frame.getY(), frame.getBottom());
    for (int line = -2; line <= 2; ++line)
        horizontalLine(g, map.toScreen({ 0.0f, (float) line }).y, frame.getX(), frame.getRight());

    // A point on the Z axis stays in place when the view turns around that axis, so this height
    // holds for every rotation.
    const float section = screen({ 0.0, 0.0, picture.settings.section }).y;
    g.setColour(gold.withAlpha(0.64f));
    drawDashes(g, { frame.getX(), section }, { frame.getRight(), section });
    caption(g, "z = " + String(picture.settings.section, 1), { frame.getRight() - 62.0f, section - 21.0f, 62.0f, 18.0f },
            gold, 11.0f, true, Justification::centredRight);
}

void View::paint(Graphics& g) const
{
    const auto& [a, b, steps, generation] = picture.state;
    const Graphics::ScopedSaveState clip(g);
    g.excludeClipRegion({ 0, 0, 240, 74 });    // where the title stands
    drawTrail(g, &Moment::a, teal);
    light(g, screen(a), teal, 4.0f);
    if (picture.settings.second)
    {
        drawTrail(g, &Moment::b, lavender);
        light(g, screen(b), lavender, 4.0f);
        // The straight distance between the two positions in model units, which shows how the
        // paths diverge from their initial offset.
        drawNote(g, area, "Separation  " + String(std::hypot(a.x - b.x, a.y - b.y, a.z - b.z), 4), lavender);
    }
    drawFlashes(g);
}

// In six pieces, each brighter than the one before.
void View::drawTrail(Graphics& g, Position Moment::* path, Colour colour) const
{
    constexpr std::size_t pieces = 6;
    for (std::size_t piece = 0; piece < pieces; ++piece)
    {
        // Integer division shares out the moments without gaps or overlap: 900 give 150 to each
        // piece. A short trail leaves some pieces empty, which are skipped: with 4 moments, pieces
        // 0 and 3 hold none.
        const std::size_t first = piece * trail.size() / pieces, end = (piece + 1) * trail.size() / pieces;
        if (first == end)
            continue;
        Path line;
        // Starts from the last point of the piece before, as otherwise a gap would show at each
        // change of brightness. The very first piece has no such point and starts from its own.
        line.startNewSubPath(screen(trail[first == 0 ? 0 : first - 1].*path));
        for (std::size_t i = first; i < end; ++i)
            line.lineTo(screen(trail[i].*path));
        // Runs from 0.13 for the first piece to 0.85 for the last. The wide stroke takes 13 % of
        // it as a faint glow under the thin line.
        const float brightness = 0.13f + 0.144f * (float) piece;
        g.setColour(colour.withAlpha(0.13f * brightness));
        g.strokePath(line, juce::PathStrokeType(5.0f));
        g.setColour(colour.withAlpha(brightness));
        g.strokePath(line, juce::PathStrokeType(1.25f));
    }
}

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (!event.mods.isLeftButtonDown())
        return {};
    // The mouse position and the angle are kept from the press, so each move is reckoned from the
    // start and rounding doesn't add up along the drag.
    const auto rotationAt = [from = event.position.x, start = value("lorenzRotation")](Point mouse) -> std::optional<Vec>
    {
        // Each whole pixel turns the view by 0.7 degrees, and the remainder wraps the result to
        // between -180 and 180. From 170, a drag of 20 px to the right reaches 184, which becomes
        // -176.
        return Vec { std::remainder(start + 0.7f * std::round(mouse.x - from), 360.0f), 0.0f };
    };
    return Grip { .x = "lorenzRotation", .valueAt = rotationAt };
}
} // namespace

const RoomPage& Room::page()
{
    // The members are given by position: controls, rows, then the view's maker. This room has no
    // tabs.
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::lorenz
