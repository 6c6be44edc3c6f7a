// What stands and moves in the Particle Lab: barriers, rings, portals, the pen, suns, pendulums, and the player's hand.
#include "tests/support/Worlds.h"

#include <numbers>
#include <vector>

using namespace kelmo;

namespace
{
// The split tests hand this contact straight to splitBody, so none of them needs a real collision
// first. It is const and shared, so one test cannot change it for the next.
const Impact hardContact { .position = {}, .speed = 2.0f };
} // namespace

// The first drop only frees the ball that reset has parked, so the count stays at 1. The next nine
// meet a limit of 8: seven add a ball and two are refused, and drops counts just those seven.
// Bodies 1 and 7 are the first and the seventh of them, six apart, so they share the column at
// -0.55.
TEST(BodiesInHand, dropReleasesTheParkedBallFirstAndThenFillsSixColumnsUpToTheLimit)
{
    World world;
    world.reset(Scene::freeFall);
    world.drop();
    EXPECT_EQ(world.count, 1);
    EXPECT_FALSE(world.bodies[0].parked);

    world.controls.spawnLimit = 8;
    for (int i = 0; i < 9; ++i)
        world.drop();
    EXPECT_EQ(world.count, 8);
    EXPECT_EQ(world.drops, 7);
    EXPECT_FLOAT_EQ(world.bodies[1].position.x, -0.55f);
    EXPECT_FLOAT_EQ(world.bodies[7].position.x, -0.55f);

    // The list is emptied first, because at the limit of 8 a drop would be refused and would leave
    // the counter as it is. A negative counter must still count up by one, from -5 to -4.
    world.count = 0;
    world.drops = -5;   // as a damaged take may have it
    world.drop();
    EXPECT_EQ(world.drops, -4);
}

TEST(BodiesInHand, aDraggedBodyStaysWhereItIsHeldAndIsThrownAtSixteenAtMost)
{
    World world = emptyWorld(Scene::ricochet, gravityField, 9.81f);
    const auto id = (std::uint32_t) place(world, {}).id;
    world.grab(id, { 20.0f, 0.0f });
    run(world, 10);
    // The hand is at x = 20, but the body is kept inside the container: its half width of 4.75
    // less the radius of 0.2 gives 4.55.
    expectNear(world.bodies[0].position, { 4.55f, 0.0f });
    world.release({ -24.0f, 32.0f });
    // The throw is 40 long, from 24 and 32, and is scaled down to 16 as a whole. Both parts shrink
    // by 0.4, so the direction stays.
    expectNear(world.bodies[0].velocity, { -9.6f, 12.8f });
    EXPECT_EQ(world.heldId, 0);

    // The mark is set by hand to see who clears it. Erasing an unknown id must leave it alone,
    // while erasing a real body must clear it, or the next body in that slot would inherit the
    // right to pass.
    world.passing[0][1] = true;
    world.eraseSphere(id + 1);
    EXPECT_TRUE(world.passing[0][1]) << "nobody has that id";
    world.grab(id, {});
    world.eraseSphere(id);
    // One sum checks two things: the list is empty, and the erased body is no longer held in the
    // hand.
    EXPECT_EQ(world.count + world.heldId, 0);
    EXPECT_FALSE(world.passing[0][1]);
}

TEST(BodiesInHand, aPendulumFollowsThePointerOnItsRod)
{
    World world;
    world.reset(Scene::pendulumWave);
    const Body& bob = world.bodies[2];
    world.grab((std::uint32_t) bob.id, { 4.0f, 2.0f });
    // The pointer at (4, 2) sets only the direction. The bob stays on its circle, at the length of
    // the tether from its pivot.
    EXPECT_NEAR(length(bob.position - bob.pivot), bob.tether, 1.0e-5f);

    world.reset(Scene::chaosPendulum);
    const float upperAngle = world.pendulum[0];
    world.grab((std::uint32_t) world.bodies[1].id, world.bodies[1].pivot + Vec { 3.0f, 0.0f });
    // The array holds the two angles and then their two rates. Angles are measured from hanging
    // straight down, so a pointer level with the pivot on its right gives pi / 2, however far away
    // it is. Grabbing the lower arm stops both rates but must not touch the upper angle.
    EXPECT_EQ(world.pendulum, (std::array { upperAngle, std::numbers::pi_v<float> / 2.0f, 0.0f, 0.0f }));
    world.release({ 5.0f, -2.48f });   // only the upward share turns an arm that points to the side
    // Since y points down, -2.48 is an upward speed. Divided by an arm of 1.24 it gives a rate of
    // 2, positive because the angle grows on the way up.
    EXPECT_NEAR(world.pendulum[3], 2.0f, 1.0e-5f);
}

