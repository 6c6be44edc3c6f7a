// The Particle Lab in the window: its experiments, the forces and walls of its world, and the spheres themselves.
#include "editor/Editor.h"
#include "editor/NewExperiment.h"
#include "editor/ParticleControls.h"
#include "editor/ParticleLayout.h"
#include "editor/Stage.h"

#include <algorithm>

namespace kelmo
{
using juce::String;
using Area = juce::Rectangle<int>;
using namespace particleLayout;

// Ties the control table and the layout rows to the processor and the stage. The page keeps what
// is open (tab, rules view, routing view), while the controls are reached through the editor by
// name. A click changes that state and asks for a new layout, which places the rows that fit.
// refresh() brings the controls in line with the processor and starts a new layout when one of
// choices() has changed; refreshView() hands the switches that concern the picture to the stage.
class ParticlePage : public Page
{
public:
    explicit ParticlePage(Editor&);
    ~ParticlePage() override;

    void layoutView() override;
    void layout(Area buttons) override;
    void paint(juce::Graphics&) override;
    void update(const Snapshot& snapshot) override { stage.update(snapshot); }
    void refresh() override;
    void refreshView() override;
    void leave() override { stage.letGo(); }

    Guide guide() const override
    {
        const Scene scene = editor.shownScene();
        return { utf8(sceneNames[(int) scene]), experimentGuide::particles(scene) };
    }
    const char* headerChooser() const override { return "scene"; }
    // Relies on the order of Contact: every kind up to curveCross belongs to this page, and later
    // ones don't.
    bool makesEvent(Contact contact) const override { return contact <= Contact::curveCross; }

private:
    void bindViews();
    void bindFamilies();
    void bindActions();
    void holdRewind(bool down);

    void layoutTransport(Area buttons);
    void layoutRules(Area);
    void layoutRouting(Area);
    const char* caption() const;

    void refreshGravityStatus();
    void refreshFigures();
    Area figureArea() const;
    // What decides which rows show. When it changes, the page is laid out anew.
    std::array<int, 4> choices() const
    {
        // Every value read by a test in ParticleLayout.h has to be in this list, otherwise rows
        // would stay as they were until something else caused a layout.
        return { (int) editor.processor.currentScene(), editor.chosen("field"), editor.chosen("bodyEditRole"),
                 editor.chosen("escapeGate") };
    }

