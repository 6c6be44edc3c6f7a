// The Particle Lab's world, played with the mouse: spheres to throw, winds and suns to drag, walls to draw.
#pragma once

#include "editor/Backdrop.h"
#include "editor/Look.h"
#include "editor/Pace.h"
#include "editor/PlaceDrag.h"
#include "editor/Stroke.h"
#include "plugin/Processor.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <array>
#include <compare>
#include <map>

namespace kelmo
{
class Stage : public juce::Component
{
public:
    explicit Stage(Processor&);
    ~Stage() override { letGo(); }

    void update(const Snapshot&);           // does not repaint
    void refresh();                         // repaints when something that shows has changed
    void letGo();                           // of what the mouse holds: a host waits for the end of every gesture

    bool drawing = false;                   // a drag draws a wall
    bool showVectors = false;
    bool showLog = false;
    bool showWindZones = true;              // and lets them be dragged

    // The world, 10 by 6.2 m, always fits between the texts above and below it.
    juce::Point<float> toScreen(Vec) const;

    void paint(juce::Graphics&) override;
    void mouseMove(const juce::MouseEvent&) override;
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override;

private:
    struct Painting;                        // StagePainting.cpp

    struct TrailPoint
    {
        Vec position;
        double time;                        // ms, as those below: when it reached the window
        bool leapt;                         // here from elsewhere: no line leads to it
    };
    struct Trail                            // where a body has been
    {
        std::int32_t body = 0;              // its id; 0: free
        std::int32_t portalCooldown = 0;    // these two: of the body at the newest point
        Vec flight;                         // m/s
        std::array<TrailPoint, 180> points;
        int count = 0;
        int head = 0;                       // the next place to write

        const TrailPoint& newest(int before = 0) const     // or the one that many points before it
        {
            const int places = (int) points.size();
            return points[(std::size_t) ((head + places - 1 - before) % places)];
        }
    };
    struct EventMark : Snapshot::EventMark  // a sound to flash; its serial is 0 in an empty one
    {
        double time = 0.0;
    };
    static constexpr double flashLifetime = 490.0;
    double trailLifetime() const { return snapshot.scene == Scene::harmonograph ? 4000.0 : 430.0; }

    juce::Rectangle<float> drawingArea() const;
    float scale() const;                    // px for a metre; 0 where the view is too small for any
    Vec toWorld(juce::Point<float>) const;
    Boundary boundary() const;              // of the container as it is now
    const Body* findBody(juce::Point<float>) const;
    bool isPlayable() const { return isEnabled() && scale() > 0.0f; }

    void extendTrails(double now);
    void collectEvents(double now);
    bool isFading() const;                  // a trail or a flash, which changes the picture without a new snapshot

    bool grabHandle(Vec point);             // of a wind, a sun or a portal
    void grab(const Body&, Vec point, juce::int64 time);
    void drag(Vec target, juce::int64 time);
    void extendStroke(const juce::MouseEvent&);
    void showCursor(juce::Point<float>);

    Processor& processor;
    Snapshot snapshot;
    // A sphere has so many gradients that each look of one is painted only once.
    struct BallLook
    {
        juce::uint32 colour;
        int radius, x, y;                   // quarters of a pixel; x and y: where in its pixel the middle lies
        auto operator<=>(const BallLook&) const = default;
    };
    mutable std::map<BallLook, DisplayPicture> balls;

    Backdrop backdrop;
    Look look;
    Pace pace { *this };
    std::array<Trail, maxBodies> trails;
    std::array<EventMark, 32> eventMarks;
    std::uint64_t seenEventCount = 0;

    PlaceDrag handle;
    Stroke stroke;
    std::int32_t heldBody = 0;              // id; 0: none
    Vec grabOffset;                         // from the pointer to the middle of what it holds
    Vec throwVelocity;
    Vec lastDragPoint;
    juce::int64 lastDragTime = 0;           // ms
};
} // namespace kelmo
