// The bench from above: charges with their field lines and levels of potential, the probe, and the tracer on its way.
#include "rooms/Electrostatic.h"

#include "common/Turn.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::electrostatic
{
namespace
{
using namespace hues;

// ---- Controls

constexpr const char* sourceHelp = "Set the signed source charge. At zero the source is inactive and its handle remains "
                                   "movable.";
// The ids return in the rows below and must match them. The places of the charges and of the probe
// have no fader here and are set through the grips in View::press.
constexpr ControlRow controls[] = {
    fader("electricAQ", "Source A charge").help(sourceHelp),
    fader("electricBQ", "Source B charge").help(sourceHelp),
    fader("electricCQ", "Source C charge").help(sourceHelp),
    fader("electricTracerQ", "Tracer charge")
        .help("Choose the tracer charge. A neutral tracer moves in a straight line."),
    fader("electricTracerMass", "Tracer mass").help("Set the inertial mass of the tracer. Its acceleration is qE/m."),
    fader("electricGate", "Potential gate")
        .help("A note plays when the tracer crosses this potential contour. The direction selects a higher or lower note."),
    fader("electricRate", "Presentation speed"),
    button("electricRelease", "Release tracer").gesture(mainGesture)
        .help("Release a tracer from rest at the movable probe. MIDI pitch class sets launch direction and velocity sets "
              "impulse."),
    toggle("electricGrounded", "Ground plane")
        .help("Add a grounded conducting plane. Opposite-sign mirror charges enforce zero potential at its surface."),
    toggle("electricContours", "Contours")
        .help("Display lines of equal potential. The bright white contour marks the current sound gate."),
};
// Rows without ids are gaps. There are no tabs in this room, so the rows show together.
constexpr LayoutRow rows[] = {
    { 36, { "electricAQ" } },
    { 36, { "electricBQ" } },
    { 36, { "electricCQ" } },
    { 36, { "electricTracerQ" } },
    { 36, { "electricTracerMass" } },
    { 36, { "electricGate" } },
    { 36, { "electricRate" } },                         { 5 },
    { 27, { "electricRelease" } },                      { 6 },
    { 25, { "electricGrounded", "electricContours" } }, { 5 },
    eventSwitches(Room::card.events),
};

// In the order of settings.sources, since View::press picks the pair with the index that
// sourceNear() found.
constexpr const char* sourceIds[][2] = { { "electricAX", "electricAY" }, { "electricBX", "electricBY" },
                                         { "electricCX", "electricCY" } };

// ---- The field as lines, in the bench's units

struct FieldMap
{
    // Paths stay in bench units until drawMap() brings them to the screen, so a new window size
    // does not call for a new map.
    Path lines;                                // along which a charge is pushed
    Path negative, positive, gate;             // levels of potential
};

// Follows the field from a place in steps of equal length. Direction is 1 to go along the field
// and -1 to go against it.
void addFieldLine(Path& path, const Settings& settings, Vec place, float direction)
{
    // Together with the 190 steps this limits a line to about 13 units, so one that circles or
    // wanders comes to an end.
    constexpr float pace = 0.069f;
    const auto wayFrom = [&](Vec from, float distance)
    {
        const Vec strength = at(settings, from).strength;
        const float size = length(strength);
        // Dividing by the size makes the step independent of the field's strength. Where the field
        // all but vanishes there is no direction to follow, and the zero way spares a division by
        // nearly nothing.
        return size < 0.001f ? Vec {} : strength * (distance * direction / size);
    };
    path.startNewSubPath(place.x, place.y);
    // A line also ends when it leaves the bench or meets a source. If its start already touches
    // one, no step is taken.
    for (int step = 0; step < 190 && contains(place) && !touchesSource(settings, place); ++step)
    {
        // Takes the direction found half a step ahead and applies it to the whole step. In a
        // curved field this keeps closer to the true line than the direction at the start would.
        const Vec way = wayFrom(place + wayFrom(place, 0.5f * pace), pace);
        // A proper step has a squared length of about 0.0048, so this catches the zero way from a
        // place without direction.
        if (dot(way, way) < 1.0e-6f)
            return;
        place = place + way;
        path.lineTo(place.x, place.y);
    }
}

// From the positive charges, where there are any.
void addFieldLines(Path& path, const Settings& settings)
{
    const auto& sources = settings.sources;
    // When positive charges exist they alone send out lines, and the negative ones receive them.
    // With none, the lines start at the negative charges and are followed backwards. Starting from
    // both would draw many of them twice.
    const bool fromPositive = std::any_of(sources.begin(), sources.end(), [](const Source& source)
                                          { return source.isPresent() && source.charge > 0.0f; });
    for (const Source& source : sources)
        for (int line = 0; line < 14 && source.isPresent() && (source.charge > 0.0f) == fromPositive; ++line)
        {
            // Fourteen starts lie evenly on a circle of 0.285 units, about 25.7 degrees apart,
            // beginning at the right. The circle has to lie outside the reach of touchesSource(),
            // or the lines would end where they begin.
            const Vec way = turned({ 0.285f, 0.0f }, (float) fullTurn * (float) line / 14.0f);
            addFieldLine(path, settings, source.place + way, fromPositive ? 1.0f : -1.0f);
        }
}

// A level of potential crosses the edges of a cell whose ends lie on different sides of it.
void addLevel(Path& path, Rectangle<float> cell, const std::array<double, 4>& potential, double level)
{
    // Clockwise from the upper left, and the potentials must come in the same order. Crossing i
    // then lies on the edge between corner i and the next.
    const Point corners[] = { cell.getTopLeft(), cell.getTopRight(), cell.getBottomRight(), cell.getBottomLeft() };
    Point crossings[4];
    std::size_t found = 0;
    for (std::size_t i = 0, next = 1; i < 4; ++i, next = (next + 1) % 4)
    {
        // A corner exactly on the level counts as above it. Every corner thus has a definite side,
        // and going round the cell gives 0, 2 or 4 crossings, which always pair up.
        if ((potential[i] < level) == (potential[next] < level))
            continue;
        // Assumes that the potential changes evenly along the edge. From 0.4 to 0.8, the level
        // 0.55 lies at 0.15 / 0.4 = 0.375 of the way. The ends are on different sides, so the
        // divisor is not zero.
        const double share = (level - potential[i]) / (potential[next] - potential[i]);
        crossings[found++] = corners[i] + (corners[next] - corners[i]) * (float) share;
    }

    // Where it crosses all four, the middle tells which corners belong together.
    const double middle = (potential[0] + potential[1] + potential[2] + potential[3]) / 4.0;
    // With four crossings, opposite corners share a side. If the middle sides with the upper left
    // corner, pairs 0-1 and 2-3 cut off the other two corners. If not, starting at 1 gives pairs
    // 1-2 and 3-0, which cut off the upper left and the lower right.
    const std::size_t first = found == 4 && (potential[0] < level) != (middle < level) ? 1 : 0;
    // The remainder leads the last pair back to crossing 0. Without crossings the loop does not
    // run, so there is no remainder by zero.
    for (std::size_t pair = first; pair < first + found; pair += 2)
    {
        path.startNewSubPath(crossings[pair % found]);
        path.lineTo(crossings[(pair + 1) % found]);
    }
}

// Measures the potential once at each grid corner and reuses it for all levels. Neighbouring cells
// read the same values, so their line pieces meet on the common edge.
void addLevels(FieldMap& map, const Settings& settings)
{
    constexpr int columns = 56, rowCount = 30;
    constexpr float width = 2.0f * benchRight / columns, height = (benchBottom - benchTop) / rowCount;
    const auto cell = [](int column, int row)
    {
        return Rectangle<float>(-benchRight + width * (float) column, benchTop + height * (float) row, width, height);
    };
    // One more than the cells in both directions, as the last row and column need their far
    // corners too: 31 by 57 values for 30 by 56 cells.
    double potential[rowCount + 1][columns + 1];               // at the cells' upper left corners
    for (int row = 0; row <= rowCount; ++row)
        for (int column = 0; column <= columns; ++column)
            potential[row][column] = at(settings, { cell(column, row).getX(), cell(column, row).getY() }).potential;

    const double gate = settings.gate;
    for (const double level : { -3.3, -2.0, -1.15, -0.55, 0.55, 1.15, 2.0, 3.3, gate })
    {
        // The gate is asked for first, so a fixed level that equals it is not drawn in a charge
        // colour. A gate at 2.0 takes the fixed level 2.0 into its own path.
        Path& path = level == gate ? map.gate : level < 0.0 ? map.negative : map.positive;
        for (int row = 0; row < rowCount; ++row)
            for (int column = 0; column < columns; ++column)
            {
                // The lower two values are handed over in reverse to keep the clockwise order that
                // addLevel() expects.
                const double *const above = &potential[row][column], *const below = &potential[row + 1][column];
                addLevel(path, cell(column, row), { above[0], above[1], below[1], below[0] }, level);
            }
    }
}

// Field lines are made in any case. With contours switched off the three level paths stay empty,
// the gate among them, and drawMap() then has nothing to stroke for them.
FieldMap mapOf(const Settings& settings)
{
    FieldMap map;
    addFieldLines(map.lines, settings);
    if (settings.contours)
        addLevels(map, settings);
    return map;
}

// Names the settings on which the lines depend. The probe and the tracer are left out, so dragging
// the probe does not rebuild the map. A setting that comes to shape the field must be added here,
// or old lines would stay on the screen.
bool haveSameMap(const Settings& a, const Settings& b)
{
    return a.sources == b.sources && a.grounded == b.grounded && a.gate == b.gate && a.contours == b.contours;
}

// ---- The picture

const Colour orange(0xffffb374), blue(0xff7bc3fa), green(0xffa4e9cf), dark(0xff101827);

// Keeps three things between frames: the field's lines, which are costly to trace, the tracer's
// trail, which the picture does not hold, and the throw being aimed. Everything else is read from
// the picture while painting.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    // Grounding changes the lower edge that paintStill() draws, and this number tells the two
    // looks apart. Another setting used there would have to enter into it as well.
    float stillDependsOn() const override { return picture.settings.grounded ? 1.0f : 0.0f; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag A, B or C to move the charges. Move the field probe by clicking the map. Double-click to release a "
               "tracer, or Shift-drag to give it a launch velocity.";
    }

private:
    struct Throw                               // from the tracer's start to the mouse
    {
        Vec from;
        Vec to;
    };

    Rectangle<float> bench() const;
    // One scale serves both axes, since bench() keeps the proportions of the bench.
    float scale() const { return bench().getWidth() / (2.0f * benchRight); }    // in px
    // The exact inverse of placeUnder(), and the two must change together. The horizontal origin
    // lies in the middle, while heights count from benchTop and grow downwards as on the screen.
    Point screen(Vec place) const
    {
        return { bench().getCentreX() + scale() * place.x, bench().getY() + scale() * (place.y - benchTop) };
    }
    Vec placeUnder(Point mouse) const
    {
        return { (mouse.x - bench().getCentreX()) / scale(), (mouse.y - bench().getY()) / scale() + benchTop };
    }
    // On a small bench a source keeps 8 pixels, enough to carry its sign.
    float sourceSize() const { return std::max(8.0f, sourceRadius * scale()); }

    void drawBoard(Graphics&) const;
    void drawEdge(Graphics&) const;
    void drawMap(Graphics&) const;
    void drawTrail(Graphics&) const;
    void drawSource(Graphics&, int index) const;
    void drawProbe(Graphics&, const Field&) const;
    void drawEvents(Graphics&) const;
    void drawReadings(Graphics&, const Field&) const;

    std::optional<int> sourceNear(Vec) const;
    Grip throwFrom(Vec);

    // Empty until the first update, which therefore builds the map in any case.
    std::optional<Settings> mapped;            // what the field's lines were drawn for
    FieldMap map;
    History<Vec, 256> trail;
    // Present just while a throw is being dragged, and its presence is what makes paint() draw the
    // arrow.
    std::optional<Throw> aim;
};

Rectangle<float> View::bench() const
{
    // Leaves 22 at both sides, 88 above and 84 below, and gives the bench 73 percent of the width
    // less 18. The rest is for the readings. An area 1000 wide gives 0.73 * 956 - 18, which is
    // about 680.
    const Rectangle<float> space(22.0f, 88.0f, std::max(0.73f * std::max(area.getWidth() - 44.0f, 0.0f) - 18.0f, 0.0f),
                                 std::max(area.getHeight() - 172.0f, 0.0f));
    const float height = benchBottom - benchTop;
    // The smaller ratio wins, so the whole bench fits, and it is then centred in what is left
    // over.
    const float unit = std::min(space.getWidth() / (2.0f * benchRight), space.getHeight() / height);
    return space.withSizeKeepingCentre(unit * 2.0f * benchRight, unit * height);
}

void View::update(const Picture& before, const Picture& now)
{
    // Traces the lines again after a change that matters to them. The settings and the map are
    // stored together, or the next comparison would be made against the wrong lines.
    if (!mapped || !haveSameMap(*mapped, now.settings))
    {
        mapped = now.settings;
        map = mapOf(now.settings);
    }
    const State& was = before.state;
    const State& is = now.state;
    // A new generation or a step count that has fallen back means a new run. The clearing comes
    // before the adding below, so that the new place becomes the first of the fresh trail and no
    // line leads over from the old one.
    if (is.generation != was.generation || is.steps < was.steps)
        trail.clear();
    // Adds a place when the tracer has advanced. An active tracer without a trail is added even
    // before its first step, so that the line begins at its start.
    if (is.steps != was.steps || (is.active && trail.isEmpty()))
        trail.add(is.position);
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, bench().getCentre(),
              { .title = "Electrostatic Bench", .accent = orange, .subject = "ELECTROSTATICS",
                .hint = "Drag charges or probe  /  Double-click to release  /  Shift-drag to throw",
                .inner = 0xff252945, .outer = 0xff101827, .edge = blue.withAlpha(0.18f) });
    if (bench().isEmpty())
        return;
    caption(g, "FIELD MAP", bench().translated(0.0f, -22.0f).withHeight(18.0f), blue, 11.0f, true);
    drawBoard(g);
    drawEdge(g);
}

