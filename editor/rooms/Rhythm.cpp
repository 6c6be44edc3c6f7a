// Three rings with their pulses, the hands that run over them, and the beads that run with the hands.
#include "rooms/Rhythm.h"

#include "common/Turn.h"
#include "editor/rooms/RoomPage.h"

#include <bit>
#include <cmath>

namespace kelmo::rhythm
{
namespace
{
using namespace hues;

// Ring 1 and bead 12 give "rhythmBeadNote1_12". Where a caller passes on the raw characters, the
// String has to outlive their use.
String beadNoteId(int ring, int bead) { return "rhythmBeadNote" + String(ring) + "_" + String(bead); }

// ---- Controls

constexpr const char* ringNames[] = { "A  /  Outer", "B  /  Middle", "C  /  Inner" };

// The free tempo has no say while the host sets the pace, so its fader is disabled then.
bool runsFree(const Editor& editor) { return !editor.isOn("rhythmSync"); }
// The pattern is a template argument so that each instance is a plain function that fits the
// constexpr tables below. The choice is compared by number, so its entries have to keep the order
// of the enum.
template <Pattern pattern> bool plays(const Editor& editor) { return editor.chosen("rhythmStyle") == (int) pattern; }
bool hasDivisions(const Editor& editor) { return !plays<Pattern::clave>(editor) && !plays<Pattern::melody>(editor); }

constexpr ControlRow controls[] = {
    expandedChoice("rhythmStyle", "Pattern", "rhythmExtended"),
    toggle("rhythmSync", "DAW sync"),
    fader("rhythmBpm", "Free tempo").enabledWhen(runsFree),
    fader("rhythmBars", "Measures per cycle"),
    fader("rhythmBeadLimit", "Max beads per ring"),
    fader("rhythmDrift", "Phase drift"),
    selector("rhythmRing", "Edit ring", ringNames)
        .help("Select which ring the pulses, note and phase controls edit."),
    button("rhythmExample", "Load example melody")
        .help("Load an editable three-ring melody with a separate pitch on each bead."),
    fader("rhythmDivisionA", "Pulses"),                    // these four move the chosen ring's
    fader("rhythmHitsA", "Active hits"),
    fader("rhythmNoteA", "MIDI note", { 0, "", 1.0, noteName }),
    fader("rhythmPhaseA", "Phase", { 0, "°", 360.0 }),
};
// The function at the end of an entry decides for which patterns the row applies. The gap below
// the example button has the same condition as the button, so the two come and go together.
constexpr LayoutRow rows[] = {
    { 56, { "rhythmStyle" } },
    { 27, { "rhythmSync" } },       { 6 },
    { 36, { "rhythmBpm" } },
    { 36, { "rhythmBars" } },
    { 36, { "rhythmBeadLimit" } },
    { 36, { "rhythmDrift" }, plays<Pattern::drift> },
    { 56, { "rhythmRing" } },
    { 27, { "rhythmExample" }, plays<Pattern::melody> },
    { 6, {}, plays<Pattern::melody> },
    { 36, { "rhythmDivisionA" }, hasDivisions },
    { 36, { "rhythmHitsA" }, plays<Pattern::euclidean> },
    { 36, { "rhythmNoteA" } },
    { 36, { "rhythmPhaseA" } },     { 6 },
    eventSwitches(Room::card.events),
};

void editRing(const Editor& editor)
{
    // The faders keep the ids of ring A and are attached to the same places in the chosen ring's
    // list. With ring C chosen, the fader of ringIds[0][1] moves ringIds[2][1]. This needs every
    // ring to list its ids in the same order.
    for (std::size_t i = 0; i < std::size(ringIds[0]); ++i)
        editor.fader(ringIds[0][i]).attach(ringIds[editor.chosen("rhythmRing")][i]);
}

// Each note on the sixteenth of the cycle at which it sounds.
constexpr struct { int step, note; } melody[3][4] = {
    { { 0, 60 }, { 4, 64 }, { 8, 67 }, { 12, 71 } },
    { { 2, 72 }, { 6, 74 }, { 10, 76 }, { 14, 79 } },
    { { 0, 48 }, { 5, 55 }, { 9, 57 }, { 15, 55 } },
};

void loadMelody(Processor& processor)
{
    // 5 is binary 101, so the outer and inner rings get a bead on their hands. This has to match
    // the melody table, where those two have a note on step 0.
    processor.writeParameter("rhythmBaseMask", 5.0f);      // the middle ring has nothing on the first beat
    processor.writeParameter("rhythmBeadLimit", 16.0f);
    for (int ring = 0; ring < 3; ++ring)
    {
        int beads = 0;
        for (const auto& [step, note] : melody[ring])
        {
            // A bead stands bead / 16 of a turn ahead of its hand. The note of step 4 goes to bead
            // 12, which has another 4 sixteenths to go before it reaches the top.
            const int bead = (16 - step) % 16;             // a bead comes by as much earlier as it is ahead
            processor.writeParameter(beadNoteId(ring, bead), (float) note);
            // Bead 0 is left out because rhythmBaseMask holds it. The outer ring's steps 4, 8 and
            // 12 become beads 12, 8 and 4, which makes a mask of 4096 + 256 + 16 = 4368.
            beads |= bead == 0 ? 0 : 1 << bead;
        }
        processor.writeParameter(ringIds[ring][2], 0.0f);
        // The whole mask is replaced, so beads placed earlier disappear from the ring.
        processor.writeParameter(beadIds[ring], (float) beads);
    }
    // The reset comes last, when the notes, phases and masks of all three rings have been written.
    processor.post({ .kind = ActionKind::workshopGesture, .argument = resetGesture });
}

void bind(Editor& editor)
{
    // Without this the four faders would stay with the ring they were last attached to.
    editor.choice("rhythmRing").onChange = [&editor] { editRing(editor); };
    editor.button("rhythmExample").onClick = [&editor] { loadMelody(editor.processor); };
}

// ---- The picture

int sixteenth(double turns) { return juce::roundToInt(16.0 * fraction(turns)) % 16; }

class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void paintStill(Graphics&) const override;
    // Title, hint and formula change with the pattern. Everything else that changes is drawn in
    // paint().
    float stillDependsOn() const override { return (float) picture.settings.pattern; }
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    void wheel(const juce::MouseEvent&, int steps) override;
    int handles() const override { return (int) picture.settings.pattern; }
    String help() const override
    {
        return isMelody() ? "Double-click a ring to add a bead. Scroll over a moving bead to change its note. Shift-scroll "
                            "changes the octave. Right-click removes it."
                          : "";
    }

private:
    struct Touch                           // where the mouse is, seen from the centre
    {
        float radius;
        double turns;                      // 0 at the top
        int ring;                          // the nearest one
        float distance;                    // from it
    };
    Touch touchAt(Point) const;
    bool isMelody() const { return picture.settings.pattern == Pattern::melody; }
    // Bead 0 gives the hand itself. The sum may pass a full turn.
    double turnsOf(int ring, int bead) const { return picture.hands[(std::size_t) ring] + bead / 16.0; }
    Point at(int ring, double turns) const { return RoomMap(area).toScreen(onRing(ring, turns)); }

