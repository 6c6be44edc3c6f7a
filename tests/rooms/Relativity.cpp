// The journey of the twins, by the figures of special relativity.
#include "rooms/Relativity.h"
#include "tests/support/RoomBench.h"

#include <vector>

namespace kelmo::relativity
{
namespace
{
// Keeps the order in which the events happened, so a comparison checks the sequence as well as the
// number.
std::vector<int> notesOf(const RoomBench<Room>& bench, Contact type)
{
    std::vector<int> notes;
    for (const auto& event : bench.events)
        if (event.contact == type)
            notes.push_back(event.note);
    return notes;
}
} // namespace

TEST(Relativity, TheTravellerTicksLess)
{
    RoomBench<Room> bench;                     // 0.8 c: 5/3 times slower; signals come 3 times slower, then 3 times faster
    bench.press(60);
    // Longer than the flight of 8 s, so the reunion being the last event also shows that nothing
    // ticks after it.
    bench.run(12.0);
    // The clocks tick about every 0.72 s: 8 / 0.72 gives 11 whole ticks, while the ship's 4.8 s
    // give 6.
    EXPECT_EQ(bench.count(Contact::relativityLab), 11);
    EXPECT_EQ(bench.count(Contact::relativityTraveler), 6);
    // A rate changed threefold is a shift of 12 * log2(3) = 19 semitones, down from 64 to 45 and
    // then up to 83.
    EXPECT_EQ(notesOf(bench, Contact::relativitySignal), (std::vector { 45, 45, 45, 83, 83, 83 }));
    EXPECT_EQ(bench.count(Contact::relativityTurn), 1);
    ASSERT_EQ(bench.events.back().contact, Contact::relativityReunion);
    EXPECT_NEAR((double) bench.events.back().sample / 48000.0, 8.0, 0.004);
    // At 0.8 c the ship's time runs at 0.6 of the laboratory's: 8 * 0.6 = 4.8 s.
    EXPECT_NEAR(properTime(bench.room->settings, bench.room->state.time), 4.8, 1.0e-6);

    const Settings& settings = bench.room->settings;
    // arrival() and emission() must undo each other on both legs, before and after the turn.
    for (double sent = 0.0; sent < 8.0; sent += 0.37)
        EXPECT_NEAR(emission(settings, arrival(settings, sent)), sent, 1.0e-9);
}

TEST(Relativity, AtRestBothClocksAgree)
{
    RoomBench<Room> bench;
    bench.set("relativitySpeed", 0.0f);
    bench.gesture(mainGesture);
    // Ten ticks end at 7.2 s, and the eleventh would come only at 7.92 s.
    bench.run(7.9);
    EXPECT_EQ(bench.count(Contact::relativityLab), 10);
    EXPECT_EQ(bench.count(Contact::relativityTraveler), 10);
    // Without motion there is no shift, and each of the ten signals has the middle note.
    EXPECT_EQ(notesOf(bench, Contact::relativitySignal), std::vector<int>(10, 64));
}

TEST(Relativity, TheShipSetsOutAgain)
{
    RoomBench<Room> bench;
    bench.set("relativityLoop", 1.0f);
    bench.set("relativityLeg", 1.25f);         // so that a round takes 3.3 s
    bench.press(60);
    bench.run(10.0);
    // The flight itself takes 2 * 1.25 / 0.8 = 3.125 s and the rest of a round passes before the
    // next start, so the third reunion falls shortly before 10 s.
    EXPECT_EQ(bench.count(Contact::relativityReunion), 3);
}

// The ship's clock counts what its changing period gives: the integral of 1 / period.
TEST(Relativity, AFlightGoesOnWhileAHostChangesIt)
{
    // Each curve changes one parameter throughout the flight, which must still turn once and end
    // once.
    constexpr struct { const char* id; float from, to; int shipTicks; } curves[] = {
        { "relativitySpeed", 0.0f, 0.95f, 9 }, { "relativityLeg", 6.0f, 3.0f, 6 }, { "relativityGap", 0.36f, 1.2f, 3 }
    };
    for (const auto& [id, from, to, shipTicks] : curves)
    {
        RoomBench<Room> bench;
        bench.press(60);
        bench.draw(id, from, to, 600);         // 10 s
        EXPECT_EQ(bench.count(Contact::relativityTraveler), shipTicks) << id;
        EXPECT_EQ(bench.count(Contact::relativityTurn), 1) << id;
        EXPECT_EQ(bench.count(Contact::relativityReunion), 1) << id;
    }

    RoomBench<Room> bench;
    bench.press(60);
    bench.run(3.0);
    bench.set("relativityLeg", 1.25f);         // by now it would be home again
    bench.run(0.1);
    // After 3 s of a flight of 8 s the ship had not turned yet. The shortened leg skips both
    // places at once, and neither event may get lost.
    EXPECT_EQ(bench.count(Contact::relativityTurn), 1);
    EXPECT_EQ(bench.count(Contact::relativityReunion), 1);
    // A longer leg must not bring the finished flight back to life.
    bench.set("relativityLeg", 12.0f);
    EXPECT_EQ(bench.room->state.time, 0.0) << "the ship stands ready for the next one";
}
} // namespace kelmo::relativity
