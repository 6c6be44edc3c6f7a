// Beads on three turning rings strike notes: polyrhythms, claves and patterns that drift apart.
#pragma once

#include "rooms/Room.h"

#include <array>
#include <cstdint>

namespace kelmo::rhythm
{
inline constexpr const char* patternNames[] = { "Polyrhythm", "Son Clave", "Phase drift" };
inline constexpr const char* otherPatternNames[] = {    // the first leaves the choice to patternNames
    "Original pattern", "Euclidean rings", "Melody orbits"
};
enum class Pattern : std::int32_t { polyrhythm, clave, drift, euclidean, melody };    // both lists, one behind the other

// A row for each ring, from the outside in.
inline constexpr const char* ringIds[3][4] = {          // pulses, note, phase, hits
    { "rhythmDivisionA", "rhythmNoteA", "rhythmPhaseA", "rhythmHitsA" },
    { "rhythmDivisionB", "rhythmNoteB", "rhythmPhaseB", "rhythmHitsB" },
    { "rhythmDivisionC", "rhythmNoteC", "rhythmPhaseC", "rhythmHitsC" },
};
inline constexpr const char* beadIds[] = { "rhythmBeadsA", "rhythmBeadsB", "rhythmBeadsC" };

// The masks hold one bit for each of a ring's 16 places. The notes of the beads follow each ring in the host's list.
inline constexpr ParameterRow parameters[] = {
    { "rhythmBeadLimit", "Maximum beads per rhythm ring", whole(0, 16, 9) },
    { "rhythmBaseMask", "Primary beads on rhythm rings", whole(0, 7, 7) },
    { "rhythmBeadsA", "Extra bead positions", whole(0, 65535, 0) },
    { "rhythmBeadsB", "Extra bead positions", whole(0, 65535, 0) },
    { "rhythmBeadsC", "Extra bead positions", whole(0, 65535, 0) },

    { "rhythmStyle", "Rhythm pattern", choice(patternNames) },
    { "rhythmExtended", "Additional rhythm pattern", choice(otherPatternNames) },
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

struct Ring
{
    std::int32_t division = 1;             // pulses in a turn, where the pattern leaves them to the player
    std::int32_t note = 60;
    float phase = 0.0f;                    // turns
    std::int32_t hits = 0;                 // pulses that sound, of the Euclidean rings
    std::int32_t beads = 0;                // a bit for each of 16 places; 0 is the hand, which has a mask of its own
    std::array<std::int32_t, 16> beadNotes {};    // of "Melody orbits"; 0: the ring's note
};

struct Settings
{
    Pattern pattern = Pattern::polyrhythm;
    std::array<Ring, 3> rings;
    std::int32_t hands = 7;                // a bit for each ring whose hand strikes
    std::int32_t clave = 0;                // a bit for each of 16 steps
    std::int32_t bars = 1;                 // in a turn
    std::int32_t beadLimit = 16;           // on one ring, with its hand
    float bpm = 120.0f;                    // without a host to follow
    float drift = 0.0f;                    // how much faster each ring is than the one around it, in "Phase drift"
    bool sync = false;                     // follows the host

    int pulses(int ring) const noexcept;                    // in a turn
    bool sounds(int ring, int pulse) const noexcept;
    int beadNote(int ring, int bead) const noexcept;
    double speed(int ring) const noexcept { return pattern == Pattern::drift ? 1.0 + ring * (double) drift : 1.0; }
    bool hasHand(int ring) const noexcept { return (hands >> ring & 1) != 0; }
};

struct State
{
    static constexpr double never = -1.0e6;

    double position = 0.0;                 // turns since the start
    double hostPosition = 0.0;             // the same by the host's song, at the last sample that followed it
    bool synced = false;                   // that was the sample before
    std::array<double, 3> lastHits { never, never, never };    // positions
    double lastAlignment = never;
};

inline constexpr float radii[] = { 2.52f, 1.76f, 0.96f };      // of the rings, in the room's units
Vec onRing(int ring, double turns);                            // 0 at the top, and on clockwise

struct Picture
{
    Settings settings;
    std::array<float, 3> hands;            // turns from the top
};

struct Room
{
    static constexpr RoomCard card {
        .title = "Rhythm",
        .key = "rhythm",
        .events = { Contact::rhythmStep, Contact::rhythmAlign },
        .observable = { "Outer ring nominal beat rate", "Hz", Timbre::warm },
        .parameters = parameters,
    };
    static constexpr bool goesOn = true;
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset() { state = {}; }
    void press(const Key&, Impacts&);
    void advance(const Tick&, Impacts&);
    Reading measure() const;
    Picture picture() const;

    Settings settings;
    State state;

private:
    double handOf(int ring) const noexcept;                 // turns from the top
    struct Stride
    {
        double from, length;               // turns; 0 long while they stand still
    };
    Stride move(const Tick&);
    int strikeRing(int ring, double before, Impacts&);
    void align(double window, int root, Impacts&);

    // By ring, the phase that would have its hand as far as it has come: above the set one after that was turned back.
    std::array<double, 3> furthest {};
};
} // namespace kelmo::rhythm
