// One sample for the left and the right loudspeaker.
#pragma once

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
} // namespace kelmo
