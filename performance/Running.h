// What time, keys and events change on the audio thread, by subject.
#pragma once

#include "common/Lab.h"
#include "sound/Bridge.h"
#include "sound/GuideEffects.h"
#include "sound/Keys.h"
#include "sound/SoundBench.h"
#include "sound/Voices.h"
#include "sound/WavePickups.h"
#include "sound/WindPads.h"
#include "workshop/Workshop.h"
#include "world/PastWorlds.h"
#include "world/ProjectState.h"

#include <array>
#include <cmath>
#include <vector>

namespace kelmo
{
struct ChamberState
{
    struct WorldPose
    {
        World world;
        bool used = false;
        double phase = 0.0;        // the world's clock: as worldPhase, stepsSinceCopy
        int stepsSinceCopy = 0;    // and bulletTimeSamples
        int bulletTimeSamples = 0;

        bool fits(Scene scene) const noexcept { return used && world.scene == scene; }
    };

    Controls controls;
    World world;
    double worldPhase = 0.0;      // share of a step
    int stepsSinceCopy = 0;       // 0 to 5
    int bulletTimeSamples = 0;    // of automatic slow motion that are left
    bool rewinding = false;
    PastWorlds pastWorlds;
    std::array<WorldPose, 3> poseWorlds;
};

struct TankState
{
    TankShape tankShape = TankShape::ellipse;
    WaveExperiment tankExperiment = WaveExperiment::openTank;
    WaveLab waveLab;
    WaveSurface waveSurface {};
    WaveSpheres waveSpheres {};
    double sphereClock = 0.0;       // these three: shares of a step
    double visualGridPhase = 0.0;
    double audioGridPhase = 0.0;
    std::array<PickupFilter, WaveLab::pickupCount> pickupFilters {};
    PickupSound previousPickups;    // the last two steps of the audio grid
    PickupSound currentPickups;
    double surfacePhase = 0.0;      // of the tone of the moving surface, turns
    WavePoses wavePoses;            // the editor reads them under the callback lock
};

struct SoundPageState
{
    soundWaves::Settings soundSettings;
    SoundBench soundBench;
    guideEffects::Engine guideEffect;
    guideEffects::ScopeCapture guideScope;
};

struct NotesState
{
    std::array<Voice, voiceCount> voices;
    std::array<PendingEvent, maxPendingEvents> pendingEvents;
    std::size_t pendingEventCount = 0;
    std::array<ArpeggioNote, maxArpeggios> arpeggios;
    std::size_t arpeggioCount = 0;
    std::array<std::int64_t, (std::size_t) Contact::count> nextStrikeAt {};    // when a type may sound again
    HeldInputNotes heldInputNotes {};
    HeldOutputNotes heldOutputNotes {};
    std::int64_t nextNoteOffAt = noNoteOff;                                    // on the sample clock; noNoteOff: none sounds
    std::array<int, 5> motionCCLast { -1, -1, -1, -1, -1 };
    std::array<int, 3> motionCCRoute {};                                       // channel, first controller, body of those values
    bool releaseOutputNotes = false;                                           // at the next frame
};

struct MixState
{
    WindPads windPads {};
    GainRamp masterGain, motionGain, pickupGain;
    struct LastingSounds
    {
        Stereo pads, tone;
        bool cut = false;             // one of them does not go on from where it was
    };
    std::vector<LastingSounds> lookAhead;
    std::size_t lookAheadPosition = 0;
    float outputLimiterGain = 1.0f;
    float pickupLimiterGain = 1.0f;
    Stereo stealTail;                 // what stolen voices left behind
    Stereo filteredOutput;            // memory of the filter that a body's motion moves
    Bridge<Stereo> lastingBridge;     // of the sounds without a beginning: what cuts only them leaves the notes alone
    Bridge<Stereo> outputBridge;      // of everything, before the limiter
    std::int64_t nextRepairAt = 0;    // on the sample clock
};

// All of it in one record that copies as a whole: a take begins with such a copy, and plays the same again. Whatever is
// missing here drifts in a replay.
struct Running : ChamberState, TankState, SoundPageState, NotesState, MixState
{
    Lab lab = Lab::particles;        // the open one; parameters that open another are followed with the next frame
    Workshop workshop;

    std::int64_t sampleClock = 0;    // samples since prepareToPlay
    bool clockRunning = false;
    double expectedPpq = 0.0;        // where the next block begins if the song goes on
    int quantizeMode = 0;

    // Everything that sounds gets what the sample rate asks for, and is silent. Takes all memory.
    void prepareSound(double sampleRate);
    // Room for a copy of another one that plays at this rate. Keeps what it has.
    void reserveFor(double sampleRate);
};
inline int lookAheadLength(double sampleRate) noexcept { return (int) std::ceil(0.5 * sampleRate); }    // samples
} // namespace kelmo
