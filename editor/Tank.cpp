// The water takes its picture from the simulation, and hands clicks, drags and drawn walls back to it.
#include "editor/Tank.h"

#include "editor/Mouse.h"
#include "sound/Pitch.h"
#include "world/WaveParameters.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
using juce::Point;

namespace
{
constexpr float highest = 0.85f;           // what is drawn of a wave's height
constexpr float pickupReach = 15.0f;       // px, as the three below: how near the pointer has to come
constexpr float oscillatorReach = 16.0f;
constexpr float sphereReach = 14.0f;
constexpr float beadReach = 9.0f;
} // namespace

// ---- Between the tank and the screen

Point<float> SurfaceView::project(Vec p, float height) const
{
    // Screen y grows downwards, so height is subtracted. With a scale of 100, a flatness of 0.5
    // and a relief of 0.5, a point at y = 1 with height 0.2 lands 50 - 10 = 40 px below the
    // centre.
    return { centre.x + scale * p.x,
             centre.y + scale * (p.y * flatness - std::clamp(height, -highest, highest) * relief) };
}

// The inverse of project() for height 0 only; a lifted point comes back as the still water behind
// it. Neither scale nor flatness may be zero.
Vec SurfaceView::unproject(Point<float> p) const
{
    return { (p.x - centre.x) / scale, (p.y - centre.y) / scale / flatness };
}

// Places on the still water first, then goes up by 23 px per unit of height, whatever the scale
// and without the limit that project() sets.
Point<float> SurfaceView::above(Vec p, float height) const { return project(p).translated(0.0f, -23.0f * height); }

juce::Rectangle<float> SurfaceView::area() const
{
    return juce::Rectangle<float>(2.0f * tankX * scale, 2.0f * tankY * scale).withCentre(centre);
}

SurfaceView Tank::view() const
{
    // Leaves 36 px on each side and 47 px above and below. The smaller of the two scales is taken
    // so that the whole tank fits; a view smaller than its margins gives a scale of 0.
    const auto room = getLocalBounds().toFloat();
    const float width = std::max(room.getWidth() - 72.0f, 0.0f);      // around it: captions
    const float height = std::max(room.getHeight() - 94.0f, 0.0f);
    SurfaceView found { .centre = { 36.0f + width / 2.0f, 47.0f + height / 2.0f },
                        .scale = std::min(width / (2.0f * tankX), height / (2.0f * tankY)) };
    if (beadView)
    {
        // At a tilt of 0 the tank is seen from straight above, with flatness 1 and no relief. At
        // 60 degrees its depth shrinks to half and heights show at 0.87 of the relief.
        const float angle = juce::degreesToRadians(tilt);
        found.flatness = std::cos(angle);
        found.relief = relief * std::sin(angle);
    }
    return found;
}

// Cells are numbered row by row. A point outside the tank's grid gets the nearest cell at the
// edge, so the result is a valid index in every case.
int Tank::cellOf(Vec p)
{
    const int column = std::clamp((int) ((p.x + tankX) / WaveLab::cellSize), 0, WaveLab::columns - 1);
    const int row = std::clamp((int) ((p.y + tankY) / WaveLab::cellSize), 0, WaveLab::rows - 1);
    return row * WaveLab::columns + column;
}

// Zero in the flat view, where waves lift nothing on the screen, so that the mouse finds a pickup
// where it is drawn.
float Tank::heightAt(Vec p) const { return beadView ? heights[(std::size_t) cellOf(p)] : 0.0f; }

bool Tank::isOpenWater(Vec p) const
{
    // Asks for the shape and the barriers of the experiment, not for the cells in blocked;
    // mouseDrag() checks those by itself.
    return WaveLab::contains(tankShape, p) && !WaveLab::barrier(experiment, p, slit);
}

