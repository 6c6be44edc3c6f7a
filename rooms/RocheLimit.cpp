/*
 * Simulates a satellite of 61 grains beside its primary, in a frame that turns with the orbit, and
 * reports what happens to it as sounds. When a step is due, the forces of the primary, of the
 * grains on one another and of the bonds are added up from the same positions, and only then do
 * the grains move. The events of that step are collected in Happenings and become impacts
 * afterwards. Grain 0 is the middle one; gates, kicks and the places of contact sounds are
 * measured from it. configure() has to come first, as it reads the settings and builds a satellite
 * when there is none.
 */
#include "rooms/RocheLimit.h"

#include "common/Turn.h"

#include <cmath>

namespace kelmo::roche
{
namespace
{
constexpr double stepLength = 0.006;           // units of time
// The same step in single precision, for the grains; it must stay equal to stepLength, or grains
// and orbit would run at different speeds.
constexpr float h = 0.006f;
// Two ninths: the outermost grains lie at 4 x 0.2222 = 0.889, and half a spacing more makes the
// satellite's radius 1.
constexpr float spacing = 0.22222222f;         // of the grains at rest
constexpr int intact = 45;                     // grains that must hang together

struct Satellite
{
    std::array<Vec, grainCount> places {};
    std::array<Bond, 184> bonds {};
    std::size_t bondCount = 0;
};

// Six-sided, with its grains as close as they lie at rest, and a bond between all neighbours.
constexpr Satellite satellite = []
{
    Satellite result;
    // Place 0 keeps its initial zero, and the loops skip row 0, column 0 so that the middle is not
    // filled twice. The limit on row + column cuts the rhombus down to a hexagon of 61 grains.
    std::size_t grain = 1;                     // the first is the middle one
    for (int row = -4; row <= 4; ++row)
        for (int column = -4; column <= 4; ++column)
            if ((row != 0 || column != 0) && -4 <= row + column && row + column <= 4)
                result.places[grain++] = { ((float) row * 0.5f + (float) column) * spacing, (float) row * 0.19245009f };
    for (std::size_t a = 0; a < grainCount; ++a)
        for (std::size_t b = a + 1; b < grainCount; ++b)
        {
            const Vec way = result.places[b] - result.places[a];
            // This is the spacing squared plus 0.3 percent, which absorbs rounding. The next
            // nearest grains are 1.73 spacings away and stay unbonded. As b starts above a, no
            // pair appears twice.
            if (dot(way, way) < 0.049530864f)
                result.bonds[result.bondCount++] = { (std::uint8_t) a, (std::uint8_t) b };
        }
    return result;
}();
static_assert(satellite.bondCount == 156);

struct Happenings                              // of one step
{
    int inside = 0, outside = 0;               // grains that passed the inner or the outer gate
    int snapped = 0;                           // bonds
    int fell = 0;                              // grains onto the primary
    float closing = 0.0f;                      // speed of the hardest contact; 0: none worth a sound
    Vec contactPoint {};
};

using Forces = std::array<Vec, grainCount>;    // for a unit of mass

// Gravity between the grains, and where two touch, a spring that damps their approach.
void addPairForces(const State& state, const Settings& settings, const Model& model, Forces& forces, Happenings& now)
{
    const float friction = 12.0f * std::clamp(settings.damping, 0.0f, 1.0f);
    // Each pair is visited once and gets equal and opposite forces, so the grains cannot push
    // their common centre along by themselves.
    for (std::size_t i = 0; i < grainCount; ++i)
    {
        const Grain& a = state.grains[i];
        for (std::size_t j = i + 1; j < grainCount && !a.lost; ++j)
        {
            const Grain& b = state.grains[j];
            if (b.lost)
                continue;
            const Vec way = b.position - a.position;
            // The added term keeps gravity finite when two grains nearly coincide.
            const float squared = dot(way, way), softened = squared + 0.0017283951f;
            float force = model.grainGravity / (softened * std::sqrt(softened));
            // The upper bound is the spacing squared, where grains begin to touch; the lower one
            // prevents a division by zero.
            if (1.0e-10f < squared && squared < 0.049382716f)
            {
                const float distance = std::sqrt(squared);
                const float parting = dot(b.velocity - a.velocity, way) / distance;
                // The limit at zero keeps a contact from pulling when the grains part quickly.
                // With an overlap of 0.01, an approach at 0.1 and a damping of 0.58, the spring
                // gives 2.1 and the friction 0.7.
                force -= std::max(0.0f, (spacing - distance) * 210.0f - friction * parting) / distance;
                // Only the outermost 0.0025 of a contact counts, so grains that are already
                // pressed together do not sound again and again.
                if (distance > 0.21972223f && parting < -0.28f && -parting > now.closing)
                {
                    now.closing = -parting;
                    now.contactPoint = (a.position + b.position) * 0.5f;
                }
            }
            forces[i] = forces[i] + way * force;
            forces[j] = forces[j] - way * force;
        }
    }
}

void addBondForces(State& state, const Settings& settings, Forces& forces, Happenings& now)
{
    // Without cohesion the bonds neither pull nor break, however far the grains drift apart.
    if (settings.cohesion <= 0.0f)
        return;
    // A bond bears 1.14 to 1.37 spacings; at a cohesion of 0.5 it snaps beyond 1.255 spacings, or
    // 0.279.
    const float longest = (0.23f * settings.cohesion + 1.14f) * spacing;
    for (Bond& bond : std::span(state.bonds).first(state.bondCount))
    {
        if (bond.broken)
            continue;
        const Grain &a = state.grains[bond.a], &b = state.grains[bond.b];
        const Vec way = b.position - a.position;
        const float distance = length(way);
        // Tested before the pull, so an overstretched bond gives no last tug. A grain that fell in
        // the previous step takes its bonds with it here.
        if (a.lost || b.lost || distance > longest)
        {
            bond.broken = true;
            ++now.snapped;
        }
        else if (distance > spacing)
        {
            const Vec pull = way * ((distance - spacing) * 120.0f * settings.cohesion / distance);
            forces[bond.a] = forces[bond.a] + pull;
            forces[bond.b] = forces[bond.b] - pull;
        }
    }
}

// A grain reports each gate once.
void passGates(Grain& grain, float before, float now, float gate, Happenings& happenings)
{
    // The bits stay set until reset(), so a grain that swings back and forth across a gate is
    // counted once for it.
    if ((grain.gates & 1u) == 0 && before >= -gate && now < -gate)
    {
        grain.gates |= 1u;
        ++happenings.inside;
    }
    if ((grain.gates & 2u) == 0 && before <= gate && now > gate)
    {
        grain.gates |= 2u;
        ++happenings.outside;
    }
}

void move(State& state, const Settings& settings, const Model& model, const Forces& forces, Happenings& now)
{
    // The Coriolis force is applied as a rotation of the velocity, which leaves the speed
    // unchanged. At a distance of 2.18 it is 2 x 0.311 x 0.006 = 0.0037 radians a step.
    const double angle = 2.0 * model.omega * stepLength;       // by which the turning frame bends every way
    const auto c = (float) std::cos(angle), s = (float) std::sin(angle);
    // Grain 0 moves first in the loop, so its old place has to be kept for the others.
    const float centreBefore = state.centre().x;
    std::array<float, grainCount> before;
    for (std::size_t i = 0; i < grainCount; ++i)
    {
        Grain& grain = state.grains[i];
        before[i] = grain.position.x - centreBefore;
        if (grain.lost)
            continue;
        const Vec v = grain.velocity + forces[i] * h;
        grain.velocity = { v.x * c + v.y * s, v.y * c - v.x * s };
        // The new velocity moves the grain, not the old one; this order keeps orbits and springs
        // from steadily gaining energy.
        grain.position = grain.position + grain.velocity * h;
        const double x = settings.distance + unitLength * grain.position.x, y = unitLength * grain.position.y;
        // Lengths are in primary radii here, so 1 is the surface. A lost grain stays where it
        // landed and is skipped from then on, which is why it is counted once.
        if (x * x + y * y <= 1.0)
        {
            grain.lost = true;
            ++state.lost;
            ++now.fell;
        }
    }
    for (std::size_t i = 0; i < grainCount; ++i)
        if (Grain& grain = state.grains[i]; !grain.lost)
            passGates(grain, before[i], grain.position.x - state.centre().x, model.hill * settings.gate, now);
}

Happenings advanceOnce(State& state, const Settings& settings, const Model& model)
{
    Forces forces;
    // This loop assigns, while the two calls after it add, so it has to come first.
    for (std::size_t i = 0; i < grainCount; ++i)
        forces[i] = externalField(state.grains[i].position, settings, model);
    Happenings now;
    addPairForces(state, settings, model, forces, now);
    addBondForces(state, settings, forces, now);
    move(state, settings, model, forces, now);
    // Wrapped to stay below a full turn, as archive() demands.
    state.phase = std::fmod(state.phase + model.omega * stepLength, fullTurn);
    state.time += stepLength;
    return now;
}

void report(Contact contact, float x, float energy, int note, Impacts& impacts)
{
    energy = std::clamp(energy, 0.12f, 0.92f);
    impacts.add({ .position = { x, 0.0f }, .energy = energy, .speed = 3.0f * energy + 1.0f, .impulse = energy,
                  .note = std::clamp(note, 24, 108), .contact = contact });
}
} // namespace

Model compute(const Settings& s)
{
    const float root = std::cbrt(s.density);
    // In these units the primary's radius and its gravity constant times mass are both 1. At a
    // distance of 2.18 omega is 0.311, so an orbit takes about 20 time units.
    return { .omega = std::pow((double) s.distance, -1.5),
             .hill = s.distance * root / std::cbrt(3.0f),
             .fluidLimit = 2.44f / root,
             .grainGravity = s.density / (float) grainCount };
}

// The primary's pull, less what keeps the whole satellite in its orbit, and the centrifugal force.
Vec externalField(Vec place, const Settings& s, const Model& model)
{
    const double square = model.omega * model.omega;
    const double x = s.distance + unitLength * place.x, y = unitLength * place.y;
    // The lower limit of 1 holds the pull at its surface value or below, even for a grain that has
    // dipped inside the primary.
    const double squared = std::max(x * x + y * y, 1.0), gravity = 1.0 / (squared * std::sqrt(squared));
    // At the origin gravity equals omega squared, and the terms cancel: the satellite as a whole
    // is weightless, and what remains is the difference across it.
    return { (float) (square * place.x + (square * s.distance - x * gravity) / unitLength),
             (float) (square * place.y - y * gravity / unitLength) };
}

// Grains hang together where no wider gap than 1.6 spacings parts them.
Clusters clustersOf(const State& state)
{
    Clusters clusters;
    std::array<bool, grainCount> taken {};
    std::array<std::uint8_t, grainCount> found;
    // Each grain not yet taken starts a cluster. found is both its list and its queue: grains
    // added during the search are searched from in turn. Bonds play no part, only distance does.
    for (std::size_t first = 0; first < grainCount; ++first)
    {
        if (state.grains[first].lost || taken[first])
            continue;
        int size = 0;
        const auto take = [&](std::size_t grain)
        {
            taken[grain] = true;
            found[(std::size_t) size++] = (std::uint8_t) grain;
        };
        take(first);
        for (int next = 0; next < size; ++next)
            for (std::size_t other = first + 1; other < grainCount; ++other)
            {
                const Vec way = state.grains[other].position - state.grains[found[(std::size_t) next]].position;
                // The limit is 1.6 times the spacing squared, which is a distance of 0.281 or
                // about 1.26 spacings.
                if (!taken[other] && !state.grains[other].lost && dot(way, way) <= 0.07901235f)
                    take(other);
            }
        clusters.largest = std::max(clusters.largest, size);
        ++clusters.count;
    }
    return clusters;
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    const Settings before = settings;
    settings = {
        .distance = p.value("rocheDistance"),
        .density = p.value("rocheDensity"),
        .cohesion = p.value("rocheCohesion"),
        .damping = p.value("rocheDamping"),
        .clock = p.value("rocheClock"),
        .gate = p.value("rocheGate"),
        .spin = p.value("rocheSpin"),
        .kick = p.value("rocheKick"),
        .zoom = p.value("rocheZoom"),
        .bonds = p.isOn("rocheBonds"),
        .traces = p.isOn("rocheTraces"),
    };
    if (settings.distance != before.distance || settings.density != before.density)
        model = compute(settings);
    // Must follow the new settings, because reset() takes the spin from them.
    if (state.generation == 0)                 // also in a take that was recorded elsewhere
        reset();
    // Damping, clock, gate and kick are left out; they act on the satellite as it is from the next
    // step or kick.
    return settings.distance != before.distance || settings.density != before.density
           || settings.cohesion != before.cohesion || settings.spin != before.spin;
}

void Room::reset()
{
    // Everything goes back to its default except the generation, which counts on and so never
    // returns to 0, the mark for no satellite.
    state = { .bonds = satellite.bonds, .bondCount = satellite.bondCount, .generation = state.generation + 1 };
    for (std::size_t i = 0; i < grainCount; ++i)
    {
        const Vec place = satellite.places[i];
        // The speed grows with the distance from the middle, so the satellite starts to turn as
        // one body.
        state.grains[i] = { .position = place, .velocity = quarterTurn(place) * settings.spin };
    }
}

void Room::press(const Key& key, Impacts& impacts)
{
    // The twelve notes of an octave point around the circle in steps of 30 degrees: note 60 kicks
    // away from the primary, note 63 along the orbit.
    const float angle = (float) (key.note % 12) * (float) fullTurn / 12.0f;
    const Vec direction { std::cos(angle), std::sin(angle) };
    disturb(direction * 0.67f, direction * (settings.kick * key.velocity),
            key.root + std::clamp(key.note - 60, -24, 24), key.velocity, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code != mainGesture && gesture.code != kickOutwards && gesture.code != kickInwards)
        return;
    const Vec offset = gesture.code == mainGesture ? Vec { 0.0f, 0.65f } : gesture.point;
    const float distance = length(offset), sign = gesture.code == kickInwards ? -1.0f : 1.0f;
    // A kick right at the middle has no direction of its own and goes along x; this also avoids
    // dividing by zero.
    const Vec direction = distance > 0.001f ? offset * (1.0f / distance) : Vec { 1.0f, 0.0f };
    disturb(offset, direction * (sign * settings.kick), gesture.root, 0.9f, impacts);
}

// Pushes the grains around a place, which is seen from the middle grain.
void Room::disturb(Vec offset, Vec impulse, int note, float strength, Impacts& impacts)
{
    const Vec place = state.centre() + offset;
    for (Grain& grain : state.grains)
        if (!grain.lost)
        {
            const Vec way = grain.position - place;
            // The push fades with distance: at 0.5 from the place 22 percent is left. Kicks add to
            // the velocity, so repeated ones build up.
            grain.velocity = grain.velocity + impulse * std::exp(-6.0f * dot(way, way));
        }
    report(Contact::rocheKick, std::clamp(offset.x, -1.0f, 1.0f) * 2.2f, 0.3f * strength + 0.4f, note + 60, impacts);
}

void Room::advance(const Tick& tick, Impacts& impacts)
{
    // At the default clock of 2.4 and a time scale of 1 this asks for 2.4 / 0.006 = 400 steps a
    // second. A call makes at most one step.
    if (state.clock.isDue(std::min(settings.clock * tick.timeScale / stepLength, 720.0) * tick.seconds))
        step(tick.root, impacts);
}

void Room::step(int root, Impacts& impacts)
{
    const Happenings now = advanceOnce(state, settings, model);
    // A wait of 0.1 time units thins out the many contacts in a pile of rubble; snapping bonds
    // have their own wait, so neither silences the other.
    if (now.closing > 0.0f && state.time >= state.nextContact)
    {
        state.nextContact = state.time + 0.1;
        report(Contact::rocheCollision, std::clamp(now.contactPoint.x - state.centre().x, -1.0f, 1.0f) * 2.6f,
               0.22f * now.closing + 0.28f, root + 67, impacts);
    }
    if (now.snapped > 0 && state.time >= state.nextSnap)
    {
        state.nextSnap = state.time + 0.12;
        report(Contact::rocheBond, 0.0f, 0.03f * (float) now.snapped + 0.37f, root + 76, impacts);
    }
    // These need no wait, since a grain passes each gate once and falls once. Grains that leave in
    // the same step share one louder sound.
    const struct { int grains; Contact contact; float x, energy; int interval; } leaving[] = {
        { now.inside, Contact::rocheNear, -3.2f, 0.4f, 52 },
        { now.outside, Contact::rocheFar, 3.2f, 0.44f, 69 },
        { now.fell, Contact::rochePrimary, -3.7f, 0.6f, 43 },
    };
    for (const auto& cue : leaving)
        if (cue.grains > 0)
            report(cue.contact, cue.x, 0.035f * (float) cue.grains + cue.energy, root + cue.interval, impacts);

    // The search is costly, so it runs on the first step after a reset and then on every twelfth.
    // Once the break-up is reported, the countdown rests until the next reset.
    if (state.fragmented || state.countdown-- > 1)
        return;
    state.countdown = 12;
    if (clustersOf(state).largest >= intact)
        return;
    state.fragmented = true;
    report(Contact::rocheFragment, 0.0f, 0.77f, root + 55, impacts);
}

Reading Room::measure() const
{
    // Taken halfway to the Hill radius on the side away from the primary; with the default
    // settings that is 0.665 out and gives about 0.19.
    const double tide = externalField({ 0.5f * std::max(0.03f, model.hill), 0.0f }, settings, model).x;
    double momentum = 0.0, inertia = 0.0;
    for (const Grain& grain : state.grains)
        if (!grain.lost)
        {
            momentum += cross(grain.position, grain.velocity);
            inertia += dot(grain.position, grain.position);
        }
    // Angular momentum over inertia is the common rate of turn, seen in the turning frame. The
    // lower limit makes it 0 when no grain is left.
    const double spin = momentum / std::max(1.0e-9, inertia);
    return { .value = tide,
             .pitch = std::log1p(8.0 * tide) / 3.2 + 0.14 + 0.25 * std::tanh(spin / 0.8),
             .level = 0.47,
             .brightness = state.fragmented ? 0.82 : 0.15,
             .pan = 0.0 };
}

void Room::archive(Archive& archive)
{
    archive(state.generation);
    // Without a satellite the generation is the whole record; configure() builds a new one.
    if (state.generation == 0)
        return;
    archive.within(state.time, 0.0, archive.largest);
    archive.within(state.phase, 0.0, fullTurn);
    archive.require(state.phase < fullTurn);
    archive.fraction(state.clock.phase);
    // Has to precede the bonds, as it tells how many of them follow.
    archive.within(state.bondCount, 0, state.bonds.size() - 1);
    archive.within(state.nextContact, 0.0, archive.largest);
    archive.within(state.nextSnap, 0.0, archive.largest);
    archive.within(state.lost, 0, grainCount);
    archive.within(state.countdown, 0, 12);
    archive(state.fragmented);
    for (Grain& grain : state.grains)
    {
        archive(grain.position, grain.velocity, grain.lost);
        archive.within(grain.gates, 0, 3);
    }
    for (Bond& bond : archive.first(state.bondCount, state.bonds))
    {
        // The ends are indices into the grains, so a value above 60 would make addBondForces()
        // read past the array.
        archive.within(bond.a, 0, grainCount - 1);
        archive.within(bond.b, 0, grainCount - 1);
        archive.require(bond.a < bond.b);
        archive(bond.broken);
    }
}
} // namespace kelmo::roche
