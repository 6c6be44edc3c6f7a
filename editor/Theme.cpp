// Everything is drawn anew at each size: no pictures, only shapes, gradients and text.
#include "editor/Theme.h"

#include <algorithm>

namespace kelmo
{
using juce::Colour;
using juce::Graphics;
using juce::Rectangle;

juce::Font textFont(float size, bool bold)
{
    return juce::Font(juce::FontOptions(size, bold ? juce::Font::bold : juce::Font::plain));
}

// The factor is a share of the font's height: at 11.5 it adds about 1.5 px after each letter.
juce::Font tracked(float size) { return textFont(size, true).withExtraKerningFactor(0.13f); }

// Leaves its font and colour set in the context, so callers must set their own colour before they
// draw on.
void write(Graphics& g, const juce::String& text, Rectangle<int> area, const juce::Font& font, Colour colour,
           juce::Justification justification)
{
    g.setFont(font);
    g.setColour(colour);
    g.drawText(text, area, justification);
}

namespace
{
// The framework lets a rectangle that is smaller than twice the inset turn inside out.
Rectangle<float> inset(Rectangle<float> area, float by)
{
    // A width of 1 with an inset of 1 gives 0 here, not -1.
    return { area.getX() + by, area.getY() + by, std::max(area.getWidth() - 2.0f * by, 0.0f),
             std::max(area.getHeight() - 2.0f * by, 0.0f) };
}

// A button that is on glows in its tone. The grain is the same at every paint: else it would flicker.
void drawGlow(Graphics& g, Rectangle<float> area, Colour tone)
{
    const auto centre = area.getCentre();
    // The glow is brightest in the middle and gone at half the width, so on a wide button it fades
    // towards the sides but hardly towards the top.
    g.setGradientFill({ tone.withAlpha(0.22f), centre, tone.withAlpha(0.0f), { area.getRight(), centre.y }, true });
    g.fillRoundedRectangle(inset(area, 1.0f), 5.0f);

    juce::Random grain(520);
    for (int dot = 0; dot < 36; ++dot)
    {
        // Opacity, x and y are drawn from the generator in separate statements. Inside one call
        // the order of evaluation would be open, and the pattern could differ between builds.
        g.setColour(tone.withAlpha(grain.nextFloat() * 0.046f));
        // Keeps the dots' centres within 34% of the width and 27% of the height from the middle:
        // 34 px to either side on a button 100 px wide.
        const float x = (grain.nextFloat() - 0.5f) * area.getWidth() * 0.68f;
        const float y = (grain.nextFloat() - 0.5f) * area.getHeight() * 0.54f;
        g.fillEllipse(Rectangle<float>(4.0f, 4.0f).withCentre(centre.translated(x, y)));
    }
}

// A colour of the button's own counts only while it is on and enabled; otherwise the tone is the
// accent.
Colour toneOf(const juce::Button& button)
{
    const bool ownTone = button.getToggleState() && button.isEnabled()
                         && button.isColourSpecified(juce::TextButton::buttonOnColourId);
    return ownTone ? button.findColour(juce::TextButton::buttonOnColourId) : palette::accent;
}

// A disabled button ignores everything else. The drop button keeps the accent whether on or off,
// and pressing brightens more than hovering.
Colour bodyOf(const juce::Button& button, Colour tone, bool highlighted, bool down)
{
    if (!button.isEnabled())
        return palette::controlFill.darker(0.18f);
    Colour fill = palette::controlFill;
    if (button.getName() == Theme::dropButton)
        fill = palette::accent;
    else if (button.getToggleState())
        fill = tone == palette::accent ? Colour(0xff392c27) : palette::controlFill.interpolatedWith(tone, 0.16f);
    if (highlighted || down)
        fill = fill.brighter(down ? 0.19f : 0.09f);
    return fill;
}
} // namespace

void drawPanel(Graphics& g, Rectangle<int> area, float corner)
{
    g.setColour(palette::panelFill);
    g.fillRoundedRectangle(area.toFloat(), corner);
    g.setColour(palette::edge);
    // Half a pixel inwards, the line of 1 px falls on whole pixels and is not cut at the area's
    // edge.
    g.drawRoundedRectangle(inset(area.toFloat(), 0.5f), corner, 1.0f);
}

// These colours are for the parts that the framework draws itself. The combo box and slider bodies
// below read the palette directly, so setting a colour here does not change them.
Theme::Theme()
{
    setColour(juce::PopupMenu::backgroundColourId, palette::controlFill);
    setColour(juce::PopupMenu::textColourId, palette::type);
    setColour(juce::PopupMenu::highlightedBackgroundColourId, palette::accent);
    setColour(juce::PopupMenu::highlightedTextColourId, palette::background);
    setColour(juce::ComboBox::textColourId, palette::type);
    setColour(juce::Label::textColourId, palette::soft);
    setColour(juce::TextEditor::backgroundColourId, palette::background);
    setColour(juce::TextEditor::textColourId, palette::type);
    setColour(juce::TextEditor::highlightColourId, palette::accent.withAlpha(0.35f));
    setColour(juce::TextEditor::highlightedTextColourId, palette::type);
    setColour(juce::TextEditor::outlineColourId, palette::edge);
    setColour(juce::TextEditor::focusedOutlineColourId, palette::accent);
    setColour(juce::CaretComponent::caretColourId, palette::accent);
    setColour(juce::TooltipWindow::backgroundColourId, palette::controlFill);
    setColour(juce::TooltipWindow::outlineColourId, palette::soft.withAlpha(0.5f));
    setColour(juce::TooltipWindow::textColourId, palette::type);
    setColour(juce::ScrollBar::thumbColourId, palette::soft.withAlpha(0.5f));
}

void Theme::drawButtonBackground(Graphics& g, juce::Button& button, const Colour&, bool highlighted, bool down)
{
    const auto area = button.getLocalBounds().toFloat();
    const bool isDrop = button.getName() == dropButton;
    const bool on = button.getToggleState();
    const Colour tone = toneOf(button);
    const Colour fill = bodyOf(button, tone, highlighted, down);

    g.setGradientFill(
        juce::ColourGradient::vertical(fill.brighter(0.11f), 0.0f, fill.darker(0.28f), area.getHeight()));
    g.fillRoundedRectangle(area, 6.0f);
    // The drop button is filled with the accent already, so a glow in its tone is left out.
    if (on && button.isEnabled() && !isDrop)
        drawGlow(g, area, tone);

    // Keyboard focus gets the same outline as being on; a disabled button has the plain edge in
    // any state.
    const bool outlined = button.isEnabled() && (isDrop || on || button.hasKeyboardFocus(true));
    g.setColour(outlined ? tone.withAlpha(0.82f) : palette::edge);
    g.drawRoundedRectangle(inset(area, 0.5f), 6.0f, 1.0f);
}

void Theme::drawButtonText(Graphics& g, juce::TextButton& button, bool, bool)
{
    Colour colour = palette::type;
    if (!button.isEnabled())
        colour = palette::soft.withAlpha(0.48f);
    else if (button.getName() == dropButton)
        colour = palette::background;
    else if (button.getToggleState())
        colour = button.isColourSpecified(juce::TextButton::textColourOnId)
                     ? button.findColour(juce::TextButton::textColourOnId)
                     : palette::accent;
    g.setColour(colour);

    const auto area = button.getLocalBounds();
    const bool narrow = area.getWidth() < 58;
    g.setFont(textFont(narrow ? 11.5f : 13.0f, true));
    // One line only, which may be squeezed to 72% of its width before it is shortened.
    g.drawFittedText(button.getButtonText(), area.reduced(narrow ? 2 : 3, 0), juce::Justification::centred, 1, 0.72f);
}

// The framework's rectangle for the arrow button is ignored: the chevron sits 15 px from the right
// edge, and positionComboBoxText must leave room for it.
void Theme::drawComboBox(Graphics& g, int width, int height, bool down, int, int, int, int, juce::ComboBox& box)
{
    const Rectangle<float> area(0.0f, 0.0f, (float) width, (float) height);
    g.setColour(down ? palette::edge : palette::controlFill);
    g.fillRoundedRectangle(area, 6.0f);
    g.setColour(palette::edge);
    g.drawRoundedRectangle(inset(area, 0.5f), 6.0f, 1.0f);
    // Drawn over the edge and half a pixel further in, so that focus adds to the outline.
    if (box.hasKeyboardFocus(true))
    {
        g.setColour(palette::accent);
        g.drawRoundedRectangle(inset(area, 1.0f), 6.0f, 1.0f);
    }

    const juce::Point<float> centre(area.getWidth() - 15.0f, area.getHeight() / 2.0f);
    juce::Path chevron;
    chevron.startNewSubPath(centre.translated(-3.5f, -1.5f));
    chevron.lineTo(centre.translated(0.0f, 2.0f));
    chevron.lineTo(centre.translated(3.5f, -1.5f));
    g.setColour(palette::soft);
    g.strokePath(chevron, juce::PathStrokeType(1.25f));
}

void Theme::positionComboBoxText(juce::ComboBox& box, juce::Label& label)
{
    // In a box 100 px wide the text runs from 8 to 76, and the chevron starts at 81.5. The lower
    // limit keeps a narrow box from giving a negative width.
    label.setBounds(8, 0, std::max(box.getWidth() - 32, 0), box.getHeight());
    label.setFont(getComboBoxFont(box));
}

juce::PopupMenu::Options Theme::getOptionsForComboBoxPopupMenu(juce::ComboBox& box, juce::Label& label)
{
    const auto options = LookAndFeel_V4::getOptionsForComboBoxPopupMenu(box, label);
    // Equal minimum and maximum fix the list at two columns.
    return box.getName() == roomChooser ? options.withMinimumNumColumns(2).withMaximumNumColumns(2) : options;
}

namespace
{
struct TimeMark
{
    double value;
    const char* text;
};
constexpr TimeMark timeMarks[] = {
    { 0.15, "0.15x" }, { 0.25, "0.25x" }, { 0.5, "0.5x" }, { 1.0, "1x" }, { 2.0, "2x" }, { 4.0, "4x" }, { 10.0, "10x" }
};

void drawTimeMarks(Graphics& g, Rectangle<float> track, juce::Slider& slider)
{
    g.setFont(textFont(10.5f));
    for (const TimeMark& mark : timeMarks)
    {
        g.setColour(mark.value == 1.0 ? palette::accent : palette::soft);
        // Asks the slider itself, so a mark stands where the thumb would for that value, even on a
        // skewed scale.
        const float share = (float) slider.valueToProportionOfLength(mark.value);
        const int x = juce::roundToInt(track.getX() + track.getWidth() * share);
        const float y = track.getCentreY();
        g.drawVerticalLine(x, y + 5.0f, y + 9.0f);
        // Centres the 32 px label on its mark but keeps it within the slider: at a width of 300, a
        // mark at 296 would start its label at 280 and gets 268. std::clamp needs an upper limit
        // that is not below the lower one, hence the inner maximum.
        const int left = std::clamp(x - 16, 0, std::max(slider.getWidth() - 32, 0));
        g.drawText(mark.text, left, juce::roundToInt(y + 10.0f), 32, 12, juce::Justification::centred);
    }
}
} // namespace

void Theme::drawLinearSlider(Graphics& g, int x, int y, int width, int height, float position, float, float,
                             juce::Slider::SliderStyle, juce::Slider& slider)
{
    const bool isTime = slider.getName() == timeSlider;
    // The time slider's track moves up to make room for its labels. They end 22 px below its
    // middle, so they need a height of 30 px: 15 - 7 + 22 = 30.
    const float middle = (float) y + (float) height / 2.0f - (isTime ? 7.0f : 0.0f);
    const float half = isTime ? 2.0f : 1.5f;
    const Rectangle<float> track((float) x, middle - half, (float) width, 2.0f * half);

    const Colour tone = slider.isEnabled() ? palette::accent : palette::soft.withAlpha(0.3f);
    g.setColour(palette::edge);
    g.fillRoundedRectangle(track, half);
    // Multiplying keeps a disabled slider faint: 0.3 becomes about 0.22, where setting the opacity
    // to 0.74 would make it stronger.
    g.setColour(tone.withMultipliedAlpha(0.74f));
    // The position is the thumb's x in the slider, not a length, so the track's start is taken
    // off; the limit keeps the width from going negative.
    g.fillRoundedRectangle(track.withWidth(std::max(position - track.getX(), 0.0f)), half);
    if (isTime)
        drawTimeMarks(g, track, slider);

    // The thumb turns bright under the mouse or with keyboard focus, but not while the slider is
    // disabled.
    const bool held = slider.isEnabled() && (slider.isMouseOverOrDragging() || slider.hasKeyboardFocus(true));
    const float radius = isTime ? 5.0f : 4.0f;
    g.setColour(held ? palette::type : tone);
    g.fillEllipse(Rectangle<float>(2.0f * radius, 2.0f * radius).withCentre({ position, middle }));
}
} // namespace kelmo
