// Spheres follow the pointer and fly on with its speed. Suns, winds and portals are parameters: a host records them.
#include "editor/Stage.h"

#include "editor/Mouse.h"
#include "world/ParticleParameters.h"

#include <algorithm>
#include <span>
#include <utility>

namespace kelmo
{
using Cursor = juce::MouseCursor;

// Turns pointer gestures into actions posted to the processor, and keeps what painting needs from
// each published snapshot. update() copies a snapshot and derives trails and flashes from it;
// refresh() then hands on whether the picture has changed. mouseDown() chooses a gesture, which
// lives in handle, stroke or heldBody until mouseUp() or letGo() ends it. Hit tests compare places
// in pixels for spheres and in metres for handles. A dragged sphere is not moved here: its new
// place shows once a later snapshot holds it.
Stage::Stage(Processor& owner) : processor(owner)
{
    setName("Interactive simulation");
    setTitle(getName());
    setDescription("Drag a sphere. Double-click inside to add one.");
    setMouseCursor(Cursor::CrosshairCursor);
    // JUCE then leaves out what lies behind this component, so paint() has to cover the whole
    // area.
    setOpaque(true);
}

// ---- Between pixels and metres

juce::Rectangle<float> Stage::drawingArea() const
{
    // The margins are 24 px at either side and 43 px above and below. Cutting at zero keeps a tiny
    // view from a negative size; its scale is then 0 and isPlayable() refuses the mouse.
    return { 24.0f, 43.0f, (float) std::max(getWidth() - 48, 0), (float) std::max(getHeight() - 86, 0) };
}

// The tighter direction decides. A view of 1048 by 706 px leaves 1000 by 620 px, which gives 100
// px for a metre both ways.
float Stage::scale() const
{
    const auto area = drawingArea();
    return std::min(area.getWidth() / 10.0f, area.getHeight() / 6.2f);
}

// The origin of the world lies in the middle of the drawing area, and y grows downwards in both
// systems, so no sign changes.
juce::Point<float> Stage::toScreen(Vec point) const
{
    return drawingArea().getCentre() + juce::Point<float>(point.x, point.y) * scale();
}

// The inverse of toScreen(). It divides by scale(), so callers must have checked isPlayable()
// first.
Vec Stage::toWorld(juce::Point<float> pixel) const
{
    const auto fromCentre = (pixel - drawingArea().getCentre()) / scale();
    return { fromCentre.x, fromCentre.y };
}

Boundary Stage::boundary() const
{
    Boundary container = makeBoundary(snapshot.containerShape);
    // A radius of 0 in the snapshot leaves the one that makeBoundary() gave the shape.
    if (snapshot.containerRadius > 0.0f)
        container.radius = snapshot.containerRadius;
    return container;
}

// Takes the nearest centre among the spheres under the pointer, with 7 px of slack so that small
// ones can be caught. The pointer returned leads into snapshot, whose contents the next update()
// replaces: use it at once and do not keep it.
const Body* Stage::findBody(juce::Point<float> pixel) const
{
    const Body* nearest = nullptr;
    float least = 0.0f;
    for (const Body& body : std::span(snapshot.bodies).first((std::size_t) snapshot.bodyCount))
    {
        const float distance = pixel.getDistanceFrom(toScreen(body.position));
        if (distance <= scale() * body.radius + 7.0f && (nearest == nullptr || distance < least))
        {
            nearest = &body;
            least = distance;
        }
    }
    return nearest;
}

// ---- What the audio thread published

void Stage::update(const Snapshot& next)
{
    // Both comparisons need the old snapshot and so come before it is overwritten.
    const bool restarted = next.resetCount != snapshot.resetCount;
    if (restarted)
    {
        eventMarks = {};
        // Serials up to the old count would otherwise be skipped by collectEvents() after the
        // restart.
        seenEventCount = 0;
        heldBody = 0;
    }
    if (restarted || next.containerShape != snapshot.containerShape)
        trails = {};
    snapshot = next;

    const double now = juce::Time::getMillisecondCounterHiRes();
    extendTrails(now);
    collectEvents(now);
}

void Stage::refresh()
{
    const bool fading = isFading();
    // changesTo() stands before the ||, so it is called while something fades too.
    pace.refresh(look.changesTo(snapshot, drawing, showVectors, showLog, showWindZones, heldBody, fading) || fading);
}

bool Stage::isFading() const
{
    const double now = juce::Time::getMillisecondCounterHiRes();
    // A trail of one point draws no line and so cannot fade.
    return std::any_of(trails.begin(), trails.end(), [&](const Trail& trail)
                       { return trail.count > 1 && now - trail.newest().time < trailLifetime(); })
           || std::any_of(eventMarks.begin(), eventMarks.end(), [now](const EventMark& mark)
                          { return mark.serial != 0 && now - mark.time < flashLifetime; });
}

void Stage::extendTrails(double now)
{
    const auto bodies = std::span(snapshot.bodies).first((std::size_t) snapshot.bodyCount);
    // Frees the trails of bodies that are gone before the loop below looks for free places for new
    // ones.
    for (Trail& trail : trails)
        if (std::none_of(bodies.begin(), bodies.end(), [&](const Body& body) { return body.id == trail.body; }))
            trail.body = trail.portalCooldown = trail.count = trail.head = 0;

    for (const Body& body : bodies)
    {
        const auto trailOf = [this](std::int32_t id)
        {
            return std::find_if(trails.begin(), trails.end(), [id](const Trail& trail) { return trail.body == id; });
        };
        auto trail = trailOf(body.id);
        if (trail == trails.end())
            trail = trailOf(0);
        // With neither a trail of its own nor a free one, the body goes without.
        if (trail == trails.end())
            continue;

        const int places = (int) trail->points.size();
        const Vec way = body.position - trail->newest().position;
        // Through a wall it comes in again at the opposite one: far off, and against its flight before or after.
        const float along = std::min(dot(way, std::exchange(trail->flight, body.velocity)), dot(way, body.velocity));
        // For example, a body flying at (4, 0) goes from x = 4.9 to x = -4.9: its way is (-9.8, 0)
        // and the product -39.2, so it tunnelled. A fast body that covers 1.2 m along its flight
        // has positive products and keeps its line.
        const bool tunnelled = dot(way, way) > 1.0f && along < 0.0f;
        // This counts down, and starts anew when a portal or a rebirth puts the body somewhere else.
        const bool leapt = body.portalCooldown > std::exchange(trail->portalCooldown, body.portalCooldown) || tunnelled;
        trail->body = body.id;
        // The count comes first because an empty trail has no newest point to measure from. Flight
        // and cooldown are stored above, even when no point is written.
        if (trail->count > 0 && dot(way, way) < 0.0004f)     // 2 cm: a body at rest writes nothing
            continue;
        trail->points[(std::size_t) trail->head] = { body.position, now, leapt };
        // Once all 180 places are full, head wraps from 179 to 0 and each new point replaces the
        // oldest.
        trail->head = (trail->head + 1) % places;
        trail->count = std::min(trail->count + 1, places);
    }
}

void Stage::collectEvents(double now)
{
    const std::uint64_t places = eventMarks.size();
    const std::uint64_t count = snapshot.scheduledCount;
    // Only the last 32 events have a place. With a count of 100 and 40 seen, it starts at 69, not
    // 41; with 95 seen, at 96. Serials begin at 1, since 0 marks an empty place.
    const std::uint64_t oldest = count > places ? count - places + 1 : 1;
    for (std::uint64_t serial = std::max(seenEventCount + 1, oldest); serial <= count; ++serial)
        eventMarks[serial % places] = { snapshot.scheduledEvents[serial % places], now };
    seenEventCount = count;
}

// ---- The mouse. Its events reach a disabled view too, which ignores all but the release.

void Stage::showCursor(juce::Point<float> pixel)
{
    setMouseCursor(findBody(pixel) != nullptr ? Cursor::PointingHandCursor : Cursor::CrosshairCursor);
}

void Stage::mouseMove(const juce::MouseEvent& event) { showCursor(event.position); }

void Stage::mouseDown(const juce::MouseEvent& event)
{
    if (!isPlayable() || !isLeftOrRight(event))
        return;
    const Body* const body = findBody(event.position);
    // Erasing starts no gesture, and a click beside every sphere ends here too.
    if (event.mods.isPopupMenu() || event.mods.isCtrlDown())
    {
        if (body != nullptr)
            processor.post({ .kind = ActionKind::eraseBody, .argument = body->id });
        return;
    }

    const Vec point = toWorld(event.position);
    // The order settles what wins: drawing comes before all else, and a handle before a sphere
    // that covers it. Only a double-click on none of them adds a sphere, if one of default radius
    // has room.
    if (drawing)
        stroke.begin(point);
    else if (grabHandle(point))
        setMouseCursor(Cursor::DraggingHandCursor);
    else if (body != nullptr)
        grab(*body, point, event.eventTime.toMilliseconds());
    else if (isDoubleClick(event) && boundary().hasRoom(point, Body().radius))
        processor.post({ .kind = ActionKind::addBody, .p = point });
}

void Stage::mouseDrag(const juce::MouseEvent& event)
{
    if (!isPlayable())
        return;
    const Vec point = toWorld(event.position);
    // What mouseDown() began decides here, not the drawing flag, so switching that in mid-drag
    // does not change the gesture.
    if (handle.isOpen())
        handle.moveTo(boundary().contain(point + grabOffset, 0.04f));
    else if (stroke.count > 0)
        extendStroke(event);
    else if (heldBody != 0)
        drag(point + grabOffset, event.eventTime.toMilliseconds());
}

void Stage::mouseUp(const juce::MouseEvent& event)
{
    if (isPlayable())
    {
        if (stroke.count > 0)
        {
            extendStroke(event);
            processor.postStroke(stroke.points.data(), stroke.count, false);
        }
        if (heldBody != 0)
        {
            // Who stops before letting go, drops: the throw fades between 25 and 125 ms of rest.
            const auto rest = (float) (event.eventTime.toMilliseconds() - lastDragTime);
            // A rest of 75 ms keeps half of the speed, 10 ms all of it and 200 ms none.
            const float share = std::clamp((125.0f - rest) / 100.0f, 0.0f, 1.0f);
            processor.post({ .kind = ActionKind::moveBody, .p = toWorld(event.position) + grabOffset });
            processor.post({ .kind = ActionKind::throwBody, .p = throwVelocity * share });
            // Cleared before letGo(), which would otherwise post a second throw, without speed,
            // after this one.
            heldBody = 0;
        }
    }
    letGo();
    showCursor(event.position);
}

// Ends whatever is held without finishing it: a sphere gets a throw without speed, and a wall half
// drawn is dropped. Clearing heldBody and the count keeps a second call from posting or repainting
// again.
void Stage::letGo()
{
    handle.end();
    if (heldBody != 0)
        processor.post({ .kind = ActionKind::throwBody });
    heldBody = 0;
    if (stroke.count > 0)
        repaint();
    stroke.count = 0;
}

// ---- Winds, suns and portals

bool Stage::grabHandle(Vec point)
{
    const auto tryHandle = [&](Vec place, float reachSquared, const char* const* ids)      // of x and y
    {
        if (dot(point - place, point - place) >= reachSquared)
            return false;
        grabOffset = place - point;
        handle.begin(processor, ids[0], ids[1]);
        return true;
    };
    // Compared with squared distances: about 0.41 m for winds and 0.42 m for the others, the
    // radius at which drawPortals() draws a portal.
    constexpr float windReach = 0.17f, reach = 0.1764f;     // square metres

    const auto& winds = snapshot.windZones;
    // A wind that is hidden or has no strength cannot be grabbed. Its x and y parameters stand at
    // places 1 and 2 of its row, while suns and portals have theirs in pairs: sun 1 at 2 and 3.
    for (std::size_t i = 0; i < winds.size() && showWindZones && snapshot.fieldKind == gravityField; ++i)
        if (winds[i].strength != 0.0f && tryHandle(winds[i].centre, windReach, &windParameters[i][1]))
            return true;
    for (std::size_t i = 0; i < snapshot.sunPositions.size() && snapshot.fieldKind == orbitalField; ++i)
        if (snapshot.sunWeights[i] != 0.0f && tryHandle(snapshot.sunPositions[i], reach, &sunParameters[2 * i]))
            return true;
    const bool hasPortals = snapshot.scene == Scene::wormhole && snapshot.fieldKind != orbitalField;
    for (std::size_t i = 0; i < snapshot.portals.size() && hasPortals; ++i)
        if (tryHandle(snapshot.portals[i], reach, &portalParameters[2 * i]))
            return true;
    return false;
}

// ---- Spheres

void Stage::grab(const Body& body, Vec point, juce::int64 time)
{
    // If the action cannot be posted, nothing is held and the drag does nothing.
    if (!processor.post({ .kind = ActionKind::grabBody, .p = body.position, .argument = body.id }))
        return;
    heldBody = body.id;
    grabOffset = body.position - point;
    throwVelocity = {};
    // The middle of the body, not the pointer, because drag() gets targets with grabOffset already
    // added.
    lastDragPoint = body.position;
    lastDragTime = time;
    setMouseCursor(Cursor::DraggingHandCursor);
}

void Stage::drag(Vec target, juce::int64 time)
{
    // Events with the same time stamp move the sphere but give no speed; the next later one
    // measures across them all.
    if (const auto elapsed = (float) (time - lastDragTime); elapsed > 0.0f)
    {
        const Vec velocity = (target - lastDragPoint) * 1000.0f * (1.0f / elapsed);
        // Smooths the jitter of single events. A step of 0.05 m in 10 ms is 5 m/s and counts for a
        // quarter, so from rest the throw becomes 1.25 m/s; after 40 ms or more the new speed
        // replaces the old.
        throwVelocity = throwVelocity + (velocity - throwVelocity) * std::clamp(elapsed / 40.0f, 0.25f, 1.0f);
        lastDragPoint = target;
        lastDragTime = time;
    }
    processor.post({ .kind = ActionKind::moveBody, .p = target, .isStep = true });
}

// ---- Walls

void Stage::extendStroke(const juce::MouseEvent& event)
{
    const Vec point = toWorld(event.position);
    if (event.mods.isShiftDown())           // a straight line in place of what was drawn
    {
        // Point 0 stays as the start. Once Shift is released, drawing goes on from the end of the
        // straight line.
        stroke.points[1] = point;
        stroke.count = 2;
    }
    else
        stroke.add(point);
    repaint();
}
} // namespace kelmo
