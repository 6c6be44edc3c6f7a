// An event becomes sound: its note, its loudness, the chord or the run that belongs to it, and the instrument.
#include "plugin/Processor.h"
#include "sound/Cues.h"
#include "sound/Pitch.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
enum class Voicing { note, majorTriad, minorTriad, drum };   // what a side of the container plays

constexpr int drumNotes[] = { 36, 38, 42, 45, 46, 51 };      // of the six sides, in the numbers of General MIDI
constexpr int drumChannel = 10;

constexpr bool hasSide(const Impact& impact) noexcept { return impact.sector >= 0 && impact.sector < 6; }
constexpr std::size_t sidePlace(const Impact& impact) noexcept   // of its note, response, voicing and material
{
    // Four places per side: sector 2 begins at walls + 8 and has its voicing at walls + 10. A
    // negative sector would wrap round to a huge place, so hasSide has to hold first.
    return cached::walls + 4 * (std::size_t) impact.sector;
}

// Two bodies that are heard only when they meet.
constexpr bool isSpark(const Impact& impact) noexcept
{
    return impact.contact == Contact::sphere && impact.role == collisionRole;
}
} // namespace

// What the notes that accompany a struck one take over from it. It refers to the impact instead of
// copying it, so it must not outlive the call to strike.
struct Processor::Strike
{
    const Impact& impact;
    int note;
    float velocity;
    int channel;      // 1 to 16; 0: not sent as MIDI
    int offset;
    float seconds;    // length of the MIDI note
};

void Processor::strike(const Impact& impact, bool midiOn, int offset)
{
    const std::size_t place = eventPlace(impact.contact);
    // The switch is asked first, because passesCueLimit books the next allowed time when it says
    // yes: a muted event must not use that up.
    if (!isOn(place) || !passesCueLimit(impact.contact))
        return;

    // A spark is a drum whatever voicing its side has. Drum notes skip the snapping, since in
    // General MIDI another number is another drum.
    const auto voicing = hasSide(impact) ? choice<Voicing>(sidePlace(impact) + 2) : Voicing::note;
    const bool drum = voicing == Voicing::drum || isSpark(impact);
    const int note = drum ? drumNoteOf(impact) : snappedNote(impact, voicing == Voicing::note);
    const float loudness = impact.contact == Contact::drop ? 1.2f : isWaveEvent(impact.contact) ? 0.55f : 0.23f;
    // With a factor of 0.23, energy 4 gives 2 * 0.23 = 0.46, and full velocity is reached near
    // energy 19. Even energy 0 keeps 0.035.
    const float velocity = std::clamp(std::sqrt(impact.energy) * loudness, 0.035f, 1.0f);

    Impact sounding = impact;
    // Only the copy becomes a drum. A spark needs no such change, for startVoice recognises it by
    // itself.
    if (voicing == Voicing::drum)
        sounding.instrument = (std::int32_t) Instrument::drum;
    startVoice(sounding, note, velocity);
    showEvent(staging.struckEvents, staging.struckCount, impact, velocity, note, -1);
    staging.lastStruckNote = note;

    const int channel = midiOn ? whole(place + 1) : 0;
    const float seconds = impact.contact == Contact::split ? 0.105f : 0.095f * velocity + 0.056f;
    if (channel > 0)
        triggerMidi(note, velocity, drum ? drumChannel : channel, offset, seconds);
    // A triad or a run above a drum note would strike unrelated drums.
    if (drum)
        return;

    // One accompaniment at most: a side's triad goes before the fifth and octave of a nova. The
    // octave for overlap and alignment is heard here but not sent as MIDI, and the limit of 115
    // keeps it within 127.
    const Strike struck { impact, note, velocity, channel, offset, seconds };
    if (voicing == Voicing::majorTriad)
        playChord(struck, 4, 7);
    else if (voicing == Voicing::minorTriad)
        playChord(struck, 3, 7);
    else if (impact.contact == Contact::nova)
        playChord(struck, 7, 12);
    else if ((impact.contact == Contact::overlap || impact.contact == Contact::alignment) && note <= 115)
        startVoice(impact, note + 12, 0.57f * velocity);
    // The run comes on top of a chord, not in its place.
    if (impact.role == arpeggioRole)
        queueArpeggio(struck);
}

