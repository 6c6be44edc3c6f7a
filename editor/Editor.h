// The window: a header that chooses the lab, the lab's view, its controls at the right and its buttons below.
//
// Every lab is a Page in a source file of its own. A page
// - adds its controls in its constructor, from a table of rows (Controls.h). All pages share one set: "gravity" is the
//   same fader in the Particle Lab and the Wave Tank, and the controls of SharedControls.cpp are there for everyone;
// - lays out by tables too: LayoutRow names the controls of a line, its height and its condition. The frame hides
//   every control that no shown row names;
// - gets its faders' values written by the frame, in the format of their rows. In refresh() it does the rest: what is
//   enabled, what depends on the simulation, its view;
// - is made by a function below, which the list in Editor.cpp names.
//
// While a take replays, the frame calls only layoutView() and refreshView(): the view then shows the recorded snapshots,
// not what the player has set, and there are no controls. A view in which the mouse changes the experiment rests.
#pragma once

#include "editor/Controls.h"
#include "editor/LabGuide.h"
#include "editor/Library.h"
#include "editor/Question.h"
#include "plugin/Processor.h"

#include <array>
#include <map>
#include <string>
#include <vector>

namespace kelmo
{
class Page
{
public:
    struct Guide
    {
        juce::String title;
        const experimentGuide::Article* article;
    };

    explicit Page(Editor& window) : editor(window) {}
    virtual ~Page() = default;

    virtual void layoutView() = 0;                       // in editor.viewArea
    // The controls in editor.controlColumn and in buttons, the row that the transport strip leaves for the lab.
    virtual void layout(juce::Rectangle<int> buttons) = 0;
    virtual void paint(juce::Graphics&) {}               // captions and figures between the controls
    virtual void update(const Snapshot&) {}              // every new one, also while another page is shown
    virtual void refresh() {}                            // 60 times a second while the page is shown
    virtual void refreshView() {}                        // after that
    virtual void leave() {}                              // another page comes: let go of what the mouse holds
    virtual void resetView() {}                          // "Reset defaults" was pressed on this page

    virtual Guide guide() const = 0;
    virtual const char* headerChooser() const { return nullptr; }     // the control in the window's upper right corner
    virtual bool makesEvent(Contact) const { return false; }          // which ones its routing offers

protected:
    Editor& editor;
};

std::unique_ptr<Page> makeParticlePage(Editor&);
std::unique_ptr<Page> makeWavePage(Editor&);
std::unique_ptr<Page> makeSoundPage(Editor&);
std::unique_ptr<Page> makeWorkshopPage(Editor&);

class Editor : public juce::AudioProcessorEditor
{
public:
    explicit Editor(Processor&);
    ~Editor() override;

    void paint(juce::Graphics&) override;
    void resized() override { layoutControls(); }
    bool keyPressed(const juce::KeyPress&) override;

    // ---- Controls by the names of their rows. An unknown name throws, and so does a second control of one name: the
    // tests go through every layout.
    void add(const ControlRow&);
    void add(std::span<const ControlRow>);
    Control& control(std::string_view name) const;
    Fader& fader(std::string_view name) const { return dynamic_cast<Fader&>(control(name)); }
    Choice& choice(std::string_view name) const { return dynamic_cast<Choice&>(control(name)); }
    Button& button(std::string_view name) const { return dynamic_cast<Button&>(control(name)); }
    Caption& caption(std::string_view name) const { return dynamic_cast<Caption&>(control(name)); }
    int chosen(std::string_view choiceName) const { return choice(choiceName).chosen(); }    // -1: nothing
    bool isOn(std::string_view buttonName) const { return button(buttonName).isOn(); }

