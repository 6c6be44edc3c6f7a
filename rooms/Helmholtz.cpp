/*
 * Treats two chambers of air, their equal necks and the bridge as two independent damped swings,
 * the modes, and plays their pressure. modelOf() turns the measures into frequencies and shapes;
 * press() and gesture() push the velocities of the modes, and sound() rotates each velocity into
 * pressure and back, sample by sample. The amplitudes in state.modes only have a meaning together
 * with the current model. So when the chambers change, configure() has to translate them for the
 * new modes and mark the prepared turns as out of date.
 */
#include "rooms/Helmholtz.h"

#include "common/Turn.h"

#include <cmath>
#include <complex>
#include <numbers>
#include <utility>

namespace kelmo::helmholtz
{
namespace
{
using std::numbers::pi;

constexpr double density = 1.204;              // kg/m³, of air
// A speed of sound of 343.2 m/s gives 1.204 · 343.2² = 141814.63296, so a new density needs a new
// number here too.
constexpr double stiffness = 141814.63296;     // Pa: density times the speed of sound squared
constexpr double largest = 1.4;                // amplitude of a mode
constexpr double noticeable = 0.025;           // what moves less makes no event

// How easily the air in a tube moves. Some air beyond its ends moves along, as if the tube were longer.
double easeOf(float radiusInMillimetres, float lengthInMillimetres, double radiiBeyond)
{
    const double radius = radiusInMillimetres * 0.001, length = lengthInMillimetres * 0.001;
    // The default neck, 45 mm long with a radius of 12 mm, counts as 45 + 1.45 · 12 = 62.4 mm.
    return pi * radius * radius / ((length + radiiBeyond * radius) * density);
}

// Velocity and pressure shrink by the same factor, so a mode that is too loud keeps its phase.
// Silence returns early and is never divided by.
void limit(Amplitude& amplitude)
{
    const double size = std::hypot(amplitude.velocity, amplitude.pressure);
    if (size <= largest)
        return;
    amplitude.velocity *= largest / size;
    amplitude.pressure *= largest / size;
}

Impact cue(Contact contact, float x, double amount, int note)
{
    return { .position = { x, 0.0f }, .energy = (float) std::min(std::abs(amount), 1.0) * 7.2f + 0.8f,
             .note = std::clamp(note, 0, 127), .contact = contact };
}

double dampedSpeed(const Mode& mode, double quality)       // radians per second
{
    // Losses slow the swing a little: a quality of 3 leaves 98.6 % of the frequency. At 0.5
    // nothing swings any more, and below it the root has no real value.
    return std::sqrt(1.0 - 0.25 / (quality * quality)) * mode.frequency;
}
} // namespace

Model modelOf(const Chambers& chambers)
{
    const double neck = easeOf(chambers.neckRadius, chambers.neckLength, 1.45);
    const double bridge = chambers.connected ? easeOf(chambers.bridgeRadius, chambers.bridgeLength, 1.66) : 0.0;
    const double a = chambers.volumes[0] * 0.001 / stiffness, b = chambers.volumes[1] * 0.001 / stiffness;

    // Each pressure is weighted with the root of its chamber's volume. That makes the exchange
    // equal in both directions and the two modes perpendicular, which ringOn() and drive() rely
    // on.
    const double pullA = (neck + bridge) / a, pullB = (neck + bridge) / b, exchange = bridge / std::sqrt(a * b);
    const double upper = (pullB + pullA + std::hypot(pullA - pullB, 2.0 * exchange)) / 2.0;
    // The product of both squared frequencies is known exactly, so dividing it by the upper one
    // yields the lower. The default chambers come out at about 147 and 180 Hz.
    const double lower = neck * (neck + 2.0 * bridge) / (a * b) / upper;       // as a difference it would lose its digits
    // The angle lies between zero and a quarter turn, so the chambers swing together in the lower
    // mode and against each other in the upper one. With the bridge closed, the lower mode belongs
    // to the larger chamber alone, or to A if both are equal.
    const double angle = 0.5 * std::atan2(2.0 * exchange, pullB - pullA);
    const double cosine = std::cos(angle), sine = std::sin(angle), smaller = std::min(a, b);
    return { .modes = { Mode { std::sqrt(lower), { cosine, sine } }, Mode { std::sqrt(upper), { sine, -cosine } } },
             .pressure = { std::sqrt(smaller / a), std::sqrt(smaller / b) } };
}

double dampedFrequency(const Mode& mode, double quality) { return dampedSpeed(mode, quality) / fullTurn; }

double heardAt(double microphone, const Model& model, std::size_t mode)
{
    // The balance of -1 to 1 becomes B's share of 0 to 1. Between equal chambers, a microphone in
    // the middle hears nothing of the upper mode, as the two terms cancel.
    const double share = (microphone + 1.0) / 2.0;
    const auto& shape = model.modes[mode].shape;
    return share * shape[1] * model.pressure[1] + (1.0 - share) * shape[0] * model.pressure[0];
}

std::array<double, 2> drive(const Model& model, std::int32_t target)
{
    if (target == chamberA || target == chamberB)
        return { model.modes[0].shape[(std::size_t) target], model.modes[1].shape[(std::size_t) target] };
    return { target == lowerMode ? 1.0 : 0.0, target == upperMode ? 1.0 : 0.0 };
}

double response(const Model& model, const Settings& settings, std::int32_t target, double frequency)
{
    const double speed = fullTurn * frequency;
    const std::array<double, 2> drives = drive(model, target);
    std::complex<double> sum;
    for (std::size_t k = 0; k < drives.size(); ++k)
    {
        const double own = model.modes[k].frequency;
        const double weight = dampedSpeed(model.modes[k], settings.quality) * heardAt(settings.microphone, model, k);
        // Each term is the spectrum of the decaying sine that a strike leaves in one mode. They
        // are added as complex numbers because the modes can cancel each other at the microphone.
        sum += weight * drives[k] / std::complex(own * own - speed * speed, speed * own / settings.quality);
    }
    return std::abs(sum);
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    const Settings before = std::exchange(settings, {
        .chambers = { { p.value("helmholtzVolumeA"), p.value("helmholtzVolumeB") }, p.value("helmholtzRadius"),
                      p.value("helmholtzLength"), p.value("helmholtzLinkRadius"), p.value("helmholtzLinkLength"),
                      p.isOn("helmholtzConnected") },
        .quality = p.value("helmholtzQuality"),
        .microphone = p.value("helmholtzPickup"),
        .level = p.value("helmholtzLevel"),
        .monitor = p.isOn("helmholtzMonitor") });
    if (settings.chambers != before.chambers || settings.quality != before.quality)
        turnLength = 0.0;
    if (settings.chambers != before.chambers)
    {
        const Model modelBefore = std::exchange(model, modelOf(settings.chambers));
        if (!pass.restored)
            ringOn(modelBefore);
    }
    // Here the gains jump to their goal; after other changes they glide there in sound().
    if (pass.entered || pass.restored)
        gains = chosenGains(p.isOn("run"));
    return false;
}

// The air in each chamber rings on, and only how it shares in the modes changes. Else a closed chamber would fall silent,
// and the other one sound in its place, as soon as their volumes change order.
void Room::ringOn(const Model& before)
{
    // The modes are emptied first, since the loop adds each chamber's air to them in turn.
    const auto [low, high] = std::exchange(state.modes, {});
    for (std::size_t chamber = 0; chamber < 2; ++chamber)
    {
        const double lowShare = before.modes[0].shape[chamber], highShare = before.modes[1].shape[chamber];
        const Amplitude air { lowShare * low.velocity + highShare * high.velocity,
                              lowShare * low.pressure + highShare * high.pressure };
        for (std::size_t k = 0; k < 2; ++k)
        {
            const double share = model.modes[k].shape[chamber];
            state.modes[k].velocity += share * air.velocity;
            state.modes[k].pressure += share * air.pressure;
        }
    }
    // The translation keeps the sum of all squares but may gather both modes in one: two of 1.4
    // could become one of 1.98.
    for (Amplitude& amplitude : state.modes)
        limit(amplitude);
}

void Room::reset()
{
    state = {};
    // In a pause sound() goes on using the latest swings, so clearing the state alone would not
    // silence them.
    swings = {};
}

void Room::press(const Key& key, Impacts& impacts)
{
    // Apart from the two notes for the modes, even notes strike chamber A and odd ones B, such as
    // 60 and 61.
    const int target = key.note == 55 ? lowerMode : key.note == 57 ? upperMode : key.note % 2;
    strike(target, 0.8f * key.velocity + 0.2f, key.root, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    const int target = gesture.code == mainGesture ? (int) chamberA : gesture.code - strikeFirst;
    if (target >= 0 && target < targetCount)
        strike(target, 1.0f, gesture.root, impacts);
}

void Room::strike(std::int32_t target, float strength, int root, Impacts& impacts)
{
    state.target = target;
    state.time = 0.0;
    if (target == chamberA)
        impacts.add(cue(Contact::helmholtzA, -2.1f, strength, root + 60));
    else if (target == chamberB)
        impacts.add(cue(Contact::helmholtzB, 2.1f, strength, root + 67));

    const std::array<double, 2> drives = drive(model, target);
    // A full strike on A moves both modes of equal, connected chambers by 0.707. The lower one
    // presses equally on both ends of the bridge and adds nothing; the upper one adds 1.
    double difference = 0.0;
    for (std::size_t mode = 0; mode < drives.size(); ++mode)
        difference += push(mode, drives[mode] * strength, root, impacts);
    if (settings.chambers.connected && std::abs(difference) > noticeable)
        impacts.add(cue(Contact::helmholtzExchange, 0.0f, difference, root + 72));
}

// Returns how much the pressures at the two ends of the bridge differ through it.
double Room::push(std::size_t mode, double amount, int root, Impacts& impacts)
{
    const auto& [frequency, shape] = model.modes[mode];
    // Strikes add up until limit() holds them, but the event and the returned difference go by the
    // amount asked for.
    state.modes[mode].velocity += amount;
    limit(state.modes[mode]);
    if (std::abs(amount) > noticeable)
    {
        // Counted in semitones from 440 Hz, which is note 69: a mode at 147 Hz lies 19 below and
        // gives root + 50.
        const int note = root + 69 + (int) std::lround(12.0 * std::log2(frequency / fullTurn / 440.0));
        impacts.add(mode == 0 ? cue(Contact::helmholtzLow, -1.15f, amount, note)
                              : cue(Contact::helmholtzHigh, 1.15f, amount, note));
    }
    return amount * (shape[0] * model.pressure[0] - shape[1] * model.pressure[1]);
}

// ---- Its sound

void Room::prepareTurns(double seconds)
{
    turnLength = seconds;
    for (std::size_t k = 0; k < turns.size(); ++k)
    {
        const double frequency = model.modes[k].frequency, loss = frequency / (2.0 * settings.quality);
        const double angle = std::sqrt(frequency * frequency - loss * loss) * seconds;
        const double rest = std::exp(-loss * seconds);
        // Sampling can show at most half a turn per sample. A mode that comes near this, as it may
        // when time runs faster, swings on but is left out of the sound.
        turns[k] = { rest * std::cos(angle), rest * std::sin(angle), angle < 0.88 * pi };
    }
}

void Room::swing(double seconds)
{
    if (seconds != turnLength)
        prepareTurns(seconds);
    state.time = std::min(state.time + seconds, 10.0);
    swings = {};
    for (std::size_t k = 0; k < turns.size(); ++k)
    {
        const auto [velocity, pressure] = state.modes[k];
        const auto& [cosine, sine, isAudible] = turns[k];
        // What has almost died away becomes exactly zero, or the decay would creep on into
        // denormal numbers.
        const bool isOver = std::abs(velocity) + std::abs(pressure) < 1.0e-10;
        state.modes[k] = isOver ? Amplitude {}
                                : Amplitude { cosine * velocity - sine * pressure, cosine * pressure + sine * velocity };
        if (isAudible)
            for (std::size_t chamber = 0; chamber < swings.size(); ++chamber)
                swings[chamber] += model.modes[k].shape[chamber] * state.modes[k].pressure;
    }
}

// In a pause the air stands still, and its last pressure fades out.
Stereo Room::sound(const Tick& tick)
{
    if (tick.running)
        swing(tick.timeScale * tick.seconds);
    const std::array<double, 2> chosen = chosenGains(tick.running);
    for (std::size_t chamber = 0; chamber < 2; ++chamber)
        gains[chamber] = glided(gains[chamber], chosen[chamber], tick.seconds);
    const auto sample = (float) (gains[0] * swings[0] + gains[1] * swings[1]);
    return { sample, sample };
}

std::array<double, 2> Room::chosenGains(bool running) const
{
    const double level = running && settings.monitor ? settings.level * 0.34 : 0.0;
    // The same weights as in heardAt(), times the level: at the defaults about 0.123 for A and
    // 0.047 for B.
    const double share = (settings.microphone + 1.0) / 2.0;
    return { (1.0 - share) * level * model.pressure[0], share * level * model.pressure[1] };
}

void Room::archive(Archive& archive)
{
    archive.within(state.time, 0.0, 10.0);
    archive.within(state.target, nothing, upperMode);
    for (auto& [velocity, pressure] : state.modes)
    {
        archive(velocity, pressure);
        // A little above the 1.4 of limit(), so that rounding does not fail an amplitude at its
        // largest.
        archive.require(std::hypot(velocity, pressure) <= 1.401);
    }
}
} // namespace kelmo::helmholtz
