// The Sound Waves page: its keys, and the way of its sound through tube and effect to the ear and the editor's scopes.
#include "plugin/Processor.h"

namespace kelmo
{
// The bench must have the key before updateSoundPitch runs, because the retuning works on the
// bench's state.
void Processor::pressSoundKey(int note, float velocity) noexcept
{
    soundBench.pressKey(note, velocity);
    // A key pressed during a single sweep starts the scope again with singleSweep false, but only
    // while the tube is on and frameRun is set.
    if (soundSettings.guide && frameRun && guideScope.isSingleSweep())
        resetGuideScope(false);
    updateSoundPitch();
    changed = true;
}

void Processor::releaseSoundKeys() noexcept
{
    // The bench is handed a test that is true for notes whose entry in heldInputNotes is not 0.
    soundBench.dropKeys([this](int note) { return heldInputNotes[(std::size_t) note] != 0; });
    updateSoundPitch();
    changed = true;
}

// Uses the stored soundSettings, so a change of settings counts here only once it has been stored.
void Processor::updateSoundPitch() noexcept { soundBench.retune(soundSettings); }

// Yields one value per call. Without the tube it returns early, so effect, scope and spectrum
// receive nothing.
float Processor::renderSound(bool playing, float listen, const soundWaves::TubePaths& paths) noexcept
{
    if (!soundSettings.guide)
        return soundBench.playOscillators(soundSettings, playing, listen);

    const float microphone = soundBench.playTube(soundSettings, playing, listen, paths);
    // Scope and spectrum get the sound from both sides of the effect; the ear gets only the
    // processed one.
    const float output = guideEffect.process(microphone);
    // The |= keeps a change that was noted earlier when the scope reports none.
    changed |= guideScope.add(microphone, output);
    guideSpectrumCapture.add(microphone, output, (std::int32_t) guideScope.type);
    return output;
}

void Processor::resetGuideScope(bool singleSweep) noexcept
{
    guideScope.restart(sampleRate, singleSweep);
    changed = true;
}

void Processor::resetGuideSpectrum() noexcept { guideSpectrumCapture.restart(sampleRate); }

bool Processor::readGuideSpectrum(guideSpectrum::Frame& target) { return guideSpectrumCapture.read(target); }
} // namespace kelmo
