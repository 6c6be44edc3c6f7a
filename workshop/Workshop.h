// Runs the open room of the Experiments page: its settings, its keys and gestures, its time and its tone. Audio thread.
#pragma once

#include "workshop/LiveTone.h"
#include "workshop/RoomPicture.h"

#include <memory>

namespace kelmo
{
// Which room the parameters open: of several switches that are on, the last one's. `read` gives a parameter's value, as
// the audio thread or as the window sees it.
template <typename Read> WorkshopMode chosenRoom(Read read)
{
    for (std::size_t room = roomCount; room-- > firstScienceRoom;)
        if (read(CachedParameter(cached::roomSwitches + room - firstScienceRoom)) >= 0.5f)
            return (WorkshopMode) room;
    const int extended = (int) read("workshopExtended");
    return (WorkshopMode) (extended >= 1 ? extended + 2 : (int) read("workshopMode"));
}

// What time, keys and gestures change in it; a take copies it whole.
class Workshop
{
public:
    Workshop();
    ~Workshop();
    Workshop(const Workshop&);
    Workshop& operator=(const Workshop&);                    // takes no memory

    WorkshopMode mode() const noexcept { return openRoom; }
    const RoomCard& card() const noexcept { return cardOf(openRoom); }

    void configure(const Parameters&, WorkshopMode chosen);
    void reset();                                            // "Reset motion", and every new start of the scene
    void silence() noexcept;                                 // nothing sounds on, as if the player came in anew
    void refreshPicture() noexcept { pictureDue = true; }    // with the next configuration
    bool countSample(double seconds) noexcept;               // true 60 times a second: a new picture is due

    // Each returns what happened, until the next call of one of them.
    const Impacts& press(const Key&);
    const Impacts& gesture(const Gesture&);
    const Impacts& throwInto(ActionKind, const Gesture&);    // a launch that only one room knows
    const Impacts& advance(const Tick&);

    Stereo sound(const Tick&);
    Reading measure() const;
    void show(RoomPicture&, const Tick&) const;

    // Its places in a stored take, which grew with the rooms. All rooms are in there, whichever is open.
    void archiveFirstRooms(Archive&);                        // Optics, Rhythm and Mechanics, and the clocks
    void archiveLaterMechanics(Archive&);
    void archiveOtherRooms(Archive&);
    void restore(const Parameters&);                         // after reading: which room was open, and how it was set

    LiveTone tone;

private:
    template <typename Trigger> const Impacts& trigger(Trigger);

    struct AllRooms;

    std::unique_ptr<AllRooms> rooms;                         // each with its settings and its state, also those not open
    WorkshopMode openRoom {};
    bool silenced = false;                                   // since the latest configuration
    double pictureClock = 0.0;                               // share of the time between two pictures
    bool pictureDue = true;
    Impacts events;                                          // kept: to make a new list for each sample would fill 5 KB
};
} // namespace kelmo
