// A line that the mouse draws freehand, for walls in a lab: evenly spaced points, never more than a simulation takes.
#pragma once

#include "world/World.h"

#include <array>

namespace kelmo
{
struct Stroke
{
    std::array<Vec, maxBarriers + 1> points {};
    int count = 0;                         // 0: nothing is being drawn

    void begin(Vec first)
    {
        points[0] = first;
        count = 1;
    }

    void add(Vec next)
    {
        constexpr float closest = 0.21f;
        const Vec step = next - points[(std::size_t) count - 1];
        if (dot(step, step) < closest * closest)
            return;
        if (count == (int) points.size())
            thin();
        points[(std::size_t) count++] = next;
    }

private:
    void thin()                            // keeps every second point, the first and the last among them
    {
        for (std::size_t i = 1; 2 * i < points.size(); ++i)
            points[i] = points[2 * i];
        count = (int) points.size() / 2 + 1;
    }
};
} // namespace kelmo
