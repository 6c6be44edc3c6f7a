// A player at the window who tries everything: on every page, tab and view he moves each control that he sees.
#pragma once

#include "editor/Editor.h"
#include "tests/support/Host.h"

#include <functional>
#include <set>
#include <string>
#include <tuple>
#include <vector>

namespace kelmo
{
// A control is found again by its name, in a window that was opened anew.
struct Step
{
    // The text that Window::nameOf() makes, kind first and then the component's name, as in
    // "chooser Experiment".
    std::string control;
    int item = 0;            // ID of the item to choose; 0: press the button

    // Steps are kept in a set, so two items of one chooser must count as different entries. The
    // item decides when the names are equal.
    bool operator<(const Step& other) const { return std::tie(control, item) < std::tie(other.control, other.item); }
};
using Steps = std::vector<Step>;

// Where the tours begin. A control that shows only under a choice made on another view needs a row with that choice.
inline const std::vector<Steps> particleLab = {
    { { "button Rules" }, { "button Particles" } },
    {},
    { { "button Split on collision" } },
    { { "chooser Force field", 3 } },                                      // Orbital
    { { "chooser Experiment", 14 } },                                      // Escape Arena
};
// Each row is a whole path. Window::open() puts the instrument back before it takes the steps, so
// a row can't build on the one above it and has to go to its page itself.
inline const std::vector<Steps> waveTank = {
    { { "button Wave Tank" } },
    { { "button Wave Tank" }, { "chooser Experiment", 6 } },               // Chladni plate
    { { "button Wave Tank" }, { "button Pickups" }, { "button Add pickup" }, { "button Add pickup" } },
};
inline const std::vector<Steps> soundPage = {
    { { "button Sound Waves" } },
    { { "button Sound Waves" }, { "button Waveguide" } },
};

inline const std::vector<Steps> experiments = {
    { { "button Experiments" }, { "chooser Room", 6 } },
};

// What the host hears from the window.
struct Edits : juce::AudioProcessorListener
{
    // JUCE reports a change here whether the window or the host made it. So clear() has to come
    // right before the action whose effect is wanted. A parameter that changes several times in
    // one move counts once.
    void audioProcessorParameterChanged(juce::AudioProcessor*, int index, float) override { changed.insert(index); }
    void audioProcessorChanged(juce::AudioProcessor*, const ChangeDetails&) override {}
    // Begins and ends are counted apart, so that a gesture left open shows as a difference between
    // the two.
    void audioProcessorParameterChangeGestureBegin(juce::AudioProcessor*, int) override { ++begun; }
    void audioProcessorParameterChangeGestureEnd(juce::AudioProcessor*, int) override { ++ended; }

    void clear()
    {
        changed.clear();
        begun = ended = 0;
    }

    std::set<int> changed;
    int begun = 0;
    int ended = 0;
};

class Window
{
public:
    // The values are read after prepare() and before there is a window, so every later open() goes
    // back to a state that no editor has touched.
    Window()
    {
        host.prepare();
        host.processor->addListener(&edits);
        initial = values();
        open({});
    }
    // The processor outlives `edits`, because members are destroyed in reverse order. Without this
    // line it would keep a pointer to a listener that is gone.
    ~Window() { host.processor->removeListener(&edits); }

    // A new window on the instrument as it was at first, after these steps.
    void open(const Steps& path)
    {
        // The old window goes before the state changes under it. Assigning the new one directly
        // would also build it while the old one still lived. Every component pointer taken from
        // the old window is invalid from here on.
        editor = nullptr;
        host.processor->loadScene(Scene::freeFall);
        // The values come after the scene, so that they are what stands at the end, whatever
        // loadScene() does to the parameters.
        setByHost(initial);
        editor = std::make_unique<Editor>(*host.processor);
        for (const Step& step : path)
            take(step);
    }
    // A missing control fails the test but doesn't stop it: the remaining steps of the path are
    // still taken. For a chooser the step holds an item ID, not an index.
    void take(const Step& step)
    {
        juce::Component* const control = find(step.control);
        if (control == nullptr)
        {
            ADD_FAILURE() << step.control << " does not show";
            return;
        }
        if (auto* const box = dynamic_cast<juce::ComboBox*>(control))
            box->setSelectedId(step.item, juce::sendNotificationSync);
        else
            click(*control);
        // The next step looks its control up by what shows, so the window has to catch up with
        // this one first.
        editor->refreshEditor();
    }

