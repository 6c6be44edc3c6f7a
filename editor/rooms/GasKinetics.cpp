// The chamber with its molecules and the piston that one moves, what is measured in it, and how fast the molecules are.
#include "rooms/GasKinetics.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::gas
{
namespace
{
using namespace hues;

// ---- Controls

constexpr ControlRow controls[] = {
    choice("gasMixture", "Molecular mass")
        .help("Relative masses are one and four. The mixture contains both at roughly equal counts."),
    fader("gasCount", "Molecules")
        .help("Add or remove molecules in the current gas. Reset motion reseeds the whole chamber."),
    fader("gasWidth", "Piston target")
        .help("Choose the chamber width. Drag the piston in the viewport to change this value directly."),
    fader("gasRate", "Piston speed")
        .help("Set how fast the piston follows the target. Collisions exchange energy with the moving wall."),
    fader("gasSeedTemp", "New molecules kT")
        .help("Set the thermal energy for newly added molecules and for all molecules after Reset motion."),
    fader("gasBathTemp", "Bath kT").enabledWhen([](const Editor& editor) { return editor.isOn("gasBath"); })
        .help("Set the energy scale of the selected thermal wall. Swap between warming and cooling while the piston stays "
              "fixed."),
    toggle("gasBath", "Thermal wall")
        .help("Enable heat exchange at the bottom wall. The remaining walls stay insulated."),
};
// The names have to match those in controls. The piston drag in press() refers to gasWidth by name
// as well.
constexpr LayoutRow rows[] = {
    { 45, { "gasMixture" } },  { 7 },
    { 36, { "gasCount" } },
    { 36, { "gasWidth" } },
    { 36, { "gasRate" } },
    { 36, { "gasSeedTemp" } },
    { 36, { "gasBathTemp" } },
    { 27, { "gasBath" } },     { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour cyan { 0xff9ce2f4 }, amber { 0xfff3be83 };
// Sets the resolution of the bars alone. The curve in drawSpeeds() has its own number of points,
// though its height depends on the width of a bin.
constexpr int bins = 18;                       // of the speeds

// How many molecules have which speed, and how many would once all is even.
struct Speeds
{
    explicit Speeds(const State&);
    // Density times bin width times number of molecules gives a count that can be compared with a
    // bar. With 100 light molecules, a density of 0.2 and a width of 0.25 it is 5. Each species
    // adds its own curve, since the masses differ at the same kT.
    double expected(double speed) const        // in a bin around it
    {
        return width * (lights * speedDensity(speed, kT, masses[0]) + heavies * speedDensity(speed, kT, masses[1]));
    }

    // The scale does not fall below this, so a cold or empty gas still gives bins of a usable
    // width.
    double fastest = 4.0;
    // Has no value until the constructor has found the fastest molecule.
    double width;                              // of a bin
    double kT;
    int lights = 0, heavies = 0;
    std::array<int, bins> counts {};
};

Speeds::Speeds(const State& state) : kT(temperature(state))
{
    // The whole gas is gone through once for the scale before anything is counted, as the bin of a
    // molecule depends on the fastest one. The 2 percent extra keeps that one inside the last bin:
    // a speed of 9 gives a scale of 9.18 and bins of 0.51, so it falls in bin 17.
    for (const Molecule& molecule : state.gas())
        fastest = std::max(fastest, 1.02 * length(molecule.velocity));
    width = fastest / bins;
    for (const Molecule& molecule : state.gas())
    {
        ++(molecule.species == 0 ? lights : heavies);
        // The margin in the scale already keeps the index below bins, and the minimum is a second
        // guard on the array.
        ++counts[(std::size_t) std::min((int) (length(molecule.velocity) / width), bins - 1)];
    }
}

// Molecules and piston are given in model units from the top left corner of the chamber, and
// onScreen() turns them into pixels. The three panels depend on the area alone, so the still and
// the moving picture agree on where they are.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    // Reads nothing from the picture. What changes with a setting, such as the caption of the
    // thermal wall, is left to drawChamber().
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag the piston to compress or expand the gas. The graph compares molecular speeds with the thermal "
               "equilibrium curve.";
    }

private:
    Rectangle<float> chamber() const;          // with the piston drawn out
    // Pixels per model unit. One factor serves both directions, since chamber() keeps the
    // proportions of widest to height.
    float unit() const { return chamber().getWidth() / widest; }
    Point onScreen(Vec place) const { return chamber().getPosition() + Point(place.x, place.y) * unit(); }
    float pistonX() const { return onScreen({ picture.state.piston, 0.0f }).x; }
    // Takes the 29 percent of the width that chamber() leaves free, and reaches 35 pixels lower
    // than the chamber to line up with the captions under it.
    Rectangle<float> meters() const
    {
        const float width = 0.29f * area.getWidth();
        return { area.getWidth() - width + 12.0f, chamber().getY() - 1.0f, std::max(width - 24.0f, 0.0f),
                 chamber().getHeight() + 35.0f };
    }
    // Hangs from the bottom of the chamber and takes the height that remains. In a low window this
    // becomes zero, and both paint methods then stop early.
    Rectangle<float> histogram() const
    {
        const float top = chamber().getBottom() + 61.0f;
        return { 37.0f, top, std::max(area.getWidth() - 74.0f, 0.0f), std::max(area.getHeight() - top - 49.0f, 0.0f) };
    }

    void drawChamber(Graphics&) const;
    void drawPiston(Graphics&) const;
    void drawMolecules(Graphics&) const;
    void drawReadings(Graphics&) const;
    void drawSpeeds(Graphics&) const;
};

Rectangle<float> View::chamber() const
{
    // In a low window the bottom can rise above 88, so the top gives way to it. At a height of 100
    // both are 59, and the space is empty rather than negative.
    const float bottom = 0.59f * area.getHeight(), top = std::min(88.0f, bottom);
    const Rectangle<float> space =
        inset({ 26.0f, top, std::max(0.71f * area.getWidth() - 52.0f, 0.0f), bottom - top }, 0.0f, 5.0f);
    // The smaller of the two factors lets the whole chamber fit, and using it for width and height
    // keeps distances true in both directions.
    const float scale = std::min(space.getWidth() / widest, space.getHeight() / height);
    return Rectangle<float>(widest * scale, height * scale).withCentre(space.getCentre());
}

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, chamber().getCentre(),
              { .title = "Gas Kinetics", .accent = amber, .subject = "THERMODYNAMICS",
                .hint = "Drag the piston  /  MIDI plays compression pulses",
                .inner = 0xff263136, .outer = 0xff0d141a, .edge = cyan.withAlpha(0.23f) });
    drawBadge(g, area, "2D HARD DISCS", pale);
    drawReading(g, area, "P A = N kT", cyan);
    drawNote(g, area, "Model units", pale, false);
    // The title and badges above are drawn even when there is no room for the rest. paint() makes
    // the same test, so no molecules appear without their box.
    if (chamber().isEmpty() || histogram().isEmpty())
        return;

    drawBox(g, chamber().expanded(7.0f), 7.0f, Colour(0xff111c23), pale.withAlpha(0.13f));
    drawBox(g, meters(), 8.0f, Colour(0xff121b24), cyan.withAlpha(0.16f));
    drawBox(g, histogram(), 6.0f, Colour(0xff111b24));
    g.setColour(cyan.withAlpha(0.11f));
    // Fifteen lines bound fourteen equal parts. The short second stroke begins where the
    // surrounding box ends, 7 pixels below the chamber, and serves as a scale.
    for (int line = 0; line <= 14; ++line)
    {
        const float x = chamber().getX() + (float) line * chamber().getWidth() / 14.0f;
        verticalLine(g, x, chamber().getY(), chamber().getBottom());
        verticalLine(g, x, chamber().getBottom() + 7.0f, chamber().getBottom() + 12.0f);
    }
    caption(g, "MEASUREMENTS", inset(meters(), 10.0f, 10.0f).removeFromTop(20.0f), cyan, 10.5f, true);
    const Rectangle<float> names = histogram().translated(0.0f, -20.0f).withHeight(19.0f);
    caption(g, "MOLECULAR SPEEDS", names, cyan, 10.5f, true);
    caption(g, "Thermal equilibrium", names, amber, 10.5f, false, Justification::centredRight);
}

