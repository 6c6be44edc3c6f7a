// Two beams of light meet on a screen; every bright or dark fringe that passes the photodiode sounds.
#pragma once

#include "rooms/Room.h"

namespace kelmo::michelson
{
inline constexpr ParameterRow parameters[] = {
    { "workshopMichelson", "Michelson Interferometer room", toggle(false) },
    { "michelsonMirrorA", "Mirror A offset (micrometres)", number(-2.5f, 2.5f, 0.001f, 0.0f) },
    { "michelsonMirrorB", "Mirror B offset (micrometres)", number(-2.5f, 2.5f, 0.001f, 0.0f) },
    { "michelsonProbeX", "Photodiode X", number(-1.0f, 1.0f, 0.001f, 0.0f) },
    { "michelsonProbeY", "Photodiode Y", number(-1.0f, 1.0f, 0.001f, 0.0f) },
    { "michelsonWavelength", "Laser wavelength (nm)", number(380.0f, 1064.0f, 0.1f, 632.8f) },
    { "michelsonCoherence", "1/e coherence length (micrometres)", number(0.35f, 20.0f, 0.01f, 12.0f) },
    { "michelsonArmB", "Relative return power of arm B", number(0.0f, 1.0f, 0.001f, 1.0f) },
    { "michelsonPattern", "Spatial fringe cycles", number(0.0f, 7.0f, 0.01f, 3.0f) },
    { "michelsonAmplitude", "Sweep amplitude (micrometres)", number(0.02f, 1.2f, 0.01f, 0.55f) },
    { "michelsonRate", "Sweep frequency (Hz)", number(0.08f, 1.4f, 0.01f, 0.33f) },
    { "michelsonRings", "Radial fringe pattern", toggle(true) },
    { "michelsonSweep", "Sweep mirror B", toggle(false) },
    { "michelsonDark", "Complementary output", toggle(false) },
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Michelson Interferometer",
        .key = "michelson",
        .events = { Contact::michelsonBright, Contact::michelsonRead },
        .observable = { "Detector power", "%", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopMichelson",
    };
};
} // namespace kelmo::michelson
