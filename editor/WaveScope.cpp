// The newest step stands at the right edge. Time is that of the simulation: at half its speed the traces pass at half.
#include "editor/WaveScope.h"

#include "editor/ScopeDrawing.h"
#include "editor/Tank.h"
#include "editor/Theme.h"
#include "world/WaveParameters.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
using juce::Colour;
using juce::Graphics;
using juce::Rectangle;
using juce::String;

namespace
{
// Step 0 is the newest entry, so a record of 1000 entries would reach back 999 steps.
constexpr int longest = (int) std::tuple_size_v<decltype(WaveMonitor::entries)> - 1;    // steps back from the newest

struct EventKind                           // by the bits of an entry's events
{
    const char* name;
    Colour colour;
    int width;                             // px in the legend
};
// The position in the list is the number of the bit: bit 0 is an excitation, bit 3 a cancellation.
// paintEvents counts through the same four, so a new kind must be added there as well. The widths
// add up to 360 px, and the legend's last words get the rest of the row.
const EventKind eventKinds[] = {
    { "Excitation", palette::accent, 80 },
    { "Reflection", palette::cyan, 85 },
    { "Reinforcement", palette::violet, 105 },
    { "Cancellation", cancellationColour, 90 },
};

// 1, 2 or 5 times a power of ten that the height fits into.
float roundScaleFor(float height)
{
    // The lower limit keeps the logarithm away from 0 for still water. The steps are compared with
    // the height itself: 0.3 gives 0.5, 0.7 is above 0.5 and gives 1, and 0 gives 0.01, the
    // smallest scale there is.
    const float power = std::pow(10.0f, std::floor(std::log10(std::max(height, 0.05f))));
    for (const float step : { 1.0f, 2.0f, 5.0f })
        if (height <= step * power)
            return step * power;
    return 10.0f * power;
}
} // namespace

// Turns steps and heights into pixels for one call of paint. All the painting methods share it, so
// lines, marks, traces and readings agree.
struct WaveScope::Plot
{
    Rectangle<float> area;
    // This and shownSteps differ when the window is longer than the record. The width still stands
    // for the whole window, and the left part stays empty.
    int steps;                             // across its width
    int shownSteps;
    float scale = 1.0f;                    // the height at 46% of the area's, from its middle

    float x(int stepsBack) const { return area.getRight() - (float) stepsBack * area.getWidth() / (float) steps; }
    // A height equal to the scale stands at 46% of the area above the middle, which leaves 4% free
    // at the top and at the bottom. In an area 100 px high that is 46 px up.
    float y(float height) const { return area.getCentreY() - height * 0.46f * area.getHeight() / scale; }
    void drawUpright(Graphics& g, float atX) const { g.fillRect(area.withX(atX - 0.5f).withWidth(1.0f)); }
};

WaveScope::WaveScope()
{
    setName("Pickup displacement");
    setTitle(getName());
    setOpaque(true);
    setTooltip("Signed displacement at each pickup. Sweep the graph to inspect time and height. Time is measured in "
               "simulation seconds.");
    for (std::size_t pickup = 0; pickup < buttons.size(); ++pickup)
    {
        const String letter = pickupParameters[pickup][5];
        juce::TextButton& button = buttons[pickup];
        button.setButtonText(letter);
        button.setTitle("Pickup " + letter);
        button.setTooltip("Show the measured displacement at pickup " + letter + ".");
        // A click switches the trace on or off by itself, and onClick has nothing left to do but
        // repaint.
        button.setClickingTogglesState(true);
        button.setToggleState(true, juce::dontSendNotification);
        button.setColour(juce::TextButton::buttonOnColourId, pickupColours[pickup]);
        button.setColour(juce::TextButton::textColourOnId, pickupColours[pickup]);
        button.setEnabled(false);          // until the first record names the pickups that there are
        button.onClick = [this] { repaint(); };
        addAndMakeVisible(button);
    }
    // The id of each item is its length in seconds, so the 2 selected below means 2 s and not the
    // second entry.
    for (const int length : { 1, 2, 4, 8 })
        window.addItem(String(length) + " s", length);
    window.setSelectedId(2, juce::dontSendNotification);
    window.setName("Simulation time window");
    window.setTitle(window.getName());
    window.setTooltip("Set the time window in simulation seconds. It stays accurate when the global time scale "
                      "changes.");
    // The mouse position is forgotten, because under another window length the same place would
    // mean another time. hoverAt also repaints.
    window.onChange = [this] { hoverAt({}); };
    addAndMakeVisible(window);
}

