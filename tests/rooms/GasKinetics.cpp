// The gas against the laws of gases: it keeps its energy, presses as it should, and warms as it is compressed.
#include "rooms/GasKinetics.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::gas
{
namespace
{
// The average of a reading over some seconds of the gas, at a hundred times its pace.
template <typename Read> double meanOf(RoomBench<Room>& bench, int seconds, Read read)
{
    // Stays at 100 when the function returns, so whatever the caller runs afterwards is at this
    // pace too.
    bench.timeScale = 100.0f;
    double sum = 0.0;
    // Twenty readings for each second of the gas: 0.0005 s at a hundred times the pace is 0.05 s.
    // The number of seconds has to be above zero, or the mean divides by zero.
    for (int part = 0; part < 20 * seconds; ++part)
    {
        bench.run(0.0005);
        sum += read(bench.room->state);
    }
    return sum / (20 * seconds);
}
} // namespace

TEST(GasKinetics, pressesOnThePistonAsAnIdealGasDoes)
{
    RoomBench<Room> bench;
    const double start = energy(bench.room->state);
    // Single readings jump with each hit on the piston; 1600 of them over 80 s give a steady mean.
    const double pressure = meanOf(bench, 80, [](const State& state) { return state.pressure; });
    EXPECT_NEAR(pressure / idealPressure(bench.room->state), 1.04, 0.05);      // discs need some room themselves
    // The piston rests and the floor exchanges no heat, so the collisions alone could change the
    // energy.
    EXPECT_NEAR(energy(bench.room->state) / start, 1.0, 1.0e-3);
}

TEST(GasKinetics, warmsAsMuchAsThePistonWorks)
{
    RoomBench<Room> bench;
    bench.set("gasRate", 0.25f);
    bench.set("gasCount", 64.0f);
    // The piston's position stands for the area, since the height of the chamber cancels in the
    // ratio below.
    const double energyBefore = energy(bench.room->state), areaBefore = bench.room->state.piston;
    bench.set("gasWidth", 2.35f);
    bench.run(10.0);
    const State& state = bench.room->state;
    // Checked first: the energy can be compared with the final area only if the piston has
    // arrived.
    EXPECT_FLOAT_EQ(state.piston, 2.35f);
    // In two dimensions energy times area stays, if the piston is slow; this one is not quite.
    EXPECT_NEAR(energy(state) / energyBefore, areaBefore / state.piston + 0.3, 0.3);
    // Without a bath, the work of the piston is the only source of the gain, so this balance is
    // far tighter than the one above.
    EXPECT_NEAR(energy(state) - energyBefore, state.work, 0.01);
}

TEST(GasKinetics, takesTheTemperatureOfTheFloor)
{
    RoomBench<Room> bench;
    bench.set("gasBathTemp", 4.0f);
    bench.set("gasBath", 1.0f);
    const double before = energy(bench.room->state);
    // Lets the gas approach the temperature of the floor first, so that the mean does not include
    // the warming.
    bench.run(15.0);
    EXPECT_NEAR(meanOf(bench, 30, temperature), 4.0, 0.4);
    // The heat is counted over the settling and the averaging together, and so is the difference
    // in energy.
    EXPECT_NEAR(energy(bench.room->state) - before, bench.room->state.heat, 0.05);
}

TEST(GasKinetics, aKeyPushesThePistonForAMoment)
{
    // The width falls evenly with the note: 60 gives the middle, (4.7 + 1.35) / 2 = 3.025. The
    // notes 20 and 127 lie beyond the range and must stop at its ends.
    constexpr struct { int note; float width; } cases[] = { { 20, 4.7f }, { 60, 3.025f }, { 84, 1.35f }, { 127, 1.35f } };
    for (const auto& [note, width] : cases)
    {
        RoomBench<Room> bench;
        bench.set("gasRate", 3.3f);
        bench.press(note);
        // After 1.4 s the piston is at the width of the key and still held there; after the same
        // time again it must be back.
        bench.run(1.4);
        EXPECT_NEAR(bench.room->state.piston, width, 1.0e-5) << note;
        bench.run(1.4);
        EXPECT_FLOAT_EQ(bench.room->state.piston, 4.7f) << note;
    }
}

TEST(GasKinetics, soundsAtMostThirteenTimesASecondOfEachKind)
{
    for (const float timeScale : { 0.5f, 1.0f, 4.0f })
    {
        RoomBench<Room> bench;
        bench.timeScale = timeScale;
        bench.set("gasCount", 64.0f);
        bench.run(2.0);
        // In slow motion the pause stretches with the gas, in fast motion it does not shrink: 7200
        // samples at half pace, 3600 at 1 and at 4.
        const double shortest = 0.075 * 48000.0 * std::max(timeScale, 1.0f) / timeScale;       // samples
        // Far enough back for the first event to pass the check of its gap.
        std::int64_t last = -1000000;
        for (const auto& event : bench.events)
            if (event.contact == Contact::gasMolecule)
            {
                const auto gap = (double) (event.sample - std::exchange(last, event.sample));
                // Three samples are left for rounding the times of the events.
                EXPECT_GE(gap, shortest - 3.0) << timeScale;
                EXPECT_TRUE(event.note >= 60 && event.note <= 68);
            }
        // Without enough events the gaps above would prove little.
        EXPECT_GT(bench.count(Contact::gasMolecule), 8);
    }
}

TEST(GasKinetics, moleculesComeAndGoWithoutDisturbingTheOthers)
{
    RoomBench<Room> bench;
    // A copy of the whole state, since the room changes its own in place.
    const State before = bench.room->state;
    bench.set("gasCount", 64.0f);
    // Nothing runs in between, so the positions of the first twelve must be exactly the old ones.
    // Added molecules go behind them and are the ones taken away.
    bench.set("gasCount", 12.0f);
    for (std::size_t i = 0; i < 12; ++i)
        EXPECT_EQ(bench.room->state.molecules[i].position, before.molecules[i].position);
    EXPECT_EQ(bench.room->state.count, 12);
    bench.room->reset();
    EXPECT_EQ(bench.room->state.molecules[11].velocity, before.molecules[11].velocity) << "each start gives the same gas";
}
} // namespace kelmo::gas
