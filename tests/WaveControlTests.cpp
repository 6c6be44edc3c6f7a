// The Wave Tank as an instrument: keys, clicks and falling balls stir the water, and one hears what the water does.
#include "support/Host.h"

#include "plugin/VstAutomation.h"
#include "world/WaveParameters.h"

#include <cmath>

namespace kelmo
{
namespace
{
// A host whose Wave Tank is open in the given shape and experiment. These are set before
// prepare(), so that a test starts with the tank it asked for.
struct TankHost : Host
{
    explicit TankHost(WaveExperiment experiment = WaveExperiment::openTank, TankShape shape = TankShape::square)
    {
        set("lab", 1.0f);
        set("tank", (float) shape);
        set("waveExperiment", (float) experiment);
        prepare();
    }
    // The largest magnitude in everything rendered so far on the left, not just in the last block.
    // Something must have been rendered before, since an empty buffer has no largest element.
    float loudest() const
    {
        return std::abs(*std::max_element(left.begin(), left.end(),
                                          [](float a, float b) { return std::abs(a) < std::abs(b); }));
    }
    int ballsInTheAir()
    {
        const WaveSpheres& spheres = inside.waveSpheres();
        return (int) std::count_if(spheres.begin(), spheres.end(), [](const auto& sphere) { return sphere.active; });
    }
};
} // namespace

TEST(WaveControl, theWallsAnswerAKeyWithTheirOwnNotes)
{
    TankHost host;
    host.set("evtReflectChannel", 1.0f);
    host.send(juce::MidiMessage::noteOn(1, 65, (juce::uint8) 127));
    host.render(50000);

    // The times are samples and fall on steps of the water, 360 a second or 133.33 samples each:
    // 16666 is step 125 and 17333 step 130. The tolerance of 2 samples is far below one step, so a
    // wall that answers one step late is noticed.
    constexpr struct { int note, time, velocity; } expected[] = {
        { 52, 16666, 33 }, { 57, 17333, 33 }, { 64, 18000, 32 }, { 52, 22000, 38 }, { 64, 23333, 36 } };
    const auto heard = host.noteOns();
    // Stops the test on a wrong count, because the loop below indexes both lists with the same
    // number.
    ASSERT_EQ(heard.size(), std::size(expected));
    for (std::size_t i = 0; i < heard.size(); ++i)
    {
        EXPECT_EQ(heard[i].message.getNoteNumber(), expected[i].note);
        EXPECT_EQ(heard[i].message.getVelocity(), expected[i].velocity);
        EXPECT_NEAR((double) heard[i].time, expected[i].time, 2.0);
    }
}

TEST(WaveControl, everyTankAndExperimentIsHeardThroughPickupsAndEvents)
{
    // Both loops run over the tables of names, so a new entry there is tested as well. The casts
    // require that the names stand in the order of the enum values.
    for (int experiment = 0; experiment < (int) std::size(waveExperimentNames); ++experiment)
        for (int shape = 0; shape < (int) std::size(tankNames); ++shape)
        {
            TankHost host((WaveExperiment) experiment, (TankShape) shape);
            host.set("waveEventMix", 0.0f);    // the sound is that of the pickups, the notes are those of the events
            host.set("evtReflectChannel", 1.0f);
            host.set("evtGrainSettled", 1.0f);
            host.set("evtGrainSettledChannel", 1.0f);
            host.set("waveGrains", 1.0f);
            host.set("plateSustain", 1.0f);
            host.act(ActionKind::excite, { -1.0f, 0.3f });
            host.render(48000);
            EXPECT_GT(host.loudest(), 0.001f) << waveExperimentNames[experiment] << ", " << tankNames[shape];
            EXPECT_FALSE(host.noteOns().empty()) << waveExperimentNames[experiment] << ", " << tankNames[shape];
        }
}

TEST(WaveControl, keysSoundWhileTheWaterStandsStill)
{
    TankHost host;
    host.set("run", 0.0f);
    host.send(juce::MidiMessage::noteOn(1, 60, 1.0f));
    host.render(4800);
    EXPECT_GT(host.loudest(), 0.001f);
    // The key has placed its push in the water, but it waits at age 1. In 4800 samples, running
    // water would have made 36 steps.
    EXPECT_EQ(host.inside.waveLab().visual.sources[0].age, 1);
}

// The ripples are gone long before the slow surface rests, so that its tone is heard alone.
TEST(WaveControl, theSurfaceSoundsAtItsPitch)
{
    constexpr struct { const char* name; float time, from, to; } cases[] = {
        { "steady", 1.0f, 300.0f, 300.0f },
        { "in slow motion", 0.25f, 650.0f, 650.0f },
        { "while a host moves it", 1.0f, 300.0f, 330.0f },
    };
    for (const auto& c : cases)
    {
        TankHost host;
        host.set("waveEventMix", 0.0f);
        host.set("space", 0.0f);
        host.set("wavePitch", c.from);
        host.act(ActionKind::excite, { 0.5f, 0.5f });
        // Four seconds at normal speed. The slow motion is set only afterwards, as the ripples
        // could otherwise take longer to fade.
        host.render(192000);
        host.set("time", c.time);

        auto* const pitch = host.processor->parameters.getParameter("wavePitch");
        const std::size_t begin = host.left.size();
        // 100 blocks of 480 samples make one second, so the number of cycles is the mean frequency
        // in hertz. For the glide from 300 to 330 that is 315.
        for (int block = 1; block <= 100; ++block)
        {
            const float hertz = c.from + (c.to - c.from) * (float) block / 100.0f;
            beginVstAutomation(host.processor.get(), 480);
            // The point lies on the last sample of the block, 479, so that the pitch moves through
            // the whole block and arrives at its end. It belongs between begin and finish, with
            // the rendering inside them.
            appendVstAutomation(host.processor.get(), pitch, 479, pitch->convertTo0to1(hertz));
            host.render(480);
            finishVstAutomation(host.processor.get());
            // Gives the parameter itself the value just reached, which is where the next block has
            // to go on.
            host.set("wavePitch", hertz);
        }
        int cycles = 0;
        for (std::size_t i = begin; i < host.left.size(); ++i)
            cycles += host.left[i - 1] < 0.0f && host.left[i] >= 0.0f;
        EXPECT_NEAR(cycles, 0.5f * (c.from + c.to), 2.0f) << c.name;
    }
}

TEST(WaveControl, ballsFallAndSplash)
{
    // The steps are those of a free fall, rounded up: sqrt(2 * 1.2 / 9.81) = 0.4946 seconds, times
    // 360 is 178.1, hence 179. The strength grows far less than the speed of the impact: the third
    // ball hits about 8 times as fast as the first, but only about twice as strong.
    constexpr struct { float height, gravity; int steps; float strength; } cases[] = {    // 360 steps a second
        { 1.2f, 9.81f, 179, 0.976f }, { 0.18f, 0.5f, 306, 0.15f }, { 3.0f, 274.0f, 54, 2.0f } };
    for (const auto& c : cases)
    {
        TankHost host;
        host.set("gravity", c.gravity);
        host.render(1);
        host.act(ActionKind::dropWaveSphere, { 0.5f, 0.5f }, 0, { 0.0f, c.height });
        // Stops half a step before the impact. The 134 samples after it are just more than one
        // step of 133.33, so the ball must land within them.
        host.render((int) ((c.steps - 0.5) * 48000 / 360), 64);
        EXPECT_EQ(host.ballsInTheAir(), 1) << c.height;
        host.render(134, 64);
        EXPECT_EQ(host.ballsInTheAir(), 0) << c.height;
        EXPECT_NEAR(host.inside.waveLab().audio.sources[0].gain, c.strength, 0.001f);
    }
}

TEST(WaveControl, ballsAreCountedAndCanBeTakenBack)
{
    TankHost host;
    // The limit keeps the balls that came first. That the fifth, at x = 2, was refused shows
    // below: nothing can be taken there, while the second, at x = 0.5, is still in its place.
    for (int i = 0; i < 5; ++i)
        host.act(ActionKind::dropWaveSphere, { 0.5f * (float) i, 0.5f });
    EXPECT_EQ(host.ballsInTheAir(), 3) << "the default limit";
    // The call names a ball and a place, and both have to fit. Here the number is the same as in
    // the next call, and only the place is wrong.
    host.act(ActionKind::takeWaveSphere, { 2.0f, 0.5f }, 1);
    EXPECT_EQ(host.ballsInTheAir(), 3) << "another place";
    host.act(ActionKind::takeWaveSphere, { 0.5f, 0.5f }, 1);
    EXPECT_EQ(host.ballsInTheAir(), 2);
    host.set("tank", 1.0f);
    // The new shape reaches the world only when something is rendered.
    host.render(1);
    EXPECT_EQ(host.ballsInTheAir(), 0) << "another tank";
}

TEST(WaveControl, pairsAndOscillatorsStartTwoSources)
{
    TankHost host;
    // Reads the sources anew at each call, so that the checks see the state after the latest
    // action.
    const auto sources = [&] { return std::span(host.inside.waveLab().visual.sources).first(2); };
    host.act(ActionKind::excitePair);
    EXPECT_NEAR(sources()[0].origin.x, -1.47f, 0.0001f);
    EXPECT_NEAR(sources()[1].origin.x, 1.46f, 0.0001f);
    EXPECT_EQ(sources()[1].gain, 1.0f);

    host.act(ActionKind::clearTank);
    // Age 0 marks a place that holds no source.
    EXPECT_EQ(sources()[0].age, 0);
    host.set("wavePairPhase", 1.0f);
    host.act(ActionKind::excitePair);
    // The phase setting turns the second push around: a trough starts there instead of a crest.
    EXPECT_EQ(sources()[1].gain, -1.0f);

    host.set("waveOscPhase", 90.0f);
    host.act(ActionKind::startOscillators);
    // The pair excited just before is gone. Had it stayed, its layers would be counted here too.
    EXPECT_EQ(host.inside.waveLab().layerCount, 2u) << "in still water";
    EXPECT_EQ(sources()[0].kind, WaveLab::Source::oscillator);
    EXPECT_EQ(sources()[1].phase, 90.0f);
}

TEST(WaveControl, aStrokeBecomesAWallInTheWater)
{
    TankHost host;
    // The probe at y = 1.5 lies between two points of the stroke and on none of them, so it is
    // closed only if the line between the points is filled as well.
    const auto isOpen = [&] { return host.inside.waveLab().canExcite({ 0.8f, 1.5f }); };
    const Vec stroke[] = { { 0.8f, -3.0f }, { 0.8f, 0.0f }, { 0.8f, 3.0f } };
    EXPECT_TRUE(host.processor->postStroke(stroke, 3, true));
    host.render(1);
    EXPECT_FALSE(isOpen());
    EXPECT_LT(host.inside.waveLab().cellCount, 576);
    host.act(ActionKind::clearTankBarriers);
    EXPECT_TRUE(isOpen());
    // Runs from (0.8, 0) to (0.8, 3), with the probe exactly in its middle.
    host.act(ActionKind::addTankBarrier, stroke[1], 0, stroke[2]);
    EXPECT_FALSE(isOpen());
}

TEST(WaveControl, aSineBurstSoundsAnOctaveAboveADrop)
{
    // Each call has a host of its own, so the first note belongs to this exciter. If none sounds,
    // at(0) throws and the test fails.
    const auto noteOf = [](Exciter exciter)
    {
        TankHost host;
        host.set("evtDropChannel", 1.0f);
        host.set("waveSource", (float) exciter);
        host.act(ActionKind::excite, { 0.5f, 0.5f });
        return host.noteOns().at(0).message.getNoteNumber();
    };
    EXPECT_EQ(noteOf(Exciter::sineBurst), noteOf(Exciter::waterDrop) + 12);
}

TEST(WaveControl, theExtraPickupsComeAndGo)
{
    TankHost host;
    // Renders one sample first, because a pickup set through the processor arrives only with the
    // next block. Bit n stands for pickup n.
    const auto mask = [&] { host.render(1); return host.inside.waveLab().pickupMask; };
    host.processor->setWavePickup(1, { 1.0f, 1.0f }, true);
    // Pickup 1 was there already, so the mask stays at 1 + 2. Pickup 3 then adds 8 and leaves the
    // gap at 2 open, which gives 11.
    EXPECT_EQ(mask(), 3u);
    host.processor->setWavePickup(3, { 1.0f, 1.0f }, true);
    EXPECT_EQ(mask(), 11u);
    EXPECT_NEAR(host.inside.waveLab().pickups[3].x, 1.0f, 0.001f);
    // This wall runs straight through pickup 3 at (1, 1).
    host.act(ActionKind::addTankBarrier, { 1.0f, 0.5f }, 0, { 1.0f, 1.5f });
    EXPECT_TRUE(host.inside.waveLab().canExcite(host.inside.waveLab().pickups[3])) << "out of a new wall, at once";
    host.processor->setWavePickup(3, {}, false);
    EXPECT_EQ(mask(), 3u);
}
} // namespace kelmo
