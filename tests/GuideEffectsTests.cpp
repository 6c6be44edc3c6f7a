// The effects at the end of the tube, and the scope that shows them.
#include "sound/GuideEffects.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>
#include <vector>

using namespace kelmo::guideEffects;

namespace
{
constexpr double sampleRate = 48000.0;
using Values = std::array<float, 4>;
using Sound = std::vector<float>;

Values initialValues(Type type)
{
    Values values;
    for (std::size_t i = 0; i < 4; ++i)
        values[i] = effects[(std::size_t) type].parameters[i].initial;
    return values;
}

// The engine has to know its sample rate before it is configured. The 1.0 is the full amount of
// the effect; with 0, as a test below shows, the input comes out as it went in.
Engine engineWith(Type type, const Values& values, double rate = sampleRate)
{
    Engine engine;
    engine.prepare(rate);
    engine.configure(type, 1.0f, values);
    return engine;
}

// A chord that swells and dies away, with a click in it: something to do for every effect.
Sound testSound(int samples)
{
    Sound sound;
    for (int n = 0; n < samples; ++n)
    {
        const float t = (float) n / 48000.0f;
        // Each 12000 samples hold a half sine of 6000 and then a pause of 6000. The click at 9000
        // falls in the middle of the first pause, where the tail of an effect is not covered by
        // the chord.
        const float swell = n % 12000 < 6000 ? std::sin(3.1415927f * (float) (n % 12000) / 6000.0f) : 0.0f;
        sound.push_back(0.2f * swell * (std::sin(1382.0f * t) + std::sin(7000.0f * t)) + (n == 9000 ? 0.3f : 0.0f));
    }
    return sound;
}

// The engine is taken by reference, so it keeps its state and a second call goes on where the
// first one stopped.
Sound through(Engine& engine, const Sound& input)
{
    Sound output;
    for (const float value : input)
        output.push_back(engine.process(value));
    return output;
}
// Lets a temporary engine be passed. Inside, it has a name and is an lvalue, so this calls the
// overload above and not itself.
Sound through(Engine&& engine, const Sound& input) { return through(engine, input); }

template <typename Test> void forEachEffect(Test test)
{
    // Type 0 is left out.
    for (int type = 1; type < (int) Type::count; ++type)
    {
        SCOPED_TRACE(effects[type].name);
        test((Type) type);
    }
}
} // namespace

TEST(GuideEffects, everyEffectAndEachOfItsParametersIsHeard)
{
    const Sound input = testSound(36000);
    // The set starts with the input itself, so an effect that changes nothing fails as well. An
    // insertion fails if an equal sound is already there, whichever effect or parameter made it.
    std::set<Sound> heard { input };
    forEachEffect([&](Type type)
    {
        const Values values = initialValues(type);
        EXPECT_TRUE(heard.insert(through(engineWith(type, values), input)).second);
        for (std::size_t i = 0; i < 4; ++i)
        {
            const Parameter& parameter = effects[(std::size_t) type].parameters[i];
            Values changed = values;
            // Halfway from the initial value to the minimum, or to the maximum if it starts at the
            // minimum. In a range of 0 to 10, an initial 4 becomes 2 and an initial 0 becomes 5.
            // The result stays in range and differs from the start.
            changed[i] = 0.5f * (values[i] + (values[i] == parameter.minimum ? parameter.maximum : parameter.minimum));
            EXPECT_TRUE(heard.insert(through(engineWith(type, changed), input)).second) << parameter.name;
        }
    });
}

TEST(GuideEffects, staysWithinBoundsAtTheEndsOfEveryRange)
{
    const Sound input = testSound(9600);
    for (const double rate : { 8000.0, 96000.0 })
        forEachEffect([&](Type type)
        {
            for (unsigned ends = 0; ends < 16; ++ends)    // bit by bit: the low or the high end of each parameter
            {
                Values values;
                for (std::size_t i = 0; i < 4; ++i)
                {
                    const Parameter& parameter = effects[(std::size_t) type].parameters[i];
                    // The shift binds tighter than the mask, and the mask tighter than the choice.
                    // With ends at 5, parameters 0 and 2 take their maximum and the others their
                    // minimum.
                    values[i] = ends >> i & 1u ? parameter.maximum : parameter.minimum;
                }
                // A sample that is not finite sets this to infinity, where std::max then keeps it,
                // so one bad sample fails the bound. A NaN given to std::max as its second
                // argument would be lost.
                float loudest = 0.0f;
                for (const float value : through(engineWith(type, values, rate), input))
                    loudest = std::isfinite(value) ? std::max(loudest, std::abs(value)) : INFINITY;
                ASSERT_LT(loudest, 200.0f) << "ends " << ends << " at " << rate << " Hz";
            }
        });
}

