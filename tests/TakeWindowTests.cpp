// While a take replays, the window shows the recording and leaves the player's settings alone.
#include "editor/Tank.h"
#include "editor/WaveScope.h"
#include "tests/support/Tour.h"

#include <gtest/gtest.h>

namespace kelmo
{
namespace
{
// Looks only at direct children of the editor and compares the whole text. A hidden label with the
// right text does not count.
bool shows(const Window& window, const juce::String& text)
{
    for (const juce::Component* const child : window.editor->getChildren())
        if (const auto* const label = dynamic_cast<const juce::Label*>(child); label != nullptr && label->isVisible())
            if (label->getText() == text)
                return true;
    return false;
}

// Searches the part itself and then everything inside it, at any depth. A title without a
// description is not enough, and visibility plays no role.
bool explains(const juce::Component& part, const juce::String& experiment)
{
    if (part.getTitle() == experiment && part.getDescription().isNotEmpty())
        return true;
    return std::ranges::any_of(part.getChildren(), [&](const auto* child) { return explains(*child, experiment); });
}

// Returns the first visible direct child of the wanted type, or null. A view that exists but is
// hidden also gives null, which is how the tests tell that a page is closed.
template <typename View> const View* shownView(const Window& window)
{
    for (const juce::Component* const child : window.editor->getChildren())
        if (const auto* const view = dynamic_cast<const View*>(child); view != nullptr && view->isVisible())
            return view;
    return nullptr;
}
const Tank* shownTank(const Window& window) { return shownView<Tank>(window); }

// The view must be a direct child of the editor, since its bounds are relative to its parent. It
// must also be the topmost component at its centre: something lying over it, or a child of its own
// there, makes the answer false.
bool getsTheMouse(const Window& window, const juce::Component& view)
{
    return window.editor->getComponentAt(view.getBounds().getCentre()) == &view;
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
    window.open({ { "button Wave Tank" }, { "button Measure" } });
    play(512);
    EXPECT_TRUE(shows(window, "No take"));
    EXPECT_EQ(window.find("button Replay"), nullptr);
    window.take({ "button Record" });
    // 65 * 8000 = 520000 samples, a little over a minute, so that the display has to carry into
    // minutes: "1:05" and not "0:65".
    play(65 * rate);
    EXPECT_TRUE(shows(window, "1:05"));
    window.take({ "button Record" });
    // Leaves the tank after the recording has ended. When the tank appears during the replay, it
    // can therefore come only from the take.
    window.take({ "button Particle Lab" });
    play(512);
    EXPECT_EQ(shownTank(window), nullptr);

    // Forgets the edits made so far, so that the check after the replay sees only what the replay
    // itself reported to the host.
    window.edits.clear();
    window.take({ "button Replay" });
    play(2 * rate);
    EXPECT_TRUE(shows(window, "0:02"));
    // getComponentAt finds nothing in a component that is itself invisible, so this has to come
    // before getsTheMouse.
    window.editor->setVisible(true);
    const Tank* const tank = shownTank(window);
    ASSERT_NE(tank, nullptr);
    EXPECT_FALSE(getsTheMouse(window, *tank)) << "it would change the experiment";
    const auto* const scope = shownView<WaveScope>(window);
    ASSERT_NE(scope, nullptr);
    EXPECT_TRUE(getsTheMouse(window, *scope));
    for (const char* control : { "button Record", "button Wave Tank", "button Reset defaults", "button Excite pair",
                                 "slider Global time scale", "slider Gain" })
        EXPECT_EQ(window.find(control), nullptr) << control;
    const juce::KeyPress search('f', juce::ModifierKeys::commandModifier, 0);
    EXPECT_TRUE(window.editor->keyPressed(search)) << "the host must not get it";
    EXPECT_EQ(window.find("button Open"), nullptr);

    // The same button ends the replay. The player's own page returns, and the display changes from
    // the position back to the length of the take.
    window.take({ "button Replay" });
    play(512);
    EXPECT_EQ(shownTank(window), nullptr);
    EXPECT_TRUE(shows(window, "1:05"));
    EXPECT_TRUE(window.edits.changed.empty());

    // The take was recorded at 8000 samples a second, and at another rate it is not offered for
    // replay.
    window.host.sampleRate = 44100.0;
    window.host.prepare();
    window.editor->refreshEditor();
    EXPECT_TRUE(shows(window, "Rate mismatch"));
    EXPECT_EQ(window.find("button Replay"), nullptr);
}

TEST(TakeWindow, showsForcesWhenThePlayerWantsThem)
{
    Window window;
    // Sends the command, lets half a second at 48000 pass and tells whether the window then
    // received predicted paths. TakeCommand::none just lets time go on.
    const auto play = [&window](TakeCommand command)
    {
        window.host.processor->commandTake(command);
        window.host.render(24000);
        window.editor->refreshEditor();
        return window.editor->snapshot().predictions[0].count > 0;
    };
    window.open({ { "button Vectors" } });
    EXPECT_TRUE(play(TakeCommand::record));
    window.take({ "button Vectors" });
    EXPECT_FALSE(play(TakeCommand::none));
    EXPECT_FALSE(play(TakeCommand::none));
    window.take({ "button Vectors" });
    EXPECT_TRUE(play(TakeCommand::stop));
    EXPECT_TRUE(play(TakeCommand::replay));
    // The take has 24000 samples with vectors and then 48000 without. The replay has passed the
    // first part by now, so these paths come from the player's present wish and not from the
    // recording.
    EXPECT_TRUE(play(TakeCommand::none)) << "they were off when this was recorded";

    window.editor = nullptr;                                       // nobody looks at them any more
    // The old editor must be gone first: a plain assignment would build the new one while the old
    // one still existed. The new window has not asked for vectors, so none are computed, although
    // the replay is still going on.
    window.editor = std::make_unique<Editor>(*window.host.processor);
    EXPECT_FALSE(play(TakeCommand::none));
    EXPECT_FALSE(play(TakeCommand::stop));
}

TEST(TakeWindow, explainsTheRecordedExperiment)
{
    // In the second case the room is the same as the one set before the replay, so that only the
    // coupling tells the recording from the present.
    constexpr struct { int room; bool coupled; const char* title; } cases[] = {
        { 5, false, "RLC Circuit" }, { 2, true, "Coupled pendulums" } };
    for (const auto& [room, coupled, title] : cases)
    {
        Window window;
        Processor& processor = *window.host.processor;
        window.host.prepare();
        window.open({ { "button Experiments" } });
        processor.openRoom((WorkshopMode) room);
        processor.writeParameter("coupledMode", coupled ? 1.0f : 0.0f);
        processor.commandTake(TakeCommand::record);
        window.host.render(4800);
        processor.commandTake(TakeCommand::stop);
        // These samples lie between the stop and the new settings, so that the change of room
        // cannot get into the take.
        window.host.render(64);
        processor.openRoom((WorkshopMode) 2);
        processor.writeParameter("coupledMode", 0.0f);
        processor.commandTake(TakeCommand::replay);
        window.host.render(1024);
        window.editor->refreshEditor();
        EXPECT_TRUE(explains(*window.editor, title)) << title;
    }
}
} // namespace kelmo
