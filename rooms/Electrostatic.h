// A charged bead runs between fixed charges and sounds as it crosses a chosen level of their potential.
#pragma once

#include "rooms/Room.h"

#include <array>
#include <cmath>

namespace kelmo::electrostatic
{
inline constexpr ParameterRow parameters[] = {
    { "workshopElectric", "Electrostatic Bench room", toggle(false) },
    { "electricAX", "Source A position X", number(-4.4f, 4.4f, 0.01f, -1.55f) },
    { "electricAY", "Source A position Y", number(-2.35f, 2.2f, 0.01f, -0.65f) },
    { "electricAQ", "Source A charge", number(-4.0f, 4.0f, 0.01f, 2.0f) },
    { "electricBX", "Source B position X", number(-4.4f, 4.4f, 0.01f, 1.55f) },
    { "electricBY", "Source B position Y", number(-2.35f, 2.2f, 0.01f, -0.65f) },
    { "electricBQ", "Source B charge", number(-4.0f, 4.0f, 0.01f, -2.0f) },
    { "electricCX", "Source C position X", number(-4.4f, 4.4f, 0.01f, 0.0f) },
    { "electricCY", "Source C position Y", number(-2.35f, 2.2f, 0.01f, 1.05f) },
    { "electricCQ", "Source C charge", number(-4.0f, 4.0f, 0.01f, 0.0f) },
    { "electricMeterX", "Field probe position X", number(-4.55f, 4.55f, 0.01f, 0.0f) },
    { "electricMeterY", "Field probe position Y", number(-2.48f, 2.42f, 0.01f, 1.52f) },
    { "electricTracerQ", "Tracer charge", number(-2.0f, 2.0f, 0.01f, 1.0f) },
    { "electricTracerMass", "Tracer mass", number(0.25f, 4.0f, 0.01f, 1.0f) },
    { "electricGate", "Equipotential trigger level", number(-4.0f, 4.0f, 0.01f, 0.0f) },
    { "electricRate", "Electrostatic presentation speed", number(0.25f, 2.8f, 0.01f, 1.0f) },
    { "electricGrounded", "Grounded conducting plane", toggle(false) },
    { "electricContours", "Show equipotential contours", toggle(true) },
};

// The bench: distances in its own units, from its middle, with y downwards. The grounded plane is its lower edge.
inline constexpr float benchRight = 4.7f;
inline constexpr float benchTop = -2.65f;
inline constexpr float benchBottom = 2.55f;
inline constexpr float sourceRadius = 0.22f;

struct Source
{
    Vec place;
    float charge;

    // What is weaker than this is as good as no charge, and the tracer passes through it.
    bool isPresent() const noexcept { return std::abs(charge) >= 0.005f; }
    bool operator==(const Source&) const = default;
};

struct Settings
{
    std::array<Source, 3> sources {};
    Vec probe {};                  // measures the field, and a tracer starts from it
    float tracerCharge = 1.0f;
    float tracerMass = 1.0f;
    float gate = 0.0f;             // the potential that sounds when the tracer passes it
    float rate = 1.0f;             // of the tracer's time
    bool grounded = false;
    bool contours = true;          // are drawn
};

struct State
{
    Vec position {};               // of the tracer
    Vec velocity {};
    std::uint64_t steps = 0;       // since it started
    std::uint64_t generation = 0;  // counts starts and resets, so that the picture knows a new flight
    bool active = false;           // it flies
};

struct Field
{
    double potential;
    Vec strength;                  // and where it pushes a positive charge
};
Field at(const Settings&, Vec place);
bool contains(Vec place);                              // the bench
bool touchesSource(const Settings&, Vec place);

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Electrostatic Bench",
        .key = "electric",
        .events = { Contact::electricLaunch, Contact::electricGround },
        .observable = { "Probe potential", "V", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopElectric",
    };
    static constexpr ActionKind launchAction = ActionKind::launchElectrostatic;
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void launch(const Gesture&, Impacts&);             // from any place; the drag is the velocity
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;
    StepClock clock;

private:
    void release(Vec from, Vec velocity, int root, Impacts&);
    void land(Vec, Contact, int root, Impacts&);
    void sound(Vec, float strength, int note, Contact, Impacts&) const;
};
} // namespace kelmo::electrostatic
