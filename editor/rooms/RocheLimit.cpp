// The grains of the moon, seen from their middle; beside them its orbit to scale, and below how much still holds together.
#include "rooms/RocheLimit.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::roche
{
namespace
{
using namespace hues;

// ---- Controls

constexpr RoomTab tabs[] = {
    { "Orbit", "Set the orbit, material response and local view." },
    { "Cues", "Switch the impact, breakup and detector cues independently." },
};

// The two preset buttons write nothing but the cohesion, so all other faders keep their values
// when one is pressed. The keys rocheDistance and rocheGate are named again by press(), which
// moves the same parameters from the picture; rename them in both places.
constexpr ControlRow controls[] = {
    fader("rocheDistance", "Orbit (R)")
        .help("Set the orbit radius in primary radii and start a new aggregate. You can drag the moon on the orbit dial."),
    fader("rocheDensity", "Density ratio")
        .help("Set the satellite to primary density ratio. This changes the self-gravity and the two reference radii."),
    fader("rocheCohesion", "Cohesion")
        .help("Add breakable tensile links between neighbouring grains. Zero gives a loose aggregate."),
    fader("rocheDamping", "Contact damping")
        .help("Set how much radial relative motion is lost when neighbouring grains are compressed."),
    fader("rocheSpin", "Initial spin").help("Set the aggregate's initial spin relative to the rotating orbit frame."),
    fader("rocheKick", "Impulse")
        .help("Set the magnitude of a disturbance at the clicked sector. MIDI note class chooses the sector and velocity "
              "scales the impulse."),
    fader("rocheGate", "Gate / Hill radius")
        .help("Place two symmetric radial detectors relative to the nominal Hill radius. Drag either gate in the view."),
    fader("rocheClock", "Local clock")
        .help("Set normalized time per real second. The solver limits the total number of substeps at high global speeds."),
    fader("rocheZoom", "Local zoom").help("Zoom the grain and fragment view around the tracked central grain."),
    button("rocheLoose", "Loose").writes("rocheCohesion", [](const Editor&) { return 0.0f; }).resent()
        .help("Use an aggregate held together by self-gravity and contacts."),
    button("rocheBonded", "Bonded").writes("rocheCohesion", [](const Editor&) { return 0.85f; }).resent()
        .help("Compare the same orbit with strong cohesive bonds."),
    toggle("rocheBonds", "Show bonds").help("Show unbroken cohesive links when cohesion is active."),
    toggle("rocheTraces", "Show trails").help("Trace the most recent paths in the rotating frame."),
    button("rocheDisturb", "Disturb aggregate").gesture(mainGesture)
        .help("Kick one sector of the aggregate. Left-click any sector for an outward kick and right-click for an inward "
              "kick."),
};
// Each key must match one in controls, and the number in onTab is an index into tabs: 0 for Orbit,
// 1 for Cues. Entries without keys are gaps of the given height.
constexpr LayoutRow rows[] = {
    { 36, { "rocheDistance", "rocheDensity" }, onTab<0> },
    { 36, { "rocheCohesion", "rocheDamping" }, onTab<0> },
    { 36, { "rocheSpin", "rocheKick" }, onTab<0> },
    { 36, { "rocheGate", "rocheClock" }, onTab<0> },
    { 36, { "rocheZoom" }, onTab<0> },                            { 5, {}, onTab<0> },
    { 25, { "rocheLoose", "rocheBonded" }, onTab<0> },            { 5, {}, onTab<0> },
    { 25, { "rocheBonds", "rocheTraces" }, onTab<0> },            { 5, {}, onTab<0> },
    { 27, { "rocheDisturb" }, onTab<0> },
    eventSwitches(Room::card.events, onTab<1>),
};

// ---- The picture

const Colour ice { 0xff9edce8 }, amber { 0xfff7b58a }, violet { 0xffc7a7f9 };
const Colour dialFace { 0xff151e33 }, fieldFace { 0xff0c1323 };
constexpr double shownTime = 8.0;              // of the history

// A grain has the colour of the gate that it has passed.
Colour colourOf(const Grain& grain) { return grain.gates == 0 ? ice : grain.gates % 2 == 1 ? amber : violet; }

// update() gathers what the picture alone can't tell, the past; paint() draws the latest picture
// with that past on top of paintStill(). The layout functions below are worked out anew at each
// call and shared by drawing and press(), so a handle is hit where it is drawn.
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
        return "Drag the moon on the orbit dial or either radial gate. Click a sector of the grains to disturb it.";
    }

private:
    // Both counts are in grains, because drawHistory() turns them into pixels one to one.
    struct Moment
    {
        double time;
        int largest;
        int lost;
    };
    using Places = std::array<Vec, grainCount>;

    const Settings& settings() const { return picture.settings; }
    const State& state() const { return picture.state; }
    const Clusters& clusters() const { return picture.clusters; }

    // The last argument stays between 157 and 211 px, and its two branches meet without a jump: at
    // a share of 142 both give 157. A content width of 700 has a share of 172.9 and gives 187.9.
    Rectangle<float> field() const
    {
        const float share = 0.247f * content(area).getWidth();
        return fieldBeside(area, 63.0f, 132.0f, share < 142.0f ? 157.0f : std::min(share, 196.0f) + 15.0f);
    }
    // Takes 52 percent of the field's height until that reaches 160 px, at a field about 308 px
    // high; a field of 250 px gives 130. The card gets the rest of the column.
    Rectangle<float> dial() const
    {
        return columnBeside(area, field(), 15.0f).withHeight(std::min(0.52f * field().getHeight(), 160.0f));
    }
    // Starts 10 px below the dial and ends level with the field. On a very low field nothing may
    // be left, and the height then stops at zero and doesn't turn negative.
    Rectangle<float> card() const
    {
        const float top = dial().getBottom() + 10.0f;
        return dial().withY(top).withHeight(std::max(field().getBottom() - top, 0.0f));
    }
    Rectangle<float> strip() const { return content(area).withY(field().getBottom() + 28.0f).withHeight(75.0f); }
    // Half the shorter side of the face stands for 5.3 radii, so a face 106 px high gives 10 px
    // for each primary radius.
    Projection orbits() const                  // in primary radii; shows 5.3 of them
    {
        const Rectangle<float> face = inset(dial(), 9.0f, 15.0f);
        return { face.getCentre(), std::min(face.getWidth(), face.getHeight()) / 2.0f / 5.3f };
    }
    Point moon() const
    {
        return orbits().at(settings().distance * std::cos(state().phase), settings().distance * std::sin(state().phase));
    }
    // At a zoom of 1 the field shows at least 3.8 units of height and 6.7 of width: 380 by 670 px
    // gives 100 px for a unit. The floor of 1 keeps the scale above zero, which the way back
    // through toWorld() in press() needs.
    Projection grains() const                  // the middle grain stays in the middle
    {
        const float scale = std::min(field().getHeight() / 3.8f, field().getWidth() / 6.7f) * settings().zoom;
        return { field().getCentre(), std::max(scale, 1.0f) };
    }
    // Takes the place in the frame of the simulation and subtracts the present centre. Whatever is
    // drawn from a stored position has to come through here, or it would drift away from the
    // grains.
    Point screen(Vec place) const { return grains().at(place - state().centre()); }
    // Follows the zoom between scales of about 20.5 and 127 px for a unit, and stands still
    // outside them. At a scale of 100 the radius is 10.2 px.
    float grainRadius() const { return std::clamp(0.92f * grains().scale / 9.0f, 2.1f, 13.0f); }
    // The lines, their flashes and the hit test in press() all use this distance to both sides of
    // the field's middle. drawCounts() has the same product without the scale, to compare it with
    // grain positions.
    float gate() const { return picture.model.hill * settings().gate * grains().scale; }       // px from the middle

    void drawPrimary(Graphics&) const;
    void drawGates(Graphics&) const;
    void drawTrails(Graphics&) const;
    void drawBonds(Graphics&) const;
    void drawGrain(Graphics&, std::size_t) const;
    void drawCrossings(Graphics&) const;
    void drawDial(Graphics&) const;
    void drawCounts(Graphics&) const;
    void drawHistory(Graphics&) const;

    // 512 entries span the 8 units of shownTime as long as successive times lie about 1/64 or more
    // apart. With closer ones the oldest part of the chart has no line.
    History<Moment, 512> history;
    History<Places, 28> trail;
};

