// The four labs, of which one is open.
#pragma once

#include "common/Parameters.h"

#include <cstdint>

namespace kelmo
{
enum class Lab : std::int32_t { particles, waves, sound, workshop };
inline constexpr const char* labTitles[] = { "Particle Lab", "Wave Tank", "Sound Waves", "Experiments" };

// Which lab the parameters open. `read` gives a parameter's value, as the audio thread or as the window sees it.
template <typename Read> Lab chosenLab(Read read)
{
    const auto isOn = [&](CachedParameter parameter) { return read(parameter) >= 0.5f; };
    return isOn("soundWavesActive") ? Lab::sound
           : isOn("workshopActive") ? Lab::workshop
           : isOn("lab")            ? Lab::waves
                                    : Lab::particles;
}
} // namespace kelmo
