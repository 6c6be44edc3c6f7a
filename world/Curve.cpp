// The Harmonograph: a pen draws a slowly shrinking figure, and sounds where the line turns back or crosses itself.
#include "world/World.h"

#include "common/Turn.h"

#include <algorithm>

namespace kelmo
{
namespace
{
constexpr Vec halfSize { 3.55f, 2.25f };
constexpr int drawnSteps = 4;          // one point of the trail every so many steps
constexpr int freshPoints = 15;        // the newest points never count as a crossing: the tip touches itself
constexpr int crossingRest = 51;       // steps
constexpr int turningRest = 12;
constexpr float faintest = 0.04f;      // a smaller figure turns in silence

// Where the pen's move meets one piece of the trail.
bool meets(Vec start, Vec move, Vec from, Vec to, Vec& meeting) noexcept
{
    const Vec piece = to - from;
    const float area = cross(move, piece);
    if (std::abs(area) < 7.0e-6f)      // as good as parallel
        return false;
    const float alongMove = cross(from - start, piece) / area;
    const float alongPiece = cross(from - start, move) / area;
    meeting = start + move * alongMove;
    return alongMove >= 0.0f && alongMove <= 1.0f && alongPiece >= 0.0f && alongPiece <= 1.0f;
}

// From the newest piece that counts back to the oldest.
bool crossesTrail(const World& world, Vec start, Vec move, Vec& meeting) noexcept
{
    const auto point = [&world](int age) { return world.trail[(world.trailHead + trailLength - age) % trailLength]; };
    for (int age = freshPoints; age < world.trailCount; ++age)
        if (meets(start, move, point(age + 1), point(age), meeting))
            return true;
    return false;
}

// Looks at the latest step alone, and that on every fourth step: about one crossing in four is heard.
void soundCrossing(World& world, const Body& pen, Vec previous, Impacts& impacts) noexcept
{
    const Vec move = pen.position - previous;
    Vec meeting;
    if (world.curveCooldown != 0 || dot(move, move) <= 1.0e-6f || !crossesTrail(world, previous, move, meeting))
        return;
    impacts.add({ .position = meeting, .energy = 1.15f * world.curveAmplitude, .speed = length(pen.velocity),
                  .contact = Contact::curveCross, .step = 12 });
    world.curveCooldown = crossingRest;
}

void extendTrail(World& world, Vec point) noexcept
{
    world.trail[world.trailHead] = point;
    world.trailHead = (world.trailHead + 1) % trailLength;
    world.trailCount = std::min(world.trailCount + 1, trailLength);
}

// `target` is where the figure wants the pen, which the container may have held back.
void soundTurn(const World& world, Body& pen, Vec velocityBefore, Vec target, Impacts& impacts) noexcept
{
    const float size = world.curveAmplitude;
    const bool turnsX = velocityBefore.x * pen.velocity.x < 0.0f && std::abs(target.x) > 3.4f * size;
    const bool turnsY = velocityBefore.y * pen.velocity.y < 0.0f && std::abs(target.y) > 2.1f * size;
    if ((!turnsX && !turnsY) || pen.wallCooldown != 0 || size <= faintest)
        return;
    impacts.add({ .position = pen.position, .energy = 1.5f * size, .speed = length(pen.velocity),
                  .contact = Contact::turn, .step = turnsX ? 0 : 12 });
    pen.wallCooldown = turningRest;
}
} // namespace

void World::stepCurve(Body& pen, Impacts& impacts) noexcept
{
    const Vec before = pen.position, velocityBefore = pen.velocity;
    const float rate = curveRate();
    curvePhases[0] = std::remainder(curvePhases[0] + rate * stepSeconds, (float) fullTurn);
    curvePhases[1] = std::remainder(curvePhases[1] + rate * controls.curveRatio * stepSeconds, (float) fullTurn);
    curveAmplitude *= std::exp(-0.04f * controls.drag * stepSeconds);

    const Vec target { halfSize.x * curveAmplitude * std::cos(curvePhases[0]),
                       halfSize.y * curveAmplitude * std::sin(curvePhases[1]) };
    pen.position = boundary.contain(target, pen.radius);
    pen.velocity = (pen.position - before) * (float) stepsPerSecond;

    curveCooldown = std::max(curveCooldown, 1) - 1;
    if (steps % drawnSteps == 0)
    {
        soundCrossing(*this, pen, before, impacts);
        extendTrail(*this, pen.position);
    }
    soundTurn(*this, pen, velocityBefore, target, impacts);
}

float World::curveRate() const noexcept
{
    return 0.115f * controls.strength + 0.55f;
}
} // namespace kelmo
