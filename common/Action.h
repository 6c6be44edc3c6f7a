// What the player does with the mouse reaches the simulations as small commands, on the audio thread.
#pragma once

#include "common/Vec.h"

#include <cstdint>

namespace kelmo
{
// Takes store these by number: append, never reorder.
enum class ActionKind : std::int32_t
{
    dropBall, addBody, grabBody, moveBody, throwBody, restartScene,
    excite, exciteInverted, excitePair, clearTank, addTankBarrier, clearTankBarriers,
    addBarrier, clearBarriers, savePose, recallPose, startRewind, stopRewind, editBody, addBarrierOfKind,
    dropWaveSphere, drawBarrier, drawTankBarrier, showForces, workshopGesture, scatterGrains, eraseBody,
    takeWaveSphere, clearSoundKeys, startPulse, startOscillators,
    launchThreeBody, launchSpectrometer, seedIsing, launchElectrostatic,
    count
};

struct Action
{
    ActionKind kind = ActionKind::dropBall;
    Vec p {};                      // mostly a place in the simulation
    std::int32_t argument = 0;     // a body, a slot, a flag
    Vec q {};
    bool isStep = false;           // of a drag: a full queue may lose it, as the next follows soon. Not in takes
};

inline constexpr int actionCapacity = 512;    // that one block can take in, live or from a take
} // namespace kelmo
