// Poses and barriers travel inside the host's project file as text.
#pragma once

#include <juce_core/juce_core.h>

#include <optional>
#include <span>

namespace kelmo
{
// Damaged and oversized input gives an empty result. The text is the framework's own form: the number of bytes, a full
// stop, then six bits a character. It is not the usual base 64.
juce::String toText(std::span<const char> bytes);
std::optional<juce::MemoryBlock> fromText(const juce::String&, int longestText);

juce::String toCompressedText(std::span<const char> bytes);
std::optional<juce::MemoryBlock> fromCompressedText(const juce::String&, int longestText, int mostBytes);

inline std::span<const char> bytesOf(const juce::MemoryBlock& block)
{
    return { static_cast<const char*>(block.getData()), block.getSize() };
}
} // namespace kelmo
