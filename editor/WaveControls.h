// Everything that can be set on the Wave Tank's page, apart from what it shares with the other labs.
#pragma once

#include "editor/Controls.h"

namespace kelmo
{
// Lists the controls that belong to the Wave Tank alone, as constant data: the kind of each
// control, its id, its label, and where needed its number format, help and action. WavePage hands
// the table to the editor once, and from then on its layout rows and handlers reach a control by
// its id, so an id changed here must change there too. Buttons with posts() name their action
// here, while most others get an onClick in the page. The pickup faders bear the ids of pickup L,
// but the page attaches them to the parameters of whichever pickup is selected.
inline constexpr ControlRow waveControls[] = {
    // ---- Under the water
    latch("drawTankWall", "Draw"),
    button("clearTankWalls", "Clear barriers").posts(ActionKind::clearTankBarriers),
    latch("measure", "Measure")
        .help("Compare pickup displacement and see when waves are excited, reflected, reinforced or cancelled."),
    button("clearWaves", "Clear waves").posts(ActionKind::clearTank),
    button("excitePair", "Excite pair").posts(ActionKind::excitePair),

    button("tankTab", "Tank"),
    button("surfaceTab", "Surface"),
    button("oscillatorTab", "Osc.").help("Place two synchronized oscillators and compare their interference."),
    button("pickupTab", "Pickups").help("Place pickups and adjust their signal level, pan and crest note."),
    button("waveSoundTab", "Sound"),
    button("waveRoutingTab", "Routing"),

    // ---- Tank
    choice("tank", "Tank geometry"),
    choice("tankWall", "Wall material"),
    choice("waveSource", "Source"),
    choice("waveExperiment", "Experiment"),
    choice("wavePairPhase", "Pair polarity").help("Excite two waves with matching or opposing polarity."),
    fader("wavePairSpread", "Separation", { 2 }),
    latch("dropSpheres", "Drop sphere"),
    fader("dropHeight", "Drop height", { 2, " m" }),
    fader("dropLimit", "Max falling spheres").help("Limit the number of spheres falling at once."),
    fader("plateHz", "Plate frequency", { 0, " Hz" }),
    fader("waveSpeed", "Propagation", percent),
    fader("waveDamp", "Damping", percent),
    fader("dispersion", "Dispersion", percent),
    fader("slitWidth", "Aperture", percent),
    fader("sourceSpeed", "Moving source speed", percent),

    // ---- Surface
    choice("waveView", "Projection"),
    fader("waveTilt", "Camera tilt"),
    fader("waveRelief", "Surface relief"),
    fader("waveContrast", "Wave contrast")
        .help("Bring out weaker ripples and reflections. This only changes the display."),
    toggle("waveContours", "Height contours")
        .help("Trace equal heights on the planar surface to reveal weak reflected waves."),
    toggle("plateSustain", "Hold excitation"),
    toggle("waveGrains", "Chladni grains"),
    button("scatterGrains", "Scatter grains").posts(ActionKind::scatterGrains),
    caption("grainCount", ""),

    // ---- Oscillators
    button("startBurst", "Start burst")
        .help("Clear the current waves and start both oscillators together at their marked positions.")
        .posts(ActionKind::startOscillators),
    button("inPhase", "In phase").help("Set oscillator B to the same phase as A (0 degrees)."),
    button("oppositePhase", "Opposite phase").help("Set oscillator B half a cycle apart from A (180 degrees)."),
    fader("waveOscHz", "Frequency", { 2, " Hz" })
        .help("Oscillations per second of simulation time. Global time scale changes the playback speed."),
    fader("waveOscPhase", "B phase", { 0, "°" }),
    fader("waveOscDuration", "Duration", { 2, " s" })
        .help("Drive duration in simulation seconds. The free waves keep moving afterward."),
    fader("waveOscALevel", "A strength", percent),
    fader("waveOscBLevel", "B strength", percent),

    // ---- Pickups: the faders move the parameters of the chosen one
    selector("chosenPickup", "Selected pickup")
        .help("Select a pickup to edit its level, pan and crest note. L and R are always present."),
    button("addPickup", "Add pickup")
        .help("Add a receiver at its default position. Drag it or double-click the water to place one."),
    button("removePickup", "Remove").help("Remove the selected extra pickup, C or D."),
    fader("pickupLGain", "Signal level", percent),
    fader("pickupLPan", "Signal pan", { 2 }),
    fader("pickupLNote", "Crest MIDI note", { 0, "", 1.0, noteName }),
    button("crestRouting", "Crest event routing")
        .help("Choose a separate sound and MIDI channel for this pickup's crest event."),

    // ---- Sound
    fader("waveEventMix", "Event level"),
    fader("pickupMix", "Pickup level", percent),
    fader("waveSurfaceMix", "Surface audibility")
        .help("Blend in stereo sonification of the movement at the two pickups."),
    fader("wavePitch", "Surface tone (Hz)"),
    fader("waveSensitivity", "Event sensitivity"),
    fader("waveCrest", "Crest threshold")
        .help("Set the minimum positive wave height that triggers a pickup crest event."),
};
} // namespace kelmo
