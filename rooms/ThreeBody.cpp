/*
 * Flies a probe in the turning frame of two bodies and reports impacts and crossings of a
 * horizontal line. Each room step is cut into short Runge-Kutta steps, finer near a body; after
 * each one, ends looks for an impact or an escape, and only a probe still flying is tested by
 * crossSection. Both compare the motion before with state.probe, so the probe must be moved first.
 * Every new flight goes through start, whether it comes from reset, a key or a throw. Positions
 * are in the frame's own units; toMap is applied only to what is shown or sounded.
 */
#include "rooms/ThreeBody.h"

#include <cmath>

namespace kelmo::threeBody
{
namespace
{
constexpr double mapScale = 3.05, mapCentre = 0.13;
constexpr double lostAt = 4.0;                 // from the centre of mass
constexpr float fastestLaunch = 30.0f;         // no throw in the window comes near; a take cannot hold a probe beyond 50

double distanceTo(const Body& body, double x, double y) { return std::hypot(x - body.x, y); }

// In a body's centre the pull would have no limit.
double flooredDistance(const Body& body, const Motion& probe)
{
    return std::max(distanceTo(body, probe.x, probe.y), body.radius);
}

// How fast each part of a motion changes.
Motion rateOf(const Motion& probe)
{
    // The pull of the bodies is added below; x and y here are the centrifugal part, and the terms
    // with 2 are the Coriolis part, which turns the velocity without changing the speed.
    Motion rate { probe.vx, probe.vy, probe.x + 2.0 * probe.vy, probe.y - 2.0 * probe.vx };
    for (const Body& body : { earth, moon })
    {
        const double distance = flooredDistance(body, probe);
        const double pull = body.mass / (distance * distance * distance);
        rate.vx -= pull * (probe.x - body.x);
        rate.vy -= pull * probe.y;
    }
    return rate;
}

Motion along(const Motion& from, const Motion& rate, double time)
{
    return { from.x + time * rate.x, from.y + time * rate.y, from.vx + time * rate.vx, from.vy + time * rate.vy };
}

// Runge-Kutta of the fourth order.
Motion moved(const Motion& from, double time)
{
    const Motion a = rateOf(from);
    const Motion b = rateOf(along(from, a, 0.5 * time));
    const Motion c = rateOf(along(from, b, 0.5 * time));
    const Motion d = rateOf(along(from, c, time));
    // The two slopes at half time count double, and the weights 1, 2, 2, 1 add up to 6.
    const auto mean = [&](double Motion::* part) { return (a.*part + 2.0 * b.*part + 2.0 * c.*part + d.*part) / 6.0; };
    return along(from, { mean(&Motion::x), mean(&Motion::y), mean(&Motion::vx), mean(&Motion::vy) }, time);
}

// Short ones near a body, where the way bends.
double stepLength(const Motion& probe)
{
    const double nearest = std::min(distanceTo(earth, probe.x, probe.y), distanceTo(moon, probe.x, probe.y));
    // The upper limit holds from a distance of about 0.139 on; at 0.1 the step is 0.0018. The
    // lower one is met only at about the Moon's radius, and keeps the loop in step from crawling.
    return std::clamp(0.018 * nearest, 8.0e-5, 0.0025);
}

// A step can jump over a body, so the way between its ends counts.
bool hits(const Body& body, const Motion& from, const Motion& to)
{
    const double dx = to.x - from.x, dy = to.y - from.y;
    const double squared = dx * dx + dy * dy;
    // Share of the way at which it comes closest to the body, whose y is 0. The clamp keeps that
    // point between the ends, and a probe that did not move is tested where it stands.
    const double share = squared > 0.0 ? std::clamp(((body.x - from.x) * dx - from.y * dy) / squared, 0.0, 1.0) : 0.0;
    return distanceTo(body, from.x + share * dx, from.y + share * dy) <= body.radius;
}
} // namespace

// Twice the pull's potential plus the centrifugal part, minus the speed squared. It uses the same
// floored distance as rateOf, so it stays finite inside a body.
double jacobi(const Motion& probe)
{
    return probe.x * probe.x + probe.y * probe.y + 2.0 * earth.mass / flooredDistance(earth, probe)
           + 2.0 * moon.mass / flooredDistance(moon, probe) - probe.vx * probe.vx - probe.vy * probe.vy;
}

Vec toMap(double x, double y) { return { (float) ((x - mapCentre) * mapScale), (float) (-mapScale * y) }; }
Vec fromMap(Vec place) { return { (float) (place.x / mapScale + mapCentre), (float) (-place.y / mapScale) }; }

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    const Settings before = settings;
    // A parameter that steps through 0 stops a little beside it. There the line would sound as the probe leaves it.
    const float section = std::round(1000.0f * p.value("probeSection")) / 1000.0f;
    settings = { p.whole("probePreset"), p.value("probeSpeed"), p.value("probeKick"), section };
    // Orbit and kick matter only in reset, so only they count as a change here; speed and section
    // act on the flight under way.
    return settings.orbit != before.orbit || settings.kick != before.kick;
}

