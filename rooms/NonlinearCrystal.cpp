/*
 * Works out how much of a laser pulse's power has doubled its frequency at a given depth of a
 * crystal, and plays pulses that cross it slowed down. transferOf condenses the settings into a
 * Transfer, from which harmonicPower and the other depth functions read their results. launch uses
 * these once per pulse and stores the outcome in the state; step then only moves the pulses and
 * sounds the places they pass. measure and the probe gesture work from the current settings
 * instead, whether or not a pulse is under way.
 */
#include "rooms/NonlinearCrystal.h"

#include "common/Turn.h"

#include <cmath>
#include <limits>
#include <numbers>

namespace kelmo::shg
{
namespace
{
using std::numbers::pi;

constexpr double endless = std::numeric_limits<double>::infinity();
constexpr double lightSpeed = 299792458.0;                 // m/s
constexpr double radiansPerDegree = pi / 180.0;

// The squared indices of refraction of barium borate for light that swings across its optic axis and along it.
struct Indices
{
    double ordinary;
    double extraordinary;
};

Indices indicesAt(double wavelength)                       // nm
{
    const double squared = wavelength * wavelength * 1.0e-6;       // µm²
    return { 2.7359 + 0.01878 / (squared - 0.01822) - 0.01354 * squared,
             2.3753 + 0.01224 / (squared - 0.01667) - 0.01516 * squared };
}

// The elliptic sine is found by lowering its parameter again and again until an ordinary one is left.
void prepareEllipticSine(Transfer& transfer, double parameter)
{
    // Arithmetic and geometric means of a and b close in on each other, and every round stores
    // half their gap over the new mean for ellipticSine. Parameter 0 needs no round and leaves the
    // plain sine with a quarter period of pi / 2. The parameter has to stay below 1, where b would
    // be 0. The count must start at 0, as it does in a new Transfer.
    double a = 1.0, b = std::sqrt(1.0 - parameter);
    for (double gap = 1.0 - b; gap > 1.0e-14 && transfer.landenCount < (int) transfer.landen.size();)
    {
        const double mean = (a + b) / 2.0;
        transfer.landen[(std::size_t) transfer.landenCount++] = gap / (2.0 * mean);
        // This still needs the old a, so a may take the mean only afterwards.
        b = std::sqrt(a * b);
        gap = mean - b;
        a = mean;
    }
    transfer.quarterPeriod = pi / 2.0 / a;
}

double ellipticSine(const Transfer& transfer, double u)
{
    // Folding u into the half period around 0 keeps the angle small before it is doubled once per
    // stored round; the loop then undoes the rounds from the last to the first. The fold can turn
    // the sign around, which harmonicPower squares away.
    double angle = std::ldexp(std::remainder(u, 2.0 * transfer.quarterPeriod) * (pi / 2.0) / transfer.quarterPeriod,
                              transfer.landenCount);
    for (std::size_t i = (std::size_t) transfer.landenCount; i-- > 0;)
        angle = (std::asin(transfer.landen[i] * std::sin(angle)) + angle) / 2.0;
    return std::sin(angle);
}

// Places along the crystal as the map of all rooms has them.
Vec placeOf(float share) { return { (share - 0.5f) * 7.4f, 0.0f }; }

Impact cue(Contact contact, float place, double power, int note)
{
    const auto strength = (float) (std::sqrt(std::clamp(power, 0.0, 1.0)) * 3.2 + 2.1);
    return { .position = placeOf(place), .energy = strength, .speed = strength, .note = std::clamp(note, 0, 127),
             .contact = contact };
}
} // namespace

double phaseMatchAngle(double wavelength)
{
    const Indices laser = indicesAt(wavelength), doubled = indicesAt(wavelength / 2.0);
    // In step means that the doubled light has the laser's index. Its inverse square runs from the
    // ordinary to the extraordinary value with the squared sine of the angle, so that sine follows
    // from a ratio of differences: about 0.15 at 1064 nm, which gives about 22.8 degrees. Where no
    // angle fits, the clamp gives 0 or 90.
    const double wanted = 1.0 / laser.ordinary - 1.0 / doubled.ordinary;
    const double reach = 1.0 / doubled.extraordinary - 1.0 / doubled.ordinary;
    return std::asin(std::sqrt(std::clamp(wanted / reach, 0.0, 1.0))) / radiansPerDegree;
}

Transfer transferOf(const Settings& s)
{
    const Indices laser = indicesAt(s.wavelength), doubled = indicesAt(s.wavelength / 2.0);
    const double cosine = std::cos(s.angle * radiansPerDegree), sine = std::sin(s.angle * radiansPerDegree);
    const double index = 1.0 / std::sqrt(cosine * cosine / doubled.ordinary + sine * sine / doubled.extraordinary);
    const double frequency = fullTurn * lightSpeed / (s.wavelength * 1.0e-9);              // radians per second
    const double polarization = std::cos(s.polarization * radiansPerDegree);

    Transfer transfer { .mismatch = (index - std::sqrt(laser.ordinary)) * 0.002 * frequency / lightSpeed,
                        .ordinary = polarization * polarization };
    const double response = 2.15 * cosine + 0.1 * sine;                                    // pm/V, of this crystal
    // The factor 1.0e13 takes GW/cm² to W/m². laser.ordinary is a squared index already, so it
    // enters as it is, whereas the mismatch above needs its root.
    const double field = transfer.ordinary * s.irradiance * 1.0e13 * 2.0
                         / (index * laser.ordinary * 238567257993630.53);                  // ε₀ c³
    transfer.coupling = std::sqrt(field) * frequency * 0.001 * response * 1.0e-12;
    // Without light to convert, highest stays 0, and harmonicPower must look at that first: the
    // quarter period is 0 here too and would be divided by.
    if (transfer.coupling < 1.0e-10)
        return transfer;

    const double slip = std::abs(transfer.mismatch), drive = 4.0 * transfer.coupling;
    const double sum = slip + std::hypot(slip, drive);
    // A slip of 3 and a drive of 4 give a sum of 8, a modulus of 0.25 and a rate of 2. Modulus
    // times squared rate is the squared coupling, here 1, so harmonicPower and weakPower agree at
    // small depths. Without slip the modulus is 1, the quarter period has no end, and
    // harmonicPower takes the hyperbolic tangent.
    const double modulus = drive / sum * (drive / sum);    // of the elliptic sine; its parameter is the square of this
    transfer.rate = sum / 4.0;
    transfer.highest = transfer.ordinary * modulus;
    transfer.quarterPeriod = transfer.peak = endless;
    if (modulus < 0.99999999999)
    {
        prepareEllipticSine(transfer, modulus * modulus);
        transfer.peak = transfer.quarterPeriod / transfer.rate;
    }
    return transfer;
}

double harmonicPower(const Transfer& transfer, double depth)
{
    if (transfer.highest == 0.0)
        return 0.0;
    if (transfer.quarterPeriod == endless)
    {
        const double converted = std::tanh(transfer.coupling * depth);
        return transfer.ordinary * converted * converted;
    }
    const double swing = ellipticSine(transfer, depth * transfer.rate);
    return transfer.highest * swing * swing;
}

double weakPower(const Transfer& transfer, double depth)
{
    const double slip = transfer.mismatch * depth / 2.0;
    // The quotient tends to 1 as the slip vanishes, and is set to it there to avoid 0 / 0. As the
    // laser loses nothing in this reckoning, the result may exceed 1.
    const double field = transfer.coupling * depth * (std::abs(slip) < 1.0e-9 ? 1.0 : std::sin(slip) / slip);
    return transfer.ordinary * field * field;
}

double coherenceLength(const Transfer& transfer)
{
    const double slip = std::abs(transfer.mismatch);
    return slip <= 1.0e-10 ? endless : pi / slip;
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    // These go by position, so their order must match the members of Settings.
    settings = { p.value("crystalWavelength"), p.value("crystalAngle"), p.value("crystalPolarization"),
                 p.value("crystalLength"), p.value("crystalIrradiance"), p.value("crystalPosition"),
                 p.value("crystalThreshold"), p.value("crystalTravel"), p.isOn("crystalComparison") };
    return false;
}

void Room::reset()
{
    clock = {};
    state = {};
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    const int note = gesture.root + 60;
    if (gesture.code == mainGesture)
        launch(note, 1.0f, impacts);
    else if (gesture.code == readProbe)
        impacts.add(cue(Contact::crystalProbe, settings.probe,
                        harmonicPower(transferOf(settings), settings.length * settings.probe), note + 7));
}

// All that will happen to the pulse is settled here. What the player changes then holds for the next one.
void Room::launch(int note, float strength, Impacts& impacts)
{
    // A launch while all places in the array are taken is dropped without a sound.
    if (settings.irradiance <= 0.0f || state.count == (int) state.pulses.size())
        return;
    Settings pulse = settings;
    // A softer key means a weaker laser, not just a quieter note: strength 0.5 leaves 0.325 of the
    // irradiance, which also shifts the depth of the peak.
    pulse.irradiance *= 0.9f * strength * strength + 0.1f;
    const Transfer transfer = transferOf(pulse);
    const double length = settings.length;
    const bool turns = transfer.peak > 0.0 && transfer.peak < length && transfer.highest >= settings.threshold;

    note = std::clamp(note, 0, 127);
    state.pulses[(std::size_t) state.count++] = {
        0.0f, settings.travel, settings.probe, turns ? (float) (transfer.peak / length) : 0.0f,
        (float) harmonicPower(transfer, settings.probe * length), (float) harmonicPower(transfer, length),
        (float) transfer.highest, settings.threshold, note };
    ++state.launches;
    impacts.add(cue(Contact::crystalPulse, 0.0f, strength, note));
}

void Room::step(int, Impacts& impacts)
{
    std::int32_t inside = 0;
    // Each pulse is a copy. Those still inside are written back from the front, at or before the
    // place they were read from, so the ones that have left drop out and the order stays.
    for (Pulse pulse : std::span(state.pulses).first((std::size_t) state.count))
    {
        const float before = pulse.position;
        pulse.position += (float) roomStep / pulse.travel;
        // The start is left out and the end included, so a place sounds in one step only. A turn
        // of 0 stays silent, since no pulse starts below 0.
        const auto passes = [&](float place) { return before < place && place <= pulse.position; };
        if (passes(pulse.probe))
            impacts.add(cue(Contact::crystalProbe, pulse.probe, pulse.probePower, pulse.note + 7));
        if (passes(pulse.turn))
            impacts.add(cue(Contact::crystalBackConversion, pulse.turn, pulse.highest, pulse.note - 7));
        if (pulse.position < 1.0f)
        {
            state.pulses[(std::size_t) inside++] = pulse;
            continue;
        }
        // What was not converted, for whatever reason, comes out as laser light. The two shares
        // add up to 1 and the threshold parameter ends at 0.25, so at least one of them sounds.
        const float rest = 1.0f - pulse.exitPower;
        if (rest >= pulse.threshold)
            impacts.add(cue(Contact::crystalFundamental, 1.0f, rest, pulse.note));
        if (pulse.exitPower >= pulse.threshold)
            impacts.add(cue(Contact::crystalHarmonic, 1.0f, pulse.exitPower, pulse.note + 12));
    }
    state.count = inside;
}

Reading Room::measure() const
{
    const double power = harmonicPower(transferOf(settings), settings.length * settings.probe);
    const double field = std::sqrt(power);
    return { .value = 100.0 * power, .pitch = field, .level = field, .brightness = field,
             .pan = 1.3 * (settings.probe - 0.5) };
}

void Room::archive(Archive& archive)
{
    // The count is read first because it decides how many pulses follow.
    archive.within(state.count, 0, (int) state.pulses.size());
    archive(state.launches);
    for (Pulse& pulse : archive.first(state.count, state.pulses))
    {
        archive.within(pulse.position, 0.0f, 1.0f);
        // A little wider than the parameter's range of 0.15 to 2 s, and clear of 0, because step
        // divides by it.
        archive.within(pulse.travel, 0.14f, 2.01f);
        for (float* const share : { &pulse.probe, &pulse.turn, &pulse.probePower, &pulse.exitPower, &pulse.highest })
            archive.within(*share, 0.0f, 1.0f);
        archive.within(pulse.threshold, 0.0009f, 0.251f);
        archive.within(pulse.note, 0, 127);
    }
}
} // namespace kelmo::shg
