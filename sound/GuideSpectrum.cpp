// How the sound around the effect becomes a spectrum: captured while it plays, measured when the editor looks.
#include "sound/GuideSpectrum.h"

#include <juce_dsp/juce_dsp.h>

#include <algorithm>
#include <cmath>

namespace kelmo::guideSpectrum
{
// Samples from both sides of the effect go into a live ring, and about twenty times a second the
// whole frame is copied to a published one under a flag. The editor copies that out with read, and
// analyze then windows the newest samples, transforms them and turns the bins into decibels. The
// audio side only tries the flag and moves on, while the reader yields until it is free. The live
// frame has no lock, so restart and add belong on the same thread.
void Capture::restart(double sampleRate) noexcept
{
    live.writeIndex = 0;
    live.count = 0;
    live.sampleRate = sampleRate;
    // The serial is not reset, so the next frame published still differs from the one the reader
    // holds.
    sincePublished = 0;
}

void Capture::add(float input, float output, std::int32_t effectType) noexcept
{
    live.push(input, output);
    const bool due = ++sincePublished >= (std::int32_t) (live.sampleRate / 20.0);
    if (!due || busy.test_and_set(std::memory_order_acquire))
        return;    // while the editor reads, the next sample tries again
    sincePublished = 0;
    live.effectType = effectType;
    ++live.serial;
    published = live;
    busy.clear(std::memory_order_release);
}

bool Capture::read(Frame& target) noexcept
{
    while (busy.test_and_set(std::memory_order_acquire))
        juce::Thread::yield();
    // Both serials start at 0, so a fresh target gets false until something has been published.
    const bool isNew = published.serial != target.serial;
    if (isNew)
        target = published;
    busy.clear(std::memory_order_release);
    return isNew;
}

struct Analyzer::Transform
{
    explicit Transform(int order)
        : fft(order), window((std::size_t) fft.getSize(), juce::dsp::WindowingFunction<float>::hann)
    {
    }

    juce::dsp::FFT fft;
    juce::dsp::WindowingFunction<float> window;    // normalised: a windowed tone keeps its level
};

Analyzer::Analyzer()
{
    for (std::size_t i = 0; i < transforms.size(); ++i)
        transforms[i] = std::make_unique<Transform>(smallestOrder + (int) i);
}

Analyzer::~Analyzer() = default;

const Spectrum& Analyzer::analyze(const Frame& frame, int order)
{
    const int index = std::clamp(order - smallestOrder, 0, (int) transforms.size() - 1);
    Transform& transform = *transforms[(std::size_t) index];
    const int size = transform.fft.getSize();
    spectrum.binWidth = (float) (frame.sampleRate / size);
    // The negated comparison also turns away a rate that is not a number.
    if (frame.count < size || !(spectrum.binWidth > 0.0f))
    {
        spectrum.binCount = 0;
        return spectrum;
    }
    spectrum.binCount = size / 2 + 1;
    measure(frame.input, frame.writeIndex, transform, spectrum.input);
    measure(frame.output, frame.writeIndex, transform, spectrum.output);
    return spectrum;
}

void Analyzer::measure(const Ring& ring, std::int32_t writeIndex, Transform& transform, Levels& levels)
{
    const auto size = (std::size_t) transform.fft.getSize();
    // With writeIndex 100 and 2048 samples this gives 6244, and the walk wraps at 8192 to end at
    // 99, the newest sample.
    const std::size_t oldest = ((std::size_t) writeIndex + ring.size() - size) % ring.size();
    for (std::size_t i = 0; i < size; ++i)
        work[i] = ring[(oldest + i) % ring.size()];
    transform.window.multiplyWithWindowingTable(work.data(), size);
    // The transform works in place and needs room for twice its size, hence the length of work.
    transform.fft.performFrequencyOnlyForwardTransform(work.data(), true);

    for (std::size_t bin = 0; bin <= size / 2; ++bin)
    {
        const bool hasTwin = bin > 0 && bin < size / 2;    // half of such a tone is in the mirrored bin
        const float magnitude = work[bin] * (hasTwin ? 2.0f : 1.0f) / (float) size;
        levels[bin] = magnitude > 0.0f ? std::max(20.0f * std::log10(magnitude), -100.0f) : -100.0f;
    }
}
} // namespace kelmo::guideSpectrum