void Room::start(const Motion& probe)
{
    clock = {};
    // launches is read from the old state before it is replaced, so the count goes on through
    // every reset.
    state = { .probe = probe, .steps = 0, .launches = state.launches + 1, .running = true };
}

void Room::reset()
{
    Motion probe = orbits[settings.orbit].start;
    // The kick goes into vy whatever the orbit; it is a sideways push for a start on the x axis.
    probe.vy += settings.kick;
    start(probe);
}

void Room::launch(const Gesture& gesture, Impacts&)
{
    // A start beyond lostAt would end at once. The drag is taken as the velocity, in the same
    // units as the flight.
    if (length(gesture.point) < lostAt && length(gesture.drag) < fastestLaunch)
        start({ gesture.point.x, gesture.point.y, gesture.drag.x, gesture.drag.y });
}

void Room::step(int root, Impacts& impacts)
{
    if (!state.running)
        return;
    for (double rest = roomStep * settings.speed; rest > 0.0 && state.running;)
    {
        const Motion before = state.probe;
        // The last piece is exactly the rest, so the loop ends at 0 and a room step covers its
        // full time.
        const double time = std::min(stepLength(before), rest);
        state.probe = moved(before, time);
        state.running = !ends(before, root, impacts);
        // The piece that ends a flight sounds no crossing, even if it also passes the line.
        if (state.running)
            crossSection(before, root, impacts);
        rest -= time;
    }
    ++state.steps;
}

bool Room::ends(const Motion& before, int root, Impacts& impacts) const
{
    for (const Body& body : { earth, moon })
        if (hits(body, before, state.probe))
        {
            impacts.add({ .position = toMap(state.probe.x, state.probe.y), .energy = 7.5f, .speed = 7.5f,
                          .note = root + body.note, .contact = Contact::probeImpact });
            return true;
        }
    // An escape ends the flight in silence.
    return std::hypot(state.probe.x, state.probe.y) > lostAt;
}

void Room::crossSection(const Motion& before, int root, Impacts& impacts) const
{
    const Motion& now = state.probe;
    const double line = settings.section;
    // The line belongs to the end of a step, not to its beginning: a probe that lands on it sounds
    // once, and one that starts on it is silent.
    const bool rises = before.y < line && line <= now.y;
    if (!rises && !(before.y > line && line >= now.y))
        return;
    // Never divides by 0, since before.y is off the line and now.y is on it or past it. From
    // -0.001 to 0.003 with the line at 0, the share is 0.25.
    const double share = (line - before.y) / (now.y - before.y);
    impacts.add({ .position = toMap(share * (now.x - before.x) + before.x, line), .energy = 3.5f, .speed = 3.5f,
                  .note = root + (rises ? 67 : 60), .contact = Contact::probeSection });
}

Reading Room::measure() const
{
    const Motion& probe = state.probe;
    const double energy = jacobi(probe), speed = std::hypot(probe.vx, probe.vy);
    const double gateway = jacobi({ lagrangePoints[0].x, 0.0, 0.0, 0.0 });    // below it the Moon is in reach
    // At the gateway and speed 1 both tanh are 0, and the pitch is 0.52; speed 2 adds 0.17 * 0.6,
    // about 0.1.
    return { .value = energy,
             .pitch = 0.52 + 0.38 * std::tanh((energy - gateway) / 0.24) + 0.17 * std::tanh(std::log(settings.speed)),
             .level = speed / 3.0 + 0.3,
             .brightness = speed / 1.5,
             .pan = 0.55 * probe.x };
}

void Room::archive(Archive& archive)
{
    auto& [x, y, vx, vy] = state.probe;
    archive(x, y, vx, vy, state.steps, state.launches, state.running);
    // Wider than lostAt: even at a speed of 50, a step of 0.0025 carries the probe only 0.125
    // beyond 4.
    archive.require(std::hypot(x, y) < 5.0 && std::hypot(vx, vy) < 50.0);
}
} // namespace kelmo::threeBody
