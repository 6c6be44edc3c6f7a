// The barrier against the closed formula for a single one, and two barriers where they let everything through.
#include "rooms/Tunneling.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::tunneling
{
TEST(Tunneling, letsThroughWhatTheFormulaSays)
{
    // Two energies below the barrier, one above it, one exactly level with it, and one with no
    // barrier at all.
    constexpr struct { float energy, height, mass; } cases[] = {
        { 0.24f, 0.35f, 0.067f }, { 0.24f, 1.5f, 1.0f }, { 0.9f, 0.35f, 0.067f }, { 0.35f, 0.35f, 0.067f },
        { 2.0f, 0.0f, 1.0f } };
    for (const auto& [energy, height, mass] : cases)
    {
        const Settings settings { .energy = energy, .height = height, .mass = mass };
        const Solution solution = solve(settings, energy);
        // The complex root serves both sides of the barrier's height. Below it the root is
        // imaginary, and the sine further down turns into a hyperbolic sine without a case of its
        // own.
        const std::complex<double> inside = std::sqrt(std::complex<double>(26.2468424 * mass * (energy - height)));
        // Level with the barrier the root is 0 and the quotient would be 0 / 0. Its limit, sin(0.6
        // x) / x for small x, is 0.6.
        const std::complex<double> bent = std::abs(inside) > 0.0 ? std::sin(inside * 0.6) / inside : 0.6;
        const double k = solution.waveNumber, ratio = 26.2468424 * mass * height / (2.0 * k);
        EXPECT_NEAR(solution.transmitted(), 1.0 / (1.0 + std::norm(ratio * bent)), 1.0e-6) << energy << " " << height;
        EXPECT_NEAR(solution.transmitted() + solution.reflected(), 1.0, 1.0e-12);
    }
}

TEST(Tunneling, itsWaveHasNoStepAnywhere)
{
    const Solution solution = solve({ .isDouble = true }, 0.24);
    // Over a distance of 2.0e-9 a smooth wave of moderate slope changes by far less than the
    // limit, so only a real jump at an edge can exceed it.
    for (const Region& region : solution)
        for (const double edge : { region.left, region.right })
            EXPECT_LT(std::abs(waveAt(solution, edge + 1.0e-9) - waveAt(solution, edge - 1.0e-9)), 1.0e-7) << edge;
}

TEST(Tunneling, twoBarriersInTuneLetEverythingThrough)
{
    Settings settings { .height = 0.8f, .gap = 2.3f, .mass = 0.3f, .isDouble = true };
    EXPECT_LT(solve(settings, settings.energy).transmitted(), 0.03);
    const auto gap = resonanceGap(settings);
    // The optional is tested before it is read, and the assertion ends the test if it is empty.
    ASSERT_TRUE(gap && *gap >= 0.15 && *gap <= 4.8);
    settings.gap = (float) *gap;
    EXPECT_GT(solve(settings, settings.energy).transmitted(), 0.9999);
    // Asked again from the gap it has just found, the search has to stay there and not move on to
    // another resonance.
    EXPECT_NEAR(*resonanceGap(settings), *gap, 1.0e-6) << "the nearest is where it stands";

    settings.mass = 1.2f;
    settings.width = 1.4f;
    EXPECT_FALSE(resonanceGap(settings)) << "a wall";
}

TEST(Tunneling, particlesPassAsOftenAsTheyShould)
{
    for (const float energy : { 0.1f, 0.24f, 0.6f })
    {
        RoomBench<Room> bench;
        bench.timeScale = 100.0f;
        bench.set("tunnelEnergy", energy);
        bench.set("tunnelFlux", 12.0f);
        bench.set("tunnelBeam", 1.0f);
        bench.run(5.0);
        const double share = solve(bench.room->settings, energy).transmitted();
        const int passed = bench.count(Contact::tunnelPass) + bench.count(Contact::tunnelOver);
        // The passages are drawn by chance. For 6000 independent draws the standard deviation is
        // at most 0.0065, so 0.02 leaves about three of them.
        EXPECT_NEAR((double) passed / bench.count(Contact::tunnelSource), share, 0.02) << energy;
        EXPECT_EQ(bench.count(energy < 0.35f ? Contact::tunnelOver : Contact::tunnelPass), 0);
        // 12 a second for 5 s at 100 times the pace makes 6000.
        EXPECT_NEAR(bench.count(Contact::tunnelSource), 6000, 1) << "none is refused";
    }
}

TEST(Tunneling, aParticleKeepsTheBarrierItWasSentAgainst)
{
    RoomBench<Room> bench;
    // Without height each energy lies above the barrier, so the arrival has to be tunnelOver,
    // although a barrier of 2 and another mass are set while the particle is on its way.
    bench.set("tunnelHeight", 0.0f);
    bench.press(60, 0.5f);
    bench.set("tunnelHeight", 2.0f);
    bench.set("tunnelMass", 1.2f);
    bench.run(0.42);
    ASSERT_EQ(bench.events.size(), 2u);
    EXPECT_EQ(bench.events[1].contact, Contact::tunnelOver);
    EXPECT_NEAR((double) bench.events[1].sample / 48000.0, 0.41, 0.003);
}
} // namespace kelmo::tunneling