    void drawPulses(Graphics&, int ring) const;
    void drawHand(Graphics&, int ring) const;
    void drawBeads(Graphics&, int ring) const;
    void nameNote(Graphics&, int note, Point, float above) const;

    void editBeads(const Touch&, bool removes) const;
    void placeBead(int ring, int bead, bool removes) const;
};

void View::paintStill(Graphics& g) const
{
    const bool isEuclidean = picture.settings.pattern == Pattern::euclidean;
    drawTitle(g, area, area.getCentre(),
              { .title = isEuclidean ? "Euclidean rings" : isMelody() ? "Melody orbits" : "Rhythm rings",
                .accent = lavender, .subject = "CIRCULAR SEQUENCER",
                .hint = isMelody()
                            ? "Double-click to add a bead  /  Scroll over a bead to tune it  /  Right-click to remove"
                            : "Double-click to add a bead  /  Right-click to remove  /  Drag to shift the ring",
                .inner = 0xff211c39, .outer = 0xff10131a, .edge = lavender.withAlpha(0.24f) });
    drawFormula(g, area, isEuclidean ? "hit = (step × hits) mod steps < hits" : "φ = t / T + φ₀");
    const RoomMap map(area);
    g.setColour(pale.withAlpha(0.18f));
    for (const Vec end : { Vec { 0.0f, -2.53f }, Vec { 2.53f, 0.0f }, Vec { 0.0f, 2.53f }, Vec { -2.53f, 0.0f } })
        g.drawLine({ map.centre, map.toScreen(end) }, 1.0f);
}

void View::paint(Graphics& g) const
{
    const Rectangle<float> frame = RoomMap(area).frame();
    const Graphics::ScopedSaveState clip(g);
    // The margin of 10 px keeps the glow of lights near the edge from being cut off.
    g.reduceClipRegion(frame.expanded(10.0f).toNearestInt());
    for (int ring = 0; ring < 3; ++ring)
    {
        // Within a ring the pulses come first, so that the hand and the beads pass over them.
        drawPulses(g, ring);
        if (picture.settings.hasHand(ring))
            drawHand(g, ring);
        drawBeads(g, ring);
        const int note = picture.settings.rings[(std::size_t) ring].note;
        caption(g, String::charToString((juce::juce_wchar) ('A' + ring)) + "  " + noteName(note),
                frame.withSize(70.0f, 19.0f).translated(0.0f, 24.0f * (float) ring), metals[ring], 12.0f, true);
    }
    light(g, frame.getCentre(), ivory, 2.4f);
    drawFlashes(g);
}

void View::drawPulses(Graphics& g, int ring) const
{
    constexpr float dot = 3.8f;            // px
    const Colour colour = metals[ring];
    const RoomMap map(area);
    g.setColour(colour.withAlpha(0.3f));
    // The namespace is spelled out because the parameter ring hides the function of that name.
    kelmo::ring(g, map.centre, radii[ring] * map.scale, 1.2f);

    // Without pulses the loop does not run, so the division by their number is not reached.
    const int pulses = picture.settings.pulses(ring);
    Path shape;                            // through those that sound
    int sounding = 0;
    for (int pulse = 0; pulse < pulses; ++pulse)
    {
        // Pulses are spread evenly from the top and do not turn with the hand: of 8 pulses, number
        // 2 stands at a quarter turn.
        const Point place = at(ring, (double) pulse / pulses);
        const bool sounds = picture.settings.sounds(ring, pulse);
        g.setColour(colour.withAlpha(sounds ? 0.88f : 0.48f));
        if (!sounds)
        {
            kelmo::ring(g, place, dot, 1.0f);
            continue;
        }
        disc(g, place, dot);
        // Silent pulses have left the loop by now, so the line goes straight from one sounding
        // pulse to the next.
        sounding++ == 0 ? shape.startNewSubPath(place) : shape.lineTo(place);
    }
    // An area needs three corners. Two sounding pulses are joined by a plain line, and one alone
    // leaves no line.
    if (sounding > 2)
    {
        shape.closeSubPath();
        g.setColour(colour.withAlpha(0.035f));
        g.fillPath(shape);
    }
    g.setColour(colour.withAlpha(0.3f));
    g.strokePath(shape, juce::PathStrokeType(1.0f));
}

void View::drawHand(Graphics& g, int ring) const
{
    constexpr int pieces = 13;             // of its fading trail
    const double hand = turnsOf(ring, 0);
    for (int piece = 1; piece <= pieces; ++piece)
    {
        g.setColour(metals[ring].withAlpha((1.0f - (float) piece / (pieces + 1)) * 0.54f));
        // Thirteen pieces of 0.004 turns make a trail of 0.052 turns, about 19 degrees. The
        // opacity falls evenly from 0.50 beside the hand to 0.04 at the end.
        g.drawLine({ at(ring, hand - 0.004 * piece), at(ring, hand - 0.004 * (piece - 1)) }, 2.8f);
    }
    light(g, at(ring, hand), metals[ring], 6.0f);
    if (isMelody())
        nameNote(g, picture.settings.beadNote(ring, 0), at(ring, hand), 22.5f);
}

void View::drawBeads(Graphics& g, int ring) const
{
    for (int bead = 0; bead < 16; ++bead)
    {
        // Each of the 16 bits stands for one bead of the ring, counted from the hand.
        if ((picture.settings.rings[(std::size_t) ring].beads >> bead & 1) == 0)
            continue;
        const Point place = at(ring, turnsOf(ring, bead));
        const int note = picture.settings.beadNote(ring, bead);
        // The colour follows the note within its octave, so 60 and 72 look the same. The twelve
        // hues run from 0.12 to 0.90 and stay below 1, where the circle of hues would start again.
        const auto hue = (float) (note % 12) * 0.071f + 0.12f;
        light(g, place, isMelody() ? Colour::fromHSV(hue, 0.58f, 0.99f, 1.0f) : metals[ring], 4.7f);
        if (isMelody())
            nameNote(g, note, place, 20.5f);
    }
}

void View::nameNote(Graphics& g, int note, Point place, float above) const
{
    // above is measured to the upper edge of a label 15 px high, so a bead's 20.5 px leave 5.5 px
    // between its centre and the text.
    caption(g, noteName(note), { place.x - 16.0f, place.y - above, 32.0f, 15.0f }, ivory, 9.0f, true,
            Justification::centred);
}

// ---- The mouse

View::Touch View::touchAt(Point point) const
{
    const Vec place = RoomMap(area).toWorld(point);
    // atan2 counts from the right, and the added quarter moves zero to the top. The result lies
    // between -0.25 and 0.75, so it has to go through fraction() before it can serve as a phase.
    // The huge distance lets the first ring win at once.
    Touch touch { length(place), std::atan2(place.y, place.x) / fullTurn + 0.25, 0, 1.0e9f };
    for (int ring = 0; ring < 3; ++ring)
        if (const float distance = std::abs(touch.radius - radii[ring]); distance < touch.distance)
        {
            touch.ring = ring;
            touch.distance = distance;
        }
    return touch;
}

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (!isOnMap(event))
        return {};
    const Touch touch = touchAt(event.position);
    // Bead edits come before the other two cases. Otherwise a double-click on a ring would also
    // start a drag or switch a clave step.
    if (takesAway(event) || isDoubleClick(event))
    {
        editBeads(touch, takesAway(event));
        return {};
    }
    // Near the outer ring a click flips one step of the clave: with steps 0 and 3 set the mask is
    // 9, and a click on step 3 leaves 1. Holding Shift skips this, so that the ring can still be
    // dragged.
    if (picture.settings.pattern == Pattern::clave && !event.mods.isShiftDown()
        && std::abs(touch.radius - radii[0]) < 0.26f)
    {
        set("rhythmClave", (float) ((int) value("rhythmClave") ^ 1 << sixteenth(touch.turns)));
        return {};
    }
    if (touch.distance >= 0.36f)
        return {};
    const char* const phase = ringIds[touch.ring][2];
    // The difference between phase and mouse is kept, so the ring does not jump. With a phase of
    // 0.9 taken hold of at 0.2 turns, from is 0.7, and dragging to 0.35 gives 1.05, which wraps to
    // 0.05.
    return Grip { .x = phase, .valueAt = [this, from = value(phase) - touch.turns](Point point)
    { return Vec { (float) fraction(touchAt(point).turns + from), 0.0f }; } };
}

