// Up to 48 notes ring at once, on the sampled piano or on banks of five fading sines: wood, glass, steel, gong, string.
#pragma once

#include "common/Events.h"
#include "common/SharedChoices.h"
#include "common/Stereo.h"
#include "sound/Piano.h"

#include <array>
#include <cstdint>
#include <iterator>
#include <limits>

namespace kelmo
{
inline constexpr int voiceCount = 48;

enum class Instrument : std::int32_t { piano, resonators, fork, gong, string, drop, pad, count, drum = count };
static_assert(std::size(instrumentNames) == (std::size_t) Instrument::count);   // the drum is not on offer

// A gain that moves to its target in a straight line, so that no change clicks.
struct GainRamp
{
    float current = 0.0f;
    float target = 0.0f;
    float step = 0.0f;               // per sample
    std::int32_t remaining = 0;      // samples
    std::int32_t length = 1;         // samples from any value to the next target
    bool silent = false;             // nothing sounds yet: the next target counts at once

    void jumpTo(float gain) noexcept
    {
        current = target = gain;
        step = 0.0f;
        remaining = 0;
        silent = false;
    }
    void retarget(float gain) noexcept
    {
        if (silent)
            return jumpTo(gain);
        if (gain == target)
            return;
        target = gain;
        remaining = length;
        step = (gain - current) / (float) length;
    }
    float next() noexcept
    {
        if (remaining > 0)
            current = --remaining == 0 ? target : current + step;
        return current;
    }
};

// A sine that fades: the point (re, im) turns by one angle and shrinks by one factor every sample.
struct Partial
{
    float re = 0.0f;
    float im = 0.0f;
    float s = 0.0f;                  // sine and cosine of the angle, times the factor
    float c = 0.0f;
};

struct Voice
{
    std::array<Partial, 5> partials {};
    Stereo sides;                    // how loud each side plays it
    float amp = 0.0f;                // loudness: weighs in the limiter, tells which voice to steal; the piano's gain
    float ampDecay = 0.0f;           // factor per sample
    float env = 0.0f;                // attack, 0 to 1
    float envStep = 0.0f;            // per sample
    float send = 0.0f;               // share that goes to the reverb
    Piano::Note piano;               // empty for every other instrument
    Stereo last;                     // the latest output: a voice that is cut fades out from here
    std::int32_t remaining = 0;      // samples; 0: free
};

// What a voice needs to know besides its event when it starts.
struct VoiceSettings
{
    double sampleRate = 48000.0;
    float fadeInStep = 0.0f;         // attack per sample
    Instrument instrument = Instrument::piano;
    float gain = 1.0f;               // of the event type
    float decay = 1.0f;              // factor on all decay times
    std::int32_t ballMaterial = 0;   // for events that do not name theirs
    std::int32_t wallMaterial = 0;
    std::int32_t tankMaterial = 0;
    bool wideTank = false;           // the ellipse reaches further to the sides
};
Voice startedVoice(const Impact&, int note, float velocity, const VoiceSettings&, const Piano&) noexcept;

// The free voice, or else the quietest.
Voice& voiceToUse(std::array<Voice, voiceCount>&) noexcept;

// Adds the next sample of all voices, and what they send to the reverb; returns their loudness for the voice limiter.
float addVoices(std::array<Voice, voiceCount>&, Stereo& sum, Stereo& reverb, float fadeOutSamples) noexcept;

// An event that waits for its point on the musical grid.
struct PendingEvent
{
    Impact impact;
    std::int64_t due = 0;            // on the sample clock
};
inline constexpr int maxPendingEvents = 512;

// A note that follows its event a moment later.
struct ArpeggioNote
{
    Impact impact;
    std::int64_t due = 0;            // on the sample clock
    std::int32_t note = 0;
    std::int32_t channel = 0;        // 1 to 16; 0: not sent as MIDI
    float velocity = 0.0f;
};
inline constexpr int maxArpeggios = 256;

// A note that was sent to the host and still needs its end.
struct HeldNote
{
    std::int64_t startedAt = -1;     // on the sample clock; -1: not sounding
    std::int64_t offAt = -1;
    std::uint8_t velocity = 0;
};
using HeldOutputNotes = std::array<HeldNote, 16 * 128>;   // at (channel - 1) * 128 + note
inline constexpr std::int64_t noNoteOff = std::numeric_limits<std::int64_t>::max();
} // namespace kelmo
