// The keys that the player holds, and the MIDI messages that press and release them.
#pragma once

#include <array>
#include <cstdint>

namespace kelmo
{
// For every MIDI note one bit a channel.
using HeldInputNotes = std::array<std::uint16_t, 128>;

constexpr bool pressesKey(const std::uint8_t* message) noexcept
{
    return (message[0] & 0xf0) == 0x90 && (message[2] & 0x7f) != 0;
}

// "All sound off" and "all notes off" release all keys of their channel.
constexpr bool releasesAllKeys(const std::uint8_t* message) noexcept
{
    const int controller = message[1] & 0x7f;
    return (message[0] & 0xf0) == 0xb0 && (controller == 120 || controller == 123);
}

constexpr bool releasesKeys(const std::uint8_t* message) noexcept
{
    const int kind = message[0] & 0xf0;
    return kind == 0x80 || (kind == 0x90 && !pressesKey(message)) || releasesAllKeys(message);
}

// For a message of three bytes that releases keys.
constexpr void releaseKeys(HeldInputNotes& held, const std::uint8_t* message) noexcept
{
    const auto others = (std::uint16_t) ~(1 << (message[0] & 0x0f));
    if (!releasesAllKeys(message))
        held[message[1] & 0x7f] &= others;
    else
        for (std::uint16_t& channels : held)
            channels &= others;
}
} // namespace kelmo
