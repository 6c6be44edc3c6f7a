// How each of the effects at the end of the tube changes the sound.
#include "sound/GuideEffects.h"

#include "common/Turn.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace kelmo::guideEffects
{
namespace
{
// Runs one chosen effect, sample by sample. The effect's number picks a table row with two
// methods: configure uses the first to turn the player's four values into coefficients, and
// process sends the sound through the second. What lasts from one sample to the next sits in
// state, which can be copied out and put back; the coefficients are worked out again instead.
// Effects with echoes share one block of memory, cut into five ring buffers. The coefficients rest
// on the sample rate, so prepare has to come first.
constexpr double pi = std::numbers::pi;

// Seconds that each delay line can hold; the last four are the longest echoes of the largest reverb.
constexpr float lineSeconds[] = { 1.0f, 0.05049f, 0.06307f, 0.06987f, 0.09061f };
constexpr float reverbSeconds[] = { 0.0297f, 0.0371f, 0.0411f, 0.0533f };

std::int32_t lengthOf(std::size_t line, double sampleRate) noexcept
{
    return (std::int32_t) std::ceil(lineSeconds[line] * sampleRate) + 4;
}

float fromDecibels(float decibels) noexcept { return std::pow(10.0f, decibels / 20.0f); }
} // namespace

struct Engine::Algorithm
{
    void (Engine::*configure)() noexcept;
    float (Engine::*process)(float) noexcept;
};

// The row number is the value of Type, so the rows have to keep the order of the enum.
const Engine::Algorithm Engine::algorithms[] = {
    { &Engine::setNothing, &Engine::bypass },
    { &Engine::setEcho, &Engine::delay },
    { &Engine::setReverb, &Engine::reverb },
    { &Engine::setShaper, &Engine::softClip },
    { &Engine::setShaper, &Engine::hardClip },
    { &Engine::setShaper, &Engine::foldback },
    { &Engine::setSwing, &Engine::chorus },
    { &Engine::setSwing, &Engine::flanger },
    { &Engine::setSwing, &Engine::tremolo },
    { &Engine::setShaper, &Engine::diode },
    { &Engine::setShaper, &Engine::fuzz },
    { &Engine::setShaper, &Engine::tape },
    { &Engine::setShaper, &Engine::sineShaper },
    { &Engine::setShaper, &Engine::rectifier },
    { &Engine::setBitcrush, &Engine::bitcrush },
    { &Engine::setRateReducer, &Engine::rateReducer },
    { &Engine::setSlewLimiter, &Engine::slewLimiter },
    { &Engine::setSwing, &Engine::ringModulation },
    { &Engine::setSwing, &Engine::phaser },
    { &Engine::setEcho, &Engine::comb },
    { &Engine::setLowPass, &Engine::lowPass },
    { &Engine::setCompressor, &Engine::compressor },
};

std::size_t Engine::sizeFor(double rate) noexcept
{
    std::size_t size = 0;
    for (std::size_t line = 0; line < std::size(lineSeconds); ++line)
        size += (std::size_t) lengthOf(line, rate);
    return size;
}

bool Engine::validPositions(const State& state, double rate) noexcept
{
    for (std::size_t line = 0; line < state.lines.size(); ++line)
    {
        const auto [write, filled] = state.lines[line];
        const std::int32_t length = lengthOf(line, rate);
        if (write < 0 || write >= length || filled < 0 || filled > length)
            return false;
    }
    return true;
}

void Engine::prepare(double newSampleRate)
{
    sampleRate = newSampleRate;
    std::size_t start = 0;
    for (std::size_t line = 0; line < lengths.size(); ++line)
    {
        lengths[line] = lengthOf(line, sampleRate);
        starts[line] = start;
        start += (std::size_t) lengths[line];
    }
    state = {};
    state.memory.assign(start, 0.0f);
    configured = false;
    glide = (float) (1.0 - std::exp(-1.0 / (0.018 * sampleRate)));
    offsetShare = share(12.0);
    entry = 1.0f;
    entryStep = (float) (1.0 / (0.004 * sampleRate));
}

void Engine::reserve(double rate)
{
    // Shrinking a vector by resize keeps its capacity. The size has to go back, since restoreFrom
    // compares sizes and process passes its input through while the memory is empty.
    const std::size_t kept = state.memory.size();
    state.memory.resize(std::max(kept, sizeFor(rate)));    // unlike a mere reservation, this also touches the memory
    state.memory.resize(kept);
}

void Engine::configure(Type type, float newWet, const std::array<float, 4>& newValues) noexcept
{
    // Only a change of type clears the tail; changed values let it sound on. After restoreFrom,
    // asking for the restored type therefore continues its sound with fresh coefficients.
    const bool newType = type != state.type;
    if (configured && !newType && newWet == wet && newValues == values)
        return;
    if (newType)
        clear();
    configured = true;
    state.type = type;
    wet = newWet;
    values = newValues;
    outputGain = fromDecibels(values[3]);
    const Algorithm& algorithm = algorithms[(std::size_t) type];
    (this->*algorithm.configure)();
    // A new type starts at its own delay times. Gliding there from those of the last effect would
    // bend the pitch.
    if (newType)
        state.delays = targetDelays;
}

float Engine::process(float input) noexcept
{
    if (state.type == Type::bypass || state.memory.empty())
        return input;
    const Algorithm& algorithm = algorithms[(std::size_t) state.type];
    entry = std::min(entry + entryStep, 1.0f);
    const float output = (this->*algorithm.process)(input * entry);
    state.mix += (wet - state.mix) * glide;
    // The mix starts at 0 after a clear, so a new effect grows out of the dry sound. At 1 only the
    // effect is heard.
    return input + (output - input) * state.mix;
}

void Engine::copyTo(State& target) const { target = state; }

void Engine::restoreFrom(const State& source) noexcept
{
    if (source.memory.size() == state.memory.size())
        state = source;    // equal lengths: nothing is allocated
    else
        clear();
    configured = false;
}

// Nothing glides on from what was set before, either. The memory itself may stay: what no line counts as filled reads as
// silence.
void Engine::clear() noexcept
{
    state.type = Type::bypass;
    state.lines = {};
    state.filters = {};
    state.feedback = state.tone = state.offset = state.previous = state.mix = 0.0f;
    state.phase = 0.0;
}

float Engine::read(std::size_t line, float delay) const noexcept
{
    const std::int32_t length = lengths[line];
    const State::Line& position = state.lines[line];
    // The write position is the next place, so a distance of 1 is the latest sample. The upper end
    // leaves room for the second point. A delay of 2.25 gives 0.75 of the sample 2 back plus 0.25
    // of the one 3 back.
    const float clamped = std::clamp(delay, 1.0f, (float) (length - 2));
    const auto whole = (std::int32_t) clamped;
    const auto behind = [&](std::int32_t distance)
    {
        if (distance > position.filled)
            return 0.0f;
        const std::int32_t place = position.write - distance;
        return state.memory[starts[line] + (std::size_t) (place < 0 ? place + length : place)];
    };
    const float newer = behind(whole);
    return newer + (behind(whole + 1) - newer) * (clamped - (float) whole);
}

void Engine::write(std::size_t line, float value) noexcept
{
    auto& [next, filled] = state.lines[line];
    state.memory[starts[line] + (std::size_t) next] = value;
    next = next + 1 < lengths[line] ? next + 1 : 0;
    filled = std::min(filled + 1, lengths[line]);
}

float Engine::glideDelay(std::size_t index) noexcept
{
    return state.delays[index] += (targetDelays[index] - state.delays[index]) * glide;
}

// The share of the way that a simple low-pass follows its input with every sample.
float Engine::share(double frequency, double oversampling) const noexcept
{
    return (float) (1.0 - std::exp(-fullTurn * frequency / (oversampling * sampleRate)));
}

// Delay and comb filter

void Engine::setEcho() noexcept
{
    targetDelays[0] = (float) (values[0] * sampleRate * 0.001);
    toneShare = share(values[2]);
}

float Engine::comb(float input) noexcept
{
    const float echo = read(0, glideDelay(0));
    // The low-pass sits inside the loop: the first echo comes out undamped, and the repeats lose
    // more treble with each pass.
    state.feedback += (echo - state.feedback) * toneShare;
    write(0, input + values[1] * 0.01f * state.feedback);
    return echo * outputGain;
}

float Engine::delay(float input) noexcept { return 0.76f * comb(input); }

// Reverb: four lines that feed one another

void Engine::setReverb() noexcept
{
    const float size = 0.3f + 0.014f * values[0];
    for (std::size_t i = 0; i < 4; ++i)
    {
        const float seconds = size * reverbSeconds[i];
        targetDelays[i] = (float) (seconds * sampleRate);
        feedbackGains[i] = std::pow(0.001f, seconds / values[1]);
    }
    toneShare = share(values[2]);
}

float Engine::reverb(float input) noexcept
{
    // A read reaches back one sample at least, so no pre-delay means taking the input itself. The
    // line is filled in both cases and has its past ready when the pre-delay is turned up.
    const float late = values[3] < 0.5f ? input : read(0, (float) (values[3] * sampleRate * 0.001));
    write(0, input);

    float sum = 0.0f;
    for (std::size_t i = 0; i < 4; ++i)
    {
        state.filters[i] += (read(i + 1, glideDelay(i)) - state.filters[i]) * toneShare;
        sum += state.filters[i];
    }
    // A second loop, because it needs the finished sum. Taking half the sum from each line keeps
    // the energy: 1, 0, 0, 0 becomes 0.5, -0.5, -0.5, -0.5. Only the gains and the damping make
    // the tail decay.
    for (std::size_t i = 0; i < 4; ++i)
        write(i + 1, (state.filters[i] - 0.5f * sum) * feedbackGains[i] + 0.36f * late);
    return 0.57f * sum;
}

// Waveshapers: bending a wave makes high tones, so it happens at four times the sample rate

void Engine::setShaper() noexcept
{
    toneShare = share(values[2], 4.0);
    inputGain = fromDecibels(values[0]);
    first = share(175.0, 4.0);
}

template <typename Shape> float Engine::distort(float input, Shape shape) noexcept
{
    const float gain = 3.0f * inputGain;
    const float amount = values[1] * 0.01f;
    // Four points on the line from the last input to this one: from 0 to 0.4 they are 0.1, 0.2,
    // 0.3 and 0.4. The low-pass runs at all four and weakens what would alias, before only the
    // last result is kept.
    for (const float fraction : { 0.25f, 0.5f, 0.75f, 1.0f })
    {
        const float between = state.previous + fraction * (input - state.previous);
        state.tone += (shape(between, gain, amount) - state.tone) * toneShare;
    }
    state.offset += (state.tone - state.offset) * offsetShare;
    state.previous = input;
    return outputGain * 0.39f * (state.tone - state.offset);
}

float Engine::softClip(float input) noexcept
{
    return distort(input, [](float x, float gain, float bias) { return std::tanh(gain * x + bias); });
}

float Engine::hardClip(float input) noexcept
{
    return distort(input, [](float x, float gain, float bias) { return std::clamp(gain * x + bias, -0.75f, 0.75f); });
}

float Engine::foldback(float input) noexcept
{
    return distort(input, [](float x, float gain, float bias)
    {
        // A triangle that equals its input between -1 and 1 and turns back beyond: 1.5 gives 0.5,
        // 2 gives 0 and 3 gives -1.
        const float folds = (gain * x + bias + 1.0f) / 4.0f;
        return 1.0f - std::abs(4.0f * (folds - std::floor(folds)) - 2.0f);
    });
}

float Engine::diode(float input) noexcept
{
    return distort(input, [](float x, float gain, float asymmetry)
    {
        // The two sides have different ceilings but the same slope at zero, so crossing over makes
        // no step. At 95 % asymmetry the ceilings are 0.494 and 1.178, so the division below stays
        // clear of zero.
        const float threshold = 0.95f + (x < 0.0f ? 0.24f : -0.48f) * asymmetry;
        return threshold * std::tanh(gain * x / threshold);
    });
}

float Engine::fuzz(float input) noexcept
{
    return distort(input, [this](float x, float, float gate)
    {
        const float open = std::max(std::abs(x) - 0.22f * gate, 0.0f);
        return std::copysign(1.0f - std::exp(-6.0f * inputGain * open), x);
    });
}

float Engine::tape(float input) noexcept
{
    return distort(input, [this](float x, float gain, float memory)
    {
        // The memory feeds back by 0.9 at most, so it dies away in silence instead of holding
        // itself up.
        const float magnetised = std::tanh(0.7f * gain * x + 0.9f * memory * state.feedback);
        state.feedback += (magnetised - state.feedback) * first;
        return magnetised;
    });
}

float Engine::sineShaper(float input) noexcept
{
    return distort(input, [](float x, float gain, float bias) { return std::sin(gain * x + bias); });
}

float Engine::rectifier(float input) noexcept
{
    return distort(input, [](float x, float gain, float fullWave)
    {
        const float bent = std::tanh(gain * x);
        return bent >= 0.0f ? bent : -fullWave * bent;
    });
}

// Effects that a slow wave moves

void Engine::setSwing() noexcept { phaseStep = fullTurn * values[0] / sampleRate; }

// Where the slow wave stands now; it then moves on.
float Engine::swing() noexcept
{
    const auto now = (float) std::sin(state.phase);
    state.phase += phaseStep;
    if (state.phase >= fullTurn)
        state.phase -= fullTurn;
    return now;
}

float Engine::sweptRead(float sweep) const noexcept
{
    // Depth may exceed the delay: 0.3 ms less 8 ms would ask for sound that is yet to come, hence
    // the floor.
    return read(0, (float) (std::max(values[2] + values[1] * sweep, 0.15f) * sampleRate * 0.001));
}

float Engine::chorus(float input) noexcept
{
    // Has to be taken before swing moves the phase, so that both reads belong to the same moment.
    const auto ahead = (float) std::cos(state.phase);    // by a quarter of a turn
    const float output = 0.58f * sweptRead(swing()) + 0.52f * sweptRead(ahead);
    write(0, input + values[3] * 0.01f * output);
    return output;
}

float Engine::flanger(float input) noexcept
{
    const float output = sweptRead(swing());
    write(0, input + values[3] * 0.01f * output);
    return 0.76f * output;
}

float Engine::tremolo(float input) noexcept
{
    const float sine = swing();
    const float triangle = std::asin(sine) * (float) (2.0 / pi);
    const float wave = sine + (triangle - sine) * values[2] * 0.01f;
    return (1.0f - 0.005f * values[1] * (1.0f - wave)) * input * outputGain;
}

float Engine::ringModulation(float input) noexcept
{
    const float sine = swing();
    const float square = sine < 0.0f ? -1.0f : 1.0f;
    const float wave = sine + (square - sine) * values[1] * 0.01f;
    return ((wave - 1.0f) * values[2] * 0.01f + 1.0f) * input * outputGain;
}

float Engine::phaser(float input) noexcept
{
    const float frequency = std::exp2(swing() * values[2] * 0.022f) * values[1];
    // The tangent runs off to infinity at half the sample rate, so the frequency is capped below
    // it. A centre of 5000 Hz, swept up by 2.2 octaves, would reach about 23000 Hz.
    const auto t = (float) std::tan(pi * std::min((double) frequency, 0.45 * sampleRate) / sampleRate);
    const float turn = (t - 1.0f) / (t + 1.0f);
    float output = input + values[3] * 0.01f * state.feedback;
    for (float& stage : state.filters)
    {
        // A stage turns the phase and leaves the level alone. The dips appear where process mixes
        // the result with the input.
        const float turned = turn * output + stage;
        stage = output - turn * turned;
        output = turned;
    }
    return state.feedback = output;
}

// Coarser steps in level and in time

void Engine::setBitcrush() noexcept
{
    toneShare = share(values[2]);
    inputGain = fromDecibels(values[1]);
    first = std::exp2(std::clamp(std::round(values[0]), 2.0f, 16.0f) - 1.0f);    // steps on either side of silence
}

float Engine::bitcrush(float input) noexcept
{
    const float steps = std::round(std::clamp(3.0f * inputGain * input, -1.0f, 1.0f) * first);
    // Four bits give 8 steps to a side, from -8 to 7. An input of 0.1 at 0 dB becomes 2.4, rounds
    // to 2 and leaves as 2 / 24 = 0.083. The factor of 3 is undone here, the input gain is not.
    state.tone += (std::clamp(steps, -first, first - 1.0f) / (3.0f * first) - state.tone) * toneShare;
    return state.tone * outputGain;
}

void Engine::setRateReducer() noexcept
{
    const double rate = std::min((double) values[0], sampleRate);
    phaseStep = rate / sampleRate;
    first = share(0.42 * rate);
    second = share(0.68 * rate);
}

float Engine::rateReducer(float input) noexcept
{
    float& filtered = state.filters[0];
    float& smooth = state.filters[1];
    filtered += (input - filtered) * first;
    state.phase += phaseStep;
    // Ten steps of 0.1 add up to slightly less than 1 in floating point; without the tolerance the
    // new value would come a sample late. The remainder is carried over, which keeps the average
    // rate right.
    if (state.phase + 1.0e-9 >= 1.0)
    {
        state.feedback = input + (filtered - input) * values[1] * 0.01f;
        state.phase = std::max(state.phase - 1.0, 0.0);
    }
    smooth += (state.feedback - smooth) * second;
    return (state.feedback + (smooth - state.feedback) * values[2] * 0.01f) * outputGain;
}

void Engine::setSlewLimiter() noexcept
{
    toneShare = share(values[2]);
    first = (float) (values[0] / sampleRate);
    second = (float) (values[1] / sampleRate);
}

float Engine::slewLimiter(float input) noexcept
{
    state.previous += std::clamp(input - state.previous, -second, first);
    state.tone += (state.previous - state.tone) * toneShare;
    return state.tone * outputGain;
}

void Engine::setLowPass() noexcept
{
    first = (float) std::tan(pi * std::min((double) values[0], 0.46 * sampleRate) / sampleRate);
    second = 1.0f / values[1];
    inputGain = fromDecibels(values[2]);
}

float Engine::lowPass(float input) noexcept
{
    float& bandMemory = state.filters[0];
    float& lowMemory = state.filters[1];
    // Solves the feedback loop for this very sample instead of using the last output, which keeps
    // cutoff and resonance in place. Both coefficients are positive, so the divisor stays above 1.
    const float high = (inputGain * input - (second + first) * bandMemory - lowMemory)
                       / (1.0f + first * (second + first));
    const float band = first * high + bandMemory;
    const float low = first * band + lowMemory;
    bandMemory = 2.0f * band - bandMemory;
    lowMemory = 2.0f * low - lowMemory;
    return low * outputGain;
}

void Engine::setCompressor() noexcept
{
    const auto shareIn = [this](float milliseconds)
    { return (float) (1.0 - std::exp(-1000.0 / (milliseconds * sampleRate))); };
    first = shareIn(values[2]);
    second = shareIn(values[3]);
    inputGain = fromDecibels(values[0]);    // the threshold
}

float Engine::compressor(float input) noexcept
{
    const float level = std::abs(input);
    state.feedback += (level - state.feedback) * (state.feedback < level ? first : second);
    // Below 1 means over the threshold. A level 20 dB over it at a ratio of 5 gives 0.1 to the
    // power of 0.8, about 0.158 or 16 dB less, so 4 dB remain. The floor avoids a division by zero
    // in silence.
    const float excess = inputGain / std::max(state.feedback, 1.0e-8f);
    return excess < 1.0f ? std::pow(excess, 1.0f - 1.0f / values[1]) * input : input;
}
} // namespace kelmo::guideEffects
