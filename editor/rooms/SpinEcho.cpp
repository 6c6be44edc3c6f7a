// The spins as arrows that fan out and close again, and the signal that they give together.
#include "rooms/SpinEcho.h"

#include "common/Turn.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::echo
{
namespace
{
using namespace hues;

// ---- Controls

constexpr RoomTab tabs[] = {
    { "Pulses", "Choose the programmed or manual RF pulses." },
    { "Sample", "Set the field, static spread and relaxation." },
    { "Signal", "Set the transverse threshold and receiver sound." },
    { "Cues", "Switch the five physical event cues independently." },
};

// View::press() names echoGate, echoInterval and echoOffset too, and rows lists all of these ids,
// so a renamed id has to change in each place. The run and refocus buttons carry the same gestures
// that a click on the spins posts.
constexpr ControlRow controls[] = {
    choice("echoProtocol", "Pulse program")
        .help("Compare free induction, a single echo, an echo train or manually timed pulses."),
    choice("echoKeyboardMode", "MIDI keyboard")
        .help("Pitched echoes gives each key a separate spin ensemble at that note. Pulse commands maps C, D, E and "
              "F to sequence, tip, refocus and equilibrium."),
    fader("echoInterval", "Interval (ms)")
        .help("Set the separation from excitation to the first refocusing pulse of the next run. An ideal echo "
              "appears at twice this time."),
    fader("echoCount", "Train echoes").help("Set the number of refocusing pulses in an echo train."),
    fader("echoFlip", "Excitation flip").help("Set the flip angle of the excitation pulse in degrees."),
    fader("echoInvert", "Refocus flip")
        .help("Set the flip angle of a refocusing pulse in degrees. Compare the ideal 180-degree pulse with "
              "imperfect refocusing."),
    fader("echoPhase", "Excitation axis").help("Rotate the excitation axis in the transverse plane in degrees."),
    fader("echoRefocusPhase", "Refocus axis")
        .help("Rotate the refocusing direction in the transverse plane. It defaults to a quarter turn from the "
              "excitation axis."),

    fader("echoField", "Main field (T)").help("Set the static field B0 and its physical proton Larmor frequency."),
    fader("echoOffset", "Detuning (Hz)")
        .help("Move the centre of the rotating-frame frequency distribution. The rail beside the spins controls the "
              "same parameter."),
    fader("echoT1", "T1 (ms)")
        .help("Control how quickly the longitudinal magnetization returns to thermal equilibrium."),
    fader("echoT2", "T2 (ms)").help("Control irreversible transverse decay. The effective T2 is limited to twice T1."),
    fader("echoSpread", "Spread (Hz)")
        .help("Set the standard deviation of the Gaussian static detunings. Zero gives a homogeneous field."),
    fader("echoClock", "Played time")
        .help("Set simulated seconds per second. Slow the ensemble to watch the individual packets dephase and "
              "rephase."),

    fader("echoCarrier", "Carrier (Hz)")
        .help("Set the manual receiver carrier. In Pitched echoes, 330 Hz keeps standard MIDI tuning and other "
              "values transpose the whole keyboard."),
    fader("echoGain", "Receiver level").help("Set the receiver gain independently of the MIDI and instrument cues."),
    fader("echoGate", "Signal gate")
        .help("Set the transverse magnetization threshold for the separate rising and falling sound events."),
    toggle("echoReceive", "Hear I/Q receiver")
        .help("Hear the measured transverse ensemble signal shifted into the audible range. This is independent of "
              "the event cues."),
    toggle("echoCompensate", "Keep detuning audible")
        .help("Keep the mean detuning audible in hertz as playback slows. The echo envelope and pulse timing "
              "continue at the selected speed. Switch off for the original time-scaled I/Q signal."),
    toggle("echoLift", "Lift weak echoes")
        .help("Lift quiet returns in Single echo and Echo train. Echoes still decay, and the graph shows the "
              "physical signal. Switch off for the original receiver dynamics."),
    toggle("echoFieldPitch", "Hear B0 as pitch")
        .help("Map changes in the main magnetic field to an audible register. With this off the receiver uses the "
              "selected carrier and rotating-frame detuning."),

    fader("echoCueGain", "Cue level (dB)")
        .help("Set the output level of the enabled Spin Echo event sounds. Receiver level controls the I/Q signal."),
    button("echoRun", "Run sequence").gesture(runProgram)
        .help("Run the selected pulse program on the main ensemble. MIDI C does this in Pulse commands mode."),
    button("echoRest", "Equilibrium").gesture(rest)
        .help("Return all ensembles to equilibrium. MIDI F does this in Pulse commands mode."),
    button("echoTip", "Tip").gesture(excite)
        .help("Excite the main ensemble immediately. MIDI D does this in Pulse commands mode."),
    button("echoRefocus", "Refocus").gesture(refocus)
        .help("Refocus the main ensemble immediately. MIDI E does this in Pulse commands mode."),
};
// The numbers in onTab and notOnTab are positions in tabs, so reordering the tabs means
// renumbering the rows. The four pulse buttons are shown on every tab but the last, where the cue
// level and event switches take their place.
constexpr LayoutRow rows[] = {
    { 45, { "echoProtocol" }, onTab<0> },                 { 7, {}, onTab<0> },
    { 45, { "echoKeyboardMode" }, onTab<0> },             { 7, {}, onTab<0> },
    { 36, { "echoInterval", "echoCount" }, onTab<0> },
    { 36, { "echoFlip", "echoInvert" }, onTab<0> },
    { 36, { "echoPhase", "echoRefocusPhase" }, onTab<0> },

    { 36, { "echoField", "echoOffset" }, onTab<1> },
    { 36, { "echoT1", "echoT2" }, onTab<1> },
    { 36, { "echoSpread", "echoClock" }, onTab<1> },

    { 36, { "echoCarrier", "echoGain" }, onTab<2> },
    { 36, { "echoGate" }, onTab<2> },                     { 4, {}, onTab<2> },
    { 27, { "echoReceive" }, onTab<2> },                  { 6, {}, onTab<2> },
    { 27, { "echoCompensate" }, onTab<2> },               { 6, {}, onTab<2> },
    { 27, { "echoLift" }, onTab<2> },                     { 6, {}, onTab<2> },
    { 27, { "echoFieldPitch" }, onTab<2> },

    { 5, {}, notOnTab<3> },
    { 27, { "echoRun", "echoRest" }, notOnTab<3> },       { 6, {}, notOnTab<3> },
    { 27, { "echoTip", "echoRefocus" }, notOnTab<3> },
    { 36, { "echoCueGain" }, onTab<3> },                  { 6, {}, onTab<3> },
    eventSwitches(Room::card.events, onTab<3>),
};

// ---- The picture

const Colour mint { 0xff79efdb }, violet { 0xffc4affa }, amber { 0xfff6b593 }, slow { 0xff7bbfff };
const Colour board { 0xff151728 }, well { 0xff0b1220 }, grid { 0xff394367 };
// Shared by drawRail() and press(), which turn hertz into a place on the rail and back; both have
// to use the same limit or the light would leave the mouse.
constexpr float widestDetuning = 35.0f;        // Hz, at the ends of the rail

// One point of both traces: the time in seconds, the length of the net magnetization in the
// transverse plane, and its z component, which may be negative.
struct Moment
{
    double time;
    float across;
    float along;
};

// Both ends are in seconds of ensemble time, the same scale as Moment::time.
struct Window                                  // of time, in the scope
{
    double start, end;
};

// update() collects the net magnetization as it changes, and the scope draws that history over a
// window of time. The layout methods derive from one another, starting with stage(), so a change
// there moves the side panel, the rail and the scope as well.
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
        return "Click the spins to run the selected pulse program. Right-click to refocus manually. Drag the "
               "transverse gate, pulse interval tab, or detuning scale.";
    }

private:
    Rectangle<float> stage() const;
    Rectangle<float> side() const;
    Rectangle<float> rail() const;
    Rectangle<float> scope() const;
    Rectangle<float> plot() const { return inset(scope(), 16.0f, 11.0f); }
    // A strip with two users: paintStill() writes its left end and paint() the changing value at
    // its right end.
    Rectangle<float> stageTop() const { return inset(stage(), 11.0f, 5.0f).removeFromTop(17.0f); }
    // The length of a magnetization of 1. With a smaller side of 300 px it is 117.3 px, which
    // leaves room outside the rim for the axis labels.
    float discRadius() const { return 0.391f * std::min(stage().getWidth(), stage().getHeight()); }
    Point onDisc(const Magnetization& spin) const
    {
        return stage().getCentre() + Point((float) spin.x, (float) -spin.y) * discRadius();
    }

    // Of the running program; before it has started, as it is set.
    int pulses() const { return picture.ensemble.excited ? picture.ensemble.program.pulses : picture.settings.pulses(); }
    // Chooses its source by the same test as pulses(). The two are multiplied in the window and
    // the marks, so mixing a running program with new settings would put the marks at wrong times.
    double interval() const
    {
        return picture.ensemble.excited ? picture.ensemble.program.interval : picture.settings.interval;
    }
    Window window() const;
    bool isShown(double time) const { return time >= window().start && time <= window().end; }
    // Height 1 is the top of the plot and 0 the bottom. In a window from 0 to 0.32 s, time 0.08 at
    // height 0.25 lands a quarter across and three quarters down. Nothing is clamped, so callers
    // test isShown() or clip. The division holds because lengthOf() never gives less than 0.32 s.
    Point onScope(double time, double height) const
    {
        return plot().getRelativePoint((float) ((time - window().start) / (window().end - window().start)),
                                       1.0f - (float) height);
    }
    // Sits at the left end of the window, so it stays in place sideways while the time scrolls.
    Point gateHandle() const { return onScope(window().start, picture.settings.gate); }
    std::optional<Point> intervalHandle() const;

    void drawDisc(Graphics&) const;
    void drawSpins(Graphics&) const;
    void drawSubject(Graphics&) const;
    void drawNumbers(Graphics&) const;
    void drawRail(Graphics&) const;
    void drawMarks(Graphics&) const;
    void drawTraces(Graphics&) const;

    // Filled by update() and read by drawTraces(); it must hold moments of one run only, or the
    // trace would jump between runs.
    History<Moment, 1500> history;
};

