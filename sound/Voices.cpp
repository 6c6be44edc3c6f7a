// Each event rings like a struck thing: five sines with the ratios and decays of wood, glass, steel or rubber.
#include "sound/Voices.h"

#include "common/Turn.h"
#include "sound/Pitch.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
// Starts voices for events, picks the slot a new one may take, and adds up all that ring.
// startedVoice fills in what instruments share, such as place, reverb share and attack, then
// leaves the rest to the drum, the piano or the modal starter, which may overwrite it. A modal
// voice or drum becomes five rotating points with their loudness built in, while a piano note is
// scaled by amp as it plays. addVoices then moves each voice on by one sample and counts remaining
// down; at 0 the slot is free for voiceToUse.
struct ModalSet
{
    std::array<float, 5> ratios;   // to the note's frequency
    std::array<float, 5> gains;
    std::array<float, 5> decays;   // seconds until a partial has faded by 60 dB
};

// The material numbers of events and settings index these rows, so they must stay within 0 to 3.
// In the last row the strongest partial is the second; the first sounds an octave below it.
constexpr ModalSet materials[] = {
    { { 1.0f, 2.76f, 5.4f, 8.92f, 13.3f },
      { 1.0f, 0.37f, 0.15f, 0.08f, 0.04f },
      { 0.29f, 0.13f, 0.077f, 0.045f, 0.025f } },
    { { 1.0f, 2.32f, 3.75f, 6.12f, 9.71f },
      { 1.0f, 0.53f, 0.34f, 0.21f, 0.12f },
      { 1.29f, 0.82f, 0.67f, 0.36f, 0.17f } },
    { { 1.0f, 1.49f, 2.14f, 3.56f, 5.44f },
      { 1.0f, 0.7f, 0.43f, 0.33f, 0.22f },
      { 2.55f, 1.89f, 1.47f, 0.76f, 0.46f } },
    { { 0.5f, 1.0f, 1.51f, 2.84f, 4.7f },
      { 0.39f, 1.0f, 0.2f, 0.085f, 0.018f },
      { 0.17f, 0.18f, 0.11f, 0.065f, 0.03f } },
};
constexpr const ModalSet& rubber = materials[3];

// The overtones are gone within 0.29 seconds while the fundamental rings for 4.7, which leaves a
// nearly pure tone.
constexpr ModalSet fork {
    { 1.0f, 6.27f, 17.55f, 24.1f, 33.0f },
    { 1.0f, 0.17f, 0.11f, 0.04f, 0.01f },
    { 4.7f, 0.29f, 0.12f, 0.07f, 0.03f }
};
constexpr ModalSet gong {
    { 1.0f, 1.37f, 2.09f, 2.54f, 4.11f },
    { 0.78f, 0.69f, 0.55f, 0.34f, 0.26f },
    { 3.37f, 2.4f, 1.7f, 1.1f, 0.58f }
};
constexpr ModalSet string {
    { 1.0f, 2.01f, 3.04f, 4.09f, 5.18f },
    { 1.0f, 0.5f, 0.29f, 0.24f, 0.13f },
    { 1.0f, 0.72f, 0.48f, 0.31f, 0.21f }
};
constexpr ModalSet drop {
    { 1.0f, 1.51f, 2.06f, 3.22f, 5.73f },
    { 1.0f, 0.59f, 0.34f, 0.19f, 0.09f },
    { 0.29f, 0.22f, 0.14f, 0.067f, 0.033f }
};
// The first two partials lie 0.4 percent apart and beat slowly against each other, about 1.8 times
// a second at 440 Hz.
constexpr ModalSet pad {
    { 1.0f, 1.004f, 2.0f, 2.996f, 4.02f },
    { 0.72f, 0.54f, 0.22f, 0.12f, 0.064f },
    { 2.8f, 2.5f, 1.8f, 1.4f, 0.9f }
};
// Ratios of 1, 1.25 and 1.5 form a major chord, so overlapping waves sound as a harmony on one
// note.
constexpr ModalSet reinforcement {
    { 1.0f, 1.25f, 1.5f, 2.0f, 3.0f },
    { 0.8f, 0.5f, 0.47f, 0.31f, 0.16f },
    { 0.59f, 0.44f, 0.49f, 0.37f, 0.26f }
};

// Indexed by Instrument. Null for the piano, which startedVoice sends elsewhere, and for the
// resonators, whose set depends on the event. The drum equals count and would read past the end,
// so it must be handled before this lookup.
constexpr const ModalSet* instrumentSets[] = { nullptr, nullptr, &fork, &gong, &string, &drop, &pad };
static_assert(std::size(instrumentSets) == (std::size_t) Instrument::count);

