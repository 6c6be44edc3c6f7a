// The tube of the Sound Waves page: how long it is, and how long its sound and its pulse take.
#pragma once

#include "sound/SoundWaves.h"

namespace kelmo::soundWaves
{
inline constexpr float tubeLength = 3.0f;              // metres
inline constexpr double speedOfSound = 343.0;          // metres per second, at a time scale of 1
inline constexpr double pulseLength = 0.03;            // seconds
inline constexpr float silentGain = 0.00001f;          // of a path

// When the last echo of a pulse has gone by, in seconds since it left the source.
inline double pulseEnd(const Settings& settings) noexcept
{
    const double longestWay = settings.multiReflect ? 21.0 : 6.0;    // metres
    return longestWay / (speedOfSound * settings.speed) + pulseLength;
}
} // namespace kelmo::soundWaves
