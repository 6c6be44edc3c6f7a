// The tracks with their beads; beside them who is how fast, and below when each came to the gate and arrived.
#include "rooms/CycloidRace.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>
#include <cstring>
#include <numbers>

namespace kelmo::cycloid
{
namespace
{
using namespace hues;

// ---- Controls

constexpr RoomTab tabs[] = {
    { "Track", "Show the geometry, body, gravity and timing controls." },
    { "Cues", "Turn the launch, gate and arrival sounds on or off independently." },
};

constexpr const char* startHelp =
    "Position this bead along either side of the cycloidal trough. Its resting marker can also be dragged.";

// The ids are the keys for everything else here: the rows below, the stored values that are read
// back and the grips in press() name them again as plain strings. Renaming one means renaming it
// in each of those places.
constexpr ControlRow controls[] = {
    choice("cycloidMode", "Descent experiment")
        .help("Race different paths with shared endpoints, or release three beads at different heights on one cycloid."),
    choice("cycloidBody", "Moving body")
        .help("Choose a sliding point or a rolling body. Rolling without slipping diverts some energy into rotation."),
    fader("cycloidGravity", "Gravity (m/s2)")
        .help("Set the downward gravitational acceleration independently of the other labs."),
    selector("cycloidPreset", "Gravity preset")
        .help("Choose a celestial surface gravity for the track. Edit the gravity value for a custom setting."),
    fader("cycloidSpan", "Width (m)").help("Set the horizontal distance from the shared start to the shared finish."),
    fader("cycloidHeight", "Drop (m)")
        .help("Set the vertical drop to the finish or the maximum height above the trough bottom."),
    fader("cycloidInitialSpeed", "Launch speed")
        .help("Give all three racers this initial speed in metres per second. The classical fastest descent starts at "
              "rest."),
    fader("cycloidCurveX", "Curve handle x")
        .help("Move the custom curve's control handle horizontally. You can also drag the handle in the track view."),
    fader("cycloidCurveY", "Curve handle y")
        .help("Move the custom curve's control handle vertically in multiples of the vertical drop."),
    fader("cycloidGate", "Gate position")
        .help("Set the vertical gate position as a fraction of the track. The trough uses a symmetric pair of gates."),
    fader("cycloidClock", "Local speed")
        .help("Speed up or slow down playback without changing the measured descent times."),
    fader("cycloidStartA", "Start A").help(startHelp),
    fader("cycloidStartB", "Start B").help(startHelp),
    fader("cycloidStartC", "Start C").help(startHelp),
    button("cycloidRelease", "Release beads").gesture(releaseBeads)
        .help("Release all three beads together. A MIDI note also releases them and transposes the cues."),
};

// The mode is stored as a float, so 0.5 is the border between race (0) and trough (1). Outside tab
// 0 the answer is no, whatever the mode.
bool showsTrough(const Editor& editor)
{
    return editor.roomTab == 0 && editor.processor.storedValue("cycloidMode") >= 0.5f;
}
// On tab 0 exactly one of the two conditions holds, and on the Cues tab neither, so the rows that
// use them replace each other.
bool showsRace(const Editor& editor) { return editor.roomTab == 0 && !showsTrough(editor); }

// A row without ids is a gap, and it carries the condition of the row before it so that both
// vanish together. The height fader is listed twice, but under conditions that exclude each other,
// so it gets one place at a time.
constexpr LayoutRow rows[] = {
    { 45, { "cycloidMode" } },                                    { 7 },
    { 45, { "cycloidBody" }, onTab<0> },                          { 7, {}, onTab<0> },
    { 45, { "cycloidPreset" }, onTab<0> },                        { 7, {}, onTab<0> },
    { 36, { "cycloidHeight", "cycloidGravity" }, showsTrough },
    { 36, { "cycloidStartA", "cycloidStartB" }, showsTrough },
    { 36, { "cycloidStartC" }, showsTrough },
    { 36, { "cycloidSpan", "cycloidHeight" }, showsRace },
    { 36, { "cycloidGravity", "cycloidInitialSpeed" }, showsRace },
    { 36, { "cycloidCurveX", "cycloidCurveY" }, showsRace },
    { 36, { "cycloidGate", "cycloidClock" }, onTab<0> },          { 5, {}, onTab<0> },
    { 27, { "cycloidRelease" }, onTab<0> },
    eventSwitches(Room::card.events, onTab<1>),
};

// Item 0 is "Custom"; the others are the rows of the same number. Two planets have the same gravity: the one that was
// chosen stays, and so does "Custom", until the gravity changes.
void showGravity(Editor& editor)
{
    Choice& preset = editor.choice("cycloidPreset");
    const float gravity = editor.processor.storedValue("cycloidGravity");
    // The tolerance absorbs rounding of the stored value: a row holding 9.807 would match a stored
    // 9.81, as they differ by 0.003.
    const auto fits = [gravity](int row) { return std::abs(gravities[row].acceleration - gravity) < 0.006f; };
    // The box keeps the last gravity it was refreshed with as a property, and set() tells whether
    // this one differs. The first refresh finds no property and so counts as new. Without this
    // memory each refresh would overrule a "Custom" that was picked by hand.
    const bool isNew = preset.box.getProperties().set("gravity", gravity);
    // Testing for a row above 0 first keeps "Custom" out of the comparison. A chosen planet that
    // still fits is left alone, as the search below would otherwise jump to an earlier planet with
    // equal gravity.
    if (!isNew || (preset.chosen() > 0 && fits(preset.chosen())))
        return;
    // The search starts past "Custom" and ends one beyond the last row if nothing fits. The
    // remainder then turns that end into 0: with 10 rows, 10 % 10 selects "Custom", while a hit on
    // row 3 stays 3.
    int row = 1;
    while (row < (int) std::size(gravities) && !fits(row))
        ++row;
    preset.show(row % (int) std::size(gravities));
}

// Fills the box once when the page is bound. Item ids are the row plus one because a combo box
// reserves id 0 for "nothing selected".
void listGravities(Editor& editor)
{
    Choice& preset = editor.choice("cycloidPreset");
    preset.box.addItem("Custom", 1);
    for (int row = 1; row < (int) std::size(gravities); ++row)
        preset.box.addItem(gravities[row].name, row + 1);
    // Both references are kept beyond this call. The preset owns the callback, so that one holds
    // by itself, but the editor has to outlive the control.
    preset.onChange = [&editor, &preset]
    {
        // "Custom" sends nothing and leaves the gravity as it is. A planet sends its acceleration,
        // and the refresh that follows finds the chosen row fitting and keeps it.
        if (const int row = preset.chosen(); row > 0)
            editor.processor.resendParameter("cycloidGravity", gravities[row].acceleration);
    };
}

// ---- The picture

const Colour lanes[] = { Colour(0xff84eed5), Colour(0xff9eb9ff), Colour(0xffffb980) };
const Colour face { 0xff101826 };
constexpr const char* letters[] = { "A", "B", "C" };

// Drawn in two layers: paintStill() for the headline and empty boxes, paint() for what changes. No
// geometry is stored; field(), timeline() and projection() work it out anew from the area and the
// picture, and the mouse code uses the same functions, so what can be grabbed lies where it is
// drawn.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    // The texts of the still layer differ between race and trough, hence the mode. If paintStill()
    // came to read another setting, this value would have to change with that one too.
    float stillDependsOn() const override { return (float) settings().mode; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag the gate, the custom curve handle or finish. In the trough, drag bead start markers to change the "
               "launch height.";
    }

private:
    const Settings& settings() const { return picture.settings; }
    const State& state() const { return picture.state; }

