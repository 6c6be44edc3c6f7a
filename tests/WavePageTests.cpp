// The mouse in the Wave Tank: it stirs the water, drops spheres, draws walls, and moves what a host records.
#include "editor/Tank.h"
#include "tests/support/Tour.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace kelmo
{
namespace
{
constexpr int left = juce::ModifierKeys::leftButtonModifier, right = juce::ModifierKeys::rightButtonModifier;

// A Wave Tank page with a real editor, whose mouse handlers the tests call directly. The members
// are destroyed in reverse order, so the editor goes before the processor that it refers to.
struct WavePageTest : testing::Test
{
    // The size must be the one for which pixel() has its numbers. The closing show() also clears
    // the edits that the setup itself caused.
    WavePageTest()
    {
        host.set("lab", 1.0f);
        host.set("run", 0.0f);              // the water stays as the test stirs it
        host.prepare();
        host.processor->addListener(&edits);
        editor->setSize(1360, 740);
        show();
    }
    // The edits are destroyed before the host, so the processor must let go of them first. It also
    // means that a test has to close the editor itself if it wants to count what the closing ends.
    ~WavePageTest() override { host.processor->removeListener(&edits); }

    // Rendering brings the posted actions into the water, and refreshing brings the result into
    // the window. As the edits are cleared at the end, a test that counts them must not call this,
    // or click(), press() or turn(), before it has counted.
    void show()                             // after what the mouse did
    {
        host.render(512);
        editor->refreshEditor();
        edits.clear();
    }
    void press(const char* button)
    {
        editor->button(button).onClick();
        show();
    }
    void turn(const char* latch, bool on)
    {
        editor->button(latch).setToggleState(on, juce::sendNotificationSync);
        show();
    }

    // In a window of this size a unit of the tank is 63.15 px wide, and its middle lies here.
    static juce::Point<float> pixel(Vec place) { return { 659.5f + 63.15f * place.x, 380.5f + 63.15f * place.y }; }

    // Looked up anew at each call among the direct children of the editor, so a test that has
    // closed the editor can no longer use it.
    Tank& tank() const
    {
        const auto& parts = editor->getChildren();
        const auto isTank = [](juce::Component* part) { return dynamic_cast<Tank*>(part) != nullptr; };
        return dynamic_cast<Tank&>(**std::ranges::find_if(parts, isTank));
    }
    // Takes a point of the editor and converts it to the tank's own coordinates. The event names
    // its own point as the place of the press, so even in a drag its distance from the start is 0,
    // and the tank must remember by itself where the drag began.
    juce::MouseEvent at(juce::Point<float> point, int modifiers = left, int clicks = 1) const
    {
        const auto local = tank().getLocalPoint(editor.get(), point);
        const juce::Time now = juce::Time::getCurrentTime();
        return { juce::Desktop::getInstance().getMainMouseSource(), local, juce::ModifierKeys(modifiers), 1.0f, 0.0f,
                 0.0f, 0.0f, 0.0f, &tank(), &tank(), now, local, now, clicks, false };
    }
    // A double click is one press and one release with a count of 2; the first click of a real
    // double click is not sent.
    void click(Vec place, int modifiers = left, int clicks = 1)
    {
        tank().mouseDown(at(pixel(place), modifiers, clicks));
        tank().mouseUp(at(pixel(place), modifiers, clicks));
        show();
    }
    // Leaves the button down and shows nothing, so that a test can look at a drag in progress and
    // decide how it ends.
    void drag(Vec from, Vec to)
    {
        tank().mouseDown(at(pixel(from)));
        tank().mouseDrag(at(pixel(to)));
    }

    float value(const char* id) const { return host.processor->storedValue(id); }
    // Works only because the water is stopped: a push keeps its place and waits. 0 means that
    // there is none within 0.02 of the place.
    float stirredAt(Vec place)              // the push that waits there for the water to move on
    {
        float gain = 0.0f;
        for (const WaveLab::Source& source : host.inside.waveLab().visual.sources)
            if (source.age > 0 && length(source.origin - place) < 0.02f)
                gain = source.gain;
        return gain;
    }
    auto wallCells() { return std::ranges::count(host.inside.waveLab().userBarriers, true); }

    Host host;
    Edits edits;
    std::unique_ptr<Editor> editor = std::make_unique<Editor>(*host.processor);
};
} // namespace

TEST_F(WavePageTest, aPickupMovesByWhatTheMouseCovers)
{
    // The left pickup at (-1.25, 0.75) is drawn at about (580.6, 427.9), so this grabs it slightly
    // off its middle. It then moves by 63 and -32 px: -1.25 + 63 / 63.15 = -0.252 and 0.75 - 32 /
    // 63.15 = 0.243. Were its middle to jump to the mouse, x would be -0.245, outside the
    // tolerance.
    tank().mouseDown(at({ 581.0f, 428.0f }));
    tank().mouseDrag(at({ 644.0f, 396.0f }));
    tank().mouseUp(at({ 644.0f, 396.0f }));
    EXPECT_NEAR(value("pickupLX"), -0.252f, 0.0011f);
    EXPECT_NEAR(value("pickupLY"), 0.243f, 0.0011f);
    // One gesture for each of the two coordinates.
    EXPECT_EQ(edits.begun, 2);
    EXPECT_EQ(edits.ended, 2);
}

TEST_F(WavePageTest, aClickStirsTheWaterThatItMeets)
{
    const Vec place { 2.0f, 1.0f }, beyond { 4.9f, 3.0f };
    click(place);
    EXPECT_GT(stirredAt(place), 0.0f);
    // With shift the push goes the other way, which shows as a negative gain.
    click(-place, left | juce::ModifierKeys::shiftModifier);
    EXPECT_LT(stirredAt(-place), 0.0f);

    const Vec other { 0.0f, -2.0f };
    click(beyond);
    EXPECT_EQ(stirredAt(beyond), 0.0f);
    // The handlers are called directly, so it is the tank itself that must ignore the mouse while
    // it is disabled.
    tank().setEnabled(false);
    click(other);
    EXPECT_EQ(stirredAt(other), 0.0f);
}

TEST_F(WavePageTest, aSphereHangsOverTheClickUntilItIsRemoved)
{
    const Vec place { 2.0f, 1.0f };
    turn("dropSpheres", true);
    click(place);
    const WaveSphere& sphere = host.inside.waveSpheres()[0];
    ASSERT_TRUE(sphere.active);
    EXPECT_NEAR(length(sphere.position - place), 0.0f, 0.01f);

    click(place, right);                    // the water under it
    EXPECT_TRUE(sphere.active);
    // The sphere is drawn 23 px above its place for each unit of height. Dividing by 63.15 turns
    // that into units of the tank, and y grows downwards on the screen, hence the minus.
    click(place - Vec { 0.0f, 23.0f * sphere.height / 63.15f }, right);
    EXPECT_FALSE(sphere.active);
}

TEST_F(WavePageTest, wallsAreDrawnFreehandAndNeverByAClick)
{
    turn("drawTankWall", true);
    click({ 0.0f, 0.0f });
    EXPECT_EQ(wallCells(), 0);

    drag({ -2.0f, 0.0f }, { 0.0f, 0.4f });
    tank().mouseUp(at(pixel({ 2.0f, 0.0f })));
    show();
    EXPECT_GT(wallCells(), 12);
    press("clearTankWalls");
    EXPECT_EQ(wallCells(), 0);

    drag({ -2.0f, 0.0f }, { 0.0f, 0.4f });
    // The page changes while the wall is still being drawn. Only the window is refreshed and
    // nothing is rendered, as rendering could take a posted stroke out of the queue before it is
    // counted.
    host.set("lab", 0.0f);
    editor->refreshEditor();
    tank().mouseUp(at(pixel({ 2.0f, 0.0f })));
    EXPECT_EQ(host.inside.waitingActions(), 0) << "the host opened another page meanwhile";
}

TEST_F(WavePageTest, pickupsComeAndGoAndTheControlsFollowTheChosenOne)
{
    press("pickupTab");
    press("addPickup");
    // One bit for each pickup: 7 is L, R and C, and D makes it 15.
    EXPECT_EQ(value("pickupMask"), 7.0f);
    EXPECT_NEAR(value("pickupCX"), -2.12f, 0.001f);
    // The fader is named after L but acts on the chosen pickup, which after adding is C. So C
    // changes and L keeps its level.
    editor->fader("pickupLGain").slider.setValue(0.5, juce::sendNotificationSync);
    EXPECT_EQ(value("pickupCGain"), 0.5f);
    EXPECT_EQ(value("pickupLGain"), 1.0f);
    press("crestRouting");
    EXPECT_EQ((Contact) editor->chosen("eventType"), Contact::pickupCrestC);

    press("pickupTab");
    turn("measure", false);                 // the view is as high as before
    click({ 3.0f, 0.5f });                  // one click places none
    EXPECT_EQ(value("pickupMask"), 7.0f);
    click({ 3.0f, 0.5f }, left, 2);
    EXPECT_EQ(value("pickupMask"), 15.0f);
    EXPECT_NEAR(value("pickupDX"), 3.0f, 0.01f);
    // With all four in use there is none left to add.
    EXPECT_FALSE(editor->button("addPickup").isEnabled());

    click({ -1.25f, 0.75f }, right);        // L stays
    EXPECT_EQ(value("pickupMask"), 15.0f);
    click({ 3.0f, 0.5f }, right);
    EXPECT_EQ(value("pickupMask"), 7.0f);
    // The chosen pickup is the one that was removed, so the choice goes back to the first, which
    // cannot be removed.
    EXPECT_EQ(editor->chosen("chosenPickup"), 0);
}

TEST_F(WavePageTest, aHeldFaderLetsGoWhenTheHostRemovesItsPickup)
{
    press("pickupTab");
    press("addPickup");
    juce::Slider& level = editor->fader("pickupLGain").slider;
    const juce::MouseEvent middle = Window::clickOn(level);
    level.mouseDown(middle);
    // Read after the press, as pressing the slider may already move its value.
    const float held = value("pickupCGain");
    host.set("pickupMask", 3.0f);
    editor->refreshEditor();
    EXPECT_EQ(edits.begun, edits.ended);
    // The mouse goes on as if nothing had happened. The rest of the gesture must change neither
    // the removed pickup nor L, to which the fader now belongs, and must not begin an edit that
    // nobody ends.
    level.mouseDrag(middle.withNewPosition(juce::Point<float>()));
    level.mouseUp(middle);
    EXPECT_EQ(edits.begun, edits.ended);
    EXPECT_EQ(value("pickupCGain"), held);
    EXPECT_EQ(value("pickupLGain"), 1.0f);
}

TEST_F(WavePageTest, anOscillatorStaysInOpenWater)
{
    host.set("waveExperiment", (float) WaveExperiment::solidBarrier);
    show();
    press("oscillatorTab");
    turn("measure", false);
    const Vec start { -1.45f, 0.0f };
    drag(start, { -0.5f, 1.0f });
    EXPECT_NEAR(value("waveOscAX"), -0.5f, 0.006f);
    // Neither place is open water. The oscillator does not follow there and stays at the last
    // allowed point, (-0.5, 1), while the drag itself goes on.
    for (const Vec refused : { Vec { 0.12f, 1.0f }, Vec { -4.9f, -3.0f } })
        tank().mouseDrag(at(pixel(refused)));
    EXPECT_NEAR(value("waveOscAX"), -0.5f, 0.006f);
    EXPECT_NEAR(value("waveOscAY"), 1.0f, 0.006f);
    EXPECT_EQ(edits.ended, 0);

    editor->button("tankTab").onClick();    // its handle is gone: so is the drag
    EXPECT_EQ(edits.ended, 2);
}

TEST_F(WavePageTest, whatTheMouseHoldsIsLetGoWhenTheWindowCloses)
{
    drag({ -1.25f, 0.75f }, { 0.0f, 0.0f });
    EXPECT_EQ(edits.begun, 2);
    tank().setEnabled(false);
    // A disabled tank ignores this move, or x would be near 2. The gesture is still open, though,
    // and closing the window has to end it.
    tank().mouseDrag(at(pixel({ 2.0f, 0.0f })));
    EXPECT_NEAR(value("pickupLX"), 0.0f, 0.01f);
    editor = nullptr;
    EXPECT_EQ(edits.ended, 2);
}

TEST_F(WavePageTest, aslantAClickMeetsTheBeadAndNotTheStillWaterBehindIt)
{
    const int column = 30, row = 14;
    const Vec bead = WaveLab::point(column, row);
    // The height is put in by hand, and since the water is stopped, no step changes it before the
    // click.
    host.inside.waveLab().visual.height[(std::size_t) (row * WaveLab::columns + column)] = 0.8f;
    host.set("waveView", 1.0f);
    host.set("waveTilt", 60.0f);
    host.set("waveRelief", 2.0f);
    host.act(ActionKind::showForces);       // nothing but news for the window
    show();
    // At a tilt of 60 degrees, distances along the water shrink by cos 60 = 0.5, and heights rise
    // on the screen by sin 60 = 0.866 times the relief: 0.8 * 2 * 0.866 = 1.39 units up. Flat
    // water at that point would belong to another cell, so only a hit on the raised surface finds
    // the bead.
    const float lifted = bead.y * 0.5f - 0.8f * 2.0f * 0.866f;
    click({ bead.x, lifted });
    EXPECT_GT(stirredAt(bead), 0.0f);
}

TEST_F(WavePageTest, aViewWithoutRoomSendsNothing)
{
    Tank& view = tank();
    constexpr struct
    {
        int width, height;
        juce::Point<int> middle;            // where all that lies in the water falls together
    } sizes[] = { { 0, 0, { 36, 47 } }, { 72, 300, { 36, 150 } }, { 300, 94, { 150, 47 } } };
    // The margins are 36 px at the sides and 47 above and below. A width of 72 or a height of 94
    // therefore leaves nothing for the water, so a pixel there corresponds to no distance in the
    // tank.
    for (const auto& size : sizes)
    {
        view.setSize(size.width, size.height);
        const juce::MouseEvent event = at((view.getPosition() + size.middle).toFloat());
        view.mouseDown(event);
        view.mouseDrag(event);
        view.mouseUp(event);
        juce::Image picture(juce::Image::ARGB, 400, 400, true);
        juce::Graphics g(picture);
        view.paint(g);
    }
    // Rendered without show(), which would clear the edits. Afterwards an action that had been
    // sent would be visible as a layer in the water.
    host.render(512);
    EXPECT_EQ(edits.begun, 0);
    EXPECT_EQ(host.inside.waveLab().layerCount, 0u);
}

TEST(WaveSurfaceShading, aCrestShinesWhereItsCellIs)
{
    WaveLab::Field heights {};
    // Row times columns plus column: row 5, column 30.
    heights[5 * WaveLab::columns + 30] = 0.4f;
    juce::Image picture(juce::Image::RGB, waveView::width, waveView::height, true);
    waveView::shadeSurface(picture, heights, 1.0f, false);
    juce::Point<int> greenest;
    for (int y = 0; y < picture.getHeight(); ++y)
        for (int x = 0; x < picture.getWidth(); ++x)
            if (picture.getPixelAt(x, y).getGreen() > picture.getPixelAt(greenest.x, greenest.y).getGreen())
                greenest = { x, y };
    EXPECT_EQ(greenest.x / waveView::pixelsPerCell, 30);
    EXPECT_EQ(greenest.y / waveView::pixelsPerCell, 5);
}
} // namespace kelmo
