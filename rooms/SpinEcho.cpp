/*
 * Simulates spins that drift apart after a pulse and come together again as an echo, and turns
 * their sum into a tone. Each Ensemble holds many packets with slightly different detunings; turn
 * applies a pulse, evolve lets time pass, and both renew the weighted sum in net. That sum drives
 * the gate, the echo reading and the receiver. The main ensemble obeys the commands, while played
 * keys run ensembles of their own. Room::advance moves the spins in fixed steps of their own time,
 * and Room::sound reads them once a tick.
 */
#include "rooms/SpinEcho.h"

#include "common/Turn.h"

#include <cmath>
#include <numeric>
#include <utility>

namespace kelmo::echo
{
namespace
{
constexpr double stepSeconds = 0.0005;     // of the spins' time
constexpr double loudest = 0.56;           // of all receivers together

// From four deviations below the mean detuning to four above it.
double deviationOf(std::size_t packet) { return (double) packet / 8.0 - 4.0; }

const std::array<double, packets> weights = []
{
    std::array<double, packets> bell;
    for (std::size_t i = 0; i < packets; ++i)
        bell[i] = std::exp(-0.5 * deviationOf(i) * deviationOf(i));
    // With weights that add up to 1, the net of equal spins is that same spin, whatever the number
    // of packets.
    const double sum = std::accumulate(bell.begin(), bell.end(), 0.0);
    for (double& weight : bell)
        weight /= sum;
    return bell;
}();

// ---- The spins

void findNet(Ensemble& ensemble)
{
    Magnetization net { .z = 0.0 };
    for (std::size_t i = 0; i < packets; ++i)
    {
        net.x += weights[i] * ensemble.spins[i].x;
        net.y += weights[i] * ensemble.spins[i].y;
        net.z += weights[i] * ensemble.spins[i].z;
    }
    ensemble.net = net;
}

void turn(Ensemble& ensemble, double degrees, double axisDegrees)
{
    // A rotation about an axis lying in the x-y plane. A spin of (0, 0, 1) turned by 90 degrees
    // about axis 0 ends at (0, -1, 0); one of 180 degrees keeps x and flips y and z, which is what
    // reverses the spreading.
    const double angle = degrees * fullTurn / 360.0, axis = axisDegrees * fullTurn / 360.0;
    const double x = std::cos(axis), y = std::sin(axis), cosine = std::cos(angle), sine = std::sin(angle);
    for (Magnetization& spin : ensemble.spins)
    {
        const double along = (x * spin.x + y * spin.y) * (1.0 - cosine);
        spin = { spin.x * cosine + y * spin.z * sine + x * along,
                 spin.y * cosine - x * spin.z * sine + y * along,
                 spin.z * cosine + (x * spin.y - y * spin.x) * sine };
    }
    findNet(ensemble);
}

void evolve(Ensemble& ensemble, const Settings& settings, double end)
{
    // An end that has already passed counts as no time, so the ensemble never runs backwards.
    const double time = std::max(end - ensemble.time, 0.0);
    // What lies across fades to 0, while z returns to 1. From z = -1 it passes 0 when lying has
    // come down to one half. The solution is exact for any span, so a step may be cut at a pulse
    // without changing the result.
    const double forgotten = std::exp(-time / settings.effectiveT2()), lying = std::exp(-time / settings.t1);
    for (std::size_t i = 0; i < packets; ++i)
    {
        Magnetization& spin = ensemble.spins[i];
        // Detuning is in turns per second: 100 Hz over 2.5 ms makes a quarter turn.
        const double angle = fullTurn * detuningOf(settings, i) * time;
        const double cosine = std::cos(angle), sine = std::sin(angle);
        spin = { forgotten * (spin.x * cosine - spin.y * sine), forgotten * (spin.x * sine + spin.y * cosine),
                 1.0 + (spin.z - 1.0) * lying };
    }
    findNet(ensemble);
    ensemble.time += time;
}

// The receiver keeps its phase and its level, so that its tone fades instead of breaking off.
void settle(Ensemble& ensemble)
{
    // The rising generation also tells archive that this ensemble has been used.
    ensemble = { .receiver = ensemble.receiver, .generation = ensemble.generation + 1 };
}

// ---- What one hears of them. A tonic is the note that was played, or middle C in the key of the scale.

void report(Contact contact, float x, double energy, int note, Impacts& impacts)
{
    impacts.add({ .position = { x, 0.0f }, .energy = (float) energy, .speed = (float) (2.5 * energy + 1.4),
                  .impulse = (float) energy, .note = std::clamp(note, 0, 127), .contact = contact });
}

void excitePulse(Ensemble& ensemble, const Settings& settings, int note, Impacts& impacts)
{
    ensemble.excited = true;
    ensemble.excitedAt = ensemble.time;
    // A new tip cancels an echo that was still awaited. The spins are turned from where they are,
    // not from rest.
    ensemble.echoDue = -1.0;
    turn(ensemble, settings.flip, settings.phase);
    report(Contact::echoTip, -0.85f, 0.64, note, impacts);
}

void refocusPulse(Ensemble& ensemble, double degrees, double axis, int note, Impacts& impacts)
{
    // Kept for readEcho, which compares against it; it has to be taken before the turn.
    ensemble.strengthBefore = across(ensemble.net);
    turn(ensemble, degrees, axis);
    report(Contact::echoRefocus, 2.0f, 2.8, note, impacts);
}

void readEcho(Ensemble& ensemble, int tonic, Impacts& impacts)
{
    const double strength = across(ensemble.net);
    ensemble.echoStrength = strength;
    ensemble.echoTime = ensemble.time;
    // A strong signal counts in any case, a weak one only if it has grown since the last
    // refocusing pulse: 0.02 passes after 0.015, but not after 0.0195.
    const bool isEcho = strength > 0.025 || (strength >= 0.001 && strength - ensemble.strengthBefore >= 0.001);
    if (!isEcho)
        return;
    // Successive echoes climb by whole tones and stay an octave up from the seventh on.
    const int climb = (int) std::min(2 * ensemble.echoes++, 12u);
    report(Contact::echoRephase, 0.0f, std::sqrt(strength) * 3.5 + 0.8, tonic + 12 + climb, impacts);
}

void readGate(Ensemble& ensemble, double gate, int tonic, Impacts& impacts)
{
    // Opening and closing lie apart, so that a strength hovering at the gate does not chatter. A
    // gate of 0.1 opens at 0.112 and closes at 0.088.
    constexpr double hysteresis = 0.012;
    const double strength = across(ensemble.net);
    if (ensemble.gateOpen && strength <= gate - hysteresis)
        report(Contact::echoGateDown, -2.0f, 0.5, tonic - 7, impacts);
    else if (!ensemble.gateOpen && strength >= gate + hysteresis)
        report(Contact::echoGateUp, 2.0f, 0.52, tonic + 7, impacts);
    else
        return;
    ensemble.gateOpen = !ensemble.gateOpen;
}

void run(Ensemble& ensemble, const Settings& settings, int note, Impacts& impacts)
{
    // The order matters: settle wipes the program and puts the spins at rest, the new program is
    // then copied in, and only then does the pulse tip them. Later changes of the interval or the
    // pulses leave a running program alone.
    settle(ensemble);
    ensemble.program = { settings.interval, settings.invert, settings.refocusPhase, settings.pulses() };
    excitePulse(ensemble, settings, note, impacts);
}

// Pulses and echoes come at their own moments, also within a step.
void advance(Ensemble& ensemble, const Settings& settings, int tonic, Impacts& impacts)
{
    const double end = ensemble.time + stepSeconds;
    for (Program& program = ensemble.program; !program.isOver(); ++program.step)
    {
        // Moments are counted from the start of the run, so no rounding adds up. Even steps
        // refocus and odd ones read: an interval of 20 ms gives pulses at 20 and 60 ms and echoes
        // at 40 and 80.
        const double due = (program.step + 1) * program.interval;
        if (due > end)
            break;
        evolve(ensemble, settings, due);
        if (program.step % 2 == 0)
            refocusPulse(ensemble, program.invert, program.refocusPhase, tonic + 5, impacts);
        else
            readEcho(ensemble, tonic, impacts);
    }
    if (ensemble.echoDue >= 0.0 && ensemble.echoDue <= end)
    {
        // The moment is taken out as it is used, so that a hand-made echo is read once.
        evolve(ensemble, settings, std::exchange(ensemble.echoDue, -1.0));
        readEcho(ensemble, tonic, impacts);
    }
    // Covers what is left of the step after the last pulse or echo, so the time ends at the same
    // place with or without them.
    evolve(ensemble, settings, end);
    readGate(ensemble, settings.gate, tonic, impacts);
}

// ---- The receiver

double pace(const Settings& settings, const Tick& tick) { return std::min(tick.timeScale * settings.clock, 1.1); }

// The tone of spins without detuning, in Hz. The carrier tunes the keyboard: 330 Hz is the standard pitch.
double carrierOf(const Settings& settings, const Tick& tick, int note)
{
    double carrier = settings.carrier;
    // At a carrier of 330, note 69 sounds at 440 Hz; at 165 it sounds at 220.
    if (note >= 0)
        carrier *= 440.0 / 330.0 * std::exp2((note - 69) / 12.0);
    if (settings.fieldPitch)
        carrier *= std::sqrt(settings.field / 3.0);
    // In slow motion the turning spins add only pace times the offset to the tone. This adds the
    // remainder: at a pace of 0.25 and an offset of 40 Hz, 30 here and 10 from the spins.
    if (settings.compensates)
        carrier += std::max(1.0 - pace(settings, tick), 0.0) * settings.offset;
    // Stays below a third of the tick rate, hence clear of aliasing. The inner maximum keeps the
    // upper limit from falling below the lower one, which std::clamp does not allow.
    return std::clamp(carrier, 1.0, std::max(0.33 / tick.seconds, 1.0));
}

Stereo receive(Ensemble& ensemble, const Settings& settings, const Tick& tick, int note, bool isHeard)
{
    auto& [phase, inPhase, quadrature] = ensemble.receiver;
    const Magnetization& net = ensemble.net;
    // Silence is a gain of zero and not an early return, so the levels below glide down instead of
    // jumping.
    double gain = isHeard && settings.receives ? settings.gain : 0.0;
    if (settings.lifts && ensemble.program.pulses > 0)
        gain *= std::sqrt(1.006 / (across(net) + 0.006));
    // The levels follow with a time constant of about 1.35 ms, which rounds off the jumps at
    // pulses. The cap at 1 prevents overshooting in long ticks.
    const double glide = std::min(740.0 * tick.seconds, 1.0);
    inPhase += glide * (gain * net.x - inPhase);
    quadrature += glide * (gain * net.y - quadrature);
    phase += fullTurn * carrierOf(settings, tick, note) * tick.seconds;
    if (phase >= fullTurn)
        phase -= fullTurn;
    // The two channels are the same signal turned by the phase, a quarter of a turn apart. The
    // turn keeps the length, so magnitude gives the level at any moment and not the momentary
    // swing of the wave.
    const double cosine = std::cos(phase), sine = std::sin(phase);
    return { (float) (inPhase * cosine - quadrature * sine), (float) (inPhase * sine + quadrature * cosine) };
}

double magnitude(Stereo sound)
{
    return std::sqrt((double) sound.left * sound.left + (double) sound.right * sound.right);
}
} // namespace

double weightOf(std::size_t packet) { return weights[packet]; }
double detuningOf(const Settings& settings, std::size_t packet)
{
    // Spread is one standard deviation: with an offset of 40 and a spread of 10, packet 0 lies at
    // 0 Hz and packet 32 at 40 Hz.
    return settings.offset + settings.spread * deviationOf(packet);
}
double across(const Magnetization& spin) { return std::sqrt(spin.x * spin.x + spin.y * spin.y); }

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    // Stores the new gate and keeps the old one for the comparison below; the assignment that
    // follows carries the new value over.
    const double gate = std::exchange(settings.gate, p.value("echoGate"));
    settings = { .field = p.value("echoField"),
                 .offset = p.value("echoOffset"),
                 .spread = p.value("echoSpread"),
                 .t1 = p.value("echoT1") * 0.001,
                 .t2 = p.value("echoT2") * 0.001,
                 .interval = p.value("echoInterval") * 0.001,
                 .clock = p.value("echoClock"),
                 .flip = p.value("echoFlip"),
                 .phase = p.value("echoPhase"),
                 .invert = p.value("echoInvert"),
                 .refocusPhase = p.value("echoRefocusPhase"),
                 .gate = settings.gate,
                 .carrier = p.value("echoCarrier"),
                 .gain = p.value("echoGain"),
                 .protocol = p.choice<Protocol>("echoProtocol"),
                 .count = p.whole("echoCount"),
                 .receives = p.isOn("echoReceive"),
                 .compensates = p.isOn("echoCompensate"),
                 .lifts = p.isOn("echoLift"),
                 .fieldPitch = p.isOn("echoFieldPitch"),
                 .pulseCommands = p.isOn("echoKeyboardMode") };
    // A restored take brings its own gate states and tones, which must not be overwritten here.
    if (pass.restored)
        return false;
    if (pass.entered)                      // what sounded when the player left is over
    {
        main.receiver = {};
        keys = {};
    }
    const auto syncGate = [this](Ensemble& ensemble) { ensemble.gateOpen = across(ensemble.net) >= settings.gate; };
    if (settings.gate != gate)             // a moved gate makes no sound
    {
        syncGate(main);
        for (PlayedKey& key : keys)
            if (key.isActive())
                syncGate(key.ensemble);
    }
    return false;
}

