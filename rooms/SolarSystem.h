// Eight planets and twelve moons circle the Sun; each sounds as it crosses a gate.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::solar
{
struct Planet
{
    const char* name;
    double axis;                   // AU: half the length of its ellipse
    double eccentricity;
    double period;                 // years
    double perihelion;             // degrees: where it comes closest to the Sun
    double longitude;              // degrees: where it starts, on the average of its uneven pace
    int note;                      // semitones above the root
};
inline constexpr Planet planets[] = {
    { "Mercury", 0.387099, 0.205636, 0.240847, 77.458, 252.25, 60 },
    { "Venus", 0.723336, 0.006777, 0.615197, 131.602, 181.979, 64 },
    { "Earth", 1.000003, 0.016711, 1.000018, 102.938, 100.465, 67 },
    { "Mars", 1.52371, 0.093394, 1.880848, -23.944, -4.553, 69 },
    { "Jupiter", 5.202887, 0.048386, 11.862, 14.728, 34.396, 48 },
    { "Saturn", 9.536676, 0.053862, 29.447, 92.599, 49.954, 52 },
    { "Uranus", 19.189165, 0.047257, 84.017, 170.954, 313.238, 55 },
    { "Neptune", 30.069923, 0.00859, 164.791, 44.965, -55.12, 57 },
};

struct Moon
{
    const char* name;
    int parent;                    // its planet
    double radius;                 // km, of its orbit
    double period;                 // days; negative: it runs backwards
    int note;                      // semitones above the root
};
inline constexpr Moon moons[] = {
    { "Moon", 2, 384400.0, 27.322, 81 },
    { "Phobos", 3, 9375.0, 0.3187, 74 },
    { "Deimos", 3, 23457.0, 1.2625, 76 },
    { "Io", 4, 421800.0, 1.762732, 72 },
    { "Europa", 4, 671100.0, 3.525463, 76 },
    { "Ganymede", 4, 1070400.0, 7.155588, 79 },
    { "Callisto", 4, 1882700.0, 16.69044, 84 },
    { "Enceladus", 5, 238400.0, 1.370218, 74 },
    { "Titan", 5, 1221900.0, 15.945448, 81 },
    { "Ariel", 6, 190929.0, 2.520379, 77 },
    { "Titania", 6, 436298.0, 8.705869, 84 },
    { "Triton", 7, 354800.0, -5.8792, 79 },
};
inline constexpr std::size_t planetCount = std::size(planets), moonCount = std::size(moons);

inline constexpr auto planetNames = namesOf(planets);
inline constexpr auto moonNames = namesOf(moons);
inline constexpr const char* moonScopeNames[] = { "Hidden", "Selected system", "All systems" };
inline constexpr const char* clockNames[] = { "Musical", "Sidereal ratios" };

// The notes of the bodies are parameters, too: solarNote0 to solarNote19, the planets and then the moons.
inline constexpr ParameterRow parameters[] = {
    { "solarFocus", "Inspect planet", choice(planetNames, 4) },
    { "solarMoonMode", "Moon scope", choice(moonScopeNames, 1) },
    { "solarClock", "Orbital clock", choice(clockNames) },
    { "solarSpeed", "Orbital speed", number(0.1f, 3.0f, 0.01f, 1.0f) },
    { "solarGate", "Solar gate angle", number(-180.0f, 180.0f, 1.0f, 0.0f) },
    { "solarMoonGate", "Moon gate angle", number(-180.0f, 180.0f, 1.0f, 0.0f) },
    { "solarDiameter", "Both ends of each gate", toggle(false) },
};

enum class MoonScope : std::int32_t { hidden, selected, all };
inline constexpr int automaticNote = -1;       // the body's own note above the root; what is lower silences the body

struct Settings
{
    float speed = 1.0f;
    float gate = 0.0f;             // degrees, from the right and against the clock, as are all angles here
    float moonGate = 0.0f;         // degrees
    std::int32_t focus = 4;        // the inspected planet
    MoonScope moonScope = MoonScope::selected;
    bool sidereal = false;         // the periods keep their ratios
    bool diameter = false;         // each gate has two ends
    std::array<std::int32_t, planetCount + moonCount> notes {};

    bool hearsMoonsOf(int planet) const
    {
        return moonScope == MoonScope::all || (moonScope == MoonScope::selected && planet == focus);
    }
};

// Shares of a turn, from 0 and below 1.
struct State
{
    std::array<double, planetCount> planets {};    // of the time from one perihelion to the next
    std::array<double, moonCount> moons {};        // of the angle
};

// ---- Where the bodies are drawn: the Sun is at (0, 0), and y points down. Distances shrink towards the outside.
float displayAxis(const Planet&);
Vec pointOf(const Planet&, double phase, float axis);
Vec onEllipse(const Planet&, double turns, float axis);            // evenly around the ellipse, to draw it
float moonRadius(std::size_t moon);                                // the outermost of each planet is at 0.95
Vec moonPoint(std::size_t moon, double phase);                     // from its planet
inline constexpr float moonScale = 0.22f;                          // of these two on the map of the planets

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Solar System",
        .key = "solar",
        .events = { Contact::solarPlanet, Contact::solarMoon },
        .observable = { "Orbital distance", "AU", Timbre::soft },
        .parameters = parameters,
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&) { reset(); }
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;
    StepClock clock;

private:
    void movePlanet(std::size_t, int root, Impacts&);
    void moveMoon(std::size_t, int root, Impacts&);
    int noteOf(std::size_t body, int ownNote, int root) const;
};
} // namespace kelmo::solar
