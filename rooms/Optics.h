// A flash of light runs through mirrors and glass; every bounce, refraction and arrival at a detector sounds.
#pragma once

#include "rooms/Room.h"

namespace kelmo
{
inline constexpr const char* opticalNames[] = { "Ellipse", "Egg", "Mirror corner", "Stemmed glass" };
inline constexpr const char* opticalExtensions[] = {   // the first leaves the choice to opticalNames
    "Original geometry", "Parabolic mirror", "Butterfly", "Heart", "Flower", "Stadium"
};

inline constexpr ParameterRow opticsParameters[] = {
    { "optShape", "Optical geometry", choice(opticalNames) },
    { "optProbeMask", "Additional optical receivers", whole(0, 3, 0) },
    { "optProbeAX", "Receiver X", number(-4.8f, 4.8f, 0.001f, 0.0f) },
    { "optProbeAY", "Receiver Y", number(-2.85f, 2.85f, 0.001f, 0.0f) },
    { "optProbeBX", "Receiver X", number(-4.8f, 4.8f, 0.001f, 0.0f) },
    { "optProbeBY", "Receiver Y", number(-2.85f, 2.85f, 0.001f, 0.0f) },

    { "optFocus", "Snap optical controls to reference points", toggle(true) },
    { "optLoop", "Repeat ray pulses", toggle(true) },
    { "optRays", "Rays per pulse", whole(1, 32, 16) },
    { "optExtended", "Additional optical geometry", choice(opticalExtensions) },
    { "optParallel", "Parallel ray bundle", toggle(false) },
    { "optBeads", "Optical billiard bead view", toggle(false) },
    { "optDense", "Extended rays per pulse (0 = standard)", whole(0, 96, 0) },
    { "optAperture", "Beam aperture", number(0.05f, 1.0f, 0.01f, 0.7f) },
    { "optAngle", "Beam direction", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "optIndex", "Glass index of refraction", number(1.0f, 2.4f, 0.01f, 1.5f) },
    { "optLoss", "Loss per optical boundary", number(0.0f, 0.65f, 0.01f, 0.1f) },
    { "optCorner", "Mirror opening angle", number(45.0f, 135.0f, 0.1f, 90.0f) },
    { "optEgg", "Egg deformation", number(0.0f, 0.38f, 0.001f, 0.18f) },
    { "optSourceX", "Laser source X", number(-4.8f, 4.8f, 0.001f, -3.162f) },
    { "optSourceY", "Laser source Y", number(-2.85f, 2.85f, 0.001f, 0.0f) },
    { "optSensorX", "Light detector X", number(-4.8f, 4.8f, 0.001f, 3.162f) },
    { "optSensorY", "Light detector Y", number(-2.85f, 2.85f, 0.001f, 0.0f) },
};

namespace optics
{
struct Room
{
    static constexpr RoomCard card {
        .title = "Optics",
        .key = "opt",
        .events = { Contact::optReflect, Contact::optArrival },
        .observable = { "Detector power", "%", Timbre::soft, 1.25f },
        .parameters = opticsParameters,
    };
};
} // namespace optics
} // namespace kelmo
