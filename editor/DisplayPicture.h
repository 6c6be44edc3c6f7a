// A part of a view as a picture with one pixel for each of the display, so that drawing it is mere copying.
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <algorithm>
#include <cmath>

namespace kelmo
{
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

    // Fills it with an image of the same format, stretched over this place in the view. Smooth, as the framework would
    // do it, but in a tenth of its time.
    void enlarge(const juce::Image& source, juce::Rectangle<float> place);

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

// The same for a small image that is another in each picture, like the map of a simulation.
void drawEnlarged(juce::Graphics&, const juce::Image&, juce::Rectangle<float> place);
} // namespace kelmo
