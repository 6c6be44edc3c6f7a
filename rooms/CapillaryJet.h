// Ripples on a jet of liquid grow until it breaks into drops; detectors along the jet sound.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::jet
{
inline constexpr int harmonics[] = { 1, 2, 3, 4, 6, 8, 12 };       // waves in the cell
inline constexpr const char* waveCountNames[] = {
    "1 wave", "2 waves", "3 waves", "4 waves", "6 waves", "8 waves", "12 waves"
};

inline constexpr ParameterRow parameters[] = {
    { "workshopJet", "Capillary Jet room", toggle(false) },
    { "jetRadius", "Unperturbed jet radius (millimetres)", number(0.35f, 2.4f, 0.001f, 0.8f, 0.65f) },
    { "jetDensity", "Liquid density (kilograms per cubic metre)", number(600.0f, 1590.0f, 1.0f, 998.0f) },
    { "jetTension", "Surface tension (millinewtons per metre)", number(18.0f, 95.0f, 0.1f, 72.0f) },
    { "jetViscosity", "Dynamic viscosity (millipascal seconds)", number(0.2f, 180.0f, 0.01f, 1.0f, 0.28f) },
    { "jetLength", "Periodic cell length in jet radii", number(20.0f, 45.0f, 0.01f, 28.0f) },
    { "jetAmplitude", "Starting wave amplitude in jet radii", number(0.003f, 0.16f, 0.001f, 0.025f, 0.61f) },
    { "jetPhase", "Starting wave phase in turns", number(0.0f, 1.0f, 0.001f, 0.17f) },
    { "jetClock", "Played capillary times per second", number(0.35f, 13.0f, 0.01f, 5.0f, 0.62f) },
    { "jetProbeA", "Probe A along periodic cell", number(0.0f, 1.0f, 0.001f, 0.24f) },
    { "jetProbeB", "Probe B along periodic cell", number(0.0f, 1.0f, 0.001f, 0.69f) },
    { "jetNeck", "Neck detector in unperturbed radii", number(0.27f, 0.96f, 0.001f, 0.76f) },
    { "jetBulge", "Bulge detector in unperturbed radii", number(1.05f, 1.58f, 0.001f, 1.26f) },
    { "jetPulse", "Starting axial velocity pulse", number(0.02f, 0.72f, 0.001f, 0.17f, 0.61f) },
    { "jetMode", "Number of waves in the cell", choice(waveCountNames, 2) },
};

inline constexpr std::size_t cells = 96;   // along the jet, whose end joins its beginning

// Lengths count in radii of the still jet and times in capillary times, except where a unit is named.

// What starts the jet anew when it changes.
struct Start
{
    double radius = 0.8;           // mm, of the still jet
    double density = 998.0;        // kg/m³
    double tension = 72.0;         // mN/m
    double viscosity = 1.0;        // mPa s
    double length = 28.0;
    double amplitude = 0.025;      // of the first ripple
    double phase = 0.17;           // its place, in waves
    std::int32_t mode = 2;         // of `harmonics`

    bool operator==(const Start&) const = default;
};

struct Gates
{
    std::array<double, 2> probes { 0.24, 0.69 };       // A and B, as shares of the length
    double neck = 0.76;            // the thinnest place sounds when it gets so thin
    double bulge = 1.26;           // the thickest, when it gets so thick

    bool operator==(const Gates&) const = default;
};

struct Settings
{
    Start start;
    Gates gates;
    double clock = 5.0;            // capillary times that are played in a second
    double pulse = 0.17;           // speed that an impulse gives
};

struct Model
{
    double spacing;                // of the cells
    double ohnesorge;              // how much the liquid's viscosity slows it down; 0: not at all
    double capillaryTime;          // s
    double step;                   // that the flow can take at once
};
Model modelOf(const Start&);
double wavelength(const Start&, int mode);

// How fast a ripple of wave number k grows: below 1 it does, above it swings.
double viscousGrowth(double k, double ohnesorge);      // as the simulated jet does; below 0 it dies away
double inviscidGrowthSquared(double k);                // Rayleigh's exact result; below 0 it swings

struct Profile
{
    std::array<double, cells> area {};                 // 1 where the jet is undisturbed
    std::array<double, cells> momentum {};             // area times speed
};

enum class Status : std::int32_t { flowing, pinched, failed };

struct State
{
    Profile profile;
    double time = 0.0;
    StepClock clock {};
    std::uint32_t harmonic = 0;            // of the last start, as an index
    std::uint32_t generation = 0;          // starts so far; 0: never started
    Status status {};
    std::array<std::int32_t, 2> probeSides {};         // 1 where the jet is thick, -1 thin, 0 in between
    bool neckIsThin = false;
    bool bulgeIsThick = false;
};

struct Reading
{
    double neck, bulge;                    // the smallest and the largest radius
    std::size_t neckCell, bulgeCell;
    std::array<double, 2> probes;          // radii there
};

struct Picture
{
    Settings settings;
    Model model;
    Reading reading;
    double meanArea;                       // stays 1, as no liquid gets lost
    double waveAmplitude;                  // of the started harmonic
    std::array<float, cells> radii;
    double time;
    std::uint32_t harmonic, generation;
    Status status;
};

enum { seedWave = 128, seedNothing = 129, pushForward = 130, pushBack = 131 };         // gestures

struct Room
{
    static constexpr RoomCard card {
        .title = "Capillary Jet",
        .key = "jet",
        .events = { Contact::jetSeed, Contact::jetLimit },
        .observable = { "Neck radius", "mm", Timbre::warm },
        .parameters = parameters,
        .toggle = "workshopJet",
        .eventsFollow = false,
        .startsAnew = true,
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset() { restart((std::uint32_t) settings.start.mode); }
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void advance(const Tick&, Impacts&);
    kelmo::Reading measure() const;
    Picture picture() const;
    void archive(Archive&);

    Settings settings;
    Model model = modelOf(settings.start);
    State state;

private:
    void restart(std::uint32_t harmonic, bool rippled = true);
    void seed(std::uint32_t harmonic, int note, Impacts&);
    void push(double place, double strength, int note, Impacts&);
    void step(int root, Impacts&);
    void watchRadii(const Reading&, int root, Impacts&);
    void watchProbe(std::size_t probe, double radius, int root, Impacts&);
    void syncGates();
    Reading read() const;
    double waveAmplitude() const;

    bool mayStartAnew = true;
};
} // namespace kelmo::jet
