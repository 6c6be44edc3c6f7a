// Descent times against the closed solution of each track.
#include "rooms/CycloidRace.h"
#include "tests/support/RoomBench.h"

#include <cmath>
#include <numbers>

namespace kelmo::cycloid
{
// Lane 0 is the cycloid and lane 1 the straight line, which the formulas below show. Their times
// of 1.515 s and 1.943 s, with 1.558 s for lane 2, give the order in which the finishes must come.
TEST(CycloidRace, theCycloidWinsFromRest)
{
    RoomBench<Room> bench;
    // The arc has to end 7 across and 3.2 down: radius * (theta - sin theta) = 1.7023 * 4.112 =
    // 7.0 and radius * (1 - cos theta) = 1.7023 * 1.880 = 3.2.
    EXPECT_NEAR(bench.room->model.arc.theta, 3.6369, 1.0e-4);
    EXPECT_NEAR(bench.room->model.arc.radius, 1.7023, 1.0e-4);

    // Reads through the room at each call, so after a set it returns the newly computed duration
    // and not an old one.
    const auto lane = [&](std::size_t i) { return bench.room->model.lanes[i].duration; };
    EXPECT_NEAR(lane(0), 3.6369 * std::sqrt(1.7023 / 9.81), 1.0e-4);
    EXPECT_NEAR(lane(1), std::hypot(7.0, 3.2) * std::sqrt(2.0 / (9.81 * 3.2)), 1.0e-4);
    EXPECT_NEAR(lane(2), 1.558, 1.0e-3);

    bench.press(60);
    // Two seconds outlast the slowest bead at 1.943 s, so the race has also ended by itself when
    // running is checked.
    bench.run(2.0);
    constexpr Contact order[] = { Contact::cycloidRelease, Contact::cycloidGateC,   Contact::cycloidGateA,
                                  Contact::cycloidGateB,   Contact::cycloidFinishA, Contact::cycloidFinishC,
                                  Contact::cycloidFinishB };
    ASSERT_EQ(bench.events.size(), std::size(order));
    for (std::size_t i = 0; i < std::size(order); ++i)
        EXPECT_EQ(bench.events[i].contact, order[i]) << i;
    EXPECT_FALSE(bench.room->state.running);

    // Kept before the body changes. A hoop gains half the acceleration, so each time grows by the
    // root of 2, here from 1.515 s to 2.143 s.
    const double sliding = lane(0);
    bench.set("cycloidBody", 3.0f);
    EXPECT_NEAR(lane(0), std::numbers::sqrt2 * sliding, 1.0e-6) << "half of a hoop's energy turns it";
    bench.set("cycloidBody", 0.0f);
    bench.set("cycloidInitialSpeed", 10.0f);
    EXPECT_LT(lane(1), lane(0)) << "with a push the shorter way is faster";
    // From 10 m/s the bead ends at sqrt(100 + 2 * 9.81 * 3.2) = 12.76 m/s. On a straight line the
    // mean speed is half the sum, 11.38 m/s, and 7.697 m take 0.6764 s.
    EXPECT_NEAR(lane(1), 0.6764, 1.0e-4);
}

TEST(CycloidRace, inTheTroughAllArriveTogether)
{
    RoomBench<Room> bench;
    bench.set("cycloidMode", 1.0f);
    bench.set("cycloidStartC", 0.1f);          // below the gate
    bench.press(60);
    bench.run(1.5);
    // One release, two gates and three finishes: the bead that starts below the gate has none to
    // cross. The finishes therefore stand at places 3 to 5.
    ASSERT_EQ(bench.events.size(), 6u);
    EXPECT_EQ(bench.count(Contact::cycloidGateC), 0);
    // The time to the bottom of a cycloid does not depend on the start: pi * sqrt(radius / g),
    // with half the height of 3.2 as radius, gives 1.269 s.
    EXPECT_NEAR((double) bench.events[3].sample / 48000.0, std::numbers::pi * std::sqrt(3.2 / (2.0 * 9.81)), 0.003);
    EXPECT_EQ(bench.events[3].sample, bench.events[5].sample);

    bench.set("cycloidStartA", 0.0f);          // one that rests does not sound
    // Without this the finish of the first race would still be counted.
    bench.events.clear();
    bench.press(60);
    bench.run(1.5);
    EXPECT_EQ(bench.count(Contact::cycloidFinishA), 0);
    EXPECT_EQ(bench.count(Contact::cycloidFinishB), 1);
}

TEST(CycloidRace, goesOnWhileAHostMovesItsTracks)
{
    constexpr struct { const char* id; float from, to; } curves[] = {
        { "cycloidHeight", 1.0f, 6.0f }, { "cycloidHeight", 6.0f, 1.0f }, { "cycloidGravity", 2.0f, 30.0f },
        { "cycloidGate", 0.05f, 0.95f }, { "cycloidGate", 0.95f, 0.05f } };
    for (const auto& [id, from, to] : curves)
    {
        RoomBench<Room> bench;
        bench.press(60);
        bench.draw(id, from, to, 180);         // 3 s
        EXPECT_EQ(bench.events.size(), 7u) << id << " to " << to;
        // Walks the enum by number, so it relies on the contacts from the release to the last
        // finish standing next to each other. A gate that moves past a bead must neither sound
        // twice nor be lost.
        for (int type = (int) Contact::cycloidRelease; type <= (int) Contact::cycloidFinishC; ++type)
            EXPECT_EQ(bench.count((Contact) type), 1) << id << " to " << to << ": " << type;
        bench.set("cycloidSpan", 20.0f);
        EXPECT_EQ(bench.room->state.time, 0.0) << "the beads stand ready for the next race";
    }
}
} // namespace kelmo::cycloid