// The last argument sets the octave of middle C, so note 60 reads C4 and 61 reads C#4.
String nameOf(int note) { return juce::MidiMessage::getMidiNoteName(note, true, true, 4); }

// How long a program with so many pulses is shown.
double lengthOf(int pulses, double interval) { return std::max((2.0 * pulses + 1.9) * interval, 0.32); }

// ---- Layout

Rectangle<float> View::stage() const
{
    // In an area of 900 by 600 px, 852 by 369 are left after the margins. 35 % of that width is
    // 298, cut to 276, and with the gap of 14 the stage keeps 562.
    Rectangle<float> work = inset(area, 24.0f, 0.0f);
    work.removeFromTop(62.0f);
    work.removeFromBottom(169.0f);
    const float share = 0.35f * work.getWidth();
    // The amount taken off is the side panel plus its gap of 14 px. The panel gets 35 % of the
    // width, but no less than 167 px (181 with the gap) and no more than 276.
    work.removeFromRight(share < 167.0f ? 181.0f : std::min(share, 276.0f) + 14.0f);
    return work;
}

// Takes what stage() left free, less the outer margin. Its right edge comes from the width of the
// area alone, which counts on the area starting at x = 0; scope() does the same with the height.
Rectangle<float> View::side() const
{
    const float left = stage().getRight() + 14.0f;
    return { left, stage().getY(), std::max(area.getWidth() - 24.0f - left, 0.0f), stage().getHeight() };
}