    // The sliders, choosers and buttons that can be used now.
    std::vector<juce::Component*> controls() const
    {
        // The pointers belong to the present window and hold only until the next open().
        std::vector<juce::Component*> found;
        collect(*editor, found);
        return found;
    }
    // The first match in child order. Null also when the control exists but is hidden or disabled,
    // since controls() leaves those out.
    juce::Component* find(const std::string& name) const
    {
        for (juce::Component* const control : controls())
            if (nameOf(*control) == name)
                return control;
        return nullptr;
    }
    static std::string nameOf(const juce::Component& control)
    {
        // Whatever is neither slider nor chooser is called a button. The layout checks use this
        // for their messages too, so a label appears there as "button" as well.
        const char* const kind = dynamic_cast<const juce::Slider*>(&control) != nullptr     ? "slider "
                                 : dynamic_cast<const juce::ComboBox*>(&control) != nullptr ? "chooser "
                                                                                            : "button ";
        return kind + control.getName().toStdString();
    }

    void move(juce::Component& control)
    {
        if (auto* const slider = dynamic_cast<juce::Slider*>(&control))
        {
            // Sends the start of a drag now and its end when this block is left, so that the
            // change of value lies inside one complete gesture, as with a real mouse.
            juce::Slider::ScopedDragNotification drag(*slider);
            // Two targets far apart make sure that the value really changes. On a linear slider
            // from 0 to 10 they are 3 and 8 with the middle at 5.5: a value of 5 goes to 8, and 7
            // goes to 3. Taking them as proportions of the length respects a skewed scale.
            const double low = slider->proportionOfLengthToValue(0.3), high = slider->proportionOfLengthToValue(0.8);
            slider->setValue(slider->getValue() < (low + high) / 2.0 ? high : low, juce::sendNotificationSync);
        }
        else if (auto* const box = dynamic_cast<juce::ComboBox*>(&control))
            box->setSelectedItemIndex((box->getSelectedItemIndex() + 1) % std::max(box->getNumItems(), 1),
                                      juce::sendNotificationSync);
        else
            click(control);
    }

    // Looks only at the editor's direct children. The label must be named after its control with "
    // value" behind it. Null if there is none or it is hidden.
    juce::Label* readoutOf(const juce::String& label) const
    {
        for (juce::Component* const child : editor->getChildren())
            if (auto* const readout = dynamic_cast<juce::Label*>(child);
                readout != nullptr && readout->isVisible() && readout->getName() == label + " value")
                return readout;
        return nullptr;
    }
    static juce::MouseEvent clickOn(juce::Component& control,
                                    juce::ModifierKeys button = juce::ModifierKeys::leftButtonModifier)
    {
        // Local bounds, because a mouse event carries its position relative to the component that
        // receives it.
        const auto middle = control.getLocalBounds().getCentre().toFloat();
        const juce::Time now = juce::Time::getCurrentTime();
        return { juce::Desktop::getInstance().getMainMouseSource(), middle, button, 1.0f, 0.0f, 0.0f, 0.0f, 0.0f,
                 &control, &control, now, middle, now, 1, false };
    }

