// The look of the window: its colours, its type, and the way that buttons, choosers and sliders are drawn.
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace kelmo
{
namespace palette
{
inline const juce::Colour background { 0xff101014 };
inline const juce::Colour panelFill { 0xff17171d };
inline const juce::Colour edge { 0xff32313a };
inline const juce::Colour controlFill { 0xff212127 };
inline const juce::Colour type { 0xfff7f3ed };          // what one reads
inline const juce::Colour soft { 0xffaaa6b1 };          // what names it
inline const juce::Colour accent { 0xffffbd83 };        // what is on
inline const juce::Colour cyan { 0xff92d8e9 };
inline const juce::Colour violet { 0xffc4acf5 };
} // namespace palette

juce::Font textFont(float size, bool bold = false);
juce::Font tracked(float size);                         // bold and spaced, for captions

// For texts with µ, °, −, ″ or –, which a juce::String made straight from them would show as two letters each.
inline juce::String utf8(const char* text) { return juce::String::fromUTF8(text); }

// One line, which ends in an ellipsis where the area is too narrow.
void write(juce::Graphics&, const juce::String& text, juce::Rectangle<int> area, const juce::Font&, juce::Colour,
           juce::Justification = juce::Justification::centredLeft);

// A rounded area with a thin edge, as all panels have it.
void drawPanel(juce::Graphics&, juce::Rectangle<int> area, float corner);

class Theme : public juce::LookAndFeel_V4
{
public:
    // Component names that change what is drawn.
    static constexpr const char* dropButton = "drop";                 // always in the accent colour
    static constexpr const char* roomChooser = "Room";                // its list has two columns
    static constexpr const char* timeSlider = "Global time scale";    // has a scale under its track

    Theme();

    void drawButtonBackground(juce::Graphics&, juce::Button&, const juce::Colour&, bool highlighted,
                              bool down) override;
    void drawButtonText(juce::Graphics&, juce::TextButton&, bool highlighted, bool down) override;
    juce::Font getPopupMenuFont() override { return textFont(14.0f); }
    void drawComboBox(juce::Graphics&, int width, int height, bool down, int buttonX, int buttonY, int buttonWidth,
                      int buttonHeight, juce::ComboBox&) override;
    juce::Font getComboBoxFont(juce::ComboBox&) override { return textFont(13.0f, true); }
    void positionComboBoxText(juce::ComboBox&, juce::Label&) override;
    juce::PopupMenu::Options getOptionsForComboBoxPopupMenu(juce::ComboBox&, juce::Label&) override;
    int getSliderThumbRadius(juce::Slider&) override { return 5; }    // so that the tracks of all heights begin alike
    void drawLinearSlider(juce::Graphics&, int x, int y, int width, int height, float position, float minimum,
                          float maximum, juce::Slider::SliderStyle, juce::Slider&) override;
};
} // namespace kelmo
