// A frozen picture stands still, but the sound goes on: what was frozen can be magnified and swept at leisure.
#include "editor/EffectScope.h"

#include "editor/ScopeDrawing.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
// Keeps a copy of the captured signals and turns the choosers and the mouse into zoom, pan and
// cursor over it. update() brings in each new capture unless the picture is frozen, and moves the
// slow sweep in either case. View, freeze and sweep have no fields of their own: they are read
// from the choosers and the button. Code that sets these does so silently and then calls the
// method that follows from it. Positions in time are shares of the capture, held in a ScopeView.
constexpr const char* viewNames[] = { "Stacked", "Overlay", "Difference", "XY transfer", "Spectrum" };
// The row is the exponent: zoomTo() shifts 1 by it, so row 3 is 8x.
constexpr const char* zoomNames[] = { "Zoom 1x", "Zoom 2x", "Zoom 4x", "Zoom 8x", "Zoom 16x" };
constexpr const char* sweepNames[] = { "Sweep off", "Sweep 0.1x", "Sweep 0.01x", "Sweep 0.001x" };
// One for each row of sweepNames, in the same order.
constexpr double sweepSpeeds[] = { 0.0, 0.1, 0.01, 0.001 };
constexpr const char* sizeNames[] = { "2048 FFT", "4096 FFT", "8192 FFT" };
// Added to the chosen row it gives the power of two: row 2 is 13, or 8192.
constexpr int smallestOrder = 11;          // 2048

constexpr const char* timeHelp = "Click to measure both signals. Drag to pan when zoomed. Scroll to zoom and "
                                 "double-click to fit.";
constexpr const char* spectrumHelp = "Click or drag to measure both spectra at a frequency. Right-click to clear the "
                                     "cursor. Double-click for the full range.";

// Silent, so onChange does not run. Otherwise zoomTo() would set off the chooser's handler, which
// zooms about the middle and not about the pointer.
void choose(juce::ComboBox& box, int row) { box.setSelectedItemIndex(row, juce::dontSendNotification); }
} // namespace

EffectScope::EffectScope(Processor& owner) : processor(owner)
{
    setName("Effect scope");
    setTitle(getName());
    setOpaque(true);
    addChooser(viewChoice, "Scope view",
               "Compare signals over time, plot input against output, or inspect the frequency spectrum.", viewNames);
    addChooser(zoomChoice, "Horizontal zoom",
               "Magnify both signals together. Scroll over the trace to zoom at the pointer.", zoomNames);
    addChooser(sweepChoice, "Slow inspection sweep",
               "Hold the current frame and sweep a cursor across it at a fraction of real time. Audio keeps playing.",
               sweepNames);
    addChooser(sizeChoice, "Spectrum FFT size",
               "Choose time or frequency detail. Larger FFTs resolve closely spaced frequencies.", sizeNames);
    addChooser(rangeChoice, "Spectrum range", "Choose which part of the frequency spectrum to inspect.",
               EffectSpectrum::ranges);
    choose(sizeChoice, 1);

    viewChoice.onChange = [this] { chooseView(); };
    zoomChoice.onChange = [this] { zoomTo(zoomChoice.getSelectedItemIndex(), 0.5f); };
    sweepChoice.onChange = [this] { startSweep(); };
    sizeChoice.onChange = [this]
    {
        spectrum.chooseSize(smallestOrder + sizeChoice.getSelectedItemIndex());
        repaint();
    };
    rangeChoice.onChange = [this]
    {
        spectrum.chooseRange(rangeChoice.getSelectedItemIndex());
        repaint();
    };

    freezeButton.setName("Freeze scope");
    freezeButton.setTooltip("Hold this frame for zooming and measurement while audio keeps playing.");
    // The button flips before onClick runs, so toggleFreeze() already sees the new state.
    freezeButton.setClickingTogglesState(true);
    freezeButton.onClick = [this] { toggleFreeze(); };
    addAndMakeVisible(freezeButton);
    chooseView();
}

void EffectScope::addChooser(juce::ComboBox& box, const char* name, const char* help,
                             std::span<const char* const> items)
{
    box.setName(name);
    box.setTitle(name);
    box.setTooltip(help);
    // Ids start at 1 because JUCE keeps 0 for "nothing chosen"; view() subtracts it again.
    for (const char* item : items)
        box.addItem(utf8(item), box.getNumItems() + 1);
    choose(box, 0);
    addChildComponent(box);
}

