// The field of magnets, which one paints up or down, and the loop that its magnetization draws as the field swings.
#include "rooms/Ising.h"

#include "editor/Backdrop.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::ising
{
namespace
{
using namespace hues;

// ---- Controls

float criticalTemperature(const Editor&) { return 2.2691853f; }        // 2 / ln(1 + √2), of an endless field

// The last button writes its value through a function, so the number stands in one place. The
// badge in paintStill() shows the same temperature as plain text and has to be changed with it.
constexpr ControlRow controls[] = {
    choice("isingInitial", "Initial domains")
        .help("Reseed the lattice as random, fully aligned, or divided into two domains."),
    fader("isingTemperature", "Temperature (kT/J)"),
    fader("isingField", "Field offset (H/J)"),
    fader("isingRate", "Sweeps per second")
        .help("One sweep attempts as many stochastic spin updates as there are lattice sites."),
    fader("isingAmplitude", "Cycle amplitude"),
    fader("isingFrequency", "Field cycles / s"),
    fader("isingOrder", "Ordering |M|")
        .help("Play a note when the magnitude of the average spin passes this threshold."),
    toggle("isingCycle", "Cycle field")
        .help("Sweep the field back and forth to draw a dynamical hysteresis curve."),
    button("isingCritical", "Set critical T").writes("isingTemperature", criticalTemperature)
        .help("Apply the exact zero-field reference for an infinite square lattice (kT/J = 2.269185...)."),
};
constexpr LayoutRow rows[] = {
    { 45, { "isingInitial" } },     { 7 },
    { 36, { "isingTemperature" } },
    { 36, { "isingField" } },
    { 36, { "isingRate" } },
    { 36, { "isingAmplitude" } },
    { 36, { "isingFrequency" } },
    { 36, { "isingOrder" } },
    { 27, { "isingCycle" } },       { 6 },
    { 27, { "isingCritical" } },    { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour orange { 0xfff6b576 }, blue { 0xff6abbce };               // up and down
// A magnetization of exactly zero takes the colour of up, so there is no third colour to handle.
Colour colourOf(float magnetization) { return magnetization >= 0.0f ? orange : blue; }

// One point of the hysteresis loop, the field (H/J) and the mean spin at the same instant. Both
// must come from the same state, or the loop is distorted.
struct Moment
{
    float field;
    float magnetization;
};

// paintStill() uses nothing but the area, so unlike views whose still part shows settings, this
// one counts no changes. Spins, readings and the loop belong to paint().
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
        return "Paint spins up with the left mouse button or down with the right. Cycle the field to trace the "
               "magnetization loop.";
    }

private:
    using Cell = juce::Point<int>;

    Rectangle<float> lattice() const;
    // Sites are numbered row by row from the top left. With 28 to a side, site 30 is in column 2
    // of row 1.
    Rectangle<float> tile(int site) const
    {
        const float size = lattice().getWidth() / side;
        return Rectangle<float>(size, size).withPosition(
            lattice().getPosition() + Point((float) (site % side), (float) (site / side)) * size);
    }
    Rectangle<float> column() const            // on the right, as high as the lattice
    {
        const float width = std::max(0.4f * area.getWidth() - 27.0f, 0.0f);
        return lattice().withX(area.getWidth() - 23.0f - width).withWidth(width);
    }
    Rectangle<float> meters() const { return column().withHeight(std::min(0.43f * column().getHeight(), 139.0f)); }
    Rectangle<float> plot() const
    {
        // The strips taken off hold the figures around the plot: 21 px on the left for the
        // magnetization, 15 px below for the field, and part of the 32 px above for the caption.
        return column().withTrimmedTop(meters().getHeight() + 32.0f).withTrimmedBottom(15.0f).withTrimmedLeft(21.0f);
    }
    Moment now() const { return { effectiveField(picture.state, picture.settings), magnetization(picture.state) }; }
    float fieldRange() const;
    std::optional<Cell> cellAt(Point) const;
    void paintTo(std::optional<Cell>& last, Point, int down) const;

    void drawMagnets(Graphics&) const;
    void drawField(Graphics&, bool up) const;
    void drawReadings(Graphics&) const;
    void drawLoop(Graphics&) const;

    History<Moment, 320> loop;
    // Mutable because painting is const yet has to fill them. A bool is the index, so down must
    // stay first.
    mutable std::array<Backdrop, 2> fields;    // all down and all up; made when they are first painted
};

Rectangle<float> View::lattice() const
{
    // Takes 59% of the width less margins, while column() takes 40% less its own. At 1000 by 600
    // the lattice is 457 px wide and ends at 523.5, and the column starts at 604.
    const Rectangle<float> space(26.0f, 91.0f, std::max(0.59f * area.getWidth() - 52.0f, 0.0f),
                                 std::max(area.getHeight() - 143.0f, 0.0f));
    const float size = std::min(space.getWidth(), space.getHeight());
    return Rectangle<float>(size, size).withCentre(space.getCentre());
}

// As far as the field has been, in half units.
float View::fieldRange() const
{
    float farthest = std::max(1.0f, std::abs(now().field));
    for (std::size_t i = 0; i < loop.size(); ++i)
        farthest = std::max(farthest, std::abs(loop[i].field));
    // Rounding up to half units keeps the axis from stretching with every small change: a farthest
    // field of 1.3 gives 1.5. The minimum of 1 also makes the range fit to divide by.
    return std::ceil(2.0f * farthest) / 2.0f;
}

void View::update(const Picture& before, const Picture& now)
{
    // A new generation or a sweep count that went back means that the lattice started afresh, so
    // old points no longer belong to the curve. This has to come first: the emptied loop then
    // takes its first point below.
    if (now.state.generation != before.state.generation || now.state.sweeps < before.state.sweeps)
        loop.clear();
    // Without new sweeps nothing is added, so a halted simulation does not fill the history with
    // copies of one point. The parameter now hides the method of that name here.
    if (loop.isEmpty() || now.state.sweeps != before.state.sweeps)
        loop.add({ effectiveField(now.state, now.settings), magnetization(now.state) });
}

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, area.getCentre(),
              { .title = "Ising Magnetism", .accent = orange, .subject = "STATISTICAL MECHANICS",
                .inner = 0xff2d2532, .outer = 0xff11151e, .edge = orange.withAlpha(0.23f) });
    drawBadge(g, area, "ZERO-FIELD REFERENCE", pale);
    drawReading(g, area, "Critical kT/J  2.269", orange, 14.0f);
    drawHint(g, area, "Left drag: up", orange);
    drawHint(g, area.withTrimmedLeft(85.0f), "Right drag: down", blue);
    if (lattice().isEmpty() || plot().isEmpty())
        return;

    drawBox(g, lattice().expanded(8.0f), 8.0f, Colour(0xff151923), orange.withAlpha(0.2f));
    drawBox(g, meters(), 9.0f, Colour(0xff1e2230), orange.withAlpha(0.2f));

    const Rectangle<float> face = plot();
    caption(g, "MAGNETIZATION VS. FIELD", column().withY(face.getY() - 21.0f).withHeight(21.0f), orange, 10.4f, true);
    drawBox(g, face, 5.0f, Colour(0xff151a24));
    for (const int level : { -1, 0, 1 })
    {
        // The factor 0.46 must equal the one in drawLoop(), or the curve would not meet its lines.
        // In a plot 200 px high the levels 1 and -1 lie 92 px from the middle.
        const float y = face.getCentreY() - 0.46f * face.getHeight() * (float) level;
        g.setColour(pale.withAlpha(level == 0 ? 0.3f : 0.14f));
        horizontalLine(g, y, face.getX(), face.getRight());
        caption(g, String(level), { face.getX() - 21.0f, y - 7.0f, 16.0f, 14.0f }, pale, 10.0f, false,
                Justification::centredRight);
    }
    g.setColour(pale.withAlpha(0.28f));
    verticalLine(g, face.getCentreX(), face.getY(), face.getBottom());
    caption(g, "H/J", face.withY(face.getBottom()).withHeight(15.0f), pale, 10.0f, false, Justification::centred);
}

