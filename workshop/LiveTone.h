// "Live sound": the measurement of the open room as a tone that glides with it.
#pragma once

#include "common/Stereo.h"
#include "rooms/Room.h"

#include <cstdint>

namespace kelmo
{
// What a reading asks of the tone.
struct Measurement
{
    double value = 0.0;                  // in the observable's unit
    float frequency = 110.0f;            // hertz
    float gain = 0.0f;
    float brightness = 0.0f;             // 0 to 1
    float pan = 0.0f;                    // -0.82 to 0.82
};
Measurement toneOf(const Reading&, int root) noexcept;

// What the player has set for it.
struct Listening
{
    const Observable* observable = nullptr;    // null: there is nothing to hear, and the tone fades out
    float level = 0.0f;
    int root = 0;                              // semitones above C
    std::uint32_t pitchClasses = 0;            // which ones the tone may have; 0: any pitch
    double sampleRate = 48000.0;
    float glide = 0.0f;                        // share of the way to a new value that one sample takes
};

struct LiveTone
{
    static constexpr float loudestInTake = 0.17f;    // that a stored take can keep, of both gain and level

    Measurement reading;                 // the latest; its frequency as it is played
    double phase = 0.0;                  // turns, below 1
    float frequency = 110.0f;            // these five glide towards the reading
    float level = 0.0f;
    float second = 0.0f;                 // weights of the two upper partials
    float third = 0.0f;
    float pan = 0.0f;
    std::int32_t countdown = 0;          // samples until the next reading

    bool sounds() const noexcept { return level > 0.0f; }
    bool isDue() const noexcept { return countdown <= 0; }

    // The next sample. `measure` returns a Reading, and is asked 240 times a second.
    template <typename Measure> Stereo next(const Listening& listening, Measure measure)
    {
        if (listening.observable == nullptr)
            countdown = 0;
        else if (countdown > 0)
            --countdown;
        else
            take(toneOf(measure(), listening.root), listening);
        return play(listening);
    }

private:
    void take(const Measurement&, const Listening&) noexcept;
    Stereo play(const Listening&) noexcept;
};
} // namespace kelmo
