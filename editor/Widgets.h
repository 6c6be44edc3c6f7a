// The framework's buttons, sliders, lists and labels, with two habits changed that cost a player his settings: by
// themselves they answer to every mouse button, and a button that was clicked is pressed again by the Return key.
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <optional>

namespace kelmo
{
// Only the left mouse button works it.
template <typename Widget> class LeftClicked : public Widget
{
public:
    using Widget::Widget;

    void mouseDown(const juce::MouseEvent& event) override
    {
        press.reset();
        if (!event.mods.isLeftButtonDown())
            return;
        press.emplace(event);
        Widget::mouseDown(event);
    }
    // These belong to the press, whichever buttons are down by then: else a second button would leave a drag open.
    void mouseDrag(const juce::MouseEvent& event) override
    {
        if (press)
            Widget::mouseDrag(event);
    }
    void mouseUp(const juce::MouseEvent& event) override
    {
        if (press)
            Widget::mouseUp(event);
    }
    void mouseDoubleClick(const juce::MouseEvent& event) override      // comes after the second mouseUp
    {
        if (press)
            Widget::mouseDoubleClick(event);
    }

    // Ends the press before the mouse does: as if that let go beside the widget, where nothing opens.
    void letGo()
    {
        if (press)
            Widget::mouseUp(press->withNewPosition(juce::Point(-1.0f, -1.0f)));
        press.reset();
    }

private:
    std::optional<juce::MouseEvent> press;     // empty: the mouse's events are ignored
};

// A list opens a moment after the press, in a window of its own.
class ListBox : public LeftClicked<juce::ComboBox>
{
public:
    using LeftClicked::LeftClicked;

    void showPopup() override
    {
        if (isVisible())                   // automation can have opened another page by then
            LeftClicked::showPopup();
    }
    void letGo()
    {
        LeftClicked::letGo();
        hidePopup();
    }
};

class PushButton : public LeftClicked<juce::TextButton>
{
public:
    using LeftClicked::LeftClicked;

    // After a click the keyboard goes back to the window; the Tab key still gets to the button.
    void focusGained(FocusChangeType cause) override
    {
        LeftClicked::focusGained(cause);
        if (cause != focusChangedByMouseClick)
            return;
        Component* window = getParentComponent();
        while (window != nullptr && !window->getWantsKeyboardFocus())
            window = window->getParentComponent();
        if (window != nullptr)
            window->grabKeyboardFocus();
    }
};
} // namespace kelmo
