/*
 * Works out how long three beads take down their tracks, then plays the race against those times.
 * compute turns the settings into a Model: for a race, a table of arrival times per lane by
 * numerical integration; for the trough, times in closed form. beadAt reads the Model backwards,
 * from a time to a place and speed, and the sounds, the reading and the picture all go through it.
 * configure has to fill the Model before release, which starts a race only if some lane has a
 * duration; step then moves the time on and reports gates and arrivals.
 */
#include "rooms/CycloidRace.h"

#include "common/Turn.h"

#include <cmath>
#include <numbers>

namespace kelmo::cycloid
{
namespace
{
// Moment of inertia over mass times radius squared, in the order of the body choices. Rolling
// divides the pull by one plus this: a solid sphere gets 9.81 / 1.4 = 7.01 m/s squared.
constexpr double relativeInertia[] = { 0.0, 0.4, 0.5, 1.0 };   // by body
constexpr double longestTime = 600.0;                          // seconds; the slowest of all races takes 595

// Where a rising function of 0 to 1 crosses: to the last digit that counts.
template <typename IsBelow> double bisect(IsBelow isBelow)
{
    // 44 halvings leave an interval of about 6e-14. Without a crossing the result lies next to 0
    // or 1. The ends themselves are never tried, so the caller's function may be undefined there.
    double low = 0.0, high = 1.0;
    for (int i = 0; i < 44; ++i)
        (isBelow((low + high) / 2.0) ? low : high) = (low + high) / 2.0;
    return (low + high) / 2.0;
}

// The one that ends at the finish.
Arc arcOf(const Settings& s)
{
    // Width over depth of a cycloid depends on the angle alone, as the radius cancels out, and it
    // rises all the way through a turn. So the angle is found first. The default 7 / 3.2 = 2.19 is
    // more than the pi / 2 of half a turn: that track dips below the finish and climbs back to it.
    const double slope = (double) s.span / s.height;
    const auto half = [](double theta) { return std::sin(theta / 2.0); };
    const double turned = bisect([&](double share)
    {
        const double theta = fullTurn * share;
        return (theta - std::sin(theta)) / (2.0 * half(theta) * half(theta)) < slope;
    });
    const double theta = fullTurn * turned;
    // The depth at the finish is 2 r sin²(theta / 2); setting it to the height gives the radius.
    return { theta, s.height / (2.0 * half(theta) * half(theta)) };
}

// Metres of way for one unit of the curve's parameter.
double stretch(const Settings& s, const Arc& arc, std::size_t lane, double share)
{
    if (lane == 0)
        return arc.theta * 2.0 * arc.radius * std::sin(share * arc.theta / 2.0);
    if (lane == 1)
        return std::sqrt(s.span * s.span + s.height * s.height);
    // Derivative of the bend in racePoint, with its factor 2 taken out to the return. The two must
    // change together, or times and places no longer agree.
    const double x = ((1.0 - 2.0 * s.curve.x) * share + s.curve.x) * s.span;
    const double y = ((1.0 - 2.0 * s.curve.y) * share + s.curve.y) * s.height;
    return 2.0 * std::sqrt(x * x + y * y);
}

double speedAt(const Settings& s, const Model& model, double depth)
{
    // Conservation of energy: the speed depends on the depth alone, not on the track. From rest it
    // is 0 at the top, so nobody may divide by it there.
    return std::sqrt((double) s.launchSpeed * s.launchSpeed + 2.0 * model.acceleration * depth);
}

// Adds up way / speed along the curve. Steps of the parameter's root keep the start from rest finite.
void fillRaceLane(const Settings& s, const Model& model, std::size_t index, Lane& lane)
{
    constexpr double node = 0.28867513459481287;               // Gauss and Legendre's two points in a step
    const auto slowness = [&](double root)
    {
        // The time is the integral of way / speed over the share; with share = root² this brings
        // in the factor 2 root. On a straight track from rest the speed grows like root as well,
        // so the quotient stays finite near the start.
        const double share = root * root;
        return 2.0 * root * stretch(s, model.arc, index, share)
               / speedAt(s, model, racePoint(s, model.arc, index, share).y);
    };
    for (std::size_t i = 0; i < Lane::steps; ++i)
    {
        // Both points lie inside the step, so the start, where the speed may be 0, is never
        // evaluated. Entry 0 is not written here and must already be 0.
        const double middle = (double) i + 0.5;
        lane.times[i + 1] = lane.times[i]
                            + (slowness((middle + node) / Lane::steps) + slowness((middle - node) / Lane::steps))
                                  / (2.0 * Lane::steps);
    }
    lane.duration = lane.times.back();

    const double atGate = bisect([&](double share) { return racePoint(s, model.arc, index, share).x < s.gate * s.span; });
    // The table is even in the root, not in the share. On the straight track a gate at 0.35 gives
    // 0.5916 * 384 = 227.18: entry 227 and 18 % of the way to the next. The limit on i keeps i + 1
    // inside the table.
    const double place = std::sqrt(atGate) * Lane::steps;
    const auto i = std::min((std::size_t) place, (std::size_t) Lane::steps - 1);
    lane.gateTime = lane.times[i] + (lane.times[i + 1] - lane.times[i]) * (place - (double) i);
}

// A cycloid's beads swing like springs: all take the same time.
void fillTroughLanes(const Settings& s, Model& model)
{
    constexpr float middle = 0.015f;                           // a bead that starts so close to it does not run
    // The way from the middle is 2 * height * place, and the pull back is proportional to it,
    // hence a pure sine swing. With the defaults this is 1.238 radians per second, and the quarter
    // swing to the middle takes 1.27 s from any start.
    model.frequency = std::sqrt(model.acceleration / (2.0 * s.height));
    // The gate is a share of the half width, but the beads are placed along the arc, so it is
    // converted: 0.35 of the width becomes about 0.279 of the arc.
    const double gate = bisect([&](double place)
    {
        return troughPoint(s, (float) place).x < s.gate * s.height * std::numbers::pi_v<float> / 2.0f;
    });
    for (std::size_t i = 0; i < model.lanes.size(); ++i)
    {
        const double start = std::abs(s.starts[i]);
        model.lanes[i].duration = start >= middle ? std::numbers::pi / (2.0 * model.frequency) : 0.0;
        // Solves start * cos(frequency * t) = gate. By default bead A, from 0.82, passes after
        // 0.99 s. A bead that starts inside the gate never crosses it and keeps 0; dropping the
        // test would give acos a value above 1.
        model.lanes[i].gateTime = start > gate ? std::acos(gate / start) / model.frequency : 0.0;
    }
}

bool isSameTrack(const Settings& a, const Settings& b)
{
    // The gate is left out, since configure compares it by itself, and so is the clock, which
    // changes no track. The modes are equal by the time the next line asks a for its own.
    const bool sameFall = a.mode == b.mode && a.body == b.body && a.height == b.height && a.gravity == b.gravity
                          && a.launchSpeed == b.launchSpeed;
    return sameFall && (a.inTrough() ? a.starts == b.starts : a.span == b.span && a.curve == b.curve);
}

// What sounds when a bead comes to a gate, and when it arrives: the louder the faster.
struct Cue
{
    Contact contact;                                           // of the first lane
    int interval;
    // The strength is base + share * tanh(speed / slow): base for a bead at rest, and never more
    // than base + share. An arrival at 5 m/s gives 0.45 + 0.3 * 0.76 = 0.68, before the key's
    // velocity.
    float base, share, slow;
};
constexpr Cue atGate { Contact::cycloidGateA, 60, 0.33f, 0.22f, 4.0f };
constexpr Cue onArrival { Contact::cycloidFinishA, 72, 0.45f, 0.3f, 5.0f };

Vec onMap(const Settings& s, Vec place)
{
    // Both modes end up at -0.5 to 0.5 from start to finish or rim to rim: the trough is pi *
    // height wide and already centred, the race counts from its start. A cycloid that dips below
    // the finish goes beyond the map's lower edge.
    const float x = s.inTrough() ? place.x / (std::numbers::pi_v<float> * s.height) : place.x / s.span - 0.5f;
    return { x * mapSize.x, (place.y / s.height - 0.5f) * mapSize.y };
}
} // namespace

// It is 0 when no bead runs, as with three trough beads near the middle; release then starts
// nothing.
double Model::duration() const { return std::max({ lanes[0].duration, lanes[1].duration, lanes[2].duration }); }

Vec racePoint(const Settings& s, const Arc& arc, std::size_t lane, double share)
{
    if (lane == 0)
    {
        const double angle = share * arc.theta, half = std::sin(angle / 2.0);
        return { (float) (arc.radius * (angle - std::sin(angle))), (float) (2.0 * arc.radius * half * half) };
    }
    // A quadratic Bézier curve from 0 to 1 with one handle. With handles from 0 to 1 it never
    // turns back, which the search for the gate along x relies on.
    const auto bend = [share](float handle) { return 2.0 * handle * share * (1.0 - share) + share * share; };
    const Vec shares = lane == 1 ? Vec { (float) share, (float) share }
                                 : Vec { (float) bend(s.curve.x), (float) bend(s.curve.y) };
    return { shares.x * s.span, shares.y * s.height };
}

Vec troughPoint(const Settings& s, double place)
{
    // The place is the sine of the track's angle. 0 gives the bottom at full height, 1 and -1 the
    // rims at depth 0. The limit keeps rounding from pushing asin out of its range.
    const auto u = (float) std::clamp(place, -1.0, 1.0);
    const float angle = std::asin(u);
    return { 0.5f * s.height * (2.0f * angle + std::sin(2.0f * angle)), s.height * (1.0f - u * u) };
}

void compute(const Settings& s, Model& model)
{
    renew(model);
    // Has to come before the lanes, which divide by speeds or frequencies made from it; likewise
    // the arc below, which the cycloid lane reads.
    model.acceleration = s.gravity / (1.0 + relativeInertia[s.body]);
    if (s.inTrough())
    {
        fillTroughLanes(s, model);
        return;
    }
    model.arc = arcOf(s);
    for (std::size_t i = 0; i < model.lanes.size(); ++i)
        fillRaceLane(s, model, i, model.lanes[i]);
}

Bead beadAt(const Settings& s, const Model& model, std::size_t index, double time)
{
    const Lane& lane = model.lanes[index];
    const double now = std::clamp(time, 0.0, lane.duration);
    if (s.inTrough())
    {
        const double start = s.starts[index], angle = model.frequency * now;
        // From the duration on, the place is exactly the middle rather than cos's rounded
        // remainder. A bead that does not run has duration 0, so it sits in the middle with speed
        // 0.
        return { troughPoint(s, time < lane.duration ? start * std::cos(angle) : 0.0),
                 (float) (std::sin(angle) * model.frequency * 2.0 * std::abs(start) * s.height) };
    }
    double root = time >= lane.duration ? 1.0 : 0.0;
    if (time > 0.0 && time < lane.duration)
    {
        // The time is above entry 0 and below the last one, so there is an entry on either side
        // and the two differ. The fraction between them is linear in the root, as the table is.
        const auto next = std::upper_bound(lane.times.begin(), lane.times.end(), time);
        const double before = *std::prev(next);
        root = ((double) (next - lane.times.begin()) - 1.0 + (time - before) / (*next - before)) / Lane::steps;
    }
    const Vec place = racePoint(s, model.arc, index, root * root);
    return { place, (float) speedAt(s, model, place.y) };
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    // The clock takes effect on every call, even when the rest is held back, because it only
    // scales how fast step moves the time.
    settings.clock = p.value("cycloidClock");
    const Settings chosen {
        .span = p.value("cycloidSpan"),
        .height = p.value("cycloidHeight"),
        .gravity = p.value("cycloidGravity"),
        .launchSpeed = p.value("cycloidInitialSpeed"),
        .curve = { p.value("cycloidCurveX"), p.value("cycloidCurveY") },
        .starts = { p.value("cycloidStartA"), p.value("cycloidStartB"), p.value("cycloidStartC") },
        .mode = p.whole("cycloidMode"),
        .body = p.whole("cycloidBody"),
        .gate = p.value("cycloidGate"),
        .clock = settings.clock,
    };
    // To work out the tracks takes longer than a sample. A single change counts at once, but of a host's curve only one
    // value for each picture.
    mayRebuild |= pass.pictureDue || pass.entered || pass.restored;
    const bool isNew = model.acceleration == 0.0 || !isSameTrack(chosen, settings);
    // The permission is used up only when something has changed. A change that is held back leaves
    // the settings as they were, so the next call still sees the difference. A moved gate alone
    // recomputes the model too, but returns false.
    if ((!isNew && chosen.gate == settings.gate) || !std::exchange(mayRebuild, false))
        return false;
    settings = chosen;
    compute(settings, model);
    return isNew && !state.running;            // a race goes on, on the new tracks
}

void Room::reset()
{
    state = {};
    clock = {};
}

void Room::press(const Key& key, Impacts& impacts)
{
    // Note 60 plays the root itself; others shift it by their distance, two octaves at most.
    release(key.root + std::clamp(key.note - 60, -24, 24), key.velocity, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture || gesture.code == releaseBeads)
        release(gesture.root, 0.8f, impacts);
}

void Room::release(int note, float velocity, Impacts& impacts)
{
    // Replaces the whole state, so a release in mid-race starts over and all gates and arrivals
    // can sound again.
    state = { .note = note, .velocity = velocity, .running = model.duration() > 0.0 };
    const float energy = std::clamp(0.72f * velocity, 0.15f, 1.0f);
    impacts.add({ .position = settings.inTrough() ? Vec { 0.0f, -0.76f } : Vec { -3.8f, -1.9f }, .energy = energy,
                  .speed = 2.4f * energy + 0.9f, .impulse = energy, .note = std::min(std::max(note, -24) + 48, 108),
                  .contact = Contact::cycloidRelease });
}

void Room::step(int, Impacts& impacts)
{
    if (!state.running)
        return;
    const auto report = [&](const Cue& cue, std::size_t lane, double time)
    {
        constexpr int intervals[] = { 0, 4, 7 };
        // Taken at the moment of passing, not at the current time, so neither place nor loudness
        // depends on how far the step overshot.
        const Bead bead = beadAt(settings, model, lane, time);
        const float strength = std::tanh(bead.speed / cue.slow) * cue.share + cue.base;
        const float energy = std::clamp(strength * state.velocity, 0.15f, 1.0f);
        impacts.add({ .position = onMap(settings, bead.position), .energy = energy, .speed = 2.4f * energy + 0.9f,
                      .impulse = energy, .note = std::clamp(state.note + cue.interval + intervals[lane], 24, 108),
                      .contact = (Contact) ((int) cue.contact + (int) lane) });
    };
    const double end = model.duration();
    // Stopping at the end makes the time equal to the slowest lane's duration, so its arrival is
    // reported in the same step that stops the race. It also pulls the time back if new tracks are
    // shorter.
    state.time = std::min(state.time + roomStep * settings.clock, end);
    // Also a moment that new tracks have put behind the bead: else its sound would be lost.
    const auto isReached = [&](double moment) { return moment > 0.0 && moment <= state.time; };
    for (std::size_t lane = 0; lane < model.lanes.size(); ++lane)
    {
        const auto& [times, duration, gateTime] = model.lanes[lane];
        // The test for the moment comes first, so the flag is set only on passing and each lane
        // sounds its gate once per release.
        if (isReached(gateTime) && !std::exchange(state.gated[lane], true))
            report(atGate, lane, gateTime);
        if (isReached(duration) && !std::exchange(state.finished[lane], true))
            report(onArrival, lane, duration);
    }
    state.running = state.time < end;
}

Reading Room::measure() const
{
    const Bead bead = beadAt(settings, model, 0, state.time);
    // The speed on arrival shifts the pitch: none at 7 m/s, up when faster, down when slower. The
    // lower limit keeps the logarithm finite for a bead that does not run.
    const double last = beadAt(settings, model, 0, model.lanes[0].duration).speed, speed = bead.speed;
    return { .value = speed,
             .pitch = speed / 18.0 + 0.26 + 0.27 * std::tanh(std::log(std::max(last / 7.0, 1.0e-9))),
             .level = speed / 12.0 + 0.28,
             .brightness = speed / 20.0,
             .pan = bead.position.x / 12.0 };
}

Picture Room::picture() const
{
    Picture picture { settings, state, model.arc, model.acceleration, {} };
    for (std::size_t i = 0; i < picture.runners.size(); ++i)
        picture.runners[i] = { beadAt(settings, model, i, state.time), model.lanes[i].duration, model.lanes[i].gateTime };
    return picture;
}

void Room::archive(Archive& archive)
{
    // Only the race is kept, not the tracks, which compute makes anew from the settings.
    archive.within(state.time, 0.0, longestTime);
    archive.within(state.note, -24, 35);
    archive.within(state.velocity, 0.0f, 1.0f);
    archive(state.running, state.gated, state.finished);
}
} // namespace kelmo::cycloid
