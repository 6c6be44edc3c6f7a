// The Particle Lab at large: its scenes, its walls, what pulls at the bodies, and what happens when they meet.
#include "tests/support/Worlds.h"

#include <numbers>
#include <set>

using namespace kelmo;

namespace
{
// A set drops order and repeats, so comparing two of them asks only which kinds were heard. A kind
// too many fails just as one that is missing.
std::set<Contact> kindsOf(const std::vector<Impact>& heard)
{
    std::set<Contact> kinds;
    for (const Impact& impact : heard)
        kinds.insert(impact.contact);
    return kinds;
}
} // namespace

TEST(Scenes, eachOneStartsMovesAndSoundsInItsOwnWay)
{
    using C = Contact;
    using M = Material;
    constexpr auto box = Shape::chamber;
    const struct
    {
        Scene scene;
        Shape shape;
        Material ball, wall;
        std::int32_t field;
        float strength, bounce;
        int bodies;
        std::set<Contact> sounds;
    } cases[] = {
        { Scene::freeFall, box, M::glass, M::wood, gravityField, 9.81f, 1.0f, 1, { C::wall } },
        { Scene::ricochet, Shape::hexagon, M::rubber, M::steel, gravityField, 2.5f, 1.06f, 3,
          { C::wall, C::sphere } },
        { Scene::fission, Shape::triangle, M::glass, M::glass, gravityField, 3.8f, 1.18f, 3,
          { C::wall, C::sphere, C::split } },
        { Scene::orbit, Shape::circle, M::steel, M::glass, orbitalField, 6.1f, 1.09f, 3,
          { C::wall, C::sphere, C::orbit, C::periapsis, C::alignment } },
        { Scene::pulseCircle, Shape::contracting, M::rubber, M::glass, gravityField, 3.5f, 1.18f, 1,
          { C::wall } },
        { Scene::plinkoLab, box, M::wood, M::steel, gravityField, 9.81f, 0.93f, 3, { C::wall, C::peg } },
        { Scene::pendulumWave, box, M::steel, M::wood, gravityField, 9.81f, 1.0f, 7,
          { C::sphere, C::pendulum } },
        { Scene::chargeLab, Shape::hexagon, M::glass, M::steel, chargeField, 3.7f, 0.93f, 4,
          { C::wall, C::sphere } },
        { Scene::newtonsCradle, box, M::steel, M::wood, gravityField, 9.81f, 1.2f, 5,
          { C::sphere, C::pendulum } },
        { Scene::harmonograph, box, M::glass, M::wood, springField, 9.5f, 0.93f, 1, { C::turn } },
        { Scene::cyclotron, box, M::glass, M::glass, magneticField, 4.0f, 0.98f, 2, { C::wall, C::magnetic } },
        { Scene::wormhole, box, M::rubber, M::steel, gravityField, 0.0f, 1.2f, 2, { C::wall, C::portal } },
        { Scene::chaosPendulum, box, M::steel, M::wood, gravityField, 9.81f, 0.95f, 2, { C::pendulum } },
        { Scene::escapeArena, Shape::circle, M::rubber, M::steel, gravityField, 0.0f, 1.2f, 1,
          { C::wall, C::gate } },
        { Scene::dominoChain, box, M::steel, M::wood, gravityField, 0.0f, 1.11f, 9, { C::wall, C::sphere } },
        { Scene::coupledSprings, box, M::steel, M::wood, springField, 11.0f, 0.96f, 2, { C::turn } } };

    for (const auto& c : cases)
    {
        World world;
        Controls controls;
        controls.shape = c.shape;
        controls.ball = c.ball;
        controls.wall = c.wall;
        controls.field = c.field;
        controls.strength = c.strength;
        controls.bounce = c.bounce;
        controls.split = c.scene == Scene::fission;
        // The controls go in before the reset, because the scene is then laid out in the shape and
        // with the materials that they name.
        world.configure(controls);
        world.reset(c.scene);
        EXPECT_EQ(world.count, c.bodies) << (int) c.scene;
        if (c.scene == Scene::freeFall)
        {
            // 400 steps are more than a second, long enough for a ball that was not parked to fall
            // to the floor and be heard.
            EXPECT_TRUE(run(world, 400).empty()) << "the ball waits to be dropped";
            world.drop();
        }
        EXPECT_EQ(kindsOf(run(world, 20 * stepsPerSecond)), c.sounds) << (int) c.scene;
    }
}

