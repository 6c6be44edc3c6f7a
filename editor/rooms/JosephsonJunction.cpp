// The phase as a ball in the valleys of its energy, what is measured, and below its voltage over time or over the current.
#include "rooms/JosephsonJunction.h"

#include "common/Turn.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>
#include <numbers>

namespace kelmo::josephson
{
namespace
{
using namespace hues;

// ---- Controls

constexpr RoomTab tabs[] = {
    { "Drive", "Set the bias, microwave and current pulses." },
    { "Circuit", "Set the physical units and readout options." },
    { "Cues", "Switch the eight sonification events independently." },
};

// These names recur as plain strings in the rows below and in the grips of View::press, so a
// renamed control must be changed in all of those places.
constexpr ControlRow controls[] = {
    fader("junctionBias", "DC bias")
        .help("Set the DC current in units of the junction's critical current. With the sweep on, this is its centre."),
    fader("junctionRf", "Microwave level")
        .help("Set the sinusoidal microwave current amplitude in units of the critical current. Zero removes the drive."),
    fader("junctionFrequency", "RF frequency")
        .help("Set the microwave frequency as a fraction of the characteristic Josephson frequency."),
    fader("junctionBeta", "McCumber beta")
        .help("Set the dimensionless capacitive inertia. Larger values allow hysteresis and longer transients."),
    fader("junctionPulse", "Pulse current")
        .help("Set the starting amplitude of a decaying current pulse. MIDI velocity scales it."),
    fader("junctionClock", "Local clock")
        .help("Set normalized Josephson time per real second. This changes sonification timing."),
    fader("junctionSweepSpan", "Sweep span")
        .help("Set the amplitude of the triangular bias sweep on either side of the centre current."),
    fader("junctionSweepPeriod", "Sweep period")
        .help("Set the physical model time needed for one full upward and downward scan."),
    toggle("junctionSweep", "Sweep DC bias")
        .help("Scan the current through the critical value and any driven voltage steps."),

    fader("junctionIc", "Critical I (µA)")
        .help("Set the physical critical current used in the voltage and frequency conversions."),
    fader("junctionResistance", "Shunt R (ohms)")
        .help("Set the shunt resistance. The characteristic voltage is critical current times resistance."),
    fader("junctionGate", "Voltage gate")
        .help("Set the magnitude of averaged normalized voltage at which two independent crossing cues are sent."),
    fader("junctionTraceSpan", "Trace time span")
        .help("Set the length of junction history shown on the time trace and current-voltage plot."),
    toggle("junctionDisplay", "Show current-voltage plot")
        .help("Plot the observed average voltage against the bias current. Drag in this view to set the manual bias."),

    button("junctionPositive", "Positive pulse").gesture(positivePulse)
        .help("Inject positive current. MIDI notes from middle C upward do the same."),
    button("junctionNegative", "Negative pulse").gesture(negativePulse)
        .help("Inject negative current. MIDI notes below middle C do the same."),
};
// The number in onTab and notOnTab is the position in tabs: 0 Drive, 1 Circuit, 2 Cues. The two
// pulse buttons are listed once but excluded only from Cues, so they stand below the faders of
// both other tabs.
constexpr LayoutRow rows[] = {
    { 36, { "junctionBias", "junctionRf" }, onTab<0> },
    { 36, { "junctionFrequency", "junctionBeta" }, onTab<0> },
    { 36, { "junctionPulse", "junctionClock" }, onTab<0> },
    { 36, { "junctionSweepSpan", "junctionSweepPeriod" }, onTab<0> },    { 5, {}, onTab<0> },
    { 27, { "junctionSweep" }, onTab<0> },                               { 6, {}, onTab<0> },

    { 36, { "junctionIc", "junctionResistance" }, onTab<1> },
    { 36, { "junctionGate", "junctionTraceSpan" }, onTab<1> },           { 5, {}, onTab<1> },
    { 27, { "junctionDisplay" }, onTab<1> },                             { 6, {}, onTab<1> },

    { 4, {}, notOnTab<2> },
    { 26, { "junctionPositive", "junctionNegative" }, notOnTab<2> },
    eventSwitches(Room::card.events, onTab<2>),
};

// ---- The picture

const Colour mint { 0xff77efdf }, amber { 0xfffdba86 }, violet { 0xffb5a7ff }, glass { 0xff0c1220 };
// The window runs from -3 pi to 3 pi, which is three whole turns with the middle valley at zero.
constexpr double edge = 3.0 * std::numbers::pi;        // of the phases that are shown, radians

// Each update adds at most one moment to the history, and painting only reads it. The drawing and
// the mouse use the same plot, extents and gate tag, so a change to one of these moves the lines
// and their grips together.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    void paintStill(Graphics&) const override;
    // The display switch is the one setting that paintStill reads, as it swaps the titles and the
    // hint. The switch is turned into a number to serve as the key.
    float stillDependsOn() const override { return settings().display ? 1.0f : 0.0f; }
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Click either side of the phase landscape to pulse the current. Drag the voltage gate, or drag the I-V plot "
               "in manual mode.";
    }

private:
    // The values are narrowed to float for drawing, but the time stays a double: update compares
    // it for equality with the time of the state, and rounding could make a repeated state look
    // new.
    struct Moment
    {
        double time;
        float voltage, current, bias, mean;
        // Without a sweep this is true, so a resting or hand-set bias is drawn as part of the
        // rising curve.
        bool rising;                           // the bias, or it rests
    };