TEST(BodiesInHand, theBodyEditorKeepsWhatItIsNotAskedToChangeAndLimitsTheRest)
{
    World world = emptyWorld();
    place(world, { 4.5f, 0.0f });
    EXPECT_TRUE(world.editBody(0, { .material = 9, .role = 9, .layer = 9, .radius = 2.0f, .charge = 9.0f,
                                    .setCharge = true, .mass = 20.0f, .restitution = 0.5f }));
    Body expected = world.bodies[0];
    // The radius is limited to 0.9 before the body is placed again. At x = 4.5 it would then stick
    // out of the wall, so it moves to 4.75 - 0.9 = 3.85.
    EXPECT_FLOAT_EQ(expected.position.x, 3.85f);
    EXPECT_FLOAT_EQ(expected.radius, 0.9f);
    EXPECT_EQ(expected.charge, 4.0f);
    EXPECT_EQ(expected.mass, 12.0f);
    // These are the highest values allowed, to which the three nines above were limited, so this
    // edit changes nothing. It gives no radius, mass or charge, and without setCharge the charge
    // of 4 has to survive as well.
    EXPECT_TRUE(world.editBody(0, { .material = 3, .role = 4, .layer = 2 }));
    EXPECT_EQ(world.bodies[0], expected);

    EXPECT_TRUE(world.setBodyNote(0, 200));
    EXPECT_EQ(world.bodies[0].note, 127);
    // The world holds one body, so index 1 is just past the end and -1 lies before the start. Both
    // calls have to refuse, as a true from either makes the whole expression true.
    EXPECT_FALSE(world.setBodyNote(1, 60) || world.editBody(-1, {}));
}

TEST(DrawnBarriers, eachKindGivesBackItsShareOfTheSpeedAndSoundsOnce)
{
    // The third column is a factor and not a speed. Of the 2.0 that comes in, the trampoline
    // returns 2.38 and the mud 0.2. An instrument of -1 means that the barrier brings no voice of
    // its own.
    constexpr struct { const char* name; BarrierKind kind; float speedAfter; int instrument; } cases[] = {
        { "trampoline", trampolineBarrier, 1.19f, -1 }, { "mud", mudBarrier, 0.1f, -1 },
        { "ice", iceBarrier, 0.86f, -1 }, { "resonator", resonatorBarrier, 0.72f, 2 } };
    for (const auto& c : cases)
    {
        World world = emptyWorld();
        ASSERT_TRUE(world.addBarrier({ .a = { -1.0f, 0.0f }, .b = { 1.0f, 0.0f }, .kind = c.kind }));
        Body& body = place(world, { 0.0f, -0.1f }, { 0.0f, 2.0f });
        Impacts impacts;
        // The solver is called directly and no step is run, so neither a field nor drag can blur
        // the numbers.
        world.solveBarriers(body, world.barrierBoxes(), impacts);
        ASSERT_EQ(impacts.count, 1) << c.name;
        EXPECT_NEAR(body.velocity.y, -2.0f * c.speedAfter, 1.0e-5f) << c.name;
        // The ball of radius 0.2 had sunk 0.1 too deep and is set back until it just touches the
        // line at y = 0. Without this it would overlap again at the next step.
        EXPECT_FLOAT_EQ(body.position.y, -0.2f) << c.name;
        EXPECT_EQ(impacts.events[0].contact, Contact::wall) << c.name;
        EXPECT_EQ(impacts.events[0].instrument, c.instrument) << c.name;
        EXPECT_EQ(impacts.events[0].barrier, 0) << c.name;

        // No step lies between the two blows, so the cooldown from the first has not run down. The
        // second must still turn the body round, but must add nothing to the same list. Motion and
        // sound are decided separately.
        body.velocity = { 0.0f, 2.0f };
        body.position.y = -0.1f;
        world.solveBarriers(body, world.barrierBoxes(), impacts);
        EXPECT_LT(body.velocity.y, 0.0f) << c.name;
        EXPECT_EQ(impacts.count, 1) << c.name << " sounds again too soon";
    }
}

