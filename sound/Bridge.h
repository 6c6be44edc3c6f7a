// Where something cuts a sound, the step that would click fades out within milliseconds.
#pragma once

#include "common/Stereo.h"

#include <cmath>
#include <utility>

namespace kelmo
{
// What a sample leaves of a sound that was cut.
inline float fadeOutFactor(double sampleRate) noexcept { return std::exp(-1.0f / ((float) sampleRate * 0.004f)); }

// Raise it for single events, such as a new page or a cleared tank. Under a value that a host automates it would be
// raised with every sample, and dull the sound for as long as the value moves.
template <typename Sample> class Bridge
{
public:
    void prepare(double sampleRate) noexcept
    {
        forget();
        decay = fadeOutFactor(sampleRate);
    }
    void forget() noexcept                            // after a silence: what comes next begins, and cuts nothing
    {
        heard = gap = {};
        raised = sounded = false;
    }
    void raise() noexcept { raised = sounded; }       // before the first sample that follows the cut
    bool isRaised() const noexcept { return raised; }
    bool hasSounded() const noexcept { return sounded; }
    void scale(float gain) noexcept { heard = heard * gain; }    // where a gain behind the bridge jumps with the cut

    Sample next(Sample sound) noexcept
    {
        gap = (std::exchange(raised, false) ? heard - sound : gap) * decay;
        if (peakOf(gap) < inaudible)
            gap = {};
        sounded = true;
        return heard = sound + gap;
    }

private:
    static constexpr float inaudible = 1.0e-9f;

    Sample heard {};             // the latest sample
    Sample gap {};               // between what was heard and what the cut left of it, fading
    float decay = 0.0f;          // factor per sample
    bool raised = false;
    bool sounded = false;        // since the last silence
};
} // namespace kelmo
