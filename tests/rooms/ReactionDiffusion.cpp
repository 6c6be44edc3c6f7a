// The dish against its equations, and what its probes and islands report.
#include "rooms/ReactionDiffusion.h"
#include "tests/support/RoomBench.h"

#include <string>

namespace kelmo::reaction
{
TEST(ReactionDiffusion, aBlankDishWaitsForItsSeed)
{
    RoomBench<Room> bench;
    bench.set("reactionInitial", 0.0f);
    bench.run(1.001);
    bench.press(59);                       // there is nothing to wash
    EXPECT_TRUE(bench.events.empty());
    EXPECT_EQ(bench.room->state.steps, 180u);
    EXPECT_EQ(bench.room->state.u, [] { Grid full; full.fill(1.0f); return full; }());

    bench.press(63);                       // a quarter of the octave: at the right
    bench.press(63);                       // the second finds its seed there
    ASSERT_EQ(bench.events.size(), 1u);
    EXPECT_EQ(bench.events[0].contact, Contact::reactionSeed);
    EXPECT_NEAR(bench.events[0].position.x, 4.3f * 0.74f, 0.001f);
    EXPECT_GT(valueAt(bench.room->state.v, { 0.74f, 0.0f }), 0.5f);
    bench.gesture(clearDish);
    EXPECT_EQ(islandsIn(bench.room->state.v, 0.07f, true).coverage, 0);
}

TEST(ReactionDiffusion, diffusionLosesNothingAtTheEdges)
{
    for (const float wraps : { 0.0f, 1.0f })
    {
        RoomBench<Room> bench;
        bench.set("reactionInitial", 0.0f);
        bench.set("reactionWrap", wraps);
        Room& room = *bench.room;
        room.settings.feed = room.settings.kill = 0.0f;
        bench.gesture(clearDish);          // a new dish has them at once
        bench.gesture(seed, { -1.0f, -1.0f });
        EXPECT_EQ(room.state.v.back() > 0.1f, wraps == 1.0f) << "the brush, too, reaches over the edge";

        const auto sum = [&] { double all = 0.0; for (const float v : room.state.v) all += v; return all; };
        const double before = sum();
        room.state.u.fill(0.0f);           // nothing to react with, and nothing that decays
        bench.run(2.0);
        EXPECT_NEAR(sum(), before, 0.001 * before);
        EXPECT_EQ(room.state.v.back() > 0.001f, wraps == 1.0f);
    }
}

TEST(ReactionDiffusion, countsIslandsOfFourCellsAndMore)
{
    Grid grid {};
    const auto put = [&](int row, int column) { grid[(std::size_t) (row * columns + column)] = 0.2f; };
    for (int i = 0; i < 4; ++i)
        put(10, 20 + i);
    for (int i = 0; i < 3; ++i)
        put(20, 20 + i);
    for (const int column : { 0, 1, columns - 2, columns - 1 })    // one across the edge, or two that are too small
        put(30, column);
    EXPECT_EQ(islandsIn(grid, 0.2f, true).count, 2);
    EXPECT_EQ(islandsIn(grid, 0.2f, false).count, 1);
    EXPECT_EQ(islandsIn(grid, 0.2f, false).coverage, 11);
    EXPECT_EQ(islandsIn(grid, 0.201f, true).coverage, 0);
}

TEST(ReactionDiffusion, probesAndIslandsSound)
{
    constexpr Vec probeA { -0.28f, -0.25f };
    RoomBench<Room> bench;                 // both probes lie on seeds
    bench.run(1.0);
    EXPECT_TRUE(bench.events.empty());

    constexpr struct { int gesture; Contact contact; int note; } cases[] = { { wash, Contact::reactionFalling, 56 },
                                                                             { seed, Contact::reactionRising, 66 } };
    for (const auto& [gesture, contact, note] : cases)
    {
        bench.events.clear();
        bench.gesture(gesture, probeA);
        bench.run(0.01);
        ASSERT_EQ(bench.events.size(), 2u);
        EXPECT_EQ(bench.events[1].contact, contact);
        EXPECT_EQ(bench.events[1].note, note);
    }

    bench.events.clear();
    bench.run(20.0);                       // the five seeds grow together
    EXPECT_GT(bench.count(Contact::reactionDecrease), 1);
    EXPECT_LT(bench.room->state.islands.count, 4);
}

// With a little more decay the spots would all die.
TEST(ReactionDiffusion, everyRecipeKeepsItsPattern)
{
    for (const Recipe& recipe : recipes)
    {
        RoomBench<Room> bench;
        bench.set("reactionFeed", recipe.feed);
        bench.set("reactionKill", recipe.kill);
        bench.set("reactionRate", 300.0f);
        bench.run(12.0);
        EXPECT_GT(bench.room->state.islands.coverage, 600) << recipe.name;
        EXPECT_EQ(bench.room->state.islands.count > 10, std::string(recipe.name) == "Spots") << recipe.name;
    }
}

// It has used up its feed, and would starve if another recipe came at once.
TEST(ReactionDiffusion, aGrownPatternLivesOnUnderEveryOtherRecipe)
{
    RoomBench<Room> bench;
    bench.timeScale = 100.0f;
    for (const std::size_t place : { 0, 1, 2, 0, 2, 1, 0 })
    {
        bench.set("reactionFeed", recipes[place].feed);
        bench.set("reactionKill", recipes[place].kill);
        bench.run(0.2);                    // 20 s
        EXPECT_GT(bench.room->state.islands.coverage, 600) << recipes[place].name;
    }
}
} // namespace kelmo::reaction
