// The water, what lies in it and what falls on it, drawn anew for every frame.
#include "editor/ScopeDrawing.h"
#include "editor/Tank.h"
#include "editor/Theme.h"
#include "editor/WaveSurfaceShading.h"
#include "world/WaveParameters.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
using juce::Colour;
using juce::Graphics;
using juce::Point;
using juce::Rectangle;

namespace
{
Rectangle<float> disc(Point<float> centre, float diameter)
{
    return Rectangle<float>(diameter, diameter).withCentre(centre);
}

// Half of the line's thickness lies outside the diameter, so the ring needs an area of diameter +
// thickness: 21.2 px for 20 and 1.2.
void drawRing(Graphics& g, Point<float> centre, float diameter, float thickness, Colour colour)
{
    const OnlyWithin small(g, disc(centre, diameter + thickness));
    g.setColour(colour);
    g.drawEllipse(disc(centre, diameter), thickness);
}

Colour colourOf(Contact contact)
{
    switch (contact)
    {
        case Contact::drop:    return palette::accent;
        case Contact::reflect: return palette::cyan;
        case Contact::cancel:  return cancellationColour;
        default:               return palette::violet;
    }
}
} // namespace

// Paints from the bottom up: the water, the grains on it, the stroke and the handles, then flashes
// and spheres, so that what falls covers what lies in the water. Without room only the backdrop
// and the captions are drawn.
void Tank::paint(Graphics& g)
{
    // Lives until paint returns, so it spans the whole frame.
    const Pace::Painting painting(pace);
    const SurfaceView now = view();
    // The boundary comes in units of the tank. Flatness squeezes only its height: at a tilt of 37
    // degrees it is about 0.8, and 100 px become 80.
    juce::Path outline = waveView::boundary(tankShape);
    outline.applyTransform(juce::AffineTransform::scale(now.scale, now.scale * now.flatness)
                               .translated(now.centre.x, now.centre.y));
    if (now.scale <= 0.0f)
        paintBackdrop(g, now, outline);
    else
    {
        if (beadView)
            paintBeads(g, now, outline);
        else
            paintWater(g, now, outline);
        if (showGrains)
            paintGrains(g, now);
        paintStroke(g, now);
        paintPickups(g, now);
        if (oscillatorMode && !isPlate())
            paintOscillators(g, now, outline);
        paintMovingSource(g, now);
        paintFlashes(g, now);
        paintSpheres(g, now);
    }
    paintCaptions(g);
}

// From above this goes straight to the window in each frame; aslant, paintBeads has it painted
// into the water picture, under the beads.
void Tank::paintBackdrop(Graphics& g, const SurfaceView& now, const juce::Path& outline)
{
    // The values in braces are what the drawing depends on besides the bounds: the view, the tilt,
    // the outline's shape and the line of the slow region. Anything new that it reads belongs in
    // this list.
    backdrop.draw(g, getLocalBounds(), { (float) beadView, now.flatness, (float) tankShape, (float) experiment },
                  [&](Graphics& still)
    {
        const auto panel = getLocalBounds().toFloat();
        still.setGradientFill({ Colour(0xff192939), panel.getCentre(), Colour(0xff0a0f19), panel.getTopLeft(), true });
        still.fillRoundedRectangle(panel, 12.0f);
        still.setColour(palette::edge);
        still.drawRoundedRectangle(panel.reduced(0.5f), 12.0f, 1.0f);
        if (beadView && now.scale > 0.0f)
            paintDish(still, now, outline);
    });
}

// ---- From above

void Tank::paintWater(Graphics& g, const SurfaceView& now, const juce::Path& outline)
{
    // The backdrop lies under the water picture, which covers the area of the grid only, and the
    // rim comes last to cover the water's edge.
    paintBackdrop(g, now, outline);
    const bool isNew = waterPicture.fit(g, now.area().getSmallestIntegerContainer());
    // The tank's shape is not in this list, because the picture holds the whole grid and the
    // outline is applied only when it is drawn. As in paintBeads, changesTo is called even for a
    // new picture.
    if (waterLook.changesTo(heights, contrast, contours, blocked, experiment) || isNew)
    {
        // The shading has a fixed size whatever the window's, and is then stretched over the
        // grid's area. Region, barriers and grid are painted after that, at the size of the
        // window, so they stay sharp.
        waveView::shadeSurface(shading, heights, contrast, contours);
        waterPicture.enlarge(shading, now.area());
        waterPicture.paint([&](Graphics& still)
        {
            paintSlowRegion(still, now);
            paintBarriers(still, now);
            paintGrid(still, now);
        });
    }
    waterPicture.draw(g, outline);
    paintRim(g, outline);
}

