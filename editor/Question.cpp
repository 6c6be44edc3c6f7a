// Return saves and Escape cancels, as long as the entry has the keyboard.
#include "editor/Question.h"

#include "editor/Theme.h"

#include <utility>

namespace kelmo
{
// The two keys and the two buttons lead to the same pair of methods, save() and close(), so an
// answer ends in the same way whichever the player uses. The handlers hold only this, which
// outlives them because entry and buttons are its members.
Question::Question()
{
    // Set before any text goes in: a TextEditor applies its font to text that is added later, so
    // the names from ask() come out in it.
    entry.setFont(textFont(14.0f));
    entry.setJustification(juce::Justification::centredLeft);
    for (const int colour : { juce::TextEditor::backgroundColourId, juce::TextEditor::outlineColourId,
                              juce::TextEditor::focusedOutlineColourId })
        entry.setColour(colour, juce::Colours::transparentBlack);      // paint() draws its box, with round corners
    // The title is what a screen reader announces; the component's name, "Name", serves for it.
    entry.setTitle(entry.getName());
    entry.onReturnKey = [this] { save(); };
    entry.onEscapeKey = [this] { close(); };
    saveButton.onClick = [this] { save(); };
    cancelButton.onClick = [this] { close(); };
    for (juce::Component* part : std::initializer_list<juce::Component*> { &entry, &cancelButton, &saveButton })
        addAndMakeVisible(part);
}

// Fills the panel and shows it. The new onSave replaces the one of a question still open, which is
// then dropped without a call, just as nothing is called after Cancel. With longest at 0 the entry
// has no limit of length.
void Question::ask(const juce::String& question, const juce::String& name, int longest,
                   std::function<void(const juce::String&)> onSave)
{
    // The question is kept as the component's title, from which paint() reads it back.
    setTitle(question);
    onAnswer = std::move(onSave);
    entry.setInputRestrictions(longest);
    entry.setText(name, false);
    setVisible(true);
    // Where the panel is already open, setVisible() changes nothing, so the new question needs its
    // own repaint.
    repaint();
    // Comes after setVisible(), because a hidden component cannot take the keyboard focus.
    entry.grabKeyboardFocus();
    // With the whole name selected, the first key typed replaces it, while Return alone keeps it.
    entry.selectAll();
}

// Needs the function that ask() has stored. An empty entry is handed on as it is.
void Question::save()
{
    // Only hides the panel: the text stays in the entry and can still be read for the answer.
    close();
    onAnswer(entry.getText());
}

void Question::paint(juce::Graphics& g)
{
    drawPanel(g, getLocalBounds(), 10.0f);
    write(g, getTitle(), { 14, 10, getWidth() - 28, 24 }, textFont(14.0f, true), palette::type);
    g.setColour(palette::background);
    g.fillRoundedRectangle(entry.getBounds().toFloat(), 6.0f);
    g.setColour(palette::accent.withAlpha(0.82f));
    // Half a pixel inwards, so that the line, 1 px wide, lies wholly inside the entry's bounds.
    g.drawRoundedRectangle(entry.getBounds().toFloat().reduced(0.5f), 6.0f, 1.0f);
}

// At 300 by 122 px the area left is 272 wide from y = 38, just below the question, which paint()
// ends at y = 34. The entry takes y 38 to 68 and the buttons 81 to 110.
void Question::resized()
{
    auto area = getLocalBounds().reduced(14, 12).withTrimmedTop(26);
    entry.setBounds(area.removeFromTop(30));
    auto buttons = area.removeFromBottom(29);
    // The width is read before the strip is cut: (272 - 6) / 2 = 133 for Cancel, which leaves 139,
    // and less the gap of 6 the other button also gets 133.
    cancelButton.setBounds(buttons.removeFromLeft((buttons.getWidth() - 6) / 2));
    saveButton.setBounds(buttons.withTrimmedLeft(6));
}
} // namespace kelmo
