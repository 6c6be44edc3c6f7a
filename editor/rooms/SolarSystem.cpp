// The orbits around the Sun with their gates, and at the right the moons of one planet from nearby.
#include "rooms/SolarSystem.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::solar
{
namespace
{
using namespace hues;

// ---- Controls

constexpr RoomTab tabs[] = {
    { "Orbit", "Show orbital timing and crossing controls." },
    { "Notes", "Assign pitches to individual planets and moons." },
};
// The 4 must agree with body.show(4) in bind(), or the list would name one body while the fader
// edits another.
constexpr const char* noteOfJupiter = "solarNote4";    // first; "Celestial body" points the fader at the others

constexpr ControlRow controls[] = {
    choice("solarFocus", "Inspect planet"),
    choice("solarClock", "Time mapping")
        .help("Musical compresses period differences. Sidereal ratios uses one shared clock of 24 simulated Earth days "
              "per second at 1x."),
    choice("solarMoonMode", "Moon crossings")
        .help("Play moon crossings for the inspected planet, all systems, or none."),
    fader("solarSpeed", "Orbital speed"),
    fader("solarGate", "Planet gate angle"),
    fader("solarMoonGate", "Moon gate angle"),
    toggle("solarDiameter", "Both ends of each gate")
        .help("Extend both gates into diameters for two crossings per revolution."),

    selector("solarBody", "Celestial body").help("Choose which planet or moon the orbital note control edits."),
    noteFader(noteOfJupiter, "Orbital note")
        .help("Assign the note played at this body's gate crossing. Off mutes the body. Auto follows the root key."),
};
// The gaps carry a tab like the controls they follow. A row moved to the other tab must take its
// gap along.
constexpr LayoutRow rows[] = {
    { 45, { "solarFocus" }, onTab<0> },       { 7, {}, onTab<0> },
    { 45, { "solarClock" }, onTab<0> },       { 7, {}, onTab<0> },
    { 45, { "solarMoonMode" }, onTab<0> },    { 7, {}, onTab<0> },
    { 36, { "solarSpeed" }, onTab<0> },
    { 36, { "solarGate" }, onTab<0> },
    { 36, { "solarMoonGate" }, onTab<0> },    { 5, {}, onTab<0> },
    { 27, { "solarDiameter" }, onTab<0> },    { 6, {}, onTab<0> },
    eventSwitches(Room::card.events, onTab<0>),

    { 45, { "solarBody" }, onTab<1> },        { 7, {}, onTab<1> },
    { 36, { noteOfJupiter }, onTab<1> },
};

// Fills the list of bodies and lets it steer the one note fader. The callback keeps references to
// two controls of the editor, so it relies on them living as long as it can be called.
void bind(Editor& editor)
{
    Choice& body = editor.choice("solarBody");
    Fader& note = editor.fader(noteOfJupiter);
    const auto list = [&](const char* heading, Labels names)
    {
        body.box.addSectionHeading(heading);
        // Headings are not counted as items, so the numbers run on from planets to moons: the
        // eight planets get 1 to 8 and the first moon 9. They start at 1 because a combo box
        // reserves 0 for no selection.
        for (const char* name : names)
            body.box.addItem(name, body.box.getNumItems() + 1);
    };
    list("Planets", planetNames);
    list("Moons", moonNames);
    // Set before onChange is assigned, since the fader is already attached to this body's note.
    body.show(4);
    body.onChange = [&body, &note]
    {
        // With nothing chosen the fader keeps its last body. The position in the list becomes the
        // number in the parameter's name, so planets and moons must stay in the order of those
        // parameters.
        if (body.chosen() >= 0)
            note.attach("solarNote" + String(body.chosen()));
    };
    note.readout.setTooltip(utf8("Enter MIDI 0–127, -1 for Auto or -2 for Off."));
}

// ---- The picture

struct Look
{
    juce::uint32 colour;
    float radius;                              // px
};
// In the order of the planets, as looks and planets are read with the same index.
constexpr Look looks[] = { { 0xffbfb2a5, 4.2f },  { 0xffedbe7b, 5.7f }, { 0xff72caff, 6.0f }, { 0xffef846d, 4.9f },
                           { 0xffe8b58d, 11.0f }, { 0xfff6d18f, 9.5f }, { 0xff95e0d8, 7.6f }, { 0xff839dff, 7.6f } };
// A missing entry would make the loops over the planets read past the end of the table.
static_assert(std::size(looks) == planetCount);

// onMap adds it to every place and paint passes it to drawFlashes. Both must use the same shift,
// or the flashes would appear beside their planets.
constexpr Point mapShift { -72.0f, 0.0f };     // makes room for the moons at the right
constexpr float detailScale = 64.0f;           // px for a unit of the moons' orbits there
constexpr std::size_t saturn = 5;

// The orbits are part of the still picture, while the gates, bodies and detail panel are drawn in
// paint. Painting and mouse share placeOf, onMap and detailCentre, so what is seen and what can be
// clicked stay in the same place.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    // Packs the two settings that paintStill reads into one number without collisions: planet 5
    // gives 5.0 with compressed periods and 5.5 with sidereal ones. Another setting used in the
    // still picture must change this number too.
    float stillDependsOn() const override
    {
        return (float) picture.settings.focus + (picture.settings.sidereal ? 0.5f : 0.0f);
    }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Select a planet by clicking it. Drag in the orbit map to turn the solar gate, or in the moon detail to "
               "turn the local gate.";
    }

private:
    std::size_t focus() const { return (std::size_t) picture.settings.focus; }
    Point onMap(Vec place) const { return RoomMap(area).toScreen(place) + mapShift; }
    Point placeOf(std::size_t planet) const
    {
        // The same displayAxis as in drawOrbits, which keeps the planet on its drawn ellipse.
        return onMap(pointOf(planets[planet], picture.state.planets[planet], displayAxis(planets[planet])));
    }
    // The panel reaches 91 px to each side, which leaves 21 px to the right edge.
    Point detailCentre() const { return { area.getWidth() - 112.0f, 0.34f * area.getHeight() }; }
    void drawStars(Graphics&) const;
    void drawOrbits(Graphics&) const;
    void drawGate(Graphics&, Point centre, float length, float degrees, Colour) const;
    void drawPlanet(Graphics&, std::size_t) const;
    void drawMoons(Graphics&, std::size_t planet) const;
    void drawDetail(Graphics&) const;
    void drawDetailTexts(Graphics&, Rectangle<float> panel, bool hasMoons) const;
};

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, RoomMap(area).toScreen({ -0.6f, 0.0f }),
              { .title = "Solar System", .accent = gold, .subject = "ORBITAL MECHANICS",
                .hint = "Click a planet   /   Drag to turn either gate",
                .inner = 0xff172642, .outer = 0xff090d1b, .edge = Colour(0xff394062) });
    drawFormula(g, area, "M = E − e sin E");
    drawNote(g, area, picture.settings.sidereal ? "Sidereal time ratios" : "Compressed musical periods", gold, false);
    drawStars(g);
    drawOrbits(g);
}

