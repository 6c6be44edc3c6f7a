// A small panel that asks the player for a name. The rest of the window, and every other one, goes on meanwhile.
#pragma once

#include "editor/Widgets.h"

#include <functional>

namespace kelmo
{
class Question : public juce::Component
{
public:
    static constexpr int width = 300, height = 122;        // px

    Question();

    // A question that is still open gives way.
    void ask(const juce::String& question, const juce::String& name, int longest,
             std::function<void(const juce::String&)> onSave);
    void close() { setVisible(false); }

    void paint(juce::Graphics&) override;
    void resized() override;

private:
    void save();

    juce::TextEditor entry { "Name" };
    PushButton cancelButton { "Cancel" }, saveButton { "Save name" };
    std::function<void(const juce::String&)> onAnswer;
};
} // namespace kelmo
