// A pose that was kept plays on as if nothing had happened, and a damaged one costs nothing but itself.
#include "persistence/ArchiveText.h"
#include "persistence/ProjectTrees.h"
#include "persistence/TakeArchive.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <limits>
#include <memory>
#include <random>

namespace kelmo
{
namespace
{
// Reads bytes that were written as one type into a field of another.
template <typename Field, typename Stored>
bool accepts(Stored stored)
{
    // The value goes through both directions of the same class: the first archive writes it, the
    // second reads its bytes back as a Field. isComplete then tells whether that reading went
    // through, so a refusal shows up as false and not as a changed number.
    Archive writing;
    writing(stored);
    Archive reading(writing.written(), Archive::currentVersion);
    Field field {};
    reading(field);
    return reading.isComplete();
}

// Asks for as many bodies and barriers as there can be and lets them collide, so that a pose of
// this world is as full as poses get. The test below asserts that both counts are reached.
World playedWorld()
{
    World world;
    world.reset(Scene::newtonsCradle);
    for (int i = 0; i < maxBodies; ++i)
        world.spawn({ -4.0f + 0.3f * (float) i, -1.5f }, { 0.5f, 0.1f * (float) i }, 40 + i, 0.15f);
    // The third value runs through 0 to 6 and starts over, and the ends lie at different heights:
    // barrier 10 goes from y 0.1 to y 0.2 with the value 3.
    for (int i = 0; i < maxBarriers; ++i)
        world.addBarrier({ { -4.0f, 0.01f * (float) i }, { 4.0f, 0.02f * (float) i }, i % 7, 0.7f, 0.01f, -0.2f });
    for (int step = 0; step < 200; ++step)
        world.step();
    // Set after the steps, so that none of them can change the mass before the pose is taken.
    world.bodies[5].mass = 0.0004f;    // what many fissions leave
    return world;
}

// Fills slot 2 alone and leaves the others as they were made. The numbers in a row differ from
// each other, so that a field which is left out or swapped on the way through the archive shows up
// in a comparison.
std::unique_ptr<WavePoses> playedTank()
{
    auto poses = std::make_unique<WavePoses>();
    WavePose& pose = (*poses)[2];
    pose.lab.configure(TankShape::circle, Material::glass, 0.8f, 0.1f, WaveExperiment::doubleSlit, 1.2f, 0.3f);
    pose.lab.addBarrier({ -1.0f, -1.0f }, { -0.5f, 1.0f }, true);
    pose.lab.exciteOscillator({ -1.5f, 0.0f }, 3.0f, 45.0f, 0.8f, 3.0f);
    pose.lab.excite({ -1.2f, 1.2f }, Exciter::movingTone, -0.9f);
    for (int step = 0; step < 40; ++step)
    {
        pose.lab.advanceVisual(false, 1.0f);
        pose.lab.advanceAudio();
    }
    pose.surface.scatter();
    pose.surface.crestCooldown = { 1, 2, 3, 4 };
    pose.spheres[11] = { { 1.0f, 2.0f }, 0.4f, 3.0f, true };
    pose.pickupSamples = { 0.1f, 0.2f, 0.3f, 0.4f };
    pose.sphereClock = 0.25;
    pose.gridClocks = { 0.5, 0.75 };
    // The pose names the shape and the experiment a second time, beside the lab. Both are copied
    // from the lab so that the two agree.
    pose.tankShape = pose.lab.shape;
    pose.waveExperiment = pose.lab.experiment;
    pose.settings = { 1, 2, 3, 4, 5, 6, 7, 8, 9, 10 };
    pose.oscillators = { 1, 2, 3, 4, 5, 6, 7, 8, 9 };
    pose.used = pose.settingsStored = pose.oscillatorsStored = true;
    return poses;
}

// Gives an empty string when the text cannot be read within the limits. The last number bounds the
// inflated bytes, the one before it the compressed text.
std::string inflated(const juce::ValueTree& wavePose)
{
    const auto bytes = fromCompressedText(wavePose["data"].toString(), 560000, 280000);
    return bytes ? std::string(bytesOf(*bytes).begin(), bytesOf(*bytes).end()) : std::string();
}

// Starts from fresh poses, so a slot counts as used only when decodeWavePoses has filled it.
std::unique_ptr<WavePoses> loaded(const juce::ValueTree& tree)
{
    auto poses = std::make_unique<WavePoses>();
    decodeWavePoses(tree, *poses);
    return poses;
}

// Takes the slot, the format and the data as they come, so that tests can pair data with a format
// or a slot that does not fit.
juce::ValueTree wavePoseTree(int slot, int format, const juce::String& data)
{
    return { "WAVE_POSES", {}, { { "WAVE_POSE", { { "slot", slot }, { "format", format }, { "data", data } } } } };
}
} // namespace

// The integers sit on the edges of their types: -2147483648 is the lowest that 32 bits hold,
// 2147483648 is one above the highest, and 128 is one above the highest of 8 bits. A -1 that
// slipped into an unsigned field would turn into its largest value.
TEST(Archive, refusesValuesThatTheirFieldCannotHold)
{
    EXPECT_TRUE((accepts<std::int32_t, std::int64_t>(-2147483648)));
    EXPECT_FALSE((accepts<std::int32_t, std::int64_t>(2147483648)));
    EXPECT_FALSE((accepts<std::uint32_t, std::int64_t>(-1)));
    EXPECT_FALSE((accepts<std::uint64_t, std::int64_t>(-1)));
    EXPECT_FALSE((accepts<std::int8_t, std::int64_t>(128)));
    EXPECT_TRUE((accepts<float, float>(9.9e14f)));
    // 1e15 itself is already refused, on both sides of zero. NAN needs a case of its own, because
    // comparisons such as "greater than the limit" are false for it.
    for (float unusable : { 1e15f, -1e15f, INFINITY, NAN })
        EXPECT_FALSE((accepts<float, float>(unusable))) << unusable;
    EXPECT_FALSE((accepts<double, float>(1.0f))) << "the bytes end in the middle of the value";
}

// The number before the dot claims a size in bytes and must be plain digits. A claim of 2000000000
// with one character behind it has to fail, and 99999999999 does not even fit into 32 bits. One
// byte needs two characters of six bits, which makes "1.A." complete.
TEST(Archive, refusesTextsThatClaimMoreThanTheyCanHold)
{
    for (const char* text : { "", "12", ".A", "-1.A", "+1.A", " 1.A", "2000000000.A", "99999999999.A", "1e3.A" })
        EXPECT_FALSE(fromText(text, 1000)) << text;
    EXPECT_TRUE(fromText("1.A.", 4));
    EXPECT_FALSE(fromText("1.A..", 4)) << "one character too long";

    // Equal characters shrink to far less than 1000, so the last argument alone decides: 5000
    // bytes pass a limit of 5000 and fail one of 4999.
    const std::string bytes(5000, 'x');
    const juce::String text = toCompressedText(bytes);
    EXPECT_EQ(fromCompressedText(text, 1000, 5000)->getSize(), 5000u);
    EXPECT_FALSE(fromCompressedText(text, 1000, 4999));
}

// Compares after a hundred more steps and not right after loading, so that state which only
// matters later, such as the times in pairNextSound, has to be in the pose as well.
TEST(WorldPose, playsOnAsTheWorldDid)
{
    World world = playedWorld();
    ASSERT_EQ(world.count, maxBodies);
    ASSERT_EQ(world.barrierCount, maxBarriers);
    const juce::String text = encodeWorldPose(world);
    // Pins the size of the layout: 14273 bytes at six bits a character make 19031 characters, and
    // "14273." in front adds six.
    EXPECT_EQ(text.length(), 19037);

    World back;
    ASSERT_TRUE(decodeWorldPose(text, world.scene, back));
    // The world was filled one line above and is stepped below, so this refusal must leave it
    // untouched.
    EXPECT_FALSE(decodeWorldPose(text, Scene::freeFall, back)) << "a pose of another scene";
    for (int step = 0; step < 100; ++step)
    {
        world.step();
        back.step();
    }
    EXPECT_EQ(back.bodies, world.bodies);
    EXPECT_EQ(back.barriers, world.barriers);
    EXPECT_EQ(back.pairNextSound, world.pairNextSound);
}

TEST(WorldPose, isNotKeptWhenItCouldNotBeReadBack)
{
    const World sound = playedWorld();
    const struct { const char* fault; void (*spoil)(World&); } cases[] = {
        { "a barrier without length", [](World& w) { w.barriers[95].b = w.barriers[95].a; } },
        { "a body that is too large", [](World& w) { w.bodies[23].radius = 0.95f; } },
        { "a wind zone without width", [](World& w) { w.controls.wind[1].halfWidth = 0.0f; } },
        { "more bodies than there are", [](World& w) { w.count = maxBodies + 1; } } };
    for (const auto& c : cases)
    {
        // A new copy for each case, so that one fault is tried at a time.
        World world = sound;
        c.spoil(world);
        EXPECT_TRUE(encodeWorldPose(world).isEmpty()) << c.fault;
    }
}

TEST(WavePoses, soundOnAsTheTankDid)
{
    auto before = playedTank();
    const juce::ValueTree tree = encodeWavePoses(*before);
    ASSERT_EQ(tree.getNumChildren(), 1);
    auto after = loaded(tree);
    EXPECT_FALSE((*after)[0].used || (*after)[1].used);
    WavePose& original = (*before)[2];
    WavePose& pose = (*after)[2];
    ASSERT_TRUE(pose.used);
    EXPECT_EQ(pose.settings, original.settings);
    EXPECT_EQ(pose.oscillators, original.oscillators);
    EXPECT_EQ(pose.gridClocks, original.gridClocks);
    EXPECT_EQ(pose.pickupSamples, original.pickupSamples);
    EXPECT_EQ(pose.surface.crestCooldown, original.surface.crestCooldown);
    EXPECT_EQ(pose.surface.grains[155].x, original.surface.grains[155].x);
    EXPECT_EQ(pose.spheres[11].position, original.spheres[11].position);
    EXPECT_TRUE(pose.spheres[11].active);

    // Two silent tanks would agree at every step; the loudest sample proves that there was
    // something to compare.
    float loudest = 0.0f;
    for (int step = 0; step < 200; ++step)
    {
        const auto heard = original.lab.advanceAudio();
        ASSERT_EQ(pose.lab.advanceAudio(), heard) << "step " << step;
        ASSERT_EQ(pose.lab.advanceVisual(false, 1.0f).count, original.lab.advanceVisual(false, 1.0f).count);
        loudest = std::max(loudest, std::abs(heard[0]));
    }
    EXPECT_GT(loudest, 0.0f);
    EXPECT_EQ(pose.lab.visual.height, original.lab.visual.height);
}

// The smallest pose of an old project: an empty tank, kept before there were grains, four pickups or stored settings.
TEST(WavePoses, areReadInTheirOldestFormAndKeptInTheNewest)
{
    const char* data = "54.3oc6AGR.....B.R++ocFV.Z.........................................3ng9pCf.";
    auto poses = loaded(wavePoseTree(1, 3, data));
    ASSERT_TRUE((*poses)[1].used);

    const juce::ValueTree kept = encodeWavePoses(*poses).getChild(0);
    EXPECT_EQ((int) kept["slot"], 1);
    EXPECT_EQ((int) kept["format"], 62);
    // Everything that the old form does not know comes out as zero, apart from the places of the
    // last two pickups, which are those of a new WaveLab. The 3 has its two lowest bits set, one
    // for each of the first two pickups.
    std::string expected(32356, '\0');
    expected[0] = 1;                                                  // used
    std::memcpy(&expected[370], &WaveLab().pickups[2], 2 * sizeof(Vec));   // the old form has only the first two
    expected[386] = 3;                                                // which are on
    EXPECT_TRUE(inflated(kept) == expected);

    // The same bytes are good as format 3 alone: neighbouring formats, the newest one and the one
    // after it must all turn them down.
    for (int format : { 2, 4, 62, 63 })
        EXPECT_FALSE((*loaded(wavePoseTree(1, format, data)))[1].used) << "as format " << format;
    EXPECT_FALSE((*loaded(wavePoseTree(3, 3, data)))[1].used);
}

// A fixed seed repeats the same damage in every run. Most rounds expect nothing in words: whatever
// the decoders let through must survive a step without a crash.
TEST(WavePoses, damageOfAnyKindLeavesTheSlotEmptyOrAValidPose)
{
    std::minstd_rand random(1);
    const juce::ValueTree tree = encodeWavePoses(*playedTank());
    const std::string sound = inflated(tree.getChild(0));
    const juce::String world = encodeWorldPose(playedWorld());
    const auto worldBytes = *fromText(world, 35000);
    ASSERT_FALSE((*loaded(wavePoseTree(0, 62, toCompressedText(sound + 'x'))))[0].used) << "one byte left over";

    for (int round = 0; round < 300; ++round)
    {
        // Every third round also cuts the bytes off at a random length, which may be zero; the
        // loop below then has to stop, since a remainder by zero is undefined.
        std::string bytes = sound.substr(0, round % 3 == 0 ? random() % sound.size() : sound.size());
        // Odd rounds strike only the first 700 bytes, even ones anywhere. The smaller of the two
        // sizes keeps the index inside a text that was cut short.
        for (int i = 0; i < 3 && !bytes.empty(); ++i)
            bytes[random() % std::min<size_t>(bytes.size(), round % 2 ? 700 : bytes.size())] = (char) random();
        // The cast comes before the remainder and the generator stays below 2147483647, so the
        // format runs from 3 to 62.
        auto poses = loaded(wavePoseTree(0, 3 + (int) random() % 60, toCompressedText(bytes)));
        if (WavePose& pose = (*poses)[0]; pose.used)
            pose.lab.advanceVisual(false, 1.0f);

        juce::MemoryBlock damaged = worldBytes;
        for (int i = 0; i < 3; ++i)
            damaged[random() % (round % 2 ? 700 : damaged.getSize())] = (char) random();
        World back;
        if (decodeWorldPose(toText(bytesOf(damaged)), Scene::newtonsCradle, back))
            back.step();
        // Starts at 18999 at the latest and replaces at most nine characters, which stays inside
        // the 19037 of the text. Unless exactly three are replaced, its length changes too.
        juce::String text = world.replaceSection((int) (random() % 19000), 1 + (int) (random() % 9), "?.-");
        decodeWorldPose(text, Scene::newtonsCradle, back);
    }
}
} // namespace kelmo
