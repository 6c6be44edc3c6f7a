/*
 * Lets a pendulum swing while its plane turns with the latitude, and sounds the moments that each
 * step passes. A press sets the plane and the width and stands the pegs up again. Each step works
 * out a new heading and phase, lets passGate and swing compare them with the old ones in the
 * state, and only then stores them; swing in turn hands its outer ends to knock. Headings are
 * counted in turns and settings in degrees.
 */
#include "rooms/Foucault.h"

#include "common/Turn.h"

#include <cmath>

namespace kelmo::foucault
{
namespace
{
constexpr double siderealDay = 23.9345;                        // hours
constexpr float swingToPegs = 7.5f;                            // degrees; a smaller swing does not reach their ring
constexpr double pegReach = 0.2;                               // share of the way between two pegs

// At phase 0 the bob is at its outer end on the side of the heading, at 0.5 at the opposite end.
// At 0.25 and 0.75 it crosses the middle, and side, in turns, names the side it runs towards.
constexpr struct { double phase; double side; int note; bool isTurn; } moments[] = {    // of a swing
    { 0.25, 0.5, 66, false },
    { 0.75, 0.0, 59, false },
    { 0.0, 0.0, 68, true },
    { 0.5, 0.5, 56, true },
};
} // namespace

// The formula for small swings, so the amplitude has no influence. A length of 9.80665 m gives
// about 6.28 s.
double period(const Settings& s) { return fullTurn * std::sqrt(s.length / 9.80665); }
// At 30 degrees the sine is 0.5 and the plane turns about 0.0209 of a turn, or 7.5 degrees, in an
// hour. South of the equator the result is negative and the heading falls.
double turnsPerHour(float latitude) { return std::sin(latitude * fullTurn / 360.0) / siderealDay; }
// 0 turns give (0, -1), the north, and a quarter gives (1, 0).
Vec compass(double turns) { return { (float) std::sin(fullTurn * turns), (float) -std::cos(fullTurn * turns) }; }

Vec bob(const State& s)
{
    // A share of the widest swing; the caller scales it to the floor.
    return compass(s.heading) * ((float) std::cos(fullTurn * s.phase) * s.amplitude / widestSwing);
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    const std::int32_t pegsBefore = settings.pegs;
    settings = { .latitude = p.value("foucaultLatitude"),
                 .length = p.value("foucaultLength"),
                 .amplitude = p.value("foucaultAmplitude"),
                 .heading = p.value("foucaultHeading"),
                 .gate = p.value("foucaultGate"),
                 .lapseRate = p.value("foucaultLapseRate"),
                 .swingSpeed = p.value("foucaultSwingSpeed"),
                 .pegs = p.whole("foucaultPegs"),
                 .lapse = p.isOn("foucaultLapse") };
    // The bits in knocked number pegs of the old count and mean other places under a new one.
    // After a restore they are kept, since they came with the state.
    if (settings.pegs != pegsBefore && !pass.restored)
        state.knocked = 0;
    return false;
}

void Room::reset()
{
    clock = {};
    state = {};
}

// Each semitone turns the release by an hour of the clock.
void Room::press(const Key& key, Impacts& impacts)
{
    clock = {};
    // The remainder brings the bearing to half a turn either way, the range that archive demands.
    // Note 67 with a heading of 0 gives 210 degrees, which becomes -150, or about -0.417 turns.
    const double bearing = std::remainder((float) (30 * (key.note - 60)) + settings.heading, 360.0f) / 360.0;
    state = { .heading = bearing, .release = bearing, .amplitude = (0.45f * key.velocity + 0.55f) * settings.amplitude,
              .running = true };
    impacts.add({ .position = bob(state) * floorRadius, .energy = 3.8f, .speed = 3.8f, .note = key.root + 60,
                  .contact = Contact::foucaultRelease });
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture)
        press({ .note = 60, .velocity = 1.0f, .root = gesture.root }, impacts);
}

void Room::step(int root, Impacts& impacts)
{
    if (!state.running)
        return;
    // Without the lapse an hour takes 3600 seconds. With it the turning and the swinging each have
    // their own speed.
    const double hours = (settings.lapse ? settings.lapseRate : 1.0 / 3600.0) * roomStep;
    const double heading = state.heading + turnsPerHour(settings.latitude) * hours;
    const double phase = state.phase + (settings.lapse ? settings.swingSpeed : 1.0) * roomStep / period(settings);
    // Both calls need the old heading and phase in the state, so these are stored afterwards.
    passGate(heading, root, impacts);
    swing(phase, heading, root, impacts);
    state.hours += hours;
    state.heading = heading;
    // The phase is wrapped only now, because swing has to see it run past 1. The heading is not
    // wrapped, so passGate sees no jump.
    state.phase = fraction(phase);
}

