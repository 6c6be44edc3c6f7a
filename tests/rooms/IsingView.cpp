// The mouse paints magnets, also those that it skips in a quick stroke.
#include "rooms/Ising.h"
#include "tests/support/Tour.h"

namespace kelmo::ising
{
namespace
{
// Opens the whole window on a lattice that is all down and too cold to turn by itself, sends mouse
// events to the experiment's view and counts the magnets that point up. Every count first renders
// sound and refreshes the editor, so the snapshot is taken after the last stroke has had time to
// act. The test compares counts before and after strokes with either button.
struct Painter
{
    Painter()
    {
        window.open({ { "button Experiments" }, { "chooser Room", 11 }, { "chooser Initial domains", 3 } });    // all down
        window.host.set("isingTemperature", 0.4f);                     // none turns by itself
        for (juce::Component* const child : window.editor->getChildren())
            if (child->getName() == "Interactive experiment")
                view = child;
        magnetsUp();
    }

    int magnetsUp()
    {
        window.host.render(4800);
        window.editor->refreshEditor();
        // The sum is up minus down and sites is up plus down, so half their total is the number
        // that point up: a sum of 26 - sites gives 13.
        return (window.editor->snapshot().room.as<Picture>().state.sum + sites) / 2;
    }
    void stroke(juce::Point<float> from, juce::Point<float> to, juce::ModifierKeys button)
    {
        const juce::Time now = juce::Time::getCurrentTime();
        const auto event = [&](juce::Point<float> share)
        {
            // Places are given as shares of the view, so the strokes do not depend on its size in
            // pixels.
            const auto place = view->getLocalBounds().toFloat().getRelativePoint(share.x, share.y);
            return juce::MouseEvent(juce::Desktop::getInstance().getMainMouseSource(), place, button, 1.0f, 0.0f, 0.0f,
                                    0.0f, 0.0f, view, view, now, {}, now, 1, true);
        };
        view->mouseDown(event(from));
        // A single drag event jumps from one end to the other, so the magnets between them turn
        // only if the view fills in the way.
        view->mouseDrag(event(to));
        view->mouseUp(event(to));
    }

    Window window;
    juce::Component* view = nullptr;
};
} // namespace

TEST(IsingView, paintsUpWithTheLeftButtonAndDownWithTheRight)
{
    Painter painter;
    ASSERT_EQ(painter.magnetsUp(), 0);
    painter.stroke({ 0.15f, 0.5f }, { 0.45f, 0.5f }, juce::ModifierKeys::leftButtonModifier);
    const int painted = painter.magnetsUp();
    EXPECT_GT(painted, 60) << "a band of five rows";
    painter.stroke({ 0.15f, 0.5f }, { 0.3f, 0.5f }, juce::ModifierKeys::rightButtonModifier);
    const int left = painter.magnetsUp();
    // The right button retraces the first half of the stroke, 0.15 to 0.3 of 0.15 to 0.45. Its
    // brush also reaches a little past the end, so somewhat less than half stays up.
    EXPECT_TRUE(left > painted / 4 && left < painted / 2) << left << " of " << painted;
}
} // namespace kelmo::ising
