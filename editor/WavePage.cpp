// The Wave Tank in the window: the water, what stirs it, and where one listens to it.
#include "editor/Editor.h"
#include "editor/Tank.h"
#include "editor/WaveControls.h"
#include "editor/WaveScope.h"
#include "sound/Pitch.h"
#include "world/WaveParameters.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
using Area = juce::Rectangle<int>;

// ---- What the rows of the control column depend on

WaveExperiment experiment(const Editor& editor) { return (WaveExperiment) editor.chosen("waveExperiment"); }
// Goes by the chooser, not by what a replay shows. For that there is shownExperiment in WavePage.
bool isPlate(const Editor& editor) { return experiment(editor) == WaveExperiment::chladniPlate; }
bool isWater(const Editor& editor) { return !isPlate(editor); }
bool hasSlits(const Editor& editor)
{
    return experiment(editor) == WaveExperiment::singleSlit || experiment(editor) == WaveExperiment::doubleSlit;
}
// The switch can stay on while a plate is chosen, so the test for water has to come with it.
// Otherwise the rows for height and gravity would appear beside a plate.
bool dropsSpheres(const Editor& editor) { return isWater(editor) && editor.isOn("dropSpheres"); }
bool movesSource(const Editor& editor)
{
    return isWater(editor) && (Exciter) editor.chosen("waveSource") == Exciter::movingTone;
}
bool isAslant(const Editor& editor) { return editor.chosen("waveView") == 1; }
bool isPlanar(const Editor& editor) { return !isAslant(editor); }
bool showsGrains(const Editor& editor) { return isPlate(editor) && editor.isOn("waveGrains"); }
std::uint32_t pickupsOf(const Editor& editor)          // a bit for each
{
    // The mask is stored as a number among the parameters. The bits of L and R are added here, so
    // they count as present whatever was stored, and refreshPickups relies on that to find an end.
    return (std::uint32_t) editor.processor.storedValue("pickupMask") | WaveLab::stereoPickups;
}
// The rows take a plain function of the editor as their condition, so the pickup has to be a
// template argument. The shift binds tighter than the &: a mask of 7 gives 7 >> 2 & 1 = 1 for
// pickup 2, a mask of 3 gives 0.
template <int pickup> bool hasPickup(const Editor& editor) { return (pickupsOf(editor) >> pickup & 1) != 0; }

// Each row gives its height in px, its controls, the condition under which it appears and the gap
// between its controls. Rows without controls are mere space, and they carry the condition of
// their neighbours so that no hole stays behind when those go. A condition that hangs on a new
// control also needs a relayout when that control changes, as the constructor sets up.
constexpr LayoutRow tankRows[] = {
    { 57, { "tank", "tankWall" } },
    { 57, { "waveSource", "waveExperiment" } },
    { 48, { "wavePairPhase", "wavePairSpread" }, isWater, 9 },
    { 7, {}, isWater },
    { 27, { "dropSpheres" }, isWater },
    { 5, {}, isWater },
    { 18, { "gravityCaption" }, dropsSpheres },
    { 29, { "gravityReference" }, dropsSpheres },
    { 5, {}, dropsSpheres },
    { 37, { "dropHeight", "gravity" }, dropsSpheres, 10 },
    { 35, { "dropLimit" }, dropsSpheres },
    { 36, { "plateHz" }, isPlate },
    { 36, { "waveSpeed" }, isWater },
    { 36, { "waveDamp" } },
    { 35, { "dispersion" }, isWater },
    { 35, { "slitWidth" }, hasSlits },
    { 35, { "sourceSpeed" }, movesSource },
};
// The experiment, the geometry and the plate frequency stand among the tank rows too. They are the
// same controls, placed in whichever section is open.
constexpr LayoutRow surfaceRows[] = {
    { 56, { "waveExperiment" } },
    { 56, { "tank" }, isWater },
    { 56, { "waveView" } },
    { 44, { "waveTilt" }, isAslant },
    { 44, { "waveRelief" }, isAslant },
    { 44, { "waveContrast" } },
    { 26, { "waveContours" }, isPlanar },
    { 6, {}, isPlanar },
    { 44, { "plateHz" }, isPlate },
    { 26, { "plateSustain" }, isPlate },
    { 6, {}, isPlate },
    { 26, { "waveGrains" }, isPlate },
    { 6, {}, showsGrains },
    { 25, { "scatterGrains" }, showsGrains },
    { 25, { "grainCount" }, showsGrains },
    { 8 },
    { 26, { "evtPickupCrest" } },
    { 6, {}, isPlate },
    { 26, { "evtGrainSettled" }, isPlate },
};
constexpr LayoutRow oscillatorRows[] = {
    { 34, { "startBurst" } },
    { 10 },
    { 28, { "inPhase", "oppositePhase" } },
    { 10 },
    { 43, { "waveOscHz" } },
    { 43, { "waveOscPhase" } },
    { 43, { "waveOscDuration" } },
    { 43, { "waveOscALevel" } },
    { 43, { "waveOscBLevel" } },
};
constexpr LayoutRow pickupRows[] = {
    { 29, { "chosenPickup" } },
    { 7 },
    { 27, { "addPickup", "removePickup" } },
    { 17 },
    { 44, { "pickupLGain" } },
    { 44, { "pickupLPan" } },
    { 44, { "pickupLNote" } },
    { 5 },
    { 29, { "crestRouting" } },
};
// The switches for the crests of C and D come and go with these pickups. refreshPickups asks for a
// new layout when the mask changes, since no click on this page need have caused it.
constexpr LayoutRow soundRows[] = {
    { 50, { "instrument" } },
    { 34, { "gain" } },
    { 34, { "waveEventMix" } },
    { 34, { "pickupMix" } },
    { 34, { "waveSurfaceMix" }, isWater },
    { 34, { "wavePitch" }, isWater },
    { 34, { "waveSensitivity" } },
    { 34, { "waveCrest" } },
    { 2 },
    { 20, { "audibleEvents" } },
    inPairs(eventSwitches(Contact::drop, Contact::cancel)),
    inPairs(eventSwitch(Contact::pickupCrest)),
    inPairs(eventSwitch(Contact::grainSettled, isPlate)),
    inPairs(eventSwitch(Contact::pickupCrestC, hasPickup<2>)),
    inPairs(eventSwitch(Contact::pickupCrestD, hasPickup<3>)),
};
// These rows add up to 27 + 5 + 29 = 61 px, which layoutRouting counts on when it reserves its
// foot.
constexpr LayoutRow poseRows[] = {
    { 27, { "poseSlot", { "renamePose", 69 } }, nullptr, 5 },
    { 5 },
    { 29, { "savePose", "recallPose" }, nullptr, 5 },
};

