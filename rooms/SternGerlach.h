// Atoms fly through magnets that leave them two ways; chance picks one, and the choice sounds.
#pragma once

#include "rooms/Room.h"

namespace kelmo::spin
{
inline constexpr const char* layouts[] = { "Sequential analyzers", "Coherent recombination" };

inline constexpr ParameterRow parameters[] = {
    { "workshopSpin", "Stern-Gerlach room", toggle(false) },
    { "spinLabLayout", "Analyzer protocol", choice(layouts) },
    { "spinLabSourcePolar", "Source polar angle", number(0.0f, 180.0f, 0.1f, 90.0f) },
    { "spinLabSourceAzimuth", "Source azimuth angle", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "spinLabFirstPolar", "A polar angle", number(0.0f, 180.0f, 0.1f, 0.0f) },
    { "spinLabFirstAzimuth", "A azimuth angle", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "spinLabLastPolar", "B polar angle", number(0.0f, 180.0f, 0.1f, 90.0f) },
    { "spinLabLastAzimuth", "B azimuth angle", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "spinLabPurity", "Source polarization magnitude", number(0.0f, 1.0f, 0.001f, 1.0f) },
    { "spinLabPhase", "Relative path phase (degrees)", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "spinLabOverlap", "Spatial state overlap", number(0.0f, 1.0f, 0.001f, 1.0f) },
    { "spinLabRate", "Automatic atom rate", number(0.25f, 18.0f, 0.05f, 3.5f) },
    { "spinLabBurst", "Atoms per trigger", whole(1, 16, 4) },
    { "spinLabOpenUp", "Open upper arm", toggle(true) },
    { "spinLabOpenDown", "Open lower arm", toggle(true) },
    { "spinLabTag", "Measure which arm", toggle(false) },
    { "spinLabAuto", "Continuous atom source", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Stern-Gerlach",
        .key = "spinLab",
        .events = { Contact::spinSource, Contact::spinBDown },
        .observable = { "Final spin-up probability", "%", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopSpin",
        .eventsFollow = false,
    };
};
} // namespace kelmo::spin
