// The balance from above with its twist enlarged, what was measured with it, the scale of its light spot, and the swing.
#include "rooms/CavendishBalance.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::torsion
{
namespace
{
using namespace hues;

// ---- Controls

constexpr RoomTab tabs[] = {
    { "Apparatus", "Set sphere masses, the suspension and attractor geometry." },
    { "Optics", "Set the clock, mirror, movable photogate and comparison reference." },
    { "Cues", "Enable the nine physical cues independently." },
};

// The names tie this table to the rest: the layout rows list them, and the grips in press() write
// to torsionGate, torsionPoleX and torsionPoleY by the same strings. A renamed control has to be
// renamed there too. The four buttons carry gestures; the beam's grip posts one of them,
// deflectBeam, with a push of its own.
constexpr ControlRow controls[] = {
    fader("torsionSourceMass", "Source mass (kg)")
        .help("Set the mass of each large lead attractor. Both test spheres feel both attractors."),
    fader("torsionTestMass", "Test mass (kg)")
        .help("Set the mass of each of the two small lead spheres. This changes the inertia as well as their attraction."),
    fader("torsionArm", "Half arm (m)").help("Set the distance from the torsion fibre to either small test sphere."),
    fader("torsionBeamMass", "Beam mass (kg)")
        .help("Set the mass of the uniform beam contributing to its rotational inertia."),
    fader("torsionPoleX", "Attractor x (m)")
        .help("Set the positive-side attractor's horizontal location. The other attractor moves symmetrically."),
    fader("torsionPoleY", "Gap (m)")
        .help("Set the lateral spacing between each large attractor and the beam. The model enforces clearance between the "
              "spheres."),
    fader("torsionSpring", "Fibre (µNm/rad)")
        .help("Set the torsion fibre stiffness. The calibration measures it independently from the free oscillation."),
    fader("torsionDamping", "Damping ratio")
        .help("Set the relative viscous damping. Three successive turning points yield the decrement and equilibrium "
              "centre."),
    fader("torsionInputG", "Reference G scale")
        .help("Scale the gravitational constant used by the experiment. Infer it from the captured turning points."),
    fader("torsionPluck", "Pluck (mrad)")
        .help("Set the initial beam displacement for calibration and the push from the release button."),

    fader("torsionMirror", "Optical path (m)")
        .help("Set the distance from the rotating mirror to the laser spot detector."),
    fader("torsionGate", "Gate spot (mm)")
        .help("Place a single optical detector on the laser scale. It reports crossings in both directions independently."),
    fader("torsionClock", "Simulated s/s")
        .help("Set the physical time advanced per real second. The displayed periods use physical seconds."),
    fader("torsionMagnify", "View gain")
        .help("Magnify the beam's angle in the drawing. The small spheres, forces and optical reading use the true angle."),
    toggle("torsionReveal", "Reveal reference G")
        .help("Show the simulated constant alongside the independently inferred reading."),

    button("torsionCalibrate", "Calibrate fibre").gesture(calibrateFibre)
        .help("Park both attractors and release the beam to measure its free period and decay. MIDI note 48 does the "
              "same."),
    button("torsionDeflect", "Pluck beam").gesture(deflectBeam)
        .help("Deflect the beam and release it. Other MIDI notes apply a pluck scaled by their velocity."),
    button("torsionPlus", "Attractors +").gesture(attractorsPlus)
        .help("Bring the attractors in on the positive side. MIDI note 50 does the same."),
    button("torsionMinus", "Attractors -").gesture(attractorsMinus)
        .help("Mirror the attractors to reverse the measured twist. MIDI note 52 does the same."),
};
// The third entry decides on which tabs a row appears. The four buttons are on both the first and
// the second tab, so the beam can be released while either is open; the third tab has the event
// switches in their place. Rows without names only add space.
constexpr LayoutRow rows[] = {
    { 36, { "torsionSourceMass", "torsionTestMass" }, onTab<0> },
    { 36, { "torsionArm", "torsionBeamMass" }, onTab<0> },
    { 36, { "torsionPoleX", "torsionPoleY" }, onTab<0> },
    { 36, { "torsionSpring", "torsionDamping" }, onTab<0> },
    { 36, { "torsionInputG", "torsionPluck" }, onTab<0> },

    { 36, { "torsionMirror", "torsionGate" }, onTab<1> },
    { 36, { "torsionClock", "torsionMagnify" }, onTab<1> },       { 5, {}, onTab<1> },
    { 27, { "torsionReveal" }, onTab<1> },                        { 6, {}, onTab<1> },

    { 8, {}, notOnTab<2> },
    { 26, { "torsionCalibrate", "torsionDeflect" }, notOnTab<2> },    { 5, {}, notOnTab<2> },
    { 26, { "torsionPlus", "torsionMinus" }, notOnTab<2> },
    eventSwitches(Room::card.events, onTab<2>),
};

// ---- The picture

const Colour brass { 0xffefbb7c }, steel { 0xffb9d0e5 }, laser { 0xff7df8e2 }, face { 0xff121721 };

// Each new picture passes through update(), which keeps the beam's angle for the chart; the
// drawing methods then read the picture and that history. Every place is derived from the area on
// demand, so drawing and mouse handling agree on where things are. The small spheres, forces and
// light spot use the true angle, while the bright beam and its rings use the enlarged one, and it
// is the rings that the mouse grabs.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    // Uses the area and nothing from the picture. Whatever depends on the settings or the state
    // belongs in paint().
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    // Tries the gate first, then a beam end within 8 px, then the attractors, then a beam end
    // within 17 px. The order settles which one gets the mouse where they overlap.
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag an attractor to reposition the pair, a beam end to pluck, or the optical gate to choose its crossing "
               "point.";
    }

private:
    const Settings& settings() const { return picture.settings; }
    const Model& model() const { return picture.model; }
    const State& state() const { return picture.state; }

    // The column and the 16 px gap before it, which is the gap given to columnBeside(). The column
    // itself takes 24.5 % of the content's width, kept between 142 and 185 px: a content of 600 px
    // gives 147 + 16 = 163, one of 500 px gives 158.
    float columnWidth() const
    {
        const float share = 0.245f * content(area).getWidth();
        return share < 142.0f ? 158.0f : std::min(share, 185.0f) + 16.0f;
    }
    // The 186 px below the field hold the scale and the chart: 25 px down to the scale, 73 px from
    // its top to the chart's, and 58 px of chart make 156, which leaves 30 px for the hint at the
    // bottom. Changing one of these heights means changing the others.
    Rectangle<float> field() const { return fieldBeside(area, 63.0f, 186.0f, columnWidth()); }
    Rectangle<float> scale() const { return field().withY(field().getBottom() + 25.0f).withHeight(48.0f); }
    Rectangle<float> chart() const { return content(area).withY(scale().getY() + 73.0f).withHeight(58.0f); }
    Projection projection() const;
    // Parked attractors have side 0, which would put both on the beam's axis; they are shown at
    // their positive places instead, where they can still be dragged.
    int shownSide() const { return state().side == 0 ? 1 : state().side; }
    double shownTwist() const { return state().angle * settings().magnify; }
    // The two ends are mirrored through the pivot, in x and y alike. Changing the side flips y
    // alone, which reverses the twist.
    Point attractor(int end) const                             // -1 or 1
    {
        return projection().at(end * settings().poleX, end * shownSide() * model().offset);
    }
    Point beamEnd(int end, double angle) const
    {
        const double arm = end * settings().arm;
        return projection().at(arm * std::cos(angle), arm * std::sin(angle));
    }
    // The scale widens to keep both spot and gate on it, with 19 % to spare and never less than 9
    // mm to each side. With the gate at 10 mm and the spot at 4 mm it reaches 11.9 mm.
    double reach() const                                       // metres from the middle of the scale to its end
    {
        const double spot = spotOnScale(settings(), state().angle);
        return std::max(0.009, 1.19 * std::max(std::abs(spot), std::abs(settings().gate)));
    }
    // Pixels per metre. The 14 px taken off each half are the same inset that drawScale() gives
    // its line, so the line's ends lie exactly at reach().
    float metresOnScale() const { return (scale().getWidth() / 2.0f - 14.0f) / (float) reach(); }      // px
    Point onScale(double place) const
    {
        return { scale().getCentreX() + (float) place * metresOnScale(), scale().getY() + 28.0f };
    }

    void drawBeam(Graphics&) const;
    void drawSpheres(Graphics&, int end) const;
    void drawPivot(Graphics&) const;
    void drawReadings(Graphics&) const;
    void drawScale(Graphics&) const;
    void drawChart(Graphics&) const;
    int endUnder(Point mouse, float reach) const;              // -1 or 1; 0: none
    Grip twist(Point start, int end);

    // Times in here must not run backwards, which update() ensures by clearing it.
    History<Turn, 768> swing;                                  // the beam's angle over time
    // Empty while no beam end is held; 0 means held but not yet moved. drawBeam() shows the dashed
    // beam whenever there is a value.
    std::optional<double> push;                                // radians by which the mouse turns the beam
};

