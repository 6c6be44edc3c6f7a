/*
 * Simulates a beam on a twisting fibre and derives the fibre's stiffness and the strength of
 * gravity from its swing alone. configure() turns the settings into a Model; command() releases
 * the beam or places the attractors. Each step() lets advanceBy() move the beam, find turning
 * points and pass them to recordTurn(), from where analyse() and interpret() take over, and then
 * sounds what happened. The order of experiments matters: a swing without attractors has to yield
 * measuredStiffness before a swing with them can yield measuredG.
 */
#include "rooms/CavendishBalance.h"

#include "common/Turn.h"
#include "rooms/RungeKutta.h"

#include <cmath>

namespace kelmo::torsion
{
namespace
{
constexpr double furthest = 0.012;             // radians to which one can turn the beam by hand
// The case ends the beam's way, or a soft fibre would let the test spheres fall into the attractors. Even at the end of
// the longest arm there is air between them.
constexpr double stop = 0.025;                 // radians
// Turning points closer together than this are ignored, which also keeps analyse() from dividing
// by almost nothing.
constexpr double smallestTurn = 5.0e-7;        // radians

struct Happenings                              // of one step
{
    bool crest = false, trough = false;
    bool calibrated = false, measured = false;
    int gate = 0;                              // the spot crossed it: 1 upwards, -1 downwards
};

void forgetTurns(State& state)
{
    // measuredPeriod and measuredStiffness are left alone, so that a calibration outlives a new
    // release or a move of the attractors. Clearing measuredG lets the next result be announced
    // again.
    state.turns = {};
    state.turnCount = 0;
    state.equilibrium = state.swingPeriod = state.ratio = 0.0;
    state.analysed = false;
    state.measuredG = 0.0;
}

// The release is the first turning point.
void letGo(State& state, double angle)
{
    // Has to come first, as it would wipe out the turning point stored below.
    forgetTurns(state);
    state.angle = angle;
    state.rate = 0.0;
    state.turns[0] = { angle, state.time };
    state.turnCount = 1;
}

void changeSide(State& state, int side)
{
    if (state.side == side)
        return;
    // Turning points around the old resting place say nothing about the new one. The beam itself
    // swings on, so three new turns are needed before the next analysis.
    forgetTurns(state);
    state.side = side;
}

void swing(State& state, const Settings& settings, const Model& model, double h)
{
    using Numbers = std::array<double, 2>;     // angle and rate
    const Numbers next = rungeKutta(Numbers { state.angle, state.rate }, h, [&](const Numbers& now)
    {
        const auto& [angle, rate] = now;
        return Numbers { rate, (model.gravity * torquePerG(settings, model, state.side, angle)
                                - settings.stiffness * angle - model.drag * rate) / model.inertia };
    });
    state.angle = next[0];
    state.rate = next[1];
    state.time += h;
    // The beam hits the case without bouncing. As its rate drops to 0, advanceBy() counts the hit
    // as a turning point.
    if (std::abs(state.angle) > stop)
    {
        state.angle = std::copysign(stop, state.angle);
        state.rate = 0.0;
    }
}

// Three turning points tell where the swing tends to, and how it fades.
void analyse(State& state)
{
    const auto& [first, second, third] = state.turns;
    if (state.turnCount < 3 || std::abs(first.angle - second.angle) < smallestTurn)
        return;
    // The share of a swing that is left after half a period. Turns at 11, -7 and 7.4 give 14.4 /
    // 18 = 0.8 and a resting place of (11 * 0.8 - 7) / 1.8 = 1.
    const double ratio = (third.angle - second.angle) / (first.angle - second.angle);
    // A swing that hardly fades or is almost gone after one turn gives no new result; earlier
    // values stay.
    if (ratio <= 0.07 || ratio >= 0.995)
        return;
    state.swingPeriod = third.time - first.time;
    state.equilibrium = (first.angle * ratio + second.angle) / (1.0 + ratio);
    state.ratio = ratio;
    state.analysed = true;
}

// Without attractors the swing gives the fibre's stiffness; with them, how strongly they pull.
void interpret(State& state, const Settings& settings, const Model& model, bool isFirst, Happenings& happenings)
{
    if (state.side == 0)
    {
        const double frequency = fullTurn / state.swingPeriod;
        // The ratio covers half a period, hence the 2. The sign does not matter, as the decay gets
        // squared. Damping slows the swing, so its square is added to recover the undamped
        // frequency: a ratio of 0.8 adds about 0.5 % to the stiffness.
        const double decay = 2.0 * std::log(state.ratio) / state.swingPeriod;
        state.measuredPeriod = state.swingPeriod;
        state.measuredStiffness = model.inertia * (frequency * frequency + decay * decay);
        happenings.calibrated = isFirst;
        return;
    }
    const double torque = torquePerG(settings, model, state.side, state.equilibrium);
    if (state.measuredStiffness <= 0.0 || std::abs(torque) <= 1.0e-5)
        return;
    // At rest the fibre's torque, stiffness times angle, equals gravity times the torque per G.
    // Later turns refine the value, but only the first one after forgetTurns() is announced.
    const double gravity = state.measuredStiffness * state.equilibrium / torque;
    if (gravity > 0.0)
        happenings.measured = std::exchange(state.measuredG, gravity) == 0.0;
}

void recordTurn(State& state, const Settings& settings, const Model& model, const Turn& turn, bool isCrest,
                Happenings& happenings)
{
    if (state.turnCount > 0
        && std::abs(turn.angle - state.turns[(std::size_t) state.turnCount - 1].angle) < smallestTurn)
        return;
    // Keeps the latest three turns: the oldest drops out, and the new one goes to the end.
    if (state.turnCount == 3)
        std::shift_left(state.turns.begin(), state.turns.end(), 1);
    else
        ++state.turnCount;
    state.turns[(std::size_t) state.turnCount - 1] = turn;
    (isCrest ? happenings.crest : happenings.trough) = true;

    const bool wasAnalysed = state.analysed;
    analyse(state);
    if (state.analysed)
        interpret(state, settings, model, !wasAnalysed, happenings);
}

Happenings advanceBy(State& state, const Settings& settings, const Model& model, double h)
{
    const State before = state;
    swing(state, settings, model, h);
    Happenings happenings;
    // Strict on the old rate and not on the new one, so a rate of exactly 0 counts once, and the
    // release from rest is not taken for a second turn.
    const bool isCrest = before.rate > 0.0 && state.rate <= 0.0;
    if (isCrest || (before.rate < 0.0 && state.rate >= 0.0))
    {
        // Places the turn within the step where a straight line between both rates crosses 0:
        // rates of 3 and -1 give a share of 0.75. The condition above rules out a divisor of 0.
        const double share = before.rate / (before.rate - state.rate);
        const Turn turn { before.angle + share * (state.angle - before.angle), before.time + share * h };
        recordTurn(state, settings, model, turn, isCrest, happenings);
    }
    const double spotBefore = spotOnScale(settings, before.angle), spot = spotOnScale(settings, state.angle);
    // Reaching the gate counts, leaving it does not, so a spot that stops exactly on it is not
    // reported twice.
    if (spotBefore < settings.gate && settings.gate <= spot)
        happenings.gate = 1;
    else if (spotBefore > settings.gate && settings.gate >= spot)
        happenings.gate = -1;
    return happenings;
}

void report(Contact contact, float x, float energy, float speed, int note, Impacts& impacts)
{
    impacts.add({ .position = { x, 0.0f }, .energy = energy, .speed = speed, .impulse = energy,
                  .note = std::clamp(note, 24, 108), .contact = contact });
}
} // namespace

Model compute(const Settings& s)
{
    // The divisor is 4 pi times the density. A ball of 1 kg gets a radius of about 27.6 mm.
    const auto leadRadius = [](double mass) { return std::cbrt(3.0 * mass / 142502.642766833); };    // 11 340 kg/m³
    const double testRadius = leadRadius(s.testMass), sourceRadius = leadRadius(s.sourceMass);
    // Two masses at the ends of the arms, a rod of twice the arm's length, and the spin of both
    // balls, 2/5 m r² each.
    const double inertia = (2.0 * s.testMass + s.beamMass / 3.0) * s.arm * s.arm
                           + 0.8 * s.testMass * testRadius * testRadius;
    // The damping is a share of the critical one. The offset overrides a gap that is too small,
    // leaving at least 34 mm beyond the two radii.
    return { .inertia = inertia,
             .drag = 2.0 * s.damping * std::sqrt(s.stiffness * inertia),
             .period = fullTurn * std::sqrt(inertia / s.stiffness),
             .testRadius = testRadius,
             .sourceRadius = sourceRadius,
             .offset = std::max(testRadius + sourceRadius + 0.034, s.gap),
             .gravity = s.gFactor * 6.6743e-11 };
}

// One attractor pulls at both spheres, and the other one does the same from the other side.
double torquePerG(const Settings& s, const Model& model, int side, double angle)
{
    if (side == 0)
        return 0.0;
    const double x = s.arm * std::cos(angle), y = s.arm * std::sin(angle);
    const auto turningPull = [&](double sphereX, double sphereY)
    {
        const double wayX = s.poleX - sphereX, wayY = side * model.offset - sphereY;
        const double distance = std::hypot(wayX, wayY);
        // The turning part of an inverse square pull: the cross product of position and way, over
        // the distance cubed.
        return (sphereX * wayY - sphereY * wayX) / (distance * distance * distance);
    };
    // The 2 stands for the second attractor, which sits point-symmetrically to the first. With
    // poleX at 0 and the beam at angle 0 the pulls at both ends cancel.
    return 2.0 * s.testMass * s.sourceMass * (turningPull(x, y) + turningPull(-x, -y));
}

// A mirror that turns by an angle turns the reflected light by twice as much.
double spotOnScale(const Settings& s, double angle) { return s.lever * std::tan(2.0 * angle); }

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    const Settings before = settings;
    settings = {
        .arm = p.value("torsionArm"),
        .testMass = p.value("torsionTestMass"),
        .sourceMass = p.value("torsionSourceMass"),
        .beamMass = p.value("torsionBeamMass"),
        .poleX = p.value("torsionPoleX"),
        .gap = p.value("torsionPoleY"),
        .stiffness = p.value("torsionSpring") * 1.0e-6,
        .damping = p.value("torsionDamping"),
        .gFactor = p.value("torsionInputG"),
        .lever = p.value("torsionMirror"),
        .gate = p.value("torsionGate") * 0.001,
        .pluck = p.value("torsionPluck") * 0.001,
        .clock = p.value("torsionClock"),
        .magnify = p.value("torsionMagnify"),
        .reveal = p.isOn("torsionReveal"),
    };
    model = compute(settings);
    // Compares just what enters the inertia, the stiffness or the drag. Changes to the attractors,
    // the optics or the clock leave the result false.
    return settings.arm != before.arm || settings.testMass != before.testMass || settings.beamMass != before.beamMass
           || settings.damping != before.damping || settings.stiffness != before.stiffness;
}

