// The plasma against what theory says of it: streams bunch up, and a hot plasma calms every wave.
#include "rooms/PlasmaStreams.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::plasma
{
namespace
{
using Bench = RoomBench<Room>;

// At its usual pace the plasma takes 150 steps in a second, each of 0.08 of its time.
void runPlasmaTime(Bench& bench, double time) { bench.run(time / 12.0); }
} // namespace

TEST(PlasmaStreams, bunchesUpOrCalmsDown)
{
    Bench streams;
    streams.set("plasmaSeed", 0.0f);
    streams.set("plasmaBeamSpread", 0.025f);
    const State& state = streams.room->state;
    EXPECT_NEAR(state.amplitude, 0.0, 1.0e-6);
    for (const float density : state.density)
        ASSERT_NEAR(density, 1.0f, 1.0e-5f);
    runPlasmaTime(streams, 16.0);
    const double before = state.amplitude;
    runPlasmaTime(streams, 12.0);
    EXPECT_NEAR(std::log(state.amplitude / before) / 12.0, coldGrowth(0.5, 1.35), 0.01);
    EXPECT_NEAR(coldGrowth(0.5, 1.35), 0.349, 0.001);
    EXPECT_EQ(coldGrowth(0.5, 2.0), 0.0);
    EXPECT_NEAR((state.kinetic + state.electric) / state.energyBefore, 1.0, 1.0e-4);

    // Hot electrons calm a short wave before it has swung twice, and leave a long one alone. Times are whole periods.
    constexpr struct { float waveNumber; double time, least, most; } waves[] = { { 0.16f, 6.05, 0.95, 1.0 },
                                                                                 { 0.5f, 4.44, 0.2, 0.4 } };
    for (const auto& [waveNumber, time, least, most] : waves)
    {
        Bench thermal;
        thermal.set("plasmaRegime", 1.0f);
        thermal.set("plasmaWaveNumber", waveNumber);
        const double start = thermal.room->state.amplitude;
        runPlasmaTime(thermal, time);
        EXPECT_GT(thermal.room->state.amplitude / start, least) << waveNumber;
        EXPECT_LT(thermal.room->state.amplitude / start, most) << waveNumber;
    }
}

TEST(PlasmaStreams, reportsTheGrowingFieldAndItsProbes)
{
    Bench bench;
    runPlasmaTime(bench, 24.0);
    const auto growth = std::find_if(bench.events.begin(), bench.events.end(),
                                     [](const auto& event) { return event.contact == Contact::plasmaGrowth; });
    ASSERT_NE(growth, bench.events.end());
    EXPECT_NEAR((double) growth->sample / Bench::sampleRate * 12.0, 8.0, 0.3) << "where it passes the gate of 0.12";
    EXPECT_EQ(bench.count(Contact::plasmaGrowth), 1);
    EXPECT_GT(bench.count(Contact::plasmaProbeA), 1);

    bench.events.clear();
    const auto before = bench.room->state.electrons;
    bench.press(63, 0.5f);
    EXPECT_EQ(bench.events.at(0).note, 63);
    EXPECT_NEAR(bench.events.at(0).position.x, -1.9f, 1.0e-6f);
    for (std::size_t i = 0; i < before.size(); ++i)
        ASSERT_NEAR(bench.room->state.electrons[i].velocity - before[i].velocity,
                    0.09 * std::sin(6.2831853 * (before[i].place - 0.25)), 1.0e-6) << before[i].place;
}

// While a host moves how it starts, it starts anew with a picture, not with a sample.
TEST(PlasmaStreams, anotherStartWaitsForThePicture)
{
    Bench bench;
    bench.parameters.values[cachedPlaceOf("plasmaDrift")] = 2.0f;
    EXPECT_FALSE(bench.room->configure(bench.parameters, {}));
    EXPECT_EQ(bench.room->settings.start.drift, 1.35f);
    EXPECT_TRUE(bench.room->configure(bench.parameters, { .pictureDue = true }));
    EXPECT_FALSE(bench.room->configure(bench.parameters, { .pictureDue = true }));
    bench.parameters.values[cachedPlaceOf("plasmaThermalSpeed")] = 2.0f;
    EXPECT_FALSE(bench.room->configure(bench.parameters, { .pictureDue = true })) << "the streams have no use for it";
}

TEST(PlasmaStreams, goesOnFromATakeAsItWent)
{
    Bench bench, other;
    runPlasmaTime(bench, 20.0);
    Archive written;
    bench.room->archive(written);
    Archive stored(written.written(), Archive::currentVersion);
    other.room->archive(stored);
    ASSERT_TRUE(stored.isComplete());
    for (Bench* const each : { &bench, &other })
        runPlasmaTime(*each, 4.0);
    EXPECT_EQ(bench.room->state.field, other.room->state.field);
}

TEST(PlasmaStreams, thePlasmaBeginsAgainWhereItEnds)
{
    Grid field {};
    field[0] = 1.0f;
    for (const float place : { 0.0f, 1.0f, -1.0e-9f })     // the last is so near to 1 that it would be rounded there
        EXPECT_EQ(fieldAt(field, place), 1.0f) << place;
    EXPECT_EQ(fieldAt(field, 1.0f - 0.5f / cellCount), 0.5f);
}
} // namespace kelmo::plasma
