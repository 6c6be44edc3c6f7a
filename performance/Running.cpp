// What runs, made ready for a sample rate. Never while a block runs: this takes memory.
#include "performance/Running.h"

#include <algorithm>

namespace kelmo
{
void Running::prepareSound(double sampleRate)
{
    soundBench.prepare(sampleRate);
    guideEffect.prepare(sampleRate);
    guideScope.requestedWindow = 40.0f;
    guideScope.restart(sampleRate, false);
    windPads = {};
    voices.fill({});
    stealTail = filteredOutput = {};
    workshop.silence();

    lookAhead.assign((std::size_t) lookAheadLength(sampleRate), {});
    lookAheadPosition = 0;
    lastingBridge.prepare(sampleRate);
    outputBridge.prepare(sampleRate);
    outputLimiterGain = 1.0f;
}

void Running::reserveFor(double sampleRate)
{
    const std::size_t kept = lookAhead.size(), needed = (std::size_t) lookAheadLength(sampleRate);
    lookAhead.resize(std::max(kept, needed));    // touches the memory: a block has no time for it
    lookAhead.resize(kept);
    guideEffect.reserve(sampleRate);
}
} // namespace kelmo
