// The Escape Arena: three rings turn about the centre. A body that meets an opening slips through, and each ring sounds
// in a register of its own; elsewhere the body bounces off.
#include "world/World.h"

#include "common/Turn.h"

#include <algorithm>
#include <numbers>

namespace kelmo
{
namespace
{
constexpr float pi = std::numbers::pi_v<float>;
constexpr std::array ringStarts { 0.26, 1.48, -1.2 };   // direction of each opening at the start, radians

float angleOf(Vec point) noexcept
{
    return std::atan2(point.y, point.x);
}

void crossRing(const World& world, const Body& body, int ring, Impacts& impacts) noexcept
{
    const float squared = dot(body.velocity, body.velocity);
    impacts.add({ .position = body.position, .energy = 0.5f * world.mass(body) * squared, .speed = std::sqrt(squared),
                  .note = body.note, .contact = Contact::gate, .step = world.controls.gateRegisters[ring],
                  .material = body.material, .role = body.role, .gate = ring });
}

// `angle` is the body's direction as the ring sees it, `side` -1 inside the ring and +1 outside.
void hitRing(World& world, Body& body, int ring, float distance, float angle, float side, Impacts& impacts) noexcept
{
    const Vec outwards = unit(body.position);
    const float direction = angleOf(body.position);
    body.position = outwards * (distance + side * body.radius);
    Vec normal = outwards * side;
    Vec wallVelocity;
    if (world.controls.polygonRings)
    {
        // A turning circle slides along under the body; a turning hexagon pushes it.
        const float facing = direction - std::remainder(angle, pi / 3.0f);
        normal = Vec { std::cos(facing), std::sin(facing) } * side;
        wallVelocity = quarterTurn(body.position) * (float) ringRates[ring];
    }
    body.velocity = body.velocity - wallVelocity;
    world.hitWall(body, normal, impacts, Contact::wall, -1);
    body.velocity = capSpeed(body.velocity + wallVelocity);
}
} // namespace

std::array<float, 3> World::ringOpenings() const noexcept
{
    const double seconds = (double) steps / stepsPerSecond;
    std::array<float, 3> openings;
    for (int ring = 0; ring < 3; ++ring)
        openings[ring] = (float) std::remainder(ringRates[ring] * seconds + ringStarts[ring], fullTurn);
    return openings;
}

float World::ringBoundary(float ringRadius, float angle, bool hexagonal) noexcept
{
    return hexagonal ? ringRadius * 0.8660254f / std::cos(std::remainder(angle, pi / 3.0f)) : ringRadius;
}

void World::solveRings(Body& body, Vec previous, Impacts& impacts) noexcept
{
    if (scene != Scene::escapeArena)
        return;
    const auto openings = ringOpenings();
    const float distanceBefore = length(previous), directionBefore = angleOf(previous);
    for (int ring = 0; ring < 3; ++ring)
    {
        const float angle = angleOf(body.position) - openings[ring];
        const float wall = ringBoundary(ringRadii[ring], angle, controls.polygonRings);
        const float wallBefore = ringBoundary(ringRadii[ring], directionBefore - openings[ring], controls.polygonRings);
        const float beyond = length(body.position) - wall, beyondBefore = distanceBefore - wallBefore;
        const bool crossed = beyond * beyondBefore < 0.0f;

        if (fitsOpening(body.radius, angle, wall))
        {
            if (crossed)
                crossRing(*this, body, ring, impacts);
        }
        else if (crossed || std::abs(beyond) < body.radius)
            hitRing(*this, body, ring, wall, angle, beyondBefore < 0.0f ? -1.0f : 1.0f, impacts);
    }
}

bool World::fitsOpening(float bodyRadius, float angle, float distance) const noexcept
{
    const float halfWidth = std::asin(std::min(bodyRadius / distance, 0.95f));
    return controls.ringGap > halfWidth + std::abs(std::remainder(angle, 2.0f * pi));
}
} // namespace kelmo
