// The rail with the transmitter's wavefronts, and what its two microphones receive.
#include "rooms/Doppler.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>

namespace kelmo::doppler
{
namespace
{
using namespace hues;

// ---- Controls

constexpr RoomTab tabs[] = {
    { "Flight", "Set the rail, motion, source tone and propagation speed." },
    { "Listen", "Set the receiver coordinates, pressure monitor and stereo selection." },
    { "Cues", "Switch each launch and detector cue independently." },
};

// One text serves all four coordinate faders, so a change here shows at both axes of both
// microphones.
constexpr const char* microphoneHelp =
    "Move the microphone in the uniform medium. You can also drag its marker while the sound plays.";

// The stored choice is compared as a number. Values 0 and 1 lie below 1.5 and keep the speed fader
// enabled, while 2 disables it, because a stationary source has no speed to set.
bool moves(const Editor& editor) { return editor.processor.storedValue("dopplerDirection") < 1.5f; }

// The ids tie this table to the rows below, and some of them also to moves() and to the grips in
// View::press. Renaming one means changing it in each of those places.
constexpr ControlRow controls[] = {
    choice("dopplerDirection", "Transmitter course")
        .help("Choose either direction of travel along the rail or a stationary source for comparison."),
    choice("dopplerShape", "Emitted waveform")
        .help("Choose the source spectrum for the next pass. The received waveform is calculated at each microphone."),
    fader("dopplerSpan", "Distance (m)").help("Set the rail length and the emitting distance for the next pass."),
    fader("dopplerPathY", "Rail y (m)")
        .help("Set the rail's vertical coordinate for the next pass. Drag the rail handle in the scene as well."),
    fader("dopplerSpeed", "Speed (m/s)").help("Set the emitter speed. Compare it to the wave speed to cross Mach 1.")
        .enabledWhen(moves),
    fader("dopplerWaveSpeed", "Sound (m/s)")
        .help("Set the propagation speed in the ideal uniform medium. This changes the Mach number and the travel time."),
    fader("dopplerPitch", "Pitch (Hz)")
        .help("Set the pitch for Start pass. Each MIDI note starts its own finite pass at that note's frequency."),
    fader("dopplerClock", "Local speed")
        .help("Slow or speed up time in the flight, the received waveform and the event cues."),
    fader("dopplerFronts", "Front interval (s)")
        .help("Change the separation of the illustrated wavefronts. The pitch and the propagation calculation stay the "
              "same."),
    button("dopplerStart", "Start pass").gesture(startPass)
        .help("Add a pass with the current settings. Up to eight passes can travel and reach the microphones at once."),

    choice("dopplerCapture", "Pressure monitor")
        .help("Monitor both microphone positions as a stereo pair or one microphone in the centre."),
    fader("dopplerAX", "Mic A x (m)").help(microphoneHelp),
    fader("dopplerAY", "Mic A y (m)").help(microphoneHelp),
    fader("dopplerBX", "Mic B x (m)").help(microphoneHelp),
    fader("dopplerBY", "Mic B y (m)").help(microphoneHelp),
    fader("dopplerLevel", "Monitor level")
        .help("Set the level of the calculated wave pressure independently of the musical cues."),
    toggle("dopplerMonitor", "Hear wave pressure")
        .help("Listen to the retarded acoustic signal. Musical event cues have independent switches."),
};
// Rows without ids only put space between their neighbours. The onTab number counts from 0 in the
// order of the tabs table, so moving a tab there means renumbering the rows here.
constexpr LayoutRow rows[] = {
    { 45, { "dopplerDirection" }, onTab<0> },                     { 7, {}, onTab<0> },
    { 45, { "dopplerShape" }, onTab<0> },                         { 7, {}, onTab<0> },
    { 36, { "dopplerSpan", "dopplerPathY" }, onTab<0> },
    { 36, { "dopplerSpeed", "dopplerWaveSpeed" }, onTab<0> },
    { 36, { "dopplerPitch", "dopplerClock" }, onTab<0> },
    { 36, { "dopplerFronts" }, onTab<0> },                        { 5, {}, onTab<0> },
    { 27, { "dopplerStart" }, onTab<0> },

    { 45, { "dopplerCapture" }, onTab<1> },                       { 7, {}, onTab<1> },
    { 36, { "dopplerAX", "dopplerAY" }, onTab<1> },
    { 36, { "dopplerBX", "dopplerBY" }, onTab<1> },
    { 36, { "dopplerLevel" }, onTab<1> },                         { 5, {}, onTab<1> },
    { 27, { "dopplerMonitor" }, onTab<1> },

    eventSwitches(Room::card.events, onTab<2>),
};

// ---- The picture

const Colour orange { 0xffffbc88 }, blue { 0xff72aafd }, rosy { 0xfff8b4d3 };
// Indexed by microphone, and its size also sets how many microphones paint() draws. It must
// therefore not grow beyond the places in the settings or the traces in the state. Earlier passes
// borrow the same two colours by turns.
const Colour microphones[] = { Colour(0xff81e8ed), Colour(0xffd7aeff) };
constexpr double highestHeard = 21600.0;       // hertz, of what the readings name

// Holds no state of its own beyond the base class: what it shows is worked out from the picture at
// each call. The drawing and the mouse both go through projection(), so a marker and the spot
// where it can be grabbed agree.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    // Depends on the area alone and reads neither settings nor flights. Whatever changes with
    // those belongs in paint().
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag either microphone or the centre rail handle. Click the transmitter or play MIDI to launch a pass.";
    }

private:
    const Settings& settings() const { return picture.settings; }
    // Slot 0 is taken for the latest pass and the remaining slots for earlier ones. Headings,
    // readings and launch checks rest on that order.
    const Flight& newest() const { return picture.state.flights[0]; }
    std::span<const Flight> older() const { return std::span(picture.state.flights).subspan(1); }
    // The state counts active flights over all slots, so the latest one is taken off when it is
    // among them.
    int olderActive() const { return picture.state.activeFlights() - (newest().active ? 1 : 0); }
    // A flight can stay active after its source has fallen silent, since the waves still have to
    // travel. Transmitting therefore also needs a time within the course's duration.
    bool transmits() const { return newest().active && newest().time <= newest().course.duration; }
    // The course of the latest flight, or that of the first.
    Course course() const { return newest().launched ? newest().course : courseOf(settings()); }
    // Compares what the settings would launch now with what the latest pass was launched with. The
    // waveform is kept by the flight and not by the course, so it needs its own test. Before the
    // first launch there is nothing to differ from and the answer is false.
    bool courseChanged() const
    {
        return newest().launched && (courseOf(settings()) != newest().course || settings().shape != newest().waveform);
    }

