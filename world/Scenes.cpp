// The sixteen scenes of the Particle Lab: what is in the container when one starts.
#include "world/World.h"

#include <algorithm>

namespace kelmo
{
namespace
{
struct Start
{
    Vec centre;
    Vec velocity;
    float radius;
};
// The scenes that are nothing but bodies; the others hang theirs on rods or add some state.
constexpr struct
{
    Scene scene;
    int count;
    // Shorter rows leave the rest zeroed, and `count` says how many are read. A scene of more than
    // four bodies needs a longer array.
    Start bodies[4];
} layouts[] = {
    { Scene::freeFall, 1, { { { -0.5f, -2.16f }, {}, 0.39f } } },
    { Scene::ricochet, 3, { { { -2.0f, -1.05f }, { 3.9f, -0.2f }, 0.36f },
                            { { 1.6f, -0.1f }, { -2.3f, -1.75f }, 0.32f },
                            { { 0.0f, 1.65f }, { -1.4f, 1.5f }, 0.29f } } },
    { Scene::fission, 3, { { { -1.65f, -1.22f }, { 4.5f, 0.6f }, 0.56f },
                           { { 1.65f, -0.85f }, { -4.5f, -0.6f }, 0.51f },
                           { { 0.28f, 1.43f }, { 1.15f, -2.11f }, 0.44f } } },
    { Scene::orbit, 3, { { { -1.8f, 0.3f }, { 0.0f, -5.05f }, 0.35f },
                         { { 0.28f, 2.28f }, { -6.2f, 0.0f }, 0.42f },
                         { { 1.94f, -0.4f }, { 0.0f, -4.5f }, 0.3f } } },
    { Scene::pulseCircle, 1, { { { -0.76f, -0.4f }, { 7.4f, 3.3f }, 0.34f } } },
    { Scene::plinkoLab, 3, { { { -1.12f, -2.11f }, {}, 0.26f },
                             { { 0.76f, -1.91f }, { -0.09f, 0.82f }, 0.29f },
                             { { 2.57f, -2.38f }, { 0.19f, 0.29f }, 0.23f } } },
    { Scene::chargeLab, 4, { { { -1.85f, -1.48f }, { 0.65f, 1.23f }, 0.3f },
                             { { 1.84f, -1.0f }, { -1.4f, 0.65f }, 0.33f },
                             { { -1.89f, 1.42f }, { 1.35f, -0.45f }, 0.32f },
                             { { 1.59f, 1.61f }, { -0.5f, -1.4f }, 0.37f } } },
    { Scene::harmonograph, 1, { { { 3.55f, 1.25f }, {}, 0.22f } } },
    { Scene::cyclotron, 2, { { { -1.7f, -1.1f }, { 3.7f, 0.0f }, 0.28f },
                             { { 1.75f, 1.0f }, { -3.6f, 0.0f }, 0.3f } } },
    { Scene::wormhole, 2, { { { -4.05f, -0.72f }, { 3.55f, 0.0f }, 0.27f },
                            { { 4.04f, 0.72f }, { -3.65f, 0.0f }, 0.3f } } },
    { Scene::escapeArena, 1, { { { -0.22f, -0.14f }, { 3.48f, 0.92f }, 0.18f } } },
    { Scene::dominoChain, 1, { { { -3.31f, 0.34f }, { 4.1f, 0.0f }, 0.28f } } },
    { Scene::coupledSprings, 2, { { { -2.9f, 0.0f }, {}, 0.27f }, { { 1.8f, 0.0f }, {}, 0.27f } } },
};

// The rod is not measured here: the caller must place `centre` at just that distance from the
// pivot.
void hang(World& world, Vec pivot, float rod, Vec centre, float radius) noexcept
{
    Body& bob = world.appendBody(centre, {}, -1, radius);
    bob.pivot = pivot;
    bob.tether = rod;
}

// Every bob is drawn out to the same angle; the longer its rod, the slower it swings.
void hangPendulumWave(World& world) noexcept
{
    for (int k = 0; k < 7; ++k)
    {
        const float rod = 1.12f + 0.26f * (float) k;
        const Vec pivot { -3.08f + 0.98f * (float) k, -2.07f };
        // The offset is a unit vector (0.3025 + 0.6975 = 1), so each bob starts exactly one rod
        // from its pivot. The rods grow from 1.12 to 2.68.
        hang(world, pivot, rod, pivot + Vec { -0.55f, 0.8351647f } * rod, 0.16f);
    }
}

void hangCradle(World& world) noexcept
{
    for (int k = 0; k < 5; ++k)
    {
        // Pivots stand 0.65 apart, twice the bobs' radius, so that the hanging bobs just touch.
        const Vec pivot { -1.3f + 0.65f * (float) k, -1.91f };
        // The first bob is drawn aside, still 2.26 from its pivot; the others hang straight down,
        // at -1.91 + 2.26 = 0.35.
        hang(world, pivot, 2.26f, k == 0 ? Vec { -2.9498f, -0.3654f } : Vec { pivot.x, 0.35f }, 0.325f);
    }
}

void hangDoublePendulum(World& world) noexcept
{
    // Two angles, then their two rates. The bodies are added at the origin only to exist:
    // showDoublePendulum places them, and does nothing before there are two.
    world.pendulum = { 1.5f, 2.83f, -0.2f, 3.1f };
    world.appendBody({}, {}, -1, 0.24f);
    world.appendBody({}, {}, -1, 0.28f);
    world.showDoublePendulum();
}

void standDominoes(World& world) noexcept
{
    // Spaced 0.64 with a radius of 0.295, neighbours leave a gap of 0.05. The moving body from the
    // table already holds slot 0, at the same height.
    for (int k = 0; k < 8; ++k)
        world.appendBody({ -2.21f + 0.64f * (float) k, 0.34f }, {}, -1, 0.295f).dormant = true;
}

void layOut(World& world) noexcept
{
    // The table comes first, because the switch below marks bodies[0] in some scenes and adds the
    // dominoes behind it. The three pendulum scenes have no row and get their bodies from the
    // switch alone.
    for (const auto& layout : layouts)
        if (layout.scene == world.scene)
            for (int k = 0; k < layout.count; ++k)
                world.appendBody(layout.bodies[k].centre, layout.bodies[k].velocity, -1, layout.bodies[k].radius);

    switch (world.scene)
    {
        case Scene::freeFall:      world.bodies[0].parked = true; break;
        case Scene::harmonograph:  world.bodies[0].onCurve = true; break;
        case Scene::pendulumWave:  hangPendulumWave(world); break;
        case Scene::newtonsCradle: hangCradle(world); break;
        case Scene::chaosPendulum: hangDoublePendulum(world); break;
        case Scene::dominoChain:   standDominoes(world); break;
        default: break;
    }
}
} // namespace

World::World() noexcept : boundary(makeBoundary(Shape::chamber)) {}

void World::configure(Controls next) noexcept
{
    // Only a new shape rebuilds the boundary, so one that has shrunk or grown keeps its size while
    // other controls move. The test needs the old controls, which are therefore replaced last.
    if (next.shape != controls.shape)
    {
        boundary = makeBoundary(next.shape);
        for (int i = 0; i < count; ++i)
            bodies[i].position = boundary.contain(bodies[i].position, bodies[i].radius);
    }
    // Without spin, the turn gathered so far is dropped and gravity points along the set angle
    // again.
    if (next.gravitySpin == 0.0f)
        rotation = 0.0f;
    controls = next;
}

// Uses the controls as they are now, so configure must come first if they are to change. `nextId`
// is not set back: ids run on from one scene to the next.
void World::reset(Scene next) noexcept
{
    boundary = makeBoundary(controls.shape);   // a container that had shrunk or grown starts over
    scene = next;
    plinko = next == Scene::plinkoLab;
    rotorAngles = { 0.36f, 0.0f, -0.18f, 0.22f };
    rotorRates = { 1.6f, 0.15f, 0.0f, 0.0f };
    curveCooldown = trailCount = trailHead = 0;
    // The same phases and amplitude that redrawCurve computes for step 0.
    curvePhases = { 0.0f, 0.95f };
    curveAmplitude = 1.0f;
    rotation = 0.0f;
    pendulumCooldown = alignCooldown = 0;
    clearPairs();
    barrierCount = drops = heldId = count = 0;
    steps = 0;
    // Last, since appendBody needs the new boundary and a count of zero, and layOut reads the
    // scene.
    layOut(*this);
}

void World::clearPairs() noexcept
{
    pairNextSound = {};
    alignSide = {};
    passing = {};
}

// The caller must make sure that there is room: spawn checks for it, the scenes stay small. The
// returned reference lets the caller add a rod or a flag.
Body& World::appendBody(Vec centre, Vec velocity, int note, float radius) noexcept
{
    Body& body = bodies[count];
    // The slot may still hold an earlier body, whose rod or flags must not pass to this one.
    body = {};
    body.position = boundary.contain(centre, radius);
    body.velocity = capSpeed(velocity);
    body.radius = radius;
    body.note = note;
    body.id = nextId;
    nextId = idAfter(nextId);
    // Slots alternate in charge: +1, -1, +1, -1. Materials likewise go round 0 to 3 by slot, or
    // are -1 when bodies are not mixed.
    body.charge = count % 2 == 0 ? 1.0f : -1.0f;
    body.ghosts = controls.ghosts;
    body.material = controls.mixedBodies ? count % 4 : -1;
    ++count;
    return body;
}

bool World::spawn(Vec centre, Vec velocity, int note, float radius) noexcept
{
    if (count == maxBodies)
        return false;
    appendBody(centre, velocity, note, radius);
    return true;
}

// Derives both bobs from the angles and rates in `pendulum`, which lead; readPendulum goes the
// other way. Call it after each change to them.
void World::showDoublePendulum() noexcept
{
    if (count < 2)
        return;
    Vec pivot = pendulumPivot;
    Vec velocity;
    for (int i = 0; i < 2; ++i)
    {
        const Vec down { std::sin(pendulum[i]), std::cos(pendulum[i]) };
        // The velocity adds up along the chain: the lower bob carries the upper one's motion
        // besides its own swing. Angle 0 points straight down, towards positive y.
        velocity = velocity + Vec { down.y, -down.x } * (pendulumArm * pendulum[i + 2]);
        bodies[i].pivot = pivot;
        bodies[i].position = pivot + down * pendulumArm;
        bodies[i].velocity = velocity;
        bodies[i].tether = pendulumArm;
        pivot = bodies[i].position;
    }
}
} // namespace kelmo
