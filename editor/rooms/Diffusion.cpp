// The chamber with its walkers, into which one injects more, its membrane and probes, and how far each species has spread.
#include "rooms/Diffusion.h"

#include "editor/DisplayPicture.h"
#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::diffusion
{
namespace
{
using namespace hues;

// ---- Controls

constexpr const char* diffusivityHelp =
    "Set the diffusivity in square micrometres per second. Zero keeps this species stationary.";
constexpr const char* passageHelp =
    "Set the probability that an attempted hop through the membrane succeeds. Zero blocks this species.";

// The inject buttons bring an inlet as their position, whereas a click in the chamber posts the
// same two gestures with the place of the mouse.
constexpr ControlRow controls[] = {
    fader("diffusionDA", "D of A").help(diffusivityHelp),
    fader("diffusionDB", "D of B").help(diffusivityHelp),
    fader("diffusionPassA", "Pass A").help(passageHelp),
    fader("diffusionPassB", "Pass B").help(passageHelp),
    fader("diffusionDivider", "Membrane X (µm)")
        .help("Slide the membrane across the chamber, or drag its handle on the map."),
    fader("diffusionProbeRadius", "Probe radius (µm)")
        .help("Set the detection radius for both movable probes. Each particle contributes its first arrival at each "
              "probe."),
    fader("diffusionBurst", "Particles per injection"),
    button("diffusionInjectA", "Inject A").gesture(injectA, inlets[0])
        .help("Inject species A at the left inlet. Left-click the chamber to inject it anywhere."),
    button("diffusionInjectB", "Inject B").gesture(injectB, inlets[1])
        .help("Inject species B at the right inlet. Right-click the chamber to inject it anywhere."),
    toggle("diffusionMembrane", "Membrane")
        .help("Enable the membrane so each species crosses with its own probability."),
    toggle("diffusionAbsorb", "Absorb walls")
        .help("Remove walkers that reach an outside wall. In reflection mode walkers stay inside."),
    toggle("diffusionDensity", "Density overlay")
        .help("Show a smoothed concentration map beneath the individual walkers."),
};
// The probes' coordinates have no row here, as they are set by dragging on the map. The entries
// with a lone number are gaps.
constexpr LayoutRow rows[] = {
    { 36, { "diffusionDA", "diffusionDB" } },
    { 36, { "diffusionPassA", "diffusionPassB" } },
    { 36, { "diffusionDivider" } },
    { 36, { "diffusionProbeRadius" } },
    { 36, { "diffusionBurst" } },
    { 25, { "diffusionInjectA", "diffusionInjectB" } },  { 5 },
    { 25, { "diffusionMembrane", "diffusionAbsorb" } },  { 5 },
    { 27, { "diffusionDensity" } },                      { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour speciesColours[] = { Colour(0xff7adfd9), Colour(0xfffa9ac5) };
const Colour violet { 0xffaeabff }, pink { 0xfff0a5b5 }, water { 0xff111d28 }, dark { 0xff101925 };

// Places are in micrometres from the centre of the chamber, with y downwards, and onScreen() and
// placeAt() convert them to pixels and back. update() prepares the density image when a new
// picture comes in, and drawChamber() just enlarges it.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    // Becomes 1 while the membrane is on, which is when its handle is drawn and can be grabbed,
    // and 0 otherwise.
    int handles() const override { return picture.settings.membrane; }
    String help() const override
    {
        return "Left-click to inject A, right-click to inject B. Drag a probe or the membrane's top handle to move it.";
    }

private:
    Rectangle<float> chamber() const;
    // Zero for an empty chamber, and placeAt() divides by it. That is why paint() and press()
    // leave early in that case.
    float unit() const { return chamber().getWidth() / (cellColumns * cellSize); }         // px per µm
    // At 100 px per micrometre, the place (1.6, -1) lies 160 px right of the centre and 100 px
    // above it.
    Point onScreen(Vec place) const { return chamber().getCentre() + Point(place.x, place.y) * unit(); }
    Vec placeAt(Point point) const
    {
        const Point way = (point - chamber().getCentre()) / unit();
        return { way.x, way.y };
    }
    Point probe(std::size_t index) const { return onScreen(picture.settings.probes[index]); }
    // Sits on the top edge of the chamber, so the height passed to onScreen() has no effect.
    Point membraneHandle() const
    {
        return { onScreen({ membranePosition(picture.settings), 0.0f }).x, chamber().getY() };
    }

    void drawChamber(Graphics&) const;
    void drawMembrane(Graphics&) const;
    void drawHandle(Graphics&) const;
    void drawWalkers(Graphics&) const;
    void drawProbes(Graphics&) const;
    void drawSpecies(Graphics&) const;
    void drawCounters(Graphics&) const;

    // One pixel per cell. The image is created without clearing, so its pixels mean nothing until
    // update() has written them, and they are left alone while the overlay is off.
    juce::Image density { juce::Image::RGB, cellColumns, cellRows, false };
};

Rectangle<float> View::chamber() const
{
    // The lower 93 px are kept for the counters. In a window 150 px high the bottom is at 57, and
    // the top moves up to it, so the height becomes 0 instead of negative.
    const float bottom = area.getHeight() - 93.0f, top = std::min(94.0f, bottom);
    // Takes 73 % of the width between the 22 px margins, less 14 px; the species panels get the
    // rest. An area 1000 px wide leaves about 684.
    const Rectangle<float> space(22.0f, top, std::max(0.73f * (area.getWidth() - 44.0f) - 14.0f, 0.0f), bottom - top);
    // A single scale for both directions keeps the cells square, and what is left over is split
    // evenly around the chamber.
    const float scale = std::min(space.getWidth() / cellColumns, space.getHeight() / cellRows);
    return Rectangle<float>(cellColumns * scale, cellRows * scale).withCentre(space.getCentre());
}

// Each walker colours its surroundings.
void View::update(const Picture&, const Picture& now)
{
    // Without the overlay the image is not drawn, so the 25 additions per walker are saved.
    if (!now.settings.density)
        return;
    std::array<std::array<std::array<float, 2>, cellColumns>, cellRows> crowd {};
    for (const Picture::Walker& walker : now.inside())
        for (int down = -2; down <= 2; ++down)
            for (int right = -2; right <= 2; ++right)
            {
                // Near a wall part of the 5 by 5 neighbourhood lies outside the grid and has to be
                // skipped. The weight falls with the squared distance: 1 in the walker's own cell,
                // 1/2 beside it, 1/3 diagonally and 1/9 in the corners.
                const int column = walker.cell.column + right, row = walker.cell.row + down;
                if (column >= 0 && column < cellColumns && row >= 0 && row < cellRows)
                    crowd[(std::size_t) row][(std::size_t) column][walker.species] +=
                        1.0f / (float) (1 + right * right + down * down);
            }

    // Write-only access does not promise the old contents, so each pixel has to be set, empty
    // cells included. The loops do that.
    juce::Image::BitmapData pixels(density, juce::Image::BitmapData::writeOnly);
    for (int row = 0; row < cellRows; ++row)
        for (int column = 0; column < cellColumns; ++column)
        {
            const auto [a, b] = crowd[(std::size_t) row][(std::size_t) column];
            // The hue leans towards B by its share: 1 of A and 3 of B give 75 %. An empty cell
            // takes the water colour, which also avoids dividing zero by zero.
            const Colour hue = a + b > 0.0f ? speciesColours[0].interpolatedWith(speciesColours[1], b / (a + b)) : water;
            // The logarithm keeps single walkers visible beside crowds. A sum of 1 mixes in about
            // 16 % of the hue, and from about 20 on it stays at 70 %.
            pixels.setPixelColour(column, row, water.interpolatedWith(hue, std::min(0.23f * std::log1p(a + b), 0.7f)));
        }
}

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, chamber().getCentre(),
              { .title = "Brownian Diffusion", .accent = teal, .subject = "STATISTICAL PHYSICS",
                .hint = "Left-click A  /  Right-click B  /  Drag the probes or the membrane handle",
                .inner = 0xff263b47, .outer = 0xff101925, .edge = teal.withAlpha(0.21f) });
    drawBadge(g, area, "WALKERS IN CHAMBER", pale);
    if (!chamber().isEmpty())
        caption(g, utf8("6.4 × 4.0 µm Chamber"), chamber().translated(0.0f, -23.0f).withHeight(19.0f), pale, 11.1f, true);
}

void View::paint(Graphics& g) const
{
    drawReading(g, area, String(picture.count) + " / " + String((int) mostTracers), ivory);
    if (chamber().isEmpty())
        return;
    drawChamber(g);
    // Drawn after the chamber because the handle is centred on its top edge. Inside the chamber's
    // clip the upper half would be cut off.
    if (picture.settings.membrane)
        drawHandle(g);
    drawSpecies(g);
    drawCounters(g);
}

void View::drawChamber(Graphics& g) const
{
    const Rectangle<float> space = chamber();
    {
        // Holds grid, membrane, walkers and probes inside the walls, for instance a probe's ring
        // near an edge. The block ends before the frame is drawn, so the frame keeps its full
        // width.
        const Graphics::ScopedSaveState clip(g);
        g.reduceClipRegion(space.getSmallestIntegerContainer());
        g.fillAll(water);
        // Goes directly on the water so that grid and walkers stay readable above it.
        if (picture.settings.density)
            drawEnlarged(g, density, space);
        g.setColour(teal.withAlpha(0.12f));
        // Lines one micrometre apart, counted from the centre. The chamber reaches 3.2 to each
        // side and 2.0 up and down, so the lines at -2 and 2 would fall on the walls and are left
        // out.
        for (int x = -3; x <= 3; ++x)
            verticalLine(g, onScreen({ (float) x, 0.0f }).x, space.getY(), space.getBottom());
        for (int y = -1; y <= 1; ++y)
            horizontalLine(g, onScreen({ 0.0f, (float) y }).y, space.getX(), space.getRight());
        if (picture.settings.membrane)
            drawMembrane(g);
        drawWalkers(g);
        drawProbes(g);
    }
    // The frame shows what the walls do: pink if they absorb, teal if they reflect.
    g.setColour((picture.settings.absorb ? pink : teal).withAlpha(0.61f));
    g.drawRect(space, 1.0f);
}

void View::drawMembrane(Graphics& g) const
{
    const Point top = membraneHandle();
    g.setColour(violet.withAlpha(0.095f));
    g.fillRect(chamber().withWidth(11.0f).withX(top.x - 5.5f));
    constexpr float dashes[] = { 5.0f, 4.0f };
    g.setColour(violet.withAlpha(0.72f));
    g.drawDashedLine({ top, { top.x, chamber().getBottom() } }, dashes, 2, 1.25f);
}

void View::drawHandle(Graphics& g) const
{
    // The box is smaller than what press() accepts, which is 14 px around the same centre.
    const Rectangle<float> grip = Rectangle<float>(17.0f, 9.0f).withCentre(membraneHandle());
    drawBox(g, grip, 3.0f, dark, violet, 1.35f);
}

void View::drawWalkers(Graphics& g) const
{
    const auto around = [](Point centre, float size) { return Rectangle<float>(size, size).withCentre(centre); };
    // One pass per species, since each path has a single colour; B comes to lie above A. Circles
    // that overlap within one path are filled once, so the halos of a crowd do not add up.
    for (std::size_t species = 0; species < std::size(speciesColours); ++species)
    {
        Path halos, dots;                      // all at once: alone, each would take twice as long
        for (const Picture::Walker& walker : picture.inside())
            if (walker.species == species)
            {
                halos.addEllipse(around(onScreen(centreOf(walker.cell)), 9.0f));
                dots.addEllipse(around(onScreen(centreOf(walker.cell)), 3.6f));
            }
        g.setColour(speciesColours[species].withAlpha(0.11f));
        g.fillPath(halos);
        g.setColour(speciesColours[species].withAlpha(0.88f));
        g.fillPath(dots);
    }
    eachFlash(Room::card.events, 640.0, [&](const Flash& flash, float age)
    {
        const bool isLoss = flash.contact == Contact::diffusionReject || flash.contact == Contact::diffusionOut;
        g.setColour((isLoss ? pink : teal).withAlpha(0.43f * (1.0f - age)));
        // Flash positions are 1.4 times what onScreen() expects, so 2.8 is brought back to 2 µm.
        // The ring grows from 5 to 24 px as the age goes from 0 to 1, and fades out meanwhile.
        ring(g, onScreen(flash.position * (1.0f / 1.4f)), 5.0f + 19.0f * age, 1.2f);
    });
}

void View::drawProbes(Graphics& g) const
{
    for (std::size_t i = 0; i < picture.settings.probes.size(); ++i)
    {
        g.setColour(violet.withAlpha(0.58f));
        // The outer ring is the true detection radius and scales with the chamber. The inner one
        // stays at 6 px, so there is something to grab however small the radius is.
        ring(g, probe(i), picture.settings.probeRadius * unit(), 1.0f);
        g.setColour(ivory);
        ring(g, probe(i), 6.0f, 1.5f);
        caption(g, i == 0 ? "A" : "B", Rectangle<float>(14.0f, 14.0f).withCentre(probe(i).translated(12.0f, -12.0f)), ivory,
                11.0f, true, Justification::centred);
    }
}

void View::drawSpecies(Graphics& g) const
{
    const float left = chamber().getRight() + 19.0f;
    // The panels match the chamber in height and run from 19 px beside it to the right margin. In
    // a narrow window the width stops at 0.
    Rectangle<float> column = chamber().withX(left).withWidth(std::max(area.getWidth() - 22.0f - left, 0.0f));
    const float height = std::max(0.5f * (column.getHeight() - 10.0f), 0.0f);
    for (std::size_t i = 0; i < picture.species.size(); ++i)
    {
        const Rectangle<float> panel = column.removeFromTop(height);
        column.removeFromTop(10.0f);
        const Colour colour = speciesColours[i];
        drawBox(g, panel, 8.5f, dark.withAlpha(0.66f), colour.withAlpha(0.26f));

        // Bound by position, so the order of the members matters. The number on the right is not
        // stored but is what remains of the count.
        const auto& [count, onTheLeft, meanSquare, expected] = picture.species[i];
        // Five lines with their own heights, 91 px together. In a panel that is too low,
        // removeFromTop() hands out what is left, and the last lines shrink to nothing.
        const struct { String text; Colour colour; float size; bool bold; float height; } lines[] = {
            { i == 0 ? "SPECIES A" : "SPECIES B", colour, 11.0f, true, 18.0f },
            { String(onTheLeft) + " left  /  " + String(count - onTheLeft) + " right", ivory, 12.6f, false, 21.0f },
            { utf8("MEASURED ⟨r²⟩"), pale, 10.2f, true, 16.0f },
            { fixed(meanSquare, 3) + utf8(" µm²"), colour, 15.0f, true, 20.0f },
            { "FREE " + fixed(expected, 3) + utf8(" µm²"), pale, 10.3f, true, 16.0f },
        };
        Rectangle<float> text = inset(panel, 10.0f, 7.0f);
        for (const auto& line : lines)
            caption(g, line.text, text.removeFromTop(line.height), line.colour, line.size, line.bold);
    }
}

void View::drawCounters(Graphics& g) const
{
    // Names and colours are looked up with the same index as the totals, so the three have to keep
    // one order.
    constexpr const char* names[happenings] = { "PASSED", "REJECTED", "PROBE A", "PROBE B", "ABSORBED" };
    const Colour colours[happenings] = { teal, pink, violet, violet, pink };
    Rectangle<float> row(22.0f, chamber().getBottom() + 16.0f, std::max(area.getWidth() - 44.0f, 0.0f), 29.0f);
    // Five equal parts of the width: an area 1000 px wide gives each counter 191.2 px.
    const float width = row.getWidth() / (float) std::size(names);
    for (std::size_t i = 0; i < happenings; ++i)
        caption(g, names[i] + (" " + String(picture.totals[i])), row.removeFromLeft(width), colours[i], 10.7f, true);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Point point = event.position;
    // Holds the view instead of a copied map, so the view has to outlive the drag. The chamber
    // depends on the area alone, so moving a probe or the membrane does not change the conversion
    // under the mouse.
    const auto place = [this](Point now) -> std::optional<Vec> { return placeAt(now); };
    if (chamber().isEmpty())
        return {};
    // A right-click skips the handles, which lets B be injected right on top of a probe.
    if (!event.mods.isPopupMenu())
    {
        // Tested before the chamber's bounds, as half of the handle lies above them. Just x is
        // named, so the height of the mouse has no effect on the membrane.
        if (picture.settings.membrane && membraneHandle().getDistanceFrom(point) <= 14.0f)
            return Grip { .x = "diffusionDivider", .valueAt = place };
        // Where the two probes overlap, A is the one that moves.
        if (probe(0).getDistanceFrom(point) <= 13.0f)
            return Grip { .x = "diffusionProbeAX", .y = "diffusionProbeAY", .valueAt = place };
        if (probe(1).getDistanceFrom(point) <= 13.0f)
            return Grip { .x = "diffusionProbeBX", .y = "diffusionProbeBY", .valueAt = place };
    }
    // Reached when no handle was hit, so grabbing one does not inject anything as well. An
    // injection is a single action, hence no grip afterwards.
    if (chamber().contains(point))
        post(event.mods.isPopupMenu() ? injectB : injectA, placeAt(point));
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    // Given by position: controls, rows, then the maker of the view. This room has no tabs and
    // nothing to bind or refresh.
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::diffusion
