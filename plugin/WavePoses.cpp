// The player keeps the wave tank as it stands, in one of three slots, and calls it back with its waves still running.
#include "plugin/Processor.h"

#include <utility>
#include <vector>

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

bool Processor::canRecallWavePose(int slot) const
{
    const auto experiment = (WaveExperiment) (int) storedValue("waveExperiment");
    const TankShape shape = shapeFor(experiment, (TankShape) (int) storedValue("tank"));
    const juce::ScopedLock noBlockRuns(getCallbackLock());
    return slot >= 0 && slot < (int) wavePoses.size()
           && playersWavePoses()[(std::size_t) slot].fits(shape, experiment);
}

void Processor::requestWavePoseRecall(int slot)
{
    std::vector<std::pair<juce::String, float>> settings;
    {
        const juce::ScopedLock noBlockRuns(getCallbackLock());
        if (isReplaying() || shownLab() != Lab::waves || !canRecallWavePose(slot) || actionFifo.getFreeSpace() == 0)
            return;
        settings = settingsOf(wavePoses[(std::size_t) slot]);
    }
    // The host hears of every value, and may be waiting for a block to end: it must find no lock held.
    for (const auto& [id, newValue] : settings)
        writeParameter(id, newValue);

    {
        const juce::ScopedLock noBlockRuns(getCallbackLock());
        if (!enqueue({ ActionKind::recallPose, {}, slot + 1, {} }))
            return;
        showWavePose(wavePoses[(std::size_t) slot]);
    }
    reportUnsavedWork();
}

std::vector<std::pair<juce::String, float>> Processor::settingsOf(const WavePose& pose) const
{
    std::vector<std::pair<juce::String, float>> settings;
    for (std::size_t pickup = 0; pickup < pose.lab.pickups.size(); ++pickup)
    {
        settings.emplace_back(parameterIds[cached::pickups + 5 * pickup], pose.lab.pickups[pickup].x);
        settings.emplace_back(parameterIds[cached::pickups + 5 * pickup + 1], pose.lab.pickups[pickup].y);
    }
    settings.emplace_back("pickupMask", (float) pose.lab.pickupMask);
    for (std::size_t i = 0; pose.settingsStored && i < pose.settings.size(); ++i)
        settings.emplace_back(parameterIds[keptSettings[i].index], pose.settings[i]);
    for (std::size_t i = 0; pose.oscillatorsStored && i < pose.oscillators.size(); ++i)
        settings.emplace_back(parameterIds[keptOscillators[i].index], pose.oscillators[i]);
    return settings;
}

// The player sees the pose at once, even while the host processes nothing.
void Processor::showWavePose(const WavePose& pose)
{
    const juce::SpinLock::ScopedLockType lock(snapshotLock);
    published.lab = Lab::waves;
    published.surface = pose.surface;
    published.limiterReduction = 0.0f;
    published.scheduledCount = published.struckCount = 0;
    published.resetCount = staging.resetCount + 1;
    fillWaveSnapshot(published, pose.lab, pose.spheres, pose.tankShape, pose.waveExperiment, storedValue("slitWidth"));
    for (std::size_t slot = 0; slot < wavePoses.size(); ++slot)
        published.poseRecallable[slot] = wavePoses[slot].fits(pose.tankShape, pose.waveExperiment);
    publishedWaveMonitor.restart();
    ++publishCounter;
}

juce::ValueTree Processor::encodeWavePoses() const
{
    const auto poses = std::make_unique<WavePoses>();
    {
        const juce::ScopedLock noBlockRuns(getCallbackLock());
        *poses = playersWavePoses();
    }
    return kelmo::encodeWavePoses(*poses);
}

void Processor::loadWavePoses(const juce::ValueTree& tree)
{
    const auto poses = std::make_unique<WavePoses>();
    decodeWavePoses(tree, *poses);
    const juce::ScopedLock noBlockRuns(getCallbackLock());
    (isReplaying() ? liveState->wavePoses : wavePoses) = *poses;
}
} // namespace kelmo
