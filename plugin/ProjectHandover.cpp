// What the player draws and keeps goes into the next save of the project, and a loaded project lays it out again.
//
// Audio thread. The message thread holds the lock for one copy at most; a block that finds it held tries again later.
#include "plugin/Processor.h"

namespace kelmo
{
namespace
{
// `Pose` is a pose slot of the processor.
template <typename Pose>
void store(const Pose& pose, ProjectState::Pose& stored) noexcept
{
    stored.used = pose.used;
    stored.bodyCount = stored.used ? pose.world.count : 0;
    if (!stored.used)
        return;
    stored.barriers = pose.world.barriers;
    stored.barrierCount = pose.world.barrierCount;
    stored.bodies = pose.world.bodies;
    stored.radius = pose.world.boundary.radius;
    stored.elapsed = pose.world.steps;
    stored.world = pose.world;
    stored.phase = pose.phase;
    stored.publishStep = pose.stepsSinceCopy;
    stored.slow = pose.bulletTimeSamples;
}

// `Layout` is a project or one of its poses.
template <typename Layout>
std::span<const Barrier> barriersOf(const Layout& layout) noexcept
{
    return std::span(layout.barriers).first((std::size_t) layout.barrierCount);
}

template <typename Pose>
void restore(const ProjectState::Pose& stored, const World& live, Pose& pose) noexcept
{
    pose.used = stored.bodyCount > 0;
    pose.phase = stored.phase;
    pose.stepsSinceCopy = stored.publishStep;
    pose.bulletTimeSamples = stored.slow;
    pose.world = stored.used ? stored.world : live;
    if (!pose.used || stored.used)
        return;
    pose.world.reset(stored.world.scene);
    pose.world.restoreBarriers(barriersOf(stored));
    pose.world.restorePose(stored.bodies, stored.bodyCount, stored.radius, stored.elapsed);
}
} // namespace

void Processor::updateProject()
{
    const juce::SpinLock::ScopedTryLockType lock(projectLock);
    if (!lock.isLocked() || incomingProjectReady)
        return;
    project->scene = (std::int32_t) world.scene;
    project->barriers = world.barriers;
    project->barrierCount = world.barrierCount;
    project->waveMask = waveLab.userBarriers;
    for (std::size_t slot = 0; slot < poseWorlds.size(); ++slot)
        store(poseWorlds[slot], project->poses[slot]);
    projectDirty = false;
}

void Processor::restoreProject()
{
    if (!takeIncomingProject())
        return;
    waveLab.restoreBarriers(project->waveMask);
    liveWaveMonitor.restart();
    for (std::size_t slot = 0; slot < poseWorlds.size(); ++slot)
        restore(project->poses[slot], world, poseWorlds[slot]);
    if ((Scene) project->scene == world.scene)    // else the player has chosen another since, and that starts bare
        layOut(barriersOf(*project), exporting);
    changed = projectDirty = true;
    updateProject();    // before strings that vibrate move on: a save now stores what was opened
}

bool Processor::takeIncomingProject()
{
    const juce::SpinLock::ScopedTryLockType lock(projectLock);
    // A restart that is still to come would wipe the layout again.
    if (!lock.isLocked() || !incomingProjectReady || restartRequested != Restart::none)
        return false;
    incomingProjectReady = false;
    std::swap(project, incomingProject);
    return true;
}
} // namespace kelmo
