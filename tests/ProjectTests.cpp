// Barriers and poses are there again when the host opens its project, also one from an older version or mended by hand.
#include "persistence/ArchiveText.h"
#include "persistence/ProjectTrees.h"
#include "tests/support/Chunks.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <random>
#include <thread>

namespace kelmo
{
namespace
{
// Checks that barriers, water and kept poses survive being saved and opened. The first tests pass
// trees straight through encodeProject and decodeProject, with short XML for the odd cases; the
// later ones save from a Host and load into the same or another one. A loaded project can be saved
// again at once, but it reaches the world only when a block renders, and several tests work in
// that gap, where scenes, clicks and recordings compete with it. Others compare exported notes or
// samples, count what the host is told of unsaved work, and feed in damaged chunks.
juce::ValueTree parsed(const juce::String& xml)
{
    const auto tree = juce::ValueTree::fromXml(xml);
    EXPECT_TRUE(tree.isValid()) << xml;
    return tree;
}

// Starts from a fresh ProjectState, so whatever the tree leaves out shows its default. The scene
// is the one the project is opened in, and it decides which poses can be used.
std::unique_ptr<ProjectState> decoded(const juce::ValueTree& tree, Scene scene = Scene::freeFall)
{
    auto project = std::make_unique<ProjectState>();
    decodeProject(tree, scene, *project);
    return project;
}

// Wraps the children in a root of the given version, so a test writes only the elements it is
// about.
std::unique_ptr<ProjectState> decoded(const juce::String& children, Scene scene = Scene::freeFall, int version = 5)
{
    const auto root = "<LAB_PROJECT version='" + juce::String(version) + "'>";
    return decoded(parsed(root + children + "</LAB_PROJECT>"), scene);
}

juce::String repeated(const char* element, int times) { return juce::String::repeatedString(element, times); }

// Renders nothing: it reads what has been published so far, which lets a test look before the next
// block.
std::unique_ptr<Snapshot> shown(Host& host)
{
    auto snapshot = std::make_unique<Snapshot>();
    EXPECT_TRUE(host.processor->read(*snapshot, nullptr));
    return snapshot;
}

// A wave tank with a barrier and running waves, kept in slot B.
void playAndKeepTank(Host& host)
{
    host.set("lab", 1);
    host.set("tank", (float) TankShape::circle);
    host.set("pickupLX", 0.5f);
    host.set("waveDamp", 0.05f);
    host.set("waveOscHz", 5.0f);
    // Slots count from 0, so 1 is slot B.
    host.set("poseSlot", 1);
    host.prepare();
    host.render(512);
    host.processor->post({ ActionKind::addTankBarrier, { -1.0f, 0.0f }, 0, { 0.0f, 1.0f } });
    host.processor->post({ ActionKind::excite, { 1.0f, -1.0f }, 0, {} });
    host.render(9600);
    // Only posted. The pose is taken when the caller renders next, and the waves it keeps are
    // those after the 9600 samples above.
    host.processor->post({ ActionKind::savePose, {}, 0, {} });
}

// What the host hears of, and whether a block could have run meanwhile.
struct ChangeWatch : juce::AudioProcessorListener
{
    explicit ChangeWatch(Processor& watched) : processor(watched) { processor.addListener(this); }
    ~ChangeWatch() override { processor.removeListener(this); }
    void audioProcessorParameterChanged(juce::AudioProcessor*, int, float) override
    {
        ++values;
        tryLock();
    }
    void audioProcessorChanged(juce::AudioProcessor*, const ChangeDetails& details) override
    {
        if (details.nonParameterStateChanged)
        {
            ++unsaved;
            // Reads the state inside the callback, as a host may do, so the test can tell whether
            // the change was already in it when it was announced.
            processor.getStateInformation(state);
        }
        tryLock();
    }
    void tryLock()
    {
        // The callback lock is re-entrant: this thread would get it even while holding it. Only
        // another thread can tell whether it is free, and the join keeps wasFree from being
        // written by two at once.
        std::thread([this]
        {
            const juce::ScopedTryLock block(processor.getCallbackLock());
            // Once false it stays false, so one blocked notice among many is enough to fail.
            wasFree = wasFree && block.isLocked();
        }).join();
    }

