// Ripples against the growth that theory gives, and what one hears until the jet breaks.
#include "rooms/CapillaryJet.h"
#include "tests/support/RoomBench.h"

#include <cmath>
#include <numbers>
#include <numeric>

namespace kelmo::jet
{
double momentumOf(const Room& room)
{
    // The start value 0.0 makes the sum a double; a plain 0 would cut every step to an integer.
    return std::accumulate(room.state.profile.momentum.begin(), room.state.profile.momentum.end(), 0.0);
}

// A ripple at rest is half a growing and half a dying one.
TEST(CapillaryJet, ripplesGrowAsTheoryGives)
{
    constexpr struct { float mode, length, viscosity; } cases[] = { { 0, 28, 1 }, { 2, 28, 1 }, { 3, 28, 1 }, { 2, 20, 1 },
                                                                    { 2, 28, 60 }, { 1, 45, 180 } };
    for (const auto& [mode, length, viscosity] : cases)
    {
        RoomBench<Room> bench;
        bench.set("jetMode", mode);
        bench.set("jetLength", length);
        bench.set("jetViscosity", viscosity);
        // The ripple must stay small against the radius, because the theory used here is linear.
        bench.set("jetAmplitude", 0.003f);
        const Room& room = *bench.room;
        const double k = 2.0 * std::numbers::pi / wavelength(room.settings.start, (int) mode);
        const double growth = viscousGrowth(k, room.model.ohnesorge);
        // Both rates solve one quadratic whose roots add up to -3 Oh k², so the growing root gives
        // the dying one.
        const double decay = -growth - 3.0 * room.model.ohnesorge * k * k;     // the other solution
        bench.run(1.0);
        const double time = room.state.time;
        // At time 0 this is 0.003 with zero slope, a ripple at rest. Without viscosity decay
        // equals -growth, and each half starts at 0.0015.
        const double expected =
            0.003 * (growth * std::exp(decay * time) - decay * std::exp(growth * time)) / (growth - decay);
        EXPECT_NEAR(room.picture().waveAmplitude / expected, 1.0, 0.03) << mode << " " << length << " " << viscosity;
        // The liquid is kept: necks and bulges only shift it along the jet.
        EXPECT_NEAR(room.picture().meanArea, 1.0, 1.0e-5);
    }
    EXPECT_NEAR(inviscidGrowthSquared(0.697), 0.3433 * 0.3433, 0.0001);        // Rayleigh's fastest
    // At k = 1 the wave is as long as the jet's circumference; only longer ones grow.
    EXPECT_NEAR(inviscidGrowthSquared(1.0), 0.0, 1.0e-12);
}

TEST(CapillaryJet, aNeckThinsUntilItBreaks)
{
    RoomBench<Room> bench;
    bench.press(62);
    bench.run(10.0);
    // Stops the test here if events are lacking, since front() and back() need a list that is not
    // empty.
    ASSERT_GE(bench.events.size(), 4u);
    EXPECT_EQ(bench.events.front().contact, Contact::jetSeed);
    EXPECT_EQ(bench.count(Contact::jetNeck), 1);
    EXPECT_EQ(bench.count(Contact::jetBulge), 1);
    EXPECT_EQ(bench.events.back().contact, Contact::jetLimit);
    EXPECT_EQ(bench.room->state.status, Status::pinched);

    bench.events.clear();
    bench.press(40);
    EXPECT_TRUE(bench.events.empty()) << "a broken jet takes no push";
    // Unlike key 40, this key is taken by a broken jet and sets it flowing again.
    bench.press(71);                                   // 8 waves: too short to grow
    bench.run(10.0);
    EXPECT_EQ(bench.room->state.status, Status::flowing);
}

TEST(CapillaryJet, aStillJetStaysStillUntilItIsPushed)
{
    RoomBench<Room> bench;
    bench.gesture(seedNothing);
    bench.run(2.0);
    EXPECT_TRUE(bench.events.empty());
    // Exactly 1, so rounding alone must not start a ripple.
    EXPECT_EQ(bench.room->picture().reading.bulge, 1.0);
    bench.gesture(pushForward, { 0.3f, 0.0f });
    ASSERT_FALSE(bench.events.empty());
    EXPECT_EQ(bench.events.back().note, 67);
    bench.run(1.0);
    EXPECT_GT(bench.room->picture().reading.bulge, 1.01);
    // A push sets liquid moving both ways in equal measure, so the sum stays zero, also after a
    // second of flow.
    EXPECT_NEAR(momentumOf(*bench.room), 0.0, 1.0e-9);

    // No run comes between the presses, so the pushes pile up without time to spread.
    for (int key = 0; key < 200; ++key)                // no crowd of keys makes a jet that cannot be kept
        bench.press(40);
    Archive kept;
    bench.room->archive(kept);
    EXPECT_TRUE(kept.ok);
}
} // namespace kelmo::jet
