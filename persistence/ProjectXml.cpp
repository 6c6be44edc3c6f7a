// A project can come from anywhere, and a short text is enough to end the host: the framework's parser calls itself for
// each element within another, and for each name that stands for others, until the stack is used up.
//
// So a text is first walked through without that. What the parser might read in another way is refused, such as an "&"
// that takes the next quote along, for elements could hide there. Nothing that we write looks like that.
#include "persistence/ProjectXml.h"

#include <algorithm>
#include <string_view>

namespace kelmo
{
namespace
{
constexpr int deepest = 32;         // levels of elements; ours have five
constexpr int mostAttributes = 64;  // of an element; ours have up to 21, and the framework compares each with all others
constexpr int headerBytes = 8;      // of the chunk; the last four are the length of the text
constexpr std::string_view blanks = " \t\r\n";
constexpr std::string_view nameLetters = "-.:_0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";

// What is left of a text. Nothing is, once something in it has no end.
struct Rest
{
    std::string_view text;

    bool take(std::string_view expected)
    {
        const bool isNext = text.starts_with(expected);
        text.remove_prefix(isNext ? expected.size() : 0);
        return isNext;
    }
    bool takeAll(std::string_view letters)
    {
        const std::size_t count = std::min(text.find_first_not_of(letters), text.size());
        text.remove_prefix(count);
        return count > 0;
    }
    std::string_view takeUpTo(std::string_view end)
    {
        const std::size_t length = std::min(text.find(end), text.size());
        const std::string_view taken = text.substr(0, length);
        text.remove_prefix(std::min(length + end.size(), text.size()));
        return taken;
    }
};

bool takeAttribute(Rest& rest)
{
    const bool isNamed = rest.takeAll(nameLetters);
    rest.takeAll(blanks);
    if (!isNamed || !rest.take("="))
        return false;
    rest.takeAll(blanks);
    const bool isDouble = rest.take("\"");
    if (!isDouble && !rest.take("'"))
        return false;
    const std::string_view value = rest.takeUpTo(isDouble ? "\"" : "'");
    const std::size_t last = value.rfind('&');
    return last == value.npos || value.find(';', last) != value.npos;
}

// Goes one level down, unless the element is empty.
bool takeTag(Rest& rest, int& depth)
{
    if (!rest.take("<") || !rest.takeAll(nameLetters))
        return false;
    for (int attributes = 0; attributes <= mostAttributes; ++attributes)
    {
        rest.takeAll(blanks);
        if (rest.take("/>"))
            return true;
        if (rest.take(">"))
        {
            ++depth;
            return true;
        }
        if (!takeAttribute(rest))
            return false;
    }
    return false;
}

bool isHarmless(std::string_view text)
{
    // The framework writes other letters as numbers. Where its parser finds a part of one, it skips what follows.
    if (!std::ranges::all_of(text, [](char letter) { return (letter & 0x80) == 0; }))
        return false;

    Rest rest { text };
    rest.takeAll(blanks);
    if (rest.take("<?"))
        rest.takeUpTo("?>");
    int depth = 0;
    do
    {
        for (rest.takeAll(blanks); rest.take("<!--"); rest.takeAll(blanks))
            rest.takeUpTo("-->");
        if (depth > 0 && rest.take("</"))
        {
            rest.takeUpTo(">");
            --depth;
        }
        else if (depth == deepest || !takeTag(rest, depth))
            return false;
    } while (depth > 0);
    return true;
}
} // namespace

std::unique_ptr<juce::XmlElement> readProjectXml(const void* chunk, int size)
{
    if (size <= headerBytes)
        return {};
    const auto* const bytes = static_cast<const char*>(chunk);
    const std::size_t length = juce::ByteOrder::littleEndianInt(bytes + 4);
    const std::string_view text(bytes + headerBytes, std::min((std::size_t) (size - headerBytes), length));
    if (!isHarmless(text.substr(0, text.find('\0'))))
        return {};
    return juce::AudioProcessor::getXmlFromBinary(chunk, size);
}
} // namespace kelmo
