// One instance of the instrument, from the host's first call to its last.
#include "plugin/Processor.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
// The share of the way to a target that one sample takes, for a time constant in seconds.
float glideFor(double seconds, double sampleRate) { return (float) -std::expm1(-1.0 / (seconds * sampleRate)); }

// 0.02 s at 48000 Hz makes 960 samples. The floor of 1 keeps a glide from having no length.
int samplesFor(double seconds, double sampleRate) { return std::max(1, (int) (seconds * sampleRate)); }
} // namespace

// Members are built in the order of their declaration, and parameters stands before parameterCount
// there: the count is that of the finished layout, and it sizes the vectors that
// registerParameters fills.
Processor::Processor()
    : AudioProcessor(BusesProperties().withOutput("Output", juce::AudioChannelSet::stereo())),
      parameters(*this, nullptr, "Quorvane", createParameters()),
      parameterCount((std::size_t) getParameters().size()), rawValues(parameterCount), parameterIds(parameterCount),
      rangedParameters(parameterCount), placeByHostIndex(parameterCount, -1),
      hostCurves(parameterCount), automation(parameterCount),
      take(std::make_unique<Take>(static_cast<const Running&>(*this))), otherTake(std::make_unique<Take>(take->start)),
      liveState(std::make_unique<Running>(take->start)),
      project(std::make_unique<ProjectState>()), incomingProject(std::make_unique<ProjectState>())
{
    // Must come first, since readLiveParameters covers registered places only and would otherwise
    // copy nothing.
    registerParameters();
    readLiveParameters();
}

bool Processor::isBusesLayoutSupported(const BusesLayout& layout) const
{
    const auto output = layout.getMainOutputChannelSet();
    return output == juce::AudioChannelSet::mono() || output == juce::AudioChannelSet::stereo();
}

void Processor::prepareToPlay(double newSampleRate, int)
{
    interruptTake();
    readLiveParameters();
    sampleRate = newSampleRate;
    worldStepsPerSample = (double) stepsPerSecond / sampleRate;

    prepareSound(sampleRate);
    guideSpectrumCapture.restart(sampleRate);
    prepareLevels();
    prepareEvents();
    // latencyFor reports this length for a quantize of 3 and up, so it has to follow the new rate
    // before the latency is refreshed.
    lookAheadSamples = lookAheadLength(sampleRate);
    refreshLatency();
    prepareTake();

    waveSpheres = {};
    sphereClock = 0.0;
    waveLab.clear();
    liveWaveMonitor.restart();
    previousPickups = currentPickups = {};
    surfacePhase = 0.0;
    changed = true;
    reset();
}

void Processor::prepareLevels()
{
    limiterRelease = glideFor(0.14, sampleRate);
    clearPickupMix();
    // A voice fades in within 0.8 ms: at 48000 Hz that is 38.4 samples, or a step of about 0.026.
    fadeInStep = 1.0f / (0.0008f * (float) sampleRate);
    stealDecay = fadeOutFactor(sampleRate);

    // Only the lengths of this gain and pickupGain are renewed, while motionGain starts over from
    // its default state.
    masterGain.length = samplesFor(0.02, sampleRate);
    motionGain = {};
    motionGain.length = samplesFor(0.045, sampleRate);
    pickupGain.length = samplesFor(0.025, sampleRate);

    toneGlide = glideFor(0.016, sampleRate);

    // Room size, damping, wet, dry, width and freeze. Dry is 0, so the reverb gives back the wet
    // sound alone and the dry sound has to be mixed in elsewhere.
    reverb.setParameters({ 0.5f, 0.66f, 0.43f, 0.0f, 1.0f, 0.0f });
    reverb.setSampleRate(sampleRate);
    reverb.reset();
}

void Processor::prepareEvents()
{
    // The clock starts again at 0, so what was timed by the old one goes too: pending sounds are
    // dropped, and nextStrikeAt is cleared below, or it could name a moment far ahead.
    sampleClock = nextRepairAt = 0;
    forgetPendingSounds();
    clockRunning = false;
    nextStrikeAt.fill(0);
    heldInputNotes.fill(0);
    motionCCLast.fill(-1);
    releaseOutputNotes = true;    // those that still sound in the host end with the first block
    for (auto& buffer : midiOut)
        buffer.ensureSize(midiBytes);
}

// The copies for a take get room for what the sample rate asks for, and keep what they have.
void Processor::prepareTake()
{
    const juce::ScopedLock nobodySaves(takeTextLock);
    for (Running* const copy : { &take->start, &otherTake->start, liveState.get() })
        copy->reserveFor(sampleRate);
    recordedMidi.ensureSize(Take::mostKeys * Take::bytesInMidiBuffer);
    // An empty take fits whatever rate comes; one with blocks fits only the rate it was recorded
    // at.
    takeFitsSampleRate = take->blocks.empty() || take->sampleRate == sampleRate;
}

void Processor::reset()
{
    interrupted = true;
    requestRestart(Restart::byHost);
}

void Processor::requestRestart(Restart who)
{
    // A wish of the player outranks one of the host, whichever came first.
    auto waiting = restartRequested.load();
    // A failed exchange reloads waiting, so the loop ends either with this wish stored or with an
    // equal or higher one found in place.
    while (waiting < who && !restartRequested.compare_exchange_weak(waiting, who)) {}
}

void Processor::writeParameter(const juce::String& id, float newValue)
{
    auto* parameter = parameters.getParameter(id);
    jassert(parameter != nullptr);
    setNotifyingHost(*parameter, parameter->convertTo0to1(newValue));
}

void Processor::resendParameter(const juce::String& id, float newValue)
{
    auto& parameter = *parameters.getParameter(id);
    parameter.beginChangeGesture();
    parameter.setValueNotifyingHost(parameter.convertTo0to1(newValue));
    parameter.endChangeGesture();
}

void Processor::setNotifyingHost(juce::RangedAudioParameter& parameter, float normalised)
{
    // Returns before the gesture opens, so the host sees no touch of the parameter when nothing
    // changes.
    if (normalised == parameter.getValue())
        return;
    parameter.beginChangeGesture();
    parameter.setValueNotifyingHost(normalised);
    parameter.endChangeGesture();
}

float Processor::storedValue(const juce::String& id) const
{
    return parameters.getRawParameterValue(id)->load(std::memory_order_relaxed);
}
} // namespace kelmo

juce::AudioProcessor* JUCE_CALLTYPE createPluginFilter() { return new kelmo::Processor; }
