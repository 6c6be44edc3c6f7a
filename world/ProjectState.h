// What a project remembers of the labs beside their parameters: drawn barriers, and the poses that the player has kept.
//
// All of these are plain values of a fixed size, so that the audio thread can fill and copy them. They are large (a
// wave pose takes 140 KB): keep them on the heap, and off the stack of the host's audio thread.
#pragma once

#include "world/WaveLab.h"
#include "world/WaveSphere.h"
#include "world/WaveSurface.h"
#include "world/World.h"

#include <array>
#include <cstdint>

namespace kelmo
{
// The wave tank as it was when the player kept it, with the settings that belong to it.
struct WavePose
{
    WaveLab lab;
    WaveSpheres spheres {};
    std::array<float, 4> pickupSamples {};       // left and right of the sample before, then of the last one
    double sphereClock = 0.0;                    // the three clocks count shares of a step, below 1
    std::array<double, 2> gridClocks {};         // of the visual grid, then of the audio grid
    TankShape tankShape = TankShape::square;     // the pose can come back only into these two
    WaveExperiment waveExperiment = WaveExperiment::openTank;
    bool used = false;
    WaveSurface surface;

    // Parameters that belong to the tank (performance/TankPose.cpp has their order); old projects may lack them.
    std::array<float, 10> settings {};
    bool settingsStored = false;
    std::array<float, 9> oscillators {};
    bool oscillatorsStored = false;

    bool fits(TankShape shape, WaveExperiment experiment) const noexcept
    {
        return used && tankShape == shape && waveExperiment == experiment;
    }
};
using WavePoses = std::array<WavePose, 3>;

// Bodies halve their mass with every fission, but only damage gives a lighter one, which a first contact would throw to
// infinity. 0 is no mass of its own.
inline constexpr float lightestBody = 1e-9f;

// The barriers of one scene of the Particle Lab and of the wave tank, and the poses of all scenes. At first nothing is
// drawn or kept.
struct ProjectState
{
    struct Pose
    {
        std::array<Barrier, maxBarriers> barriers;
        std::int32_t barrierCount = 0;
        Bodies bodies;
        std::int32_t bodyCount = 0;     // 0: nothing kept here
        float radius = 0.0f;            // of the container, above 0 for a round one
        std::uint64_t elapsed = 0;      // steps of the scene
        World world;                    // all of it, when `used`; else only its scene and the lists above are known
        double phase = 0.0;             // the clock of the world: share of a step, below 1,
        std::int32_t publishStep = 0;   // steps since the last copy for rewinding, 0 to 5,
        std::int32_t slow = 0;          // and samples of slow motion that are left
        bool used = false;
    };

    std::int32_t scene = 0;
    std::array<Barrier, maxBarriers> barriers;
    std::int32_t barrierCount = 0;
    std::array<Pose, 3> poses;
    WaveLab::CellMask waveMask {};      // cells under the barriers in the wave tank
};
} // namespace kelmo
