/*
 * Equal discs bounce in a box whose right wall is a piston, and the hardest knocks of a step
 * become impacts. A step chooses the piston's target and then runs in equal parts: the piston
 * moves, the molecules fly and meet the walls, pairs collide, and all are put back inside. Strikes
 * gathers the knocks over these parts, for the smoothed pressure and for report. Gas, random
 * sequence and hold times live in State, which reset makes anew, fill tops up and archive checks.
 */
#include "rooms/GasKinetics.h"

#include "common/Turn.h"

#include <cmath>

namespace kelmo::gas
{
namespace
{
constexpr float diameter = 2.0f * radius;
constexpr float lowest = height - radius;              // a centre gets no closer to the floor
constexpr auto stepLength = (float) roomStep;          // seconds
constexpr float longestPulse = 1.45f;

struct Strike                                          // the hardest of a step
{
    float impulse = 0.0f;
    Vec place {};

    void add(float other, Vec where)
    {
        if (other > impulse)
            *this = { other, where };
    }
};
struct Strikes
{
    Strike piston, bath, molecules;
    double onPiston = 0.0;                             // all impulses together
};

float massOf(const Molecule& molecule) { return masses[molecule.species]; }
double energyOf(const Molecule& molecule)
{
    const double x = molecule.velocity.x, y = molecule.velocity.y;
    return 0.5 * massOf(molecule) * (x * x + y * y);
}

// ---- New molecules

bool isFree(const State& state, Vec place)
{
    return std::ranges::none_of(state.gas(), [place](const Molecule& other)
    {
        const Vec way = place - other.position;
        return dot(way, way) < diameter * diameter;
    });
}

// Somewhere by chance, or else in the first gap. Even the smallest chamber has room for all.
Vec freePlace(State& state)
{
    for (int attempt = 0; attempt < 100; ++attempt)
    {
        const auto x = (float) state.random.share(), y = (float) state.random.share();
        const Vec place { radius + x * (state.piston - diameter), radius + y * (height - diameter) };
        if (isFree(state, place))
            return place;
    }
    // At the narrowest this grid has 17 columns and 33 rows, 561 places, and each of at most 63
    // others covers about four.
    for (float y = radius; y <= lowest; y += diameter)
        for (float x = radius; x <= state.piston - radius; x += diameter)
            if (isFree(state, { x, y }))
                return { x, y };
    return { radius, radius };
}

// One component of a velocity in thermal equilibrium is a speed of this kind in a random direction.
float thermalSpeed(float energy, float mass, Random& random)
{
    return (float) std::sqrt(-2.0 * energy / mass * std::log(random.share()));
}

Vec thermalVelocity(float energy, float mass, Random& random)
{
    const float speed = thermalSpeed(energy, mass, random);
    const double angle = fullTurn * random.share();
    return { speed * (float) std::cos(angle), speed * (float) std::sin(angle) };
}

// ---- A part of a step

// So short that the fastest molecule does not jump over another.
int partsOfStep(const State& state)
{
    float fastest = 0.0f;
    for (const Molecule& molecule : state.gas())
        fastest = std::max(fastest, length(molecule.velocity));
    // A way of 0.1 in the step gives ceil(0.1 / 0.0304) = 4 parts. A gas that is empty or at rest
    // still gets one, so that the piston moves.
    return (int) std::clamp(std::ceil(fastest * stepLength / (0.8f * radius)), 1.0f, 12.0f);
}

// Answers how far it went.
float movePiston(State& state, float target, float farthest)
{
    const float way = std::clamp(target - state.piston, -farthest, farthest);
    state.piston += way;
    return way;
}

// A centre that went too far is mirrored at the wall, then kept from passing the opposite one. The
// left wall takes the absolute speed, so a molecule already on its way back is not turned again.
void meetPiston(Molecule& molecule, State& state, float pistonSpeed, Strikes& strikes)
{
    const float wall = state.piston - radius;
    Vec& place = molecule.position;
    Vec& velocity = molecule.velocity;
    if (place.x < radius)
    {
        place.x = std::min(diameter - place.x, wall);
        velocity.x = std::abs(velocity.x);
    }
    else if (place.x >= wall)
    {
        place.x = std::max(2.0f * wall - place.x, radius);
        const float approach = velocity.x - pistonSpeed;
        // A molecule that leaves at least as fast as the piston follows is only put back, without
        // impulse or work.
        if (approach <= 0.0f)
            return;
        const double before = energyOf(molecule);
        // Elastic, against a wall of endless mass. A light molecule at 1 meets a piston at -1 and
        // leaves at -3: its energy goes from 0.5 to 4.5, so the work is 4. A retreating piston
        // makes the work negative.
        velocity.x = 2.0f * pistonSpeed - velocity.x;
        state.work += energyOf(molecule) - before;
        const float impulse = 2.0f * massOf(molecule) * approach;
        strikes.onPiston += impulse;
        strikes.piston.add(impulse, { state.piston, place.y });
    }
}

// The warm floor holds a molecule for a moment and sends it off with an energy of its own.
void leaveBath(Molecule& molecule, State& state, float bathEnergy, Strikes& strikes)
{
    const float mass = massOf(molecule), arrival = molecule.velocity.y;
    const double before = energyOf(molecule);
    // Only x of this velocity is used. The upward speed needs one sign and the distribution of
    // molecules that cross a line, where fast ones are more frequent, so it is drawn apart.
    molecule.velocity.x = thermalVelocity(bathEnergy, mass, state.random).x;
    molecule.velocity.y = -thermalSpeed(bathEnergy, mass, state.random);
    state.heat += energyOf(molecule) - before;
    strikes.bath.add((arrival - molecule.velocity.y) * mass, { molecule.position.x, height });
}

void meetFloor(Molecule& molecule, State& state, const Settings& settings, Strikes& strikes)
{
    Vec& place = molecule.position;
    float& speed = molecule.velocity.y;
    if (place.y < radius)
    {
        place.y = std::min(diameter - place.y, lowest);
        speed = std::abs(speed);
    }
    else if (place.y >= lowest)
    {
        place.y = std::max(2.0f * lowest - place.y, radius);
        if (settings.bath && speed > 0.0f)
            leaveBath(molecule, state, settings.bathEnergy, strikes);
        else
            speed = -std::abs(speed);
    }
}

void collide(Molecule& a, Molecule& b, Strike& hardest)
{
    const Vec way = b.position - a.position;
    const float squared = dot(way, way);
    if (squared >= diameter * diameter)
        return;
    const float distance = std::sqrt(squared);
    // Centres in one place have no direction between them; a fixed one avoids the division by
    // zero.
    const Vec normal = distance > 1.0e-6f ? Vec { way.x / distance, way.y / distance } : Vec { 1.0f, 0.0f };
    const float lightnessA = 1.0f / massOf(a), lightnessB = 1.0f / massOf(b);

    // Shared by lightness, so that the common centre of mass stays. For a light and a heavy one an
    // overlap of 0.01 gives 0.008: they move by 0.008 and 0.002.
    const float overlap = (diameter - distance) / (lightnessA + lightnessB);
    a.position = a.position - normal * (lightnessA * overlap);
    b.position = b.position + normal * (lightnessB * overlap);

    const float approach = dot(b.velocity - a.velocity, normal);
    if (approach >= 0.0f)
        return;
    // A light one at speed 1 hits a resting heavy one: 2 / 1.25 = 1.6, so they leave at -0.6 and
    // 0.4. Momentum stays 1, energy 0.5.
    const float impulse = -2.0f * approach / (lightnessA + lightnessB);
    a.velocity = a.velocity - normal * (lightnessA * impulse);
    b.velocity = b.velocity + normal * (lightnessB * impulse);
    hardest.add(impulse, (a.position + b.position) * 0.5f);
}

void move(State& state, const Settings& settings, float target, float seconds, Strikes& strikes)
{
    // The way really gone gives the speed, not the rate: a piston that has arrived is a wall at
    // rest and does no work.
    const float pistonSpeed = movePiston(state, target, seconds * settings.rate) / seconds;
    const std::span<Molecule> gas = state.gas();
    for (Molecule& molecule : gas)
    {
        molecule.position = molecule.position + molecule.velocity * seconds;
        meetPiston(molecule, state, pistonSpeed, strikes);
        meetFloor(molecule, state, settings, strikes);
    }
    for (std::size_t i = 0; i < gas.size(); ++i)
        for (std::size_t j = i + 1; j < gas.size(); ++j)
            collide(gas[i], gas[j], strikes.molecules);
    // Collisions may have pushed centres through a wall. Only places are mended here; the walls
    // turn a speed that still points outward in a later part.
    for (Molecule& molecule : gas)
        molecule.position = { std::clamp(molecule.position.x, radius, state.piston - radius),
                              std::clamp(molecule.position.y, radius, lowest) };
}

// ---- What sounds

constexpr struct { Contact contact; int interval; } cues[] = { { Contact::gasPiston, 48 }, { Contact::gasThermal, 72 },
                                                               { Contact::gasMolecule, 60 } };

void report(State& state, const Strikes& strikes, const Tick& tick, Impacts& impacts)
{
    constexpr float quietest = 0.15f;                  // impulse
    // In the order of cues and of state.holds, since one index serves all three.
    const Strike* const hardest[] = { &strikes.piston, &strikes.bath, &strikes.molecules };
    for (std::size_t kind = 0; kind < std::size(cues); ++kind)
    {
        const auto& [impulse, place] = *hardest[kind];
        const float rest = state.holds[kind] - stepLength;
        state.holds[kind] = std::max(rest, 0.0f);
        // A knock during the hold is lost, not kept for later, and one that is too quiet starts no
        // new hold.
        if (rest > 0.0f || impulse <= quietest)
            continue;
        state.holds[kind] = 0.075f * std::max(tick.timeScale, 1.0f);
        const float strength = std::min(std::sqrt(impulse) + 1.2f, 7.0f);
        // Halfway up gives 4. Strikes on the bath lie at y = height, so they always give 0.
        const int rise = std::clamp((int) ((1.0f - place.y / height) * 8.0f), 0, 8);   // higher up is higher
        impacts.add({ .position = { (place.x / widest - 0.5f) * 8.0f, (place.y / height - 0.5f) * 5.0f },
                      .energy = strength, .speed = strength, .note = tick.root + cues[kind].interval + rise,
                      .contact = cues[kind].contact });
    }
}
} // namespace

double energy(const State& state)
{
    double sum = 0.0;
    for (const Molecule& molecule : state.gas())
        sum += energyOf(molecule);
    return sum;
}

// In two dimensions the mean kinetic energy is kT itself, without a factor. For the same reason
// the ideal pressure, count times kT over the area, is the whole energy over the area.
double temperature(const State& state) { return state.count > 0 ? energy(state) / state.count : 0.0; }
double idealPressure(const State& state) { return energy(state) / (state.piston * height); }

double speedDensity(double speed, double temperature, double mass)
{
    return temperature > 0.0 ? mass / temperature * speed * std::exp(-0.5 * mass * speed * speed / temperature) : 0.0;
}

bool Room::configure(const Parameters& p, const Pass& pass)
{
    const Settings before = settings;
    settings = { p.whole("gasCount"), p.whole("gasMixture"), p.value("gasWidth"), p.value("gasRate"),
                 p.value("gasSeedTemp"), p.value("gasBathTemp"), p.isOn("gasBath") };
    // After a restore only the settings are taken over; the pulse and the molecules stay as the
    // state has them.
    if (pass.restored)
        return false;
    if (settings.width != before.width)
        state.pulseTime = 0.0f;                        // the hand on the piston wins over a key
    if (settings.mixture != before.mixture)
        return true;
    // Compared with the gas itself, not with the earlier setting, so a restored gas of another
    // size is also brought to the wanted count, at the next ordinary call.
    if (settings.count != state.count)
        fill();
    return false;
}

void Room::reset()
{
    clock = {};
    // The random sequence starts again from its seed as well, so equal settings give equal
    // molecules. The piston must stand before fill, which places molecules by it.
    state = { .piston = settings.width };
    fill();
}

// Molecules come in or leave until there are as many as wanted.
void Room::fill()
{
    state.count = std::min(state.count, settings.count);
    while (state.count < settings.count)
    {
        const std::int32_t species = settings.mixture == 2 ? state.count % 2 : settings.mixture;
        const Vec place = freePlace(state);
        state.molecules[(std::size_t) state.count] =
            { place, thermalVelocity(settings.newEnergy, masses[species], state.random), species };
        // Raised only now, because freePlace tests against the first count molecules and would
        // otherwise meet the unfilled one.
        ++state.count;
    }
}

void Room::press(const Key& key, Impacts&)
{
    // Note 60 gives 0.5, so a width of 4.7 leads to a target of 3.025. Notes up to 36 keep the
    // width, those from 84 aim at the narrowest. The piston follows at its own rate and may not
    // arrive before the pulse ends.
    const float push = std::clamp((float) (key.note - 36) / 48.0f, 0.0f, 1.0f);
    state.pulseTarget = std::clamp(settings.width + (narrowest - settings.width) * push, narrowest, widest);
    state.pulseTime = longestPulse;
}

void Room::advance(const Tick& tick, Impacts& impacts)
{
    clock.run(tick.steps, [&] { step(tick, impacts); });
}

void Room::step(const Tick& tick, Impacts& impacts)
{
    // Chosen before the time runs down, so that the last step of a pulse still follows the key.
    const float target = state.pulseTime > 0.0f ? state.pulseTarget : settings.width;
    state.pulseTime = std::max(state.pulseTime - stepLength, 0.0f);

    Strikes strikes;
    const int parts = partsOfStep(state);
    for (int part = 0; part < parts; ++part)
        move(state, settings, target, stepLength / (float) parts, strikes);

    constexpr double memory = 1.15;                    // seconds
    const double pressure = strikes.onPiston / (stepLength * height);
    // An exponential mean: after 1.15 seconds about 63 % of a jump has come through. It never
    // falls below 0, as archive requires, because no impulse on the piston is negative.
    state.pressure += (pressure - state.pressure) * (1.0 - std::exp(-stepLength / memory));
    report(state, strikes, tick, impacts);
}

Reading Room::measure() const
{
    const double now = temperature(state);
    const double own = 0.5 * std::log1p(now), bath = 0.5 * std::log1p((double) settings.bathEnergy);
    return { .value = now,
             .pitch = settings.bath ? 0.65 * own + 0.35 * bath : own,
             .level = 0.1 * idealPressure(state) + 0.3,
             .brightness = now / 3.5,
             .pan = 0.0 };
}

void Room::archive(Archive& archive)
{
    // Count and piston come first, since they limit what is read for the molecules below.
    archive.within(state.count, 0, (std::int32_t) mostMolecules);
    archive.within(state.piston, narrowest, widest);
    archive(state.pressure, state.work, state.heat, state.random.state);
    archive.require(state.pressure >= 0.0 && state.random.state != 0);
    archive.within(state.pulseTarget, narrowest, widest);
    archive.within(state.pulseTime, 0.0f, longestPulse);
    archive(state.holds);
    for (Molecule& molecule : archive.first(state.count, state.molecules))
    {
        archive.within(molecule.position.x, 0.0f, state.piston);
        archive.within(molecule.position.y, 0.0f, height);
        archive(molecule.velocity);
        // Speeds stay below 10000. A component that is not a number fails this comparison too.
        archive.require(dot(molecule.velocity, molecule.velocity) < 1.0e8f);
        archive.within(molecule.species, 0, 1);
    }
}
} // namespace kelmo::gas
