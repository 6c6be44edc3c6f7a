// The trap from its end with its ions, the chart that tells which field holds them, and a card for each.
#include "rooms/PaulTrap.h"

#include "common/Turn.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>
#include <numbers>

namespace kelmo::paul
{
namespace
{
using namespace hues;

// ---- Controls

constexpr RoomTab tabs[] = {
    { "Field", "Tune the quadrupole and display the RF samples." },
    { "Ions", "Set the three masses, selected ion and detector positions." },
    { "Cues", "Choose the seven sound events independently." },
};

constexpr const char* massHelp =
    "Set the ion's mass in atomic mass units. Each ion carries the same positive elementary charge.";

// The ids are repeated in the rows below, and some in the grips of View::press(), so a changed id
// has to be changed there as well.
constexpr ControlRow controls[] = {
    fader("paulDrive", "RF peak (V)")
        .help("Set the alternating quadrupole voltage. The three Mathieu q values scale directly with this amplitude."),
    fader("paulBias", "DC bias (V)")
        .help("Set the constant quadrupole bias, which focuses one radial axis while defocusing the other."),
    fader("paulFrequency", "RF source (MHz)")
        .help("Set the physical driving frequency. Increasing it reduces both Mathieu coefficients in proportion to the "
              "inverse square."),
    fader("paulRadius", "Radius (mm)")
        .help("Set the characteristic size of the field and the normalized detection aperture."),
    fader("paulRate", "Played cycles/s")
        .help("Slow down or speed up the observed RF cycles and their notes without changing the physical frequency."),
    fader("paulKick", "Launch velocity")
        .help("Scale the starting velocity. Drag farther in the chamber to increase it, or use MIDI velocity."),
    toggle("paulStrobe", "Show RF samples")
        .help("Show a ring for each ion position sampled at the same phase of the RF drive, alongside the continuous "
              "trajectory."),

    fader("paulMassA", "Mass A (u)").help(massHelp),
    fader("paulMassB", "Mass B (u)").help(massHelp),
    fader("paulMassC", "Mass C (u)").help(massHelp),
    fader("paulGateX", "X gate / radius")
        .help("Move the vertical detector. Each ion crossing its X coordinate can play a separate note."),
    fader("paulGateY", "Y gate / radius")
        .help("Move the horizontal detector. Each ion crossing its Y coordinate can play a separate note."),
    choice("paulSpecies", "Selected ion")
        .help("Choose the mass launched by the mouse. Consecutive MIDI keys address A, B and C and repeat."),

    button("paulLaunch", "Launch ion").gesture(mainGesture)
        .help("Re-launch the selected ion from its reference starting position."),
    button("paulLaunchAll", "Launch all").gesture(launchAll)
        .help("Re-launch the three masses together in the current electric field."),
};
// Tabs count from 0 in the order of the table above. The launch buttons belong to no single tab:
// they stay on the first two and make room for the event switches on the third.
constexpr LayoutRow rows[] = {
    { 36, { "paulDrive", "paulBias" }, onTab<0> },
    { 36, { "paulFrequency", "paulRadius" }, onTab<0> },
    { 36, { "paulRate", "paulKick" }, onTab<0> },                 { 5, {}, onTab<0> },
    { 27, { "paulStrobe" }, onTab<0> },                           { 6, {}, onTab<0> },

    { 36, { "paulMassA", "paulMassB" }, onTab<1> },
    { 36, { "paulMassC" }, onTab<1> },
    { 36, { "paulGateX", "paulGateY" }, onTab<1> },
    { 45, { "paulSpecies" }, onTab<1> },                          { 7, {}, onTab<1> },

    { 27, { "paulLaunch", "paulLaunchAll" }, notOnTab<2> },
    eventSwitches(Room::card.events, onTab<2>),
};

// ---- The picture

const Colour plate { 0xff101823 }, well { 0xff0a121e }, line { 0xff324259 }, salmon { 0xfff5a196 };
constexpr const char* letters[] = { "A", "B", "C" };
// These limits place everything in the chart and also turn a mouse position back into q and a, so
// drawing and dragging stay in step. The first stable domain fits within them: it ends near q =
// 0.908 and peaks near a = 0.237.
constexpr double highestQ = 1.12, highestA = 0.325;            // of the chart

struct Chart
{
    Rectangle<float> face;

