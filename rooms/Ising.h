// A field of tiny magnets falls into order and turns over; reversals, order and sudden jumps sound.
#pragma once

#include "common/Random.h"
#include "rooms/Room.h"

#include <array>

namespace kelmo::ising
{
inline constexpr const char* initialNames[] = { "Random", "All up", "All down", "Split domains" };

inline constexpr ParameterRow parameters[] = {
    { "workshopIsing", "Ising Magnetism room", toggle(false) },
    { "isingInitial", "Initial magnetic domains", choice(initialNames, 3) },
    { "isingTemperature", "Ising temperature kT/J", number(0.4f, 6.2f, 0.001f, 2.15f) },
    { "isingField", "External field H/J", number(-2.0f, 2.0f, 0.001f, 0.0f) },
    { "isingRate", "Monte Carlo sweeps per second", number(2.0f, 35.0f, 0.1f, 15.0f) },
    { "isingAmplitude", "Field cycle amplitude", number(0.15f, 2.0f, 0.001f, 1.6f) },
    { "isingFrequency", "Field cycles per second", number(0.03f, 0.75f, 0.001f, 0.11f) },
    { "isingOrder", "Ordering threshold", number(0.25f, 0.98f, 0.001f, 0.74f) },
    { "isingCycle", "Cycle the external field", toggle(false) },
};

inline constexpr int side = 28;            // magnets in a row; each edge of the field touches the opposite one
inline constexpr int sites = side * side;

// Energies count in those of two neighbours that disagree.
struct Settings
{
    std::int32_t initial = 3;              // by chance, all up, all down, or half and half
    float temperature = 2.15f;
    float field = 0.0f;                    // from outside; positive ones turn the magnets up
    float rate = 15.0f;                    // sweeps a second, each with a try for every magnet
    float amplitude = 1.6f;                // of the field that swings
    float frequency = 0.11f;               // Hz
    float order = 0.74f;                   // the magnetization that sounds as ordered
    bool cycle = false;                    // the field swings
};

struct State
{
    std::array<std::int8_t, sites> spins {};       // 1 up, -1 down; row by row
    std::int32_t sum = 0;                  // of all spins
    std::int32_t bondEnergy = 0;           // of all neighbours
    std::int32_t sign = 0;                 // of the magnetization when it was last clear
    std::int64_t sweeps = 0;               // since the start
    std::int64_t generation = 0;           // starts so far; 0: the field is still empty
    Random random { 0x7b0a29ddu };
    float phase = 0.0f;                    // of the swinging field, in cycles
    float sweepClock = 0.0f;               // share of a sweep
    float acceptance = 0.0f;               // share of the tries that turned a magnet in the last sweep
    float pulseField = 0.0f;               // of the last key
    float pulseTime = 0.0f;                // seconds left of it
    float quietTime = 0.0f;                // seconds until another jump may sound
    bool ordered = false;
};

float magnetization(const State&);         // -1 to 1
float effectiveField(const State&, const Settings&);
float energyPerSpin(const State&, const Settings&);

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Ising Magnetism",
        .key = "ising",
        .events = { Contact::isingReversal, Contact::isingSeed },
        .observable = { "Magnetization", "%", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopIsing",
    };
    static const RoomPage& page();
    static constexpr ActionKind launchAction = ActionKind::seedIsing;  // paints

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void launch(const Gesture&, Impacts&);
    void advance(const Tick&, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;
    StepClock clock;

private:
    void step(const Tick&, Impacts&);
    int sweep(float field);
    void listen(float before, int lastTurned, const Tick&, Impacts&);
};
} // namespace kelmo::ising
