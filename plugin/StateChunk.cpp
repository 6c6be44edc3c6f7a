// What the host stores with its project and hands back: parameters, scene, names, and what the player drew and kept.
#include "persistence/ProjectTrees.h"
#include "persistence/ProjectXml.h"
#include "plugin/Processor.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace kelmo
{
namespace
{
constexpr const char* layoutTag = "LAB_PROJECT";
constexpr const char* wavePosesTag = "WAVE_POSES";
constexpr const char* takeTag = "PERFORMANCE_TAKE";

void removeAll(juce::ValueTree& tree, const juce::Identifier& type)
{
    for (auto child = tree.getChildWithName(type); child.isValid(); child = tree.getChildWithName(type))
        tree.removeChild(child, nullptr);
}

juce::String poseProperty(int slot) { return "poseName" + juce::String(slot); }

int storedNumber(const juce::ValueTree& tree, const juce::Identifier& name, int missing, int lowest, int highest)
{
    return std::clamp((int) tree.getProperty(name, missing), lowest, highest);
}

// A text such as "nan" passes every range check of the framework, so such a parameter counts as missing.
void removeUnreadableParameters(juce::ValueTree& tree)
{
    for (int i = tree.getNumChildren(); --i >= 0;)
        if (const auto child = tree.getChild(i); child.hasType("PARAM") && !std::isfinite((double) child["value"]))
            tree.removeChild(i, nullptr);
}

// The framework leaves a parameter that the chunk lacks as it is; the player expects the default.
void addMissingParameters(juce::ValueTree& tree, const juce::AudioProcessor& processor)
{
    std::set<juce::String> stored;
    for (const auto& child : tree)
        if (child.hasType("PARAM"))
            stored.insert(child["id"].toString());

    for (const auto* parameter : processor.getParameters())
        if (const auto* ranged = dynamic_cast<const juce::RangedAudioParameter*>(parameter);
            ranged != nullptr && !stored.contains(ranged->paramID))
            tree.appendChild({ "PARAM", { { "id", ranged->paramID },
                                          { "value", (double) ranged->convertFrom0to1(ranged->getDefaultValue()) } } },
                             nullptr);
}

// Where the host or another plug-in has chosen a language, the framework writes 1.500,25 or 1,500.25 or 1'500.25, but
// reads only 1500.25. Every fraction has its decimal mark, which is the last one.
void spellPlainly(juce::ValueTree tree)
{
    for (int i = 0; i < tree.getNumProperties(); ++i)
    {
        const juce::Identifier name = tree.getPropertyName(i);
        const juce::String text = tree[name].toString();
        if (!text.containsOnly("0123456789.,' -+e") || !text.containsAnyOf(",' "))
            continue;
        if (const int mark = text.lastIndexOfAnyOf(".,"); mark >= 0)
            tree.setProperty(name, text.substring(0, mark).removeCharacters(".,' ") + "." + text.substring(mark + 1),
                             nullptr);
    }
    for (const juce::ValueTree& child : tree)
        spellPlainly(child);
}
} // namespace

void Processor::getStateInformation(juce::MemoryBlock& target)
{
    auto tree = parameters.copyState();
    const Scene current = scene;
    tree.setProperty("scene", (int) current, nullptr);
    tree.setProperty("gravityReference", gravityReference.load(), nullptr);
    {
        const juce::ScopedLock lock(poseLock);
        for (int slot = 0; slot < 3; ++slot)
            tree.setProperty(poseProperty(slot), poseNames[(std::size_t) slot], nullptr);
    }

    const auto layout = std::make_unique<ProjectState>();
    {
        const juce::SpinLock::ScopedLockType lock(projectLock);
        *layout = incomingProjectReady ? *incomingProject : *project;
    }
    if ((Scene) layout->scene != current)    // chosen, and no block has run in it yet: it will start without barriers
    {
        layout->scene = (std::int32_t) current;
        layout->barrierCount = 0;
    }
    tree.appendChild(encodeProject(*layout), nullptr);
    if (const auto poses = encodeWavePoses(*copyOfWavePoses()); poses.getNumChildren() > 0)
        tree.appendChild(poses, nullptr);

    if (const juce::String text = saveTake(); text.isNotEmpty())
        tree.appendChild({ takeTag, { { "data", text } } }, nullptr);

    for (const juce::ValueTree& child : tree)    // the tree itself has names that the player gave
        spellPlainly(child);
    if (const auto xml = tree.createXml())
        copyXmlToBinary(*xml, target);
}

void Processor::setStateInformation(const void* data, int size)
{
    const auto xml = readProjectXml(data, size);
    if (xml == nullptr || !xml->hasTagName(parameters.state.getType()))
        return;

    const auto chunk = juce::ValueTree::fromXml(*xml);
    for (const juce::ValueTree& child : chunk)    // as earlier versions wrote them
        spellPlainly(child);
    loadTake(chunk.getChildWithName(takeTag)["data"].toString());
    loadWavePoses(chunk.getChildWithName(wavePosesTag));
    for (int slot = 0; slot < 3; ++slot)
        keepPoseName(slot, chunk[poseProperty(slot)].toString());

    auto newState = chunk.createCopy();
    for (const char* tag : { layoutTag, wavePosesTag, takeTag })
        removeAll(newState, tag);
    removeUnreadableParameters(newState);
    addMissingParameters(newState, *this);
    parameters.replaceState(newState);

    // The scene and the wish to restart it come first: a block that runs now must not lay this layout out in the old
    // scene.
    const auto storedScene = (Scene) storedNumber(chunk, "scene", 0, 0, 15);
    const auto layout = std::make_unique<ProjectState>();
    decodeProject(chunk.getChildWithName(layoutTag), storedScene, *layout);
    gravityReference = storedNumber(chunk, "gravityReference", earthGravity, -1, (int) std::size(gravities) - 1);
    scene = storedScene;
    requestRestart(Restart::byPlayer);

    const juce::SpinLock::ScopedLockType lock(projectLock);
    *incomingProject = *layout;
    incomingProjectReady = true;
}

// A host may read the state as soon as it hears of unsaved work, for its undo history. So a block has to have done it.
void Processor::reportFinishedWork(bool windowCloses)
{
    if (!hasUnsavedWork)
        return;
    {
        const juce::ScopedTryLock noBlockRuns(getCallbackLock());
        const bool isDone = noBlockRuns.isLocked() && isSettled();
        if (!isDone && !windowCloses)
            return;
    }
    hasUnsavedWork = false;
    reportUnsavedWork();
}

bool Processor::isSettled() const noexcept
{
    return actionFifo.getNumReady() == 0 && takeCommand == TakeCommand::none && restartRequested == Restart::none
           && !projectDirty;
}

void Processor::reportUnsavedWork() { updateHostDisplay(ChangeDetails().withNonParameterStateChanged(true)); }

void Processor::renamePose(int slot, const juce::String& name)
{
    keepPoseName(slot, name);
    reportUnsavedWork();
}

void Processor::keepPoseName(int slot, const juce::String& name)
{
    const auto plain = name.replaceCharacters("\r\n\t", "   ").trim().substring(0, 24);
    const juce::ScopedLock lock(poseLock);
    poseNames[(std::size_t) slot] = plain;
}

juce::String Processor::poseName(int slot) const
{
    const auto letter = juce::String::charToString((juce::juce_wchar) ('A' + slot));
    const juce::ScopedLock lock(poseLock);
    const auto& name = poseNames[(std::size_t) slot];
    return name.isEmpty() ? letter : letter + "  " + name;
}
} // namespace kelmo
