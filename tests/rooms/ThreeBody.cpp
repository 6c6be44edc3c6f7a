// The probe on the orbits that are known to close, and on those that end.
#include "rooms/ThreeBody.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::threeBody
{
TEST(ThreeBody, CrossesTheSectionOnItsOrbit)
{
    RoomBench<Room> bench;
    bench.set("probeSection", 3.0e-8f);    // as near to 0 as a host's parameter comes
    bench.run(6.0);
    constexpr struct { int note, step; } crossings[] = { { 60, 506 }, { 67, 1012 }, { 60, 1517 }, { 67, 2023 } };
    ASSERT_EQ(bench.events.size(), std::size(crossings));
    for (std::size_t i = 0; i < std::size(crossings); ++i)
    {
        EXPECT_EQ(bench.events[i].note, crossings[i].note);
        // There are 360 steps in a second, or 133.33 samples in each, so a step seldom ends on a
        // whole sample and the quotient needs rounding. Step 506 ends near sample 67467, and 67467
        // / 48000 * 360 = 506.0025 gives 506.
        EXPECT_EQ(std::lround((double) (bench.events[i].sample + 1) / 48000.0 * 360.0), crossings[i].step);
    }

    bench.events.clear();
    bench.set("probePreset", 2.0f);        // near L4, far above the line
    bench.run(12.0);
    EXPECT_TRUE(bench.events.empty());
}

TEST(ThreeBody, AFreeFlightKeepsItsEnergy)
{
    for (int orbit = 0; orbit < 3; ++orbit)
    {
        RoomBench<Room> bench;
        bench.set("probePreset", (float) orbit);
        // The Jacobi constant does not change in free flight, so a difference after 10 s is the
        // error that the integration has gathered.
        const double before = jacobi(bench.room->state.probe);
        bench.run(10.0);
        EXPECT_TRUE(bench.room->state.running);
        EXPECT_NEAR(jacobi(bench.room->state.probe), before, 1.0e-9) << orbits[orbit].name;
    }
}

TEST(ThreeBody, ALaunchEndsInABodyOrInSpace)
{
    // A note of -1 stands for a flight that ends without an impact.
    constexpr struct { const char* name; Vec from, velocity; int note; } cases[] = {
        { "down on the Earth", { 0.2f, 0.0f }, { -3.0f, 0.0f }, 43 },
        { "across the Moon within one step", { 0.98f, 0.0f }, { 25.0f, 0.0f }, 55 },
        { "out and away", { 0.0f, 0.9f }, { 0.0f, 3.5f }, -1 },
    };
    for (const auto& [name, from, velocity, note] : cases)
    {
        RoomBench<Room> bench;
        bench.set("probeSection", -0.65f);
        Impacts none;
        bench.room->launch({ .code = 0, .point = from, .drag = velocity, .running = true, .root = 0 }, none);
        bench.run(3.0);
        EXPECT_FALSE(bench.room->state.running) << name;
        // For the two bodies this also makes sure that there is a last event for the next line to
        // read.
        ASSERT_EQ(bench.count(Contact::probeImpact), note < 0 ? 0 : 1) << name;
        // A negative note decides the condition first, so back() is not called on a list that may
        // be empty.
        EXPECT_TRUE(note < 0 || bench.events.back().note == note) << name;
        // A flight that has ended must not block the next one: a key starts the probe again.
        bench.press(60);
        EXPECT_TRUE(bench.room->state.running) << name;
    }
}
} // namespace kelmo::threeBody
