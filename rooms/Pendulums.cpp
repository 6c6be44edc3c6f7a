// Pendulums over the keys of a piano, under the strings of a harp, and two that a spring couples.
#include "rooms/Machines.h"

#include <utility>

namespace kelmo::mechanics
{
namespace
{
// The strings end here: where the tip passes above or below them, it makes no sound.
constexpr float harpTop = -2.56f, harpFoot = 2.52f;        // y, of the strings
constexpr float fastestSwing = 40.0f;      // radians per second, of the harp; faster, the step would be too long for it
constexpr float calmGravity = 25.0f;       // m/s²; under a stronger one, whole steps would keep the harp swinging

// For the pitch of "Live sound": 0 at 1, and never beyond 1 on either side.
double softLog(double ratio) { return std::tanh(std::log(std::max(1.0e-9, ratio))); }

// ---- Pendulum keys: each pendulum strikes the key on its way

Vec keyPlace(const Settings& s, int i) { return pendulumAt(s, i, s.keys[(std::size_t) i]); }

// The rate changes first and the angle then follows the new rate; taking the old rate would feed
// energy into the swing step by step. A held pendulum is left out and stays where the hand put it.
void swingKeys(State& state, const Settings& s, int, Impacts& impacts)
{
    for (int i = 0; i < s.pendulums; ++i)
    {
        if (i == state.heldPendulum)
            continue;
        auto& [angle, rate] = state.pendulums[(std::size_t) i];
        const float length = pendulumLength(s, i);
        rate += (-0.016f * rate - std::sin(angle) * s.gravity / length) * step;
        // Keeps the old angle for the test below, which needs both ends of the step.
        const float before = std::exchange(angle, wrapped(angle + rate * step));
        if (swingsPast(before, angle, s.keys[(std::size_t) i]))
            sound(impacts, Contact::mechanicKey, keyPlace(s, i),
                  std::clamp(0.67f * rate * rate * length * length, 0.25f, 18.0f), pianoNote(keyPlace(s, i).x));
    }
}

// The pendulum whose key is nearest gets a push towards it.
void pushKey(State& state, const Settings& s, const Key& key, Impacts&)
{
    // Compares pitches, not places. On a tie the lower index wins, because only a smaller distance
    // replaces it.
    const auto distance = [&](int i) { return std::abs(pianoNote(keyPlace(s, i).x) - key.note); };
    int nearest = 0;
    for (int i = 1; i < s.pendulums; ++i)
        if (distance(i) < distance(nearest))
            nearest = i;
    auto& [angle, rate] = state.pendulums[(std::size_t) nearest];
    const float push = 3.0f * key.velocity + 1.5f;
    // Replaces the rate instead of adding to it, so repeated notes do not build up. If the nearest
    // pendulum is held, the note does nothing; no other one takes its place.
    if (nearest != state.heldPendulum)
        rate = angle > s.keys[(std::size_t) nearest] ? -push : push;
}

// The gesture's code carries the index, and codes outside the pendulums in play are ignored. The
// angle is measured from the pivot to the pointer and kept within widest on both sides, in
// radians.
void holdPendulum(State& state, const Settings& s, const Gesture& gesture, int pendulums, float widest)
{
    const int i = gesture.code - dragPendulum;
    if (i < 0 || i >= pendulums)
        return;
    state.heldPendulum = i;
    state.pendulums[(std::size_t) i] = { std::clamp(angleOf(gesture.point - pivot(s, i)), -widest, widest) };
}
void holdKey(State& state, const Settings& s, const Gesture& gesture, Impacts&)
{
    // A little beyond the horizontal, which is at 1.57.
    holdPendulum(state, s, gesture, s.pendulums, 1.65f);
}

// Sideways place and speed of the first bob; the speed has no sign, as it goes into loudness and
// brightness.
struct Motion
{
    double x, speed;                       // m and m/s
};
Motion firstPendulum(const State& state, const Settings& s)
{
    const auto& [angle, rate] = state.pendulums[0];
    return { s.length * std::sin(angle), s.length * std::abs(rate) };
}

Reading hearKeys(const State& state, const Settings& s)
{
    const auto [x, speed] = firstPendulum(state, s);
    double pace = 0.0;                     // radians per second, on average
    // The root of gravity over length is the rate of a small swing. An average of 3 makes softLog
    // 0, so the pitch then depends on x alone.
    for (int i = 0; i < s.pendulums; ++i)
        pace += std::sqrt(s.gravity / pendulumLength(s, i)) / s.pendulums;
    return { .value = x, .pitch = 0.5 + 0.34 * std::tanh(x) + 0.35 * softLog(pace / 3.0), .level = 0.25 + 0.25 * speed,
             .brightness = speed / 3.0, .pan = 0.77 * std::tanh(x) };
}

// ---- Double pendulum harp: the tip of a pendulum of two or three links plucks the strings

// Two equal masses on rods. The third link hangs from them without pulling back, so it cannot disturb their balance.
void swingLinks(State& state, const Settings& s, float time)
{
    // Solves the two linked equations of motion for both accelerations at once. first and second
    // hold gravity and the pull of the other link's circling, all read before either link moves,
    // so both answers belong to the same moment.
    auto& [one, two, three] = state.links;
    const auto [l1, l2, l3] = s.linkLengths;
    const float between = one.angle - two.angle, cosine = std::cos(between), sine = std::sin(between);
    const float first = -2.0f * s.gravity * std::sin(one.angle) - l2 * two.rate * two.rate * sine;
    const float second = l1 * one.rate * one.rate * sine - s.gravity * std::sin(two.angle);
    // Lies between 1 and 2, so the divisions below do not fail at any angle between the links.
    const float share = 2.0f - cosine * cosine;

    const auto swing = [time](Swing& link, float acceleration, float friction)
    {
        // The new rate moves the angle, as with the keys. The limit holds both ways.
        link.rate = std::clamp(link.rate + time * (acceleration - friction * link.rate), -fastestSwing, fastestSwing);
        link.angle = wrapped(link.angle + link.rate * time);
    };
    swing(one, (first - second * cosine) / (l1 * share), 0.041f);
    swing(two, (2.0f * second - first * cosine) / (l2 * share), 0.041f);
    if (s.links < 3)
        return;
    // The sideways part of the upper links' circling, taken after they have moved. It drives the
    // third link, while nothing from that link enters the equations above.
    const float carried = l1 * one.rate * one.rate * std::sin(one.angle) + l2 * two.rate * two.rate * std::sin(two.angle);
    swing(three, (std::cos(three.angle) * carried - s.gravity * std::sin(three.angle)) / l3, 0.18f);
}

void swingHarp(State& state, const Settings& s, int, Impacts& impacts)
{
    // One held link stops the whole harp, not just itself.
    if (state.heldLink >= 0)
        return;
    const Vec before = joint(s, state, s.links);
    // At a gravity of 9.81 one part is enough; 60 gives 2.4 and so three. Without gravity the
    // quotient is 0, and the lower limit of 1 keeps the harp moving and the step from being
    // divided by zero.
    const int parts = std::max(1, (int) std::ceil(s.gravity / calmGravity));
    for (int part = 0; part < parts; ++part)
        swingLinks(state, s, step / (float) parts);
    const Vec tip = joint(s, state, s.links);
    const float w1 = state.links[0].rate, w2 = state.links[1].rate;
    for (const float string : s.strings)
    {
        if (!crosses(before.x, tip.x, string))
            continue;
        // The height at which the straight way of the tip meets the string. From (0.9, 1.0) to
        // (1.1, 1.2) it passes a string at 1.0 at height 1.1.
        const float height = before.y + (tip.y - before.y) * (string - before.x) / (tip.x - before.x);
        if (height >= harpTop && height <= harpFoot)
            sound(impacts, Contact::harpString, { string, height }, std::clamp(0.18f * (w1 * w1 + w2 * w2), 0.75f, 14.0f),
                  pianoNote(string));
    }
}

void pushLink(State& state, const Settings& s, const Key& key, Impacts&)
{
    if (state.heldLink >= 0)
        return;
    const float push = 4.5f * key.velocity + 1.5f;
    // With three links, notes with remainder 2 by three go to the last one and the rest go by even
    // and odd. Note 62 pushes the third link forwards, 65 backwards; with two links, 62 goes to
    // the first.
    const int link = s.links == 3 && key.note % 3 == 2 ? 2 : key.note % 2;
    state.links[(std::size_t) link].rate = key.note % 2 == 0 ? push : -push;
}

void holdLink(State& state, const Settings& s, const Gesture& gesture, Impacts&)
{
    const int link = gesture.code - dragLink;
    if (link < 0 || link > 2)
        return;
    state.heldLink = link;
    // The angle counts from the joint above, so the links over it keep their place. All rates
    // become 0, and the harp later starts from rest.
    state.links[(std::size_t) link].angle = angleOf(gesture.point - joint(s, state, link));
    for (Swing& each : state.links)
        each.rate = 0.0f;
}

Reading hearHarp(const State& state, const Settings& s)
{
    double x = 0.0, speed = 0.0, reach = 0.0;
    for (std::size_t link = 0; link < (std::size_t) s.links; ++link)
    {
        x += s.linkLengths[link] * std::sin(state.links[link].angle);
        // Rates are added with their signs and made positive only afterwards, so links that swing
        // against each other cancel: 1 m each at 2 and -2 gives 0.
        speed += s.linkLengths[link] * state.links[link].rate;
        reach += s.linkLengths[link];
    }
    speed = std::abs(speed);
    // Treats the stretched harp as a single pendulum as long as all its links together.
    return { .value = x, .pitch = 0.5 + 0.36 * std::tanh(x) + 0.26 * softLog(std::sqrt(s.gravity / reach) / 2.2),
             .level = 0.25 + speed / 6.0, .brightness = speed / 9.0, .pan = 0.77 * std::tanh(x) };
}

// ---- Coupled pendulums: a spring hands the swing from one to the other and back

void swingCoupled(State& state, const Settings& s, int root, Impacts& impacts)
{
    // Read once before either pendulum moves, so that the spring pulls both equally and in
    // opposite directions. At angles 0 and 0.5 it is about 0.48: the first is drawn forwards, the
    // second back.
    const float stretch = std::sin(state.pendulums[1].angle) - std::sin(state.pendulums[0].angle);
    const struct { float stretch; Contact contact; int note; } sides[] = { { stretch, Contact::coupledLeft, 60 },
                                                                           { -stretch, Contact::coupledRight, 67 } };
    for (int i = 0; i < 2; ++i)
    {
        if (i == state.heldPendulum)
            continue;
        const auto& side = sides[i];
        auto& [angle, rate] = state.pendulums[(std::size_t) i];
        rate += step * (std::cos(angle) * s.coupling * side.stretch - std::sin(angle) * s.gravity / s.length
                        - s.damping * rate);
        // Left unwrapped for the test at 0, and wrapped only when it is stored. The jump from pi
        // to -pi at the top would otherwise look like a way through the middle.
        const float now = angle + rate * step;
        // Below this rate a pendulum that is almost at rest trembles without a sound; the loudness
        // has a lower limit and would not fade by itself.
        if (std::abs(rate) > 0.04f && crosses(angle, now, 0.0f))
            sound(impacts, side.contact, pendulumAt(s, i, 0.0f),
                  std::clamp(rate * rate * s.length * s.length, 0.35f, 15.0f), root + side.note);
        angle = wrapped(now);
    }
}

void pushCoupled(State& state, const Settings&, const Key& key, Impacts&)
{
    const int side = key.note % 2;
    auto& [angle, rate] = state.pendulums[(std::size_t) side];
    const float push = 3.0f * key.velocity + 0.5f;
    // Adds to the swing, towards the middle, so notes in time with it build it up and others slow
    // it down.
    if (side != state.heldPendulum)
        rate += angle > 0.0f ? -push : push;
}

void holdCoupled(State& state, const Settings& s, const Gesture& gesture, Impacts&)
{
    // About 66 degrees to either side, less than the keys allow.
    holdPendulum(state, s, gesture, 2, 1.15f);
}

Reading hearCoupled(const State& state, const Settings& s)
{
    const auto [x, speed] = firstPendulum(state, s);
    // The rates of the two basic swings, side by side and against each other. Both raise the
    // pitch; damping lowers it by less than 0.2.
    const auto [together, against] = coupledRates(s);
    const double strain = energies(s, state).spring;
    // The spring's energy is capped for the level but goes into the brightness in full.
    return { .value = x,
             .pitch = 0.38 + 0.24 * softLog(together / 3.2) + 0.25 * softLog(against / 4.0) + 0.16 * std::tanh(x)
                      - 0.2 * std::tanh(s.damping / 1.2),
             .level = 0.25 + 0.2 * speed + 0.25 * std::min(strain, 1.0), .brightness = 0.25 * speed + strain,
             .pan = 0.77 * std::tanh(x) };
}
} // namespace

// The order is the same in all three: a step, a key, a gesture, the reading for the sound.
const Machine pendulumKeys { swingKeys, pushKey, holdKey, hearKeys };
const Machine harp { swingHarp, pushLink, holdLink, hearHarp };
const Machine coupledPendulums { swingCoupled, pushCoupled, holdCoupled, hearCoupled };
} // namespace kelmo::mechanics
