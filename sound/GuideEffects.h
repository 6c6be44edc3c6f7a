// The pedal at the end of the tube: one of 21 effects colours what the microphone hears.
#pragma once

#include "sound/GuideScope.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <vector>

namespace kelmo::guideEffects
{
// Stored projects and takes address the effects by number: append, never reorder.
enum class Type : std::int32_t
{
    // bypass is 0 and count stays last, which makes count the number of effects. A new one goes
    // right before it.
    bypass, delay, reverb, softClip, hardClip, foldback, chorus, flanger, tremolo, diode, fuzz, tape, sineShaper,
    rectifier, bitcrush, rateReducer, slewLimiter, ringModulation, phaser, comb, lowPass, compressor, count
};

struct Parameter
{
    const char* name = "";
    const char* unit = "";
    float minimum = 0.0f;
    float maximum = 0.0f;
    float step = 0.0f;
    float initial = 0.0f;
};
// The engine reads its values by place: values[1] of the delay has to be the feedback. Moving a
// parameter within its row changes what the engine takes it for.
struct Effect
{
    const char* name;
    const char* key;    // between "guideFx" and the digit in the IDs of its parameters
    std::array<Parameter, 4> parameters;
};

inline constexpr Parameter commonBias { "Bias", "%", -40.0f, 40.0f, 1.0f, 0.0f };
inline constexpr Parameter commonDrive { "Drive", "dB", 0.0f, 36.0f, 0.1f, 15.0f };
inline constexpr Parameter commonTone { "Tone", "Hz", 500.0f, 14000.0f, 10.0f, 5200.0f };
inline constexpr Parameter commonOutput { "Output", "dB", -24.0f, 6.0f, 0.1f, -3.0f };
inline constexpr Parameter unityOutput { "Output", "dB", -24.0f, 6.0f, 0.1f, 0.0f };
inline constexpr Parameter boostOutput { "Output", "dB", -12.0f, 10.0f, 0.1f, 0.0f };

// Rows stand in the order of Type. The engine builds on these ranges: feedback stays under 100 %,
// so the loops die away, the longest echo of 1000 ms fits the first delay line, and decay, ratio
// and resonance stay above zero because they are divided by.
inline constexpr Effect effects[] = {
    { "Bypass", "", {} },
    { "Delay", "Delay", { { { "Time", "ms", 1.0f, 1000.0f, 1.0f, 255.0f },
                            { "Feedback", "%", 0.0f, 60.0f, 1.0f, 44.0f },
                            { "Damping", "Hz", 350.0f, 16000.0f, 10.0f, 4200.0f },
                            { "Return", "dB", -24.0f, 6.0f, 0.1f, 0.0f } } } },
    { "Reverb", "Reverb", { { { "Room size", "%", 15.0f, 100.0f, 1.0f, 67.0f },
                              { "Decay", "s", 0.15f, 12.0f, 0.01f, 2.9f },
                              { "Damping", "Hz", 350.0f, 16000.0f, 10.0f, 4800.0f },
                              { "Pre-delay", "ms", 0.0f, 180.0f, 1.0f, 20.0f } } } },
    { "Soft clip", "Soft", { { commonDrive, commonBias, commonTone, commonOutput } } },
    { "Hard clip", "Hard", { { commonDrive, commonBias, commonTone, commonOutput } } },
    { "Foldback", "Fold", { { commonDrive, commonBias, commonTone, commonOutput } } },
    { "Chorus", "Chorus", { { { "Rate", "Hz", 0.05f, 8.0f, 0.01f, 0.65f },
                              { "Depth", "ms", 0.0f, 18.0f, 0.1f, 5.0f },
                              { "Delay", "ms", 10.0f, 36.0f, 0.1f, 18.0f },
                              { "Feedback", "%", -55.0f, 55.0f, 1.0f, 10.0f } } } },
    { "Flanger", "Flanger", { { { "Rate", "Hz", 0.05f, 8.0f, 0.01f, 0.27f },
                                { "Depth", "ms", 0.0f, 8.0f, 0.05f, 3.2f },
                                { "Delay", "ms", 0.3f, 12.0f, 0.05f, 4.0f },
                                { "Feedback", "%", -70.0f, 70.0f, 1.0f, 52.0f } } } },
    { "Tremolo", "Tremolo", { { { "Rate", "Hz", 0.1f, 25.0f, 0.1f, 4.5f },
                                { "Depth", "%", 0.0f, 100.0f, 1.0f, 78.0f },
                                { "Shape", "%", 0.0f, 100.0f, 1.0f, 0.0f },
                                boostOutput } } },
    { "Diode overdrive", "Diode", { { commonDrive,
                                      { "Asymmetry", "%", 0.0f, 95.0f, 1.0f, 65.0f },
                                      commonTone,
                                      commonOutput } } },
    { "Gated fuzz", "Fuzz", { { { "Drive", "dB", 0.0f, 40.0f, 0.1f, 25.0f },
                                { "Gate", "%", 0.0f, 45.0f, 1.0f, 18.0f },
                                commonTone,
                                commonOutput } } },
    { "Tape saturation", "Tape", { { commonDrive,
                                     { "Memory", "%", 0.0f, 100.0f, 1.0f, 45.0f },
                                     { "Tone", "Hz", 500.0f, 14000.0f, 10.0f, 3700.0f },
                                     commonOutput } } },
    { "Sine shaper", "Sine", { { { "Drive", "dB", 0.0f, 30.0f, 0.1f, 18.0f },
                                 commonBias,
                                 commonTone,
                                 commonOutput } } },
    { "Rectifier", "Rectify", { { commonDrive,
                                  { "Full wave", "%", 0.0f, 100.0f, 1.0f, 100.0f },
                                  commonTone,
                                  commonOutput } } },
    { "Bitcrush", "Bits", { { { "Bits", "bit", 2.0f, 16.0f, 1.0f, 4.0f },
                              { "Input", "dB", -12.0f, 24.0f, 0.1f, 7.0f },
                              { "Tone", "Hz", 350.0f, 20000.0f, 10.0f, 19000.0f },
                              unityOutput } } },
    { "Sample-rate reducer", "Rate", { { { "Sample rate", "Hz", 100.0f, 24000.0f, 10.0f, 1700.0f },
                                         { "Anti-alias", "%", 0.0f, 100.0f, 1.0f, 0.0f },
                                         { "Smoothing", "%", 0.0f, 100.0f, 1.0f, 0.0f },
                                         unityOutput } } },
    { "Slew limiter", "Slew", { { { "Rise", "FS/s", 10.0f, 5000.0f, 1.0f, 180.0f },
                                  { "Fall", "FS/s", 10.0f, 5000.0f, 1.0f, 430.0f },
                                  { "Tone", "Hz", 350.0f, 16000.0f, 10.0f, 7500.0f },
                                  unityOutput } } },
    { "Ring modulation", "Ring", { { { "Carrier", "Hz", 1.0f, 4000.0f, 1.0f, 193.0f },
                                     { "Shape", "%", 0.0f, 100.0f, 1.0f, 0.0f },
                                     { "Depth", "%", 0.0f, 100.0f, 1.0f, 100.0f },
                                     boostOutput } } },
    { "Phaser", "Phaser", { { { "Rate", "Hz", 0.05f, 8.0f, 0.01f, 0.55f },
                              { "Centre", "Hz", 120.0f, 5000.0f, 1.0f, 620.0f },
                              { "Sweep", "%", 0.0f, 100.0f, 1.0f, 82.0f },
                              { "Feedback", "%", -65.0f, 65.0f, 1.0f, 30.0f } } } },
    { "Comb filter", "Comb", { { { "Time", "ms", 0.1f, 35.0f, 0.05f, 4.7f },
                                 { "Feedback", "%", -80.0f, 80.0f, 1.0f, 55.0f },
                                 { "Damping", "Hz", 350.0f, 16000.0f, 10.0f, 7100.0f },
                                 { "Return", "dB", -24.0f, 6.0f, 0.1f, -2.0f } } } },
    { "Resonant low-pass", "Lowpass", { { { "Cutoff", "Hz", 35.0f, 15000.0f, 1.0f, 325.0f },
                                          { "Resonance", "Q", 0.5f, 12.0f, 0.01f, 2.2f },
                                          { "Input", "dB", 0.0f, 24.0f, 0.1f, 3.0f },
                                          { "Output", "dB", -24.0f, 6.0f, 0.1f, -4.0f } } } },
    { "Compressor", "Comp", { { { "Threshold", "dBFS", -48.0f, 0.0f, 0.1f, -22.0f },
                                { "Ratio", ":1", 1.0f, 20.0f, 0.1f, 5.0f },
                                { "Attack", "ms", 0.1f, 100.0f, 0.1f, 3.0f },
                                { "Release", "ms", 10.0f, 750.0f, 1.0f, 110.0f } } } },
};
// Catches a missing row, but not two rows that have changed places.
static_assert(std::size(effects) == (std::size_t) Type::count);

// What sounds on inside the effect. A take stores and restores it whole.
struct State
{
    // Position in a ring buffer. The next place stays below the line's length, and the filled
    // count grows with each write until it equals that length.
    struct Line
    {
        std::int32_t write = 0;     // next place
        std::int32_t filled = 0;    // what lies further back counts as silence
    };
    std::vector<float> memory;             // the five lines, one behind the other
    std::array<Line, 5> lines {};
    // Damping of the four reverb lines or the four stages of the phaser; the rate reducer and the
    // resonant low-pass use the first two places.
    std::array<float, 4> filters {};
    std::array<float, 4> delays {};        // samples, gliding after what the player set
    Type type = Type::bypass;
    float feedback = 0.0f;                 // what is fed back, followed or held
    float tone = 0.0f;
    float offset = 0.0f;                   // the steady part that the shapers add, to be taken off again
    // For the shapers the last input, from which they draw a line to the new one; for the slew
    // limiter its own limited signal.
    float previous = 0.0f;
    float mix = 0.0f;
    double phase = 0.0;                    // radians; the rate reducer counts its samples with it
};

// Plays one effect on one stream of samples. Call prepare, then configure, then process for each
// sample; until an effect is configured, the input passes unchanged. Coefficients are no part of
// State, so configure has to follow restoreFrom before the next sample is processed.
class Engine
{
public:
    static std::size_t sizeFor(double sampleRate) noexcept;    // floats of delay memory
    // Ask this before restoring a state that was stored: restoreFrom compares only the size of the
    // memory, while read and write index it by these positions.
    static bool validPositions(const State& state, double sampleRate) noexcept;

