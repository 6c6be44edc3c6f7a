// The Experiments page as a host hears it: which notes come at which sample.
#include "tests/support/Host.h"

#include <gtest/gtest.h>

#include <string>

namespace kelmo
{
namespace
{
struct Page : Host
{
    explicit Page(std::initializer_list<std::pair<const char*, float>> settings)
    {
        for (const char* id : { "workshopActive", "midi" })
            set(id, 1.0f);
        set("workshopCueDensity", 0.0f);
        for (const auto& [id, value] : settings)
            set(id, value);
        prepare();
    }
    // Each as note@sample, and in which order.
    std::string played(int samples)
    {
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
    Page page { { "workshopMode", 1.0f } };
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
    Page page { { "workshopMode", 1.0f }, { "rhythmSync", 1.0f } };
    EXPECT_EQ(page.played(4800), "") << "they wait for the host";
    page.playing = true;
    page.beat = 0.0;
    EXPECT_EQ(page.played(512), "60@4800 67@4800 76@4800 48@4800 ");
}
} // namespace kelmo
