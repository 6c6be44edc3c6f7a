// The body as it tumbles around its fixed momentum, the light gate on its ring, and its momentum as the body feels it.
#include "rooms/Rotor.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::rotor
{
namespace
{
using namespace hues;

// ---- Controls

constexpr ControlRow controls[] = {
    choice("rotorAxis", "Release axis")
        .help("Choose the smallest, intermediate or largest principal moment axis for the next release."),
    fader("rotorSpin", "Initial spin (Hz)")
        .help("Set the magnitude of angular velocity at launch. MIDI velocity scales the rate."),
    fader("rotorTilt", "Tilt (deg)")
        .help("Tilt the starting angular velocity away from the selected principal axis. At zero the exact axis solution "
              "can continue indefinitely."),
    fader("rotorHeading", "Tilt azimuth")
        .help("Rotate the perturbation around the starting spin axis. Drag on the rotor to set both tilt and azimuth."),
    fader("rotorMiddle", "I2 / I1")
        .help("Set the intermediate moment relative to the minimum moment for the next release."),
    fader("rotorGap", "I3 - I2")
        .help("Set the gap from the intermediate to largest moment in units of the minimum moment. The allowable range "
              "preserves a physical inertia tensor."),
    fader("rotorGate", "Gate azimuth")
        .help("Turn the optical gate around the conserved angular-momentum vector. Drag the cyan handle on the ring to "
              "adjust it."),
    button("rotorRelease", "Release rotor").gesture(mainGesture)
        .help("Launch with the current controls. MIDI notes launch on one of the three axes. C4 selects the intermediate "
              "axis."),
    toggle("rotorShowGate", "Optical gate")
        .help("Enable the virtual optical gate. A note fires each time the marker crosses its positive ray."),
    toggle("rotorAxes", "Body axes")
        .help("Show the body-fixed principal axes and the conserved angular momentum vector."),
};
// No entry has a condition, as this room has no tabs. An entry with a height alone is a gap.
constexpr LayoutRow rows[] = {
    { 45, { "rotorAxis" } },                   { 7 },
    { 36, { "rotorSpin" } },
    { 36, { "rotorTilt", "rotorHeading" } },
    { 36, { "rotorMiddle", "rotorGap" } },
    { 36, { "rotorGate" } },                   { 5 },
    { 27, { "rotorRelease" } },                { 6 },
    { 25, { "rotorShowGate", "rotorAxes" } },  { 5 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour axisColours[] = { teal, gold, lavender }, face(0xff141921);

// We look at the body from here, without perspective.
constexpr Vec3 towardsRight { 0.8660254, 0.0, -0.5 };
// The three directions are unit vectors at right angles to each other, for an eye turned 30
// degrees around the y axis and raised by 20: the y part of towardsUs is sin 20 = 0.342. Change
// them together, or the body looks skewed and drawBody() picks the wrong faces.
constexpr Vec3 towardsTop { -0.1710101, 0.9396926, -0.2961981 };
constexpr Vec3 towardsUs { 0.4698463, 0.3420201, 0.8137977 };

Vec3 scaled(const Vec3& v, double scale) { return { scale * v[0], scale * v[1], scale * v[2] }; }
double lengthOf(const Vec3& v) { return std::sqrt(dot(v, v)); }

// What is seen comes from the latest picture through project() and ofBody(); the view itself keeps
// just the trace and the arrow of a pull. Drags set parameters, and letting go of the body posts
// the launch.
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
        return "Drag the body to perturb its initial spin and release it. The optical gate handle turns around the fixed "
               "angular momentum.";
    }

private:
    Rectangle<float> stage() const;
    // Fills the space that stage() leaves at the bottom, between 70 and 118 px in a view of
    // ordinary height. In a very low one the top stops at the bottom line, so the height is never
    // negative.
    Rectangle<float> chart() const
    {
        const float bottom = area.getHeight() - 35.0f, top = std::min(bottom, stage().getBottom() + 16.0f);
        return stage().withY(top).withHeight(bottom - top);
    }
    // Drops the depth and keeps the parts along the two screen directions. The upward part is
    // negated because y grows downwards on the screen. One unit is 41.7 percent of the shorter
    // side, so the longest thing drawn, the momentum of 1.2, just reaches the edge.
    Point project(const Vec3& place) const
    {
        const float scale = 0.417f * std::min(stage().getWidth(), stage().getHeight());
        return stage().getCentre() + Point((float) dot(place, towardsRight), (float) -dot(place, towardsTop)) * scale;
    }
    // For places fixed to the body, which turn with it. The gate and the momentum are fixed in
    // space and go to project() directly.
    Point ofBody(const Vec3& place) const { return project(rotate(picture.state.orientation, place)); }
    Point onGateRing(float degrees) const;
    // Used for the value and for the arrow alike, so the arrow stops growing just when the tilt
    // reaches its limit. The floor of 14 also keeps the division in pullBody() away from zero.
    float longestPull() const { return std::max(0.29f * stage().getHeight(), 14.0f); }     // px; for a tilt of 30 degrees
    // A running body keeps the moments it was launched with, though the faders may have moved
    // since. Before a launch the faders show at once.
    Vec3 shownMoments() const { return picture.state.running ? picture.state.moments : moments(picture.settings); }

    void drawGate(Graphics&) const;
    void drawMomentum(Graphics&) const;
    void drawBody(Graphics&) const;
    void drawAxes(Graphics&) const;
    void drawReadings(Graphics&) const;
    void drawTraces(Graphics&) const;

    Grip turnGate();
    Grip pullBody(Point from);

    History<Vec3, 360> felt;                   // the momentum's direction along the body's axes
    // Set from the press until the grip's ended callback. It is an offset, which paint() draws
    // from the middle of the stage and not from the mouse.
    std::optional<Point> pull;                 // from where the mouse took hold of the body, in px
};

// Each share is taken from what the cuts before it have left, so their order matters. An area of
// 848 by 648 is 800 by 600 inside the margins and 556 high under the headline; the readings take
// 184 on the right and the chart 144.56 below, which leaves 616 by 411.44.
Rectangle<float> View::stage() const
{
    Rectangle<float> space = inset(area, 24.0f, 24.0f);
    space.removeFromTop(44.0f);
    space.removeFromRight(std::clamp(0.23f * space.getWidth(), 125.0f, 207.0f));
    space.removeFromBottom(std::clamp(0.26f * space.getHeight(), 97.0f, 145.0f));
    return space;
}

// Walks from the first direction of the gate's basis at 0 degrees to the second at 90, on a circle
// of radius 1.05 in space. The screen shows it as an ellipse, so an angle can't be read off the
// mouse position directly; see turnGate().
Point View::onGateRing(float degrees) const
{
    const auto [forwards, sideways] = gateBasis(picture.state);
    const double angle = juce::degreesToRadians((double) degrees);
    const Vec3 a = scaled(forwards, 1.05 * std::cos(angle)), b = scaled(sideways, 1.05 * std::sin(angle));
    return project({ a[0] + b[0], a[1] + b[1], a[2] + b[2] });
}

void View::update(const Picture& before, const Picture& now)
{
    const State& state = now.state;
    // A new launch or a step count that went back starts a new trace.
    if (state.launches != before.state.launches || state.steps < before.state.steps)
        felt.clear();
    // Repeated pictures of the same step add nothing, so the trace stands still with the body. An
    // empty trace takes its first point in any case. Dividing by the momentum's length leaves a
    // direction with parts from -1 to 1, the range that drawTraces() expects; the floor keeps a
    // body without momentum from dividing by zero.
    if (felt.isEmpty() || state.steps != before.state.steps)
        felt.add(scaled(bodyMomentum(state), 1.0 / std::max(lengthOf(state.momentum), 0.0001)));
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    const Rectangle<float> room = stage();
    drawHeadline(g, area, room.getCentre(),
                 { .title = "TORQUE-FREE ROTATION", .accent = gold,
                   .subject = "Euler dynamics  /  Intermediate-axis instability",
                   .hint = "Drag and release the body  /  Move the optical gate",
                   .inner = 0xff252430, .outer = 0xff11131b });

    drawBox(g, room, 11.0f, face.withAlpha(0.69f), lavender.withAlpha(0.13f));
    // Nine lines each way, from 10 to 90 percent of the stage, with a brighter one through the
    // middle. One point on the diagonal gives both the x of the upright and the y of the level
    // line.
    for (int line = -4; line <= 4; ++line)
    {
        const Point place = room.getRelativePoint(0.5f + 0.1f * (float) line, 0.5f + 0.1f * (float) line);
        g.setColour(pale.withAlpha(line == 0 ? 0.12f : 0.046f));
        verticalLine(g, place.x, room.getY() + 10.0f, room.getBottom() - 10.0f);
        horizontalLine(g, place.y, room.getX() + 10.0f, room.getRight() - 10.0f);
    }

    drawBox(g, chart(), 8.0f, face);
    caption(g, "BODY MOMENTUM  /  L1, L2, L3", inset(chart(), 10.0f, 1.0f).removeFromTop(19.0f), pale, 10.3f, true);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    const Rectangle<float> room = stage();
    drawReadings(g);
    drawTraces(g);
    // The readings and traces lie beside the stage and are drawn even when it has no room.
    if (room.isEmpty())
        return;
    drawGate(g);
    if (picture.settings.axes)
        drawMomentum(g);
    // The body covers the ring and the momentum drawn before it. The axes, the mark and the gate's
    // handle come later, so the body never hides them.
    drawBody(g);
    if (picture.settings.axes)
        drawAxes(g);
    // The mark sits on the axis after the release axis, going round: a launch around axis 1 puts
    // it on axis 2, and axis 2 on axis 0. On the release axis itself it would hardly move with the
    // spin.
    light(g, ofBody(scaled(unitAxis((picture.state.axis + 1) % 3), 0.77)), gold, 4.1f);    // the mark that the gate sees
    if (picture.settings.showGate)
        light(g, onGateRing(picture.settings.gate), teal, 5.1f);
    if (pull)
    {
        g.setColour(gold.withAlpha(0.73f));
        g.drawArrow({ room.getCentre(), room.getCentre() + *pull }, 1.5f, 6.0f, 8.0f);
    }
    if (!picture.state.running)
        caption(g, "RELEASE ROTOR", room.withTrimmedLeft(12.0f).removeFromBottom(24.0f), pale, 10.0f, true);
}

void View::drawGate(Graphics& g) const
{
    if (!picture.settings.showGate)
        return;
    Path circle;
    circle.startNewSubPath(onGateRing(0.0f));
    // 96 points at 3.75 degrees make the full turn. The last is at 356.25, and closing the path
    // draws the rest.
    for (int k = 1; k < 96; ++k)
        circle.lineTo(onGateRing(3.75f * (float) k));
    circle.closeSubPath();
    g.setColour(teal.withAlpha(0.34f));
    g.strokePath(circle, juce::PathStrokeType(1.0f));
    g.setColour(teal.withAlpha(0.43f));
    g.drawLine({ stage().getCentre(), onGateRing(picture.settings.gate) }, 1.1f);
}

void View::drawMomentum(Graphics& g) const
{
    const Vec3& momentum = picture.state.momentum;
    // The line has the same length for any momentum, 1.2 forwards and 0.9 backwards, since the
    // magnitude is among the readings. With no momentum it shrinks to a point at the middle.
    const Vec3 way = scaled(momentum, 1.2 / std::max(lengthOf(momentum), 0.0001));
    const Point tip = project(way);
    g.setColour(ivory.withAlpha(0.48f));
    g.drawLine({ project(scaled(way, -0.75)), tip }, 1.0f);
    caption(g, "L", { tip.x + 2.0f, tip.y - 11.0f, 18.0f, 18.0f }, ivory, 12.0f, true, Justification::centred);
}

// A box with these moments of inertia. One face of each pair looks at us.
void View::drawBody(Graphics& g) const
{
    const Vec3 moment = shownMoments();
    // A box's moment around an axis grows with the squares of its two other sides, so the sum of
    // all moments less twice one of them is proportional to the square of the side along that
    // axis. Moments of 1, 2 and 2.5 give 3.5, 1.5 and 0.5, and half sides of 0.59, 0.386 and
    // 0.223. No moment may exceed the sum of the other two, or the root has no real value.
    const double all = moment[0] + moment[1] + moment[2];
    Vec3 half;
    for (std::size_t i = 0; i < 3; ++i)
        half[i] = 0.59 * std::sqrt((all - 2.0 * moment[i]) / (all - 2.0 * moment[0]));

    Point corners[8];                          // bit i of the index: the positive side of axis i
    // Index 5 is binary 101: positive along axes 0 and 2, negative along axis 1.
    for (std::size_t k = 0; k < 8; ++k)
        corners[k] = ofBody({ k & 1 ? half[0] : -half[0], k & 2 ? half[1] : -half[1], k & 4 ? half[2] : -half[2] });

    for (int axis = 0; axis < 3; ++axis)
    {
        // Of two opposite faces the one whose outward normal points to us is drawn. The visible
        // faces of a box don't overlap on the screen, so they need no sorting.
        const bool isPositive = dot(rotate(picture.state.orientation, unitAxis(axis)), towardsUs) > 0.0;
        // The remainder is taken before the shift. For the positive face of axis 1 this gives
        // first = 2, next = 4 and last = 1, and the corners 2, 6, 7, 3 go around the face; the
        // other order would cross its sides.
        const int first = isPositive ? 1 << axis : 0, next = 1 << (axis + 1) % 3, last = 1 << (axis + 2) % 3;
        const Point start = corners[first], end = corners[first + next + last];
        Path side;
        side.addQuadrilateral(start.x, start.y, corners[first + next].x, corners[first + next].y, end.x, end.y,
                              corners[first + last].x, corners[first + last].y);
        const Colour colour = axisColours[axis];
        // The positive face starts brighter than the negative one of the same colour, so one can
        // see the body turn over.
        g.setGradientFill({ colour.darker(isPositive ? 0.42f : 0.98f), start, colour.darker(2.5f), end, false });
        g.fillPath(side);
        g.setColour(colour.brighter(0.2f).withAlpha(0.82f));
        g.strokePath(side, juce::PathStrokeType(1.25f));
        g.setColour(ivory.withAlpha(0.15f));
        g.drawLine({ start + (end - start) * 0.16f, end - (end - start) * 0.16f }, 1.0f);
    }
}

void View::drawAxes(Graphics& g) const
{
    for (int axis = 0; axis < 3; ++axis)
    {
        // Both lengths are beyond 0.59, the half side along axis 0, so the ends stick out of the
        // box.
        const Vec3 way = scaled(unitAxis(axis), axis == 0 ? 0.98 : 0.86);
        const Point tip = ofBody(way);
        g.setColour(axisColours[axis].withAlpha(0.77f));
        g.drawLine({ ofBody(scaled(way, -1.0)), tip }, 1.0f);
        caption(g, "I" + String(axis + 1), { tip.x - 8.0f, tip.y - 21.0f, 20.0f, 20.0f }, axisColours[axis], 10.0f, true,
                Justification::centred);
    }
}

void View::drawReadings(Graphics& g) const
{
    // The names bind to the members of Picture by position. Another member there has to be added
    // here as well.
    const auto& [settings, state] = picture;
    // Before a launch the axis is the one chosen for the next release, afterwards the one in use.
    const struct { const char* name; String value; Colour colour; } readings[] = {
        { "RELEASE AXIS", axisNames[state.running ? state.axis : settings.axis], gold },
        { "HALF-TURN FLIPS", String(state.flips), gold },
        { "ROTATION ENERGY", fixed(kineticEnergy(state), 3), ivory },
        { "MOMENTUM MAGNITUDE", fixed(lengthOf(bodyMomentum(state)), 3), ivory },
        { "ELAPSED", fixed(state.time, 2) + " s", teal },
    };
    const float left = stage().getRight() + 19.0f;
    Rectangle<float> column(left, stage().getY(), std::max(area.getWidth() - 24.0f - left, 0.0f),
                            std::max(area.getHeight() - 24.0f - stage().getY(), 0.0f));
    for (const auto& [name, value, colour] : readings)
    {
        Rectangle<float> row = column.removeFromTop(44.0f);
        caption(g, name, row.removeFromTop(15.0f), pale, 10.2f, true);
        caption(g, value, row, colour, 15.7f, true);
    }
    const Vec3 moment = shownMoments();
    caption(g, "I1 : I2 : I3", column.removeFromTop(18.0f), pale, 10.2f, true);
    // The leading 1 is fixed text and the other two aren't divided, so the line holds for moments
    // given in units of the smallest.
    caption(g, "1 : " + fixed(moment[1], 2) + " : " + fixed(moment[2], 2), column.removeFromTop(23.0f), ivory, 12.0f, false);
}

void View::drawTraces(Graphics& g) const
{
    const Rectangle<float> plot = inset(chart(), 10.0f, 3.0f).withTrimmedTop(16.0f);
    g.setColour(pale.withAlpha(0.23f));
    horizontalLine(g, plot.getCentreY(), plot.getX(), plot.getRight());
    for (std::size_t axis = 0; axis < 3; ++axis)
    {
        Path path;
        for (std::size_t i = 0; i < felt.size(); ++i)
        {
            // The newest entry stands at the right edge and the others follow to the left by their
            // number, not by their time. The 359 is the capacity of felt less one, so a full trace
            // just spans the plot; change both together. A value of 1 reaches 46 percent of the
            // height above the middle line.
            const Point point(plot.getRight() - (float) (felt.size() - 1 - i) * plot.getWidth() / 359.0f,
                              plot.getCentreY() - 0.46f * plot.getHeight() * (float) felt[i][axis]);
            i == 0 ? path.startNewSubPath(point) : path.lineTo(point);
        }
        g.setColour(axisColours[axis]);
        g.strokePath(path, juce::PathStrokeType(1.25f));
    }
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (!event.mods.isLeftButtonDown())
        return {};
    // The handle goes first, because it lies over the stage, where a press would otherwise pull
    // the body. Its reach of 13 px is wider than the light that marks it.
    if (picture.settings.showGate && onGateRing(picture.settings.gate).getDistanceFrom(event.position) <= 13.0f)
        return turnGate();
    if (stage().contains(event.position))
        return pullBody(event.position);
    return {};
}

// To the place on the ring that is nearest to the mouse.
Grip View::turnGate()
{
    return { .x = "rotorGate", .valueAt = [this](Point mouse)
    {
        // Tries the ring in steps of 2 degrees from -180 to 178 and keeps the one nearest on the
        // screen. The search starts from the present setting and takes only a shorter distance, so
        // the gate stays put when no step is better.
        float nearest = picture.settings.gate, shortest = onGateRing(nearest).getDistanceFrom(mouse);
        for (float degrees = -180.0f; degrees < 180.0f; degrees += 2.0f)
            if (const float distance = onGateRing(degrees).getDistanceFrom(mouse); distance < shortest)
            {
                nearest = degrees;
                shortest = distance;
            }
        return Vec { nearest, 0.0f };
    } };
}

Grip View::pullBody(Point from)
{
    // Starts without length, so the arrow grows from the middle as the mouse moves.
    pull = Point();
    // The length of the pull gives the tilt and its direction the heading, with y turned upwards.
    // If longestPull() is 100, a pull of 30 px right and 40 up is 50 long and gives 15 degrees of
    // tilt at a heading of about 53. Letting go launches with these values; a drag that is broken
    // off launches nothing, but ended still removes the arrow.
    return { .x = "rotorTilt", .y = "rotorHeading",
             .valueAt = [this, from](Point mouse)
             {
                 const Point way = mouse - from;
                 return Vec { std::min(30.0f * way.getDistanceFromOrigin() / longestPull(), 30.0f),
                              juce::radiansToDegrees(std::atan2(-way.y, way.x)) };
             },
             .moved = [this, from](Point mouse)
             {
                 const Point way = mouse - from;
                 pull = way * std::min(1.0f, longestPull() / std::max(way.getDistanceFromOrigin(), 1.0f));
             },
             .released = [this](Point) { post(mainGesture); },
             .ended = [this] { pull.reset(); } };
}
} // namespace

const RoomPage& Room::page()
{
    // The members are given by position: controls, rows, makeView. The tabs and both callbacks
    // keep their empty defaults.
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::rotor