void View::drawBoard(Graphics& g) const
{
    g.setColour(Colour(0xff141c2d));
    g.fillRect(bench());
    g.setColour(blue.withAlpha(0.105f));
    // One line for each whole unit, here from -4 to 4 and below from -2 to 2. The grid can thus be
    // read as a ruler.
    for (int x = -4; x <= 4; ++x)
        verticalLine(g, screen({ (float) x, 0.0f }).x, bench().getY(), bench().getBottom());
    for (int y = -2; y <= 2; ++y)
        horizontalLine(g, screen({ 0.0f, (float) y }).y, bench().getX(), bench().getRight());
}

void View::drawEdge(Graphics& g) const
{
    const Rectangle<float> frame = bench();
    g.setColour(blue.withAlpha(0.23f));
    g.drawRect(frame, 1.0f);
    const Rectangle<float> name(frame.getX(), frame.getBottom() + 13.0f, frame.getWidth(), 18.0f);
    if (!picture.settings.grounded)
        return caption(g, "OPEN BOUNDARY", name, pale, 10.6f, true);
    // The grounded plane is the lower edge of the bench, and the strong line and its hatching are
    // drawn there alone.
    caption(g, "GROUND  /  V = 0", name, green, 10.6f, true);
    g.setColour(green);
    g.drawLine({ frame.getBottomLeft(), frame.getBottomRight() }, 2.0f);
    g.setColour(green.withAlpha(0.48f));
    // Short slanting strokes every 10 pixels below the edge. The limits hold them back from both
    // corners.
    for (float x = frame.getX() + 3.0f; x < frame.getRight() - 6.0f; x += 10.0f)
        g.drawLine(x, frame.getBottom(), x - 4.0f, frame.getBottom() + 6.0f, 1.0f);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    if (bench().isEmpty())
        return;
    // Worked out once and shared, so the arrow at the probe and the figures beside the bench show
    // the same field.
    const Field field = at(picture.settings, picture.settings.probe);
    // The readings lie to the right of the bench and must be drawn before the clip below, which
    // stays in force for the rest of this method.
    drawReadings(g, field);

    g.reduceClipRegion(bench().getSmallestIntegerContainer());
    drawMap(g);
    drawTrail(g);
    // Later sources cover earlier ones. sourceNear() relies on this order when two lie at the same
    // place.
    for (int source = 0; source < 3; ++source)
        drawSource(g, source);
    drawProbe(g, field);
    if (picture.state.active)
        light(g, screen(picture.state.position), green, 4.4f);
    if (aim)
    {
        g.setColour(ivory.withAlpha(0.66f));
        g.drawArrow({ screen(aim->from), screen(aim->to) }, 1.5f, 8.0f, 10.0f);
    }
    drawEvents(g);
}

