// How much light a crystal converts, and what a pulse sounds on its way.
#include "rooms/NonlinearCrystal.h"
#include "tests/support/RoomBench.h"

#include <cmath>
#include <complex>

namespace kelmo::shg
{
namespace
{
using Bench = RoomBench<Room>;
// Checks the closed formulas for the converted light against a numerical integration and against
// known limits, then follows pulses through the crystal by the events they cause. Each expected
// cue holds a contact, a note and a time, and is compared with the bench's event at the same
// index. The formulas are tested without a room, from a transfer made out of settings; the pulses
// need a bench and running time.
struct Cue
{
    Contact contact;
    int note;
    double seconds;
};

// The two waves themselves, in small steps along the crystal.
double integratedPower(const Transfer& transfer, double depth)
{
    constexpr int steps = 100000;
    // The coupling and the depth are both contained in the step, so the waves below need no
    // further factors.
    const double step = transfer.coupling * depth / steps;
    std::complex<double> laser = 1.0, doubled = 0.0;
    for (int i = 0; i < steps; ++i)
    {
        // The phase is taken in the middle of each step, which keeps the error of the slip smaller
        // than at either end.
        const auto slip = std::polar(1.0, transfer.mismatch * depth * (i + 0.5) / steps);
        doubled += step * laser * laser * slip;
        // What the doubled wave gains, the laser loses, with the slip undone by its conjugate. The
        // sum of both powers therefore stays close to 1.
        laser -= step * std::conj(laser) * doubled * std::conj(slip);
    }
    // Just the ordinary share of the laser takes part, so the yield is scaled by it.
    return transfer.ordinary * std::norm(doubled);
}
} // namespace

TEST(NonlinearCrystal, convertsTheLaser)
{
    const Transfer usual = transferOf({});
    EXPECT_NEAR(usual.mismatch, 0.0380, 0.0001);           // per mm
    EXPECT_NEAR(usual.coupling, 0.1947, 0.0001);
    EXPECT_NEAR(usual.peak, 11.31, 0.01);                  // mm
    EXPECT_NEAR(harmonicPower(usual, usual.peak), usual.highest, 1.0e-12);
    const Transfer strong = transferOf({ .polarization = 20.0f, .irradiance = 0.7f });
    // Depths before and beyond the usual peak at 11.31 mm are included, so the stretch in which
    // light turns back is compared too.
    for (const Transfer& transfer : { usual, strong })
        for (const double depth : { 3.85, 7.0, 15.0 })
            EXPECT_NEAR(harmonicPower(transfer, depth), integratedPower(transfer, depth), 0.0005) << depth;

    // In step the laser gives all its light; far out of step it hardly notices.
    EXPECT_NEAR(phaseMatchAngle(1064.0), 22.782, 0.001);
    const Transfer inStep = transferOf({ .angle = (float) phaseMatchAngle(1064.0) });
    const Transfer outOfStep = transferOf({ .angle = 30.0f });
    for (const double depth : { 0.5, 2.0, 7.0, 14.9 })
    {
        // With no mismatch the two waves follow tanh and sech, so the yield grows towards 1 and
        // does not turn back.
        EXPECT_NEAR(harmonicPower(inStep, depth), std::pow(std::tanh(inStep.coupling * depth), 2.0), 1.0e-5) << depth;
        EXPECT_NEAR(harmonicPower(outOfStep, depth), weakPower(outOfStep, depth), 0.005 * outOfStep.highest) << depth;
    }
    // Without light the coupling vanishes too, and the result has to be a plain 0 rather than an
    // undefined quotient.
    EXPECT_EQ(harmonicPower(transferOf({ .irradiance = 0.0f }), 7.0), 0.0);
}

TEST(NonlinearCrystal, aPulseSoundsWhereItIsSeen)
{
    const struct
    {
        const char* name;
        float length, irradiance;
        int key;
        std::vector<Cue> cues;
    } cases[] = {
        { "both colours come out", 7.0f, 0.16f, 60,
          { { Contact::crystalPulse, 60, 0.0 }, { Contact::crystalProbe, 67, 0.55 * 0.64 },
            { Contact::crystalFundamental, 60, 0.64 }, { Contact::crystalHarmonic, 72, 0.64 } } },
        { "the new colour turns back halfway", 15.0f, 0.7f, 3,
          { { Contact::crystalPulse, 3, 0.0 }, { Contact::crystalBackConversion, 0, 0.421 * 0.64 },
            { Contact::crystalProbe, 10, 0.55 * 0.64 }, { Contact::crystalFundamental, 3, 0.64 },
            { Contact::crystalHarmonic, 15, 0.64 } } },
        { "no laser, no pulse", 7.0f, 0.0f, 60, {} },
    };
    for (const auto& c : cases)
    {
        // A new bench for every case, so no pulse or setting is carried over from the last.
        Bench bench;
        bench.set("crystalLength", c.length);
        bench.set("crystalIrradiance", c.irradiance);
        bench.press(c.key);
        bench.run(1.0);
        // The count is asserted first, because the loop reads the events by index. It also covers
        // the case in which nothing may sound.
        ASSERT_EQ(bench.events.size(), c.cues.size()) << c.name;
        for (std::size_t i = 0; i < c.cues.size(); ++i)
        {
            EXPECT_EQ(bench.events[i].contact, c.cues[i].contact) << c.name << " " << i;
            EXPECT_EQ(bench.events[i].note, c.cues[i].note) << c.name << " " << i;
            EXPECT_NEAR((double) bench.events[i].sample / Bench::sampleRate, c.cues[i].seconds, 0.004) << c.name << " " << i;
        }
    }
}

TEST(NonlinearCrystal, aPulseKeepsWhatItWasLaunchedWith)
{
    Bench bench;
    bench.gesture(mainGesture);
    // Both settings change while the pulse is on its way. The position and energy below still have
    // to follow from the values at launch.
    for (const char* id : { "crystalIrradiance", "crystalPosition" })
        bench.set(id, 0.03f);
    bench.run(1.0);
    ASSERT_EQ(bench.events.size(), 4u);
    // The probe still sounds at 0.55 of the length, measured from the crystal's middle, and not at
    // 0.03.
    EXPECT_NEAR(bench.events[1].position.x, (0.55f - 0.5f) * 7.4f, 1.0e-6f);
    EXPECT_NEAR(bench.events[3].energy, std::sqrt(0.763) * 3.2 + 2.1, 0.001);
}
} // namespace kelmo::shg
