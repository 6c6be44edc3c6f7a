// How a body of the Particle Lab meets a wall: it bounces, rubs, slips through, sounds, and ages.
#include "world/World.h"

#include <algorithm>
#include <numbers>

namespace kelmo
{
namespace
{
// Rows are picked by the number behind a Material. beReborn also draws a material modulo 4, so the
// count of rows and that divisor must stay the same.
constexpr Surface surfaces[] = {   // density, restitution, friction
    { 0.62f, 0.62f, 0.24f }, { 1.47f, 0.79f, 0.08f }, { 3.1f, 0.9f, 0.07f }, { 0.86f, 0.97f, 0.4f }
};

// Measured once, before the bounce changes the velocity. push, friction and impactOf all read it,
// so a sound reports how the body arrived, not how it left.
struct WallContact                 // what a body and the wall in front of it make together
{
    float approach = 0.0f;         // speed towards the wall
    float along = 0.0f;            // and along it
    bool resting = false;
    Surface wall {};
    // Negative for a wall that is no side of the container, such as a line; passThrough then moves
    // the body just beyond it.
    int side = -1;
    int wallMaterial = -1;         // of the side itself; -1: the lab's
    int response = materialResponse;
};

// The normal must be a unit vector pointing from the wall to the body: with normal { 0, -1 } a
// velocity of { 3, 2 } gives an approach of 2 and 3 along the wall.
WallContact contactWith(const World& world, const Body& body, Vec normal, int side) noexcept
{
    const Controls& controls = world.controls;
    WallContact contact;
    contact.approach = -dot(body.velocity, normal);
    contact.along = std::abs(cross(normal, body.velocity));
    contact.side = side;
    contact.resting = contact.approach < world.restingSpeed();
    // Settings of a side are stored one higher, as 0 means that the side follows the lab: a stored
    // 3 is material 2. The response below works the same way.
    if (side >= 0 && controls.sideMaterial[side] > 0)
        contact.wallMaterial = controls.sideMaterial[side] - 1;
    contact.wall = surface(contact.wallMaterial < 0 ? controls.wall : (Material) contact.wallMaterial);
    const bool hasOwnResponse = side >= 0 && controls.sideResponse[side] != 0;
    contact.response = hasOwnResponse ? controls.sideResponse[side] - 1 : controls.wallResponse;
    return contact;
}

// How much of the approach speed the wall gives back along its normal: 1 only stops the body.
float push(const WallContact& contact, float bounce, float bodyRestitution) noexcept
{
    // Comes before the responses, so that a body at rest stays at rest even on a trampoline.
    if (contact.resting)
        return 1.0f;
    // Leaves faster than it came: an approach of 2 becomes 2.34 away from the wall.
    if (contact.response == trampolineResponse)
        return 2.17f;
    // A tenth of the approach speed comes back.
    if (contact.response == mudResponse)
        return 1.1f;
    return 1.0f + rebound(bounce, std::sqrt(contact.wall.restitution * bodyRestitution));
}

// A share of the speed change along the normal, which hitWall turns into the limit for
// collideWithSpin: a harder hit can grip more. With 0 on ice the wall takes nothing from the
// sliding.
float friction(const WallContact& contact, Surface body) noexcept
{
    if (contact.response == mudResponse)
        return 0.8f;
    return contact.response == iceResponse ? 0.0f : std::sqrt(body.friction * contact.wall.friction);
}

// A shrinking container raises the pitch of its walls.
int wallStep(const World& world) noexcept
{
    const Shape shape = world.controls.shape;
    const bool changes = shape == Shape::contracting || shape == Shape::expanding;
    // From 0 at a radius of 2.9 up to 12 at 1.24: 1.66 * 7.25 is 12.035, and the cast drops the
    // fraction.
    return changes ? (int) ((2.9f - world.boundary.radius) * 7.25f) : 0;
}

// Position is the point of the rim that faces the wall. Grazing runs from 0 for a head-on hit
// towards 1 for a sliding one: 3 along and 1 towards the wall make 0.75. The division needs an
// approach above 0, which hitWall has checked.
Impact impactOf(const World& world, const Body& body, Vec normal, const WallContact& contact,
                float speedChange) noexcept
{
    const float mass = world.mass(body);
    return { .position = body.position - normal * body.radius,
             .energy = 0.5f * mass * contact.approach * contact.approach,
             .speed = contact.approach,
             .impulse = speedChange * mass,
             .note = body.note,
             .step = wallStep(world),
             .material = body.material,
             .sector = contact.side,
             .role = body.role,
             .instrument = contact.response == resonatorResponse ? resonatorInstrument : -1,
             .grazing = contact.along / (contact.along + contact.approach),
             .radius = body.radius,
             .mass = mass,
             .wallMaterial = contact.wallMaterial };
}

// How far the body can go along the normal until it touches another side.
float roomAcross(const Boundary& boundary, const Body& body, Vec normal) noexcept
{
    // The body is taken to touch the wall, with the normal pointing at the middle, so its centre
    // has a whole diameter of its own range ahead.
    if (boundary.isRound())
        return 2.0f * (boundary.radius - body.radius);
    float room = 20.0f;
    for (int k = 0; k < boundary.count; ++k)
    {
        const float approach = -dot(boundary.normals[k], normal);
        // Approach is how fast the gap to side k closes per unit moved. Sides behind the body or
        // almost parallel to its way are left out, which also keeps the divisor from 0. In the
        // chamber, a body of radius 0.3 at the left wall has 8.9 of room.
        if (approach > 0.001f)
        {
            const float distance = dot(body.position - boundary.vertices[k], boundary.normals[k]);
            room = std::min(room, (distance - body.radius) / approach);
        }
    }
    return room;
}

// Through a line to its far side; through the container's wall and in again at the opposite one.
void passThrough(const Boundary& boundary, Body& body, Vec normal, int side) noexcept
{
    // Two radii take the body from touching one face of the line to touching the other, and the
    // clearance a little further.
    if (side < 0)
        body.position = body.position - normal * (2.0f * body.radius + passClearance);
    else
        body.position = boundary.contain(
            body.position + normal * std::max(roomAcross(boundary, body, normal) - 0.065f, 0.0f), body.radius);
    // hitWall lets neither a ghost nor tunnelling pass while this runs, so the body isn't sent
    // straight back or through again.
    body.wallCooldown = passCooldown;
}

// Area times density, used by World::mass for a body without a mass of its own. In the cradle,
// only tethered bodies whose pivot is near the middle get the extra factor.
float massFor(const World& world, const Body& body) noexcept
{
    const bool middleOfCradle = world.scene == Scene::newtonsCradle && body.tether > 0.0f
                                    && std::abs(body.pivot.x) <= 0.66f;
    return (middleOfCradle ? world.controls.cradleMass : 1.0f) * std::numbers::pi_v<float> * body.radius * body.radius
               * surface(world.bodyMaterial(body)).density;
}

void beReborn(World& world, Body& body) noexcept
{
    // The id spreads the places over eleven values of x, from -1.86 to 0.84, so that neighbours in
    // id don't start on one spot. Small containers pull the place inwards.
    body.position = world.boundary.contain({ (float) (body.id % 11) * 0.27f - 1.86f, -2.14f }, 0.31f);
    body.radius = 0.31f;
    // Back to a mass derived from radius and material. Without growth, ageing has not touched the
    // mass, and one that was set stays.
    if (world.controls.massGrowth != 0.0f || world.controls.growth != 0.0f)
        body.mass = 0.0f;
    body.hits = 0;
    body.ghosts = world.controls.ghosts;
    if (world.controls.mixedBodies)
        body.material = (std::int32_t) (((std::uint32_t) world.steps + (std::uint32_t) body.id) % 4u);
    body.velocity = { 0.45f, 1.05f };
    // Gives the newcomer a quiet start: while these run it makes no wall sound, doesn't split and
    // doesn't age.
    body.wallCooldown = body.mergeCooldown = body.portalCooldown = 15;
}
} // namespace

Surface surface(Material material) noexcept { return surfaces[(int) material]; }

// A negative material follows the lab's choice, so changing that control changes such bodies at
// once.
Material World::bodyMaterial(const Body& body) const noexcept
{
    return body.material < 0 ? controls.ball : (Material) body.material;
}

// Only a negative value falls back to the material; 0 is a real setting, a body without any
// spring.
float World::restitution(const Body& body) const noexcept
{
    return body.restitution >= 0.0f ? body.restitution : surface(bodyMaterial(body)).restitution;
}

// Here 0 means not set, unlike in restitution. A derived mass follows each change of the radius.
float World::mass(const Body& body) const noexcept
{
    return body.mass > 0.0f ? body.mass : massFor(*this, body);
}

// What lies still gains speed in every step, in a heap also from the bodies on top of it. Strong gravity must not make
// that audible.
float World::restingSpeed() const noexcept
{
    constexpr float slowest = 0.32f, stepsOfFall = 4.6f;
    if (controls.field != gravityField)
        return slowest;
    return std::max(slowest, controls.strength * stepsOfFall / (float) stepsPerSecond);
}

float World::kineticEnergy() const noexcept
{
    float sum = 0.0f;
    for (int i = 0; i < count; ++i)
    {
        const Body& body = bodies[i];
        const float rim = body.radius * body.spin;
        // A solid disc has the moment m * r * r / 2, hence a quarter for the spin. A mass of 1
        // rolling at speed 2 holds 2 + 1 = 3.
        sum += mass(body) * (0.5f * dot(body.velocity, body.velocity) + 0.25f * rim * rim);
    }
    return sum;
}

bool World::layersMeet(const Body& a, const Body& b) const noexcept
{
    const auto [low, high] = std::minmax(a.layer, b.layer);
    // The table keeps each pair of layers once, in a triangle: (0,0) is 0, (0,1) is 1, (1,1) is 2,
    // (0,2) is 3. Sorting the two makes the answer the same in either order.
    return controls.layerContacts[low + high * (high + 1) / 2];
}

int World::indexOf(std::int32_t id) const noexcept
{
    for (int i = 0; i < count; ++i)
        if (bodies[i].id == id)
            return i;
    return -1;
}

// Limit must not be negative. Without spin, a body of radius 0.5 sliding at 3 has an exchange of
// 1: it slows to 2 and its rim turns at 2, so it rolls. A lower limit leaves some slip.
void World::collideWithSpin(Body& body, Vec normal, float limit) const noexcept
{
    const Vec tangent = quarterTurn(normal);
    // A third of the slip makes a solid disc roll: its rim gains twice what its centre loses.
    const float slip = (dot(body.velocity, tangent) - body.spin * body.radius) / 3.0f;
    const float exchange = std::clamp(slip, -limit, limit);
    body.velocity = body.velocity - tangent * exchange;
    body.spin = std::clamp(body.spin + 2.0f * exchange / body.radius, -topSpin, topSpin);
}

// Drawn from the step, the body and the side alone, so that a take tunnels in the same places when it replays.
bool World::canTunnel(const Body& body, float speed, int side) const noexcept
{
    if (speed < restingSpeed() || controls.tunnelling <= 0.0f || body.wallCooldown != 0)
        return false;
    const std::uint32_t hash = ((std::uint32_t) side * 0xc2b2ae35u + 0x48180a9fu)
                               ^ ((std::uint32_t) body.id * 0x85ebca6bu) ^ ((std::uint32_t) steps * 0x9e3779b9u);
    // Folds the upper half of the hash onto the lower, giving 16 bits and a draw from 0 to just
    // below 1.
    const float draw = (float) ((hash & 0xffffu) ^ (hash >> 16)) / 65536.0f;
    // Faster bodies tunnel more easily: the exponential is about 0.37 at speed 0.45 and 0.90 at
    // 4.5.
    return std::exp(-0.45f / speed) * controls.tunnelling > draw;
}

// True only when the hit sounded. Passing, resting and hits during the cooldown return false,
// though the latter two still change the velocity.
bool World::hitWall(Body& body, Vec normal, Impacts& impacts, Contact kind, int side) noexcept
{
    const WallContact contact = contactWith(*this, body, normal, side);
    if (!(contact.approach > 0.0f))   // also for a damaged velocity, which must not become a sound
        return false;

    // A ghost goes first, and tunnelling is then not tried; a body that tunnels keeps its ghosts.
    const bool ghostPasses = !contact.resting && body.ghosts > 0 && body.wallCooldown == 0;
    if (ghostPasses || canTunnel(body, contact.approach, side))
    {
        body.ghosts -= ghostPasses ? 1 : 0;
        passThrough(boundary, body, normal, side);
        return false;
    }

    const float speedChange = push(contact, controls.bounce, restitution(body)) * contact.approach;
    body.velocity = body.velocity + normal * speedChange;
    collideWithSpin(body, normal, friction(contact, surface(bodyMaterial(body))) * speedChange);
    body.velocity = capSpeed(body.velocity);
    if (contact.resting || body.wallCooldown != 0)
        return false;

    // Must be built before ageBody, which may change the radius or move the body to its place of
    // rebirth.
    Impact impact = impactOf(*this, body, normal, contact, speedChange);
    impact.contact = kind;
    impacts.add(impact);
    // Set before ageing, so that a rebirth can replace it with its own longer or shorter wait.
    body.wallCooldown = soundCooldown;
    ageBody(body, contact.approach, impacts);
    return true;
}

void World::ageBody(Body& body, float speed, Impacts& impacts) noexcept
{
    const bool ages = controls.life != 0 || controls.growth != 0.0f || controls.massGrowth != 0.0f;
    if (!ages || body.tether > 0.0f || body.onCurve || body.portalCooldown > 0)
        return;

    // Both are read before the radius changes, since a derived mass would already be the new one
    // afterwards.
    const float oldMass = mass(body), oldRadius = body.radius;
    body.hits += body.hits < INT32_MAX ? 1 : 0;
    body.radius = std::clamp((1.0f + controls.growth) * oldRadius, 0.16f, 0.9f);
    // A mass that was set grows with the area: a radius from 0.4 to 0.44 multiplies it by 1.21. A
    // derived mass needs no step, and mass growth takes the place of this rule.
    const float widening = body.radius / oldRadius;
    if (controls.massGrowth != 0.0f)
        body.mass = std::clamp(oldMass * (1.0f + controls.massGrowth), 0.03f, 24.0f);
    else if (body.mass > 0.0f && controls.growth != 0.0f)
        body.mass = std::clamp(oldMass * widening * widening, 0.03f, 24.0f);

    // A life of 0 sets no limit on hits. The radius ends just below its clamp of 0.9, so a growing
    // body bursts instead of staying at full size.
    if ((controls.life > 0 && body.hits >= controls.life) || body.radius >= 0.89f)
    {
        // Added before the rebirth, while position and mass are still those of the old body.
        impacts.add({ .position = body.position, .energy = std::max(2.0f, 0.5f * mass(body) * speed * speed),
                      .speed = speed, .note = body.note, .contact = Contact::nova, .step = 12 });
        beReborn(*this, body);
    }
}
} // namespace kelmo