    // Allocates, and drops whatever was sounding. The type goes back to bypass.
    void prepare(double sampleRate);    // takes all memory
    void reserve(double rate);          // memory for a copy of an engine of that rate; keeps what sounds
    void configure(Type type, float wet, const std::array<float, 4>& values) noexcept;
    float process(float input) noexcept;
    void clear() noexcept;              // silence: no echo, no tail
    void fadeIn() noexcept { entry = 0.0f; }    // into a sound that lasts already: its echoes would begin with a click
    void endFadeIn() noexcept { entry = 1.0f; }

    void copyTo(State& target) const;    // allocates only when the target's memory is too small
    // Takes over the sound if the memory sizes agree and otherwise falls silent. Either way, the
    // next configure works out the coefficients anew.
    void restoreFrom(const State& source) noexcept;

private:
    // Pairs the method that works out an effect's coefficients with the one that makes its sound,
    // so that neither configure nor process needs a switch.
    struct Algorithm;
    static const Algorithm algorithms[];

    float read(std::size_t line, float delay) const noexcept;
    void write(std::size_t line, float value) noexcept;
    // Moves the stored delay along, so it is called once per sample and index. A jump straight to
    // the target would click.
    float glideDelay(std::size_t index) noexcept;
    float share(double frequency, double oversampling = 1.0) const noexcept;
    // Gives -1 to 1 and advances the phase; a second call within one sample would double the speed
    // of the wave.
    float swing() noexcept;

