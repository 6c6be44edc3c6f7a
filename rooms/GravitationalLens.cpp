#include "rooms/GravitationalLens.h"

#include <cmath>
#include <limits>
#include <optional>

namespace kelmo::gravlens
{
namespace
{
constexpr double sunPull = 5.3084976e20;                   // m³/s²: four times G and the mass of the sun
constexpr double lightSpeedSquared = 89875517873681760.0;  // m²/s²
constexpr double lightSpeedCubed = 2.694400241737399e25;
constexpr double kiloparsec = 3.085677581491367e19;        // m
constexpr double masPerRadian = 206264806.24709636;

constexpr float leadIn = 0.105f;                           // seconds from the flash to its first image
constexpr double longestEcho = 6.0;                        // seconds after that

// Of the Plummer sphere, squared; a point has none.
double coreOf(const Settings& s) { return s.profile == Profile::point ? 0.0 : (double) s.core * s.core; }

// How the lens stretches a small patch of sky, around itself and away from itself. Below 0 it turns the patch over.
struct Stretch
{
    double around;
    double outward;

    double area() const { return around * outward; }
    ImageKind kind() const
    {
        return area() < 0.0 ? ImageKind::saddle : outward < 0.0 ? ImageKind::maximum : ImageKind::minimum;
    }
};

Stretch stretchAt(double radiusSquared, double core)
{
    const double depth = radiusSquared + core;
    if (depth < 1.0e-16)
        return { -1.0, 1.0 };
    return { 1.0 - 1.0 / depth, 1.0 + (radiusSquared - core) / (depth * depth) };
}

// Where a Plummer sphere stretches nothing outward; images appear and vanish there in pairs.
double radialCriticalRadius(double core)
{
    return std::sqrt(std::max((std::sqrt(8.0 * core + 1.0) - 1.0 - 2.0 * core) / 2.0, 0.0));
}

// The lens is round, so that all images lie on the line through it and the source. Lengths along it in Einstein radii.
struct Axis
{
    Vec lens;
    Vec direction;
    double einstein;           // mas
    double core;
    double source;

