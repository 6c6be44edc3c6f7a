// Keeps what went into a take, block by block.
#include "performance/Take.h"
#include "persistence/TakeArchive.h"
#include "rooms/Electrostatic.h"

#include <algorithm>
#include <cstdint>
#include <utility>
#include <vector>

namespace kelmo
{
namespace
{
// Writes and reads the timeline of a take with the same functions for both directions. The totals
// go first, then the blocks, then four flat lists of changes, actions, keys and automation, which
// the running ends in the blocks cut into pieces. While reading, the blocks must add up to the
// totals before the other lists get room, and the offsets are compared with the block lengths at
// the end. The sample rate must be known beforehand, as it limits the length.
constexpr std::int32_t longestBlock = 1 << 20;    // samples

// The last kind of command that a take of this version can know.
ActionKind lastAction(int version)
{
    // Newest first, since the search stops at the first row that the version reaches: 21 misses 26
    // and 22 and takes the row of 20. The row of 0 ends the search for the oldest takes. A kind
    // added at the end needs a new row on top.
    constexpr struct { int version; ActionKind last; } rows[] = {
        { 26, ActionKind::launchElectrostatic }, { 22, ActionKind::seedIsing }, { 20, ActionKind::launchSpectrometer },
        { 18, ActionKind::launchThreeBody }, { 15, ActionKind::startOscillators }, { 10, ActionKind::startPulse },
        { 8, ActionKind::clearSoundKeys }, { 0, ActionKind::takeWaveSphere },
    };
    static_assert((int) rows[0].last + 1 == (int) ActionKind::count, "takes do not know the latest kind of action");
    return std::ranges::find_if(rows, [&](const auto& row) { return version >= row.version; })->last;
}

// The throws come from the window, which keeps them within what the rooms can play.
bool isPossible(const Action& action)
{
    constexpr auto most = (float) (largestInSimulations * largestInSimulations);
    const float distance = dot(action.p, action.p), speed = dot(action.q, action.q);    // squared, as the limit
    if (std::max(distance, speed) > most)
        return false;
    switch (action.kind)
    {
        case ActionKind::addBarrierOfKind:
            return action.argument >= wallBarrier && action.argument <= rubberBandBarrier;
        case ActionKind::launchThreeBody:
            // Squares again: a distance of up to 4 and a speed of up to 3.5, with a little room
            // for rounding.
            return distance <= 16.0f && speed <= 12.251f;
        case ActionKind::launchSpectrometer:
            // The distance stays below 0.78, and the speed is 1 but for rounding.
            return distance < 0.6084f && speed > 0.99f && speed < 1.01f;
        case ActionKind::seedIsing:
            return (action.argument == 0 || action.argument == 1) && std::min(action.p.x, action.p.y) >= 0.0f
                   && std::max(action.p.x, action.p.y) < 28.0f;
        case ActionKind::launchElectrostatic:
            return electrostatic::contains(action.p) && speed <= 16.001f;
        default:
            return true;
    }
}

void action(Archive& archive, Action& a)
{
    // Travels as unsigned and comes back with the same value: -1 passes as 4294967295.
    auto argument = (std::uint32_t) a.argument;
    archive.within(a.kind, ActionKind::dropBall, lastAction(archive.version));
    archive(argument, a.p, a.q);
    a.argument = (std::int32_t) argument;
    archive.require(isPossible(a));
}

// The number of entries that a block has in a list, while `end` is where the block before it ended.
void count(Archive& archive, std::uint32_t& end, std::uint32_t next, std::uint32_t most)
{
    // While writing, an end of 10 and a next of 14 store 4, and the reader adds 4 to its own 10.
    // While reading, the difference computed here is only a placeholder that the archive replaces.
    std::uint32_t entries = next - end;
    archive.within(entries, 0, most);
    end += entries;
}

void block(Archive& archive, Take::Block& b, const Take::Ends& before)
{
    HostClock& clock = b.frame.clock;
    // Only whether there was a restart is kept, so each kind of restart comes back as byPlayer.
    bool restart = b.frame.restart != Restart::none;
    archive(clock.ppqPosition);    // may lie far into a song
    archive.within(clock.quarterNotesPerSample, 0.0, largestInSimulations);
    archive.within(clock.quarterNotesPerBar, 0.25, largestInSimulations);
    archive(clock.lastBarStartPpq);
    archive.within(b.frame.length, 1, longestBlock);
    archive.within(b.frame.scene, Scene::freeFall, Scene::coupledSprings);
    archive(restart, b.frame.continuation);

    Take::Ends end = before;
    count(archive, end.changes, b.ends.changes, 65535);
    count(archive, end.actions, b.ends.actions, actionCapacity);
    // Unlike changes and actions, these two are stored as ends, not as counts. The lower limit is
    // the previous block's end, so they cannot run backwards.
    end.keys = b.ends.keys;
    end.automation = b.ends.automation;
    archive.within(end.keys, before.keys, Take::mostKeys);
    archive.within(end.automation, before.automation, before.automation + longestAutomation);
    // Older takes lack the bar's number, so it is derived: a bar start at 12 quarter notes with 4
    // to the bar gives 3. The divisor was held to at least 0.25 above.
    if (archive.version >= 5)
        archive(clock.barPosition);
    else
        clock.barPosition = clock.lastBarStartPpq / clock.quarterNotesPerBar;
    // Assigned last, because while writing the old ends are the input of the lines above.
    b.ends = end;
    b.frame.restart = restart ? Restart::byPlayer : Restart::none;
}

void key(Archive& archive, Take::KeyMessage& message)
{
    // A coarse limit, as the block is not known here; isInOrder() later compares the offset with
    // the block's own length.
    archive.within(message.offset, 0, longestBlock);
    auto& [status, first, second] = message.bytes;
    archive(status);
    archive.within(first, 0, 127);
    archive.within(second, 0, 127);
}

void automationPoint(Archive& archive, AutomationPoint& point)
{
    archive.within(point.offset, 0, longestBlock);
    // Still the take's own numbering. isInOrder() uses it as an index into a table of this size.
    archive.within(point.index, 0, cached::count - 1);
    archive.within(point.value, 0.0f, 1.0f);
    archive(point.ramp);
}

// The first entries of a list. Reading makes room for them.
template <typename Entry, typename Code>
void list(Archive& archive, std::vector<Entry>& entries, std::size_t count, Code code)
{
    // Only after a count that passed its check, so a damaged one cannot ask for memory.
    if (archive.isReading() && archive.ok)
        entries.resize(count);
    for (std::size_t i = 0; i < count && archive.ok; ++i)
    {
        Entry entry = entries[i];    // the take that is written may replay meanwhile
        code(archive, entry);
        if (archive.isReading())
            entries[i] = entry;
    }
}

std::int64_t lengthOf(const Take& take, std::size_t blockCount)
{
    // 64 bits, because 2048 blocks of the longest size already exceed a signed 32-bit number.
    std::int64_t samples = 0;
    for (std::size_t i = 0; i < blockCount; ++i)
        samples += take.blocks[i].frame.length;
    return samples;
}

// Everything lies within its block, and the points of a parameter come in their order.
bool isInOrder(const Take& take, std::size_t blockCount)
{
    std::vector<std::int32_t> reached(cached::count);
    for (std::size_t i = 0; i < blockCount; ++i)
    {
        const Take::Ends begin = take.endsBefore(i), end = take.blocks[i].ends;
        const std::int32_t length = take.blocks[i].frame.length;
        for (std::size_t k = begin.keys; k < end.keys; ++k)
            if (take.keys[k].offset >= length)
                return false;
        if (begin.automation == end.automation)
            continue;
        // Offsets count from the start of their block, so each block begins again at 0.
        std::ranges::fill(reached, 0);
        for (std::size_t k = begin.automation; k < end.automation; ++k)
        {
            const AutomationPoint& point = take.automation[k];
            // The exchange stores this offset and returns the one before it for the same
            // parameter. Offsets 0, 64, 64 pass, 64 then 32 fail, and points of different
            // parameters may interleave.
            if (point.offset >= length || point.offset < std::exchange(reached[point.index], point.offset))
                return false;
        }
    }
    return true;
}
} // namespace

void TakeArchive::timeline(Archive& archive, Take& take, std::size_t blockCount)
{
    // Taken once, before anything is written, so blocks that are added meanwhile do not count.
    // While reading, blockCount is 0 here and the stored totals replace these values.
    Take::Ends end = take.endsBefore(blockCount);
    std::int64_t samples = lengthOf(take, blockCount);

    archive.within(blockCount, 1, Take::mostBlocks);
    archive.within(end.changes, 0, Take::mostChanges);
    archive.within(end.actions, 0, Take::mostActions);
    archive.within(end.keys, 0, Take::mostKeys);
    archive.within(end.automation, 0, Take::mostAutomation);
    archive.within(samples, 1, (std::int64_t) (Take::longest * take.sampleRate));

    Take::Ends reached;
    list(archive, take.blocks, blockCount, [&](Archive& a, Take::Block& b)
    {
        block(a, b, reached);
        reached = b.ends;
    });
    // archive.ok is tested first: after a failure there may be fewer blocks than blockCount, and
    // lengthOf() would run past them. Equal ends also mean that the lists below cover every index
    // that a block refers to.
    archive.require(archive.ok && reached == end && lengthOf(take, blockCount) == samples);
    list(archive, take.changes, end.changes, [](Archive& a, Take::Change& change)
    {
        a.within(change.parameter, 0, cached::count - 1);
        a(change.value);
    });
    list(archive, take.actions, end.actions, action);
    list(archive, take.keys, end.keys, key);
    list(archive, take.automation, end.automation, automationPoint);
    archive.require(archive.ok && isInOrder(take, blockCount));
    if (archive.isReading())
        take.samples = samples;
}
} // namespace kelmo
