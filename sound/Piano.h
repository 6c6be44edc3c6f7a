// The grand piano: eleven recorded keys in three strengths, bent and blended to every note and velocity.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

namespace kelmo
{
class Piano
{
public:
    static constexpr int keyCount = 11;                              // MIDI notes 36, 42, ... 96
    static constexpr std::array<int, 3> velocityLayers { 5, 9, 13 };  // soft to loud, as the recordings are named

    using Recording = std::vector<float>;
    using Recordings = std::array<std::array<Recording, velocityLayers.size()>, keyCount>;

    // One note that sounds. It points into the recordings, which stay until the process ends.
    struct Note
    {
        std::int32_t note = 0;                 // MIDI note, 26 to 109
        float velocity = 0.0f;
        const Recording* lower = nullptr;      // null: silent
        const Recording* upper = nullptr;
        double position = 0.0;                 // in samples of the recording
        double step = 1.0;                     // samples of the recording per output sample
        float crossfade = 0.0f;                // weight of the upper layer

        int length() const noexcept;           // in output samples
        float next() noexcept;
    };

    Piano();                                   // the first one in the process decodes the recordings
    Note play(int note, float velocity, double sampleRate) const noexcept;
    const Recordings& all() const noexcept { return *recordings; }

private:
    static Recordings load();

    const Recordings* recordings;
};

inline float Piano::Note::next() noexcept
{
    const auto index = (std::size_t) position;
    const auto fraction = (float) (position - (double) index);
    position += step;

    const auto read = [&](const Recording& layer)
    {
        return index + 1 < layer.size() ? layer[index] + (layer[index + 1] - layer[index]) * fraction : 0.0f;
    };
    const float soft = read(*lower);
    return soft + (read(*upper) - soft) * crossfade;
}
} // namespace kelmo
