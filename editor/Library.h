// The library lies over the whole window: one finds an experiment by name, sound or control, marks it and opens it. The
// about page uses the same panel.
#pragma once

#include "editor/Experiments.h"
#include "editor/Favourites.h"
#include "editor/Widgets.h"

#include <functional>

namespace kelmo
{
class Library : public juce::Component, private juce::ListBoxModel, private juce::KeyListener
{
public:
    static juce::File usualFavourites();

    explicit Library(std::function<void(const Experiment&)> onOpen, const juce::File& favourites = usualFavourites());
    ~Library() override;

    // Search, filters and the failure to save stay as they were.
    void browse();
    void showAbout();

    void paint(juce::Graphics&) override;
    void resized() override;
    bool keyPressed(const juce::KeyPress&) override;

private:
    void bindFilters();
    void show(bool aboutPage);
    void filter();
    void clearFilters();
    bool passes(const Experiment&, const juce::StringArray& words) const;
    const Experiment* selected() const;
    void openSelected();
    void toggleFavourite();
    void showSelection();

    void paintAbout(juce::Graphics&, juce::Rectangle<int> area) const;
    void paintDetails(juce::Graphics&) const;

    int getNumRows() override { return (int) matches.size(); }
    juce::String getNameForRow(int row) override { return matches[(std::size_t) row]->name; }    // read aloud
    void paintListBoxItem(int row, juce::Graphics&, int width, int height, bool isSelected) override;
    void selectedRowsChanged(int) override { showSelection(); }
    void returnKeyPressed(int) override { openSelected(); }
    void listBoxItemDoubleClicked(int, const juce::MouseEvent&) override { openSelected(); }
    bool keyPressed(const juce::KeyPress&, juce::Component* searchBox) override;

    std::function<void(const Experiment&)> onOpenExperiment;
    Favourites favourites;
    bool saveFailed = false;               // the last time that a mark was set or taken away
    bool isAbout = false;
    std::vector<const Experiment*> matches;

    juce::Rectangle<int> panel, details;
    juce::TextEditor search { "Find experiment" };
    LeftClicked<juce::ComboBox> labFilter { "Laboratory filter" };     // item IDs: 1 all, then a lab's number + 2
    PushButton favouritesOnly { "Favourites" }, clearButton { "Clear all" }, closeButton { "Close" };
    PushButton favouriteButton { "Favourite" }, openButton { "Open" };
    juce::ListBox list { "Matching experiments" };
};
} // namespace kelmo
