// The Sound Waves settings as the parameters give them: to the sound once a frame, to the editor whenever it draws.
#include "plugin/Processor.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
// The speed before the slow-down of timeScale: "globalTime" wins once it has left its lowest step,
// otherwise "time" counts.
float Processor::shownTimeScale(Reader reader) const noexcept
{
    // The control moves in steps of 0.15, and its first step above 0 lands a hair under 0.15.
    const float overall = (this->*reader)(CachedParameter("globalTime"));
    // The threshold is the float just below 0.15, so the first step passes and is then lifted to
    // exactly 0.15. An overall value of 0 falls through to "time", while 0.3 is returned as it is.
    return overall >= std::nextafter(0.15f, 0.0f) ? std::max(overall, 0.15f) : (this->*reader)(CachedParameter("time"));
}

// The reader is a member function that fetches one parameter, so callers choose the source and
// share the rule.
float Processor::timeScale(Reader reader) const noexcept
{
    // The slow-down multiplies whichever control won: 0.6 becomes 0.15, which may lie below the
    // 0.15 floor when the start is smaller.
    return shownTimeScale(reader) * ((this->*reader)(CachedParameter("manualSlow")) >= 0.5f ? 0.25f : 1.0f);
}

soundWaves::Settings Processor::soundSettingsBy(Reader reader) const noexcept
{
    const auto get = [&](CachedParameter parameter) { return (this->*reader)(parameter); };
    const auto on = [&](CachedParameter parameter) { return get(parameter) >= 0.5f; };

    soundWaves::Settings settings;
    for (std::size_t row = 0; row < settings.layers.size(); ++row)
    {
        // Each layer owns six parameters in a row, so the third layer begins 12 places after
        // soundLayers. Their order must match the members of Layer, which are filled by position.
        const std::size_t first = cached::soundLayers + 6 * row;
        settings.layers[row] = { on(first), (std::int32_t) get(first + 1), get(first + 2), get(first + 3),
                                 get(first + 4), get(first + 5) };
    }
    settings.speed = timeScale(reader);
    // Read once, so the value tested is the value stored. While no rate is known, the default of
    // Settings stays.
    if (const double rate = sampleRate; rate > 0.0)
        settings.sampleRate = rate;
    settings.sum = on("soundSum");
    settings.guide = on("soundGuide");
    settings.obstacleA = get("soundObstacleA");
    settings.obstacleB = get("soundObstacleB");
    settings.reflect = get("soundReflect");
    settings.playKeys = on("soundPlayKeys");
    settings.echoOnly = on("soundEchoOnly");
    settings.sourceX = get("soundSourceX");
    settings.microphoneX = get("soundMicrophoneX");
    settings.materialA = (std::int32_t) get("soundObstacleMaterialA");
    settings.materialB = (std::int32_t) get("soundObstacleMaterialB");
    settings.multiReflect = on("soundMultiReflect");
    settings.guideKeys = on("soundGuideKeys");
    // Tube and oscillators have separate pitch locks. The choice reads settings.guide, so it must
    // come after that has been set.
    settings.pitchLock = settings.guide ? on("guidePitchLock") : on("soundPitchLock");
    return settings;
}

// Builds a new record from the latest values on each call and leaves the stored soundSettings
// alone.
soundWaves::Settings Processor::liveSoundSettings() const { return soundSettingsBy(&Processor::latestValue); }
} // namespace kelmo