void View::editBeads(const Touch& touch, bool removes) const
{
    // Beads travel with the hand, so the place is counted from it and rounded to the nearest
    // sixteenth. With the hand at 0.30 and a click at 0.55 the difference is 0.25, which is bead
    // 4.
    if (touch.distance < 0.32f)
        placeBead(touch.ring, sixteenth(touch.turns - picture.hands[(std::size_t) touch.ring]), removes);
}

void View::placeBead(int ring, int bead, bool removes) const
{
    // The bead at place 0 is the hand; all rings share a mask for theirs.
    const char* const maskId = bead == 0 ? "rhythmBaseMask" : beadIds[ring];
    // The hand of ring 2 is bit 4 in the shared mask, while bead 5 is bit 32 in the ring's own
    // mask.
    const int mask = (int) value(maskId), bit = 1 << (bead == 0 ? ring : bead);
    // Removing clears the bit and leaves the note parameter alone, so a bead put back in the same
    // place finds its former note.
    if (removes)
        return set(maskId, (float) (mask & ~bit));

    // The limit covers the ring's own beads and its hand together, whichever of the two is being
    // added.
    const int others = (int) value(beadIds[ring]), hand = (int) value("rhythmBaseMask") >> ring & 1;
    // A bead that is already there stays as it is, so double-clicking it changes nothing.
    if ((mask & bit) != 0 || std::popcount((unsigned) others) + hand >= picture.settings.beadLimit)
        return;
    const String note = beadNoteId(ring, bead);
    // A note of 0 means that the bead has none of its own yet. It then gets one from the scale
    // above the ring's note: with the ring at 60, bead 7 takes entry 7 % 5 = 2 and becomes 64.
    // This happens before the bit is set, so the bead appears with its pitch.
    if (isMelody() && bead != 0 && value(note.toRawUTF8()) == 0.0f)
    {
        constexpr int pentatonic[] = { 0, 2, 4, 7, 9 };
        set(note.toRawUTF8(), std::min(value(ringIds[ring][1]) + (float) pentatonic[bead % 5], 127.0f));
    }
    set(maskId, (float) (mask | bit));
}