// Runs with each refresh of the page while the scope is visible. When the processor has no new
// record to give, it ends at once and the picture stays. Otherwise it enables the buttons of the
// pickups that exist, and repaints only if something would look different.
void WaveScope::update(Processor& processor)
{
    std::uint32_t mask = 0;                // of the pickups that there are
    if (!processor.readWaveMonitor(monitor, mask, monitorVersion))
        return;
    for (std::size_t pickup = 0; pickup < buttons.size(); ++pickup)
        buttons[pickup].setEnabled((mask >> pickup & 1) != 0);
    const bool still = isStill();
    // changesTo has to stand first: behind !still it would be skipped as long as the water moves,
    // and would not learn of the change. So there is still a repaint when the mask changes or the
    // water has just come to rest.
    if (look.changesTo(mask, still) || !still)
        repaint(getLocalBounds().withTop(buttons[0].getBottom()));     // the buttons stay as they are
}

// Then the picture stays the same, however far the record moves on.
bool WaveScope::isStill() const
{
    // This is a fiftieth of the smallest scale, 0.01. In a plot 126 px high it comes to 0.02 *
    // 0.46 * 126, or little more than one pixel.
    constexpr float faintest = 0.0002f;
    for (int step = 0; step <= shownSteps(); ++step)
    {
        const WaveMonitor::Entry* const found = entry(step);
        // Event marks wander to the left with each step, and so does the beginning of a record
        // that does not yet fill the window. Either means that the picture still changes.
        if (found == nullptr || found->events != 0)
            return false;
        for (std::size_t pickup = 0; pickup < buttons.size(); ++pickup)
            if (isShown(pickup) && std::abs(heightOf(pickup, step).value_or(1.0f)) > faintest)
                return false;
    }
    return true;
}

void WaveScope::resized()
{
    auto row = getLocalBounds().reduced(13, 9).removeFromTop(26);
    window.setBounds(row.removeFromRight(65));
    row.removeFromRight(9);
    // Places the buttons from right to left, so that the first ends up leftmost; the heading in
    // paint ends 8 px before it. The index is unsigned, so it is compared before it is lowered and
    // the loop ends after 0.
    for (std::size_t pickup = buttons.size(); pickup-- > 0;)
    {
        buttons[pickup].setBounds(row.removeFromRight(32));
        row.removeFromRight(5);
    }
}

void WaveScope::hoverAt(std::optional<float> x)
{
    hover = x;
    repaint();
}

void WaveScope::mouseMove(const juce::MouseEvent& event)
{
    // Outside the plot there is no hover, and paint goes back to the legend.
    hoverAt(plotArea().contains(event.position) ? std::optional(event.position.x) : std::nullopt);
}

// ---- The record

int WaveScope::shownSteps() const { return std::min(WaveLab::stepsPerSecond * seconds(), longest); }

const WaveMonitor::Entry* WaveScope::entry(int stepsBack) const
{
    // monitor.steps counts all steps so far, also those already overwritten. The second test
    // covers an empty or short record, where the subtraction below would wrap round. A negative
    // stepsBack becomes a huge number in the cast and ends here too.
    if (stepsBack > longest || (std::uint64_t) stepsBack >= monitor.steps)
        return nullptr;
    // The entries form a ring. With 1000 of them and 1250 steps, the newest is at 1249 % 1000 =
    // 249, and 999 steps back lies 250, the next to be overwritten.
    return &monitor.entries[(monitor.steps - 1 - (std::uint64_t) stepsBack) % monitor.entries.size()];
}

std::optional<float> WaveScope::heightOf(std::size_t pickup, int stepsBack) const
{
    const WaveMonitor::Entry* const found = entry(stepsBack);
    // Heights from before the pickup was last moved belong to another place and are left out. If
    // it moved at step 1200 and 1250 have been made, 49 steps back is step 1200 and counts, while
    // 50 back does not.
    if (found == nullptr || monitor.steps - 1 - (std::uint64_t) stepsBack < monitor.pickupMovedAt[pickup])
        return {};
    return found->heights[pickup];
}

