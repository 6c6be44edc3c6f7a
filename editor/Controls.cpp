// A fader's value is typed in the unit that it shows, whatever the parameter counts in.
#include "editor/Controls.h"

#include "editor/Editor.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
using juce::String;
using Area = juce::Rectangle<int>;

// ---- Values as text

String noteName(double note)
{
    const int number = juce::roundToInt(note);
    if (number < 0)
        return number == -1 ? "Auto" : "Off";
    return juce::MidiMessage::getMidiNoteName(number, true, true, 4);
}
String noteOrAuto(double note) { return juce::roundToInt(note) == 0 ? String("Auto") : noteName(note); }
String countOrOff(double count) { return juce::roundToInt(count) == 0 ? "Off" : ""; }

namespace
{
// A float that steps through 0 stops a little beside it. The sum turns -0 into 0.
double withoutRest(double number) { return std::round(number * 1.0e5) / 1.0e5 + 0.0; }

String numberText(double number, int decimals)
{
    if (decimals == 0)
        return String(juce::roundToInt(number));
    if (decimals == Format::plain)
        return String(withoutRest(number));
    return String(number, decimals);
}

void show(juce::Component& part, Area area)
{
    part.setBounds(area);
    part.setVisible(true);
}

void describe(HelpLabel& label, const char* text, juce::TooltipClient& source)
{
    label.setText(utf8(text), juce::dontSendNotification);
    label.setFont(textFont(12.0f));
    label.helpSource = &source;
}

String helpOf(const ControlRow& row, const char* before, const char* after)
{
    return row.helpText != nullptr ? utf8(row.helpText) : before + utf8(row.label) + after;
}
} // namespace

String HelpLabel::getTooltip()
{
    const String own = Label::getTooltip();
    const String lead = helpSource != nullptr ? helpSource->getTooltip() : String();
    return own.isEmpty() || lead.isEmpty() ? lead + own : lead + " " + own;
}

// ---- Fader

Fader::Fader(Editor& editor, const ControlRow& row) : format(row.format), parameters(editor.processor.parameters)
{
    describe(label, row.label, slider);
    describe(readout, "", slider);
    label.setBorderSize({ 1, 5, 1, 0 });           // as far in as the slider's track, and no room lost between the two
    readout.setBorderSize({ 1, 0, 1, 5 });
    readout.setFont(textFont(12.0f, true));
    readout.setColour(juce::Label::textColourId, palette::type);
    readout.setJustificationType(juce::Justification::centredRight);
    readout.setName(utf8(row.label) + " value");
    readout.setTooltip(row.readoutHelp != nullptr ? row.readoutHelp : "Click to type the value and press Enter.");
    readout.setEditable(true, false, false);
    readout.onEditorShow = [this] { openEntry(); };
    readout.onTextChange = [this] { commitEntry(); };

    slider.setName(utf8(row.label));
    slider.setTitle(slider.getName());             // what a screen reader says
    slider.setTooltip(helpOf(row, "Drag to adjust ", ". Click the value to type it."));
    slider.setSliderStyle(juce::Slider::LinearHorizontal);
    slider.setTextBoxStyle(juce::Slider::NoTextBox, false, 0, 0);
    slider.onDragStart = [this] { held = true; };
    slider.onDragEnd = [this] { held = false; };

    for (juce::Component* part : std::initializer_list<juce::Component*> { &label, &readout, &slider })
        editor.addChildComponent(part);
    if (row.target != nullptr)
        drive(editor, row);
    else
        attach(row.name);
}

// Its own value belongs to no parameter, and the page sets it. What it means for the target is written as it moves.
void Fader::drive(Editor& editor, const ControlRow& row)
{
    juce::RangedAudioParameter* const parameter = parameters.getParameter(row.target);
    slider.onDragStart = [this, parameter]
    {
        held = true;
        parameter->beginChangeGesture();
    };
    slider.onValueChange = [parameter, &editor, value = row.targetValue]
    { parameter->setValueNotifyingHost(parameter->convertTo0to1(value(editor))); };
    slider.onDragEnd = [this, parameter]
    {
        held = false;
        parameter->endChangeGesture();
    };
}

// Half a number is none, and the host waits for the end of a drag.
void Fader::letGo()
{
    readout.letGo();
    readout.hideEditor(true);
    slider.letGo();
}