    const Settings& settings() const { return picture.settings; }
    const State& state() const { return picture.state; }

    // The last argument is the readings column plus its gap of 15 px, the same gap that
    // drawReadings passes to columnBeside. The column takes 23.6 % of the content width within
    // limits: a width of 700 gives 165.2 px, one of 500 gives 138 and one of 900 gives 185.
    Rectangle<float> field() const
    {
        return fieldBeside(area, 63.0f, 152.0f, 15.0f + std::clamp(0.236f * content(area).getWidth(), 138.0f, 185.0f));
    }
    // The 31 px above hold the title strip of paintStill, and another 31 px stay free below. In a
    // low area the height stops at zero instead of turning negative.
    Rectangle<float> monitor() const
    {
        const float top = field().getBottom() + 31.0f;
        return content(area).withY(top).withHeight(std::max(area.getBottom() - top - 31.0f, 0.0f));
    }
    Rectangle<float> plot() const { return inset(monitor(), 12.0f, 10.0f); }
    // The current-voltage plot reaches back at least one sweep period, so that a full scan up and
    // down can be seen: a trace span of 20 with a period of 60 gives 60.
    double spanOfTime() const
    {
        return settings().display ? std::max(settings().sweepPeriod, settings().traceSpan) : settings().traceSpan;
    }
    // Held at zero, so a young trace grows from the left edge and scrolls only once it fills the
    // span. With a span of 40, time 10 puts the newest moment a quarter of the way across, and
    // time 100 starts the view at 60.
    double firstTime() const { return std::max(state().time - spanOfTime(), 0.0); }
    float voltageExtent() const;               // from the middle of the plot to its edges
    // Half the width of the current axis. It covers the far end of the sweep with a little room: a
    // bias of -2 with a sweep span of 1.5 gives 3.65, and small values keep the axis at 3.
    float biasExtent() const
    {
        const double sweep = settings().sweep ? settings().sweepSpan : 0.0;
        return (float) std::max(3.0, std::abs(settings().bias) + sweep + 0.15);
    }
    // Zero lies on the middle line and a positive voltage above it. Each call scans the history
    // through voltageExtent, so loops over the moments should take the extent once instead.
    float heightOf(double voltage) const
    {
        return plot().getCentreY() - (float) voltage / voltageExtent() * plot().getHeight() / 2.0f;
    }
    // Only the positive gate has a tag. drawLevels paints it here and press looks for the mouse
    // here.
    Point gateTag() const { return { plot().getRight(), heightOf(settings().gate) }; }
    // A lock takes precedence over the sign of the voltage, and a voltage of exactly zero counts
    // as positive.
    Colour ballColour() const { return state().locked ? mint : state().voltage >= 0.0 ? amber : violet; }

    void drawLandscape(Graphics&) const;
    void drawReadings(Graphics&) const;
    void drawLevels(Graphics&) const;
    void drawOverTime(Graphics&) const;
    void drawOverCurrent(Graphics&) const;

    History<Moment, 4096> history;
};

void View::update(const Picture&, const Picture& now)
{
    // The names bind by position: the settings come first in Picture, then the state.
    const auto& [s, current] = now;
    // A time that runs backwards means a restarted model. Keeping the old moments would draw a
    // line back across the plot.
    if (entered || (!history.isEmpty() && current.time < history.newest().time))
        history.clear();
    // A picture with an unchanged time adds nothing, so repeated updates don't fill the history
    // with copies. Together with the clearing above, this keeps the times strictly rising.
    if (history.isEmpty() || history.newest().time != current.time)
        history.add({ current.time, (float) current.voltage, (float) currentNow(current, s), (float) biasNow(current, s),
                      (float) current.meanVoltage, !s.sweep || current.sweepPhase < 0.5 });
}

