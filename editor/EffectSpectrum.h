// How loud each frequency is before and after the effect of the tube.
#pragma once

#include "editor/Look.h"
#include "plugin/Processor.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <optional>

namespace kelmo
{
// Draws itself into the effect scope, which owns its choosers.
class EffectSpectrum
{
public:
    bool read(Processor&);                             // the newest samples; false: they look the same
    void chooseSize(int newOrder);                     // 2 to the power of it is the number of samples looked at
    void chooseRange(int row);                         // of frequencies
    void moveCursor(std::optional<float> frequency) { cursor = frequency; }
    std::optional<float> frequencyAt(juce::Rectangle<int> area, juce::Point<float>) const;

    std::optional<int> effectType() const;             // whose sound it shows; none before there is any

    // The label row lies below the area.
    void paint(juce::Graphics&, juce::Rectangle<int> area, juce::Rectangle<int> labels, bool frozen) const;

    static constexpr const char* ranges[] = { "Full range", "20–250 Hz", "250 Hz–2 kHz", "2–20 kHz" };

private:
    using Levels = guideSpectrum::Levels;
    struct Axes;                                       // what one painting works out once

    bool isEmpty() const { return spectrum == nullptr || spectrum->binCount == 0; }
    Axes axes(juce::Rectangle<int> area) const;
    void paintGrid(juce::Graphics&, const Axes&, int labelX) const;
    void paintCurve(juce::Graphics&, const Axes&, const Levels&, juce::Colour) const;
    bool paintReading(juce::Graphics&, const Axes&, juce::Rectangle<int> row) const;
    float levelAt(const Levels&, double frequency, double frequencyBefore) const;

    guideSpectrum::Frame frame;
    guideSpectrum::Analyzer analyzer;
    const guideSpectrum::Spectrum* spectrum = nullptr; // the analyzer's answer to this frame
    Look look;
    int order = 12;
    int range = 0;
    std::optional<float> cursor;                       // hertz
};

juce::String frequencyLabel(float hertz);              // "62.5 Hz", "1.50 kHz"
} // namespace kelmo