void View::paint(Graphics& g) const
{
    if (chamber().isEmpty() || histogram().isEmpty())
        return;
    // Chamber and piston come first, so molecules touching the piston are drawn over it, and the
    // flashes lie above them.
    drawChamber(g);
    drawPiston(g);
    drawMolecules(g);
    eachFlash(Room::card.events, 320.0, [&](const Flash& flash, float age)
    {
        g.setColour((flash.contact == Contact::gasThermal ? amber : cyan).withAlpha(0.66f * (1.0f - age)));
        // Flash positions are centred on the chamber and span 8 by 5, unlike those of the
        // molecules. They are turned into shares of the chamber: x = 2 gives 0.75, and y = 0 gives
        // the middle.
        const Point place = chamber().getRelativePoint(flash.position.x / 8.0f + 0.5f, flash.position.y / 5.0f + 0.5f);
        ring(g, place, 6.0f + 15.0f * age, 1.1f);
    });
    drawReadings(g);
    drawSpeeds(g);
}

void View::drawChamber(Graphics& g) const
{
    // The gas ends at the piston, so fill, lines and frame shrink with it while the chamber keeps
    // its full width.
    const Rectangle<float> gas = chamber().withRight(pistonX());
    g.setGradientFill({ cyan.withAlpha(0.15f), gas.getBottomLeft(), cyan.withAlpha(0.035f), gas.getTopRight(), false });
    g.fillRect(gas);
    g.setColour(cyan.withAlpha(0.12f));
    for (int line = 1; line <= 5; ++line)
        horizontalLine(g, onScreen({ 0.0f, 0.5f * (float) line }).y, gas.getX(), gas.getRight());
    g.setColour(cyan.withAlpha(0.61f));
    g.drawRect(gas, 1.15f);

    const bool isWarm = picture.settings.bath;
    g.setColour(amber.withAlpha(isWarm ? 0.96f : 0.24f));
    // The bottom side is redrawn over the frame because it is the wall that exchanges heat. It
    // turns thick and bright when the bath is on.
    g.drawLine({ gas.getBottomLeft(), gas.getBottomRight() }, isWarm ? 3.5f : 1.25f);
    const Rectangle<float> names = chamber().withY(chamber().getBottom() + 17.0f).withHeight(16.0f);
    caption(g, isWarm ? "THERMAL WALL ON" : "INSULATED WALLS", names, isWarm ? amber : pale, 10.0f, true);
    caption(g, "PISTON  " + fixed(picture.state.piston, 2), names, cyan, 10.5f, true, Justification::centredRight);
}