void View::update(const Picture& before, const Picture& now)
{
    // An old past must not be joined to a new aggregate. The time running backwards counts as a
    // restart too, as drawHistory() expects times that rise from entry to entry.
    if (entered || before.state.generation != now.state.generation || now.state.time < before.state.time)
    {
        history.clear();
        trail.clear();
    }
    // A picture with an unchanged time adds nothing. Without this, a simulation at rest would fill
    // both rings with copies and push the real past out. The test for an empty history has to come
    // first, since newest() needs an entry.
    if (!history.isEmpty() && history.newest().time == now.state.time)
        return;
    history.add({ now.state.time, now.clusters.largest, now.state.lost });
    // Lost grains are stored as well, so that index i is the same grain in every entry and in
    // state().grains. drawTrails() leaves them out later.
    Places places;
    std::transform(now.state.grains.begin(), now.state.grains.end(), places.begin(),
                   [](const Grain& grain) { return grain.position; });
    trail.add(places);
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    // Nothing here may read the picture. This view leaves stillDependsOn() at its constant 0, so a
    // change of settings would not show that this layer is out of date.
    drawHeadline(g, area, field().getCentre(),
                 { .title = "ROCHE LIMIT", .accent = ice,
                   .subject = "Tidal fragmentation  /  Self-gravity, grain contacts and breakable bonds",
                   .inner = 0xff2a2d46, .outer = 0xff10121f, .edge = ice.withAlpha(0.23f) });
    drawLowHint(g, area, "Drag the moon or gates  /  Click a sector to disturb the grains");
    drawBox(g, field(), 10.0f, fieldFace, ice.withAlpha(0.21f));
    drawBox(g, dial(), 9.0f, dialFace);
    caption(g, "ORBIT SCALE", inset(dial(), 10.0f, 5.0f).removeFromTop(14.0f), ice, 9.0f, true);
    drawBox(g, card(), 9.0f, dialFace);

    // The titles use the lower 17 of the 28 px that strip() leaves free under the field.
    const Rectangle<float> title = strip().translated(0.0f, -17.0f).withHeight(17.0f);
    caption(g, "AGGREGATE HISTORY", title, pale, 9.0f, true);
    caption(g, "Largest fragment", title, ice, 9.0f, false, Justification::centred);
    caption(g, "Captured by primary", title, amber, 9.0f, false, Justification::centredRight);
    drawBox(g, strip(), 8.0f, fieldFace);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    // The words follow the size of the largest cluster, the colour follows the number of clusters.
    // With some grains captured and the rest in one cluster the badge speaks of fragments but
    // keeps the ice colour.
    drawBadge(g, area, clusters().largest == grainCount ? "INTACT AGGREGATE"
                       : clusters().largest > 0         ? "FRAGMENTS IN ORBIT"
                                                        : "AGGREGATE CAPTURED",
              clusters().count >= 2 ? amber : ice);
    drawLowNote(g, area, "t " + String(state().time, 2), ice);
    {
        // The clip holds for this block. It has to end before the dial, the counts and the
        // history, which lie outside the field.
        const Graphics::ScopedSaveState clip(g);
        g.reduceClipRegion(inset(field(), 2.0f, 2.0f).toNearestInt());
        g.setColour(ice.withAlpha(0.072f));
        // A square is half a unit wide, but at least 21 px, so that the grid doesn't close up when
        // zoomed out: a scale of 100 gives 50 px, while 30 would give 15 and gets 21.
        drawGrid(g, inset(field(), 9.0f, 9.0f), grains().origin, std::max(0.5f * grains().scale, 21.0f));
        drawPrimary(g);
        drawGates(g);
        if (settings().traces)
            drawTrails(g);
        // Trails and bonds come before the grains, which cover the ends of the lines.
        if (settings().bonds && settings().cohesion > 0.0f)
            drawBonds(g);
        for (std::size_t grain = 0; grain < grainCount; ++grain)
            drawGrain(g, grain);
        g.setColour(ivory.withAlpha(0.83f));   // the grain that the view follows
        if (!state().grains[0].lost)
            ring(g, grains().origin, grainRadius() + 3.7f, 1.05f);
        drawCrossings(g);
    }
    drawDial(g);
    drawCounts(g);
    drawHistory(g);
}