    void setNothing() noexcept {}
    void setEcho() noexcept;
    void setReverb() noexcept;
    void setShaper() noexcept;
    void setSwing() noexcept;
    void setBitcrush() noexcept;
    void setRateReducer() noexcept;
    void setSlewLimiter() noexcept;
    void setLowPass() noexcept;
    void setCompressor() noexcept;

    // Keeps the table complete; process returns the input before it would get here.
    float bypass(float input) noexcept { return input; }
    float delay(float input) noexcept;
    float comb(float input) noexcept;
    float reverb(float input) noexcept;
    // Calls the shape four times per sample with the point, the gain and the second value as a
    // fraction. A shape with a memory of its own, such as the tape, needs a coefficient for the
    // fourfold rate.
    template <typename Shape> float distort(float input, Shape shape) noexcept;
    float softClip(float input) noexcept;
    float hardClip(float input) noexcept;
    float foldback(float input) noexcept;
    float diode(float input) noexcept;
    // What lies under the gate becomes silence: at the initial 18 % that is 0.22 * 0.18 = 0.0396.
    // The curve rises from 0 there, so the gate opens without a step.
    float fuzz(float input) noexcept;
    float tape(float input) noexcept;
    float sineShaper(float input) noexcept;
    float rectifier(float input) noexcept;
    float sweptRead(float sweep) const noexcept;
    float chorus(float input) noexcept;
    float flanger(float input) noexcept;
    // The gain stays at 1 on the crest of the wave. At 78 % depth the trough is 1 - 0.39 * 2 =
    // 0.22, and at 100 % it is 0.
    float tremolo(float input) noexcept;
    float ringModulation(float input) noexcept;
    float phaser(float input) noexcept;
    float bitcrush(float input) noexcept;
    float rateReducer(float input) noexcept;
    float slewLimiter(float input) noexcept;
    float lowPass(float input) noexcept;
    float compressor(float input) noexcept;

