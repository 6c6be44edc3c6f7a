// The mouse brings receivers into the light, takes them away, and moves what stood at the reference points.
#include "editor/rooms/Painting.h"
#include "tests/support/Tour.h"

namespace kelmo::optics
{
namespace
{
// Sends mouse events straight to the experiment's view. Every action ends in look(), so a value
// read afterwards already reflects the gesture.
struct Hand
{
    Hand()
    {
        window.open({ { "button Experiments" }, { "chooser Room", 1 } });
        // The view is found by its name. drag() dereferences the pointer unchecked, so a child
        // must carry exactly this name.
        for (juce::Component* const child : window.editor->getChildren())
            if (child->getName() == "Interactive experiment")
                view = child;
        look();
    }

    // The host renders first and the editor refreshes second, so the editor shows what the
    // processor made of the last change.
    void look()
    {
        window.host.render(4800);
        window.editor->refreshEditor();
    }
    void click(Vec place, int clicks, juce::ModifierKeys button = juce::ModifierKeys::leftButtonModifier)
    {
        drag(place, place, clicks, button);
    }
    // Both places are in room coordinates. Each event carries the starting place as its mouse-down
    // position. When both places are equal, no mouseDrag is sent and the event says that the mouse
    // did not move. A double click is told by the click count alone, for mouseDoubleClick is not
    // called.
    void drag(Vec from, Vec to, int clicks = 1, juce::ModifierKeys button = juce::ModifierKeys::leftButtonModifier)
    {
        const RoomMap map(view->getLocalBounds().toFloat());
        const juce::Time now = juce::Time::getCurrentTime();
        const auto event = [&](Vec place)
        {
            return juce::MouseEvent(juce::Desktop::getInstance().getMainMouseSource(), map.toScreen(place), button, 1.0f,
                                    0.0f, 0.0f, 0.0f, 0.0f, view, view, now, map.toScreen(from), now, clicks, to != from);
        };
        view->mouseDown(event(from));
        if (to != from)
            view->mouseDrag(event(to));
        view->mouseUp(event(to));
        look();
    }
    // Reads from the processor, not from the view, so a gesture has to reach the stored parameter
    // to be noticed.
    float value(const char* id) const { return window.host.processor->storedValue(id); }

    Window window;
    juce::Component* view = nullptr;
};
} // namespace

TEST(OpticsView, DoubleClicksAddReceiversAndRightClicksRemoveThem)
{
    Hand hand;
    hand.click({ -1.0f, 1.0f }, 2);
    hand.click({ 1.0f, 1.0f }, 2);
    hand.click({ 0.0f, -1.0f }, 2);                // there are two at most
    // One bit for each receiver: 1 for A and 2 for B make 3, and the third double click changes
    // nothing.
    EXPECT_EQ(hand.value("optProbeMask"), 3.0f);
    EXPECT_NEAR(hand.value("optProbeAX"), -1.0f, 0.002f);
    EXPECT_NEAR(hand.value("optProbeBX"), 1.0f, 0.002f);

    hand.click({ -1.0f, 1.0f }, 1, juce::ModifierKeys::rightButtonModifier);
    // Taking A away clears its bit, 3 - 1 = 2, and B keeps its own.
    EXPECT_EQ(hand.value("optProbeMask"), 2.0f);
    hand.click({ 0.0f, -1.0f }, 2);
    EXPECT_EQ(hand.value("optProbeMask"), 3.0f);
    // The new receiver takes the free place A, so A's x is now 0 instead of -1.
    EXPECT_NEAR(hand.value("optProbeAX"), 0.0f, 0.002f);
}

TEST(OpticsView, ADragTakesTheSourceFromItsReferencePointAndLeavesTheSensor)
{
    Hand hand;
    hand.window.host.set("optExtended", 1.0f);     // the parabola's points lie elsewhere than those of the parameters
    hand.look();
    hand.drag({ 0.0f, -2.35f }, { 1.0f, -1.35f });
    // The drag also switches optFocus off, and the source then lies where the mouse let it go.
    EXPECT_EQ(hand.value("optFocus"), 0.0f);
    EXPECT_NEAR(hand.value("optSourceX"), 1.0f, 0.002f);
    EXPECT_NEAR(hand.value("optSourceY"), -1.35f, 0.002f);
    // The sensor must keep its place, although the switch that has just gone off is not the
    // source's own coordinate.
    EXPECT_NEAR(hand.value("optSensorX"), 0.0f, 0.002f);
    EXPECT_NEAR(hand.value("optSensorY"), 0.7f, 0.002f);
}
} // namespace kelmo::optics