void View::paint(Graphics& g) const
{
    drawNote(g, area, String(picture.state.sweeps) + " Monte Carlo sweeps", pale, false);
    // Everything below measures by the lattice or the plot, so a window too small for either gets
    // just the sweep count.
    if (lattice().isEmpty() || plot().isEmpty())
        return;
    drawMagnets(g);
    eachFlash({ Contact::isingBurst, Contact::isingSeed }, 410.0, [&](const Flash& flash, float age)
    {
        g.setColour(ivory.withAlpha(0.71f * (1.0f - age)));
        const Point place = lattice().getRelativePoint(0.5f + flash.position.x / 8.0f, 0.5f + flash.position.y / 5.0f);
        // The radius is counted in tiles, growing from 1.25 to 3.35 of them, so a flash covers the
        // same magnets at any window size.
        ring(g, place, (1.25f + 2.1f * age) * lattice().getWidth() / side, 1.7f);
    });
    drawReadings(g);
    drawLoop(g);
}

// There is a picture with all magnets up and one with all down: a sweep only changes from which of them each comes. To
// draw 784 round corners anew would take longer than all the rest.
void View::drawMagnets(Graphics& g) const
{
    const auto draw = [&](bool up)
    {
        fields[up].draw(g, lattice().getSmallestIntegerContainer(), { lattice().getX(), lattice().getY() },
                        [&](Graphics& field) { drawField(field, up); });
    };
    // The whole field is laid down as if all magnets pointed down, and the other picture then
    // covers the tiles that point up.
    draw(false);
    juce::RectangleList<int> magnetsUp;
    for (int site = 0; site < sites; ++site)
        if (picture.state.spins[(std::size_t) site] > 0)
            magnetsUp.addWithoutMerging(tile(site).toNearestIntEdges());
    const Graphics::ScopedSaveState clip(g);
    // The result is false when nothing remains to be drawn, as with all magnets down. The saved
    // state above ends the clip with this method, before the flashes and readings are drawn.
    if (g.reduceClipRegion(magnetsUp))
        draw(true);
}

