// Every room in its window: painted at all sizes, and each handle is where it is drawn.
#include "editor/rooms/RoomPage.h"
#include "tests/support/Tour.h"

#include <cmath>
#include <map>
#include <unordered_set>

namespace kelmo
{
namespace
{
using Handle = std::set<int>;              // the parameters that it moves, by the host's numbers

// The parameters whose gestures are open, as a host sees them.
struct Gestures : juce::AudioProcessorListener
{
    // Notes every change, whoever made it. A test that sets values through the host has to clear
    // this set before it counts what the mouse has moved.
    void audioProcessorParameterChanged(juce::AudioProcessor*, int index, float) override { moved.insert(index); }
    void audioProcessorChanged(juce::AudioProcessor*, const ChangeDetails&) override {}
    void audioProcessorParameterChangeGestureBegin(juce::AudioProcessor*, int index) override { open.insert(index); }
    void audioProcessorParameterChangeGestureEnd(juce::AudioProcessor*, int index) override { open.erase(index); }

    // Holds a parameter from the beginning of its gesture to the end, so between a press and its
    // release it tells what the mouse has hold of.
    Handle open;
    Handle moved;                          // since the beginning, also by a click alone
};

class RoomInWindow : public testing::TestWithParam<int>
{
protected:
    RoomInWindow()
    {
        // The items of the chooser count from 1, the rooms from 0.
        window.open({ { "button Experiments" }, { "chooser Room", GetParam() + 1 } });
        window.editor->setSize(1360, 740);         // whatever display there is
        // Signs on after the page is open, so that the clicks that led there are not among the
        // moved parameters.
        window.host.processor->addListener(&gestures);
        for (juce::Component* const child : window.editor->getChildren())
            if (child->getName() == "Interactive experiment")
                view = child;
        play(1.0, true);
        play(3.0);                         // what the keys have moved comes to rest
    }
    // The gestures are destroyed before the window, which could otherwise still report to them
    // while it closes.
    ~RoomInWindow() override { window.host.processor->removeListener(&gestures); }

    void play(double seconds, bool withKeys = false)
    {
        // Sixty ticks of 800 samples make a second at 48 kHz. With keys, every twentieth tick
        // plays a note, so one second brings 60, 64 and 68.
        for (int tick = 0; tick < (int) (60 * seconds); ++tick)
        {
            if (withKeys && tick % 20 == 0)
                window.host.send(juce::MidiMessage::noteOn(1, 60 + tick / 5, 0.8f));
            window.host.render(800);
            window.editor->refreshEditor();
        }
    }
    // Takes the handler as a pointer to member, so that press, drag and release share one way of
    // building the event. The button comes from the member of that name, and a place other than
    // the start marks the event as dragged.
    void mouse(void (juce::Component::*what)(const juce::MouseEvent&), juce::Point<float> place, juce::Point<float> from,
               int clicks = 1)
    {
        const juce::Time now = juce::Time::getCurrentTime();
        (view->*what)({ juce::Desktop::getInstance().getMainMouseSource(), place, button, 1.0f, 0.0f, 0.0f, 0.0f, 0.0f, view,
                        view, now, from, now, clicks, place != from });
    }
    // What a press there takes hold of. It lets go at once.
    Handle heldAt(juce::Point<float> place)
    {
        mouse(&juce::Component::mouseDown, place, place);
        // Copied before the release, which ends the gestures and so empties the set.
        const Handle held = gestures.open;
        mouse(&juce::Component::mouseUp, place, place);
        return held;
    }
    // A plot that fits itself to a value takes its handle a little away from the mouse.
    bool isNear(juce::Point<float> place, const Handle& handle)
    {
        // Tries the place itself first, then up to 20 pixels to either side, but never up or down.
        // The press must hold exactly the same set of parameters, not just some of them.
        for (const float x : { 0.0f, -10.0f, 10.0f, -20.0f, 20.0f })
            if (heldAt(place.translated(x, 0.0f)) == handle)
                return true;
        return false;
    }
    void drag(juce::Point<float> from, juce::Point<float> to)
    {
        mouse(&juce::Component::mouseDown, from, from);
        mouse(&juce::Component::mouseDrag, to, from);
        mouse(&juce::Component::mouseUp, to, from);
    }
    // Presses either button all over the view, and tells what that holds or moves. Some handles are there only after a
    // double-click has set them in a free place.
    Handle reachedByMouse()
    {
        Handle reached;
        // Several places at half height, since one alone may already be taken by something else in
        // the view.
        for (const float x : { 0.4f, 0.6f, 0.46f, 0.28f })
        {
            const juce::Point<float> point = view->getLocalBounds().toFloat().getRelativePoint(x, 0.5f);
            mouse(&juce::Component::mouseDown, point, point, 2);
            mouse(&juce::Component::mouseUp, point, point, 2);
            play(0.1);
        }
        // The left button comes last, so that the member is back at its usual value for the calls
        // that follow.
        for (const int either : { juce::ModifierKeys::rightButtonModifier, juce::ModifierKeys::leftButtonModifier })
        {
            button = either;
            // The grid of 6 pixels starts 3 pixels in, so a handle at least 6 pixels wide and high
            // that lies well inside the view is hit at least once.
            for (int y = 3; y < view->getHeight(); y += 6)
                for (int x = 3; x < view->getWidth(); x += 6)
                    reached.merge(heldAt({ (float) x, (float) y }));
        }
        // A set's merge takes the elements out of its source. Afterwards gestures.moved keeps only
        // those that were in reached already, so it must not be read as a full record.
        reached.merge(gestures.moved);
        return reached;
    }
    std::string namesOf(const Handle& parameters) const
    {
        std::string names;
        for (const int index : parameters)
            names += window.idOf(index).toStdString() + " ";
        return names;
    }

