// Back to an earlier moment of the Particle Lab: poses and rewinding, with the settings that the player has now.
#include "world/World.h"

#include "common/Turn.h"

#include <algorithm>

namespace kelmo
{
namespace
{
void containAll(World& world) noexcept
{
    for (int i = 0; i < world.count; ++i)
        world.bodies[i].position = world.boundary.contain(world.bodies[i].position, world.bodies[i].radius);
}

// The Chaos Pendulum moves by its angles, and a pose keeps only the bobs: read the angles off them.
void readPendulum(World& world) noexcept
{
    Vec carried;
    for (int i = 0; i < 2; ++i)
    {
        const Body& bob = world.bodies[i];
        const Vec arm = bob.position - bob.pivot;
        const float angle = std::atan2(arm.x, arm.y);
        world.pendulum[i] = angle;
        world.pendulum[i + 2] = dot({ std::cos(angle), -std::sin(angle) }, bob.velocity - carried) / pendulumArm;
        carried = bob.velocity;
    }
    world.showDoublePendulum();
}

// The figure is a function of time alone.
void redrawCurve(World& world) noexcept
{
    const double seconds = (double) world.steps / stepsPerSecond;
    const double rate = world.curveRate();
    world.trailCount = world.trailHead = world.curveCooldown = 0;
    world.curvePhases = { (float) std::remainder(rate * seconds, fullTurn),
                          (float) std::remainder(rate * world.controls.curveRatio * seconds + 0.95, fullTurn) };
    world.curveAmplitude = (float) std::exp(-0.04 * world.controls.drag * seconds);
}
} // namespace

void World::restorePose(const Bodies& stored, int bodyCount, float containerRadius, std::uint64_t elapsedSteps) noexcept
{
    bodies = stored;
    count = bodyCount;
    steps = elapsedSteps;
    nextId = 1;
    heldId = 0;
    clearPairs();
    if (boundary.isRound() && containerRadius >= 1.24f && containerRadius <= 2.9f)
        boundary.radius = containerRadius;
    containAll(*this);
    for (int i = 0; i < count; ++i)
        nextId = std::max(nextId, idAfter(bodies[i].id));

    if (scene == Scene::chaosPendulum && count >= 2)
        readPendulum(*this);
    else if (scene == Scene::harmonograph)
        redrawCurve(*this);
}

void World::restoreLiveState(const World& saved) noexcept
{
    const Controls live = controls;
    *this = saved;
    heldId = 0;
    if (controls.shape != live.shape)
    {
        boundary = makeBoundary(live.shape);
        containAll(*this);
    }
    if (live.gravitySpin == 0.0f)
        rotation = 0.0f;
    controls = live;
}
} // namespace kelmo
