// A host's automation curves move the sound on the very sample they were drawn for, not once a block.
#include "plugin/VstAutomation.h"

#include "plugin/Processor.h"

#include <algorithm>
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
    // No curve goes on from before a stop of the host, or into an export.
    hostCurves.begin(blockLength, interrupted || exportBegins());
}

bool Processor::appendNativeAutomation(juce::AudioProcessorParameter* parameter, int offset, float newValue)
{
    const auto hostIndex = (std::size_t) parameter->getParameterIndex();    // -1 becomes the largest number
    const int cachedPlace = hostIndex < parameterCount ? placeByHostIndex[hostIndex] : -1;
    const auto place = (std::size_t) cachedPlace;
    // The framework's own parameters, such as its bypass, have indices too.
    if (cachedPlace < 0 || rangedParameters[place] != parameter)
        return false;
    const float latest = latestValue(place);
    return hostCurves.add(place, *rangedParameters[place], keepsCurve(place, latest) ? values[place] : latest, offset,
                          newValue);
}

void Processor::finishNativeAutomation() { hostCurves.end(); }

void Processor::prepareAutomation(std::span<const AutomationPoint> points, std::span<const float> base) noexcept
{
    automation.points = points.data();
    automation.activeCount = 0;
    if (points.empty())
        return;

    std::fill(automation.next.begin(), automation.next.end(), -1);
    std::fill(automation.segmentStart.begin(), automation.segmentStart.end(), -1);
    // From the last point to the first, so that each parameter's chain begins with its earliest.
    for (std::size_t i = points.size(); i-- > 0;)
    {
        const std::size_t place = points[i].index;
        if (automation.next[place] < 0)
        {
            const auto* parameter = rangedParameters[place];
            const auto& range = parameter->getNormalisableRange();
            automation.active[automation.activeCount++] = points[i].index;
            automation.current[place] = std::clamp(range.convertTo0to1(base[place]), 0.0f, 1.0f);
            automation.snaps[place] = dynamic_cast<const juce::AudioParameterFloat*>(parameter) == nullptr;
            values[place] = base[place];
        }
        automation.link[i] = automation.next[place];
        automation.next[place] = (std::int32_t) i;
    }
}

int Processor::applyAutomation(int position, int limit) noexcept
{
    int end = limit;
    // A parameter leaves with its last point: one point for each of 2,000 and a single ramp would fill a block's time.
    for (std::size_t i = 0, count = std::exchange(automation.activeCount, 0); i < count; ++i)
    {
        const std::size_t place = automation.active[i];
        const float normalised = automation.advance(place, position, end);
        const auto* parameter = rangedParameters[place];
        // A float's range alone leaves out its step grid, so that a ramp stays smooth.
        values[place] = automation.snaps[place] != 0 ? parameter->convertFrom0to1(normalised)
                                                     : parameter->getNormalisableRange().convertFrom0to1(normalised);
        if (automation.next[place] >= 0)
            automation.active[automation.activeCount++] = automation.active[i];
    }
    return end;
}
} // namespace kelmo
