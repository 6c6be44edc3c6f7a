/*
 * Solves the steady wave that meets one or two rectangular barriers and lets the resulting
 * probability decide the fate of sounding particles. solve starts at the right edge, where only a
 * leaving wave exists, and carries it leftwards region by region; waveAt and resonanceGap build on
 * its result. A key, a gesture or the beam leads to launch, which stores the probability in a free
 * packet; step counts the flight down and arrive draws the outcome.
 */
#include "rooms/Tunneling.h"

#include "common/Turn.h"

#include <cmath>
#include <numbers>

namespace kelmo::tunneling
{
namespace
{
using std::numbers::pi;

constexpr auto stepLength = (float) roomStep;          // seconds
constexpr double bending = 26.246842353836193;         // 2 m / ħ², per eV and nm², of an electron

// How fast a wave bends there, per nm²; below 0 it fades instead of swinging.
double curvature(const Solution& solution, double potential)
{
    // The wave obeys height'' = -curvature * height, so energy above the potential gives a
    // positive value. By the defaults, 26.247 * 0.067 * (0.24 - 0.35) is about -0.193 inside the
    // barrier, and 0.422 outside.
    return bending * solution.mass * (solution.energy - potential);
}

// The same wave a distance further to the left.
Wave leftwards(const Wave& wave, double curvature, double distance)
{
    const double number = std::sqrt(std::abs(curvature));
    // Energy equal to the barrier's height gives number 0, and odd / number would be 0 / 0; the
    // first-order step needs no division.
    if (number * distance < 1.0e-6)                    // where the division below would lose its digits
        return { wave.height - distance * wave.slope, wave.slope + curvature * distance * wave.height };
    const bool swings = curvature >= 0.0;
    const double even = swings ? std::cos(number * distance) : std::cosh(number * distance);
    const double odd = swings ? std::sin(number * distance) : std::sinh(number * distance);
    return { wave.height * even - wave.slope * (odd / number),
             wave.slope * even + wave.height * ((swings ? number : -number) * odd) };
}

void addRegion(Solution& solution, double left, double length, double potential)
{
    // Regions have to be added from left to right and without holes: solve walks them backwards,
    // and waveAt takes the first whose right edge reaches x. There is room for three.
    solution.regions[solution.count++] = { left, left + length, potential, {} };
}
} // namespace

Solution solve(const Settings& settings, double energy)
{
    Solution solution { .energy = energy, .mass = settings.mass,
                        .waveNumber = std::sqrt(bending * settings.mass * energy) };
    const double width = settings.width, gap = settings.gap;
    if (settings.isDouble)
    {
        addRegion(solution, -0.5 * gap - width, width, settings.height);
        addRegion(solution, -0.5 * gap, gap, 0.0);
        addRegion(solution, 0.5 * gap, width, settings.height);
    }
    else
        addRegion(solution, -0.5 * width, width, settings.height);

    // Behind the last barrier there is only the wave that leaves: from there on all the others follow.
    const Amplitude turn(0.0, solution.waveNumber);
    Wave wave { 1.0, turn };
    for (std::size_t i = solution.count; i-- > 0;)
    {
        Region& region = solution.regions[i];
        // Kept before the wave moves on, because waveAt starts from a region's right edge.
        region.atRight = wave;
        wave = leftwards(wave, curvature(solution, region.potential), region.right - region.left);
    }
    // At the left edge height = coming + returning and slope = turn * (coming - returning); this
    // solves for both. It divides by turn, so the energy has to be above 0.
    const Amplitude coming = 0.5 * (wave.height + wave.slope / turn), returning = 0.5 * (wave.height - wave.slope / turn);
    // The leaving wave was set to 1, so dividing by coming scales the whole solution to an
    // arriving height of 1. By the defaults coming is about 1.035 - 0.107i, which lets 0.92
    // through.
    solution.transmission = 1.0 / coming;
    solution.reflection = returning / coming;
    return solution;
}

Amplitude waveAt(const Solution& solution, double x)
{
    const double k = solution.waveNumber, left = solution.begin()->left, right = std::prev(solution.end())->right;
    if (x < left)
        return std::polar(1.0, k * (x - left)) + solution.reflection * std::polar(1.0, -k * (x - left));
    if (x > right)
        return solution.transmission * std::polar(1.0, k * (x - right));
    const Region& region = *std::ranges::find_if(solution, [x](const Region& r) { return x <= r.right; });
    return solution.transmission * leftwards(region.atRight, curvature(solution, region.potential), region.right - x).height;
}

// All comes through where a wave that runs to and fro in the well meets itself in step.
std::optional<double> resonanceGap(const Settings& settings)
{
    Settings single = settings;
    single.isDouble = false;
    const Solution barrier = solve(single, settings.energy);
    if (barrier.transmitted() < 1.0e-4)
        return {};
    // A round trip in the well turns the wave by 2 * (gap * k + phase), so it is in step where the
    // bracket is a whole multiple of pi. By the defaults k is 0.650 and phase -1.468: only order 0
    // fits the limits, and the gap is 1.468 / 0.650 = 2.26 nm.
    const double k = barrier.waveNumber, phase = std::arg(barrier.reflection);
    const double first = std::ceil((narrowestGap * k + phase) / pi), last = std::floor((widestGap * k + phase) / pi);
    if (first > last)
        return {};
    const double order = std::clamp(std::round((settings.gap * k + phase) / pi), first, last);
    return (order * pi - phase) / k;
}

bool Room::configure(const Parameters& p, const Pass&)
{
    settings = { p.value("tunnelEnergy"), p.value("tunnelHeight"), p.value("tunnelWidth"), p.value("tunnelGap"),
                 p.value("tunnelMass"), p.value("tunnelFlux"), p.isOn("tunnelDouble"), p.isOn("tunnelBeam"),
                 p.isOn("tunnelLog") };
    return false;
}

void Room::reset()
{
    clock = {};
    // The random generator goes back to its seed as well, so the same draws follow each reset.
    state = {};
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture)
        launch(1.0f, gesture.root, impacts);
}

