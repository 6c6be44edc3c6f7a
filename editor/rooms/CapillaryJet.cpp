// The jet with its probes and gates, its radii over time, and how fast ripples of each length grow.
#include "rooms/CapillaryJet.h"

#include "common/Turn.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::jet
{
namespace
{
using namespace hues;

// ---- Controls

constexpr RoomTab tabs[] = {
    { "Fluid", "Set fluid properties and the playback clock." },
    { "Seed", "Choose the starting wavelength and impulse." },
    { "Probes", "Set individual optical probes and radius gates." },
    { "Cues", "Choose or mute each of the seven sound events independently." },
};

constexpr ControlRow controls[] = {
    fader("jetRadius", "Radius (mm)")
        .help("Set the unperturbed radius and restart the same wave in the new liquid geometry."),
    fader("jetDensity", "Density (kg/m³)")
        .help("Set the liquid density. It changes the physical capillary time and restarts the run."),
    fader("jetTension", "Tension (mN/m)")
        .help("Set the surface tension and restart. Greater tension speeds up the physical capillary response."),
    fader("jetViscosity", "Viscosity (mPa s)")
        .help("Set dynamic viscosity and restart. Compare how a more viscous fluid delays neck growth."),
    fader("jetLength", "Span / radius")
        .help("Set the repeating segment's length in jet radii. This changes the wavelength of every seed mode."),
    fader("jetClock", "Cap. times/s").help("Control playback speed in capillary time units per real second."),

    choice("jetMode", "Seed wavelength")
        .help("Set the number of waves within the periodic span. Middle C and the following semitones select the "
              "same modes."),
    fader("jetAmplitude", "Seed size / radius")
        .help("Choose the starting amplitude of the periodic radius disturbance."),
    fader("jetPhase", "Seed phase (turns)").help("Shift the initial crest location through one full wave cycle."),
    fader("jetPulse", "Impulse")
        .help("Set the size of the localized axial-velocity impulse added by a click or lower MIDI note."),

    fader("jetProbeA", "Probe A position")
        .help("Move probe A along the periodic cell. It tracks crossings of the undisturbed radius."),
    fader("jetProbeB", "Probe B position")
        .help("Move probe B along the periodic cell. It tracks crossings of the undisturbed radius."),
    fader("jetNeck", "Neck / radius")
        .help("Choose how thin the neck must become to trigger its detector. The simulation has a separate fixed "
              "limit at 0.21 of the starting radius."),
    fader("jetBulge", "Bulge / radius").help("Choose how large a bulge must become to trigger its detector."),

    button("jetSeedWave", "Seed wave").gesture(seedWave)
        .help("Create the selected periodic disturbance and return the time trace to zero."),
    button("jetUniform", "Uniform jet").gesture(seedNothing)
        .help("Start from a uniform cylinder. Click inside the liquid to see how a local disturbance changes it."),
};
// The numbers in onTab and notOnTab are positions in tabs, so reordering the tabs means
// renumbering here. The two seed buttons stay in view on the first three tabs and give way to the
// event switches on the last.
constexpr LayoutRow rows[] = {
    { 36, { "jetRadius", "jetDensity" }, onTab<0> },
    { 36, { "jetTension", "jetViscosity" }, onTab<0> },
    { 36, { "jetLength", "jetClock" }, onTab<0> },

    { 45, { "jetMode" }, onTab<1> },                  { 7, {}, onTab<1> },
    { 36, { "jetAmplitude", "jetPhase" }, onTab<1> },
    { 36, { "jetPulse" }, onTab<1> },

    { 36, { "jetProbeA", "jetProbeB" }, onTab<2> },
    { 36, { "jetNeck", "jetBulge" }, onTab<2> },

    { 5, {}, notOnTab<3> },
    { 27, { "jetSeedWave", "jetUniform" }, notOnTab<3> },
    eventSwitches(Room::card.events, onTab<3>),
};

// ---- The picture

const Colour foam { 0xff63e5df }, sky { 0xff73b9fa }, amber { 0xffffb89d }, deep { 0xff155b85 };
const Colour grid { 0xff35637c }, board { 0xff101a28 }, well { 0xff091822 };
// This and the next two arrays are indexed by the same probe number, as are gates.probes and
// reading.probes. Keep their order and length alike.
const Colour probeColours[] = { gold, lavender };
constexpr const char* probeNames[] = { "A", "B" };
constexpr const char* probeParameters[] = { "jetProbeA", "jetProbeB" };
// The right end of the dispersion chart. Three other places count on the value 4: the shaded
// quarter and the numbered lines in drawChart(), and the 120 steps of 1/30 in drawCurves().
constexpr double widestWaveNumber = 4.0;

// One sample of the time trace, with its radii in units of the starting radius. drawTraces() picks
// its colours by the position in radii, so the order must match there.
struct Moment
{
    double time;
    std::array<float, 4> radii;            // of the neck, the bulge and both probes
};

// The wavelength is counted in jet radii, so this is the dimensionless kR of the chart. A wave of
// 9 radii gives about 0.70 and grows, while one of 5 gives about 1.26 and does not; the border is
// at 1.
double waveNumber(const Start& start, int mode) { return fullTurn / wavelength(start, mode); }

// Pictures arrive in update(), which adds to the history and decides whether the still layer is
// out of date; the paint methods then only read. Positions go through onJet() and onChart(), and
// press() undoes the same mappings, so a change to one of them has to be made in both directions.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    // Several settings shape the still layer, yet a single float has to stand for them. A counter
    // does that, as it takes a new value at each change; a float counts exactly up to 16,777,216.
    float stillDependsOn() const override { return (float) starts; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Click the liquid to apply an axial impulse. Right-click reverses it. Drag either optical probe or "
               "radius gate. Click a mode in the dispersion chart to compare waves.";
    }

private:
    Rectangle<float> chamber() const;
    Rectangle<float> liquid() const { return inset(chamber(), 20.0f, 0.0f); }      // the periodic cell
    Rectangle<float> scope() const;
    Rectangle<float> side() const;
    Rectangle<float> chart() const;
    Rectangle<float> chamberTop() const { return inset(chamber(), 10.0f, 5.0f).removeFromTop(15.0f); }

    // The share runs from 0 to 1 along the cell and the radius is in starting radii. In a cell 200
    // px high one radius is 45 px, so the jet fills 45 percent of the height and a bulge can rise
    // to about 2.2 radii before it meets the edge.
    Point onJet(double share, double radius) const         // above the axis; a negative radius is below it
    {
        return { liquid().getX() + (float) share * liquid().getWidth(),
                 liquid().getCentreY() - 0.225f * (float) radius * liquid().getHeight() };
    }
    // No growth lies 57.5 percent down the chart, which leaves room for damped waves beneath. The
    // strongest growth of an inviscid jet, about 0.34, comes out near 0.14 from the top.
    Point onChart(double k, double growth) const
    {
        return chart().getRelativePoint((float) (k / widestWaveNumber), 0.575f - (float) growth / 0.79f);
    }
    // The handles sit at two heights, 18 px apart, so their boxes of 15 px do not cover each other
    // when both probes stand at the same place.
    Point probeHandle(std::size_t probe) const
    {
        return { onJet(picture.settings.gates.probes[probe], 0.0).x,
                 chamber().getBottom() - (probe == 0 ? 20.0f : 38.0f) };
    }
    // The neck gate is held at the left end of the cell and the bulge gate at the right, so the
    // two handles stay apart even when their radii are close.
    Point neckHandle() const { return onJet(0.0, picture.settings.gates.neck); }
    Point bulgeHandle() const { return onJet(1.0, picture.settings.gates.bulge); }

    void drawChart(Graphics&) const;
    void drawCurves(Graphics&) const;
    Point onCell(int cell, float depth) const;
    Path surface(float depth) const;
    void drawLiquid(Graphics&) const;
    void drawGate(Graphics&, double radius, Point handle, const char* name, Colour) const;
    void drawProbe(Graphics&, std::size_t) const;
    void drawBreak(Graphics&) const;
    void drawTraces(Graphics&) const;
    void drawNumbers(Graphics&) const;

    // Filled by update() and drawn by drawTraces(). Times in it must not run backwards, since its
    // first entry is taken as the oldest.
    History<Moment, 768> history;
    int starts = 0;                                        // other liquids or waves that were shown
};

// ---- Layout

Rectangle<float> View::chamber() const
{
    Rectangle<float> work = inset(area, 24.0f, 0.0f);
    work.removeFromTop(62.0f);
    work.removeFromBottom(157.0f);
    // The side column takes about a third of the width, held between 160 and 264 px, plus a gap of
    // 14. A width of 800 px gives 261.6 + 14; at 400 px the share of 130.8 is too little, and 174
    // is 160 + 14.
    const float share = 0.327f * work.getWidth();
    work.removeFromRight(share < 160.0f ? 174.0f : std::min(share, 264.0f) + 14.0f);
    return work;
}

Rectangle<float> View::scope() const
{
    // The 26 px above the scope hold its caption line. In a low window the top stops at the
    // bottom, so the height falls to zero and not below.
    const float bottom = area.getHeight() - 33.0f, top = std::min(bottom, chamber().getBottom() + 26.0f);
    return { chamber().getX(), top, chamber().getWidth(), bottom - top };
}

Rectangle<float> View::side() const
{
    // The 14 px repeat the gap that chamber() leaves on its right, so both must change together.
    const float left = chamber().getRight() + 14.0f;
    return { left, chamber().getY(), std::max(area.getWidth() - 24.0f - left, 0.0f),
             std::max(scope().getBottom() - chamber().getY(), 0.0f) };
}

Rectangle<float> View::chart() const
{
    Rectangle<float> face = inset(side(), 14.0f, 0.0f);
    face.removeFromTop(28.0f);
    // A side column 300 px high gives the chart 129 px; from about 367 px on it stays at 158 and
    // the rest goes to the figures below.
    return face.removeFromTop(std::min(0.43f * side().getHeight(), 158.0f));
}

// Compares the new picture with the last one. The counter, the clearing and the adding are
// separate decisions: seeding the same wave again raises the generation and empties the trace, but
// leaves the still layer as it is.
void View::update(const Picture& before, const Picture& now)
{
    if (now.settings.start != before.settings.start || now.harmonic != before.harmonic)
        ++starts;
    // This has to come before the new sample is added, or that sample would be lost with the old
    // run. A time that jumps back counts as a new run, which keeps the history in order.
    if (entered || now.generation != before.generation || now.time < before.time)
        history.clear();
    // While the clock stands still, pictures with the same time are not added again. A moved probe
    // is the exception, as its radius changes without time passing; its trace then steps straight
    // up or down.
    const bool isMoved = now.settings.gates.probes != before.settings.gates.probes;
    const auto& [neck, bulge, neckCell, bulgeCell, probes] = now.reading;
    if (history.isEmpty() || now.time != history.newest().time || isMoved)
        history.add({ now.time, { (float) neck, (float) bulge, (float) probes[0], (float) probes[1] } });
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, chamber().getCentre(),
                 { .title = "CAPILLARY JET", .accent = foam,
                   .subject = "Surface tension and the stability of a liquid cylinder",
                   .inner = 0xff143149, .outer = 0xff10141e, .edge = foam.withAlpha(0.22f) });
    drawBadge(g, area, "RAYLEIGH-PLATEAU INSTABILITY", pale);
    drawLowHint(g, area, "Click to pulse the jet   /   Right-click reverses it   /   Drag the probes or radius gates");
    const Start& start = picture.settings.start;
    // The length is counted in radii, so 12 radii of 0.5 mm make a span of 6.00 mm.
    drawLowNote(g, area, fixed(start.length * start.radius, 2) + " mm PERIODIC SPAN", sky);

    g.setColour(board);
    g.fillRoundedRectangle(chamber(), 11.0f);
    g.fillRoundedRectangle(scope(), 8.0f);
    g.fillRoundedRectangle(side(), 11.0f);
    caption(g, "FREE SURFACE", chamberTop(), pale, 9.0f, true);
    const Rectangle<float> aboveScope = scope().withY(scope().getY() - 19.0f).withHeight(15.0f);
    caption(g, "RADIUS OVER TIME", aboveScope, pale, 9.0f, true);
    caption(g, "MIN   MAX   A   B", aboveScope, sky, 9.0f, false, Justification::centredRight);

    for (int line = 0; line <= 8; ++line)
    {
        g.setColour(grid.withAlpha(line % 2 == 0 ? 0.43f : 0.24f));
        verticalLine(g, onJet(line / 8.0, 0.0).x, chamber().getY() + 24.0f, chamber().getBottom() - 28.0f);
    }
    g.setColour(grid.withAlpha(0.48f));
    g.drawLine({ onJet(0.0, 0.0), onJet(1.0, 0.0) }, 1.0f);
    // The dashes mark the undisturbed surface, one starting radius above and below the axis.
    for (const double side : { 1.0, -1.0 })
        drawDashes(g, onJet(0.0, side), onJet(1.0, side));
    g.setColour(grid.withAlpha(0.68f));
    const Rectangle<float> face = inset(scope(), 10.0f, 10.0f);
    for (const float share : { 0.25f, 0.5f, 0.75f })
        horizontalLine(g, face.getRelativePoint(0.0f, share).y, face.getX(), face.getRight());
    drawChart(g);
}