// The page keeps hardly any state of its own: the open section, the pickups as last listed and the
// place of the caption. All else is read from the editor's controls and the processor. A click
// mostly writes a parameter or asks for a relayout, and the refresh methods then bring buttons,
// lists and tank into line, so that a change from elsewhere shows in the same way.
class WavePage : public Page
{
public:
    explicit WavePage(Editor&);

    void layoutView() override;
    void layout(Area buttons) override;
    void paint(juce::Graphics&) override;
    void update(const Snapshot&) override;
    void refresh() override;
    void refreshView() override;
    void leave() override { tank.letGo(); }

    Guide guide() const override
    {
        const WaveExperiment shown = shownExperiment();
        return { waveExperimentNames[(int) shown], experimentGuide::waves(shown) };
    }
    bool makesEvent(Contact type) const override { return isWaveEvent(type); }

private:
    // The values are indexes into tabs, so both must keep the same order. The assertion below
    // compares only their number, which is why count has to stay last.
    enum class Section { tank, surface, oscillators, pickups, sound, routing, count };
    struct Tab
    {
        const char* button;
        int width;                         // px
        const char* caption;
    };
    // The widths make 222 px, and with a gap of 3 px between neighbours the row needs 237. A wider
    // tab has to take its room from another or from the column.
    static constexpr Tab tabs[] = {
        { "tankTab", 30, "WAVE TANK" },
        { "surfaceTab", 40, "WAVE SURFACE" },
        { "oscillatorTab", 31, "WAVE OSCILLATORS" },
        { "pickupTab", 43, "PICKUPS" },
        { "waveSoundTab", 35, "RESONANCE" },
        { "waveRoutingTab", 43, "ROUTING" },
    };
    static_assert(std::size(tabs) == (std::size_t) Section::count);

    void bindTabs();
    void bindOscillators();
    void bindPickups();
    void show(Section);

    void layoutButtons(Area);
    void layoutTabs(Area);
    void layoutSection(Area);
    void layoutRouting(Area);

    void selectPickup(int pickup);
    void addPickup();
    void listPickups();
    void refreshPickups();
    void refreshOscillators();
    void refreshTank();
    // Among pickups and oscillators a press on the water has another meaning, so drawing rests
    // there even if its switch is still on.
    bool canDraw() const { return isWater(editor) && section != Section::pickups && section != Section::oscillators; }
    WaveExperiment shownExperiment() const
    {
        // A replay brings its own experiment, which may differ from the chooser's. Without a
        // replay, a chooser with nothing chosen gives a negative value, and this is raised to 0
        // because guide uses the result as an index.
        return editor.isReplaying() ? editor.snapshot().waveExperiment
                                    : (WaveExperiment) std::max(editor.chosen("waveExperiment"), 0);
    }