constexpr std::array<float, 5> drumRatios { 1.0f, 1.59f, 8.47f, 15.81f, 28.43f };
constexpr std::array<float, 5> drumGains { 0.51f, 0.18f, 0.24f, 0.24f, 0.15f };
constexpr std::array<float, 5> drumTimes { 0.1f, 0.1f, 0.052f, 0.052f, 0.052f };   // seconds to fade by 4 nepers
constexpr double drumLength = 0.16;                                                // seconds

// How the water's events differ from each other whatever instrument plays them.
struct WaveTimbre
{
    float frequency;
    float decay;
};
// Both values are factors: a drop sounds an octave higher, and a reflection fades in about a third
// of the time.
constexpr WaveTimbre waveTimbre(Contact contact) noexcept
{
    switch (contact)
    {
        case Contact::drop:    return { 2.0f, 1.0f };
        case Contact::reflect: return { 0.84f, 0.31f };
        case Contact::cancel:  return { 0.75f, 1.0f };
        default:               return { 1.0f, 1.0f };
    }
}

// The tank's material is heard only in reflections; the other water events have sets of their own.
const ModalSet& waveSet(Contact contact, int tankMaterial) noexcept
{
    switch (contact)
    {
        case Contact::reflect: return materials[tankMaterial];
        case Contact::overlap: return reinforcement;
        case Contact::cancel:  return rubber;
        default:               return drop;
    }
}

// A ball on a wall: the wall gives the fundamental, the ball colours what is above it.
ModalSet struckSet(const Impact& impact, const VoiceSettings& settings, float& longestDecay) noexcept
{
    // A negative material means that the event names none, and the setting fills in.
    const ModalSet& ball = materials[impact.material >= 0 ? impact.material : settings.ballMaterial];
    const bool onWall = impact.contact == Contact::wall || impact.contact == Contact::peg;
    // Without a wall or peg the ball is blended with itself. The weights 0.65 and 0.35 add up to
    // 1, so its own set comes out unchanged.
    const ModalSet& other = !onWall ? ball
                                    : materials[impact.wallMaterial >= 0 ? impact.wallMaterial : settings.wallMaterial];
    // The longer of the two fundamentals decides how long the voice is kept, even when the wall's
    // own is short.
    longestDecay = std::max(ball.decays[0], other.decays[0]);

    ModalSet mixed = other;
    // Partial 0 is skipped and stays the wall's. A steel ball on wood gets a second ratio of 0.65
    // * 2.76 + 0.35 * 1.49, about 2.32.
    for (std::size_t k = 1; k < 5; ++k)
    {
        mixed.ratios[k] = 0.65f * other.ratios[k] + 0.35f * ball.ratios[k];
        mixed.gains[k] = 0.65f * other.gains[k] + 0.35f * ball.gains[k];
        mixed.decays[k] = 0.65f * other.decays[k] + 0.35f * ball.decays[k];
    }
    return mixed;
}

// The first match wins: the instrument's own set, then the water event's, then the string's, and
// at last the blend of ball and wall. Each way out also sets longestDecay, from which startModal
// works out the length of the voice.
ModalSet modalSet(const Impact& impact, const VoiceSettings& settings, float& longestDecay) noexcept
{
    const ModalSet* set = instrumentSets[(std::size_t) settings.instrument];
    if (set == nullptr && isWaveEvent(impact.contact))
        set = &waveSet(impact.contact, settings.tankMaterial);
    if (set == nullptr && impact.contact == Contact::string)
        set = &string;
    if (set == nullptr)
        return struckSet(impact, settings, longestDecay);
    longestDecay = set->decays[0];
    return *set;
}

// `nepers` is how far the partial fades in `seconds`.
Partial startedPartial(double frequency, float level, double nepers, double seconds, double sampleRate) noexcept
{
    const double angle = fullTurn * frequency / sampleRate;
    // Multiplied once per sample, the factor reaches exp(-nepers) after the given seconds. 6.91
    // nepers are a factor of 1000, or 60 dB.
    const double factor = std::exp(-nepers / (seconds * sampleRate));
    // The point starts with re at 0 and the level in im, so the sine begins at its zero crossing
    // and does not click.
    return { 0.0f, level, (float) (factor * std::sin(angle)), (float) (factor * std::cos(angle)) };
}