void Room::reset()
{
    // The keys keep their notes for now; soundOf releases them.
    settle(main);
    restKeys();
}

// They are free again as soon as their tones have faded.
void Room::restKeys()
{
    current = -1;
    for (PlayedKey& key : keys)
        if (key.note >= 0)
            settle(key.ensemble);
}

void Room::press(const Key& key, Impacts& impacts)
{
    if (!settings.pulseCommands)
        return play(key, impacts);
    // The clamp affects only the sounding note. The command follows from the place in the octave:
    // C runs the program, D excites, E refocuses, F rests, and other keys do nothing.
    const int note = std::clamp(key.note, 24, 108);
    switch (key.note % 12)
    {
        case 0: return command(runProgram, key.root, note, impacts);
        case 2: return command(excite, key.root, note, impacts);
        case 4: return command(refocus, key.root, note, impacts);
        case 5: return command(rest, key.root, note, impacts);
        default: return;
    }
}

void Room::play(const Key& key, Impacts& impacts)
{
    const auto played = std::ranges::find(keys, -1, &PlayedKey::note);
    // With no free slot the press is dropped; sounding notes are not cut off for it.
    if (played == keys.end())
        return;
    *played = { .ensemble = {}, .note = key.note, .velocity = key.velocity };
    current = (std::int32_t) (played - keys.begin());
    run(played->ensemble, settings, key.note, impacts);
    // The tip changes the strength at once, so the gate is read now and not a step later.
    readGate(played->ensemble, settings.gate, key.note, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture)
        command(runProgram, gesture.root, -1, impacts);
    else if (gesture.code >= runProgram && gesture.code <= rest)
        command(gesture.code, gesture.root, -1, impacts);
}

