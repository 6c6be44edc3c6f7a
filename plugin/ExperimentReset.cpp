// "Reset defaults": the experiment on screen goes back to its starting point, and nothing else changes. All of it goes
// through the parameters, so that the host sees, records and undoes it like turns of knobs. Message thread.
#include "plugin/Processor.h"
#include "world/WaveParameters.h"

#include <algorithm>
#include <iterator>

namespace kelmo
{
namespace
{
using juce::String;

// getDefaultValue is already scaled to 0..1, not given in the parameter's own units, so it is
// passed on as it is. The pointer is not tested: each id handed in has to name an existing
// parameter.
void setToDefault(Processor& processor, const String& id)
{
    auto& parameter = *processor.parameters.getParameter(id);
    Processor::setNotifyingHost(parameter, parameter.getDefaultValue());
}

template <typename Ids> void resetAll(Processor& processor, const Ids& ids)
{
    for (const char* id : ids)
        setToDefault(processor, id);
}

// Both ends of the range count, and the Contact values serve as indices into eventControls. Each
// type has four parameters that share its id: the bare one and those with Channel, Instrument and
// Note added.
void resetEvents(Processor& processor, EventRange events)
{
    for (int type = (int) events.first; type <= (int) events.last; ++type)
        for (const char* part : { "", "Channel", "Instrument", "Note" })
            setToDefault(processor, String(eventControls[type].id) + part);
}

// ---- Sound Waves

constexpr const char* soundIds[] = {
    "soundListen", "soundSum", "soundWindow", "soundReflect", "soundPlayKeys", "soundPitchLock", "soundEchoOnly",
    "soundMultiReflect", "soundGuideKeys", "guidePitchLock", "guideFxType", "guideFxAdditional", "guideFxMix",
    "guideFxDry", "guideFxWindow", "guideFxTimebase"
};
constexpr const char* tubeIds[] = {
    "soundSourceX", "soundMicrophoneX", "soundObstacleA", "soundObstacleMaterialA", "soundObstacleB",
    "soundObstacleMaterialB"
};

void resetSoundWaves(Processor& processor)
{
    resetAll(processor, soundIds);
    // The ids are put together from key and digit, 0 to 3: the same four values for each effect
    // that configureGuideEffect copies. A new effect in the table is reset without an entry here,
    // but needs all four parameters, or setToDefault finds none.
    for (const guideEffects::Effect& effect : std::span(guideEffects::effects).subspan(1))   // the bypass has none
        for (int digit = 0; digit < 4; ++digit)
            setToDefault(processor, "guideFx" + String(effect.key) + String(digit));
    resetAll(processor, tubeIds);
    processor.loadSoundDemo(0);
}

// ---- Experiments

// These stay: most choose what a room is, and the last two are the Particle Lab's, whatever they begin with.
constexpr const char* kept[] = {
    "optShape", "optExtended", "rhythmStyle", "rhythmExtended", "rhythmSync", "tunnelling", "decay"
};

// Goes by the beginnings of ids, not by a list: a new parameter that starts with one of the room's
// prefixes is reset too, unless its full id stands in kept.
void resetWorkshop(Processor& processor)
{
    const RoomPart part = processor.shownPart();
    const auto belongs = [&](const String& id)
    {
        // An entry of the prefixes may be null and then matches nothing.
        const auto begins = [&id](const char* prefix) { return prefix != nullptr && id.startsWith(prefix); };
        return std::any_of(part.prefixes.begin(), part.prefixes.end(), begins)
               && std::none_of(std::begin(kept), std::end(kept), [&id](const char* each) { return id == each; });
    };
    // The cast is unchecked, so each parameter of the processor has to be a RangedAudioParameter.
    for (auto* parameter : processor.getParameters())
        if (const auto& id = static_cast<juce::RangedAudioParameter*>(parameter)->paramID; belongs(id))
            setToDefault(processor, id);
    if (cardOf(processor.shownRoom()).sharesGravity)
        processor.chooseGravity(earthGravity);
    for (const EventRange events : { part.events, part.otherEvents })
        resetEvents(processor, events);
    // Posted after the parameters: the block that takes this action recognises it in resetsRoom,
    // and renderLive then reads the values for a fresh beginning. Sent earlier, it could start the
    // room with the old ones.
    processor.post({ .kind = ActionKind::workshopGesture, .argument = resetGesture });
}

// ---- Wave Tank

constexpr const char* tankIds[] = {
    "tank", "tankWall", "waveSource", "waveSpeed", "waveDamp", "pickupMix", "plateHz", "slitWidth", "dispersion",
    "sourceSpeed", "plateSustain", "dropHeight", "waveGrains", "wavePairSpread", "wavePairPhase", "waveView",
    "waveTilt", "waveRelief", "waveContrast", "waveContours", "dropLimit", "waveEventMix", "waveSurfaceMix",
    "wavePitch", "waveSensitivity", "waveCrest"
};

void resetWaveTank(Processor& processor)
{
    resetAll(processor, tankIds);
    resetAll(processor, waveBurstIds);
    for (const auto& oscillator : waveOscillatorIds)
        resetAll(processor, oscillator);
    setToDefault(processor, "pickupMask");
    for (const auto& pickup : pickupParameters)
        resetAll(processor, std::span(pickup).first(5));     // the sixth is its letter
    // The experiment is read here, not reset: tankIds leaves it out, so the player stays where he
    // is. On the Chladni plate, gravity is not chosen anew.
    if ((WaveExperiment) (int) processor.storedValue("waveExperiment") != WaveExperiment::chladniPlate)
        processor.chooseGravity(earthGravity);
    for (const EventRange events : { EventRange { Contact::drop, Contact::cancel },
                                 EventRange { Contact::pickupCrest, Contact::grainSettled },
                                 EventRange { Contact::pickupCrestC, Contact::pickupCrestD } })
        resetEvents(processor, events);
    processor.post({ .kind = ActionKind::clearTankBarriers });
    processor.post({ .kind = ActionKind::clearTank });
}

// ---- Particle Lab

constexpr const char* worldIds[] = {
    "spawnLimit", "splitLimit", "space", "displayWind", "tension", "barrierType", "windPadMix"
};

void resetParticleLab(Processor& processor)
{
    // Loaded before the lists below, so that their defaults hold even where a scene sets one of
    // the same parameters.
    processor.loadScene(processor.currentScene());
    resetAll(processor, worldIds);
    resetEvents(processor, { Contact::wall, Contact::curveCross });
    processor.post({ .kind = ActionKind::clearBarriers });
}
} // namespace

void Processor::resetExperiment()
{
    if (isReplaying())
        return;
    setToDefault(*this, "gain");
    const Lab shown = shownLab();
    // Sound Waves leaves here, so instrument and quantize keep their values.
    if (shown == Lab::sound)
        return resetSoundWaves(*this);

    setToDefault(*this, "instrument");
    if (shown == Lab::workshop)
        resetWorkshop(*this);
    else if (shown == Lab::waves)
        resetWaveTank(*this);
    else
        resetParticleLab(*this);
    setToDefault(*this, "quantize");    // last: with another latency, some hosts write back the state of that moment
}
} // namespace kelmo
