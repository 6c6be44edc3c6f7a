// What the player has set becomes the settings of every simulation and sound, before each stretch of a block.
//
// While a host draws an automation curve, a frame is one sample long: all of this then runs 48,000 times a second, so
// whatever is costly waits for a change of its own inputs.
#include "plugin/Processor.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace kelmo
{
namespace
{
constexpr float radiansPerDegree = 0.017453292f;

// Stores the value and tells whether it was another one. Where it feeds "changed |=", it runs even
// if changed is already true. A value that is no number never equals itself and would count as a
// change in each frame.
template <typename T> bool assign(T& target, const T& newValue)
{
    const bool differs = !(target == newValue);
    target = newValue;
    return differs;
}
} // namespace

// The order matters: selectPage settles which lab the later steps ask for, configureWorld may
// rebuild the scene before actions are applied to it, and configureMotion looks at the bodies
// after both. Actions are taken in the first frame alone, else each cut of the block would repeat
// them.
void Processor::beginFrame(const Frame& frame, int offset, bool first)
{
    frameOffset = offset;
    frameClock = frame.clock;
    frameScene = frame.scene;

    configureWorldSettings();
    configureTimeScale();
    selectPage();
    if (lab == Lab::waves)
        configureWaveTank();
    if (lab == Lab::workshop)
        configureWorkshop(frame);

    // The tank sends notes even while run is off; the other labs need run, and Sound Waves sends
    // none.
    frameMidiOut = lab != Lab::sound && isOn("midi") && (isOn("run") || lab == Lab::waves);
    configureEventTiming(frame);
    masterGain.retarget(masterLevel());
    pickupGain.retarget(value("pickupMix") * pickupMixGain);
    configureWorld(frame);
    if (first)
        takeInputs(offset);
    if (!frameMidiOut || releaseOutputNotes)
        releaseHeldOutput(offset);
    configureMotion();
    setWindTargets();
}

// Begins as a copy of the present controls, so a field that is not set here keeps its value and
// cannot count as a change in configureWorldSettings.
Controls Processor::chosenControls() const noexcept
{
    Controls next = controls;    // strength and bounce stay: they ease to their targets while the world runs
    next.shape = choice<Shape>("shape");
    next.ball = choice<Material>("ball");
    next.wall = choice<Material>("wall");
    next.field = whole("field");
    next.angle = value("angle") * radiansPerDegree;
    next.drag = value("drag");
    next.split = isOn("split");
    next.fuse = isOn("fuse");
    next.splitSpeed = value("splitSpeed");
    next.splitLimit = whole("splitLimit");
    next.spawnLimit = whole("spawnLimit");
    next.cradleMass = value("cradleMass");
    next.curveRatio = value("curveRatio");
    next.portalGain = value("portalGain");
    next.gravitySpin = value("gravitySpin") * juce::MathConstants<float>::pi / 180.0f;
    next.quadratic = isOn("quadratic");
    next.buoyancy = isOn("buoyancy");
    next.wallResponse = whole("wallResponse");
    next.life = whole("life");
    next.ghosts = whole("ghosts");
    next.growth = value("growth");
    next.binary = value("binary");
    next.coupling = value("coupling");
    next.mixedBodies = isOn("mixedBodies");
    next.polygonRings = isOn("polygonRings");
    next.ringGap = value("ringGap");
    next.vortex = value("vortex");
    for (std::size_t zone = 0; zone < next.wind.size(); ++zone)
    {
        // Six cached values in a row for each zone, so zone 1 begins six places after zone 0. The
        // first of them goes last into the zone.
        const float* wind = &values[cached::windZones + 6 * zone];
        next.wind[zone] = { { wind[1], wind[2] }, wind[3], wind[4], wind[5], wind[0] };
    }
    // Four cached values for each wall, of which the second and the fourth are read: for wall 2,
    // places 9 and 11 after cached::walls.
    for (std::size_t wall = 0; wall < next.sideResponse.size(); ++wall)
    {
        next.sideResponse[wall] = whole(cached::walls + 4 * wall + 1);
        next.sideMaterial[wall] = whole(cached::walls + 4 * wall + 3);
    }
    for (std::size_t pair = 0; pair < next.layerContacts.size(); ++pair)
        next.layerContacts[pair] = isOn(cached::layers + pair);
    next.tunnelling = value("tunnelling");
    for (std::size_t gate = 0; gate < next.gateRegisters.size(); ++gate)
        next.gateRegisters[gate] = whole(cached::gates + 2 * gate);
    next.portals = { Vec { value("portalAX"), value("portalAY") }, Vec { value("portalBX"), value("portalBY") } };
    for (std::size_t sun = 0; sun < next.suns.size(); ++sun)
        next.suns[sun] = { value(cached::suns + 2 * sun), value(cached::suns + 2 * sun + 1) };
    next.sunAWeight = value("sunAWeight");
    next.sunCWeight = value("sunCWeight");
    next.sunDWeight = value("sunDWeight");
    next.laserAngle = value("laserAngle") * radiansPerDegree;
    next.portalAngle = value("portalAngle") * radiansPerDegree;
    next.massGrowth = value("massGrowth");
    return next;
}

void Processor::configureWorldSettings() noexcept
{
    changed |= assign(controls, chosenControls());
    frameAngle = controls.angle;
    frameBounce = value("bounce");
    frameStrength = controls.field == gravityField ? value("gravity") : value("strength");
    // The assignment stands first so that frameRun is stored in any lab. The lab is still that of
    // the frame before, since selectPage runs later.
    if (assign(frameRun, isOn("run")) && (lab == Lab::waves || lab == Lab::workshop))    // they fall silent with it
        lastingBridge.raise();
    // Counts only at a standstill, where configureWorld then takes the new strength over at once,
    // so the next frame finds no difference. While the world runs, the strength eases and would
    // differ for many frames.
    changed |= !frameRun && controls.strength != frameStrength;
    changed |= frameRun != staging.running;
    frameSpace = value("space");
    frameGravitySync = whole("gravitySync");
}

void Processor::configureTimeScale() noexcept
{
    changed |= shownTimeScale(&Processor::frameValue) != staging.timeScale;
    frameTimeScale = timeScale(&Processor::frameValue);
    frameStepsPerSample = worldStepsPerSample * frameTimeScale;
    // Switching autoSlow off also drops what is left of a slow stretch, so it does not go on when
    // the switch returns.
    frameAutoSlow = isOn("autoSlow");
    if (!frameAutoSlow)
        bulletTimeSamples = 0;
}

void Processor::selectPage() noexcept
{
    const Lab before = std::exchange(lab, chosenLab([this](CachedParameter parameter) { return value(parameter); }));
    const auto cameOrWent = [&](Lab one) { return lab != before && (lab == one || before == one); };
    // Also true in each frame of another lab that follows one of those, so it means an arrival
    // only together with lab == Lab::workshop.
    workshopEntered = before != Lab::workshop;

    const bool guideChanged = lab == Lab::sound && configureSoundWaves();
    // Called in all labs, not just in Sound Waves: on leaving it, this is what sets the effect
    // back to type 0.
    configureGuideEffect(cameOrWent(Lab::sound) || guideChanged);

    if (cameOrWent(Lab::waves))
        clearPickupMix();
    if (lab == before)
        return;
    outputBridge.scale(std::exchange(outputLimiterGain, 1.0f));    // the old sound fades out as loud as it was heard
    outputBridge.raise();
    if (lab != Lab::sound)
        soundBench.reset();
    if (lab == Lab::sound || lab == Lab::workshop)
        windPads = {};    // they are not played there, and would sound on in the tank
    clearWaveFlares();
    changed = true;
    releaseOutputNotes = true;
}

soundWaves::Settings Processor::frameSoundSettings() const noexcept
{
    soundWaves::Settings next = soundSettingsBy(&Processor::frameValue);
    next.currentKey = soundSettings.currentKey;    // the keys and the pulse belong to the sound, not to the parameters
    next.heldKeys = soundSettings.heldKeys;
    next.heldLevels = soundSettings.heldLevels;
    next.pulseNumber = soundSettings.pulseNumber;
    return next;
}

// The comparisons have to come before assign, which overwrites the old settings they are made
// with. A layer counts as cut when its switch or shape changes; other differences are merely
// stored.
bool Processor::configureSoundWaves() noexcept
{
    const soundWaves::Settings next = frameSoundSettings();
    const auto soundsAlike = [](const soundWaves::Layer& a, const soundWaves::Layer& b)
    { return a.on == b.on && a.shape == b.shape; };
    if (!std::equal(next.layers.begin(), next.layers.end(), soundSettings.layers.begin(), soundsAlike))
        soundBench.bridgeCut();

    const bool guideChanged = next.guide != soundSettings.guide;
    if (guideChanged)
        soundBench.restartTube();
    changed |= assign(soundSettings, next);
    updateSoundPitch();    // also without a change: a new start has forgotten the keys
    return guideChanged;
}

void Processor::configureGuideEffect(bool restartSpectrum) noexcept
{
    const bool guideOn = lab == Lab::sound && soundSettings.guide;
    const int additional = whole("guideFxAdditional");
    // The additional effects follow the first eight: additional 1 becomes type 9 and wins over
    // guideFxType. Type 0 is the bypass, also taken whenever the guide is off.
    const int type = !guideOn ? 0 : additional > 0 ? additional + 8 : whole("guideFxType");

    std::array<float, 4> effectValues {};
    // The bypass has no values, so type 1 reads from place 0 and type 9 from place 32. Without the
    // test, type 0 would wrap round to a huge index.
    if (type > 0)
        std::copy_n(&values[cached::guideEffects + 4 * ((std::size_t) type - 1)], 4, effectValues.begin());
    const float wet = isOn("guideFxDry") ? 0.0f : value("guideFxMix") * 0.01f;
    guideEffect.configure((guideEffects::Type) type, wet, effectValues);

    const bool typeChanged = assign(guideScope.type, (guideEffects::Type) type);
    if (guideOn)
    {
        const int timebase = whole("guideFxTimebase");
        // A timebase above 0 overrules guideFxWindow and picks from place 5 on: timebase 1 takes
        // windows[5].
        const float window = guideEffects::windows[timebase > 0 ? timebase + 4 : whole("guideFxWindow")];
        const bool windowChanged = assign(guideScope.requestedWindow, window);
        if (windowChanged || typeChanged || (isOn("soundListen") && guideScope.isSingleSweep()))
            resetGuideScope(false);
    }
    if (typeChanged || restartSpectrum)
        resetGuideSpectrum();
    if (typeChanged)
        lastingBridge.raise();
    if (typeChanged && soundBench.hasSounded())
        guideEffect.fadeIn();
    changed |= typeChanged;
}

void Processor::configureWaveTank() noexcept
{
    const auto experiment = choice<WaveExperiment>("waveExperiment");
    const bool experimentChanged = assign(tankExperiment, experiment);
    // What is compared is the shape that shapeFor returns: a turn of "tank" that leaves it the
    // same clears nothing.
    const bool shapeChanged = assign(tankShape, shapeFor(experiment, choice<TankShape>("tank")));
    if (experimentChanged || shapeChanged)
    {
        waveSpheres = {};
        waveSurface = {};
        cutPickups();
        clearWaveFlares();
        changed = true;
    }
    if (waveLab.configure(tankShape, choice<Material>("tankWall"), value("waveSpeed"), value("waveDamp"),
                          tankExperiment, value("slitWidth"), value("dispersion")))
    {
        if (waveLab.layerCount == 0)    // the water stands still: a slit can also grow without opening a cell
            liveWaveMonitor.restart();
        changed = true;
    }
    waveLab.plateHz = value("plateHz");
    waveLab.sourceSpeed = value("sourceSpeed");
    configureWavePickups();
}

// Keeps the grid and the expected song position. Events that wait for a beat are dropped when the
// grid is switched off, and also when a running clock stops or jumps, since their beat no longer
// comes as planned.
void Processor::configureEventTiming(const Frame& frame)
{
    static constexpr float gridSteps[] = { 0.0f, 0.25f, 0.33333334f, 0.25f, 0.33333334f };   // quarter notes
    const int latencyBefore = latencyFor(std::exchange(quantizeMode, whole("quantize")));
    gridStep = gridSteps[quantizeMode];

    const int latency = latencyFor(quantizeMode);
    if (latency != latencyBefore)
        lastingBridge.raise();

    const double tempo = frame.clock.quarterNotesPerSample;
    // At 120 bpm and 48,000 Hz, 0.01 quarter notes are 240 samples; smaller deviations pass as
    // rounding. Later frames of a block are continuations and are not tested.
    const bool jumped = !frame.continuation && std::abs(frame.clock.ppqPosition - expectedPpq) > 0.01;
    if (gridStep == 0.0f)
        pendingEventCount = 0;
    if (clockRunning && (tempo <= 0.0 || jumped))
    {
        forgetPendingSounds();
        std::fill(lookAhead.begin(), lookAhead.end(), LastingSounds {});
        lookAheadPosition = 0;
        if (latency > 0)
            lastingBridge.raise();
    }
    clockRunning = tempo > 0.0;
    // Where the next frame should begin. With a stopped clock the tempo is 0, so the position
    // stays as it is.
    expectedPpq = frame.clock.ppqPosition + frame.length * tempo;
}

// Decibels to a factor: a gain of -6 gives about 0.5. With "audio" at 0 the result is silence
// whatever the gain.
float Processor::masterLevel() const noexcept
{
    return std::pow(10.0f, 0.05f * value("gain")) * value("audio");
}

// A running world eases towards its targets. At a standstill or a restart, strength and bounce
// jump to them instead. A restart also clears tank and workshop, whichever lab is on screen.
void Processor::configureWorld(const Frame& frame)
{
    if (frame.restart == Restart::none && frameRun)
    {
        world.configure(controls);
        return;
    }
    controls.strength = frameStrength;
    controls.bounce = frameBounce;
    world.configure(controls);
    if (frame.restart == Restart::none)
        return;

    if (frame.restart == Restart::byHost)
        reopenScene();
    else
        restartScene();
    cutPickups();
    waveLab.clear();
    liveWaveMonitor.restart();
    workshop.reset();
    waveSurface = {};
}

// The project is restored first, so that the block's actions fall on the restored one and are not
// overwritten by it.
void Processor::takeInputs(int offset)
{
    if (!isReplaying())
        restoreProject();
    for (int i = 0; i < blockActionCount; ++i)
        apply(blockActions[(std::size_t) i], offset);
    if (lab == Lab::waves)
        configureWavePickups();    // a new wall may stand where one of them was
}

void Processor::releaseHeldOutput(int offset)
{
    releaseOutputNotes = false;
    if (nextNoteOffAt != noNoteOff)    // else nothing sounds, and the table of 2,048 notes need not be searched
        sendNoteOffs(offset, true);
}

void Processor::configureMotion() noexcept
{
    frameMotionTarget = lab == Lab::particles ? choice<MotionTarget>("motionTarget") : MotionTarget::off;
    // The parameter counts from 1, and 0 means no body, which gives index -1. The upper bound
    // matters too: with fewer bodies than the chosen number, the gain goes to 0.
    const int index = whole("motionBody") - 1;
    const bool moves = frameMotionTarget != MotionTarget::off && index >= 0 && index < world.count;
    motionGain.retarget(moves ? motionOf(world.bodies[(std::size_t) index]) : 0.0f);
}

float Processor::motionOf(const Body& body) const noexcept
{
    const float speed = std::hypot(body.velocity.x, body.velocity.y);
    // Height 0 gives 0.5, -3.1 gives 1 and 3.1 gives 0; beyond that the last line clamps. For
    // energy, mass 2 at speed 3 gives log1p(9) / 5, about 0.46.
    float motion = body.position.y / -6.2f + 0.5f;    // by height, for level and filter
    if (frameMotionTarget == MotionTarget::speedToAmbience)
        motion = speed / 10.0f;
    else if (frameMotionTarget == MotionTarget::energyToDecay)
        motion = std::log1p(0.5f * world.mass(body) * speed * speed) / 5.0f;
    return motion > 0.0f ? std::min(motion, 1.0f) : 0.0f;    // also for a body whose place is no number
}
} // namespace kelmo
