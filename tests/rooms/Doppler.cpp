// Flights against the times and frequencies that geometry gives.
#include "rooms/Doppler.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::doppler
{
namespace
{
// Seconds until the first event of this kind. If there is none the result is -1, which no expected
// time comes near, so the comparison fails.
double timeOf(const RoomBench<Room>& bench, Contact contact)
{
    for (const auto& event : bench.events)
        if (event.contact == contact)
            return (double) event.sample / 48000.0;
    return -1.0;
}

// Of what microphone A hears from now on, by its upward crossings of zero.
double heardFrequency(RoomBench<Room>& bench, double seconds)
{
    // The count is whole, so the result comes in steps of 1 / seconds: 3.3 Hz over 0.3 s and 2 Hz
    // over 0.5 s. The tolerances of the callers allow for that. Measuring also moves the flight on
    // by the same time.
    int crossings = 0;
    float before = 0.0f;
    for (int sample = 0; sample < (int) (seconds * 48000.0); ++sample)
    {
        bench.run(1.0 / 48000.0);
        const float now = bench.room->sound(bench.tick()).left;
        // A comparison counts as 0 or 1. Zero belongs to the lower side, so a first positive
        // sample after silence counts as a crossing too.
        crossings += before <= 0.0f && now > 0.0f;
        before = now;
    }
    return crossings / seconds;
}
} // namespace

TEST(Doppler, anApproachingToneIsHigherAndADepartingOneLower)
{
    RoomBench<Room> bench;                     // 220 Hz at 220 m/s, where sound makes 343
    bench.set("dopplerAX", 0.0f);
    bench.set("dopplerAY", -22.0f);            // on the rail
    bench.gesture(mainGesture);
    // The tone needs 230 / 343 = 0.671 s to arrive, and the source passes the microphone at 1.045
    // s. The first measurement, from 0.7 to 1.0 s, fits between them; the second starts at 1.4 s,
    // well after the passage.
    bench.run(0.7);
    // With the microphone on the rail the whole speed counts, so the pitch is constant on each
    // side: 613.5 Hz before and 134.0 Hz after.
    EXPECT_NEAR(heardFrequency(bench, 0.3), 220.0 / (1.0 - 220.0 / 343.0), 5.0);
    bench.run(0.4);
    EXPECT_NEAR(heardFrequency(bench, 0.5), 220.0 / (1.0 + 220.0 / 343.0), 3.0);
    EXPECT_EQ(bench.count(Contact::dopplerMachA), 0);
    EXPECT_NEAR(timeOf(bench, Contact::dopplerFirstA), 230.0 / 343.0, 1.0e-3);
    EXPECT_NEAR(timeOf(bench, Contact::dopplerAbeamA), 230.0 / 220.0, 1.0e-3);
}

TEST(Doppler, aSupersonicFlightIsFirstHeardByItsFront)
{
    RoomBench<Room> bench;
    bench.set("dopplerSpeed", 686.0f);         // Mach 2
    bench.press(69);
    bench.run(2.0);
    // The front leaves the rail at 30 degrees from it.
    const double front = (230.0 - 50.0 + 89.0 * std::sqrt(3.0)) / 686.0;
    EXPECT_NEAR(timeOf(bench, Contact::dopplerFirstA), front, 1.0e-3);
    EXPECT_NEAR(timeOf(bench, Contact::dopplerMachA), front, 1.0e-3);
    // Behind the front two moments of the flight are heard at once, one from before the passage
    // and one from after it.
    EXPECT_EQ(received(courseOf(bench.room->settings), { -50.0f, 67.0f }, front + 0.01).count, 2);
    // The sine of the angle is one over the Mach number: 1 / 2 gives 30 degrees, or 0.5236
    // radians.
    EXPECT_NEAR(machAngle(courseOf(bench.room->settings)), 0.523599, 1.0e-5);
}

TEST(Doppler, eightFlightsSoundAtOnceAndNoMore)
{
    RoomBench<Room> bench;
    bench.set("dopplerDirection", 2.0f);
    // The ninth key finds all eight flights in use and must not launch or replace one.
    for (int i = 0; i < 9; ++i)
        bench.press(60 + i);
    EXPECT_EQ(bench.count(Contact::dopplerLaunch), 8);
    bench.run(3.0);
    EXPECT_EQ(bench.room->state.activeFlights(), 0);
    // Three events for each flight: its launch and its first arrival at either microphone. A
    // source at rest passes nobody and makes no front.
    EXPECT_EQ(bench.events.size(), 8u * 3u) << "one that stands still is only heard to begin";
}

// No step from one sample to the next is larger than those of the tone itself.
TEST(Doppler, aMicrophoneThatOneDragsDoesNotCrackle)
{
    RoomBench<Room> bench;
    bench.set("dopplerDirection", 2.0f);       // 220 Hz, which stand still
    bench.gesture(mainGesture);
    // Lets the tone arrive first, so that its onset is not taken for a step.
    bench.run(0.8);
    float before = bench.room->sound(bench.tick()).left, whileStill = 0.0f, whileDragged = 0.0f;
    // The first half measures the still tone and the second the dragged one, both with the same
    // running sample, so the moment between them is checked too.
    for (int sample = 0; sample < 48000; ++sample)
    {
        const bool dragged = sample >= 24000;
        if (dragged && sample % 800 == 0)      // away, 30 metres in a second
            bench.set("dopplerAX", bench.room->settings.microphones[0].x - 0.5f);
        bench.run(1.0 / 48000.0);
        const float now = bench.room->sound(bench.tick()).left;
        float& steepest = dragged ? whileDragged : whileStill;
        // The exchange hands over the previous sample and stores the new one in the same step.
        steepest = std::max(steepest, std::abs(now - std::exchange(before, now)));
    }
    EXPECT_LT(whileDragged, 1.01f * whileStill);
}

TEST(Doppler, aPauseIsSilent)
{
    RoomBench<Room> bench;
    bench.set("dopplerDirection", 2.0f);
    bench.set("dopplerCapture", 2.0f);
    bench.press(60);
    float loudest = 0.0f;
    for (int i = 0; i < 48000; ++i)
    {
        bench.run(1.0 / 48000.0);
        const Stereo now = bench.room->sound(bench.tick());
        EXPECT_EQ(now.left, now.right);
        loudest = std::max(loudest, now.left);
    }
    // Shows that there was a sound to silence; otherwise the last check would also pass for a
    // flight that never sounded.
    EXPECT_GT(loudest, 0.02f);
    Tick paused = bench.tick();
    paused.running = false;
    // Gives the output a tenth of a second to fade. After that it must be exactly zero, not merely
    // faint.
    for (int i = 0; i < 4800; ++i)
        bench.room->sound(paused);
    EXPECT_EQ(bench.room->sound(paused).left, 0.0f);
}
} // namespace kelmo::doppler
