// What the player turns, chooses and presses: a row of a table becomes a control that names and explains itself.
#pragma once

#include "common/Action.h"
#include "common/Events.h"
#include "common/ParameterRow.h"
#include "editor/Theme.h"
#include "editor/Widgets.h"

#include <juce_audio_processors/juce_audio_processors.h>

#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>
#include <span>

namespace kelmo
{
class Editor;
class Processor;

// ---- Rows

// How a fader shows its value. One types the number that one reads.
struct Format
{
    static constexpr int ownText = -1;     // as the host shows the parameter
    static constexpr int plain = -2;       // up to six digits, as many as the number needs

    int decimals = ownText;                // 0 rounds
    const char* unit = "";                 // UTF-8, with the blank before it
    double displayScale = 1.0;             // from the parameter's value to the number shown
    juce::String (*word)(double value) = nullptr;    // "Off", "Auto", a note's name; where empty, the number shows
};
inline constexpr Format percent { Format::plain, "%", 100.0 };
inline constexpr Format rounded { 0 };

juce::String noteName(double note);             // 60 is C4, -1 "Auto", -2 "Off"
juce::String noteOrAuto(double note);           // 0 is "Auto"
juce::String countOrOff(double count);          // 0 is "Off"

// A part of a chooser's list, for a chooser of two parameters. Items count through the first parameter's values and
// then through the second's, whose value 0 is no item.
struct MenuGroup
{
    const char* heading;                   // null: in the list itself; else a list of its own under this heading
    std::initializer_list<int> items;
};

// The functions below make rows.
struct ControlRow
{
    enum class Kind { fader, choice, selector, toggle, latch, button, caption, heading };

    Kind kind;
    const char* name;                      // the parameter's ID; without a parameter, a name that no parameter has
    const char* label;
    Format format = {};
    Labels items = {};
    const char* extension = nullptr;       // a chooser's second parameter
    std::span<const MenuGroup> menu = {};
    const char* helpText = nullptr;        // null: what the kind of control says of itself
    const char* readoutHelp = nullptr;
    std::optional<Action> action = {};
    const char* target = nullptr;          // the parameter that a button writes on the click, or a fader as it moves
    float (*targetValue)(const Editor&) = nullptr;     // worked out then
    bool resends = false;                  // the host hears of the click even where the value was there
    bool (*enabled)(const Editor&) = nullptr;          // null: always

    constexpr ControlRow help(const char* text) const
    {
        ControlRow row = *this;
        row.helpText = text;
        return row;
    }
    constexpr ControlRow posts(ActionKind kindOfAction, int argument = 0) const     // when it is clicked
    {
        ControlRow row = *this;
        row.action = Action { .kind = kindOfAction, .argument = argument };
        return row;
    }
    constexpr ControlRow gesture(int code, Vec point = {}) const       // posts it to the open room
    {
        ControlRow row = *this;
        row.action = Action { ActionKind::workshopGesture, point, code, {} };
        return row;
    }
    constexpr ControlRow writes(const char* parameter, float (*value)(const Editor&)) const
    {
        ControlRow row = *this;
        row.target = parameter;
        row.targetValue = value;
        return row;
    }
    constexpr ControlRow resent() const
    {
        ControlRow row = *this;
        row.resends = true;
        return row;
    }
    constexpr ControlRow enabledWhen(bool (*condition)(const Editor&)) const
    {
        ControlRow row = *this;
        row.enabled = condition;
        return row;
    }
};

constexpr ControlRow fader(const char* id, const char* label, Format format = {})
{
    return { .kind = ControlRow::Kind::fader, .name = id, .label = label, .format = format };
}
constexpr ControlRow noteFader(const char* id, const char* label)      // -1 leaves the note to the simulation
{
    return { .kind = ControlRow::Kind::fader, .name = id, .label = label, .format = { 0, "", 1.0, noteName },
             .readoutHelp = "Enter a MIDI note number. Use -1 for Auto." };
}
constexpr ControlRow choice(const char* id, const char* label)
{
    return { .kind = ControlRow::Kind::choice, .name = id, .label = label };
}
// One list for two parameters: the second applies instead of the first where it is not 0.
constexpr ControlRow expandedChoice(const char* id, const char* label, const char* extension,
                                    std::span<const MenuGroup> menu = {})
{
    return { .kind = ControlRow::Kind::choice, .name = id, .label = label, .extension = extension, .menu = menu };
}
// A list without a parameter. What a choice does, the page says in Choice::onChange.
constexpr ControlRow selector(const char* name, const char* label, Labels items = {})
{
    return { .kind = ControlRow::Kind::selector, .name = name, .label = label, .items = items };
}
constexpr ControlRow toggle(const char* id, const char* label)
{
    return { .kind = ControlRow::Kind::toggle, .name = id, .label = label };
}
constexpr ControlRow latch(const char* name, const char* label)        // a toggle of the view only, without a parameter
{
    return { .kind = ControlRow::Kind::latch, .name = name, .label = label };
}
constexpr ControlRow button(const char* name, const char* label)
{
    return { .kind = ControlRow::Kind::button, .name = name, .label = label };
}
constexpr ControlRow caption(const char* name, const char* text)
{
    return { .kind = ControlRow::Kind::caption, .name = name, .label = text };
}
constexpr ControlRow heading(const char* name, const char* text)       // over a group of controls, in line with them
{
    return { .kind = ControlRow::Kind::heading, .name = name, .label = text };
}

// A line of the layout: its controls stand side by side and share the width evenly, but for those with their own.
struct LayoutRow
{
    struct Place
    {
        constexpr Place() = default;
        constexpr Place(const char* name, int ownWidth = 0) : control(name), width(ownWidth) {}

