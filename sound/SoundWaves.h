// Five oscillators sound together, or the first of them through a tube of air whose panels throw echoes back.
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

namespace kelmo::soundWaves
{
inline constexpr std::size_t layerCount = 5;    // also the number of keys that sound at once
inline constexpr std::size_t pathCount = 13;    // the direct way, and six echoes that start at either panel

inline constexpr const char* names[] = { "Sine", "Triangle", "Square", "Saw up", "Saw down", "Pulse" };

struct Layer
{
    bool on = false;
    std::int32_t shape = 0;        // row of names
    float frequency = 220.0f;      // hertz
    float level = 0.75f;
    float phase = 0.0f;            // degrees
    float duty = 0.25f;            // share of the period that a pulse stays high

    bool operator==(const Layer&) const = default;
};
using Layers = std::array<Layer, layerCount>;

// One row a layer, in the order of the layer's members.
inline constexpr const char* parameters[layerCount][6] = {
    { "soundAOn", "soundAShape", "soundAHz", "soundALevel", "soundAPhase", "soundADuty" },
    { "soundBOn", "soundBShape", "soundBHz", "soundBLevel", "soundBPhase", "soundBDuty" },
    { "soundCOn", "soundCShape", "soundCHz", "soundCLevel", "soundCPhase", "soundCDuty" },
    { "soundDOn", "soundDShape", "soundDHz", "soundDLevel", "soundDPhase", "soundDDuty" },
    { "soundEOn", "soundEShape", "soundEHz", "soundELevel", "soundEPhase", "soundEDuty" },
};

// The demonstrations. The first is also what a new instance starts with.
inline constexpr Layers presets[] = {
    { { { .on = true } } },
    { { { .on = true }, { .on = true, .frequency = 223.0f } } },
    { { { .on = true }, { .on = true, .phase = 180.0f } } },
    { { { .on = true, .frequency = 110.0f, .level = 0.9f },
        { .on = true, .level = 0.45f, .phase = 35.0f },
        { .on = true, .frequency = 330.0f, .level = 0.3f, .phase = 75.0f } } },
    { { { .on = true, .shape = 5, .frequency = 110.0f, .level = 0.55f },
        { .on = true, .shape = 1, .frequency = 165.0f, .level = 0.65f } } },
};

struct Chord
{
    const char* name;
    std::array<std::int32_t, layerCount> intervals;    // semitones above the root, -1 for a silent layer
};
inline constexpr Chord chords[] = {
    { "Major", { 0, 4, 7, -1, -1 } },      { "Minor", { 0, 3, 7, -1, -1 } },
    { "Suspended 4", { 0, 5, 7, -1, -1 } }, { "Diminished", { 0, 3, 6, -1, -1 } },
    { "Dominant 7", { 0, 4, 7, 10, -1 } }, { "Major 9", { 0, 4, 7, 11, 14 } },
    { "Minor 9", { 0, 3, 7, 10, 14 } },    { "Add 9", { 0, 4, 7, 12, 14 } },
};

struct Material
{
    const char* name;
    float reflection;    // share of the pressure that comes back
    float loss;          // share of the energy that the panel keeps
};
// The first row takes its reflection from the player.
inline constexpr Material materials[] = {
    { "Custom", 0.0f, 0.0f },   { "Steel", 0.94f, 0.008f }, { "Glass", 0.83f, 0.022f },
    { "Wood", 0.56f, 0.13f },   { "Felt", 0.28f, 0.44f },   { "Acoustic foam", 0.12f, 0.74f },
};

inline constexpr const char* obstacleIds[] = { "soundObstacleA", "soundObstacleB" };

// What the player chose, and below it what the keys and the pulse add while the page sounds.
// Places in the tube run from 0 to 1 along its 3 metres.
struct Settings
{
    Layers layers {};
    float speed = 1.0f;              // time scale: lower pitches, slower echoes
    double sampleRate = 48000.0;
    bool sum = true;
    bool guide = false;              // the tube in place of the oscilloscope
    float obstacleA = 0.0f;          // 0 for no panel
    float obstacleB = 0.0f;
    float reflect = 0.64f;
    bool playKeys = true;            // oscilloscope: each key sounds for itself
    bool echoOnly = false;
    float sourceX = 0.04f;
    float microphoneX = 0.18f;
    std::int32_t materialA = 0;
    std::int32_t materialB = 0;
    bool multiReflect = false;
    bool guideKeys = true;           // tube: each key sounds for itself
    bool pitchLock = false;          // keys keep their pitch at any speed

    std::int32_t currentKey = -1;                                     // the newest held key
    std::array<std::int32_t, layerCount> heldKeys { -1, -1, -1, -1, -1 };   // the newest five, ascending
    std::array<float, layerCount> heldLevels {};
    std::int32_t pulseNumber = 0;                                     // a view restarts its pulse when this changes

    bool operator==(const Settings&) const = default;
};

struct PanelScattering
{
    float reflection = 0.0f;
    float transmission = 0.0f;
};
using Scattering = std::array<PanelScattering, 2>;    // panel A, panel B

// One way from the source to the microphone. Silent at a gain of 0.00001 or less.
struct TubePath
{
    float distance = 0.0f;    // metres
    float gain = 0.0f;
};
// The direct way first; then the echoes: odd places begin at panel A, even ones at panel B.
using TubePaths = std::array<TubePath, pathCount>;

struct Pressure
{
    float direct = 0.0f;
    float echoes = 0.0f;
};

// One value of a layer's waveform. The phase is in turns and may lie anywhere; the increment, in cycles per sample,
// says how much of the spectrum fits under half the sample rate.
float sample(const Layer& layer, double phase, double increment) noexcept;

Scattering scattering(const Settings& settings) noexcept;
TubePaths tubePaths(const Settings& settings, float microphone, const Scattering& panels) noexcept;

// What the microphone hears of the first layer: a lasting tone of this level, and the pulse that left the source
// pulseTime seconds ago (-1 for none).
Pressure tubePressure(const Settings& settings, const TubePaths& paths, double phase, double increment,
                      double pulseTime, float level) noexcept;
} // namespace kelmo::soundWaves
