// The article wraps to the panel's width and scrolls when it is longer.
#include "editor/LabGuide.h"

#include "editor/Theme.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
void LabGuide::Document::paint(juce::Graphics& g) { layout.draw(g, getLocalBounds().toFloat()); }

LabGuide::LabGuide(std::function<void()> onHide)
{
    setTitle("Experiment guide");
    hideButton.setTooltip("Collapse the experiment guide to give the simulation more space.");
    hideButton.onClick = std::move(onHide);
    addAndMakeVisible(hideButton);

    viewport.setViewedComponent(&document, false);
    viewport.setScrollBarsShown(true, false);
    viewport.setScrollBarThickness(7);
    addAndMakeVisible(viewport);
}

void LabGuide::setArticle(const juce::String& newTitle, const experimentGuide::Article& newArticle)
{
    if (article == &newArticle && title == newTitle)
        return;
    article = &newArticle;
    title = newTitle;
    document.setTitle(title);
    document.setDescription(utf8(article->physics) + "\n" + utf8(article->sound) + "\n" + utf8(article->use));
    compose();
    viewport.setViewPosition(0, 0);
}

void LabGuide::compose()
{
    if (article == nullptr || viewport.getWidth() < 32)
        return;

    juce::AttributedString text;
    text.setWordWrap(juce::AttributedString::byWord);
    text.setLineSpacing(2.0f);
    text.append(title + "\n\n", textFont(22.0f, true), palette::type);
    const struct
    {
        const char* heading;
        const char* body;
    } sections[] = { { "THE PHYSICS", article->physics },
                     { "WHAT YOU HEAR", article->sound },
                     { "HOW TO USE IT", article->use } };
    for (const auto& section : sections)
    {
        text.append(section.heading + juce::String("\n"), tracked(10.5f), palette::accent);
        text.append(utf8(section.body) + "\n\n", textFont(14.0f), palette::type.withAlpha(0.89f));
    }

    document.layout.createLayout(text, (float) (viewport.getWidth() - 16));
    document.setSize(viewport.getWidth() - 11, (int) std::ceil(document.layout.getHeight()) + 5);
    document.repaint();
}

void LabGuide::paint(juce::Graphics& g)
{
    drawPanel(g, getLocalBounds(), 12.0f);
    write(g, "EXPERIMENT GUIDE", { 14, 12, std::max(getWidth() - 74, 0), 25 }, tracked(10.5f), palette::cyan);
    g.setColour(palette::edge);
    g.drawHorizontalLine(43, 14.0f, (float) getWidth() - 14.0f);
}

void LabGuide::resized()
{
    hideButton.setBounds(getWidth() - 57, 12, 43, 25);
    viewport.setBounds(12, 51, std::max(getWidth() - 24, 0), std::max(getHeight() - 63, 0));
    compose();
}
} // namespace kelmo
