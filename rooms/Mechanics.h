// Pendulums swing over keys and strings, and a trammel draws its ellipse past detectors: each pass plays a note.
#pragma once

#include "rooms/Room.h"

#include <array>
#include <cstdint>

namespace kelmo::mechanics
{
inline constexpr const char* names[] = { "Pendulum keys", "Archimedes trammel", "Double pendulum harp" };
inline constexpr const char* otherNames[] = {              // the first leaves the choice to names
    "Original mechanism", "Coupled pendulums"
};
inline constexpr const char* armNames[] = { "Off", "Rigid", "Pendulum" };

enum class Mechanism : std::int32_t { keys, trammel, harp, coupled };    // both lists, one behind the other
enum class Arm : std::int32_t { off, rigid, pendulum };

inline constexpr ParameterRow parameters[] = {
    { "trammelSensorsA", "Tracer detector positions", whole(0, 65535, 0) },
    { "trammelSensorsB", "Tracer detector positions", whole(0, 65535, 0) },
    { "trammelSensorsC", "Tracer detector positions", whole(0, 65535, 0) },
    { "trammelTracks", "Trammel paths", whole(1, 3, 1) },
    { "trammelTrackRadius", "Additional circle radius", number(0.25f, 1.0f, 0.01f, 0.78f) },
    { "trammelArmMode", "Arm extension", choice(armNames) },
    { "trammelArmLength", "Arm extension length", number(0.18f, 1.2f, 0.01f, 0.65f) },
    { "trammelArmDamping", "Extension damping", number(0.0f, 4.0f, 0.01f, 0.15f) },
    { "pendulumCount", "Active pendulum keys", whole(1, 4, 4) },
    { "harpLinks", "Harp links", whole(2, 3, 2) },
    { "harpSecondLength", "Harp second length", number(0.0f, 2.45f, 0.001f, 0.0f) },
    { "harpThirdLength", "Harp third length", number(0.25f, 1.35f, 0.001f, 0.64f) },

    { "mechanicStyle", "Mechanism", choice(names) },
    { "coupledMode", "Additional mechanism", choice(otherNames) },
    { "pendulumCoupling", "Pendulum spring coupling", number(0.0f, 14.0f, 0.01f, 1.8f) },
    { "pendulumDamping", "Coupled pendulum damping", number(0.0f, 2.0f, 0.001f, 0.035f) },
    { "pendulumLength", "First pendulum length", number(0.42f, 1.23f, 0.001f, 0.85f) },
    { "pendulumSpread", "Length increase per pendulum", number(0.0f, 0.38f, 0.001f, 0.26f) },
    { "keyArca", "Key 1 angle", number(-1.45f, 1.45f, 0.001f, 0.0f) },
    { "keyArcb", "Key 2 angle", number(-1.45f, 1.45f, 0.001f, -0.09f) },
    { "keyArcc", "Key 3 angle", number(-1.45f, 1.45f, 0.001f, 0.05f) },
    { "keyArcd", "Key 4 angle", number(-1.45f, 1.45f, 0.001f, 0.0f) },
    { "trammelWidth", "Trammel semimajor axis", number(1.3f, 4.1f, 0.01f, 3.1f) },
    { "trammelRatio", "Trammel axis ratio", number(0.16f, 0.69f, 0.001f, 0.44838712f) },
    { "trammelRate", "Trammel rotations per second", number(0.04f, 1.5f, 0.001f, 0.2f) },
    { "trammelSensor", "Trammel detector phase", number(0.0f, 1.0f, 0.001f, 0.125f) },
    { "harpStringA", "Harp string 1", number(-1.45f, 1.45f, 0.001f, -0.69f) },
    { "harpStringB", "Harp string 2", number(-1.45f, 1.45f, 0.001f, -0.23f) },
    { "harpStringC", "Harp string 3", number(-1.45f, 1.45f, 0.001f, 0.23f) },
    { "harpStringD", "Harp string 4", number(-1.45f, 1.45f, 0.001f, 0.69f) },
};

// Angles are radians from straight down, towards the right. Pendulums are metres long; places are in the room's units.
struct Settings
{
    Mechanism mechanism = Mechanism::keys;
    float gravity = 9.81f;                 // m/s²
    float length = 0.85f;                  // of the first pendulum, of both coupled ones, and of the harp's first link
    float spread = 0.26f;                  // what each further pendulum is longer, as a share of the first