    // Turns a number from Edits::changed into the parameter's ID. The cast is to a reference, so a
    // parameter without an ID throws instead of giving an empty name.
    juce::String idOf(int index) const
    {
        const auto* const parameter = host.processor->getParameters()[index];
        return dynamic_cast<const juce::AudioProcessorParameterWithID&>(*parameter).paramID;
    }
    // Normalised values in the host's order. setByHost() relies on that order, as it matches
    // values to parameters by index alone.
    std::vector<float> values() const
    {
        std::vector<float> all;
        for (const auto* parameter : host.processor->getParameters())
            all.push_back(parameter->getValue());
        return all;
    }
    // As the host does it: nobody begins a gesture.
    void setByHost(const std::vector<float>& all)
    {
        const auto& parameters = host.processor->getParameters();
        // Parameters that already have their value are passed over, so listeners hear only of real
        // changes. Comparing floats exactly is right here, since the values were read from these
        // same parameters.
        for (std::size_t index = 0; index < all.size(); ++index)
            if (auto* const parameter = parameters[(int) index]; parameter->getValue() != all[index])
            {
                parameter->setValue(all[index]);
                // setValue() by itself tells nobody. This message is what lets listeners follow,
                // and as no gesture is begun, Edits::begun stays at 0 unless the window answers
                // with an edit of its own.
                parameter->sendValueChangedMessageToListeners(all[index]);
            }
    }

    Host host;
    Edits edits;
    // Declared after `host`, so that it is destroyed before the processor that it refers to.
    std::unique_ptr<Editor> editor;

private:
    static void collect(juce::Component& parent, std::vector<juce::Component*>& found)
    {
        for (juce::Component* const child : parent.getChildren())
        {
            // A child of a hidden parent can still be marked visible itself, so the whole branch
            // is left out here.
            if (!child->isVisible())
                continue;
            const bool isControl = dynamic_cast<juce::Slider*>(child) != nullptr
                                   || dynamic_cast<juce::ComboBox*>(child) != nullptr
                                   || dynamic_cast<juce::Button*>(child) != nullptr;
            // The search goes down through plain containers only. Sliders, choosers and buttons
            // are not searched for parts of their own, and a scroll bar is passed over together
            // with its buttons. A disabled control is dropped here as well.
            if (!isControl && dynamic_cast<juce::ScrollBar*>(child) == nullptr)
                collect(*child, found);
            else if (isControl && child->isEnabled())
                found.push_back(child);
        }
    }

    // A JUCE button normally acts on the release, so a press alone would do nothing. The calls go
    // through juce::Component, where both methods are public.
    static void click(juce::Component& button)
    {
        button.mouseDown(clickOn(button));
        button.mouseUp(clickOn(button));
    }

    std::vector<float> initial;
};

// What is too long is squeezed to 0.72 of its width, and then cut.
inline bool isCut(const juce::Component& control)
{
    const auto* const button = dynamic_cast<const juce::TextButton*>(&control);
    // The margins and the font sizes must agree with the way the buttons are drawn, or the result
    // means nothing.
    const int width = control.getWidth() - (control.getWidth() < 58 ? 4 : 6);
    const juce::Font font = textFont(control.getWidth() < 58 ? 11.5f : 13.0f, true);
    // Only text buttons can be cut; for other components the pointer is null and the answer is
    // false. A button 70 wide has room for 64: text of 88 squeezes to 63.4 and fits, while text of
    // 90 needs 64.8 and is cut.
    return button != nullptr
           && juce::GlyphArrangement::getStringWidth(font, button->getButtonText()) * 0.72f > (float) width;
}

// Checks one level only: the direct children of `parent`, with bounds that are all in its
// coordinates.
inline void expectTidyLayout(const juce::Component& parent)
{
    std::vector<const juce::Component*> shown;
    for (const juce::Component* const child : parent.getChildren())
        if (child->isVisible() && dynamic_cast<const juce::ResizableCornerComponent*>(child) == nullptr
            && dynamic_cast<const LabGuide*>(child) == nullptr       // lies on top in a narrow window
            && dynamic_cast<const Question*>(child) == nullptr)      // and this one always
            shown.push_back(child);
    for (std::size_t i = 0; i < shown.size(); ++i)
    {
        const auto area = shown[i]->getBounds();
        EXPECT_TRUE(!area.isEmpty() && parent.getLocalBounds().contains(area)) << Window::nameOf(*shown[i]);
        EXPECT_FALSE(isCut(*shown[i])) << Window::nameOf(*shown[i]);
        // Comparing with the earlier ones alone covers each pair once. Areas that merely touch at
        // an edge don't intersect.
        for (std::size_t k = 0; k < i; ++k)
            EXPECT_FALSE(area.intersects(shown[k]->getBounds()))
                << Window::nameOf(*shown[i]) << " covers " << Window::nameOf(*shown[k]);
    }
}

// What a screen reader gets to says what it is.
inline void expectSpokenNames(const juce::Component& parent)
{
    // A child that is hidden or not accessible ends its branch, and nothing below it is checked.
    for (juce::Component* const child : parent.getChildren())
        if (child->isVisible() && child->isAccessible())
        {
            // getAccessibilityHandler() gives null for a component without a native window, so a
            // handler is made here just to be asked.
            const auto spoken = child->createAccessibilityHandler();
            const auto role = spoken->getRole();
            const bool speaksForItself = role == juce::AccessibilityRole::ignored
                                         || role == juce::AccessibilityRole::scrollBar;
            EXPECT_TRUE(speaksForItself || spoken->getTitle().isNotEmpty()) << Window::nameOf(*child);
            expectSpokenNames(*child);
        }
}

// Goes through all views that the controls of a page lead to, and moves everything there. A control that moves no
// parameter may open another view, or point the controls beside it at other parameters, and so may an item that shows
// other controls: the tour goes on behind each of them.
class Tour
{
public:
    using Moved = std::set<int>;                                             // parameters, by the host's numbers

