// What the window draws of the open room. Each room has a record of its own; this one has the space of the largest.
#pragma once

#include "workshop/Rooms.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <new>

namespace kelmo
{
template <typename Room> auto pictureOf(const Room& room, const Tick& tick)
{
    struct Nothing {};
    if constexpr (requires { room.picture(tick); })
        return room.picture(tick);
    else if constexpr (requires { room.picture(); })
        return room.picture();
    else
        return Nothing {};
}

class RoomPicture
{
public:
    WorkshopMode mode {};

    template <typename Room> void show(const Room& room, const Tick& tick)
    {
        mode = modeOf<Room>;
        ::new (static_cast<void*>(bytes)) auto(pictureOf(room, tick));    // built in place: some fill 100 KB
    }

    bool operator==(const RoomPicture& other) const noexcept
    {
        return mode == other.mode && std::memcmp(bytes, other.bytes, sizeof bytes) == 0;
    }

    // The room's own record, for whoever has looked at the mode.
    template <typename Picture> const Picture& as() const noexcept
    {
        static_assert(sizeof(Picture) <= largest);
        return *std::launder(reinterpret_cast<const Picture*>(bytes));
    }

private:
    static constexpr std::size_t largest = []<std::size_t... room>(std::index_sequence<room...>)
    {
        return std::max({ sizeof(pictureOf(std::declval<const std::tuple_element_t<room, Rooms>&>(),
                                           std::declval<const Tick&>()))... });
    }(std::make_index_sequence<roomCount>());

    alignas(std::max_align_t) std::byte bytes[largest] {};
};
static_assert(std::is_trivially_copyable_v<RoomPicture>);
} // namespace kelmo
