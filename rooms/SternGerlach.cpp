/*
 * Turns the angles and switches of a bench into chances, and lets single atoms fly by them. The
 * model is worked out anew only when the bench changes; firing then draws the whole fate of each
 * atom at once from it, and later steps merely move the atoms, count them and report their sounds.
 * A change of the bench therefore leaves atoms that are already on their way as they were.
 */
#include "rooms/SternGerlach.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace kelmo::spin
{
namespace
{
// The last of 16 atoms starts at -0.13 * 15 = -1.95, just inside the -1.96 that archive accepts; a
// wider spacing or a larger burst needs a lower bound there.
constexpr float spacing = 0.13f;           // of the way, between the atoms of a burst

double radians(double degrees) { return degrees * std::numbers::pi / 180.0; }
double dot(const Spin& a, const Spin& b) { return a[0] * b[0] + a[1] * b[1] + a[2] * b[2]; }
Spin cross(const Spin& a, const Spin& b)
{
    return { a[1] * b[2] - a[2] * b[1], a[2] * b[0] - a[0] * b[2], a[0] * b[1] - a[1] * b[0] };
}
Spin along(Axis axis, double length = 1.0)
{
    const double polar = radians(axis.polar), azimuth = radians(axis.azimuth);
    return { length * std::sin(polar) * std::cos(azimuth), length * std::sin(polar) * std::sin(azimuth),
             length * std::cos(polar) };
}
// Takes the cosine of the angle between spin and analyzer: 60 degrees apart gives 0.5 and so a
// chance of 0.75.
double chanceOfUp(double alignment) { return (alignment + 1.0) / 2.0; }

void report(Contact contact, Vec position, float energy, int note, Impacts& impacts)
{
    impacts.add({ .position = position, .energy = energy, .note = std::clamp(note, 0, 127), .contact = contact });
}
} // namespace

Model modelOf(const Bench& bench)
{
    const Spin source = along(bench.source, bench.purity), first = along(bench.first), last = along(bench.last);
    // Rounding can push the product of two unit vectors slightly past 1, which would give a chance
    // outside 0 to 1.
    const double alignment = std::clamp(dot(source, first), -1.0, 1.0);

    Model model {};
    model.alignment = dot(first, last);
    model.upper = chanceOfUp(alignment);
    // A closed arm tells the way as surely as a look does: whatever passes took the other one.
    model.isResolved = !bench.recombines || bench.tagged || !bench.upperOpen || !bench.lowerOpen;
    const double upper = bench.upperOpen ? model.upper : 0.0, lower = bench.lowerOpen ? 1.0 - model.upper : 0.0;
    model.passes = upper + lower;
    // Nothing gets through, so the division below must not happen; output and the chances at B
    // stay 0.
    if (model.passes <= 1.0e-12)
        return model;

    // The part of the source across A, turned a quarter round A's axis. With the part itself it
    // lets the phase rotate the spin about that axis.
    const Spin turned = cross(first, source);
    const double phase = radians(bench.phase);
    for (std::size_t i = 0; i < 3; ++i)
    {
        // With source and B along x and A along z, this term is 0. Unresolved arms that overlap
        // fully then give "up" at B with chance 1 at phase 0 and 0 at 180 degrees; resolved arms
        // give 0.5.
        model.output[i] = (upper - lower) / model.passes * first[i];
        if (!model.isResolved)
            model.output[i] += bench.overlap * (std::cos(phase) * (source[i] - alignment * first[i])
                                                + std::sin(phase) * turned[i]);
    }
    // Scaled by the share that passes, so that both chances at B count all atoms and add up to
    // passes.
    model.lastUp = std::clamp(chanceOfUp(dot(model.output, last)), 0.0, 1.0) * model.passes;
    model.lastDown = model.passes - model.lastUp;
    return model;
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    const Bench bench { { p.value("spinLabSourcePolar"), p.value("spinLabSourceAzimuth") },
                        { p.value("spinLabFirstPolar"), p.value("spinLabFirstAzimuth") },
                        { p.value("spinLabLastPolar"), p.value("spinLabLastAzimuth") },
                        p.value("spinLabPurity"), p.value("spinLabPhase"), p.value("spinLabOverlap"),
                        p.whole("spinLabLayout") == 1, p.isOn("spinLabOpenUp"), p.isOn("spinLabOpenDown"),
                        p.isOn("spinLabTag") };
    // Must compare before the settings are overwritten below.
    if (bench != settings.bench)
        model = modelOf(bench);
    settings = { bench, p.value("spinLabRate"), p.whole("spinLabBurst"), p.isOn("spinLabAuto") };
    return false;
}

void Room::reset()
{
    state = {};
    clock = {};
}

void Room::press(const Key& key, Impacts& impacts)
{
    fire(1, key.root + std::clamp(key.note - 60, -24, 24), key.velocity, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture || gesture.code == sendAtoms)
        fire(settings.burst, gesture.root, 0.76f, impacts);
    else if (gesture.code == clearCounts)
        state = {};
}

// `note` counts from the note of each event.
void Room::fire(int count, int note, float speed, Impacts& impacts)
{
    // Atoms that find no room in the list are dropped and not counted as fired.
    const int fired = std::min(count, (int) state.atoms.size() - state.count);
    for (int i = 0; i < fired; ++i)
    {
        Atom& atom = state.atoms[(std::size_t) state.count++] = draw(note, speed);
        atom.progress = -spacing * (float) i;
    }
    state.fired += fired;
    if (fired > 0)
        report(Contact::spinSource, { -3.5f, 0.0f }, 1.8f * speed + 2.8f, note + 53, impacts);
}

Atom Room::draw(int note, float speed)
{
    const auto& bench = settings.bench;
    const bool isUp = model.upper > state.chance.share();
    // Drawn even for an atom that a shutter stops, so each atom uses up two random numbers.
    const double last = state.chance.share();
    const int arm = isUp ? 1 : -1;
    const bool isStopped = !(isUp ? bench.upperOpen : bench.lowerOpen);
    // Behind a resolved arm the spin points along A or against it, so only the angle between A and
    // B matters. Unresolved, both arms are open and passes is 1, so the model's chance holds for
    // the single atom.
    const double lastUp = model.isResolved ? chanceOfUp(arm * model.alignment) : model.lastUp;
    return { .progress = 0.0f,
             .duration = 1.08f - 0.42f * speed,
             .upper = (float) model.upper,
             .arm = model.isResolved ? arm : 0,
             .outcome = isStopped ? 0 : last < lastUp ? 1 : -1,
             .note = note,
             .recombines = bench.recombines,
             .clicksAtA = bench.tagged || !bench.recombines };
}

void Room::step(int root, Impacts& impacts)
{
    if (settings.automatic)
    {
        state.sourceClock += settings.rate * (float) roomStep;
        if (state.sourceClock >= 1.0)
        {
            // Keeps the remainder, so that the rate does not drift.
            state.sourceClock -= 1.0;
            fire(1, root, 0.72f, impacts);
        }
    }
    // Survivors move to the front in their order. The write place never overtakes the read place,
    // so no atom is overwritten before its turn.
    const auto count = (std::size_t) std::exchange(state.count, 0);
    for (std::size_t i = 0; i < count; ++i)
        if (Atom atom = state.atoms[i]; move(atom, impacts))
            state.atoms[(std::size_t) state.count++] = atom;
}

// What happens in the upper arm sounds from above.
bool Room::move(Atom& atom, Impacts& impacts)
{
    const float before = atom.progress;
    atom.progress += (float) roomStep / atom.duration;
    const float armSide = atom.arm > 0 ? -1.0f : 1.0f;
    // Compares both sides of the step, so an atom clicks once as it crosses. One that clicks has a
    // resolved arm, never 0.
    if (atom.clicksAtA && before < splits && atom.progress >= splits)
    {
        const bool isUp = atom.arm > 0;
        ++(isUp ? state.firstUp : state.firstDown);
        report(isUp ? Contact::spinAUp : Contact::spinADown, { -1.0f, armSide }, 3.4f, atom.note + (isUp ? 67 : 60),
               impacts);
    }
    if (atom.outcome == 0 && atom.progress >= meetsShutter)
    {
        ++state.blocked;
        report(Contact::spinBlocked, { 0.6f, armSide }, 2.9f, atom.note + 48, impacts);
        return false;
    }
    if (atom.progress < 1.0f)
        return true;
    // A stopped atom has left at the shutter, so the outcome here is 1 or -1.
    const bool isUp = atom.outcome > 0;
    ++(isUp ? state.lastUp : state.lastDown);
    report(isUp ? Contact::spinBUp : Contact::spinBDown, { 2.2f, isUp ? -1.0f : 1.0f }, 4.6f,
           atom.note + (isUp ? 77 : 70), impacts);
    return false;
}

Reading Room::measure() const
{
    // Read from the model, not from the counts. Closing an arm lowers it: the default bench gives
    // 50, and 25 with one arm shut.
    return { .value = 100.0 * model.lastUp,
             .pitch = 0.76 * model.lastUp + 0.12,
             .level = model.passes,
             .brightness = model.isResolved ? 0.12 : 0.65,
             .pan = 1.4 * (model.lastUp - 0.5) };
}

void Room::archive(Archive& archive)
{
    // Comes first because it bounds the loop over the atoms below.
    archive.within(state.count, 0, (std::int32_t) state.atoms.size());
    archive(state.sourceClock, state.chance.state, state.fired);
    archive.require(state.sourceClock >= 0.0 && state.sourceClock < 1.0 && state.chance.state != 0 && state.fired >= 0);
    // Needs fired already in place: no count can exceed the atoms that were sent.
    for (std::int64_t* const count : { &state.firstUp, &state.firstDown, &state.blocked, &state.lastUp, &state.lastDown })
        archive.within(*count, 0, state.fired);
    for (Atom& atom : archive.first(state.count, state.atoms))
    {
        archive.within(atom.progress, -1.96f, 1.0f);
        archive.require(atom.progress < 1.0f);
        archive.within(atom.duration, 0.65f, 1.09f);
        archive.within(atom.upper, 0.0f, 1.0f);
        archive.within(atom.arm, -1, 1);
        archive.within(atom.outcome, -1, 1);
        archive.within(atom.note, -24, 35);
        archive(atom.recombines, atom.clicksAtA);
    }
}
} // namespace kelmo::spin
