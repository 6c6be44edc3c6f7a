// The window shows what the parameters hold, and writes only what the player touches.
#include "editor/Mouse.h"
#include "sound/SoundParameters.h"
#include "tests/support/Tour.h"
#include "world/WaveParameters.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <iterator>
#include <span>
#include <utility>

namespace kelmo
{
namespace
{
using Ids = std::set<juce::String>;

// These move more than one parameter; none stands for as many as it likes.
const std::map<std::string, Ids> several = {
    { "button Particle Lab", { "lab", "soundWavesActive", "workshopActive" } },
    { "button Wave Tank", { "lab", "soundWavesActive", "workshopActive" } },
    { "button Sound Waves", { "lab", "soundWavesActive", "workshopActive" } },
    { "button Experiments", { "lab", "soundWavesActive", "workshopActive" } },
    { "chooser Gravity reference", { "gravity", "angle", "gravitySpin", "gravitySync" } },
    { "button Point down", { "angle", "gravitySpin", "gravitySync" } },
    { "chooser Effect", { "guideFxType", "guideFxAdditional" } },
    { "chooser Scope window", { "guideFxWindow", "guideFxTimebase" } },
    { "button Add pickup", { "pickupMask", "pickupCX", "pickupCY", "pickupDX", "pickupDY" } },
    { "chooser Experiment", {} },
    { "button New experiment", {} },
    { "button Reset defaults", {} },
    { "chooser Sound Waves demonstration", {} },
    { "chooser Chord root", {} },
    { "chooser Chord type", {} },
};

// A row with copies stands for several parameters: with copies at 3, the id "x#" adds x1, x2 and
// x3. An id without "#" comes out the same for each copy, and the set keeps it once.
void add(Ids& ids, std::span<const ParameterRow> rows)
{
    for (const ParameterRow& row : rows)
        for (int copy = 1; copy <= row.copies; ++copy)
            ids.insert(juce::String(row.id).replace("#", juce::String(copy)));
}
// Both ends count, in the order of Contact, whose numbers index eventControls. Each type brings
// four ids: the bare one and those ending in Channel, Instrument and Note.
void addEvents(Ids& ids, Contact first, Contact last)
{
    for (int type = (int) first; type <= (int) last; ++type)
        for (const char* part : { "", "Channel", "Instrument", "Note" })
            ids.insert(juce::String(eventControls[type].id) + part);
}
// Takes ids off the list for which no control is demanded. One that is not on it does no harm, as
// erasing a missing key from a set changes nothing.
void remove(Ids& ids, std::span<const char* const> movedInView)
{
    for (const char* id : movedInView)
        ids.erase(id);
}

// Goes through the page and moves everything. Also the reverse: the tour puts every parameter back as the host does,
// and the control has to follow silently.
void expectControlsFor(Ids ids, const std::vector<Steps>& starts)
{
    // The list is a copy that shrinks during the tour: onMove strikes off what a control has
    // moved, and what is left at the end had no control. onView checks names and layout on the
    // way.
    Tour tour;
    tour.onView = [&tour](const Steps& path)
    {
        Editor& editor = *tour.window.editor;
        expectSpokenNames(editor);
        const auto usual = editor.getBounds();
        // The usual size comes last, so the tour goes on in the window it had before the check.
        for (const auto& size : { usual.withSize(940, 708), usual.withSize(1610, 1000), usual })
        {
            // The path is empty on the page the window opens with, and back() of an empty path
            // would be undefined.
            SCOPED_TRACE(std::to_string(size.getWidth()) + " px wide, after "
                         + (path.empty() ? "" : path.back().control));
            editor.setBounds(size);
            expectTidyLayout(editor);
        }
    };
    tour.onMove = [&](const std::string& control, const Tour::Moved& moved)
    {
        Ids movedIds;
        for (const int index : moved)
            movedIds.insert(tour.window.idOf(index));
        const auto found = several.find(control);
        const Ids expected = found != several.end() ? found->second : Ids();
        // A control listed with an empty set may move any number of parameters. One that is not
        // listed also gets an empty set here, but is not free: it may move one at most.
        const bool isFree = found != several.end() && expected.empty();
        // A listed control may move fewer parameters than its entry names, but no others.
        // std::includes needs both ranges in the same order, which the sets provide.
        EXPECT_TRUE(isFree || movedIds.size() <= 1
                    || std::includes(expected.begin(), expected.end(), movedIds.begin(), movedIds.end()))
            << control << " moves " << movedIds.size() << " parameters";
        // A free control that moves many proves nothing about a single one: "Reset defaults" could
        // otherwise strike off the whole list, and a missing slider would go unnoticed. If it
        // moves exactly one, that one counts.
        if (!isFree || movedIds.size() == 1)
            for (const juce::String& id : movedIds)
                ids.erase(id);
    };
    // Both callbacks hold references to locals of this function, so the whole tour has to run
    // before it returns.
    tour.explore(starts);
    for (const juce::String& id : ids)
        ADD_FAILURE() << "no control moves " << id;
}
} // namespace

TEST(Editor, everyParameterOfTheParticleLabHasItsControl)
{
    Ids ids { "instrument" };
    add(ids, particleParameters);
    addEvents(ids, Contact::wall, Contact::curveCross);
    remove(ids, portalParameters);
    remove(ids, sunParameters);
    ids.erase("time");                     // an older control, which the global time scale replaces
    expectControlsFor(ids, particleLab);
}

TEST(Editor, everyParameterOfTheWaveTankHasItsControl)
{
    Ids ids;
    add(ids, waveParameters);
    addEvents(ids, Contact::drop, Contact::cancel);
    // The tank's events do not lie side by side in Contact, hence three ranges. An event type
    // added between or behind them is not checked until a range covers it.
    addEvents(ids, Contact::pickupCrest, Contact::grainSettled);
    addEvents(ids, Contact::pickupCrestC, Contact::pickupCrestD);
    // Only the first two ids of each pickup, and of each oscillator below, are excused. The rest
    // of each row still has to be moved by some control.
    for (const auto& pickup : pickupParameters)
        remove(ids, std::span(pickup).first(2));
    for (const auto& oscillator : waveOscillatorIds)
        remove(ids, std::span(oscillator).first(2));
    expectControlsFor(ids, waveTank);
}

TEST(Editor, everyParameterOfSoundWavesHasItsControl)
{
    Ids ids;
    add(ids, soundParameters);
    for (const auto& layer : soundWaves::parameters)
        ids.insert(std::begin(layer), std::end(layer));
    // The first effect is left out. Each other one has four parameters, numbered from 0: a key
    // "Abc" would give guideFxAbc0 to guideFxAbc3.
    for (const guideEffects::Effect& effect : std::span(guideEffects::effects).subspan(1))
        for (int digit = 0; digit < 4; ++digit)
            ids.insert("guideFx" + juce::String(effect.key) + juce::String(digit));
    remove(ids, std::array { "soundSourceX", "soundMicrophoneX", "soundObstacleA", "soundObstacleB" });
    ids.erase("instrument");               // of the other labs' events
    expectControlsFor(ids, soundPage);
}

TEST(Editor, openingRefreshingAndClosingChangesNothing)
{
    Host host;
    host.prepare();
    host.render(4096);
    Edits edits;
    // Listening starts after the host has settled, so its start is not counted as an edit. The
    // listener lives in a local that is destroyed before the host, so it must be taken off again
    // at the end.
    host.processor->addListener(&edits);
    for (const char* page : { "", "lab", "workshopActive", "soundWavesActive" })
    {
        if (*page != '\0')
            host.set(page, 1.0f);
        // Lets the processor settle on the page before its state is saved. Otherwise a late change
        // of its own would look like one made by the window.
        host.render(1024);
        juce::MemoryBlock before, after;
        host.processor->getStateInformation(before);
        edits.clear();
        {
            // The inner block ends the editor's life before the second state is taken, so its
            // destructor is checked as well.
            Editor editor(*host.processor);
            editor.setSize(940, 708);
            editor.refreshEditor();
        }
        host.processor->getStateInformation(after);
        EXPECT_TRUE(edits.changed.empty() && edits.begun == 0) << page;
        EXPECT_TRUE(before == after) << page;
    }
    host.processor->removeListener(&edits);
}

// The mouse goes down but never up, and the window is destroyed instead. Each gesture that began
// must still end exactly once, or the host would go on believing that the player holds the
// parameter.
TEST(Editor, closingUnderTheMouseEndsWhatTheHostSawBegin)
{
    Window window;
    for (const char* held : { "slider String tension", "slider Global time scale", "button Hold slow" })
    {
        window.open({ { "button Rules" } });
        juce::Component* const control = window.find(held);
        ASSERT_NE(control, nullptr) << held;
        // Opening the page presses a button of its own, whose edits must not be counted with those
        // of the held control.
        window.edits.clear();
        control->mouseDown(Window::clickOn(*control));
        window.editor = nullptr;
        EXPECT_EQ(window.edits.begun, 1) << held;
        EXPECT_EQ(window.edits.ended, 1) << held;
    }
    // For a button that works only while it is held, ending the gesture is not enough: its value
    // has to fall back to 0 too.
    EXPECT_EQ(window.host.processor->storedValue("manualSlow"), 0.0f);
}

TEST(Editor, aHostThatOpensAnotherPageTakesItsControlsOutOfThePlayersHand)
{
    Window window;
    const auto value = [&](const char* id) { return window.host.processor->storedValue(id); };
    // Changes the page as automation does, through the parameter and not through a button. The
    // edits are cleared afterwards, so what follows is counted from zero.
    const auto openTank = [&]
    {
        window.host.set("lab", 1.0f);
        window.editor->refreshEditor();
        window.edits.clear();
    };
    // Leaves the text editor open with an unfinished number. The pointer is good only as long as
    // this editor window exists.
    const auto type = [&](const char* label)
    {
        juce::Label& readout = *window.readoutOf(label);
        readout.showEditor();
        readout.getCurrentTextEditor()->setText("0");          // of "0.85"
        return &readout;
    };
    type("Bounce");
    openTank();
    window.editor = nullptr;                                   // takes what is typed there
    // Closing the window normally keeps a typed number, as another test below demands. Here the
    // page has changed in between, so the unfinished "0" must be dropped and Bounce stay at its
    // default.
    EXPECT_EQ(value("bounce"), 1.0f);

    window.open({});
    juce::Label* const time = type("Global time scale");       // every page has it
    openTank();
    // This control is still on the new page, so the player goes on typing: the "0" becomes "0.85",
    // and only that is taken.
    ASSERT_TRUE(time->isBeingEdited());
    time->getCurrentTextEditor()->setText("0.85");
    time->hideEditor(false);
    EXPECT_FLOAT_EQ(value("globalTime"), 0.85f);

    window.open({});
    juce::Component& bounce = *window.find("slider Bounce");
    bounce.mouseDown(Window::clickOn(bounce));
    // The lines of openTank are repeated without its clear(), because the begin and the end of
    // this gesture are about to be compared.
    window.host.set("lab", 1.0f);
    window.editor->refreshEditor();
    EXPECT_EQ(window.edits.begun, window.edits.ended);
    window.edits.clear();
    // The player does not know that the control is gone and goes on dragging and lets go. Neither
    // may write a value or end the gesture a second time.
    bounce.mouseDrag(Window::clickOn(bounce).withNewPosition(juce::Point<float>()));
    bounce.mouseUp(Window::clickOn(bounce));
    EXPECT_TRUE(window.edits.changed.empty() && window.edits.ended == 0);

    window.open({});
    auto& shape = dynamic_cast<juce::ComboBox&>(*window.find("chooser Geometry"));
    shape.mouseDown(Window::clickOn(shape));
    EXPECT_TRUE(shape.isPopupActive());
    openTank();
    EXPECT_FALSE(shape.isPopupActive());
}

// Else a refresh would compare with one answer, and the page show the other.
TEST(Editor, aRowShowsByTheFirstAnswerOfItsConditionWhileAutomationMovesOn)
{
    // Static, so that the condition can reach it without a capture. It is set again in the next
    // line because it keeps its false when the test is repeated in one process.
    static bool holds;
    holds = true;
    // The first question is answered with true, each later one with false. Code that asked twice
    // while placing this row would get both answers.
    const LayoutRow rows[] = { { 30, { "plateHz" }, [](const Editor&) { return std::exchange(holds, false); } } };
    Window window;
    auto area = window.editor->controlColumn;
    window.editor->place(rows, area);
    EXPECT_TRUE(window.editor->fader("plateHz").slider.isVisible());
}

TEST(Editor, onlyTheLeftMouseButtonWorksAControl)
{
    Window window;
    window.open({ { "button Rules" } });
    window.host.set("bounce", 1.15f);                  // "Reset defaults" would take it back
    window.edits.clear();
    for (const auto button : { juce::ModifierKeys::rightButtonModifier, juce::ModifierKeys::middleButtonModifier })
        for (juce::Component* const control : window.controls())
        {
            control->mouseDown(Window::clickOn(*control, button));
            control->mouseDrag(Window::clickOn(*control, button));
            control->mouseUp(Window::clickOn(*control, button));
            EXPECT_TRUE(window.edits.changed.empty() && window.edits.begun == 0) << Window::nameOf(*control);
            // Cleared after each control, so that one that fails does not make all those behind it
            // fail too.
            window.edits.clear();
        }
}

TEST(Editor, theMiddleMouseButtonDoesNothingInAView)
{
    const Step sound { "button Sound Waves" }, tube { "button Waveguide" }, rooms { "button Experiments" };
    // Items of the room chooser count from 1, so 30 is the card at index 29 of roomCards.
    constexpr int vortexTunnel = 30, middleButton = juce::ModifierKeys::middleButtonModifier;
    Window window;
    for (const Steps& path : { Steps {}, { { "button Wave Tank" } }, { sound }, { sound, tube },
                              { sound, tube, { "button Effects" } }, { rooms, { "chooser Room", vortexTunnel } } })
    {
        window.open(path);
        window.host.render(1024);
        window.editor->refreshEditor();
        window.editor->setVisible(true);               // or no point of it would belong to a view
        window.edits.clear();
        const auto area = window.editor->viewArea;
        // Presses on a grid of points 12 pixels apart, whatever component lies there. A view
        // narrower than 12 pixels could slip through.
        for (int y = area.getY(); y < area.getBottom(); y += 12)
            for (int x = area.getX(); x < area.getRight(); x += 12)
            {
                juce::Component& view = *window.editor->getComponentAt(x, y);
                // The handlers are called directly, so each needs the point in the coordinates of
                // its own component, not in those of the editor.
                const auto place = view.getLocalPoint(window.editor.get(), juce::Point<int>(x, y)).toFloat();
                const auto press = Window::clickOn(view, middleButton).withNewPosition(place);
                view.mouseDown(press);
                view.mouseDrag(press);
                view.mouseUp(press);
                view.mouseDoubleClick(press);
            }
        EXPECT_TRUE(window.edits.changed.empty() && window.edits.begun == 0) << path.size();
        // A view can also act through the processor's queue without touching a parameter, so the
        // edits alone would not show everything.
        EXPECT_EQ(window.host.inside.waitingActions(), 0) << path.size();
    }
}

TEST(Editor, aNotchOfTheWheelIsOneStepAndATrackpadAddsItsSmallOnesUp)
{
    constexpr struct
    {
        int milliseconds;                              // since the beginning
        int events;
        juce::MouseWheelDetails wheel;
        int steps;
    } cases[] = {
        { 0, 3, { 0.0f, 0.2f, false, false, false }, 3 },
        { 100, 2, { 0.0f, -0.004f, false, false, false }, -2 },      // turned slowly on a Mac
        { 200, 1, { 0.2f, 0.0f, false, false, false }, 1 },          // sideways, with Shift
        { 300, 15, { 0.0f, 0.01f, false, true, false }, 0 },
        { 400, 5, { 0.0f, 0.01f, false, true, false }, 1 },
        { 500, 15, { 0.0f, 0.01f, false, true, false }, 0 },
        { 2000, 15, { 0.0f, 0.01f, false, true, false }, 0 },        // what was left is forgotten after a while,
        { 2100, 15, { 0.0f, -0.01f, false, true, false }, 0 },       // and when the fingers turn back
    };
    juce::Component view;
    // One counter goes through all cases, so their order matters: each starts with what the one
    // before has left.
    WheelSteps wheel;
    for (const auto& c : cases)
    {
        // All events of a case bear the same time. A remainder survives the 100 ms from 300 to
        // 400, where 15 and 5 events of 0.01 make one step together. It does not survive the 1500
        // ms from 500 to 2000, where 0.15 and 0.15 would otherwise give a step.
        const juce::MouseEvent event(juce::Desktop::getInstance().getMainMouseSource(), {},
                                     juce::ModifierKeys::shiftModifier, 1.0f, 0.0f, 0.0f, 0.0f, 0.0f, &view, &view,
                                     juce::Time(c.milliseconds + 1000), {}, {}, 1, false);
        int steps = 0;
        for (int i = 0; i < c.events; ++i)
            steps += wheel.add(event, c.wheel);
        EXPECT_EQ(steps, c.steps) << c.milliseconds << " ms";
    }
}

TEST(Editor, closingTheWindowKeepsWhatWasTyped)
{
    Window window;
    for (const auto& [label, id] : { std::pair("Bounce", "bounce"), std::pair("Global time scale", "globalTime") })
    {
        window.open({});
        juce::Label& readout = *window.readoutOf(label);
        readout.showEditor();
        readout.getCurrentTextEditor()->setText("1.15");
        // The text editor is still open here, with neither Return nor a click elsewhere. The
        // window has to hand the number over while it is being destroyed.
        window.editor = nullptr;
        EXPECT_NEAR(window.host.processor->storedValue(id), 1.15f, 1.0e-4f) << id;
    }
}

// The page shows the current scene 60 times a second, and the framework hands a choice over a moment later.
TEST(Editor, aRefreshLeavesAChoiceThatIsOnItsWay)
{
    Window window;
    auto& scenes = dynamic_cast<juce::ComboBox&>(*window.find("chooser Experiment"));
    // The list shows the new item at once, but its callback waits for the message loop, which does
    // not run before the refresh. Until then the processor still holds the old scene, and a
    // refresh that followed it would undo the choice.
    scenes.setSelectedId(5, juce::sendNotificationAsync);
    window.editor->refreshEditor();
    EXPECT_EQ(scenes.getSelectedId(), 5);
}

// A list whose chosen item got another text counts as empty, and its buttons would stop working.
TEST(Editor, aRenamedPoseStaysChosen)
{
    Window window;
    window.open({ { "button Rules" } });
    window.host.processor->renamePose(0, "Sunrise");
    window.editor->refreshEditor();
    const auto* const slots = dynamic_cast<const juce::ComboBox*>(window.find("chooser Pose slot"));
    ASSERT_NE(slots, nullptr);
    // Slot 0 of the processor is item 1 of the list, since a ComboBox uses the id 0 for "nothing
    // chosen".
    EXPECT_EQ(slots->getSelectedId(), 1);
    EXPECT_EQ(slots->getText(), "A  Sunrise");
}

TEST(Editor, oneTypesTheNumberThatOneReads)
{
    const struct
    {
        Steps view;
        const char* label;
        const char* typed;
        const char* id;
        // The number as it is stored, while "read" is what the readout shows afterwards. They
        // differ where the unit does: a typed "50" is stored as 0.5 for the ambience but as 50 for
        // the wet mix.
        float value;
        const char* read;
    } cases[] = {
        { {}, "Bounce", "1,15", "bounce", 1.15f, "1.15x" },
        { {}, "Bounce", "1.1.5", "bounce", 1.0f, "1.00x" },                           // no number: the value stays
        { {}, "Bounce", "-", "bounce", 1.0f, "1.00x" },
        { {}, "Gravity", "900", "gravity", 300.0f, "300.00 m/s²" },                   // the highest there is
        { { { "button Sound" } }, "Depth ambience", "50", "space", 0.5f, "50%" },     // shown in %
        { { { "button Rules" }, { "button Particles" } }, "Growth per hit", "1", "growth", 0.01f, "1%" },
        { { { "button Rules" }, { "button Wind" } }, "Direction", "12.345", "windDirection", 12.345f, "12.345°" },
        { { { "button Rules" }, { "button Wind" } }, "Width", "3", "windWidth", 1.5f, "3.00 m" },    // half is stored
        { { { "button Sound Waves" }, { "button Waveguide" }, { "button Effects" }, { "chooser Effect", 2 } },
          "Wet mix", "50", "guideFxMix", 50.0f, "50%" },                              // counts in % itself
    };
    Window window;
    for (const auto& c : cases)
    {
        // Has to start each view from the defaults: the first case leaves Bounce at 1.15, and the
        // second expects 1.0 after an input that is no number.
        window.open(c.view);
        juce::Label* const readout = window.readoutOf(c.label);
        ASSERT_NE(readout, nullptr) << c.label;
        readout->showEditor();
        ASSERT_NE(readout->getCurrentTextEditor(), nullptr) << c.label;
        readout->getCurrentTextEditor()->setText(c.typed);
        // False means that the typed text is taken; true would throw it away.
        readout->hideEditor(false);
        EXPECT_NEAR(window.host.processor->storedValue(c.id), c.value, 1.0e-4f) << c.label << " " << c.typed;
        // The signs ² and ° take more than one byte, so the expected text has to be read as UTF-8.
        EXPECT_EQ(readout->getText(), utf8(c.read));
    }
}
} // namespace kelmo
