// The magnets against what is known of them: order below the critical temperature, and a hysteresis in a field that swings.
#include "rooms/Ising.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::ising
{
namespace
{
// Runs the room on a bench and compares what it reaches with exact or hand-counted values. The
// averaging helper lets the lattice settle at a given temperature and feeds the temperature test.
// The tests on keys and on the swinging field read the magnetization's sign together with the
// events that the bench has counted. The painting test leaves the clock out: it launches gestures
// straight into the room and checks spins, sum and bond energy. Wherever the initial state is
// chosen, a reset follows before anything is measured.
double meanMagnetization(float temperature)
{
    RoomBench<Room> bench;
    bench.timeScale = 100.0f;
    bench.set("isingInitial", 1.0f);
    bench.room->reset();
    bench.set("isingTemperature", temperature);
    bench.set("isingRate", 35.0f);
    // This stretch is not sampled, so the lattice can leave its starting order before the
    // averaging begins.
    bench.run(0.1);
    double sum = 0.0;
    for (int i = 0; i < 400; ++i)
    {
        bench.run(0.001);
        // Without a field both directions are equally good, so a lattice that turned over midway
        // would cancel its own mean without the absolute value.
        sum += std::abs(magnetization(bench.room->state));
    }
    return sum / 400.0;
}

Gesture paint(float column, float row, int down) { return { down, { column, row }, {}, true, 0 }; }
} // namespace

// Exact for an endless field: (1 - sinh(2/T)^-4)^(1/8).
TEST(Ising, isAsMagneticAsTheTemperatureAllows)
{
    // At 1.8, sinh(2/1.8) is 1.354, and (1 - 1.354^-4)^(1/8) gives 0.957. The formula ends at the
    // critical temperature, about 2.269, above which 0 is expected. The tolerance is wide at 5.0
    // because a mean of absolute values stays above zero on a finite lattice.
    constexpr struct { float temperature; double magnetization, tolerance; } cases[] = {
        { 1.0f, 0.9993, 0.002 }, { 1.8f, 0.957, 0.01 }, { 2.1f, 0.869, 0.03 }, { 5.0f, 0.0, 0.1 } };
    for (const auto& [temperature, expected, tolerance] : cases)
        EXPECT_NEAR(meanMagnetization(temperature), expected, tolerance) << temperature;
}

TEST(Ising, keysTurnTheFieldOver)
{
    RoomBench<Room> bench;
    bench.set("isingRate", 35.0f);
    bench.press(72);
    bench.run(2.0);
    EXPECT_GT(magnetization(bench.room->state), 0.8f);
    EXPECT_EQ(bench.count(Contact::isingReversal), 0) << "half and half had no direction";
    EXPECT_EQ(bench.count(Contact::isingOrder), 1);

    // The events are not cleared, so the counts below include the first key. Coming from above 0.8
    // the lattice has a direction to lose, which makes this the first reversal but the second
    // order.
    bench.press(59);
    bench.run(2.0);
    EXPECT_LT(magnetization(bench.room->state), -0.8f);
    EXPECT_EQ(bench.count(Contact::isingReversal), 1);
    EXPECT_EQ(bench.count(Contact::isingOrder), 2);
    EXPECT_GT(bench.count(Contact::isingBurst), 1);
}

// The magnets follow the field only when it is strong enough: that is what draws the loop.
TEST(Ising, aSwingingFieldTurnsItTwiceACycleAndLate)
{
    RoomBench<Room> bench;
    bench.set("isingCycle", 1.0f);
    bench.set("isingFrequency", 0.25f);
    // One whole cycle of 4 s passes uncounted. The 2000 parts of 0.01 s that follow are 20 s, or
    // five cycles with two reversals each.
    bench.run(4.0);
    int reversals = 0;
    for (int part = 0; part < 2000; ++part)
    {
        bench.events.clear();
        bench.run(0.01);
        if (bench.count(Contact::isingReversal) == 0)
            continue;
        ++reversals;
        // A positive product means that the field already points the new way when the magnets
        // follow. A reversal ahead of the field would make it negative.
        EXPECT_GT(effectiveField(bench.room->state, bench.room->settings) * magnetization(bench.room->state), 0.1f);
    }
    EXPECT_EQ(reversals, 10);
    EXPECT_NEAR((double) bench.room->state.sweeps, 24.0 * 15.0, 1.0);
}

TEST(Ising, paintsAcrossTheEdges)
{
    RoomBench<Room> bench;
    bench.set("isingInitial", 2.0f);
    bench.room->reset();
    Impacts heard;
    bench.room->launch(paint(-3.0f, 40.0f, 0), heard);                 // the lower left corner
    // Each magnet turned up adds 2 to the sum: 13 of them lift it from -sites to 26 - sites.
    EXPECT_EQ(bench.room->state.sum, 2 * 13 - sites);
    EXPECT_EQ(bench.room->state.bondEnergy, -2 * sites + 2 * 20);      // 20 pairs along the edge of 13 magnets disagree
    // The middle, then a diagonal neighbour across the left edge, the one below across the bottom
    // edge, the one two rows up, and the one two rows down, which comes out in row 1.
    for (const int site : { 27 * side, 26 * side + 27, 0, 25 * side, side })
        EXPECT_EQ(bench.room->state.spins[(std::size_t) site], 1) << site;

    // Column -3 and row 40 lie outside and were drawn to this same corner, so the second stroke
    // finds its magnets already up.
    bench.room->launch(paint(0.0f, 27.0f, 0), heard);
    ASSERT_EQ(heard.count, 1) << "nothing is left to turn";
    EXPECT_EQ(heard.events[0].note, 72);
    bench.room->launch(paint(0.0f, 27.0f, 1), heard);
    EXPECT_EQ(heard.events[1].note, 60);
    EXPECT_EQ(bench.room->state.sum, -sites);
}
} // namespace kelmo::ising
