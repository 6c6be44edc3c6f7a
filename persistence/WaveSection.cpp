// Keeps the water with its waves, the sand on the plate and the spheres in the air, so that a pose sounds the same.
#include "persistence/TakeArchive.h"

namespace kelmo
{
namespace
{
// Carries the tank's grids, sources, pickups and meters, the grains and the falling spheres to and
// from an archive. wavePose() leads: it passes the spheres, the tank and the grains on in turn,
// then the optional settings. The same calls read and write, so their order is the stored layout,
// and whatever came later stands behind a test of the version. Counts are checked before they
// limit a list, and cell numbers are held within the grid.
constexpr float farthestGrain = 2.84f;   // a fresh scattering reaches a little beyond where grains can move

// With a larger factor in any of its places, damaged water would rise without end.
void share(Archive& archive, float& factor) { archive.within(factor, 0.0f, 1.0f); }

// Comes after source() has handled age and gain, so age can be compared with the number of frames
// handled here. A gain of 0 is refused, 1 is allowed.
void oscillator(Archive& archive, WaveLab::Source& source)
{
    archive.within(source.hz, 1.0f, 8.0f);
    archive.within(source.phase, -180.0f, 180.0f);
    archive.within(source.frames, 18, 288);
    archive.require(source.age >= 0 && source.age <= source.frames && source.gain > 0.0f && source.gain <= 1.0f);
}

void source(Archive& archive, WaveLab::Source& s)
{
    // Before version 15 the highest kind was 3, so an oscillator in an older take is damage.
    archive.within(s.kind, 0, archive.version >= 15 ? WaveLab::Source::oscillator : 3);
    archive(s.age, s.gain);
    archive.within(s.tapCount, 0, (std::int32_t) s.taps.size());
    archive(s.travel, s.origin, s.position);
    if (s.kind == WaveLab::Source::oscillator)
        oscillator(archive, s);
    for (std::size_t tap = 0; tap < archive.first(s.tapCount, s.taps).size(); ++tap)
    {
        // Cell and weight alternate in the archive; two separate loops would read another layout.
        archive.within(s.taps[tap], 0, WaveLab::gridSize - 1);
        archive(s.weights[tap]);
    }
}

void grid(Archive& archive, WaveLab::FieldGrid& g)
{
    archive(g.height, g.velocity);
    for (WaveLab::Source& s : g.sources)
        source(archive, s);
}

void pickups(Archive& archive, WaveLab& lab)
{
    archive(lab.pickups[0], lab.pickups[1]);
    // Older takes hold two pickups. The other two and the mask then stay as the caller's lab had
    // them.
    if (archive.version < 7)
        return;
    archive(lab.pickups[2], lab.pickups[3], lab.pickupMask);
    // At most 15 leaves one bit for each of the four pickups, and the bits of the stereo pickups
    // must be on.
    archive.require(lab.pickupMask <= 15 && (lab.pickupMask & WaveLab::stereoPickups) == WaveLab::stereoPickups);
}

void meters(Archive& archive, WaveLab& lab)
{
    if (archive.version >= 3)
    {
        for (auto& kind : lab.meters)
            for (WaveLab::Meter& meter : kind)
                archive(meter.level, meter.cooldown);
        return;
    }
    // One meter for each kind of event, which now starts all its regions; the three levels came first.
    for (auto& kind : lab.meters)
        archive(kind[0].level);
    // A second loop, as the old layout has every level before the first cooldown. Each kind's
    // single meter is then copied to all its regions.
    for (auto& kind : lab.meters)
    {
        archive(kind[0].cooldown);
        kind.fill(kind[0]);
    }
}
} // namespace

void TakeArchive::waves(Archive& archive, WaveLab& lab)
{
    archive.within(lab.shape, TankShape::square, TankShape::hexagon);
    archive.within(lab.experiment, WaveExperiment::openTank, WaveExperiment::chladniPlate);
    archive(lab.aperture);
    share(archive, lab.dispersion);
    archive(lab.sourceSpeed, lab.plateHz, lab.platePhaseVisual, lab.platePhaseAudio, lab.plateDrive);
    archive.within(lab.cellCount, 0, WaveLab::gridSize);
    archive(lab.maskValid);
    share(archive, lab.speedSquared);
    share(archive, lab.damping);
    share(archive, lab.wallLoss);
    archive.within(lab.wallSign, -1.0f, 1.0f);
    // An index, so it ends one below the number of layers, while layerCount below may reach that
    // number.
    archive.within(lab.nextLayer, 0, lab.layers.size() - 1);
    archive.within(lab.layerCount, 0, lab.layers.size());
    archive(lab.warmup);
    pickups(archive, lab);
    for (float& factor : lab.speedMap)
        share(archive, factor);
    archive(lab.curvature, lab.wet, lab.userBarriers);
    // The range leaves out the first and the last row, so that cell - columns and cell + columns
    // are inside the grid too.
    for (std::int32_t& cell : archive.first(lab.cellCount, lab.cells))
        archive.within(cell, WaveLab::columns, WaveLab::gridSize - WaveLab::columns - 1);   // the edge stays dry
    grid(archive, lab.visual);
    grid(archive, lab.audio);
    for (WaveLab::FieldGrid& layer : archive.first(lab.layerCount, lab.layers))
        grid(archive, layer);
    // Every age is stored, also those of layers beyond layerCount.
    for (std::int32_t& age : lab.layerAge)
        archive.within(age, 0, INT32_MAX);
    meters(archive, lab);
}

void TakeArchive::surface(Archive& archive, WaveSurface& s)
{
    const std::size_t pickups = archive.version >= 7 ? WaveLab::pickupCount : 2;
    archive.within(s.grainCount, 0, (std::int32_t) s.grains.size());
    // Settled grains are part of all grains, so grainCount has to be handled first.
    archive.within(s.settledCount, 0, s.grainCount);
    archive(s.settleCooldown);
    for (bool& latched : archive.first(pickups, s.crestLatched))
        archive(latched);
    for (std::int32_t& cooldown : archive.first(pickups, s.crestCooldown))
        archive(cooldown);
    for (WaveSurface::Grain& grain : archive.first(s.grainCount, s.grains))
    {
        archive.within(grain.x, -farthestGrain, farthestGrain);
        archive.within(grain.y, -farthestGrain, farthestGrain);
        archive.within(grain.still, 0, 11);
    }
}

void TakeArchive::fallingSpheres(Archive& archive, WaveSpheres& spheres)
{
    // Takes before version 7 have three spheres; further ones stay as they are in the pose.
    for (WaveSphere& sphere : archive.first(archive.version >= 7 ? spheres.size() : 3, spheres))
        archive(sphere.position, sphere.height, sphere.speed, sphere.active);
}

void TakeArchive::wavePose(Archive& archive, WavePose& pose)
{
    // An unused pose is this one flag and nothing more.
    archive(pose.used);
    if (!pose.used)
        return;
    archive.within(pose.tankShape, TankShape::square, TankShape::hexagon);
    archive.within(pose.waveExperiment, WaveExperiment::openTank, WaveExperiment::chladniPlate);
    for (double* const clock : { &pose.sphereClock, &pose.gridClocks[0], &pose.gridClocks[1] })
        archive.fraction(*clock);
    archive(pose.pickupSamples);
    fallingSpheres(archive, pose.spheres);
    waves(archive, pose.lab);
    // Shape and experiment are stored twice, in the pose and in its tank, and a take in which they
    // differ is refused.
    archive.require(pose.lab.shape == pose.tankShape && pose.lab.experiment == pose.waveExperiment);
    if (archive.version >= 4)
        surface(archive, pose.surface);
    if (archive.version >= 7)
        archive(pose.settingsStored);
    // The flag decides whether settings follow. Takes before version 7 have no flag, so the pose
    // must come in with it off, or settings would be read that are not there. The same holds for
    // the oscillators before version 15.
    if (pose.settingsStored)
        archive(pose.settings);
    if (archive.version >= 15)
        archive(pose.oscillatorsStored);
    if (pose.oscillatorsStored)
        archive(pose.oscillators);
}
} // namespace kelmo