// ---- Painting

Rectangle<float> WaveScope::plotArea() const
{
    // The margins hold the height labels on the left, the buttons above, and the times and the
    // foot row below.
    return getLocalBounds().withTrimmedLeft(52).withTrimmedRight(30).withTrimmedTop(43).withTrimmedBottom(43).toFloat();
}

void WaveScope::paint(Graphics& g)
{
    Plot plot { plotArea(), WaveLab::stepsPerSecond * seconds(), shownSteps() };
    // What is drawn in here may depend only on the size and on the window length, the value handed
    // over with it. The scale is not known yet at this point, so the height labels are painted
    // later, outside of it.
    backdrop.draw(g, getLocalBounds(), { (float) seconds() }, [&](Graphics& still)
    {
        const auto panel = getLocalBounds().toFloat();
        still.setGradientFill(
            juce::ColourGradient::vertical(Colour(0xff162637), 0.0f, Colour(0xff101721), panel.getBottom()));
        still.fillRoundedRectangle(panel, 11.0f);
        still.setColour(palette::edge);
        still.drawRoundedRectangle(panel.reduced(0.5f), 11.0f, 1.0f);
        write(still, "PICKUP DISPLACEMENT", { 14, 9, buttons[0].getX() - 22, 26 }, tracked(10.5f), palette::cyan);
        still.setColour(Colour(0xff0a111d));
        still.fillRoundedRectangle(plot.area, 5.0f);
        paintTimes(still, plot);
    });

    float highest = 0.0f;
    // One scale serves all shown pickups, so that their traces can be compared. Hidden ones do not
    // count, and the scale may change when a button is pressed.
    for (std::size_t pickup = 0; pickup < buttons.size(); ++pickup)
        for (int step = 0; isShown(pickup) && step <= plot.shownSteps; ++step)
            highest = std::max(highest, std::abs(heightOf(pickup, step).value_or(0.0f)));
    plot.scale = roundScaleFor(highest);

    paintHeights(g, plot);
    paintEvents(g, plot);
    for (std::size_t pickup = 0; pickup < buttons.size(); ++pickup)
        if (isShown(pickup))
            paintTrace(g, plot, pickup);

    const auto foot = getLocalBounds().removeFromBottom(23).reduced(14, 0);
    // The reading takes the place of the legend, and the legend returns when there is nothing to
    // read.
    if (!paintReading(g, plot, foot))
        paintLegend(g, foot);
}

void WaveScope::paintTimes(Graphics& g, const Plot& plot) const
{
    for (int quarter = 0; quarter <= 4; ++quarter)
    {
        const float x = plot.area.getX() + plot.area.getWidth() * 0.25f * (float) quarter;
        g.setColour(palette::cyan.withAlpha(0.12f));
        plot.drawUpright(g, x);
        // All five lines are drawn, but only the first, the middle and the last get a label.
        if (quarter % 2 != 0)
            continue;
        const float back = (float) seconds() * (1.0f - 0.25f * (float) quarter);
        // Only the window of 1 s needs a decimal, for its middle at 0.5 s. With 2, 4 and 8 s the
        // halves are whole numbers, so nothing is lost in the cast.
        const String number = back < 1.0f ? String(back, 1) : String((int) back);
        const String text = quarter == 4 ? String("Now") : "-" + number + " s";
        write(g, text, { (int) x - 25, (int) plot.area.getBottom() + 1, 50, 17 }, textFont(10.5f), palette::soft,
              juce::Justification::centred);
    }
}

void WaveScope::paintHeights(Graphics& g, const Plot& plot) const
{
    const float middle = plot.y(0.0f);
    g.setColour(palette::cyan.withAlpha(0.24f));
    g.fillRect(plot.area.withY(middle - 0.5f).withHeight(1.0f));

    // Scales of 0.01, 0.02 and 0.05 need two decimals, as one would show the smallest as 0.0.
    const String top(plot.scale, plot.scale < 0.1f ? 2 : 1);
    const auto label = [&](const String& text, float height)
    {
        write(g, text, { 5, (int) plot.y(height) - 8, 41, 16 }, textFont(10.5f), palette::soft,
              juce::Justification::centredRight);
    };
    label("+" + top, plot.scale);
    label("0", 0.0f);
    label("-" + top, -plot.scale);
}

