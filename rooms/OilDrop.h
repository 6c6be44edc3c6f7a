// A charged drop of oil drifts between two plates; it sounds at two detectors and when an electron comes or goes.
#pragma once

#include "common/Random.h"
#include "rooms/Room.h"

#include <array>
#include <optional>

namespace kelmo::oil
{
inline constexpr ParameterRow parameters[] = {
    { "workshopOil", "Millikan Oil Drop room", toggle(false) },
    { "oilRadius", "Drop radius (µm)", number(0.4f, 3.0f, 0.001f, 1.4f) },
    { "oilCharge", "Initial excess electrons", whole(-12, 12, 3) },
    { "oilVoltage", "Upper electrode voltage relative to lower (V)", number(-1800.0f, 1800.0f, 0.1f, 900.0f) },
    { "oilGap", "Plate separation (mm)", number(0.7f, 6.0f, 0.01f, 2.0f) },
    { "oilPressure", "Air pressure (kPa)", number(22.0f, 120.0f, 0.005f, 101.325f) },
    { "oilViscosity", "Air viscosity (µPa·s)", number(13.0f, 25.0f, 0.01f, 18.3f) },
    { "oilLowGate", "Lower detector height", number(-0.94f, -0.1f, 0.001f, -0.64f) },
    { "oilHighGate", "Upper detector height", number(0.1f, 0.94f, 0.001f, 0.64f) },
    { "oilSpeed", "Chamber time acceleration", number(1.0f, 20.0f, 0.1f, 5.0f) },
    { "oilField", "Apply the field in manual trials", toggle(true) },
    { "oilSlip", "Use Cunningham slip correction", toggle(true) },
    { "oilBrownian", "Include thermal diffusion", toggle(true) },
    { "oilReveal", "Show simulated charge", toggle(false) },
};

struct Settings
{
    float radius = 1.4f;                   // µm
    float charge = 3.0f;                   // electrons on a new drop
    float voltage = 900.0f;                // of the upper plate above the lower one
    float gap = 2.0f;                      // mm
    float pressure = 101.325f;             // kPa
    float viscosity = 18.3f;               // µPa s
    float lowGate = -0.64f;                // heights of the detectors: -1 is the lower plate, 1 the upper one
    float highGate = 0.64f;
    float speed = 5.0f;                    // of the chamber's time
    bool field = true;                     // acts on a drop that is released by hand
    bool slip = true;                      // the air slips around a small drop
    bool brownian = true;
    bool reveal = false;                   // the window shows the charge

    bool operator==(const Settings&) const = default;
};

// ---- A drop has no time to speed up: it always moves as fast as the air lets it.

struct Forces
{
    double weight;                         // N, without what the air carries
    double drag;                           // N s/m
    double field;                          // V/m
    double velocity;                       // mm/s, upwards
    double diffusion;                      // mm²/s
    double slip;                           // by how much the drag is less than without it
};
Forces forcesOn(const Settings&, int charge, bool fieldIsOn);

enum class Trial : std::int32_t { byHand, fall, field };               // the latter two are timed
enum class Phase : std::int32_t { waiting, timing, done, cancelled };

struct Sample                              // of a timed trial
{
    float duration = 0.0f;                 // s between the detectors; 0: none yet
    float velocity = 0.0f;                 // mm/s, upwards
    float field = 0.0f;                    // V/m
    float pressure = 0.0f;
    float viscosity = 0.0f;
    float radius = 0.0f;
    bool slip = false;
};

struct State
{
    float x = 0.0f;                        // mm, from the middle of the chamber
    float y = 0.0f;                        // upwards
    Trial trial = Trial::byHand;
    Settings settings {};                  // at the release: a timed trial keeps them
    std::array<Sample, 2> samples {};      // of the fall and of the trial in the field
    double time = 0.0;                     // s in the chamber since the release
    double timingStart = 0.0;
    std::array<double, 2> lastCrossing { -1.0, -1.0 };                 // of the lower and the upper detector
    Random random { 0x6f15e237 };
    std::int32_t charge = 3;               // electrons too many
    Phase phase = Phase::waiting;
    bool moving = false;
    bool present = false;
};

// What acts on the drop now.
const Settings& inForce(const State&, const Settings& current);
Forces forcesOn(const State&, const Settings& current);

struct Estimate                            // what the two trials tell of the drop
{
    std::optional<double> radius;          // µm
    std::optional<double> charge;          // C
};
Estimate estimate(const State&);

struct Picture
{
    Settings settings;
    State state;
};

enum { releaseDrop = 31, timeFall, timeField, captureElectron, removeElectron, discardDrop };     // gestures

struct Room
{
    static constexpr RoomCard card {
        .title = "Millikan Oil Drop",
        .key = "oil",
        .events = { Contact::oilRelease, Contact::oilPlate },
        .observable = { "Terminal speed", "mm/s", Timbre::warm },
        .parameters = parameters,
        .toggle = "workshopOil",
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
    void release(Trial, Vec place, int root, Impacts&);
    void changeCharge(int electrons, int root, Impacts&);
    struct Move;
    Move drift(const Forces&);
    std::optional<double> cross(std::size_t detector, const Move&, int root, Impacts&);
    void passDetectors(const Move&, const Forces&, int root, Impacts&);
    void land(int root, Impacts&);
};
} // namespace kelmo::oil
