// Ions tremble in an alternating field; they sound as they cross two lines of light, or escape.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::paul
{
inline constexpr const char* speciesNames[] = { "Ion A", "Ion B", "Ion C" };

inline constexpr ParameterRow parameters[] = {
    { "workshopPaul", "Paul Ion Trap room", toggle(false) },
    { "paulDrive", "RF peak amplitude (volts)", number(0.0f, 70.0f, 0.01f, 16.0f, 0.7f) },
    { "paulBias", "Quadrupole DC bias (volts)", number(-8.0f, 8.0f, 0.01f, 0.15f) },
    { "paulFrequency", "RF source frequency (megahertz)", number(1.5f, 8.0f, 0.001f, 2.0f, 0.57f) },
    { "paulRadius", "Characteristic aperture radius (millimetres)", number(0.65f, 3.5f, 0.001f, 1.0f, 0.64f) },
    { "paulRate", "Played RF cycles per second", number(0.35f, 24.0f, 0.01f, 8.0f, 0.6f) },
    { "paulMassA", "Ion A mass (atomic mass units)", number(9.0f, 215.0f, 0.1f, 40.0f) },
    { "paulMassB", "Ion B mass (atomic mass units)", number(9.0f, 215.0f, 0.1f, 88.0f) },
    { "paulMassC", "Ion C mass (atomic mass units)", number(9.0f, 215.0f, 0.1f, 174.0f) },
    { "paulGateX", "X detector in aperture radii", number(-0.86f, 0.86f, 0.001f, 0.1f) },
    { "paulGateY", "Y detector in aperture radii", number(-0.86f, 0.86f, 0.001f, -0.1f) },
    { "paulKick", "Starting ion velocity per normalized RF time", number(0.008f, 0.48f, 0.001f, 0.06f, 0.58f) },
    { "paulSpecies", "Ion selected for injection", choice(speciesNames) },
    { "paulStrobe", "Show RF-synchronous samples", toggle(true) },
};

struct Field
{
    double drive = 16.0;           // volt, the peak of the alternating part
    double bias = 0.15;            // volt, the constant part
    double frequency = 2.0;        // MHz
    double radius = 1.0;           // mm, of the aperture
    std::array<double, 3> masses { 40.0, 88.0, 174.0 };        // atomic mass units

    bool operator==(const Field&) const = default;
};

struct Settings
{
    Field field;
    double rate = 8.0;             // cycles of the field in a second of ours
    Vec gates { 0.1f, -0.1f };     // aperture radii, as all places
    float kick = 0.06f;
    int species = 0;
    bool strobe = true;
};

// How an ion swings along one axis: x'' = -(a + 2 q cos 2t) x. Its phase of pi is one cycle of the field.
struct Axis
{
    double beta = 0.0;             // turns of its slow swing in two cycles
    double growth = 0.0;           // where it is not stable
    bool stable = false;
};
Axis axis(double a, double q);
double firstDomainHalfWidth(double q);             // of a, within which both axes are stable
double fieldScale(const Field&, std::size_t ion);  // from volts to a quarter of a, and to half of q

struct Species
{
    double a = 0.0;
    double q = 0.0;
    Axis x, y;

    bool isConfined() const { return x.stable && y.stable; }
    double curvature(std::uint32_t step) const;    // of the field along x; positive: it pulls to the middle
};
using AllSpecies = std::array<Species, 3>;
AllSpecies compute(const Field&);

inline constexpr std::uint32_t stepsPerCycle = 160;

struct Ion
{
    Vec position {};
    Vec velocity {};
    Vec sample {};                 // where it was at the end of the last cycle
    bool alive = false;            // not beyond the aperture
    bool sampled = false;
    std::uint32_t launches = 0;
};

struct State
{
    std::array<Ion, 3> ions {};
    StepClock clock {};
    std::uint64_t cycles = 0;
    std::uint32_t step = 0;        // within the cycle
    std::uint32_t pending = 0;     // bit i: whether ion i will stay is still to be said
};

struct Picture
{
    Settings settings;
    AllSpecies species;
    State state;
};

enum { launchAll = 96, launchA };                  // gestures; behind the last those of B and C

struct Room
{
    static constexpr RoomCard card {
        .title = "Paul Ion Trap",
        .key = "paul",
        .events = { Contact::paulLaunch, Contact::paulStrobe },
        .observable = { "Selected ion radius", "mm", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopPaul",
        .eventsFollow = false,
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void advance(const Tick&, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, species, state }; }
    void archive(Archive&);

    Settings settings;
    Field solved;                  // the field for which the species were worked out
    AllSpecies species = compute({});
    State state;
    bool maySolve = true;          // since the last picture they were not

private:
    void launch(std::size_t ion, Vec position, Vec velocity, int note, Impacts&);
    void launchDefault(std::size_t ion, int note, Impacts&);
    void step(int root, Impacts&);
    void move(std::size_t ion, int root, Impacts&);
};
} // namespace kelmo::paul
