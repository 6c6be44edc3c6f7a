// The light's whole way is worked out when a setting changes. While the room plays, only a clock runs through what it found.
#include "rooms/Optics.h"

#include "common/Turn.h"

#include <cmath>
#include <numbers>
#include <optional>
#include <utility>

namespace kelmo::optics
{
namespace
{
constexpr float pi = std::numbers::pi_v<float>;
constexpr float lightSpeed = 15.0f;        // units per second in air
// hitEdges uses the same number as the least slant between a ray and an edge, and passReceivers as
// the least distance to a receiver.
constexpr float nearest = 0.00015f;        // closer than this is the surface that the ray has just left
constexpr float lostRay = 4.4f;            // units that a ray is seen to fly into the open
constexpr double afterglow = 0.62;         // seconds from the last ray's end to the next flash

// ---- The shapes

struct Form
{
    int points;                            // of the outline
    // A ray that the glass has split may take twice as many steps, counted together with its
    // branch: 16 for the glass.
    int surfaces;                          // that a ray meets at most
    float beam;                            // width of the widest beam
    Vec source, sensor;                    // the reference points
};
// formOf takes the shape's number as the index, so the rows must keep the order of Shape. The
// reference points follow from the curves: the foci of the ellipse lie at the root of 4² - 2.45²,
// which is 3.161882, and the focus of the parabola lies 6.2 / 4 = 1.55 above its lowest point, at
// 2.25 - 1.55 = 0.7. Whoever changes a curve must change these too.
constexpr Form forms[] = {
    { 128, 5, 7.7f, { -3.161882f, 0.0f }, { 3.161882f, 0.0f } },    // ellipse: its foci
    { 128, 5, 7.7f, { -3.161882f, 0.0f }, { 3.161882f, 0.0f } },    // egg
    { 3, 4, 4.8f, { -1.15f, -2.55f }, { 1.15f, -2.23f } },          // corner
    { 106, 8, 4.6f, { -4.4f, -1.9f }, { 3.15f, 1.45f } },           // glass
    { 128, 2, 7.7f, { 0.0f, -2.35f }, { 0.0f, 0.7f } },             // parabola: the sensor in its focus
    { 224, 5, 7.7f, { -0.7f, 0.36f }, { 0.85f, 0.32f } },           // butterfly
    { 224, 5, 7.7f, { -0.7f, 0.36f }, { 0.85f, 0.32f } },           // heart
    { 224, 5, 7.7f, { -0.7f, 0.36f }, { 0.85f, 0.32f } },           // flower
    { 224, 5, 7.7f, { -0.7f, 0.36f }, { 0.85f, 0.32f } },           // stadium
};
constexpr Vec sourceAboveGlass { 0.0f, -2.75f };    // of a beam

const Form& formOf(Shape shape) { return forms[(std::size_t) shape]; }
bool surrounds(Shape shape) { return isClosed(shape) && shape != Shape::glass; }    // the light is caught inside

using Outline = decltype(Trace::outline);

// One closed loop runs down the outer left wall, around the foot, up the outer right wall, then
// down and up the inner walls. Its last edge closes the left rim. So isInside is true in the glass
// itself and false in the bowl. Four walls of 25 points and the 6 of the foot make the 106 points
// in forms.
void drawGlass(Outline& outline)
{
    // Both walls end at the same rim height, 1.28 - 3.65 = 1.03 - 3.4 = -2.37, which keeps the rim
    // level. The y axis points down.
    constexpr struct Wall { float stem, base, depth; } outer { 0.26f, 1.28f, 3.65f }, inner { 0.06f, 1.03f, 3.4f };
    constexpr Vec foot[] = { { -0.26f, 2.3f }, { -1.21f, 2.54f }, { -1.21f, 2.77f },
                             { 1.21f, 2.77f }, { 1.21f, 2.54f },  { 0.26f, 2.3f } };
    const auto add = [&outline](const Wall& wall, float side, bool upwards)
    {
        for (int i = 0; i <= 24; ++i)
        {
            const float height = (float) (upwards ? i : 24 - i) / 24.0f;       // of the bowl: 1 at its rim
            outline.add({ side * (2.23f * std::sin(2.0f * height) + wall.stem), wall.base - wall.depth * height });
        }
    };
    add(outer, -1.0f, false);
    for (const Vec point : foot)
        outline.add(point);
    add(outer, 1.0f, true);
    add(inner, 1.0f, false);
    add(inner, -1.0f, true);
}

// The closed curves stop one step short of the full turn, because the edge from the last point
// back to the first closes them.
Vec outlinePoint(const Settings& s, int i)
{
    const float count = (float) formOf(s.shape).points;
    const float t = (float) fullTurn * (float) i / count;
    const float c = std::cos(t), sine = std::sin(t);
    switch (s.shape)
    {
        case Shape::egg:
            return { 4.0f * c, 2.45f * sine * (1.0f + s.egg * c) };
        case Shape::corner:
        {
            // The three points have the sides -1, 0 and 1, with the tip in the middle. The setting
            // is the full angle in degrees, hence 360 and not 180: at 90, half is 45 degrees and
            // the ends lie at x = ±3.30, y = -0.98.
            const float side = (float) (i - 1), half = s.corner * pi / 360.0f;
            return { side * 4.67f * std::sin(half), 2.32f - std::abs(side) * 4.67f * std::cos(half) };
        }
        case Shape::parabola:
        {
            // Dividing by count - 1 puts the first and last points exactly on the ends, -4.15 and
            // 4.15, where hitParabola ends the mirror too.
            const float x = (2.0f * (float) i / (count - 1.0f) - 1.0f) * 4.15f;
            return { x, 2.25f - x * x / 6.2f };
        }
        case Shape::butterfly:
        {
            const float r = 0.78f - 0.2f * std::cos(4.0f * t);
            return { 4.5f * r * c, 3.05f * r * sine };
        }
        case Shape::heart:
            return { 3.72f * c * c * c, 0.145f * (13.0f * sine - 5.0f * std::cos(2.0f * t) + 2.0f * std::sin(3.0f * t)
                                                  + std::cos(4.0f * t)) - 0.36f };
        case Shape::flower:
        {
            const float r = 0.73f + 0.23f * std::cos(5.0f * t);
            return { 4.2f * r * c, 2.8f * r * sine };
        }
        case Shape::stadium:               // two half circles with straight sides between them
            // The first half of the points is moved right and the second half left. The jumps
            // between the halves are the straight sides: point 0 lies at (2.05, -2), point 112 at
            // (-2.05, 2).
            return { 2.0f * sine + (2 * i < (int) count ? 2.05f : -2.05f), -2.0f * c };
        case Shape::ellipse:
        case Shape::glass:
            break;
    }
    return { 4.0f * c, 2.45f * sine };
}

void drawOutline(const Settings& s, Outline& outline)
{
    if (s.shape == Shape::glass)
        return drawGlass(outline);
    for (int i = 0; i < formOf(s.shape).points; ++i)
        outline.add(outlinePoint(s, i));
}

// A line from the place to the right crosses the outline an odd number of times.
bool isInside(const Outline& outline, Vec place)
{
    bool inside = false;
    // The outline must have been drawn already: an empty one has no last point.
    Vec before = outline.end()[-1];
    for (const Vec point : outline)
    {
        // A corner at exactly the height of the place counts as not below it, so two edges that
        // meet there are not both counted by mistake. A level edge fails this test, which keeps
        // the division below from dividing by zero.
        if ((point.y > place.y) != (before.y > place.y)
            && place.x < point.x + (place.y - point.y) * (before.x - point.x) / (before.y - point.y))
            inside = !inside;
        before = point;
    }
    return inside;
}

// ---- Where a ray meets a surface

struct Hit
{
    float distance;
    Vec normal;                            // to either side
};

std::optional<Hit> hitEllipse(Vec from, Vec direction)
{
    // The direction is scaled but not made unit length again, so the distance found on the circle
    // also holds in the room. From the middle to the right, a = 0.0625 and root = 0.25, which
    // gives -4 and 4: the ray meets the wall at 4.
    const Vec p { from.x / 4.0f, from.y / 2.45f }, d { direction.x / 4.0f, direction.y / 2.45f };    // to a unit circle
    const float a = dot(d, d), b = dot(p, d), square = b * b - a * (dot(p, p) - 1.0f);
    if (square < 0.0f)
        return {};
    const float root = std::sqrt(square);
    // From inside, the first crossing lies behind the ray or at the surface it has just left, and
    // then the second one counts.
    const float first = (-b - root) / a, distance = first > nearest ? first : (-b + root) / a;
    if (!(distance > nearest))
        return {};
    const Vec place = from + direction * distance;
    // The normal is the gradient of the ellipse's equation; 16 and 6.0025 are the squares of 4 and
    // 2.45.
    return Hit { distance, unit({ place.x / 16.0f, place.y / 6.0025f }) };
}

std::optional<Hit> hitParabola(Vec from, Vec direction)
{
    // The ray is put into x² + 6.2 (y - 2.25) = 0. Straight down from (0, -2.35), a = 0, b = 6.2
    // and c = -28.52, so sum = -6.2 and c / sum = 4.6: the lowest point at 2.25.
    const float a = direction.x * direction.x, b = 2.0f * from.x * direction.x + 6.2f * direction.y;
    const float c = from.x * from.x + 6.2f * (from.y - 2.25f), square = b * b - 4.0f * a * c;
    if (square < 0.0f)
        return {};
    // As a difference, one of the two would lose its digits. A ray along the axis meets the parabola once: the other one
    // is infinite or not a number, and fits nowhere.
    const float sum = -0.5f * (b + std::copysign(std::sqrt(square), b));
    std::optional<Hit> hit;
    for (const float distance : { sum / a, c / sum })
    {
        // Both crossings are tried, since the nearer one may lie on the curve beyond the mirror's
        // ends.
        const float x = from.x + direction.x * distance;
        if (distance > nearest && std::abs(x) <= 4.15f && (!hit || distance < hit->distance))
            hit = Hit { distance, unit({ x / 3.1f, 1.0f }) };
    }
    return hit;
}

std::optional<Hit> hitEdges(const Outline& outline, bool closed, Vec from, Vec direction)
{
    std::optional<Hit> hit;
    Vec start = outline.end()[-1];
    // The side of a point is worked out once and handed on to the next edge. Both start and side
    // move on before the loop can skip an edge, so a skipped edge does not upset the next one.
    float side = cross(direction, start - from);       // its sign tells on which side of the ray a point lies
    for (const Vec& end : outline)
    {
        const Vec edge = end - start, way = std::exchange(start, end) - from;
        const float before = std::exchange(side, cross(direction, end - from)), slant = cross(direction, edge);
        // Both ends on one side means no crossing; an end exactly on the ray still counts, so that
        // no ray slips through a corner. Nearly parallel edges would divide by almost nothing. In
        // an open outline, the edge that ends at the first point does not exist.
        if (before * side > 0.0f || std::abs(slant) < nearest || (!closed && &end == outline.begin()))
            continue;
        const float distance = cross(way, edge) / slant;
        if (distance > nearest && (!hit || distance < hit->distance))
            hit = Hit { distance, edge };
    }
    // Until here the hit holds the edge itself, so that only the nearest one is turned and brought
    // to unit length.
    if (hit)
        hit->normal = unit(quarterTurn(hit->normal));
    return hit;
}

// ---- The light

struct Ray
{
    Vec position;
    Vec direction;                         // unit length
    float intensity = 1.0f;
    float time = 0.0f;
    bool inGlass = false;
    float faintest = 0.08f;                // below this intensity it ends
};

// It works for one run: power is summed into the trace, which must be empty before. The settings,
// trace and cues belong to the caller and must outlive it.
class Tracer
{
public:
    Tracer(const Settings& chosen, Trace& result, Cues& found) : settings(chosen), light(result), cues(found) {}

