// The oscillators, the keys and the tube of the Sound Waves page, without an effect.
#include "sound/SoundBench.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <vector>

using namespace kelmo;
using namespace kelmo::soundWaves;

namespace
{
constexpr double sampleRate = 48000.0;

// The first preset is a single sine of 220 Hz at a peak of 0.165, which the numbers below are
// built on.
Settings startingSettings() { return { .layers = presets[0] }; }

// Drives a SoundBench directly, without a host. The settings are shared both ways: tests change
// them between calls, and the bench writes back the held keys, the current key and the number of
// the pulse.
struct Player
{
    Settings settings = startingSettings();
    SoundBench bench;
    bool playing = true;
    float listen = 1.0f;

    Player() { bench.prepare(sampleRate); }

    void press(int note, float velocity = 1.0f) { bench.pressKey(note, velocity); }

    // Goes on from where the last call stopped and returns just the new samples. Tuning and paths
    // are worked out once at the start, so a change to the settings is heard from the next call
    // on. The guide setting decides whether the sound goes through the tube.
    std::vector<float> play(int samples)
    {
        bench.retune(settings);
        const TubePaths paths = tubePaths(settings, settings.microphoneX, scattering(settings));
        std::vector<float> sound;
        for (int i = 0; i < samples; ++i)
            sound.push_back(settings.guide ? bench.playTube(settings, playing, listen, paths)
                                           : bench.playOscillators(settings, playing, listen));
        return sound;
    }
    // Measuring takes time: the bench is as many samples further on afterwards, which tests that
    // count samples have to include.
    float loudness(int samples)
    {
        float loudest = 0.0f;
        for (const float value : play(samples))
            loudest = std::max(loudest, std::abs(value));
        return loudest;
    }
    // Upward crossings in one second: the pitch in hertz.
    int pitch()
    {
        // Lets the fade pass before counting, as crossings are taken over exactly one second and
        // the result is good to about one.
        play(4800);
        const auto sound = play((int) sampleRate);
        int crossings = 0;
        for (std::size_t i = 1; i < sound.size(); ++i)
            crossings += sound[i - 1] < 0.0f && sound[i] >= 0.0f;
        return crossings;
    }
};
} // namespace

TEST(SoundWaves, fadesTheFirstLayerInAsAPureSine)
{
    Player player;
    const auto sound = player.play(4800);
    for (int n = 0; n < (int) sound.size(); ++n)
    {
        const double expected = 0.165 * (1.0 - std::exp(-(n + 1) / 288.0))
                                * std::sin(2.0 * std::numbers::pi * 220.0 * n / sampleRate);
        ASSERT_NEAR(sound[(std::size_t) n], expected, 2.0e-6) << "sample " << n;
    }
    EXPECT_NEAR(sound[600], -0.14453, 1.0e-5);
}

TEST(SoundWaves, drawsEachWaveform)
{
    // Values at an eighth, three eighths, five eighths and seven eighths of the period.
    constexpr struct { const char* name; float values[4]; } cases[] = {
        { "Sine", { 0.7071f, 0.7071f, -0.7071f, -0.7071f } }, { "Triangle", { -0.5f, 0.5f, 0.5f, -0.5f } },
        { "Square", { 0.5f, 0.5f, -0.5f, -0.5f } },           { "Saw up", { -0.75f, -0.25f, 0.25f, 0.75f } },
        { "Saw down", { 0.75f, 0.25f, -0.25f, -0.75f } },     { "Pulse", { 0.75f, -0.25f, -0.25f, -0.25f } } };
    for (int shape = 0; shape < 6; ++shape)
        for (int i = 0; i < 4; ++i)
        {
            const Layer layer { .on = true, .shape = shape, .level = 1.0f };
            // The last argument is the part of a period that one sample covers. At 0.001 it is
            // small beside the 0.125 that separates these points from the nearest half or whole
            // period, so the plain values of the shape are expected here.
            EXPECT_NEAR(sample(layer, 0.125 + 0.25 * i, 0.001), cases[shape].values[i], 1.0e-4) << cases[shape].name;
            EXPECT_STREQ(names[shape], cases[shape].name);
        }
    // A layer that is off gives exactly nothing, even where a sine would have its peak.
    EXPECT_EQ(sample({ .on = false }, 0.25, 0.001), 0.0f);
}

