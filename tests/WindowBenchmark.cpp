// What an open window costs: each view in a real window, while a host plays, with everything moving and at rest.
// With a text behind it only the rows that have it. On a machine without a screen:
//   xvfb-run -a build/release/tests/QuorvaneWindowBenchmark "Tank"
#include "editor/Editor.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <memory>
#include <string>
#include <thread>
#include <vector>

#ifdef __linux__
#include <X11/Xlib.h>       // last: it defines words like None and Success
#endif

namespace
{
using namespace std::chrono_literals;
using namespace kelmo;

constexpr double sampleRate = 48000.0;
constexpr int blockLength = 512;

struct Setting
{
    const char* id;
    float value;    // in the parameter's own units
};

struct Row
{
    const char* name;
    std::vector<Setting> settings;
    std::vector<const char*> buttons = {};    // to press in the window: their names in the editor
    int room = -1;                            // of the Experiments page
};

const Row rows[] = {
    { "Particle Lab", {} },
    { "Particle Lab, forces and log", {}, { "vectors", "log" } },
    { "Wave Tank", { { "lab", 1 } } },
    { "Wave Tank, measured", { { "lab", 1 } }, { "measure" } },
    { "Wave Tank, beads", { { "lab", 1 }, { "waveView", 1 } } },
    { "Chladni plate", { { "lab", 1 }, { "waveExperiment", 5 }, { "waveGrains", 1 }, { "plateSustain", 1 } } },
    { "Oscilloscope", { { "soundWavesActive", 1 } } },
    { "Waveguide", { { "soundWavesActive", 1 }, { "soundGuide", 1 } } },
    { "Waveguide effects",
      { { "soundWavesActive", 1 }, { "soundGuide", 1 }, { "guideFxType", 1 } }, { "soundEffects" } },
};

// Renders a block whenever it is due, and a key is pressed twice a second while things shall move.
void play(Processor& processor, std::chrono::milliseconds duration, bool moving)
{
    juce::AudioBuffer<float> audio(2, blockLength);
    const auto begin = std::chrono::steady_clock::now();
    const int blocks = (int) (std::chrono::duration<double>(duration).count() * sampleRate / blockLength);
    for (int block = 0; block < blocks; ++block)
    {
        juce::MidiBuffer midi;
        if (moving && block % 47 == 0)
            midi.addEvent(juce::MidiMessage::noteOn(1, 48 + block / 47 % 24, 0.8f), 0);
        processor.processBlock(audio, midi);
        std::this_thread::sleep_until(begin + std::chrono::duration<double>((block + 1) * blockLength / sampleRate));
    }
}

double processorSeconds(Processor& processor, bool moving)    // of the whole program, for each second played
{
    play(processor, 1s, moving);
    const std::clock_t before = std::clock();
    play(processor, 3s, moving);
    return (double) (std::clock() - before) / CLOCKS_PER_SEC / 3.0;
}

double costOfWindow(const Row& row, bool moving)
{
    const auto owned = std::make_unique<Processor>();    // too large for the stack
    Processor& processor = *owned;
    for (const Setting& setting : row.settings)
        processor.writeParameter(setting.id, setting.value);
    if (row.room >= 0)
        processor.openRoom((WorkshopMode) row.room);
    processor.writeParameter("run", moving ? 1.0f : 0.0f);
    processor.setRateAndBufferSizeDetails(sampleRate, blockLength);
    processor.prepareToPlay(sampleRate, blockLength);
    const double alone = processorSeconds(processor, moving);

    std::unique_ptr<Editor> editor;
    {
        const juce::MessageManagerLock windowsStandStill;
        editor = std::make_unique<Editor>(processor);
        for (const char* name : row.buttons)
            editor->button(name).triggerClick();
        editor->addToDesktop(0);
        editor->setVisible(true);
    }
    const double together = processorSeconds(processor, moving);
    const juce::MessageManagerLock windowsStandStill;
    editor = nullptr;
    return together - alone;
}

std::vector<Row> allRows()
{
    std::vector<Row> all(std::begin(rows), std::end(rows));
    for (std::size_t room = 0; room < roomCount; ++room)
        all.push_back({ .name = roomCards[room].title, .settings = { { "workshopActive", 1 } }, .room = (int) room });
    return all;
}

void measureAll(const std::string& wanted)
{
    std::printf("%-34s %12s %12s\n", "an open window, share of a core", "moving", "at rest");
    for (const Row& row : allRows())
    {
        if (std::string(row.name).find(wanted) == std::string::npos)
            continue;
        const double moving = costOfWindow(row, true), atRest = costOfWindow(row, false);
        std::printf("%-34s %10.1f %% %10.1f %%\n", row.name, 100.0 * moving, 100.0 * atRest);
        std::fflush(stdout);
    }
}
} // namespace

int main(int count, char** arguments)
{
    const juce::ScopedJuceInitialiser_GUI messageThread;
    if (juce::Desktop::getInstance().getDisplays().getPrimaryDisplay() == nullptr)
    {
        std::fprintf(stderr, "This needs a display, such as that of xvfb-run -a.\n");
        return 1;
    }
#ifdef __linux__
    // A bare display lacks names that a window manager would bring, and an error would end the program.
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
#endif
    std::thread host([wanted = std::string(count > 1 ? arguments[1] : "")]
    {
        measureAll(wanted);
        juce::MessageManager::getInstance()->stopDispatchLoop();
    });
    juce::MessageManager::getInstance()->runDispatchLoop();
    host.join();
}
