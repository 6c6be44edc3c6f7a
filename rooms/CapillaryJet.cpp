/*
 * Simulates a slender liquid jet as a ring of cells, each with an area and a momentum, and makes
 * sounds from its thinnest place, its thickest place and two probes. configure() stores the
 * settings and derives the Model, restart() lays down a fresh ripple, and push() adds momentum to
 * the running flow. advance() decides whether a step is due; step() moves the profile and hands
 * one Reading to the watchers, which compare it with flags in State. A pinched or failed jet
 * stands still until the next restart(), which syncs those flags so that a start sets off no
 * detector.
 */
#include "rooms/CapillaryJet.h"

#include "common/Turn.h"

#include <cmath>
#include <numeric>
#include <utility>

namespace kelmo::jet
{
namespace
{
constexpr double mostStepsPerSecond = 1950.0;
// As an area this is 0.0441, well above the floor of 0.006 in isPhysical(), so a neck that thins
// gradually ends as pinched and not as failed.
constexpr double pinchRadius = 0.21;       // thinner necks would need finer cells
constexpr double fastest = 24.0;           // speed up to which the flow is trusted

std::size_t after(std::size_t cell) { return cell + 1 < cells ? cell + 1 : 0; }
std::size_t before(std::size_t cell) { return cell > 0 ? cell - 1 : cells - 1; }
double placeOf(std::size_t cell) { return ((double) cell + 0.5) / (double) cells; }

// ---- The flow through a slender jet: areas and momenta wander from cell to cell

bool isPhysical(const Profile& jet)        // false for what is no number, too
{
    // Written as what must hold and then negated, as comparisons with NaN are false. The floor on
    // the area also keeps the square roots and the divisions by area defined.
    for (std::size_t i = 0; i < cells; ++i)
        if (!(jet.area[i] >= 0.006 && jet.area[i] <= 16.0 && std::abs(jet.momentum[i]) <= fastest * jet.area[i]))
            return false;
    return true;
}

// The pull of the surface: along it, and by the pressure that its curvature makes.
std::array<double, cells> tensionOf(const Profile& jet, double spacing)
{
    std::array<double, cells> radii, tension;
    for (std::size_t i = 0; i < cells; ++i)
        radii[i] = std::sqrt(jet.area[i]);
    for (std::size_t i = 0; i < cells; ++i)
    {
        const double left = radii[before(i)], middle = radii[i], right = radii[after(i)];
        const double slope = (right - left) / (2.0 * spacing);
        const double stretch = std::sqrt(1.0 + slope * slope);
        // An even radius of 0.9 gives -0.9 and one of 1.1 gives -1.1. As findChange() adds this to
        // the momentum flux, liquid is driven from necks to bulges. The second term, with the
        // curvature along the jet, works against that, and for short waves it wins.
        tension[i] = -middle / stretch
                     - jet.area[i] * (right - 2.0 * middle + left) / (spacing * spacing) / (stretch * stretch * stretch);
    }
    return tension;
}

// Per time. What leaves a cell enters the next one, so that nothing gets lost.
bool findChange(const Profile& jet, const Model& model, Profile& change)
{
    if (!isPhysical(jet))
        return false;
    const auto tension = tensionOf(jet, model.spacing);
    Profile flux;                          // from each cell to the next
    for (std::size_t i = 0; i < cells; ++i)
    {
        const std::size_t next = after(i);
        const double speed = jet.momentum[i] / jet.area[i], nextSpeed = jet.momentum[next] / jet.area[next];
        const double mean = (speed + nextSpeed) / 2.0;
        // The flow carries what the upstream cell holds: this one's content when the mean speed is
        // forward, the next one's when it is backward.
        const std::size_t source = mean >= 0.0 ? i : next;
        // 1.5 times the sum of both areas is 3 times their mean, the resistance of a slender
        // thread to stretching. It passes momentum from the faster cell to the slower one.
        const double friction =
            1.5 * model.ohnesorge * (jet.area[i] + jet.area[next]) * (nextSpeed - speed) / model.spacing;
        flux.area[i] = jet.area[source] * mean;
        flux.momentum[i] = mean * jet.momentum[source] + (tension[i] + tension[next]) / 2.0 - friction;
    }
    // A pass of its own, as cell 0 needs the flux out of the last cell, which the first loop finds
    // last.
    for (std::size_t i = 0; i < cells; ++i)
    {
        change.area[i] = (flux.area[before(i)] - flux.area[i]) / model.spacing;
        change.momentum[i] = (flux.momentum[before(i)] - flux.momentum[i]) / model.spacing;
    }
    return true;
}

Profile moved(const Profile& jet, const Profile& change, double time)
{
    Profile next;
    for (std::size_t i = 0; i < cells; ++i)
    {
        next.area[i] = jet.area[i] + time * change.area[i];
        next.momentum[i] = jet.momentum[i] + time * change.momentum[i];
    }
    return next;
}

// Runge and Kutta, in three stages. Where it fails, the jet stays as it was.
bool flow(Profile& jet, const Model& model, double time)
{
    Profile first, second, third, mean;
    // Each stage starts from the unchanged jet and looks half, then three quarters of the step
    // ahead. findChange() checks the profile it gets, so the intermediate ones must be physical
    // too.
    if (!findChange(jet, model, first) || !findChange(moved(jet, first, time / 2.0), model, second)
        || !findChange(moved(jet, second, 3.0 * time / 4.0), model, third))
        return false;
    for (std::size_t i = 0; i < cells; ++i)
    {
        mean.area[i] = (2.0 * first.area[i] + 3.0 * second.area[i] + 4.0 * third.area[i]) / 9.0;
        mean.momentum[i] = (2.0 * first.momentum[i] + 3.0 * second.momentum[i] + 4.0 * third.momentum[i]) / 9.0;
    }
    const Profile next = moved(jet, mean, time);
    if (!isPhysical(next))
        return false;
    jet = next;
    return true;
}

// Two short steps get through where a long one does not.
bool flowOn(Profile& jet, const Model& model)
{
    if (flow(jet, model, model.step))
        return true;
    // Both halves run on a copy, as the first may succeed and the second fail. Together they cover
    // model.step, so step() adds the same time whichever way worked.
    Profile tried = jet;
    if (!flow(tried, model, model.step / 2.0) || !flow(tried, model, model.step / 2.0))
        return false;
    jet = tried;
    return true;
}

double radiusAt(const Profile& jet, double place)
{
    // Cell centres lie half a cell in. Place 0.24 gives 22.54, which mixes 46 % of cell 22 with 54
    // % of cell 23; place 0 gives -0.5, wraps to 95.5 and lies halfway between the last cell and
    // the first.
    double cell = place * (double) cells - 0.5;
    if (cell < 0.0)
        cell += (double) cells;
    const auto left = (std::size_t) cell;
    const double share = cell - (double) left;
    return (1.0 - share) * std::sqrt(jet.area[left]) + share * std::sqrt(jet.area[after(left)]);
}

// From which side of the still jet's radius a radius is seen; close to it, from neither.
std::int32_t sideOf(double radius) { return radius < 0.991 ? -1 : radius > 1.009 ? 1 : 0; }

// Places from 0 to 1 spread over x from -3 to 3, with the middle of the jet at 0.
void report(Contact contact, double place, double energy, int note, Impacts& impacts)
{
    impacts.add({ .position = { (float) ((place - 0.5) * 6.0), 0.0f }, .energy = (float) energy,
                  .speed = (float) (2.1 * energy + 1.4), .impulse = (float) energy, .note = std::clamp(note, 24, 108),
                  .contact = contact });
}

// Squeezes a ratio into -1 to 1: 1 gives 0, 2 gives 0.6 and 1/2 gives -0.6. The floor keeps the
// logarithm finite at 0.
double softLog(double ratio) { return std::tanh(std::log(std::max(1.0e-9, ratio))); }
} // namespace

Model modelOf(const Start& start)
{
    const double radius = start.radius * 0.001, tension = start.tension * 0.001, viscosity = start.viscosity * 0.001;
    const double spacing = start.length / (double) cells;
    const double ohnesorge = viscosity / std::sqrt(tension * start.density * radius);
    // The default start has an Ohnesorge number of about 0.0042 and a spacing of 0.292. The first
    // bound on the step would then allow 0.030, so the cap of 0.0075 decides. Fine cells and
    // viscous liquids lower the first bound, as an explicit step too long for the friction would
    // blow up.
    return { .spacing = spacing,
             .ohnesorge = ohnesorge,
             .capillaryTime = std::sqrt(start.density * radius * radius * radius / tension),
             .step = std::min(0.26 * spacing * spacing / (3.0 * ohnesorge + 0.72), 0.0075) };
}

double wavelength(const Start& start, int mode) { return start.length / harmonics[mode]; }

double viscousGrowth(double k, double ohnesorge)
{
    // The growth rate s solves s² + 2 damping s = k² (1 - k²) / 2; the larger root is the one
    // returned.
    const double damping = 1.5 * ohnesorge * k * k;
    const double square = damping * damping + 0.5 * k * k * (1.0 - k * k);
    // A negative square means that the ripple swings while it fades, and the fading alone is
    // returned. Without viscosity k = 0.707 gives about 0.354 and k = 1 gives 0.
    return square < 0.0 ? -damping : std::sqrt(square) - damping;
}

double inviscidGrowthSquared(double k)
{
    double zeroth = 0.0, first = 0.0, term = 1.0;      // Bessel's functions I0(k) and 2 I1(k) / k
    for (int m = 1; m <= 32 && (m == 1 || term >= 1.0e-17 * zeroth); ++m)
    {
        // In round m the term is (k²/4)^(m-1) / ((m-1)!)². I0 takes it as it is, the other series
        // divided by m, and the loop ends once a term is too small to matter in a double.
        zeroth += term;
        first += term / m;
        term *= k * k / 4.0 / (m * m);
    }
    // Equals k (1 - k²) I1(k) / I0(k), but without a division by k, so that k = 0 gives 0.
    return (1.0 - k * k) * 0.5 * k * k * first / zeroth;
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    settings.clock = p.value("jetClock");
    settings.pulse = p.value("jetPulse");
    const Gates gates { { p.value("jetProbeA"), p.value("jetProbeB") }, p.value("jetNeck"), p.value("jetBulge") };
    if (std::exchange(settings.gates, gates) != gates && !pass.restored)
        syncGates();

    const Start start { p.value("jetRadius"), p.value("jetDensity"), p.value("jetTension"), p.value("jetViscosity"),
                        p.value("jetLength"), p.value("jetAmplitude"), p.value("jetPhase"),
                        std::clamp(p.whole("jetMode"), 0, (int) std::size(harmonics) - 1) };
    // A single change counts at once, but of a host's curve only one value for each picture: a start takes a tenth of a
    // sample's time.
    mayStartAnew |= pass.pictureDue || pass.entered || pass.restored;
    // The permission is used up only when the start differs, as && stops before the exchange
    // otherwise. A change that has to wait leaves settings.start alone, so a later call still sees
    // the difference.
    const bool startsAnew = start != settings.start && std::exchange(mayStartAnew, false);
    if (startsAnew)
    {
        settings.start = start;
        model = modelOf(start);
    }
    if (pass.restored && state.generation == 0)        // recorded while another room was open
        reset();
    return startsAnew;
}

void Room::restart(std::uint32_t harmonic, bool rippled)
{
    // Whatever is not named falls back to its default, also the status, which sets a pinched or
    // failed jet flowing again. Only the count of starts goes on.
    state = { .profile = {}, .harmonic = harmonic, .generation = state.generation + 1 };
    // The area changes about twice as much as the radius: an amplitude of 0.025 gives areas up to
    // 1.05 and radii up to about 1.025. Whole waves round the ring keep the mean area at 1.
    const double ripple = rippled ? 2.0 * settings.start.amplitude : 0.0;
    for (std::size_t i = 0; i < cells; ++i)
        state.profile.area[i] =
            1.0 + ripple * std::cos(fullTurn * (placeOf(i) * harmonics[harmonic] + settings.start.phase));
    syncGates();
}

// The lower keys push the jet where they lie in their octave; the upper ones choose a wave.
void Room::press(const Key& key, Impacts& impacts)
{
    // Key 55 pushes at 7.5 / 12 = 0.625 of the length. From 60 on the keys run through the seven
    // waves and begin anew: 62 picks index 2, three waves, and 67 index 0.
    if (key.note < 60)
        push((key.note % 12 + 0.5) / 12.0, key.velocity, key.note, impacts);
    else
        seed((std::uint32_t) (key.note - 60) % (std::uint32_t) std::size(harmonics), key.note, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    const int mode = settings.start.mode;
    const double place = std::clamp(gesture.point.x, 0.0f, 1.0f);
    switch (gesture.code)
    {
        case mainGesture:
        case seedWave: seed((std::uint32_t) mode, gesture.root + 3 * mode + 60, impacts); break;
        case seedNothing: restart((std::uint32_t) mode, false); break;
        case pushForward: push(place, 1.0, gesture.root + 67, impacts); break;
        case pushBack: push(place, -1.0, gesture.root + 55, impacts); break;
        default: break;
    }
}

void Room::seed(std::uint32_t harmonic, int note, Impacts& impacts)
{
    restart(harmonic);
    report(Contact::jetSeed, 0.5, harmonics[harmonic] * 0.015 + 0.53, note, impacts);
}

// Liquid is pushed away on one side of the place and pulled on the other; as a whole the jet gets no speed.
void Room::push(double place, double strength, int note, Impacts& impacts)
{
    constexpr double width = 0.053;        // of the length
    if (state.status != Status::flowing)
        return;
    auto& [area, momentum] = state.profile;
    std::array<double, cells> pushes;
    for (std::size_t i = 0; i < cells; ++i)
    {
        // Rounding takes the shorter way round the ring: from place 0.05 the cell at 0.95 lies 0.1
        // back, not 0.9 ahead.
        const double way = placeOf(i) - place, distance = (way - std::round(way)) / width;
        // Negative before the place, positive after it and strongest one width away. A positive
        // strength thus drives liquid out both ways and thins the place, while a negative one
        // gathers liquid there. The area turns speed into momentum.
        pushes[i] = distance * std::exp(-0.5 * distance * distance) * area[i];
    }
    const double mean = std::accumulate(pushes.begin(), pushes.end(), 0.0) / (double) cells;
    for (std::size_t i = 0; i < cells; ++i)
    {
        const double next = momentum[i] + settings.pulse * strength * (pushes[i] - mean);
        // isPhysical() tests against the same product, so a clamped cell still passes; a faster
        // one would make the next step fail and stop the jet.
        momentum[i] = std::clamp(next, -fastest * area[i], fastest * area[i]);         // by a hundred keys at once
    }
    report(Contact::jetImpulse, place, std::abs(strength) * 0.16 + 0.53, note, impacts);
}

void Room::advance(const Tick& tick, Impacts& impacts)
{
    // The share of a step that falls into this tick. Each call runs at most one step, and past the
    // cap the jet plays slower than its clock is set.
    const double steps = std::min(tick.timeScale * settings.clock / model.step, mostStepsPerSecond) * tick.seconds;
    if (state.status == Status::flowing && state.clock.isDue(steps))
        step(tick.root, impacts);
}

void Room::step(int root, Impacts& impacts)
{
    if (!flowOn(state.profile, model))
    {
        state.status = Status::failed;
        return;
    }
    state.time += model.step;
    // The watchers run before the pinch test, so a step that pinches can still sound the neck, the
    // bulge and the probes.
    const Reading now = read();
    watchRadii(now, root, impacts);
    for (std::size_t probe = 0; probe < now.probes.size(); ++probe)
        watchProbe(probe, now.probes[probe], root, impacts);
    if (now.neck > pinchRadius)
        return;
    state.status = Status::pinched;
    report(Contact::jetLimit, placeOf(now.neckCell), 0.81, root + 42, impacts);
}

void Room::watchRadii(const Reading& now, int root, Impacts& impacts)
{
    constexpr double hysteresis = 0.015;
    const Gates& gates = settings.gates;
    // With a gate of 0.76 the neck sounds at 0.76 or below and is armed again above 0.775. In
    // between the flag stays as it is, or a neck that trembles around the gate would sound over
    // and over. The bulge mirrors this.
    if (now.neck > gates.neck + hysteresis)
        state.neckIsThin = false;
    else if (now.neck <= gates.neck && !std::exchange(state.neckIsThin, true))
        report(Contact::jetNeck, placeOf(now.neckCell), 0.55, root + 50, impacts);
    if (now.bulge < gates.bulge - hysteresis)
        state.bulgeIsThick = false;
    else if (now.bulge >= gates.bulge && !std::exchange(state.bulgeIsThick, true))
        report(Contact::jetBulge, placeOf(now.bulgeCell), 0.6, root + 74, impacts);
}

void Room::watchProbe(std::size_t probe, double radius, int root, Impacts& impacts)
{
    constexpr struct { Contact contact; double energy; int interval; } cues[] = { { Contact::jetProbeA, 0.47, 65 },
                                                                                  { Contact::jetProbeB, 0.49, 58 } };
    const std::int32_t side = sideOf(radius);
    // Near radius 1 the last side is kept. A probe that goes from 1.02 over 1.0 to 0.98 sounds
    // once, when it falls below 0.991.
    if (side == 0)
        return;
    const std::int32_t last = std::exchange(state.probeSides[probe], side);
    const auto& [contact, energy, interval] = cues[probe];
    // A last side of 0, possible after syncGates(), matches neither side, so the first departure
    // is silent.
    if (last == -side)
        report(contact, settings.gates.probes[probe], energy, root + interval + (side > 0 ? 7 : 0), impacts);
}

// A start or a moved detector makes no sound.
void Room::syncGates()
{
    const Reading now = read();
    state.neckIsThin = now.neck <= settings.gates.neck;
    state.bulgeIsThick = now.bulge >= settings.gates.bulge;
    for (std::size_t probe = 0; probe < now.probes.size(); ++probe)
        state.probeSides[probe] = sideOf(now.probes[probe]);
}

Reading Room::read() const
{
    const auto& area = state.profile.area;
    const auto thinnest = std::ranges::min_element(area), thickest = std::ranges::max_element(area);
    const auto& probes = settings.gates.probes;
    return { .neck = std::sqrt(*thinnest),
             .bulge = std::sqrt(*thickest),
             .neckCell = (std::size_t) (thinnest - area.begin()),
             .bulgeCell = (std::size_t) (thickest - area.begin()),
             .probes = { radiusAt(state.profile, probes[0]), radiusAt(state.profile, probes[1]) } };
}

double Room::waveAmplitude() const
{
    double cosine = 0.0, sine = 0.0;
    for (std::size_t i = 0; i < cells; ++i)
    {
        const double angle = fullTurn * harmonics[state.harmonic] * placeOf(i);
        const double ripple = std::sqrt(state.profile.area[i]) - 1.0;
        cosine += ripple * std::cos(angle);
        sine += ripple * std::sin(angle);
    }
    // A ripple of a cos(angle) sums to a times half the cells, hence 2 / cells. Joining cosine and
    // sine makes the result independent of where the crests lie.
    return 2.0 / (double) cells * std::hypot(cosine, sine);
}

kelmo::Reading Room::measure() const
{
    const Reading now = read();
    const double radius = settings.start.radius, neck = radius * now.neck;     // mm
    // The capillary time grows with the radius to the power 1.5. Dividing that out leaves the
    // influence of density and tension alone.
    const double liquid = softLog(model.capillaryTime / std::pow(radius / 0.8, 1.5) / 0.0027);
    const double thickness = softLog(model.ohnesorge / 0.035);
    return { .value = neck,
             .pitch = 0.55 + 0.35 * softLog(neck / 0.8) - 0.34 * liquid - 0.15 * thickness,
             .level = std::abs(now.neck - 1.0) + 0.35,
             .brightness = now.bulge - now.neck + 0.22 * (1.0 - thickness),
             .pan = 1.5 * (now.probes[1] - now.probes[0]) };
}

Picture Room::picture() const
{
    const auto& area = state.profile.area;
    Picture picture { settings, model, read(), std::accumulate(area.begin(), area.end(), 0.0) / (double) cells,
                      waveAmplitude(), {}, state.time, state.harmonic, state.generation, state.status };
    std::transform(area.begin(), area.end(), picture.radii.begin(), [](double each) { return (float) std::sqrt(each); });
    return picture;
}

void Room::archive(Archive& archive)
{
    // For a jet without a start this 0 is all that is kept; configure() then starts one after the
    // restore.
    archive(state.generation);
    if (state.generation == 0)
        return;
    archive(state.time, state.clock.phase);
    archive.require(state.time >= 0.0 && state.clock.phase >= 0.0 && state.clock.phase < 1.0);
    archive.within(state.harmonic, 0, (std::uint32_t) std::size(harmonics) - 1);
    archive.within(state.status, Status::flowing, Status::failed);
    for (std::int32_t& side : state.probeSides)
        archive.within(side, -1, 1);
    archive(state.neckIsThin, state.bulgeIsThick, state.profile.area, state.profile.momentum);
    for (std::size_t i = 0; i < cells; ++i)
    {
        const double area = state.profile.area[i];
        archive.require(area >= 0.006 && area <= 16.0 && std::abs(state.profile.momentum[i]) <= 32.0 * area);
    }
}
} // namespace kelmo::jet
