// The sections that stored poses and takes are made of.
#pragma once

#include "common/Archive.h"
#include "persistence/ProjectState.h"

namespace kelmo
{
// Each writes or reads one record. Stored projects depend on the order of the fields: new ones go to the end of a
// section, under a new version.
struct TakeArchive
{
    static void world(Archive&, World&);   // writing, too, leaves the World with a freshly built container
    static void waves(Archive&, WaveLab&);
    static void surface(Archive&, WaveSurface&);
    static void fallingSpheres(Archive&, WaveSpheres&);
    static void wavePose(Archive&, WavePose&);
};
} // namespace kelmo
