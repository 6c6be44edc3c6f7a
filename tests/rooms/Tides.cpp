// High and low water at the hours at which they really come, and what changes them.
#include "rooms/Tides.h"
#include "tests/support/RoomBench.h"

#include <cmath>
#include <numbers>

namespace kelmo::tide
{
namespace
{
using std::numbers::pi;
using Bench = RoomBench<Room>;

constexpr double hoursPerSecond = 36.0;

// Hours between the first event of a type and the last, for each that lies between.
double hoursApart(const Bench& bench, Contact type)
{
    std::vector<std::int64_t> samples;
    for (const auto& event : bench.events)
        if (event.contact == type)
            samples.push_back(event.sample);
    return (double) (samples.back() - samples.front()) / (double) (samples.size() - 1) / Bench::sampleRate * hoursPerSecond;
}
} // namespace

TEST(Tides, theWaterRisesTwiceADay)
{
    const Model model = modelOf({});
    EXPECT_NEAR(model.moon.height, 0.26875, 0.00001);
    EXPECT_NEAR(model.sun.height, 0.12343, 0.00001);

    Bench bench;
    bench.set("tideClock", (float) hoursPerSecond);
    bench.run(10.0);                                       // half a month
    EXPECT_NEAR(hoursApart(bench, Contact::tideHighA), 12.42, 0.1);
    EXPECT_NEAR(hoursApart(bench, Contact::tideLowB), 12.42, 0.1);
    const auto first = [&](Contact type)
    { return std::find_if(bench.events.begin(), bench.events.end(), [&](const auto& e) { return e.contact == type; }); };
    EXPECT_NEAR((double) first(Contact::tideNeap)->sample / Bench::sampleRate * hoursPerSecond, 176.93, 0.1);
    EXPECT_NEAR((double) first(Contact::tideSpring)->sample / Bench::sampleRate * hoursPerSecond, 353.87, 0.1);
    EXPECT_EQ(first(Contact::tideHighA)->note, 67);
}

TEST(Tides, whatThePlayerChangesChangesTheTide)
{
    const struct
    {
        const char* name;
        std::vector<std::pair<const char*, float>> settings;
        double hours;              // between high waters
        double height;             // m, of the Moon's bulge
        int alignments;            // in 360 hours
    } cases[] = {
        { "the Sun alone", { { "tideMoonMass", 0.0f } }, 12.0, 0.0, 0 },
        { "the Moon alone", { { "tideSolar", 0.0f } }, 12.4212, 0.26875, 0 },
        { "the Earth faces the Moon", { { "tideLocked", 1.0f } }, pi / (0.0095948 - 0.00071676), 0.26875, 2 },
        { "a basin in resonance", { { "tideResponse", 1.0f } }, 12.42, 0.26875 * 2.13, 2 },
    };
    for (const auto& c : cases)
    {
        Bench bench;
        bench.set("tideClock", (float) hoursPerSecond);
        for (const auto& [id, value] : c.settings)
            bench.set(id, value);
        EXPECT_NEAR(std::abs(bench.room->model.moon.wave), c.height, 0.001) << c.name;
        bench.run(10.0);
        EXPECT_EQ(bench.count(Contact::tideSpring) + bench.count(Contact::tideNeap), c.alignments) << c.name;
        if (c.hours > 300.0)
            bench.run(20.0);
        EXPECT_NEAR(hoursApart(bench, Contact::tideHighA), c.hours, 0.01 * c.hours) << c.name;
    }
}

TEST(Tides, aKeyPlacesTheMoon)
{
    Bench bench;
    bench.set("tideMoonOffset", -77.7f);
    for (int key = 60; key < 72; ++key)
    {
        bench.run(0.3);
        bench.press(key);
        const auto& [settings, state, model] = bench.room->picture();
        EXPECT_NEAR(std::remainder(moonAt(settings, state) - state.sun - (key - 60) * pi / 6.0, 2.0 * pi), 0.0, 1.0e-9);
    }
    // Some of these put it on a quarter, as seen from the Sun. It has not passed that.
    for (int key = 0; key < 120; ++key)
    {
        bench.run(0.3);
        const int before = bench.count(Contact::tideSpring) + bench.count(Contact::tideNeap);
        bench.press(key % 2 == 0 ? 63 : 66);
        bench.run(0.02);
        EXPECT_EQ(bench.count(Contact::tideSpring) + bench.count(Contact::tideNeap), before) << key;
    }
    // Just below a full turn back: the angle must stay one that a take can hold.
    bench.room->reset();
    bench.set("tideMoonOffset", 0.0f);
    bench.gesture(alignMoon, { -1.0e-20f, 0.0f });
    Archive archive;
    bench.room->archive(archive);
    EXPECT_TRUE(archive.ok);
}
} // namespace kelmo::tide