void View::drawChart(Graphics& g) const
{
    const Rectangle<float> face = chart();
    caption(g, "GROWTH VS. WAVELENGTH", inset(side(), 11.0f, 6.0f).removeFromTop(16.0f), pale, 9.0f, true);
    drawBox(g, face, 5.0f, well);
    g.setColour(foam.withAlpha(0.115f));
    // The chart ends at kR = 4, so a quarter of its width is the range from 0 to 1.
    g.fillRect(face.withWidth(0.25f * face.getWidth()));           // here ripples grow

    g.setColour(grid.withAlpha(0.57f));
    g.drawLine({ onChart(0.0, 0.0), onChart(widestWaveNumber, 0.0) }, 1.0f);
    for (int k = 1; k <= 4; ++k)
    {
        const float x = onChart(k, 0.0).x;
        g.setColour(grid.withAlpha(k == 1 ? 0.85f : 0.5f));
        verticalLine(g, x, face.getY(), face.getBottom());
        label(g, String(k), { x, face.getBottom() + 8.0f }, pale, 8.0f, false);
    }
    caption(g, "kR", { face.getX() - 3.0f, face.getBottom() + 2.0f, 18.0f, 12.0f }, pale, 9.0f, true);
    drawCurves(g);
}

void View::drawCurves(Graphics& g) const
{
    const Graphics::ScopedSaveState clip(g);
    // Marks of short waves and strongly damped growth can fall outside the chart. The clip cuts
    // them off, and the saved state lifts it again when the method returns.
    g.reduceClipRegion(chart().toNearestInt());
    // Both curves are sampled alike, whatever function is passed in. The point at k = 0 is set by
    // hand, so neither growth function is called there; i = 120 gives k = 4, the right edge.
    const auto curveOf = [&](auto growth)
    {
        Path curve;
        curve.startNewSubPath(onChart(0.0, 0.0));
        for (int i = 1; i <= 120; ++i)
            curve.lineTo(onChart(i / 30.0, growth(i / 30.0)));
        return curve;
    };
    g.setColour(sky.withAlpha(0.8f));
    // Above kR = 1 the square is negative, as such waves swing and do not grow. Its root would be
    // NaN and spoil the path, so it is held at zero and the curve runs on along the axis.
    g.strokePath(curveOf([](double k) { return std::sqrt(std::max(inviscidGrowthSquared(k), 0.0)); }),
                 juce::PathStrokeType(1.55f));
    luminousPath(g, curveOf([&](double k) { return viscousGrowth(k, picture.model.ohnesorge); }), foam);

    for (int mode = 0; mode < (int) std::size(harmonics); ++mode)
    {
        // The marks stand on the zero line and not on a curve, so they show where each mode lies
        // whatever the viscosity. Modes are counted from 0 here, as positions in harmonics.
        const Point place = onChart(waveNumber(picture.settings.start, mode), 0.0);
        if (mode != (int) picture.harmonic)
        {
            g.setColour(pale.withAlpha(0.69f));
            ring(g, place, 2.25f, 0.8f);
            continue;
        }
        g.setColour(gold.withAlpha(0.52f));
        verticalLine(g, place.x, chart().getY(), chart().getBottom());
        light(g, place, gold, 4.0f);
    }
}

