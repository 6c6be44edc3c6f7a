/*
 * Carries the wave tank from the running state into a pose and back. Water, spheres, pickup
 * samples and clocks are copied directly both ways. The settings are read from the parameters into
 * two arrays, whose order the two tables fix. Bringing a pose back does not apply those arrays:
 * settingsOf() pairs them with their parameters through the same tables, for its caller to use.
 */
#include "performance/TankPose.h"

namespace kelmo
{
namespace
{
// Stored projects hold the values in this order.
constexpr CachedParameter keptSettings[] = { "tankWall", "waveSource", "waveSpeed", "waveDamp", "slitWidth",
                                             "dispersion", "sourceSpeed", "plateHz", "plateSustain", "gravity" };
constexpr CachedParameter keptOscillators[] = { "waveOscAX", "waveOscAY", "waveOscALevel", "waveOscBX", "waveOscBY",
                                                "waveOscBLevel", "waveOscHz", "waveOscPhase", "waveOscDuration" };
// The loops below run to the size of the pose's arrays, so a shorter table would be read past its
// end.
static_assert(std::size(keptSettings) == std::tuple_size_v<decltype(WavePose::settings)>);
static_assert(std::size(keptOscillators) == std::tuple_size_v<decltype(WavePose::oscillators)>);
} // namespace

void keepTank(const TankState& tank, const Parameters& parameters, WavePose& pose) noexcept
{
    pose.lab = tank.waveLab;
    pose.surface = tank.waveSurface;
    pose.spheres = tank.waveSpheres;
    const Stereo before = tank.previousPickups.ripples, last = tank.currentPickups.ripples;
    pose.pickupSamples = { before.left, before.right, last.left, last.right };
    pose.sphereClock = tank.sphereClock;
    pose.gridClocks = { tank.visualGridPhase, tank.audioGridPhase };
    pose.tankShape = tank.tankShape;
    pose.waveExperiment = tank.tankExperiment;
    for (std::size_t i = 0; i < pose.settings.size(); ++i)
        pose.settings[i] = parameters.value(keptSettings[i]);
    for (std::size_t i = 0; i < pose.oscillators.size(); ++i)
        pose.oscillators[i] = parameters.value(keptOscillators[i]);
    pose.used = pose.settingsStored = pose.oscillatorsStored = true;
}

void bringBackTank(const WavePose& pose, TankState& tank) noexcept
{
    tank.waveLab = pose.lab;
    tank.waveSurface = pose.surface;
    tank.waveSpheres = pose.spheres;
    const auto& [left, right, lastLeft, lastRight] = pose.pickupSamples;
    tank.previousPickups = { { left, right }, {} };    // the tone of the surface swells up anew
    tank.currentPickups = { { lastLeft, lastRight }, {} };
    // The pose holds no filter memory, so the filters start from rest instead of carrying on from
    // the water that was there before.
    tank.pickupFilters.fill({});
    tank.sphereClock = pose.sphereClock;
    tank.visualGridPhase = pose.gridClocks[0];
    tank.audioGridPhase = pose.gridClocks[1];
}

std::vector<PoseSetting> settingsOf(const WavePose& pose)
{
    std::vector<PoseSetting> settings;
    for (std::size_t pickup = 0; pickup < pose.lab.pickups.size(); ++pickup)
    {
        // Each pickup takes five places in the cache, x first and y second: pickup 2 has its x at
        // 10 places past the first.
        settings.push_back({ cached::pickups + 5 * pickup, pose.lab.pickups[pickup].x });
        settings.push_back({ cached::pickups + 5 * pickup + 1, pose.lab.pickups[pickup].y });
    }
    settings.push_back({ "pickupMask", (float) pose.lab.pickupMask });
    // A pose without stored settings adds none here, so its unset array values never pass for real
    // ones.
    for (std::size_t i = 0; pose.settingsStored && i < pose.settings.size(); ++i)
        settings.push_back({ keptSettings[i], pose.settings[i] });
    for (std::size_t i = 0; pose.oscillatorsStored && i < pose.oscillators.size(); ++i)
        settings.push_back({ keptOscillators[i], pose.oscillators[i] });
    return settings;
}
} // namespace kelmo