// The first moment can be worked out by hand. The centre falls from -2.1 to 2.85 - 0.4 = 2.45,
// which takes 4.55 / 4.7 = 0.968 s or 348.5 steps, so it is heard at step 349. The floor then rubs
// the sideways speed down from 1.4 to 0.9333, two thirds, and with that the ball meets the right
// wall at step 732.
TEST(Scenes, aBallThrownInWithoutGravityStrikesTheWallsAtTheseVeryMoments)
{
    World world;
    world.controls.strength = 0.0f;
    world.reset(Scene::freeFall);
    ASSERT_TRUE(world.addSphere({ 2.0f, -2.1f }, { 1.4f, 4.7f }, 71, 0.4f));
    constexpr struct { std::uint64_t step; int side; float speed; } expected[] = {
        { 349, 2, 4.7f }, { 732, 1, 0.933333f }, { 897, 0, 3.06949f }, { 1719, 2, 2.14821f } };
    for (const auto& contact : expected)
    {
        Impacts impacts;
        // The limit ends the loop if nothing is ever struck, and the step count below then fails
        // instead of the test hanging.
        while (impacts.count == 0 && world.steps < 2000)
            impacts = world.step();
        EXPECT_EQ(world.steps, contact.step);
        EXPECT_EQ(impacts.events[0].sector, contact.side);
        EXPECT_NEAR(impacts.events[0].speed, contact.speed, 1.0e-4f);
    }
}

// Tunnelling, splitting, fusing and rebirth are all switched on, so chance and every list come
// into play. The copy can only agree if whatever decides the outcome lies in the world itself and
// not in a global or in a pointer to the original.
TEST(Scenes, aCopyOfTheWorldPlaysOnExactlyAsTheOriginal)
{
    World world = emptyWorld(Scene::plinkoLab, gravityField, 9.81f);
    world.controls.tunnelling = 0.6f;
    world.controls.split = world.controls.fuse = world.controls.mixedBodies = true;
    world.controls.life = 7;
    for (int i = 0; i < 12; ++i)
        place(world, { -3.3f + 0.6f * (float) i, -2.3f }, { 2.0f, 0.0f }, 0.25f);
    run(world, 500);
    World copy = world;
    EXPECT_FALSE(run(world, 2000).empty());
    // The world must have moved away from its copy first, or the equality at the end would prove
    // nothing.
    EXPECT_NE(copy, world);
    run(copy, 2000);
    EXPECT_EQ(copy, world);
}

TEST(Scenes, aNewStartKeepsTheIdsUniqueAndNothingElse)
{
    World world;
    world.controls.shape = Shape::contracting;
    world.controls.mixedBodies = true;
    world.reset(Scene::pulseCircle);
    run(world, 3600);
    // The circle must really have shrunk, or finding 2.9 after the reset would not show that the
    // size was put back.
    EXPECT_LT(world.boundary.radius, 2.9f);
    ASSERT_TRUE(world.addBarrier({ .a = { -1.0f, 0.0f }, .b = { 1.0f, 0.0f } }));
    const auto next = world.nextId;

    world.reset(Scene::newtonsCradle);
    EXPECT_EQ(world.boundary.radius, 2.9f);
    EXPECT_EQ(world.barrierCount, 0);
    EXPECT_EQ(world.steps, 0u);
    for (int i = 0; i < 5; ++i)
    {
        // The ids go on from where the last scene stopped, so a body of the new scene cannot be
        // mistaken for one of the old. Steps, barriers and container size do begin afresh.
        EXPECT_EQ(world.bodies[i].id, next + i);
        EXPECT_EQ(world.bodies[i].material, i % 4);
    }
    // Spawning goes on until the list is full and spawn refuses. All the new bodies come in at one
    // point, so an overlap is no reason to refuse, and their speed of 100 is cut to topSpeed.
    while (world.spawn({}, { 100.0f, 0.0f }, -1, 0.2f)) {}
    EXPECT_EQ(world.count, maxBodies);
    EXPECT_EQ(world.bodies[23].velocity, (Vec { topSpeed, 0.0f }));
}

