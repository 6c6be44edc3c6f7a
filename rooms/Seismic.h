// An earthquake reaches three stations in two waves; every arrival sounds, and at last the place they point to.
//
// Lengths are kilometres from the middle of the map, with y downwards.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::seismic
{
inline constexpr ParameterRow parameters[] = {
    { "workshopSeismic", "Seismic Array room", toggle(false) },
    { "seismicSourceX", "Epicentre east (km)", number(-17.0f, 17.0f, 0.01f, -2.4f) },
    { "seismicSourceY", "Epicentre map Y (km)", number(-10.5f, 10.5f, 0.01f, -0.9f) },
    { "seismicAX", "Seismic station A east (km)", number(-17.0f, 17.0f, 0.01f, -11.6f) },
    { "seismicAY", "Seismic station A map Y (km)", number(-10.5f, 10.5f, 0.01f, -5.7f) },
    { "seismicBX", "Seismic station B east (km)", number(-17.0f, 17.0f, 0.01f, 11.9f) },
    { "seismicBY", "Seismic station B map Y (km)", number(-10.5f, 10.5f, 0.01f, -3.8f) },
    { "seismicCX", "Seismic station C east (km)", number(-17.0f, 17.0f, 0.01f, 1.2f) },
    { "seismicCY", "Seismic station C map Y (km)", number(-10.5f, 10.5f, 0.01f, 7.7f) },
    { "seismicDepth", "Hypocentre depth (km)", number(0.0f, 12.0f, 0.01f, 5.0f) },
    { "seismicSpeed", "P-wave velocity (km/s)", number(4.0f, 8.5f, 0.01f, 6.0f) },
    { "seismicRatio", "S/P velocity ratio", number(0.37f, 0.83f, 0.0001f, 0.5833333f) },
    { "seismicRate", "Seismic playback speed", number(0.2f, 3.5f, 0.01f, 1.0f) },
    { "seismicPrecision", "Pick resolution (s)", number(0.0f, 0.6f, 0.01f, 0.0f) },
    { "seismicStrength", "Source sonification strength", number(0.15f, 1.0f, 0.01f, 0.85f) },
    { "seismicEstimate", "Show hypocentre reconstruction", toggle(true) },
};

inline constexpr std::size_t stationCount = 3;
inline constexpr Vec mapScale { 0.25f, 0.24347825f };              // units in a kilometre, of the map on which events lie

// What a quake and its recording depend on. Each quake keeps its own while the player prepares the next.
struct Ground
{
    std::array<Vec, stationCount> stations { Vec { -11.6f, -5.7f }, { 11.9f, -3.8f }, { 1.2f, 7.7f } };
    Vec source { -2.4f, -0.9f };
    float depth = 5.0f;            // of the source
    float speed = 6.0f;            // km/s, of the P wave, which compresses
    float ratio = 0.5833333f;      // the S wave, which shears, is slower by this
    float precision = 0.0f;        // seconds: arrivals are read from the trace in steps; 0: exactly
    float strength = 0.85f;        // of the sound and the traces

    double shearSpeed() const { return (double) speed * ratio; }
};

struct Settings
{
    Ground ground;
    float rate = 1.0f;             // seconds of the quake in one of ours
    bool estimate = true;          // the picture shows how the place is found
};

struct Arrivals                    // at one station
{
    double p = 0.0;                // seconds since the quake
    double s = 0.0;
    bool pHeard = false;
    bool sHeard = false;
};

struct Fix                         // where the arrivals say that the quake was
{
    Vec position {};
    double depth = 0.0;
    double residual = 0.0;         // km that the ranges of the three stations miss each other by
    bool located = false;          // false: the stations are in line
    bool consistent = false;       // the ranges meet, at the surface or below
};

struct State
{
    Ground ground;                 // of this quake
    std::array<Arrivals, stationCount> arrivals {};
    Fix fix;
    double time = 0.0;             // seconds since the quake
    double end = 0.0;              // when the last trace has faded
    std::int32_t note = -1;        // the key that was played; -1: none
    bool launched = false;
    bool running = false;
};

bool allHeard(const State&);                                       // both waves, everywhere
double hypocentralDistance(const Ground&, std::size_t station);
double rangeFromDelay(const Ground&, const Arrivals&);             // how far away the source seems to be
double surfaceRadius(double speed, double time, double depth);     // of a wave front; 0: still below
double wavelet(double sinceArrival, bool shear);                   // what a station draws
Fix locate(const Ground&, const std::array<Arrivals, stationCount>&);

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Seismic Array",
        .key = "seismic",
        .events = { Contact::seismicSource, Contact::seismicFix },
        .observable = { "Predicted station A P–S delay", "s", Timbre::warm },
        .parameters = parameters,
        .toggle = "workshopSeismic",
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;
    StepClock clock;

private:
    void quake(float strength, int note, int root, Impacts&);
    void soundArrivals(std::size_t station, int root, Impacts&);
    void soundFix(int root, Impacts&);
};
} // namespace kelmo::seismic
