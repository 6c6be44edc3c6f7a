/*
 * Works out what two microphones receive from transmitters that fly along a straight rail, sample
 * by sample. Room::launch makes a Flight from the settings; Room::advance moves each active one
 * through fly, which finds the emissions arriving now with received, sums their pressure and
 * reports arrivals. The pitch shift is not applied as such: it follows from the emission time
 * running faster or slower than the arrival time. advance leaves its result in heard, and
 * Room::sound then spreads that over the two sides, so advance has to come first in each sample.
 */
#include "rooms/Doppler.h"

#include "common/Turn.h"

#include <cmath>
#include <limits>

namespace kelmo::doppler
{
namespace
{
// Being infinite, it loses against each real time in std::min and fails the window test in
// reportArrivals, so it needs no case of its own.
constexpr double never = std::numeric_limits<double>::infinity();
constexpr double tracePace = 4800.0;           // values a second

double travelTime(const Course& course, Vec microphone, double emission)
{
    return std::hypot(microphone.x - course.xAt(emission), microphone.y - course.y) / course.waveSpeed;
}

// The front that reaches the microphone was sent before the transmitter came abeam, by the
// sideways distance / (sqrt(M² - 1) * speed). At Mach 2 with a wave speed of 343 and 89 m aside,
// that is 89 / (1.732 * 686) = 0.075 s. If this moment lies outside the flight, no front comes.
double coneArrival(const Course& course, Vec microphone)
{
    const double mach = std::abs(course.mach());
    // Also keeps a standing transmitter away from the divisions by velocity below, and the root
    // above 0.
    if (mach <= 1.0)
        return never;
    const double emission = (microphone.x - course.x0) / course.velocity
                            - std::abs(microphone.y - course.y)
                                  / (std::sqrt(mach * mach - 1.0) * std::abs(course.velocity));
    return emission >= 0.0 && emission <= course.duration ? emission + travelTime(course, microphone, emission) : never;
}

double abeamArrival(const Course& course, Vec microphone)
{
    const double emission = (microphone.x - course.x0) / course.velocity;
    // A velocity of 0 makes the quotient infinite or not a number; the first test discards it.
    const bool passes = course.velocity != 0.0 && emission >= 0.0 && emission <= course.duration;
    return passes ? emission + travelTime(course, microphone, emission) : never;
}

// Goes from 0 to 1 with a level slope at both ends, so fades built on it have no kink; 0.5 stays
// 0.5.
double smooth(double x)
{
    x = std::clamp(x, 0.0, 1.0);
    return (3.0 - 2.0 * x) * x * x;
}

struct Partial
{
    int harmonic;
    double share;
};
// The row is Flight::waveform. Shares add up to 1 in each row, and places left over have harmonic
// 0, which pressureOf skips.
constexpr Partial spectra[][4] = { { { 1, 1.0 } },
                                   { { 1, 0.79 }, { 2, 0.15 }, { 3, 0.06 } },
                                   { { 1, 0.62 }, { 3, 0.21 }, { 5, 0.11 }, { 7, 0.06 } } };

// What a microphone hears of one flight. What would arrive above `limit` hertz fades out before.
struct Pressure
{
    double value = 0.0;
    double envelope = 0.0;
};
Pressure pressureOf(const Flight& flight, const Rays& rays, double limit)
{
    const Course& course = flight.course;
    Pressure sum;
    for (const Ray& ray : rays)
    {
        // The tone arrives at frequency / squeeze, so room is the highest harmonic that still fits
        // below the limit. With 220 Hz, a squeeze of 0.5 and a limit of 21600, it arrives at 440
        // Hz and room is 49.1. A limit of 0 skips each ray.
        const double squeeze = ray.squeeze(), room = limit * squeeze / flight.frequency;
        if (room <= 1.0)
            continue;
        // Fades by emission time, so the start and the end of the flight do not click, whichever
        // of them arrives first.
        const double envelope = smooth(ray.emission / 0.013) * smooth((course.duration - ray.emission) / 0.022);
        // Falls to half at 42 m. A small squeeze makes the sound louder, but the 0.18 bounds that
        // factor at 1 / 0.18 = 5.6 where the squeeze reaches 0.
        const double gain = 42.0 / (ray.delay * course.waveSpeed + 42.0) * envelope * 0.33 / std::hypot(squeeze, 0.18);
        // Taking off whole turns leaves the harmonics intact, because each is a whole multiple of
        // the phase.
        const double phase = std::remainder(fullTurn * flight.frequency * ray.emission, fullTurn);
        double wave = 0.0;
        for (const auto& [harmonic, share] : spectra[flight.waveform])
            if (harmonic > 0 && room > harmonic)
                wave += share * smooth((room / harmonic - 1.0) * 3.0) * std::sin(harmonic * phase);
        sum.value += wave * gain;
        // Leaves the oscillation out, so advance can set its gain without following the wave
        // itself.
        sum.envelope += smooth((room - 1.0) * 3.0) * gain;
    }
    return { std::tanh(sum.value) * 0.46, std::tanh(sum.envelope) * 0.46 };
}

// The rail reaches over the width of the room's map, so that events come from where the microphone stands.
float onMap(double x, const Course& course)
{
    // Slightly more than half the rail, but at least 290 m: a rail of 460 m gives 239 and so takes
    // 290, one of 800 m gives 416.
    const double reach = std::max(0.52 * std::abs(course.velocity) * course.duration, 290.0);
    return (float) std::clamp(x * 3.8 / reach, -3.8, 3.8);
}

void report(Contact contact, double x, const Flight& flight, float energy, int note, Impacts& impacts)
{
    energy = std::clamp(energy, 0.12f, 1.0f);
    impacts.add({ .position = { onMap(x, flight.course), 0.0f }, .energy = energy, .speed = 3.6f * energy + 1.1f,
                  .impulse = energy, .note = std::clamp(flight.note + note, 24, 108), .contact = contact });
}

// What has reached the microphone since `before`.
void reportArrivals(Flight& flight, std::size_t microphone, float x, const Arrivals& arrivals, double before,
                    Impacts& impacts)
{
    // The order is that of the bits in Flight::reported.
    const struct { double time; Contact contacts[2]; float share; int interval; } kinds[] = {
        { arrivals.first, { Contact::dopplerFirstA, Contact::dopplerFirstB }, 0.54f, 0 },
        { arrivals.cone, { Contact::dopplerMachA, Contact::dopplerMachB }, 0.9f, -17 },
        { arrivals.abeam, { Contact::dopplerAbeamA, Contact::dopplerAbeamB }, 0.46f, 12 },
    };
    std::uint32_t& reported = flight.reported[microphone];
    for (std::uint32_t i = 0; i < std::size(kinds); ++i)
    {
        const auto& kind = kinds[i];
        // The window leaves out its start and includes its end, so successive samples meet without
        // overlap. The bit is still needed: the microphones glide, and an arrival already reported
        // can move into a later window.
        if ((reported >> i & 1u) != 0 || !(before < kind.time && kind.time <= flight.time))
            continue;
        reported |= 1u << i;
        report(kind.contacts[microphone], x, flight, kind.share * flight.level,
               (microphone == 0 ? 60 : 67) + kind.interval, impacts);
    }
}

// What a microphone receives of all flights.
struct Mix
{
    double sound = 0.0;
    double envelope = 0.0;
    double trace = 0.0;            // the sound as the picture shows it
};
struct Limits                      // hertz of the flight's time
{
    double sound;
    double trace;                  // 0: at this sample there is no value for the picture
};

void fly(Flight& flight, double seconds, const std::array<Vec, 2>& microphones, const Limits& limits,
         std::array<Mix, 2>& mixes, Impacts& impacts)
{
    constexpr double rest = 0.065;             // seconds of silence behind the last sound
    const double before = flight.time;
    flight.time += seconds;
    double end = flight.course.duration;
    for (std::size_t i = 0; i < microphones.size(); ++i)
    {
        // Computed anew for each sample, because the microphones may have moved since the last
        // one.
        const Arrivals arrivals = arrivalsAt(flight.course, microphones[i]);
        reportArrivals(flight, i, microphones[i].x, arrivals, before, impacts);
        const Rays rays = received(flight.course, microphones[i], flight.time);
        const Pressure pressure = pressureOf(flight, rays, limits.sound);
        mixes[i].sound += pressure.value * flight.level;
        mixes[i].envelope += pressure.envelope * flight.level;
        mixes[i].trace += pressureOf(flight, rays, limits.trace).value * flight.level;
        end = std::max(end, arrivals.last);
    }
    // The later of the two microphones decides. Once this is false, launch may give the place to
    // another flight.
    flight.active = flight.time <= end + rest;
}
} // namespace

Course courseOf(const Settings& s)
{
    constexpr double hover = 2.2;              // seconds that a transmitter hums which stands still
    if (s.direction == 2)
        return { 0.0, s.pathY, 0.0, hover, s.waveSpeed };
    const double sign = s.direction == 0 ? 1.0 : -1.0;
    // The rail is centred on x = 0. From left to right, 460 m at 220 m/s starts at -230 and lasts
    // 2.09 s; the other way starts at +230 with a negative velocity.
    return { -0.5 * sign * s.span, s.pathY, sign * s.speed, (double) s.span / s.speed, s.waveSpeed };
}

double machAngle(const Course& course)
{
    const double speed = std::abs(course.velocity);
    // At Mach 2 this is asin(0.5), or 30 degrees. The comparison also keeps speed 0 out of the
    // division.
    return course.waveSpeed <= speed ? std::asin(course.waveSpeed / speed) : 0.0;
}

// The travel time s of what arrives solves (1 - M²) s² - 2 along s - distance² = 0, with distances in seconds of sound.
Rays received(const Course& course, Vec microphone, double time)
{
    const double mach = course.mach(), a = 1.0 - mach * mach;
    // Measured from where the transmitter is at this time, even past the end of its rail; add
    // sorts out emissions that never took place.
    const double ahead = (microphone.x - course.xAt(time)) / course.waveSpeed;
    const double aside = (microphone.y - course.y) / course.waveSpeed;
    // distance is already a square, in seconds squared.
    const double distance = ahead * ahead + aside * aside, along = mach * ahead;

    Rays rays;
    const auto add = [&](double delay)
    {
        const double emission = time - delay;
        // The last value is the Mach number times the cosine between the course and the way to the
        // microphone. At almost no delay that direction is undefined, and 0 stands for no shift.
        if (delay >= 0.0 && emission >= 0.0 && emission <= course.duration)
            rays.rays[rays.count++] = { emission, delay, delay > 1.0e-12 ? (mach * delay + ahead) * mach / delay : 0.0 };
    };
    // Without its square term the equation has one root, and that is positive only if the
    // microphone lies behind the transmitter.
    if (std::abs(a) < 1.0e-10)                 // as fast as its sound
    {
        if (along < -1.0e-10)
            add(-distance / (2.0 * along));
        return rays;
    }
    const double root = along * along + a * distance;
    // Happens only above Mach 1: the microphone is outside the cone and nothing reaches it yet.
    if (root < 0.0)
        return rays;
    const double q = along + std::copysign(std::sqrt(root), along);    // a difference would lose its digits
    // The product of the roots is -distance / a, which gives the second without a subtraction. For
    // Mach 0.5 and a microphone 1 s ahead, q is 1.5 and the roots are 2 and -0.67; add drops the
    // negative one.
    const double one = q / a, other = q == 0.0 ? 0.0 : -distance / q;
    add(std::min(one, other));
    // On the cone itself both roots coincide, and adding both would double the sound.
    if (std::abs(one - other) > 1.0e-10)
        add(std::max(one, other));
    return rays;
}

Arrivals arrivalsAt(const Course& course, Vec microphone)
{
    const double start = travelTime(course, microphone, 0.0);
    const double end = course.duration + travelTime(course, microphone, course.duration);
    const double cone = coneArrival(course, microphone);
    // Above Mach 1 the end of a flight can arrive before its start, so neither is taken as first
    // or last by itself. Arrival time is convex in emission time, so its maximum is at an end and
    // its minimum at an end or at the cone.
    return { std::min({ cone, end, start }), cone, abeamArrival(course, microphone), std::max(start, end) };
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    settings = {
        .span = p.value("dopplerSpan"),
        .pathY = p.value("dopplerPathY"),
        .speed = p.value("dopplerSpeed"),
        .waveSpeed = p.value("dopplerWaveSpeed"),
        .pitch = p.value("dopplerPitch"),
        .clock = p.value("dopplerClock"),
        .level = p.value("dopplerLevel"),
        .fronts = p.value("dopplerFronts"),
        .microphones = { Vec { p.value("dopplerAX"), p.value("dopplerAY") },
                         Vec { p.value("dopplerBX"), p.value("dopplerBY") } },
        .direction = p.whole("dopplerDirection"),
        .shape = p.whole("dopplerShape"),
        .capture = p.whole("dopplerCapture"),
        .monitor = p.isOn("dopplerMonitor"),
    };
    // Neither gains nor ears are archived, so they are set at once here instead of gliding from
    // old values. The settings must already be filled, as both are derived from them.
    if (pass.entered || pass.restored)
    {
        gains = chosenGains(p.isOn("run") && p.isOn("audio"));
        placeEars();
    }
    return false;
}

void Room::reset()
{
    state = {};
    heard = {};
}

void Room::press(const Key& key, Impacts& impacts)
{
    // The frequency follows the key over its full range, 69 giving 440 Hz and 81 giving 880, while
    // the note of the events stays within two octaves of the root.
    launch(440.0 * std::exp2((key.note - 69) / 12.0), key.root + std::clamp(key.note - 60, -24, 24), key.velocity,
           impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture || gesture.code == startPass)
        launch(settings.pitch, gesture.root, 1.0f, impacts);
}

// The flight before goes on in a place of its own. Where all are taken, there is no launch.
void Room::launch(double frequency, int note, float velocity, Impacts& impacts)
{
    // With no flight sounding, a jump of the ears cannot be heard, and the new flight starts with
    // them in place.
    if (state.activeFlights() == 0)
        placeEars();
    Flight& newest = state.flights[0];
    if (newest.active)
    {
        const auto free = std::find_if(state.flights.begin() + 1, state.flights.end(),
                                       [](const Flight& flight) { return !flight.active; });
        if (free == state.flights.end())
            return;
        *free = newest;
    }
    // A fresh Flight also clears time and reported, so its arrivals can sound again.
    newest = { .course = courseOf(settings), .frequency = frequency, .level = velocity, .note = note,
               .waveform = settings.shape, .launched = true, .active = true };
    report(Contact::dopplerLaunch, newest.course.x0, newest, 0.18f * velocity + 0.4f, 55, impacts);
}

void Room::placeEars()
{
    for (std::size_t i = 0; i < ears.size(); ++i)
        ears[i] = { settings.microphones[i].x, settings.microphones[i].y };
}

// What a microphone hears would jump with each step of a drag.
void Room::glideEars(double seconds)
{
    constexpr double glide = 0.05;             // seconds for most of the way; 0.005 would still crackle
    // Capped at 1, so that a long tick lands on the target and does not overshoot. At 48000 ticks
    // a second the share is 0.0004.
    const double share = std::min(seconds / glide, 1.0);
    for (std::size_t i = 0; i < ears.size(); ++i)
    {
        ears[i].x += (settings.microphones[i].x - ears[i].x) * share;
        ears[i].y += (settings.microphones[i].y - ears[i].y) * share;
    }
}

void Room::advance(const Tick& tick, Impacts& impacts)
{
    heard = {};
    // launched stays set after a flight has ended, so the trace goes on and fills with silence.
    if (!state.flights[0].launched)
        return;
    glideEars(tick.seconds);
    const std::array<Vec, 2> microphones { Vec { (float) ears[0].x, (float) ears[0].y },
                                           Vec { (float) ears[1].x, (float) ears[1].y } };
    const double pace = (double) tick.timeScale * settings.clock;
    const bool traceDue = state.traceClock.isDue(std::min(tick.seconds * tracePace, 1.0));
    // Frequencies count in the flight's time, hence the division by pace: at 48000 samples a
    // second the limit is 21600 Hz at pace 1 and 10800 at pace 2. The trace has its own, lower
    // limit, as it takes fewer values.
    const Limits limits { 0.45 / (tick.seconds * pace),
                          traceDue ? std::min(1.0 / tick.seconds, tracePace) * 0.45 / pace : 0.0 };
    std::array<Mix, 2> mixes {};
    const auto flyOn = [&](Flight& flight)
    {
        if (flight.active)
            fly(flight, tick.seconds * pace, microphones, limits, mixes, impacts);
    };
    std::for_each(state.flights.begin() + 1, state.flights.end(), flyOn);
    flyOn(state.flights[0]);

    // Stays 1 up to an envelope of 0.6; 1.2 gives 0.5. Both microphones share the gain, so their
    // balance is kept.
    const auto gain = (float) (0.6 / std::max({ mixes[0].envelope, mixes[1].envelope, 0.6 }));    // of many at once
    heard = Stereo { (float) mixes[0].sound, (float) mixes[1].sound } * gain;
    if (!traceDue)
        return;
    for (std::size_t i = 0; i < mixes.size(); ++i)
        state.traces[i][state.traceHead] = (float) mixes[i].trace * gain;
    state.traceHead = (state.traceHead + 1) % State::traceLength;
}

std::array<Stereo, 2> Room::chosenGains(bool audible) const
{
    const float level = audible && settings.monitor ? settings.level * 1.55f : 0.0f;
    const Stereo everywhere { level, level };
    if (settings.capture != 0)             // one microphone, on both sides
        return settings.capture == 1 ? std::array { everywhere, Stereo {} } : std::array { Stereo {}, everywhere };
    return { Stereo { level, 0.0f }, Stereo { 0.0f, level } };
}

Stereo Room::sound(const Tick& tick)
{
    if (!tick.running)
        placeEars();                           // no one hears them move
    const std::array<Stereo, 2> chosen = chosenGains(tick.running && tick.audible);
    // The gains approach their targets instead of switching, so that muting or another capture
    // mode does not click.
    for (std::size_t i = 0; i < gains.size(); ++i)
        gains[i] = { glided(gains[i].left, chosen[i].left, tick.seconds),
                     glided(gains[i].right, chosen[i].right, tick.seconds) };
    return gains[0] * heard.left + gains[1] * heard.right;
}

namespace
{
// The limits enclose what courseOf can build: half of an 800 m rail is 400, and 800 m at 30 m/s
// last 26.7 s.
void archiveFlight(Archive& archive, Flight& flight)
{
    Course& course = flight.course;
    archive.within(course.x0, -400.0, 400.0);
    archive.within(course.y, -240.0, 240.0);
    archive.within(course.velocity, -2500.0, 2500.0);
    archive.within(course.duration, 0.0, 27.0);
    archive.within(course.waveSpeed, 140.0, 1800.0);
    archive.within(flight.time, 0.0, 45.0);
    archive.within(flight.frequency, 0.0, 13000.0);
    // pressureOf divides by the frequency, so 0 must not come in.
    archive.require(course.duration > 0.0 && flight.frequency > 0.0);
    archive.within(flight.level, 0.0f, 1.0f);
    archive.within(flight.note, -24, 35);
    archive.within(flight.waveform, 0, 2);
    archive(flight.active);
}

void archiveReported(Archive& archive, Flight& flight)
{
    // 7 is all three bits of reportArrivals.
    for (std::uint32_t& reported : flight.reported)
        archive.within(reported, 0, 7);
}
} // namespace

void Room::archive(Archive& archive)
{
    Flight& newest = state.flights[0];
    archive(newest.launched);
    // Without a launch nothing more is stored, and the rest of the state returns to its defaults.
    if (!newest.launched)
    {
        state = {};
        return;
    }
    archiveFlight(archive, newest);
    archive.fraction(state.traceClock.phase);
    archive.within(state.traceHead, 0, State::traceLength - 1);
    archiveReported(archive, newest);
    archive(state.traces);
    for (std::size_t i = 1; i < state.flights.size(); ++i)
    {
        Flight& older = state.flights[i];
        // Archives before version 59 hold only the newest flight; the other places are emptied.
        if (archive.version >= 59)
            archive(older.active);
        if (archive.version < 59 || !older.active)
        {
            older = {};
            continue;
        }
        archiveFlight(archive, older);
        // archiveFlight goes over the flag a second time, and the two must agree.
        archive.require(older.active);
        archiveReported(archive, older);
        older.launched = true;
    }
}
} // namespace kelmo::doppler
