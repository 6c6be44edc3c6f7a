// A column carries its load until it suddenly bows to one side; bowing and straightening sound.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::buckling
{
inline constexpr const char* modes[] = { "First mode", "Second mode", "Third mode" };

inline constexpr ParameterRow parameters[] = {
    { "workshopBuckling", "Euler Buckling room", toggle(false) },
    { "bucklingMode", "Constrained column mode", choice(modes) },
    { "bucklingLength", "Original column length (m)", number(0.25f, 2.0f, 0.001f, 0.7f) },
    { "bucklingWidth", "Rectangular section width (mm)", number(4.0f, 40.0f, 0.01f, 16.0f) },
    { "bucklingThickness", "Bending section thickness (mm)", number(0.5f, 5.0f, 0.01f, 2.4f) },
    { "bucklingElastic", "Young modulus (GPa)", number(2.0f, 220.0f, 0.1f, 69.0f, 0.57f) },
    { "bucklingLoad", "Axial force / critical force", number(0.0f, 1.38f, 0.001f, 0.9f) },
    { "bucklingRate", "Cycling load frequency (Hz)", number(0.05f, 2.5f, 0.01f, 0.34f) },
    { "bucklingDepth", "Cycling load amplitude", number(0.02f, 0.6f, 0.001f, 0.25f) },
    { "bucklingHeight", "Sensor distance from unloaded axis", number(0.015f, 0.35f, 0.001f, 0.12f) },
    { "bucklingCycle", "Cycle the axial load", toggle(false) },
    { "bucklingGuide", "Show probe and comparison branch", toggle(true) },
};

inline constexpr double highestLoad = 1.38;    // shares of the critical force, as all loads here

struct Settings
{
    float length = 0.7f;           // m
    float width = 16.0f;           // mm
    float thickness = 2.4f;        // mm, in the direction in which it bows
    float elasticity = 69.0f;      // GPa, Young's modulus
    float load = 0.9f;
    float rate = 0.34f;            // Hz, of the cycling load
    float depth = 0.25f;           // of the cycling load
    float sensor = 0.12f;          // distance from the straight column; shares of its length, as all places here
    std::int32_t mode = 1;         // half waves
    bool cycles = false;
    bool guides = true;            // the sensors and the mirrored column are drawn
};

// A column at rest under a load. Up to the critical force it is straight.
struct Equilibrium
{
    double critical;               // newton
    double force;                  // newton
    double chord = 1.0;            // from end to end
    double deflection = 0.0;       // the widest
    double modulus = 0.0;          // sine of half the angle at its ends
    double wave = 0.0;             // how fast the angle turns along the column
    double curvature = 0.0;        // 1/m, the strongest
    double moment = 0.0;           // newton metres, the strongest
};
Equilibrium equilibrium(const Settings&, double load);

using Shape = std::array<Vec, 161>;            // from (0, 0) to (chord, 0), with y upwards
Shape shapeOf(const Equilibrium&, int branch);

struct State
{
    double load = 0.9;
    double phase = 0.0;            // turns, of the cycling load
    double pulse = 1.0;            // how much of a load pulse is over; 1: there is none
    float strength = 1.0f;         // of the pulse
    std::int32_t branch = 1;       // the side that it bows to: 1 up, -1 down
    std::int32_t lastBranch = 1;   // a step ago
    std::int32_t transposition = 0;    // semitones, by the key that pushed it
    bool isBuckled = false;
    bool isDetected = false;       // it reaches the sensor
};

struct Picture
{
    Settings settings;
    State state;
    Equilibrium column;
};

enum { chooseUpper = 37, chooseLower = 38, loadPulse = 39 };    // gestures

struct Room
{
    static constexpr RoomCard card {
        .title = "Euler Buckling",
        .key = "buckling",
        .events = { Contact::bucklingOnset, Contact::bucklingProbe },
        .observable = { "Column deflection", "mm", Timbre::warm },
        .parameters = parameters,
        .toggle = "workshopBuckling",
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state, equilibrium(settings, state.load) }; }
    void archive(Archive&);

    Settings settings;
    State state;
    StepClock clock;

private:
    void push(int branch, float strength, int transposition);
    void moveLoad();
    void report(Contact, int note, float strength, int side, Impacts&) const;
};
} // namespace kelmo::buckling
