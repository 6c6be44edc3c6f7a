// Poses come back exactly as they were kept: every value of a simulation goes into a row of bytes and out of it again.
#pragma once

#include "common/Vec.h"

#include <bit>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <type_traits>
#include <utility>

namespace kelmo
{
// Writes or reads, by how it was made. A section names its fields once and so serves both ways.
//
// Stored bytes can be damaged or hostile. The first value that does not fit clears `ok`; from there on nothing is read,
// and whatever was read before must be thrown away.
class Archive
{
public:
    static constexpr int currentVersion = 62;   // the sections also read the older forms

    Archive() = default;
    Archive(std::span<const char> storedBytes, int storedVersion)
        : version(storedVersion), reading(true), rest(storedBytes) {}

    int version = currentVersion;
    bool ok = true;
    double largest = 1e15;                      // magnitude of a fraction that is accepted when reading

    template <typename... Fields>
    void operator()(Fields&... fields) { (code(fields), ...); }

    template <typename Field>
    void within(Field& field, std::type_identity_t<Field> lowest, std::type_identity_t<Field> highest)
    {
        code(field);
        require(lowest <= field && field <= highest);
    }
    void require(bool isValid) noexcept { ok = ok && isValid; }

    // The first entries of an array. None in a damaged archive, whose count can be anything.
    template <typename Array, typename Count>
    auto first(Count count, Array& entries) const { return std::span(entries).first(ok ? (std::size_t) count : 0); }

    std::span<const char> written() const noexcept { return bytes; }
    bool isComplete() const noexcept { return ok && rest.empty(); }   // after reading: valid, and nothing left over

private:
    static_assert(std::endian::native == std::endian::little, "the stored bytes are little-endian");

    template <typename Field>
    void code(Field& field)
    {
        if constexpr (std::is_same_v<Field, Vec>)
            (*this)(field.x, field.y);
        else if constexpr (std::is_same_v<Field, bool>)
            codeAs<std::uint8_t>(field);
        else if constexpr (std::is_floating_point_v<Field>)
            codeAs<Field>(field);
        else if constexpr (std::is_integral_v<Field> || std::is_enum_v<Field>)
            codeAs<std::int64_t>(field);   // whatever its width in memory
        else
            for (auto& element : field)
                code(element);
    }

    template <typename Stored, typename Field>
    void codeAs(Field& field)
    {
        auto stored = (Stored) field;
        if (!reading)
            bytes.append((const char*) &stored, sizeof stored);
        else if (take(&stored, sizeof stored) && fits<Field>(stored))
            field = (Field) stored;
        else
            ok = false;
    }

    bool take(void* destination, std::size_t size) noexcept
    {
        if (!ok || rest.size() < size)
            return false;
        std::memcpy(destination, rest.data(), size);
        rest = rest.subspan(size);
        return true;
    }

    template <typename Field, typename Stored>
    bool fits(Stored stored) const noexcept
    {
        if constexpr (std::is_same_v<Field, bool>)
            return true;
        else if constexpr (std::is_floating_point_v<Field>)
            return std::abs(stored) < (Field) largest;   // false for NaN too
        else if constexpr (std::is_enum_v<Field>)
            return std::in_range<std::underlying_type_t<Field>>(stored);
        else
            return std::in_range<Field>(stored);
    }

    bool reading = false;
    std::span<const char> rest;   // what is left to read
    std::string bytes;            // what has been written
};
} // namespace kelmo
