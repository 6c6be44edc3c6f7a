// The sound before and after the effect of the tube: held still, magnified and measured.
#pragma once

#include "editor/Backdrop.h"
#include "editor/EffectSpectrum.h"
#include "editor/Look.h"
#include "editor/Mouse.h"
#include "editor/Widgets.h"

#include <optional>

namespace kelmo
{
// The part of the captured time that shows, and the place that is measured. Places are shares of the captured time.
struct ScopeView
{
    int zoom = 1;
    float left = 0.0f;
    std::optional<float> cursor;

    float width() const { return 1.0f / (float) zoom; }
    bool showsCursor() const { return cursor && *cursor >= left && *cursor <= left + width(); }
    void magnify(int newZoom, float anchor);           // what stands at this share of the view stays there
    void moveTo(float newLeft);
    void pointAt(float share);                         // of the view
    void sweep(double distance);                       // the cursor, which begins anew at the end of the view
};

class EffectScope : public juce::Component, public juce::SettableTooltipClient
{
public:
    explicit EffectScope(Processor&);

    void update(const soundWaves::Settings&, const guideEffects::Scope&, int effect, double seconds);
    void unfreeze();                       // and stop the slow sweep: a pulse is on its way
    void reset();                          // to the first view

    void paint(juce::Graphics&) override;
    void resized() override;
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseDoubleClick(const juce::MouseEvent&) override;
    void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    using Point = guideEffects::Scope::Point;
    enum class View { stacked, overlay, difference, transfer, spectrum };
    struct Trace;                          // input, output or difference
    struct Areas
    {
        juce::Rectangle<int> title, keys, controls, plot, labels;
    };

    View view() const { return (View) (viewChoice.getSelectedId() - 1); }
    bool showsTime() const { return view() <= View::difference; }
    bool isFrozen() const { return freezeButton.getToggleState(); }
    Areas areas() const;
    juce::Rectangle<float> traceArea() const;          // where the mouse measures

    void addChooser(juce::ComboBox&, const char* name, const char* help, std::span<const char* const> items);
    void chooseView();
    void toggleFreeze();
    void startSweep();
    void showFreeze();
    void zoomTo(int step, float anchor);               // twice as near with each step
    void fit();
    void moveSweep(double seconds);
    float shareOf(const juce::MouseEvent&) const;      // of the width of the traces

    int firstPoint() const;
    int lastPoint() const;
    const Point& point(int index) const;               // 0 is the oldest
    const Point& pointAtCursor() const;
    float range() const;                               // the highest level that shows
    float timeAt(float place) const;                   // milliseconds

    void paintKeys(juce::Graphics&, juce::Rectangle<int>) const;
    void paintPlots(juce::Graphics&, juce::Rectangle<int>) const;
    void paintPlot(juce::Graphics&, juce::Rectangle<int>, const char* title, std::initializer_list<Trace>) const;
    void paintTrace(juce::Graphics&, juce::Rectangle<float> plot, const Trace&) const;
    void paintTransfer(juce::Graphics&, juce::Rectangle<int>) const;
    void paintLabels(juce::Graphics&, juce::Rectangle<int>) const;
    juce::String stateText() const;

    Processor& processor;
    juce::ComboBox viewChoice, zoomChoice, sweepChoice, sizeChoice, rangeChoice;
    PushButton freezeButton { "Freeze" };

    Backdrop backdrop;
    Look look;
    guideEffects::Scope scope;             // with the oldest point first; this and what follows wait while frozen
    soundWaves::Settings settings;
    int effectType = 0;
    EffectSpectrum spectrum;

    ScopeView shown;
    float leftAtPress = 0.0f;
    WheelSteps wheelSteps;
};
} // namespace kelmo