void View::update(const Picture&, const Picture& now)
{
    const auto& [angle, time] = std::pair { now.state.angle, now.state.time };
    // A time before the newest one means that the simulation has started again. Old samples would
    // then lie later than the new ones and the trace would run back across the chart. The test for
    // empty comes first because there is no newest sample then.
    if (entered || (!swing.isEmpty() && time < swing.newest().time))
        swing.clear();
    // While the clock stands still the same picture can arrive repeatedly, and such copies would
    // only use up the history. A changed angle at the same time is still kept.
    if (swing.isEmpty() || time != swing.newest().time || angle != swing.newest().angle)
        swing.add({ angle, time });
}

// Fits the apparatus into the field with the pivot at its centre. Neither the side nor the beam's
// angle enters, so the picture keeps its size while the beam swings, but moving an attractor can
// change the scale.
Projection View::projection() const
{
    const Rectangle<float> inner = inset(field(), 20.0f, 22.0f);
    // Half the width to be shown, in metres: out to the edge of the attractor or of the test
    // sphere, whichever is farther, plus 0.1.
    const double x = std::max(settings().poleX + model().sourceRadius, settings().arm + model().testRadius) + 0.1;
    const double y = std::max(model().sourceRadius + model().offset + 0.12, 0.52);
    // The tighter direction decides, halved because x and y are half extents. 400 by 300 px for
    // 0.8 by 0.52 m gives min(500, 577) / 2 = 250 px per metre. The lower limit of 1 keeps the
    // scale above 0 for toWorld(), which divides by it.
    return { inner.getCentre(),
             std::max(std::min(inner.getWidth() / (float) x, inner.getHeight() / (float) y) / 2.0f, 1.0f) };
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, field().getCentre(),
                 { .title = "CAVENDISH BALANCE", .accent = brass,
                   .subject = "Newtonian attraction  /  Measure G from the torsion fibre and the light spot",
                   .inner = 0xff343642, .outer = 0xff121018, .edge = brass.withAlpha(0.24f) });
    drawLowHint(g, area, "Drag the attractors, beam ends or optical gate");
    drawBox(g, field(), 10.0f, face, brass.withAlpha(0.22f));
    // The same gap of 16 px as in drawReadings(), which puts its text into this box.
    drawBox(g, columnBeside(area, field(), 16.0f), 10.0f, Colour(0xff1b1d2b));

    caption(g, "OPTICAL LEVER", scale().translated(0.0f, -17.0f).withHeight(14.0f), laser, 9.0f, true);
    drawBox(g, scale(), 8.0f, face);
    const Rectangle<float> title = chart().translated(0.0f, -16.0f).withHeight(16.0f);
    caption(g, "TORSION OVER TIME", title, brass, 9.0f, true);
    caption(g, "Rings  Turning points   /   Dotted line  Fitted equilibrium", title, pale, 9.0f, false,
            Justification::centredRight);
    drawBox(g, chart(), 8.0f, face);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    drawBadge(g, area, state().side > 0 ? "ATTRACTORS +" : state().side < 0 ? "ATTRACTORS -" : "ATTRACTORS PARKED", laser);
    drawLowNote(g, area, String(state().time, 1) + " s simulated", brass);
    {
        // An enlarged beam can reach past the field. The clip ends with this block, as the
        // readings, scale and chart lie outside the field.
        const Graphics::ScopedSaveState clip(g);
        g.reduceClipRegion(inset(field(), 2.0f, 2.0f).toNearestInt());
        g.setColour(steel.withAlpha(0.11f));
        // Squares of 0.2 m, counted from the pivot. Below 100 px per metre they would be under 20
        // px, so the spacing stays at 20 px and no longer stands for 0.2 m.
        drawGrid(g, inset(field(), 8.0f, 8.0f), projection().origin, std::max(0.2f * projection().scale, 20.0f));
        drawBeam(g);
        drawSpheres(g, -1);
        drawSpheres(g, 1);
        // Drawn after the beam to cover its middle.
        drawPivot(g);
        const Rectangle<float> names = inset(field(), 12.0f, 7.0f).removeFromTop(14.0f);
        caption(g, "Physical sphere positions", names, steel, 9.0f, false);
        caption(g, "Arm angle x" + String(settings().magnify), names, brass, 9.0f, true,
                Justification::centredRight);
    }
    drawReadings(g);
    drawScale(g);
    drawChart(g);
}

