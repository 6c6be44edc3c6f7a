// The Wormhole: a body that enters one portal shoots out of the other.
#include "world/World.h"

namespace kelmo
{
namespace
{
constexpr float portalRadius = 0.42f;
constexpr float portalArea = 0.1764f;            // the radius squared
constexpr float closestPortalsSquared = 0.7056f; // nearer than a diameter, a body would never get out
constexpr int portalRest = 72;                   // steps

// Only the two ends of a step count: a body must start outside the circle and finish inside it.
// One that already lies within a portal is not taken until it has left and come back.
bool enters(Vec portal, Vec before, Vec now) noexcept
{
    const auto isInside = [portal](Vec point) { return dot(point - portal, point - portal) <= portalArea; };
    return isInside(now) && !isInside(before);
}

bool portalsWork(const World& world) noexcept
{
    const auto& [a, b] = world.controls.portals;
    // Both portals must fit inside the container with their whole radius; otherwise neither takes
    // a body.
    return dot(a - b, a - b) >= closestPortalsSquared && world.boundary.hasRoom(a, portalRadius)
           && world.boundary.hasRoom(b, portalRadius);
}
} // namespace

void World::processPortals(Body& body, Vec previous, Impacts& impacts) noexcept
{
    if (scene != Scene::wormhole || body.portalCooldown > 0)
        return;
    const auto& [a, b] = controls.portals;
    const bool entersA = enters(a, previous, body.position);
    if ((!entersA && !enters(b, previous, body.position)) || !portalsWork(*this))
        return;
    const Vec exit = entersA ? b : a;
    // The way back turns by the opposite angle, so that a round trip restores the direction.
    const float angle = entersA ? controls.portalAngle : -controls.portalAngle;
    body.velocity = capSpeed(turned(body.velocity, angle) * controls.portalGain);
    // A body of radius 0.27 appears 0.77 from the exit's centre, along its new velocity and
    // outside the circle, unless the wall holds it nearer.
    const float clear = portalRadius + body.radius + 0.08f;
    body.position = boundary.contain(exit + unit(body.velocity) * clear, body.radius);
    body.portalCooldown = portalRest;

    // Measured after gain and speed limit, so the sound follows the speed at the exit.
    const float squared = dot(body.velocity, body.velocity);
    impacts.add({ .position = exit, .energy = 0.32f * mass(body) * squared, .speed = std::sqrt(squared),
                  .note = body.note, .contact = Contact::portal, .step = 12 });
}
} // namespace kelmo