    void run();

private:
    void placeApparatus();
    Ray launch() const;
    Vec beamOffset(float angle, float share) const;
    void follow(Ray);
    bool advance(Ray&, int step);
    std::optional<Hit> nextSurface(const Ray&, int step) const;
    void passReceivers(const Ray&, float distance, bool isDirect);
    void meet(Ray&, Vec place, Vec normal);
    void reflect(Ray&, Vec normal) const;
    void addCue(Contact, float time, Vec place, float energy, int note);

    float slowness(const Ray& ray) const { return ray.inGlass ? settings.index : 1.0f; }

    const Settings& settings;
    // Its initial value reads settings, which must therefore stay declared above it.
    const Form& form = formOf(settings.shape);
    Trace& light;
    Cues& cues;
    int number = 0;                        // of the ray that is followed
    // The branch shares it, so a launched ray adds to the power once at most.
    bool arrived = false;                  // it has passed the sensor
    std::optional<Ray> branch;             // what the glass has mirrored of it
};

void Tracer::run()
{
    // This comes first, because launch needs the outline and the final place of the source.
    placeApparatus();
    for (number = 0; number < settings.rays; ++number)
        follow(launch());
    // From the sum to the mean over the launched rays: if 4 of 8 arrive at full intensity, the
    // power is 0.5.
    light.power /= (float) settings.rays;
}

void Tracer::placeApparatus()
{
    drawOutline(settings, light.outline);
    light.source = settings.source;
    light.sensor = settings.sensor;
    if (settings.focus)
    {
        light.source = settings.shape == Shape::glass && settings.parallel ? sourceAboveGlass : form.source;
        light.sensor = form.sensor;
    }
    else if (surrounds(settings.shape) && !isInside(light.outline, light.source))
    {
        // The search takes for granted that the middle of the room lies inside the shape. Fourteen
        // halvings narrow the wall down to 1/16384 of the way, and 0.98 keeps the source clear of
        // it. In the ellipse, a source at (8, 0) finds the wall at a share of 0.5 and goes to
        // about 3.92.
        float inside = 0.0f, outside = 1.0f;       // shares of the way from the middle
        for (int halving = 0; halving < 14; ++halving)
        {
            const float middle = 0.5f * (inside + outside);
            (isInside(light.outline, light.source * middle) ? inside : outside) = middle;
        }
        light.source = light.source * (inside * 0.98f);
    }
}

Ray Tracer::launch() const
{
    // Five rays get -0.5, -0.25, 0, 0.25 and 0.5; a single ray gets the middle, without a division
    // by zero.
    const float share = settings.rays > 1 ? (float) number / (float) (settings.rays - 1) - 0.5f : 0.0f;    // of the width
    float angle = settings.angle * pi / 180.0f;
    Vec start = light.source;
    if (settings.isBeam())
    {
        angle += 0.5f * pi;
        start = start + beamOffset(angle, share);
    }
    else if (settings.shape == Shape::corner)
        angle += 0.5f * pi + 0.08f * share;
    else if (settings.shape == Shape::glass)
        angle += 0.35f + 0.52f * share;
    else
        angle += (float) fullTurn * (float) number / (float) settings.rays;
    return { .position = start, .direction = { std::cos(angle), std::sin(angle) },
             .inGlass = settings.shape == Shape::glass && isInside(light.outline, start) };
}

// Where a beam is wider than the shape, its outer rays move inwards.
Vec Tracer::beamOffset(float angle, float share) const
{
    Vec offset = Vec { -std::sin(angle), std::cos(angle) } * (share * settings.aperture * form.beam);
    // In an ellipse with the source in the middle, a level beam of full aperture puts its outer
    // ray 3.85 off the axis. One halving makes it 1.925, within the half height of 2.45.
    if (surrounds(settings.shape))
        for (int halving = 0; halving < 8 && !isInside(light.outline, light.source + offset); ++halving)
            offset = offset * 0.5f;
    return offset;
}

void Tracer::follow(Ray ray)
{
    arrived = false;
    branch.reset();
    int step = 0;
    // The steps run on from the ray to its branch. Step 0 is thus the launched ray's first stretch
    // alone, which passReceivers takes as direct light.
    while (step < form.surfaces && advance(ray, step++)) {}
    if (branch)
        ray = *branch;                     // it stays set, so that there is no second one
    while (branch && step < 2 * form.surfaces && advance(ray, step++)) {}
}

// To the next surface, and off it. False: the ray has ended.
bool Tracer::advance(Ray& ray, int step)
{
    const std::optional<Hit> hit = nextSurface(ray, step);
    const float distance = hit ? hit->distance : lostRay;
    const Vec place = ray.position + ray.direction * distance;
    // Three units take 0.2 s in air, and 0.3 s in glass with an index of 1.5.
    const float time = ray.time + distance * slowness(ray) / lightSpeed;
    if (!light.segments.add({ ray.position, place, ray.time, time, ray.intensity, number }))
        return false;
    light.duration = std::max(light.duration, time);
    // The receivers are checked while the ray still has the position, direction and time of this
    // stretch; the lines below overwrite them.
    passReceivers(ray, distance, step == 0);
    if (!hit)
        return false;

    // The time must be set before meet, whose cues and branch take it from the ray.
    ray.time = time;
    meet(ray, place, dot(hit->normal, ray.direction) > 0.0f ? -hit->normal : hit->normal);
    // With a loss of 0.5, a mirrored ray falls to 0.0625 at the fourth surface and ends, being
    // below 0.08. The loss comes after meet, so the branch has to take its own there.
    ray.intensity *= 1.0f - settings.loss;
    // A small step along the new direction, so that rounding does not leave the ray on the wrong
    // side of the surface.
    ray.position = place + ray.direction * 0.000165f;
    return ray.intensity >= ray.faintest;
}

std::optional<Hit> Tracer::nextSurface(const Ray& ray, int step) const
{
    // The ellipse and the parabola are met as true curves. The drawn outline has straight edges,
    // whose normals jump from one to the next, and would blur the focus.
    if (settings.shape == Shape::ellipse)
        return hitEllipse(ray.position, ray.direction);
    if (settings.shape != Shape::parabola)
        return hitEdges(light.outline, isClosed(settings.shape), ray.position, ray.direction);
    // A ray meets the parabola once; its second step leads into the open.
    return step == 0 ? hitParabola(ray.position, ray.direction) : std::nullopt;
}

void Tracer::passReceivers(const Ray& ray, float distance, bool isDirect)
{
    const auto timeAt = [&](Vec receiver) -> std::optional<float>
    {
        // The point of the stretch closest to the receiver decides both whether the ray passes and
        // when. If that point lies beyond the stretch's end, the ray does not count here.
        const float along = dot(receiver - ray.position, ray.direction);
        const Vec miss = ray.position + ray.direction * along - receiver;
        if (!(nearest < along && along <= distance && dot(miss, miss) <= receiverRadius * receiverRadius))
            return {};
        return ray.time + along * slowness(ray) / lightSpeed;
    };

    // Between the reference points of a mirror, only the light counts that it has gathered.
    const bool isMirror = surrounds(settings.shape) ? !settings.parallel : settings.shape == Shape::parabola;
    const bool hidden = isDirect && settings.focus && isMirror;
    // The sensor takes a ray's first passage alone, whereas the probes below sound at each one.
    if (const auto time = timeAt(light.sensor); time && !arrived && !hidden)
    {
        arrived = true;
        light.arrivals.add(*time);
        light.power += ray.intensity;
        addCue(Contact::optArrival, *time, light.sensor, 2.1f * ray.intensity, 72);
    }
    constexpr int notes[] = { 77, 80 };
    for (int probe = 0; probe < 2; ++probe)
        if (settings.hasProbe(probe))
            if (const auto time = timeAt(settings.probes[probe]))
                addCue(Contact::optArrival, *time, settings.probes[probe], 2.1f * ray.intensity, notes[probe]);
}

// The surface bends the ray or throws it back. The normal points to where the ray comes from.
void Tracer::meet(Ray& ray, Vec place, Vec normal)
{
    // The index on the ray's side over the one behind. Leaving glass of 1.5 at 45 degrees, square
    // is 1 - 2.25 * 0.5 = -0.125: no ray gets out.
    const float ratio = ray.inGlass ? settings.index : 1.0f / settings.index;
    const float cosine = -dot(ray.direction, normal);
    const float square = 1.0f - ratio * ratio * (1.0f - cosine * cosine);    // of the cosine behind the surface
    if (settings.shape != Shape::glass || square < 0.0f)                     // a mirror, or total reflection
    {
        addCue(Contact::optReflect, ray.time, place, 0.78f * ray.intensity, 60 + number % 12);
        return reflect(ray, normal);
    }

    const float behind = std::sqrt(square);
    const float across = (ratio * cosine - behind) / (ratio * cosine + behind);
    const float along = (cosine - ratio * behind) / (cosine + ratio * behind);
    // Fresnel's equations, averaged over both polarisations. Head-on into glass of 1.5, both parts
    // are 0.2 in size, so 0.04 is mirrored. With an index of 1 there is no surface to see, and a
    // grazing ray could give zero over zero.
    const float mirrored = settings.index == 1.0f ? 0.0f : across * across / 2.0f + along * along / 2.0f;
    if (!branch && ray.intensity * mirrored >= 0.006f)
    {
        // The copy must be made before the ray is bent: the branch stays on this side and keeps
        // inGlass.
        branch = ray;
        reflect(*branch, normal);
        branch->position = place + branch->direction * 0.000225f;
        branch->intensity = ray.intensity * mirrored * (1.0f - settings.loss);
        // A branch often starts below the usual limit of 0.08, for example at 0.04.
        branch->faintest = 0.005f;
        addCue(Contact::optReflect, ray.time, place, 1.8f * branch->intensity, 60 + number % 12);
    }
    // Snell's law in vector form. Head-on the two parts add up to the old direction, and the ray
    // goes straight on.
    ray.direction = unit(ray.direction * ratio + normal * (ratio * cosine - behind));
    ray.inGlass = !ray.inGlass;
    ray.intensity *= 1.0f - mirrored;
    addCue(Contact::optRefract, ray.time, place, 0.65f * ray.intensity, 67 + number % 12);
}

void Tracer::reflect(Ray& ray, Vec normal) const
{
    // The normal occurs twice, so its sign does not matter. Unit length is restored because
    // distances along a ray are measured by it.
    ray.direction = unit(ray.direction - normal * (2.0f * dot(ray.direction, normal)));
}

void Tracer::addCue(Contact contact, float time, Vec place, float energy, int note)
{
    cues.add({ time, place, energy, std::sqrt(energy), contact, note });
}

// Light that comes to a receiver at once sounds once, and louder.
void mergeArrivals(Cues& cues)
{
    // The cues must be sorted by time. They are packed in place, as end does not overtake the cue
    // being read. Others may lie between two arrivals that merge, but not an arrival at another
    // receiver. Times are compared with the first arrival of a group, so a group does not stretch
    // on and on.
    Cue* latest = nullptr;
    Cue* end = cues.begin();
    for (const Cue& cue : cues)
    {
        const bool arrives = cue.contact == Contact::optArrival;
        if (arrives && latest != nullptr && cue.position == latest->position && cue.time - latest->time < 0.0002f)
        {
            // A full ray brings 2.1, so six at once would make 12.6 and are held at 12.
            latest->energy = std::min(latest->energy + cue.energy, 12.0f);
            continue;
        }
        *end = cue;
        if (arrives)
            latest = end;
        ++end;
    }
    cues.count = (std::int32_t) (end - cues.begin());
}

Settings read(const Parameters& p)
{
    const std::int32_t other = p.whole("optExtended"), dense = p.whole("optDense");
    // The extended choice wins over the plain one when it is above 0, and counts from the
    // parabola: 1 is the parabola, 2 the butterfly.
    return { .shape = (Shape) (other > 0 ? other + (int) Shape::parabola - 1 : p.whole("optShape")),
             .source = { p.value("optSourceX"), p.value("optSourceY") },
             .sensor = { p.value("optSensorX"), p.value("optSensorY") },
             .angle = p.value("optAngle"),
             .index = p.value("optIndex"),
             .loss = p.value("optLoss"),
             .corner = p.value("optCorner"),
             .egg = p.value("optEgg"),
             .rays = dense > 0 ? dense : p.whole("optRays"),
             .focus = p.isOn("optFocus"),
             .parallel = p.isOn("optParallel"),
             .aperture = p.value("optAperture"),
             .probes = { { p.value("optProbeAX"), p.value("optProbeAY") },
                         { p.value("optProbeBX"), p.value("optProbeBY") } },
             .probeMask = p.whole("optProbeMask") };
}
} // namespace

void trace(const Settings& settings, Trace& light, Cues& cues)
{
    // The tracer adds to what it is given, so the old light must go first. Rays are followed one
    // after another, which leaves arrivals and cues out of order in time; merging and the search
    // in advance need them sorted.
    renew(light);
    cues.count = 0;
    Tracer(settings, light, cues).run();
    std::sort(light.arrivals.begin(), light.arrivals.end());
    std::sort(cues.begin(), cues.end(), [](const Cue& a, const Cue& b) { return a.time < b.time; });
    mergeArrivals(cues);
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    // Set before the early return, so that it takes effect with each call.
    repeats = p.isOn("optLoop");
    if (!pass.pictureDue && !pass.restored)
        return false;
    beads = p.isOn("optBeads");
    const Settings chosen = read(p);
    // The outline is empty until the first trace, which must run even if the chosen settings equal
    // the initial ones.
    if (chosen == settings && light.outline.count > 0)
        return false;
    settings = chosen;
    trace(settings, light, cues);
    return false;
}

void Room::gesture(const Gesture& gesture, Impacts&)
{
    if (gesture.code == mainGesture)
        reset();
}

void Room::advance(const Tick& tick, Impacts& impacts)
{
    // Without repeats the clock stands still here, and no more cues sound until it is set back or
    // a longer trace comes.
    if (clock > light.duration + afterglow)
    {
        if (repeats)
            reset();
        return;
    }
    const double before = clock;
    clock += tick.seconds * tick.timeScale;
    // Cues after the old time and up to the new one sound, so a cue on the border between two
    // ticks sounds once. From 0.50 to 0.51, one at 0.51 belongs to this tick and one at 0.50 to
    // the last.
    const Cue* cue = std::upper_bound(cues.begin(), cues.end(), before,
                                      [](double time, const Cue& each) { return time < each.time; });
    for (; cue != cues.end() && cue->time <= clock; ++cue)
        impacts.add({ .position = cue->position, .energy = cue->energy, .speed = cue->speed, .note = cue->note,
                      .contact = cue->contact });
}

Reading Room::measure() const
{
    // The mean intensity that reached the sensor. At 0.25 the value is 25, the level 0.345, and
    // the root adds 0.29 to the pitch, so that weak light is still told apart.
    const double power = light.power;
    return { .value = 100.0 * power,
             .pitch = 0.24 * std::log1p(16.0 * light.spread()) / 3.8 + 0.58 * std::sqrt(power) + 0.15,
             .level = 0.15 + 0.78 * power,
             .brightness = 0.13 + 0.74 * power,
             .pan = 0.25 * light.sensor.x };
}
} // namespace kelmo::optics
