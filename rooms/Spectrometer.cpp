/*
 * Works out the whole flight of a particle at the moment it is sent, then reveals it bit by bit.
 * trace turns the launch values into a curvature, a length and a sorted list of layer hits; step
 * moves the live tracks on at the display speed, and a hit that is reached becomes a sound in
 * passHit. Tracks share a ring in which a new one overwrites the oldest, and a momentum of zero
 * marks a free slot. A stored take keeps the launch values and the progress, from which retrace
 * rebuilds the rest.
 */
#include "rooms/Spectrometer.h"

#include "common/Turn.h"

#include <cmath>

namespace kelmo::spectrometer
{
namespace
{
constexpr double longestTrack = 3.8;           // metres
constexpr double longestGlow = 5.0;            // seconds
constexpr double tiny = 1.0e-7;                // metres, or 1/m: a curvature or a distance below it is none

struct Place                                   // in single precision a straight line would bend: by a radius of 6000 km
{
    double x;
    double y;
};
Place placeAt(const Track& track, double distance)
{
    // A chord leaves at half the angle through which its arc turns. With curvature 1, heading 0
    // and a distance of pi/2, half is pi/4 and the chord 1.414, so the place is (1, 1).
    const double half = track.curvature * distance / 2.0;                  // the chord's angle to the start
    // sin(half) / half tends to 1, so a nearly straight piece takes its own length as the chord
    // and nothing is divided by zero.
    const double chord = distance * (std::abs(half) < tiny ? 1.0 : std::sin(half) / half);
    const double direction = track.heading + half;
    return { track.start.x + chord * std::cos(direction), track.start.y + chord * std::sin(direction) };
}

double curvatureOf(float field, float momentum, int kind)
{
    // The sign carries the sense of turning. An electron at 0.35 T and 68 MeV/c gets -1.543 per
    // metre: a radius of 0.648 m, anticlockwise on the screen.
    return std::abs(field) < weakestField ? 0.0 : field * species[kind].charge * bending / momentum;
}

// ---- Where a track crosses a layer

// Distances along the track. Those behind the start or beyond the end do not count, and 0 is no crossing.
using Crossings = std::array<double, 2>;

Crossings crossStraight(const Track& track, double radius)
{
    const double x = track.start.x, y = track.start.y;
    const double along = x * std::cos(track.heading) + y * std::sin(track.heading);
    // The squared half chord that the line cuts out of the layer. From (-0.5, 0) with heading 0
    // and radius 0.2, along is -0.5 and squared 0.04, so the crossings lie at 0.3 and 0.7.
    const double squared = radius * radius + along * along - x * x - y * y;
    return squared > tiny ? Crossings { -along - std::sqrt(squared), -along + std::sqrt(squared) } : Crossings {};
}

// To a place on the circle that the particle would fly.
double distanceTo(const Track& track, Place centre, Place place)
{
    const double k = track.curvature;
    // The heading at a place is at right angles to its radius. The start lies at (sin h, -cos h) /
    // k from the centre, so there the two arguments become sin h and cos h and give back the
    // heading h.
    const double direction = std::atan2(k * (place.x - centre.x), -k * (place.y - centre.y));
    const double turns = std::copysign(1.0, k) * (direction - track.heading) / fullTurn;
    return fraction(turns) * fullTurn / std::abs(k);
}

Crossings crossArc(const Track& track, double radius)
{
    const double own = 1.0 / std::abs(track.curvature);
    const Place centre { track.start.x - std::sin(track.heading) / track.curvature,
                         track.start.y + std::cos(track.heading) / track.curvature };
    const double apart = std::hypot(centre.x, centre.y);
    // The circles do not cut each other if they share a centre, lie apart or lie one within the
    // other; a mere touch counts as a miss too.
    if (apart < tiny || apart >= own + radius || apart <= std::abs(radius - own))
        return {};
    // How far along the line between the centres the two meeting points lie, seen from the
    // detector's centre; across is their distance to either side of that line.
    const double along = (radius * radius - own * own + apart * apart) / (2.0 * apart);
    const double across = std::sqrt(std::max(radius * radius - along * along, 0.0));
    if (across <= tiny)
        return {};
    const Place way { centre.x / apart, centre.y / apart };
    const auto meet = [&](double side)
    {
        return distanceTo(track, centre, { along * way.x + side * way.y, along * way.y - side * way.x });
    };
    return { meet(across), meet(-across) };
}

void findHits(Track& track)
{
    const auto cross = std::abs(track.curvature) < tiny ? crossStraight : crossArc;
    // Two crossings for each of four layers fill the eight places in hits at most. The test
    // against tiny drops the zeros that stand for no crossing, places behind the start, and a
    // start that lies on the layer itself.
    for (int layer = 0; layer <= edge; ++layer)
        for (const double distance : cross(track, layers[layer]))
            if (distance > tiny && distance <= track.length)
                track.hits[(std::size_t) track.hitCount++] = { distance, layer };

    const auto begin = track.hits.begin(), end = begin + track.hitCount;
    std::sort(begin, end, [](const Hit& a, const Hit& b) { return a.distance < b.distance; });
    // The particle is gone after its first hit on the edge, so the track ends exactly there and
    // later hits fall outside hitCount. A track that curls up inside keeps its full length.
    const auto exit = std::find_if(begin, end, [](const Hit& hit) { return hit.layer == edge; });
    if (exit == end)
        return;
    track.exits = true;
    track.length = exit->distance;
    track.hitCount = (std::int32_t) (exit - begin) + 1;
}

bool nextHitIsDue(const Track& track)
{
    return track.hitsPassed < track.hitCount && track.hits[(std::size_t) track.hitsPassed].distance <= track.travelled;
}

// A take holds how a track began and how far it has come; the rest follows from that.
void retrace(Track& track)
{
    // trace returns a track that has not moved yet, so the progress is saved first. The hits
    // already behind it are counted again without a sound.
    const double travelled = track.travelled, afterglow = track.afterglow;
    track = trace(track.start, track.heading, track.field, track.momentum, track.species);
    track.travelled = std::min(travelled, track.length);
    track.afterglow = afterglow;
    while (nextHitIsDue(track))
        ++track.hitsPassed;
}
} // namespace

Track trace(Vec start, double heading, float field, float momentum, int kind)
{
    Track track { .start = start, .heading = heading, .curvature = curvatureOf(field, momentum, kind),
                  .field = std::abs(field) < weakestField ? 0.0f : field, .momentum = momentum, .species = kind };
    const double bend = std::abs(track.curvature);
    // At 0.35 T and 68 MeV/c a full circle measures 4.07 m, so the limit of 3.8 m applies; at 1.65
    // T and 8 MeV/c a single charge is round after 0.10 m.
    track.length = bend > tiny ? std::min(fullTurn / bend, longestTrack) : longestTrack;  // once around is enough
    findHits(track);
    return track;
}

Vec position(const Track& track, double distance)
{
    const Place place = placeAt(track, distance);
    return { (float) place.x, (float) place.y };
}

double measuredRadius(const Track& track)
{
    std::array<Place, edge> points;            // the first hit of each inner layer
    for (int layer = 0; layer < edge; ++layer)
    {
        // Only revealed hits count, so the result stays 0 until all three inner layers have been
        // passed.
        const auto passed = track.passed();
        const auto isHere = [layer](const Hit& hit) { return hit.layer == layer; };
        const auto hit = std::find_if(passed.begin(), passed.end(), isHere);
        if (hit == passed.end())
            return 0.0;
        points[(std::size_t) layer] = placeAt(track, hit->distance);
    }
    const auto side = [](Place from, Place to) { return Place { to.x - from.x, to.y - from.y }; };
    const Place a = side(points[0], points[1]), b = side(points[0], points[2]), c = side(points[1], points[2]);
    // Three places on a line span no triangle, hence no radius for a straight track. Otherwise the
    // radius is the product of the sides over twice this value: sides 1, 1 and 1.414 with area 1
    // give 0.707.
    const double area = std::abs(a.x * b.y - a.y * b.x);                   // twice the triangle's
    if (area <= 1.0e-10)
        return 0.0;
    return std::hypot(a.x, a.y) * std::hypot(b.x, b.y) * std::hypot(c.x, c.y) / (2.0 * area);
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    // Field and momentum are read when a particle is sent, so tracks in flight keep theirs; a new
    // sweep changes their pace at once.
    settings = { p.whole("magnetSpecies"), p.value("magnetField"), p.value("magnetMomentum"), p.value("magnetHeading"),
                 p.value("magnetSweep") };
    return false;
}

void Room::reset()
{
    clock = {};
    state = {};
}

void Room::press(const Key& key, Impacts& impacts)
{
    // Three degrees for each semitone from note 60, wrapped to half a turn either way, the range
    // that archive accepts: note 127 gives 201, which becomes -159.
    const float degrees = std::remainder((float) (3 * (key.note - 60)) + settings.heading, 360.0f);
    inject({}, degrees, key.velocity, key.root, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture)
        press({ .note = 60, .velocity = 1.0f, .root = gesture.root }, impacts);
}

void Room::launch(const Gesture& gesture, Impacts& impacts)
{
    const float degrees = std::atan2(gesture.drag.y, gesture.drag.x) * 360.0f / (float) fullTurn;
    inject(gesture.point, degrees, 1.0f, gesture.root, impacts);
}

void Room::inject(Vec start, float degrees, float strength, int root, Impacts& impacts)
{
    // A start must lie inside the edge, or the track would have no way out to find. Written as a
    // negation, the test also refuses a length that is not a number.
    if (!(length(start) < widestStart))
        return;
    const auto send = [&](int kind)
    {
        state.tracks[(std::size_t) state.next] =
            trace(start, degrees * fullTurn / 360.0, settings.field, settings.momentum, kind);
        state.next = (state.next + 1) % (std::int32_t) state.tracks.size();
        impacts.add({ .position = start * mapScale, .energy = 3.4f * strength, .speed = 3.4f * strength,
                      .note = root + species[kind].note + 48, .contact = Contact::magnetLaunch });
    };
    // pair is no index into species, so it is split into 0 and 1: two tracks with opposite charges
    // from the same start.
    send(settings.species == pair ? 0 : settings.species);
    if (settings.species == pair)
        send(1);
}

void Room::step(int root, Impacts& impacts)
{
    for (Track& track : state.tracks)
        if (track.momentum > 0.0f)
            follow(track, root, impacts);
}

void Room::follow(Track& track, int root, Impacts& impacts) const
{
    if (track.travelled >= track.length)
    {
        track.afterglow += roomStep;
        if (track.afterglow >= longestGlow)
            track = {};
        return;
    }
    // Stopping exactly at length makes a hit at the edge due, since its distance equals the
    // length. One step may pass several hits.
    track.travelled = std::min(track.travelled + settings.sweep * roomStep, track.length);
    while (nextHitIsDue(track))
        passHit(track, root, impacts);
}

void Room::passHit(Track& track, int root, Impacts& impacts) const
{
    // Must be asked before hitsPassed grows: the fit sounds only at the hit that turns the radius
    // from unknown to known.
    const bool wasMeasured = measuredRadius(track) > 0.0;
    const Hit& hit = track.hits[(std::size_t) track.hitsPassed++];
    const auto sound = [&](float strength, int note, Contact contact)
    {
        impacts.add({ .position = position(track, hit.distance) * mapScale, .energy = strength, .speed = strength,
                      .note = root + species[track.species].note + note, .contact = contact });
    };
    if (hit.layer == edge)
        sound(4.2f, 52, Contact::magnetExit);
    else
        sound(0.6f * (float) hit.layer + 3.2f, 60 + 4 * hit.layer, Contact::magnetLayer);
    if (!wasMeasured && measuredRadius(track) > 0.0)
        sound(4.8f, 76, Contact::magnetFit);
}

Reading Room::measure() const
{
    // For a pair the electron speaks: the positron bends equally, with the opposite sign, which
    // would only mirror the pan.
    const int kind = settings.species == pair ? 0 : settings.species;
    const double curvature = curvatureOf(settings.field, settings.momentum, kind);
    const double bend = std::abs(curvature);
    return { .value = bend, .pitch = std::log1p(bend) / 4.8, .level = 0.45, .brightness = bend / 7.0,
             .pan = std::tanh(0.4 * curvature) };
}

void Room::archive(Archive& archive)
{
    archive.within(state.next, 0, (std::int32_t) state.tracks.size() - 1);
    for (Track& track : state.tracks)
    {
        archive(track.start);
        archive.within(track.species, 0, pair - 1);
        archive.within(track.heading, -3.142, 3.142);
        archive.within(track.field, -1.651f, 1.651f);
        archive(track.momentum);
        archive.within(track.travelled, 0.0, longestTrack);
        archive(track.afterglow);
        archive.require(length(track.start) < layers[edge]);
        archive.require(track.momentum == 0.0f || (track.momentum >= 8.0f && track.momentum <= 240.0f));
        archive.require(track.afterglow >= 0.0 && track.afterglow < longestGlow);
        // retrace looks up the species and divides by the momentum, so it must not run on values
        // that were refused.
        if (!archive.ok)
            return;
        if (track.momentum > 0.0f)
            retrace(track);
    }
}
} // namespace kelmo::spectrometer