Rectangle<float> View::rail() const { return inset(side(), 10.0f, 18.0f).removeFromBottom(22.0f); }

Rectangle<float> View::scope() const
{
    // The top can't pass the bottom, so a low window gives an empty scope and not a negative
    // height. With 600 px in all, the stage ends at 431 and the scope runs from 464 to 569.
    const float bottom = area.getHeight() - 31.0f, top = std::min(bottom, stage().getBottom() + 33.0f);
    return { 24.0f, top, std::max(area.getWidth() - 48.0f, 0.0f), bottom - top };
}

// A program is seen whole; without one the time scrolls.
Window View::window() const
{
    // One pulse at an interval of 0.1 s gives 3.9 * 0.1 = 0.39 s, which holds the echo at 0.2 s
    // and some decay after it. With no pulses and a length of 0.32 s, the window stays at 0 to
    // 0.32 until the time passes its end; at 1 s it shows 0.68 to 1.
    const double length = lengthOf(pulses(), interval());
    const double end = pulses() > 0 ? length : std::max(picture.ensemble.time, length);
    return { end - length, end };
}

// Reads the settings and not interval(), because the tab stands for the next run while the dashed
// marks show the running one. It is empty when the chosen program has no refocusing pulse, or when
// the set time lies outside the window.
std::optional<Point> View::intervalHandle() const
{
    if (picture.settings.pulses() == 0 || !isShown(picture.settings.interval))
        return {};
    // One pixel above the plot, so the tab sits on its top edge.
    return onScope(picture.settings.interval, 1.0).translated(0.0f, -1.0f);
}