    // The last argument reserves the side column for the cards and a gap of 15. With a content 700
    // wide, 0.22 of it is 154 and 169 is reserved. At 600 the share of 132 is raised to 140, and
    // at 900 the share of 198 is cut to 180.
    Rectangle<float> field() const
    {
        return fieldBeside(area, 65.0f, 148.0f, 15.0f + std::clamp(0.22f * content(area).getWidth(), 140.0f, 180.0f));
    }
    Projection projection() const;
    Point transmitter() const;
    // Takes its height from the settings and not from the flown course. The handle therefore
    // follows a drag at once while a running pass stays on its old rail.
    Point railHandle() const { return projection().at(0.0f, settings().pathY); }

    String phase() const;
    void drawCourse(Graphics&) const;
    void drawFlight(Graphics&, const Flight&, Colour, float intensity) const;
    void drawFronts(Graphics&, const Flight&, Colour, float intensity) const;
    void drawCone(Graphics&, const Flight&, Colour) const;
    void drawTransmitter(Graphics&) const;
    void drawMicrophone(Graphics&, std::size_t) const;
    void drawMachNumber(Graphics&, Rectangle<float> card) const;
    void drawReception(Graphics&, Rectangle<float> card, std::size_t microphone) const;
    void drawPressure(Graphics&) const;
    void drawTrace(Graphics&, Rectangle<float> strip, std::size_t microphone) const;
};