void View::drawMap(Graphics& g) const
{
    const Point origin = screen({});
    // Turns bench units into pixels at the time of drawing. The widths below are applied after it
    // and so remain in pixels at any size. The gate comes last in the list to lie above the other
    // lines.
    const auto toScreen = juce::AffineTransform::scale(scale()).translated(origin.x, origin.y);
    const struct { const Path& path; Colour colour; float width; } lines[] = {
        { map.lines, green.withAlpha(0.27f), 0.8f },
        { map.negative, blue.withAlpha(0.45f), 0.8f },
        { map.positive, orange.withAlpha(0.45f), 0.8f },
        { map.gate, ivory.withAlpha(0.7f), 1.3f },
    };
    for (const auto& [path, colour, width] : lines)
    {
        g.setColour(colour);
        g.strokePath(path, juce::PathStrokeType(width), toScreen);
    }
}

void View::drawTrail(Graphics& g) const
{
    // A single place makes no line.
    if (trail.size() < 2)
        return;
    Path path;
    path.startNewSubPath(screen(trail[0]));
    for (std::size_t i = 1; i < trail.size(); ++i)
        path.lineTo(screen(trail[i]));
    luminousPath(g, path, green);
}

void View::drawSource(Graphics& g, int index) const
{
    const Source& source = picture.settings.sources[(std::size_t) index];
    const Point centre = screen(source.place);
    const float size = sourceSize();
    // Presence is tested before the sign wherever it is used, since a charge of zero would
    // otherwise pass for a negative one.
    const bool isPositive = source.charge > 0.0f;
    const Colour colour = !source.isPresent() ? pale : isPositive ? orange : blue;
    const Rectangle<float> disc = Rectangle<float>(2.0f * size, 2.0f * size).withCentre(centre);
    // An inactive source is drawn as a mere ring. It has to stay visible because it can still be
    // dragged.
    if (source.isPresent())
        light(g, centre, colour, size);
    else
    {
        g.setColour(pale.withAlpha(0.32f));
        ring(g, centre, size, 1.0f);
    }
    caption(g, !source.isPresent() ? "0" : isPositive ? "+" : utf8("−"), disc, source.isPresent() ? dark : pale, 15.0f,
            true, Justification::centred);
    caption(g, String::charToString((juce::juce_wchar) ('A' + index)),
            Rectangle<float>(16.0f, 16.0f).withCentre(centre.translated(size + 10.0f, size + 10.0f)), colour, 11.1f, true,
            Justification::centred);
}

