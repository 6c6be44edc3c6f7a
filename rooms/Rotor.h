// A thrown body spins and turns over again and again; every flip and every pass through a light gate sounds.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::rotor
{
inline constexpr const char* axisNames[] = { "Minimum I1", "Intermediate I2", "Maximum I3" };

inline constexpr ParameterRow parameters[] = {
    { "workshopRotor", "Rigid Body Rotation room", toggle(false) },
    { "rotorAxis", "Initial principal axis", choice(axisNames, 1) },
    { "rotorSpin", "Initial spin (Hz)", number(0.12f, 4.0f, 0.001f, 1.3f) },
    { "rotorTilt", "Initial angular-velocity tilt", number(0.0f, 30.0f, 0.01f, 6.0f) },
    { "rotorHeading", "Tilt azimuth", number(-180.0f, 180.0f, 0.1f, 12.0f) },
    { "rotorMiddle", "Intermediate moment / minimum", number(1.02f, 4.0f, 0.01f, 1.85f) },
    { "rotorGap", "Maximum minus intermediate moment", number(0.02f, 0.99f, 0.01f, 0.75f) },
    { "rotorGate", "Optical gate azimuth", number(-180.0f, 180.0f, 0.1f, 90.0f) },
    { "rotorShowGate", "Enable rotor optical gate", toggle(true) },
    { "rotorAxes", "Show principal axes", toggle(true) },
};

using Vec3 = std::array<double, 3>;            // along the body's axes, or in space where it says so
using Turn = std::array<double, 4>;            // a unit quaternion: w, x, y, z

struct Settings
{
    float spin = 1.3f;             // Hz
    float tilt = 6.0f;             // degrees between the spin and the chosen axis
    float heading = 12.0f;         // degrees around that axis to which it tilts
    float middle = 1.85f;          // moments of inertia, in units of the smallest: the middle one,
    float gap = 0.75f;             // and how much larger the largest is
    float gate = 90.0f;            // degrees around the angular momentum
    std::int32_t axis = 1;
    bool showGate = true;          // it is there
    bool axes = true;              // are drawn
};

struct State
{
    Turn orientation { 1.0, 0.0, 0.0, 0.0 };   // from the body's axes into space
    Vec3 omega {};                 // radians per second
    Vec3 moments { 1.0, 1.85, 2.6 };
    Vec3 momentum {};              // in space, where it stays as it was at the launch
    double energy = 0.0;           // at the launch
    double time = 0.0;             // seconds since then
    std::uint64_t steps = 0;
    std::uint64_t launches = 0;    // and resets
    std::uint32_t flips = 0;
    std::int32_t axis = 1;         // about which it was launched
    std::int32_t side = 1;         // -1: the middle axis points against the momentum
    bool running = false;
};

double dot(const Vec3&, const Vec3&);
Vec3 unitAxis(int);
Vec3 rotate(const Turn&, const Vec3&);
Vec3 moments(const Settings&);
Vec3 bodyMomentum(const State&);
double kineticEnergy(const State&);
double alignment(const State&);                // of the middle axis with the momentum: -1 to 1

struct GateBasis
{
    Vec3 forwards;                 // in space: the marked axis points there at the launch, and the gate at 0 degrees
    Vec3 sideways;                 // the gate at 90
};
GateBasis gateBasis(const State&);

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Rigid Body Rotation",
        .key = "rotor",
        .events = { Contact::rotorLaunch, Contact::rotorFlipPositive },
        .observable = { "Rotational energy", "", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopRotor",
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
    void flip(int root, Impacts&);
    void passGate(const Turn& before, int root, Impacts&) const;
};
} // namespace kelmo::rotor
