/*
 * Integrates a driven, damped phase in small steps and turns what happens in them into impacts.
 * Room::advance sets the pace, Room::step calls advanceBy, and the Happenings that come back
 * decide which reports go out; watchGate then looks at the smoothed voltage that the same step
 * updated. The phase is kept within one turn while winding counts the turns taken out, so the two
 * together give the full angle. Lock detection rests on that angle: endCycle notes its advance
 * over a microwave cycle, and judgeLock compares the last eight.
 */
#include "rooms/JosephsonJunction.h"

#include "common/Turn.h"

#include <cmath>
#include <numbers>

namespace kelmo::josephson
{
namespace
{
constexpr double strongestPulse = 4.0;
constexpr double weakestDrive = 1.0e-5;        // of the microwave: below it no cycles are counted

struct Happenings                              // of one step
{
    std::int64_t slips = 0;                    // whole turns of the phase, forwards positive
    bool cycle = false;                        // a microwave cycle ended
    bool lock = false;
    bool unlock = false;
};

// The sweep is a triangle: at sweepPhase 0 it is one span below the bias, at 0.5 one span above.
// Bias 1.12 with span 0.95 runs from 0.17 to 2.07 and back.
double biasAt(const Settings& s, double sweepPhase)
{
    return s.sweep ? s.bias + s.sweepSpan * (1.0 - 4.0 * std::abs(sweepPhase - 0.5)) : s.bias;
}

// Short enough for the microwave, for the phase's inertia and for its own swing.
double stepSize(const Settings& s) { return std::min({ fullTurn / (90.0 * s.frequency), 0.28 * s.beta, 0.045 }); }

// Old advances stay in the ring, but samples at 0 keeps them from being read until new ones have
// replaced them. There are no Impacts at hand here, so a lost lock is left for the next advanceBy
// to pass on.
void clearLock(State& state)
{
    state.unlockPending |= state.locked;
    state.samples = state.ringIndex = 0;
    state.step = 0;
    state.locked = false;
}

// The phase is locked when it turns equally often in each of eight cycles.
void judgeLock(State& state, Happenings& now)
{
    const bool wasLocked = state.locked;
    const int stepBefore = state.step;
    double mean = 0.0;
    for (const double advance : state.advances)
        mean += advance / (double) state.advances.size();
    // Keeping a lock is easier than gaining one, so a phase near the limit does not flicker. A
    // mean of 1.03 turns passes for a held lock, whose limit is 0.042, but not for a new one,
    // whose limit is 0.0189.
    const double whole = std::round(mean), tolerance = wasLocked ? 0.06 : 0.027;
    state.locked = std::abs(mean - whole) <= 0.7 * tolerance
                   && std::all_of(state.advances.begin(), state.advances.end(),
                                  [=](double advance) { return std::abs(advance - whole) <= tolerance; });
    if (state.locked)
        state.step = (int) whole;
    // Going from step 1 straight to step 2 raises both flags, an unlock and a new lock. The |=
    // below keeps an unlock that clearLock left pending.
    const bool changed = state.step != stepBefore;
    now.lock = state.locked && (!wasLocked || changed);
    now.unlock |= wasLocked && (!state.locked || changed);
}

void endCycle(State& state, double turns, Happenings& now)
{
    now.cycle = true;
    // The reference moves on even when the advance is dropped. The first cycle after a clear may
    // have begun under other settings, so it just fixes where the next one starts; nine samples
    // therefore mean eight advances, a full ring.
    const double advance = turns - std::exchange(state.lastCycle, turns);
    if (state.samples == 0)
    {
        state.samples = 1;
        return;
    }
    state.advances[state.ringIndex] = advance;
    state.ringIndex = (state.ringIndex + 1) % state.advances.size();
    state.samples = std::min<std::uint64_t>(state.samples + 1, 9);
    if (state.samples == 9)
        judgeLock(state, now);
}

// One step of Runge and Kutta's method for beta phase'' + phase' + sin phase = current. Returns the phase, unwrapped.
double turnPhase(State& state, const Settings& s, double h)
{
    const auto current = [&](double later)
    {
        return biasAt(s, fraction(state.sweepPhase + later / s.sweepPeriod))
               + s.rf * std::sin(state.drivePhase + s.frequency * later) + state.pulseCurrent * std::exp(-later / 3.0);
    };
    const double phase = state.phase, v1 = state.voltage;
    const double start = current(0.0), middle = current(h / 2.0), end = current(h);
    const auto acceleration = [&](double i, double at, double v) { return (i - std::sin(at) - v) / s.beta; };
    const double a1 = acceleration(start, phase, v1), v2 = v1 + h / 2.0 * a1;
    const double a2 = acceleration(middle, phase + h / 2.0 * v1, v2), v3 = v1 + h / 2.0 * a2;
    const double a3 = acceleration(middle, phase + h / 2.0 * v2, v3), v4 = v1 + h * a3;
    const double a4 = acceleration(end, phase + h * v3, v4);
    state.voltage = v1 + h / 6.0 * (a1 + 2.0 * a2 + 2.0 * a3 + a4);
    return phase + h / 6.0 * (v1 + 2.0 * v2 + 2.0 * v3 + v4);
}

Happenings advanceBy(State& state, const Settings& s, double h)
{
    const double phaseBefore = state.phase, driveBefore = state.drivePhase;
    const double phase = turnPhase(state, s, h);
    // The same decay that turnPhase applied within the step, so the next step starts with the
    // current at which this one ended.
    state.pulseCurrent *= std::exp(-h / 3.0);
    state.meanVoltage += (state.voltage - state.meanVoltage) * (1.0 - std::exp(-h / 24.0));
    state.time += h;
    if (s.sweep)
        state.sweepPhase = fraction(state.sweepPhase + h / s.sweepPeriod);

    Happenings now { .unlock = std::exchange(state.unlockPending, false) };
    state.drivePhase += s.frequency * h;
    if (state.drivePhase >= fullTurn)
    {
        // One subtraction is enough, since stepSize lets the drive move at most a ninetieth of a
        // turn.
        state.drivePhase -= fullTurn;
        // The cycle ended somewhere inside the step, and the phase is read off at that point.
        // Drive phases of 6.25 before and 6.30 after give a share of about 0.66. Taking the end of
        // the step instead would add jitter to the advances.
        const double share = (fullTurn - driveBefore) / (s.frequency * h);
        if (s.rf > weakestDrive)
            endCycle(state, (double) state.winding + (phaseBefore + (phase - phaseBefore) * share) / fullTurn, now);
    }
    // Must follow endCycle, which adds the old winding to the unwrapped phase. A phase of 3.2
    // gives one slip and becomes about -3.08; pi itself slips too, so the range excludes its upper
    // end.
    now.slips = (std::int64_t) std::floor((phase + std::numbers::pi) / fullTurn);
    state.phase = phase - fullTurn * (double) now.slips;
    state.winding += now.slips;
    return now;
}

void report(Contact contact, float x, float energy, float speed, int note, Impacts& impacts)
{
    impacts.add({ .position = { x, 0.0f }, .energy = energy, .speed = speed, .impulse = energy,
                  .note = std::clamp(note, 24, 108), .contact = contact });
}
} // namespace

double biasNow(const State& state, const Settings& s) { return biasAt(s, state.sweepPhase); }

double currentNow(const State& state, const Settings& s)
{
    return biasNow(state, s) + s.rf * std::sin(state.drivePhase) + state.pulseCurrent;
}

// Turns per cycle times the drive frequency is the mean rate of the phase, hence a voltage: one
// turn per cycle at 0.75 gives 0.75. Until one advance is measured, the smoothed voltage stands
// in. A partly filled ring can be read from its front because clearLock also sets ringIndex to 0.
double plateauVoltage(const State& state, const Settings& s)
{
    if (state.samples <= 1)
        return state.meanVoltage;
    double turns = 0.0;
    for (std::size_t i = 0; i + 1 < state.samples; ++i)
        turns += state.advances[i];
    return s.frequency * turns / (double) (state.samples - 1);
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    const Settings before = settings;
    settings = {
        .bias = p.value("junctionBias"),
        .rf = p.value("junctionRf"),
        .frequency = p.value("junctionFrequency"),
        .beta = p.value("junctionBeta"),
        .criticalCurrent = p.value("junctionIc"),
        .resistance = p.value("junctionResistance"),
        .pulse = p.value("junctionPulse"),
        .clock = p.value("junctionClock"),
        .gate = p.value("junctionGate"),
        .sweepSpan = p.value("junctionSweepSpan"),
        .sweepPeriod = p.value("junctionSweepPeriod"),
        .traceSpan = p.value("junctionTraceSpan"),
        .sweep = p.isOn("junctionSweep"),
        .display = p.isOn("junctionDisplay"),
    };
    if (pass.restored)
        return false;
    // Advances counted under another drive or inertia say nothing about the new one, so the lock
    // is judged afresh.
    if (settings.rf != before.rf || settings.frequency != before.frequency || settings.beta != before.beta)
        clearLock(state);
    if (settings.gate != before.gate)          // moving it makes no sound
        state.aboveGate = settings.gate <= std::abs(state.meanVoltage);
    return false;
}

void Room::press(const Key& key, Impacts& impacts)
{
    inject(key.note < 60 ? -key.velocity : key.velocity, key.note, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture || gesture.code == positivePulse)
        inject(0.9f, gesture.root + 67, impacts);
    else if (gesture.code == negativePulse)
        inject(-0.9f, gesture.root + 55, impacts);
}

void Room::inject(float strength, int note, Impacts& impacts)
{
    state.pulseCurrent = std::clamp(state.pulseCurrent + strength * settings.pulse, -strongestPulse, strongestPulse);
    const float energy = std::abs(strength) * 0.24f + 0.49f;
    report(Contact::junctionPulse, strength > 0.0f ? 2.2f : -2.2f, energy, 2.9f * energy + 1.0f, note, impacts);
}

void Room::advance(const Tick& tick, Impacts& impacts)
{
    // The default settings give steps of 0.045, so 16 units of time take about 356 steps a second
    // at a time scale of 1. Where the cap of 1800 applies, the junction runs slower than its clock
    // asks.
    const double length = stepSize(settings);
    if (state.clock.isDue(std::min(tick.timeScale * settings.clock / length, 1800.0) * tick.seconds))
        step(length, tick.root, impacts);
}

void Room::step(double length, int root, Impacts& impacts)
{
    const Happenings now = advanceBy(state, settings, length);
    if (now.slips > 0)
        report(Contact::junctionPhaseUp, 1.85f, 0.53f, 2.537f, root + 67, impacts);
    else if (now.slips < 0)
        report(Contact::junctionPhaseDown, -1.85f, 0.53f, 2.537f, root + 55, impacts);
    if (now.cycle)
        report(Contact::junctionStrobe, 0.0f, 0.43f, 2.247f, root + 60, impacts);
    if (now.lock)
        report(Contact::junctionLock, 0.6f, 0.75f, 3.175f, root + 72 + 3 * std::clamp(state.step, -5, 5), impacts);
    if (now.unlock)
        report(Contact::junctionUnlock, -0.6f, 0.62f, 2.798f, root + 50, impacts);
    watchGate(root, impacts);
}

void Room::watchGate(int root, Impacts& impacts)
{
    // Separate thresholds keep a mean that hovers at the gate from chattering. A gate of 0.6 has a
    // band of 0.042, hence 0.642 upwards and 0.558 downwards; for small gates the band stays at
    // 0.012.
    const double mean = std::abs(state.meanVoltage), band = std::max(0.07 * settings.gate, 0.012);
    if (!state.aboveGate && mean >= settings.gate + band)
    {
        state.aboveGate = true;
        report(Contact::junctionVoltageUp, 2.7f, 0.59f, 2.711f, root + 76, impacts);
    }
    else if (state.aboveGate && mean <= settings.gate - band)
    {
        state.aboveGate = false;
        report(Contact::junctionVoltageDown, -2.7f, 0.57f, 2.653f, root + 48, impacts);
    }
}

Reading Room::measure() const
{
    const double voltage = settings.voltageScale() * state.meanVoltage * 1.0e6;        // µV
    const double microwave = settings.rf * settings.criticalCurrent;                   // µA
    return { .value = voltage,
             .pitch = 0.43 + 0.32 * std::tanh(voltage / 120.0) + 0.25 * std::tanh(std::log1p(microwave / 5.0)),
             .level = 0.35 + 0.28 * std::min(1.0, microwave / 18.0),
             .brightness = state.locked ? 0.12 : 0.58,
             .pan = 0.55 * std::tanh((double) state.winding) };
}

void Room::archive(Archive& archive)
{
    constexpr double highestVoltage = 18.0;
    archive.within(state.phase, -std::numbers::pi, std::numbers::pi);
    archive.within(state.voltage, -highestVoltage, highestVoltage);
    archive.within(state.drivePhase, 0.0, fullTurn);
    archive.within(state.time, 0.0, archive.largest);
    archive.within(state.meanVoltage, -highestVoltage, highestVoltage);
    archive.within(state.pulseCurrent, -strongestPulse, strongestPulse);
    archive.fraction(state.clock.phase);
    archive.fraction(state.sweepPhase);
    archive.require(state.phase < std::numbers::pi && state.drivePhase < fullTurn);
    archive(state.winding, state.lastCycle);
    // endCycle writes at ringIndex before wrapping it, and plateauVoltage reads samples - 1
    // entries, so values beyond these bounds would reach outside the array of eight.
    archive.within(state.samples, 0, 9);
    archive.within(state.ringIndex, 0, 7);
    archive.within(state.step, -120, 120);
    archive(state.locked, state.unlockPending, state.aboveGate, state.advances);
}
} // namespace kelmo::josephson
