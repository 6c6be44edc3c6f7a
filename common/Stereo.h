// One sample for the left and the right loudspeaker.
#pragma once

#include <algorithm>
#include <cmath>

namespace kelmo
{
struct Stereo
{
    float left = 0.0f;
    float right = 0.0f;

    constexpr Stereo& operator+=(Stereo other) noexcept { return *this = { left + other.left, right + other.right }; }
};

constexpr Stereo operator+(Stereo a, Stereo b) noexcept { return { a.left + b.left, a.right + b.right }; }
constexpr Stereo operator-(Stereo a, Stereo b) noexcept { return { a.left - b.left, a.right - b.right }; }
constexpr Stereo operator*(Stereo a, float gain) noexcept { return { a.left * gain, a.right * gain }; }

inline bool isFinite(Stereo sample) noexcept { return std::isfinite(sample.left + sample.right); }
inline float peakOf(float sample) noexcept { return std::abs(sample); }
inline float peakOf(Stereo sample) noexcept { return std::max(std::abs(sample.left), std::abs(sample.right)); }

// How loud each side plays what stands between -1, left, and 1, right: everywhere with the same power.
inline Stereo sidesAt(float place) noexcept
{
    return { std::sqrt((1.0f - place) / 2.0f), std::sqrt((1.0f + place) / 2.0f) };
}
} // namespace kelmo
