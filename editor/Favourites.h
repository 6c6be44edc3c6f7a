// The experiments that the player has marked: a line for each in a text file, which all instances of the plug-in share.
#pragma once

#include <juce_core/juce_core.h>

#include <optional>

namespace kelmo
{
class Favourites
{
public:
    explicit Favourites(juce::File where) : file(std::move(where)) {}

    // Takes in what other instances have marked since. A file that cannot be read leaves no marks.
    void read();
    bool contains(const juce::String& name) const { return names.contains(name); }

    // False when it could not be saved: then nothing has changed, neither here nor in the file.
    bool toggle(const juce::String& name);

private:
    std::optional<juce::StringArray> storedLines() const;    // none without a file; nothing where it cannot be read
    bool store(const juce::StringArray& lines) const;

    juce::File file;
    juce::StringArray names;
};
} // namespace kelmo
