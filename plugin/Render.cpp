// The sound of every sample: what arrives and moves in that moment, and all that sounds together, up to the limiter.
#include "plugin/Processor.h"

#include "common/Turn.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace kelmo
{
namespace
{
constexpr float energyShare = 0.70710677f;     // of each side in a mono output
constexpr float outputCeiling = 0.94f;
constexpr float pickupCeiling = 0.42f;
constexpr double slowMotion = 0.34;            // speed of the world after a burst of contacts
constexpr double slowMotionSeconds = 0.36;
constexpr int stepsPerCopy = 6;                // world steps between two copies for the rewind
constexpr double repairSeconds = 0.02;         // between two attempts to get rid of samples that are no numbers

// The gain of a limiter: down at once, back slowly.
float limited(float gain, float peak, float ceiling, float release) noexcept
{
    return std::min(gain + (1.0f - gain) * release, ceiling / std::max(peak, ceiling));
}
} // namespace

void Processor::renderFrame(juce::AudioBuffer<float>& buffer, const juce::MidiBuffer& midi, int start, int count)
{
    const int channels = buffer.getNumChannels();
    float* const left = channels > 0 ? buffer.getWritePointer(0) : nullptr;
    float* const right = channels > 1 ? buffer.getWritePointer(1) : nullptr;
    configurePickupGlides();
    const soundWaves::TubePaths paths = tubePathsOfFrame();

    auto message = midi.findNextSamplePosition(start);
    for (int i = start; i < start + count; ++i)
    {
        for (; message != midi.cend() && (*message).samplePosition <= i; ++message)
            if ((*message).numBytes >= 3)
                handleMidi((*message).data, i);

        advanceSimulations(i);
        playDueNotes(i);

        Stereo reverbInput;
        const Stereo dry = mixSounds(paths, reverbInput);
        reverb.processStereo(&reverbInput.left, &reverbInput.right, 1);
        const Stereo sound = outputBridge.next(repaired(shapeOutput(dry, reverbInput)));
        const Stereo output = limitOutput(sound, right != nullptr);
        if (left != nullptr)
            left[i] = output.left;
        if (right != nullptr)
            right[i] = output.right;
        ++sampleClock;
    }
}

void Processor::advanceSimulations(int offset)
{
    if (lab == Lab::workshop)
        advanceWorkshop(offset);
    if ((frameRun || rewinding) && lab == Lab::particles)
        advanceWorld(offset);
    if (frameRun && lab == Lab::waves)
        advanceWaveTank(offset);
}

void Processor::advanceWorld(int offset)
{
    worldPhase += rewinding ? worldStepsPerSample : frameStepsPerSample * (bulletTimeSamples > 0 ? slowMotion : 1.0);
    if (bulletTimeSamples > 0)
        --bulletTimeSamples;
    while (worldPhase >= 1.0)
    {
        worldPhase -= 1.0;
        stepWorld(offset);
    }
}

void Processor::stepWorld(int offset)
{
    controls.strength += (frameStrength - controls.strength) * 0.15f;
    controls.bounce += (frameBounce - controls.bounce) * 0.15f;
    Controls now = controls;
    now.angle = gravityAngleAt(offset);
    world.configure(now);

    if (!rewinding)
    {
        const Impacts impacts = world.step();
        if (impacts.count >= 3 && frameAutoSlow && bulletTimeSamples == 0)
            bulletTimeSamples = (int) (sampleRate * slowMotionSeconds);
        for (const Impact& impact : impacts)
            schedule(impact, frameMidiOut, offset);
    }
    configureMotion();
    setWindTargets();

    if (++stepsSinceCopy < stepsPerCopy)
        return;
    stepsSinceCopy = 0;
    changed = true;
    if (rewinding)
    {
        rewindWorld();
        return;
    }
    rememberWorld();
    if (frameMidiOut)
        emitMotionCC(offset);
}

// Gravity can turn with the song: over at every beat, or once around in every bar.
float Processor::gravityAngleAt(int offset) const noexcept
{
    enum { free, flipEachBeat, turnEachBar };
    if (frameClock.quarterNotesPerSample <= 0.0 || frameGravitySync == free || controls.field != gravityField)
        return controls.angle;
    const double beat = frameClock.ppqPosition + frameClock.quarterNotesPerSample * (offset - frameOffset);
    const double turns = frameGravitySync == flipEachBeat
                             ? std::remainder(std::floor(beat), 2.0) / 2.0
                             : std::remainder((beat - frameClock.lastBarStartPpq) / frameClock.quarterNotesPerBar, 1.0);
    return (float) (fullTurn * turns) + frameAngle;
}

void Processor::advanceWaveTank(int offset)
{
    stepWaveSpheres(offset);
    audioGridPhase += frameTimeScale * (double) WaveLab::audioStepsPerSecond / sampleRate;
    while (audioGridPhase >= 1.0)
    {
        audioGridPhase -= 1.0;
        previousPickups = currentPickups;
        currentPickups = renderWavePickups(pickupGlides.slow, pickupGlides.band, pickupGlides.movement);
    }
    visualGridPhase += frameTimeScale * (double) WaveLab::stepsPerSecond / sampleRate;
    while (visualGridPhase >= 1.0)
    {
        visualGridPhase -= 1.0;
        stepWaveSurface(offset);
    }
}

void Processor::stepWaveSurface(int offset)
{
    for (const Impact& impact : waveLab.advanceVisual(isOn("plateSustain"), value("waveSensitivity")))
        schedule(impact, frameMidiOut, offset);

    std::array<std::int32_t, WaveLab::pickupCount> notes {};
    for (std::size_t k = 0; k < notes.size(); ++k)
        notes[k] = whole(cached::pickups + 5 * k + 4);
    const bool plate = tankExperiment == WaveExperiment::chladniPlate;
    for (const Impact& impact : waveSurface.advance(waveLab, plate, isOn("waveGrains"), value("waveCrest"), notes))
        schedule(impact, frameMidiOut, offset);

    WaveMonitor::Entry& entry = liveWaveMonitor.entries[liveWaveMonitor.steps % liveWaveMonitor.entries.size()];
    for (std::size_t k = 0; k < entry.heights.size(); ++k)
    {
        const bool on = (waveLab.pickupMask >> k & 1u) != 0;
        entry.heights[k] = on ? WaveLab::read(waveLab.visual.height, waveLab.pickups[k]) : 0.0f;
    }
    entry.events = std::exchange(liveWaveMonitor.pendingEvents, std::uint8_t { 0 });
    ++liveWaveMonitor.steps;
    changed = true;
}

void Processor::playDueNotes(int offset)
{
    if (pendingEventCount > 0)
        renderQueue(frameMidiOut, offset);
    if (arpeggioCount > 0)
        renderArpeggios(frameMidiOut, offset);
    if (sampleClock >= nextNoteOffAt)
        sendNoteOffs(offset, false);
}

// Returns the dry sum of one sample and fills in what goes to the reverb.
Stereo Processor::mixSounds(const soundWaves::TubePaths& paths, Stereo& reverbInput)
{
    const bool limitsVoices = lab != Lab::sound && (lab != Lab::workshop || workshop.card().limitsVoices);
    const Stereo cutVoices = std::exchange(stealTail, stealTail * stealDecay);

    Stereo lasting;
    if (lab == Lab::workshop)
        lasting += workshop.sound(roomTick);
    if (lab == Lab::sound)
        lasting += playBench(paths);

    Stereo pads;
    if (lab != Lab::sound && lab != Lab::workshop)
        pads = renderWindPads();
    Stereo tone = playLiveTone();    // also in the tank, where it fades away unheard
    if (lab == Lab::waves && frameRun)
        tone = mixPickups();
    delayLastingSounds(pads, tone);
    reverbInput = pads * 0.55f;

    Stereo sum = lastingBridge.next(lasting + tone + pads);
    if (limitsVoices)
    {
        addLimitedVoices(cutVoices, sum, reverbInput);
        return sum;
    }
    sum += cutVoices;
    addVoices(voices, sum, reverbInput, voiceFadeOut());
    return sum;
}

Stereo Processor::playBench(const soundWaves::TubePaths& paths) noexcept
{
    const bool playing = frameRun && (soundSettings.guide || soundSettings.sum);
    const float sample = renderSound(playing, isOn("soundListen") ? 1.0f : 0.0f, paths);
    return { sample, sample };
}

// Between two steps of the audio grid the sound goes in a straight line. The tone of the surface counts its own phase:
// it keeps its pitch in slow motion, and follows a host that moves it.
Stereo Processor::mixPickups() noexcept
{
    const auto between = [share = (float) audioGridPhase](Stereo before, Stereo now)
    { return before + (now - before) * share; };
    const float tone = std::sin((float) fullTurn * (float) surfacePhase);
    surfacePhase += value("wavePitch") / sampleRate;
    if (surfacePhase >= 1.0)
        surfacePhase -= 1.0;

    const Stereo mix = (between(previousPickups.ripples, currentPickups.ripples)
                        + between(previousPickups.surface, currentPickups.surface) * tone)
                       * pickupGain.next();
    pickupLimiterGain = limited(pickupLimiterGain, peakOf(mix), pickupCeiling, limiterRelease);
    return mix * pickupLimiterGain;
}

// While events are held back to land on the nearest grid point, the sounds without a beginning wait with them, and with
// these sounds the places where they are cut.
void Processor::delayLastingSounds(Stereo& pads, Stereo& tone) noexcept
{
    if (lookAhead.empty())
        return;
    const bool cut = lastingBridge.isRaised() || outputBridge.isRaised();
    const LastingSounds before = std::exchange(lookAhead[lookAheadPosition], { pads, tone, cut });
    if (latencyFor(quantizeMode) > 0)
    {
        pads = before.pads;
        tone = before.tone;
        if (before.cut)
            lastingBridge.raise();
    }
    lookAheadPosition = (lookAheadPosition + 1) % lookAhead.size();
}

// Many voices at once keep their balance but not their sum.
void Processor::addLimitedVoices(Stereo voiceSum, Stereo& sum, Stereo& reverbInput) noexcept
{
    Stereo sends;
    const float weight = addVoices(voices, voiceSum, sends, voiceFadeOut());
    const float ceiling = lab == Lab::waves ? 4.25f : 3.4f;
    const float gain = std::sqrt(ceiling / std::max(weight, ceiling));
    sum += voiceSum * gain;
    reverbInput += sends * gain;
}

void Processor::silenceVoices() noexcept
{
    voices.fill({});
    stealTail = {};
    reverb.reset();
    outputBridge.raise();
}

// A sample that is not a number stays in every filter and echo that it reaches, so whatever sounds on begins anew. A
// simulation that goes on sending such samples is kept silent, at little cost.
Stereo Processor::repaired(Stereo output) noexcept
{
    if (isFinite(output))
        return output;
    outputBridge.raise();
    if (sampleClock >= nextRepairAt)
    {
        nextRepairAt = sampleClock + (std::int64_t) (repairSeconds * sampleRate);
        forgetSound();
    }
    return {};
}

void Processor::forgetSound() noexcept
{
    if (!isFinite(currentPickups.ripples + currentPickups.surface))
        waveLab.clear();
    cutPickups();
    silenceVoices();
    windPads = {};
    soundBench.reset();
    workshop.silence();
    guideEffect.clear();
    std::fill(lookAhead.begin(), lookAhead.end(), LastingSounds {});
    motionGain.jumpTo(0.0f);
    lastingBridge.forget();
    filteredOutput = {};
}

// A body's motion can steer level, room or brightness.
Stereo Processor::shapeOutput(Stereo dry, Stereo wet) noexcept
{
    const float motion = motionGain.next();
    const float space = frameMotionTarget == MotionTarget::speedToAmbience ? 2.3f * motion + 0.35f : 1.0f;
    const float level = frameMotionTarget == MotionTarget::heightToLevel ? motion + 0.25f : 1.0f;
    Stereo output = (dry + wet * (frameSpace * space)) * (level * masterGain.next());
    if (frameMotionTarget == MotionTarget::heightToFilter)
    {
        const float cutoff = 180.0f * std::exp2(5.75f * motion);   // hertz
        const float kept = std::exp(-(float) fullTurn * cutoff / (float) sampleRate);
        output = filteredOutput + (output - filteredOutput) * (1.0f - kept);
    }
    return filteredOutput = output;
}

// A mono output has its sound in the left channel.
Stereo Processor::limitOutput(Stereo output, bool stereo) noexcept
{
    if (!stereo)
        output = { (output.left + output.right) * energyShare, 0.0f };
    const float peak = peakOf(output);
    outputLimiterGain = limited(outputLimiterGain, peak, outputCeiling, limiterRelease);
    if (outputLimiterGain > 0.99999f && peak <= outputCeiling)
        outputLimiterGain = 1.0f;
    return output * outputLimiterGain;
}

void Processor::fadeOut(juce::AudioBuffer<float>& buffer) noexcept
{
    const int channels = buffer.getNumChannels();
    outputBridge.raise();
    for (int i = 0; i < buffer.getNumSamples(); ++i)
    {
        const Stereo output = limitOutput(outputBridge.next({}), channels > 1);
        if (channels > 0)
            buffer.setSample(0, i, output.left);
        if (channels > 1)
            buffer.setSample(1, i, output.right);
    }
    masterGain.jumpTo(0.0f);
    filteredOutput = {};
}

soundWaves::TubePaths Processor::tubePathsOfFrame() const noexcept
{
    if (lab != Lab::sound || !soundSettings.guide)
        return {};
    return soundWaves::tubePaths(soundSettings, soundSettings.microphoneX, soundWaves::scattering(soundSettings));
}

// The filters behind the pickups run on the water's own clock.
void Processor::configurePickupGlides() noexcept
{
    if (pickupGlides.timeScale == frameTimeScale)
        return;
    const double step = 1.0 / ((double) frameTimeScale * WaveLab::audioStepsPerSecond);   // seconds
    const auto glide = [step](double rate) { return (float) (1.0 - std::exp(-rate * step)); };
    pickupGlides = { frameTimeScale, glide(fullTurn * 85.0), glide(fullTurn * 520.0), glide(1.0 / 0.052) };
}
} // namespace kelmo
