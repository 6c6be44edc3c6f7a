// A long pendulum swings while the Earth turns below it; it sounds at the centre, at its turns and on the pegs.
#pragma once

#include "rooms/Room.h"

namespace kelmo::foucault
{
inline constexpr ParameterRow parameters[] = {
    { "workshopFoucault", "Foucault Pendulum room", toggle(false) },
    { "foucaultLatitude", "Geographic latitude (degrees)", number(-90.0f, 90.0f, 0.01f, 48.85f) },
    { "foucaultLength", "Cable length (m)", number(1.0f, 110.0f, 0.01f, 67.0f) },
    { "foucaultAmplitude", "Release angle (degrees)", number(0.5f, 12.0f, 0.01f, 9.5f) },
    { "foucaultHeading", "Release bearing (degrees)", number(-180.0f, 180.0f, 0.1f, -45.0f) },
    { "foucaultGate", "Floor gate bearing (degrees)", number(-180.0f, 180.0f, 0.1f, 90.0f) },
    { "foucaultLapseRate", "Precession hours per second", number(0.1f, 6.0f, 0.01f, 1.8f) },
    { "foucaultSwingSpeed", "Swing playback multiplier", number(0.4f, 6.0f, 0.01f, 2.5f) },
    { "foucaultPegs", "Floor pegs", whole(0, 24, 16) },
    { "foucaultLapse", "Precession time lapse", toggle(true) },
};

// Bearings run clockwise from north. The floor's ring stands for a swing of 12 degrees.
inline constexpr float widestSwing = 12.0f;                    // degrees
inline constexpr float floorRadius = 3.6f;                     // where events are, in the room's units
inline constexpr float pegRadius = 0.625f;                     // share of it

struct Settings
{
    float latitude = 48.85f;       // degrees, positive to the north
    float length = 67.0f;          // m
    float amplitude = 9.5f;        // degrees from which the bob is released
    float heading = -45.0f;        // degrees: the bearing of the release
    float gate = 90.0f;            // degrees: a line through the centre, to both sides
    float lapseRate = 1.8f;        // hours that the Earth turns in a second, with the time lapse
    float swingSpeed = 2.5f;       // and how much faster the bob swings then
    std::int32_t pegs = 16;
    bool lapse = true;
};

struct State
{
    double phase = 0.0;            // turns: 0 at the release, a quarter at the centre, a half at the far end
    double heading = 0.0;          // turns: the plane's bearing, which goes on and on
    double release = 0.0;          // turns: its first bearing
    double hours = 0.0;            // that the Earth has turned since the release
    std::uint32_t knocked = 0;     // a bit for each peg that fell
    float amplitude = 0.0f;        // degrees
    bool running = false;
};

double period(const Settings&);                                // seconds; of a small swing
double turnsPerHour(float latitude);                           // of the plane; negative in the south
Vec compass(double turns);                                     // on a floor with the north at its top
Vec bob(const State&);                                         // share of the floor's radius

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Foucault Pendulum",
        .key = "foucault",
        .events = { Contact::foucaultRelease, Contact::foucaultGate },
        .observable = { "Pendulum precession", "°/h", Timbre::warm, 1.25f },
        .parameters = parameters,
        .toggle = "workshopFoucault",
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
    void passGate(double newHeading, int root, Impacts&) const;
    void swing(double newPhase, double newHeading, int root, Impacts&);
    void knock(double place, int root, Impacts&);
};
} // namespace kelmo::foucault
