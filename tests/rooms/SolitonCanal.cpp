// The waves against the equation that they solve, and what one hears as they pass.
#include "rooms/SolitonCanal.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::canal
{
// Korteweg and de Vries: the height changes as its slope times itself, and as its third slope.
TEST(SolitonCanal, TheWaterObeysItsEquation)
{
    const Waves cases[] = { { .count = 1 },
                            { .count = 3 },
                            { .heights = { 0.05, 0.27, 0.12 }, .starts = { 4.0, -20.0, -3.0 }, .count = 3 },
                            { .heights = { 0.1, 0.1, 0.2 }, .starts = { 9.0, -9.0, 0.0 }, .count = 3 } };
    for (const Waves& waves : cases)
    {
        const Model model = modelOf(waves);
        const auto height = [&](double x, double t) { return surfaceAt(model, x, t).height; };
        for (double t = 0.0; t < 400.0; t += 20.0)
            for (double x = -30.0; x < 60.0; x += 1.0)
            {
                constexpr double h = 0.02;
                const double change = (height(x, t + h) - height(x, t - h)) / (2.0 * h);
                const double slope = (height(x + h, t) - height(x - h, t)) / (2.0 * h);
                const double third = (height(x + 2.0 * h, t) - 2.0 * height(x + h, t) + 2.0 * height(x - h, t)
                                      - height(x - 2.0 * h, t)) / (2.0 * h * h * h);
                ASSERT_NEAR(change + 1.5 * height(x, t) * slope + third / 6.0, 0.0, 2.0e-5) << x << " " << t;
                ASSERT_NEAR(surfaceAt(model, x, t).slope, slope, 2.0e-5);
            }
    }
}

TEST(SolitonCanal, TheTallerWaveOvertakesAndBothGaugesHearIt)
{
    constexpr struct { int sample; int note; Contact contact; } expected[] = {
        { 33279, 64, Contact::canalProbeA },    { 69439, 52, Contact::canalMerge },
        { 86719, 59, Contact::canalMinimum },   { 103679, 76, Contact::canalSeparate },
        { 113279, 70, Contact::canalReference }, { 137919, 71, Contact::canalProbeB } };
    RoomBench<Room> bench;
    bench.run(5.0);
    ASSERT_EQ(bench.events.size(), std::size(expected));
    for (std::size_t i = 0; i < std::size(expected); ++i)
    {
        EXPECT_EQ(bench.events[i].sample, expected[i].sample) << i;
        EXPECT_EQ(bench.events[i].note, expected[i].note) << i;
        EXPECT_EQ(bench.events[i].contact, expected[i].contact) << i;
    }
    const Room& room = *bench.room;
    EXPECT_FALSE(room.state.isRunning);
    EXPECT_EQ(room.state.time, 410.0);
    for (const std::size_t wave : { 1, 0 })                    // the slower one is on the left now
    {
        const Soliton& soliton = room.model.solitons[wave];
        const Crest crest = crestsAt(room.model, 410.0).list.entries[1 - wave];
        EXPECT_NEAR(crest.position, soliton.start + 410.0 * soliton.speed + soliton.shift, 0.05);
        EXPECT_NEAR(crest.height, soliton.height, 0.001);
    }
}

TEST(SolitonCanal, WaitsRepeatsOrStartsAnewAsThePlayerAsks)
{
    RoomBench<Room> bench;
    bench.gesture(returnToStart);
    bench.run(1.0);
    EXPECT_TRUE(bench.events.empty());

    bench.press(50);
    ASSERT_FALSE(bench.events.empty());
    EXPECT_EQ(bench.events.back().note, 50);
    bench.set("canalClock", 165.0f);
    bench.set("canalLoop", 1.0f);
    bench.run(5.0);                                            // 2.5 s each
    EXPECT_EQ(bench.count(Contact::canalLaunch), 1);
    EXPECT_EQ(bench.count(Contact::canalMerge), 2);

    const auto generation = bench.room->state.generation;
    bench.events.clear();
    for (const float threshold : { 0.02f, 0.2f, 0.02f })
        bench.set("canalThreshold", threshold);
    EXPECT_EQ(bench.room->state.generation, generation) << "gauges are moved without a new start";
    bench.set("canalHeightB", 0.1f);
    EXPECT_EQ(bench.room->state.generation, generation + 1);
    EXPECT_TRUE(bench.events.empty());
}

// A start takes half a sample's time: one for each sample of an automated height would halt the sound.
TEST(SolitonCanal, AHostsCurveStartsTheWavesOncePerPicture)
{
    RoomBench<Room> bench;
    int starts = 0;
    for (int sample = 0; sample <= 100; ++sample)
    {
        bench.parameters.values[cachedPlaceOf("canalHeightA")] = 0.1f + 0.001f * (float) sample;
        starts += bench.room->configure(bench.parameters, { .pictureDue = sample % 50 == 0 }) ? 1 : 0;
    }
    EXPECT_EQ(starts, 3);
    EXPECT_FLOAT_EQ((float) bench.room->settings.waves.heights[0], 0.2f);
}
} // namespace kelmo::canal
