// Heavy balls pull at a beam that hangs from a fibre; its slow swing sounds, and tells how strong gravity is.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::torsion
{
inline constexpr ParameterRow parameters[] = {
    { "workshopTorsion", "Cavendish Balance room", toggle(false) },
    { "torsionArm", "Balance half-arm length (m)", number(0.3f, 1.35f, 0.001f, 0.91f) },
    { "torsionTestMass", "Mass of one test sphere (kg)", number(0.15f, 1.6f, 0.001f, 0.73f) },
    { "torsionSourceMass", "Mass of one attractor (kg)", number(20.0f, 215.0f, 0.1f, 158.0f) },
    { "torsionBeamMass", "Torsion beam mass (kg)", number(0.05f, 2.0f, 0.001f, 0.42f) },
    { "torsionPoleX", "Attractor x position (m)", number(0.24f, 1.5f, 0.001f, 0.91f) },
    { "torsionPoleY", "Attractor gap (m)", number(0.2f, 0.8f, 0.001f, 0.233f) },
    { "torsionSpring", "Fibre stiffness (micronewton metres per radian)", number(50.0f, 650.0f, 0.1f, 205.0f, 0.55f) },
    { "torsionDamping", "Torsion damping ratio", number(0.035f, 0.32f, 0.001f, 0.12f) },
    { "torsionInputG", "Simulated G multiplier", number(0.45f, 1.5f, 0.001f, 1.0f) },
    { "torsionMirror", "Optical lever length (m)", number(0.25f, 7.5f, 0.01f, 2.0f) },
    { "torsionGate", "Optical gate displacement (mm)", number(-30.0f, 30.0f, 0.01f, 2.2f) },
    { "torsionPluck", "Pluck deflection (milliradians)", number(0.3f, 7.0f, 0.01f, 2.0f) },
    { "torsionClock", "Simulated seconds per real second", number(10.0f, 600.0f, 0.1f, 150.0f, 0.59f) },
    { "torsionMagnify", "Visual beam twist multiplier", number(1.0f, 260.0f, 0.1f, 135.0f) },
    { "torsionReveal", "Reveal the reference value", toggle(false) },
};

struct Settings                    // SI units, radians
{
    double arm = 0.91;             // from the fibre to a test sphere
    double testMass = 0.73;
    double sourceMass = 158.0;
    double beamMass = 0.42;
    double poleX = 0.91;           // of an attractor, along the resting beam
    double gap = 0.233;            // and across it
    double stiffness = 205.0e-6;   // newton metres per radian
    double damping = 0.12;         // 1 is critical
    double gFactor = 1.0;
    double lever = 2.0;            // from the mirror to the scale
    double gate = 0.0022;          // on the scale
    double pluck = 0.002;
    double clock = 150.0;          // seconds of the balance in one of ours
    double magnify = 135.0;        // of the twist, in the drawing only
    bool reveal = false;
};

struct Model
{
    double inertia;
    double drag;
    double period;                 // seconds, without damping
    double testRadius;
    double sourceRadius;
    double offset;                 // of the attractors across the beam: the gap, but they never touch the test spheres
    double gravity;
};
Model compute(const Settings&);

struct Turn                        // where the beam turned back
{
    double angle = 0.0;
    double time = 0.0;
};

struct State
{
    double angle = 0.0;
    double rate = 0.0;
    double time = 0.0;
    double measuredPeriod = 0.0;   // this and the next two: 0 until they are known
    double measuredStiffness = 0.0;
    double measuredG = 0.0;
    int side = 1;                  // of the attractors; 0: taken away
    std::array<Turn, 3> turns {};  // the last ones, the oldest first
    int turnCount = 0;
    double equilibrium = 0.0;
    double swingPeriod = 0.0;
    double ratio = 0.0;            // of one half swing to the one before
    bool analysed = false;         // the three above are valid
};

double torquePerG(const Settings&, const Model&, int side, double angle);
double spotOnScale(const Settings&, double angle);             // metres

struct Picture
{
    Settings settings;
    Model model;
    State state;
};

enum { pluckBeam = mainGesture, calibrateFibre = 58, attractorsPlus, attractorsMinus, deflectBeam };    // gestures

struct Room
{
    static constexpr RoomCard card {
        .title = "Cavendish Balance",
        .key = "torsion",
        .events = { Contact::torsionCalibrate, Contact::torsionGravity },
        .observable = { "Laser spot displacement", "mm", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopTorsion",
        .eventsFollow = false,
        .startsAnew = true,
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, model, state }; }
    void archive(Archive&);

    Settings settings;
    Model model = compute({});
    State state;
    StepClock clock;

private:
    void command(int code, int root, float velocity, double deflection, Impacts&);
};
} // namespace kelmo::torsion