// A waveform with corners has partials without end; those above half the sample rate would come back as false tones.
TEST(SoundWaves, keepsFalseTonesDown)
{
    constexpr int length = 4800;
    constexpr int cycles = 377;    // 3770 Hz; no false tone of the first partials falls on a true one
    // The triangle may leave far less, because its partials fall with the square of their number
    // and those of the other shapes only in proportion to it.
    constexpr struct { int shape; double allowed; } cases[] = { { 1, 0.001 }, { 2, 0.05 }, { 3, 0.05 }, { 5, 0.05 } };
    for (const auto& [shape, allowed] : cases)
    {
        const Layer layer { .on = true, .shape = shape, .level = 1.0f };
        // The strength of one frequency, in steps of 10 Hz, as 4800 samples are a tenth of a
        // second. The tone has a whole number of cycles in that time, so it does not spill over
        // into other bins.
        const auto strength = [&](int bin)
        {
            double real = 0.0, imaginary = 0.0;
            for (int n = 0; n < length; ++n)
            {
                const double value = sample(layer, n * (double) cycles / length, (double) cycles / length);
                real += value * std::cos(2.0 * std::numbers::pi * bin * n / length);
                imaginary += value * std::sin(2.0 * std::numbers::pi * bin * n / length);
            }
            return std::hypot(real, imaginary);
        };
        const double tone = strength(cycles);
        // Half the sample rate is bin 2400. Partial 6 lies at 2262 and fits; partial 7 would be at
        // 2639 and folds back to 4800 - 2639 = 2161, which is where its false tone is looked for.
        for (int partial = 7; partial < 13; ++partial)    // the first that does not fit, and those above it
            EXPECT_LT(strength(std::abs(length - partial * cycles)) / tone, allowed) << names[shape] << ' ' << partial;
    }
}

TEST(SoundWaves, sendsEchoesThroughAndBetweenThePanels)
{
    Settings settings = startingSettings();
    EXPECT_NEAR(scattering({ .materialA = 1 })[0].transmission, 0.3292f, 1.0e-4f);
    EXPECT_NEAR(scattering({ .materialB = 3 })[1].transmission, 0.7459f, 1.0e-4f);
    // What is not reflected goes through by energy: the square root of 1 - 0.95 * 0.95 is 0.3122.
    EXPECT_NEAR(scattering({ .reflect = 0.95f })[0].transmission, 0.3122f, 1.0e-4f);

    const auto pathsWith = [&settings](const Scattering& panels)
    { return tubePaths(settings, settings.microphoneX, panels); };
    // Reflection and transmission of A, then of B. The four numbers differ, so a gain shows which
    // panels a path has met.
    const Scattering halves { { { 0.5f, 0.25f }, { 0.8f, 0.1f } } };
    const auto expectPath = [](const TubePath& path, float distance, float gain, const char* name)
    {
        EXPECT_NEAR(path.distance, distance, 1.0e-5f) << name;
        EXPECT_NEAR(path.gain, gain, 1.0e-6f) << name;
    };

    // The tube is 3 m long and the sound goes from 0.04 to 0.18 of it: 3 * 0.14 = 0.42 m.
    expectPath(pathsWith(halves)[0], 0.42f, 1.0f, "open tube");
    for (std::size_t i = 1; i < pathCount; ++i)
        EXPECT_EQ(pathsWith(halves)[i].gain, 0.0f);

    settings.obstacleA = 0.5f;
    settings.obstacleB = 0.8f;
    // To the panel at 0.5 and back to the microphone it is 0.46 + 0.32 of the tube, or 2.34 m,
    // with the reflection of A as the gain.
    expectPath(pathsWith(halves)[1], 3.0f * (0.46f + 0.32f), 0.5f, "back from A");
    expectPath(pathsWith(halves)[2], 3.0f * (0.76f + 0.62f), 0.25f * 0.8f * 0.25f, "through A, back from B, through A");

    // Between the panels the sound goes to and fro until six reflections are over.
    settings.sourceX = settings.microphoneX = 0.65f;
    EXPECT_EQ(pathsWith(halves)[3].gain, 0.0f);
    settings.multiReflect = true;
    for (std::size_t i = 1; i < pathCount; ++i)
    {
        // Two paths for each number of reflections, one that meets A first and one that meets B
        // first: 1 and 2 have one reflection, 3 and 4 have two.
        const auto reflections = (float) ((i + 1) / 2);
        const bool startsAtA = i % 2 == 1;
        // The panels take turns, so the first one met has the extra reflection when the number is
        // odd. Path 5 has three and starts at A: twice 0.5 and once 0.8 give 0.2.
        const float gain = std::pow(0.5f, std::floor((reflections + (startsAtA ? 1.0f : 0.0f)) / 2.0f))
                           * std::pow(0.8f, std::floor((reflections + (startsAtA ? 0.0f : 1.0f)) / 2.0f));
        // The panels are 0.3 of the tube or 0.9 m apart, and source and microphone are together in
        // the middle. The way to one panel and back is 0.9 m as well, and each further reflection
        // adds the same.
        expectPath(pathsWith(halves)[i], 0.9f * reflections, gain, "between the panels");
    }
}

