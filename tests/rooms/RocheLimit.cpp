// A moon of rubble holds together far from its planet, and breaks up too close to it.
#include "rooms/RocheLimit.h"
#include "tests/support/RoomBench.h"

namespace kelmo::roche
{
TEST(RocheLimit, breaksUpInsideTheLimit)
{
    constexpr struct { const char* name; float distance, density, cohesion; bool breaks; } cases[] = {
        { "far out", 4.5f, 2.4f, 0.0f, false },
        { "inside", 1.6f, 0.68f, 0.0f, true },
        { "inside, but its grains stick", 1.6f, 2.4f, 1.0f, false },
    };
    for (const auto& c : cases)
    {
        RoomBench<Room> bench;
        bench.set("rocheDistance", c.distance);
        bench.set("rocheDensity", c.density);
        bench.set("rocheCohesion", c.cohesion);
        bench.run(6.0);
        EXPECT_EQ(bench.count(Contact::rocheFragment), c.breaks) << c.name;
        EXPECT_EQ(clustersOf(bench.room->state).largest == grainCount, !c.breaks) << c.name;
        EXPECT_EQ(bench.count(Contact::rocheNear) > 0, c.breaks) << c.name;
        EXPECT_EQ(bench.count(Contact::rocheBond), 0) << c.name;
    }
}

TEST(RocheLimit, aKickPushesTheGrainsAroundIt)
{
    RoomBench<Room> bench;
    bench.gesture(kickInwards, { 0.66f, 0.0f });
    const auto& grains = bench.room->state.grains;
    float hardest = 0.0f;
    for (const Grain& grain : grains)
    {
        EXPECT_LE(grain.velocity.x, 0.0f);
        hardest = std::max(hardest, length(grain.velocity));
    }
    EXPECT_NEAR(hardest, 0.28f, 0.01f);
    EXPECT_LT(length(grains[0].velocity), 0.03f);
}
} // namespace kelmo::roche