// The thin line is the beam at its true angle and the bright one at its enlarged angle.
void View::drawBeam(Graphics& g) const
{
    g.setColour(steel.withAlpha(0.36f));
    g.drawLine({ beamEnd(-1, state().angle), beamEnd(1, state().angle) }, 1.0f);
    Trace beam;
    beam.add(beamEnd(-1, shownTwist()));
    beam.add(beamEnd(1, shownTwist()));
    luminousPath(g, beam, brass);
    if (!push)
        return;
    // The push is enlarged like the twist it is added to, or it would hardly show: 0.003 rad at a
    // gain of 40 turns the dashed beam by 0.12 rad.
    const double angle = shownTwist() + *push * settings().magnify;
    g.setColour(laser.withAlpha(0.74f));
    drawDashes(g, beamEnd(-1, angle), beamEnd(1, angle), 1.3f);
}

void View::drawSpheres(Graphics& g, int end) const
{
    const Point large = attractor(end), small = beamEnd(end, state().angle);
    const float radius = (float) model().sourceRadius * projection().scale;
    // Parked attractors are mere outlines, without an arrow for their pull.
    if (state().side == 0)
    {
        g.setColour(steel.withAlpha(0.2f));
        ring(g, large, radius, 1.15f);
    }
    else
    {
        g.setGradientFill({ Colour(0xffc4cfdb), large.translated(-0.4f * radius, -0.54f * radius), Colour(0xff30394a),
                            large.translated(0.73f * radius, 0.8f * radius), true });
        disc(g, large, radius);
        g.setColour(steel.withAlpha(0.67f));
        ring(g, large, radius, 1.0f);
        // The arrow shows the direction, not the strength: it is 14 px long at any distance from 1
        // px up. The limit avoids a division by 0 if the centres coincide.
        const Point pull = (large - small) * (14.0f / std::max(large.getDistanceFrom(small), 1.0f));
        g.setColour(steel.withAlpha(0.58f));
        g.drawArrow({ small, small + pull }, 1.15f, 5.0f, 5.0f);
    }
    // At least 3.2 px, so that the small sphere stays visible at a small scale. The ring below
    // marks the enlarged beam's end, which may lie well away from this sphere.
    light(g, small, steel, std::max((float) model().testRadius * projection().scale, 3.2f));
    g.setColour(brass.withAlpha(0.76f));
    ring(g, beamEnd(end, shownTwist()), 6.4f, 1.1f);
}

