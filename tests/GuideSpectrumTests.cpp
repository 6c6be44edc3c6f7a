// The spectrum of the tube's sound, from the audio thread to the editor.
#include "sound/GuideSpectrum.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

using namespace kelmo::guideSpectrum;

TEST(GuideSpectrum, showsATonesLevelAtItsPitch)
{
    const auto frame = std::make_unique<Frame>();
    frame->sampleRate = 48000.0;
    const auto analyzer = std::make_unique<Analyzer>();
    const auto play = [&frame](int samples)
    {
        // One period is 16 samples, and 48000 / 16 is 3000 Hz. The phase comes from writeIndex, so
        // the tone goes on smoothly from one call to the next.
        for (int n = 0; n < samples; ++n)    // 3000 Hz
            frame->push((float) std::sin(2.0 * std::numbers::pi * frame->writeIndex / 16.0), 0.0f);
    };
    play(8191);
    // Order 13 needs 8192 samples and one is missing, so there are no bins yet. Order 12 needs
    // 4096.
    EXPECT_EQ(analyzer->analyze(*frame, 13).binCount, 0);
    EXPECT_EQ(analyzer->analyze(*frame, 12).binCount, 2049);

    play(5000);    // the newest samples now lie across the end of the ring
    // Orders below 11 or above 13 are taken as the nearest of these.
    for (const auto& [order, size] : { std::pair { 3, 2048 }, { 11, 2048 }, { 12, 4096 }, { 13, 8192 }, { 20, 8192 } })
    {
        const Spectrum& spectrum = analyzer->analyze(*frame, order);
        ASSERT_EQ(spectrum.binCount, size / 2 + 1);
        EXPECT_FLOAT_EQ(spectrum.binWidth, 48000.0f / (float) size);
        for (int bin = 0; bin < spectrum.binCount; ++bin)
        {
            // The tone falls exactly on bin size / 16, for example bin 128 of 2048 samples. The
            // eight bins to either side may hold some of its spread.
            const bool isFarFromTone = std::abs(bin - size / 16) > 8;
            ASSERT_LT(spectrum.input[(std::size_t) bin], isFarFromTone ? -80.0f : 0.02f) << bin;
            ASSERT_EQ(spectrum.output[(std::size_t) bin], -100.0f);
        }
        EXPECT_NEAR(spectrum.input[(std::size_t) size / 16], 0.0f, 0.02f);
    }
}

TEST(GuideSpectrum, reachesTheEditorTwentyTimesASecond)
{
    const auto capture = std::make_unique<Capture>();
    const auto frame = std::make_unique<Frame>();
    capture->restart(48000.0);
    int frames = 0;
    for (int n = 0; n < 48000; ++n)
    {
        capture->add((float) n, 0.0f, 7);
        frames += capture->read(*frame);
    }
    EXPECT_EQ(frames, 20);
    EXPECT_EQ(frame->effectType, 7);
    // The last sample was 47999, and the ring holds 8192, so its oldest is 39808. writeIndex
    // points at it because it is the next to be overwritten.
    EXPECT_EQ(frame->input[(std::size_t) frame->writeIndex], 48000.0f - 8192.0f);    // the oldest
}