void View::drawProbe(Graphics& g, const Field& field) const
{
    const Point centre = screen(picture.settings.probe);
    const float strength = length(field.strength);
    if (strength > 0.001f)
    {
        // The arrow grows from 14 to 36 pixels and then stays at that length. A strength of 0.5
        // gives 25, and 1 or more gives 36, so a probe close to a charge does not draw across the
        // whole bench. Dividing by the strength is why very weak fields are skipped.
        const Vec way = field.strength * ((14.0f + 22.0f * std::min(strength, 1.0f)) / strength);
        g.setColour(green.withAlpha(0.77f));
        g.drawArrow({ centre, centre.translated(way.x, way.y) }, 1.3f, 6.0f, 7.0f);
    }
    g.setColour(green);
    ring(g, centre, 7.0f, 1.45f);
    ring(g, centre, 2.0f, 1.15f);
}

void View::drawEvents(Graphics& g) const
{
    eachFlash(Room::card.events, 700.0, [&](const Flash& flash, float age)
    {
        // The ring fades as it widens. At an age of 0.5 it has a radius of 20 and an opacity of
        // 0.325. Contact with a source is orange, any other event green.
        g.setColour((flash.contact == Contact::electricSource ? orange : green).withAlpha(0.65f * (1.0f - age)));
        ring(g, screen(flash.position), 5.0f + 30.0f * age, 1.35f);
    });
}

