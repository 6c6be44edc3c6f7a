// Solitary waves overtake each other in a canal; two gauges and the meeting crests sound.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::canal
{
inline constexpr ParameterRow parameters[] = {
    { "workshopCanal", "Soliton Canal room", toggle(false) },
    { "canalDepth", "Still water depth (metres)", number(0.15f, 2.5f, 0.001f, 0.8f, 0.64f) },
    { "canalGravity", "Gravity (metres per second squared)", number(0.2f, 27.0f, 0.01f, 9.81f, 0.67f) },
    { "canalSpan", "Visible canal in water depths", number(24.0f, 85.0f, 0.1f, 52.0f) },
    { "canalClock", "Played shallow-water time units per second", number(12.0f, 165.0f, 0.1f, 90.0f) },
    { "canalDrift", "Additional frame speed relative to shallow-water speed", number(-0.1f, 0.25f, 0.0001f, 0.05f) },
    { "canalHeightA", "Wave A relative amplitude", number(0.025f, 0.27f, 0.0001f, 0.24f) },
    { "canalHeightB", "Wave B relative amplitude", number(0.025f, 0.27f, 0.0001f, 0.075f) },
    { "canalHeightC", "Wave C relative amplitude", number(0.025f, 0.27f, 0.0001f, 0.038f) },
    { "canalStartA", "Wave A incoming position in water depths", number(-42.0f, 42.0f, 0.01f, -15.0f) },
    { "canalStartB", "Wave B incoming position in water depths", number(-42.0f, 42.0f, 0.01f, 2.5f) },
    { "canalStartC", "Wave C incoming position in water depths", number(-42.0f, 42.0f, 0.01f, 16.0f) },
    { "canalGateA", "Wave gauge A in the moving frame", number(0.0f, 1.0f, 0.001f, 0.36f) },
    { "canalGateB", "Wave gauge B in the moving frame", number(0.0f, 1.0f, 0.001f, 0.68f) },
    { "canalThreshold", "Gauge threshold in water depths", number(0.015f, 0.2f, 0.001f, 0.052f) },
    { "canalCount", "Solitons in the canal", whole(1, 3, 2) },
    { "canalReference", "Overlay noninteracting profiles", toggle(true) },
    { "canalLoop", "Repeat the encounter", toggle(false) },
};

inline constexpr std::size_t mostWaves = 3;    // A, B and C

// Lengths count in depths of the still water, and times in what a small wave takes for one depth, except where a unit
// is named. Places are seen from a frame that runs along with the small waves.
struct Waves
{
    double depth = 0.8;            // m
    double gravity = 9.81;         // m/s²
    std::array<double, mostWaves> heights { 0.24, 0.075, 0.038 };
    std::array<double, mostWaves> starts { -15.0, 2.5, 16.0 };
    std::int32_t count = 2;

    bool operator==(const Waves&) const = default;
};

struct Gauges
{
    double span = 52.0;                            // of the visible canal
    std::array<double, 2> places { 0.36, 0.68 };   // from 0 at its left end to 1 at its right
    double threshold = 0.052;                      // the height that sounds

    bool operator==(const Gauges&) const = default;
};

struct Settings
{
    Waves waves;
    Gauges gauges;
    double clock = 90.0;           // time that is played in a second
    double drift = 0.05;           // speed of the visible canal
    bool showsReference = true;    // the waves as each would run alone
    bool repeats = false;
};

// ---- The water is a sum over all subsets of the waves: exact at any time, so that no error adds up.

template <typename Entry, std::size_t capacity> struct Few
{
    std::array<Entry, capacity> entries {};
    std::size_t count = 0;

    void add(const Entry& entry)
    {
        if (count < capacity)
            entries[count++] = entry;
    }
    const Entry* begin() const { return entries.data(); }
    const Entry* end() const { return entries.data() + count; }
};

struct Soliton
{
    double height = 0.0;
    double steepness = 0.0;        // of its sides: 1 / length
    double speed = 0.0;
    double start = 0.0;            // of its crest, as long as it runs alone
    double origin = 0.0;           // the same in the sum, which places it where faster waves will leave it
    double shift = 0.0;            // how far the others have pushed it when all is over
    bool isDistinct = false;       // false for a second one of the same height: it could never meet the first
};
struct Term
{
    double perLength;
    double perTime;
    double phase;
};
struct Crossing                    // where two waves would pass each other if they did not feel it
{
    double time;
    double position;
    std::int32_t slower;           // of the two waves
};
struct Model
{
    std::array<Soliton, mostWaves> solitons {};
    Few<Term, 8> terms {};
    Few<Crossing, 3> crossings {};
    double shallowSpeed = 0.0;     // m/s, of small waves
    double volume = 0.0;           // m² of water above the still level
    double horizon = 410.0;        // the time at which all is over
};
Model modelOf(const Waves&);

struct Surface
{
    double height;
    double slope;
};
Surface surfaceAt(const Model&, double x, double time);
double referenceAt(const Model&, double x, double time);       // height, if no wave felt another

struct Crest
{
    double position = 0.0;
    double height = 0.0;
};
struct Crests
{
    Few<Crest, 4> list {};         // from left to right
    Crest highest {};              // of all, also of a fifth
};
Crests crestsAt(const Model&, double time);

// ---- The room

struct State
{
    double time = 0.0;             // since the launch
    StepClock clock {};
    double centre = 0.0;           // of the visible canal
    double topHeight = 0.0;        // of the highest crest
    std::uint32_t generation = 0;  // starts so far
    std::uint32_t crossingsPassed = 0;
    std::int32_t crestCount = 0;
    std::array<bool, 2> isHigh {};         // at the gauges
    bool isRunning = false;
    bool isFalling = false;        // the highest crest, since two have merged
    bool hadMinimum = false;
};

struct Picture
{
    Settings settings;
    Model model;
    State state;
    Crests crests;
    std::array<double, 2> gauges;          // heights there
    std::array<float, 192> surface;        // heights, evenly over the visible canal
    std::array<float, 192> reference;
};

enum { launchWaves = 160, returnToStart = 161 };       // gestures

struct Room
{
    static constexpr RoomCard card {
        .title = "Soliton Canal",
        .key = "canal",
        .events = { Contact::canalLaunch, Contact::canalReference },
        .observable = { "Gauge A wave height", "m", Timbre::warm, 1.42f },
        .parameters = parameters,
        .toggle = "workshopCanal",
        .startsAnew = true,
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset() { restart(true); }
    void press(const Key& key, Impacts& impacts) { launch(key.note, impacts); }
    void gesture(const Gesture&, Impacts&);
    void advance(const Tick&, Impacts&);
    Reading measure() const;
    Picture picture() const;
    void archive(Archive&);

    Settings settings;
    State state;
    Model model = modelOf(settings.waves);

private:
    void restart(bool running);
    void launch(int note, Impacts&);
    void step(const Tick&, Impacts&);
    void passCrossings(double before, int root, Impacts&);
    void watchCrests(int root, Impacts&);
    void readGauges(int root, Impacts&);
    void syncGauges();
    double offsetOf(std::size_t gauge) const;              // from the middle of the visible canal
    double heightAt(std::size_t gauge) const;
    void report(Contact, double strength, double position, int note, Impacts&) const;

    bool mayStartAnew = true;
};
} // namespace kelmo::canal