TEST(Container, aBodyThatDoesNotFitGoesToTheNearestPlaceWhereItDoes)
{
    // The centre must keep its radius away from the wall. The circle of 2.9 allows 2.6 for a
    // radius of 0.3, the expanding one starts at 1.24 and allows 1.0 for 0.24, and in the corner
    // of the chamber both axes are limited, to 4.75 - 0.5 and 2.85 - 0.5.
    constexpr struct { Shape shape; Vec wanted; float radius; Vec placed; } cases[] = {
        { Shape::circle, {}, 0.3f, {} }, { Shape::circle, { 5.0f, 0.0f }, 0.3f, { 2.6f, 0.0f } },
        { Shape::expanding, { 0.0f, -9.0f }, 0.24f, { 0.0f, -1.0f } },
        { Shape::chamber, { 10.0f, 10.0f }, 0.5f, { 4.25f, 2.35f } },
        { Shape::chamber, { 0.0f, 2.6f }, 0.31f, { 0.0f, 2.54f } },
        { Shape::chamber, { 0.0f, 2.5404f }, 0.31f, { 0.0f, 2.5404f } },   // a hair inside the wall is good enough
        { Shape::square, { 9.0f, 0.0f }, 0.5f, { 2.3637825f, 0.0f } } };
    for (const auto& c : cases)
    {
        const Boundary boundary = makeBoundary(c.shape);
        expectNear(boundary.contain(c.wanted, c.radius), c.placed, 1.0e-5f);
        // The two functions must agree: there is room exactly where contain leaves the point
        // alone. If they differed, a body could be refused at the very place it was just moved to.
        EXPECT_EQ(boundary.hasRoom(c.wanted, c.radius), length(c.wanted - c.placed) < 1.0e-5f);
        EXPECT_TRUE(boundary.hasRoom(c.placed, c.radius));
    }
    // The cast counts through the shapes up to the ellipse, so a shape added after it would not be
    // tested here.
    for (int shape = 0; shape <= (int) Shape::ellipse; ++shape)
    {
        const Boundary boundary = makeBoundary((Shape) shape);
        for (const Vec direction : { Vec { 1.0f, 0.0f }, Vec { -0.6f, 0.8f }, Vec { 0.0f, -1.0f } })
        {
            const Vec end = boundary.rayEnd({}, direction);
            // A point without size just short of the end is inside and one just beyond it is
            // outside, so the ray ends on the wall itself to within a thousandth.
            EXPECT_TRUE(boundary.hasRoom(end * 0.999f, 0.0f)) << "shape " << shape;
            EXPECT_FALSE(boundary.hasRoom(end * 1.001f, 0.0f)) << "shape " << shape;
        }
    }
}

TEST(Container, aNewShapeMovesBodiesInsideAndLeavesTheirSpeed)
{
    World world = emptyWorld();
    place(world, { 4.5f, 0.0f }, { 1.0f, 2.0f });
    Controls controls = world.controls;
    controls.gravitySpin = 0.001f;
    world.rotation = 1.0f;
    world.configure(controls);
    // The rotation is kept while the gravity spins, and goes back to 0 as soon as the spin is
    // switched off. The body at 4.5 fits below 4.55 and is not moved.
    EXPECT_EQ(world.rotation, 1.0f);
    expectNear(world.bodies[0].position, { 4.5f, 0.0f });

    controls.shape = Shape::circle;
    controls.gravitySpin = 0.0f;
    world.configure(controls);
    EXPECT_EQ(world.rotation, 0.0f);
    // The circle leaves 2.9 - 0.2 = 2.7 for the centre. Only the position is corrected; the
    // outward speed stays, and the next contact deals with it.
    expectNear(world.bodies[0].position, { 2.7f, 0.0f });
    EXPECT_EQ(world.bodies[0].velocity, (Vec { 1.0f, 2.0f }));
}

TEST(Container, theWallOfAPulsingCircleMovesWithEveryContactAndRaisesThePitch)
{
    // The contracting wall moves in by 0.065 and stops at 1.24, the expanding one moves out by
    // 0.078 and stops at 2.9. The pitch rises by 12 steps over that range and follows the radius
    // before the contact: 1.26 gives 11, although the wall then moves to 1.24, where it would be
    // 12.
    constexpr struct { Shape shape; float before, after; int step; } cases[] = {
        { Shape::contracting, 2.9f, 2.835f, 0 }, { Shape::contracting, 1.26f, 1.24f, 11 },
        { Shape::expanding, 1.24f, 1.318f, 12 }, { Shape::expanding, 2.85f, 2.9f, 0 },
        { Shape::circle, 2.9f, 2.9f, 0 } };
    for (const auto& c : cases)
    {
        World world = emptyWorld();
        world.controls.shape = c.shape;
        world.boundary = makeBoundary(c.shape);
        world.boundary.radius = c.before;
        // The body already touches the wall and moves outwards, so one single step is enough for
        // the contact.
        place(world, { c.before - 0.2f, 0.0f }, { 2.0f, 0.0f });
        const auto heard = run(world, 1);
        ASSERT_EQ(heard.size(), 1u);
        EXPECT_EQ(heard[0].step, c.step);
        EXPECT_FLOAT_EQ(world.boundary.radius, c.after);
    }
}

