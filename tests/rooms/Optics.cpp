// Light in shapes whose reflections and refractions one can work out by hand.
#include "rooms/Optics.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::optics
{
namespace
{
struct Experiment
{
    explicit Experiment(const Settings& settings) { trace(settings, *light, *cues); }

    // The ray's pieces, in the order in which it runs through them.
    const Segment& segment(int i) const { return light->segments.entries[i]; }
    Vec direction(int i) const { return unit(segment(i).to - segment(i).from); }

    std::unique_ptr<Trace> light = std::make_unique<Trace>();
    std::unique_ptr<Cues> cues = std::make_unique<Cues>();
};
} // namespace

TEST(Optics, AMirrorGathersTheLightInItsFocus)
{
    constexpr struct { Shape shape; float path; } cases[] = {
        { Shape::ellipse, 8.0f },                                          // from focus to focus: the long axis
        { Shape::parabola, (2.25f + 2.35f) + 1.55f },                      // from a straight wavefront to the focus
    };
    for (const auto& [shape, path] : cases)
    {
        const Experiment e({ .shape = shape, .rays = 32 });
        EXPECT_EQ(e.light->arrivals.count, 32);
        EXPECT_NEAR(e.light->arrivals.entries[0], path / 15.0f, 1.0e-4f);
        EXPECT_LT(e.light->spread(), 2.0e-4f);
        EXPECT_NEAR(e.light->power, 0.9f, 1.0e-5f) << "one reflection on the way";
    }
}

TEST(Optics, ARightAngleSendsTheLightBack)
{
    const Experiment e({ .shape = Shape::corner, .source = { 1.0f, -1.0f }, .angle = 12.0f, .rays = 1, .focus = false });
    ASSERT_EQ(e.light->segments.count, 3);
    EXPECT_NEAR(dot(e.direction(0), e.direction(2)), -1.0f, 1.0e-5f);
}

TEST(Optics, GlassBendsSlowsAndMirrorsTheLight)
{
    // Two rays to the flat bottom of the bowl, at (0, 1.03).
    Settings settings { .shape = Shape::glass, .source = { 0.0f, 0.0f }, .loss = 0.0f, .rays = 1, .focus = false,
                        .parallel = true };
    const Experiment straight(settings);
    EXPECT_NEAR(straight.segment(1).intensity, 0.96f, 1.0e-5f) << "4 % is mirrored";
    EXPECT_NEAR(straight.segment(1).end - straight.segment(1).start, 1.5f * (2.77f - 1.03f) / 15.0f, 1.0e-4f);

    settings.source = { -0.1f, 1.03f - 0.1f * std::sqrt(3.0f) };
    settings.angle = -30.0f;
    EXPECT_NEAR(Experiment(settings).direction(1).x, 0.5f / 1.5f, 1.0e-4f);

    settings.index = 1.0f;
    const Experiment air(settings);
    EXPECT_NEAR(air.direction(1).x, 0.5f, 1.0e-4f);
    for (const Cue& cue : *air.cues)
        EXPECT_NE(cue.contact, Contact::optReflect);
}

TEST(Optics, ASourceOutsideTheMirrorComesIn)
{
    const Experiment e({ .source = { 4.7f, 0.0f }, .focus = false });
    EXPECT_NEAR(e.light->source.x, 0.98f * 4.0f, 0.001f);
    EXPECT_GT(e.light->segments.count, 16);
}

TEST(Optics, PlaysTheFlashAgainAndAgain)
{
    RoomBench<Room> bench;                         // 16 rays in an ellipse
    bench.run(1.0);
    ASSERT_EQ(bench.count(Contact::optArrival), 1) << "they come together";
    const auto arrival = std::find_if(bench.events.begin(), bench.events.end(),
                                      [](const auto& event) { return event.contact == Contact::optArrival; });
    EXPECT_NEAR((double) arrival->sample / bench.sampleRate, 8.0 / 15.0 + 0.001, 2.0e-4);
    EXPECT_EQ(arrival->energy, 12.0f);

    bench.run(bench.room->light.duration + 0.62);  // the next flash, as far as that
    EXPECT_EQ(bench.count(Contact::optArrival), 2);

    bench.set("optLoop", 0.0f);
    bench.run(10.0);
    bench.events.clear();
    bench.run(10.0);
    EXPECT_TRUE(bench.events.empty());
    bench.timeScale = 0.5f;
    bench.press(60);
    bench.run(1.0);
    EXPECT_EQ(bench.count(Contact::optArrival), 0) << "at half the pace it is still on its way";
    bench.run(0.1);
    EXPECT_EQ(bench.count(Contact::optArrival), 1);
}

// A take brings back only the clock. Without its light, the flash would seem to be over.
TEST(Optics, ARestoredClockFindsItsLight)
{
    const auto room = std::make_unique<Room>();
    room->clock = 1.0;
    const RoomBench<Room> bench;
    room->configure(bench.parameters, { .restored = true });
    const auto impacts = std::make_unique<Impacts>();
    room->advance(bench.tick(), *impacts);
    EXPECT_GT(room->clock, 1.0);
}
} // namespace kelmo::optics