    Tank tank;
    WaveScope scope;
    Section section = Section::tank;
    // Starts at 0, which pickupsOf cannot return, so the first refresh finds a difference and
    // fills the list.
    std::uint32_t pickupMask = 0;          // as it was listed last
    Area columnCaption;
};

WavePage::WavePage(Editor& window) : Page(window), tank(window.processor)
{
    editor.addChildComponent(tank);
    editor.addChildComponent(scope);
    // Has to come before the lines below, which look the controls up by their ids.
    editor.add(waveControls);
    editor.caption("grainCount").setFont(textFont(12.0f, true));
    editor.caption("grainCount").setColour(juce::Label::textColourId, palette::accent);

    const auto relayout = [this] { editor.relayout(); };
    // These choosers and the switches below decide which rows appear or how the view is divided,
    // so a new value needs a new layout. Controls that change the picture alone, such as the
    // contours, are missing here because refreshView reads them anyway.
    for (const char* name : { "waveExperiment", "waveSource", "waveView" })
        editor.choice(name).onChange = relayout;
    for (const char* name : { "measure", "dropSpheres", "waveGrains" })
        editor.button(name).onClick = relayout;
    bindTabs();
    bindOscillators();
    bindPickups();
}

void WavePage::bindTabs()
{
    // The button itself says no more than "Osc.", so the full word is set as its title, which
    // screen readers use.
    editor.button("oscillatorTab").setTitle("Oscillators");
    for (int tab = 0; tab < (int) Section::count; ++tab)
        editor.button(tabs[tab].button).onClick = [this, tab] { show((Section) tab); };
}

// The oscillators are a section that a second press closes.
void WavePage::show(Section next)
{
    // With the oscillators open, a second press leads back to the tank. Any other tab that is
    // pressed twice just stays open.
    section = next == Section::oscillators && section == next ? Section::tank : next;
    // Both sections are about heights at the pickups, so the scope is opened with them. It must
    // happen before the relayout, where layoutView reads this switch. Leaving the section does not
    // close the scope again.
    if (section == Section::oscillators || section == Section::pickups)
        editor.button("measure").show(true);
    editor.relayout();
}

// ---- Layout

void WavePage::layout(Area buttons)
{
    layoutButtons(buttons);

    // Fixed parts are cut off first, from the top and the bottom, and the section gets what
    // remains. They take 32 + 9 + 29 above and 32 + 8 below, with 13 px of margin all round: a
    // column 700 px high leaves 700 - 26 - 110 = 564 for the rows.
    Area column = editor.controlColumn.reduced(13);
    layoutTabs(column.removeFromTop(32));
    column.removeFromTop(9);
    columnCaption = column.removeFromTop(29);
    Area foot = column.removeFromBottom(32);
    constexpr LayoutRow outputs[] = { { 32, { "audio", "midi" }, nullptr, 8 } };
    editor.place(outputs, foot);
    column.removeFromBottom(8);
    layoutSection(column);
}

void WavePage::layoutView()
{
    // Oscillators need water. Their tab is disabled for a plate, but the section may already be
    // open when the plate is chosen. As layout and paint go by section too, it has to change
    // before they run.
    if (isPlate(editor) && section == Section::oscillators)
        section = Section::tank;
    Area area = editor.viewArea;
    if (editor.isOn("measure"))
    {
        // The scope gets a third of the height, but at least 176 px and at most 212. In a view of
        // 600 px it takes 200, and after the gap of 8 the tank has 392. The two cases meet at 528,
        // whose third is 176, so nothing jumps while the window is resized.
        scope.setBounds(area.removeFromBottom(area.getHeight() < 528 ? 176 : std::min(area.getHeight() / 3, 212)));
        scope.setVisible(true);
        area.removeFromBottom(8);
    }
    tank.setBounds(area);
    tank.setVisible(true);
    editor.restWhileReplaying(tank);
    tank.pickupMode = section == Section::pickups && !editor.isReplaying();
    const bool placesOscillators = section == Section::oscillators && !editor.isReplaying();
    // Lets go only at the moment when placing ends, and before the flag changes, so that whatever
    // was held in oscillator mode does not outlast it.
    if (tank.oscillatorMode && !placesOscillators)
        tank.letGo();
    tank.oscillatorMode = placesOscillators;
}

