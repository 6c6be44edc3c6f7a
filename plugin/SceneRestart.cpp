// The Particle Lab begins afresh, goes back to a pose, or runs backwards through its last six seconds. Audio thread.
#include "plugin/Processor.h"

#include <algorithm>

namespace kelmo
{
void Processor::restartScene()
{
    world.reset(frameScene);
    projectDirty = true;

    waveSpheres = {};
    windPads = {};
    sphereClock = 0.0;
    resetHistory();
    rememberWorld();
    forgetPendingSounds();
    bulletTimeSamples = 0;
    motionCCLast.fill(-1);
    renewStagingSnapshot();
    predictedBodyIds.fill(0);
    stepsSinceCopy = 0;
    changed = releaseOutputNotes = true;
    silenceVoices();
}

// An export sounds the same each time: the clocks begin anew, and strings that were struck before are at rest.
void Processor::reopenScene()
{
    const auto drawn = world.barriers;
    const auto drawnCount = (std::size_t) world.barrierCount;
    world.nextId = 1;    // whether a body tunnels depends on its number
    restartScene();
    worldPhase = audioGridPhase = visualGridPhase = surfacePhase = 0.0;
    layOut(std::span(drawn).first(drawnCount), true);
}

// What a project opens with: the pose of the chosen slot, when it belongs to the scene, between the latest barriers.
void Processor::layOut(std::span<const Barrier> barriers, bool atRest) noexcept
{
    if (const auto slot = (std::size_t) whole("poseSlot"); poseWorlds[slot].fits(world.scene))
        recallWorldPose(slot);
    world.restoreBarriers(barriers);
    if (atRest)
        for (Barrier& barrier : world.barriers)
            barrier.deflection = barrier.vibration = 0.0f;
    resetHistory();
    rememberWorld();
}

void Processor::resetHistory() noexcept
{
    rewinding = false;
    pastWorlds.clear();
}

void Processor::rememberWorld() noexcept { pastWorlds.remember(world); }

void Processor::rewindWorld() noexcept
{
    const World* const before = pastWorlds.stepBack();
    if (before == nullptr)    // the oldest moment stays on the screen
        return;
    projectDirty = true;
    world.restoreLiveState(*before);
}

void Processor::saveWorldPose(std::size_t slot) noexcept
{
    WorldPose& pose = poseWorlds[slot];
    pose.world = world;
    pose.used = world.count > 0;
    pose.phase = worldPhase;
    pose.stepsSinceCopy = stepsSinceCopy;
    pose.bulletTimeSamples = bulletTimeSamples;
    projectDirty = true;
}

void Processor::recallWorldPose(std::size_t slot) noexcept
{
    const WorldPose& pose = poseWorlds[slot];
    world.restoreLiveState(pose.world);
    worldPhase = pose.phase;
    stepsSinceCopy = pose.stepsSinceCopy;
    bulletTimeSamples = pose.bulletTimeSamples;
    projectDirty = true;
    resetHistory();
    rememberWorld();
    clearWaveFlares();
    releaseOutputNotes = true;
}
} // namespace kelmo
