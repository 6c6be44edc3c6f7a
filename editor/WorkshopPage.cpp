// The Experiments page: the open room with its view, its controls, and the tone that follows its measurement.
#include "editor/Editor.h"
#include "editor/rooms/ExperimentView.h"
#include "editor/rooms/RoomPage.h"
#include "rooms/Mechanics.h"

#include <algorithm>

namespace kelmo
{
namespace
{
using Area = juce::Rectangle<int>;

constexpr ControlRow workshopControls[] = {
    selector("room", Theme::roomChooser).help("Choose the physics experiment room."),
    latch("roomControls", "Controls"),
    latch("roomRouting", "Routing"),
    latch("roomTab0", ""),
    latch("roomTab1", ""),
    latch("roomTab2", ""),
    latch("roomTab3", ""),
    button("resetMotion", "Reset motion").gesture(resetGesture),

    toggle("workshopListen", "Live sound")
        .help("Listen to the measured quantity as a changing tone. Set its level in Routing. Event sounds have their own "
              "switches."),
    caption("liveReading", "")
        .help("The left number is a physical reading. The right number is the audible pitch. Other readings from the same "
              "model can also affect the tone."),
    fader("workshopListenGain", "Live sound level", percent),
    choice("workshopCueDensity", "Cue density")
        .help("Balanced spaces frequent cues and shortens their tails in dense rooms. Full rate plays every enabled "
              "event."),
    toggle("workshopTuneLive", "Tune live sound")
        .help("Snap the Live sound pitch to the selected scale or the incoming chord. The simulation and its measurements "
              "use the same physics."),
};
// A tab's number is its index here, and layoutTabs uses it to label and place these shared
// buttons. The names have to match the latches in workshopControls.
constexpr const char* tabNames[] = { "roomTab0", "roomTab1", "roomTab2", "roomTab3" };

// Only the machines are several experiments in one room.
RoomPart recordedPart(const RoomPicture& room)
{
    // A card whose part is set is taken for the machines' room and its picture is read as a
    // mechanics picture, so no other room's card may set it.
    const RoomCard& card = cardOf(room.mode);
    return card.part == nullptr ? partOf(card, {}) : mechanics::partOf(room.as<mechanics::Picture>().settings.mechanism);
}

const Observable& observableOf(const Editor& editor) { return cardOf(editor.processor.shownRoom()).observable; }
// A null name marks a room with nothing to measure. The layout rows for live sound carry this
// test, and showReading makes the same one itself.
bool canListen(const Editor& editor) { return observableOf(editor).name != nullptr; }

// Each row gives its height, its controls with an optional width, a test and the gap between
// controls. A lone number is empty space.
constexpr LayoutRow routingRows[] = {
    { 52, { { "root", 64 }, "scale" }, nullptr, 7 },
    { 8 },
    { 50, { "eventType" } },
    { 6 },
    { 50, { { "evtWallChannel", 92 }, "evtWallInstrument" }, nullptr, 8 },
    { 6 },
    { 36, { "evtWallNote" } },
    { 5 },
    { 27, { "chord", "constrainExplicit" }, nullptr, 5 },
    { 5 },
    { 52, { "quantize", "workshopCueDensity" }, nullptr, 7 },
    { 36, { "gain", "decay" } },
    { 36, { "workshopListenGain" }, canListen },
    { 27, { "workshopTuneLive" }, canListen },
    { 6 },
    { 47, { "instrument" } },
};

// The processor decides which room is open and this page follows: refresh compares its room with
// shown, and a difference leads through relayout to layout, which calls openRoom.
class WorkshopPage : public Page
{
public:
    explicit WorkshopPage(Editor&);

    void layoutView() override
    {
        view.setBounds(editor.viewArea);
        view.setVisible(true);
        editor.restWhileReplaying(view);
    }
    void layout(Area buttons) override;
    void paint(juce::Graphics&) override;
    void update(const Snapshot& snapshot) override
    {
        // Snapshots of another lab are dropped, as the view draws experiments only.
        if (snapshot.lab == Lab::workshop)
            view.update(snapshot);
    }
    void refresh() override;
    void refreshView() override { view.refresh(); }
    void leave() override { view.cancelDrag(); }