// With a line where it is going.
void View::drawPiston(Graphics& g) const
{
    const auto& [settings, state] = picture;
    const Rectangle<float> space = chamber();
    // While a pulse runs, the piston follows the target of the pulse and the fader does not count,
    // so the line has to show that one.
    const float target = onScreen({ state.pulseTime > 0.0f ? state.pulseTarget : settings.width, 0.0f }).x;
    g.setColour(cyan.withAlpha(0.43f));
    g.drawLine(target, space.getY() - 8.0f, target, space.getBottom() + 10.0f, 1.0f);

    const Rectangle<float> piston(pistonX() - 4.0f, space.getY() - 3.0f, 8.0f, space.getHeight() + 6.0f);
    g.setGradientFill({ cyan, piston.getTopLeft(), Colour(0xff31596c), piston.getBottomRight(), false });
    g.fillRoundedRectangle(piston, 4.0f);
    drawBox(g, Rectangle<float>(10.0f, 26.0f).withCentre(piston.getCentre()), 4.0f, ivory.withAlpha(0.65f));
}

void View::drawMolecules(Graphics& g) const
{
    // In a small window the discs keep a radius of at least 2.4 pixels to stay visible, and may
    // then look larger than their true scale.
    const float size = std::max(2.4f, radius * unit());
    const auto colourOf = [](const Molecule& molecule) { return molecule.species == 0 ? cyan : amber; };
    {
        // The clip ends with this block, so the discs drawn afterwards are not cut off at the
        // walls.
        const Graphics::ScopedSaveState clip(g);           // in a hot gas the lines are longer than the chamber
        g.reduceClipRegion(chamber().withRight(pistonX()).toNearestInt());
        for (const Molecule& molecule : picture.state.gas())
        {
            g.setColour(colourOf(molecule).withAlpha(0.35f));
            // The tail shows the way covered in the last 0.027 units of time at the present
            // velocity. A speed of 10 makes it 0.27 units long.
            g.drawLine({ onScreen(molecule.position - molecule.velocity * 0.027f), onScreen(molecule.position) }, 1.3f);
        }
    }
    // A second pass puts the discs above the tails of their neighbours too, not just above their
    // own.
    for (const Molecule& molecule : picture.state.gas())
    {
        const Colour colour = colourOf(molecule);
        const Point place = onScreen(molecule.position);
        g.setColour(colour.withAlpha(0.1f));
        disc(g, place, 1.8f * size);
        // Faster molecules turn paler, up to a mix of 0.35, which is reached at a speed of about
        // 4.1.
        g.setColour(colour.interpolatedWith(ivory, std::min(0.085f * length(molecule.velocity), 0.35f)));
        disc(g, place, size);
    }
}

