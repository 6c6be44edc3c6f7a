// The emitter against the figures of textbooks, and its photons against its spectrum.
#include "rooms/Blackbody.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::blackbody
{
TEST(Blackbody, obeysPlancksLaw)
{
    EXPECT_NEAR(peakWavelength(5772.0), 502.04, 0.01);
    EXPECT_NEAR(exitance(5772.0, 1.0), 6.2938e7, 1.0e4);
    EXPECT_NEAR(powerBetween(380.0, 780.0, 5772.0), 0.4650, 0.0001);
    EXPECT_NEAR(powerBetween(100.0, 16000.0, 5772.0), 0.9998, 0.0001);
    // Crossed bounds give an empty band of exactly zero, not a negative share.
    EXPECT_EQ(powerBetween(780.0, 380.0, 5772.0), 0.0);
    EXPECT_NEAR(wavelengthAt(axisShare(1234.0)), 1234.0, 0.001);

    double sum = 0.0;                      // the whole spectrum, seen from all sides, is what the surface sends out
    // Each step stands for a band 1 nm wide, taken at its middle: 50.5 for 50 to 51. Pi turns
    // radiance into what leaves through the half space. The emissivity of 0.5 cancels in the ratio
    // below; if only one of the two functions used it, the ratio would be 0.5 or 2.
    for (double wavelength = 50.5; wavelength < 100000.0; wavelength += 1.0)
        sum += 3.14159265 * radiance(wavelength, 5772.0, 0.5);
    EXPECT_NEAR(sum / exitance(5772.0, 0.5), 1.0, 0.0001);

    const Rgb warm = colourAt(2000.0), cold = colourAt(15000.0);
    EXPECT_EQ(warm.red, 1.0f);
    EXPECT_LT(warm.blue, 0.3f);
    EXPECT_EQ(cold.blue, 1.0f);
    EXPECT_LT(cold.red, 0.8f);
}

TEST(Blackbody, sendsPhotonsAsItsSpectrumHasThem)
{
    RoomBench<Room> bench;
    for (int i = 0; i < 20000; ++i)
        bench.press(i % 2 == 0 ? 60 : 127, 0.5f);
    const auto& counts = bench.room->state.counts;
    double all = 0.0, ultraviolet = 0.0, visible = 0.0;
    for (double wavelength = 50.5; wavelength < 300000.0; wavelength += 1.0)
    {
        // A photon's energy falls as its wavelength grows, so this product counts photons, up to a
        // factor that cancels in the shares.
        const double photons = wavelength * radiance(wavelength, 5772.0, 1.0);
        all += photons;
        ultraviolet += wavelength < 380.0 ? photons : 0.0;
        visible += wavelength >= 380.0 && wavelength <= 780.0 ? photons : 0.0;
    }
    EXPECT_NEAR(counts[0] / 20000.0, ultraviolet / all, 0.004);
    // For 20000 independent draws a share p spreads by sqrt(p(1 - p) / 20000), at most 0.0035, so
    // the margin is about three spreads.
    EXPECT_NEAR(counts[1] / 20000.0, visible / all, 0.011);
    for (const auto& event : bench.events)
    {
        EXPECT_FLOAT_EQ(event.energy, 0.825f * 4.7f);
        EXPECT_GE(event.note, 42);
        EXPECT_LE(event.note, 100);
    }
}

TEST(Blackbody, filterStreamAndProbe)
{
    RoomBench<Room> bench;
    bench.press(48);
    ASSERT_EQ(bench.events.size(), 1u);
    EXPECT_EQ(bench.events[0].contact, Contact::blackbodyRead);
    EXPECT_EQ(bench.events[0].note, 73);
    EXPECT_NEAR(bench.events[0].energy, 5.5f, 0.001f);
    EXPECT_NEAR(bench.events[0].position.x, -1.536f, 0.001f);

    bench.set("blackbodyFilterLow", 780.0f);       // the edges may cross
    bench.set("blackbodyFilterHigh", 380.0f);
    bench.set("blackbodyFilter", 1.0f);
    bench.set("blackbodyStream", 1.0f);
    bench.run(20.01);
    // The key's reading is still in the list: 81 is that one and 80 from the stream, four a
    // second.
    EXPECT_NEAR((int) bench.events.size(), 81, 1);
    EXPECT_GT(bench.count(Contact::blackbodyVisible), 15);
    EXPECT_GT(bench.count(Contact::blackbodyBlocked), 30);
    // What the filter stops is reported as blocked, no longer under its own band.
    EXPECT_EQ(bench.count(Contact::blackbodyUV) + bench.count(Contact::blackbodyIR), 0);

    bench.events.clear();
    // The stream stays on; with emissivity zero there is nothing for it to send.
    bench.set("blackbodyEmissivity", 0.0f);
    bench.run(2.0);
    EXPECT_TRUE(bench.events.empty());
}
} // namespace kelmo::blackbody
