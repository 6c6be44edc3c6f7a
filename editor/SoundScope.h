// The five layers of Sound Waves and their sum as traces, and the name of the chord that the keys play.
#pragma once

#include "editor/Backdrop.h"
#include "editor/PitchNames.h"
#include "editor/Widgets.h"
#include "plugin/Processor.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <optional>

namespace kelmo
{
class SoundScope : public juce::Component, public juce::SettableTooltipClient
{
public:
    explicit SoundScope(Processor&);

    void update(const soundWaves::Settings&, float milliseconds);      // across the traces
    void setOverlay(bool);                                             // the layers' traces in the row of the sum
    void showRecording(bool);                                          // in place of what the player has set

    void paint(juce::Graphics&) override;
    void resized() override;
    void mouseDown(const juce::MouseEvent& event) override { moveCursor(event); }
    void mouseDrag(const juce::MouseEvent& event) override { moveCursor(event); }
    void mouseDoubleClick(const juce::MouseEvent&) override;

private:
    struct Voice                           // one trace: a layer, or the key that plays in its place
    {
        soundWaves::Layer layer;
        double frequency;                  // hertz, as it sounds
    };
    struct Signal;                         // the sum of some voices
    using Voices = std::array<Voice, soundWaves::layerCount>;
    static constexpr std::size_t sumRow = soundWaves::layerCount;

    bool isSwitchedOn(std::size_t row) const;
    void placeSwitches();
    bool keysPlay() const { return settings.playKeys && settings.heldKeys[0] >= 0; }
    Voices voices() const;
    juce::Rectangle<int> plotArea() const;
    juce::Rectangle<int> rowArea(std::size_t row) const;
    void moveCursor(const juce::MouseEvent&);

    void paintPitch(juce::Graphics&, const Voices&, juce::Rectangle<int>) const;
    void paintStatus(juce::Graphics&, juce::Rectangle<int>) const;
    void paintTimes(juce::Graphics&) const;
    void paintLayer(juce::Graphics&, const Voice&, std::size_t row) const;
    void paintSum(juce::Graphics&, const Voices&) const;
    void paintSignal(juce::Graphics&, const Signal&, juce::Rectangle<int> row, juce::Colour, float width) const;

    Processor& processor;
    std::array<PushButton, soundWaves::layerCount + 1> buttons;  // the last one: the sum
    std::array<std::unique_ptr<juce::AudioProcessorValueTreeState::ButtonAttachment>, soundWaves::layerCount + 1>
        attachments;
    Backdrop backdrop;
    soundWaves::Settings settings;
    float window = 24.0f;                  // milliseconds
    bool overlay = false;
    bool recorded = false;
    std::optional<float> cursor;           // share of the window
};
} // namespace kelmo
