// A point or a direction in the plane of a simulation.
#pragma once

#include <cmath>

namespace kelmo
{
struct Vec
{
    float x = 0.0f;
    float y = 0.0f;

    bool operator==(const Vec&) const = default;
};

constexpr Vec operator+(Vec a, Vec b) noexcept { return { a.x + b.x, a.y + b.y }; }
constexpr Vec operator-(Vec a, Vec b) noexcept { return { a.x - b.x, a.y - b.y }; }
constexpr Vec operator-(Vec a) noexcept { return { -a.x, -a.y }; }
constexpr Vec operator*(Vec a, float scale) noexcept { return { a.x * scale, a.y * scale }; }
constexpr float dot(Vec a, Vec b) noexcept { return a.x * b.x + a.y * b.y; }
constexpr float cross(Vec a, Vec b) noexcept { return a.x * b.y - a.y * b.x; }
constexpr Vec quarterTurn(Vec a) noexcept { return { -a.y, a.x }; }   // from x towards y: clockwise on the screen
inline float length(Vec a) noexcept { return std::sqrt(dot(a, a)); }

// The unit vector; (1, 0) where there is no direction, so that coincident centres still separate.
inline Vec unit(Vec a) noexcept
{
    const float squared = dot(a, a);
    return squared > 1.0e-10f ? a * (1.0f / std::sqrt(squared)) : Vec { 1.0f, 0.0f };
}

inline Vec turned(Vec a, float radians) noexcept
{
    const float c = std::cos(radians), s = std::sin(radians);
    return { a.x * c - a.y * s, a.x * s + a.y * c };
}
} // namespace kelmo
