// The balance must find the constants that it was built with.
#include "rooms/CavendishBalance.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::torsion
{
TEST(CavendishBalance, measuresTheStrengthOfGravity)
{
    // Stiffness is set in millionths, so 205 means 2.05e-4 in the state. The two keys place the
    // masses on different sides.
    constexpr struct { float gFactor, stiffness; int side; } cases[] = { { 1.0f, 205.0f, 50 }, { 1.5f, 400.0f, 52 } };
    for (const auto& c : cases)
    {
        RoomBench<Room> bench;
        bench.set("torsionInputG", c.gFactor);
        bench.set("torsionSpring", c.stiffness);
        const State& state = bench.room->state;
        bench.press(c.side);
        bench.run(8.0);
        EXPECT_EQ(bench.count(Contact::torsionGravity), 0) << "not without the fibre's stiffness";

        // Key 48 sets the beam swinging; its period yields the stiffness that the next weighing
        // needs.
        bench.press(48);
        bench.run(8.0);
        EXPECT_EQ(bench.count(Contact::torsionPeriod), 1);
        EXPECT_NEAR(state.measuredStiffness, c.stiffness * 1.0e-6, 0.002e-6 * c.stiffness);
        // Damping of 0.12 lengthens the swing by 0.7 percent. Stiffness goes with the inverse
        // square of the period, so leaving this out would miss by 1.4 percent, far beyond the 0.2
        // allowed above.
        EXPECT_NEAR(state.measuredPeriod, bench.room->model.period / std::sqrt(1.0 - 0.12 * 0.12), 0.5);

        bench.press(c.side);
        bench.run(8.0);
        // Events were not cleared, so this one count covers both weighings.
        EXPECT_EQ(bench.count(Contact::torsionGravity), 1);
        EXPECT_NEAR(state.measuredG, c.gFactor * 6.6743e-11, 0.02e-11);
    }
}

TEST(CavendishBalance, aSoftFibreLeavesTheBeamAtTheCase)
{
    RoomBench<Room> bench;
    const struct { const char* id; float value; } strongest[] = {
        { "torsionSourceMass", 215.0f }, { "torsionTestMass", 1.6f },  { "torsionArm", 1.35f }, { "torsionPoleX", 1.35f },
        { "torsionPoleY", 0.2f },        { "torsionSpring", 50.0f },   { "torsionInputG", 1.5f },
        { "torsionClock", 600.0f },
    };
    for (const auto& [id, value] : strongest)
        bench.set(id, value);
    bench.run(20.0);
    // The pull beats the soft fibre, and the beam rests on its limit of 0.025 instead of swinging
    // about it.
    EXPECT_NEAR(bench.room->state.angle, 0.025, 1.0e-9);
    const std::size_t events = bench.events.size();
    bench.run(5.0);
    EXPECT_EQ(bench.events.size(), events) << "there it is quiet";
}

TEST(CavendishBalance, aPluckAddsToTheTwistWithinTheHandsReach)
{
    RoomBench<Room> bench;
    bench.gesture(deflectBeam, { 0.007f, 0.0f });
    EXPECT_NEAR(bench.room->state.angle, 0.007, 1.0e-6);
    bench.gesture(deflectBeam, { 0.007f, 0.0f });
    // 0.007 and 0.007 would be 0.014, but the hand's reach ends at 0.012.
    EXPECT_NEAR(bench.room->state.angle, 0.012, 1.0e-9);
}
} // namespace kelmo::torsion
