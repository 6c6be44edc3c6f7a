// What the player records comes out again, note for note and sample for sample, and the lab goes on as if nothing had
// been.
#include "persistence/ArchiveText.h"
#include "tests/support/Allocations.h"
#include "tests/support/Host.h"
#include "workshop/Rooms.h"

#include <functional>
#include <random>

namespace kelmo
{
namespace
{
constexpr int half = 24000;    // samples: half a second

// A host that is ready to play and keeps all that comes out of it in left, right and notes. The
// tests cut pieces out of this one long recording and compare them.
struct Player : Host
{
    // A piece of the output. The times of its notes count from its own beginning, so pieces from
    // different moments, or from different players, can be compared directly.
    struct Heard
    {
        std::vector<float> left, right;
        std::vector<std::string> notes;    // without those of the first sample: there, a replay also ends the live ones
    };

    Player() { prepare(); }

    void command(TakeCommand take) { processor->commandTake(take); }
    TakeStatus status() const { return processor->takeStatus(); }
    juce::MemoryBlock project()
    {
        juce::MemoryBlock stored;
        processor->getStateInformation(stored);
        return stored;
    }
    // Puts any text in the place of the take, past the processor's own way of saving, so that
    // damaged takes can be opened like a project.
    juce::MemoryBlock projectWith(const juce::String& take)
    {
        auto tree = processor->parameters.copyState();
        tree.appendChild({ "PERFORMANCE_TAKE", { { "data", take } } }, nullptr);
        juce::MemoryBlock stored;
        juce::AudioProcessor::copyXmlToBinary(*tree.createXml(), stored);
        return stored;
    }
    void open(const juce::MemoryBlock& stored)
    {
        processor->setStateInformation(stored.getData(), (int) stored.getSize());
    }

    // As a host draws a curve: it goes through these values, and the parameter ends on the last.
    void automate(const char* id, std::initializer_list<float> curve)
    {
        constexpr int length = 512;
        auto* const parameter = processor->parameters.getParameter(id);
        // The points lie 128 samples apart, at 128, 256 and 384. A curve may have three at most,
        // as a fourth would fall on 512, behind the last sample of the block. It must not be empty
        // either, since its last value is read below.
        processor->beginNativeAutomation(length);
        int offset = 0;
        for (const float point : curve)
            processor->appendNativeAutomation(parameter, offset += length / 4, parameter->convertTo0to1(point));
        parameter->setValueNotifyingHost(parameter->convertTo0to1(*(curve.end() - 1)));
        render(length);
        processor->finishNativeAutomation();
    }
    void press(int key, int offset = 0) { send(juce::MidiMessage::noteOn(1, key, 0.9f), offset); }
    void release(int key, int offset = 0) { send(juce::MidiMessage::noteOff(1, key), offset); }

    // begin is an index into left and right as well as a time of the notes. With begin at 24100, a
    // note at 24200 is listed as "100" and its description.
    Heard since(std::size_t begin) const
    {
        Heard heard { { left.begin() + (long) begin, left.end() }, { right.begin() + (long) begin, right.end() }, {} };
        for (const Note& note : notes)
            if (note.time > (std::int64_t) begin)
                heard.notes.push_back(std::to_string(note.time - (std::int64_t) begin) + " "
                                      + note.message.getDescription().toStdString());
        return heard;
    }
    Heard hear(const std::function<void()>& performance)
    {
        // Taken before the performance, since the output grows while it runs.
        const std::size_t begin = left.size();
        performance();
        return since(begin);
    }

