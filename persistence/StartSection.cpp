// Keeps all that runs at the moment where a take begins, so that it plays the same again in another session.
#include "common/Turn.h"
#include "performance/Running.h"
#include "persistence/TakeArchive.h"
#include "workshop/RoomCards.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>
#include <vector>

namespace kelmo
{
namespace
{
constexpr std::int64_t latestClock = 1'000'000'000'000'000;    // samples; at the end of its range it would overflow
constexpr int longestSlowMotion = 138240;                      // samples

// How the worlds to rewind to lie in the stored ring.
struct Rewind
{
    std::int32_t next = 0;     // the place that the next copy takes
    std::int32_t count = 0;    // valid copies
};

// Whether it is this one. Of Sound Waves a take tells by its parameters.
void openLab(Archive& archive, Running& r, Lab lab)
{
    // The open lab is stored as one yes or no for each lab asked about, at different places in the
    // take. A stored "no" leaves r.lab alone, so when reading, the last "yes" decides.
    bool isOpen = r.lab == lab;
    archive(isOpen);
    if (isOpen)
        r.lab = lab;
}

void clocks(Archive& archive, Running& r, Rewind& rewind)
{
    // Comes before strikeTimes, which takes the clock as the base of its own upper limit.
    archive.within(r.sampleClock, 0, latestClock);
    archive(r.nextNoteOffAt);
    for (double* const phase : { &r.worldPhase, &r.audioGridPhase, &r.visualGridPhase })
        archive.fraction(*phase);
    archive(r.expectedPpq);
    archive.within(r.bulletTimeSamples, 0, longestSlowMotion);
    archive.within(r.stepsSinceCopy, 0, 5);
    archive(r.stealTail);
    openLab(archive, r, Lab::waves);
    archive(r.clockRunning, r.rewinding, r.releaseOutputNotes);
    archive.within(r.tankShape, TankShape::square, TankShape::hexagon);
    archive.within(r.tankExperiment, WaveExperiment::openTank, WaveExperiment::chladniPlate);
    archive.within(rewind.next, 0, PastWorlds::length - 1);
    archive.within(rewind.count, 0, PastWorlds::length);
    // Only the count is stored here; the events follow much later, in waitingNotes, which walks as
    // many as this says.
    archive.within(r.pendingEventCount, 0, r.pendingEvents.size());
    archive(r.motionCCRoute);
    archive.fraction(r.sphereClock);
}

void strikeTimes(Archive& archive, Running& r, double sampleRate)
{
    // Older versions knew fewer kinds of event, so the number of times depends on the version. A
    // time may lie at most one second ahead: with the clock at 96000 and 48000 samples a second,
    // up to 144000.
    for (std::int64_t& time : archive.first((int) reachOf(archive.version).lastEvent + 1, r.nextStrikeAt))
        archive.within(time, 0, r.sampleClock + (std::int64_t) sampleRate);
}

void ramp(Archive& archive, GainRamp& gain)
{
    archive(gain.current, gain.target, gain.step, gain.remaining, gain.length);
    // The steps that remain are part of the whole length, so they can neither be negative nor
    // exceed it.
    archive.require(gain.length >= 1 && gain.remaining >= 0 && gain.remaining <= gain.length);
}

void mix(Archive& archive, Running& r)
{
    for (GainRamp* const gain : { &r.masterGain, &r.pickupGain, &r.motionGain })
        ramp(archive, *gain);
    archive(r.previousPickups.ripples, r.currentPickups.ripples, r.filteredOutput, r.motionCCLast, r.heldInputNotes);
}

void posesAndNotes(Archive& archive, Running& r)
{
    // These flags have to be known before simulations(), which stores a world only for the poses
    // in use.
    for (auto& pose : r.poseWorlds)
        archive(pose.used);
    if (archive.version >= 3)
    {
        // Each field is stored for all poses before the next field begins. Joining these loops
        // into one would change the order and make stored takes unreadable.
        for (auto& pose : r.poseWorlds)
            archive.fraction(pose.phase);
        for (auto& pose : r.poseWorlds)
            archive.within(pose.stepsSinceCopy, 0, 5);
        for (auto& pose : r.poseWorlds)
            archive.within(pose.bulletTimeSamples, 0, longestSlowMotion);
    }
    for (HeldNote& note : r.heldOutputNotes)
        archive(note.startedAt, note.offAt, note.velocity);
}

void impact(Archive& archive, Impact& i)
{
    // Lowered in the impact itself, so that it lies within the range that is checked below.
    if (!archive.isReading())
        i.note = std::min(i.note, 127);    // it sounds as if it were
    archive(i.position, i.energy, i.speed, i.impulse);
    archive.within(i.note, -1, 127);
    // The highest kind allowed is the last one that the take's own version knew, not the latest of
    // today.
    archive.within(i.contact, Contact::wall, reachOf(archive.version).lastEvent);
    archive(i.step);
    archive.within(i.material, -1, 3);
    archive(i.sector, i.role);
    archive.within(i.instrument, -1, (std::int32_t) Instrument::drum);
    archive.within(i.gate, -1, 2);
    archive(i.windZone, i.grazing, i.radius);
    if (archive.version >= 3)
    {
        archive(i.barrier, i.mass);
        archive.within(i.wallMaterial, -1, 3);
    }
    archive.require(i.energy >= 0.0f);
}

void simulations(Archive& archive, Running& r)
{
    // The tighter limit holds for the simulations alone. It is put back at the end, since the
    // sections that follow have to be judged by the former one; an early return in between would
    // leave it in force.
    const double largest = std::exchange(archive.largest, largestInSimulations);
    TakeArchive::controls(archive, r.controls);
    TakeArchive::world(archive, r.world);
    TakeArchive::waves(archive, r.waveLab);
    if (archive.version >= 3)
        for (WavePose& pose : r.wavePoses)
            TakeArchive::wavePose(archive, pose);
    TakeArchive::fallingSpheres(archive, r.waveSpheres);
    for (WindPad& pad : r.windPads)
        archive(pad.phase, pad.swayPhase, pad.frequency, pad.level, pad.target);
    // Nothing is stored for an unused pose. Reader and writer agree on this through the flags from
    // posesAndNotes.
    for (auto& pose : r.poseWorlds)
        if (pose.used)
            TakeArchive::world(archive, pose.world);
    archive.largest = largest;
}

void waitingNotes(Archive& archive, Running& r)
{
    // The count was already checked against the size of the array in clocks().
    for (PendingEvent& event : archive.first(r.pendingEventCount, r.pendingEvents))
    {
        impact(archive, event.impact);
        archive(event.due);
    }
    if (archive.version < 3)
        return;
    // Unlike the pending events, these have their count directly in front of them.
    archive.within(r.arpeggioCount, 0, r.arpeggios.size());
    for (ArpeggioNote& event : archive.first(r.arpeggioCount, r.arpeggios))
    {
        impact(archive, event.impact);
        archive(event.due);
        archive.within(event.note, 0, 127);
        archive.within(event.channel, 0, 16);
        archive(event.velocity);
    }
}

// Empty in a take that never played.
void lookAhead(Archive& archive, Running& r)
{
    const std::size_t length = r.lookAhead.size();
    std::size_t count = length;
    archive(count, r.lookAheadPosition);
    // Either nothing is stored, and the position is 0, or exactly as many entries as the buffer
    // has in this session. A part of a buffer is refused, as the position would have no meaning in
    // it.
    archive.require(count == 0 ? r.lookAheadPosition == 0 : count == length && r.lookAheadPosition < length);
    for (auto& past : archive.first(count, r.lookAhead))
        archive(past.pads, past.tone);
}

void voice(Archive& archive, Voice& v, double sampleRate, const Piano& piano)
{
    archive(v.remaining);
    // A voice that has ended takes up a single number. When reading, this tests the value that has
    // just come in, so both directions leave at the same point.
    if (v.remaining <= 0)
        return;
    archive(v.sides, v.amp, v.ampDecay, v.env, v.envStep, v.send, v.last);
    for (Partial& partial : v.partials)
        archive(partial.re, partial.im, partial.s, partial.c);
    // Pointers mean nothing in another session, so only the fact that there are any is stored.
    bool isPiano = v.piano.lower != nullptr;
    archive(isPiano);
    if (!isPiano)
        return;
    auto& [note, velocity, lower, upper, position, step, crossfade] = v.piano;
    archive.within(note, 26, 109);
    archive(velocity);
    archive.within(position, 0.0, 1.0e6);
    if (archive.isReading() && archive.ok)
    {
        // play() finds the pointers of this session from the note and velocity, but replaces the
        // whole record and the position with it. The position is therefore set aside and put back.
        // After a failed read, play() is not called with a damaged note.
        const double reached = position;
        v.piano = piano.play(note, velocity, sampleRate);
        position = reached;
    }
}

void heldKeys(Archive& archive, SoundWavesState& s)
{
    archive.within(s.keyCount, 0, (std::int32_t) s.keys.size());
    std::array<bool, 128> isHeld {};
    for (std::int32_t& key : archive.first(s.keyCount, s.keys))
    {
        archive.within(key, 0, 127);
        // The key is about to serve as an index, so a bad one has to end the walk here.
        if (!archive.ok)
            return;
        // A key may be held once only: of 60, 64, 60 the third finds its mark already set and
        // fails the take.
        archive.require(!std::exchange(isHeld[(std::size_t) key], true));
        // Levels lie under the number of the key, not under its place in the list, and only those
        // of held keys are stored. One of 0 would contradict the list.
        float& level = s.keyLevels[(std::size_t) key];
        archive.within(level, 0.0f, 1.0f);
        archive.require(level > 0.0f);
    }
}

void soundBench(Archive& archive, SoundWavesState& s)
{
    // Takes before version 9 hold three phases; the others keep what they had.
    for (double& phase : archive.first(archive.version >= 9 ? s.layerPhases.size() : 3, s.layerPhases))
        archive.fraction(phase);
    archive.within(s.keyLevel, 0.0f, 1.0f);
    heldKeys(archive, s);
    if (archive.version < 10)
        return;
    for (SoundWavesState::KeyVoice& key : s.keyVoices)
    {
        archive.within(key.key, -1, 127);
        archive.fraction(key.phase);
        archive.within(key.level, 0.0f, 1.0f);
    }
    // Before version 11 there were three paths of at most 6; since then all are stored, up to 21.
    // Both the number and the limit have to follow the version.
    const bool hasAllPaths = archive.version >= 11;
    for (soundWaves::TubePath& path : archive.first(hasAllPaths ? s.paths.size() : 3, s.paths))
    {
        archive.within(path.distance, 0.0f, hasAllPaths ? 21.0f : 6.0f);
        archive.within(path.gain, -1.0f, 1.0f);
    }
    archive.within(s.pulsePosition, -1.0, 2.0);
    archive.within(s.crossfade, 0.0f, 1.0f);
    archive(s.pulseCount, s.pathsReady);
}

void guideEffect(Archive& archive, guideEffects::Engine& engine, double sampleRate)
{
    guideEffects::State s;
    // Starting from the engine's own state gives the memory the size that it has in this session,
    // against which the stored size is checked.
    engine.copyTo(s);
    archive.within(s.type, guideEffects::Type::bypass, guideEffects::Type::compressor);
    archive(s.feedback, s.tone, s.offset, s.previous);
    archive.within(s.mix, 0.0f, 1.0f);
    archive.within(s.phase, 0.0, fullTurn);
    // A full turn is the same angle as 0, so the upper end itself is ruled out.
    archive.require(s.phase < fullTurn);
    for (auto& line : s.lines)
        archive(line.write, line.filled);
    archive(s.filters, s.delays);
    std::size_t size = s.memory.size();
    archive(size);
    archive.require(size == s.memory.size() && guideEffects::Engine::validPositions(s, sampleRate));
    for (float& sample : archive.first(size, s.memory))
    {
        if (!std::isfinite(sample))
            sample = 0.0f;    // left in a part that counts as empty
        archive(sample);
    }
    // This is reached when writing too, with the samples that were set to 0 above.
    engine.restoreFrom(s);
}

void limiters(Archive& archive, Running& r)
{
    archive.within(r.outputLimiterGain, 0.0f, 1.0f);
    // The gain of the pickups joined in version 57 and the filters in 58, so each has its own
    // test; an older take leaves them as they were.
    if (archive.version >= 57)
        archive.within(r.pickupLimiterGain, 0.0f, 1.0f);
    if (archive.version < 58)
        return;
    for (PickupFilter& filter : r.pickupFilters)
    {
        archive(filter.lowState, filter.bandState, filter.outState);
        archive.within(filter.movementState, 0.0f, 1.0f);
    }
}

template <typename Value> void trimmed(Archive& archive, Value& value, Value lowest, Value highest)
{
    // Writing moves the live value into its range, so a frequency of 905 with a limit of 900 is
    // stored as 900. Reading does not move it first, and leaves a value outside to the check.
    if (!archive.isReading())
        value = std::clamp(value, lowest, highest);
    archive.within(value, lowest, highest);
}

void liveTone(Archive& archive, LiveTone& tone, double sampleRate)
{
    constexpr float lowest = 100.0f, highest = 900.0f;    // hertz
    constexpr float loudest = LiveTone::loudestInTake, widest = 0.83f;
    trimmed(archive, tone.reading.value, -archive.largest / 2.0, archive.largest / 2.0);
    trimmed(archive, tone.reading.frequency, lowest, highest);
    trimmed(archive, tone.reading.gain, 0.0f, loudest);
    archive.within(tone.reading.brightness, 0.0f, 1.0f);
    archive.within(tone.reading.pan, -widest, widest);
    archive.fraction(tone.phase);
    trimmed(archive, tone.frequency, lowest, highest);
    trimmed(archive, tone.level, 0.0f, loudest);
    archive.within(tone.second, 0.0f, 0.3f);
    archive.within(tone.third, 0.0f, 0.37f);
    archive.within(tone.pan, -widest, widest);
    // At 48000 samples a second the limit is 200, a 240th of a second. The lower bound of 1 keeps
    // the range from shrinking to nothing at very low rates.
    archive.within(tone.countdown, 0, std::max(1, (int) (sampleRate / 240.0)));
}

// The oldest first. Of a full ring that had been rewound, earlier versions kept only what lay before the next place.
void pastWorlds(Archive& archive, PastWorlds& past, Rewind rewind)
{
    const double largest = std::exchange(archive.largest, largestInSimulations);
    const int stored = rewind.count == PastWorlds::length ? rewind.count : rewind.next;
    // After a failure the counts cannot be relied on, so no room is made for any worlds.
    std::vector<World> ring(archive.ok ? (std::size_t) stored : 0);
    for (std::size_t place = 0; place < ring.size() && archive.ok; ++place)
    {
        if (!archive.isReading())
            ring[place] = past[(int) place];
        TakeArchive::world(archive, ring[place]);
    }
    archive.largest = largest;
    if (!archive.isReading() || !archive.ok)
        return;
    // Walks from the oldest to the newest. In a full ring of eight with 3 as the next place, age 8
    // is place 3 and age 1 is place 2. With count 7 but only 2 stored, the two are taken from
    // places 0 and 1. With none stored the loop does not run, so nothing is divided by 0.
    for (int age = std::min(rewind.count, stored); age > 0; --age)
        past.remember(ring[(std::size_t) ((rewind.next - age + stored) % stored)]);
}
} // namespace

void TakeArchive::start(Archive& archive, Running& r, double sampleRate, const Piano& piano)
{
    // Describes the ring as pastWorlds will write it, oldest at place 0. When reading, clocks()
    // replaces both numbers, and they are used only at the very end.
    Rewind rewind { r.pastWorlds.size() % PastWorlds::length, r.pastWorlds.size() };
    if (archive.isReading())
        r.prepareSound(sampleRate);

    // The order of these calls is the format. The early ones also supply what later ones need: the
    // clock, the number of waiting events and the poses in use.
    clocks(archive, r, rewind);
    if (archive.version >= 60)
        strikeTimes(archive, r, sampleRate);
    mix(archive, r);
    posesAndNotes(archive, r);
    simulations(archive, r);
    waitingNotes(archive, r);
    if (archive.version >= 3)
        lookAhead(archive, r);
    for (Voice& sounding : r.voices)
        voice(archive, sounding, sampleRate, piano);
    if (archive.version >= 4)
    {
        // Asked after Lab::waves in clocks(), so a "yes" here replaces that answer.
        openLab(archive, r, Lab::workshop);
        r.workshop.archiveFirstRooms(archive);
        surface(archive, r.waveSurface);
    }
    r.workshop.archiveLaterMechanics(archive);
    if (archive.version >= 8)
        soundBench(archive, r.soundBench.state);
    if (archive.version >= 12)
        guideEffect(archive, r.guideEffect, sampleRate);
    if (archive.version >= 14)
        limiters(archive, r);
    r.workshop.archiveOtherRooms(archive);
    if (archive.version >= 56)
        liveTone(archive, r.workshop.tone, sampleRate);
    pastWorlds(archive, r.pastWorlds, rewind);
}
} // namespace kelmo
