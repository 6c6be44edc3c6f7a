// Three beads race down their tracks; each sounds at a gate and on arrival.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::cycloid
{
inline constexpr const char* modes[] = { "Fastest descent", "Equal-time descent" };
inline constexpr const char* bodies[] = { "Sliding point", "Solid sphere", "Solid cylinder", "Thin hoop" };

inline constexpr ParameterRow parameters[] = {
    { "workshopCycloid", "Cycloid Race room", toggle(false) },
    { "cycloidMode", "Cycloid experiment", choice(modes) },
    { "cycloidBody", "Rolling body", choice(bodies) },
    { "cycloidSpan", "Run width (m)", number(0.5f, 30.0f, 0.001f, 7.0f, 0.63f) },
    { "cycloidHeight", "Vertical drop (m)", number(0.5f, 15.0f, 0.001f, 3.2f, 0.62f) },
    { "cycloidGravity", "Track gravity (m/s squared)", number(0.1f, 274.0f, 0.01f, 9.81f, 0.31f) },
    { "cycloidInitialSpeed", "Launch speed (m/s)", number(0.0f, 10.0f, 0.01f, 0.0f, 0.62f) },
    { "cycloidCurveX", "Custom curve horizontal handle", number(0.02f, 0.98f, 0.001f, 0.18f) },
    { "cycloidCurveY", "Custom curve vertical handle", number(0.12f, 2.5f, 0.001f, 0.78f) },
    { "cycloidGate", "Track gate fraction", number(0.05f, 0.95f, 0.001f, 0.35f) },
    { "cycloidClock", "Track motion clock", number(0.1f, 5.0f, 0.01f, 1.0f, 0.61f) },
    { "cycloidStartA", "Bead A signed start", number(-0.98f, 0.98f, 0.001f, -0.82f) },
    { "cycloidStartB", "Bead B signed start", number(-0.98f, 0.98f, 0.001f, 0.56f) },
    { "cycloidStartC", "Bead C signed start", number(-0.98f, 0.98f, 0.001f, 0.3f) },
};

inline constexpr const char* laneNames[] = { "Cycloid", "Straight", "Custom curve" };

struct Settings                    // metres and seconds, as everywhere in this room
{
    // What the tracks follow from.
    float span = 7.0f;
    float height = 3.2f;
    float gravity = 9.81f;
    float launchSpeed = 0.0f;
    Vec curve { 0.18f, 0.78f };    // the custom curve's handle, in shares of span and height
    std::array<float, 3> starts { -0.82f, 0.56f, 0.3f };    // in the trough: along its arc, from rim to rim -1 to 1
    int mode = 0;
    int body = 0;
    float gate = 0.35f;            // share of the span; in the trough, of the way from its middle to either rim

    float clock = 1.0f;

    bool inTrough() const { return mode == 1; }
};

struct Arc                         // the cycloid of the race
{
    double theta = 1.0;            // radians that the rolling circle has turned at the finish
    double radius = 1.0;
};

struct Lane
{
    static constexpr int steps = 384;

    std::array<double, steps + 1> times {};    // when the bead has come (i / steps)² along its curve; not in the trough
    double duration = 0.0;                     // 0: this bead does not run
    double gateTime = 0.0;                     // 0: it never comes to a gate
};

struct Model
{
    std::array<Lane, 3> lanes;
    Arc arc;
    double acceleration = 0.0;                 // along a vertical track; a rolling body's is lower
    double frequency = 0.0;                    // of the swing in the trough, radians per second

    double duration() const;                   // until the last has arrived
};
void compute(const Settings&, Model&);         // fills it in place: 9 KB

struct State
{
    double time = 0.0;                         // since the release
    int note = 0;
    float velocity = 0.8f;
    bool running = false;
    std::array<bool, 3> gated {};
    std::array<bool, 3> finished {};
};

struct Bead
{
    Vec position;                              // from the start, or in the trough from the middle of its rims; y downwards
    float speed;
};
Vec racePoint(const Settings&, const Arc&, std::size_t lane, double share);
Vec troughPoint(const Settings&, double place);                // -1 to 1, as the starts
Bead beadAt(const Settings&, const Model&, std::size_t lane, double time);

inline constexpr Vec mapSize { 7.6f, 3.8f };   // of the tracks, where their events lie

struct Picture
{
    struct Runner
    {
        Bead bead;
        double duration;
        double gateTime;
    };
    Settings settings;
    State state;
    Arc arc;
    double acceleration;
    std::array<Runner, 3> runners;
};

inline constexpr int releaseBeads = 56;        // a gesture

struct Room
{
    static constexpr RoomCard card {
        .title = "Cycloid Race",
        .key = "cycloid",
        .events = { Contact::cycloidRelease, Contact::cycloidFinishC },
        .observable = { "Cycloid bead speed", "m/s", Timbre::warm },
        .parameters = parameters,
        .toggle = "workshopCycloid",
        .eventsFollow = false,
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const;
    void archive(Archive&);

    Settings settings;
    Model model;
    State state;
    StepClock clock;
    bool mayRebuild = true;        // since the last picture the tracks have not been worked out

private:
    void release(int note, float velocity, Impacts&);
};
} // namespace kelmo::cycloid
