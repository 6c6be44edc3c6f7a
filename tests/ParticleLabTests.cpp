// The Particle Lab as an instrument: scenes and planets to choose, notes that come out, poses, and time that runs back.
#include "support/Allocations.h"
#include "support/Host.h"

#include "world/ParticleParameters.h"

#include <cmath>

namespace kelmo
{
namespace
{
struct SentNote
{
    int note, time, velocity;

    bool operator==(const SentNote&) const = default;
};
// GoogleTest finds this by the type and prints 71@46533 v88 where lists differ, so it must stay in
// the namespace of SentNote.
std::ostream& operator<<(std::ostream& out, const SentNote& sent)
{
    return out << sent.note << "@" << sent.time << " v" << sent.velocity;
}

std::vector<SentNote> sentNotes(const Host& host)
{
    std::vector<SentNote> sent;
    for (const auto& [time, message] : host.noteOns())
        sent.push_back({ message.getNoteNumber(), (int) time, message.getVelocity() });
    return sent;
}

void loadChunk(Host& host, const juce::String& xml)
{
    juce::MemoryBlock chunk;
    // The text must be well-formed: parseXML gives null otherwise, and that would be dereferenced
    // here.
    juce::AudioProcessor::copyXmlToBinary(*juce::parseXML(xml), chunk);
    host.processor->setStateInformation(chunk.getData(), (int) chunk.getSize());
}

void draw(Host& host, Vec a, Vec b) { host.act(ActionKind::addBarrier, a, 0, b); }

// The host hears of a parameter only when it changes.
struct Listener : juce::AudioProcessorListener
{
    // Registers itself by address, so the host has to outlive it and it must not be copied.
    explicit Listener(Host& host) : processor(*host.processor) { processor.addListener(this); }
    ~Listener() override { processor.removeListener(this); }
    void audioProcessorParameterChanged(juce::AudioProcessor*, int, float) override { ++changes; }
    void audioProcessorChanged(juce::AudioProcessor*, const ChangeDetails&) override {}

