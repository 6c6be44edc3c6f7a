// A take comes back from the project file, also from that of an older version, and a damaged one costs only itself.
#include "persistence/ArchiveText.h"
#include "persistence/TakeArchive.h"
#include "tests/support/Host.h"

#include <map>

namespace kelmo
{
namespace
{
constexpr double rate = 8000.0;

// Of version 2: one block of 64 samples, which knows only the parameter "run".
constexpr const char* smallest =
    "258.3oc6PGbC.ACF.FUMA1HchbPhyrYFMNPPjTDhvg2WRSad+M8Pyy1TrOFlOV2TsvCS0l8SK7ByjjtXC6hy4bNmy4bNmy4bNmy4bNmy4"
    "bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4bNmy4"
    "bNmy4bNmy4bNmy4bNmy4bNmy4bNmy47uv+K0UNsdpK+kRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRRR"
    "RRRRR2pvt8TEObZQL08Bm9xq0UNhBvx4B";

// The smallest take in use here, with the state it starts from. A test spoils one detail of it,
// turns it into bytes and reads those back.
struct Stored
{
    // The one change refers to parameter 0 of the name list that bytes() writes, which is "run".
    // Its block claims it through ends.changes = 1, an end index into the changes of the whole
    // take.
    Stored()
    {
        start->prepareSound(rate);
        start->lookAhead.clear();
        take->sampleRate = rate;
        take->blocks = { { { {}, 64 }, { .changes = 1 } } };
        take->changes = { { 0, 1.0f } };
    }

    // Writes version, rate, parameter names, start state and timeline in the order the decoder
    // expects. On the way it sets startLength and timelineAt, which stay 0 until the first call.
    // If the archive reports a failure, the result is empty.
    std::string bytes(int version)
    {
        Archive archive;
        archive.version = version;
        std::size_t count = 1;
        std::string id = "run";
        archive(archive.version, take->sampleRate, count);
        archive.text(id);
        // Taken after version, rate and name, so that startLength covers the start state alone and
        // can be compared with the recorded lengths.
        const std::size_t head = archive.written().size();
        TakeArchive::start(archive, *start, rate, piano);
        timelineAt = archive.written().size();
        startLength = timelineAt - head;
        TakeArchive::timeline(archive, *take, take->blocks.size());
        return archive.ok ? std::string(archive.written().begin(), archive.written().end()) : std::string();
    }
    // Goes the way of a stored project: compressed text first, then decoding against this host's
    // parameters. Null means that the take was refused.
    std::unique_ptr<Take> read(const std::string& stored) const
    {
        return decodeTake(toCompressedText(stored), host.inside.takeParameters(), piano);
    }

