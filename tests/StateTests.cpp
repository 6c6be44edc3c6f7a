// A project opens as it was closed; one from elsewhere, or a damaged one, does no harm.
#include "tests/support/Chunks.h"

#include <gtest/gtest.h>

#include <limits>
#include <locale>
#include <random>
#include <utility>

namespace kelmo
{
namespace
{
// Numbers outside the range are moved to its nearest end and not refused: scene 99 becomes 15 and
// -3 becomes 0, gravity 20 becomes 13 and -7 becomes -1. The check reads what is saved afterwards,
// so the limits hold for the next project, too.
TEST(State, takesSceneAndGravityIntoTheirRange)
{
    constexpr struct { const char* chunk; int scene, gravity; } cases[] = {
        { "<Quorvane scene='99' gravityReference='20'/>", 15, 13 },
        { "<Quorvane scene='-3' gravityReference='-7'/>", 0, -1 },
        { "<Quorvane/>", 0, 1 },
    };
    // One host opens all three chunks in turn. The last one has no attributes and must bring
    // gravity from the -1 of the second back to 1, so a missing value means its default and not
    // the value of before.
    Host host;
    for (const auto& c : cases)
    {
        load(host, c.chunk);
        const auto state = saved(host);
        EXPECT_EQ((int) state["scene"], c.scene) << c.chunk;
        EXPECT_EQ((int) state["gravityReference"], c.gravity) << c.chunk;
    }
}

TEST(State, givesDefaultsToWhatIsMissingOrNoNumber)
{
    Host host;
    // The chunk below gives nan for drag, inf for root and nothing for bounce. All three start at
    // 1.1, so that a default found later was put there by the load.
    for (const char* id : { "drag", "bounce", "root" })
        host.set(id, 1.1f);
    load(host, "<Quorvane><PARAM id='drag' value='nan'/><PARAM id='root' value='inf'/>"
               "<PARAM id='gravity' value='2.5'/></Quorvane>");
    // The good number beside the bad ones has to arrive. Without this check, a load that answered
    // one bad number by resetting everything would pass, too.
    EXPECT_FLOAT_EQ(host.processor->storedValue("gravity"), 2.5f);
    for (const char* id : { "drag", "bounce", "root" })
    {
        const auto* parameter = host.processor->parameters.getParameter(id);
        EXPECT_EQ(parameter->getValue(), parameter->getDefaultValue()) << id;
    }
}

// The languages of the host and of its other plug-ins are those of this one, too.
TEST(State, keepsItsNumbersInEveryLanguage)
{
    // A facet with marks of one's choice. The grouping "\3" sets the thousands mark after three
    // digits, so with ',' and '.' the number 1234.5 is written as 1.234,5.
    struct Marks : std::numpunct<char>
    {
        Marks(char decimalMark, char thousandsMark) : decimal(decimalMark), thousands(thousandsMark) {}
        char do_decimal_point() const override { return decimal; }
        char do_thousands_sep() const override { return thousands; }
        std::string do_grouping() const override { return "\3"; }
        char decimal, thousands;
    };
    // 1500 and 1234.5 are long enough for a thousands mark, 3.7 and -0.25 need the decimal mark,
    // and 7 needs neither.
    const std::pair<const char*, float> values[] = {
        { "gravity", 3.7f }, { "soundAHz", 1500.0f }, { "soundBHz", 1234.5f }, { "portalAX", -0.25f }, { "root", 7.0f }
    };
    Host host;
    for (const auto& [id, value] : values)
        host.set(id, value);
    for (const char* marks : { ",.", ".,", ", ", ".'" })
    {
        // The locale owns the facet and deletes it with its last copy, so nothing here may delete
        // it.
        const std::locale language(std::locale::classic(), new Marks(marks[0], marks[1]));
        // Only the writing happens in the foreign language. The old one is put back before the
        // checks, or the tests that follow would run in it as well.
        const std::locale before = std::locale::global(language);
        const auto state = saved(host).createXml();
        const auto asEarlierVersionsWroteIt = host.processor->parameters.copyState().createXml();
        std::locale::global(before);
        // It is not enough that the number survives a round trip: the text itself must be plain.
        // Written as 1.234,5 it would be read as 1.234.
        EXPECT_EQ(state->getChildByAttribute("id", "soundBHz")->getDoubleAttribute("value"), 1234.5) << marks;
        for (const auto* xml : { state.get(), asEarlierVersionsWroteIt.get() })
        {
            // Each text gets a host of its own, so no value can be left over from the text before.
            Host other;
            load(other, *xml);
            for (const auto& [id, value] : values)
                EXPECT_EQ(other.processor->storedValue(id), host.processor->storedValue(id)) << marks << " " << id;
        }
    }
}

// The doubled project part comes out once. The empty poses and the two takes, whose data are just
// 'x' and 'y', are not written at all.
TEST(State, storesEachPartOnceHoweverOftenTheChunkHadIt)
{
    Host host;
    load(host, "<Quorvane><LAB_PROJECT version='5'/><LAB_PROJECT version='5'/><WAVE_POSES/><WAVE_POSES/>"
               "<PERFORMANCE_TAKE data='x'/><PERFORMANCE_TAKE data='y'/></Quorvane>");
    const auto state = saved(host);
    const auto count = [&state](const char* tag)
    {
        return std::count_if(state.begin(), state.end(), [tag](const auto& child) { return child.hasType(tag); });
    };
    EXPECT_EQ(count("LAB_PROJECT"), 1);
    EXPECT_EQ(count("WAVE_POSES"), 0);
    EXPECT_EQ(count("PERFORMANCE_TAKE"), 0);
}

// Line breaks and tabs become spaces, those at the ends go, and 24 characters are kept: the long
// name ends with "much long". Where nothing is left, the letter stands alone.
TEST(State, keepsTheNamesOfPosesShortAndPlain)
{
    constexpr struct { const char* given; const char* shown; } cases[] = {
        { "", "B" }, { "  \t ", "B" }, { " high\ntide\t", "B  high tide" },
        { "a name that is much longer than its place", "B  a name that is much long" } };
    Host host;
    for (const auto& c : cases)
    {
        host.processor->renamePose(1, c.given);
        EXPECT_EQ(host.processor->poseName(1), juce::String(c.shown));
    }
    // The host still holds the shortened name of the last case, which must come back from the
    // project unchanged.
    Host other;
    load(other, *saved(host).createXml());
    EXPECT_EQ(other.processor->poseName(1), host.processor->poseName(1));
}

TEST(State, ignoresWhatIsNotOurs)
{
    Host host;
    host.set("gravity", 1.0f);
    juce::MemoryBlock own;
    host.processor->getStateInformation(own);
    // Compares the whole saved state byte by byte, so it also relies on two saves in a row being
    // equal when nothing has changed.
    const auto unchanged = [&](const char* what)
    {
        juce::MemoryBlock now;
        host.processor->getStateInformation(now);
        EXPECT_TRUE(now == own) << what;
    };

    load(host, "<Another gravityReference='3'/>");
    unchanged("another plug-in's state");
    // The first 8 bytes are the framework's mark and the length of the text. The sizes stop before
    // the mark, after it, after the length, one byte into the text and far into it. The host's own
    // chunk must be longer than 5000 bytes, since that many are read from it.
    for (const std::size_t size : { 0u, 4u, 8u, 9u, 5000u })
    {
        host.processor->setStateInformation(own.getData(), (int) size);
        unchanged("a cut chunk");
    }
    // The fixed seed gives the same noise in each run, so a failure can be repeated.
    std::minstd_rand random(1);
    for (int round = 0; round < 200; ++round)
    {
        juce::MemoryBlock noise(random() % 4096);
        for (char& byte : noise)
            byte = (char) random();
        // Noise without the mark is turned away at its first bytes. Every other round borrows the
        // mark and the length, so that the parser gets to see it.
        if (noise.getSize() > 8 && round % 2 == 0)
            noise.copyFrom(own.getData(), 0, 8);    // the right beginning, with nothing readable behind it
        host.processor->setStateInformation(noise.getData(), (int) noise.getSize());
        unchanged("noise");
    }
}

// The framework's parser calls itself for what lies within, and a short text was enough to use up the stack.
TEST(State, opensNoTextThatLeadsTooDeepOrTakesTooLong)
{
    // With "<A>&</A>;" as the opening, a plain count of tags finds each level closed at once. The
    // parser takes all from '&' to ';' for one entity, misses the end tag and goes a level deeper.
    const auto nest = [](int levels, const char* opening = "<A>")
    {
        return juce::String::repeatedString(opening, levels) + juce::String::repeatedString("</A>", levels);
    };
    // The name brings its own quotes, so a case can put further attributes behind it. Gravity 7 is
    // the sign that the text was opened.
    const auto project = [](const juce::String& name, const juce::String& children = {})
    {
        return "<Quorvane gravityReference='7' poseName0=" + name + ">" + children + "</Quorvane>";
    };

    // The root counts as a level: 31 within it make 32, which opens, and 32 make 33, which does
    // not. In the case with quotes, the entity that begins at '&' swallows the closing quote up to
    // ';'. The value then ends at the quote after C=, and the nested tags, which seemed to be
    // text, are elements.
    const struct { const char* what; juce::String text; bool opens; } cases[] = {
        { "as deep as it may be", project("'Sunrise'", nest(31)), true },
        { "one level more", project("'Sunrise'", nest(32)), false },
        { "more than the stack holds", project("'Sunrise'", nest(100000)), false },
        { "closed where the parser does not look", project("'Sunrise'", nest(100000, "<A>&</A>;")), false },
        { "within quotes that the parser skips", project("'&' B=\";\" C='>" + nest(100000) + "'"), false },
        { "a name that stands for itself, since the parser drops the x",
          "<!DOCTYPE x [<!ENTITY a \"&xa;\">]>" + project("'&a;'"), false },
        { "with far more names than ours have", project("'Sunrise'" + juce::String::repeatedString(" B='1'", 100)), false },
        { "only looks like it", "<!-- by hand -->\n" + project("'<!-- </> \"&amp;\" <?'", "<B/>\n"), true },
    };
    Host host;
    juce::MemoryBlock chunk;
    host.processor->getStateInformation(chunk);
    for (const auto& c : cases)
    {
        const juce::String text = "<?xml version='1.0'?> " + c.text;
        const auto length = (int) text.getNumBytesAsUTF8();
        // Cut back to the header for each case. The length at byte 4 is then replaced by that of
        // the new text, and the text follows.
        chunk.setSize(8);               // the framework's mark stays
        chunk.copyFrom(&length, 4, 4);
        chunk.append(text.toRawUTF8(), (std::size_t) length);
        // Back to 1 before each case, or the 7 of a project opened earlier would hide that this
        // one was refused.
        host.processor->chooseGravity(1);
        host.processor->setStateInformation(chunk.getData(), (int) chunk.getSize());
        EXPECT_EQ(host.processor->chosenGravity(), c.opens ? 7 : 1) << c.what;
    }
}

// Timings 3 and 4 cost half a second, rounded to whole samples: 24000 at 48000 Hz, and 5513 for
// the 5512.5 at 11025 Hz.
TEST(Latency, isReportedWhileEventsReachBackToTheGrid)
{
    constexpr struct { float timing; double rate; int samples; } cases[] = {
        { 0, 48000.0, 0 }, { 1, 48000.0, 0 }, { 2, 48000.0, 0 }, { 3, 48000.0, 24000 }, { 4, 48000.0, 24000 },
        { 3, 11025.0, 5513 } };
    for (const auto& c : cases)
    {
        Host host(c.rate);
        host.set("quantize", c.timing);
        host.prepare();
        EXPECT_EQ(host.processor->getLatencySamples(), c.samples) << c.timing;

        // Changes to the other kind of timing, so the latency has to change between none and some.
        // While the take records, the old one must stay; the new one is reported after the stop.
        host.set("quantize", c.samples > 0 ? 0.0f : 3.0f);
        for (const TakeCommand command : { TakeCommand::record, TakeCommand::stop })
        {
            host.processor->commandTake(command);
            host.render(1);
            host.inside.deliverUpdates();
            // True once the new latency is there. After 24000 samples the new timing needs none:
            // during the recording 24000 > 0 is true and c.samples == 0 is false, so it is not
            // reported yet.
            const bool isReported = (host.processor->getLatencySamples() > 0) == (c.samples == 0);
            EXPECT_EQ(isReported, command == TakeCommand::stop) << "a host may write back the state, without the recording";
        }
    }
}
} // namespace
} // namespace kelmo