TEST(Walls, eachResponseGivesBackItsShareAndOnlyAFirmContactSounds)
{
    // A glass ball (0.79) on wood (0.62): the root of the product comes back, at most 0.997 of the speed.
    constexpr struct { const char* name; int response; float bounce, speed, back; int sounds, instrument; } cases[] = {
        { "wood", materialResponse, 1.0f, 2.0f, 1.39971f, 1, -1 },
        { "half the bounce", materialResponse, 0.5f, 2.0f, 0.699857f, 1, -1 },
        { "all the bounce", materialResponse, 1.2f, 2.0f, 1.994f, 1, -1 },
        { "trampoline", trampolineResponse, 1.0f, 2.0f, 2.34f, 1, -1 },
        { "mud", mudResponse, 1.0f, 2.0f, 0.2f, 1, -1 }, { "ice", iceResponse, 1.0f, 2.0f, 1.39971f, 1, -1 },
        { "resonator", resonatorResponse, 1.0f, 2.0f, 1.39971f, 1, 2 },
        { "resting", trampolineResponse, 1.0f, 0.3f, 0.0f, 0, -1 },
        { "leaving", materialResponse, 1.0f, -1.0f, 1.0f, 0, -1 } };
    for (const auto& c : cases)
    {
        World world = emptyWorld();
        world.controls.bounce = c.bounce;
        // The side stores its response one higher than its number, which leaves 0 for a side
        // without one of its own. The mud set as the common response would return 0.2, so it would
        // show at once if the wrong one were used.
        world.controls.sideResponse[2] = c.response + 1;   // the floor's own response goes before the common one
        world.controls.wallResponse = mudResponse;
        Body& body = place(world, { 0.0f, 2.65f }, { 0.0f, c.speed });
        Impacts impacts;
        // The result tells whether the contact sounded, not whether the wall was touched. The
        // resting body loses its 0.3 without a sound, and the leaving one keeps its speed.
        EXPECT_EQ(world.hitWall(body, { 0.0f, -1.0f }, impacts, Contact::wall, 2), c.sounds == 1) << c.name;
        EXPECT_NEAR(body.velocity.y, -c.back, 1.0e-4f) << c.name;
        ASSERT_EQ(impacts.count, c.sounds) << c.name;
        // In the silent cases nothing was written to this entry, and its default instrument is -1
        // as well.
        EXPECT_EQ(impacts.events[0].instrument, c.instrument) << c.name;
    }
}

TEST(Walls, aContactTellsWhereHowHardAndWhatItWas)
{
    World world = emptyWorld();
    world.controls.sideMaterial[2] = 3;   // steel
    Body& body = place(world, { 1.0f, 2.65f }, { 1.0f, 3.0f });
    body.mass = 2.0f;
    body.role = bassRole;
    Impacts impacts;
    world.hitWall(body, { 0.0f, -1.0f }, impacts, Contact::wall, 2);
    const Impact& impact = impacts.events[0];
    expectNear(impact.position, { 1.0f, 2.85f });
    // Only the speed towards the wall counts: 0.5 * 2 * 3 * 3 = 9. With the sideways speed of 1 it
    // would be 10.
    EXPECT_FLOAT_EQ(impact.energy, 9.0f);
    EXPECT_FLOAT_EQ(impact.speed, 3.0f);
    // The impulse covers stopping and throwing back: mass times speed is 6, and the returned
    // share, the root of 0.79 * 0.9, is added to the 1.
    EXPECT_FLOAT_EQ(impact.impulse, 6.0f * (1.0f + std::sqrt(0.79f * 0.9f)));
    // This is the sideways part of the two speeds added together: 1 / (1 + 3).
    EXPECT_FLOAT_EQ(impact.grazing, 0.25f);
    EXPECT_EQ(impact.note, 60);
    EXPECT_EQ(impact.role, bassRole);
    // The body has no material of its own, so the event says -1. The wall was set to 3 but reports
    // 2, since the setting is stored one higher to keep 0 free.
    EXPECT_EQ(impact.material, -1);
    EXPECT_EQ(impact.wallMaterial, 2);
    EXPECT_EQ(impact.mass, 2.0f);
    EXPECT_NE(body.spin, 0.0f) << "the wall rubs";

    body.velocity.y = 3.0f;
    // The cooldown silences the sound only. The body is still turned round, or it would leave
    // through the wall.
    EXPECT_FALSE(world.hitWall(body, { 0.0f, -1.0f }, impacts, Contact::wall, 2)) << "too soon to sound again";
    EXPECT_LT(body.velocity.y, 0.0f);
}

TEST(Walls, aGhostLeavesThroughOneWallAndComesInAtTheOther)
{
    for (const Shape shape : { Shape::chamber, Shape::circle })
    {
        World world = emptyWorld();
        world.boundary = makeBoundary(shape);
        place(world, { 0.0f, 2.0f }, { 0.0f, 4.0f }).ghosts = 1;
        // 70 steps at speed 4 cover 0.78, which takes the centre from 2.0 past the place at 2.65
        // where a solid wall would stop it. A centre above 0 afterwards means that it came in
        // again at the top.
        EXPECT_TRUE(run(world, 70).empty());
        EXPECT_EQ(world.bodies[0].velocity, (Vec { 0.0f, 4.0f }));
        // One passage uses up the one ghost, so the 500 steps below, a way of 5.6, must end at a
        // solid wall.
        EXPECT_EQ(world.bodies[0].ghosts, 0);
        EXPECT_LT(world.bodies[0].position.y, 0.0f);
        EXPECT_EQ(run(world, 500).empty(), false) << "the next wall is solid again";
    }
}

