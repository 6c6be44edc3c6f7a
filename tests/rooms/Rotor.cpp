// The tumbling body against what no torque can change.
#include "rooms/Rotor.h"
#include "tests/support/RoomBench.h"

namespace kelmo::rotor
{
TEST(Rotor, onlyTheMiddleAxisTurnsOver)
{
    constexpr struct { int key; int launchNote; float place; int flips; } launches[] = {
        { 60, 60, 0.0f, 6 }, { 61, 53, -2.226f, 0 }, { 62, 67, 2.226f, 0 }
    };
    for (const auto& [key, launchNote, place, flips] : launches)
    {
        RoomBench<Room> bench;
        bench.set("rotorShowGate", 0.0f);
        bench.press(key);
        bench.run(10.0);
        ASSERT_EQ((int) bench.events.size(), 1 + flips) << key;
        EXPECT_EQ(bench.events[0].note, launchNote);
        EXPECT_FLOAT_EQ(bench.events[0].position.x, place);
        for (int flip = 1; flip <= flips; ++flip)
        {
            EXPECT_EQ(bench.events[(std::size_t) flip].note, flip % 2 == 1 ? 48 : 72) << flip;
            const auto sinceFirst = (double) (bench.events[(std::size_t) flip].sample - bench.events[1].sample) / 48000.0;
            EXPECT_NEAR(sinceFirst, (flip - 1) * 1.57583, 0.004) << "half a period of the elliptic solution";
        }

        const State& state = bench.room->state;
        const Vec3 momentum = rotate(state.orientation, bodyMomentum(state));
        for (std::size_t i = 0; i < 3; ++i)
            EXPECT_NEAR(momentum[i], state.momentum[i], 1.0e-4) << "in space it stays, however the body tumbles";
        EXPECT_NEAR(kineticEnergy(state), state.energy, 1.0e-4);
    }
}

TEST(Rotor, aBodyThrownAtAWideTiltSoundsItsFlips)
{
    RoomBench<Room> bench;
    bench.set("rotorShowGate", 0.0f);
    bench.set("rotorTilt", 30.0f);
    bench.gesture(mainGesture);
    bench.run(4.0);
    ASSERT_EQ(bench.events.size(), 6u);        // a flip takes 0.8 s
    for (std::size_t flip = 1; flip < bench.events.size(); ++flip)
        EXPECT_EQ(bench.events[flip].note, flip % 2 == 1 ? 48 : 72);
}

TEST(Rotor, theMarkPassesTheGateOnceATurn)
{
    RoomBench<Room> bench;
    bench.set("rotorSpin", 1.0f);
    bench.set("rotorTilt", 0.0f);
    bench.set("rotorAxis", 2.0f);
    bench.gesture(mainGesture);
    bench.run(3.0);
    ASSERT_EQ(bench.count(Contact::rotorGate), 3);
    for (int turn = 0; turn < 3; ++turn)
    {
        const auto& event = bench.events[(std::size_t) turn + 1];
        EXPECT_NEAR((double) event.sample / 48000.0, turn + 0.25, 1.0 / 360.0) << "the gate stands at 90 degrees";
        EXPECT_EQ(event.note, 72);
    }
}

TEST(Rotor, aResetShowsTheBodyReadyToGo)
{
    RoomBench<Room> bench;
    bench.press(61);
    bench.set("rotorMiddle", 3.0f);
    EXPECT_EQ(bench.room->state.moments[1], (double) 1.85f) << "for the next launch";
    bench.room->reset();
    bench.events.clear();
    bench.run(1.0);
    EXPECT_TRUE(bench.events.empty());
    EXPECT_EQ(bench.room->state.moments[1], 3.0);
    EXPECT_EQ(bench.room->state.launches, 3u);
}
} // namespace kelmo::rotor