// ---- What moves

void View::paint(Graphics& g) const
{
    // The jet is unstable to waves longer than its circumference, which is the same as kR below 1.
    const bool grows = waveNumber(picture.settings.start, (int) picture.harmonic) < 1.0;
    // The status is asked first: a run that has stopped is reported as such, whichever region its
    // wave belongs to.
    const char* const state = picture.status == Status::pinched ? "NECK LIMIT REACHED"
                              : picture.status == Status::failed ? "NUMERICAL HOLD"
                              : grows ? "LONG WAVE  /  GROWTH REGION" : "SHORT WAVE  /  OSCILLATION REGION";
    {
        const Graphics::ScopedSaveState clip(g);
        // A large bulge or a wide gate would otherwise be drawn over the neighbouring panels. The
        // block ends the clip before the caption and the other panels are drawn.
        g.reduceClipRegion(inset(chamber(), 2.0f, 2.0f).toNearestInt());
        drawLiquid(g);
        drawGate(g, picture.settings.gates.neck, neckHandle(), "N", amber);
        drawGate(g, picture.settings.gates.bulge, bulgeHandle(), "B", foam);
        for (std::size_t probe = 0; probe < std::size(probeNames); ++probe)
            drawProbe(g, probe);
        if (picture.status == Status::pinched)
            drawBreak(g);
    }
    caption(g, state, chamberTop(), picture.status == Status::flowing ? foam : amber, 8.5f, true,
            Justification::centredRight);      // over the liquid, which can swell up to there
    drawTraces(g);
    drawNumbers(g);
}