TEST(Walls, tunnellingIsRareForTheSlowAndRepeatsItselfExactly)
{
    World world = emptyWorld();
    world.controls.tunnelling = 1.0f;
    Body& body = place(world, {});
    const auto share = [&](float speed)
    {
        int passes = 0;
        // The step count is set by hand and nothing moves. The decision is drawn from the state of
        // the world, with the step in it, so each count is a fresh draw and the same count always
        // gives the same answer.
        for (world.steps = 0; world.steps < 20000; ++world.steps)
            passes += world.canTunnel(body, speed, 3) ? 1 : 0;
        return (float) passes / 20000.0f;
    };
    EXPECT_EQ(share(0.3f), 0.0f);
    // The share follows exp(-0.45 / speed). Over 20000 draws its usual error is about 0.0034, so
    // 0.01 leaves room. At 0.3 the formula would still give 0.22, but so slow a body never gets
    // through.
    EXPECT_NEAR(share(0.45f), std::exp(-1.0f), 0.01f);
    EXPECT_NEAR(share(4.5f), std::exp(-0.1f), 0.01f);
    // A body that has just touched a wall is not allowed through, however fast it is.
    body.wallCooldown = 1;
    EXPECT_EQ(share(4.5f), 0.0f);
}

TEST(Ageing, aBodyIsRebornAfterItsLastContactEvenWhenTheListIsFull)
{
    for (const bool full : { false, true })
    {
        World world = emptyWorld();
        world.controls.life = 3;
        Body& body = place(world, {}, {}, 0.5f);
        Impacts impacts = full ? fullList() : Impacts {};
        for (int contact = 0; contact < 3; ++contact)
        {
            // Each call counts one contact. With a life of 3, the third call resets the body in
            // its own slot, so the reference stays good.
            EXPECT_EQ(body.hits, contact);
            world.ageBody(body, 2.0f, impacts);
        }
        EXPECT_EQ(body.velocity, (Vec { 0.45f, 1.05f }));
        EXPECT_EQ(body.radius, 0.31f);
        EXPECT_NEAR(body.position.y, -2.14f, 1.0e-5f);
        EXPECT_EQ(body.portalCooldown, 15);
        // The rebirth itself must not depend on room in the list. When it is full only the nova is
        // lost, and the first entry is still the wall that was there before.
        EXPECT_EQ(impacts.events[0].contact, full ? Contact::wall : Contact::nova);
    }
}

TEST(Ageing, contactsChangeSizeAndMassWithinLimits)
{
    // A body with its own mass grows with its area: 1.1 * 1.1 = 1.21. A mass of 0 stays 0, as it
    // follows from the size anyway. Half of 0.04 would be 0.02 and is held at 0.03. Growing by 0.9
    // to 0.95 is too much, so the body starts again at 0.31 without a mass, and a body on a rod
    // does not change at all.
    constexpr struct { const char* name; float growth, massGrowth, mass, tether; float radius, newMass; } cases[] = {
        { "grows", 0.1f, 0.0f, 0.0f, 0.0f, 0.55f, 0.0f }, { "grows with a mass", 0.1f, 0.0f, 1.0f, 0.0f, 0.55f, 1.21f },
        { "gets heavier", 0.0f, 0.5f, 2.0f, 0.0f, 0.5f, 3.0f },
        { "never weightless", 0.0f, -0.5f, 0.04f, 0.0f, 0.5f, 0.03f },
        { "bursts", 0.9f, 0.0f, 1.0f, 0.0f, 0.31f, 0.0f }, { "on a rod", 0.1f, 0.5f, 1.0f, 1.0f, 0.5f, 1.0f } };
    for (const auto& c : cases)
    {
        World world = emptyWorld();
        world.controls.growth = c.growth;
        world.controls.massGrowth = c.massGrowth;
        Body& body = place(world, {}, {}, 0.5f);
        body.mass = c.mass;
        body.tether = c.tether;
        Impacts impacts;
        world.ageBody(body, 1.0f, impacts);
        EXPECT_FLOAT_EQ(body.radius, c.radius) << c.name;
        EXPECT_FLOAT_EQ(body.mass, c.newMass) << c.name;
    }
}

