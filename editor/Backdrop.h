// What stands still in a view, kept as a picture: a gradient over a whole view takes longer than all that moves on it.
#pragma once

#include "editor/Theme.h"

#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <vector>

namespace kelmo
{
// A part of a view with one pixel for each of the display, so that drawing it is mere copying.
class DisplayPicture
{
public:
    explicit DisplayPicture(juce::Image::PixelFormat pixelFormat = juce::Image::RGB) : format(pixelFormat) {}

    // True when the picture is a new one, for another place or display, and still has to be painted.
    bool fit(const juce::Graphics& g, juce::Rectangle<int> newArea)
    {
        const float newScale = g.getInternalContext().getPhysicalPixelScaleFactor();
        if (image.isValid() && newArea == area && newScale == scale)
            return false;
        area = newArea;
        scale = newScale;
        const auto pixels = [this](int length) { return std::max((int) std::ceil((float) length * scale), 1); };
        image = juce::Image(format, pixels(area.getWidth()), pixels(area.getHeight()), true);
        return true;
    }

    template <typename Paint> void paint(const Paint& paintView)       // in the view's own coordinates
    {
        juce::Graphics g(image);
        g.addTransform(juce::AffineTransform::translation(-area.getPosition().toFloat()).scaled(scale));
        paintView(g);
    }

    void draw(juce::Graphics& g) const
    {
        // Of this quality a pixel stays one, also where the view begins between two of the display.
        const juce::Graphics::ScopedSaveState state(g);
        g.setImageResamplingQuality(juce::Graphics::lowResamplingQuality);
        g.setOpacity(1.0f);
        g.drawImageTransformed(image, toView());
    }
    void draw(juce::Graphics& g, const juce::Path& shape) const        // what lies in it: faster than a clip region
    {
        const juce::Graphics::ScopedSaveState state(g);
        g.setImageResamplingQuality(juce::Graphics::lowResamplingQuality);
        g.setFillType({ image, toView() });
        g.fillPath(shape);
    }

    juce::Image::PixelFormat format;       // ARGB where the view shows through
    juce::Image image;
    juce::Rectangle<int> area;
    float scale = 1.0f;                    // pixels of the display for one of the view's

private:
    juce::AffineTransform toView() const
    {
        return juce::AffineTransform::scale(1.0f / scale).translated(area.getPosition());
    }
};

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
