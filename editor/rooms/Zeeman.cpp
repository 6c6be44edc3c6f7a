// The lamp in its field or the sublevels of its atoms, and below them the spectrum that the scan crosses.
#include "rooms/Zeeman.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::zeeman
{
namespace
{
using namespace hues;

// ---- Controls

constexpr ControlRow controls[] = {
    choice("zeemanSource", "Atomic transition")
        .help("Compare a normal cadmium triplet, an anomalous cadmium line and the two sodium D lines."),
    choice("zeemanFilter", "Polarization").help("Select which magnetic transition components reach the analyzer."),
    fader("zeemanField", "Field (T)")
        .help("Set the signed magnetic field along the quantization axis. Reverse it to exchange positive and negative "
              "frequency offsets."),
    fader("zeemanObserver", "View (deg)")
        .help("Rotate the observer relative to the field. Pi light vanishes when looking along the field."),
    fader("zeemanTemperature", "Gas (K)")
        .help("Set the gas temperature. Thermal Doppler broadening grows with the square root of temperature."),
    fader("zeemanResolution", "Width (GHz)")
        .help("Set the instrument's full width at half maximum. Neighbouring components can merge into one detector "
              "event."),
    fader("zeemanSpan", "Span (GHz)")
        .help("Set the positive and negative detuning endpoints of the spectrum and scan."),
    fader("zeemanSweep", "Scan (Hz)").help("Set how often the scan crosses the entire frequency window."),
    fader("zeemanProbe", "Slit detuning (GHz)")
        .help("Tune the manual detector relative to the unshifted line. Click or drag the spectrum to move it."),
    button("zeemanScan", "Scan once").gesture(mainGesture)
        .help("Read the line from negative to positive frequency offset. MIDI notes start a scan and transpose the "
              "sonification."),
    button("zeemanRead", "Read slit").gesture(readSlit)
        .help("Sonify the detector at the selected detuning if enough light passes. MIDI C3 reads the slit."),
    toggle("zeemanAutomatic", "Repeat scan").help("Continuously repeat the left-to-right frequency scan."),
    toggle("zeemanSublevels", "Sublevels")
        .help("Draw the magnetic sublevels of both atomic terms and their selected transitions."),
};
// Each id must be one of the controls above. This table is called rows, and the page at the end of
// the file takes it as its layout.
constexpr LayoutRow rows[] = {
    { 45, { "zeemanSource" } },                           { 7 },
    { 45, { "zeemanFilter" } },                           { 7 },
    { 36, { "zeemanField", "zeemanObserver" } },
    { 36, { "zeemanTemperature", "zeemanResolution" } },
    { 36, { "zeemanSpan", "zeemanSweep" } },
    { 36, { "zeemanProbe" } },
    { 25, { "zeemanScan", "zeemanRead" } },               { 5 },
    { 25, { "zeemanAutomatic", "zeemanSublevels" } },     { 5 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour minus { 0xff7dd2fa }, pi { 0xfff3cd96 }, plus { 0xffd0a0ff }, glass { 0xff161b2d };
// The index is the polarization plus one: -1 is minus, 0 is pi and 1 is plus. The profiles and the
// names over the plot follow the same order.
const Colour polarizationColours[] = { minus, pi, plus };
// An odd number puts a sample exactly on the unshifted line: sample 180 of 0 to 360 gives 2 * 180
// / 360 - 1 = 0.
constexpr int mostSamples = 361;                   // of a profile

// The work is split by how often things change. update() samples the spectrum when a setting
// changes, paintStill() draws what follows from the settings, and paint() adds just the count and
// the marker of the running scan.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    // The count takes a new value whenever update() has worked out new profiles, which marks the
    // still picture as out of date. Anything drawn in paintStill must therefore depend on the
    // settings and not on the state of the scan.
    float stillDependsOn() const override { return (float) changes; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag the slit across the spectrum and lift the mouse to read it. Shift-drag in the field chamber to "
               "change the field.";
    }

private:
    Rectangle<float> work() const;
    Rectangle<float> chamber() const { return work().withHeight(0.4f * work().getHeight()); }
    Rectangle<float> plot() const;
    Rectangle<float> side() const;
    // Detuning runs from -span at the left edge to +span at the right. With a span of 40 GHz, 10
    // GHz lies at 0.5 + 10 / 80 = 0.625 of the width. Nothing is clamped here, so callers must
    // keep the frequency within the span themselves.
    float across(double frequency) const
    {
        return plot().getRelativePoint((float) (0.5 + frequency / (2.0 * picture.settings.span)), 0.0f).x;
    }
    // The scale is shared by the curves, the peaks and the scan's marker. The division holds
    // because highest never falls below the 0.028 set in update(), and the clamp keeps a peak
    // between two samples from rising out of the plot.
    float levelOf(double intensity) const
    {
        return plot().getBottom() - (float) std::clamp(intensity / highest, 0.0, 1.0) * plot().getHeight();
    }
    // The intensity is asked for without a polarization, unlike in update(), so the points stand
    // on the whole light and can lie above each of the three curves.
    Point onProfile(double frequency) const
    {
        return { across(frequency), levelOf(intensityAt(picture.spectrum, frequency)) };
    }
    const Line& line() const { return lines[(std::size_t) picture.settings.source.line]; }
    Colour lineColour() const { return colourOfLight(line().wavelength).brighter(0.32f); }

    void drawLamp(Graphics&) const;
    void drawTerm(Graphics&, Rectangle<float>, const Level&, const char* name, Colour) const;
    void drawSublevel(Graphics&, Rectangle<float> band, const Level&, int index, Colour) const;
    void drawPlot(Graphics&) const;
    void drawFrequencies(Graphics&) const;
    void drawProfile(Graphics&, std::size_t polarization) const;
    void drawFigures(Graphics&) const;

    // Worked out when a setting has changed.
    int changes = 0;
    // These are samples at even steps from -span to +span. drawProfile spreads them over the width
    // in the same even steps and needs no frequencies.
    std::array<std::array<double, mostSamples>, 3> profiles {};        // by polarization
    double highest = 1.0;                          // intensity at the top of the plot
};

void View::update(const Picture& before, const Picture& now)
{
    // The count also makes sure that the first call does the work, even if both pictures have
    // equal settings. Later, a picture in which just the scan has moved on returns here.
    if (changes > 0 && now.settings == before.settings)
        return;
    ++changes;
    // The scale never goes below this, so a faint line looks faint instead of being blown up to
    // the full height. A highest sum of 0.007 fills a quarter of the plot.
    highest = 0.028;
    for (std::size_t i = 0; i < mostSamples; ++i)
    {
        // Sample 0 lies at -span and the last one at +span.
        const double frequency = now.settings.span * (2.0 * (double) i / (mostSamples - 1) - 1.0);
        double sum = 0.0;
        for (int polarization = -1; polarization <= 1; ++polarization)
            sum += profiles[(std::size_t) (polarization + 1)][i] = intensityAt(now.spectrum, frequency, polarization);
        // The sum sets the scale and not the strongest single curve, because the peaks and the
        // scan's marker are drawn at the height of the whole light.
        highest = std::max(highest, sum);
    }
}

// ---- Layout

Rectangle<float> View::work() const
{
    Rectangle<float> space = inset(area, 24.0f, 0.0f);
    // A quarter of the width goes to the figures, within limits: of 852 px they take 213 and leave
    // 639 for the chamber and the plot. side() starts from the right edge of what is left.
    space.removeFromRight(std::clamp(0.25f * space.getWidth(), 150.0f, 218.0f));
    space.removeFromTop(70.0f);
    space.removeFromBottom(58.0f);
    return space;
}

Rectangle<float> View::plot() const
{
    Rectangle<float> face = work().withTop(chamber().getBottom() + 37.0f);
    // The bottom is measured from the area, not from work(), and never lies above the top, so a
    // low window gives an empty plot instead of a negative height.
    face.setBottom(std::max(area.getHeight() - 64.0f, face.getY()));
    // The margins make the plot narrower than its board, which leaves room for the outermost
    // frequency labels, centred on the plot's edges.
    face.removeFromLeft(30.0f);
    face.removeFromRight(16.0f);
    return face;
}

Rectangle<float> View::side() const
{
    // Both sizes stop at zero, so a small window can't produce a rectangle turned inside out.
    const float left = work().getRight() + 19.0f;
    return { left, work().getY(), std::max(area.getWidth() - 24.0f - left, 0.0f),
             std::max(area.getHeight() - 24.0f - work().getY(), 0.0f) };
}

// ---- What stands still until a setting changes

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, chamber().getCentre(),
                 { .title = "ZEEMAN SPECTRUM", .accent = minus,
                   .subject = "Magnetic splitting of atomic lines  /  Weak-field LS coupling",
                   .hint = "Drag the slit  /  Shift-drag in the chamber to vary the field  /  "
                           "Click the chamber to scan",
                   .inner = 0xff2f2b44, .outer = 0xff10141e });
    drawBox(g, chamber(), 10.0f, glass.darker(0.18f), minus.withAlpha(0.18f));
    // The chamber shows either the terms or the lamp, never both. Each term gets half of the width
    // that remains after a gap of 30 px, and both bands are equally high, so their shifts can be
    // compared by eye.
    if (picture.settings.showsSublevels)
    {
        Rectangle<float> terms = inset(chamber(), 16.0f, 12.0f);
        const float width = 0.5f * std::max(terms.getWidth() - 30.0f, 0.0f);
        drawTerm(g, terms.removeFromLeft(width), line().lower, "LOWER TERM", minus);
        terms.removeFromLeft(30.0f);
        drawTerm(g, terms, line().upper, "UPPER TERM", plus);
    }
    else
        drawLamp(g);
    drawPlot(g);
    drawFigures(g);
}

void View::drawLamp(Graphics& g) const
{
    const auto& source = picture.settings.source;
    // Both places are shares of the chamber, mirrored about its middle, so lamp, beam and filter
    // keep their arrangement at any size.
    const Point lamp = chamber().getRelativePoint(0.14f, 0.52f), filter = chamber().getRelativePoint(0.86f, 0.52f);
    Path beam;
    beam.startNewSubPath(lamp);
    beam.lineTo(filter);
    luminousPath(g, beam, lineColour());
    light(g, lamp, lineColour(), 5.6f);
    light(g, filter, ivory, 4.5f);
    caption(g, sources[source.line], { lamp.x - 5.0f, lamp.y + 1.0f, 120.0f, 40.0f }, lineColour(), 11.0f, true);
    caption(g, filters[source.filter], { filter.x - 118.0f, filter.y + 1.0f, 117.0f, 40.0f }, ivory, 11.0f, true,
            Justification::centredRight);
}

void View::drawTerm(Graphics& g, Rectangle<float> band, const Level& level, const char* name, Colour colour) const
{
    // The band is a copy, and the two captions cut their strips from it. What remains is the space
    // that drawSublevel measures in, so the captions have to come first.
    caption(g, name, band.removeFromTop(18.0f), colour, 10.4f, true);
    caption(g, "g = " + fixed(landeFactor(level), 4), band.removeFromBottom(16.0f), pale, 10.5f, false);
    g.setColour(pale.withAlpha(0.22f));
    horizontalLine(g, band.getCentreY(), band.getX() + 2.0f, band.getRight());
    // A level with quantum number J has 2J + 1 sublevels, hence the "<=": a twiceJ of 3 gives the
    // four indices 0 to 3.
    for (int i = 0; i <= level.twiceJ; ++i)
        drawSublevel(g, band, level, i, colour);
}

void View::drawSublevel(Graphics& g, Rectangle<float> band, const Level& level, int index, Colour colour) const
{
    // The index is turned into m, from -J to J in steps of one. For a twiceJ of 3 the values are
    // -1.5, -0.5, 0.5 and 1.5. Keeping twice J lets half-integer levels be counted in whole
    // numbers.
    const float field = picture.settings.source.field, m = (float) index - 0.5f * (float) level.twiceJ;
    const double shift = m * landeFactor(level) * field * splitting;               // GHz: 52 are 0.4 of the band
    // The shift is subtracted because y grows downward, so a higher energy is drawn higher. A
    // shift of 26 GHz is half of 52 and moves the line by 0.5 * 0.4 = 0.2 of the band.
    const float middle = band.getCentreY(), y = middle - (float) (shift / 52.0) * 0.4f * band.getHeight();
    const float start = band.getX() + 22.0f * (float) index;
    Path path;
    path.startNewSubPath(start, middle);
    path.lineTo(std::min(band.getRight() - 34.0f, start + 43.0f), y);
    path.lineTo(band.getRight() - 29.0f, y);
    g.setColour(colour.withAlpha(0.76f));
    g.strokePath(path, juce::PathStrokeType(1.25f));
    // The sublevel with the greatest m keeps its name in any field, so the diagram is never
    // without one.
    if (std::abs(field) > 0.52f || index == level.twiceJ)          // in a weak field the names would cover each other
        caption(g, String(m), { band.getRight() - 24.0f, y - 9.0f, 25.0f, 18.0f }, ivory, 10.0f, false);
}

void View::drawPlot(Graphics& g) const
{
    const Rectangle<float> face = plot();
    // The board reaches 22 px beyond the plot above and below: the heading stands in the upper
    // strip and the frequencies in the lower one.
    Rectangle<float> board(chamber().getX(), face.getY() - 22.0f, chamber().getWidth(), face.getHeight() + 44.0f);
    drawBox(g, board, 9.0f, glass.darker(0.29f));
    Rectangle<float> heading = inset(board, 10.0f, 1.0f).removeFromTop(20.0f);
    const char* const names[] = { "σ−", "π", "σ+" };
    // The names are cut from the right end of the heading, so they are taken in reverse to read
    // from minus to plus. What is left of the strip holds the title of the axis.
    for (const std::size_t i : { 2, 1, 0 })
        caption(g, utf8(names[i]), heading.removeFromRight(31.0f), polarizationColours[i], 12.0f, true,
                Justification::centred);
    caption(g, "DETUNING (GHz)", heading, pale, 10.4f, true);

    // The grid comes first so that the curves lie over it, then the peaks, and the slit last so
    // that no curve hides it.
    drawFrequencies(g);
    for (std::size_t polarization = 0; polarization < profiles.size(); ++polarization)
        drawProfile(g, polarization);
    const auto& [settings, state, spectrum] = picture;
    // The array has a fixed size, and just the first peakCount entries count. Peaks outside the
    // span are skipped, as across() would put them beside the plot. A peak that unites several
    // components is ivory, since no single polarization's colour would fit it.
    for (const Peak& peak : std::span(spectrum.peaks).first((std::size_t) spectrum.peakCount))
        if (std::abs(peak.frequency) <= settings.span)
            light(g, onProfile(peak.frequency),
                  peak.multiplicity > 1 ? ivory : polarizationColours[(std::size_t) (peak.polarization + 1)], 3.0f);
    // A slit tuned beyond the span is shown at the nearest edge. This concerns the line alone: the
    // figures still give its true offset and signal.
    const float slit = across(std::clamp(settings.probe, -settings.span, settings.span));
    g.setColour(ivory.withAlpha(0.67f));
    g.drawLine(slit, face.getY(), slit, face.getBottom(), 1.0f);
}

void View::drawFrequencies(Graphics& g) const
{
    // These shares of the span keep five labels at any span: with 40 GHz they read -40, -20, 0, 20
    // and 40. The line at zero is stronger because it marks the unshifted line.
    for (const double share : { -1.0, -0.5, 0.0, 0.5, 1.0 })
    {
        const double frequency = share * picture.settings.span;
        const float x = across(frequency);
        g.setColour(pale.withAlpha(share == 0.0 ? 0.32f : 0.12f));
        verticalLine(g, x, plot().getY(), plot().getBottom());
        caption(g, fixed(frequency, 1), { x - 21.0f, plot().getBottom() + 1.0f, 42.0f, 20.0f }, pale, 10.0f, false,
                Justification::centred);
    }
}

void View::drawProfile(Graphics& g, std::size_t polarization) const
{
    const Rectangle<float> face = plot();
    const Colour colour = polarizationColours[polarization];
    Path profile;
    for (std::size_t i = 0; i < mostSamples; ++i)
    {
        const float x = face.getX() + (float) i / (mostSamples - 1.0f) * face.getWidth();
        const Point point(x, levelOf(profiles[polarization][i]));
        i == 0 ? profile.startNewSubPath(point) : profile.lineTo(point);
    }
    // The filled shape is a copy that is closed along the bottom of the plot. The curve itself
    // stays open, so its stroke draws no line down the sides or along the base.
    Path below = profile;
    below.lineTo(face.getBottomRight());
    below.lineTo(face.getBottomLeft());
    below.closeSubPath();
    g.setGradientFill({ colour.withAlpha(0.48f), face.getTopLeft(), colour.withAlpha(0.06f), face.getBottomLeft(),
                        false });
    g.fillPath(below);
    g.setColour(colour.withAlpha(0.85f));
    g.strokePath(profile, juce::PathStrokeType(1.35f));
}

void View::drawFigures(Graphics& g) const
{
    const auto& [settings, state, spectrum] = picture;
    const auto gigahertz = [](double frequency) { return fixed(frequency, 3) + " GHz"; };
    // The seven rows here, each 39 px high, are counted in paint(), which puts its own figure
    // right below them. A row added or removed here must be counted there too.
    const Readout readouts[] = {
        { "UNSHIFTED LINE (AIR)", fixed(line().wavelength, 4) + " nm", lineColour() },
        { "AXIAL FIELD", fixed(settings.source.field, 3) + " T", minus },
        { "DOPPLER WIDTH", gigahertz(spectrum.dopplerWidth), ivory },
        { "TOTAL WIDTH", gigahertz(spectrum.width), ivory },
        { "COMPONENTS / PEAKS", String(spectrum.componentCount) + "  /  " + String(spectrum.peakCount), plus },
        { "SLIT OFFSET", gigahertz(settings.probe), teal },
        { "SLIT SIGNAL", fixed(intensityAt(spectrum, settings.probe), 4), ivory },
    };
    drawReadouts(g, side(), 39.0f, readouts, 15.0f);
}

// ---- What the scan changes

void View::paint(Graphics& g) const
{
    const auto& [settings, state, spectrum] = picture;
    const Readout passed[] = { { "SCAN ACQUISITIONS", String(state.peaksPassed), teal } };
    // The count of acquisitions changes during a scan, so it is drawn here as the eighth row,
    // below the 7 * 39 px that the still figures take up.
    drawReadouts(g, side().withTrimmedTop(7.0f * 39.0f), 39.0f, passed, 15.0f);
    if (!state.scanning)
        return;
    // The scan's position runs from 0 to 1 and becomes a detuning from -span to +span: at 0.25
    // with a span of 40 GHz the marker stands at -20 GHz, on the curve of the whole light.
    const Point at = onProfile((2.0 * state.position - 1.0) * settings.span);
    g.setColour(teal.withAlpha(0.64f));
    g.drawLine(at.x, plot().getY(), at.x, plot().getBottom(), 1.0f);
    light(g, at, teal, 4.5f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    constexpr float strongestField = 1.2f;         // T
    // Makes the function that turns the mouse's place into a value from -range to range: three
    // quarters across a range of 40 gives (2 * 0.75 - 1) * 40 = 20. Face and range are copied,
    // because the grip uses them after press() has ended. The second value stays zero, as these
    // grips name no control for y.
    const auto alongLine = [](Rectangle<float> face, float range)
    {
        return [=](Point mouse)
        {
            return Vec { range * std::clamp(2.0f * shareOf(face, mouse).x - 1.0f, -1.0f, 1.0f), 0.0f };
        };
    };
    if (!event.mods.isLeftButtonDown())
        return {};
    // The target is a little larger than the plot, so the edges of the span are easy to reach, and
    // the clamp in alongLine holds the value there. The slit is read on release, once the drag has
    // settled its place.
    if (plot().expanded(9.0f, 17.0f).contains(event.position))
        return Grip { .x = "zeemanProbe", .valueAt = alongLine(plot(), picture.settings.span), .jumps = true,
                      .released = [this](Point) { post(readSlit); } };
    if (!chamber().contains(event.position))
        return {};
    // Shift has to be tested before the plain click, or the attempt to drag the field would start
    // a scan. The middle of the chamber is a field of zero, and its left half gives negative
    // fields.
    if (event.mods.isShiftDown())
        return Grip { .x = "zeemanField", .valueAt = alongLine(chamber(), strongestField), .jumps = true };
    post(mainGesture);
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::zeeman
