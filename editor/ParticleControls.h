// Everything that can be set on the Particle Lab's page, apart from what it shares with the other labs.
#pragma once

#include "editor/Controls.h"
#include "world/ParticleParameters.h"

namespace kelmo::particleControls
{
using juce::String;

// ---- Values as text

inline String massOrKeep(double mass) { return mass < 0.0 ? "Keep" : mass == 0.0 ? "Material" : ""; }
inline String restitutionOrKeep(double value) { return value < -0.015 ? "Keep" : value < 0.0 ? "Material" : ""; }
// The word sits at the top of the range, since a charge may be negative and no sign is free to
// mean "Keep". Comparing with 4.95 instead of 5 catches every value that one decimal would show as
// 5.0 or more, while 4.9 remains a charge.
inline String chargeOrKeep(double charge) { return charge >= 4.95 ? "Keep" : ""; }
inline String radiusOrKeep(double radius)             // a sphere never gets smaller than 12 cm
{
    // Zero has to be tested first, as it is also below 0.12 and would otherwise read as a size. So
    // 0 gives "Keep", 0.05 gives "0.12 m", and 0.3 gives no text of its own.
    return radius == 0.0 ? "Keep" : radius < 0.12 ? "0.12 m" : "";
}
// Names the whole block of controllers that starts at the chosen one: 20 reads "20–24". The last
// number is four above the first because the first counts as one of the five.
inline String fiveControllers(double first)
{
    // The value arrives as a double. Rounding keeps 19.9999 from being cut down to 19, which would
    // shift both ends of the range.
    const int number = juce::roundToInt(first);
    return String(number) + utf8("–") + String(number + 4);
}

// Formats that several faders share. They are constants so that the constexpr table below can hold
// them. A fader that needs another unit, precision or factor spells out its own format in its row.
inline constexpr Format metres { 2, " m" }, times { 2, "x" }, semitones { 0, " st" }, degrees { Format::plain, "°" };
// Shared by the wall and the wind note, so both show their values in the same way. The last entry
// is a function that turns a value into text, like the ones above.
inline constexpr Format wallNoteFormat { 0, "", 1.0, noteOrAuto };

// ---- Controls. Those of a family begin at its first member; a chooser points them at another.

inline constexpr const char* sides[] = { "Side 1", "Side 2", "Side 3", "Side 4", "Side 5", "Side 6" };
// The position in the list carries meaning: the page uses it to pick a row of wind parameters, and
// adds one for the note, so "Wind zone B" at index 1 leads to windNote2. The sides above are
// numbered in the same way. Reordering the names would make the chooser edit another member.
inline constexpr const char* zones[] = { "Wind zone A", "Wind zone B", "Wind zone C" };
// The order has to match sunWeightParameters, which the page indexes with the chosen entry.
inline constexpr const char* suns[] = { "Sun A", "Sun B", "Sun C", "Sun D" };
// The index is used twice: to look up the gate's instrument in gateTimbreParameters, and by the
// layout's isGate tests, where 0, 1 and 2 bring up the inner, middle and outer register.
inline constexpr const char* gates[] = { "Inner gate", "Middle gate", "Outer gate" };
// One text for all six layer switches, whose labels already say which pair each one governs.
inline constexpr const char* layerHelp = "Enable contact between these sphere layers.";

// The first string of each row is the name under which the page and the layout look the control
// up, so renaming one means changing it there too. Names such as wallNote1, sideResponse1 or
// sunAWeight stay those of the control even while a chooser has it attached to another member's
// parameter. The three gate registers are different: each has its own fader, and the layout shows
// one at a time. Both apply buttons post editBody, and the argument 1 tells the note button from
// the one for the sphere's other properties.
inline constexpr ControlRow rows[] = {
    selector("scene", "Experiment", sceneNames)
        .help("Load the selected Particle Lab experiment and its starting configuration."),
    button("newExperiment", "New experiment"),
    button("labPhysics", "Physics"),
    button("labRules", "Rules"),
    button("labSound", "Sound"),
    button("labRouting", "Routing"),
    heading("labCaption", ""),

    latch("vectors", "Vectors"),
    latch("log", "Log").help("Show the five most recent audible events."),

    // Physics
    choice("shape", "Geometry"),
    choice("field", "Force field"),
    choice("ball", "Sphere material"),
    choice("wall", "Wall material"),
    fader("strength", "Field strength", { 2 }),
    fader("angle", "Gravity angle", degrees),
    caption("gravityStatus", ""),
    button("pointDown", "Point down").help("Set the angle to zero and suspend gravity rotation and tempo sync."),
    fader("bounce", "Bounce", times),
    fader("drag", "Air resistance", { 2, " s⁻¹" }),

    // Sound
    choice("root", "Root key"),
    choice("scale", "Scale"),
    fader("decay", "Decay", times),
    fader("space", "Depth ambience", percent),

    // Rules
    button("environmentView", "Environment").help("Edit boundary behaviour, barriers and external forces."),
    button("particlesView", "Particles")
        .help("Edit limits, fission, fusion, particle lifetimes and experiment-specific physics."),
    button("windView", "Wind").help("Edit three independent wind zones."),
    button("collisionsView", "Collisions"),

    choice("wallResponse", "Wall behaviour"),
    choice("barrierType", "Draw material"),
    latch("drawWalls", "Draw"),
    button("clearWalls", "Clear").posts(ActionKind::clearBarriers),
    fader("tension", "String tension", times),
    fader("gravitySpin", "Gravity rotation", { Format::plain, " °/s" })
        .help("Rotate the direction of gravity in degrees per second. Set to zero for a fixed direction."),
    fader("vortex", "Vortex strength", { 1 }),
    choice("gravitySync", "Gravity clock"),
    toggle("quadratic", "Quadratic drag"),
    toggle("buoyancy", "Buoyancy"),
    toggle("autoSlow", "Auto slow"),
    button("rewind", "Rewind").help("Hold to run the last six seconds backwards."),

    toggle("fuse", "Merge on slow contact"),
    toggle("mixedBodies", "Mixed materials"),
    fader("spawnLimit", "Max drops")
        .help("Limit the active population when you add a sphere by mouse, drop button or MIDI."),
    fader("splitLimit", "Fission cap").help("Limit the active population after a collision splits a sphere."),
    fader("splitSpeed", "Fission threshold", { 2, " m/s" }),
    fader("life", "Hits before respawn", { 0, "", 1.0, countOrOff }),
    fader("ghosts", "Ghost encounters", { 0, "", 1.0, countOrOff }),
    fader("growth", "Growth per hit", percent),
    fader("massGrowth", "Mass / hit", percent),
    fader("cradleMass", "Centre mass", times),
    fader("curveRatio", "Frequency ratio", { 3, ":1" }),
    fader("portalGain", "Exit velocity", times),
    fader("portalAngle", "Exit turn", { 1, "°" }),
    fader("coupling", "Spring coupling", { 2 }),
    fader("ringGap", "Gate width", { Format::plain, "°", 360.0 / juce::MathConstants<double>::pi }),
    fader("laserAngle", "Laser angle", { 1, "°" }),
    toggle("polygonRings", "Hexagonal gates"),
    selector("orbitalCentre", "Orbital centre", suns)
        .help("Select the orbital mass whose attraction the slider edits."),
    fader("sunAWeight", "Attraction", times),

    selector("windZone", "Wind zone", zones)
        .help("Select a wind zone to edit. Zero acceleration disables that zone."),
    toggle("displayWind", "Show wind zones")
        .help("Show or hide the wind rectangles. Acceleration still applies inside hidden zones."),
    fader("wind", "Acceleration", { 2, " m/s²" }),
    fader("windX", "Centre X", metres),
    fader("windY", "Centre Y", metres),
    fader("windWidth", "Width", { 2, " m", 2.0 }),
    fader("windHeight", "Height", { 2, " m", 2.0 }),
    fader("windDirection", "Direction", degrees),
    fader("windPadMix", "Continuous pad", percent),
    fader("windNote1", "Wind MIDI note", wallNoteFormat),
    caption("windNeedsGravity", "Wind acts in the Gravity field."),

    toggle("layerAA", "A / A").help(layerHelp),
    toggle("layerAB", "A / B").help(layerHelp),
    toggle("layerBB", "B / B").help(layerHelp),
    toggle("layerAC", "A / C").help(layerHelp),
    toggle("layerBC", "B / C").help(layerHelp),
    toggle("layerCC", "C / C").help(layerHelp),
    fader("tunnelling", "Wall tunnelling", percent),
    heading("gateRegisters", "GATE REGISTERS"),
    selector("escapeGate", "Escape gate", gates).help("Select an escape gate to edit its register and instrument."),
    fader("innerGateRegister", "Inner gate", semitones),
    fader("middleGateRegister", "Middle gate", semitones),
    fader("outerGateRegister", "Outer gate", semitones),
    choice("innerGateTimbre", "Gate instrument"),

    // Routing
    selector("boundarySide", "Wall or sector", sides),
    choice("sideResponse1", "Wall behaviour"),
    fader("wallNote1", "Wall MIDI note", wallNoteFormat),
    choice("sideMaterial1", "Side material"),
    choice("sideVoicing1", "Wall voicing"),

    button("motionRouting", "Motion / sphere"),
    button("spherePhysics", "Sphere physics"),
    fader("motionBody", "Sphere slot", { 0 }),
    noteFader("bodyEditNote", "Sphere note")
        .help("Set this sphere's base note. Auto derives the pitch from its position and the selected scale."),
    button("applyNote", "Apply sphere note")
        .help("Apply the note to the selected sphere.")
        .posts(ActionKind::editBody, 1),
    choice("motionTarget", "Motion target"),
    toggle("motionCC", "Send motion MIDI CC"),
    fader("motionChannel", "MIDI channel", { 0 }),
    fader("motionCCStart", "First CC", { 0, "", 1.0, fiveControllers }),

    choice("bodyEditMaterial", "Edit material"),
    choice("bodyEditRole", "Edit role"),
    choice("bodyEditLayer", "Collision layer"),
    fader("bodyEditRadius", "Radius", { 2, " m", 1.0, radiusOrKeep }),
    fader("bodyEditCharge", "Electric charge", { 1, "", 1.0, chargeOrKeep }),
    fader("bodyEditMass", "Mass", { 2, " kg", 1.0, massOrKeep }),
    fader("bodyEditRestitution", "Restitution", { 2, "", 1.0, restitutionOrKeep }),
    toggle("glassArpeggio", "Arpeggiate treble sphere"),
    fader("sparkDrum", "Spark drum note", { 0 }),
    button("applyBody", "Apply to sphere").posts(ActionKind::editBody),
};
} // namespace kelmo::particleControls
