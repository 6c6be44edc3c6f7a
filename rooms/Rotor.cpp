/*
 * Simulates a freely spinning rigid body and reports its launches, its flips and its passes
 * through a gate fixed in space. A launch turns the settings into an angular velocity and notes
 * the momentum, which then serves as the fixed reference for both flip and gate. Each step
 * integrates velocity and orientation together, then compares the new orientation with the
 * momentum and with the orientation before. A flight keeps the moments and the axis of its launch,
 * while the gate follows the settings at once.
 */
#include "rooms/Rotor.h"

#include "common/Turn.h"
#include "rooms/RungeKutta.h"

#include <cmath>

namespace kelmo::rotor
{
namespace
{
constexpr float mapScale = 4.2f;                       // where events are: the body reaches from -4.2 to 4.2
constexpr double beforeGate = 0.08;                    // the marked axis passes the gate's own side, not the one behind

Vec3 cross(const Vec3& a, const Vec3& b)
{
    return { a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0] };
}

Vec3 sum(const Vec3& a, double share, const Vec3& b)   // a + share b
{
    return { a[0] + share * b[0], a[1] + share * b[1], a[2] + share * b[2] };
}

Vec3 unit(const Vec3& v)                               // upwards where there is no direction
{
    const double length = std::sqrt(dot(v, v));
    return length > 0.0 ? Vec3 { v[0] / length, v[1] / length, v[2] / length } : unitAxis(1);
}

// An axis other than the one of the launch, because that one may stay close to the momentum and
// sweep no circle. Launch axis 1 marks axis 2, and 2 marks 0.
Vec3 markedAxis(const State& s) { return unitAxis((s.axis + 1) % 3); }

// How closely the middle axis has to point against the momentum to count as turned over. After a throw at a wide tilt
// it may come no closer than it was at the launch, when the body's axes were those of space.
double flipAlignment(const State& s) { return std::min(0.82, 0.98 * unit(s.momentum)[1]); }

using Motion = std::array<double, 7>;                  // angular velocity and orientation

// Euler's equations, and how the orientation follows them.
Motion rateOf(const Motion& motion, const Vec3& moment)
{
    // The orientation's rate is half the quaternion product with (0, a, b, c). The velocity stands
    // on the right because it is measured along the body's axes.
    const auto& [a, b, c, w, x, y, z] = motion;
    // With moments 1, 1.85 and 2.6 the three factors are -0.75, 0.86 and -0.33. Around the middle
    // axis the other two have the same sign, so a small tilt grows into a flip; around either
    // other axis it only circles. With no tilt at all each product is zero and nothing turns over.
    return { (moment[1] - moment[2]) * b * c / moment[0],
             (moment[2] - moment[0]) * c * a / moment[1],
             (moment[0] - moment[1]) * a * b / moment[2],
             -0.5 * (x * a + y * b + z * c),
             0.5 * (w * a + y * c - z * b),
             0.5 * (w * b + z * a - x * c),
             0.5 * (w * c + x * b - y * a) };
}

Impact launch(State& state, const Settings& s, int root)
{
    const int axis = s.axis;
    const double rate = fullTurn * s.spin, tilt = s.tilt * fullTurn / 360.0, heading = s.heading * fullTurn / 360.0;
    // Only the count of launches survives; orientation, side, flips and time go back to their
    // defaults.
    state = { .moments = moments(s), .launches = state.launches + 1, .axis = axis, .running = true };
    // The three shares keep the length at the full rate. For axis 1, heading 0 tilts towards axis
    // 2 and heading 90 towards axis 0.
    state.omega[(std::size_t) axis] = std::cos(tilt) * rate;
    state.omega[(std::size_t) (axis + 1) % 3] = std::cos(heading) * std::sin(tilt) * rate;
    state.omega[(std::size_t) (axis + 2) % 3] = std::sin(heading) * std::sin(tilt) * rate;
    // This holds in space only because the orientation has just been reset, so that both sets of
    // axes coincide. The velocity must be complete by now.
    state.momentum = bodyMomentum(state);
    state.energy = kineticEnergy(state);
    return { .position = { (float) (axis - 1) * 0.53f * mapScale, 0.0f }, .energy = 3.6f, .speed = 3.6f,
             .note = root + 53 + 7 * axis, .contact = Contact::rotorLaunch };
}
} // namespace

