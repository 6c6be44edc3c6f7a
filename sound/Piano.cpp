// The grand piano: eleven recorded keys in three strengths, bent and blended to every note and velocity.
#include "sound/Piano.h"

#include <PianoSamples.h>
#include <juce_audio_formats/juce_audio_formats.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <string>

namespace kelmo
{
namespace
{
// The first Piano in the process fills one shared table of recordings, and later ones only point
// to it. For each note, play picks a recorded key and two neighbouring strengths, then works out
// how fast to walk through them, and Note::next reads between samples and mixes the two. Notes
// hold plain pointers into the table, so starting one allocates nothing.
constexpr double recordedRate = 32000.0;
constexpr int recordedNote(int key) noexcept { return 36 + 6 * key; }

// Empty when the recording is missing: its notes are silent then.
Piano::Recording readRecording(int note, int layer)
{
    const auto name = "note_" + std::to_string(note) + "_" + std::to_string(layer) + "_wav";
    int bytes = 0;
    const char* const data = PianoSamples::getNamedResource(name.c_str(), bytes);
    if (data == nullptr)
        return {};

    auto* const stream = new juce::MemoryInputStream(data, (std::size_t) bytes, false);   // the reader deletes it
    const std::unique_ptr<juce::AudioFormatReader> reader(juce::WavAudioFormat().createReaderFor(stream, true));
    // Reading between samples takes a pair of them, so a shorter recording counts as missing.
    if (reader == nullptr || reader->lengthInSamples < 2)
        return {};

    const auto length = (int) reader->lengthInSamples;
    juce::AudioBuffer<float> audio(1, length);
    reader->read(&audio, 0, length, 0, true, false);
    return Piano::Recording(audio.getReadPointer(0), audio.getReadPointer(0) + length);
}
} // namespace

Piano::Recordings Piano::load()
{
    Recordings loaded;
    for (int key = 0; key < keyCount; ++key)
        for (std::size_t layer = 0; layer < velocityLayers.size(); ++layer)
            loaded[(std::size_t) key][layer] = readRecording(recordedNote(key), velocityLayers[layer]);
    return loaded;
}

Piano::Piano()
{
    static const Recordings shared = load();
    recordings = &shared;
}

Piano::Note Piano::play(int note, float velocity, double sampleRate) const noexcept
{
    Note playing { .note = std::clamp(note, 26, 109), .velocity = velocity };
    // Notes go to the nearest recorded key, and halfway ones to the higher: 62 gives 29 / 6 = 4,
    // key 60, and 63 gives 5, key 66.
    const int key = std::clamp((playing.note - 33) / 6, 0, keyCount - 1);
    // Velocity 0.8 gives 1.856: layer 1 as the lower, with 0.856 of layer 2 mixed in.
    const float strength = std::clamp((velocity - 0.16f) * 2.9f, 0.0f, 2.0f);
    const std::size_t layer = strength < 1.0f ? 0 : 1;

    const auto& layers = (*recordings)[(std::size_t) key];
    // The pointers stay null here, so length is 0 and next must not be called.
    if (layers[layer].empty() || layers[layer + 1].empty())
        return playing;

    playing.lower = &layers[layer];
    playing.upper = &layers[layer + 1];
    // Note 63 from key 66 at 48000 Hz: 0.841 * 32000 / 48000, about 0.56.
    playing.step = std::exp2((playing.note - recordedNote(key)) / 12.0) * recordedRate / sampleRate;
    playing.crossfade = strength - (float) layer;
    return playing;
}

int Piano::Note::length() const noexcept
{
    if (lower == nullptr)
        return 0;
    // The last sample only serves as the end of a pair: 101 samples at step 0.5 last 200 output
    // samples.
    return (int) std::ceil((double) (std::max(lower->size(), upper->size()) - 1) / step);
}
} // namespace kelmo
