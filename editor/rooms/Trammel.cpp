// How the trammel looks, and what the mouse does with its pen, its blocks and its detectors.
#include "editor/rooms/Mechanics.h"

#include "common/Turn.h"
#include "editor/Controls.h"

#include <cmath>

namespace kelmo::mechanics
{
using namespace hues;

namespace
{
constexpr const char* detectorIds[] = { "trammelSensorsA", "trammelSensorsB", "trammelSensorsC" };
String detectorNoteId(int track, int place) { return "trammelNote" + String(track) + "_" + String(place); }
} // namespace

// The two blocks. The rod is as long between them as the ellipse's half axes differ.
Point View::slider() const
{
    const Vec axes = settings().axes, place = trackPoint(settings(), picture.state.phase, 0);
    return toScreen({ place.x * (1.0f - axes.y / axes.x), 0.0f });
}
Point View::upright() const
{
    // On a wide ellipse the quotient exceeds 1, so this block runs opposite to the pen: half axes
    // 3 and 2 with the pen at y = 2 put it at -1.
    const Vec axes = settings().axes, place = trackPoint(settings(), picture.state.phase, 0);
    return toScreen({ 0.0f, place.y * (1.0f - axes.x / axes.y) });
}

void View::drawTrammel(Graphics& g) const
{
    const Vec axes = settings().axes;
    const RoomMap map(area);
    Path ellipse;
    ellipse.addEllipse(around(map.centre, 2.0f * map.scale * axes.x, 2.0f * map.scale * axes.y));
    luminousPath(g, ellipse, gold);
    // Track 0 is the ellipse just drawn, so the loop begins at 1. The others are drawn as circles,
    // with the point at phase 0 giving the radius.
    for (int track = 1; track < settings().tracks; ++track)
    {
        g.setColour(metals[track].withAlpha(0.45f));
        ring(g, map.centre, map.scale * trackPoint(settings(), 0.0, track).x, 1.2f);
        light(g, onTrack(picture.state.phase, track), metals[track], 4.0f);
    }
    drawSlots(g);
    light(g, pen(), gold, 6.8f);
    drawDetectors(g);
    if (settings().arm == Arm::off)
        return;
    const Point end = toScreen(armEnd(settings(), picture.state));
    line(g, pen(), end, teal.withAlpha(0.88f), 2.1f);
    light(g, end, teal, 5.6f);
}

// The rod, and the two blocks that lead it.
void View::drawSlots(Graphics& g) const
{
    for (const Vec end : { Vec { 4.4f, 0.0f }, Vec { 0.0f, 2.8f } })
    {
        line(g, toScreen(-end), toScreen(end), Colour(0xff18252c), 10.0f);
        line(g, toScreen(-end), toScreen(end), teal.withAlpha(0.56f), 1.15f);
    }
    line(g, upright(), slider(), gold.withAlpha(0.9f), 3.2f);
    line(g, slider(), pen(), gold.withAlpha(0.9f), 3.2f);
    for (const auto& block : { around(slider(), 26.0f, 14.0f), around(upright(), 14.0f, 26.0f) })
    {
        drawBox(g, block, 4.0f, Colour(0xff30494d), teal);
        g.setColour(teal);
        disc(g, block.getCentre(), 2.5f);
    }
}

void View::drawDetectors(Graphics& g) const
{
    const auto draw = [&g](Point place, float outer, float width, float inner)
    {
        g.setColour(lavender);
        ring(g, place, outer, width);
        disc(g, place, inner);
    };
    draw(onTrack(settings().detector, 0), 10.0f, 1.7f, 2.2f);
    for (int track = 0; track < settings().tracks; ++track)
        for (int place = 0; place < 16; ++place)
        {
            if (!settings().hasDetector(track, place))
                continue;
            const Point centre = onTrack(place / 16.0, track);
            draw(centre, 6.4f, 1.3f, 2.3f);
            if (const int note = settings().detectorNotes[(std::size_t) track][(std::size_t) place]; note >= 0)
                caption(g, noteName(note), around(centre.translated(0.0f, -13.0f), 32.0f, 15.0f), pale, 10.0f, true,
                        Justification::centred);
        }
}

std::optional<Grip> View::pressTrammel(const juce::MouseEvent& event) const
{
    const Point mouse = event.position;
    // Removal wins over a double click. Adding has to find free places too, which is why it is
    // handed to detectorAt as alsoFree.
    const bool removes = takesAway(event), adds = !removes && isDoubleClick(event);
    if (const Detector found = detectorAt(mouse, 24.0f, adds); found.track >= 0)
    {
        if (!removes && !adds)
            return moveDetector(found);
        const char* const id = detectorIds[found.track];
        // The mask holds one bit for each place. With places 0 and 2 set it is 5; adding place 3
        // makes 13, and then removing place 2 leaves 9. Sixteen bits fit exactly into a float.
        const int mask = (int) value(id), bit = 1 << found.place;
        set(id, (float) (adds ? mask | bit : mask & ~bit));
        // Clears the note as well, or a detector put here later would begin with the old one.
        if (removes)
            set(detectorNoteId(found.track, found.place).toRawUTF8(), -1.0f);
        return {};
    }
    // A removal that hits nothing ends here, so it cannot begin a drag.
    if (removes)
        return {};
    if (settings().arm == Arm::pendulum && mouse.getDistanceFrom(toScreen(armEnd(settings(), picture.state))) < 13.0f)
        return hold(dragArm);

    const auto turnDetector = [this](Point point) { return Vec { (float) turnsAt(point, 0), 0.0f }; };
    return nearestOf(mouse, 23.0f,
                     { { pen(), hold(dragPen) }, { slider(), hold(dragSlider) }, { upright(), hold(dragUpright) },
                       { onTrack(settings().detector, 0), { .x = "trammelSensor", .valueAt = turnDetector } } });
}

View::Detector View::detectorAt(Point point, float reach, bool alsoFree) const
{
    // Each hit shrinks reach, so the closest place remains at the end and the earlier one keeps a
    // tie. With nothing in reach the default stays, whose negative track tells the callers so.
    Detector nearest;
    for (int track = 0; track < settings().tracks; ++track)
        for (int place = 0; place < 16; ++place)
            if (alsoFree || settings().hasDetector(track, place))
                if (const float distance = point.getDistanceFrom(onTrack(place / 16.0, track)); distance < reach)
                {
                    reach = distance;
                    nearest = { track, place };
                }
    return nearest;
}

// Where on a track the mouse points to: turns, from 0 to below 1.
double View::turnsAt(Point point, int track) const
{
    const Vec place = toWorld(point);
    // Dividing by the half axes makes the ellipse a circle, so the result fits the phase that
    // trackPoint takes and not the plain angle. On half axes 3 and 2 the point (2.12, 1.41) gives
    // 0.125 turns, where the plain angle would be 0.094.
    const float width = trackPoint(settings(), 0.0, track).x, height = trackPoint(settings(), 0.25, track).y;
    const double turns = std::atan2(place.y / height, place.x / width) / fullTurn;
    return fraction(turns);
}

// From place to free place; its note goes with it.
Grip View::moveDetector(Detector held) const
{
    const char* const id = detectorIds[held.track];
    // The lambda is mutable because held follows the detector: each move starts from the place
    // that the last one reached.
    return { .x = id, .valueAt = [this, id, held](Point point) mutable -> std::optional<Vec>
    {
        // The modulo joins the end to the start: 0.98 turns are 15.68, rounded 16, and so place 0.
        const int place = juce::roundToInt(16.0 * turnsAt(point, held.track)) % 16, mask = (int) value(id);
        // The detector's own place counts as taken too, so small movements change nothing, and a
        // place held by another detector is passed over.
        if ((mask >> place & 1) != 0)
            return {};
        const String from = detectorNoteId(held.track, held.place), to = detectorNoteId(held.track, place);
        set(to.toRawUTF8(), value(from.toRawUTF8()));
        set(from.toRawUTF8(), -1.0f);
        // From place 2 to 5 a mask of 4 becomes (4 | 32) & ~4 = 32. The new mask goes back as the
        // grip's value, while the notes are written directly above.
        const int moved = (mask | 1 << place) & ~(1 << held.place);
        held.place = place;
        return Vec { (float) moved, 0.0f };
    } };
}

void View::wheel(const juce::MouseEvent& event, int steps)
{
    if (settings().mechanism != Mechanism::trammel)
        return;
    const Detector found = detectorAt(event.position, 15.0f, false);
    if (found.track < 0)
        return;
    // From the parameter: several steps can come before the next picture.
    const String id = detectorNoteId(found.track, found.place);
    const int own = (int) value(id.toRawUTF8());
    // Without a note of its own the detector starts from the one worked out with the root, so the
    // first step moves on from there and stores the result as its own.
    const int note = own >= 0 ? own : detectorNote(settings(), found.track, found.place, (int) value("root"));
    // Ctrl drops the detector's own note by storing -1; otherwise the result stays in MIDI's
    // range, so 126 plus 3 gives 127.
    const int next = event.mods.isCtrlDown() ? -1 : std::clamp(note + semitones(event, steps), 0, 127);
    set(id.toRawUTF8(), (float) next);
}
} // namespace kelmo::mechanics
