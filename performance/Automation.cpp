// Where a curve stands at a sample.
#include "performance/Automation.h"

#include <algorithm>

namespace kelmo
{
float AutomationCursor::advance(std::size_t parameter, int position, int& end) noexcept
{
    std::int32_t& upcoming = next[parameter];
    // Of several points at one offset the last wins. `next` only moves forward, so positions must
    // not go back within a block.
    for (; upcoming >= 0 && points[upcoming].offset <= position; upcoming = link[(std::size_t) upcoming])
    {
        current[parameter] = points[upcoming].value;
        segmentStart[parameter] = points[upcoming].offset;
    }
    if (upcoming < 0)
        return current[parameter];

    const AutomationPoint& target = points[upcoming];
    if (!target.ramp)
    {
        end = std::min(end, target.offset);
        return current[parameter];
    }
    // A ramp changes with each sample: from 0.2 at offset 10 to 0.6 at 20, position 15 gives 0.4.
    end = std::min(end, position + 1);
    const int start = segmentStart[parameter];
    return current[parameter]
           + (float) (position - start) * (target.value - current[parameter]) / (float) (target.offset - start);
}
} // namespace kelmo
