// What sounds on the Sound Waves page, by name: "A3", "Am", "C/E".
#pragma once

#include "sound/SoundWaves.h"

#include <juce_core/juce_core.h>

namespace kelmo::soundWaves
{
using Keys = std::array<std::int32_t, layerCount>;     // MIDI notes from the front, then -1

struct ChordReading
{
    int root = -1;               // pitch class, 0 is C; -1: no chord that has a name
    const char* suffix = "";     // "m7"
    int bass = -1;               // pitch class of the lowest key, where it is not the root
};
ChordReading identifyChord(const Keys&);

juce::String chordName(const Keys&);                   // of a single key: its note
juce::String heldNoteNames(const Keys&);

// The pitch that one hears of a layer, in hertz: a key moves all layers so that the first has its pitch (-1: no key).
double soundingFrequency(const Settings&, std::size_t layer, std::int32_t key);
double noteOf(double frequency);                       // MIDI note with the fraction of a semitone
juce::String pitchName(double frequency);              // of the nearest note
} // namespace kelmo::soundWaves