double dot(const Vec3& a, const Vec3& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }

Vec3 unitAxis(int axis)
{
    Vec3 v {};
    v[(std::size_t) axis] = 1.0;
    return v;
}

Vec3 rotate(const Turn& turn, const Vec3& v)
{
    const Vec3 part { turn[1], turn[2], turn[3] };
    const Vec3 across = cross(part, v), twice { 2.0 * across[0], 2.0 * across[1], 2.0 * across[2] };
    // v + 2w (p × v) + 2p × (p × v), which is a pure rotation only for a quaternion of length 1.
    return sum(sum(v, turn[0], twice), 1.0, cross(part, twice));
}

Vec3 moments(const Settings& s) { return { 1.0, s.middle, (double) s.middle + s.gap }; }

Vec3 bodyMomentum(const State& s)
{
    return { s.moments[0] * s.omega[0], s.moments[1] * s.omega[1], s.moments[2] * s.omega[2] };
}

double kineticEnergy(const State& s) { return 0.5 * dot(bodyMomentum(s), s.omega); }
double alignment(const State& s) { return dot(rotate(s.orientation, unitAxis(1)), unit(s.momentum)); }

GateBasis gateBasis(const State& s)
{
    const Vec3 up = unit(s.momentum), marked = markedAxis(s);
    // Without its part along the momentum, the marked axis lies in the plane of the gate's circle.
    // Momentum and launch axis stay constant in flight, and so does this basis.
    const Vec3 forwards = unit(sum(marked, -dot(marked, up), up));
    return { forwards, cross(up, forwards) };
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    settings = { .spin = p.value("rotorSpin"),
                 .tilt = p.value("rotorTilt"),
                 .heading = p.value("rotorHeading"),
                 .middle = p.value("rotorMiddle"),
                 .gap = p.value("rotorGap"),
                 .gate = p.value("rotorGate"),
                 .axis = p.whole("rotorAxis"),
                 .showGate = p.isOn("rotorShowGate"),
                 .axes = p.isOn("rotorAxes") };
    if (pass.restored && state.launches == 0)          // a take that was recorded before anyone had been here
        reset();
    // A flight goes on through changed settings; spin, tilt and moments wait for the next launch.
    return false;
}

// The body stands ready for its launch.
void Room::reset()
{
    clock = {};
    // The impact is dropped, so a reset is silent and its root does not matter. The launch sets
    // running, which therefore has to be cleared afterwards.
    launch(state, settings, 0);
    state.running = false;
}

void Room::press(const Key& key, Impacts& impacts)
{
    constexpr int axes[] = { 1, 0, 2 };                // C4 tumbles
    Settings own = settings;
    // From just over 0.35 of the set spin for the softest key to all of it at velocity 1, on a
    // copy that leaves the settings alone.
    own.spin *= 0.65f * key.velocity + 0.35f;
    own.axis = axes[key.note % 3];
    impacts.add(launch(state, own, key.root));
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture)
        impacts.add(launch(state, settings, gesture.root));
}