void startDrum(Voice& voice, int note, const VoiceSettings& settings) noexcept
{
    // Note 38 gives 178 Hz, and 32 notes make an octave, so the drum follows the melody only
    // loosely. Note 70 would give 356 Hz and is held at 320.
    const float frequency = std::clamp(178.0f * std::exp2((float) (note - 38) / 32.0f), 92.0f, 320.0f);
    for (std::size_t k = 0; k < 5; ++k)
        voice.partials[k] = startedPartial(frequency * drumRatios[k], drumGains[k] * voice.amp, 4.0, drumTimes[k],
                                           settings.sampleRate);
    voice.remaining = (std::int32_t) (drumLength * settings.sampleRate);
    // The drum's fading is in its partials. amp serves only as its weight from here on, and a
    // factor of 1 keeps that steady.
    voice.ampDecay = 1.0f;
    voice.envStep = 4.0f * settings.fadeInStep;
}

void startPiano(Voice& voice, const Impact& impact, int note, float velocity, const VoiceSettings& settings,
                const Piano& piano) noexcept
{
    struct { float strength, seconds; } touch { 1.0f, 0.91f };
    if (impact.contact == Contact::fusion)
        touch = { 1.0f, 1.7f };
    else if (impact.contact == Contact::reflect)
        touch = { 0.67f, 0.48f };
    else if (impact.contact == Contact::cancel)
        touch = { 0.58f, 0.32f };

    const float strength = velocity * touch.strength;
    // Heights from -3.33 to 3.33 become 0 to 1, and brightness falls from 1 to 0.76 on the way up.
    const float depth = 0.15f * impact.position.y + 0.5f;
    const float brightness = depth < 0.0f ? 1.0f : 1.0f - 0.24f * std::min(depth, 1.0f);
    voice.piano = piano.play(note, strength, settings.sampleRate);
    // Replaces the amp from startedVoice. The added 0.15 keeps the softest notes audible; full
    // strength gives 0.93 before brightness and gain.
    voice.amp = settings.gain * brightness * (0.78f * std::pow(strength, 1.35f) + 0.15f);
    voice.remaining = voice.piano.length();
    // 2.08 nepers take the note down to one eighth in the given time. Here the fading is heard,
    // because addVoices multiplies the piano by amp.
    voice.ampDecay = (float) std::exp(-2.08 / (settings.sampleRate * touch.seconds * settings.decay));
}

float modalDecay(const Impact& impact, const VoiceSettings& settings) noexcept
{
    // Water events return early, so neither the decay setting nor a mass affects them.
    if (isWaveEvent(impact.contact))
        return waveTimbre(impact.contact).decay;
    float decay = settings.decay;
    // A mass of 0.35 changes nothing and twice that rings about 13 percent longer. Without a mass
    // the factor is left out.
    if (impact.mass > 0.0f)
        decay *= std::clamp(std::pow(impact.mass / 0.35f, 0.18f), 0.64f, 1.5f);
    return impact.contact == Contact::fusion ? decay * 1.64f : decay;
}

float modalFrequency(const Impact& impact, int note, Instrument instrument) noexcept
{
    float frequency = 440.0f * std::exp2((float) (note - 69) / 12.0f);
    // Height bends water events by up to 0.38 octaves, downwards for a positive y: at 3.3333 the
    // factor is about 0.77.
    if (isWaveEvent(impact.contact))
        frequency *= std::exp2(-0.38f * std::clamp(impact.position.y / 3.3333f, -1.0f, 1.0f))
                     * waveTimbre(impact.contact).frequency;
    return instrument == Instrument::gong ? frequency * 0.5f : frequency;
}

void startModal(Voice& voice, const Impact& impact, int note, float velocity, const VoiceSettings& settings) noexcept
{
    float longestDecay = 0.0f;
    const ModalSet set = modalSet(impact, settings, longestDecay);
    const float frequency = modalFrequency(impact, note, settings.instrument);
    const float decay = modalDecay(impact, settings);
    // A radius of 0.31 is neutral and twice that gives 1.41. The upper limit of 1.7 matches the
    // length reserved below, so even the largest body has its fundamental down by 60 dB when the
    // voice ends.
    const float sizeDecay = std::clamp(std::sqrt(impact.radius / 0.31f), 0.56f, 1.7f) * decay;
    const float level = isWaveEvent(impact.contact) ? 0.75f * velocity * settings.gain : voice.amp;
    // Soft or grazing hits sound duller, because only the partials above the first are reduced. At
    // velocity 0.5 without grazing they keep 0.68 of the level.
    const float overtones = level * (1.0f - 0.48f * impact.grazing) * (0.64f * velocity + 0.36f);

    // A partial that is passed over keeps the zeros of the new voice and stays silent.
    for (std::size_t k = 0; k < 5; ++k)
        if (set.ratios[k] * frequency <= 0.44 * settings.sampleRate)   // higher ones would fold back as false tones
            voice.partials[k] = startedPartial(set.ratios[k] * frequency, set.gains[k] * (k == 0 ? level : overtones),
                                               6.91, sizeDecay * set.decays[k], settings.sampleRate);

    const double seconds = longestDecay * decay;
    voice.remaining = (std::int32_t) std::lround(1.7 * seconds * settings.sampleRate);
    // For the modal sets this fades only the weight in amp, roughly in step with the partials, so
    // that old voices count less and are the first to be replaced.
    voice.ampDecay = (float) std::exp(-6.91 / (seconds * settings.sampleRate));
    if (settings.instrument == Instrument::pad)
    {
        // The pad swells over 36 milliseconds in place of the common attack, and sends more to the
        // reverb.
        voice.envStep = (float) (1.0 / (0.036 * settings.sampleRate));
        voice.send = std::min(voice.send + 0.22f, 0.95f);
    }
}

