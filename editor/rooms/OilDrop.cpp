// The chamber between its plates, with a drop on its way past two detectors, and what the timings tell.
#include "rooms/OilDrop.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>
#include <vector>

namespace kelmo::oil
{
namespace
{
using namespace hues;

// ---- Controls

constexpr const char* heightHelp =
    "Set the optical detector's height as a fraction of the half-gap. You can also drag the detector line.";

// The id that opens an entry is what the rest of the code knows the control by: the rows below
// place it by that id, and press() hands "oilLowGate" and "oilHighGate" to a Grip. An id changed
// here must change there too. Buttons carry a gesture in place of a value.
constexpr ControlRow controls[] = {
    fader("oilRadius", "Radius (µm)")
        .help("Set the radius of the simulated oil drop. The measurement estimates it from the fall timing."),
    fader("oilCharge", "Excess electrons")
        .help("Set the charge on a newly introduced drop. A negative number means an electron deficit."),
    fader("oilVoltage", "Top plate (V)")
        .help("Set the upper plate's voltage relative to the lower one. A positive voltage lifts a negatively charged "
              "droplet."),
    fader("oilGap", "Plate gap (mm)")
        .help("Set the separation of the electrodes. The electric field strength equals the voltage divided by the "
              "gap."),
    fader("oilPressure", "Air (kPa)")
        .help("Set the air pressure at 23 degrees Celsius. Lower pressure increases the mean free path and the slip "
              "correction."),
    fader("oilViscosity", "Air (µPa·s)")
        .help("Set the dynamic air viscosity independently to compare changes in settling speed."),
    fader("oilLowGate", "Lower height").help(heightHelp),
    fader("oilHighGate", "Upper height").help(heightHelp),
    fader("oilSpeed", "Chamber time acceleration")
        .help("Speed up the visual motion while retaining physical durations in the measurements."),
    button("oilTimeFall", "Time fall").gesture(timeFall)
        .help("Start a flight with the field turned off and measure the time between the two detectors. MIDI C plays "
              "this trial."),
    button("oilTimeField", "Time field").gesture(timeField)
        .help("Time a flight with the preset voltage applied. The drop starts on the side that lets it cross both "
              "detectors. MIDI D plays this trial."),
    button("oilCapture", "Capture electron").gesture(captureElectron)
        .help("Give the current drop one electron and repeat the powered measurement. MIDI E captures an electron."),
    button("oilRemove", "Remove electron").gesture(removeElectron)
        .help("Remove one electron from the current drop and repeat the powered measurement. MIDI F removes an "
              "electron."),
    toggle("oilField", "Manual field")
        .help("Apply the voltage during a manually released drop. Timed fall and field trials select their electrical "
              "conditions explicitly."),
    toggle("oilSlip", "Slip correction")
        .help("Apply the Cunningham correction for slip at the surface of a small particle."),
    toggle("oilBrownian", "Thermal motion").help("Use Einstein diffusion to include Brownian measurement scatter."),
    toggle("oilReveal", "Show charge")
        .help("Show the exact simulated charge and the balancing voltage alongside the charge estimated from timing."),
};
// A row gives its height first and then the ids that share it. A row with a height alone, such as
// { 4 }, is a gap. The last entry takes its switches from the room's own event list, so they need
// no entry in the table above.
constexpr LayoutRow rows[] = {
    { 36, { "oilRadius", "oilCharge" } },
    { 36, { "oilVoltage", "oilGap" } },
    { 36, { "oilPressure", "oilViscosity" } },
    { 36, { "oilLowGate", "oilHighGate" } },
    { 36, { "oilSpeed" } },
    { 24, { "oilTimeFall", "oilTimeField" } },            { 4 },
    { 24, { "oilCapture", "oilRemove" } },                { 4 },
    { 24, { "oilField", "oilSlip" } },                    { 4 },
    { 24, { "oilBrownian", "oilReveal" } },               { 4 },
    inPairs(eventSwitches(Room::card.events)),
};

// ---- The picture

const Colour accent { 0xffebc49b };
// The dash lies outside ASCII, so it has to go through utf8() wherever it becomes a String.
constexpr const char* missing = "—";

class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    String help() const override
    {
        return "Drag the detector handles, double-click to introduce a new drop or right-click to discard it. Time the "
               "fall and field runs to measure the charge.";
    }

private:
    Rectangle<float> chamber() const;
    // Turns a height between the plates into a y on the screen, where y grows downwards. Height 1
    // is the upper plate, -1 the lower one, and 0.5 lies at 0.5 - 0.25 = 0.25 of the way down.
    // press() holds the inverse, so the two must change together.
    float levelOf(float height) const { return chamber().getRelativePoint(0.0f, 0.5f - 0.5f * height).y; }   // -1 to 1
    Point handle(float gate) const { return { chamber().getRight(), levelOf(gate) }; }

