// Everything that can be set on the Sound Waves page, and where it stands in the control column.
#pragma once

#include "editor/Controls.h"
#include "sound/SoundParameters.h"

namespace kelmo::soundControls
{
// The position counts, not the name: a demonstration is inserted at the same place here and in
// soundWaves::presets.
inline constexpr const char* demoNames[] = {
    "Single sine", "Slow beats", "Phase cancellation", "Harmonic stack", "Pulse and triangle"
};
// Compares only how many there are. Two names in the wrong order would still compile.
static_assert(std::size(demoNames) == std::size(soundWaves::presets));
// Taken from the chords themselves, so a new chord appears in the menu without a change here.
inline constexpr auto chordNames = namesOf(soundWaves::chords);

// By the numbers of guideEffects::Type and of guideEffects::windows.
inline constexpr MenuGroup effectMenu[] = {
    { nullptr, { 0 } },
    { "Time & space", { 1, 2, 19 } },
    { "Distortion", { 3, 4, 5, 9, 10, 11, 12, 13 } },
    { "Digital & lo-fi", { 14, 15, 16 } },
    { "Modulation", { 6, 7, 8, 17, 18 } },
    { "Filter & dynamics", { 20, 21 } },
};
// The numbers pick the window and their sequence here sets only the order in the menu. Each number
// from 0 to 11 occurs once, as 0 to 21 do in effectMenu; a window or effect added to guideEffects
// cannot be chosen until its number is entered.
inline constexpr MenuGroup windowMenu[] = { { nullptr, { 5, 6, 7, 0, 8, 1, 9, 2, 10, 3, 11, 4 } } };

// Shared by "soundPitchLock" and "guidePitchLock", which are two controls with one label, one for
// each lab.
inline constexpr const char* pitchLockHelp =
    "Keep the pitch of the notes you play when you change Global time scale. Unkeyed tones and waveguide travel times "
    "still follow the time scale.";
inline constexpr const char* materialHelp =
    "Choose the panel's material. Its colour and reflected energy change in the waveguide.";

// The layouts below refer to these rows by id, so a renamed id has to be changed there too. Some
// controls stand in more than one layout: "soundAShape" in layerRows and effectRows, "sendPulse"
// and "soundEchoOnly" in obstacleRows and effectFoot. As each is a single control with a single
// place, layouts that share one cannot be on screen together. "soundAOn" is the switch of Layer A,
// labelled as the source of the tube.
inline constexpr ControlRow controls[] = {
    button("oscilloscope", "Oscilloscope").help("Compare five layers, build chords and view their sum."),
    button("waveguide", "Waveguide")
        .help("Observe one source and listen to its reflections from movable obstacles."),
    toggle("soundListen", "Listen")
        .help("Listen continuously without holding a MIDI key. MIDI keys also play the layers when Listen is off."),

    // ---- Oscilloscope
    toggle("soundPlayKeys", "Play keys")
        .help("Play up to five individual notes with Layer A's waveform. Turn off to transpose the current layer mix "
              "with one MIDI key."),
    toggle("soundPitchLock", "Lock MIDI pitch").help(pitchLockHelp),
    latch("soundOverlay", "Overlay")
        .help("Overlay the five individual traces on the sum to compare their shapes and phase."),
    fader("soundWindow", "Time window", { 1, " ms" }),
    selector("soundDemo", "Sound Waves demonstration", demoNames)
        .help("Load an example. Slow Beats uses two nearby frequencies, and Phase Cancellation uses equal waves in "
              "opposition."),
    selector("chordRoot", "Chord root", rootNames)
        .help("Choose the chord's root. Hold a MIDI key to transpose the chord."),
    selector("chordType", "Chord type", chordNames)
        .help("Load a chord into the layers. Choose Listen or play a MIDI key to hear it."),
    button("layerA", "A"),
    button("layerB", "B"),
    button("layerC", "C"),
    button("layerD", "D"),
    button("layerE", "E"),

    // ---- The chosen layer
    choice("soundAShape", "Waveform"),
    fader("soundAHz", "Frequency", { 1, " Hz" }),
    fader("soundALevel", "Amplitude", percent),
    fader("soundAPhase", "Phase", { Format::plain, "°" }),
    fader("soundADuty", "Pulse width", percent),

    // ---- Waveguide
    toggle("guidePitchLock", "Lock MIDI pitch").help(pitchLockHelp),
    toggle("soundAOn", "Source").help("Turn the waveguide source on or off. This is Layer A in the oscilloscope."),
    latch("soundEffects", "Effects")
        .help("Open the effects controls and compare the microphone signal with the processed output."),
    fader("soundReflect", "Custom reflection", { 2 })
        .help("Signed pressure reflection for panels set to Custom. Negative values invert the reflected pressure."),
    choice("soundObstacleMaterialA", "Panel A material").help(materialHelp),
    choice("soundObstacleMaterialB", "Panel B material").help(materialHelp),
    button("sendPulse", "Send pulse").help("Send a short pulse through the waveguide and the selected effect."),
    toggle("soundEchoOnly", "Reflections only")
        .help("Listen to the reflected paths at the microphone with the direct signal muted."),
    toggle("soundMultiReflect", "Repeat bounces")
        .help("Let sound bounce between both panels, up to six reflections per path."),

    // ---- Its effect
    expandedChoice("guideFxType", "Effect", "guideFxAdditional", effectMenu),
    expandedChoice("guideFxWindow", "Scope window", "guideFxTimebase", windowMenu)
        .help("Set the captured time span from 1 ms to 2 s. Narrow windows show individual samples."),
    choice("soundGuideKeys", "MIDI keyboard")
        .help("Play up to five notes through the waveguide and effect, or use the last note to control the source "
              "pitch."),
    fader("guideFxMix", "Wet mix", { Format::plain, "%" }),
    toggle("guideFxDry", "Dry monitor")
        .help("Compare with the microphone input. The effect keeps processing, so switching back preserves its tail "
              "and settings."),
};

// In the order of the layers, so the index of a button is the index of its layer: "layerC" is 2.
inline constexpr const char* layerButtons[] = { "layerA", "layerB", "layerC", "layerD", "layerE" };
// Another layer in the sound stops the build here until it has its button, which also needs a row
// in controls and a place in oscilloscopeRows.
static_assert(std::size(layerButtons) == soundWaves::layerCount);

// ---- The control column

inline constexpr LayoutRow viewRows[] = { { 29, { "oscilloscope", "waveguide" } }, { 8 } };
// Takes 99 of the height: 27 + 5 + 27 + 7 + 26 + 7. The last 7 keeps the layer buttons off
// whatever comes next.
inline constexpr LayoutRow oscilloscopeRows[] = {
    { 27, { "soundDemo" } },
    { 5 },
    { 27, { { "chordRoot", 57 }, "chordType" }, nullptr, 6 },
    { 7 },
    { 26, { "layerA", "layerB", "layerC", "layerD", "layerE" }, nullptr, 4 },
    { 7 },
};
// Has no gap at either end, unlike oscilloscopeRows, and takes 38 + 5 + 28 = 71.
inline constexpr LayoutRow oscilloscopeFoot[] = {
    { 38, { "soundWindow" } },
    { 5 },
    { 28, { "soundPlayKeys", "soundOverlay" } },
};
// One set of faders for whichever layer is chosen, 214 high with the gap below the waveform. The
// ids say A, though the rows stand for the chosen layer.
inline constexpr LayoutRow layerRows[] = {
    { 46, { "soundAShape" } }, { 8 },
    { 40, { "soundAHz" } },
    { 40, { "soundALevel" } },
    { 40, { "soundAPhase" } },
    { 40, { "soundADuty" } },
};
inline constexpr LayoutRow guideRows[] = { { 27, { "soundAOn", "soundEffects" } }, { 6 } };
// For the tube with its panels; takes 154. The custom reflection stands above the two materials
// because it applies only to a panel set to Custom.
inline constexpr LayoutRow obstacleRows[] = {
    { 38, { "soundReflect" } },
    { 44, { "soundObstacleMaterialA", "soundObstacleMaterialB" }, nullptr, 6 },
    { 8 },
    { 29, { "sendPulse" } },
    { 6 },
    { 29, { "soundEchoOnly", "soundMultiReflect" } },
};
// The waveform of the source appears again here, since layerRows is not part of this view. Three
// rows of 44 with a gap of 4 after each make 144.
inline constexpr LayoutRow effectRows[] = {
    { 44, { "guideFxType" } }, { 4 },
    { 44, { "soundAShape" } }, { 4 },
    { 44, { "soundGuideKeys", "guideFxWindow" }, nullptr, 6 }, { 4 },
};
inline constexpr LayoutRow mixRows[] = { { 36, { "guideFxMix" } } };
// Brings its gap of 8 along at the top, because mixRows ends without one. Left out as a whole, it
// leaves no empty space behind.
inline constexpr LayoutRow dryRows[] = { { 8 }, { 26, { "guideFxDry" } } };
// The same two controls as in obstacleRows, side by side here to save height.
inline constexpr LayoutRow effectFoot[] = { { 29, { "sendPulse", "soundEchoOnly" } } };
} // namespace kelmo::soundControls