void View::wheel(const juce::MouseEvent& event, int steps)
{
    if (!isMelody())
        return;
    // The search begins at its limit and tightens with each hit, so beads 19 px away or more are
    // ignored and the closest one wins.
    float nearest = 19.0f;                 // px
    String id;
    int note = 0;
    for (int ring = 0; ring < 3; ++ring)
        for (int bead = 0; bead < 16; ++bead)
        {
            const float distance = at(ring, turnsOf(ring, bead)).getDistanceFrom(event.position);
            // The hand is added as bead 0, since its bit lives in the shared mask.
            const int beads = picture.settings.rings[(std::size_t) ring].beads | (picture.settings.hasHand(ring) ? 1 : 0);
            if ((beads >> bead & 1) == 0 || distance >= nearest)
                continue;
            nearest = distance;
            id = beadNoteId(ring, bead);
            // This is the note in effect, which serves as the starting point if the bead has none
            // of its own. The new note stays at 1 or above, because 0 would mean having none
            // again.
            note = picture.settings.beadNote(ring, bead);
        }
    if (id.isEmpty())
        return;
    // From the parameter: several steps can come before the next picture.
    if (const int own = (int) value(id.toRawUTF8()); own > 0)
        note = own;
    set(id.toRawUTF8(), (float) std::clamp(note + semitones(event, steps), 1, 127));
}
} // namespace

const RoomPage& Room::page()
{
    // bind is part of the page because the ring selector and the example button need code of their
    // own.
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>, .bind = bind };
    return page;
}
} // namespace kelmo::rhythm
