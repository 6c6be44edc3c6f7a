// The calls by which the VST3 client hands over a host's automation curves, point by point.
#pragma once

namespace juce
{
class AudioProcessor;
class AudioProcessorParameter;
}

namespace kelmo
{
// Called by the framework's VST3 client inside one process call: begin, then append for every point, then finish.
// They answer false, and do nothing, for a processor of another kind.
bool beginVstAutomation(juce::AudioProcessor*, int numSamples);
bool appendVstAutomation(juce::AudioProcessor*, juce::AudioProcessorParameter*, int offset, float value);
void finishVstAutomation(juce::AudioProcessor*);
}
