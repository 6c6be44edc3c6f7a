// Tiny magnets are struck, fall out of step and are turned to meet again: their echo is heard.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::echo
{
inline constexpr const char* protocols[] = { "Free induction", "Single echo", "Echo train", "Manual pulses" };
inline constexpr const char* keyboardNames[] = { "Pitched echoes", "Pulse commands" };

inline constexpr ParameterRow parameters[] = {
    { "workshopEcho", "Spin Echo room", toggle(false) },
    { "echoField", "Main magnetic field (tesla)", number(0.1f, 9.4f, 0.001f, 3.0f, 0.64f) },
    { "echoOffset", "Mean detuning from rotating reference (hertz)", number(-35.0f, 35.0f, 0.01f, 1.2f) },
    { "echoSpread", "Gaussian detuning standard deviation (hertz)", number(0.0f, 24.0f, 0.01f, 8.0f, 0.68f) },
    { "echoT1", "Longitudinal relaxation (milliseconds)", number(40.0f, 3000.0f, 1.0f, 920.0f, 0.56f) },
    { "echoT2", "Transverse relaxation (milliseconds)", number(18.0f, 1800.0f, 1.0f, 320.0f, 0.57f) },
    { "echoInterval", "Delay from excitation to refocusing (milliseconds)", number(18.0f, 420.0f, 0.1f, 90.0f, 0.62f) },
    { "echoClock", "Played seconds per second", number(0.05f, 1.2f, 0.001f, 0.22f, 0.56f) },
    { "echoFlip", "Excitation flip angle", number(0.0f, 180.0f, 0.1f, 90.0f) },
    { "echoInvert", "Refocusing flip angle", number(0.0f, 230.0f, 0.1f, 180.0f) },
    { "echoPhase", "Excitation pulse axis (degrees)", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "echoRefocusPhase", "Refocusing pulse axis (degrees)", number(-180.0f, 180.0f, 0.1f, 90.0f) },
    { "echoGate", "Transverse signal gate", number(0.04f, 0.94f, 0.001f, 0.42f) },
    { "echoCarrier", "Receiver audio carrier (hertz)", number(55.0f, 1500.0f, 0.1f, 330.0f, 0.48f) },
    { "echoGain", "Receiver audio level", number(0.0f, 0.55f, 0.001f, 0.26f) },
    { "echoProtocol", "Pulse program", choice(protocols, 1) },
    { "echoCount", "Echoes in train", whole(2, 8, 4) },
    { "echoReceive", "Hear the quadrature receiver", toggle(true) },
    { "echoCompensate", "Keep Spin Echo detuning audible at slow playback", toggle(true) },
    { "echoLift", "Lift weak Spin Echo returns at the receiver", toggle(true) },
    { "echoCueGain", "Spin Echo cue level (dB)", number(-24.0f, 12.0f, 0.1f, -5.0f) },
};

// Added later: a host lists them behind the controls of all other rooms.
inline constexpr ParameterRow laterParameters[] = {
    { "echoFieldPitch", "Hear the magnetic field as pitch", toggle(true) },
    { "echoKeyboardMode", "Spin Echo MIDI mode", choice(keyboardNames) },
};

// Times in seconds of the spins, which pass more slowly than ours; angles in degrees.
enum class Protocol : std::int32_t { freeInduction, singleEcho, echoTrain, manual };

struct Settings
{
    double field = 3.0;            // tesla
    double offset = 1.2;           // Hz, mean detuning from the frame that turns along
    double spread = 8.0;           // Hz, its standard deviation
    double t1 = 0.92;              // in which the spins stand up again
    double t2 = 0.32;              // in which they forget their direction across
    double interval = 0.09;        // from the excitation to the first refocusing pulse
    double clock = 0.22;           // that pass in one second of ours
    double flip = 90.0;            // of the excitation, round an axis at `phase`
    double phase = 0.0;
    double invert = 180.0;         // of refocusing
    double refocusPhase = 90.0;
    double gate = 0.42;            // strength across that sounds when it is passed
    double carrier = 330.0;        // Hz, of the receiver's tone
    double gain = 0.26;
    Protocol protocol = Protocol::singleEcho;
    std::int32_t count = 4;        // echoes in a train
    bool receives = true;
    bool compensates = true;       // the detuning is heard at its full pitch also in slow motion
    bool lifts = true;             // weak echoes
    bool fieldPitch = true;        // a stronger field sounds higher
    bool pulseCommands = false;    // keys give pulses; off: each key plays spins of its own

    int pulses() const             // that refocus in a run
    {
        return protocol == Protocol::echoTrain ? count : protocol == Protocol::singleEcho ? 1 : 0;
    }
    double effectiveT2() const { return std::min(2.0 * t1, t2); }
};

// The sample is 65 packets of spins. Each has a detuning of its own, so that they fall out of step.
inline constexpr std::size_t packets = 65;
double weightOf(std::size_t packet);                           // its share of the sample
double detuningOf(const Settings&, std::size_t packet);        // Hz

struct Magnetization               // of length 1 at most, in the frame that turns along
{
    double x = 0.0;
    double y = 0.0;
    double z = 1.0;                // along the field, where the spins rest
};
double across(const Magnetization&);       // what the receiver can notice

struct Program                     // as it was set when it started
{
    double interval = 0.09;
    double invert = 180.0;
    double refocusPhase = 90.0;
    std::int32_t pulses = 0;
    std::int32_t step = 0;         // pulses and echoes that have passed

    bool isOver() const { return step >= 2 * pulses; }
};

struct Receiver
{
    double phase = 0.0;            // radians, of its carrier
    double inPhase = 0.0;
    double quadrature = 0.0;
};

struct Ensemble
{
    std::array<Magnetization, packets> spins {};
    Magnetization net {};
    Program program {};
    double time = 0.0;             // since the start of the program, or since the spins rested
    StepClock clock {};
    double excitedAt = 0.0;
    double echoDue = -1.0;         // after a refocusing pulse by hand; -1: none
    double echoStrength = 0.0;     // of the last echo
    double strengthBefore = 0.0;   // the last refocusing pulse
    double echoTime = 0.0;
    Receiver receiver {};
    std::uint32_t generation = 0;  // starts so far; 0: it never ran
    std::uint32_t echoes = 0;
    bool excited = false;
    bool gateOpen = false;         // stronger than the gate
};

struct PlayedKey
{
    Ensemble ensemble;
    std::int32_t note = -1;        // -1: free
    float velocity = 0.0f;
    double quiet = 0.0;            // seconds of ours since its spins fell silent

    bool isActive() const { return note >= 0 && ensemble.excited; }
};

struct Picture
{
    Settings settings;
    Ensemble ensemble;             // of the latest key that still sounds, or the main one
    std::int32_t shownNote;        // -1: the main one
    std::array<std::int32_t, 8> notes;                 // that sound, -1 behind the last
    double heardAt;                // Hz, of the detuned spins
};

enum { runProgram = 144, excite = 145, refocus = 146, rest = 147 };    // gestures, and commands of the keyboard

struct Room
{
    static constexpr RoomCard card {
        .title = "Spin Echo",
        .key = "echo",
        .events = { Contact::echoTip, Contact::echoGateDown },
        .parameters = parameters,
        .toggle = "workshopEcho",
        .eventsFollow = false,
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void advance(const Tick&, Impacts&);
    Stereo sound(const Tick&);
    Picture picture(const Tick&) const;
    void archive(Archive&);

    Settings settings;
    Ensemble main;
    std::array<PlayedKey, 8> keys;
    std::int32_t current = -1;             // the key that was played last; -1: the main spins are shown

private:
    void play(const Key&, Impacts&);
    void command(int code, int root, int note, Impacts&);
    void restKeys();
    Stereo soundOf(PlayedKey&, const Tick&, double& weight);
    void free(PlayedKey&);
};
} // namespace kelmo::echo