    // A q of 0.56 lies in the middle of the width, and an a of 0.1625 a quarter of the height
    // above the centre line. The minus is there because y grows downwards on the screen.
    Point at(double q, double a) const
    {
        return { face.getX() + (float) (q / highestQ) * face.getWidth(),
                 face.getCentreY() - (float) (a / highestA) * face.getHeight() / 2.0f };
    }
};

// Shows the trap and takes the mouse. update() collects trails and samples from successive
// pictures, paintStill() draws what depends on the area alone, and paint() draws what follows the
// settings and the ions. The functions for places derive everything from the area anew, so that
// the drawing and press() agree on where a thing is.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag in the chamber to aim the selected ion. Drag either detector tab, or set RF and DC by dragging in the "
               "Mathieu chart.";
    }

private:
    // Compared as a whole in update(), so an ion that is lost without moving still adds an entry.
    struct Place
    {
        Vec position;
        bool alive;
        bool operator==(const Place&) const = default;
    };
    // Lives from the press in the chamber to the end of the drag. The ion is noted at the start,
    // so a new selection during the drag does not change which one is launched.
    struct Throw                               // aperture radii
    {
        std::size_t ion;
        Vec from;
        Vec to;
    };

    const Settings& settings() const { return picture.settings; }
    const State& state() const { return picture.state; }
    std::size_t chosen() const { return (std::size_t) settings().species; }
    // A positive curvature pulls towards the centre along x and pushes away along y. At exactly 0
    // this is false, and the colours are those of a field that focuses y.
    bool focusesX() const { return picture.species[chosen()].curvature(state().step) > 0.0; }

    Rectangle<float> chamber() const
    {
        // The column takes 34 % of the width but stays between 164 and 286 px, and the 14 px gap
        // comes on top: 178 is 164 + 14. An area 800 wide has 752 of content, which gives a column
        // of 255.7 and a chamber of 482.3.
        const float share = 0.34f * content(area).getWidth();
        return fieldBeside(area, 61.0f, 33.0f, share < 164.0f ? 178.0f : std::min(share, 286.0f) + 14.0f);
    }
    Projection trap() const
    {
        // One unit is the radius of the aperture. Its diameter takes 81 % of the shorter side,
        // which leaves room for the electrodes: with 400 px the radius is 162, and the rods end
        // about 178.5 from the centre, within the 200.
        return { chamber().getCentre(), 0.405f * std::min(chamber().getWidth(), chamber().getHeight()) };
    }
    Rectangle<float> opening() const
    {
        return Rectangle<float>(2.0f * trap().scale, 2.0f * trap().scale).withCentre(trap().origin);
    }
    Point gateTab(bool isX) const              // where the detector's line meets the rim
    {
        // The negative root picks the upper rim for X and the left rim for Y. A gate at 0.6 has
        // its tab at -0.8. Gates must lie within -1 and 1, or the root has no value.
        const float gate = isX ? settings().gates.x : settings().gates.y, rim = -std::sqrt(1.0f - gate * gate);
        return isX ? trap().at(gate, rim) : trap().at(rim, gate);
    }
    Rectangle<float> panel() const             // with the chart and its title
    {
        return columnBeside(area, chamber(), 14.0f).withHeight(0.48f * chamber().getHeight());
    }
    Chart chart() const
    {
        // The margins hold the title above, the numbers of a on the left and those of q below. The
        // sizes are limited to 0 so that a small panel does not turn the chart inside out.
        const Rectangle<float> inner = panel().withTrimmedLeft(30.0f).withTrimmedTop(27.0f);
        return { inner.withSize(std::max(inner.getWidth() - 13.0f, 0.0f), std::max(inner.getHeight() - 21.0f, 0.0f)) };
    }

    void drawChart(Graphics&) const;
    void drawDomain(Graphics&) const;
    void drawField(Graphics&) const;
    void drawTraces(Graphics&, std::size_t ion) const;
    void drawElectrodes(Graphics&, bool isX) const;
    void drawIon(Graphics&, std::size_t) const;
    void drawThrow(Graphics&) const;
    void drawWorkingPoints(Graphics&) const;
    void drawIonCard(Graphics&, Rectangle<float>, std::size_t ion) const;

