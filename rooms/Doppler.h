// A humming transmitter flies past two microphones, if need be faster than its sound; what they hear is heard.
#pragma once

#include "rooms/Room.h"

#include <array>
#include <cmath>

namespace kelmo::doppler
{
inline constexpr const char* directions[] = { "Left to right", "Right to left", "Stationary" };
inline constexpr const char* waveforms[] = { "Sine", "Harmonic tone", "Odd harmonics" };
inline constexpr const char* monitorModes[] = { "Stereo pair", "Microphone A", "Microphone B" };

inline constexpr ParameterRow parameters[] = {
    { "workshopDoppler", "Doppler and Mach room", toggle(false) },
    { "dopplerDirection", "Transmitter course", choice(directions) },
    { "dopplerShape", "Emitted waveform", choice(waveforms) },
    { "dopplerCapture", "Pressure monitor source", choice(monitorModes) },
    { "dopplerSpan", "Flight rail length (m)", number(120.0f, 800.0f, 0.1f, 460.0f) },
    { "dopplerPathY", "Transmitter rail ordinate (m)", number(-240.0f, 240.0f, 0.1f, -22.0f) },
    { "dopplerSpeed", "Transmitter speed (m/s)", number(30.0f, 2500.0f, 0.1f, 220.0f, 0.48f) },
    { "dopplerWaveSpeed", "Propagation speed (m/s)", number(140.0f, 1800.0f, 0.1f, 343.0f, 0.61f) },
    { "dopplerPitch", "Transmitter frequency (Hz)", number(35.0f, 1800.0f, 0.01f, 220.0f, 0.49f) },
    { "dopplerClock", "Flight clock", number(0.15f, 3.0f, 0.01f, 1.0f) },
    { "dopplerLevel", "Pressure monitor level", number(0.0f, 1.0f, 0.01f, 0.75f) },
    { "dopplerFronts", "Displayed wavefront interval (s)", number(0.04f, 0.9f, 0.01f, 0.16f, 0.61f) },
    { "dopplerAX", "Microphone A x (m)", number(-520.0f, 520.0f, 0.1f, -50.0f) },
    { "dopplerAY", "Microphone A y (m)", number(-240.0f, 240.0f, 0.1f, 67.0f) },
    { "dopplerBX", "Microphone B x (m)", number(-520.0f, 520.0f, 0.1f, 102.0f) },
    { "dopplerBY", "Microphone B y (m)", number(-240.0f, 240.0f, 0.1f, 117.0f) },
    { "dopplerMonitor", "Hear the received pressure", toggle(true) },
};

struct Settings                    // metres, seconds, hertz
{
    float span = 460.0f;
    float pathY = -22.0f;
    float speed = 220.0f;
    float waveSpeed = 343.0f;
    float pitch = 220.0f;
    float clock = 1.0f;
    float level = 0.75f;
    float fronts = 0.16f;          // between two wavefronts that are drawn
    std::array<Vec, 2> microphones { Vec { -50.0f, 67.0f }, Vec { 102.0f, 117.0f } };
    int direction = 0;
    int shape = 0;
    int capture = 0;
    bool monitor = true;
};

struct Course                      // the transmitter is at (x0 + velocity * time, y)
{
    double x0 = -230.0;
    double y = 0.0;
    double velocity = 220.0;
    double duration = 460.0 / 220.0;
    double waveSpeed = 343.0;

    double mach() const { return velocity / waveSpeed; }
    double xAt(double time) const { return velocity * time + x0; }
    bool operator==(const Course&) const = default;
};
Course courseOf(const Settings&);
double machAngle(const Course&);   // radians between the cone and its axis; 0: slower than its sound

// What arrives at a microphone. Faster than sound, two emissions arrive at once: the earlier one from behind.
struct Ray
{
    double emission;               // when it was sent
    double delay;                  // how long it travelled
    double radialMach;             // the part of the Mach number towards the microphone

    double squeeze() const { return std::abs(1.0 - radialMach); }    // how much shorter a period arrives than it was sent
};
struct Rays
{
    Ray rays[2];
    int count = 0;

    const Ray* begin() const { return rays; }
    const Ray* end() const { return rays + count; }
};
Rays received(const Course&, Vec microphone, double time);

// When a flight is first heard, when its Mach front comes, the sound that it sent abeam, and the last. Infinite: never.
struct Arrivals
{
    double first;
    double cone;
    double abeam;
    double last;
};
Arrivals arrivalsAt(const Course&, Vec microphone);

struct Flight
{
    Course course;
    double time = 0.0;             // since the launch
    double frequency = 220.0;
    float level = 1.0f;
    int note = 0;
    int waveform = 0;
    bool launched = false;
    bool active = false;           // something of it can still be heard
    std::array<std::uint32_t, 2> reported {};    // by microphone: bit 0 first wave, 1 Mach front, 2 abeam
};

struct State
{
    static constexpr std::size_t traceLength = 192;

    std::array<Flight, 8> flights;                             // the newest first; the others still sound
    std::array<std::array<float, traceLength>, 2> traces {};   // received pressure, 4800 a second, as a ring
    StepClock traceClock;
    std::size_t traceHead = 0;

    int activeFlights() const
    {
        return (int) std::count_if(flights.begin(), flights.end(), [](const Flight& flight) { return flight.active; });
    }
};

struct Picture
{
    Settings settings;
    State state;
};

inline constexpr int startPass = 57;           // a gesture

struct Room
{
    static constexpr RoomCard card {
        .title = "Doppler & Mach",
        .key = "doppler",
        .events = { Contact::dopplerLaunch, Contact::dopplerAbeamB },
        .parameters = parameters,
        .toggle = "workshopDoppler",
        .limitsVoices = true,
        .eventsFollow = false,
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void advance(const Tick&, Impacts&);
    Stereo sound(const Tick&);
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;
    Stereo heard;                  // by microphone A and B, at this sample

private:
    struct Place                       // metres
    {
        double x = 0.0, y = 0.0;
    };

    void launch(double frequency, int note, float velocity, Impacts&);
    void placeEars();
    void glideEars(double seconds);
    std::array<Stereo, 2> chosenGains(bool audible) const;

    std::array<Stereo, 2> gains {};    // of each microphone: how loud either side plays it
    std::array<Place, 2> ears {};      // where each microphone hears: on the way to where it is set
};
} // namespace kelmo::doppler