    Host host;
    Piano piano;
    std::unique_ptr<Running> start = std::make_unique<Running>();
    std::unique_ptr<Take> take = std::make_unique<Take>();
    std::size_t startLength = 0, timelineAt = 0;    // bytes
};

// The parameter must occur among the changes, since the result of the search is used unchecked.
// With several changes of one parameter, the earliest in the list counts.
float firstValue(const Take& take, CachedParameter parameter)
{
    return std::ranges::find(take.changes, parameter.index, &Take::Change::parameter)->value;
}
} // namespace

TEST(TakeText, comesFromEveryVersion)
{
    Stored stored;
    // Sizes of the start state in bytes, pinned for some versions. Version 7, for example, needs
    // 86040 - 85308 = 732 bytes more than version 2. A version without an entry passes the length
    // check and has to prove itself by being read.
    const std::map<int, std::size_t> startLengths {
        { 2, 85308 }, { 7, 86040 }, { 12, 127325 }, { 20, 128207 }, { 34, 129340 }, { 43, 129865 }, { 52, 130455 },
        { 60, 132628 }, { 62, 132700 } };
    for (int version = 2; version <= Archive::currentVersion; ++version)
    {
        const std::string bytes = stored.bytes(version);
        const auto length = startLengths.find(version);
        EXPECT_TRUE(length == startLengths.end() || length->second == stored.startLength) << version;
        const auto take = stored.read(bytes);
        ASSERT_NE(take, nullptr) << version;
        // The length must fit exactly: one byte too few is refused, and so is one byte too many.
        EXPECT_EQ(stored.read(bytes.substr(0, bytes.size() - 1)), nullptr) << version;
        EXPECT_EQ(stored.read(bytes + '\0'), nullptr) << version;

        // What the take does not name had its default, or what the versions of that time did.
        EXPECT_EQ(take->blocks[0].ends.changes, cached::count) << version;
        EXPECT_EQ(firstValue(*take, "run"), 1.0f) << version;
        EXPECT_FLOAT_EQ(firstValue(*take, "gravity"), stored.host.processor->storedValue("gravity")) << version;
        // The limits are the last versions without the feature: version 9 still gets 0, version 10
        // gets 1.
        EXPECT_EQ(firstValue(*take, "soundPlayKeys"), version > 9 ? 1.0f : 0.0f) << version;
        EXPECT_EQ(firstValue(*take, "soundGuideKeys"), 0.0f) << version;
        EXPECT_EQ(firstValue(*take, "workshopCueDensity"), version > 59 ? 1.0f : 0.0f) << version;
        EXPECT_EQ(firstValue(*take, "echoFieldPitch"), version > 60 ? 1.0f : 0.0f) << version;
    }
}

// Decodes a stored text of version 2 and encodes it again. The new text must carry the current
// version and still be readable.
TEST(TakeText, isStoredAnewInTheLatestVersion)
{
    Host host(rate);
    host.prepare();
    const auto take = decodeTake(smallest, host.inside.takeParameters(), {});
    ASSERT_NE(take, nullptr);
    const juce::String again = encodeTake(*take, 1, take->start, host.inside.takeParameters(), {});
    const auto bytes = fromCompressedText(again, 1000000, 1000000);
    ASSERT_TRUE(bytes);
    int version = 0;
    // The version is the first value in the bytes, so reading a single int is enough.
    Archive(bytesOf(*bytes), 0)(version);
    EXPECT_EQ(version, Archive::currentVersion);
    EXPECT_NE(decodeTake(again, host.inside.takeParameters(), {}), nullptr);
}

// A window that was busy while the host stood still, in a song that has run for weeks.
TEST(TakeText, keepsTheFullestBlockOfTheLongestSong)
{
    Stored stored;
    Take::Block& block = stored.take->blocks[0];
    // A song position in quarter notes: at 60 a minute, 2.0e6 of them last about 23 days.
    block.frame.clock.ppqPosition = 2.0e6;
    // Exactly the capacity is still accepted; one action more is among the refused cases below.
    block.ends.actions = actionCapacity;
    stored.take->actions.resize(actionCapacity);
    const auto take = stored.read(stored.bytes(Archive::currentVersion));
    ASSERT_NE(take, nullptr);
    EXPECT_EQ(take->actions.size(), (std::size_t) actionCapacity);
    EXPECT_EQ(take->blocks[0].frame.clock.ppqPosition, 2.0e6);
}

TEST(TakeText, isRefusedWhenItCouldNotPlay)
{
    // Each case spoils an otherwise readable take in one respect, so that the refusal can be put
    // down to it. For the five minutes, the first block keeps its 64 samples and three of 1000000
    // join it: 3000064 / 8000 = 375 seconds.
    const struct { const char* fault; void (*spoil)(Take&, Running&); } cases[] = {
        { "a clock that has run over", [](Take&, Running& start) { start.audioGridPhase = 1.0; } },
        { "a value beyond its range", [](Take& take, Running&) { take.changes[0].value = 1.001f; } },
        { "an unknown parameter", [](Take& take, Running&) { take.changes[0].parameter = 1; } },
        { "a block without length", [](Take& take, Running&) { take.blocks[0].frame.length = 0; } },
        { "more than five minutes", [](Take& take, Running&)
          { take.blocks.resize(4, { { {}, 1000000 }, { .changes = 1 } }); } },
        { "a key after the end", [](Take& take, Running&)
          {
              // The block has the samples 0 to 63, so time 64 is the first one after its end.
              take.keys = { { 64, { 0x90, 60, 100 } } };
              take.blocks[0].ends.keys = 1;
          } },
        { "a curve that goes back in time", [](Take& take, Running&)
          {
              // Both points belong to parameter 0, and the block claims both, so that only their
              // order, 9 before 8, is wrong.
              take.automation = { { 9, 0, 1.0f, false }, { 8, 0, 0.0f, false } };
              take.blocks[0].ends.automation = 2;
          } },
        { "a switch that glides", [](Take& take, Running&)
          {
              // Parameter 0 is "run", which is either on or off. The last field asks for a glide
              // to the value.
              take.automation = { { 9, 0, 1.0f, true } };
              take.blocks[0].ends.automation = 1;
          } },
        { "more commands than a block has room for", [](Take& take, Running&)
          {
              // List and end index grow together; otherwise the mismatch could be the cause of the
              // refusal.
              take.actions.resize(actionCapacity + 1);
              take.blocks[0].ends.actions = actionCapacity + 1;
          } },
        { "a body that is thrown out of the world", [](Take& take, Running&)
          {
              take.actions = { { ActionKind::launchThreeBody, { 5.0f, 0.0f } } };
              take.blocks[0].ends.actions = 1;
          } } };
    for (const auto& c : cases)
    {
        // Made anew for each case, so that no earlier damage remains.
        Stored stored;
        c.spoil(*stored.take, *stored.start);
        EXPECT_TRUE(stored.read(stored.bytes(Archive::currentVersion)) == nullptr) << c.fault;
    }

    Stored stored;
    std::string bytes = stored.bytes(Archive::currentVersion);
    // This reaches into the block count at the start of the timeline, where a 1 in the fourth byte
    // makes it huge. timelineAt is valid because bytes() has just run.
    bytes[stored.timelineAt + 3] = 1;
    EXPECT_TRUE(stored.read(bytes) == nullptr) << "more blocks than any take can have";
}
} // namespace kelmo