// On the Experiments page a type of event that comes in swarms sounds only so often.
bool Processor::passesCueLimit(Contact contact) noexcept
{
    const float spacing = spacesCues() ? workshopSound::cueSpacing(contact) : 0.0f;
    if (spacing <= 0.0f)
        return true;
    // Each type of event has its own deadline on the sample clock. A refused event leaves it
    // alone, so a steady swarm still sounds once per spacing.
    std::int64_t& nextAt = nextStrikeAt[(std::size_t) contact];
    if (sampleClock < nextAt)
        return false;
    // Rounded up, so the gap is never shorter than asked: 0.0625 s at 44100 Hz is 2756.25 samples
    // and becomes 2757.
    nextAt = sampleClock + (std::int64_t) std::ceil(spacing * sampleRate);
    return true;
}

// The first source that has a note wins: the side, then the wind zone, then the scale. For the
// first two, 0 means that none is chosen.
int Processor::pitchFor(const Impact& impact) const noexcept
{
    if (hasSide(impact) && whole(sidePlace(impact)) > 0)
        return whole(sidePlace(impact));
    if (impact.windZone >= 0 && impact.windZone < 3)
        if (const int note = whole(cached::windNotes + (std::size_t) impact.windZone); note > 0)
            return note;
    return noteOf(impact, scales[whole("scale")], whole("root"));
}

int Processor::unsnappedNote(const Impact& impact) const noexcept
{
    // Here a negative number means that none is chosen, so 0 is a real note, unlike in pitchFor. A
    // chosen note is not moved by the octave below.
    const int chosen = whole(eventPlace(impact.contact) + 3);
    if (chosen >= 0)
        return chosen;
    const int octave = impact.contact == Contact::drop ? 12 : impact.contact == Contact::cancel ? -12 : 0;
    return std::clamp(pitchFor(impact) + octave, 0, 127);
}

// Apart from sparks, only impacts with the drum voicing get here, and strike reads that voicing
// only after hasSide. That keeps the sector within drumNotes.
int Processor::drumNoteOf(const Impact& impact) const noexcept
{
    if (isSpark(impact))
        return whole("sparkDrum");
    // The same two settings that unsnappedNote would use. Without either it would fall back to a
    // wind or scale note, so the side's own drum is taken instead.
    const bool chosen = whole(eventPlace(impact.contact) + 3) >= 0 || whole(sidePlace(impact)) > 0;
    return chosen ? unsnappedNote(impact) : drumNotes[impact.sector];
}

int Processor::snappedNote(const Impact& impact, bool followsKeys) const noexcept
{
    const int note = unsnappedNote(impact);
    // This switch moves chosen notes and the roots of triads too. Without it only single notes
    // follow the held keys.
    if (isOn("constrainExplicit"))
        return constrainNote(note, isOn("chord"));
    return isOn("chord") && followsKeys ? workshopSound::nearestNote(note, classesOf(heldInputNotes)) : note;
}

std::uint32_t Processor::pitchClasses(bool followChord) const noexcept
{
    // Held keys replace the scale entirely; an empty set brings the scale back.
    const std::uint32_t held = followChord ? classesOf(heldInputNotes) : 0;
    return held != 0 ? held : classesOf(scales[whole("scale")], whole("root"));
}

int Processor::constrainNote(int note, bool followChord) const noexcept
{
    return workshopSound::nearestNote(note, pitchClasses(followChord));
}

void Processor::playChord(const Strike& struck, int low, int high)
{
    int previous = struck.note;
    for (const int interval : { low, high })
    {
        // Near the top both intervals can end on one note: from 125, 129 and 132 both become 127.
        // Snapping can merge them as well, so the check below drops repeats.
        int note = std::min(struck.note + interval, 127);
        if (isOn("constrainExplicit"))
            note = constrainNote(note, isOn("chord"));
        if (note == struck.note || note == previous)
            continue;
        previous = note;
        startVoice(struck.impact, note, 0.58f * struck.velocity);
        if (struck.channel > 0)
            triggerMidi(note, 0.74f * struck.velocity, struck.channel, struck.offset, struck.seconds);
    }
}