    // Called when a view has just been opened, before anything on it is moved. Both callbacks do
    // nothing by default, so a test sets only the one it needs.
    std::function<void(const Steps&)> onView = [](const Steps&) {};
    // Gets all parameters that changed while the control was tried. For a chooser this includes
    // the changes from each item that lookBehind() selected.
    std::function<void(const std::string& control, const Moved&)> onMove = [](const std::string&, const Moved&) {};
    std::set<std::string> leftAlone { "button Browse", "button About" };     // what would lead off the subject
    Window window;

    // The starts belong to one page. What a chooser leads to is looked at once, the buttons' views after each start.
    void explore(const std::vector<Steps>& starts)
    {
        for (const Steps& start : starts)
        {
            // Entries with item 0 are forgotten, so buttons lead on again from the new start.
            // Chooser items have other IDs and stay known for the whole tour.
            std::erase_if(taken, [](const Step& step) { return step.item == 0; });
            std::vector<Steps> views { start };
            // The list grows while it is walked, hence the index: an iterator would not survive
            // push_back(). If start {A} leads on by B and C, the list becomes {A}, {A, B}, {A, C},
            // and the two new paths are explored next. It comes to an end because a step is
            // entered in `taken` before it is handed on, and so leads on only once per start.
            for (std::size_t i = 0; i < views.size(); ++i)
                for (const Step& step : moveEverything(Steps(views[i])))
                {
                    views.push_back(views[i]);
                    views.back().push_back(step);
                }
        }
    }

private:
    // Answers with the steps that lead on.
    Steps moveEverything(const Steps& path)
    {
        window.open(path);
        onView(path);
        // Names and not pointers, because moveOne() may open a new window, and then the components
        // found here are gone.
        std::vector<std::string> names;
        for (const juce::Component* const control : window.controls())
            names.push_back(Window::nameOf(*control));

        Steps onward;
        for (const std::string& name : names)
            if (taken.count({ name }) == 0 && leftAlone.count(name) == 0)
                moveOne(path, name, onward);
        return onward;
    }