    Rectangle<float> field() const
    {
        // The cards' column takes 24.5 % of the width, held between 136 and 188 px, plus the 14 px
        // gap that drawCards() leaves. A content width of 500 gives 122.5 and so 150 px in all,
        // 700 gives 185.5, and 1000 gives 202.
        const float share = 0.245f * content(area).getWidth();
        return fieldBeside(area, 63.0f, 141.0f, share < 136.0f ? 150.0f : std::min(share, 188.0f) + 14.0f);
    }
    Rectangle<float> timeline() const
    {
        // Of the 28 px below the field the title takes the lower 17, which leaves 11 px of air
        // above it.
        return content(area).withY(field().getBottom() + 28.0f).withHeight(81.0f);
    }
    Rectangle<float> timelineTitle() const { return timeline().translated(0.0f, -17.0f).withHeight(17.0f); }
    Projection projection() const;
    // The trough is pi times its height wide and its x starts at the low point, so a gate at 1
    // stands on the rim, half that width away: 3.14 m for a height of 2 m. In the race it stands
    // at the finish.
    float gateReach() const                    // metres between a gate at 0 and one at 1
    {
        return settings().inTrough() ? settings().height * std::numbers::pi_v<float> / 2.0f : settings().span;
    }
    Vec finish() const { return { settings().span, settings().height }; }
    // The handle is stored in fractions of width and drop, so it moves along when the finish is
    // dragged. With a finish at (4, 2), a handle of (0.5, 1.2) lies at (2, 2.4), below the finish
    // because y runs downwards.
    Vec curveHandle() const { return { settings().span * settings().curve.x, settings().height * settings().curve.y }; }

