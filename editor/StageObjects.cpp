// Walls, spheres and the devices of single scenes, and every sound as a flash where it came from.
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
// Draws the walls, the devices of single scenes, the trails, the flashes and the spheres from the
// stage's latest snapshot. Places and sizes of the world are in metres and become pixels through
// screen() and scale, while line widths and small marks are in pixels and keep their size in any
// view. The methods for springs, rings, portals and plinko each return at once when their device
// is absent. Trails, flashes and shivering walls take their age from now, against the times that
// Stage noted on collecting them. Nothing here changes the world; what is written is the stage's
// store of painted spheres.
constexpr float pi = juce::MathConstants<float>::pi;

const Colour trailColours[] = { Colour(0xffffbd83), Colour(0xff90dcea), Colour(0xffcbb1ff),
                                Colour(0xfff9a29e), Colour(0xffa1d0a9), Colour(0xffe4d897) };
// The kind of a barrier is the index, with no remainder taken: a new kind needs its colour here,
// in the order of the kinds.
const Colour barrierColours[] = { accent, violet, cyan, Colour(0xffb07650), Colour(0xffa9d9ee), Colour(0xffe8cb87),
                                  Colour(0xffffa0cc) };
const Colour materialColours[] = { accent, cyan, Colour(0xffe1e3ed), violet };

const Colour& trailColour(std::int32_t body)
{
    // Ids count from 1, so bodies 1 and 7 share the first of the six colours. The cast comes
    // before the remainder, which keeps the index inside the table for an id of 0 as well.
    return trailColours[(std::size_t) (body - 1) % std::size(trailColours)];
}

Colour eventColour(Contact contact)
{
    switch (contact)
    {
        case Contact::sphere:   return cyan;
        case Contact::split:
        case Contact::orbit:
        case Contact::pendulum: return violet;
        default:                return accent;
    }
}
} // namespace

// ---- Walls and what else stands in the way

void Stage::Painting::drawBarriers() const
{
    constexpr int parts = 16;
    for (int i = 0; i < snapshot.barrierCount; ++i)
    {
        const Barrier& barrier = snapshot.barriers[(std::size_t) i];
        const Vec way = barrier.b - barrier.a;
        const Vec normal = quarterTurn(unit(way));
        Path path;
        for (int part = 0; part <= parts; ++part)
        {
            const float share = (float) part / parts;
            const Vec foot = barrier.a + way * share;
            // The half sine is 0 at both ends, which stay in place, and 1 in the middle, where the
            // wall shows its full deflection. A quarter of the way along it shows 0.71 of it.
            const Vec point = foot + normal * ((barrier.deflection + ringing(i, foot)) * std::sin(share * pi));
            if (part == 0)
                path.startNewSubPath(screen(point));
            else
                path.lineTo(screen(point));
        }
        strokeGlowing(path, barrierColours[(std::size_t) barrier.kind], { { 0.16f, 7.0f }, { 1.0f, 1.65f } });
    }
}

// A struck wall shivers for 0.4 s. Only to look at: the simulation knows nothing of it.
float Stage::Painting::ringing(int barrier, Vec foot) const
{
    const Barrier& struck = snapshot.barriers[(std::size_t) barrier];
    float sum = 0.0f;
    for (const EventMark& mark : stage.eventMarks)
    {
        const auto age = (float) ((now - mark.time) / 1000.0);
        // The tag of a mark is the index of the wall that was struck, so marks of other walls are
        // passed over.
        if (mark.serial == 0 || mark.tag != barrier || age > 0.4f)
            continue;
        // The hit is moved to the nearest place on the undeflected wall, as foot lies on that line
        // too.
        const Vec hit = struck.a + (struck.b - struck.a) * struck.nearestShare(mark.position);
        const float distance = length(foot - hit);
        // After 0.4 s this has fallen to 0.04 even at the hit itself, so the cut above hardly
        // shows.
        const float fading = std::exp(-8.0f * age - 4.0f * distance);
        // The distance in the phase makes the waves run outwards from the hit, at 71 / 13 or about
        // 5.5 m/s. Several hits on a wall add up.
        sum += mark.strength * 0.065f * fading * std::sin(71.0f * age - 13.0f * distance);
    }
    return sum;
}

void Stage::Painting::drawStroke() const
{
    // Starts at the second point, so a stroke of a single point shows nothing yet.
    for (int i = 1; i < stage.stroke.count; ++i)
        line(screen(stage.stroke.points[(std::size_t) i - 1]), screen(stage.stroke.points[(std::size_t) i]),
             violet.withAlpha(0.86f), 1.4f);
}

