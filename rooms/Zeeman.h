// A magnetic field splits the light of an atom into several lines; a scan plays them one after the other.
#pragma once

#include "rooms/Room.h"

#include <array>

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

// ---- The atom

struct Level
{
    double spin;
    int orbital;
    int twiceJ;                            // twice the total angular momentum
};
struct Line
{
    double wavelength;                     // nm, in air
    double wavenumber;                     // 1/cm
    double mass;                           // of the atom, u
    Level lower;
    Level upper;
};
inline constexpr Line lines[] = {          // in the order of the sources
    { 643.847, 15527.35, 112.414, { 0.0, 1, 2 }, { 0.0, 2, 4 } },
    { 508.5822, 19657.028, 112.414, { 1.0, 1, 4 }, { 1.0, 0, 2 } },
    { 589.5924, 16956.172, 22.98976928, { 0.5, 0, 1 }, { 0.5, 1, 1 } },
    { 588.995, 16973.368, 22.98976928, { 0.5, 0, 1 }, { 0.5, 1, 3 } },
};
static_assert(std::size(lines) == std::size(sources));

inline constexpr double splitting = 13.99624555;   // GHz per tesla between neighbouring sublevels, for a factor of 1
double landeFactor(const Level&);                      // how strongly a field acts on the level

// ---- Its light

struct Source                              // what the spectrum follows from
{
    float field = 0.3f;                    // T
    float observer = 90.0f;                // degrees between the field and the view
    float temperature = 500.0f;            // K
    float resolution = 0.9f;               // GHz
    std::int32_t line = 0;
    std::int32_t filter = 0;               // place in `filters`

    bool operator==(const Source&) const = default;
};
struct Settings
{
    Source source;
    float span = 18.0f;                    // GHz on either side of the line
    float sweep = 0.55f;                   // scans per second
    float probe = 0.0f;                    // GHz from the line
    bool repeats = false;
    bool showsSublevels = true;

    bool operator==(const Settings&) const = default;
};

struct Component
{
    double frequency;                      // GHz from the line
    double strength;
    std::int32_t polarization;             // -1 sigma minus, 0 pi, 1 sigma plus
};
struct Peak                                // components that the spectrometer cannot tell apart
{
    double frequency;
    double strength;
    std::int32_t polarization;             // of the first one
    std::int32_t multiplicity;
};
struct Spectrum
{
    std::array<Component, 12> components {};           // by frequency
    std::array<Peak, 12> peaks {};
    std::int32_t componentCount = 0;
    std::int32_t peakCount = 0;
    double width = 0.0;                    // GHz, full width at half the height
    double dopplerWidth = 0.0;             // the atoms' share of it
};
Spectrum spectrumOf(const Source&);

inline constexpr int allPolarizations = 2;
double intensityAt(const Spectrum&, double frequency, int polarization = allPolarizations);

struct State
{
    double position = 0.0;                 // of the scan: 0 to 1
    float speed = 1.0f;
    std::int32_t noteOffset = 0;
    std::uint32_t generation = 0;          // scans so far
    std::uint32_t peaksPassed = 0;
    bool scanning = false;
};

struct Picture
{
    Settings settings;
    State state;
    Spectrum spectrum;
};

enum { readSlit = 40 };                    // gesture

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
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, state, spectrum }; }
    void archive(Archive&);

    Settings settings;
    State state;
    Spectrum spectrum = spectrumOf(settings.source);
    StepClock clock;

private:
    void scan(int noteOffset, float speed);
    void read(int root, Impacts&) const;
    void report(Contact, double frequency, double strength, int root, Impacts&) const;
};
} // namespace kelmo::zeeman