    // Replays, and plays on meanwhile, which must not be heard.
    void expectAgain(const Heard& original, const std::string& name)
    {
        // The performances use blocks of 480 and 512 samples. 333 divides them differently, so
        // keys, actions and curves fall on other places within a block and must still sound at the
        // same sample.
        constexpr int blockSize = 333;
        command(TakeCommand::replay);
        // The key, the gain and the ball belong to the live player. Any of them that got through
        // to the replay would show as a difference from the original.
        const Heard again = hear([&]
        {
            press(72);
            render(half / 2, blockSize);
            set("gain", -30.0f);
            act(ActionKind::dropBall);
            release(72);
            render((int) original.left.size() - half / 2 - 1, blockSize);
        });
        // Gives the first sample that differs, which tells more than a mere inequality. It reads
        // as many samples from the replay as the original has, so the replay must not be rendered
        // any shorter.
        const auto differs = std::mismatch(original.left.begin(), original.left.end(), again.left.begin()).first;
        EXPECT_EQ(differs - original.left.begin(), (long) original.left.size()) << name;
        EXPECT_TRUE(again.right == original.right) << name;
        EXPECT_EQ(again.notes, original.notes) << name;
        // The replay was rendered to its full length, so it must have ended by itself.
        EXPECT_EQ(status().state, TakeState::ready) << name;
    }
};

// A page of the lab and the settings that lead to it. A room of -1 means that no room of the
// workshop is opened.
struct Place
{
    std::string name;
    std::vector<std::pair<const char*, float>> settings;
    int room = -1;
};

std::vector<Place> places()
{
    // The test below asks for "Oscilloscope" and "Waveguide" by name, so whoever renames them here
    // must do so there.
    std::vector<Place> all {
        { "Particle Lab", { { "quantize", 1 }, { "glassArpeggio", 1 }, { "motionTarget", 4 }, { "wind", 20 } } },
        { "Particle Lab, nearest grid point", { { "quantize", 3 }, { "autoSlow", 1 } } },
        { "Wave Tank", { { "lab", 1 }, { "waveSurfaceMix", 1 } } },
        { "Chladni plate", { { "lab", 1 }, { "waveExperiment", 5 }, { "waveGrains", 1 }, { "plateSustain", 1 } } },
        { "Oscilloscope", { { "soundWavesActive", 1 }, { "soundListen", 1 }, { "soundPlayKeys", 1 } } },
        { "Waveguide",
          { { "soundWavesActive", 1 }, { "soundListen", 1 }, { "soundGuide", 1 }, { "guideFxType", 1 } } },
    };
    // The rooms come from their own table, so a new one is tested without a change here. Its index
    // is also its WorkshopMode.
    for (int room = 0; room < (int) roomCount; ++room)
        all.push_back({ roomCards[(std::size_t) room].title, { { "workshopActive", 1 }, { "workshopListen", 1 } },
                        room });
    return all;
}

// Uses each way in which a player or a host can reach the lab: keys, actions, curves, plain
// settings and a change of scene. Key 67 is never released, so the take also ends with a held key.
void perform(Player& player)
{
    player.press(60, 100);
    player.press(67, 300);
    player.render(half / 2, 480);
    // Each code gets its own place: x goes from -0.5 for code 1 to 0.7 for code 13.
    for (int code = 1; code <= 13; ++code)
        player.act(ActionKind::workshopGesture, { 0.1f * (float) code - 0.6f, 0.2f }, code, { 0.3f, -0.2f });
    player.act(ActionKind::addBody, { -1.0f, -1.0f });
    player.act(ActionKind::grabBody, { 0.0f, 0.0f }, 1);
    player.act(ActionKind::moveBody, { 0.4f, -0.5f });
    player.act(ActionKind::throwBody, { 0.9f, -0.8f });
    player.act(ActionKind::excite, { 0.3f, 0.2f });
    player.act(ActionKind::startPulse);
    player.release(60, 17);
    player.automate("gain", { -20.0f, -3.0f, -9.0f });
    player.automate("globalTime", { 1.0f, 0.4f, 2.0f });
    player.automate("instrument", { 2.0f, 1.0f });
    // Set without a curve, in contrast to the three before it. The long render that follows lets
    // it be heard.
    player.set("decay", 1.7f);
    player.render(half, 512);
    // Goes through the processor and not through an action, and comes late, so that the replay
    // must change the scene in the middle of its course.
    player.processor->loadScene(Scene::wormhole);
    player.render(half / 2, 512);
}
} // namespace

TEST(Take, soundsTheSameAgainOnEveryPageWhateverTheBlocks)
{
    for (const Place& place : places())
    {
        Player player;
        player.playing = true;
        for (const auto& [id, value] : place.settings)
            player.set(id, value);
        if (place.room >= 0)
            player.processor->openRoom((WorkshopMode) place.room);
        // Pressed before the recording. The take therefore has to begin with a tone that already
        // sounds, and cannot start from a silent lab.
        player.press(48);
        player.render(half + 100);     // the live tone is between two readings
        if (place.name == "Waveguide")
        {
            player.set("guideFxType", 2.0f);    // which still fades in when the take begins
            player.render(100);
        }

        player.command(TakeCommand::record);
        const Player::Heard original = player.hear([&] { perform(player); });
        // The difference of the sizes is the place where the take began. If no sample differs from
        // its neighbour there, the piece is silent, and two silent pieces would be equal whatever
        // the replay did. Only rooms may be silent.
        const bool isSilent = player.largestStep(player.left.size() - original.left.size()) == 0.0f;
        EXPECT_FALSE(isSilent && place.room < 0) << place.name;
        player.command(TakeCommand::stop);

        // Saved before the settings change below, and opened further down by a player that has
        // seen none of them.
        const juce::MemoryBlock project = player.project();

        // The player has gone elsewhere, and goes on playing.
        player.set("soundWavesActive", place.name == "Oscilloscope" ? 0.0f : 1.0f);
        // Stopped time, another timing and another held key: a replay that took any of these from
        // the live lab would differ from the original.
        player.set("run", 0.0f);
        player.set("quantize", 0.0f);
        player.press(50);
        player.render(half);
        player.expectAgain(original, place.name);

        // Gets no settings and opens no room. Whatever the replay needs has to come out of the
        // project.
        Player other;
        other.playing = true;
        other.open(project);
        EXPECT_EQ(other.status().state, TakeState::ready) << place.name;
        other.render(half);
        other.processor->reset();    // a stop of the host silences the lab, not the take that follows
        other.expectAgain(original, place.name + ", reopened");
    }
}

// Some rooms follow it picture by picture, and in some it leaves more behind than the settings tell.
TEST(Take, canBeginWithinAHostsCurve)
{
    const struct { WorkshopMode room; const char* id; float from, to; } curves[] = {
        { modeOf<cycloid::Room>, "cycloidSpan", 2.0f, 20.0f }, { modeOf<paul::Room>, "paulMassA", 20.0f, 200.0f },
        { modeOf<canal::Room>, "canalHeightA", 0.1f, 0.27f }, { modeOf<reaction::Room>, "reactionFeed", 0.06f, 0.03f },
        { modeOf<relativity::Room>, "relativitySpeed", 0.0f, 0.9f } };
    // Each curve moves one parameter of its room from one value to the other without a pause,
    // before the recording as well as during it.
    for (const auto& [room, id, from, to] : curves)
    {
        Player player, other;
        player.set("workshopActive", 1.0f);
        player.set("workshopListen", 1.0f);
        player.processor->openRoom(room);
        player.press(60);
        float value = from;
        // 300 blocks with three points each make 900 steps. For cycloidSpan a step is 0.02, so the
        // first 100 blocks lead from 2 to 8, where the recording begins, and the other 200 on to
        // 20. The value is held by reference, so the second call goes on where the first one
        // stopped.
        const auto playOn = [&, step = (to - from) / 900.0f](int blocks)
        {
            for (; blocks > 0; --blocks, value += 3.0f * step)
                player.automate(id, { value + step, value + 2.0f * step, value + 3.0f * step });
        };
        playOn(100);
        player.command(TakeCommand::record);
        const Player::Heard original = player.hear([&] { playOn(200); });
        player.command(TakeCommand::stop);
        player.render(512);
        player.expectAgain(original, id);
        // Saved after the replay, so the take must also have come through that unchanged.
        other.open(player.project());
        other.render(half);
        other.expectAgain(original, std::string(id) + ", reopened");
    }
}

// The lab is changed after the take was recorded. The replay must show the lab of the take,
// without these changes, and bring them back when it ends.
TEST(Take, leavesTheLabAsItWas)
{
    Player player;
    player.set("glassArpeggio", 1.0f);
    player.render(half);
    player.command(TakeCommand::record);
    player.render(half);
    player.command(TakeCommand::stop);
    player.act(ActionKind::addBody, { 1.0f, -1.5f });
    player.act(ActionKind::addBarrier, { -1.0f, 0.0f }, 0, { 1.0f, 0.5f });
    player.act(ActionKind::savePose);
    player.render(half);
    player.act(ActionKind::grabBody, {}, (std::int32_t) player.inside.world().bodies[0].id);
    EXPECT_NE(player.inside.world().heldId, 0);
    // A copy, since the world itself is replaced during the replay and has to be compared
    // afterwards.
    const auto before = std::make_unique<World>(player.inside.world());

    player.command(TakeCommand::replay);
    player.render(half / 2);
    EXPECT_EQ(player.status().state, TakeState::replaying);
    // 12000 of the 24000 samples at 48000 Hz.
    EXPECT_EQ(player.status().seconds, 0.25);
    // The barrier was added after the recording, so the take does not know it. It is there again
    // once the replay has ended.
    EXPECT_EQ(player.inside.snapshot().barrierCount, 0);
    player.set("gain", -9.0f);
    // These four would write settings if the lab were live. The gain set just before, soundBOn,
    // soundObstacleA and pickupMask show that none of them does so during a replay.
    player.processor->resetExperiment();
    player.processor->loadSoundDemo(3);
    player.processor->placeSoundObstacle(0, 0.5f);
    player.processor->setWavePickup(2, {}, true);
    EXPECT_EQ(player.processor->storedValue("gain"), -9.0f) << "a click that comes late writes nothing";
    for (const char* untouched : { "soundBOn", "soundObstacleA" })
        EXPECT_EQ(player.processor->storedValue(untouched), 0.0f);
    EXPECT_EQ(player.processor->storedValue("pickupMask"), 3.0f);
    player.set("run", 0.0f);    // so that nothing moves on
    player.act(ActionKind::throwBody);
    // Leaves about a hundred samples of the take, so that its end lies inside the next block and
    // the lab has to return in the middle of one.
    player.render(half / 2 - 101);
    player.render(512);         // the take ends within this block
    EXPECT_EQ(player.status().state, TakeState::ready);
    EXPECT_EQ(player.inside.world().heldId, 0) << "the mouse has let go meanwhile";
    // Stops the test if the counts differ, since the loop below uses the old count for both
    // worlds.
    ASSERT_EQ(player.inside.world().count, before->count);
    for (int body = 0; body < before->count; ++body)
        EXPECT_EQ(player.inside.world().bodies[(std::size_t) body].position,
                  before->bodies[(std::size_t) body].position);
    EXPECT_EQ(player.inside.snapshot().barrierCount, 1);
    EXPECT_TRUE(player.inside.snapshot().poseRecallable[0]);

    // Rewinding needs the past of the lab, not just its present. The steps can only fall below
    // those of before if that past has come back, too.
    player.act(ActionKind::startRewind);
    player.render(2 * half);
    EXPECT_LT(player.inside.world().steps, before->steps) << "its last seconds are still there";
}

// A host saves whenever it likes.
TEST(Take, isSavedAsFarAsItHasCome)
{
    Player player, other;
    // A project without a take. Opened at the end, it must remove the one that is there.
    const juce::MemoryBlock empty = player.project();
    player.command(TakeCommand::record);
    player.press(60);
    player.render(half);
    // Saved while the recording goes on, so it holds just the first half second.
    const juce::MemoryBlock first = player.project();
    player.render(half);
    player.command(TakeCommand::stop);
    player.render(512);
    // The 512 samples after the stop do not count: the take has 2 * 24000 samples, exactly 1.0
    // second.
    const juce::MemoryBlock second = player.project();
    player.command(TakeCommand::replay);
    player.render(512);
    EXPECT_EQ(player.project(), second) << "and a replay changes nothing";

    other.open(second);
    EXPECT_EQ(other.status().seconds, 1.0);
    other.command(TakeCommand::replay);
    other.render(512);
    // Comes in the middle of a replay, which ends at once. The shorter take replaces the one that
    // was playing.
    other.open(first);
    EXPECT_EQ(other.status().state, TakeState::ready);
    EXPECT_EQ(other.status().seconds, 0.5);
    other.command(TakeCommand::record);
    other.render(512);
    // Comes in the middle of a recording. What was recorded so far is dropped as well, and a
    // replay then finds nothing to play.
    other.open(empty);
    EXPECT_EQ(other.status().state, TakeState::none);
    other.command(TakeCommand::replay);
    other.render(512);
    EXPECT_EQ(other.status().state, TakeState::none);
}

// Numbers that were changed reach everything that a take puts back.
TEST(Take, staysASoundWhenItIsDamaged)
{
    // A room is played first and the page with the grid after it, so that the state at the
    // beginning of the take has traces of both.
    Player player;
    player.set("workshopActive", 1.0f);
    player.processor->openRoom(modeOf<doppler::Room>);
    player.press(60);
    player.render(half);
    player.set("workshopActive", 0.0f);
    player.set("quantize", 3.0f);
    player.render(half);
    player.command(TakeCommand::record);
    player.render(half / 4);
    player.command(TakeCommand::stop);
    player.render(64);
    // The damage is done to the unpacked bytes. In the compressed text, nearly any change would
    // make it unreadable, and the numbers behind it would never be tried.
    const auto bytes = fromCompressedText(player.processor->saveTake(), 10000000, 10000000);
    ASSERT_TRUE(bytes);

    std::minstd_rand random(1);
    int played = 0;
    for (int round = 0; round < 60; ++round)
    {
        juce::MemoryBlock damaged(*bytes);
        // A power of two from 2^-45 to 2^44. It is written at any byte, aligned or not, so it may
        // also mix parts of two neighbouring numbers. The range of the place leaves room for its
        // four bytes.
        const float number = std::ldexp(1.0f, (int) (random() % 90) - 45);
        damaged.copyFrom(&number, (int) (random() % (damaged.getSize() - 4)), 4);
        player.open(player.projectWith(toCompressedText(bytesOf(damaged))));
        // A damaged take may be refused or played. Both are fine as long as the output stays
        // finite.
        played += player.status().state == TakeState::ready ? 1 : 0;
        player.command(TakeCommand::replay);
        // Each round looks only at its own samples.
        player.left.clear();
        player.render(half / 8);
        EXPECT_TRUE(std::ranges::all_of(player.left, [](float x) { return std::isfinite(x); })) << round;
    }
    // If nearly all takes were refused, the rounds would say nothing about playing damaged ones.
    EXPECT_GT(played, 5);
}

// Whoever lets go of a key during a replay would else hear it until he presses it again.
TEST(Take, forgetsTheKeysThatAreLetGoMeanwhile)
{
    for (const auto& letGo : { juce::MidiMessage::noteOff(1, 60), juce::MidiMessage::allNotesOff(1),
                               juce::MidiMessage::allSoundOff(1) })
    {
        Player player;
        player.set("soundWavesActive", 1.0f);
        player.set("soundPlayKeys", 1.0f);
        // The take is recorded without a key, so a tone that is heard after the replay can only be
        // that of the live key pressed later.
        player.command(TakeCommand::record);
        player.render(half / 4);
        player.command(TakeCommand::stop);
        player.press(60);
        player.render(half);
        // Makes sure that the key sounds at all, or the silence at the end would prove nothing.
        EXPECT_GT(player.largestStep(player.left.size() - 500), 0.001f);

        player.command(TakeCommand::replay);
        player.render(half / 8);
        // Arrives 3000 samples into a take of 6000, when the live lab is set aside. The remaining
        // render goes 21000 samples beyond the end, enough for the tone to fade before the last
        // 500 are measured.
        player.send(letGo);
        player.render(half);
        EXPECT_LT(player.largestStep(player.left.size() - 500), 1.0e-6f) << letGo.getDescription();
    }
}

TEST(Take, endsWhereTheHostInterruptsIt)
{
    // Each of them must end a recording and keep it, and must end a replay and bring back the live
    // lab.
    const std::pair<const char*, std::function<void(Player&)>> interruptions[] = {
        { "another start", [](Player& player) { player.prepare(); } },
        { "reset", [](Player& player) { player.processor->reset(); } },
        { "bypass", [](Player& player)
          {
              player.bypassed = true;
              player.render(64);
              player.bypassed = false;
          } } };
    for (const auto& [name, interrupt] : interruptions)
    {
        Player player;
        player.act(ActionKind::addBarrier, { -1.0f, 0.0f }, 0, { 1.0f, 0.5f });
        // There is no take yet, so this must not keep the recording from starting with the next
        // block.
        player.command(TakeCommand::replay);
        player.command(TakeCommand::record);
        player.render(half);
        player.command(TakeCommand::replay);    // not while it records
        player.render(512);
        EXPECT_EQ(player.status().state, TakeState::recording) << name;
        interrupt(player);
        player.render(1);
        EXPECT_EQ(player.status().state, TakeState::ready) << name;
        // 24000 + 512 samples. The tolerance is less than half a sample, so neither the 64 samples
        // of the bypass nor the one after the interruption may be part of the take.
        EXPECT_NEAR(player.status().seconds, 0.5 + 512 / 48000.0, 0.00001) << name;

        // The barrier is in the take but no longer in the live lab. A count of 1 therefore means
        // the replay, and 0 after the interruption means the lab.
        player.act(ActionKind::clearBarriers);
        player.command(TakeCommand::replay);
        player.render(512);
        EXPECT_EQ(player.inside.world().barrierCount, 1) << name;
        interrupt(player);
        player.render(1);
        EXPECT_EQ(player.status().state, TakeState::ready) << name;
        EXPECT_EQ(player.inside.world().barrierCount, 0) << name;
    }

    Player player;
    player.command(TakeCommand::record);
    player.render(512);
    // A take recorded at one rate cannot be replayed at another. It is kept, though, and can be
    // replayed again as soon as its own rate is back.
    player.sampleRate = 44100.0;
    player.prepare();
    EXPECT_FALSE(player.status().canReplay());
    player.command(TakeCommand::replay);
    player.render(512);
    EXPECT_EQ(player.status().state, TakeState::ready);
    player.sampleRate = 48000.0;
    player.prepare();
    EXPECT_TRUE(player.status().canReplay());
}

TEST(Take, isFullAfterFiveMinutesOrTooManyInputsAndKeepsWhatItHas)
{
    const Player player;
    const auto take = std::make_unique<Take>(player.inside.running());
    // At 100 Hz, five minutes are 30000 samples, so the limit is reached with short numbers.
    take->sampleRate = 100.0;
    std::vector<float> values(cached::count);
    std::vector<Action> actions(512);
    juce::MidiBuffer midi;
    midi.addEvent(juce::MidiMessage::noteOn(1, 60, 1.0f), 3);
    midi.addEvent(juce::MidiMessage::pitchWheel(1, 100), 4);
    midi.addEvent(juce::MidiMessage::controllerEvent(1, 7, 100), 5);
    midi.addEvent(juce::MidiMessage::allNotesOff(1), 6);
    midi.addEvent(juce::MidiMessage::noteOff(1, 60), 8);    // after the end of the block
    // The values are held by reference, so a change made between two calls is seen by the next
    // one.
    const auto add = [&](int length, std::size_t actionCount)
    { return take->add({ { {}, length }, values, std::span(actions).first(actionCount), {}, midi }); };

    EXPECT_TRUE(add(8, 0));
    // The first block stores all values, later ones only those that differ: the second adds one
    // change, for values[7].
    EXPECT_EQ(take->changes.size(), cached::count);
    EXPECT_EQ(take->keys.size(), 2u);
    values[7] = 1.0f;
    EXPECT_TRUE(add(8, 1));
    EXPECT_EQ(take->changes.size(), cached::count + 1);

    // 16 samples are there, and 29985 more would make 30001. The block is refused as a whole, so
    // the length stays at 0.16 seconds.
    EXPECT_FALSE(add(30000 - 15, 0));
    EXPECT_EQ(take->seconds(), 0.16);
    for (int block = 0; block < 63; ++block)
        EXPECT_TRUE(add(1, 512));
    // There are 1 + 63 * 512 = 32257 actions by now, and another 512 are too many. A refused block
    // leaves neither itself nor its actions behind, as the two counts below show.
    EXPECT_FALSE(add(1, 512));
    EXPECT_EQ(take->blocks.size(), 65u);
    EXPECT_EQ(take->actions.size(), 63u * 512 + 1);
    // Too many actions do not close the take: a block without any still fits and fills it to
    // exactly 30000 samples.
    EXPECT_TRUE(add(30000 - 16 - 63, 0));
    EXPECT_EQ(take->seconds(), 300.0);
}

TEST(Take, takesNoMemoryOnTheAudioThread)
{
    Player player;
    player.render(half);
    juce::AudioBuffer<float> audio(2, 64);
    juce::MidiBuffer midi;
    midi.ensureSize(32768);    // as long as those that it is swapped with
    // Each command lasts 200 blocks of 64 samples. The take is thus 12800 samples long, and the
    // replay is followed from its start through its whole length.
    for (const auto command : { TakeCommand::record, TakeCommand::stop, TakeCommand::replay, TakeCommand::stop })
    {
        player.command(command);
        // Counts only what happens while the blocks run. The command itself is given outside,
        // since it does not come from the audio thread.
        EXPECT_EQ(allocationsOf([&]
        {
            for (int block = 0; block < 200; ++block)
            {
                midi.clear();
                midi.addEvent(juce::MidiMessage::noteOn(1, 40 + block % 40, 0.5f), 9);
                player.processor->processBlock(audio, midi);
            }
        }), 0) << (int) command;
    }
}
} // namespace kelmo