// The distance is in primary radii, and dividing by unitLength brings it to the units of the
// grains. The primary's own radius of 1 becomes 1 / unitLength in the same way, so at a distance
// of 2.5 its middle lies 2.5 disc radii left of the frame's origin. The disc is skipped when its
// bounds don't reach the field.
void View::drawPrimary(Graphics& g) const
{
    const float radius = grains().scale / (float) unitLength;
    const Point centre = screen({ -settings().distance / (float) unitLength, 0.0f });
    const Rectangle<float> disc = Rectangle<float>(2.0f * radius, 2.0f * radius).withCentre(centre);
    if (!disc.intersects(field()))
        return;
    g.setGradientFill({ Colour(0xff293858), centre, dialFace, centre.translated(radius, 0.0f), true });
    g.fillEllipse(disc);
    g.setColour(amber.withAlpha(0.56f));
    g.drawEllipse(disc, 1.4f);
}

void View::drawGates(Graphics& g) const
{
    const Rectangle<float> inner = inset(field(), 9.0f, 9.0f);
    const struct { float x; const char* name; Colour colour; } gates[] = { { -gate(), "INNER", amber },
                                                                           { gate(), "OUTER", violet } };
    for (const auto& [offset, name, colour] : gates)
    {
        const float x = field().getCentreX() + offset;
        g.setColour(colour.withAlpha(0.09f));
        g.fillRect(Rectangle<float>(x - 3.0f, inner.getY() + 3.0f, 6.0f, std::max(inner.getHeight() - 6.0f, 0.0f)));
        g.setColour(colour.withAlpha(0.65f));
        verticalLine(g, x, inner.getY(), inner.getBottom());
        // The tag runs from 10 to 24 px below the field's top, so its middle is at 17. press()
        // looks for the gate's handle around that same height; move both together.
        const Rectangle<float> tag(x - 22.0f, inner.getY() + 1.0f, 44.0f, 14.0f);
        drawBox(g, tag, 3.0f, Colour(0xff272d40));
        caption(g, name, tag, colour, 8.0f, true, Justification::centred);
    }
}

