// What stands still in a view, kept as a picture: a gradient over a whole view takes longer than all that moves on it.
#pragma once

#include "editor/Theme.h"

#include <algorithm>
#include <cmath>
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
        const float scale = g.getInternalContext().getPhysicalPixelScaleFactor();
        std::vector<float> wanted { (float) area.getWidth(), (float) area.getHeight(), scale };
        wanted.insert(wanted.end(), dependsOn);
        if (wanted != painted)
        {
            const auto pixels = [scale](int length) { return std::max((int) std::ceil((float) length * scale), 1); };
            picture = juce::Image(juce::Image::RGB, pixels(area.getWidth()), pixels(area.getHeight()), false);
            juce::Graphics still(picture);
            still.fillAll(palette::background);
            still.addTransform(juce::AffineTransform::translation(-area.getPosition().toFloat()).scaled(scale));
            paint(still);
            painted = std::move(wanted);
        }
        // Each pixel of the picture is one of the display, also where the view begins between two of them.
        const juce::Graphics::ScopedSaveState state(g);
        g.setImageResamplingQuality(juce::Graphics::lowResamplingQuality);
        g.setOpacity(1.0f);
        g.drawImageTransformed(picture, juce::AffineTransform::scale(1.0f / scale).translated(area.getPosition()));
    }

private:
    juce::Image picture;
    std::vector<float> painted;            // what the picture was made for
};
} // namespace kelmo
