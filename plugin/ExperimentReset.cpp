// "Reset defaults": the experiment on screen goes back to its starting point, and nothing else changes. All of it goes
// through the parameters, so that the host sees, records and undoes it like turns of knobs. Message thread.
#include "plugin/Processor.h"
#include "workshop/Mechanics.h"
#include "workshop/WorkshopMode.h"
#include "world/WaveParameters.h"

#include <algorithm>
#include <initializer_list>
#include <iterator>

namespace kelmo
{
namespace
{
using juce::String;
constexpr int earth = 1;   // row of gravities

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

struct Events
{
    Contact first;
    Contact last;
};
void resetEvents(Processor& processor, Events events)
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
    for (const guideEffects::Effect& effect : std::span(guideEffects::effects).subspan(1))   // the bypass has none
        for (int digit = 0; digit < 4; ++digit)
            setToDefault(processor, "guideFx" + String(effect.key) + String(digit));
    resetAll(processor, tubeIds);
    processor.loadSoundDemo(0);
}

// ---- Experiments

WorkshopMode shownWorkshop(const Processor& processor)
{
    for (int room = (int) std::size(scienceRooms) - 1; room >= 0; --room)
        if (processor.storedValue(scienceRooms[room].id) >= 0.5f)
            return (WorkshopMode) (firstScienceRoom + room);
    const int extended = (int) processor.storedValue("workshopExtended");
    return (WorkshopMode) (extended > 0 ? extended + 2 : (int) processor.storedValue("workshopMode"));
}

MechanismMode shownMechanism(const Processor& processor)
{
    return processor.storedValue("coupledMode") >= 1.0f ? MechanismMode::coupledPendulums
                                                        : (MechanismMode) (int) processor.storedValue("mechanicStyle");
}

// What a room's parameters begin with, those that choose what it is and stay, and its events.
struct Room
{
    std::array<const char*, 2> prefixes;
    std::array<const char*, 3> kept;
    std::array<Events, 2> events;      // the second is empty where it ends before it begins
};
constexpr Events noEvents { (Contact) 1, (Contact) 0 };
constexpr Room firstRooms[] = {
    { { "opt" }, { "optShape", "optExtended" }, { { { Contact::optReflect, Contact::optArrival }, noEvents } } },
    { { "rhythm" }, { "rhythmStyle", "rhythmExtended", "rhythmSync" },
      { { { Contact::rhythmStep, Contact::rhythmAlign }, noEvents } } },
    {},                                // the mechanisms
    { { "solar" }, {}, { { { Contact::solarPlanet, Contact::solarMoon }, noEvents } } },
    { { "lorenz" }, {}, { { { Contact::lorenzA, Contact::lorenzB }, noEvents } } },
};
constexpr Room mechanisms[] = {
    { { "pendulum", "keyArc" }, {}, { { { Contact::mechanicKey, Contact::mechanicKey }, noEvents } } },
    { { "trammel" }, {}, { { { Contact::mechanicAxis, Contact::mechanicSensor },
                             { Contact::trammelArm, Contact::trammelArm } } } },
    { { "pendulum", "harp" }, {}, { { { Contact::harpString, Contact::harpString }, noEvents } } },
    { { "pendulum", "keyArc" }, {}, { { { Contact::coupledLeft, Contact::coupledRight }, noEvents } } },
};

Room roomOf(WorkshopMode mode, MechanismMode mechanism)
{
    if (mode == WorkshopMode::mechanics)
        return mechanisms[(std::size_t) mechanism];
    if ((int) mode < firstScienceRoom)
        return firstRooms[(std::size_t) mode];
    const ScienceRoom& room = scienceRooms[(int) mode - firstScienceRoom];
    return { { room.key }, {}, { { { room.firstEvent, room.lastEvent }, noEvents } } };
}

bool belongsTo(const Room& room, const String& id)
{
    const auto begins = [&id](const char* prefix) { return prefix != nullptr && id.startsWith(prefix); };
    const auto equals = [&id](const char* kept) { return kept != nullptr && id == kept; };
    return std::any_of(room.prefixes.begin(), room.prefixes.end(), begins)
           && std::none_of(room.kept.begin(), room.kept.end(), equals);
}

void resetWorkshop(Processor& processor)
{
    const WorkshopMode mode = shownWorkshop(processor);
    const Room room = roomOf(mode, shownMechanism(processor));
    for (auto* parameter : processor.getParameters())
        if (const auto& id = static_cast<juce::RangedAudioParameter*>(parameter)->paramID; belongsTo(room, id))
            setToDefault(processor, id);
    if (mode == WorkshopMode::mechanics)
        processor.chooseGravity(earth);
    for (const Events events : room.events)
        resetEvents(processor, events);
    processor.post({ .kind = ActionKind::workshopGesture, .argument = 1 });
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
    if ((WaveExperiment) (int) processor.storedValue("waveExperiment") != WaveExperiment::chladniPlate)
        processor.chooseGravity(earth);
    for (const Events events : { Events { Contact::drop, Contact::cancel },
                                 Events { Contact::pickupCrest, Contact::grainSettled },
                                 Events { Contact::pickupCrestC, Contact::pickupCrestD } })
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
    processor.loadScene(processor.currentScene());
    resetAll(processor, worldIds);
    resetEvents(processor, { Contact::wall, Contact::curveCross });
    processor.post({ .kind = ActionKind::clearBarriers });
}
} // namespace

void Processor::resetExperiment()
{
    const auto isOn = [this](const char* id) { return storedValue(id) >= 0.5f; };
    setToDefault(*this, "gain");
    if (isOn("soundWavesActive"))
        return resetSoundWaves(*this);

    resetAll(*this, std::initializer_list<const char*> { "instrument", "quantize" });
    if (isOn("workshopActive"))
        resetWorkshop(*this);
    else if (isOn("lab"))
        resetWaveTank(*this);
    else
        resetParticleLab(*this);
}
} // namespace kelmo
