// The circuit with its switch, and below it the voltage and the current of the discharge as a scope shows them.
#include "rooms/Rlc.h"

#include "common/Turn.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::rlc
{
namespace
{
using namespace hues;

// ---- Controls

float ohmsThatJustStopTheSwing(const Editor& editor)
{
    // Stored values are read at the time of the call, so the result follows the faders. Resistance
    // and voltage are not passed, as critical damping depends on inductance and capacitance: it is
    // 2 * sqrt(L / C), or 200 ohm for 10 mH and 1 uF.
    const auto value = [&](const char* id) { return editor.processor.storedValue(id); };
    return (float) criticalOhms({ .inductance = value("circuitInductance"), .capacitance = value("circuitCapacitance") });
}

// The second button writes its result into circuitOhms, the parameter of the resistance fader, so
// the fader can be moved on from there.
constexpr ControlRow controls[] = {
    button("discharge", "Discharge capacitor").gesture(mainGesture)
        .help("Start the source-free discharge with the current components and initial voltage."),
    button("criticalOhms", "Set critical resistance").writes("circuitOhms", ohmsThatJustStopTheSwing)
        .help("Set resistance to the boundary between oscillatory and nonoscillatory discharge."),
    fader("circuitOhms", "Resistance (ohm)"),
    fader("circuitInductance", "Inductance (mH)"),
    fader("circuitCapacitance", "Capacitance (uF)"),
    fader("circuitVoltage", "Initial voltage (V)"),
};
constexpr LayoutRow rows[] = {
    { 27, { "discharge" } },          { 6 },
    { 27, { "criticalOhms" } },       { 6 },
    { 36, { "circuitOhms" } },
    { 36, { "circuitInductance" } },
    { 36, { "circuitCapacitance" } },
    { 36, { "circuitVoltage" } },     { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

constexpr float circuitTop = 127.0f, circuitBottom = 181.0f;    // px

// Nothing in the still picture depends on the settings. The length of time shown does, so it is
// written in drawLabels() with each picture.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    // A left click anywhere in the view starts the discharge. No grip is returned, so there is
    // nothing to drag.
    std::optional<Grip> press(const juce::MouseEvent& event) override
    {
        if (event.mods.isLeftButtonDown())
            post(mainGesture);
        return {};
    }
    String help() const override
    {
        return "Click the circuit or scope to discharge the capacitor. The waveform shows voltage and current.";
    }

private:
    Rectangle<float> scope() const
    {
        // The scope starts below the circuit and leaves 65 px under it for text. A height of 600
        // gives 600 - 224 - 65 = 311 px, and a small window gives zero instead of a negative
        // height.
        const float height = std::max(std::max(area.getHeight() - 224.0f, 0.0f) - 65.0f, 0.0f);
        return { 42.0f, 224.0f, std::max(area.getWidth() - 84.0f, 0.0f), height };
    }
    double shownSeconds() const        // of the circuit's time: eight swings
    {
        // At 1000 rad/s eight swings last about 50.3 ms. At 10000 rad/s they would last 5.03 ms,
        // so the lower limit of 9 ms applies and more of them are shown. Traces and label both use
        // this figure and so agree.
        return std::max(0.009, 8.0 * fullTurn / angularFrequency(picture.settings));
    }
    void drawCircuit(Graphics&) const;
    void drawTraces(Graphics&) const;
    void drawLabels(Graphics&) const;
};

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, area.getCentre(),
              { .title = "Series RLC Circuit", .accent = teal, .subject = "ELECTROMAGNETISM",
                .inner = 0xff152d35, .outer = 0xff0b1219, .edge = teal.withAlpha(0.25f) });
    drawFormula(g, area, "Lq″ + Rq′ + q/C = 0");
    drawNote(g, area, "Click to discharge   /   200x slowed", pale, false);

    const Rectangle<float> face = scope();
    drawBox(g, face, 8.0f, Colour(0xff09141d));
    g.setColour(teal.withAlpha(0.13f));
    // Nine lines bound eight columns, one for each swing unless the lower limit of shownSeconds()
    // applies.
    for (int line = 0; line <= 8; ++line)
        verticalLine(g, face.getX() + (float) line * face.getWidth() / 8.0f, face.getY(), face.getBottom());
    g.setColour(teal.withAlpha(0.31f));
    // The zero line for both traces, which swing up and down from the middle.
    g.drawLine(face.getX(), face.getCentreY(), face.getRight(), face.getCentreY(), 1.2f);

    Rectangle<float> names = face.withY(face.getY() - 24.0f).withHeight(19.0f);
    // The two names take 121 + 89 = 210 px. drawLabels() leaves out the same 210 px, so that its
    // text does not run over them.
    caption(g, "Capacitor voltage", names.removeFromLeft(121.0f), gold, 11.5f, false);
    caption(g, "Loop current", names.removeFromLeft(89.0f), teal, 11.5f, false);
}

void View::paint(Graphics& g) const
{
    drawCircuit(g);
    drawTraces(g);
    drawLabels(g);
}

void View::drawCircuit(Graphics& g) const
{
    const float middle = area.getCentreX();
    // Half the width of the circuit, at most 207 px. The parts have fixed places around the
    // middle, so only the wires beside them stretch.
    const float reach = std::min(0.72f * area.getWidth(), 414.0f) / 2.0f;
    const float left = middle - reach, right = middle + reach;

    Path wires;
    // From the switch this runs left, down, along the bottom and up again to the outer plate of
    // the capacitor.
    wires.startNewSubPath(left + 32.0f, circuitTop);
    wires.lineTo(left, circuitTop);
    wires.lineTo(left, circuitBottom);
    wires.lineTo(right, circuitBottom);
    wires.lineTo(right, circuitTop);
    wires.lineTo(middle + 107.0f, circuitTop);
    // The wires between the parts, from right to left: capacitor to coil, coil to resistor,
    // resistor to switch. Their ends have to match the places where the parts are drawn below.
    const float pieces[][2] = { { middle + 93.0f, middle + 28.0f }, { middle - 27.0f, middle - 67.0f },
                                { middle - 107.0f, left + 67.0f } };
    for (const auto& piece : pieces)
    {
        wires.startNewSubPath(piece[0], circuitTop);
        wires.lineTo(piece[1], circuitTop);
    }
    wires.startNewSubPath(left + 32.0f, circuitTop);    // the switch
    // The lever lies level while a discharge runs and is tilted up by 15 px otherwise.
    wires.lineTo(left + 66.0f, picture.state.running ? circuitTop : circuitTop - 15.0f);
    g.setColour(teal.withAlpha(0.6f));
    g.strokePath(wires, juce::PathStrokeType(1.4f));

    Path parts;
    // Corners as offsets from the resistor's left end. The zigzag is 40 px wide and starts and
    // ends at height zero, so it meets the wires at -107 and -67.
    constexpr struct { float x, y; } zigZag[] = { { 0.0f, 0.0f },   { 3.33f, -7.0f },  { 10.0f, 7.0f },  { 16.67f, -7.0f },
                                                  { 23.33f, 7.0f }, { 30.0f, -7.0f },  { 36.67f, 7.0f }, { 40.0f, 0.0f } };
    parts.startNewSubPath(middle - 107.0f, circuitTop);
    for (const auto& corner : zigZag)
        parts.lineTo(middle - 107.0f + corner.x, circuitTop + corner.y);
    parts.startNewSubPath(middle - 27.0f, circuitTop);
    for (int k = 1; k <= 40; ++k)                       // the coil's four turns
    {
        const float share = (float) k / 40.0f;
        // The sine runs through two full periods, and its absolute value folds them into four
        // arches of 10 px. At share 0.125 the angle is a quarter turn, the top of the first arch.
        parts.lineTo(middle - 27.0f + 55.0f * share,
                     circuitTop - 10.0f * std::abs(std::sin(2.0f * (float) fullTurn * share)));
    }
    for (const float plate : { 93.0f, 107.0f })
    {
        parts.startNewSubPath(middle + plate, circuitTop - 13.0f);
        parts.lineTo(middle + plate, circuitTop + 13.0f);
    }
    luminousPath(g, parts, gold);

    g.setColour(teal);
    for (const float terminal : { 32.0f, 67.0f })
        disc(g, { left + terminal, circuitTop }, 2.1f);
    // The letters are centred on their parts: R at -87 lies midway between -107 and -67, and C at
    // 100 between the plates.
    const struct { const char* name; float x; } names[] = { { "R", -87.0f }, { "L", 0.0f }, { "C", 100.0f } };
    for (const auto& part : names)
        caption(g, part.name, { middle + part.x - 14.0f, 92.0f, 28.0f, 18.0f }, gold, 12.0f, true,
                Justification::centred);
}

// What the discharge has reached glows; the rest shows what is to come.
void View::drawTraces(Graphics& g) const
{
    const auto& [settings, state] = picture;
    const Rectangle<float> face = scope();
    // A running discharge keeps the voltage it started with, even if the fader moves. At rest the
    // traces preview the setting. The heights below are divided by this value, so it must not be
    // zero.
    const double start = state.running ? state.voltage : settings.voltage;
    // The peak that the current would have without resistance. The 1000 turns mH over uF into ohms
    // squared: 10 mH and 1 uF give sqrt(10000) = 100 ohm, so 10 V drive at most 0.1 A.
    const double peakCurrent = start / std::sqrt(1000.0 * settings.inductance / settings.capacitance);
    const auto progress = (float) std::min(1.0, state.time / shownSeconds());

    Path voltage, current;
    constexpr int samples = 441;
    for (int i = 0; i < samples; ++i)
    {
        // With 441 samples the last share is exactly 1, so the traces reach the right edge.
        const double share = i / (samples - 1.0);
        const Sample now = sample(settings, share * shownSeconds(), start);
        const float x = face.getX() + (float) share * face.getWidth();
        const auto add = [&](Path& path, double height)
        {
            // A height of 1 is 0.43 of the scope, which leaves a margin above and below. Both
            // traces are scaled to their own peaks and so can share one axis.
            const float y = face.getCentreY() - 0.43f * face.getHeight() * (float) height;
            i == 0 ? path.startNewSubPath(x, y) : path.lineTo(x, y);
        };
        add(voltage, now.voltage / start);
        add(current, now.current / peakCurrent);
    }
    // The pairs refer to the two paths above and do not copy them.
    const std::pair<const Path&, Colour> traces[] = { { voltage, gold }, { current, teal } };
    for (const auto& [path, colour] : traces)
    {
        g.setColour(colour.withAlpha(0.28f));
        g.strokePath(path, juce::PathStrokeType(1.0f));
        if (!state.running)
            continue;
        // The clip is lifted at the end of each round. Otherwise the faint line of the second
        // trace would be cut off where the first one stopped glowing.
        const Graphics::ScopedSaveState clip(g);
        g.reduceClipRegion(face.withWidth(1.0f + progress * face.getWidth()).getSmallestIntegerContainer());
        luminousPath(g, path, colour);
    }
    // The upright line marks the present moment and goes away once the discharge has passed the
    // right edge.
    if (!state.running || progress >= 1.0f)
        return;
    const float x = face.getX() + progress * face.getWidth();
    g.setColour(ivory.withAlpha(0.54f));
    g.drawLine(x, face.getY(), x, face.getBottom(), 1.0f);
}

void View::drawLabels(Graphics& g) const
{
    const Rectangle<float> face = scope();
    caption(g, String(shownSeconds() * 1000.0, 1) + " ms displayed",
            face.withTrimmedLeft(210.0f).withY(face.getY() - 24.0f).withHeight(19.0f), pale, 11.0f, false,
            Justification::centredRight);

    const double ratio = dampingRatio(picture.settings);
    // The band around 1 absorbs rounding, since the resistance set by the button is a float. A
    // ratio of 0.99995 counts as critical, 0.9998 as underdamped.
    const char* const regime = std::abs(ratio - 1.0) < 1.0e-4 ? "Critical damping" : ratio < 1.0 ? "Underdamped" : "Overdamped";
    drawHint(g, area, String(regime) + "  /  R critical " + String(criticalOhms(picture.settings), 2) + " ohm", gold,
             true);
}
} // namespace

const RoomPage& Room::page()
{
    // A static page outlives the call, as the returned reference requires.
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::rlc