void View::drawField(Graphics& g, bool up) const
{
    // The ground has to be opaque. The tiles on it are translucent, and a down magnet would
    // otherwise show through the up picture.
    g.fillAll(Colour(0xff151923));
    for (int site = 0; site < sites; ++site)
    {
        // A fixed pattern from the row and the column, in nine steps from 0 to 0.192, that keeps
        // large domains from looking flat. Column 2 of row 1 gives 17 % 9 = 8, the strongest.
        const float shimmer = 0.024f * (float) ((3 * (site / side) + 7 * (site % side)) % 9);
        const float size = tile(site).getWidth(), reach = 0.17f * size;
        drawBox(g, inset(tile(site), 0.55f, 0.55f), std::min(0.14f * size, 1.7f),
                (up ? orange : blue).withAlpha(0.62f + shimmer));

        const Point centre = tile(site).getCentre();
        g.setColour(ivory.withAlpha(up ? 0.15f : 0.12f));
        horizontalLine(g, centre.y, centre.x - reach, centre.x + reach);
        // Up is marked with a plus and down with a minus, so the directions differ by more than
        // their colour.
        if (up)
            verticalLine(g, centre.x, centre.y - reach, centre.y + reach);
    }
}

void View::drawReadings(Graphics& g) const
{
    const auto [field, magnetization] = now();
    const Readout readings[] = {
        { "Magnetization M", fixed(magnetization, 3), colourOf(magnetization) },
        { "Applied field H/J", fixed(field, 3), ivory },
        { "Energy per spin", fixed(energyPerSpin(picture.state, picture.settings), 3), blue },
        { "Accepted flips", fixed(100.0 * picture.state.acceptance, 1) + "%", ivory },
    };
    drawMeters(g, inset(meters(), 12.0f, 9.0f).removeFromTop(4.0f * 29.0f), readings, pale.withAlpha(0.12f));
}

