/*
 * Simulates a small sample of nuclei decaying at random and a detector that catches some of their
 * gammas. The bench settings are condensed into a Model of rates and probabilities, which
 * configure() renews when they change. step() then draws the moment of each decay, turns parents
 * into daughters or products, and passes a daughter's gamma on to the detector, where direction,
 * shield, efficiency and dead time decide its fate. Beside the whole nuclei run their averages,
 * which use no chance. Two separate random sequences make runs repeatable, so the number and order
 * of draws matter.
 */
#include "rooms/RadioactiveDecay.h"

#include <cmath>
#include <iterator>
#include <numbers>

namespace kelmo::decay
{
namespace
{
constexpr int clearNote = 48;
constexpr double shortestShare = 0.09;     // of the parents' half-life that stretched daughters live

// How metals weaken gammas, in cm²/g. Between these energies it follows a power of the energy.
constexpr double energies[] = { 100.0, 150.0, 200.0,  300.0,  400.0,  500.0,     // keV
                                600.0, 800.0, 1000.0, 1250.0, 1500.0, 2000.0 };
struct Metal
{
    double density;                        // g/cm³
    double attenuation[std::size(energies)];
};
constexpr Metal aluminium { 2.699, { 0.1704, 0.1378, 0.1223, 0.1042, 0.09276, 0.08445, 0.07802, 0.06841, 0.06146, 0.05496,
                                     0.05006, 0.04324 } };
constexpr Metal lead { 11.35, { 5.549, 2.014, 0.9985, 0.4031, 0.2323, 0.1614, 0.1248, 0.0887, 0.07102, 0.05876, 0.05222,
                                0.04606 } };

double attenuationOf(Material material, double energy)     // per cm
{
    if (material == Material::none)
        return 0.0;
    const Metal& metal = material == Material::lead ? lead : aluminium;
    // Finds the pair of table energies around the given one. The clamp keeps both k - 1 and k
    // inside the table, so energies beyond its ends continue the outermost stretch.
    const auto above = std::upper_bound(std::begin(energies), std::end(energies), energy) - std::begin(energies);
    const auto k = std::clamp<std::ptrdiff_t>(above, 1, (std::ptrdiff_t) std::size(energies) - 1);
    // The share is taken between logarithms, which makes the curve a power law. For 140.511 keV in
    // lead, k is 1 and the share about 0.839, giving 2.37 cm²/g and, times the density, about 26.9
    // per cm.
    const double share = std::log(energy / energies[k - 1]) / std::log(energies[k] / energies[k - 1]);
    return metal.density * metal.attenuation[k - 1] * std::pow(metal.attenuation[k] / metal.attenuation[k - 1], share);
}

// Rays that leave the axis take a longer way through the shield.
double meanTransmission(double opticalDepth, double geometry)
{
    constexpr int rays = 32;
    if (opticalDepth <= 0.0)
        return 1.0;
    double sum = 0.0;
    // Averages over the middles of 32 equal slices of the directions that reach the detector. A
    // direction is a share of the whole sphere, so its cosine is 1 - 2 * share, and the way
    // through the shield grows by the inverse. detect() uses the same formula for single gammas,
    // so change both together.
    for (int k = 0; k < rays; ++k)
        sum += std::exp(-opticalDepth / (1.0 - 2.0 * geometry * (2 * k + 1) / (2.0 * rays)));
    return sum / rays;
}

struct Cue
{
    Contact contact;
    float x;
    float energy;
    int interval;                          // of a gamma's events above the note of its energy
};
constexpr Cue parentCue { Contact::decayParent, -2.0f, 4.016f, 60 };
constexpr Cue skippingCue { Contact::decayParent, -2.0f, 4.016f, 53 };         // straight to the product
constexpr Cue daughterCue { Contact::decayDaughter, -0.65f, 4.15f, 67 };
constexpr Cue gammaCue { Contact::decayGamma, 0.05f, 4.887f, 60 };
constexpr Cue countCue { Contact::decayCount, 2.05f, 0.7f * 6.7f + 0.8f, 63 };
constexpr Cue shieldCue { Contact::decayShield, 0.85f, 3.882f, 48 };
constexpr Cue busyCue { Contact::decayBusy, 2.05f, 0.42f * 6.7f + 0.8f, 55 };

void report(const Cue& cue, int note, Impacts& impacts)
{
    impacts.add({ .position = { cue.x, 0.0f }, .energy = cue.energy, .note = std::clamp(note + cue.interval, 0, 127),
                  .contact = cue.contact });
}
} // namespace

Model modelOf(const Bench& bench)
{
    const Chain& chain = chains[bench.chain];
    // Cs-137 has a proportion of about 1.6e-7, so with 8 s for the parents its daughters live
    // about a microsecond; stretched, they get 0.09 * 8 = 0.72 s. Mo-99 is at 0.091 already and
    // stays as it is.
    double proportion = chain.daughterHalfLife / chain.parentHalfLife;
    if (bench.stretches)
        proportion = std::max(proportion, shortestShare);

    Model model {};
    model.daughterHalfLife = proportion * bench.halfLife;
    model.parentRate = std::numbers::ln2 / bench.halfLife;
    model.daughterRate = std::numbers::ln2 / model.daughterHalfLife;
    // The share of the sphere that a disc covers, seen from a point on its axis. A distance of 3.4
    // and a radius of 4.5 give (1 - 3.4 / 5.64) / 2, about 0.199. It stays below one half while
    // the distance is above zero, which keeps the cosines elsewhere positive.
    model.geometry = (1.0 - bench.distance / std::hypot((double) bench.distance, (double) bench.aperture)) / 2.0;
    // The factor 0.1 turns the thickness from mm into cm, to match the attenuation.
    model.opticalDepth = bench.thickness * attenuationOf(bench.material, chain.gammaEnergy) * 0.1;
    model.transmission = meanTransmission(model.opticalDepth, model.geometry);
    model.detection = bench.efficiency * model.geometry * model.transmission;
    return model;
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    const Bench bench { p.value("decayHalfLife"), p.value("decayDistance"), p.value("decayAperture"),
                        p.value("decayEfficiency"), p.value("decayThickness"), p.whole("decayChain"),
                        p.choice<Material>("decayMaterial"), p.isOn("decayStretch") };
    const bool isOtherChain = bench.chain != settings.bench.chain;
    if (bench != settings.bench)
        model = modelOf(bench);
    settings = { bench, p.value("decayDeadTime"), p.choice<Counter>("decayCounter"), p.whole("decaySample"),
                 p.whole("decayAddition"), p.whole("decaySeed") };
    // Has to follow the new settings, because reset() takes the sample and the seed from them.
    // Otherwise a changed sample or seed does not touch the nuclei here.
    if (pass.restored && state.generation == 0)        // recorded before the room was ever open
        reset();
    return isOtherChain;
}

// The same seed gives the same decays.
void Room::reset()
{
    const auto seeded = [&](std::uint32_t factor, std::uint32_t mask, std::uint32_t instead)
    {
        // The product may wrap around, which is well defined for unsigned numbers. A start of zero
        // is replaced, as archive() accepts no zero state either.
        const std::uint32_t start = ((std::uint32_t) settings.seed * factor) ^ mask;
        return Random { start != 0 ? start : instead };
    };
    state = { .nuclei = { .parents = settings.sample },
              .expected = { .parents = (double) settings.sample },
              .decayChance = seeded(0x9e3779b9u, 0x428d91d7u, 7),
              .detectorChance = seeded(0xa7637941u, 0xad2d34f7u, 13),
              .generation = state.generation + 1 };
    // An exponentially distributed amount with a mean of 1. It must be drawn after decayChance has
    // its seed.
    state.work = -std::log(state.decayChance.share());
    clock = {};
}

void Room::press(const Key& key, Impacts& impacts)
{
    if (key.note == clearNote)
        clearProduct();
    else
        load((int) std::round((0.65f * key.velocity + 0.35f) * (float) settings.addition), key.root, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture || gesture.code == loadParents)
        load(settings.addition, gesture.root, impacts);
    else if (gesture.code == clearProducts)
        clearProduct();
}

void Room::load(int count, int root, Impacts& impacts)
{
    // Products count towards the capacity too, so a full sample takes no load and stays silent
    // until they are cleared or fewer are asked for than fit. The averages grow by what was really
    // added.
    const int added = std::min(count, capacity - state.nuclei.total());
    if (added <= 0)
        return;
    state.nuclei.parents += added;
    state.expected.parents += added;
    const float strength = std::min((float) added / 64.0f + 0.25f, 1.0f) * 6.7f + 0.8f;
    report({ Contact::decayLoad, -2.3f, strength, 55 }, root, impacts);
}

void Room::clearProduct()
{
    state.nuclei.products = 0;
    state.expected.products = 0.0;
}

double Room::activity() const
{
    return state.nuclei.parents * model.parentRate + state.nuclei.daughters * model.daughterRate;
}

// Each decay comes at its own moment, also several within one step.
void Room::step(int root, Impacts& impacts)
{
    expect();
    const double end = state.time + roomStep;
    while (end > state.time)
    {
        // The waiting amount is used up at the current rate: 0.5 at 2 decays per second lasts 0.25
        // s. If the rest of the step does not use it up, the remainder carries over, so the step
        // length does not shift the odds, even when a load changes the rate in between.
        const double rate = activity(), work = (end - state.time) * rate;
        if (rate <= 0.0 || state.work > work)
        {
            state.work = std::max(state.work - work, 0.0);
            break;
        }
        state.time += state.work / rate;
        state.work = -std::log(state.decayChance.share());
        // Picks the kind by its part of the rate: parents with 3 of 4 decays per second are chosen
        // in 75% of cases. With no parents left the left side is 0, so a daughter decays.
        if (state.nuclei.parents * model.parentRate > state.decayChance.share() * rate)
            decayParent(root, impacts);
        else
            decayDaughter(root, impacts);
    }
    state.time = end;
}

// Bateman's solution for a chain of two decays.
void Room::expect()
{
    // These are copies, so the lines below still work with the values from before the step.
    const auto [parents, daughters, products] = state.expected;
    const double parentsLeft = std::exp(-model.parentRate * roomStep);
    const double daughtersLeft = std::exp(-model.daughterRate * roomStep);
    const double difference = model.daughterRate - model.parentRate;
    // With nearly equal rates the quotient would approach 0 / 0, so its limit is used instead.
    const double fed = difference > 1.0e-9 ? (parentsLeft - daughtersLeft) / difference : roomStep * parentsLeft;
    state.expected.parents = parents * parentsLeft;
    state.expected.daughters = daughters * daughtersLeft + model.parentRate * chain().branch * parents * fed;
    // Products gain whatever the other two lost, including parents that skip the daughter stage,
    // so the total is kept. The maximum only absorbs rounding.
    state.expected.products += std::max(parents + daughters - state.expected.parents - state.expected.daughters, 0.0);
}

void Room::decayParent(int root, Impacts& impacts)
{
    const bool skips = chain().branch <= state.decayChance.share();
    --state.nuclei.parents;
    ++(skips ? state.nuclei.products : state.nuclei.daughters);
    report(skips ? skippingCue : parentCue, root, impacts);
}

void Room::decayDaughter(int root, Impacts& impacts)
{
    --state.nuclei.daughters;
    ++state.nuclei.products;
    report(daughterCue, root, impacts);
    if (state.decayChance.share() >= chain().gammaYield)
        return;
    ++state.gammas;
    // Four notes for each doubling of the energy: 140.511 keV gives 7 above the root, 661.657 keV
    // gives 16.
    const int note = root + (int) std::round(4.0 * std::log2(chain().gammaEnergy / 100.0) + 5.0);
    report(gammaCue, note, impacts);
    detect(note, impacts);
}

void Room::detect(int note, Impacts& impacts)
{
    const double direction = state.detectorChance.share();
    const double passes = state.detectorChance.share();
    const double interacts = state.detectorChance.share();     // all three always, or the next gammas would differ
    if (direction >= model.geometry)
        return;
    // A direction of 0.1 means a cosine of 0.8 and so 1.25 times the straight way through the
    // shield.
    if (passes >= std::exp(-model.opticalDepth / (1.0 - 2.0 * direction)))
    {
        ++state.shieldHits;
        return report(shieldCue, note, impacts);
    }
    if (interacts >= settings.bench.efficiency)
        return;
    const bool isReady = state.time >= state.deadUntil;
    // With 24 ms of dead time and gammas at 0, 20 and 30 ms, the non-extending counter counts the
    // first and the third. The extending one is blocked until 44 ms by the second and until 54 ms
    // by the third, and counts only the first. state.time is the moment of the decay itself, so
    // this also works within one step.
    if (isReady || settings.counter == Counter::extending)
        state.deadUntil = state.time + settings.deadTime * 0.001;
    ++(isReady ? state.counts : state.deadLosses);
    report(isReady ? countCue : busyCue, note, impacts);
}

Reading Room::measure() const
{
    const double rate = activity() * model.detection;
    return { .value = rate,
             .pitch = std::log1p(8.0 * rate) / 3.8,
             .level = std::sqrt(std::max(rate, 0.0)),
             .brightness = model.transmission,
             .pan = 0.0 };
}

void Room::archive(Archive& archive)
{
    archive(state.generation, state.decayChance.state, state.detectorChance.state);
    archive.require(state.generation >= 0 && state.decayChance.state != 0 && state.detectorChance.state != 0);
    archive.within(state.work, 0.0, 24.0);
    archive(state.time, state.deadUntil);
    // The longest dead time is 280 ms; a little is left for rounding.
    archive.require(state.time >= 0.0 && state.deadUntil >= 0.0 && state.deadUntil <= state.time + 0.281);
    archive(state.gammas);
    archive.require(state.gammas >= 0);
    // A gamma raises at most one of these three, so none can exceed the number of gammas.
    for (std::int64_t* const share : { &state.counts, &state.deadLosses, &state.shieldHits })
        archive.within(*share, 0, state.gammas);
    auto& [parents, daughters, products] = state.nuclei;
    for (std::int32_t* const kind : { &parents, &daughters, &products })
        archive.within(*kind, 0, capacity);
    archive.require(archive.ok && state.nuclei.total() <= capacity);
    auto& expected = state.expected;
    archive(expected.parents, expected.daughters, expected.products);
    archive.require(std::min({ expected.parents, expected.daughters, expected.products }) >= 0.0);
}
} // namespace kelmo::decay
