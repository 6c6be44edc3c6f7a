// How fast one core plays the instrument, also while the host draws an automation curve. With a text behind it only the
// lines that have it:
//   QuorvaneBenchmark "Tank"
#include "plugin/Processor.h"
#include "plugin/VstAutomation.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <cstdio>
#include <functional>
#include <memory>
#include <numeric>
#include <string>
#include <vector>

namespace
{
constexpr double sampleRate = 48000.0;
constexpr int blockLength = 64;

struct Setting
{
    const char* id;
    float value;    // in the parameter's own units
};

struct Row
{
    std::string name;
    std::vector<Setting> settings;
    std::function<void(kelmo::Processor&)> fill = nullptr;
    int keys = 1;     // pressed at once, ten times a second
    int chord = 0;    // so many more once a second
    const char* ramp = "tunnelling";    // the parameter that the host moves
};

// As many bodies and barriers as there can be, and the forces and paths drawn over them.
void crowd(kelmo::Processor& processor)
{
    using kelmo::ActionKind;
    for (int i = 0; i < kelmo::maxBodies; ++i)
        processor.post({ ActionKind::addBody, { (float) (i % 8) - 3.5f, (float) (i / 8) - 2.0f } });
    for (int i = 0; i < kelmo::maxBarriers; ++i)
    {
        const kelmo::Vec place { (float) (i % 16) * 0.56f - 4.3f, (float) (i / 16) - 2.5f };
        processor.post({ ActionKind::addBarrierOfKind, place, i % 7, place + kelmo::Vec { 0.2f, 0.1f } });
    }
    processor.post({ ActionKind::showForces, {}, 1 });
}

const Row rows[] = {
    { "Particle Lab", {} },
    { "Particle Lab, crowded, at ten times the pace", { { "globalTime", 10 }, { "bounce", 1.2f } }, crowd },
    { "Wave Tank", { { "lab", 1 } } },
    { "Wave Tank at ten times the pace", { { "lab", 1 }, { "globalTime", 10 }, { "dispersion", 0.5f } } },
    { "Chladni plate at ten times the pace",
      { { "lab", 1 }, { "globalTime", 10 }, { "waveExperiment", 5 }, { "waveGrains", 1 }, { "plateSustain", 1 } } },
    { "Sound Waves", { { "soundWavesActive", 1 }, { "soundListen", 1 } } },
    { "Sound Waves, tube with five keys", { { "soundWavesActive", 1 }, { "soundGuide", 1 } }, nullptr, 5 },
    // A tank that stands still costs nothing, and answers every key with a voice.
    { "48 piano voices", { { "lab", 1 }, { "run", 0 } }, nullptr, 48 },
    { "48 modal voices", { { "lab", 1 }, { "run", 0 }, { "instrument", 3 } }, nullptr, 48 },
};

// Each room of the Experiments page, listened to and played in chords, while the host moves one of its own parameters.
std::vector<Row> roomRows()
{
    std::vector<Row> found;
    for (std::size_t room = 0; room < kelmo::roomCount; ++room)
    {
        const kelmo::RoomCard& card = kelmo::roomCards[room];
        const auto moved = std::find_if(card.parameters.begin(), card.parameters.end(), [](const auto& parameter)
                                        { return parameter.values.kind == kelmo::ParameterKind::number; });
        found.push_back({ card.title, { { "workshopActive", 1 }, { "workshopListen", 1 } },
                          [room](kelmo::Processor& processor) { processor.openRoom((kelmo::WorkshopMode) room); }, 1,
                          7, moved->id });
    }
    return found;
}

double secondsOf(const auto& work)
{
    const auto begin = std::chrono::steady_clock::now();
    work();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
}

// Plays for five seconds, and tells how long each block took. A parameter that ramps makes frames of one sample.
std::vector<double> play(const Row& row, bool ramps)
{
    const auto processor = std::make_unique<kelmo::Processor>();
    for (const Setting& setting : row.settings)
        processor->writeParameter(setting.id, setting.value);
    processor->setRateAndBufferSizeDetails(sampleRate, blockLength);
    processor->prepareToPlay(sampleRate, blockLength);
    if (row.fill)
        row.fill(*processor);

    juce::AudioBuffer<float> audio(2, blockLength);
    std::vector<double> times;
    for (int block = 0; block < 5 * (int) sampleRate / blockLength; ++block)
    {
        juce::MidiBuffer midi;
        if (block % 75 == 0)
            for (int key = 0; key < row.keys + (block % 750 == 375 ? row.chord : 0); ++key)
                midi.addEvent(juce::MidiMessage::noteOn(1, 40 + (block / 75 + key) % 50, 0.8f), 0);
        times.push_back(secondsOf(
            [&]
            {
                kelmo::beginVstAutomation(processor.get(), blockLength);
                if (ramps)
                    kelmo::appendVstAutomation(processor.get(), processor->parameters.getParameter(row.ramp),
                                               blockLength - 1, (float) (block % 2));
                processor->processBlock(audio, midi);
                kelmo::finishVstAutomation(processor.get());
            }));
    }
    times.erase(times.begin());    // it opens the page
    return times;
}

struct Speed
{
    double realTime;     // times as fast
    double worst;        // share of its time that the slowest block takes; above 1 it would drop out
};

// Whatever else the machine does can only slow a block down: of several runs of the same music, its fastest one counts.
Speed measure(const Row& row, bool ramps)
{
    std::vector<double> times = play(row, ramps);
    for (int run = 1; run < 4; ++run)
        std::ranges::transform(times, play(row, ramps), times.begin(), std::ranges::min);
    const double blockSeconds = blockLength / sampleRate;
    return { (double) times.size() * blockSeconds / std::accumulate(times.begin(), times.end(), 0.0),
             *std::ranges::max_element(times) / blockSeconds };
}

// A take begins and ends within a block, with copies of all that moves.
void measureTakes()
{
    using kelmo::TakeCommand;
    constexpr struct { const char* name; TakeCommand command; } moments[] = {
        { "Take: a recording begins", TakeCommand::record }, { "Take: a recording ends", TakeCommand::stop },
        { "Take: a replay begins", TakeCommand::replay },    { "Take: a replay ends", TakeCommand::stop } };
    const auto processor = std::make_unique<kelmo::Processor>();
    processor->setRateAndBufferSizeDetails(sampleRate, blockLength);
    processor->prepareToPlay(sampleRate, blockLength);
    juce::AudioBuffer<float> audio(2, blockLength);
    juce::MidiBuffer midi;
    const auto play = [&](int blocks)
    {
        for (; blocks > 0; --blocks)
            processor->processBlock(audio, midi);
    };
    std::array<double, std::size(moments)> slowest {};
    play(7 * (int) sampleRate / blockLength);    // until there is all that one can rewind to
    for (int round = 0; round < 20; ++round)
        for (std::size_t i = 0; i < slowest.size(); ++i)
        {
            processor->commandTake(moments[i].command);
            slowest[i] = std::max(slowest[i], secondsOf([&] { play(1); }));
            play(moments[i].command == TakeCommand::replay ? 100 : 500);    // it is stopped before its end
        }
    for (std::size_t i = 0; i < slowest.size(); ++i)
        std::printf("%-84s %16.0f %%\n", moments[i].name, 100.0 * slowest[i] * sampleRate / blockLength);
}
} // namespace

int main(int count, char** arguments)
{
    const juce::ScopedJuceInitialiser_GUI messageThread;
    std::printf("%-46s %18s %18s %18s\n", "one core, 48 kHz, blocks of 64", "times real time", "with a ramp",
                "worst block, load");
    std::vector<Row> all(std::begin(rows), std::end(rows));
    for (Row& row : roomRows())
        all.push_back(std::move(row));
    for (const Row& row : all)
    {
        if (count > 1 && row.name.find(arguments[1]) == std::string::npos)
            continue;
        const Speed steady = measure(row, false);
        const Speed ramped = measure(row, true);
        std::printf("%-46s %18.0f %18.0f %16.0f %%\n", row.name.c_str(), steady.realTime, ramped.realTime,
                    100.0 * std::max(steady.worst, ramped.worst));
    }
    if (count < 2 || std::string("Take").find(arguments[1]) != std::string::npos)
        measureTakes();
}
