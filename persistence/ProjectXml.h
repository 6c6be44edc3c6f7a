// The text of a whole project, as it comes back from the host.
#pragma once

#include <juce_audio_processors/juce_audio_processors.h>

#include <memory>

namespace kelmo
{
// Null for what the framework did not write, for a damaged text, and for one that could harm the host while it is read.
std::unique_ptr<juce::XmlElement> readProjectXml(const void* chunk, int size);
} // namespace kelmo
