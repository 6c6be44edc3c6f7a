// The player records a performance, and it replays in place of the live one: the same inputs in the same blocks, cut
// where they were cut, whatever the length of the host's blocks is by now. Audio thread, but for what a host interrupts.
#include "plugin/Processor.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
// Where the window's commands are not heard, what ends something still is: a closing window lets all go.
void letGo(Running& state, const Action& action)
{
    if (action.kind == ActionKind::throwBody)
        state.world.release({});
    else if (action.kind == ActionKind::stopRewind)
        state.rewinding = false;
    else if (action.kind == ActionKind::workshopGesture && action.argument == releaseGesture)
        state.workshop.gesture({ releaseGesture, {}, {}, true, 0 });
}
} // namespace

TakeStatus Processor::takeStatus() const noexcept { return { takeState, takeSeconds, takeFitsSampleRate }; }

void Processor::commandTake(TakeCommand command)
{
    const bool changesTake = command == TakeCommand::record || (command == TakeCommand::stop && isRecording());
    takeCommand = command;
    if (changesTake)
        hasUnsavedWork = true;
}

// What was clicked while the host played nothing belongs to the project that was open then.
void Processor::forgetCommands()
{
    takeCommand = TakeCommand::none;
    readActions();
    for (int i = 0; i < blockActionCount; ++i)
        letGo(*this, blockActions[(std::size_t) i]);
    hasUnsavedWork = recordingInterrupted = false;
}

void Processor::followTakeCommand()
{
    const TakeCommand command = takeCommand.exchange(TakeCommand::none);
    const bool goesOn = command == TakeCommand::none || (command == TakeCommand::replay && isRecording());
    if (!goesOn)
        endTake();

    if (command == TakeCommand::record)
    {
        if (take.get() == takeBeingSaved)
            std::swap(take, otherTake);
        take->clear();
        ++takeNumber;
        take->sampleRate = sampleRate;
        takeFitsSampleRate = true;
        takeSeconds = 0.0;
        takeState = TakeState::recording;
    }
    else if (command == TakeCommand::replay && takeStatus().canReplay())
        startReplay();
}

void Processor::endTake(TakeState outcome)
{
    if (!isRecording() && !isReplaying())
        return;
    if (isReplaying())
        returnToLive();
    takeState = take->blocks.empty() ? TakeState::none : outcome;
    takeSeconds = take->seconds();
}

// The player did not ask for it, and the host may have saved what there was until then.
void Processor::interruptTake(TakeState outcome)
{
    const bool wasRecording = isRecording();
    endTake(outcome);
    if (!wasRecording)
        return;
    recordingInterrupted = true;
    callMessageThread();
}

// ---- Recording

void Processor::record(Frame& block, const juce::MidiBuffer& midi)
{
    if (take->blocks.empty())
        beginTake(block);
    const std::span actions(blockActions.data(), (std::size_t) blockActionCount);
    if (take->add({ block, values, actions, hostCurves.points(), midi }))
        takeSeconds = take->seconds();
    else
        interruptTake(TakeState::full);
}

// What is due happens before, so that the take begins in the scene and the project that the player sees. What still
// fades is cut off, for a stored take has no room for it.
void Processor::beginTake(Frame& block)
{
    Frame due = block;
    due.length = 0;
    beginFrame(due, 0, false);
    if (lab != Lab::workshop)
        followSettings();    // a hidden room has not followed the parameters since it was left
    workshop.restore(*this);
    restoreProject();
    block.restart = Restart::none;

    reverb.reset();
    lastingBridge.forget();
    outputBridge.forget();
    soundBench.forgetCuts();
    guideEffect.endFadeIn();
    for (LastingSounds& past : lookAhead)
        past.cut = false;
    alignSurfaceTone();
    take->start = *this;
}

// A stored take has neither its phase nor its loudness: they follow from the clock and from the pickups.
void Processor::alignSurfaceTone() noexcept
{
    surfacePhase = std::fmod((double) sampleClock * value("wavePitch") / sampleRate, 1.0);
    previousPickups.surface = currentPickups.surface = surfaceLoudness();
}

// Whether Sound Waves was open, and how it was set, a stored take tells by its parameters alone.
void Processor::alignSoundPage() noexcept
{
    if (isOn("soundWavesActive"))
        lab = Lab::sound;
    soundSettings = frameSoundSettings();
}

// ---- Replay

