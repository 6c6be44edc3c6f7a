// Poses and takes come back exactly as they were kept: every value goes into a row of bytes and out of it again.
#pragma once

#include "common/Stereo.h"
#include "common/Vec.h"

#include <algorithm>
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
    void fraction(double& phase)                // of a step or a turn: 1 would already be the next one
    {
        code(phase);
        require(phase >= 0.0 && phase < 1.0);
    }

    void text(std::string& field)               // ends with a zero, or with the archive
    {
        if (!reading)
            return (void) bytes.append(field.c_str(), field.size() + 1);
        const auto end = std::ranges::find(rest, '\0');
        field.assign(rest.begin(), end);
        rest = { end == rest.end() ? end : end + 1, rest.end() };
    }

    // The first entries of an array. None in a damaged archive, whose count can be anything.
    template <typename Array, typename Count>
    auto first(Count count, Array& entries) const { return std::span(entries).first(ok ? (std::size_t) count : 0); }

    bool isReading() const noexcept { return reading; }
    std::span<const char> written() const noexcept { return bytes; }
    bool isComplete() const noexcept { return ok && rest.empty(); }   // after reading: valid, and nothing left over

private:
    static_assert(std::endian::native == std::endian::little, "the stored bytes are little-endian");

    template <typename Field>
    void code(Field& field)
    {
        if constexpr (std::is_same_v<Field, Vec>)
            (*this)(field.x, field.y);
        else if constexpr (std::is_same_v<Field, Stereo>)
            (*this)(field.left, field.right);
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
        {
            ok = ok && fits<Field>(stored);    // what could not be read back is not worth keeping
            bytes.append((const char*) &stored, sizeof stored);
        }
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