// The scale never falls below 1.4 and leaves 15 % beyond the gate and 8 % beyond the curves. A
// gate of 1 keeps 1.4, a gate of 2 gives 2.3, and a peak of 3 gives 3.24.
float View::voltageExtent() const
{
    float extent = std::max(1.4f, 1.15f * std::abs((float) settings().gate));
    for (std::size_t i = 0; i < history.size(); ++i)
    {
        const Moment& moment = history[i];
        // Each view counts just the curves it draws: the averaged voltage here, the momentary
        // voltage and current over time. In the time view a peak stops counting once it has left
        // the span, and the scale can shrink again.
        if (settings().display)
            extent = std::max(extent, 1.08f * std::abs(moment.mean));
        else if (moment.time >= firstTime())
            extent = std::max(extent, 1.08f * std::max(std::abs(moment.voltage), std::abs(moment.current)));
    }
    return extent;
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, field().getCentre(),
                 { .title = "JOSEPHSON JUNCTION", .accent = mint,
                   .subject = "A driven superconducting junction  /  Dissipative phase model",
                   .inner = 0xff2f2949, .outer = 0xff0e1422, .edge = violet.withAlpha(0.25f) });
    drawBox(g, field(), 10.0f, glass, violet.withAlpha(0.23f));
    const Rectangle<float> names = inset(field(), 12.0f, 7.0f).removeFromTop(15.0f);
    caption(g, "PHASE POTENTIAL", names, violet, 9.0f, true);
    caption(g, "U / E_J", names, pale, 9.0f, false, Justification::centredRight);

    const bool isPlot = settings().display;
    const Rectangle<float> title = monitor().translated(0.0f, -18.0f).withHeight(16.0f);
    caption(g, isPlot ? "CURRENT-VOLTAGE TRACE" : "VOLTAGE AND DRIVE", title, pale, 9.0f, true);
    caption(g, isPlot ? "Bias I / I_c     Voltage V / (I_c R)" : "V / (I_c R)    I / I_c", title, mint, 9.0f, false,
            Justification::centredRight);
    drawBox(g, monitor(), 9.0f, glass);
    drawLowHint(g, area, isPlot ? "Teal rising bias   /   Amber falling bias"
                                : "Teal voltage   /   Amber drive   /   Drag the voltage gate");
}

// ---- What moves

void View::paint(Graphics& g) const
{
    drawBadge(g, area, state().locked ? "PHASE LOCK   n = " + String(state().step)
                       : settings().rf > 0.0 ? String("MICROWAVE DRIVE") : String("DC BIAS"),
              state().locked ? mint : violet);
    drawLowNote(g, area, "t " + String(state().time, 2), violet);
    drawLandscape(g);
    drawReadings(g);
    drawLevels(g);
    // This comes last because the clip lasts until the function returns. It holds the traces
    // inside the monitor and must not cut off the badge, the landscape or the readings.
    const Graphics::ScopedSaveState clip(g);
    g.reduceClipRegion(inset(monitor(), 3.0f, 3.0f).toNearestInt());
    settings().display ? drawOverCurrent(g) : drawOverTime(g);
}

