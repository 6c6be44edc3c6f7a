// The Wave Tank's water from above or aslant: a click stirs it, and pickups, oscillators and barriers are set in it.
#pragma once

#include "editor/Backdrop.h"
#include "editor/Look.h"
#include "editor/Pace.h"
#include "editor/PlaceDrag.h"
#include "editor/Stroke.h"
#include "editor/WaveSurfaceShading.h"
#include "plugin/Processor.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <array>
#include <functional>
#include <optional>

namespace kelmo
{
inline const std::array<juce::Colour, WaveLab::pickupCount> pickupColours {
    juce::Colour { 0xff66f1de }, juce::Colour { 0xffac8ef2 }, juce::Colour { 0xffffbd83 }, juce::Colour { 0xff86bcff }
};
inline const juce::Colour cancellationColour { 0xffa6a8cf };

// How the water lies on the screen: straight from above, or under a camera that is tilted towards the horizon.
struct SurfaceView
{
    juce::Point<float> centre;
    float scale = 0.0f;                     // px per unit of the tank; 0 in a window without room
    float flatness = 1.0f;                  // the cosine of the tilt
    float relief = 0.0f;                    // of the surface's height; 0 from above

    juce::Point<float> project(Vec, float height = 0.0f) const;
    Vec unproject(juce::Point<float>) const;                       // on still water
    juce::Point<float> above(Vec, float height) const;             // of a falling sphere
    juce::Rectangle<float> area() const;                           // of the whole grid, from above
    float cell() const { return scale * WaveLab::cellSize; }       // px
};

class Tank : public juce::Component
{
public:
    explicit Tank(Processor&);

    void update(const Snapshot&);           // does not repaint
    void refresh();                         // repaints when something that shows has changed
    void letGo();                           // of what the mouse drags or draws
    int freePickup() const;                 // C, or D when C is there; -1: both are
    void addPickupAt(Vec);

    // The page sets these.
    bool drawBarrier = false;
    bool dropMode = false;                  // a click drops a sphere
    bool beadView = false;                  // aslant
    bool showGrains = false;
    bool pickupMode = false;                // a double-click sets a pickup
    bool oscillatorMode = false;            // a drag moves an oscillator
    int selectedPickup = 0;
    std::function<void(int pickup)> onPickupChosen;
    float tilt = 37.0f;                     // degrees
    float relief = 0.95f;
    float contrast = 1.0f;
    bool contours = true;

    int grainsAtNodes() const { return surface.settledCount; }

    void paint(juce::Graphics&) override;
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override;

private:
    struct Flash
    {
        Snapshot::EventMark event;          // serial 0: none
        double stamp = 0.0;                 // ms, when it reached the window
    };

    static constexpr double flashLifetime = 625.0;
    void takeFlashes(const Snapshot&);
    bool isFlashing() const;
    SurfaceView view() const;
    bool isPlayable() const { return isEnabled() && view().scale > 0.0f; }    // events reach disabled views, too
    bool isPlate() const { return experiment == WaveExperiment::chladniPlate; }
    bool isOpenWater(Vec) const;            // not beyond the wall, not on the experiment's obstacle
    static int cellOf(Vec);                 // the nearest cell for places beyond the grid
    float heightAt(Vec) const;              // of the water that is drawn; 0 from above
    std::array<Vec, 2> oscillators() const;

    Vec excitationAt(juce::Point<float>) const;
    int pickupAt(juce::Point<float>) const;                        // -1: none
    int sphereAt(juce::Point<float>) const;
    void removeAt(juce::Point<float>);
    void grabOscillator(juce::Point<float>);
    void grabPickup(int pickup, juce::Point<float>);
    void grab(Vec handle, juce::Point<float> pointer, const char* idOfX, const char* idOfY);
    void placePickup(const juce::MouseEvent&);
    void stir(const juce::MouseEvent&);

    // TankPainting.cpp
    void paintBackdrop(juce::Graphics&, const SurfaceView&, const juce::Path& outline);
    void paintWater(juce::Graphics&, const SurfaceView&, const juce::Path& outline);
    void paintRim(juce::Graphics&, const juce::Path& outline) const;
    void paintGrid(juce::Graphics&, const SurfaceView&) const;
    void paintSlowRegion(juce::Graphics&, const SurfaceView&) const;
    void paintBarriers(juce::Graphics&, const SurfaceView&) const;
    void paintStroke(juce::Graphics&, const SurfaceView&) const;
    void paintGrains(juce::Graphics&, const SurfaceView&) const;
    void paintPickups(juce::Graphics&, const SurfaceView&) const;
    void paintOscillators(juce::Graphics&, const SurfaceView&, const juce::Path& outline) const;
    void paintMovingSource(juce::Graphics&, const SurfaceView&) const;
    void paintFlashes(juce::Graphics&, const SurfaceView&) const;
    void paintSpheres(juce::Graphics&, const SurfaceView&) const;
    void paintCaptions(juce::Graphics&) const;
    void paintLegend(juce::Graphics&, juce::Rectangle<int>) const;
    juce::String hint() const;

    // TankBeads.cpp
    void paintDish(juce::Graphics&, const SurfaceView&, const juce::Path& outline) const;
    void paintBeads(juce::Graphics&, const SurfaceView&, const juce::Path& outline);

    Processor& processor;

    // From the last snapshot; before there is one, from an empty one
    WaveLab::Field heights {};
    WaveLab::CellMask blocked {};           // drawn barriers and the experiment's obstacle
    WaveSurface surface {};
    TankShape tankShape {};
    WaveExperiment experiment {};
    float slit = 0.0f;
    std::array<Vec, WaveLab::pickupCount> pickups {};
    std::uint32_t pickupMask = 0;
    std::optional<Vec> movingSource;
    std::array<float, std::tuple_size_v<WaveSpheres>> sphereHeights {};
    std::array<Vec, std::tuple_size_v<WaveSpheres>> spherePositions {};
    float peakReduction = 0.0f;             // dB

    std::array<Flash, 32> flashes {};
    std::uint64_t lastEvent = 0;
    std::uint64_t lastReset = 0;

    Look look;
    Pace pace { *this };
    Backdrop backdrop;
    juce::Image shading { juce::Image::RGB, waveView::width, waveView::height, true };
    DisplayPicture waterPicture;            // from above or as beads; painted anew only when it has changed
    Look waterLook;

    PlaceDrag drag;
    int dragOscillator = -1;                // -1: none, or a pickup is dragged
    juce::Point<float> grabOffset;          // px from the pointer to the middle of what it holds
    Stroke stroke;
};
} // namespace kelmo
