// The bench with its two arms, the fringes on the screen, and what the photodiode would see if a mirror went on.
#include "rooms/Michelson.h"

#include "editor/DisplayPicture.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::michelson
{
namespace
{
using namespace hues;

// ---- Controls

constexpr const char* mirrorHelp = "Set the physical mirror offset in micrometres. The returning beam traverses this "
                                   "distance twice.";
// The photodiode's place has no fader here; michelsonProbeX and michelsonProbeY are set by
// dragging on the screen, in press. Letting go there posts the same gesture as the measure button.
constexpr ControlRow controls[] = {
    fader("michelsonMirrorA", "Mirror A (µm)").help(mirrorHelp),
    fader("michelsonMirrorB", "Mirror B (µm)").help(mirrorHelp),
    fader("michelsonWavelength", "Wavelength (nm)"),
    fader("michelsonCoherence", "Coherence length (µm)")
        .help("Set the path-length difference at which temporal coherence has dropped to 1/e of its peak under the Gaussian "
              "model."),
    fader("michelsonArmB", "Arm B return power")
        .help("Attenuate the light from arm B. With one arm blocked, the interference fringes disappear."),
    fader("michelsonPattern", "Spatial fringe cycles")
        .help("Change the relative tilt or curvature of the wavefronts across the detector."),
    fader("michelsonAmplitude", "Sweep amplitude (µm)"),
    fader("michelsonRate", "Sweep frequency (Hz)"),
    button("michelsonMeasure", "Measure diode").gesture(mainGesture)
        .help("Play a note based on the current reading at the movable photodiode. A MIDI note also samples the diode."),
    toggle("michelsonSweep", "Sweep mirror B")
        .help("Oscillate the second mirror to carry the detector through successive bright and dark fringes."),
    toggle("michelsonRings", "Radial fringes")
        .help("Switch between concentric fringes from curvature mismatch and straight fringes from tilted wavefronts."),
    toggle("michelsonDark", "Other port")
        .help("Switch to the other interferometer output. Bright and dark positions exchange."),
};
// Entries with a number alone are gaps. The switches at the end come from the room's card, so its
// list of events decides which appear.
constexpr LayoutRow rows[] = {
    { 36, { "michelsonMirrorA" } },
    { 36, { "michelsonMirrorB" } },
    { 36, { "michelsonWavelength" } },
    { 36, { "michelsonCoherence" } },
    { 36, { "michelsonArmB" } },
    { 36, { "michelsonPattern" } },
    { 36, { "michelsonAmplitude" } },
    { 36, { "michelsonRate" } },                      { 5 },
    { 25, { "michelsonMeasure", "michelsonSweep" } }, { 5 },
    { 25, { "michelsonRings", "michelsonDark" } },    { 5 },
    eventSwitches(Room::card.events),
};

// ---- The picture

constexpr float mirrorPace[] = { 0.047f, 0.03f };      // share of the stage's height and width for a micrometre
// The first colour is also what zero intensity looks like in the fringe image, so changing it
// changes more than backgrounds. It has nothing to do with settings.dark, which chooses the output
// port.
const Colour dark(0xff101120), stageColour(0xff18182f);

// The light of this moment, with a mirror that stands still.
Settings frozen(const Picture& picture)
{
    Settings settings = picture.settings;
    // displacement is how far mirror B is from mirror A at this moment, sweep included. With
    // mirror A at 1 µm and a displacement of 0.4 µm, mirror B is fixed at 1.4 µm.
    settings.mirrorB = settings.mirrorA + (float) displacement(settings, picture.state);
    // The sweep is already in mirrorB now and must not count a second time. Clearing amplitude and
    // rate also lets two settings with the same light compare equal.
    settings.sweep = false;
    settings.amplitude = settings.rate = 0.0f;
    return settings;
}

// Draws the bench, the screen and the scan from the settings and state of the moment. The fringes
// are the costly part, so update keeps them as an image and paint merely enlarges it. The
// rectangles and points below follow the area, and drawing and press both use them, so what is
// seen and what can be gripped stay together.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    // Of the settings, just the wavelength shows in the still part, through accent(). Mirrors,
    // probe and readings belong to paint.
    float stillDependsOn() const override { return picture.settings.wavelength; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag either mirror along its arm. Click or drag across the interference image to move the photodiode, and "
               "release to hear the reading.";
    }

private:
    // Leaves 22 pixels at either side, and is held at 0 so that a narrow area gives no negative
    // widths.
    float width() const { return std::max(area.getWidth() - 44.0f, 0.0f); }
    Rectangle<float> stage() const
    {
        // The top 88 pixels are left to the headings, but the top can't pass the bottom: in an
        // area 100 high both are at 66, and the stage has no height.
        const float bottom = 0.66f * area.getHeight(), top = std::min(bottom, 88.0f);
        return { 22.0f, top, std::max(0.59f * width() - 15.0f, 0.0f), bottom - top };
    }
    Point onStage(float x, float y) const { return stage().getRelativePoint(x, y); }
    // The source shares the height 0.575 and the diode the column 0.445, which keeps the beams
    // level and upright. Change these numbers together with those in drawBeams and drawOptics.
    Point splitter() const { return onStage(0.445f, 0.575f); }
    Point mirror(int index) const;
    Rectangle<float> screen() const;
    Point probe() const
    {
        const Vec place = picture.settings.probe;
        // The probe's coordinates run from -1 to 1 across the screen, so 0.5 on a screen 200 wide
        // lies 50 pixels from the centre.
        return screen().getCentre() + Point(place.x, place.y) * (0.5f * screen().getWidth());
    }
    Rectangle<float> plot() const
    {
        // The 31 pixels below the stage hold the captions, which stand 20 above the plot.
        const float bottom = area.getHeight() - 48.0f, top = std::min(bottom, stage().getBottom() + 31.0f);
        return { 22.0f, top, width(), bottom - top };
    }

    Colour beam() const { return colourOfLight(picture.settings.wavelength); }
    Colour accent() const { return beam().interpolatedWith(gold, 0.47f); }

    void drawBeams(Graphics&, float output) const;
    void drawOptics(Graphics&, float output) const;
    void drawMirror(Graphics&, int index) const;
    void drawScreen(Graphics&, const Light&) const;
    void drawScan(Graphics&, const Light&) const;

    // Kept between frames, as a new image needs a call of observe for each pixel of its upper
    // half.
    juce::Image fringes;
    Settings photographed;                     // what the fringes were drawn for
};

Point View::mirror(int index) const
{
    const auto& [settings, state] = picture;
    if (index == 0)
        return splitter() - Point(0.0f, (0.33f + mirrorPace[0] * settings.mirrorA) * stage().getHeight());
    // Adding mirror A's offset turns the displacement between the mirrors back into B's own
    // offset, sweep included. At 2 µm the mirror stands 0.36 + 0.03 · 2 = 0.42 of the stage's
    // width from the splitter.
    const float offset = (float) displacement(settings, state) + settings.mirrorA;
    return splitter() + Point((0.36f + mirrorPace[1] * offset) * stage().getWidth(), 0.0f);
}

Rectangle<float> View::screen() const
{
    const float left = stage().getRight() + 31.0f;
    const float space = std::max(area.getWidth() - left - 25.0f, 0.0f);
    // The square takes what both directions allow: a stage 300 high beside a space of 200 gives
    // the smaller of 253 and 180. In a small area the side is 0, and the drawing methods test for
    // that.
    const float side = std::max(std::min(stage().getHeight() - 47.0f, space - 20.0f), 0.0f);
    return Rectangle<float>(side, side).withCentre({ left + 0.5f * space, stage().getCentreY() - 4.0f });
}

void View::update(const Picture&, const Picture& now)
{
    // Freezing puts the sweep's present place into mirrorB. A moving mirror therefore makes the
    // settings differ from those photographed, and the fringes follow it; at rest they stay equal
    // and nothing is redrawn.
    Settings settings = frozen(now);
    // The probe doesn't alter the fringes, so it is blanked before the comparison, or each step of
    // dragging it would redraw the image.
    settings.probe = {};
    // The image is tested too, since at the start the settings could equal the default ones with
    // nothing drawn yet.
    if (fringes.isValid() && settings == photographed)
        return;
    photographed = settings;

    constexpr int size = 128;
    // The memory needn't be cleared, because the loops below write each pixel.
    if (fringes.isNull())
        fringes = juce::Image(juce::Image::RGB, size, size, false);
    const Colour bright = colourOfLight(settings.wavelength).interpolatedWith(Colour(0xffffebd9), 0.42f);
    juce::Image::BitmapData pixels(fringes, juce::Image::BitmapData::writeOnly);
    // Gives the middle of a pixel on a scale from -1 to 1. Pixel 0 is at -0.992 and pixel 127 at
    // 0.992, so a row and its mirrored row lie equally far from the centre.
    const auto placeOf = [](int pixel) { return (2.0f * (float) pixel + 1.0f) / size - 1.0f; };
    // This halves the calls of observe, but holds only while the light is the same above and below
    // the middle. Wavefronts tilted upwards would need all the rows.
    for (int y = 0; y < size / 2; ++y)         // below the middle everything comes again
        for (int x = 0; x < size; ++x)
        {
            const Vec place { placeOf(x), placeOf(y) };
            // Darkens by the squared distance from the centre: 1 in the middle, about 0.78 at the
            // middle of an edge, and 0.72 in the corners, where the limit stops it.
            const float vignette = 1.0f - 0.28f * std::min(1.0f, 0.8f * dot(place, place));
            // The empty state suits the frozen settings: the mirror's place is all in mirrorB.
            const auto intensity = (float) observe(settings, {}, place).intensity;
            // The power lifts the darker tones a little, 0.5 to about 0.55. The intensity must not
            // be negative, or pow gives no number.
            const Colour colour = dark.interpolatedWith(bright, std::pow(intensity, 0.85f) * vignette);
            pixels.setPixelColour(x, y, colour);
            pixels.setPixelColour(x, size - 1 - y, colour);
        }
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, splitter(),
              { .title = "Michelson Interferometer", .accent = accent(), .subject = "WAVE OPTICS",
                .hint = "Drag either mirror or the photodiode  /  "
                        "Measurement and fringe events can be routed independently",
                .inner = 0xff353254, .outer = 0xff101120, .edge = lavender.withAlpha(0.23f) });
    drawBadge(g, area, "ROUND-TRIP DIFFERENCE", pale);

    drawBox(g, stage(), 11.0f, stageColour.withAlpha(0.78f), lavender.withAlpha(0.18f));
    // Without this test an empty screen would still get a box, as expanding it by 8 pixels makes
    // it 16 wide.
    if (!screen().isEmpty())
        drawBox(g, screen().expanded(8.0f), 8.0f, stageColour, accent().withAlpha(0.45f));
    drawBox(g, plot(), 7.0f, dark.withAlpha(0.74f), lavender.withAlpha(0.24f));
    g.setColour(lavender.withAlpha(0.24f));
    // The lines cross at half intensity and at the present mirror position, which is the middle of
    // the curve in drawScan.
    horizontalLine(g, plot().getCentreY(), plot().getX(), plot().getRight());
    verticalLine(g, plot().getCentreX(), plot().getY(), plot().getBottom());
    // Takes the left 66% of the strip; drawScan writes the visibility into the rest.
    caption(g, "FRINGE SCAN AROUND CURRENT MIRROR POSITION",
            plot().translated(0.0f, -20.0f).withHeight(18.0f).withWidth(0.66f * width()), teal, 10.7f, true);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    const auto& [settings, state] = picture;
    // Two samples are taken: the centre of the screen sets the glow of the beam to the diode and
    // of the diode's rim, while the probe's place gives the reading and the dot on the scan.
    const auto output = (float) observe(settings, state, {}).intensity;
    const Light light = observe(settings, state, settings.probe);
    // Light goes to the mirror and back, so a displacement of 0.25 µm reads as 0.500 µm.
    drawReading(g, area, fixed(2.0 * displacement(settings, state), 3) + utf8(" µm"), teal);
    drawBeams(g, output);
    drawOptics(g, output);
    drawScreen(g, light);
    drawScan(g, light);
}

