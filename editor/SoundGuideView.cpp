// The view shows where the parameters say that things are: a drag writes them, and the next refresh moves the handle.
#include "editor/SoundGuideView.h"

#include "editor/Mouse.h"
#include "sound/Tube.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
using juce::Rectangle;

namespace
{
// The order follows Handle, because parameterOf() indexes this table with it.
constexpr const char* handleParameters[] = { "soundSourceX", "soundMicrophoneX", soundWaves::obstacleIds[0],
                                             soundWaves::obstacleIds[1] };
constexpr double slowMotion = 40.0;        // a pulse crosses the tube within 9 ms
constexpr double afterglow = 0.015;        // seconds of sound
} // namespace

SoundGuideView::SoundGuideView(Processor& owner) : processor(owner)
{
    setName("Waveguide");
    setTitle(getName());
    setOpaque(true);
    setTooltip("Drag the source and microphone along the tube. Double-click inside the tube to add a panel, or "
               "right-click a panel to remove it.");
}

void SoundGuideView::update(const soundWaves::Settings& newSettings, double seconds)
{
    const bool pulseStarts = hasSettings && newSettings.pulseNumber != settings.pulseNumber;
    if (pulseStarts)
        pulseTime = 0.0;
    // With no time passed and equal settings nothing is repainted. A changed setting still gets
    // through while paused, so a dragged handle moves although phase and pulse stand still.
    const bool moves = seconds > 0.0 || newSettings != settings;
    settings = newSettings;
    hasSettings = true;
    if (!moves)
        return;

    phase += settings.speed * seconds * 1.6;
    // Taking off the whole turns keeps the phase from 0 up to 1: 1.2 becomes 0.2.
    phase -= std::floor(phase);
    // Slow motion turns a step of 0.05 s into 1.25 ms of the pulse's travel.
    if (showsPulse())
        pulseTime += seconds / slowMotion;
    if (pulseTime > soundWaves::pulseEnd(settings) + afterglow)
        pulseTime = -1.0;
    repaint();
}

// ---- Where things stand

Rectangle<float> SoundGuideView::tubeArea() const
{
    // Above it the title and the source's label, below it the microphone's label, the arrivals and two lines of text.
    return getLocalBounds().reduced(22, 0).withTrimmedTop(97).withTrimmedBottom(170).toFloat();
}

float SoundGuideView::placeAt(float pointerX) const
{
    // This is the inverse of x(). A pointer beside the tube gives a place below 0 or above 1,
    // which mouseDrag() clamps. The lower limit of 1 avoids a division by zero in a very narrow
    // view.
    return (pointerX - tubeArea().getX()) / std::max(tubeArea().getWidth(), 1.0f);
}

float SoundGuideView::placeOf(Handle handle) const
{
    const float places[] = { settings.sourceX, settings.microphoneX, settings.obstacleA, settings.obstacleB };
    return places[handle];
}

Rectangle<int> SoundGuideView::labelArea(Handle handle) const
{
    const auto tube = tubeArea().toNearestInt();
    const int left = juce::roundToInt(x(placeOf(handle))) - 53;
    // The label is 106 wide and centred on its handle until it meets an end of the tube. The inner
    // max keeps the upper bound from falling below the lower one, which std::clamp requires, when
    // the tube is narrower than the label.
    return { std::clamp(left, tube.getX(), std::max(tube.getRight() - 106, tube.getX())),
             handle == source ? tube.getY() - 20 : tube.getBottom() + 5, 106, 18 };
}

std::optional<SoundGuideView::Handle> SoundGuideView::handleAt(juce::Point<float> point) const
{
    // Labels come before panels because the source's label, grown by 5, reaches 3 pixels into the
    // tube.
    for (const Handle handle : { source, microphone })
        if (labelArea(handle).expanded(0, 5).toFloat().contains(point))
            return handle;
    // A panel can be grabbed up to 10 pixels to either side. Where both are in reach, panelA wins.
    if (tubeArea().contains(point))
        for (const Handle handle : { panelA, panelB })
            if (placeOf(handle) > 0.0f && std::abs(x(placeOf(handle)) - point.x) <= 10.0f)
                return handle;
    return {};
}

// ---- The mouse. A disabled view gets its events too.

juce::RangedAudioParameter& SoundGuideView::parameterOf(Handle handle) const
{
    return *processor.parameters.getParameter(handleParameters[handle]);
}

void SoundGuideView::mouseDown(const juce::MouseEvent& event)
{
    // A second press during a drag must first close the open gesture, or dragged would be
    // overwritten and the host would never hear its end.
    endDrag();
    const auto handle = handleAt(event.position);
    if (!isEnabled() || !isLeftOrRight(event) || !handle)
        return;
    if (!event.mods.isPopupMenu())
    {
        dragged = handle;
        // The offset keeps the handle from jumping to the pointer: grabbed at 0.52 while it stands
        // at 0.50, it gets -0.02, and a pointer at 0.60 puts it at 0.58.
        grabOffset = placeOf(*handle) - placeAt(event.position.x);
        parameterOf(*handle).beginChangeGesture();
    }
    else if (*handle >= panelA)
    {
        processor.placeSoundObstacle(*handle - panelA, 0.0f);
    }
}

void SoundGuideView::mouseDrag(const juce::MouseEvent& event)
{
    if (!dragged)
        return;
    const float place = placeAt(event.position.x) + grabOffset;
    auto& parameter = parameterOf(*dragged);
    // The lower limits also keep a dragged panel away from 0, which would mean that it is not
    // there.
    const float allowed = *dragged >= panelA ? std::clamp(place, 0.25f, 0.95f) : std::clamp(place, 0.01f, 0.99f);
    parameter.setValueNotifyingHost(parameter.convertTo0to1(allowed));
}

void SoundGuideView::endDrag()
{
    if (dragged)
        parameterOf(*dragged).endChangeGesture();
    dragged = {};
}

void SoundGuideView::mouseDoubleClick(const juce::MouseEvent& event)
{
    const bool isFree = tubeArea().contains(event.position) && !handleAt(event.position);
    if (!isEnabled() || !isLeftOrRight(event) || !isFree || event.mods.isPopupMenu())
        return;
    // The first absent panel is used, panelA before panelB. With both in place a double-click does
    // nothing.
    for (const Handle handle : { panelA, panelB })
        if (placeOf(handle) == 0.0f)
        {
            processor.placeSoundObstacle(handle - panelA, placeAt(event.position.x));
            processor.post({ .kind = ActionKind::startPulse });
            return;
        }
}
} // namespace kelmo
