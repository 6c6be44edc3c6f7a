// Particles run against a barrier; some bounce back and some appear behind it, each with its own sound.
#pragma once

#include "common/Random.h"
#include "rooms/Room.h"

#include <array>
#include <complex>
#include <optional>

namespace kelmo::tunneling
{
inline constexpr float narrowestGap = 0.15f, widestGap = 4.8f;     // nm

inline constexpr ParameterRow parameters[] = {
    { "workshopTunneling", "Quantum Tunneling room", toggle(false) },
    { "tunnelEnergy", "Incident particle energy (eV)", number(0.02f, 3.0f, 0.001f, 0.24f) },
    { "tunnelHeight", "Barrier height (eV)", number(0.0f, 2.0f, 0.001f, 0.35f) },
    { "tunnelWidth", "Single barrier width (nm)", number(0.08f, 1.4f, 0.001f, 0.6f) },
    { "tunnelGap", "Free space between barriers (nm)", number(narrowestGap, widestGap, 0.001f, 1.25f) },
    { "tunnelMass", "Effective mass (electron masses)", number(0.02f, 1.2f, 0.001f, 0.067f) },
    { "tunnelFlux", "Beam trials per second", number(0.5f, 12.0f, 0.1f, 2.0f) },
    { "tunnelDouble", "Double potential barrier", toggle(false) },
    { "tunnelBeam", "Continuous particle beam", toggle(false) },
    { "tunnelLog", "Logarithmic transmission spectrum", toggle(false) },
};

struct Settings
{
    float energy = 0.24f;                  // eV, of a particle
    float height = 0.35f;                  // eV, of a barrier
    float width = 0.6f;                    // nm
    float gap = 1.25f;                     // nm, between two barriers
    float mass = 0.067f;                   // electron masses
    float flux = 2.0f;                     // particles a second in the beam
    bool isDouble = false;                 // two barriers
    bool beam = false;
    bool logScale = false;                 // of the drawn spectrum
};

// ---- The wave that belongs to an energy. It comes from the left with height 1; places are in nm around the middle.

using Amplitude = std::complex<double>;

struct Wave
{
    Amplitude height = 0.0;
    Amplitude slope = 0.0;
};
struct Region                              // a barrier, or the well between two
{
    double left = 0.0;
    double right = 0.0;
    double potential = 0.0;                // eV
    Wave atRight {};                       // as if all came through: `transmission` scales it
};
struct Solution
{
    std::array<Region, 3> regions {};
    std::size_t count = 0;                 // of regions
    double energy = 0.0;                   // eV
    double mass = 0.0;                     // electron masses
    double waveNumber = 0.0;               // outside, radians per nm
    Amplitude reflection = 0.0;
    Amplitude transmission = 0.0;

    const Region* begin() const { return regions.data(); }
    const Region* end() const { return regions.data() + count; }
    double reflected() const { return std::min(1.0, std::norm(reflection)); }          // probabilities
    double transmitted() const { return std::min(1.0, std::norm(transmission)); }
};
Solution solve(const Settings&, double energy);
Amplitude waveAt(const Solution&, double x);
std::optional<double> resonanceGap(const Settings&);       // nm; the nearest that two barriers let all through with

// ---- The particles

struct Packet
{
    float time = 0.0f;                     // seconds until it meets the barrier; 0: there is none
    float transmission = 0.0f;             // probability
    float loudness = 0.0f;
    bool isBelow = false;                  // the barrier is higher than its energy
};
inline constexpr float flight = 0.41f;     // seconds from the source to the barrier

struct State
{
    std::array<Packet, 16> packets {};
    Random random { 0x426a1939u };
    std::uint32_t reflected = 0, tunnelled = 0, over = 0;      // since the start
    float beamClock = 0.0f;                // share of the time between two particles
    float phase = 0.0f;                    // of the drawn wave, radians
};

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Quantum Tunneling",
        .key = "tunnel",
        .events = { Contact::tunnelSource, Contact::tunnelOver },
        .observable = { "Transmission probability", "%", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopTunneling",
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key& key, Impacts& impacts) { launch(key.velocity, key.root, impacts); }
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;
    StepClock clock;

private:
    void launch(float velocity, int root, Impacts&);
    void runBeam(int root, Impacts&);
    void arrive(const Packet&, int root, Impacts&);
};
} // namespace kelmo::tunneling
