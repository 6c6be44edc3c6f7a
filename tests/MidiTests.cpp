// Notes that the host sends play the page that is shown, and each note that the host gets also ends.
#include "support/Host.h"

#include <map>

namespace kelmo
{
namespace
{
using juce::MidiMessage;

// Fails where a note starts twice or ends without a start; returns how many notes still sound.
int soundingNotes(const std::vector<Host::Note>& notes)
{
    // Keyed by channel and pitch. A pair met for the first time starts as false, so an end without
    // a start fails as well.
    std::map<std::pair<int, int>, bool> sounding;
    for (const Host::Note& note : notes)
    {
        if (!note.message.isNoteOnOrOff())
            continue;
        bool& sounds = sounding[{ note.message.getChannel(), note.message.getNoteNumber() }];
        // A note-on must find the pair silent and a note-off must find it sounding. JUCE counts a
        // note-on of velocity 0 as an end.
        EXPECT_NE(sounds, note.message.isNoteOn());
        sounds = note.message.isNoteOn();
    }
    return (int) std::count_if(sounding.begin(), sounding.end(), [](const auto& note) { return note.second; });
}
} // namespace

TEST(Midi, everyNoteThatStartsAlsoEnds)
{
    // In the first case nothing is switched off or left: the notes must run out without help.
    constexpr struct { const char* name; const char* id; float value; } endings[] = {
        { "by itself", "root", 0.0f }, { "MIDI off", "midi", 0.0f }, { "another page", "soundWavesActive", 1.0f },
    };
    for (const auto& ending : endings)
    {
        Host host;
        host.set("lab", 1.0f);
        host.set("evtDropChannel", 3.0f);
        host.prepare();
        for (int i = 0; i < 50; ++i)
        {
            host.send(MidiMessage::noteOn(1, 50 + i % 7, 0.9f));
            // The same key twice, so that a pitch is struck again while it may still sound.
            // Pitches run from 50 to 56 and return every seventh round.
            host.send(MidiMessage::noteOn(1, 50 + i % 7, 0.9f));
            host.render(997, 64);
        }
        EXPECT_GT(host.notes.size(), 90u);
        // Without a note still sounding, the ending below would prove nothing.
        EXPECT_GT(soundingNotes(host.notes), 0);

        host.set(ending.id, ending.value);
        // Notes left alone get 9600 samples to run out; the other two endings have 64. The
        // std::string makes == compare the text and not the addresses.
        host.render(ending.id == std::string("root") ? 9600 : 64, 64);
        EXPECT_EQ(soundingNotes(host.notes), 0) << ending.name;
    }
}

TEST(Midi, noNoteHangsWhereTheHostInterrupts)
{
    for (const bool byBypass : { true, false })
    {
        Host host;
        host.set("lab", 1.0f);
        host.set("evtDropChannel", 3.0f);
        host.prepare();
        host.send(MidiMessage::noteOn(1, 60, 0.9f));
        host.render(64);
        EXPECT_EQ(soundingNotes(host.notes), 1);
        // While bypassed, the key 62 must not start a note, and 60 must end.
        host.bypassed = byBypass;
        if (byBypass)
            host.send(MidiMessage::noteOn(1, 62, 0.9f));
        else
            host.prepare();    // as for another sample rate
        host.render(64);
        EXPECT_EQ(soundingNotes(host.notes), 0) << (byBypass ? "bypassed" : "prepared again");
    }
}

TEST(Midi, soundsOnceAtATimeAndAsHardAsTheEvent)
{
    Host host;
    host.set("evtWallChannel", 5.0f);
    host.set("run", 0.0f);
    host.prepare();
    host.render(1);
    host.inside.schedule({ .energy = 1.0f, .note = 60 });
    host.inside.schedule({ .energy = 100.0f, .note = 60 });    // in the same sample
    // Two events of one pitch in one sample would start a note twice, so one goes out.
    ASSERT_EQ(host.inside.notes().size(), 1u);
    EXPECT_EQ(host.inside.notes()[0].getVelocity(), 40);
    EXPECT_EQ(host.inside.notes()[0].getChannel(), 5);
}

TEST(Midi, keysAreHeldByChannel)
{
    Host host;
    host.set("chord", 1.0f);
    host.set("run", 0.0f);
    host.set("evtWallChannel", 1.0f);
    host.prepare();
    // The pitch 61 is held on both channels. The last message must release 61 and 66 on channel 2
    // alone; a release by pitch would also lose the 61 of channel 1.
    for (const auto& message : { MidiMessage::noteOn(1, 61, 0.5f), MidiMessage::noteOn(2, 61, 0.5f),
                                 MidiMessage::noteOn(2, 66, 0.5f), MidiMessage::allNotesOff(2) })
        host.send(message);
    host.render(64);
    host.inside.schedule({ .note = 66 });
    // Sent after the event became a note, so the check below still sees the chord.
    host.send(MidiMessage::noteOff(1, 61));
    EXPECT_EQ(host.inside.notes().back().getNoteNumber(), 61) << "only the key of channel 1 is left";
    host.render(64);
    host.inside.schedule({ .note = 66 });
    EXPECT_EQ(host.inside.notes().back().getNoteNumber(), 66) << "without a chord a note keeps its pitch";
}

TEST(Midi, keysThrowSpheresUnlessTheyChooseTheChord)
{
    for (const bool chord : { false, true })
    {
        Host host;
        host.set("chord", chord ? 1.0f : 0.0f);
        host.prepare();
        host.render(64);
        // The index of the next body too, which is how the thrown sphere is found.
        const int before = host.inside.world().count;
        host.send(MidiMessage::noteOn(1, 61, 0.5f));
        host.render(64);
        ASSERT_EQ(host.inside.world().count, before + (chord ? 0 : 1));
        EXPECT_TRUE(chord || host.inside.world().bodies[before].position.x < -1.0f) << "C sharp flies on the left";
        EXPECT_TRUE(host.notes.empty()) << "the host does not get its own notes back";
    }
}

TEST(Midi, tellsHowABodyMoves)
{
    Host host;
    host.set("motionCC", 1.0f);
    host.set("motionBody", 2.0f);
    host.set("motionCCStart", 40.0f);
    host.set("gravity", 0.0f);
    host.prepare();
    host.render(1);
    // Takes the second body away, which motionBody points to.
    host.inside.world().count = 1;
    host.render(4800);
    EXPECT_TRUE(host.notes.empty()) << "there is no second body";

    ASSERT_TRUE(host.inside.world().spawn({ 2.5f, -0.775f }, {}, 60, 0.2f));
    host.render(4800);
    ASSERT_EQ(host.notes.size(), 5u) << "a body at rest is told once";
    // Values run to 127 with the middle near 64: x = 2.5 gives 95. y grows downwards, so -0.775
    // gives 79, also above 64.
    constexpr int values[] = { 95, 79, 0, 0, 64 };             // on the right, and above the middle
    for (int k = 0; k < 5; ++k)
    {
        EXPECT_EQ(host.notes[(std::size_t) k].message.getControllerNumber(), 40 + k);
        EXPECT_EQ(host.notes[(std::size_t) k].message.getControllerValue(), values[k]);
    }
}
} // namespace kelmo