    Processor& processor;
    int values = 0;
    int unsaved = 0;
    juce::MemoryBlock state;    // when the host last heard of unsaved work
    bool wasFree = true;
};
} // namespace

TEST(Project, comesBackAsItWasDrawn)
{
    auto project = std::make_unique<ProjectState>();
    project->scene = (int) Scene::ricochet;
    project->barriers[0] = { { 0.1f, -0.2f }, { 1.7f, 0.3f }, stringBarrier, 0.7f, 0.11f, -3.3f };
    project->barrierCount = 1;
    // Cells 7 and 8 fall into neighbouring bytes when eight are packed into one, so a slip at the
    // border would show.
    for (size_t cell : { 0u, 7u, 8u, 500u, 1175u })
        project->waveMask[cell] = true;

    auto& pose = project->poses[2];
    pose.world.reset(Scene::ricochet);
    // One step moves the world away from its reset state; a decoder that merely reset the scene
    // would otherwise pass.
    pose.world.step();
    pose.used = true;
    // A pose holds its bodies twice, inside the whole World and as a list of their own, and both
    // have to come back.
    pose.bodies = pose.world.bodies;
    pose.bodyCount = pose.world.count;
    pose.elapsed = 77;
    pose.phase = 0.4;
    pose.publishStep = 5;
    pose.slow = 12000;

    // Goes through text and not just through the tree, so the exact comparisons below also demand
    // that numbers are written with all their digits.
    const auto back = decoded(parsed(encodeProject(*project).toXmlString()), Scene::ricochet);
    EXPECT_EQ(back->barrierCount, 1);
    EXPECT_EQ(back->barriers, project->barriers);
    EXPECT_EQ(back->waveMask, project->waveMask);
    EXPECT_EQ(back->poses[0].bodyCount + back->poses[1].bodyCount, 0);
    const auto& kept = back->poses[2];
    ASSERT_TRUE(kept.used);
    EXPECT_EQ(kept.world.bodies, pose.world.bodies);
    EXPECT_EQ(kept.bodyCount, pose.bodyCount);
    EXPECT_EQ(kept.bodies[0].velocity, pose.bodies[0].velocity);
    EXPECT_EQ(kept.elapsed, 77u);
    EXPECT_EQ(kept.phase, 0.4);
    EXPECT_EQ(kept.publishStep, 5);
    EXPECT_EQ(kept.slow, 12000);

    // In another scene the whole World means nothing; the list of bodies still does.
    EXPECT_FALSE(decoded(encodeProject(*project), Scene::orbit)->poses[2].used);
}

TEST(Project, takesNumbersOfAnyKindIntoTheirRange)
{
    // Too large a radius stops at 0.9, while one that is no number takes the default of 0.31. A
    // mass of 1e300 does not fit into a float and becomes 0 instead of the largest mass. The empty
    // sphere shows the default restitution.
    const struct { const char* sphere; float Body::*field; float expected; } cases[] = {
        { "<SPHERE radius='2'/>", &Body::radius, 0.9f },
        { "<SPHERE radius='nan'/>", &Body::radius, 0.31f },
        { "<SPHERE mass='1e300'/>", &Body::mass, 0.0f },
        { "<SPHERE charge='-99'/>", &Body::charge, -24.0f },
        { "<SPHERE/>", &Body::restitution, -1.0f } };
    for (const auto& c : cases)
    {
        const auto project = decoded("<POSE>" + juce::String(c.sphere) + "</POSE>");
        EXPECT_EQ(project->poses[0].bodies[0].*c.field, c.expected) << c.sphere;
    }

    // Values out of range, with the rest left out. Fractions are cut and not rounded: kind 2.9
    // becomes 2 and note 60.7 becomes 60.
    const auto project = decoded("<BARRIERS><BARRIER x='-9' endY='9' kind='2.9'/></BARRIERS>"
                                 "<POSE phase='1' slow='-1' publishStep='9' elapsed='9999999999'>"
                                 "<SPHERE note='60.7'/></POSE>");
    EXPECT_EQ(project->barriers[0], (Barrier { { -5.0f, 0.0f }, { 0.0f, 3.2f }, 2, 1.0f, 0.0f, 0.0f }));
    const auto& pose = project->poses[0];
    EXPECT_EQ(pose.bodies[0].note, 60);
    // A phase lies below 1, so 1 itself is already outside and gives 0.
    EXPECT_EQ(pose.phase, 0.0);
    EXPECT_EQ(pose.slow, 0);
    EXPECT_EQ(pose.publishStep, 5);
    // Limited to a billion; cutting 9999999999 to 32 bits would have given 1410065407.
    EXPECT_EQ(pose.elapsed, 1000000000u);
}

TEST(Project, keepsWhatFitsAndDropsTheRest)
{
    // Counts the spheres that slot B keeps in the scene of the double pendulum, from a pose
    // written without a World.
    const auto bobs = [](const char* spheres)
    {
        return decoded("<POSE slot='1'>" + juce::String(spheres) + "</POSE>", Scene::chaosPendulum)->poses[1].bodyCount;
    };
    EXPECT_EQ(decoded("<POSE slot='1'>" + repeated("<SPHERE/>", 30) + "</POSE>")->poses[1].bodyCount, 24);
    EXPECT_EQ(decoded("<BARRIERS>" + repeated("<BARRIER/>", 99) + "</BARRIERS>")->barrierCount, 96);
    // Reading stops at the first element that is no barrier, so the one after it is not counted.
    EXPECT_EQ(decoded("<BARRIERS><BARRIER/><OTHER/><BARRIER/></BARRIERS>")->barrierCount, 1);
    EXPECT_EQ(bobs("<SPHERE/>"), 0) << "a double pendulum needs both";
    EXPECT_EQ(bobs("<SPHERE/><SPHERE/>"), 2);
    EXPECT_EQ(decoded("<BARRIERS><BARRIER/></BARRIERS>", Scene::orbit, 6)->barrierCount, 0) << "a version to come";
    // In version 1 the barriers of a pose stand beside it in an element of their own and have to
    // find their way into it.
    EXPECT_EQ(decoded("<POSE_BARRIERS><BARRIER/></POSE_BARRIERS><POSE/>", Scene::orbit, 1)->poses[0].barrierCount, 1);

    // Every bit is set, so the length alone decides. With 148 bytes cell 1175 is filled; with one
    // byte less the whole mask is dropped, even cell 0.
    const auto cellsOf = [](int bytes)
    {
        const auto text = toText(std::string((size_t) bytes, '\xff'));
        return decoded(juce::ValueTree("LAB_PROJECT", { { "version", 5 }, { "wave", text } }))->waveMask;
    };
    EXPECT_TRUE(cellsOf(148)[1175]);
    EXPECT_FALSE(cellsOf(147)[0]);
}

TEST(Project, isLaidOutInItsSceneAndSurvivesTheHost)
{
    Host host;
    host.prepare();
    host.render(512);
    const auto chunk = parsed("<Quorvane scene='3'><LAB_PROJECT version='5'>"
                              "<BARRIERS><BARRIER x='-1' endX='1' y='2' endY='2'/></BARRIERS>"
                              "<POSE slot='0'><SPHERE x='1' note='61'/><SPHERE x='-1' note='62'/></POSE>"
                              "</LAB_PROJECT></Quorvane>");
    load(host, *chunk.createXml());
    const auto layout = saved(host).getChildWithName("LAB_PROJECT");
    // Two spheres and one further child. The host may save right after opening, so this has to
    // come from the loaded project and not from a world that does not have it yet.
    EXPECT_EQ(layout.getChildWithName("POSE").getNumChildren(), 3) << "saved before a block has run";

    // Looks at both sides, the snapshot that is drawn and the chunk that would be saved, since
    // either could lose the barrier alone.
    const auto expectLayout = [&](const char* when)
    {
        const auto snapshot = shown(host);
        EXPECT_EQ(snapshot->scene, Scene::orbit) << when;
        EXPECT_EQ(snapshot->barrierCount, 1) << when;
        EXPECT_EQ(saved(host).getChildWithName("LAB_PROJECT").getChildWithName("BARRIERS").getNumChildren(), 1) << when;
    };
    host.render(64);
    expectLayout("loaded");
    EXPECT_EQ(shown(host)->bodyCount, 2) << "the pose of the chosen slot";
    EXPECT_EQ(shown(host)->bodies[1].note, 62);
    // Preparing again must neither drop the barrier nor lay it out a second time.
    host.prepare();
    host.render(64);
    expectLayout("the host has prepared again");

    // A project without a layout has to clear the barriers and poses of the one before it.
    load(host, *parsed("<Quorvane scene='3'/>").createXml());
    host.render(64);
    EXPECT_EQ(shown(host)->barrierCount, 0);
    EXPECT_FALSE(shown(host)->poseRecallable[0]);
}

TEST(Project, playsWhatItOpenedWithAfterEveryRestartOfTheHost)
{
    Host host;
    host.prepare();
    // Five spheres in a row, at x = -3, -1.7, -0.4, 0.9 and 2.2.
    for (int sphere = 0; sphere < 5; ++sphere)
        host.act(ActionKind::addBody, { -3.0f + 1.3f * (float) sphere, -1.0f });
    host.act(ActionKind::addBarrierOfKind, { -3.0f, 1.0f }, stringBarrier, { 3.0f, 1.5f });
    host.act(ActionKind::dropBall);
    host.render(1000);
    host.inside.world().barriers[0].vibration = 3.0f;    // the string sounds as the song is saved
    host.act(ActionKind::savePose);
    load(host, *saved(host).createXml());

    // Restarts the host as an export does and returns its notes, with times counted from that
    // restart. Without subtracting the samples already rendered, the second list would never match
    // the first.
    const auto notesOfAnExport = [&host]
    {
        host.processor->setNonRealtime(true);
        host.prepare();
        host.notes.clear();
        const auto start = (std::int64_t) host.left.size();
        host.render(96000);
        std::vector<std::pair<std::int64_t, int>> heard;
        for (const auto& [time, message] : host.noteOns())
            heard.emplace_back(time - start, message.getNoteNumber());
        return heard;
    };
    const auto first = notesOfAnExport();
    // Two empty lists would be equal too, so the export has to contain enough notes to mean
    // something.
    EXPECT_GT(first.size(), 12u);
    EXPECT_EQ(notesOfAnExport(), first);
}

// Whether the host starts anew before it, goes on after one has listened to something else, or lets the song wait.
TEST(Project, soundsTheSameInEveryExport)
{
    constexpr const char* pages[] = { "audio", "lab", "workshopActive", "soundWavesActive" };
    for (const std::string page : pages)
    {
        std::vector<float> reference;
        // The first history gives the reference and the other three have to match it sample by
        // sample.
        for (const std::string before : { "nothing", "listened, with a restart", "listened, without one", "waited" })
        {
            Host host;
            host.set(page, 1.0f);
            host.set("workshopEcho", 1.0f);    // its tones fade slowly
            host.set("waveSurfaceMix", 1.0f);
            host.set("tunnelling", 0.5f);
            for (const char* id : { "soundListen", "soundGuide", "guideFxType" })
                host.set(id, 1.0f);
            host.prepare();
            if (before != "nothing")
            {
                // Settings unlike those of the song, so that gain, delay and the limiting still
                // carry something over when the export begins.
                host.set("gain", 6.0f);
                host.set("guideFxDelay0", 900.0f);
                host.send(juce::MidiMessage::noteOn(1, 64, 1.0f));
                host.render(12345);
                for (int i = 0; i < 60; ++i)    // so loud that it is held back
                    host.inside.schedule({ .energy = 100.0f, .note = 60, .contact = Contact::sphere, .instrument = 1 });
                host.render(1000);
            }
            if (before == "listened, with a restart")
                host.prepare();
            host.set("gain", -6.0f);            // as the song begins
            host.set("guideFxDelay0", 40.0f);
            // Where the host has listened without a restart, no prepare() follows, so the echoes
            // and tones of before have to be gone without one.
            host.processor->setNonRealtime(true);
            // Renders in export mode while the transport stands still, so the song begins 1000
            // samples later than the export does.
            if (before == "waited")
                host.render(1000);
            const auto begin = (std::ptrdiff_t) host.left.size();
            host.playing = true;
            host.beat = 0.0;
            host.send(juce::MidiMessage::noteOn(1, 60, 1.0f));
            host.render(48000);
            const std::vector<float> exported(host.left.begin() + begin, host.left.end());
            if (reference.empty())
                reference = exported;
            // Silence would equal silence: the export must really move by more than a thousandth
            // from one sample to the next.
            EXPECT_GT(host.largestStep((std::size_t) begin + 1), 0.001f) << page;
            EXPECT_EQ(exported, reference) << page << ", " << before;
        }
    }
}

// Barriers, some of them outside the container as it is now, and poses of two scenes.
TEST(Project, isStoredAgainAsItWasOpened)
{
    Host host;
    host.prepare();
    host.act(ActionKind::savePose);    // nothing else has happened in this scene
    host.processor->loadScene(Scene::ricochet);
    host.set("barrierType", stringBarrier);
    host.render(1);
    host.act(ActionKind::addBarrier, { -2.0f, 1.5f }, 0, { -1.0f, 2.0f });
    host.act(ActionKind::addBarrier, { 2.4f, 1.5f }, 0, { 2.5f, 1.3f });
    // Runs from corner to corner far beyond the container, so both its ends lie outside.
    host.act(ActionKind::addBarrier, { -9.0f, 9.0f }, 0, { 9.0f, -9.0f });
    // Another container from here on. The first barriers were drawn in the old one, and loading
    // must not trim them to the new.
    host.set("shape", (float) Shape::pentagon);
    host.act(ActionKind::addBarrier, { 0.0f, 0.0f }, 0, { 0.0f, -3.0f });
    host.inside.world().barriers[0].vibration = 3.0f;
    host.set("poseSlot", 2);
    host.act(ActionKind::savePose);
    host.set("shape", (float) Shape::expanding);
    host.render(4800);

    const auto chunk = saved(host);
    const auto layout = chunk.getChildWithName("LAB_PROJECT");
    EXPECT_EQ(layout.getNumChildren(), 3) << "the barriers and two poses";
    Host another;
    another.prepare();
    load(another, *chunk.createXml());
    another.render(4800);
    // The second host has played 4800 samples before it saves, and still the text has to be the
    // same to the last digit.
    EXPECT_EQ(saved(another).getChildWithName("LAB_PROJECT").toXmlString(), layout.toXmlString());
    EXPECT_EQ(another.inside.world().barrierCount, 4);

    // The pose in slot 0 was kept in this scene, so it has to be recallable here.
    another.processor->loadScene(Scene::freeFall);
    another.set("poseSlot", 0);
    another.render(1);
    EXPECT_TRUE(another.inside.snapshot().poseRecallable[0]);

    // Each coordinate is limited by itself, to 4.705 across and 2.9 down: the first barrier then
    // begins at (4.705, -2.9) and ends at the default (0, 0). The second runs from 4.705 to 4.7
    // and is too short to keep.
    load(another, "<Quorvane><LAB_PROJECT version='5'><BARRIERS><BARRIER x='5' y='-3.2'/><BARRIER x='5' endX='4.7'/>"
                  "</BARRIERS></LAB_PROJECT></Quorvane>");
    another.render(1);
    ASSERT_EQ(another.inside.world().barrierCount, 1) << "nothing is left of the second one inside";
    EXPECT_EQ(another.inside.world().barriers[0].a, (Vec { 4.705f, -2.9f }));
}

TEST(Project, keepsAPoseWithASingleSphere)
{
    for (const Scene scene : { Scene::freeFall, Scene::chaosPendulum, Scene::coupledSprings })
    {
        Host host;
        host.prepare();
        host.processor->loadScene(scene);
        host.render(1);
        // Erases by id, always the second body, until one is left. The loop ends only because
        // act() has the action carried out before the count is read again.
        while (host.inside.world().count > 1)
            host.act(ActionKind::eraseBody, {}, (std::int32_t) host.inside.world().bodies[1].id);
        host.act(ActionKind::savePose);
        Host another;
        another.prepare();
        load(another, *saved(host).createXml());
        another.render(1);
        EXPECT_TRUE(another.inside.snapshot().poseRecallable[0]) << (int) scene;
        // The opened project starts in its pose, not with the spheres that the scene would bring.
        EXPECT_EQ(another.inside.world().count, 1) << (int) scene;
    }
}

TEST(Project, waitsForARestartThatIsStillToCome)
{
    Host host;
    host.prepare();
    host.render(64);
    load(host, *parsed("<Quorvane><LAB_PROJECT version='5'><BARRIERS><BARRIER x='-1' endX='1'/></BARRIERS>"
                       "</LAB_PROJECT></Quorvane>").createXml());
    host.inside.restoreProject();    // as a block does that began before the chunk arrived
    // The world still belongs to the scene before the restart, which would wipe the barrier; it
    // has to wait for the block that restarts.
    EXPECT_EQ(host.inside.world().barrierCount, 0);
    host.render(64);
    EXPECT_EQ(host.inside.world().barrierCount, 1);
}

TEST(WavePoseRecall, bringsBackTheWaterAndItsSettings)
{
    Host host;
    playAndKeepTank(host);
    host.render(4800);
    // The water 4800 samples after the pose was taken, which is what a recall has to arrive at
    // after as many samples.
    const auto then = shown(host);
    ASSERT_TRUE(then->poseRecallable[1]);
    const auto chunk = saved(host);

    host.set("tank", (float) TankShape::square);
    // A pose belongs to the shape of its tank and is refused in another.
    EXPECT_FALSE(host.processor->requestWavePoseRecall(1));
    host.set("tank", (float) TankShape::circle);
    // Two numbers outside the slots and two slots in which nothing was kept.
    for (int other : { -1, 0, 2, 3 })
        EXPECT_FALSE(host.processor->requestWavePoseRecall(other));
    for (const char* id : { "pickupLX", "waveDamp", "waveOscHz" })
        host.set(id, 1.0f);
    host.processor->post({ ActionKind::clearTankBarriers, {}, 0, {} });
    host.render(4800);

    // Refused while another page is active; each is switched off again, so that only one stands in
    // the way at a time.
    for (const char* otherLab : { "soundWavesActive", "workshopActive" })
    {
        host.set(otherLab, 1.0f);
        EXPECT_FALSE(host.processor->requestWavePoseRecall(1)) << otherLab;
        host.set(otherLab, 0.0f);
    }

    // Recalls the pose and follows it from the parameters to the picture, the waves and the notice
    // to the host.
    const auto expectRecall = [&](Host& h)
    {
        ChangeWatch watch(*h.processor);
        h.processor->requestWavePoseRecall(1);
        EXPECT_EQ(watch.values, 3) << "only what differs is written";
        EXPECT_NEAR(h.processor->storedValue("pickupLX"), 0.5f, 1e-6f);
        EXPECT_NEAR(h.processor->storedValue("waveDamp"), 0.05f, 1e-6f);
        EXPECT_NEAR(h.processor->storedValue("waveOscHz"), 5.0f, 1e-6f);
        EXPECT_EQ(shown(h)->solidCells, then->solidCells) << "shown before a block has run";
        h.render(4800);
        EXPECT_EQ(shown(h)->heights, then->heights) << "the waves run on as they did";
        // The notice of unsaved work waits for this call; the recall with its three values has to
        // give just one.
        h.processor->reportFinishedWork();
        EXPECT_EQ(watch.unsaved, 1);
        EXPECT_TRUE(watch.wasFree) << "the host would wait for a block that cannot run";
    };
    expectRecall(host);

    Host another;
    another.prepare();
    load(another, *chunk.createXml());
    // Lets the opened host run on first, so matching waves can only come from the pose.
    another.render(4800);
    for (const char* id : { "pickupLX", "waveDamp", "waveOscHz" })
        another.set(id, 1.0f);
    expectRecall(another);
}

TEST(Project, givesWayToASceneThatWasChosenSinceButKeepsTheTankAndThePoses)
{
    Host host;
    host.set("lab", 1);
    host.prepare();
    host.act(ActionKind::addTankBarrier, { -1.0f, 0.0f }, 0, { 0.0f, 1.0f });
    host.set("lab", 0);
    host.act(ActionKind::savePose);
    host.act(ActionKind::addBarrier, { -1.0f, 0.0f }, 0, { 1.0f, 0.0f });
    // A copy, to compare with after the scenes have changed.
    const auto walls = host.inside.waveLab().userBarriers;
    // Without a wall in the tank the comparisons below would hold for an empty mask.
    EXPECT_TRUE(std::ranges::count(walls, true) > 0);
    // Decodes what would be saved now, in the scene that is chosen now, and expects the tank and
    // the pose untouched whatever became of the barriers.
    const auto expectKept = [&](int barriers, const char* when)
    {
        const auto layout = saved(host).getChildWithName("LAB_PROJECT");
        const auto project = decoded(layout, host.processor->currentScene());
        EXPECT_EQ(project->waveMask, walls) << when;
        EXPECT_EQ(project->barrierCount, barriers) << when;
        EXPECT_EQ(project->poses[0].world.scene, Scene::freeFall) << when;
        EXPECT_TRUE(project->poses[0].used) << when;
    };
    const auto chunk = saved(host);
    host.processor->loadScene(Scene::orbit);
    expectKept(0, "saved before a block has run in the new scene");

    load(host, *chunk.createXml());
    // The opened project still waits for its block. Its barriers belong to the scene that is given
    // up and go with it, but its tank and poses stay.
    host.processor->loadScene(Scene::ricochet);
    expectKept(0, "another scene chosen before a block has run in the opened one");
    host.render(64);
    EXPECT_EQ(host.inside.waveLab().userBarriers, walls);
    EXPECT_EQ(host.inside.world().count, 3) << "the scene, not the pose";
    host.act(ActionKind::addBarrier, { -1.0f, 0.0f }, 0, { 1.0f, 0.0f });
    expectKept(1, "drawn since");
}

// A song with unsaved work does not close without a question, and one that was only opened and heard does.
TEST(Project, isUnsavedAfterWhatNoParameterTells)
{
    Host host;
    host.prepare();
    Processor& processor = *host.processor;
    const auto post = [&](ActionKind kind) { processor.post({ .kind = kind }); };
    const auto draw = [&](bool tank)
    {
        // Four points make three pieces, but one stroke is one change and gives one report.
        const Vec line[] = { { -1.0f, 0.0f }, { 0.0f, 0.5f }, { 1.0f, 0.5f }, { 1.5f, 0.0f } };
        processor.postStroke(line, (int) std::size(line), tank);
    };
    // The order matters, as each step starts from what the last one left: barriers can come back
    // only after they were cleared, and a replay needs the recording made before. While the replay
    // runs, drawing and clearing are not heard and so leave nothing to save.
    const struct { const char* what; std::function<void()> happens; int reports; } steps[] = {
        { "a recording", [&] { processor.commandTake(TakeCommand::record); }, 1 },
        { "its end", [&] { processor.commandTake(TakeCommand::stop); }, 1 },
        { "another recording", [&] { processor.commandTake(TakeCommand::record); }, 1 },
        { "its end by the host",
          [&] { host.render(4800), processor.reset(), host.render(64), host.inside.deliverUpdates(); }, 1 },
        { "a drawn line", [&] { draw(false); }, 1 },
        { "a drawn line in the tank", [&] { draw(true); }, 1 },
        { "no more barriers", [&] { post(ActionKind::clearBarriers); }, 1 },
        { "those that come back", [&] { post(ActionKind::startRewind), host.render(64), post(ActionKind::stopRewind); }, 1 },
        { "a kept pose", [&] { post(ActionKind::savePose); }, 1 },
        { "its name", [&] { processor.renamePose(0, "Sunrise"); }, 1 },
        { "another scene", [&] { processor.loadScene(Scene::orbit); }, 1 },
        { "a thrown body", [&] { post(ActionKind::grabBody), post(ActionKind::throwBody); }, 0 },
        { "an opened project", [&] { load(host, *saved(host).createXml()); }, 0 },
        { "a replay", [&] { processor.commandTake(TakeCommand::replay); }, 0 },
        { "what it does not hear", [&] { draw(false), post(ActionKind::clearBarriers); }, 0 },
        { "its end", [&] { processor.commandTake(TakeCommand::stop); }, 0 },
    };
    for (const auto& step : steps)
    {
        // A new watch for each step, so the counts begin at zero.
        ChangeWatch watch(processor);
        step.happens();
        processor.reportFinishedWork();    // as the window does all the time
        host.render(64);
        // Asked before and after the block. Work that is finished at once and work that needs a
        // block both have to be reported, and neither twice.
        processor.reportFinishedWork();
        EXPECT_EQ(watch.unsaved, step.reports) << step.what;
        juce::MemoryBlock state;
        processor.getStateInformation(state);
        // What the host read during the notice must equal the state now; a notice that came too
        // early would have given it an old one.
        EXPECT_TRUE(step.reports == 0 || watch.state == state) << step.what << ", which the host may read at once";
    }
}

// A host may play nothing for a while, as one goes on clicking.
TEST(Project, opensAsItWasWhateverWasClickedBefore)
{
    Host host;
    host.prepare();
    host.act(ActionKind::addBarrier, { -1.0f, 0.0f }, 0, { 1.0f, 0.0f });
    host.processor->commandTake(TakeCommand::record);
    host.render(4800);
    host.processor->commandTake(TakeCommand::stop);
    host.render(64);
    const auto chunk = saved(host);

    // Neither has been rendered yet, so both still wait when the project arrives and must not act
    // on it afterwards.
    host.processor->post({ .kind = ActionKind::clearBarriers });
    host.processor->commandTake(TakeCommand::record);
    load(host, *chunk.createXml());
    host.render(64);
    const auto reopened = saved(host);
    for (const char* part : { "LAB_PROJECT", "PERFORMANCE_TAKE" })
        EXPECT_EQ(reopened.getChildWithName(part).toXmlString(), chunk.getChildWithName(part).toXmlString()) << part;
}

// Damage that leaves the text readable reaches the numbers, the poses and the simulations that take them over.
TEST(Project, damagedChunksNeverStopTheSound)
{
    Host host;
    playAndKeepTank(host);
    // Carries out the savePose that the helper only posted, before the lab is changed.
    host.render(512);
    host.set("lab", 0);
    host.processor->post({ ActionKind::addBarrier, { -2.0f, 1.0f }, 0, { 2.0f, 1.5f } });
    host.render(4800);
    host.processor->post({ ActionKind::savePose, {}, 0, {} });
    host.render(512);
    const auto chunk = saved(host);
    // Both parts have to be there, or the rounds below would damage nothing.
    ASSERT_TRUE(chunk.getChildWithName("LAB_PROJECT").getChildWithName("POSE").isValid());
    ASSERT_TRUE(chunk.getChildWithName("WAVE_POSES").isValid());

    // The standard fixes this generator and its sequence, so a round that fails does so again. The
    // remainders below replace a distribution, whose results may differ between libraries.
    std::minstd_rand random(1);
    const std::string_view letters = "0123456789.-+eAzR";
    for (int round = 0; round < 60; ++round)
    {
        auto damaged = chunk.createCopy();
        for (const char* part : { "LAB_PROJECT", "WAVE_POSES" })
        {
            auto text = damaged.getChildWithName(part).toXmlString().toStdString();
            // Up to four letters a round. One is changed only if it is in the list, so brackets,
            // quotes and spaces stay, but names that contain e, A, z or R can be hit as well as
            // numbers.
            for (int i = 0; i < 4; ++i)
                if (char& letter = text[random() % text.size()]; letters.find(letter) != letters.npos)
                    letter = letters[random() % letters.size()];
            damaged.removeChild(damaged.getChildWithName(part), nullptr);
            damaged.appendChild(juce::ValueTree::fromXml(text), nullptr);
        }
        load(host, *damaged.createXml());
        host.render(512);
        host.set("lab", (float) (round % 2));
        // May be refused, as the damaged pose may no longer fit; only the sound counts here.
        host.processor->requestWavePoseRecall(1);
        // Leaves just the next 1024 samples to be checked. The host itself lives through all the
        // rounds, so a value that is no number and lingers in it would show in later ones too.
        host.left.clear();
        host.render(1024);
        EXPECT_TRUE(std::all_of(host.left.begin(), host.left.end(), [](float x) { return std::isfinite(x); })) << round;
    }
}
} // namespace kelmo
