// The tube is drawn from the same functions that its sound is made of: what one sees is what the microphone would hear
// at every place.
#include "editor/PitchNames.h"
#include "editor/ScopeDrawing.h"
#include "editor/SoundGuideView.h"
#include "sound/Tube.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
// The index is the number of the material, as paintPanel() uses it, so the order has to follow
// soundWaves::materials. The assertion checks only the count.
const Colour panelColours[] = { palette::accent,    Colour(0xffc8d4e8), Colour(0xff8ddde5),
                                Colour(0xffdab193), Colour(0xffa5caaf), Colour(0xffc0a9e6) };
static_assert(std::size(panelColours) == std::size(soundWaves::materials));

// The direct sound has its rest line in the upper half and the echoes in the lower: in a tube 200
// high, 64 and 154 below the top edge.
constexpr float directLine = 0.32f, echoLine = 0.77f;      // shares of the tube's height
// Weaker paths get no bar among the arrivals and do not stretch the time scale either.
constexpr float audibleGain = 0.0001f;
} // namespace

// Layer 0 is the source of the tube. The written pitch and the drawn wave both ask here, so they
// cannot disagree.
double SoundGuideView::frequency() const { return soundWaves::soundingFrequency(settings, 0, settings.currentKey); }

void SoundGuideView::paint(Graphics& g)
{
    // Only what depends on nothing but the size belongs in here. Whatever follows the settings,
    // the phase or the pulse is drawn after it, on top.
    backdrop.draw(g, getLocalBounds(), {}, [this](Graphics& still)
    {
        drawScopePanel(still, getLocalBounds());
        paintTube(still);
    });
    auto content = getLocalBounds().reduced(22, 17);
    content.removeFromTop(19);
    paintPitch(g, content.removeFromTop(39));
    // The strips are cut off one after another, so their order sets the layout: the hints take the
    // bottom 42, and the arrivals below get the 80 above them.
    paintHints(g, content.removeFromBottom(42));

    // Worked out once and handed to all three painters, so that the curves, the percentages and
    // the bars show the same reflections.
    const soundWaves::Scattering scattering = soundWaves::scattering(settings);
    paintPressure(g, scattering);
    paintPanel(g, panelA, scattering[0]);
    paintPanel(g, panelB, scattering[1]);
    // The handles come after the curves and panels, so that their labels stay readable where they
    // overlap.
    paintHandle(g, source);
    paintHandle(g, microphone);
    paintArrivals(g, content.removeFromBottom(80), soundWaves::tubePaths(settings, settings.microphoneX, scattering));
}

void SoundGuideView::paintPitch(Graphics& g, Rectangle<int> row) const
{
    // The pitch is cut off from the right first; the title gets what is left of the row.
    const String pitch = soundWaves::pitchName(frequency()) + "  /  " + String(frequency(), 1) + " Hz";
    write(g, pitch, row.removeFromRight(160), textFont(15.0f, true), palette::accent, Justification::centredRight);
    write(g, "Acoustic waveguide", row, textFont(24.0f, true), palette::type);
}

void SoundGuideView::paintHints(Graphics& g, Rectangle<int> rows) const
{
    const auto scale = rows.removeFromTop(20);
    write(g, "3 m  /  343 m/s at 1x", scale, textFont(11.0f), palette::soft, Justification::centredRight);
    if (showsPulse())
        write(g, "Pulse shown in slow motion", scale, textFont(11.0f), palette::type, Justification::centred);
    write(g, "Drag source, mic or panels  /  Double-click to add  /  Right-click a panel to remove", rows,
          textFont(11.5f), palette::soft);
}

void SoundGuideView::paintTube(Graphics& g) const
{
    const auto tube = tubeArea();
    drawPlot(g, tube, 10.0f);
    g.setColour(palette::edge.withAlpha(0.63f));
    for (int quarterMetre = 1; quarterMetre < 12; ++quarterMetre)
    {
        const int line = juce::roundToInt(x((float) quarterMetre / 12.0f));
        g.drawVerticalLine(line, tube.getY() + 6.0f, tube.getBottom() - 6.0f);
    }
    g.setColour(palette::edge);
    for (const float share : { directLine, 0.5f, echoLine })
        g.drawHorizontalLine(juce::roundToInt(tube.getY() + share * tube.getHeight()), tube.getX(), tube.getRight());

    const auto caption = [&](const char* text, float top, Colour colour)
    { write(g, text, { juce::roundToInt(tube.getX()) + 13, (int) top + 6, 190, 18 }, tracked(11.0f), colour); };
    caption("DIRECT & TRANSMITTED", tube.getY(), palette::cyan);
    caption("REFLECTED", tube.getCentreY(), palette::violet);
}

