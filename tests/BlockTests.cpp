// A block takes in the song's position and the editor's commands, and leaves a picture behind, without ever waiting.
#include "tests/support/Host.h"

#include <gtest/gtest.h>

#include <cmath>

namespace kelmo
{
namespace
{
// Stands in for the host's transport. It reports every field even while it is stopped, so that the
// tests see whether the block ignores them. Positions count in quarter notes.
struct Song : juce::AudioPlayHead
{
    bool playing = true;
    double tempo = 120.0;    // quarter notes a minute
    TimeSignature meter;
    double beat = 7.5;
    double lastBar = 6.0;

    juce::Optional<PositionInfo> getPosition() const override
    {
        PositionInfo position;
        position.setIsPlaying(playing);
        position.setBpm(tempo);
        position.setPpqPosition(beat);
        position.setPpqPositionOfLastBarStart(lastBar);
        position.setTimeSignature(meter);
        return position;
    }
};

// A bar of 6/8 has 6 * 4 / 8 = 3 quarter notes, and the bar's start at 6 makes it bar 2. A bar of
// 1/32 would have 0.125 but is held at 0.25, which gives bar 24. A tempo of 410 stops the clock's
// advance and leaves its position, while a song that stands still falls back to zeros and a bar of
// four.
TEST(Block, knowsWhereTheSongIs)
{
    constexpr struct
    {
        bool playing;
        double tempo;
        int beats, unit;    // the meter
        double position, perMinute, perBar, bar;
    } cases[] = {
        { true, 120.0, 6, 8, 7.5, 120.0, 3.0, 2.0 },
        { true, 410.0, 4, 4, 7.5, 0.0, 4.0, 1.5 },      // no tempo that events could wait for
        { true, 20.0, 1, 32, 7.5, 20.0, 0.25, 24.0 },
        { false, 120.0, 6, 8, 0.0, 0.0, 4.0, 0.0 },
    };
    Host host;
    for (const auto& c : cases)
    {
        Song song;
        song.playing = c.playing;
        song.tempo = c.tempo;
        song.meter = { c.beats, c.unit };
        host.processor->setPlayHead(&song);
        const HostClock clock = host.inside.clock();
        EXPECT_EQ(clock.ppqPosition, c.position) << c.tempo;
        EXPECT_DOUBLE_EQ(clock.quarterNotesPerSample * 48000.0 * 60.0, c.perMinute) << c.tempo;
        EXPECT_EQ(clock.quarterNotesPerBar, c.perBar) << c.tempo;
        EXPECT_EQ(clock.barPosition, c.bar) << c.tempo;
        // The song lives for one round of the loop only, so the processor must let go of it before
        // it is gone.
        host.processor->setPlayHead(nullptr);
    }

    Song lost;
    lost.beat = std::nan("");
    lost.lastBar = HUGE_VAL;
    host.processor->setPlayHead(&lost);
    const HostClock clock = host.inside.clock();
    // One sum checks four fields, because a NAN or an infinity in any of them would carry into it.
    EXPECT_EQ(clock.ppqPosition + clock.quarterNotesPerSample + clock.lastBarStartPpq + clock.barPosition, 0.0);
    host.processor->setPlayHead(nullptr);
}

TEST(Block, takesCommandsFromAQueueThatADragCannotFill)
{
    Host host;
    host.prepare();
    // Posts until the queue refuses and returns how many went in, so it leaves no room for that
    // kind of command.
    const auto queued = [&host](ActionKind kind, bool isStep = false)
    {
        int count = 0;
        while (host.processor->post({ .kind = kind, .isStep = isStep }))
            ++count;
        return count;
    };
    std::array<Vec, maxBarriers + 2> line;
    // The points zigzag between y -1 and 1, so that every piece of the line has a length.
    for (std::size_t i = 0; i < line.size(); ++i)
        line[i] = { 0.08f * (float) i - 3.9f, i % 2 == 0 ? -1.0f : 1.0f };

    // Steps of a drag stop at 496, and other commands still find 15 places behind them. A line of
    // 17 points needs 16, so it is refused whole and uses up none of the 15.
    EXPECT_EQ(queued(ActionKind::moveBody, true), 496);
    EXPECT_FALSE(host.processor->postStroke(line.data(), 17, false)) << "a line comes whole or not at all";
    EXPECT_EQ(queued(ActionKind::throwBody), 15);
    host.render(1);

    // The block before has emptied the queue, so these refusals are about the number of points:
    // one point makes no piece, and maxBarriers + 2 would make one barrier too many.
    EXPECT_FALSE(host.processor->postStroke(line.data(), 1, false));
    EXPECT_FALSE(host.processor->postStroke(line.data(), maxBarriers + 2, false));
    EXPECT_TRUE(host.processor->postStroke(line.data(), maxBarriers + 1, false));
    host.render(1);
    EXPECT_EQ(host.inside.world().barrierCount, maxBarriers);
}

// The version remembers which picture was read last, so a second read without a block between them
// brings nothing.
TEST(Block, showsANewPictureOnceAndNeverWaitsForTheEditor)
{
    Host host;
    host.prepare();
    const auto picture = std::make_unique<Snapshot>();
    std::uint64_t version = 0;
    const auto isNew = [&] { return host.processor->read(*picture, &version); };

    EXPECT_FALSE(host.processor->read(*picture, nullptr)) << "nothing has played yet";
    host.render(1);
    EXPECT_TRUE(isNew());
    EXPECT_FALSE(isNew());

    host.set("gravity", 1.5f);
    host.set("run", 0.0f);
    {
        // Holds the lock as a reading editor would. A juce::SpinLock cannot be entered twice, not
        // even by the same thread, so a block that waited for it would hang here. It gives up its
        // picture instead, and the next block delivers the new gravity.
        const juce::SpinLock::ScopedLockType editorReads(host.inside.snapshotLock());
        host.render(1);
    }
    EXPECT_FALSE(isNew());
    host.render(1);
    EXPECT_TRUE(isNew());
    EXPECT_EQ(picture->gravity, 1.5f);
}

// An overall pace of 0 leaves the choice to the lab's own, here 0.5; anything above it takes its
// place. Full manual slowing leaves a quarter: 3 becomes 0.75.
TEST(Block, runsAtThePaceThatThePlayerSets)
{
    constexpr struct { float overall, own, slow, pace; } cases[] = {
        { 0.0f, 0.5f, 0.0f, 0.5f },
        { 0.15f, 0.5f, 0.0f, 0.15f },    // the lowest step
        { 3.0f, 0.5f, 0.0f, 3.0f },
        { 3.0f, 0.5f, 1.0f, 0.75f } };
    Host host;
    for (const auto& c : cases)
    {
        host.set("globalTime", c.overall);
        host.set("time", c.own);
        host.set("manualSlow", c.slow);
        EXPECT_FLOAT_EQ(host.processor->liveSoundSettings().speed, c.pace) << c.overall;
    }
}
} // namespace
} // namespace kelmo
