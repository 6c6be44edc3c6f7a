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

struct Settings
{
    float mirrorA = 0.0f;          // µm that its arm is longer
    float mirrorB = 0.0f;
    Vec probe {};                  // the photodiode on the screen, which reaches from -1 to 1 both ways
    float wavelength = 632.8f;     // nm
    float coherence = 12.0f;       // µm of detour at which the fringes have faded to 1/e
    float armB = 1.0f;             // its light's power, compared with that of arm A
    float pattern = 3.0f;          // fringes from the screen's middle to its edge
    float amplitude = 0.55f;       // µm; of the sweep
    float rate = 0.33f;            // Hz
    bool rings = true;             // else stripes
    bool sweep = false;
    bool dark = false;             // the light that goes back to the laser: bright is dark there

    bool operator==(const Settings&) const = default;
};

struct State
{
    double phase = 0.0;            // turns of the sweep
    double order = 0.0;            // at the photodiode after the last step
    bool valid = false;            // there was one
};

double displacement(const Settings&, const State&);            // µm that arm B is longer than arm A

struct Light
{
    double order;                  // wavelengths that one beam is behind the other
    double visibility;             // 0 to 1: of the fringes there
    double intensity;              // 0 to 1
};
Light observe(const Settings&, const State&, Vec place);

struct Picture
{
    Settings settings;
    State state;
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
    void sound(float strength, int note, Contact, Impacts&) const;
};
} // namespace kelmo::michelson