void EffectScope::update(const soundWaves::Settings& newSettings, const guideEffects::Scope& newScope, int effect,
                         double seconds)
{
    if (!isFrozen())
    {
        // Zoom and cursor are shares, and in a window of another length they would mean other
        // times.
        if (newScope.window != scope.window)
            fit();
        scope = newScope;
        // The capture is a ring whose oldest point stands at writeIndex. With 5 points and
        // writeIndex 2 the order becomes 2, 3, 4, 0, 1.
        std::rotate(scope.points.begin(), scope.points.begin() + scope.writeIndex,
                    scope.points.begin() + scope.pointCount);
        scope.writeIndex = 0;
        // Read only while the spectrum shows; toggleFreeze() and startSweep() therefore fetch it
        // themselves.
        const bool hasNewSpectrum = view() == View::spectrum && spectrum.read(processor);
        if (look.changesTo(scope, effect) || newSettings != settings || hasNewSpectrum)
            repaint();
        settings = newSettings;
        effectType = effect;
    }
    moveSweep(seconds);
}

// ---- Choosing

void EffectScope::chooseView()
{
    // view() casts the chosen row, so viewNames and the enum must keep the same order.
    const bool isSpectrum = view() == View::spectrum;
    setTooltip(isSpectrum ? spectrumHelp : timeHelp);
    viewChoice.setVisible(true);
    zoomChoice.setVisible(!isSpectrum);
    sweepChoice.setVisible(!isSpectrum);
    sweepChoice.setEnabled(showsTime());
    sizeChoice.setVisible(isSpectrum);
    rangeChoice.setVisible(isSpectrum);
    repaint();
}

// Freezing in a time view must fetch the spectrum, or a later switch to it would show an old one.
// Resuming ends the sweep, which needs a held picture.
void EffectScope::toggleFreeze()
{
    if (isFrozen())
        spectrum.read(processor);
    else
        choose(sweepChoice, 0);
    showFreeze();
}

// Switching the sweep off leaves the picture frozen; only the button or unfreeze() releases it.
void EffectScope::startSweep()
{
    if (sweepChoice.getSelectedItemIndex() > 0)
    {
        spectrum.read(processor);
        freezeButton.setToggleState(true, juce::dontSendNotification);
        shown.cursor = shown.left;
    }
    showFreeze();
}

void EffectScope::showFreeze()
{
    freezeButton.setButtonText(isFrozen() ? "Resume" : "Freeze");
    repaint();
}

void EffectScope::unfreeze()
{
    freezeButton.setToggleState(false, juce::dontSendNotification);
    choose(sweepChoice, 0);
    showFreeze();
}

// FFT size and range stay as chosen.
void EffectScope::reset()
{
    choose(viewChoice, 0);
    chooseView();
    fit();
    unfreeze();
}

// ---- Time: zoom, sweep and cursor

void ScopeView::magnify(int newZoom, float anchor)
{
    // Taken with the old width, before zoom changes. From 1x to 4x at 0.75, left becomes 0.75 -
    // 0.75 * 0.25 = 0.5625, and the place is again three quarters across. At the ends moveTo()
    // clamps, and the place may shift.
    const float place = left + anchor * width();
    zoom = newZoom;
    moveTo(place - anchor * width());
}

void ScopeView::moveTo(float newLeft) { left = std::clamp(newLeft, 0.0f, 1.0f - width()); }
void ScopeView::pointAt(float share) { cursor = left + std::clamp(share, 0.0f, 1.0f) * width(); }

void ScopeView::sweep(double distance)
{
    // A missing cursor, or one left of the view, starts at the left edge. At 4x the view is 0.25
    // wide: 0.24 plus 0.02 wraps to 0.01.
    const double swept = std::max(cursor.value_or(left) - left, 0.0f) + distance;
    cursor = left + (float) std::fmod(swept, 1.0 / zoom);
}

void EffectScope::zoomTo(int step, float anchor)
{
    shown.magnify(1 << step, anchor);
    choose(zoomChoice, step);
    repaint();
}

void EffectScope::fit()
{
    // At 1x the view is the whole capture, so left becomes 0 whatever the anchor.
    zoomTo(0, 0.0f);
    shown.cursor = {};
}

