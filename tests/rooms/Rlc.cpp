// The circuit against the figures that a pocket calculator gives.
#include "rooms/Rlc.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::rlc
{
TEST(Rlc, ringsDownInAlternatingCrossings)
{
    RoomBench<Room> bench;                 // 12 ohm, 10 mH, 5 µF: 4431.7 rad/s, and 600/s of damping
    bench.press(60);
    bench.run(4.0);

    ASSERT_EQ(bench.events.size(), 16u);   // the release, and what is louder than 12 mV: 10.8 ms of the circuit's time
    for (std::size_t i = 1; i < bench.events.size(); ++i)
    {
        const auto& event = bench.events[i];
        EXPECT_EQ(event.contact, i % 2 == 1 ? Contact::circuitFalling : Contact::circuitRising);
        EXPECT_EQ(event.note, i % 2 == 1 ? 60 : 67);
        const double circuitTime = (double) event.sample / 48000.0 / 200.0;
        EXPECT_NEAR(event.energy, std::min(0.6 * 8.0 * std::exp(-600.0 * circuitTime), 7.0), 0.05);
    }
    EXPECT_NEAR((double) (bench.events[3].sample - bench.events[1].sample) / 48000.0, 0.2836, 0.003);    // a period
}

TEST(Rlc, doesNotCrossFromTheCriticalResistanceOn)
{
    EXPECT_NEAR(criticalOhms({}), 89.4427, 0.0001);
    constexpr struct { float ohms; int crossings; } cases[] = { { 89.0f, 0 }, { 60.0f, 2 }, { 300.0f, 0 } };
    for (const auto& [ohms, crossings] : cases)
    {
        RoomBench<Room> bench;
        bench.set("circuitOhms", ohms);
        bench.gesture(mainGesture);
        bench.run(2.0);
        EXPECT_EQ((int) bench.events.size() - 1, crossings) << ohms;
    }
}

TEST(Rlc, anotherPartSilencesIt)
{
    RoomBench<Room> bench;
    bench.press(60);
    bench.set("circuitVoltage", 12.0f);
    bench.run(0.5);
    EXPECT_GT(bench.events.size(), 2u) << "the voltage counts for the next release only";
    bench.set("circuitCapacitance", 6.0f);
    bench.events.clear();
    bench.run(1.0);
    EXPECT_TRUE(bench.events.empty());
}
} // namespace kelmo::rlc
