// Two chambers of air hum through their necks and a bridge between them; the pressure itself is heard.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::helmholtz
{
inline constexpr ParameterRow parameters[] = {
    { "workshopHelmholtz", "Helmholtz Resonance room", toggle(false) },
    { "helmholtzVolumeA", "Chamber A volume (litres)", number(0.12f, 4.0f, 0.001f, 1.0f, 0.52f) },
    { "helmholtzVolumeB", "Chamber B volume (litres)", number(0.12f, 4.0f, 0.001f, 1.0f, 0.52f) },
    { "helmholtzRadius", "Outer neck radius (mm)", number(4.0f, 18.0f, 0.01f, 12.0f) },
    { "helmholtzLength", "Outer neck length (mm)", number(18.0f, 160.0f, 0.1f, 45.0f) },
    { "helmholtzLinkRadius", "Bridge radius (mm)", number(2.0f, 16.0f, 0.01f, 7.0f) },
    { "helmholtzLinkLength", "Bridge length (mm)", number(20.0f, 220.0f, 0.1f, 75.0f) },
    { "helmholtzQuality", "Modal quality factor", number(3.0f, 150.0f, 0.1f, 30.0f, 0.6f) },
    { "helmholtzPickup", "Virtual microphone balance", number(-1.0f, 1.0f, 0.001f, -0.45f) },
    { "helmholtzLevel", "Pressure monitor level", number(0.0f, 1.0f, 0.01f, 0.5f) },
    { "helmholtzConnected", "Connect both resonator chambers", toggle(true) },
    { "helmholtzMonitor", "Hear the calculated pressure", toggle(true) },
};

// Both chambers have the same neck. Lengths and radii in mm.
struct Chambers
{
    std::array<float, 2> volumes { 1.0f, 1.0f };           // litres
    float neckRadius = 12.0f;
    float neckLength = 45.0f;
    float bridgeRadius = 7.0f;
    float bridgeLength = 75.0f;
    bool connected = true;                                 // the bridge is open

    bool operator==(const Chambers&) const = default;
};

struct Settings
{
    Chambers chambers;
    float quality = 30.0f;
    float microphone = -0.45f;     // -1 at chamber A, 1 at B
    float level = 0.5f;
    bool monitor = true;           // one hears the pressure

    bool operator==(const Settings&) const = default;
};

// A way in which the air of both chambers swings together.
struct Mode
{
    double frequency = 0.0;        // radians per second, without losses
    std::array<double, 2> shape {};    // how much each chamber takes part; its squares add up to 1
};

struct Model
{
    std::array<Mode, 2> modes {};  // the lower one first
    std::array<double, 2> pressure {};    // of each chamber when it takes part fully; the smaller one's is 1
};
Model modelOf(const Chambers&);

double dampedFrequency(const Mode&, double quality);       // hertz
double heardAt(double microphone, const Model&, std::size_t mode);     // how much of a mode the microphone hears

enum Target { nothing = -1, chamberA, chamberB, lowerMode, upperMode, targetCount };

// How far a strike of 1 moves each mode.
std::array<double, 2> drive(const Model&, std::int32_t target);
// How loud the microphone hears a tone of so many hertz that drives the target.
double response(const Model&, const Settings&, std::int32_t target, double frequency);

struct Amplitude
{
    double velocity = 0.0;         // a strike adds to it
    double pressure = 0.0;         // a quarter of a swing later: one hears it rise from silence
};

struct State
{
    std::array<Amplitude, 2> modes {};
    double time = 10.0;            // seconds since the last strike, at most 10
    std::int32_t target = nothing; // of the last strike
};

struct Picture
{
    Settings settings;
    State state;
    Model model;
};

inline constexpr int strikeFirst = 41;    // a gesture; it and the three behind it strike the targets in their order

struct Room
{
    static constexpr RoomCard card {
        .title = "Helmholtz Resonance",
        .key = "helmholtz",
        .events = { Contact::helmholtzA, Contact::helmholtzExchange },
        .parameters = parameters,
        .toggle = "workshopHelmholtz",
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void advance(const Tick&, Impacts&) {}     // the air moves in sound()
    Stereo sound(const Tick&);
    Picture picture() const { return { settings, state, model }; }
    void archive(Archive&);

    Settings settings;
    State state;
    Model model = modelOf({});

private:
    // What a mode does in the time of one sample.
    struct Turn
    {
        double cosine = 0.0;       // with the loss
        double sine = 0.0;
        bool isAudible = false;    // it is slow enough for the sample rate
    };

    void strike(std::int32_t target, float strength, int root, Impacts&);
    double push(std::size_t mode, double amount, int root, Impacts&);
    void ringOn(const Model& before);
    void prepareTurns(double seconds);
    void swing(double seconds);
    std::array<double, 2> chosenGains(bool running) const;

    std::array<Turn, 2> turns {};
    double turnLength = 0.0;       // seconds that the turns were made for; 0: they are out of date
    std::array<double, 2> swings {};       // of the air in each chamber, at the latest sample
    std::array<double, 2> gains {};        // with which one hears them. They glide: no switch clicks, and no new volume
};
} // namespace kelmo::helmholtz