// The same stars every time: multiples of one prime, counted round another, look scattered.
void View::drawStars(Graphics& g) const
{
    for (int star = 0; star < 112; ++star)
    {
        // Star 1 gives 552 / 997 and 490 / 991, a little right of the middle and about half way
        // down. Both moduli are larger than the number of stars, so no two share a column or a
        // row.
        const float x = (float) ((521 * star + 31) % 997) / 997.0f, y = (float) ((419 * star + 71) % 991) / 991.0f;
        const bool isBright = star % 9 == 0;
        const float size = isBright ? 1.8f : 0.96f;
        g.setColour(pale.withAlpha(isBright ? 0.42f : 0.18f));
        // Keeps 18 px free at the sides, 67 at the top and 57 at the bottom.
        disc(g, { x * (area.getWidth() - 36.0f) + 18.0f, y * (area.getHeight() - 124.0f) + 67.0f }, 0.5f * size);
    }
}

void View::drawOrbits(Graphics& g) const
{
    constexpr int corners = 128;
    for (std::size_t i = 0; i < planetCount; ++i)
    {
        Path orbit;
        orbit.startNewSubPath(onMap(onEllipse(planets[i], 0.0, displayAxis(planets[i]))));
        // Stops one corner short of the full turn, because closing the path draws the last side
        // back to the start.
        for (int corner = 1; corner < corners; ++corner)
            orbit.lineTo(onMap(onEllipse(planets[i], (double) corner / corners, displayAxis(planets[i]))));
        orbit.closeSubPath();
        g.setColour(Colour(looks[i].colour).withAlpha(i == focus() ? 0.64f : 0.23f));
        g.strokePath(orbit, juce::PathStrokeType(i == focus() ? 1.26f : 0.8f));
    }
}

