/*
 * Gives four mechanisms one room: it reads their settings, works out where their parts are, and
 * hands time, keys, drags and measuring to the Machine that settings.mechanism selects. The
 * machines share one State, so configure and reset also prepare it when the coupled pendulums are
 * chosen. The geometry functions take settings and state as arguments and change neither.
 */
#include "rooms/Mechanics.h"

#include "rooms/Machines.h"

namespace kelmo::mechanics
{
namespace
{
constexpr float beam = -1.85f;             // y at which the pendulums hang
constexpr Vec harpPivot { 0.0f, -1.2f };
constexpr float keyboard = 8.8f;           // width of all keys

const Machine& machineOf(const Settings& s)
{
    // Indexed by the value of Mechanism without a check, as is parts below. The order of both
    // tables must match that enum, and a new mechanism needs an entry in each.
    static constexpr const Machine* machines[] = { &pendulumKeys, &trammel, &harp, &coupledPendulums };
    return *machines[(std::size_t) s.mechanism];
}

constexpr RoomPart parts[] = {
    { names[0], 0, { "pendulum", "keyArc" }, { Contact::mechanicKey, Contact::mechanicKey } },
    { names[1], 1, { "trammel" }, { Contact::mechanicAxis, Contact::mechanicSensor },
      { Contact::trammelArm, Contact::trammelArm } },
    { names[2], 2, { "pendulum", "harp" }, { Contact::harpString, Contact::harpString } },
    { otherNames[1], 3, { "pendulum", "keyArc" }, { Contact::coupledLeft, Contact::coupledRight } },
};

template <typename Read> Mechanism chosenMechanism(const Read& read)
{
    // The coupled mode overrides the style: mode 1 gives mechanism 3, the coupled pendulums,
    // whatever mechanicStyle says. Mode 0 leaves the choice to the style.
    const int other = (int) read("coupledMode");
    return (Mechanism) (other >= 1 ? other + 2 : (int) read("mechanicStyle"));
}

// One stands aside, or nothing would ever move.
void displaceLeft(State& state)
{
    // A negative angle lies to the left, as down takes x from the sine. Nothing may stay held, or
    // a drag could go on acting on a pendulum that was just placed.
    state.pendulums[0] = { -0.43f };
    state.pendulums[1] = { 0.0f };
    state.heldPendulum = -1;
}
} // namespace

RoomPart partOf(Mechanism mechanism) { return parts[(std::size_t) mechanism]; }
RoomPart chosenPart(const ReadParameter& read) { return partOf(chosenMechanism(read)); }

// ---- Where things are

int pianoNote(float x)
{
    // Positions beyond either end give the outermost key. pianoPosition returns the middle of a
    // key, half a key from its edges, so the two functions undo each other for notes on the
    // keyboard.
    const float key = std::floor((x + keyboard / 2.0f) * keyCount / keyboard);
    return lowestKey + (int) std::clamp(key, 0.0f, keyCount - 1.0f);
}
float pianoPosition(int note) { return ((float) (note - lowestKey) + 0.5f) * (keyboard / keyCount) - keyboard / 2.0f; }

float secondLength(float chosen, float first, float spread)
{
    // A chosen length of 0 means that it follows from the first: with a first length of 1 and a
    // spread of 0.2 it is 1.2.
    return chosen > 0.0f ? std::max(chosen, shortestLink) : (spread + 1.0f) * first;
}

float pendulumLength(const Settings& s, int pendulum) { return ((float) pendulum * s.spread + 1.0f) * s.length; }

Vec pivot(const Settings& s, int pendulum)
{
    if (s.mechanism == Mechanism::coupled)
        return { pendulum == 0 ? -1.88f : 1.88f, beam };
    return { 2.1f * (float) pendulum - 3.15f, beam };
}

Vec pendulumAt(const Settings& s, int pendulum, float angle)
{
    // The coupled pair ignores the spread, since both of its pendulums have the same length, as in
    // energies and coupledRates.
    const float arm = s.mechanism == Mechanism::coupled ? 1.8f * s.length : 1.55f * pendulumLength(s, pendulum);
    return pivot(s, pendulum) + down(angle) * arm;
}

Vec joint(const Settings& s, const State& state, int links)
{
    // Each link's angle is measured from the vertical and not from the link before it, so the
    // links simply add up. With no links the result is the pivot.
    Vec end = harpPivot;
    for (std::size_t link = 0; link < (std::size_t) links; ++link)
        end = end + down(state.links[link].angle) * (1.45f * s.linkLengths[link]);
    return end;
}

Vec trackPoint(const Settings& s, double turns, int track)
{
    const auto angle = (float) (fullTurn * turns);
    const float circle = s.axes.y * s.trackRadius * (track == 1 ? 1.0f : 0.57f);
    const Vec reach = track == 0 ? s.axes : Vec { circle, circle };
    return { reach.x * std::cos(angle), reach.y * std::sin(angle) };
}

Vec armEnd(const Settings& s, const State& state)
{
    const auto angle = (float) (fullTurn * state.phase);
    // An arm that is not a pendulum points along the phase angle itself, so its end runs on an
    // ellipse whose half axes are each longer by the arm.
    const Vec way = s.arm == Arm::pendulum ? down(state.arm.angle) : Vec { std::cos(angle), std::sin(angle) };
    return trackPoint(s, state.phase, 0) + way * s.armLength;
}

int detectorNote(const Settings& s, int track, int place, int root)
{
    const int own = s.detectorNotes[(std::size_t) track][(std::size_t) place];
    // A negative setting means no note of its own. Track 1, place 2 then sounds root + 63.
    return own >= 0 ? own : root + 57 + 4 * track + place;
}

CoupledRates coupledRates(const Settings& s)
{
    const double alone = s.gravity / s.length;
    // The rates of small swings, first side by side, where the coupling is not stretched, then
    // against each other. Gravity over length of 9 with a coupling of 3.5 gives 3 and 4.
    return { std::sqrt(alone), std::sqrt(alone + 2.0 * s.coupling) };
}

Energies energies(const Settings& s, const State& state)
{
    const auto of = [&](std::size_t i)
    {
        const auto& [angle, rate] = state.pendulums[i];
        return 0.5f * s.length * s.length * rate * rate + s.gravity * s.length * (1.0f - std::cos(angle));
    };
    // Energies are for a mass of 1. The stretch is the horizontal distance between the bobs beyond
    // that at rest, so equal angles store nothing in the coupling.
    const float stretch = s.length * (std::sin(state.pendulums[1].angle) - std::sin(state.pendulums[0].angle));
    return { of(0), of(1), 0.5f * s.coupling * stretch * stretch };
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    // Has to be read before the mechanism is overwritten. Entering the room counts as a fresh
    // choice, so the coupled pair is displaced then too, while further calls leave its swing
    // alone.
    const bool wasCoupled = settings.mechanism == Mechanism::coupled && !pass.entered;
    Settings& s = settings;
    s.mechanism = chosenMechanism([&p](CachedParameter parameter) { return p.value(parameter); });
    s.gravity = p.value("gravity");
    s.length = p.value("pendulumLength");
    s.spread = p.value("pendulumSpread");

    s.pendulums = p.whole("pendulumCount");
    s.keys = { p.value("keyArca"), p.value("keyArcb"), p.value("keyArcc"), p.value("keyArcd") };
    s.coupling = p.value("pendulumCoupling");
    s.damping = p.value("pendulumDamping");

    s.links = p.whole("harpLinks");
    s.linkLengths = { s.length, secondLength(p.value("harpSecondLength"), s.length, s.spread), p.value("harpThirdLength") };
    s.strings = { p.value("harpStringA"), p.value("harpStringB"), p.value("harpStringC"), p.value("harpStringD") };
    for (float& string : s.strings)
        string *= stringReach;

    s.axes = { p.value("trammelWidth"), p.value("trammelWidth") * p.value("trammelRatio") };
    s.rate = p.value("trammelRate");
    s.detector = p.value("trammelSensor");
    s.tracks = p.whole("trammelTracks");
    s.trackRadius = p.value("trammelTrackRadius");
    s.detectors = { p.whole("trammelSensorsA"), p.whole("trammelSensorsB"), p.whole("trammelSensorsC") };
    // Walks through consecutive parameters, track by track and place by place, so their rows must
    // stand in that order without gaps.
    std::size_t place = cached::trammelNotes;
    for (auto& track : s.detectorNotes)
        for (std::int32_t& note : track)
            note = p.whole(place++);
    s.arm = p.choice<Arm>("trammelArmMode");
    s.armLength = p.value("trammelArmLength");
    s.armDamping = p.value("trammelArmDamping");

    // A restored state must keep its pendulums and clock, so everything below is skipped.
    if (pass.restored)
        return false;
    if (pass.entered)
    {
        letGo();                           // in case the mouse was let go in another room: only that room was told
        clock = {};
    }
    if (s.mechanism == Mechanism::coupled && !wasCoupled)
        displaceLeft(state);
    return false;
}

void Room::reset()
{
    state = {};
    clock = {};
    if (settings.mechanism == Mechanism::coupled)
        displaceLeft(state);
}

void Room::letGo()
{
    // Clears the holds of all the mechanisms, not just the current one, so a change of mechanism
    // during a drag leaves nothing held after the release.
    state.heldPendulum = state.heldLink = -1;
    state.penHeld = state.armHeld = false;
}

void Room::press(const Key& key, Impacts& impacts) { machineOf(settings).press(state, settings, key, impacts); }

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == releaseGesture)
        letGo();
    else
        machineOf(settings).hold(state, settings, gesture, impacts);
}

void Room::step(int root, Impacts& impacts) { machineOf(settings).advance(state, settings, root, impacts); }

Reading Room::measure() const { return machineOf(settings).measure(state, settings); }
} // namespace kelmo::mechanics
