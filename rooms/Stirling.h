// A hot-air engine turns; its strokes, the extremes of its pressure and the work of each turn sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::stirling
{
inline constexpr ParameterRow parameters[] = {
    { "workshopStirling", "Stirling Engine room", toggle(false) },
    { "stirlingCold", "Compression-side temperature (K)", number(235.0f, 800.0f, 1.0f, 295.0f) },
    { "stirlingHot", "Expansion-side temperature (K)", number(235.0f, 1150.0f, 1.0f, 675.0f) },
    { "stirlingPhase", "Expansion piston phase lead (deg)", number(-180.0f, 180.0f, 0.1f, 90.0f) },
    { "stirlingCharge", "Mean charge pressure (kPa)", number(75.0f, 2400.0f, 1.0f, 350.0f, 0.64f) },
    { "stirlingColdStroke", "Compression piston swept volume (cc)", number(30.0f, 300.0f, 1.0f, 125.0f) },
    { "stirlingHotStroke", "Expansion piston swept volume (cc)", number(30.0f, 300.0f, 1.0f, 105.0f) },
    { "stirlingDeadVolume", "Regenerator void volume (cc)", number(2.0f, 180.0f, 1.0f, 38.0f) },
    { "stirlingClearance", "Relative piston clearance", number(0.06f, 0.55f, 0.001f, 0.18f) },
    { "stirlingSpeed", "Crank revolutions per second", number(0.15f, 3.0f, 0.01f, 0.65f) },
    { "stirlingGate", "Instrumented crank angle (deg)", number(0.0f, 359.9f, 0.1f, 45.0f) },
    { "stirlingCycle", "Repeat the cycle", toggle(true) },
};

// What fixes the cycle. Volumes are in cm³; the compression piston is on the cold side, the expansion piston on the hot.
struct Engine
{
    float cold = 295.0f;           // K, held fixed
    float hot = 675.0f;
    float lead = 90.0f;            // degrees of the crank by which the hot piston is ahead
    float charge = 350.0f;         // kPa, mean of a turn
    float coldStroke = 125.0f;     // swept
    float hotStroke = 105.0f;
    float regenerator = 38.0f;     // between the two sides, always full of gas
    float clearance = 0.18f;       // what a piston leaves free, as a share of its stroke

    bool operator==(const Engine&) const = default;
};

struct Settings
{
    Engine engine;
    float speed = 0.65f;           // turns per second
    float gate = 45.0f;            // degrees of the crank at which a sensor sounds
    bool repeats = true;           // off: one turn for each start
};

// The ideal cycle of Schmidt: each side keeps its temperature, and the pressure is everywhere the same.
struct Model
{
    double regeneratorTemperature;         // K
    double charge;                         // kPa cm³/K: the sealed gas
    double mean, cosine, sine;             // cm³/K: volume over temperature, which changes with the crank's angle
    double minPressure, maxPressure;       // kPa
    double hotWork, coldWork;              // J in each turn; what the gas gives is positive
    double volumeSwing;                    // cm³, amplitude of the whole volume; 0 where the pistons cancel each other
    double pressureSwing;                  // the same of volume over temperature
    double largestVolume, lowestPressure;  // where the crank is then, in turns

    double work() const { return hotWork + coldWork; }
};
Model modelOf(const Engine&);

struct Reading
{
    double coldVolume, hotVolume;          // cm³, above the pistons
    double volume;                         // cm³, of all gas
    double pressure;                       // kPa
    double volumeRate;                     // above 0 while the gas expands
    double hotShare;                       // of the gas, in the hot side
};
Reading read(const Engine&, const Model&, double crank);       // at a place of the crank, in turns

struct State
{
    double crank = 0.0;            // turns, from 0 to below 1
    double remaining = 0.0;        // turns left of one that a key or the button started
    double progress = 0.0;         // turns since the last full cycle
    float speedFactor = 1.0f;      // of that started turn
    std::uint64_t cycles = 0;
    bool held = false;             // by the mouse
};

struct Picture
{
    Settings settings;
    Model model;
    State state;
};

// Gestures; the place in turns is the point's x. The last one comes from older takes: the window now sends
// releaseGesture, which is heard on every page.
enum { turnCrank = 47, holdCrank = 48, letCrankGo = 49 };

struct Room
{
    static constexpr RoomCard card {
        .title = "Stirling Engine",
        .key = "stirling",
        .events = { Contact::stirlingExpand, Contact::stirlingWork },
        .observable = { "Gas pressure", "kPa", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopStirling",
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    kelmo::Reading measure() const;
    Picture picture() const { return { settings, model, state }; }
    void archive(Archive&);

    Settings settings;
    Model model = modelOf(settings.engine);
    State state;
    StepClock clock;

private:
    void start(double crank, float speedFactor);
    void passMarks(double before, double now, int root, Impacts&) const;
    void countCycle(int root, Impacts&);
};
} // namespace kelmo::stirling