// Three strokes on the same line, each narrower than the one before: the dark one still shows for
// 3 px on both sides of the bright one, (9.5 - 3.5) / 2.
void Tank::paintRim(Graphics& g, const juce::Path& outline) const
{
    g.setColour(Colour(0xff090f17));
    g.strokePath(outline, juce::PathStrokeType(9.5f));
    g.setGradientFill(downThrough(outline, Colour(0xffc1eef2), Colour(0xff35556b)));
    g.strokePath(outline, juce::PathStrokeType(3.5f));
    g.setColour(palette::type.withAlpha(0.35f));
    g.strokePath(outline, juce::PathStrokeType(1.0f));
}

void Tank::paintGrid(Graphics& g, const SurfaceView& now) const
{
    const auto area = now.area();
    g.setColour(palette::type.withAlpha(0.07f));
    for (int line = -4; line <= 4; ++line)
        g.drawVerticalLine(juce::roundToInt(now.centre.x + now.scale * (float) line), area.getY(), area.getBottom());
    for (int line = -3; line <= 3; ++line)
        g.drawHorizontalLine(juce::roundToInt(now.centre.y + now.scale * (float) line), area.getX(), area.getRight());
}

// Right of a slanted line the water is shallow, and its waves are slower.
void Tank::paintSlowRegion(Graphics& g, const SurfaceView& now) const
{
    if (experiment != WaveExperiment::refraction)
        return;
    // The line runs through the middle of the tank: its x is 0.46 times its y, so it leans from
    // the left at the top to the right at the foot.
    constexpr float slant = 0.46f;
    const auto top = now.project({ -slant * tankY, -tankY }), foot = now.project({ slant * tankY, tankY });
    // Aslant only the line is drawn, and paintDish clips it to the outline.
    if (!beadView)
    {
        juce::Path region;
        region.startNewSubPath(top);
        region.lineTo(now.project({ tankX, -tankY }));
        region.lineTo(now.project({ tankX, tankY }));
        region.lineTo(foot);
        region.closeSubPath();
        g.setColour(palette::violet.withAlpha(0.13f));
        g.fillPath(region);
    }
    g.setColour(palette::violet.withAlpha(0.65f));
    g.drawLine({ top, foot }, 1.2f);
}

// Only for the view from above; aslant, blocked cells are beads of another colour. The mask holds
// the experiment's obstacle as well as drawn barriers.
void Tank::paintBarriers(Graphics& g, const SurfaceView& now) const
{
    for (int cell = 0; cell < WaveLab::gridSize; ++cell)
    {
        if (!blocked[(std::size_t) cell])
            continue;
        // The extra 0.35 px lets neighbouring squares overlap, so no seams show between them.
        const auto square = disc(now.project(WaveLab::centreOf(cell)), now.cell() + 0.35f);
        g.setColour(Colour(0xff243a49));
        g.fillRect(square);
        // One row up is one row's count of cells lower in the index. In the top row this is
        // negative, which counts as no neighbour, so of a vertical run only the uppermost cell
        // gets the light edge.
        const int above = cell - WaveLab::columns;
        if (above >= 0 && blocked[(std::size_t) above])
            continue;
        g.setColour(palette::type.withAlpha(0.26f));       // light on its upper edge
        g.fillRect(square.withHeight(1.0f));
    }
}

// ---- What lies in the water

void Tank::paintStroke(Graphics& g, const SurfaceView& now) const
{
    // A single point makes no line yet.
    if (stroke.count < 2)
        return;
    juce::Path line;
    line.startNewSubPath(now.project(stroke.points[0]));
    for (int i = 1; i < stroke.count; ++i)
        line.lineTo(now.project(stroke.points[(std::size_t) i]));
    g.setColour(palette::type);
    g.strokePath(line, juce::PathStrokeType(1.55f));
}

void Tank::paintGrains(Graphics& g, const SurfaceView& now) const
{
    // Only the first grainCount entries are in use, and the count must not exceed the array's
    // size. Grains are drawn on still water in both views.
    for (const WaveSurface::Grain& grain : std::span(surface.grains).first((std::size_t) surface.grainCount))
        drawDot(g, now.project({ grain.x, grain.y }), 3.2f,
                 grain.still >= 10 ? palette::accent.withAlpha(0.74f) : palette::type.withAlpha(0.74f));
}

