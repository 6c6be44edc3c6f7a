// The waveforms of the oscillators, and the ways that sound takes through the tube.
#include "sound/Tube.h"

#include "common/Turn.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

namespace kelmo::soundWaves
{
namespace
{

// Rounds off a jump of the waveform at phase 0, which would otherwise be heard as false high tones.
double jumpCorrection(double phase, double increment) noexcept
{
    if (phase < increment)
    {
        // Just after the jump, t runs from 0 to 1 and the result from -1 to 0. With phase 0.01 and
        // increment 0.02, t is 0.5 and the correction -0.25.
        const double t = phase / increment;
        return 2.0 * t - t * t - 1.0;
    }
    if (phase > 1.0 - increment)
    {
        // Just before the jump, t runs from -1 to 0 and the result climbs to 1. A saw thus reaches
        // 0 from both sides instead of leaping from 1 to -1.
        const double t = (phase - 1.0) / increment;
        return t * t + 2.0 * t + 1.0;
    }
    return 0.0;
}

double triangle(double phase, double increment) noexcept
{
    // At 48000 samples per second this limit is 750 Hz. Below it the straight lines will do, since
    // a triangle's partials weaken with the square of their number.
    if (increment < 1.0 / 64.0)
        return 1.0 - 4.0 * std::abs(phase - 0.5);
    // A high triangle is built from the partials that fit under half the sample rate. Each cosine follows from the two
    // before it: with echoes and keys, up to a thousand of them would be due for a single sample.
    const double step = 2.0 * std::cos(2.0 * fullTurn * phase);
    // Only odd partials occur, so the recurrence moves two harmonics at a time. The one before the
    // first would be number -1, whose cosine equals that of number 1; hence both start alike.
    double partial = std::cos(fullTurn * phase);
    double before = partial;
    double sum = 0.0;
    // An increment of 0.1 admits harmonics 1 and 3; the fifth would land exactly on half the
    // sample rate and is left out.
    for (int harmonic = 1; increment * harmonic < 0.5; harmonic += 2)
    {
        sum -= partial / (harmonic * harmonic);
        before = std::exchange(partial, step * partial - before);
    }
    // Scales the series to the same -1 to 1 as the straight lines, with the low point at phase 0.
    return sum * 8.0 / (std::numbers::pi * std::numbers::pi);
}

double saw(double phase, double increment) noexcept { return 2.0 * phase - 1.0 - jumpCorrection(phase, increment); }

// The two levels lie 1 apart and average to zero at any width: 0.25 gives 0.75 for a quarter of
// the period and -0.25 for the rest. The jumps are half as high as a saw's, so the corrections are
// halved. Subtracting the width moves the falling edge to phase 0, where jumpCorrection expects
// it.
double pulse(double phase, double increment, double width) noexcept
{
    const double corrections = jumpCorrection(phase, increment) - jumpCorrection(fraction(phase - width), increment);
    return (phase < width ? 1.0 - width : -width) + 0.5 * corrections;
}

double waveform(const Layer& layer, double phase, double increment) noexcept
{
    switch (layer.shape)
    {
        case 1: return triangle(phase, increment);
        case 2: return pulse(phase, increment, 0.5);
        case 3: return saw(phase, increment);
        case 4: return -saw(phase, increment);
        case 5: return pulse(phase, increment, layer.duty);
        default: return std::sin(fullTurn * phase);
    }
}

// The tube as the echoes see it: two panels, either of which may be missing.
struct Panels
{
    std::array<float, 2> places;    // 0 for none
    const Scattering& scattering;

    bool isPresent(std::size_t panel) const noexcept { return places[panel] > 0.0f; }

