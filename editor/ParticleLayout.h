// What stands where on the Particle Lab's page, and when it shows.
#pragma once

#include "editor/Editor.h"

namespace kelmo::particleLayout
{
// The order matters: ParticlePage::caption() uses the value as an index into its list of headings.
// A tab added or moved here needs the same change there.
enum class Tab { physics, rules, resonance, routing };
// These values are compared by name and not used as an index. Environment and particles share the
// pose controls at the foot of the column; wind and collisions take the whole height.
enum class Rules { environment, particles, wind, collisions };

// A template so that tabs and rules views, which have different enums, can be bound and
// highlighted by loops of the same form.
template <typename View> struct ViewButton
{
    // Has to be the name of a button in particleControls::rows, since the page looks it up there.
    const char* name;
    View view;
};
// Used twice by the page: once to bind each button to its view, and at every layout to light the
// one whose view is open.
inline constexpr ViewButton<Tab> tabs[] = { { "labPhysics", Tab::physics },
                                            { "labRules", Tab::rules },
                                            { "labSound", Tab::resonance },
                                            { "labRouting", Tab::routing } };
inline constexpr ViewButton<Rules> rulesViews[] = { { "environmentView", Rules::environment },
                                                    { "particlesView", Rules::particles },
                                                    { "windView", Rules::wind },
                                                    { "collisionsView", Rules::collisions } };

// ---- When a row of controls shows

inline bool hasGravity(const Editor& editor) { return editor.chosen("field") == gravityField; }
// The exact opposite of hasGravity, so the strength row and the gravity rows never show together.
inline bool hasOtherField(const Editor& editor) { return !hasGravity(editor); }
// Goes by the chosen force field and not by the experiment, so the laser and attraction rows
// follow a change of field within a scene.
inline bool hasSuns(const Editor& editor) { return editor.chosen("field") == orbitalField; }
// The scene is a template argument because a row stores its test as a plain function, which has no
// room for a captured value.
template <Scene scene> bool isScene(const Editor& editor) { return editor.processor.currentScene() == scene; }
// Both conditions are needed, as the chooser keeps its value in other experiments. In the escape
// arena with "Middle gate" chosen, isGate<1> alone holds, and of the three registers the middle
// one shows.
template <int gate> bool isGate(const Editor& editor)
{
    return isScene<Scene::escapeArena>(editor) && editor.chosen("escapeGate") == gate;
}
// Reads the role set in the editor. ParticlePage::choices() lists the values that the tests in
// this file depend on; a test that reads something else needs it added there, or the rows won't
// follow when it changes.
template <int role> bool isRole(const Editor& editor) { return editor.chosen("bodyEditRole") == role; }

// ---- The rows

inline constexpr LayoutRow physicsRows[] = {
    { 54, { "shape", "field" } },
    { 54, { "ball", "wall" } },
    { 18, { "gravityCaption" }, hasGravity },
    { 29, { "gravityReference" }, hasGravity },
    { 4, {}, hasGravity },
    { 43, { "gravity" }, hasGravity },
    { 43, { "angle" }, hasGravity },
    { 22, { "gravityStatus", { "pointDown", 83 } }, hasGravity },
    { 4, {}, hasGravity },
    { 43, { "strength" }, hasOtherField },
    { 43, { "bounce" } },
    { 43, { "drag" } },
    { 8 },
    { 29, { "split" } },
};

// The last entry makes rows of event switches, two side by side, up to curveCross, the same limit
// that ParticlePage::makesEvent() uses.
inline constexpr LayoutRow resonanceRows[] = {
    { 47, { "instrument" } },
    { 3 },
    { 49, { "root", "scale" } },
    { 3 },
    { 33, { "decay" } },
    { 33, { "gain" } },
    { 33, { "space" } },
    { 5 },
    { 20, { "audibleEvents" } },
    inPairs(eventSwitches(Contact::wall, Contact::curveCross)),
};

// Stands above all four rules views, so these buttons keep their place when the view changes.
inline constexpr LayoutRow rulesTabRows[] = {
    { 24, { "environmentView", "particlesView" } },
    { 4 },
    { 24, { "windView", "collisionsView" } },
    { 7 },
};
// The spacer after the gravity rows carries the same test as they do, so that no gap is left when
// they are hidden.
inline constexpr LayoutRow environmentRows[] = {
    { 49, { "wallResponse", "barrierType" } },
    { 4 },
    { 28, { "drawWalls", "clearWalls" } },
    { 36, { "tension" } },
    { 33, { "gravitySpin" }, hasGravity },
    { 33, { "vortex" }, hasGravity },
    { 49, { "gravitySync" }, hasGravity },
    { 4, {}, hasGravity },
    { 28, { "quadratic", "buoyancy" } },
    { 5 },
    { 28, { "autoSlow", "manualSlow" } },
};
// The split switch also stands on the Physics tab. It is one button, placed by whichever tab is
// open and given another text there.
inline constexpr LayoutRow particlesRows[] = {
    { 28, { "split", "fuse" } },
    { 5 },
    { 28, { "mixedBodies" } },
    { 5 },
    { 34, { "spawnLimit", "splitLimit" } },
    { 33, { "splitSpeed" } },
    { 33, { "life" } },
    { 33, { "ghosts" } },
    { 33, { "growth" } },
    { 33, { "massGrowth" } },
    { 33, { "cradleMass" }, isScene<Scene::newtonsCradle> },
    { 33, { "curveRatio" }, isScene<Scene::harmonograph> },
    { 33, { "portalGain" }, isScene<Scene::wormhole> },
    { 33, { "portalAngle" }, isScene<Scene::wormhole> },
    { 33, { "coupling" }, isScene<Scene::coupledSprings> },
    { 33, { "ringGap" }, isScene<Scene::escapeArena> },
    { 33, { "laserAngle" }, hasSuns },
    { 3 },
    { 25, { "polygonRings" }, isScene<Scene::escapeArena> },
    { 28, { "orbitalCentre" }, hasSuns },
    { 3, {}, hasSuns },
    { 37, { "sunAWeight" }, hasSuns },
};
// Two entries on a source line are still two rows, one below the other. The controls show the zone
// picked in windZone, and the last row appears when the field is not gravity.
inline constexpr LayoutRow windRows[] = {
    { 27, { "windZone" } },      { 4 },
    { 23, { "displayWind" } },   { 35, { "wind" } },
    { 35, { "windX" } },         { 35, { "windY" } },
    { 35, { "windWidth" } },     { 35, { "windHeight" } },
    { 35, { "windDirection" } }, { 35, { "windPadMix" } },
    { 35, { "windNote1" } },     { 28, { "windNeedsGravity" }, hasOtherField },
};
// Three layers make six pairs, counting each layer with itself. At most one of the three register
// rows passes its test, so they take the height of a single row.
inline constexpr LayoutRow collisionRows[] = {
    { 30, { "layerAA", "layerAB" } },
    { 5 },
    { 30, { "layerBB", "layerAC" } },
    { 5 },
    { 30, { "layerBC", "layerCC" } },
    { 5 },
    { 43, { "tunnelling" } },
    { 14, {}, isScene<Scene::escapeArena> },
    { 24, { "gateRegisters" }, isScene<Scene::escapeArena> },
    { 28, { "escapeGate" }, isScene<Scene::escapeArena> },
    { 38, { "innerGateRegister" }, isGate<0> },
    { 38, { "middleGateRegister" }, isGate<1> },
    { 38, { "outerGateRegister" }, isGate<2> },
    { 50, { "innerGateTimbre" }, isScene<Scene::escapeArena> },
};
// The heights add up to 27 + 5 + 27 = 59, which is what layoutRules() cuts from the foot of the
// column. Change both together.
inline constexpr LayoutRow poseRows[] = {
    { 27, { "poseSlot", { "renamePose", 69 } }, nullptr, 5 },
    { 5 },
    { 27, { "savePose", "recallPose", "rewind" }, nullptr, 5 },
};

inline constexpr LayoutRow sideRows[] = {
    { 10 },
    { 28, { { "boundarySide", 112 }, "sideResponse1" }, nullptr, 6 },
    { 29, { "wallNote1" } },
    { 3 },
    { 26, { "sideMaterial1", "sideVoicing1" }, nullptr, 6 },
};
// Begins with the same four rows as sphereRows, so the switch between the two views and the sphere
// slot stay put when one replaces the other.
inline constexpr LayoutRow motionRows[] = {
    { 4 },
    { 26, { "spherePhysics" } },
    { 5 },
    { 37, { "motionBody" } },
    { 37, { "bodyEditNote" } },
    { 3 },
    { 28, { "applyNote" } },
    { 10 },
    { 49, { "motionTarget" } },
    { 4 },
    { 28, { "motionCC" } },
    { 37, { "motionChannel" } },
    { 37, { "motionCCStart" } },
};
// The arpeggio and drum rows depend on the role being edited, so choosing another role has the
// page laid out anew.
inline constexpr LayoutRow sphereRows[] = {
    { 4 },
    { 26, { "spherePhysics" } },
    { 5 },
    { 37, { "motionBody" } },
    { 48, { "bodyEditMaterial", "bodyEditRole" } },
    { 2 },
    { 48, { "bodyEditLayer" } },
    { 2 },
    { 37, { "bodyEditRadius" } },
    { 37, { "bodyEditCharge" } },
    { 37, { "bodyEditMass" } },
    { 37, { "bodyEditRestitution" } },
    { 29, { "glassArpeggio" }, isRole<trebleRole> },
    { 36, { "sparkDrum" }, isRole<collisionRole> },
    { 3 },
    { 29, { "applyBody" } },
};

// 32 + 8 + 32 = 72, the height that ParticlePage::layout() reserves at the foot.
inline constexpr LayoutRow footRows[] = { { 32, { "audio", "midi" }, nullptr, 8 }, { 8 }, { 32, { "newExperiment" } } };
} // namespace kelmo::particleLayout
