// The tube with its photons and electrons, the current that each voltage leaves, and the spectrum to choose a light from.
#include "rooms/Photoelectric.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::photoelectric
{
namespace
{
using namespace hues;

// ---- Controls

// Rounded up, so that it does stop them.
float stoppingVoltage(const Editor& editor)
{
    const auto value = [&](const char* id) { return editor.processor.storedValue(id); };
    // Taken from the stored parameters, since a button of the editor calls this without a picture
    // at hand. The members not named keep their defaults.
    const Settings settings { .cathode = (std::int32_t) value("photoCathode"), .workFunction = value("photoFunction"),
                              .wavelength = value("photoWavelength") };
    // An electron loses 1 eV for each volt against it, so the energy in eV is also the voltage in
    // V. Rounding goes to the next thousandth: 1.2341 becomes 1.235, whereas 1.234 would still let
    // the fastest electrons through.
    return (float) (std::ceil(1000.0 * maxKinetic(settings)) / 1000.0);
}

// The custom entry has to stay the last of the cathodes, because only its place identifies it. The
// layout uses this as the condition of the work function row.
bool hasCustomCathode(const Editor& editor)
{
    return (std::size_t) editor.processor.storedValue("photoCathode") == std::size(cathodes) - 1;
}

// The ids tie this table to the layout rows below, to stoppingVoltage() and hasCustomCathode(),
// and to the grips in press(). A changed id has to change in all of them.
constexpr ControlRow controls[] = {
    choice("photoCathode", "Photocathode")
        .help("The work functions are representative values. Custom lets you set any work function in the supported range."),
    choice("photoSpectrum", "Electron energy model")
        .help("Compare a single maximum energy with a uniform range of emission energies beneath that maximum."),
    fader("photoFunction", "Work function (eV)"),
    fader("photoWavelength", "Wavelength (nm)")
        .help("Set the photon energy by changing the wavelength. You can also drag the spectrum at the bottom of the "
              "display."),
    fader("photoVoltage", "Retarding voltage (V)")
        .help("Positive voltage makes it harder for electrons to reach the collector. Negative voltage accelerates them."),
    fader("photoEfficiency", "Model efficiency")
        .help("Probability that an above-threshold photon produces an electron. This is configurable independently of the "
              "material."),
    fader("photoFlux", "Lamp photons / s"),
    button("photoFire", "Fire photon").gesture(mainGesture)
        .help("Send one photon at the selected wavelength. A MIDI note sends a photon as well."),
    toggle("photoLamp", "Lamp").help("Send a continuous stream of photons at the chosen average flux."),
    button("photoStop", "Set stopping voltage").writes("photoVoltage", stoppingVoltage)
        .help("Set the smallest available retarding voltage at or above the calculated stopping voltage."),
};
// Each name must match an id in the controls above. A row with a number alone holds no control.
constexpr LayoutRow rows[] = {
    { 45, { "photoCathode" } },            { 7 },
    { 45, { "photoSpectrum" } },           { 7 },
    { 36, { "photoFunction" }, hasCustomCathode },
    { 36, { "photoWavelength" } },
    { 36, { "photoVoltage" } },
    { 36, { "photoEfficiency" } },
    { 36, { "photoFlux" } },
    { 25, { "photoFire", "photoLamp" } },  { 5 },
    { 27, { "photoStop" } },               { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

constexpr float shortestWave = 220.0f, longestWave = 780.0f;           // nm
// The curve, the marker and the mouse all use these ends. The voltage marks in drawPlotFace() and
// the captions of the spectrum are written out by hand, so they have to be changed along with the
// ranges.
constexpr float lowestVoltage = -2.0f, highestVoltage = 7.0f;

// All places are worked out from the area at each call, so what is painted and what press() tests
// agree after a resize.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    // Draws from the area and constants alone. Whatever depends on the picture belongs in paint().
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Click the tube to send a photon. Drag the spectrum to tune wavelength or the plot to set the retarding "
               "voltage.";
    }

private:
    Rectangle<float> tube() const
    {
        // In a low area the top gives way to the bottom, so the height becomes zero and not
        // negative. At a height of 600 the tube runs from 101 to 282.
        const float bottom = 0.47f * area.getHeight(), top = std::min(101.0f, bottom);
        return { 32.0f, top, std::max(0.68f * area.getWidth() - 49.0f, 0.0f), bottom - top };
    }
    Rectangle<float> plot() const
    {
        // At a height of 600 the plot starts at 360 and is 137 high. The 103 px kept free below it
        // hold the voltage marks, the spectrum and its captions.
        return { 45.0f, 0.6f * area.getHeight(), std::max(area.getWidth() - 90.0f, 0.0f),
                 std::max(0.4f * area.getHeight() - 103.0f, 0.0f) };
    }
    Rectangle<float> spectrum() const
    {
        return { 30.0f, area.getHeight() - 57.0f, std::max(area.getWidth() - 60.0f, 0.0f), 19.0f };
    }
    // The spectrum needs no test of its own: it is 30 px wider than the plot and has a fixed
    // height.
    bool hasRoom() const { return !tube().isEmpty() && !plot().isEmpty(); }
    float lampX() const { return tube().getX() + 14.0f; }
    float cathodeX() const { return tube().getX() + 0.36f * tube().getWidth(); }
    float collectorX() const { return tube().getX() + 0.87f * tube().getWidth(); }
    // An offset of 1 lies 22 % of the tube's height below the centre, and -1 as far above it.
    // Shots and flashes share this, so a flash appears in the row of its shot.
    float rowOf(float offset) const { return tube().getCentreY() + 0.22f * tube().getHeight() * offset; }
    float waveX(float wavelength) const
    {
        // The inverse of the grip in press(): 500 nm is 280 of 560 nm along, so it falls on the
        // middle.
        return spectrum().getX() + spectrum().getWidth() * (wavelength - shortestWave) / (longestWave - shortestWave);
    }
    float voltageX(float voltage) const
    {
        // For example, 2.5 V is 4.5 of 9 V along, the middle of the plot.
        return plot().getX() + plot().getWidth() * (voltage - lowestVoltage) / (highestVoltage - lowestVoltage);
    }
    Point onCurve(float voltage) const
    {
        // Flux times efficiency is the full rate of electrons. The floor of 1 avoids dividing by
        // zero when either of them is zero.
        const double most = std::max(1.0f, picture.settings.flux * picture.settings.efficiency);
        const auto share = (float) (idealCurrent(picture.settings, voltage) / most);
        // The factor leaves 8 % of the plot free above a full current. With 100 photons/s at an
        // efficiency of 0.5, a current of 25 is half the full rate and stands at 46 % of the
        // height.
        return { voltageX(voltage), plot().getBottom() - 0.92f * plot().getHeight() * share };
    }
    Colour beam() const { return colourOfLight(picture.settings.wavelength); }

    void drawPlate(Graphics&, float x, Colour) const;
    void drawPlotFace(Graphics&) const;
    void drawState(Graphics&) const;
    void drawBeam(Graphics&) const;
    void drawField(Graphics&) const;
    void drawShot(Graphics&, const Shot&) const;
    void drawReadings(Graphics&) const;
    void drawCurve(Graphics&) const;
    void drawWavelength(Graphics&) const;
};

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    const Rectangle<float> cell = tube();
    drawTitle(g, area, cell.getCentre(),
              { .title = "Photoelectric Cell", .accent = lavender, .subject = "QUANTUM OPTICS",
                .inner = 0xff262541, .outer = 0xff10131d, .edge = lavender.withAlpha(0.24f) });
    drawReading(g, area, "K max = hc / wavelength - W", gold, 10.5f);
    // The title and the formula still appear in an area too small for the tube and the plot.
    if (!hasRoom())
        return;

    g.setGradientFill({ Colour(0xff28283f), { cell.getCentreX(), cell.getY() }, Colour(0xff151a2b), cell.getBottomLeft(),
                        false });
    g.fillRoundedRectangle(cell, 13.0f);
    g.setColour(lavender.withAlpha(0.25f));
    g.drawRoundedRectangle(cell, 13.0f, 1.25f);
    drawPlate(g, cathodeX(), gold);
    drawPlate(g, collectorX(), teal);
    const Rectangle<float> names = cell.withY(cell.getBottom() + 6.0f).withHeight(17.0f);
    caption(g, "Photocathode", names.withWidth(110.0f).withCentre({ cathodeX(), names.getCentreY() }), gold, 10.2f, false,
            Justification::centred);
    caption(g, "Collector", names.withLeft(names.getRight() - 80.0f), teal, 10.2f, false, Justification::centred);
    drawPlotFace(g);

    juce::ColourGradient light(colourOfLight(shortestWave), spectrum().getTopLeft(), colourOfLight(longestWave),
                               spectrum().getTopRight(), false);
    // With its two ends alone the gradient would blend straight from one to the other, so stops
    // every 20 nm, from 240 to 760, follow the real colours between them. The first lies at 20 /
    // 560, about 0.036 of the way.
    for (float wave = shortestWave + 20.0f; wave < longestWave; wave += 20.0f)
        light.addColour((wave - shortestWave) / (longestWave - shortestWave), colourOfLight(wave));
    g.setGradientFill(light);
    g.fillRoundedRectangle(spectrum(), 5.0f);
    // drawWavelength() writes the current value in the middle of this same row, so these captions
    // keep to the ends.
    const Rectangle<float> scale = spectrum().translated(0.0f, 25.0f).withHeight(17.0f);
    caption(g, "220 nm   UV", scale, lavender, 10.2f, false);
    caption(g, "780 nm   IR", scale, pale, 10.2f, false, Justification::centredRight);
}

void View::drawPlate(Graphics& g, float x, Colour colour) const
{
    // Grows with the tube but stays at least 6 px wide, and is centred on x, the place where shots
    // and flashes meet the plate.
    const float width = std::max(6.0f, 0.018f * tube().getWidth());
    const Rectangle<float> plate = inset(tube(), 0.0f, 12.0f).withWidth(width).withX(x - 0.5f * width);
    g.setGradientFill({ colour.brighter(0.17f), plate.getTopLeft(), colour.darker(0.62f), plate.getBottomRight(), false });
    g.fillRoundedRectangle(plate, 4.5f);
    g.setColour(colour.withAlpha(0.24f));
    g.drawRoundedRectangle(plate.expanded(3.1f), 5.5f, 1.0f);
}

void View::drawPlotFace(Graphics& g) const
{
    const Rectangle<float> face = plot(), names = face.translated(0.0f, -20.0f).withHeight(17.0f);
    caption(g, "COLLECTION VS. RETARDING VOLTAGE", names, lavender, 10.5f, true);
    caption(g, "Ideal rate while lit", names, pale, 10.2f, false, Justification::centredRight);
    drawBox(g, face, 5.5f, Colour(0xff141a28));
    // The first mark falls on the left edge. The right edge is at 7 V, so it has none.
    for (int voltage = -2; voltage <= 6; voltage += 2)
    {
        const float x = voltageX((float) voltage);
        g.setColour(lavender.withAlpha(0.12f));
        verticalLine(g, x, face.getY(), face.getBottom());
        caption(g, String(voltage), { x - 12.0f, face.getBottom() + 1.0f, 24.0f, 14.0f }, pale, 9.4f, false,
                Justification::centred);
    }
}

// ---- What moves

void View::paint(Graphics& g) const
{
    // Comes before the test for room, so that even a small area shows the state.
    drawState(g);
    if (!hasRoom())
        return;
    drawBeam(g);
    drawField(g);
    // The shots sit in slots, and a slot whose stage is none holds nothing to draw.
    for (const Shot& shot : picture.state.shots)
        if (shot.stage != Shot::Stage::none)
            drawShot(g, shot);
    eachFlash(Room::card.events, 430.0, [&](const Flash& flash, float age)
    {
        const bool isCollected = flash.contact == Contact::photoCollect;
        const Colour colour = isCollected ? teal : flash.contact == Contact::photoPhoton ? beam() : gold;
        // As the age goes from 0 to 1 the ring fades out and grows from 4 to 21 px. Halfway it has
        // a radius of 12.5 px and an opacity of 0.315.
        g.setColour(colour.withAlpha(0.63f * (1.0f - age)));
        ring(g, { isCollected ? collectorX() : cathodeX(), rowOf(flash.position.y) }, 4.0f + 17.0f * age, 1.3f);
    });
    drawReadings(g);
    drawCurve(g);
    drawWavelength(g);
}

void View::drawState(Graphics& g) const
{
    // Energy in eV and voltage in V compare directly, because an electron carries one elementary
    // charge. At 1.5 eV, 2 V stops the electrons and 1 V does not.
    const double most = maxKinetic(picture.settings);
    const char* const state = most <= 0.0 ? "BELOW THRESHOLD"
                              : most <= picture.settings.voltage ? "COLLECTOR STOPPED" : "ABOVE THRESHOLD";
    // The floor of zero matters for accelerating voltages: at -0.5 eV and -2 V a plain comparison
    // would report a flow although no electron leaves the cathode.
    const bool flows = most > std::max(0.0f, picture.settings.voltage);
    drawBadge(g, area, state, flows ? teal : pale);
}

void View::drawBeam(Graphics& g) const
{
    const Rectangle<float> cell = tube();
    const Rectangle<float> band =
        inset(cell, 0.0f, 0.2f * cell.getHeight()).withLeft(lampX()).withRight(cathodeX());
    // The light fades on its way to the cathode. With the lamp off a weaker beam stays visible, to
    // show where single photons will travel.
    g.setGradientFill({ beam().withAlpha(picture.settings.lamp ? 0.22f : 0.095f), band.getTopLeft(), beam().withAlpha(0.02f),
                        band.getTopRight(), false });
    g.fillRoundedRectangle(band, 8.0f);
    drawBox(g, band.expanded(0.0f, 2.0f).withX(band.getX() - 5.0f).withWidth(11.0f), 5.0f, beam().withAlpha(0.58f));
    caption(g, "Source", cell.withY(cell.getBottom() + 6.0f).withHeight(17.0f).withWidth(72.0f), beam(), 10.2f, false);
}

// Which way it pushes the electrons.
void View::drawField(Graphics& g) const
{
    const float voltage = picture.settings.voltage, y = tube().getCentreY();
    g.setColour(pale.withAlpha(0.18f));
    for (int mark = 1; mark <= 4; ++mark)
    {
        // The four marks stand at 20, 40, 60 and 80 % of the gap between the plates.
        const float x = cathodeX() + 0.2f * (float) mark * (collectorX() - cathodeX());
        // A positive voltage holds electrons back, so the negative reach swaps the ends of the
        // arrow and it points to the cathode.
        const float reach = voltage > 0.0f ? -7.0f : 7.0f;
        // Below half a millivolt either way there is no direction to show, so dots take the place
        // of the arrows.
        if (std::abs(voltage) > 0.0005f)
            g.drawArrow({ x - reach, y, x + reach, y }, 0.8f, 3.5f, 4.5f);
        else
            disc(g, { x, y }, 1.25f);
    }
}

void View::drawShot(Graphics& g, const Shot& shot) const
{
    const bool isPhoton = shot.stage == Shot::Stage::photon;
    // An electron that is not collected turns round halfway through its flight, so from then on it
    // is drawn as moving left.
    const bool returns = !isPhoton && !shot.collected && shot.age > 0.5f * shot.flight;
    const Colour colour = isPhoton ? colourOfLight(shot.wavelength) : shot.collected ? teal : gold;
    // A photon covers the way from lamp to cathode evenly during photonFlight, while
    // electronPosition() gives an electron's share of the way from cathode to collector.
    const float x = isPhoton ? lampX() + shot.age / photonFlight * (cathodeX() - lampX())
                             : cathodeX() + electronPosition(shot) * (collectorX() - cathodeX());
    const Point place(x, rowOf(shot.offset));
    g.setColour(colour.withAlpha(0.4f));
    // The tail lies behind the movement: to the left for photons and outgoing electrons, to the
    // right for returning ones.
    g.drawLine({ place.translated(isPhoton ? -20.0f : returns ? 12.0f : -12.0f, 0.0f), place }, 1.5f);
    light(g, place, colour, isPhoton ? 2.7f : 3.2f);
}

void View::drawReadings(Graphics& g) const
{
    const Settings& settings = picture.settings;
    // The tube ends at 0.68 of the width less 17 px, so this leaves a gap. In an area 900 wide the
    // tube ends at 595 and the panel starts at about 621.
    const float left = 0.68f * area.getWidth() + 0.016f * tube().getWidth();
    const Rectangle<float> panel(left, tube().getY(), std::max(area.getWidth() - 27.0f - left, 0.0f),
                                 tube().getHeight() + 23.0f);
    drawBox(g, panel, 9.0f, Colour(0xff191d30), lavender.withAlpha(0.14f));
    // The stopping voltage is the largest kinetic energy read as volts. The arrivals come from the
    // running state, whereas the curve below shows the ideal rate.
    const Readout readings[] = {
        { "Photon energy", fixed(photonEnergy(settings.wavelength), 2) + " eV", beam() },
        { "Work function", fixed(workFunction(settings), 2) + " eV", gold },
        { "Cutoff wavelength", fixed(cutoff(settings), 0) + " nm", ivory },
        { "Stopping voltage", fixed(maxKinetic(settings), 2) + " V", ivory },
        { "Measured arrivals", fixed(picture.state.current, 1) + " e/s", teal },
    };
    drawMeters(g, inset(panel, 10.0f, 7.0f), readings, lavender.withAlpha(0.1f));
}

void View::drawCurve(Graphics& g) const
{
    constexpr int parts = 140;
    Path curve;
    for (int i = 0; i <= parts; ++i)
    {
        // The cast comes before the division, so the steps are not cut to whole numbers: part 0 is
        // -2 V, part 70 is 2.5 V and part 140 is 7 V.
        const Point point = onCurve(lowestVoltage + (highestVoltage - lowestVoltage) * (float) i / parts);
        // The first point has to open the path, since a JUCE path that begins with lineTo() starts
        // from the origin.
        i == 0 ? curve.startNewSubPath(point) : curve.lineTo(point);
    }
    luminousPath(g, curve, teal);

    // Uses the same function as the curve, so the marker sits on it.
    const Point now = onCurve(picture.settings.voltage);
    g.setColour(gold.withAlpha(0.54f));
    g.drawLine(now.x, plot().getY(), now.x, plot().getBottom(), 1.0f);
    light(g, now, gold, 3.3f);
}

void View::drawWavelength(Graphics& g) const
{
    const float wavelength = picture.settings.wavelength;
    g.setColour(ivory);
    const Point handle(waveX(wavelength), spectrum().getCentreY());
    // Taller than the spectrum, so it stands out by 3 px above and below.
    g.drawRoundedRectangle(Rectangle<float>(6.0f, 25.0f).withCentre(handle), 2.0f, 1.5f);
    caption(g, fixed(wavelength, 1) + " nm", spectrum().translated(0.0f, 25.0f).withHeight(17.0f), ivory, 11.4f, true,
            Justification::centred);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    // Without room the scales can have no width, and a share along them would mean nothing.
    if (!event.mods.isLeftButtonDown() || !hasRoom())
        return {};
    // Turns a place on a scale into its value. The grip keeps copies of the rectangle and the
    // ends, and a mouse beyond the scale gives the nearer end. A quarter of the way along the plot
    // is -2 + 0.25 * 9 = 0.25 V.
    const auto along = [](Rectangle<float> scale, float first, float last)
    {
        return [=](Point point) -> std::optional<Vec>
        { return Vec { first + (last - first) * std::clamp(shareOf(scale, point).x, 0.0f, 1.0f), 0.0f }; };
    };
    if (spectrum().expanded(4.0f).contains(event.position))
        return Grip { .x = "photoWavelength", .valueAt = along(spectrum(), shortestWave, longestWave), .jumps = true };
    if (plot().contains(event.position))
        return Grip { .x = "photoVoltage", .valueAt = along(plot(), lowestVoltage, highestVoltage), .jumps = true };
    // Posts the same gesture as the button that fires a photon. There is nothing to drag, so no
    // grip follows.
    if (tube().contains(event.position))
        post(mainGesture);
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    // Static, because the caller gets a reference that has to outlive this call.
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::photoelectric