// Aslant, a click means the bead that it meets, not the still water behind it.
Vec Tank::excitationAt(Point<float> pointer) const
{
    const SurfaceView now = view();
    Vec found = now.unproject(pointer);
    if (!beadView)
        return found;
    // Starting from the reach makes it the limit as well: if no bead is closer than 9 px, the
    // point on still water remains.
    float nearest = beadReach;
    for (int cell = 0; cell < WaveLab::gridSize; ++cell)
        if (const Vec centre = WaveLab::centreOf(cell); WaveLab::contains(tankShape, centre))
            if (const float distance = now.project(centre, heights[(std::size_t) cell]).getDistanceFrom(pointer);
                distance < nearest)
            {
                nearest = distance;
                found = centre;
            }
    return found;
}

// ---- From the simulation

Tank::Tank(Processor& owner) : processor(owner)
{
    setName("Interactive wave tank");
    setTitle(getName());
    setDescription("Click to excite a wave. Shift-click reverses its polarity. Drag a pickup to move it. "
                   "Use the Pickups tab to place more.");
    setMouseCursor(juce::MouseCursor::CrosshairCursor);
    setOpaque(true);
    // The snapshot lives only until the end of this statement.
    update(*std::make_unique<Snapshot>());     // what a new instance shows until it first plays
}

void Tank::update(const Snapshot& snapshot)
{
    pickups = snapshot.pickupPositions;
    pickupMask = snapshot.pickupMask;
    tankShape = snapshot.tankShape;
    experiment = snapshot.waveExperiment;
    slit = snapshot.slitWidth;
    blocked = snapshot.solidCells;
    // Needs the experiment and the slit from just above. The barriers are added to the solid
    // cells, so blocked covers both.
    for (int cell = 0; cell < WaveLab::gridSize; ++cell)
        if (WaveLab::barrier(experiment, WaveLab::centreOf(cell), slit))
            blocked[(std::size_t) cell] = true;

    surface = snapshot.surface;
    movingSource = snapshot.movingSourceOn ? std::optional(snapshot.movingSource) : std::nullopt;
    sphereHeights = snapshot.sphereHeights;
    spherePositions = snapshot.spherePositions;
    peakReduction = snapshot.limiterReduction;
    takeFlashes(snapshot);
    // Waves go on for minutes after the last that one could see.
    constexpr float faintest = 0.0002f;
    const auto looksAlike = [](float a, float b) { return std::abs(a - b) < faintest; };
    // Compares with the heights last taken over, not with the last snapshot. Slow drift therefore
    // adds up until one cell is off by 0.0002, and then the whole field is taken.
    if (!std::ranges::equal(heights, snapshot.heights, looksAlike))
        heights = snapshot.heights;
}

void Tank::refresh()
{
    const bool flashing = isFlashing();
    // Stay zero outside the oscillator mode, so that moving hidden handles does not count as a new
    // look.
    std::array<float, 6> handles {};
    if (oscillatorMode)
    {
        const auto [a, b] = oscillators();
        const auto level = [this](int which) { return processor.storedValue(waveOscillatorIds[which][2]); };
        handles = { a.x, a.y, level(0), b.x, b.y, level(1) };
    }
    // Whatever the picture depends on has to be in this list, or a change of it alone would not
    // ask for a repaint. Flashing is in it so that the end of the last flash counts as a change
    // too and wipes it off.
    const bool looksNew = look.changesTo(
        heights, blocked, surface, tankShape, experiment, slit, pickups, pickupMask, movingSource.has_value(),
        movingSource.value_or(Vec()), sphereHeights, spherePositions, peakReduction, drawBarrier, dropMode, beadView,
        showGrains, pickupMode, selectedPickup, oscillatorMode, handles, dragOscillator, tilt, relief, contrast, contours,
        stroke.count, flashing);
    pace.refresh(looksNew || flashing);
}

