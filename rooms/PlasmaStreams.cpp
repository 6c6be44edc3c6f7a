/*
 * Simulates 4096 electrons on a line that closes into a ring, coupled through a field on 128
 * cells. Each step pulls the electrons, moves them, finds the field from their new places and
 * pulls again; then the probes and the gate compare the new field with what they last knew and
 * sound on a change. The pulls must fit the present places and field whenever a step begins, so
 * reset and archive work them out as well. A kick changes only velocities and may leave them
 * alone.
 */
#include "rooms/PlasmaStreams.h"

#include "common/Turn.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace kelmo::plasma
{
namespace
{
constexpr double mostStepsPerSecond = 720.0;
constexpr float electronsPerCell = (float) electronCount / cellCount;

// Made when the plug-in is loaded, so that the audio thread finds them ready.
struct Tables
{
    // The upper half of the normal distribution in equal shares: the electrons spread as evenly as so many can.
    std::array<float, electronCount / 2> quantiles;
    std::array<double, cellCount> sine;                    // the longest wave
    std::array<double, cellCount> cosine;

    Tables()
    {
        // Takes the middle of each share. Only the upper half is kept, as startVelocity supplies
        // the sign.
        for (std::size_t i = 0; i < quantiles.size(); ++i)
            quantiles[i] = quantileOf(0.5 + ((double) i + 0.5) / electronCount);
        for (std::size_t i = 0; i < sine.size(); ++i)
        {
            sine[i] = std::sin(fullTurn * (double) i / cellCount);
            cosine[i] = std::cos(fullTurn * (double) i / cellCount);
        }
    }
    static float quantileOf(double probability)
    {
        // Halves the bracket 25 times, from 5 down to about 0.00000015. The farthest quantile
        // asked for lies below 4, well inside it.
        double low = 0.0, high = 5.0;
        for (int halving = 0; halving < 25; ++halving)
        {
            const double middle = (low + high) / 2.0;
            (probability > (std::erf(middle / std::numbers::sqrt2) + 1.0) / 2.0 ? low : high) = middle;
        }
        return (float) ((low + high) / 2.0);
    }
};
const Tables tables;

// Of an angle in turns, 0 or more: from the nearest one in the tables, and as exact as single precision can tell. A key
// pushes thousands of electrons, and with std::sin a chord could drop out.
double sineOf(double turns)
{
    const double cells = turns * cellCount;
    // Adding a half and cutting off rounds to the nearest only from 0 up, hence the condition on
    // the angle. It can give 128 at the end of a turn, which the remainder below brings back to
    // cell 0.
    const int nearest = (int) (cells + 0.5);
    const double rest = (cells - nearest) * (fullTurn / cellCount), squared = rest * rest;    // radians, at most 0.025
    const double sine = rest * (1.0 - squared * (1.0 / 6.0 - squared * (1.0 / 120.0)));
    const double cosine = 1.0 - squared * (1.0 / 2.0 - squared * (1.0 / 24.0));
    const auto cell = (std::size_t) nearest % cellCount;
    // The sine of a sum: the table holds the cell's angle, the short series the rest. A quarter
    // turn is cell 32 with no rest, so it gives exactly the table's value there.
    return tables.sine[cell] * cosine + tables.cosine[cell] * sine;
}

int mirrored(int sevenBits)
{
    // Reverses the order of the bits, so that 1 becomes 64, 2 becomes 32 and 3 becomes 96.
    int result = 0;
    for (int bit = 0; bit < 7; ++bit)
        result |= (sevenBits >> bit & 1) << (6 - bit);
    return result;
}

// Neighbours differ as much as possible, and each velocity has its opposite next to it: the plasma starts quietly.
float startVelocity(const Start& start, int group, int member)
{
    const float side = member % 2 == 0 ? 1.0f : -1.0f;
    const int pair = member / 2, order = mirrored(group);
    // With 128 groups and 16 pairs in each, order + 128 * pair meets each of the 2048 quantiles
    // once, and the two sides make 4096 electrons.
    if (start.regime == Regime::thermal)
        return side * start.spread * tables.quantiles[(std::size_t) (order + 128 * pair)];
    // Members 0 to 15 go one way, 16 to 31 the other. Each stream has 8 pairs in a group, so it
    // takes every second quantile, and pair % 8 gives both streams the same ones.
    const float drift = member < groupLength / 2 ? start.drift : -start.drift;
    return side * start.spread * tables.quantiles[(std::size_t) (2 * order + 1 + 256 * (pair % 8))] + drift;
}

Vec placeOnMap(float place) { return { (place - 0.5f) * 7.6f, 0.0f }; }

Impact cue(Contact contact, Vec position, float strength, int note)
{
    return { .position = position, .energy = strength, .speed = 2.0f * strength + 1.0f, .impulse = strength,
             .note = std::clamp(note, 24, 108), .contact = contact };
}
} // namespace

float fieldAt(const Grid& field, float place)
{
    const float cells = fraction(place) * cellCount;
    const auto cell = (std::size_t) cells;
    // The ring closes here: past cell 127 the line runs on to cell 0.
    const float here = field[cell % cellCount], next = field[(cell + 1) % cellCount];
    return here + (cells - (float) cell) * (next - here);
}

double coldGrowth(double waveNumber, double drift)
{
    // Above 0 only while waveNumber * drift is below 1; from there on the outer root's content is
    // 0 or less and the maximum cuts it off. For 0.5 and 1.35 the product is 0.675 and the growth
    // about 0.35.
    const double squared = waveNumber * waveNumber * drift * drift;
    return std::sqrt(std::max(0.0, 0.5 * std::sqrt(1.0 + 8.0 * squared) - (0.5 + squared)));
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    const Settings before = settings;
    const auto regime = p.choice<Regime>("plasmaRegime");
    const bool streams = regime == Regime::streams;
    settings = { { regime, p.value("plasmaWaveNumber"), p.value("plasmaSeed"),
                   streams ? p.value("plasmaBeamSpread") : p.value("plasmaThermalSpeed"),
                   streams ? p.value("plasmaDrift") : 0.0f },
                 p.value("plasmaClock"), p.value("plasmaThreshold"), p.value("plasmaImpulse"),
                 p.value("plasmaVelocityRange"), { p.value("plasmaProbeA"), p.value("plasmaProbeB") } };

    // To load 4096 electrons takes longer than a sample: while a host moves their start, they follow it picture by picture.
    if (!pass.pictureDue && !pass.entered && !pass.restored)
        settings.start = before.start;
    // Nothing has been loaded yet, so the first start happens here, whatever the pass.
    if (state.generation == 0)
        reset();
    // A restored state keeps its signs and gate, which would otherwise be set anew just because
    // the settings differ from the old ones.
    if (pass.restored)
        return false;
    // Forgets the sign at a probe that moved: the field differs there without having changed, and
    // must not sound.
    for (std::size_t probe = 0; probe < state.signs.size(); ++probe)
        if (settings.probes[probe] != before.probes[probe])
            state.signs[probe] = 0;
    if (settings.threshold != before.threshold)
        state.above = state.amplitude >= settings.threshold;
    // A start held back above compares as equal here. It stays different from the parameters, so a
    // later pass picks it up.
    return settings.start != before.start;
}

void Room::reset()
{
    const Start& start = settings.start;
    for (int i = 0; i < electronCount; ++i)
    {
        const double even = (i + 0.5) / electronCount;
        // Shifts evenly spaced electrons towards place 0, where the density becomes about 1 +
        // seed. The shift is too small to let them overtake each other.
        const double place = even - start.seed * std::sin(fullTurn * even) / fullTurn;
        state.electrons[(std::size_t) i] = { fraction((float) place),
                                             startVelocity(start, i / groupLength, i % groupLength) };
    }
    // One longest wave fills the ring: a wave number of 0.5 gives a length of 12.57.
    state.length = (float) (fullTurn / start.waveNumber);
    state.clock = {};
    state.steps = 0;
    ++state.generation;
    state.signs = {};
    // The order matters: the field needs places and length, the pulls need the field, and the
    // measurements need field and velocities.
    findField();
    findPulls();
    takeMeasurements();
    state.energyBefore = state.kinetic + state.electric;
    // Set without a cue, so that a start already above the threshold does not sound as growth.
    state.above = state.amplitude >= settings.threshold;
}

void Room::press(const Key& key, Impacts& impacts)
{
    // The note within its octave picks the place at rest: 60 gives 0, 66 gives 0.5.
    kick((float) (key.note % 12) / 12.0f, key.velocity * settings.impulse, key.note, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture || gesture.code == sendImpulse)
        kick(std::clamp(gesture.point.x, 0.0f, 1.0f), settings.impulse, gesture.root + 60, impacts);
}

void Room::kick(float place, float strength, int note, Impacts& impacts)
{
    // Electrons just after the place are pushed on and those just before it back, most strongly a
    // quarter of the ring away. The added turn keeps the angle from falling below 0, as sineOf
    // demands.
    for (Electron& electron : state.electrons)
        electron.velocity = (float) (electron.velocity + strength * sineOf(electron.place - place + 1.0));
    takeMeasurements();
    // The kick brings in energy, so the comparison starts from the new sum.
    state.energyBefore = state.kinetic + state.electric;
    impacts.add(cue(Contact::plasmaKick, placeOnMap(place), std::clamp(strength + 0.35f, 0.16f, 1.0f), note));
}

void Room::advance(const Tick& tick, Impacts& impacts)
{
    // A pace of 12 makes 150 steps a second at a time scale of 1. Past the limit the plasma runs
    // slower than asked, as the step itself keeps its length.
    const double stepsPerSecond = std::min(settings.pace * tick.timeScale / stepLength, mostStepsPerSecond);
    if (!state.clock.isDue(stepsPerSecond * tick.seconds))
        return;
    step();
    for (std::size_t probe = 0; probe < settings.probes.size(); ++probe)
        reportProbe(probe, tick.root, impacts);
    reportGate(tick.root, impacts);
}

// Half of the pull before the move and half after it: so the energy stays what it was.
void Room::step()
{
    // Places are parts of the ring, velocities are not: dividing by the length turns one into the
    // other.
    const float reach = (float) stepLength / state.length;
    pull();
    for (Electron& electron : state.electrons)
        electron.place = fraction(electron.place + reach * electron.velocity);
    findField();
    findPulls();
    pull();
    takeMeasurements();
    ++state.steps;
}

void Room::pull()
{
    // Minus, because electrons are driven against the field.
    for (std::size_t i = 0; i < pulls.size(); ++i)
        state.electrons[i].velocity -= (float) (stepLength / 2.0) * pulls[i];
}

void Room::findPulls()
{
    for (std::size_t i = 0; i < pulls.size(); ++i)
        pulls[i] = fieldAt(state.field, state.electrons[i].place);
}

// An electron counts in the two cells that it lies between. The field rises where there are too few.
void Room::findField()
{
    state.density.fill(0.0f);
    for (const Electron& electron : state.electrons)
    {
        // Place 0.01 is 1.28 cells along, so cell 1 gets 0.72 of the electron and cell 2 gets
        // 0.28.
        const float cells = electron.place * cellCount;
        const auto cell = (std::size_t) cells;
        const float share = cells - (float) cell;
        state.density[cell % cellCount] += (1.0f - share) / electronsPerCell;
        state.density[(cell + 1) % cellCount] += share / electronsPerCell;
    }
    // The mean stands for the resting positive charge. Taking it from the sum, not as 1, lets the
    // rises cancel around the ring despite rounding, so cell 127 joins cell 0 without a jump.
    double mean = 0.0;
    for (const float density : state.density)
        mean += density;
    mean /= cellCount;

    const double cellLength = state.length / cellCount;
    double below = 0.0, sum = 0.0;
    for (std::size_t i = 0; i < state.field.size(); ++i)
    {
        const double rise = (mean - state.density[i]) * cellLength;
        // Half of the cell's own rise puts the value at the cell's point, where fieldAt expects
        // it.
        state.field[i] = (float) (below + 0.5 * rise);
        sum += state.field[i];
        below += rise;
    }
    // The sum of rises leaves a constant open; it is chosen so that the field is 0 on average.
    for (float& field : state.field)
        field = (float) (field - sum / cellCount);
}

void Room::takeMeasurements()
{
    double sine = 0.0, cosine = 0.0, electric = 0.0, kinetic = 0.0;
    for (std::size_t i = 0; i < state.field.size(); ++i)
    {
        const double field = state.field[i];
        sine += field * tables.sine[i];
        cosine += field * tables.cosine[i];
        electric += field * field;
    }
    for (const Electron& electron : state.electrons)
        kinetic += (double) electron.velocity * electron.velocity;
    // Sine and cosine parts together give the height of the longest wave wherever its crest lies;
    // shorter waves cancel out of both sums.
    state.amplitude = (float) (2.0 / cellCount * std::hypot(sine, cosine));
    state.electric = (float) (0.5 * electric / cellCount);
    state.kinetic = (float) (0.5 * kinetic / electronCount);
}

// A field that has hardly a sign changes none.
void Room::reportProbe(std::size_t probe, int root, Impacts& impacts)
{
    const float field = fieldAt(state.field, settings.probes[probe]);
    if (std::abs(field) <= 0.0025f)
        return;
    // The old sign outlasts weak fields: 0.01, 0.001, -0.01 sounds once, at the last. A first sign
    // after 0 is only remembered.
    const int sign = field > 0.0f ? 1 : -1, before = std::exchange(state.signs[probe], sign);
    if (before == 0 || before == sign)
        return;
    const int note = (probe == 0 ? 55 : 60) + (sign > 0 ? 12 : 0);
    impacts.add(cue(probe == 0 ? Contact::plasmaProbeA : Contact::plasmaProbeB, placeOnMap(settings.probes[probe]),
                    std::clamp(0.22f + state.amplitude, 0.16f, 1.0f), root + note));
}

void Room::reportGate(int root, Impacts& impacts)
{
    // The margin keeps an amplitude that trembles around the threshold from sounding again and
    // again: at 0.12 growth needs 0.1308 and decay 0.1092.
    const float margin = 0.09f * settings.threshold;
    if (state.above && state.amplitude <= settings.threshold - margin)
        impacts.add(cue(Contact::plasmaDecay, {}, 0.48f, root + 48));
    else if (!state.above && state.amplitude >= settings.threshold + margin)
        impacts.add(cue(Contact::plasmaGrowth, {}, 0.6f, root + 72));
    else
        return;
    state.above = !state.above;
}

Reading Room::measure() const
{
    const double a = fieldAt(state.field, settings.probes[0]), b = fieldAt(state.field, settings.probes[1]);
    // The hyperbolic tangents hold pitch between 0 and 1, with 0.5 for no field, and pan between
    // -1 and 1, however strong the field gets.
    return { .value = a,
             .pitch = 0.5 * std::tanh(a / 0.18) + 0.5,
             .level = 2.0 * state.amplitude + 0.35,
             .brightness = 3.0 * std::abs(b),
             .pan = std::tanh(3.0 * (a - b)) };
}

void Room::archive(Archive& archive)
{
    archive(state.generation);
    // Nothing more is stored of a room that never started; configure then loads its electrons.
    if (state.generation == 0)
        return;
    archive.fraction(state.clock.phase);
    archive(state.steps, state.length);
    // Wave numbers from 0.16 to 1.4 give lengths from 39.3 down to 4.5.
    archive.require(state.length > 4.0f && state.length < 40.0f);
    for (float* const measured : { &state.amplitude, &state.kinetic, &state.electric, &state.energyBefore })
    {
        archive(*measured);
        archive.require(*measured >= 0.0f);
    }
    archive.require(state.energyBefore > 0.0f);
    archive(state.above);
    for (std::int32_t& sign : state.signs)
        archive.within(sign, -1, 1);
    archive(state.density, state.field);
    for (Electron& electron : state.electrons)
    {
        archive.within(electron.place, 0.0f, 1.0f);
        // The range above lets 1 through, but that is place 0 again and must be stored as such.
        archive.require(electron.place < 1.0f);
        archive(electron.velocity);
    }
    // The pulls are not stored, yet the next step begins with them, so they are found again from
    // the field and places.
    if (archive.ok)
        findPulls();
}
} // namespace kelmo::plasma