TEST(DrawnBarriers, aStringBowsOutAndSoundsByItsLengthAndTension)
{
    // The last parameter hides the helper of the same name, which is why the helper is called with
    // a leading :: below.
    const auto pluck = [](BarrierKind kind, float halfLength, float tension, float place)
    {
        World world = emptyWorld();
        world.addBarrier({ .a = { -halfLength, 0.0f }, .b = { halfLength, 0.0f }, .kind = kind, .tension = tension });
        Body& body = ::place(world, { place, -0.1f }, { 0.0f, 6.0f });
        Impacts impacts;
        world.solveBarriers(body, world.barrierBoxes(), impacts);
        EXPECT_EQ(impacts.events[0].contact, Contact::string);
        EXPECT_GT(world.barriers[0].vibration, 0.0f) << "the string gives way downwards";
        return impacts.events[0].step;
    };
    EXPECT_EQ(pluck(stringBarrier, 0.5f, 0.5f, 0.0f), 9);    // 12 log2(1.2 * 2 * sqrt(0.5))
    // Four times the tension doubles the root in the formula, which is one octave: 9.2 becomes
    // 21.2. A string twice as long halves the value again and returns to 9, as the next case
    // shows.
    EXPECT_EQ(pluck(stringBarrier, 0.5f, 2.0f, 0.0f), 21);
    EXPECT_EQ(pluck(stringBarrier, 1.0f, 2.0f, 0.0f), 9);
    // The same string as before, struck close to its end instead of in the middle, sounds 7 steps
    // lower. So the place of the blow counts too.
    EXPECT_EQ(pluck(stringBarrier, 1.0f, 2.0f, 0.99f), 2);
    EXPECT_EQ(pluck(rubberBandBarrier, 0.5f, 2.0f, 0.0f), 5);
}

TEST(DrawnBarriers, ghostsAndOnlyGhostsComeOutOnTheFarSide)
{
    for (const BarrierKind kind : { wallBarrier, iceBarrier })
    {
        World world = emptyWorld();
        world.addBarrier({ .a = { -1.0f, 0.0f }, .b = { 1.0f, 0.0f }, .kind = kind });
        place(world, { 0.0f, -0.5f }, { 0.0f, 3.0f }).ghosts = 1;
        // This one starts 0.7 to the side, more than the two radii of 0.2 together, so the bodies
        // do not touch each other and only the barrier can turn it back.
        place(world, { 0.7f, -0.5f }, { 0.0f, 3.0f });
        run(world, 90);
        // Flying freely, 90 steps of 1/360 s at speed 3 lead only to -0.5 + 0.75 = 0.25. To be
        // past 0.3, the ghost must have been set across to the far side when it touched the
        // barrier, with its velocity unchanged.
        EXPECT_GT(world.bodies[0].position.y, 0.3f);
        EXPECT_EQ(world.bodies[0].velocity, (Vec { 0.0f, 3.0f }));
        EXPECT_LT(world.bodies[1].position.y, -0.2f);
    }
}

TEST(DrawnBarriers, strokesThatAreTooShortOrMostlyOutsideAreRefusedAndSoIsTheNinetySeventh)
{
    World world = emptyWorld();
    // The first stroke is only 0.1 long. The second is long enough but lies wholly beyond the wall
    // at x = -4.75.
    EXPECT_FALSE(world.addBarrier({ .a = { 0.0f, 0.0f }, .b = { 0.1f, 0.0f } }));
    EXPECT_FALSE(world.addBarrier({ .a = { -6.0f, 0.0f }, .b = { -5.0f, 0.0f } }));
    for (int i = 0; i < maxBarriers; ++i)
        EXPECT_TRUE(world.addBarrier({ .a = { 0.0f, 0.0f }, .b = { 9.0f, 0.0f } }));
    // The far end at x = 9 is cut off 0.045 before the wall at 4.75, and the rest is long enough
    // to be kept. The list is then full, so even a good stroke is refused.
    EXPECT_FLOAT_EQ(world.barriers[0].b.x, 4.705f);
    EXPECT_FALSE(world.addBarrier({ .a = { 0.0f, 0.0f }, .b = { 1.0f, 0.0f } }));
}