void Stage::Painting::drawSpring() const
{
    if (snapshot.scene != Scene::coupledSprings || snapshot.bodyCount < 2)
        return;
    constexpr int bends = 24;
    const Point from = screen(snapshot.bodies[0].position), to = screen(snapshot.bodies[1].position);
    Path spring;
    spring.startNewSubPath(from);
    // The 23 points between the ends go 7 px down and up in turn. The offset is vertical and of
    // the same size however the spring lies or stretches.
    for (int bend = 1; bend < bends; ++bend)
        spring.lineTo(from + (to - from) * ((float) bend / bends) + Point(0.0f, bend % 2 != 0 ? 7.0f : -7.0f));
    spring.lineTo(to);
    g.setColour(violet.withAlpha(0.78f));
    stroke(spring, 1.5f);
}

void Stage::Painting::drawRings() const
{
    if (snapshot.scene != Scene::escapeArena)
        return;
    constexpr int parts = 90;
    for (std::size_t ring = 0; ring < ringRadii.size(); ++ring)
    {
        Path path;
        for (int part = 0; part <= parts; ++part)
        {
            // Runs from the gap to a full turn less the gap, so the opening is twice ringGap wide,
            // around angle 0. With a gap of 0.3 the line goes from 0.3 to 5.98.
            const float angle = snapshot.ringGap + 2.0f * (pi - snapshot.ringGap) * (float) part / parts;
            const float radius = World::ringBoundary(ringRadii[ring], angle, snapshot.polygonRings);
            // The opening is added only after the radius was looked up for the unturned angle, so
            // a polygon's corners turn along with its gap.
            const Point point = onCircle(origin, radius * scale, angle + snapshot.ringOpenings[ring]);
            if (part == 0)
                path.startNewSubPath(point);
            else
                path.lineTo(point);
        }
        strokeGlowing(path, zoneColours[ring], { { 0.19f, 7.0f }, { 0.88f, 1.65f } });
    }
}

void Stage::Painting::drawPortals() const
{
    if (snapshot.scene != Scene::wormhole)
        return;
    const float radius = 0.42f * scale;
    for (std::size_t i = 0; i < snapshot.portals.size(); ++i)
    {
        const Point centre = screen(snapshot.portals[i]);
        const Colour colour = zoneColours[i];
        disc(centre, radius + 6.0f, colour.withAlpha(0.17f));
        // Covers what was drawn there before, so a portal looks like a hole. The two circles have
        // to follow it.
        disc(centre, radius, palette::background);
        circle(centre, radius, colour, 1.55f);
        // In a small view, below about 12 px for a metre, the radius is less than 5 px and the
        // inner circle would turn negative.
        circle(centre, std::max(radius - 5.0f, 0.0f), colour, 0.9f);
    }
}

void Stage::Painting::drawPlinko() const
{
    if (!snapshot.plinko)
        return;
    for (const Barrier& bar : snapshot.plinkoObstacles)
        line(screen(bar.a), screen(bar.b), (bar.kind == trampolineBarrier ? cyan : accent).withAlpha(0.75f), 2.2f);
    for (const Vec peg : plinkoPegs())
        if (container.hasRoom(peg, plinkoPegRadius))
        {
            disc(screen(peg), plinkoPegRadius * scale, cyan.withAlpha(0.16f));
            circle(screen(peg), plinkoPegRadius * scale, cyan.withAlpha(0.82f));
            disc(screen(peg), 1.2f, cyan.withAlpha(0.82f));
        }
}

void Stage::Painting::drawOutline() const
{
    strokeGlowing(outline, accent, { { 0.075f, 9.0f }, { 0.18f, 4.0f }, { 0.75f, 1.15f } });
}

// ---- What moves, and what has sounded

void Stage::Painting::drawTrails() const
{
    for (const Trail& trail : stage.trails)
        for (int steps = 1; steps < trail.count; ++steps)
        {
            const TrailPoint &from = trail.newest(steps), &to = trail.newest(steps - 1);
            // The older end decides. With a lifetime of 4000 ms, a point 1000 ms old gives 0.75,
            // hence an opacity of 0.33 and a width of 2.5 px.
            const auto freshness = (float) (1.0 - (now - from.time) / stage.trailLifetime());
            // All points further back are older still, so the rest of the trail has faded too.
            if (freshness <= 0.0f)
                break;
            // Only the line into the new place is left out; the trail before the leap goes on
            // fading.
            if (!to.leapt)
                line(screen(from.position), screen(to.position),
                     trailColour(trail.body).withAlpha(0.58f * freshness * freshness), 1.0f + 2.0f * freshness);
        }
}

