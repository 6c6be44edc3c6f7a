// The choices that shape every sound, and the controls of the Sound Waves page with its tube and its effect pedal.
#pragma once

#include "common/ParameterRow.h"
#include "common/SharedChoices.h"
#include "sound/GuideEffects.h"
#include "sound/Pitch.h"
#include "sound/SoundWaves.h"
#include "sound/Voices.h"

namespace kelmo
{
// Label lists and the parameter table for sound, all fixed at compile time. Some lists are spelled
// out here, others are drawn from the tables they describe. Most of them end up in
// soundParameters, where an answer is a position in its list. Order therefore carries meaning:
// moving a label or a source row changes what an existing answer stands for.
inline constexpr auto eventInstrumentNames = labelsAfter("Global", instrumentNames);

// Settings::materialA and materialB index the same table, so position 0 is "Custom", the panel
// that takes its reflection from the player.
inline constexpr auto panelNames = namesOf(soundWaves::materials);
inline constexpr const char* keyboardNames[] = { "Last note", "Polyphonic" };

// The effects are chosen in two lists, because the second came later: its first answer leaves the choice to the first.
inline constexpr auto effectNames = namesOf(guideEffects::effects);
inline constexpr Labels basicEffectNames = Labels(effectNames).first(9);
// Counted from the end of the table: with the first nine, these thirteen cover it without gap or
// overlap only while it has 22 rows.
inline constexpr auto additionalEffectNames = labelsAfter("Use original effect", Labels(effectNames).last<13>());

// The milliseconds of guideEffects::windows, in two lists for the same reason.
inline constexpr const char* scopeWindowNames[] = { "10 ms", "40 ms", "160 ms", "640 ms", "2000 ms" };
// Position 0 defers to the list above. The other seven values are ones that list lacks, such as 20
// ms between its 10 and 40.
inline constexpr const char* scopeTimebaseNames[] = {
    "Use original timebase", "1 ms", "2 ms", "5 ms", "20 ms", "80 ms", "320 ms", "1000 ms"
};

// Start values repeat the defaults of soundWaves::Settings, such as 0.64 for reflection, 0.04 for
// the source and 0.18 for the microphone, so change both together. An obstacle at 0 means no
// panel.
inline constexpr ParameterRow soundParameters[] = {
    { "instrument", "Event instrument", choice(instrumentNames) },

    { "soundWavesActive", "Sound Waves laboratory", toggle(false) },
    { "soundListen", "Audition sound waves", toggle(false) },
    { "soundSum", "Enable the sound wave sum", toggle(true) },
    { "soundGuide", "Waveguide experiment", toggle(false) },
    { "soundPlayKeys", "Play individual MIDI notes in Sound Waves", toggle(true) },
    { "soundEchoOnly", "Monitor only waveguide reflections", toggle(false) },
    { "soundReflect", "Pressure reflection coefficient", number(-0.95f, 0.95f, 0.01f, 0.64f) },
    { "soundObstacleA", "Waveguide obstacle A", number(0.0f, 0.95f, 0.001f, 0.0f) },
    { "soundObstacleB", "Waveguide obstacle B", number(0.0f, 0.95f, 0.001f, 0.0f) },
    { "soundSourceX", "Waveguide source position", number(0.01f, 0.99f, 0.001f, 0.04f) },
    { "soundMicrophoneX", "Waveguide microphone position", number(0.01f, 0.99f, 0.001f, 0.18f) },
    { "soundObstacleMaterialA", "Waveguide obstacle A material", choice(panelNames) },
    { "soundObstacleMaterialB", "Waveguide obstacle B material", choice(panelNames) },
    { "soundWindow", "Oscilloscope window in milliseconds", number(0.5f, 1000.0f, 0.1f, 24.0f, 0.185f) },
    { "soundMultiReflect", "Waveguide multiple reflections", toggle(false) },
    { "guideFxType", "Waveguide effect", choice(basicEffectNames) },
    { "guideFxWindow", "Effect scope window", choice(scopeWindowNames, 1) },
    { "guideFxTimebase", "Effect scope extended timebase", choice(scopeTimebaseNames) },
    { "guideFxAdditional", "Waveguide additional effect", choice(additionalEffectNames) },
    { "guideFxMix", "Effect wet mix", number(0.0f, 100.0f, 1.0f, 65.0f) },
    { "guideFxDry", "Waveguide dry monitor", toggle(false) },
    { "soundGuideKeys", "Waveguide keyboard mode", choice(keyboardNames, 1) },

    { "soundPitchLock", "Oscilloscope MIDI pitch lock", toggle(false) },
    { "guidePitchLock", "Waveguide MIDI pitch lock", toggle(false) },
};
} // namespace kelmo