    void moveOne(const Steps& path, const std::string& name, Steps& onward)
    {
        juce::Component* const control = window.find(name);
        if (control == nullptr)
        {
            ADD_FAILURE() << name << " is gone after the host put everything back";
            // Opened again so that the next name is tried on the proper view and not on what is
            // left of this one.
            return window.open(path);
        }
        // What shows, the control's state and all values have to be taken before the move:
        // lookBehind() compares with the first, and the check against the host needs the other
        // two.
        const auto shown = window.controls();
        const auto before = stateOf(*control);
        const auto values = window.values();
        window.edits.clear();
        window.move(*control);
        window.editor->refreshEditor();
        // Must follow the move, since it reads from `edits` whether the move changed a parameter.
        lookBehind(*control, shown, onward);
        // Read only now, so that it also holds what changed while lookBehind() went through a
        // chooser's items.
        const Moved moved = window.edits.changed;
        EXPECT_EQ(window.edits.begun, window.edits.ended) << name;
        onMove(name, moved);

        // The check below makes sense only for a control that stands for one or two parameters. If
        // nothing moved, the view itself may be another one now, and a preset doesn't follow the
        // host. In these cases a new window restores the view.
        if (moved.empty() || moved.size() > 2 || isPreset(*control))
        {
            if (!moved.empty())
                taken.insert({ name });          // once in a tour is enough
            return window.open(path);
        }
        // Forgets the control's own gestures, so that any begun from here on is the window's
        // reaction to the host.
        window.edits.clear();
        window.setByHost(values);
        window.editor->refreshEditor();
        EXPECT_EQ(window.edits.begun, 0) << name << " answers the host with an edit";
        // Looked up again by name, because the window may show other components after the refresh.
        const juce::Component* const after = window.find(name);
        EXPECT_TRUE(after != nullptr && stateOf(*after) == before) << name << " does not follow the host";
    }

    void lookBehind(juce::Component& control, const std::vector<juce::Component*>& shown, Steps& onward)
    {
        const std::string name = Window::nameOf(control);
        // What the first move alone did. The items tried below add to `edits`, but must not change
        // which kind of chooser this is taken for.
        const Moved moved = window.edits.changed;
        auto* const box = dynamic_cast<juce::ComboBox*>(&control);
        if (box == nullptr)
        {
            // A button that changed no parameter may have opened a view. insert() reports success
            // only the first time, so the same button isn't followed from every view that shows
            // it.
            if (moved.empty() && taken.insert({ name }).second)
                onward.push_back({ name });
            return;
        }
        // Choosers of one name can move different parameters.
        const std::string key = name + (moved.empty() ? "" : std::to_string(*moved.begin()));
        for (int index = 0; index < box->getNumItems(); ++index)
        {
            const int item = box->getItemId(index);
            // The key carries the first parameter moved: a chooser "X" that moves parameter 12 is
            // remembered as "chooser X12", apart from another "X" that moves 15.
            if (taken.count({ key, item }) != 0)
                continue;
            box->setSelectedId(item, juce::sendNotificationSync);
            window.editor->refreshEditor();
            // The comparison is by component and order, so a control that appears, vanishes or
            // becomes disabled makes a difference. An item that changes a parameter but not the
            // controls is not remembered, and is tried again on other views.
            if (moved.empty() || window.controls() != shown)
            {
                taken.insert({ key, item });
                // The step holds the plain name and not the key, because Window::take() finds the
                // control by it. The last item stays selected; moveOne() puts things back.
                onward.push_back({ name, item });
            }
        }
    }

    // It sets what other controls show, and does not follow them back.
    static bool isPreset(const juce::Component& control)
    {
        // A button that doesn't toggle has no state that could show what the host has set.
        if (const auto* const button = dynamic_cast<const juce::Button*>(&control))
            return !button->getClickingTogglesState();
        // Compared with the result of Window::nameOf(), so a chooser that gets a new name in the
        // editor needs it here, too.
        static const std::set<std::string> presets { "chooser Gravity reference", "chooser Chord root",
                                                     "chooser Chord type", "chooser Sound Waves demonstration" };
        return presets.count(Window::nameOf(control)) != 0;
    }

    // One number to compare before and after: the slider's value, the chosen item's ID, or 1 and 0
    // for a toggle. A component of another kind makes the last cast throw.
    static double stateOf(const juce::Component& control)
    {
        if (const auto* const slider = dynamic_cast<const juce::Slider*>(&control))
            return slider->getValue();
        if (const auto* const box = dynamic_cast<const juce::ComboBox*>(&control))
            return box->getSelectedId();
        return dynamic_cast<const juce::Button&>(control).getToggleState() ? 1.0 : 0.0;
    }

    // With item 0: buttons already followed, and controls that need no second move under the
    // present start. With another item: chooser items already looked behind, under the key from
    // lookBehind().
    std::set<Step> taken;
};
} // namespace kelmo
