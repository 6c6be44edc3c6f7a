/*
 * Follows a beam, written as Stokes parameters, from the source through a first polarizer and a
 * middle optic, and keeps these stages in the train, which configure() renews only when the bench
 * changes. The analyzer comes last and is worked out on demand from its set angle plus the motor's
 * phase. Key presses and the main gesture sound the light as it stands, while step() turns the
 * motor and sounds when the analyzer passes the brightest or the darkest angle.
 */
#include "rooms/Polarization.h"

#include "common/Turn.h"

#include <cmath>
#include <numbers>

namespace kelmo::polarization
{
namespace
{
constexpr Vec photodiode { 3.4f, -1.35f };
constexpr double darkest = 1.0e-5;             // what is less makes no sound

// Of twice the angle: after half a turn an optic is the same again.
struct Axis
{
    double cosine;
    double sine;
};
Axis axisAt(double degrees)
{
    // An axis at 45 degrees becomes a quarter turn here, so cosine 0 and sine 1: wholly oblique.
    const double angle = degrees * fullTurn / 180.0;
    return { std::cos(angle), std::sin(angle) };
}

Beam beamOf(const Bench& bench)
{
    if (bench.source == Source::linear)
    {
        const Axis axis = axisAt(bench.inputAngle);
        return { 1.0, axis.cosine, axis.sine, 0.0 };
    }
    return { 1.0, 0.0, 0.0, bench.source == Source::circular ? 1.0 : 0.0 };
}

// The light across the plate's axis comes out later by a delay: half a turn for a half-wave plate.
Beam throughPlate(const Beam& beam, double angle, double delay)
{
    // Turns the beam into the plate's own axes, delays the part across and turns it back.
    // beam.circular is not read, so the beam must have none, as is the case behind the first
    // polarizer. A half-wave plate at 45 degrees on an upright beam of 1 has along 0 and across
    // -1, which leaves upright -1: crossed with what came in.
    const Axis axis = axisAt(angle);
    const double along = beam.upright * axis.cosine + beam.oblique * axis.sine;
    const double across = beam.oblique * axis.cosine - beam.upright * axis.sine;
    return { beam.intensity, axis.cosine * along - axis.sine * across * std::cos(delay),
             axis.sine * along + axis.cosine * across * std::cos(delay), across * std::sin(delay) };
}

Beam throughMiddle(const Beam& beam, const Bench& bench)
{
    switch (bench.middle)
    {
        case Element::polarizer: return throughPolarizer(beam, bench.middleAngle);
        case Element::quarterWave: return throughPlate(beam, bench.middleAngle, std::numbers::pi / 2.0);
        case Element::halfWave: return throughPlate(beam, bench.middleAngle, std::numbers::pi);
        case Element::none: break;
    }
    return beam;
}
} // namespace

Beam throughPolarizer(const Beam& beam, double angle)
{
    const Axis axis = axisAt(angle);
    // Unpolarized light passes by half at any angle; an upright beam of 1 gives 0.5 at 45 degrees
    // and 0 at 90. The clamp catches rounding, since a tiny negative intensity would become NaN
    // under the square root in measure().
    const double passed = 0.5 * (beam.intensity + beam.upright * axis.cosine + beam.oblique * axis.sine);
    const double intensity = std::clamp(passed, 0.0, beam.intensity);
    return { intensity, intensity * axis.cosine, intensity * axis.sine, 0.0 };
}

Train trainOf(const Bench& bench)
{
    const Beam source = beamOf(bench);
    const Beam first = throughPolarizer(source, bench.firstAngle);
    return { source, first, throughMiddle(first, bench) };
}

double analyzerAngle(const State& state, const Settings& settings)
{
    return fraction(settings.analyzer / 180.0 + state.phase) * 180.0;
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    const Settings before = settings;
    settings = { { p.choice<Source>("polarSource"), p.choice<Element>("polarMiddle"), p.value("polarInputAngle"),
                   p.value("polarFirstAngle"), p.value("polarMiddleAngle") },
                 p.value("polarAnalyzer"), p.value("polarScanHz"), p.isOn("polarScan") };
    if (settings.bench != before.bench)
        train = trainOf(settings.bench);
    return settings.scan != before.scan;
}

void Room::reset()
{
    clock = {};
    state = {};
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture)
        read(1.0f, gesture.root, impacts);
}

double Room::transmission() const { return throughPolarizer(train.middle, analyzerAngle(state, settings)).intensity; }

void Room::read(float strength, int root, Impacts& impacts) const
{
    const double light = transmission();
    if (light <= darkest)
        return;
    const auto height = (float) std::sqrt(light);
    const float energy = strength * (6.0f * height + 1.5f);
    impacts.add({ .position = photodiode, .energy = energy, .speed = energy,
                  .note = root + 55 + (int) std::lround(21.0f * height), .contact = Contact::polarReading });
}

void Room::step(int root, Impacts& impacts)
{
    if (!settings.scan)
        return;
    const double turn = roomStep * settings.scanRate;
    // Both are taken before the phase wraps, so that a passing at the wrap is not lost.
    const double from = state.phase + settings.analyzer / 180.0, to = from + turn;
    state.phase = fraction(state.phase + turn);

    const Beam& beam = train.middle;
    const double polarized = std::hypot(beam.upright, beam.oblique);
    if (polarized <= darkest)
        return;                                // as bright at every angle
    // Axis angles are doubled, so a full turn of atan2 is a half turn of the analyzer: light at 45
    // degrees gives 0.25, and the darkest place lies 0.5 further on, at 135 degrees.
    const double brightest = std::atan2(beam.oblique, beam.upright) / fullTurn;    // half turns
    const auto strength = (float) std::sqrt(polarized) * 5.2f + 1.8f;
    const auto pass = [&](double place, float energy, int note, Contact contact)
    {
        // Compares the whole half turns since the place: with place 0.25, going from 0.24 to 0.26
        // lifts the floor from -1 to 0 and sounds.
        if (std::floor(to - place) > std::floor(from - place))
            impacts.add({ .position = photodiode, .energy = energy, .speed = energy, .note = root + note,
                          .contact = contact });
    };
    pass(brightest, strength, 76, Contact::polarMaximum);
    pass(brightest + 0.5, 0.73f * strength, 55, Contact::polarMinimum);
}

Reading Room::measure() const
{
    const double light = transmission();
    return { .value = 100.0 * light, .pitch = 0.85 * light + 0.15, .level = std::sqrt(light), .brightness = light,
             .pan = 0.0 };
}

void Room::archive(Archive& archive)
{
    // The train is not stored, as it follows from the bench.
    archive.fraction(state.phase);
}
} // namespace kelmo::polarization
