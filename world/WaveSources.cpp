// What sets the water in motion: drops, bursts, pulses, a tone that swims to the right, and steady oscillators.
#include "world/WaveLab.h"

#include "common/Turn.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
// Starts disturbances in the water and feeds them into it step by step. excite and
// exciteOscillator check the place, fill in a Source and let prepareTaps choose the cells it
// pushes; launch then copies it into the visual grid, the audio grid and a layer of its own. From
// there each grid ages its copy by itself: advanceSources, called before the waves move, adds the
// waveform to the velocity of the tapped cells. An age of 0 marks a free slot, so a new source has
// to start at 1.
constexpr std::int32_t lifetimes[] = { 28, 96, 12, 195 };   // of the exciters, in steps

// Times count steps, not seconds: the audio grid plays the same shapes as much higher tones.
float oscillation(const WaveLab::Source& source, float time) noexcept
{
    // Rises over ten steps and falls over the last ten, so that the burst starts and ends at zero
    // without a click. Five steps in, the fade is 0.5 and its square 0.25. The shortest burst, 18
    // steps, gets no further than 0.8, squared 0.64.
    const float fade = std::clamp(std::min((float) (source.frames - 1) - time, time) / 10.0f, 0.0f, 1.0f);
    return 0.2f * fade * fade * std::sin((float) fullTurn * (source.hz * time / 72.0f + source.phase / 360.0f));
}

float waveform(const WaveLab::Source& source) noexcept
{
    const auto time = (float) (source.age - 1);
    switch (source.kind)
    {
        case (int) Exciter::waterDrop:
            // Two decays of opposite sign: 0.76 at time 0, still positive at 4, negative from 5
            // on, when the slower one outlasts the other.
            return 0.92f * std::exp(-0.45f * time) - 0.16f * std::exp(-0.075f * time);
        case (int) Exciter::sineBurst:
            return 0.44f * std::sin(0.28902653f * time) * std::sin((float) fullTurn * time / 192.0f);
        case (int) Exciter::pulse:
            // Five steps up and seven down nearly cancel: 2.1 against 1.89.
            return source.age <= 5 ? 0.42f : -0.27f;
        case (int) Exciter::movingTone:
            return 0.19f * std::min(1.0f, 0.1f * std::min(195.0f - time, time)) * std::sin(0.49008846f * time);
        default:
            return oscillation(source, time);
    }
}

std::int32_t lifetime(const WaveLab::Source& source) noexcept
{
    // Oscillators carry their own length; the table has entries for the four exciters only.
    return source.kind == WaveLab::Source::oscillator ? source.frames : lifetimes[source.kind];
}
} // namespace

bool WaveLab::canExcite(Vec p) const noexcept
{
    return contains(shape, p) && !barrier(experiment, p, aperture) && !userBarriers[(std::size_t) cellAt(p)];
}

bool WaveLab::nearestExcitation(Vec& p) const noexcept
{
    if (canExcite(p))
        return true;
    const Vec wanted = p;
    // A squared distance, and also the limit of the search: with no usable cell closer than 1, p
    // stays as it was and the answer is false.
    float nearest = 1.0f;
    for (int n = 0; n < cellCount; ++n)
    {
        const Vec centre = centreOf(cells[(std::size_t) n]);
        const float distance = dot(centre - wanted, centre - wanted);
        if (distance < nearest && canExcite(centre))
        {
            nearest = distance;
            p = centre;
        }
    }
    return nearest < 1.0f;
}

void WaveLab::prepareTaps(Source& source, Vec p) const noexcept
{
    // The weight falls off like a bell: 1 at the point itself, about 0.63 one cell away and 0.03
    // at the far corners of the 5 by 5 block.
    constexpr float spread = 2.2f * cellSize * cellSize;

    source.tapCount = 0;
    source.position = p;
    const int centre = cellAt(p);
    const int row = centre / columns;
    const int column = centre % columns;
    // Leaves out the outermost cells, which the wave steps don't advance.
    for (int j = std::max(row - 2, 1); j <= std::min(row + 2, rows - 2); ++j)
        for (int i = std::max(column - 2, 1); i <= std::min(column + 2, columns - 2); ++i)
        {
            const int cell = j * columns + i;
            if (!wet[(std::size_t) cell])
                continue;
            const Vec away = point(i, j) - p;
            source.weights[(std::size_t) source.tapCount] = std::exp(-dot(away, away) / spread);
            source.taps[(std::size_t) source.tapCount++] = cell;
        }
}