// `depth` is a share of the radius: 1 is the upper surface, -1 the lower one. Beyond its first and last cell the jet ends
// where it begins anew.
Point View::onCell(int cell, float depth) const
{
    // A radius belongs to the middle of its cell, hence the half: with 100 cells, cell 0 stands at
    // 0.005.
    const auto& radii = picture.radii;
    // The seam lies midway between the last cell and the first, so the mean of the two is its
    // radius on a straight line between them. Radii of 1.1 and 1.3 give 1.2 at both ends, and the
    // repeated segments would join without a step.
    if (cell < 0 || cell >= (int) cells)
        return onJet(cell < 0 ? 0.0 : 1.0, depth * (radii.front() + radii.back()) / 2.0f);
    return onJet((cell + 0.5) / (double) cells, depth * radii[(std::size_t) cell]);
}

// Runs from one before the first cell to one past the last, so the line reaches both edges of the
// cell and does not stop half a cell short.
Path View::surface(float depth) const
{
    Path path;
    path.startNewSubPath(onCell(-1, depth));
    for (int cell = 0; cell <= (int) cells; ++cell)
        path.lineTo(onCell(cell, depth));
    return path;
}

void View::drawLiquid(Graphics& g) const
{
    const Path upper = surface(1.0f), lower = surface(-1.0f);
    Path body = upper;
    // The outline goes out along the upper surface and must come back along the lower one from
    // right to left, or it would cross itself. The counter is signed because it ends at -1.
    for (int cell = (int) cells; cell >= -1; --cell)
        body.lineTo(onCell(cell, -1.0f));
    body.closeSubPath();

    // The gradient is fixed to the chamber and does not follow the surface. It runs from 1.75
    // radii above the axis to 1.75 below, so the stop at 0.31 lies about 0.67 above the axis and
    // the one at 0.52 just below it.
    Gradient depth(deep, onJet(0.0, 1.75), deep.darker(0.8f), onJet(0.0, -1.75), false);
    depth.addColour(0.31, Colour(0xff43c9b7).interpolatedWith(foam, 0.45f));
    depth.addColour(0.52, deep.interpolatedWith(foam, 0.59f));
    depth.addColour(0.67, deep);
    g.setGradientFill(depth);
    g.fillPath(body);
    Path sheen;
    // Each line follows the upper surface at a share of its radius, so they draw together at a
    // neck. Gathered in one path they are filled once, and the faint white does not add up where
    // they meet.
    for (const float share : { 0.34f, 0.44f, 0.54f, 0.64f, 0.74f, 0.84f })
        sheen.addPath(surface(share));
    g.setColour(juce::Colours::white.withAlpha(0.06f));
    g.strokePath(sheen, juce::PathStrokeType(0.75f));
    luminousPath(g, upper, foam);
    luminousPath(g, lower, sky);
}

