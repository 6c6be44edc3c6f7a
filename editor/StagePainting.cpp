// The picture of the Particle Lab, drawn anew each time: the container, what pulls in it, and the texts around it.
#include "editor/StagePainting.h"

#include <algorithm>

namespace kelmo
{
using juce::Colour;
using palette::accent;
using palette::cyan;
using palette::violet;

namespace
{
// Index 0 gives A, 2 gives C; suns and wind zones share this lettering, which leaves the alphabet
// beyond index 25.
juce::String letter(std::size_t index) { return juce::String::charToString((juce::juce_wchar) ('A' + index)); }
} // namespace

void Stage::paint(juce::Graphics& g)
{
    // Has a name so that it lives until paint() returns and spans the backdrop as well as all
    // layers; an unnamed temporary would end on this very line.
    const Pace::Painting painting(pace);
    backdrop.draw(g, getLocalBounds(), {}, [this](juce::Graphics& still)
    {
        // In a radial gradient the distance between the two points is the radius: a view 600 px
        // wide fades over 402 px around the world's origin, and keeps the rim colour beyond.
        const auto centre = toScreen({}), rim = centre.translated(0.67f * (float) getWidth(), 0.0f);
        still.setGradientFill({ Colour(0xff232027), centre, Colour(0xff111116), rim, true });
        still.fillAll();
    });
    Painting(*this, g).paint();
}

// Back to front. The frame has to follow the world, because its corners hide what the world has
// drawn there, and the texts come last so that nothing covers them. The guard on the scale also
// keeps the floor's grid, spaced by half the scale, wider than half a pixel.
void Stage::Painting::paint() const
{
    if (scale > 1.0f)                       // in a smaller view there is nothing to see
        drawWorld();
    drawFrame();
    drawReadouts();
    drawLog();
    drawTexts();
}

// Each layer covers the ones before it, so the order of calls is the depth. The floor fills the
// container first, and the outline goes over what stands inside.
void Stage::Painting::drawWorld() const
{
    drawFloor();
    drawCentre();
    drawLiquid();
    drawFieldArrows();
    drawWindZones();
    drawVortex();
    drawBarriers();
    drawStroke();
    drawSpring();
    drawRings();
    drawPortals();
    drawPlinko();
    drawOutline();
    drawTrails();
    drawFlashes();
    // The forces of a body go under it, but over the bodies before it in the list. The index goes
    // along for drawForces().
    for (std::size_t i = 0; i < bodies().size(); ++i)
    {
        drawForces(bodies()[i], i);
        drawBody(bodies()[i]);
    }
}

// Covers the corners instead of clipping to a round shape, which would cost more for every small thing that is drawn.
void Stage::Painting::drawFrame() const
{
    Path corners;
    // With the even-odd rule the area inside both rectangles counts twice and stays empty, so only
    // the four corners are filled. Non-zero winding would paint over the whole picture.
    corners.setUsingNonZeroWinding(false);
    corners.addRectangle(bounds);
    corners.addRoundedRectangle(bounds, 12.0f);
    g.setColour(palette::background);
    g.fillPath(corners);
    g.setColour(palette::edge);
    // Half a pixel inwards, the line of 1 px lies fully inside the view instead of being cut in
    // half at its edge.
    g.drawRoundedRectangle(bounds.reduced(0.5f), 12.0f, 1.0f);
}

// ---- Shapes

juce::Path Stage::Painting::pathFor(const Boundary& boundary) const
{
    // Runs while the constructor is still filling the members, so it may use only those declared
    // before the outline: stage, scale and origin.
    Path path;
    if (boundary.isRound())
        path.addEllipse(around(origin, boundary.radius * scale));
    for (int i = 0; !boundary.isRound() && i < boundary.count; ++i)
    {
        const Point corner = screen(boundary.vertices[(std::size_t) i]);
        if (i == 0)
            path.startNewSubPath(corner);
        else
            path.lineTo(corner);
    }
    path.closeSubPath();
    return path;
}

void Stage::Painting::line(Point from, Point to, Colour colour, float thickness) const
{
    // Turned into a thin filled shape so that it goes through fill(), as strokes and arrows do.
    Path path;
    path.addLineSegment({ from, to }, thickness);
    g.setColour(colour);
    fill(path);
}

// Uses the colour that is set on the graphics at the time, so the caller has to set it first, as
// strokeGlowing() does.
void Stage::Painting::stroke(const Path& path, float width) const
{
    Path line;
    juce::PathStrokeType(width).createStrokedPath(line, path);
    fill(line);
}

void Stage::Painting::arrow(Point from, Point to, Colour colour) const
{
    // An arrow this short would be nothing but a head, and at length zero it would have no
    // direction.
    if (from.getDistanceFrom(to) < 0.5f)
        return;
    Path path;
    path.addArrow({ from, to }, 1.1f, 5.0f, 7.0f);
    // Replaces the alpha of the given colour, so a caller cannot make an arrow fainter through it.
    g.setColour(colour.withAlpha(0.79f));
    fill(path);
}

void Stage::Painting::strokeGlowing(const Path& path, Colour colour, std::initializer_list<Glow> glows) const
{
    // Later entries lie over earlier ones: a wide, faint glow has to stand before the narrow,
    // bright line in the list.
    for (const Glow& glow : glows)
    {
        g.setColour(colour.withAlpha(glow.alpha));
        stroke(path, glow.width);
    }
}

void Stage::Painting::label(const juce::String& text, Area area, Colour colour) const
{
    write(g, text, area.toNearestInt(), textFont(12.0f, true), colour);
}

// ---- The container and what pulls in it

void Stage::Painting::drawFloor() const
{
    g.setColour(Colour(0xff19191f));
    g.fillPath(outline);

    const Area area = stage.drawingArea();
    const float spacing = 0.5f * scale;
    g.setColour(Colour(0xff3c3842).withAlpha(0.57f));
    // The remainder is the leftmost place from which the steps hit the origin exactly: with the
    // origin at 400 and a spacing of 30 the lines start at 10, and the fourteenth falls on 400.
    for (float x = std::fmod(origin.x, spacing); x < bounds.getRight(); x += spacing)
        g.drawVerticalLine(juce::roundToInt(x), 0.0f, bounds.getHeight());
    for (float y = std::fmod(origin.y, spacing); y < bounds.getBottom(); y += spacing)
        if (y > area.getY() - 8.0f && y < area.getBottom() + 8.0f)        // elsewhere it would strike out a text
            g.drawHorizontalLine(juce::roundToInt(y), 0.0f, bounds.getWidth());

    g.setColour(Colour(0xff5a4e55).withAlpha(0.75f));
    g.drawVerticalLine(juce::roundToInt(origin.x), area.getY(), area.getBottom());
    g.drawHorizontalLine(juce::roundToInt(origin.y), area.getX(), area.getRight());
}

void Stage::Painting::drawCentre() const
{
    // A spring field gets the rings and the dot only; suns, balance points and laser belong to the
    // orbital field.
    if (snapshot.fieldKind != springField && snapshot.fieldKind != orbitalField)
        return;
    for (const float radius : { 0.75f, 1.5f, 2.25f })
        circle(origin, radius * scale, violet.withAlpha(0.2f));
    disc(origin, 2.0f, violet.withAlpha(0.8f));
    if (snapshot.fieldKind == springField)
        return;
    drawSuns();
    drawBalancePoints();
    drawLaser();
}

void Stage::Painting::drawSuns() const
{
    for (std::size_t sun = 0; sun < snapshot.sunPositions.size(); ++sun)
    {
        const float weight = snapshot.sunWeights[sun];
        // A weight of exactly zero means that there is no such sun. The others keep their letters,
        // so A and C can stand without a B. A negative weight shows in the other colour.
        if (weight == 0.0f)
            continue;
        const Colour colour = weight < 0.0f ? cyan : accent;
        const Point centre = screen(snapshot.sunPositions[sun]);
        disc(centre, 5.0f, colour.withAlpha(0.85f));
        label(letter(sun), { centre.x + 8.0f, centre.y - 10.0f, 18.0f, 20.0f }, colour);
    }
}

// Where the pull of two suns and the turn around their common centre cancel.
void Stage::Painting::drawBalancePoints() const
{
    // The binding needs exactly four weights. The points are drawn only if the first two suns are
    // positive and the others are absent; a positive first weight also keeps the division by it
    // below valid.
    const auto& [a, b, c, d] = snapshot.sunWeights;
    if (!stage.showVectors || a <= 0.0f || b <= 0.0f || c != 0.0f || d != 0.0f)
        return;
    const Vec first = snapshot.sunPositions[0], second = snapshot.sunPositions[1];
    // The mean of the places by weight: with weights 3 and 1 at x = 0 and x = 4 the centre lies at
    // x = 1, nearer to the heavier sun.
    circle(screen((first * a + second * b) * (1.0f / (a + b))), 4.0f, cyan);
    // Compares the squared distance, so suns closer than about 0.032 get their common centre but
    // no balance points, for want of a clear axis between them.
    if (dot(first - second, first - second) <= 0.001f)
        return;

    int number = 0;
    for (const Vec point : World::lagrangePoints(first, second, 0.63f * b / a))
    {
        const Point centre = screen(point);
        circle(centre, 3.0f, accent.withAlpha(0.86f));
        label("L" + juce::String(++number), { centre.x + 6.0f, centre.y - 10.0f, 22.0f, 21.0f }, accent);
    }
}

void Stage::Painting::drawLaser() const
{
    const Vec direction { std::cos(snapshot.laserAngle), std::sin(snapshot.laserAngle) };
    const Vec end = container.rayEnd(snapshot.laserOrigin, direction);
    line(screen(snapshot.laserOrigin), screen(end), violet.withAlpha(0.45f), 1.1f);
}

void Stage::Painting::drawLiquid() const
{
    if (!snapshot.buoyancy)
        return;
    const Area area = stage.drawingArea();
    const float surface = origin.y + 0.58f * scale;
    g.setColour(cyan.withAlpha(0.082f));
    // Moves the top edge only, so the tint reaches from the surface down to the bottom of the
    // drawing area. With the origin at 300 and a scale of 60 the surface lies at 334.8 px.
    g.fillRect(area.withTop(surface));
    g.setColour(cyan.withAlpha(0.32f));
    g.drawHorizontalLine(juce::roundToInt(surface), area.getX(), area.getRight());
}

void Stage::Painting::drawFieldArrows() const
{
    if (!stage.showVectors)
        return;
    const auto& grid = snapshot.fieldGrid;
    for (std::size_t row = 0; row < grid.size(); ++row)
        for (std::size_t column = 0; column < grid[row].size(); ++column)
        {
            // The grid holds vectors without their places, which are worked out here again, so
            // these numbers have to match those the grid was sampled with. Column 0 lies at x =
            // -4.3, column 6 at 0 and column 12 at 4.3; row 4 is the middle one.
            const Vec point { ((float) column / 12.0f - 0.5f) * 0.86f * 10.0f,
                              ((float) row * 0.125f - 0.5f) * 0.86f * 6.2f };
            const Vec field = grid[row][column];
            const float strength = length(field);
            // The arrow's length is 0.37 · s / (s + 3) for a strength s: 0.185 at 3, about 0.28 at
            // 9.81, and below 0.37 however strong the field, so that neighbours stay apart.
            if (strength > 0.05f && container.hasRoom(point, 0.09f))
                arrow(screen(point), screen(point + field * (0.37f / (strength + 3.0f))),
                      snapshot.fieldKind == chargeField ? violet : cyan);
        }
}

void Stage::Painting::drawWindZones() const
{
    if (!stage.showWindZones || snapshot.fieldKind != gravityField)
        return;
    for (std::size_t i = 0; i < snapshot.windZones.size(); ++i)
    {
        const WindZone& zone = snapshot.windZones[i];
        if (zone.strength == 0.0f)
            continue;
        const Vec half { zone.halfWidth, zone.halfHeight };
        const Area box(screen(zone.centre - half), screen(zone.centre + half));
        // The index is not checked here: a zone with a strength needs an index below three, the
        // number of colours.
        const Colour colour = zoneColours[i];

        // Takes back the clipping at the end of each round. Otherwise the regions would add up,
        // and a zone beside the first would be clipped away.
        const juce::Graphics::ScopedSaveState state(g);
        g.reduceClipRegion(box.toNearestInt());
        g.setColour(colour.withAlpha(0.09f));
        g.fillRect(box);
        g.setColour(colour.withAlpha(0.4f));
        g.drawRect(box.reduced(0.5f), 1.0f);

        // Unit length times 0.22 to either side: each arrow is 0.44 long and shows the direction
        // of the wind, not its strength.
        const Vec reach = unit(zone.acceleration()) * 0.22f;
        for (const float height : { -0.62f, 0.0f, 0.62f })
        {
            const Vec middle = zone.centre + Vec { 0.0f, height * zone.halfHeight };
            arrow(screen(middle - reach), screen(middle + reach), colour);
        }
        write(g, letter(i), box.reduced(5.0f).toNearestInt(),
              textFont(12.0f, true), colour, juce::Justification::topLeft);
    }
}

void Stage::Painting::drawVortex() const
{
    // Only whether there is a vortex counts; its strength and sign leave the rings as they are.
    if (snapshot.vortex != 0.0f)
        for (const float radius : { 0.47f, 0.94f, 1.5f })
            circle(screen({ 1.45f, 0.36f }), radius * scale, violet.withAlpha(0.2f));
}

// ---- Figures and texts

void Stage::Painting::drawReadouts() const
{
    if (!stage.showVectors)
        return;
    if (snapshot.fieldKind == gravityField && snapshot.gravity > 0.01f)
    {
        const Point from(bounds.getRight() - 44.0f, 65.0f);     // an angle of 0 pulls down, 90 degrees to the right
        // onCircle() counts clockwise from the right, hence the quarter turn: a gravity angle of 0
        // becomes 90 degrees, which is down on the screen, and 90 degrees become 0.
        arrow(from, onCircle(from, 19.0f, juce::MathConstants<float>::halfPi - snapshot.gravityAngle), accent);
    }

    // Rows are cut off from the bottom, so the tide takes the lowest one if it is shown and the
    // energy moves up. In a view 400 px high the column ends at 390, the tide starts at 371 and
    // the energy at 350.
    juce::Rectangle<int> column(16, 45, std::max(stage.getWidth() - 32, 0), std::max(stage.getHeight() - 55, 0));
    if (snapshot.fieldKind == orbitalField)
        write(g, "TIDE  " + juce::String(snapshot.orbitTide, 2) + utf8(" m/s²"), column.removeFromBottom(19),
              textFont(12.0f), violet, juce::Justification::centredRight);
    write(g, "ENERGY  " + juce::String(snapshot.kineticEnergy, 2) + " J", column.removeFromBottom(21),
          textFont(12.0f, true), cyan, juce::Justification::centredRight);
}

void Stage::Painting::drawLog() const
{
    if (!stage.showLog)
        return;
    // At most 180 by 126 px, less in a small view. At full height 116 px remain within the
    // margins: 20 for the title and 95 for five rows of 19.
    const juce::Rectangle<int> panel(16, 44, std::min(std::max(stage.getWidth() - 32, 0), 180),
                                     std::min(std::max(stage.getHeight() - 44, 0), 126));
    g.setColour(palette::background.withAlpha(0.94f));
    g.fillRoundedRectangle(panel.toFloat(), 8.0f);
    g.setColour(palette::edge);
    g.drawRoundedRectangle(panel.toFloat().reduced(0.5f), 8.0f, 1.0f);

    auto rows = panel.reduced(10, 5);
    write(g, "RECENT EVENTS", rows.removeFromTop(20), tracked(10.5f), palette::soft);
    const std::uint64_t count = snapshot.struckCount;
    // Serials count from 1 and the newest equals the count, so the second condition keeps the
    // unsigned difference from reaching zero.
    for (std::uint64_t back = 0; back < 5 && back < count; ++back)
    {
        // Event n lies in slot n modulo the size of the ring. With 8 slots and a count of 10 the
        // rows would read slots 2, 1, 0, 7 and 6.
        const auto& event = snapshot.struckEvents[(count - back) % snapshot.struckEvents.size()];
        // The slot holds some other event than the one expected, so the list ends here instead of
        // showing it out of order.
        if (event.serial != count - back)
            break;
        auto row = rows.removeFromTop(19);
        write(g, noteName(event.note), row.removeFromRight(40), textFont(12.0f, true), accent,
              juce::Justification::centredRight);
        write(g, eventControls[(std::size_t) event.contact].name, row, textFont(12.0f), palette::type);
    }
}

juce::String Stage::Painting::law() const
{
    // One row for each kind of field, in the order of the enumeration, which serves as the index.
    // The same gravity setting stands for g, k, μ or B; through its factor of 6 the third row
    // shows 9.00 for a setting of 1.5.
    constexpr struct
    {
        const char* formula;
        const char* unit;
        float factor = 1.0f;
    } laws[] = { { "a = g     /     g ", " m/s²" },
                 { "a = −k·r     /     k ", " s⁻²" },
                 { "a ∝ −r/r³     /     μ ", "", 6.0f },
                 { "F ∝ q₁q₂/r²     /     k ", "" },
                 { "F = q(v × B)     /     B ", "" } };
    const auto& row = laws[(std::size_t) snapshot.fieldKind];
    juce::String text = snapshot.scene == Scene::harmonograph
                      ? utf8("x = A cos(ωₓt)     /     y = B sin(ωᵧt + φ)")
                      : utf8(row.formula) + juce::String(row.factor * snapshot.gravity, 2) + utf8(row.unit);
    // Only these two shapes have their current radius added to the law.
    if (snapshot.containerShape == Shape::contracting || snapshot.containerShape == Shape::expanding)
        text += "     /     r " + juce::String(snapshot.containerRadius, 2) + " m";
    return text;
}

const char* Stage::Painting::hint() const
{
    // The first match wins: what the mouse is doing now goes before the hints for the scene.
    if (stage.drawing)
        return "Draw freehand  /  Shift-drag a straight segment";
    if (stage.heldBody != 0)
        return "Release to drop or throw";
    if (snapshot.scene == Scene::wormhole)
        return "Drag spheres and portals   /   Double-click to add   /   Right-click to remove";
    if (snapshot.fieldKind == orbitalField)
        return "Drag spheres and suns   /   Double-click to add   /   Right-click to remove";
    return "Drag to throw   /   Double-click to add   /   Right-click to remove";
}

void Stage::Painting::drawTexts() const
{
    const auto inner = stage.getLocalBounds().reduced(16, 0);
    // Not const, as the title is cut off its left side and the law gets the rest. Its height stays
    // and is used again for the hint at the bottom.
    auto header = inner.withHeight(std::min(inner.getHeight(), 36));
    write(g, "SIMULATION", header.removeFromLeft(115), tracked(11.5f), palette::soft);
    write(g, law(), header, textFont(12.0f), palette::soft, juce::Justification::centredRight);
    write(g, hint(), inner.withTop(inner.getBottom() - header.getHeight()), textFont(12.5f),
          stage.heldBody != 0 ? accent : palette::soft);

    if (snapshot.bodyCount == 1 && snapshot.bodies[0].parked)
    {
        const Body& body = snapshot.bodies[0];
        // 16 px to the right of the sphere's edge, and 9 px up to centre the 18 px of the label on
        // it.
        const Point beside = screen(body.position).translated(body.radius * scale + 16.0f, -9.0f);
        write(g, "LIFT OR DROP", Area(beside.x, beside.y, 126.0f, 18.0f).toNearestInt(), tracked(10.5f),
              accent.withAlpha(0.83f));
    }
}
} // namespace kelmo
