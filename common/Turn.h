// What goes round and round: angles and phases.
#pragma once

#include <cmath>
#include <numbers>

namespace kelmo
{
inline constexpr double fullTurn = 2.0 * std::numbers::pi;      // radians

// What is left of a phase without its whole turns: 0 up to 1. A hair below 0 would be rounded up to 1, which no take
// accepts.
template <typename Number> Number fraction(Number turns) noexcept
{
    const Number share = turns - std::floor(turns);
    return share < 1 ? share : 0;
}
} // namespace kelmo
