// The dotted line ahead of a body in the Particle Lab: where it is heading, up to the first thing that it would touch.
#include "world/World.h"

#include <algorithm>
#include <limits>

namespace kelmo
{
namespace
{
constexpr float subStep = 1.0f / 240.0f;   // seconds; coarser than the world's own step
constexpr int subSteps = 414;
constexpr int subStepsPerPoint = 18;

struct Obstacle
{
    Barrier line;                  // a peg is a line without length
    float thickness = 0.0f;
    float freeUntil = 0.0f;
};

// All that stands still. After each look at an obstacle the body must travel as far as it was away before the next:
// a hundred barriers then cost little more than the few near the path.
struct Obstacles
{
    std::array<Obstacle, maxBarriers + 8 + 18> list;
    int count = 0;
    float freeUntil = 0.0f;        // metres travelled; the nearest of the list

    void add(const Barrier& line, float thickness) noexcept { list[count++] = { line, thickness }; }

    bool touch(Vec position, float radius, float travelled) noexcept
    {
        if (travelled < freeUntil)
            return false;
        freeUntil = std::numeric_limits<float>::max();
        for (int i = 0; i < count; ++i)
        {
            if (travelled >= list[i].freeUntil && touches(list[i], position, radius, travelled))
                return true;
            freeUntil = std::min(freeUntil, list[i].freeUntil);
        }
        return false;
    }

    static bool touches(Obstacle& obstacle, Vec position, float radius, float travelled) noexcept
    {
        const Barrier& line = obstacle.line;
        const float share = line.nearestShare(position), reach = radius + obstacle.thickness;
        const Vec away = position - line.pointAt(share);
        if (dot(away, away) < reach * reach)
            return true;
        // From the straight line: the nearest point of a bow can jump ahead of the body.
        const float distance = length(position - (line.a + (line.b - line.a) * share));
        obstacle.freeUntil = travelled + distance - std::abs(line.deflection) - reach - 0.001f;
        return false;
    }
};

Obstacles collectObstacles(const World& world) noexcept
{
    Obstacles obstacles;
    for (int i = 0; i < world.barrierCount; ++i)
        obstacles.add(world.barriers[i], 0.0f);
    if (!world.plinko)
        return obstacles;
    for (const Barrier& obstacle : world.plinkoObstacles())
        obstacles.add(obstacle, 0.0f);
    for (const Vec peg : plinkoPegs())
        if (world.boundary.hasRoom(peg, plinkoPegRadius))
            obstacles.add({ .a = peg, .b = peg }, plinkoPegRadius);
    return obstacles;
}

// The rings turn on while the body travels.
bool meetsRing(const World& world, const std::array<float, 3>& openings, Vec position, float radius,
               float seconds) noexcept
{
    for (int ring = 0; ring < 3; ++ring)
    {
        const float angle = std::atan2(position.y, position.x) - openings[ring] - (float) ringRates[ring] * seconds;
        const float wall = World::ringBoundary(ringRadii[ring], angle, world.controls.polygonRings);
        if (std::abs(length(position) - wall) < radius && !world.fitsOpening(radius, angle, wall))
            return true;
    }
    return false;
}

// The others are taken to go straight on.
bool meetsBody(const World& world, int index, Vec position, float seconds) noexcept
{
    const Body& body = world.bodies[index];
    for (int i = 0; i < world.count; ++i)
    {
        const Body& other = world.bodies[i];
        if (i == index || other.ghosts != 0 || !world.layersMeet(body, other))
            continue;
        const Vec apart = position - (other.position + other.velocity * seconds);
        const float reach = body.radius + other.radius;
        if (dot(apart, apart) < reach * reach)
            return true;
    }
    return false;
}

struct Motion
{
    Vec position;
    Vec velocity;
    Vec acceleration;
};

Vec onRod(const Body& body, Vec position) noexcept
{
    return body.tether > 0.0f ? body.pivot + unit(position - body.pivot) * body.tether : position;
}

void advance(const World& world, int index, Vec target, float seconds, Motion& motion) noexcept
{
    const Body& body = world.bodies[index];
    const Controls& controls = world.controls;
    motion.position = world.boundary.contain(target, body.radius);
    const Vec next = world.accelerationFor(index, motion.position, motion.velocity + motion.acceleration * subStep,
                                           seconds);
    Vec velocity = capSpeed(motion.velocity + (motion.acceleration + next) * (subStep / 2.0f));
    const float drag = controls.quadratic ? controls.drag * 0.11f * length(velocity) : controls.drag;
    if (drag != 0.0f)
        velocity = velocity * std::exp(-drag * subStep);
    if (body.tether > 0.0f)
    {
        const Vec along = unit(motion.position - body.pivot);
        velocity = velocity - along * dot(velocity, along);
    }
    motion.velocity = velocity;
    // Only the magnetic force depends on the velocity, which has changed once more.
    motion.acceleration = controls.field == magneticField
                              ? world.accelerationFor(index, motion.position, velocity, seconds) : next;
}
} // namespace

PredictedPath World::predict(int index) const noexcept
{
    PredictedPath path;
    if (index < 0 || index >= count || bodies[index].onCurve || bodies[index].dormant)
        return path;
    const Body& body = bodies[index];
    const bool solid = body.ghosts == 0;
    Obstacles obstacles = collectObstacles(*this);
    const auto openings = ringOpenings();
    Motion motion { body.position, body.velocity, accelerationFor(index, body.position, body.velocity, 0.0f) };
    float travelled = 0.0f;
    path.points[path.count++] = body.position;

    for (int step = 1; step <= subSteps; ++step)
    {
        const float before = (float) (step - 1) * subStep, seconds = (float) step * subStep;
        const Vec target = onRod(body, motion.position + motion.velocity * subStep
                                           + motion.acceleration * (subStep * subStep / 2.0f));
        travelled += length(target - motion.position);
        const bool meetsThing = solid && (obstacles.touch(target, body.radius, travelled)
                                          || (scene == Scene::escapeArena
                                              && meetsRing(*this, openings, target, body.radius, before))
                                          || meetsBody(*this, index, target, seconds));
        path.blocked = meetsThing || !boundary.hasRoom(target, body.radius);
        if (path.blocked)
        {
            if (path.count < (int) path.points.size())
                path.points[path.count++] = boundary.contain(target, body.radius);
            return path;
        }
        advance(*this, index, target, seconds, motion);
        if (step % subStepsPerPoint == 0)
            path.points[path.count++] = motion.position;
    }
    return path;
}
} // namespace kelmo