void Room::passGate(double heading, int root, Impacts& impacts) const
{
    if (heading == state.heading)                              // at the equator the plane stands still, perhaps on the gate
        return;
    // The plane has two ends, so it meets the gate at each half turn.
    const double gate = settings.gate / 360.0, halfTurns = 2.0 * (heading - gate);
    const bool rises = heading > state.heading;
    // The last meeting on the way up to the new heading. With the gate at 0.25 and a heading from
    // 0.7499 to 0.7501 it is 0.75, which lies between them, so it sounds.
    const double nearest = (rises ? std::floor(halfTurns) : std::ceil(halfTurns)) / 2.0 + gate;
    if (rises ? state.heading < nearest : nearest < state.heading)
        impacts.add({ .position = compass(gate) * floorRadius, .energy = 5.5f, .speed = 5.5f,
                      .note = root + (settings.latitude >= 0.0f ? 77 : 70), .contact = Contact::foucaultGate });
}

void Room::swing(double phase, double heading, int root, Impacts& impacts)
{
    const float share = state.amplitude / widestSwing;
    for (const auto& moment : moments)
    {
        // The latest time at which this moment came, at or before the new phase. From 0.98 to 1.01
        // the moment at 0 gives 1 and sounds, while the one at 0.75 gives 0.75 and is over. The
        // end at which a release starts does not count, as it equals the old phase.
        const double passed = std::floor(phase - moment.phase) + moment.phase;
        if (passed <= state.phase)
            continue;
        // The share of the turning that was done by then. The phase has surely grown here, so the
        // divisor is above 0.
        const double turned = (passed - state.phase) / (phase - state.phase) * (heading - state.heading);
        const double bearing = state.heading + turned + moment.side;
        const float strength = moment.isTurn ? 2.65f : 1.9f * state.amplitude / widestSwing + 2.4f;
        impacts.add({ .position = compass(bearing) * (floorRadius * (moment.isTurn ? share : 0.17f)), .energy = strength,
                      .speed = strength, .note = root + moment.note,
                      .contact = moment.isTurn ? Contact::foucaultTurn : Contact::foucaultCentre });
        // Without pegs knock would divide by 0.
        if (moment.isTurn && state.amplitude >= swingToPegs && settings.pegs > 0)
            knock(bearing * settings.pegs, root, impacts);
    }
}

// Each peg falls once. The place counts pegs from the north.
void Room::knock(double place, int root, Impacts& impacts)
{
    const double nearest = std::round(place);
    // Brings any bearing, negative or beyond a full turn, to a peg from 0 to pegs - 1. With 12
    // pegs a bearing of -0.08 gives the place -0.96, nearest -1 and so peg 11.
    const auto peg = (int) (nearest - settings.pegs * std::floor(nearest / settings.pegs));
    const std::uint32_t bit = 1u << peg;
    // With 12 pegs, 30 degrees apart, the bob hits within 6 degrees of one.
    if (std::abs(place - nearest) > pegReach || (state.knocked & bit) != 0)
        return;
    state.knocked |= bit;
    impacts.add({ .position = compass((double) peg / settings.pegs) * (floorRadius * pegRadius), .energy = 5.0f,
                  .speed = 5.0f, .note = root + 48 + peg % 12, .contact = Contact::foucaultPeg });
}

Reading Room::measure() const
{
    const double degreesPerHour = 360.0 * turnsPerHour(settings.latitude);
    const double share = state.amplitude / widestSwing;
    // A period of 10 s adds nothing to the pitch; longer ones lower it and shorter ones raise it.
    return { .value = degreesPerHour,
             .pitch = degreesPerHour / 41.0 + 0.4 + 0.24 * std::tanh(std::log(10.0 / period(settings))) + 0.15 * share,
             .level = 0.22 + 0.65 * share * (0.5 + 0.5 * std::sin(state.phase)),    // grows until the next swing
             .brightness = std::abs(degreesPerHour) / 25.0 + 0.5 * share,
             .pan = degreesPerHour / 20.0 };
}

void Room::archive(Archive& archive)
{
    archive.fraction(state.phase);
    archive(state.heading);
    archive.within(state.release, -0.5, 0.5);
    archive(state.hours);
    archive.require(state.hours >= 0.0);
    // One bit for each peg, so the mask has room for 24.
    archive.within(state.knocked, 0u, (1u << 24) - 1u);
    archive.within(state.amplitude, 0.0f, widestSwing);
    archive(state.running);
}
} // namespace kelmo::foucault
