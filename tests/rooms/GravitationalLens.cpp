// The images of a flash against the lens equation, and when each of them is heard.
#include "rooms/GravitationalLens.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::gravlens
{
namespace
{
using Bench = RoomBench<Room>;

// An event with its time in seconds, so that a whole sequence can be compared in one check.
struct Heard
{
    Contact contact;
    int note;
    double seconds;

    // Times match within 3 ms, which covers the steps of the simulation and the rounding to
    // samples. Contact and note must match exactly.
    bool operator==(const Heard& other) const
    {
        return contact == other.contact && note == other.note && std::abs(seconds - other.seconds) < 0.003;
    }
};
// GoogleTest finds this by the argument's namespace and prints readable events when a comparison
// fails. It has to stay in the namespace of Heard.
void PrintTo(const Heard& heard, std::ostream* stream)
{
    *stream << eventControls[(int) heard.contact].name << " " << heard.note << " at " << heard.seconds << " s";
}

std::vector<Heard> heardIn(const Bench& bench)
{
    std::vector<Heard> all;
    for (const auto& event : bench.events)
        all.push_back({ event.contact, event.note, (double) event.sample / Bench::sampleRate });
    return all;
}

} // namespace

// Whatever the lens: light that arrives at an image comes from the source.
TEST(GravitationalLens, theImagesOfASource)
{
    // The kinds are listed in the order in which the solver must return them. A source exactly
    // behind the lens has its first image drawn out to a ring, so there is no separate saddle.
    const struct
    {
        const char* name;
        Settings settings;
        std::vector<ImageKind> kinds;
        double ring;               // Einstein radii
        bool aligned = false;
    } cases[] = {
        { "a point mass", {}, { ImageKind::minimum, ImageKind::saddle }, 1.0 },
        { "a point mass right before the source", { .source = {} }, { ImageKind::minimum }, 1.0, true },
        { "a sphere", { .profile = Profile::plummer }, { ImageKind::minimum, ImageKind::saddle, ImageKind::maximum },
          0.9629 },
        { "a sphere right before the source", { .source = {}, .profile = Profile::plummer },
          { ImageKind::minimum, ImageKind::maximum }, 0.9629, true },
        { "a sphere beside the source", { .source = { 3.0f, 0.0f }, .profile = Profile::plummer }, { ImageKind::minimum },
          0.9629 },
        { "a sphere too wide to focus", { .source = {}, .core = 1.2f, .profile = Profile::plummer },
          { ImageKind::minimum }, 0.0 },
    };
    for (const auto& c : cases)
    {
        const Solution sky = solve(c.settings);
        // The Einstein radius depends neither on the place of the source nor on the profile, so
        // one value serves all cases.
        EXPECT_NEAR(sky.einstein, 1.2357, 0.0001);
        // For a point mass the ring has the Einstein radius itself. A core of c such radii shrinks
        // it to sqrt(1 - c²), which is 0.9629 at c = 0.27. From c = 1 on there is no ring, hence 0
        // for a core of 1.2.
        EXPECT_NEAR(sky.ring / sky.einstein, c.ring, 0.0001) << c.name;
        EXPECT_EQ(sky.aligned, c.aligned) << c.name;
        // Stops here on a wrong number, because the loop reads the kinds by the index of the
        // image.
        ASSERT_EQ(sky.count, (int) c.kinds.size()) << c.name;
        for (int i = 0; i < sky.count; ++i)
        {
            const Image& image = sky.images[(std::size_t) i];
            // Follows the light back through the lens: the image minus its deflection has to give
            // the source again.
            const Vec origin = sourceBehind(image.position, c.settings, sky.einstein);
            EXPECT_EQ(image.kind, c.kinds[(std::size_t) i]) << c.name;
            EXPECT_LT(length(origin - c.settings.source), 1.0e-5f) << c.name << " " << i;
            // The first image is the earliest, and the delays of the others are counted from it.
            EXPECT_GE(image.delay, sky.images[0].delay) << c.name << " " << i;
        }
    }
}

TEST(GravitationalLens, theImagesSoundOneAfterTheOther)
{
    const Solution sky = solve({});
    // Magnifications carry a sign, negative for the mirrored saddle. That is why the sum is 1 and
    // not the total brightness.
    EXPECT_NEAR(sky.images[0].magnification + sky.images[1].magnification, 1.0, 1.0e-9);   // as for every point mass
    EXPECT_NEAR(sky.spread, 40.9, 0.1);                                                    // microseconds

    Bench bench;
    bench.press(62);
    bench.run(1.0);
    // The first image sounds 0.105 s after the flash. The others follow by their delay in units of
    // the lens, 0.24 s to the unit: 0.24 * 1.3842 = 0.332 s puts the saddle at 0.437 s.
    EXPECT_EQ(heardIn(bench), (std::vector<Heard> { { Contact::gravlensFlash, 52, 0.0 },
                                                    { Contact::gravlensMinimum, 69, 0.105 },
                                                    { Contact::gravlensSaddle, 65, 0.105 + 0.24 * 1.3842 } }));

    // A new bench, so that neither events nor settings of the first flash remain.
    bench = {};
    bench.set("gravlensProfile", 1.0f);
    // Puts the source right behind the lens, which adds the event of the ring at the moment of the
    // flash.
    for (const char* id : { "gravlensSourceX", "gravlensSourceY" })
        bench.set(id, 0.0f);
    bench.gesture(mainGesture);
    bench.run(1.0);
    // Through the middle: 0.24 (-ln(core) - (1 - core²) / 2) later than around it.
    EXPECT_EQ(heardIn(bench), (std::vector<Heard> { { Contact::gravlensFlash, 50, 0.0 },
                                                    { Contact::gravlensRing, 81, 0.0 },
                                                    { Contact::gravlensMinimum, 67, 0.105 },
                                                    { Contact::gravlensMaximum, 74, 0.105 + 0.24 * 0.8458 } }));
}

TEST(GravitationalLens, manyFlashesKeepWhatFitsInOrder)
{
    Bench bench;
    bench.set("gravlensProfile", 1.0f);
    // Seven flashes with three images each ask for 21 places, and 18 can wait. All seven flashes
    // still sound, but only six sets of images are kept.
    for (int flash = 0; flash < 7; ++flash)
        bench.press(60);
    EXPECT_EQ(bench.room->state.waiting, 18);
    bench.run(7.0);
    // Six of each kind: no flash is left with just a part of its images.
    EXPECT_EQ(bench.room->state.heard, (std::array<std::uint32_t, 3> { 6, 6, 6 }));
    EXPECT_EQ(bench.events.size(), 7u + 18u);
}
} // namespace kelmo::gravlens
