// A flash behind a heavy star arrives as several images, one after the other: an echo made by gravity.
#pragma once

#include "rooms/Room.h"

#include <array>

namespace kelmo::gravlens
{
inline constexpr const char* profileNames[] = { "Point mass", "Plummer sphere" };

inline constexpr ParameterRow parameters[] = {
    { "workshopGravlens", "Gravitational Lens room", toggle(false) },
    { "gravlensProfile", "Gravitational lens mass profile", choice(profileNames) },
    { "gravlensSourceX", "Sky source X (mas)", number(-20.0f, 20.0f, 0.001f, 0.78f) },
    { "gravlensSourceY", "Sky source Y (mas)", number(-20.0f, 20.0f, 0.001f, -0.31f) },
    { "gravlensLensX", "Deflector X (mas)", number(-20.0f, 20.0f, 0.001f, 0.0f) },
    { "gravlensLensY", "Deflector Y (mas)", number(-20.0f, 20.0f, 0.001f, 0.0f) },
    { "gravlensMass", "Deflector mass (solar masses)", number(0.05f, 12.0f, 0.001f, 1.5f, 0.43f) },
    { "gravlensDistance", "Source distance (kpc)", number(2.0f, 18.0f, 0.01f, 8.0f) },
    { "gravlensFraction", "Distance fraction D_l / D_s", number(0.1f, 0.9f, 0.001f, 0.5f) },
    { "gravlensCore", "Plummer core (Einstein radii)", number(0.1f, 1.6f, 0.001f, 0.27f) },
    { "gravlensSize", "Source Gaussian sigma (mas)", number(0.04f, 0.7f, 0.001f, 0.115f, 0.58f) },
    { "gravlensField", "Angular field radius (mas)", number(1.5f, 20.0f, 0.01f, 3.4f, 0.47f) },
    { "gravlensEcho", "Preview seconds per Fermat unit", number(0.035f, 0.65f, 0.001f, 0.24f) },
    { "gravlensGuides", "Show lens guides and labels", toggle(true) },
};

enum class Profile : std::int32_t { point, plummer };

// Angles on the sky are in milliarcseconds (mas), with y downwards as on the screen.
struct Settings
{
    Vec source { 0.78f, -0.31f };
    Vec lens {};
    float mass = 1.5f;             // of the lens, in suns
    float distance = 8.0f;         // to the source, in kiloparsecs
    float fraction = 0.5f;         // of it to the lens
    float core = 0.27f;            // of the Plummer sphere, in Einstein radii
    float size = 0.115f;           // mas: the source's brightness is a Gaussian of this width
    float field = 3.4f;            // mas: half the width of the sky that one sees
    float echo = 0.24f;            // seconds that we hear for each unit of an image's delay
    Profile profile = Profile::point;
    bool guides = true;

    bool operator==(const Settings&) const = default;
};

// How the light arrives: the first along the quickest way, the last straight through the middle of the lens.
enum class ImageKind : std::int32_t { minimum, saddle, maximum };

struct Image
{
    Vec position {};               // mas
    double magnification = 0.0;    // negative: mirrored; infinite for a ring
    double delay = 0.0;            // in units of the Fermat potential
    ImageKind kind = ImageKind::minimum;
};

struct Solution
{
    std::array<Image, 3> images {};    // in the order in which they arrive
    std::int32_t count = 0;
    double einstein = 0.0;         // mas: the radius of a point mass's ring
    double ring = 0.0;             // mas: that of this lens; 0: it has none
    double caustic = 0.0;          // mas around the lens: a source in here has three images; 0: none has
    double spread = 0.0;           // microseconds from the first image to the last
    bool aligned = false;          // the first image is the ring
};
Solution solve(const Settings&);
double einsteinRadius(const Settings&);                                       // mas

// The way of the light backwards, for the picture of a source that is more than a point.
Vec sourceBehind(Vec image, const Settings&, double einsteinRadius);          // far away: nothing comes from there
ImageKind imageKindAt(Vec image, const Settings&, double einsteinRadius);

struct Arrival
{
    Vec position {};               // in half widths of the sky
    float remaining = 0.0f;        // seconds until it sounds
    float energy = 0.0f;
    std::int32_t note = 0;
    ImageKind kind = ImageKind::minimum;
};

struct State
{
    std::array<Arrival, 18> arrivals {};
    std::int32_t waiting = 0;      // how many of them there are
    std::uint32_t flashes = 0;
    std::array<std::uint32_t, 3> heard {};    // by kind
};

struct Picture
{
    Settings settings;
    Solution solution;
    std::int32_t waiting = 0;
    std::uint32_t flashes = 0;
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Gravitational Lens",
        .key = "gravlens",
        .events = { Contact::gravlensFlash, Contact::gravlensRing },
        .observable = { "Einstein angle", "mas", Timbre::soft },
        .parameters = parameters,
        .toggle = "workshopGravlens",
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, solve(settings), state.waiting, state.flashes }; }
    void archive(Archive&);

    Settings settings;
    State state;
    StepClock clock;

private:
    void flash(int note, float strength, Impacts&);
};
} // namespace kelmo::gravlens
