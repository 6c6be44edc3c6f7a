// The magnet on its rail through the coil, the meters of its circuit, and the last four seconds of voltage and current.
#include "rooms/FaradayCoil.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::induction
{
namespace
{
using namespace hues;

// ---- Controls

constexpr ControlRow controls[] = {
    fader("faradayMoment", "Dipole moment (A·m²)")
        .help("Set the magnet's signed axial dipole moment. Crossing zero flips the magnet and reverses the induced "
              "voltage."),
    fader("faradayTurns", "Coil turns"),
    fader("faradayResistance", "Resistance (Ω)")
        .help("Set the resistance of the closed loop. At zero, the ideal coil stores magnetic energy without resistive "
              "heating."),
    fader("faradayInductance", "Inductance (mH)")
        .help("Set the winding inductance. Larger inductance makes the current change more slowly."),
    fader("faradayRelease", "Offset (mm)")
        .help("The magnet starts at rest at this signed axial displacement. You can also pull it along the rail."),
    fader("faradayRadius", "Radius (mm)")
        .help("Set the circular winding radius, which changes both flux and the rate at which it varies near the magnet."),
    fader("faradayFrequency", "Spring (Hz)")
        .help("Set the mechanical oscillation frequency with the coil open, or the imposed motion frequency in motor "
              "drive."),
    fader("faradayTrigger", "Gate (mV)")
        .help("The positive and negative voltage events arm when their magnitude reaches this threshold."),
    button("faradayPull", "Release magnet").gesture(mainGesture)
        .help("Release the magnet from the starting position. MIDI pitch parity selects the side and velocity scales "
              "displacement."),
    toggle("faradayOpen", "Open circuit")
        .help("Open the ideal winding switch. Induced voltage still appears while current and magnetic braking vanish."),
    toggle("faradayDrive", "Motor drive")
        .help("Make an ideal external drive maintain the oscillation. Switch it off to let the coil slow the magnet through "
              "magnetic feedback."),
};
// Each row gives a height and the ids of the controls that share it; a height alone leaves a gap.
// The ids have to match those in controls.
constexpr LayoutRow rows[] = {
    { 36, { "faradayMoment" } },
    { 36, { "faradayTurns" } },
    { 36, { "faradayResistance" } },
    { 36, { "faradayInductance" } },
    { 36, { "faradayRelease", "faradayRadius" } },
    { 36, { "faradayFrequency", "faradayTrigger" } }, { 5 },
    { 25, { "faradayPull", "faradayOpen" } },         { 5 },
    { 27, { "faradayDrive" } },                       { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour orange(0xffffbf84), cyan(0xff8ce0e8), pink(0xffed7590), dark(0xff121923);
// onRail() and the grip in press() both scale by this, so the magnet stays under the mouse
// whatever its value.
constexpr float railEnd = 0.2f;                        // m to each side
constexpr double shownSeconds = 4.0;

// The time comes from the simulation's step count and not from a clock, so the curve does not
// depend on how often the editor updates.
struct Sample
{
    double time;                                       // seconds since the release
    double voltage;                                    // mV
    double current;                                    // mA
};

void drawPane(Graphics& g, Rectangle<float> area)
{
    drawBox(g, area, 9.0f, dark.withAlpha(0.73f), cyan.withAlpha(0.16f));
}

// Draws everything from the latest picture; only the trace and the pulled flag are kept here.
// update() feeds the trace, shownMotion() decides which motion is on show, and the draw methods
// take that motion so that they agree with each other. The layout functions derive their
// rectangles from area on each call, so a resize needs no further work.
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
        return "Pull the magnet along the rail and release it to induce a voltage pulse. Open the circuit to compare the "
               "voltage with zero current.";
    }

private:
    Rectangle<float> stage() const
    {
        // The top gives way in a low view, so the height cannot go negative: 600 px give 95 to
        // 318, while 100 px give an empty stage at 53.
        const float bottom = 0.53f * area.getHeight(), top = std::min(bottom, 95.0f);
        return { 22.0f, top, std::max(area.getWidth() - 44.0f, 0.0f), bottom - top };
    }
    float railHeight() const { return stage().getCentreY() - 6.0f; }
    float railLength() const { return 0.43f * stage().getWidth(); }            // px to each side
    Point onRail(double place) const
    {
        // A magnet beyond the rail is drawn at its end. On a stage 900 px wide the rail reaches
        // 387 px to each side, so 0.1 m lies 193.5 px right of the centre.
        const float share = std::clamp((float) place / railEnd, -1.0f, 1.0f);
        return { stage().getCentreX() + share * railLength(), railHeight() };
    }
    Rectangle<float> meter(int index) const
    {
        const float width = 0.25f * stage().getWidth();
        return { stage().getX() + width * (float) index, stage().getBottom() + 9.0f, std::max(width - 5.0f, 0.0f), 43.0f };
    }
    Rectangle<float> scope() const
    {
        // The meters end 52 px below the stage and the scope starts at 75, which leaves 55 to 73
        // for scopeLabels(). In a low view the top stops at the bottom edge, and the scope is
        // empty.
        const float bottom = area.getHeight() - 52.0f, top = std::min(stage().getBottom() + 75.0f, bottom);
        return stage().withY(top).withHeight(bottom - top);
    }
    Rectangle<float> scopeLabels() const { return scope().translated(0.0f, -20.0f).withHeight(18.0f); }

    Motion shownMotion() const;
    void drawState(Graphics&, const Motion&) const;
    void drawCoil(Graphics&, double millivolts) const;
    void drawCircuit(Graphics&, const Motion&) const;
    void drawMagnet(Graphics&, const Motion&) const;
    void drawEvents(Graphics&) const;
    void drawValues(Graphics&, const Motion&) const;
    void drawTrace(Graphics&, double Sample::* quantity, double leastScale, Colour) const;

    History<Sample, 320> trace;
    bool pulled = false;                               // the mouse holds the magnet
};

void View::update(const Picture& before, const Picture& now)
{
    const auto& [settings, state] = now;
    // A new release, or a step count that has gone back, starts time afresh. Older samples would
    // then carry later times than new ones, and drawTrace() relies on ascending times.
    if (state.releases != before.state.releases || state.steps < before.state.steps)
        trace.clear();
    // A picture can change without a simulation step, for instance by a setting, and must not add
    // a second sample for the same time. An empty trace takes its first sample even if the step
    // count is unchanged.
    if (state.running && (trace.isEmpty() || state.steps != before.state.steps))
        trace.add({ (double) state.steps / roomStepsPerSecond, 1000.0 * emf(settings, state.motion),
                    settings.open ? 0.0 : 1000.0 * state.motion.current });
}

Motion View::shownMotion() const
{
    const auto& [settings, state] = picture;
    Motion motion = state.motion;
    // Before a run, and while the mouse holds the magnet, it is shown at rest at the release
    // setting: -50 mm becomes -0.05 m. The simulated current is kept.
    if (pulled || !state.running)
        motion = { 0.001 * settings.release, 0.0, motion.current };
    if (settings.open)
        motion.current = 0.0;
    return motion;
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, stage().getCentre(),
              { .title = "Faraday Coil", .accent = orange, .subject = "ELECTROMAGNETIC INDUCTION",
                .hint = "Pull and release the magnet  /  Compare the closed winding with the open circuit",
                .inner = 0xff333447, .outer = 0xff121923, .edge = orange.withAlpha(0.2f) });

    drawPane(g, stage());
    g.setColour(cyan.withAlpha(0.23f));
    horizontalLine(g, railHeight(), onRail(-railEnd).x, onRail(railEnd).x);
    // Ticks stand 50 mm apart, with longer ones at every 100 mm. They start 20 px below the rail,
    // clear of the magnet, which reaches down 12.5 px.
    for (int tick = -4; tick <= 4; ++tick)
    {
        const Point place = onRail(0.25f * railEnd * (float) tick);
        g.drawLine(place.x, place.y + 20.0f, place.x, place.y + (tick % 2 == 0 ? 31.0f : 25.0f), 1.0f);
    }

    // In the same order as the values in drawValues(), which are matched to the meters by index
    // alone.
    const struct { const char* name; Colour colour; } meters[] = {
        { "INDUCED VOLTAGE", orange }, { "COIL CURRENT", cyan }, { "FLUX LINKAGE", pale }, { "RESISTIVE HEAT", pink }
    };
    for (int i = 0; i < 4; ++i)
    {
        drawPane(g, meter(i));
        caption(g, meters[i].name, inset(meter(i), 9.0f, 3.0f).withHeight(15.0f), meters[i].colour, 10.4f, true);
    }

    drawPane(g, scope());
    const Rectangle<float> plot = inset(scope(), 6.0f, 5.0f);
    g.setColour(pale.withAlpha(0.21f));
    horizontalLine(g, plot.getCentreY(), plot.getX(), plot.getRight());
    // Quarters of the window, so one line per second as long as shownSeconds is 4.
    for (const float share : { 0.25f, 0.5f, 0.75f })
        verticalLine(g, plot.getX() + share * plot.getWidth(), plot.getY(), plot.getBottom());
    caption(g, "WINDOW  " + String(shownSeconds, 1) + " s", scopeLabels(), pale, 10.4f, true, Justification::centredRight);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    // Worked out once, so that the readings, the coil's glow and the magnet show the same moment.
    // The calls run from back to front: the magnet covers the coil, and voltage lies over current.
    const Motion motion = shownMotion();
    drawState(g, motion);
    drawCoil(g, 1000.0 * emf(picture.settings, motion));
    drawCircuit(g, motion);
    drawMagnet(g, motion);
    drawEvents(g);
    drawValues(g, motion);
    drawTrace(g, &Sample::current, 2.0, cyan);
    drawTrace(g, &Sample::voltage, 5.0, orange);
}

void View::drawState(Graphics& g, const Motion& motion) const
{
    const Settings& settings = picture.settings;
    // An open circuit takes precedence, so the badge does not show the motor drive while both are
    // on.
    drawBadge(g, area, settings.open ? "OPEN CIRCUIT" : settings.drive ? "MOTOR DRIVE" : "PASSIVE FEEDBACK", pale);
    drawReading(g, area, fixed(1000.0 * motion.position, 1) + " mm", cyan);
    caption(g, String(settings.turns) + " TURNS", inset(stage(), 10.0f, 10.0f).withHeight(16.0f), orange, 10.5f, true);
}

void View::drawCoil(Graphics& g, double millivolts) const
{
    const Point centre = onRail(0.0);
    // Grows with the radius but never falls below 22 px: 40 mm give 38 px. drawCircuit() repeats
    // the formula to meet the winding, so the two must change together.
    const float halfHeight = 0.4f * picture.settings.radius + 22.0f;
    // Seven ellipses stand for the winding whatever the number of turns, which drawState() writes
    // out.
    for (int turn = -3; turn <= 3; ++turn)
    {
        const Point middle = centre.translated(4.0f * (float) turn, 0.0f);
        const auto ellipse = Rectangle<float>(23.0f, 2.0f * halfHeight).withCentre(middle);
        g.setColour(orange.withAlpha(0.13f));
        g.fillEllipse(ellipse);
        g.setColour(orange.withAlpha(0.47f));
        g.drawEllipse(ellipse, 1.5f);
    }
    // A faint halo remains at zero voltage, with an opacity of 0.03. At 90 mV it is 0.3 * 0.6 =
    // 0.18, and from about 148 mV it stays at 0.276.
    g.setColour(cyan.withAlpha(0.3f * std::min(0.92f, 0.1f + (float) std::abs(millivolts) / 180.0f)));
    g.drawEllipse(Rectangle<float>(43.0f, 2.0f * halfHeight + 20.0f).withCentre(centre), 4.0f);
}

void View::drawCircuit(Graphics& g, const Motion& motion) const
{
    const bool isOpen = picture.settings.open;
    const float halfHeight = 0.4f * picture.settings.radius + 22.0f, below = railHeight() + halfHeight;
    // The lead leaves from the middle of the last ellipse, 3 * 4 px right of the centre. The
    // switch sits to the left, at most 99 px away.
    const float coil = stage().getCentreX() + 12.0f, contact = stage().getCentreX() - std::min(0.3f * railLength(), 99.0f);
    Path lead;
    lead.startNewSubPath(coil, railHeight() + 0.86f * halfHeight);
    lead.lineTo(coil, below + 18.0f);
    lead.lineTo(contact, below + 18.0f);
    lead.lineTo(contact, below - 7.0f);
    // The current is in amperes here: 25 mA give 0.5, and from 125 mA the glow stays at 0.9.
    const float glow = std::min(0.9f, 0.4f + (float) std::abs(motion.current) * 4.0f);
    g.setColour(isOpen ? pale.withAlpha(0.35f) : cyan.withAlpha(glow));
    g.strokePath(lead, juce::PathStrokeType(1.45f));
    g.setColour(pink);
    // The lower end stays put, and opening the switch tilts the upper end 12 px to the right.
    g.drawLine(contact, below - 10.0f, contact + (isOpen ? 12.0f : 0.0f), below - 23.0f, 1.6f);
}

void View::drawMagnet(Graphics& g, const Motion& motion) const
{
    const Point centre = onRail(motion.position);
    for (const bool isRight : { false, true })
    {
        // A positive moment puts north on the right, a negative one on the left. Zero counts as
        // positive, so the magnet keeps its poles there.
        const bool isNorth = isRight == (picture.settings.moment >= 0.0f);
        const Colour colour = isNorth ? pink : cyan;
        const Rectangle<float> pole(centre.x - (isRight ? 0.0f : 25.0f), centre.y - 12.5f, 25.0f, 25.0f);
        g.setGradientFill({ colour.brighter(0.28f), pole.getTopLeft(), colour.darker(0.67f), pole.getBottomRight(), false });
        g.fillRoundedRectangle(pole, 3.2f);
        caption(g, isNorth ? "N" : "S", pole, dark, 11.5f, true, Justification::centred);
    }
    const auto force = (float) (1000.0 * magnetForce(picture.settings, motion));       // mN
    // While held, the magnet is shown at the setting and not where the simulation has it, so no
    // force is drawn. Below 1 mN the arrow would only flicker around zero.
    if (pulled || std::abs(force) < 1.0f)
        return;
    // 100 mN give 17 + 27 = 44 px; from about 156 mN the arrow stays at 59 px. The sign of the
    // force sets its direction.
    const float reach = 17.0f + std::min(42.0f, 0.27f * std::abs(force));
    const Point from = centre.translated(0.0f, -28.0f);
    g.setColour(cyan.withAlpha(0.85f));
    g.drawArrow({ from, from.translated(std::copysign(reach, force), 0.0f) }, 1.5f, 7.0f, 8.0f);
}

void View::drawEvents(Graphics& g) const
{
    eachFlash(Room::card.events, 620.0, [&](const Flash& flash, float age)
    {
        // Over its life the ring widens from 7 to 35 px while its opacity falls from 0.64 to zero.
        // Its place is that of the event, not of the magnet now.
        g.setColour((flash.contact == Contact::faradayNegative ? pink : cyan).withAlpha(0.64f * (1.0f - age)));
        ring(g, onRail(flash.position.x / mapScale), 7.0f + 28.0f * age, 1.2f);
    });
}

void View::drawValues(Graphics& g, const Motion& motion) const
{
    const Settings& settings = picture.settings;
    const String values[] = {
        fixed(1000.0 * emf(settings, motion), 1) + " mV",
        fixed(1000.0 * motion.current, 1) + " mA",
        fixed(1000.0 * fluxAt(settings, motion.position).linkage, 2) + " mWb",
        fixed(1000.0 * picture.state.heat, 2) + " mJ",
    };
    for (int i = 0; i < 4; ++i)
        caption(g, values[i], inset(meter(i), 9.0f, 3.0f).withTrimmedTop(15.0f), ivory, 14.8f, true);
}

// As high as its largest value of the last seconds.
void View::drawTrace(Graphics& g, double Sample::* quantity, double leastScale, Colour colour) const
{
    // For the first four seconds the window stays at 0 to 4 and the curve grows from the left;
    // after that it scrolls. At 10 s it shows 6 to 10, and a sample from 7 s lies a quarter of the
    // way across.
    const double end = std::max(shownSeconds, (double) picture.state.steps / roomStepsPerSecond);
    const double start = end - shownSeconds;
    std::size_t first = 0;
    while (first < trace.size() && trace[first].time < start)
        ++first;
    // The least scale keeps tiny values from filling the pane and the division below from meeting
    // zero. Voltage and current are scaled separately, so their heights compare only through the
    // labels.
    double scale = leastScale;
    for (std::size_t i = first; i < trace.size(); ++i)
        scale = std::max(scale, std::abs(trace[i].*quantity));

    const Rectangle<float> plot = inset(scope(), 6.0f, 5.0f);
    Path path;
    for (std::size_t i = first; i < trace.size(); ++i)
    {
        // The largest value reaches 0.47 of the height from the middle, which leaves a small
        // margin at both edges. With a scale of 60 mV, 30 mV reach half of that.
        const Point point(plot.getRight() - (float) ((end - trace[i].time) / shownSeconds) * plot.getWidth(),
                          plot.getCentreY() - 0.47f * plot.getHeight() * (float) (trace[i].*quantity / scale));
        i == first ? path.startNewSubPath(point) : path.lineTo(point);
    }
    g.setColour(colour.withAlpha(0.9f));
    g.strokePath(path, juce::PathStrokeType(1.4f));

    const bool isVoltage = quantity == &Sample::voltage;
    // Two labels of 0.34 each leave about a third of the line for the window's length, which
    // paintStill() sets at the right.
    const float width = 0.34f * scopeLabels().getWidth();
    caption(g, (isVoltage ? "VOLTAGE " : "CURRENT ") + utf8("±") + fixed(scale, 0) + (isVoltage ? " mV" : " mA"),
            scopeLabels().translated(isVoltage ? 0.0f : width, 0.0f).withWidth(width), colour, 10.4f, true);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    // The whole stage inside an 8 px margin takes the press, not just the magnet, because the grip
    // jumps and brings the magnet to the mouse.
    if (!event.mods.isLeftButtonDown() || !inset(stage(), 8.0f, 8.0f).contains(event.position))
        return {};
    pulled = true;
    // Only x names a parameter, so the zero in valueAt goes nowhere. Letting go posts the release
    // and then ends the grip; a cancelled drag only ends it, so the magnet is not released.
    return Grip { .x = "faradayRelease",
                  .valueAt = [this](Point mouse)
                  {
                      // The inverse of onRail(), in millimetres: 193.5 px right of the centre,
                      // with 387 px of rail, give 100 mm. It is not limited to the rail's end
                      // here.
                      return Vec { 1000.0f * railEnd * (mouse.x - stage().getCentreX()) / railLength(), 0.0f };
                  },
                  .jumps = true,
                  .released = [this](Point) { post(mainGesture); },
                  .ended = [this] { pulled = false; } };
}
} // namespace

const RoomPage& Room::page()
{
    // Static, because the reference returned has to outlive the call.
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::induction
