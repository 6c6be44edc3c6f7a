// A curve that the host draws for a parameter is followed sample by sample.
#include "plugin/VstAutomation.h"
#include "tests/support/Allocations.h"
#include "tests/support/Host.h"

#include <limits>

namespace kelmo
{
namespace
{
// Plays the part of the host's side of a block: begin, any number of points, finish. Each test
// gets a new Host, so the parameters start from their defaults.
struct Automation : testing::Test
{
    using Frames = std::vector<std::pair<int, float>>;    // where each one ends, and the value in it

    // The value is the host's, from 0 to 1, while frames are read in the parameter's own units:
    // 0.1 for "life" comes back as 3. Returns whether the point was taken.
    bool append(const juce::String& id, int offset, float value)
    {
        return appendVstAutomation(host.processor.get(), host.processor->parameters.getParameter(id), offset, value);
    }
    void begin(int length) { beginVstAutomation(host.processor.get(), length); }
    void finish() { finishVstAutomation(host.processor.get()); }

    Host host;
};

// A ramp starts at the value before the block, one sample ahead of its first: a point of 1 at
// offset 3 is reached in four steps of 0.25, and then holds. An offset of 8 counts as the last
// sample, 7, so the climb from 0.125 to 1 takes seven steps of 0.125. The ramp of "life" keeps its
// cuts even where rounding gives 2 twice.
TEST_F(Automation, cutsTheBlockWhereAValueChanges)
{
    struct Point { const char* id; int offset; float value; };
    const struct { const char* name; std::vector<Point> points; const char* id; Frames frames; } cases[] = {
        { "no points", {}, "run", { { 8, 1.0f } } },
        { "a ramp is cut into samples", { { "tunnelling", 3, 1.0f } }, "tunnelling",
          { { 1, 0.25f }, { 2, 0.5f }, { 3, 0.75f }, { 8, 1.0f } } },
        { "a ramp to the next block ends with this one", { { "tunnelling", 0, 0.125f }, { "tunnelling", 8, 1.0f } },
          "tunnelling", { { 1, 0.125f }, { 2, 0.25f }, { 3, 0.375f }, { 4, 0.5f }, { 5, 0.625f }, { 6, 0.75f },
                          { 7, 0.875f }, { 8, 1.0f } } },
        { "a flat line cuts nothing", { { "tunnelling", 0, 0.5f }, { "tunnelling", 8, 0.5f } }, "tunnelling",
          { { 8, 0.5f } } },
        { "whole numbers are rounded", { { "life", 3, 0.1f } }, "life",
          { { 1, 1.0f }, { 2, 2.0f }, { 3, 2.0f }, { 8, 3.0f } } },
        { "a switch waits for its point", { { "run", 2, 0.0f }, { "run", 5, 1.0f } }, "run",
          { { 2, 1.0f }, { 5, 0.0f }, { 8, 1.0f } } },
        { "the last of two at once counts", { { "run", 0, 1.0f }, { "run", 0, 0.0f } }, "run", { { 8, 0.0f } } },
        { "frames end where any parameter moves", { { "run", 2, 0.0f }, { "audio", 5, 0.0f } }, "run",
          { { 2, 1.0f }, { 5, 0.0f }, { 8, 0.0f } } },
    };
    for (const auto& c : cases)
    {
        begin(8);
        for (const Point& point : c.points)
            EXPECT_TRUE(append(point.id, point.offset, point.value)) << c.name;
        EXPECT_EQ(host.inside.frames(c.id, 8), c.frames) << c.name;
        // No case sets the parameter itself, so the next one starts from the old value: the last
        // case begins with "run" at 1, though the one before it ended at 0.
        finish();
    }
}

// Were the start read again after host.set, the first ramp would begin at 1 and stay flat. It must
// remain 0, and the second queue goes on from the first one's last point: from 1 at offset 3 to
// 0.5 at offset 5, by way of 0.75.
TEST_F(Automation, startsFromTheValueBeforeTheBlock)
{
    // After each queue of points the framework sets the parameter to the last of them, and a host may send two queues.
    begin(8);
    append("tunnelling", 3, 1.0f);
    host.set("tunnelling", 1.0f);
    append("tunnelling", 5, 0.5f);
    host.set("tunnelling", 0.5f);
    EXPECT_EQ(host.inside.frames("tunnelling", 8),
              (Frames { { 1, 0.25f }, { 2, 0.5f }, { 3, 0.75f }, { 4, 1.0f }, { 5, 0.75f }, { 8, 0.5f } }));
    finish();
}

// After each block the framework puts the parameter on its nearest step.
TEST_F(Automation, goesOnFromTheExactPointUnlessTheParameterWasMovedOrTheHostHasStopped)
{
    // The second block has two samples, so its first lies halfway to the next point. From the
    // exact 10.4 to 10.8 that is 10.6; from a parameter moved to 20 it is 15.4; after a stop the
    // start is the stepped 10, which gives 10.4. For "life", 13.4 and 13.9 meet at 13.65, rounded
    // to 14, where a start from 13 would give 13.
    constexpr struct { const char* id; float point, moved, next, between; bool stops = false, exports = false; } cases[] = {
        { "angle", 10.4f, 10.0f, 10.8f, 10.6f },
        { "angle", 10.4f, 20.0f, 10.8f, 15.4f },
        { "life", 13.4f, 13.0f, 13.9f, 14.0f },
        { "angle", 10.4f, 10.0f, 10.8f, 10.4f, true },
        { "angle", 10.4f, 10.0f, 10.8f, 10.6f, false, true },    // also where the song stands still
    };
    host.prepare();
    for (const auto& c : cases)
    {
        host.processor->setNonRealtime(c.exports);
        host.render(1);
        auto* const parameter = host.processor->parameters.getParameter(c.id);
        const auto& range = parameter->getNormalisableRange();
        begin(2);
        append(c.id, 1, range.convertTo0to1(c.point));
        parameter->setValueNotifyingHost(range.convertTo0to1(c.point));
        finish();
        // Comes after finish, as the framework's own rounding does. A value that is the nearest
        // step to the point keeps the exact point alive, any other replaces it.
        host.set(c.id, c.moved);
        if (c.stops)
            host.processor->reset();
        // An empty block between two real ones must not make it forget the exact point.
        begin(0);    // the host only asks whether there is something new
        finish();
        begin(2);
        append(c.id, 1, range.convertTo0to1(c.next));
        EXPECT_NEAR(host.inside.frames(c.id, 2).front().second, c.between, 0.0001f) << c.id << " " << c.moved;
        finish();
    }
}

// A refused point must leave no trace, and the caller learns of it from the result alone. The
// foreign parameter is a valid one, but does not belong to this processor.
TEST_F(Automation, refusesPointsThatItCannotPlace)
{
    EXPECT_FALSE(append("run", 0, 0.0f)) << "outside a block";
    begin(8);
    EXPECT_FALSE(append("run", -1, 0.0f));
    EXPECT_FALSE(append("run", 8, 0.0f));
    EXPECT_FALSE(append("run", 0, std::numeric_limits<float>::quiet_NaN()));
    juce::AudioParameterBool foreign({ "foreign", 1 }, "Foreign", false);
    EXPECT_FALSE(appendVstAutomation(host.processor.get(), &foreign, 0, 0.0f));

    // Fills the block up to its limit. The value 2 lies above the range and is taken as 1, which
    // is what the last frame shows afterwards.
    for (std::size_t taken = 0; taken < longestAutomation; ++taken)
        ASSERT_TRUE(append("run", 7, 2.0f));
    EXPECT_FALSE(append("run", 7, 0.0f)) << "the block is full";
    EXPECT_EQ(host.inside.frames("run", 8).back().second, 1.0f);
    finish();
    EXPECT_FALSE(append("run", 0, 0.0f));
}

// A ramp up to offset 511 moves the value at every sample, which cuts the block as finely as it
// can be. The buffers and the parameter are made ready outside the counted part, since even a
// juce::String for the id would take memory.
TEST_F(Automation, takesNoMemory)
{
    host.prepare();
    host.render(2048);
    juce::AudioBuffer<float> audio(2, 512);
    juce::MidiBuffer midi;
    midi.ensureSize(32768);
    auto* ramped = host.processor->parameters.getParameter("tunnelling");
    const auto play = [&]
    {
        begin(512);
        appendVstAutomation(host.processor.get(), ramped, 511, 1.0f);
        host.processor->processBlock(audio, midi);
        finish();
    };
    EXPECT_EQ(allocationsOf(play), 0);
}
} // namespace
} // namespace kelmo