void Stage::Painting::drawFlashes() const
{
    for (const EventMark& mark : stage.eventMarks)
    {
        const auto age = (float) ((now - mark.time) / flashLifetime);
        if (mark.serial == 0 || age >= 1.0f)
            continue;
        const Point centre = screen(mark.position);
        const float level = mark.strength, left = 1.0f - age;
        if (mark.sector >= 0)      // the struck side lights up around the place of the hit
        {
            const float reach = 38.0f + 72.0f * age;
            const OnlyWithin small(g, around(centre, reach));
            // The gradient is clear from reach outwards, so the whole outline can be stroked and
            // yet only the part near the hit shows.
            g.setGradientFill({ accent.withAlpha(0.85f * level * left), centre, accent.withAlpha(0.0f),
                                centre.translated(reach, 0.0f), true });
            stroke(outline, 3.0f + 3.0f * level * left);
        }
        const Colour colour = eventColour(mark.contact);
        // At full level the ring grows from 3 to 60 px as it fades. The constant 0.44 keeps quiet
        // sounds visible.
        circle(centre, 3.0f + age * (24.0f + 33.0f * level), colour.withAlpha((0.44f * level + 0.44f) * left), 1.3f);
        disc(centre, 2.0f + 3.0f * level, colour.withAlpha(0.56f * left));
    }
}

void Stage::Painting::drawForces(const Body& body, std::size_t index) const
{
    const Point centre = screen(body.position);
    const Colour colour = trailColour(body.id);
    // The tether belongs to the picture itself and is drawn before the test for the vectors, which
    // can be switched off.
    if (body.tether > 0.0f)
    {
        line(screen(body.pivot), centre, colour.withAlpha(0.4f), 1.1f);
        disc(screen(body.pivot), 2.3f, colour.withAlpha(0.4f));
    }
    if (!stage.showVectors)
        return;

    // The index is the body's place in the snapshot, not its id: accelerations and predictions are
    // ordered like the bodies.
    const Vec acceleration = snapshot.accelerations[index];
    if (const float strength = length(acceleration); strength > 0.001f)
        arrow(centre, screen(body.position + acceleration * (0.74f / (strength + 5.5f))), accent);
    // This is the square of the speed, so arrows begin at about 0.14 m/s. Their length grows in
    // proportion: 0.34 m for 2 m/s.
    if (dot(body.velocity, body.velocity) > 0.02f)
        arrow(centre, screen(body.position + body.velocity * 0.17f), cyan);

    const PredictedPath& path = snapshot.predictions[index];
    for (int i = 1; i < path.count; ++i)
        disc(screen(path.points[(std::size_t) i]), 1.0f, colour.withAlpha(0.65f));
    // A ring marks the end of a path that was blocked. The count is tested because an empty path
    // has no last point.
    if (path.blocked && path.count > 0)
        circle(screen(path.points[(std::size_t) path.count - 1]), 4.0f, colour.withAlpha(0.65f));
}

juce::Colour Stage::Painting::bodyColour(const Body& body) const
{
    Colour colour = trailColour(body.id);
    // A material comes before the charge, and the charge before the colour of the id. A negative
    // number stands for no material.
    if (body.material >= 0)
        colour = materialColours[(std::size_t) body.material % std::size(materialColours)];
    else if (electric())
        colour = body.charge > 0.0f ? accent : cyan;
    const bool muted = body.ghosts > 0 || body.dormant;
    return muted ? colour.withMultipliedSaturation(0.35f).darker(0.36f) : colour;
}

void Stage::Painting::drawBody(const Body& body) const
{
    const Point centre = screen(body.position);
    const float radius = body.radius * scale;
    const Colour colour = bodyColour(body);
    drawBall(centre, radius, colour);

    if (electric())
    {
        const Colour sign = palette::background.withAlpha(0.76f);
        line(centre.translated(-3.4f, 0.0f), centre.translated(3.4f, 0.0f), sign, 1.25f);
        if (body.charge > 0.0f)
            line(centre.translated(0.0f, -3.4f), centre.translated(0.0f, 3.4f), sign, 1.25f);
    }
    // The dot sits at 0.67 of the radius and goes round with the rotation, since an evenly shaded
    // ball would not show its spin.
    if (std::abs(body.spin) > 0.08f)
        disc(onCircle(centre, 0.67f * radius, body.rotation), 1.3f, palette::type.withAlpha(0.58f));
    // For a sphere both parked and grabbed, the fainter ring of the parked one is drawn.
    if (body.parked || body.id == snapshot.grabbedBody)
        circle(centre, radius + 5.5f, colour.withAlpha(body.parked ? 0.42f : 0.95f));
}

