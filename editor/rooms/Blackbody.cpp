// The spectrum of the emitter with the photons that it sends, and the light that the eye would see.
#include "rooms/Blackbody.h"

#include "editor/rooms/RoomPage.h"

namespace kelmo::blackbody
{
namespace
{
using namespace hues;

// ---- Controls

constexpr const char* edgeHelp =
    "Place a filter edge in nanometres. Photons between the two handles get through when the filter is on.";

// The temperature is a template argument, so each button gets a plain function that fits a
// constant table and needs nothing from the editor.
template <int kelvin> float temperature(const Editor&) { return (float) kelvin; }

// The names are repeated as text in rows and in press, so a renamed control has to be changed
// there too.
constexpr ControlRow controls[] = {
    fader("blackbodyTemperature", "Temperature (K)")
        .help("Change the thermodynamic temperature. The Planck peak moves toward shorter wavelengths as the source "
              "heats."),
    button("blackbodyLamp", "2856 K").writes("blackbodyTemperature", temperature<2856>)
        .help("Set the main emitter temperature to 2856 kelvin."),
    button("blackbodySun", "Sun").writes("blackbodyTemperature", temperature<5772>)
        .help("Set the main emitter temperature to 5772 kelvin."),
    button("blackbodyHot", "12000 K").writes("blackbodyTemperature", temperature<12000>)
        .help("Set the main emitter temperature to 12000 kelvin."),
    fader("blackbodyEmissivity", "Emissivity")
        .help("Apply a wavelength-independent emissivity to the main curve. Zero suppresses photon emission."),
    fader("blackbodyProbe", "Probe wavelength (nm)"),
    fader("blackbodyFilterLow", "Edge A").help(edgeHelp),
    fader("blackbodyFilterHigh", "Edge B").help(edgeHelp),
    fader("blackbodyReferenceTemp", "Ref. (K)"),
    fader("blackbodyRate", "Photon/s")
        .help("Set the playback preview rate. The emitted wavelength is sampled from the photon-number distribution."),
    button("blackbodyEmit", "Sample photon").gesture(mainGesture)
        .help("Sample one photon from the main emitter. MIDI keys also sample photons. C3 reads the probe."),
    button("blackbodyRead", "Read probe").gesture(readProbe)
        .help("Read and sonify the spectral radiance at the cursor. The MIDI note C3 triggers the same reading."),
    toggle("blackbodyReference", "Compare")
        .help("Overlay an ideal reference at the comparison temperature on the same radiance scale."),
    toggle("blackbodyFilter", "Band-pass")
        .help("Send a separate event for a photon outside the selected wavelength band."),
    toggle("blackbodyStream", "Photon stream")
        .help("Sample successive photons automatically at the preview playback rate."),
};
// A lone number is space between groups. The last row is built from the events on the room's card,
// so it follows when they change.
constexpr LayoutRow rows[] = {
    { 36, { "blackbodyTemperature" } },
    { .height = 23, .controls = { "blackbodyLamp", "blackbodySun", "blackbodyHot" }, .gap = 4 }, { 5 },
    { 36, { "blackbodyEmissivity" } },
    { 36, { "blackbodyProbe" } },
    { 36, { "blackbodyFilterLow", "blackbodyFilterHigh" } },
    { 36, { "blackbodyReferenceTemp", "blackbodyRate" } },
    { 25, { "blackbodyEmit", "blackbodyRead" } },         { 5 },
    { 25, { "blackbodyReference", "blackbodyFilter" } },  { 5 },
    { 27, { "blackbodyStream" } },                        { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour night { 0xff171620 }, ultraviolet { 0xffb2a1ff }, infrared { 0xffe59175 };

// Settings and photons are drawn apart. update works out scale and colours when a setting changes,
// paintStill draws what depends on them, and paint adds the counts and the last photon. press
// turns a place in the same geometry into a parameter's value.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    // The count goes up with each change of the settings, so a new value means that the still
    // picture is out of date.
    float stillDependsOn() const override { return (float) changes; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Move the peak handle to change the temperature. Click or drag inside the plot to read spectral "
               "radiance. Drag the filter handles to set which wavelengths pass.";
    }

private:
    Rectangle<float> plot() const;
    // The strip has the plot's left and right edges, so across serves both.
    Rectangle<float> strip() const { return plot().withY(plot().getBottom() + 12.0f).withHeight(12.0f); }
    // The axis is logarithmic, and axisShare has to be the inverse of wavelengthAt, which curve
    // and press use for the way back. Otherwise marks and handles would stand beside the curve.
    float across(double wavelength) const { return plot().getX() + plot().getWidth() * (float) axisShare(wavelength); }
    // The line of zero radiance, a little above the plot's lower edge.
    float floor() const { return plot().getBottom() - 6.0f; }
    float levelOf(double radiance) const
    {
        // Zero lies on the floor and the highest radiance 14 below the plot's top. In a plot 220
        // high the full scale takes 200, so half the highest radiance stands 100 above the floor.
        return floor() - (float) (radiance / highest) * (plot().getHeight() - 20.0f);
    }
    // The handle rides on the plot's top edge, not on the curve, so it moves only sideways and can
    // be reached at any emissivity.
    Point peakHandle() const { return { across(peakWavelength(picture.settings.temperature)), plot().getY() }; }

    void drawNames(Graphics&) const;
    void drawBands(Graphics&) const;
    void drawLevels(Graphics&) const;
    Path curve(double temperature, double emissivity) const;
    void drawCurves(Graphics&) const;
    void drawMarks(Graphics&) const;
    void drawStrip(Graphics&) const;
    void drawSide(Graphics&) const;
    void drawEmitter(Graphics&, Rectangle<float>) const;
    void drawPower(Graphics&, Rectangle<float>& column) const;
    void drawCards(Graphics&, Rectangle<float> column) const;

    // Worked out when a setting has changed.
    int changes = 0;
    // levelOf divides by this, so it must not be zero, not even before the first update.
    double highest = 1.0;                  // radiance at the top of the plot
    Colour emitter, accent;
    std::array<float, 3> shares {};        // of the power: ultraviolet, visible, infrared
};

void View::update(const Picture& before, const Picture& now)
{
    const Settings& settings = now.settings;
    // The first call always goes on, even with equal settings, because nothing has been worked out
    // yet. Later ones with only new photons stop here, which keeps the still picture.
    if (changes > 0 && settings == before.settings)
        return;
    ++changes;
    const auto peak = [](double temperature, double emissivity)
    {
        // A curve is highest at its own Wien peak, so one radiance gives its maximum without a
        // search.
        return radiance(peakWavelength(temperature), temperature, emissivity);
    };
    // With an emissivity of zero the peak is zero too, and the lower limit keeps levelOf from
    // dividing by it.
    highest = std::max(0.001, peak(settings.temperature, settings.emissivity));
    // Both curves share one scale, so a hotter reference makes the main curve look lower. The
    // reference is ideal, hence the emissivity of 1.
    if (settings.showsReference)
        highest = std::max(highest, peak(settings.referenceTemperature, 1.0));

    const auto [red, green, blue] = colourAt(settings.temperature);
    emitter = Colour::fromFloatRGBA(red, green, blue, 1.0f);
    accent = emitter.interpolatedWith(gold, 0.24f);
    const double below = powerBetween(1.0, 380.0, settings.temperature);
    const double visible = powerBetween(380.0, 780.0, settings.temperature);
    // The parts are fractions of the whole power. Infrared is what remains, so it includes the
    // light beyond the axis: 0.12 below and 0.47 visible leave 0.41. Rounding must not make it
    // negative, as it becomes a width in drawPower.
    shares = { (float) below, (float) visible, (float) std::max(0.0, 1.0 - below - visible) };
}

Rectangle<float> View::plot() const
{
    // An area of 1000 by 600 gives a plot about 674 wide, from 106 down to 432. In one only 100
    // high, top and bottom both become 72: the plot is empty but never has a negative height.
    const float width = 0.72f * std::max(area.getWidth() - 44.0f, 0.0f) - 14.0f, bottom = 0.72f * area.getHeight();
    const float top = std::min(bottom, 106.0f);
    return { 22.0f, top, std::max(width, 0.0f), bottom - top };
}

// ---- What stands still until a setting changes

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, plot().getCentre(),
              { .title = "Blackbody Spectrum", .accent = accent, .subject = "THERMAL RADIATION",
                .hint = "Drag the peak or filter handles  /  Click the spectrum to measure it",
                .inner = 0xff3d303a, .outer = 0xff171620, .edge = gold.withAlpha(0.23f) });
    drawBadge(g, area, "EMITTER TEMPERATURE", pale);
    drawReading(g, area, fixed(picture.settings.temperature, 0) + " K", accent);
    drawNames(g);
    // From here the order is the stacking: the box would hide bands, levels and curves if it came
    // later, and the marks have to lie on the curves.
    drawBox(g, plot(), 8.0f, night.withAlpha(0.69f));
    drawBands(g);
    drawLevels(g);
    drawCurves(g);
    drawMarks(g);
    drawStrip(g);
    drawSide(g);
}

void View::drawNames(Graphics& g) const
{
    Rectangle<float> header = plot().withY(plot().getY() - 24.0f).withHeight(18.0f);
    caption(g, utf8("Bλ · W m⁻² sr⁻¹ nm⁻¹"), header.removeFromLeft(0.52f * header.getWidth()), pale, 10.5f, true);
    caption(g, "WIEN PEAK  " + fixed(peakWavelength(picture.settings.temperature), 1) + " nm", header, accent, 10.6f,
            true, Justification::centredRight);
}

void View::drawBands(Graphics& g) const
{
    const auto band = [&](double from, double to, Colour colour)
    {
        g.setColour(colour);
        g.fillRect(plot().withLeft(across(from)).withRight(across(to)));
    };
    // 100 and 16000 are the ends of the axis, as labelled in drawStrip. 380 and 780 bound the
    // visible light in update and drawStrip as well, so they have to change together.
    band(100.0, 380.0, ultraviolet.withAlpha(0.08f));
    band(780.0, 16000.0, infrared.withAlpha(0.085f));
    if (picture.settings.filters)
        band(picture.settings.filterLow, picture.settings.filterHigh, teal.withAlpha(0.13f));
}

void View::drawLevels(Graphics& g) const
{
    const Rectangle<float> face = plot();
    // The lines follow the scale, not round numbers: with a highest radiance of 2 they read 0.500,
    // 1.0, 1.5 and 2.0. Zero gets no line.
    for (int quarter = 1; quarter <= 4; ++quarter)
    {
        const double radiance = 0.25 * quarter * highest;
        const float y = levelOf(radiance);
        g.setColour(pale.withAlpha(0.13f));
        horizontalLine(g, y, face.getX() + 4.0f, face.getRight() - 4.0f);
        caption(g, fixed(radiance, radiance < 1.0 ? 3 : 1), { face.getRight() - 92.0f, y - 12.0f, 83.0f, 15.0f }, pale,
                9.2f, false, Justification::centredRight);
    }
}

Path View::curve(double temperature, double emissivity) const
{
    constexpr int parts = 240;
    Path path;
    for (int i = 0; i <= parts; ++i)
    {
        // The 241 points are spaced evenly along the logarithmic axis, not in nanometres, so the
        // steep short-wave side gets as many per pixel as the long tail.
        const double share = (double) i / parts;
        const Point point(plot().getX() + plot().getWidth() * (float) share,
                          levelOf(radiance(wavelengthAt(share), temperature, emissivity)));
        // The first point has to start the path, else the framework would draw a line to it from
        // the origin.
        i == 0 ? path.startNewSubPath(point) : path.lineTo(point);
    }
    return path;
}

void View::drawCurves(Graphics& g) const
{
    const Settings& settings = picture.settings;
    const Rectangle<float> face = plot();
    // The reference comes first, so the main curve lies over it where they cross.
    if (settings.showsReference)
    {
        g.setColour(ultraviolet.withAlpha(0.85f));
        g.strokePath(curve(settings.referenceTemperature, 1.0), juce::PathStrokeType(1.2f));
        caption(g, "REF " + fixed(settings.referenceTemperature, 0) + " K",
                inset(face, 9.0f, 9.0f).removeFromTop(18.0f).withTrimmedRight(62.0f), ultraviolet, 10.1f, true,
                Justification::centredRight);
    }
    const Path line = curve(settings.temperature, settings.emissivity);
    // The filled shape is a closed copy. The line itself stays open, or its stroke would also run
    // down the sides and along the bottom of the plot.
    Path below = line;
    below.lineTo(face.getBottomRight());
    below.lineTo(face.getBottomLeft());
    below.closeSubPath();
    g.setGradientFill({ accent.withAlpha(0.29f), face.getTopLeft(), accent.withAlpha(0.026f), face.getBottomLeft(),
                        false });
    g.fillPath(below);
    luminousPath(g, line, accent);
    g.setColour(gold.withAlpha(0.29f));
    g.drawRoundedRectangle(face, 8.0f, 1.0f);
}

void View::drawMarks(Graphics& g) const
{
    const Settings& settings = picture.settings;
    // The box is 16 by 9, while press accepts 13 in every direction from the same centre, so it
    // can be grabbed a little beside it.
    drawBox(g, Rectangle<float>(16.0f, 9.0f).withCentre(peakHandle()), 2.5f, night, accent, 1.4f);
    const float probe = across(settings.probe);
    g.setColour(teal.withAlpha(0.7f));
    g.drawLine(probe, plot().getY() + 6.0f, probe, plot().getBottom() - 3.0f, 1.0f);
    // The dot uses the main emitter's settings, so it sits on the main curve and not on the
    // reference.
    light(g, { probe, levelOf(radiance(settings.probe, settings.temperature, settings.emissivity)) }, teal, 3.6f);
}

void View::drawStrip(Graphics& g) const
{
    const Rectangle<float> bar = strip();
    drawBox(g, bar, 3.0f, ultraviolet.withAlpha(0.21f));
    const Rectangle<float> visible = bar.withLeft(across(380.0)).withRight(across(780.0));
    juce::ColourGradient rainbow(colourOfLight(380.0), visible.getTopLeft(), colourOfLight(780.0),
                                 visible.getTopRight(), false);
    // The axis isn't linear in wavelength, so each colour is placed where across puts it. The ends
    // are set above, and 49 stops from 388 to 772 fill the stretch between.
    for (double wavelength = 388.0; wavelength < 780.0; wavelength += 8.0)
        rainbow.addColour(shareOf(visible, { across(wavelength), 0.0f }).x, colourOfLight(wavelength));
    g.setGradientFill(rainbow);
    g.fillRect(visible);
    // press makes the same test, so the handles can be dragged only while they are drawn.
    if (picture.settings.filters)
        for (const float edge : { picture.settings.filterLow, picture.settings.filterHigh })
            drawBox(g, Rectangle<float>(9.0f, 21.0f).withCentre({ across(edge), bar.getCentreY() }), 2.0f, night, teal,
                    1.4f);

    Rectangle<float> labels = bar.withY(bar.getBottom() + 4.0f).withHeight(16.0f);
    caption(g, "100 nm", labels.removeFromLeft(76.0f), pale, 10.1f, false);
    caption(g, "16 000 nm", labels.removeFromRight(76.0f), pale, 10.1f, false, Justification::centredRight);
    caption(g, "LOG WAVELENGTH", labels, pale, 10.1f, true, Justification::centred);
}

void View::drawSide(Graphics& g) const
{
    Rectangle<float> column = plot().withHeight(plot().getHeight() + 34.0f).withX(plot().getRight() + 23.0f);
    // In a narrow area the column shrinks to no width. Without the limit setRight would pull its
    // left edge back over the plot.
    column.setRight(std::max(area.getRight() - 22.0f, column.getX()));
    // Each part cuts its height off the column and leaves the rest to the next, so the order of
    // calls is the order on the screen. drawPower takes the column by reference for this.
    drawEmitter(g, column.removeFromTop(std::min(0.4f * column.getHeight(), 119.0f)));
    drawPower(g, column);
    column.removeFromTop(3.0f);
    drawCards(g, column);
}

void View::drawEmitter(Graphics& g, Rectangle<float> box) const
{
    const Point centre = box.getCentre().translated(0.0f, -6.0f);
    const float radius = std::min(0.28f * box.getHeight(), 34.5f);
    // The glow dims as emissivity falls: 1 leaves the colour as it is and 0.5 darkens it by 0.35.
    // At zero nothing is emitted, so a dark disc with a thin ring stands in its place.
    if (picture.settings.emissivity > 0.0f)
        light(g, centre, emitter.darker(0.7f * (1.0f - picture.settings.emissivity)), radius);
    else
    {
        g.setColour(night);
        disc(g, centre, radius);
        g.setColour(pale.withAlpha(0.22f));
        ring(g, centre, radius, 1.0f);
    }
    caption(g, "NORMALIZED COLOUR", box.removeFromBottom(16.0f), pale, 10.1f, true, Justification::centred);
}

void View::drawPower(Graphics& g, Rectangle<float>& column) const
{
    Rectangle<float> bar = column.removeFromTop(8.0f);
    const Colour colours[] = { ultraviolet, accent, infrared };
    for (std::size_t i = 0; i < shares.size(); ++i)
    {
        g.setColour(colours[i].withAlpha(0.76f));
        // The width comes from the column because the bar gets shorter with every piece cut off. A
        // share of what is left of the bar would make the later pieces too small.
        g.fillRect(bar.removeFromLeft(shares[i] * column.getWidth()));
    }
    caption(g, fixed(100.0 * shares[1], 1) + "% visible power", column.removeFromTop(20.0f), accent, 11.2f, true,
            Justification::centred);
}

void View::drawCards(Graphics& g, Rectangle<float> column) const
{
    const Settings& s = picture.settings;
    // A fraction of the whole power, so emissivity plays no part in it. Without the filter
    // everything passes and the card reads 100.0%.
    const double passing = s.filters ? powerBetween(s.filterLow, s.filterHigh, s.temperature) : 1.0;
    const struct { String label, value; Colour colour; } cards[] = {
        { "TOTAL EXITANCE", fixed(exitance(s.temperature, s.emissivity) / 1000.0, 1) + utf8(" kW/m²"), accent },
        { "PROBE  " + fixed(s.probe, 0) + " nm", fixed(radiance(s.probe, s.temperature, s.emissivity), 4), teal },
        { "PASSBAND POWER", fixed(100.0 * passing, 1) + "%", ultraviolet },
    };
    for (const auto& [label, value, colour] : cards)
    {
        // Low plots get lower cards: a height of 200 gives 32.2 instead of 48. The gap of 4 is
        // part of that.
        Rectangle<float> card = column.removeFromTop(std::min(48.0f, 0.161f * plot().getHeight()));
        card.removeFromBottom(4.0f);
        drawBox(g, card, 5.0f, night.withAlpha(0.72f));
        card = inset(card, 9.0f, 3.0f);
        caption(g, label, card.removeFromTop(15.0f), colour, 10.3f, true);
        caption(g, value, card, ivory, 14.0f, true);
    }
}

// ---- What the photons change

void View::paint(Graphics& g) const
{
    const State& state = picture.state;
    Rectangle<float> row = inset(area, 22.0f, 0.0f).withY(strip().getBottom() + 28.0f).withHeight(20.0f);
    const auto count = [&](const char* name, Light kind) { return name + String(state.counts[(std::size_t) kind]); };
    const String counts = count("UV  ", Light::ultraviolet) + count("     VIS  ", Light::visible)
                          + count("     IR  ", Light::infrared) + count("     BLOCKED  ", Light::blocked);
    caption(g, counts, row.removeFromLeft(0.67f * row.getWidth()), pale, 10.7f, true);
    // Zero or less means that there is no last photon to name or mark. The counts are drawn in any
    // case.
    if (state.lastWavelength <= 0.0)
        return;
    caption(g, "LAST PHOTON  " + fixed(state.lastWavelength, 1) + " nm", row, accent, 10.5f, true,
            Justification::centredRight);
    g.setColour(colourOfLight(state.lastWavelength).withAlpha(0.9f));
    // A short tick on the zero line marks the photon's wavelength over the still picture.
    const float x = across(state.lastWavelength);
    g.drawLine(x, floor(), x, floor() - 15.0f, 2.0f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Point mouse = event.position;
    // The plot's bounds are copied because the grip uses this function after press has returned.
    const auto wavelengthUnder = [face = plot()](Point place) { return wavelengthAt(shareOf(face, place).x); };
    const auto wavelength = [=](Point place) { return Vec { (float) wavelengthUnder(place), 0.0f }; };
    if (!event.mods.isLeftButtonDown())
        return {};
    // From a peak to its temperature leads the same law as back.
    if (mouse.getDistanceFrom(peakHandle()) <= 13.0f)
        return Grip { .x = "blackbodyTemperature", .valueAt = [=](Point place)
                      { return Vec { (float) peakWavelength(wavelengthUnder(place)), 0.0f }; } };
    if (picture.settings.filters && strip().expanded(10.0f, 4.0f).contains(mouse))
    {
        const auto distanceTo = [&](float edge) { return std::abs(mouse.x - across(edge)); };
        const bool takesLower = distanceTo(picture.settings.filterLow) <= distanceTo(picture.settings.filterHigh);
        // The picture's edges are taken to be in order, but a player can drag A past B. With A at
        // 700 and B at 500, a press near 500 takes the lower edge while A is the upper one, so the
        // grip moves B.
        const bool edgeAIsLower = value("blackbodyFilterLow") <= value("blackbodyFilterHigh");
        return Grip { .x = takesLower == edgeAIsLower ? "blackbodyFilterLow" : "blackbodyFilterHigh",
                      .valueAt = wavelength };
    }
    // The probe follows the pointer, and the reading is posted once on release, the same gesture
    // as the Read probe button's.
    if (plot().contains(mouse))
        return Grip { .x = "blackbodyProbe", .valueAt = wavelength, .jumps = true,
                      .released = [this](Point) { post(readProbe); } };
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    // Static, because a reference to it is returned. It carries the way to make the view, so View
    // itself can stay local to this file.
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::blackbody
