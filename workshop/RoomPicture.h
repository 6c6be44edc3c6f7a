// What the window draws of the open room. Each room has a record of its own; this one has the space of the largest.
#pragma once

#include "workshop/RoomCards.h"

#include <cstddef>
#include <cstring>
#include <new>
#include <type_traits>

namespace kelmo
{
class RoomPicture
{
public:
    static constexpr std::size_t space = 52 * 1024;    // bytes; the compiler tells when a room needs more

    WorkshopMode mode {};

    // `make` returns the record, which is built in place: the largest fills 52 KB.
    template <typename Make> void fill(WorkshopMode newMode, Make make)
    {
        static_assert(sizeof(decltype(make())) <= space && std::is_trivially_copyable_v<decltype(make())>);
        mode = newMode;
        ::new (static_cast<void*>(bytes)) auto(make());
    }

    bool operator==(const RoomPicture& other) const noexcept
    {
        return mode == other.mode && std::memcmp(bytes, other.bytes, space) == 0;
    }

    // The room's own record, for whoever has looked at the mode.
    template <typename Picture> const Picture& as() const noexcept
    {
        return *std::launder(reinterpret_cast<const Picture*>(bytes));
    }

private:
    alignas(std::max_align_t) std::byte bytes[space] {};
};
static_assert(std::is_trivially_copyable_v<RoomPicture>);
} // namespace kelmo
