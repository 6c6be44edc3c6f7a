// Tracks against the circles that a magnetic field bends them to.
#include "rooms/Spectrometer.h"
#include "tests/support/RoomBench.h"

#include <vector>

namespace kelmo::spectrometer
{
namespace
{
// What one particle from the centre sounds, without its launch.
std::vector<int> notesOf(int kind, float field, float momentum)
{
    RoomBench<Room> bench;
    bench.set("magnetSpecies", (float) kind);
    bench.set("magnetField", field);
    bench.set("magnetMomentum", momentum);
    bench.press(70);                           // 30 degrees
    bench.run(5.0);
    std::vector<int> notes;
    for (std::size_t i = 1; i < bench.events.size(); ++i)
        notes.push_back(bench.events[i].note);
    return notes;
}
} // namespace

TEST(Spectrometer, ASweepOfLayersTellsTheRadius)
{
    RoomBench<Room> bench;                     // an electron and a positron, 68 MeV/c in 0.35 T
    bench.press(60);
    bench.run(3.0);
    constexpr struct { int note; double seconds; } electron[] = {
        { 48, 0.0 }, { 60, 0.251 }, { 64, 0.508 }, { 68, 0.780 }, { 76, 0.780 }, { 52, 1.046 }
    };
    ASSERT_EQ(bench.events.size(), 2 * std::size(electron));
    for (const auto& [note, seconds] : electron)
        for (const int above : { 0, 7 })       // the positron's are a fifth higher
            EXPECT_TRUE(std::any_of(bench.events.begin(), bench.events.end(), [&](const auto& event)
            {
                return event.note == note + above && std::abs((double) event.sample / 48000.0 - seconds) < 0.004;
            })) << note + above;

    const double radius = 68.0 / (299.792458 * 0.35f);
    const auto& tracks = bench.room->state.tracks;
    EXPECT_NEAR(measuredRadius(tracks[0]), radius, 1.0e-6);
    const Vec ends[] = { position(tracks[0], tracks[0].length), position(tracks[1], tracks[1].length) };
    EXPECT_NEAR(length(ends[0]), 0.78, 1.0e-6);
    EXPECT_NEAR(ends[0].x, ends[1].x, 1.0e-6) << "opposite charges part like mirror images";
    EXPECT_LT(ends[0].y, ends[1].y) << "the electron turns anticlockwise, upwards in the window";
    EXPECT_NEAR(ends[0].y, -ends[1].y, 1.0e-6);
}

TEST(Spectrometer, WhatAParticleSoundsDependsOnItsCurve)
{
    using Notes = std::vector<int>;
    EXPECT_EQ(notesOf(0, 0.0f, 68.0f), (Notes { 60, 64, 68, 52 })) << "a straight line has no radius";
    EXPECT_EQ(notesOf(3, 1.65f, 8.0f), Notes {}) << "an alpha particle circles within a centimetre";
    EXPECT_EQ(notesOf(0, 0.35f, 30.0f), (Notes { 60, 64, 64, 60 })) << "it turns back before the third layer";
}

TEST(Spectrometer, StartsWhereTheMousePulls)
{
    RoomBench<Room> bench;
    bench.set("magnetSpecies", 2.0f);
    const auto launch = [&](Vec from, Vec towards)
    {
        Impacts impacts;
        bench.room->launch({ .code = 0, .point = from, .drag = towards, .running = true, .root = 2 }, impacts);
        return impacts.count;
    };
    EXPECT_EQ(launch({ 0.0f, 0.779f }, { 0.0f, -1.0f }), 0) << "outside";
    EXPECT_EQ(launch({ 0.1f, 0.5f }, { 0.0f, -1.0f }), 1);
    const Track& track = bench.room->state.tracks[0];
    EXPECT_NEAR(position(track, 0.01).y, 0.49, 1.0e-4) << "upwards";

    for (int i = 0; i < 12; ++i)
        launch({}, { 1.0f, 0.0f });
    EXPECT_EQ(track.start, Vec {}) << "the thirteenth takes the place of the first";
}
} // namespace kelmo::spectrometer
