// What the editor shows: one plain record, filled by the audio thread and copied whole.
#pragma once

#include "common/Lab.h"
#include "sound/GuideEffects.h"
#include "sound/SoundWaves.h"
#include "workshop/LiveTone.h"
#include "workshop/RoomPicture.h"
#include "world/WaveLab.h"
#include "world/WaveSphere.h"
#include "world/WaveSurface.h"
#include "world/World.h"

#include <array>
#include <cstdint>
#include <type_traits>

namespace kelmo
{
struct Snapshot
{
    struct EventMark
    {
        Vec position;
        float strength = 0.0f;
        Contact contact = Contact::wall;
        std::uint64_t serial = 0;       // the ring's count after this entry: 1 for the first event ever
        std::int32_t note = 0;          // -1 for an event that was reported but has not sounded
        std::int32_t sector = 0;
        std::int32_t tag = 0;           // the barrier that was struck, -1 for none
    };
    using EventRing = std::array<EventMark, 32>;   // entry k of the count stands at k mod 32

    Lab lab = Lab::particles;           // the open one

    // Sound Waves page, written while it is shown
    soundWaves::Settings soundSettings;

    float timeScale = 1.0f;
    bool running = true;
    float limiterReduction = 0.0f;      // dB, above 0 while the output limiter holds back

    // Sound Waves page
    guideEffects::Scope guideScope;
    std::int32_t guideEffectType = 0;

    // Particle Lab, written with every snapshot
    std::array<Body, maxBodies> bodies;
    EventRing struckEvents;
    std::array<Vec, maxBodies> accelerations {};
    std::array<std::array<Vec, 13>, 9> fieldGrid {};   // written while the force overlay is on
    EventRing scheduledEvents;
    std::uint64_t scheduledCount = 0;
    std::array<PredictedPath, maxBodies> predictions {};
    std::int32_t bodyCount = 0;
    std::int32_t grabbedBody = 0;       // id, 0 for none
    float kineticEnergy = 0.0f;
    std::uint64_t struckCount = 0;
    std::uint64_t resetCount = 0;       // a view that keeps trails starts them afresh when this has changed
    std::int32_t lastStruckNote = -1;
    Scene scene = Scene::freeFall;
    Shape containerShape = Shape::chamber;
    std::int32_t fieldKind = 0;
    float containerRadius = 0.0f;
    float gravityAngle = 0.0f;          // radians, 0 pulls down
    float gravity = 9.81f;
    bool plinko = false;

    // Wave Tank, written while it is shown
    TankShape tankShape = TankShape::ellipse;
    WaveExperiment waveExperiment = WaveExperiment::openTank;
    std::array<Vec, 4> pickupPositions { { { -1.25f, 0.75f }, { 1.1f, -0.54f }, { -2.12f, -0.92f }, { 2.1f, 0.94f } } };
    std::uint32_t pickupMask = WaveLab::stereoPickups;       // bit k: pickup k + 1 is on
    WaveLab::Field heights {};
    WaveLab::CellMask solidCells {};    // what the player drew, not the shape of the tank
    WaveSurface surface {};

    // Experiments page, written while it is shown
    RoomPicture room;
    Measurement liveReading;            // of the tone that follows the room
    bool liveSound = false;             // it is on

    float slitWidth = 1.0f;
    bool movingSourceOn = false;
    Vec movingSource;
    std::array<float, std::tuple_size_v<WaveSpheres>> sphereHeights {};   // 0 when not falling
    std::array<Vec, std::tuple_size_v<WaveSpheres>> spherePositions {};

    std::array<Barrier, 8> plinkoObstacles;
    std::array<Barrier, maxBarriers> barriers;
    std::int32_t barrierCount = 0;
    std::array<bool, 3> poseRecallable {};
    bool rewinding = false;
    bool buoyancy = false;
    float vortex = 0.0f;
    std::array<WindZone, 3> windZones { { { {}, 0.78f, 2.5f, -79.796f, 0.0f },
                                          { {}, 0.78f, 2.5f, -79.796f, 0.0f },
                                          { {}, 0.78f, 2.5f, -79.796f, 0.0f } } };
    float ringGap = 0.55f;
    bool polygonRings = false;
    float drag = 0.0f;
    std::array<float, 3> ringOpenings {};
    std::array<Vec, 2> portals {};
    std::array<Vec, 4> sunPositions {};
    std::array<float, 4> sunWeights {};
    float orbitTide = 0.0f;
    float laserAngle = 0.0f;            // radians
    Vec laserOrigin;
};
static_assert(std::is_trivially_copyable_v<Snapshot>);

// The last eight seconds of water under the pickups, one entry a visual step (72 a second).
struct WaveMonitor
{
    struct Entry
    {
        std::array<float, 4> heights {};    // 0 for a pickup that is off
        std::uint8_t events = 0;            // bits 1, 2, 4, 8: drop, reflection, reinforcement, cancellation
    };
    std::array<Entry, 577> entries {};
    std::array<std::uint64_t, 4> pickupMovedAt {};   // the step at which a pickup's trace begins
    std::uint64_t steps = 0;                         // the entry of step s stands at s mod 577
    std::uint8_t pendingEvents = 0;

    void restart() noexcept                          // no trace reaches back to the entries that there are
    {
        pickupMovedAt = {};
        steps = 0;
        pendingEvents = 0;
    }
};
} // namespace kelmo