void Tank::takeFlashes(const Snapshot& snapshot)
{
    // After a reset the serials start over; with the old lastEvent the new events would pass for
    // ones already seen.
    if (snapshot.resetCount != lastReset)
    {
        lastReset = snapshot.resetCount;
        lastEvent = 0;
        flashes.fill({});
    }
    const double now = juce::Time::getMillisecondCounterHiRes();
    const std::uint64_t newest = snapshot.scheduledCount;
    // Older events have been overwritten in the ring. With 8 slots, a newest serial of 20 and 10
    // seen last, the loop takes 13 to 20. Both rings are indexed with the size of flashes, so they
    // have to be equally long.
    const std::uint64_t oldest = newest >= flashes.size() ? newest - flashes.size() + 1 : 1;
    for (std::uint64_t serial = std::max(lastEvent + 1, oldest); serial <= newest; ++serial)
        if (const auto& event = snapshot.scheduledEvents[serial % flashes.size()]; isWaveEvent(event.contact))
            flashes[serial % flashes.size()] = { event, now };
    lastEvent = newest;
}

bool Tank::isFlashing() const
{
    const double now = juce::Time::getMillisecondCounterHiRes();
    // A serial of 0 marks a slot that has never held a flash.
    return std::ranges::any_of(flashes, [now](const Flash& flash)
                               { return flash.event.serial != 0 && now - flash.stamp < flashLifetime; });
}

// ---- The mouse

int Tank::pickupAt(Point<float> pointer) const
{
    const SurfaceView now = view();
    int found = -1;
    float nearest = pickupReach;
    for (int pickup = 0; pickup < WaveLab::pickupCount; ++pickup)
    {
        const Vec place = pickups[(std::size_t) pickup];
        const float distance = now.project(place, heightAt(place)).getDistanceFrom(pointer);
        // One bit per pickup: a mask of 5 means that pickups 0 and 2 are there. The nearest one
        // within reach wins.
        if ((pickupMask >> pickup & 1) != 0 && distance < nearest)
        {
            nearest = distance;
            found = pickup;
        }
    }
    return found;
}

int Tank::sphereAt(Point<float> pointer) const
{
    const SurfaceView now = view();
    // A height of zero or less means that there is no sphere. The first one within reach is taken,
    // not the nearest.
    for (std::size_t sphere = 0; sphere < sphereHeights.size(); ++sphere)
        if (sphereHeights[sphere] > 0.0f
            && now.above(spherePositions[sphere], sphereHeights[sphere]).getDistanceFrom(pointer) < sphereReach)
            return (int) sphere;
    return -1;
}

// Reads the stored parameters instead of the last snapshot, so the handles follow a drag at once.
std::array<Vec, 2> Tank::oscillators() const
{
    const auto value = [this](const char* id) { return processor.storedValue(id); };
    const auto& [a, b] = waveOscillatorIds;
    return { Vec { value(a[0]), value(a[1]) }, Vec { value(b[0]), value(b[1]) } };
}

void Tank::mouseDown(const juce::MouseEvent& event)
{
    const Point<float> pointer = event.position;
    if (!isPlayable() || !isLeftOrRight(event))
        return;
    // The order decides what a click means. Removing works in every mode; in the oscillator mode a
    // click beside the handles does nothing, and a pickup under the pointer goes before placing or
    // stirring.
    if (event.mods.isPopupMenu() || event.mods.isCtrlDown())
        removeAt(pointer);
    else if (oscillatorMode)
        grabOscillator(pointer);
    else if (drawBarrier)
        stroke.begin(view().unproject(pointer));
    else if (const int pickup = pickupAt(pointer); pickup >= 0)
        grabPickup(pickup, pointer);
    else if (pickupMode)
        placePickup(event);
    else
        stir(event);
}

void Tank::removeAt(Point<float> pointer)
{
    // Pickups 0 and 1 cannot be removed. Over them, as over no pickup at all, the click goes on to
    // look for a sphere.
    if (const int pickup = pickupAt(pointer); pickup >= 2)
        processor.setWavePickup(pickup, {}, false);
    else if (const int sphere = sphereAt(pointer); sphere >= 0)
        processor.post({ ActionKind::takeWaveSphere, spherePositions[(std::size_t) sphere], sphere });
}