    std::int32_t pendulums = 4;            // over the keys
    std::array<float, 4> keys {};          // angles

    float coupling = 1.8f;                 // of the spring, 1/s²
    float damping = 0.035f;                // 1/s, of the coupled pendulums

    std::int32_t links = 2;                // of the harp's pendulum
    std::array<float, 3> linkLengths {};
    std::array<float, 4> strings {};       // x

    Vec axes { 3.1f, 1.39f };              // half the width and height of the trammel's ellipse
    float rate = 0.2f;                     // turns per second
    float detector = 0.125f;               // turns
    std::int32_t tracks = 1;               // the ellipse, and up to two circles in it
    float trackRadius = 0.78f;             // of the first circle, as a share of the ellipse's half height
    std::array<std::int32_t, 3> detectors {};                       // for each track a bit for each of 16 places
    std::array<std::array<std::int32_t, 16>, 3> detectorNotes {};   // -1: by track and place
    Arm arm = Arm::off;
    float armLength = 0.65f;               // in the room's units
    float armDamping = 0.15f;              // 1/s

    bool hasDetector(int track, int place) const noexcept { return (detectors[(std::size_t) track] >> place & 1) != 0; }
};

struct Swing
{
    float angle;
    float rate = 0.0f;                     // radians per second
};

struct State
{
    std::array<Swing, 4> pendulums { { { -0.87f }, { -0.68f }, { -0.92f }, { -0.71f } } };    // two of them can be coupled
    std::array<Swing, 3> links { { { 1.62f }, { 1.33f }, { 0.65f } } };                       // of the harp's pendulum
    double phase = 0.13;                   // turns, from 0 to below 1, of the trammel
    Swing arm { 0.4f };                    // that hangs from the trammel's pen

    // What the player holds by the mouse. It neither moves nor sounds by itself.
    std::int32_t heldPendulum = -1;
    std::int32_t heldLink = -1;
    bool penHeld = false;
    bool armHeld = false;
};

// Gestures beyond those of every room: the mouse drags a part to its place.
enum Drag { dragPendulum = 3, dragPen = 7, dragSlider = 8, dragUpright = 9, dragLink = 10, dragArm = 13 };

// ---- Where things are. The window draws and finds them by the same functions.

inline constexpr int lowestKey = 60, keyCount = 24;        // of the piano at the foot
int pianoNote(float x);
float pianoPosition(int note);                             // x

inline constexpr float stringReach = 2.1f;                 // x of a string whose parameter is 1
inline constexpr float shortestLink = 0.18f, longestLink = 2.45f;      // m, of the harp's second
float secondLength(float chosen, float first, float spread);           // 0 follows the first, as in older projects

float pendulumLength(const Settings&, int pendulum);       // m
Vec pivot(const Settings&, int pendulum);
Vec pendulumAt(const Settings&, int pendulum, float angle);
Vec joint(const Settings&, const State&, int links);       // the end of so many of the harp's links
Vec trackPoint(const Settings&, double turns, int track);
Vec armEnd(const Settings&, const State&);
int detectorNote(const Settings&, int track, int place, int root);

struct CoupledRates
{
    double together, against;              // radians per second, of small swings
};
CoupledRates coupledRates(const Settings&);

struct Energies
{
    float left, right, spring;             // J/kg
};
Energies energies(const Settings&, const State&);

struct Picture
{
    Settings settings;
    State state;
};

RoomPart chosenPart(const ReadParameter&);
RoomPart partOf(Mechanism);

struct Room
{
    static constexpr RoomCard card {
        .title = "Mechanics",
        .key = "mechanic",
        .events = { Contact::mechanicKey, Contact::mechanicSensor },
        .observable = { "Horizontal motion", "m", Timbre::warm },
        .parameters = parameters,
        .sharesGravity = true,
        .part = chosenPart,
    };
    static constexpr bool goesOn = true;
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state }; }

    Settings settings;
    State state;
    StepClock clock;

private:
    void letGo();
};
} // namespace kelmo::mechanics
