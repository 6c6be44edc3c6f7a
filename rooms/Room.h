// A room of the Experiments page: what the workshop gives to each, and what it gets back.
//
// A room is a `struct Room` in a namespace of its own, with its simulation in the same two files. It has
//
//     static constexpr RoomCard card;                     its name, its parameters and its events
//     static const RoomPage& page();                      its controls and its picture: editor/rooms/, with the room's name
//     bool configure(const Parameters&, const Pass&);     reads the settings; true: the experiment starts anew
//     void reset();                                       to the start, with the settings as they are
//     void press(const Key&, Impacts&);                   a MIDI key
//     Picture picture() const;                            what the window draws: plain data, copied whole; may take a Tick
//     void archive(Archive&);                             its block of a stored take; of the first three: the workshop's
//     Reading measure() const;                            what "Live sound" plays, where the card has an observable
//
// and may have some of these. It steps or advances; nobody else notices that a gesture or a sound is misspelt:
//
//     void gesture(const Gesture&, Impacts&);             a button, a click or a drag in the window
//     void step(int root, Impacts&);                      1/360 s at normal pace; the room's `StepClock clock` counts
//     void advance(const Tick&, Impacts&);                in place of step and clock: one sample, at a pace of its own
//     Stereo sound(const Tick&);                          only where the room sounds by itself, not through events
//     void launch(const Gesture&, Impacts&);              with launchAction: a throw that has its own kind of action
//     static constexpr bool goesOn = true;                it does not start anew when the player comes back
//
// All but page() belong to the audio thread. A room is copied whole, so it holds no pointers.
#pragma once

#include "common/Action.h"
#include "common/Archive.h"
#include "common/Events.h"
#include "common/HostClock.h"
#include "common/ParameterRow.h"
#include "common/Parameters.h"
#include "common/Stereo.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <functional>
#include <memory>
#include <span>

namespace kelmo
{
struct RoomPage;

// ---- What a room is

enum class Timbre : std::int32_t { soft, warm, bright };    // how much of the upper partials a live tone has

// What one can listen to while a room runs.
struct Observable
{
    const char* name = nullptr;            // null: the room has none
    const char* unit = "";                 // UTF-8
    Timbre timbre = Timbre::soft;
    float gain = 1.0f;                     // lifts the quiet ones where cues are balanced
};

// What the routing offers and "Reset defaults" puts back: mostly a whole room, or one of the experiments that it holds.
struct RoomPart
{
    const char* title;
    int number;                            // among the room's experiments
    std::array<const char*, 2> prefixes;   // what the IDs of its parameters begin with; the second may be null
    EventRange events;
    EventRange otherEvents { (Contact) 1, (Contact) 0 };    // mostly empty

    constexpr bool makes(Contact type) const noexcept { return events.contains(type) || otherEvents.contains(type); }
};
using ReadParameter = std::function<float(CachedParameter)>;

struct RoomCard
{
    const char* title;
    const char* key;                       // what the IDs of its parameters begin with
    EventRange events;
    Observable observable = {};
    std::span<const ParameterRow> parameters = {};
    const char* toggle = nullptr;          // the parameter that opens it; null for the first five, which two lists choose
    bool limitsVoices = false;             // many of its notes at once keep their balance but not their sum
    bool eventsFollow = true;              // in the host's list its events stand right behind its parameters
    bool sharesGravity = false;            // with the other labs
    bool startsAnew = false;               // or drops a key, with a change of some settings, however small
    RoomPart (*part)(const ReadParameter&) = nullptr;       // the chosen one, of a room that holds several experiments
};

inline RoomPart partOf(const RoomCard& room, const ReadParameter& read)
{
    return room.part != nullptr ? room.part(read) : RoomPart { room.title, 0, { room.key }, room.events };
}

// ---- What it gets

// The step that most rooms take, 360 times in a second at normal pace.
inline constexpr double roomStepsPerSecond = 360.0;
inline constexpr double roomStep = 1.0f / 360.0f;    // seconds; single precision, as stored takes were played

// The settings are read whenever one of them may have changed: up to once a sample while a host automates.
struct Pass
{
    bool entered = false;                  // the player has just come in, from another room
    bool restored = false;                 // the state is as a take begins with it: leave it alone, and let nothing glide
    bool pictureDue = false;               // 60 times a second: the moment for what is costly and seen rather than heard
};

struct Key
{
    int note;                              // 0 to 127
    float velocity;                        // above 0, to 1
    int root;                              // of the scale, in semitones above C
};

struct Gesture
{
    int code;                              // which one; 0 is the room's main trigger. Stored takes keep these numbers
    Vec point;                             // in the room's own units; of a button (0, 0)
    Vec drag;                              // of a throw
    bool running;                          // false in a pause
    int root;
};
enum { mainGesture = 0, resetGesture = 1, releaseGesture = 2 };    // the same in every room

struct Tick
{
    double seconds;                        // that one sample lasts
    double steps;                          // of 1/360 s at the player's pace that one sample brings
    float timeScale;                       // the player's pace: 1 is normal
    int root;
    HostClock clock;                       // at this sample
    bool running;                          // false in a pause: only sound() is asked then
    bool audible;                          // sound is switched on
};

// Steps that come at another pace than samples. Any rest waits for the next sample.
struct StepClock
{
    double phase = 0.0;                    // share of a step

    template <typename Step> void run(double steps, Step step)
    {
        for (phase += steps; phase >= 1.0;)
        {
            phase -= 1.0;
            step();
        }
    }
    // For steps so costly that one a sample is the most; what is beyond that is late.
    bool isDue(double steps) noexcept
    {
        phase += steps;
        if (phase < 1.0)
            return false;
        phase -= 1.0;
        return true;
    }
};

// A sample goes by. A room has an advance() of its own, or else a clock and a step.
template <typename Room> void advanceRoom(Room& room, const Tick& tick, Impacts& impacts)
{
    if constexpr (requires { &Room::advance; })
        room.advance(tick, impacts);
    else
        room.clock.run(tick.steps, [&] { room.step(tick.root, impacts); });
}

// Brings a gain closer to its new value, by one sample. The whole way takes some milliseconds, so that switches do not
// click. It ends at exactly that value, because a take that is loaded begins with it.
template <typename Gain> Gain glided(Gain from, Gain to, double seconds)
{
    const Gain way = to - from;
    return std::abs(way) < (Gain) 1.0e-7 ? to : from + way * (Gain) std::min(seconds / 0.005, 1.0);
}

// ---- What it gives

// A measurement as the live tone plays it. Anything that is not finite silences the tone.
struct Reading
{
    double value;                          // in the observable's unit
    double pitch;                          // 0 to 1: from 110 Hz two octaves up
    double level;                          // 0 to 1: from half to full
    double brightness;                     // 0 to 1
    double pan;                            // -1 left, 1 right
};

// Rooms lay out their world in 10 by 6.05 units around (0, 0), with y downwards; their events sound from there.

// Back to what its constructor makes, in place: a large record has no room on a host's audio thread for a second one.
template <typename Record> void renew(Record& record)
{
    std::destroy_at(&record);
    std::construct_at(&record);
}
} // namespace kelmo
