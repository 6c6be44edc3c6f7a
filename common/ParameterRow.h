// Every control that a host lists, automates and stores is a row of a table; each subject keeps its own table.
#pragma once

#include <array>
#include <cstddef>
#include <span>

namespace kelmo
{
using Labels = std::span<const char* const>;

enum class ParameterKind { number, whole, toggle, choice };

// The values that a parameter can take; the functions below make them.
struct ParameterValues
{
    ParameterKind kind;
    float minimum;
    float maximum;
    float step;
    float initial;             // of a new instance; need not lie on a step
    float skew = 1.0f;         // below 1 the low values get more of the control's travel
    Labels labels = {};        // of a choice, whose value is the index
    const char* unit = "";

    constexpr ParameterValues in(const char* unitLabel) const
    {
        ParameterValues values = *this;
        values.unit = unitLabel;
        return values;
    }
};

constexpr ParameterValues number(float minimum, float maximum, float step, float initial, float skew = 1.0f)
{
    return { ParameterKind::number, minimum, maximum, step, initial, skew };
}

constexpr ParameterValues whole(int minimum, int maximum, int initial)
{
    return { ParameterKind::whole, (float) minimum, (float) maximum, 1.0f, (float) initial };
}

constexpr ParameterValues toggle(bool initial)
{
    return { ParameterKind::toggle, 0.0f, 1.0f, 1.0f, initial ? 1.0f : 0.0f };
}

constexpr ParameterValues choice(Labels labels, int initial = 0)
{
    return { ParameterKind::choice, 0.0f, (float) labels.size() - 1.0f, 1.0f, (float) initial, 1.0f, labels };
}

struct ParameterRow
{
    const char* id;            // stored projects and host automation find the value by it: never change one
    const char* name;
    ParameterValues values;
    int copies = 1;            // above 1, # in the ID and the name stands for 1, 2, 3 ... and @ for A, B, C ...
};

// A list that offers one answer of its own before those of another list.
template <std::size_t count>
constexpr std::array<const char*, count + 1> labelsAfter(const char* first, std::span<const char* const, count> others)
{
    std::array<const char*, count + 1> labels { first };
    for (std::size_t i = 0; i < count; ++i)
        labels[i + 1] = others[i];
    return labels;
}
template <std::size_t count>
constexpr auto labelsAfter(const char* first, const char* const (&others)[count])
{
    return labelsAfter(first, std::span<const char* const, count>(others));
}

// A table whose rows say more than their name.
template <typename Row, std::size_t count>
constexpr std::array<const char*, count> namesOf(const Row (&rows)[count])
{
    std::array<const char*, count> names {};
    for (std::size_t i = 0; i < count; ++i)
        names[i] = rows[i].name;
    return names;
}
} // namespace kelmo
