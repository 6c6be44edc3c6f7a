/*
 * Moves the Earth, the Moon and the Sun as three angles and sounds the tide they raise at two
 * gauges. modelOf turns the settings into rates and complex waves; the height of the water in a
 * direction is then the sum of two real parts, and its rate of change comes from the imaginary
 * parts, so nothing is integrated but the angles. step keeps the old state, advances all angles
 * together, and hands the old one to reportGauge and reportAlignment, which look for a change of
 * sign or of quarter. The player's offset stays out of state.moon and comes in through moonAt.
 */
#include "rooms/Tides.h"

#include "common/Turn.h"

#include <cmath>

namespace kelmo::tide
{
namespace
{
constexpr double radiansPerDegree = fullTurn / 360.0;

constexpr double earthRadius = 6.3781e6;                   // m
constexpr double earthPull = 3.98600436e14;                // m³/s²: G times the mass
constexpr double moonPull = 4.9028e12;
constexpr double sunPull = 1.3271244004127942e20;
constexpr double gravity = 9.798399018621746;              // m/s², on the Earth
constexpr double gravityAtSunDistance = 3.2804343990999347e34;     // gravity times that distance cubed
constexpr double sunRate = 0.00071675519929586;            // radians per hour

// Into one turn. An angle just below 0 would be rounded to a full one, which no take accepts.
double wrapped(double angle)
{
    const double inTurn = angle - fullTurn * std::floor(angle / fullTurn);
    return inTurn >= 0.0 && inTurn < fullTurn ? inTurn : 0.0;
}

// The bulges as they pass: the real part is the height of the water, the imaginary part tells where it rises.
std::complex<double> passing(const Pull& pull, double angleFromBody)
{
    return pull.wave * std::polar(1.0, 2.0 * angleFromBody);
}

// How fast the water rises at a gauge that turns with the Earth, in m per hour.
double rise(const Model& model, const Settings& settings, const State& state, std::size_t gauge)
{
    const double angle = directionOf(settings, state, gauge);
    // Derivative of the height in elevation: each wave turns at twice the spin relative to its
    // body, and differentiating its real part leaves minus that rate times the imaginary part.
    return -2.0 * ((model.spin - model.sun.rate) * passing(model.sun, angle - state.sun).imag()
                   + (model.spin - model.moon.rate) * passing(model.moon, angle - moonAt(settings, state)).imag());
}
} // namespace

Model modelOf(const Settings& s)
{
    const double distance = s.distance * earthRadius, cubed = distance * distance * distance;
    const double area = earthRadius * earthRadius;
    // The rate is Kepler's law for both masses, in radians per second, times 3600. By default the
    // Moon raises about 0.27 m and the Sun about 0.12 m. A Moon without mass still has a rate.
    Model model { .moon = { .rate = std::sqrt((earthPull + moonPull * s.moonMass) / cubed) * 3600.0,
                            .height = 0.75 * moonPull * s.moonMass * area / (gravity * cubed) },
                  .sun = { .rate = sunRate, .height = 0.75 * sunPull * s.sunStrength * area / gravityAtSunDistance } };
    // Needs the Moon's rate from above, and must be set before the loop uses it. When locked, the
    // Moon's bulges stand still at a gauge and only the Sun's pass.
    model.spin = s.locked ? model.moon.rate : fullTurn / s.day;
    for (Pull* const pull : { &model.moon, &model.sun })
    {
        pull->wave = pull->height;
        const double pace = 2.0 * (model.spin - pull->rate) * s.basinPeriod / fullTurn;    // 1: the basin resonates
        // Answer of a damped oscillator. At pace 1 and damping 0.22 the wave is 1 / 0.44, about
        // 2.3 times the height, and a quarter of a swing late. At pace 0 it equals the height.
        // Damping above 0 keeps the divisor from becoming 0.
        if (s.response == Response::basin)
            pull->wave /= std::complex(1.0 - pace * pace, 2.0 * s.damping * pace);
    }
    return model;
}

double moonAt(const Settings& settings, const State& state)
{
    return wrapped(settings.moonOffset * radiansPerDegree + state.moon);
}

double elevation(const Model& model, const Settings& settings, const State& state, double angle)
{
    return passing(model.moon, angle - moonAt(settings, state)).real() + passing(model.sun, angle - state.sun).real();
}

double directionOf(const Settings& settings, const State& state, std::size_t gauge)
{
    return settings.gauges[gauge] * radiansPerDegree + state.earth;
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    const Settings before = settings;
    settings = { p.value("tideDistance"), p.value("tideMoonMass"), p.value("tideSolar"), p.value("tideSpin"),
                 p.value("tideBasinPeriod"), p.value("tideDamping"), p.value("tideClock"), p.value("tideMoonOffset"),
                 { p.value("tideGaugeA"), p.value("tideGaugeB") }, p.choice<Response>("tideResponse"),
                 p.isOn("tideLocked") };
    // settings already holds the new values here, so modelOf sees them. The angles stay, and the
    // sky runs on from where it was.
    if (settings != before)
        model = modelOf(settings);
    return false;
}

void Room::reset()
{
    clock = {};
    state = {};
}

// Note 60 puts the Moon beside the Sun, and note 66 half a turn away, a full Moon.
void Room::press(const Key& key, Impacts&) { placeMoon(key.note % 12 / 12.0); }

void Room::gesture(const Gesture& gesture, Impacts&)
{
    if (gesture.code == mainGesture || gesture.code == alignMoon)
        placeMoon(gesture.point.x);
}

void Room::placeMoon(double turnsFromSun)
{
    // The offset is taken off because moonAt adds it again; the Moon then appears at the wanted
    // angle from the Sun.
    state.moon = wrapped(fullTurn * turnsFromSun + state.sun - settings.moonOffset * radiansPerDegree);
}

void Room::step(int root, Impacts& impacts)
{
    const State before = state;
    const double hours = roomStep * settings.pace;
    // All three angles start from before, so they advance by the same hours, and each is wrapped
    // into one turn.
    state = { wrapped(before.earth + model.spin * hours), wrapped(before.moon + model.moon.rate * hours),
              wrapped(before.sun + model.sun.rate * hours), before.hours + hours };
    for (std::size_t gauge = 0; gauge < settings.gauges.size(); ++gauge)
        reportGauge(gauge, before, root, impacts);
    reportAlignment(before, hours, root, impacts);
}

void Room::reportGauge(std::size_t gauge, const State& before, int root, Impacts& impacts) const
{
    struct Water
    {
        Contact contact;
        int note;
    };
    // Both tables are indexed by gauge and need one entry for each of settings.gauges.
    constexpr Water high[] = { { Contact::tideHighA, 67 }, { Contact::tideHighB, 72 } };
    constexpr Water low[] = { { Contact::tideLowA, 55 }, { Contact::tideLowB, 60 } };

    // Both rates use the present settings, and before is taken at the start of the step. A gauge
    // or a Moon moved between two steps therefore makes no high or low water by its jump.
    const double was = rise(model, settings, before, gauge), is = rise(model, settings, state, gauge);
    // A rate of exactly 0 ends one step and begins the next; the strict test on was keeps it from
    // sounding twice.
    const bool isHigh = was > 0.0 && is <= 0.0, isLow = was < 0.0 && is >= 0.0;
    if ((!isHigh && !isLow) || std::abs(was - is) <= 1.0e-11)              // a sea that hardly moves is still
        return;
    const double height = elevation(model, settings, state, directionOf(settings, state, gauge));
    const Water& water = isHigh ? high[gauge] : low[gauge];
    impacts.add({ .position = { gauge == 0 ? -2.3f : 2.3f, 0.0f },
                  .energy = (float) (7.3 * std::clamp(0.36 * std::abs(height) + 0.27, 0.12, 1.0) + 0.65),
                  .note = std::clamp(root + water.note, 0, 127), .contact = water.contact });
}

// At new and full Moon both pull in one line, and the tides are highest; at half Moon they are lowest.
void Room::reportAlignment(const State& before, double hours, int root, Impacts& impacts) const
{
    // Without one of the two bodies there is no spring or neap tide to report.
    if (model.moon.height <= 1.0e-8 || model.sun.height <= 1.0e-8)
        return;
    const double angle = wrapped(moonAt(settings, before) - before.sun);
    constexpr double hair = 1.0e-9;        // radians: a key that puts the Moon on a quarter must not make it pass that, too
    const auto quarterAt = [](double radians) { return (int) std::floor(4.0 * (radians + hair) / fullTurn); };
    // The new angle is left unwrapped: passing a full turn goes from quarter 3 to 4, which is even
    // and so a spring tide. Wrapped, it would fall to 0 and be missed.
    const int quarter = quarterAt(angle + hours * (model.moon.rate - model.sun.rate));
    if (quarter <= quarterAt(angle))
        return;
    // Even quarters are new and full Moon, odd ones the half Moons.
    const bool isSpring = quarter % 2 == 0;
    impacts.add({ .energy = isSpring ? 6.855f : 4.3f, .note = std::clamp(root + (isSpring ? 84 : 72), 0, 127),
                  .contact = isSpring ? Contact::tideSpring : Contact::tideNeap });
}

Reading Room::measure() const
{
    const auto heightAt = [&](std::size_t gauge)
    { return elevation(model, settings, state, directionOf(settings, state, gauge)); };
    const double a = heightAt(0), difference = a - heightAt(1);
    // Pitch follows the sign of the water at gauge A, 0.5 at rest and about 0.88 at 0.6 m, while
    // level follows only its size. Brightness and pan compare the two gauges.
    return { .value = a,
             .pitch = 0.5 * std::tanh(a / 0.6) + 0.5,
             .level = 0.6 * std::abs(a) + 0.4,
             .brightness = std::abs(difference),
             .pan = std::tanh(1.2 * difference) };
}

void Room::archive(Archive& archive)
{
    for (double* const angle : { &state.earth, &state.moon, &state.sun })
    {
        archive.within(*angle, 0.0, fullTurn);
        // A full turn itself is refused, as wrapped never leaves one.
        archive.require(*angle < fullTurn);
    }
    archive(state.hours);
    archive.require(state.hours >= 0.0);
}
} // namespace kelmo::tide
