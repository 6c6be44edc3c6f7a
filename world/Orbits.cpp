// Among the suns of the Particle Lab: a body sounds as it swings past a sun and as it crosses the laser; two bodies
// sound together when they line up with the centre.
#include "world/World.h"

#include <algorithm>

namespace kelmo
{
namespace
{
constexpr int passRest = 36;                 // steps, for one body and one sun
constexpr int alignmentRest = 51;            // steps, for the whole world
constexpr float laserStart = 0.35f;          // the beam begins this far from its sun
constexpr float innerArea = 0.3f;            // a body nearer to the centre (squared) lines up with everything

bool isOrbital(const World& world) noexcept
{
    return world.controls.field == orbitalField && world.controls.strength > 0.0f;
}

Impact passage(const Body& body, Vec position, Contact contact, float energy, int step) noexcept
{
    return { .position = position, .energy = energy, .speed = length(body.velocity), .note = body.note,
             .contact = contact, .step = step, .material = body.material, .role = body.role };
}

void detectLaser(const World& world, const Body& body, Vec before, Impacts& impacts) noexcept
{
    const Vec origin = world.laserOrigin();
    const Vec beam { std::cos(world.controls.laserAngle), std::sin(world.controls.laserAngle) };
    const float sideBefore = cross(beam, before - origin), side = cross(beam, body.position - origin);
    if (!(sideBefore < 0.0f && side >= 0.0f) && !(sideBefore > 0.0f && side <= 0.0f))
        return;
    const Vec crossing = before + (body.position - before) * (sideBefore / (sideBefore - side));
    if (dot(crossing - origin, beam) > laserStart)
        impacts.add(passage(body, crossing, Contact::orbit,
                            0.25f * world.mass(body) * dot(body.velocity, body.velocity), 12));
}

// On which side of the ray from the centre through one body the other one lies; 0 when that says nothing.
std::int8_t sideOf(Vec one, Vec other) noexcept
{
    if (dot(one, one) < innerArea || dot(other, other) < innerArea || dot(one, other) <= 0.0f)
        return 0;
    return cross(one, other) >= 0.0f ? 1 : -1;
}
} // namespace

void World::detectOrbitalPasses(Body& body, Vec oldPosition, Vec oldVelocity, Impacts& impacts) noexcept
{
    const float squared = dot(body.velocity, body.velocity);
    if (!isOrbital(*this) || squared <= 0.5f)
        return;
    const auto weights = sunWeights();
    const auto suns = sunPositions();
    for (int sun = 0; sun < 4; ++sun)
    {
        if (weights[sun] <= 0.0f || body.sunCooldowns[sun] != 0 || dot(oldPosition - suns[sun], oldVelocity) >= 0.0f
            || dot(body.position - suns[sun], body.velocity) < 0.0f)
            continue;
        impacts.add(passage(body, body.position, Contact::periapsis, 0.35f * mass(body) * squared, 5 * sun));
        body.sunCooldowns[sun] = passRest;
    }
    detectLaser(*this, body, oldPosition, impacts);
}

void World::detectAlignments(Impacts& impacts) noexcept
{
    if (!isOrbital(*this))
        return;
    alignCooldown = std::max(alignCooldown, 1) - 1;
    const Vec centre = laserOrigin();
    for (int i = 0; i < count; ++i)
        for (int j = i + 1; j < count; ++j)
        {
            const std::int8_t side = sideOf(bodies[i].position - centre, bodies[j].position - centre);
            if (side * alignSide[i][j] < 0 && alignCooldown == 0)
            {
                impacts.add({ .position = (bodies[i].position + bodies[j].position) * 0.5f, .energy = 1.5f,
                              .speed = 1.0f, .contact = Contact::alignment, .step = 12 });
                alignCooldown = alignmentRest;
            }
            alignSide[i][j] = side;
        }
}
} // namespace kelmo
