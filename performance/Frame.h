// What a stretch of a host's block begins with, beside the parameters.
#pragma once

#include "common/HostClock.h"
#include "world/World.h"

#include <cstdint>

namespace kelmo
{
// Who wants the scene laid out anew. The host does so in passing, for an export or another sample rate, and must not
// cost the player anything: the lab is then as the project would open.
enum class Restart : std::int32_t { none, byHost, byPlayer };

// A stretch of a host block in which no parameter changes.
struct Frame
{
    HostClock clock;                       // at its first sample
    std::int32_t length = 0;               // samples
    Scene scene = Scene::freeFall;
    Restart restart = Restart::none;       // the scene starts anew before this frame
    bool continuation = false;             // not the first frame of its block
};
} // namespace kelmo
