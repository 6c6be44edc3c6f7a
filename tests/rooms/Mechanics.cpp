// The four mechanisms against the periods that their lengths give.
#include "rooms/Mechanics.h"
#include "tests/support/RoomBench.h"

#include <cmath>
#include <numbers>

namespace kelmo::mechanics
{
namespace
{
// Sets a bench up for one of the mechanisms and compares the notes it plays, and the time between
// them, with periods computed from lengths and gravity. The constructor chooses the mechanism,
// after which a test sets what it needs, lets time run or sends gestures, and reads the events.
// Some tests write into the room's state to start from a known motion. Clearing the events between
// steps separates what each step has sounded.
struct Bench : RoomBench<Room>
{
    explicit Bench(Mechanism mechanism)
    {
        std::fill_n(parameters.values.begin() + cached::trammelNotes, 48, -1.0f);
        parameters.values[cachedPlaceOf("gravity")] = 9.81f;
        // The coupled pair has a switch of its own. The others are chosen by the enum's number, so
        // the order of the enum and the values of the style setting have to agree.
        if (mechanism == Mechanism::coupled)
            set("coupledMode", 1.0f);
        else
            set("mechanicStyle", (float) mechanism);
    }
    // What sounded, as notes one after another.
    std::vector<int> notes() const
    {
        std::vector<int> all;
        for (const Event& event : events)
            all.push_back(event.note);
        return all;
    }
    double secondsBetween(std::size_t first, std::size_t second) const
    {
        // With too few events this gives 0 rather than reading past the end, and the comparison
        // with a period then fails.
        return second < events.size() ? (double) (events[second].sample - events[first].sample) / 48000.0 : 0.0;
    }
    State& state() { return room->state; }
};
} // namespace

TEST(Mechanics, ThePianoHasTwoOctaves)
{
    // Positions beyond either end give the outermost key: 60 on the left and 83, the last of 24,
    // on the right.
    const struct { float x; int note; } cases[] = { { -9.0f, 60 }, { 0.1f, 72 }, { 9.0f, 83 } };
    for (const auto& [x, note] : cases)
        EXPECT_EQ(pianoNote(x), note);
    // Every key's own position has to lead back to that key, so the two functions stay inverse to
    // each other.
    for (int note = lowestKey; note < lowestKey + keyCount; ++note)
        EXPECT_EQ(pianoNote(pianoPosition(note)), note);
}

TEST(Mechanics, APendulumStrikesItsKeyOncePerPass)
{
    Bench bench(Mechanism::keys);
    bench.set("pendulumCount", 1.0f);      // 0.85 m, let go at 0.87 rad
    bench.run(4.0);
    ASSERT_EQ(bench.notes(), (std::vector { 63, 63, 63, 63 }));
    // A period has two passes over the key, hence events 0 and 2. For a small swing
    // 2π·sqrt(0.85/9.81) is 1.850 s, and 4.9 % more gives 1.941 s.
    EXPECT_NEAR(bench.secondsBetween(0, 2), 1.941, 0.01) << "4.9 % more than a small swing takes";

    bench.gesture(dragPendulum, { -3.15f, -9.0f });
    EXPECT_FLOAT_EQ(std::abs(bench.state().pendulums[0].angle), 1.65f) << "no further, wherever the mouse is";
    bench.events.clear();
    bench.run(1.0);
    EXPECT_TRUE(bench.events.empty()) << "it is held";
    bench.gesture(releaseGesture);
    bench.run(1.0);
    // Let go at 1.65 rad, it comes past its key once within the second; the next pass would need
    // another half period.
    EXPECT_EQ(bench.events.size(), 1u);
}

TEST(Mechanics, ANotePushesThePendulumWhoseKeyIsNearest)
{
    Bench bench(Mechanism::keys);
    // A copy, so that the pendulum that was not meant can be compared after the push. No time runs
    // in between, and any change of rate comes from the key alone.
    const State before = bench.state();
    bench.press(80);                       // the keys lie at 63, 68, 75 and 80
    EXPECT_FLOAT_EQ(bench.state().pendulums[3].rate, 4.5f) << "towards its key";
    EXPECT_EQ(bench.state().pendulums[0].rate, before.pendulums[0].rate);
}

TEST(Mechanics, TheTrammelSoundsAxesAndDetectors)
{
    Bench bench(Mechanism::trammel);
    bench.set("trammelRate", 0.5f);
    // The setting is a mask with one bit per detector. Bit 6 is the one at 6/16 of the turn, which
    // sounds the 63 below.
    bench.set("trammelSensorsA", 1 << 6);
    bench.run(2.0);                        // one turn, from 0.13 on: 1/4, 6/16, 1/2, 3/4, 1, and the single detector at 1/8
    ASSERT_EQ(bench.notes(), (std::vector { 72, 63, 60, 72, 60, 79 }));
    // Events 0 and 2 are the axes at 1/4 and 1/2. A quarter turn at 0.5 turns a second takes 0.5
    // s.
    EXPECT_NEAR(bench.secondsBetween(0, 2), 0.5, 0.004);
    EXPECT_NEAR(bench.events[0].position.y, 1.39f, 0.001f);
}

TEST(Mechanics, ThePenTakesTheShorterWay)
{
    Bench bench(Mechanism::trammel);
    // Note 71 is 11 semitones above 60, hence 11/12 of a turn. Forward that would be 0.787 of a
    // turn, backward it is 0.213.
    bench.press(71);                       // 11/12: from 0.13 back past 1/8 and 0
    // The axis is listed before the detector, although the pen meets 1/8 first on its way back.
    EXPECT_EQ(bench.notes(), (std::vector { 60, 79 }));
    EXPECT_DOUBLE_EQ(bench.state().phase, 11.0 / 12.0);

    bench.events.clear();
    bench.gesture(dragPen, { 3.1f, -0.1f });
    EXPECT_TRUE(bench.events.empty()) << "the mouse takes hold of it";
    // The drag goes from just below the long axis to just above it, so the pen crosses phase 0 and
    // sounds that axis.
    bench.gesture(dragPen, { 3.1f, 0.1f });
    EXPECT_EQ(bench.notes(), (std::vector { 60 }));
    bench.run(2.0);
    EXPECT_EQ(bench.events.size(), 1u) << "it is held";
}

TEST(Mechanics, TheArmSwingsUnderThePen)
{
    Bench bench(Mechanism::trammel);
    bench.set("trammelRate", 0.04f);
    bench.set("trammelArmMode", 2.0f);
    bench.set("trammelArmDamping", 0.0f);
    bench.run(4.0);
    // The pen's own sounds are dropped, so that events 0 and 2 are two passes of the arm and lie
    // one period apart.
    std::erase_if(bench.events, [](const auto& event) { return event.contact != Contact::trammelArm; });
    ASSERT_GE(bench.events.size(), 4u);
    // For an arm of 0.65 m this is 1.617 s.
    EXPECT_NEAR(bench.secondsBetween(0, 2), 2.0 * std::numbers::pi * std::sqrt(0.65 / 9.81), 0.05);
}

TEST(Mechanics, TheHarpSwingsInItsSlowMode)
{
    Bench bench(Mechanism::harp);
    bench.set("harpSecondLength", 0.85f);  // as long as the first: g/L (2 - √2) is the square of the slow mode's rate
    for (const char* string : { "harpStringA", "harpStringB", "harpStringC" })
        bench.set(string, 1.4f);           // out of reach
    bench.set("harpStringD", 0.0f);
    // The second angle is √2 times the first, which is the shape of the slow mode, and nothing
    // moves yet. Other angles would mix in the fast mode and make the crossings uneven.
    bench.state().links = { { { 0.05f }, { 0.05f * std::numbers::sqrt2_v<float> }, { 0.0f } } };
    bench.run(5.0);
    ASSERT_EQ(bench.notes(), (std::vector { 72, 72, 72, 72 }));
    // 9.81/0.85 · (2 - √2) is 6.761, whose root is 2.6001 rad/s. The string at 0 is crossed twice
    // in each period of 2.417 s.
    EXPECT_NEAR(bench.secondsBetween(0, 2), 2.0 * std::numbers::pi / 2.6001, 0.01);
}

TEST(Mechanics, TheHarpComesToRestOnTheSun)
{
    Bench bench(Mechanism::harp);
    bench.set("gravity", 274.0f);
    bench.set("pendulumLength", 0.42f);
    bench.timeScale = 100.0f;
    bench.run(1.2);
    // The many strikes show that the harp did swing. Without this check, one that never moved
    // would pass the silence below.
    EXPECT_GT(bench.events.size(), 100u);
    bench.events.clear();
    bench.run(0.3);
    EXPECT_TRUE(bench.events.empty());
}

TEST(Mechanics, TheSpringHandsTheSwingOver)
{
    Bench bench(Mechanism::coupled);
    EXPECT_FLOAT_EQ(bench.state().pendulums[0].angle, -0.43f) << "one is displaced, or nothing would move";
    // Without damping the energy just moves between the two, and the comparison below measures the
    // handing over alone.
    bench.set("pendulumDamping", 0.0f);
    const auto [together, against] = coupledRates(bench.room->settings);
    // One displaced pendulum is an equal mix of swinging together and against each other. After π
    // over the difference of the two rates the modes have shifted by half a turn, so they cancel
    // on the left and add up on the right.
    bench.run(std::numbers::pi / (against - together));
    const Energies after = energies(bench.room->settings, bench.state());
    EXPECT_LT(after.left, 0.05f * after.right);
    ASSERT_FALSE(bench.events.empty());
    EXPECT_EQ(bench.events.front().note, 60);
    EXPECT_EQ(bench.events.back().note, 67);
}

TEST(Mechanics, GoesOnWhenThePlayerComesBack)
{
    Bench bench(Mechanism::coupled);
    Room& room = *bench.room;
    bench.run(1.0);
    // The pendulum's index is added to the gesture's number, so this one takes hold of pendulum 1.
    bench.gesture(dragPendulum + 1, { 2.5f, 0.0f });
    const float angle = bench.state().pendulums[1].angle;
    room.configure(bench.parameters, { .entered = true, .restored = true });
    EXPECT_EQ(bench.state().heldPendulum, 1) << "a take comes back as it was";
    EXPECT_EQ(bench.state().pendulums[1].angle, angle);

    room.configure(bench.parameters, { .entered = true });
    EXPECT_EQ(bench.state().heldPendulum, -1) << "nobody holds it from another room";
    EXPECT_FLOAT_EQ(bench.state().pendulums[0].angle, -0.43f);

    // Outside the coupled mode, entering does not displace anything: the angle written here has to
    // survive it.
    bench.set("coupledMode", 0.0f);
    bench.state().pendulums[0].angle = 0.2f;
    room.configure(bench.parameters, { .entered = true });
    EXPECT_EQ(bench.state().pendulums[0].angle, 0.2f);
}
} // namespace kelmo::mechanics