void View::drawBeams(Graphics& g, float output) const
{
    // The strength scales the opacity. For arm B the root turns power into amplitude, and 0.14
    // keeps a blocked arm faintly visible: a power of 0.25 gives 0.86 · 0.5 + 0.14 = 0.57.
    const struct { Point end; Colour colour; float strength; } beams[] = {
        { onStage(0.115f, 0.575f), accent(), 1.0f },
        { mirror(0), teal, 1.0f },
        { mirror(1), lavender, 0.86f * std::sqrt(picture.settings.armB) + 0.14f },
        { onStage(0.445f, 0.835f), accent(), output },
    };
    // Wide and faint first, narrow and bright last, so the core lies on top of its glow.
    constexpr struct { float width, alpha; } strokes[] = { { 10.0f, 0.09f }, { 4.0f, 0.29f }, { 1.5f, 0.88f } };
    for (const auto& [end, colour, strength] : beams)
        for (const auto& [width, alpha] : strokes)
        {
            g.setColour(colour.withAlpha(alpha * strength));
            g.drawLine({ splitter(), end }, width);
        }
}

void View::drawOptics(Graphics& g, float output) const
{
    const Point source = onStage(0.115f, 0.575f), middle = splitter();
    light(g, source, accent(), 6.0f);
    caption(g, picture.settings.wavelength > 780.0f ? "IR SOURCE" : "LASER",
            { source.x - 40.0f, source.y + 11.0f, 80.0f, 18.0f }, accent(), 10.4f, true, Justification::centred);

    drawBox(g, Rectangle<float>(28.0f, 28.0f).withCentre(middle), 4.0f, lavender.withAlpha(0.34f));
    g.setColour(ivory);
    // The slant fits the paths: light from the source on the left turns up to mirror A, and light
    // coming back from mirror B turns down to the diode.
    g.drawLine({ middle.translated(-9.0f, 9.0f), middle.translated(9.0f, -9.0f) }, 2.4f);
    drawMirror(g, 0);
    drawMirror(g, 1);

    const Rectangle<float> diode = Rectangle<float>(30.0f, 12.0f).withCentre(onStage(0.445f, 0.835f));
    // The rim keeps a fifth of its opacity, so the diode can be seen in a dark fringe.
    drawBox(g, diode, 3.0f, dark, accent().withAlpha(0.2f + 0.8f * output), 1.2f);
}

