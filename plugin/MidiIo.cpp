// Keys play the page that is shown, and what sounds is also sent to the host as notes.
#include "plugin/Processor.h"

#include "common/Turn.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
void Processor::handleMidi(const std::uint8_t* message, int offset)
{
    if (pressesKey(message))
    {
        const int note = message[1] & 0x7f;
        // One bit for each of the 16 MIDI channels: channel 1 sets bit 0, channel 16 bit 15. A key
        // held on two channels therefore counts as held until both bits are gone.
        heldInputNotes[(std::size_t) note] |= (std::uint16_t) (1 << (message[0] & 0x0f));
        playKey(note, (float) (message[2] & 0x7f) / 127.0f, offset);
    }
    else if (releasesKeys(message))
    {
        releaseKeys(heldInputNotes, message);
        if (lab == Lab::sound)
            releaseSoundKeys();
    }
}

void Processor::playKey(int note, float velocity, int offset)
{
    if (lab == Lab::workshop && !frameRun)
        return;
    changed = true;
    // Only the place within the octave counts: note 60 gives (0 / 11 - 0.5) * 4 = -2, and note 71
    // gives 2.
    const float across = ((float) (note % 12) / 11.0f - 0.5f) * 4.0f;   // C on the left, B on the right
    if (lab == Lab::sound)
        pressSoundKey(note, velocity);
    else if (lab == Lab::workshop)
    {
        followSettings();
        for (const Impact& impact : workshop.press({ note, velocity, whole("root") }))
            schedule(impact, frameMidiOut, offset);
    }
    else if (lab == Lab::waves)
    {
        Vec point { across * 0.72f, 0.0f };
        if (waveLab.nearestExcitation(point))
            exciteWave(point, velocity, offset, note);
    }
    else if (!isOn("chord"))    // else the keys only choose the chord
        world.addSphere({ across, controls.field == gravityField ? -2.1f : -1.5f },
                        { 0.7f * across, 3.9f * velocity + 0.8f }, note, 0.19f * velocity + 0.21f);
}

void Processor::triggerMidi(int note, float velocity, int channel, int offset, float seconds)
{
    // Channels count from 1 and each has 128 notes: channel 2, note 60 is 1 * 128 + 60 = 188.
    // sendNoteOffs reads channel and note back from this index, so both must change together.
    HeldNote& held = heldOutputNotes[(std::size_t) ((channel - 1) * 128 + note)];
    // Two events can ask for the same note at the same sample. The first one wins, with its
    // strength and length.
    if (held.startedAt == sampleClock)
        return;
    if (held.offAt >= 0)
        midiOutput().addEvent(juce::MidiMessage::noteOff(channel, note), offset);

    // Velocity 0 becomes 14 and 1 becomes 127. The lower bound is 1 because MIDI reads a note-on
    // of strength 0 as a note-off.
    const auto strength = (std::uint8_t) std::clamp((int) std::nearbyint(113.0f * velocity + 14.0f), 1, 127);
    midiOutput().addEvent(juce::MidiMessage::noteOn(channel, note, strength), offset);
    held = { sampleClock, sampleClock + (std::int64_t) ((double) seconds * sampleRate), strength };
    nextNoteOffAt = std::min(nextNoteOffAt, held.offAt);
}

void Processor::sendNoteOffs(int offset, bool all)
{
    // Worked out anew from the notes that stay held. triggerMidi can only lower it, so it may
    // still name the end of a note that has been struck again since.
    nextNoteOffAt = noNoteOff;
    for (std::size_t i = 0; i < heldOutputNotes.size(); ++i)
    {
        HeldNote& held = heldOutputNotes[i];
        if (held.offAt < 0)
            continue;
        if (!all && held.offAt > sampleClock)
        {
            nextNoteOffAt = std::min(nextNoteOffAt, held.offAt);
            continue;
        }
        midiOutput().addEvent(juce::MidiMessage::noteOff((int) i / 128 + 1, (int) i % 128), offset);
        held = {};
    }
}

// Sends where a body is, how fast it moves and how it is turned, as five controllers in a row.
void Processor::emitMotionCC(int offset)
{
    if (!isOn("motionCC"))
    {
        // No level equals -1, so all five controllers go out again once the switch is back on.
        motionCCLast.fill(-1);
        return;
    }
    const int index = whole("motionBody") - 1;
    if (index < 0 || index >= world.count)
        return;
    const std::array route { whole("motionChannel"), whole("motionCCStart"), index };
    // Another channel, first controller or body: what was sent before says nothing about the new
    // route.
    if (motionCCRoute != route)
        motionCCLast.fill(-1);
    motionCCRoute = route;

    const Body& body = world.bodies[(std::size_t) index];
    const float speedSquared = dot(body.velocity, body.velocity);
    const std::array<float, 5> shares {
        body.position.x / 10.0f + 0.5f,
        body.position.y / -6.2f + 0.5f,
        std::sqrt(speedSquared) / 12.0f,
        std::log(1.0f + 0.5f * world.mass(body) * speedSquared) / 5.0f,
        body.rotation / (float) fullTurn + 0.5f,
    };
    for (std::size_t k = 0; k < shares.size(); ++k)
    {
        const int level = (int) std::nearbyint(std::clamp(shares[k], 0.0f, 1.0f) * 127.0f);
        if (level == motionCCLast[k])
            continue;
        midiOutput().addEvent(juce::MidiMessage::controllerEvent(route[0], route[1] + (int) k, level), offset);
        motionCCLast[k] = level;
    }
}
} // namespace kelmo