void View::drawReadings(Graphics& g) const
{
    const State& state = picture.state;
    const Readout readings[] = {
        { "Thermal energy kT", upToTwoDecimals(temperature(state)), amber },
        { "Piston pressure", upToTwoDecimals(state.pressure), cyan },
        { "Ideal pressure", upToTwoDecimals(idealPressure(state)), ivory },
        { "Piston work", upToTwoDecimals(state.work), cyan },
        { "Heat from wall", upToTwoDecimals(state.heat), amber },
    };
    // The trimmed 20 pixels hold the heading that paintStill() has put there.
    drawMeters(g, inset(meters(), 10.0f, 10.0f).withTrimmedTop(20.0f), readings, cyan.withAlpha(0.1f));
}

void View::drawSpeeds(Graphics& g) const
{
    constexpr int points = 81;
    // Counted afresh at each paint, so the scale of the axis can change from one picture to the
    // next. Bars, curve and the number at the right end share this one object and stay in step.
    const Speeds speeds(picture.state);
    const Rectangle<float> face = histogram();
    std::array<double, points> curve;
    for (int i = 0; i < points; ++i)
        curve[(std::size_t) i] = speeds.expected(speeds.fastest * i / (points - 1));
    // The tallest bar or curve point sets the scale. The lower bound of 1 keeps levelOf() from
    // dividing by zero when there is nothing to count.
    const double highest = std::max({ 1.0, (double) std::ranges::max(speeds.counts), std::ranges::max(curve) });
    // The highest value fills 91 percent of the face and leaves some air above it. Half of that
    // value reaches 45.5 percent.
    const auto levelOf = [&](double count)
    { return face.getBottom() - (float) (0.91 * count / highest) * face.getHeight(); };

    const float pitch = face.getWidth() / bins;
    g.setColour(cyan.withAlpha(0.56f));
    // Empty bins are skipped, as they would have no height. Two pixels taken from either side
    // leave a gap of four between neighbours.
    for (int bin = 0; bin < bins; ++bin)
        if (const int count = speeds.counts[(std::size_t) bin]; count > 0)
            g.fillRoundedRectangle(Rectangle<float>(face.getX() + (float) bin * pitch, levelOf(count), pitch,
                                                    face.getBottom() - levelOf(count)).reduced(2.0f, 0.0f), 2.0f);
    Path path;
    for (int i = 0; i < points; ++i)
    {
        // The last index is points - 1, so the curve ends exactly at the right edge, at the speed
        // written below it.
        const Point point(face.getX() + face.getWidth() * (float) i / (points - 1), levelOf(curve[(std::size_t) i]));
        i == 0 ? path.startNewSubPath(point) : path.lineTo(point);
    }
    luminousPath(g, path, amber);

    const Rectangle<float> scale = face.withY(face.getBottom() + 2.0f).withHeight(17.0f);
    caption(g, "0", scale, pale, 10.5f, false);
    caption(g, fixed(speeds.fastest, 1), scale, pale, 10.5f, false, Justification::centredRight);
}

// ---- The mouse

// One takes the piston where it is, not where it is going.
std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Rectangle<float> space = chamber();
    // The distance between mouse and piston at the press is kept for the whole drag. Without it
    // the piston target would jump to the mouse when it is grabbed off centre.
    const float offset = event.position.x - pistonX();
    // The piston can be taken 14 pixels to either side and 8 beyond its ends. An empty chamber is
    // refused here, which also keeps the scale below from being zero.
    if (!event.mods.isLeftButtonDown() || space.isEmpty() || std::abs(offset) > 14.0f
        || std::abs(event.position.y - space.getCentreY()) > 0.5f * space.getHeight() + 8.0f)
        return {};
    // Left edge and scale are copied at the press, so the drag keeps the geometry it began with.
    // At the press itself the value equals the present position of the piston. No y is named, so
    // the second number stays 0.
    return Grip { .x = "gasWidth",
                  .valueAt = [offset, left = space.getX(), scale = unit()](Point point) -> std::optional<Vec>
                  { return Vec { (point.x - offset - left) / scale, 0.0f }; } };
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::gas
