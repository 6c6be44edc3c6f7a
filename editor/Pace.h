// A view that takes long to paint comes less often, and so leaves the processor to what sounds.
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <algorithm>

namespace kelmo
{
// A view keeps one, and paint() begins with
//
//     const Pace::Painting painting(pace);
class Pace
{
public:
    explicit Pace(juce::Component& owner) : view(owner) {}

    // With every refresh, 60 times a second. A change that has to wait gets its picture though nothing else may follow.
    void refresh(bool hasChanged)
    {
        isStale |= hasChanged;
        // What the mouse holds follows it at once.
        if (!isStale || (now() < next && !view.isMouseButtonDown()))
            return;
        isStale = false;
        view.repaint();
    }

    class Painting                         // lives as long as it takes
    {
    public:
        explicit Painting(Pace& owner) : pace(owner) {}
        ~Painting()
        {
            // Smoothed, so that the pictures come evenly. One that was slow for once, in a new size, counts little, and
            // 20 in a second are the fewest.
            constexpr double longest = 7.0;
            const double end = now();
            pace.duration += 0.1 * (std::min(end - begin, longest) - pace.duration);
            pace.next = end + 6.0 * pace.duration;
        }

    private:
        Pace& pace;
        const double begin = now();
    };

private:
    static double now() { return juce::Time::getMillisecondCounterHiRes(); }

    juce::Component& view;
    bool isStale = false;
    double duration = 0.0;                 // ms, of a painting
    double next = 0.0;                     // ms, when the next one may begin
};
} // namespace kelmo