void Tank::grabOscillator(Point<float> pointer)
{
    if (isPlate())
        return;
    const auto places = oscillators();
    const auto distance = [&](int which)
    {
        return view().project(places[(std::size_t) which]).getDistanceFrom(pointer);
    };
    const int nearer = distance(1) < distance(0) ? 1 : 0;
    if (distance(nearer) >= oscillatorReach)
        return;
    // From here until letGo() this also tells mouseDrag() that the handle may go anywhere.
    dragOscillator = nearer;
    grab(places[(std::size_t) nearer], pointer, waveOscillatorIds[nearer][0], waveOscillatorIds[nearer][1]);
}

void Tank::grabPickup(int pickup, Point<float> pointer)
{
    grab(pickups[(std::size_t) pickup], pointer, pickupParameters[pickup][0], pickupParameters[pickup][1]);
    if (onPickupChosen)
        onPickupChosen(pickup);
}

void Tank::grab(Vec handle, Point<float> pointer, const char* idOfX, const char* idOfY)
{
    // From where it stands on still water: it keeps its place there while waves lift it on the screen.
    grabOffset = view().project(handle) - pointer;
    drag.begin(processor, idOfX, idOfY);
    setMouseCursor(juce::MouseCursor::DraggingHandCursor);
}

void Tank::placePickup(const juce::MouseEvent& event)
{
    const Vec place = excitationAt(event.position);
    if (isDoubleClick(event) && isOpenWater(place))
        addPickupAt(place);
}

void Tank::stir(const juce::MouseEvent& event)
{
    const Vec place = excitationAt(event.position);
    if (!isOpenWater(place))
        return;
    // On a plate no sphere is dropped, even in the drop mode: the click excites it instead.
    if (dropMode && !isPlate())
        processor.post({ ActionKind::dropWaveSphere, place });
    else
        processor.post({ event.mods.isShiftDown() ? ActionKind::exciteInverted : ActionKind::excite, place });
}

int Tank::freePickup() const
{
    const int mask = (int) processor.storedValue("pickupMask");
    // Bits 2 and 3 stand for the two pickups that can be added: a mask of 3 gives 2, 7 gives 3,
    // and 15 gives -1, for none free.
    return (mask & 4) == 0 ? 2 : (mask & 8) == 0 ? 3 : -1;
}

void Tank::addPickupAt(Vec place)
{
    const int pickup = freePickup();
    if (pickup < 0)
        return;
    processor.setWavePickup(pickup, place, true);
    if (onPickupChosen)
        onPickupChosen(pickup);
}

void Tank::mouseDrag(const juce::MouseEvent& event)
{
    if (!isPlayable())
        return;
    // The offset keeps the handle from jumping to the pointer: grabbed at 205 while standing at
    // 200, it goes to 300 when the pointer reaches 305.
    const Vec held = view().unproject(event.position + grabOffset);
    if (stroke.count > 0)
        stroke.add(view().unproject(event.position));
    else if (drag.isOpen() && (dragOscillator < 0 || (isOpenWater(held) && !blocked[(std::size_t) cellOf(held)])))
        drag.moveTo(held);
}

void Tank::mouseUp(const juce::MouseEvent& event)
{
    // The end point joins the stroke unless it is too close to the last one. The points have to be
    // posted before letGo() sets their count to zero.
    if (stroke.count > 0 && isPlayable())
    {
        stroke.add(view().unproject(event.position));
        processor.postStroke(stroke.points.data(), stroke.count, true);
    }
    letGo();
}

// Runs on every release, even if the tank is no longer playable, so that no stroke or drag is left
// open for the next click.
void Tank::letGo()
{
    stroke.count = 0;
    drag.end();
    dragOscillator = -1;
    setMouseCursor(juce::MouseCursor::CrosshairCursor);
}
} // namespace kelmo
