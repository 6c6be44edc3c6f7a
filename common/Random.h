// Chance that repeats: from the same start come the same numbers, so that a take plays as it was recorded.
#pragma once

#include <cstdint>

namespace kelmo
{
struct Random
{
    std::uint32_t state;                   // never 0: it would stay there

    std::uint32_t next() noexcept
    {
        state ^= state << 13;
        state ^= state >> 17;
        return state ^= state << 5;
    }
    double share() noexcept { return (next() + 0.5) * 0x1p-32; }       // above 0 and below 1
};
} // namespace kelmo
