// Quakes against the travel times of their waves, and whether the stations find them.
#include "rooms/Seismic.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::seismic
{
TEST(Seismic, EachStationHearsBothWaves)
{
    RoomBench<Room> bench;
    bench.press(100);
    bench.run(8.0);
    constexpr struct { int note, step; } arrivals[] = { { 100, 0 },   { 116, 635 },  { 110, 692 }, { 113, 926 },
                                                        { 104, 1089 }, { 98, 1185 }, { 101, 1587 }, { 119, 1587 } };
    ASSERT_EQ(bench.events.size(), std::size(arrivals));
    for (std::size_t i = 0; i < std::size(arrivals); ++i)
    {
        EXPECT_EQ(bench.events[i].note, arrivals[i].note);
        EXPECT_EQ(std::lround((double) bench.events[i].sample / 48000.0 * 360.0), arrivals[i].step);
    }
    EXPECT_EQ(bench.events.back().contact, Contact::seismicFix);
    EXPECT_FALSE(bench.room->state.running);

    bench.events.clear();
    bench.gesture(mainGesture);                // without a key the notes stand above the root
    bench.run(8.0);
    constexpr int notes[] = { 45, 73, 67, 70, 61, 55, 58, 76 };
    ASSERT_EQ(bench.events.size(), std::size(notes));
    for (std::size_t i = 0; i < std::size(notes); ++i)
        EXPECT_EQ(bench.events[i].note, notes[i]);
}

TEST(Seismic, TheStationsFindTheSource)
{
    constexpr struct
    {
        const char* name;
        Vec source;
        float depth, precision, stationCY;
        bool located, consistent, exact;
    } cases[] = {
        { "below the middle", { -2.4f, -0.9f }, 5.0f, 0.0f, 7.7f, true, true, true },
        { "far outside, at the surface", { -17.0f, 10.5f }, 0.0f, 0.0f, 7.7f, true, true, true },
        { "under a station", { 1.2f, 7.7f }, 0.0f, 0.0f, 7.7f, true, true, true },
        { "coarse readings miss it", { -2.4f, -0.9f }, 5.0f, 0.5f, 7.7f, true, true, false },
        { "coarse readings whose ranges do not meet", { -9.0f, 3.0f }, 0.0f, 0.5f, 7.7f, true, false, false },
        { "stations in line cannot tell the side", { -2.4f, -0.9f }, 5.0f, 0.0f, -4.66f, false, false, false },
    };
    for (const auto& c : cases)
    {
        RoomBench<Room> bench;
        bench.set("seismicSourceX", c.source.x);
        bench.set("seismicSourceY", c.source.y);
        bench.set("seismicDepth", c.depth);
        bench.set("seismicPrecision", c.precision);
        bench.set("seismicCY", c.stationCY);
        bench.set("seismicRate", 3.5f);
        bench.press(60);
        bench.run(7.0);
        const Fix& fix = bench.room->state.fix;
        EXPECT_EQ(fix.located, c.located) << c.name;
        EXPECT_EQ(length(fix.position - c.source) < 1.0e-4f && std::abs(fix.depth - c.depth) < 0.01, c.exact) << c.name;
        EXPECT_EQ(fix.located && fix.residual < 0.01, c.consistent) << c.name;
        EXPECT_EQ(bench.count(Contact::seismicFix), c.consistent) << c.name;
    }
}

TEST(Seismic, MovingAStationCountsForTheNextQuake)
{
    RoomBench<Room> bench;
    bench.press(60);
    const double before = bench.room->state.arrivals[0].p;
    bench.set("seismicAX", 3.0f);
    bench.run(0.5);
    EXPECT_EQ(bench.room->state.arrivals[0].p, before);
    bench.press(60);
    EXPECT_LT(bench.room->state.arrivals[0].p, before);
}
} // namespace kelmo::seismic
