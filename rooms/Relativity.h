// One clock travels and comes home younger than its twin; both tick aloud, and so do the signals between them.
//
// Times are seconds of the station's clock, and lengths are light-seconds, so that light has the speed 1.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::relativity
{
inline constexpr ParameterRow parameters[] = {
    { "workshopRelativity", "Relativity Clocks room", toggle(false) },
    { "relativitySpeed", "Cruise speed as a fraction of c", number(0.0f, 0.95f, 0.001f, 0.8f) },
    { "relativityLeg", "Station seconds per leg", number(1.25f, 12.0f, 0.01f, 4.0f) },
    { "relativityGap", "Light clock mirror gap (light-seconds)", number(0.16f, 1.2f, 0.01f, 0.36f) },
    { "relativityRate", "Clock illustration playback speed", number(0.2f, 3.5f, 0.01f, 1.0f) },
    { "relativityLoop", "Repeat the light-clock journey", toggle(false) },
};

struct Settings
{
    float speed = 0.8f;            // of the ship, on both legs
    float leg = 4.0f;              // how long each of them takes
    float gap = 0.36f;             // between the mirrors of either clock; a tick is the light's way there and back
    float rate = 1.0f;             // seconds of the station in one of ours
    bool loop = false;             // the ship sets out again

    double reunion() const { return 2.0 * leg; }
};

enum Clock { stationClock, shipClock, signals };           // the station hears a signal of each of the ship's ticks
using Ticks = std::array<double, 3>;                       // how many each of them has had

struct State
{
    double time = 0.0;             // since the departure; it ends at the reunion
    double pause = 0.0;            // since the reunion, before the ship sets out again
    bool running = false;

    // A take comes back without these two, as if its settings had held since the departure.
    std::int32_t legs = 0;         // that the ship has flown to their end: with 2 it is home
    Ticks ahead {};                // more than these settings alone would have given
};

double lorentzFactor(const Settings&);                     // how many times slower the ship's clock ticks
double restPeriod(const Settings&);                        // of a clock in its own frame
double shipPeriod(const Settings&);                        // of the ship's clock, as the station counts
double distance(const Settings&, double time);             // of the ship
double properTime(const Settings&, double time);           // on the ship's clock
double shipTicks(const Settings&, const State&);
double arrival(const Settings&, double sent);              // at the station, of a signal that the ship sends
double emission(const Settings&, double received);         // and back
double doppler(const Settings&, bool returning);           // how many times faster signals arrive than they are sent

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Relativity Clocks",
        .key = "relativity",
        .events = { Contact::relativityLab, Contact::relativityReunion },
        .observable = { "Traveller's clock rate", "%", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopRelativity",
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&) { depart(); }
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state }; }
    void archive(Archive&);

    Settings settings;
    State state;
    StepClock clock;

private:
    void depart();
    void flyOn(const Settings& before);
    void rest();
    void soundJourney(double before, int root, Impacts&);
};
} // namespace kelmo::relativity
