// Notes of the water: a front that strikes a wall, and waves of different origin that lift or still each other.
#include "world/WaveLab.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
struct EventKind
{
    Contact contact;
    float threshold;          // at sensitivity 1
    float rise;               // how far an event must exceed the last one in its region
    std::int32_t cooldown;    // visual steps
    float fade;               // of the last event's level, per visual step
};
constexpr EventKind kinds[] = { { Contact::reflect, 0.061f, 1.1f, 8, 0.94f },
                                { Contact::overlap, 0.057f, 1.16f, 10, 0.96f },
                                { Contact::cancel, 0.057f, 1.16f, 10, 0.96f } };
enum { reflection, reinforcement, cancellation };

std::size_t regionOf(int cell) noexcept   // left, middle, right
{
    const float x = WaveLab::centreOf(cell).x;
    return x < -0.9f ? 0 : x <= 0.9f ? 1 : 2;
}

struct Strongest                          // the cell of each region where most happens
{
    struct Place
    {
        float value = 0.0f;
        int cell = -1;
    };
    std::array<Place, 3> regions {};

    void offer(int cell, float value) noexcept
    {
        if (Place& best = regions[regionOf(cell)]; value > best.value)
            best = { value, cell };
    }
};
} // namespace

void WaveLab::fadeMeters() noexcept
{
    for (std::size_t kind = 0; kind < meters.size(); ++kind)
        for (Meter& meter : meters[kind])
        {
            meter.level *= kinds[kind].fade;
            meter.cooldown = std::max(meter.cooldown - 1, 0);
        }
}

void WaveLab::emitWaveEvent(Impacts& events, int kind, int cell, float value, float sensitivity) noexcept
{
    if (cell < 0)
        return;
    const EventKind& rule = kinds[kind];
    Meter& meter = meters[(std::size_t) kind][regionOf(cell)];
    if (meter.cooldown != 0 || value <= std::max(meter.level * rule.rise, rule.threshold / sensitivity))
        return;
    const float energy = kind == reflection ? value : std::sqrt(value);   // the others measure a product of heights
    events.add({ .position = centreOf(cell), .energy = energy, .speed = energy, .contact = rule.contact });
    meter = { value, rule.cooldown };
}

void WaveLab::detectReflection(Impacts& events, float sensitivity) noexcept
{
    Strongest strongest;
    for (int n = 0; n < cellCount; ++n)
        if (const int cell = cells[(std::size_t) n]; touchesWall(cell))
            strongest.offer(cell, std::abs(visual.velocity[(std::size_t) cell]));
    for (const auto& [value, cell] : strongest.regions)
        emitWaveEvent(events, reflection, cell, value, sensitivity);
}

void WaveLab::detectInterference(Impacts& events, float sensitivity) noexcept
{
    if (layerCount < 2)
        return;
    Strongest alike, opposed;
    for (int n = 0; n < cellCount; ++n)
    {
        const int cell = cells[(std::size_t) n];
        float crests = 0.0f, troughs = 0.0f, squares = 0.0f;
        for (std::size_t layer = 0; layer < layerCount; ++layer)
        {
            if (layerAge[layer] == 0)
                continue;
            const float height = layers[layer].height[(std::size_t) cell];
            (height > 0.0f ? crests : troughs) += height;
            squares += height * height;
        }
        alike.offer(cell, (crests * crests + troughs * troughs - squares) / 2.0f);
        opposed.offer(cell, -troughs * crests);
    }
    for (const auto& [value, cell] : alike.regions)
        emitWaveEvent(events, reinforcement, cell, value, sensitivity);
    for (const auto& [value, cell] : opposed.regions)
        emitWaveEvent(events, cancellation, cell, value, sensitivity);
}
} // namespace kelmo
