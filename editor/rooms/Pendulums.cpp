// How the pendulums of the keys, of the harp and on the spring look, and what the mouse does with them.
#include "editor/rooms/Mechanics.h"

#include "common/Turn.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <cmath>

namespace kelmo::mechanics
{
using namespace hues;

namespace
{
// Indexed by pendulum number in moveKey(), so the order matters, and the four entries are why
// pressKeys() stops adding at four.
constexpr const char* keyIds[] = { "keyArca", "keyArcb", "keyArcc", "keyArcd" };
constexpr const char* stringIds[] = { "harpStringA", "harpStringB", "harpStringC", "harpStringD" };
} // namespace

// ---- Pendulum keys

void View::drawPiano(Graphics& g) const
{
    // Rectangle takes any two opposite corners, so it does not matter which of them toScreen()
    // puts on top.
    const auto box = [this](Vec from, Vec to) { return Rectangle<float>(toScreen(from), toScreen(to)); };
    drawBox(g, box({ -4.52f, 2.62f }, { 4.52f, 3.11f }), 4.0f, Colour(0xff110e12));
    for (int note = lowestKey; note < lowestKey + keyCount; ++note)
    {
        const bool isBlack = juce::MidiMessage::isMidiNoteBlack(note);
        const float x = pianoPosition(note);
        // Both kinds of key are equally wide and start at the same edge. A black one is told apart
        // by its colour and by ending at 2.91 instead of 3.05.
        drawBox(g, box({ x - 0.176f, 2.64f }, { x + 0.176f, isBlack ? 2.91f : 3.05f }), 1.5f,
                Colour(isBlack ? 0xff3a3037 : 0xffcfb89a));
    }
}

void View::drawKeys(Graphics& g) const
{
    line(g, toScreen({ -4.28f, -1.85f }), toScreen({ 4.28f, -1.85f }), gold.withAlpha(0.37f), 2.8f);
    drawPiano(g);
    for (int i = 0; i < settings().pendulums; ++i)
    {
        const Colour colour = metals[i];
        const Point hinge = toScreen(pivot(settings(), i));
        // JUCE measures arc angles clockwise from twelve o'clock, so pi points straight down and
        // the arc spans 1.34 radians, about 77 degrees, to either side of it.
        constexpr float widest = 1.34f, bottom = juce::MathConstants<float>::pi;
        // Measured on the screen from the bob as it is now, so the arc passes through the bob at
        // whatever scale the room is drawn.
        const float arm = hinge.getDistanceFrom(bob(i));
        Path arc;
        arc.addCentredArc(hinge.x, hinge.y, arm, arm, 0.0f, bottom - widest, bottom + widest, true);
        g.setColour(colour.withAlpha(0.19f));
        g.strokePath(arc, juce::PathStrokeType(1.0f));
        line(g, hinge, bob(i), colour.withAlpha(0.76f), 1.45f);
        disc(g, hinge, 4.2f);
        drawKeyTab(g, i);
        light(g, bob(i), colour, 8.2f);
    }
}

// Where the pendulum strikes, and below it the key of the piano that this plays.
void View::drawKeyTab(Graphics& g, int i) const
{
    const Colour colour = metals[i];
    const Rectangle<float> tab = around(keyTab(i), 37.0f, 16.0f);
    drawBox(g, tab, 3.0f, colour.withAlpha(0.27f), colour, 1.15f);
    line(g, keyTab(i), keyFoot(i), colour.withAlpha(0.29f), 1.0f);
    drawBox(g, around(keyFoot(i), 15.0f, 8.0f), 2.5f, colour);
}

// A press either changes the number of pendulums, which gives no grip, or takes hold of the
// nearest bob or key.
std::optional<Grip> View::pressKeys(const juce::MouseEvent& event) const
{
    const int count = settings().pendulums;
    const Point mouse = event.position;
    if (takesAway(event))
    {
        // Only the count is stored, so only the last pendulum can go. The first one always stays.
        if (count > 1 && mouse.getDistanceFrom(bob(count - 1)) < 16.0f)
            set("pendulumCount", (float) (count - 1));
        return {};
    }
    // With four pendulums already there, a double click falls through and grabs like a single one.
    if (isDoubleClick(event) && count < 4)
    {
        set("pendulumCount", (float) (count + 1));
        return {};
    }
    // Starts as the reach of the mouse and then shrinks to the best distance so far. On a tie the
    // lower pendulum keeps the grip.
    float nearest = 24.0f;                 // px
    std::optional<Grip> grip;
    for (int i = 0; i < count; ++i)
    {
        const float toBob = mouse.getDistanceFrom(bob(i));
        const float toKey = std::min(mouse.getDistanceFrom(keyTab(i)), mouse.getDistanceFrom(keyFoot(i)));
        if (std::min(toBob, toKey) >= nearest)
            continue;
        nearest = std::min(toBob, toKey);
        // With the bob 10 px away and the key 15 px away, the bob is held. Shift turns the same
        // press into a move of the key, which helps where the two lie close together.
        grip = toBob < toKey && !event.mods.isShiftDown() ? hold(dragPendulum + i) : moveKey(i);
    }
    return grip;
}

// From key to key of the piano.
Grip View::moveKey(int i) const
{
    return { .x = keyIds[i], .valueAt = [this, i](Point point)
    {
        // Read again at each call, so the drag follows settings that change meanwhile.
        const float reach = pendulumAt(settings(), i, 0.0f).y - pivot(settings(), i).y;
        // Going through the note snaps the mouse to the place of a piano key, so the value moves
        // in steps.
        const float x = pianoPosition(pianoNote(toWorld(point).x)) - pivot(settings(), i).x;
        // The bob stands reach * sin(angle) beside its pivot, and asin turns that round: a share
        // of 0.5 gives about 0.524 radians. A key farther away than the arm reaches would make
        // asin return NaN, so the clamp stops at about 1.43 radians.
        return Vec { std::asin(std::clamp(x / reach, -0.99f, 0.99f)), 0.0f };
    } };
}

// ---- Double pendulum harp

void View::drawHarp(Graphics& g) const
{
    drawPiano(g);
    for (int i = 0; i < 4; ++i)
    {
        const Colour colour = metals[i].withAlpha(0.44f);
        line(g, string(i), string(i).withY(toScreen({ 0.0f, -2.56f }).y), colour, 1.6f);
        g.fillRoundedRectangle(around(string(i), 18.0f, 11.0f), 3.0f);
    }
    line(g, link(0), link(1), gold.withAlpha(0.78f), 2.0f);
    line(g, link(1), link(2), gold.withAlpha(0.78f), 2.0f);
    light(g, link(0), gold, 3.6f);
    light(g, link(1), gold, 8.0f);
    light(g, link(2), teal, 9.0f);
    // The point link(3) counts only with three links, so it is neither drawn here nor offered by
    // pressHarp() when there are two.
    if (settings().links < 3)
        return;
    line(g, link(2), link(3), lavender.withAlpha(0.83f), 1.7f);
    light(g, link(3), lavender, 7.0f);
}

std::optional<Grip> View::pressHarp(const juce::MouseEvent& event) const
{
    const int links = settings().links;
    const Point mouse = event.position;
    if (takesAway(event))
    {
        // The harp has two or three links, so only the third can be taken away, by its end.
        if (links == 3 && mouse.getDistanceFrom(link(3)) < 16.0f)
            set("harpLinks", 2.0f);
        return {};
    }
    if (isDoubleClick(event) && links == 2 && mouse.getDistanceFrom(link(2)) < 22.0f)
    {
        set("harpLinks", 3.0f);
        return {};
    }
    // The strings store their place as a share of stringReach, after the same snapping to piano
    // keys as in moveKey().
    const auto ontoKey = [this](Point point)
    { return Vec { pianoPosition(pianoNote(toWorld(point).x)) / stringReach, 0.0f }; };
    std::vector<Handle> handles;
    for (int i = 0; i < 4; ++i)
        handles.push_back({ string(i), { .x = stringIds[i], .valueAt = ontoKey } });
    // Drag numbers start at the first moving end, so link(1) goes with dragLink + 0. The point
    // link(0) gets no handle.
    for (int i = 0; i < links; ++i)
        handles.push_back({ link(i + 1), hold(dragLink + i) });
    return nearestOf(mouse, 22.0f, handles);
}

// ---- Coupled pendulums

void View::drawCoupled(Graphics& g) const
{
    const Point hinges[] = { toScreen(pivot(settings(), 0)), toScreen(pivot(settings(), 1)) };
    line(g, hinges[0].translated(-38.0f, 0.0f), hinges[1].translated(38.0f, 0.0f), gold.withAlpha(0.53f), 2.4f);
    for (int i = 0; i < 2; ++i)
    {
        // The faint line marks the arm at angle 0, and the real arm is drawn over it.
        line(g, hinges[i], toScreen(pendulumAt(settings(), i, 0.0f)), metals[i].withAlpha(0.33f), 0.7f);
        line(g, hinges[i], bob(i), metals[i].withAlpha(0.8f), 2.3f);
        disc(g, hinges[i], 4.5f);
        light(g, bob(i), metals[i], 10.0f);
    }
    if (settings().coupling > 0.0f)
        drawSpring(g);
    drawEnergies(g);
}

void View::drawSpring(Graphics& g) const
{
    // The corners cut the spring into 28 equal parts, so it stretches with the bobs while its
    // width stays the same.
    constexpr int corners = 27;
    const Point from = bob(0), way = bob(1) - from;
    const float span = way.getDistanceFromOrigin();
    // The next step divides by the span, which is zero when the bobs meet.
    if (span <= 1.0f)
        return;
    // The way turned by a right angle and cut to 6 px: for (100, 0) this is (0, 6).
    const Point side = Point(-way.y, way.x) * (6.0f / span);
    Path spring;
    spring.startNewSubPath(from);
    for (int corner = 1; corner <= corners; ++corner)
        spring.lineTo(from + way * ((float) corner / (corners + 1)) + side * (corner % 2 == 1 ? -1.0f : 1.0f));
    spring.lineTo(bob(1));
    luminousPath(g, spring, lavender);
}

void View::drawEnergies(Graphics& g) const
{
    const Rectangle<float> frame = RoomMap(area).frame();
    Rectangle<float> panel = inset(frame.withTop(std::max(frame.getBottom() - 48.0f, frame.getY())), 66.0f, 1.0f);
    const Rectangle<float> head = panel.removeFromTop(15.0f);
    const auto [together, against] = coupledRates(settings());
    // The rates are angular, so a full turn divides them into cycles per second.
    const auto hertz = [](double rate) { return String(rate / fullTurn, 3) + " Hz"; };
    caption(g, "SMALL-ANGLE MODES", head, pale, 9.0f, true);
    caption(g, "In phase " + hertz(together) + "  /  Anti-phase " + hertz(against), head, ivory, 10.0f, false,
            Justification::centredRight);

    const auto [left, right, spring] = energies(settings(), picture.state);
    const Rectangle<float> labels = panel.removeFromBottom(17.0f);
    caption(g, "LEFT  " + String(left, 2), labels, gold, 11.0f, false);
    caption(g, "SPRING  " + String(spring, 2) + " J/kg", labels, lavender, 11.0f, false, Justification::centred);
    caption(g, "RIGHT  " + String(right, 2), labels, teal, 11.0f, false, Justification::centredRight);

    drawBox(g, panel, 3.0f, pale.withAlpha(0.12f));
    // The width is kept because each removeFromLeft() below narrows the panel, while the shares
    // refer to the whole bar.
    const float total = left + spring + right, width = panel.getWidth();
    // Without energy the shares would divide by zero, so the bar stays empty.
    if (total <= 0.0001f)
        return;
    // Braces evaluate from left to right, so the right pendulum gets what the other two leave,
    // without a gap from rounding. Energies of 1, 1 and 2 on 200 px give 50, 50 and 100 px.
    const std::pair<Colour, Rectangle<float>> shares[] = { { gold, panel.removeFromLeft(width * left / total) },
                                                           { lavender, panel.removeFromLeft(width * spring / total) },
                                                           { teal, panel } };
    for (const auto& [colour, share] : shares)
    {
        g.setColour(colour.withAlpha(0.83f));
        g.fillRect(share);
    }
}

std::optional<Grip> View::pressCoupled(const juce::MouseEvent& event) const
{
    // There are always two pendulums here, so the gesture that takes one away is swallowed.
    if (takesAway(event))
        return {};
    return nearestOf(event.position, 30.0f, { { bob(0), hold(dragPendulum) }, { bob(1), hold(dragPendulum + 1) } });
}
} // namespace kelmo::mechanics
