// One block of the host: commands in, the block cut where automation moves a parameter, sound and notes out.
#include "plugin/Processor.h"

#include <cmath>

namespace kelmo
{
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

    midiOutput().clear();
    // The request is taken before the scene is read: whoever asks stores the scene first.
    const Restart restart = restartRequested.exchange(Restart::none);
    const Scene wantedScene = scene;
    const HostClock clock = readHostClock();
    readActions();
    if (interrupted.exchange(false))
        beginAfterSilence();

    // A take that plays would render the first part of the block here, and one that records note down the inputs.
    renderLive(buffer, midi, 0, clock, wantedScene, restart);

    if (projectDirty)
        updateProject();
    if (changed)
        publish();

    handOverNotes(midi);
}

// The host has stopped us in between: nothing sounds any more, and keys may have been let go unheard.
void Processor::beginAfterSilence() noexcept
{
    forgetSound();
    outputBridge.forget();
    heldInputNotes.fill(0);
}

// Time stands still, and no note hangs until it goes on: neither one of ours nor a key whose release we do not hear.
void Processor::processBlockBypassed(juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi)
{
    const juce::ScopedNoDenormals noDenormals;
    buffer.clear();
    fadeOut(buffer);
    heldInputNotes.fill(0);
    if (soundWavesLab)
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

void Processor::renderLive(juce::AudioBuffer<float>& buffer, const juce::MidiBuffer& midi, int start,
                           const HostClock& clock, Scene wantedScene, Restart restart)
{
    readLiveParameters();
    prepareAutomation(liveAutomation, automationPoints.data(), automationPointCount, liveAutomationBase);

    const int length = buffer.getNumSamples();
    for (int position = start; position < length;)
    {
        const int end = applyAutomation(liveAutomation, position, length);
        const bool first = position == start;
        Frame frame { clock, end - position, wantedScene, first ? restart : Restart::none, !first };
        frame.clock.ppqPosition += position * clock.quarterNotesPerSample;

        beginFrame(frame, position, first);
        renderFrame(buffer, midi, position, frame.length, false);
        position = end;
    }
}

HostClock Processor::readHostClock() const
{
    HostClock clock;
    const auto* host = getPlayHead();
    const auto position = host != nullptr ? host->getPosition() : juce::Optional<juce::AudioPlayHead::PositionInfo>();
    if (!position || !position->getIsPlaying() || !position->getBpm() || !position->getPpqPosition())
        return clock;

    if (const auto signature = position->getTimeSignature(); signature && signature->denominator > 0)
        clock.quarterNotesPerBar = std::max(0.25, 4.0 * signature->numerator / signature->denominator);
    clock.lastBarStartPpq = position->getPpqPositionOfLastBarStart().orFallback(0.0);
    clock.ppqPosition = *position->getPpqPosition();
    const auto bar = position->getBarCount();
    clock.barPosition = bar ? (double) *bar : clock.lastBarStartPpq / clock.quarterNotesPerBar;

    const double bpm = *position->getBpm();
    if (std::isfinite(clock.ppqPosition - clock.lastBarStartPpq) && bpm >= 20.0 && bpm <= 400.0)
        clock.quarterNotesPerSample = bpm / (sampleRate * 60.0);
    return clock;
}

void Processor::refreshLatency()
{
    reportedLatency = latencyFor((int) storedValue("quantize"));
    handleAsyncUpdate();
}

void Processor::handleAsyncUpdate()
{
    if (reportedLatency != getLatencySamples())
        setLatencySamples(reportedLatency);
}
} // namespace kelmo
