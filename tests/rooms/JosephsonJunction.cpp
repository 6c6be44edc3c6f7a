// The junction against what theory says of its voltage.
#include "rooms/JosephsonJunction.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::josephson
{
// Lets the junction run until its start has died away, then compares the winding of its phase, its
// locking and its events with theory. The first test works without a microwave and measures the
// voltage as the mean rate of the phase. The second keeps the microwave on until the end and
// follows one lock through a change of bias. The third moves the gate and expects no voltage
// events.
TEST(JosephsonJunction, aboveItsCriticalCurrentItTurns)
{
    // Below the critical current of 1 the phase rests and the voltage is 0. At 1.5 it is the root
    // of 2.25 - 1, which is 1.118034, and a reversed bias reverses its sign.
    constexpr struct { float bias; double voltage; } cases[] = { { 0.9f, 0.0 }, { 1.5f, 1.118034 }, { -1.5f, -1.118034 } };
    for (const auto& [bias, voltage] : cases)          // the root of bias² - 1, where the phase has no inertia
    {
        RoomBench<Room> bench;
        bench.set("junctionRf", 0.0f);
        bench.set("junctionBeta", 0.08f);
        bench.set("junctionClock", 40.0f);
        bench.set("junctionBias", bias);
        bench.run(20.0);
        // This has to be a copy, because the next run changes the room's state. The end can be a
        // reference, as nothing runs after it.
        const State start = bench.room->state;
        bench.events.clear();
        bench.run(20.0);
        const State& end = bench.room->state;
        const double turns = (double) (end.winding - start.winding);
        // Each winding is 2π of phase, so windings times 2π over the elapsed time is the mean
        // voltage in the junction's own units.
        EXPECT_NEAR(turns * 6.283185 / (end.time - start.time), voltage, 0.01) << bias;
        EXPECT_EQ(bench.count(Contact::junctionPhaseUp), std::max(0.0, turns)) << bias;
        EXPECT_EQ(bench.count(Contact::junctionPhaseDown), std::max(0.0, -turns)) << bias;
        EXPECT_EQ(bench.count(Contact::junctionStrobe), 0) << bias;
    }
}

TEST(JosephsonJunction, aMicrowaveHoldsItsVoltageOnSteps)
{
    RoomBench<Room> bench;
    bench.set("junctionClock", 50.0f);
    bench.run(10.0);
    EXPECT_EQ(bench.count(Contact::junctionLock), 1);
    EXPECT_TRUE(bench.room->state.locked);
    EXPECT_NEAR(plateauVoltage(bench.room->state, bench.room->settings), 0.75 * bench.room->state.step, 1.0e-3);

    // The events are kept from here on, so the unlock counted at the end is the first of the whole
    // test.
    bench.set("junctionBias", 1.13f);                  // still on the step
    bench.run(10.0);
    EXPECT_EQ(bench.count(Contact::junctionUnlock), 0);
    bench.set("junctionRf", 0.0f);
    bench.run(0.1);
    EXPECT_EQ(bench.count(Contact::junctionUnlock), 1);
}

TEST(JosephsonJunction, movingTheGateIsSilent)
{
    RoomBench<Room> bench;
    bench.run(20.0);
    bench.events.clear();
    // The gate goes up and comes back, so a threshold that it carries past the resting voltage
    // would be crossed in both directions.
    for (const float gate : { 0.05f, 4.0f, 0.05f })
    {
        bench.set("junctionGate", gate);
        bench.run(0.1);
    }
    EXPECT_EQ(bench.count(Contact::junctionVoltageUp) + bench.count(Contact::junctionVoltageDown), 0);
}
} // namespace kelmo::josephson
