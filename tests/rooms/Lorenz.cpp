// Two paths that chaos parts: where they cross, when they do, and that nothing throws them out.
#include "rooms/Lorenz.h"
#include "tests/support/RoomBench.h"

#include <cmath>
#include <random>

namespace kelmo::lorenz
{
// Runs two neighbouring paths and checks when they sound, how they part and that they stay within
// bounds. The tests read either the bench's events, with their sample, note and contact, or the
// positions in the room's state. Several rely on exact repetition: equal settings and equal
// running times must give equal numbers.
TEST(Lorenz, SoundsWhereAPathRises)
{
    RoomBench<Room> bench;
    bench.run(1.0);
    // After so short a time the paths have hardly parted, so both rise on the same sample. B
    // sounds 12 notes above A and comes second.
    constexpr struct { int sample; int note; Contact contact; } expected[] = {
        { 14533, 60, Contact::lorenzA }, { 14533, 72, Contact::lorenzB },
        { 41333, 52, Contact::lorenzA }, { 41333, 64, Contact::lorenzB } };
    // The sizes must agree before the loop reads the events by index, so a difference ends the
    // test here.
    ASSERT_EQ(bench.events.size(), std::size(expected));
    for (std::size_t i = 0; i < std::size(expected); ++i)
    {
        EXPECT_EQ(bench.events[i].sample, expected[i].sample) << i;
        EXPECT_EQ(bench.events[i].note, expected[i].note) << i;
        EXPECT_EQ(bench.events[i].contact, expected[i].contact) << i;
    }
}

TEST(Lorenz, PathsFromOnePlaceStayTogetherAndOthersPart)
{
    constexpr struct { float separation; bool together; } cases[] = { { 0.0f, true }, { 0.0001f, false } };
    for (const auto& [separation, together] : cases)
    {
        RoomBench<Room> bench;
        bench.set("lorenzSeparation", separation);
        EXPECT_EQ(bench.room->state.steps, 0u) << "another separation starts them anew";
        bench.run(25.0);
        const auto& [a, b, steps, generation] = bench.room->state;
        const double distance = std::hypot(a.x - b.x, a.y - b.y, a.z - b.z);
        // Equal starts go through the same arithmetic, so their distance is exactly 0 and needs no
        // tolerance. A start 0.0001 apart has to grow ten thousandfold to pass 1.
        EXPECT_TRUE(together ? distance == 0.0 : distance > 1.0) << distance;
    }
}

TEST(Lorenz, PathBMovesOnWhileItIsSilent)
{
    RoomBench<Room> bench, other;
    bench.set("lorenzSecond", 0.0f);
    bench.run(2.0);
    EXPECT_EQ(bench.count(Contact::lorenzB), 0);
    EXPECT_GT(bench.count(Contact::lorenzA), 2);
    other.run(2.0);
    // The other bench differs just in sounding path B. Equality to the last bit shows that silence
    // leaves its motion alone.
    EXPECT_EQ(bench.room->state.b.x, other.room->state.b.x);
}

// Takes refuse what is farther out than 200.
TEST(Lorenz, NoAutomationThrowsThePathsOut)
{
    // A fixed seed repeats the same sequence of settings in each run, so a failure comes back at
    // the same change.
    std::minstd_rand chance(3);
    RoomBench<Room> bench;
    bench.set("lorenzSpeed", 2.0f);
    for (int change = 0; change < 4000; ++change)
    {
        // Each setting jumps between two far values, independently of the others, every 0.005 s.
        // The 4000 changes make 20 s in all.
        bench.set("lorenzSigma", chance() % 2 != 0 ? 4.0f : 18.0f);
        bench.set("lorenzRho", chance() % 2 != 0 ? 5.0f : 38.0f);
        bench.set("lorenzBeta", chance() % 2 != 0 ? 1.0f : 4.0f);
        bench.run(0.005);
        const Position& a = bench.room->state.a;
        // The bound of 150 keeps a margin below the 200 at which takes refuse. Testing after each
        // change catches an excursion that returns later.
        ASSERT_LT(std::max({ std::abs(a.x), std::abs(a.y), std::abs(a.z) }), 150.0) << change;
    }
}
} // namespace kelmo::lorenz