    // Indexed like the ions of the state, as are the samples.
    std::array<History<Place, 144>, 3> trails;
    std::array<History<Vec, 76>, 3> samples;   // where an ion was at the same moment of each cycle
    std::optional<Throw> aim;
};

void View::update(const Picture& before, const Picture& now)
{
    const State &old = before.state, &next = now.state;
    // Pairs compare the cycles first and then the step. From cycle 12, step 5 to cycle 13, step 0
    // is forwards, while a return to cycle 0 is backwards and means that the old trails no longer
    // belong to this run.
    const bool wentBack = std::pair(next.cycles, next.step) < std::pair(old.cycles, old.step);
    for (std::size_t i = 0; i < trails.size(); ++i)
    {
        const Ion& ion = next.ions[i];
        // Without clearing, a line would join the old path to the new starting place.
        if (entered || wentBack || ion.launches != old.ions[i].launches)
        {
            trails[i].clear();
            samples[i].clear();
        }
        // Only a changed place is added, so an ion at rest does not fill its trail with copies of
        // one point.
        if (const Place place { ion.position, ion.alive }; trails[i].isEmpty() || trails[i].newest() != place)
            trails[i].add(place);
        // One ring per cycle: the sample is taken when the count of cycles changes. An empty
        // history takes the present one at once, so the first ring need not wait for the next
        // cycle.
        if (ion.sampled && (samples[i].isEmpty() || next.cycles != old.cycles))
            samples[i].add(ion.sample);
    }
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    // The heading comes first because its panel fills the whole view and would cover the rest.
    drawHeadline(g, area, trap().origin,
                 { .title = "PAUL ION TRAP", .accent = teal,
                   .subject = "Three masses in one alternating electric field",
                   .inner = 0xff1c2b3e, .outer = 0xff10121e, .edge = teal.withAlpha(0.17f) });
    drawBadge(g, area, "RADIAL QUADRUPOLE", lavender);
    drawLowHint(g, area, "Aim an ion by dragging   /   Move X or Y gate tabs   /   Drag the chart to tune RF and DC");
    drawLowNote(g, area, "Rings sample the RF crest", lavender, false);

    drawBox(g, chamber(), 11.0f, plate, line);
    // Only the left of this strip is used here; paint() writes the state of the field at its
    // right.
    caption(g, "RADIAL MOTION", inset(chamber(), 11.0f, 5.0f).removeFromTop(16.0f), pale, 9.0f, true);
    const auto [centre, radius] = trap();
    // The gradient ends at the corner of the square around the aperture, 1.41 radii away, so the
    // rim is at about 71 % of the way to the dark colour.
    g.setGradientFill({ Colour(0xff153045), centre, well, centre.translated(radius, radius), true });
    disc(g, centre, radius);
    g.setColour(line.withAlpha(0.73f));
    for (const float share : { 0.25f, 0.5f, 0.75f })
        ring(g, centre, share * radius, 0.75f);
    horizontalLine(g, centre.y, centre.x - radius, centre.x + radius);
    verticalLine(g, centre.x, centre.y - radius, centre.y + radius);
    // The domain has to follow the chart, whose box would otherwise paint over it.
    drawChart(g);
    drawDomain(g);
}

void View::drawChart(Graphics& g) const
{
    drawBox(g, panel(), 10.0f, plate);
    caption(g, "MATHIEU STABILITY", inset(panel(), 10.0f, 5.0f).removeFromTop(16.0f), pale, 9.0f, true);
    const Chart map = chart();
    const Rectangle<float> face = map.face;
    drawBox(g, face, 4.0f, well);
    // Lines at q = 0, 0.2 and so on to 1.0; the chart itself goes on to 1.12.
    for (int i = 0; i <= 5; ++i)
    {
        const float x = map.at(0.2 * i, 0.0).x;
        // Set within the loop, because the caption after each line changes the colour.
        g.setColour(line.withAlpha(0.55f));
        verticalLine(g, x, face.getY(), face.getBottom());
        caption(g, String(0.2 * i, 1), { x - 12.5f, face.getBottom() + 3.0f, 25.0f, 12.0f }, pale, 8.0f, false,
                Justification::centred);
    }
    // Lines from a = -0.30 to 0.30, with the one at 0 brighter since it stands for a trap without
    // bias.
    for (int i = -2; i <= 2; ++i)
    {
        const float y = map.at(0.0, 0.15 * i).y;
        g.setColour(i == 0 ? line.brighter(0.3f) : line.withAlpha(0.52f));
        horizontalLine(g, y, face.getX(), face.getRight());
        caption(g, String(0.15 * i, 2), { face.getX() - 27.5f, y - 6.0f, 25.0f, 12.0f }, pale, 8.0f, false,
                Justification::centred);
    }
    caption(g, "a", { face.getX() - 21.5f, face.getY() - 9.0f, 11.0f, 12.0f }, lavender, 9.0f, true);
    caption(g, "q", { face.getRight() - 0.5f, face.getBottom() + 3.0f, 11.0f, 12.0f }, lavender, 9.0f, true);
}

