// A chord in root position is named from its bass first: C E G A is C6 and not Am7/C.
#include "editor/PitchNames.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <algorithm>
#include <cmath>

namespace kelmo::soundWaves
{
using juce::String;

namespace
{
struct ChordType
{
    std::uint32_t intervals;     // bit k: k semitones above the root
    const char* suffix;
};
// A chord has to match a mask exactly, with no note missing or added: 0x091 has bits 0, 4 and 7, a
// major triad. All masks differ, so the order of the table doesn't affect the result.
constexpr ChordType chordTypes[] = {
    { 0x895, "maj9" },   { 0x48d, "m9" },    { 0x495, "9" },      { 0x095, "add9" }, { 0x08d, "m(add9)" },
    { 0x891, "maj7" },   { 0x489, "m7" },    { 0x491, "7" },      { 0x889, "m(maj7)" }, { 0x449, "m7b5" },
    { 0x249, "dim7" },   { 0x911, "maj7#5" }, { 0x511, "7#5" },   { 0x451, "7b5" },  { 0x291, "6" },
    { 0x289, "m6" },     { 0x4a1, "7sus4" }, { 0x091, "" },       { 0x089, "m" },    { 0x049, "dim" },
    { 0x111, "aug" },    { 0x085, "sus2" },  { 0x0a1, "sus4" },   { 0x081, "5" },    { 0x409, "m7(no5)" },
};

String keyName(int note, bool withOctave = true)
{
    return juce::MidiMessage::getMidiNoteName(note, true, withOctave, 4);
}
} // namespace

// Tries each pitch class as root, going up from the bass. C E G A gives 0x291 on C, a "6", before
// A is ever tried. E G C matches nothing on E, then 0x091 on C, and is read as C over E.
ChordReading identifyChord(const Keys& keys)
{
    std::uint32_t classes = 0;
    // Above every MIDI key. With no key held it stays at 128, but classes is then zero and the
    // loop below doesn't run.
    int lowest = 128;
    for (const int key : keys)
        if (key >= 0)
        {
            classes |= 1u << key % 12;
            lowest = std::min(lowest, key);
        }

    const int bass = lowest % 12;
    for (int root = bass; classes != 0 && root < bass + 12; ++root)
    {
        const int shift = root % 12;
        // Rotates the twelve bits so that the root lands on bit 0; the mask removes what was
        // shifted past bit 11.
        const std::uint32_t intervals = (classes >> shift | classes << (12 - shift)) & 0xfff;
        for (const ChordType& type : chordTypes)
            if (type.intervals == intervals)
                return { shift, type.suffix, shift == bass ? -1 : bass };
    }
    return {};
}

String chordName(const Keys& keys)
{
    if (keys[0] < 0 || keys[1] < 0)
        return keys[0] < 0 ? String() : keyName(keys[0]);
    const ChordReading chord = identifyChord(keys);
    if (chord.root < 0)
        return "Unclassified";
    return keyName(chord.root, false) + chord.suffix + (chord.bass < 0 ? String() : "/" + keyName(chord.bass, false));
}

String heldNoteNames(const Keys& keys)
{
    juce::StringArray keyNames;
    for (const int key : keys)
        if (key >= 0)
            keyNames.add(keyName(key));
    return keyNames.joinIntoString("   ");
}

double soundingFrequency(const Settings& settings, std::size_t layer, std::int32_t key)
{
    double frequency = settings.layers[layer].frequency;
    // Moves all layers by the same ratio, so their intervals stay: with layers at 220 and 330 Hz,
    // key 69 (440 Hz) puts the second at 660.
    if (key >= 0)
        frequency *= juce::MidiMessage::getMidiNoteInHertz(key) / settings.layers[0].frequency;
    // Speed is left out when a key is held and the pitch is locked.
    if (key < 0 || !settings.pitchLock)
        frequency *= settings.speed;
    // Stays below half the sample rate: at 48000 the limit is 21600 Hz.
    return std::min(frequency, 0.45 * settings.sampleRate);
}

// Needs a frequency above zero. 440 gives 69 and 880 gives 81; fractions are kept for the caller
// to round.
double noteOf(double frequency) { return 12.0 * std::log2(frequency / 440.0) + 69.0; }
String pitchName(double frequency) { return keyName(juce::roundToInt(noteOf(frequency))); }
} // namespace kelmo::soundWaves
