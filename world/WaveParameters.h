// What a player can set in the Wave Tank: the water and its walls, what stirs it, and where one listens.
#pragma once

#include "common/ParameterRow.h"
#include "world/ParticleParameters.h"
#include "world/WaveLab.h"
#include "world/WaveSurface.h"

namespace kelmo
{
// Lays out the controls of the Wave Tank as tables fixed at compile time. waveParameters holds a
// row for each control with its id, its title and its range or choices, and the arrays of names
// feed the choice rows. The id tables repeat some of those ids, grouped by pickup and by
// oscillator, so that a control can be reached by index instead of by its text. Only the spelling
// ties the two together: an id changed in a row must change in its table too, and the compiler
// won't notice a mismatch.
inline constexpr const char* tankNames[] = { "Square", "Circle", "Ellipse", "Pentagon", "Hexagon" };
// Same order as the exciters' lifetimes in WaveSources.cpp: the sine burst comes second with 96
// steps, the moving tone fourth with 195. Move a name here and the order there no longer agrees
// with it.
inline constexpr const char* exciterNames[] = { "Water drop", "Sine burst", "Pulse", "Moving tone" };
// The plate is the odd one out. With it the water stands still, a drop only adds to the plate's
// drive, and the oscillators are refused.
inline constexpr const char* waveExperimentNames[] = {
    "Open tank", "Single slit", "Double slit", "Refraction", "Solid barrier", "Chladni plate"
};
inline constexpr const char* waveViewNames[] = { "Planar", "Beads" };
inline constexpr const char* pairPhaseNames[] = { "In phase", "Opposite phase" };

// The row number is the pickup's number everywhere: its bit in pickupMask, its place in
// WaveLab::pickups and its default note. L is bit 0, R bit 1, C bit 2 and D bit 3, so a mask of 5
// listens at L and C, and 15 at all four. The last string of a row is a label, not an id. If
// pickupCount grew without a new row here, the strings of that row would be null pointers.
inline constexpr const char* pickupParameters[WaveLab::pickupCount][6] = {   // X, Y, level, pan, crest note; the letter
    { "pickupLX", "pickupLY", "pickupLGain", "pickupLPan", "pickupLNote", "L" },
    { "pickupRX", "pickupRY", "pickupRGain", "pickupRPan", "pickupRNote", "R" },
    { "pickupCX", "pickupCY", "pickupCGain", "pickupCPan", "pickupCNote", "C" },
    { "pickupDX", "pickupDY", "pickupDGain", "pickupDPan", "pickupDNote", "D" },
};
// Kept apart from the oscillators' own ids because A and B have these three in common.
// WaveLab::exciteOscillator clamps frequency, phase and duration to the same ranges as the rows
// below, so a wider range here has no effect until the clamps there are widened as well.
inline constexpr const char* waveBurstIds[] = { "waveOscHz", "waveOscPhase", "waveOscDuration" };
// First index: 0 for A, 1 for B. A level of 0 switches an oscillator off, since exciteOscillator
// launches nothing for it.
inline constexpr const char* waveOscillatorIds[2][3] = {
    { "waveOscAX", "waveOscAY", "waveOscALevel" },
    { "waveOscBX", "waveOscBY", "waveOscBLevel" },
};

// The corner has negative coordinates and the middle of the tank is 0, so the changed sign gives
// half the width, and positions run from -tankX to tankX. This bounds the rectangle of the grid,
// not the outline of the chosen tank: a position within the range can still lie outside a circle
// or behind a barrier, where WaveLab::canExcite turns a source away.
inline constexpr float tankX = -WaveLab::corner.x;   // from the middle of the tank to its sides
inline constexpr float tankY = -WaveLab::corner.y;

// In the host's order; a blank line marks where it lists controls of other subjects in between.
inline constexpr ParameterRow waveParameters[] = {
    { "tank", "Tank geometry", choice(tankNames, 2) },
    { "tankWall", "Tank wall material", choice(materialNames, 2) },
    { "waveSource", "Wave source", choice(exciterNames) },
    { "waveSpeed", "Wave speed", number(0.0f, 1.0f, 0.01f, 0.71f) },
    { "waveDamp", "Wave damping", number(0.0f, 1.0f, 0.01f, 0.18f) },
    { "pickupMix", "Wave pickup level", number(0.0f, 1.0f, 0.01f, 0.34f) },

    { "waveExperiment", "Wave experiment", choice(waveExperimentNames) },
    { "pickupMask", "Active wave pickups", whole(WaveLab::stereoPickups, 15, WaveLab::stereoPickups) },
    { "pickupLX", "Pickup L X", number(-tankX, tankX, 0.001f, -1.25f) },
    { "pickupLY", "Pickup L Y", number(-tankY, tankY, 0.001f, 0.75f) },
    { "pickupLGain", "Pickup L level", number(0.0f, 1.0f, 0.01f, 1.0f) },
    { "pickupLPan", "Pickup L pan", number(-1.0f, 1.0f, 0.01f, -1.0f) },
    { "pickupLNote", "Pickup L crest note", whole(24, 108, WaveSurface::defaultNotes[0]) },
    { "pickupRX", "Pickup R X", number(-tankX, tankX, 0.001f, 1.1f) },
    { "pickupRY", "Pickup R Y", number(-tankY, tankY, 0.001f, -0.54f) },
    { "pickupRGain", "Pickup R level", number(0.0f, 1.0f, 0.01f, 1.0f) },
    { "pickupRPan", "Pickup R pan", number(-1.0f, 1.0f, 0.01f, 1.0f) },
    { "pickupRNote", "Pickup R crest note", whole(24, 108, WaveSurface::defaultNotes[1]) },
    { "pickupCX", "Pickup C X", number(-tankX, tankX, 0.001f, -2.12f) },
    { "pickupCY", "Pickup C Y", number(-tankY, tankY, 0.001f, -0.92f) },
    { "pickupCGain", "Pickup C level", number(0.0f, 1.0f, 0.01f, 0.7f) },
    { "pickupCPan", "Pickup C pan", number(-1.0f, 1.0f, 0.01f, -0.35f) },
    { "pickupCNote", "Pickup C crest note", whole(24, 108, WaveSurface::defaultNotes[2]) },
    { "pickupDX", "Pickup D X", number(-tankX, tankX, 0.001f, 2.1f) },
    { "pickupDY", "Pickup D Y", number(-tankY, tankY, 0.001f, 0.94f) },
    { "pickupDGain", "Pickup D level", number(0.0f, 1.0f, 0.01f, 0.7f) },
    { "pickupDPan", "Pickup D pan", number(-1.0f, 1.0f, 0.01f, 0.35f) },
    { "pickupDNote", "Pickup D crest note", whole(24, 108, WaveSurface::defaultNotes[3]) },

    { "plateHz", "Plate drive frequency", number(50.0f, 540.0f, 1.0f, 150.0f) },

    { "slitWidth", "Aperture width", number(0.55f, 1.85f, 0.01f, 1.0f) },
    { "dispersion", "Wave dispersion", number(0.0f, 1.0f, 0.01f, 0.0f) },

    { "sourceSpeed", "Moving source speed", number(0.0f, 0.94f, 0.01f, 0.56f) },

    { "dropHeight", "Wave sphere release height", number(0.18f, 3.0f, 0.01f, 1.2f) },

    { "dropLimit", "Maximum falling spheres in the Wave Tank", whole(0, 12, 3) },
    { "waveEventMix", "Wave event level", number(0.0f, 1.0f, 0.01f, 1.0f) },
    { "waveSurfaceMix", "Audible surface movement", number(0.0f, 1.0f, 0.01f, 0.72f) },
    { "wavePitch", "Surface pickup carrier (Hz)", number(65.0f, 650.0f, 1.0f, 132.0f) },
    { "waveSensitivity", "Wave event sensitivity", number(0.2f, 3.0f, 0.01f, 1.0f) },
    { "waveCrest", "Pickup crest threshold", number(0.006f, 0.3f, 0.001f, 0.043f) },

    { "waveView", "Wave surface view", choice(waveViewNames) },
    { "wavePairPhase", "Wave pair polarity", choice(pairPhaseNames) },
    { "wavePairSpread", "Wave pair separation", number(0.5f, 6.0f, 0.01f, 2.93f) },
    { "waveGrains", "Chladni grains", toggle(false) },
    { "plateSustain", "Hold Chladni excitation", toggle(false) },

    { "waveTilt", "Wave camera tilt", number(0.0f, 68.0f, 0.1f, 37.0f) },
    { "waveRelief", "Wave surface relief", number(0.18f, 2.0f, 0.01f, 0.95f) },
    { "waveContrast", "Wave display contrast", number(0.35f, 3.0f, 0.01f, 1.0f) },
    { "waveContours", "Wave height contours", toggle(true) },

    { "waveOscAX", "Wave oscillator A X", number(-tankX, tankX, 0.005f, -1.45f) },
    { "waveOscAY", "Wave oscillator A Y", number(-tankY, tankY, 0.005f, 0.0f) },
    { "waveOscALevel", "Wave oscillator A strength", number(0.0f, 1.0f, 0.01f, 0.75f) },
    { "waveOscBX", "Wave oscillator B X", number(-tankX, tankX, 0.005f, 1.45f) },
    { "waveOscBY", "Wave oscillator B Y", number(-tankY, tankY, 0.005f, 0.0f) },
    { "waveOscBLevel", "Wave oscillator B strength", number(0.0f, 1.0f, 0.01f, 0.75f) },
    { "waveOscHz", "Wave oscillator frequency", number(1.0f, 8.0f, 0.01f, 3.0f) },
    { "waveOscPhase", "Wave oscillator B phase", number(-180.0f, 180.0f, 1.0f, 0.0f) },
    { "waveOscDuration", "Wave oscillator burst duration", number(0.25f, 4.0f, 0.01f, 2.0f) },
};
} // namespace kelmo
