// Moves a row of numbers by a step when one knows how fast they change: Runge-Kutta of the fourth order.
#pragma once

#include <array>
#include <cstddef>

namespace kelmo
{
// rateOf(numbers) gives the change of each in a second.
template <std::size_t count, typename RateOf>
std::array<double, count> rungeKutta(const std::array<double, count>& from, double seconds, RateOf rateOf)
{
    using Numbers = std::array<double, count>;
    const auto moved = [&from](const Numbers& rate, double time)
    {
        Numbers to = from;
        for (std::size_t i = 0; i < count; ++i)
            to[i] += time * rate[i];
        return to;
    };
    const Numbers a = rateOf(from);
    const Numbers b = rateOf(moved(a, 0.5 * seconds));
    const Numbers c = rateOf(moved(b, 0.5 * seconds));
    const Numbers d = rateOf(moved(c, seconds));
    Numbers sum;
    for (std::size_t i = 0; i < count; ++i)
        sum[i] = a[i] + 2.0 * b[i] + 2.0 * c[i] + d[i];
    return moved(sum, seconds / 6.0);
}
} // namespace kelmo