void View::update(const Picture& before, const Picture& now)
{
    const Ensemble& ensemble = now.ensemble;
    // A new generation, a clock that went back or another note on show means the old points belong
    // to a different course of events, and joining them to the new ones would draw a false line.
    if (entered || ensemble.generation != before.ensemble.generation || ensemble.time < before.ensemble.time
        || now.shownNote != before.shownNote)
        history.clear();
    const Program& program = ensemble.program;
    // Once the window of a program has passed, with 10 ms to spare, recording stops and the
    // finished trace stands. At one pulse and 0.1 s that is after 0.40 s. Without pulses it never
    // ends, as the window scrolls along.
    const bool isOver = program.pulses > 0 && ensemble.time > lengthOf(program.pulses, program.interval) + 0.01;
    const Moment moment { ensemble.time, (float) across(ensemble.net), (float) ensemble.net.z };
    // A picture in which neither time nor signal moved adds nothing, so a paused ensemble doesn't
    // fill the history with copies. The test for an empty history comes first because newest()
    // needs an entry; it also lets the first moment in, even after the end.
    if (history.isEmpty()
        || (!isOver && (moment.time != history.newest().time || moment.across != history.newest().across)))
        history.add(moment);
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, stage().getCentre(),
                 { .title = "SPIN ECHO", .accent = mint, .subject = "",     // changes: drawSubject()
                   .inner = 0xff293048, .outer = 0xff13121f, .edge = violet.withAlpha(0.22f) });
    drawBadge(g, area, "PULSED MAGNETIC RESONANCE", violet);
    drawLowHint(g, area, "Click spins to run   /   Right-click to refocus   /   Drag the gate or interval");
    g.setColour(board);
    g.fillRoundedRectangle(stage(), 11.0f);
    g.fillRoundedRectangle(side(), 10.0f);
    g.fillRoundedRectangle(scope(), 9.0f);
    drawDisc(g);

    caption(g, "ROTATING FRAME", stageTop(), pale, 9.0f, true);
    const Rectangle<float> legend = inset(stage(), 11.0f, 4.0f).removeFromBottom(14.0f);
    // The colours named here are those drawSpins() uses, so the two have to change together.
    caption(g, "Blue / slow     Amber / fast     Teal / net", legend, pale, 9.0f, false);
    caption(g, "65 SPIN PACKETS", legend, violet, 8.0f, true, Justification::centredRight);
    const Rectangle<float> aboveScope = scope().withY(scope().getY() - 20.0f).withHeight(15.0f);
    caption(g, "MAGNETIZATION VS. TIME", aboveScope, pale, 9.0f, true);
    caption(g, "Teal transverse   /   Violet longitudinal", aboveScope, violet, 9.0f, false, Justification::centredRight);

    g.setColour(grid.withAlpha(0.52f));
    // Five lines at quarters of the height. The middle one is zero for the longitudinal trace,
    // whose range runs from -1 to 1, but one half for the transverse trace.
    for (int line = 0; line <= 4; ++line)
        horizontalLine(g, plot().getRelativePoint(0.0f, (float) line / 4.0f).y, plot().getX(), plot().getRight());
    // The lines cut the window into eighths, not into set times: they are 40 ms apart in a window
    // of 0.32 s.
    for (int line = 1; line <= 7; ++line)
        verticalLine(g, plot().getRelativePoint((float) line / 8.0f, 0.0f).x, plot().getY(), plot().getBottom());
}

