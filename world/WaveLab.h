// The Wave Tank: ripples on shallow water, or a singing plate, that are heard through pickups and where waves meet.
#pragma once

#include "common/Events.h"
#include "common/Vec.h"

#include <array>
#include <cstdint>

namespace kelmo
{
enum class Material : std::int32_t;   // of the tank's wall; defined with the particle world

// Stored projects number these: append, never reorder.
enum class TankShape : std::int32_t { square, circle, ellipse, pentagon, hexagon };
enum class WaveExperiment : std::int32_t { openTank, singleSlit, doubleSlit, refraction, solidBarrier, chladniPlate };
enum class Exciter : std::int32_t { waterDrop, sineBurst, pulse, movingTone };

// The whole tank as one plain value: wave poses and takes copy it. Everything but the static geometry belongs to the
// audio thread. The same water is simulated on two clocks that never meet: slowly for the eye and the events, and
// fast enough to be heard through the pickups.
struct WaveLab
{
    static constexpr int columns = 42;
    static constexpr int rows = 28;
    static constexpr int gridSize = columns * rows;
    static constexpr float cellSize = 0.23809524f;        // 1 / 4.2, rounded once: 1.0f / 4.2f is a larger float
    static constexpr Vec corner { -5.0f, -3.3333333f };   // of cell 0; the grid is centred on (0, 0)
    static constexpr int stepsPerSecond = 72;             // of the visual grid and the layers
    static constexpr int audioStepsPerSecond = 4800;
    static constexpr int pickupCount = 4;
    static constexpr std::int32_t stereoPickups = 3;      // the bits of pickups A and B, which are always on

    using Field = std::array<float, gridSize>;            // by row, then column
    using CellMask = std::array<bool, gridSize>;

    struct Source
    {
        static constexpr std::int32_t oscillator = 4;     // the kind behind the four exciters

        std::int32_t kind = 0;                            // an Exciter, or the oscillator
        std::int32_t age = 0;                             // the step it is in, from 1; 0 or less: the slot is free
        float gain = 0.0f;                                // signed
        std::array<std::int32_t, 25> taps {};             // the cells that it drives
        std::array<float, 25> weights {};
        std::int32_t tapCount = 0;
        Vec origin {};
        Vec position {};                                  // leaves the origin only for a moving tone
        float travel = 0.0f;                              // of a moving tone, to the right of its origin
        float hz = 0.0f;                                  // of an oscillator, on the visual clock
        float phase = 0.0f;                               // of an oscillator, degrees
        std::int32_t frames = 0;                          // an oscillator's lifetime in steps
    };

    // Dry cells stay at 0, but for one use: on the plate the audio grid's first velocities carry the pickups' samples.
    struct FieldGrid
    {
        Field height {};
        Field velocity {};                                // height per step
        std::array<Source, 12> sources {};

        void clear() noexcept;
    };

    struct Meter                                          // keeps one kind of event in one region from chattering
    {
        float level = 0.0f;                               // of the last event, fading
        std::int32_t cooldown = 0;                        // steps until the next may come
    };

    struct Shore                                          // the wet cells beside a dry one
    {
        float loss = -1.0f;                               // the wall loss that "kept" belongs to; below 0: find it anew
        Field kept {};                                    // of a cell's velocity: all, less at the shore, none when dry
        std::array<std::int32_t, gridSize> cells {};
        std::int32_t count = 0;
    };

    struct PickupRequest                                  // what the pickups were last placed for
    {
        std::array<Vec, pickupCount> positions {};
        std::uint32_t mask = 0;
        bool valid = false;                               // until the water changes

        bool operator==(const PickupRequest&) const = default;
    };

    struct PlateResonance                                 // how far each mode of the plate is from the drive frequency
    {
        float hz = -1.0f;                                 // the frequency that the divisors belong to
        std::array<float, 7> divisors {};
    };