void WaveLab::placeSource(FieldGrid& grid, const Source& source) noexcept
{
    const auto first = grid.sources.begin();
    const auto last = grid.sources.end();
    // When no slot is free, the source that has sounded longest gives way.
    const auto free = std::find_if(first, last, [](const Source& s) { return s.age <= 0; });
    const auto oldest = std::max_element(first, last, [](const Source& a, const Source& b) { return a.age < b.age; });
    *(free != last ? free : oldest) = source;
}

void WaveLab::launch(const Source& source) noexcept
{
    placeSource(visual, source);
    placeSource(audio, source);
    const auto layer = (std::size_t) nextLayer;
    layerAge[layer] = 1;
    nextLayer = (nextLayer + 1) % layers.size();
    layerCount = std::min<std::uint64_t>(layerCount + 1, layers.size());
    // The layers are used in a ring, so this one may still hold the waves and sources of an
    // earlier launch.
    layers[layer].clear();
    placeSource(layers[layer], source);
}

void WaveLab::excite(Vec p, Exciter exciter, float strength) noexcept
{
    if (!canExcite(p))
        return;
    if (experiment == WaveExperiment::chladniPlate)
    {
        // The plate takes strength without direction. Two full hits in a row give 1.1, a third
        // stops at 1.2.
        plateDrive = std::clamp(plateDrive + 0.55f * std::abs(strength), 0.0f, 1.2f);
        return;
    }
    Source source { .kind = (std::int32_t) exciter, .age = 1, .gain = strength, .origin = p };
    prepareTaps(source, p);
    launch(source);
}

bool WaveLab::exciteOscillator(Vec p, float hz, float phaseDegrees, float level, float seconds) noexcept
{
    if (experiment == WaveExperiment::chladniPlate || level <= 0.0f || !canExcite(p))
        return false;
    Source source { .kind = Source::oscillator, .age = 1, .gain = std::min(level, 1.0f), .origin = p };
    source.hz = std::clamp(hz, 1.0f, 8.0f);
    source.phase = std::clamp(phaseDegrees, -180.0f, 180.0f);
    // 72 steps to the second: 2 seconds make 144 steps, and the clamp keeps the count between 18
    // and 288.
    source.frames = (std::int32_t) std::lround(72.0f * std::clamp(seconds, 0.25f, 4.0f));
    prepareTaps(source, p);
    launch(source);
    return true;
}

bool WaveLab::movingSource(Vec& position) const noexcept
{
    for (const Source& source : visual.sources)
        if (source.age > 0 && source.kind == (int) Exciter::movingTone)
        {
            position = source.position;
            return true;
        }
    return false;
}

void WaveLab::moveTone(Source& source) const noexcept
{
    // The root of speedSquared is the pace of the waves in cells per step, and sourceSpeed is the
    // tone's share of it.
    const float step = std::sqrt(speedSquared) * cellSize * sourceSpeed;
    source.travel += step;
    const Vec next { source.origin.x + source.travel, source.origin.y };
    if (canExcite(next))
        prepareTaps(source, next);
    else
        source.travel -= step;   // at a wall it stays and keeps sounding
}

void WaveLab::advanceSources(FieldGrid& grid) const noexcept
{
    for (Source& source : grid.sources)
    {
        if (source.age <= 0)
            continue;
        if (source.kind == (int) Exciter::movingTone)
            moveTone(source);
        const float push = source.gain * waveform(source);
        for (std::size_t tap = 0; tap < (std::size_t) source.tapCount; ++tap)
            grid.velocity[(std::size_t) source.taps[tap]] += push * source.weights[tap];
        // The last step still pushes before the slot is freed: a pulse acts at ages 1 to 12.
        source.age = source.age >= lifetime(source) ? 0 : source.age + 1;
    }
}
} // namespace kelmo
