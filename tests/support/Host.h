// A host in small: it plays a song, sends notes in, and keeps the sound and the notes that come out.
#pragma once

#include "persistence/TakeText.h"
#include "plugin/Processor.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <memory>
#include <vector>

namespace kelmo
{
// What the instrument keeps to itself.
struct Inspector
{
    Processor& processor;

    void schedule(const Impact& impact) { processor.schedule(impact, true, 0); }
    // The notes that were sent since the last block.
    std::vector<juce::MidiMessage> notes() const
    {
        std::vector<juce::MidiMessage> sent;
        for (const auto message : processor.midiOutput())
            sent.push_back(message.getMessage());
        return sent;
    }
    // The frames that the collected automation cuts a block into: where each one ends, and what a parameter is in it.
    std::vector<std::pair<int, float>> frames(const juce::String& id, int length)
    {
        const int hostIndex = processor.parameters.getParameter(id)->getParameterIndex();
        const auto place = (std::size_t) processor.placeByHostIndex[(std::size_t) hostIndex];
        processor.prepareAutomation(processor.hostCurves.points(), processor.hostCurves.base());
        std::vector<std::pair<int, float>> found;
        for (int position = 0; position < length; position = found.back().first)
        {
            const int end = processor.applyAutomation(position, length);
            found.emplace_back(end, processor.values[place]);
        }
        return found;
    }
    int waitingActions() const { return processor.actionFifo.getNumReady(); }    // of the window
    HostClock clock() const { return processor.readHostClock(); }
    juce::SpinLock& snapshotLock() { return processor.snapshotLock; }
    void deliverUpdates() { processor.handleUpdateNowIfNeeded(); }    // as the message thread would, a moment later
    auto& voices() { return processor.voices; }
    const Snapshot& snapshot() const { return processor.staging; }
    World& world() { return processor.world; }
    const Running& running() const { return processor; }
    TakeParameters takeParameters() const { return processor.takeParameters(); }
    void restoreProject() { processor.restoreProject(); }
    WaveLab& waveLab() { return processor.waveLab; }
    WaveSpheres& waveSpheres() { return processor.waveSpheres; }
};

struct Host : juce::AudioPlayHead
{
    struct Note
    {
        std::int64_t time;    // samples since the beginning
        juce::MidiMessage message;
    };

    explicit Host(double rate = 48000.0, int channels = 2) : sampleRate(rate), channelCount(channels)
    {
        processor->setPlayHead(this);
    }

    void set(const juce::String& id, float value) { processor->writeParameter(id, value); }
    void prepare()
    {
        processor->setRateAndBufferSizeDetails(sampleRate, 512);
        processor->prepareToPlay(sampleRate, 512);
    }

    // A message for the next block, at its first sample.
    void send(const juce::MidiMessage& message, int offset = 0) { input.addEvent(message, offset); }

    void render(int samples, int blockSize = 512)
    {
        for (int done = 0; done < samples; done += blockSize)
            renderBlock(std::min(blockSize, samples - done));
    }

    // A straight line as workstations draw it: a point at the end of each block, and the parameter goes there, too.
    void drawLine(const juce::String& id, float end, int samples, int blockSize = 512)
    {
        auto* const parameter = processor->parameters.getParameter(id);
        const float first = parameter->getValue(), last = parameter->convertTo0to1(end);
        for (int done = 0; done < samples;)
        {
            const int length = std::min(blockSize, samples - done);
            done += length;
            const float point = first + (last - first) * (float) done / (float) samples;
            processor->beginNativeAutomation(length);
            processor->appendNativeAutomation(parameter, length - 1, point);
            parameter->setValueNotifyingHost(point);
            render(length, length);
            processor->finishNativeAutomation();
        }
    }

    // What a click or a drag in the window asks for. It happens with the next block, of one sample.
    void act(ActionKind kind, Vec p = {}, std::int32_t argument = 0, Vec q = {})
    {
        EXPECT_TRUE(processor->post({ kind, p, argument, q }));
        render(1);
    }
    // The largest step from one sample to the next: a click is one that the sound around it does not make.
    float largestStep(std::size_t begin) const
    {
        float largest = 0.0f;
        for (std::size_t i = std::max<std::size_t>(begin, 1); i < left.size(); ++i)
            largest = std::max(largest, std::abs(left[i] - left[i - 1]));
        return largest;
    }
    std::vector<Note> noteOns() const
    {
        std::vector<Note> sent;
        std::copy_if(notes.begin(), notes.end(), std::back_inserter(sent),
                     [](const Note& note) { return note.message.isNoteOn(); });
        return sent;
    }

    juce::Optional<PositionInfo> getPosition() const override
    {
        PositionInfo position;
        position.setIsPlaying(playing);
        position.setBpm(120.0);
        position.setPpqPosition(beat);
        position.setPpqPositionOfLastBarStart(barStart);
        return position;
    }

    juce::ScopedJuceInitialiser_GUI messageThread;
    std::unique_ptr<Processor> processor = std::make_unique<Processor>();
    Inspector inside { *processor };
    double sampleRate;
    bool playing = false;
    bool bypassed = false;
    double beat = 0.0;
    double barStart = 0.0;    // the beat at which the bar began
    std::vector<float> left, right;
    std::vector<Note> notes;

private:
    void renderBlock(int length)
    {
        juce::AudioBuffer<float> audio(channelCount, length);
        if (bypassed)
            processor->processBlockBypassed(audio, input);
        else
            processor->processBlock(audio, input);
        for (const auto message : input)
            notes.push_back({ (std::int64_t) left.size() + message.samplePosition, message.getMessage() });
        input.clear();
        const float* const first = audio.getReadPointer(0);
        const float* const last = audio.getReadPointer(channelCount - 1);
        left.insert(left.end(), first, first + length);
        right.insert(right.end(), last, last + length);
        beat += length * 2.0 / sampleRate;
    }

    int channelCount;
    juce::MidiBuffer input;
};
} // namespace kelmo