void Stage::Painting::drawBall(Point centre, float radius, Colour colour) const
{
    constexpr std::size_t most = 500;
    // Emptied before the new entry is made, as clearing later would leave the reference to the
    // picture dangling.
    if (stage.balls.size() > most)
        stage.balls.clear();
    // Places are rounded to quarters of a pixel so that pictures can be used again. An x of 10.3
    // becomes 41: pixel 10 from the shift and 1 quarter from the mask. Left of zero it holds as
    // well: -0.5 becomes -2, which is pixel -1 and 2 quarters.
    const int x = juce::roundToInt(4.0f * centre.x), y = juce::roundToInt(4.0f * centre.y);
    const BallLook ball { colour.getARGB(), juce::roundToInt(4.0f * radius), x & 3, y & 3 };
    DisplayPicture& picture = stage.balls.try_emplace(ball, juce::Image::ARGB).first->second;

    // Has to hold the halo of paintBall(), 10 px beyond the ball, plus up to 0.75 px of offset and
    // what the cast cuts off. A radius of 20.9 gives 32, and the halo ends at 31.75.
    const int reach = (int) radius + 12;
    if (picture.fit(g, { -reach, -reach, 2 * reach + 1, 2 * reach + 1 }))
        picture.paint([&](juce::Graphics& still)
        {
            paintBall(still, Point((float) ball.x, (float) ball.y) / 4.0f, (float) ball.radius / 4.0f, colour);
        });
    const juce::Graphics::ScopedSaveState state(g);
    // Whole pixels only, as the fraction is already painted into the picture.
    g.setOrigin(x >> 2, y >> 2);
    picture.draw(g);
}

// Paints from back to front: halo, shaded ball, highlight, glint, rim. The g here is that of the
// picture, not the one of the window, and the centre lies within the first pixel from its origin.
void Stage::Painting::paintBall(juce::Graphics& g, Point centre, float radius, Colour colour)
{
    // Gives places in radii from the centre, so the light keeps its position on balls of any size.
    // Negative x and y lie to the upper left, where the shading is brightest.
    const auto at = [&](float x, float y) { return centre + Point(x, y) * radius; };
    const Area ball = around(centre, radius), halo = around(centre, radius + 10.0f);
    g.setGradientFill({ colour.withAlpha(0.24f), centre, colour.withAlpha(0.0f), { halo.getRight(), centre.y }, true });
    g.fillEllipse(halo);

    juce::ColourGradient shade(colour.interpolatedWith(palette::type, 0.84f), at(-0.34f, -0.42f), colour.darker(0.48f),
                               at(0.6f, 0.79f), true);
    shade.addColour(0.56, colour);
    g.setGradientFill(shade);
    g.fillEllipse(ball);

    // The highlight reaches 0.47 of the radius and so stays inside the ball, but for its faintest edge.
    const Point light = at(-0.3f, -0.42f);
    g.setGradientFill({ palette::type.withAlpha(0.88f), light, palette::type.withAlpha(0.0f),
                        light.translated(0.47f * radius, 0.0f), true });
    g.fillEllipse(around(light, 0.47f * radius));

    Path glint;
    // JUCE counts these angles clockwise from the top, so the arc runs from near the bottom to the
    // left, opposite neither to the highlight nor under it.
    glint.addCentredArc(centre.x, centre.y, 0.85f * radius, 0.85f * radius, 0.0f, 3.35f, 4.68f, true);
    g.setColour(palette::type.withAlpha(0.31f));
    // A ball of 20 px gets a line of 1.4 px; the limits keep it visible on small balls and thin on
    // large ones.
    g.strokePath(glint, juce::PathStrokeType(std::clamp(0.07f * radius, 0.8f, 1.7f)));

    g.setColour(colour.interpolatedWith(palette::type, 0.25f).withAlpha(0.9f));
    g.drawEllipse(ball, 0.95f);
}
} // namespace kelmo