// On the main spins. Without a note of its own, -1, a pulse sounds in the key of the scale.
void Room::command(int code, int root, int note, Impacts& impacts)
{
    const auto noteOr = [&](int interval) { return note >= 0 ? note : root + interval; };
    current = -1;
    if (code == rest)
        return reset();
    // Excitation by hand always ends the program, refocusing only if the spins are excited;
    // otherwise it has no effect on them.
    if (code == runProgram)
        run(main, settings, noteOr(60), impacts);
    else if (code == excite || main.excited)
        main.program.pulses = main.program.step = 0;           // the player takes over
    if (code == excite)
        excitePulse(main, settings, noteOr(60), impacts);
    if (code == refocus && main.excited)
    {
        // The spins need as long to meet as they had to spread: tipped at 10 ms and refocused at
        // 30, they meet at 50. Within 2 ms of the tip no echo is awaited.
        main.echoDue = main.excitedAt + 0.002 < main.time ? 2.0 * main.time - main.excitedAt : -1.0;
        refocusPulse(main, settings.invert, settings.refocusPhase, noteOr(65), impacts);
    }
    readGate(main, settings.gate, root + 60, impacts);
}

void Room::advance(const Tick& tick, Impacts& impacts)
{
    // Steps that fall into this tick, usually a small fraction. The cap in pace holds it to 2200
    // steps a second, and each ensemble gathers the fractions in its own clock.
    const double steps = pace(settings, tick) / stepSeconds * tick.seconds;
    if (main.excited && main.clock.isDue(steps))
        echo::advance(main, settings, tick.root + 60, impacts);
    for (PlayedKey& key : keys)
        if (key.isActive() && key.ensemble.clock.isDue(steps))
            echo::advance(key.ensemble, settings, key.note, impacts);
}