// Everything that there is, and at least 360 by 224 m.
Projection View::projection() const
{
    // Both are half extents, measured from the origin to one side. The present settings count
    // here, so a rail that is set but not yet flown fits in as well.
    float x = std::max(180.0f, settings().span / 2.0f), y = std::max(112.0f, std::abs(settings().pathY));
    const auto include = [&](double placeX, double placeY)
    {
        // Signs are dropped because the view stays symmetrical about the origin. A place at -250
        // widens both sides to 250.
        x = std::max(x, (float) std::abs(placeX));
        y = std::max(y, (float) std::abs(placeY));
    };
    // A pass under way keeps the course it was launched with, which can reach farther than the
    // rail now set.
    include(course().x0, course().y);
    for (const Flight& flight : older())
        if (flight.active)
            include(flight.course.x0, flight.course.y);
    // The extra 14 m keep a microphone's marker off the border.
    for (const Vec microphone : settings().microphones)
        include(std::abs(microphone.x) + 14.0f, std::abs(microphone.y) + 14.0f);
    const Rectangle<float> inner = inset(field(), 28.0f, 28.0f);
    // The halves x and y are compared with the full inner size, hence the division by two. An
    // inner field of 720 by 448 with halves of 180 and 112 gives 4 on both axes and so 2 pixels
    // per metre. The lower limit keeps the scale above zero when the field is too small to leave
    // an inner part.
    return { field().getCentre(), std::max(std::min(inner.getWidth() / x, inner.getHeight() / y) / 2.0f, 0.01f) };
}

Point View::transmitter() const
{
    // Time runs on after the emission has ended, so it is held at the duration. The marker then
    // rests where the source stopped instead of running off the rail.
    return projection().at(course().xAt(std::min(newest().time, course().duration)), course().y);
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, field().getCentre(),
                 { .title = "DOPPLER & MACH", .accent = microphones[0],
                   .subject = "Moving sound source  /  Retarded acoustic paths and wavefronts",
                   .inner = 0xff2d3450, .outer = 0xff10121e, .edge = blue.withAlpha(0.24f) });
    drawBox(g, field(), 10.0f, Colour(0xff0a1525), blue.withAlpha(0.26f));
}

// ---- What moves

void View::paint(Graphics& g) const
{
    drawBadge(g, area, phase(), orange);
    {
        // The clip lasts to the end of this block. The cards, the traces and the notes drawn
        // afterwards lie outside the field and would be cut away by it.
        const Graphics::ScopedSaveState clip(g);
        // One pixel less on each side leaves the border from paintStill() uncovered.
        g.reduceClipRegion(inset(field(), 1.0f, 1.0f).toNearestInt());
        g.setColour(blue.withAlpha(0.075f));
        const Rectangle<float> inner = inset(field(), 6.0f, 6.0f);
        // The grid aims at a step of 50 m but does not go below 27 pixels. At 2 pixels per metre
        // the step is 100 pixels. At 0.4 it would be 20 and is raised to 27, and the lines then no
        // longer stand 50 m apart.
        drawGrid(g, inner, inner.getPosition().translated(9.0f, 9.0f), std::max(27.0f, 50.0f * projection().scale));
        drawCourse(g);
        // Earlier passes come first and at 0.6 of the strength, so that the latest one lies on top
        // of them. The transmitter and the microphones follow last, because they are what the
        // mouse has to find.
        for (std::size_t i = 0; i < older().size(); ++i)
            drawFlight(g, older()[i], microphones[i % 2], 0.6f);
        drawFlight(g, newest(), blue, 1.0f);
        drawTransmitter(g);
        for (std::size_t i = 0; i < std::size(microphones); ++i)
            drawMicrophone(g, i);
    }

    // The Mach card takes 37 percent of the column, and two gaps of 8 come off the rest before it
    // is halved. A column of 400 gives 148, then 252 - 16 = 236, and so 118 for each microphone.
    Rectangle<float> column = columnBeside(area, field(), 15.0f);
    drawMachNumber(g, column.removeFromTop(0.37f * column.getHeight()));
    const float height = std::max((column.getHeight() - 16.0f) / 2.0f, 0.0f);
    for (std::size_t i = 0; i < std::size(microphones); ++i)
    {
        column.removeFromTop(8.0f);
        drawReception(g, column.removeFromTop(height), i);
    }
    drawPressure(g);

    drawLowHint(g, area, courseChanged() ? "Start another pass to apply the new course"
                                         : "Drag microphones or the rail  /  Click the transmitter to start");
    drawLowNote(g, area, String(newest().time, 3) + " s", orange);
}

