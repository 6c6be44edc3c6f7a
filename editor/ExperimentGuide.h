// What the guide panel tells about an experiment: the physics, the sound, and what to try.
#pragma once

#include "workshop/RoomCards.h"
#include "world/WaveLab.h"
#include "world/World.h"

namespace kelmo::experimentGuide
{
// UTF-8. The library of experiments searches the texts, and has room for 240 letters of the sound and of the use.
struct Article
{
    const char* physics;
    const char* sound;
    const char* use;
};

inline constexpr WorkshopMode machineRoom { 2 };               // holds several experiments

// Each article lives as long as the program. The articles of each lab stand in a file of their own: RoomArticles.cpp
// has those of the Experiments page.
const Article* workshop(WorkshopMode, int experiment);         // the number counts where a room holds several
const Article* particles(Scene);
const Article* waves(WaveExperiment);
const Article* sound(bool waveguideLab, bool effectSlot);      // the slot counts in the waveguide lab
} // namespace kelmo::experimentGuide
