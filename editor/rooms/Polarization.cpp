// The bench with its light from the source to the photodiode, and how much would arrive at every angle of the analyzer.
#include "rooms/Polarization.h"

#include "common/Turn.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::polarization
{
namespace
{
using namespace hues;

// ---- Controls

bool isLinear(const Editor& editor) { return editor.chosen("polarSource") == (int) Source::linear; }
// The counterpart of isBypassed in the view: an empty holder has no axis to set.
bool hasMiddle(const Editor& editor) { return editor.chosen("polarMiddle") != (int) Element::none; }

// Faders without a use are disabled, not taken out, so the rows below need no conditions. The
// angle ids appear again in places, through which a drag in the picture reaches the same faders.
constexpr ControlRow controls[] = {
    choice("polarSource", "Input light").help("Choose horizontally or obliquely linear, circular, or unpolarized light."),
    choice("polarMiddle", "Middle optic")
        .help("Compare an empty holder, an ideal polarizer, and two ideal retarders at the design wavelength."),
    fader("polarInputAngle", "Input axis (deg)").enabledWhen(isLinear),
    fader("polarFirstAngle", "First polarizer (deg)"),
    fader("polarMiddleAngle", "Middle axis (deg)").enabledWhen(hasMiddle),
    fader("polarAnalyzer", "Analyzer origin (deg)"),
    fader("polarScanHz", "Scan rate (half-turns/s)"),
    toggle("polarScan", "Motor scan")
        .help("Sweep the analyzer and play separate notes at transmission maxima and minima."),
    button("polarRead", "Read photodiode").gesture(mainGesture)
        .help("Measure transmitted light. Angle and intensity determine the note. Complete extinction is silent."),
};
constexpr LayoutRow rows[] = {
    { 45, { "polarSource" } },        { 7 },
    { 45, { "polarMiddle" } },        { 7 },
    { 36, { "polarInputAngle" } },
    { 36, { "polarFirstAngle" } },
    { 36, { "polarMiddleAngle" } },
    { 36, { "polarAnalyzer" } },
    { 36, { "polarScanHz" } },
    { 27, { "polarScan" } },          { 6 },
    { 27, { "polarRead" } },          { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

enum Place { lamp, polarizer, middle, analyzer, photodiode, placeCount };      // from left to right
// Indexed by Place, so the order of both must agree. The second entry is the id of the control
// that a drag turns; the photodiode has none, and press returns before it would read it.
const struct { const char* name; const char* angle; Colour colour; } places[] = {
    { "Source", "polarInputAngle", gold },       { "Polarizer", "polarFirstAngle", lavender },
    { "Middle optic", "polarMiddleAngle", lavender }, { "Analyzer", "polarAnalyzer", lavender },
    { "Photodiode", nullptr, teal },
};

// The holders and the face of the plot stand still, while light, axes, values and curve are drawn
// anew in paint. Train holds the beams up to the middle optic; the last step through the analyzer
// is worked out here from its present angle.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    // The faint rim of an empty middle holder is the one thing in paintStill that depends on a
    // setting. Anything else drawn there from the settings would have to be reflected in this
    // value.
    float stillDependsOn() const override { return isBypassed(middle) ? 1.0f : 0.0f; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag a polarizer or wave plate to rotate its axis. Click the photodiode or play MIDI to measure the "
               "transmitted light.";
    }

private:
    // The five centres lie at 0.12, 0.31, 0.50, 0.69 and 0.88 of the width, symmetrical about the
    // middle. They are 0.19 apart and a radius is at most 0.058 of the width, so the holders never
    // touch.
    Point centreOf(int place) const
    {
        return { (0.12f + 0.19f * (float) place) * area.getWidth(), 0.33f * area.getHeight() };
    }
    float radius() const { return std::min(0.058f * area.getWidth(), 38.0f); }
    Rectangle<float> plot() const
    {
        return { 52.0f, 0.56f * area.getHeight(), std::max(area.getWidth() - 104.0f, 0.0f),
                 std::max(0.44f * area.getHeight() - 56.0f, 0.0f) };
    }

    const Bench& bench() const { return picture.settings.bench; }
    bool isBypassed(int place) const { return place == middle && bench().middle == Element::none; }
    // The source has an axis only when its light is linear, the middle only when it holds
    // something, and the photodiode none. press asks this before it lets a holder be dragged.
    bool turns(int place) const
    {
        return place == lamp ? bench().source == Source::linear : place != photodiode && !isBypassed(place);
    }
    double angleOf(int place) const;
    // The readout, the light on the last stretch and the photodiode all use this beam, so they
    // agree within a frame.
    Beam arriving() const { return throughPolarizer(picture.train.middle, angleOf(analyzer)); }

    void drawHolder(Graphics&, int place) const;
    void drawPlotFace(Graphics&) const;
    void drawLight(Graphics&) const;
    void drawOptic(Graphics&, int place) const;
    void drawAxis(Graphics&, int place, float length, Colour) const;
    void drawReadings(Graphics&) const;
    void drawCurve(Graphics&) const;
    String valueOf(int place) const;
};

String percentOf(double share) { return String(100.0 * share, 1) + "%"; }

// The first three angles are plain settings. The analyzer's also depends on the state, since the
// motor moves it, and it is reached through the default branch.
double View::angleOf(int place) const
{
    switch (place)
    {
        case lamp: return bench().inputAngle;
        case polarizer: return bench().firstAngle;
        case middle: return bench().middleAngle;
        default: return analyzerAngle(picture.state, picture.settings);
    }
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, area.getCentre().translated(0.0f, -45.0f),
              { .title = "Polarization Bench", .accent = lavender, .subject = "WAVE OPTICS",
                .hint = "Drag the axes  /  Click the photodiode to measure",
                .inner = 0xff221e39, .outer = 0xff0d101d, .edge = lavender.withAlpha(0.24f) });
    drawBadge(g, area, "TRANSMITTED LIGHT", pale);

    g.setColour(lavender.withAlpha(0.15f));
    // Drawn before the holders, so that their filled discs cover the line and it shows only
    // between them.
    g.drawLine({ centreOf(lamp), centreOf(photodiode) }, 1.0f);
    for (int place = 0; place < placeCount; ++place)
        drawHolder(g, place);
    drawPlotFace(g);
}

void View::drawHolder(Graphics& g, int place) const
{
    const Point centre = centreOf(place);
    const Colour colour = places[place].colour;
    const float size = radius();
    const Rectangle<float> disc = Rectangle<float>(2.0f * size, 2.0f * size).withCentre(centre);
    g.setGradientFill(juce::ColourGradient::vertical(Colour(0xff2b2847), Colour(0xff121426), disc));
    g.fillEllipse(disc);
    g.setColour(colour.withAlpha(isBypassed(place) ? 0.22f : 0.73f));
    ring(g, centre, size, 1.15f);
    g.setColour(colour.withAlpha(0.13f));
    ring(g, centre, std::max(size - 5.0f, 0.0f), 1.0f);
    const float width = 0.18f * area.getWidth();
    caption(g, places[place].name, { centre.x - 0.5f * width, centre.y + size + 6.5f, width, 19.0f }, ivory, 11.5f, true,
            Justification::centred);
}

void View::drawPlotFace(Graphics& g) const
{
    const Rectangle<float> face = plot();
    caption(g, "TRANSMISSION VS. ANALYZER ANGLE", face.withY(face.getY() - 21.0f).withHeight(18.0f), lavender, 10.5f, true);
    drawBox(g, face, 6.0f, Colour(0xff111325));
    for (int line = 0; line <= 4; ++line)
    {
        // Each quarter of the width is 45 degrees, from 0 to 180. drawCurve divides its angles by
        // 180 and so fits these marks.
        const float x = face.getX() + 0.25f * (float) line * face.getWidth();
        g.setColour(lavender.withAlpha(0.13f));
        verticalLine(g, x, face.getY(), face.getBottom());
        caption(g, String(45 * line), { x - 16.0f, face.getBottom() + 3.0f, 32.0f, 16.0f }, pale, 10.5f, false,
                Justification::centred);
    }
    for (int line = 0; line <= 2; ++line)
    {
        const float y = face.getBottom() - 0.5f * (float) line * face.getHeight();
        g.setColour(lavender.withAlpha(0.12f));
        horizontalLine(g, y, face.getX(), face.getRight());
        caption(g, String(50 * line) + "%", { face.getX() - 34.0f, y - 7.0f, 28.0f, 14.0f }, pale, 10.0f, false,
                Justification::centredRight);
    }
}

// ---- What moves

void View::paint(Graphics& g) const
{
    drawReading(g, area, percentOf(arriving().intensity), teal, 25.0f);
    drawNote(g, area, picture.settings.scan ? "Motor scanning" : "Manual angle", gold);
    drawLight(g);
    // The optics come after the light so that their axes and figures lie on top of it.
    for (int place = 0; place < placeCount; ++place)
        drawOptic(g, place);
    drawReadings(g);
    drawCurve(g);
}

// Between the holders, as bright as it is there.
void View::drawLight(Graphics& g) const
{
    const Train& train = picture.train;
    // Entry i is the light that leaves place i, so it belongs to the gap between i and i + 1. Five
    // places leave four gaps, and the loop below ends before the photodiode.
    const double intensities[] = { train.source.intensity, train.first.intensity, train.middle.intensity,
                                   arriving().intensity };
    // From wide and faint to narrow and strong: the strokes lie on top of one another and make a
    // glowing beam.
    constexpr struct { float alpha, width; } strokes[] = { { 0.065f, 15.0f }, { 0.23f, 6.0f }, { 0.93f, 1.5f } };
    for (int gap = 0; gap < photodiode; ++gap)
        for (const auto& [alpha, width] : strokes)
        {
            // The root keeps weak light visible: an intensity of 0.25 is still drawn half as
            // bright as full light.
            const auto brightness = (float) std::sqrt(intensities[gap]);
            g.setColour((gap == analyzer ? teal : lavender).withAlpha(alpha * brightness));
            g.drawLine({ centreOf(gap).translated(radius(), 0.0f), centreOf(gap + 1).translated(-radius(), 0.0f) }, width);
        }
}

// The way in which the light swings: a line, an ellipse or a circle.
void drawBeam(Graphics& g, const Beam& beam, Point centre, float size, Colour colour)
{
    constexpr double none = 1.0e-5;
    if (beam.intensity < none)
        return;
    const double linear = std::hypot(beam.upright, beam.oblique);
    // With no linear and no circular share there is no ellipse to draw, and two plain rings stand
    // for unpolarized light.
    if (std::hypot(linear, beam.circular) < none)              // in all ways at once
    {
        g.setColour(colour.withAlpha(0.52f));
        ring(g, centre, 0.54f * size, 1.2f);
        ring(g, centre, 0.8f * size, 0.7f);
        return;
    }
    // Upright and oblique are Stokes components, in which angles count double, hence the half.
    // Purely oblique light gives atan2(1, 0) = 90 degrees and so a tilt of 45.
    const double tilt = 0.5 * std::atan2(beam.oblique, beam.upright);
    // The ratio of the short axis to the long one. Without a circular share it is 0 and the
    // ellipse shrinks to a line; with nothing but a circular share it is tan 45 degrees = 1, a
    // circle. A negative share only reverses the way round.
    const double width = std::tan(0.5 * std::atan2(beam.circular, linear));
    Path path;
    for (int k = 0; k <= 48; ++k)
    {
        const double turn = fullTurn * k / 48.0;
        const double along = std::cos(turn), across = width * std::sin(turn);
        // The ellipse is turned by the tilt, with y reversed because it grows downwards on the
        // screen. At 45 degrees its long axis ends at (0.71, -0.71), up and to the right.
        const Point swing((float) (along * std::cos(tilt) + across * std::sin(tilt)),
                          (float) (across * std::cos(tilt) - along * std::sin(tilt)));
        k == 0 ? path.startNewSubPath(centre + swing * size) : path.lineTo(centre + swing * size);
    }
    luminousPath(g, path, colour);
}

void View::drawOptic(Graphics& g, int place) const
{
    const Colour colour = places[place].colour;
    const float size = radius();
    // The lamp shows its light at a fixed size, whereas the figure at the photodiode grows with
    // the root of the intensity: 0.76 of the radius at full light, 0.48 at a quarter.
    if (place == lamp)
        drawBeam(g, picture.train.source, centreOf(place), 0.65f * size, colour);
    else if (place == photodiode)
        drawBeam(g, arriving(), centreOf(place), (0.56f * (float) std::sqrt(arriving().intensity) + 0.2f) * size, colour);
    else if (place == middle && bench().middle >= Element::quarterWave)
    {
        // This branch takes quarterWave and whatever follows it in Element, so the order there
        // matters. A retarder shows the light that leaves it, with its own axis drawn over that in
        // a paler colour.
        drawBeam(g, picture.train.middle, centreOf(place), 0.51f * size, teal);
        drawAxis(g, place, 0.88f * size, colour.withMultipliedSaturation(0.55f));
    }
    else if (!isBypassed(place))
        drawAxis(g, place, 0.71f * size, colour);

    const float width = 0.18f * area.getWidth();
    caption(g, valueOf(place), { centreOf(place).x - 0.5f * width, centreOf(place).y + size + 23.5f, width, 19.0f }, colour,
            11.0f, false, Justification::centred);
}

void View::drawAxis(Graphics& g, int place, float length, Colour colour) const
{
    const auto angle = (float) juce::degreesToRadians(angleOf(place));
    // The sine is negated so that a growing angle turns anticlockwise on a screen whose y points
    // down. The line runs to both sides of the centre, since an axis has no direction.
    const Point end(length * std::cos(angle), -length * std::sin(angle));
    Path axis;
    axis.startNewSubPath(centreOf(place) - end);
    axis.lineTo(centreOf(place) + end);
    luminousPath(g, axis, colour);
}

String View::valueOf(int place) const
{
    if (place == lamp)
        return sourceNames[(int) bench().source];
    if (place == photodiode)
        return percentOf(arriving().intensity);
    return isBypassed(place) ? String("Bypass") : String(angleOf(place), 1) + " deg";
}

void View::drawReadings(Graphics& g) const
{
    eachFlash(Room::card.events, 440.0, [&](const Flash& flash, float age)
    {
        const Colour colour = flash.contact == Contact::polarReading   ? teal
                              : flash.contact == Contact::polarMaximum ? gold
                                                                       : lavender;
        g.setColour(colour.withAlpha(0.7f * (1.0f - age)));
        // As age goes from 0 to 1 the ring grows from 2 to 23 beyond the rim, while its colour
        // fades from 0.7 to nothing.
        ring(g, centreOf(photodiode), radius() + 2.0f + 21.0f * age, 1.4f);
    });
}

void View::drawCurve(Graphics& g) const
{
    const Rectangle<float> face = plot();
    const auto pointAt = [&](double angle)
    {
        // The same calculation as in arriving, so the light on the curve stands at the height of
        // the percentage shown above.
        const double light = throughPolarizer(picture.train.middle, angle).intensity;
        return face.getRelativePoint((float) (angle / 180.0), (float) (1.0 - light));
    };
    Path curve;
    curve.startNewSubPath(pointAt(0.0));
    // Steps of 2 degrees give 91 points including both ends. Half a turn is enough, because a
    // polarizer turned by 180 degrees has the same axis again.
    for (int angle = 2; angle <= 180; angle += 2)
        curve.lineTo(pointAt(angle));
    luminousPath(g, curve, teal);

    const Point now = pointAt(angleOf(analyzer));
    g.setColour(gold.withAlpha(0.54f));
    verticalLine(g, now.x, face.getY(), face.getBottom());
    light(g, now, gold, 3.6f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (!event.mods.isLeftButtonDown())
        return {};
    int place = 0;
    // Each holder can be caught up to 9 beyond its rim. If none is hit, place ends as placeCount.
    while (place < placeCount && event.position.getDistanceFrom(centreOf(place)) > radius() + 9.0f)
        ++place;
    if (place == photodiode)
        post(mainGesture);
    // This covers both the photodiode, whose reading has just been posted, and a miss. The
    // comparison comes first, so turns is asked only about the four places before the photodiode.
    if (place >= photodiode || !turns(place))
        return {};
    return Grip {
        .x = places[place].angle,
        .valueAt = [this, place](Point mouse) -> std::optional<Vec>
        {
            const Point way = mouse - centreOf(place);
            // Close to the centre a tiny movement would swing the angle wildly, so no value is
            // given there.
            if (way.getDistanceFromOrigin() < 7.0f)
                return {};                                     // no direction yet
            double halfTurns = std::atan2(-way.y, way.x) / juce::MathConstants<double>::pi;
            if (place == analyzer)
                halfTurns -= picture.state.phase;              // the motor adds it
            // Subtracting the floor brings every direction into the range from 0 up to 180. A
            // mouse to the lower left gives -0.75, which becomes 0.25, or 45 degrees, just like
            // its opposite at the upper right.
            return Vec { (float) (180.0 * (halfTurns - std::floor(halfTurns))), 0.0f };
        },
        .jumps = true,
    };
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::polarization
