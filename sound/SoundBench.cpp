// How keys take their voices, and how levels, pitches and echoes glide while the bench plays.
#include "sound/SoundBench.h"

#include "sound/Pitch.h"
#include "sound/Tube.h"

#include <cmath>
#include <utility>

namespace kelmo
{
using namespace soundWaves;

namespace
{
// Each sample is made from phases, levels and echo paths that glide towards what the settings ask
// for, either as plain oscillators or as sound in the tube. Keys enter the state through pressKey
// and dropKeys, and retune must follow to turn them into held keys, voices and phase increments.
// Both play methods then glide the level of the layers, add the key voices from playKeys and send
// the sum through the bridge, which is raised wherever the sound is about to jump. Until prepare
// has run, glide is 0 and no level moves.
constexpr float silentLevel = 0.0001f;

// Hertz by MIDI note: retuning runs with every change that the host automates, up to once a sample.
const std::array<double, 128> noteFrequencies = []
{
    std::array<double, 128> frequencies {};
    for (int note = 0; note < 128; ++note)
        frequencies[(std::size_t) note] = hertzOf(note);
    return frequencies;
}();

// There is no range check: callers rule out -1 first.
double frequencyOf(std::int32_t note) noexcept { return noteFrequencies[(std::size_t) note]; }

void turnOn(double& phase, double increment) noexcept
{
    phase += increment;    // an increment is below a half
    if (phase >= 1.0)
        phase -= 1.0;
}

bool keysPlay(const Settings& settings) noexcept { return settings.guide ? settings.guideKeys : settings.playKeys; }

bool isHeld(const Settings& settings, std::int32_t key) noexcept
{
    const auto& keys = settings.heldKeys;    // filled up with -1, which is also the key of a free voice
    return key >= 0 && std::find(keys.begin(), keys.end(), key) != keys.end();
}
} // namespace

void SoundBench::prepare(double sampleRate) noexcept
{
    // A level covers about 63 percent of its way in 6 ms: at 48000 Hz that is 288 samples, with a
    // share of about 0.0035 each.
    glide = (float) (1.0 - std::exp(-1.0 / (0.006 * sampleRate)));
    bridge.prepare(sampleRate);
    reset();
}

void SoundBench::reset() noexcept
{
    const std::uint32_t pulses = state.pulseCount;
    state = {};
    state.pulseCount = pulses;
    bridge.forget();
}

void SoundBench::restartTube() noexcept
{
    // The next call of glidePaths then takes the target paths as they are instead of gliding to
    // them.
    state.pathsReady = false;
    state.pulsePosition = -1.0;
    bridge.raise();
}

void SoundBench::startPulse(Settings& settings) noexcept
{
    // A pulse that is still under way is cut off here, which would be a jump.
    if (state.pulsePosition >= 0.0)
        bridge.raise();
    state.pulsePosition = 0.0;
    settings.pulseNumber = (std::int32_t) ++state.pulseCount;
}

void SoundBench::pressKey(int note, float velocity) noexcept
{
    // Taking the note out first moves a repeated one to the end, so 60, 64, 67 and then 60 again
    // gives 64, 67, 60. It also rules out duplicates, so 128 places are always enough.
    dropKeys([note](int other) { return other != note; });
    state.keys[(std::size_t) state.keyCount++] = note;
    state.keyLevels[(std::size_t) note] = velocity;
    // Phases may only jump back while the layers are silent; otherwise they run on under the new
    // key.
    if (state.keyLevel <= silentLevel)
        state.layerPhases = {};
}

void SoundBench::restartLayers() noexcept
{
    // Key voices are left alone: once retune has emptied the held keys, they fade out and free
    // themselves.
    state.keyCount = 0;
    state.layerPhases = {};
    bridge.raise();
}

void SoundBench::retune(Settings& settings) noexcept
{
    const auto count = (std::size_t) state.keyCount;
    const std::int32_t newest = count > 0 ? state.keys[count - 1] : -1;
    const bool newPitch = std::exchange(settings.currentKey, newest) != newest;
    if (newPitch && settings.guide && state.keyLevel > silentLevel)
        bridge.raise();    // what is on its way through the tube takes the new pitch at once

    // When more keys are down than there are voices, the newest ones count. Older ones stay in the
    // state and return when newer ones are released.
    const std::size_t held = std::min(count, layerCount);
    settings.heldKeys.fill(-1);
    settings.heldLevels.fill(0.0f);
    std::copy_n(state.keys.begin() + (std::ptrdiff_t) (count - held), held, settings.heldKeys.begin());
    // Only the filled part is sorted, so the -1 entries stay at the end. The levels are looked up
    // afterwards to match the new order.
    std::sort(settings.heldKeys.begin(), settings.heldKeys.begin() + (std::ptrdiff_t) held);
    for (std::size_t i = 0; i < held; ++i)
        settings.heldLevels[i] = state.keyLevels[(std::size_t) settings.heldKeys[i]];

    // The first layer takes the pitch of the key, and the others keep their distance from it.
    const bool keyDown = settings.currentKey >= 0;
    const double speed = settings.speed;
    const double highest = 0.45 * settings.sampleRate;
    // The lock takes the speed out of the pitch only while a key is down; without one the layers
    // always follow the speed.
    double ratio = settings.pitchLock && keyDown ? 1.0 : speed;
    // With layers at 220 and 330 Hz, key 69 at speed 1 gives a ratio of 2, so they sound at 440
    // and 660 Hz.
    if (keyDown)
        ratio *= frequencyOf(settings.currentKey) / settings.layers[0].frequency;
    // The limit of 0.45 cycles per sample keeps increments below the half that turnOn relies on.
    for (std::size_t i = 0; i < layerCount; ++i)
        layerIncrements[i] = std::min(highest, settings.layers[i].frequency * ratio) / settings.sampleRate;

    // This comes before the key increments, because a voice taken here needs its pitch for the
    // next sample. When keys do not play, voices keep their old key and pitch while they fade.
    if (keysPlay(settings))
        assignKeyVoices(settings);
    const double keyRatio = settings.pitchLock ? 1.0 : speed;
    for (std::size_t i = 0; i < layerCount; ++i)
    {
        const std::int32_t key = state.keyVoices[i].key;
        keyIncrements[i] = key < 0 ? 0.0 : std::min(highest, frequencyOf(key) * keyRatio) / settings.sampleRate;
    }
}

// A new key takes the quietest voice, and one of another held key only when there is no other.
void SoundBench::assignKeyVoices(const Settings& settings) noexcept
{
    using KeyVoice = SoundWavesState::KeyVoice;
    auto& voices = state.keyVoices;
    // A free voice has level 0 and goes first, then the quietest released one. The 2 puts held
    // keys above levels up to 1.
    const auto worth = [&settings](const KeyVoice& voice) { return isHeld(settings, voice.key) ? 2.0f : voice.level; };
    for (const std::int32_t key : settings.heldKeys)
    {
        const auto playsKey = [key](const KeyVoice& voice) { return voice.key == key; };
        // A key pressed again while its voice still fades keeps that voice, which rises from its
        // present level without a break in phase.
        if (key < 0 || std::any_of(voices.begin(), voices.end(), playsKey))
            continue;
        KeyVoice& taken = *std::min_element(voices.begin(), voices.end(), [&](const KeyVoice& a, const KeyVoice& b)
                                            { return worth(a) < worth(b); });
        if (taken.level > silentLevel)
            bridge.raise();
        // Phase and level start at 0, so the new key fades in through the glide.
        taken = { .key = key };
    }
}

float SoundBench::playOscillators(const Settings& settings, bool playing, float listen) noexcept
{
    const float level = glideLayers(settings, playing, listen);
    float layers = 0.0f;
    // At level 0 no phase moves, so the layers stand still together and stay in step.
    for (std::size_t i = 0; level > 0.0f && i < layerCount; ++i)
    {
        layers += sample(settings.layers[i], state.layerPhases[i], layerIncrements[i]) * level;
        turnOn(state.layerPhases[i], layerIncrements[i]);
    }
    const Pressure keys = playKeys(settings, playing, [&settings](double phase, double increment, float keyLevel)
                                   { return Pressure { sample(settings.layers[0], phase, increment) * keyLevel, 0 }; });
    return bridge.next((keys.direct + layers) * 0.22f);
}

float SoundBench::playTube(const Settings& settings, bool playing, float listen, const TubePaths& paths) noexcept
{
    // The pulse is heard only while playing, so starting or stopping in the middle of one is a
    // jump. The exchange stands first so that wasPlaying is updated on every sample, with or
    // without a pulse.
    if (std::exchange(wasPlaying, playing) != playing && state.pulsePosition >= 0.0)
        bridge.raise();
    const float level = glideLayers(settings, playing, listen);
    glidePaths(settings, paths);
    // When paused, the pulse is left out but its position is kept, and it goes on from there.
    const Pressure tone = tubePressure(settings, state.paths, state.layerPhases[0], layerIncrements[0],
                                       playing ? state.pulsePosition : -1.0, level);
    const Pressure keys = playKeys(settings, playing, [&](double phase, double increment, float keyLevel)
                                   { return tubePressure(settings, state.paths, phase, increment, -1.0, keyLevel); });
    if (playing)
        movePulse(settings);
    turnOn(state.layerPhases[0], layerIncrements[0]);
    // Only direct sound is faded by this; echoes pass at full strength either way.
    state.crossfade += ((settings.echoOnly ? 0.0f : 1.0f) - state.crossfade) * glide;
    return bridge.next((state.crossfade * (tone.direct + keys.direct) + tone.echoes + keys.echoes) * 0.23f);
}

// While keys sound for themselves, a held key silences the layers.
float SoundBench::glideLayers(const Settings& settings, bool playing, float listen) noexcept
{
    float target = listen;
    if (settings.currentKey >= 0)
        target = keysPlay(settings) ? 0.0f : state.keyLevels[(std::size_t) settings.currentKey];
    state.keyLevel += ((playing ? target : 0.0f) - state.keyLevel) * glide;
    // The glide only creeps towards 0, so a level this small is returned as exact silence.
    return state.keyLevel > silentLevel ? state.keyLevel : 0.0f;
}

void SoundBench::glidePaths(const Settings& settings, const TubePaths& target) noexcept
{
    if (!state.pathsReady)
    {
        state.paths = target;
        state.crossfade = settings.echoOnly ? 0.0f : 1.0f;
        state.pathsReady = true;
    }
    for (std::size_t i = 0; i < pathCount; ++i)
    {
        TubePath& path = state.paths[i];
        // An echo that begins must not be heard sweeping in from where an old one was.
        if (std::abs(path.gain) < silentGain && std::abs(target[i].gain) > silentGain)
            path.distance = target[i].distance;
        path.distance += (target[i].distance - path.distance) * glide;
        path.gain += (target[i].gain - path.gain) * glide;
    }
}

void SoundBench::movePulse(const Settings& settings) noexcept
{
    if (state.pulsePosition < 0.0)
        return;
    state.pulsePosition += 1.0 / settings.sampleRate;
    // Back at -1, the next startPulse finds nothing to cut and leaves the bridge alone.
    if (state.pulsePosition >= pulseEnd(settings))
        state.pulsePosition = -1.0;
}

// The caller passes in how one voice sounds from its phase, increment and level, so oscillators
// and tube share the same fading and freeing of voices.
template <typename Sound>
Pressure SoundBench::playKeys(const Settings& settings, bool playing, Sound sound) noexcept
{
    Pressure sum;
    for (std::size_t i = 0; i < layerCount; ++i)
    {
        SoundWavesState::KeyVoice& voice = state.keyVoices[i];
        if (voice.key < 0)
            continue;
        const bool held = isHeld(settings, voice.key);
        // A pause, a released key and a switch to keys that do not play all lead to 0, so each
        // ends in the same fade.
        const float target = playing && held && keysPlay(settings) ? state.keyLevels[(std::size_t) voice.key] : 0.0f;
        voice.level += (target - voice.level) * glide;
        if (voice.level > silentLevel)
        {
            const Pressure pressure = sound(voice.phase, keyIncrements[i], voice.level);
            sum.direct += pressure.direct;
            sum.echoes += pressure.echoes;
            turnOn(voice.phase, keyIncrements[i]);
        }
        else if (!held)
        {
            // Only a released key gives up its voice. One held through a pause keeps its key and
            // phase, and fades in again when playing goes on.
            voice = {};
        }
    }
    return sum;
}
} // namespace kelmo