    // From where the light at x comes, as seen from the source. 0: x is an image.
    double miss(double x) const { return x - x / (x * x + core) - source; }
    Vec position(double x) const { return lens + direction * (float) (einstein * x); }
    Image imageAt(double x) const
    {
        const Stretch stretch = stretchAt(x * x, core);
        const double area = stretch.area();
        const double endless = std::copysign(std::numeric_limits<double>::infinity(), area);
        return { position(x), std::abs(area) <= 1.0e-12 ? endless : 1.0 / area,
                 0.5 * (x - source) * (x - source) - 0.5 * std::log(x * x + core), stretch.kind() };
    }
    Image ring() const
    {
        return { position(std::sqrt(1.0 - core)), std::numeric_limits<double>::infinity(), 0.5 * (1.0 - core) };
    }
};

Axis axisOf(const Settings& s)
{
    const Vec offset = s.source - s.lens;
    const float distance = length(offset);
    const double einstein = einsteinRadius(s);
    return { s.lens, distance > 1.0e-6f ? offset * (1.0f / distance) : Vec { 1.0f, 0.0f }, einstein, coreOf(s),
             distance / einstein };
}

// One at most lies between two places where images appear.
std::optional<double> imageBetween(double low, double high, const Axis& axis)
{
    const double atLow = axis.miss(low), atHigh = axis.miss(high);
    if (std::abs(atLow) < 1.0e-12)
        return low;
    if (std::abs(atHigh) < 1.0e-12)
        return high;
    if ((atLow < 0.0) == (atHigh < 0.0))
        return {};
    for (int halving = 0; halving < 48; ++halving)
    {
        const double middle = (low + high) / 2.0;
        ((axis.miss(middle) < 0.0) == (atLow < 0.0) ? low : high) = middle;
    }
    return (low + high) / 2.0;
}

void addPlummerImages(Solution& found, const Axis& axis)
{
    const double edge = std::max(axis.source + 2.0, 2.0), critical = radialCriticalRadius(axis.core);
    const auto search = [&](double low, double high)
    {
        const std::optional<double> x = imageBetween(low, high, axis);
        if (!x)
            return;
        const Image image = axis.imageAt(*x);
        // One that lies on the border of two stretches is found in both.
        if (found.count == 0 || length(image.position - found.images[(std::size_t) found.count - 1].position) > 1.0e-6f)
            found.images[(std::size_t) found.count++] = image;
    };
    if (critical == 0.0)
        return search(-edge, edge);
    search(critical, edge);                // the nearer a way is to the straight one, the earlier its light is here
    search(-edge, -critical);
    search(-critical, critical);
}

// On the map of all rooms. What lies outside the sky that one sees sounds from its edge.
Vec onMap(Vec halfWidths)
{
    return { 4.2f * std::clamp(halfWidths.x, -1.0f, 1.0f), 2.7f * std::clamp(halfWidths.y, -1.0f, 1.0f) };
}
} // namespace

double einsteinRadius(const Settings& s)
{
    const double fraction = s.fraction;
    return std::sqrt((1.0 - fraction) * s.mass * sunPull / lightSpeedSquared / (s.distance * kiloparsec * fraction))
           * masPerRadian;
}

Solution solve(const Settings& s)
{
    const Axis axis = axisOf(s);
    const double core = axis.core, critical = radialCriticalRadius(core);
    Solution found { .einstein = axis.einstein, .ring = axis.einstein * std::sqrt(std::max(1.0 - core, 0.0)) };
    if (core > 0.0 && core < 1.0)
        found.caustic = -axis.einstein * (critical - critical / (critical * critical + core));

    found.aligned = core < 1.0 && axis.source <= 1.0e-7;
    if (found.aligned)
    {
        found.images[0] = axis.ring();
        found.count = 1;
        if (core > 0.0)                                    // a point lets nothing through its middle
            found.images[(std::size_t) found.count++] = axis.imageAt(0.0);
    }
    else if (core == 0.0)
    {
        const double outer = (axis.source + std::sqrt(axis.source * axis.source + 4.0)) / 2.0;
        found.images = { axis.imageAt(outer), axis.imageAt(-1.0 / outer) };
        found.count = 2;
    }
    else
        addPlummerImages(found, axis);

    if (found.count > 0)
    {
        const double wait = found.images[(std::size_t) found.count - 1].delay - found.images[0].delay;
        found.spread = wait * s.mass * sunPull / lightSpeedCubed * 1.0e6;
    }
    return found;
}

Vec sourceBehind(Vec image, const Settings& s, double einstein)
{
    const Vec offset = image - s.lens;
    const double depth = dot(offset, offset) / (einstein * einstein) + coreOf(s);
    return depth < 1.0e-16 ? Vec { 1.0e6f, 1.0e6f } : s.lens + offset * (float) (1.0 - 1.0 / depth);
}

ImageKind imageKindAt(Vec image, const Settings& s, double einstein)
{
    const Vec offset = image - s.lens;
    return stretchAt(dot(offset, offset) / (einstein * einstein), coreOf(s)).kind();
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    settings = { { p.value("gravlensSourceX"), p.value("gravlensSourceY") },
                 { p.value("gravlensLensX"), p.value("gravlensLensY") },
                 p.value("gravlensMass"), p.value("gravlensDistance"), p.value("gravlensFraction"),
                 p.value("gravlensCore"), p.value("gravlensSize"), p.value("gravlensField"), p.value("gravlensEcho"),
                 p.choice<Profile>("gravlensProfile"), p.isOn("gravlensGuides") };
    return false;
}

void Room::reset()
{
    clock = {};
    state = {};
}

void Room::press(const Key& key, Impacts& impacts)
{
    flash(key.root + std::clamp(key.note - 60, -24, 24), 0.55f * key.velocity + 0.45f, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture)
        flash(gesture.root, 1.0f, impacts);
}

// The flash itself sounds at once. Its images wait for their time, whatever the player changes in between.
void Room::flash(int note, float strength, Impacts& impacts)
{
    const Solution sky = solve(settings);
    const auto inField = [&](Vec position) { return position * (1.0f / settings.field); };
    ++state.flashes;
    impacts.add({ .position = onMap(inField(settings.source)), .energy = 3.0f * strength, .speed = 3.0f * strength,
                  .note = note + 50, .contact = Contact::gravlensFlash });
    if (sky.ring > 0.0 && length(settings.source - settings.lens) <= settings.size)
        impacts.add({ .position = onMap(inField(settings.lens)), .energy = 4.7f, .speed = 4.7f, .note = note + 81,
                      .contact = Contact::gravlensRing });

    constexpr int intervals[] = { 67, 63, 74 };            // by kind
    for (const Image& image : std::span(sky.images).first((std::size_t) sky.count))
    {
        if (state.waiting == (int) state.arrivals.size())
            return;
        const double echo = std::min(settings.echo * (image.delay - sky.images[0].delay), longestEcho);
        const double brightness = std::sqrt(std::min(1.5, std::abs(image.magnification)));
        state.arrivals[(std::size_t) state.waiting++] = {
            inField(image.position), (float) echo + leadIn, (float) (brightness * 2.4 + 1.8) * strength,
            note + intervals[(std::size_t) image.kind], image.kind };
    }
}

void Room::step(int, Impacts& impacts)
{
    constexpr Contact contacts[] = { Contact::gravlensMinimum, Contact::gravlensSaddle, Contact::gravlensMaximum };
    std::int32_t stillWaiting = 0;
    for (Arrival arrival : std::span(state.arrivals).first((std::size_t) state.waiting))
    {
        arrival.remaining -= (float) roomStep;
        if (arrival.remaining > 0.0f)
        {
            state.arrivals[(std::size_t) stillWaiting++] = arrival;
            continue;
        }
        ++state.heard[(std::size_t) arrival.kind];
        impacts.add({ .position = onMap(arrival.position), .energy = arrival.energy, .speed = arrival.energy,
                      .note = arrival.note, .contact = contacts[(std::size_t) arrival.kind] });
    }
    state.waiting = stillWaiting;
}

Reading Room::measure() const
{
    const double einstein = einsteinRadius(settings);
    const double nearness = 1.0 / (length(settings.source - settings.lens) + 1.0);
    return { .value = einstein,
             .pitch = 0.46 + 0.36 * std::tanh(std::log(einstein / 1.5)),
             .level = nearness,
             .brightness = nearness,
             .pan = 0.25 * settings.source.x };
}

void Room::archive(Archive& archive)
{
    archive.within(state.waiting, 0, (int) state.arrivals.size());
    archive(state.flashes, state.heard);
    for (Arrival& arrival : archive.first(state.waiting, state.arrivals))
    {
        archive(arrival.position);
        archive.within(arrival.remaining, 0.0f, 6.11f);
        archive.require(arrival.remaining > 0.0f);
        archive.within(arrival.energy, 0.0f, 5.0f);
        archive.within(arrival.note, 0, 127);
        archive.within(arrival.kind, ImageKind::minimum, ImageKind::maximum);
    }
}
} // namespace kelmo::gravlens