void Fader::attach(const String& parameterId)
{
    letGo();                        // what the player does there is meant for the old parameter
    attachment = nullptr;           // first, or the slider would carry its value over to the new one
    attachment = std::make_unique<Attachment>(parameters, parameterId, slider);
    showValue();
}

void Fader::enable(bool shouldBeEnabled)
{
    for (juce::Component* part : std::initializer_list<juce::Component*> { &label, &readout, &slider })
        part->setEnabled(shouldBeEnabled);
}

void Fader::place(Area area)
{
    // A low row keeps room for the slider and sets the name closer.
    const int height = area.getHeight();
    auto line = area.removeFromTop(std::min(19, std::max(height - 12, height / 2)));
    const bool sharesRow = line.getWidth() < 150;
    show(readout, line.removeFromRight(std::min(sharesRow ? longestValue() : 91, line.getWidth())));
    show(label, line);
    show(slider, area.withTrimmedTop(std::min(2, std::max(area.getHeight() - 10, 0))));
}

// px. Two names and two values in one row need every bit of it, and no digit may be cut.
int Fader::longestValue()
{
    constexpr int gap = 7, shortest = 36;          // one also types there
    const double low = slider.getMinimum(), high = slider.getMaximum(), step = slider.getInterval();
    float longest = 0.0f;
    for (const double value : { low, low + step, high - step, high })          // a step from the end shows all decimals
        longest = std::max(longest, juce::GlyphArrangement::getStringWidth(readout.getFont(), textOf(value)));
    return std::max((int) std::ceil(longest) + gap, shortest);
}

String Fader::textOf(double value)
{
    const String word = format.word != nullptr ? format.word(value) : String();
    if (word.isNotEmpty())
        return word;
    if (format.decimals == Format::ownText)
        return slider.getTextFromValue(value);
    return numberText(value * format.displayScale, format.decimals) + utf8(format.unit);
}

void Fader::showText(const String& text)
{
    if (!readout.isBeingEdited())
        readout.setText(text, juce::dontSendNotification);
}

void Fader::openEntry()
{
    juce::TextEditor* const entry = readout.getCurrentTextEditor();
    if (entry == nullptr)
        return;
    entry->setInputRestrictions(18, "0123456789.-+,");
    entry->setJustification(juce::Justification::centredRight);        // where the value stood, in a line this low
    entry->setIndents(3, 0);
    const double number = withoutRest(slider.getValue() * format.displayScale);
    opened = String(number, 5).trimCharactersAtEnd("0").trimCharactersAtEnd(".");
    entry->setText(opened, false);
    entry->selectAll();
}

void Fader::commitEntry()
{
    const String typed = readout.getText().trim().replaceCharacter(',', '.');
    const bool isNumber = typed.containsAnyOf("0123456789") && typed.indexOfChar('.') == typed.lastIndexOfChar('.');
    if (slider.isEnabled() && isNumber && typed != opened)
    {
        juce::Slider::ScopedDragNotification gesture(slider);
        slider.setValue(typed.getDoubleValue() / format.displayScale, juce::sendNotificationSync);
    }
    showValue();
}

// ---- Choice

Choice::Choice(Editor& window, const ControlRow& row) : editor(window)
{
    describe(label, row.label, box);
    box.setName(utf8(row.label));
    box.setTitle(box.getName());
    box.setTooltip(helpOf(row, "Choose ", " for this experiment."));
    box.onChange = [this]
    {
        settled = chosen();
        if (onChange != nullptr)
            onChange();
    };
    editor.addChildComponent(label);
    editor.addChildComponent(box);

    if (row.kind == ControlRow::Kind::selector)
    {
        for (const char* item : row.items)
            box.addItem(utf8(item), box.getNumItems() + 1);
        show(0);
    }
    else if (row.extension != nullptr)
        attachBoth(row);
    else
        attach(row.name);
}

void Choice::attach(const String& parameterId)
{
    auto& parameters = editor.processor.parameters;
    attachment = nullptr;
    box.letGo();                    // its items are those of the old parameter
    box.clear(juce::dontSendNotification);
    box.addItemList(parameters.getParameter(parameterId)->getAllValueStrings(), 1);
    attachment = std::make_unique<juce::AudioProcessorValueTreeState::ComboBoxAttachment>(parameters, parameterId, box);
}

