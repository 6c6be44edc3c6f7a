// The engine's notes to the sample, and its work against the area of the loop that it draws.
#include "rooms/Stirling.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::stirling
{
// As the plug-in sends it.
int midiVelocity(float energy)
{
    // The root of the energy is scaled and held at 1, so the result lies between 14 and 127. An
    // energy of 1 gives 113 * 0.23 + 14 = 39.99 and so 40; from about 18.9 upwards it stays at
    // 127.
    return (int) std::nearbyint(113.0f * std::min(0.23f * std::sqrt(energy), 1.0f) + 14.0f);
}

TEST(Stirling, soundsItsTurnToTheSample)
{
    constexpr struct { int note, sample, velocity; } expected[] = {
        { 76, 9333, 51 },  { 67, 28800, 67 }, { 72, 32800, 62 }, { 60, 65733, 67 },
        { 55, 69733, 65 }, { 79, 73866, 46 }, { 76, 83200, 51 } };
    RoomBench<Room> bench;
    bench.run(2.0);
    // Stops the test on another count, as the loop reads both lists by the same index.
    ASSERT_EQ(bench.events.size(), std::size(expected));
    for (std::size_t i = 0; i < std::size(expected); ++i)
    {
        const auto& event = bench.events[i];
        EXPECT_EQ(event.note, expected[i].note) << i;
        EXPECT_NEAR((double) event.sample, expected[i].sample, 1.0) << i;
        EXPECT_EQ(midiVelocity(event.energy), expected[i].velocity) << i;
    }
}

// The work of each side is the area of its own loop of pressure and volume.
TEST(Stirling, worksAsMuchAsItsLoopIsLarge)
{
    EXPECT_NEAR(modelOf({}).hotWork, 23.44, 0.005);
    EXPECT_NEAR(modelOf({}).coldWork, -10.24, 0.005);
    const Engine engines[] = { {}, { .hot = 295.0f }, { .cold = 700.0f, .hot = 300.0f }, { .lead = -40.0f },
                               { .lead = 0.0f },
                               { .hot = 1150.0f, .charge = 2400.0f, .regenerator = 2.0f, .clearance = 0.06f } };
    for (const Engine& engine : engines)
    {
        const Model model = modelOf(engine);
        double hot = 0.0, cold = 0.0, pressure = 0.0;
        constexpr int parts = 2000;
        Reading before = read(engine, model, 0.0);
        // Begins at 1 because the reading at 0 is already taken. The cast keeps the division from
        // being one of integers, which would give 0 until the last part.
        for (int i = 1; i <= parts; ++i)
        {
            const Reading now = read(engine, model, (double) i / parts);
            // The factor joins two things: 0.5 for the mean of two readings and 0.001 for the
            // unit.
            const double mean = 0.0005 * (before.pressure + now.pressure);     // kPa cm³ are 0.001 J
            hot += mean * (now.hotVolume - before.hotVolume);
            cold += mean * (now.coldVolume - before.coldVolume);
            // The readings at 0 and 1 are the same point of the turn. Adding only the later end of
            // each part counts it once, so the sum is the mean over a turn.
            pressure += now.pressure / parts;
            before = now;
        }
        EXPECT_NEAR(model.hotWork, hot, 0.001) << engine.hot << " " << engine.lead;
        EXPECT_NEAR(model.coldWork, cold, 0.001) << engine.hot << " " << engine.lead;
        EXPECT_NEAR(pressure, engine.charge, 0.01);
    }
}

TEST(Stirling, turnsOnceForAKeyWhereItDoesNotRepeat)
{
    RoomBench<Room> bench;
    bench.set("stirlingCycle", 0.0f);
    bench.run(1.0);
    EXPECT_TRUE(bench.events.empty());
    bench.press(66, 1.0f);                             // half a turn on
    bench.run(2.0);
    // A whole turn from 0.5 ends at 0.5 again.
    EXPECT_NEAR(bench.room->state.crank, 0.5, 1.0e-9);
    EXPECT_EQ(bench.events.size(), 6u);                // each once
    EXPECT_EQ(bench.count(Contact::stirlingWork), 1);

    bench.events.clear();
    bench.set("stirlingHot", 295.0f);                  // no work without a difference
    bench.gesture(turnCrank);
    bench.run(2.0);
    // One less than in the turn before: the work event is what falls away.
    EXPECT_EQ(bench.events.size(), 5u);
    EXPECT_EQ(bench.count(Contact::stirlingWork), 0);
}

TEST(Stirling, waitsInThePlayersHand)
{
    RoomBench<Room> bench;
    bench.gesture(holdCrank, { -0.25f, 0.0f });
    bench.run(1.0);
    // A quarter turn back from 0 is stored as 0.75, inside one turn. Both values are exact in
    // binary, so no tolerance is needed.
    EXPECT_EQ(bench.room->state.crank, 0.75);
    EXPECT_TRUE(bench.events.empty());
    bench.gesture(releaseGesture);
    bench.run(1.0);
    EXPECT_FALSE(bench.events.empty());
}
} // namespace kelmo::stirling