void View::drawReadings(Graphics& g, const Field& field) const
{
    const auto& [settings, state] = picture;
    // Charge times potential plus half the mass times the squared speed. A charge of 1 at a
    // potential of 0.8, with mass 2 and a squared speed of 0.09, gives 0.8 + 0.09 = 0.89. While
    // the tracer moves through an unchanged field the two parts trade with each other.
    const double energy = settings.tracerCharge * at(settings, state.position).potential
                          + 0.5 * settings.tracerMass * dot(state.velocity, state.velocity);
    const struct { const char* name; String value; Colour colour; } readings[] = {
        { "PROBE POTENTIAL V", fixed(field.potential, 3), blue },
        { "FIELD STRENGTH |E|", fixed(length(field.strength), 3), green },
        { "FIELD  Ex / Ey", fixed(field.strength.x, 2) + " / " + fixed(field.strength.y, 2), pale },
        { "TRACER ENERGY", state.active ? fixed(energy, 3) : utf8("—"), orange },
    };
    Rectangle<float> column = bench().withLeft(bench().getRight() + 22.0f).withRight(area.getWidth() - 22.0f);
    for (const auto& [name, value, colour] : readings)
    {
        // A box takes the bench height over 4.3, but 63 at most. A bench 215 high gives boxes of
        // 50.
        const Rectangle<float> box = column.removeFromTop(std::min(bench().getHeight() / 4.3f, 63.0f));
        column.removeFromTop(6.0f);
        drawBox(g, box, 7.0f, dark.withAlpha(0.6f), colour.withAlpha(0.24f));
        Rectangle<float> text = inset(box, 10.0f, 5.0f);
        caption(g, name, text.removeFromTop(17.0f), colour, 10.3f, true);
        caption(g, value, text, ivory, 19.0f, true);
    }
}