void Choice::attachBoth(const ControlRow& row)
{
    auto& first = *editor.processor.parameters.getParameter(row.name);
    auto& second = *editor.processor.parameters.getParameter(row.extension);
    juce::StringArray items = first.getAllValueStrings();
    const int baseCount = items.size();
    items.addArray(second.getAllValueStrings(), 1);
    fillMenu(items, baseCount, row.menu);

    const auto current = [&first, &second, baseCount]
    {
        const auto valueOf = [](auto& parameter) { return (int) parameter.convertFrom0to1(parameter.getValue()); };
        return valueOf(second) > 0 ? baseCount + valueOf(second) - 1 : valueOf(first);
    };
    const auto follow = [this, current](float)
    {
        show(current());
        if (editor.getWidth() > 0)
            editor.relayout();
    };
    base = std::make_unique<juce::ParameterAttachment>(first, follow);
    extension = std::make_unique<juce::ParameterAttachment>(second, follow);
    show(current());                   // no layout yet: the window does not know this control before it is made

    onChange = [this, baseCount]
    {
        const int item = chosen();
        if (item < 0)
            return;
        if (item < baseCount)
            base->setValueAsCompleteGesture((float) item);
        extension->setValueAsCompleteGesture((float) std::max(item + 1 - baseCount, 0));
    };
}

void Choice::fillMenu(const juce::StringArray& items, int baseCount, std::span<const MenuGroup> groups)
{
    juce::PopupMenu& root = *box.getRootMenu();
    if (groups.empty())
        for (int item = 0; item < items.size(); ++item)
        {
            if (item == baseCount)
                root.addSeparator();
            root.addItem(item + 1, items[item]);
        }

    for (const MenuGroup& group : groups)
    {
        juce::PopupMenu list;
        for (const int item : group.items)
            (group.heading != nullptr ? list : root).addItem(item + 1, items[item]);
        if (group.heading != nullptr)
            root.addSubMenu(group.heading, list);
        else if (groups.size() > 1)
            root.addSeparator();
    }
}

void Choice::enable(bool shouldBeEnabled)
{
    label.setEnabled(shouldBeEnabled);
    box.setEnabled(shouldBeEnabled);
}

// The framework hands a choice over a moment after the list has closed. A page that shows the state of things 60 times
// a second would undo it in between.
void Choice::show(int item)
{
    if (chosen() >= 0 && chosen() != settled)
        return;
    box.setSelectedId(item + 1, juce::dontSendNotification);
    settled = item;
}

void Choice::place(Area area)
{
    if (const int height = area.getHeight(); height >= 36)
    {
        kelmo::show(label, area.removeFromTop(std::clamp(height - 28, 14, 20)));
        area.setHeight(std::min(area.getHeight(), 29));
    }
    kelmo::show(box, area);
}

// ---- Button and caption

Button::Button(Editor& editor, const ControlRow& row) : PushButton(utf8(row.label))
{
    setTooltip(helpOf(row, "Select ", "."));
    setClickingTogglesState(row.kind != ControlRow::Kind::button);
    editor.addChildComponent(this);
    if (row.kind == ControlRow::Kind::toggle)
        attachment = std::make_unique<juce::AudioProcessorValueTreeState::ButtonAttachment>(editor.processor.parameters,
                                                                                            row.name, *this);
    if (row.action)
        onClick = [&editor, action = *row.action] { editor.processor.post(action); };
    if (row.target != nullptr)
        onClick = [&editor, row, write = row.resends ? &Processor::resendParameter : &Processor::writeParameter]
        { (editor.processor.*write)(row.target, row.targetValue(editor)); };
}

void Button::place(Area area) { kelmo::show(*this, area); }

Caption::Caption(Editor& window, const ControlRow& row) : Label({}, utf8(row.label))
{
    setFont(textFont(12.0f));
    if (row.kind == ControlRow::Kind::heading)
    {
        setFont(tracked(11.0f));
        setBorderSize({});
        setColour(juce::Label::textColourId, palette::cyan);
    }
    setTooltip(row.helpText != nullptr ? utf8(row.helpText) : String());
    window.addChildComponent(this);
}

void Caption::place(Area area) { kelmo::show(*this, area); }
} // namespace kelmo