void EffectScope::moveSweep(double seconds)
{
    const int sweep = sweepChoice.getSelectedItemIndex();
    if (sweep <= 0 || !showsTime())
        return;
    // Milliseconds of sweep over milliseconds of window. At 0.01x a window of 50 ms takes 5
    // seconds to cross.
    shown.sweep(1000.0 * seconds * sweepSpeeds[sweep] / scope.window);
    repaint();
}

// ---- The mouse. A disabled view gets its events too.

float EffectScope::shareOf(const juce::MouseEvent& event) const
{
    // May lie outside 0 to 1 when a drag leaves the traces; pointAt() clamps it.
    return (event.position.x - traceArea().getX()) / std::max(traceArea().getWidth(), 1.0f);
}

void EffectScope::mouseDown(const juce::MouseEvent& event)
{
    const bool clears = event.mods.isPopupMenu();
    if (!isEnabled() || !isLeftOrRight(event))
        return;
    if (view() == View::spectrum)
    {
        spectrum.moveCursor(clears ? std::nullopt : spectrum.frequencyAt(areas().plot, event.position));
    }
    else if (showsTime() && traceArea().contains(event.position))
    {
        leftAtPress = shown.left;
        shown.pointAt(shareOf(event));
        if (clears)
            shown.cursor = {};
        else
            choose(sweepChoice, 0);
    }
    repaint();
}

void EffectScope::mouseDrag(const juce::MouseEvent& event)
{
    if (!isEnabled() || !isLeftOrRight(event) || event.mods.isPopupMenu())
        return;
    if (view() == View::spectrum)
        return mouseDown(event);
    // What counts is where the press began, so a pan may go on outside the traces.
    if (!showsTime() || !traceArea().contains(event.mouseDownPosition))
        return;
    const float dragged = (event.position.x - event.mouseDownPosition.x) / traceArea().getWidth();
    // Measured from the press, not from the last event, so clamping at an end does not add up. The
    // cursor follows afterwards, because pointAt() counts from the new left.
    shown.moveTo(leftAtPress - dragged * shown.width());
    shown.pointAt(shareOf(event));
    repaint();
}

void EffectScope::mouseDoubleClick(const juce::MouseEvent& event)
{
    if (!isEnabled() || !isLeftOrRight(event))
        return;
    if (view() == View::spectrum)
    {
        choose(rangeChoice, 0);
        spectrum.chooseRange(0);
    }
    else if (showsTime() && traceArea().contains(event.position))
    {
        // Also removes the cursor that the presses of this double-click have set.
        fit();
    }
    repaint();
}

void EffectScope::mouseWheelMove(const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    if (!isEnabled() || view() == View::spectrum || !traceArea().contains(event.position))
        return;
    if (const int steps = wheelSteps.add(event, wheel); steps != 0)
        zoomTo(std::clamp(zoomChoice.getSelectedItemIndex() + steps, 0, zoomChoice.getNumItems() - 1), shareOf(event));
}

// ---- Layout

EffectScope::Areas EffectScope::areas() const
{
    // Painting, mouse and resized() share these areas. Only the plot grows with the height.
    auto content = getLocalBounds().reduced(22, 17);
    content.removeFromTop(19);             // the page's caption
    Areas result;
    result.title = content.removeFromTop(39);
    result.keys = content.removeFromTop(23);
    result.controls = content.removeFromTop(37);
    result.labels = content.removeFromBottom(27);
    result.plot = content;
    return result;
}

Rectangle<float> EffectScope::traceArea() const { return areas().plot.withTrimmedTop(20).reduced(3, 0).toFloat(); }

void EffectScope::resized()
{
    auto row = areas().controls.withHeight(28);
    // Choosers that chooseView() never shows together share one place.
    const auto place = [&row](int width, std::initializer_list<juce::Component*> inTurn)
    {
        const auto area = row.removeFromLeft(width);
        for (juce::Component* const each : inTurn)
            each->setBounds(area);
        row.removeFromLeft(6);
    };
    place(111, { &viewChoice });
    place(95, { &zoomChoice, &sizeChoice });
    place(74, { &freezeButton });
    place(130, { &sweepChoice, &rangeChoice });
}
} // namespace kelmo
