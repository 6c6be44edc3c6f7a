// The automation curves that the host draws through the next block, collected point by point. Audio thread.
#pragma once

#include "performance/Automation.h"

#include <juce_audio_processors/juce_audio_processors.h>

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

namespace kelmo
{
class HostCurves
{
public:
    explicit HostCurves(std::size_t parameterCount);

    void begin(int length, bool anew) noexcept;                     // anew: no curve goes on from the block before
    // A point of the parameter at this place, which has this latest value. False: the block cannot take it.
    bool add(std::size_t place, const juce::RangedAudioParameter&, float latest, int offset, float value) noexcept;
    void end() noexcept { blockLength = 0, count = 0; }             // the block has been played

    std::span<const AutomationPoint> points() const noexcept { return std::span(collected).first(count); }
    std::span<const float> base() const noexcept { return starts; } // by place: the value before the first point

private:
    struct Curve
    {
        std::uint64_t block = 0;                                    // the last one with a point of this parameter
        std::int32_t upTo = 0;                                      // the offset of its last point there
        float end = 0.0f;                                           // and that point's value, 0 to 1
    };

    std::vector<AutomationPoint> collected;
    std::size_t count = 0;
    int blockLength = 0;                                            // 0: no block is being collected
    std::uint64_t block = 0;                                        // the number of the one that is
    std::vector<Curve> curves;                                      // these two: by place
    std::vector<float> starts;
};
} // namespace kelmo