TEST(GuideEffects, aDelayOfOneSecondRepeatsTheSoundOneSecondLater)
{
    Engine engine = engineWith(Type::delay, { 1000.0f, 0.0f, 16000.0f, 0.0f });
    Sound input = testSound(48000);
    // The added second is silent, so whatever sounds in it comes from the delay.
    input.resize(96000);
    const Sound output = through(engine, input);
    // The input has a click at 9000 and more swells from 12000 on, so this also shows that at the
    // full amount none of the direct sound gets through. The start is left out because a new
    // effect is still fading in there.
    for (std::size_t n = 6500; n < 48000; ++n)
        ASSERT_LT(std::abs(output[n]), 0.0003f) << n;
    for (std::size_t n = 48000; n < 96000; ++n)
        ASSERT_NEAR(output[n], 0.76f * input[n - 48000], 1.0e-5f) << n;
}

TEST(GuideEffects, crushesBitsAndSampleRate)
{
    // The tone control is open as wide as it gets, and a wide share of the way is the whole way at a low sample rate.
    Engine bits = engineWith(Type::bitcrush, { 2.0f, 0.0f, 20000.0f, 0.0f }, 8000.0);
    // Two bits leave four levels, here -2, -1, 0 and 1 sixths. The lowest lies one step farther
    // from zero than the highest, so -1 gives -2/6 but +1 gives only 1/6.
    for (const auto& [level, step] : { std::pair { -1.0f, -2 }, { -0.2f, -1 }, { 0.05f, 0 }, { 0.2f, 1 }, { 1.0f, 1 } })
    {
        float settled = 0.0f;
        // The level is held for a quarter of a second, and just the last sample counts, when fade
        // and filter have come to rest.
        for (int n = 0; n < 2000; ++n)
            settled = bits.process(level);
        EXPECT_NEAR(settled, (float) step / 6.0f, 1.0e-5f) << level;
    }

    Engine rate = engineWith(Type::rateReducer, { 24000.0f, 0.0f, 0.0f, 0.0f });
    // A second of silence lets the fade-in finish. After it, 24000 Hz in an engine at 48000 Hz
    // means that each value lasts two samples: 1, 2, 3, 4 come out as 0, 2, 2, 4.
    through(rate, Sound(48000, 0.0f));
    for (int n = 1; n < 10; ++n)
        EXPECT_NEAR(rate.process((float) n), (float) (n - n % 2), 1.0e-3f) << n;    // every second one is held
}

TEST(GuideEffects, aNewEffectFadesInAndTheSameOneGoesOn)
{
    const Sound input = testSound(9600);
    const Values values = initialValues(Type::reverb);
    Engine steady = engineWith(Type::reverb, values);
    // A copy, so both engines start from the same state and can be compared bit for bit.
    Engine repeated = steady;
    for (const float value : input)
    {
        repeated.configure(Type::reverb, 1.0f, values);
        ASSERT_EQ(steady.process(value), repeated.process(value));
    }

    // Coming back, the reverb has forgotten what it held.
    repeated.configure(Type::delay, 1.0f, initialValues(Type::delay));
    // The delay has just begun to fade in, so the first sample is still nearly all input.
    EXPECT_NEAR(repeated.process(0.5f), 0.5f, 0.001f);
    repeated.configure(Type::reverb, 1.0f, values);
    EXPECT_EQ(through(repeated, input), through(engineWith(Type::reverb, values), input));

    repeated.configure(Type::reverb, 0.0f, values);
    // Long enough for the fade to the amount of 0 to end, after which the input passes unchanged.
    through(repeated, Sound(48000, 0.0f));
    EXPECT_NEAR(repeated.process(0.5f), 0.5f, 1.0e-6f);
}

