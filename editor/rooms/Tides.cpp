// The Earth with its ocean between Moon and Sun, two gauges that turn with it, and the water that they will measure.
#include "rooms/Tides.h"

#include "common/Turn.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::tide
{
namespace
{
using namespace hues;

// ---- Controls

bool hasBasin(const Editor& editor) { return editor.chosen("tideResponse") == (int) Response::basin; }
bool turnsByItself(const Editor& editor) { return !editor.isOn("tideLocked"); }

constexpr ControlRow controls[] = {
    choice("tideResponse", "Ocean response")
        .help("Compare instantaneous equilibrium with an ideal ocean basin's damped harmonic response."),
    fader("tideDistance", "Orbit (Earth R)")
        .help("Set the orbital radius. Lunar tide amplitude follows the inverse cube of this distance."),
    fader("tideMoonMass", "Moon mass")
        .help("Set the lunar mass as a multiple of the measured value. Use zero to isolate the solar tide."),
    fader("tideSpin", "Day length (h)").enabledWhen(turnsByItself)
        .help("Set the sidereal rotation period of the model Earth."),
    fader("tideSolar", "Solar tide").help("Scale the solar component. Use zero to isolate the lunar tide."),
    fader("tideBasinPeriod", "Basin period (h)").enabledWhen(hasBasin)
        .help("Natural period of the illustrative basin mode. The response grows close to the semidiurnal forcing period."),
    fader("tideDamping", "Damping").enabledWhen(hasBasin)
        .help("Set the damping ratio that controls the basin's resonance width and phase lag."),
    fader("tideGaugeA", "Gauge A (deg)")
        .help("Set the eastern longitude of the first gauge. Drag its ring on the Earth to relocate it."),
    fader("tideGaugeB", "Gauge B (deg)")
        .help("Set the eastern longitude of the second gauge. Its high and low water events have independent routes."),
    fader("tideClock", "Hours per sec").help("Compressed astronomical time at 1x Global time scale."),
    fader("tideMoonOffset", "Moon offset (deg)")
        .help("Add a phase offset to the current lunar orbit. The Moon can also be dragged."),
    button("tideAlign", "Align Moon").gesture(alignMoon)
        .help("Align Sun and Moon directions. Incoming MIDI pitch classes choose twelve lunar elongations."),
    toggle("tideLocked", "Lock spin").help("Set the Earth's sidereal day equal to the lunar orbital period."),
};
constexpr LayoutRow rows[] = {
    { 45, { "tideResponse" } },                           { 7 },
    { 36, { "tideDistance", "tideMoonMass" } },
    { 36, { "tideSpin", "tideSolar" } },
    { 36, { "tideBasinPeriod", "tideDamping" } },
    { 36, { "tideGaugeA", "tideGaugeB" } },
    { 36, { "tideClock", "tideMoonOffset" } },            { 3 },
    { 25, { "tideAlign", "tideLocked" } },                { 5 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour sea { 0xff75dcec }, mist { 0xffd0dff2 }, sunlight { 0xffffcd8c };
// Loops over the gauges run to the size of this array and use the index for gaugeNames as well, so
// the two need the same length and order.
const Colour gaugeColours[] = { sea, Colour(0xffcc9ceb) };
constexpr const char* gaugeNames[] = { "A", "B" };
// Share 0 and share 1 of the drawn orbit. orbitRadius and the Moon's drag in press both use these
// ends, so what is drawn and what is dragged stay each other's inverse.
constexpr float nearest = 28.0f, farthest = 90.0f;         // radii of the Earth that the Moon's orbit can have
// drawForecast spreads this span over the width of the graph. The hour labels and the title in
// drawGraph write out the 36 hours on their own, so they have to change along with it.
constexpr double forecastHours = 36.0;

class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override
    {
        if (entered || now.settings != before.settings)
            ++drawing;
    }
    // Settings reach the still layer by more than one route, such as the orbit's radius and the
    // scale of the graph, so a counter stands for them all instead of one value.
    float stillDependsOn() const override { return (float) drawing; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag the Moon to alter orbital radius and phase. Drag either surface gauge around the Earth to change its "
               "longitude.";
    }

private:
    Sections sections() const { return sectionsOf(area, { 0.243f, 147.0f, 212.0f }, 0.59f); }
    Rectangle<float> stage() const { return sections().stage; }
    Rectangle<float> graph() const;
    float earthRadius() const { return 0.227f * stage().getHeight(); }
    // Distances from 28 to 90 become 0.325 to 0.45 of the stage's height, so the far orbit is
    // drawn just 1.38 times as wide as the near one, though it is 3.2 times as far. A distance of
    // 59 is share 0.5 and gives 0.3875. Even the nearest stays outside the Earth's 0.227.
    float orbitRadius() const
    {
        const float share = (picture.settings.distance - nearest) / (farthest - nearest);
        return (0.325f + 0.125f * share) * stage().getHeight();
    }
    Point around(double angle, float radius) const         // the Earth's centre, counter-clockwise from the right
    {
        // JUCE counts this angle clockwise from the top, hence the quarter turn minus the angle: 0
        // becomes a quarter turn and points right, a quarter turn becomes 0 and points up.
        return stage().getCentre().getPointOnCircumference(radius, (float) (fullTurn / 4.0 - angle));
    }
    // The inverse of around, from minus half a turn to half a turn. Screen y grows downwards, so
    // it is negated: a point straight above the centre gives a quarter turn.
    double angleOf(Point point) const
    {
        const Point way = point - stage().getCentre();
        return std::atan2(-way.y, way.x);
    }
    Point moon() const { return around(moonAt(picture.settings, picture.state), orbitRadius()); }
    Point gauge(std::size_t which) const
    {
        return around(directionOf(picture.settings, picture.state, which), earthRadius() + 6.0f);
    }
    // The sum of both amplitudes is the height when the two tides crest together, with a tenth to
    // spare: 0.36 and 0.16 give 0.572. The floor of 0.1 keeps levelOf from dividing by zero when
    // both tides are turned off.
    double highest() const                                 // m: what the graph has room for
    {
        return std::max(0.1, 1.1 * (std::abs(picture.model.moon.wave) + std::abs(picture.model.sun.wave)));
    }
    // A height of highest() lands 0.45 of the graph above its middle, which leaves 5 percent free
    // at top and bottom; the sign turns because y grows downwards.
    float levelOf(double height) const
    {
        return graph().getCentreY() - 0.45f * graph().getHeight() * (float) (height / highest());
    }

    void drawEarth(Graphics&) const;
    void drawOrbit(Graphics&) const;
    void drawGraph(Graphics&) const;
    void drawSun(Graphics&) const;
    void drawOcean(Graphics&) const;
    void drawGauge(Graphics&, std::size_t) const;
    void drawForecast(Graphics&, std::size_t gauge) const;
    void drawFigures(Graphics&) const;

    int drawing = 0;                                       // counts what stands still, but for the player
};

Rectangle<float> View::graph() const
{
    const Rectangle<float> panel = sections().plot;
    // The 51 px on the left hold the height labels and the 23 px below hold the hours. In a panel
    // too small for these margins the size becomes 0 and not negative.
    return { panel.getX() + 51.0f, panel.getY() + 32.0f, std::max(panel.getWidth() - 67.0f, 0.0f),
             std::max(panel.getHeight() - 55.0f, 0.0f) };
}

// ---- What stands still until the player changes it

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, stage().getCentre(),
                 { .title = "TIDAL FORCES", .accent = sea, .subject = "Earth, Moon and Sun  /  Equatorial ocean",
                   .hint = "Drag the Moon to change its orbit  /  Drag either gauge to change longitude",
                   .inner = 0xff17314a, .outer = 0xff0c101a, .edge = sea.withAlpha(0.21f) });
    drawBox(g, stage(), 11.0f, Colour(0xff0c1725).withAlpha(0.9f));
    {
        // The clip ends with these braces. The outline comes after them, over whatever was cut at
        // the stage's edge, and the graph, which has a panel of its own, is not cut.
        const Graphics::ScopedSaveState clip(g);
        g.reduceClipRegion(stage().toNearestInt());
        drawOrbit(g);
        drawEarth(g);
    }
    g.setColour(sea.withAlpha(0.23f));
    g.drawRoundedRectangle(stage(), 11.0f, 1.0f);
    const Rectangle<float> notes = inset(stage(), 10.0f, 8.0f).removeFromBottom(15.0f);
    caption(g, "HEIGHT EXAGGERATED", notes, pale, 9.3f, true);
    caption(g, "ORBIT SCALED", notes, pale, 9.3f, false, Justification::centredRight);
    drawGraph(g);
}

void View::drawOrbit(Graphics& g) const
{
    const Point centre = stage().getCentre();
    const float glow = 2.0f * earthRadius();
    g.setGradientFill({ sea.withAlpha(0.12f), centre, sea.withAlpha(0.0f), centre.translated(-glow, -glow), true });
    disc(g, centre, glow);
    g.setColour(pale.withAlpha(0.09f));
    // The widest ring is 2.31 times 0.227, or 0.524 of the stage's height, so the clip set in
    // paintStill takes off its top and bottom.
    for (const float radius : { 1.47f, 1.89f, 2.31f })
        ring(g, centre, radius * earthRadius(), 0.7f);
    g.setColour(mist.withAlpha(0.29f));
    ring(g, centre, orbitRadius(), 1.0f);
    for (int tick = 0; tick < 36; ++tick)
    {
        const double angle = fullTurn * tick / 36.0;
        const bool isLong = tick % 3 == 0;
        g.setColour(mist.withAlpha(isLong ? 0.31f : 0.13f));
        g.drawLine({ around(angle, orbitRadius()), around(angle, orbitRadius() + (isLong ? 5.0f : 2.0f)) }, 0.8f);
    }
}

void View::drawEarth(Graphics& g) const
{
    const Point centre = stage().getCentre();
    const float radius = earthRadius();
    const auto globe = Rectangle<float>(2.0f * radius, 2.0f * radius).withCentre(centre);
    g.setGradientFill({ Colour(0xff3f92b3), around(0.9, 0.52f * radius), Colour(0xff112844), globe.getBottomLeft(), true });
    g.fillEllipse(globe);
    g.setColour(sea.withAlpha(0.63f));
    g.drawEllipse(globe, 1.3f);
    g.setColour(mist.withAlpha(0.18f));
    for (const float share : { 0.38f, 0.72f })
    {
        g.drawEllipse(globe.withSizeKeepingCentre(share * globe.getWidth(), globe.getHeight()), 0.75f);
        g.drawEllipse(globe.withSizeKeepingCentre(globe.getWidth(), share * globe.getHeight()), 0.75f);
    }
}

void View::drawGraph(Graphics& g) const
{
    const Rectangle<float> frame = graph(), panel = sections().plot;
    drawBox(g, panel, 10.0f, Colour(0xff101a27));
    const Rectangle<float> titles = inset(panel, 12.0f, 7.0f).removeFromTop(18.0f);
    caption(g, "NEXT 36 ASTRONOMICAL HOURS", titles, pale, 10.0f, true);
    caption(g, "Gauge A / B", titles, pale, 10.0f, false, Justification::centredRight);
    for (int third = 0; third <= 3; ++third)
    {
        const float x = frame.getX() + (float) third / 3.0f * frame.getWidth();
        g.setColour(pale.withAlpha(0.16f));
        verticalLine(g, x, frame.getY(), frame.getBottom());
        label(g, String(12 * third) + " h", { x, frame.getBottom() + 10.5f }, pale, 9.7f, false);
    }
    for (const double height : { -highest(), 0.0, highest() })
    {
        const float y = levelOf(height);
        g.setColour(pale.withAlpha(height == 0.0 ? 0.3f : 0.13f));
        horizontalLine(g, y, frame.getX(), frame.getRight());
        caption(g, fixed(height, 2) + " m", { panel.getX() + 3.0f, y - 7.0f, 44.0f, 14.0f }, pale, 9.5f, false,
                Justification::centredRight);
    }
}

// ---- What moves

void View::paint(Graphics& g) const
{
    {
        const Graphics::ScopedSaveState clip(g);
        g.reduceClipRegion(stage().toNearestInt());
        if (picture.model.sun.height > 0.0)
            drawSun(g);
        g.setColour(mist.withAlpha(0.27f));
        g.drawLine({ around(moonAt(picture.settings, picture.state), earthRadius()), moon() }, 1.0f);
        drawOcean(g);
        // The size is 7 plus the mass, so a Moon of mass zero can still be seen and dragged.
        light(g, moon(), mist, 7.0f + picture.settings.moonMass);
        for (std::size_t which = 0; which < std::size(gaugeColours); ++which)
            drawGauge(g, which);
    }
    for (std::size_t which = 0; which < std::size(gaugeColours); ++which)
        drawForecast(g, which);
    drawFigures(g);
}

void View::drawSun(Graphics& g) const
{
    const double angle = picture.state.sun;
    const Point end = around(angle, orbitRadius() + 11.0f), tip = around(angle, orbitRadius() + 21.0f);
    g.setGradientFill({ sunlight.withAlpha(0.06f), stage().getCentre(), sunlight.withAlpha(0.64f), end, false });
    g.drawLine({ around(angle, earthRadius()), end }, 1.5f);
    g.setColour(sunlight.withAlpha(0.84f));
    g.drawArrow({ end, tip }, 1.5f, 6.0f, 7.0f);
    label(g, "SUN", tip.translated(-3.0f, 13.0f), sunlight, 9.5f);
}

void View::drawOcean(Graphics& g) const
{
    for (int hour = 0; hour < 12; ++hour)                  // the Earth turns
    {
        const double angle = picture.state.earth + fullTurn * hour / 12.0;
        // One brighter mark among the twelve lets the eye follow the rotation, which would
        // otherwise look the same after each 30 degrees.
        g.setColour(sea.withAlpha(hour == 0 ? 0.56f : 0.24f));
        g.drawLine({ around(angle, earthRadius() - 10.0f), around(angle, earthRadius() - 1.5f) }, hour == 0 ? 1.55f : 0.85f);
    }
    Trace shore;
    const double fullHeight = std::max(0.42, highest());   // m: a weak tide looks weak, a violent one keeps its shape
    constexpr int steps = 144;
    // Steps of 2.5 degrees stop at 357.5; closeSubPath joins the last point to the first.
    for (int i = 0; i < steps; ++i)
    {
        const double angle = fullTurn * i / steps;
        const double height = elevation(picture.model, picture.settings, picture.state, angle);
        // tanh keeps the shift within 21 px, whatever the height. While highest() is under 0.42 m,
        // a tide of 0.1 m moves the shore by about 4.9 px and one of 0.42 m by 16 px.
        shore.add(around(angle, earthRadius() + 21.0f * (float) std::tanh(height / fullHeight)));
    }
    Path ocean = shore.path();
    ocean.closeSubPath();
    g.setColour(sea.withAlpha(0.089f));
    g.fillPath(ocean);
    luminousPath(g, ocean, sea);
}

void View::drawGauge(Graphics& g, std::size_t which) const
{
    const double angle = directionOf(picture.settings, picture.state, which);
    g.setColour(gaugeColours[which].withAlpha(0.68f));
    g.drawLine({ around(angle, earthRadius() - 9.0f), around(angle, earthRadius() + 13.0f) }, 1.0f);
    ring(g, gauge(which), 8.9f, 1.15f);
    light(g, gauge(which), gaugeColours[which], 3.5f);
    label(g, gaugeNames[which], around(angle, earthRadius() + 23.0f), gaugeColours[which], 12.0f);
}

void View::drawForecast(Graphics& g, std::size_t which) const
{
    const auto& [settings, now, model] = picture;
    Trace heights;
    constexpr int steps = 192;
    // Both ends count, so 193 points lie 0.1875 hours apart, which is 11.25 minutes.
    for (int i = 0; i <= steps; ++i)
    {
        const double share = (double) i / steps, hours = forecastHours * share;
        // The forecast needs no simulation: each angle runs on at its constant rate in radians per
        // hour, and the running state is not touched.
        const State then { now.earth + hours * model.spin, now.moon + hours * model.moon.rate,
                           now.sun + hours * model.sun.rate };
        // The gauge's direction is taken from then and not from now, because the gauge turns with
        // the Earth; with now it would stand still in space while the tide moved past.
        heights.add({ graph().getX() + (float) share * graph().getWidth(),
                      levelOf(elevation(model, settings, then, directionOf(settings, then, which))) });
    }
    luminousPath(g, heights.path(), gaugeColours[which]);
}

void View::drawFigures(Graphics& g) const
{
    const auto& [settings, state, model] = picture;
    const auto metres = [](double height) { return fixed(height, 3) + " m"; };
    const auto degrees = [](double angle) { return fixed(360.0 * std::abs(angle) / fullTurn, 1) + " deg"; };
    const auto waterAt = [&](std::size_t which)
    { return metres(elevation(model, settings, state, directionOf(settings, state, which))); };
    // How fast the Earth turns relative to the Moon, in radians per hour. It is the divisor of the
    // lunar tide period below, which is why nearly equal rates read Synchronous instead.
    const double slip = std::abs(model.spin - model.moon.rate);
    // Two bulges pass in each relative turn, hence the halved period: a day of 23.93 h and a month
    // of 655.7 h give 12.42 h. The bulge shift halves the wave's phase for the same reason, so 90
    // degrees of phase are 45 on the globe; it shows 0 when there is no lunar tide whose phase
    // could be read. The remainder keeps the angle between Moon and Sun within 180 degrees, so 350
    // reads as 10.
    const Readout readouts[] = {
        { "MOON / SUN ANGLE", degrees(std::remainder(moonAt(settings, state) - state.sun, fullTurn)), mist },
        { "LUNAR EQUILIBRIUM", metres(model.moon.height), sea },
        { "SOLAR EQUILIBRIUM", metres(model.sun.height), sunlight },
        { "GAUGE A", waterAt(0), gaugeColours[0] },
        { "GAUGE B", waterAt(1), gaugeColours[1] },
        { "LUNAR TIDE PERIOD", slip > 1.0e-7 ? fixed(fullTurn / (2.0 * slip), 2) + " h" : String("Synchronous"), mist },
        { "LUNAR BULGE SHIFT", degrees(model.moon.height > 0.0 ? std::arg(model.moon.wave) / 2.0 : 0.0), sunlight },
    };
    drawReadouts(g, sections().readouts, 40.0f, readouts);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (!event.mods.isLeftButtonDown())
        return {};
    // The Moon is tried before the gauges and wins where their reach overlaps.
    if (event.position.getDistanceFrom(moon()) <= 20.0f)
        return Grip { .x = "tideMoonOffset",
                      .y = "tideDistance",
                      .valueAt = [this](Point now)
                      {
                          // The offset is measured from the orbit's own running angle, read anew
                          // at each move, and takes the short way round: an orbit at 350 degrees
                          // and a mouse at 10 give 20 and not -340.
                          const double offset = std::remainder(angleOf(now) - picture.state.moon, fullTurn);
                          // Keeps the division below from failing on a stage without height.
                          const float height = std::max(stage().getHeight(), 1.0f);
                          const float radius = now.getDistanceFrom(stage().getCentre()) / height;
                          // Solves orbitRadius for the distance: a radius of 0.3875 of the height
                          // gives 59 again.
                          return Vec { juce::radiansToDegrees((float) offset),
                                       nearest + (farthest - nearest) * (radius - 0.325f) / 0.125f };
                      },
                      .jumps = true };
    for (std::size_t which = 0; which < std::size(gaugeColours); ++which)
        if (event.position.getDistanceFrom(gauge(which)) <= 13.0f)
            return Grip { .x = which == 0 ? "tideGaugeA" : "tideGaugeB",
                          .valueAt = [this](Point now)
                          {
                              // Longitude is the mouse's angle less the Earth's turn. A mouse at
                              // -90 degrees over an Earth turned by 90 gives -0.5 turns, which
                              // fraction brings to 0.5, a longitude of 180.
                              const double turns = (angleOf(now) - picture.state.earth) / fullTurn;
                              return Vec { (float) (360.0 * fraction(turns)), 0.0f };
                          },
                          .jumps = true };
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::tide
