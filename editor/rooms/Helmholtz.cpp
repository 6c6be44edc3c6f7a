// Two chambers that glow with their pressure, the microphone below them, and what it would hear at every frequency.
#include "rooms/Helmholtz.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::helmholtz
{
namespace
{
using namespace hues;

// ---- Controls

constexpr ControlRow controls[] = {
    fader("helmholtzVolumeA", "Volume A (L)")
        .help("Set the left air volume. A larger volume makes the air spring softer."),
    fader("helmholtzVolumeB", "Volume B (L)")
        .help("Set the right air volume. Equal volumes reveal symmetric and antisymmetric pressure modes."),
    fader("helmholtzRadius", "Neck r (mm)").help("Set the bore radius of both exterior necks."),
    fader("helmholtzLength", "Neck L (mm)").help("Set both exterior neck lengths before acoustic end corrections."),
    fader("helmholtzLinkRadius", "Bridge r (mm)")
        .help("Widen the bridge to reduce its acoustic inertia and increase coupling."),
    fader("helmholtzLinkLength", "Bridge L (mm)")
        .help("Lengthen the bridge to increase the inertia of the air between the chambers."),
    fader("helmholtzQuality", "Quality Q")
        .help("Increase the quality factor to make both pressure resonances narrower and longer lived."),
    fader("helmholtzLevel", "Monitor level")
        .help("Adjust the calculated pressure signal independently of the musical event levels."),
    fader("helmholtzPickup", "Mic balance")
        .help("Blend pressure at A and B. Equal opposite pressures cancel at the centre."),
    button("helmholtzPulseA", "Pulse A").gesture(strikeFirst + chamberA)
        .help("Excite chamber A. Even MIDI notes also drive A."),
    button("helmholtzPulseB", "Pulse B").gesture(strikeFirst + chamberB)
        .help("Excite chamber B. Odd MIDI notes also drive B."),
    button("helmholtzLower", "Play lower").gesture(strikeFirst + lowerMode)
        .help("Excite only the lower mode. MIDI note 55 (G3) does the same."),
    button("helmholtzUpper", "Play upper").gesture(strikeFirst + upperMode)
        .help("Excite only the upper mode. MIDI note 57 (A3) does the same."),
    toggle("helmholtzConnected", "Bridge open")
        .help("Open or close the bridge to compare coupled and independent cavities."),
    toggle("helmholtzMonitor", "Pressure audio")
        .help("Hear the simulated pressure at the microphone alongside any enabled musical events."),
};
// The names must match those in the controls table above. Related controls share a row, such as
// the two volumes or the two pulses.
constexpr LayoutRow rows[] = {
    { 36, { "helmholtzVolumeA", "helmholtzVolumeB" } },
    { 36, { "helmholtzRadius", "helmholtzLength" } },
    { 36, { "helmholtzLinkRadius", "helmholtzLinkLength" } },
    { 36, { "helmholtzQuality", "helmholtzLevel" } },
    { 36, { "helmholtzPickup" } },                        { 3 },
    { 27, { "helmholtzPulseA", "helmholtzPulseB" } },     { 6 },
    { 27, { "helmholtzLower", "helmholtzUpper" } },       { 6 },
    { 27, { "helmholtzConnected", "helmholtzMonitor" } }, { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour colours[] = { Colour(0xff88e9df), Colour(0xffefae7e) };       // of the chambers, and of the modes
constexpr const char* chamberNames[] = { "CHAMBER A", "CHAMBER B" };
// target() indexes this array, so it must list the strike targets in the order of their numbers,
// the two chambers before the two modes.
constexpr const char* targetNames[] = { "A impulse", "B impulse", "Lower mode", "Upper mode" };

// Keeps the response curve and the readouts in the still drawing, and repaints the chambers, the
// bridge and the microphone with the pressure. Both parts take their geometry from the same small
// methods, which keeps the microphone on its rail and the bridge between the chambers.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override
    {
        // The curve and its caption depend on what was struck, so a new target renews the still
        // drawing too. The decaying mode amplitudes are left out of the comparison, or the curve
        // would be computed again with each change of them.
        if (entered || now.settings != before.settings || now.state.target != before.state.target)
            ++drawing;
    }
    float stillDependsOn() const override { return (float) drawing; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Click either chamber to excite it. Drag the microphone along its rail to blend the two pressures and hear "
               "cancellation.";
    }

private:
    Sections sections() const { return sectionsOf(area, { 0.25f, 140.0f, 215.0f }, 0.5f); }
    Rectangle<float> stage() const { return sections().stage; }
    // Only 1 px high, but it is the common scale for drawing the marks, placing the microphone and
    // reading the mouse. press() widens it to make it easy to catch.
    Rectangle<float> rail() const
    {
        return { stage().getCentreX() - 0.34f * stage().getWidth(), stage().getBottom() - 31.5f, 0.68f * stage().getWidth(),
                 1.0f };
    }
    Rectangle<float> chamberRow() const;
    Rectangle<float> chamber(std::size_t) const;
    Rectangle<float> plot() const;

    // The state's target can lie below chamberA. It then counts as chamber A, so that the result
    // can index targetNames and be handed to drive() and response().
    std::int32_t target() const { return std::max<std::int32_t>(picture.state.target, chamberA); }
    // The damped frequency, which depends on the quality as well as on the model. The readouts,
    // the vertical marks and the range of the plot share it and so agree.
    double hertz(std::size_t mode) const
    {
        return dampedFrequency(picture.model.modes[mode], picture.settings.quality);
    }
    std::array<float, 2> pressures() const;

    void drawBridge(Graphics&, float difference) const;
    void drawChamber(Graphics&, std::size_t, float pressure) const;
    void drawMicrophone(Graphics&) const;
    void drawResponse(Graphics&) const;
    Path responseUpTo(double highest) const;   // hertz
    void drawScale(Graphics&, double highest) const;
    void drawFigures(Graphics&) const;

    int drawing = 0;                           // counts what stands still, but for the player
};

Rectangle<float> View::chamberRow() const
{
    Rectangle<float> row = stage();
    row.removeFromTop(12.0f);
    row.removeFromBottom(58.0f);
    // The shift turns margins of 12 and 58 px into 23 above and 47 below. The necks rise into the
    // upper one, and the rail, 31.5 px above the bottom, stays clear in the lower.
    return row.translated(0.0f, 11.0f);
}

Rectangle<float> View::chamber(std::size_t which) const
{
    // The cube root makes the drawn size follow a length rather than the volume, and the constant
    // part keeps small chambers legible. 4 L gives 1.0, 0.5 L gives 0.775 and 32 L gives 1.45.
    const float size = 0.45f * std::cbrt(picture.settings.chambers.volumes[which] / 4.0f) + 0.55f;
    const float end = which == chamberA ? rail().getX() : rail().getRight();
    // Lies 46% of the way from the middle of the stage to an end of the rail. The rail is centred,
    // so the two chambers sit symmetrically whatever their sizes.
    const Point centre(0.54f * stage().getCentreX() + 0.46f * end, chamberRow().getCentreY());
    return Rectangle<float>(size * std::min(0.28f * stage().getWidth(), 173.0f),
                            std::max(45.0f, 0.76f * size * chamberRow().getHeight()))
        .withCentre(centre);
}

Rectangle<float> View::plot() const
{
    const Rectangle<float> panel = sections().plot;
    // Leaves 33 px above for the captions and 25 px below for the frequency scale. A panel smaller
    // than its margins gives an empty plot, not a negative size.
    return { panel.getX() + 22.0f, panel.getY() + 33.0f, std::max(panel.getWidth() - 44.0f, 0.0f),
             std::max(panel.getHeight() - 58.0f, 0.0f) };
}

// How far the air in each chamber swings, with the signs that the modes have right after the strike.
std::array<float, 2> View::pressures() const
{
    const Model& model = picture.model;
    const std::array<double, 2> drives = drive(model, target());
    // Needed for its signs alone: they tell in which direction the strike set each mode going.
    std::array<float, 2> sum {};
    for (std::size_t k = 0; k < drives.size(); ++k)
    {
        const auto& [velocity, pressure] = picture.state.modes[k];
        // The root of both squares is the envelope of the oscillation, so the glow decays smoothly
        // instead of flickering at the pitch of the sound. It has lost its sign, which the drive
        // gives back; a drive of zero counts as positive.
        const double swing = std::copysign(std::hypot(velocity, pressure), drives[k] < 0.0 ? -1.0 : 1.0);
        // Adds the modes with their signs, so they can cancel. With shapes (1, 1) and (1, -1),
        // unit pressures and swings of 0.4 and -0.4, chamber A gets 0 and chamber B 0.8, as after
        // a strike on B.
        for (std::size_t which = 0; which < sum.size(); ++which)
            sum[which] += (float) (swing * model.modes[k].shape[which] * model.pressure[which]);
    }
    return sum;
}

// ---- What stands still until the player changes or strikes something else

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, stage().getCentre(),
                 { .title = "HELMHOLTZ RESONANCE", .accent = colours[0],
                   .subject = "Coupled air cavities  /  Long-wavelength model",
                   .hint = "Click a chamber to pulse it  /  Drag the mic to mix the pressures  /  Plot scale is relative, "
                           "frequency in Hz",
                   .inner = 0xff193538, .outer = 0xff10141e, .edge = colours[0].withAlpha(0.21f) });
    g.setColour(pale.withAlpha(0.42f));
    g.fillRect(rail());
    // The larger third mark shows the middle of the rail, where both pressures are heard equally
    // and where press() lets the microphone snap.
    for (int mark = 0; mark <= 4; ++mark)
    {
        const float size = mark == 2 ? 4.6f : 3.2f;
        disc(g, rail().getRelativePoint((float) mark / 4.0f, 0.5f), 0.5f * size);
    }
    drawResponse(g);
    drawFigures(g);
}

void View::drawResponse(Graphics& g) const
{
    drawBox(g, sections().plot, 10.0f, Colour(0xff101923));
    const Rectangle<float> titles = inset(sections().plot, 13.0f, 6.0f).removeFromTop(21.0f);
    caption(g, "MIC RESPONSE", titles, pale, 10.5f, true);
    caption(g, targetNames[target()], titles, ivory, 10.5f, false, Justification::centredRight);

    // Goes about a third beyond the upper mode, rounded up to a multiple of 25 Hz. An upper mode
    // at 140 Hz gives 184.8 and so 200, with marks at 50, 100 and 150. The curve and its scale
    // must be given this same value.
    const double highest = 25.0 * std::ceil(1.32 * hertz(1) / 25.0);
    drawScale(g, highest);
    const Path curve = responseUpTo(highest);
    // Only the copy is closed along the bottom for the fill. The curve itself stays open, or its
    // bright line would also run along the base and the sides.
    Path below = curve;
    below.lineTo(plot().getBottomRight());
    below.lineTo(plot().getBottomLeft());
    below.closeSubPath();
    g.setGradientFill(juce::ColourGradient::vertical(colours[0].withAlpha(0.34f), colours[0].withAlpha(0.018f), plot()));
    g.fillPath(below);
    luminousPath(g, curve, colours[0]);
}

Path View::responseUpTo(double highest) const
{
    // Makes 361 evenly spaced frequencies, and with the two modes 363. At a range of 200 Hz they
    // are 0.56 Hz apart, so a sharp peak could otherwise fall between two of them.
    constexpr int steps = 360;
    std::array<double, steps + 3> frequencies;             // with both peaks, however narrow they are
    for (int i = 0; i <= steps; ++i)
        frequencies[(std::size_t) i] = highest * i / steps;
    frequencies[steps + 1] = hertz(0);
    frequencies[steps + 2] = hertz(1);
    // The two modes were appended at the end. Without sorting, the curve would jump back to them
    // after reaching the right edge.
    std::sort(frequencies.begin(), frequencies.end());
    std::array<double, steps + 3> heard;
    std::transform(frequencies.begin(), frequencies.end(), heard.begin(), [&](double frequency)
                   { return response(picture.model, picture.settings, target(), frequency); });
    // The curve is scaled to its own maximum. The tiny lower bound makes a response of zero
    // throughout a flat line at the bottom rather than a division of zero by zero.
    const double loudest = std::max(*std::max_element(heard.begin(), heard.end()), 1.0e-12);

    Trace curve;
    for (std::size_t i = 0; i < heard.size(); ++i)
    {
        // Compresses the height so that weak parts remain visible, while 0 stays 0 and the maximum
        // stays 1. A tenth of the maximum reaches ln 2.2 / ln 13, about 0.31 of the height.
        const double height = std::log1p(12.0 * heard[i] / loudest) / std::log(13.0);
        curve.add(plot().getRelativePoint((float) (frequencies[i] / highest), (float) (1.0 - height)));
    }
    return curve.path();
}

void View::drawScale(Graphics& g, double highest) const
{
    const Rectangle<float> frame = plot();
    for (int quarter = 0; quarter <= 4; ++quarter)
    {
        const float x = frame.getX() + frame.getWidth() * (float) quarter / 4.0f;
        g.setColour(pale.withAlpha(0.16f));
        verticalLine(g, x, frame.getY(), frame.getBottom());
        label(g, String(highest * quarter / 4.0), { x, frame.getBottom() + 10.5f }, pale, 10.0f, false);
    }
    for (std::size_t mode = 0; mode < 2; ++mode)
    {
        // Uses the same share of the width as the curve does, so the line runs through the sample
        // taken exactly at this mode.
        const float x = frame.getRelativePoint((float) (hertz(mode) / highest), 0.0f).x;
        g.setColour(colours[mode].withAlpha(0.54f));
        verticalLine(g, x, frame.getY(), frame.getBottom());
        disc(g, { x, frame.getY() }, 3.2f);
    }
}

void View::drawFigures(Graphics& g) const
{
    const auto& [settings, state, model] = picture;
    const auto inHertz = [](double frequency) { return fixed(frequency, 2) + " Hz"; };
    const bool open = settings.chambers.connected;
    const double upper = heardAt(settings.microphone, model, 1);
    // The value is shown with three decimals, so what remains near the cancelling position would
    // read as 0.001 or a signed zero. The word is clearer.
    const bool isNull = std::abs(upper) < 0.002;
    // The decay is 2000 Q divided by the frequency stored in the lower mode, not by the hertz
    // shown above it. A quality of 40 and a stored 800 give 100 ms.
    const Readout readouts[] = {
        { "LOWER MODE", inHertz(hertz(0)), colours[0] },
        { "UPPER MODE", inHertz(hertz(1)), colours[1] },
        { "MODE SPLIT", inHertz(hertz(1) - hertz(0)), ivory },
        { "BRIDGE", open ? "Open" : "Closed", open ? colours[0] : pale },
        { "MIC / UPPER MODE", isNull ? "Null" : fixed(upper, 3), isNull ? colours[0] : ivory },
        { "LOWER DECAY (1/e)", fixed(2000.0 * settings.quality / model.modes[0].frequency, 1) + " ms", ivory },
    };
    drawReadouts(g, sections().readouts, 42.0f, readouts);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    const std::array<float, 2> swings = pressures();
    // The bridge shows the signed difference, whereas the chambers below show magnitudes. With 0.5
    // and -0.5 both chambers glow by half and the bridge is at its full 1.0. It is drawn first so
    // that the halos and bodies lie over its ends.
    drawBridge(g, std::min(std::abs(swings[0] - swings[1]), 1.0f));
    for (std::size_t which = 0; which < swings.size(); ++which)
        drawChamber(g, which, std::min(std::abs(swings[which]), 1.0f));
    drawMicrophone(g);
}

void View::drawBridge(Graphics& g, float difference) const
{
    const Chambers& chambers = picture.settings.chambers;
    // Large chambers can come close enough to meet, in which case the tube has no length instead
    // of a negative one.
    const float left = chamber(chamberA).getRight(), length = std::max(chamber(chamberB).getX() - left, 0.0f);
    const float thickness = std::clamp(1.15f * chambers.bridgeRadius, 6.0f, 18.0f);
    const Rectangle<float> tube(left, chamberRow().getCentreY() - thickness / 2.0f, length, thickness);
    drawBox(g, tube, 3.0f, Colour(0xff0c1722),
            colours[0].interpolatedWith(colours[1], 0.4f).withAlpha(chambers.connected ? 0.48f : 0.16f), 1.25f);
    // A closed bridge gets a plate across its middle and no dots, as no air moves through it.
    if (!chambers.connected)
    {
        drawBox(g, Rectangle<float>(6.0f, 18.0f).withCentre(tube.getCentre()), 2.0f, pale.withAlpha(0.7f));
        return;
    }
    const float size = 2.0f * (1.8f * difference + 1.25f);
    // About one dot for every 8 px, so a tube of 80 px has ten. Dividing by one more than their
    // number keeps them off both ends: three dots stand at 0.25, 0.5 and 0.75.
    const int dots = std::clamp((int) (length / 8.0f), 1, 11);
    for (int dot = 1; dot <= dots; ++dot)
    {
        const float share = (float) dot / (float) (dots + 1);
        g.setColour(colours[0].interpolatedWith(colours[1], share).withAlpha(0.6f * difference + 0.33f));
        disc(g, tube.getRelativePoint(share, 0.5f), 0.5f * size);
    }
}

void View::drawChamber(Graphics& g, std::size_t which, float pressure) const
{
    const Chambers& chambers = picture.settings.chambers;
    const Rectangle<float> body = chamber(which);
    const Colour colour = colours[which];
    drawBox(g, body.expanded(4.0f), 21.0f, colour.withAlpha(0.1f + 0.15f * pressure));

    // Maps neck lengths from 18 to 160 mm linearly to heights from 14 to 39 px, so a neck of 89 mm
    // is 26.5 px high.
    const float neckHeight = 14.0f + 25.0f * (chambers.neckLength - 18.0f) / 142.0f;
    // The neck reaches 5% of its height into the body. The body is painted over it afterwards,
    // which leaves no gap at the joint.
    const auto neck = Rectangle<float>(1.28f * chambers.neckRadius + 6.0f, neckHeight)
                          .withCentre({ body.getCentreX(), body.getY() - 0.45f * neckHeight });
    drawBox(g, neck, 4.0f, Colour(0xff0f1b25), colour.withAlpha(0.62f), 1.3f);
    const juce::ColourGradient glow(colour.withAlpha(0.2f + 0.48f * pressure), body.getCentre(), Colour(0xff101b24),
                                    body.getPosition(), true);
    drawBox(g, body, 19.0f, glow, colour.withAlpha(0.74f), 1.4f);

    Rectangle<float> text = inset(body, 7.0f, 11.0f);
    caption(g, chamberNames[which], text.removeFromTop(20.0f), colour, 10.0f, true, Justification::centred);
    caption(g, fixed(chambers.volumes[which], 3) + " L", text.removeFromTop(23.0f), ivory, 17.0f, true,
            Justification::centred);
    // The two captions end 54 px below the top of the body. In a lower one the light would sit on
    // the volume.
    if (body.getHeight() > 64.0f)
        light(g, { body.getCentreX(), body.getBottom() - 12.0f }, colour, 2.5f + 5.0f * pressure);
}

void View::drawMicrophone(Graphics& g) const
{
    // The balance runs from -1 at chamber A to 1 at chamber B, and becomes a share of the rail
    // from 0 to 1.
    const Point at = rail().getRelativePoint((picture.settings.microphone + 1.0f) / 2.0f, 0.5f);
    light(g, at, ivory, 5.0f);
    label(g, "MIC", at.translated(0.0f, 14.0f), ivory, 9.5f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (!event.mods.isLeftButtonDown())
        return {};
    // Must be asked before the stage, which contains the rail. Otherwise taking hold of the
    // microphone would strike a chamber.
    if (rail().expanded(10.0f, 14.0f).contains(event.position))
        return Grip { .x = "helmholtzPickup",
                      .valueAt = [this](Point now)
                      {
                          // Snapping makes the exact centre easy to reach. On a rail of 400 px, 3
                          // px beside the middle still gives 0, while 50 px to the right gives 2 *
                          // 0.625 - 1 = 0.25.
                          const bool isMiddle = std::abs(now.x - rail().getCentreX()) < 4.0f;      // exact silence is here
                          return Vec { isMiddle ? 0.0f : 2.0f * shareOf(rail(), now).x - 1.0f, 0.0f };
                      },
                      .jumps = true };
    // The whole stage takes the click, not just the drawn bodies, and its middle divides A from B.
    // No grip follows, as there is nothing to drag.
    if (stage().contains(event.position))
        post(strikeFirst + (event.position.x < stage().getCentreX() ? chamberA : chamberB));
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::helmholtz