    Window window;
    Gestures gestures;
    juce::Component* view = nullptr;
    juce::ModifierKeys button = juce::ModifierKeys::leftButtonModifier;    // of the mouse
};
} // namespace

TEST_P(RoomInWindow, fillsItsViewAtAllSizes)
{
    for (const auto& [width, height] : { std::pair { 940, 708 }, { 1360, 740 }, { 1610, 1000 } })
    {
        // The constructor has already let the room run, so each size shows a room in use and not
        // an empty one.
        window.editor->setSize(width, height);
        window.editor->refreshEditor();
        const juce::Image picture = view->createComponentSnapshot(view->getLocalBounds());
        std::unordered_set<juce::uint32> colours;
        for (int y = 0; y < picture.getHeight(); y += 3)
            for (int x = 0; x < picture.getWidth(); x += 3)
                colours.insert(picture.getPixelAt(x, y).getARGB());
        // Looking at every third pixel each way is enough to tell a painted view from a blank or
        // flat one.
        EXPECT_GT(colours.size(), 300u) << width;
    }
}

TEST_P(RoomInWindow, namesItsControlsInFullInTheSmallestWindow)
{
    window.editor->setSize(940, 708);
    expectTidyLayout(*window.editor);
    expectSpokenNames(*window.editor);
    for (const auto& tab : pageOf((WorkshopMode) GetParam()).tabs)
    {
        // Names the tab in each failure of the checks below, which otherwise would not tell which
        // one was open.
        SCOPED_TRACE(tab.name);
        window.take({ std::string("button ") + tab.name });
        expectTidyLayout(*window.editor);
    }
}

TEST_P(RoomInWindow, findsEachHandleWhereItIsDrawn)
{
    if (roomCards[(std::size_t) GetParam()].key == std::string("tide"))
        window.host.set("run", 0.0f);                      // else the Earth carries its gauges away
    const std::vector<float> initial = window.values();
    // Puts back both the parameters and what a press has set in motion. The short play between
    // them lets the values arrive before the reset.
    const auto putBack = [&]
    {
        window.setByHost(initial);
        play(0.1);
        window.host.act(ActionKind::workshopGesture, {}, resetGesture);    // what a press has thrown moves some handles
        play(0.1);
    };
    putBack();

    std::map<Handle, std::vector<juce::Point<float>>> handles;
    for (int y = 3; y < view->getHeight(); y += 6)
        for (int x = 3; x < view->getWidth(); x += 6)
        {
            const juce::Point<float> place((float) x, (float) y);
            // Places that hold the same set of parameters count as one handle, and those that hold
            // nothing are left out.
            if (const Handle held = heldAt(place); !held.empty())
                handles[held].push_back(place);
        }
    // A gesture still open after the scan would turn up in whatever the next presses hold.
    EXPECT_TRUE(gestures.open.empty());

    for (const auto& [parameters, places] : handles)
    {
        // The middle one of the places found, not their average: for a ring or an arc the average
        // could lie where nothing is held. Of nine places it is the fifth.
        const juce::Point<float> handle = places[places.size() / 2];
        bool follows = false;
        // A handle may slide along one line only, or stand at the end of its range, so one way out
        // of the four is enough. Each starts from the initial state, so that the drags do not add
        // up.
        for (const juce::Point<float> way : { juce::Point<float>(24, 0), { -24, 0 }, { 0, 24 }, { 0, -24 } })
        {
            putBack();
            drag(handle, handle + way);
            // Read straight after the drag. The play that follows lets the view move its handle
            // before isNear presses at the new place.
            const bool moved = std::any_of(parameters.begin(), parameters.end(), [&](int index)
                                           { return window.values()[(std::size_t) index] != initial[(std::size_t) index]; });
            play(0.1);
            // Both must hold for the same way: a value has changed, and a press near the end of
            // the drag takes hold of the same parameters again.
            follows |= moved && isNear(handle + way, parameters);
        }
        EXPECT_TRUE(follows) << namesOf(parameters) << "at " << handle.toString();
    }
}

// What a room shows only under some settings, and the control there that the tour does not get to.
struct Corner
{
    int room;
    std::vector<std::pair<const char*, float>> settings;
    Steps steps = {};
    const char* control = "";
};
const Corner corners[] = {
    { 1, { { "rhythmStyle", 1.0f } } },                                              // Son Clave
    { 1, { { "rhythmExtended", 1.0f } }, { { "chooser Edit ring", 2 } }, "slider Active hits" },
    { 1, { { "rhythmExtended", 1.0f } }, { { "chooser Edit ring", 3 } }, "slider Active hits" },
    { 2, { { "mechanicStyle", 1.0f }, { "trammelTracks", 3.0f } } },
    { 2, { { "mechanicStyle", 2.0f }, { "harpLinks", 3.0f } }, {}, "slider Third length" },
};

// By a control, or by a handle in the view.
TEST_P(RoomInWindow, reachesEveryParameterAndEventOfTheRoom)
{
    const RoomCard& card = roomCards[(std::size_t) GetParam()];
    // Begins with everything that the room's card lists, and loses an id whenever something moves
    // it. What is left at the end is out of the user's reach.
    std::set<juce::String> ids;
    for (const ParameterRow& row : card.parameters)
        ids.insert(row.id);
    // The range of events includes its last one.
    for (int type = (int) card.events.first; type <= (int) card.events.last; ++type)
        ids.insert(eventControls[type].id);
    if (card.toggle != nullptr)
        ids.erase(card.toggle);            // the chooser "Room" sets it

    const auto reach = [&](const Handle& parameters)
    {
        for (const int index : parameters)
            ids.erase(window.idOf(index));
    };
    const std::vector<float> initial = window.values();
    reach(reachedByMouse());
    for (const Corner& corner : corners)
    {
        if (corner.room != GetParam())
            continue;
        // Each corner starts from the initial values, so the settings of one do not help another.
        window.setByHost(initial);
        for (const auto& [id, value] : corner.settings)
            window.host.set(id, value);
        play(0.1);
        // The settings above came through the host and would otherwise pass for something that the
        // user has reached.
        gestures.moved.clear();
        for (const Step& step : corner.steps)
            window.take(step);
        if (juce::Component* const control = window.find(corner.control))
            window.move(*control);
        // Also brings in what the steps and the control have moved, since that has gathered in
        // gestures.moved since it was cleared.
        reach(reachedByMouse());
    }

    Tour tour;
    // Among these are the chooser and the buttons that would lead the tour out of the room under
    // test.
    tour.leftAlone.insert({ "chooser Room", "button Particle Lab", "button Wave Tank", "button Sound Waves",
                            "button Experiments", "button Reset defaults", "button Routing", "button Guide",
                            "button Hide" });
    tour.onMove = [&](const std::string&, const Tour::Moved& moved) { reach(moved); };
    // Each start is a whole path from the first click on, so the tour can begin again from any of
    // them.
    std::vector<Steps> starts { { { "button Experiments" }, { "chooser Room", GetParam() + 1 } } };
    for (const char* const name : { "button Double barrier", "button Thermal wall" })    // each makes others usable
        if (window.find(name) != nullptr)
        {
            // Copies the first path, not the latest, so the two buttons are never pressed one
            // after the other. A room that has neither keeps its single start.
            starts.push_back(starts.front());
            starts.back().push_back({ name });
        }
    tour.explore(starts);
    // One failure for each id, so that a single run lists all that is missing.
    for (const juce::String& id : ids)
        ADD_FAILURE() << "nothing moves " << id;
}

// GoogleTest allows no spaces or punctuation in the name of a test, so only the letters of the
// title remain. Two rooms must therefore differ in their letters, as the names have to be unique.
INSTANTIATE_TEST_SUITE_P(, RoomInWindow, testing::Range(0, (int) roomCount), [](const auto& room) { return juce::String(roomCards[(std::size_t) room.param].title).retainCharacters("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ").toStdString(); });
} // namespace kelmo
