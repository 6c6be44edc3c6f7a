// The detector as one sees it along the field, with the tracks of the last twelve particles and what they tell.
#include "rooms/Spectrometer.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::spectrometer
{
namespace
{
using namespace hues;

// ---- Controls

constexpr ControlRow controls[] = {
    choice("magnetSpecies", "Particle")
        .help("Inject one particle or compare an electron and a positron at equal transverse momentum."),
    fader("magnetField", "Magnetic field (T)")
        .help("Reverse the field to reverse the curvature of new tracks. Zero gives a straight line."),
    fader("magnetMomentum", "Momentum (MeV/c)")
        .help("Set initial transverse momentum. Higher momentum bends less for the same field and charge."),
    fader("magnetHeading", "Heading (deg clockwise)")
        .help("Default heading for the centre injector. MIDI notes rotate the heading about middle C."),
    fader("magnetSweep", "Trace speed (m/s)")
        .help("Set the presentation speed along the track. The magnetic curvature is independent of this speed."),
    button("magnetInject", "Inject from centre").gesture(mainGesture)
        .help("Launch from the detector centre. You can also drag out a direction at any point inside the detector."),
};
// Every id here has to match one in controls. A row without ids only adds height between groups.
constexpr LayoutRow rows[] = {
    { 45, { "magnetSpecies" } },      { 7 },
    { 36, { "magnetField" } },
    { 36, { "magnetMomentum" } },
    { 36, { "magnetHeading" } },
    { 36, { "magnetSweep" } },
    { 27, { "magnetInject" } },       { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour particles[] = { Colour(0xff8bdfef), Colour(0xfff3a8c0), lavender, gold };    // by species

// Angles run clockwise on the screen because y grows downwards there: 90 degrees gives (0, 1),
// which screen() places below the centre.
Vec directionOf(float degrees)
{
    const float angle = juce::degreesToRadians(degrees);
    return { std::cos(angle), std::sin(angle) };
}

// The field marks and detector layers belong to the still picture, tracks and readings to the
// moving one. Places are kept in metres from the detector centre and become pixels only through
// screen(), so resizing the window needs no change to any stored place.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    // The marks and their tint in paintStill() follow the sign of the field alone. Going from a
    // weak to a strong field of the same sign therefore leaves this value, and the still picture,
    // as they are.
    float stillDependsOn() const override { return (float) fieldSign(); }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag from any point inside the detector to choose a launch heading. The tracker fits a circle after three "
               "distinct layer hits.";
    }

private:
    struct Throw                               // metres
    {
        Vec from;
        Vec to;
    };

    Rectangle<float> detector() const;
    // The outermost layer fills the detector square, so half its width stands for layers[edge]
    // metres. If that were 0.8 m in a 400 px square, a metre would be 250 px. An empty detector
    // gives 0.
    float metre() const { return 0.5f * detector().getWidth() / (float) layers[edge]; }    // in px
    Point screen(Vec place) const { return detector().getCentre() + Point(place.x, place.y) * metre(); }
    // Inverse of screen(). It divides by metre(), so the detector must not be empty; press()
    // checks that before it calls here.
    Vec placeUnder(Point mouse) const
    {
        const Point way = (mouse - detector().getCentre()) / metre();
        return { way.x, way.y };
    }
    Rectangle<float> tracker() const;

    // Fields weaker than weakestField count as none. The marks, the badge and the reading in tesla
    // all ask here, so they agree on when the field is off.
    int fieldSign() const
    {
        const float field = picture.settings.field;
        return std::abs(field) < weakestField ? 0 : field > 0.0f ? 1 : -1;
    }
    void drawField(Graphics&) const;
    void drawLayers(Graphics&) const;
    void drawTrack(Graphics&, const Track&) const;
    void drawThrow(Graphics&) const;
    void drawHits(Graphics&) const;
    void drawReadings(Graphics&) const;

    // Holds a value only during a drag: press() sets it, the grip's callbacks change and clear it,
    // and drawThrow() shows it.
    std::optional<Throw> aim;
};

// In an area of 1000 by 600 px the free space is 668 by 475, and the smaller side less 24 gives a
// square of 451 px. Those 24 px leave at least 12 on each side for the ticks of drawLayers(),
// which reach 10 px beyond the rim.
Rectangle<float> View::detector() const
{
    Rectangle<float> space = area.withTrimmedTop(79.0f).withTrimmedBottom(46.0f).withTrimmedLeft(21.0f);
    // Ends the space 21 px before 71 % of the width, where tracker() begins. The lower bound keeps
    // a very narrow area from giving a negative width.
    space.setWidth(std::max(0.71f * area.getWidth() - 42.0f, 0.0f));
    const float side = std::max(std::min(space.getWidth(), space.getHeight()) - 24.0f, 0.0f);
    return space.withSizeKeepingCentre(side, side);
}

Rectangle<float> View::tracker() const
{
    return area.withTrimmedLeft(0.71f * area.getWidth()).withTrimmedRight(20.0f).withTrimmedTop(101.0f)
               .withTrimmedBottom(54.0f);
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, detector().getCentre(),
              { .title = "Magnetic Spectrometer", .accent = teal, .subject = "PARTICLE DETECTION",
                .hint = "Drag inside the detector to inject",
                .inner = 0xff102831, .outer = 0xff0e121a, .edge = teal.withAlpha(0.23f) });
    drawNote(g, area, "p = 299.792 |q/e| |B| r", gold);

    drawBox(g, tracker(), 10.0f, Colour(0xff121b25), teal.withAlpha(0.15f));
    // A small window can leave no room for the detector; the tracker box is still drawn, but
    // nothing that needs a radius.
    if (detector().isEmpty())
        return;
    drawField(g);
    drawLayers(g);
}

// A dot is an arrow's head that comes towards us, a cross its feathers when it goes.
void drawFieldMark(Graphics& g, Point place, int sign)
{
    if (sign >= 0)
    {
        // These sizes are diameters, while disc() takes a radius. With no field the dot shrinks
        // from 2.2 to 1.3 px, so it doesn't read as an arrow's head.
        const float size = sign == 0 ? 1.3f : 2.2f;
        disc(g, place, 0.5f * size);
        return;
    }
    for (const float slope : { 1.3f, -1.3f })
        g.drawLine({ place - Point(1.3f, slope), place + Point(1.3f, slope) }, 0.75f);
}

void View::drawField(Graphics& g) const
{
    // This local name hides the helper disc() inside this method, so dots have to be drawn through
    // drawFieldMark().
    const Rectangle<float> disc = detector();
    const Point centre = disc.getCentre();
    const float radius = 0.5f * disc.getWidth();
    g.setGradientFill({ Colour(0xff132936), centre, Colour(0xff101822), { disc.getRight(), centre.y }, true });
    g.fillEllipse(disc);
    g.setColour(teal.withAlpha(0.1f));
    g.drawLine(disc.getX(), centre.y, disc.getRight(), centre.y, 1.0f);
    g.drawLine(centre.x, disc.getY(), centre.x, disc.getBottom(), 1.0f);

    g.setColour(teal.withAlpha(fieldSign() == 0 ? 0.11f : 0.2f));
    // A grid of 13 by 13 with a seventh of the radius between marks, cut to a circle. The limit of
    // 0.94 is 6.58 steps: (6, 2) lies 6.32 steps out and is drawn, (6, 3) lies 6.71 out and is
    // not.
    for (int row = -6; row <= 6; ++row)
        for (int column = -6; column <= 6; ++column)
        {
            const Point place = centre + Point((float) column, (float) row) * (radius / 7.0f);
            if (place.getDistanceFrom(centre) <= 0.94f * radius)
                drawFieldMark(g, place, fieldSign());
        }
}

void View::drawLayers(Graphics& g) const
{
    const Point centre = detector().getCentre();
    const auto layer = [&](double radius, float alpha, float width)
    {
        g.setColour(teal.withAlpha(alpha));
        ring(g, centre, (float) radius * metre(), width);
    };
    // Each layer is drawn twice, first as a broad faint band and then as a thin bright line on
    // top. The edge gets stronger values, so the loop stops before it.
    for (int inner = 0; inner < edge; ++inner)
    {
        layer(layers[inner], 0.08f, 5.0f);
        layer(layers[inner], 0.39f, 0.85f);
    }
    layer(layers[edge], 0.11f, 7.0f);
    layer(layers[edge], 0.79f, 1.55f);

    const float rim = 0.5f * detector().getWidth();
    // Ticks stand 6 degrees apart and every fifth is long, which marks each 30 degrees. They start
    // at 0 degrees on the right and run clockwise, like the heading.
    for (int tick = 0; tick < 60; ++tick)
    {
        const bool isLong = tick % 5 == 0;
        const Vec way = directionOf(6.0f * (float) tick);
        const Point direction(way.x, way.y);
        g.setColour(teal.withAlpha(isLong ? 0.64f : 0.21f));
        g.drawLine({ centre + direction * (rim + 3.0f), centre + direction * (rim + (isLong ? 10.0f : 6.0f)) }, 1.0f);
    }
}

// ---- What moves

void View::paint(Graphics& g) const
{
    // Indexed by sign + 1, so the order has to stay negative, none, positive.
    const char* const directions[] = { "-Z  INTO PLANE", "FIELD OFF", "+Z  OUT OF PLANE" };
    const int sign = fieldSign();
    drawBadge(g, area, directions[sign + 1], sign == 0 ? pale : teal);
    const double field = sign == 0 ? 0.0 : picture.settings.field;
    drawReading(g, area, String(field, 3) + " T", ivory);
    drawReadings(g);
    if (detector().isEmpty())
        return;
    // The tracks form a ring in which next is the oldest slot and the one before it the newest.
    // Starting at next draws newer tracks over older ones: with twelve slots and next at 3, the
    // order is 3 to 11, then 0 to 2. A momentum of zero marks a slot that holds no particle.
    const auto& [tracks, next] = picture.state;
    for (std::size_t i = 0; i < tracks.size(); ++i)            // the oldest first
        if (const Track& track = tracks[(i + (std::size_t) next) % tracks.size()]; track.momentum > 0.0f)
            drawTrack(g, track);
    drawThrow(g);
    drawHits(g);
}

void View::drawTrack(Graphics& g, const Track& track) const
{
    const Colour colour = particles[track.species];
    // An afterglow of 2 gives 0.6. From 4.6 on the track stays at 0.08, so an old one remains
    // faintly visible until its slot is used again.
    const float fade = std::max(0.08f, 1.0f - (float) track.afterglow / 5.0f);
    // Longer and more strongly bent tracks need more straight pieces to look round. A curvature of
    // 2 over 0.5 m gives (25 + 32) * 0.5, so 28 pieces; the limits keep short tracks smooth and
    // long ones cheap.
    const int pieces = std::clamp((int) ((25.0 + 16.0 * std::abs(track.curvature)) * track.travelled), 8, 120);
    Path arc;
    arc.startNewSubPath(screen(track.start));
    for (int piece = 1; piece <= pieces; ++piece)
        arc.lineTo(screen(position(track, track.travelled * piece / pieces)));
    // Painted from wide and faint to narrow and bright, so the core ends up on top of its glow.
    constexpr struct { float alpha, width; } strokes[] = { { 0.13f, 8.0f }, { 0.32f, 3.4f }, { 0.96f, 1.4f } };
    for (const auto& [alpha, width] : strokes)
    {
        g.setColour(colour.withAlpha(alpha * fade));
        g.strokePath(arc, juce::PathStrokeType(width));
    }

    g.setColour(colour.withAlpha(0.9f * fade));
    for (const Hit& hit : track.passed())
    {
        const Point place = screen(position(track, hit.distance));
        ring(g, place, 4.1f, 1.15f);
        disc(g, place, 1.45f);
    }
    // The head is lit only in flight; once the whole length is travelled the arc stands alone.
    if (track.travelled < track.length)
        light(g, screen(position(track, track.travelled)), colour, 3.15f);
}

void View::drawThrow(Graphics& g) const
{
    if (!aim)
        return;
    g.setColour(gold.withAlpha(0.88f));
    g.drawArrow({ screen(aim->from), screen(aim->to) }, 1.25f, 7.0f, 10.0f);
    ring(g, screen(aim->from), 5.0f, 1.2f);
}

void View::drawHits(Graphics& g) const
{
    eachFlash(Room::card.events, 480.0, [&](const Flash& flash, float age)
    {
        // A fit flashes gold, other contacts teal. At age 0.5 the ring has grown from 5 to 14.5 px
        // and its alpha has halved to 0.33.
        g.setColour((flash.contact == Contact::magnetFit ? gold : teal).withAlpha(0.66f * (1.0f - age)));
        // Flash positions are scaled by mapScale; dividing by it brings back the metres that
        // screen() expects.
        ring(g, screen(flash.position * (1.0f / mapScale)), 5.0f + 19.0f * age, 1.2f);
    });
}

// Of the latest particle.
void View::drawReadings(Graphics& g) const
{
    const auto& [tracks, next] = picture.state;
    // The size is added before 1 is taken off because the index is unsigned: with next at 0 and
    // twelve slots this gives 11, where 0 - 1 would wrap round to a huge number.
    const Track& track = tracks[((std::size_t) next + tracks.size() - 1) % tracks.size()];
    const bool exists = track.momentum > 0.0f;
    const double radius = measuredRadius(track);
    // Takes the field from the track, not from the settings, so moving the fader later doesn't
    // alter the result for a particle already launched. The absolute value drops the signs of
    // charge and field, which only decide the way it bends.
    const double momentum = std::abs(species[track.species].charge * track.field) * bending * radius;
    const bool isComplete = track.hitsPassed == track.hitCount;
    // Only a finished track that exits has the edge among its passed hits: 7 of 7 then shows as 6,
    // while 5 of 7 stays 5.
    const int hits = track.hitsPassed - (track.exits && isComplete ? 1 : 0);    // the edge measures nothing
    // The order of the tests matters: an empty slot has no flight to judge, so it must be caught
    // before the lengths are compared.
    const char* const status = !exists                          ? "Awaiting injection"
                               : track.travelled < track.length ? "Tracking"
                               : track.exits                    ? "Exited detector"
                                                                : "Arc complete";
    const Colour colour = exists ? particles[track.species] : pale;
    const struct { const char* name; String value; Colour colour; bool isKnown; } readings[] = {
        { "Last particle", speciesNames[track.species], colour, exists },
        { "Injected momentum", String(track.momentum, 1) + " MeV/c", ivory, exists },
        { "Fitted radius", String(radius, 3) + " m", teal, radius > 0.0 },
        { "Reconstructed momentum", String(momentum, 1) + " MeV/c", gold, radius > 0.0 },
        { "Tracking hits", String(hits), ivory, exists },
        { "Status", status, colour, true },
    };

    Rectangle<float> panel = inset(tracker(), 13.0f, 13.0f);
    caption(g, "TRACKER", panel.removeFromTop(22.0f), teal, 10.6f, true);
    panel.removeFromTop(8.0f);
    // Six readings share the height, up to 51 px each: 300 px give 43.8. Below 39 px the two
    // captions of 16 and 23 no longer fit in full.
    const float pitch = std::min(panel.getHeight() / 6.85f, 51.0f);
    for (const auto& reading : readings)
    {
        Rectangle<float> lines = panel.removeFromTop(pitch);
        caption(g, reading.name, lines.removeFromTop(16.0f), pale, 10.8f, false);
        caption(g, reading.isKnown ? reading.value : "-", lines.removeFromTop(23.0f), reading.colour, 16.0f, true);
    }
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (!event.mods.isLeftButtonDown() || detector().isEmpty())
        return {};
    const Vec from = placeUnder(event.position);
    // Only the start of a throw is bound to this distance from the centre, in metres; the drag may
    // end anywhere.
    if (length(from) >= 0.778f)
        return {};
    aim = { from, from };
    // The released callback still reads aim->from, so the aim is cleared in ended and not before.
    // The callbacks hold this, so the view has to outlive the grip.
    return Grip {
        .moved = [this](Point mouse) { aim->to = placeUnder(mouse); },
        .released = [this](Point mouse)
        {
            const Vec way = placeUnder(mouse) - aim->from;
            // A plain click or a drag of up to 0.025 m has no clear direction and takes the
            // heading from the fader. A longer one gives direction only: (0.3, 0.4) becomes (0.6,
            // 0.8), and its length is dropped.
            post(ActionKind::launchSpectrometer, aim->from,
                 length(way) > 0.025f ? unit(way) : directionOf(picture.settings.heading));
        },
        .ended = [this] { aim.reset(); },
        .aims = true,
    };
}
} // namespace

const RoomPage& Room::page()
{
    // Static, so the reference handed out stays valid after the call.
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::spectrometer
