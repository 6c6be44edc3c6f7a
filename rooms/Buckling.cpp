/*
 * Presses on a slender column, finds how far it bows once the load passes the critical one, and
 * sounds the changes. Loads are counted in units of the critical load. In each step moveLoad
 * brings the load nearer to its target, and from that load follow first whether the column is
 * bowed and then whether it reaches the sensor. Keys and most gestures go through push, which
 * makes no sound itself but starts a pulse that later steps carry out. equilibrium serves both
 * step and measure, and shapeOf draws the line that belongs to its result.
 */
#include "rooms/Buckling.h"

#include "common/Turn.h"
#include "rooms/RungeKutta.h"

#include <cmath>
#include <numbers>

namespace kelmo::buckling
{
namespace
{
using std::numbers::pi;

// The complete elliptic integrals of the first and the second kind, by the arithmetic-geometric mean.
struct EllipticIntegrals
{
    double first;
    double second;
};

EllipticIntegrals integralsOf(double modulus)
{
    // The modulus must be below 1, where the first integral becomes infinite. At 0 both means are
    // 1, the loop is skipped and both integrals are π/2.
    double a = 1.0, b = std::sqrt(1.0 - modulus * modulus);
    double weight = 0.5, sum = weight * modulus * modulus;
    for (int i = 0; i < 15 && a - b > 1.0e-14; ++i)
    {
        const double half = (a - b) / 2.0, mean = (a + b) / 2.0;
        // b needs the old a, so the mean is stored in a only afterwards.
        b = std::sqrt(a * b);
        a = mean;
        weight *= 2.0;
        sum += weight * half * half;
    }
    const double first = pi / (2.0 * a);
    return { first, first * (1.0 - sum) };
}

// The heavier the load, the farther the ends turn.
double modulusUnder(double load)
{
    // The load is the square of the first integral over π/2, here solved for the integral.
    const double wanted = pi / 2.0 * std::sqrt(load);
    double low = 0.0, high = 0.72;                 // beyond the heaviest load
    for (int i = 0; i < 38; ++i)
    {
        // The integral grows with the modulus, so too small a value raises the lower bound. After
        // 38 halvings the bounds are less than 1e-11 apart.
        const double middle = (low + high) / 2.0;
        (integralsOf(middle).first < wanted ? low : high) = middle;
    }
    return (low + high) / 2.0;
}
} // namespace

Equilibrium equilibrium(const Settings& s, double load)
{
    const double thickness = s.thickness * 0.001;
    // From GPa and mm to N m². 200 GPa, 20 mm by 1 mm and a length of 1 m give 0.333, and in mode
    // 1 a critical load of 3.29 N.
    const double stiffness = s.elasticity * 1.0e9 * (s.width * 0.001) * thickness * thickness * thickness / 12.0;
    const double turn = pi * s.mode / s.length;
    const double critical = turn * turn * stiffness;
    load = std::clamp(load, 0.0, highestLoad);
    Equilibrium column { .critical = critical, .force = critical * load };
    // Up to the critical load the column stays straight, and the remaining members keep their
    // defaults.
    if (load <= 1.0)
        return column;

    column.modulus = modulusUnder(load);
    const auto [first, second] = integralsOf(column.modulus);
    // The modulus is the sine of half the angle at the ends. For 0.5 in mode 1, a load of about
    // 1.152, the ends turn by 60 degrees, wave is 3.37, chord 0.741 and deflection 0.297, the last
    // two as shares of the length.
    column.wave = 2.0 * s.mode * first;
    column.chord = 2.0 * second / first - 1.0;
    column.deflection = 2.0 * column.modulus / column.wave;
    column.curvature = 2.0 * column.modulus * column.wave / s.length;
    column.moment = stiffness * column.curvature;
    return column;
}

// Along the column its angle swings like a pendulum.
Shape shapeOf(const Equilibrium& column, int branch)
{
    using Numbers = std::array<double, 4>;         // the angle, how fast it turns, and the place
    const auto rateOf = [&column](const Numbers& now)
    {
        const auto& [angle, turn, x, y] = now;
        // Measured along the column with its whole length as 1. wave already contains the mode, so
        // higher modes swing more often over the same length.
        return Numbers { turn, -column.wave * column.wave * std::sin(angle), std::cos(angle), std::sin(angle) };
    };
    // The column starts at the origin with its full end angle and no bending. A modulus of 0 gives
    // a straight line.
    Numbers now { 2.0 * branch * std::asin(column.modulus) };
    Shape shape {};
    for (std::size_t i = 1; i < shape.size(); ++i)
    {
        // One step fewer than there are points, so that the last point lies at the far end.
        now = rungeKutta(now, 1.0 / (std::tuple_size_v<Shape> - 1), rateOf);
        shape[i] = { (float) now[2], (float) now[3] };
    }
    return shape;
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    const int before = settings.mode;
    // The values go to the members by position, so their order must match that of Settings. The
    // mode parameter counts from 0, the setting from 1.
    settings = { p.value("bucklingLength"), p.value("bucklingWidth"), p.value("bucklingThickness"),
                 p.value("bucklingElastic"), p.value("bucklingLoad"), p.value("bucklingRate"), p.value("bucklingDepth"),
                 p.value("bucklingHeight"), p.whole("bucklingMode") + 1, p.isOn("bucklingCycle"),
                 p.isOn("bucklingGuide") };
    return settings.mode != before;
}

void Room::reset()
{
    clock = {};
    // Starts below the limit even when a heavier load is set, so that step sees the column bow and
    // reports it.
    state = { .load = std::min((double) settings.load, 0.9) };
}

void Room::press(const Key& key, Impacts&)
{
    // Even notes bow the column up, odd ones down: 61 gives the lower branch and a transposition
    // of 1.
    push(key.note % 2 != 0 ? -1 : 1, key.velocity, std::clamp(key.note - 60, -18, 18));
}

void Room::gesture(const Gesture& gesture, Impacts&)
{
    if (gesture.code == chooseUpper || gesture.code == chooseLower)
        state.branch = gesture.code == chooseUpper ? 1 : -1;
    else if (gesture.code == mainGesture || gesture.code == loadPulse)
        push(state.branch, 1.0f, 0);
}

void Room::push(int branch, float strength, int transposition)
{
    state.pulse = 0.0;
    state.branch = branch;
    state.strength = strength;
    // Stays until the next push, so it also shifts what the cycle sounds later.
    state.transposition = transposition;
}

void Room::step(int root, Impacts& impacts)
{
    // The load moves first, so that the checks below judge the load of this step.
    moveLoad();
    // Bowed it stays bowed a little longer, so that a load at the limit does not chatter. The same holds for the sensor.
    const bool wasBuckled = std::exchange(state.isBuckled, state.load >= (state.isBuckled ? 0.994 : 1.006));
    if (state.isBuckled != wasBuckled)
        report(wasBuckled ? Contact::bucklingStraighten : Contact::bucklingOnset, root + (wasBuckled ? 49 : 54), 4.1f, 0,
               impacts);
    const bool isUp = state.branch > 0;
    // A side is sounded when the bow appears or changes over. Choosing a side for a straight
    // column is silent, and lastBranch follows all the same.
    if (state.isBuckled && (!wasBuckled || state.branch != state.lastBranch))
        report(isUp ? Contact::bucklingUp : Contact::bucklingDown, root + (isUp ? 71 : 60), 3.7f, state.branch, impacts);
    state.lastBranch = state.branch;

    const double deflection = state.isBuckled ? equilibrium(settings, state.load).deflection : 0.0;
    // A sensor at 0.2 answers from 0.2 and lets go below 0.182.
    const double threshold = (state.isDetected ? 0.91 : 1.0) * settings.sensor;
    // exchange returns the old state and stores the new one, which is then read, so only the
    // moment of arrival sounds.
    if (!std::exchange(state.isDetected, deflection >= threshold) && state.isDetected)
        report(Contact::bucklingProbe, root + 79, 4.4f, state.branch, impacts);
}

void Room::report(Contact contact, int note, float strength, int side, Impacts& impacts) const
{
    const int shifted = note + state.transposition + 5 * (settings.mode - 1);
    impacts.add({ .position = { 2.7f * (float) side, 0.0f }, .energy = strength, .speed = strength,
                  .note = std::clamp(shifted, 0, 127), .contact = contact });
}

// Towards what the player has set, what the cycle adds to it, or what a pulse puts in their place.
void Room::moveLoad()
{
    double target = settings.load;
    if (settings.cycles)
    {
        // The phase runs on during a pulse too, so the cycle does not start over after it.
        state.phase = fraction(state.phase + settings.rate * roomStep);
        target += settings.depth * std::sin(fullTurn * state.phase);
    }
    if (state.pulse < 1.0)
        target = 0.72 + (0.2 * state.strength + 0.46) * std::sin(pi * state.pulse);
    // A pulse lasts 1/1.3, or about 0.77 seconds.
    state.pulse = std::min(state.pulse + 1.3 * roomStep, 1.0);
    // Closes the gap with a time constant of 1/32 second whatever the step. The clamped target
    // keeps the load in the range that archive demands.
    state.load += (1.0 - std::exp(-32.0 * roomStep)) * (std::clamp(target, 0.0, highestLoad) - state.load);
}

Reading Room::measure() const
{
    // Without the cycle the set load is measured, so a pulse does not show in the reading.
    const Equilibrium column = equilibrium(settings, settings.cycles ? state.load : settings.load);
    const double deflection = state.branch * 1000.0 * column.deflection * settings.length;    // mm
    // The second tanh compares the critical load with 300 N: there it adds nothing, at 600 N 0.15.
    return { .value = deflection,
             .pitch = 0.49 + 0.31 * std::tanh(deflection / 55.0) + 0.25 * std::tanh(std::log(column.critical / 300.0)),
             .level = 0.4 + std::abs(deflection) / 80.0,
             .brightness = 0.3 * column.curvature,
             .pan = std::tanh(deflection / 55.0) };
}

void Room::archive(Archive& archive)
{
    archive.within(state.load, 0.0, highestLoad);
    archive.fraction(state.phase);
    archive.within(state.pulse, 0.0, 1.0);
    archive.within(state.strength, 0.0f, 1.0f);
    for (std::int32_t* const branch : { &state.branch, &state.lastBranch })
    {
        archive.within(*branch, -1, 1);
        // A branch of 0 would flatten the shape and the measured deflection.
        archive.require(*branch != 0);
    }
    archive.within(state.transposition, -18, 18);
    archive(state.isBuckled, state.isDetected);
}
} // namespace kelmo::buckling