String View::phase() const
{
    // The order of the tests matters. Two or more active passes are reported before anything about
    // the latest one, and a single active pass that is not the latest still emitting reads as
    // waves in flight.
    const int active = picture.state.activeFlights();
    if (active >= 2)
        return String(active) + " SOURCES IN FLIGHT";
    if (!newest().launched)
        return "READY";
    return transmits() ? "TRANSMITTING" : active == 1 ? "WAVES IN FLIGHT" : "PASS COMPLETE";
}

void View::drawCourse(Graphics& g) const
{
    // The solid line is the course in force. A dashed one joins it when the settings have moved
    // away from it, to show where the next pass will run.
    const Projection map = projection();
    const Course flown = course();
    g.setColour(pale.withAlpha(0.4f));
    g.drawLine({ map.at(flown.x0, flown.y), map.at(flown.xAt(flown.duration), flown.y) }, 1.0f);
    if (!courseChanged())
        return;
    // Taken from the settings alone, since course() still answers with the flown pass here.
    const float end = settings().span / 2.0f;
    g.setColour(orange.withAlpha(0.38f));
    drawDashes(g, map.at(-end, settings().pathY), map.at(end, settings().pathY));
}

// Intensity is 1 for the latest pass and less for the others. It dims the fronts and tints the
// cone.
void View::drawFlight(Graphics& g, const Flight& flight, Colour colour, float intensity) const
{
    if (!flight.active)
        return;
    drawFronts(g, flight, colour, intensity);
    // The test is strict because drawCone() takes the root of 1 - sine * sine, which needs a
    // source at least as fast as its waves, and at equal speeds both edges would fall together. At
    // intensity 1 the cone is plain rosy, at 0.6 it is mixed 40 percent towards the pass's own
    // colour.
    if (flight.course.waveSpeed < std::abs(flight.course.velocity))
        drawCone(g, flight, rosy.interpolatedWith(colour, 1.0f - intensity));
    // The latest flight is recognised by its address, as drawTransmitter() gives it a light of its
    // own. Flights must therefore be handed over by reference from the state, for a copy would get
    // a second light.
    if (&flight != &newest() && flight.time <= flight.course.duration)
        light(g, projection().at(flight.course.xAt(flight.time), flight.course.y), colour, 4.6f);
}

// A circle for each wave that is still in the field, the fainter the larger.
void View::drawFronts(Graphics& g, const Flight& flight, Colour colour, float intensity) const
{
    // Limits how far back the circles go. Without it a short interval and a long flight would ask
    // for a great many.
    constexpr int most = 34;
    const Projection map = projection();
    const Rectangle<float> face = field();
    const Course& flown = flight.course;
    // The last moment at which anything has been emitted so far: the present while the source
    // sounds, the end of the course afterwards.
    const double period = settings().fronts, latest = std::min(flown.duration, flight.time);
    // Starts at a whole multiple of the interval, so a circle keeps its moment of emission from
    // frame to frame and grows instead of jumping. With an interval of 0.5 s and 20 s flown, 34
    // intervals reach back to 3 s. The small allowance keeps the last front in spite of rounding
    // in the repeated addition.
    for (double sent = std::ceil(std::max(0.0, latest - most * period) / period) * period; sent <= latest + 0.0001;
         sent += period)
    {
        // The centre stays where the source was when it sent this front, although the source has
        // moved on. This crowds the circles ahead of it.
        const Point centre = map.at(flown.xAt(sent), flown.y);
        const auto radius = (float) (map.scale * flown.waveSpeed * (flight.time - sent));
        // The corner farthest from the centre, found by taking the opposite side on each axis. A
        // circle that reaches beyond it has left the field altogether.
        const Point corner(centre.x < face.getCentreX() ? face.getRight() : face.getX(),
                           centre.y < face.getCentreY() ? face.getBottom() : face.getY());
        if (radius <= 1.2f || radius >= centre.getDistanceFrom(corner) + 2.0f)
            continue;
        // Fades from 0.64 near the source to about 0.31 at a radius of 0.53 field widths, and
        // levels off at 0.12, so that large circles stay visible.
        const float strength = (0.52f * std::exp(-radius / (0.53f * face.getWidth())) + 0.12f) * intensity;
        g.setColour(colour.withAlpha(strength));
        ring(g, centre, radius, 1.9f);
    }
}

