// A room as the player sees and touches it: its drawing, the history that it draws, and its handles. Message thread.
//
//     class View : public RoomView<Picture>
//     {
//         using RoomView::RoomView;
//         void update(const Picture& before, const Picture& now) override;    // keeps the history
//         void paintStill(Graphics&) const override;                          // what stands still: the panel, titles
//         void paint(Graphics&) const override;                               // what moves, over that
//         std::optional<Grip> press(const juce::MouseEvent&) override;        // what the mouse takes hold of
//     };
//
// A handle is drawn and hit by one layout function. A view lives as long as the window, whichever room is open.
#pragma once

#include "editor/Mouse.h"
#include "editor/rooms/Painting.h"
#include "workshop/RoomPicture.h"

#include <juce_gui_basics/juce_gui_basics.h>

#include <array>
#include <functional>
#include <optional>

namespace kelmo
{
class Processor;

// What the mouse holds from a press to its end.
struct Grip
{
    const char* x = nullptr;                                       // parameters that the drag moves; none for a throw
    const char* y = nullptr;
    std::function<std::optional<Vec>(Point)> valueAt = {};         // in their units; nothing: this place says nothing
    bool jumps = false;                                            // the press is the first step
    std::function<void(Point)> moved = {};                         // each step of a throw, a stroke, a bob held by hand
    std::function<void(Point)> released = {};                      // what letting go means; not when the drag is broken off
    std::function<void()> ended = {};                              // in either case: the bob is free again
    bool aims = false;                                             // a throw or a stroke, which holds nothing
};

// An event of the room, to flash where it happened.
struct Flash
{
    Vec position {};                       // in the room's units
    float strength = 0.0f;
    Contact contact = Contact::wall;
    std::int32_t note = -1;
    double time = -1.0e9;                  // ms, of juce::Time::getMillisecondCounterHiRes(); an empty one is long ago
};
using Flashes = std::array<Flash, 32>;     // the latest, in any order

class AnyRoomView
{
public:
    explicit AnyRoomView(Processor& owner) : processor(owner) {}
    virtual ~AnyRoomView() = default;

    virtual void take(const RoomPicture&, bool justEntered) = 0;
    virtual void paintStill(Graphics&) const {}
    virtual float stillDependsOn() const { return 0.0f; }          // a number that changes when paintStill() would
    virtual void paint(Graphics&) const = 0;
    virtual std::optional<Grip> press(const juce::MouseEvent&) { return {}; }
    virtual void wheel(const juce::MouseEvent&, int /*steps*/) {}      // up is positive
    virtual String help() const { return {}; }                     // the view's tooltip
    virtual int handles() const { return 0; }                      // which set there is: when it changes, a drag breaks off

    Rectangle<float> area;                 // of the view, from (0, 0)
    const Flashes* flashes = nullptr;

protected:
    void post(int gesture, Vec point = {}, Vec drag = {}) const;
    void post(ActionKind, Vec point, Vec drag, int argument = 0) const;
    void postStep(int gesture, Vec point) const;                   // of a drag that holds a part of the room
    float value(const char* parameter) const;                      // in its own units, as the host knows it
    void set(const char* parameter, float value) const;            // in one step that the host can undo
    void drawFlashes(Graphics&, Point shift = {}) const;           // on the map of RoomMap
    // For a room with a map of its own: draw(flash, age), the age from 0 to 1.
    template <typename Draw> void eachFlash(EventRange types, double life /* ms */, Draw draw) const
    {
        const double now = juce::Time::getMillisecondCounterHiRes();
        for (const Flash& flash : *flashes)
            if (types.contains(flash.contact) && now - flash.time < life)
                draw(flash, (float) ((now - flash.time) / life));
    }

    bool isOnMap(const juce::MouseEvent&) const;
    static bool takesAway(const juce::MouseEvent&);                // with the right button, or with Ctrl
    static int semitones(const juce::MouseEvent&, int steps);      // with Shift a step of the wheel is an octave

    Processor& processor;
};

template <typename Picture> class RoomView : public AnyRoomView
{
public:
    using AnyRoomView::AnyRoomView;

    void take(const RoomPicture& room, bool justEntered) final
    {
        entered = justEntered;
        const Picture& now = room.as<Picture>();
        update(picture, now);
        picture = now;
    }

protected:
    virtual void update(const Picture& /*before*/, const Picture& /*now*/) {}

    Picture picture {};                    // the latest
    bool entered = false;                  // the player came in with this picture; the one before may be an old one
};

// The last so many values, for a trace. Entry 0 is the oldest.
template <typename Entry, std::size_t capacity> class History
{
public:
    void clear() noexcept { count = 0; }
    void add(const Entry& entry) noexcept
    {
        entries[next] = entry;
        next = (next + 1) % capacity;
        count = std::min(count + 1, capacity);
    }
    std::size_t size() const noexcept { return count; }
    bool isEmpty() const noexcept { return count == 0; }
    const Entry& operator[](std::size_t i) const noexcept { return entries[(next + capacity - count + i) % capacity]; }
    const Entry& newest() const noexcept { return (*this)[count - 1]; }

private:
    std::array<Entry, capacity> entries {};
    std::size_t next = 0;
    std::size_t count = 0;
};
} // namespace kelmo
