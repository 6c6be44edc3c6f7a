// The mouse in the Particle Lab: it throws, adds and removes spheres, draws walls, and moves what a host records.
#include "editor/NewExperiment.h"
#include "editor/Stage.h"
#include "tests/support/Tour.h"

#include <gtest/gtest.h>

namespace kelmo
{
namespace
{
// Sends made-up mouse events into a Stage and checks what reaches the simulation, the stored
// parameters and the picture. The fixture keeps a prepared host, the view on its processor and a
// clock that only the tests move. Mouse handlers run at once, but the world takes over what they
// ask for only when the host renders; show() does that and hands the view a fresh snapshot.
// Parameter gestures can be read without a block. The last two tests need no Stage of their own
// and work through a whole window or a bare host.
constexpr auto left = juce::ModifierKeys::leftButtonModifier;

struct StageTest : testing::Test
{
    StageTest()
    {
        stage->setSize(815, 515);
        host.prepare();
        host.processor->addListener(&edits);
    }
    // Runs before any member is destroyed, so the host can no longer call edits, which goes before
    // it. Gestures that the view ends in its own destructor are therefore counted only if a test
    // closes it earlier.
    ~StageTest() override { host.processor->removeListener(&edits); }

    void load(Scene scene)
    {
        host.processor->loadScene(scene);
        host.set("run", 0.0f);              // spheres stay where the test finds them
        show();
    }
    void show()                             // after what the mouse did
    {
        host.render(512);
        auto snapshot = std::make_unique<Snapshot>();
        host.processor->read(*snapshot, nullptr);
        stage->update(*snapshot);
        // Cleared last, so the counts a test reads begin after its most recent show().
        edits.clear();
    }

    // Turns a place in the world into an event at that point of the view. Press position and press
    // time are those of the event itself, so a drag carries no distance from where it began.
    juce::MouseEvent at(Vec place, int modifiers = left, int clicks = 1) const
    {
        const auto point = stage->toScreen(place);
        const juce::Time time(milliseconds);
        return { juce::Desktop::getInstance().getMainMouseSource(), point, juce::ModifierKeys(modifiers), 1.0f, 0.0f,
                 0.0f, 0.0f, 0.0f, stage.get(), stage.get(), time, point, time, clicks, false };
    }
    // Calls the handler directly, with no dispatch in between: what a disabled or tiny view
    // refuses, it must refuse itself.
    void press(Vec place, int modifiers = left, int clicks = 1) { stage->mouseDown(at(place, modifiers, clicks)); }
    void drag(Vec place, int modifiers = left) { stage->mouseDrag(at(place, modifiers)); }
    void release(Vec place, int modifiers = left) { stage->mouseUp(at(place, modifiers)); }

    World& world() { return host.inside.world(); }
    float value(const char* id) const { return host.processor->storedValue(id); }

