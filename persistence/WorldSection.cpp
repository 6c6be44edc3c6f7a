// Keeps every body, barrier and clock of the Particle Lab, so that a pose plays on as if it had never stopped.
#include "persistence/TakeArchive.h"

namespace kelmo
{
namespace
{
// Carries a whole Particle Lab world to and from an archive: controls first, then counts and
// clocks, the container, the bodies, the barriers and what is remembered for each pair of bodies.
// The order is the stored layout and also a need: the container is rebuilt from the shape in the
// controls, and lists can be read only after their counts. Fields of later versions are skipped
// for older takes.
void windZone(Archive& archive, WindZone& zone)
{
    archive(zone.centre, zone.halfWidth, zone.halfHeight, zone.direction, zone.strength);
    archive.require(zone.halfWidth > 0.0f && zone.halfHeight > 0.0f);
}

void body(Archive& archive, Body& b)
{
    archive(b.position, b.velocity, b.pivot);
    archive.within(b.radius, 0.1f, 0.9f);
    archive.within(b.note, -1, 127);
    archive(b.id, b.wallCooldown, b.mergeCooldown, b.parked, b.tether, b.charge, b.portalCooldown, b.onCurve, b.dormant,
            b.hits, b.ghosts, b.sunCooldowns[0]);
    archive.within(b.material, -1, 3);
    archive.within(b.role, normalRole, arpeggioRole);
    archive.within(b.layer, 0, 2);
    archive(b.spin, b.rotation);
    archive(b.mass);
    // Either exactly 0 or at least lightestBody; anything between or below is refused.
    archive.require(b.mass == 0.0f || b.mass >= lightestBody);
    archive(b.restitution);
    // The first sun's cooldown stands further up, where older takes have it. The other three were
    // put at the end, so that the layout before them stays the same.
    if (archive.version >= 3)
        archive(b.sunCooldowns[1], b.sunCooldowns[2], b.sunCooldowns[3]);
}

void barrier(Archive& archive, Barrier& b)
{
    archive(b.a, b.b);
    archive.within(b.kind, wallBarrier, rubberBandBarrier);
    archive.within(b.tension, 0.1f, 2.0f);
    archive(b.deflection, b.vibration);
    // A squared length, so ends closer than about 0.032 are refused: 0.03 apart gives 0.0009. No
    // barrier of zero length gets in.
    archive.require(dot(b.b - b.a, b.b - b.a) > 0.001f);
}

// Only the size of a round container changes while it plays; everything else about it follows from the shape.
void container(Archive& archive, World& w)
{
    // Kept aside, because makeBoundary() replaces the whole boundary. After a failed read the
    // shape may be no valid one, hence the return before it is used. Writing rebuilds the boundary
    // as well and gives it the same radius.
    float radius = w.boundary.radius;
    archive(radius);
    if (!archive.ok)
        return;
    w.boundary = makeBoundary(w.controls.shape);
    w.boundary.radius = radius;
}

void pairs(Archive& archive, World& w)
{
    // Each pair is stored once, with the lower index first: four bodies make six entries. Places
    // with k up to i are not touched.
    for (std::size_t i = 0; i < archive.first(w.count, w.bodies).size(); ++i)
        for (std::size_t k = i + 1; k < archive.first(w.count, w.bodies).size(); ++k)
            archive(w.pairNextSound[i][k], w.alignSide[i][k], w.passing[i][k]);
}
} // namespace

void TakeArchive::controls(Archive& archive, Controls& c)
{
    archive.within(c.shape, Shape::chamber, Shape::ellipse);
    archive.within(c.ball, Material::wood, Material::rubber);
    archive.within(c.wall, Material::wood, Material::rubber);
    archive.within(c.field, gravityField, magneticField);
    archive.within(c.strength, 0.0f, 300.0f);
    archive(c.bounce, c.angle, c.drag, c.split, c.fuse, c.splitSpeed, c.cradleMass, c.curveRatio, c.portalGain,
            c.gravitySpin, c.quadratic, c.buoyancy, c.wallResponse, c.life, c.ghosts, c.growth, c.binary, c.coupling,
            c.mixedBodies, c.polygonRings, c.ringGap, c.vortex, c.tunnelling, c.sunAWeight);
    for (WindZone& zone : c.wind)
        windZone(archive, zone);
    archive(c.sideResponse, c.layerContacts, c.gateRegisters, c.sunCWeight, c.sunDWeight, c.portals, c.suns);
    if (archive.version >= 3)
    {
        archive(c.laserAngle, c.portalAngle, c.massGrowth);
        for (std::int32_t& material : c.sideMaterial)
            archive.within(material, 0, 4);
    }
    // Takes before version 6 have no limits, and the controls keep those they came with.
    if (archive.version >= 6)
    {
        archive.within(c.spawnLimit, 0, maxBodies);
        archive.within(c.splitLimit, 0, maxBodies);
    }
}

void TakeArchive::world(Archive& archive, World& w)
{
    controls(archive, w.controls);
    archive(w.steps, w.nextId, w.heldId);
    archive.within(w.count, 0, maxBodies);
    archive(w.drops, w.plinko);
    archive.within(w.barrierCount, 0, maxBarriers);
    archive(w.rotation, w.pendulumCooldown, w.alignCooldown);
    archive.within(w.scene, Scene::freeFall, Scene::coupledSprings);
    archive(w.curvePhases, w.curveAmplitude);
    archive.within(w.trailCount, 0, trailLength);
    // An index into the trail, while trailCount is a number of points and may equal trailLength.
    archive.within(w.trailHead, 0, trailLength - 1);
    archive(w.curveCooldown);
    // Needs the controls from above, whose shape decides the boundary.
    container(archive, w);
    for (Body& b : archive.first(w.count, w.bodies))
        body(archive, b);
    for (Barrier& b : archive.first(w.barrierCount, w.barriers))
        barrier(archive, b);
    pairs(archive, w);
    archive(w.rotorAngles, w.rotorRates, w.pendulum, w.trail);
}
} // namespace kelmo
