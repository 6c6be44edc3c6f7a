// A magnet swings through a coil; the pulses of voltage that it makes there sound.
#pragma once

#include "rooms/Room.h"

namespace kelmo::induction
{
inline constexpr ParameterRow parameters[] = {
    { "workshopFaraday", "Faraday Coil room", toggle(false) },
    { "faradayRelease", "Magnet release offset (mm)", number(-200.0f, 200.0f, 0.1f, -120.0f) },
    { "faradayRadius", "Coil radius (mm)", number(22.0f, 100.0f, 0.1f, 45.0f) },
    { "faradayMoment", "Signed dipole moment (A m squared)", number(-5.0f, 5.0f, 0.01f, 2.4f) },
    { "faradayResistance", "Circuit resistance (ohms)", number(0.0f, 18.0f, 0.01f, 3.0f) },
    { "faradayInductance", "Circuit inductance (mH)", number(35.0f, 300.0f, 0.1f, 100.0f) },
    { "faradayFrequency", "Mechanical frequency (Hz)", number(0.3f, 2.0f, 0.01f, 0.88f) },
    { "faradayTrigger", "Voltage event threshold (mV)", number(2.0f, 250.0f, 0.1f, 8.0f) },
    { "faradayTurns", "Number of coil turns", whole(1, 750, 420) },
    { "faradayOpen", "Open circuit", toggle(false) },
    { "faradayDrive", "Drive magnet at fixed amplitude", toggle(false) },
};

struct Settings
{
    float release = -120.0f;       // mm from the coil's plane
    float radius = 45.0f;          // mm; of the coil
    float moment = 2.4f;           // A m²; of the magnet. Negative: its poles are exchanged
    float resistance = 3.0f;       // ohm
    float inductance = 100.0f;     // mH
    float frequency = 0.88f;       // Hz; of the magnet on its spring
    float trigger = 8.0f;          // mV from which a pulse sounds
    std::int32_t turns = 420;
    bool open = false;             // no current flows
    bool drive = false;            // a motor keeps the magnet going, whatever the current does to it
};

struct Motion
{
    double position = 0.0;         // m along the coil's axis, from its plane
    double velocity = 0.0;         // m/s
    double current = 0.0;          // A
};

struct State
{
    Motion motion {};
    double heat = 0.0;             // J that the resistance has given off since the release
    std::uint64_t steps = 0;       // since the release
    std::uint64_t releases = 0;    // and resets: the picture's trace begins anew with each
    std::int32_t currentSign = 0;  // of the last current worth the name; 0: there was none yet
    bool running = false;
    bool positiveLatch = false;    // this pulse has sounded
    bool negativeLatch = false;
};

inline constexpr float mapScale = 18.0f;                       // units of the room's map in a metre; events lie on it

struct Flux
{
    double linkage;                // Wb through all turns
    double slope;                  // Wb/m along the axis
};
Flux fluxAt(const Settings&, double position);
double emf(const Settings&, const Motion&);                    // V
double magnetForce(const Settings&, const Motion&);            // N with which the current holds the magnet

struct Picture
{
    Settings settings;
    State state;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Faraday Coil",
        .key = "faraday",
        .events = { Contact::faradayRelease, Contact::faradayCurrent },
        .observable = { "Induced EMF", "mV", Timbre::bright },
        .parameters = parameters,
        .toggle = "workshopFaraday",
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
    void hearPulse(double sign, bool& latch, int note, Contact, Impacts&);
    void hearPlane(double before, int root, Impacts&) const;
    void hearCurrent(int root, Impacts&);
    void sound(double place, float strength, int note, Contact, Impacts&) const;
};
} // namespace kelmo::induction
