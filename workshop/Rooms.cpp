#include "workshop/Rooms.h"

namespace kelmo
{
constinit const std::array<RoomCard, roomCount> roomCards = []<std::size_t... room>(std::index_sequence<room...>)
{
    return std::array { std::tuple_element_t<room, Rooms>::card... };
}(std::make_index_sequence<roomCount>());
} // namespace kelmo
