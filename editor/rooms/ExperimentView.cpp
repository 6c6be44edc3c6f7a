/*
 * Shows the experiment of the open room and turns mouse movements into parameter changes.
 * Snapshots enter through update(), which collects event flashes, switches views when the mode
 * changes and hands the picture on; paint() draws the still layer and then the moving parts over
 * it. A press may yield a grip, whose parameters stay in an open host gesture until cancelDrag()
 * ends it. A change of room or of handles goes through cancelDrag() too, so that no gesture is
 * left open.
 */
#include "editor/rooms/ExperimentView.h"

#include "editor/rooms/RoomPage.h"
#include "plugin/Processor.h"

#include <algorithm>
#include <utility>

namespace kelmo
{
namespace
{
// Must be no shorter than the longest flash a view draws, or refresh() would stop asking for
// repaints before it has faded.
constexpr double longestFlash = 1500.0;    // ms
} // namespace

ExperimentView::ExperimentView(Processor& owner) : processor(owner)
{
    setName("Interactive experiment");
    setTitle(getName());
    setOpaque(true);
    setMouseCursor(juce::MouseCursor::CrosshairCursor);
    open({});
}

void ExperimentView::open(WorkshopMode mode)
{
    // The grip's callbacks come from the view being left, so they have to finish before shown
    // changes.
    cancelDrag();
    auto& view = views[(std::size_t) mode];
    if (view == nullptr)
        view = pageOf(mode).makeView(processor);
    shown = view.get();
    shown->area = getLocalBounds().toFloat();
    shown->flashes = &flashes;
    handles = shown->handles();
}

void ExperimentView::resized()
{
    shown->area = getLocalBounds().toFloat();
}

void ExperimentView::update(const Snapshot& snapshot)
{
    // Comes before the early return, since events can be new while the room's picture is the same.
    collectFlashes(snapshot);
    if (snapshot.room == picture)
        return;
    const bool entered = std::exchange(picture, snapshot.room).mode != snapshot.room.mode;
    if (entered)
        open(picture.mode);
    shown->take(picture, entered);
    if (std::exchange(handles, shown->handles()) != handles)
        cancelDrag();
    setTooltip(shown->help());
    pace.refresh(true);
}

void ExperimentView::collectFlashes(const Snapshot& snapshot)
{
    if (std::exchange(seenResets, snapshot.resetCount) != snapshot.resetCount)
    {
        seenEvents = 0;
        flashes.fill({});
    }
    const double now = juce::Time::getMillisecondCounterHiRes();
    const std::uint64_t count = snapshot.scheduledCount, size = flashes.size();
    // Serials count from 1, and the ring holds only the last size events. If size were 16, with 10
    // seen and a count of 40, reading would start at max(11, 25) and skip 11 to 24, already
    // overwritten. The comparison keeps the unsigned count - size from wrapping.
    for (std::uint64_t serial = std::max(seenEvents + 1, count > size ? count - size + 1 : 1); serial <= count; ++serial)
    {
        const Snapshot::EventMark& event = snapshot.scheduledEvents[serial % size];
        flashes[serial % size] = { event.position, event.strength, event.contact, event.note, now };
        lastFlash = now;
    }
    seenEvents = count;
}

void ExperimentView::refresh()
{
    pace.refresh(juce::Time::getMillisecondCounterHiRes() < lastFlash + longestFlash);
}

void ExperimentView::paint(juce::Graphics& g)
{
    const Pace::Painting painting(pace);
    const auto still = { (float) picture.mode, shown->stillDependsOn() };
    backdrop.draw(g, getLocalBounds(), still, [this](juce::Graphics& kept) { shown->paintStill(kept); });
    shown->paint(g);
}

// ---- The mouse

void ExperimentView::mouseDown(const juce::MouseEvent& event)
{
    if (grip || !isLeftOrRight(event))
        return;
    grip = shown->press(event);
    if (!grip)
        return;
    const char* const ids[] = { grip->x, grip->y };
    for (std::size_t i = 0; i < held.size(); ++i)
        if (ids[i] != nullptr)
        {
            held[i] = processor.parameters.getParameter(ids[i]);
            held[i]->beginChangeGesture();
        }
    if (!grip->aims)
        setMouseCursor(juce::MouseCursor::DraggingHandCursor);
    // The gestures are open by now, so the host gets the jump's value inside them.
    if (grip->jumps)
        moveTo(event.position);
}

void ExperimentView::mouseDrag(const juce::MouseEvent& event)
{
    if (grip)
        moveTo(event.position);
}

void ExperimentView::moveTo(Point point)
{
    if (grip->moved)
        grip->moved(point);
    if (grip->valueAt)
        if (const std::optional<Vec> value = grip->valueAt(point))
        {
            const float values[] = { value->x, value->y };
            for (std::size_t i = 0; i < held.size(); ++i)
                if (held[i] != nullptr)
                    held[i]->setValueNotifyingHost(held[i]->convertTo0to1(values[i]));
        }
    repaint();                             // what is only aimed at shows in no new picture
}

void ExperimentView::mouseUp(const juce::MouseEvent& event)
{
    // Has to run before cancelDrag(), which empties the grip.
    if (grip && grip->released)
        grip->released(event.position);
    cancelDrag();
}

void ExperimentView::cancelDrag()
{
    if (!grip)
        return;
    for (auto*& parameter : held)
        if (parameter != nullptr)
            std::exchange(parameter, nullptr)->endChangeGesture();
    // The grip is emptied before ended() runs, so a cancelDrag() from in there returns at once.
    if (const auto ended = std::exchange(grip, std::nullopt)->ended)
        ended();
    setMouseCursor(juce::MouseCursor::CrosshairCursor);
    repaint();
}

void ExperimentView::mouseWheelMove(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    if (const int steps = wheelSteps.add(event, wheel); steps != 0)
        shown->wheel(event, steps);
}
} // namespace kelmo
