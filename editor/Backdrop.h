// What stands still in a view, kept as a picture: a gradient over a whole view takes longer than all that moves on it.
#pragma once

#include "editor/DisplayPicture.h"
#include "editor/Theme.h"

#include <algorithm>
#include <initializer_list>
#include <vector>

namespace kelmo
{
// A view owns one, is opaque, and begins each painting with it:
//
//     backdrop.draw(g, getLocalBounds(), { (float) room }, [&](juce::Graphics& still) { drawWalls(still, room); });
//
// The function paints over the window's background, in the view's own coordinates. It is called only when the size, the
// display's scale or one of the numbers in braces has changed: whatever else the picture depends on belongs there.
class Backdrop
{
public:
    template <typename Paint>
    void draw(juce::Graphics& g, juce::Rectangle<int> area, std::initializer_list<float> dependsOn, const Paint& paint)
    {
        const bool isNew = picture.fit(g, area);
        if (isNew || !std::equal(dependsOn.begin(), dependsOn.end(), painted.begin(), painted.end()))
        {
            painted = dependsOn;
            picture.paint([&paint](juce::Graphics& still)
            {
                still.fillAll(palette::background);
                paint(still);
            });
        }
        picture.draw(g);
    }

private:
    DisplayPicture picture;
    std::vector<float> painted;            // the numbers that the picture was painted for
};
} // namespace kelmo
