// One block of the host: commands in, the block cut where automation moves a parameter, sound and notes out.
#include "plugin/Processor.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
// Where the host's song is; empty while it stands still.
juce::Optional<juce::AudioPlayHead::PositionInfo> songPosition(const juce::AudioPlayHead* host)
{
    const auto position = host != nullptr ? host->getPosition() : juce::nullopt;
    return position && position->getIsPlaying() ? position : juce::nullopt;
}

bool resetsRoom(const Action& action)
{
    return action.kind == ActionKind::workshopGesture && action.argument == resetGesture;
}
} // namespace

void Processor::processBlock(juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    const juce::ScopedNoDenormals noDenormals;
    const int length = buffer.getNumSamples();
    buffer.clear();
    if (length == 0)
    {
        midi.clear();
        return;
    }

    if (exportBegins())
        reset();
    exporting = isNonRealtime();
    songRuns = songPosition(getPlayHead()).hasValue();

    midiOutput().clear();
    if (interrupted.exchange(false))
        beginAfterSilence();
    followTakeCommand();
    Frame block { readHostClock(), length };
    // The request is taken before the scene is read: whoever asks stores the scene first. A replay lets it wait.
    block.restart = isReplaying() ? Restart::none : restartRequested.exchange(Restart::none);
    block.scene = scene;
    readActions();

    const int liveFrom = isReplaying() ? replay(buffer, midi) : 0;
    if (liveFrom < length)
        renderLive(buffer, midi, liveFrom, block);

    if (projectDirty && !isReplaying())
        updateProject();
    followLatency();
    if (changed)
        publish();

    handOverNotes(midi);
}

// Some hosts export without a restart: what one has listened to before would sound on in the file. And some let blocks
// pass before the song begins, now more and now fewer.
bool Processor::exportBegins() const
{
    return isNonRealtime()
           && (!exporting || (!songRuns && !isRecording() && !isReplaying() && songPosition(getPlayHead())));
}

// The host has stopped us in between: nothing sounds any more, and keys may have been let go unheard.
void Processor::beginAfterSilence() noexcept
{
    interruptTake();
    readLiveParameters();
    forgetSound();
    outputBridge.forget();
    masterGain.silent = pickupGain.silent = true;
    outputLimiterGain = 1.0f;
    heldInputNotes.fill(0);
}

// Time stands still, and no note hangs until it goes on: neither one of ours nor a key whose release we do not hear.
void Processor::processBlockBypassed(juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    const juce::ScopedNoDenormals noDenormals;
    buffer.clear();
    interruptTake();
    fadeOut(buffer);
    heldInputNotes.fill(0);
    if (lab == Lab::sound)
        releaseSoundKeys();
    midiOutput().clear();
    releaseHeldOutput(0);
    handOverNotes(midi);
}

// The host gets our notes, never its own back. Its buffer serves us in a later block, so it has to be large enough.
void Processor::handOverNotes(juce::MidiBuffer& midi)
{
    midi.ensureSize(midiBytes);
    midi.swapWith(midiOutput());
    midiOutIndex = 1 - midiOutIndex;
}

void Processor::renderLive(juce::AudioBuffer<float>& buffer, const juce::MidiBuffer& midi, int start, Frame block)
{
    // What begins anew begins with the values that the player sees.
    const std::span actions(blockActions.data(), (std::size_t) blockActionCount);
    const bool beginsAnew = block.restart != Restart::none || std::ranges::any_of(actions, resetsRoom);
    readLiveParameters(!beginsAnew);
    prepareAutomation(hostCurves.points(), hostCurves.base());
    if (isRecording())
        record(block, midi);

    for (int position = start; position < block.length;)
    {
        const bool first = position == start;
        const Frame frame = cutFrame(block, position, first);
        beginFrame(frame, position, first);
        renderFrame(buffer, midi, position, frame.length);
        position += frame.length;
    }
}

Frame Processor::cutFrame(const Frame& block, int start, bool first) noexcept
{
    Frame frame = block;
    frame.length = applyAutomation(start, block.length) - start;
    frame.clock.ppqPosition += start * block.clock.quarterNotesPerSample;
    frame.continuation |= !first;
    if (!first)
        frame.restart = Restart::none;
    return frame;
}

HostClock Processor::readHostClock() const
{
    HostClock clock;
    const auto position = songPosition(getPlayHead());
    if (!position || !position->getBpm() || !position->getPpqPosition())
        return clock;

    if (const auto signature = position->getTimeSignature(); signature && signature->denominator > 0)
        clock.quarterNotesPerBar = std::max(0.25, 4.0 * signature->numerator / signature->denominator);
    const auto finite = [](double number) { return std::isfinite(number) ? number : 0.0; };
    const double barStart = position->getPpqPositionOfLastBarStart().orFallback(0.0);
    clock.lastBarStartPpq = finite(barStart);
    clock.ppqPosition = finite(*position->getPpqPosition());
    const auto bar = position->getBarCount();
    clock.barPosition = bar ? (double) *bar : clock.lastBarStartPpq / clock.quarterNotesPerBar;

    const double bpm = *position->getBpm();
    if (std::isfinite(*position->getPpqPosition() - barStart) && bpm >= 20.0 && bpm <= 400.0)
        clock.quarterNotesPerSample = bpm / (sampleRate * 60.0);
    return clock;
}

// A host that hears of another latency may start us anew, or write back the state that it reads at that moment. So a take
// ends first, and what the window has asked for is done.
void Processor::followLatency()
{
    const int latency = latencyFor(quantizeMode);
    if (latency == reportedLatency || isRecording() || isReplaying() || !isSettled())
        return;
    reportedLatency = latency;
    callMessageThread();
}

void Processor::refreshLatency()
{
    reportedLatency = latencyFor((int) storedValue("quantize"));
    reportLatency();
}

void Processor::reportLatency()
{
    if (reportedLatency != getLatencySamples())
        setLatencySamples(reportedLatency);
}

void Processor::callMessageThread()
{
    if (juce::MessageManager::getInstanceWithoutCreating() != nullptr)
        triggerAsyncUpdate();
}

void Processor::handleAsyncUpdate()
{
    // First: what a host has not heard of counts as saved once it has written the state back, for another latency.
    reportFinishedWork();
    if (recordingInterrupted.exchange(false))
        reportUnsavedWork();
    reportLatency();
    if (!isRecording())
        saveTake();    // one that was loaded, before the host asks for it
}
} // namespace kelmo
