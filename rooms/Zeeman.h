// A magnetic field splits the light of an atom into several lines; a scan plays them one after the other.
#pragma once

#include "rooms/Room.h"

namespace kelmo::zeeman
{
inline constexpr const char* sources[] = { "Cadmium red", "Cadmium green", "Sodium D1", "Sodium D2" };
inline constexpr const char* filters[] = { "All polarizations", "Pi only", "Sigma minus", "Sigma plus" };

inline constexpr ParameterRow parameters[] = {
    { "workshopZeeman", "Zeeman Spectrum room", toggle(false) },
    { "zeemanSource", "Atomic line", choice(sources) },
    { "zeemanFilter", "Polarization analyzer", choice(filters) },
    { "zeemanField", "Field along quantization axis (T)", number(-1.2f, 1.2f, 0.001f, 0.3f) },
    { "zeemanObserver", "Viewing angle to field axis (degrees)", number(0.0f, 90.0f, 0.1f, 90.0f) },
    { "zeemanTemperature", "Atomic temperature (K)", number(80.0f, 2000.0f, 1.0f, 500.0f) },
    { "zeemanResolution", "Spectrometer width (GHz FWHM)", number(0.08f, 12.0f, 0.01f, 0.9f, 0.52f) },
    { "zeemanSpan", "Spectrum half-span (GHz)", number(3.0f, 60.0f, 0.05f, 18.0f) },
    { "zeemanSweep", "Spectral scans per second", number(0.1f, 2.0f, 0.01f, 0.55f) },
    { "zeemanProbe", "Slit frequency offset (GHz)", number(-60.0f, 60.0f, 0.001f, 0.0f) },
    { "zeemanAutomatic", "Repeat the spectral scan", toggle(false) },
    { "zeemanSublevels", "Draw magnetic sublevels", toggle(true) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Zeeman Spectrum",
        .key = "zeeman",
        .events = { Contact::zeemanMinus, Contact::zeemanProbe },
        .observable = { "RMS spectral shift", "GHz", Timbre::soft, 1.25f },
        .parameters = parameters,
        .toggle = "workshopZeeman",
        .eventsFollow = false,
    };
};
} // namespace kelmo::zeeman