void Room::reset()
{
    state = {};
    clock = {};
}

void Room::press(const Key& key, Impacts& impacts)
{
    const int code = key.note == 48   ? calibrateFibre
                     : key.note == 50 ? attractorsPlus
                     : key.note == 52 ? attractorsMinus
                                      : pluckBeam;
    command(code, key.root, key.velocity, 0.0, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture || (calibrateFibre <= gesture.code && gesture.code <= deflectBeam))
        command(gesture.code, gesture.root, 0.95f, gesture.point.x, impacts);
}

// A deflection of 0 leaves it to the set one.
void Room::command(int code, int root, float velocity, double deflection, Impacts& impacts)
{
    if (code == calibrateFibre)
    {
        // Set directly, as letGo() forgets the turns anyway. The release ignores where the beam
        // was and starts from the positive side.
        state.side = 0;
        state.measuredPeriod = state.measuredStiffness = 0.0;
        letGo(state, std::min(std::abs(settings.pluck), furthest));
        report(Contact::torsionCalibrate, 0.0f, 0.56f, 2.68f, root + 53, impacts);
    }
    else if (code == attractorsPlus || code == attractorsMinus)
    {
        changeSide(state, code == attractorsPlus ? 1 : -1);
        report(Contact::torsionPlace, 2.4f * (float) state.side, 0.6f, 2.8f, root + (state.side > 0 ? 64 : 57), impacts);
    }
    else
    {
        // Full velocity gives the whole set pluck, half velocity 67.5 % of it. The push adds to
        // the present angle, so repeated plucks move the beam on until the clamp holds it.
        const double push = deflection != 0.0 ? deflection : (0.65 * velocity + 0.35) * settings.pluck;
        letGo(state, std::clamp(state.angle + push, -furthest, furthest));
        const float energy = 0.25f * velocity + 0.42f;
        report(Contact::torsionPluck, push >= 0.0 ? 1.1f : -1.1f, energy, 3.0f * energy + 1.0f, root + 60, impacts);
    }
}