    // What is left after all panels between two places.
    float transmission(float from, float to) const noexcept
    {
        // Only panels strictly between the two places count, in either direction. A panel at one
        // end is the one that reflects, and must not also weaken its own echo.
        float product = 1.0f;
        for (std::size_t panel = 0; panel < places.size(); ++panel)
            if (isPresent(panel) && places[panel] > std::min(from, to) && places[panel] < std::max(from, to))
                product *= scattering[panel].transmission;
        return product;
    }
};

// Follows the sound that strikes this panel first, and from there to and fro between the two.
void followEchoes(TubePaths& paths, const Panels& panels, std::size_t panel, float source, float microphone,
                  int reflections) noexcept
{
    float previous = source;
    float gain = 1.0f;
    float travelled = 0.0f;
    // Panel A fills paths 1, 3, 5 and so on, panel B 2, 4, 6. Six reflections end at 11 and 12,
    // the last places of TubePaths.
    for (std::size_t path = panel + 1; reflections > 0; --reflections, path += 2)
    {
        const float current = panels.places[panel];
        gain *= panels.transmission(previous, current) * panels.scattering[panel].reflection;
        travelled += std::abs(current - previous);
        // The echo runs back the way it came, so only a microphone on that side hears it. With
        // source 0.1, panel 0.5 and microphone 0.2 the way is 3 * (0.4 + 0.3) = 2.1 metres.
        const bool headsForMicrophone = (current - previous) * (microphone - current) <= 0.0f;
        if (headsForMicrophone)
            paths[path] = { tubeLength * (travelled + std::abs(microphone - current)),
                            gain * panels.transmission(current, microphone) };

        panel = 1 - panel;
        // If the other panel lies beyond this one, the returning sound never meets it and there is
        // nothing more to follow.
        const bool leavesTheTube = (current - previous) * (panels.places[panel] - current) >= 0.0f;
        if (leavesTheTube)
            return;
        previous = current;
    }
}
} // namespace

float sample(const Layer& layer, double phase, double increment) noexcept
{
    if (!layer.on)
        return 0.0f;
    // Delayed echoes may ask for phases before 0; they are wrapped into one turn before a shape
    // sees them.
    return (float) (waveform(layer, fraction(phase + layer.phase / 360.0), increment) * layer.level);
}

Scattering scattering(const Settings& settings) noexcept
{
    const auto panel = [&settings](std::int32_t index)
    {
        const Material& material = materials[index];
        const float reflection = index == 0 ? settings.reflect : material.reflection;
        // Energy goes with the square of pressure: what is neither kept nor reflected passes on,
        // and its root is the pressure again. Steel leaves 1 - 0.008 - 0.8836 = 0.1084, which
        // gives a transmission of about 0.33.
        const float passing = 1.0f - material.loss - reflection * reflection;
        return PanelScattering { reflection, passing > 0.0f ? std::sqrt(passing) : 0.0f };
    };
    return { panel(settings.materialA), panel(settings.materialB) };
}

TubePaths tubePaths(const Settings& settings, float microphone, const Scattering& scattering) noexcept
{
    const Panels panels { { settings.obstacleA, settings.obstacleB }, scattering };
    const float source = settings.sourceX;
    // Panels closer than 0.001, or 3 millimetres, do not bounce sound between them; each then
    // gives a single echo.
    const bool repeats = settings.multiReflect && panels.isPresent(0) && panels.isPresent(1)
                         && std::abs(settings.obstacleA - settings.obstacleB) > 0.001f;

    // Paths that no echo fills keep a gain of 0, and tubePressure passes over them.
    TubePaths paths {};
    paths[0] = { tubeLength * std::abs(microphone - source), panels.transmission(source, microphone) };
    // A panel exactly at the source is left out, because the way to it has no direction from which
    // followEchoes could tell its sides.
    for (std::size_t panel = 0; panel < panels.places.size(); ++panel)
        if (panels.isPresent(panel) && panels.places[panel] != source)
            followEchoes(paths, panels, panel, source, microphone, repeats ? 6 : 1);
    return paths;
}

Pressure tubePressure(const Settings& settings, const TubePaths& paths, double phase, double increment,
                      double pulseTime, float level) noexcept
{
    const Layer& source = settings.layers[0];
    const double frequency = increment * settings.sampleRate;
    const double metresPerSecond = speedOfSound * settings.speed;
    Pressure pressure;
    for (std::size_t i = 0; i < paths.size(); ++i)
    {
        if (std::abs(paths[i].gain) <= silentGain)
            continue;
        const double delay = paths[i].distance / metresPerSecond;
        // With a pulseTime of -1 the age is negative on every path, so no pulse is heard.
        const double pulseAge = pulseTime - delay;
        float heard = 0.0f;
        if (level > 0.0f)
            heard = sample(source, phase - delay * frequency, increment) * level;
        if (pulseAge > 0.0 && pulseAge < pulseLength)
        {
            // The squared sine starts and ends at 0 and peaks halfway, after 15 milliseconds, so
            // the pulse has no hard edges.
            const double swell = std::sin(std::numbers::pi * pulseAge / pulseLength);
            heard += (float) (sample(source, pulseAge * frequency, increment) * swell * swell);
        }
        (i == 0 ? pressure.direct : pressure.echoes) += heard * paths[i].gain;
    }
    return pressure;
}
} // namespace kelmo::soundWaves
