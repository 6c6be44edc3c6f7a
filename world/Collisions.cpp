// Where two bodies overlap: who slips through, who gives way, and whose voice the contact has.
#include "world/Collisions.h"

#include <algorithm>

namespace kelmo
{
namespace
{
constexpr int pairSilence = 12;        // steps between two sounds of one pair
constexpr float wakingSpeed = 0.16f;   // a gentler touch leaves a dormant body at rest

struct Meeting                         // seen from the first body
{
    Body& first;
    Body& second;
    Vec direction;                     // from the first to the second
    float firstShare;                  // inverse masses: 0 for a body that cannot give way
    float secondShare;
    float shares() const noexcept { return firstShare + secondShare; }
    float closing() const noexcept { return dot(first.velocity - second.velocity, direction); }
};

float inverseMass(const World& world, const Body& body) noexcept
{
    return world.isFixed(body) ? 0.0f : 1.0f / world.mass(body);
}

bool canMeet(const World& world, int i, int j) noexcept
{
    const Body& first = world.bodies[i];
    const Body& second = world.bodies[j];
    return world.layersMeet(first, second) && !first.onCurve && !second.onCurve && !world.isPendulumBob(i);
}

// False while the two are apart, and from the moment one slips into the other as a ghost until they are.
bool touch(World& world, int i, int j) noexcept
{
    Body& first = world.bodies[i];
    Body& second = world.bodies[j];
    bool& passing = world.passing[i][j];
    const Vec apart = second.position - first.position;
    const float reach = first.radius + second.radius;
    if (dot(apart, apart) >= reach * reach)
    {
        passing = false;
        return false;
    }
    if (!passing && (first.ghosts > 0 || second.ghosts > 0))
    {
        first.ghosts = std::max(first.ghosts, 1) - 1;
        second.ghosts = std::max(second.ghosts, 1) - 1;
        passing = true;
    }
    return !passing;
}

void separate(const Meeting& meeting) noexcept
{
    auto& [first, second, direction, firstShare, secondShare] = meeting;
    const float overlap = first.radius + second.radius - length(second.position - first.position);
    const float push = overlap / meeting.shares();
    first.position = first.position - direction * (firstShare * push);
    second.position = second.position + direction * (secondShare * push);
}

// A body that only sounds in collisions gives the contact its voice; else the one that has a note of its own.
const Body& voiceOf(const Body& first, const Body& second) noexcept
{
    if (first.role == collisionRole)
        return first;
    return second.role == collisionRole || first.note == -1 ? second : first;
}

Impact contactOf(const Meeting& meeting, float closing, float impulse) noexcept
{
    const Body& voice = voiceOf(meeting.first, meeting.second);
    return { .position = meeting.first.position + meeting.direction * meeting.first.radius,
             .energy = 0.5f * closing * closing / meeting.shares(),
             .speed = closing,
             .impulse = impulse,
             .note = voice.note,
             .contact = Contact::sphere,
             .material = voice.material,
             .role = voice.role,
             .radius = voice.radius,
             .mass = 1.0f / meeting.shares() };
}

// The larger body breaks, along the line on which the two touched.
void requestSplit(const World& world, const Meeting& meeting, const Impact& contact, SplitRequests& splits) noexcept
{
    const auto canSplit = [&world](const Body& body)
    { return !world.isFixed(body) && body.mergeCooldown == 0 && body.radius * halfArea >= smallestHalf; };

    const Body& first = meeting.first;
    const Body& second = meeting.second;
    const bool firstCan = canSplit(first), secondCan = canSplit(second);
    if ((!firstCan && !secondCan) || splits.count == maxBodies)
        return;
    const bool firstSplits = firstCan && (!secondCan || first.radius >= second.radius);
    splits.requests[splits.count++] = { firstSplits ? first.id : second.id, quarterTurn(meeting.direction), contact };
}

// Returns the impulse.
float bounce(const World& world, const Meeting& meeting, float closing) noexcept
{
    auto& [first, second, direction, firstShare, secondShare] = meeting;
    const float restitution = std::sqrt(world.restitution(first) * world.restitution(second));
    const float factor = closing < world.restingSpeed() ? 1.0f : 1.0f + rebound(world.controls.bounce, restitution);
    const float impulse = factor * closing / meeting.shares();
    first.velocity = capSpeed(first.velocity - direction * (firstShare * impulse));
    second.velocity = capSpeed(second.velocity + direction * (secondShare * impulse));
    if (closing > wakingSpeed)
        first.dormant = second.dormant = false;
    return impulse;
}

// True when the two became one.
bool collide(World& world, int i, int j, Impacts& impacts, SplitRequests& splits) noexcept
{
    Body& first = world.bodies[i];
    Body& second = world.bodies[j];
    if (!canMeet(world, i, j) || !touch(world, i, j) || (first.dormant && second.dormant))
        return false;
    const Meeting meeting { first, second, unit(second.position - first.position), inverseMass(world, first),
                            inverseMass(world, second) };
    if (meeting.shares() == 0.0f)
        return false;
    const float closing = meeting.closing();
    if (meeting.firstShare > 0.0f && meeting.secondShare > 0.0f && world.fuseBodies(i, j, closing, impacts))
        return true;
    separate(meeting);
    if (!(closing > 0.0f))
        return false;
    const float impulse = bounce(world, meeting, closing);
    if (closing < world.restingSpeed() || world.steps < world.pairNextSound[i][j])
        return false;

    world.pairNextSound[i][j] = world.steps + pairSilence;
    const Impact contact = contactOf(meeting, closing, impulse);
    impacts.add(contact);
    world.ageBody(first, closing, impacts);
    world.ageBody(second, closing, impacts);
    if (world.controls.split && closing >= world.controls.splitSpeed)
        requestSplit(world, meeting, contact, splits);
    return false;
}
} // namespace

void collidePairs(World& world, Impacts& impacts, SplitRequests& splits) noexcept
{
    for (int i = 0; i < world.count; ++i)
        for (int j = i + 1; j < world.count; ++j)
            if (collide(world, i, j, impacts, splits))
                --j;   // body j is gone: the next one has taken its place
}
} // namespace kelmo