    Guide guide() const override;
    const char* headerChooser() const override { return "room"; }
    // This asks for the processor's current part even during a replay, unlike guide, which then
    // names the recorded one.
    bool makesEvent(Contact type) const override { return editor.processor.shownPart().makes(type); }

private:
    void listRooms();
    void bindTabs();
    void openRoom(WorkshopMode);
    void layoutTabs(Area&);
    void showReading();

    ExperimentView view;
    // -1 matches no room, so the first layout has to open one before it uses shown as an index.
    WorkshopMode shown { -1 };             // the room whose controls there are
    std::array<bool, roomCount> bound {};  // whose controls were made
    std::array<int, roomCount> tabs {};    // each room keeps its own
    // One flag for all rooms: openRoom leaves it alone, so the routing side stays open when the
    // room changes.
    bool routing = false;
    Area columnCaption;
};

// The controls have to be added before listRooms and bindTabs, which look them up by name. The
// view is added hidden, and layoutView shows it.
WorkshopPage::WorkshopPage(Editor& window) : Page(window), view(window.processor)
{
    editor.addChildComponent(view);
    editor.add(workshopControls);
    listRooms();
    bindTabs();
}

void WorkshopPage::listRooms()
{
    Choice& list = editor.choice("room");
    for (std::size_t room = 0; room < roomCount; ++room)
    {
        if (room == 3)
            list.box.addSeparator();
        // IDs start at 1 because the framework's list keeps 0 for no choice: room 0 gets ID 1.
        list.box.addItem(roomCards[room].title, (int) room + 1);
    }
    list.onChange = [this]
    {
        // The choice goes to the processor alone. The page changes when refresh sees the new room,
        // by the same path as for automation.
        if (const int room = editor.chosen("room"); room >= 0)
            editor.processor.openRoom((WorkshopMode) room);
    };
}

void WorkshopPage::bindTabs()
{
    const auto showRouting = [this](bool shouldShow)
    {
        routing = shouldShow;
        editor.relayout();
    };
    editor.button("roomControls").onClick = [showRouting] { showRouting(false); };
    editor.button("roomRouting").onClick = [showRouting] { showRouting(true); };
    for (int tab = 0; tab < (int) std::size(tabNames); ++tab)
        editor.button(tabNames[tab]).onClick = [this, tab]
        {
            // The tab is stored twice: under its room, for openRoom to restore on a later visit,
            // and in the editor as the current one. It has to be set before the relayout.
            editor.roomTab = tabs[(std::size_t) shown] = tab;
            editor.relayout();
        };
}

// ---- The open room

void WorkshopPage::openRoom(WorkshopMode mode)
{
    shown = mode;
    editor.roomTab = tabs[(std::size_t) mode];
    // The exchange marks the room and tells whether it was marked before. On going from room 0 to
    // 1 and back to 0, the third call stops here, so no control is added twice.
    if (std::exchange(bound[(std::size_t) mode], true))
        return;
    const RoomPage& room = pageOf(mode);
    editor.add(room.controls);
    if (room.bind != nullptr)
        room.bind(editor);
}

Page::Guide WorkshopPage::guide() const
{
    // During a replay the guide has to describe the recorded machine, which can differ from the
    // one now set in the processor.
    const RoomPart part = editor.isReplaying() ? recordedPart(editor.snapshot().room) : editor.processor.shownPart();
    return { part.title, experimentGuide::workshop(editor.shownRoom(), part.number) };
}

// ---- Layout

void WorkshopPage::layout(Area buttons)
{
    // This comes first because layoutTabs and the rows below depend on shown.
    if (const WorkshopMode mode = editor.processor.shownRoom(); mode != shown)
        openRoom(mode);

    constexpr LayoutRow motion[] = { { 28, { { "resetMotion", 113 }, { "run", 82 } }, nullptr, 8 } };
    // The two widths and the gap of the row above, 203 in all: change them together.
    Area right = buttons.removeFromRight(113 + 8 + 82);
    editor.place(motion, right);
    buttons.removeFromRight(8);
    constexpr LayoutRow listening[] = { { 28, { { "workshopListen", 94 }, "liveReading" }, canListen, 9 } };
    editor.place(listening, buttons);

    Area column = editor.controlColumn.reduced(13);
    constexpr LayoutRow sides[] = { { 29, { "roomControls", "roomRouting" }, nullptr, 5 } };
    editor.place(sides, column);
    editor.button("roomControls").show(!routing);
    editor.button("roomRouting").show(routing);
    columnCaption = column.removeFromTop(31);
    constexpr LayoutRow outputs[] = { { 32, { "audio", "midi" }, nullptr, 8 } };
    // The outputs take the foot before the rows are placed, so they stay put whichever side is
    // open.
    Area foot = column.removeFromBottom(32);
    editor.place(outputs, foot);
    column.removeFromBottom(8);
    if (routing)
    {
        editor.refreshEventChoices();
        editor.place(routingRows, column);
    }
    else
    {
        layoutTabs(column);
        editor.place(pageOf(shown).rows, column);
    }
}

void WorkshopPage::layoutTabs(Area& column)
{
    const auto roomTabs = pageOf(shown).tabs;
    // Without tabs the room's rows start 32 higher: 25 for the line and 7 below it.
    if (roomTabs.empty())
        return;
    LayoutRow row { 25, {}, nullptr, 5 };
    for (std::size_t tab = 0; tab < roomTabs.size(); ++tab)
    {
        // All rooms share these buttons, so text, name and tooltip are set anew at each layout.
        Button& button = editor.button(tabNames[tab]);
        button.setButtonText(roomTabs[tab].name);
        button.setName(roomTabs[tab].name);
        button.setTooltip(utf8(roomTabs[tab].help));
        button.show((int) tab == editor.roomTab);
        row.controls[tab] = tabNames[tab];
    }
    Area line = column.removeFromTop(25);
    editor.place(std::span(&row, 1), line);
    column.removeFromTop(7);
}

void WorkshopPage::paint(juce::Graphics& g)
{
    write(g, routing ? "EVENT ROUTING" : "CONTROLS", columnCaption, tracked(11.5f), palette::cyan);
}

// ---- Refresh

void WorkshopPage::refresh()
{
    if (editor.processor.shownRoom() != shown)
        editor.relayout();                 // which may find yet another room, as automation goes on
    editor.choice("room").show((int) shown);
    if (const auto refreshRoom = pageOf(shown).refresh; refreshRoom != nullptr)
        refreshRoom(editor);
    showReading();
}

// The measured quantity, and the pitch that plays it.
void WorkshopPage::showReading()
{
    const Observable& observable = observableOf(editor);
    if (observable.name == nullptr)
        return;
    juce::String text = utf8(observable.name);
    const Snapshot& snapshot = editor.snapshot();
    // The snapshot can still belong to the room before. Its value would then stand beside the
    // wrong name and unit, so only the name is shown.
    if (snapshot.liveSound && snapshot.room.mode == shown)
    {
        const double value = snapshot.liveReading.value;
        // Small values get more decimals: 0.05 reads 0.0500 and 12.3 reads 12.30.
        text << "   " << juce::String(value, std::abs(value) < 0.1 ? 4 : 2) << " " << utf8(observable.unit);
        // A quantity without a unit leaves a space at the end, which is trimmed to keep the gap
        // before the slash even.
        text = text.trimEnd() + "   /   " + juce::String(snapshot.liveReading.frequency) + " Hz";
    }
    editor.caption("liveReading").show(text);
}
} // namespace

std::unique_ptr<Page> makeWorkshopPage(Editor& editor) { return std::make_unique<WorkshopPage>(editor); }
} // namespace kelmo
