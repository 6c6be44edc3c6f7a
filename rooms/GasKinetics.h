// Molecules bounce in a chamber with a piston; the hardest knocks on piston, heat bath and each other sound.
#pragma once

#include "common/Random.h"
#include "rooms/Room.h"

#include <array>

namespace kelmo::gas
{
inline constexpr float narrowest = 1.35f, widest = 5.6f, height = 2.55f;       // of the chamber

inline constexpr const char* mixtureNames[] = { "Light", "Heavy", "50:50 mixture" };

inline constexpr ParameterRow parameters[] = {
    { "workshopGas", "Gas Kinetics room", toggle(false) },
    { "gasCount", "Molecule count", whole(8, 64, 40) },
    { "gasMixture", "Gas species", choice(mixtureNames, 2) },
    { "gasWidth", "Target chamber width", number(narrowest, widest, 0.01f, 4.7f) },
    { "gasRate", "Piston speed", number(0.25f, 3.3f, 0.01f, 1.15f) },
    { "gasSeedTemp", "Initial thermal energy", number(0.18f, 5.0f, 0.01f, 1.0f) },
    { "gasBathTemp", "Heat bath thermal energy", number(0.18f, 5.0f, 0.01f, 1.3f) },
    { "gasBath", "Thermal bottom wall", toggle(false) },
};

inline constexpr float radius = 0.038f;                    // of a molecule
inline constexpr float masses[] = { 1.0f, 4.0f };          // of a light and of a heavy one
inline constexpr std::size_t mostMolecules = 64;

// Energies are thermal ones, kT: what a molecule has on average in two dimensions.
struct Settings
{
    std::int32_t count = 40;
    std::int32_t mixture = 2;              // all light, all heavy, or both by turns
    float width = 4.7f;                    // to which the piston goes
    float rate = 1.15f;                    // of the piston, units per second
    float newEnergy = 1.0f;                // of molecules that come in
    float bathEnergy = 1.3f;
    bool bath = false;                     // the floor warms and cools
};

struct Molecule
{
    Vec position {};                       // from the upper left corner
    Vec velocity {};
    std::int32_t species = 0;              // an index of `masses`
};

struct State
{
    std::array<Molecule, mostMolecules> molecules {};
    std::int32_t count = 0;
    float piston = 4.7f;                   // the right wall
    double pressure = 0.0;                 // on the piston, over about a second
    double work = 0.0;                     // energy that the gas got from the piston since the start
    double heat = 0.0;                     // and from the floor
    Random random { 0x5d29a3e5u };
    std::array<float, 3> holds {};         // seconds until the piston, the floor and the molecules may sound again
    float pulseTarget = widest;            // where a key pushes the piston
    float pulseTime = 0.0f;                // seconds left of that

    std::span<const Molecule> gas() const { return std::span(molecules).first((std::size_t) count); }
    std::span<Molecule> gas() { return std::span(molecules).first((std::size_t) count); }
};

double energy(const State&);
double temperature(const State&);          // mean energy of a molecule; 0 without any
double idealPressure(const State&);        // of as many points in the same space
double speedDensity(double speed, double temperature, double mass);    // how many have it once all is even

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Gas Kinetics",
        .key = "gas",
        .events = { Contact::gasPiston, Contact::gasMolecule },
        .observable = { "Gas temperature", "", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopGas",
        .startsAnew = true,
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void advance(const Tick&, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;
    StepClock clock;

private:
    void fill();
    void step(const Tick&, Impacts&);
};
} // namespace kelmo::gas