void View::drawDisc(Graphics& g) const
{
    const Point centre = stage().getCentre();
    const float radius = discRadius();
    g.setGradientFill({ Colour(0xff253857), centre, well, centre.translated(radius, radius), true });
    disc(g, centre, radius);
    g.setColour(grid.withAlpha(0.78f));
    // Rings at quarters of full magnetization, so the length of the net arrow can be read off.
    for (const float share : { 0.25f, 0.5f, 0.75f })
        ring(g, centre, share * radius, 0.7f);
    ring(g, centre, radius, 1.1f);
    for (int spoke = 0; spoke < 12; ++spoke)
    {
        const bool isAxis = spoke % 3 == 0;
        const float angle = (float) spoke * (float) fullTurn / 12.0f;
        const Point end = centre.getPointOnCircumference(radius, angle);
        g.setColour(grid.withAlpha(isAxis ? 0.85f : 0.36f));
        g.drawLine({ centre, end }, isAxis ? 0.85f : 0.55f);
        // A short stroke over the last 4 px of each spoke, which makes a tick at the rim.
        g.drawLine({ centre.getPointOnCircumference(radius - 4.0f, angle), end }, 0.95f);
    }
    label(g, "I", centre.translated(radius + 13.0f, 0.0f), pale, 9.0f);
    label(g, "Q", centre.translated(0.0f, -radius - 13.0f), pale, 9.0f);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    const Ensemble& ensemble = picture.ensemble;
    drawSubject(g);
    drawSpins(g);
    // A net transverse length of 0.873 reads 87.3 %. Before any excitation there is no such share
    // to report, so words stand in its place.
    caption(g, ensemble.excited ? fixed(100.0 * across(ensemble.net), 1) + " % TRANSVERSE" : String("AT EQUILIBRIUM"),
            stageTop(), mint, 9.0f, true, Justification::centredRight);
    drawNumbers(g);
    drawRail(g);
    // Marks come before traces, so the curves run over the dashed lines and the handles.
    drawMarks(g);
    drawTraces(g);
    drawLowNote(g, area, fixed(1000.0 * ensemble.time, 1) + " ms", mint);
}

void View::drawSubject(Graphics& g) const
{
    juce::StringArray names;
    // Negative entries are slots without a note.
    for (const int note : picture.notes)
        if (note >= 0)
            names.add(nameOf(note));
    // The same place below the title that paintStill() leaves without a subject, since this text
    // changes with the notes.
    const Rectangle<float> line = inset(area, 24.0f, 35.0f).removeFromTop(23.0f);
    if (names.isEmpty())
        caption(g, "Spin ensemble and quadrature receiver", line, pale, 11.5f, false);
    else
        caption(g, "MIDI  " + names.joinIntoString(utf8("  ·  ")), line, amber, 11.5f, true);
}

void View::drawSpins(Graphics& g) const
{
    const Point centre = stage().getCentre();
    constexpr float shortest = 3.0f;       // px; less has no direction
    // Draws 29 of the packets, every second one from 4 to 60, evenly about 32. All of them would
    // blur the fan, and the count of arrows is not the count of packets.
    for (std::size_t i = 4; i <= 60; i += 2)
        if (const Point tip = onDisc(picture.ensemble.spins[i]); tip.getDistanceFrom(centre) >= shortest)
        {
            // Measured against the middle packet: one as heavy gets an alpha of 0.72, one with
            // half the weight 0.42. The heavy packets, which make up more of the signal, therefore
            // stand out.
            const auto weight = (float) (weightOf(i) / weightOf(packets / 2));
            // The index sets the hue: packet 4 is nearly pure blue, 32 halfway and 60 nearly
            // amber. The colour stays with the packet, so the order of the fan can be followed as
            // it closes.
            g.setColour(slow.interpolatedWith(amber, (float) i / 64.0f).withAlpha(0.12f + 0.6f * weight));
            g.drawArrow({ centre, tip }, 1.05f, 4.0f, 5.0f);
        }
    const Magnetization& net = picture.ensemble.net;
    // Drawn after the packets so the sum stays on top. At a transverse length of 0.5 its alpha is
    // 0.54; the limit of 1 keeps it from passing 0.85.
    if (const Point tip = onDisc(net); tip.getDistanceFrom(centre) >= shortest)
    {
        g.setColour(mint.withAlpha(0.23f + 0.62f * (float) std::min(across(net), 1.0)));
        g.drawArrow({ centre, tip }, 2.45f, 8.0f, 10.0f);
        light(g, tip, mint, 4.1f);
    }
    light(g, centre, violet, 3.6f);
}

