// The bench against what the textbook gives for ideal elements.
#include "rooms/Polarization.h"
#include "tests/support/RoomBench.h"

namespace kelmo::polarization
{
TEST(Polarization, TheReadingFollowsTheLight)
{
    // Behind each polarizer the share is the squared cosine of the angle between light and axis.
    // With 45 degrees twice, 0.5 * 0.5 = 0.25 gets through where crossed polarizers alone give 0.
    // The half-wave plate at 30 degrees turns the light to 60, which is where its analyzer stands.
    constexpr struct
    {
        const char* name;
        Source source;
        Element middle;
        float middleAngle, analyzer;
        double light;              // share of the source's
        int note;                  // -1: silence
    } cases[] = {
        { "a third polarizer lets light through two crossed ones", Source::linear, Element::polarizer, 45, 90, 0.25, 66 },
        { "crossed", Source::linear, Element::none, 0, 90, 0.0, -1 },
        { "all in line", Source::linear, Element::none, 0, 0, 1.0, 76 },
        { "half of unpolarized light", Source::unpolarized, Element::none, 0, 0, 0.5, 70 },
        { "half of circular light", Source::circular, Element::none, 0, 0, 0.5, 70 },
        { "circular behind the quarter-wave plate", Source::linear, Element::quarterWave, 45, 20, 0.5, 70 },
        { "the half-wave plate turns the light by twice its angle", Source::linear, Element::halfWave, 30, 60, 1.0, 76 },
    };
    for (const auto& c : cases)
    {
        RoomBench<Room> bench;
        bench.set("polarSource", (float) c.source);
        bench.set("polarMiddle", (float) c.middle);
        bench.set("polarMiddleAngle", c.middleAngle);
        bench.set("polarAnalyzer", c.analyzer);
        // The meter reads per cent, so the share is multiplied by 100.
        EXPECT_NEAR(bench.room->measure().value, 100.0 * c.light, 1.0e-9) << c.name;
        bench.press(60, 0.5f);
        // This has to be an ASSERT, as events[0] is read below. A dark bench must give no event at
        // all, not a faint one.
        ASSERT_EQ(bench.events.size(), c.note < 0 ? 0u : 1u) << c.name;
        if (c.note < 0)
            continue;
        EXPECT_EQ(bench.events[0].note, c.note) << c.name;
        // The energy follows the amplitude, the root of the share, and is scaled by the key's 0.5:
        // a share of 0.25 gives 0.5 * (3 + 1.5) = 2.25, full light 3.75.
        EXPECT_NEAR(bench.events[0].energy, 0.5 * (6.0 * std::sqrt(c.light) + 1.5), 1.0e-5) << c.name;
    }
}

TEST(Polarization, TheMotorPassesBrightAndDarkByTurns)
{
    RoomBench<Room> bench;         // the light stands at 45 degrees, the analyzer starts at 90
    bench.set("polarScan", 1.0f);
    bench.run(5.0);                // three half turns
    // Brightness repeats with every half turn, so each one passes a single minimum and a single
    // maximum.
    ASSERT_EQ(bench.events.size(), 6u);
    for (std::size_t i = 0; i < bench.events.size(); ++i)
    {
        EXPECT_EQ(bench.events[i].contact, i % 2 == 0 ? Contact::polarMinimum : Contact::polarMaximum);
        // The motor makes 0.6 half turns a second. From 90 degrees the first dark angle, 135, is a
        // quarter of a half turn away: 0.25 / 0.6 = 0.417 s. Each further event comes half of a
        // half turn later.
        EXPECT_NEAR((double) bench.events[i].sample / 48000.0, (0.25 + 0.5 * (double) i) / 0.6, 0.004);
    }
    bench.set("polarScan", 0.0f);
    // With the motor off, the analyzer is again at the 90 degrees where it began.
    EXPECT_EQ(analyzerAngle(bench.room->state, bench.room->settings), 90.0);

    bench.events.clear();
    bench.set("polarMiddle", (float) Element::quarterWave);    // circular light is as bright at every angle
    bench.set("polarScan", 1.0f);
    bench.run(2.0);
    EXPECT_TRUE(bench.events.empty());
}
} // namespace kelmo::polarization
