// "Reset defaults" takes back what belongs to the experiment on screen, and leaves everything else.
#include "tests/support/Host.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

namespace kelmo
{
// Each case gets a fresh host, moves its listed parameters away from their defaults and resets.
// Those in reset must then be back, those in kept must still be moved, and the settings in shown
// must hold what they were given.
TEST(ExperimentReset, returnsWhatTheShownExperimentHas)
{
    using Values = std::vector<std::pair<const char*, float>>;
    const struct
    {
        const char* name;
        Values shown;                        // what brings the experiment on screen; it stays
        std::vector<const char*> reset;
        std::vector<const char*> kept;
    } cases[] = {
        { "Particle Lab", {}, { "gain", "quantize", "bounce", "tension", "evtWall", "evtCurveCrossNote" },
          { "waveDamp", "evtDrop", "soundAHz", "globalTime" } },
        { "Wave Tank", { { "lab", 1.0f } },
          { "gain", "waveDamp", "waveOscAX", "pickupDPan", "evtDropChannel", "gravity" }, { "bounce", "evtWall" } },
        { "Chladni plate", { { "lab", 1.0f }, { "waveExperiment", 5.0f } }, { "plateHz" }, { "gravity" } },
        { "Sound Waves", { { "soundWavesActive", 1.0f } },
          { "gain", "soundAHz", "soundReflect", "guideFxDelay0", "guideFxComp3", "soundObstacleA" },
          { "quantize", "instrument", "bounce", "soundGuide" } },
        { "Optics", { { "workshopActive", 1.0f } }, { "optAngle", "evtOptReflectNote" },
          { "optShape", "rhythmBpm", "evtWall" } },
        { "Coupled pendulums", { { "workshopActive", 1.0f }, { "workshopMode", 2.0f }, { "coupledMode", 1.0f } },
          { "pendulumLength", "gravity" }, { "trammelRate", "harpLinks" } },
        { "Quantum Tunneling", { { "workshopActive", 1.0f }, { "workshopTunneling", 1.0f } }, { "tunnelEnergy" },
          { "tunnelling" } },
        { "Radioactive Decay", { { "workshopActive", 1.0f }, { "workshopDecay", 1.0f } }, { "decayDistance" }, { "decay" } },
        { "Soliton Canal", { { "workshopActive", 1.0f }, { "workshopCanal", 1.0f } }, { "canalDepth" },
          { "jetRadius" } },
    };
    for (const auto& c : cases)
    {
        Host host;
        host.prepare();
        const auto parameter = [&host](const char* id) { return host.processor->parameters.getParameter(id); };
        for (const auto& [id, value] : c.shown)
            host.set(id, value);
        for (const auto& ids : { c.reset, c.kept })
            for (const char* id : ids)
            {
                // A misspelt id ends the test here and is named, before the null pointer would be
                // used below.
                ASSERT_NE(parameter(id), nullptr) << id;
                const auto isIt = [id](const auto& set) { return set.first == std::string(id); };
                // Normalised values run from 0 to 1, and each goes to the end farther from its
                // default: 0.3 becomes 1, and 0.5 becomes 0. It has then moved by at least a half,
                // so a reset that does nothing cannot pass. An id that also brings up the
                // experiment is left alone, or the case would test another one.
                if (std::none_of(c.shown.begin(), c.shown.end(), isIt))
                    parameter(id)->setValueNotifyingHost(parameter(id)->getDefaultValue() < 0.5f ? 1.0f : 0.0f);
            }
        host.processor->resetExperiment();
        for (const char* id : c.reset)
            EXPECT_NEAR(parameter(id)->getValue(), parameter(id)->getDefaultValue(), 1.0e-4f) << c.name << ": " << id;
        for (const char* id : c.kept)
            EXPECT_NE(parameter(id)->getValue(), parameter(id)->getDefaultValue()) << c.name << ": " << id;
        // These are compared in the units of the table, such as 5 for waveExperiment, while
        // getValue above is normalised.
        for (const auto& [id, value] : c.shown)
            EXPECT_EQ(host.processor->storedValue(id), value) << c.name << ": " << id;
    }
}

// A block is rendered after each request, so that the processor has had a chance to act on it
// before the world is read.
TEST(ExperimentReset, clearsTheDrawnWalls)
{
    Host host;
    host.prepare();
    host.render(512);
    host.processor->post({ .kind = ActionKind::addBarrier, .p = { -1.0f, 1.0f }, .q = { 1.0f, 1.0f } });
    host.render(512);
    // Without a wall to begin with, the last check would pass even if the reset did nothing.
    ASSERT_GT(host.inside.world().barrierCount, 0);
    host.processor->resetExperiment();
    host.render(512);
    EXPECT_EQ(host.inside.world().barrierCount, 0);
}
} // namespace kelmo