// Touches the first and the latest front, on both sides of the rail.
void View::drawCone(Graphics& g, const Flight& flight, Colour colour) const
{
    const Projection map = projection();
    const Course& flown = flight.course;
    // The sine carries the sign of the velocity, so the touching points lean towards the direction
    // of travel. With 680 m/s against 340 m/s it is 0.5 and the cosine 0.866. After 1 s the first
    // front has a radius of 340 m and is touched 170 m ahead of its centre and about 294 m to
    // either side.
    const double sine = flown.waveSpeed / flown.velocity, cosine = std::sqrt(1.0 - sine * sine);
    const double latest = std::min(flown.duration, flight.time);
    for (const double side : { -cosine, cosine })
    {
        const auto touch = [&](double sent)
        {
            const double radius = flown.waveSpeed * (flight.time - sent);
            return map.at(flown.xAt(sent) + radius * sine, flown.y + radius * side);
        };
        Trace edge;
        edge.add(touch(0.0));
        // While the source still sounds, the latest front has no radius and the edge ends at the
        // source itself. Once the emission is over this end moves away from the rail too.
        edge.add(touch(latest));
        luminousPath(g, edge, colour);
    }
}

void View::drawTransmitter(Graphics& g) const
{
    g.setColour(orange.withAlpha(0.7f));
    // The ring marks the start of the course in force, and the bar below marks the handle from the
    // settings. The two part when the rail is moved after a launch.
    ring(g, projection().at(course().x0, course().y), 6.2f, 1.1f);
    g.fillRoundedRectangle(Rectangle<float>(16.0f, 5.0f).withCentre(railHandle()), 2.2f);
    const Point source = transmitter();
    light(g, source, orange, transmits() ? 6.4f : 5.0f);
    caption(g, "TX", { source.x - 16.5f, source.y - 25.5f, 33.0f, 15.0f }, orange, 9.0f, true, Justification::centred);
}

// With the way that each sound took which arrives there now.
void View::drawMicrophone(Graphics& g, std::size_t index) const
{
    const Projection map = projection();
    const Vec place = settings().microphones[index];
    const Point microphone = map.at(place);
    const Colour colour = microphones[index];
    // Sounds of earlier passes are dashed and drawn first, so the solid lines of the latest pass
    // stay readable above them.
    for (const Flight& flight : older())
        if (flight.active)
            for (const Ray& ray : received(flight.course, place, flight.time))
            {
                g.setColour(colour.withAlpha(0.27f));
                drawDashes(g, map.at(flight.course.xAt(ray.emission), flight.course.y), microphone);
            }

    // Before the first launch the flight's course is not a real one, so the list is left empty and
    // no line is drawn.
    const Rays rays = newest().launched ? received(newest().course, place, newest().time) : Rays {};
    g.setColour(colour.withAlpha(0.64f));
    // Several rays mean that sounds sent at different moments arrive together. The loop must go by
    // reference, because the first ray gets its heavier line by comparing addresses with the start
    // of the list.
    for (const Ray& ray : rays)
    {
        const Point source = map.at(newest().course.xAt(ray.emission), newest().course.y);
        g.drawLine({ source, microphone }, &ray == rays.begin() ? 1.3f : 1.0f);
        disc(g, source, 3.0f);
    }
    g.setColour(colour.withAlpha(0.65f));
    ring(g, microphone, 11.2f, 1.1f);
    // Brighter while the latest pass is being received. Earlier passes add their dashes but do not
    // change the light.
    light(g, microphone, colour, rays.count > 0 ? 5.6f : 3.6f);
    caption(g, index == 0 ? "MIC A" : "MIC B", { microphone.x - 25.5f, microphone.y + 11.5f, 51.0f, 15.0f }, colour, 9.0f,
            true, Justification::centred);
}

