// The height of the water at the four pickups over the last seconds, and when something was heard.
#pragma once

#include "editor/Backdrop.h"
#include "editor/Look.h"
#include "editor/Widgets.h"
#include "plugin/Processor.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <array>
#include <optional>

namespace kelmo
{
class WaveScope : public juce::Component, public juce::SettableTooltipClient
{
public:
    WaveScope();

    void update(Processor&);                // repaints when something that shows has changed

    void paint(juce::Graphics&) override;
    void resized() override;
    void mouseMove(const juce::MouseEvent&) override;
    void mouseExit(const juce::MouseEvent&) override { hoverAt({}); }

private:
    struct Plot;                            // what one painting works out once

    juce::Rectangle<float> plotArea() const;
    int seconds() const { return std::max(window.getSelectedId(), 1); }
    bool isShown(std::size_t pickup) const { return buttons[pickup].isEnabled() && buttons[pickup].getToggleState(); }
    const WaveMonitor::Entry* entry(int stepsBack) const;                   // null: older than the record
    std::optional<float> heightOf(std::size_t pickup, int stepsBack) const; // none: before the pickup stood there
    int shownSteps() const;                 // of which there can be a record
    bool isStill() const;
    void hoverAt(std::optional<float> x);

    void paintTimes(juce::Graphics&, const Plot&) const;
    void paintHeights(juce::Graphics&, const Plot&) const;
    void paintEvents(juce::Graphics&, const Plot&) const;
    void paintTrace(juce::Graphics&, const Plot&, std::size_t pickup) const;
    bool paintReading(juce::Graphics&, const Plot&, juce::Rectangle<int> row) const;
    void paintLegend(juce::Graphics&, juce::Rectangle<int> row) const;

    std::array<PushButton, WaveLab::pickupCount> buttons;
    juce::ComboBox window;                  // its items' IDs are seconds
    WaveMonitor monitor;
    std::uint64_t monitorVersion = 0;
    Look look;
    Backdrop backdrop;
    std::optional<float> hover;             // x of the pointer over the plot
};
} // namespace kelmo