void Processor::queueArpeggio(const Strike& struck) noexcept
{
    constexpr int intervals[] = { 4, 7, 12 };
    int previous = struck.note;
    for (int k = 1; k <= 3; ++k)
    {
        // Unlike the notes of a chord, those of a run are always snapped, whatever
        // constrainExplicit says.
        const int note = constrainNote(std::min(struck.note + intervals[k - 1], 127), isOn("chord"));
        // A skipped step leaves a gap, because times and velocities follow k: 57, 114 and 171 ms,
        // at 0.85, 0.7 and 0.55 of the velocity. A full queue drops the note.
        if (note == struck.note || note == previous || arpeggioCount == arpeggios.size())
            continue;
        previous = note;
        ArpeggioNote& next = arpeggios[arpeggioCount++];
        next = { struck.impact, sampleClock + (std::int64_t) (k * 0.057 * sampleRate), note,
                 whole(eventPlace(struck.impact.contact) + 1), struck.velocity * (1.0f - 0.15f * (float) k) };
        next.impact.role = normalRole;    // it must not start a run of its own
    }
}

// From the most specific to the most general: gate, type of event, the impact itself, the global
// choice. Gate and event store the instrument plus one, so 3 means instrument 2 and 0 passes the
// question on.
int Processor::instrumentFor(const Impact& impact) const noexcept
{
    if (impact.gate >= 0 && impact.gate < 3)
        if (const int timbre = whole(cached::gates + 2 * (std::size_t) impact.gate + 1); timbre > 0)
            return timbre - 1;
    if (const int route = whole(eventPlace(impact.contact) + 2); route > 0)
        return route - 1;
    return impact.instrument >= 0 ? impact.instrument : whole("instrument");
}

float Processor::voiceGain(Contact contact) const noexcept
{
    if (isWaveEvent(contact))
        return value("waveEventMix") * 0.9f;
    // The range test needs the echo contacts to stay together in the enum. The setting is in
    // decibels: -20 becomes a factor of 0.1.
    if (contact >= Contact::echoTip && contact <= Contact::echoGateDown)
        return std::pow(10.0f, value("echoCueGain") / 20.0f);
    const bool softScene = world.scene == Scene::cyclotron || world.scene == Scene::wormhole;
    return workshopSound::cueGain(contact) * (softScene && lab == Lab::particles ? 1.26f : 1.0f);
}

// How long voices ring, beside what their material says.
float Processor::voiceDecay(Contact contact) const noexcept
{
    // With a motion gain from 0 to 1 the factor runs from 0.6 to 2.25.
    const float motion = frameMotionTarget == MotionTarget::energyToDecay ? 1.65f * motionGain.current + 0.6f : 1.0f;
    const float density = spacesCues() && workshopSound::cueSpacing(contact) > 0.0f ? 0.58f : 1.0f;
    return density * value("decay") * motion;
}

void Processor::startVoice(const Impact& impact, int note, float velocity)
{
    const bool drum = isSpark(impact) || impact.instrument == (std::int32_t) Instrument::drum;
    const VoiceSettings settings {
        .sampleRate = sampleRate,
        .fadeInStep = fadeInStep,
        .instrument = drum ? Instrument::drum : (Instrument) instrumentFor(impact),
        .gain = voiceGain(impact.contact),
        .decay = voiceDecay(impact.contact),
        .ballMaterial = whole("ball"),
        .wallMaterial = whole("wall"),
        .tankMaterial = whole("tankWall"),
        .wideTank = tankShape == TankShape::ellipse,
    };
    // A silent voice must not take the place of one that still rings, so this comes before
    // voiceToUse.
    if (settings.gain == 0.0f)
        return;
    Voice& voice = voiceToUse(voices);
    // The last value of the voice has to be read before the next line overwrites it. It is added,
    // since one tail serves all voices.
    stealTail += voice.last;
    voice = startedVoice(impact, note, velocity, settings, piano);
}
} // namespace kelmo
