// The spectrum of the tube's sound before and after the effect.
#pragma once

#include <algorithm>
#include <array>
#include <atomic>
#include <cstddef>
#include <cstdint>
#include <memory>

namespace kelmo::guideSpectrum
{
using Ring = std::array<float, 8192>;

// The newest samples on both sides of the effect.
struct Frame
{
    Ring input {};
    Ring output {};
    double sampleRate = 0.0;
    std::uint64_t serial = 0;          // counts publications
    std::int32_t writeIndex = 0;
    std::int32_t count = 0;            // valid samples
    std::int32_t effectType = 0;       // when it was published

    void push(float inputSample, float outputSample) noexcept
    {
        input[(std::size_t) writeIndex] = inputSample;
        output[(std::size_t) writeIndex] = outputSample;
        writeIndex = (writeIndex + 1) % (std::int32_t) input.size();
        count = std::min(count + 1, (std::int32_t) input.size());
    }
};

// Carries the frame from the audio thread, which never waits, to the editor, which does.
class Capture
{
public:
    void restart(double sampleRate) noexcept;                                  // audio thread
    void add(float input, float output, std::int32_t effectType) noexcept;     // audio thread
    bool read(Frame& target) noexcept;                                         // false when target is up to date

private:
    Frame live;
    Frame published;
    std::atomic_flag busy;
    std::int32_t sincePublished = 0;    // samples
};

using Levels = std::array<float, std::tuple_size_v<Ring> / 2 + 1>;    // dB by bin, -100 and up

struct Spectrum
{
    Levels input {};
    Levels output {};
    float binWidth = 0.0f;                    // hertz
    std::int32_t binCount = 0;                // 0 while too little has been heard
};

// Message thread. Large: give it a place of its own.
class Analyzer
{
public:
    Analyzer();
    ~Analyzer();

    // 2 to the power of the order is the number of samples looked at; 11 to 13. The answer stands until the next call.
    const Spectrum& analyze(const Frame& frame, int order);

private:
    struct Transform;
    static constexpr int smallestOrder = 11;

    void measure(const Ring& ring, std::int32_t writeIndex, Transform& transform, Levels& levels);

    std::array<std::unique_ptr<Transform>, 3> transforms;
    std::array<float, 2 * std::tuple_size_v<Ring>> work {};
    Spectrum spectrum;
};
} // namespace kelmo::guideSpectrum
