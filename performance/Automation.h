// A host's automation curves move the sound on the very sample they were drawn for, not once a block.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

namespace kelmo
{
constexpr std::size_t longestAutomation = 16384;   // points that a host may send in one block

struct AutomationPoint
{
    std::int32_t  offset = 0;      // sample within the host's block
    std::uint16_t index  = 0;      // of the parameter, in the order of registration
    float         value  = 0.0f;   // 0 to 1
    bool          ramp   = false;  // reached by a line from the point before; otherwise it holds from `offset` on
};

// Where one block's stream of points stands. Arrays have one entry per parameter where nothing else is said.
struct AutomationCursor
{
    explicit AutomationCursor(std::size_t parameterCount)
        : next(parameterCount), segmentStart(parameterCount), link(longestAutomation), current(parameterCount),
          active(parameterCount), snaps(parameterCount)
    {
    }

    // The parameter's value at a position, 0 to 1. Brings `end` forward to where that value no longer holds.
    float advance(std::size_t parameter, int position, int& end) noexcept;

    const AutomationPoint*     points = nullptr;   // the block's first point; another owns them
    std::vector<std::int32_t>  next;               // the parameter's next point not yet reached, or -1
    std::vector<std::int32_t>  segmentStart;       // offset of the last reached point, -1 before the first
    std::vector<std::int32_t>  link;               // one per point: the same parameter's following point, or -1
    std::vector<float>         current;            // 0 to 1, the value at segmentStart
    std::vector<std::uint16_t> active;             // parameters that have not reached their last point
    std::vector<std::uint8_t>  snaps;              // 1: the parameter takes whole steps only, so a ramp is a staircase
    std::size_t                activeCount = 0;
};
} // namespace kelmo