// Within it both axes are stable.
void View::drawDomain(Graphics& g) const
{
    constexpr int pieces = 91;
    const auto qAt = [](int i) { return highestQ * i / pieces; };
    // The widths depend on constants only, so they are worked out once, at the first drawing, and
    // kept for all later ones.
    static const auto halfWidths = [&]
    {
        std::array<float, pieces + 1> widths;
        for (int i = 0; i <= pieces; ++i)
            widths[(std::size_t) i] = (float) firstDomainHalfWidth(qAt(i));
        return widths;
    }();

    const Chart map = chart();
    Path domain;
    // The outline starts at the origin, follows the upper edge to the right and comes back along
    // its mirror image below. The way back stops at 1, as closing the path leads to the origin
    // again.
    domain.startNewSubPath(map.at(0.0, 0.0));
    for (int i = 1; i <= pieces; ++i)
        domain.lineTo(map.at(qAt(i), halfWidths[(std::size_t) i]));
    for (int i = pieces; i > 0; --i)
        domain.lineTo(map.at(qAt(i), -halfWidths[(std::size_t) i]));
    domain.closeSubPath();
    g.setGradientFill({ teal.withAlpha(0.35f), map.at(0.65, 0.19), teal.withAlpha(0.08f), map.at(0.6, -0.21), false });
    g.fillPath(domain);
    g.setColour(teal.withAlpha(0.69f));
    g.strokePath(domain, juce::PathStrokeType(0.9f));
}

// ---- What moves

void View::paint(Graphics& g) const
{
    const double pull = picture.species[chosen()].curvature(state().step);
    // The small threshold keeps rounding errors near a zero of the field from being shown as
    // focusing.
    caption(g, std::abs(pull) < 1.0e-5 ? "FIELD NEUTRAL" : pull > 0.0 ? "X FOCUSING" : "Y FOCUSING",
            inset(chamber(), 11.0f, 5.0f).removeFromTop(16.0f), pull >= 0.0 ? teal : gold, 9.0f, true,
            Justification::centredRight);
    {
        // The clip lasts until the brace closes. The field lines, the gates and the traces reach
        // beyond the aperture and are cut at its rim, while the electrodes and ions after it must
        // not be.
        const Graphics::ScopedSaveState clip(g);
        Path aperture;
        aperture.addEllipse(opening());
        g.reduceClipRegion(aperture);
        drawField(g);
        for (std::size_t ion = 0; ion < trails.size(); ++ion)
            drawTraces(g, ion);
    }
    // Drawn after the clipped parts, so that the rim covers their cut ends.
    g.setColour(line.brighter(0.2f));
    g.drawEllipse(opening(), 1.25f);
    drawElectrodes(g, true);
    drawElectrodes(g, false);
    for (std::size_t ion = 0; ion < trails.size(); ++ion)
        drawIon(g, ion);
    drawThrow(g);

    const Rectangle<float> foot = inset(chamber(), 11.0f, 5.0f).removeFromBottom(15.0f);
    // The alternating part alone, without the bias. Step 0 is the crest: a drive of 100 V shows
    // 100.00 there, and -100.00 half a cycle later.
    const double voltage = settings().field.drive * std::cos(fullTurn * state().step / stepsPerCycle);
    caption(g, "RF " + fixed(voltage, 2) + " V  /  " + String(settings().field.radius, 3)
                   + " mm aperture", foot, pale, 9.0f, false);
    caption(g, String((juce::int64) state().cycles) + " cycles", foot, pale, 9.0f, true, Justification::centredRight);

    drawWorkingPoints(g);
    Rectangle<float> cards = panel().withTop(panel().getBottom() + 11.0f).withBottom(chamber().getBottom());
    // Three cards with two gaps of 4 px between them: 251 px give 81 for each.
    const float height = std::max((cards.getHeight() - 8.0f) / 3.0f, 0.0f);
    for (std::size_t ion = 0; ion < trails.size(); ++ion)
    {
        drawIonCard(g, cards.removeFromTop(height), ion);
        cards.removeFromTop(4.0f);
    }
}

