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
} // namespace kelmo