TEST(Forces, eachFieldPullsInItsOwnWay)
{
    World world = emptyWorld(Scene::ricochet, gravityField, 10.0f);
    Body& body = place(world, { 2.0f, 0.0f }, { 0.0f, 3.0f }, 0.5f);
    body.charge = 2.0f;
    body.mass = 4.0f;
    place(world, { 0.0f, 0.0f }).charge = -1.0f;
    // The softening keeps the pull finite when two charges lie on top of each other. The orbital
    // field uses a smaller one, 0.28 squared, hence its 4.0784.
    const float apart = 4.0f + 0.36f * 0.36f;   // squared and softened
    const struct { std::int32_t field; Vec acceleration; Vec overlay; } cases[] = {
        { gravityField, { 0.0f, 10.0f }, { 0.0f, 10.0f } }, { springField, { -20.0f, 0.0f }, { -20.0f, 0.0f } },
        { orbitalField, { -120.0f / std::pow(4.0784f, 1.5f), 0.0f }, { -120.0f / std::pow(4.0784f, 1.5f), 0.0f } },
        { chargeField, { -10.0f / std::pow(apart, 1.5f), 0.0f }, { -20.0f / std::pow(apart, 1.5f), 0.0f } },
        { magneticField, { -4.2f, 0.0f }, {} } };
    for (const auto& c : cases)
    {
        // accelerationAt speaks for the body and fieldAt for a bare point. The charge of 2 and the
        // mass of 4 halve the pull on the body, from 20 to 10. The magnet acts only on what moves,
        // so it shows nothing at a point.
        world.controls.field = c.field;
        expectNear(world.accelerationAt(0), c.acceleration);
        expectNear(world.fieldAt({ 2.0f, 0.0f }), c.overlay);
    }
    world.controls.field = gravityField;
    world.controls.vortex = 9.0f;
    // Gravity gives 10 of this and the vortex the other 5.
    expectNear(world.fieldAt({ 2.45f, 0.36f }), { 0.0f, 15.0f });      // 1 to the right of its centre: clockwise
    world.controls.field = chargeField;
    // The version for all bodies at once has to agree with the one for a single body, or the same
    // pair would move differently depending on which is used.
    expectNear(world.chargeAccelerations()[0], world.accelerationAt(0));
    expectNear(world.chargeAccelerations()[1], world.accelerationAt(1));
}

TEST(Forces, waterCarriesWhatIsLightAndWindBlowsInItsBoxOnly)
{
    World world = emptyWorld(Scene::ricochet, gravityField, 10.0f);
    world.controls.buoyancy = true;
    // The numbers are the centre, half the width, half the height, the direction in degrees and
    // the strength. As y points down, 90 degrees blows downwards and adds its 18 to the gravity of
    // 10.
    world.controls.wind[2] = { { -3.0f, 0.0f }, 0.5f, 0.5f, 90.0f, 18.0f };
    // The lift is 1.1 over the density of the body. Rubber with 0.86 is lighter than the water and
    // gets -2.8, upwards, while steel with 3.1 still sinks with 6.5. A body exactly on the edge of
    // the wind counts as outside.
    constexpr struct { const char* name; Vec position; int material; Vec acceleration; } cases[] = {
        { "rubber under water", { 0.0f, 2.0f }, 3, { 0.0f, 10.0f * (1.0f - 1.1f / 0.86f) } },
        { "steel under water", { 0.0f, 2.0f }, 2, { 0.0f, 10.0f * (1.0f - 1.1f / 3.1f) } },
        { "above", { 0.0f, 0.5f }, 3, { 0.0f, 10.0f } }, { "in the wind", { -3.0f, 0.0f }, 3, { 0.0f, 28.0f } },
        { "at its edge", { -3.5f, 0.0f }, 3, { 0.0f, 10.0f } } };
    for (const auto& c : cases)
    {
        world.count = 0;
        place(world, c.position).material = c.material;
        expectNear(world.accelerationAt(0), c.acceleration);
    }
    world.bodies[0].position = { -3.0f, 0.0f };
    EXPECT_FLOAT_EQ(world.windOccupancy()[2], 0.48f);
    world.controls.wind[2].strength = -9.0f;
    // Half the strength gives half the value. The sign only turns the wind round, so it must not
    // make the value negative.
    EXPECT_FLOAT_EQ(world.windOccupancy()[2], 0.24f);
    world.bodies[0].position = { -4.0f, 0.0f };
    world.bodies[0].velocity = { 10.0f, 0.0f };
    // From -4.0 the body has 0.5 to go to the box and needs about 18 steps at speed 10, so the
    // wind is what it meets first.
    const auto heard = run(world, 100);
    ASSERT_FALSE(heard.empty());
    EXPECT_EQ(heard[0].contact, Contact::wind);
    EXPECT_EQ(heard[0].windZone, 2);
    EXPECT_EQ(heard[0].step, 10);
    world.controls.field = orbitalField;
    EXPECT_EQ(world.windOccupancy(), (std::array { 0.0f, 0.0f, 0.0f }));
}

