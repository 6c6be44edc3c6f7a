// A glowing body sends out photons; the shorter their wave, the higher the note.
#pragma once

#include "rooms/Room.h"

namespace kelmo::blackbody
{
inline constexpr ParameterRow parameters[] = {
    { "workshopBlackbody", "Blackbody Spectrum room", toggle(false) },
    { "blackbodyTemperature", "Emitter temperature (K)", number(800.0f, 16000.0f, 1.0f, 5772.0f) },
    { "blackbodyEmissivity", "Greybody emissivity", number(0.0f, 1.0f, 0.001f, 1.0f) },
    { "blackbodyReferenceTemp", "Comparison temperature (K)", number(800.0f, 16000.0f, 1.0f, 2856.0f) },
    { "blackbodyFilterLow", "Filter edge A (nm)", number(100.0f, 16000.0f, 1.0f, 380.0f, 0.43f) },
    { "blackbodyFilterHigh", "Filter edge B (nm)", number(100.0f, 16000.0f, 1.0f, 780.0f, 0.43f) },
    { "blackbodyProbe", "Spectral probe wavelength (nm)", number(100.0f, 16000.0f, 1.0f, 500.0f, 0.43f) },
    { "blackbodyRate", "Photon preview rate (Hz)", number(0.3f, 16.0f, 0.1f, 4.0f) },
    { "blackbodyReference", "Show comparison emitter", toggle(false) },
    { "blackbodyFilter", "Band-pass photon filter", toggle(false) },
    { "blackbodyStream", "Continuous photon preview", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Blackbody Spectrum",
        .key = "blackbody",
        .events = { Contact::blackbodyUV, Contact::blackbodyRead },
        .observable = { "Sampled wavelength", "nm", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopBlackbody",
    };
};
} // namespace kelmo::blackbody
