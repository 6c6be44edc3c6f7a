// The player's hand in the Particle Lab: balls are dropped, dragged, thrown, changed and erased.
#include "world/World.h"

#include <algorithm>

namespace kelmo
{
namespace
{
// Turns the player's gestures into changes to the first `count` entries of `bodies`. A drag runs
// from grab through move to release, tied together by heldId, which keeps an id and not an index
// because removals shift the array; 0 is an empty hand. New spheres must pass the spawn limit, and
// edits are clamped before they are stored. A bob of the double pendulum is steered by its angle
// instead of its position.
constexpr float fastestThrow = 16.0f;
constexpr float heaviestBody = 12.0f;
constexpr float dropHeight = -2.18f;
constexpr std::array dropColumns { -0.55f, 1.15f, -1.67f, 0.36f, 1.9f, -1.1f };
} // namespace

bool World::addSphere(Vec centre, Vec velocity, int note, float radius) noexcept
{
    // At the limit the && stops before spawn, so nothing is created and the caller gets false.
    return count < controls.spawnLimit && spawn(centre, velocity, note, radius);
}

void World::drop() noexcept
{
    const auto end = bodies.begin() + count;
    const auto parked = std::find_if(bodies.begin(), end, [](const Body& body) { return body.parked; });
    if (parked != end)
    {
        parked->parked = false;
        return;
    }
    // Unsigned, because a stored count may be negative, and may wrap.
    const auto dropped = (std::uint32_t) drops;
    // The counter advances only after a successful spawn, so a refused drop tries the same column
    // again. A stored -1 reads as 4294967295, takes column 3 (0.36) and wraps to 0.
    if (addSphere({ dropColumns[dropped % dropColumns.size()], dropHeight }, {}, -1, 0.31f))
        drops = (std::int32_t) (dropped + 1u);
}

void World::removeBody(int index) noexcept
{
    // Later bodies move down one place in the same order, so indices held from here up now mean
    // other bodies. The index itself is not checked.
    std::copy(bodies.begin() + index + 1, bodies.begin() + count, bodies.begin() + index);
    --count;
    clearPairs();
}

void World::eraseSphere(std::uint32_t id) noexcept
{
    const int index = indexOf((std::int32_t) id);
    if (index < 0)
        return;
    if (bodies[index].id == heldId)
        heldId = 0;
    removeBody(index);
}

bool World::editBody(int index, const BodyEdit& edit) noexcept
{
    if (index < 0 || index >= count)
        return false;
    Body& body = bodies[index];
    body.material = std::clamp(edit.material, -1, 3);
    body.role = std::clamp(edit.role, (std::int32_t) normalRole, (std::int32_t) arpeggioRole);
    body.layer = std::clamp(edit.layer, 0, 2);
    if (edit.radius > 0.0f)
    {
        // A grown body could reach through the wall, hence the new containment.
        body.radius = std::clamp(edit.radius, 0.12f, 0.9f);
        body.position = boundary.contain(body.position, body.radius);
    }
    if (edit.setCharge)
        body.charge = std::clamp(edit.charge, -4.0f, 4.0f);
    if (edit.mass >= 0.0f)
        body.mass = std::min(edit.mass, heaviestBody);
    // Negative values down to -1 are stored as they are; only lower ones keep the old setting.
    if (edit.restitution >= -1.0f)
        body.restitution = std::min(edit.restitution, 1.0f);
    return true;
}

bool World::setBodyNote(int index, int note) noexcept
{
    if (index < 0 || index >= count)
        return false;
    bodies[index].note = std::clamp(note, -1, 127);
    return true;
}

void World::grab(std::uint32_t id, Vec point) noexcept
{
    const int index = indexOf((std::int32_t) id);
    if (index < 0)
        return;
    heldId = bodies[index].id;
    bodies[index].parked = false;
    bodies[index].dormant = false;
    move(point);
}

void World::move(Vec point) noexcept
{
    const int index = indexOf(heldId);
    if (index < 0)
        return;
    Body& held = bodies[index];
    if (isPendulumBob(index))
    {
        const Vec arm = point - held.pivot;
        // Measured from the +y axis: an arm of (0, 1) gives 0, one of (1, 0) a quarter turn. The
        // distance of the point is ignored.
        pendulum[index] = std::atan2(arm.x, arm.y);
        pendulum[2] = pendulum[3] = 0.0f;
        showDoublePendulum();
        return;
    }
    if (held.tether > 0.0f)
        point = held.pivot + unit(point - held.pivot) * held.tether;
    held.position = boundary.contain(point, held.radius);
    held.velocity = {};
}

void World::release(Vec throwVelocity) noexcept
{
    const int index = indexOf(heldId);
    heldId = 0;
    if (index < 0)
        return;
    Body& held = bodies[index];
    held.velocity = capSpeed(throwVelocity, fastestThrow);
    if (isPendulumBob(index))
    {
        // Of the throw, only the share across the arm can turn it.
        const float angle = pendulum[index];
        // At angle 0 this is (1, 0), so a throw of (3, 4) turns the arm at 3 / pendulumArm.
        const Vec along { std::cos(angle), -std::sin(angle) };
        pendulum[index + 2] = dot(along, held.velocity) / pendulumArm;
        showDoublePendulum();
    }
}
} // namespace kelmo
