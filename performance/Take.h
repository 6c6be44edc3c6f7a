// A performance as what went into it: from the same beginning, the same keys, gestures and turns of the controls make
// the same sound again.
#pragma once

#include "common/Action.h"
#include "performance/Automation.h"
#include "performance/Frame.h"
#include "performance/Running.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <array>
#include <span>
#include <vector>

namespace kelmo
{
enum class TakeCommand : std::int32_t { none, record, replay, stop };
enum class TakeState : std::int32_t { none, recording, ready, replaying, full };    // ready and full: there is a take

// What the window shows of it.
struct TakeStatus
{
    TakeState state = TakeState::none;
    double seconds = 0.0;                  // its length; while it replays, how far it has come
    bool fitsSampleRate = true;            // false: it cannot replay

    bool isReplaying() const noexcept { return state == TakeState::replaying; }
    bool canReplay() const noexcept
    {
        return (state == TakeState::ready || state == TakeState::full) && fitsSampleRate;
    }
};

// What one block of the host brings in.
struct BlockInputs
{
    Frame frame;                           // the whole block: where it is cut follows from the automation
    std::span<const float> values;         // of all parameters, at the block's start
    std::span<const Action> actions;
    std::span<const AutomationPoint> automation;
    const juce::MidiBuffer& midi;
};

struct Take
{
    // Where the inputs of a block end in the lists below; those of the block before end where they begin.
    struct Ends
    {
        std::uint32_t changes = 0, actions = 0, automation = 0, keys = 0;
        bool operator==(const Ends&) const = default;
    };
    struct Block
    {
        Frame frame;
        Ends ends;
    };
    struct Change
    {
        std::uint16_t parameter = 0;       // its place in the cache
        float value = 0.0f;                // in its own unit
    };
    struct KeyMessage
    {
        std::int32_t offset = 0;           // sample within the block
        std::array<std::uint8_t, 3> bytes {};
    };
    static constexpr std::size_t mostBlocks = 262144, mostChanges = 262144, mostActions = 32768, mostKeys = 32768,
                                 mostAutomation = 524288;
    static constexpr std::size_t bytesInMidiBuffer = 9;    // of a key message there: its place, length and bytes
    static constexpr double longest = 300.0;               // seconds

    Take();                                // these two take all memory
    explicit Take(const Running& start);

    void clear() noexcept;
    bool add(const BlockInputs&) noexcept; // false, and nothing is added: the take is full
    Ends endsBefore(std::size_t block) const noexcept { return block == 0 ? Ends {} : blocks[block - 1].ends; }
    double seconds() const noexcept { return sampleRate > 0.0 ? (double) samples / sampleRate : 0.0; }

    Running start;
    double sampleRate = 0.0;
    std::int64_t samples = 0;
    std::vector<Block> blocks;
    std::vector<Change> changes;
    std::vector<Action> actions;
    std::vector<AutomationPoint> automation;
    std::vector<KeyMessage> keys;
    std::vector<float> values;             // of all parameters, as the latest block had them that was added or replayed

private:
    PastWorlds family = start.pastWorlds;  // else the next recording would free the memory of a loaded take's worlds
};

// Where a replay stands.
struct Playhead
{
    std::size_t block = 0;
    std::size_t key = 0;                   // the next message
    std::int32_t position = 0;             // samples of the block that have sounded
    std::int32_t frameStart = 0;           // the block is cut at these two
    std::int32_t frameEnd = 0;
    std::int64_t samples = 0;              // since the beginning
};
} // namespace kelmo
