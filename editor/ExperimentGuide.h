// What the guide panel tells about an experiment: the physics, the sound, and what to try.
#pragma once

#include "workshop/RoomCards.h"
#include "world/WaveLab.h"
#include "world/World.h"

namespace kelmo::experimentGuide
{
// UTF-8. An experiment whose article is not written yet has empty texts.
struct Article
{
    const char* physics = "";
    const char* sound = "";
    const char* use = "";
};

// Each article lives as long as the program.
const Article* workshop(WorkshopMode, int experiment);
const Article* particles(Scene);
const Article* waves(WaveExperiment);
const Article* sound(bool waveguideLab, bool effectSlot);
} // namespace kelmo::experimentGuide
