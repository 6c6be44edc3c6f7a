// Frequencies are spaced as the ear hears them: every octave takes the same width.
#include "editor/EffectSpectrum.h"

#include "editor/ScopeDrawing.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
constexpr float rangeLimits[][2] = { { 20, 20000 }, { 20, 250 }, { 250, 2000 }, { 2000, 20000 } };    // hertz
constexpr float gridFrequencies[] = { 20, 50, 100, 200, 500, 1000, 2000, 5000, 10000, 20000 };
constexpr float lowest = -100.0f, highest = 6.0f;      // dBFS
} // namespace

String frequencyLabel(float hertz)
{
    if (hertz >= 1000.0f)
        return String(hertz / 1000.0f, hertz >= 10000.0f ? 1 : 2) + " kHz";
    return (hertz < 100.0f ? String(hertz, 1) : String(juce::roundToInt(hertz))) + " Hz";
}

struct EffectSpectrum::Axes
{
    Rectangle<float> plot;
    double low, high;                                  // hertz

    double octaves() const { return std::log(high / low); }
    float x(double frequency) const
    {
        return plot.getX() + (float) (std::log(frequency / low) / octaves()) * plot.getWidth();
    }
    double frequencyAt(float x) const
    {
        return low * std::exp((x - plot.getX()) * octaves() / std::max(plot.getWidth(), 1.0f));
    }
    float y(float level) const
    {
        return plot.getBottom() - (std::clamp(level, lowest, highest) - lowest) * plot.getHeight() / (highest - lowest);
    }
};

EffectSpectrum::Axes EffectSpectrum::axes(Rectangle<int> area) const
{
    const auto plot = area.withTrimmedLeft(46).withTrimmedRight(10).withTrimmedTop(22).withTrimmedBottom(22);
    const auto [low, high] = rangeLimits[range];
    const double nyquist = frame.sampleRate > 0.0 ? frame.sampleRate / 2.0 : 20000.0;
    return { plot.toFloat(), low, std::max((double) low, std::min((double) high, nyquist)) };
}

// ---- What it looks at

bool EffectSpectrum::read(Processor& processor)
{
    if (!processor.readGuideSpectrum(frame))
        return false;
    spectrum = &analyzer.analyze(frame, order);
    return look.changesTo(*spectrum);
}

void EffectSpectrum::chooseSize(int newOrder)
{
    order = newOrder;
    spectrum = &analyzer.analyze(frame, order);
}

void EffectSpectrum::chooseRange(int row)
{
    range = row;
    cursor = {};
}

std::optional<int> EffectSpectrum::effectType() const
{
    return isEmpty() ? std::nullopt : std::optional(frame.effectType);
}

std::optional<float> EffectSpectrum::frequencyAt(Rectangle<int> area, juce::Point<float> point) const
{
    const Axes shown = axes(area);
    return shown.plot.contains(point) ? std::optional((float) shown.frequencyAt(point.x)) : std::nullopt;
}

// ---- Painting

void EffectSpectrum::paint(Graphics& g, Rectangle<int> area, Rectangle<int> labels, bool frozen) const
{
    const Axes shown = axes(area);
    auto titles = area.withHeight(19).withTrimmedLeft(46);
    write(g, "MICROPHONE INPUT", titles.removeFromLeft(147), tracked(10.5f), palette::cyan);
    write(g, "EFFECT OUTPUT", titles, tracked(10.5f), palette::accent);
    drawPlot(g, shown.plot, 7.0f);
    paintGrid(g, shown, area.getX());

    write(g, "dBFS", labels.removeFromLeft(55), textFont(11.0f), palette::soft);
    if (isEmpty())
        return write(g, "Waiting for a full FFT window", labels, textFont(11.0f), palette::soft,
                     Justification::centred);
    {
        const Graphics::ScopedSaveState unclipped(g);
        g.reduceClipRegion(shown.plot.reduced(1.0f).toNearestInt());
        paintCurve(g, shown, spectrum->input, palette::cyan);
        paintCurve(g, shown, spectrum->output, palette::accent.withAlpha(0.85f));
    }
    write(g, frozen ? "FROZEN" : "LIVE", labels.removeFromRight(57), textFont(11.0f, true),
          frozen ? palette::accent : palette::soft, Justification::centredRight);
    if (!paintReading(g, shown, labels))
        write(g, String(spectrum->binWidth, 1) + utf8(" Hz / bin   ·   ") + String(1000.0f / spectrum->binWidth, 1)
                     + " ms window",
              labels, textFont(11.0f), palette::soft, Justification::centred);
}