void Tank::paintPickups(Graphics& g, const SurfaceView& now) const
{
    for (int pickup = 0; pickup < WaveLab::pickupCount; ++pickup)
    {
        // The shift binds tighter than the &. A mask of 5, binary 101, shows pickups 0 and 2.
        if ((pickupMask >> pickup & 1) == 0)
            continue;
        const Vec place = pickups[(std::size_t) pickup];
        // Aslant the marker rides on the waves; from above heightAt gives 0.
        const Point<float> centre = now.project(place, heightAt(place));
        const Colour colour = pickupColours[(std::size_t) pickup];
        // The size of the wave at the pickup, full from 0.25 on. A height of 0.1 or -0.1 gives
        // 0.4, thus an outer ring of 20 + 7.2 = 27.2 px with an opacity of 0.32.
        const float level = std::min(std::abs(WaveLab::read(heights, place)) * 4.0f, 1.0f);

        drawRing(g, centre, 20.0f + 18.0f * level, 1.2f, colour.withAlpha(0.12f + 0.5f * level));
        // The dark disc covers the water under the marker, so it has to come before the coloured
        // ring and the dot.
        drawDot(g, centre, 14.0f, palette::background.withAlpha(0.92f));
        if (pickupMode && pickup == selectedPickup)
            drawRing(g, centre, 18.4f, 1.2f, palette::type.withAlpha(0.77f));
        drawRing(g, centre, 14.0f, 1.75f, colour);
        drawDot(g, centre, 4.0f, colour);
        const auto label = disc(centre.translated(20.0f, -11.0f), 14.0f).toNearestInt();
        write(g, pickupParameters[pickup][5], label, textFont(12.0f, true), palette::type);
    }
}

void Tank::paintOscillators(Graphics& g, const SurfaceView& now, const juce::Path& outline) const
{
    const auto places = oscillators();
    if (!beadView)
    {
        // The clip ends with this block, so a handle that lies beyond the wall is still drawn
        // whole.
        const Graphics::ScopedSaveState inside(g);
        g.reduceClipRegion(outline);
        g.setColour(palette::accent.withAlpha(0.31f));
        constexpr float dashes[] = { 3.0f, 5.0f };
        g.drawDashedLine({ now.project(places[0]), now.project(places[1]) }, dashes, 2, 1.0f);
    }
    constexpr const char* letters[] = { "A", "B" };
    const Colour colours[] = { palette::accent, Colour(0xfff0a7cf) }, outOfWater(0xfff5a38c);
    for (std::size_t which = 0; which < places.size(); ++which)
    {
        // Neither beyond the wall, nor on the obstacle, nor on a drawn barrier. cellOf gives the
        // nearest cell for places off the grid, so the index stays valid.
        const bool wet = isOpenWater(places[which]) && !blocked[(std::size_t) cellOf(places[which])];
        const Colour colour = wet ? colours[which] : outOfWater;
        // Read from the processor at each paint, not from the last snapshot. At 0 the glow
        // vanishes and the outline turns faint, but the handle can still be seen.
        const float level = processor.storedValue(waveOscillatorIds[which][2]);
        const Point<float> centre = now.project(places[which]);
        const auto handle = disc(centre, 22.0f);

        g.setGradientFill({ colour.withAlpha(0.38f * level), centre, colour.withAlpha(0.0f),
                            centre.translated(-18.0f, 0.0f), true });
        g.fillEllipse(disc(centre, 36.0f));
        g.setColour(palette::background);
        g.fillRoundedRectangle(handle, 5.0f);
        const Colour line = colour.withAlpha(level > 0.0f ? 0.95f : 0.33f);
        g.setColour(line);
        g.drawRoundedRectangle(handle, 5.0f, dragOscillator == (int) which ? 2.0f : 1.2f);
        write(g, letters[which], handle.toNearestInt(), textFont(13.0f, true), line, juce::Justification::centred);
    }
}

// ---- What happens to it

void Tank::paintMovingSource(Graphics& g, const SurfaceView& now) const
{
    if (!movingSource)
        return;
    const Point<float> centre = now.project(*movingSource);
    drawRing(g, centre, 20.0f, 1.1f, palette::accent.withAlpha(0.35f));
    drawDot(g, centre, 6.4f, palette::accent);
}

