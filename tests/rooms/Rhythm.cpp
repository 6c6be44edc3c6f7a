// The rings against the beats that one counts by hand. A turn of one bar at 120 bpm lasts two seconds.
#include "rooms/Rhythm.h"
#include "tests/support/RoomBench.h"

#include <cmath>
#include <string>

namespace kelmo::rhythm
{
namespace
{
// Offsets within the 20 values of a ring. Sixteen bead notes follow from firstBead on, so the
// order here must match the layout of the parameters.
enum Lane { pulses, note, phase, hits, firstBead };

// A bench with three rings of known pulses, notes, phases and hits, so that no test depends on the
// defaults of these values.
struct Rings : RoomBench<Room>
{
    Rings()
    {
        setRing(0, { 4, 60, 0, 3 });
        setRing(1, { 5, 67, 0, 4 });
        setRing(2, { 1, 76, 0, 5 });
    }
    // The rings' parameters are a family, which the bench does not know.
    void setRing(int ring, std::initializer_list<float> lanes, std::size_t first = pulses)
    {
        // Each ring occupies 20 values: the phase of ring 1 is at 20 + 2 = 22 from the start.
        // Writing rhythmBars back unchanged afterwards makes the bench pass on what was written
        // here directly.
        std::copy(lanes.begin(), lanes.end(), parameters.values.begin() + cached::rhythmVoices + 20 * ring + (long) first);
        set("rhythmBars", parameters.value("rhythmBars"));
    }
    // One bit for each ring, so ring 1 alone is a mask of 2.
    void only(int ring) { set("rhythmBaseMask", (float) (1 << ring)); }