void View::drawPivot(Graphics& g) const
{
    const Point pivot = projection().origin;
    g.setColour(face);
    disc(g, pivot, 13.0f);
    g.setColour(brass.withAlpha(0.72f));
    ring(g, pivot, 12.0f, 1.2f);
    drawBox(g, Rectangle<float>(11.0f, 6.0f).withCentre(pivot), 2.0f, laser);
}

void View::drawReadings(Graphics& g) const
{
    // torquePerG() leaves the gravitational constant out, so it is multiplied in here. The angle
    // is the true one, whatever the view gain.
    const double torque = torquePerG(settings(), model(), state().side, state().angle) * model().gravity;
    const String awaited = state().side == 0 ? "Place attractors" : "Awaiting turning points";
    // Values are in SI units and are scaled for display: 0.0012 rad reads 1200.0 µrad. A measured
    // value of 0 means there is none yet, and the text then names what it waits for.
    const Readout readings[] = {
        { "BEAM TWIST", fixed(1.0e6 * state().angle, 1) + utf8(" µrad"), brass },
        { "GRAVITATIONAL TORQUE", fixed(1.0e9 * torque, 2) + " nNm", steel },
        { "CALIBRATED PERIOD",
          state().measuredPeriod > 0.0 ? String(state().measuredPeriod, 2) + " s" : String("Awaiting calibration"), steel },
        { "FIBRE STIFFNESS",
          state().measuredStiffness > 0.0 ? String(1.0e6 * state().measuredStiffness, 2) + utf8(" µNm/rad")
                                          : String("Awaiting period"), steel },
        { "MEASURED G", state().measuredG > 0.0 ? String(1.0e11 * state().measuredG, 5) : awaited, laser },
    };
    const Rectangle<float> column = inset(columnBeside(area, field(), 16.0f), 11.0f, 8.0f);
    drawReadouts(g, column, column.getHeight() / (float) std::size(readings), readings, 14.0f);

    // Each caption takes its height off the top, so the gate's line moves up when the reference is
    // hidden.
    Rectangle<float> lines = columnBeside(area, scale(), 16.0f);
    caption(g, "READOUT G x 10^11  /  SI", lines.removeFromTop(13.0f), pale, 9.0f, true);
    if (settings().reveal)
        caption(g, "Reference " + String(1.0e11 * model().gravity, 5), lines.removeFromTop(14.0f), brass, 10.0f, false);
    caption(g, "Gate " + fixed(1000.0 * settings().gate, 2) + " mm", lines, pale, 10.0f, false);
}