void Tank::paintFlashes(Graphics& g, const SurfaceView& now) const
{
    // The stamps must come from this same clock for the age to mean anything.
    const double time = juce::Time::getMillisecondCounterHiRes();
    // Age is a share of the lifetime: after 250 of 625 ms it is 0.4, so the ring is 27.2 px wide
    // and its opacity 0.54. Old entries are skipped, not removed.
    for (const auto& [event, stamp] : flashes)
        if (const auto age = (float) ((time - stamp) / flashLifetime); event.serial != 0 && age < 1.0f)
        {
            const Point<float> centre = now.project(event.position);
            const Colour colour = colourOf(event.contact).withAlpha((1.0f - age) * 0.9f);
            drawRing(g, centre, 2.0f * (4.0f + 24.0f * age), 1.65f, colour);
            drawDot(g, centre, 4.5f, colour);
        }
}

void Tank::paintSpheres(Graphics& g, const SurfaceView& now) const
{
    for (std::size_t sphere = 0; sphere < sphereHeights.size(); ++sphere)
    {
        // A height of 0 or less means that no sphere is in the air in this slot.
        if (sphereHeights[sphere] <= 0.0f)
            continue;
        // The shadow marks the spot on still water below the sphere, and the line ties the two
        // together, as height alone would be hard to read.
        const Point<float> water = now.project(spherePositions[sphere]);
        const Point<float> centre = now.above(spherePositions[sphere], sphereHeights[sphere]);
        g.setColour(juce::Colours::black.withAlpha(0.45f));
        g.fillEllipse(Rectangle<float>(14.0f, 8.0f).withCentre(water));
        g.setColour(palette::accent.withAlpha(0.35f));
        g.drawLine({ water, centre }, 1.0f);
        const auto ball = disc(centre, 16.0f);
        g.setGradientFill(juce::ColourGradient::vertical(palette::accent, ball.getY(), palette::accent.darker(0.35f),
                                                         ball.getBottom()));
        g.fillEllipse(ball);
    }
}

// ---- Texts

void Tank::paintCaptions(Graphics& g) const
{
    // Each strip is cut from what the ones before it left: head, line below it, then the hint at
    // the bottom.
    auto rest = getLocalBounds().reduced(16, 9);
    constexpr const char* titles[2][2] = { { "WAVE FIELD", "PLATE MODES" }, { "WAVE SURFACE", "CHLADNI SURFACE" } };
    auto head = rest.removeFromTop(16);
    // Both flags serve as indices, false as 0 and true as 1. The title takes 180 px from the left,
    // and the legend gets the remainder.
    write(g, titles[beadView][isPlate()], head.removeFromLeft(180), tracked(11.5f), palette::cyan);
    if (!pickupMode)
        paintLegend(g, head);

    auto line = rest.removeFromTop(18);
    // Below this the text, with its one decimal, could read 0.0 dB.
    if (peakReduction >= 0.1f)
        write(g, utf8("Peak protection  −") + juce::String(peakReduction, 1) + " dB", line, textFont(13.0f),
              palette::accent);
    else
        write(g, utf8(isPlate() ? "f ∝ m² + n²" : "∂²u/∂t² = c²∇²u"), line, textFont(13.0f), palette::soft);
    write(g, hint(), rest.removeFromBottom(18), textFont(12.5f), palette::soft);
}

void Tank::paintLegend(Graphics& g, Rectangle<int> area) const
{
    // Each entry cuts its place from the right of the local copy of the area, so Trough, called
    // first, stands rightmost. Together they take 56 + 8 + 50 = 114 px.
    const auto entry = [&](const char* name, Colour colour, int width)
    {
        auto place = area.removeFromRight(width);
        drawDot(g, place.removeFromLeft(12).toFloat().getCentre(), 7.0f, colour);
        write(g, name, place.withTrimmedLeft(3), textFont(12.0f), palette::soft);
    };
    entry("Trough", waveView::troughColour, 56);
    area.removeFromRight(8);
    entry("Crest", waveView::crestColour, 50);
}

// The modes can be on together and the first match wins: on a plate, for instance, the hint for
// dropping spheres does not appear.
juce::String Tank::hint() const
{
    if (oscillatorMode)
        return "Drag A and B to place the oscillators, then start a burst";
    if (pickupMode)
        return "Double-click water to add a pickup   /   Right-click C or D to remove";
    if (drawBarrier)
        return "Draw a reflecting barrier freehand";
    if (isPlate())
        return "Click to excite the plate";
    if (dropMode)
        return "Click to release a sphere above the water";
    return "Click to excite  /  Shift-click reverses phase";
}
} // namespace kelmo
