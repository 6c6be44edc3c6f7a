// The mouse in the rooms of the Experiments page: it moves what a host records, and holds what swings.
#include "editor/rooms/ExperimentView.h"
#include "rooms/Rhythm.h"
#include "tests/support/Tour.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace kelmo
{
namespace
{
constexpr int left = juce::ModifierKeys::leftButtonModifier, right = juce::ModifierKeys::rightButtonModifier;

struct OpenRoom
{
    // The editor is a member and thus already open when the settings arrive, so show() has to
    // bring it up to date. The listener is added after them, so that edits holds only what the
    // test itself causes.
    OpenRoom(int room, std::initializer_list<std::pair<const char*, float>> settings)
    {
        host.set("workshopActive", 1.0f);
        host.set("workshopMode", (float) room);
        host.set("run", 0.0f);                  // nothing moves by itself
        for (const auto& [id, value] : settings)
            host.set(id, value);
        host.prepare();
        host.processor->addListener(&edits);
        show();
    }
    ~OpenRoom() { host.processor->removeListener(&edits); }

    // The block is rendered before the refresh, so that the editor shows the state after the sound
    // has taken in the change.
    void show()
    {
        host.render(1024);
        editor->refreshEditor();
    }
    // Searched for by type among the editor's direct children at each call, so no test keeps a
    // pointer to it.
    ExperimentView& view() const
    {
        const auto isView = [](juce::Component* part) { return dynamic_cast<ExperimentView*>(part) != nullptr; };
        return dynamic_cast<ExperimentView&>(**std::ranges::find_if(editor->getChildren(), isView));
    }
    // In the room's own units.
    juce::MouseEvent at(Vec place, int modifiers = left, int clicks = 1) const
    {
        const auto point = RoomMap(view().getLocalBounds().toFloat()).toScreen(place);
        const juce::Time now = juce::Time::getCurrentTime();
        return { juce::Desktop::getInstance().getMainMouseSource(), point, juce::ModifierKeys(modifiers), 1.0f, 0.0f, 0.0f,
                 0.0f, 0.0f, &view(), &view(), now, point, now, clicks, false };
    }
    void click(Vec place, int modifiers = left, int clicks = 1)
    {
        drag(place, place, modifiers, clicks);
    }
    // A drag event is sent only if the two places differ, which is how click() becomes a mere
    // press and release. The count of clicks goes with the press alone.
    void drag(Vec from, Vec to, int modifiers = left, int clicks = 1)
    {
        view().mouseDown(at(from, modifiers, clicks));
        if (!(from == to))
            view().mouseDrag(at(to, modifiers));
        view().mouseUp(at(to, modifiers));
        show();
    }
    // As nothing is rendered or refreshed between the notches, the view must add them up by
    // itself. If it started each time from an old value, three notches would count as one.
    void scroll(Vec place, float by, int modifiers = 0, int notches = 1)
    {
        for (int notch = 0; notch < notches; ++notch)              // all before the next picture
            view().mouseWheelMove(at(place, modifiers), { 0.0f, by, false, false, false });
        show();
    }
    float value(const juce::String& id) const { return host.processor->storedValue(id); }

    Host host;
    Edits edits;
    // Declared last because it is built on the processor of the host above. It is also destroyed
    // first, while that processor still exists.
    std::unique_ptr<Editor> editor = std::make_unique<Editor>(*host.processor);
};
// Automation that goes on while the window lays out the room which it found.
struct Passage : juce::ComponentListener
{
    // Must be declared after the room, so that it signs off while the view still exists.
    explicit Passage(OpenRoom& open) : room(open) { room.view().addComponentListener(this); }
    ~Passage() override { room.view().removeComponentListener(this); }
    // Runs inside the editor's own refresh, as soon as the view is shown or hidden, and so changes
    // the room in the middle of the layout.
    void componentVisibilityChanged(juce::Component&) override { room.host.set("workshopMode", 0.0f); }

    OpenRoom& room;
};
} // namespace

TEST(ExperimentsPage, automationPassesThroughARoomThatNobodyOpenedBefore)
{
    OpenRoom room(1, {});
    const Passage passage(room);
    room.host.set("workshopMode", 2.0f);                           // the machines
    EXPECT_NO_THROW(room.editor->refreshEditor());
    // The refresh set out for room 2, but the value that arrived on the way counts.
    EXPECT_EQ(room.editor->chosen("room"), 0);
}

TEST(RhythmPage, beadsComeAndGoByTheMouse)
{
    OpenRoom room(1, { { "rhythmExtended", 2.0f }, { "rhythmBeadLimit", 2.0f } });
    // Six sixteenths of a turn is place 6 of the ring, hence bit 6 in the mask and the 6 at the
    // end of the note's id.
    const Vec place = rhythm::onRing(0, 6.0f / 16.0f);
    room.click(place, left, 2);
    EXPECT_EQ(room.value("rhythmBeadsA"), 1 << 6);
    EXPECT_EQ(room.value("rhythmBeadNote0_6"), 62.0f) << "a step above the ring's note";
    room.scroll(place, -0.1f, 0, 3);
    // Three notches down lead from 62 to 59, and one notch up with shift adds an octave: 59 + 12 =
    // 71.
    room.scroll(place, 0.1f, juce::ModifierKeys::shiftModifier);
    EXPECT_EQ(room.value("rhythmBeadNote0_6"), 71.0f);

    room.click(rhythm::onRing(0, 0.5f), left, 2);
    EXPECT_EQ(room.value("rhythmBeadsA"), 1 << 6) << "two are allowed, and the hand is one of them";
    room.click(place, right);
    room.click(rhythm::onRing(0, 0.0f), right);
    EXPECT_EQ(room.value("rhythmBeadsA"), 0.0f);
    // Binary 110: the bit of ring 0 is cleared by the right click at its top, and those of the
    // other two rings stay set.
    EXPECT_EQ(room.value("rhythmBaseMask"), 6.0f);
}

TEST(RhythmPage, aClickChangesTheClaveAndADragTurnsARing)
{
    OpenRoom room(1, { { "rhythmStyle", 1.0f } });
    room.click(rhythm::onRing(0, 3.0f / 16.0f));
    // Place 3 has the bit 8, which is set in 5193 = 4096 + 1024 + 64 + 8 + 1, so the click takes
    // it out.
    EXPECT_EQ(room.value("rhythmClave"), 5193 - 8);
    // The drag passes the top of the ring. The plain difference 0.15 - 0.9 = -0.75 must come out
    // as a quarter turn forward.
    room.drag(rhythm::onRing(1, 0.9f), rhythm::onRing(1, 0.15f));
    EXPECT_NEAR(room.value("rhythmPhaseB"), 0.25f, 0.001f);
}

TEST(RhythmPage, theRingFadersMoveTheChosenRing)
{
    OpenRoom room(1, {});
    // Once the third ring is chosen, the fader found under the id of ring A must write to ring C
    // and leave A alone.
    room.editor->choice("rhythmRing").box.setSelectedId(3, juce::sendNotificationSync);
    Fader& phase = room.editor->fader("rhythmPhaseA");
    phase.readout.showEditor();
    phase.readout.getCurrentTextEditor()->setText("90");
    // False keeps the typed text instead of discarding it, as if the user had confirmed it. The
    // readout takes degrees, while the parameter counts turns: 90 / 360 = 0.25.
    phase.readout.hideEditor(false);
    EXPECT_FLOAT_EQ(room.value("rhythmPhaseC"), 0.25f);
    EXPECT_EQ(room.value("rhythmPhaseA"), 0.0f);
    EXPECT_EQ(phase.readout.getText(), utf8("90°"));
}

TEST(MechanicsPage, theHarpsSecondLengthStaysLinkedUntilItIsMoved)
{
    OpenRoom room(2, { { "mechanicStyle", 2.0f } });
    Fader& ratio = room.editor->fader("harpRatio");
    EXPECT_NEAR(room.editor->fader("harpSecondLength").slider.getValue(), 1.071, 0.001) << "1.26 of 0.85 m";
    EXPECT_NEAR(ratio.slider.getValue(), 1.26, 0.001);
    // Zero stands for linked: the fader shows 0.85 * 1.26 = 1.071, but nothing is stored, and the
    // host must not see an edit just because the window opened.
    EXPECT_EQ(room.value("harpSecondLength"), 0.0f);
    EXPECT_TRUE(room.edits.changed.empty());

    ratio.slider.mouseDown(Window::clickOn(ratio.slider));         // the middle of what there is
    // The ratio's fader writes the length, so 1.315 m corresponds to a ratio of about 1.55.
    EXPECT_NEAR(room.value("harpSecondLength"), 1.315f, 0.02f);
    // Closes the editor while the button is still down. The gesture it has begun must be ended on
    // the way out, or the host would go on holding the parameter. The reference to the fader is
    // invalid from here on.
    room.editor = nullptr;
    EXPECT_EQ(room.edits.begun, 1);
    EXPECT_EQ(room.edits.ended, 1) << "the window closes under the mouse";
}

TEST(MechanicsPage, aDetectorTakesItsNoteAlong)
{
    OpenRoom room(2, { { "mechanicStyle", 1.0f } });
    room.click({ 0.0f, -1.39f }, left, 2);                         // three quarters round the ellipse
    EXPECT_EQ(room.value("trammelSensorsA"), 1 << 12);
    room.scroll({ 0.0f, -1.39f }, 0.1f, 0, 4);
    // Four notches up arrive at 73, so the detector's own note there is 69.
    EXPECT_EQ(room.value("trammelNote0_12"), 73.0f) << "four above its own";
    // Half way round is place 8 of 16. The bit moves from 12 to 8 and the chosen note goes with
    // it, while the place left behind returns to -1.
    room.drag({ 0.0f, -1.39f }, { -3.1f, 0.0f });
    EXPECT_EQ(room.value("trammelSensorsA"), 1 << 8);
    EXPECT_EQ(room.value("trammelNote0_8"), 73.0f);
    EXPECT_EQ(room.value("trammelNote0_12"), -1.0f);
    room.click({ -3.1f, 0.0f }, right);
    EXPECT_EQ(room.value("trammelSensorsA"), 0.0f);
    EXPECT_EQ(room.value("trammelNote0_8"), -1.0f);
}

TEST(MechanicsPage, aSecondDoubleClickCountsRightAfterTheFirst)
{
    OpenRoom room(2, { { "pendulumCount", 1.0f } });
    // Counts 2 and 4 each add a pendulum, so 1 becomes 3. Taking only a count of 2 would end at 2,
    // and taking everything from 2 upwards would end at 4.
    for (const int clicks : { 1, 2, 3, 4 })                        // as the framework counts them
        room.click({}, left, clicks);
    EXPECT_EQ(room.value("pendulumCount"), 3.0f);
}

TEST(MechanicsPage, theRoutingOffersWhatTheMechanismPlays)
{
    const struct { const char* id; float value; std::vector<Contact> events; } cases[] = {
        { "mechanicStyle", 0.0f, { Contact::mechanicKey } },
        { "mechanicStyle", 1.0f, { Contact::mechanicAxis, Contact::mechanicSensor, Contact::trammelArm } },
        { "mechanicStyle", 2.0f, { Contact::harpString } },
        { "coupledMode", 1.0f, { Contact::coupledLeft, Contact::coupledRight } },
    };
    OpenRoom room(2, {});
    room.editor->button("roomRouting").onClick();
    // The cases share one window and their settings add up: in the last, the style is still 2, yet
    // the coupled mode decides what is offered.
    for (const auto& c : cases)
    {
        room.host.set(c.id, c.value);
        room.show();
        const juce::ComboBox& list = room.editor->choice("eventType").box;
        std::vector<Contact> offered;
        for (int i = 0; i < list.getNumItems(); ++i)
            offered.push_back((Contact) (list.getItemId(i) - 1));
        EXPECT_EQ(offered, c.events) << c.id << " " << c.value;
    }
    Choice& list = room.editor->choice("eventType");
    list.box.setSelectedId((int) Contact::harpString + 1, juce::sendNotificationSync);     // of an earlier list, and late
    room.show();
    // The list now holds the coupled events, so the late choice matches none of its items. After
    // the next refresh there must be a valid choice again.
    EXPECT_GE(list.chosen(), 0);
}
} // namespace kelmo
