// A host's automation curves move the sound on the very sample they were drawn for, not once a block.
#include "plugin/VstAutomation.h"

#include "plugin/Processor.h"

#include <cmath>
#include <utility>

namespace kelmo
{
bool beginVstAutomation(juce::AudioProcessor* processor, int numSamples)
{
    auto* ours = dynamic_cast<Processor*>(processor);
    if (ours == nullptr)
        return false;
    ours->beginNativeAutomation(numSamples);
    return numSamples > 0;
}

bool appendVstAutomation(juce::AudioProcessor* processor, juce::AudioProcessorParameter* parameter, int offset,
                         float value)
{
    auto* ours = dynamic_cast<Processor*>(processor);
    return ours != nullptr && ours->appendNativeAutomation(parameter, offset, value);
}

void finishVstAutomation(juce::AudioProcessor* processor)
{
    if (auto* ours = dynamic_cast<Processor*>(processor))
        ours->finishNativeAutomation();
}

void Processor::beginNativeAutomation(int blockLength)
{
    automationBlockLength = blockLength;
    automationPointCount = 0;
    // No curve goes on from before a stop of the host, or into an export.
    const bool beginsAnew = interrupted || (isNonRealtime() && !exporting);
    automationBlock += beginsAnew ? 2 : 1;
}

bool Processor::appendNativeAutomation(juce::AudioProcessorParameter* parameter, int offset, float newValue)
{
    if (offset < 0 || offset >= automationBlockLength || automationPointCount == automationPoints.size()
        || !std::isfinite(newValue))
        return false;

    const auto hostIndex = (std::size_t) parameter->getParameterIndex();    // -1 becomes the largest number
    const int place = hostIndex < parameterCount ? placeByHostIndex[hostIndex] : -1;
    // The framework's own parameters, such as its bypass, have indices too.
    if (place < 0 || rangedParameters[(std::size_t) place] != parameter)
        return false;

    const std::uint64_t previousBlock = std::exchange(automatedIn[(std::size_t) place], automationBlock);
    const bool isFirst = previousBlock != automationBlock;
    if (isFirst)
        liveAutomationBase[(std::size_t) place] = curveBegin((std::size_t) place, previousBlock + 1 == automationBlock);
    const float point = curveEnds[(std::size_t) place] = std::clamp(newValue, 0.0f, 1.0f);
    // The points of a parameter come in order. Of a host that goes back, a take could not be read again.
    std::int32_t& upTo = automatedUpTo[(std::size_t) place];
    upTo = isFirst ? offset : std::max(upTo, offset);
    automationPoints[automationPointCount++] = { upTo, (std::uint16_t) place, point, !parameter->isDiscrete() };
    return true;
}

// After its points the framework sets the parameter to the last of them, rounded to its step. A curve that began there
// would jump back with every block. So it goes on from the point itself, unless somebody has moved the parameter since.
float Processor::curveBegin(std::size_t place, bool goesOn) const noexcept
{
    const juce::RangedAudioParameter& parameter = *rangedParameters[place];
    const float latest = latestValue(place), end = curveEnds[place];
    return goesOn && !parameter.isDiscrete() && latest == parameter.convertFrom0to1(end)
               ? parameter.getNormalisableRange().convertFrom0to1(end)
               : latest;
}

void Processor::finishNativeAutomation()
{
    automationBlockLength = 0;
    automationPointCount = 0;
}

void Processor::prepareAutomation(AutomationCursor& cursor, const AutomationPoint* points, std::size_t count,
                                  const std::vector<float>& base) noexcept
{
    cursor.points = points;
    cursor.activeCount = 0;
    if (count == 0)
        return;

    std::fill(cursor.next.begin(), cursor.next.end(), -1);
    std::fill(cursor.segmentStart.begin(), cursor.segmentStart.end(), -1);
    // From the last point to the first, so that each parameter's chain begins with its earliest.
    for (std::size_t i = count; i-- > 0;)
    {
        const std::size_t place = points[i].index;
        if (cursor.next[place] < 0)
        {
            const auto* parameter = rangedParameters[place];
            const auto& range = parameter->getNormalisableRange();
            cursor.active[cursor.activeCount++] = points[i].index;
            cursor.current[place] = std::clamp(range.convertTo0to1(base[place]), 0.0f, 1.0f);
            cursor.snaps[place] = dynamic_cast<const juce::AudioParameterFloat*>(parameter) == nullptr;
            values[place] = base[place];
        }
        cursor.link[i] = cursor.next[place];
        cursor.next[place] = (std::int32_t) i;
    }
}

int Processor::applyAutomation(AutomationCursor& cursor, int position, int limit) noexcept
{
    int end = limit;
    // A parameter leaves with its last point: one point for each of 2,000 and a single ramp would fill a block's time.
    for (std::size_t i = 0, count = std::exchange(cursor.activeCount, 0); i < count; ++i)
    {
        const std::size_t place = cursor.active[i];
        const float normalised = cursor.advance(place, position, end);
        const auto* parameter = rangedParameters[place];
        // A float's range alone leaves out its step grid, so that a ramp stays smooth.
        values[place] = cursor.snaps[place] != 0 ? parameter->convertFrom0to1(normalised)
                                                 : parameter->getNormalisableRange().convertFrom0to1(normalised);
        if (cursor.next[place] >= 0)
            cursor.active[cursor.activeCount++] = cursor.active[i];
    }
    return end;
}
} // namespace kelmo