// Old positions are drawn against the present centre, not the centre of their own time. The trail
// therefore ends at the grain as drawn now, and the middle grain has a trail too when it has
// drifted. A grain that is lost drops its whole trail.
void View::drawTrails(Graphics& g) const
{
    if (trail.size() < 2)
        return;
    for (std::size_t grain = 0; grain < grainCount; ++grain)
    {
        if (state().grains[grain].lost)
            continue;
        Trace path;
        for (std::size_t i = 0; i < trail.size(); ++i)
            path.add(screen(trail[i][grain]));
        g.setColour(colourOf(state().grains[grain]).withAlpha(0.27f));
        g.strokePath(path, juce::PathStrokeType(1.05f));
    }
}

void View::drawBonds(Graphics& g) const
{
    g.setColour(ice.withAlpha(0.22f + 0.34f * settings().cohesion));
    // Only the first bondCount entries are in use. A bond goes undrawn when it is broken or when
    // either of its grains is lost, even if the bond itself still counts as whole.
    for (const Bond& bond : std::span(state().bonds).first(state().bondCount))
    {
        const Grain &a = state().grains[bond.a], &b = state().grains[bond.b];
        if (!bond.broken && !a.lost && !b.lost)
            g.drawLine({ screen(a.position), screen(b.position) }, 1.1f);
    }
}