// The current tilts the valleys; above the critical one the ball rolls on and on.
void View::drawLandscape(Graphics& g) const
{
    const Graphics::ScopedSaveState clip(g);
    g.reduceClipRegion(inset(field(), 2.0f, 2.0f).toNearestInt());
    const Rectangle<float> face = inset(field(), 14.0f, 22.0f);
    const double current = currentNow(state(), settings());
    // At the edges of the window the tilt adds up to 3 pi times the current and the cosine at most
    // 1, so the whole curve fits with 0.32 to spare. A current of 1 gives about 10.74, and without
    // current the scale is 1.55.
    const double highest = std::max(1.55, edge * std::abs(current) + 1.32);
    const auto xOf = [&](double phase) { return face.getCentreX() + (float) (phase / edge) * face.getWidth() / 2.0f; };
    const auto yOf = [&](double energy)
    {
        return face.getCentreY() - (float) (energy / highest) * face.getHeight() / 2.0f;
    };
    // The energy is -i * phase - cos(phase), with slope sin(phase) - i. Valleys therefore exist
    // only while the current is below 1 in size; at 1.2 the curve falls all the way.
    const auto at = [&](double phase) { return Point(xOf(phase), yOf(-current * phase - std::cos(phase))); };

    // Without current the hilltops lie at the odd multiples of pi. The brighter pair at -pi and pi
    // bounds the middle valley.
    for (int turn = -3; turn <= 3; ++turn)
    {
        g.setColour(violet.withAlpha(std::abs(turn) == 1 ? 0.24f : 0.095f));
        verticalLine(g, xOf(turn * std::numbers::pi), face.getY(), face.getBottom());
    }
    // The outer two lines are the top and bottom of the face at any scale, while those at 0.5 draw
    // closer to the middle as the tilt grows.
    for (const double energy : { -highest, -0.5, 0.0, 0.5, highest })
    {
        g.setColour(violet.withAlpha(energy == 0.0 ? 0.19f : 0.08f));
        horizontalLine(g, yOf(energy), face.getX(), face.getRight());
    }
    Trace energy;
    // The steps run from -1 to 1 times the edge, which is 80 points for each turn of the phase.
    for (int i = 0; i <= 240; ++i)
        energy.add(at((i / 120.0 - 1.0) * edge));
    luminousPath(g, energy, violet);

    // The ball uses the same function as the curve, so it stays on the line however the current
    // tilts it. A phase far outside the window would be clipped away; the net turns are given as a
    // number below.
    const Point ball = at(state().phase);
    const Colour colour = ballColour();
    g.setColour(colour.withAlpha(0.13f));
    disc(g, ball, 20.0f);
    light(g, ball, colour, 6.0f);
    g.setColour(colour.withAlpha(0.71f));
    ring(g, ball, 10.0f, 1.0f);

    const Rectangle<float> foot = inset(field(), 12.0f, 4.0f).removeFromBottom(13.0f);
    caption(g, "Phase window follows current well", foot, pale, 9.0f, false);
    caption(g, String(state().winding) + " net turns", foot, colour, 9.0f, true, Justification::centredRight);
}

// The unit brings its own leading space, and it passes through utf8 because some units contain a
// micro sign.
String number(double value, const char* unit) { return fixed(value, 3) + utf8(unit); }

void View::drawReadings(Graphics& g) const
{
    const Settings& s = settings();
    const double microvolts = 1.0e6 * s.voltageScale(), hertz = s.characteristicHz();
    // With the microwave on, the reading is the plateau voltage instead of the running mean.
    const double measured = s.rf > 0.0 ? plateauVoltage(state(), s) : state().meanVoltage;
    // Solves beta = 2 pi * f * R * C for C, with f the characteristic frequency. Beta 1 at 100 GHz
    // and 1 ohm gives about 1.59 pF.
    const double picofarads = 1.0e12 * s.beta / (fullTurn * hertz * s.resistance);
    // Step n lies at n times the drive frequency in normalized voltage, as do the dashes in
    // drawLevels. Step 2 at frequency 0.3 is 0.6, or 60 µV where the voltage scale is 100 µV. The
    // text is shown only during a lock.
    const String step = String(state().step) + "   /   " + number(microvolts * state().step * s.frequency, " µV");
    const Readout readings[] = {
        { "MEASURED DC", number(microvolts * measured, " µV"), mint },
        { "LOCKED STEP", state().locked ? step : String("Scanning phase"), violet },
        { "MICROWAVE FREQ.", s.rf > 0.0 ? number(1.0e-9 * s.frequency * hertz, " GHz") : String("Drive off"), amber },
        { "DC BIAS CURRENT", number(biasNow(state(), s) * s.criticalCurrent, " µA"), amber },
        { "EQUIVALENT C", number(picofarads, " pF"), violet },
        { "JUNCTION VOLTAGE", number(microvolts * state().voltage, " µV"), mint },
    };
    const Rectangle<float> card = columnBeside(area, field(), 15.0f);
    drawBox(g, card, 9.0f, Colour(0xff171f36));
    const Rectangle<float> column = inset(card, 11.0f, 8.0f);
    // The rows share the height of the column by the size of the array, so another reading makes
    // all of them lower.
    drawReadouts(g, column, column.getHeight() / (float) std::size(readings), readings, 15.0f);
}

void View::drawLevels(Graphics& g) const
{
    const Rectangle<float> face = plot();
    g.setColour(pale.withAlpha(0.24f));
    horizontalLine(g, heightOf(0.0), face.getX(), face.getRight());
    g.setColour(violet.withAlpha(0.48f));
    for (const double gate : { settings().gate, -settings().gate })
        horizontalLine(g, heightOf(gate), face.getX(), face.getRight());
    g.fillRoundedRectangle(Rectangle<float>(8.0f, 9.0f).withCentre(gateTag()), 2.0f);

    g.setColour(mint.withAlpha(0.25f));
    // Marks where driven voltage steps are expected, so it needs both the plot and the microwave.
    // Step 0 is left out because the zero line is already there, and steps beyond the plot are
    // skipped: at frequency 0.6 and extent 1.4, steps 1 and 2 are drawn but 3, at 1.8, is not.
    for (int step = -3; step <= 3 && settings().display && settings().rf > 0.0; ++step)
        if (const float y = heightOf(step * settings().frequency); step != 0 && face.getY() <= y && y <= face.getBottom())
            drawDashes(g, { face.getX(), y }, { face.getRight(), y });
}

