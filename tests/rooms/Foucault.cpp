// The swing and the turning Earth against the clock.
#include "rooms/Foucault.h"
#include "tests/support/RoomBench.h"

namespace kelmo::foucault
{
TEST(Foucault, soundsAlongItsSwing)
{
    RoomBench<Room> bench;
    // Keeps the Earth at its real pace, so that the bearings stay almost fixed during the swing.
    bench.set("foucaultLapse", 0.0f);
    bench.press(60);
    // Just longer than one period of 16.42 s, so the cues at a full swing are included and none of
    // the second swing's quarter.
    bench.run(17.0);

    const double period = 2.0 * 3.14159265 * std::sqrt(67.0 / 9.80665);        // 16.42 s
    // Times are shares of a period: 0.25 is 4.1 s, when the bob is near the middle. Cues with the
    // same time must come in the order given here.
    const struct { int note; double swings; float bearing; float reach; } cues[] = {    // degrees; share of the floor
        { 60, 0.0, -45.0f, 9.5f / 12.0f }, { 66, 0.25, 135.0f, 0.17f },  { 56, 0.5, 135.0f, 9.5f / 12.0f },
        { 54, 0.5, 135.0f, 0.625f },       { 59, 0.75, -45.0f, 0.17f },  { 68, 1.0, -45.0f, 9.5f / 12.0f },
        { 50, 1.0, -45.0f, 0.625f },
    };
    // Stops the test on a wrong number, since the loop below indexes the events by the table.
    ASSERT_EQ(bench.events.size(), std::size(cues));
    for (std::size_t i = 0; i < std::size(cues); ++i)
    {
        const auto& event = bench.events[i];
        EXPECT_EQ(event.note, cues[i].note);
        // Contacts are found in steps of 1/360 s, so a cue may be off by one of them.
        EXPECT_NEAR((double) event.sample / 48000.0, cues[i].swings * period, 1.0 / 360.0) << i;
        // The compass takes turns and not degrees: -45 becomes -0.125.
        const Vec place = compass(cues[i].bearing / 360.0) * (floorRadius * cues[i].reach);
        EXPECT_LT(length(event.position - place), 0.01f) << i;                 // meanwhile the Earth turned by 0.05 degrees
    }
}

TEST(Foucault, theEarthTurnsThePlaneThroughTheGate)
{
    // The plane turns by the sine of the latitude each sidereal day. In 8.1 s there are 8.1 / 3.99
    // = 2.03 days, hence half as many turns at 30 degrees, none at the equator and the opposite
    // sense in the south.
    constexpr struct { float latitude; int note; double turns; } places[] = {  // clockwise; a sidereal day takes 3.99 s
        { 90.0f, 77, 2.03 }, { 30.0f, 77, 1.015 }, { 0.0f, 0, 0.0 }, { -90.0f, 70, -2.03 }
    };
    for (const auto& [latitude, note, turns] : places)
    {
        RoomBench<Room> bench;
        bench.set("foucaultLapseRate", 6.0f);
        bench.set("foucaultLatitude", latitude);
        bench.set("foucaultHeading", 90.0f);                                   // on the gate, which does not count
        bench.press(60);
        bench.run(8.1);
        // The heading is in turns, starts at 90 / 360 = 0.25 and is not wrapped, so whole turns
        // can be read from it.
        EXPECT_NEAR(bench.room->state.heading - 0.25, turns, 0.001) << latitude;
        // Either end of the swing can cross the gate, twice in a turn. The cast drops the
        // unfinished part: 4.06 becomes 4 and 2.03 becomes 2.
        EXPECT_EQ(bench.count(Contact::foucaultGate), (int) std::abs(2.0 * turns)) << latitude;
        for (const auto& event : bench.events)
            if (event.contact == Contact::foucaultGate)
            {
                EXPECT_EQ(event.note, note) << latitude;
                EXPECT_FLOAT_EQ(event.position.x, floorRadius) << "in the east";
            }
    }
}

TEST(Foucault, eachPegFallsOnce)
{
    RoomBench<Room> bench;
    bench.set("foucaultSwingSpeed", 6.0f);
    bench.set("foucaultLength", 1.0f);                                         // three swings in a second
    // Half the strength gives a smaller swing, which stays within the ring of pegs.
    bench.press(60, 0.5f);
    bench.run(15.0);
    EXPECT_EQ(bench.count(Contact::foucaultPeg), 0) << "a swing of 7.4 degrees does not reach them";
    bench.press(60);
    bench.run(15.0);                                                           // more than half a turn of the plane
    // The bob reaches both sides, so half a turn of the plane takes it past the whole ring. The
    // two further seconds show that a fallen peg is not struck again.
    EXPECT_EQ(bench.count(Contact::foucaultPeg), 16);
    bench.run(2.0);
    EXPECT_EQ(bench.count(Contact::foucaultPeg), 16);

    Room& room = *bench.room;
    // A copy, so the bench's own parameters keep the old number of pegs and the later set is a
    // change of its own.
    Parameters changed = bench.parameters;
    changed.values[cachedPlaceOf("foucaultPegs")] = 12.0f;
    const std::uint32_t knocked = room.state.knocked;
    // A restored configuration must leave the fallen pegs alone, even though their number changes.
    // The same change made by hand sets them all up again.
    room.configure(changed, { .restored = true });
    EXPECT_EQ(room.state.knocked, knocked) << "as the take was recorded";
    bench.set("foucaultPegs", 8.0f);
    EXPECT_EQ(room.state.knocked, 0u);
}
} // namespace kelmo::foucault