    // ---- Layout
    // Cuts the rows from the top of the area. Where they are too high for it, all of them shrink alike.
    void place(std::span<const LayoutRow>, juce::Rectangle<int>& area);
    // One event type's channel, instrument and note, the timing, and what else the page has there.
    void placeEventRouting(juce::Rectangle<int>& area, std::span<const LayoutRow> below = {});
    void relayout();                                       // after a tab or a view has changed
    void restWhileReplaying(juce::Component& view) const;  // for one in which the mouse changes the experiment
    void refreshEventChoices();                            // before the event routing is placed

    int roomTab = 0;                                       // of the room on the Experiments page

    juce::Rectangle<int> viewArea, controlColumn, transportStrip;

    // ---- Refresh
    void refreshEditor();                                  // now, and not only at the next tick of the timer
    Lab shownLab() const { return lab; }
    const Snapshot& snapshot() const { return *latest; }   // the last that the audio thread published
    bool isReplaying() const { return take.isReplaying(); }
    Scene shownScene() const { return isReplaying() ? latest->scene : processor.currentScene(); }
    WorkshopMode shownRoom() const { return isReplaying() ? latest->room.mode : processor.shownRoom(); }

    // Points the routing controls at an event type that the shown page makes.
    void showEventRoute(Contact);

    Processor& processor;

private:
    // SharedControls.cpp
    void addSharedControls();
    void bindTime();
    void bindHoldSlow();
    void bindEventRouting();
    void bindPoses();
    void letGo();                                          // the window closes under the mouse, or while one types
    void selectEventRoute();
    void refreshSharedControls();
    void refreshGravityReference();
    void refreshPoses();
    int poseSlot() const { return (int) processor.storedValue("poseSlot"); }
    void renamePose();
    void recallPose();

    // Editor.cpp
    void followDisplay(double now);
    void addHeader();
    void choosePage(Lab);
    void open(const Experiment&);                          // and what a lab needs for it
    void openSound(const Experiment&);
    void openRoom(const Experiment&);
    Lab chosenLab() const { return isReplaying() ? latest->lab : processor.shownLab(); }
    Page* page() const { return pages[(std::size_t) lab].get(); }      // null: not built yet
    void pullSnapshot();
    void refreshTake();
    void showValues();
    void updateGuide();

    // EditorLayout.cpp
    void layoutControls();
    void hideRest();
    void followConditions();                               // of rows and controls
    void layoutHeader(juce::Rectangle<int>& content);
    void layoutPageButtons(juce::Rectangle<int>& header);
    void layoutSpeed(juce::Rectangle<int> row);
    void layoutGuide(juce::Rectangle<int>& rest);
    juce::Rectangle<int> layoutTransport();
    void layoutReplay(juce::Rectangle<int> buttons);
    void placeRow(const LayoutRow&, juce::Rectangle<int> area);

    juce::TooltipWindow tooltips { this, 650 };
    Theme theme;                                           // outlives all controls
    std::unique_ptr<Snapshot> latest = std::make_unique<Snapshot>();
    std::uint64_t snapshotVersion = 0;
    TakeStatus take;                                       // at the latest refresh
    std::map<std::string, std::unique_ptr<Control>, std::less<>> controls;
    std::vector<Fader*> faders;
    std::vector<std::pair<Control*, bool (*)(const Editor&)>> switchedControls;    // and when each can be used
    std::vector<std::pair<bool (*)(const Editor&), bool>> rowConditions;           // of the layout, and their answers then
    std::unique_ptr<juce::ParameterAttachment> timeAttachment;
    bool timeDragging = false;
    bool slowHeld = false;
    std::vector<int> eventChoiceTypes;                     // what the list "Event type" offers
    Question question;
    Library library { [this](const Experiment& chosen) { open(chosen); } };
    LabGuide labGuide;
    bool guideOpen = false;
    bool guideChosen = false;                              // until the player chooses, a wide window shows the guide
    Lab lab = Lab::particles;
    std::array<std::unique_ptr<Page>, 4> pages;
    juce::VBlankAttachment display;
    double nextRefresh = 0.0;                              // seconds, on the display's clock
};
} // namespace kelmo