void View::drawGate(Graphics& g, double radius, Point handle, const char* name, Colour colour) const
{
    g.setColour(colour.withAlpha(0.48f));
    // A gate is a radius, so it is drawn on both sides of the axis; the handle sits on the upper
    // line.
    for (const double side : { radius, -radius })
        drawDashes(g, onJet(0.0, side), onJet(1.0, side));
    drawBox(g, Rectangle<float>(13.0f, 13.0f).withCentre(handle), 3.0f, well);
    label(g, name, handle, colour, 9.0f);
}

void View::drawProbe(Graphics& g, std::size_t probe) const
{
    const Colour colour = probeColours[probe];
    const Point handle = probeHandle(probe);
    const double place = picture.settings.gates.probes[probe], radius = picture.reading.probes[probe];
    g.setColour(colour.withAlpha(0.49f));
    drawDashes(g, { handle.x, chamber().getY() + 25.0f }, handle);
    // The two lights ride on the surface at the measured radius, while the handle keeps its height
    // near the chamber's bottom and moves only along the jet.
    light(g, onJet(place, radius), colour, 3.0f);
    light(g, onJet(place, -radius), colour, 2.5f);
    drawBox(g, Rectangle<float>(18.0f, 15.0f).withCentre(handle), 3.0f, well, colour.withAlpha(0.53f), 0.8f);
    label(g, probeNames[probe], handle, colour, 9.0f);
}