    // Declared before the view, which is built on its processor and so has to be destroyed first.
    Host host;
    Edits edits;
    std::unique_ptr<Stage> stage = std::make_unique<Stage>(*host.processor);
    // Stands still unless a test advances it; speeds come from these times, not from how fast the
    // test runs.
    juce::int64 milliseconds = 1000;
};
} // namespace

TEST_F(StageTest, aSphereFliesOnWithThePointerUnlessItRestedBeforeTheRelease)
{
    // Milliseconds between the last drag and the release, and the share of the speed that is left:
    // 1 - 75 / 150 = 0.5, and nothing after 150.
    for (const auto& [rest, share] : { std::pair { 0, 1.0f }, std::pair { 75, 0.5f }, std::pair { 150, 0.0f } })
    {
        load(Scene::freeFall);
        const Vec start = world().bodies[0].position;
        Vec pointer = start + Vec { 0.1f, 0.05f };           // not in its middle: the sphere must not jump there
        press(pointer);
        for (int i = 0; i < 20; ++i)                         // 2 m/s to the left and 1 m/s up
        {
            milliseconds += 10;
            pointer = pointer + Vec { -0.02f, -0.01f };
            drag(pointer);
        }
        milliseconds += rest;
        release(pointer);
        host.render(1);
        const Body& body = world().bodies[0];
        // Twenty drags of 0.02 make 0.4. The sphere moves as far as the pointer did and keeps its
        // distance to it.
        EXPECT_NEAR(body.position.x, start.x - 0.4f, 0.002f);
        EXPECT_NEAR(body.position.y, start.y - 0.2f, 0.002f);
        EXPECT_NEAR(body.velocity.x, -2.0f * share, 0.02f) << rest;
        EXPECT_NEAR(body.velocity.y, -1.0f * share, 0.02f) << rest;
        EXPECT_EQ(world().heldId, 0);
    }
}

TEST_F(StageTest, windsSunsAndPortalsAreMovedAsParametersAndStayInside)
{
    constexpr struct
    {
        Scene scene;
        const char* strength;               // switches it on; null: always there
        const char* x;
        const char* y;
        Vec place;
    } handles[] = { { Scene::freeFall, "windB", "windBX", "windBY", { -2.35f, -0.45f } },
                    { Scene::orbit, "binary", "sunBX", "sunBY", { 0.72f, 0.0f } },
                    { Scene::wormhole, nullptr, "portalAX", "portalAY", { -2.65f, -0.72f } } };
    for (const auto& handle : handles)
    {
        load(handle.scene);
        if (handle.strength != nullptr)
            host.set(handle.strength, 1.0f);
        // Once more after load(), so that the view knows of the handle just switched on and the
        // edits made by set() are forgotten.
        show();
        const Vec grip = handle.place + Vec { 0.1f, -0.1f };
        press(grip);
        drag(grip + Vec { 0.3f, 0.5f });
        EXPECT_NEAR(value(handle.x), handle.place.x + 0.3f, 0.011f) << handle.x;
        EXPECT_NEAR(value(handle.y), handle.place.y + 0.5f, 0.011f) << handle.y;
        // Far below the container: the value has to stop at its edge while the gesture goes on.
        drag({ 0.0f, -30.0f });
        EXPECT_GT(value(handle.y), -3.1f) << handle.y;
        EXPECT_EQ(edits.ended, 0);
        release({ 0.0f, -30.0f });
        // One gesture for x and one for y, however many drags lie between.
        EXPECT_EQ(edits.begun, 2);
        EXPECT_EQ(edits.ended, 2);
    }
}

TEST_F(StageTest, aDoubleClickAddsASphereWhereThereIsRoomAndARightClickRemovesIt)
{
    load(Scene::freeFall);
    const int before = world().count;
    const Vec place { -1.5f, 0.8f };
    press(place, left, 2);
    press({ 4.9f, 3.0f }, left, 2);         // in the wall
    // The right click below has to find the new sphere, so the view needs a snapshot that holds
    // it.
    show();
    ASSERT_EQ(world().count, before + 1);
    EXPECT_NEAR(world().bodies[(std::size_t) before].position.x, place.x, 0.001f);

    // Nothing lies here, so this click must remove nothing; otherwise the count would end one
    // lower.
    press({ 1.5f, 0.8f }, juce::ModifierKeys::rightButtonModifier);
    press(place, juce::ModifierKeys::rightButtonModifier);
    show();
    EXPECT_EQ(world().count, before);
}

TEST_F(StageTest, wallsAreDrawnFreehandOrStraightAndNeverByAClick)
{
    load(Scene::freeFall);
    stage->drawing = true;
    const Vec body = world().bodies[0].position;
    press(body);                            // begins a wall, and does not grab
    release(body);
    show();
    EXPECT_EQ(world().barrierCount, 0);
    EXPECT_EQ(world().heldId, 0);

    constexpr int withShift = left | juce::ModifierKeys::shiftModifier;
    // Four drags give four walls freehand, but with shift a single one from the press to the last
    // point.
    for (const auto& [modifiers, walls] : { std::pair { (int) left, 4 }, std::pair { withShift, 1 } })
    {
        world().barrierCount = 0;
        // Pressed without shift in both cases; what is held during the drags and the release
        // decides.
        press({ -2.0f, 1.0f });
        for (int i = 1; i <= 4; ++i)
            drag({ -2.0f + 0.5f * (float) i, i % 2 == 0 ? 1.0f : 1.3f }, modifiers);
        // Same point as the last drag, which must not add a fifth wall.
        release({ 0.0f, 1.0f }, modifiers);
        show();
        ASSERT_EQ(world().barrierCount, walls);
        EXPECT_NEAR(world().barriers[0].a.x, -2.0f, 0.001f);
        EXPECT_NEAR(world().barriers[(std::size_t) walls - 1].b.x, 0.0f, 0.001f);
    }
}

TEST_F(StageTest, whatTheMouseHoldsIsLetGoWhenTheViewIsDisabledOrCloses)
{
    load(Scene::wormhole);
    const Vec portal { -2.65f, -0.72f }, body = world().bodies[0].position;
    stage->setEnabled(false);
    press(portal);
    press(body);
    show();
    EXPECT_EQ(edits.begun, 0);
    EXPECT_EQ(world().heldId, 0);

    stage->setEnabled(true);
    press(portal);
    stage->setEnabled(false);
    drag({ 0.0f, 0.0f });
    EXPECT_FLOAT_EQ(value("portalAX"), portal.x);
    release({ 0.0f, 0.0f });
    // One end each for x and y. Ending them both on disabling and again on release would give
    // four.
    EXPECT_EQ(edits.ended, 2);

    stage->setEnabled(true);
    press(body);
    host.render(1);
    EXPECT_NE(world().heldId, 0);
    // Pressed while the sphere is still held, so closing the view has two things to let go of.
    press(portal);
    stage = nullptr;
    host.render(1);
    EXPECT_EQ(world().heldId, 0);
    EXPECT_EQ(edits.begun, edits.ended);
}

TEST_F(StageTest, theArrowInTheCornerPointsWhereGravityPulls)
{
    stage->showVectors = true;
    const juce::Point root(stage->getWidth() - 44, 65), down(0, 10), right(10, 0);
    for (const auto& [angle, tip] : { std::pair(0.0f, down), std::pair(90.0f, right), std::pair(-90.0f, -right) })
    {
        host.set("angle", angle);
        show();
        const juce::Image picture = stage->createComponentSnapshot(stage->getLocalBounds());
        const auto isLit = [&](auto place) { return picture.getPixelAt(place.x, place.y).getBrightness() > 0.4f; };
        EXPECT_TRUE(isLit(root + tip)) << angle;
        // The opposite side must stay dark, or a line through the root would pass for an arrow.
        EXPECT_FALSE(isLit(root - tip)) << angle;
    }
}

TEST_F(StageTest, aSphereLeavesATrailButNotThroughAPortalOrAWall)
{
    load(Scene::wormhole);
    auto snapshot = std::make_unique<Snapshot>();
    host.processor->read(*snapshot, nullptr);
    Body& body = snapshot->bodies[0];
    // The same step to the right each time: flown at 9, taken through a portal because the
    // cooldown rose from 0 to 72, and impossible to have flown with a velocity to the left.
    constexpr struct { float flight; int cooldown; bool leaps; } cases[] = { { 9.0f, 0, false }, { 9.0f, 72, true },
                                                                             { -9.0f, 0, true } };
    for (const auto& [flight, cooldown, leaps] : cases)
    {
        body.position = { -1.6f, 1.3f };
        body.velocity = { flight, 0.0f };
        body.portalCooldown = 0;
        // Marks a new start, so the way back from 2.1 to -1.6 is not drawn as a trail of its own.
        ++snapshot->resetCount;
        stage->update(*snapshot);
        const auto colourBetween = [&]
        {
            const auto middle = stage->toScreen({ 0.2f, 1.3f }).toInt();
            return stage->createComponentSnapshot({ middle.x, middle.y, 1, 1 }).getPixelAt(0, 0);    // quick: it fades
        };
        const juce::Colour before = colourBetween();
        body.position.x = 2.1f;
        body.portalCooldown = cooldown;
        stage->update(*snapshot);
        EXPECT_EQ(colourBetween() == before, leaps) << flight << " " << cooldown;
    }
}

TEST_F(StageTest, aViewWithoutRoomSendsNothing)
{
    load(Scene::wormhole);
    // No area at all, then too narrow, then too flat.
    for (const auto& [width, height] : { std::pair { 0, 0 }, std::pair { 48, 300 }, std::pair { 300, 86 } })
    {
        stage->setSize(width, height);
        press({});
        drag({});
        release({});
        press({}, left, 2);
        juce::Image picture(juce::Image::ARGB, 400, 400, true);
        juce::Graphics g(picture);
        stage->paint(g);
    }
    host.render(512);
    EXPECT_TRUE(edits.changed.empty());
    EXPECT_EQ(edits.begun, 0);
    EXPECT_EQ(world().count, 2);
}

TEST(ParticlePage, closingTheWindowEndsARewindThatIsHeld)
{
    Window window;
    window.take({ "button Rules" });
    auto& rewind = dynamic_cast<juce::Button&>(*window.find("button Rewind"));
    rewind.setState(juce::Button::buttonOver);
    rewind.setState(juce::Button::buttonDown);
    window.host.render(512);
    EXPECT_TRUE(window.host.inside.snapshot().rewinding);
    // The button never comes up, so closing itself has to end the rewind.
    window.editor = nullptr;
    window.host.render(512);
    EXPECT_FALSE(window.host.inside.snapshot().rewinding);
}

TEST(ParticlePage, everyNewExperimentIsAnotherSceneThatPullsItsSpheres)
{
    Host host;
    host.prepare();
    for (int i = 0; i < 100; ++i)
    {
        const Scene before = host.processor->currentScene();
        startNewExperiment(*host.processor);
        host.render(32);
        EXPECT_NE(host.processor->currentScene(), before);
        // Spheres are pulled either by another field than plain gravity or by a gravity above
        // zero.
        const bool pulls = host.processor->storedValue("field") != (float) gravityField
                           || host.processor->storedValue("gravity") > 0.0f;
        EXPECT_TRUE(pulls) << (int) host.processor->currentScene();
    }
    EXPECT_LE(host.inside.world().barrierCount, 1);          // each scene starts without the walls of the last
}
} // namespace kelmo