    TankShape shape = TankShape::square;
    WaveExperiment experiment = WaveExperiment::openTank;
    std::array<Vec, pickupCount> pickups {
        { { -1.25f, 0.75f }, { 1.1f, -0.54f }, { -2.12f, -0.92f }, { 2.1f, 0.94f } }
    };
    std::uint32_t pickupMask = stereoPickups;
    Field speedMap {};                                    // factor of the squared wave speed
    Field curvature {};                                   // scratch of one step
    float aperture = 1.0f;                                // opening of the slits
    float dispersion = 0.0f;
    float sourceSpeed = 0.56f;                            // of a moving tone, as a share of the wave speed
    CellMask wet {};
    CellMask userBarriers {};
    float plateHz = 138.0f;
    float platePhaseVisual = 0.0f;                        // radians
    float platePhaseAudio = 0.0f;
    float plateDrive = 0.0f;
    std::array<std::int32_t, gridSize> cells {};          // the wet cells in increasing order
    std::int32_t cellCount = 0;
    bool maskValid = false;
    float speedSquared = 0.25f;                           // cells per step, squared
    float damping = 0.995f;                               // what a step leaves of the velocity
    float wallLoss = 0.97f;                               // the same, beside a wall
    float wallSign = 1.0f;                                // -1: the wall holds the surface; 1: it lets it move
    FieldGrid visual;
    FieldGrid audio;
    std::array<FieldGrid, 8> layers {};                   // one recent excitation each, to tell where two of them meet
    std::array<std::int32_t, 8> layerAge {};              // steps since the excitation; 0: the layer is free
    std::array<std::array<Meter, 3>, 3> meters {};        // by kind of event, then left, middle and right
    std::uint64_t nextLayer = 0;
    std::uint64_t layerCount = 0;                         // used since the last clearing
    std::uint32_t warmup = 0;                             // visual steps with layers since the last clearing

    // These follow from the above. A tank that is read from a file starts without them and finds them again.
    Shore shore;
    PickupRequest placed;
    PlateResonance resonance;

    // Geometry; the editor calls these too.
    static Vec point(int column, int row) noexcept;
    static bool contains(TankShape, Vec) noexcept;
    static bool barrier(WaveExperiment, Vec, float aperture) noexcept;
    static int cellAt(Vec) noexcept;                      // only for points on the grid
    static Vec centreOf(int cell) noexcept { return point(cell % columns, cell / columns); }
    static float read(const Field&, Vec) noexcept;        // between the four nearest cell centres

    // Settings. All that changes a cell also stills the water.
    bool configure(TankShape, Material wall, float speed, float damp, WaveExperiment, float aperture,
                   float dispersion) noexcept;            // true when the geometry changed
    void rebuildMask() noexcept;
    void clear() noexcept;
    bool addBarrier(Vec a, Vec b, bool commit) noexcept;  // false: too short; the water changes with the commit
    void commitBarriers() noexcept;
    void clearBarriers() noexcept;
    void restoreBarriers(const CellMask&) noexcept;
    bool configurePickups(const std::array<Vec, pickupCount>&, std::uint32_t mask) noexcept;   // true: one changed

    // Excitation.
    bool canExcite(Vec) const noexcept;
    bool nearestExcitation(Vec&) const noexcept;          // false: no water within a distance of 1
    void excite(Vec, Exciter, float strength) noexcept;
    bool exciteOscillator(Vec, float hz, float phaseDegrees, float level, float seconds) noexcept;
    bool movingSource(Vec&) const noexcept;
    void prepareTaps(Source&, Vec) const noexcept;
    static void placeSource(FieldGrid&, const Source&) noexcept;
    void launch(const Source&) noexcept;

    // One step of a clock.
    Impacts advanceVisual(bool sustain, float sensitivity) noexcept;
    std::array<float, pickupCount> advanceAudio() noexcept;
    void advance(FieldGrid&) noexcept;
    void advancePlate(FieldGrid&) noexcept;               // the visual or the audio grid
    float plateAmplitude(Vec) const noexcept;
    float pickupMovement(std::size_t pickup) const noexcept;   // of the visible surface, 0 to 1

    // Events; sensitivity above 1 lets fainter waves sound.
    void detectReflection(Impacts&, float sensitivity) noexcept;
    void detectInterference(Impacts&, float sensitivity) noexcept;
    void emitWaveEvent(Impacts&, int kind, int cell, float value, float sensitivity) noexcept;

private:
    void resizeSlits(float width) noexcept;
    void listWater() noexcept;
    bool touchesWall(int cell) const noexcept;
    Vec nearestWater(Vec, Vec fallback) const noexcept;
    void advanceSources(FieldGrid&) const noexcept;
    void moveTone(Source&) const noexcept;
    void findShore() noexcept;
    Field bend(const Field&) const noexcept;
    Field acceleration(const Field& height) noexcept;
    void advanceLayers() noexcept;
    void showPlate() noexcept;
    void soundPlate(FieldGrid&) noexcept;
    void fadeMeters() noexcept;
};
} // namespace kelmo
