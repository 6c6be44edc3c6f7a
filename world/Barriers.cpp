// Lines in the Particle Lab: the barriers that the player draws, and the turning arms of the Plinko board. Strings and
// rubber bands bow out when they are struck, and sound by their length and tension.
#include "world/World.h"

#include <algorithm>
#include <numbers>

namespace kelmo
{
namespace
{
constexpr float endRadius = 0.045f;            // both ends stay this far inside the container
constexpr float shortestSquared = 0.013225f;   // 0.115 m
constexpr Vec furthestEnd { 4.705f, 2.9f };    // in any container, but for the tip of the pentagon
constexpr float stringMass = 1.8f;
constexpr float fastestVibration = 9.0f;
constexpr float fastestRotor = 15.0f;          // rad/s

struct Rebound                                 // share of the approach speed that a kind of barrier gives back
{
    float byTension;
    float fixed;
};
constexpr Rebound rebounds[] = { { 0.0f, 0.0f }, { 0.26f, 0.46f }, { 0.0f, 1.19f }, { 0.0f, 0.1f }, { 0.0f, 0.86f },
                                 { 0.26f, 0.46f }, { 0.34f, 0.55f } };
static_assert(std::size(rebounds) == rubberBandBarrier + 1);

struct Arm                                     // of a rotor of the Plinko board
{
    Vec centre;
    float halfLength;
    int rotor;
    bool crosswise;                            // the second arm of a cross
    BarrierKind kind;
};
constexpr Arm arms[] = { { { -2.6f, 0.47f }, 0.62f, 0, false, wallBarrier },
                         { { 2.62f, 0.53f }, 0.72f, 1, false, trampolineBarrier },
                         { { -2.6f, 0.47f }, 0.62f, 0, true, wallBarrier },
                         { { -1.37f, 1.47f }, 0.8f, 2, false, wallBarrier },
                         { { 1.31f, 1.92f }, 0.79f, 3, false, trampolineBarrier },
                         { { 1.31f, 1.92f }, 0.43f, 3, true, wallBarrier } };
constexpr Barrier funnel[] = { { { -4.2f, 1.67f }, { -2.68f, 2.48f } }, { { 4.2f, 1.67f }, { 2.68f, 2.48f } } };
constexpr float rotorInertia[] = { 0.58f, 0.58f, 0.43f, 0.72f };

Barrier place(const Arm& arm, const std::array<float, 4>& angles) noexcept
{
    const float angle = angles[arm.rotor] + (arm.crosswise ? std::numbers::pi_v<float> / 2.0f : 0.0f);
    const Vec half = Vec { std::cos(angle), std::sin(angle) } * arm.halfLength;
    return { .a = arm.centre - half, .b = arm.centre + half, .kind = arm.kind };
}

bool isTooShort(Vec a, Vec b) noexcept
{
    return dot(a - b, a - b) < shortestSquared;
}

struct Touch
{
    Vec point;           // on the barrier
    Vec normal;          // from there to the body
    float bow = 0.0f;    // of a string: 1 in its middle, 0 at its ends
    float facing = 0.0f; // of a string: how much of its sideways motion goes along the normal
};

Box boxAround(const Barrier& barrier) noexcept
{
    const float margin = std::abs(barrier.deflection) + 0.01f;
    const auto [left, right] = std::minmax(barrier.a.x, barrier.b.x);
    const auto [top, bottom] = std::minmax(barrier.a.y, barrier.b.y);
    return { left - margin, top - margin, right + margin, bottom + margin };
}

// A cheap no for most pairs: every body asks every barrier, three times in a step.
bool isFar(const Body& body, const Box& box) noexcept
{
    return body.position.x < box.left - body.radius || body.position.x > box.right + body.radius
           || body.position.y < box.top - body.radius || body.position.y > box.bottom + body.radius;
}

// When the centre lies on the line there is no direction to it: the body goes back to where it came from.
Vec normalTowards(const Body& body, Vec point, Vec along) noexcept
{
    const Vec away = body.position - point;
    if (dot(away, away) > 1.0e-8f)
        return unit(away);
    const Vec side = quarterTurn(along);
    return dot(body.velocity, side) > 0.0f ? -unit(side) : unit(side);
}

// Finds the contact and puts the body onto the surface. False: it does not touch.
bool touches(Body& body, const Barrier& barrier, Touch& touch) noexcept
{
    const float share = barrier.nearestShare(body.position);
    touch.point = barrier.pointAt(share);
    const Vec away = body.position - touch.point;
    if (dot(away, away) >= body.radius * body.radius)
        return false;
    const Vec along = barrier.b - barrier.a;
    touch.normal = normalTowards(body, touch.point, along);
    if (barrier.vibrates())
    {
        touch.bow = std::sin(std::numbers::pi_v<float> * share);
        touch.facing = dot(unit(quarterTurn(along)), touch.normal);
    }
    body.position = touch.point + touch.normal * body.radius;
    return true;
}

bool passesThrough(const World& world, Body& body, const Touch& touch, float approach) noexcept
{
    if (approach < world.restingSpeed() || body.wallCooldown != 0)
        return false;
    if (body.ghosts > 0)
        --body.ghosts;
    else if (!world.canTunnel(body, approach, -1))
        return false;
    body.position = touch.point - touch.normal * (body.radius + passClearance);
    body.wallCooldown = passCooldown;
    return true;
}

void hitPlainWall(World& world, Body& body, const Touch& touch, int index, Impacts& impacts) noexcept
{
    const auto added = impacts.count;   // ageing may add a second event behind it
    if (world.hitWall(body, touch.normal, impacts, Contact::wall, -1) && impacts.count > added)
        impacts.events[added].barrier = index;
}

void hitArm(World& world, Body& body, const Barrier& blade, int rotor, Impacts& impacts) noexcept
{
    Touch touch;
    if (!touches(body, blade, touch) || passesThrough(world, body, touch, -dot(body.velocity, touch.normal)))
        return;
    float& rate = world.rotorRates[rotor];
    const float inertia = rotorInertia[rotor], mass = world.mass(body);
    const float lever = cross(touch.point - (blade.a + blade.b) * 0.5f, touch.normal);
    const float closing = rate * lever - dot(body.velocity, touch.normal);
    if (closing <= 0.0f)
        return;
    const float strength = blade.kind == trampolineBarrier ? 2.04f : 1.76f;
    const float impulse = strength * closing / (1.0f / mass + lever * lever / inertia);
    body.velocity = capSpeed(body.velocity + touch.normal * (impulse / mass));
    rate = std::clamp(rate - lever * impulse / inertia, -fastestRotor, fastestRotor);
    if (closing <= world.restingSpeed() || body.wallCooldown != 0)
        return;
    impacts.add({ .position = touch.point, .energy = 0.5f * mass * closing * closing, .speed = closing,
                  .impulse = impulse, .note = body.note, .contact = Contact::peg });
    body.wallCooldown = soundCooldown;
}

// Semitones from the reference pitch: as on an instrument, a short, tight string plucked in its middle sounds highest.
int pluckedStep(const Barrier& string, float bow) noexcept
{
    const float pitch = string.kind == stringBarrier ? 2.0f : 0.8f;
    const float span = length(string.b - string.a);
    return (int) (12.0f * std::log2((0.8f + 0.4f * bow) * pitch * std::sqrt(string.tension) / span));
}

// The response of everything but a plain wall. Returns by how much the speed along the normal has changed.
float bounceOff(World& world, Body& body, Barrier& barrier, const Touch& touch, float approach) noexcept
{
    const auto [byTension, fixed] = rebounds[barrier.kind];
    const float mass = world.mass(body), give = touch.bow * touch.facing;
    const float change = (1.0f + (byTension * barrier.tension + fixed)) * approach
                         / (1.0f + mass * give * give / stringMass);
    body.velocity = capSpeed(body.velocity + touch.normal * change);
    if (barrier.vibrates())
        barrier.vibration = std::clamp(barrier.vibration - mass * change * give / stringMass, -fastestVibration,
                                       fastestVibration);
    if (barrier.kind == mudBarrier)
        world.collideWithSpin(body, touch.normal, 0.85f * change);
    return change;
}

Impact barrierImpact(const Body& body, const Barrier& barrier, const Touch& touch, float approach, float mass) noexcept
{
    const bool plucked = barrier.vibrates();
    const float across = std::abs(cross(touch.normal, body.velocity));
    return { .position = touch.point, .energy = 0.5f * mass * approach * approach, .speed = approach,
             .note = body.note, .contact = plucked ? Contact::string : Contact::wall,
             .step = plucked ? pluckedStep(barrier, touch.bow) : 0, .material = body.material, .role = body.role,
             .instrument = barrier.kind == resonatorBarrier ? resonatorInstrument : -1,
             .grazing = across / (approach + across), .radius = body.radius, .mass = mass };
}

void hitBarrier(World& world, Body& body, int index, Impacts& impacts) noexcept
{
    Barrier& barrier = world.barriers[index];
    Touch touch;
    if (!touches(body, barrier, touch))
        return;
    if (barrier.kind == wallBarrier)
        return hitPlainWall(world, body, touch, index, impacts);

    // A string that moves towards the body strikes it.
    const float approach = barrier.vibration * touch.bow * touch.facing - dot(body.velocity, touch.normal);
    if (passesThrough(world, body, touch, approach) || approach <= 0.0f)
        return;
    const float change = bounceOff(world, body, barrier, touch, approach);
    if (approach < world.restingSpeed() || body.wallCooldown != 0)
        return;
    const float mass = world.mass(body);
    Impact impact = barrierImpact(body, barrier, touch, approach, mass);
    impact.impulse = change * mass;
    impact.barrier = index;
    impacts.add(impact);
    body.wallCooldown = soundCooldown;
    world.ageBody(body, approach, impacts);
}
} // namespace

float Barrier::nearestShare(Vec point) const noexcept
{
    const Vec along = b - a;
    const float squared = dot(along, along);
    return squared > 0.0f ? std::clamp(dot(point - a, along) / squared, 0.0f, 1.0f) : 0.0f;
}

Vec Barrier::pointAt(float share) const noexcept
{
    const Vec along = b - a;
    const Vec straight = a + along * share;
    if (!vibrates())
        return straight;
    return straight + unit(quarterTurn(along)) * (deflection * std::sin(std::numbers::pi_v<float> * share));
}

bool World::addBarrier(const Barrier& drawn) noexcept
{
    if (barrierCount >= maxBarriers || isTooShort(drawn.a, drawn.b))
        return false;
    Barrier fitted = drawn;
    fitted.a = boundary.contain(drawn.a, endRadius);
    fitted.b = boundary.contain(drawn.b, endRadius);
    fitted.kind = std::clamp(drawn.kind, (std::int32_t) wallBarrier, (std::int32_t) rubberBandBarrier);
    if (isTooShort(fitted.a, fitted.b))   // most of the stroke lay outside
        return false;
    barriers[barrierCount++] = fitted;
    return true;
}

// They stay where they were drawn, even outside the container: it had another size then, and may have it again.
void World::restoreBarriers(std::span<const Barrier> stored) noexcept
{
    const Boundary pentagon = makeBoundary(Shape::pentagon);
    const auto withinReach = [&pentagon](Vec end)
    {
        if (pentagon.hasRoom(end, endRadius))
            return end;
        return Vec { std::clamp(end.x, -furthestEnd.x, furthestEnd.x),
                     std::clamp(end.y, -furthestEnd.y, furthestEnd.y) };
    };
    barrierCount = 0;
    for (Barrier barrier : stored)
    {
        barrier.a = withinReach(barrier.a);
        barrier.b = withinReach(barrier.b);
        if (!isTooShort(barrier.a, barrier.b))
            barriers[barrierCount++] = barrier;
    }
}

std::array<Barrier, 8> World::plinkoObstacles() const noexcept
{
    std::array<Barrier, 8> obstacles;
    const auto next = std::transform(std::begin(arms), std::end(arms), obstacles.begin(),
                                     [this](const Arm& arm) { return place(arm, rotorAngles); });
    std::copy(std::begin(funnel), std::end(funnel), next);
    return obstacles;
}

BarrierBoxes World::barrierBoxes() const noexcept
{
    BarrierBoxes boxes;
    std::transform(barriers.begin(), barriers.begin() + barrierCount, boxes.begin(), boxAround);
    return boxes;
}

void World::solveBarriers(Body& body, const BarrierBoxes& boxes, Impacts& impacts) noexcept
{
    for (int index = 0; index < barrierCount; ++index)
        if (!isFar(body, boxes[index]))
            hitBarrier(*this, body, index, impacts);
    if (!plinko)
        return;
    for (const Arm& arm : arms)
        if (length(body.position - arm.centre) < arm.halfLength + body.radius + 0.01f)
            hitArm(*this, body, place(arm, rotorAngles), arm.rotor, impacts);
    Touch touch;
    for (const Barrier& side : funnel)
        if (!isFar(body, boxAround(side)) && touches(body, side, touch))
            hitPlainWall(*this, body, touch, -1, impacts);
}
} // namespace kelmo