TEST(Forces, aLoneSunStandsInTheMiddleUntilItIsMovedOrGetsCompany)
{
    World world = emptyWorld(Scene::orbit, orbitalField, 6.0f);
    EXPECT_EQ(world.laserOrigin(), Vec {});
    world.controls.binary = 1.0f;
    // With two suns the laser starts at the first one, to the left. Once that has no weight it
    // starts at the second.
    EXPECT_EQ(world.laserOrigin(), (Vec { -0.72f, 0.0f }));
    EXPECT_EQ(world.sunWeights(), (std::array { 0.63f, 0.53f, 0.0f, 0.0f }));
    world.controls.sunAWeight = 0.0f;
    EXPECT_EQ(world.laserOrigin(), (Vec { 0.72f, 0.0f }));
    world.controls.binary = 0.0f;
    EXPECT_EQ(world.laserOrigin(), Vec {});

    const auto points = World::lagrangePoints({ -1.0f, 0.0f }, { 1.0f, 0.0f }, 0.63f);
    // The outer points lie alike on both sides. The last two are the tips of equal-sided triangles
    // over the line between the suns, which is 2 long, so they stand the root of 3 away from it.
    const Vec expected[] = { {}, { 2.39681f, 0.0f }, { -2.39681f, 0.0f }, { 0.0f, 1.73205f }, { 0.0f, -1.73205f } };
    for (int i = 0; i < 5; ++i)
        expectNear(points[i], expected[i]);
}

TEST(Motion, onlyTheAirTakesEnergyFromASwingingOrCirclingBody)
{
    // Drag takes speed, so the energy of motion falls twice as fast: after 1 s at 0.5 it is
    // exp(-1) = 0.3679. On the spring only half of the energy is motion on average, which leaves
    // exp(-0.5) = 0.6065.
    constexpr struct { const char* name; std::int32_t field; float strength, leftByDrag; } cases[] = {
        { "on a spring, half of it waits as tension", springField, 4.0f, 0.606531f },
        { "in a magnet, all of it is motion", magneticField, 8.0f, 0.367879f } };
    for (const auto& c : cases)
    {
        World world = emptyWorld(Scene::ricochet, c.field, c.strength);
        place(world, { 1.0f, 0.0f }, { 0.0f, 2.0f });
        const auto energy = [&]
        {
            const Vec at = world.bodies[0].position;
            // The energy is taken per unit of mass. The spring adds what is stored in its stretch,
            // and a magnet only bends the path, so it stores nothing.
            return world.kineticEnergy() / world.mass(world.bodies[0])
                   + (c.field == springField ? 0.5f * c.strength * dot(at, at) : 0.0f);
        };
        const float before = energy();
        // 100 s without drag come first and may change the energy by half a percent at most. Only
        // then is the drag switched on, for one second.
        run(world, 36000);
        EXPECT_NEAR(energy() / before, 1.0f, 0.005f) << c.name;
        world.controls.drag = 0.5f;
        run(world, 360);
        EXPECT_NEAR(energy() / before, c.leftByDrag, 0.02f) << c.name;
    }
}

TEST(Motion, heldAndParkedBodiesStandStillAndDormantOnesWakeWhenTheyAreHit)
{
    World world = emptyWorld();
    world.controls.ball = Material::rubber;
    place(world, { -2.0f, 0.0f }, { 3.0f, 0.0f });
    place(world, { -1.0f, 0.0f }).dormant = true;
    place(world, { 0.0f, 0.0f }).parked = true;
    run(world, 300);
    EXPECT_FALSE(world.bodies[1].dormant);
    EXPECT_EQ(world.bodies[2].position, Vec {});
    // The dormant body was woken and pushed on towards the parked one. They touch at -0.4, so a
    // place to the left of that shows that the parked body stood like a wall.
    EXPECT_LT(world.bodies[1].position.x, -0.39f) << "thrown back by the parked one";

    // The id is set directly instead of through grab, which could also move the body. The
    // comparison is exact, because a held body must not drift even by rounding.
    world.heldId = world.bodies[0].id;
    const Vec hand = world.bodies[0].position;
    run(world, 300);
    EXPECT_EQ(world.bodies[0].position, hand);
}

TEST(Motion, aHeapComesToRestEvenUnderTheGravityOfTheSun)
{
    World world = emptyWorld(Scene::ricochet, gravityField, 274.0f);
    ASSERT_TRUE(world.addBarrier({ .a = { -4.0f, 1.2f }, .b = { -1.0f, 1.0f } }));
    // The bodies stand in rows of eight, 1.0 apart, so those with a radius of 0.31 do not overlap
    // at the start. An overlap would push them apart and bring in energy that the test does not
    // mean.
    for (int i = 0; i < 23; ++i)
        place(world, { -3.5f + (float) (i % 8), -2.0f + (float) (i / 8) }, { 0.3f, 0.0f }, 0.31f);
    EXPECT_FALSE(run(world, 20 * stepsPerSecond).empty());
    // In a gap between two others, a single ball can go on hopping.
    EXPECT_LT(run(world, 10 * stepsPerSecond).size(), 200u);
}

