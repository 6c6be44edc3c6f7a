// What simulations report is heard: in time with the song, in the right notes, and alike in every host.
#include "support/Allocations.h"
#include "support/Host.h"

#include <cmath>
#include <limits>
#include <numbers>

namespace kelmo
{
namespace
{
struct Setting
{
    const char* id;
    float value;
};

std::vector<int> noteNumbers(const std::vector<juce::MidiMessage>& messages)
{
    std::vector<int> numbers;
    for (const auto& message : messages)
        if (message.isNoteOn())
            numbers.push_back(message.getNoteNumber());
    return numbers;
}

// The tank answers a key with an event at that moment, and sends its note: the first one to come out tells the wait.
std::int64_t samplesUntilHeard(float quantize, bool playing, double beat)
{
    // The settings stand before prepare(), so the first block already runs with them. A second of
    // audio is longer than the longest wait expected below, 27000 samples, so -1 means that no
    // note came at all.
    Host host;
    host.set("lab", 1.0f);
    host.set("quantize", quantize);
    host.set("evtDropChannel", 1.0f);
    host.playing = playing;
    host.beat = beat;
    host.prepare();
    host.send(juce::MidiMessage::noteOn(1, 60, 1.0f));
    host.render(48000);
    return host.notes.empty() ? -1 : host.notes.front().time;
}
} // namespace

TEST(Events, waitForTheSong)
{
    // The values of the "quantize" parameter, in its own order. Other tests write them as bare
    // numbers: 1 for the next sixteenth, 3 for the nearest.
    enum { free, next16, nextTriplet, nearest16, nearestTriplet };
    // A beat lasts 24000 samples. From 1.01 to the sixteenth at 1.25 it is 0.24 beats, or 5760
    // samples; from 1.5 to the third of a beat at 1.6667 it is 4000. The nearest grid point may
    // lie in the past, so that mode delays everything by 24000: from 1.1 back to 1.0 makes 24000 -
    // 2400 = 21600, and from 1.125 up to 1.25 makes 24000 + 3000 = 27000.
    constexpr struct { const char* name; int quantize; bool playing; double beat; int wait; } cases[] = {
        { "free", free, true, 1.1, 0 },
        { "next sixteenth", next16, true, 1.01, 5760 },
        { "already on the grid", next16, true, 1.0, 0 },
        { "next triplet", nextTriplet, true, 1.5, 4000 },
        { "back to the nearest sixteenth", nearest16, true, 1.1, 21600 },
        { "half way goes up", nearest16, true, 1.125, 27000 },
        { "nearest without a tempo", nearest16, false, 0.0, 24000 },
        { "next without a tempo", next16, false, 0.0, 0 },
    };
    for (const auto& c : cases)
        EXPECT_EQ(samplesUntilHeard((float) c.quantize, c.playing, c.beat), c.wait) << c.name;
}

TEST(Events, areForgottenWhenTheSongJumps)
{
    Host host;
    host.set("quantize", 1.0f);
    // The simulation stands still, so that the one event below is the only one that could be
    // struck.
    host.set("run", 0.0f);
    host.playing = true;
    host.beat = 8.01;
    host.prepare();
    host.render(64);
    host.inside.schedule({ .energy = 1.0f });
    // The event was waiting for beat 8.25, less than 5760 samples away. The 24000 rendered after
    // the jump would be enough to let it out if it were still in the queue.
    host.beat = 4.0;
    host.render(24000);
    EXPECT_EQ(host.inside.snapshot().struckCount, 0u);
}

TEST(Events, soundAtOnceWhenTooManyWait)
{
    Host host;
    host.set("quantize", 1.0f);
    host.set("run", 0.0f);
    host.playing = true;
    host.beat = 1.1;
    host.prepare();
    // One sample tells the processor where the song is. Without it the events would be scheduled
    // before it knows the beat.
    host.render(1);
    for (int i = 0; i < 600; ++i)
        host.inside.schedule({ .energy = 1.0f });
    // The queue holds 512 events, so 600 - 512 = 88 are struck without waiting. None is lost: from
    // 1.1 to the sixteenth at 1.25 it is 3600 samples, so the 5000 below bring out the rest.
    EXPECT_EQ(host.inside.snapshot().struckCount, 88u);
    host.render(5000);
    EXPECT_EQ(host.inside.snapshot().struckCount, 600u);
}

TEST(Events, areShownButNotHeardWhenSwitchedOff)
{
    Host host;
    host.set("evtPeg", 0.0f);
    host.prepare();
    host.render(1);
    // Counted from here, as the first sample may already have brought events of its own.
    const std::uint64_t shown = host.inside.snapshot().scheduledCount;
    host.inside.schedule({ .energy = 1.0f, .contact = Contact::peg });
    host.inside.schedule({ .energy = 1.0f, .contact = Contact::wall, .role = collisionRole });
    EXPECT_EQ(host.inside.snapshot().scheduledCount, shown + 2);
    // The list of shown events is a ring of 32, written at the count modulo 32. The first event
    // went to shown % 32, the second to the place behind it, and -1 there says that it has no
    // note.
    EXPECT_EQ(host.inside.snapshot().scheduledEvents[(shown + 1) % 32].note, -1);
    EXPECT_EQ(host.inside.snapshot().struckCount, 0u);
}

// Sectors count from 0 but the ids from 1: sector 0 is voiced by sideVoicing1, sector 2 by
// sideVoicing3 and wallNote3. An impact without a contact counts as a wall.
TEST(Events, playTheNotesOfTheirSide)
{
    const struct
    {
        const char* name;
        std::vector<Setting> settings;
        Impact impact;
        // All notes in the order they go out. The major triad on 64 adds 4 and 7 semitones, giving
        // 68 and 71; kept in the scale, its third moves down to 67.
        std::vector<int> notes;
    } cases[] = {
        { "own note", {}, { .note = 61 }, { 61 } },
        { "in the scale", { { "constrainExplicit", 1 } }, { .note = 61 }, { 60 } },
        { "major triad", { { "sideVoicing1", 1 } }, { .note = 64, .sector = 0 }, { 64, 68, 71 } },
        { "triad in the scale", { { "sideVoicing1", 1 }, { "constrainExplicit", 1 } }, { .note = 64, .sector = 0 },
          { 64, 67, 71 } },
        { "drum", { { "sideVoicing3", 3 } }, { .note = 64, .sector = 2 }, { 42 } },
        { "drum with a note", { { "sideVoicing3", 3 }, { "wallNote3", 50 } }, { .sector = 2 }, { 50 } },
        { "note of the type", { { "evtWallNote", 33 } }, { .note = 64 }, { 33 } },
        { "supernova", { { "evtNovaChannel", 1 } }, { .note = 60, .contact = Contact::nova }, { 60, 67, 72 } },
        { "spark", { { "evtSphereChannel", 1 }, { "sparkDrum", 37 } },
          { .note = 64, .contact = Contact::sphere, .role = collisionRole }, { 37 } },
    };
    for (const auto& c : cases)
    {
        Host host;
        host.set("scale", 3.0f);
        host.set("evtWallChannel", 1.0f);
        for (const Setting& setting : c.settings)
            host.set(setting.id, setting.value);
        host.prepare();
        host.render(1);
        host.inside.schedule(c.impact);
        // Read right after scheduling, without rendering another block: events that need not wait
        // leave their notes at once.
        EXPECT_EQ(noteNumbers(host.inside.notes()), c.notes) << c.name;
    }
}

// The more special choice wins: the instrument for everything gives way to the one the event asks
// for, that to the route of its type, and that to the ring it passed. So 4 means the string in an
// impact, but instrument 3, the gong, in a route.
TEST(Events, playTheInstrumentThatIsChosenForThem)
{
    // A route's first item is "Global", so its numbers are one higher.
    const struct { const char* name; std::vector<Setting> settings; Impact impact; double overtone; } cases[] = {
        { "fork for everything", { { "instrument", 2 } }, {}, 6.27 },
        { "the event asks for a string", { { "instrument", 2 } }, { .instrument = 4 }, 2.01 },
        { "its type plays the gong", { { "evtWallInstrument", 4 } }, { .instrument = 4 }, 1.37 },
        { "its ring sounds like water", { { "evtWallInstrument", 4 }, { "middleGateTimbre", 6 } }, { .gate = 1 },
          1.51 },
    };
    for (const auto& c : cases)
    {
        Host host;
        for (const Setting& setting : c.settings)
            host.set(setting.id, setting.value);
        host.prepare();
        host.render(1);
        host.inside.schedule(c.impact);
        // A partial is a turning pointer, whose angle per sample is proportional to its frequency.
        // The second angle divided by the first is the overtone's ratio, which tells the
        // instruments apart whatever the note. A common factor on s and c cancels out in atan2.
        const auto angle = [&](std::size_t k)
        {
            const Partial& partial = host.inside.voices()[0].partials[k];
            return std::atan2(partial.s, partial.c);
        };
        EXPECT_NEAR(angle(1) / angle(0), c.overtone, 0.001) << c.name;
    }
}

TEST(Events, runUpAChord)
{
    Host host;
    host.set("evtWallChannel", 1.0f);
    host.set("midi", 1.0f);
    host.prepare();
    host.render(1);
    // Takes the bodies out of the world, so that no collision mixes its notes into the run.
    host.inside.world().count = 0;
    host.inside.schedule({ .energy = 9.0f, .note = 48, .role = arpeggioRole });
    host.render(12000);

    std::vector<std::pair<std::int64_t, int>> run;
    for (const Host::Note& note : host.notes)
        if (note.message.isNoteOn())
            run.emplace_back(note.time, note.message.getNoteNumber());
    // The steps are 2736 samples long and count from the single sample rendered before: 1 + 2736 =
    // 2737, then 5473 and 8209. The times are exact, so the run must not be rounded to the start
    // of a block.
    const std::vector<std::pair<std::int64_t, int>> expected { { 2737, 64 }, { 5473, 67 }, { 8209, 72 } };
    EXPECT_EQ(run, expected);
}

TEST(Events, ofOneKindAreSpacedOnTheExperimentsPageOnly)
{
    for (const bool experiments : { false, true })
    {
        Host host;
        host.set("workshopActive", experiments ? 1.0f : 0.0f);
        host.set("run", 0.0f);
        host.prepare();
        host.render(1);
        // The rendering sits in the loop's last part, so the events come 4800 samples apart. On
        // the Experiments page the second comes too soon after the first and is dropped, while the
        // third is late enough.
        for (int i = 0; i < 3; ++i, host.render(4800))
            host.inside.schedule({ .energy = 1.0f, .contact = Contact::optReflect });
        EXPECT_EQ(host.inside.snapshot().struckCount, experiments ? 2u : 3u);
    }
}

// Hosts choose their own block sizes and may change them, so nothing audible may depend on where a
// block ends. The sizes include a single sample, an odd number and one far larger than the rest.
TEST(Sound, isTheSameInBlocksOfAnySize)
{
    constexpr struct { const char* name; float lab, instrument, motionTarget, wind; } pages[] = {
        { "Particle Lab", 0, 0, 0, 0 }, { "Particle Lab, resonators", 0, 1, 0, 0 }, { "Wave Tank", 1, 1, 0, 0 },
        { "Particle Lab, as a body moves", 0, 0, 1, 20 },
    };
    for (const auto& page : pages)
    {
        std::vector<float> reference;
        for (const int blockSize : { 512, 1, 64, 511, 4096 })
        {
            Host host;
            host.set("lab", page.lab);
            host.set("instrument", page.instrument);
            host.set("motionTarget", page.motionTarget);
            host.set("wind", page.wind);
            host.prepare();
            host.act(ActionKind::dropBall);
            host.send(juce::MidiMessage::noteOn(1, 64, 0.8f));
            host.render(60000, blockSize);
            // The first size, 512, provides the reference and is compared with itself; the others
            // are measured against it.
            if (reference.empty())
                reference = host.left;
            // Silence would be alike in every block size too, so there has to be something to
            // hear.
            EXPECT_GT(*std::max_element(host.left.begin(), host.left.end()), 0.001f) << page.name;
            // Compared bit for bit. Anything worked out once per block, such as a glide or a level
            // that follows the body, would show up here.
            EXPECT_EQ(host.left, reference) << page.name << " in blocks of " << blockSize;
        }
    }
}

TEST(Sound, comesWholeAndLaterWhileEventsLandOnTheNearestGridPoint)
{
    const auto play = [](float quantize)
    {
        Host host;
        host.set("lab", 1.0f);
        host.set("space", 0.0f);
        host.set("quantize", quantize);
        host.prepare();
        host.send(juce::MidiMessage::noteOn(1, 64, 0.8f));
        host.render(72000);
        return host.left;
    };
    const std::vector<float> free = play(0.0f), nearest = play(3.0f);
    EXPECT_TRUE(std::all_of(nearest.begin(), nearest.begin() + 24000, [](float sample) { return sample == 0.0f; }));
    // The same samples, 24000 later: the last 48000 of one run against the first 48000 of the
    // other. The delay must neither colour the sound nor cut off its beginning.
    EXPECT_TRUE(std::equal(nearest.begin() + 24000, nearest.end(), free.begin()));
}

TEST(Sound, fadesOutWhereSomethingCutsIt)
{
    constexpr struct { const char* page; const char* change; float value; } cuts[] = {
        { "lab", "run", 0 }, { "lab", "lab", 0 }, { "soundWavesActive", "soundWavesActive", 0 },
        { "lab", "waveExperiment", 0 }, { "lab", "bypass", 1 },
    };
    for (const auto& cut : cuts)
    {
        Host host;
        host.set(cut.page, 1.0f);
        host.set("waveExperiment", 5.0f);    // the plate, which hums on
        host.set("waveEventMix", 0.0f);
        host.set("soundListen", 1.0f);
        host.set("space", 0.0f);
        host.prepare();
        host.send(juce::MidiMessage::noteOn(1, 60, 0.8f));
        // The cut has to fall where the wave is away from zero, which the check below makes sure
        // of. From more than 0.02, a sudden stop would be a step four times as large as the 0.005
        // allowed.
        host.render(48055);
        const std::size_t end = host.left.size();
        EXPECT_GT(std::abs(host.left[end - 1]), 0.02f) << cut.page;

        // The bypass belongs to the host and is no parameter, so its name in the table only
        // selects this branch.
        host.bypassed = cut.change == std::string("bypass");
        if (!host.bypassed)
            host.set(cut.change, cut.value);
        host.render(4800);
        EXPECT_LT(host.largestStep(end), 0.005f) << cut.page << ", " << cut.change;
        // A tenth of a second after the cut the fade has to be over, and not merely be smooth.
        EXPECT_NEAR(host.left.back(), 0.0f, 1.0e-4f) << cut.page << ", " << cut.change;
    }
}

TEST(Sound, goesOnWithoutAClick)
{
    // On a plate that hums on and on, and behind what leads up to the cut.
    struct Case
    {
        const char* name;
        void (*before)(Host&);
        void (*cut)(Host&);
    };
    constexpr auto nothing = [](Host&) {};
    const Case cases[] = {
        { "after a pause", [](Host& host) { host.set("run", 0.0f); }, [](Host& host) { host.set("run", 1.0f); } },
        { "back on the page", [](Host& host) { host.set("lab", 0.0f); }, [](Host& host) { host.set("lab", 1.0f); } },
        { "with a pose", [](Host& host) { host.act(ActionKind::savePose); },
          [](Host& host) { host.act(ActionKind::recallPose); } },
        { "in a cleared tank", nothing, [](Host& host) { host.act(ActionKind::clearTank); } },
        { "behind a new wall", nothing,
          [](Host& host) { host.act(ActionKind::addTankBarrier, { 1.0f, 1.0f }, 0, { 2.0f, 1.0f }); } },
        { "in a new scene", nothing, [](Host& host) { host.processor->requestRestart(Restart::byPlayer); } },
    };
    for (const float quantize : { 0.0f, 3.0f })    // at 3 the hum comes half a second later, and so do its cuts
        for (const auto& c : cases)
        {
            Host host;
            for (const char* id : { "lab", "plateSustain" })
                host.set(id, 1.0f);
            host.set("waveExperiment", 5.0f);
            host.set("waveEventMix", 0.0f);
            host.set("quantize", quantize);
            host.prepare();
            host.act(ActionKind::excite, { 0.5f, 0.5f });
            host.render(72053);
            c.before(host);
            host.render(28853);
            const std::size_t begin = host.left.size();
            c.cut(host);
            // Must be longer than the 24000 samples by which quantize 3 delays the sound, or the
            // cut would not have reached the output when the steps are measured.
            host.render(28800);
            EXPECT_LT(host.largestStep(begin), 0.005f) << c.name << ", quantize " << quantize;
        }
}

// Plays the same chord twice, with and without the change, and demands equal samples. A fade meant
// for the tank or for a jump of the song must not reach voices that ring on.
TEST(Sound, ofAChordIsNotTouchedWhereNothingCutsIt)
{
    struct Case
    {
        const char* name;
        std::vector<Setting> settings;
        void (*change)(Host&);
    };
    const Case cases[] = {
        { "at every loop of the song", { { "run", 0.0f }, { "quantize", 3.0f } }, [](Host& host) { host.beat = 0.0; } },
        { "with another timing", { { "run", 0.0f } }, [](Host& host) { host.set("quantize", 3.0f); } },
        { "with a pause in the tank", { { "lab", 1.0f } }, [](Host& host) { host.set("run", 0.0f); } },
        { "behind a new wall", { { "lab", 1.0f } },
          [](Host& host) { host.processor->post({ ActionKind::addTankBarrier, { 1.0f, 1.0f }, 0, { 2.0f, 1.0f } }); } },
    };
    for (const auto& c : cases)
    {
        const auto play = [&c](bool changes)
        {
            Host host;
            host.playing = true;
            for (const auto& [id, value] : c.settings)
                host.set(id, value);
            host.prepare();
            host.render(1);
            for (const int note : { 60, 64, 67 })
                host.inside.schedule({ .energy = 1.0f, .note = note });
            // With the one sample before, this makes 36000, so index 36000 is the first sample
            // behind the change.
            host.render(35999);
            if (changes)
                c.change(host);
            host.render(4800);
            return host.left;
        };
        const std::vector<float> changed = play(true);
        // The chord must still be heard there, or two silent runs would pass as equal.
        EXPECT_GT(std::abs(changed[36000]), 0.001f) << c.name;
        EXPECT_EQ(changed, play(false)) << c.name;
    }
}

// A value that is not a number spreads through each sum and filter it enters and would stay there
// for good. So the output must remain finite, and a proper event must be heard afterwards.
TEST(Sound, survivesWhatIsNoNumber)
{
    // Static, so that the functions in the table can use it without a capture.
    static constexpr float none = std::numeric_limits<float>::quiet_NaN();
    const struct { const char* name; float lab; void (*spoil)(Host&); } cases[] = {
        { "an event", 0, [](Host& host) { host.inside.schedule({ .energy = none, .note = 60 }); } },
        { "the water", 1, [](Host& host) { host.inside.waveLab().audio.height.fill(none); } },
        { "the surface", 1, [](Host& host) { host.inside.waveLab().visual.height.fill(none); } },
        { "the body that steers the level", 0, [](Host& host) { host.inside.world().bodies[0].position.y = none; } },
    };
    for (const auto& c : cases)
    {
        Host host;
        host.set("lab", c.lab);
        host.set("motionTarget", 1.0f);
        // The particles stand still and the tank runs. A standing body keeps its spoiled position,
        // while the spoiled water has to be worked on to do any harm.
        host.set("run", c.lab);
        host.prepare();
        host.render(4800);
        c.spoil(host);
        host.render(4800);
        host.inside.schedule({ .energy = 9.0f, .note = 60 });
        host.render(4800);
        const auto isNumber = [](float sample) { return std::isfinite(sample); };
        EXPECT_TRUE(std::all_of(host.left.begin(), host.left.end(), isNumber)) << c.name;
        // Only the last 4800 samples count here, behind the good event. Output that was simply
        // silenced for ever would be finite too, but fails this.
        EXPECT_GT(*std::max_element(host.left.end() - 4800, host.left.end()), 0.01f) << c.name;
    }
}

TEST(Sound, followsTheMotionOfABody)
{
    enum { off, heightToLevel, speedToAmbience, energyToDecay, heightToFilter };
    // Returns the sum of all absolute samples in the half second after one strike. It is only good
    // for comparing runs with each other, as it has no unit.
    const auto loudness = [](int target, Vec position, Vec velocity)
    {
        Host host;
        host.set("motionTarget", (float) target);
        host.set("instrument", 4.0f);
        host.set("space", target == speedToAmbience ? 1.0f : 0.0f);
        host.prepare();
        host.render(1);
        Body& body = host.inside.world().bodies[0];
        body.position = position;
        body.velocity = velocity;
        // Stops the world after the body has been placed, so that it keeps this position and
        // velocity while the sound follows them.
        host.set("run", 0.0f);
        host.render(4800);    // the motion glides to its place
        host.inside.schedule({ .energy = 9.0f, .note = 72 });
        const std::size_t begin = host.left.size();
        host.render(24000);
        double sum = 0.0;
        for (std::size_t i = begin; i < host.left.size(); ++i)
            sum += std::abs(host.left[i]);
        return sum;
    };
    // The y axis points down, so the top of the world is at -3.1.
    constexpr Vec top { 0.0f, -3.1f }, bottom { 0.0f, 3.1f }, fast { 10.0f, 0.0f };
    const double plain = loudness(off, top, fast);
    // The top raises the level to 1.25 and the bottom lowers it to 0.25 of the plain sound. The
    // filter, by contrast, leaves the top nearly as it was and only takes from the bottom.
    EXPECT_NEAR(loudness(heightToLevel, top, {}) / plain, 1.25, 0.001);
    EXPECT_NEAR(loudness(heightToLevel, bottom, {}) / plain, 0.25, 0.001);
    EXPECT_NEAR(loudness(heightToFilter, top, {}) / plain, 1.0, 0.1);
    EXPECT_LT(loudness(heightToFilter, bottom, {}) / plain, 0.5);
    // Position and target are alike on both sides, so only the speed, 10 against 0, can make the
    // difference. The same holds for the decay below.
    EXPECT_GT(loudness(speedToAmbience, top, fast), 1.2 * loudness(speedToAmbience, top, {}));
    EXPECT_GT(loudness(energyToDecay, top, fast), 1.2 * loudness(energyToDecay, top, {}));
}

TEST(Sound, takesNoMemory)
{
    for (const float lab : { 0.0f, 1.0f })
    {
        Host host;
        host.set("lab", lab);
        host.set("quantize", 3.0f);
        host.set("evtWallChannel", 1.0f);
        host.set("evtDropChannel", 1.0f);
        host.set("motionCC", 1.0f);
        host.prepare();
        juce::AudioBuffer<float> audio(2, 512);
        juce::MidiBuffer midi;
        host.processor->processBlock(audio, midi);    // grows the host's buffer, once
        // Notes from 48 to 71 in turn, one in every block, keep voices, delayed events and
        // outgoing messages busy at once. The message is added outside the counted call, since
        // filling the buffer may itself take memory.
        for (int block = 0; block < 200; ++block)
        {
            midi.clear();
            midi.addEvent(juce::MidiMessage::noteOn(1, 48 + block % 24, 0.8f), 100);
            EXPECT_EQ(allocationsOf([&] { host.processor->processBlock(audio, midi); }), 0);
        }
    }
}

TEST(Sound, staysUnderItsCeilingInMonoAndStereo)
{
    for (const int channels : { 1, 2 })
    {
        Host host(48000.0, channels);
        host.set("gain", 6.0f);
        host.set("run", 0.0f);
        host.prepare();
        host.render(64);
        for (int i = 0; i < 60; ++i)
            host.inside.schedule({ .energy = 100.0f, .note = 60, .contact = Contact::sphere, .instrument = 1 });
        host.render(24000);
        // Holds from both sides: the 60 loud events must reach the ceiling, and the output must
        // not pass 0.95. Only the upper half of the left channel's wave is looked at.
        EXPECT_NEAR(*std::max_element(host.left.begin(), host.left.end()), 0.94f, 0.01f) << channels << " channels";
    }
}

TEST(WorldClock, slowsDownForAMomentAfterABurst)
{
    for (const bool slows : { false, true })
    {
        Host host;
        host.set("shape", 6.0f);
        host.set("gravity", 0.0f);
        host.set("autoSlow", slows ? 1.0f : 0.0f);
        host.prepare();
        host.render(1);
        host.inside.world().count = 0;
        // The three start at the same height with the same speed and no gravity, so they arrive
        // together and make a burst.
        for (const float x : { -1.5f, 0.0f, 1.5f })
            host.inside.world().spawn({ x, 2.0f }, { 0.0f, 3.0f }, 60, 0.2f);
        host.render(48000);
        EXPECT_GE(host.inside.snapshot().struckCount, 3u);
        // The world takes 360 steps a second. The slowdown costs 0.66 * 0.36 * 360, about 85.5
        // steps, so about 274.5 are left in the second rendered.
        EXPECT_NEAR((double) host.inside.world().steps, slows ? 360.0 - 0.66 * 0.36 * 360.0 : 360.0, 1.0);
    }
}

TEST(WorldClock, turnsGravityWithTheSong)
{
    constexpr float half = std::numbers::pi_v<float>;
    // Sync 1 turns gravity over at every beat: upside down at 1.5, back at 2.5. Sync 2 makes one
    // turn in four beats, counted from the start of the bar: beat 1 is a quarter turn, beat 3 is
    // three quarters, written as -half / 2. In the last case the bar starts at 3, so beat 4 is a
    // quarter turn again.
    constexpr struct { float sync; double beat; float angle; double barStart = 0.0; } cases[] = {
        { 0, 1.5, 0 }, { 1, 0.5, 0 }, { 1, 1.5, half }, { 1, 2.5, 0 }, { 2, 1.0, half / 2 }, { 2, 3.0, -half / 2 },
        { 2, 4.0, half / 2, 3.0 },
    };
    for (const auto& c : cases)
    {
        Host host;
        host.set("gravitySync", c.sync);
        host.playing = true;
        host.beat = c.beat;
        host.barStart = c.barStart;
        host.prepare();
        // One short block, because the song goes on while it is rendered. 200 samples are 1/120 of
        // a beat, which turns sync 2 by about 0.013, still within the 0.02 allowed.
        host.render(200, 200);
        EXPECT_NEAR(host.inside.world().controls.angle, c.angle, 0.02f) << c.sync << " at beat " << c.beat;
    }
}
} // namespace kelmo
