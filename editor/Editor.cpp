// The window from its opening to its closing. It follows the parameters, whoever moves them, and writes only what the
// player touches.
#include "editor/Editor.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace kelmo
{
namespace
{
struct Size
{
    int width;
    int height;
};
constexpr Size smallest { 940, 708 }, largest { 1610, 1000 }, first { 1360, 740 }, withoutDisplay { 1184, 800 };

// The room on the primary display, held between smallest and first: a user area of 1280 x 720
// leaves 1264 x 680 and gives 1264 x 708. Without a display it is 1184 x 740.
Size firstSize()
{
    Size room = withoutDisplay;
    if (const auto* display = juce::Desktop::getInstance().getDisplays().getPrimaryDisplay())
        room = { display->userArea.getWidth() - 16, display->userArea.getHeight() - 40 };   // around it a host's frame
    return { std::clamp(room.width, smallest.width, first.width),
             std::clamp(room.height, smallest.height, first.height) };
}

// The names are the keys by which addHeader() and refreshTake() find these controls again;
// renaming one here alone makes the lookup throw.
constexpr ControlRow header[] = {
    button("guide", "Guide").help("Open the guide for the current experiment."),
    button("particleLab", "Particle Lab"),
    button("waveTank", "Wave Tank"),
    button("soundWaves", "Sound Waves")
        .help("Compare waveforms, interference and frequency in an interactive oscilloscope."),
    button("experiments", "Experiments"),
    button("browse", "Browse").help("Find experiments by name, sound or control. Ctrl/Cmd + F"),
    button("about", "About"),
    button("record", "Record")
        .help("Record this performance, including automation, MIDI input, and actions in either laboratory."),
    button("replay", "Replay")
        .help("Replay the last take from its starting state. Live host automation resumes afterwards."),
    caption("takeTime", "No take"),
    button("resetDefaults", "Reset defaults").help("Restore the selected experiment's controls and starting state."),
};

// A wrong sample rate hides the length. Otherwise 125.9 seconds read "2:05", with " / Full" added
// when the recording ran out of room.
juce::String describe(const TakeStatus& take)
{
    if (take.state == TakeState::none)
        return "No take";
    if (!take.fitsSampleRate)
        return "Rate mismatch";
    const int seconds = (int) take.seconds;
    return juce::String::formatted("%d:%02d", seconds / 60, seconds % 60)
           + (take.state == TakeState::full ? " / Full" : "");
}
} // namespace

Editor::Editor(Processor& owner)
    : AudioProcessorEditor(owner), processor(owner),
      labGuide([this]
      {
          guideOpen = false;
          // Set on closing here and on opening in addHeader(), so it tells that the player
          // decided, not which way.
          guideChosen = true;
          relayout();
      })
{
    setLookAndFeel(&theme);
    tooltips.setInterceptsMouseClicks(false, false);
    tooltips.setOpaque(false);             // its corners are round
    setOpaque(true);
    addChildComponent(labGuide);
    addChildComponent(question);
    addChildComponent(library);
    addHeader();
    addSharedControls();
    pages = { makeParticlePage(*this), makeWavePage(*this), makeSoundPage(*this), makeWorkshopPage(*this) };
    // Set before the first refreshEditor(), which would otherwise take the starting lab for a
    // change of page and call leave().
    lab = chosenLab();
    // Else the first button gets what is typed after a click on a view, looks chosen, and answers to the space bar.
    setWantsKeyboardFocus(true);

    const Size size = firstSize();
    setSize(size.width, size.height);
    setResizable(true, true);
    setResizeLimits(smallest.width, smallest.height, largest.width, largest.height);
    // The corner exists only once setResizable() has made it.
    resizableCorner->setAccessible(false);         // for the mouse alone
    refreshEditor();
    // Comes last, because followDisplay() needs the pages and controls to be complete.
    display = { this, [this](double now) { followDisplay(now); } };
}

Editor::~Editor()
{
    // Goes first, so that no refresh reaches the pages while they are being taken down.
    display = {};
    letGo();
    for (auto& each : pages)      // their views and callbacks use the controls
        each = nullptr;
    processor.reportFinishedWork(true);
    setLookAndFeel(nullptr);
}

// Follows the pictures of the display, which the window is painted with, instead of a timer that would wake the
// computer in between. A host shows the window by showing its parent, which tells this component nothing: so each time
// it looks whether anyone sees it.
void Editor::followDisplay(double now)
{
    constexpr double interval = 1.0 / 60.0, tolerance = 0.003;      // seconds
    // The tolerance lets a picture that comes slightly early count as due. At 120 Hz every second
    // picture refreshes.
    if (now < nextRefresh - tolerance)
        return;
    // Steps along a fixed grid instead of from now, so that at 144 Hz the average stays near 60 a
    // second. After a pause the grid is pulled up to one interval behind now, so the missed
    // refreshes are not made up one by one.
    nextRefresh = std::max(nextRefresh, now - interval) + interval;
    if (isShowing())
        refreshEditor();
}

// ---- Controls

void Editor::add(const ControlRow& row)
{
    std::unique_ptr<Control> made;
    // A new kind needs a case here: without one, made stays empty and control() dereferences null.
    switch (row.kind)
    {
        case ControlRow::Kind::fader:    made = std::make_unique<Fader>(*this, row); break;
        case ControlRow::Kind::choice:
        case ControlRow::Kind::selector: made = std::make_unique<Choice>(*this, row); break;
        case ControlRow::Kind::toggle:
        case ControlRow::Kind::latch:
        case ControlRow::Kind::button:   made = std::make_unique<Button>(*this, row); break;
        case ControlRow::Kind::caption:
        case ControlRow::Kind::heading:  made = std::make_unique<Caption>(*this, row); break;
    }
    if (!controls.emplace(row.name, std::move(made)).second)
        throw std::logic_error("two controls are named " + std::string(row.name));
    // faders and switchedControls keep plain pointers to what the map owns, so a control must not
    // leave the map while they are in use.
    if (auto* const newFader = dynamic_cast<Fader*>(&control(row.name)))
        faders.push_back(newFader);
    if (row.enabled != nullptr)
        switchedControls.emplace_back(&control(row.name), row.enabled);
}

void Editor::add(std::span<const ControlRow> rows)
{
    for (const ControlRow& row : rows)
        add(row);
}

Control& Editor::control(std::string_view name) const
{
    const auto found = controls.find(name);
    if (found == controls.end())
        throw std::out_of_range("no control is named " + std::string(name));
    return *found->second;
}

void Editor::addHeader()
{
    add(header);
    caption("takeTime").setFont(textFont(12.0f, true));
    caption("takeTime").setJustificationType(juce::Justification::centredRight);

    button("guide").onClick = [this]
    {
        guideOpen = guideChosen = true;
        relayout();
    };
    button("particleLab").onClick = [this] { choosePage(Lab::particles); };
    button("waveTank").onClick = [this] { choosePage(Lab::waves); };
    button("soundWaves").onClick = [this] { choosePage(Lab::sound); };
    button("experiments").onClick = [this] { choosePage(Lab::workshop); };
    button("browse").onClick = [this] { library.browse(); };
    button("about").onClick = [this] { library.showAbout(); };
    // Either button stops its own activity and otherwise starts it. The state is asked of the
    // processor at the click, since the editor's copy in take may be a refresh old. The handlers
    // below capture press by value because it ends with this method.
    const auto press = [this](TakeState underWay, TakeCommand command)
    {
        processor.commandTake(processor.takeStatus().state == underWay ? TakeCommand::stop : command);
    };
    button("record").onClick = [press] { press(TakeState::recording, TakeCommand::record); };
    button("replay").onClick = [press] { press(TakeState::replaying, TakeCommand::replay); };
    button("resetDefaults").onClick = [this]
    {
        processor.resetExperiment();
        if (Page* const shown = page())
            shown->resetView();
    };
}

// ---- Pages

void Editor::choosePage(Lab next)
{
    processor.writeParameter("lab", next == Lab::waves ? 1.0f : 0.0f);
    processor.writeParameter("workshopActive", next == Lab::workshop ? 1.0f : 0.0f);
    processor.writeParameter("soundWavesActive", next == Lab::sound ? 1.0f : 0.0f);
    refreshEditor();
}

// What the player chose in the library.
void Editor::open(const Experiment& chosen)
{
    if (isReplaying())                     // the window shows what was recorded
        return;
    choosePage(chosen.lab);
    switch (chosen.lab)
    {
        case Lab::particles: processor.loadScene((Scene) chosen.number); break;
        case Lab::waves:     processor.writeParameter("waveExperiment", (float) chosen.number); break;
        case Lab::sound:     openSound(chosen); break;
        case Lab::workshop:  openRoom(chosen); break;
    }
    refreshEditor();
    relayout();
}

void Editor::openSound(const Experiment& chosen)
{
    // Number 0 turns effects and guide off, 1 turns on the guide alone, 2 turns on both. A
    // negative variant leaves the demo as it is.
    button("soundEffects").show(chosen.number == 2);
    processor.writeParameter("soundGuide", chosen.number > 0 ? 1.0f : 0.0f);
    // Item i has the ID i + 1. The synchronous notice makes the box's listeners act before open()
    // refreshes.
    if (chosen.variant >= 0)
        choice("soundDemo").box.setSelectedId(chosen.variant + 1, juce::sendNotificationSync);
}

void Editor::openRoom(const Experiment& chosen)
{
    processor.openRoom((WorkshopMode) chosen.number);
    if (chosen.variant < 0)
        return;
    // The machines stand in two lists, because the second came later.
    constexpr int firstList = 3;
    if (chosen.variant < firstList)
        processor.writeParameter("mechanicStyle", (float) chosen.variant);
    // Variants 0 to 2 write 0 here, which leaves the first list in force; variant 3 becomes 1 and
    // variant 5 becomes 3. Those leave mechanicStyle untouched.
    processor.writeParameter("coupledMode", (float) std::max(chosen.variant + 1 - firstList, 0));
}

// On Linux the key comes with the code of the small letter.
bool Editor::keyPressed(const juce::KeyPress& key)
{
    const bool isF = key.getKeyCode() == 'F' || key.getKeyCode() == 'f';
    if (!isF || !key.getModifiers().isCommandDown())
        return false;
    if (!isReplaying())
        library.browse();
    return true;                           // else the host might open a search of its own
}

// ---- Refresh

void Editor::refreshEditor()
{
    processor.reportFinishedWork();
    pullSnapshot();
    const TakeStatus takeBefore = std::exchange(take, processor.takeStatus());
    // Compares the states before and after, so a recording that ends without a click on the button
    // is saved too.
    if (takeBefore.state == TakeState::recording && take.state != TakeState::recording)
        processor.saveTake();    // now, so that the host need not wait for it
    // The start and the end of a replay count as a change of page even within the same lab. The
    // old page is left before lab moves on.
    if (const Lab next = chosenLab(); next != lab || isReplaying() != takeBefore.isReplaying())
    {
        if (Page* const left = page())
            left->leave();
        question.close();
        lab = next;
        relayout();
    }
    refreshTake();
    refreshSharedControls();
    if (Page* const shown = page())
    {
        if (!isReplaying())
            shown->refresh();
        shown->refreshView();
    }
    followConditions();
    showValues();
    if (labGuide.isVisible())
        updateGuide();
}

void Editor::refreshTake()
{
    const bool recording = take.state == TakeState::recording;
    button("record").setButtonText(recording ? "Stop rec" : "Record");
    button("record").show(recording);
    button("replay").setButtonText(isReplaying() ? "Stop play" : "Replay");
    button("replay").show(isReplaying());
    // Stays enabled during a replay, since the same button stops it.
    button("replay").setEnabled(isReplaying() || take.canReplay());
    caption("takeTime").show(describe(take));

    // Matches open() and keyPressed(), which open nothing during a replay either.
    for (const char* name : { "particleLab", "waveTank", "soundWaves", "experiments", "browse" })
        button(name).setEnabled(!isReplaying());
    fader("globalTime").enable(!isReplaying());
}

void Editor::followConditions()
{
    for (const auto& [switched, condition] : switchedControls)
        switched->enable(condition(*this));
    // Each row keeps the answer its condition gave at the last layout; one that differs is enough
    // for a new one. relayout() has to store the new answers, or every refresh would lay out
    // again.
    if (std::any_of(rowConditions.begin(), rowConditions.end(),
                    [this](const auto& row) { return row.first(*this) != row.second; }))
        relayout();
}

void Editor::pullSnapshot()
{
    if (!processor.read(*latest, &snapshotVersion))
        return;
    // Hidden pages are updated as well, so that one has the latest state the moment it is chosen.
    for (auto& each : pages)
        if (each != nullptr)
            each->update(*latest);
}

void Editor::showValues()
{
    // Asked anew at each refresh, which catches changes from the host as well as the player's. A
    // readout in which the player is typing is left alone by showText().
    for (Fader* const each : faders)
        if (each->readout.isVisible())
            each->showValue();
}

void Editor::updateGuide()
{
    if (const Page* const shown = page())
    {
        const Page::Guide guide = shown->guide();
        labGuide.setArticle(guide.title, *guide.article);
    }
}

// The caller owns the new editor and deletes it, as JUCE prescribes.
juce::AudioProcessorEditor* Processor::createEditor() { return new Editor(*this); }
} // namespace kelmo
