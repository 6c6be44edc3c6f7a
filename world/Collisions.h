// Bodies of the Particle Lab that meet: they pass as ghosts, fuse, or bounce and sound; a hard hit asks for a split.
#pragma once

#include "world/World.h"

namespace kelmo
{
struct SplitRequest
{
    std::int32_t id = 0;       // not the index: other bodies may fuse or split first
    Vec direction;
    Impact contact;
};
struct SplitRequests           // of one step
{
    std::array<SplitRequest, maxBodies> requests;
    int count = 0;
};

void collidePairs(World&, Impacts&, SplitRequests&) noexcept;   // one pass over all pairs
} // namespace kelmo
