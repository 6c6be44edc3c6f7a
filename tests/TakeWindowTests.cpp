// While a take replays, the window shows the recording and leaves the player's settings alone.
#include "editor/Tank.h"
#include "tests/support/Tour.h"

#include <gtest/gtest.h>

namespace kelmo
{
namespace
{
bool shows(const Window& window, const juce::String& text)
{
    for (const juce::Component* const child : window.editor->getChildren())
        if (const auto* const label = dynamic_cast<const juce::Label*>(child); label != nullptr && label->isVisible())
            if (label->getText() == text)
                return true;
    return false;
}

const Tank* shownTank(const Window& window)
{
    for (const juce::Component* const child : window.editor->getChildren())
        if (const auto* const tank = dynamic_cast<const Tank*>(child); tank != nullptr && tank->isVisible())
            return tank;
    return nullptr;
}
} // namespace

TEST(TakeWindow, showsTheRecordingWhileItReplays)
{
    Window window;
    const auto play = [&window](int samples)
    {
        window.host.render(samples);
        window.editor->refreshEditor();
    };
    constexpr int rate = 8000;    // a minute is rendered faster
    window.host.sampleRate = rate;
    window.host.prepare();
    window.open({ { "button Wave Tank" } });
    play(512);
    EXPECT_TRUE(shows(window, "No take"));
    EXPECT_EQ(window.find("button Replay"), nullptr);
    window.take({ "button Record" });
    play(65 * rate);
    EXPECT_TRUE(shows(window, "1:05"));
    window.take({ "button Record" });
    window.take({ "button Particle Lab" });
    play(512);
    EXPECT_EQ(shownTank(window), nullptr);

    window.edits.clear();
    window.take({ "button Replay" });
    play(2 * rate);
    EXPECT_TRUE(shows(window, "0:02"));
    const Tank* const tank = shownTank(window);
    ASSERT_NE(tank, nullptr);
    EXPECT_NE(window.editor->getComponentAt(tank->getBounds().getCentre()), tank) << "the mouse does nothing there";
    for (const char* control : { "button Record", "button Wave Tank", "button Reset defaults", "button Excite pair",
                                 "slider Global time scale", "slider Gain" })
        EXPECT_EQ(window.find(control), nullptr) << control;

    window.take({ "button Replay" });
    play(512);
    EXPECT_EQ(shownTank(window), nullptr);
    EXPECT_TRUE(shows(window, "1:05"));
    EXPECT_TRUE(window.edits.changed.empty());

    window.host.sampleRate = 44100.0;
    window.host.prepare();
    window.editor->refreshEditor();
    EXPECT_TRUE(shows(window, "Rate mismatch"));
    EXPECT_EQ(window.find("button Replay"), nullptr);
}
} // namespace kelmo