TEST(GuideEffects, aStoredStateSoundsOnAsItWas)
{
    const Sound input = testSound(9600);
    forEachEffect([&](Type type)
    {
        Engine engine = engineWith(type, initialValues(type));
        through(engine, input);
        State stored;
        engine.copyTo(stored);
        EXPECT_TRUE(Engine::validPositions(stored, sampleRate));
        // Playing on moves the engine past the stored point, so the restored state has to undo
        // this for the second pass to match.
        const Sound expected = through(engine, input);

        engine.restoreFrom(stored);
        engine.configure(type, 1.0f, initialValues(type));
        EXPECT_EQ(through(engine, input), expected);
    });

    EXPECT_EQ(Engine::sizeFor(sampleRate), 61176u);
    Engine other = engineWith(Type::delay, initialValues(Type::delay), 44100.0);
    through(other, input);
    State stored;
    other.copyTo(stored);
    stored.lines[0].write = 44104;    // one place too far
    EXPECT_FALSE(Engine::validPositions(stored, 44100.0));
    Engine engine = engineWith(Type::delay, initialValues(Type::delay));
    // Leaves sound in the engine, which would be heard below if the restore did not clear it.
    through(engine, input);
    engine.restoreFrom(stored);       // of another length: silence
    engine.configure(Type::delay, 1.0f, initialValues(Type::delay));
    EXPECT_EQ(through(engine, Sound(9600, 0.0f)), Sound(9600, 0.0f));
}

// At 48000 Hz a window of 1 ms has 48 samples, one for each point. 40 ms has 1920 samples for 1024
// points, so a point has to gather one or two of them.
TEST(GuideScope, spreadsItsWindowOverAtMost1024Points)
{
    constexpr struct { float window; int points; int samples; } cases[] = {
        { 1.0f, 48, 48 }, { 10.0f, 480, 480 }, { 40.0f, 1024, 1920 }, { 2000.0f, 1024, 96000 } };
    for (const auto& c : cases)
    {
        SCOPED_TRACE(c.window);
        ScopeCapture capture;
        capture.requestedWindow = c.window;
        // The window is read here, so the request has to come first. The true asks for a single
        // sweep that stops when it is full.
        capture.restart(sampleRate, true);
        EXPECT_EQ(capture.scope.pointCount, c.points);
        EXPECT_FLOAT_EQ(capture.scope.window, c.window);
        for (int n = 0; n < c.samples; ++n)
        {
            ASSERT_FALSE(capture.scope.complete) << n;
            capture.add((float) n, -2.0f * (float) n);
        }
        EXPECT_TRUE(capture.scope.complete);
        EXPECT_EQ(capture.scope.writeIndex, 0);
        const auto& last = capture.scope.points[(std::size_t) c.points - 1];
        EXPECT_EQ(last.inputHigh, (float) (c.samples - 1));
        // The input rises and the output falls, so the highest output of a point belongs to its
        // first sample, which input holds. A point with samples 1918 and 1919 has inputHigh 1919,
        // outputHigh -3836 and differenceLow -5757.
        EXPECT_EQ(last.outputHigh, -2.0f * last.input);
        EXPECT_EQ(last.differenceLow, -3.0f * last.inputHigh);
        EXPECT_FALSE(capture.add(1.0f, 1.0f));    // it stands still
        // The sweep ended with writeIndex at 0, so a sample taken after it would have put 1 here.
        EXPECT_EQ(capture.scope.points[0].input, 0.0f);
    }
}

TEST(GuideScope, callsTheEditorThirtyTimesASecond)
{
    ScopeCapture capture;
    capture.restart(sampleRate, false);
    int calls = 0;
    // add returns true when the editor is due, which for 30 calls is once in 1600 samples.
    for (int n = 0; n < 48000; ++n)
        calls += capture.add(0.0f, 0.0f);
    EXPECT_EQ(calls, 30);
    EXPECT_FALSE(capture.isSingleSweep());
}
