// Two kinds of particles wander through a membrane; passages and first arrivals at two probes sound.
#pragma once

#include "common/Random.h"
#include "rooms/Room.h"

#include <array>

namespace kelmo::diffusion
{
inline constexpr ParameterRow parameters[] = {
    { "workshopDiffusion", "Brownian Diffusion room", toggle(false) },
    { "diffusionDA", "Species A diffusivity", number(0.0f, 0.84f, 0.001f, 0.24f) },
    { "diffusionDB", "Species B diffusivity", number(0.0f, 0.84f, 0.001f, 0.52f) },
    { "diffusionPassA", "Membrane transmission for species A", number(0.0f, 1.0f, 0.001f, 0.8f) },
    { "diffusionPassB", "Membrane transmission for species B", number(0.0f, 1.0f, 0.001f, 0.2f) },
    { "diffusionDivider", "Membrane position (micrometres)", number(-2.8f, 2.8f, 0.1f, 0.0f) },
    { "diffusionProbeRadius", "Probe radius (micrometres)", number(0.15f, 0.65f, 0.01f, 0.32f) },
    { "diffusionProbeAX", "Diffusion probe A X", number(-3.0f, 3.0f, 0.01f, -1.15f) },
    { "diffusionProbeAY", "Diffusion probe A Y", number(-1.8f, 1.8f, 0.01f, -0.8f) },
    { "diffusionProbeBX", "Diffusion probe B X", number(-3.0f, 3.0f, 0.01f, 1.15f) },
    { "diffusionProbeBY", "Diffusion probe B Y", number(-1.8f, 1.8f, 0.01f, 0.8f) },
    { "diffusionBurst", "Particles per injection", whole(4, 96, 36) },
    { "diffusionMembrane", "Selective membrane", toggle(true) },
    { "diffusionAbsorb", "Absorbing outside walls", toggle(false) },
    { "diffusionDensity", "Concentration overlay", toggle(true) },
};

// The chamber is a lattice. Places count in micrometres from its middle, to 3.2 and 2.
inline constexpr int cellColumns = 64, cellRows = 40;
inline constexpr float cellSize = 0.1f;
inline constexpr std::size_t mostTracers = 420;
inline constexpr Vec inlets[] = { { -1.9f, 0.0f }, { 1.9f, 0.0f } };   // of species A and B

struct Cell
{
    std::uint8_t column = 0;
    std::uint8_t row = 0;
};
Vec centreOf(Cell);

struct Settings
{
    std::array<float, 2> diffusivity { 0.24f, 0.52f };     // µm² a second, of A and of B
    std::array<float, 2> passage { 0.8f, 0.2f };           // how often the membrane lets one through
    std::array<Vec, 2> probes { Vec { -1.15f, -0.8f }, Vec { 1.15f, 0.8f } };
    float divider = 0.0f;                  // where the membrane stands
    float probeRadius = 0.32f;
    std::int32_t burst = 36;               // particles that come in at once
    bool membrane = true;
    bool absorb = false;                   // the outer walls keep what they touch
    bool density = true;                   // is drawn
};
int membraneColumn(const Settings&);       // the first to the right of it
float membranePosition(const Settings&);

struct Tracer
{
    Cell cell {};
    Cell start {};                         // where it came in
    std::uint8_t species = 0;              // 0 A, 1 B
    std::uint8_t reached = 0;              // a bit for each probe
    double startSpread = 0.0;              // `spread` of its species when it came in
};

enum Happening { passed, rejected, reachedA, reachedB, absorbed, happenings };
struct Tally
{
    std::uint32_t total = 0;               // since the start
    std::uint32_t recent = 0;              // since it last sounded
    Vec sum {};                            // of the places of those

    void add(Vec place)
    {
        ++total;
        ++recent;
        sum = sum + place;
    }
};

struct State
{
    std::array<Tracer, mostTracers> tracers {};
    std::array<Tally, happenings> tallies {};
    std::array<double, 2> spread {};       // µm²: mean square of the way that a free one would have gone since the start
    Random random { 0xeb943127u };
    std::int64_t steps = 0;                // since the start
    std::int32_t count = 0;                // of tracers

    std::span<const Tracer> inside() const { return std::span(tracers).first((std::size_t) count); }
};

struct Species
{
    std::int32_t count = 0;
    std::int32_t left = 0;                 // of the membrane
    double meanSquare = 0.0;               // µm², of the ways from where they came in
    double expected = 0.0;                 // the same if nothing were in their way
};
std::array<Species, 2> statistics(const State&, const Settings&);

struct Picture
{
    struct Walker
    {
        Cell cell;
        std::uint8_t species;
    };

    Settings settings;
    std::array<Species, 2> species;
    std::array<std::uint32_t, happenings> totals;
    std::array<Walker, mostTracers> walkers;
    std::int32_t count;

    std::span<const Walker> inside() const { return std::span(walkers).first((std::size_t) count); }
};

enum { injectA = 20, injectB = 21 };       // gestures, with the place

struct Room
{
    static constexpr RoomCard card {
        .title = "Brownian Diffusion",
        .key = "diffusion",
        .events = { Contact::diffusionInject, Contact::diffusionOut },
        .observable = { "Tracer mean square displacement", "µm²", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopDiffusion",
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
    State state;
    StepClock clock;

private:
    void inject(Vec place, int species, int count, int root, Impacts&);
    bool hop(Tracer&);
    void touchProbes(Tracer&);
    void report(int root, Impacts&);
};
} // namespace kelmo::diffusion