void View::paint(Graphics& g) const
{
    // The order sets what covers what: the sun hides the start of its gate, the planets lie over
    // the gate, and the detail panel comes last, over everything in the map.
    const Point sun = onMap({});
    drawGate(g, sun, 2.76f * RoomMap(area).scale, picture.settings.gate, gold);
    light(g, sun, Colour(0xffffa446), 12.0f);
    for (std::size_t i = 0; i < planetCount; ++i)
        drawPlanet(g, i);
    drawFlashes(g, mapShift);
    drawDetail(g);
}

// The dot at its end is what one drags, wherever in the map one takes hold.
void View::drawGate(Graphics& g, Point centre, float length, float degrees, Colour colour) const
{
    // Angles grow counterclockwise from the right, but y grows downwards, hence the minus. A
    // length of 100 at 90 degrees ends 100 px above the centre. angleAround() must stay the
    // reverse of this.
    const Point end = Point(length, 0.0f).rotatedAboutOrigin(-juce::degreesToRadians(degrees));
    Path gate;
    // For a diameter the line starts at the opposite point, yet the dot stays at one end, so the
    // angle can still be read.
    gate.startNewSubPath(picture.settings.diameter ? centre - end : centre);
    gate.lineTo(centre + end);
    luminousPath(g, gate, colour);
    g.setColour(colour);
    disc(g, centre + end, 3.0f);
}

void View::drawPlanet(Graphics& g, std::size_t i) const
{
    const Colour colour(looks[i].colour);
    const float radius = looks[i].radius;
    const Point place = placeOf(i);
    // Moons and rings come before the planet's own light, so that it lies over them.
    if (picture.settings.hearsMoonsOf((int) i))
        drawMoons(g, i);
    if (i == saturn)
    {
        Path rings;
        rings.addEllipse(Rectangle<float>(31.0f, 12.0f).withCentre(place));
        g.setColour(colour.withAlpha(0.75f));
        // Tilted around the planet's centre, not around the corner of the view, or the rings would
        // drift away from it.
        g.strokePath(rings, juce::PathStrokeType(2.0f), juce::AffineTransform::rotation(-0.24f, place.x, place.y));
    }
    light(g, place, colour, 0.69f * radius);
    if (i != focus())
        return;
    g.setColour(colour.withAlpha(0.7f));
    ring(g, place, radius + 4.0f, 1.0f);
    caption(g, planets[i].name, { place.x - 46.0f, place.y - radius - 21.5f, 92.0f, 19.0f }, ivory, 11.0f, true,
            Justification::centred);
}

void View::drawMoons(Graphics& g, std::size_t planet) const
{
    const Point centre = placeOf(planet);
    const float scale = moonScale * RoomMap(area).scale;
    for (std::size_t j = 0; j < moonCount; ++j)
    {
        if (moons[j].parent != (int) planet)
            continue;
        const Vec place = moonPoint(j, picture.state.moons[j]) * scale;
        g.setColour(teal.withAlpha(0.32f));
        ring(g, centre, moonRadius(j) * scale, 0.65f);
        g.setColour(teal);
        disc(g, centre.translated(place.x, place.y), 1.48f);
    }
    drawGate(g, centre, 1.03f * scale, picture.settings.moonGate, teal.withAlpha(0.46f));
}

