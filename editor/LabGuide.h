// The panel at the left that explains the experiment on screen.
#pragma once

#include "editor/ExperimentGuide.h"
#include "editor/Widgets.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <functional>

namespace kelmo
{
class LabGuide : public juce::Component
{
public:
    explicit LabGuide(std::function<void()> onHide);    // the panel does not hide itself

    // Cheap for the article that is shown already, which keeps its place.
    void setArticle(const juce::String& title, const experimentGuide::Article&);

    void paint(juce::Graphics&) override;
    void resized() override;

private:
    struct Document : juce::Component
    {
        void paint(juce::Graphics&) override;
        juce::TextLayout layout;
    };

    void compose();

    Document document;
    juce::Viewport viewport;
    PushButton hideButton { "Hide" };
    const experimentGuide::Article* article = nullptr;
    juce::String title;
};
} // namespace kelmo