void View::drawScale(Graphics& g) const
{
    const double spot = spotOnScale(settings(), state().angle);
    caption(g, fixed(1000.0 * spot, 2) + " mm", scale().translated(0.0f, -17.0f).withHeight(14.0f), ivory, 10.0f, true,
            Justification::centredRight);
    const Rectangle<float> line = inset(scale(), 14.0f, 0.0f);
    const float y = onScale(0.0).y;
    g.setColour(steel.withAlpha(0.55f));
    horizontalLine(g, y, line.getX(), line.getRight());
    // Nine ticks at fixed places on the line, the fifth one longer for the middle. What they stand
    // for changes with reach(): at 9 mm to each side they are 2.25 mm apart.
    for (int tick = 0; tick <= 8; ++tick)
        verticalLine(g, line.getX() + (float) tick * line.getWidth() / 8.0f, y - 5.0f, y + (tick == 4 ? 8.0f : 4.0f));

    g.setColour(brass.withAlpha(0.91f));
    const Point gate = onScale(settings().gate).translated(0.0f, -3.0f);
    g.fillRoundedRectangle(Rectangle<float>(9.0f, 19.0f).withCentre(gate), 2.0f);
    // Drawn after the gate so that the spot stays visible while crossing it.
    light(g, onScale(spot), laser, 4.7f);
}