void View::drawGrain(Graphics& g, std::size_t index) const
{
    const Grain& grain = state().grains[index];
    const Point place = screen(grain.position);
    // The margin of 16 px is wider than the largest grain radius of 13 and its outline, so a grain
    // at the border slides out and doesn't vanish at once.
    if (!field().expanded(16.0f).contains(place))
        return;
    if (grain.lost)
    {
        g.setColour(amber.withAlpha(0.44f));
        disc(g, place, 2.7f);
        return;
    }
    const float radius = grainRadius();
    const Colour colour = colourOf(grain);
    // Gives neighbouring indices different shades that stay the same from frame to frame. The
    // remainder runs from 0 to 10 and the factor from 0.63 to 0.95: index 1 gives 2 and 0.694,
    // index 5 gives 65 % 11 = 10 and 0.95.
    const Colour stone = colour.withMultipliedBrightness(0.63f + 0.032f * (float) (13 * index % 11));
    g.setGradientFill({ stone.brighter(0.52f), place.translated(-0.26f * radius, -0.35f * radius), stone.darker(0.88f),
                        place.translated(0.88f * radius, 0.68f * radius), true });
    disc(g, place, radius);
    g.setColour(colour.withAlpha(0.42f));
    ring(g, place, radius, 0.85f);
}

void View::drawCrossings(Graphics& g) const
{
    const Rectangle<float> inner = inset(field(), 9.0f, 9.0f);
    // The bar lights up where the gate is now, not at the position kept in the flash, so it stays
    // on its line while the gate is dragged. Half way, at 165 ms, its alpha is down from 0.6 to
    // 0.3.
    eachFlash({ Contact::rocheNear, Contact::rocheFar }, 330.0, [&](const Flash& flash, float age)
    {
        const bool isInner = flash.contact == Contact::rocheNear;
        g.setColour((isInner ? amber : violet).withAlpha(0.6f * (1.0f - age)));
        g.fillRect(inner.withX(field().getCentreX() + (isInner ? -gate() : gate()) - 2.0f).withWidth(4.0f));
    });
}

void View::drawDial(Graphics& g) const
{
    const Projection map = orbits();
    caption(g, "Fluid limit  " + String(picture.model.fluidLimit, 2) + " R",
            inset(dial(), 10.0f, 5.0f).removeFromBottom(14.0f), violet, 9.0f, false);
    g.setColour(violet.withAlpha(0.49f));
    // The limit and the orbit are both in primary radii, so the map's scale alone turns them into
    // pixels, and the two rings can be compared directly.
    ring(g, map.origin, picture.model.fluidLimit * map.scale, 1.0f);
    g.setColour(ice.withAlpha(0.31f));
    ring(g, map.origin, settings().distance * map.scale, 1.0f);
    light(g, map.origin, amber, 0.99f * map.scale);
    light(g, moon(), ice, 4.6f);
    g.setColour(ice.withAlpha(0.51f));
    ring(g, moon(), 8.0f, 1.0f);
}

