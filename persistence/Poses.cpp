// The arrangements that the player has kept, in the Particle Lab and in the wave tank, come back with the project.
#include "persistence/ArchiveText.h"
#include "persistence/ProjectTrees.h"
#include "persistence/TakeArchive.h"

namespace kelmo
{
namespace
{
constexpr int oldestVersion = 3;

bool isKnown(int version) { return version >= oldestVersion && version <= Archive::currentVersion; }

// False also for a slot that was stored empty.
bool readWavePose(const juce::ValueTree& stored, int version, WavePose& pose)
{
    // The first limit is on the text, the second on what it unpacks to, so a short text cannot
    // grow past 280000 bytes.
    const auto bytes = fromCompressedText(stored["data"].toString(), 560000, 280000);
    if (!bytes)
        return false;
    // The version comes from the "format" property of the tree, as encodeWavePoses puts none into
    // the bytes.
    Archive archive(bytesOf(*bytes), version);
    archive.largest = largestInSimulations;
    TakeArchive::wavePose(archive, pose);
    return archive.isComplete() && pose.used;
}
} // namespace

juce::String encodeWorldPose(World world)
{
    Archive archive;
    archive(archive.version);
    TakeArchive::world(archive, world);
    return archive.ok ? toText(archive.written()) : juce::String();
}

bool decodeWorldPose(const juce::String& text, Scene expected, World& world)
{
    const auto bytes = fromText(text, 35000);
    if (!bytes)
        return false;
    // The 0 only fills the place until the version at the front of the bytes is read over it,
    // before any field of the world.
    Archive archive(bytesOf(*bytes), 0);
    archive.largest = largestInSimulations;
    archive(archive.version);
    if (!isKnown(archive.version))
        return false;
    TakeArchive::world(archive, world);
    return archive.isComplete() && world.count > 0 && world.scene == expected;
}

juce::ValueTree encodeWavePoses(WavePoses& poses)
{
    juce::ValueTree tree("WAVE_POSES");
    for (int slot = 0; slot < (int) poses.size(); ++slot)
    {
        Archive archive;
        TakeArchive::wavePose(archive, poses[(size_t) slot]);
        // Unused slots are left out, so the number of the slot has to go along: with slots 0 and 2
        // in use, the tree has two children.
        if (poses[(size_t) slot].used && archive.ok)
            tree.appendChild({ "WAVE_POSE", { { "slot", slot }, { "format", archive.version },
                                              { "data", toCompressedText(archive.written()) } } }, nullptr);
    }
    return tree;
}

void decodeWavePoses(const juce::ValueTree& tree, WavePoses& poses)
{
    for (const juce::ValueTree& stored : tree)
    {
        // An entry without a slot gets -1 and fails the range test below, instead of landing in
        // slot 0.
        const int slot = stored.getProperty("slot", -1);
        const int version = stored.getProperty("format", oldestVersion);
        if (!stored.hasType("WAVE_POSE") || slot < 0 || slot >= (int) poses.size() || !isKnown(version))
            continue;
        WavePose& pose = poses[(size_t) slot];
        // A failed read may have changed some fields by then; the false in "used" marks the slot
        // as empty. If two entries name one slot, the later one decides.
        pose.used = readWavePose(stored, version, pose);
    }
}
} // namespace kelmo
