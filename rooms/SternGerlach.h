// Atoms fly through magnets that leave them two ways; chance picks one, and the choice sounds.
#pragma once

#include "common/Random.h"
#include "rooms/Room.h"

#include <array>

namespace kelmo::spin
{
inline constexpr const char* layouts[] = { "Sequential analyzers", "Coherent recombination" };

inline constexpr ParameterRow parameters[] = {
    { "workshopSpin", "Stern-Gerlach room", toggle(false) },
    { "spinLabLayout", "Analyzer protocol", choice(layouts) },
    { "spinLabSourcePolar", "Source polar angle", number(0.0f, 180.0f, 0.1f, 90.0f) },
    { "spinLabSourceAzimuth", "Source azimuth angle", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "spinLabFirstPolar", "A polar angle", number(0.0f, 180.0f, 0.1f, 0.0f) },
    { "spinLabFirstAzimuth", "A azimuth angle", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "spinLabLastPolar", "B polar angle", number(0.0f, 180.0f, 0.1f, 90.0f) },
    { "spinLabLastAzimuth", "B azimuth angle", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "spinLabPurity", "Source polarization magnitude", number(0.0f, 1.0f, 0.001f, 1.0f) },
    { "spinLabPhase", "Relative path phase (degrees)", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "spinLabOverlap", "Spatial state overlap", number(0.0f, 1.0f, 0.001f, 1.0f) },
    { "spinLabRate", "Automatic atom rate", number(0.25f, 18.0f, 0.05f, 3.5f) },
    { "spinLabBurst", "Atoms per trigger", whole(1, 16, 4) },
    { "spinLabOpenUp", "Open upper arm", toggle(true) },
    { "spinLabOpenDown", "Open lower arm", toggle(true) },
    { "spinLabTag", "Measure which arm", toggle(false) },
    { "spinLabAuto", "Continuous atom source", toggle(false) },
};

struct Axis
{
    float polar;                   // degrees from the z axis
    float azimuth;                 // around it, from the x axis

    bool operator==(const Axis&) const = default;
};

// From the source through analyzer A, whose two arms can be closed, to analyzer B.
struct Bench
{
    Axis source { 90.0f, 0.0f };
    Axis first { 0.0f, 0.0f };     // A
    Axis last { 90.0f, 0.0f };     // B
    float purity = 1.0f;           // 0: every atom points anywhere
    float phase = 0.0f;            // degrees between the arms where they meet again
    float overlap = 1.0f;          // how well they meet
    bool recombines = false;       // the arms lead into one beam again
    bool upperOpen = true;
    bool lowerOpen = true;
    bool tagged = false;           // somebody looks which arm an atom takes

    bool operator==(const Bench&) const = default;
};

struct Settings
{
    Bench bench;
    float rate = 3.5f;             // atoms per second of the automatic source
    std::int32_t burst = 4;        // atoms for each click
    bool automatic = false;
};

using Spin = std::array<double, 3>;        // points where the spin is sure to be "up"; shorter: less sure

struct Model
{
    double alignment;              // of the two analyzers: 1 the same way, -1 opposite
    Spin output;                   // of the atoms that leave A
    double upper;                  // chance of the upper arm
    double passes;                 // chance to get through A
    double lastUp, lastDown;       // chances at B, of all atoms
    bool isResolved;               // the arm is known: the two no longer interfere
};
Model modelOf(const Bench&);

inline constexpr float leavesSource = 0.25f, splits = 0.36f, meetsShutter = 0.61f;     // places on the way, 1 is the end

// Its fate is drawn when it starts. For an arm or an outcome +1 is up, -1 down.
struct Atom
{
    float progress;                // 0 at the source, 1 at the detectors; below 0 it waits for its turn
    float duration;                // s of the whole way
    float upper;                   // chance of the upper arm
    std::int32_t arm;              // 0: nobody can tell
    std::int32_t outcome;          // 0: a shutter stops it
    std::int32_t note;
    bool recombines;
    bool clicksAtA;
};

struct State
{
    std::array<Atom, 64> atoms {};
    std::int32_t count = 0;
    double sourceClock = 0.0;              // share of the time to the next automatic atom
    Random chance { 0x3f92e8d1 };
    std::int64_t fired = 0;
    std::int64_t firstUp = 0, firstDown = 0;           // heard at A
    std::int64_t blocked = 0;
    std::int64_t lastUp = 0, lastDown = 0;             // at B
};

struct Picture
{
    Settings settings;
    Model model;
    State state;
};

enum { sendAtoms = 53, clearCounts = 54 };             // gestures

struct Room
{
    static constexpr RoomCard card {
        .title = "Stern-Gerlach",
        .key = "spinLab",
        .events = { Contact::spinSource, Contact::spinBDown },
        .observable = { "Final spin-up probability", "%", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopSpin",
        .eventsFollow = false,
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, model, state }; }
    void archive(Archive&);

    Settings settings;
    Model model = modelOf(settings.bench);
    State state;
    StepClock clock;

private:
    void fire(int count, int note, float speed, Impacts&);
    Atom draw(int note, float speed);
    bool move(Atom&, Impacts&);            // false when its way is over
};
} // namespace kelmo::spin
