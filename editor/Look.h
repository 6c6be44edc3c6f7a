// Tells a view whether it would look different from before: one that looks the same is not painted again.
#pragma once

#include <cstddef>
#include <cstring>
#include <type_traits>
#include <vector>

namespace kelmo
{
// A view keeps one, and asks it with every refresh:
//
//     if (look.changesTo(snapshot.heights, tilt, showGrains))
//         repaint();
class Look
{
public:
    // All that shows, as plain values. They are compared by their bytes: a record with gaps between its members has to
    // be copied whole, or the gaps would differ.
    template <typename... Values> bool changesTo(const Values&... values)
    {
        std::vector<std::byte> next;
        next.reserve((sizeof(values) + ... + 0));
        (append(next, values), ...);
        const bool changes = next != shown;
        shown = std::move(next);
        return changes;
    }

private:
    template <typename Value> static void append(std::vector<std::byte>& bytes, const Value& value)
    {
        static_assert(std::is_trivially_copyable_v<Value>);
        const auto* const first = reinterpret_cast<const std::byte*>(&value);
        bytes.insert(bytes.end(), first, first + sizeof(value));
    }

    std::vector<std::byte> shown;
};
} // namespace kelmo