void View::drawChart(Graphics& g) const
{
    const Rectangle<float> line = inset(chart(), 13.0f, 0.0f);
    // The window covers 1.9 periods but at least 60 s. Until that much time has passed it starts
    // at 0 and the trace grows from the left; after that it scrolls. With a span of 60 s, a time
    // of 20 s starts it at 0 and one of 100 s at 40.
    const double span = std::max(1.9 * model().period, 60.0), start = std::max(state().time, span) - span;
    // The largest angle in the window sets the height, with a tenth to spare. The floor of 1.2
    // mrad keeps a beam almost at rest from filling the chart, and the division in `at` from
    // meeting 0.
    double highest = 0.0012;
    for (std::size_t i = 0; i < swing.size(); ++i)
        if (swing[i].time >= start)
            highest = std::max(highest, 1.1 * std::abs(swing[i].angle));
    // `highest` lies 23.04 px from the middle line, inside the 29 px of half the chart. A peak of
    // 2 mrad makes it 2.2 mrad, so the peak is drawn 20.9 px away. Positive angles go up, hence
    // the minus.
    const auto at = [&](const Turn& moment)
    {
        return Point(line.getX() + (float) ((moment.time - start) / span) * line.getWidth(),
                     line.getCentreY() - 23.04f * (float) (moment.angle / highest));
    };

    g.setColour(steel.withAlpha(0.25f));
    horizontalLine(g, line.getCentreY(), line.getX(), line.getRight());
    // There is no fitted equilibrium to show before the analysis. A Turn takes its angle first and
    // its time second.
    if (state().analysed)
    {
        g.setColour(laser.withAlpha(0.62f));
        drawDashes(g, at({ state().equilibrium, start }), at({ state().equilibrium, start + span }));
    }
    const Graphics::ScopedSaveState clip(g);
    g.reduceClipRegion(inset(chart(), 2.0f, 2.0f).toNearestInt());
    Trace trace;
    for (std::size_t i = 0; i < swing.size(); ++i)
        if (swing[i].time >= start)
            trace.add(at(swing[i]));
    luminousPath(g, trace, brass);
    g.setColour(laser.withAlpha(0.78f));
    // Entries of `turns` from turnCount on are not turning points of this run, so they are left
    // out.
    for (const Turn& turn : std::span(state().turns).first((std::size_t) state().turnCount))
        if (turn.time >= start)
            ring(g, at(turn), 3.8f, 1.1f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Point mouse = event.position;
    if (!event.mods.isLeftButtonDown() || field().isEmpty())
        return {};
    // The whole height of the scale counts, within 13 px to either side of the gate. The middle
    // and the pixels per metre are copied at the press: reach() grows with the gate, and a live
    // scale would shift under the mouse during the drag. At 20000 px per metre, 50 px right of the
    // middle gives 2.5 mm.
    if (scale().contains(mouse) && std::abs(mouse.x - onScale(settings().gate).x) <= 13.0f)
        return Grip { .x = "torsionGate", .valueAt = [middle = onScale(0.0).x, metre = metresOnScale()](Point now)
                      { return Vec { 1000.0f * (now.x - middle) / metre, 0.0f }; } };
    const Projection map = projection();
    // A beam's end may lie over an attractor: there only its ring counts.
    if (const int end = endUnder(mouse, 8.0f); end != 0)
        return twist(mouse, end);
    // The projection is copied for the same reason, as it depends on the attractor's place. Either
    // attractor sets the pair: x is multiplied by the end, so the left one at -0.3 m gives 0.3,
    // and y loses its sign, so dragging across the beam does not change the side.
    for (const int end : { -1, 1 })
        if (mouse.getDistanceFrom(attractor(end)) <= (float) model().sourceRadius * map.scale + 5.0f)
            return Grip { .x = "torsionPoleX", .y = "torsionPoleY", .valueAt = [map, end](Point now)
                          {
                              const Vec place = map.toWorld(now);
                              return Vec { (float) end * place.x, std::abs(place.y) };
                          } };
    // Farther from the ring a press still counts, now that no attractor has claimed it.
    if (const int end = endUnder(mouse, 17.0f); end != 0)
        return twist(mouse, end);
    return {};
}

// Measures from the enlarged beam's rings. If both are within reach, the end at -1 is taken.
int View::endUnder(Point mouse, float reach) const
{
    for (const int end : { -1, 1 })
        if (mouse.getDistanceFrom(beamEnd(end, shownTwist())) <= reach)
            return end;
    return 0;
}

Grip View::twist(Point start, int end)
{
    // Set before the first move, so that a release without one still finds a value and posts a
    // push of 0.
    push = 0.0;
    // Moving down by 40 px at the right end gives 0.003 rad, and the limit of 0.007 is met after
    // about 93 px. The factor `end` makes the left end turn the beam the other way for the same
    // movement. `released` reads the push and `ended` clears it, so they must run in that order.
    // The functions hold `this`, so the grip must not outlive the view.
    return {
        .moved = [this, end, start](Point now)
        { push = std::clamp(end * (now.y - start.y) * 0.000075, -0.007, 0.007); },
        .released = [this](Point) { post(deflectBeam, { (float) *push, 0.0f }); },
        .ended = [this] { push.reset(); },
    };
}
} // namespace

const RoomPage& Room::page()
{
    // Static, as the caller gets a reference that has to last beyond this call.
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>, .tabs = tabs };
    return page;
}
} // namespace kelmo::torsion
