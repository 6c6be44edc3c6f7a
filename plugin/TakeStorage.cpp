// The latest take stays with the project. Message thread; no block waits for longer than one copy of what runs.
#include "persistence/TakeText.h"
#include "plugin/Processor.h"

namespace kelmo
{
// A host may save every few seconds, so a finished take becomes text only once.
juce::String Processor::saveTake()
{
    const juce::ScopedLock oneAtATime(takeTextLock);
    if (takeTextNumber == takeNumber)
        return takeText;
    double takeRate = 0.0;
    {
        const juce::ScopedLock noBlockRuns(getCallbackLock());
        takeRate = take->sampleRate;
    }
    const auto start = std::make_unique<Running>();
    start->reserveFor(takeRate);

    std::size_t blockCount = 0;
    std::uint32_t number = 0;
    bool isFinished = false;
    {
        const juce::ScopedLock noBlockRuns(getCallbackLock());
        blockCount = take->blocks.size();
        if (blockCount == 0)
            return {};
        number = takeNumber;
        isFinished = !isRecording();
        *start = take->start;
        takeBeingSaved = take.get();
    }
    const juce::String text = encodeTake(*takeBeingSaved, blockCount, *start, takeParameters(), piano);
    {
        const juce::ScopedLock noBlockRuns(getCallbackLock());
        takeBeingSaved = nullptr;
        start->pastWorlds.clear();
    }
    if (isFinished)
    {
        takeText = text;
        takeTextNumber = number;
    }
    return text;
}

void Processor::loadTake(const juce::String& text)
{
    std::unique_ptr<Take> loaded = text.isEmpty() ? nullptr : decodeTake(text, takeParameters(), piano);
    if (loaded != nullptr)
        loaded->start.reserveFor(sampleRate);

    const juce::ScopedLock nobodySaves(takeTextLock);
    const juce::ScopedLock noBlockRuns(getCallbackLock());
    endTake();    // the project has other barriers and poses than the take
    forgetCommands();
    ++takeNumber;
    if (loaded == nullptr)
        take->clear();
    else
        std::swap(take, loaded);
    takeState = take->blocks.empty() ? TakeState::none : TakeState::ready;
    takeSeconds = take->seconds();
    takeFitsSampleRate = take->blocks.empty() || take->sampleRate == sampleRate;
    if (loaded != nullptr)
        loaded->start.pastWorlds.clear();
    if (!take->blocks.empty())
        callMessageThread();
}
} // namespace kelmo
