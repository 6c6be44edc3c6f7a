// What the editor draws: gathered at the end of a block in which something changed, and handed over without waiting.
#include "plugin/Processor.h"

#include <cmath>
#include <memory>

namespace kelmo
{
// Two copies carry the picture to the editor: this side fills `staging` without a lock, and
// `published` is written and read under `snapshotLock`. The handover tries that lock once, while
// the two read methods wait for it, so they should hold it no longer than their copy takes.
// `publishCounter` rises with each handover and tells a reader whether its copy is still current.
// `staging` lives on between calls, so whatever the present lab does not fill keeps its earlier
// values until `renewStagingSnapshot()` builds it anew.
void Processor::publish()
{
    publishWorld();
    publishForces();

    staging.lab = lab;
    // Turned positive for display: a gain of 0.5 gives about 6 dB of reduction, a gain of 1 gives
    // 0.
    staging.limiterReduction = -juce::Decibels::gainToDecibels(outputLimiterGain);
    for (std::size_t slot = 0; slot < staging.poseRecallable.size(); ++slot)
        staging.poseRecallable[slot] = poseIsRecallable(slot);
    if (lab == Lab::sound)
    {
        staging.soundSettings = soundSettings;
        staging.guideScope = guideScope.scope;
        staging.guideEffectType = (std::int32_t) guideScope.type;
    }
    staging.liveSound = lab == Lab::workshop && listens();
    if (lab == Lab::workshop)
    {
        workshop.show(staging.room, roomTick);
        staging.liveReading = workshop.tone.reading;
    }
    staging.tankShape = tankShape;
    if (lab == Lab::waves)
    {
        staging.surface = waveSurface;
        fillWaveSnapshot(staging, waveLab, waveSpheres, tankShape, tankExperiment, value("slitWidth"));
    }

    const juce::SpinLock::ScopedTryLockType lock(snapshotLock);
    if (!lock.isLocked())
        return;    // the editor is reading: `changed` stays, and the next block tries again
    published = staging;
    // Copied under the same lock as the snapshot, so that the monitor and the pickup mask a reader
    // gets belong to one handover.
    if (lab == Lab::waves)
        publishedWaveMonitor = liveWaveMonitor;
    ++publishCounter;
    changed = false;
}

void Processor::publishWorld() noexcept
{
    const Controls& settings = world.controls;
    staging.timeScale = shownTimeScale(&Processor::frameValue);
    staging.running = isOn("run");

    staging.bodies = world.bodies;
    staging.bodyCount = world.count;
    // Entries from `bodyCount` on are left over from earlier calls and mean nothing.
    for (int body = 0; body < world.count; ++body)
        staging.accelerations[(std::size_t) body] = world.accelerationAt(body);
    staging.grabbedBody = world.heldId;
    staging.kineticEnergy = world.kineticEnergy();
    staging.scene = world.scene;
    staging.rewinding = rewinding;

    staging.containerShape = settings.shape;
    staging.containerRadius = world.boundary.radius;
    staging.barriers = world.barriers;
    staging.barrierCount = world.barrierCount;
    staging.plinko = world.plinko;
    // Without plinko the old obstacles stay in place, so the flag has to be checked first.
    if (world.plinko)
        staging.plinkoObstacles = world.plinkoObstacles();

    staging.fieldKind = settings.field;
    staging.gravityAngle = frameAngle + world.rotation;
    staging.gravity = frameStrength;
    staging.drag = settings.drag;
    staging.buoyancy = settings.buoyancy;
    staging.vortex = settings.vortex;
    staging.windZones = settings.wind;
    staging.ringGap = settings.ringGap;
    staging.polygonRings = settings.polygonRings;
    staging.ringOpenings = world.ringOpenings();
    staging.portals = settings.portals;
    staging.sunPositions = world.sunPositions();
    staging.sunWeights = world.sunWeights();
    const bool hasTide = settings.field == orbitalField && world.count > 0;
    staging.orbitTide = hasTide ? world.orbitTide(world.bodies[0].position) : 0.0f;
    staging.laserAngle = settings.laserAngle;
    staging.laserOrigin = world.laserOrigin();
}

void Processor::publishForces() noexcept
{
    // `predictedBodyIds` stays as it is, so once the overlay is back a path remains empty until
    // the cursor reaches its body.
    if (!fieldOverlay)
        staging.predictions = {};
    if (!fieldOverlay || lab == Lab::waves)
        return;

    // Column 0 lies at x = -4.3, column 6 at 0 and column 12 at 4.3; row 0 lies at y = -2.67 and
    // row 4 at 0.
    for (std::size_t row = 0; row < staging.fieldGrid.size(); ++row)
        for (std::size_t column = 0; column < staging.fieldGrid[row].size(); ++column)
            staging.fieldGrid[row][column] = world.fieldAt({ -4.3f + (float) column * 8.6f / 12.0f,
                                                             ((float) row * 0.125f - 0.5f) * 0.86f * 6.2f });

    // Paths are kept by slot, not by body. When a slot holds another id than the one predicted,
    // its path would be drawn for the wrong body.
    for (std::size_t body = 0; body < (std::size_t) world.count; ++body)
        if (world.bodies[body].id != predictedBodyIds[body])
            staging.predictions[body] = {};
    for (int turn = 0; turn < 4 && world.count > 0; ++turn)    // a few paths each time: a prediction is costly
    {
        // The cursor goes on where the last call stopped: ten bodies get 0 to 3, then 4 to 7, then
        // 8, 9, 0 and 1. The remainder also brings it back into range after bodies have gone.
        const auto body = (std::size_t) (predictionCursor % world.count);
        staging.predictions[body] = world.predict((int) body);
        predictedBodyIds[body] = world.bodies[body].id;
        predictionCursor = (int) body + 1;
    }
}

void Processor::fillWaveSnapshot(Snapshot& snapshot, const WaveLab& lab, const WaveSpheres& spheres, TankShape shape,
                                 WaveExperiment experiment, float slitWidth) noexcept
{
    snapshot.tankShape = shape;
    snapshot.waveExperiment = experiment;
    snapshot.slitWidth = slitWidth;
    snapshot.heights = lab.visual.height;
    snapshot.solidCells = lab.userBarriers;
    snapshot.movingSourceOn = lab.movingSource(snapshot.movingSource);
    snapshot.pickupPositions = lab.pickups;
    snapshot.pickupMask = lab.pickupMask;
    for (std::size_t sphere = 0; sphere < spheres.size(); ++sphere)
    {
        // A resting sphere shows height 0, whatever its last height was.
        snapshot.sphereHeights[sphere] = spheres[sphere].active ? spheres[sphere].height : 0.0f;
        snapshot.spherePositions[sphere] = spheres[sphere].position;
    }
}

bool Processor::poseIsRecallable(std::size_t slot) const noexcept
{
    if (lab != Lab::waves)
        return poseWorlds[slot].fits(world.scene);
    return wavePoses[slot].fits(tankShape, tankExperiment);
}

void Processor::renewStagingSnapshot() noexcept
{
    // Read before the construction overwrites it, so the count keeps rising across resets.
    const std::uint64_t resets = staging.resetCount + 1;
    std::construct_at(&staging);    // in place: a temporary of this size has no room on a host's audio thread
    staging.resetCount = resets;
}

bool Processor::read(Snapshot& target, std::uint64_t* lastVersion)
{
    const juce::SpinLock::ScopedLockType lock(snapshotLock);
    // Counter 0 means that nothing has been handed over yet. A caller without `lastVersion` gets a
    // copy each time after that; on false, `target` is untouched.
    if (publishCounter == 0 || (lastVersion != nullptr && *lastVersion == publishCounter))
        return false;
    target = published;
    if (lastVersion != nullptr)
        *lastVersion = publishCounter;
    return true;
}

bool Processor::readWaveMonitor(WaveMonitor& target, std::uint32_t& pickupMask, std::uint64_t& lastVersion)
{
    const juce::SpinLock::ScopedLockType lock(snapshotLock);
    // Outside the waves lab the version stays unchanged too, so the next waves snapshot still
    // counts as new. A version shared with `read()` would make this method miss what the other has
    // already taken.
    if (lastVersion == publishCounter || published.lab != Lab::waves)
        return false;
    target = publishedWaveMonitor;
    pickupMask = published.pickupMask;
    lastVersion = publishCounter;
    return true;
}
} // namespace kelmo