TEST(Meetings, aPairSoundsWithTheVoiceThatBelongsToItAndThenWaits)
{
    // The first body gives both role and note, unless it has no note and the second has one. The
    // spark goes before this rule: its role and its note are used together, even when that note is
    // -1.
    constexpr struct { const char* name; int roles[2]; int notes[2]; int role, note; } cases[] = {
        { "first", { 1, 2 }, { 50, 70 }, 1, 50 }, { "second has the note", { 1, 2 }, { -1, 70 }, 2, 70 },
        { "the spark first", { 3, 2 }, { -1, 70 }, 3, -1 }, { "the spark second", { 1, 3 }, { 50, 70 }, 3, 70 } };
    for (const auto& c : cases)
    {
        World world = emptyWorld();
        for (int i = 0; i < 2; ++i)
        {
            Body& body = place(world, { i == 0 ? -0.195f : 0.195f, 0.0f }, { i == 0 ? 1.0f : -1.0f, 0.0f });
            body.role = c.roles[i];
            body.note = c.notes[i];
            body.mass = 2.0f;
        }
        const auto meet = [&]
        {
            world.bodies[0].velocity = { 1.0f, 0.0f };
            world.bodies[1].velocity = { -1.0f, 0.0f };
            // The centres are 0.39 apart and the radii add up to 0.4, so the pair already touches
            // and a single step is enough to meet.
            world.bodies[0].position = { -0.195f, 0.0f };
            world.bodies[1].position = { 0.195f, 0.0f };
            return run(world, 1);
        };
        const auto heard = meet();
        ASSERT_EQ(heard.size(), 1u) << c.name;
        EXPECT_EQ(heard[0].role, c.role) << c.name;
        EXPECT_EQ(heard[0].note, c.note) << c.name;
        // The energy is that of the closing speed: 2 * 2 / (2 + 2) = 1 is the mass that counts for
        // the pair, and 0.5 * 1 * 2 * 2 = 2.
        EXPECT_FLOAT_EQ(heard[0].energy, 2.0f) << c.name;
        EXPECT_FLOAT_EQ(heard[0].mass, 1.0f) << c.name;
        // Bodies of equal mass exchange their speeds, and glass on glass returns 0.79 of them.
        EXPECT_NEAR(world.bodies[0].velocity.x, -0.79f, 1.0e-5f) << c.name;
        // Eleven meetings in a row stay silent and the twelfth after the first sound is heard
        // again. The pair is set back each time, so only the cooldown can keep it quiet.
        for (int step = 1; step < 12; ++step)
            EXPECT_TRUE(meet().empty()) << c.name;
        EXPECT_EQ(meet().size(), 1u) << c.name;
    }
}

TEST(Meetings, ghostsAndSeparateLayersGoThroughEachOther)
{
    // The flag for contact matters only between different layers, and a ghost goes through even
    // where the layers touch.
    constexpr struct { const char* name; int layer, ghosts; bool contact, passes; } cases[] = {
        { "same layer", 0, 0, true, false }, { "layers apart", 2, 0, false, true },
        { "layers that touch", 2, 0, true, false }, { "ghost", 0, 1, true, true } };
    for (const auto& c : cases)
    {
        World world = emptyWorld();
        world.controls.layerContacts[3] = c.contact;   // A and C
        place(world, { -1.0f, 0.0f }, { 2.0f, 0.0f }).ghosts = c.ghosts;
        place(world, {}).layer = c.layer;
        EXPECT_EQ(run(world, 400).empty(), c.passes) << c.name;
        // 400 steps at speed 2 cover 2.2, from -1.0 to 1.2, so a body that is not stopped ends
        // beyond 1.0.
        EXPECT_EQ(world.bodies[0].position.x > 1.0f, c.passes) << c.name;
        EXPECT_EQ(world.bodies[0].ghosts, 0) << c.name;
        // The mark for the pair must be gone when the two are apart again, or they would go
        // through each other for ever after the one ghost is used up.
        EXPECT_FALSE(world.passing[0][1]) << c.name;
    }
}

TEST(Meetings, aHardOneBreaksTheLargerBodyAcrossTheLineOfCentres)
{
    World world = emptyWorld();
    world.controls.split = true;
    place(world, { -0.6f, 0.0f }, { 3.0f, 0.0f }, 0.3f);
    place(world, { 0.3f, 0.0f }, {}, 0.5f);
    const auto heard = run(world, 30);
    EXPECT_EQ(kindsOf(heard), (std::set { Contact::sphere, Contact::split }));
    ASSERT_EQ(world.count, 3);
    EXPECT_EQ(world.bodies[0].radius, 0.3f);
    // The line of centres runs along x, so the halves of the larger body go apart in y. They start
    // 2 * 0.36655 = 0.73 from each other, and the smaller body keeps its size.
    EXPECT_GT(std::abs(world.bodies[1].position.y - world.bodies[2].position.y), 0.7f);
}