    void drawPlate(Graphics&, float y) const;
    void drawField(Graphics&, double field) const;
    void drawGate(Graphics&, const char* name, Colour, float Settings::* gate) const;
    void drawEvents(Graphics&) const;
    void drawDrop(Graphics&, double velocity) const;
    void drawFigures(Graphics&, const Forces&) const;
    const char* status() const;
};

// Worked out anew from the area at each call, so drawing and mouse agree on the same rectangle
// after a resize. The strip cut from the right, a third of the width within 175 to 279, is room
// for the figures; the cuts at top and bottom leave room for the headline and the voltage labels.
Rectangle<float> View::chamber() const
{
    Rectangle<float> space = inset(area, 30.0f, 0.0f);
    space.removeFromRight(std::clamp(0.33f * space.getWidth(), 175.0f, 279.0f));
    space.removeFromTop(88.0f);
    space.removeFromBottom(65.0f);
    // The width follows the height unless the space is too narrow. With 621 by 447 left over, 1.22
    // * 447 = 545 is less than 621 - 43 = 578, so the chamber is 545 wide. In a very narrow area
    // the difference turns negative, and the next line raises it to zero.
    const float width = std::min(1.22f * space.getHeight(), space.getWidth() - 43.0f);
    return space.withSizeKeepingCentre(std::max(width, 0.0f), space.getHeight());
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawHeadline(g, area, chamber().getCentre(),
                 { .title = "MILLIKAN OIL DROP", .accent = accent,
                   .subject = "Two timed traversals  /  Viscous drag and quantized charge",
                   .hint = "Drag detectors  /  Double-click to introduce a drop  /  Right-click to discard",
                   .inner = 0xff302821, .outer = 0xff11151e });
    const Rectangle<float> face = chamber();
    const Colour air(0xff141e28);
    g.setGradientFill({ air.brighter(0.29f), face.getCentre(), air.darker(0.38f), face.getTopLeft(), true });
    g.fillRoundedRectangle(face, 6.0f);
    g.setColour(accent.withAlpha(0.31f));
    g.drawRoundedRectangle(face, 6.0f, 1.0f);
    for (int line = 1; line < 12; ++line)
    {
        const float y = face.getRelativePoint(0.0f, (float) line / 12.0f).y;
        g.setColour(pale.withAlpha(line == 6 ? 0.21f : 0.075f));
        horizontalLine(g, y, face.getX(), face.getRight());
        g.setColour(accent.withAlpha(0.58f));
        g.drawLine(face.getX(), y, face.getX() - (line % 3 == 0 ? 10.0f : 6.0f), y, 0.9f);
    }
    // The plates come last because they are centred on the chamber's edges and cover its border
    // and rounded corners there.
    drawPlate(g, face.getY());
    drawPlate(g, face.getBottom());
}

void View::drawPlate(Graphics& g, float y) const
{
    const Rectangle<float> plate(chamber().getX() - 12.0f, y - 7.0f, chamber().getWidth() + 24.0f, 14.0f);
    g.setGradientFill({ accent.darker(0.43f), plate.getTopLeft(), Colour(0xff584136), plate.getBottomLeft(), false });
    g.fillRoundedRectangle(plate, 3.0f);
    g.setColour(accent.withAlpha(0.62f));
    g.drawRoundedRectangle(plate, 3.0f, 1.0f);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    const auto& [settings, state] = picture;
    // Without a drop there is no charge to work with, so the forces are taken for a fresh State
    // that has the charge set on the fader. The cast drops the fraction: -2.6 becomes -2. The
    // figures thus stay filled while the chamber is empty.
    const Forces forces = forcesOn(state.present ? state : State { .charge = (int) settings.charge }, settings);
    const Rectangle<float> label(chamber().getX() - 12.0f, 0.0f, 78.0f, 18.0f);
    // The label shows the voltage that acts, not the one on the fader: it reads 0.0 while the
    // field is off, and otherwise takes the settings in force, which may be those of a running
    // trial.
    const float voltage = forces.field != 0.0 ? inForce(state, settings).voltage : 0.0f;
    caption(g, fixed(voltage, 1) + " V", label.withY(chamber().getY() - 25.0f), accent, 10.4f, true);
    caption(g, "0.0 V", label.withY(chamber().getBottom() + 8.0f), accent, 10.4f, true);

    drawField(g, forces.field);
    drawGate(g, "L", teal, &Settings::lowGate);
    drawGate(g, "U", lavender, &Settings::highGate);
    drawEvents(g);
    // The drop is painted after field, detectors and flashes so that it lies on top of them.
    if (state.present)
        drawDrop(g, forces.velocity);
    drawFigures(g, forces);
}

void View::drawField(Graphics& g, double field) const
{
    // A field of 325000 gives 0.5 and so an opacity of 0.4. The limits keep a weak field visible
    // and a strong one from covering what is behind it.
    const float strength = std::clamp((float) std::abs(field) / 650000.0f, 0.1f, 0.65f);
    // The sign turns the arrows round. For a positive field they start 0.16 of the height below
    // the middle and end as far above it.
    const float half = (field > 0.0 ? 0.16f : -0.16f) * chamber().getHeight();
    // Without this return, the lower limit of strength would draw faint arrows even for a field of
    // zero.
    if (std::abs(field) <= 1.0)
        return;
    g.setColour(teal.withAlpha(0.8f * strength));
    for (int line = 1; line <= 5; ++line)
    {
        const Point middle = chamber().getRelativePoint((float) line / 6.0f, 0.5f);
        g.drawArrow({ middle.translated(0.0f, half), middle.translated(0.0f, -half) }, 0.9f, 4.5f, 5.4f);
    }
}

// A timed trial keeps the detectors of its start: while one moves them, both places show.
void View::drawGate(Graphics& g, const char* name, Colour colour, float Settings::* gate) const
{
    const Point now = handle(picture.settings.*gate);
    const float inTrial = levelOf(inForce(picture.state, picture.settings).*gate);
    const auto line = [&](float y, float alpha)
    {
        g.setColour(colour.withAlpha(alpha));
        g.drawLine(chamber().getX(), y, chamber().getRight(), y, 1.0f);
    };
    // Within one pixel the two lines would fall together and look like a single brighter one, so
    // the trial's line is left out.
    if (std::abs(inTrial - now.y) > 1.0f)
        line(inTrial, 0.26f);
    line(now.y, 0.63f);
    light(g, now, colour, 4.5f);
    caption(g, name, { now.x + 8.0f, now.y - 7.0f, 14.0f, 14.0f }, colour, 10.4f, true);
}

void View::drawEvents(Graphics& g) const
{
    eachFlash(Room::card.events, 500.0, [&](const Flash& flash, float age)
    {
        const Colour colour = flash.contact == Contact::oilUpperGate   ? lavender
                              : flash.contact == Contact::oilLowerGate ? teal
                                                                       : accent;
        // As age goes from 0 to 1, the ring fades out and its radius grows from 7 to 37.
        g.setColour(colour.withAlpha(0.7f * (1.0f - age)));
        // Flash positions have their own scale: x from -3.6 to 3.6 spans the width, y from -2.7 to
        // 2.7 the height, with y downwards, unlike levelOf(). A flash at (1.8, -1.35) lands at
        // shares 0.75 and 0.25.
        ring(g, chamber().getRelativePoint(0.5f + 0.5f * flash.position.x / 3.6f, 0.5f + flash.position.y / 5.4f),
             7.0f + 30.0f * age, 1.4f);
    });
}

void View::drawDrop(Graphics& g, double velocity) const
{
    const State& state = picture.state;
    // The drop's y is measured from the middle in the unit of the gap, so it must be divided by
    // the gap in force. With a gap of 6, y = 1.5 gives height 0.5.
    const Settings& settings = inForce(state, picture.settings);
    // A drop that lies on a plate stays there when one moves the plates together.
    const Point centre(chamber().getRelativePoint(0.5f + 0.5f * state.x / 1.15f, 0.0f).x,
                       levelOf(std::clamp(2.0f * state.y / settings.gap, -1.0f, 1.0f)));
    light(g, centre, accent, settings.radius + 4.7f);
    // Upward velocity is positive but screen y grows downwards, hence the minus. At 0.5 mm/s the
    // arrow is 38.5 pixels long and points up; from about 0.75 mm/s on it stays at 58.
    const float length = std::clamp(-77.0f * (float) velocity, -58.0f, 58.0f);
    // An arrow of 5 pixels or less would be no longer than its own head.
    if (!state.moving || std::abs(length) <= 5.0f)
        return;
    g.setColour(accent.withAlpha(0.68f));
    g.drawArrow({ centre.translated(13.0f, 0.0f), centre.translated(13.0f, length) }, 0.9f, 4.5f, 5.0f);
}

const char* View::status() const
{
    constexpr const char* phases[] = { "Waiting for first gate", "Timing between gates", "Timing complete",
                                       "Charge changed during trial" };
    const State& state = picture.state;
    // The order matters: a drop at rest reads "Ready" whatever its phase, and a drop released by
    // hand has no timing to report. Only then does the phase pick a text, so the texts must stand
    // in the order of the phase's values.
    return !state.moving ? "Ready" : state.trial == Trial::byHand ? "Tracking drop" : phases[(std::size_t) state.phase];
}

void View::drawFigures(Graphics& g, const Forces& forces) const
{
    // Indexed by the value of state.trial, so the order must match that type.
    constexpr const char* trials[] = { "Manual drop", "Field-off timing", "Field-on timing" };
    constexpr double electron = 1.602176634e-19;   // C
    const auto& [settings, state] = picture;
    // A duration of zero marks a run without a result and shows as a dash.
    const auto timing = [](const Sample& sample)
    {
        return sample.duration > 0.0f ? fixed(sample.duration, 3) + " s  /  " + fixed(sample.velocity, 3) + " mm/s"
                                      : utf8(missing);
    };
    // The estimate is given the state alone, not the settings. Radius and charge are tested
    // separately, as either may be absent.
    const auto [radius, charge] = estimate(state);
    std::vector<Readout> readouts {
        { trials[(std::size_t) state.trial], status(), accent },
        { "FALL TIMING", timing(state.samples[0]), lavender },
        { "FIELD TIMING", timing(state.samples[1]), teal },
        { "ESTIMATED RADIUS", radius ? fixed(*radius, 3) + utf8(" µm") : utf8(missing), ivory },
        { "ESTIMATED CHARGE", charge ? fixed(*charge / electron, 3) + " e" : utf8(missing), accent },
        { "TERMINAL DRIFT", fixed(forces.velocity, 3) + " mm/s", ivory },
        { "SLIP FACTOR", fixed(forces.slip, 4), pale },
    };
    const int electrons = state.present ? state.charge : (int) settings.charge;
    // The count is of excess electrons, so the charge has the opposite sign: 5 electrons show as
    // -5 e.
    if (settings.reveal)
        readouts.push_back({ "SIMULATED CHARGE", String(-electrons) + " e", accent });
    // The voltage at which the electric force equals the weight: gap in metres times weight,
    // divided by the charge. A gap of 5 mm, a weight of 3.2e-14 N and 5 electrons give about 199.7
    // V. With no charge no voltage balances the drop, so the test below keeps the quotient off the
    // screen.
    const double balance = inForce(state, settings).gap * 0.001 * forces.weight / (electrons * electron);
    if (settings.reveal && electrons != 0)
        readouts.push_back({ "BALANCE VOLTAGE", fixed(balance, 1) + " V", teal });

    // The distance of 39 clears the detector names, which reach 22 pixels past the chamber's right
    // edge.
    const float left = chamber().getRight() + 39.0f;
    const Rectangle<float> column(left, chamber().getY(), std::max(area.getWidth() - 24.0f - left, 0.0f),
                                  std::max(area.getHeight() - 24.0f - chamber().getY(), 0.0f));
    drawReadouts(g, column, 39.0f, readouts, 15.3f);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    const Point mouse = event.position;
    // The handles sit on the right edge, so half of each grab circle lies outside the chamber. The
    // margin of 18 lets those presses through.
    if (!chamber().expanded(18.0f).contains(mouse))
        return {};
    // Tested before the handles, so a right-click on a detector discards the drop too.
    if (event.mods.isRightButtonDown())
    {
        post(discardDrop);
        return {};
    }
    // The lower detector is tested first and wins where both handles are within reach. Its Grip
    // names one control, so the value travels in x of the Vec. A share of 0.25 from the top gives
    // 1 - 0.5 = 0.5, the inverse of levelOf(). The chamber is captured by value, so the scale of
    // the press holds for the whole drag.
    for (const auto& [id, gate] : { std::pair { "oilLowGate", picture.settings.lowGate },
                                    std::pair { "oilHighGate", picture.settings.highGate } })
        if (mouse.getDistanceFrom(handle(gate)) <= 15.0f)
            return Grip { .x = id, .valueAt = [face = chamber()](Point place)
                          { return Vec { 1.0f - 2.0f * shareOf(face, place).y, 0.0f }; } };
    // Reached only when no handle was hit. Here the margin no longer counts: a new drop has to
    // start inside the chamber.
    if (isDoubleClick(event) && chamber().contains(mouse))
    {
        const Point share = shareOf(chamber(), mouse);
        // Both shares become -1 to 1 with y upwards, so a click at (0.75, 0.25) is posted as (0.5,
        // 0.5).
        post(releaseDrop, { 2.0f * share.x - 1.0f, 1.0f - 2.0f * share.y });
    }
    return {};
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::oil