    void drawTracks(Graphics&) const;
    void drawGate(Graphics&, float x) const;
    void drawMarker(Graphics&, Point, const char* name, Colour, bool nameAbove) const;
    void drawMarkers(Graphics&) const;
    void drawBeads(Graphics&) const;
    void drawCrossings(Graphics&) const;
    void drawCards(Graphics&) const;
    void drawTimeline(Graphics&) const;
    std::optional<Grip> pressTrough(Point) const;
    std::optional<Grip> pressRace(Point) const;
};

// All of the tracks, also where a curve dips below the finish.
Projection View::projection() const
{
    const Settings& s = settings();
    const Rectangle<float> inner = inset(field(), 25.0f, 25.0f);
    // A cycloid is deepest at an angle of pi, two radii below its start. An arc that ends beyond
    // pi has passed that point and climbs again to the finish, so the finish is no longer the
    // lowest place.
    const float lowest = picture.arc.theta > std::numbers::pi ? 2.0f * (float) picture.arc.radius : s.height;
    // One full arch of a cycloid is 2 pi radii wide and two radii deep, which makes the trough pi
    // times as wide as it is high.
    const float width = s.inTrough() ? std::numbers::pi_v<float> * s.height : s.span;
    // The custom handle can hang below the finish and has to stay within reach of the mouse. A
    // drop of 2 m with a handle at 1.4 therefore asks for at least 2.8 m.
    const float height = s.inTrough() ? s.height : std::max(lowest, std::max(s.curve.y, 1.0f) * s.height);
    // The smaller of the two scales lets both directions fit. Its lower bound keeps it positive
    // when the field is narrower or lower than its insets.
    const float scale = std::max(std::min(inner.getWidth() / width, inner.getHeight() / height), 0.01f);
    // The origin is at the top in both modes, but in the trough x is 0 at the middle, so it is not
    // shifted sideways. A race of 4 by 2 m at 100 px per metre starts 200 px left of the centre
    // and 100 px above it.
    return { inner.getCentre() - Point(s.inTrough() ? 0.0f : width, height) * (scale / 2.0f), scale };
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    const bool inTrough = settings().inTrough();
    drawHeadline(g, area, field().getCentre(),
                 { .title = "CYCLOID RACE", .accent = gold,
                   .subject = inTrough ? "Huygens' equal-time descent  /  Three launch heights on one curve"
                                       : "Bernoulli's fastest descent  /  Three paths between the same endpoints",
                   .inner = 0xff282d36, .outer = 0xff121019, .edge = gold.withAlpha(0.23f) });
    drawLowHint(g, area, inTrough ? "Drag the bead markers or gates  /  Release all three together"
                                  : "Drag the custom curve, finish or gate  /  Click the start to release");
    drawBox(g, field(), 10.0f, face, lanes[1].withAlpha(0.22f));
    caption(g, "CROSSING TIMES", timelineTitle(), gold, 9.0f, true);
    drawBox(g, timeline(), 8.0f, face);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    // The time tells the two resting states apart: it is 0 before a release and stays above 0 once
    // a trial has ended.
    drawBadge(g, area, state().running ? "DESCENT IN PROGRESS" : state().time > 0.0 ? "TRIAL COMPLETE" : "READY", lanes[0]);
    drawLowNote(g, area, String(state().time, 3) + " s elapsed", gold);
    {
        // The clip lasts to the end of this block, since cards and timeline lie outside the field.
        // It is 1 px smaller than the field so that the border of the still layer is not painted
        // over. Within it, later calls cover earlier ones, which puts the beads above tracks and
        // markers.
        const Graphics::ScopedSaveState clip(g);
        g.reduceClipRegion(inset(field(), 1.0f, 1.0f).toNearestInt());
        drawTracks(g);
        drawMarkers(g);
        drawBeads(g);
        drawCrossings(g);
    }
    drawCards(g);
    drawTimeline(g);
}

void View::drawTracks(Graphics& g) const
{
    constexpr int pieces = 128;
    const Projection map = projection();
    g.setColour(lanes[1].withAlpha(0.11f));
    // Grid lines are half a metre apart as long as that is at least 21 px. At 30 px per metre it
    // would be 15, so they stay 21 px apart and no longer mark half metres.
    drawGrid(g, inset(field(), 10.0f, 10.0f), map.origin, std::max(0.5f * map.scale, 21.0f));

    // Takes any curve as a function of a share from 0 to 1. The loop includes both ends, so 128
    // pieces need 129 points and the track reaches its finish.
    const auto draw = [&](Colour colour, auto pointAt)
    {
        Trace track;
        for (int i = 0; i <= pieces; ++i)
            track.add(map.at(pointAt(i / (double) pieces)));
        luminousPath(g, track, colour);
    };
    const float gate = settings().gate * gateReach() * map.scale;
    if (settings().inTrough())
    {
        // The trough's parameter runs from -1 at the left rim through 0 at the low point to 1 at
        // the right rim, so the share is stretched to fit.
        draw(gold, [&](double share) { return troughPoint(settings(), 2.0 * share - 1.0); });
        // This is the mirrored left gate. The right one is drawn after the branch, at the place
        // where the race has its single gate.
        drawGate(g, map.origin.x - gate);
    }
    else
        for (std::size_t lane = 0; lane < std::size(lanes); ++lane)
            draw(lanes[lane], [&](double share) { return racePoint(settings(), picture.arc, lane, share); });
    drawGate(g, map.origin.x + gate);
}

void View::drawGate(Graphics& g, float x) const
{
    const Rectangle<float> inner = inset(field(), 10.0f, 10.0f);
    g.setColour(gold.withAlpha(0.07f));
    g.fillRect(Rectangle<float>(x - 5.0f, inner.getY() + 6.0f, 10.0f, std::max(inner.getHeight() - 8.0f, 0.0f)));
    g.setColour(gold.withAlpha(0.78f));
    verticalLine(g, x, inner.getY() + 4.0f, inner.getBottom());
    // The tag is what the mouse grabs. Its centre lies 17 px below the top of the field, 10 from
    // the inset and 7 from half its height, and press() expects it there, so the two have to move
    // together.
    const Rectangle<float> tag(x - 15.5f, inner.getY(), 31.0f, 14.0f);
    drawBox(g, tag, 3.0f, Colour(0xff454044));
    caption(g, "GATE", tag, gold, 8.0f, true, Justification::centred);
}

void View::drawMarker(Graphics& g, Point place, const char* name, Colour colour, bool nameAbove) const
{
    g.setColour(Colour(0xff151823));
    disc(g, place, 7.5f);
    g.setColour(colour.withAlpha(0.82f));
    ring(g, place, 7.5f, 1.25f);
    const float width = 8.0f * (float) std::strlen(name);      // px, and no letter is wider
    const Point centre = place.translated(0.0f, nameAbove ? -16.0f : 17.0f);
    // A tag that would stick out near an edge is pushed back inside, where the clip cannot cut its
    // name. "FINISH" gets 48 px for its six letters.
    const Rectangle<float> tag = Rectangle<float>(width, 14.0f).withCentre(centre);
    caption(g, name, tag.constrainedWithin(field()), colour, 8.5f, true, Justification::centred);
}

void View::drawMarkers(Graphics& g) const
{
    const Projection map = projection();
    if (settings().inTrough())
    {
        for (std::size_t bead = 0; bead < std::size(lanes); ++bead)
            drawMarker(g, map.at(troughPoint(settings(), settings().starts[bead])), letters[bead], lanes[bead], true);
        // Points of the trough are measured down from the rim, so the low point is at the full
        // height and at x 0.
        drawMarker(g, map.at(0.0f, settings().height), "LOW POINT", ivory, false);
        return;
    }
    const Point handle = map.at(curveHandle()), end = map.at(finish());
    g.setColour(lanes[2].withAlpha(0.23f));
    // The dashes come before the markers, whose dark discs then cover the line ends.
    drawDashes(g, map.origin, handle);
    drawDashes(g, handle, end);
    drawMarker(g, handle, "CUSTOM CURVE", lanes[2], false);
    drawMarker(g, map.origin, "START", ivory, true);
    drawMarker(g, end, "FINISH", ivory, false);
}

void View::drawBeads(Graphics& g) const
{
    // Counts 2, 1, 0, so that the first lane ends up on top. The index is unsigned, which is why
    // it is tested before being lowered: a test for "at least 0" would hold forever.
    for (std::size_t lane = std::size(lanes); lane-- > 0;)
    {
        const Picture::Runner& runner = picture.runners[lane];
        // A trough bead without a duration rests at the low point and is shown by its marker
        // alone. Before a race starts, the three beads share the start, so one light stands for
        // them.
        const bool isShown = settings().inTrough() ? runner.duration > 0.0 : state().time > 0.0 || lane == 0;
        if (isShown)
            light(g, projection().at(runner.bead.position), lanes[lane], 4.8f + 0.3f * std::min(runner.bead.speed, 5.0f));
    }
}

void View::drawCrossings(Graphics& g) const
{
    eachFlash({ Contact::cycloidGateA, Contact::cycloidFinishC }, 420.0, [&](const Flash& flash, float age)
    {
        // Turns map coordinates back into shares of the track. Down the map, -0.5 to 0.5 becomes 0
        // to 1. Across it, the trough keeps its centred value, so 0.25 at a height of 2 m is 1.57
        // m right of the low point, while the race moves it to start at 0.
        const Vec share { flash.position.x / mapSize.x, flash.position.y / mapSize.y + 0.5f };
        const float x = settings().inTrough() ? share.x * std::numbers::pi_v<float> * settings().height
                                              : (share.x + 0.5f) * settings().span;
        // Relies on six contacts in a row, three gates and then three finishes, each in lane
        // order. The fifth has offset 4, and 4 % 3 gives lane 1, bead B.
        const int lane = ((int) flash.contact - (int) Contact::cycloidGateA) % 3;
        g.setColour(lanes[lane].withAlpha(0.72f * (1.0f - age)));
        ring(g, projection().at(x, share.y * settings().height), 10.0f + 13.4f * age, 1.25f);
    });
}

void View::drawCards(Graphics& g) const
{
    // Lanes without a duration do not compete for the best time. If none has one, this start value
    // remains but is not shown, since such cards end before their note.
    double best = 1.0e9;
    for (const Picture::Runner& runner : picture.runners)
        if (runner.duration > 0.0)
            best = std::min(best, runner.duration);

    Rectangle<float> column = columnBeside(area, field(), 14.0f);
    // Three cards share the height left after the two 10 px gaps between them. In a very low
    // window they shrink to nothing instead of turning negative.
    const float height = std::max((column.getHeight() - 20.0f) / 3.0f, 0.0f);
    for (std::size_t lane = 0; lane < std::size(lanes); ++lane)
    {
        // Bound by position, so the order of the members in Runner matters here.
        const auto& [bead, duration, gateTime] = picture.runners[lane];
        const Rectangle<float> card = column.removeFromTop(height);
        column.removeFromTop(10.0f);
        drawBox(g, card, 9.0f, Colour(0xeb121927), lanes[lane].withAlpha(state().finished[lane] ? 0.64f : 0.23f));

        Rectangle<float> lines = inset(card, 10.0f, 6.0f);
        const String title = settings().inTrough() ? String("BEAD ") + letters[lane]
                                                   : String(laneNames[lane]).toUpperCase();
        caption(g, title, lines.removeFromTop(15.0f), lanes[lane], 9.0f, true);
        caption(g, duration > 0.0 ? String(duration, 3) + " s" : "At low point", lines.removeFromTop(23.0f), ivory, 16.0f,
                true);
        caption(g, String(bead.speed, 2) + " m/s", lines.removeFromTop(13.0f), pale, 10.0f, false);
        if (duration <= 0.0)
            continue;
        // Half a unit of the last digit shown. A lane 0.0004 s behind counts as best too, rather
        // than reading "+0.000 s", while 0.0006 s reads "+0.001 s". Several lanes can be best at
        // once.
        const bool isBest = duration - best < 0.0005;
        const float start = settings().starts[lane];
        // Height above the low point grows with the square of the start value, so the side does
        // not matter: -0.5 and 0.5 both give 0.50 m in a trough 2 m high.
        const String note = settings().inTrough() ? "Release height " + String(settings().height * start * start, 2) + " m"
                            : isBest              ? "Fastest of these tracks"
                                                  : "+" + String(duration - best, 3) + " s";
        caption(g, note, lines.removeFromTop(13.0f), isBest ? lanes[lane] : pale, 9.0f, false);
    }
}

void View::drawTimeline(Graphics& g) const
{
    caption(g, "Ring  Gate     Dot  Arrival   /   Effective g " + String(picture.acceleration, 2), timelineTitle(), pale,
            9.0f, false, Justification::centredRight);
    const Rectangle<float> axis = inset(timeline(), 17.0f, 7.0f);
    // The slowest lane sets the scale and ends at the right edge. The small start value keeps
    // xOf() from dividing by zero when no lane has a duration.
    double longest = 0.001;
    for (const Picture::Runner& runner : picture.runners)
        longest = std::max(longest, runner.duration);
    const auto xOf = [&](double time) { return axis.getX() + (float) (time / longest) * axis.getWidth(); };
    for (std::size_t lane = 0; lane < std::size(lanes); ++lane)
    {
        const Picture::Runner& runner = picture.runners[lane];
        // Each lane runs through the middle of its third. The axis is 67 px high, so they lie
        // about 11, 34 and 56 px down.
        const float y = axis.getY() + ((float) lane + 0.5f) * axis.getHeight() / 3.0f;
        g.setColour(lanes[lane].withAlpha(0.18f));
        g.drawLine(axis.getX(), y, axis.getRight(), y, 1.0f);
        // Ring and dot show the computed times from the start, but dimmed. Each lights up once the
        // running trial reports that event for its lane.
        g.setColour(lanes[lane].withAlpha(state().gated[lane] ? 1.0f : 0.46f));
        if (runner.gateTime > 0.0)
            ring(g, { xOf(runner.gateTime), y }, 4.3f, 1.4f);
        g.setColour(lanes[lane].withAlpha(state().finished[lane] ? 1.0f : 0.46f));
        if (runner.duration > 0.0)
            disc(g, { xOf(runner.duration), y }, 4.3f);
    }
    g.setColour(ivory.withAlpha(0.64f));
    // The cursor stops at the right end even if the clock goes further than the longest descent.
    if (state().time > 0.0)
        verticalLine(g, xOf(std::min(state().time, longest)), axis.getY(), axis.getBottom());
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    // An empty result means that no drag begins. The gate is tried before anything else, so its
    // tag wins where a marker lies beneath it.
    if (!event.mods.isLeftButtonDown() || field().isEmpty())
        return {};
    const Projection map = projection();
    const float gate = settings().gate * gateReach() * map.scale, x = event.position.x - map.origin.x;
    const bool onRail = std::abs(event.position.y - (field().getY() + 17.0f)) < 13.0f;
    // Folding x to its absolute value lets either gate of the trough be grabbed. The reach of 18
    // px is a little more than half the tag's width.
    if (onRail && std::abs((settings().inTrough() ? std::abs(x) : x) - gate) <= 18.0f)
        return Grip { .x = "cycloidGate",
                      .valueAt = [map, reach = gateReach(), inTrough = settings().inTrough()](Point mouse)
                      {
                          const float metres = map.toWorld(mouse).x;
                          return Vec { (inTrough ? std::abs(metres) : metres) / reach, 0.0f };
                      } };
    return settings().inTrough() ? pressTrough(event.position) : pressRace(event.position);
}

std::optional<Grip> View::pressTrough(Point mouse) const
{
    constexpr const char* starts[] = { "cycloidStartA", "cycloidStartB", "cycloidStartC" };
    const Projection map = projection();
    const char* nearest = nullptr;
    // The reach shrinks to each closer marker, so the nearest one is left at the end. At equal
    // distance the later bead wins, which is also the one that drawMarkers() paints on top.
    float reach = 16.0f;
    for (std::size_t bead = 0; bead < std::size(starts); ++bead)
    {
        const float distance = mouse.getDistanceFrom(map.at(troughPoint(settings(), settings().starts[bead])));
        if (distance <= reach)
        {
            reach = distance;
            nearest = starts[bead];
        }
    }
    if (nearest == nullptr)
        return {};
    // The map and the settings are copied, as the function is called during the drag, long after
    // this call has returned.
    return Grip { .x = nearest, .valueAt = [map, track = settings()](Point place)
    {
        const float x = map.toWorld(place).x;
        // Finds by halving which start value puts the bead under the mouse. This works because x
        // grows with the value on the right half; the left half is handled by its mirror image. A
        // mouse beyond the rim ends close to 0.98, the highest start a drag can give.
        double low = 0.0, high = 0.98;
        // The middle replaces the lower bound if it lies left of the mouse, otherwise the upper
        // one. After 20 halvings the interval is below a millionth.
        for (int i = 0; i < 20; ++i)
            (troughPoint(track, (low + high) / 2.0).x < std::abs(x) ? low : high) = (low + high) / 2.0;
        return Vec { std::copysign((float) ((low + high) / 2.0), x), 0.0f };
    } };
}

std::optional<Grip> View::pressRace(Point mouse) const
{
    const Projection map = projection();
    // The start is a button rather than a handle: it posts the release and gives no grip.
    if (mouse.getDistanceFrom(map.origin) <= 17.0f)
    {
        post(releaseBeads);
        return {};
    }
    // The map stays the one of the moment of the press. Width and drop change the scale while they
    // are dragged, so a fresh projection would shift the finish away from under the mouse with
    // each step.
    if (mouse.getDistanceFrom(map.at(finish())) <= 15.0f)
        return Grip { .x = "cycloidSpan", .y = "cycloidHeight",
                      .valueAt = [map](Point place) { return map.toWorld(place); } };
    // The inverse of curveHandle(): with the finish at (4, 2), a mouse at (2, 2.4) gives (0.5,
    // 1.2). As the finish is tested first, it wins where the two overlap.
    if (mouse.getDistanceFrom(map.at(curveHandle())) <= 15.0f)
        return Grip { .x = "cycloidCurveX", .y = "cycloidCurveY", .valueAt = [map, end = finish()](Point place)
        {
            const Vec handle = map.toWorld(place);
            return Vec { handle.x / end.x, handle.y / end.y };
        } };
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    // The static page outlives the call, so the reference stays valid. Binding has to fill the
    // preset list before a refresh can select a row in it.
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>, .tabs = tabs,
                                     .bind = listGravities, .refresh = showGravity };
    return page;
}
} // namespace kelmo::cycloid