void EffectSpectrum::paintGrid(Graphics& g, const Axes& shown, int labelX) const
{
    for (int level = 0; level >= -100; level -= 20)
    {
        const float y = shown.y((float) level);
        g.setColour(palette::edge.withAlpha(level == 0 ? 1.0f : 0.7f));
        g.drawHorizontalLine(juce::roundToInt(y), shown.plot.getX() + 1.0f, shown.plot.getRight() - 1.0f);
        write(g, String(level), { labelX, juce::roundToInt(y) - 8, 39, 16 }, textFont(10.0f), palette::soft,
              Justification::centredRight);
    }
    float labelled = shown.plot.getX() - 80.0f;
    for (const float frequency : gridFrequencies)
    {
        if (frequency < shown.low || frequency > shown.high)
            continue;
        const float x = shown.x(frequency);
        g.setColour(palette::edge.withAlpha(0.7f));
        g.drawVerticalLine(juce::roundToInt(x), shown.plot.getY(), shown.plot.getBottom());
        if (x < labelled + 58.0f)
            continue;
        labelled = x;
        const int left = std::min(juce::roundToInt(x) - 30, juce::roundToInt(shown.plot.getRight()) - 41);
        const int top = juce::roundToInt(shown.plot.getBottom()) + 6;
        write(g, frequencyLabel(frequency), { left, top, 60, 15 }, textFont(10.0f), palette::soft,
              Justification::centred);
    }
}

void EffectSpectrum::paintCurve(Graphics& g, const Axes& shown, const Levels& levels, Colour colour) const
{
    juce::Path curve;
    const int pixels = juce::roundToInt(shown.plot.getWidth());
    for (int pixel = 0; pixel <= pixels; ++pixel)
    {
        const float x = shown.plot.getX() + (float) pixel;
        const float y = shown.y(levelAt(levels, shown.frequencyAt(x), shown.frequencyAt(x - 1.0f)));
        addPoint(curve, x, y, pixel == 0);
    }
    strokeTrace(g, curve, colour, 1.35f, 5.0f);
}

float EffectSpectrum::levelAt(const Levels& levels, double frequency, double frequencyBefore) const
{
    const int last = spectrum->binCount - 1;
    const double place = std::clamp(frequency / spectrum->binWidth, 0.0, (double) last);
    const int bin = (int) place;
    const float next = levels[(std::size_t) std::min(bin + 1, last)];
    float level = levels[(std::size_t) bin] + (float) (place - bin) * (next - levels[(std::size_t) bin]);
    // High up a pixel covers many bins: the loudest counts, or narrow peaks would come and go.
    for (int covered = std::max((int) std::ceil(frequencyBefore / spectrum->binWidth), 1); covered <= bin; ++covered)
        level = std::max(level, levels[(std::size_t) covered]);
    return level;
}

bool EffectSpectrum::paintReading(Graphics& g, const Axes& shown, Rectangle<int> row) const
{
    if (!cursor || *cursor < shown.low || *cursor > shown.high)
        return false;
    const int bin = std::clamp(juce::roundToInt(*cursor / spectrum->binWidth), 0, spectrum->binCount - 1);
    const float input = spectrum->input[(std::size_t) bin], output = spectrum->output[(std::size_t) bin];
    const float x = shown.x(*cursor);
    g.setColour(palette::violet.withAlpha(0.8f));
    g.drawVerticalLine(juce::roundToInt(x), shown.plot.getY() + 2.0f, shown.plot.getBottom() - 1.0f);
    drawDot(g, { x, shown.y(input) }, 5.6f, palette::cyan);
    drawDot(g, { x, shown.y(output) }, 5.6f, palette::accent);

    const auto text = [](float level) { return level <= lowest ? utf8("≤−100") : signedLevel(level, 1); };
    write(g, frequencyLabel((float) bin * spectrum->binWidth) + "   In " + text(input) + "   Out " + text(output), row,
          textFont(11.0f, true), palette::type, Justification::centred);
    return true;
}
} // namespace kelmo
