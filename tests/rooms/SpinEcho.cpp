// The echoes against the law by which they fade, and the tones that the spins make by themselves.
#include "rooms/SpinEcho.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::echo
{
struct Bench : RoomBench<Room>
{
    Bench() { timeScale = 5.0f; }                      // as fast as it goes: 1.1 s of the spins in one of ours
    // Runs and listens: the loudest sample, and the largest jump between two.
    std::pair<float, float> listen(double seconds)
    {
        float loudest = 0.0f, jump = 0.0f;
        for (auto samples = (int) (seconds * sampleRate); samples-- > 0;)
        {
            run(1.0 / sampleRate + 1.0e-9);
            const Stereo now = room->sound(tick());
            loudest = std::max(loudest, peakOf(now));
            jump = std::max(jump, peakOf(now - last));
            last = now;
        }
        return { loudest, jump };
    }
    Stereo last;
};

// After twice the interval only what T2 has taken is missing.
TEST(SpinEcho, spinsMeetAgainWhereverTheyWent)
{
    constexpr struct { float protocol, interval, spread; int echoes; } cases[] = {
        { 1, 90, 8, 1 }, { 1, 90, 0, 1 }, { 1, 40, 24, 1 }, { 2, 30, 16, 8 }, { 0, 90, 8, 0 }, { 3, 90, 8, 0 } };
    for (const auto& [protocol, interval, spread, echoes] : cases)
    {
        Bench bench;
        bench.set("echoProtocol", protocol);
        bench.set("echoInterval", interval);
        bench.set("echoSpread", spread);
        bench.set("echoCount", 8.0f);
        bench.gesture(runProgram);
        bench.run(0.8);
        EXPECT_EQ(bench.count(Contact::echoRefocus), echoes) << protocol;
        std::erase_if(bench.events, [](const auto& event) { return event.contact != Contact::echoRephase; });
        ASSERT_EQ((int) bench.events.size(), echoes) << protocol;
        for (int i = 0; i < echoes; ++i)
        {
            const auto& event = bench.events[(std::size_t) i];
            const double time = 0.002 * interval * (i + 1);
            EXPECT_EQ(event.note, 72 + std::min(2 * i, 12));
            EXPECT_NEAR((double) event.sample / bench.sampleRate, time / 1.1, 0.0006);
            EXPECT_NEAR(event.energy, 3.5 * std::sqrt(std::exp(-time / 0.32)) + 0.8, 0.001);
        }
    }
}

TEST(SpinEcho, anEchoFollowsTheHandThatTurnsTheSpins)
{
    Bench bench;
    bench.set("echoKeyboardMode", 1.0f);
    for (const int key : { 64, 61, 62, 64 })           // E, without spins to refocus; C sharp, no command; D and E
    {
        bench.press(key);
        bench.run(0.1);
    }
    bench.run(0.2);
    std::erase_if(bench.events, [](const auto& event) { return event.contact > Contact::echoRephase; });
    ASSERT_EQ(bench.events.size(), 3u);
    EXPECT_EQ(bench.events[0].contact, Contact::echoTip);
    EXPECT_EQ(bench.events[1].contact, Contact::echoRefocus);
    EXPECT_EQ(bench.events[2].contact, Contact::echoRephase);
    EXPECT_NEAR((double) bench.events[2].sample / bench.sampleRate, 0.4, 0.0015);
}

TEST(SpinEcho, eachKeySoundsAtItsPitchUntilItsSpinsAreSilent)
{
    Bench bench;
    bench.set("echoSpread", 0.0f);
    bench.set("echoT2", 100.0f);
    bench.press(69);
    const Tick tick = bench.tick();
    EXPECT_NEAR(bench.room->picture(tick).heardAt, 440.0 + 1.1 * 1.2, 0.001);

    int rising = 0;                                    // passes through zero in half a second
    for (int sample = 0; sample < 24000; ++sample)
    {
        const Stereo before = bench.last;
        bench.listen(1.0 / bench.sampleRate + 1.0e-9);
        rising += before.left < 0.0f && bench.last.left >= 0.0f;
    }
    EXPECT_NEAR(rising, 220, 2);

    for (int key = 40; key < 60; ++key)
        bench.press(key);
    EXPECT_EQ(bench.count(Contact::echoTip), 8) << "eight keys sound at once";
    EXPECT_LE(bench.listen(0.1).first, 0.5601f);
    bench.gesture(runProgram);
    for (int part = 0; part < 20; ++part)
    {
        bench.listen(0.1);
        EXPECT_EQ(bench.room->picture(tick).shownNote, -1) << "the main spins stay in view while keys fall silent";
    }
    for (const PlayedKey& key : bench.room->keys)
        EXPECT_EQ(key.note, -1);
}

TEST(SpinEcho, aNewStartFadesTheToneWithoutAClick)
{
    Bench bench;
    bench.set("echoSpread", 0.0f);
    bench.gesture(runProgram);
    bench.press(57);
    const auto [loudest, jump] = bench.listen(0.05);
    EXPECT_GT(loudest, 0.2f);
    bench.room->reset();
    EXPECT_LT(bench.listen(0.02).second, 1.5f * jump);
    EXPECT_LT(bench.listen(0.1).first, 0.0001f);
}
} // namespace kelmo::echo