void View::drawMachNumber(Graphics& g, Rectangle<float> card) const
{
    const Course flown = course();
    // Speed is taken without its sign, as the course may run either way. 680 against 340 m/s reads
    // 2.000 in both directions.
    const double speed = std::abs(flown.velocity), mach = speed / flown.waveSpeed;
    // Exactly Mach 1 already counts as faster here. The angle is asked for in this case alone,
    // where wave speed over source speed does not exceed 1.
    const bool isFaster = mach >= 1.0;
    drawBox(g, card, 9.0f, Colour(0xff132037));
    Rectangle<float> lines = inset(card, 11.0f, 7.0f);
    caption(g, "MACH NUMBER", lines.removeFromTop(14.0f), pale, 9.0f, true);
    caption(g, String(mach, 3), lines.removeFromTop(27.0f), isFaster ? rosy : orange, 23.0f, true);
    caption(g, String(speed, 1) + " / " + String(flown.waveSpeed, 1) + " m/s", lines.removeFromTop(16.0f), pale, 10.0f,
            false);
    caption(g, isFaster ? String(juce::radiansToDegrees(machAngle(flown)), 2) + " deg envelope" : "Subsonic propagation",
            lines.removeFromTop(16.0f), isFaster ? rosy : microphones[0], 10.0f, false);
}

void View::drawReception(Graphics& g, Rectangle<float> card, std::size_t index) const
{
    const Vec place = settings().microphones[index];
    // Uses the course in force, so before the first launch the card already foretells the arrival
    // for the present settings.
    const Arrivals arrivals = arrivalsAt(course(), place);
    const Rays rays = newest().launched ? received(newest().course, place, newest().time) : Rays {};
    String heard;
    // Each ray gives a frequency of its own, and those under the limit are joined with a plus. A
    // squeeze of 0.5 turns 440 Hz into 880 Hz. The lower bound prevents a division by zero, and at
    // that bound 440 Hz would become 44 million and drop out of the reading.
    for (const Ray& ray : rays)
        if (const double frequency = newest().frequency / std::max(ray.squeeze(), 1.0e-5); frequency < highestHeard)
            heard << (heard.isEmpty() ? "" : " + ") << String(frequency, 1);
    // Tells the two kinds of silence apart: nothing has come yet, or the last sound has already
    // passed.
    const bool isAwaited = !newest().launched || newest().time < arrivals.first;
    // No rays at all is settled first. Rays that leave the text empty have then all been too high
    // for the limit, which is a different message from silence.
    const String reading = rays.count == 0     ? isAwaited ? "Awaiting wave" : "Signal ended"
                           : heard.isNotEmpty() ? heard + " Hz"
                                                : String("Above monitor band");

    drawBox(g, card, 9.0f, Colour(0xff111d31));
    Rectangle<float> lines = inset(card, 11.0f, 6.0f);
    // With earlier passes under way the heading says that the figures below belong to the latest
    // one.
    const String title = String("MICROPHONE ") + (index == 0 ? "A" : "B") + (olderActive() > 0 ? " / LATEST PASS" : "");
    caption(g, title, lines.removeFromTop(14.0f), microphones[index], 9.0f, true);
    caption(g, reading, lines.removeFromTop(21.0f), rays.count > 0 ? ivory : pale, rays.count > 0 ? 13.0f : 12.0f,
            rays.count > 0);
    caption(g, "First arrival  " + String(arrivals.first, 3) + " s", lines.removeFromTop(14.0f), pale, 9.0f, false);
    // A place that no Mach front reaches has no finite time for it, and the line is then left out.
    if (std::isfinite(arrivals.cone))
        caption(g, "Mach front  " + String(arrivals.cone, 3) + " s", lines.removeFromTop(14.0f), rosy, 9.0f, false);
}

