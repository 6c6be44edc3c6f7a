/*
 * Moves one charged tracer through the field of up to three fixed charges and reports what it
 * meets as sounds. The three ways to start it, press, gesture and launch, all end in release,
 * which replaces the whole state. After that step advances the tracer while it is active, until a
 * touch or the edge of the bench ends the flight. The push on the tracer and the reading at the
 * probe both come from the same field sum, and the settings are read afresh at each step, so a
 * source may move during a flight.
 */
#include "rooms/Electrostatic.h"

#include <numbers>

namespace kelmo::electrostatic
{
namespace
{
// The square of sourceRadius, 0.22 * 0.22; the two have to change together.
constexpr float radiusSquared = 0.0484f;

struct Sum
{
    double potential = 0.0;
    double x = 0.0, y = 0.0;       // of the field

    // A charge is a ball, evenly filled: inside it the field falls to nothing in the middle.
    void addBall(double charge, double wayX, double wayY)
    {
        const double squared = wayX * wayX + wayY * wayY, distance = std::sqrt(squared);
        // Both branches give charge / sourceRadius at the surface, so the potential has no jump
        // there. A charge of 2 gives about 9.1 at the surface and 13.6 in the middle.
        potential += squared >= radiusSquared ? charge / distance
                                              : charge * (3.0 - squared / radiusSquared) / (2.0 * sourceRadius);
        // Outside the ball this is the distance and the field falls with its square. Inside it
        // stays at the radius, so the field grows evenly from the middle and nothing is divided by
        // 0 there.
        const double reach = std::max(distance, (double) sourceRadius);
        x += charge * wayX / (reach * reach * reach);
        y += charge * wayY / (reach * reach * reach);
    }
};

float overlap(const Source& source, Vec place)         // below 0 it touches
{
    // A difference of squares, not a distance: it saves the root, and untilSource needs it in this
    // form.
    const Vec way = place - source.place;
    return dot(way, way) - radiusSquared;
}

// When a way first touches something, as a share of it; above 1 it does not.
struct Touch
{
    float share = 2.0f;
    Contact what = Contact::electricSource;
};

float untilSource(const Source& source, Vec from, Vec way)
{
    const float apart = overlap(source, from);
    if (apart <= 0.0f)
        return 0.0f;                                   // the source was moved onto the tracer
    // Solves |from + share * way - source.place| = sourceRadius, a quadratic equation in share. A
    // negative value under the root means that the line misses the ball.
    const float squared = dot(way, way), along = dot(from - source.place, way);
    const float inside = along * along - apart * squared;
    if (squared < 1.0e-12f || inside < 0.0f)
        return Touch().share;
    // The smaller root is where the way enters. From 1 left of the middle with a way of 2 to the
    // right: (2 - 0.44) / 4 = 0.39, which is 0.78 along and so 0.22 from the middle. A tracer that
    // moves away gets a negative share.
    const float share = (-along - std::sqrt(inside)) / squared;
    return share >= 0.0f && share <= 1.0f ? share : Touch().share;
}

Touch firstTouch(const Settings& s, Vec from, Vec to)
{
    Touch touch;
    for (const Source& source : s.sources)
        if (source.isPresent())
            touch.share = std::min(touch.share, untilSource(source, from, to - from));
    if (!s.grounded || to.y < benchBottom || to.y <= from.y)
        return touch;
    // The tests above leave only ways that lead down to the plane, so the divisor is positive. At
    // equal shares the source wins.
    const float untilGround = (benchBottom - from.y) / (to.y - from.y);
    return untilGround < touch.share ? Touch { untilGround, Contact::electricGround } : touch;
}
} // namespace

Field at(const Settings& s, Vec place)
{
    if (s.grounded && place.y > benchBottom)
        return { 0.0, {} };
    Sum sum;
    for (const Source& source : s.sources)
    {
        if (!source.isPresent())
            continue;
        const double x = (double) place.x - source.place.x;
        sum.addBall(source.charge, x, (double) place.y - source.place.y);
        // A source at y -0.65 gets its image at 5.1 + 0.65 = 5.75. Both are equally far from each
        // point of the plane at 2.55, so their potentials cancel there.
        if (s.grounded)                                // the plane acts like a mirror with the opposite charge
            sum.addBall(-source.charge, x, place.y - (2.0 * benchBottom - source.place.y));
    }
    return { sum.potential, { (float) sum.x, (float) sum.y } };
}

bool contains(Vec place)
{
    return std::abs(place.x) <= benchRight && place.y >= benchTop && place.y <= benchBottom;
}

bool touchesSource(const Settings& s, Vec place)
{
    return std::any_of(s.sources.begin(), s.sources.end(), [place](const Source& source)
                       { return source.isPresent() && overlap(source, place) <= 0.0f; });
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    // A parameter that steps through 0 stops a little beside it. Without this a tracer that starts midway between two
    // opposite charges, where the potential is 0, would often pass the gate at 0 at once.
    const auto place = [&p](CachedParameter x, CachedParameter y)
    {
        const auto withoutRest = [](double value) { return (float) (std::round(value * 1.0e5) / 1.0e5); };
        return Vec { withoutRest(p.value(x)), withoutRest(p.value(y)) };
    };
    settings = { .sources = { { { place("electricAX", "electricAY"), p.value("electricAQ") },
                                { place("electricBX", "electricBY"), p.value("electricBQ") },
                                { place("electricCX", "electricCY"), p.value("electricCQ") } } },
                 .probe = place("electricMeterX", "electricMeterY"),
                 .tracerCharge = p.value("electricTracerQ"),
                 .tracerMass = p.value("electricTracerMass"),
                 .gate = p.value("electricGate"),
                 .rate = p.value("electricRate"),
                 .grounded = p.isOn("electricGrounded"),
                 .contours = p.isOn("electricContours") };
    return false;
}

void Room::reset()
{
    clock = {};
    state = { .generation = state.generation + 1 };
}

void Room::press(const Key& key, Impacts& impacts)
{
    // A semitone turns the start by 30 degrees. Note 60 flies to the right and note 63 down, since
    // y points downwards.
    const float angle = (float) (key.note % 12) * std::numbers::pi_v<float> / 6.0f;
    release(settings.probe, Vec { std::cos(angle), std::sin(angle) } * (2.3f * key.velocity + 0.5f), key.root, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture)
        release(settings.probe, {}, gesture.root, impacts);
}

void Room::launch(const Gesture& gesture, Impacts& impacts)
{
    release(gesture.point, gesture.drag, gesture.root, impacts);
}

void Room::release(Vec from, Vec velocity, int root, Impacts& impacts)
{
    clock = {};
    // A start off the bench or on a source is silent, but it still ends the flight before it and
    // counts as a generation.
    state = { .position = from, .velocity = velocity, .generation = state.generation + 1,
              .active = contains(from) && !touchesSource(settings, from) };
    if (state.active)
        sound(from, 3.8f, root + 59, Contact::electricLaunch, impacts);
}

void Room::step(int root, Impacts& impacts)
{
    if (!state.active)
        return;
    ++state.steps;
    const float seconds = (float) roomStep * settings.rate;
    // Half of the speed gained per unit of field in this step. The position needs half the
    // acceleration times the time squared, and the velocity needs the mean of the fields at both
    // ends, so the same factor serves both.
    const float push = settings.tracerCharge / settings.tracerMass * 0.5f * seconds;
    const Field before = at(settings, state.position);
    const Vec next = state.position + state.velocity * seconds + before.strength * (seconds * push);
    // Comes before the test of the bench's edge, because a way into the ground or a source may
    // also end outside the bench.
    if (const Touch touch = firstTouch(settings, state.position, next); touch.share <= 1.0f)
        return land(state.position + (next - state.position) * touch.share, touch.what, root, impacts);
    state.active = contains(next);
    if (!state.active)
        return;

    const Field after = at(settings, next);
    // Where the potential meets the gate if it changes evenly along the step: from -0.5 to 1.5
    // with the gate at 0 the share is 0.25. With equal potentials the quotient means nothing, but
    // then neither test below holds.
    const double gate = settings.gate, share = (gate - before.potential) / (after.potential - before.potential);
    // The gate counts at the end of a step and not at its start, so a step that ends exactly on it
    // sounds once and the next one does not repeat it.
    const bool rises = before.potential < gate && gate <= after.potential;
    if (rises || (before.potential > gate && gate >= after.potential))
        sound(state.position + (next - state.position) * (float) share, 4.4f, root + (rises ? 72 : 64),
              Contact::electricLevel, impacts);
    state.position = next;
    state.velocity = state.velocity + (before.strength + after.strength) * push;
}

void Room::land(Vec place, Contact what, int root, Impacts& impacts)
{
    const bool isGround = what == Contact::electricGround;
    state.active = false;
    // The share is rounded, so the height is set to the plane itself.
    state.position = { place.x, isGround ? benchBottom : place.y };
    // Uses the velocity from the start of the step, as step has not renewed it yet. The strength
    // runs from 4 at rest to 8 from a speed of about 7.8.
    sound(state.position, std::min(0.51f * length(state.velocity), 4.0f) + 4.0f, root + (isGround ? 43 : 49), what, impacts);
}

void Room::sound(Vec place, float strength, int note, Contact contact, Impacts& impacts) const
{
    impacts.add({ .position = place, .energy = strength, .speed = strength, .note = note, .contact = contact });
}

Reading Room::measure() const
{
    const auto [potential, strength] = at(settings, settings.probe);
    const double field = length(strength);
    // A potential of 0 lies in the middle of the pitch; 8 gives about 0.88 and -8 about 0.12.
    return { .value = potential, .pitch = 0.5 + 0.5 * std::tanh(potential / 8.0), .level = field / 40.0 + 0.5,
             .brightness = field / 24.0, .pan = 0.25 * settings.probe.x };
}

void Room::archive(Archive& archive)
{
    archive(state.position, state.velocity, state.steps, state.generation, state.active);
    // Holds because step stores a new position only after contains has accepted it.
    archive.require(!state.active || contains(state.position));
}
} // namespace kelmo::electrostatic