TEST(PlinkoBoard, aBallPushesAnArmRoundButNeverFasterThanFifteen)
{
    World world = emptyWorld(Scene::plinkoLab);
    // The arms start at rest, so whatever rate is read later comes from the blows alone.
    world.rotorRates = {};
    const Barrier paddle = world.plinkoObstacles()[1];
    EXPECT_EQ(paddle.kind, trampolineBarrier);
    // A new ball takes each blow near the end of the arm, because an old one could still be
    // waiting to sound again. Only the rate of the arm is carried from one blow to the next.
    for (int blow = 0; blow < 40; ++blow)
    {
        world.count = 0;
        Body& ball = place(world, paddle.b + Vec { -0.05f, -0.1f }, { 0.0f, 80.0f });
        Impacts impacts;
        world.solveBarriers(ball, world.barrierBoxes(), impacts);
        EXPECT_EQ(impacts.events[0].contact, Contact::peg);
        EXPECT_GT(world.rotorRates[1], 0.0f);
        EXPECT_LE(world.rotorRates[1], 15.0f);
    }
    // Exactly 15 shows that the blows really reached the limit. The comparison inside the loop
    // would also hold if the arm had never come near it.
    EXPECT_EQ(world.rotorRates[1], 15.0f);
}

TEST(EscapeArena, aBodyBouncesInsideARingUntilItMeetsTheOpening)
{
    World world = emptyWorld(Scene::escapeArena);
    const auto openings = world.ringOpenings();
    EXPECT_EQ(openings, (std::array { 0.26f, 1.48f, -1.2f }));
    for (const bool hexagonal : { false, true })
    {
        world.controls.polygonRings = hexagonal;
        const auto reach = [&world](float angle, int steps)
        {
            // The openings are worked out from the step count, so going back to 0 puts every ring
            // where it started. Without this the second shot would aim at an angle that the
            // opening has already left.
            world.steps = 0;
            world.count = 0;
            place(world, {}, Vec { std::cos(angle), std::sin(angle) } * 6.0f, 0.1f);
            return run(world, steps);
        };
        const auto out = reach(0.26f + 0.1f, 60);   // the ring turns on by 0.1 until the body is there
        ASSERT_EQ(out.size(), 1u);
        EXPECT_EQ(out[0].contact, Contact::gate);
        EXPECT_EQ(out[0].gate, 0);
        EXPECT_EQ(out[0].step, 12);

        // Half a turn away from the opening the ring is closed. The body has to bounce and still
        // be inside the innermost ring at the end.
        const auto back = reach(0.26f + std::numbers::pi_v<float>, 60);
        ASSERT_FALSE(back.empty());
        EXPECT_EQ(back[0].contact, Contact::wall);
        EXPECT_LT(length(world.bodies[0].position), ringRadii[0]);
    }
    world.steps = 3600;
    // After 3600 steps, or 10 s, the ring has turned by 8.5 radians. 0.26 + 8.5 = 8.76 is more
    // than a full turn, and less 2 pi it is 2.4768, so the angles are kept within one turn.
    EXPECT_NEAR(world.ringOpenings()[0], 2.4768f, 1.0e-4f);
    // The hexagon has the middle of a side at angle 0 and a corner at 30 degrees. The side is
    // nearer by the cosine of 30 degrees: 2 * 0.8660 = 1.7321.
    EXPECT_FLOAT_EQ(World::ringBoundary(2.0f, 0.0f, true), 1.7320508f);
    EXPECT_FLOAT_EQ(World::ringBoundary(2.0f, std::numbers::pi_v<float> / 6.0f, true), 2.0f);
}

TEST(Wormhole, aBodyLeavesTheOtherPortalTurnedAndFasterAndCannotGoStraightBack)
{
    World world = emptyWorld(Scene::wormhole);
    world.controls.portalAngle = std::numbers::pi_v<float> / 2.0f;
    world.controls.portalGain = 1.5f;
    // The body starts 0.43 before the entrance and moves 0.011 in a step, so it gets through
    // within the two steps. Emptying the list each time gives it a fresh body without a cooldown.
    const auto travel = [&world]
    {
        world.count = 0;
        place(world, world.controls.portals[0] - Vec { 0.43f, 0.0f }, { 4.0f, 0.0f });
        return run(world, 2);
    };
    const auto heard = travel();
    ASSERT_EQ(heard.size(), 1u);
    EXPECT_EQ(heard[0].contact, Contact::portal);
    EXPECT_EQ(heard[0].position, world.controls.portals[1]);
    // A quarter turn makes (4, 0) into (0, 4), and the gain of 1.5 makes 6 of it. At that speed a
    // step covers 0.017, which the tolerance of 0.02 on the position below has to allow for.
    expectNear(world.bodies[0].velocity, { 0.0f, 6.0f });
    expectNear(world.bodies[0].position, world.controls.portals[1] + Vec { 0.0f, 0.7f }, 0.02f);
    EXPECT_GT(world.bodies[0].portalCooldown, 70);

    const Vec b = world.controls.portals[1];
    for (const Vec useless : { world.controls.portals[0] + Vec { 0.8f, 0.0f }, Vec { 4.6f, 0.0f } })
    {
        world.controls.portals[1] = useless;   // overlapping, and half in the wall
        EXPECT_TRUE(travel().empty());
    }
    // With the old place restored the same journey works again, so the refusals came from the
    // position of the exit alone.
    world.controls.portals[1] = b;
    EXPECT_EQ(travel().size(), 1u);
}

