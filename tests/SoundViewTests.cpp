// The mouse on the Sound Waves page, and the names that it gives to what sounds.
#include "editor/EffectScope.h"
#include "editor/PitchNames.h"
#include "tests/support/Tour.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace kelmo
{
namespace
{
constexpr int left = juce::ModifierKeys::leftButtonModifier, right = juce::ModifierKeys::rightButtonModifier;

// A real editor on a real processor, with mouse events handed straight to the component under a
// point of the window. A press chooses the view, drags and the release go to the same one, and
// edits counts the gestures and changes that the processor reports to its host.
struct SoundViewTest : testing::Test
{
    SoundViewTest()
    {
        host.set("soundWavesActive", 1.0f);
        host.set("soundGuide", 1.0f);
        host.prepare();
        host.processor->addListener(&edits);
        // The points in the tests are measured for exactly this size; another one would put them
        // on other things.
        editor->setSize(1360, 740);
        editor->setVisible(true);           // or no point of it would belong to a view
        show();
    }
    // The listener has to go first: edits is declared after host and therefore destroyed before
    // it, and the processor would be left with a pointer to it.
    ~SoundViewTest() override { host.processor->removeListener(&edits); }

    // Rendering lets the sound side take up the changes before the editor draws them. The counts
    // of edits begin at zero afterwards, so a test that checks them must do so before calling
    // this.
    void show()                             // after what the mouse did
    {
        host.render(1024);
        editor->refreshEditor();
        edits.clear();
    }

    // Points of the window. Its tube lies between 274 and 1045, and the view that is pressed also gets the drag.
    juce::MouseEvent at(juce::Point<float> point, int modifiers, int clicks = 1) const
    {
        // Needs a view from an earlier press, as the position is given in its coordinates. Each
        // event also names its own position as the place where the button went down, so a view
        // cannot find the length of a drag from the event and has to remember where it was.
        const auto local = view->getLocalPoint(editor.get(), point);
        const juce::Time now = juce::Time::getCurrentTime();
        return { juce::Desktop::getInstance().getMainMouseSource(), local, juce::ModifierKeys(modifiers), 1.0f, 0.0f,
                 0.0f, 0.0f, 0.0f, view, view, now, local, now, clicks, false };
    }
    void press(juce::Point<float> point, int modifiers = left)
    {
        // The point must lie within the window, because outside it there is no component to press.
        view = editor->getComponentAt(point);
        view->mouseDown(at(point, modifiers));
    }
    // Goes to the pressed view even where the point lies outside of it, as with a real mouse whose
    // button is held.
    void drag(juce::Point<float> point) { view->mouseDrag(at(point, left)); }
    void release(juce::Point<float> point, int modifiers = left) { view->mouseUp(at(point, modifiers)); }
    void click(juce::Point<float> point, int modifiers = left, int clicks = 1)
    {
        press(point, modifiers);
        release(point, modifiers);
        // A double click arrives after a complete press and release, so whatever a single click
        // does has happened by then.
        if (clicks == 2)
            view->mouseDoubleClick(at(point, modifiers, clicks));
        show();
    }

    float value(const char* id) const { return host.processor->storedValue(id); }

    Host host;
    Edits edits;
    // Declared after host, because it is built from the processor and has to be destroyed before
    // it.
    std::unique_ptr<Editor> editor = std::make_unique<Editor>(*host.processor);
    juce::Component* view = nullptr;
};
} // namespace

TEST(ChordNames, areReadFromTheHeldKeys)
{
    // Keys are in ascending order, and -1 marks an empty place. The lowest key decides what
    // follows a slash: E, G and C are "C/E". In a diminished seventh any tone could be the root,
    // and the lowest is taken. A key with its octave is no chord, while a single key gets its name
    // with the octave.
    constexpr struct
    {
        soundWaves::Keys keys;
        const char* name;
    } cases[] = {
        { { -1, -1, -1, -1, -1 }, "" },           { { 60, -1, -1, -1, -1 }, "C4" },
        { { 60, 64, 67, -1, -1 }, "C" },          { { 57, 60, 64, -1, -1 }, "Am" },
        { { 64, 67, 72, -1, -1 }, "C/E" },        { { 60, 64, 67, 71, 74 }, "Cmaj9" },
        { { 59, 62, 65, 67, -1 }, "G7/B" },       { { 60, 63, 66, 69, -1 }, "Cdim7" },
        { { 60, 66, -1, -1, -1 }, "Unclassified" }, { { 60, 72, -1, -1, -1 }, "Unclassified" },
    };
    for (const auto& each : cases)
        EXPECT_EQ(soundWaves::chordName(each.keys), each.name);
}

TEST(EffectScope, magnifiesAroundThePointerAndSweepsWhatShows)
{
    ScopeView view;
    // The part under the pointer stays where it is: 0.5 - 0.5 / 16 = 0.46875. At a magnification
    // of 2 half of the picture shows, so left can be 0.5 at most and moveTo(2) changes nothing.
    view.magnify(16, 0.5f);
    EXPECT_FLOAT_EQ(view.left, 0.46875f);
    view.magnify(1, 0.5f);
    EXPECT_FLOAT_EQ(view.left, 0.0f);
    view.magnify(2, 1.0f);
    EXPECT_FLOAT_EQ(view.left, 0.5f);
    view.moveTo(2.0f);
    EXPECT_FLOAT_EQ(view.left, 0.5f);

    // The middle of the visible half is 0.75 of the whole picture. A sweep of 0.125 leads to
    // 0.875; another 0.25 would lead to 1.125 and comes back in at the left edge of what shows, at
    // 0.625.
    view.pointAt(0.5f);
    view.sweep(0.125);
    EXPECT_FLOAT_EQ(view.cursor.value_or(0.0f), 0.875f);
    view.sweep(0.25);
    EXPECT_FLOAT_EQ(view.cursor.value_or(0.0f), 0.625f);
}

TEST(EffectScope, aSweepFreezesThePictureAndAPulseSetsItFree)
{
    Window window;
    window.open({ { "button Sound Waves" }, { "button Waveguide" }, { "button Effects" },
                  { "chooser Slow inspection sweep", 2 } });
    const auto* const freeze = dynamic_cast<juce::TextButton*>(window.find("button Freeze scope"));
    const auto* const sweep = dynamic_cast<juce::ComboBox*>(window.find("chooser Slow inspection sweep"));
    // The choice of a sweep has frozen the scope, so its button now offers to go on.
    EXPECT_EQ(freeze->getButtonText(), "Resume");
    window.take({ "button Send pulse" });
    EXPECT_EQ(freeze->getButtonText(), "Freeze");
    EXPECT_EQ(sweep->getSelectedId(), 1);
    // The button merely asks for the pulse; it is counted when the sound side has rendered.
    window.host.render(512);
    EXPECT_EQ(window.host.inside.snapshot().soundSettings.pulseNumber, 1);
}

TEST_F(SoundViewTest, theWheelZoomsStepByStep)
{
    // The synchronous notification runs the button's handler at once, so the scope is already laid
    // out when the next line looks for it.
    editor->button("soundEffects").setToggleState(true, juce::sendNotificationSync);
    press({ 660, 400 });
    const auto isZoom = [](const juce::Component* child) { return child->getName() == "Horizontal zoom"; };
    const auto& zoom = dynamic_cast<juce::ComboBox&>(**std::ranges::find_if(view->getChildren(), isZoom));
    const auto zoomAfter = [&](int events, float turn)
    {
        juce::MouseWheelDetails wheel {};
        wheel.deltaY = turn;
        for (int event = 0; event < events; ++event)
            view->mouseWheelMove(at({ 660, 400 }, 0), wheel);
        return zoom.getSelectedItemIndex();
    };
    // Each event is one step, however small its turn: three lead to index 3, one back to 2, and
    // nine tiny ones stop at 4.
    EXPECT_EQ(zoomAfter(3, 50.0f / 256.0f), 3);
    EXPECT_EQ(zoomAfter(1, -120.0f / 512.0f), 2);
    EXPECT_EQ(zoomAfter(9, 0.01f), 4);
}

TEST_F(SoundViewTest, whatStandsInTheTubeIsMovedAsAParameterAndStaysInside)
{
    press({ 312, 209 });                    // not in the middle of the source: it must not jump there
    // The tube is 1045 - 274 = 771 points wide, so the 77 points of this drag are 0.1 of it, and
    // the source goes from 0.04 to 0.14. Taken from the pointer itself it would be at 0.149.
    drag({ 389, 209 });
    EXPECT_NEAR(value("soundSourceX"), 0.14f, 0.0005f);
    drag({ -500, 209 });
    EXPECT_FLOAT_EQ(value("soundSourceX"), 0.01f);
    // Reaching the end of the range does not end the gesture; the release does. Both drags
    // together are one gesture for the host.
    EXPECT_EQ(edits.ended, 0);
    release({ -500, 209 });
    EXPECT_EQ(std::pair(edits.begun, edits.ended), std::pair(1, 1));

    host.set("soundObstacleA", 0.5f);
    show();
    press({ 663, 300 });
    drag({ 9000, 300 });
    EXPECT_FLOAT_EQ(value("soundObstacleA"), 0.95f);
    drag({ 300, 300 });
    EXPECT_FLOAT_EQ(value("soundObstacleA"), 0.25f);
    // Closing must end the gesture that is still open, or the host would wait for its end. From
    // here on view points to nothing and must not be used.
    editor = nullptr;                       // the window closes under the mouse
    EXPECT_EQ(std::pair(edits.begun, edits.ended), std::pair(1, 1));
}

TEST_F(SoundViewTest, aReplayTakesTheSourceOutOfTheHand)
{
    host.processor->commandTake(TakeCommand::record);
    show();
    host.processor->commandTake(TakeCommand::stop);
    show();
    press({ 312, 209 });
    host.processor->commandTake(TakeCommand::replay);
    // Not show(), because that would clear the counts which are checked below.
    host.render(64);
    editor->refreshEditor();
    drag({ 389, 209 });
    EXPECT_EQ(std::pair(edits.begun, edits.ended), std::pair(1, 1));
    // The replay has ended the gesture, so the later drag must not write a value over what is
    // being replayed.
    EXPECT_TRUE(edits.changed.empty());
}

TEST_F(SoundViewTest, aDoubleClickAddsAPanelAndAPulseAndARightClickRemovesIt)
{
    // The point 736 is (736 - 274) / 771 = 0.599 of the tube, and 890 is 0.799.
    click({ 736, 300 }, left, 2);
    EXPECT_NEAR(value("soundObstacleA"), 0.6f, 0.001f);
    EXPECT_EQ(editor->snapshot().soundSettings.pulseNumber, 1);
    click({ 890, 300 }, left, 2);
    EXPECT_NEAR(value("soundObstacleB"), 0.8f, 0.001f);
    click({ 500, 300 }, left, 2);           // there are only two
    // Two pulses after three double clicks: the one that finds no free panel sends no pulse
    // either.
    EXPECT_EQ(editor->snapshot().soundSettings.pulseNumber, 2);

    click({ 736, 300 }, right);
    EXPECT_EQ(value("soundObstacleA"), 0.0f);
    EXPECT_NEAR(value("soundObstacleB"), 0.8f, 0.001f);
}

TEST_F(SoundViewTest, aDisabledViewIgnoresTheMouse)
{
    host.set("soundObstacleA", 0.5f);
    show();
    // Takes hold of the source, so that disabling the view finds a gesture open and has to end it
    // at once.
    press({ 312, 209 });
    view->setEnabled(false);                // in the middle of a drag
    EXPECT_EQ(edits.ended, 1);
    drag({ 389, 209 });
    release({ 389, 209 });
    // On an enabled view the right click would remove panel A, and the double click further on
    // would add panel B.
    for (const int button : { left, right })
        click({ 660, 300 }, button);
    click({ 900, 300 }, left, 2);
    EXPECT_FLOAT_EQ(value("soundSourceX"), 0.04f);
    EXPECT_FLOAT_EQ(value("soundObstacleA"), 0.5f);
    EXPECT_EQ(value("soundObstacleB"), 0.0f);
}

TEST_F(SoundViewTest, chordsAndDemonstrationsLoadTheLayersAndTheChoosersNameTheirChord)
{
    host.set("soundGuide", 0.0f);
    show();
    // Chooses as a user would and then shows the result, so the next check sees both the stored
    // values and what the choosers make of them.
    const auto choose = [&](const char* name, int item)
    {
        editor->choice(name).box.setSelectedItemIndex(item, juce::sendNotificationSync);
        show();
    };
    choose("chordRoot", 2);
    choose("chordType", 4);                 // D7
    EXPECT_NEAR(value("soundAHz"), 146.8f, 0.01f);
    EXPECT_NEAR(value("soundDHz"), 261.6f, 0.01f);
    choose("chordRoot", 4);
    // Choosing another root keeps the type, so the layers are now tuned to E7.
    EXPECT_NEAR(value("soundAHz"), 164.8f, 0.01f);
    EXPECT_EQ(editor->chosen("chordType"), 4);

    // Done twice because a chooser does not report the choice of an item that it already shows. It
    // must therefore be empty again after loading, and the 500 Hz set in between prove that the
    // second choice loads as well.
    for (int time = 0; time < 2; ++time)
    {
        choose("soundDemo", 1);
        EXPECT_FLOAT_EQ(value("soundBHz"), 223.0f);
        EXPECT_EQ(editor->chosen("soundDemo"), -1);
        EXPECT_EQ(editor->chosen("chordType"), -1);
        host.set("soundBHz", 500.0f);
    }

    host.processor->loadSoundChord(1, 57);  // A minor, and not through the choosers
    show();
    // The root counts from key 48, so 57 is item 9.
    EXPECT_EQ(std::pair(editor->chosen("chordRoot"), editor->chosen("chordType")), std::pair(9, 1));
}
} // namespace kelmo
