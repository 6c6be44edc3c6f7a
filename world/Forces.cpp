// What pulls at the Particle Lab's bodies: gravity with wind, water and a vortex, springs, suns, charges or a magnet.
#include "world/World.h"

#include <algorithm>

namespace kelmo
{
namespace
{
// Works out how a body or an empty point is accelerated under the field chosen in controls.field.
// accelerationFor serves a body and fieldAt a probe point; both hand over to orbitalAcceleration,
// built on sunWeights and sunPositions, or to gravityAt, which takes the results of gravity and
// windVectors. The methods only read controls and bodies and return values, so they can be asked
// repeatedly within a step. In world coordinates y grows in the direction of unturned gravity.
constexpr Vec loneSunRest { -0.72f, 0.0f };     // where sun A stands until the player moves it
constexpr float waterLevel = 0.58f;
constexpr Vec vortexCentre { 1.45f, 0.36f };
constexpr float vortexArea = 2.25f;             // its radius squared
constexpr float primaryWeight = 0.63f;          // of sun A once another sun shines

// The direction to the source over the squared distance. The softening keeps a near miss from becoming a slingshot.
Vec inverseSquare(Vec away, float softening) noexcept
{
    // `away` runs from the source to the point, so a positive factor repels and a negative one
    // attracts. With 0.48 away and a softening of 0.36, squared is 0.36 and the result 0.48 /
    // 0.216 = 2.2, where the bare law gives 4.3. At the source itself the result is zero, without
    // a division by zero.
    const float squared = dot(away, away) + softening * softening;
    return away * (1.0f / (std::sqrt(squared) * squared));
}

// Of a unit charge at that distance on another one.
Vec coulomb(Vec away) noexcept { return inverseSquare(away, 0.36f); }

bool sunAIsAlone(const Controls& controls) noexcept
{
    // Exact zeros: a repelling sun, with a negative weight, is company too.
    return controls.binary == 0.0f && controls.sunCWeight == 0.0f && controls.sunDWeight == 0.0f;
}

// A body at rest in a zone is heard at half strength, a fast one fully; at the edge of the zone it fades.
float presence(const WindZone& zone, const Body& body) noexcept
{
    const Vec offset = body.position - zone.centre;
    // Distance to the nearest edge, negative outside, which the clamp below turns into silence.
    const float inside = std::min(zone.halfWidth - std::abs(offset.x), zone.halfHeight - std::abs(offset.y));
    const float depth = std::clamp(inside / std::min(zone.halfWidth, zone.halfHeight), 0.0f, 1.0f);
    return (std::min(length(body.velocity) * 0.125f, 1.0f) * 0.52f + 0.48f) * depth;
}

// The force along the line through both bodies, in the frame that turns with them: zero at the collinear points.
double collinearForce(double x, double share) noexcept
{
    // Distances are in units of the gap between both bodies, with the barycentre at 0: the primary
    // stands at -share, the secondary at 1 - share.
    const double toPrimary = x + share, toSecondary = x - 1.0 + share;
    return x - (1.0 - share) * toPrimary / std::pow(std::abs(toPrimary), 3.0)
             - share * toSecondary / std::pow(std::abs(toSecondary), 3.0);
}

// The force rises through its only zero between the bounds.
double collinearPoint(double low, double high, double share) noexcept
{
    for (int halving = 0; halving < 46; ++halving)
    {
        // A negative force means that the zero lies higher, so the lower bound moves up. 46
        // halvings shrink a gap of 3 to about 4e-14.
        const double middle = 0.5 * (low + high);
        (collinearForce(middle, share) < 0.0 ? low : high) = middle;
    }
    return 0.5 * (low + high);
}
} // namespace

std::array<float, 4> World::sunWeights() const noexcept
{
    // With sunAWeight and binary both 1 and the rest 0 this gives 0.63, 0.53, 0, 0; with binary at
    // 0, sun A returns to 1.
    return { controls.sunAWeight * (sunAIsAlone(controls) ? 1.0f : primaryWeight), controls.binary * 0.53f,
             controls.sunCWeight * 0.53f, controls.sunDWeight * 0.53f };
}

std::array<Vec, 4> World::sunPositions() const noexcept
{
    std::array<Vec, 4> positions = controls.suns;
    const Vec moved = positions[0] - loneSunRest;
    // A lone sun A still at its rest place is treated as standing in the centre. The tolerance is
    // about 0.0003, less than the 0.001 step of its sliders, so a single step counts as moved.
    if (sunAIsAlone(controls) && dot(moved, moved) < 1.0e-7f)
        positions[0] = {};
    return positions;
}

Vec World::laserOrigin() const noexcept
{
    const auto weights = sunWeights();
    // The first sun with any weight, even a repelling one; with none shining, the centre.
    const auto shining = std::find_if(weights.begin(), weights.end(), [](float weight) { return weight != 0.0f; });
    return shining == weights.end() ? Vec {} : sunPositions()[shining - weights.begin()];
}

Vec World::orbitalAcceleration(Vec point) const noexcept
{
    const auto weights = sunWeights();
    const auto positions = sunPositions();
    Vec sum;
    for (int k = 0; k < 4; ++k)
        if (weights[k] != 0.0f)
            sum = sum + inverseSquare(point - positions[k], 0.28f) * (weights[k] * (-6.0f * controls.strength));
    return sum;
}

float World::orbitTide(Vec point) const noexcept
{
    const Vec aside { 0.18f, 0.0f };
    // Two samples 0.36 apart along x: what is equal at both cancels, and only the unevenness of
    // the pull remains.
    return length(orbitalAcceleration(point + aside) - orbitalAcceleration(point - aside));
}

Vec World::gravity(float lookAhead) const noexcept
{
    // lookAhead is the time until the moment asked for, so a spinning gravity can be sampled ahead
    // of the current rotation. Angle 0 points along +y.
    const float angle = rotation + controls.angle + lookAhead * controls.gravitySpin;
    return Vec { std::sin(angle), std::cos(angle) } * controls.strength;
}

std::array<Vec, 3> World::windVectors() const noexcept
{
    std::array<Vec, 3> wind;
    // Idle zones keep a zero vector, which lets gravityAt add it without asking for the strength
    // again.
    for (int k = 0; k < 3; ++k)
        if (controls.wind[k].strength != 0.0f)
            wind[k] = controls.wind[k].acceleration();
    return wind;
}

Vec World::gravityAt(Vec point, const Body& body, Vec pull, const std::array<Vec, 3>& wind) const noexcept
{
    Vec sum = pull;
    if (controls.buoyancy && point.y > waterLevel)
    {
        const float depth = std::min((point.y - waterLevel) * 1.5f, 1.0f);
        // Only the pull is reduced, before wind and vortex are added, so water does not weaken
        // those. At y = 0.98 the depth is 0.6; a density of 2.2 leaves 1 - 0.6 * 1.1 / 2.2 = 0.7
        // of the pull. Fully immersed, a density below 1.1 reverses it.
        sum = pull * (1.0f - depth * 1.1f / surface(bodyMaterial(body)).density);
    }
    for (int k = 0; k < 3; ++k)
        if (controls.wind[k].contains(point))
            sum = sum + wind[k];

    const Vec arm = point - vortexCentre;
    const float squared = dot(arm, arm);
    if (squared < vortexArea)
        sum = sum + quarterTurn(arm) * ((1.0f - squared / vortexArea) * controls.vortex);
    return sum;
}

Vec World::fieldAt(Vec point) const noexcept
{
    switch (controls.field)
    {
        case springField:   return point * -controls.strength;
        case orbitalField:  return orbitalAcceleration(point);
        case magneticField: return {};   // it only acts on what moves
        case chargeField:
        {
            Vec sum;
            // A probe of unit charge feels every body; there is none to leave out, unlike in
            // accelerationFor.
            for (int k = 0; k < count; ++k)
                sum = sum + coulomb(point - bodies[k].position) * (controls.strength * bodies[k].charge);
            return sum;
        }
        default: return gravityAt(point, Body {}, gravity(), windVectors());
    }
}

Vec World::accelerationFor(int index, Vec position, Vec velocity, float lookAhead) const noexcept
{
    const Body& body = bodies[index];
    switch (controls.field)
    {
        case gravityField:  return gravityAt(position, body, gravity(lookAhead), windVectors());
        case springField:   return position * -controls.strength;
        case orbitalField:  return orbitalAcceleration(position);
        // Always at right angles to the velocity, so it bends the path and does no work.
        case magneticField: return quarterTurn(velocity) * (body.charge * controls.strength * 0.28f / mass(body));
        case chargeField:
        {
            Vec force;
            for (int k = 0; k < count; ++k)
                if (k != index)
                    force = force + coulomb(position - bodies[k].position)
                                        * (controls.strength * body.charge * bodies[k].charge);
            return force * (1.0f / mass(body));
        }
        default: return {};
    }
}

std::array<Vec, maxBodies> World::chargeAccelerations() const noexcept
{
    std::array<Vec, maxBodies> sums;
    for (int i = 0; i < count; ++i)
        for (int j = i + 1; j < count; ++j)
        {
            // Each pair is worked out once and applied with opposite signs, so three bodies take
            // three evaluations instead of six. The field is not checked here.
            const Vec force = coulomb(bodies[i].position - bodies[j].position)
                                  * (bodies[i].charge * bodies[j].charge * controls.strength);
            sums[i] = sums[i] + force * (1.0f / mass(bodies[i]));
            sums[j] = sums[j] - force * (1.0f / mass(bodies[j]));
        }
    return sums;
}

Vec World::accelerationAt(int index) const noexcept
{
    return accelerationFor(index, bodies[index].position, bodies[index].velocity, 0.0f);
}

std::array<float, 3> World::windOccupancy() const noexcept
{
    std::array<float, 3> occupancy {};
    if (controls.field != gravityField)
        return occupancy;
    for (int k = 0; k < 3; ++k)
    {
        // Each body fills a share of what is still free, so the sum cannot pass 1: two bodies of
        // 0.5 give 0.75.
        for (int i = 0; i < count && controls.wind[k].strength != 0.0f; ++i)
            occupancy[k] += (1.0f - occupancy[k]) * presence(controls.wind[k], bodies[i]);
        occupancy[k] *= std::min(std::abs(controls.wind[k].strength) / 18.0f, 1.0f);
    }
    return occupancy;
}

std::array<Vec, 5> World::lagrangePoints(Vec primary, Vec secondary, float weight) noexcept
{
    // The secondary's part of the total weight: 0.53 gives 0.53 / 1.16 = 0.457. The 0.63 equals
    // primaryWeight and must change with it. The search below needs a share between 0 and 1.
    const double share = weight / (0.63 + weight);
    // Keeps the bounds off both bodies, where the force has no finite value.
    const double margin = 1.0e-7;
    const double collinear[] = { collinearPoint(-share + margin, 1.0 - share - margin, share),
                                 collinearPoint(1.0 - share + margin, 3.0, share),
                                 collinearPoint(-3.0, -share - margin, share) };
    const Vec axis = secondary - primary;
    const Vec barycentre = primary + axis * (float) share;
    const Vec middle = (primary + secondary) * 0.5f;
    // The height of an equilateral triangle over the axis, for the two points off the line.
    const Vec apex = quarterTurn(axis) * 0.8660254f;

    return { barycentre + axis * (float) collinear[0], barycentre + axis * (float) collinear[1],
             barycentre + axis * (float) collinear[2], middle + apex, middle - apex };
}
} // namespace kelmo