    State state;
    double sampleRate = 48000.0;
    std::array<std::int32_t, 5> lengths {};    // samples
    std::array<std::size_t, 5> starts {};
    float glide = 0.0f;                        // share of the way to a new delay or mix that one sample takes
    float offsetShare = 0.0f;
    // No part of State, so restoring a state leaves a fade as it stands. It moves only while an
    // effect runs, not in bypass.
    float entry = 1.0f;                        // gain of the input
    float entryStep = 0.0f;                    // per sample

    // What the player set, and what follows from it.
    bool configured = false;                   // false: the next configuration counts as a new one
    float wet = 0.0f;
    std::array<float, 4> values {};
    std::array<float, 4> targetDelays {};      // samples
    std::array<float, 4> feedbackGains {};
    // Radians for the slow waves. For the rate reducer it is the part of a held value that one
    // sample covers: 1700 / 48000 = 0.035 at the initial setting.
    double phaseStep = 0.0;                    // per sample
    float toneShare = 0.0f;
    float inputGain = 1.0f;
    float outputGain = 1.0f;
    // Their meaning changes with the effect: rise and fall per sample for the slew limiter, attack
    // and release shares for the compressor, the tangent of the cutoff and 1 / Q for the resonant
    // low-pass. They fit only the effect that was configured last.
    float first = 0.0f;                        // two numbers of the effect's own
    float second = 0.0f;
};
} // namespace kelmo::guideEffects