void View::drawDetail(Graphics& g) const
{
    const Point centre = detailCentre();
    const Rectangle<float> panel(centre.x - 91.0f, centre.y - 83.5f, 182.0f, 213.0f);
    drawBox(g, panel, 12.0f, Colour(0xff10182a).withAlpha(0.95f), Colour(0xff374361));

    bool hasMoons = false;
    for (std::size_t j = 0; j < moonCount; ++j)
    {
        // The orbits are shown for the inspected planet even when moon events are hidden; in that
        // case just the gate is left out.
        if (moons[j].parent != picture.settings.focus)
            continue;
        hasMoons = true;
        const Vec place = moonPoint(j, picture.state.moons[j]) * detailScale;
        g.setColour(teal.withAlpha(0.26f));
        ring(g, centre, moonRadius(j) * detailScale, 1.0f);
        light(g, centre.translated(place.x, place.y), teal, 2.6f);
    }
    if (hasMoons && picture.settings.moonScope != MoonScope::hidden)
        drawGate(g, centre, 68.0f, picture.settings.moonGate, teal);
    light(g, centre, Colour(looks[focus()].colour), 9.0f);
    drawDetailTexts(g, panel, hasMoons);
}

void View::drawDetailTexts(Graphics& g, Rectangle<float> panel, bool hasMoons) const
{
    const Planet& planet = planets[focus()];
    Rectangle<float> text = inset(panel, 10.0f, 7.0f);
    Rectangle<float> top = text.removeFromTop(22.0f);
    // The note takes its 49 px first, and the name gets what remains of the line.
    caption(g, noteName(picture.settings.notes[focus()]), top.removeFromRight(49.0f), pale, 11.5f, true,
            Justification::centredRight);
    caption(g, planet.name, top, Colour(looks[focus()].colour), 15.0f, true);

    // Skips the drawing. The dot of the gate can reach 83.5 + 68 + 3 = 154.5 px below the panel's
    // top, and the text starts at 7 + 22 + 135 = 164.
    text.removeFromTop(135.0f);
    caption(g, String(planet.axis, 2) + " au   /   " + String(planet.period, 2) + " yr", text.removeFromTop(16.0f), ivory,
            11.8f, false);
    const bool isHidden = picture.settings.moonScope == MoonScope::hidden;
    caption(g, !hasMoons ? "No natural moons" : isHidden ? "Moon events off" : "Local moon gate",
            text.removeFromTop(16.0f), pale, 10.5f, false);
}

// ---- The mouse

// The angle of the mouse around a place, for a gate; too close to it there is none.
std::function<std::optional<Vec>(Point)> angleAround(Point centre)
{
    return [centre](Point mouse) -> std::optional<Vec>
    {
        // Near the centre a movement of one pixel would swing the angle widely.
        if (mouse.getDistanceFrom(centre) <= 8.0f)
            return {};
        // Straight above the centre gives 90 degrees and straight below -90, as atan2 covers -180
        // to 180. The second value is unused, since these grips name a parameter for x alone.
        return Vec { juce::radiansToDegrees(std::atan2(centre.y - mouse.y, mouse.x - centre.x)), 0.0f };
    };
}

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Point mouse = event.position;
    if (!event.mods.isLeftButtonDown())
        return {};
    // Tested before the map, so the panel wins where the two overlap. The 76 px take in the whole
    // gate of 68 px with its dot.
    if (mouse.getDistanceFrom(detailCentre()) <= 76.0f)
        return Grip { .x = "solarMoonGate", .valueAt = angleAround(detailCentre()), .jumps = true };
    if (!RoomMap(area).frame().expanded(12.0f).contains(mouse))
        return {};
    // A press within 7 px of a planet's edge selects it and returns no grip, so the gate does not
    // turn by accident. Where planets overlap, the first in the table is taken.
    for (std::size_t i = 0; i < planetCount; ++i)
        if (mouse.getDistanceFrom(placeOf(i)) <= looks[i].radius + 7.0f)
        {
            set("solarFocus", (float) i);
            return {};
        }
    return Grip { .x = "solarGate", .valueAt = angleAround(onMap({})), .jumps = true };
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>, .tabs = tabs,
                                     .bind = bind };
    return page;
}
} // namespace kelmo::solar