// ---- The mouse

std::optional<int> View::sourceNear(Vec place) const
{
    std::optional<int> nearest;
    // The reach is 12 pixels or 0.24 units, whichever is more. At 40 pixels per unit that is 0.3
    // units, and at 100 it is 0.24. It shrinks with each hit, so the nearest source remains.
    float shortest = std::max(12.0f / scale(), 0.24f);
    for (int source = 0; source < 3; ++source)
    {
        // Sources with zero charge are measured too, which keeps them movable.
        const float distance = length(picture.settings.sources[(std::size_t) source].place - place);
        if (distance > shortest)
            continue;
        nearest = source;                      // of two at one place the one that lies on top
        shortest = distance;
    }
    return nearest;
}

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Vec place = placeUnder(event.position);
    // Presses outside the bench are left alone, so the grips below start from a place on it.
    if (!event.mods.isLeftButtonDown() || !contains(place))
        return {};
    // Tested before the sources, so that a throw can also begin right beside or on top of a
    // charge.
    if (event.mods.isShiftDown())
        return throwFrom(place);

    const auto valueAt = [this](Point mouse) { return std::optional(placeUnder(mouse)); };
    if (const std::optional<int> source = sourceNear(place))
        return Grip { .x = sourceIds[*source][0], .y = sourceIds[*source][1], .valueAt = valueAt };
    // The first click of the pair has already brought the probe here, and the release then starts
    // from it. A double click on a source returns above and releases nothing.
    if (isDoubleClick(event))
        post(mainGesture);
    // Anywhere else the probe is taken, and it jumps to the mouse rather than waiting to be hit.
    return Grip { .x = "electricMeterX", .y = "electricMeterY", .valueAt = valueAt, .jumps = true };
}

Grip View::throwFrom(Vec place)
{
    // Begins and ends at the same place, so the arrow has no length until the mouse moves. The
    // callbacks below read aim without asking, hence it must be set before they can run and last
    // until the drag has ended.
    aim = { place, place };
    return {
        .moved = [this](Point mouse) { aim->to = placeUnder(mouse); },
        .released = [this](Point mouse)
        {
            // One unit of drag makes a speed of 2.2. Two units would make 4.4 and are scaled by 4
            // / 4.4 to the limit, which keeps the direction. A release without movement has speed
            // 0, takes the factor 1 and so avoids a division by zero.
            const Vec velocity = (placeUnder(mouse) - aim->from) * 2.2f;
            const float speed = length(velocity), fastest = 4.0f;
            post(ActionKind::launchElectrostatic, aim->from, velocity * (speed > fastest ? fastest / speed : 1.0f));
        },
        .ended = [this] { aim.reset(); },
        .aims = true,
    };
}
} // namespace

const RoomPage& Room::page()
{
    // Static for the sake of the returned reference. The members are given by position, so their
    // order must follow that in RoomPage.
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::electrostatic
