// The atoms on their way from the source through both analyzers, and how often each end was reached.
#include "rooms/SternGerlach.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::spin
{
namespace
{
using namespace hues;

// ---- Controls

constexpr RoomTab tabs[] = {
    { "Axes", "Set the three orientations and polarization of the source." },
    { "Beam", "Set the phase, shutter state and source controls." },
};

// Greys out the phase and overlap faders, which both take it as their enabledWhen test. It is
// narrower than the bench's field of the same name, which drawNumbers has to combine with tagged
// itself. Keep it in step with the help of those two faders.
bool recombines(const Editor& editor)
{
    return editor.chosen("spinLabLayout") == 1 && !editor.isOn("spinLabTag") && editor.isOn("spinLabOpenUp")
           && editor.isOn("spinLabOpenDown");
}

// The ids tie this table to the layout rows, to the dials, which hand two of them to a drag, and
// to recombines. An id changed here has to change in those places too.
constexpr ControlRow controls[] = {
    choice("spinLabLayout", "Analyzer protocol")
        .help("Compare sequential projection with ideal coherent splitting and recombination."),
    fader("spinLabSourcePolar", "Source polar (deg)")
        .help("Polar angle of the source Bloch vector from the positive Z axis."),
    fader("spinLabSourceAzimuth", "Source azimuth").help("Rotation of the source around the Z axis."),
    fader("spinLabFirstPolar", "A polar (deg)").help("Incline the first analyzer or interferometer splitting axis."),
    fader("spinLabFirstAzimuth", "A azimuth").help("Rotate the first analyzer around the reference Z axis."),
    fader("spinLabLastPolar", "B polar (deg)").help("Incline the final spin-measurement axis."),
    fader("spinLabLastAzimuth", "B azimuth").help("Rotate the final spin-measurement axis around Z."),
    fader("spinLabPurity", "Polarization").help("Bloch vector length. Zero produces an unpolarized beam."),

    fader("spinLabPhase", "Path phase (deg)").enabledWhen(recombines)
        .help("Set the relative phase in Coherent recombination with both paths open and Read path off."),
    fader("spinLabOverlap", "Path overlap").enabledWhen(recombines)
        .help("Set the overlap in Coherent recombination with both paths open and Read path off. One means full "
              "overlap."),
    fader("spinLabRate", "Atoms per sec").help("Automatic emission rate at 1x Global time scale."),
    fader("spinLabBurst", "Atoms per trigger")
        .help("Size of the burst triggered by clicking the source or pressing Send atoms."),
    toggle("spinLabOpenUp", "Upper path open")
        .help("Let the + spin branch pass through the slit in the first analyzer."),
    toggle("spinLabOpenDown", "Lower path open")
        .help("Let the - spin branch pass through the slit in the first analyzer."),
    toggle("spinLabTag", "Read path")
        .help("Make a which-path measurement. This removes transverse coherence and reveals which branch the atom "
              "took."),
    toggle("spinLabAuto", "Auto source").help("Send a steady sequence of atoms at the selected rate."),

    button("spinLabSend", "Send atoms").gesture(sendAtoms)
        .help("Send a train of atom packets. Each MIDI note sends one atom and is mapped to a transposed cue."),
    button("spinLabClear", "Clear counts").gesture(clearCounts)
        .help("Restart the measurement and clear atoms currently in flight."),
};
// The index in onTab follows the order of tabs, so 0 is Axes and 1 is Beam. The gaps between Beam
// rows carry onTab<1> as well, since they belong to that tab alone.
constexpr LayoutRow rows[] = {
    { 45, { "spinLabLayout" } },                                      { 7 },
    { 36, { "spinLabSourcePolar", "spinLabSourceAzimuth" }, onTab<0> },
    { 36, { "spinLabFirstPolar", "spinLabFirstAzimuth" }, onTab<0> },
    { 36, { "spinLabLastPolar", "spinLabLastAzimuth" }, onTab<0> },
    { 36, { "spinLabPurity" }, onTab<0> },

    { 36, { "spinLabPhase", "spinLabOverlap" }, onTab<1> },
    { 36, { "spinLabRate", "spinLabBurst" }, onTab<1> },              { 4, {}, onTab<1> },
    { 25, { "spinLabOpenUp", "spinLabOpenDown" }, onTab<1> },         { 5, {}, onTab<1> },
    { 25, { "spinLabTag", "spinLabAuto" }, onTab<1> },                { 5 },
    { 25, { "spinLabSend", "spinLabClear" } },                        { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour upHue { 0xff7fe1ea }, downHue { 0xffc8a6fc }, stopHue { 0xfff8bb94 }, neutralHue { 0xffb9cbd6 };
// Lies just behind 0.76, where the arms of A have closed at the latest, so the second split starts
// from the centre line.
constexpr float lastSplits = 0.77f;        // where analyzer B stands on the way
// Sets the scale for drawing and dragging alike: 90 degrees lie 12 px from the centre, and press
// divides by the same radius to get the angle back.
constexpr float dialRadius = 24.0f;        // px, for 180 degrees

// Eases from 0 to 1 with a flat start and end, so the beams bend without a kink: 0.25 gives about
// 0.16 and 0.5 gives 0.5.
float smooth(float share)
{
    // Callers pass shares far outside 0 to 1. Without the clamp the cubic would turn back, giving
    // -4 for a share of 2.
    const float t = std::clamp(share, 0.0f, 1.0f);
    return t * t * (3.0f - 2.0f * t);
}
// An opening ramp times a closing one. The parameter hides the function of the same name above, so
// the body sees only the flag it was given.
float armBend(float way, bool recombines)  // how far the arms of A are apart, 0 to 1
{
    // The arms close from 0.6 to 0.72 when they recombine, which is where drawRecombiner puts its
    // ring, and from 0.64 to 0.76 otherwise. Halfway through closing, at 0.66 with recombination,
    // the second factor is 0.5.
    return smooth((way - leavesSource) / 0.15f) * (1.0f - smooth((way - (recombines ? 0.6f : 0.64f)) / 0.12f));
}
// Stays 0 up to 0.77 and reaches 1 at 0.92, so the beams run level again before they meet the
// detector boxes at 1.
float lastBend(float way) { return smooth((way - lastSplits) / 0.15f); }

// One analyzer's axis as a point in a disc: distance from the centre is the polar angle, direction
// is the azimuth. dials() builds these anew from the bench on each call, so changing one does not
// change the setting.
struct Dial
{
    const char* name;
    Colour colour;
    Axis axis;
    Point centre;
    const char* polar;                     // its parameters
    const char* azimuth;

    Point needle() const
    {
        // JUCE measures this angle clockwise from the top, while the azimuth runs anticlockwise
        // from the right, hence 90 minus it. Azimuth 0 points right and 90 points up; the atan2 in
        // press is the inverse.
        return centre.getPointOnCircumference(dialRadius * axis.polar / 180.0f,
                                              juce::degreesToRadians(90.0f - axis.azimuth));
    }
};

class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override
    {
        // Counts bench changes so that stillDependsOn gives a new value after each one. paintStill
        // also reads the model, so whatever it takes from there must change only along with the
        // bench.
        if (now.settings.bench != before.settings.bench)
            ++benches;
    }
    float stillDependsOn() const override { return (float) benches; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Click the source to send atoms. Drag either analyzer dial to set its axis. Distance from the dial "
               "centre sets the polar angle.";
    }

private:
    const Bench& bench() const { return picture.settings.bench; }
    // Worked out from the current area on each call, so no stored layout has to be refreshed when
    // the size changes.
    Sections sections() const { return sectionsOf(area, { 0.224f, 148.0f, 199.0f }, 0.62f); }
    Rectangle<float> stage() const { return sections().stage; }
    // On the way from the source, 0, to the detectors, 1; `side` is 1 in the upper arm and -1 in the lower one.
    Point onWay(float way, float side = 0.0f) const
    {
        // Screen y grows downwards, so a positive side is subtracted to go up. On a stage of 800
        // by 400 px, way 1 and side 1 land 744 px across and 0.33 * 400 + 27 = 159 px down.
        return stage().getRelativePoint(0.08f + 0.85f * way, 0.5f - 0.17f * side).translated(0.0f, 27.0f);
    }
    // Both paintStill and press take the dials from here, which keeps the drawn discs and the
    // places that can be grabbed together. B's share of 0.73 corresponds to a way of about 0.765,
    // right before lastSplits.
    std::array<Dial, 2> dials() const
    {
        const auto at = [&](float share) { return stage().getRelativePoint(share, 0.0f).translated(0.0f, 48.0f); };
        return { { { "ANALYZER A", upHue, bench().first, at(0.29f), "spinLabFirstPolar", "spinLabFirstAzimuth" },
                   { "ANALYZER B", downHue, bench().last, at(0.73f), "spinLabLastPolar", "spinLabLastAzimuth" } } };
    }

    void drawStage(Graphics&) const;
    void drawArm(Graphics&, float side) const;
    void drawSource(Graphics&) const;
    void drawDial(Graphics&, const Dial&) const;
    void drawRecombiner(Graphics&) const;
    void drawAtom(Graphics&, const Atom&) const;
    void drawFlash(Graphics&, const Flash&, float age) const;
    void drawOutcomes(Graphics&) const;
    void drawNumbers(Graphics&) const;

    int benches = 0;                       // that were shown
};

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, stage().getCentre(),
                 { "STERN-GERLACH", upHue,
                   bench().recombines ? "Ideal coherent splitter and recombiner" : "Sequential spin-1/2 analyzers",
                   "Click the source to send atoms  /  Drag an analyzer dial to turn its measurement axis", 0xff292644,
                   0xff10121c, upHue.withAlpha(0.24f) });
    // The stage box is filled first because everything after it is painted on top. The source
    // follows the arms so that its box covers the point where they begin.
    drawStage(g);
    for (const float side : { 1.0f, -1.0f })
        drawArm(g, side);
    drawSource(g);
    for (const Dial& dial : dials())
        drawDial(g, dial);
    if (bench().recombines)
        drawRecombiner(g);

    // Only the panel and its heading are still. drawOutcomes adds the rows in paint and skips the
    // top of the panel to stay clear of this heading.
    drawBox(g, sections().plot, 10.0f, Colour(0xff151a28));
    const Rectangle<float> heading = inset(sections().plot, 12.0f, 7.0f).removeFromTop(18.0f);
    caption(g, "FINAL OUTCOMES", heading, pale, 10.3f, true);
    caption(g, "Bars measured  /  Markers predicted", heading, pale, 10.0f, false, Justification::centredRight);
}

void View::drawStage(Graphics& g) const
{
    drawBox(g, stage(), 11.0f, Colour(0xff101626), upHue.withAlpha(0.24f));
    g.setColour(pale.withAlpha(0.095f));
    for (int line = 1; line <= 7; ++line)
        verticalLine(g, stage().getX() + (float) line * stage().getWidth() / 8.0f, stage().getY() + 11.0f,
                     stage().getBottom() - 11.0f);
    g.setColour(pale.withAlpha(0.21f));
    // Takes its height from onWay, not from the middle of the stage, so it follows the same 27 px
    // shift as the beams.
    horizontalLine(g, onWay(0.0f).y, stage().getX() + 12.0f, stage().getRight() - 12.0f);
}

// Draws one arm in two pieces, up to analyzer B with the bend of A and from there with the bend of
// B. A closed arm ends its first piece at the shutter, while the second piece is drawn in either
// case.
void View::drawArm(Graphics& g, float side) const
{
    const bool isUp = side > 0.0f, isOpen = isUp ? bench().upperOpen : bench().lowerOpen;
    const Colour colour = isUp ? upHue : downHue;
    const auto pathBetween = [&](float start, float end, auto bend)
    {
        Path path;
        path.startNewSubPath(onWay(start, side * bend(start)));
        // The extra half step in the limit absorbs the rounding that adds up over many steps of
        // 0.01. Without it the last point, and with it the join to the next piece, could be lost.
        for (float way = start + 0.01f; way < end + 0.005f; way += 0.01f)
            path.lineTo(onWay(way, side * bend(way)));
        return path;
    };
    const auto firstBend = [&](float way) { return armBend(way, bench().recombines); };
    // The pieces meet at 0.76, where armBend has come down to 0 in both layouts and lastBend has
    // not yet begun, so the join lies on the centre line.
    luminousPath(g, pathBetween(0.0f, isOpen ? 0.76f : meetsShutter, firstBend),
                 colour.withMultipliedSaturation(isOpen ? 0.9f : 0.3f));
    if (!isOpen)
    {
        g.setColour(stopHue.withAlpha(0.9f));
        // Uses the same bend as the path above, which puts the shutter exactly on the end of the
        // cut arm.
        const Point place = onWay(meetsShutter, side * firstBend(meetsShutter));
        g.fillRoundedRectangle(Rectangle<float>(7.0f, 22.0f).withCentre(place), 2.5f);
    }
    // The predicted chance dims the arm, not the measured count. The square root keeps unlikely
    // ends visible: a chance of 0.25 blends 33% towards the dark colour, a chance of 0 blends 66%.
    const auto chance = (float) (isUp ? picture.model.lastUp : picture.model.lastDown);
    luminousPath(g, pathBetween(0.76f, 1.0f, lastBend),
                 colour.interpolatedWith(Colour(0xff2a3040), 0.66f * (1.0f - std::sqrt(chance))));

    const Point end = onWay(1.0f, side);
    g.setColour(colour.withAlpha(0.37f));
    g.drawRoundedRectangle(Rectangle<float>(19.0f, 20.0f).withCentre(end), 4.0f, 1.05f);
    // The offset follows side, so the upper label sits below its box and the lower one above, both
    // between the two ends.
    label(g, isUp ? "B +" : "B -", end.translated(0.0f, 21.0f * side), colour, 10.5f);
}

void View::drawSource(Graphics& g) const
{
    const Point exit = onWay(0.0f);
    // The box reaches 16.5 px to the left of the exit and 8.5 px to the right, so the light lies
    // inside it near the front.
    const Rectangle<float> box(exit.x - 16.5f, exit.y - 19.5f, 25.0f, 39.0f);
    drawBox(g, box, 6.0f, Gradient::vertical(neutralHue.withAlpha(0.62f), Colour(0xff323944), box),
            neutralHue.withAlpha(0.67f));
    light(g, exit, neutralHue, 4.2f);
    label(g, "SOURCE", exit.translated(0.0f, 39.0f), pale, 9.7f);
}

void View::drawDial(Graphics& g, const Dial& dial) const
{
    const Rectangle<float> disc = Rectangle<float>(2.0f * dialRadius, 2.0f * dialRadius).withCentre(dial.centre);
    g.setColour(Colour(0xff181e32));
    g.fillEllipse(disc);
    g.setColour(dial.colour.withAlpha(0.51f));
    ring(g, dial.centre, dialRadius, 1.3f);
    g.setColour(dial.colour.withAlpha(0.24f));
    // Half the radius marks a polar angle of 90 degrees, where the axis lies in the plane across
    // Z.
    ring(g, dial.centre, 0.5f * dialRadius, 0.75f);
    g.drawLine(disc.getX(), dial.centre.y, disc.getRight(), dial.centre.y, 0.6f);
    g.drawLine(dial.centre.x, disc.getY(), dial.centre.x, disc.getBottom(), 0.6f);
    g.setColour(dial.colour.withAlpha(0.82f));
    g.drawLine({ dial.centre, dial.needle() }, 1.4f);
    light(g, dial.needle(), dial.colour, 3.4f);
    label(g, dial.name, dial.centre.translated(0.0f, -34.0f), dial.colour, 10.1f);

    // The magnet stands under its dial, but on the beam: x comes from the dial and y from onWay.
    const Rectangle<float> magnet = Rectangle<float>(20.0f, 41.0f).withCentre({ dial.centre.x, onWay(0.0f).y });
    drawBox(g, magnet, 4.0f, dial.colour.withAlpha(0.17f), dial.colour.withAlpha(0.5f));
}

void View::drawRecombiner(Graphics& g) const
{
    // 0.72 is where armBend closes in the recombining layout (0.6 + 0.12); move both together. The
    // label asks the model, since the paths can count as resolved in this layout too.
    const Point centre = onWay(0.72f);
    g.setColour(stopHue.withAlpha(0.42f));
    ring(g, centre, 14.0f, 1.3f);
    label(g, picture.model.isResolved ? "PATH RESOLVED" : "RECOMBINE", centre.translated(0.0f, 30.0f), stopHue, 9.5f);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    const State& state = picture.state;
    // Only the first count slots are read. An atom with negative progress holds a slot but has no
    // place yet on a way that starts at 0.
    for (std::size_t i = 0; i < (std::size_t) state.count; ++i)
        if (state.atoms[i].progress >= 0.0f)
            drawAtom(g, state.atoms[i]);
    eachFlash(Room::card.events, 510.0, [&](const Flash& flash, float age) { drawFlash(g, flash, age); });
    drawOutcomes(g);
    drawNumbers(g);
}

// An atom whose arm nobody can tell is in both.
void View::drawAtom(Graphics& g, const Atom& atom) const
{
    // The bend follows the flag kept in the atom, not the bench's, so atoms in flight need not
    // share the layout shown now.
    const float way = atom.progress, bend = armBend(way, atom.recombines);
    // Arm 0 means that no arm is known. Outside this stretch such an atom falls through to the
    // single light below, where a factor of 0 keeps it on the centre line until B splits it.
    if (atom.arm == 0 && way > 0.26f && way < 0.65f)
    {
        // The two chances add up to 1 and set the size of each light: 0.25 gives 3.15 px and 1
        // gives 4.4 px. An arm with practically no chance gets no light.
        for (const auto& [side, chance, colour] :
             { std::tuple { 1.0f, atom.upper, upHue }, { -1.0f, 1.0f - atom.upper, downHue } })
            if (chance > 0.001f)
                light(g, onWay(way, side * bend), colour, 2.5f * std::sqrt(chance) + 1.9f);
        return;
    }
    // The colour tells what is known so far: nothing before the split, then the arm, then the
    // outcome. With arm 0 the light stays neutral until B.
    const int side = way < leavesSource ? 0 : way < lastSplits ? atom.arm : atom.outcome > 0 ? 1 : -1;
    // The two offsets can simply be added because they never overlap: the first is back at 0 by
    // 0.76 and the second starts after 0.77.
    light(g, onWay(way, (float) atom.arm * bend + (float) atom.outcome * lastBend(way)),
          side == 0 ? neutralHue : side > 0 ? upHue : downHue, 4.1f);
}

void View::drawFlash(Graphics& g, const Flash& flash, float age) const
{
    // The flash's y has the opposite sign to the side used by onWay, so a positive y means the
    // lower arm.
    const float side = flash.position.y > 0.0f ? -1.0f : 1.0f;
    Colour colour = side > 0.0f ? upHue : downHue;
    // The detector ends are the default; contacts at the source, at A and at the shutter replace
    // this place below.
    Point place = onWay(1.0f, side);
    if (flash.contact == Contact::spinSource)
        place = onWay(0.0f);
    else if (flash.contact == Contact::spinAUp || flash.contact == Contact::spinADown)
        place = onWay(splits, side * armBend(splits, bench().recombines));
    else if (flash.contact == Contact::spinBlocked)
    {
        place = onWay(meetsShutter, side * armBend(meetsShutter, bench().recombines));
        colour = stopHue;
    }
    // Age runs from 0 to 1 while the ring widens from 5 to 22 px and fades out; halfway it is 13.5
    // px at half its first opacity.
    g.setColour(colour.withAlpha(0.82f * (1.0f - age)));
    ring(g, place, 5.0f + 17.0f * age, 1.3f);
}

void View::drawOutcomes(Graphics& g) const
{
    const auto& [settings, model, state] = picture;
    // Counts finished atoms only, leaving out those in flight. The lower limit of 1 avoids 0 / 0
    // before the first arrival. Counts of 30, 10 and 10 give 60%, 20% and 20%.
    const double sum = (double) std::max<std::int64_t>(state.lastUp + state.lastDown + state.blocked, 1);
    const struct { const char* name; Colour colour; std::int64_t count; double chance; } outcomes[] = {
        { "B +", upHue, state.lastUp, model.lastUp },
        { "B -", downHue, state.lastDown, model.lastDown },
        { "Blocked", stopHue, state.blocked, std::max(1.0 - model.passes, 0.0) } };

    Rectangle<float> rest = inset(sections().plot, 14.0f, 9.0f);
    rest.removeFromTop(25.0f);
    // Has to be taken before the loop, because each removeFromTop shortens rest.
    const float height = rest.getHeight() / 3.0f;
    for (const auto& outcome : outcomes)
    {
        Rectangle<float> row = rest.removeFromTop(height);
        const double measured = (double) outcome.count / sum;
        caption(g, outcome.name, row.removeFromLeft(71.0f), outcome.colour, 10.2f, true);
        caption(g, fixed(100.0 * measured, 1) + "% / " + fixed(100.0 * outcome.chance, 1) + "%",
                row.removeFromRight(97.0f), pale, 10.0f, false, Justification::centredRight);
        // On a narrow panel the name and numbers may use up the whole row. Then only the bar is
        // left out, and the loop goes on to the next outcome.
        if (row.isEmpty())
            continue;
        const Rectangle<float> track = row.withSizeKeepingCentre(row.getWidth(), 5.0f);
        drawBox(g, track, 2.5f, outcome.colour.withAlpha(0.18f));
        g.setColour(outcome.colour.withAlpha(0.73f));
        if (measured > 0.0)
            g.fillRoundedRectangle(track.withWidth((float) measured * track.getWidth()), 2.5f);
        // Drawn after the bar and 3 px beyond the track on both sides, so the prediction shows
        // even where the bar covers it.
        g.setColour(ivory);
        verticalLine(g, track.getX() + (float) outcome.chance * track.getWidth(), track.getY() - 3.0f,
                     track.getBottom() + 3.0f);
    }
}

void View::drawNumbers(Graphics& g) const
{
    const auto& [settings, model, state] = picture;
    const auto pair = [](std::int64_t a, std::int64_t b) { return String(a) + " / " + String(b); };
    const auto& [x, y, z] = model.output;
    // Tells the two resolved cases apart: in the recombining layout without tagging they read
    // "Filtered", otherwise "Resolved". The coherent case is tested first and makes this flag
    // irrelevant.
    const bool isFiltered = bench().recombines && !bench().tagged;
    const Readout readouts[] = {
        { "PREPARED ATOMS", String(state.fired), ivory },
        { "A + / - RECORDED", pair(state.firstUp, state.firstDown), upHue },
        { "B + / - RECORDED", pair(state.lastUp, state.lastDown), downHue },
        { "TRANSMISSION", fixed(100.0 * model.passes, 1) + "%", ivory },
        { "PATH STATE", !model.isResolved ? "Coherent" : isFiltered ? "Filtered" : "Resolved", stopHue },
        { "OUTPUT POLARIZATION", fixed(std::hypot(x, y, z), 3), ivory },
    };
    drawReadouts(g, sections().readouts, 40.0f, readouts);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (!event.mods.isLeftButtonDown())
        return {};
    // The reach of 30 px goes past the drawn 24, so the rim is easy to grab. The lambda keeps its
    // own copy of the dial, as the array ends with this loop while the drag goes on.
    for (const Dial& dial : dials())
        if (event.position.getDistanceFrom(dial.centre) <= 30.0f)
            return Grip { .x = dial.polar, .y = dial.azimuth,
                          .valueAt = [this, dial](Point mouse)
                          {
                              const Point way = mouse - dial.centre;
                              const float length = way.getDistanceFromOrigin();
                              // Within 0.75 px of the centre the direction is meaningless, so the
                              // azimuth keeps its present value. The minus turns screen y, which
                              // grows downwards, into an angle that grows anticlockwise.
                              const float azimuth = length > 0.75f ? juce::radiansToDegrees(std::atan2(-way.y, way.x))
                                                                   : value(dial.azimuth);
                              // 12 px to the right of the centre gives 12 * 180 / 24 = 90 degrees
                              // polar and azimuth 0. From the rim outwards the polar angle stays
                              // at 180.
                              return Vec { std::min(length * 180.0f / dialRadius, 180.0f), azimuth };
                          },
                          .jumps = true };
    // The whole left strip of the stage counts as the source, not just its box. A click sends
    // atoms at once and returns no grip, as there is nothing to drag.
    if (stage().withWidth(0.17f * stage().getWidth()).contains(event.position))
        post(sendAtoms);
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>, .tabs = tabs };
    return page;
}
} // namespace kelmo::spin
