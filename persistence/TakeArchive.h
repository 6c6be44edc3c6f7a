// The sections that stored poses and takes are made of.
#pragma once

#include "common/Archive.h"
#include "world/ProjectState.h"

namespace kelmo
{
class Piano;
struct Running;
struct Take;

// No simulation comes near it, and all can still square and cube it: a damaged one may sound odd, but stays a sound.
inline constexpr double largestInSimulations = 1e6;

// Each writes or reads one record. Stored projects depend on the order of the fields: new ones go to the end of a
// section, under a new version.
struct TakeArchive
{
    static void controls(Archive&, Controls&);
    static void world(Archive&, World&);   // writing, too, leaves the World with a freshly built container
    static void waves(Archive&, WaveLab&);
    static void surface(Archive&, WaveSurface&);
    static void fallingSpheres(Archive&, WaveSpheres&);
    static void wavePose(Archive&, WavePose&);

    // All that runs where a take begins. Writing trims a few values that may lie a little outside of their range.
    static void start(Archive&, Running&, double sampleRate, const Piano&);
    // What went into it, of its first blocks; reading finds out how many there are.
    static void timeline(Archive&, Take&, std::size_t blockCount);
};
} // namespace kelmo
