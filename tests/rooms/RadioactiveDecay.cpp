// The first decays of a seed to the sample, and the sum of very many against the laws that they obey.
#include "rooms/RadioactiveDecay.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::decay
{
TEST(RadioactiveDecay, repeatsTheDecaysOfItsSeed)
{
    // Notes and sample positions at 48 kHz. They depend on the seed and on the order in which
    // random numbers are drawn, so one additional draw would shift them.
    constexpr struct { int note, sample; } expected[] = { { 60, 933 },   { 60, 3600 },  { 60, 5466 },  { 67, 5866 },
                                                          { 60, 11066 }, { 60, 13466 }, { 67, 14266 }, { 60, 14933 },
                                                          { 60, 23866 }, { 67, 39066 } };
    RoomBench<Room> bench;
    bench.run(0.85);
    // Relies on the order of the enumeration: the decays stand before decayGamma, and everything
    // from there on is dropped.
    std::erase_if(bench.events, [](const auto& event) { return event.contact >= Contact::decayGamma; });
    // More decays may follow the listed ones, but fewer would make the loop read past the end.
    ASSERT_GE(bench.events.size(), std::size(expected));
    for (std::size_t i = 0; i < std::size(expected); ++i)
    {
        EXPECT_EQ(bench.events[i].note, expected[i].note) << i;
        EXPECT_NEAR((double) bench.events[i].sample, expected[i].sample, 1.0) << i;
    }
}

// Half of the parents are left after a half-life; what the detector counts follows its solid angle and the shield.
TEST(RadioactiveDecay, manySamplesObeyTheLaws)
{
    constexpr struct { int chain; float stretch; Material material; float thickness; } cases[] = {
        { 0, 0.0f, Material::none, 0.0f }, { 1, 0.0f, Material::lead, 5.0f }, { 2, 0.0f, Material::aluminium, 50.0f },
        { 2, 1.0f, Material::none, 0.0f } };
    for (const auto& c : cases)
    {
        RoomBench<Room> bench;
        bench.set("decayChain", (float) c.chain);
        bench.set("decayStretch", c.stretch);
        bench.set("decayMaterial", (float) c.material);
        bench.set("decayThickness", c.thickness);
        bench.set("decayHalfLife", 3.0f);
        // Without a dead time no detected gamma is lost, so counts / gammas can be compared
        // directly with the model's detection.
        bench.set("decayDeadTime", 0.0f);
        bench.set("decaySample", 384.0f);
        Population<double> sum, expected;
        double gammas = 0.0, counts = 0.0;
        constexpr int runs = 40;
        for (int seed = 1; seed <= runs; ++seed)
        {
            // The seed has to be set before reset(), which starts the sample anew for each run in
            // the same room.
            bench.set("decaySeed", (float) seed);
            bench.room->reset();
            Impacts impacts;
            // 1080 steps for a half-life of 3 s are 360 steps a second.
            for (int step = 0; step < 1080; ++step)                    // a half-life
                bench.room->step(bench.root, impacts);
            const State& state = bench.room->state;
            // Only parents and daughters are summed, as the products are not compared below.
            sum = { sum.parents + state.nuclei.parents, sum.daughters + state.nuclei.daughters, 0.0 };
            // Overwritten, not summed: the expectation of the last run stands for all of them.
            expected = state.expected;
            gammas += (double) state.gammas;
            counts += (double) state.counts;
            // Nuclei change their kind but are never lost, in any run.
            EXPECT_EQ(state.nuclei.total(), 384);
        }
        const Model& model = bench.room->model;
        EXPECT_NEAR(expected.parents, 192.0, 0.01);
        // One run scatters by sqrt(384 * 0.5 * 0.5) = 9.8 nuclei, the mean of 40 runs by 1.55, and
        // three times that is 4.65.
        EXPECT_NEAR(sum.parents / runs, expected.parents, 5.0) << c.chain;             // three deviations
        EXPECT_NEAR(sum.daughters / runs, expected.daughters, 5.0) << c.chain;
        // The tolerance shrinks with the root of the number of gammas, because this is a share of
        // random events.
        EXPECT_NEAR(counts / gammas, model.detection, 3.0 * std::sqrt(model.detection / gammas)) << c.chain;
    }
}

TEST(RadioactiveDecay, theDetectorRecoversOrStaysBusy)
{
    RoomBench<Room> bench;
    bench.set("decayDistance", 0.8f);
    bench.set("decayAperture", 10.0f);
    bench.set("decayEfficiency", 1.0f);
    bench.set("decayDeadTime", 280.0f);
    bench.set("decayHalfLife", 3.0f);
    bench.set("decaySample", 384.0f);
    bench.set("decayChain", 2.0f);
    // Each call starts afresh with the given kind of counter and leaves its final state in the
    // room.
    const auto counts = [&](Counter counter)
    {
        bench.set("decayCounter", (float) counter);
        bench.room->reset();
        bench.run(3.0);
        return bench.room->state.counts;
    };
    // 3000 / 280 = 10.7 would allow an eleventh count only if gammas came without any wait.
    EXPECT_EQ(counts(Counter::nonExtending), 10);              // one in each 280 ms and the wait for the next gamma
    // Here a gamma that arrives during the dead time prolongs it, so in a dense stream the
    // detector hardly recovers.
    EXPECT_LE(counts(Counter::extending), 2);
    // Reads what the extending counter, the last one to run, has left behind.
    EXPECT_GT(bench.room->state.deadLosses, 50);
}

TEST(RadioactiveDecay, takesNoMoreThanItHolds)
{
    RoomBench<Room> bench;
    bench.set("decayAddition", 96.0f);
    for (int i = 0; i < 4; ++i)
        bench.press(60);
    EXPECT_EQ(bench.room->state.nuclei.total(), capacity);
    // The fourth key finds the sample full and must not report a load.
    EXPECT_EQ(bench.count(Contact::decayLoad), 3);
    bench.run(2.0);
    bench.press(48);
    // This key takes the products out. The total falls below the capacity, so they have left the
    // sample and were not turned back into parents.
    EXPECT_EQ(bench.room->state.nuclei.products, 0);
    EXPECT_LT(bench.room->state.nuclei.total(), capacity);
}
} // namespace kelmo::decay