TEST(Harmonograph, thePenSoundsWhereItTurnsAndWhereItCrossesItsFreshLine)
{
    // In ten seconds the figure swings 2.6 times in x, and by the ratio more often in y.
    constexpr struct { float ratio; int turns; bool crosses; } cases[] = { { 1.5f, 13, false }, { 3.0f, 21, true } };
    // Each swing turns twice. That makes 5.2 turns in x, and in y 7.8 for the ratio 1.5 and 15.6
    // for the ratio 3, together 13.0 and 20.8.
    for (const auto& c : cases)
    {
        World world = emptyWorld(Scene::harmonograph, springField, 9.5f);
        world.controls.curveRatio = c.ratio;
        world.controls.drag = 0.5f;
        place(world, { 3.55f, 1.25f }).onCurve = true;
        int turns = 0, crossings = 0;
        for (const Impact& impact : run(world, 3600))
            ++(impact.contact == Contact::turn ? turns : crossings);
        EXPECT_EQ(turns, c.turns) << c.ratio;
        EXPECT_EQ(crossings > 0, c.crosses) << c.ratio;
        EXPECT_NEAR(world.curveAmplitude, std::exp(-0.2f), 1.0e-3f);

        World restored = world;
        // A stored pose holds only bodies, so the phases are worked back from the body and agree
        // only roughly. The line drawn so far is not in the pose, and the trail has to start
        // empty.
        restored.restorePose(world.bodies, 1, 0.0f, 3600);
        EXPECT_EQ(restored.trailCount, 0);
        for (int swing = 0; swing < 2; ++swing)
            EXPECT_NEAR(restored.curvePhases[swing], world.curvePhases[swing], 0.01f) << c.ratio;
    }
}

TEST(Suns, aBodySoundsWhenItTurnsAwayFromTheSunAndWhenItCrossesTheLaser)
{
    World world = emptyWorld(Scene::orbit, orbitalField, 4.0f);
    // The body starts just below the beam and moves away from it, so the start is no crossing. Its
    // cooldown is cleared to let the first pass of the sun be heard.
    place(world, { -2.0f, 0.01f }, { 0.0f, 2.0f }).sunCooldowns[0] = 0;
    const auto heard = run(world, 3600);
    int passes = 0, crossings = 0;
    for (const Impact& impact : heard)
    {
        passes += impact.contact == Contact::periapsis ? 1 : 0;
        crossings += impact.contact == Contact::orbit ? 1 : 0;
        // At speed 2 a step covers 0.0056, more than this tolerance. The position must therefore
        // be that of the crossing between two steps, not that of the body after the step.
        EXPECT_TRUE(impact.contact != Contact::orbit || std::abs(impact.position.y) < 1.0e-3f) << "off the beam";
    }
    EXPECT_GT(passes, 2);
    EXPECT_GT(crossings, 2);

    // In another field there is neither sun nor laser, so nothing but the walls may be heard.
    world.controls.field = gravityField;
    for (const Impact& impact : run(world, 360))
        EXPECT_EQ(impact.contact, Contact::wall);
}

TEST(Suns, bodiesThatLineUpWithTheCentreSoundOnceInFiftyOneSteps)
{
    World world = emptyWorld(Scene::orbit, orbitalField, 4.0f);
    // The second body jumps from one side of the line through the first body and the centre to the
    // other. No world step is run, so the wait between two sounds is counted by the calls of
    // detectAlignments.
    const auto swap = [&world](float angle)
    {
        world.bodies[1].position = Vec { std::cos(angle), std::sin(angle) } * 2.0f;
        Impacts impacts;
        world.detectAlignments(impacts);
        return impacts.count;
    };
    place(world, { 1.0f, 0.0f });
    place(world, {});
    EXPECT_EQ(swap(0.1f), 0) << "a first sight is no change";
    EXPECT_EQ(swap(-0.1f), 1);
    for (int step = 1; step < 51; ++step)
        EXPECT_EQ(swap(step % 2 == 0 ? -0.1f : 0.1f), 0);
    // C++ does not fix which of the two calls runs first, but the sum is 1 either way. The last
    // position was -0.1, so only the call with 0.1 can be a change that sounds; the other is no
    // change, or comes too soon.
    EXPECT_EQ(swap(0.1f) + swap(-0.1f), 1);
}

