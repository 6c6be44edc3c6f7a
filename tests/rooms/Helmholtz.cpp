// The two chambers: what a strike reports, and what one hears of it.
#include "rooms/Helmholtz.h"
#include "tests/support/RoomBench.h"

#include <cmath>
#include <numbers>

namespace kelmo::helmholtz
{
namespace
{
using std::numbers::pi;
using Bench = RoomBench<Room>;

// Asks for the sound alone and never runs the bench, so only what the audio side computes moves
// on. Consecutive calls continue the same sound without a gap.
std::vector<float> listen(Bench& bench, double seconds)
{
    std::vector<float> sound;
    for (auto sample = (int) (seconds * Bench::sampleRate); sample-- > 0;)
        sound.push_back(bench.room->sound(bench.tick()).left);
    return sound;
}

// Independent of the loudness, so a sound that dies away can be measured as well. With fewer than
// two rises there is no period, and the result is 0.
double hertzOf(const std::vector<float>& sound)            // from the first time that it rises through zero to the last
{
    std::vector<double> rises;
    // Starts at 1 because each sample is compared with the one before it. A straight line between
    // the two places the rise more finely than a sample: from -1 to 3 it lies three quarters of a
    // step before i.
    for (std::size_t i = 1; i < sound.size(); ++i)
        if (sound[i - 1] < 0.0f && sound[i] >= 0.0f)
            rises.push_back((double) i - sound[i] / (sound[i] - sound[i - 1]));
    // There is one period fewer than there are rises, and their distance is in samples.
    return rises.size() < 2 ? 0.0 : Bench::sampleRate * (double) (rises.size() - 1) / (rises.back() - rises.front());
}
} // namespace

TEST(Helmholtz, keyGSoundsTheLowerMode)
{
    Bench bench;
    // Lets the output level reach its setting before the strike; otherwise its rise would multiply
    // the first part of the tone.
    listen(bench, 0.1);
    bench.press(55);
    const std::vector<float> sound = listen(bench, 0.4);
    for (std::size_t i = 0; i < sound.size(); ++i)
    {
        // The first sample after the strike is already one step into the swing, hence i + 1.
        const double time = (double) (i + 1) / Bench::sampleRate;
        // A sine that keeps 0.214 of its height every tenth of a second. It starts at 0.17 *
        // sqrt(0.5) = 0.120 and is down to 0.0055 after 0.2 s.
        const double expected = 0.17 * std::sqrt(0.5) * std::pow(0.214, time / 0.1) * std::sin(2.0 * pi * 147.05 * time);
        ASSERT_NEAR(sound[i], expected, 0.0002) << time;
    }

    // At half pace the chambers swing half as fast, so the pitch falls with the time scale. The
    // tone still ringing from the strike is enough to measure it.
    bench.timeScale = 0.5f;
    EXPECT_NEAR(hertzOf(listen(bench, 0.2)), 147.05 / 2.0, 0.01);
}

TEST(Helmholtz, aStrikeReportsWhatItMoves)
{
    // A single chamber takes part in both modes if the bridge is open; the lower mode moves both
    // alike and sends nothing through it. A closed chamber's pitch falls with the root of its
    // volume, so four times the volume lowers note 50 by an octave to 38.
    const struct
    {
        const char* name;
        int gesture;
        float volumeB, connected;
        std::vector<std::pair<Contact, int>> events;
    } cases[] = {
        { "a chamber moves both modes", 41, 1.0f, 1.0f,
          { { Contact::helmholtzA, 60 }, { Contact::helmholtzLow, 50 }, { Contact::helmholtzHigh, 53 },
            { Contact::helmholtzExchange, 72 } } },
        { "the lower mode leaves the bridge alone", 43, 1.0f, 1.0f, { { Contact::helmholtzLow, 50 } } },
        { "a closed chamber rings by itself", 42, 4.0f, 0.0f,
          { { Contact::helmholtzB, 67 }, { Contact::helmholtzLow, 38 } } },
    };
    for (const auto& c : cases)
    {
        Bench bench;
        bench.set("helmholtzVolumeB", c.volumeB);
        bench.set("helmholtzConnected", c.connected);
        bench.gesture(c.gesture);
        // Taken without running the bench: a strike reports at once. The comparison checks the
        // order of the events too.
        std::vector<std::pair<Contact, int>> events;
        for (const auto& event : bench.events)
            events.push_back({ event.contact, event.note });
        EXPECT_EQ(events, c.events) << c.name;
    }
}

// The sound goes on from where it was: no step is larger than the steepest that the tones themselves make.
TEST(Helmholtz, nothingThatOneChangesClicks)
{
    constexpr struct { const char* id; float value; } changes[] = {
        { "helmholtzConnected", 0.0f }, { "helmholtzMonitor", 0.0f }, { "helmholtzLevel", 1.0f },
        { "helmholtzPickup", 1.0f }, { "helmholtzQuality", 3.0f }, { "helmholtzVolumeB", 0.3f },
        { "pause", 0.0f } };
    // Each change has its own bench, struck and heard alike, so no earlier change can affect the
    // next.
    for (const auto& change : changes)
    {
        Bench bench;
        listen(bench, 0.1);
        bench.gesture(strikeFirst);
        // The last sample before the change is the first to compare with, so a jump at the very
        // moment of the change is caught.
        float last = listen(bench, 0.0117).back(), steepest = 0.0f;
        Tick tick = bench.tick();
        // The id is a plain character pointer; the string makes this a comparison of the text and
        // not of addresses.
        if (change.id == std::string("pause"))
            tick.running = false;
        else
            bench.set(change.id, change.value);
        for (int sample = 0; sample < 480; ++sample)
        {
            const float now = bench.room->sound(tick).left;
            steepest = std::max(steepest, std::abs(now - last));
            last = now;
        }
        EXPECT_LT(steepest, 0.006f) << change.id;
    }
}

// A stored take does not tell how loud the room was before the player left it.
TEST(Helmholtz, soundsTheSameToWhoeverEnters)
{
    // One room has never sounded, the other has already brought its level up. Entering must put
    // both at the same start.
    Bench fresh, used;
    listen(used, 0.1);
    for (Bench* const bench : { &fresh, &used })
    {
        bench->room->configure(bench->parameters, { .entered = true });
        bench->gesture(strikeFirst);
    }
    // Compared sample by sample without tolerance, since any remaining difference in level would
    // make the same take sound different.
    EXPECT_EQ(listen(fresh, 0.01), listen(used, 0.01));
}

TEST(Helmholtz, aClosedChamberKeepsItsRingWhenTheOtherGrowsPastIt)
{
    Bench bench;
    bench.set("helmholtzConnected", 0.0f);
    bench.set("helmholtzPickup", -1.0f);
    listen(bench, 0.1);
    bench.gesture(strikeFirst);
    const double before = hertzOf(listen(bench, 0.1));
    // From 0.9 to 1.1 the second chamber passes the size of the first and becomes the lower one.
    // The modes change places in pitch, and the ring has to move with its chamber or its frequency
    // would jump.
    for (const float volume : { 0.9f, 1.1f })
    {
        bench.set("helmholtzVolumeB", volume);
        EXPECT_NEAR(hertzOf(listen(bench, 0.1)), before, 0.05) << volume;
    }

    // What a take puts back belongs to its own chambers already.
    const double recorded = bench.room->state.modes[1].velocity;
    bench.parameters.values[cachedPlaceOf("helmholtzVolumeB")] = 0.5f;
    // A volume of 0.5 reverses the order of the chambers again, but the restored modes already
    // match it. Exchanging them here as well would give each chamber the ring of the other.
    bench.room->configure(bench.parameters, { .restored = true });
    EXPECT_EQ(bench.room->state.modes[1].velocity, recorded);
}
} // namespace kelmo::helmholtz
