// Tiny magnets are struck, fall out of step and are turned to meet again: their echo is heard.
#pragma once

#include "rooms/Room.h"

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
};
} // namespace kelmo::echo
