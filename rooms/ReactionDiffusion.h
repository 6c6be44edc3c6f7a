// Two chemicals grow spots and stripes in a dish; two probes and the number of islands sound.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::reaction
{
inline constexpr const char* initialNames[] = { "Blank", "Centre seed", "Five seeds" };

inline constexpr ParameterRow parameters[] = {
    { "workshopReaction", "Reaction-Diffusion room", toggle(false) },
    { "reactionFeed", "Gray–Scott feed", number(0.0f, 0.09f, 0.0001f, 0.0545f) },
    { "reactionKill", "Gray–Scott decay", number(0.015f, 0.09f, 0.0001f, 0.062f) },
    { "reactionDu", "Reactant U diffusion", number(0.008f, 0.22f, 0.001f, 0.16f) },
    { "reactionDv", "Reactant V diffusion", number(0.002f, 0.17f, 0.001f, 0.08f) },
    { "reactionRate", "Model iterations per second", number(35.0f, 300.0f, 1.0f, 180.0f) },
    { "reactionBrush", "Reagent brush radius (cells)", number(2.0f, 11.0f, 0.1f, 5.0f) },
    { "reactionThreshold", "Reaction concentration threshold", number(0.07f, 0.5f, 0.001f, 0.18f) },
    { "reactionProbeAX", "Reaction probe A X", number(-0.96f, 0.96f, 0.001f, -0.28f) },
    { "reactionProbeAY", "Reaction probe A Y", number(-0.94f, 0.94f, 0.001f, -0.25f) },
    { "reactionProbeBX", "Reaction probe B X", number(-0.96f, 0.96f, 0.001f, 0.32f) },
    { "reactionProbeBY", "Reaction probe B Y", number(-0.94f, 0.94f, 0.001f, 0.25f) },
    { "reactionInitial", "Initial reagent pattern", choice(initialNames, 2) },
    { "reactionWrap", "Periodic reactor edges", toggle(true) },
};

// The dish reaches from (-1, -1) in its upper left corner to (1, 1): the middles of the outermost cells.
inline constexpr int columns = 80, rows = 48;
inline constexpr std::size_t cellCount = (std::size_t) columns * rows;
using Grid = std::array<float, cellCount>;             // row by row

struct Settings
{
    float feed = 0.0545f;                  // of fresh U
    float kill = 0.062f;                   // decay of V
    float du = 0.16f;                      // how fast U and V spread
    float dv = 0.08f;
    float rate = 180.0f;                   // iterations per second
    float brush = 5.0f;                    // radius in cells
    float threshold = 0.18f;               // of V: from here on a cell belongs to an island, and a probe is high
    std::array<Vec, 2> probes { { { -0.28f, -0.25f }, { 0.32f, 0.25f } } };
    std::int32_t initial = 2;              // place in initialNames
    bool wraps = true;                     // opposite edges touch; else nothing passes an edge
};

struct Recipe                              // feed and decay whose patterns last
{
    const char* name;
    float feed;
    float kill;
};
inline constexpr Recipe recipes[] = { { "Coral", 0.0545f, 0.062f }, { "Spots", 0.0367f, 0.0635f },
                                      { "Labyrinth", 0.029f, 0.057f } };

struct Islands
{
    std::int32_t count = 0;                // of more than 3 cells
    std::int32_t coverage = 0;             // cells in all, also of the smaller ones
};
Islands islandsIn(const Grid&, float threshold, bool wraps);

float valueAt(const Grid&, Vec place);     // between the cells

struct State
{
    Grid u {};                             // what V feeds on
    Grid v {};                             // what grows into spots and stripes
    StepClock iterations {};
    std::uint64_t steps = 0;               // iterations since the start
    std::array<bool, 2> isHigh {};         // at the probes
    Islands islands {};                    // at the last count
    bool ready = false;                    // the dish was filled
};

struct Picture
{
    Grid v;
    Settings settings;
    std::array<float, 2> probes;           // V there
    std::uint64_t steps;
    Islands islands;
};

enum { seed = 26, wash = 27, clearDish = 28 };         // gestures

struct Room
{
    static constexpr RoomCard card {
        .title = "Reaction-Diffusion",
        .key = "reaction",
        .events = { Contact::reactionSeed, Contact::reactionDecrease },
        .observable = { "Probe A concentration", "%", Timbre::soft, 1.25f },
        .parameters = parameters,
        .toggle = "workshopReaction",
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset() { fill(settings.initial); }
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
    void fill(int pattern);
    void settle();                                         // feed and decay arrive at once
    bool paint(Vec place, float radius, bool washes);      // false: nothing to see of it
    void paint(Vec place, float radius, bool washes, int root, Impacts&);
    void iterate();
    void readProbes(int root, Impacts&);
    void countIslands(int root, Impacts&);

    // As the dish has them. They follow the settings slowly: a grown pattern has used up its feed, and a sudden change
    // would starve it.
    float feed = settings.feed;
    float kill = settings.kill;
};
} // namespace kelmo::reaction
