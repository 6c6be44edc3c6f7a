// The magnet in its coil against the energy that it starts with.
#include "rooms/FaradayCoil.h"
#include "tests/support/RoomBench.h"

#include <numbers>

namespace kelmo::induction
{
namespace
{
std::vector<Contact> heardIn(RoomBench<Room>& bench, double seconds)
{
    // Drops what came before, such as the sound of the release, so that the result holds this
    // stretch alone.
    bench.events.clear();
    bench.run(seconds);
    std::vector<Contact> heard;
    for (const auto& event : bench.events)
        heard.push_back(event.contact);
    return heard;
}

double storedEnergy(const Room& room)          // J: in the spring, in the magnet's motion and in the coil's field
{
    const auto& [z, v, current] = room.state.motion;
    // The spring's energy is half of m (2 pi f z)², so this term stands beside v as a second
    // speed. The factor 0.024 is half of a mass of 0.048 kg, and 0.0005 is one half with the
    // inductance in millihenries.
    const double spring = 2.0 * std::numbers::pi * room.settings.frequency * z;
    return 0.024 * (v * v + spring * spring) + 0.0005 * room.settings.inductance * current * current;
}
} // namespace

TEST(Faraday, thePulseTurnsInTheCoilsPlane)
{
    using enum Contact;
    // At position 0 the magnet is in the coil's plane, where the linkage is largest.
    EXPECT_NEAR(fluxAt({}, 0.0).linkage, 0.01407, 1.0e-5);
    // The linkage rises on the way in and falls on the way out from whichever side the magnet
    // comes, so both releases give the same order of signs. Only a reversed moment swaps them.
    const struct { int note; float moment; std::vector<Contact> heard; int centreNote; } releases[] = {
        { 60, 2.4f, { faradayNegative, faradayPositive, faradayCentre }, 73 },
        { 61, 2.4f, { faradayNegative, faradayPositive, faradayCentre }, 70 },     // from the other side
        { 60, -2.4f, { faradayPositive, faradayNegative, faradayCentre }, 73 },
    };
    for (const auto& [note, moment, heard, centreNote] : releases)
    {
        RoomBench<Room> bench;
        bench.set("faradayMoment", moment);
        // An open coil carries no current and cannot brake the magnet, so the time to the centre
        // is that of the spring alone.
        bench.set("faradayOpen", 1.0f);
        bench.press(note);
        ASSERT_EQ(heardIn(bench, 0.5), heard) << note << " " << moment;        // the last two in one step
        const auto& centre = bench.events.back();
        // From the turning point to the middle takes a quarter of a period: 0.25 / 0.88 Hz = 0.284
        // s.
        EXPECT_NEAR((double) centre.sample / 48000.0, 0.25 / 0.88, 0.003);
        EXPECT_EQ(centre.note, centreNote);
    }
}

TEST(Faraday, whatTheMagnetLosesBecomesHeat)
{
    RoomBench<Room> bench;
    bench.press(60);
    // Taken right after the release, before any of the energy has become heat.
    const double atFirst = storedEnergy(*bench.room);
    heardIn(bench, 5.0);
    EXPECT_GT(bench.count(Contact::faradayCurrent), 5);
    const double heat = bench.room->state.heat;
    // A tenth of the energy must be gone, or the balance below would hold even if the coil hardly
    // braked.
    EXPECT_GT(heat, 0.1 * atFirst);
    EXPECT_NEAR(storedEnergy(*bench.room) + heat, atFirst, 1.0e-4 * atFirst);

    bench.set("faradayOpen", 1.0f);
    const double atOpening = storedEnergy(*bench.room);
    heardIn(bench, 5.0);
    EXPECT_EQ(bench.count(Contact::faradayCurrent), 0);
    // Exactly equal: without a current no further heat may be added, not even a rounding error.
    EXPECT_EQ(bench.room->state.heat, heat);
    EXPECT_NEAR(storedEnergy(*bench.room), atOpening, 0.01 * atOpening) << "but for the field of the current";
}

TEST(Faraday, aSpringTunedInTimeStaysInBounds)
{
    RoomBench<Room> bench;
    bench.set("faradayDrive", 1.0f);
    bench.press(60);
    // One minute in steps of 1/360 s, with the spring retuned before each of them.
    for (int step = 0; step < 360 * 60; ++step)            // soft on the way out, stiff on the way back
    {
        const Motion& motion = bench.room->state.motion;
        // A product above zero means that the magnet moves away from the middle. Swinging out at
        // 0.3 Hz and back at 2 Hz would multiply the speed by 2 / 0.3 = 6.7 each half swing
        // without losses, so only the room's own limits can hold it.
        bench.set("faradayFrequency", motion.position * motion.velocity > 0.0 ? 0.3f : 2.0f);
        bench.run(1.0 / 360.0);
    }
    EXPECT_LE(std::abs(bench.room->state.motion.position), 2.0);
    EXPECT_LT(std::abs(bench.room->state.motion.velocity), 30.0);
}
} // namespace kelmo::induction
