// Every electron by its place and its velocity; below, the field that they make, and how its longest wave grew.
#include "rooms/PlasmaStreams.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::plasma
{
namespace
{
using namespace hues;

// ---- Controls

bool hasStreams(const Editor& editor) { return editor.chosen("plasmaRegime") == (int) Regime::streams; }
// Each regime other than streams counts as thermal, so exactly one of the two conditions used in
// the rows below holds at any time.
bool isThermal(const Editor& editor) { return !hasStreams(editor); }

// The ids tie several places together: rows lists them, hasStreams reads one of them, and press
// names the probe faders in its grip. An id renamed here has to be renamed there as well.
constexpr ControlRow controls[] = {
    choice("plasmaRegime", "Electron distribution")
        .help("Compare two drifting electron streams with a single thermal Maxwellian population."),
    fader("plasmaWaveNumber", "Wave number")
        .help("Set the normalized fundamental k. The cell length is 2*pi/k. Changing the distribution restarts the particle "
              "trajectories."),
    fader("plasmaSeed", "Density seed")
        .help("Imprint the initial sinusoidal density modulation. At zero, the sampled initial positions are uniform."),
    fader("plasmaThermalSpeed", "Thermal speed")
        .help("Set the Maxwellian velocity standard deviation and therefore the normalized Debye length."),
    fader("plasmaDrift", "Drift speed").help("Set the two average velocities to +u and -u in normalized units."),
    fader("plasmaBeamSpread", "Thermal spread")
        .help("Set the velocity standard deviation around each stream's average."),
    fader("plasmaVelocityRange", "Velocity view")
        .help("Zoom the vertical axis of phase space without changing the simulation."),
    fader("plasmaImpulse", "Drive strength")
        .help("Set the amplitude of the sinusoidal kick applied to electron velocities."),
    fader("plasmaThreshold", "Field gate")
        .help("Play separate cues above and below this fundamental field amplitude. The gate has hysteresis."),
    fader("plasmaClock", "Plasma clock")
        .help("Set the normalized plasma time advanced per real second at global time scale 1x."),
    fader("plasmaProbeA", "Probe A")
        .help("Move the first stationary electric probe across the periodic cell. It can also be dragged in the plot."),
    fader("plasmaProbeB", "Probe B")
        .help("Move the second stationary electric probe across the periodic cell. It can also be dragged in the plot."),
    button("plasmaSend", "Send impulse").gesture(sendImpulse)
        .help("Kick the electron distribution. Click the phase-space plot to choose the spatial phase or play MIDI to vary "
              "phase and strength."),
};
// The two conditional rows are equally high and their conditions exclude each other, so a change
// of regime swaps the faders without altering the total height.
constexpr LayoutRow rows[] = {
    { 45, { "plasmaRegime" } },                           { 7 },
    { 36, { "plasmaWaveNumber", "plasmaSeed" } },
    { 36, { "plasmaThermalSpeed" }, isThermal },
    { 36, { "plasmaDrift", "plasmaBeamSpread" }, hasStreams },
    { 36, { "plasmaVelocityRange", "plasmaImpulse" } },
    { 36, { "plasmaThreshold", "plasmaClock" } },
    { 36, { "plasmaProbeA", "plasmaProbeB" } },           { 3 },
    { 27, { "plasmaSend" } },                             { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour probeColours[] = { Colour(0xff7cf5d8), Colour(0xffc990ff) };  // the streams have them, too
// The accent is also the colour of probe A and of the first stream, so changing it in probeColours
// recolours the headline, the amplitude curve and the growth figure too.
const Colour accent = probeColours[0], warm { 0xfff2b778 }, blue { 0xff65b0df };
constexpr const char* probeNames[] = { "A", "B" };
// This is the width of the amplitude plot. It counts in the same unit as Moment::time, so a faster
// plasma clock makes the curve run faster but does not stretch it.
constexpr double historyLength = 28.0;         // plasma time

struct Moment
{
    // Steps times stepLength, not seconds on the wall. update keeps it rising within one run, and
    // drawHistory relies on that when it takes the newest entry as the end of its window.
    double time;
    float amplitude;
};

// The picture has two layers: paintStill draws what follows from the settings and the size, paint
// what changes with the simulation. Every rectangle is worked out anew from area, so drawing and
// mouse handling share the same geometry and cannot drift apart.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    // update raises the count with every change of the settings. Whatever paintStill draws must
    // therefore depend on settings or area alone; a value taken from the running state would not
    // raise it.
    float stillDependsOn() const override { return (float) drawing; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Click phase space to drive a sinusoidal velocity impulse. Drag either probe tab to move it across the "
               "periodic cell.";
    }

private:
    Rectangle<float> phasePanel() const;
    Rectangle<float> fieldPanel() const;
    // Equal in size to the field panel, one gap of 18 to its right. In an area 900 wide each gets
    // 852 / 2 - 9 = 417, and 417 + 18 + 417 fills the 852 between the margins.
    Rectangle<float> historyPanel() const
    {
        return fieldPanel().translated(fieldPanel().getWidth() + 18.0f, 0.0f);
    }
    Rectangle<float> phaseSpace() const { return inset(phasePanel(), 12.0f, 12.0f); }
    Rectangle<float> fieldPlot() const { return inset(fieldPanel(), 12.0f, 5.0f); }
    Rectangle<float> historyPlot() const { return inset(historyPanel(), 11.0f, 10.0f); }
    Point handle(std::size_t probe) const      // the second one higher, so that they never cover each other
    {
        return { acrossField(picture.settings.probes[probe]), fieldPlot().getBottom() - (probe == 0 ? 2.0f : 18.0f) };
    }
    // A place is a share of the cell from 0 to 1, here and in acrossPhases. The two plots differ
    // in width, so the same probe needs both.
    float acrossField(float place) const { return fieldPlot().getX() + place * fieldPlot().getWidth(); }
    float acrossPhases(float place) const { return phaseSpace().getX() + place * phaseSpace().getWidth(); }
    float levelOf(float amplitude) const;      // in the history

    void drawPhaseGrid(Graphics&) const;
    void drawHistoryGrid(Graphics&) const;
    void drawElectrons(Graphics&) const;
    void drawEvents(Graphics&) const;
    void drawFields(Graphics&) const;
    void drawHistory(Graphics&) const;
    void drawFigures(Graphics&) const;

    History<Moment, 900> history;
    int drawing = 0;                           // counts what stands still, but for the player
};

// The other panels are laid out from this one. In an area of 1000 by 700, 952 remain between the
// margins; 22 percent of that is 209, held to 180, and with the gap of 19 the panel becomes 753
// wide. Its height is 0.61 of the 602 left between top and bottom, about 367.
Rectangle<float> View::phasePanel() const
{
    Rectangle<float> work = inset(area, 24.0f, 0.0f);
    work.removeFromTop(65.0f);
    work.removeFromBottom(33.0f);
    work.removeFromRight(std::clamp(0.22f * work.getWidth(), 124.0f, 180.0f) + 19.0f);
    return work.withHeight(0.61f * work.getHeight());
}

// The limits keep the size from going negative in a small window. At a height of 200 the phase
// panel ends at 127.2, so the top would be 161.2 but the bottom 161; the panel then starts at 161
// with no height.
Rectangle<float> View::fieldPanel() const
{
    const float top = phasePanel().getBottom() + 34.0f, bottom = area.getHeight() - 39.0f;
    return { 24.0f, std::min(top, bottom), std::max((area.getWidth() - 48.0f) / 2.0f - 9.0f, 0.0f),
             std::max(bottom - top, 0.0f) };
}

// Equal ratios take equal heights, so exponential growth appears as a straight line. An amplitude
// of 0.1 lies at 2 / 3.4, or 0.59 of the height. Zero is raised to a thousandth first, because its
// logarithm is infinite, and anything above the range stays on the upper edge.
float View::levelOf(float amplitude) const
{
    const float share = (std::log10(std::max(amplitude, 0.001f)) + 3.0f) / 3.4f;           // from a thousandth to 2.5
    return historyPlot().getRelativePoint(0.0f, 1.0f - std::min(share, 1.0f)).y;
}

void View::update(const Picture& before, const Picture& now)
{
    if (entered || now.settings != before.settings)
        ++drawing;
    // A new generation or a step count that went back means another run. Its times start over, and
    // moments of the old run would break the rising order. Clearing has to come before adding, or
    // the first moment of the new run would be lost.
    if (entered || now.state.generation != before.state.generation || now.state.steps < before.state.steps)
        history.clear();
    // While the steps stand still nothing is added, so a halted simulation does not fill the
    // history with copies. The test for emptiness gives a freshly cleared history its first moment
    // even when the step count is unchanged.
    if (history.isEmpty() || now.state.steps != before.state.steps)
        history.add({ (double) now.state.steps * stepLength, now.state.amplitude });
}

// ---- What stands still until the player changes it

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, phasePanel().getCentre(),
                 { .title = "PLASMA STREAMS", .accent = accent,
                   .subject = "Electrostatic particle-in-cell model  /  Mobile electrons and uniform ions",
                   .hint = "Click phase space to drive  /  Drag either electric probe",
                   .inner = 0xff202d47, .outer = 0xff0d1220, .edge = blue.withAlpha(0.25f) });
    caption(g, "4,096 samples  /  Periodic x", inset(area, 24.0f, 9.0f).removeFromBottom(20.0f), pale, 9.0f, false,
            Justification::centredRight);
    for (const Rectangle<float>& panel : { phasePanel(), fieldPanel(), historyPanel() })
        drawBox(g, panel, 9.0f, Colour(0xff081422), blue.withAlpha(0.24f));
    drawPhaseGrid(g);
    // The titles sit above their panels, in the space of 34 that fieldPanel leaves under phase
    // space. Each pair shares one row, left and right.
    const auto titles = [&](Rectangle<float> panel, const char* left, Colour colour, const char* right, Colour other)
    {
        const Rectangle<float> row = inset(panel, 3.0f, 0.0f).withY(panel.getY() - 17.0f).withHeight(15.0f);
        caption(g, left, row, colour, 9.0f, true);
        caption(g, right, row, other, 9.0f, true, Justification::centredRight);
    };
    titles(fieldPanel(), "ELECTRIC FIELD", warm, "ELECTRON DENSITY", blue);
    titles(historyPanel(), "FUNDAMENTAL AMPLITUDE", accent, "LOG SCALE", pale);
    drawHistoryGrid(g);
}

void View::drawPhaseGrid(Graphics& g) const
{
    const Rectangle<float> frame = phaseSpace();
    for (int line = 0; line <= 8; ++line)
    {
        // A point on the diagonal supplies both the x of a vertical and the y of a horizontal
        // line, so one loop draws the whole grid.
        const Point cross = frame.getRelativePoint((float) line / 8.0f, (float) line / 8.0f);
        g.setColour(blue.withAlpha(line % 2 == 0 ? 0.15f : 0.068f));
        verticalLine(g, cross.x, frame.getY(), frame.getBottom());
        g.setColour(blue.withAlpha(line == 4 ? 0.31f : 0.085f));
        horizontalLine(g, cross.y, frame.getX(), frame.getRight());
    }
    // The probes can be drawn with the still layer because their places are settings: dragging one
    // changes the settings, and update then raises the count.
    for (std::size_t probe = 0; probe < std::size(probeColours); ++probe)
    {
        const float x = acrossPhases(picture.settings.probes[probe]);
        g.setColour(probeColours[probe].withAlpha(0.1f));
        g.fillRect(frame.withX(x - 3.0f).withWidth(6.0f));
        g.setColour(probeColours[probe].withAlpha(0.62f));
        verticalLine(g, x, frame.getY(), frame.getBottom());
    }
    const Rectangle<float> foot = frame.withY(phasePanel().getBottom() + 3.0f).withHeight(18.0f);
    caption(g, "0", foot, pale, 9.0f, false);
    caption(g, "POSITION   x / L", foot, pale, 9.0f, true, Justification::centred);
    caption(g, "1", foot, pale, 9.0f, false, Justification::centredRight);
    const String range = fixed(picture.settings.velocityRange, 1);
    const Rectangle<float> inner = inset(frame, 4.0f, 0.0f);
    caption(g, "+" + range, Rectangle<float>(inner).removeFromTop(14.0f), pale, 9.0f, false);
    caption(g, "-" + range, Rectangle<float>(inner).removeFromBottom(14.0f), pale, 9.0f, false);
}

void View::drawHistoryGrid(Graphics& g) const
{
    const Rectangle<float> frame = historyPlot();
    g.setColour(pale.withAlpha(0.13f));
    for (const float decade : { 0.001f, 0.01f, 0.1f, 1.0f })
        g.drawLine({ { frame.getX(), levelOf(decade) }, { frame.getRight(), levelOf(decade) } }, 1.0f);
    // The gate goes through levelOf like the curve itself, so the curve meets this line just where
    // the amplitude equals the threshold.
    const float gate = levelOf(picture.settings.threshold);
    g.setColour(warm.withAlpha(0.53f));
    g.drawLine({ { frame.getX(), gate }, { frame.getRight(), gate } }, 1.0f);
    caption(g, "GATE", { frame.getRight() - 34.0f, gate - 13.0f, 34.0f, 12.0f }, warm, 8.0f, true,
            Justification::centredRight);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    // At generation 0 the electrons are left out, while the fields, the history and the figures
    // are drawn regardless.
    if (picture.state.generation != 0)
        drawElectrons(g);
    drawEvents(g);
    drawFields(g);
    drawHistory(g);
    drawFigures(g);
}

// One by one they are drawn several times faster than as a list.
void View::drawElectrons(Graphics& g) const
{
    constexpr float size = 1.4f;
    const Rectangle<float> frame = phaseSpace();
    const bool streams = picture.settings.start.regime == Regime::streams;
    const float range = picture.settings.velocityRange;
    // Going through the electrons once per stream lets the colour be set twice instead of
    // thousands of times. In the thermal regime both passes use the same blue.
    for (const int stream : { 0, 1 })
    {
        g.setColour((streams ? probeColours[stream] : blue.brighter(0.25f)).withAlpha(0.53f));
        for (int i = 0; i < electronCount; ++i)
        {
            const auto [place, velocity] = picture.state.electrons[(std::size_t) i];
            // The first half of each group belongs to stream 0, the second to stream 1: with
            // groups of 8, electron 3 gives 3 / 4 = 0 and electron 13 gives 5 / 4 = 1. groupLength
            // must be even, or the last of a group would yield 2 and never be drawn. Electrons
            // beyond the range are left out, not pressed to the edge.
            if (std::abs(velocity) <= range && i % groupLength / (groupLength / 2) == stream)
                g.fillRect(Rectangle<float>(size, size).withCentre(
                    frame.getRelativePoint(place, 0.5f - 0.5f * velocity / range)));
        }
    }
}

void View::drawEvents(Graphics& g) const
{
    eachFlash({ Contact::plasmaKick, Contact::plasmaProbeB }, 430.0, [&](const Flash& flash, float age)
    {
        // This relies on the kick, probe A and probe B following one another in Contact, which
        // gives -1, 0 and 1.
        const int probe = (int) flash.contact - (int) Contact::plasmaProbeA;               // -1: a kick
        // A kick carries its position as an x from -3.8 to 3.8, turned here into a share of the
        // cell: 1.9 becomes 0.75. A probe's line uses the present setting and so follows a probe
        // that is dragged while it fades.
        const float place = probe < 0 ? flash.position.x / 7.6f + 0.5f : picture.settings.probes[(std::size_t) probe];
        g.setColour((probe < 0 ? warm : probeColours[probe]).withAlpha(0.75f * (1.0f - age)));
        verticalLine(g, acrossPhases(place), phaseSpace().getY(), phaseSpace().getBottom());
    });
}

void View::drawFields(Graphics& g) const
{
    const Rectangle<float> frame = fieldPlot();
    const State& state = picture.state;
    g.setColour(pale.withAlpha(0.22f));
    g.drawLine({ frame.getRelativePoint(0.0f, 0.5f), frame.getRelativePoint(1.0f, 0.5f) }, 1.0f);

    // The scale is returned with the path so that others can place points on the same curve.
    const auto curve = [&](const Grid& grid, float middle)
    {
        float largest = 0.0f;
        for (const float value : grid)
            largest = std::max(largest, std::abs(value - middle));
        // The lower limit prevents a division by zero and keeps a nearly flat curve looking flat.
        // The factor leaves air at the edges: a largest value of 1 reaches 1 / 1.15 = 0.87 of the
        // half height.
        const float scale = std::max(0.08f, 1.15f * largest);
        Trace trace;
        for (std::size_t i = 0; i <= grid.size(); ++i)     // the last point is the first one again
        {
            const float height = (grid[i % grid.size()] - middle) / scale;
            trace.add(frame.getRelativePoint((float) i / (float) grid.size(), 0.5f - 0.5f * height));
        }
        return std::pair(trace.path(), scale);
    };
    g.setColour(blue.withAlpha(0.65f));
    // Density is measured from 1 and the field from 0, each with its own scale, so their heights
    // cannot be compared with each other.
    g.strokePath(curve(state.density, 1.0f).first, juce::PathStrokeType(1.1f));
    const auto [field, scale] = curve(state.field, 0.0f);
    luminousPath(g, field, warm);

    for (std::size_t probe = 0; probe < std::size(probeColours); ++probe)
    {
        const Colour colour = probeColours[probe];
        const float place = picture.settings.probes[probe], x = acrossField(place);
        g.setColour(colour.withAlpha(0.56f));
        g.drawLine({ { x, frame.getY() }, { x, frame.getBottom() } }, 1.0f);
        // Dividing by the scale of the field curve is what keeps the light on that curve.
        light(g, frame.getRelativePoint(place, 0.5f - 0.5f * fieldAt(state.field, place) / scale), colour, 3.7f);
        drawBox(g, Rectangle<float>(16.0f, 16.0f).withCentre(handle(probe)), 4.0f, Colour(0xff152231),
                colour.withAlpha(0.84f));
        label(g, probeNames[probe], handle(probe), colour, 9.0f);
    }
}

void View::drawHistory(Graphics& g) const
{
    if (history.isEmpty())
        return;
    // Until 28 units have passed the window begins at 0 and the curve grows from the left;
    // afterwards the window slides. With the newest moment at 40 it begins at 12, and a moment at
    // 19 lies at 7 / 28, a quarter of the width.
    const double begin = std::max(history.newest().time - historyLength, 0.0);
    Trace curve;
    for (std::size_t i = 0; i < history.size(); ++i)
        if (const auto [time, amplitude] = history[i]; time >= begin)
        {
            const auto share = (float) ((time - begin) / historyLength);
            curve.add({ historyPlot().getRelativePoint(share, 0.0f).x, levelOf(amplitude) });
        }
    luminousPath(g, curve.path(), accent);
}

void View::drawFigures(Graphics& g) const
{
    const auto& [settings, state] = picture;
    const Start& start = settings.start;
    const double energy = state.kinetic + state.electric;
    // The change is a percentage of the earlier energy: from 2.00 to 2.01 is 0.5. Without a
    // positive earlier energy there is nothing to divide by, and 0 is shown.
    const double gain = state.energyBefore > 0.0f ? 100.0 * (energy / state.energyBefore - 1.0) : 0.0;
    const bool streams = start.regime == Regime::streams;
    const Readout readouts[] = {
        { "FUNDAMENTAL  |E1|", fixed(state.amplitude, 4), warm },
        { "CELL LENGTH", fixed(state.length, 3), ivory },
        { "PLASMA TIME", fixed((double) state.steps * stepLength, 2), ivory },
        streams ? Readout { "COLD GROWTH EST.", fixed(coldGrowth(start.waveNumber, start.drift), 4), accent }
                : Readout { "DEBYE SCALE   k x LD", fixed(start.waveNumber * start.spread, 4), blue },
        { "ELECTRIC ENERGY", fixed(state.electric, 5), warm },
        { "TOTAL ENERGY DRIFT", fixed(gain, 3) + " %", pale },
    };
    // withX keeps the old width, so the right edge is set afterwards; the panel fills what
    // phasePanel left free, and its width never falls below zero.
    Rectangle<float> panel = phasePanel().withX(phasePanel().getRight() + 19.0f);
    panel.setRight(std::max(area.getWidth() - 24.0f, panel.getX()));
    drawBox(g, panel, 9.0f, Colour(0xff101a2b).withAlpha(0.86f));
    const Rectangle<float> column = inset(panel, 12.0f, 12.0f);
    // The 6 is the number of readouts above and must change with it. A column 240 high gives rows
    // of 40, one of 300 stops at 43.
    drawReadouts(g, column, std::min(column.getHeight() / 6.0f, 43.0f), readouts, 14.0f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (!event.mods.isLeftButtonDown())
        return {};
    const float toA = event.position.getDistanceFrom(handle(0)), toB = event.position.getDistanceFrom(handle(1));
    // The handles are tested before phase space. Even with both probes at one place they stand 16
    // apart, so the nearer one wins, and A wins a tie.
    if (std::min(toA, toB) <= 13.0f)
        return Grip { .x = toA <= toB ? "plasmaProbeA" : "plasmaProbeB",
                      .valueAt = [this](Point now) { return Vec { shareOf(fieldPlot(), now).x, 0.0f }; } };
    // A kick is sent once with the press, its x as a share of the cell. No grip is returned, so
    // moving the mouse on does not send more.
    if (phaseSpace().contains(event.position))
        post(sendImpulse, { shareOf(phaseSpace(), event.position).x, 0.0f });
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::plasma
