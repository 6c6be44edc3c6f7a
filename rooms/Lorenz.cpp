/*
 * Moves two points along the Lorenz equations and sounds a path when it rises through the section
 * height. In Room::step, next computes both new positions without touching the state, listen
 * compares old with new, and the state is replaced last. Path B moves even while it is silent, so
 * switching it on reveals a path already under way.
 */
#include "rooms/Lorenz.h"

#include "common/Turn.h"
#include "rooms/RungeKutta.h"

#include <cmath>

namespace kelmo::lorenz
{
namespace
{
constexpr int scale[] = { 0, 2, 4, 7, 9, 12, 14 };     // semitones, from the left of the attractor to its right

Position next(const Position& p, const Settings& s, double time)
{
    using Numbers = std::array<double, 3>;
    const Numbers to = rungeKutta(Numbers { p.x, p.y, p.z }, time, [&s](const Numbers& now)
    {
        const auto& [x, y, z] = now;
        return Numbers { s.sigma * (y - x), x * (s.rho - z) - y, x * y - s.beta * z };
    });
    return { to[0], to[1], to[2] };
}

// Reports a path that has risen through the section; the farther to the right, the higher its note.
void listen(const Position& before, const Position& now, const Settings& s, int lowestNote, Contact contact,
            Impacts& impacts)
{
    // The end on the section counts and the start does not, so a path that lands exactly on it
    // sounds once. This also makes now.z greater than before.z, which keeps the division below
    // from being by zero.
    if (!(before.z < s.section && s.section <= now.z))
        return;
    const double share = (s.section - before.z) / (now.z - before.z);
    const Position crossing { before.x + share * (now.x - before.x), before.y + share * (now.y - before.y), s.section };
    // Bands are 7 wide from x = -24, and the clamp catches what lies outside. A crossing at x = 10
    // falls in band 4, nine semitones above the lowest note.
    const int band = std::clamp((int) ((crossing.x + 24.0) / 7.0), 0, 6);
    impacts.add({ .position = project(crossing, s.rotation), .energy = 3.2f, .speed = 3.2f,
                  .note = lowestNote + scale[band], .contact = contact });
}
} // namespace

Vec project(const Position& p, float rotation)
{
    const double angle = rotation * fullTurn / 360.0;
    return { (float) ((p.x * std::cos(angle) + p.y * std::sin(angle)) / 7.0), (float) ((26.0 - p.z) / 9.4) };
}

bool Room::configure(const Parameters& p, const Pass& pass)
{
    const float before = settings.separation;
    settings = { p.value("lorenzSigma"), p.value("lorenzRho"), p.value("lorenzBeta"), p.value("lorenzSeparation"),
                 p.value("lorenzSection"), p.value("lorenzSpeed"), p.value("lorenzRotation"), p.isOn("lorenzSecond") };
    // Generation 0 means that reset has not run. Both points would then lie at the origin, where
    // the equations give no motion at all.
    if (pass.restored && state.generation == 0)    // a take that was recorded before anyone had been here
        reset();
    // The separation enters the state through reset alone, so the caller is told when it changes;
    // the other settings act on a running path.
    return settings.separation != before;
}

void Room::reset()
{
    clock = {};
    state = { .a = { 1.0, 1.0, 1.0 }, .b = { 1.0 + settings.separation, 1.0, 1.0 }, .steps = 0,
              .generation = state.generation + 1 };
}

void Room::step(int root, Impacts& impacts)
{
    const double time = roomStep * settings.speed;
    const Position a = next(state.a, settings, time), b = next(state.b, settings, time);
    listen(state.a, a, settings, root + 48, Contact::lorenzA, impacts);
    if (settings.second)
        listen(state.b, b, settings, root + 60, Contact::lorenzB, impacts);
    state = { a, b, state.steps + 1, state.generation };
}

Reading Room::measure() const
{
    const auto& [a, b, steps, generation] = state;
    return { .value = a.z,
             .pitch = 0.13 + 0.68 * std::clamp(a.z / 65.0, 0.0, 1.0) + 0.25 * std::tanh(std::log(settings.sigma / 10.0)),
             .level = 0.25 + std::abs(a.x) / 30.0,
             .brightness = 0.13 + std::abs(a.z - b.z) / 30.0 + std::abs(settings.sigma * (a.y - a.x)) / 200.0,
             .pan = a.x / 27.0 };
}

void Room::archive(Archive& archive)
{
    for (Position* const point : { &state.a, &state.b })
    {
        archive(point->x, point->y, point->z);
        archive.require(std::max({ std::abs(point->x), std::abs(point->y), std::abs(point->z) }) < 200.0);
    }
    archive(state.steps, state.generation);
}
} // namespace kelmo::lorenz
