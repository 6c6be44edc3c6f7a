/*
 * Gathers the cards of all rooms into one table by their place in Rooms, and tells from it how far
 * a stored take reaches.
 */
#include "workshop/Rooms.h"

#include <algorithm>

namespace kelmo
{
constinit const std::array<RoomCard, roomCount> roomCards = []<std::size_t... room>(std::index_sequence<room...>)
{
    return std::array { std::tuple_element_t<room, Rooms>::card... };
}(std::make_index_sequence<roomCount>());

TakeReach reachOf(int version)
{
    // Version 16 has 5 rooms, the last being roomCards[4]; version 54 has 43.
    if (16 <= version && version < 55)    // each of these brought a room
        return { version, (std::size_t) version - 11, roomCards[(std::size_t) version - 12].events.last };
    return *std::ranges::find_if(takeReaches, [&](const TakeReach& row) { return version >= row.version; });
}
} // namespace kelmo
