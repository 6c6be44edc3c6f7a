// A probe flies between the Earth and the Moon; it sounds as it crosses a line, or hits one of them.
//
// The frame turns with the two, so that both rest in it, with their common centre of mass at (0, 0). Their distance is 1,
// a month lasts 2π units of time, and y points up.
#pragma once

#include "rooms/Room.h"

namespace kelmo::threeBody
{
struct Body
{
    double x;
    double mass;                   // share of both
    double radius;
    int note;                      // semitones above the root, when the probe hits it
};
inline constexpr double moonMass = 0.01215058560962404;
inline constexpr Body earth { -moonMass, 1.0 - moonMass, 0.01635, 43 };
inline constexpr Body moon { 1.0 - moonMass, moonMass, 0.00446, 55 };

// What rests here stays, at least for a while.
inline constexpr Vec lagrangePoints[] = { { 0.836915135383606f, 0.0f }, { 1.1556822061538696f, 0.0f },
                                          { -1.0050626993179321f, 0.0f }, { 0.4878494143486023f, 0.8660253882408142f },
                                          { 0.4878494143486023f, -0.8660253882408142f } };

struct Motion
{
    double x;
    double y;
    double vx;
    double vy;
};
struct Orbit
{
    const char* name;
    Motion start;
};
inline constexpr Orbit orbits[] = {
    { "L1 Lyapunov", { 0.8179887112170869, 0.0, 0.0, 0.1846207097246923 } },
    { "Lunar retrograde", { 0.8300628461718365, 0.0, 0.0, 0.4939719888893174 } },
    { "L4 Trojan", { 0.5278494143903759, 0.8660254037844386, 0.0, 0.0 } },
};
inline constexpr auto orbitNames = namesOf(orbits);

inline constexpr ParameterRow parameters[] = {
    { "workshopProbe", "Three-Body Lab room", toggle(false) },
    { "probePreset", "Probe initial orbit", choice(orbitNames) },
    { "probeSpeed", "Probe speed", number(0.1f, 2.0f, 0.01f, 1.0f) },
    { "probeKick", "Probe tangential velocity offset", number(-0.26f, 0.26f, 0.0001f, 0.0f) },
    { "probeSection", "Probe section height", number(-0.65f, 0.65f, 0.001f, 0.0f) },
};

struct Settings
{
    std::int32_t orbit = 0;        // where the probe starts
    float speed = 1.0f;            // units of time in a second
    float kick = 0.0f;             // what the start has more of vy
    float section = 0.0f;          // height of the line that sounds
};

struct State
{
    Motion probe = orbits[0].start;
    std::uint64_t steps = 0;       // since the start
    std::uint64_t launches = 0;    // starts of any kind: a new one begins a new trail
    bool running = true;           // until it hits a body or is lost
};

double jacobi(const Motion&);      // the energy that a free flight keeps, in this frame: higher is slower
Vec toMap(double x, double y);     // the room's map, where y points down
Vec fromMap(Vec);

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Three-Body Lab",
        .key = "probe",
        .events = { Contact::probeSection, Contact::probeImpact },
        .observable = { "Jacobi constant", "", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopProbe",
        .startsAnew = true,
    };
    static constexpr ActionKind launchAction = ActionKind::launchThreeBody;
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&) { reset(); }
    void launch(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;
    StepClock clock;

private:
    void start(const Motion&);
    bool ends(const Motion& before, int root, Impacts&) const;
    void crossSection(const Motion& before, int root, Impacts&) const;
};
} // namespace kelmo::threeBody
