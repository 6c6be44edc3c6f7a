// The walkers against Einstein's law, a membrane that tells them apart, and walls that keep them.
#include "rooms/Diffusion.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::diffusion
{
// In two dimensions the mean square distance grows as 4 D t, so after one second it is 0.96 for A
// and 2.08 for B.
TEST(Diffusion, spreadsInProportionToTime)
{
    RoomBench<Room> bench;
    bench.set("diffusionMembrane", 0.0f);
    bench.set("diffusionBurst", 96.0f);
    // Two bursts of 96 make 192 walkers of each kind. The relative scatter of their mean square is
    // about 1 / sqrt(192) = 7 percent, so the tolerance of 15 percent is two deviations wide.
    for (int i = 0; i < 2; ++i)
    {
        bench.gesture(injectA, { 0.0f, 0.0f });
        bench.gesture(injectB, { 0.0f, 0.0f });
    }
    bench.run(1.0);
    const auto both = statistics(bench.room->state, bench.room->settings);
    const double expected[] = { 4 * 0.24, 4 * 0.52 };
    for (std::size_t i = 0; i < 2; ++i)
    {
        EXPECT_EQ(both[i].count, 192);
        EXPECT_NEAR(both[i].expected, expected[i], 0.01);
        EXPECT_NEAR(both[i].meanSquare / expected[i], 1.0, 0.15) << i;
    }
    // With the membrane off, a walker that crosses the middle neither passes nor is rejected.
    EXPECT_EQ(bench.count(Contact::diffusionPass) + bench.count(Contact::diffusionReject), 0);
}

TEST(Diffusion, theMembraneTellsTheSpeciesApart)
{
    RoomBench<Room> bench;
    bench.set("diffusionPassA", 0.25f);
    bench.set("diffusionPassB", 0.0f);
    // Both bursts start just left of the middle, so that they meet the membrane soon and often.
    bench.gesture(injectA, { -0.05f, 0.0f });
    bench.gesture(injectB, { -0.05f, 0.0f });
    bench.run(4.0);
    const State& state = bench.room->state;
    const auto [a, b] = statistics(state, bench.room->settings);
    // Some of A's 36 must have crossed and some must still be on the left. B, which cannot pass,
    // has to keep all 36 there.
    EXPECT_TRUE(a.left > 4 && a.left < 32) << a.left;
    EXPECT_EQ(b.left, 36);
    EXPECT_GT(state.tallies[passed].total, 30u);
    // A passes one time in four, which gives about three rejections for each pass. B adds
    // rejections alone and lifts the sum above three.
    EXPECT_GT(state.tallies[rejected].total, 3 * state.tallies[passed].total);
}

TEST(Diffusion, theWallsKeepWhatTheyTouch)
{
    RoomBench<Room> bench;
    bench.set("diffusionAbsorb", 1.0f);
    bench.set("diffusionDB", 0.84f);
    bench.gesture(injectB, { 9.0f, -9.0f });                           // lands in the corner
    bench.run(0.5);
    const State& state = bench.room->state;
    EXPECT_GT(state.tallies[absorbed].total, 20u);
    // Nothing is lost at a wall that absorbs: the walkers still in the chamber and those absorbed
    // add up to the burst of 36.
    EXPECT_EQ(state.count + (int) state.tallies[absorbed].total, 36);
    // Other contacts may lie anywhere; those at a wall must lie near the corner where the burst
    // landed.
    for (const auto& event : bench.events)
        EXPECT_TRUE(event.contact != Contact::diffusionOut || (event.position.x > 3.8f && event.position.y < -2.0f));
}

TEST(Diffusion, countsAFirstArrivalOnceAndSoundsForAll)
{
    RoomBench<Room> bench;
    // Without diffusion the walkers stay where they land, so all 16 are at the probe together and
    // must share one event.
    bench.set("diffusionDA", 0.0f);
    bench.set("diffusionBurst", 16.0f);
    bench.gesture(injectA, { -1.15f, -0.8f });
    bench.run(1.0);
    ASSERT_EQ(bench.events.size(), 2u);
    EXPECT_EQ(bench.events[1].contact, Contact::diffusionProbeA);
    EXPECT_NEAR(bench.events[1].energy, 6.13, 0.001);
    EXPECT_NEAR((double) bench.events[1].sample / 48000.0, 0.05, 0.001);
}

TEST(Diffusion, keysFillTheChamberFromBothInletsUntilItIsFull)
{
    RoomBench<Room> bench;
    bench.set("diffusionBurst", 96.0f);
    // Five bursts ask for 480 walkers and the chamber holds 420, so the last key adds only 36 but
    // still sounds. A sixth finds no room and adds no event.
    for (const int note : { 60, 67, 60, 67, 60 })
        bench.press(note);
    const State& state = bench.room->state;
    EXPECT_EQ(state.count, 420);
    // Nothing has run yet, so the walkers still stand in the columns of their inlets. Tracer 96 is
    // the first of the second key's burst.
    EXPECT_EQ(state.tracers[0].cell.column, 13);
    EXPECT_EQ(state.tracers[96].cell.column, 51);
    EXPECT_EQ(bench.events.size(), 5u);
    bench.press(60);
    EXPECT_EQ(bench.events.size(), 5u);
}
} // namespace kelmo::diffusion
