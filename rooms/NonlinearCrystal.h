// A laser pulse turns into light of half the wavelength inside a crystal; both colours sound where they come out.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::shg
{
inline constexpr ParameterRow parameters[] = {
    { "workshopCrystal", "Nonlinear Crystal room", toggle(false) },
    { "crystalWavelength", "Pump wavelength (nm)", number(420.0f, 1350.0f, 1.0f, 1064.0f) },
    { "crystalAngle", "Wavevector to optic axis (degrees)", number(0.0f, 90.0f, 0.001f, 22.78f) },
    { "crystalPolarization", "Polarization away from ordinary (degrees)", number(0.0f, 90.0f, 0.1f, 0.0f) },
    { "crystalLength", "Crystal length (mm)", number(0.3f, 15.0f, 0.01f, 7.0f) },
    { "crystalIrradiance", "Pump irradiance (GW/cm²)", number(0.0f, 0.7f, 0.0001f, 0.16f, 0.52f) },
    { "crystalPosition", "Probe fraction along crystal", number(0.03f, 0.97f, 0.001f, 0.55f) },
    { "crystalThreshold", "Output detection threshold (normalized)", number(0.001f, 0.25f, 0.0001f, 0.01f, 0.54f) },
    { "crystalTravel", "Pulse preview travel (s)", number(0.15f, 2.0f, 0.01f, 0.64f) },
    { "crystalComparison", "Undepleted-pump comparison", toggle(false) },
};

struct Settings
{
    float wavelength = 1064.0f;    // nm, of the laser
    float angle = 22.78f;          // degrees between the beam and the crystal's optic axis
    float polarization = 0.0f;     // degrees away from the ordinary one, which alone is converted
    float length = 7.0f;           // mm
    float irradiance = 0.16f;      // GW/cm²
    float probe = 0.55f;           // share of the length
    float threshold = 0.01f;       // share of the laser's power that the detectors notice
    float travel = 0.64f;          // seconds that a pulse takes, slowed down so that we hear it
    bool comparison = false;       // the picture also shows what a laser that loses nothing would give

    bool operator==(const Settings&) const = default;
};

// How the power swings between the two colours along the crystal. Depths are in mm.
struct Transfer
{
    double mismatch = 0.0;         // per mm: how fast the two waves get out of step
    double coupling = 0.0;         // per mm
    double ordinary = 0.0;         // share of the laser's power that can be converted
    double highest = 0.0;          // share of it that is, where the new colour is brightest
    double rate = 0.0;             // per mm
    double quarterPeriod = 0.0;    // of the elliptic sine that it follows; infinite where the waves stay in step
    double peak = 0.0;             // the depth where the new colour is brightest for the first time; may be infinite
    std::array<double, 18> landen {};    // what the elliptic sine is worked out from
    std::int32_t landenCount = 0;
};
Transfer transferOf(const Settings&);
double harmonicPower(const Transfer&, double depth);       // share of the laser's power in the new colour
double weakPower(const Transfer&, double depth);           // the same for a laser that loses nothing
double coherenceLength(const Transfer&);                   // mm; infinite where the waves stay in step
double phaseMatchAngle(double wavelength);                 // degrees; there the waves stay in step

struct Pulse
{
    float position = 0.0f;         // share of the crystal that it has crossed
    float travel = 0.0f;           // these hold for it from its launch on
    float probe = 0.0f;
    float turn = 0.0f;             // where the new colour begins to turn back into the old one; 0: nowhere
    float probePower = 0.0f;
    float exitPower = 0.0f;
    float highest = 0.0f;
    float threshold = 0.0f;
    std::int32_t note = 60;
};

struct State
{
    std::array<Pulse, 12> pulses {};
    std::int32_t count = 0;
    std::uint32_t launches = 0;
};

struct Picture
{
    Settings settings;
    State state;
};

enum { readProbe = 30 };           // a gesture

struct Room
{
    static constexpr RoomCard card {
        .title = "Nonlinear Crystal",
        .key = "crystal",
        .events = { Contact::crystalPulse, Contact::crystalProbe },
        .observable = { "Second harmonic power", "%", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopCrystal",
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key& key, Impacts& impacts) { launch(key.note + key.root, key.velocity, impacts); }
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;
    StepClock clock;

private:
    void launch(int note, float strength, Impacts&);
};
} // namespace kelmo::shg
