// The Sound Waves page as the host hears it and the editor uses it.
#include "support/Allocations.h"
#include "support/Host.h"

#include <cmath>
#include <numbers>

namespace kelmo
{
namespace
{
using juce::MidiMessage;

// A host with the Sound Waves page switched on and audible, and with gain and space at zero so
// that levels can be compared with plain numbers. What is rendered is appended to left and right,
// so a sample index counts from the first render on, over all later ones.
struct SoundPage : Host
{
    explicit SoundPage(std::initializer_list<std::pair<const char*, float>> choices = {}, int channels = 2)
        : Host(48000.0, channels)
    {
        for (const char* id : { "soundWavesActive", "soundListen" })
            set(id, 1.0f);
        for (const char* id : { "gain", "space" })
            set(id, 0.0f);
        // The choices of a test come after the defaults and can overrule them, as { "soundListen",
        // 0.0f } does. Prepare follows when all values stand.
        for (const auto& [id, value] : choices)
            set(id, value);
        prepare();
    }
    // The greatest magnitude in the left channel from first up to but not including last. An empty
    // range gives 0; last must not go beyond what has been rendered.
    float loudest(std::size_t first, std::size_t last) const
    {
        float peak = 0.0f;
        for (std::size_t n = first; n < last; ++n)
            peak = std::max(peak, std::abs(left[n]));
        return peak;
    }
};
} // namespace

TEST(SoundPage, fadesASineIntoBothChannels)
{
    SoundPage host;
    host.render(9600);
    EXPECT_EQ(host.left, host.right);
    // By sample 600 the 220 Hz tone has made 2.75 periods, so the sine is at -1. The fade has
    // reached 1 - exp(-601 / 288) = 0.8759, and 0.165 times that is 0.14453.
    EXPECT_NEAR(host.left[600], -0.14453f, 1.0e-5f);
    for (int n = 0; n < 9600; ++n)
    {
        // The fade has a time constant of 288 samples, 6 ms at this rate. It has already moved
        // when the first sample is made, hence n + 1.
        const double fadeIn = 1.0 - std::exp(-(n + 1) / 288.0);
        ASSERT_NEAR(host.left[(std::size_t) n], 0.165 * fadeIn * std::sin(2.0 * std::numbers::pi * 220.0 * n / 48000.0),
                    1.0e-5) << n;
    }

    SoundPage mono({}, 1);
    mono.render(9600);
    // A single channel carries the square root of 2 times the level of each of two: 0.165 *
    // 1.41421 = 0.23335. From sample 7200 on the fade no longer shows.
    EXPECT_NEAR(mono.loudest(7200, 9600), 0.23335f, 1.0e-5f);
}

TEST(SoundPage, leansOnTheLimiter)
{
    SoundPage host;
    host.set("gain", 6.0f);
    for (const auto& layer : soundWaves::parameters)
        for (const auto& [column, value] : { std::pair { 0, 1.0f }, { 1, 2.0f }, { 2, 1.0f }, { 3, 1.0f } })
            host.set(layer[column], value);
    host.prepare();
    host.render(9600);
    // After 51 samples a fade like that of the test above is at about 16 percent, so full level
    // must not be there yet.
    EXPECT_LT(host.left[50], 0.5f);
    for (std::size_t n = 4800; n < 9600; ++n)
        ASSERT_FLOAT_EQ(host.left[n], 0.94f) << n;
}

TEST(SoundPage, repeatsTheTubeOneSecondLater)
{
    // With the mix at 100 percent just the effect is heard, and 1000 ms are 48000 samples. A
    // little of the tube still passes at the beginning, then there is silence until the first echo
    // arrives at sample 48000.
    SoundPage host { { "soundGuide", 1.0f }, { "guideFxType", 1.0f }, { "guideFxMix", 100.0f },
                     { "guideFxDelay0", 1000.0f }, { "guideFxDelay1", 0.0f } };
    host.render(96000);
    EXPECT_GT(host.loudest(0, 6500), 0.01f);
    EXPECT_LT(host.loudest(6500, 48000), 0.0001f);
    EXPECT_GT(host.loudest(48000, 48100), 0.001f);
    EXPECT_GT(host.loudest(72000, 96000), 0.1f);
}

TEST(SoundPage, soundsTheSameInBlocksOfAnySizeAndTakesNoMemory)
{
    // Plays the same piece on a new host: six keys at multiples of 4096 samples, then their
    // release, 32768 samples in all. The events fall between renders, so their positions do not
    // depend on the size of the blocks.
    const auto perform = [](int blockSize)
    {
        SoundPage host { { "soundGuide", 1.0f }, { "guideFxType", 2.0f }, { "soundObstacleA", 0.5f },
                         { "soundObstacleB", 0.8f }, { "soundMultiReflect", 1.0f }, { "soundAShape", 3.0f } };
        host.processor->post({ .kind = ActionKind::startPulse });
        for (const int note : { 60, 64, 67, 71, 74, 50 })
        {
            host.send(MidiMessage::noteOn(1, note, 0.8f));
            host.render(4096, blockSize);
        }
        host.send(MidiMessage::allNotesOff(1));
        host.render(8192, blockSize);
        return host.left;
    };
    const auto expected = perform(512);
    // 511 does not divide 4096: eight such blocks leave 8 samples over, so a block of another
    // length is met as well. The comparison is exact.
    for (const int blockSize : { 1, 64, 511, 4096 })
        EXPECT_EQ(perform(blockSize), expected) << blockSize;

    SoundPage host { { "soundGuide", 1.0f } };
    juce::AudioBuffer<float> audio(2, 512);
    juce::MidiBuffer midi;
    host.processor->processBlock(audio, midi);    // the host's buffer for notes grows once
    for (int type = 0; type < 13; ++type)
    {
        host.set("guideFxAdditional", (float) type);
        // The buffer is filled before the measured call, because adding an event may allocate and
        // is not the work of the processor.
        midi.clear();
        midi.addEvent(MidiMessage::noteOn(1, 60 + type, 0.8f), 0);
        EXPECT_EQ(allocationsOf([&] { host.processor->processBlock(audio, midi); }), 0) << type;
    }
}

TEST(SoundPage, changesWithoutAClick)
{
    // Each case names a change, says whether the tube is on beforehand and makes the change
    // through a plain function pointer, which a lambda without captures converts to.
    const struct { const char* name; bool tube; void (*change)(Host&); } cases[] = {
        { "another chord", false, [](Host& host) { host.processor->loadSoundChord(5, 50); } },
        { "another waveform", false, [](Host& host) { host.set("soundAShape", 1.0f); } },
        { "a sixth key", false, [](Host& host)
          {
              // The host renders 999 samples after each key, so the keys come one by one and the
              // sixth finds the earlier five still sounding.
              for (int note = 60; note < 66; ++note, host.render(999))
                  host.send(MidiMessage::noteOn(1, note, 1.0f));
          } },
        { "the tube", false, [](Host& host) { host.set("soundGuide", 1.0f); } },
        { "the newest key", true, [](Host& host) { host.send(MidiMessage::noteOn(1, 64, 1.0f)); } },
        { "another effect", true, [](Host& host) { host.set("guideFxType", 4.0f); } },
        { "another echo", true, [](Host& host) { host.set("guideFxType", 2.0f); } },
        { "a pulse during a pulse", true, [](Host& host)
          { host.act(ActionKind::startPulse); host.render(768); host.act(ActionKind::startPulse); } },
    };
    for (const auto& c : cases)
    {
        SoundPage host { { "soundGuide", c.tube ? 1.0f : 0.0f }, { "soundGuideKeys", 0.0f }, { "guideFxType", 1.0f },
                         { "guideFxMix", 100.0f } };
        host.processor->loadSoundChord(0, 57);
        host.render(24051);
        // The index of the first sample after the change. Steps from before it, such as those of
        // the fade at the start, are left out of the judgement.
        const std::size_t begin = host.left.size();
        c.change(host);
        host.render(24000);    // long enough for the delay to repeat a click
        EXPECT_LT(host.largestStep(begin), 0.04f) << c.name;
    }
}

TEST(SoundPage, letsGoOfItsKeysWhereTheHostStops)
{
    // With soundListen at 0 the layers do not sound by themselves, so what is heard comes from the
    // key alone.
    SoundPage host { { "soundListen", 0.0f } };
    host.send(MidiMessage::noteOn(1, 60, 1.0f));
    host.render(4800);
    EXPECT_GT(host.loudest(0, 4800), 0.1f);
    host.processor->reset();
    host.render(4800);
    // Exactly zero: after the reset not even the end of a release may be left.
    EXPECT_EQ(host.loudest(4800, 9600), 0.0f);
}

TEST(SoundPage, demonstrationsStartInStep)
{
    SoundPage host;
    host.processor->loadSoundDemo(1);
    host.render(30000);
    EXPECT_GT(host.loudest(20000, 30000), 0.1f);    // the beats drive the layers apart
    EXPECT_EQ(host.processor->storedValue("soundWindow"), 750.0f);

    // The second demonstration sets layer B to a phase of 180 degrees, so the layers cancel. That
    // works only if they begin in step, although the beats before have driven them apart.
    host.processor->loadSoundDemo(2);
    host.render(4800);
    EXPECT_LT(host.loudest(32400, 34800), 1.0e-5f);    // the beats have faded
    EXPECT_EQ(host.processor->storedValue("soundWindow"), 24.0f);

    // Neither 5 nor -1 may change anything, so the phase that demonstration 2 has stored must
    // still be there.
    host.processor->loadSoundDemo(5);
    host.processor->loadSoundDemo(-1);
    EXPECT_EQ(host.processor->storedValue("soundBPhase"), 180.0f);
}

TEST(SoundPage, tunesTheLayersToAChord)
{
    SoundPage host { { "soundADuty", 0.4f }, { "soundAShape", 2.0f } };
    // Reads one column of all five layers, rounded to hundredths so that the stored floats can be
    // compared with literals.
    const auto stored = [&host](int column)
    {
        std::vector<float> row;
        for (const auto& layer : soundWaves::parameters)
            row.push_back(std::round(host.processor->storedValue(layer[column]) * 100.0f) / 100.0f);
        return row;
    };
    // Chord 4 on key 48 gives the keys 48, 52, 55 and 58, and the fifth layer is switched off but
    // holds the root. The roots 47 and 60 lie just outside the octave from 48, and 8 and -1 are no
    // chords, so the first result must stand unchanged.
    for (const auto& [chord, root] : { std::pair { 4, 48 }, { 0, 47 }, { 0, 60 }, { 8, 48 }, { -1, 48 } })
    {
        host.processor->loadSoundChord(chord, root);    // all but the first are refused
        EXPECT_EQ(stored(0), (std::vector<float> { 1, 1, 1, 1, 0 }));
        EXPECT_EQ(stored(1), std::vector<float>(5, 0.0f));
        EXPECT_EQ(stored(2), (std::vector<float> { 130.8f, 164.8f, 196.0f, 233.1f, 130.8f }));
        EXPECT_EQ(stored(3), (std::vector<float> { 0.8f, 0.55f, 0.55f, 0.55f, 0.55f }));
        // The duty is not part of a chord and keeps what the user had set, even though the shape
        // goes back to 0.
        EXPECT_EQ(stored(5)[0], 0.4f);
    }
}

TEST(SoundPage, keepsPanelsAwayFromTheSource)
{
    SoundPage host;
    // Values below 0.25 are raised to it and those above 0.95 lowered. Exactly 0 is kept, since it
    // means that there is no panel.
    for (const auto& [wanted, placed] : { std::pair { 0.1f, 0.25f }, { -0.3f, 0.25f }, { 0.6f, 0.6f }, { 0.99f, 0.95f },
                                          { 0.0f, 0.0f } })
    {
        host.processor->placeSoundObstacle(1, wanted);
        EXPECT_FLOAT_EQ(host.processor->storedValue("soundObstacleB"), placed) << wanted;
    }
    // The panels are numbered 0 and 1. A number beyond them must not end up at another panel.
    host.processor->placeSoundObstacle(2, 0.5f);
    EXPECT_EQ(host.processor->storedValue("soundObstacleA"), 0.0f);
}

TEST(SoundPage, showsAPulseInOneSweep)
{
    SoundPage host { { "soundGuide", 1.0f }, { "soundListen", 0.0f } };
    host.render(480);
    host.processor->post({ .kind = ActionKind::startPulse });
    host.render(4800);
    // Held by reference, so the checks after the next render see the picture of that moment and
    // not a copy of this one.
    const Snapshot& shown = host.inside.snapshot();
    EXPECT_EQ(shown.soundSettings.pulseNumber, 1);
    EXPECT_TRUE(shown.guideScope.complete);
    const auto& points = shown.guideScope.points;
    const auto loud = [](const auto& point) { return point.inputHigh > 0.01f; };
    EXPECT_EQ(std::count_if(points.begin(), points.begin() + 30, loud), 0);    // it has 1.2 ms to go
    EXPECT_GT(std::count_if(points.begin(), points.end(), loud), 100);

    // A key looks at what comes next.
    host.send(MidiMessage::noteOn(1, 60, 0.8f));
    host.render(1920);
    EXPECT_FALSE(shown.guideScope.complete);
}
} // namespace kelmo
