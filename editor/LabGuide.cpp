// The article wraps to the panel's width and scrolls when it is longer.
#include "editor/LabGuide.h"

#include "editor/Theme.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
// Returns where the text ends. Each piece is laid out for itself: in one text of several colours the framework paints
// some first letters like what stands before them.
float write(juce::TextLayout& page, float top, float width, const juce::String& piece, const juce::Font& font,
            juce::Colour colour)
{
    juce::AttributedString text;
    text.setWordWrap(juce::AttributedString::byWord);
    text.setLineSpacing(2.0f);
    text.append(piece, font, colour);
    juce::TextLayout layout;
    layout.createLayout(text, width);
    for (const auto& line : layout)
    {
        auto moved = std::make_unique<juce::TextLayout::Line>(line);
        moved->lineOrigin.y += top;
        page.addLine(std::move(moved));
    }
    return top + layout.getHeight();
}
} // namespace

void LabGuide::Document::paint(juce::Graphics& g) { layout.draw(g, getLocalBounds().toFloat()); }

LabGuide::LabGuide(std::function<void()> onHide)
{
    setTitle("Experiment guide");
    hideButton.setTooltip("Collapse the experiment guide to give the simulation more space.");
    hideButton.onClick = std::move(onHide);
    addAndMakeVisible(hideButton);

    viewport.setTitle("Article");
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

    document.layout = {};
    const float width = (float) (viewport.getWidth() - 16);
    float y = write(document.layout, 0.0f, width, title, textFont(22.0f, true), palette::type) + 20.0f;
    const struct
    {
        const char* heading;
        const char* body;
    } sections[] = { { "THE PHYSICS", article->physics },
                     { "WHAT YOU HEAR", article->sound },
                     { "HOW TO USE IT", article->use } };
    for (const auto& section : sections)
    {
        y = write(document.layout, y, width, section.heading, tracked(10.5f), palette::accent) + 3.0f;
        y = write(document.layout, y, width, utf8(section.body), textFont(14.0f), palette::type.withAlpha(0.89f)) + 16.0f;
    }
    document.setSize(viewport.getWidth() - 11, (int) std::ceil(y));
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
