// The tracer against the potentials of point charges, and when it sounds.
#include "rooms/Electrostatic.h"
#include "tests/support/RoomBench.h"

namespace kelmo::electrostatic
{
namespace
{
// In the order of the events, so a comparison checks the sequence as well as the notes.
std::vector<int> notesOf(const RoomBench<Room>& bench)
{
    std::vector<int> notes;
    for (const auto& event : bench.events)
        notes.push_back(event.note);
    return notes;
}
} // namespace

TEST(Electrostatic, aThrownTracerFallsOnTheGround)
{
    RoomBench<Room> bench;
    // Tiny differences from the round numbers put the start a hair off the gate's potential. That
    // must not count as a crossing.
    bench.set("electricBX", 1.549999714f);     // as a host's parameters round 1.55 and 0
    bench.set("electricMeterX", -4.768e-7f);
    bench.press(63);                           // straight down, on the gate from the start
    bench.run(3.0);
    EXPECT_EQ(notesOf(bench), (std::vector { 59 })) << "without a plane it leaves in silence";

    bench.events.clear();
    bench.set("electricGrounded", 1.0f);
    bench.press(63);
    bench.run(3.0);
    // The first note belongs to the launch, the second to the ground. The outer parentheses keep
    // the comma in the braces from splitting the macro's arguments.
    ASSERT_EQ(notesOf(bench), (std::vector { 59, 43 }));
    EXPECT_EQ(bench.room->state.steps, 133u);  // of 1/360 s: at 46,080 Hz the last note comes 17,023 samples after the key
    // Compared exactly: the tracer is placed on the ground itself and not where its last step
    // would have carried it.
    EXPECT_EQ(bench.events[1].position.y, benchBottom);
}

TEST(Electrostatic, aFreeTracerFollowsThePotential)
{
    RoomBench<Room> bench;                     // +2 at the left, -2 at the right; the tracer is positive
    // Moves the gate away from the starting potential of 0, so that the tracer crosses it once on
    // the way down and once on the way up.
    bench.set("electricGate", -1.0f);
    bench.gesture(mainGesture);
    bench.run(10.0);
    ASSERT_EQ(notesOf(bench), (std::vector { 59, 64, 72 })) << "down to the negative charge, around it and up again";

    // Unpacks the room by the order of its members, so a member added to or moved within Room has
    // to be followed here.
    const auto& [settings, state, clock] = *bench.room;
    for (const auto& crossing : { bench.events[1], bench.events[2] })
        EXPECT_NEAR(at(settings, crossing.position).potential, -1.0, 1.0e-3);
    // For a tracer of unit charge and mass, kinetic and potential energy keep their sum, here 0.
    // Half the squared speed therefore equals the negative potential wherever the tracer is.
    EXPECT_NEAR(0.5 * dot(state.velocity, state.velocity), -at(settings, state.position).potential, 0.002)
        << "it started at rest where the potential is 0";
}

TEST(Electrostatic, endsWhereASourceStands)
{
    RoomBench<Room> bench;
    // Launches on the room itself and returns the number of impacts: 0 if the throw was refused, 1
    // for its launch. These impacts do not enter bench.events, which is why the last check finds a
    // single note.
    const auto throwFrom = [&](Vec place)
    {
        Impacts impacts;
        bench.room->launch({ .code = 0, .point = place, .drag = { 0.1f, 0.0f }, .running = true, .root = 0 }, impacts);
        return impacts.count;
    };
    EXPECT_EQ(throwFrom({ 4.8f, 0.0f }), 0) << "beside the bench";
    EXPECT_EQ(throwFrom({ 1.4f, -0.65f }), 0) << "inside a source";
    EXPECT_EQ(throwFrom({ 0.0f, 1.05f }), 1) << "a source without charge is not there";

    // The tracer of the last throw stands where this source appears, so the next step has to end
    // it.
    bench.set("electricCQ", 1.0f);             // now it is
    bench.run(0.01);
    EXPECT_EQ(notesOf(bench), (std::vector { 49 }));
}

TEST(Electrostatic, fieldOfBallsAndTheirMirrorImages)
{
    Settings settings;
    settings.sources[0] = { { 1.0f, 2.0f }, 2.0f };
    settings.sources[1] = { { -1.0f, 2.0f }, 0.004f };       // too weak to count
    // One unit from a charge of 2 the potential is 2 / 1 and the strength 2 / 1². The sign is
    // negative because the field points away from the source, towards smaller y.
    EXPECT_NEAR(at(settings, { 1.0f, 1.0f }).potential, 2.0, 1.0e-6);
    EXPECT_NEAR(at(settings, { 1.0f, 1.0f }).strength.y, -2.0, 1.0e-6);
    // Inside its radius a source is an evenly charged ball. With a radius of 0.22 the surface has
    // 2 / 0.22 = 9.09 and the centre 1.5 times that, 13.64.
    EXPECT_NEAR(at(settings, { 1.0f, 2.0f }).potential, 2.0 * 3.0 / 0.44, 1.0e-5) << "one and a half times its surface's";

    settings.grounded = true;
    // Mirror charges of opposite sign cancel the potential all along the plane, not just below a
    // source.
    for (const float x : { -3.0f, 0.0f, 1.0f })
        EXPECT_NEAR(at(settings, { x, benchBottom }).potential, 0.0, 1.0e-6) << x;
    EXPECT_GT(at(settings, { 1.0f, benchBottom }).strength.y, 0.0f) << "drawn to the plane";
}
} // namespace kelmo::electrostatic
