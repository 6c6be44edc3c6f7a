// A glowing body sends out photons; the shorter their wave, the higher the note.
#pragma once

#include "common/Random.h"
#include "rooms/Room.h"

#include <array>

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

struct Settings
{
    float temperature = 5772.0f;           // K
    float emissivity = 1.0f;
    float referenceTemperature = 2856.0f;  // K, of the emitter that one compares with
    float filterLow = 380.0f;              // nm, as all wavelengths
    float filterHigh = 780.0f;
    float probe = 500.0f;
    float rate = 4.0f;                     // photons per second of the stream
    bool showsReference = false;
    bool filters = false;
    bool streams = false;

    bool operator==(const Settings&) const = default;
};

enum class Light { ultraviolet, visible, infrared, blocked, count };

struct State
{
    std::array<std::uint32_t, (std::size_t) Light::count> counts {};   // photons so far
    Random random { 0x4f92c76b };
    float streamPhase = 0.0f;              // share of the stream's next photon
    double lastWavelength = 0.0;           // of the latest photon; 0: none yet
};

// ---- What Planck's law says of an emitter

double peakWavelength(double temperature);
double radiance(double wavelength, double temperature, double emissivity);     // W/(m² sr nm)
double exitance(double temperature, double emissivity);                        // W/m²
double powerBetween(double low, double high, double temperature);              // as a share of all

struct Rgb
{
    float red;
    float green;
    float blue;
};
Rgb colourAt(double temperature);          // as the eye sees it, at full brightness

// Wavelengths lie on a logarithmic axis from 100 to 16000 nm: 0 to 1.
double axisShare(double wavelength);
double wavelengthAt(double share);

struct Picture
{
    Settings settings;
    State state;
};

enum { readProbe = 24 };                   // gesture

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
    void emit(float strength, int root, Impacts&);
    void read(int root, Impacts&) const;
    bool passes(double wavelength) const;
};
} // namespace kelmo::blackbody
