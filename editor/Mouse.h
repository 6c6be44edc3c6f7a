// What the views take from the mouse, without the framework's habits that surprise a player.
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <utility>

namespace kelmo
{
// The middle button does nothing anywhere.
inline bool isLeftOrRight(const juce::MouseEvent& event)
{
    return event.mods.isLeftButtonDown() || event.mods.isRightButtonDown();
}

// The framework counts on: a second double-click right after the first ends with the fourth click.
inline bool isDoubleClick(const juce::MouseEvent& event) { return event.getNumberOfClicks() % 2 == 0; }

// One notch of a wheel is one step, however far the system says that it went. A trackpad sends many small parts of a
// step, which add up.
class WheelSteps
{
public:
    int add(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)       // up is positive
    {
        const bool isSideways = event.mods.isShiftDown() && wheel.deltaY == 0.0f;      // as a Mac does with Shift
        const float turn = isSideways ? wheel.deltaX : wheel.deltaY;
        if (!wheel.isSmooth)
            return turn > 0.0f ? 1 : turn < 0.0f ? -1 : 0;

        constexpr float step = 0.19f;
        constexpr int longestPause = 500;                                              // ms within one movement
        const juce::RelativeTime pause = event.eventTime - std::exchange(latest, event.eventTime);
        if (rest * turn < 0.0f || pause.inMilliseconds() > longestPause)
            rest = 0.0f;
        rest += turn / step;
        const int whole = (int) rest;
        rest -= (float) whole;
        return whole;
    }

private:
    float rest = 0.0f;                     // of a step
    juce::Time latest;
};
} // namespace kelmo