Stereo Room::sound(const Tick& tick)
{
    Stereo sum = receive(main, settings, tick, -1, tick.running && tick.audible);
    double weight = magnitude(sum);
    // Asks for the note and not for isActive, because a key at rest still has to fade out.
    for (PlayedKey& key : keys)
        if (key.note >= 0)
            sum += soundOf(key, tick, weight);
    // The levels added together are never less than the level of the sum, so the output stays
    // within 0.56. Up to there nothing changes; a weight of 1.12 halves everything.
    return sum * (float) (loudest / std::max(weight, loudest));
}

Stereo Room::soundOf(PlayedKey& key, const Tick& tick, double& weight)
{
    constexpr double silence = 0.002, patience = 0.18;
    Ensemble& ensemble = key.ensemble;
    const bool isHeard = tick.running && tick.audible && ensemble.excited;
    const Stereo sound = receive(ensemble, settings, tick, key.note, isHeard) * (0.65f * key.velocity + 0.35f);
    weight += magnitude(sound);
    // A pause does not age the note, so it cannot end a key that would sound again afterwards.
    if (tick.running && ensemble.excited)
    {
        // Spins that have spread are silent too, but may return. A key is therefore quiet only
        // with no program step or echo ahead, and must remain so for 0.18 s on end.
        const bool isQuiet = ensemble.program.isOver() && ensemble.echoDue < 0.0 && across(ensemble.net) < silence;
        key.quiet = isQuiet ? key.quiet + tick.seconds : 0.0;
        ensemble.excited = key.quiet < patience;
    }
    // Ending the excitation only starts the fade. The slot is given up once the receiver is
    // practically at zero, so that no click is left; keys put to rest by restKeys leave the same
    // way.
    if (!ensemble.excited && std::abs(ensemble.receiver.inPhase) + std::abs(ensemble.receiver.quadrature) < 2.0e-5)
        free(key);
    return sound;
}

