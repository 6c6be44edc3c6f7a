// How the effect scope sums up the sound, a short stretch to each of its points.
#include "sound/GuideScope.h"

#include <algorithm>
#include <cmath>

namespace kelmo::guideEffects
{
void ScopeCapture::restart(double sampleRate, bool singleSweep) noexcept
{
    const double samples = std::max(std::round(requestedWindow * sampleRate * 0.001), 1.0);
    scope.points.fill({});    // not the scope as a whole: a temporary of its size is too much for an audio thread
    scope.writeIndex = 0;
    scope.complete = false;
    scope.pointCount = (std::int32_t) std::min(samples, (double) scope.points.size());
    scope.window = (float) (samples * 1000.0 / sampleRate);
    samplesPerPoint = samples / scope.pointCount;
    pointPhase = 0.0;
    pointOpen = false;
    remaining = singleSweep ? scope.pointCount : 0;
    refresh = 0;
    refreshLength = (std::int32_t) (sampleRate / 30.0);
}

bool ScopeCapture::add(float input, float output) noexcept
{
    if (scope.complete)
        return false;
    const float difference = output - input;
    if (!pointOpen)
        point = { input, input, output, output, difference, difference, input, output };
    const auto widen = [](float& low, float& high, float value)
    {
        low = std::min(low, value);
        high = std::max(high, value);
    };
    widen(point.inputLow, point.inputHigh, input);
    widen(point.outputLow, point.outputHigh, output);
    widen(point.differenceLow, point.differenceHigh, difference);
    pointOpen = true;

    pointPhase += 1.0;
    if (pointPhase + 1.0e-9 >= samplesPerPoint)
        closePoint();
    if (++refresh >= refreshLength)
        refresh = 0;
    return refresh == 0 || scope.complete;
}

void ScopeCapture::closePoint() noexcept
{
    scope.points[(std::size_t) scope.writeIndex] = point;
    scope.writeIndex = (scope.writeIndex + 1) % scope.pointCount;
    pointPhase = std::max(pointPhase - samplesPerPoint, 0.0);
    pointOpen = false;
    if (remaining > 0)
        scope.complete = --remaining == 0;
}
} // namespace kelmo::guideEffects
