// Where a host's curve begins, and which of its points count.
#include "plugin/HostCurves.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace kelmo
{
namespace
{
// After its points the framework sets the parameter to the last of them, rounded to its step. A curve that began there
// would jump back with every block. So it goes on from the point itself, unless somebody has moved the parameter since.
float startOf(const juce::RangedAudioParameter& parameter, float latest, float lastPoint) noexcept
{
    return !parameter.isDiscrete() && latest == parameter.convertFrom0to1(lastPoint)
               ? parameter.getNormalisableRange().convertFrom0to1(lastPoint)
               : latest;
}
} // namespace

HostCurves::HostCurves(std::size_t parameterCount)
    : collected(longestAutomation), curves(parameterCount), starts(parameterCount)
{
}

void HostCurves::begin(int length, bool anew) noexcept
{
    blockLength = length;
    count = 0;
    if (length > 0)    // an empty call between two blocks ends no curve
        block += anew ? 2 : 1;
}

bool HostCurves::add(std::size_t place, const juce::RangedAudioParameter& parameter, float latest, int offset,
                     float value) noexcept
{
    // Some hosts draw each block's curve up to the first sample of the next.
    const bool endsBlock = offset == blockLength && !parameter.isDiscrete();
    offset -= endsBlock ? 1 : 0;
    if (offset < 0 || offset >= blockLength || count == collected.size() || !std::isfinite(value))
        return false;

    Curve& curve = curves[place];
    if (endsBlock && curve.block == block && curve.end == value)
        return true;    // a flat line: a ramp would cut the block into frames of one sample for nothing
    const std::uint64_t previousBlock = std::exchange(curve.block, block);
    const bool isFirst = previousBlock != block;
    if (isFirst)
        starts[place] = previousBlock + 1 == block ? startOf(parameter, latest, curve.end) : latest;
    curve.end = std::clamp(value, 0.0f, 1.0f);
    // The points of a parameter come in order. Of a host that goes back, a take could not be read again.
    curve.upTo = isFirst ? offset : std::max(curve.upTo, offset);
    collected[count++] = { curve.upTo, (std::uint16_t) place, curve.end, !parameter.isDiscrete() };
    return true;
}
} // namespace kelmo
