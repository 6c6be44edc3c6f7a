// The atoms' luck by its start, and their sums against the chances that quantum mechanics gives.
#include "rooms/SternGerlach.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::spin
{
TEST(SternGerlach, repeatsTheLuckOfItsAtoms)
{
    constexpr int first[] = { 67, 67, 60, 60, 60, 60, 67, 67, 67, 60, 67, 67 };
    constexpr int last[] = { 70, 77, 77, 77, 77, 77, 70, 70, 70, 70, 77, 70 };
    RoomBench<Room> bench;
    for (std::size_t i = 0; i < std::size(first); ++i)
    {
        bench.events.clear();
        bench.press(60);
        bench.run(0.7);                            // 33600 samples; the way takes 0.66 s
        ASSERT_EQ(bench.events.size(), 3u);
        EXPECT_EQ(bench.events[1].note, first[i]) << i;
        EXPECT_EQ(bench.events[2].note, last[i]) << i;
    }
}

TEST(SternGerlach, armsInterfereWhereNobodyKnowsWhichOne)
{
    const struct { const char* what; Bench bench; double passes, lastUp; } cases[] = {
        { "a measured arm forgets the source", {}, 1.0, 0.5 },
        { "both arms together remember it", { .recombines = true }, 1.0, 1.0 },
        { "unless somebody looks", { .recombines = true, .tagged = true }, 1.0, 0.5 },
        { "half a wave between them turns it round", { .phase = 180.0f, .recombines = true }, 1.0, 0.0 },
        { "a quarter turns it aside", { .phase = 90.0f, .recombines = true }, 1.0, 0.5 },
        { "arms that miss each other", { .overlap = 0.0f, .recombines = true }, 1.0, 0.5 },
        { "an unpolarized beam", { .purity = 0.0f, .recombines = true }, 1.0, 0.5 },
        { "one arm alone", { .recombines = true, .lowerOpen = false }, 0.5, 0.25 },
        { "the closed lower arm of A at 60 degrees", { .first = { 30.0f, 0.0f }, .lowerOpen = false }, 0.75, 0.5625 },
        { "no way through", { .upperOpen = false, .lowerOpen = false }, 0.0, 0.0 },
    };
    for (const auto& c : cases)
    {
        const Model model = modelOf(c.bench);
        EXPECT_NEAR(model.passes, c.passes, 1.0e-6) << c.what;
        EXPECT_NEAR(model.lastUp, c.lastUp, 1.0e-6) << c.what;

        Room room;                                 // and the atoms do so
        room.settings = { .bench = c.bench, .burst = 16 };
        room.model = model;
        Impacts impacts;
        for (int step = 0; step < 100 * 1100; ++step)
        {
            if (step % 1100 == 0)
                room.gesture({ .code = sendAtoms, .point = {}, .drag = {}, .running = true, .root = 0 }, impacts);
            room.step(0, impacts);
        }
        EXPECT_EQ(room.state.fired, 1600) << c.what;
        EXPECT_EQ(room.state.count, 0) << c.what;
        EXPECT_NEAR((double) room.state.lastUp / 1600.0, c.lastUp, 0.035) << c.what;       // three deviations
        EXPECT_NEAR((double) room.state.blocked / 1600.0, 1.0 - c.passes, 0.035) << c.what;
    }
}

TEST(SternGerlach, holdsNoMoreThan64Atoms)
{
    RoomBench<Room> bench;
    for (int i = 0; i < 70; ++i)
        bench.press(60);
    EXPECT_EQ(bench.count(Contact::spinSource), 64);
    EXPECT_EQ(bench.room->state.fired, 64);
}
} // namespace kelmo::spin