void View::drawMirror(Graphics& g, int index) const
{
    const bool isA = index == 0;
    const Colour colour = isA ? teal : lavender;
    const Point centre = mirror(index);
    // Each mirror faces the splitter, so A lies flat above it and B stands upright beside it.
    const Rectangle<float> glass = Rectangle<float>(isA ? 44.0f : 9.0f, isA ? 9.0f : 44.0f).withCentre(centre);
    g.setGradientFill({ ivory, glass.getTopLeft(), colour.darker(0.55f), glass.getBottomRight(), false });
    g.fillRoundedRectangle(glass, 3.0f);
    caption(g, isA ? "MIRROR A" : "MIRROR B", { centre.x - 47.0f, centre.y + (isA ? -25.5f : 25.5f), 94.0f, 17.0f }, colour,
            10.4f, true, Justification::centred);
}

void View::drawScreen(Graphics& g, const Light& light) const
{
    const Rectangle<float> face = screen();
    if (face.isEmpty())
        return;
    drawEnlarged(g, fringes, face);
    g.setColour(ivory);
    ring(g, probe(), 7.0f, 1.4f);
    ring(g, probe(), 1.7f, 1.2f);
    // The port changes just the name here. The intensity is shown as observe gave it and isn't
    // turned round.
    const char* const output = picture.settings.dark ? "COMPLEMENTARY" : "PHOTODIODE";
    caption(g, output + String("  /  ") + fixed(100.0 * light.intensity, 1) + "%",
            { face.getX(), face.getBottom() + 12.0f, face.getWidth(), 18.0f }, accent(), 11.3f, true);
}

