// One moment of the Particle Lab: every body moves, then whatever overlaps is pushed apart, bounces and sounds.
#include "world/Collisions.h"

#include <algorithm>
#include <numbers>

namespace kelmo
{
namespace
{
// World::step, at the end, drives the rest: it advances strings, rotors and the angle of gravity
// first, then moveBodies builds one Motion and advances the bodies by index. resolveContacts
// follows with three rounds of rod, walls, barriers, pegs and pairs, and then resizes the
// container and brings the bodies back inside it. Splits are only collected during those rounds
// and carried out afterwards. One Impacts list is handed from stage to stage, gathers what should
// sound and is returned.
constexpr float pi = std::numbers::pi_v<float>;
constexpr int constraintPasses = 3;       // a push out of one thing can be a push into the next
constexpr float springRest = 1.8f;        // of the two coupled masses, left and right of the middle
constexpr float halfStep = stepSeconds * 0.5f;
constexpr float halfStepSquared = stepSeconds * stepSeconds * 0.5f;

// Takes off the nearest whole number of turns, which leaves -pi to pi: 3.5 becomes about -2.78.
// Angles that grew without end would lose precision.
float wrap(float angle) noexcept { return std::remainder(angle, 2.0f * pi); }

void countDown(std::int32_t& cooldown) noexcept { cooldown = cooldown > 0 ? cooldown - 1 : 0; }

void vibrateStrings(World& world) noexcept
{
    for (int k = 0; k < world.barrierCount; ++k)
    {
        Barrier& line = world.barriers[k];
        if (!line.vibrates())
            continue;
        // The new velocity comes from the old deflection, and the next line moves with the new
        // velocity; moving with the old one would feed energy into the swing. The clamp there
        // limits the deflection alone, so the velocity runs on until the pull turns it round.
        line.vibration += stepSeconds * (-180.0f * line.tension * line.deflection - 9.5f * line.vibration);
        line.deflection = std::clamp(line.deflection + line.vibration * stepSeconds, -0.38f, 0.38f);
    }
}

// The cross spins freely; the other three hang like pendulums.
void turnRotors(World& world) noexcept
{
    // The first entry is not read, since the loop starts at 1; it keeps these indices equal to
    // those of the rotors.
    constexpr float stiffness[] = { 0.0f, 9.0f, 13.0f, 6.5f };
    world.rotorRates[0] *= 0.99988f;
    for (int k = 1; k < 4; ++k)
    {
        float& rate = world.rotorRates[k];
        rate += stepSeconds * (-stiffness[k] * std::sin(world.rotorAngles[k]) - 1.3f * rate);
    }
    for (int k = 0; k < 4; ++k)
        world.rotorAngles[k] = wrap(world.rotorAngles[k] + world.rotorRates[k] * stepSeconds);
}

// Side 0 to 5 of a round container. Not even a damaged position may lead out of the tables of the six sides.
int wallSector(Vec outwards) noexcept
{
    // Shifts the angle to 0 to 2 pi and scales it by 6 / (2 pi): straight along positive y is 1.5
    // pi, which gives 4.5 and so side 4. An angle of exactly pi would give 6, hence the upper
    // bound below.
    const float sector = (std::atan2(outwards.y, outwards.x) + pi) * 0.95492965f;
    // The order of arguments matters: std::max(0.0f, NaN) is 0, while the other order would pass
    // the NaN on to the cast.
    return (int) std::min(std::max(0.0f, sector), 5.0f);
}

void countDownAll(Body& body) noexcept
{
    countDown(body.wallCooldown);
    countDown(body.mergeCooldown);
    countDown(body.portalCooldown);
    for (auto& cooldown : body.sunCooldowns)
        countDown(cooldown);
}

// The forces of one step: what holds for all bodies is worked out once.
struct Motion
{
    // These two references must stay first, because members are initialised in order of
    // declaration and the values below read world. They are taken before the first body moves.
    World& world;
    Impacts& impacts;
    Vec pull = world.gravity();
    std::array<Vec, 3> wind = world.windVectors();
    // With quadratic drag the factor is 1, because move then takes off a loss that depends on the
    // speed.
    float dragFactor = world.controls.quadratic ? 1.0f : std::exp(-world.controls.drag * stepSeconds);
    float springPull = springPullOf(world);   // of the coupled masses on each other
    // A snapshot of the positions before the step, so a body that has already moved does not
    // change the force on the next one.
    std::array<Vec, maxBodies> chargeAccelerations = chargeAccelerationsOf(world);

