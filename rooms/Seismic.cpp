/*
 * Plays an earthquake that three stations record, and finds its source again from their readings.
 * A quake copies the ground from the settings and works out the arrival times; the steps then move
 * a clock past them and sound each wave once. When the last S wave has been heard, the delays
 * between S and P give three distances, and from these come the place and the depth. The live
 * tone, in contrast, reads the present settings and needs no quake.
 */
#include "rooms/Seismic.h"

#include <cmath>

namespace kelmo::seismic
{
namespace
{
constexpr double traceLength = 2.65;           // seconds
constexpr double surfaceTolerance = -2.0e-4;   // km²; the place is kept in single precision

double distanceBetween(Vec a, Vec b) { return std::hypot((double) a.x - b.x, (double) a.y - b.y); }
Vec toMap(Vec place) { return { mapScale.x * place.x, mapScale.y * place.y }; }

// Everything that a quake brings is known at once; time only plays it.
void predict(State& state)
{
    const Ground& ground = state.ground;
    state.end = 0.0;
    for (std::size_t station = 0; station < stationCount; ++station)
    {
        const double range = hypocentralDistance(ground, station);
        Arrivals& arrivals = state.arrivals[station];
        arrivals.p = range / ground.speed;
        arrivals.s = range / ground.shearSpeed();
        state.end = std::max(state.end, arrivals.s + traceLength);
    }
}

// Notes above the lowest one of the S waves.
constexpr int stationNotes[stationCount] = { 0, 3, 6 };
// Each P wave is an octave above the S wave of its station. The stations reach 18 at most, so the
// fix tops them all.
constexpr int pNote = 12, fixNote = 21;

// A high key plays an octave or two lower, so that the highest note, of the fix, is still there.
int lowestNote(int key, int root)
{
    // The division rounds up to whole octaves. Key 96 gives 106 and a fix at 127, the highest MIDI
    // note; key 97 would pass it and drops to 95.
    return key < 0 ? root + 55 : key + 10 - (std::max(key - 96, 0) + 11) / 12 * 12;
}
} // namespace

bool allHeard(const State& state)
{
    return std::all_of(state.arrivals.begin(), state.arrivals.end(), [](const Arrivals& each) { return each.sHeard; });
}

double hypocentralDistance(const Ground& ground, std::size_t station)
{
    return std::hypot(distanceBetween(ground.stations[station], ground.source), ground.depth);
}

double rangeFromDelay(const Ground& ground, const Arrivals& arrivals)
{
    const auto read = [&](double time)
    {
        return ground.precision > 1.0e-6f ? std::round(time / ground.precision) * ground.precision : time;
    };
    // Both waves cover the same range, so their delay gives it without the time of the quake. At
    // speeds 6 and 3, a range of 12 arrives at 2 and 4 s, and 2 / (1/3 - 1/6) is 12 again. Read to
    // 0.3 s, the times become 2.1 and 3.9, and the range 10.8.
    return (read(arrivals.s) - read(arrivals.p)) / (1.0 / ground.shearSpeed() - 1.0 / ground.speed);
}

double surfaceRadius(double speed, double time, double depth)
{
    // Zero until the front has come up to the surface; after 10 km of travel from a depth of 6 it
    // is 8.
    return std::sqrt(std::max(speed * time * speed * time - depth * depth, 0.0));
}

double wavelet(double time, bool shear)
{
    if (time < 0.0 || time > traceLength)
        return 0.0;
    struct Shape { double height, frequency, decay; };     // radians per second
    constexpr Shape shapes[] = { { 0.44, 40.21238596594935, 2.25 }, { 0.81, 22.61946710584651, 1.62 } };
    const Shape& shape = shapes[shear];
    // The first factor lets the trace start from zero without a jump. By the end of the trace the
    // second is down to about 0.014 or less, so the cut hardly shows.
    const double envelope = (1.0 - std::exp(-9.5 * time)) * std::exp(-shape.decay * time);
    return shape.height * std::sin(shape.frequency * time) * envelope;
}

Fix locate(const Ground& ground, const std::array<Arrivals, stationCount>& arrivals)
{
    const auto& stations = ground.stations;
    std::array<double, stationCount> ranges;
    for (std::size_t i = 0; i < stationCount; ++i)
        ranges[i] = rangeFromDelay(ground, arrivals[i]);

    // Each range is a sphere. What two of them have in common lies in a plane: two planes cross in a plumb line.
    struct Plane { double x, y, offset; };
    const auto planeOf = [&](std::size_t i)
    {
        const auto squared = [](Vec v) { return (double) v.x * v.x + (double) v.y * v.y; };
        // Subtracting the sphere of station 0 from that of station i cancels the squares of the
        // unknown place and the depth, which leaves a linear equation.
        return Plane { (double) stations[i].x - stations[0].x, (double) stations[i].y - stations[0].y,
                       0.5 * (squared(stations[i]) - squared(stations[0]) + ranges[0] * ranges[0] - ranges[i] * ranges[i]) };
    };
    const Plane b = planeOf(1), c = planeOf(2);
    const double area = b.x * c.y - b.y * c.x;
    // The value is twice the area of the stations' triangle. Near zero they stand almost in a
    // line, the planes are almost parallel, and the division below would blow up small errors.
    if (std::abs(area) < 2.0)
        return {};
    Fix fix { .position = { (float) ((b.offset * c.y - b.y * c.offset) / area),
                            (float) ((b.x * c.offset - b.offset * c.x) / area) },
              .located = true };

    double depthSquared = 0.0;                 // the mean of what the three say
    for (std::size_t i = 0; i < stationCount; ++i)
    {
        const double along = distanceBetween(fix.position, stations[i]);
        // The planes make these three differences equal but for rounding, even when the ranges are
        // wrong. A real depth therefore leaves next to no residual; one appears when the square is
        // negative and the depth is held at 0.
        depthSquared += (ranges[i] * ranges[i] - along * along) / stationCount;
    }
    // Clearly below zero means that the ranges are too short to meet at any depth, as coarse
    // readings can make them.
    fix.consistent = depthSquared >= surfaceTolerance;
    fix.depth = std::sqrt(std::max(depthSquared, 0.0));

    double misses = 0.0;
    for (std::size_t i = 0; i < stationCount; ++i)
    {
        const double miss = ranges[i] - std::hypot(distanceBetween(fix.position, stations[i]), fix.depth);
        misses += miss * miss / stationCount;
    }
    fix.residual = std::sqrt(misses);
    return fix;
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    // The values go in by position, and most are plain floats: a changed order of the fields would
    // still compile.
    settings = { { { Vec { p.value("seismicAX"), p.value("seismicAY") }, { p.value("seismicBX"), p.value("seismicBY") },
                     { p.value("seismicCX"), p.value("seismicCY") } },
                   { p.value("seismicSourceX"), p.value("seismicSourceY") }, p.value("seismicDepth"),
                   p.value("seismicSpeed"), p.value("seismicRatio"), p.value("seismicPrecision"),
                   p.value("seismicStrength") },
                 p.value("seismicRate"), p.isOn("seismicEstimate") };
    return false;
}

void Room::reset()
{
    clock = {};
    state = {};
}

void Room::press(const Key& key, Impacts& impacts) { quake(0.6f * key.velocity + 0.4f, key.note, key.root, impacts); }

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture)
        quake(1.0f, -1, gesture.root, impacts);
}