// Lines of equal voltage, brighter with the field, and the two detectors.
void View::drawField(Graphics& g) const
{
    const Projection map = trap();
    // Follows the field that acts on the selected ion at this step, and stays at 0.26 once the
    // curvature passes about 1.37.
    const auto strength = (float) std::min(0.26, 0.19 * std::abs(picture.species[chosen()].curvature(state().step)));
    for (const bool isX : { true, false })
    {
        Path lines;
        for (const float level : { 0.19f, 0.46f, 0.74f })
            for (const float side : { -1.0f, 1.0f })
                for (int i = 0; i <= 40; ++i)
                {
                    // Each curve keeps away² - along² at its level, as the lines of equal voltage
                    // in a quadrupole do. Level 0.19 crosses the axis at about 0.44 radii. The 41
                    // points run from -0.88 to 0.88, and the sign of the side gives the opposite
                    // branch.
                    const float along = 0.044f * (float) i - 0.88f, away = side * std::sqrt(along * along + level);
                    const Point point = isX ? map.at(away, along) : map.at(along, away);
                    i == 0 ? lines.startNewSubPath(point) : lines.lineTo(point);
                }
        const bool focuses = isX == focusesX();
        // The share that does not depend on the strength keeps the lines faintly visible when the
        // field passes through zero. At full strength the focusing pair reaches about 0.28 and the
        // other 0.21.
        g.setColour((focuses ? teal : gold).withAlpha((focuses ? 0.95f : 0.66f) * strength + 0.035f));
        g.strokePath(lines, juce::PathStrokeType(1.0f));
    }
    g.setColour(teal.withAlpha(0.52f));
    // Given from top to bottom, and the other from left to right, since drawDashes() is quick only
    // in these directions. The clip shortens both to the aperture.
    drawDashes(g, map.at(settings().gates.x, -1.0f), map.at(settings().gates.x, 1.0f));
    g.setColour(lavender.withAlpha(0.51f));
    drawDashes(g, map.at(-1.0f, settings().gates.y), map.at(1.0f, settings().gates.y));
}

void View::drawTraces(Graphics& g, std::size_t ion) const
{
    const auto& trail = trails[ion];
    const float width = ion == chosen() ? 1.75f : 1.15f;
    for (std::size_t i = 1; i < trail.size(); ++i)
    {
        // No line leaves a place where the ion was already lost, but the one that leads to that
        // place is drawn.
        if (!trail[i - 1].alive)
            continue;
        // In a trail of 144 the opacity climbs from about 0.07 at the first line to 0.66 at the
        // last.
        g.setColour(trio[ion].withAlpha(0.6f * (float) i / (float) trail.size() + 0.065f));
        g.drawLine({ trap().at(trail[i - 1].position), trap().at(trail[i].position) }, width);
    }
    const auto& rings = samples[ion];
    // Without an alternating voltage there is no phase to sample at, so the rings are left out
    // even when they are switched on.
    for (std::size_t i = 0; i < rings.size() && settings().strobe && settings().field.drive > 0.0; ++i)
    {
        g.setColour(trio[ion].withAlpha(0.58f * (float) (i + 1) / (float) rings.size() + 0.23f));
        ring(g, trap().at(rings[i]), 2.6f, 0.85f);
    }
}

