// Both signals share one scale, so that their heights can be compared.
#include "editor/EffectScope.h"
#include "editor/PitchNames.h"
#include "editor/ScopeDrawing.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
constexpr float fullHeight = 0.44f;        // of the loudest sample that shows, as a share of the plot's height
}

struct EffectScope::Trace
{
    Colour colour;
    float Point::*low;
    float Point::*high;
    float (*first)(const Point&);

    static Trace input()
    {
        return { palette::cyan, &Point::inputLow, &Point::inputHigh, [](const Point& p) { return p.input; } };
    }
    static Trace output()
    {
        return { palette::accent, &Point::outputLow, &Point::outputHigh, [](const Point& p) { return p.output; } };
    }
    static Trace difference()
    {
        return { palette::violet, &Point::differenceLow, &Point::differenceHigh,
                 [](const Point& p) { return p.output - p.input; } };
    }
};

// ---- The captured points

int EffectScope::firstPoint() const
{
    const int first = juce::roundToInt(shown.left * (float) (scope.pointCount - 1));
    return std::clamp(first, 0, std::max(scope.pointCount - 2, 0));
}

int EffectScope::lastPoint() const
{
    const int last = (int) std::ceil((shown.left + shown.width()) * (float) (scope.pointCount - 1));
    return std::max(std::min(last, scope.pointCount - 1), firstPoint() + 1);
}

const EffectScope::Point& EffectScope::point(int index) const
{
    return scope.points[(std::size_t) index];
}

const EffectScope::Point& EffectScope::pointAtCursor() const
{
    return point(juce::roundToInt((float) (scope.pointCount - 1) * shown.cursor.value_or(0.0f)));
}

float EffectScope::range() const
{
    float highest = 0.02f;
    for (int i = firstPoint(); i <= lastPoint(); ++i)
    {
        const Point& p = point(i);
        highest = std::max({ highest, -p.inputLow, p.inputHigh, -p.outputLow, p.outputHigh });
        if (view() == View::difference)
            highest = std::max({ highest, -p.differenceLow, p.differenceHigh });
    }
    return highest;
}

// A running capture ends now, a finished one began with its pulse.
float EffectScope::timeAt(float place) const { return (place - (scope.complete ? 0.0f : 1.0f)) * scope.window; }

// ---- Painting

void EffectScope::paint(Graphics& g)
{
    backdrop.draw(g, getLocalBounds(), {}, [this](Graphics& still) { drawScopePanel(still, getLocalBounds()); });
    auto [title, keys, controls, plot, labels] = areas();
    const bool isSpectrum = view() == View::spectrum;
    const int effect = isSpectrum ? spectrum.effectType().value_or(effectType) : effectType;
    write(g, guideEffects::effects[effect].name, title.removeFromRight(180), textFont(17.0f, true), palette::accent,
          Justification::centredRight);
    write(g, isSpectrum ? "Effect spectrum" : "Effect oscilloscope", title, textFont(23.0f, true), palette::type);
    paintKeys(g, keys);
    if (isSpectrum)
        return spectrum.paint(g, plot, labels, isFrozen());
    paintPlots(g, plot);
    paintLabels(g, labels);
}

void EffectScope::paintKeys(Graphics& g, Rectangle<int> row) const
{
    soundWaves::Keys keys { settings.currentKey, -1, -1, -1, -1 };
    if (settings.guideKeys)
        keys = settings.heldKeys;
    if (keys[0] < 0)
        return write(g, settings.guideKeys ? "MIDI  /  5 voices" : "MIDI  /  Last note", row, tracked(10.5f),
                     palette::soft);
    write(g, soundWaves::chordName(keys), row.removeFromRight(std::min(row.getWidth() / 3, 145)), textFont(15.0f, true),
          palette::violet, Justification::centredRight);
    write(g, "MIDI  " + soundWaves::heldNoteNames(keys), row, tracked(10.5f), palette::type);
}

void EffectScope::paintPlots(Graphics& g, Rectangle<int> area) const
{
    switch (view())
    {
        case View::overlay:
            return paintPlot(g, area, "INPUT (CYAN)   /   OUTPUT (GOLD)", { Trace::input(), Trace::output() });
        case View::difference:
            return paintPlot(g, area, "OUTPUT MINUS INPUT", { Trace::difference() });
        case View::transfer:
            return paintTransfer(g, area);
        default:
            paintPlot(g, area.removeFromTop(area.getHeight() / 2 - 4), "MICROPHONE INPUT", { Trace::input() });
            paintPlot(g, area.withTrimmedTop(8), "EFFECT OUTPUT", { Trace::output() });
    }
}