void View::drawPressure(Graphics& g) const
{
    // Fills the space under the field and leaves 25 at the bottom for the hint and the time.
    Rectangle<float> panel = content(area).withTop(field().getBottom() + 8.0f).withBottom(area.getBottom() - 25.0f);
    const double frequency = newest().launched ? newest().frequency : settings().pitch;
    // With a single active pass that is not the latest, naming the latest frequency would mislead,
    // so the label says that the sound is from an earlier source.
    const String source = picture.state.activeFlights() >= 2 ? "Mixed sources"
                          : olderActive() == 1               ? "Earlier source"
                                                             : "TX " + String(frequency, 1) + " Hz";
    const Rectangle<float> title = panel.removeFromTop(17.0f);
    caption(g, "RECEIVED PRESSURE", title, pale, 9.0f, true);
    caption(g, source + "  /  Monitor 1.00x  /  40 ms", title, orange, 9.0f, false, Justification::centredRight);
    const float height = (panel.getHeight() - 6.0f) / 2.0f;
    drawTrace(g, panel.removeFromTop(height), 0);
    drawTrace(g, panel.removeFromBottom(height), 1);
}

void View::drawTrace(Graphics& g, Rectangle<float> strip, std::size_t index) const
{
    const auto& trace = picture.state.traces[index];
    const Colour colour = microphones[index];
    drawBox(g, strip, 8.0f, Colour(0xff0b1525));
    caption(g, index == 0 ? "A" : "B", strip.withTrimmedLeft(9.0f).withWidth(14.0f), colour, 11.0f, true);
    const Rectangle<float> face = strip.withTrimmedLeft(27.0f).withTrimmedRight(9.0f);
    g.setColour(colour.withAlpha(0.25f));
    horizontalLine(g, face.getCentreY(), face.getX(), face.getRight());

    // The curve is scaled to its own peak, but at least to 0.08. A peak of 0.5 fills 0.45 of the
    // height to one side, while one of 0.02 reaches just a quarter of that, so faint signals still
    // look faint. Each strip has its own scale, hence A and B cannot be compared by height.
    float loudest = 0.08f;
    for (const float pressure : trace)
        loudest = std::max(loudest, std::abs(pressure));
    Trace line;
    for (std::size_t i = 0; i < trace.size(); ++i)
    {
        // The trace is a ring. Reading begins at traceHead and wraps round at the end, which puts
        // that sample at the left edge and the one just before it at the right.
        const float pressure = trace[(picture.state.traceHead + i) % trace.size()];
        line.add({ face.getX() + (float) i / (float) (trace.size() - 1) * face.getWidth(),
                   face.getCentreY() - 0.45f * face.getHeight() * pressure / loudest });
    }
    // Keeps the glow of the line inside its own strip.
    const Graphics::ScopedSaveState clip(g);
    g.reduceClipRegion(strip.toNearestInt());
    luminousPath(g, line, colour);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    if (!event.mods.isLeftButtonDown() || field().isEmpty())
        return {};
    const Projection map = projection();
    // The projection is copied as it was at the press. Its scale depends on the microphones and
    // the rail, so reading it anew during a drag would let the dragged value change its own
    // conversion.
    const auto valueAt = [map](Point mouse) { return map.toWorld(mouse); };
    const auto distanceTo = [&](Point place) { return event.position.getDistanceFrom(place); };
    const float toA = distanceTo(map.at(settings().microphones[0])), toB = distanceTo(map.at(settings().microphones[1]));
    // The microphones are tried first, and A wins when both are equally near.
    if (std::min(toA, toB) <= 15.0f)
        return toA <= toB ? Grip { .x = "dopplerAX", .y = "dopplerAY", .valueAt = valueAt }
                          : Grip { .x = "dopplerBX", .y = "dopplerBY", .valueAt = valueAt };
    // Comes before the rail handle because the source crosses it at the middle of the rail, where
    // a click should launch. Nothing is returned to hold on to, since a launch is no drag.
    if (distanceTo(transmitter()) <= 13.0f)
    {
        post(startPass);
        return {};
    }
    // This grip moves a single parameter, and that one is fed from the first component. The height
    // is therefore handed over as x: a mouse at (12, 40) in metres sets 40.
    if (distanceTo(railHandle()) <= 13.0f)
        return Grip { .x = "dopplerPathY", .valueAt = [map](Point mouse) { return Vec { map.toWorld(mouse).y, 0.0f }; } };
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    // Static, because the caller gets a reference that has to outlive this call.
    static constexpr RoomPage page { .controls = controls, .rows = rows, .makeView = makeRoomView<View>, .tabs = tabs };
    return page;
}
} // namespace kelmo::doppler
