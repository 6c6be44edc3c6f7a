// The sample with each of its nuclei, the detector on its rail, and how the three kinds become more and fewer.
#include "rooms/RadioactiveDecay.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::decay
{
namespace
{
using namespace hues;

// ---- Controls

constexpr RoomTab tabs[] = {
    { "Sample", "Adjust the isotope populations, simulated clock and experimental random seed." },
    { "Detector", "Adjust the detector geometry, shield and time between counts." },
};

// Each row is found by its id: the layout below places it by that id, and the press on the
// detector writes "decayDistance" directly, so renaming a control means changing those places too.
constexpr ControlRow controls[] = {
    choice("decayChain", "Isotope chain")
        .help("Load one of three measured decay chains. The last listed isotope is treated as terminal at this "
              "timescale."),
    fader("decayHalfLife", "Parent t½ (s)")
        .help("Set the time-compressed parent half-life in lab seconds. The daughter uses the evaluated ratio."),
    fader("decaySample", "Initial nuclei")
        .help("Number of parent nuclei introduced at Reset motion or when switching isotope chains."),
    fader("decayAddition", "Load size")
        .help("Number of parents introduced by Load parents or clicking the sample plate."),
    fader("decaySeed", "Sample seed")
        .help("Reset motion repeats the experiment for the same seed and settings. Pick another seed for a "
              "different decay sequence."),
    button("decayLoad", "Load parents").gesture(loadParents)
        .help("Add a new batch of parent nuclei. MIDI note velocity scales the batch size."),
    button("decayClear", "Clear product").gesture(clearProducts)
        .help("Remove the terminal population. MIDI C3 (note 48) does the same."),
    toggle("decayStretch", "Stretch fast daughters")
        .help("Use a minimum daughter half-life of 9% of the parent's. For example this makes the short Cs-137 "
              "daughter stage visible."),

    choice("decayMaterial", "Shield material")
        .help("A flat metal sheet attenuates the selected gamma line. Choose Clear path to remove it."),
    choice("decayCounter", "Detector recovery")
        .help("An extending detector starts its busy time over after every interaction. A non-extending detector "
              "recovers on schedule."),
    fader("decayDistance", "Distance (cm)")
        .help("Distance from the sealed point source to the face of the disk detector. Drag the detector to move it."),
    fader("decayAperture", "Radius (cm)")
        .help("Set the detector's active disk radius. A larger disk covers a larger solid angle."),
    fader("decayThickness", "Shield (mm)")
        .help("Thickness normal to the shield. Oblique rays travel farther in the metal."),
    fader("decayEfficiency", "Efficiency")
        .help("Probability that a photon reaching the active area creates a detector interaction."),
    fader("decayDeadTime", "Dead time (ms)")
        .help("Busy time of the simplified counter in accelerated lab milliseconds."),
};
// The leading number is the height of the row, and a row with an empty list of controls is a gap.
// The index in onTab counts through tabs, so reordering the tabs means renumbering the rows.
constexpr LayoutRow rows[] = {
    { 45, { "decayChain" }, onTab<0> },                       { 7, {}, onTab<0> },
    { 36, { "decayHalfLife", "decaySample" }, onTab<0> },
    { 36, { "decayAddition", "decaySeed" }, onTab<0> },       { 4, {}, onTab<0> },
    { 27, { "decayLoad", "decayClear" }, onTab<0> },          { 6, {}, onTab<0> },
    { 27, { "decayStretch" }, onTab<0> },

    { 45, { "decayMaterial" }, onTab<1> },                    { 7, {}, onTab<1> },
    { 45, { "decayCounter" }, onTab<1> },                     { 7, {}, onTab<1> },
    { 36, { "decayDistance", "decayAperture" }, onTab<1> },
    { 36, { "decayThickness", "decayEfficiency" }, onTab<1> },
    { 36, { "decayDeadTime" }, onTab<1> },                    { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour parentHue { 0xff7ce5dc }, daughterHue { 0xffffb286 }, productHue { 0xff9a9fba };
// Lost photons get their own hue, shared by their rays and by the shielded and busy readout.
const Colour gammaHue { 0xfff0dc9a }, lostHue { 0xffd591cd };
// This is the width of the time axis, and it also sizes the history, which holds 60 moments for
// each shown second, 1080 in total.
constexpr double shownSeconds = 18.0;
// Distances lie on the rail logarithmically, so both ends must be above zero and differ.
// detector() and press() both use them and must stay each other's inverse.
constexpr float nearest = 0.8f, farthest = 32.0f;      // cm, the ends of the rail

// One sample of the curves: the actual whole numbers of nuclei beside the fractional numbers that
// theory expects at the same time.
struct Moment
{
    // In seconds of the lab clock, which can jump back at a reset; update() then empties the
    // history.
    double time;
    Population<std::int32_t> nuclei;
    Population<double> expected;
    bool isMarked;                 // its expected numbers are drawn as points
};

// Ties a name and a colour to the member that holds the count, so that one loop can draw the
// legend and the curve of a kind without a case for each.
struct Kind
{
    const char* name;
    Colour colour;
    // Pointers to members, not values: they are applied to the present state for the legend and to
    // the stored moments for the curve.
    std::int32_t Population<std::int32_t>::* count;
    double Population<double>::* expected;
};

// Positions are computed afresh from the area and the present settings, so the drawing and the hit
// tests in press() agree without stored coordinates.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    // paintStill() writes the names of the chain, so its index is what the still picture depends
    // on. Another setting read there would have to enter this value as well.
    float stillDependsOn() const override { return (float) picture.settings.bench.chain; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Click the sample cabinet to load parent nuclei, right-click it to clear products, and drag the "
               "detector across its rail.";
    }

private:
    // The index is used unchecked, so the settings must hold a valid place in chains.
    const Chain& chain() const { return chains[picture.settings.bench.chain]; }
    // Built anew on each call because the names change with the chain. The order of parent,
    // daughter and product is the same as that of the indices from kindAt().
    std::array<Kind, 3> kinds() const
    {
        using Nuclei = Population<std::int32_t>;
        using Expected = Population<double>;
        return { { { chain().parent, parentHue, &Nuclei::parents, &Expected::parents },
                   { chain().daughter, daughterHue, &Nuclei::daughters, &Expected::daughters },
                   { chain().product, productHue, &Nuclei::products, &Expected::products } } };
    }

    Sections sections() const { return sectionsOf(area, { 0.245f, 145.0f, 207.0f }, 0.49f); }
    Rectangle<float> stage() const { return sections().stage; }
    // The height is held at zero when the stage is lower than 47 px, so the cabinet can become
    // empty but not negative.
    Rectangle<float> cabinet() const
    {
        return { stage().getX() + 11.0f, stage().getY() + 26.0f, 0.38f * stage().getWidth(),
                 std::max(stage().getHeight() - 47.0f, 0.0f) };
    }
    // The middle of the cabinet's right edge, where the beam and the rays begin.
    Point source() const { return { cabinet().getRight(), cabinet().getCentreY() }; }
    // A rectangle without height, used as a line from 55% to 95% of the stage's width. Its left
    // end and width give the horizontal scale for the detector.
    Rectangle<float> rail() const
    {
        const float width = stage().getWidth();
        return { stage().getX() + 0.55f * width, stage().getBottom() - 10.0f, 0.4f * width, 0.0f };
    }
    // The horizontal place is the logarithm of the distance: 0.8 cm gives share 0, 32 cm gives 1,
    // and 5.06 cm, their geometric mean, gives 0.5. The height comes from the cabinet instead of
    // the rail, which keeps the beam level.
    Point detector() const
    {
        const float share = std::log(picture.settings.bench.distance / nearest) / std::log(farthest / nearest);
        return { rail().getX() + share * rail().getWidth(), cabinet().getCentreY() };
    }
    // The offset keeps a small disk visible, so this is not to scale: a radius of 5 cm gives 28 +
    // 19 = 47 px.
    float opening() const { return 5.6f * picture.settings.bench.aperture + 19.0f; }       // px, of the detector
    // A fixed 47% of the way to the detector, so the plate moves along when the detector is
    // dragged.
    Point shield() const { return source() + (detector() - source()) * 0.47f; }
    Rectangle<float> plot() const;

    void drawBeam(Graphics&) const;
    std::size_t kindAt(int place) const;
    void drawNuclei(Graphics&) const;
    void drawShield(Graphics&) const;
    void drawDetector(Graphics&) const;
    void drawGammas(Graphics&) const;
    void drawPopulations(Graphics&) const;
    void drawCurve(Graphics&, const Kind&, double start, double highest) const;
    void drawNumbers(Graphics&) const;

    // It may hold moments older than the shown span, so the drawing methods skip those before the
    // start of the axis.
    History<Moment, (std::size_t) (60 * shownSeconds)> history;
    // Counts on when the history is cleared; it serves just to mark one moment in five.
    int moments = 0;               // so far
};

// The 49 px taken from the top leave room for the heading and for the legend, which ends 43 px
// down. Changing either means changing this as well.
Rectangle<float> View::plot() const
{
    Rectangle<float> face = inset(sections().plot, 15.0f, 0.0f);
    face.removeFromLeft(16.0f);
    face.removeFromTop(49.0f);
    face.removeFromBottom(25.0f);
    return face;
}

void View::update(const Picture& before, const Picture& now)
{
    const State& state = now.state;
    // A moment from before a restart would have a later time than the new ones and would bend the
    // curve backwards, so a new generation or a clock that went back empties the history.
    if (entered || state.generation != before.state.generation || state.time < before.state.time)
        history.clear();
    // A change in the numbers is stored at once, so that decays show as sharp steps; otherwise a
    // moment is added after 0.055 s. With steady numbers a point thus appears about every 0.275 s.
    // The test for an empty history must come first, as newest() needs an entry.
    if (history.isEmpty() || state.time >= history.newest().time + 0.055 || state.nuclei != history.newest().nuclei)
        history.add({ state.time, state.nuclei, state.expected, ++moments % 5 == 0 });
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    // This string must live until the headline is drawn, since the call gets just a pointer to its
    // bytes.
    const String names = String(chain().parent) + "  /  " + chain().daughter + "  /  " + chain().product;
    drawHeadline(g, area, area.getCentre(),
                 { "RADIOACTIVE DECAY", parentHue, names.toRawUTF8(),
                   "Click the sample to load parents  /  Right-click clears products  /  Drag the detector", 0xff24352f,
                   0xff11141e, parentHue.withAlpha(0.22f) });
    drawBox(g, stage(), 10.0f, Colour(0xff131922).withAlpha(0.82f));
    g.setColour(pale.withAlpha(0.38f));
    g.drawLine({ rail().getTopLeft(), rail().getTopRight() }, 0.9f);

    drawBox(g, sections().plot, 10.0f, Colour(0xff111822));
    const Rectangle<float> heading = inset(sections().plot, 12.0f, 7.0f).removeFromTop(17.0f);
    caption(g, "NUCLEI OVER TIME", heading, pale, 10.4f, true);
    caption(g, "Points = expected populations", heading, pale, 10.0f, false, Justification::centredRight);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    // Later parts cover earlier ones: the shield and the detector lie over the beam, and the rays
    // of the photons over both.
    drawBeam(g);
    drawNuclei(g);
    drawShield(g);
    drawDetector(g);
    drawGammas(g);
    drawPopulations(g);
    drawNumbers(g);
}

void View::drawBeam(Graphics& g) const
{
    const Point end = detector();
    Path cone;
    // The base of the triangle is the detector's face, so the cone widens with the disk radius and
    // shortens as the detector comes closer.
    cone.addTriangle(source(), end.translated(0.0f, -0.5f * opening()), end.translated(0.0f, 0.5f * opening()));
    g.setGradientFill({ gammaHue.withAlpha(0.19f), source(), gammaHue.withAlpha(0.03f), end, false });
    g.fillPath(cone);
    g.setColour(gammaHue.withAlpha(0.22f));
    g.strokePath(cone, juce::PathStrokeType(0.8f));
}

// The kinds are scattered over the places by a step that meets each of them once.
std::size_t View::kindAt(int place) const
{
    // The step is prime, so it meets each place once as long as capacity is not a multiple of 73.
    constexpr int scatter = 73;
    const auto& [parents, daughters, products] = picture.state.nuclei;
    // The rank is the place's position in a queue of parents, then daughters, then products. When
    // a parent decays, one boundary moves by one and a single dot changes colour, but a dot does
    // not stand for a particular nucleus.
    const int rank = scatter * place % capacity;
    std::size_t kind = 0;
    // Counts the boundaries that the rank has passed. With 10 parents, 5 daughters and 3 products
    // they are 10, 15 and 18, so rank 12 passes one and is a daughter, and rank 18 passes three
    // and is empty. The total must not exceed capacity, or the surplus goes undrawn.
    for (const int last : { parents, parents + daughters, parents + daughters + products })
        kind += rank >= last;
    return kind;                           // 3: an empty place
}

void View::drawNuclei(Graphics& g) const
{
    // The division drops a remainder, so capacity has to be a multiple of 24 for the last dots to
    // stay inside the grid.
    constexpr int columns = 24, lines = capacity / columns;
    const Rectangle<float> box = cabinet();
    drawBox(g, box, 8.0f, Colour(0xff1d292b), parentHue.withAlpha(0.37f));
    caption(g, "SOURCE SAMPLE", inset(box, 8.0f, 4.0f).removeFromTop(16.0f), parentHue, 9.5f, true);

    Rectangle<float> grid = inset(box, 10.0f, 7.0f);
    grid.removeFromTop(19.0f);
    // A dot takes 58% of its column: a grid 240 px wide has columns of 10 px and dots of 5.8 px.
    // The limits keep dots visible in a narrow cabinet and modest in a wide one.
    const float size = std::clamp(0.58f * grid.getWidth() / columns, 2.3f, 7.2f);
    std::array<Path, 4> dots;              // all of a kind at once, which is faster
    for (int i = 0; i < capacity; ++i)
    {
        const Point share(((float) (i % columns) + 0.5f) / columns, ((float) (i / columns) + 0.5f) / lines);
        const std::size_t kind = kindAt(i);
        const float width = kind < 3 ? size : 2.2f;
        dots[kind].addEllipse(Rectangle<float>(width, width).withCentre(grid.getRelativePoint(share.x, share.y)));
    }
    // Indexed by the result of kindAt(); the fourth entry is the faint colour of the empty places.
    const std::pair<Colour, float> colours[] = { { parentHue, 0.82f }, { daughterHue, 0.82f }, { productHue, 0.82f },
                                                 { productHue, 0.12f } };
    for (std::size_t kind = 0; kind < dots.size(); ++kind)
    {
        g.setColour(colours[kind].first.withAlpha(colours[kind].second));
        g.fillPath(dots[kind]);
    }
}

void View::drawShield(Graphics& g) const
{
    const Bench& bench = picture.settings.bench;
    // Either setting alone means there is no plate, so a metal of zero thickness is not drawn as
    // the minimum 7 px.
    if (bench.material == Material::none || bench.thickness <= 0.0f)
        return;
    const Colour colour(bench.material == Material::lead ? 0xffa994b5 : 0xff9ab1bb);
    // The width suggests the thickness without being to scale: 10 mm gives 9.7 px. The height
    // grows with the detector's opening, so the plate spans the whole beam where it crosses it.
    const float width = 0.27f * bench.thickness + 7.0f, height = 1.3f * opening() + 12.0f;
    const Rectangle<float> plate = Rectangle<float>(width, height).withCentre(shield());
    drawBox(g, plate, 2.9f, Gradient::vertical(colour.withAlpha(0.94f), Colour(0xff30313f), plate),
            colour.withAlpha(0.64f), 1.1f);
    // The names are looked up by the enumeration's value, so materials must be in the same order
    // as Material.
    label(g, materials[(int) bench.material], { plate.getCentreX(), plate.getY() - 12.0f }, colour, 10.0f, false);
}

void View::drawDetector(Graphics& g) const
{
    // This is the front of the disk, where the rays end; the housing reaches 3.5 px before it and
    // 15.5 px behind it.
    const Point face = detector();
    const float half = 0.5f * opening();
    g.setColour(pale.withAlpha(0.38f));
    g.drawLine(face.x, face.y + half, face.x, rail().getY(), 0.9f);
    light(g, { face.x, rail().getY() }, gammaHue, 3.0f);

    const Rectangle<float> body(face.x - 3.5f, face.y - half - 7.0f, 19.0f, 2.0f * half + 14.0f);
    drawBox(g, body, 6.0f, Gradient::vertical(Colour(0xffb4bba3), Colour(0xff444b4b), body),
            gammaHue.withAlpha(0.73f), 1.2f);
    g.setColour(gammaHue.withAlpha(0.73f));
    g.drawLine(face.x, face.y - half, face.x, face.y + half, 2.0f);
    const float nameX = std::min(body.getCentreX(), stage().getRight() - 33.0f);       // it stays within the stage
    label(g, "DETECTOR", { nameX, body.getY() - 13.0f }, gammaHue, 9.4f);
}

void View::drawGammas(Graphics& g) const
{
    eachFlash({ Contact::decayGamma, Contact::decayBusy }, 440.0, [&](const Flash& flash, float age)
    {
        // Two ways to be lost: in the shield, where the ray stops at the plate, or at a busy
        // detector, where it travels the full way but has the hue of a loss.
        const bool isLost = flash.contact == Contact::decayShield || flash.contact == Contact::decayBusy;
        // An emission is just a ring that spreads from the source; leaving here keeps it from
        // getting a ray as well.
        if (flash.contact == Contact::decayGamma)
        {
            g.setColour(gammaHue.withAlpha(0.68f * (1.0f - age)));
            return ring(g, source(), 3.0f + 12.0f * age, 1.2f);
        }
        // The difference of addresses is the flash's index, so the lambda must receive a reference
        // into flashes and not a copy.
        const auto serial = (int) (&flash - flashes->data());              // lets them arrive beside each other
        // The index is spread over −9 to 9 and scaled to at most 10.8 px either way: flashes 0, 1
        // and 2 end at −10.8, −2.4 and 6 px. As 7 and 19 share no factor, 19 successive flashes
        // get different offsets.
        const Point end = (flash.contact == Contact::decayShield ? shield() : detector())
                              .translated(0.0f, 1.2f * (float) (7 * serial % 19 - 9));
        g.setColour((isLost ? lostHue : gammaHue).withAlpha(0.72f * (1.0f - age)));
        g.drawLine({ source(), end }, 1.2f);
        ring(g, end, 3.0f + 13.0f * age, 1.1f);
    });
}

void View::drawPopulations(Graphics& g) const
{
    // The axis stands still from 0 to 18 s and then scrolls: at 25 s it starts at 7 s.
    const double start = std::max(picture.state.time, shownSeconds) - shownSeconds;
    // The floor of 32 keeps the scale from being zero, by which drawCurve() would divide, and
    // stops a handful of nuclei from filling the plot.
    double highest = std::max(32, picture.state.nuclei.total());
    for (std::size_t i = 0; i < history.size(); ++i)
        if (const auto& [time, nuclei, expected, isMarked] = history[i]; time >= start)
            highest = std::max({ highest, expected.parents, expected.daughters, expected.products });
    drawRulers(g, plot(), { start, start + shownSeconds, 1 }, { 0.0, highest, 0 });

    Rectangle<float> legend = inset(sections().plot, 12.0f, 26.0f).removeFromTop(17.0f);
    const float width = 0.29f * legend.getWidth();
    // Each name cuts its 29% off the legend's left, so the order of kinds() is the order on
    // screen. The curves get the same start and top as the rulers, without which they would not
    // match the axes.
    for (const Kind& kind : kinds())
    {
        const String text = String(kind.name) + "  " + String(picture.state.nuclei.*kind.count);
        caption(g, text, legend.removeFromLeft(width), kind.colour, 10.3f, true);
        drawCurve(g, kind, start, highest);
    }
}

// The line shows the actual counts and the points the expected ones, both on the scale that the
// caller has chosen for the three kinds together.
void View::drawCurve(Graphics& g, const Kind& kind, double start, double highest) const
{
    Trace curve;
    Path points;
    for (std::size_t i = 0; i < history.size(); ++i)
    {
        const auto& [time, nuclei, expected, isMarked] = history[i];
        if (time < start)
            continue;
        const auto x = (float) ((time - start) / shownSeconds);
        // Relative points count downwards from the top, hence the subtraction: 8 nuclei on a scale
        // of 32 lie at 0.75 of the height.
        const auto placeOf = [&](double count) { return plot().getRelativePoint(x, 1.0f - (float) (count / highest)); };
        curve.add(placeOf(nuclei.*kind.count));
        if (isMarked)
            points.addEllipse(Rectangle<float>(2.4f, 2.4f).withCentre(placeOf(expected.*kind.expected)));
    }
    // The points are filled after the line so that they remain visible where the two coincide.
    luminousPath(g, curve.path(), kind.colour);
    g.setColour(kind.colour.withAlpha(0.55f));
    g.fillPath(points);
}

void View::drawNumbers(Graphics& g) const
{
    // The names bind by position, so they must follow the order of the fields in Picture.
    const auto& [settings, model, state] = picture;
    const double halfLife = model.daughterHalfLife;
    const auto pair = [](std::int64_t a, std::int64_t b) { return String(a) + "  /  " + String(b); };
    // A daughter half-life below a millisecond would round to almost nothing with three decimals,
    // so it is given in microseconds: 0.0002 s reads 200.000 us. The detection is a fraction and
    // is multiplied by 100 for its percentage.
    const Readout readouts[] = {
        { "GAMMA LINE", fixed(chain().gammaEnergy, 2) + " keV", gammaHue },
        { "LAB DAUGHTER HALF-LIFE", halfLife < 0.001 ? fixed(1.0e6 * halfLife, 3) + " us" : fixed(halfLife, 3) + " s",
          daughterHue },
        { "EST. DETECTION", fixed(100.0 * model.detection, 2) + "%", parentHue },
        { "DETECTOR DISTANCE", fixed(settings.bench.distance, 2) + " cm", ivory },
        { "GAMMAS / COUNTS", pair(state.gammas, state.counts), gammaHue },
        { "SHIELDED / BUSY", pair(state.shieldHits, state.deadLosses), lostHue },
        { "LAB CLOCK", fixed(state.time, 2) + " s", pale },
    };
    drawReadouts(g, sections().readouts, 40.0f, readouts);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    // The handle has a fixed size, so a small detector is as easy to catch as a large one. It is
    // tested before the cabinet and wins a left click where they overlap.
    const Rectangle<float> handle = Rectangle<float>(46.0f, 132.0f).withCentre(detector());
    if (event.mods.isLeftButtonDown() && handle.contains(event.position))
        return Grip { .x = "decayDistance",
                      .valueAt = [rail = rail()](Point mouse)
                      {
                          // The lower limit of 1 px avoids a division by zero when the stage has
                          // no width.
                          const float share = (mouse.x - rail.getX()) / std::max(rail.getWidth(), 1.0f);
                          // The inverse of the logarithm in detector(): the middle of the rail
                          // gives 0.8 · √40 = 5.06 cm. The clamp holds the distance between the
                          // rail's ends when the mouse runs past them.
                          return Vec { nearest * std::pow(farthest / nearest, std::clamp(share, 0.0f, 1.0f)), 0.0f };
                      },
                      .jumps = true };
    // The sample is acted on at the press itself, and no grip is returned, so moving the mouse
    // afterwards does not load more.
    if (cabinet().contains(event.position))
        post(event.mods.isRightButtonDown() ? clearProducts : loadParents);
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    // Static, because the caller gets a reference that must stay valid after the return.
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>, .tabs = tabs };
    return page;
}
} // namespace kelmo::decay