        const char* control = nullptr;
        int width = 0;
    };
    struct EventTypes
    {
        Contact first {};
        int count = 0;
        bool inPairs = false;
    };

    int height;                                        // px
    Place controls[5] = {};                            // none: a gap
    bool (*when)(const Editor&) = nullptr;             // null: always
    int gap = 0;                                       // px between them; 0: 6 beside a button, else 8
    EventTypes events = {};                            // eventSwitches() makes such a row
};

// The switches of neighbouring event types, each in a line of its own.
constexpr LayoutRow eventSwitches(Contact first, Contact last, bool (*when)(const Editor&) = nullptr)
{
    return { .height = 0, .when = when, .events = { first, (int) last - (int) first + 1 } };
}
constexpr LayoutRow eventSwitches(EventRange types, bool (*when)(const Editor&) = nullptr)
{
    return eventSwitches(types.first, types.last, when);
}
constexpr LayoutRow eventSwitch(Contact type, bool (*when)(const Editor&) = nullptr)
{
    return eventSwitches(type, type, when);
}
// Two in a line, for short names. Such rows that follow each other fill shared lines.
constexpr LayoutRow inPairs(LayoutRow switches)
{
    switches.events.inPairs = true;
    return switches;
}

// ---- Controls. Their parts are children of the editor, which hides those that the page does not place.

struct Control
{
    virtual ~Control() = default;
    virtual void place(juce::Rectangle<int>) = 0;      // and shows it
    virtual void enable(bool) = 0;
};

// Its help begins with that of the control which it names.
class HelpLabel : public LeftClicked<juce::Label>
{
public:
    juce::String getTooltip() override;
    juce::TooltipClient* helpSource = nullptr;
};

class Fader : public Control
{
public:
    Fader(Editor&, const ControlRow&);

    void attach(const juce::String& parameterId);      // moves another parameter from now on
    void detach() { attachment = nullptr; }
    void letGo();                                      // of the mouse and the keyboard
    bool isHeld() const { return held; }               // by the mouse
    void place(juce::Rectangle<int>) override;
    void enable(bool) override;
    void showValue() { showText(valueText()); }
    void showText(const juce::String&);                // not while the player types
    juce::String valueText() { return textOf(slider.getValue()); }

    HelpLabel label, readout;
    LeftClicked<juce::Slider> slider;
    Format format;

private:
    using Attachment = juce::AudioProcessorValueTreeState::SliderAttachment;

    void drive(Editor&, const ControlRow&);
    juce::String textOf(double value);
    int longestValue();
    void openEntry();
    void commitEntry();

    juce::AudioProcessorValueTreeState& parameters;
    bool held = false;
    juce::String opened;                               // what the entry showed before the player typed
    std::unique_ptr<Attachment> attachment;
};

class Choice : public Control
{
public:
    Choice(Editor&, const ControlRow&);

    void attach(const juce::String& parameterId);      // offers and moves another parameter from now on
    void place(juce::Rectangle<int>) override;         // in a low row without its name
    void enable(bool) override;
    int chosen() const { return box.getSelectedId() - 1; }             // -1: nothing
    void show(int item);                               // not while a choice of the player is on its way to onChange

    std::function<void()> onChange;
    HelpLabel label;
    ListBox box;                                       // item i has the ID i + 1; only show() selects one silently

private:
    void attachBoth(const ControlRow&);
    void fillMenu(const juce::StringArray& items, int baseCount, std::span<const MenuGroup>);

    Editor& editor;
    int settled = -1;                                  // the item that show() or onChange had last
    std::unique_ptr<juce::AudioProcessorValueTreeState::ComboBoxAttachment> attachment;
    std::unique_ptr<juce::ParameterAttachment> base, extension;        // of a chooser of two parameters
};

class Button : public Control, public PushButton
{
public:
    Button(Editor&, const ControlRow&);

    void place(juce::Rectangle<int>) override;
    void enable(bool shouldBeEnabled) override { setEnabled(shouldBeEnabled); }
    bool isOn() const { return getToggleState(); }
    void show(bool on) { setToggleState(on, juce::dontSendNotification); }

private:
    std::unique_ptr<juce::AudioProcessorValueTreeState::ButtonAttachment> attachment;
};

class Caption : public Control, public juce::Label
{
public:
    Caption(Editor&, const ControlRow&);

    void place(juce::Rectangle<int>) override;
    void enable(bool) override {}
    void show(const juce::String& text) { setText(text, juce::dontSendNotification); }
};
} // namespace kelmo