    Stage stage { editor.processor };
    Tab tab = Tab::physics;
    Rules rules = Rules::environment;
    bool motionView = false;                // on the Routing tab, in place of the events' routes
    bool spherePhysicsView = false;         // in the motion view: the sphere itself, not what its motion controls
    // The choices at the last layout. layout() writes them and refresh() compares against them.
    std::array<int, 4> shownChoices {};
    std::array<String, 3> figures;          // spheres, impacts and the last note, as they are painted
    // What the processor has last accepted, which may lag behind the button when a post fails.
    bool rewinding = false;
};

std::unique_ptr<Page> makeParticlePage(Editor& editor) { return std::make_unique<ParticlePage>(editor); }

// ---- Controls

ParticlePage::ParticlePage(Editor& window) : Page(window)
{
    // Has to come first: the lines below and the three bind methods look up controls that this
    // call creates.
    editor.add(particleControls::rows);
    // Added without being made visible; layoutView() shows it once it has its bounds.
    editor.addChildComponent(stage);
    // The label in the table is too long for a button that shares its row with "Fission".
    editor.button("fuse").setButtonText("Fusion");
    editor.caption("gravityStatus").setFont(textFont(11.5f, true));
    editor.caption("gravityStatus").setColour(juce::Label::textColourId, palette::accent);
    bindViews();
    bindFamilies();
    bindActions();
}

ParticlePage::~ParticlePage()
{
    // The callback holds a pointer to this page, so it is taken away first; a change of the
    // button's state can then no longer reach a page that is being destroyed.
    editor.button("rewind").onStateChange = nullptr;
    // If the page goes while the button is held, the release would never arrive and the replay
    // would be left running. Does nothing when no rewind is under way.
    holdRewind(false);
    if (editor.isOn("vectors"))             // nobody looks at the forces any more
        editor.processor.post({ .kind = ActionKind::showForces });
}

void ParticlePage::bindViews()
{
    // The view is copied into each callback, so a click needs no search through the table. The
    // same holds for the rules views below.
    for (const auto& each : tabs)
        editor.button(each.name).onClick = [this, view = each.view]
        {
            tab = view;
            editor.relayout();
        };
    for (const auto& each : rulesViews)
        editor.button(each.name).onClick = [this, view = each.view]
        {
            rules = view;
            editor.relayout();
        };
    // The flag outlives a change of tab, so coming back to Routing shows the same view as before.
    // spherePhysicsView is kept in the same way.
    editor.button("motionRouting").onClick = [this]
    {
        motionView = !motionView;
        editor.relayout();
    };
    editor.button("spherePhysics").onClick = [this]
    {
        spherePhysicsView = !spherePhysicsView;
        editor.relayout();
    };
}

// One set of controls for all members of a family, and a chooser that points it at one.
void ParticlePage::bindFamilies()
{
    editor.choice("boundarySide").onChange = [this]
    {
        // The chooser counts from zero, the parameters from one: "Side 3" is index 2 and leads to
        // wallNote3, sideResponse3, sideMaterial3 and sideVoicing3.
        const String side(editor.chosen("boundarySide") + 1);
        editor.fader("wallNote1").attach("wallNote" + side);
        // The control is looked up under its fixed name ending in 1; what changes is the parameter
        // it is attached to.
        for (const std::string family : { "sideResponse", "sideMaterial", "sideVoicing" })
            editor.choice(family + "1").attach(String(family) + side);
    };
    editor.choice("windZone").onChange = [this]
    {
        const int zone = editor.chosen("windZone");
        // Row 0 of the table serves twice: its entries are the names of the faders and also the
        // parameters of the first zone. With zone B chosen, the fader named by [0][i] is attached
        // to [1][i].
        for (int i = 0; i < 6; ++i)
            editor.fader(windParameters[0][i]).attach(windParameters[zone][i]);
        editor.fader("windNote1").attach("windNote" + String(zone + 1));
    };
    editor.choice("orbitalCentre").onChange = [this]
    {
        editor.fader("sunAWeight").attach(sunWeightParameters[editor.chosen("orbitalCentre")]);
    };
    // Re-points the instrument alone. The registers have a fader for each gate, and the right one
    // appears because escapeGate is among choices().
    editor.choice("escapeGate").onChange = [this]
    {
        editor.choice("innerGateTimbre").attach(gateTimbreParameters[editor.chosen("escapeGate")]);
    };
}

void ParticlePage::bindActions()
{
    Processor& processor = editor.processor;
    editor.choice("scene").onChange = [this, &processor]
    {
        // A negative index means that no entry is chosen, and it must not be cast to a Scene.
        if (const int scene = editor.chosen("scene"); scene >= 0)
            processor.loadScene((Scene) scene);
    };
    editor.button("newExperiment").onClick = [&processor] { startNewExperiment(processor); };
    editor.button("pointDown").onClick = [this, &processor]
    {
        // Changes the values behind the controls, so the editor is refreshed at once instead of
        // showing the old angle and status until later.
        processor.fixGravityDirection();
        editor.refreshEditor();
    };
    editor.button("vectors").onClick = [this, &processor]
    {
        processor.post({ .kind = ActionKind::showForces, .argument = editor.isOn("vectors") });
    };
    // A state change is reported for press and release, which a click callback would not tell
    // apart, but also when the mouse enters or leaves. holdRewind() filters out the reports that
    // change nothing.
    editor.button("rewind").onStateChange = [this] { holdRewind(editor.button("rewind").isDown()); };
}

// A full queue takes nothing: then the next move of the mouse over the button tries again.
void ParticlePage::holdRewind(bool down)
{
    // The first comparison keeps a state from being posted twice. The flag moves only after a
    // successful post: if a stop is refused, rewinding stays true and the next call with false
    // posts it again.
    if (down != rewinding
        && editor.processor.post({ .kind = down ? ActionKind::startRewind : ActionKind::stopRewind }))
        rewinding = down;
}

// ---- Layout

void ParticlePage::layoutView()
{
    stage.setBounds(editor.viewArea);
    stage.setVisible(true);
    editor.restWhileReplaying(stage);
}

void ParticlePage::layout(Area buttons)
{
    // Recorded at the start of each layout, so that the next refresh() finds no difference and
    // doesn't ask for the same layout again.
    shownChoices = choices();
    layoutTransport(buttons);

    Area column = editor.controlColumn.reduced(13);
    constexpr LayoutRow tabRow[] = { { 32, { "labPhysics", "labRules", "labSound", "labRouting" }, nullptr, 5 } };
    editor.place(tabRow, column);
    for (const auto& each : tabs)
        editor.button(each.name).show(each.view == tab);
    column.removeFromTop(9);

    // On the Routing tab the switch button takes its 114 pixels from the right first, and the
    // caption gets what is left. On other tabs the caption has the full width.
    Area heading = column.removeFromTop(29);
    if (tab == Tab::routing)
    {
        editor.button("motionRouting").place(heading.removeFromRight(114).reduced(0, 3));
        editor.button("motionRouting").setButtonText(motionView ? "Event routing" : "Motion / sphere");
    }
    editor.caption("labCaption").place(heading);
    editor.caption("labCaption").show(caption());
    editor.caption("labCaption").setColour(juce::Label::textColourId, tab == Tab::physics || tab == Tab::rules
                                                                          ? palette::accent : palette::cyan);

    // Cut off before the rows are placed, so the foot stays in the same spot however many rows the
    // tab has. 72 is the total height of footRows.
    Area foot = column.removeFromBottom(72);
    editor.place(footRows, foot);
    column.removeFromBottom(8);
    // One button serves both tabs, so its text is set at every layout: short beside "Fusion" on
    // Rules, longer where it has a row to itself.
    editor.button("split").setButtonText(tab == Tab::rules ? "Fission" : "Split on collision");
    switch (tab)
    {
        case Tab::physics:   editor.place(physicsRows, column); break;
        case Tab::resonance: editor.place(resonanceRows, column); break;
        case Tab::rules:     layoutRules(column); break;
        case Tab::routing:   layoutRouting(column); break;
    }
    // The rows above go by the force field alone. This call comes after them to hide the status
    // and its button when there is nothing to report.
    refreshGravityStatus();
}

// Picks the heading for the open view. The special cases come first; everything else falls through
// to the list, which has to follow the order of Tab.
const char* ParticlePage::caption() const
{
    constexpr const char* tabCaptions[] = { "MOTION", "PARTICLE RULES", "RESONANCE", "ROUTING" };
    if (tab == Tab::rules && rules == Rules::wind)
        return "WIND FIELDS";
    if (tab == Tab::rules && rules == Rules::collisions)
        return "COLLISION MATRIX";
    if (tab == Tab::routing && motionView)
        return "MOTION";
    return tabCaptions[(int) tab];
}

void ParticlePage::layoutTransport(Area buttons)
{
    // The wide sizes add up to 251 pixels on the right and 339 on the left, 590 in all, so they
    // just fit from 600 on. The narrow ones need 525.
    const bool narrow = buttons.getWidth() < 600;
    editor.button("dropBall").place(buttons.removeFromRight(narrow ? 98 : 110));
    buttons.removeFromRight(7);
    editor.button("restartScene").place(buttons.removeFromRight(narrow ? 54 : 59));
    buttons.removeFromRight(7);
    editor.button("run").place(buttons.removeFromRight(68));

    // This gap is where paint() writes the figures; figureArea() finds its right edge from the
    // vectors button placed next.
    buttons.removeFromLeft(narrow ? 184 : 232);             // for the figures
    editor.button("vectors").place(buttons.removeFromLeft(62));
    buttons.removeFromLeft(5);
    editor.button("log").place(buttons.removeFromLeft(40));
}

void ParticlePage::layoutRules(Area column)
{
    editor.place(rulesTabRows, column);
    for (const auto& each : rulesViews)
        editor.button(each.name).show(each.view == rules);
    if (rules == Rules::wind)
        editor.place(windRows, column);
    else if (rules == Rules::collisions)
        editor.place(collisionRows, column);
    else
    {
        // The poses are taken from the bottom before the other rows go in, which keeps them in the
        // same place in both views. 59 is the total height of poseRows.
        Area poses = column.removeFromBottom(59);
        editor.place(poseRows, poses);
        column.removeFromBottom(8);
        if (rules == Rules::environment)
            editor.place(environmentRows, column);
        else
            editor.place(particlesRows, column);
    }
}

void ParticlePage::layoutRouting(Area column)
{
    // The text names the view that a click leads to, not the one that is open. motionRouting is
    // labelled in the same way.
    editor.button("spherePhysics").setButtonText(spherePhysicsView ? "Motion routing" : "Sphere physics");
    // motionView decides first; spherePhysicsView keeps its value but has no effect while the
    // event routes are shown.
    if (!motionView)
        editor.placeEventRouting(column, sideRows);
    else if (spherePhysicsView)
        editor.place(sphereRows, column);
    else
        editor.place(motionRows, column);
}

// ---- Refresh

void ParticlePage::refresh()
{
    // Catches changes made elsewhere, such as a scene loaded by another route, as well as those
    // made with the controls on this page.
    if (choices() != shownChoices)
        editor.relayout();
    editor.choice("scene").show((int) editor.processor.currentScene());

    // The unit depends on the field, so it can't be fixed in the control table as the others are.
    editor.fader("strength").format.unit = editor.chosen("field") == springField ? " s⁻²" : "";
    editor.fader("splitSpeed").enable(editor.isOn("split"));
    // Slots count from one: slot 3 exists when there are at least three bodies. Without such a
    // sphere, both apply buttons are disabled.
    const bool bodyExists = editor.snapshot().bodyCount >= (int) editor.processor.storedValue("motionBody");
    editor.button("applyBody").enable(bodyExists);
    editor.button("applyNote").enable(bodyExists);
    refreshGravityStatus();
    refreshFigures();
}

void ParticlePage::refreshView()
{
    // Drawing also requires the button to be visible. The switch stays on when another tab or view
    // opens, and without this test the mouse would go on drawing walls there.
    const auto isShownAndOn = [this](const char* name) { return editor.button(name).isVisible() && editor.isOn(name); };
    stage.drawing = isShownAndOn("drawWalls");
    stage.showVectors = editor.isOn("vectors");
    stage.showLog = editor.isOn("log");
    stage.showWindZones = editor.isOn("displayWind");
    stage.refresh();
}

// Says why spheres do not fall straight down, beside the button that sets it right.
void ParticlePage::refreshGravityStatus()
{
    const auto value = [this](const char* id) { return editor.processor.storedValue(id); };
    String status;
    // The first cause that applies is the one reported: with a rotation of 12.5 and an angle of 30
    // the text is "Rotation 12.5°/s", and the angle isn't mentioned.
    if (value("gravitySpin") != 0.0f)
        status = "Rotation " + String(value("gravitySpin"), 1) + utf8("°/s");
    else if (value("gravitySync") != 0.0f)
        status = "Tempo-synced";
    else if (value("angle") != 0.0f)
        status = "Angled gravity";

    // The tab is tested here because refresh() calls this whichever tab is open, and the two
    // controls must not appear on top of another tab's rows.
    const bool shown = tab == Tab::physics && hasGravity(editor) && status.isNotEmpty();
    editor.caption("gravityStatus").show(status);
    editor.caption("gravityStatus").setVisible(shown);
    editor.button("pointDown").setVisible(shown);
}

// ---- The figures in the strip below the stage

void ParticlePage::refreshFigures()
{
    const Snapshot& snapshot = editor.snapshot();
    const int note = snapshot.lastStruckNote;
    // The comparison is made on the finished texts, so a new snapshot that would look the same
    // causes no repaint. A negative note means that none has been struck and shows as a dash.
    const std::array<String, 3> now { String(snapshot.bodyCount) + " / " + String(maxBodies),
                                      String(snapshot.struckCount),
                                      note < 0 ? utf8("—") : noteName(note) };
    if (now == figures)
        return;
    figures = now;
    editor.repaint(figureArea());
}

// Shared by paint() and the repaint request, so what is marked as changed is also what gets drawn.
// It reads the position of the vectors button, so layoutTransport() must have run first.
Area ParticlePage::figureArea() const
{
    const Area strip = editor.transportStrip;
    return strip.withLeft(strip.getX() + 13).withRight(editor.button("vectors").getX() - 3).withHeight(44);
}

void ParticlePage::paint(juce::Graphics& g)
{
    Area area = figureArea();
    const bool narrow = area.getWidth() < 210;
    const struct
    {
        const char* name;
        int width;
        juce::Colour colour;
    } cells[] = { { "SPHERES", narrow ? 64 : 75, palette::type },
                  { "IMPACTS", narrow ? 64 : 74, palette::type },
                  { narrow ? "NOTE" : "LAST NOTE", 84, palette::accent } };
    // cells and figures go in step: spheres, impacts, last note. Of the 44 pixels in height, 16 go
    // to the margins, 14 to the name and 14 to the value.
    for (std::size_t i = 0; i < figures.size(); ++i)
    {
        Area cell = area.removeFromLeft(cells[i].width).reduced(0, 8);
        write(g, cells[i].name, cell.removeFromTop(14), tracked(10.0f), palette::soft);
        write(g, figures[i], cell, textFont(15.0f, true), cells[i].colour);
    }
}
} // namespace kelmo
