// How a take grows, block by block.
#include "performance/Take.h"

#include "sound/Keys.h"

#include <algorithm>
#include <memory>

namespace kelmo
{
// The temporary lives until the other constructor has copied it into `start`.
Take::Take() : Take(*std::make_unique<Running>()) {}

// Takes the full capacity at once. Since add() refuses a block that would exceed these limits, its
// insertions never allocate.
Take::Take(const Running& begin) : start(begin), values(cached::count)
{
    blocks.reserve(mostBlocks);
    changes.reserve(mostChanges);
    actions.reserve(mostActions);
    automation.reserve(mostAutomation);
    keys.reserve(mostKeys);
}

// The capacity stays. `values` stays too, but does no harm: with no blocks, add() counts every
// parameter as new.
void Take::clear() noexcept
{
    samples = 0;
    blocks.clear();
    changes.clear();
    actions.clear();
    automation.clear();
    keys.clear();
}

bool Take::add(const BlockInputs& block) noexcept
{
    // The first block has all parameters. What is not a number differs from itself, and is kept each time.
    const auto isNew = [&](std::size_t place) { return blocks.empty() || !(values[place] == block.values[place]); };
    const auto isKey = [&](const juce::MidiMessageMetadata& message)
    {
        return message.samplePosition >= 0 && message.samplePosition < block.frame.length && message.numBytes >= 3
               && (pressesKey(message.data) || releasesKeys(message.data));
    };
    // Everything is counted before anything is written, so a refused block leaves the lists as
    // they were.
    std::size_t changeCount = 0;
    for (std::size_t place = 0; place < values.size(); ++place)
        changeCount += isNew(place) ? 1 : 0;
    const auto keyCount = (std::size_t) std::count_if(block.midi.begin(), block.midi.end(), isKey);

    // `sampleRate` must be set by now, for at 0 any block with samples is refused. At 48000 Hz a
    // take may reach exactly 14400000 samples.
    if (blocks.size() == mostBlocks || changes.size() + changeCount > mostChanges
        || actions.size() + block.actions.size() > mostActions || keys.size() + keyCount > mostKeys
        || automation.size() + block.automation.size() > mostAutomation
        || (double) (samples + block.frame.length) > longest * sampleRate)
        return false;

    // Must come before the copy into `values` and before the new entry in `blocks`, as isNew()
    // reads both.
    for (std::size_t place = 0; place < values.size(); ++place)
        if (isNew(place))
            changes.push_back({ (std::uint16_t) place, block.values[place] });
    std::copy(block.values.begin(), block.values.end(), values.begin());
    actions.insert(actions.end(), block.actions.begin(), block.actions.end());
    automation.insert(automation.end(), block.automation.begin(), block.automation.end());
    for (const auto message : block.midi)
        if (isKey(message))
            keys.push_back({ message.samplePosition, { message.data[0], (std::uint8_t) (message.data[1] & 0x7f),
                                                       (std::uint8_t) (message.data[2] & 0x7f) } });

    // Pushed last, so that the sizes are the ends of this block: after 100 changes and 3 more it
    // stores 103, and endsBefore() gives 100 as its beginning.
    blocks.push_back({ block.frame, { (std::uint32_t) changes.size(), (std::uint32_t) actions.size(),
                                      (std::uint32_t) automation.size(), (std::uint32_t) keys.size() } });
    samples += block.frame.length;
    return true;
}
} // namespace kelmo