void WavePage::layoutButtons(Area row)
{
    constexpr LayoutRow walls[] = { { 28, { { "drawTankWall", 55 }, { "clearTankWalls", 104 } }, isWater, 7 } };
    constexpr LayoutRow measure[] = { { 28, { { "measure", 79 } } } };
    constexpr LayoutRow waves[] = { { 28, { { "clearWaves", 94 }, { "excitePair", 99 }, { "run", 70 } }, nullptr, 6 } };
    // The widths and gaps repeat those of the rows above, 275 px here and 166 on the left. Whoever
    // changes a button must change the sum as well. The left part is cut off even when a plate
    // hides its buttons, so Measure keeps its place.
    Area right = row.removeFromRight(94 + 6 + 99 + 6 + 70);
    editor.place(waves, right);
    row.removeFromLeft(2);
    Area left = row.removeFromLeft(55 + 7 + 104);
    editor.place(walls, left);
    row.removeFromLeft(7);
    editor.place(measure, row);
}

void WavePage::layoutTabs(Area row)
{
    for (int tab = 0; tab < (int) Section::count; ++tab)
    {
        editor.button(tabs[tab].button).place(row.removeFromLeft(tabs[tab].width));
        editor.button(tabs[tab].button).show(section == (Section) tab);
        row.removeFromLeft(3);
    }
}

void WavePage::layoutSection(Area column)
{
    switch (section)
    {
        case Section::surface:     editor.place(surfaceRows, column); break;
        case Section::oscillators: editor.place(oscillatorRows, column); break;
        case Section::pickups:     editor.place(pickupRows, column); break;
        case Section::sound:       editor.place(soundRows, column); break;
        case Section::routing:     layoutRouting(column); break;
        default:                   editor.place(tankRows, column); break;
    }
}

void WavePage::layoutRouting(Area column)
{
    // The foot is 25 for the button, 4 of space and 61 for the pose rows. It is cut off first
    // because the event routing takes all that is left of the column.
    Area foot = column.removeFromBottom(90);
    editor.placeEventRouting(column);
    editor.button("manualSlow").place(foot.removeFromTop(25).removeFromRight(74));
    foot.removeFromTop(4);
    editor.place(poseRows, foot);
}

void WavePage::paint(juce::Graphics& g)
{
    write(g, tabs[(int) section].caption, columnCaption, tracked(11.0f), palette::cyan);
}

// ---- Oscillators

void WavePage::bindOscillators()
{
    // Writes the parameter and leaves the button's look alone. refreshOscillators lights it from
    // the stored value, so the fader or a host that sets the same phase lights it too.
    editor.button("inPhase").onClick = [this] { editor.processor.writeParameter("waveOscPhase", 0.0f); };
    editor.button("oppositePhase").onClick = [this] { editor.processor.writeParameter("waveOscPhase", 180.0f); };
}

void WavePage::refreshOscillators()
{
    // Rounded to whole degrees, so that 179.6 still counts as opposite. A phase of -180 is the
    // same as 180, hence the absolute value.
    const int phase = juce::roundToInt(editor.processor.storedValue("waveOscPhase"));
    editor.button("inPhase").show(phase == 0);
    editor.button("oppositePhase").show(std::abs(phase) == 180);
    editor.button("startBurst").setEnabled(editor.isOn("run"));
}

// ---- Pickups

void WavePage::bindPickups()
{
    // A click in the tank and a choice in the list both end in selectPickup, which keeps tank,
    // list and faders on the same pickup.
    tank.onPickupChosen = [this](int pickup) { selectPickup(pickup); };
    editor.choice("chosenPickup").onChange = [this]
    {
        if (const int pickup = editor.chosen("chosenPickup"); pickup >= 0)
            selectPickup(pickup);
    };
    editor.button("addPickup").onClick = [this] { addPickup(); };
    // The selection is left as it is here. Once the mask lacks this pickup, refreshPickups moves
    // on to L.
    editor.button("removePickup").onClick = [this] { editor.processor.setWavePickup(tank.selectedPickup, {}, false); };
    editor.button("crestRouting").onClick = [this]
    {
        // The routing section has to be open before one of its routes can be shown.
        show(Section::routing);
        editor.showEventRoute(WaveSurface::crestEvents[(std::size_t) tank.selectedPickup]);
    };
}

