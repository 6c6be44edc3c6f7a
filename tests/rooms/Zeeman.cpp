// The lines of cadmium and sodium in a field, and the scan that plays them.
#include "rooms/Zeeman.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::zeeman
{
TEST(Zeeman, splitsEachLineAsTheTextbooksSay)
{
    EXPECT_NEAR(landeFactor(lines[3].upper), 4.0 / 3.0, 0.001);
    // The wider tolerance leaves room for the electron's own factor, which is about 2.0023 and not
    // exactly 2.
    EXPECT_NEAR(landeFactor(lines[3].lower), 2.0, 0.003);

    // Each pair is a shift in units of the normal splitting and a polarization, in the order of
    // rising frequency. For D2, the upper level at m = 1/2 gives 4/3 * 1/2 = 2/3 and the lower at
    // -1/2 gives -1; the difference is 5/3.
    struct { const char* name; Source source; std::vector<std::pair<double, int>> expected; } cases[] = {
        { "cadmium red, the normal triplet", { .line = 0 }, { { -1.0, -1 }, { 0.0, 0 }, { 1.0, 1 } } },
        { "sodium D1", { .line = 2 }, { { -4.0 / 3.0, -1 }, { -2.0 / 3.0, 0 }, { 2.0 / 3.0, 0 }, { 4.0 / 3.0, 1 } } },
        { "sodium D2", { .line = 3 },
          { { -5.0 / 3.0, -1 }, { -1.0, -1 }, { -1.0 / 3.0, 0 }, { 1.0 / 3.0, 0 }, { 1.0, 1 }, { 5.0 / 3.0, 1 } } },
        { "cadmium green, seen along the field", { .observer = 0.0f, .line = 1 },
          { { -2.0, -1 }, { -1.5, -1 }, { -1.0, -1 }, { 1.0, 1 }, { 1.5, 1 }, { 2.0, 1 } } },
        { "one polarization", { .line = 3, .filter = 3 }, { { 1.0, 1 }, { 5.0 / 3.0, 1 } } },
        { "no field", { .field = 0.0f, .line = 3 }, { { 0.0, -1 }, { 0.0, 0 }, { 0.0, 1 } } },
    };
    for (const auto& [name, source, expected] : cases)
    {
        const Spectrum spectrum = spectrumOf(source);
        // A wrong count ends the test before the loop can compare components that do not belong
        // together.
        ASSERT_EQ(spectrum.componentCount, (int) expected.size()) << name;
        for (std::size_t i = 0; i < expected.size(); ++i)
        {
            EXPECT_NEAR(spectrum.components[i].frequency, expected[i].first * splitting * source.field, 0.02) << name;
            EXPECT_EQ(spectrum.components[i].polarization, expected[i].second) << name;
        }
    }
    // Binding a reference to a member of the temporary keeps the whole spectrum alive until the
    // end of the test.
    const auto& sodium = spectrumOf({ .line = 3 }).components;
    // The two outer components on one side come from different sublevels, and the inner one is
    // three times as strong. The middle pair mirrors itself and is equal.
    EXPECT_NEAR(sodium[1].strength / sodium[0].strength, 3.0, 1.0e-9);
    EXPECT_NEAR(sodium[2].strength, sodium[3].strength, 1.0e-9);
}

// As the plug-in sends them: the scan takes 1.8 s.
TEST(Zeeman, aKeyPlaysTheTriplet)
{
    constexpr struct { std::int64_t sample; int note, velocity; Contact contact; } expected[] = {
        { 33466, 61, 64, Contact::zeemanMinus },
        { 43733, 64, 68, Contact::zeemanPi },
        { 53866, 67, 64, Contact::zeemanPlus } };
    RoomBench<Room> bench;
    bench.press(60);
    // Long enough for more than two scans of 1.8 s, so three events also show that a key starts
    // just one.
    bench.run(4.0);
    ASSERT_EQ(bench.events.size(), std::size(expected));
    for (std::size_t i = 0; i < std::size(expected); ++i)
    {
        const auto& event = bench.events[i];
        EXPECT_NEAR((double) event.sample, (double) expected[i].sample, 1.0);
        EXPECT_EQ(event.note, expected[i].note);
        EXPECT_EQ(event.contact, expected[i].contact);
        // The upper limit of the velocity can be left out here, as these values stay far below
        // 127.
        EXPECT_EQ(std::lround(113.0f * 0.23f * std::sqrt(event.energy) + 14.0f), expected[i].velocity);
    }
}

TEST(Zeeman, scansRepeatBlendAndReachTheEdge)
{
    RoomBench<Room> bench;
    bench.set("zeemanAutomatic", 1.0f);
    bench.set("zeemanSweep", 2.0f);
    // Without a field the components share one frequency, so a scan meets them together and sounds
    // one blend. The equal total below shows that none of them sounds beside it.
    bench.set("zeemanField", 0.0f);
    bench.run(2.1);
    EXPECT_EQ(bench.count(Contact::zeemanBlend), 4);
    EXPECT_EQ(bench.events.size(), 4u);

    bench.events.clear();
    bench.press(48);
    bench.set("zeemanProbe", 17.0f);       // it is dark there
    // Both presses come without running the bench in between, so a probe sounds at once. The one
    // event is from the first press; the second finds no light.
    bench.press(48);
    ASSERT_EQ(bench.events.size(), 1u);
    EXPECT_EQ(bench.events[0].contact, Contact::zeemanProbe);
    EXPECT_EQ(bench.events[0].note, 64);

    // A peak right at the scan's first frequency belongs to it.
    Room& room = *bench.room;
    // Span and peak are written past the parameters to put the peak exactly on -4, where a scan
    // over a span of 4 begins. A comparison that leaves out its lower end would lose it.
    room.settings.span = 4.0f;
    room.spectrum.peakCount = 1;
    room.spectrum.peaks[0].frequency = -4.0;
    bench.gesture(mainGesture);
    // Whatever the gesture itself has sounded is dropped, so the count holds only what the scan
    // meets.
    bench.events.clear();
    bench.run(0.3);
    EXPECT_EQ(bench.events.size(), 1u);
}
} // namespace kelmo::zeeman