void WaveScope::paintEvents(Graphics& g, const Plot& plot) const
{
    for (int step = 0; step <= plot.shownSteps; ++step)
    {
        const WaveMonitor::Entry* const found = entry(step);
        if (found == nullptr || found->events == 0)
            continue;
        const float x = plot.x(step);
        g.setColour(palette::soft.withAlpha(0.075f));
        plot.drawUpright(g, x);
        for (int kind = 0; kind < 4; ++kind)
            if ((found->events >> kind & 1) != 0)
            {
                g.setColour(eventKinds[kind].colour);
                // The newest step lies on the right edge, where a mark 2 px wide would stick out,
                // so its place is limited. Each kind has a row of its own, 5 px apart, so several
                // events of one step stay visible.
                g.fillRect(juce::jlimit(plot.area.getX(), plot.area.getRight() - 2.0f, x - 1.0f),
                           plot.area.getY() + 3.0f + 5.0f * (float) kind, 2.0f, 4.0f);
            }
    }
}

void WaveScope::paintTrace(Graphics& g, const Plot& plot, std::size_t pickup) const
{
    int oldest = plot.shownSteps;
    // Heights are missing only at the old end, from a short record or a pickup that was moved.
    // From the first one found, each newer step therefore has a height, and the loop below can
    // read it without asking.
    while (oldest >= 0 && !heightOf(pickup, oldest))
        --oldest;
    if (oldest < 0)
        return;
    juce::Path trace;
    trace.startNewSubPath(plot.x(oldest), plot.y(*heightOf(pickup, oldest)));
    for (int step = oldest - 1; step >= 0; --step)
        trace.lineTo(plot.x(step), plot.y(*heightOf(pickup, step)));

    const Colour colour = pickupColours[pickup];
    strokeTrace(g, trace, colour, 1.4f, 3.8f);
    // The path ends at step 0, so the dot marks the newest height.
    drawDot(g, trace.getCurrentPosition(), 4.4f, colour);
}

bool WaveScope::paintReading(Graphics& g, const Plot& plot, Rectangle<int> row) const
{
    // The right edge itself lies outside a Rectangle, so the area is widened by a pixel. The
    // middle height is passed in because only x matters here. The test is needed again since the
    // plot may have been resized after the mouse last moved.
    if (!hover || !plot.area.expanded(1.0f).contains(*hover, plot.area.getCentreY()))
        return false;
    // Reverses Plot::x: with 200 steps across 400 px, 30 px from the right edge is step 15. A
    // place where no step is recorded gives way to the legend.
    const int step = juce::roundToInt((plot.area.getRight() - *hover) * (float) plot.steps / plot.area.getWidth());
    if (entry(step) == nullptr)
        return false;

    const float x = plot.x(step);
    g.setColour(palette::type.withAlpha(0.52f));
    plot.drawUpright(g, x);
    const String time = step == 0 ? String("Now") : "-" + String((float) step / WaveLab::stepsPerSecond, 2) + " s";
    write(g, time, row.removeFromLeft(62), textFont(11.5f), palette::soft);
    // Pickups that are hidden or have no height at this step take no room, and the next ones move
    // up to the left.
    for (std::size_t pickup = 0; pickup < buttons.size(); ++pickup)
        if (const auto height = heightOf(pickup, step); height && isShown(pickup))
        {
            const Colour colour = pickupColours[pickup];
            drawDot(g, { x, plot.y(*height) }, 5.0f, colour);
            const String text = pickupParameters[pickup][5] + (" " + String(*height, 3));
            write(g, text, row.removeFromLeft(78), textFont(11.5f), colour);
        }
    return true;
}

void WaveScope::paintLegend(Graphics& g, Rectangle<int> row) const
{
    for (const EventKind& kind : eventKinds)
    {
        auto place = row.removeFromLeft(kind.width);
        drawDot(g, place.removeFromLeft(12).toFloat().getCentre(), 5.0f, kind.colour);
        write(g, kind.name, place, textFont(11.5f), palette::soft);
    }
    write(g, "Simulation time", row, textFont(11.0f), palette::soft, juce::Justification::centredRight);
}
} // namespace kelmo
