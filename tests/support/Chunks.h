// The state that a host stores, as a tree that a test can read and damage.
#pragma once

#include "tests/support/Host.h"

namespace kelmo
{
inline juce::ValueTree saved(Host& host)
{
    juce::MemoryBlock chunk;
    host.processor->getStateInformation(chunk);
    const auto xml = juce::AudioProcessor::getXmlFromBinary(chunk.getData(), (int) chunk.getSize());
    return xml != nullptr ? juce::ValueTree::fromXml(*xml) : juce::ValueTree();
}

inline void load(Host& host, const juce::XmlElement& xml)
{
    juce::MemoryBlock chunk;
    juce::AudioProcessor::copyXmlToBinary(xml, chunk);
    host.processor->setStateInformation(chunk.getData(), (int) chunk.getSize());
}

inline void load(Host& host, const juce::String& xml) { load(host, *juce::parseXML(xml)); }
} // namespace kelmo