    // The sixteenths of two seconds at which something sounded. A sum of strides may reach a beat one sample early.
    std::string steps() const
    {
        std::string line(16, '.');
        // Two samples of grace put a strike at 23999 on step 4 instead of 3. The remainder folds
        // the beat at 96000 back to step 0. An accent, with an energy above 4.5, is a capital X.
        for (const Event& event : events)
            line[(std::size_t) ((event.sample + 2) * 16 / 96000 % 16)] = event.energy > 4.5f ? 'X' : 'x';
        return line;
    }
};
} // namespace

TEST(Rhythm, PatternsStrikeTheirSteps)
{
    // The hits count only where rhythmExtended is 1. Three hits in eight pulses fall on pulses 0,
    // 3 and 6, which are the sixteenths 0, 6 and 12. Nine hits on four pulses are no more than
    // four.
    const struct
    {
        const char* name;
        const char* parameter;
        float value;
        int ring;
        float division, hits;
        const char* steps;
    } cases[] = {
        { "four to the bar", "rhythmStyle", 0, 0, 4, 0, "X...x...x...x..." },
        { "son clave", "rhythmStyle", 1, 0, 4, 0, "X..x..x...x.x..." },
        { "its eight pulses", "rhythmStyle", 1, 1, 4, 0, "X.x.x.x.x.x.x.x." },
        { "three hits in eight", "rhythmExtended", 1, 0, 8, 3, "X.....x.....x..." },
        { "more hits than pulses", "rhythmExtended", 1, 0, 4, 9, "X...x...x...x..." },
        { "no hits", "rhythmExtended", 1, 0, 4, 0, "................" },
        { "one bead a turn", "rhythmExtended", 2, 0, 4, 0, "X..............." },
    };
    for (const auto& c : cases)
    {
        Rings rings;
        rings.set(c.parameter, c.value);
        rings.setRing(c.ring, { c.division, 60, 0, c.hits });
        rings.only(c.ring);
        // A ring that runs by its own clock does not strike at time 0 but at the end of the turn,
        // at 2 s. The additional millisecond lets that beat in, and steps() shows it as the first.
        rings.run(2.001);
        EXPECT_EQ(rings.steps(), c.steps) << c.name;
    }
}

// In 20 seconds the clock turns the ring ten times, and its phase once more or once less. A host moves it with each
// sample, a fader in steps.
TEST(Rhythm, ARingThatIsTurnedMeanwhileStrikesEachPulseOnce)
{
    // Ten turns of five pulses are 50 strikes. One turn more or less in phase adds or takes away
    // five.
    constexpr struct { double from, to; std::size_t notes; } turns[] = { { 0.0, 1.0, 55 }, { 1.0, 0.0, 45 } };
    constexpr int length = 20 * 48000;
    for (const auto& [from, to, notes] : turns)
        for (const int frame : { 1, 4096 })
        {
            Rings rings;
            rings.only(1);
            // The starting phase is set before the clock runs, so that the first step of the curve
            // is not a jump.
            rings.setRing(1, { (float) from }, phase);
            rings.run(0.001);
            for (int sample = 0; sample < length; sample += frame)
            {
                rings.setRing(1, { (float) std::lerp(from, to, (double) sample / length) }, phase);
                // Half a sample more keeps the frame from losing a sample when seconds are turned
                // back into samples.
                rings.run((frame + 0.5) / 48000.0);
            }
            EXPECT_EQ(rings.events.size(), notes) << to << " " << frame;
            for (std::size_t i = 1; i < rings.events.size(); ++i)
                ASSERT_GT(rings.events[i].sample - rings.events[i - 1].sample, 48000 / 4) << to << " " << frame;
        }
}

TEST(Rhythm, MelodyBeadsComeByInTurnWithTheirOwnNotes)
{
    Rings rings;
    rings.set("rhythmExtended", 2.0f);
    rings.only(0);
    rings.set("rhythmBeadsA", (float) (1 << 4 | 1 << 12));
    // The list begins at bead 4, which gets 71; its ninth value, 64, belongs to bead 12.
    rings.setRing(0, { 71, 0, 0, 0, 0, 0, 0, 0, 64 }, firstBead + 4);
    rings.run(2.001);
    ASSERT_EQ(rings.events.size(), 3u);
    // The beads travel towards the hand, so the one at place 12 has only 4 of 16 places to go and
    // arrives first, after 0.5 s. Bead 4 needs 12 places, 1.5 s. The ring's own note ends the
    // turn.
    const struct { int note; double seconds; } expected[] = { { 64, 0.5 }, { 71, 1.5 }, { 60, 2.0 } };
    for (std::size_t i = 0; i < rings.events.size(); ++i)
    {
        EXPECT_EQ(rings.events[i].note, expected[i].note);
        EXPECT_NEAR((double) rings.events[i].sample / 48000.0, expected[i].seconds, 0.0001);
        EXPECT_NEAR(rings.events[i].position.y, -radii[0], 0.0001f) << "at the top";
    }
}

TEST(Rhythm, ABeadOnTheHandsPulseSoundsOnce)
{
    Rings rings;
    rings.only(0);
    rings.set("rhythmBeadsA", 1 << 4);     // a quarter turn ahead of the hand: a pulse ahead
    rings.run(2.001);
    EXPECT_EQ(rings.events.size(), 8u) << "each of four pulses is passed by both, never at the same place";
    rings.events.clear();
    rings.set("rhythmBeadsA", 1);          // on the hand itself
    rings.run(2.0);
    // Here bead and hand reach each pulse together and share one strike: four events, not eight.
    EXPECT_EQ(rings.events.size(), 4u);
}

TEST(Rhythm, RingsThatStrikeTogetherSoundOneNoteMore)
{
    Rings rings;
    rings.root = 2;
    // A phase is a share of the turn of two seconds: 0.004 * 2 s = 8 ms.
    rings.setRing(1, { 4, 67, 0.004f });   // 8 ms ahead
    rings.setRing(2, { 4, 76, 0.02f });    // 40 ms
    rings.run(0.51);
    // The run covers just the beat at 0.5 s, which the rings strike at 0.46, 0.492 and 0.5 s.
    EXPECT_EQ(rings.count(Contact::rhythmStep), 3);
    ASSERT_EQ(rings.count(Contact::rhythmAlign), 1);
    // The alignment comes after the strikes that cause it. Its note 50 leaves 2 when divided by
    // 12, the root set above.
    EXPECT_EQ(rings.events.back().note, 50);
}

TEST(Rhythm, FollowsTheSongAndForgetsWhatWasBeforeAJump)
{
    Rings rings;
    rings.set("rhythmSync", 1.0f);
    rings.setRing(0, { 1, 60 });
    // Plays the room directly from a host's position and returns the number of impacts. At 120 bpm
    // a sample is 1 / 24000 of a quarter note, so 480 samples from 3.99 on end near 4.01, just
    // across the bar line.
    const auto play = [&](double beat, int samples, double tempo = 120.0)
    {
        Impacts all;
        Tick tick = rings.tick();
        tick.clock.quarterNotesPerSample = tempo / 60.0 / 48000.0;
        for (int sample = 0; sample < samples; ++sample)
        {
            tick.clock.ppqPosition = beat + sample * tick.clock.quarterNotesPerSample;
            rings.room->advance(tick, all);
        }
        return (int) all.count;
    };
    EXPECT_EQ(play(0.0, 1), 4) << "the first beat: three rings and their alignment";
    // The position stays on the beat for 4800 samples, yet the beat must not strike again.
    EXPECT_EQ(play(0.0, 4800, 0.0), 0) << "the host stands";
    EXPECT_EQ(rings.room->picture().hands[0], 0.0f);
    EXPECT_EQ(play(3.99, 480), 4) << "the next bar";
    EXPECT_EQ(play(-4.01, 480), 4) << "counted in from before the beginning";
    EXPECT_TRUE(std::isfinite(rings.room->measure().level));

    rings.setRing(0, { 0.02f }, phase);
    // Two rings and their alignment are left.
    EXPECT_EQ(play(0.0, 1), 3) << "one ring was turned past its first pulse";
    rings.setRing(0, { 0.0f }, phase);
    EXPECT_EQ(play(4.0, 1), 4) << "and back to it";

    rings.set("rhythmBaseMask", 1.0f);
    EXPECT_EQ(play(3.999, 48), 1);
    rings.set("rhythmBaseMask", 2.0f);
    // The other ring struck near this very position a moment ago. If that were remembered, an
    // alignment would make it two.
    EXPECT_EQ(play(3.999, 48), 1) << "after a jump the first ring's strike is no company";
}

TEST(Rhythm, TheLiveToneSwellsWithEachStrike)
{
    Rings rings;
    rings.only(0);
    rings.set("rhythmExtended", 1.0f);
    // Two hits on five pulses come at uneven distances, so the tone has had different times to
    // fade.
    rings.setRing(0, { 5, 60, 0.1f, 2 });
    double before = rings.room->measure().level;
    int swells = 0;
    for (std::size_t strikes = 0; strikes < 10;)
    {
        rings.run(1.0 / 48000.0);
        const double level = rings.room->measure().level;
        // Counts the sample at which the level rises; exchange() keeps the new level for the next
        // comparison.
        swells += std::exchange(before, level) < level ? 1 : 0;
        if (rings.events.size() == strikes)
            continue;
        strikes = rings.events.size();
        rings.run(1.0 / 48000.0);
        // The level may rise with the strike or one sample after it. In the first case it is
        // already above 0.9 here and is not counted twice, so ten strikes give exactly ten swells,
        // and a rise at any other time would make more.
        swells += std::exchange(before, rings.room->measure().level) < 0.9 ? 1 : 0;
        EXPECT_GT(before, 0.9);
    }
    EXPECT_EQ(swells, 10);
}

TEST(Rhythm, AKeyStrikesWhereTheHandIs)
{
    Rings rings;
    // Any strikes of the rings themselves are cleared next, so that only the key's event remains.
    rings.run(0.25);                       // an eighth of a turn
    rings.events.clear();
    rings.press(61, 0.5f);                 // the middle ring
    ASSERT_EQ(rings.events.size(), 1u);
    // The event has the key's own note, not the ring's 67.
    EXPECT_EQ(rings.events[0].note, 61);
    EXPECT_FLOAT_EQ(rings.events[0].energy, 3.0f);
    // An eighth of a turn is 45 degrees, so both coordinates are the radius divided by sqrt(2). Up
    // is negative y, and the hand moves from the top to the right.
    EXPECT_NEAR(rings.events[0].position.x, radii[1] / std::sqrt(2.0f), 0.001f);
    EXPECT_NEAR(rings.events[0].position.y, -radii[1] / std::sqrt(2.0f), 0.001f);
}
} // namespace kelmo::rhythm
