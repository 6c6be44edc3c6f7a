// A take names its parameters, so that it also plays in versions that have more of them.
#include "persistence/TakeText.h"

#include "persistence/ArchiveText.h"
#include "persistence/TakeArchive.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

namespace kelmo
{
namespace
{
// Turns a whole take into compressed text and back. Encoding writes the version, the sample rate
// and the parameter IDs, then the start state and the timeline through TakeArchive; decoding reads
// them in that same order. A decoded take still counts parameters in its own way, so its numbers
// are translated to places in the current list before the first block is filled up to set every
// parameter. A check that fails on the way gives null, and the partly read take is dropped.
constexpr int oldestVersion = 2;
constexpr int longestText = 134217728, mostBytes = 67108864;
constexpr float tolerance = 0.0001f;    // of a value at the end of its range

// What a parameter was, in effect, before it came. All others had their default.
constexpr struct
{
    // Compared through data(), so it must be a literal that ends in a null character, not a slice
    // of a longer text.
    std::string_view id;
    int lastVersion;                    // that may lack it
    float value;                        // 0 to 1
} earlierValues[] = {
    { "soundPlayKeys", 9, 0.0f },       { "soundGuideKeys", Archive::currentVersion, 0.0f },
    { "workshopCueDensity", 59, 0.0f }, { "echoFieldPitch", 60, 0.0f },
    { "echoKeyboardMode", 60, 1.0f },
};

// A row holds up to and including its lastVersion: without soundPlayKeys, a take of version 9 gets
// 0, one of version 10 the default. Both are 0 to 1 and are converted, because changes hold values
// in the parameter's own range.
float valueBefore(const juce::RangedAudioParameter& parameter, int version)
{
    const auto found = std::ranges::find_if(earlierValues, [&](const auto& earlier)
    { return version <= earlier.lastVersion && parameter.paramID == earlier.id.data(); });
    return parameter.convertFrom0to1(found != std::end(earlierValues) ? found->value : parameter.getDefaultValue());
}

// For each parameter that the take names, its place with us. Empty when it names an unknown one, or one twice.
std::vector<std::uint16_t> readParameters(Archive& archive, TakeParameters parameters)
{
    std::size_t count = 0;
    archive.within(count, 1, parameters.size());
    std::vector<std::uint16_t> places;
    for (std::size_t i = 0; archive.ok && i < count; ++i)
    {
        std::string id;
        archive.text(id);
        const auto found = std::ranges::find(parameters, juce::String(id), &juce::RangedAudioParameter::paramID);
        // An unknown ID gives the place one past the end, and it is still appended. The result
        // therefore means something only while archive.ok holds, which the caller tests first.
        const auto place = (std::uint16_t) (found - parameters.begin());
        archive.require(found != parameters.end() && std::ranges::find(places, place) == places.end());
        places.push_back(place);
    }
    return places;
}

// From the take's numbers of parameters to ours.
bool renumber(Take& take, std::span<const std::uint16_t> places, TakeParameters parameters)
{
    // Numbers are replaced in place, so this may run only once on a take.
    for (Take::Change& change : take.changes)
    {
        if (change.parameter >= places.size())
            return false;
        change.parameter = places[change.parameter];
        const auto& range = parameters[change.parameter]->getNormalisableRange();
        if (change.value < range.start - tolerance || change.value > range.end + tolerance)
            return false;
    }
    for (AutomationPoint& point : take.automation)
    {
        if (point.index >= places.size())
            return false;
        point.index = places[point.index];
        // A discrete parameter may only step and a continuous one may only ramp. Equal flags are
        // the two contradictions.
        if (point.ramp == parameters[point.index]->isDiscrete())
            return false;
    }
    return true;
}

// The first block sets every parameter: those that the take does not know, too.
bool completeFirstBlock(Take& take, std::size_t known, TakeParameters parameters, int version)
{
    const std::size_t named = take.blocks[0].ends.changes;
    std::vector<bool> isSet(parameters.size());
    for (std::size_t i = 0; i < named; ++i)
        isSet[take.changes[i].parameter] = true;
    // Both counts must match, so that each known parameter is set exactly once. With three known
    // and changes for places 0, 2, 2, three are named but only two set, and the take is refused.
    if (named != known || (std::size_t) std::ranges::count(isSet, true) != known)
        return false;

    std::vector<Take::Change> missing;
    for (std::size_t place = 0; place < isSet.size(); ++place)
        if (!isSet[place])
            missing.push_back({ (std::uint16_t) place, valueBefore(*parameters[place], version) });
    if (take.changes.size() + missing.size() > Take::mostChanges)
        return false;
    // The additions go behind the first block's own changes, so every block's end moves by the
    // same amount: with two missing, ends of 3, 4, 4 become 5, 6, 6.
    take.changes.insert(take.changes.begin() + (std::ptrdiff_t) named, missing.begin(), missing.end());
    for (Take::Block& block : take.blocks)
        block.ends.changes += (std::uint32_t) missing.size();
    return true;
}
} // namespace

juce::String encodeTake(Take& take, std::size_t blockCount, Running& start, TakeParameters parameters,
                        const Piano& piano)
{
    Archive archive;
    std::size_t count = parameters.size();
    archive(archive.version, take.sampleRate, count);
    for (const auto* parameter : parameters)
    {
        std::string id = parameter->paramID.toStdString();
        archive.text(id);
    }
    TakeArchive::start(archive, start, take.sampleRate, piano);
    TakeArchive::timeline(archive, take, blockCount);
    // Bytes beyond the limit give an empty text, since decodeTake() unpacks with that same limit.
    return archive.ok && archive.written().size() <= mostBytes ? toCompressedText(archive.written()) : juce::String();
}

std::unique_ptr<Take> decodeTake(const juce::String& text, TakeParameters parameters, const Piano& piano)
{
    const auto bytes = fromCompressedText(text, longestText, mostBytes);
    if (!bytes)
        return {};
    auto take = std::make_unique<Take>();
    Archive archive(bytesOf(*bytes), 0);
    // The version comes first because the later sections choose their layout by it.
    archive.within(archive.version, oldestVersion, Archive::currentVersion);
    archive.within(take->sampleRate, 8000.0, 384000.0);
    const auto places = readParameters(archive, parameters);
    if (!archive.ok)
        return {};
    TakeArchive::start(archive, take->start, take->sampleRate, piano);
    TakeArchive::timeline(archive, *take, 0);
    // The order matters: renumber() needs a completely read timeline, and completeFirstBlock()
    // indexes by the places that renumber() puts in.
    if (!archive.isComplete() || !renumber(*take, places, parameters)
        || !completeFirstBlock(*take, places.size(), parameters, archive.version))
        return {};

    // Collected only now, when the first block also holds the values that the take did not know.
    Parameters first;
    for (const Take::Change& change : std::span(take->changes).first(take->blocks[0].ends.changes))
        first.values[change.parameter] = change.value;
    take->start.workshop.restore(first);
    return take;
}
} // namespace kelmo