// What happens at the barrier is decided by the settings of now.
void Room::launch(float velocity, int root, Impacts& impacts)
{
    const auto free = std::ranges::find_if(state.packets, [](const Packet& packet) { return packet.time <= 0.0f; });
    // With all 16 packets in flight the launch is dropped, without a sound.
    if (free == state.packets.end())
        return;
    const float loudness = 1.7f * velocity + 2.8f;
    *free = { flight, (float) solve(settings, settings.energy).transmitted(), loudness, settings.height > settings.energy };
    impacts.add({ .position = { -4.0f, 0.0f }, .energy = loudness, .speed = loudness, .note = root + 57,
                  .contact = Contact::tunnelSource });
}

void Room::step(int root, Impacts& impacts)
{
    constexpr auto turn = (float) fullTurn;
    state.phase = std::fmod(state.phase + stepLength * turn * (0.6f * settings.energy + 0.42f), turn);
    if (settings.beam)
        runBeam(root, impacts);
    for (Packet& packet : state.packets)
    {
        if (packet.time <= 0.0f)
            continue;
        // Clamped to exactly 0, which both triggers arrive once and marks the slot as free.
        packet.time = std::max(packet.time - stepLength, 0.0f);
        if (packet.time == 0.0f)
            arrive(packet, root, impacts);
    }
}

void Room::runBeam(int root, Impacts& impacts)
{
    state.beamClock += settings.flux * stepLength;
    if (state.beamClock < 1.0f)
        return;
    // The remainder stays, so that rounding up to whole steps does not slow the beam.
    state.beamClock -= 1.0f;
    launch(1.0f, root, impacts);
}

void Room::arrive(const Packet& packet, int root, Impacts& impacts)
{
    const auto report = [&](Contact contact, float x, float loudness, int interval)
    {
        impacts.add({ .position = { x, 0.0f }, .energy = loudness, .speed = loudness, .note = root + interval,
                      .contact = contact });
    };
    // A stored transmission of 0.92 lets a draw of 0.5 through and turns 0.95 back.
    if (state.random.next() * 0x1p-32 >= packet.transmission)
    {
        ++state.reflected;
        report(Contact::tunnelReflect, -3.8f, packet.loudness, 49);
    }
    else if (packet.isBelow)
    {
        ++state.tunnelled;
        report(Contact::tunnelPass, 3.8f, 1.14f * packet.loudness, 74);
    }
    else
    {
        ++state.over;
        report(Contact::tunnelOver, 3.8f, packet.loudness, 66);
    }
}

Reading Room::measure() const
{
    const double transmitted = solve(settings, settings.energy).transmitted();
    return { .value = 100.0 * transmitted,
             .pitch = std::sqrt(transmitted),
             .level = transmitted,
             .brightness = 0.65 * transmitted + 0.25,
             .pan = 0.75 * (transmitted - 0.5) };
}

void Room::archive(Archive& archive)
{
    archive(state.random.state, state.reflected, state.tunnelled, state.over);
    archive.require(state.random.state != 0);
    archive.within(state.beamClock, 0.0f, 1.0f);
    archive.within(state.phase, 0.0f, (float) fullTurn);
    for (Packet& packet : state.packets)
    {
        archive.within(packet.time, 0.0f, flight);
        archive.within(packet.transmission, 0.0f, 1.0f);
        // 4.5 is what launch gives at velocity 1: 1.7 + 2.8.
        archive.within(packet.loudness, 0.0f, 4.5f);
        archive(packet.isBelow);
    }
}
} // namespace kelmo::tunneling
