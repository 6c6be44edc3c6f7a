// A moon of loose rubble circles too close to its planet; knocks, snapping bonds and the break-up sound.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::roche
{
inline constexpr ParameterRow parameters[] = {
    { "workshopRoche", "Roche Limit room", toggle(false) },
    { "rocheDistance", "Orbit distance in primary radii", number(1.11f, 5.0f, 0.001f, 2.18f) },
    { "rocheDensity", "Satellite to primary density ratio", number(0.22f, 2.4f, 0.001f, 0.68f, 0.73f) },
    { "rocheCohesion", "Aggregate cohesive strength", number(0.0f, 1.0f, 0.001f, 0.0f) },
    { "rocheDamping", "Granular contact damping", number(0.0f, 1.0f, 0.001f, 0.58f) },
    { "rocheClock", "Roche normalized time per second", number(0.12f, 4.2f, 0.01f, 2.4f) },
    { "rocheGate", "Radial gate relative to Hill radius", number(0.38f, 2.55f, 0.001f, 1.0f) },
    { "rocheSpin", "Initial spin relative to orbit rotation", number(-1.35f, 1.35f, 0.001f, 0.0f) },
    { "rocheKick", "Roche kick amplitude", number(0.045f, 1.6f, 0.001f, 0.28f, 0.52f) },
    { "rocheZoom", "Roche local view magnification", number(0.23f, 3.0f, 0.01f, 1.0f, 0.63f) },
    { "rocheBonds", "Show intact cohesive bonds", toggle(true) },
    { "rocheTraces", "Show fragment trails", toggle(true) },
};

inline constexpr int grainCount = 61;
inline constexpr double unitLength = 0.052;    // of the primary's radius: the satellite's own radius, in which it is told

struct Settings
{
    float distance = 2.18f;        // primary radii
    float density = 0.68f;         // of the satellite, in that of the primary
    float cohesion = 0.0f;         // 0: no bonds
    float damping = 0.58f;
    float clock = 2.4f;            // time units in a second; at the primary's surface a circular orbit takes 2 pi
    float gate = 1.0f;             // Hill radii
    float spin = 0.0f;
    float kick = 0.28f;
    float zoom = 1.0f;
    bool bonds = true;
    bool traces = true;
};

struct Model
{
    double omega;                  // of the orbit
    float hill;                    // radius within which the satellite's own gravity wins
    float fluidLimit;              // primary radii: a liquid moon breaks up within it
    float grainGravity;
};
Model compute(const Settings&);

// The frame turns with the orbit: x points away from the primary, y along the orbit. The first grain is the middle one.
struct Grain
{
    Vec position {};
    Vec velocity {};
    bool lost = false;             // it lies on the primary
    std::uint32_t gates = 0;       // bit 0: it has passed the inner one, bit 1: the outer one
};

struct Bond
{
    std::uint8_t a = 0;
    std::uint8_t b = 0;
    bool broken = false;
};

struct State
{
    std::array<Grain, grainCount> grains {};
    std::array<Bond, 184> bonds {};
    std::size_t bondCount = 0;
    double time = 0.0;
    double phase = 0.0;            // of the orbit, radians
    StepClock clock {};
    double nextContact = 0.0;      // the earliest time of the next event of its kind
    double nextSnap = 0.0;
    std::uint64_t generation = 0;  // 0: there is no satellite yet
    int lost = 0;
    int countdown = 0;             // steps to the next look at the clusters
    bool fragmented = false;

    Vec centre() const { return grains[0].position; }
};

// Grains that hang together.
struct Clusters
{
    int count = 0;
    int largest = 0;               // grains
};
Clusters clustersOf(const State&);
Vec externalField(Vec place, const Settings&, const Model&);   // tide and centrifugal force

struct Picture
{
    Settings settings;
    Model model;
    State state;
    Clusters clusters;
};

enum { kickOutwards = 62, kickInwards };               // gestures

struct Room
{
    static constexpr RoomCard card {
        .title = "Roche Limit",
        .key = "roche",
        .events = { Contact::rocheKick, Contact::rochePrimary },
        .observable = { "Radial tidal acceleration", "", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopRoche",
        .eventsFollow = false,
        .startsAnew = true,
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void advance(const Tick&, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, model, state, clustersOf(state) }; }
    void archive(Archive&);

    Settings settings;
    Model model = compute({});
    State state;

private:
    void disturb(Vec offset, Vec impulse, int note, float strength, Impacts&);
    void step(int root, Impacts&);
};
} // namespace kelmo::roche