// Puts a listener at each pixel column in turn and asks for the pressure there. Direct sound and
// echoes are kept apart and become two curves. All columns use the same phase and pulse time, so
// together they are one moment of the whole tube.
void SoundGuideView::paintPressure(Graphics& g, const soundWaves::Scattering& scattering) const
{
    const auto tube = tubeArea();
    // At least 2, because the loop below divides by it.
    const int pixels = std::max(juce::roundToInt(tube.getWidth()), 2);
    // Cycles per sample: 440 Hz at a rate of 44100 gives about 0.01.
    const double increment = frequency() / settings.sampleRate;
    const float tone = showsPulse() ? 0.0f : 1.0f;

    juce::Path direct, echoes;
    // Positive pressure goes up, while y grows downwards, hence the minus. In a tube 200 high, a
    // pressure of 1 lifts the trace by 29: from 64 to 35 for the direct sound.
    const auto y = [&tube](float line, float pressure)
    { return tube.getY() + (line - 0.145f * pressure) * tube.getHeight(); };
    // Runs up to and including the last pixel, so that the traces reach the right end, where
    // listener is exactly 1.
    for (int pixel = 0; pixel <= pixels; ++pixel)
    {
        const float listener = (float) pixel / (float) pixels;
        // Asked anew for every column, since the way from source and panels differs with the place
        // of the listener.
        const auto paths = soundWaves::tubePaths(settings, listener, scattering);
        const auto pressure = soundWaves::tubePressure(settings, paths, phase, increment, pulseTime, tone);
        addPoint(direct, x(listener), y(directLine, pressure.direct), pixel == 0);
        addPoint(echoes, x(listener), y(echoLine, pressure.echoes), pixel == 0);
    }
    strokeTrace(g, direct, palette::cyan, 1.8f, 7.0f);
    strokeTrace(g, echoes, palette::violet, 1.8f, 7.0f);
}

void SoundGuideView::paintPanel(Graphics& g, Handle panel, const soundWaves::PanelScattering& scattering) const
{
    // A place of 0 means that the tube has no such panel.
    if (placeOf(panel) <= 0.0f)
        return;
    const auto tube = tubeArea();
    const float middle = x(placeOf(panel));
    const Colour colour = panelColours[panel == panelA ? settings.materialA : settings.materialB];
    const auto bar = [&](float width)
    { return tube.reduced(0.0f, 6.0f).withX(middle - width / 2.0f).withWidth(width); };
    g.setColour(colour.withAlpha(0.19f));
    g.fillRoundedRectangle(bar(10.0f), 3.0f);
    g.setColour(colour);
    g.fillRoundedRectangle(bar(2.7f), 1.0f);

    const auto area = tube.toNearestInt();
    const int leftmost = area.getX() + 3;
    // Centres the label, 53 wide, on the panel and keeps it 3 inside the tube: with the right edge
    // at 800, it starts at 744 at the latest. In a very narrow tube the upper limit would drop
    // below the lower one, which std::clamp() does not allow; max() prevents that.
    const int left = std::clamp(juce::roundToInt(middle) - 26, leftmost, std::max(area.getRight() - 56, leftmost));
    // A and B have rows of their own, 20 apart for labels 18 high, so they do not cover each other
    // when the panels stand close.
    const Rectangle<int> label(left, area.getY() + (panel == panelA ? 25 : 45), 53, 18);
    // Energy goes with the square of the pressure: a reflection of -0.8 gives 64 %. The sign,
    // which tells whether the wave is turned over, is lost here.
    const int energy = juce::roundToInt(100.0f * scattering.reflection * scattering.reflection);
    g.setColour(palette::background);
    g.fillRoundedRectangle(label.toFloat(), 4.0f);
    write(g, String(panel == panelA ? "A  " : "B  ") + String(energy) + "%", label, textFont(10.5f, true), colour,
          Justification::centred);
}