TEST(ChaosPendulum, eachArmSoundsWhenItSwingsOverTheTop)
{
    World world;
    world.controls.ball = Material::steel;
    world.reset(Scene::chaosPendulum);
    std::vector<std::uint64_t> flips;
    for (int step = 1; step <= 1200; ++step)
        for (const Impact& impact : world.step())
        {
            EXPECT_EQ(impact.contact, Contact::pendulum);
            EXPECT_EQ(impact.step, 12);
            flips.push_back(world.steps);
        }
    // A double pendulum magnifies the smallest difference, so these exact steps also guard the
    // order of the arithmetic. Any change to the integration is likely to move them.
    EXPECT_EQ(flips, (std::vector<std::uint64_t> { 38, 506, 1143 }));
    EXPECT_NEAR(length(world.bodies[1].position - world.bodies[0].position), pendulumArm, 1.0e-5f);

    World pose = world;
    pose.restorePose(world.bodies, 2, 0.0f, world.steps);
    for (int i = 0; i < 4; ++i)
        EXPECT_NEAR(pose.pendulum[i], world.pendulum[i], 1.0e-4f) << "read back from the bobs";
}

TEST(ChaosPendulum, swingsOnWithAnyMassesAndGravity)
{
    // The worst case hangs a mass of 12 on one of 0.05, 240 times lighter, under a gravity of 300.
    // An unstable solution would soon end in infinity or NaN, which isfinite catches.
    for (const float gravity : { 9.81f, 60.0f, 300.0f })
        for (const float upperMass : { 0.05f, 0.35f })
        {
            World world;
            world.reset(Scene::chaosPendulum);
            world.controls.strength = gravity;
            world.bodies[0].mass = upperMass;
            world.bodies[1].mass = 12.0f;
            run(world, 1000);
            EXPECT_TRUE(std::isfinite(length(world.bodies[1].velocity))) << gravity << ", " << upperMass;
        }
}

TEST(FissionAndFusion, twoHalvesCarryWhatTheWholeHadAndStayApartForAWhile)
{
    World world = emptyWorld();
    Body& whole = place(world, {}, { 1.0f, 0.0f }, 0.5f);
    whole.mass = 4.0f;
    whole.charge = 2.0f;
    Impacts impacts = fullList();
    world.splitBody(0, { 1.0f, 0.0f }, hardContact, impacts);   // a full list loses the event only
    ASSERT_EQ(world.count, 2);
    // Each half has half the mass, so the momentum is kept when the two velocities add up to twice
    // the old one.
    expectNear(world.bodies[0].velocity + world.bodies[1].velocity, { 2.0f, 0.0f });
    for (int i = 0; i < 2; ++i)
    {
        // The area is shared out, so the radius shrinks by the root of two: 0.5 / 1.4142 =
        // 0.35355.
        EXPECT_FLOAT_EQ(world.bodies[i].radius, 0.35355339f);
        EXPECT_EQ(world.bodies[i].mass, 2.0f);
        EXPECT_EQ(world.bodies[i].charge, 1.0f);
    }
    world.splitBody(0, { 1.0f, 0.0f }, hardContact, impacts);
    EXPECT_EQ(world.count, 2) << "too soon";
    // The cooldown is cleared so that the limit of 2 is the only reason left to refuse the split.
    world.bodies[0].mergeCooldown = 0;
    world.controls.splitLimit = 2;
    world.splitBody(0, { 1.0f, 0.0f }, hardContact, impacts);
    EXPECT_EQ(world.count, 2) << "at the limit";
}

