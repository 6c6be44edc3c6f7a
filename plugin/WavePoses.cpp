// The player keeps the wave tank as it stands, in one of three slots, and calls it back with its waves still running.
#include "performance/TankPose.h"
#include "plugin/Processor.h"

#include <memory>

namespace kelmo
{
void Processor::recallWavePose(std::size_t slot)
{
    bringBackTank(wavePoses[slot], *this);
    pickupLimiterGain = 1.0f;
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

    for (const auto& [parameter, kept] : settingsOf(pose))
        writeParameter(parameterIds[parameter.index], kept);
    if (!post({ .kind = ActionKind::recallPose, .argument = slot + 1 }))
        return false;
    showWavePose(pose, *poses);
    return true;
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