void SoundGuideView::paintHandle(Graphics& g, Handle handle) const
{
    const auto tube = tubeArea();
    const float middle = x(placeOf(handle));
    const Colour colour = handle == source ? palette::cyan : palette::violet;
    g.setColour(colour.withAlpha(0.33f));
    g.drawVerticalLine(juce::roundToInt(middle), tube.getY(), tube.getBottom());

    const auto label = labelArea(handle);
    g.setColour(palette::controlFill);
    g.fillRoundedRectangle(label.toFloat(), 4.0f);
    const String metres(placeOf(handle) * soundWaves::tubeLength, 2);
    write(g, (handle == source ? "Source  " : "Mic  ") + metres + " m", label, textFont(11.0f, true), colour,
          Justification::centred);
    // The source has its dot on the upper edge and the microphone on the lower, so both remain
    // visible at the same place.
    drawDot(g, { middle, handle == source ? tube.getY() : tube.getBottom() }, 10.0f, colour);
}

// ---- The microphone's echoes: the later, the further right; the stronger, the higher

void SoundGuideView::paintArrivals(Graphics& g, Rectangle<int> area, const soundWaves::TubePaths& paths) const
{
    auto titles = area.removeFromTop(21);
    auto times = area.removeFromBottom(18);
    // Cut off from the right, so the list runs backwards: on screen it reads Direct, First,
    // Repeated. The colours are those of the bars below.
    for (const auto& [name, colour] : { std::pair { "Repeated", palette::accent }, { "First", palette::violet },
                                        { "Direct", palette::cyan } })
        write(g, name, titles.removeFromRight(60), textFont(10.5f), colour, Justification::centredRight);
    write(g, "MICROPHONE ARRIVALS", titles, tracked(10.0f), palette::type);

    // In seconds, at the present time scale: 3.43 m at 343 m/s take 10 ms, and 20 ms at half
    // speed.
    const auto delay = [this](const soundWaves::TubePath& path)
    { return path.distance / (settings.speed * soundWaves::speedOfSound); };
    const auto counts = [](const soundWaves::TubePath& path) { return std::abs(path.gain) > audibleGain; };
    // Not 0, so that span stays above zero for the division in timeX even if no path counts.
    double longest = 0.001;
    for (const auto& path : paths)
        if (counts(path))
            longest = std::max(longest, delay(path));
    // Leaves some room to the right of the last bar.
    const double span = 1.09 * longest;                    // seconds

    const auto strip = area.reduced(2, 1).toFloat();
    g.setColour(palette::background.withAlpha(0.8f));
    g.fillRoundedRectangle(strip, 5.0f);
    const auto timeX = [&](double seconds) { return strip.getX() + (float) (seconds / span) * strip.getWidth(); };
    for (std::size_t i = 0; i < paths.size(); ++i)
        if (counts(paths[i]))
        {
            // The 4 keeps weak arrivals visible. In a strip 39 high, a gain of 0.5 gives 0.5 * 30
            // + 4 = 19, and a gain of 1 gives 34. The sign of the gain does not show.
            const float height = std::abs(paths[i].gain) * (strip.getHeight() - 9.0f) + 4.0f;
            // Relies on the order of tubePaths(): first the direct path, then the two with a
            // single reflection, then the repeated ones.
            g.setColour(i == 0 ? palette::cyan : i <= 2 ? palette::violet : palette::accent);
            const float x = timeX(delay(paths[i]));
            g.fillRoundedRectangle(x - 1.5f, strip.getBottom() - 3.0f - height, 3.0f, height, 1.0f);
        }
    // The line travels along with the pulse and disappears once it has passed the end of the
    // scale.
    if (showsPulse() && pulseTime <= span)
    {
        g.setColour(palette::type.withAlpha(0.75f));
        g.drawVerticalLine(juce::roundToInt(timeX(pulseTime)), strip.getY(), strip.getBottom());
    }

    const auto label = [&](const String& text, Justification justification)
    { write(g, text + " ms", times, textFont(11.0f), palette::soft, justification); };
    label("0", Justification::centredLeft);
    // Half the span, turned from seconds into milliseconds. If the last arrival comes after 10 ms,
    // the scale reads 0, 5.45 and 10.90.
    label(String(500.0 * span, 2), Justification::centred);
    label(String(1000.0 * span, 2), Justification::centredRight);
}
} // namespace kelmo