void EffectScope::paintPlot(Graphics& g, Rectangle<int> area, const char* title,
                            std::initializer_list<Trace> traces) const
{
    write(g, title, area.removeFromTop(20), tracked(10.5f), traces.begin()->colour);
    const auto plot = area.toFloat();
    drawGridPlot(g, plot);
    const Graphics::ScopedSaveState unclipped(g);
    g.reduceClipRegion(area.reduced(2));
    for (const Trace& trace : traces)
        paintTrace(g, plot, trace);
}

void EffectScope::paintTrace(Graphics& g, Rectangle<float> plot, const Trace& trace) const
{
    const auto across = traceArea();
    const float height = fullHeight * plot.getHeight() / range();
    const auto x = [&](float place)
    { return across.getX() + (place - shown.left) * across.getWidth() / shown.width(); };
    const auto y = [&](float level) { return plot.getCentreY() - level * height; };

    juce::Path middle, band;
    const int first = firstPoint(), last = lastPoint();
    const auto pointX = [&](int i) { return x((float) i / (float) (scope.pointCount - 1)); };
    for (int i = first; i <= last; ++i)
    {
        addPoint(middle, pointX(i), y((point(i).*trace.low + point(i).*trace.high) / 2.0f), i == first);
        addPoint(band, pointX(i), y(point(i).*trace.high), i == first);
    }
    for (int i = last; i >= first; --i)
        addPoint(band, pointX(i), y(point(i).*trace.low), false);
    band.closeSubPath();                   // an open one would fill a line across the plot
    g.setColour(trace.colour.withAlpha(0.22f));
    g.fillPath(band);
    strokeTrace(g, middle, trace.colour, 1.4f, 4.0f);

    if (!shown.showsCursor())
        return;
    g.setColour(palette::violet.withAlpha(0.8f));
    g.drawVerticalLine(juce::roundToInt(x(*shown.cursor)), plot.getY() + 4.0f, plot.getBottom() - 4.0f);
    drawDot(g, { x(*shown.cursor), y(trace.first(pointAtCursor())) }, 6.0f, trace.colour);
}

void EffectScope::paintTransfer(Graphics& g, Rectangle<int> area) const
{
    write(g, "INPUT X   /   OUTPUT Y", area.removeFromTop(20), tracked(10.5f), palette::violet);
    const int side = std::min(area.getWidth(), area.getHeight()) - 4;
    const auto square = area.withSizeKeepingCentre(side, side).toFloat();
    drawGridPlot(g, square);

    const float height = fullHeight * square.getHeight() / range();
    juce::Path curve;
    for (int i = firstPoint(); i <= lastPoint(); ++i)
    {
        const auto place = square.getCentre().translated(point(i).input * height, -point(i).output * height);
        addPoint(curve, place.x, place.y, i == firstPoint());
    }
    g.setColour(palette::violet);
    g.strokePath(curve, juce::PathStrokeType(1.4f));
}

void EffectScope::paintLabels(Graphics& g, Rectangle<int> row) const
{
    const auto edge = [this](float place, const char* axis)
    { return view() == View::transfer ? String(axis) : String(timeAt(place), 2) + " ms"; };
    write(g, edge(shown.left, "INPUT  /  X"), row.removeFromLeft(100), textFont(11.0f), palette::soft);
    write(g, edge(shown.left + shown.width(), "OUTPUT  /  Y"), row.removeFromRight(100), textFont(11.0f), palette::soft,
          Justification::centredRight);
    write(g, stateText(), row, textFont(11.0f, true), isFrozen() || scope.complete ? palette::accent : palette::soft,
          Justification::centred);
}

String EffectScope::stateText() const
{
    if (showsTime() && shown.showsCursor())
    {
        const Point& p = pointAtCursor();
        return String(timeAt(*shown.cursor), 2) + " ms   In " + signedLevel(p.input, 3) + "   Out "
               + signedLevel(p.output, 3) + "   Delta " + signedLevel(p.output - p.input, 3);
    }
    if (showsTime() && sweepChoice.getSelectedItemIndex() > 0)
        return "SLOW SWEEP";
    if (isFrozen())
        return "FROZEN";
    return scope.complete ? String("PULSE CAPTURE") : "LIVE   /   " + String(scope.window * shown.width(), 2) + " ms";
}
} // namespace kelmo
