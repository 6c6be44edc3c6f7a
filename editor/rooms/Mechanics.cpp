/*
 * Lays out the controls of a room with four mechanisms and shares out its picture among them. The
 * row conditions ask which mechanism is chosen, so one table of rows serves all four. A table of
 * faces holds each mechanism's words, drawing method and press method, and paintStill, paint and
 * press go through the entry of the current mechanism. For the mouse, nearestOf picks the handle
 * within reach, and hold makes a grip that posts the mouse's place in world coordinates until
 * release.
 */
#include "editor/rooms/Mechanics.h"

#include "editor/rooms/RoomPage.h"

namespace kelmo::mechanics
{
using namespace hues;

namespace
{
// ---- Controls

template <Mechanism mechanism> bool is(const Editor& editor) { return editor.chosen("mechanicStyle") == (int) mechanism; }
// The enumerator's number is compared with the number of the chosen entry, so the entries of
// mechanicStyle have to stand in the order of Mechanism.
constexpr auto isKeys = is<Mechanism::keys>;
constexpr auto isHarp = is<Mechanism::harp>;
constexpr auto isTrammel = is<Mechanism::trammel>;
constexpr auto isCoupled = is<Mechanism::coupled>;

// A negative test: a further mechanism would get the gravity rows and the first length unless it
// is excluded here.
bool hasPendulums(const Editor& editor) { return !isTrammel(editor); }
template <Arm arm> bool has(const Editor& editor) { return editor.chosen("trammelArmMode") == (int) arm; }
// Both arm tests ask for the trammel as well, since trammelArmMode can hold any of its values
// while another mechanism is chosen.
bool hasArm(const Editor& editor) { return isTrammel(editor) && !has<Arm::off>(editor); }
bool armSwings(const Editor& editor) { return isTrammel(editor) && has<Arm::pendulum>(editor); }
// The number of links is stored as a float, hence a threshold and not a comparison for equality.
bool hasThirdLink(const Editor& editor) { return isHarp(editor) && editor.processor.storedValue("harpLinks") >= 3.0f; }

// Takes the ratio from the slider and the first length from its parameter: a ratio of 1.5 over a
// first length of 2 m gives 3 m.
float secondByRatio(const Editor& editor)
{
    return (float) editor.fader("harpRatio").slider.getValue() * editor.processor.storedValue("pendulumLength");
}

// harpRatio writes to harpSecondLength, so the two faders act on one stored length, and
// showHarpLengths keeps what they show in step.
constexpr ControlRow controls[] = {
    expandedChoice("mechanicStyle", "Mechanism", "coupledMode"),
    fader("pendulumLength", "First length"),
    fader("pendulumSpread", "Length spread"),
    fader("pendulumCount", "Pendulums"),
    fader("pendulumCoupling", "Spring coupling"),
    fader("pendulumDamping", "Damping"),

    fader("harpSecondLength", "Second length", { 3 })
        .help("Set the second link's length in metres. A zero setting uses the original linked length from older projects."),
    fader("harpRatio", "Second / first", { 3 }).writes("harpSecondLength", secondByRatio)
        .help("Set the second link's length as a ratio of the first. The second length updates as you adjust it."),
    fader("harpLinks", "Number of links"),
    fader("harpThirdLength", "Third length"),

    fader("trammelWidth", "Semimajor axis"),
    fader("trammelRatio", "Axis ratio"),
    fader("trammelRate", "Revolutions / s"),
    fader("trammelTracks", "Tracks"),
    fader("trammelTrackRadius", "Circle radius ratio"),
    fader("trammelSensor", "Detector phase"),
    choice("trammelArmMode", "Arm extension"),
    fader("trammelArmLength", "Extension length"),
    fader("trammelArmDamping", "Extension damping"),
};
// A row has a height, its controls and, if it doesn't suit every mechanism, a condition. Rows
// without controls are gaps.
constexpr LayoutRow rows[] = {
    { 52, { "mechanicStyle" } },
    { 18, { "gravityCaption" }, hasPendulums },
    { 29, { "gravityReference" }, hasPendulums },
    { 5, {}, hasPendulums },
    { 36, { "gravity" }, hasPendulums },
    { 36, { "pendulumLength" }, hasPendulums },
    { 36, { "pendulumCoupling" }, isCoupled },
    { 36, { "pendulumDamping" }, isCoupled },
    { 36, { "harpSecondLength" }, isHarp },
    { 36, { "harpRatio" }, isHarp },
    { 36, { "harpLinks" }, isHarp },
    { 36, { "harpThirdLength" }, hasThirdLink },
    { 36, { "pendulumSpread" }, isKeys },
    { 36, { "pendulumCount" }, isKeys },

    { 36, { "trammelWidth" }, isTrammel },
    { 36, { "trammelRatio" }, isTrammel },
    { 36, { "trammelRate" }, isTrammel },
    { 36, { { "trammelTracks", 69 }, "trammelTrackRadius" }, isTrammel, 6 },
    { 36, { "trammelSensor" }, isTrammel },
    { 52, { "trammelArmMode" }, isTrammel },
    { 36, { "trammelArmLength" }, hasArm },
    { 36, { "trammelArmDamping" }, armSwings },
    { 6 },
    eventSwitch(Contact::mechanicKey, isKeys),
    inPairs(eventSwitches(Contact::mechanicAxis, Contact::mechanicSensor, isTrammel)),
    eventSwitch(Contact::trammelArm, armSwings),
    eventSwitch(Contact::harpString, isHarp),
    eventSwitches(Contact::coupledLeft, Contact::coupledRight, isCoupled),
};

// The second link can follow the first: then its parameter is 0, and the faders show the length that this comes to.
void showHarpLengths(const Editor& editor)
{
    const auto value = [&](const char* id) { return editor.processor.storedValue(id); };
    const float first = value("pendulumLength");
    // secondLength turns a stored 0 into the length linked to the first, for which it needs the
    // first length and the spread.
    const float second = secondLength(value("harpSecondLength"), first, value("pendulumSpread"));

    Fader& length = editor.fader("harpSecondLength");
    // A fader under the mouse is left alone, or the refresh would pull it away. Setting the value
    // without notification keeps the shown length out of the parameter; otherwise a stored 0 would
    // become a fixed length and stop following the first.
    if (!length.isHeld())
        length.slider.setValue(second, juce::dontSendNotification);
    Fader& ratio = editor.fader("harpRatio");
    if (ratio.isHeld())
        return;
    // The range has to come before the value, since a slider limits its value to its range. The
    // limits are lengths divided by the first length, so doubling that halves both. It must be
    // above 0.
    ratio.slider.setRange(shortestLink / first, longestLink / first, 0.001);
    ratio.slider.setValue(second / first, juce::dontSendNotification);
}

void refresh(Editor& editor)
{
    // One parameter serves three mechanisms, so its label changes with them. The trammel would get
    // the last wording, but its row is hidden then.
    editor.fader("pendulumLength").label.setText(isKeys(editor)   ? "Base length (m)"
                                                 : isHarp(editor) ? "First length (m)"
                                                                  : "Shared length (m)",
                                                 juce::dontSendNotification);
    showHarpLengths(editor);
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>,
                                     .refresh = refresh };
    return page;
}

// ---- The picture

const View::Face View::faces[] = {
    { names[0], "θ″ = −(g / L) sin θ", "Drag and release a bob  ·  Drag key tabs across the piano", &View::drawKeys,
      &View::pressKeys },
    { names[1], "x = a cos θ   ·   y = b sin θ",
      "Double-click to add a detector  /  Scroll to tune  /  Right-click to remove", &View::drawTrammel,
      &View::pressTrammel },
    { names[2], "Coupled gravitational motion", "Drag a mass to release the links  ·  Move the strings across the piano",
      &View::drawHarp, &View::pressHarp },
    { otherNames[1], "E = K₁ + U₁ + K₂ + U₂ + U spring",
      "Drag and release either bob   /   MIDI excites the left or right pendulum", &View::drawCoupled,
      &View::pressCoupled },
};

void View::paintStill(Graphics& g) const
{
    // What is drawn here follows from the area and the mechanism alone, which is the number that
    // stillDependsOn gives. Anything else that changes belongs in paint.
    drawTitle(g, area, area.getCentre(),
              { .title = face().title, .accent = gold, .subject = "KINEMATICS", .hint = face().hint,
                .inner = 0xff30231b, .outer = 0xff10131a, .edge = gold.withAlpha(0.24f) });
    drawFormula(g, area, face().formula);
}

void View::paint(Graphics& g) const
{
    const Graphics::ScopedSaveState clip(g);
    // The 10 pixels around the frame leave room for strokes at its edge, while parts that swing
    // farther out are cut off. The flashes are clipped as well.
    g.reduceClipRegion(RoomMap(area).frame().expanded(10.0f).toNearestInt());
    (this->*face().draw)(g);
    drawFlashes(g);
}

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    return isOnMap(event) ? (this->*face().press)(event) : std::nullopt;
}

// The first of equally near ones.
std::optional<Grip> View::nearestOf(Point mouse, float reach, const std::vector<Handle>& handles)
{
    const Handle* nearest = nullptr;
    for (const Handle& handle : handles)
        if (const float distance = mouse.getDistanceFrom(handle.place); distance < reach)
        {
            // The reach shrinks to the best distance so far, so a later handle must be strictly
            // nearer. With a reach of 20 and handles at 15, 9 and 9, the second wins.
            reach = distance;
            nearest = &handle;
        }
    return nearest != nullptr ? std::optional(nearest->grip) : std::nullopt;
}

// The part follows the mouse, and moves by itself again when the mouse lets go.
Grip View::hold(int drag) const
{
    // The place is converted at each move, so a drag follows a change of the area. The functions
    // keep a pointer to this view, and the grip must not outlive it.
    return { .jumps = true, .moved = [this, drag](Point point) { postStep(drag, toWorld(point)); },
             .ended = [this] { post(releaseGesture); } };
}
} // namespace kelmo::mechanics