void WavePage::selectPickup(int pickup)
{
    // Columns 2 to 4 are level, pan and crest note. The faders keep the ids from row 0, those of
    // pickup L, and are attached to the same columns of the chosen row. The comparison needs the
    // old selection, so selectedPickup may not be set before this.
    if (pickup != tank.selectedPickup)
        for (const int column : { 2, 3, 4 })
            editor.fader(pickupParameters[0][column]).attach(pickupParameters[pickup][column]);
    tank.selectedPickup = pickup;
    refreshPickups();
}

void WavePage::addPickup()
{
    const int pickup = tank.freePickup();
    if (pickup < 0)
        return;
    // A parameter gives its default as a share between 0 and 1. The tank wants a position in the
    // parameter's own units, so it is converted. Columns 0 and 1 are the two coordinates.
    const auto initial = [&](int column)
    {
        const auto& parameter = *editor.processor.parameters.getParameter(pickupParameters[pickup][column]);
        return parameter.convertFrom0to1(parameter.getDefaultValue());
    };
    tank.addPickupAt({ initial(0), initial(1) });
}

void WavePage::refreshPickups()
{
    const std::uint32_t mask = pickupsOf(editor);
    // The mask is stored before the list is built, because listPickups reads the member. It also
    // keeps a nested refresh from listing everything again.
    if (mask != pickupMask)
    {
        pickupMask = mask;
        listPickups();
        editor.relayout();                 // the extra ones bring switches for their events
    }
    // The selected pickup has gone, for instance C when the mask falls from 7 to 3: 3 >> 2 & 1 is
    // 0. selectPickup calls this method once more, but pickup 0 is in every mask, so the second
    // call gets past this line.
    if ((mask >> tank.selectedPickup & 1) == 0)
        return selectPickup(0);

    const bool isExtra = tank.selectedPickup >= 2;
    editor.choice("chosenPickup").show(tank.selectedPickup);
    editor.button("addPickup").setEnabled(tank.freePickup() >= 0);
    editor.button("removePickup").setEnabled(isExtra);
    editor.button("crestRouting").setButtonText(isExtra ? "Crest event routing" : "L/R crest routing");
}

void WavePage::listPickups()
{
    // Cleared without a notification, as onChange would otherwise select a pickup while the list
    // is half built. An item's id is its pickup plus 1 because a ComboBox keeps 0 for "nothing
    // chosen": L, R and D get 1, 2 and 4.
    juce::ComboBox& list = editor.choice("chosenPickup").box;
    list.clear(juce::dontSendNotification);
    for (int pickup = 0; pickup < WaveLab::pickupCount; ++pickup)
        if ((pickupMask >> pickup & 1) != 0)
            list.addItem(juce::String("Pickup ") + pickupParameters[pickup][5], pickup + 1);
}

// ---- Refresh

void WavePage::update(const Snapshot& snapshot)
{
    // A snapshot of another lab has nothing for the tank to show, so the tank keeps its last
    // picture.
    if (snapshot.lab == Lab::waves)
        tank.update(snapshot);
}

void WavePage::refresh()
{
    // The pickups go first, since they can change the selection and the layout.
    refreshPickups();
    refreshOscillators();
    refreshTank();
}

void WavePage::refreshTank()
{
    const bool water = isWater(editor);
    editor.button("drawTankWall").setEnabled(canDraw());
    editor.button("oscillatorTab").setEnabled(water);
    editor.choice("tank").enable(water);                       // a plate is square, and its drive shakes all of it
    editor.choice("waveSource").enable(water);
    editor.caption("grainCount").show(juce::String(tank.grainsAtNodes()) + " grains at nodes");
}

void WavePage::refreshView()
{
    const auto value = [this](const char* id) { return (float) editor.fader(id).slider.getValue(); };
    tank.drawBarrier = canDraw() && editor.isOn("drawTankWall");
    tank.dropMode = dropsSpheres(editor);
    tank.beadView = isAslant(editor);
    // Goes by the experiment that is shown, so that a replayed plate has its grains even if the
    // chooser stands on water.
    tank.showGrains = shownExperiment() == WaveExperiment::chladniPlate && editor.isOn("waveGrains");
    tank.tilt = value("waveTilt");
    tank.relief = value("waveRelief");
    tank.contrast = value("waveContrast");
    tank.contours = editor.isOn("waveContours");
    // Comes after all the fields above, so that the tank is refreshed with one consistent set of
    // them.
    tank.refresh();
    // A hidden scope does not fetch the record. When it appears again, the next call brings it up
    // to date.
    if (scope.isVisible())
        scope.update(editor.processor);
}
} // namespace

std::unique_ptr<Page> makeWavePage(Editor& editor) { return std::make_unique<WavePage>(editor); }
} // namespace kelmo
