// Typing chooses the experiment with that name, or else the first match, so that the Return key opens it.
#include "editor/Library.h"

#include "editor/Theme.h"

#include <algorithm>

namespace kelmo
{
using juce::Colour;
using juce::Graphics;
using juce::String;
using Area = juce::Rectangle<int>;

namespace
{
// Colours are written as alpha, red, green, blue, so the leading ff makes each one opaque.
const Colour ink { 0xfffaf4e9 }, muted { 0xffb7b2bd }, amber { 0xffffbd83 };
const Colour veil = juce::Colours::black.withAlpha(0.69f), panelFill { 0xff1a191f };
const Colour searchFill { 0xff101015 }, listFill { 0xff121217 }, selectedRow { 0xff443129 };

constexpr int margin = 26, rowHeight = 36;                             // px
// The positions in resized() are worked out for these sizes: the clear button, for instance, ends
// at 743 + 87 = 830, which is width less margin. Change them together.
constexpr int aboutWidth = 548, aboutHeight = 330, width = 856, height = 588;

// Text from the top of an area downwards.
struct Column
{
    Graphics& g;
    Area rest;

    // Each call cuts its height off the top of rest, so the order of calls is the order on screen.
    // Once rest is used up, the remaining lines get no height.
    void line(const String& text, float size, bool bold, Colour colour, int lineHeight)
    {
        write(g, text, rest.removeFromTop(lineHeight), textFont(size, bold), colour);
    }
    void gap(int pixels) { rest.removeFromTop(pixels); }
    // Takes 26 + 108 = 134 px however short the text is, so what follows stays in place from one
    // experiment to the next. Nothing clips a longer text: it would run into the next heading.
    void paragraph(const char* heading, const char* text)
    {
        line(heading, 14.0f, true, amber, 26);
        const Area area = rest.removeFromTop(108);                     // five lines
        g.setColour(ink);
        g.setFont(textFont(15.0f));
        // The y given here is the baseline of the first line, not its top. Without the 15 px the
        // text would stand above its area.
        g.drawMultiLineText(utf8(text), area.getX(), area.getY() + 15, area.getWidth(), juce::Justification::left,
                            2.0f);
    }
};

const char* hintFor(const Experiment& experiment)
{
    if (experiment.lab == Lab::particles)
        return "Opening loads this scene's starting settings.";
    // A sound experiment with a negative variant gets the general hint below.
    if (experiment.lab == Lab::sound && experiment.variant >= 0)
        return "Opening replaces the oscillator layers.";
    return "Press Enter to open or Esc to close.";
}
} // namespace

// Static, because it supplies the constructor's default argument before there is an object. It
// only puts the path together and creates nothing on disk.
juce::File Library::usualFavourites()
{
    return juce::File::getSpecialLocation(juce::File::userApplicationDataDirectory)
        .getChildFile("Brevlin/Quorvane/Favourites.txt");
}

// The list stays empty until browse() runs filter() for the first time. The callback must not be
// empty, since openSelected() calls it without a check.
Library::Library(std::function<void(const Experiment&)> onOpen, const juce::File& file)
    : onOpenExperiment(std::move(onOpen)), favourites(file)
{
    setTitle("Experiment library");
    // Keeps the Tab key going round within the library instead of wandering to the views beneath.
    setFocusContainerType(FocusContainerType::keyboardFocusContainer);
    setWantsKeyboardFocus(true);
    for (juce::Component* const part : std::initializer_list<juce::Component*> { &search, &labFilter, &list })
        part->setTitle(part->getName());
    bindFilters();
    // This button flips its own state with a click. The favourite button does not: showSelection()
    // sets it from the stored marks.
    favouritesOnly.setClickingTogglesState(true);
    closeButton.onClick = [this] { setVisible(false); };
    openButton.onClick = [this] { openSelected(); };
    favouriteButton.onClick = [this] { toggleFavourite(); };
    list.setModel(this);
    list.setRowHeight(rowHeight);
    list.setColour(juce::ListBox::backgroundColourId, listFill);
    // The Tab key follows this order.
    for (juce::Component* const part : std::initializer_list<juce::Component*> {
             &search, &labFilter, &favouritesOnly, &clearButton, &list, &favouriteButton, &openButton, &closeButton })
        addAndMakeVisible(part);
}

Library::~Library()
{
    // The search box and the list hold plain pointers to this object, so both are unhooked before
    // the members are destroyed.
    search.removeKeyListener(this);
    list.setModel(nullptr);
}

void Library::bindFilters()
{
    search.setFont(textFont(16.0f));
    search.setTextToShowWhenEmpty("Search names, sounds or controls", muted);
    search.setIndents(10, 7);
    search.setColour(juce::TextEditor::backgroundColourId, searchFill);
    search.setColour(juce::TextEditor::focusedOutlineColourId, amber);
    search.setSelectAllWhenFocused(true);              // what is typed next replaces it
    // A key listener hears of a key before the editor does, which lets the arrow keys leave the
    // search box.
    search.addKeyListener(this);
    search.onTextChange = [this] { filter(); };
    // Filtering again puts the selection back on the named or first match, so Return opens that
    // one here even if another row was picked by hand. Return in the list opens the picked row.
    search.onReturnKey = [this]
    {
        filter();
        openSelected();
    };
    search.onEscapeKey = [this] { setVisible(false); };

    labFilter.addItem("All laboratories", 1);
    // The index serves as the number of the lab, here as in passes() and paintListBoxItem(), so
    // labTitles has to keep the order of Lab.
    for (int lab = 0; lab < (int) std::size(labTitles); ++lab)
        labFilter.addItem(labTitles[lab], lab + 2);
    labFilter.setSelectedId(1, juce::dontSendNotification);
    labFilter.onChange = [this] { filter(); };
    favouritesOnly.onClick = [this] { filter(); };
    clearButton.onClick = [this] { clearFilters(); };
}

// ---- Opening

void Library::browse()
{
    // The marks are read before filter() asks for them. Filtering comes last and also moves the
    // selection back to the named or first match.
    favourites.read();
    show(false);
    filter();
}

void Library::showAbout() { show(true); }

void Library::show(bool aboutPage)
{
    // Has to be set before resized(), which picks the size of the panel by it.
    isAbout = aboutPage;
    for (juce::Component* const part : getChildren())
        part->setVisible(!aboutPage || part == &closeButton);
    // Called by hand: the component keeps its size when the page changes, so the framework would
    // not call it.
    resized();
    setVisible(true);
    toFront(false);
    // Focus can only go to a component that is on screen, and this one is not while a parent is
    // hidden. The cast gives both branches one type.
    if (isShowing())
        (aboutPage ? (juce::Component&) closeButton : search).grabKeyboardFocus();
    repaint();
}

bool Library::keyPressed(const juce::KeyPress& key)
{
    if (key != juce::KeyPress::escapeKey)
        return false;
    setVisible(false);
    return true;
}

// Down hands the focus to the list and leaves the selected row as it is. Up jumps to the last row.
// Returning true uses the key up, so it does not move the caret as well.
bool Library::keyPressed(const juce::KeyPress& key, juce::Component*)
{
    const bool up = key == juce::KeyPress::upKey;
    if (!up && key != juce::KeyPress::downKey)
        return false;
    list.grabKeyboardFocus();
    if (up)
        list.selectRow(getNumRows() - 1);
    return true;
}

// ---- Finding

void Library::filter()
{
    // Splits at spaces and tabs. The search for a word minds its case, so capitals in an
    // experiment's searchText would never be found. An empty search leaves no words, and then only
    // the lab and the marks decide.
    auto words = juce::StringArray::fromTokens(search.getText().toLowerCase(), " \t", {});
    words.removeEmptyStrings();
    // The pointers lead to the entries of allExperiments(), which must stay where they are for as
    // long as the list shows them.
    matches.clear();
    for (const Experiment& experiment : allExperiments())
        if (passes(experiment, words))
            matches.push_back(&experiment);
    list.updateContent();
    // A selection is only a row number, and after the update the same number may stand for another
    // experiment.
    list.deselectAllRows();
    // Compares the whole text, not its words. If the third match bears exactly that name, the
    // difference is 2 and row 2 is selected, otherwise row 0. Without matches there is no row to
    // select, and selected() returns null.
    const auto named = std::ranges::find_if(matches, [name = search.getText().trim()](const Experiment* experiment)
                                            { return experiment->name.equalsIgnoreCase(name); });
    list.selectRow(named != matches.end() ? (int) (named - matches.begin()) : 0);
    showSelection();
}

void Library::clearFilters()
{
    // The three filters are reset silently, so that the list is built once at the end and not
    // after each of them.
    labFilter.setSelectedId(1, juce::dontSendNotification);
    favouritesOnly.setToggleState(false, juce::dontSendNotification);
    search.setText({}, false);
    filter();
    search.grabKeyboardFocus();
}

bool Library::passes(const Experiment& experiment, const juce::StringArray& words) const
{
    // "All laboratories" has ID 1 and gives -1, which lets every lab through. The second lab has
    // ID 3 and gives 1.
    const int lab = labFilter.getSelectedId() - 2;
    return (lab < 0 || lab == (int) experiment.lab)
           && (!favouritesOnly.getToggleState() || favourites.contains(experiment.mark()))
           && std::all_of(words.begin(), words.end(),
                          [&](const String& word) { return experiment.searchText.contains(word); });
}

// ---- The chosen experiment

const Experiment* Library::selected() const
{
    const int row = list.getSelectedRow();
    // The list may still hold a row from before while matches is already shorter, so the row is
    // checked against both ends.
    return row >= 0 && row < (int) matches.size() ? matches[(std::size_t) row] : nullptr;
}

void Library::openSelected()
{
    const Experiment* const experiment = selected();
    // The selection outlives a change to the about page, where nothing may be opened.
    if (experiment == nullptr || isAbout)
        return;
    // Hidden first, so that the callback finds the library closed and may show it again.
    setVisible(false);
    onOpenExperiment(*experiment);
}

void Library::toggleFavourite()
{
    const Experiment* const experiment = selected();
    if (experiment == nullptr)
        return;
    // The result tells whether the change was saved. The next change that succeeds takes the
    // message away again.
    saveFailed = !favourites.toggle(experiment->mark());
    // With only favourites listed, an experiment that lost its mark has to leave the list.
    // Otherwise the row stays selected, and the repaint in showSelection() also covers the list
    // with its dots.
    if (favouritesOnly.getToggleState())
        filter();
    else
        showSelection();
}

void Library::showSelection()
{
    const Experiment* const experiment = selected();
    openButton.setEnabled(experiment != nullptr);
    favouriteButton.setEnabled(experiment != nullptr);
    favouriteButton.setToggleState(experiment != nullptr && favourites.contains(experiment->mark()),
                                   juce::dontSendNotification);
    repaint();
}

// ---- Painting

void Library::resized()
{
    // The panel keeps its size in a smaller window and then reaches over the edges equally on
    // opposite sides.
    panel = getLocalBounds().withSizeKeepingCentre(isAbout ? aboutWidth : width, isAbout ? aboutHeight : height);
    const auto place = [this](juce::Component& part, int x, int y, int w, int h)
    {
        part.setBounds(panel.getX() + x, panel.getY() + y, w, h);
    };
    place(closeButton, panel.getWidth() - 102, margin, 76, 34);
    // The other parts are hidden on the about page and keep their old places until show(false)
    // lays them out again.
    if (isAbout)
        return;
    place(search, margin, 78, 416, 34);
    place(labFilter, 451, 78, 165, 34);
    place(favouritesOnly, 625, 78, 109, 34);
    place(clearButton, 743, 78, 87, 34);
    // Leaves 588 - 156 = 432 px, exactly twelve rows of 36, and ends one margin above the lower
    // edge of the panel.
    place(list, margin, 130, 396, height - 156);
    place(favouriteButton, 446, height - 60, 144, 34);
    place(openButton, 680, height - 60, 150, 34);
    // Ends at 130 + 398 = 528, where the two buttons begin. paintDetails() needs 25 + 42 + 2 * 134
    // + 32 = 367 of these 398 px.
    details = Area(446, 130, 384, height - 190) + panel.getPosition();
}

void Library::paint(Graphics& g)
{
    g.fillAll(veil);
    g.setColour(panelFill);
    g.fillRoundedRectangle(panel.toFloat(), 14.0f);
    g.setColour(amber.withAlpha(0.52f));
    g.drawRoundedRectangle(panel.toFloat(), 14.0f, 1.0f);
    if (isAbout)
        return paintAbout(g, panel.reduced(margin));
    Column { g, panel.reduced(margin) }.line("Experiment library", 24.0f, true, ink, 34);
    paintDetails(g);
}

void Library::paintAbout(Graphics& g, Area area) const
{
    Column column { g, area };
    column.line("BREVLIN    /    FREE", 14.0f, true, amber, 34);
    column.gap(16);
    column.line("Quorvane", 32.0f, true, ink, 42);
    // The preprocessor puts the version between the two words as a literal, and the compiler joins
    // them.
    column.line("Version " JucePlugin_VersionString, 17.0f, false, amber, 32);
    column.gap(13);
    column.line("Explore motion, waves and resonance through sound.", 16.0f, false, ink, 26);
    column.line("Open Browse to find an experiment or Guide to learn its controls.", 15.0f, false, muted, 24);
    column.gap(22);
    column.line("Salamander Grand Piano v3  /  Alexander Holm  /  CC BY 3.0", 14.0f, false, muted, 21);
    column.line("Selected samples edited for playback. Built with JUCE.", 14.0f, false, muted, 21);
}

void Library::paintDetails(Graphics& g) const
{
    Column column { g, details };
    column.line(String(matches.size()) + " of " + String(allExperiments().size()) + " experiments", 14.0f, true, amber,
                25);
    const Experiment* const experiment = selected();
    if (experiment == nullptr)
    {
        column.line("No matches", 22.0f, true, ink, 46);
        return column.line("Try fewer words or clear all filters.", 15.0f, false, muted, 26);
    }
    column.line(experiment->name, 22.0f, true, ink, 42);
    // The article is used without a check, so each experiment needs one.
    column.paragraph("SOUND", experiment->article->sound);
    column.paragraph("PLAY", experiment->article->use);
    column.line(saveFailed ? "Could not save your favourites." : hintFor(*experiment), 14.0f, false, muted, 32);
}

void Library::paintListBoxItem(int row, Graphics& g, int rowWidth, int, bool isSelected)
{
    // The list can ask for rows beyond the last one to fill its height.
    if (row < 0 || row >= getNumRows())
        return;
    const Experiment& experiment = *matches[(std::size_t) row];
    if (isSelected)
    {
        g.fillAll(selectedRow);
        g.setColour(amber);
        g.fillRect(0, 0, 3, rowHeight);
    }
    if (favourites.contains(experiment.mark()))
    {
        g.setColour(amber);
        // The dot lies between the bar, which ends at 3, and the name, which begins at 23. Its
        // middle is at 15 + 3 = 18, half the row.
        g.fillEllipse(10.0f, 15.0f, 6.0f, 6.0f);
    }
    // The name ends at rowWidth - 111, 3 px before the lab's title, so the two never overlap.
    write(g, experiment.name, { 23, 0, rowWidth - 134, rowHeight }, textFont(15.0f, true), isSelected ? amber : ink);
    write(g, labTitles[(int) experiment.lab], { rowWidth - 108, 0, 96, rowHeight }, textFont(13.0f), muted,
          juce::Justification::centredRight);
}
} // namespace kelmo
