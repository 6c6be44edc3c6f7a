// Notes, materials and the recorded piano: which pitch an event gets, and how it rings.
#include "sound/Pitch.h"
#include "sound/Voices.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

namespace kelmo
{
namespace
{
constexpr double rate = 48000.0;
// Built on first use and shared by all tests here. Some of them compare addresses of recordings,
// which makes sense only within one and the same piano.
const Piano& piano()
{
    static const Piano shared;
    return shared;
}

// A partial turns by a fixed angle per sample, with c and s as cosine and sine, both scaled by its
// decay. atan2 takes the angle from their ratio, so the decay drops out. For 440 Hz at 48000 the
// angle is 0.0576.
double hertz(const Partial& partial, double sampleRate = rate)
{
    return std::atan2(partial.s, partial.c) * sampleRate / (2.0 * std::numbers::pi);
}
// The length of (c, s) is the factor by which the partial shrinks with each sample, and e^-6.91 is
// about 0.001, or -60 dB. Valid only for voices started at the default rate, as no other can be
// passed in.
double secondsToFade60(const Partial& partial)   // a factor of e^-6.91
{
    return -6.91 / (rate * std::log(std::hypot(partial.s, partial.c)));
}

// At full velocity, with a fade-in that is complete after one step, so that a test sees the bare
// values. Material 1 is the glass and 2 the steel of the tests below.
Voice started(const Impact& impact, int note, Instrument instrument, double sampleRate = rate)
{
    return startedVoice(impact, note, 1.0f,
                        { .sampleRate = sampleRate, .fadeInStep = 1.0f, .instrument = instrument, .ballMaterial = 1,
                          .wallMaterial = 2 },
                        piano());
}

// Of the first half second, in decibels, without most of the bass: the ear hardly hears that.
double pianoLevel(int note, float velocity)
{
    std::array<Voice, voiceCount> voices {};
    voices[0] = startedVoice({}, note, velocity, { .sampleRate = rate, .fadeInStep = 1.0f }, piano());
    // Coefficient of a one-pole low-pass at 700 Hz, about 0.088. Subtracting what it follows
    // leaves the part above, whose mean square becomes the level.
    const double bassShare = 1.0 - std::exp(-2.0 * std::numbers::pi * 700.0 / rate);
    double bass = 0.0, energy = 0.0;
    for (int i = 0; i < 24000; ++i)
    {
        // Set to zero for each sample, because addVoices adds to what is already there.
        Stereo sum, reverb;
        addVoices(voices, sum, reverb, 864.0f);
        bass += (sum.left - bass) * bassShare;
        energy += (sum.left - bass) * (sum.left - bass);
    }
    return 10.0 * std::log10(energy / 24000.0);
}
} // namespace

TEST(Pitch, followsThePositionOrTheEventsOwnNote)
{
    // Serves as index into scales, so the order must be the same as there.
    enum { majorPentatonic, minorPentatonic, dorian, major };
    const struct
    {
        const char* name;
        Impact impact;
        // The expected notes follow from counting degrees. In the major pentatonic on 48, the
        // right edge is the tenth degree, 48 + 12 + 9 = 69. From the middle, a step of 6 semitones
        // is 2.5 of 5 degrees, rounds to 2 and gives 60 + 4 = 64. A step of -5 at the left edge is
        // about -2 degrees: 48 - 5 = 43.
        int scale, root, note;
    } cases[] = {
        { "left edge", { .position = { -5.0f, 0.0f } }, majorPentatonic, 0, 48 },
        { "right edge", { .position = { 4.99f, 0.0f } }, majorPentatonic, 0, 69 },
        { "beyond the edge", { .position = { 40.0f, 0.0f } }, majorPentatonic, 0, 69 },
        { "the middle is an octave up", {}, dorian, 3, 63 },
        { "an octave step is one octave in any scale", { .step = 12 }, major, 0, 72 },
        { "half an octave rounds to the even degree", { .step = 6 }, majorPentatonic, 0, 64 },
        { "down below the first degree", { .position = { -5.0f, 0.0f }, .step = -5 }, majorPentatonic, 0, 43 },
        { "sphere contacts sound higher", { .contact = Contact::sphere }, major, 0, 72 },
        { "bass body", { .note = 30, .role = 1 }, major, 0, 18 },
        { "bass body at the bottom", { .note = 5, .role = 1 }, major, 0, 0 },
        { "note 0 is a note", { .note = 0, .step = 7 }, major, 0, 7 },
    };
    for (const auto& c : cases)
        EXPECT_EQ(noteOf(c.impact, scales[c.scale], c.root), c.note) << c.name;
}

TEST(Pitch, snapsToTheNearestAllowedNote)
{
    const std::uint32_t major = classesOf(scales[3], 0);
    // Bit n allows the pitch class n. Of two equally near notes the lower wins: 61 goes to 60 and
    // not to 62. The result stays within 0 to 127, so 127 falls to 116 for class 8, although 128
    // would be nearer. Without any class the note stays as it is.
    const struct { int note; std::uint32_t classes; int snapped; } cases[] = {
        { 60, major, 60 }, { 61, major, 60 }, { 68, major, 67 }, { 130, major, 127 }, { -4, major, 0 },
        { 0, 1u << 11, 11 }, { 127, 1u << 8, 116 }, { 64, 0u, 64 },
    };
    for (const auto& c : cases)
        EXPECT_EQ(workshopSound::nearestNote(c.note, c.classes), c.snapped) << c.note;

    HeldInputNotes held {};
    EXPECT_EQ(classesOf(held), 0u);
    // Any set bit means that the note is held. 61 and 73 are both of class 1 and share one bit,
    // while 66 is of class 6.
    held[61] = 1u << 15;
    held[73] = held[66] = 1u;
    EXPECT_EQ(classesOf(held), 1u << 1 | 1u << 6);
}

TEST(Voice, ringsInTheMaterialsThatMeet)
{
    // At a wall the steel counts 0.65 and the glass of the ball 0.35. The second partial thus lies
    // at 0.9685 + 0.812 = 1.7805 times the pitch, about 783 Hz.
    const Voice voice = started({ .contact = Contact::wall }, 69, Instrument::resonators);   // glass on steel
    EXPECT_NEAR(hertz(voice.partials[0]), 440.0, 0.1);
    EXPECT_NEAR(hertz(voice.partials[1]), 440.0 * (0.65 * 1.49 + 0.35 * 2.32), 0.2);
    // A quotient of two partials of the same voice, so that the overall loudness cancels out.
    EXPECT_NEAR(voice.partials[1].im / voice.partials[0].im, 0.65 * 0.7 + 0.35 * 0.53, 1e-5);
    EXPECT_NEAR(secondsToFade60(voice.partials[0]), 2.55, 0.03);
    // The voice lives 1.7 times as long as its first partial needs for 60 dB: 1.7 * 2.55 * 48000 =
    // 208080 samples.
    EXPECT_EQ(voice.remaining, std::lround(1.7 * 2.55 * rate));

    const Voice body = started({ .contact = Contact::sphere, .radius = 2.0f }, 69, Instrument::resonators);   // glass
    EXPECT_NEAR(secondsToFade60(body.partials[0]), 1.7 * 1.29, 0.03) << "a large body rings longer";
    EXPECT_NEAR(hertz(body.partials[1]), 440.0 * 2.32, 0.2);

    const Stereo sides = started({ .position = { 2.0f, 0.0f } }, 69, Instrument::resonators).sides;
    EXPECT_GT(sides.right, sides.left) << "it sounds from where it happens";
}

TEST(Voice, hasItsInstrumentsPitch)
{
    const struct
    {
        const char* name;
        Impact impact;
        int note;
        Instrument instrument;
        // A gong sounds an octave below its note, a drop an octave above. The last case shows that
        // a drop keeps this pitch rule even when a fork is chosen, and that its place can lower
        // it, here to about 338 Hz.
        double hertz;
    } cases[] = {
        { "gong", {}, 69, Instrument::gong, 220.0 },
        { "drum", {}, 38, Instrument::drum, 178.0 },
        { "lowest drum", {}, 0, Instrument::drum, 92.0 },
        { "highest drum", {}, 127, Instrument::drum, 320.0 },
        { "drop", { .contact = Contact::drop }, 57, Instrument::resonators, 440.0 },
        { "deep drop on a fork", { .position = { 0.0f, 9.0f }, .contact = Contact::drop }, 57, Instrument::fork,
          440.0 * std::exp2(-0.38) },
    };
    for (const auto& c : cases)
        EXPECT_NEAR(hertz(started(c.impact, c.note, c.instrument).partials[0]), c.hertz, 0.1) << c.name;

    // The fifth partial of a fork lies at 33 times its pitch; at half the sample rate it would fold back.
    EXPECT_GT(started({}, 74, Instrument::fork, 44100.0).partials[4].im, 0.0f);
    // Only this partial starts at zero; one semitone lower it still sounds.
    EXPECT_EQ(started({}, 75, Instrument::fork, 44100.0).partials[4].im, 0.0f);
}

TEST(Voice, isTakenFromTheQuietestWhenAllSound)
{
    std::array<Voice, voiceCount> voices;
    for (Voice& voice : voices)
        voice = started({}, 60, Instrument::resonators);
    // Two equally quiet voices: the first of them is taken. A voice with nothing remaining goes
    // before any quiet one, even when its own amplitude is high.
    voices[31].amp = voices[40].amp = 0.01f;
    EXPECT_EQ(&voiceToUse(voices), &voices[31]);
    voices[44].remaining = 0;
    EXPECT_EQ(&voiceToUse(voices), &voices[44]);
}

TEST(Voice, endsSilentAndFree)
{
    std::array<Voice, voiceCount> voices {};
    voices[5] = started({}, 38, Instrument::drum);
    Stereo sum, reverb;
    float peak = 0.0f;
    int samples = 0;
    // The sum is cleared after each sample, the last one included, so that the check after the
    // loop starts from silence.
    for (; voices[5].remaining > 0; ++samples, sum = {})
    {
        addVoices(voices, sum, reverb, 864.0f);
        peak = std::max(peak, std::abs(sum.left));
    }
    // 7680 / 48000 = 0.16 seconds.
    EXPECT_EQ(samples, 7680);
    EXPECT_GT(peak, 0.1f);
    addVoices(voices, sum, reverb, 864.0f);
    EXPECT_EQ(sum.left, 0.0f);
}

TEST(Piano, holdsAllItsRecordings)
{
    for (const auto& key : piano().all())
        for (const Piano::Recording& recording : key)
        {
            ASSERT_EQ(recording.size(), 96000u);
            float peak = 0.0f;
            for (const float sample : recording)
                peak = std::max(peak, std::abs(sample));
            EXPECT_GT(peak, 0.01f);
        }
}

TEST(Piano, soundsEvenFromKeyToKeyAndLouderWhenPlayedHarder)
{
    std::array<double, 110> levels;    // of each note, as it sounded last
    // Below any level that is to be expected, so that the first velocity passes with any audible
    // sound. Complete silence gives minus infinity and fails.
    levels.fill(-200.0);
    for (const float velocity : { 0.16f, 0.33f, 0.5f, 0.67f, 0.85f, 1.0f })
        for (int note = 26; note < 110; ++note)
        {
            const double level = pianoLevel(note, velocity);
            EXPECT_GT(level, levels[note]) << "note " << note << " at " << velocity;
            // Must come before the comparison with the neighbour: the lowest note, 26, has none
            // and is compared with itself. For the others, the note below already holds its level
            // at the same velocity.
            levels[note] = level;
            EXPECT_NEAR(level, levels[std::max(note - 1, 26)], 3.0) << "note " << note << " at " << velocity;
        }
}

TEST(Piano, bendsTheNearestKeyAndBlendsTwoLayers)
{
    // The recorded key lies at note - semitones, so here at 60, 66, 30 and 107. 63 is three
    // semitones from both 60 and 66 and takes the upper one.
    const struct { int note; std::size_t key; double semitones; } notes[] = {
        { 60, 4, 0 }, { 63, 5, -3 }, { 62, 4, 2 }, { 20, 0, -10 }, { 120, 10, 13 },
    };
    for (const auto& n : notes)
    {
        const Piano::Note playing = piano().play(n.note, 0.0f, rate);
        EXPECT_EQ(playing.lower, &piano().all()[n.key][0]) << n.note;
        // The factor 2 / 3 is there even for an unbent key: the recordings have 32000 samples a
        // second and are played at 48000.
        EXPECT_DOUBLE_EQ(playing.step, std::exp2(n.semitones / 12.0) * 2.0 / 3.0) << n.note;
    }
    // The last position between two samples is 143998 * 2 / 3 = 95998.67; the next would lie
    // beyond sample 95999. That makes 143999 positions, counted from 0.
    EXPECT_EQ(piano().play(60, 0.5f, rate).length(), 143999);

    // The place between the layers is (velocity - 0.16) * 2.9, held within 0 to 2. At 1.0 this
    // would be 2.44 and becomes 2, expressed as layer 1 with a crossfade of 1 and not as a layer 2
    // that has none above it.
    const struct { float velocity; std::size_t lower; float crossfade; } strengths[] = {
        { 0.1f, 0, 0.0f }, { 0.16f + 0.5f / 2.9f, 0, 0.5f }, { 0.16f + 1.5f / 2.9f, 1, 0.5f }, { 1.0f, 1, 1.0f },
    };
    for (const auto& s : strengths)
    {
        const Piano::Note playing = piano().play(60, s.velocity, rate);
        EXPECT_EQ(playing.lower, &piano().all()[4][s.lower]) << s.velocity;
        EXPECT_NEAR(playing.crossfade, s.crossfade, 1e-5f) << s.velocity;
    }
}
} // namespace kelmo