TEST(FissionAndFusion, aHalfWithoutRoomGoesAcrossOrNowhere)
{
    // A half needs 0.36655 + 0.35355 = 0.72 on its side of the centre. The neighbour at 0.85
    // begins at 0.55, so that direction is blocked, while the one at 2.0 leaves room.
    constexpr struct { const char* name; Vec neighbours[2]; int count; Vec halfTowards; } cases[] = {
        { "free", { { 3.0f, 0.0f }, { 0.0f, 2.0f } }, 4, { -1.0f, 0.0f } },
        { "blocked along", { { 0.85f, 0.0f }, { 0.0f, 2.0f } }, 4, { 0.0f, -1.0f } },
        { "blocked both ways", { { 0.85f, 0.0f }, { 0.0f, 0.85f } }, 3, {} } };
    for (const auto& c : cases)
    {
        World world = emptyWorld();
        place(world, {}, {}, 0.5f);
        for (const Vec neighbour : c.neighbours)
            place(world, neighbour, {}, 0.3f);
        Impacts impacts;
        world.splitBody(0, { 1.0f, 0.0f }, hardContact, impacts);
        EXPECT_EQ(world.count, c.count) << c.name;
        // There are three bodies before the split. A fourth means one event, and a refused split
        // must stay silent.
        EXPECT_EQ(impacts.count, c.count - 3) << c.name;
        expectNear(world.bodies[0].position, c.halfTowards * 0.36655f);
    }
}

TEST(FissionAndFusion, gentleMeetingsMakeOneBodyAndKeepTheMomentum)
{
    // Two areas add up, so a radius of 0.5 each gives 0.707, which is allowed, and 0.6 each gives
    // 0.849, which is not. The closing speed is twice the one listed: 1.0 fuses, while 2.6 and 0.1
    // do not.
    constexpr struct { const char* name; float radius; float speed; float tether; bool fuses; } cases[] = {
        { "gentle", 0.5f, 0.5f, 0.0f, true }, { "too large together", 0.6f, 0.5f, 0.0f, false },
        { "too hard", 0.5f, 1.3f, 0.0f, false }, { "barely touching", 0.5f, 0.05f, 0.0f, false },
        { "on a rod", 0.5f, 0.5f, 1.0f, false } };
    for (const auto& c : cases)
    {
        World world = emptyWorld();
        world.controls.fuse = true;
        Body& first = place(world, { -0.4f, 0.0f }, { c.speed, 0.3f }, c.radius);
        first.tether = c.tether;
        first.dormant = true;
        place(world, { 0.4f, 0.0f }, { -c.speed, 0.3f }, c.radius).material = 2;
        // A mass of 0 in a body means that its size and material decide, so the mass is asked from
        // the world. The values are taken now, because fusing overwrites the first body and
        // removes the second.
        const float mass = world.mass(world.bodies[0]) + world.mass(world.bodies[1]);
        const Vec momentum = world.bodies[0].velocity * world.mass(world.bodies[0])
                             + world.bodies[1].velocity * world.mass(world.bodies[1]);
        Impacts impacts;
        EXPECT_EQ(world.fuseBodies(0, 1, 2.0f * c.speed, impacts), c.fuses) << c.name;
        EXPECT_EQ(world.count, c.fuses ? 1 : 2) << c.name;
        EXPECT_EQ(impacts.count, c.fuses ? 1 : 0) << c.name;
        if (!c.fuses)
            continue;
        EXPECT_FLOAT_EQ(world.bodies[0].radius, std::sqrt(0.5f));
        EXPECT_FLOAT_EQ(world.mass(world.bodies[0]), mass);
        expectNear(world.bodies[0].velocity * mass, momentum);
        EXPECT_EQ(world.bodies[0].material, 2) << "that of the heavier one";
        EXPECT_FALSE(world.bodies[0].dormant) << "it would hang in the air";
    }
}

TEST(GoingBack, anEarlierWorldRunsOnWithTheSettingsOfNow)
{
    World saved = emptyWorld();
    place(saved, { 4.0f, 2.0f }, { 1.0f, 0.0f });
    saved.heldId = saved.bodies[0].id;
    saved.rotation = 1.0f;

    World live = emptyWorld(Scene::fission, springField, 3.0f);
    Controls round = live.controls;
    round.shape = Shape::circle;
    live.configure(round);
    live.restoreLiveState(saved);
    EXPECT_EQ(live.controls, round);
    EXPECT_EQ(live.boundary, makeBoundary(Shape::circle));
    EXPECT_EQ(live.scene, saved.scene);
    // The saved body lies 4.47 from the centre, inside the old chamber but outside the circle of
    // now. It is brought in to 2.9 - 0.2 = 2.7.
    EXPECT_NEAR(length(live.bodies[0].position), 2.7f, 1.0e-5f);
    EXPECT_EQ(live.heldId, 0);
    EXPECT_EQ(live.rotation, 0.0f);
}

