// The Experiments page as a host hears it: which notes come at which sample.
#include "tests/support/Host.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace kelmo
{
namespace
{
// A host with the Experiments page open. The switches come first, so a test's own settings can
// override them, and prepare comes last, when the values stand.
struct Page : Host
{
    explicit Page(const std::vector<std::pair<const char*, float>>& settings, double rate = 48000.0) : Host(rate)
    {
        for (const char* id : { "workshopActive", "midi" })
            set(id, 1.0f);
        set("workshopCueDensity", 0.0f);
        for (const auto& [id, value] : settings)
            set(id, value);
        prepare();
    }
    // A block in which a host's line ends, perhaps between two steps: the next block finds the parameter on one of them.
    void endLine(const char* id, float end)
    {
        auto* const parameter = processor->parameters.getParameter(id);
        // The host speaks in values from 0 to 1. convertTo0to1 does not round to the parameter's
        // steps, so an end such as 20.1234 arrives between two of them.
        const float point = parameter->getNormalisableRange().convertTo0to1(end);
        // The order matters: the point at sample 100 must be queued before the block of 512 is
        // rendered, and the automation is closed after it.
        processor->beginNativeAutomation(512);
        processor->appendNativeAutomation(parameter, 100, point);
        parameter->setValueNotifyingHost(point);
        render(512);
        processor->finishNativeAutomation();
    }
    // Each as note@sample, and in which order.
    std::string played(int samples)
    {
        // Sample times count from the start of the page and not from this call: after 4800 silent
        // samples a note at the next block's first sample reads 4800.
        render(samples);
        std::string line;
        for (const Note& note : noteOns())
            line += std::to_string(note.message.getNoteNumber()) + "@" + std::to_string(note.time) + " ";
        return line;
    }
};
} // namespace

TEST(Workshop, theRingsKeepTime)
{
    // In 96000 samples, 2 s, note 67 comes five times, every 19200, and note 60 four times, every
    // 24000. With 76 and 48, which come once at the end where the rings meet, that makes 11.
    Page page({ { "workshopMode", 1.0f } });
    EXPECT_EQ(page.played(96000), "67@19199 60@23999 67@38399 60@47999 67@57599 60@71999 67@76799 "
                                  "60@95999 67@95999 76@95999 48@95999 ");
    const auto notes = page.noteOns();
    ASSERT_EQ(notes.size(), 11u);
    EXPECT_EQ(notes[0].message.getVelocity(), 69);
    EXPECT_EQ(notes[9].message.getVelocity(), 88) << "the first pulse of a ring is louder";
    EXPECT_EQ(notes[10].message.getVelocity(), 83);
}

TEST(Workshop, theRingsBeginWithTheSong)
{
    Page page({ { "workshopMode", 1.0f }, { "rhythmSync", 1.0f } });
    EXPECT_EQ(page.played(4800), "") << "they wait for the host";
    // Playing starts at beat 0, so the rings sound together on the first sample of this block and
    // not a full round later.
    page.playing = true;
    page.beat = 0.0;
    EXPECT_EQ(page.played(512), "60@4800 67@4800 76@4800 48@4800 ");
}

// Each from the moment when it opens, with a key at its first sample where there is one.
TEST(Workshop, theRoomsSoundAtTheirMoments)
{
    // 46080 / 128 = 360 steps a second. At 48000 a step would be 133 1/3 samples, and its edges
    // would fall between samples.
    constexpr double slower = 46080.0;     // a step of a room is 128 samples then
    const struct
    {
        std::vector<std::pair<const char*, float>> settings;
        int key;
        double rate;
        int samples;
        const char* notes;
    } cases[] = {
        { { { "workshopExtended", 2 } }, -1, 48000.0, 42000, "60@14533 72@14533 52@41333 64@41333 " },
        { { { "workshopCanal", 1 } }, -1, 48000.0, 240000, "64@33279 52@69439 76@103679 71@137919 " },
        { { { "workshopProbe", 1 } }, -1, slower, 259500, "60@64767 67@129535 60@194175 67@258943 " },
        { { { "workshopProbe", 1 }, { "probePreset", 2 } }, -1, slower, 550000, "" },          // at rest: "L4 Trojan"
        { { { "workshopSeismic", 1 } }, 100, slower, 204000,
          "100@0 116@81279 110@88575 113@118527 104@139391 98@151679 101@203135 119@203135 " },
        { { { "workshopElectric", 1 }, { "electricGrounded", 1 } }, 63, slower, 100000, "59@0 43@17023 " },
        { { { "workshopElectric", 1 }, { "electricGrounded", 0 } }, 63, slower, 100000, "59@0 " },
        { { { "workshopStirling", 1 } }, -1, 48000.0, 84000,
          "76@9333 67@28800 72@32800 60@65733 55@69733 79@73866 76@83200 " },
        { { { "workshopZeeman", 1 } }, 60, 48000.0, 54000, "61@33466 64@43733 67@53866 " },
        { { { "workshopDecay", 1 }, { "evtDecayGammaChannel", 0 } }, -1, 48000.0, 39200,
          "60@933 60@3600 60@5466 67@5866 60@11066 60@13466 67@14266 60@14933 60@23866 67@39066 " },
    };
    for (const auto& [settings, key, rate, samples, notes] : cases)
    {
        Page page(settings, rate);
        // A key of -1 means none. The key need not be the note heard: key 63 gives 59 at sample 0
        // in the electric room, and key 60 in the Zeeman room is first answered at sample 33466.
        if (key >= 0)
            page.send(juce::MidiMessage::noteOn(1, key, 1.0f));
        EXPECT_EQ(page.played(samples), notes) << settings.back().first;
    }
}

TEST(Workshop, fadesOutWhereSomethingCutsARoomsSound)
{
    constexpr struct { const char* room; const char* monitor; } rooms[] = {
        { "workshopHelmholtz", "helmholtzMonitor" }, { "workshopDoppler", "dopplerMonitor" } };
    for (const auto& [room, monitor] : rooms)
        for (const std::string cut : { "Reset motion", "run", monitor })
        {
            SCOPED_TRACE(std::string(room) + ", " + cut);
            Page page({ { room, 1.0f }, { "space", 0.0f } });
            page.send(juce::MidiMessage::noteOn(1, 48, 1.0f));
            page.render(4800);
            // Goes on sample by sample until the wave is clearly away from zero, for a cut at a
            // zero crossing would make no click to find. After 96000 samples it gives up, and the
            // check of 0.02 below fails.
            while (std::abs(page.left.back()) < 0.02f && page.left.size() < 96000)
                page.render(1);
            const std::size_t end = page.left.size();
            // The largest jump between samples in the last 50 ms before the cut. Afterwards, for
            // 20 ms, no jump may reach twice that, as an abrupt fall to silence could.
            const float before = page.largestStep(end - 2400);
            EXPECT_GT(std::abs(page.left.back()), 0.02f);
            if (cut == "Reset motion")
                page.act(ActionKind::workshopGesture, {}, resetGesture);
            else
                page.set(cut, 0.0f);
            page.render(960);
            EXPECT_LT(page.largestStep(end), 2.0f * before);
        }
}

// A host may still be drawing a curve when the player strikes.
TEST(Workshop, aKeyMeetsTheSettingsOfItsMoment)
{
    for (int blocks = 1; blocks <= 12; ++blocks)
    {
        Page page({ { "workshopCycloid", 1.0f } });
        page.render(4800);
        for (int block = 0; block < blocks; ++block)
        {
            // The height climbs by 0.1 every 64 samples, up to 2.1 with twelve blocks. The key
            // follows straight after the last change, at a different moment for each length.
            page.set("cycloidHeight", 1.0f + 0.1f * (float) block);
            page.render(64);
        }
        page.send(juce::MidiMessage::noteOn(1, 60, 1.0f));
        page.render(96000);
        EXPECT_FALSE(page.noteOns().empty()) << blocks;
    }
}

TEST(Workshop, aKeyAtTheEndOfALineIsPlayedOnAlsoBehindAnotherPage)
{
    for (const bool looksAway : { false, true })
    {
        Page page({ { "workshopCircuit", 1.0f } });
        page.render(512);
        // Struck at sample 100 of the block, just where endLine lets its line end.
        page.send(juce::MidiMessage::noteOn(1, 60, 1.0f), 100);
        page.endLine("circuitOhms", 20.1234f);
        if (looksAway)
        {
            page.set("workshopActive", 0.0f);
            page.render(512);
            page.set("workshopActive", 1.0f);
        }
        page.render(96000);
        // More than one, since a single note could be the stroke alone and would not show that the
        // circuit still runs.
        EXPECT_GT(page.noteOns().size(), 1u) << looksAway;
    }
}

TEST(Workshop, whatBeginsAnewBeginsWithTheValuesThatOneSees)
{
    for (const bool opensProject : { false, true })
    {
        std::vector<float> reference;
        for (const float end : { 28.0f, 28.004f })    // which the window shows and saves as 28
        {
            Page page({ { "workshopExtended", 2.0f } });
            page.endLine("lorenzRho", end);
            juce::MemoryBlock project;
            page.processor->getStateInformation(project);
            // Two ways to begin anew, by opening the project just saved or by the reset gesture.
            // Both must drop the remainder of 0.004, which a chaotic motion would enlarge until
            // the sound differs.
            if (opensProject)
                page.processor->setStateInformation(project.getData(), (int) project.getSize());
            else
                page.act(ActionKind::workshopGesture, {}, resetGesture);
            // What sounded up to here may differ between the two ends; just the 5 s from the new
            // beginning are compared.
            page.left.clear();
            page.render(240000);
            if (reference.empty())
                reference = page.left;
            EXPECT_EQ(page.left, reference) << opensProject;
        }
    }
}

// Some rooms put off what is costly until the next picture, however long the host's blocks are.
TEST(Workshop, aLineEndsInTimeAtEveryBufferSize)
{
    constexpr struct { const char* room; const char* setting; float end; } cases[] = {
        { "workshopVortexTunnel", "flowDiameter", 18.0f }, { "workshopPaul", "paulDrive", 30.0f } };
    for (const auto& c : cases)
    {
        std::vector<float> reference;
        for (const int blockSize : { 64, 4096 })
        {
            Page page({ { c.room, 1.0f } });
            page.send(juce::MidiMessage::noteOn(1, 60, 1.0f));
            // 12000 samples are no whole number of blocks at either size: 187.5 of 64 and about
            // 2.9 of 4096. The line thus ends within a block.
            page.drawLine(c.setting, c.end, 12000, blockSize);
            page.render(96000, blockSize);
            if (reference.empty())
                reference = page.left;
            // Without this, two silent outputs would count as equal.
            EXPECT_GT(page.largestStep(1), 0.0f) << c.setting;
            EXPECT_EQ(page.left, reference) << c.setting << " in blocks of " << blockSize;
        }
    }
}

TEST(Workshop, aTunedToneStaysWhereAReadingTrembles)
{
    constexpr Observable height { "Height", "m", Timbre::soft };
    const Listening listening { .observable = &height, .level = 0.1f, .pitchClasses = 0b1111'1111'1111, .glide = 1.0f };
    LiveTone tone;
    const auto noteAt = [&](double note)               // 45, 110 Hz, is the lowest
    {
        // With the countdown at 0 the tone takes a new reading at once. The second value is the
        // place within 24 semitones above 45: note 60 gives 15 / 24 = 0.625.
        tone.countdown = 0;
        tone.next(listening, [&] { return Reading { note, (note - 45.0) / 24.0, 0.5, 0.5, 0.0 }; });
        return std::round(12.0f * std::log2(tone.frequency / 440.0f) + 69.0f);
    };
    // 60.55 would round to 61, but the tone holds its note until the reading is clearly nearer to
    // another. At 60.6 it moves, and then 60.45 no longer brings it back.
    for (const double note : { 60.4, 60.55, 60.45, 60.55 })
        EXPECT_EQ(noteAt(note), 60.0f) << note;
    EXPECT_EQ(noteAt(60.6), 61.0f) << "clearly nearer";
    EXPECT_EQ(noteAt(60.45), 61.0f);
}

TEST(Workshop, aToneThatWasLeftDoesNotComeBack)
{
    Page page({ { "workshopCircuit", 1.0f }, { "workshopListen", 1.0f } });
    page.render(24000);
    EXPECT_GT(page.largestStep(12000), 0.0f);
    page.set("workshopActive", 0.0f);
    page.set("lab", 1.0f);
    // Half a second for the tone to die away before the run is stopped.
    page.render(24000);
    const std::size_t end = page.left.size();
    page.set("run", 0.0f);
    page.render(4800);
    // A largest step of exactly 0 means a flat output: stopping the run may not let even a trace
    // of the old tone through.
    EXPECT_EQ(page.largestStep(end), 0.0f);
}
} // namespace kelmo
