// Wind sheds vortices behind a cylinder; its lift and two probes in the wake sound.
#pragma once

#include "rooms/Room.h"

#include <array>
#include <optional>

namespace kelmo::vortex
{
inline constexpr const char* views[] = { "Vorticity", "Flow speed" };

inline constexpr ParameterRow parameters[] = {
    { "workshopVortexTunnel", "Vortex Tunnel room", toggle(false) },
    { "flowReynolds", "Inlet Reynolds number", number(18.0f, 165.0f, 0.1f, 110.0f) },
    { "flowDiameter", "Cylinder diameter in lattice cells", number(12.0f, 20.0f, 0.25f, 16.0f) },
    { "flowX", "Cylinder axial position", number(0.11f, 0.4f, 0.001f, 0.23f) },
    { "flowY", "Cylinder vertical position", number(0.3f, 0.7f, 0.001f, 0.5f) },
    { "flowRate", "Tunnel steps per second", number(180.0f, 950.0f, 1.0f, 680.0f) },
    { "flowLift", "Lift detector threshold", number(0.06f, 0.65f, 0.01f, 0.16f) },
    { "flowProbeLevel", "Vorticity probe threshold", number(0.15f, 3.5f, 0.01f, 0.85f) },
    { "flowPulse", "Transverse gust strength", number(0.005f, 0.15f, 0.001f, 0.07f) },
    { "flowProbeAX", "Wake probe A horizontal position", number(0.05f, 0.95f, 0.001f, 0.55f) },
    { "flowProbeAY", "Wake probe A vertical position", number(0.08f, 0.92f, 0.001f, 0.4f) },
    { "flowProbeBX", "Wake probe B horizontal position", number(0.05f, 0.95f, 0.001f, 0.66f) },
    { "flowProbeBY", "Wake probe B vertical position", number(0.08f, 0.92f, 0.001f, 0.6f) },
    { "flowView", "Wind tunnel field", choice(views) },
    { "flowVectors", "Show local flow vectors", toggle(false) },
};

// Places are shares of the tunnel: (0, 0) is the upper corner at the inlet, (1, 1) the lower one at the outlet. Speeds
// are cells per step.
inline constexpr int columns = 128, rows = 64;
inline constexpr float streamSpeed = 0.085f;

struct Cylinder
{
    float diameter = 16.0f;                // cells
    float x = 0.23f;
    float y = 0.5f;

    bool operator==(const Cylinder&) const = default;
};

enum class FlowView : std::int32_t { vorticity, speed };

struct Settings
{
    Cylinder cylinder {};
    float reynolds = 110.0f;
    float rate = 680.0f;                   // steps per second
    float liftThreshold = 0.16f;
    float probeThreshold = 0.85f;
    float gust = 0.07f;                    // speed of a puff across the stream
    std::array<Vec, 2> probes { { { 0.55f, 0.4f }, { 0.66f, 0.6f } } };
    FlowView view = FlowView::vorticity;
    bool vectors = false;
};

// ---- The air. Each cell holds nine portions, of which one rests and eight move on to a neighbour with every step;
// where they meet they approach a balance (lattice Boltzmann method).

class Air
{
    struct Span                            // of the cylinder in a row
    {
        int begin = 0;
        int end = 0;
    };

public:
    void fill(const Cylinder&);                            // with a steady stream around it
    std::optional<Vec> step(float diameter, float reynolds);       // the force on the cylinder; nothing: it blew up
    bool push(Vec place, float speed);                     // downwards; false inside the cylinder
    bool isSolid(int row, int column) const
    {
        const Span& span = cylinder[(std::size_t) row];
        return span.begin <= column && column < span.end;
    }
    Vec velocityAt(int row, int column) const;             // 0 inside the cylinder
    std::array<Vec, columns> velocitiesIn(int row) const;  // the same, quickly
    void archive(Archive&, const Cylinder&);

private:
    static constexpr int directions = 9, margin = 8, stride = columns + 2 * margin;
    using Plane = std::array<float, (std::size_t) (rows + 2) * stride>;    // its margin takes what leaves the tunnel
    using Planes = std::array<Plane, directions>;
    struct Relaxation;
    struct Touch                           // a portion that would move into the cylinder
    {
        std::int16_t row;
        std::int16_t column;
        std::int16_t direction;
    };

    static constexpr std::size_t at(int row, int column)
    {
        return (std::size_t) ((row + 1) * stride + column + margin);
    }
    void place(const Cylinder&);
    void settleCylinder(Planes&) const;
    bool collide(int row, int column, const Relaxation&);
    Vec reflectAtCylinder(Planes&) const;
    static void reflectAtWalls(Planes&);
    static void openEnds(Planes&);

    std::array<Planes, 2> sets {};         // the air now, and that of the next step
    std::size_t current = 0;
    std::array<Span, rows> cylinder {};
    std::array<Touch, 256> touches {};     // in the order in which their forces add up; 20 cells across have some 200
    std::size_t touchCount = 0;
};

float curlAt(const Air&, Vec place, float diameter);       // 1: the stream's speed over the cylinder's diameter

struct State
{
    Cylinder cylinder {};                  // around which the air was set up
    std::uint64_t steps = 0;               // since then
    StepClock clock {};
    float lift = 0.0f;                     // coefficients, smoothed: downwards and downstream
    float drag = 0.0f;
    float strouhal = 0.0f;                 // how often vortices come; 0: not known
    std::int32_t liftSign = 0;             // of the last lift that sounded
    std::array<std::uint64_t, 2> liftSteps {};             // when lift sounded, upwards and downwards; 0: never
    std::array<std::uint64_t, 2> probeSteps {};            // when the probes did
    std::array<bool, 2> latched {};        // a probe waits for calmer air
    bool ready = false;                    // the air was set up
};

struct Picture
{
    struct Cell                            // velocity: 60 is the stream's
    {
        std::int8_t x;
        std::int8_t y;
        std::int8_t curl;
    };

    Settings settings;
    std::array<Cell, (std::size_t) rows * columns> cells;
    std::array<float, 2> curls;            // at the probes
    float lift;
    float drag;
    float strouhal;
    std::uint64_t steps;
};

enum { gustUp = 45, gustDown = 46 };       // gestures

struct Room
{
    static constexpr RoomCard card {
        .title = "Vortex Tunnel",
        .key = "flow",
        .events = { Contact::flowLiftUp, Contact::flowGust },
        .observable = { "Lift coefficient", "", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopVortexTunnel",
        .startsAnew = true,
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void advance(const Tick&, Impacts&);
    Reading measure() const;
    Picture picture() const;
    void archive(Archive&);

    Settings settings;
    State state;
    Air air;

private:
    Vec behindCylinder() const;
    void blow(Vec place, float speed, int root, Impacts&);
    void step(int root, Impacts&);
    void watchLift(int root, Impacts&);
    void readProbe(std::size_t, int root, Impacts&);

    bool mayStartAnew = true;
};
} // namespace kelmo::vortex