void Room::free(PlayedKey& key)
{
    key = {};
    // The address tells which slot this is, so key must be an element of keys. If it was the one
    // on show, the first active key takes over, or the main spins if there is none.
    if (current != &key - keys.data())
        return;
    const auto next = std::ranges::find_if(keys, &PlayedKey::isActive);
    current = next != keys.end() ? (std::int32_t) (next - keys.begin()) : -1;
}

Picture Room::picture(const Tick& tick) const
{
    const bool showsKey = current >= 0 && keys[(std::size_t) current].isActive();
    // The index is kept at 0 or above only to make the reference valid; with no current key, shown
    // is not used.
    const PlayedKey& shown = keys[(std::size_t) std::max(current, 0)];
    const int note = showsKey ? shown.note : -1;
    Picture picture { settings, showsKey ? shown.ensemble : main, note, {},
                      carrierOf(settings, tick, note) + pace(settings, tick) * settings.offset };
    picture.ensemble.receiver = {};        // turns on in a pause, and nobody sees it: the window would draw for nothing
    picture.notes.fill(-1);
    std::size_t count = 0;
    for (const PlayedKey& key : keys)
        if (key.isActive())
            picture.notes[count++] = key.note;
    return picture;
}

// ---- Stored takes

namespace
{
void code(Archive& archive, Magnetization& spin)
{
    archive(spin.x, spin.y, spin.z);
    // The bound is on the squared length: 1.002 leaves a length of about 1.001 for rounding.
    archive.require(spin.x * spin.x + spin.y * spin.y + spin.z * spin.z <= 1.002);
}

void code(Archive& archive, Ensemble& ensemble)
{
    archive(ensemble.generation);
    // Generation 0 means never started, so nothing more is stored and the defaults apply.
    if (ensemble.generation == 0)
        return (void) (ensemble = {});
    archive(ensemble.time, ensemble.clock.phase, ensemble.excitedAt, ensemble.echoDue);
    archive.require(ensemble.time >= 0.0 && ensemble.clock.phase >= 0.0 && ensemble.clock.phase < 1.0
                    && ensemble.excitedAt >= 0.0 && ensemble.echoDue >= -1.0);
    archive.within(ensemble.echoStrength, 0.0, 1.001);
    archive.within(ensemble.strengthBefore, 0.0, 1.001);
    archive(ensemble.echoTime, ensemble.receiver.phase);
    archive.require(ensemble.echoTime >= 0.0 && ensemble.receiver.phase >= 0.0 && ensemble.receiver.phase < fullTurn);
    archive.within(ensemble.receiver.inPhase, -loudest, loudest);
    archive.within(ensemble.receiver.quadrature, -loudest, loudest);
    archive(ensemble.echoes, ensemble.excited, ensemble.gateOpen);

    auto& [interval, invert, refocusPhase, pulses, step] = ensemble.program;
    archive.within(interval, 0.015, 0.43);
    archive.within(invert, 0.0, 230.01);
    archive.within(refocusPhase, -180.01, 180.01);
    archive.within(pulses, 0, 8);
    // Each pulse has two steps, refocusing and echo: three pulses allow 0 to 6. The clamp keeps
    // this limit sensible even if the stored count was out of range.
    archive.within(step, 0, 2 * std::clamp(pulses, 0, 8));
    code(archive, ensemble.net);
    for (Magnetization& spin : ensemble.spins)
        code(archive, spin);
}
} // namespace

void Room::archive(Archive& archive)
{
    code(archive, main);
    // Takes before version 61 hold the main spins alone, so the keys start empty.
    if (archive.version < 61)
    {
        keys = {};
        current = -1;
        return;
    }
    archive.within(current, -1, (std::int32_t) keys.size() - 1);
    for (PlayedKey& key : keys)
    {
        archive.within(key.note, -1, 127);
        // A free slot consists of its note alone, and reading has to skip the rest just as writing
        // does.
        if (key.note < 0)
        {
            key = {};
            continue;
        }
        archive(key.velocity);
        archive.require(key.velocity > 0.0f && key.velocity <= 1.0f);
        // Slightly above the 0.18 s after which soundOf ends a note.
        archive.within(key.quiet, 0.0, 0.181);
        code(archive, key.ensemble);
        // A key in use has been through run, which raises the generation, so 0 would contradict
        // its note.
        archive.require(key.ensemble.generation != 0);
    }
}
} // namespace kelmo::echo
