// The engine with its pistons and flywheel, and the loop of pressure and volume whose area is its work.
#include "rooms/Stirling.h"

#include "common/Turn.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::stirling
{
namespace
{
using namespace hues;

// ---- Controls

constexpr ControlRow controls[] = {
    fader("stirlingCold", "Cold side (K)").help("Temperature held fixed in the compression cylinder and cooler."),
    fader("stirlingHot", "Hot side (K)")
        .help("Temperature held fixed in the expansion cylinder and heater. Equal side temperatures give zero net "
              "cycle work."),
    fader("stirlingPhase", "Phase lead (deg)")
        .help("Set the lead of the expansion piston. Reversing the phase lead reverses the sign of the cycle work."),
    fader("stirlingCharge", "Mean p (kPa)")
        .help("Set the mean absolute charge pressure. The sealed gas quantity is recomputed for the selected "
              "conditions."),
    fader("stirlingColdStroke", "Cold swept (cc)").help("Set the volume swept by the compression piston."),
    fader("stirlingHotStroke", "Hot swept (cc)").help("Set the volume swept by the expansion piston."),
    fader("stirlingDeadVolume", "Regen void (cc)").help("Set the constant volume occupied by gas in the regenerator."),
    fader("stirlingClearance", "Clearance").help("Set each minimum cylinder volume as a fraction of its swept volume."),
    fader("stirlingSpeed", "Turns/s")
        .help("Set the crank rate at 1x Global time scale. Piston speed changes the time between events."),
    fader("stirlingGate", "Gate (deg)")
        .help("Set the angle where an optical sensor sounds. Drag the outer marker on the flywheel."),
    button("stirlingTurn", "Turn crank").gesture(turnCrank)
        .help("Turn from the current crank angle. With repeat off, it makes exactly one turn."),
    toggle("stirlingCycle", "Repeat cycle")
        .help("Keep the flywheel moving after each cycle. A MIDI note starts from its pitch-class angle, with "
              "velocity controlling the first turn."),
};
// The ids must match those in controls, and stirlingGate is also the one that press hands to a
// drag.
constexpr LayoutRow rows[] = {
    { 36, { "stirlingCold", "stirlingHot" } },
    { 36, { "stirlingPhase", "stirlingCharge" } },
    { 36, { "stirlingColdStroke", "stirlingHotStroke" } },
    { 36, { "stirlingDeadVolume", "stirlingClearance" } },
    { 36, { "stirlingSpeed", "stirlingGate" } },      { 4 },
    { 27, { "stirlingTurn", "stirlingCycle" } },      { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour coldHue { 0xff80d9eb }, hotHue { 0xfff0a275 }, brass { 0xffefcb91 }, metal { 0xff8995a2 };

// What drawCylinder needs for one cylinder in one frame. paint fills it from the engine and the
// current reading, so it is never kept between frames.
struct Cylinder
{
    const char* name;
    Colour colour;
    float place;                   // share of the stage's width
    // The stroke is a swept volume, not a length, which is why drawCylinder can divide the gas
    // volume by it.
    float stroke, temperature;
    double volume;
    Point pin;                     // on the flywheel
};

class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override
    {
        // Only a change of engine counts here. Moving the gate or the crank leaves the counter
        // alone, because both are drawn in paint and not in paintStill.
        if (now.settings.engine != before.settings.engine)
            ++engines;
    }
    float stillDependsOn() const override { return (float) engines; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag inside the flywheel to turn both pistons. Drag the outer gate marker or right-drag the "
               "flywheel to move the optical gate.";
    }

private:
    Sections sections() const { return sectionsOf(area, { 0.245f, 142.0f, 207.0f }, 0.57f); }
    Rectangle<float> stage() const { return sections().stage; }
    // The smaller of the two limits wins, so the wheel fits a stage that is low as well as one
    // that is narrow.
    float radius() const { return std::min(0.246f * stage().getHeight(), 0.121f * stage().getWidth()); }
    // Depends on radius, so the rim stays 18 px above the bottom of the stage at any size.
    Point hub() const { return { stage().getCentreX(), stage().getBottom() - 18.0f - radius() }; }
    Point onWheel(double turns, float distance) const
    {
        // 0 is the top and turns count clockwise, so 0.25 points right. Values above 1 simply go
        // round again, which lets paint add the lead to the crank without wrapping it.
        return hub().getPointOnCircumference(distance, (float) turns * (float) fullTurn);
    }
    // Drawing and press both use this point, 9 px outside the rim. The gate is set in degrees, so
    // 90 becomes a quarter turn.
    Point gateHandle() const { return onWheel(picture.settings.gate / 360.0, radius() + 9.0f); }
    // Works for any crank position, not just the current one; the loop, its rulers and the live
    // values all go through it.
    Reading readAt(double crank) const { return read(picture.settings.engine, picture.model, crank); }

    Rectangle<float> plot() const
    {
        // Keeps a margin free inside the panel for the heading above and the ruler labels around
        // the plot.
        Rectangle<float> face = inset(sections().plot, 19.0f, 0.0f);
        face.removeFromLeft(26.0f);
        face.removeFromTop(32.0f);
        face.removeFromBottom(26.0f);
        return face;
    }
    Ruler volumes() const;
    Ruler pressures() const;
    Point onPlot(const Reading&) const;

    void drawRegenerator(Graphics&) const;
    void drawWheel(Graphics&) const;
    void drawLoop(Graphics&) const;
    void drawCylinder(Graphics&, const Cylinder&, double pressure) const;
    void drawGate(Graphics&) const;
    void drawNumbers(Graphics&, const Reading&) const;

    int engines = 0;               // that were shown: a new one has another loop
};

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, stage().getCentre(),
                 { "STIRLING ENGINE", brass, "Alpha configuration  /  Schmidt isothermal cycle",
                   "Drag the flywheel to turn the pistons  /  Drag the outer marker to place the optical gate",
                   0xff312328, 0xff11141e, brass.withAlpha(0.2f) });
    drawRegenerator(g);
    drawWheel(g);
    // The loop depends on the engine alone, so its 180 readings belong in the still picture. paint
    // only adds the point that travels along it.
    drawLoop(g);
}

void View::drawRegenerator(Graphics& g) const
{
    // The shares are the places of the two cylinders in paint, so the duct ends at their centres.
    // Change them together.
    const float left = stage().getRelativePoint(0.235f, 0.0f).x, right = stage().getRelativePoint(0.765f, 0.0f).x;
    const Rectangle<float> duct(left, stage().getY() + 46.0f, right - left, 22.0f);
    drawBox(g, duct, 7.0f, Gradient::horizontal(coldHue.withAlpha(0.33f), hotHue.withAlpha(0.44f), duct),
            brass.withAlpha(0.33f));

    const float width = stage().getWidth(), space = picture.settings.engine.regenerator;
    // Grows by 0.16 px per cc of regenerator space: 600 px of width and 200 cc give 60 + 32 = 92
    // px, below the cap of 156. The floor of 25 px is applied last and wins over the cap on a very
    // narrow stage.
    const float length = std::max(std::min(0.26f * width, 0.1f * width + 0.16f * space), 25.0f);
    const Rectangle<float> matrix = Rectangle<float>(length, 25.0f).withCentre(duct.getCentre());
    drawBox(g, matrix, 5.0f, Colour(0xff221e22), brass.withAlpha(0.67f), 1.2f);
    for (float x = matrix.getX() + 5.0f; x < matrix.getRight() - 4.5f; x += 5.0f)
        g.drawLine(x, matrix.getY() + 4.0f, x + 2.5f, matrix.getBottom() - 4.0f, 0.8f);
    label(g, "REGENERATOR", matrix.getCentre().translated(0.0f, -27.0f), pale, 9.5f);
}

// The face does not turn. Only the pins from paint move over it, which lets the wheel stay in the
// still picture.
void View::drawWheel(Graphics& g) const
{
    const Rectangle<float> wheel = Rectangle<float>(2.0f * radius(), 2.0f * radius()).withCentre(hub());
    g.setColour(Colour(0xff110d16).withAlpha(0.62f));
    g.fillEllipse(wheel.expanded(4.0f));
    g.setGradientFill({ Colour(0xff4d3d40), wheel.getTopLeft(), Colour(0xff181921), wheel.getBottomRight(), false });
    g.fillEllipse(wheel);
    g.setColour(brass.withAlpha(0.74f));
    ring(g, hub(), radius(), 1.7f);
    g.setColour(brass.withAlpha(0.26f));
    ring(g, hub(), std::max(radius() - 9.0f, 0.0f), 0.8f);
    // One tick for every 15 degrees, with a longer one at each quarter turn.
    for (int tick = 0; tick < 24; ++tick)
    {
        const float length = tick % 6 == 0 ? 11.0f : 5.0f, end = radius() - 1.0f;
        g.drawLine({ onWheel(tick / 24.0, end - length), onWheel(tick / 24.0, end) }, 1.0f);
    }
}

// ---- The loop

Ruler View::volumes() const
{
    // With sinusoidal pistons the swings half a turn apart cancel, so the average of the two
    // readings is the middle of the volume range.
    const double middle = (readAt(0.0).volume + readAt(0.5).volume) / 2.0;
    // Leaves 9% of room beyond the swing. The floor of 1.5 keeps the ruler from shrinking to
    // nothing when the two pistons cancel out, since onPlot divides by its length.
    const double reach = std::max(1.09 * picture.model.volumeSwing, 1.5);
    return { middle - reach, middle + reach, 0 };
}

Ruler View::pressures() const
{
    const auto& [low, high] = std::pair { picture.model.minPressure, picture.model.maxPressure };
    // The margin is in kPa like the model, and the next line turns the ends into bar. A range of
    // 500 to 900 kPa gets a margin of 32 and a ruler from 4.68 to 9.32. The floor keeps the length
    // above zero at constant pressure.
    const double margin = std::max(0.08 * (high - low), 1.5);
    return { (low - margin) / 100.0, (high + margin) / 100.0, 1 };         // bar
}

Point View::onPlot(const Reading& reading) const
{
    const auto share = [](double value, Ruler ruler) { return (float) ((value - ruler.low) / (ruler.high - ruler.low)); };
    // Pressure is divided by 100 to match the ruler in bar, and its share is taken from 1 because
    // screen y grows downwards.
    return plot().getRelativePoint(share(reading.volume, volumes()), 1.0f - share(reading.pressure / 100.0, pressures()));
}

void View::drawLoop(Graphics& g) const
{
    const Rectangle<float> panel = sections().plot;
    drawBox(g, panel, 10.0f, Colour(0xff121720));
    const Rectangle<float> heading = inset(panel, 12.0f, 8.0f).removeFromTop(18.0f);
    caption(g, "PRESSURE / VOLUME LOOP", heading, pale, 10.0f, true);
    caption(g, "bar  /  cc", heading, pale, 10.0f, false, Justification::centredRight);
    drawRulers(g, plot(), volumes(), pressures());

    // One reading for every 2 degrees of crank.
    constexpr int parts = 180;
    // The closed loop is needed for the fill, while the two halves carry the outline in separate
    // colours.
    Path loop, expansion, compression;
    Point last = onPlot(readAt(0.0));
    loop.startNewSubPath(last);
    for (int i = 1; i <= parts; ++i)
    {
        const Reading reading = readAt((double) i / parts);
        const Point next = onPlot(reading);
        // Each piece goes by the sign of the volume rate at its far end; a rate of exactly 0
        // counts as compression.
        Path& half = reading.volumeRate > 0.0 ? expansion : compression;
        // A half that already ends at the last point is simply continued. Otherwise a new piece
        // starts there, so that returning to a colour does not draw a line across the loop.
        if (half.getCurrentPosition() != last)
            half.startNewSubPath(last);
        half.lineTo(next);
        loop.lineTo(next);
        last = next;
    }
    loop.closeSubPath();
    // Filled before the outlines so that the glowing lines stay on top.
    g.setGradientFill(Gradient::vertical(brass.withAlpha(0.24f), hotHue.withAlpha(0.038f), plot()));
    g.fillPath(loop);
    luminousPath(g, compression, coldHue);
    luminousPath(g, expansion, hotHue);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    const auto& [settings, model, state] = picture;
    const Engine& engine = settings.engine;
    // Read once and shared, so that the pistons, the point on the loop and the numbers all show
    // the same instant.
    const Reading now = readAt(state.crank);
    // The expansion pin runs ahead by the lead: at 90 degrees it is a quarter turn further round
    // than the compression pin. Different radii keep the two pins apart even when the lead is 0.
    const Cylinder cylinders[] = {
        { "COMPRESSION", coldHue, 0.235f, engine.coldStroke, engine.cold, now.coldVolume,
          onWheel(state.crank, 0.67f * radius()) },
        { "EXPANSION", hotHue, 0.765f, engine.hotStroke, engine.hot, now.hotVolume,
          onWheel(state.crank + engine.lead / 360.0, 0.53f * radius()) } };
    for (const Cylinder& cylinder : cylinders)
        drawCylinder(g, cylinder, now.pressure);
    // Follows the cylinders because their rods would otherwise be drawn over the hub.
    light(g, hub(), brass, 4.0f);
    drawGate(g);
    light(g, onPlot(now), ivory, 4.5f);
    drawNumbers(g, now);
}

void View::drawCylinder(Graphics& g, const Cylinder& cylinder, double pressure) const
{
    const float x = stage().getRelativePoint(cylinder.place, 0.0f).x;
    // The square root softens the effect of the swept volume: 300 cc give 16.9% of the stage's
    // width and 75 cc give 13.25%, never less than 42 px.
    const float width = std::max((0.073f * std::sqrt(cylinder.stroke / 300.0f) + 0.096f) * stage().getWidth(), 42.0f);
    const Rectangle<float> bore(x - 0.5f * width, stage().getY() + 37.0f, width,
                                0.54f * std::max(stage().getHeight() - 10.0f, 0.0f));
    // The volume includes the clearance, so that share is taken off to get the piston's way. With
    // 300 cc swept, a clearance of 0.1 and 180 cc of gas it is 0.6 - 0.1 = 0.5. The swept volume
    // must not be 0.
    const double way = std::clamp(cylinder.volume / cylinder.stroke - picture.settings.engine.clearance, 0.0, 1.0);
    // At way 0 the piston's centre is 19 px below the top of the bore, at way 1 it is 17 px above
    // the bottom, so its body stays inside.
    const float y = bore.getY() + 19.0f + (float) way * (bore.getHeight() - 36.0f);
    const Rectangle<float> piston = Rectangle<float>(width - 10.0f, 12.0f).withCentre({ x, y });

    // Two passes, a wide dark one and a narrow bright one, give the rod an outline. They come
    // before the bore, whose box then hides the upper end.
    for (const auto& [colour, thickness] : { std::pair { Colour(0xff0c1018), 8.0f }, { metal.withAlpha(0.57f), 4.0f } })
    {
        g.setColour(colour);
        g.drawLine({ cylinder.pin, piston.getCentre() }, thickness);
    }
    drawBox(g, bore, 8.0f, Colour(0xff161820));
    // Brightness is the pressure as a share of the cycle's peak. The floor of 1 prevents a
    // division by zero.
    const auto glow = (float) std::clamp(pressure / std::max(picture.model.maxPressure, 1.0), 0.0, 1.0);
    // The gas fills the bore from the top to 1 px under the piston's upper edge, which leaves no
    // gap between them. On a very small stage nothing may be left to fill.
    if (const auto gas = inset(bore, 4.0f, 4.0f).withBottom(piston.getY() + 1.0f); !gas.isEmpty())
    {
        const Colour colour = cylinder.colour;
        g.setGradientFill(Gradient::vertical(colour.withAlpha(0.36f + 0.44f * glow), colour.withAlpha(0.12f), gas));
        g.fillRoundedRectangle(gas, 4.0f);
    }
    g.setColour(cylinder.colour.withAlpha(0.68f));
    g.drawRoundedRectangle(bore, 8.0f, 1.3f);

    drawBox(g, piston, 4.5f, Gradient::vertical(ivory, metal.darker(0.45f), piston), cylinder.colour.withAlpha(0.9f));
    light(g, cylinder.pin, cylinder.colour, 4.0f);

    label(g, cylinder.name, { x, stage().getY() + 8.0f }, cylinder.colour, 10.0f);
    label(g, fixed(cylinder.temperature, 0) + " K", { x, stage().getY() + 24.0f }, ivory, 13.0f);
}

void View::drawGate(Graphics& g) const
{
    // Drawn in paint, as moving the gate does not change the engine and so would not renew the
    // still picture.
    const double gate = picture.settings.gate / 360.0;
    g.setColour(brass.withAlpha(0.52f));
    g.drawLine({ onWheel(gate, radius() - 9.0f), gateHandle() }, 1.2f);
    light(g, gateHandle(), brass, 4.8f);
    label(g, "GATE", onWheel(gate, radius() + 29.0f), brass, 9.0f);
}

void View::drawNumbers(Graphics& g, const Reading& now) const
{
    const auto& [settings, model, state] = picture;
    // Anything that would be rounded to zero becomes exactly 0, which avoids "-0.000" and a colour
    // that flips on rounding noise when both sides are equally hot.
    const double work = std::abs(model.work()) < 0.0005 ? 0.0 : model.work();
    // Work per turn times turns per second gives watts: 2 J at 5 turns/s is 10 W. The rounded work
    // is used there too, so both lines reach zero together.
    const Readout readouts[] = {
        { "NET CYCLE WORK", fixed(work, 3) + " J", work >= 0.0 ? brass : coldHue },
        { "HOT / COLD WORK", fixed(model.hotWork, 2) + " / " + fixed(model.coldWork, 2) + " J", ivory },
        { "POWER AT 1X", fixed(settings.speed * work, 2) + " W", brass },
        { "LIVE PRESSURE", fixed(now.pressure / 100.0, 3) + " bar", ivory },
        { "HOT-SIDE GAS", fixed(100.0 * now.hotShare, 1) + "%", hotHue },
        { "REGEN. MEAN TEMP.", fixed(model.regeneratorTemperature, 1) + " K", pale },
        { "CRANK / TURNS", fixed(360.0 * state.crank, 1) + utf8("°  /  ") + String(state.cycles), brass },
    };
    drawReadouts(g, sections().readouts, 42.0f, readouts);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Point mouse = event.position;
    // The extra 15 px let a press reach the gate handle, which sits 9 px outside the rim.
    if (mouse.getDistanceFrom(hub()) > radius() + 15.0f)
        return {};
    const auto turnsAt = [centre = hub()](Point place) -> std::optional<float>       // near the hub any angle is a guess
    {
        if (place.getDistanceFrom(centre) < 4.0f)
            return {};
        // This angle is clockwise from the top, the same convention as onWheel, so the pointer and
        // the drawn parts agree.
        const float turns = centre.getAngleToPoint(place) / (float) fullTurn;
        return fraction(turns);
    };
    // Tested before the crank, so near the handle the gate wins even inside the wheel. The right
    // button moves the gate from anywhere on the wheel.
    if (event.mods.isRightButtonDown() || mouse.getDistanceFrom(gateHandle()) <= 13.0f)
        return Grip { .x = "stirlingGate",
                      .valueAt = [turnsAt](Point place) -> std::optional<Vec>
                      {
                          const auto turns = turnsAt(place);
                          // A quarter turn gives 90 degrees. The cap keeps the value below 360,
                          // and near the hub no value is given at all. The second number is idle,
                          // since this grip names no y parameter.
                          return turns ? std::optional(Vec { std::min(360.0f * *turns, 359.9f), 0.0f }) : std::nullopt;
                      },
                      .jumps = true };
    // This grip names no parameter: it works through gestures, a holdCrank for each move and a
    // releaseGesture at the end. The two belong together, as the release closes what the moves
    // began.
    return Grip { .jumps = true,
                  .moved = [this, turnsAt](Point place)
                  {
                      // A pointer too close to the hub posts nothing, so the crank is not thrown
                      // about by a random angle.
                      if (const auto turns = turnsAt(place))
                          postStep(holdCrank, { *turns, 0.0f });
                  },
                  .ended = [this] { post(releaseGesture); } };
}
} // namespace

const RoomPage& Room::page()
{
    // Filled by position, so the order of the members matters here. Static storage keeps the
    // returned reference valid after the call.
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::stirling
