// The traces begin at time 0 with every change, so that the phases of the layers can be compared.
#include "editor/SoundScope.h"

#include "editor/Mouse.h"
#include "editor/ScopeDrawing.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace kelmo
{
namespace
{
// Indexed by row: the layers in order, then the sum as the last one.
const Colour traceColours[] = { palette::cyan,      palette::violet,    Colour(0xff95d5af),
                                Colour(0xfff09caa), Colour(0xff98b2f5), palette::accent };
} // namespace

SoundScope::SoundScope(Processor& owner) : processor(owner)
{
    setName("Sound Waves oscilloscope");
    setTitle(getName());
    setOpaque(true);
    setTooltip("MIDI In shows the keys you press. The traces show pitches at the current playback speed. Click or drag "
               "to move the time cursor. Double-click to clear it.");
    for (std::size_t row = 0; row <= sumRow; ++row)
    {
        const bool isSum = row == sumRow;
        juce::TextButton& button = buttons[row];
        button.setName((isSum ? String("Sum") : "Layer " + String::charToString((juce::juce_wchar) ('A' + row)))
                       + " On/Off");
        button.setTitle(button.getName());
        button.setTooltip(isSum ? "Mute or enable the combined audio output. The individual traces stay visible."
                                : "Switch this layer on or off in the sum and the oscilloscope.");
        button.setClickingTogglesState(true);
        // The label follows the state here. The reference stays valid because the buttons are
        // members and live as long as the scope. The call below sets the first label, before any
        // change of state.
        button.onStateChange = [&button] { button.setButtonText(button.getToggleState() ? "On" : "Off"); };
        button.onStateChange();
        addAndMakeVisible(button);
    }
    // The attachments are still empty at this point, so this call connects every switch to its
    // parameter.
    showRecording(false);
}

void SoundScope::update(const soundWaves::Settings& newSettings, float milliseconds)
{
    // Equal input leaves the picture alone, which makes it cheap to call this at every tick.
    if (newSettings == settings && milliseconds == window)
        return;
    settings = newSettings;
    window = milliseconds;
    // The settings also decide whether keys play, and with it which switches are visible.
    placeSwitches();
    repaint();
}

bool SoundScope::isSwitchedOn(std::size_t row) const { return row == sumRow ? settings.sum : settings.layers[row].on; }

void SoundScope::placeSwitches()
{
    for (std::size_t row = 0; row <= sumRow; ++row)
    {
        // While keys play, the rows show held keys rather than layers, so a layer's switch would
        // not belong to its row. The sum keeps its switch.
        buttons[row].setVisible(row == sumRow || !keysPlay());
        // Outside a replay the attachments keep the switches up to date. In a replay the recorded
        // state is set by hand, and as that sends no notification, the label has to be refreshed
        // by hand too.
        if (!recorded)
            continue;
        buttons[row].setToggleState(isSwitchedOn(row), juce::dontSendNotification);
        buttons[row].onStateChange();
    }
}

// The attachments go before placeSwitches() sets the recorded states, so that a replay cannot
// write to the user's parameters. Afterwards new attachments bring back the parameters' present
// values. Repeated calls are harmless: an attachment that exists is kept.
void SoundScope::showRecording(bool isReplaying)
{
    recorded = isReplaying;
    for (std::size_t row = 0; row <= sumRow; ++row)
    {
        buttons[row].setEnabled(!recorded);
        if (recorded)
            attachments[row] = nullptr;
        else if (attachments[row] == nullptr)
            attachments[row] = std::make_unique<juce::AudioProcessorValueTreeState::ButtonAttachment>(
                processor.parameters, row == sumRow ? "soundSum" : soundWaves::parameters[row][0], buttons[row]);
    }
    placeSwitches();
}

void SoundScope::setOverlay(bool on)
{
    overlay = on;
    repaint();
}

// ---- Where things stand

Rectangle<int> SoundScope::plotArea() const
{
    // The left margin holds the switches, the top one the title and the readings, the bottom one
    // the time labels.
    return getLocalBounds().withTrimmedLeft(69).withTrimmedRight(20).withTrimmedTop(68).withTrimmedBottom(38);
}

Rectangle<int> SoundScope::rowArea(std::size_t row) const
{
    const auto plot = plotArea();
    // The division drops the remainder, so the rows are equally high and a few pixels may stay
    // free below the last.
    const int height = plot.getHeight() / (int) buttons.size();
    return { plot.getX(), plot.getY() + (int) row * height, plot.getWidth(), height };
}

void SoundScope::resized()
{
    // The switch shrinks with its row once that is lower than 18 pixels, so that neighbours do not
    // overlap.
    for (std::size_t row = 0; row <= sumRow; ++row)
        buttons[row].setBounds(19, rowArea(row).getY(), 38, std::min(rowArea(row).getHeight(), 18));
}

void SoundScope::moveCursor(const juce::MouseEvent& event)
{
    const auto plot = plotArea().toFloat();
    if (!isEnabled() || !isLeftOrRight(event) || plot.isEmpty())
        return;
    // The cursor is a share of the window, not a time: at 0.25 it reads 5 ms in a window of 20 ms
    // and 10 ms in one of 40 ms. A drag beyond the plot stops at its edge. The check for an empty
    // plot above prevents a division by zero.
    cursor = std::clamp((event.position.x - plot.getX()) / plot.getWidth(), 0.0f, 1.0f);
    repaint();
}

void SoundScope::mouseDoubleClick(const juce::MouseEvent& event)
{
    if (!isEnabled() || !isLeftOrRight(event))
        return;
    cursor = {};
    repaint();
}

// ---- What sounds

SoundScope::Voices SoundScope::voices() const
{
    // One voice belongs to each layer row. Normally that is the layer itself at the pitch of the
    // current key. While keys play, every voice takes the first layer's sound at the pitch of one
    // held key.
    Voices result;
    for (std::size_t i = 0; i < result.size(); ++i)
    {
        if (!keysPlay())
        {
            result[i] = { settings.layers[i], soundWaves::soundingFrequency(settings, i, settings.currentKey) };
            continue;
        }
        result[i] = { settings.layers[0], soundWaves::soundingFrequency(settings, 0, settings.heldKeys[i]) };
        // A negative key marks a free place, whose voice is switched off. The changes here and
        // below touch only the copy in result, not the settings.
        result[i].layer.on &= settings.heldKeys[i] >= 0;
        result[i].layer.level *= settings.heldLevels[i];
    }
    return result;
}

// The signal only refers to its voices, so they must outlive it. paint() keeps them in a local
// array while all rows are drawn.
struct SoundScope::Signal
{
    std::span<const Voice> voices;
    double sampleRate;
    float scale = 1.0f;

    // Frequency times seconds counts cycles, so all voices start at phase 0 together. The last
    // argument is the share of a cycle that one audio sample covers, about 0.01 for 440 Hz at
    // 44100 Hz.
    float at(double seconds) const
    {
        float sum = 0.0f;
        for (const Voice& voice : voices)
            sum += soundWaves::sample(voice.layer, voice.frequency * seconds, voice.frequency / sampleRate);
        return sum / scale;
    }
    // Of the voices that are too fast, the slowest decides. With cycles of 10 ms and 0.5 ms and a
    // limit of 1 ms the result is 0.5 ms. Voices that are off do not count.
    double longestCycleBelow(double limit) const       // seconds, 0 for none
    {
        double longest = 0.0;
        for (const Voice& voice : voices)
            if (const double cycle = 1.0 / voice.frequency; voice.layer.on && cycle < limit)
                longest = std::max(longest, cycle);
        return longest;
    }
    std::pair<float, float> extremes(double begin, double seconds) const
    {
        constexpr int points = 16;
        // The pair starts the wrong way round, so that the first value between -1 and 1 sets both
        // ends. The points stop at 15/16 of the span, because its end repeats the start of the
        // next cycle.
        std::pair<float, float> result { 1.0f, -1.0f };
        for (int i = 0; i < points; ++i)
        {
            const float value = at(begin + seconds * i / points);
            result = { std::min(result.first, value), std::max(result.second, value) };
        }
        return result;
    }
};

// ---- Painting

void SoundScope::paint(Graphics& g)
{
    auto header = getLocalBounds().reduced(22, 0).withTrimmedTop(17).withHeight(45);
    const auto title = header.removeFromLeft(180).withTrimmedTop(17);
    backdrop.draw(g, getLocalBounds(), {}, [&](Graphics& still)
    {
        drawScopePanel(still, getLocalBounds());
        write(still, "Oscilloscope", title, textFont(23.0f, true), palette::type);
        drawPlot(still, plotArea().toFloat(), 8.0f);
    });

    // The voices are worked out once per painting, so all rows and the readings agree.
    const Voices sounding = voices();
    // This takes the upper 26 pixels off the header and leaves 19 for the status below, so the
    // order of the two calls matters.
    paintPitch(g, sounding, header.removeFromTop(26));
    paintStatus(g, header);
    paintTimes(g);
    for (std::size_t layer = 0; layer < sumRow; ++layer)
        paintLayer(g, sounding[layer], layer);
    paintSum(g, sounding);

    if (cursor)
    {
        const auto plot = plotArea().toFloat();
        g.setColour(palette::type.withAlpha(0.8f));
        g.fillRect(plot.getX() + *cursor * plot.getWidth() - 0.5f, plot.getY() + 2.0f, 1.0f, plot.getHeight() - 4.0f);
    }
}

void SoundScope::paintPitch(Graphics& g, const Voices& sounding, Rectangle<int> area) const
{
    const auto right = Justification::centredRight;
    // A second held key makes it a chord, which is named even when the sum is off. A single key
    // goes on to the pitch and frequency below.
    if (keysPlay() && settings.heldKeys[1] >= 0)
        return write(g, "MIDI " + soundWaves::chordName(settings.heldKeys), area, textFont(21.0f), palette::accent,
                     right);

    // The reading belongs to the first voice that can be heard, so one at level 0 is passed over.
    const auto first = std::find_if(sounding.begin(), sounding.end(), [](const Voice& voice)
                                    { return voice.layer.on && voice.layer.level > 0.0f; });
    if (!settings.sum || first == sounding.end())
        return;
    write(g, String(first->frequency, 1) + " Hz", area.removeFromRight(76), textFont(14.0f), palette::type, right);
    const double note = soundWaves::noteOf(first->frequency);
    // Outside the MIDI range there is no note to name, and only the frequency stays.
    const int nearest = juce::roundToInt(note);
    if (nearest < 0 || nearest > 127)
        return;
    // The distance to the nearest note in hundredths of a semitone: 442 Hz is note 69.08 and shows
    // +8c. A negative number brings its own sign, so it only needs the space.
    const int cents = juce::roundToInt(100.0 * (note - nearest));
    const String deviation = cents == 0 ? String() : (cents > 0 ? " +" : " ") + String(cents) + "c";
    write(g, soundWaves::pitchName(first->frequency) + deviation, area, textFont(21.0f), palette::accent, right);
}

void SoundScope::paintStatus(Graphics& g, Rectangle<int> area) const
{
    String text;
    // Held keys take precedence over the cursor. With neither the line stays empty.
    if (settings.heldKeys[0] >= 0)
        text = "MIDI IN  " + soundWaves::heldNoteNames(settings.heldKeys);
    else if (cursor)
        text = "Cursor  " + String(*cursor * window, 2) + " ms";
    write(g, text, area, tracked(11.5f), palette::type, Justification::centredRight);
}

void SoundScope::paintTimes(Graphics& g) const
{
    const auto plot = plotArea();
    for (int eighth = 1; eighth < 8; ++eighth)
    {
        g.setColour(palette::edge.withAlpha(eighth % 2 == 0 ? 0.78f : 0.34f));
        // Multiplying before dividing keeps the lines evenly spread in whole pixels: for a width
        // of 100 the third lies at 37, not at 36.
        g.drawVerticalLine(plot.getX() + plot.getWidth() * eighth / 8, (float) plot.getY() + 2.0f,
                           (float) plot.getBottom() - 2.0f);
    }
    auto labels = plot.withY(plot.getBottom() + 3).withHeight(18);
    const auto label = [&](float share, Justification justification)
    {
        // A short window needs the second decimal: the middle of 5 ms reads 2.50, that of 20 ms
        // reads 10.0.
        const String text = share == 0.0f ? String("0") : String(share * window, window < 10.0f ? 2 : 1);
        write(g, text + " ms", labels, textFont(11.0f), palette::soft, justification);
    };
    label(0.0f, Justification::centredLeft);
    label(0.5f, Justification::centred);
    label(1.0f, Justification::centredRight);
}

void SoundScope::paintLayer(Graphics& g, const Voice& voice, std::size_t row) const
{
    const auto area = rowArea(row);
    String text = "LAYER " + String::charToString((juce::juce_wchar) ('A' + row));
    if (voice.layer.on)
    {
        text << "    " << soundWaves::pitchName(voice.frequency) << "   " << String(voice.frequency, 1) << " Hz";
        // With the scale left at 1 each layer fills its own row by its own level, whatever the
        // others do.
        paintSignal(g, { std::span(&voice, 1), settings.sampleRate }, area, traceColours[row], 1.5f);
    }
    write(g, text, area.withHeight(18).withTrimmedLeft(9), tracked(10.5f),
          voice.layer.on ? traceColours[row] : palette::soft.withAlpha(0.6f));
}

void SoundScope::paintSum(Graphics& g, const Voices& sounding) const
{
    const auto area = rowArea(sumRow);
    g.setColour(palette::edge);
    g.drawHorizontalLine(area.getY(), (float) area.getX() + 1.0f, (float) area.getRight() - 1.0f);

    // The scale begins at 0 to collect the levels of the voices that are on. Levels of 0.8, 0.6
    // and 0.4 give 1.8, by which the sum is divided to stay within its row. The minimum of 1 keeps
    // a single quiet layer from being blown up to full height.
    Signal sum { sounding, settings.sampleRate, 0.0f };
    for (const Voice& voice : sounding)
        sum.scale += voice.layer.on ? voice.layer.level : 0.0f;
    sum.scale = std::max(sum.scale, 1.0f);
    // The overlaid layers share the sum's scale, so their heights can be compared with it. They
    // are drawn first and the sum lies on top.
    for (std::size_t layer = 0; overlay && layer < sumRow; ++layer)
        if (sounding[layer].layer.on)
            paintSignal(g, { std::span(&sounding[layer], 1), settings.sampleRate, sum.scale }, area,
                        traceColours[layer].withAlpha(0.55f), 1.0f);
    // A muted sum is still drawn, only fainter.
    paintSignal(g, sum, area, traceColours[sumRow].withAlpha(settings.sum ? 1.0f : 0.35f), 1.8f);
    write(g, "SUM", area.withHeight(18).withTrimmedLeft(9), tracked(10.5f), traceColours[sumRow]);
}

void SoundScope::paintSignal(Graphics& g, const Signal& signal, Rectangle<int> row, Colour colour, float width) const
{
    const auto area = row.withTrimmedTop(16).withTrimmedBottom(2).toFloat();
    // Pixels count downwards, hence the minus. A value of 1 reaches 46% of the height above the
    // middle and leaves a narrow margin.
    const auto y = [&area](float value) { return area.getCentreY() - 0.46f * area.getHeight() * value; };
    // 20 ms across 600 pixels make 33 µs per pixel. Cycles shorter than seven pixels, here 233 µs
    // or about 4.3 kHz and above, are drawn as a band.
    const double secondsPerPixel = 0.001 * window / std::max(area.getWidth(), 1.0f);
    const int pixels = (int) area.getWidth();

    // Waves that are too fast for the pixels show as a band: points of them would join up to slow waves that do not
    // exist.
    if (const double cycle = signal.longestCycleBelow(7.0 * secondsPerPixel); cycle > 0.0)
    {
        juce::RectangleList<float> band;
        for (int pixel = 0; pixel < pixels; pixel += 2)
        {
            // Each column spans a whole cycle from its own time on, so it catches the full swing
            // of the fast wave while slower voices still bend the band.
            const auto [low, high] = signal.extremes(pixel * secondsPerPixel, cycle);
            // The high value lies further up and gives the top edge. The minimum height keeps a
            // flat stretch visible.
            band.addWithoutMerging({ area.getX() + (float) pixel, y(high), 2.0f, std::max(y(low) - y(high), width) });
        }
        g.setColour(colour.withMultipliedAlpha(0.8f));
        return g.fillRectList(band);
    }
    juce::Path trace;
    // Two points per pixel, both ends included, so the trace reaches the right edge: 600 pixels
    // take 1201 points.
    for (int half = 0; half <= 2 * pixels; ++half)
        addPoint(trace, area.getX() + 0.5f * (float) half, y(signal.at(0.5 * half * secondsPerPixel)), half == 0);
    strokeTrace(g, trace, colour, width, 3.0f * width);
}
} // namespace kelmo
