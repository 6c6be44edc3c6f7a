// Light knocks electrons out of a metal plate; they sound as they arrive on the other side or turn back.
#pragma once

#include "common/Random.h"
#include "rooms/Room.h"

#include <array>

namespace kelmo::photoelectric
{
struct Cathode
{
    const char* name;
    float workFunction;                    // eV: what an electron needs to leave the metal
};
inline constexpr Cathode cathodes[] = {    // the last one's is a setting
    { "Cesium", 2.1f }, { "Sodium", 2.36f }, { "Zinc", 4.3f }, { "Copper", 4.7f }, { "Custom", 2.25f },
};
inline constexpr auto cathodeNames = namesOf(cathodes);
inline constexpr const char* distributionNames[] = { "Maximum energy", "Uniform energy" };

inline constexpr ParameterRow parameters[] = {
    { "workshopPhoto", "Photoelectric Cell room", toggle(false) },
    { "photoCathode", "Photocathode", choice(cathodeNames) },
    { "photoFunction", "Custom work function (eV)", number(0.5f, 5.8f, 0.01f, 2.25f) },
    { "photoWavelength", "Photon wavelength (nm)", number(220.0f, 780.0f, 0.1f, 405.0f) },
    { "photoVoltage", "Retarding voltage (V)", number(-2.0f, 7.0f, 0.001f, 0.35f) },
    { "photoEfficiency", "Quantum efficiency", number(0.0f, 1.0f, 0.01f, 0.85f) },
    { "photoFlux", "Photon flux per second", number(0.0f, 14.0f, 0.01f, 4.0f) },
    { "photoSpectrum", "Electron energy distribution", choice(distributionNames, 1) },
    { "photoLamp", "Continuous photon lamp", toggle(false) },
};

struct Settings
{
    std::int32_t cathode = 0;
    float workFunction = 2.25f;            // eV, of the custom cathode
    float wavelength = 405.0f;             // nm
    float voltage = 0.35f;                 // V, against the electrons; below 0 it pulls them
    float efficiency = 0.85f;              // how often a photon that could free an electron does
    float flux = 4.0f;                     // photons a second from the lamp
    std::int32_t distribution = 1;         // energies: all as high as they can be, or any up to that
    bool lamp = false;
};

float workFunction(const Settings&);       // eV, of the chosen cathode
double photonEnergy(double wavelength);    // eV
double maxKinetic(const Settings&);        // eV, of an electron; in volts it is what stops them all
double cutoff(const Settings&);            // nm: longer waves free none
double idealCurrent(const Settings&, double voltage);      // electrons a second that would arrive

// A photon, and then the electron that it freed.
struct Shot
{
    enum class Stage : std::uint8_t { none, photon, electron };

    Stage stage = Stage::none;
    float age = 0.0f;                      // seconds in this stage
    float offset = 0.0f;                   // across the beam, -1.65 to 1.65
    float wavelength = 405.0f;             // nm
    float intensity = 1.0f;                // of its sounds
    float kinetic = 0.0f;                  // eV, when the electron left
    float voltage = 0.0f;                  // then
    float flight = 0.0f;                   // seconds, until it is over there or back
    bool collected = false;                // it gets there
};
inline constexpr float photonFlight = 0.19f;               // seconds from the lamp to the cathode
float electronPosition(const Shot&);       // 0 at the cathode, 1 on the other side

struct State
{
    std::array<Shot, 24> shots {};
    Random random { 0x1ee7aceau };
    float lampClock = 0.0f;                // until the lamp's next photon, in photons of its flux
    float current = 0.0f;                  // electrons a second that arrived lately
    std::int64_t photons = 0, emitted = 0, collected = 0;      // since the start
};

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Photoelectric Cell",
        .key = "photo",
        .events = { Contact::photoPhoton, Contact::photoBlocked },
        .observable = { "Maximum electron energy", "eV", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopPhoto",
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key& key, Impacts&) { send(0.65f * key.velocity + 0.35f); }
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;
    StepClock clock;

private:
    void send(float intensity);
    void runLamp();
    void reachCathode(Shot&, int root, Impacts&);
    void land(Shot&, int root, Impacts&);
};
} // namespace kelmo::photoelectric
