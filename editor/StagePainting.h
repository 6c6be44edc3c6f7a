// One picture of the Particle Lab: what its layers share while they are drawn.
#pragma once

#include "editor/Controls.h"
#include "editor/ScopeDrawing.h"
#include "editor/Stage.h"

#include <cmath>
#include <initializer_list>
#include <span>

namespace kelmo
{
// Of the wind zones, the Escape Arena's rings and the portals.
inline const juce::Colour zoneColours[] = { palette::cyan, palette::violet, palette::accent };

// Made afresh for each paint and gone after it. It works out the scale, the origin, the container
// and the outline once, so that the layers agree on them; the drawing methods are const and change
// nothing but the graphics they draw on.
struct Stage::Painting
{
    // Keeps references to the view, its snapshot and the graphics, so all three have to outlive
    // the object, and the snapshot must not change until the picture is done.
    Painting(const Stage& view, juce::Graphics& graphics)
        : stage(view), g(graphics), snapshot(view.snapshot), bounds(view.getLocalBounds().toFloat()),
          scale(view.scale()), origin(view.toScreen({})), container(view.boundary()), outline(pathFor(container)),
          now(juce::Time::getMillisecondCounterHiRes())
    {
    }

    void paint() const;

private:
    using Colour = juce::Colour;
    using Path = juce::Path;
    using Point = juce::Point<float>;
    using Area = juce::Rectangle<float>;

    // ---- Shapes
    Point screen(Vec point) const { return stage.toScreen(point); }
    static Area around(Point centre, float radius) { return Area(2.0f * radius, 2.0f * radius).withCentre(centre); }
    static Point onCircle(Point centre, float radius, float angle)     // 0 to the right, growing clockwise
    {
        return centre + Point(std::cos(angle), std::sin(angle)) * radius;
    }
    Path pathFor(const Boundary&) const;
    void disc(Point centre, float radius, Colour colour) const
    {
        drawDot(g, centre, 2.0f * radius, colour);
    }
    // A line of this thickness reaches half of it beyond the radius; the margin of a whole
    // thickness leaves room for the smoothed edge too.
    void circle(Point centre, float radius, Colour colour, float thickness = 1.0f) const
    {
        const OnlyWithin small(g, around(centre, radius + thickness));
        g.setColour(colour);
        g.drawEllipse(around(centre, radius), thickness);
    }
    void line(Point from, Point to, Colour, float thickness) const;
    void stroke(const Path&, float width) const;
    void fill(const Path& path) const { fillWithin(g, path); }
    void arrow(Point from, Point to, Colour) const;
    struct Glow
    {
        float alpha;
        float width;                        // px
    };
    // Draws the same path once per glow, in the order of the list.
    void strokeGlowing(const Path&, Colour, std::initializer_list<Glow>) const;
    void label(const juce::String& text, Area, Colour) const;

    // ---- The container, its forces and the texts (StagePainting.cpp)
    void drawWorld() const;
    void drawFloor() const;
    void drawCentre() const;
    void drawSuns() const;
    void drawBalancePoints() const;
    void drawLaser() const;
    void drawLiquid() const;
    void drawFieldArrows() const;
    void drawWindZones() const;
    void drawVortex() const;
    void drawFrame() const;
    void drawReadouts() const;
    void drawLog() const;
    void drawTexts() const;
    juce::String law() const;
    const char* hint() const;

    // ---- What stands and moves in it, and what has sounded (StageObjects.cpp)
    void drawBarriers() const;
    float ringing(int barrier, Vec foot) const;
    void drawStroke() const;
    void drawSpring() const;
    void drawRings() const;
    void drawPortals() const;
    void drawPlinko() const;
    void drawOutline() const;
    void drawTrails() const;
    void drawFlashes() const;
    void drawForces(const Body&, std::size_t index) const;
    void drawBody(const Body&) const;
    void drawBall(Point centre, float radius, Colour) const;
    static void paintBall(juce::Graphics&, Point centre, float radius, Colour);
    Colour bodyColour(const Body&) const;

    bool electric() const { return snapshot.fieldKind == chargeField || snapshot.fieldKind == magneticField; }
    // Only the first bodyCount entries count as bodies. The span points into the snapshot and
    // copies nothing, and the count must not exceed the size of the array.
    std::span<const Body> bodies() const { return std::span(snapshot.bodies).first((std::size_t) snapshot.bodyCount); }

    // Members are initialised in this order, whatever the constructor's list says. The outline has
    // to stay behind stage, scale, origin and container, since pathFor() reads them.
    const Stage& stage;
    juce::Graphics& g;
    const Snapshot& snapshot;
    const Area bounds;
    const float scale;
    const Point origin;
    const Boundary container;
    const Path outline;
    // Read once, so that everything that fades or moves with time in one picture refers to the
    // same moment.
    const double now;                       // ms
};
} // namespace kelmo
