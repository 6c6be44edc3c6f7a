// The cell against the photon's energy, the metal's work function, and the current that both allow.
#include "rooms/Photoelectric.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::photoelectric
{
TEST(Photoelectric, freesElectronsOnlyAboveTheThreshold)
{
    // A photon has about 1240 / wavelength in eV: 3.06 at 405 nm, but 2.07 at 600 nm, just short
    // of cesium's 2.1. A positive voltage holds electrons back, and 0.962 V is barely more than
    // the 0.9613 eV that the fastest have left. The negative voltages show that no pull helps
    // where the photon is too weak.
    constexpr struct { const char* name; float cathode, wavelength, voltage; int emitted, collected; } cases[] = {
        { "cesium in violet light", 0.0f, 405.0f, 0.35f, 1, 1 },
        { "the voltage turns them back", 0.0f, 405.0f, 0.962f, 1, 0 },
        { "cesium in red light", 0.0f, 600.0f, -2.0f, 0, 0 },
        { "copper in violet light", 3.0f, 405.0f, -2.0f, 0, 0 },
        { "copper in ultraviolet light", 3.0f, 250.0f, -2.0f, 1, 1 },
        { "the custom metal", 4.0f, 550.0f, 0.0f, 1, 1 } };
    for (const auto& c : cases)
    {
        RoomBench<Room> bench;
        // With full efficiency no chance is left, so a single photon gives an exact count.
        bench.set("photoEfficiency", 1.0f);
        bench.set("photoSpectrum", 0.0f);
        bench.set("photoCathode", c.cathode);
        bench.set("photoWavelength", c.wavelength);
        bench.set("photoVoltage", c.voltage);
        bench.press(60);
        bench.run(1.2);
        EXPECT_EQ(bench.count(Contact::photoPhoton), 1) << c.name;
        EXPECT_EQ(bench.count(Contact::photoEmit), c.emitted) << c.name;
        EXPECT_EQ(bench.count(Contact::photoCollect), c.collected) << c.name;
        // Every freed electron ends in one of two ways: it is collected or it is turned back.
        EXPECT_EQ(bench.count(Contact::photoBlocked), c.emitted - c.collected) << c.name;
    }
}

TEST(Photoelectric, collectsAsManyAsTheCurveSays)
{
    // The two figures fit together: 1239.84 / 590.4 gives a work function of 2.1 eV, and 2.1 +
    // 0.9613 = 3.0613 eV is a photon of 405 nm.
    EXPECT_NEAR(maxKinetic({}), 0.9613, 0.0001);
    EXPECT_NEAR(cutoff({}), 590.4, 0.05);
    for (const float voltage : { -1.0f, 0.35f, 0.8f })
    {
        RoomBench<Room> bench;
        // A hundredfold pace turns 10 s into 1000 s, hence the division by 1000 below, which
        // yields events per second.
        bench.timeScale = 100.0f;
        bench.set("photoLamp", 1.0f);
        bench.set("photoVoltage", voltage);
        bench.run(10.0);
        const State& state = bench.room->state;
        EXPECT_NEAR((double) state.photons / 1000.0, 4.0, 0.2);
        EXPECT_NEAR((double) state.collected / 1000.0, idealCurrent(bench.room->settings, voltage), 0.2) << voltage;
    }
}

TEST(Photoelectric, anElectronSlowsDownAndComesBack)
{
    // The electron climbs until its energy is spent, at 1.0 / 2.0 = 0.5 of the way, halfway
    // through its flight. After a quarter of the flight it is at 4 * 0.5 * 0.25 * 0.75 = 0.375,
    // and at the end it is back at 0.
    Shot shot { .stage = Shot::Stage::electron, .kinetic = 1.0f, .voltage = 2.0f, .flight = 0.6f };
    const std::pair<float, float> way[] = { { 0.0f, 0.0f }, { 0.3f, 0.5f }, { 0.15f, 0.375f }, { 0.6f, 0.0f } };
    for (const auto& [age, position] : way)
    {
        shot.age = age;
        EXPECT_NEAR(electronPosition(shot), position, 1.0e-5) << age;
    }
}
} // namespace kelmo::photoelectric
