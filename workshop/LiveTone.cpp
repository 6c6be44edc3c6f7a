// From a reading to a pitch, and from the pitch to a sample.
#include "workshop/LiveTone.h"

#include "common/Turn.h"
#include "sound/Pitch.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
constexpr double readingsPerSecond = 240.0;
// A glide only comes ever closer to zero, so below this level a fade counts as finished.
constexpr float silentLevel = 1.0e-6f;
constexpr float widestPan = 0.82f;

struct Partials
{
    float second;
    float third;
};
// Indexed by the value of Timbre, so the rows must keep the order of its enumerators.
constexpr Partials partials[] = { { 0.08f, 0.17f }, { 0.28f, 0.11f }, { 0.16f, 0.36f } };    // by Timbre

// The nearest note of the set. One that sounds already stays until another is clearly nearer, else it would flutter.
float snapped(float frequency, float before, std::uint32_t classes) noexcept
{
    const auto noteOf = [](float hertz) { return 12.0f * std::log2(hertz / 440.0f) + 69.0f; };
    const float note = noteOf(frequency);
    // The set may have gaps, so the search starts from the semitones on both sides of the pitch.
    // At equal distance the lower note wins.
    const int low = workshopSound::nearestNote((int) std::floor(note), classes);
    const int high = workshopSound::nearestNote((int) std::ceil(note), classes);
    int chosen = std::abs(note - (float) high) < std::abs(note - (float) low) ? high : low;

    const auto last = (int) std::round(noteOf(before));
    // The range is checked first, because a negative note would give a negative shift. A note that
    // is no longer in the set is not held.
    const bool allowed = last >= 0 && last <= 127 && (classes >> last % 12 & 1u) != 0;
    // With 60 sounding and 61 as the candidate, a pitch of 60.55 stays: 0.45 + 0.15 is more than
    // 0.55. At 60.6 it is 0.55 against 0.6, and the tone moves on.
    if (allowed && std::abs(note - (float) chosen) + 0.15f > std::abs(note - (float) last))
        chosen = last;
    return 440.0f * std::exp2(((float) chosen - 69.0f) / 12.0f);
}
} // namespace

Measurement toneOf(const Reading& reading, int root) noexcept
{
    // Clamping would let a NaN through, and once in a gliding value it would never leave. The
    // default Measurement has a gain of 0, so the tone fades out instead.
    for (const double part : { reading.value, reading.pitch, reading.level, reading.brightness, reading.pan })
        if (!std::isfinite(part))
            return {};
    const auto share = [](double part) { return (float) std::clamp(part, 0.0, 1.0); };
    // With root 0 the pitch runs over two octaves, from 110 to 440 Hz, and each semitone of the
    // root shifts that range. The gain lies between 0.09 and 0.18.
    return { reading.value,
             110.0f * std::exp2(2.0f * share(reading.pitch) + (float) root / 12.0f),
             0.09f + 0.09f * share(reading.level),
             share(reading.brightness),
             std::clamp((float) reading.pan, -widestPan, widestPan) };
}

void LiveTone::take(const Measurement& measured, const Listening& listening) noexcept
{
    // The note as it was played, already snapped. It must be saved before the new reading replaces
    // it.
    const float before = reading.frequency;
    reading = measured;
    if (listening.pitchClasses != 0)
        reading.frequency = snapped(reading.frequency, before, listening.pitchClasses);
    // At 48000 Hz a reading lasts 200 samples. This sample is the first of them, so 199 remain to
    // be counted down. The lower limit keeps the count from going negative at very low rates.
    countdown = std::max(1, (int) (listening.sampleRate / readingsPerSecond)) - 1;
}

Stereo LiveTone::play(const Listening& listening) noexcept
{
    const float glide = listening.glide;
    const float target = listening.observable != nullptr ? listening.level * reading.gain : 0.0f;
    level += (target - level) * glide;
    // Both conditions are needed: a tone that is just starting is as quiet, but has a target above
    // zero. The exact 0 makes sounds() false, and pitch and phase rest until the tone returns.
    if (target == 0.0f && level < silentLevel)
    {
        level = 0.0f;
        return {};
    }
    frequency += (reading.frequency - frequency) * glide;
    phase += frequency / listening.sampleRate;
    // One subtraction is enough as long as the frequency is below the sample rate.
    if (phase >= 1.0)
        phase -= 1.0;
    const double angle = fullTurn * phase;
    // These two values serve all three partials. At a quarter turn the sine is 1 and the third
    // partial gives (3 - 4) * 1 = -1, the sine of three quarters.
    const auto sine = (float) std::sin(angle), cosine = (float) std::cos(angle);

    pan += (reading.pan - pan) * glide;
    // While the tone fades out there is no observable to ask, so the weights glide towards those
    // of the soft timbre.
    const Timbre timbre = listening.observable != nullptr ? listening.observable->timbre : Timbre::soft;
    const Partials weights = partials[(std::size_t) timbre];
    second += (reading.brightness * weights.second - second) * glide;
    third += (reading.brightness * weights.third - third) * glide;

    // The sines of twice and three times the angle.
    const float wave = sine + second * 2.0f * sine * cosine + third * (3.0f - 4.0f * sine * sine) * sine;
    return sidesAt(pan) * (level * wave);
}
} // namespace kelmo
