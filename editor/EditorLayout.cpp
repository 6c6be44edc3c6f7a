// Where everything stands, at every size of the window: first all is put aside, then the shown page brings in its own,
// and the rest is hidden.
#include "editor/Editor.h"

#include <algorithm>

namespace kelmo
{
using juce::Rectangle;
using Area = Rectangle<int>;

namespace
{
// Sets the window's children out afresh on every pass. layoutControls() puts them aside, cuts the
// window into header, control column, transport strip and view, lets the page place its own
// controls through place(), and hides what nobody placed. Areas passed by reference shrink as
// pieces are cut off, so the order of the cuts decides who gets which space. On the way place()
// notes the conditions of the rows in rowConditions. paint() relies on the bounds set here.
constexpr int guideFitsFrom = 1120;    // px of window width: above it the guide takes a column, below it lies on top
constexpr int guideWidth = 222;
constexpr int columnWidth = 263;
constexpr int stripHeight = 78;
} // namespace

// Panels and captions are painted by the window itself, not by children, so moving the children
// needs a repaint() of the whole window too.
void Editor::relayout()
{
    layoutControls();
    repaint();
}

// A window 1200 px wide has 1164 px inside its margins. With the guide as a column (222 + 12) and
// the control column (263 + 12) cut off, 655 px remain for the view and the strip below it.
void Editor::layoutControls()
{
    // What the player holds is not hidden yet: if it stays on the page, it also stays in his hand, and his entry open.
    const auto isInUse = [](const juce::Component& part)
    { return part.isMouseButtonDown(true) || part.hasKeyboardFocus(true) || part.isCurrentlyModal(); };
    // The tooltip, the question, the library and the resize corner belong to no layout. Hiding
    // them here would close an open question at every relayout.
    for (juce::Component* const child : getChildren())
        if (child != &tooltips && child != &question && child != &library
            && dynamic_cast<juce::ResizableCornerComponent*>(child) == nullptr)
        {
            // Hiding a component would take the keyboard focus from it. At the right edge it is
            // out of sight but still visible to JUCE; either the page places it again or
            // hideRest() knows it by this x.
            if (isInUse(*child))
                child->setTopLeftPosition(getWidth(), 0);
            else
                child->setVisible(false);
        }

    // place() appends to this list, so it must be empty before the page lays itself out.
    rowConditions.clear();
    Area content = getLocalBounds().reduced(18, 15);
    layoutHeader(content);
    controlColumn = {};
    if (page() != nullptr)
    {
        controlColumn = content.removeFromRight(columnWidth);
        content.removeFromRight(12);
    }
    transportStrip = content.removeFromBottom(stripHeight);
    content.removeFromBottom(9);
    viewArea = content;

    // Comes before the page's layout, which needs the row left over here, and before
    // layoutReplay(), which overrides some of these places.
    const Area buttons = layoutTransport();
    if (Page* const shown = page())
    {
        shown->layoutView();
        if (isReplaying())
            layoutReplay(buttons);
        else
            shown->layout(buttons);
    }
    hideRest();
    showValues();
    question.setBounds(viewArea.withSizeKeepingCentre(Question::width, Question::height));
    // Raised without taking the keyboard focus. The library comes last and so lies over the
    // question.
    question.toFront(false);
    library.setBounds(getLocalBounds());
    library.toFront(false);
}

// What automation takes off the page while the player holds it must not go on there.
void Editor::hideRest()
{
    const auto isAside = [this](const juce::Component& part) { return !part.isVisible() || part.getX() >= getWidth(); };
    // A fader is judged by its slider. Those that nobody holds are told to let go as well, at
    // every layout.
    for (Fader* const each : faders)
        if (isAside(each->slider))
            each->letGo();
    for (juce::Component* const child : getChildren())
        if (isAside(*child))
        {
            if (auto* const list = dynamic_cast<ListBox*>(child))
                list->letGo();
            child->setVisible(false);
        }
}

// ---- The header

void Editor::layoutHeader(Area& content)
{
    Area header = content.removeFromTop(40).reduced(0, 4);
    // Cut off even without a chooser, so that the buttons do not jump between pages. From 940 to
    // 1010 px of window width the corner grows from 166 to 236 px and the buttons stay where they
    // are.
    Area corner = header.removeFromRight(std::clamp(getWidth() - 774, 166, 236));
    if (const Page* const shown = page(); shown != nullptr && shown->headerChooser() != nullptr && !isReplaying())
        control(shown->headerChooser()).place(corner);
    header.removeFromRight(12);
    layoutPageButtons(header);

    content.removeFromTop(6);
    layoutSpeed(content.removeFromTop(38).reduced(2, 0));
    caption("timeNote").place(content.removeFromTop(17).reduced(2, 0));
    caption("timeNote").show(isReplaying() ? "Global time scale follows the recording during replay."
                                           : "MIDI pitch follows the time scale in Sound Waves and Waveguide unless "
                                             "Lock MIDI pitch is on.");
    content.removeFromTop(7);
    layoutGuide(content);
}

void Editor::layoutPageButtons(Area& header)
{
    constexpr struct
    {
        const char* name;
        Lab lab;
    } pageButtons[] = { { "particleLab", Lab::particles }, { "waveTank", Lab::waves },
                        { "soundWaves", Lab::sound },      { "experiments", Lab::workshop } };
    // Three buttons with their gaps and a fourth without: 3 * 105 + 97 = 412. The last gap finds
    // nothing left to cut.
    Area group = header.removeFromRight(412);
    for (const auto& each : pageButtons)
    {
        button(each.name).place(group.removeFromLeft(97));
        button(each.name).show(each.lab == lab);
        group.removeFromLeft(8);
    }
    header.removeFromRight(10);
    button("about").place(header.removeFromRight(59));
    header.removeFromRight(6);
    button("browse").place(header.removeFromRight(69));
}

void Editor::layoutSpeed(Area row)
{
    Fader& time = fader("globalTime");
    // Must come first: the bounds below replace the arrangement that place() makes. The slider
    // gets what label and readout leave.
    time.place(row);
    time.label.setBounds(row.removeFromLeft(120));
    time.readout.setBounds(row.removeFromRight(std::min(row.getWidth(), 68)).reduced(5, 7));
    time.slider.setBounds(row);
}

void Editor::layoutGuide(Area& rest)
{
    if (page() == nullptr)
        return;
    const bool fits = getWidth() >= guideFitsFrom;
    // At 1000 px the button stands here until the player opens the guide; at 1200 px the guide is
    // open until he closes it.
    if (!(guideChosen ? guideOpen : fits))
    {
        button("guide").place(rest.removeFromLeft(54).withHeight(29));
        rest.removeFromLeft(9);
        return;
    }
    labGuide.setBounds(rest.withWidth(guideWidth));
    labGuide.setVisible(true);
    labGuide.toFront(false);
    updateGuide();
    // Only a wide window gives up space. In a narrow one the guide covers the left part of the
    // view and of the strip.
    if (fits)
        rest.removeFromLeft(guideWidth + 12);
}

// Returns the row for the lab: 78 px less the margins is 62, less 25 for the buttons and 9 for the
// gap leaves 28.
Area Editor::layoutTransport()
{
    Area strip = transportStrip.reduced(10, 8);
    Area row = strip.removeFromBottom(25);
    strip.removeFromBottom(9);

    button("record").place(row.removeFromLeft(69));
    row.removeFromLeft(5);
    button("replay").place(row.removeFromLeft(69));
    row.removeFromLeft(5);
    caption("takeTime").place(row.removeFromLeft(135));
    button("resetDefaults").place(row.removeFromRight(117));
    return strip;
}

void Editor::layoutReplay(Area buttons)
{
    // layoutTransport() has just placed these two, so they are hidden again; the other two move up
    // into the lab's row.
    button("record").setVisible(false);
    button("resetDefaults").setVisible(false);
    button("replay").place(buttons.withTrimmedTop(1).withWidth(std::min(buttons.getWidth(), 96)));
    caption("takeTime").place(buttons.withTrimmedLeft(108));
}

void Editor::restWhileReplaying(juce::Component& view) const
{
    view.setEnabled(!isReplaying());
    // A disabled component still receives the mouse in JUCE, so clicks are turned off separately.
    // Children of the view keep theirs.
    view.setInterceptsMouseClicks(!isReplaying(), true);
}

// ---- Rows of controls

namespace
{
void addSwitches(std::vector<LayoutRow>& rows, LayoutRow::EventTypes types, bool& lineHasRoom)
{
    // The type serves as index into eventControls, so that table must follow the order of the
    // event types.
    for (int type = (int) types.first; type < (int) types.first + types.count; ++type)
    {
        const char* const name = eventControls[type].id;
        if (!types.inPairs)
            rows.insert(rows.end(), { { 27, { name } }, { 6 } });
        else if (lineHasRoom)
            rows[rows.size() - 2].controls[1] = name;
        else
            rows.insert(rows.end(), { { 22, { name }, nullptr, 7 }, { 3 } });
        // Passed by reference, so an odd switch is joined by the first of the next group: three in
        // pairs leave a line open.
        lineHasRoom = types.inPairs && !lineHasRoom;
    }
}

// The same rows, with each event switch in its line.
std::vector<LayoutRow> withSwitches(std::span<const LayoutRow> shown)
{
    std::vector<LayoutRow> rows;
    bool lineHasRoom = false;              // for the second switch of a pair
    for (const LayoutRow& row : shown)
    {
        if (row.events.count > 0)
            addSwitches(rows, row.events, lineHasRoom);
        else
        {
            rows.push_back(row);
            // An ordinary row now stands last, and the index above would hit the wrong line.
            lineHasRoom = false;
        }
    }
    return rows;
}
} // namespace

void Editor::place(std::span<const LayoutRow> table, Area& area)
{
    // A condition is asked once: automation may change its answer at any time, and followConditions() compares.
    std::vector<LayoutRow> shown;
    // Refusals are noted too, or nobody would notice when such a row is due to appear.
    for (const LayoutRow& row : table)
        if (row.when == nullptr || rowConditions.emplace_back(row.when, row.when(*this)).second)
            shown.push_back(row);
    const std::vector<LayoutRow> rows = withSwitches(shown);
    int wanted = 0;
    for (const LayoutRow& row : rows)
        wanted += row.height;
    const double scale = wanted > area.getHeight() ? area.getHeight() / (double) wanted : 1.0;

    const int top = area.getY();
    int used = 0;                          // px before shrinking, so that roundings do not add up
    // Both edges are rounded from the running sum. Four rows of 25 in 75 px begin at 0, 18, 37 and
    // 56 and end at 75; rounded singly, they would lose 3 px.
    for (const LayoutRow& row : rows)
    {
        const int begin = (int) (used * scale);
        used += row.height;
        placeRow(row, { area.getX(), top + begin, area.getWidth(), (int) (used * scale) - begin });
    }
    area.removeFromTop((int) (used * scale));
}

void Editor::placeRow(const LayoutRow& row, Area area)
{
    int count = 0, ownWidths = 0, sharing = 0;
    for (const LayoutRow::Place& place : row.controls)
        if (place.control != nullptr)
        {
            ++count;
            ownWidths += place.width;
            sharing += place.width == 0 ? 1 : 0;
        }
    // A row without controls is a mere gap. Otherwise the names must fill the places from the
    // front, as the loop below reads the first count of them.
    if (count == 0)
        return;

    const bool beginsWithButton = dynamic_cast<Button*>(&control(row.controls[0].control)) != nullptr;
    const int gap = row.gap != 0 ? row.gap : beginsWithButton ? 6 : 8;
    const int share = (area.getWidth() - ownWidths - gap * (count - 1)) / std::max(sharing, 1);
    for (int i = 0; i < count; ++i)
    {
        const auto& [name, ownWidth] = row.controls[i];
        // Takes up the rounding: three controls in 240 px with gaps of 8 get 74, 74 and 76.
        const bool takesRest = i + 1 == count && ownWidth == 0;
        control(name).place(area.removeFromLeft(takesRest ? area.getWidth() : ownWidth != 0 ? ownWidth : share));
        area.removeFromLeft(gap);
    }
}

// ---- What is painted between the controls

namespace
{
void drawBadge(juce::Graphics& g)
{
    g.setColour(juce::Colour(0xff372820));
    g.fillRoundedRectangle(19.0f, 20.0f, 30.0f, 30.0f, 9.0f);
    g.setColour(palette::accent.withAlpha(0.72f));
    for (const float turn : { 0.66f, -0.66f })
    {
        juce::Path orbit;
        orbit.addEllipse(22.0f, 30.0f, 24.0f, 10.0f);
        // Both orbits turn about (34, 35), the centre of the badge and of the dot.
        g.strokePath(orbit, juce::PathStrokeType(1.15f), juce::AffineTransform::rotation(turn, 34.0f, 35.0f));
    }
    g.setColour(palette::type);
    g.fillEllipse(31.9f, 32.9f, 4.2f, 4.2f);
}

void drawReadoutBox(juce::Graphics& g, Area readout)
{
    const auto box = readout.expanded(4, 0).toFloat();
    g.setColour(palette::controlFill);
    g.fillRoundedRectangle(box, 5.0f);
    g.setColour(palette::edge);
    g.drawRoundedRectangle(box.reduced(0.5f), 5.0f, 1.0f);
}

void drawReplayNotice(juce::Graphics& g, Area column)
{
    column.reduce(15, 15);
    write(g, "TAKE PLAYBACK", column.removeFromTop(24), tracked(11.5f), palette::accent);
    column.removeFromTop(5);
    g.setColour(palette::type);
    g.setFont(textFont(13.0f));
    g.drawFittedText("Stop playback to return to the live controls.", column.removeFromTop(42),
                     juce::Justification::topLeft, 2);
}
} // namespace

void Editor::paint(juce::Graphics& g)
{
    g.fillAll(palette::background);
    drawBadge(g);
    // The title ends 6 px before this button, so the layout must have run. 172 px give a size of
    // 20.
    const int titleWidth = button("browse").getX() - 64;
    const float titleSize = std::clamp((float) titleWidth / 8.6f, 15.0f, 25.0f);
    write(g, "Quorvane", { 58, 15, titleWidth, 40 }, textFont(titleSize, true), palette::type);
    drawReadoutBox(g, fader("globalTime").readout.getBounds());
    drawPanel(g, transportStrip, 10.0f);
    if (Page* const shown = page())
    {
        drawPanel(g, controlColumn, 12.0f);
        if (isReplaying())
            drawReplayNotice(g, controlColumn);
        else
            shown->paint(g);
    }
}
} // namespace kelmo
