// The walls of the Particle Lab: their shapes, what fits inside, and where the wind blows.
#include "world/World.h"

#include <algorithm>
#include <numbers>

namespace kelmo
{
namespace
{
constexpr float pi = std::numbers::pi_v<float>;
constexpr float slack = 0.0005f;   // a body placed exactly against a wall still counts as inside

struct Outline
{
    int count;
    Vec corners[6];
};
// makeBoundary uses the value of the Shape as the row, so the order here must match chamber,
// triangle, hexagon. New corners must go clockwise and form a convex figure, or the tests against
// the edges fail.
constexpr Outline outlines[] = {
    { 4, { { -4.75f, -2.85f }, { 4.75f, -2.85f }, { 4.75f, 2.85f }, { -4.75f, 2.85f } } },
    { 3, { { 0.0f, -2.94f }, { 4.49f, 2.85f }, { -4.49f, 2.85f } } },
    { 6, { { -2.35f, -2.84f }, { 2.35f, -2.84f }, { 4.72f, 0.0f }, { 2.35f, 2.84f }, { -2.35f, 2.84f },
           { -4.72f, 0.0f } } }
};

struct RegularOutline
{
    int count;
    float width, height;   // half axes
    float firstAngle;
};
// Rows count from Shape::square. An angle of -0.75 pi puts the square's first corner at about {
// -2.86, -2.86 }, so its sides lie level; -0.5 pi starts the others at the top. The ellipse is a
// polygon of 48 sides.
constexpr RegularOutline regularOutlines[] = {
    { 4, 4.05f, 4.05f, -0.75f * pi }, { 5, 3.0f, 3.0f, -0.5f * pi }, { 48, 4.65f, 2.8f, -0.5f * pi }
};

// Every outline runs clockwise on the screen, so a quarter turn of an edge points inwards.
Boundary finish(Boundary boundary) noexcept
{
    // Normal k belongs to the edge from corner k to the next, and the modulo closes the figure.
    // Unit length lets a dot product with it serve as a distance.
    for (int k = 0; k < boundary.count; ++k)
        boundary.normals[k] = unit(quarterTurn(boundary.vertices[(k + 1) % boundary.count] - boundary.vertices[k]));
    return boundary;
}

Boundary polygon(const Outline& outline) noexcept
{
    Boundary boundary;
    boundary.count = outline.count;
    std::copy_n(outline.corners, outline.count, boundary.vertices.begin());
    return finish(boundary);
}

Boundary polygon(const RegularOutline& outline) noexcept
{
    Boundary boundary;
    boundary.count = outline.count;
    for (int k = 0; k < outline.count; ++k)
    {
        const float angle = 2.0f * pi * (float) k / (float) outline.count + outline.firstAngle;
        boundary.vertices[k] = { outline.width * std::cos(angle), outline.height * std::sin(angle) };
    }
    return finish(boundary);
}

Boundary circle(float radius) noexcept
{
    Boundary boundary;
    boundary.radius = radius;
    return boundary;
}

// Distances are signed, positive inside. Being far enough from every edge's line means being
// inside only because the outlines are convex.
bool clearOfEdges(const Boundary& boundary, Vec centre, float distance) noexcept
{
    for (int k = 0; k < boundary.count; ++k)
        if (dot(centre - boundary.vertices[k], boundary.normals[k]) < distance)
            return false;
    return true;
}

// Corner k of the polygon in which a body's centre may move.
Vec insetCorner(const Boundary& boundary, int k, float distance) noexcept
{
    const Vec before = boundary.normals[(k + boundary.count - 1) % boundary.count];
    const Vec after = boundary.normals[k];
    // Moves the corner so that it is the given distance from both of its edges. At the chamber's
    // first corner the normals are { 1, 0 } and { 0, 1 }, so a distance of 0.5 leads from { -4.75,
    // -2.85 } to { -4.25, -2.35 }.
    return boundary.vertices[k] + (before + after) * (distance / (1.0f + dot(before, after)));
}

// The ends must differ, as the share divides by the squared length. Clamping it keeps the result
// between them.
Vec nearestOnSegment(Vec point, Vec a, Vec b) noexcept
{
    const Vec along = b - a;
    const float share = dot(point - a, along) / dot(along, along);
    return a + along * std::clamp(share, 0.0f, 1.0f);
}

// Finds a point on the rim of the inset polygon, even for a centre within it. That is why contain
// first asks whether the body needs moving at all.
Vec nearestInset(const Boundary& boundary, Vec centre, float distance) noexcept
{
    Vec nearest = centre;
    float shortest = INFINITY;
    Vec corner = insetCorner(boundary, 0, distance);
    for (int k = 0; k < boundary.count; ++k)
    {
        const Vec next = insetCorner(boundary, (k + 1) % boundary.count, distance);
        const Vec candidate = nearestOnSegment(centre, corner, next);
        const Vec away = centre - candidate;
        if (dot(away, away) < shortest)
        {
            shortest = dot(away, away);
            nearest = candidate;
        }
        corner = next;
    }
    return nearest;
}
} // namespace

Boundary makeBoundary(Shape shape) noexcept
{
    switch (shape)
    {
        case Shape::chamber:
        case Shape::triangle:
        case Shape::hexagon:     return polygon(outlines[(int) shape]);
        case Shape::circle:
        case Shape::contracting: return circle(2.9f);
        // Starts small; wallStep counts from this radius and the 2.9 above.
        case Shape::expanding:   return circle(1.24f);
        case Shape::square:
        case Shape::pentagon:
        case Shape::ellipse:     return polygon(regularOutlines[(int) shape - (int) Shape::square]);
    }
    return {};
}

// Rows lie 1.02 apart, and every other one is shifted by 0.9, half the gap between pegs, so a peg
// stands below each gap. Static storage keeps the returned reference valid.
const std::array<Vec, 18>& plinkoPegs() noexcept
{
    static constexpr std::array<Vec, 18> pegs { {
        { -2.7f, -0.91f }, { -0.9f, -0.91f }, { 0.9f, -0.91f }, { 2.7f, -0.91f },
        { -3.6f, 0.11f }, { -1.8f, 0.11f }, { 0.0f, 0.11f }, { 1.8f, 0.11f }, { 3.6f, 0.11f },
        { -2.7f, 1.13f }, { -0.9f, 1.13f }, { 0.9f, 1.13f }, { 2.7f, 1.13f },
        { -3.6f, 2.15f }, { -1.8f, 2.15f }, { 0.0f, 2.15f }, { 1.8f, 2.15f }, { 3.6f, 2.15f } } };
    return pegs;
}

Vec Boundary::contain(Vec centre, float bodyRadius) const noexcept
{
    // The slack leaves a touching body where it is, instead of shifting it for a rounding error.
    if (!isRound())
        return clearOfEdges(*this, centre, bodyRadius - slack) ? centre : nearestInset(*this, centre, bodyRadius);

    // The body must not be larger than the circle, because the squares hide a negative room. With
    // radius 2.9 and a body of 0.4, a centre at { 3, 0 } moves to { 2.5, 0 }.
    const float room = radius - bodyRadius;
    const float squared = dot(centre, centre);
    return squared <= room * room ? centre : unit(centre) * room;
}

bool Boundary::hasRoom(Vec centre, float bodyRadius) const noexcept
{
    // Slack on both kinds of wall lets a place that contain has returned pass this test despite
    // rounding.
    const float room = radius - bodyRadius + slack;
    return isRound() ? room * room >= dot(centre, centre) : clearOfEdges(*this, centre, bodyRadius - slack);
}

Vec Boundary::rayEnd(Vec origin, Vec unitDirection) const noexcept
{
    if (isRound())
    {
        const float along = dot(origin, unitDirection);
        const float squared = along * along + radius * radius - dot(origin, origin);
        // The larger root of the circle's equation, which needs a direction of unit length. From {
        // 1, 0 } towards { 1, 0 } with radius 2.9 it gives 2.9 - 1 = 1.9. The clamps keep the root
        // real and the ray from running backwards.
        return origin + unitDirection * std::max(0.0f, std::sqrt(std::max(0.0f, squared)) - along);
    }
    float distance = 20.0f;
    for (int k = 0; k < count; ++k)
    {
        const float approach = -dot(normals[k], unitDirection);
        // Only sides the ray runs towards can end it, and the nearest one does.
        if (approach > 0.0001f)
            distance = std::min(distance, dot(origin - vertices[k], normals[k]) / approach);
    }
    return origin + unitDirection * std::max(distance, 0.0f);
}

bool WindZone::contains(Vec point) const noexcept
{
    return std::abs(point.x - centre.x) < halfWidth && std::abs(point.y - centre.y) < halfHeight;
}

Vec WindZone::acceleration() const noexcept
{
    // Degrees: 0 blows towards positive x, 90 towards positive y, which is down on the screen.
    const float angle = direction * (pi / 180.0f);
    return Vec { std::cos(angle), std::sin(angle) } * strength;
}
} // namespace kelmo
