// A host finds the instrument in its folder, lists its controls, moves them on the sample, and keeps its state.
#include "tests/support/Bundle.h"

#include <gtest/gtest.h>

#include <limits>

namespace kelmo
{
namespace
{
PointQueue at(vst::ParamID id, int offset, double value) { return { id, { { offset, value } } }; }

// Switches the laboratory and its sound on at the first sample, then plays twenty more blocks so
// that the tests begin with a running tone.
void startTone(Bundle& bundle)
{
    bundle.start();
    bundle.play({ at(bundle.find("Sound Waves laboratory"), 0, 1.0), at(bundle.find("Audition sound waves"), 0, 1.0) });
    for (int block = 0; block < 20; ++block)
        bundle.play();
}

TEST(HostBundle, showsWhatItIs)
{
    Bundle bundle;
    const auto& factory = bundle.module->getFactory();
    EXPECT_EQ(factory.info().vendor(), "Brevlin");
    const auto classes = factory.classInfos();
    ASSERT_GE(classes.size(), 2u);    // the framework adds one that tells which older plug-ins this one replaces
    EXPECT_EQ(classes[0].category(), "Audio Module Class");
    EXPECT_EQ(classes[0].name(), "Quorvane");
    EXPECT_EQ(classes[0].subCategoriesString(), "Instrument|Synth");
    EXPECT_EQ(classes[0].version(), "5.2.0");
    EXPECT_EQ(classes[1].category(), "Component Controller Class");

    constexpr struct { vst::MediaType type; vst::BusDirection direction; int buses, channels; } layout[] = {
        { vst::kAudio, vst::kInput, 0, 0 },
        { vst::kAudio, vst::kOutput, 1, 2 },
        { vst::kEvent, vst::kInput, 1, 16 },
        { vst::kEvent, vst::kOutput, 1, 16 },
    };
    for (const auto& row : layout)
    {
        ASSERT_EQ(bundle.component->getBusCount(row.type, row.direction), row.buses);
        vst::BusInfo bus {};
        // Where there is no bus there is nothing to ask, and the zeroed struct gives the 0
        // channels that the table expects.
        if (row.buses == 1)
            bundle.component->getBusInfo(row.type, row.direction, 0, bus);
        EXPECT_EQ(bus.channelCount, row.channels);
    }
}

// These positions are fixed, so a new parameter must not be put in before them.
TEST(HostBundle, listsItsParametersAndThenTheBypass)
{
    Bundle bundle;
    constexpr struct { int index; const char* title; } places[] = {
        { 0, "Chamber shape" }, { 26, "Wall contact" }, { 2025, "Waveguide MIDI pitch lock" } };
    for (const auto& place : places)
        EXPECT_EQ(plainText(bundle.parameter(place.index).title), place.title);
    int bypass = 2026;    // or later, since the list grows at its end
    while (bypass < bundle.controller->getParameterCount()
           && !(bundle.parameter(bypass).flags & vst::ParameterInfo::kIsBypass))
        ++bypass;
    EXPECT_EQ(plainText(bundle.parameter(bypass).title), "Bypass");
}

TEST(HostBundle, hearsAnAutomationPointOnItsSample)
{
    // Two instances sound alike until one of them is told, within a block, to fall silent.
    Bundle playing, silenced;
    startTone(playing);
    startTone(silenced);
    constexpr int offset = 200;
    const auto loud = playing.play();
    const auto fading = silenced.play({ at(silenced.find("Audio output"), offset, 0.0) });
    // The index of the first sample that differs. It may not come before the point, and at most
    // two samples after it. Two equal blocks would give the block length and fail the upper bound.
    const auto parting = std::mismatch(loud.begin(), loud.end(), fading.begin()).first - loud.begin();
    EXPECT_GE(parting, offset);
    EXPECT_LE(parting, offset + 2);
}

TEST(HostBundle, beginsAnExportWithoutTheCurveThatItHeardBefore)
{
    std::vector<std::array<float, Bundle::blockLength>> exports;
    for (const int pause : { 0, 1 })    // blocks after the curve
    {
        Bundle bundle;
        startTone(bundle);
        const vst::ParamID pitch = bundle.find("Sound A frequency");
        // The curve ends on a late sample of its block. Without a pause, the export follows
        // directly on it.
        bundle.play({ at(pitch, 511, 0.51234) });
        for (int block = 0; block < pause; ++block)
            bundle.play();
        bundle.mode = vst::kOffline;
        exports.push_back(bundle.play({ at(pitch, 511, 0.6) }));
    }
    // The two must match sample for sample, although one instance has played a block more before
    // its export.
    EXPECT_EQ(exports[0], exports[1]);
}

TEST(HostBundle, playsOnWhenAHostSendsWhatItMustNot)
{
    Bundle wellTreated, illTreated;
    startTone(wellTreated);
    startTone(illTreated);

    std::vector<PointQueue> noNumbers;
    for (int index = 0; index < illTreated.controller->getParameterCount(); ++index)
        noNumbers.push_back(at(illTreated.parameter(index).id, 0, std::numeric_limits<double>::quiet_NaN()));
    // Both instances have to play the same number of blocks, or they would differ for that reason
    // alone. A value that is not a number must change nothing, whichever parameter it is sent to.
    EXPECT_EQ(illTreated.play(noNumbers), wellTreated.play());

    // Longer than announced. Such a block is refused and leaves no trace.
    std::vector<float> left(8 * Bundle::blockLength, 0.5f), right(left);
    EXPECT_NE(illTreated.process(left, right), Steinberg::kResultOk);
    // The buffers were filled with 0.5, so a single written sample would show.
    EXPECT_EQ(std::ranges::count(left, 0.5f), std::ssize(left));
    // The refused block must not have moved the instrument on either, or the two would now be out
    // of step.
    EXPECT_EQ(illTreated.play(), wellTreated.play());
}

// The key is pressed once, and its contacts with the wall come back as note events. Their times
// are compared to the sample, so a change in the motion of the body shows up here.
TEST(HostBundle, playsAPressedKeyAsABodyWhoseContactsAreHeardAndSent)
{
    Bundle bundle;
    bundle.start();
    std::vector<std::pair<int, int>> contacts;    // sample, note
    float loudest = 0.0f;
    bundle.press(71, 1.0f);
    for (int start = 0; start < 100000; start += Bundle::blockLength)
    {
        // Gravity is put at the low end of its range again in each block.
        const auto sound = bundle.play({ at(bundle.find("Gravity acceleration"), 0, 0.0) });
        loudest = std::max(loudest, *std::max_element(sound.begin(), sound.end()));
        for (const vst::Event& event : bundle.notesOut.events)
            if (event.type == vst::Event::kNoteOnEvent)
                contacts.emplace_back(start + event.sampleOffset, event.noteOn.pitch);
    }
    // Counted from the first block: the start of the block plus the offset of the event in it. The
    // second contact comes 51067 samples after the first.
    const std::vector<std::pair<int, int>> expected { { 46533, 71 }, { 97600, 71 } };
    EXPECT_EQ(contacts, expected);
    EXPECT_GT(loudest, 0.01f);
}

TEST(HostBundle, takesItsStateToAnotherInstance)
{
    Bundle first, second;
    const vst::ParamID root = first.find("Root key"), gain = first.find("Level");
    first.start();
    // The values reach the instrument with a block, so one has to be played before the state is
    // taken.
    first.play({ at(root, 0, 1.0), at(gain, 0, 0.25) });
    // If the second instance already had this root key, the comparison at the end would prove
    // nothing.
    ASSERT_NE(second.controller->getParamNormalized(root), 1.0);

    Steinberg::MemoryStream state;
    ASSERT_EQ(first.component->getState(&state), Steinberg::kResultOk);
    // Writing has left the stream at its end, and reading starts from where it stands.
    state.seek(0, Steinberg::IBStream::kIBSeekSet, nullptr);
    ASSERT_EQ(second.component->setState(&state), Steinberg::kResultOk);
    const auto valueIn = [](Bundle& bundle, vst::ParamID id)
    {
        // Compared as float, since a value may lose the rest of its double precision on its way
        // through the state.
        return (float) bundle.controller->getParamNormalized(id);
    };
    for (const vst::ParamID id : { root, gain })
        EXPECT_FLOAT_EQ(valueIn(second, id), valueIn(first, id));
}
} // namespace
} // namespace kelmo
