// A humming transmitter flies past two microphones, if need be faster than its sound; what they hear is heard.
#pragma once

#include "rooms/Room.h"

namespace kelmo::doppler
{
inline constexpr const char* directions[] = { "Left to right", "Right to left", "Stationary" };
inline constexpr const char* waveforms[] = { "Sine", "Harmonic tone", "Odd harmonics" };
inline constexpr const char* monitorModes[] = { "Stereo pair", "Microphone A", "Microphone B" };

inline constexpr ParameterRow parameters[] = {
    { "workshopDoppler", "Doppler and Mach room", toggle(false) },
    { "dopplerDirection", "Transmitter course", choice(directions) },
    { "dopplerShape", "Emitted waveform", choice(waveforms) },
    { "dopplerCapture", "Pressure monitor source", choice(monitorModes) },
    { "dopplerSpan", "Flight rail length (m)", number(120.0f, 800.0f, 0.1f, 460.0f) },
    { "dopplerPathY", "Transmitter rail ordinate (m)", number(-240.0f, 240.0f, 0.1f, -22.0f) },
    { "dopplerSpeed", "Transmitter speed (m/s)", number(30.0f, 2500.0f, 0.1f, 220.0f, 0.48f) },
    { "dopplerWaveSpeed", "Propagation speed (m/s)", number(140.0f, 1800.0f, 0.1f, 343.0f, 0.61f) },
    { "dopplerPitch", "Transmitter frequency (Hz)", number(35.0f, 1800.0f, 0.01f, 220.0f, 0.49f) },
    { "dopplerClock", "Flight clock", number(0.15f, 3.0f, 0.01f, 1.0f) },
    { "dopplerLevel", "Pressure monitor level", number(0.0f, 1.0f, 0.01f, 0.75f) },
    { "dopplerFronts", "Displayed wavefront interval (s)", number(0.04f, 0.9f, 0.01f, 0.16f, 0.61f) },
    { "dopplerAX", "Microphone A x (m)", number(-520.0f, 520.0f, 0.1f, -50.0f) },
    { "dopplerAY", "Microphone A y (m)", number(-240.0f, 240.0f, 0.1f, 67.0f) },
    { "dopplerBX", "Microphone B x (m)", number(-520.0f, 520.0f, 0.1f, 102.0f) },
    { "dopplerBY", "Microphone B y (m)", number(-240.0f, 240.0f, 0.1f, 117.0f) },
    { "dopplerMonitor", "Hear the received pressure", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Doppler & Mach",
        .key = "doppler",
        .events = { Contact::dopplerLaunch, Contact::dopplerAbeamB },
        .parameters = parameters,
        .toggle = "workshopDoppler",
        .limitsVoices = true,
        .eventsFollow = false,
    };
};
} // namespace kelmo::doppler
