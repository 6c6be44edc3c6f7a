// Light passes a row of polarizers; how much arrives at the photodiode is heard as pitch and loudness.
#pragma once

#include "rooms/Room.h"

namespace kelmo::polarization
{
enum class Source : std::int32_t { linear, circular, unpolarized };
enum class Element : std::int32_t { none, polarizer, quarterWave, halfWave };
inline constexpr const char* sourceNames[] = { "Linear", "Circular", "Unpolarized" };
inline constexpr const char* elementNames[] = { "Empty", "Linear polarizer", "Quarter-wave plate", "Half-wave plate" };

inline constexpr ParameterRow parameters[] = {
    { "workshopPolar", "Polarization Bench room", toggle(false) },
    { "polarSource", "Polarization source", choice(sourceNames) },
    { "polarMiddle", "Middle optical element", choice(elementNames, 1) },
    { "polarInputAngle", "Input polarization axis", number(0.0f, 180.0f, 0.1f, 0.0f) },
    { "polarFirstAngle", "First polarizer axis", number(0.0f, 180.0f, 0.1f, 0.0f) },
    { "polarMiddleAngle", "Middle optic axis", number(0.0f, 180.0f, 0.1f, 45.0f) },
    { "polarAnalyzer", "Analyzer axis", number(0.0f, 180.0f, 0.1f, 90.0f) },
    { "polarScanHz", "Analyzer half-turns per second", number(0.1f, 2.5f, 0.01f, 0.6f) },
    { "polarScan", "Scan analyzer angle", toggle(false) },
};

// What stands before the analyzer. All angles are in degrees and against the clock.
struct Bench
{
    Source source = Source::linear;
    Element middle = Element::polarizer;
    float inputAngle = 0.0f;
    float firstAngle = 0.0f;
    float middleAngle = 45.0f;

    bool operator==(const Bench&) const = default;
};

struct Settings
{
    Bench bench;
    float analyzer = 90.0f;
    float scanRate = 0.6f;         // half turns in a second
    bool scan = false;             // a motor turns the analyzer
};

struct State
{
    double phase = 0.0;            // how far the motor has turned the analyzer, as a share of a half turn; below 1
};

// A beam by its Stokes parameters: what differs between two crossed polarizers, upright or oblique, or between the two
// circular ones.
struct Beam
{
    double intensity;
    double upright;
    double oblique;
    double circular;
};
Beam throughPolarizer(const Beam&, double angle);

struct Train                       // the beam behind each element
{
    Beam source;
    Beam first;
    Beam middle;
};
Train trainOf(const Bench&);

double analyzerAngle(const State&, const Settings&);               // where it stands now; from 0, below 180

struct Picture
{
    Settings settings;
    State state;
    Train train;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Polarization Bench",
        .key = "polar",
        .events = { Contact::polarReading, Contact::polarMinimum },
        .observable = { "Analyzer transmission", "%", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopPolar",
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key& key, Impacts& impacts) { read(key.velocity, key.root, impacts); }
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state, train }; }
    void archive(Archive&);

    Settings settings;
    State state;
    Train train = trainOf({});
    StepClock clock;

private:
    double transmission() const;
    void read(float strength, int root, Impacts&) const;
};
} // namespace kelmo::polarization
