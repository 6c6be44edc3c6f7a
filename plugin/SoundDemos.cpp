// Ready-made sounds for the Sound Waves page, set as if the player had turned every control himself.
#include "plugin/Processor.h"

#include "sound/Pitch.h"

#include <algorithm>

namespace kelmo
{
void Processor::loadSoundDemo(int demo)
{
    if (isReplaying() || demo < 0 || demo >= (int) std::size(soundWaves::presets))
        return;
    for (std::size_t i = 0; i < soundWaves::layerCount; ++i)
    {
        const soundWaves::Layer& layer = soundWaves::presets[demo][i];
        writeSoundLayer(i, { layer.on ? 1.0f : 0.0f, (float) layer.shape, layer.frequency, layer.level, layer.phase,
                             layer.duty });
    }
    writeParameter("soundWindow", demo == 1 ? 750.0f : 24.0f);    // beats need a long look
    post({ .kind = ActionKind::clearSoundKeys });
}

void Processor::loadSoundChord(int chord, int root)
{
    if (isReplaying() || chord < 0 || chord >= (int) std::size(soundWaves::chords) || root < 48 || root > 59)
        return;
    for (std::size_t i = 0; i < soundWaves::layerCount; ++i)
    {
        const int interval = soundWaves::chords[chord].intervals[i];
        const double frequency = hertzOf(std::max(interval, 0) + root);
        writeSoundLayer(i, { interval >= 0 ? 1.0f : 0.0f, 0.0f, (float) frequency, i == 0 ? 0.8f : 0.55f, 0.0f });
    }
    post({ .kind = ActionKind::clearSoundKeys });
}

// The values in the order of the layer's members; what is left out stays as it is.
void Processor::writeSoundLayer(std::size_t layer, std::initializer_list<float> newValues)
{
    const char* const* id = soundWaves::parameters[layer];
    for (const float newValue : newValues)
        writeParameter(*id++, newValue);
}

void Processor::placeSoundObstacle(std::size_t obstacle, float position)
{
    if (!isReplaying() && obstacle < std::size(soundWaves::obstacleIds))
        writeParameter(soundWaves::obstacleIds[obstacle], position == 0.0f ? 0.0f : std::clamp(position, 0.25f, 0.95f));
}
} // namespace kelmo
