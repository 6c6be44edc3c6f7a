// The rooms of the Experiments page by number, with their cards. workshop/Rooms.h has the rooms themselves; whoever needs
// no more than this is not compiled anew with every change of one.
#pragma once

#include "rooms/Room.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace kelmo
{
enum class WorkshopMode : std::int32_t {};    // a place in the list of rooms

extern const std::array<RoomCard, roomCount> roomCards;

inline const RoomCard& cardOf(WorkshopMode mode) noexcept { return roomCards[(std::size_t) mode]; }

// How far the lists of rooms and of event types reach in a stored take, from a version on.
struct TakeReach
{
    int version;
    std::size_t rooms;
    Contact lastEvent;
};
TakeReach reachOf(int version);
} // namespace kelmo