void View::drawCounts(Graphics& g) const
{
    const float reach = picture.model.hill * settings().gate;
    // Counts the grains that are beyond the gate at this moment, not the crossings. The side
    // mirrors x: with a reach of 1.2 a grain at -1.5 gives 1.5 for the near side and counts, and
    // -1.5 for the far side and doesn't. Captured grains are in neither number.
    const auto beyond = [&](float side)
    {
        return (int) std::ranges::count_if(state().grains, [&](const Grain& grain)
        {
            return !grain.lost && side * (grain.position.x - state().centre().x) > reach;
        });
    };
    const Readout counts[] = {
        { "LARGEST FRAGMENT", String(clusters().largest) + " / " + String(grainCount), ice },
        { "NEAR / FAR GATE", String(beyond(-1.0f)) + "  /  " + String(beyond(1.0f)), amber },
        { "HILL RADIUS", String(picture.model.hill, 3) + " moon radii", violet },
        { "PRIMARY CAPTURE", String(state().lost), amber },
    };
    const Rectangle<float> column = inset(card(), 11.0f, 8.0f);
    drawReadouts(g, column, column.getHeight() / (float) std::size(counts), counts, 15.0f);
}

// A pixel for each grain.
void View::drawHistory(Graphics& g) const
{
    const Rectangle<float> face = inset(strip(), 12.0f, 7.0f);
    // For the first 8 units the curves grow from the left edge; after that the window slides. At
    // time 20 it starts at 12, and an entry of time 16 stands in the middle.
    const double start = std::max(0.0, state().time - shownTime);
    Trace largest, lost;
    for (std::size_t i = 0; i < history.size(); ++i)
    {
        if (history[i].time < start)
            continue;
        const float x = face.getX() + (float) ((history[i].time - start) / shownTime) * face.getWidth();
        largest.add({ x, face.getBottom() - (float) history[i].largest });
        lost.add({ x, face.getBottom() - (float) history[i].lost });
    }
    const Graphics::ScopedSaveState clip(g);
    g.reduceClipRegion(inset(strip(), 2.0f, 2.0f).toNearestInt());
    luminousPath(g, largest, ice);
    luminousPath(g, lost, amber);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    // The order decides who gets the press: first the moon's orbit, within 14 px of its ring, then
    // the gates, then the grains. The two grips keep a copy of the projection from the moment of
    // the press, so a scale that changes during the drag doesn't shift the value under the mouse.
    const Point mouse = event.position;
    const bool isLeft = event.mods.isLeftButtonDown();
    if (field().isEmpty())
        return {};
    // The moon does not wait for the mouse, so one can take its orbit anywhere.
    if (isLeft && std::abs(mouse.getDistanceFrom(orbits().origin) - settings().distance * orbits().scale) <= 14.0f)
        return Grip { .x = "rocheDistance",
                      .valueAt = [map = orbits()](Point now) { return Vec { length(map.toWorld(now)), 0.0f }; } };
    // A gate can be taken at its tag alone, so that a click farther down its line still reaches
    // the grains. The absolute offset serves both gates: with gate() at 120, a press 110 px left
    // of the middle is 10 px off and hits. For the same reason valueAt drops the sign of x.
    const bool onRail = std::abs(mouse.y - (field().getY() + 17.0f)) < 13.0f;
    if (isLeft && onRail && std::abs(std::abs(mouse.x - field().getCentreX()) - gate()) <= 20.0f)
        return Grip { .x = "rocheGate", .valueAt = [map = grains(), hill = picture.model.hill](Point now)
                      { return Vec { std::abs(map.toWorld(now).x) / hill, 0.0f }; } };

    // This place is relative to the centre grain, so the centre is subtracted from each grain
    // before comparing, and the kick is posted in the same relative units. The limit is a squared
    // distance: 0.38 is a reach of about 0.62 units. The field is tested as well, because the
    // projection goes on beyond its border. A kick is over with the press and returns no grip.
    const Vec place = grains().toWorld(mouse);
    const bool isNear = std::ranges::any_of(state().grains, [&](const Grain& grain)
    {
        const Vec way = grain.position - state().centre() - place;
        return !grain.lost && dot(way, way) <= 0.38f;
    });
    if (field().contains(mouse) && isNear)
        post(isLeft ? kickOutwards : kickInwards, place);
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    // The page holds spans, not copies, so the arrays it points to must live as long as the
    // program, as these constants do.
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>, .tabs = tabs };
    return page;
}
} // namespace kelmo::roche