void Room::step(int root, Impacts& impacts)
{
    const Happenings now = advanceBy(state, settings, model, roomStep * settings.clock);
    const struct { bool happened; Contact contact; float x, energy, speed; int interval; } cues[] = {
        { now.gate > 0, Contact::torsionGateUp, 1.8f, 0.58f, 2.74f, 72 },
        { now.gate < 0, Contact::torsionGateDown, -1.8f, 0.51f, 2.53f, 60 },
        { now.crest, Contact::torsionCrest, 1.4f, 0.44f, 2.32f, 67 },
        { now.trough, Contact::torsionTrough, -1.4f, 0.42f, 2.26f, 55 },
        { now.calibrated, Contact::torsionPeriod, 0.0f, 0.69f, 3.07f, 76 },
        { now.measured, Contact::torsionGravity, 0.0f, 0.78f, 3.34f, 79 },
    };
    // One step can sound several cues, such as a crest together with the period that it completes.
    for (const auto& cue : cues)
        if (cue.happened)
            report(cue.contact, cue.x, cue.energy, cue.speed, root + cue.interval, impacts);
}

Reading Room::measure() const
{
    const double spot = 1000.0 * spotOnScale(settings, state.angle);    // mm
    // A spot at 0 gives the middle pitch of 0.5, and one at 4 mm about 0.88.
    return { .value = spot,
             .pitch = 0.5 * std::tanh(0.25 * spot) + 0.5,
             .level = std::abs(spot) / 22.0 + 0.38,
             .brightness = 12000.0 * std::abs(state.rate),
             .pan = std::tanh(spot / 6.0) };
}

void Room::archive(Archive& archive)
{
    archive.within(state.angle, -0.25, 0.25);
    archive.within(state.rate, -0.05, 0.05);
    for (double* const value : { &state.time, &state.measuredPeriod, &state.measuredStiffness, &state.measuredG })
        archive.within(*value, 0.0, archive.largest);
    archive.within(state.side, -1, 1);
    // recordTurn() uses this count as an index into the turns, so it must not exceed 3.
    archive.within(state.turnCount, 0, 3);
    archive(state.equilibrium);
    archive.within(state.swingPeriod, 0.0, archive.largest);
    archive.fraction(state.ratio);
    archive(state.analysed);
    for (Turn& turn : state.turns)
    {
        archive.within(turn.angle, -0.25, 0.25);
        // Relies on state.time having gone through the archive above, as no turn can lie later
        // than the present.
        archive.within(turn.time, 0.0, state.time);
    }
}
} // namespace kelmo::torsion