    juce::AudioProcessor& processor;
    int changes = 0;
};
} // namespace

TEST(ParticleLab, aBallThrownInByAKeyPlaysTheseNotes)
{
    Host host;
    host.set("gravity", 0.0f);
    host.prepare();
    host.send(juce::MidiMessage::noteOn(1, 71, (juce::uint8) 127));
    host.render(240000);
    // Times are in samples. At 48 kHz a second has 360 steps, so a step takes 133.33 samples, and
    // the notes fall on steps 349, 732, 897 and 1719: 349 steps end at 46533. A change in the
    // physics that moves one impact changes this list.
    EXPECT_EQ(sentNotes(host), (std::vector<SentNote> {
                                   { 71, 46533, 88 }, { 71, 97600, 29 }, { 71, 119600, 62 }, { 71, 229200, 48 } }));
}

TEST(ParticleLab, theChaosPendulumPlaysInTheKeyOfItsScene)
{
    Host fromChunk;
    // The chunk names the scene and sets ball alone. Times and velocities match those of the scene
    // chosen below, but the pitches are 74 and 67 instead of 77 and 69: loading a chunk does not
    // set them as loadScene does.
    loadChunk(fromChunk, "<Quorvane scene='12'><PARAM id='ball' value='2'/></Quorvane>");
    fromChunk.prepare();
    fromChunk.render(70000);
    EXPECT_EQ(sentNotes(fromChunk), (std::vector<SentNote> { { 74, 5066, 75 }, { 67, 67466, 105 } }));

    Host chosen;
    chosen.processor->loadScene(Scene::chaosPendulum);
    chosen.prepare();
    chosen.render(70000);
    EXPECT_EQ(sentNotes(chosen), (std::vector<SentNote> { { 77, 5066, 75 }, { 69, 67466, 105 } }));
}

TEST(ParticleLab, everySceneIsHeardAndTakesNoMemoryWhileItPlays)
{
    for (int scene = 0; scene < (int) std::size(sceneNames); ++scene)
    {
        Host host;
        host.processor->loadScene((Scene) scene);
        host.prepare();
        host.act(ActionKind::showForces, {}, 1);
        // Free fall waits for a ball; without this it would stay silent.
        if (scene == (int) Scene::freeFall)
            host.act(ActionKind::dropBall);
        juce::AudioBuffer<float> audio(2, 480);
        juce::MidiBuffer midi;
        // Room taken in advance, since events added to a full buffer would count as memory taken
        // by the processor. clear keeps the room.
        midi.ensureSize(32768);
        int notes = 0;
        const int taken = allocationsOf([&]
        {
            // 1000 blocks of 480 samples are ten seconds at 48 kHz.
            for (int block = 0; block < 1000; ++block)
            {
                host.processor->processBlock(audio, midi);
                notes += midi.getNumEvents();
                midi.clear();
            }
        });
        EXPECT_GT(notes, 2) << sceneNames[scene];
        EXPECT_EQ(taken, 0) << sceneNames[scene];
    }
}

TEST(ParticleLab, aSceneSetsItsOwnControlsAndClearsWhatTheLastOneLeft)
{
    Host host;
    host.processor->chooseGravity(6);
    // Left over for the scene, which must bring them back to 0.
    for (const char* id : { "wind", "buoyancy", "fuse", "drag" })
        host.set(id, 1.0f);
    const float jupiter = host.processor->storedValue("gravity");
    host.processor->loadScene(Scene::orbit);
    EXPECT_EQ(host.processor->chosenGravity(), 6) << "this scene has no gravity to change";
    EXPECT_EQ(host.processor->storedValue("gravity"), jupiter);
    EXPECT_NEAR(host.processor->storedValue("strength"), 6.1f, 1.0e-5f);
    EXPECT_EQ(host.processor->storedValue("shape"), (float) Shape::circle);
    for (const char* id : { "wind", "buoyancy", "fuse", "drag" })
        EXPECT_EQ(host.processor->storedValue(id), 0.0f) << id;

    host.processor->loadScene(Scene::wormhole);
    // -1 stands for no planet.
    EXPECT_EQ(host.processor->chosenGravity(), -1);
    host.processor->loadScene(Scene::freeFall);
    EXPECT_EQ(host.processor->chosenGravity(), 1);

    host.prepare();
    host.act(ActionKind::dropBall);
    host.render(20000);
    // Added after the first load and the fall, so it counts what the second load changes.
    const Listener listener(host);
    host.processor->loadScene(Scene::freeFall);
    host.render(1);
    EXPECT_EQ(listener.changes, 0) << "all is as it should be";
    EXPECT_TRUE(host.inside.world().bodies[0].parked) << "and yet it starts anew";
}

TEST(ParticleLab, aPlanetSetsGravityAndStraightensIt)
{
    Host host;
    host.set("angle", 90.0f);
    host.set("gravitySpin", 10.0f);
    // The rows go from 0 to 13. One below and one above must change nothing, not even the angle.
    for (const int row : { -1, 14 })
        host.processor->chooseGravity(row);
    EXPECT_EQ(host.processor->chosenGravity(), -1);
    EXPECT_EQ(host.processor->storedValue("angle"), 90.0f);
    host.processor->chooseGravity(13);
    EXPECT_EQ(host.processor->storedValue("gravity"), 274.0f);
    EXPECT_EQ(host.processor->storedValue("angle") + host.processor->storedValue("gravitySpin"), 0.0f);
}

TEST(ParticleLab, onlyThePlayersOwnRestartWipesWhatHeDrew)
{
    Host host;
    host.prepare();
    draw(host, { -1.0f, 0.0f }, { 1.0f, 0.0f });
    host.act(ActionKind::dropBall);
    host.render(20000);

    host.prepare();    // as hosts do when a latency changes
    host.render(1);
    EXPECT_TRUE(host.inside.world().bodies[0].parked);
    EXPECT_EQ(host.inside.world().barrierCount, 1);
    juce::MemoryBlock chunk;
    // Taken while the barrier is still there, before the restart wipes it.
    host.processor->getStateInformation(chunk);

    host.act(ActionKind::restartScene);
    EXPECT_EQ(host.inside.world().barrierCount, 0);
    host.processor->setStateInformation(chunk.getData(), (int) chunk.getSize());
    host.render(512, 256);
    EXPECT_EQ(host.inside.world().barrierCount, 1) << "the project had kept it";
}

TEST(ParticleLab, timeRunsBackSixSecondsAndThenOnAgain)
{
    Host host;
    host.processor->loadScene(Scene::ricochet);
    host.prepare();
    host.render(48000, 480);
    // A copy, as the world behind the reference goes on.
    const World start = host.inside.world();
    host.render(6 * 48000, 480);
    // The shape changes after the moments were recorded. The way back must keep the circle and fit
    // the old positions into it.
    host.set("shape", (float) Shape::circle);
    const std::size_t heard = host.notes.size();
    host.act(ActionKind::startRewind);
    host.render(6 * 48000, 480);

    const World back = host.inside.world();
    EXPECT_TRUE(host.inside.snapshot().rewinding);
    // 12 steps are a thirtieth of a second at 360 steps a second.
    EXPECT_NEAR((double) back.steps, (double) start.steps, 12.0);
    EXPECT_EQ(back.boundary, makeBoundary(Shape::circle));
    for (std::size_t i = 0; i < 3; ++i)
    {
        const Body& body = back.bodies[i];
        EXPECT_TRUE(back.boundary.hasRoom(body.position, body.radius));
        // Half a unit is allowed, since the circle may push a body away from where it was.
        EXPECT_LT(length(body.position - start.bodies[i].position), 0.5f);
    }
    for (std::size_t note = heard; note < host.notes.size(); ++note)
        EXPECT_FALSE(host.notes[note].message.isNoteOn()) << "it runs back in silence";
    // The rewind is still on though its six seconds are used up, so the world has to wait.
    host.render(48000, 480);
    EXPECT_EQ(host.inside.world().steps, back.steps) << "the oldest moment stays";
    host.act(ActionKind::stopRewind);
    host.render(48000, 480);
    // One second forward again, which is 360 steps.
    EXPECT_NEAR((double) host.inside.world().steps, (double) back.steps + 360.0, 1.0);
}

TEST(ParticleLab, aPoseComesBackWithItsBarriersUntilAnotherSceneRuns)
{
    Host host;
    host.prepare();
    draw(host, { -1.0f, 0.0f }, { 1.0f, 0.0f });
    host.act(ActionKind::dropBall);
    host.render(15000);
    // Copied before the pose is saved, to compare with what comes back once barriers and bodies
    // have changed.
    const World pose = host.inside.world();
    host.act(ActionKind::savePose);
    host.act(ActionKind::clearBarriers);
    host.render(9600);
    host.act(ActionKind::recallPose);
    EXPECT_EQ(host.inside.world().barriers[0], pose.barriers[0]);
    EXPECT_EQ(host.inside.world().bodies, pose.bodies);

    host.processor->loadScene(Scene::ricochet);
    host.render(1);
    EXPECT_FALSE(host.inside.snapshot().poseRecallable[0]);
    // The pose belongs to the last scene, so this must do nothing and leave ricochet running.
    host.act(ActionKind::recallPose);
    EXPECT_EQ(host.inside.world().scene, Scene::ricochet);
}

TEST(ParticleLab, theBodyEditorChangesTheChosenSphere)
{
    Host host;
    host.processor->loadScene(Scene::ricochet);
    host.prepare();
    // Counted from one: 2 is the body at index 1.
    host.set("motionBody", 2.0f);
    host.set("bodyEditRole", 2.0f);
    // Here 3 is steel, while the list of ball has it at index 2.
    host.set("bodyEditMaterial", 3.0f);
    host.set("bodyEditRadius", 0.5f);
    host.set("bodyEditNote", 40.0f);
    host.set("glassArpeggio", 1.0f);
    host.act(ActionKind::editBody);
    host.act(ActionKind::editBody, {}, 1);
    const Body& body = host.inside.world().bodies[1];
    EXPECT_EQ(body.role, arpeggioRole);
    EXPECT_EQ(body.material, (int) Material::steel);
    EXPECT_EQ(body.radius, 0.5f);
    EXPECT_EQ(body.note, 40);
}

TEST(ParticleLab, windHumsWhereItsZoneIsWhileABodyIsInIt)
{
    Host host;
    host.set("gravity", 0.0f);
    host.set("windPadMix", 1.0f);
    host.set("space", 0.0f);
    host.set("windCX", 3.8f);
    host.set("windC", 0.01f);
    host.prepare();
    host.render(4800);
    const auto energy = [](const std::vector<float>& samples)
    {
        double sum = 0.0;
        // The last 4800 samples, a tenth of a second, so that the start of the sound is left out.
        // There must be at least that many, or the unsigned index wraps.
        for (std::size_t i = samples.size() - 4800; i < samples.size(); ++i)
            sum += (double) samples[i] * samples[i];
        return sum;
    };
    // No body is in the zone yet, so the output is exactly silent.
    EXPECT_EQ(energy(host.left) + energy(host.right), 0.0);
    host.act(ActionKind::addBody, { 3.8f, 0.45f });
    host.set("windC", 18.0f);
    host.render(9600);
    // Equal power: (1 - 0.8) to (1 + 0.8).
    EXPECT_GT(energy(host.left), 0.0);
    // Energy is a sum of squares, so 1.8 / 0.2 = 9 is the ratio of power; in amplitude it is 3.
    EXPECT_NEAR(energy(host.right) / energy(host.left), 9.0, 0.5);
}
} // namespace kelmo
