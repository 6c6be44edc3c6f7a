// The laser, the crystal with its axis and both colours of light, and the power of the new one all along the crystal.
#include "rooms/NonlinearCrystal.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::shg
{
namespace
{
using namespace hues;

// ---- Controls

float angleThatMatches(const Editor& editor)
{
    // drawFigures shows the result of the same function as the phase match, so after the button
    // the axis agrees with that figure until the wavelength changes.
    return (float) phaseMatchAngle(editor.processor.storedValue("crystalWavelength"));
}

// The buttons work in two ways: crystalPulse and crystalRead post a gesture to the room, while
// crystalMatch writes a parameter that has its own fader.
constexpr ControlRow controls[] = {
    fader("crystalWavelength", "Pump (nm)")
        .help("Set the vacuum wavelength of the fundamental. The second harmonic has half this wavelength."),
    fader("crystalAngle", "Axis (deg)")
        .help("Set the internal angle between the wavevector and the optical axis of the BBO crystal."),
    fader("crystalPolarization", "Polarization")
        .help("Rotate the pump away from the ordinary polarization in degrees. Only the ordinary component drives the "
              "modelled Type I process."),
    fader("crystalLength", "Length (mm)")
        .help("Set the physical propagation length through the crystal. A long mismatched crystal can transfer power back "
              "to the original wavelength."),
    fader("crystalIrradiance", "GW/cm²")
        .help("Set the incident plane-wave irradiance. MIDI velocity scales the pulse power."),
    fader("crystalPosition", "Probe fraction")
        .help("Position the internal detector between the input and output faces. You can also drag the line over the "
              "plot."),
    fader("crystalThreshold", "Detector gate")
        .help("Set the minimum fraction of incident power for the output and back-conversion events."),
    fader("crystalTravel", "Preview (s)")
        .help("Set the slowed pulse travel time used for animation and sound. The optical wavelengths and conversion "
              "remain physical."),
    button("crystalPulse", "Send pulse").gesture(mainGesture)
        .help("Launch a laser pulse through the crystal. MIDI notes trigger pulses and set the base pitch of the two "
              "output tones."),
    button("crystalMatch", "Match phase").writes("crystalAngle", angleThatMatches)
        .help("Calculate and set the phase-matching angle for the current pump wavelength."),
    button("crystalRead", "Read probe").gesture(readProbe)
        .help("Measure the second-harmonic power at the current probe position and play its event."),
    toggle("crystalComparison", "Weak-limit curve")
        .help("Overlay the undepleted-pump approximation. It can overpredict power when conversion is strong."),
};
constexpr LayoutRow rows[] = {
    { 36, { "crystalWavelength", "crystalAngle" } },
    { 36, { "crystalPolarization", "crystalLength" } },
    { 36, { "crystalIrradiance", "crystalPosition" } },
    { 36, { "crystalThreshold", "crystalTravel" } },      { 3 },
    { 27, { "crystalPulse", "crystalMatch" } },           { 6 },
    { 27, { "crystalRead", "crystalComparison" } },       { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour glass { 0xff1f3438 };

// Nearly all of this picture follows from the settings, so it is drawn in paintStill, curves
// included, and paint adds just the moving pulses. update keeps the transfer for the current
// settings, and the powers, the scale and the curves are all read from it, so it has to run before
// any drawing.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override
    {
        // The still part depends on many settings, more than the one number of stillDependsOn can
        // hold. So a counter goes up with any change, and also when entered is set.
        if (entered || now.settings != before.settings)
            ++drawing;
        transfer = transferOf(now.settings);
    }
    float stillDependsOn() const override { return (float) drawing; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag the optic-axis handle to tune phase matching. Drag on the plot to place the detector. Click the pump "
               "to send a pulse.";
    }

private:
    Sections sections() const { return sectionsOf(area, { 0.25f, 136.0f, 211.0f }, 0.52f); }
    Rectangle<float> bench() const { return sections().stage; }
    Rectangle<float> crystal() const { return bench().getProportion(Rectangle<float>(0.18f, 0.24f, 0.58f, 0.56f)); }
    // This is the centre of the crystal: 0.18 + 0.58 / 2 = 0.47 and 0.24 + 0.56 / 2 = 0.52. Moving
    // the crystal means changing both.
    Point middle() const { return bench().getRelativePoint(0.47f, 0.52f); }
    Point inCrystal(float share) const
    {
        // Share 0 is the face where the light enters and 1 the face where it leaves. Probe, pulses
        // and beams are all placed by it.
        return { crystal().getX() + share * crystal().getWidth(), middle().y };
    }
    Point axisHandle() const
    {
        // The circumference is measured clockwise from the top, but the axis anticlockwise from
        // the beam, hence 90 minus the angle: an axis at 30° is drawn 60° from the top, up and to
        // the right.
        return middle().getPointOnCircumference(0.36f * bench().getHeight(),
                                                juce::degreesToRadians(90.0f - picture.settings.angle));
    }
    Rectangle<float> face() const;             // of the plot: where its curve is
    Point onCurve(double share) const;

    float powerAt(double share) const          // of the laser, in the new colour
    {
        // The share times the length gives the depth in the crystal. The clamp lets callers use
        // the result as a mixing ratio or under a root.
        return (float) std::clamp(harmonicPower(transfer, share * picture.settings.length), 0.0, 1.0);
    }
    // The peak is a depth: where it lies inside the crystal, the power has passed its highest
    // value before the exit and is on its way back.
    bool turnsBack() const { return transfer.peak > 0.0 && transfer.peak < picture.settings.length; }
    bool isDense() const                       // the power swings too often to draw each time
    {
        // A full swing takes twice the depth of the peak: 10 mm with a peak at 0.05 mm makes 100
        // swings. At 55 the 440 steps of drawCurves still have 8 for each.
        return transfer.peak > 0.0 && picture.settings.length / (2.0 * transfer.peak) > 55.0;
    }
    double highest() const                     // power that the plot has room for
    {
        // Leaves a tenth free above the largest power, which is the peak if the light passes it
        // and the exit power otherwise: 0.4 gives 0.44. The lower limit keeps the divisions by
        // this value sound when there is no power at all.
        return std::clamp(1.1 * (turnsBack() ? transfer.highest : (double) powerAt(1.0)), 0.002, 1.0);
    }
    Colour laserColour() const
    {
        return Colour(0xffee9291).interpolatedWith(colourOfLight(picture.settings.wavelength), 0.52f);
    }
    Colour newColour() const { return colourOfLight(picture.settings.wavelength / 2.0).brighter(0.23f); }

    void drawCrystal(Graphics&) const;
    void drawBeams(Graphics&) const;
    void drawEnds(Graphics&) const;
    void drawAxis(Graphics&) const;
    void drawPlot(Graphics&) const;
    void drawScale(Graphics&) const;
    void drawCurves(Graphics&) const;
    void drawFigures(Graphics&) const;

    // Read together with picture.settings by the helpers above, so both must belong to the same
    // settings.
    Transfer transfer;
    int drawing = 0;                           // counts what stands still, but for the player
};

Rectangle<float> View::face() const
{
    const Rectangle<float> panel = sections().plot;
    // The margins hold the writing: 41 pixels on the left for the percentages, 31 above for the
    // titles and 28 below for the millimetres. The sizes are held at 0 in a small panel.
    return { panel.getX() + 41.0f, panel.getY() + 31.0f, std::max(panel.getWidth() - 57.0f, 0.0f),
             std::max(panel.getHeight() - 59.0f, 0.0f) };
}

Point View::onCurve(double share) const
{
    // Heights count from the top, so the share of the scale is taken from 1. With room for 0.44, a
    // power of 0.22 lies halfway up.
    return face().getRelativePoint((float) share, 1.0f - std::min(powerAt(share) / (float) highest(), 1.0f));
}

// ---- What stands still until the player changes it

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, bench().getCentre(),
                 { .title = "NONLINEAR CRYSTAL", .accent = teal, .subject = "β-BBO  /  Type I second-harmonic generation",
                   .hint = "Drag the optic axis or the probe  /  Click the pump or play MIDI", .inner = 0xff243534,
                   .outer = 0xff101521 });
    drawBox(g, bench(), 11.0f, Colour(0xff111c25).withAlpha(0.89f), Colour(0xff94b1b1).withAlpha(0.23f));
    drawCrystal(g);
    // Without irradiance no light enters, but the crystal, the axis and the plot still have
    // something to show.
    if (picture.settings.irradiance > 0.0f)
        drawBeams(g);
    drawEnds(g);
    drawAxis(g);
    drawPlot(g);
    drawFigures(g);
}

void View::drawCrystal(Graphics& g) const
{
    const Rectangle<float> body = crystal();
    Path top;
    top.addQuadrilateral(body.getX(), body.getY(), body.getX() + 9.0f, body.getY() - 9.0f, body.getRight() + 9.0f,
                         body.getY() - 9.0f, body.getRight(), body.getY());
    g.setColour(glass.brighter(0.38f));
    g.fillPath(top);
    drawBox(g, body, 3.0f, juce::ColourGradient::vertical(glass.brighter(0.2f), glass.darker(0.64f), body),
            teal.withAlpha(0.36f), 1.2f);
    g.setColour(teal.withAlpha(0.068f));
    for (int line = 1; line < 8; ++line)
        verticalLine(g, inCrystal((float) line / 8.0f).x, body.getY(), body.getBottom());
    g.setColour(lavender.withAlpha(0.64f));
    // Uses the same share as the line in the plot, so the two marks move together.
    verticalLine(g, inCrystal(picture.settings.probe).x, body.getY() + 7.0f, body.getBottom() - 7.0f);
}

void View::drawBeams(Graphics& g) const
{
    const auto beam = [&](Point from, Point to, Colour colour, float power)
    {
        // The stroke follows the field, which goes with the root of the power. A harmonic of 1% is
        // thus drawn at 0.1 of full strength and stays visible, where 0.01 would vanish.
        const float field = std::sqrt(std::clamp(power, 0.0f, 1.0f));
        g.setColour(colour.withAlpha(0.13f * field));
        g.drawLine({ from, to }, 6.0f * field + 5.5f);
        g.setColour(colour.withAlpha(0.87f * field));
        g.drawLine({ from, to }, 1.9f * field + 1.3f);
    };
    const float power = powerAt(1.0);
    const Point in = inCrystal(0.0f), out = inCrystal(1.0f);
    beam(bench().getRelativePoint(0.075f, 0.52f), in, laserColour(), 1.0f);
    // What the harmonic has gained the laser has lost, so the two beams behind the crystal share
    // the power of the one in front.
    beam(out, bench().getRelativePoint(0.91f, 0.4f), laserColour(), 1.0f - power);
    beam(out, bench().getRelativePoint(0.91f, 0.64f), newColour(), power);
    // Inside, the laser is a single stroke set by the power at the exit: 0.83 with no conversion
    // and 0.33 with full conversion.
    beam(in, out, laserColour(), 0.5f * (1.0f - power) + 0.33f);
    // The new light grows and may fade again along the way, so it is drawn in pieces, each with
    // the power at its middle. It lies 4 pixels lower to stay apart from the laser.
    constexpr int pieces = 36;
    for (int piece = 0; piece < pieces; ++piece)
        beam(inCrystal((float) piece / pieces).translated(0.0f, 4.0f),
             inCrystal((float) (piece + 1) / pieces).translated(0.0f, 4.0f), newColour(), powerAt((piece + 0.5) / pieces));
}

void View::drawEnds(Graphics& g) const
{
    // These are the ends of the beams in drawBeams, and the numbers have to agree.
    const Point laser = bench().getRelativePoint(0.075f, 0.52f), rest = bench().getRelativePoint(0.91f, 0.4f);
    const Point doubled = bench().getRelativePoint(0.91f, 0.64f);
    light(g, laser, laserColour(), 5.0f);
    light(g, rest, colourOfLight(picture.settings.wavelength).withMultipliedSaturation(0.69f), 4.4f);
    // Below 0.01% of conversion there is no spot, though its label stays.
    if (const float power = powerAt(1.0); power > 1.0e-4f)
        light(g, doubled, newColour(), 2.2f + 2.2f * std::sqrt(power));
    label(g, "PUMP", laser.translated(-10.0f, 25.0f), laserColour(), 10.2f);
    label(g, utf8("ω"), rest.translated(0.0f, -16.0f), laserColour(), 12.0f);
    label(g, utf8("2ω"), doubled.translated(0.0f, 15.0f), newColour(), 12.0f);
}

void View::drawAxis(Graphics& g) const
{
    const Point handle = axisHandle();
    g.setColour(ivory.withAlpha(0.6f));
    // The line runs on beyond the centre, for 0.68 of the handle's distance, so it reads as an
    // axis through the crystal and not as a pointer.
    g.drawLine({ middle() - (handle - middle()) * 0.68f, handle }, 1.12f);
    light(g, handle, ivory, 4.1f);
    label(g, fixed(picture.settings.angle, 3) + utf8("°"), handle.translated(14.0f, -18.0f), ivory, 11.0f);
}

// ---- The plot

void View::drawPlot(Graphics& g) const
{
    drawBox(g, sections().plot, 9.0f, Colour(0xff111923));
    const Rectangle<float> titles = inset(sections().plot, 10.0f, 7.0f).removeFromTop(20.0f);
    caption(g, "SECOND-HARMONIC POWER (%)", titles, pale, 10.3f, true);
    // The envelope's title comes first, because drawCurves draws no dashed curve in that case.
    if (isDense())
        caption(g, "OSCILLATION ENVELOPE", titles, newColour(), 9.9f, true, Justification::centredRight);
    else if (picture.settings.comparison)
        caption(g, "DASHED  /  WEAK LIMIT", titles, lavender, 9.9f, true, Justification::centredRight);
    drawScale(g);
    drawCurves(g);
    // The probe keeps its exact power even when the plot shows just the envelope.
    const Point probe = onCurve(picture.settings.probe);
    g.setColour(lavender.withAlpha(0.59f));
    verticalLine(g, probe.x, face().getY(), face().getBottom());
    light(g, probe, lavender, 4.3f);
}

void View::drawScale(Graphics& g) const
{
    const Rectangle<float> frame = face();
    for (int quarter = 0; quarter <= 4; ++quarter)
    {
        const float y = frame.getBottom() - (float) quarter / 4.0f * frame.getHeight();
        g.setColour(pale.withAlpha(0.16f));
        horizontalLine(g, y, frame.getX(), frame.getRight());
        // Five lines, but figures at the bottom, middle and top alone. With room for 0.44 they
        // read 0, 22 and 44; under 0.02 two decimals are needed, or 0.1% and 0.2% would both read
        // 0.
        if (quarter % 2 == 0)
            caption(g, fixed(25.0 * quarter * highest(), highest() < 0.02 ? 2 : 0),
                    { frame.getX() - 37.0f, y - 7.5f, 32.0f, 15.0f }, pale, 9.0f, false, Justification::centredRight);
    }
    const Rectangle<float> foot = frame.withY(frame.getBottom()).withHeight(20.0f);
    caption(g, "0 mm", foot, pale, 10.0f, false);
    caption(g, fixed(picture.settings.length, 2) + " mm", foot, pale, 10.0f, false, Justification::centredRight);
}

void View::drawCurves(Graphics& g) const
{
    const Rectangle<float> frame = face();
    if (isDense())
    {
        g.setColour(newColour().withAlpha(0.22f));
        // A block up to the highest peak stands for swings too close to draw. Because of the room
        // left by highest(), it fills 1 / 1.1, or about 91%, of the frame unless a limit there
        // applies.
        const auto share = (float) std::min(transfer.highest / highest(), 1.0);
        g.fillRect(frame.withTop(frame.getBottom() - share * frame.getHeight()));
        return;
    }
    Trace exact, weak;
    constexpr int steps = 440;
    for (int i = 0; i <= steps; ++i)
    {
        const double share = (double) i / steps;
        const double power = weakPower(transfer, share * picture.settings.length);
        exact.add(onCurve(share));
        // The weak limit is drawn on the scale of the exact curve and can rise far above it, so it
        // is cut at the top of the frame.
        weak.add(frame.getRelativePoint((float) share, 1.0f - (float) std::min(power / highest(), 1.0)));
    }
    luminousPath(g, exact.path(), newColour());
    if (!picture.settings.comparison)
        return;
    Path dashed;
    constexpr float dashes[] = { 5.0f, 4.0f };
    // The dashes come out as an outline, which is why the path is filled and not stroked. The 2 is
    // the count of lengths, one dash and one gap, and has to be even.
    juce::PathStrokeType(1.2f).createDashedStroke(dashed, weak.path(), dashes, 2);
    g.setColour(lavender.withAlpha(0.53f));
    g.fillPath(dashed);
}

void View::drawFigures(Graphics& g) const
{
    const Settings& settings = picture.settings;
    const auto nanometres = [](double wavelength)
    {
        // The new light is named by the same rule as the pump: 700 nm has no suffix, but its
        // harmonic of 350 nm is marked UV.
        return fixed(wavelength, 1) + " nm" + (wavelength > 780.0 ? "  IR" : wavelength < 380.0 ? "  UV" : "");
    };
    const auto percent = [](double share) { return fixed(100.0 * share, 2) + " %"; };
    const double coherence = coherenceLength(transfer);
    // The coherence length is infinite when the phases match, and gets a sign of its own since it
    // can't be written with decimals.
    const Readout readouts[] = {
        { "FUNDAMENTAL", nanometres(settings.wavelength), laserColour() },
        { "SECOND HARMONIC", nanometres(settings.wavelength / 2.0), newColour() },
        { "OUTPUT CONVERSION", percent(powerAt(1.0)), newColour() },
        { "PROBE CONVERSION", percent(powerAt(settings.probe)), lavender },
        { "PHASE MATCH", fixed(phaseMatchAngle(settings.wavelength), 3) + utf8("°"), ivory },
        { "MISMATCH  Δk", fixed(transfer.mismatch, 3) + utf8(" mm⁻¹"), ivory },
        { "COHERENCE LENGTH", std::isinf(coherence) ? utf8("∞") : fixed(coherence, 3) + " mm", pale },
    };
    drawReadouts(g, sections().readouts, 40.0f, readouts, 15.0f);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    // A pulse takes on the new colour in step with the power where it is, and goes back towards
    // the laser's colour where the power returns.
    const Colour laser = colourOfLight(picture.settings.wavelength);
    // Just the first count entries are pulses under way, and the count must not exceed the size of
    // the array.
    for (const Pulse& pulse : std::span(picture.state.pulses).first((std::size_t) picture.state.count))
        light(g, inCrystal(pulse.position), laser.interpolatedWith(newColour(), powerAt(pulse.position)), 5.6f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (!event.mods.isLeftButtonDown())
        return {};
    // The handle lies over the bench, so it has to be tested first, or gripping it would send a
    // pulse.
    if (event.position.getDistanceFrom(axisHandle()) <= 18.0f)
        return Grip { .x = "crystalAngle", .valueAt = [this](Point now)
                      {
                          const Point way = now - middle();
                          // The reverse of axisHandle, with the height turned round. Just the
                          // direction counts: 10 pixels right and 10 up give 45°, however far the
                          // mouse is from the handle's circle.
                          return Vec { juce::radiansToDegrees(std::atan2(-way.y, way.x)), 0.0f };
                      } };
    // The whole panel can be pressed, margins included, but the share is measured across the face,
    // where the curve is.
    if (sections().plot.contains(event.position))
        return Grip { .x = "crystalPosition",
                      .valueAt = [this](Point now) { return Vec { shareOf(face(), now).x, 0.0f }; },
                      .jumps = true,
                      .released = [this](Point) { post(readProbe); } };
    // Any other place on the bench sends a pulse, not just the pump. There is nothing to drag, so
    // no grip is returned.
    if (bench().contains(event.position))
        post(mainGesture);
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::shg
