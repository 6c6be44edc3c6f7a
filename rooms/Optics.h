// A flash of light runs through mirrors and glass; every bounce, refraction and arrival at a detector sounds.
#pragma once

#include "rooms/Room.h"

namespace kelmo::optics
{
inline constexpr const char* shapeNames[] = { "Ellipse", "Egg", "Mirror corner", "Stemmed glass" };
inline constexpr const char* otherShapeNames[] = {     // the first leaves the choice to shapeNames
    "Original geometry", "Parabolic mirror", "Butterfly", "Heart", "Flower", "Stadium"
};

inline constexpr ParameterRow parameters[] = {
    { "optShape", "Optical geometry", choice(shapeNames) },
    { "optProbeMask", "Additional optical receivers", whole(0, 3, 0) },
    { "optProbeAX", "Receiver X", number(-4.8f, 4.8f, 0.001f, 0.0f) },
    { "optProbeAY", "Receiver Y", number(-2.85f, 2.85f, 0.001f, 0.0f) },
    { "optProbeBX", "Receiver X", number(-4.8f, 4.8f, 0.001f, 0.0f) },
    { "optProbeBY", "Receiver Y", number(-2.85f, 2.85f, 0.001f, 0.0f) },

    { "optFocus", "Snap optical controls to reference points", toggle(true) },
    { "optLoop", "Repeat ray pulses", toggle(true) },
    { "optRays", "Rays per pulse", whole(1, 32, 16) },
    { "optExtended", "Additional optical geometry", choice(otherShapeNames) },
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

// Both lists, one behind the other.
enum class Shape : std::int32_t { ellipse, egg, corner, glass, parabola, butterfly, heart, flower, stadium };

constexpr bool isClosed(Shape shape) noexcept { return shape != Shape::corner && shape != Shape::parabola; }

// Places and lengths are in the room's units.
struct Settings
{
    Shape shape = Shape::ellipse;
    Vec source {};                         // the player's places: "focus" has its own
    Vec sensor {};
    float angle = 0.0f;                    // of the light, degrees
    float index = 1.5f;                    // of refraction, of the glass
    float loss = 0.1f;                     // share of the light that stays behind at each surface
    float corner = 90.0f;                  // degrees between the two mirrors
    float egg = 0.18f;                     // how much the egg differs from the ellipse
    std::int32_t rays = 16;
    bool focus = true;                     // source and sensor stand at the shape's reference points
    bool parallel = false;                 // a beam, not a point that shines around itself
    float aperture = 0.7f;                 // width of the beam, as a share of the widest
    Vec probes[2] {};
    std::int32_t probeMask = 0;            // a bit for each probe that is there

    bool hasProbe(int probe) const noexcept { return (probeMask >> probe & 1) != 0; }
    bool isBeam() const noexcept { return parallel || shape == Shape::parabola; }
    bool operator==(const Settings&) const = default;
};

// A fixed number of entries: what does not fit is dropped, so that nothing allocates.
template <typename Entry, int capacity> struct List
{
    Entry entries[capacity] {};
    std::int32_t count = 0;

    bool add(const Entry& entry) noexcept
    {
        if (count >= capacity)
            return false;
        entries[count++] = entry;
        return true;
    }
    Entry* begin() noexcept { return entries; }
    Entry* end() noexcept { return entries + count; }
    const Entry* begin() const noexcept { return entries; }
    const Entry* end() const noexcept { return entries + count; }
};

// Light is so slow here that one hears it travel: 15 units in a second. Times count from the flash.
struct Segment
{
    Vec from, to;
    float start, end;                      // seconds
    float intensity;                       // 1 when it leaves the source
    std::int32_t ray;
};

// All that one flash does, worked out in advance.
struct Trace
{
    List<Segment, 1536> segments;          // ray after ray
    List<Vec, 240> outline;                // of the mirror or the glass
    List<float, 96> arrivals;              // at the sensor, in order: one from each ray at most
    Vec source, sensor;                    // where they really stand
    float duration = 0.0f;                 // until the last ray has ended
    float power = 0.0f;                    // share of the light that reaches the sensor

    float spread() const noexcept { return arrivals.count > 0 ? arrivals.end()[-1] - arrivals.entries[0] : 0.0f; }
};

struct Cue
{
    float time;
    Vec position;
    float energy;
    float speed;
    Contact contact;
    std::int32_t note;
};
using Cues = List<Cue, 3072>;              // in order

void trace(const Settings&, Trace&, Cues&);

inline constexpr float receiverRadius = 0.27f;         // of the sensor and the probes

struct Picture
{
    Settings settings;
    Trace trace;
    float clock = 0.0f;
    bool beads = false;                    // the view shows light as billiard balls
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Optics",
        .key = "opt",
        .events = { Contact::optReflect, Contact::optArrival },
        .observable = { "Detector power", "%", Timbre::soft, 1.25f },
        .parameters = parameters,
    };
    static constexpr bool goesOn = true;
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset() { clock = flash; }
    void press(const Key&, Impacts&) { reset(); }
    void gesture(const Gesture&, Impacts&);
    void advance(const Tick&, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, light, (float) clock, beads }; }

    static constexpr double flash = -0.001;            // seconds: what happens at 0 is still to come
    static constexpr double longestFlash = 60.0;       // seconds, more than any has

    Settings settings;
    bool repeats = true;
    bool beads = false;
    Trace light;                           // follows from the settings,
    Cues cues;                             // and so do its sounds
    double clock = flash;                  // seconds since the flash
};
} // namespace kelmo::optics