void Room::quake(float strength, int note, int root, Impacts& impacts)
{
    reset();
    // A copy, so that moving a control during a quake does not shift arrivals that are already
    // predicted. Only the rate acts at once.
    state.ground = settings.ground;
    state.ground.strength *= strength;
    state.note = note;
    state.launched = state.running = true;
    // Needs the ground in place, and has to come before the first step, which reads the end.
    predict(state);
    const float energy = 3.0f * state.ground.strength + 3.4f;
    impacts.add({ .position = toMap(state.ground.source), .energy = energy, .speed = energy,
                  .note = note < 0 ? root + 45 : note, .contact = Contact::seismicSource });
}

void Room::step(int root, Impacts& impacts)
{
    if (!state.running)
        return;
    const double now = state.time + roomStep * settings.rate;
    state.time = std::min(now, state.end);
    state.running = now < state.end;

    // Taken before the arrivals sound, so that the fix comes once, in the step that brings the
    // last S wave.
    const bool wasLocated = allHeard(state);
    for (std::size_t station = 0; station < stationCount; ++station)
        soundArrivals(station, root, impacts);
    if (!wasLocated && allHeard(state))
        soundFix(root, impacts);
}

void Room::soundArrivals(std::size_t station, int root, Impacts& impacts)
{
    Arrivals& arrivals = state.arrivals[station];
    const Ground& ground = state.ground;
    const auto range = (float) (ground.speed * arrivals.p);
    // Waves weaken with distance: at full strength 6.0 at the source, and about 4.1 after 20 km.
    const float strength = (2.5f * ground.strength + 3.5f) / (1.0f + 0.023f * range);
    const auto sound = [&](double time, bool& heard, float energy, int note, Contact contact)
    {
        // A step may jump past the exact time, so anything already due counts, and the flag keeps
        // it from sounding again.
        if (heard || state.time < time)
            return;
        heard = true;
        impacts.add({ .position = toMap(ground.stations[station]), .energy = energy, .speed = energy,
                      .note = lowestNote(state.note, root) + stationNotes[station] + note, .contact = contact });
    };
    sound(arrivals.p, arrivals.pHeard, strength, pNote, Contact::seismicP);
    sound(arrivals.s, arrivals.sHeard, 1.15f * strength, 0, Contact::seismicS);
}

