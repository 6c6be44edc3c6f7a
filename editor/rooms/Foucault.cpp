// The floor below the pendulum with its pegs and its gate, and the globe that turns it.
#include "rooms/Foucault.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::foucault
{
namespace
{
using namespace hues;

// ---- Controls

template <int hundredths> float degrees(const Editor&) { return 0.01f * hundredths; }

// The four place buttons own no value: each writes the latitude of the fader above them. Their
// template argument counts hundredths of a degree, so degrees<4885> gives 48.85 and degrees<-9000>
// gives -90.
constexpr ControlRow controls[] = {
    fader("foucaultLatitude", "Latitude (°)")
        .help("Choose the geographic latitude. Moving between hemispheres reverses the floor-relative precession."),
    button("foucaultNorth", "N. pole").writes("foucaultLatitude", degrees<9000>).help("Set the latitude to N. pole."),
    button("foucaultParis", "Paris").writes("foucaultLatitude", degrees<4885>).help("Set the latitude to Paris."),
    button("foucaultEquator", "Equator").writes("foucaultLatitude", degrees<0>).help("Set the latitude to Equator."),
    button("foucaultSouth", "S. pole").writes("foucaultLatitude", degrees<-9000>).help("Set the latitude to S. pole."),
    fader("foucaultLength", "Cable length (m)")
        .help("The small-angle swing period is 2 pi times the square root of length over g."),
    fader("foucaultLapseRate", "Precession hours / s")
        .help("Hours of precession per playback second with time lapse on. The swing uses its own playback multiplier."),
    fader("foucaultSwingSpeed", "Swing speed")
        .help("Scale the speed of the pendulum swing independently from the Earth's time lapse."),
    fader("foucaultHeading", "Bearing")
        .help("Compass bearing of the bob when released. North is 0 degrees and east is +90 degrees."),
    fader("foucaultGate", "Floor gate")
        .help("A note plays when the plane of oscillation crosses this two-sided compass bearing."),
    fader("foucaultAmplitude", "Swing angle")
        .help("Starting angular deflection in degrees. The bob can strike a peg with a swing of at least 7.5 degrees."),
    fader("foucaultPegs", "Pegs").help("Number of evenly spaced virtual pegs. Set zero for an empty floor ring."),
    button("foucaultRelease", "Release bob").gesture(mainGesture)
        .help("Release the pendulum at the selected angle. MIDI pitch changes bearing and MIDI velocity scales the "
              "deflection."),
    toggle("foucaultLapse", "Time lapse")
        .help("Use separate educational time scales so the swing and the much slower terrestrial precession can be seen "
              "together."),
};
// These names repeat the ones in controls, and press() uses several of them as well, so a renamed
// control has to be changed in each place.
constexpr LayoutRow rows[] = {
    { 36, { "foucaultLatitude" } },                  { 3 },
    { 24, { "foucaultNorth", "foucaultParis", "foucaultEquator", "foucaultSouth" }, nullptr, 4 }, { 5 },
    { 36, { "foucaultLength" } },
    { 36, { "foucaultLapseRate" } },
    { 36, { "foucaultSwingSpeed" } },
    { 36, { "foucaultHeading", "foucaultGate" } },
    { 36, { "foucaultAmplitude", "foucaultPegs" } }, { 5 },
    { 25, { "foucaultRelease", "foucaultLapse" } },  { 5 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour warm(0xffffd292), cool(0xff94ece4), grey(0xff9bacbd), dark(0xff101821);
// The gate handles lie well inside the rim, where a press would also count as one on the floor.
// That is why press() has to test them first.
constexpr float gateReach = 0.925f;                    // share of the floor's radius

// Settings hold bearings in degrees, while compass() and the headings in the state count in turns,
// so each use of a setting divides by 360. Places on the floor are shares of its radius, with 1 at
// the rim, until onFloor() turns them into pixels.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    // The hint in paintStill() changes with the time lapse, the one setting read there, so it is
    // given out here as a number. A further setting used in paintStill() has to enter this value
    // too, or the still picture could go stale.
    float stillDependsOn() const override { return picture.settings.lapse ? 1.0f : 0.0f; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Draw the bob away from the centre and release it, move the cyan gate handles, or drag on the Earth to set "
               "the latitude.";
    }

private:
    Rectangle<float> floor() const;
    Rectangle<float> globe() const;
    float radius() const { return 0.5f * floor().getWidth(); }
    // No sign is flipped here, so y grows downwards in a floor place just as on the screen.
    Point onFloor(Vec place) const { return floor().getCentre() + Point(place.x, place.y) * radius(); }
    // The gate is one diameter with a handle at either end. A gate of 30 degrees puts the first at
    // 30 and the opposite one, half a turn on, at 210.
    Point gateHandle(bool opposite) const
    {
        return onFloor(compass(picture.settings.gate / 360.0 + (opposite ? 0.5 : 0.0)) * gateReach);
    }
    // Exchanging the arguments of atan2 and negating y makes up the zero and clockwise the
    // positive sense. A mouse straight right of the centre gives 90, one straight left gives -90.
    double bearingOf(Point mouse) const                // degrees
    {
        const Point way = mouse - floor().getCentre();
        return juce::radiansToDegrees(std::atan2(way.x, -way.y));
    }
    // A swing of widestSwing lands on the rim and half of it at half the radius. The grip in
    // press() does the same sum backwards, so the bob stays under the mouse while it is dragged.
    Vec planned() const                                // where the bob will be released
    {
        return compass(picture.settings.heading / 360.0) * (picture.settings.amplitude / widestSwing);
    }
    // While the mouse holds the bob, the picture follows the settings even if the simulation is
    // still running, so the old swing does not show through the drag.
    bool swings() const { return picture.state.running && !pulled; }

    void drawFloor(Graphics&) const;
    void drawGlobe(Graphics&) const;
    void drawRate(Graphics&) const;
    void drawGate(Graphics&) const;
    void drawPlanes(Graphics&) const;
    void drawPegs(Graphics&) const;
    void drawBob(Graphics&) const;
    void drawEvents(Graphics&) const;
    void drawLatitude(Graphics&) const;
    void drawReadings(Graphics&) const;

    // Set in press() and cleared by the ended callback of the grip, not by the released one, which
    // posts the gesture.
    bool pulled = false;                               // the mouse holds the bob
};

// The largest square that fits the left 65 percent between the margins. An area of 1046 by 765
// leaves 650 by 600, so the side is 600 and the square starts at x = 48. The clamps make a small
// window give an empty square, which the callers test for, instead of a negative size.
Rectangle<float> View::floor() const
{
    const float width = 0.65f * std::max(area.getWidth() - 46.0f, 0.0f), height = std::max(area.getHeight() - 165.0f, 0.0f);
    const float side = std::min(width, height);
    return Rectangle<float>(23.0f, 92.0f, width, height).withSizeKeepingCentre(side, side);
}

// The disc is centred in a right-hand column that takes 33 percent of the width. With a width of
// 1000 and a side of 276, the column is 330 wide and leaves 27 on either side. The side is limited
// by height as well, to keep room for the readings underneath.
Rectangle<float> View::globe() const
{
    const float width = std::max(area.getWidth() - 46.0f, 0.0f), column = 0.33f * width;
    const float side = std::max(std::min(0.47f * (area.getHeight() - 178.0f), column - 24.0f), 0.0f);
    return { 23.0f + width - 0.5f * (column + side), 118.0f, side, side };
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, floor().getCentre(),
              { .title = "Foucault Pendulum", .accent = warm, .subject = "ROTATING EARTH",
                .hint = picture.settings.lapse
                            ? "Independent swing and Earth time scales  /  Drag bob, gate handles or latitude"
                            : "Physical clock  /  Drag bob, gate handles or latitude",
                .inner = 0xff292938, .outer = 0xff101821, .edge = warm.withAlpha(0.21f) });
    drawBadge(g, area, "FLOOR-RELATIVE PRECESSION", grey);
    // Floor and globe shrink to nothing at different window sizes, so each is tested by itself,
    // here and in paint().
    if (!floor().isEmpty())
        drawFloor(g);
    if (!globe().isEmpty())
        drawGlobe(g);
}

void View::drawFloor(Graphics& g) const
{
    const Point centre = floor().getCentre();
    g.setGradientFill({ Colour(0xff292f39), centre, Colour(0xff171e28), { floor().getRight(), centre.y }, true });
    g.fillEllipse(floor());
    // Radii are shares of the floor's radius. The middle ring uses pegRadius, as drawPegs() does,
    // so ring and pegs move together if that constant changes.
    constexpr struct { float radius, alpha, width; } rings[] = {
        { 0.2f, 0.19f, 0.85f },  { 0.41f, 0.19f, 0.85f },  { pegRadius, 0.3f, 0.85f },
        { 0.82f, 0.19f, 0.85f }, { 0.985f, 0.57f, 1.5f },
    };
    for (const auto& circle : rings)
    {
        g.setColour(warm.withAlpha(circle.alpha));
        ring(g, centre, circle.radius * radius(), circle.width);
    }
    // A tick stands every 5 degrees and every sixth is a major one, which makes 30 degrees between
    // the long ticks. They end at the same radius and differ in where they begin.
    for (int tick = 0; tick < 72; ++tick)
    {
        const bool isMajor = tick % 6 == 0;
        const Vec way = compass(tick / 72.0);
        g.setColour(warm.withAlpha(isMajor ? 0.63f : 0.31f));
        g.drawLine({ onFloor(way * (isMajor ? 0.92f : 0.95f)), onFloor(way * 0.975f) }, isMajor ? 1.4f : 0.8f);
    }
    // compass() runs clockwise from north, so quarter turns meet the letters in the order N, E, S,
    // W.
    for (int quarter = 0; quarter < 4; ++quarter)
        caption(g, String::charToString((juce::juce_wchar) "NESW"[quarter]),
                Rectangle<float>(17.0f, 17.0f).withCentre(onFloor(compass(quarter / 4.0) * 0.866f)), warm, 12.0f, true,
                Justification::centred);
}

void View::drawGlobe(Graphics& g) const
{
    const Rectangle<float> disc = globe();
    const Point centre = disc.getCentre();
    const float size = disc.getWidth();
    g.setGradientFill({ Colour(0xff2d6373), centre - Point(0.18f, 0.12f) * size, dark, disc.getBottomRight(), true });
    g.fillEllipse(disc);
    const auto ellipse = [&](Point middle, float width, float height, float alpha, float line)
    {
        g.setColour(cool.withAlpha(alpha));
        g.drawEllipse(Rectangle<float>(width, height).withCentre(middle), line);
    };
    ellipse(centre, size, size, 0.42f, 1.35f);
    // Meridians keep the full height of the disc and lose width, which makes them meet at the
    // poles. The straight line below is the middle one and takes the colour the last ellipse has
    // set.
    for (const float meridian : { 0.32f, 0.66f })
        ellipse(centre, meridian * size, size, 0.42f, 0.8f);
    g.drawLine(centre.x, disc.getY(), centre.x, disc.getBottom(), 0.85f);
    // A parallel shrinks with the cosine of its latitude and moves up with the sine. At 30 degrees
    // it is 0.87 of the disc wide and sits a quarter of the disc above the centre. The flattening
    // of 0.19 makes the rings look slightly tilted.
    for (const float latitude : { -60.0f, -30.0f, 0.0f, 30.0f, 60.0f })
    {
        const float angle = juce::degreesToRadians(latitude), width = size * std::cos(angle);
        ellipse(centre - Point(0.0f, 0.5f * size * std::sin(angle)), width, 0.19f * width, latitude == 0.0f ? 0.39f : 0.24f,
                latitude == 0.0f ? 1.05f : 0.8f);
    }
}

// ---- What moves

void View::paint(Graphics& g) const
{
    // The rate needs neither floor nor globe, so it comes before the tests. On the floor the order
    // is the stacking: the bob covers pegs and planes, and the flashes lie on top.
    drawRate(g);
    if (!floor().isEmpty())
    {
        drawGate(g);
        drawPlanes(g);
        drawPegs(g);
        drawBob(g);
        drawEvents(g);
    }
    if (globe().isEmpty())
        return;
    drawLatitude(g);
    drawReadings(g);
}

void View::drawRate(Graphics& g) const
{
    // The sign gives the sense of rotation and the size gives the rate: 0.03 turns an hour reads
    // as 10.80 °/h CW. Below a millionth of a turn no sense is shown, so a rounding residue at the
    // equator does not pick a side.
    const double turns = turnsPerHour(picture.settings.latitude);
    const char* const sense = std::abs(turns) < 1.0e-6 ? "" : turns > 0.0 ? " CW" : " CCW";
    drawReading(g, area, fixed(360.0 * std::abs(turns), 2) + utf8(" °/h") + sense, cool);
}

void View::drawGate(Graphics& g) const
{
    g.setColour(cool.withAlpha(0.6f));
    drawDashes(g, gateHandle(true), gateHandle(false), 1.2f);
    for (const bool opposite : { false, true })
        ring(g, gateHandle(opposite), 5.0f, 1.4f);
}

// Where it was released, and where it swings now.
void View::drawPlanes(Graphics& g) const
{
    const State& state = picture.state;
    // The reach comes from the state and not from the settings, as the amplitude fader may have
    // moved since the bob was released.
    const float reach = state.amplitude / widestSwing;
    // Without a swing both lines take the planned bearing and coincide. Once it swings, the dashed
    // line stays at the release bearing and the bright one turns away from it.
    const Vec release = swings() ? compass(state.release) * reach : planned();
    const Vec now = swings() ? compass(state.heading) * reach : planned();
    g.setColour(grey.withAlpha(0.38f));
    drawDashes(g, onFloor(-release), onFloor(release), 1.15f);
    Path plane;
    plane.startNewSubPath(onFloor(-now));
    plane.lineTo(onFloor(now));
    luminousPath(g, plane, warm);
}

void View::drawPegs(Graphics& g) const
{
    // With zero pegs the loop body does not run, so the division by the number of pegs is not
    // reached.
    for (int peg = 0; peg < picture.settings.pegs; ++peg)
    {
        const Vec way = compass((double) peg / picture.settings.pegs);
        const Point foot = onFloor(way * pegRadius);
        // Each peg has one bit in knocked, counted from the lowest. A value of 5 means that pegs 0
        // and 2 are down.
        const bool stands = (picture.state.knocked >> peg & 1u) == 0;
        g.setColour(stands ? warm.withAlpha(0.85f) : cool.withAlpha(0.44f));
        if (stands)
            disc(g, foot, 3.5f);
        else
            g.drawLine({ foot, onFloor(way * 0.705f) }, 3.2f);
    }
    g.setColour(grey.withAlpha(0.55f));
    ring(g, floor().getCentre(), 6.0f, 1.0f);
}

void View::drawBob(Graphics& g) const
{
    // The moving bob has a place along its plane, but a planned one is shown at its full
    // deflection, where it will be let go.
    const Point place = onFloor(swings() ? bob(picture.state) : planned());
    if (pulled)
    {
        g.setColour(ivory.withAlpha(0.55f));
        g.drawArrow({ floor().getCentre(), place }, 1.6f, 7.0f, 11.0f);
    }
    light(g, place, warm, 7.4f);
}

void View::drawEvents(Graphics& g) const
{
    // The ring grows and fades with age. At 0.5 it has a radius of 18 pixels and an alpha of 0.34,
    // and at 1 it has vanished.
    eachFlash(Room::card.events, 740.0, [&](const Flash& flash, float age)
    {
        const bool isOnFloor = flash.contact == Contact::foucaultPeg || flash.contact == Contact::foucaultGate;
        g.setColour((isOnFloor ? cool : warm).withAlpha(0.68f * (1.0f - age)));
        // Flash positions are measured on a floor of radius floorRadius, so they are divided by it
        // to become the shares onFloor() expects.
        ring(g, onFloor(flash.position * (1.0f / floorRadius)), 6.0f + 24.0f * age, 1.25f);
    });
}

void View::drawLatitude(Graphics& g) const
{
    const Rectangle<float> disc = globe();
    const float latitude = picture.settings.latitude, angle = juce::degreesToRadians(latitude);
    // The light runs along a half ellipse from pole to pole: at 90 degrees it is at the top of the
    // disc, at 0 it is 0.28 of the disc right of the centre. Its height follows the sine, as the
    // parallels in drawGlobe() do.
    const Point way(0.28f * std::cos(angle), -0.5f * std::sin(angle));
    light(g, disc.getCentre() + way * disc.getWidth(), warm, 4.5f);
    caption(g, "LATITUDE " + fixed(latitude, 2) + utf8("°"), disc.withY(disc.getBottom() + 7.0f).withHeight(18.0f), cool,
            10.8f, true, Justification::centred);
}

void View::drawReadings(Graphics& g) const
{
    const auto& [settings, state] = picture;
    // A full precession takes the reciprocal of this rate, so 0.03 turns an hour gives 33.33 h.
    // Near the equator the rate goes to zero, and a dash replaces the division.
    const double turns = std::abs(turnsPerHour(settings.latitude));
    const Readout readings[] = {
        { "SWING PERIOD", fixed(period(settings), 2) + " s", warm },
        { "FULL PRECESSION", turns < 1.0e-6 ? utf8("—") : upToTwoDecimals(1.0 / turns) + " h", cool },
        { "SIMULATED TIME", upToTwoDecimals(state.hours) + " h", ivory },
        { "BEARING DRIFT", fixed(360.0 * (state.heading - state.release), 1) + utf8("°"), warm },
    };
    const float top = globe().getBottom() + 39.0f;
    // Four cards share the height between the caption of the globe and the bottom margin, at most
    // 34 pixels each. Four pixels of the pitch are the gap, so at a pitch of 4 or less no card
    // would be left.
    const float pitch = std::min(0.25f * (area.getHeight() - 49.0f - top), 34.0f);
    if (pitch <= 4.0f)
        return;
    Rectangle<float> card(floor().getRight() + 16.0f, top, area.getWidth() - 40.0f - floor().getRight(), pitch - 4.0f);
    for (const Readout& reading : readings)
    {
        drawBox(g, card, 4.0f, dark.withAlpha(0.73f));
        drawMeters(g, inset(card, 9.0f, 0.0f), { &reading, 1 }, {}, 13.7f);
        card.translate(0.0f, pitch);
    }
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Point from = event.position;
    if (!event.mods.isLeftButtonDown())
        return {};
    // The handles come before the bob because they lie on the floor too. The other way round, the
    // test for the floor would take each press on them.
    for (const bool opposite : { false, true })
        if (!floor().isEmpty() && gateHandle(opposite).getDistanceFrom(from) <= 14.0f)
            return Grip { .x = "foucaultGate", .valueAt = [this, opposite](Point mouse)
                          {
                              // Dragging the opposite handle must still set the bearing of the
                              // first. With the mouse at 100 degrees, 280 wraps to -80, and
                              // gateHandle() adds the half turn again to put this handle back at
                              // 100.
                              return Vec { (float) std::remainder(bearingOf(mouse) + (opposite ? 180.0 : 0.0), 360.0), 0.0f };
                          },
                          .jumps = true };
    // A press anywhere on the floor takes the bob, not just one close to it. One drag sets two
    // values: half a radius to the right of the centre means a bearing of 90 and half of
    // widestSwing.
    if (floor().getCentre().getDistanceFrom(from) <= radius())
    {
        pulled = true;
        return Grip { .x = "foucaultHeading", .y = "foucaultAmplitude",
                      .valueAt = [this](Point mouse)
                      {
                          const float reach = floor().getCentre().getDistanceFrom(mouse) / radius();
                          return Vec { (float) bearingOf(mouse), widestSwing * reach };
                      },
                      .jumps = true,
                      .released = [this](Point) { post(mainGesture); },
                      .ended = [this] { pulled = false; } };
    }
    if (globe().contains(from))
        return Grip { .x = "foucaultLatitude", .valueAt = [this](Point mouse)
                      {
                          // Inverts the height used by drawLatitude(): halfway from the centre to
                          // the top gives asin(0.5), or 30 degrees. The sideways position has no
                          // effect. A drag can go beyond the disc, and without the clamp asin
                          // would then return NaN.
                          const float height = (globe().getCentreY() - mouse.y) / (0.5f * globe().getHeight());
                          return Vec { juce::radiansToDegrees(std::asin(std::clamp(height, -1.0f, 1.0f))), 0.0f };
                      },
                      .jumps = true };
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    // The page is static because the caller gets a reference that has to outlive this call.
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::foucault