void View::drawBreak(Graphics& g) const
{
    // The neck is known by its cell, and the half puts the mark in the middle of it, as onCell()
    // does.
    const Point neck = onJet(((double) picture.reading.neckCell + 0.5) / (double) cells, 0.0);
    g.setColour(amber.withAlpha(0.58f));
    ring(g, neck, 17.0f, 1.0f);
    drawDashes(g, neck.translated(0.0f, -38.0f), neck.translated(0.0f, 38.0f));
    light(g, neck, amber, 3.5f);
}

void View::drawTraces(Graphics& g) const
{
    const Rectangle<float> face = inset(scope(), 10.0f, 10.0f);
    // The first entry of the history is read just below, so an empty one has to be turned away
    // here.
    if (history.isEmpty() || face.isEmpty())
        return;
    // At time 3, with a trace that began at 0, the window is 0 to 14 and the lines grow into it
    // from the left. From 14 on the right end follows the clock, and the left end is the oldest
    // sample or 12 units back, whichever is earlier. The span is thus at least 12 and the division
    // below stays finite.
    const double end = std::max(picture.time, 14.0), start = std::min(end - 12.0, history[0].time);
    const Graphics::ScopedSaveState clip(g);
    g.reduceClipRegion(face.toNearestInt());
    // In the order of Moment::radii: neck, bulge, probe A, probe B. The fainter probe lines come
    // last and lie over the others.
    const std::pair<Colour, float> styles[] = { { amber.withAlpha(0.86f), 1.3f }, { foam.withAlpha(0.86f), 1.3f },
                                                { gold.withAlpha(0.58f), 0.9f }, { lavender.withAlpha(0.58f), 0.9f } };
    for (std::size_t trace = 0; trace < std::size(styles); ++trace)
    {
        Trace line;
        for (std::size_t i = 0; i < history.size(); ++i)
        {
            const auto& [time, radii] = history[i];
            // A radius of 0 is at the bottom, 1 in the middle and 2 at the top, so the middle line
            // of the grid is the starting radius. Larger radii are cut off by the clip.
            line.add(face.getRelativePoint((float) ((time - start) / (end - start)), 1.0f - 0.5f * radii[trace]));
        }
        g.setColour(styles[trace].first);
        g.strokePath(line.path(), juce::PathStrokeType(styles[trace].second));
    }
}