void Room::soundFix(int root, Impacts& impacts)
{
    state.fix = locate(state.ground, state.arrivals);
    // The fix is kept in either case; without a consistent place it is merely silent.
    if (state.fix.located && state.fix.consistent)
        impacts.add({ .position = toMap(state.fix.position), .energy = 5.5f, .speed = 5.5f,
                      .note = lowestNote(state.note, root) + fixNote, .contact = Contact::seismicFix });
}

Reading Room::measure() const
{
    const Ground& ground = settings.ground;
    // The delay at the first station alone, unrounded.
    const double delay = (1.0 / ground.shearSpeed() - 1.0 / ground.speed) * hypocentralDistance(ground, 0);
    return { .value = delay,
             .pitch = 0.5 * std::log1p(delay),
             .level = 0.6 * ground.strength,
             .brightness = 0.25 * delay,
             .pan = -0.48 };
}

void Room::archive(Archive& archive)
{
    archive(state.launched);
    if (!state.launched)
        return (void) (state = {});
    Ground& ground = state.ground;
    const auto codePlace = [&](Vec& place)
    {
        archive.within(place.x, -17.01f, 17.01f);
        archive.within(place.y, -10.51f, 10.51f);
    };
    codePlace(ground.source);
    for (Vec& station : ground.stations)
        codePlace(station);
    archive.within(ground.depth, 0.0f, 12.0f);
    archive.within(ground.speed, 4.0f, 8.5f);
    archive.within(ground.ratio, 0.3699f, 0.8301f);
    archive.within(ground.precision, 0.0f, 0.6001f);
    archive.within(ground.strength, 0.0f, 1.0f);
    archive.within(state.time, 0.0, 38.0);
    archive(state.running);
    // Older takes hold no note, so reading one would shift all that follows.
    if (archive.version >= 62)
        archive.within(state.note, -1, 127);
    for (Arrivals& arrivals : state.arrivals)
    {
        archive(arrivals.pHeard, arrivals.sHeard);
        archive.require(arrivals.pHeard || !arrivals.sHeard);
    }
    // The prediction divides by speeds, so it must not run on values that were refused.
    if (!archive.ok)
        return;

    // The rest follows from that.
    predict(state);
    // The end is computed anew, hence the small allowance; the next lines bring the time back to
    // it and stop a quake that is over.
    archive.require(state.time <= state.end + 1.0e-7);
    state.time = std::min(state.time, state.end);
    state.running &= state.time < state.end;
    if (allHeard(state))
        state.fix = locate(ground, state.arrivals);
}
} // namespace kelmo::seismic
