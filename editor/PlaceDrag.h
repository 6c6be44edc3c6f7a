// Something in a view that the mouse drags, while two parameters keep its place: a pickup, a wind zone, a sun.
#pragma once

#include "plugin/Processor.h"

namespace kelmo
{
// What it begins for the host it also ends, at the latest when the view closes.
class PlaceDrag
{
public:
    PlaceDrag() = default;
    ~PlaceDrag() { end(); }

    void begin(Processor& processor, const juce::String& idOfX, const juce::String& idOfY)
    {
        end();
        x = processor.parameters.getParameter(idOfX);
        y = processor.parameters.getParameter(idOfY);
        x->beginChangeGesture();
        y->beginChangeGesture();
    }

    void moveTo(Vec place)                 // in the parameters' own units
    {
        x->setValueNotifyingHost(x->convertTo0to1(place.x));
        y->setValueNotifyingHost(y->convertTo0to1(place.y));
    }

    void end()
    {
        if (x == nullptr)
            return;
        x->endChangeGesture();
        y->endChangeGesture();
        x = y = nullptr;
    }

    bool isOpen() const { return x != nullptr; }

private:
    juce::RangedAudioParameter* x = nullptr;
    juce::RangedAudioParameter* y = nullptr;

    JUCE_DECLARE_NON_COPYABLE(PlaceDrag)
};
} // namespace kelmo
