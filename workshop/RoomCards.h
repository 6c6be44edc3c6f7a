// The rooms of the Experiments page by number, with their cards. workshop/Rooms.h has the rooms themselves; whoever needs
// no more than this is not compiled anew with every change of one.
#pragma once

#include "rooms/Room.h"

#include <array>
#include <cstddef>
#include <cstdint>

namespace kelmo
{
enum class WorkshopMode : std::int32_t {};    // a place in the list of rooms, as projects and takes store it

inline constexpr std::size_t roomCount = 44;
inline constexpr int firstScienceRoom = 5;    // from here on each room has its switch

extern const std::array<RoomCard, roomCount> roomCards;

inline const RoomCard& cardOf(WorkshopMode mode) noexcept { return roomCards[(std::size_t) mode]; }
} // namespace kelmo