void View::drawOverTime(Graphics& g) const
{
    const Rectangle<float> face = plot();
    const float extent = voltageExtent();
    Trace voltage, current;
    for (std::size_t i = 0; i < history.size(); ++i)
    {
        const Moment& moment = history[i];
        if (moment.time < firstTime())
            continue;
        const float x = face.getX() + (float) ((moment.time - firstTime()) / spanOfTime()) * face.getWidth();
        // The same mapping as heightOf, but with the extent taken once before the loop. heightOf
        // would go through the whole history again for every moment.
        const auto y = [&](float value) { return face.getCentreY() - value / extent * face.getHeight() / 2.0f; };
        voltage.add({ x, y(moment.voltage) });
        current.add({ x, y(moment.current) });
    }
    luminousPath(g, current, amber);
    luminousPath(g, voltage, mint);
}

// Up and down are two curves: where the phase has much inertia, they differ.
void View::drawOverCurrent(Graphics& g) const
{
    constexpr float shortest = 1.5f;           // px; a sweep gives thousands of moments
    const Rectangle<float> face = plot();
    const float extent = voltageExtent(), widest = biasExtent();
    const auto at = [&](double bias, double mean)
    {
        return Point(face.getCentreX() + (float) bias / widest * face.getWidth() / 2.0f,
                     face.getCentreY() - (float) mean / extent * face.getHeight() / 2.0f);
    };
    // The order matters, as the rising flag is used as the index and the colours below follow it.
    Path curves[2];                            // falling, rising
    // The last moment within the span. When the direction changes, a new subpath starts, so that
    // two separate scans in one direction aren't joined by a false line across the plot.
    const Moment* before = nullptr;
    for (std::size_t i = 0; i < history.size(); ++i)
    {
        const Moment& moment = history[i];
        if (moment.time < firstTime())
            continue;
        Path& curve = curves[moment.rising ? 1 : 0];
        const Point point = at(moment.bias, moment.mean);
        if (before == nullptr || before->rising != moment.rising)
            curve.startNewSubPath(point);
        else if (point.getDistanceFrom(curve.getCurrentPosition()) >= shortest)
            curve.lineTo(point);
        // Set even when the point was too close to be drawn, because only its direction is
        // compared.
        before = &moment;
    }
    luminousPath(g, curves[0], amber);
    luminousPath(g, curves[1], mint);
    // Taken from the state itself, so the light shows the present point even if the curve dropped
    // its last one as too near.
    light(g, at(biasNow(state(), settings()), state().meanVoltage), mint, 3.3f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Point mouse = event.position;
    const Rectangle<float> face = plot();
    if (!event.mods.isLeftButtonDown() || field().isEmpty())
        return {};
    // The tag is tested before the plot, since it sits on the plot's edge and would otherwise lose
    // clicks to the bias drag. The reach of 13 px is wider than the tag. The value inverts
    // heightOf: 25 px above the middle of a 100 px plot with extent 1.4 is 0.7. The extent is
    // fixed at the press, because the gate itself can change it during the drag.
    if (mouse.getDistanceFrom(gateTag()) <= 13.0f)
        return Grip { .x = "junctionGate", .valueAt = [face, extent = voltageExtent()](Point now)
                      { return Vec { (face.getCentreY() - now.y) * 2.0f * extent / face.getHeight(), 0.0f }; } };
    // While the sweep runs, the bias fader is only the centre of the scan, so the plot can't be
    // dragged then. With a width of 300 and an extent of 3, a mouse 50 px right of the middle
    // gives a bias of 1.
    if (settings().display && !settings().sweep && face.contains(mouse))
        return Grip { .x = "junctionBias",
                      .valueAt = [face, extent = biasExtent()](Point now)
                      { return Vec { (now.x - face.getCentreX()) * 2.0f * extent / face.getWidth(), 0.0f }; },
                      .jumps = true };
    // A pulse happens once at the press and leaves nothing to drag, so no grip is returned. The
    // exact middle counts as the positive side.
    if (field().contains(mouse))
        post(mouse.x < field().getCentreX() ? negativePulse : positivePulse);
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>, .tabs = tabs };
    return page;
}
} // namespace kelmo::josephson
