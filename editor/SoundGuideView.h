// A tube with a source, a microphone and two panels to drag, and when their echoes arrive.
#pragma once

#include "editor/Backdrop.h"
#include "plugin/Processor.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <optional>

namespace kelmo
{
class SoundGuideView : public juce::Component, public juce::SettableTooltipClient
{
public:
    explicit SoundGuideView(Processor&);
    ~SoundGuideView() override { endDrag(); }

    // The seconds are those that the sound went on, 0 while the simulation pauses.
    void update(const soundWaves::Settings&, double seconds);

    void paint(juce::Graphics&) override;
    void visibilityChanged() override { endDrag(); }
    void enablementChanged() override { endDrag(); }
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override { endDrag(); }
    void mouseDoubleClick(const juce::MouseEvent&) override;

private:
    enum Handle { source, microphone, panelA, panelB, handleCount };

    juce::RangedAudioParameter& parameterOf(Handle) const;
    float placeOf(Handle) const;                       // share of the tube, 0 for a panel that is not there
    std::optional<Handle> handleAt(juce::Point<float>) const;
    void endDrag();

    juce::Rectangle<float> tubeArea() const;
    juce::Rectangle<int> labelArea(Handle) const;      // of the source and of the microphone
    float x(float place) const { return tubeArea().getX() + place * tubeArea().getWidth(); }
    float placeAt(float x) const;

    double frequency() const;                          // hertz
    bool showsPulse() const { return pulseTime >= 0.0; }
    void paintPitch(juce::Graphics&, juce::Rectangle<int>) const;
    void paintHints(juce::Graphics&, juce::Rectangle<int>) const;
    void paintTube(juce::Graphics&) const;
    void paintPressure(juce::Graphics&, const soundWaves::Scattering&) const;
    void paintPanel(juce::Graphics&, Handle, const soundWaves::PanelScattering&) const;
    void paintHandle(juce::Graphics&, Handle) const;
    void paintArrivals(juce::Graphics&, juce::Rectangle<int>, const soundWaves::TubePaths&) const;

    Processor& processor;
    Backdrop backdrop;
    soundWaves::Settings settings;
    bool hasSettings = false;              // the first ones may count pulses of long ago
    double phase = 0.0;                    // of the standing picture, turns
    double pulseTime = -1.0;               // seconds since the pulse left the source, -1 without one
    std::optional<Handle> dragged;         // while it is set, a gesture is open for the host
    float grabOffset = 0.0f;               // from the pointer to the middle of the handle
};
} // namespace kelmo
