// The Chaos Pendulum: two rigid arms, one hanging from the other; each sounds when it swings over the top.
#include "world/World.h"

#include <algorithm>
#include <numbers>

namespace kelmo
{
namespace
{
constexpr float pi = std::numbers::pi_v<float>;
constexpr int flipRest = 10;           // steps
constexpr float fastestSwing = 200.0f; // rad/s; steps of this length cannot follow a faster one

using Pair = std::array<float, 2>;     // one value for the upper arm, one for the lower

Pair operator+(Pair a, Pair b) noexcept { return { a[0] + b[0], a[1] + b[1] }; }
Pair operator*(Pair a, float scale) noexcept { return { a[0] * scale, a[1] * scale }; }

struct Forces
{
    float weights;      // 1 + upper mass / lower mass
    float gravity;      // over the length of an arm
    float down;         // the angle towards which gravity pulls
    float damping;

    Pair accelerations(Pair angles, Pair rates) const noexcept
    {
        const float bend = angles[0] - angles[1], s = std::sin(bend), c = std::cos(bend);
        const float lowerPull = gravity * std::sin(angles[1] - down);
        const float upper = (-weights * gravity * std::sin(angles[0] - down) - rates[1] * rates[1] * s
                             - c * (rates[0] * rates[0] * s - lowerPull))
                            / (weights - c * c);
        const float lower = rates[0] * rates[0] * s - lowerPull - upper * c;
        return { upper + damping * rates[0], lower + damping * rates[1] };
    }
};

// Fourth-order Runge-Kutta: a simpler rule would add energy to the wild swings until the pendulum never rests.
void swing(std::array<float, 4>& pendulum, const Forces& forces) noexcept
{
    constexpr float dt = stepSeconds, half = stepSeconds * 0.5f;
    const Pair angles { pendulum[0], pendulum[1] }, rates { pendulum[2], pendulum[3] };

    const Pair k1 = forces.accelerations(angles, rates);
    const Pair rates2 = rates + k1 * half;
    const Pair k2 = forces.accelerations(angles + rates * half, rates2);
    const Pair rates3 = rates + k2 * half;
    const Pair k3 = forces.accelerations(angles + rates2 * half, rates3);
    const Pair rates4 = rates + k3 * dt;
    const Pair k4 = forces.accelerations(angles + rates3 * dt, rates4);

    const Pair newAngles = angles + (rates + rates2 * 2.0f + rates3 * 2.0f + rates4) * (dt / 6.0f);
    const Pair newRates = rates + (k1 + k2 * 2.0f + k3 * 2.0f + k4) * (dt / 6.0f);
    // A heavy lower bob can whip a light upper one round ever faster, up to infinity: there both start anew from rest.
    const bool follows = std::abs(newRates[0]) < fastestSwing && std::abs(newRates[1]) < fastestSwing;
    pendulum = follows ? std::array { newAngles[0], newAngles[1], newRates[0], newRates[1] }
                       : std::array { angles[0], angles[1], 0.0f, 0.0f };
}

float turnsOverTop(float angle) noexcept
{
    return std::floor((angle + pi) / (2.0f * pi));
}

void soundFlip(World& world, int arm, Impacts& impacts) noexcept
{
    if (world.pendulumCooldown != 0)
        return;
    const Body& bob = world.bodies[arm];
    const float squared = dot(bob.velocity, bob.velocity);
    impacts.add({ .position = bob.position, .energy = 0.5f * world.mass(bob) * squared, .speed = std::sqrt(squared),
                  .contact = Contact::pendulum, .step = 12 * arm });
    world.pendulumCooldown = flipRest;
}
} // namespace

void World::stepDoublePendulum(Impacts& impacts) noexcept
{
    if (heldId == bodies[0].id || heldId == bodies[1].id)   // the player's hand moves it
        return;
    const Forces forces { .weights = 1.0f + mass(bodies[0]) / mass(bodies[1]),
                          .gravity = controls.field == gravityField ? controls.strength / pendulumArm : 0.0f,
                          .down = controls.angle + rotation,
                          .damping = -0.07f * controls.drag };
    const Pair before { turnsOverTop(pendulum[0]), turnsOverTop(pendulum[1]) };
    swing(pendulum, forces);
    showDoublePendulum();

    pendulumCooldown = std::max(pendulumCooldown, 1) - 1;
    for (int arm = 0; arm < 2; ++arm)
    {
        if (turnsOverTop(pendulum[arm]) != before[arm])
            soundFlip(*this, arm, impacts);
        pendulum[arm] = std::remainder(pendulum[arm], 2.0f * pi);
    }
}
} // namespace kelmo
