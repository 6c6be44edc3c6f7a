// What a player can set in the Particle Lab, together with the key, level and timing that all labs share.
#pragma once

#include "common/Lab.h"
#include "common/ParameterRow.h"
#include "common/SharedChoices.h"
#include "world/World.h"

namespace kelmo
{
// Describes the controls as constant data: label lists first, then ID lists, then the table
// particleParameters, which binds an ID and a title to a range or a list. A label's place in its
// list is the number that stands for it, so inserting or reordering labels changes what a stored
// number means. IDs are plain strings that must match their row letter for letter, as the compiler
// does not compare them. A row with # in its ID and a count at the end covers a numbered family.
// sceneNames is the one label list that no row uses.
inline constexpr const char* sceneNames[] = {
    "Free Fall", "Ricochet", "Fission", "Orbit", "Pulse Circle", "Plinko Lab", "Pendulum Wave", "Charge Lab",
    "Newton's Cradle", "Harmonograph", "Cyclotron", "Wormhole", "Chaos Pendulum", "Escape Arena", "Domino Chain",
    "Coupled Springs"
};
// The places follow no order of sides: Triangle is 1, Hexagon 2, Square 6 and Pentagon 7, so a
// number of sides cannot be computed from the choice. The families for single walls count to 6, as
// many as a hexagon has.
inline constexpr const char* shapeNames[] = {
    "Chamber", "Triangle", "Hexagon", "Circle", "Contracting", "Expanding", "Square", "Pentagon", "Ellipse"
};
// Each label has its counterpart among the cases of accelerationFor in Forces.cpp. A further field
// needs a case there, or its bodies get a zero acceleration, and one in fieldAt, whose default
// answers with gravity instead. Mind the order: Charge comes before Magnetic here, while the
// switches there list them the other way round.
inline constexpr const char* fieldNames[] = { "Gravity", "Spring", "Orbital", "Charge", "Magnetic" };
// Place 0 is the setting without a tempo; the other two tie gravity to beat or bar. The steady
// turning has a row of its own, gravitySpin.
inline constexpr const char* gravitySyncNames[] = { "Free", "Flip each beat", "Turn each bar" };

// Places 0 to 3 are also the highest and lowest real materials that editBody lets through; a fifth
// one would be clamped to Rubber until the limit there is raised. The list is shared by the rows
// for spheres and walls and by the two extended lists below, so a new name appears in all of them.
inline constexpr const char* materialNames[] = { "Wood", "Glass", "Steel", "Rubber" };
// The extra entry in front shifts the materials by one: Global is 0, Wood 1 and Rubber 4. editBody
// works with -1 to 3, the same five values, so a choice from this list is one higher than the
// material it stands for.
inline constexpr auto bodyMaterialNames = labelsAfter("Global", materialNames);
// Shifted by one like bodyMaterialNames, but with a first label that points to the walls' common
// material, the row `wall`, and not to that of the spheres.
inline constexpr auto sideMaterialNames = labelsAfter("Global wall", materialNames);
// Used by wallResponse for the walls as a whole and, extended, for single sides. Names shared with
// barrierNames have other places there: Mud is 2 here and 3 in that list, so a number must not be
// carried from one to the other.
inline constexpr const char* responseNames[] = { "Material", "Trampoline", "Mud", "Ice", "Resonator" };
// Global and Material are different choices: 0 is the entry added in front, 1 is the first of
// responseNames. Each of the six sides has its own row.
inline constexpr auto sideResponseNames = labelsAfter("Global", responseNames);
// There is no Global entry, unlike for the behaviour and material of a side, because the table has
// no common voicing row to fall back on.
inline constexpr const char* voicingNames[] = { "Note", "Major triad", "Minor triad", "Drum (MIDI)" };
// For the draw tool only. It mixes wall behaviours with kinds that responseNames lacks, String and
// Rubber band, so the two lists cannot be merged.
inline constexpr const char* barrierNames[] = {
    "Wall", "String", "Trampoline", "Mud", "Ice", "Resonator", "Rubber band"
};

// editBody limits a role by normalRole and arpeggioRole and not by the length of this list, in
// which no label speaks of an arpeggio. A new label therefore needs a look at both.
inline constexpr const char* roleNames[] = { "Normal", "Bass", "Treble", "Collision only" };
// editBody clamps layers to 0 to 2 to match. Three layers make six unordered pairs, counting a
// layer with itself, and each has a row from layerAA to layerCC; a fourth layer would bring the
// pairs to ten and need four more rows.
inline constexpr const char* layerNames[] = { "Layer A", "Layer B", "Layer C" };
// The choices of poseSlot; these letters have nothing to do with the layers of the same letters.
inline constexpr const char* poseNames[] = { "A", "B", "C" };
// Off holds place 0, so the four routes count from 1. Motion sent out as MIDI is set apart from
// this, in motionCC, motionChannel and motionCCStart.
inline constexpr const char* motionTargetNames[] = {
    "Off", "Height to level", "Speed to ambience", "Energy to decay", "Height to filter"
};
// Event route takes place 0 and moves each instrument up by one, so one must be taken off before a
// choice indexes instrumentNames. That list comes from the shared headers; a change to its order
// also changes the meaning of the three gate rows.
inline constexpr auto gateInstrumentNames = labelsAfter("Event route", instrumentNames);

// The IDs of families that scenes, the editor and the host's list address by row.
inline constexpr const char* windParameters[3][6] = {   // strength, centre X and Y, half width and height, direction
    { "wind", "windX", "windY", "windWidth", "windHeight", "windDirection" },
    { "windB", "windBX", "windBY", "windBWidth", "windBHeight", "windBDirection" },
    { "windC", "windCX", "windCY", "windCWidth", "windCHeight", "windCDirection" },
};
// X and Y alternate, so portal k begins at place 2k: 0 for the first, 2 for the second. The four
// rows share one range, -4.25 to 4.25. Exit velocity and turn angle belong to the pair and are not
// listed.
inline constexpr const char* portalParameters[] = { "portalAX", "portalAY", "portalBX", "portalBY" };
inline constexpr const char* sunParameters[] = {
    "sunAX", "sunAY", "sunBX", "sunBY", "sunCX", "sunCY", "sunDX", "sunDY"
};
// In the order of sunWeights, where `binary` is the weight of the second sun. As only the first
// starts with a weight other than 0, sun A is alone by default. Negative weights make a sun repel.
inline constexpr const char* sunWeightParameters[] = { "sunAWeight", "binary", "sunCWeight", "sunDWeight" };
// From the inside outwards, the order of the gate rows in the table. The registers have the same
// three prefixes but no list here.
inline constexpr const char* gateTimbreParameters[] = { "innerGateTimbre", "middleGateTimbre", "outerGateTimbre" };

// In the host's order; a blank line marks where it lists controls of other subjects in between.
inline constexpr ParameterRow particleParameters[] = {
    { "shape", "Chamber shape", choice(shapeNames) },
    { "ball", "Sphere material", choice(materialNames, 1) },
    { "wall", "Wall material", choice(materialNames) },
    { "field", "Force field", choice(fieldNames) },
    { "root", "Root key", choice(rootNames) },
    { "scale", "Scale", choice(scaleNames) },
    { "strength", "Field strength", number(0.0f, 24.0f, 0.01f, 9.81f, 0.64f) },
    { "gravity", "Gravity acceleration", number(0.0f, 300.0f, 0.01f, 9.81f, 0.31f).in("m/s²") },
    { "bounce", "Restitution scale", number(0.0f, 1.2f, 0.01f, 1.0f) },
    { "decay", "Resonator decay", number(0.18f, 2.75f, 0.01f, 1.0f, 0.6f) },
    { "gain", "Level", number(-48.0f, 6.0f, 0.1f, -5.5f).in("dB") },
    { "split", "Split on collision", toggle(false) },
    { "run", "Run simulation", toggle(true) },
    { "audio", "Audio output", toggle(true) },
    { "midi", "MIDI output", toggle(true) },
    { "angle", "Gravity direction", number(-180.0f, 180.0f, 1.0f, 0.0f) },
    { "drag", "Air resistance", number(0.0f, 14.0f, 0.01f, 0.0f, 0.45f) },
    { "time", "Simulation speed", number(0.15f, 1.0f, 0.01f, 1.0f) },
    { "lab", "Laboratory", choice(Labels(labTitles).first<2>()) },    // the later labs have switches instead

    { "quantize", "Event timing", choice(timingNames) },
    { "chord", "Follow incoming chord", toggle(false) },
    { "motionCC", "Motion MIDI CC 20 to 23", toggle(false) },
    { "motionBody", "Motion sphere", whole(1, maxBodies, 1) },

    { "fuse", "Fuse on contact", toggle(false) },
    { "splitSpeed", "Fission speed threshold", number(0.4f, 12.0f, 0.01f, 1.65f, 0.51f) },
    { "cradleMass", "Cradle centre mass", number(0.25f, 4.0f, 0.01f, 1.0f, 0.5f) },
    { "curveRatio", "Harmonograph frequency ratio", number(0.25f, 5.0f, 0.001f, 1.5f) },
    { "portalGain", "Portal exit velocity", number(-2.0f, 2.0f, 0.01f, 1.0f) },
    { "barrierType", "Draw tool material", choice(barrierNames) },
    { "wallResponse", "Wall behaviour", choice(responseNames) },
    { "tension", "String tension", number(0.1f, 2.0f, 0.01f, 1.0f) },
    { "gravitySpin", "Gravity rotation (deg/s)", number(-360.0f, 360.0f, 1.0f, 0.0f) },
    { "wind", "Wind column (m/s²)", number(-30.0f, 30.0f, 0.01f, 0.0f) },
    { "quadratic", "Quadratic drag", toggle(false) },
    { "buoyancy", "Liquid buoyancy", toggle(false) },
    { "life", "Impacts before respawn", whole(0, 32, 0) },
    { "ghosts", "Ghost encounters", whole(0, 12, 0) },
    { "growth", "Growth per impact", number(-0.3f, 0.35f, 0.01f, 0.0f) },
    { "binary", "Second sun attraction", number(-1.5f, 1.5f, 0.01f, 0.0f) },
    { "coupling", "Spring coupling", number(0.0f, 18.0f, 0.01f, 3.6f) },
    { "mixedBodies", "Mixed body materials", toggle(false) },
    { "wallNote#", "Wall # MIDI note (0 auto)", whole(0, 127, 0), 6 },
    { "gravitySync", "Gravity tempo sync", choice(gravitySyncNames) },
    { "autoSlow", "Automatic bullet time", toggle(false) },

    { "sideResponse#", "Wall # behaviour", choice(sideResponseNames), 6 },
    { "sideVoicing#", "Wall # voicing", choice(voicingNames), 6 },
    { "space", "Depth ambience", number(0.0f, 0.65f, 0.01f, 0.14f) },

    { "portalAX", "Portal 1 X", number(-4.25f, 4.25f, 0.001f, -2.65f) },
    { "portalAY", "Portal 1 Y", number(-4.25f, 4.25f, 0.001f, -0.72f) },
    { "portalBX", "Portal 2 X", number(-4.25f, 4.25f, 0.001f, 2.62f) },
    { "portalBY", "Portal 2 Y", number(-4.25f, 4.25f, 0.001f, 0.72f) },

    { "vortex", "Vortex strength", number(-30.0f, 30.0f, 0.1f, 0.0f) },
    { "polygonRings", "Hexagonal gates", toggle(false) },
    { "ringGap", "Gate half angle", number(0.24f, 0.82f, 0.01f, 0.55f) },
    { "sunAX", "Sun 1 X", number(-2.6f, 2.6f, 0.001f, -0.72f) },
    { "sunAY", "Sun 1 Y", number(-2.6f, 2.6f, 0.001f, 0.0f) },
    { "sunBX", "Sun 2 X", number(-2.6f, 2.6f, 0.001f, 0.72f) },
    { "sunBY", "Sun 2 Y", number(-2.6f, 2.6f, 0.001f, 0.0f) },
    { "motionTarget", "Internal motion target", choice(motionTargetNames) },
    { "bodyEditMaterial", "Selected sphere material", choice(bodyMaterialNames) },
    { "bodyEditRole", "Selected sphere role", choice(roleNames) },
    { "windX", "Wind centre X", number(-3.8f, 3.8f, 0.01f, 0.0f) },
    { "windWidth", "Wind half width", number(0.18f, 2.0f, 0.01f, 0.78f) },
    { "poseSlot", "Pose slot", choice(poseNames) },
    { "windY", "Wind A centre Y", number(-2.6f, 2.6f, 0.01f, 0.0f) },
    { "windHeight", "Wind A half height", number(0.18f, 3.0f, 0.01f, 2.5f) },
    { "windDirection", "Wind A direction (degrees)", number(-180.0f, 180.0f, 0.001f, -79.796f) },
    { "windB", "Wind B strength (m/s²)", number(-30.0f, 30.0f, 0.01f, 0.0f) },
    { "windBX", "Wind B centre X", number(-3.8f, 3.8f, 0.01f, -2.35f) },
    { "windBWidth", "Wind B half width", number(0.18f, 2.0f, 0.01f, 0.78f) },
    { "windBY", "Wind B centre Y", number(-2.6f, 2.6f, 0.01f, -0.45f) },
    { "windBHeight", "Wind B half height", number(0.18f, 3.0f, 0.01f, 1.35f) },
    { "windBDirection", "Wind B direction (degrees)", number(-180.0f, 180.0f, 0.001f, -35.0f) },
    { "windC", "Wind C strength (m/s²)", number(-30.0f, 30.0f, 0.01f, 0.0f) },
    { "windCX", "Wind C centre X", number(-3.8f, 3.8f, 0.01f, 2.35f) },
    { "windCWidth", "Wind C half width", number(0.18f, 2.0f, 0.01f, 0.78f) },
    { "windCY", "Wind C centre Y", number(-2.6f, 2.6f, 0.01f, 0.45f) },
    { "windCHeight", "Wind C half height", number(0.18f, 3.0f, 0.01f, 1.35f) },
    { "windCDirection", "Wind C direction (degrees)", number(-180.0f, 180.0f, 0.001f, -145.0f) },
    { "bodyEditRadius", "Selected sphere radius (0 keeps size)", number(0.0f, 0.9f, 0.01f, 0.0f) },
    { "bodyEditCharge", "Selected sphere charge (5 keeps charge)", number(-4.0f, 5.0f, 0.1f, 5.0f) },
    { "bodyEditLayer", "Selected sphere layer", choice(layerNames) },
    { "layerAA", "Sphere contact A / A", toggle(true) },
    { "layerAB", "Sphere contact A / B", toggle(true) },
    { "layerBB", "Sphere contact B / B", toggle(true) },
    { "layerAC", "Sphere contact A / C", toggle(true) },
    { "layerBC", "Sphere contact B / C", toggle(true) },
    { "layerCC", "Sphere contact C / C", toggle(true) },
    { "tunnelling", "Wall tunnelling probability", number(0.0f, 1.0f, 0.01f, 0.0f) },
    { "motionChannel", "Motion MIDI channel", whole(1, 16, 1) },
    { "motionCCStart", "Motion first MIDI CC", whole(1, 115, 20) },
    { "innerGateRegister", "Inner gate register", whole(-24, 36, 12) },
    { "middleGateRegister", "Middle gate register", whole(-24, 36, 24) },
    { "outerGateRegister", "Outer gate register", whole(-24, 36, 36) },
    { "sunAWeight", "Sun 1 attraction", number(-1.5f, 1.5f, 0.01f, 1.0f) },
    { "sunCX", "Sun 3 X", number(-3.5f, 3.5f, 0.001f, 1.6f) },
    { "sunCY", "Sun 3 Y", number(-3.5f, 3.5f, 0.001f, -1.1f) },
    { "sunCWeight", "Sun 3 attraction", number(-1.5f, 1.5f, 0.01f, 0.0f) },
    { "sunDX", "Sun 4 X", number(-3.5f, 3.5f, 0.001f, -1.6f) },
    { "sunDY", "Sun 4 Y", number(-3.5f, 3.5f, 0.001f, 1.1f) },
    { "sunDWeight", "Sun 4 attraction", number(-1.5f, 1.5f, 0.01f, 0.0f) },
    { "innerGateTimbre", "Inner gate instrument", choice(gateInstrumentNames) },
    { "middleGateTimbre", "Middle gate instrument", choice(gateInstrumentNames) },
    { "outerGateTimbre", "Outer gate instrument", choice(gateInstrumentNames) },
    { "bodyEditMass", "Selected sphere mass", number(-0.05f, 12.0f, 0.05f, -0.05f) },
    { "bodyEditRestitution", "Selected sphere restitution", number(-0.02f, 1.0f, 0.01f, -0.02f) },
    { "constrainExplicit", "Constrain explicit notes and chord voices", toggle(false) },

    { "windPadMix", "Wind pad level", number(0.0f, 1.0f, 0.01f, 0.0f) },
    { "laserAngle", "Orbital laser angle", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "portalAngle", "Portal turn angle", number(-180.0f, 180.0f, 0.1f, 0.0f) },
    { "massGrowth", "Mass change per collision", number(-0.3f, 0.3f, 0.01f, 0.0f) },
    { "sparkDrum", "Spark drum MIDI note", whole(0, 127, 38) },
    { "glassArpeggio", "Arpeggiate treble sphere", toggle(false) },
    { "sideMaterial#", "Side # material", choice(sideMaterialNames), 6 },
    { "windNote#", "Wind @ MIDI note (0 = auto)", whole(0, 127, 0), 3 },
    { "manualSlow", "Hold bullet time", toggle(false) },

    { "spawnLimit", "Maximum spheres from manual drops and MIDI", whole(0, maxBodies, maxBodies) },
    { "splitLimit", "Maximum spheres from fission", whole(0, maxBodies, maxBodies) },

    { "displayWind", "Show wind fields", toggle(true) },

    { "bodyEditNote", "Selected sphere note", whole(-1, 127, -1) },
};
} // namespace kelmo