void Room::step(int root, Impacts& impacts)
{
    if (!state.running)
        return;
    const Turn before = state.orientation;
    const Motion now { state.omega[0], state.omega[1], state.omega[2], before[0], before[1], before[2], before[3] };
    const auto [a, b, c, w, x, y, z] =
        rungeKutta(now, roomStep, [this](const Motion& motion) { return rateOf(motion, state.moments); });
    // Integration lets the length drift, and rotate() relies on length 1.
    const double length = std::sqrt(w * w + x * x + y * y + z * z);
    state.omega = { a, b, c };
    state.orientation = { w / length, x / length, y / length, z / length };
    state.time += roomStep;
    ++state.steps;
    // The side changes only once the axis is well over on the other one, so wavering around the
    // middle gives no repeated flips. A 30 degree tilt at heading 0 with moments 1, 1.02 and 2.01
    // lowers the threshold from 0.82 to about 0.65.
    if (state.axis == 1 && -state.side * alignment(state) >= flipAlignment(state))
        flip(root, impacts);
    if (settings.showGate)
        passGate(before, root, impacts);
}

void Room::flip(int root, Impacts& impacts)
{
    const bool isOver = state.side > 0;
    state.side = -state.side;
    ++state.flips;
    impacts.add({ .position = { (isOver ? -0.72f : 0.72f) * mapScale, 0.0f }, .energy = 5.0f, .speed = 5.0f,
                  .note = root + (isOver ? 48 : 72),
                  .contact = isOver ? Contact::rotorFlipNegative : Contact::rotorFlipPositive });
}

void Room::passGate(const Turn& before, int root, Impacts& impacts) const
{
    const auto [forwards, sideways] = gateBasis(state);
    const double angle = settings.gate * fullTurn / 360.0, cosine = std::cos(angle), sine = std::sin(angle);
    const auto towards = [&](const Vec3& v) { return cosine * dot(v, forwards) + sine * dot(v, sideways); };
    const auto across = [&](const Vec3& v) { return cosine * dot(v, sideways) - sine * dot(v, forwards); };

    const Vec3 from = rotate(before, markedAxis(state)), to = rotate(state.orientation, markedAxis(state));
    const double start = across(from), end = across(to);
    if ((start < 0.0) == (end < 0.0))
        return;
    // Where the straight line between both positions meets the gate's plane: from -0.02 to 0.01 it
    // is two thirds of the way. The signs differ here, so the divisor is not zero.
    const double share = start / (start - end);
    const Vec3 crossing = sum(from, share, sum(to, -1.0, from));
    if (towards(crossing) > beforeGate)
        impacts.add({ .position = { mapScale * (float) dot(crossing, forwards), 0.0f }, .energy = 3.1f, .speed = 3.1f,
                      .note = root + 62 + 5 * state.axis, .contact = Contact::rotorGate });
}

Reading Room::measure() const
{
    // The logarithm keeps the pitch within its range: 4 Hz around the largest moment, 4.99, gives
    // an energy near 1576 and a pitch of 0.98.
    const double energy = kineticEnergy(state), aligned = alignment(state);
    return { .value = energy, .pitch = std::log1p(energy) / 7.5, .level = 0.38 * std::abs(aligned) + 0.4,
             .brightness = 1.0 - std::abs(aligned), .pan = 0.7 * aligned };
}

void Room::archive(Archive& archive)
{
    archive(state.orientation, state.omega, state.moments, state.momentum, state.energy, state.time);
    const auto& [w, x, y, z] = state.orientation;
    const auto& [smallest, middle, largest] = state.moments;
    archive.require(std::abs(w * w + x * x + y * y + z * z - 1.0) <= 0.001);
    // The first moment is exactly 1 because moments() writes it so. The strict order also keeps
    // the divisors in rateOf() above zero.
    archive.require(smallest == 1.0 && middle > 1.0 && middle <= 4.01 && largest > middle && largest <= middle + 1.0);
    archive.require(dot(state.omega, state.omega) <= 10000.0 && dot(state.momentum, state.momentum) <= 20000.0);
    archive.require(state.energy >= 0.0 && state.time >= 0.0);
    archive(state.steps, state.launches, state.flips);
    archive.within(state.axis, 0, 2);
    archive.within(state.side, -1, 1);
    // A side of 0 would stay 0 when negated, and no flip could ever be reached.
    archive.require(state.side != 0);
    archive(state.running);
}
} // namespace kelmo::rotor