void View::drawNumbers(Graphics& g) const
{
    // The names bind by position, so they have to follow the order and number of the members of
    // Picture.
    const auto& [settings, ensemble, shownNote, notes, heardAt] = picture;
    constexpr double protonsPerTesla = 42.577478461;       // MHz
    Rectangle<float> rest = inset(side(), 12.0f, 9.0f);
    caption(g, "PROTON SIGNAL  /  " + (shownNote >= 0 ? nameOf(shownNote) : String("MAIN ENSEMBLE")),
            rest.removeFromTop(19.0f), pale, 9.0f, true);
    // Built even when no echo has been found; the table below then shows a dash in its place.
    const String echo = fixed(ensemble.echoStrength, 3) + "  /  " + fixed(1000.0 * ensemble.echoTime, 1) + " ms";
    // Six decimals need the wider panel. At 1.5 T the narrow one reads 63.866 MHz.
    const int decimals = side().getWidth() < 210.0f ? 3 : 6;
    const Readout readouts[] = {
        { "Larmor frequency", fixed(settings.field * protonsPerTesla, decimals) + " MHz", violet },
        { "Static spread", fixed(settings.spread, 2) + " Hz", amber },
        { "Effective T2", fixed(1000.0 * settings.effectiveT2(), 0) + " ms", violet },
        { "Before refocus", fixed(ensemble.strengthBefore, 3), pale },
        { "Last echo", ensemble.echoes > 0 ? echo : String("-"), mint },
        { "Echoes detected", String(ensemble.echoes), mint },
        { "Receiver centre", settings.receives ? fixed(heardAt, 1) + " Hz I/Q" : String("Muted"), amber },
    };
    // With the inset of 9 px this keeps the lowest 58 px of the panel free. The rail and its
    // caption reach 51 px up from the bottom, so the table can't run into them.
    rest.removeFromBottom(49.0f);                          // of the rail
    drawMeters(g, rest.removeFromTop(25.0f * (float) std::size(readouts)), readouts, {}, 10.7f);
}

void View::drawRail(Graphics& g) const
{
    const Rectangle<float> face = rail();
    if (face.isEmpty())
        return;
    const auto offset = (float) picture.settings.offset;
    const Rectangle<float> above = face.withY(face.getY() - 11.0f).withHeight(13.0f);
    caption(g, "DETUNING", above, pale, 9.0f, true);
    caption(g, fixed(offset, 2) + " Hz", above, amber, 9.0f, true, Justification::centredRight);
    drawBox(g, face.withSizeKeepingCentre(face.getWidth(), 5.0f), 2.0f, well);
    // An offset of -35 Hz sits at the left end, 0 in the middle and 17.5 Hz at three quarters.
    // press() uses the inverse, so the light follows the mouse.
    light(g, face.getRelativePoint(0.5f + 0.5f * offset / widestDetuning, 0.5f), amber, 4.5f);
}

void View::drawMarks(Graphics& g) const
{
    if (plot().isEmpty())
        return;
    g.setColour(amber.withAlpha(0.48f));
    // The gate is a level and not a moment, so its line spans the whole window at one height.
    drawDashes(g, gateHandle(), onScope(window().end, picture.settings.gate));
    g.fillRoundedRectangle(Rectangle<float>(11.0f, 11.0f).withCentre(gateHandle()), 2.0f);
    // Pulses fall on odd multiples of the interval and echoes on even ones: two pulses at 0.1 s
    // give amber lines at 0.1 and 0.3 s and mint ones at 0.2 and 0.4 s. These are the ideal times
    // of the program, not measured ones.
    for (int mark = 1; mark <= 2 * pulses(); ++mark)       // refocusing pulses and echoes take turns
    {
        g.setColour((mark % 2 != 0 ? amber : mint).withAlpha(0.48f));
        drawDashes(g, onScope(mark * interval(), 1.0), onScope(mark * interval(), 0.0));
    }
    if (const auto handle = intervalHandle())
        drawBox(g, Rectangle<float>(10.0f, 9.0f).withCentre(*handle), 2.0f, amber);
}