// The pair of an axis, and the tab of its detector.
void View::drawElectrodes(Graphics& g, bool isX) const
{
    const Colour colour = isX == focusesX() ? teal : gold;
    // Just outside the aperture, whose radius is 1. The rods of the x axis stand upright and those
    // of the y axis lie flat.
    for (const float side : { -1.065f, 1.065f })
    {
        const Point centre = isX ? trap().at(side, 0.0f) : trap().at(0.0f, side);
        const Rectangle<float> rod = Rectangle<float>(isX ? 12.0f : 37.0f, isX ? 37.0f : 12.0f).withCentre(centre);
        g.setGradientFill({ colour.withAlpha(0.54f), rod.getTopLeft(), line, rod.getBottomRight(), false });
        g.fillRoundedRectangle(rod, 5.0f);
        g.setColour(colour.withAlpha(0.52f));
        g.drawRoundedRectangle(rod, 5.0f, 0.9f);
    }
    // Drawn after the rods, so the tab stays readable where a gate near 0 brings it close to one
    // of them.
    const Rectangle<float> tab = Rectangle<float>(17.0f, 14.0f).withCentre(gateTab(isX));
    drawBox(g, tab, 3.0f, well);
    caption(g, isX ? "X" : "Y", tab, isX ? teal : lavender, 9.0f, true, Justification::centred);
}

void View::drawIon(Graphics& g, std::size_t index) const
{
    const Ion& ion = state().ions[index];
    const Point place = trap().at(ion.position);
    // A lost ion leaves a cross at its last place and no ring, even when it is selected. The two
    // slopes give the two strokes.
    if (!ion.alive)
    {
        g.setColour(trio[index].withAlpha(0.67f));
        for (const float slope : { 4.0f, -4.0f })
            g.drawLine({ place - Point(4.0f, slope), place + Point(4.0f, slope) }, 1.25f);
        return;
    }
    g.setColour(trio[index].withAlpha(0.58f));
    if (index == chosen())
        ring(g, place, 10.0f, 0.7f);
    light(g, place, trio[index], 4.8f);
}

void View::drawThrow(Graphics& g) const
{
    // There is an arrow only while a drag in the chamber is under way.
    if (!aim)
        return;
    g.setColour(trio[aim->ion]);
    g.drawArrow({ trap().at(aim->from), trap().at(aim->to) }, 1.35f, 8.0f, 10.0f);
    ring(g, trap().at(aim->from), 5.0f, 1.0f);
}

// All voltages together move an ion's point along its line from the corner.
void View::drawWorkingPoints(Graphics& g) const
{
    const auto pointOf = [map = chart()](const Species& species)
    {
        // Points beyond the chart are held at its edge, where the mark further down shows that the
        // true values lie outside.
        return map.at(std::clamp(species.q, 0.0, highestQ), std::clamp(species.a, -highestA, highestA));
    };
    g.setColour(pale.withAlpha(0.36f));
    // The ratio of a to q is twice that of bias to drive, whatever the mass, so every ion whose
    // point is not held at the edge lies on this line.
    g.drawLine({ chart().at(0.0, 0.0), pointOf(picture.species[chosen()]) }, 1.0f);
    for (std::size_t ion = 0; ion < trails.size(); ++ion)
    {
        const Species& species = picture.species[ion];
        const Point point = pointOf(species);
        light(g, point, trio[ion], ion == chosen() ? 4.3f : 3.0f);
        if (species.q > highestQ || std::abs(species.a) > highestA)
            caption(g, ">", { point.x - 11.0f, point.y - 13.0f, 10.0f, 12.0f }, trio[ion], 10.0f, true);
    }
}

