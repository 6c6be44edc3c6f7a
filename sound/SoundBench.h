// Keys, oscillators and the tube's pulse as they sound on the Sound Waves page, one sample after the other.
#pragma once

#include "sound/Bridge.h"
#include "sound/SoundWaves.h"

#include <algorithm>

namespace kelmo
{
// What time and the keys change on the page. A take stores and restores it whole.
struct SoundWavesState
{
    struct KeyVoice
    {
        std::int32_t key = -1;    // -1: free
        double phase = 0.0;       // turns, below 1
        float level = 0.0f;
    };
    std::array<double, soundWaves::layerCount> layerPhases {};    // turns, below 1
    float keyLevel = 0.0f;                      // of the layers: how hard the newest key is held, where keys play them
    std::array<std::int32_t, 128> keys {};      // held notes as they were pressed, the newest last
    std::array<float, 128> keyLevels {};        // by note: how hard it was pressed last
    std::int32_t keyCount = 0;
    std::array<KeyVoice, soundWaves::layerCount> keyVoices {};
    soundWaves::TubePaths paths {};             // on their way to those that the player set
    double pulsePosition = -1.0;                // seconds since the pulse left the source, -1 without one
    float crossfade = 1.0f;                     // of the direct sound: 0 while only echoes are heard
    std::uint32_t pulseCount = 0;
    bool pathsReady = false;                    // false: the tube was just switched on and has nothing to glide from
};

class SoundBench
{
public:
    SoundWavesState state;

    void prepare(double sampleRate) noexcept;
    void reset() noexcept;               // silence and no keys; the count of pulses goes on
    void restartTube() noexcept;         // when the tube is switched on or off
    void startPulse(soundWaves::Settings& settings) noexcept;

    void pressKey(int note, float velocity) noexcept;
    template <typename IsHeld> void dropKeys(IsHeld isHeld) noexcept;    // forgets the notes that are not held
    void restartLayers() noexcept;       // without keys, and in step: else layers meant to cancel out would not

    void bridgeCut() noexcept { bridge.raise(); }                       // where the page cuts the layers
    void forgetCuts() noexcept { bridge.forget(); }
    bool hasSounded() const noexcept { return bridge.hasSounded(); }    // since it was reset

    // Works out all pitches, and writes the held keys into the settings. Due after every change of keys or settings.
    void retune(soundWaves::Settings& settings) noexcept;

    // One sample each, before any effect; listen is the level of the layers while no key is down.
    float playOscillators(const soundWaves::Settings& settings, bool playing, float listen) noexcept;
    float playTube(const soundWaves::Settings& settings, bool playing, float listen,
                   const soundWaves::TubePaths& paths) noexcept;

private:
    void assignKeyVoices(const soundWaves::Settings& settings) noexcept;
    float glideLayers(const soundWaves::Settings& settings, bool playing, float listen) noexcept;
    void glidePaths(const soundWaves::Settings& settings, const soundWaves::TubePaths& target) noexcept;
    void movePulse(const soundWaves::Settings& settings) noexcept;
    template <typename Sound>
    soundWaves::Pressure playKeys(const soundWaves::Settings& settings, bool playing, Sound sound) noexcept;

    std::array<double, soundWaves::layerCount> layerIncrements {};    // cycles per sample
    std::array<double, soundWaves::layerCount> keyIncrements {};
    float glide = 0.0f;                  // share of the way to a new level or path that one sample takes
    Bridge<float> bridge;                // before the effect, whose echoes would repeat a click
    bool wasPlaying = false;
};

template <typename IsHeld> void SoundBench::dropKeys(IsHeld isHeld) noexcept
{
    const auto end = state.keys.begin() + state.keyCount;
    state.keyCount = (std::int32_t) (std::remove_if(state.keys.begin(), end, [&](int note) { return !isHeld(note); })
                                     - state.keys.begin());
}
} // namespace kelmo