void View::drawTraces(Graphics& g) const
{
    // Restores the clip region when the method returns. Without it paint() would go on to write
    // the time below the scope with the plot's clip still set, and it would be cut off.
    const Graphics::ScopedSaveState clip(g);
    // Two pixels more above and below, so a line that runs along height 0 or 1 keeps its full
    // width.
    g.reduceClipRegion(plot().expanded(0.0f, 2.0f).toNearestInt());
    Trace transverse, longitudinal;
    // Moments that have scrolled out of the window stay in the history but are left out of the
    // paths.
    for (std::size_t i = 0; i < history.size(); ++i)
        if (const Moment& then = history[i]; isShown(then.time))
        {
            transverse.add(onScope(then.time, then.across));
            // Maps -1 to 1 onto the full height: equilibrium at z = 1 runs along the top, an
            // inverted ensemble along the bottom.
            longitudinal.add(onScope(then.time, 0.5 + 0.5 * then.along));
        }
    g.setColour(violet.withAlpha(0.7f));
    g.strokePath(longitudinal.path(), juce::PathStrokeType(1.05f));
    luminousPath(g, transverse.path(), mint);
    const Ensemble& ensemble = picture.ensemble;
    // Marks the measured peak, which can lie beside the dashed line when the refocusing isn't
    // ideal.
    if (ensemble.echoes > 0 && isShown(ensemble.echoTime))
        light(g, onScope(ensemble.echoTime, ensemble.echoStrength), mint, 3.6f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Point mouse = event.position;
    // Handled before the handles, so a right-click never starts a drag; outside the stage it does
    // nothing.
    if (event.mods.isRightButtonDown())
    {
        if (stage().contains(mouse))
            post(refocus);
        return {};
    }
    const auto isNear = [&](Point handle) { return mouse.getDistanceFrom(handle) <= 13.0f; };
    // Tested before the interval tab, so the gate wins where the two handles come within reach of
    // the mouse together. The share grows downwards while the gate grows upwards, hence 1 - y: a
    // quarter down the plot means 0.75.
    if (isNear(gateHandle()))
        return Grip { .x = "echoGate",
                      .valueAt = [face = plot()](Point place) { return Vec { 1.0f - shareOf(face, place).y, 0.0f }; } };
    // Before a run the window follows the interval that is being dragged. Were it read anew at
    // each move, the scale would shift under the mouse, so the grip keeps a copy of the window.
    if (const auto handle = intervalHandle(); handle && isNear(*handle))
        return Grip { .x = "echoInterval",
                      .valueAt = [face = plot(), shown = window()](Point place)        // as it was at the press
                      {
                          // Halfway across a window from 0 to 0.39 s is 0.195 s. The parameter
                          // counts in milliseconds, so it receives 195.
                          const double time = shown.start + shareOf(face, place).x * (shown.end - shown.start);
                          return Vec { (float) (1000.0 * time), 0.0f };
                      } };
    // The whole rail can be grasped, not just the light. A press at three quarters of its width
    // stands for (1.5 - 1) * 35 = 17.5 Hz.
    if (rail().contains(mouse))
        return Grip { .x = "echoOffset",
                      .valueAt = [face = rail()](Point place)
                      { return Vec { (2.0f * shareOf(face, place).x - 1.0f) * widestDetuning, 0.0f }; },
                      .jumps = true };
    // Comes last, so only a press that met no handle and not the rail starts the program. There is
    // nothing to drag afterwards, so no grip is returned.
    if (stage().contains(mouse))
        post(runProgram);
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    // Unlike a page without tabs, this one must pass tabs along, since the rows refer to them by
    // position. The fields have to stay in the order in which RoomPage declares them, as C++
    // requires of named initializers.
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>, .tabs = tabs };
    return page;
}
} // namespace kelmo::echo
