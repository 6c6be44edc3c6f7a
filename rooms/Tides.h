// The Moon and the Sun pull at a turning ocean; high and low water sound at two gauges.
#pragma once

#include "rooms/Room.h"

#include <array>
#include <complex>

namespace kelmo::tide
{
inline constexpr const char* responseNames[] = { "Equilibrium ocean", "Damped basin mode" };

inline constexpr ParameterRow parameters[] = {
    { "workshopTides", "Tidal Forces room", toggle(false) },
    { "tideResponse", "Tidal ocean response", choice(responseNames) },
    { "tideDistance", "Lunar orbit radius in Earth radii", number(28.0f, 90.0f, 0.01f, 60.27f) },
    { "tideMoonMass", "Moon mass multiplier", number(0.0f, 3.0f, 0.01f, 1.0f) },
    { "tideSolar", "Solar tide strength multiplier", number(0.0f, 2.0f, 0.01f, 1.0f) },
    { "tideSpin", "Earth sidereal rotation period (hours)", number(10.0f, 96.0f, 0.0001f, 23.9345f, 0.56f) },
    { "tideBasinPeriod", "Natural basin period (hours)", number(3.0f, 32.0f, 0.01f, 13.0f) },
    { "tideDamping", "Basin damping ratio", number(0.03f, 1.2f, 0.001f, 0.22f) },
    { "tideClock", "Astronomical hours per lab second", number(1.0f, 36.0f, 0.05f, 12.0f) },
    { "tideMoonOffset", "Lunar orbital phase offset (deg)", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "tideGaugeA", "Gauge A longitude (east degrees)", number(0.0f, 359.9f, 0.1f, 24.0f) },
    { "tideGaugeB", "Gauge B longitude (east degrees)", number(0.0f, 359.9f, 0.1f, 120.0f) },
    { "tideLocked", "Lock Earth's rotation to the Moon", toggle(false) },
};

enum class Response : std::int32_t { equilibrium, basin };

struct Settings
{
    float distance = 60.27f;       // of the Moon, in radii of the Earth
    float moonMass = 1.0f;         // times the real one
    float sunStrength = 1.0f;
    float day = 23.9345f;          // hours that a turn of the Earth takes, against the stars
    float basinPeriod = 13.0f;     // hours in which the water of the basin swings by itself
    float damping = 0.22f;         // 1 is critical
    float pace = 12.0f;            // hours up there in one of our seconds
    float moonOffset = 0.0f;       // degrees along its orbit
    std::array<float, 2> gauges { 24.0f, 120.0f };         // degrees east
    Response response = Response::equilibrium;
    bool locked = false;           // the Earth always shows the Moon the same side

    bool operator==(const Settings&) const = default;
};

// What the Moon or the Sun does to the water: two bulges on opposite sides of the Earth.
struct Pull
{
    double rate = 0.0;             // radians per hour, around the Earth
    double height = 0.0;           // m, if the water followed at once
    std::complex<double> wave {};  // m, as it does follow: a basin swells, and comes late
};

struct Model
{
    Pull moon;
    Pull sun;
    double spin = 0.0;             // of the Earth, radians per hour
};
Model modelOf(const Settings&);

// Angles in radians from 0 to 2π, counter-clockwise against the stars.
struct State
{
    double earth = 0.0;
    double moon = 0.0;             // without the player's offset
    double sun = 0.0;
    double hours = 0.0;            // since the start
};

double moonAt(const Settings&, const State&);
double elevation(const Model&, const Settings&, const State&, double angle);       // m, of the water in that direction
double directionOf(const Settings&, const State&, std::size_t gauge);              // it turns with the Earth

struct Picture
{
    Settings settings;
    State state;
    Model model;
};

enum { alignMoon = 52 };           // a gesture: the point's x is the angle from the Sun to the Moon, in turns

struct Room
{
    static constexpr RoomCard card {
        .title = "Tidal Forces",
        .key = "tide",
        .events = { Contact::tideHighA, Contact::tideNeap },
        .observable = { "Gauge A elevation", "m", Timbre::warm },
        .parameters = parameters,
        .toggle = "workshopTides",
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state, model }; }
    void archive(Archive&);

    Settings settings;
    State state;
    Model model = modelOf({});
    StepClock clock;

private:
    void placeMoon(double turnsFromSun);
    void reportGauge(std::size_t gauge, const State& before, int root, Impacts&) const;
    void reportAlignment(const State& before, double hours, int root, Impacts&) const;
};
} // namespace kelmo::tide