void View::drawNumbers(Graphics& g) const
{
    // Bound by position, so a member added to Picture or moved within it has to be followed here.
    const auto& [settings, model, reading, meanArea, waveAmplitude, radii, time, harmonic, generation, status] = picture;
    const double radius = settings.start.radius;
    Rectangle<float> rest = inset(side(), 10.0f, 0.0f);
    // The figures begin 21 px below the chart, clear of the numbers on its axis.
    rest.removeFromTop(chart().getBottom() + 21.0f - rest.getY());
    rest.removeFromBottom(4.0f);
    caption(g, "BLUE   RAYLEIGH", rest.removeFromTop(13.0f), sky, 8.0f, true);
    caption(g, "TEAL   VISCOUS MODEL", rest.removeFromTop(13.0f), foam, 8.0f, true);
    rest.removeFromTop(7.0f);
    // Lengths in the model are in starting radii and times in capillary units, so both are scaled
    // back here: a neck of 0.8 at a radius of 0.5 mm reads 0.400 mm, and 3 units of 0.002 s read
    // 6.00 ms. The span is fixed during a run, so the mean cross-section stands for the volume.
    const Readout readouts[] = {
        { "Seed wavelength", fixed(wavelength(settings.start, (int) harmonic), 2) + " R", gold },
        { "Ohnesorge", fixed(model.ohnesorge, 4), foam },
        { "Minimum radius", fixed(reading.neck * radius, 3) + " mm", amber },
        { "Probe A", fixed(reading.probes[0] * radius, 3) + " mm", gold },
        { "Probe B", fixed(reading.probes[1] * radius, 3) + " mm", lavender },
        { "Time", fixed(time * model.capillaryTime * 1000.0, 2) + " ms", sky },
        { "Seed mode amplitude", fixed(waveAmplitude, 4) + " R", foam },
        { "Volume / starting volume", fixed(meanArea, 5), pale },
    };
    drawMeters(g, rest.removeFromTop(20.0f * (float) std::size(readouts)), readouts, {}, 10.7f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Point mouse = event.position;
    const bool isLeft = event.mods.isLeftButtonDown();
    // The left button is part of the test, so a right click on a handle inside the liquid passes
    // through to the reversed impulse.
    const auto isNear = [&](Point handle) { return isLeft && mouse.getDistanceFrom(handle) <= 13.0f; };
    // The cell is copied, because a grip calls this after press() has returned. The clamp keeps a
    // probe within the cell when the mouse leaves it, and the floor of 1 px avoids dividing by
    // zero.
    const auto shareOfJet = [cell = liquid()](Point place)
    {
        return std::clamp((place.x - cell.getX()) / std::max(cell.getWidth(), 1.0f), 0.0f, 1.0f);
    };
    // The reach of 13 px is more than half the 18 px between the two handles, so with both probes
    // at one place a press midway is near both. Probe A is tried first and gets it.
    for (std::size_t probe = 0; probe < std::size(probeNames); ++probe)
        if (isNear(probeHandle(probe)))
            return Grip { .x = probeParameters[probe],
                          .valueAt = [=](Point place) { return Vec { shareOfJet(place), 0.0f }; } };
    if (isNear(neckHandle()) || isNear(bulgeHandle()))
        return Grip { .x = isNear(neckHandle()) ? "jetNeck" : "jetBulge",
                      .valueAt = [cell = liquid()](Point place)
                      {
                          // Undoes onJet() with the same 0.225. In a cell 200 px high a radius is
                          // 45 px, so 54 px from the axis give 1.2, above it or below.
                          const float scale = std::max(0.225f * cell.getHeight(), 1.0f);
                          return Vec { std::abs(place.y - cell.getCentreY()) / scale, 0.0f };
                      } };
    if (isLeft && chart().contains(mouse))
    {
        // A click a fifth of the way along the chart means k = 0.8. The mode with the nearest wave
        // number is chosen; in a tie the lower index stays, as the comparison is strict.
        const double k = widestWaveNumber * shareOf(chart(), mouse).x;
        int nearest = 0;
        const auto distance = [&](int mode) { return std::abs(waveNumber(picture.settings.start, mode) - k); };
        for (int mode = 1; mode < (int) std::size(harmonics); ++mode)
            if (distance(mode) < distance(nearest))
                nearest = mode;
        set("jetMode", (float) nearest);
    }
    else if (liquid().contains(mouse))
        post(event.mods.isRightButtonDown() ? pushBack : pushForward, { shareOfJet(mouse), 0.0f });
    // Choosing a mode and pushing the liquid are done at the press, so no grip is left to drag.
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>, .tabs = tabs };
    return page;
}
} // namespace kelmo::jet