TEST(GoingBack, aPoseBringsItsContainerSizeAndLeavesTheIdsUnique)
{
    World world = emptyWorld();
    world.controls.shape = Shape::contracting;
    world.boundary = makeBoundary(Shape::contracting);
    Bodies stored {};
    stored[0].id = 5;
    stored[1].id = 12;
    stored[2].id = 9;
    world.restorePose(stored, 3, 1.5f, 77);
    // The next id follows the largest one, 12, although that is not the last in the list. Counting
    // on from the last, 9, would soon give out 12 a second time.
    EXPECT_EQ(world.nextId, 13);
    EXPECT_EQ(world.steps, 77u);
    EXPECT_EQ(world.boundary.radius, 1.5f);
    world.restorePose(stored, 3, 3.0f, 77);
    // A contracting circle starts at 2.9 and never gets larger, so 3.0 cannot be a real size and
    // the radius stays as it was.
    EXPECT_EQ(world.boundary.radius, 1.5f);
}

TEST(Prediction, thePathIsTheOneThatTheBodyThenTakes)
{
    constexpr struct { const char* name; Scene scene; std::int32_t field; float strength; float tether; } cases[] = {
        { "falls", Scene::ricochet, gravityField, 1.0f, 0.0f }, { "orbits", Scene::orbit, orbitalField, 2.0f, 0.0f },
        { "circles", Scene::cyclotron, magneticField, 3.0f, 0.0f },
        { "swings", Scene::ricochet, gravityField, 9.81f, 1.5f } };
    for (const auto& c : cases)
    {
        World world = emptyWorld(c.scene, c.field, c.strength);
        world.controls.drag = 0.2f;
        Body& body = place(world, { 1.5f, 0.0f }, { 0.0f, -1.2f }, 0.15f);
        body.tether = c.tether;
        const PredictedPath path = world.predict(0);
        // Point 0 is the start and the others follow at 27 steps each, so the path covers 23 *
        // 0.075 = 1.725 s. The world then runs on beside it, and every point is compared in turn.
        ASSERT_EQ(path.count, 24) << c.name;
        EXPECT_FALSE(path.blocked) << c.name;
        for (int point = 1; point < path.count; ++point)
        {
            run(world, 27);   // 0.075 s
            EXPECT_LT(length(path.points[point] - world.bodies[0].position), 0.03f) << c.name << ", point " << point;
        }
    }
}

TEST(Prediction, thePathEndsAtTheFirstThingThatStopsTheBody)
{
    const Barrier wall { .a = { 2.0f, -1.0f }, .b = { 2.0f, 1.0f } };
    // The centre stops one radius of 0.3 short: 4.75 - 0.3 = 4.45 at the container and 2 - 0.3 =
    // 1.7 at the barrier. A string bowed by 0.3 takes off as much again, and another body of the
    // same radius stops it at 1.3 - 0.6 = 0.7.
    const struct { const char* name; bool barrier, string, body, ghost; float end; } cases[] = {
        { "container", false, false, false, false, 4.45f }, { "barrier", true, false, false, false, 1.7f },
        { "bow of a string", true, true, false, false, 1.4f }, { "other body", false, false, true, false, 0.7f },
        { "a ghost meets only the container", true, false, true, true, 4.45f } };
    for (const auto& c : cases)
    {
        World world = emptyWorld();
        place(world, { -1.0f, 0.0f }, { 5.0f, 0.0f }, 0.3f).ghosts = c.ghost ? 1 : 0;
        if (c.barrier)
            world.addBarrier(wall);
        if (c.string)
        {
            // The wall added just before becomes the string, so a case with a string has to ask
            // for the barrier too.
            world.barriers[0].kind = stringBarrier;
            world.barriers[0].deflection = 0.3f;
        }
        if (c.body)
            place(world, { 1.3f, 0.0f }, {}, 0.3f);
        // Many others that the path never meets must not change it.
        while (world.addBarrier({ .a = { -4.0f, 2.0f }, .b = { 4.0f, 2.2f } })) {}
        const PredictedPath path = world.predict(0);
        EXPECT_TRUE(path.blocked) << c.name;
        expectNear(path.points[path.count - 1], { c.end, 0.0f }, 0.025f);
    }
    World world = emptyWorld();
    place(world, {}).dormant = true;
    // A dormant body, an index past the end and a negative one must all give an empty path.
    EXPECT_EQ(world.predict(0).count + world.predict(1).count + world.predict(-1).count, 0);
}
