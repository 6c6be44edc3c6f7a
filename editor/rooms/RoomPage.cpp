/*
 * Turns a WorkshopMode into its room's page through a compile-time table, so the modes must follow
 * the order of Rooms.
 */
#include "editor/rooms/RoomPage.h"

#include "workshop/Rooms.h"

namespace kelmo
{
const RoomPage& pageOf(WorkshopMode mode)
{
    static constexpr auto pages = []<std::size_t... room>(std::index_sequence<room...>)
    {
        return std::array { &std::tuple_element_t<room, Rooms>::page... };
    }(std::make_index_sequence<roomCount>());
    return pages[(std::size_t) mode]();
}
} // namespace kelmo
