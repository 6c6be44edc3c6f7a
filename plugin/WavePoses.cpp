// The player keeps the wave tank as it stands, in one of three slots, and calls it back with its waves still running.
#include "plugin/Processor.h"

#include <memory>

namespace kelmo
{
namespace
{
// Stored projects hold the values in this order.
constexpr CachedParameter keptSettings[] = { "tankWall", "waveSource", "waveSpeed", "waveDamp", "slitWidth",
                                             "dispersion", "sourceSpeed", "plateHz", "plateSustain", "gravity" };
constexpr CachedParameter keptOscillators[] = { "waveOscAX", "waveOscAY", "waveOscALevel", "waveOscBX", "waveOscBY",
                                                "waveOscBLevel", "waveOscHz", "waveOscPhase", "waveOscDuration" };
static_assert(std::size(keptSettings) == std::tuple_size_v<decltype(WavePose::settings)>);
static_assert(std::size(keptOscillators) == std::tuple_size_v<decltype(WavePose::oscillators)>);
} // namespace

void Processor::saveWavePose(std::size_t slot) noexcept
{
    WavePose& pose = wavePoses[slot];
    pose.lab = waveLab;
    pose.surface = waveSurface;
    pose.spheres = waveSpheres;
    const Stereo before = previousPickups.ripples, last = currentPickups.ripples;
    pose.pickupSamples = { before.left, before.right, last.left, last.right };
    pose.sphereClock = sphereClock;
    pose.gridClocks = { visualGridPhase, audioGridPhase };
    pose.tankShape = tankShape;
    pose.waveExperiment = tankExperiment;
    for (std::size_t i = 0; i < pose.settings.size(); ++i)
        pose.settings[i] = value(keptSettings[i]);
    for (std::size_t i = 0; i < pose.oscillators.size(); ++i)
        pose.oscillators[i] = value(keptOscillators[i]);
    pose.used = pose.settingsStored = pose.oscillatorsStored = true;
}

void Processor::restoreWavePose(const WavePose& pose)
{
    clearPickupMix();
    waveLab = pose.lab;
    waveSurface = pose.surface;
    waveSpheres = pose.spheres;
    const auto& [left, right, lastLeft, lastRight] = pose.pickupSamples;
    previousPickups = { { left, right }, {} };    // the tone of the surface swells up anew
    currentPickups = { { lastLeft, lastRight }, {} };
    sphereClock = pose.sphereClock;
    visualGridPhase = pose.gridClocks[0];
    audioGridPhase = pose.gridClocks[1];

    clearWaveFlares();
    projectDirty = true;    // the pose brings its own barriers
    releaseOutputNotes = true;
    silenceVoices();
}

// The player's own, also while a take replays.
std::unique_ptr<WavePoses> Processor::copyOfWavePoses() const
{
    auto copy = std::make_unique<WavePoses>();
    const juce::ScopedLock noBlockRuns(getCallbackLock());
    *copy = isReplaying() ? liveState->wavePoses : wavePoses;
    return copy;
}

void Processor::loadWavePoses(const juce::ValueTree& tree)
{
    const auto poses = std::make_unique<WavePoses>();
    decodeWavePoses(tree, *poses);
    const juce::ScopedLock noBlockRuns(getCallbackLock());
    (isReplaying() ? liveState->wavePoses : wavePoses) = *poses;
}

// The pose's settings go through the parameters, as if the player had turned them. Its water comes back with the next
// block, but is shown at once, also while the host processes nothing.
bool Processor::requestWavePoseRecall(int slot)
{
    if (isReplaying() || shownLab() != Lab::waves || slot < 0 || slot >= (int) wavePoses.size())
        return false;
    const auto poses = copyOfWavePoses();    // the host hears of every value, and must find no lock held
    const WavePose& pose = (*poses)[(std::size_t) slot];
    const auto experiment = (WaveExperiment) (int) storedValue("waveExperiment");
    const TankShape shape = shapeFor(experiment, (TankShape) (int) storedValue("tank"));
    if (!pose.fits(shape, experiment) || actionFifo.getFreeSpace() == 0)
        return false;

    writeSettingsOf(pose);
    if (!post({ .kind = ActionKind::recallPose, .argument = slot + 1 }))
        return false;
    showWavePose(pose, *poses);
    return true;
}

void Processor::writeSettingsOf(const WavePose& pose)
{
    const auto write = [this](CachedParameter parameter, float kept)
    { writeParameter(parameterIds[parameter.index], kept); };
    for (std::size_t pickup = 0; pickup < pose.lab.pickups.size(); ++pickup)
    {
        write(cached::pickups + 5 * pickup, pose.lab.pickups[pickup].x);
        write(cached::pickups + 5 * pickup + 1, pose.lab.pickups[pickup].y);
    }
    write("pickupMask", (float) pose.lab.pickupMask);
    for (std::size_t i = 0; pose.settingsStored && i < pose.settings.size(); ++i)
        write(keptSettings[i], pose.settings[i]);
    for (std::size_t i = 0; pose.oscillatorsStored && i < pose.oscillators.size(); ++i)
        write(keptOscillators[i], pose.oscillators[i]);
}

void Processor::showWavePose(const WavePose& pose, const WavePoses& all)
{
    const juce::SpinLock::ScopedLockType lock(snapshotLock);
    published.lab = Lab::waves;
    published.surface = pose.surface;
    published.limiterReduction = 0.0f;
    published.scheduledCount = published.struckCount = 0;
    ++published.resetCount;
    fillWaveSnapshot(published, pose.lab, pose.spheres, pose.tankShape, pose.waveExperiment, storedValue("slitWidth"));
    for (std::size_t slot = 0; slot < all.size(); ++slot)
        published.poseRecallable[slot] = all[slot].fits(pose.tankShape, pose.waveExperiment);
    publishedWaveMonitor.restart();
    ++publishCounter;
}
} // namespace kelmo
