// Poses and barriers travel inside the host's project file as text; a broken one is recognised before it costs memory.
#include "persistence/ArchiveText.h"

namespace kelmo
{
namespace
{
// The framework allocates whatever number of bytes the text claims to hold, and a negative one ends the program.
bool claimsPlausibleSize(const juce::String& text)
{
    const juce::String claim = text.upToFirstOccurrenceOf(".", false, false);
    const int mostBytes = text.length() / 4 * 3;
    return claim.isNotEmpty() && claim.length() <= 9 && claim.containsOnly("0123456789")
        && claim.getIntValue() <= mostBytes;
}
} // namespace

juce::String toText(std::span<const char> bytes)
{
    return juce::MemoryBlock(bytes.data(), bytes.size()).toBase64Encoding();
}

std::optional<juce::MemoryBlock> fromText(const juce::String& text, int longestText)
{
    juce::MemoryBlock bytes;
    if (text.length() > longestText || !claimsPlausibleSize(text) || !bytes.fromBase64Encoding(text))
        return {};
    return bytes;
}

juce::String toCompressedText(std::span<const char> bytes)
{
    juce::MemoryOutputStream compressed;
    juce::GZIPCompressorOutputStream(compressed, 3).write(bytes.data(), bytes.size());   // flushed by its destructor
    return compressed.getMemoryBlock().toBase64Encoding();
}

std::optional<juce::MemoryBlock> fromCompressedText(const juce::String& text, int longestText, int mostBytes)
{
    const auto compressed = fromText(text, longestText);
    if (!compressed)
        return {};
    juce::MemoryInputStream stored(*compressed, false);
    juce::GZIPDecompressorInputStream inflating(stored);
    juce::MemoryBlock bytes;
    inflating.readIntoMemoryBlock(bytes, mostBytes + 1);   // the one byte more tells that it was too long
    if (bytes.getSize() > (size_t) mostBytes)
        return {};
    return bytes;
}
} // namespace kelmo
