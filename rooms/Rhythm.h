// Beads on three turning rings strike notes: polyrhythms, claves and patterns that drift apart.
#pragma once

#include "rooms/Room.h"

namespace kelmo
{
inline constexpr const char* rhythmNames[] = { "Polyrhythm", "Son Clave", "Phase drift" };
inline constexpr const char* rhythmExtensions[] = {    // the first leaves the choice to rhythmNames
    "Original pattern", "Euclidean rings", "Melody orbits"
};

inline constexpr const char* rhythmLanes[3][3] = {     // a row for each ring: pulses, note, phase
    { "rhythmDivisionA", "rhythmNoteA", "rhythmPhaseA" },
    { "rhythmDivisionB", "rhythmNoteB", "rhythmPhaseB" },
    { "rhythmDivisionC", "rhythmNoteC", "rhythmPhaseC" },
};
inline constexpr const char* rhythmHits[] = { "rhythmHitsA", "rhythmHitsB", "rhythmHitsC" };
inline constexpr const char* rhythmBeads[] = { "rhythmBeadsA", "rhythmBeadsB", "rhythmBeadsC" };

// The masks hold one bit for each of a ring's 16 places. The notes of the beads follow each ring in the host's list.
inline constexpr ParameterRow rhythmParameters[] = {
    { "rhythmBeadLimit", "Maximum beads per rhythm ring", whole(0, 16, 9) },
    { "rhythmBaseMask", "Primary beads on rhythm rings", whole(0, 7, 7) },
    { "rhythmBeadsA", "Extra bead positions", whole(0, 65535, 0) },
    { "rhythmBeadsB", "Extra bead positions", whole(0, 65535, 0) },
    { "rhythmBeadsC", "Extra bead positions", whole(0, 65535, 0) },

    { "rhythmStyle", "Rhythm pattern", choice(rhythmNames) },
    { "rhythmExtended", "Additional rhythm pattern", choice(rhythmExtensions) },
    { "rhythmBpm", "Free rhythm tempo", number(25.0f, 320.0f, 0.1f, 120.0f) },
    { "rhythmDrift", "Phase-drift rate per lane", number(-0.4f, 0.4f, 0.001f, 0.08f) },
    { "rhythmSync", "Synchronise rhythm to DAW", toggle(false) },
    { "rhythmBars", "Rhythm measures per cycle", whole(1, 8, 1) },
    { "rhythmClave", "Son Clave step mask", whole(0, 65535, 5193) },
    { "rhythmDivisionA", "Ring 1 pulses", whole(1, 24, 4) },
    { "rhythmNoteA", "Ring 1 MIDI note", whole(24, 115, 60) },
    { "rhythmPhaseA", "Ring 1 phase", number(0.0f, 1.0f, 0.001f, 0.0f) },
    { "rhythmHitsA", "Ring 1 Euclidean hits", whole(0, 24, 3) },

    { "rhythmDivisionB", "Ring 2 pulses", whole(1, 24, 5) },
    { "rhythmNoteB", "Ring 2 MIDI note", whole(24, 115, 67) },
    { "rhythmPhaseB", "Ring 2 phase", number(0.0f, 1.0f, 0.001f, 0.0f) },
    { "rhythmHitsB", "Ring 2 Euclidean hits", whole(0, 24, 4) },

    { "rhythmDivisionC", "Ring 3 pulses", whole(1, 24, 1) },
    { "rhythmNoteC", "Ring 3 MIDI note", whole(24, 115, 76) },
    { "rhythmPhaseC", "Ring 3 phase", number(0.0f, 1.0f, 0.001f, 0.0f) },
    { "rhythmHitsC", "Ring 3 Euclidean hits", whole(0, 24, 5) },
};

namespace rhythm
{
struct Room
{
    static constexpr RoomCard card {
        .title = "Rhythm",
        .key = "rhythm",
        .events = { Contact::rhythmStep, Contact::rhythmAlign },
        .observable = { "Outer ring nominal beat rate", "Hz", Timbre::warm },
        .parameters = rhythmParameters,
    };
};
} // namespace rhythm
} // namespace kelmo
