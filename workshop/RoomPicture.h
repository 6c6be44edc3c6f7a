// What the window draws of the open room. Each room has a record of its own; this one has the space of the largest.
#pragma once

#include "workshop/Rooms.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <new>

namespace kelmo
{
class RoomPicture
{
public:
    WorkshopMode mode {};

    template <typename Room> void show(const Room& room, const Tick& tick)
    {
        mode = modeOf<Room>;
        if constexpr (requires { room.picture(tick); })
            ::new (static_cast<void*>(bytes)) auto(room.picture(tick));    // built in place: some fill 100 KB
        else if constexpr (requires { room.picture(); })
            ::new (static_cast<void*>(bytes)) auto(room.picture());
    }

    bool operator==(const RoomPicture& other) const noexcept
    {
        return mode == other.mode && std::memcmp(bytes, other.bytes, sizeof bytes) == 0;
    }

    // The room's own record, for whoever has looked at the mode.
    template <typename Picture> const Picture& as() const noexcept
    {
        return *std::launder(reinterpret_cast<const Picture*>(bytes));
    }

private:
    template <typename Room> struct PictureOf { struct type {}; };
    template <typename Room> requires requires { typename Room::Picture; } struct PictureOf<Room> { using type = typename Room::Picture; };

    static constexpr std::size_t largest = []<std::size_t... room>(std::index_sequence<room...>)
    {
        return std::max({ sizeof(typename PictureOf<std::tuple_element_t<room, Rooms>>::type)... });
    }(std::make_index_sequence<roomCount>());

    alignas(std::max_align_t) std::byte bytes[largest] {};
};
static_assert(std::is_trivially_copyable_v<RoomPicture>);
} // namespace kelmo
