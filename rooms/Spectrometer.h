// Charged particles curve through a magnetic field and sound at every detector layer that they pass.
//
// Lengths are metres from the detector's centre, with y downwards; angles run clockwise from the right.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::spectrometer
{
inline constexpr const char* speciesNames[] = {
    "Electron", "Positron", "Muon (-)", "Alpha particle", "Electron + positron"
};
struct Species
{
    int charge;                    // elementary charges
    int note;                      // semitones above those of the electron
};
inline constexpr Species species[] = { { -1, 0 }, { 1, 7 }, { -1, -5 }, { 2, -12 } };
inline constexpr std::int32_t pair = 4;        // the last choice sends the first two together

inline constexpr ParameterRow parameters[] = {
    { "workshopMagnet", "Magnetic Spectrometer room", toggle(false) },
    { "magnetSpecies", "Injected particle", choice(speciesNames, pair) },
    { "magnetField", "Magnetic field (T)", number(-1.65f, 1.65f, 0.001f, 0.35f) },
    { "magnetMomentum", "Transverse momentum (MeV/c)", number(8.0f, 240.0f, 0.1f, 68.0f) },
    { "magnetHeading", "Injection heading (degrees clockwise)", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "magnetSweep", "Track display speed (m/s)", number(0.1f, 2.5f, 0.01f, 0.8f) },
};

inline constexpr double layers[] = { 0.2, 0.4, 0.6, 0.78 };       // radii; the last one is the detector's edge
inline constexpr int edge = 3;
inline constexpr float widestStart = 0.779f;                       // from here on nothing is sent
inline constexpr float mapScale = 5.0f;                            // units in a metre, of the map on which events lie
inline constexpr double weakestField = 5.0e-4;                     // tesla; what is less counts as none
inline constexpr double bending = 299.792458;                      // MeV/c per tesla and metre, for one charge

struct Settings
{
    std::int32_t species = pair;
    float field = 0.35f;           // tesla; positive comes out of the picture
    float momentum = 68.0f;        // MeV/c
    float heading = 0.0f;          // degrees
    float sweep = 0.8f;            // metres of track in a second: the picture's pace, not the particle's
};

struct Hit
{
    double distance;               // along the track
    std::int32_t layer;
};

// An arc that is known from the start; the time only reveals it.
struct Track
{
    Vec start {};
    double heading = 0.0;          // radians
    double curvature = 0.0;        // 1/m; positive turns clockwise
    double travelled = 0.0;        // the length that has been revealed
    double length = 0.0;
    double afterglow = 0.0;        // seconds since all of it was
    float field = 0.0f;
    float momentum = 0.0f;         // 0: there is no track
    std::int32_t species = 0;
    std::array<Hit, 8> hits {};    // in the order of the flight
    std::int32_t hitCount = 0;
    std::int32_t hitsPassed = 0;
    bool exits = false;            // the last hit is at the edge

    std::span<const Hit> passed() const { return std::span(hits).first((std::size_t) hitsPassed); }
};

struct State
{
    std::array<Track, 12> tracks;  // the oldest gives way
    std::int32_t next = 0;
};

Track trace(Vec start, double heading, float field, float momentum, int species);
Vec position(const Track&, double distance);
double measuredRadius(const Track&);           // of the circle through the hits on the inner layers; 0: none yet

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Magnetic Spectrometer",
        .key = "magnet",
        .events = { Contact::magnetLaunch, Contact::magnetExit },
        .observable = { "Track curvature magnitude", "1/m", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopMagnet",
    };
    static constexpr ActionKind launchAction = ActionKind::launchSpectrometer;
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void launch(const Gesture&, Impacts&);     // the drag gives the direction only
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;
    StepClock clock;

private:
    void inject(Vec start, float degrees, float strength, int root, Impacts&);
    void follow(Track&, int root, Impacts&) const;
    void passHit(Track&, int root, Impacts&) const;
};
} // namespace kelmo::spectrometer