void View::drawLoop(Graphics& g) const
{
    const Rectangle<float> face = plot();
    // Taken once for the whole curve, since fieldRange() goes through the entire loop.
    const float range = fieldRange();
    const auto placeOf = [&](const Moment& moment)
    {
        return face.getCentre() + Point(0.47f * face.getWidth() * moment.field / range,
                                        -0.46f * face.getHeight() * moment.magnetization);
    };
    // Begins at 1 because a segment needs the point before it. With no points or one, nothing is
    // drawn. Later segments are more opaque, which shows the direction of travel.
    for (std::size_t i = 1; i < loop.size(); ++i)
    {
        g.setColour(colourOf(loop[i].magnetization).withAlpha(0.13f + 0.54f * (float) i / (float) loop.size()));
        g.drawLine({ placeOf(loop[i - 1]), placeOf(loop[i]) }, 1.35f);
    }
    // Placed from the current state and not from the last stored point, so it follows a field that
    // is changed between two sweeps.
    light(g, placeOf(now()), colourOf(now().magnetization), 3.0f);

    const Rectangle<float> scale = face.withY(face.getBottom()).withHeight(15.0f);
    caption(g, fixed(-range, 1), scale, pale, 10.0f, false);
    caption(g, fixed(range, 1), scale, pale, 10.0f, false, Justification::centredRight);
}

// ---- The mouse

std::optional<View::Cell> View::cellAt(Point point) const
{
    if (!lattice().contains(point))
        return {};
    const Point place = (point - lattice().getPosition()) * (side / lattice().getWidth());
    // Rounding can carry a point at the far edge to the index side, which is one too many. The
    // minimum brings it back to the last cell.
    return Cell(std::min((int) place.x, side - 1), std::min((int) place.y, side - 1));
}

// Also what the mouse skipped on its way.
void View::paintTo(std::optional<Cell>& last, Point point, int down) const
{
    // Remembers the new cell even when it is none. A stroke that leaves the lattice and returns
    // therefore starts again instead of drawing a line across.
    const std::optional<Cell> from = std::exchange(last, cellAt(point));
    // Moving within one cell posts nothing, so a spin is not set again with each small motion.
    if (!last || last == from)
        return;
    const Cell start = from.value_or(*last), way = *last - start;
    // The longer axis sets the number of steps, so no cell on the way is jumped over. From (3, 4)
    // to (6, 5) the three steps post (4, 4), (5, 5) and (6, 5). On the first touch start and end
    // coincide, and one step posts that cell.
    const int steps = std::max({ std::abs(way.x), std::abs(way.y), 1 });
    for (int step = 1; step <= steps; ++step)
    {
        const Point cell = start.toFloat() + way.toFloat() * ((float) step / (float) steps);
        post(Room::launchAction, { std::nearbyint(cell.x), std::nearbyint(cell.y) }, {}, down);
    }
}

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (!cellAt(event.position))
        return {};
    // In JUCE this includes a click with Ctrl held on macOS, so one can paint down without a right
    // button.
    const int down = event.mods.isPopupMenu() ? 1 : 0;
    // The lambda owns the last cell, hence mutable. A new press makes a new lambda with none, so
    // separate strokes are not joined.
    return Grip { .jumps = true,
                  .moved = [this, down, last = std::optional<Cell>()](Point point) mutable { paintTo(last, point, down); },
                  .aims = true };
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::ising