void View::drawIonCard(Graphics& g, Rectangle<float> card, std::size_t index) const
{
    const Species& species = picture.species[index];
    // Two separate facts: whether the field can hold this mass at all, and whether the ion is
    // still in the aperture. An unstable ion takes time to leave, and a stable one can swing out
    // if it is thrown hard enough.
    const bool isConfined = species.isConfined(), isInside = state().ions[index].alive;
    // An ion swings at beta / 2 times the drive frequency, which is set in MHz. With 2 MHz this is
    // 1000, so a beta of 0.3 reads 300 kHz.
    const double kilohertz = 500.0 * settings().field.frequency;       // of a beta of 1
    drawBox(g, card, 8.0f, plate, trio[index].withAlpha(index == chosen() ? 0.64f : 0.19f));

    Rectangle<float> lines = inset(card, 10.0f, 4.0f);
    // The second line takes half of what the first leaves, so the three get 34, 33 and 33 % of the
    // height.
    const Rectangle<float> first = lines.removeFromTop(0.34f * lines.getHeight());
    const Rectangle<float> second = lines.removeFromTop(0.5f * lines.getHeight());
    caption(g, String(letters[index]) + "   " + String(settings().field.masses[index], 1) + " u", first, trio[index], 12.0f,
            true);
    caption(g, isInside ? "IN APERTURE" : "ESCAPED", first, isInside ? pale : salmon, 8.0f, true,
            Justification::centredRight);
    caption(g, "a " + fixed(species.a, 3) + "    q " + String(species.q, 3), second, pale, 10.0f, false);
    caption(g, isConfined ? "CONFINED" : "UNSTABLE", second, isConfined ? teal : salmon, 8.0f, true,
            Justification::centredRight);
    // Mathieu's equation counts time so that one cycle of the drive lasts pi. The faster of the
    // two axes decides: a growth of 0.1 multiplies the swing by about 1.37 in each cycle.
    const double growth = std::exp(std::numbers::pi * std::max(species.x.growth, species.y.growth));
    caption(g, isConfined ? "Floquet X/Y   " + String(kilohertz * species.x.beta, 1) + " / "
                                + String(kilohertz * species.y.beta, 1) + " kHz"
                          : "Growth / RF cycle   " + String(growth, 2) + "x",
            lines, pale, 9.5f, false);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Point mouse = event.position;
    const Projection map = trap();
    // An empty chamber has a scale of 0, and every conversion below would divide by it.
    if (!event.mods.isLeftButtonDown() || chamber().isEmpty())
        return {};
    // The tabs are tested before the aperture because they sit on its rim, and a press on their
    // inner half would otherwise aim an ion. The reach of 13 px is more than the tab itself, to
    // make it easier to catch.
    if (mouse.getDistanceFrom(gateTab(true)) <= 13.0f)
        return Grip { .x = "paulGateX", .valueAt = [map](Point now) { return map.toWorld(now); } };
    // This grip has only one parameter, which takes its value from x, so the vertical position is
    // handed over there.
    if (mouse.getDistanceFrom(gateTab(false)) <= 13.0f)
        return Grip { .x = "paulGateY", .valueAt = [map](Point now) { return Vec { map.toWorld(now).y, 0.0f }; } };
    if (const Rectangle<float> face = chart().face; face.contains(mouse))
        return Grip { .x = "paulDrive", .y = "paulBias",
                      .valueAt = [face, scale = fieldScale(settings().field, chosen())](Point now)
                      {
                          const Point share = (now - face.getTopLeft()) / Point(face.getWidth(), face.getHeight());
                          // Solves q = 2 · scale · drive and a = 4 · scale · bias for the
                          // voltages. With a scale of 0.001 the right edge gives 1.12 / 0.002 =
                          // 560 V, and the top 0.325 / 0.004 = 81.25 V of bias. The middle of the
                          // height is no bias, and below it the bias is negative.
                          const double q = highestQ * std::clamp(share.x, 0.0f, 1.0f);
                          const double a = highestA * (1.0f - 2.0f * std::clamp(share.y, 0.0f, 1.0f));
                          return Vec { (float) (q / (2.0 * scale)), (float) (a / (4.0 * scale)) };
                      },
                      .jumps = true };
    if (mouse.getDistanceFrom(map.origin) >= map.scale)
        return {};
    // Start and end are the same at first, so a click without a drag is a throw of length 0.
    aim = { chosen(), map.toWorld(mouse), map.toWorld(mouse) };
    return Grip {
        .moved = [this](Point now) { aim->to = trap().toWorld(now); },
        .released = [this](Point now)
        {
            constexpr float longest = 1.8f;
            // Kept in radii rather than pixels, so the start stays at its place in the trap if the
            // view changes its size during the drag.
            const Vec way = trap().toWorld(now) - aim->from;
            // A throw longer than 1.8 radii keeps its direction and is shortened: 2.4 is
            // multiplied by 0.75. The tiny lower limit avoids dividing by zero after a mere click.
            // The launch commands have to be numbered one after the other in the order of the
            // ions.
            post(launchA + (int) aim->ion, aim->from, way * std::min(1.0f, longest / std::max(length(way), 1.0e-6f)));
        },
        .ended = [this] { aim.reset(); },
        .aims = true,
    };
}
} // namespace

const RoomPage& Room::page()
{
    // Refers to the tables above, so these need to live as long as the page does, which is until
    // the program ends.
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>, .tabs = tabs };
    return page;
}
} // namespace kelmo::paul
