// Bodies of the Particle Lab become one when they meet gently, and two when they meet hard.
#include "world/World.h"

#include <algorithm>
#include <optional>

namespace kelmo
{
namespace
{
// Decides whether a contact joins two bodies or breaks one, and carries it out in the body array.
// fuseBodies asks canFuse, writes the merged body into slot i, reports it and then removes slot j.
// splitBody looks for free room first, then turns the original into one half and appends the
// other. Both leave a mergeCooldown behind, and isFree refuses either change until it has run out.
constexpr float gentlest = 0.12f;             // closing speeds, m/s
constexpr float hardest = 2.4f;
constexpr float largestMerged = 0.84f;
constexpr int mergeRest = 120;                // steps
constexpr int splitRest = 90;
constexpr float splitGap = 0.013f;

bool isFree(const Body& body) noexcept
{
    return body.mergeCooldown <= 0 && body.tether <= 0.0f && !body.onCurve;
}

bool canFuse(const World& world, const Body& a, const Body& b, float closing) noexcept
{
    const Vec relative = a.velocity - b.velocity;
    // Closing speed alone would let a fast glancing contact through: closing at 1 while sliding at
    // 3 makes 10, over the 5.76 allowed. Radii add by area, so two of 0.6 make 0.849 and are
    // refused.
    return world.controls.fuse && closing >= gentlest && closing <= hardest && isFree(a) && isFree(b)
           && dot(relative, relative) <= hardest * hardest
           && std::sqrt(a.radius * a.radius + b.radius * b.radius) <= largestMerged;
}

// Mass, momentum, spin and charge are those of both together.
Body merged(const World& world, const Body& a, const Body& b) noexcept
{
    const float massA = world.mass(a), massB = world.mass(b), total = massA + massB;
    const float radius = std::sqrt(a.radius * a.radius + b.radius * b.radius);
    // Whatever is not set below, such as the note, comes from a.
    Body body = a;
    // The contained radius is the new, larger one, as the centre of mass may lie too close to a
    // wall for it.
    body.position = world.boundary.contain((a.position * massA + b.position * massB) * (1.0f / total), radius);
    body.velocity = (a.velocity * massA + b.velocity * massB) * (1.0f / total);
    // Of one material, the mass follows from the new radius.
    if (a.mass > 0.0f || b.mass > 0.0f || world.bodyMaterial(a) != world.bodyMaterial(b))
        body.mass = total;
    body.restitution = (world.restitution(a) * massA + world.restitution(b) * massB) / total;
    body.material = massB > massA ? b.material : a.material;
    body.radius = radius;
    // Spin is weighted by mass times squared radius; the shape factor of the moment of inertia is
    // the same throughout and cancels.
    body.spin = (massA * a.radius * a.radius * a.spin + massB * b.radius * b.radius * b.spin)
                / (total * radius * radius);
    body.charge = a.charge + b.charge;
    body.mergeCooldown = mergeRest;
    body.dormant = false;
    return body;
}

bool hasRoomFor(const World& world, int parent, Vec centre, float radius) noexcept
{
    if (!world.boundary.hasRoom(centre, radius))
        return false;
    for (int i = 0; i < world.count; ++i)
    {
        const Vec apart = world.bodies[i].position - centre;
        const float reach = world.bodies[i].radius + radius;
        // The parent is skipped because the halves take its place. Exact touching still counts as
        // room.
        if (i != parent && reach * reach > dot(apart, apart))
            return false;
    }
    return true;
}

// The halves lie side by side along the contact; where that is too narrow, across it.
std::optional<Vec> axisWithRoom(const World& world, int parent, Vec direction, float radius) noexcept
{
    for (const Vec axis : { direction, quarterTurn(direction) })
    {
        const Vec centre = world.bodies[parent].position, offset = axis * (radius + splitGap);
        if (hasRoomFor(world, parent, centre - offset, radius) && hasRoomFor(world, parent, centre + offset, radius))
            return axis;
    }
    return {};
}

void makeHalf(Body& half, const Body& whole) noexcept
{
    half.charge = 0.5f * whole.charge;
    // With half the mass and half the squared radius each, both halves together have half the
    // inertia, so doubling the spin keeps the angular momentum until the clamp cuts in.
    half.spin = std::clamp(2.0f * whole.spin, -topSpin, topSpin);
    // A mass of 0 stays 0, so the halves go on without a mass of their own.
    half.mass = 0.5f * whole.mass;
    half.mergeCooldown = splitRest;
}
} // namespace

bool World::fuseBodies(int i, int j, float closing, Impacts& impacts) noexcept
{
    if (!canFuse(*this, bodies[i], bodies[j], closing))
        return false;
    // Taken before slot i is overwritten.
    const float total = mass(bodies[i]) + mass(bodies[j]);
    bodies[i] = merged(*this, bodies[i], bodies[j]);
    impacts.add({ .position = bodies[i].position, .energy = 0.55f * total * closing * closing, .speed = closing,
                  .impulse = closing * total, .note = bodies[i].note, .contact = Contact::fusion, .step = -1 });
    // Last, because it shifts the slots above j, and i too if it is the higher one. After a true
    // result the caller's indices may be out of date.
    removeBody(j);
    return true;
}

void World::splitBody(int index, Vec direction, const Impact& contactEvent, Impacts& impacts) noexcept
{
    // A copy, since the first half overwrites the slot while the second still needs the old
    // values.
    const Body whole = bodies[index];
    const float radius = whole.radius * halfArea;
    if (count >= std::min(controls.splitLimit, maxBodies) || radius < smallestHalf || !isFree(whole))
        return;
    const auto axis = axisWithRoom(*this, index, direction, radius);
    if (!axis)
        return;
    const Vec offset = *axis * (radius + splitGap);
    // Opposite kicks push the halves apart: an impact at 5 gives each 0.95, and from 10 up it
    // stays at 1.9.
    const Vec kick = *axis * std::min(contactEvent.speed * 0.19f, 1.9f);

    Body& first = bodies[index];
    first.radius = radius;
    first.position = whole.position - offset;
    first.velocity = capSpeed(whole.velocity - kick);
    makeHalf(first, whole);

    Body& second = appendBody(whole.position + offset, whole.velocity + kick, whole.note, radius);
    // appendBody receives only position, velocity, note and radius, so the other traits are handed
    // on here.
    second.material = whole.material;
    second.role = whole.role;
    second.layer = whole.layer;
    second.rotation = whole.rotation;
    second.restitution = whole.restitution;
    makeHalf(second, whole);

    Impact fission = contactEvent;
    fission.position = whole.position;
    fission.energy = 0.6f * contactEvent.energy;
    fission.contact = Contact::split;
    impacts.add(fission);
}
} // namespace kelmo