TEST(SoundWaves, hearsThePulseWhenItHasCrossedTheTube)
{
    Player player;
    player.settings.guide = true;
    player.settings.sourceX = 0.01f;
    player.settings.microphoneX = 0.99f;
    player.listen = 0.0f;
    player.bench.startPulse(player.settings);
    EXPECT_EQ(player.settings.pulseNumber, 1);

    // The pulse has 0.98 of 3 m to go at 343 m/s. Until then the output must be exactly zero.
    const int arrival = (int) (0.98 * 3.0 / 343.0 * sampleRate);    // 411 samples
    EXPECT_EQ(player.loudness(arrival), 0.0f);
    EXPECT_GT(player.loudness(1440), 0.1f);                         // 30 ms
    EXPECT_LT(player.loudness(100), 1.0e-6f);

    // The pulse is kept until it could have gone 6 m, there and back, plus its own 30 ms: 2279
    // samples. The calls above have used 411 + 1440 + 100 of them, so 328 remain. It must still be
    // running then and be over two samples later, which -1 marks.
    player.play((int) ((6.0 / 343.0 + 0.03) * sampleRate) - arrival - 1540);
    EXPECT_GE(player.bench.state.pulsePosition, 0.0);
    player.play(2);
    EXPECT_EQ(player.bench.state.pulsePosition, -1.0);
}

TEST(SoundWaves, hearsNothingButEchoesOnRequest)
{
    Player player;
    player.settings.guide = true;
    EXPECT_GT(player.loudness(4800), 0.1f);
    player.settings.echoOnly = true;
    // Gives the direct sound time to fade. With no panel in the tube there is no echo either, so
    // silence is expected until one is put in.
    player.play(4800);
    EXPECT_LT(player.loudness(480), 1.0e-5f);
    player.settings.obstacleA = 0.5f;
    player.play(4800);
    EXPECT_GT(player.loudness(480), 0.05f);
}

TEST(SoundWaves, playsKeysAtTheirPitch)
{
    // Key 69 is 440 Hz, an octave above the layers. Half the speed halves the pitch unless it is
    // locked.
    constexpr struct { const char* name; bool guide, keys, lock; float speed; int pitch; } cases[] = {
        { "keys for themselves",            false, true,  false, 1.0f, 440 },
        { "a key transposes the layers",    false, false, false, 1.0f, 440 },
        { "half the speed, half the pitch", false, true,  false, 0.5f, 220 },
        { "locked pitch",                   false, true,  true,  0.5f, 440 },
        { "locked pitch of the layers",     false, false, true,  0.5f, 440 },
        { "through the tube",               true,  true,  false, 1.0f, 440 },
        { "the newest through the tube",    true,  false, false, 0.5f, 220 } };
    for (const auto& c : cases)
    {
        Player player;
        player.listen = 0.0f;
        player.settings.guide = c.guide;
        // Both settings get the same value, since one applies to the oscillators and the other to
        // the tube.
        player.settings.playKeys = player.settings.guideKeys = c.keys;
        player.settings.pitchLock = c.lock;
        player.settings.speed = c.speed;
        player.press(69);
        EXPECT_NEAR(player.pitch(), c.pitch, 1) << c.name;

        player.bench.restartLayers();
        player.play(9600);
        // After 9600 samples the release has come to exactly zero, and the voice is marked as free
        // by -1.
        EXPECT_EQ(player.loudness(480), 0.0f) << c.name;
        EXPECT_EQ(player.bench.state.keyVoices[0].key, -1) << c.name;
    }
}

TEST(SoundWaves, givesFiveKeysAVoiceAndTheSixthThatOfTheOldest)
{
    Player player;
    for (const int note : { 64, 60, 67, 72, 76 })
        player.press(note);
    // Pressing only notes the keys; playing gives them voices and writes heldKeys, which are
    // sorted by pitch and not by the order of pressing.
    player.play(4800);
    EXPECT_EQ(player.settings.heldKeys, (std::array<std::int32_t, 5> { 60, 64, 67, 72, 76 }));

    player.press(48);
    player.play(1);
    const auto& voices = player.bench.state.keyVoices;
    EXPECT_EQ(player.settings.heldKeys, (std::array<std::int32_t, 5> { 48, 60, 67, 72, 76 }));
    EXPECT_EQ(voices[1].key, 48);    // 64 had it: voices were given in ascending order
    // The new key starts from silence in the voice it has taken over, while the voices beside it
    // go on at full level.
    EXPECT_LT(voices[1].level, 0.01f);
    EXPECT_GT(voices[0].level, 0.99f);

    // Letting a key go brings the oldest back, and pressing a held one again makes it the newest.
    player.bench.dropKeys([](int note) { return note != 76; });
    player.press(60, 0.5f);
    player.play(1);
    EXPECT_EQ(player.settings.heldKeys, (std::array<std::int32_t, 5> { 48, 60, 64, 67, 72 }));
    EXPECT_EQ(player.settings.currentKey, 60);
    // The levels are in the same order as the keys, and key 60 now has the strength of its second
    // press.
    EXPECT_EQ(player.settings.heldLevels[1], 0.5f);
}