    void advance(int index) noexcept;

private:
    static float springPullOf(const World&) noexcept;
    static std::array<Vec, maxBodies> chargeAccelerationsOf(const World&) noexcept;
    Vec accelerationAt(int index, Vec point) const noexcept;
    void move(int index) noexcept;
    void slideOnSpring(int index) noexcept;
    void circleInMagneticField(Body&) noexcept;
    void fall(int index) noexcept;
    void soundWindEntries(const Body&, Vec before) noexcept;
    void soundPendulumPass(const Body&, Vec before) noexcept;
};

float Motion::springPullOf(const World& world) noexcept
{
    if (world.scene != Scene::coupledSprings || world.count < 2)
        return 0.0f;
    // Positive when the gap is wider than twice the rest distance, 3.6. At -1.5 and 1.8 the gap is
    // 3.3, so coupling is multiplied by -0.3 and the masses are driven apart.
    return world.controls.coupling * (world.bodies[1].position.x - world.bodies[0].position.x - 2.0f * springRest);
}

std::array<Vec, maxBodies> Motion::chargeAccelerationsOf(const World& world) noexcept
{
    return world.controls.field == chargeField ? world.chargeAccelerations() : std::array<Vec, maxBodies> {};
}

Vec Motion::accelerationAt(int index, Vec point) const noexcept
{
    switch (world.controls.field)
    {
        case gravityField: return world.gravityAt(point, world.bodies[index], pull, wind);
        case springField:  return point * -world.controls.strength;
        case orbitalField: return world.orbitalAcceleration(point);
        case chargeField:  return chargeAccelerations[index];
        // Without a field a body keeps its velocity, apart from drag. The magnetic field does not
        // come here, because move sends it to circleInMagneticField.
        default:           return {};
    }
}

void Motion::advance(int index) noexcept
{
    Body& body = world.bodies[index];
    // Comes before the returns, so that the cooldowns of bodies that stay put run out too.
    countDownAll(body);
    if (world.isFixed(body) || body.dormant || world.isPendulumBob(index))
        return;
    if (body.onCurve)
    {
        world.stepCurve(body, impacts);
        return;
    }
    // The checks after the move compare both ends of the step to find what was crossed, so the old
    // values have to be kept here.
    const Vec oldPosition = body.position, oldVelocity = body.velocity;
    move(index);
    soundWindEntries(body, oldPosition);
    world.detectOrbitalPasses(body, oldPosition, oldVelocity, impacts);
    body.rotation = wrap(body.rotation + body.spin * stepSeconds);
    // Dividing by 1 + drag * time slows the spin without reversing it, however strong the drag;
    // subtracting a share could overshoot zero.
    body.spin /= 1.0f + world.controls.drag * stepSeconds;
    world.processPortals(body, oldPosition, impacts);
    world.solveRings(body, oldPosition, impacts);
    soundPendulumPass(body, oldPosition);
}

void Motion::move(int index) noexcept
{
    Body& body = world.bodies[index];
    // Only the first two bodies are the coupled masses; others in this scene follow the chosen
    // field.
    if (world.scene == Scene::coupledSprings && index < 2)
        slideOnSpring(index);
    else if (world.controls.field == magneticField)
        circleInMagneticField(body);
    else
        fall(index);
    if (world.controls.quadratic)
    {
        const float loss = world.controls.drag * 0.11f * length(body.velocity) * stepSeconds;
        // The loss grows with the speed, and the division keeps the direction: a loss of 0.25
        // leaves 0.8 of the velocity.
        body.velocity = body.velocity * (1.0f / (1.0f + loss));
    }
}

void Motion::slideOnSpring(int index) noexcept
{
    Body& body = world.bodies[index];
    const float before = body.velocity.x;
    const float stretch = body.position.x - (index == 0 ? -springRest : springRest);
    // Both masses use the one pull measured before either moved, with opposite signs. Measuring it
    // again for the second would make the two forces unequal.
    const float coupling = index == 0 ? springPull : -springPull;
    body.velocity = { (before + (coupling - world.controls.strength * stretch) * stepSeconds) * dragFactor, 0.0f };
    // Uses the velocity just computed, as the strings do, and holds the mass on the line y = 0.
    body.position = { body.position.x + body.velocity.x * stepSeconds, 0.0f };

    // A change of sign in the velocity marks the turning point. The least stretch of 0.15 keeps a
    // mass that trembles near its rest position silent.
    if (before * body.velocity.x < 0.0f && std::abs(stretch) > 0.15f)
        impacts.add({ .position = body.position, .energy = 1.25f * std::abs(stretch), .speed = std::abs(before),
                      .contact = Contact::turn, .step = 12 * index });
}

// Turning the velocity exactly keeps the circle closed, which a summed-up sideways force would not.
void Motion::circleInMagneticField(Body& body) noexcept
{
    const Vec before = body.velocity;
    const float oldHeight = body.position.y;
    const float mass = world.mass(body);
    // The angle grows with strength and charge and shrinks with mass; the opposite charge turns
    // the other way, and a charge of 0 goes straight on.
    body.velocity = turned(before, world.controls.strength * body.charge * (0.28f / mass) * stepSeconds) * dragFactor;
    // Moves with the mean of the old and the new velocity, half a step of each.
    body.position = body.position + (before + body.velocity) * halfStep;

    const float squared = dot(body.velocity, body.velocity);
    // Sounds when the body crosses y = 0 during this step. The product must be negative, so a body
    // that stops exactly on the line makes no sound.
    if (oldHeight * body.position.y < 0.0f && squared > 0.3f)
        impacts.add({ .position = body.position, .energy = 0.25f * mass * squared, .speed = std::sqrt(squared),
                      .note = body.note, .contact = Contact::magnetic, .step = body.charge > 0.0f ? 12 : 0 });
}

void Motion::fall(int index) noexcept
{
    Body& body = world.bodies[index];
    const Vec before = accelerationAt(index, body.position);
    // The position goes first, with the old acceleration; the velocity then takes the mean of the
    // accelerations at both ends. In a charge field both are the same snapshot value.
    body.position = body.position + body.velocity * stepSeconds + before * halfStepSquared;
    const Vec after = accelerationAt(index, body.position);
    body.velocity = capSpeed((body.velocity + (before + after) * halfStep) * dragFactor);
}

void Motion::soundWindEntries(const Body& body, Vec before) noexcept
{
    // Only the gravity field hands the wind on to the bodies, so a zone has no effect, and no
    // sound, in the others.
    if (world.controls.field != gravityField)
        return;
    for (int k = 0; k < 3; ++k)
    {
        const WindZone& zone = world.controls.wind[k];
        const float strength = std::abs(zone.strength);
        // Sounds on entry alone: a body that stays inside is silent, and so is one that crosses a
        // whole zone within a single step.
        if (strength != 0.0f && !zone.contains(before) && zone.contains(body.position))
            impacts.add({ .position = body.position, .energy = 0.16f * strength, .speed = strength, .note = body.note,
                          .contact = Contact::wind, .step = 5 * k, .material = body.material, .role = body.role,
                          .windZone = k });
    }
}

void Motion::soundPendulumPass(const Body& body, Vec before) noexcept
{
    const Vec arm = body.position - body.pivot;
    const float squared = dot(body.velocity, body.velocity);
    // The product is negative when the body changed sides of the vertical line through its pivot.
    // The pass counts only where y is greater than the pivot's and the speed is above 0.5.
    if (body.tether > 0.0f && arm.x * (before.x - body.pivot.x) < 0.0f && arm.y > 0.0f && squared > 0.25f)
        impacts.add({ .position = body.position, .energy = 0.5f * world.mass(body) * squared,
                      .speed = std::sqrt(squared), .note = body.note, .contact = Contact::pendulum,
                      .step = (int) ((2.72f - body.tether) * 4.0f) });
}

void holdOnRod(Body& body) noexcept
{
    if (body.tether <= 0.0f)
        return;
    // Puts the body back at rod length and removes the velocity along the rod, which leaves the
    // swing. A tether of 0 or less means that there is no rod.
    const Vec along = unit(body.position - body.pivot);
    body.position = body.pivot + along * body.tether;
    body.velocity = body.velocity - along * dot(body.velocity, along);
}

// True when the contact sounded.
bool hitRoundWall(World& world, Body& body, Impacts& impacts) noexcept
{
    const float room = world.boundary.radius - body.radius;
    if (!world.boundary.isRound() || dot(body.position, body.position) < room * room)
        return false;
    // The centre may go no further out than the radius less the body's own. A centre exactly at
    // that distance already counts as a contact.
    const Vec outwards = unit(body.position);
    body.position = outwards * room;
    return world.hitWall(body, -outwards, impacts, Contact::wall, wallSector(outwards));
}

void hitSides(World& world, Body& body, Impacts& impacts) noexcept
{
    const Boundary& container = world.boundary;
    for (int k = 0; k < container.count; ++k)
    {
        // The normals point inwards, so the depth is how far the body reaches beyond the side. The
        // position is read anew for each side, so in a corner the second push builds on the first.
        const float depth = body.radius - dot(body.position - container.vertices[k], container.normals[k]);
        if (depth < 0.0f)
            continue;
        body.position = body.position + container.normals[k] * depth;
        // Spreads more than six sides over the sectors 0 to 5: of 12 sides, number 7 gives 42 /
        // 12, so 3.
        const int sector = container.count > 6 ? 6 * k / container.count : k;
        world.hitWall(body, container.normals[k], impacts, Contact::wall, sector);
    }
}

void hitPegs(World& world, Body& body, Impacts& impacts) noexcept
{
    for (const Vec peg : plinkoPegs())
    {
        const float reach = body.radius + plinkoPegRadius;   // every contact can make the body grow
        const Vec away = body.position - peg;
        // The squared distance spares a square root for the pegs out of reach, and a peg that the
        // container has no room for is passed over.
        if (dot(away, away) >= reach * reach || !world.boundary.hasRoom(peg, plinkoPegRadius))
            continue;
        const Vec normal = unit(away);
        body.position = peg + normal * reach;
        world.hitWall(body, normal, impacts, Contact::peg, -1);
    }
}

// Returns how often the wall of a round container sounded: that makes it grow or shrink.
int constrain(World& world, int index, const BarrierBoxes& boxes, Impacts& impacts) noexcept
{
    Body& body = world.bodies[index];
    if (world.isFixed(body) || body.onCurve || world.isPendulumBob(index))
        return 0;
    // The rod goes first and the walls after it, so a wall may push a body off its rod; the next
    // pass draws it back.
    holdOnRod(body);
    // Only this result is counted. Contacts with straight sides do not resize the container.
    const bool sounded = hitRoundWall(world, body, impacts);
    hitSides(world, body, impacts);
    world.solveBarriers(body, boxes, impacts);
    if (world.plinko)
        hitPegs(world, body, impacts);
    return sounded ? 1 : 0;
}

void resizeContainer(World& world, int hits) noexcept
{
    float& radius = world.boundary.radius;
    // Hits add up over bodies and passes, and the limit holds for the sum: 2.85 with two hits
    // would be 3.006 and becomes 2.9.
    if (hits > 0 && world.controls.shape == Shape::expanding)
        radius = std::min(radius + 0.078f * (float) hits, 2.9f);
    if (hits > 0 && world.controls.shape == Shape::contracting)
        radius = std::max(radius - 0.065f * (float) hits, 1.24f);
}

void containBodies(World& world) noexcept
{
    // A container that has just shrunk may have left bodies outside, so this has to follow the
    // resizing. It corrects positions and leaves velocities alone.
    for (int i = 0; i < world.count; ++i)
        if (!world.isPendulumBob(i))
            world.bodies[i].position = world.boundary.contain(world.bodies[i].position, world.bodies[i].radius);
}

void splitBodies(World& world, const SplitRequests& splits, Impacts& impacts) noexcept
{
    for (int k = 0; k < splits.count; ++k)
        if (const int index = world.indexOf(splits.requests[k].id); index >= 0)
            world.splitBody(index, splits.requests[k].direction, splits.requests[k].contact, impacts);
}

void moveBodies(World& world, Impacts& impacts) noexcept
{
    Motion motion { world, impacts };
    for (int i = 0; i < world.count; ++i)
        motion.advance(i);
}

void resolveContacts(World& world, Impacts& impacts, SplitRequests& splits) noexcept
{
    // Built once for all the passes, so nothing within them may move a barrier.
    const BarrierBoxes boxes = world.barrierBoxes();
    int containerHits = 0;
    for (int pass = 0; pass < constraintPasses; ++pass)
    {
        // Walls come before pairs in each pass. The wall hits are summed up and applied after the
        // last pass, so all the passes meet a container of the same size.
        for (int i = 0; i < world.count; ++i)
            containerHits += constrain(world, i, boxes, impacts);
        collidePairs(world, impacts, splits);
    }
    resizeContainer(world, containerHits);
    containBodies(world);
}
} // namespace

Impacts World::step() noexcept
{
    Impacts impacts;
    SplitRequests splits;
    ++steps;
    vibrateStrings(*this);
    if (plinko)
        turnRotors(*this);
    // Has to come before moveBodies, where Motion reads gravity once for the whole step.
    rotation = wrap(rotation + controls.gravitySpin * stepSeconds);
    if (scene == Scene::chaosPendulum && count >= 2)
        stepDoublePendulum(impacts);

    moveBodies(*this, impacts);
    resolveContacts(*this, impacts, splits);
    splitBodies(*this, splits, impacts);
    // Runs last, on the positions that the step leaves behind.
    detectAlignments(impacts);
    return impacts;
}
} // namespace kelmo