void Processor::startReplay()
{
    sendNoteOffs(0, true);
    *liveState = *this;
    liveValues = values;
    putBack(take->start);
    for (std::size_t i = 0; i < heldOutputNotes.size(); ++i)    // what sounded when the recording began
        if (const HeldNote& held = heldOutputNotes[i]; held.offAt > sampleClock && held.velocity > 0)
            midiOutput().addEvent(juce::MidiMessage::noteOn((int) i / 128 + 1, (int) i % 128, held.velocity), 0);
    playhead = {};
    takeSeconds = 0.0;
    takeState = TakeState::replaying;
}

// The lab goes on from where it was when the replay began. Of what the host still hears, the notes end with the next
// frame, and the sound fades out.
void Processor::returnToLive()
{
    liveState->heldOutputNotes = heldOutputNotes;
    liveState->nextNoteOffAt = nextNoteOffAt;
    liveState->releaseOutputNotes = true;
    outputBridge.scale(outputLimiterGain / liveState->outputLimiterGain);
    outputBridge.raise();
    liveState->outputBridge = outputBridge;

    putBack(*liveState);
    if (lab == Lab::sound)
        releaseSoundKeys();
    values = liveValues;
    blockActionCount = 0;    // the rest of the block is live, without the actions of the take
}

void Processor::putBack(const Running& state)
{
    static_cast<Running&>(*this) = state;
    reverb.reset();
    resetGuideSpectrum();
    liveWaveMonitor.restart();
    renewStagingSnapshot();
    predictedBodyIds.fill(0);
    changed = true;
}

// Fills the block from its beginning. Returns where in it the take ended, or its length.
int Processor::replay(juce::AudioBuffer<float>& buffer, const juce::MidiBuffer& liveMidi)
{
    for (const auto message : liveMidi)    // a key that is let go meanwhile must not sound on afterwards
        if (message.numBytes >= 3 && releasesKeys(message.data))
            releaseKeys(liveState->heldInputNotes, message.data);
    for (int i = 0; i < blockActionCount; ++i)
        letGo(*liveState, blockActions[(std::size_t) i]);

    const int length = buffer.getNumSamples();
    int position = 0;
    while (position < length && playhead.block < take->blocks.size())
        position += replayFrame(buffer, position);
    takeSeconds = (double) playhead.samples / sampleRate;
    if (playhead.block == take->blocks.size())
        endTake();
    return position;
}

// Plays on to the end of a recorded frame or of the host's block, whichever comes first; returns the number of samples.
int Processor::replayFrame(juce::AudioBuffer<float>& buffer, int position)
{
    const Frame& block = take->blocks[playhead.block].frame;
    if (playhead.position == 0)
        openRecordedBlock();
    if (playhead.position == playhead.frameEnd)
    {
        const bool first = playhead.position == 0;
        const Frame frame = cutFrame(block, playhead.position, first);
        playhead.frameStart = playhead.position;
        playhead.frameEnd = playhead.position + frame.length;
        beginFrame(frame, position, first);
    }
    frameOffset = position - (playhead.position - playhead.frameStart);    // negative: it began in an earlier block

    const int count = std::min(playhead.frameEnd - playhead.position, buffer.getNumSamples() - position);
    collectRecordedKeys(position, count);
    renderFrame(buffer, recordedMidi, position, count);
    playhead.samples += count;
    playhead.position += count;
    if (playhead.position == block.length)
    {
        ++playhead.block;
        playhead.position = 0;
    }
    return count;
}

void Processor::openRecordedBlock()
{
    const Take::Ends begin = take->endsBefore(playhead.block), end = take->blocks[playhead.block].ends;
    for (std::size_t i = begin.changes; i < end.changes; ++i)
        take->values[take->changes[i].parameter] = take->changes[i].value;
    std::copy(take->values.begin(), take->values.end(), values.begin());
    prepareAutomation(std::span(take->automation).subspan(begin.automation, end.automation - begin.automation),
                      take->values);

    blockActionCount = (int) (end.actions - begin.actions);
    std::copy_n(take->actions.begin() + begin.actions, blockActionCount, blockActions.begin());
    if (playhead.block == 0)
    {
        alignSoundPage();
        alignSurfaceTone();
    }
    playhead.frameStart = playhead.frameEnd = 0;
}

void Processor::collectRecordedKeys(int position, int count)
{
    recordedMidi.clear();
    const std::size_t end = take->blocks[playhead.block].ends.keys;
    for (; playhead.key < end && take->keys[playhead.key].offset < playhead.position + count; ++playhead.key)
    {
        const Take::KeyMessage& key = take->keys[playhead.key];
        recordedMidi.addEvent(key.bytes.data(), (int) key.bytes.size(), position + key.offset - playhead.position);
    }
}
} // namespace kelmo
