// Fringes against the path lengths that make them: half a wavelength of a mirror's way is one fringe.
#include "rooms/Michelson.h"
#include "tests/support/RoomBench.h"

namespace kelmo::michelson
{
namespace
{
// What the photodiode hears since the last time.
std::vector<int> heard(RoomBench<Room>& bench, double seconds = 0.01)
{
    // The old events go first, so the result holds just the notes of this run.
    bench.events.clear();
    bench.run(seconds);
    std::vector<int> notes;
    for (const auto& event : bench.events)
        notes.push_back(event.note);
    return notes;
}
} // namespace

TEST(Michelson, aMirrorCarriesFringesPastThePhotodiode)
{
    using Notes = std::vector<int>;
    RoomBench<Room> bench;
    // This run gives the photodiode the order that later ones are compared with. It has to come
    // before the mirror moves.
    EXPECT_EQ(heard(bench), Notes {}) << "the first look has nothing to compare";
    // The rows build on each other, as the mirror stays where the last one left it. Going out,
    // 0.16 passes the half order at 0.1582 and 0.32 the whole one at 0.3164; coming back, they
    // sound 74 and 56 instead of 72 and 54. The last row passes both in one step and lists the
    // whole order first.
    const struct { float mirrorB; Notes notes; } ways[] = {    // 0.1582 µm are half an order
        { 0.157f, {} }, { 0.16f, { 54 } }, { 0.32f, { 72 } }, { 0.31f, { 74 } }, { 0.02f, { 56 } },
        { 0.32f, { 72, 54 } },
    };
    for (const auto& way : ways)
    {
        bench.set("michelsonMirrorB", way.mirrorB);
        EXPECT_EQ(heard(bench), way.notes) << way.mirrorB;
    }
    bench.set("michelsonDark", 1.0f);
    bench.set("michelsonMirrorB", 0.16f);
    // The way from 0.32 back to 0.16 passes the first order alone, which sounded 74 at the bright
    // output.
    EXPECT_EQ(heard(bench), (Notes { 56 })) << "at the other output the first order is dark";
}

TEST(Michelson, aSweepPassesTheSameFringesBothWays)
{
    RoomBench<Room> bench;
    bench.set("michelsonSweep", 1.0f);         // 0.55 µm: 1.738 orders to each side
    // A quarter of a cycle brings the mirror to its turning point, so each half cycle after it is
    // one full sweep.
    bench.run(0.25 / 0.33);
    // Between -1.738 and 1.738 lie seven fringes, -1.5 to 1.5 in steps of a half: four half orders
    // and three whole ones.
    EXPECT_EQ(heard(bench, 0.5 / 0.33), (std::vector { 56, 74, 56, 74, 56, 74, 56 }));
    EXPECT_EQ(heard(bench, 0.5 / 0.33), (std::vector { 54, 72, 54, 72, 54, 72, 54 }));
    bench.set("michelsonArmB", 0.0f);
    EXPECT_EQ(heard(bench, 4.0), std::vector<int> {}) << "one beam alone has no fringes";
}

TEST(Michelson, fringesFadeWithTheDetour)
{
    Settings settings { .mirrorB = 6.0f };     // 12 µm there and back: the coherence length
    const Light light = observe(settings, {}, {});
    EXPECT_NEAR(light.order, 12000.0 / 632.8, 1.0e-5);
    EXPECT_NEAR(light.visibility, std::exp(-1.0), 1.0e-6);
    settings.armB = 0.25f;
    // A beam of a quarter of the other's intensity gives a contrast of 2·sqrt(0.25)/(1 + 0.25),
    // which is 0.8, on top of the loss by coherence.
    EXPECT_NEAR(observe(settings, {}, {}).visibility, 0.8 * std::exp(-1.0), 1.0e-6);
}

TEST(Michelson, aKeyReadsThePhotodiode)
{
    RoomBench<Room> bench;
    bench.press(36);
    bench.press(90, 0.5f);
    bench.set("michelsonDark", 1.0f);
    bench.gesture(mainGesture);
    // Keys 36 and 90 both read 71, for the note comes from the light and not from the key. Half
    // the velocity lowers the energy, and the dark output gives 52.
    constexpr struct { int note; float energy; } readings[] = { { 71, 5.5f }, { 71, 4.4f }, { 52, 2.5f } };
    ASSERT_EQ(bench.events.size(), std::size(readings));
    for (std::size_t i = 0; i < std::size(readings); ++i)
    {
        EXPECT_EQ(bench.events[i].note, readings[i].note) << i;
        EXPECT_FLOAT_EQ(bench.events[i].energy, readings[i].energy) << i;
    }
}
} // namespace kelmo::michelson
