/*
 * Lets a charged oil drop fall or rise between two plates, times it between two detectors, and
 * works back from the timings to its radius and charge. In each step the forces give a velocity,
 * drift makes a move of it, passDetectors looks for crossings along that move, and only then do
 * time and place advance. A fall without the field fills the first sample and a run with it the
 * second; estimate needs the fall for the radius and both for the charge. A drop released by hand
 * follows the current settings and is not timed, while a timed trial keeps the settings it started
 * with.
 */
#include "rooms/OilDrop.h"

#include "common/Turn.h"

#include <cmath>
#include <numbers>

namespace kelmo::oil
{
namespace
{
constexpr double elementaryCharge = 1.602176634e-19;       // C
constexpr double sideWall = 1.15;                          // mm from the middle of the chamber
constexpr double shortestPause = 0.09;                     // s between two crossings of a detector: drops tremble
constexpr float outermost = 0.94f;                         // share of the chamber in which one can release a drop
constexpr int mostElectrons = 25;
constexpr Vec usualPlace { 0.0f, 0.87f };
enum : std::size_t { lower, upper };                       // detectors

double heightOf(std::size_t detector, const Settings& s)   // mm from the middle
{
    // The gates are shares of half the gap, negative below the middle: -0.5 in a gap of 4 mm lies
    // at -1 mm.
    return (detector == lower ? s.lowGate : s.highGate) * s.gap / 2.0;
}

void report(Contact contact, double x, double y, float gap, float strength, int note, Impacts& impacts)
{
    // The sign turns around because heights in the chamber count upwards and the room's y
    // downwards. The plates land at 2.7 either way, whatever the gap.
    impacts.add({ .position = { (float) (3.6 * x / sideWall), (float) (-5.4 * y / gap) }, .energy = strength,
                  .speed = strength, .note = note, .contact = contact });
}

bool hasSameAir(const Sample& a, const Sample& b)
{
    // Exact comparison is right here, since both samples copy these values from settings and
    // nothing is computed in between. The radius counts too: a drop of another size must not be
    // paired with this fall.
    return a.radius == b.radius && a.pressure == b.pressure && a.viscosity == b.viscosity && a.slip == b.slip;
}
} // namespace

// ---- The drop in the air

Forces forcesOn(const Settings& settings, int charge, bool fieldIsOn)
{
    constexpr double pi = std::numbers::pi, oilDensity = 890.0, gravity = 9.80665;
    const double radius = settings.radius * 1.0e-6;                                        // m
    const double volume = 4.0 * pi * radius * radius * radius / 3.0;
    const double airDensity = 1000.0 * settings.pressure / 85009.8575;                     // kg/m³, at 23 °C
    // The air's buoyancy is already taken off. Its density grows with the pressure in kPa, to
    // about 1.19 kg/m³ at 101.3.
    const double weight = (oilDensity - airDensity) * volume * gravity;

    double slip = 1.0;
    if (settings.slip)
    {
        const double freePath = 6.8191725e-6 / settings.pressure / radius;                 // of the air, in radii
        // Small drops and thin air meet less drag. A radius of 1 µm at 101.3 kPa makes freePath
        // about 0.067 and slip about 1.085, so the drop falls some 8 percent faster.
        slip += freePath * (1.257 + 0.4 * std::exp(-1.1 / freePath));
    }
    const double drag = 6.0 * pi * settings.viscosity * 1.0e-6 * radius / slip;
    // A positive voltage makes the field negative, that is, downwards: 500 V over 5 mm give
    // -100000 V/m. charge counts surplus electrons, so its sign turns once more in the velocity,
    // and such a drop is pulled up. Velocities are in mm/s and positive upwards.
    const double field = fieldIsOn ? settings.voltage / (-settings.gap * 0.001) : 0.0;
    return { .weight = weight,
             .drag = drag,
             .field = field,
             .velocity = (-charge * elementaryCharge * field - weight) * 1000.0 / drag,
             .diffusion = 4.0887920135e-15 / drag,
             .slip = slip };
}

const Settings& inForce(const State& state, const Settings& current)
{
    // A timed trial holds on to its own copy, so that moving a control halfway cannot mix two sets
    // of conditions in one sample. The result refers to one of the two arguments and lives no
    // longer than they do.
    return state.trial == Trial::byHand ? current : state.settings;
}

Forces forcesOn(const State& state, const Settings& current)
{
    const bool fieldIsOn = state.trial == Trial::byHand ? current.field : state.trial == Trial::field;
    return forcesOn(inForce(state, current), state.charge, fieldIsOn);
}

Estimate estimate(const State& state)
{
    const auto& [fall, trial] = state.samples;
    // A duration of 0 marks a sample not yet taken. The search below also needs a true fall, whose
    // velocity is negative.
    if (fall.duration <= 0.0f || fall.velocity >= 0.0f)
        return {};
    const auto forcesAt = [&](float radius)
    {
        return forcesOn({ .radius = radius, .pressure = fall.pressure, .viscosity = fall.viscosity, .slip = fall.slip },
                        0, false);
    };
    // Bigger drops fall faster, so halving the range finds the radius: if the measured fall is
    // quicker than that of the middle radius, the drop is bigger and the lower end moves up.
    // Thirty halvings shrink 24.95 µm to less than a float can tell apart. Charge and field are
    // left out, as the fall was timed without the field.
    float low = 0.05f, high = 25.0f;               // µm
    for (int halving = 0; halving < 30; ++halving)
    {
        const float middle = 0.5f * (low + high);
        (fall.velocity < forcesAt(middle).velocity ? low : high) = middle;
    }
    const float radius = 0.5f * (low + high);
    if (trial.duration <= 0.0f || std::abs(trial.field) < 1.0f || !hasSameAir(fall, trial))
        return { radius, {} };
    // The weight is the same in both runs and cancels in the difference. What remains is the
    // electric force, and divided by the field it gives coulombs, negative for surplus electrons:
    // five of them come to about -8.0e-19.
    return { radius, (trial.velocity - fall.velocity) * 0.001 * forcesAt(radius).drag / trial.field };
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    settings = { .radius = p.value("oilRadius"),
                 .charge = p.value("oilCharge"),
                 .voltage = p.value("oilVoltage"),
                 .gap = p.value("oilGap"),
                 .pressure = p.value("oilPressure"),
                 .viscosity = p.value("oilViscosity"),
                 .lowGate = p.value("oilLowGate"),
                 .highGate = p.value("oilHighGate"),
                 .speed = p.value("oilSpeed"),
                 .field = p.isOn("oilField"),
                 .slip = p.isOn("oilSlip"),
                 .brownian = p.isOn("oilBrownian"),
                 .reveal = p.isOn("oilReveal") };
    return false;
}

void Room::reset()
{
    // Both samples and the progress of the random numbers go with the drop.
    state = {};
    clock = {};
}

void Room::press(const Key& key, Impacts& impacts)
{
    constexpr int gestures[12] = { timeFall, releaseDrop, timeField, releaseDrop, captureElectron, removeElectron,
                                   releaseDrop, releaseDrop, releaseDrop, releaseDrop, releaseDrop, releaseDrop };
    // The note's place in the octave chooses: 60 times a fall, 62 a run with the field, 64 adds an
    // electron, 65 removes one, and the others release a new drop.
    gesture({ .code = gestures[key.note % 12], .point = usualPlace, .drag = {}, .running = true, .root = key.root },
            impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    switch (gesture.code)
    {
        case mainGesture: release(Trial::byHand, usualPlace, gesture.root, impacts); break;
        case releaseDrop: release(Trial::byHand, gesture.point, gesture.root, impacts); break;
        // A timed trial finds its own starting height in release, so the place stays empty.
        case timeFall: release(Trial::fall, {}, gesture.root, impacts); break;
        case timeField: release(Trial::field, {}, gesture.root, impacts); break;
        case captureElectron: changeCharge(1, gesture.root, impacts); break;
        case removeElectron: changeCharge(-1, gesture.root, impacts); break;
        case discardDrop: reset(); break;
        default: break;
    }
}

// A timed trial takes the drop that is there, so that the second one measures what the first has measured.
void Room::release(Trial trial, Vec place, int root, Impacts& impacts)
{
    const bool keepsDrop = trial != Trial::byHand && state.present;
    // The random numbers carry on from the old state, so that the next drop does not tremble like
    // the last. Time and phase are not carried over and start afresh.
    State next { .trial = trial, .settings = settings, .random = state.random, .charge = (std::int32_t) settings.charge,
                 .moving = true, .present = true };
    if (keepsDrop)
    {
        next.charge = state.charge;
        next.samples = state.samples;
        // Only the sample about to be measured is emptied. The other one stays, or estimate would
        // have no pair to compare.
        next.samples[trial == Trial::fall ? 0 : 1] = {};
    }
    // This has to come before the starting height is chosen, because forcesOn reads the trial, the
    // charge and the settings from the state.
    state = next;

    const float halfGap = settings.gap / 2.0f;
    if (trial == Trial::byHand)
    {
        state.x = (float) sideWall * std::clamp(place.x, -outermost, outermost);
        state.y = halfGap * std::clamp(place.y, -outermost, outermost);
    }
    else                                           // between a plate and the detector that comes first
        state.y = halfGap * (forcesOn(state, settings).velocity > 0.0 ? -(1.0f - settings.lowGate) / 2.0f
                                                                      : (settings.highGate + 1.0f) / 2.0f);
    report(Contact::oilRelease, state.x, state.y, settings.gap, 3.4f, root + 54, impacts);
}

void Room::changeCharge(int electrons, int root, Impacts& impacts)
{
    if (!state.present || std::abs(state.charge + electrons) > mostElectrons)
        return;
    state.charge += electrons;
    // The run with the field belongs to the old charge and is void. The fall stays, since without
    // a field the charge plays no part in it.
    state.samples[1] = {};
    if (state.trial == Trial::field)
        state.phase = Phase::cancelled;
    const bool gains = electrons > 0;
    report(gains ? Contact::oilGainElectron : Contact::oilLoseElectron, state.x, state.y, inForce(state, settings).gap,
           4.0f, root + (gains ? 57 : 74), impacts);
}

struct Room::Move                                  // of one step
{
    double fromX, fromY, toX, toY;                 // mm
    double duration;                               // s in the chamber

    bool rises() const { return fromY < toY; }
    bool passes(double height) const
    {
        // The start is left out and the end included, so a drop that stops exactly at a detector
        // passes it once. A move without a change of height passes nothing, which keeps cross from
        // dividing by 0.
        return rises() ? fromY < height && height <= toY : fromY > height && height >= toY;
    }
};

void Room::step(int root, Impacts& impacts)
{
    if (!state.moving)
        return;
    const Forces forces = forcesOn(state, settings);
    const Move move = drift(forces);
    // Crossings are dated from the beginning of the step, so this must run before time and place
    // move on.
    passDetectors(move, forces, root, impacts);
    state.time += move.duration;
    state.x = (float) move.toX;
    state.y = (float) move.toY;
    if (std::abs(move.toY) >= inForce(state, settings).gap / 2.0)
        land(root, impacts);
}

Room::Move Room::drift(const Forces& forces)
{
    const Settings& s = inForce(state, settings);
    // The speed setting stretches the time in the chamber: at 20, one step of the room covers 20
    // times its length there.
    Move move { state.x, state.y, state.x, state.y, roomStep * s.speed };
    move.toY += move.duration * forces.velocity;
    if (!s.brownian)
        return move;
    // Adding 1 keeps a draw of 0 away from the logarithm below.
    const auto chance = [&] { return (state.random.next() + 1.0) / 4294967297.0; };
    // Distance and angle together make a random step that spreads evenly in all directions, with a
    // mean square of four times diffusion times duration. It is therefore the diffusion in mm²/s
    // that is needed here.
    const double distance = std::sqrt(-4.0 * forces.diffusion * move.duration * std::log(chance()));
    const double angle = fullTurn * chance();
    // The side walls only hold the drop back; it is the plates that end its way.
    move.toX = std::clamp(move.toX + distance * std::cos(angle), -sideWall, sideWall);
    move.toY += distance * std::sin(angle);
    return move;
}

// The moment at which it did; nothing if it did not, or trembles there.
std::optional<double> Room::cross(std::size_t detector, const Move& move, int root, Impacts& impacts)
{
    const Settings& s = inForce(state, settings);
    const double height = heightOf(detector, s);
    if (!move.passes(height))
        return {};
    // The drop is taken to move evenly within the step: from 1.2 to 0.8 mm a detector at 1.0 is
    // passed halfway, so a step of 0.02 s that began at 3 s gives 3.01.
    const double share = (height - move.fromY) / (move.toY - move.fromY), moment = state.time + move.duration * share;
    if (moment - state.lastCrossing[detector] < shortestPause)
        return {};
    // Only a crossing that counts is noted, so trembling does not put off the next one again and
    // again.
    state.lastCrossing[detector] = moment;
    const double x = move.fromX + share * (move.toX - move.fromX);
    report(detector == lower ? Contact::oilLowerGate : Contact::oilUpperGate, x, height, s.gap, 3.6f,
           root + (detector == lower ? 62 : 69), impacts);
    return moment;
}

void Room::passDetectors(const Move& move, const Forces& forces, int root, Impacts& impacts)
{
    // The detector that the move reaches first is asked first, so a single long step can both
    // start and end a timing.
    const std::size_t first = move.rises() ? lower : upper, second = 1 - first;
    // A step back, against the drift, measures nothing.
    const bool counts = state.trial != Trial::byHand && std::abs(forces.velocity) >= 1.0e-7
                        && move.rises() == (forces.velocity > 0.0);
    const std::optional<double> start = cross(first, move, root, impacts);
    if (start && counts && state.phase == Phase::waiting)
    {
        state.timingStart = *start;
        state.phase = Phase::timing;
    }
    // This is asked even when no timing is running, because cross is also what makes the detector
    // sound.
    const std::optional<double> end = cross(second, move, root, impacts);
    // An end no later than the start would make the time taken 0 or negative, and the velocity is
    // divided by it.
    if (!end || !counts || state.phase != Phase::timing || *end <= state.timingStart)
        return;
    const Settings& s = state.settings;
    // The distance carries the direction: falling from 1.5 to -1.5 mm in 30 s gives -0.1 mm/s, the
    // sign that estimate expects of a fall.
    const double taken = *end - state.timingStart, distance = heightOf(second, s) - heightOf(first, s);
    const bool isFall = state.trial == Trial::fall;
    state.samples[isFall ? 0 : 1] = { (float) taken, (float) (distance / taken), (float) forces.field, s.pressure,
                                      s.viscosity, s.radius, s.slip };
    state.phase = Phase::done;
    report(Contact::oilMeasurement, move.toX, heightOf(second, s), s.gap, 4.4f, root + (isFall ? 76 : 81), impacts);
}

void Room::land(int root, Impacts& impacts)
{
    const float gap = inForce(state, settings).gap;
    // The last step may have carried the drop beyond the plate, or the gap may have been narrowed
    // around it; either way it is put onto the nearer plate. It stays present, so a timed trial
    // can take it up again with its charge.
    state.y = std::copysign(gap / 2.0f, state.y);
    state.moving = false;
    report(Contact::oilPlate, state.x, state.y, gap, 4.6f, root + 45, impacts);
}

Reading Room::measure() const
{
    // This follows the current settings even during a timed trial, and leaves the trembling out.
    // At rest the pitch is 0.5; rising at 0.19 mm/s brings it to about 0.88.
    const double velocity = forcesOn(settings, state.charge, settings.field).velocity, speed = std::abs(velocity);
    return { .value = velocity,
             .pitch = 0.5 * std::tanh(velocity / 0.19) + 0.5,
             .level = 1.6 * speed + 0.34,
             .brightness = 1.7 * speed,
             .pan = state.x / 1.25 };
}

void Room::archive(Archive& archive)
{
    archive.within(state.x, -1.151f, 1.151f);
    // Half the widest gap of 6 mm, with a little room for rounding.
    archive.within(state.y, -3.001f, 3.001f);
    archive.within(state.trial, Trial::byHand, Trial::field);
    archive(state.time, state.timingStart);
    archive.require(0.0 <= state.timingStart && state.timingStart <= state.time);
    archive(state.random.state);
    archive.require(state.random.state != 0);
    archive.within(state.charge, -mostElectrons, mostElectrons);
    archive.within(state.phase, Phase::waiting, Phase::cancelled);
    archive(state.moving, state.present, state.lastCrossing);

    Settings& s = state.settings;
    archive.within(s.radius, 0.39f, 3.01f);
    archive(s.charge);
    archive.within(s.voltage, -1800.1f, 1800.1f);
    // The field is divided by the gap, so the range has to stay clear of 0.
    archive.within(s.gap, 0.69f, 6.01f);
    archive.within(s.pressure, 21.99f, 120.01f);
    archive.within(s.viscosity, 12.99f, 25.01f);
    archive.within(s.lowGate, -0.95f, -0.09f);
    archive.within(s.highGate, 0.09f, 0.95f);
    archive.within(s.speed, 0.99f, 20.01f);        // time that runs backwards would end in no numbers
    archive(s.field, s.slip, s.brownian, s.reveal);

    const auto isWithin = [](float value, float lowest, float highest) { return lowest <= value && value <= highest; };
    for (auto& [duration, velocity, field, pressure, viscosity, radius, slip] : state.samples)
    {
        archive(duration, velocity, field, pressure, viscosity, radius, slip);
        // A duration of 0 means that nothing was measured, and the rest is then not looked at.
        // Otherwise pressure and viscosity must be ones that estimate can reckon with, as it
        // divides by the pressure and by a drag made from the viscosity.
        archive.require(duration == 0.0f
                        || (duration > 0.0f && isWithin(pressure, 21.99f, 120.01f)
                            && isWithin(viscosity, 12.99f, 25.01f) && isWithin(radius, 0.39f, 3.01f)));
    }
}
} // namespace kelmo::oil
