#include "editor/rooms/RoomPage.h"

#include "workshop/Rooms.h"

namespace kelmo
{
namespace
{
template <typename Room> const RoomPage* pageOfRoom()
{
    if constexpr (requires { Room::page(); })
        return &Room::page();
    else
        return nullptr;
}
} // namespace

const RoomPage* pageOf(WorkshopMode mode)
{
    static const auto pages = []<std::size_t... room>(std::index_sequence<room...>)
    {
        return std::array<const RoomPage*, roomCount> { pageOfRoom<std::tuple_element_t<room, Rooms>>()... };
    }(std::make_index_sequence<roomCount>());
    return pages[(std::size_t) mode];
}
} // namespace kelmo