// What the photodiode sees while mirror B goes by 1.2 µm to either side.
void View::drawScan(Graphics& g, const Light& now) const
{
    const Rectangle<float> face = plot();
    // Stands before the test of the height, so the visibility appears even where the curve has no
    // room.
    caption(g, "LOCAL VISIBILITY  " + fixed(100.0 * now.visibility, 1) + "%",
            face.translated(0.0f, -20.0f).withHeight(18.0f).withTrimmedLeft(0.66f * width()), accent(), 10.5f, true,
            Justification::centredRight);
    // The curve leaves 6 pixels free at top and bottom; in a lower plot heightOf would turn it
    // upside down.
    if (face.getHeight() <= 12.0f)
        return;
    const auto heightOf = [face](double intensity)
    {
        return face.getBottom() - 6.0f - (face.getHeight() - 12.0f) * (float) intensity;
    };
    // With the sweep frozen, mirrorB is all that has to vary, and the curve centres on where the
    // mirror is now.
    Settings moved = frozen(picture);
    const float middle = moved.mirrorB;
    Path curve;
    // The 184 steps are about 13 nm each. Light of 500 nm has a fringe for every 250 nm of mirror
    // travel, so some 19 points draw each fringe.
    constexpr int last = 184;
    for (int i = 0; i <= last; ++i)
    {
        const float share = (float) i / last;
        moved.mirrorB = middle + 2.4f * share - 1.2f;
        const Point point(face.getX() + share * face.getWidth(), heightOf(observe(moved, {}, moved.probe).intensity));
        i == 0 ? curve.startNewSubPath(point) : curve.lineTo(point);
    }
    luminousPath(g, curve, accent());
    // Lies on the curve, since its middle is the same light as that of the moment.
    light(g, { face.getCentreX(), heightOf(now.intensity) }, teal, 4.2f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Point from = event.position;
    if (!event.mods.isLeftButtonDown())
        return {};
    if (screen().contains(from))
        return Grip {
            .x = "michelsonProbeX", .y = "michelsonProbeY",
            .valueAt = [this](Point mouse)
            {
                // The reverse of probe(): the distance from the centre over half the side, so the
                // right edge gives 1.
                const Point way = (mouse - screen().getCentre()) * (2.0f / screen().getWidth());
                return Vec { way.x, way.y };
            },
            .jumps = true,
            .released = [this](Point) { post(mainGesture); },
        };
    // Mirror A is tested first and wins where both are in reach. The setting at the press is kept
    // as the start, so the mirror doesn't jump to the mouse.
    if (mirror(0).getDistanceFrom(from) <= 25.0f)
        return Grip { .x = "michelsonMirrorA", .valueAt = [this, from, start = picture.settings.mirrorA](Point mouse)
        {
            // Screen heights grow downwards, so dragging up raises the value. On a stage 300 high
            // a micrometre is 0.047 · 300 = 14.1 pixels.
            return Vec { start + (from.y - mouse.y) / (mirrorPace[0] * stage().getHeight()), 0.0f };
        } };
    // The press is tested against the place where the sweep has the mirror, but the drag starts
    // from the setting without the sweep.
    if (mirror(1).getDistanceFrom(from) <= 25.0f)
        return Grip { .x = "michelsonMirrorB", .valueAt = [this, from, start = picture.settings.mirrorB](Point mouse)
        {
            return Vec { start + (mouse.x - from.x) / (mirrorPace[1] * stage().getWidth()), 0.0f };
        } };
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::michelson