float modalSample(Voice& voice) noexcept
{
    float sum = 0.0f;
    for (Partial& partial : voice.partials)
    {
        // Both new coordinates need the old re, so it is replaced only after im has been worked
        // out.
        const float re = partial.c * partial.re + partial.s * partial.im;
        partial.im = partial.c * partial.im - partial.s * partial.re;
        partial.re = re;
        sum += re;
    }
    return sum;
}
} // namespace

Voice startedVoice(const Impact& impact, int note, float velocity, const VoiceSettings& settings,
                   const Piano& piano) noexcept
{
    const bool wave = isWaveEvent(impact.contact);
    const float halfWidth = !wave ? 5.0f : settings.wideTank ? 4.62f : 2.9f;

    // Starts from an empty voice: the starters rely on zeroed partials, and on a null piano for
    // every other instrument.
    Voice voice;
    voice.sides = sidesAt(std::clamp(impact.position.x / halfWidth, -0.98f, 0.98f));
    voice.send = std::clamp(0.44f - 0.16f * impact.position.y, 0.08f, 0.9f);
    // Must be set before the starters run, since the drum and the struck sounds build this level
    // into their partials.
    voice.amp = (wave ? 0.46f : 0.34f) * velocity * settings.gain;
    voice.envStep = settings.fadeInStep;

    if (settings.instrument == Instrument::drum)
        startDrum(voice, note, settings);
    else if (settings.instrument == Instrument::piano)
        startPiano(voice, impact, note, velocity, settings, piano);
    else
        startModal(voice, impact, note, velocity, settings);
    return voice;
}

Voice& voiceToUse(std::array<Voice, voiceCount>& voices) noexcept
{
    Voice* quietest = &voices[0];
    for (Voice& voice : voices)
    {
        // A free slot is taken at once, whatever its amp still says. Only when all are busy does
        // the smallest amp decide, the earlier voice winning a tie.
        if (voice.remaining == 0)
            return voice;
        if (voice.amp < quietest->amp)
            quietest = &voice;
    }
    return *quietest;
}

float addVoices(std::array<Voice, voiceCount>& voices, Stereo& sum, Stereo& reverb, float fadeOutSamples) noexcept
{
    // Through the references, each voice would wait for the memory that the one before has written.
    Stereo dry = sum, wet = reverb;
    float weight = 0.0f;
    for (Voice& voice : voices)
    {
        if (voice.remaining <= 0)
            continue;
        // Only the piano is multiplied by amp here; the other voices had their level built in at
        // the start, and would otherwise be scaled twice.
        const float sample = voice.piano.lower != nullptr ? voice.piano.next() * voice.amp : modalSample(voice);
        voice.env = std::min(voice.env + voice.envStep, 1.0f);
        voice.last = voice.sides * (sample * voice.env);
        dry += voice.last;
        wet += voice.last * voice.send;
        const auto samplesLeft = (float) voice.remaining;
        // This shapes the returned weight and not the sound: with 120 samples left of a 480-sample
        // fade, the voice counts for a quarter.
        const float fade = samplesLeft < fadeOutSamples ? samplesLeft / fadeOutSamples : 1.0f;   // dividing is slow
        weight += std::min(fade, voice.env) * voice.amp;

        voice.amp *= voice.ampDecay;
        // A voice that ends by itself clears its last output, so that nothing is left to fade out
        // when the slot is used again.
        if (--voice.remaining == 0)
            voice.last = {};
    }
    sum = dry;
    reverb = wet;
    return weight;
}
} // namespace kelmo
