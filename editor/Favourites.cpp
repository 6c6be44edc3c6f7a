// Every change reads the file once more, so that two instances do not lose each other's marks. Lines that name nothing
// stay: a later version may know them.
#include "editor/Favourites.h"

#include <algorithm>

namespace kelmo
{
using juce::String;
using juce::StringArray;

void Favourites::read()
{
    names = storedLines().value_or(StringArray());
    names.removeEmptyStrings();
}

bool Favourites::toggle(const String& name)
{
    std::optional<StringArray> lines = storedLines();
    if (!lines)
        return false;
    if (contains(name))
        lines->removeString(name);
    else
        lines->addIfNotAlreadyThere(name);
    if (!store(*lines))
        return false;
    names = std::move(*lines);
    return true;
}

std::optional<StringArray> Favourites::storedLines() const
{
    if (!file.exists())
        return StringArray();
    juce::FileInputStream stream(file);
    if (stream.failedToOpen())
        return {};
    juce::MemoryBlock bytes;
    stream.readIntoMemoryBlock(bytes);
    if (stream.getStatus().failed())
        return {};
    std::ranges::replace(bytes, '\0', '\n');    // a crash can leave some, and a text would end there
    return StringArray::fromLines(String::createStringFromData(bytes.getData(), (int) bytes.getSize()));
}

// The framework's own way to replace a file reports success on a full disk, and leaves an empty one. So the new lines
// go to a file beside it, which takes its place only when all of them have arrived.
bool Favourites::store(const StringArray& lines) const
{
    if (file.getParentDirectory().createDirectory().failed())
        return false;
    const String text = lines.joinIntoString("\r\n");
    const juce::TemporaryFile next(file);              // deletes what is left of itself
    {
        juce::FileOutputStream stream(next.getFile());
        if (stream.failedToOpen())
            return false;
        stream.write(text.toRawUTF8(), text.getNumBytesAsUTF8());
        stream.flush();
        if (stream.getStatus().failed())
            return false;
    }
    return next.getFile().getSize() == (juce::int64) text.getNumBytesAsUTF8() && next.getFile().replaceFileIn(file);
}
} // namespace kelmo
