// Two chaotic paths start side by side and drift apart; each sounds as it rises through a plane.
#pragma once

#include "rooms/Room.h"

namespace kelmo::lorenz
{
inline constexpr ParameterRow parameters[] = {
    { "lorenzSigma", "Sigma", number(4.0f, 18.0f, 0.01f, 10.0f) },
    { "lorenzRho", "Rho", number(5.0f, 38.0f, 0.01f, 28.0f) },
    { "lorenzBeta", "Beta", number(1.0f, 4.0f, 0.001f, 2.6666667f) },
    { "lorenzSeparation", "Initial separation", number(0.0f, 0.1f, 0.0001f, 0.01f) },
    { "lorenzSection", "Section height", number(10.0f, 38.0f, 0.01f, 27.0f) },
    { "lorenzSpeed", "Integration speed", number(0.1f, 2.0f, 0.01f, 1.0f) },
    { "lorenzRotation", "View rotation", number(-180.0f, 180.0f, 1.0f, 0.0f) },
    { "lorenzSecond", "Show and play trajectory B", toggle(true) },
};

struct Settings
{
    float sigma = 10.0f;
    float rho = 28.0f;
    float beta = 2.6666667f;
    float separation = 0.01f;      // of the two starts
    float section = 27.0f;         // height of the plane that sounds
    float speed = 1.0f;
    float rotation = 0.0f;         // degrees, of the view
    bool second = true;            // path B is shown and heard; it always moves
};

struct Position
{
    double x;
    double y;
    double z;                      // height
};

struct State
{
    Position a {};
    Position b {};
    std::uint64_t steps = 0;       // since the start
    std::uint64_t generation = 0;  // starts so far
};

Vec project(const Position&, float rotation);     // onto the map of the room

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Lorenz Attractor",
        .key = "lorenz",
        .events = { Contact::lorenzA, Contact::lorenzB },
        .observable = { "Attractor Z", "", Timbre::bright },
        .parameters = parameters,
        .startsAnew = true,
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
};
} // namespace kelmo::lorenz
