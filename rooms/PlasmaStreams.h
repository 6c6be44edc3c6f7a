// Streams of electrons run through each other and bunch up; two probes and the growing field sound.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::plasma
{
inline constexpr const char* regimes[] = { "Two electron streams", "Maxwellian packet" };

inline constexpr ParameterRow parameters[] = {
    { "workshopPlasma", "Plasma Streams room", toggle(false) },
    { "plasmaRegime", "Electron distribution", choice(regimes) },
    { "plasmaWaveNumber", "Plasma fundamental wavenumber", number(0.16f, 1.4f, 0.001f, 0.5f) },
    { "plasmaDrift", "Electron stream drift speed", number(0.12f, 3.0f, 0.001f, 1.35f) },
    { "plasmaBeamSpread", "Stream thermal spread", number(0.025f, 0.9f, 0.001f, 0.18f, 0.54f) },
    { "plasmaThermalSpeed", "Maxwellian thermal speed", number(0.2f, 2.0f, 0.001f, 1.0f) },
    { "plasmaSeed", "Initial density modulation", number(0.0f, 0.2f, 0.0001f, 0.025f, 0.55f) },
    { "plasmaClock", "Plasma time units per second", number(0.2f, 42.0f, 0.01f, 12.0f, 0.56f) },
    { "plasmaThreshold", "Fundamental field gate", number(0.004f, 0.9f, 0.001f, 0.12f, 0.52f) },
    { "plasmaImpulse", "Plasma velocity kick", number(0.01f, 0.9f, 0.001f, 0.18f, 0.58f) },
    { "plasmaVelocityRange", "Phase space velocity range", number(0.75f, 8.0f, 0.01f, 3.4f) },
    { "plasmaProbeA", "Plasma probe A position", number(0.0f, 1.0f, 0.0001f, 0.22f) },
    { "plasmaProbeB", "Plasma probe B position", number(0.0f, 1.0f, 0.0001f, 0.67f) },
};

enum class Regime : std::int32_t { streams, thermal };

// What the electrons start with. Another start begins the experiment anew.
struct Start
{
    Regime regime = Regime::streams;
    float waveNumber = 0.5f;       // of the longest wave that fits in
    float seed = 0.025f;           // how much denser the densest place is
    float spread = 0.18f;          // of the velocities in a stream, or of all
    float drift = 1.35f;           // velocity of the streams: one goes there, one comes back

    bool operator==(const Start&) const = default;
};

struct Settings
{
    Start start;
    float pace = 12.0f;            // plasma time in one of our seconds
    float threshold = 0.12f;       // of the longest wave's field
    float impulse = 0.18f;
    float velocityRange = 3.4f;    // of the picture
    std::array<float, 2> probes { 0.22f, 0.67f };          // places

    bool operator==(const Settings&) const = default;
};

inline constexpr int cellCount = 128;
inline constexpr int electronCount = 4096;
inline constexpr int groupLength = 32;     // electrons that start side by side, the first half of them in one stream
inline constexpr double stepLength = 0.08;                 // plasma time

using Grid = std::array<float, cellCount>;

struct Electron
{
    float place = 0.0f;            // from 0 up to 1, where the plasma begins again
    float velocity = 0.0f;
};

struct State
{
    std::array<Electron, electronCount> electrons {};
    Grid density {};               // 1 on average
    Grid field {};                 // 0 on average
    float length = 0.0f;           // of the plasma
    float amplitude = 0.0f;        // of the longest wave in the field
    float kinetic = 0.0f;          // energy for each electron: of its motion,
    float electric = 0.0f;         // of the field,
    float energyBefore = 0.0f;     // and of both after the last start or kick
    StepClock clock;
    std::uint64_t steps = 0;
    std::uint64_t generation = 0;  // how often it has started; 0: never
    std::array<std::int32_t, 2> signs {};                  // of the field at the probes; 0: not known yet
    bool above = false;            // the longest wave is above the threshold
};

float fieldAt(const Grid& field, float place);
double coldGrowth(double waveNumber, double drift);        // how fast streams without spread bunch up, per plasma time

struct Picture
{
    Settings settings;
    State state;
};

enum { sendImpulse = 55 };         // a gesture: the point's x is the place that stays at rest

struct Room
{
    static constexpr RoomCard card {
        .title = "Plasma Streams",
        .key = "plasma",
        .events = { Contact::plasmaKick, Contact::plasmaDecay },
        .observable = { "Electric field at probe A", "", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopPlasma",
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
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;

private:
    void kick(float place, float strength, int note, Impacts&);
    void step();
    void pull();
    void findField();
    void findPulls();
    void takeMeasurements();
    void reportProbe(std::size_t, int root, Impacts&);
    void reportGate(int root, Impacts&);

    std::array<float, electronCount> pulls {};             // the field at each electron, until it moves on
};
} // namespace kelmo::plasma
