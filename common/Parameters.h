// The parameters that sound and simulations follow, and the places where they find the values.
#pragma once

#include "common/Events.h"

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string_view>
#include <vector>

namespace kelmo
{
// Gives every parameter a fixed place in one flat array of floats, so that audio code and
// simulations read a value by index without a search. The tables of IDs set the places of the
// parameters that have a name here, and the constants in cached chain the families one after
// another behind them. An ID written in the code goes through CachedParameter to cachedPlaceOf
// while compiling, and what is left at run time is the index with which Parameters reads its
// vector. Families without a table of IDs are reached by their beginning plus an offset. The order
// of registration, the tables and the constants have to agree, since nothing at run time compares
// them.
inline constexpr std::size_t roomCount = 44;  // of the Experiments page; workshop/Rooms.h lists them
// Rooms count from 0, so the switches belong to rooms 5 to 43, which makes 44 - 5 = 39 of them.
// The switch of a room stands at cached::roomSwitches + room - firstScienceRoom: room 5 has the
// first place, room 43 the one at offset 38.
inline constexpr int firstScienceRoom = 5;    // from here on each room has its switch

// In any order: stored takes name their parameters.
inline constexpr std::string_view singleParameters[] = {
    "shape", "ball", "wall", "field", "strength", "gravity", "bounce", "decay", "gain", "root", "scale", "split",
    "splitSpeed", "fuse", "cradleMass", "curveRatio", "portalGain", "portalAngle", "laserAngle", "massGrowth",
    "manualSlow", "sunAWeight", "sunCWeight", "sunDWeight", "portalAX", "portalAY", "portalBX", "portalBY",
    "gravitySpin", "gravitySync", "autoSlow", "vortex", "polygonRings", "ringGap", "quadratic", "life", "ghosts",
    "growth", "binary", "coupling", "mixedBodies", "space", "buoyancy", "wallResponse", "barrierType", "tension",
    "run", "audio", "midi", "angle", "drag", "time", "globalTime", "soundWavesActive", "soundListen", "soundSum",
    "soundGuide", "soundReflect", "soundPlayKeys", "soundEchoOnly", "soundMultiReflect", "soundGuideKeys",
    "soundPitchLock", "guidePitchLock", "guideFxType", "guideFxMix", "guideFxDry", "guideFxWindow",
    "guideFxAdditional", "guideFxTimebase", "soundSourceX", "soundMicrophoneX", "soundObstacleA", "soundObstacleB",
    "soundObstacleMaterialA", "soundObstacleMaterialB", "lab", "tank", "tankWall", "waveSource", "dropHeight",
    "waveSpeed", "waveDamp", "pickupMix", "waveSurfaceMix", "wavePitch", "waveEventMix", "waveSensitivity",
    "waveCrest", "dropLimit", "spawnLimit", "splitLimit", "plateHz", "slitWidth", "dispersion", "sourceSpeed",
    "instrument", "sparkDrum", "glassArpeggio", "quantize", "chord", "motionCC", "motionBody", "motionTarget",
    "bodyEditMaterial", "bodyEditRole", "bodyEditRadius", "bodyEditCharge", "bodyEditLayer", "bodyEditMass",
    "bodyEditRestitution", "bodyEditNote", "constrainExplicit", "windPadMix", "tunnelling", "motionChannel",
    "motionCCStart", "poseSlot", "waveExperiment", "workshopActive", "workshopMode", "optShape", "optAngle", "optRays",
    "optIndex", "optLoss", "optCorner", "optEgg", "optFocus", "optLoop", "rhythmStyle", "rhythmBpm", "rhythmBars",
    "rhythmDrift", "rhythmSync", "rhythmClave", "mechanicStyle", "pendulumLength", "pendulumSpread", "trammelWidth",
    "trammelRatio", "trammelRate", "trammelSensor", "waveGrains", "plateSustain", "wavePairSpread", "wavePairPhase",
    "rhythmBeadLimit", "rhythmBaseMask", "optProbeMask", "optExtended", "optParallel", "optAperture", "optDense",
    "optBeads", "rhythmExtended", "coupledMode", "pendulumCoupling", "pendulumDamping", "harpSecondLength",
    "harpThirdLength", "harpLinks", "pendulumCount", "trammelTracks", "trammelTrackRadius", "trammelArmMode",
    "trammelArmLength", "trammelArmDamping", "pickupMask", "workshopExtended", "solarSpeed", "solarGate",
    "solarMoonGate", "solarFocus", "solarMoonMode", "solarClock", "solarDiameter", "workshopTuneLive",
    "workshopCueDensity", "lorenzSigma", "lorenzRho", "lorenzBeta", "lorenzSeparation", "lorenzSection", "lorenzSpeed",
    "lorenzRotation", "lorenzSecond", "circuitOhms", "circuitInductance", "circuitCapacitance", "circuitVoltage",
    "probePreset", "probeSpeed", "probeKick", "probeSection", "polarSource", "polarMiddle", "polarInputAngle",
    "polarFirstAngle", "polarMiddleAngle", "polarAnalyzer", "polarScanHz", "polarScan", "magnetSpecies", "magnetField",
    "magnetMomentum", "magnetHeading", "magnetSweep", "gasCount", "gasMixture", "gasWidth", "gasRate", "gasSeedTemp",
    "gasBathTemp", "gasBath", "isingInitial", "isingTemperature", "isingField", "isingRate", "isingAmplitude",
    "isingFrequency", "isingOrder", "isingCycle", "relativitySpeed", "relativityLeg", "relativityGap",
    "relativityRate", "relativityLoop", "photoCathode", "photoFunction", "photoWavelength", "photoVoltage",
    "photoEfficiency", "photoFlux", "photoSpectrum", "photoLamp", "seismicSourceX", "seismicSourceY", "seismicDepth",
    "seismicSpeed", "seismicRatio", "seismicRate", "seismicPrecision", "seismicStrength", "seismicEstimate",
    "electricMeterX", "electricMeterY", "electricTracerQ", "electricTracerMass", "electricGate", "electricRate",
    "electricGrounded", "electricContours", "michelsonMirrorA", "michelsonMirrorB", "michelsonProbeX",
    "michelsonProbeY", "michelsonWavelength", "michelsonCoherence", "michelsonArmB", "michelsonPattern",
    "michelsonAmplitude", "michelsonRate", "michelsonRings", "michelsonSweep", "michelsonDark", "tunnelEnergy",
    "tunnelHeight", "tunnelWidth", "tunnelGap", "tunnelMass", "tunnelFlux", "tunnelDouble", "tunnelBeam", "tunnelLog",
    "foucaultLatitude", "foucaultLength", "foucaultAmplitude", "foucaultHeading", "foucaultGate", "foucaultLapseRate",
    "foucaultSwingSpeed", "foucaultPegs", "foucaultLapse", "faradayRelease", "faradayRadius", "faradayMoment",
    "faradayResistance", "faradayInductance", "faradayFrequency", "faradayTrigger", "faradayTurns", "faradayOpen",
    "faradayDrive", "diffusionDA", "diffusionDB", "diffusionPassA", "diffusionPassB", "diffusionDivider",
    "diffusionProbeRadius", "diffusionBurst", "diffusionMembrane", "diffusionAbsorb", "diffusionDensity",
    "blackbodyTemperature", "blackbodyEmissivity", "blackbodyReferenceTemp", "blackbodyFilterLow",
    "blackbodyFilterHigh", "blackbodyProbe", "blackbodyRate", "blackbodyReference", "blackbodyFilter",
    "blackbodyStream", "reactionFeed", "reactionKill", "reactionDu", "reactionDv", "reactionRate", "reactionBrush",
    "reactionThreshold", "reactionInitial", "reactionWrap", "rotorAxis", "rotorSpin", "rotorTilt", "rotorHeading",
    "rotorMiddle", "rotorGap", "rotorGate", "rotorShowGate", "rotorAxes", "gravlensSourceX", "gravlensSourceY",
    "gravlensLensX", "gravlensLensY", "gravlensMass", "gravlensDistance", "gravlensFraction", "gravlensCore",
    "gravlensSize", "gravlensField", "gravlensEcho", "gravlensProfile", "gravlensGuides", "crystalWavelength",
    "crystalAngle", "crystalPolarization", "crystalLength", "crystalIrradiance", "crystalPosition", "crystalThreshold",
    "crystalTravel", "crystalComparison", "oilRadius", "oilCharge", "oilVoltage", "oilGap", "oilPressure",
    "oilViscosity", "oilLowGate", "oilHighGate", "oilSpeed", "oilField", "oilSlip", "oilBrownian", "oilReveal",
    "bucklingLength", "bucklingWidth", "bucklingThickness", "bucklingElastic", "bucklingLoad", "bucklingRate",
    "bucklingDepth", "bucklingHeight", "bucklingMode", "bucklingCycle", "bucklingGuide", "zeemanField",
    "zeemanObserver", "zeemanTemperature", "zeemanResolution", "zeemanSpan", "zeemanSweep", "zeemanProbe",
    "zeemanSource", "zeemanFilter", "zeemanAutomatic", "zeemanSublevels", "helmholtzVolumeA", "helmholtzVolumeB",
    "helmholtzRadius", "helmholtzLength", "helmholtzLinkRadius", "helmholtzLinkLength", "helmholtzQuality",
    "helmholtzPickup", "helmholtzLevel", "helmholtzConnected", "helmholtzMonitor", "flowDiameter", "flowX", "flowY",
    "flowReynolds", "flowRate", "flowLift", "flowProbeLevel", "flowPulse", "flowView", "flowVectors", "stirlingCold",
    "stirlingHot", "stirlingPhase", "stirlingCharge", "stirlingColdStroke", "stirlingHotStroke", "stirlingDeadVolume",
    "stirlingClearance", "stirlingSpeed", "stirlingGate", "stirlingCycle", "decayHalfLife", "decayDistance",
    "decayAperture", "decayEfficiency", "decayThickness", "decayDeadTime", "decayChain", "decayMaterial",
    "decayCounter", "decaySample", "decayAddition", "decaySeed", "decayStretch", "tideDistance", "tideMoonMass",
    "tideSolar", "tideSpin", "tideBasinPeriod", "tideDamping", "tideClock", "tideMoonOffset", "tideGaugeA",
    "tideGaugeB", "tideResponse", "tideLocked", "spinLabSourcePolar", "spinLabSourceAzimuth", "spinLabPurity",
    "spinLabFirstPolar", "spinLabFirstAzimuth", "spinLabLastPolar", "spinLabLastAzimuth", "spinLabPhase",
    "spinLabOverlap", "spinLabRate", "spinLabLayout", "spinLabBurst", "spinLabOpenUp", "spinLabOpenDown", "spinLabTag",
    "spinLabAuto", "plasmaWaveNumber", "plasmaDrift", "plasmaBeamSpread", "plasmaThermalSpeed", "plasmaSeed",
    "plasmaClock", "plasmaThreshold", "plasmaImpulse", "plasmaVelocityRange", "plasmaProbeA", "plasmaProbeB",
    "plasmaRegime", "cycloidSpan", "cycloidHeight", "cycloidGravity", "cycloidInitialSpeed", "cycloidCurveX",
    "cycloidCurveY", "cycloidGate", "cycloidClock", "cycloidMode", "cycloidBody", "cycloidStartA", "cycloidStartB",
    "cycloidStartC", "dopplerSpan", "dopplerPathY", "dopplerSpeed", "dopplerWaveSpeed", "dopplerPitch", "dopplerClock",
    "dopplerLevel", "dopplerFronts", "dopplerAX", "dopplerAY", "dopplerBX", "dopplerBY", "dopplerDirection",
    "dopplerShape", "dopplerCapture", "dopplerMonitor", "torsionArm", "torsionTestMass", "torsionSourceMass",
    "torsionBeamMass", "torsionPoleX", "torsionPoleY", "torsionSpring", "torsionDamping", "torsionInputG",
    "torsionMirror", "torsionGate", "torsionPluck", "torsionClock", "torsionMagnify", "torsionReveal", "rocheDistance",
    "rocheDensity", "rocheCohesion", "rocheDamping", "rocheClock", "rocheGate", "rocheSpin", "rocheKick", "rocheZoom",
    "rocheBonds", "rocheTraces", "junctionBias", "junctionRf", "junctionFrequency", "junctionBeta", "junctionIc",
    "junctionResistance", "junctionPulse", "junctionClock", "junctionGate", "junctionSweepSpan", "junctionSweepPeriod",
    "junctionTraceSpan", "junctionSweep", "junctionDisplay", "paulDrive", "paulBias", "paulFrequency", "paulRadius",
    "paulRate", "paulMassA", "paulMassB", "paulMassC", "paulGateX", "paulGateY", "paulKick", "paulSpecies",
    "paulStrobe", "jetRadius", "jetDensity", "jetTension", "jetViscosity", "jetLength", "jetAmplitude", "jetPhase",
    "jetClock", "jetProbeA", "jetProbeB", "jetNeck", "jetBulge", "jetPulse", "jetMode", "echoField", "echoOffset",
    "echoSpread", "echoT1", "echoT2", "echoInterval", "echoClock", "echoFlip", "echoInvert", "echoPhase",
    "echoRefocusPhase", "echoGate", "echoCarrier", "echoGain", "echoProtocol", "echoCount", "echoReceive",
    "echoCompensate", "echoLift", "echoCueGain", "echoFieldPitch", "echoKeyboardMode", "canalDepth", "canalGravity",
    "canalSpan", "canalClock", "canalDrift", "canalHeightA", "canalHeightB", "canalHeightC", "canalStartA",
    "canalStartB", "canalStartC", "canalGateA", "canalGateB", "canalThreshold", "canalCount", "canalReference",
    "canalLoop",
};

// Unlike the single parameters these have an order that matters, because offsets count on it. The
// electric ones come in threes after the six seismic ones, so electricBQ is at 6 + 3 * 1 + 2 = 11.
// The ring lengths alternate from offset 27: the beads of ring n are at 27 + 2 * n and its sensors
// one further, which gives 29 and 30 for ring B.
inline constexpr std::string_view probeParameters[] = {
    "seismicAX", "seismicAY", "seismicBX", "seismicBY", "seismicCX", "seismicCY", "electricAX", "electricAY",
    "electricAQ", "electricBX", "electricBY", "electricBQ", "electricCX", "electricCY", "electricCQ",
    "diffusionProbeAX", "diffusionProbeAY", "diffusionProbeBX", "diffusionProbeBY", "reactionProbeAX",
    "reactionProbeAY", "reactionProbeBX", "reactionProbeBY", "flowProbeAX", "flowProbeAY", "flowProbeBX",
    "flowProbeBY", "rhythmBeadsA", "trammelSensorsA", "rhythmBeadsB", "trammelSensorsB", "rhythmBeadsC",
    "trammelSensorsC", "optProbeAX", "optProbeAY", "optProbeBX", "optProbeBY",
};

// The pairs of layers stand in the order of a triangle: with a not above b, and A, B, C as 0, 1,
// 2, a pair is at b * (b + 1) / 2 + a. B with C is thus 2 * 3 / 2 + 1 = 4. The first six entries
// have to stay six, since cached::gates begins at layers + 6; the gates follow in pairs, the
// middle one at 8 and 9.
inline constexpr std::string_view layerAndGateParameters[] = {
    "layerAA", "layerAB", "layerBB", "layerAC", "layerBC", "layerCC", "innerGateRegister", "innerGateTimbre",
    "middleGateRegister", "middleGateTimbre", "outerGateRegister", "outerGateTimbre",
};

// Two points come first, then a key arc and a harp string in turn, so that string n has its arc at
// 4 + 2 * n and its own value at 5 + 2 * n. For string C, n is 2 and the offsets are 8 and 9.
inline constexpr std::string_view placeParameters[] = {
    "optSourceX", "optSourceY", "optSensorX", "optSensorY", "keyArca", "harpStringA", "keyArcb", "harpStringB",
    "keyArcc", "harpStringC", "keyArcd", "harpStringD",
};
// Three values that both sources share, then three for each source: its x, its y and its level.
// The level of source B is at 3 + 3 * 1 + 2 = 8, the last place of the family.
inline constexpr std::string_view oscillatorParameters[] = {
    "waveOscHz", "waveOscPhase", "waveOscDuration", "waveOscAX", "waveOscAY", "waveOscALevel", "waveOscBX",
    "waveOscBY", "waveOscBLevel",
};
// The last family: cached::count is its beginning plus its length, so workshopListenGain has the
// highest valid index, count - 1.
inline constexpr std::string_view listeningParameters[] = { "workshopListen", "workshopListenGain" };

// Where each family of parameters begins among the cached ones, in the order in which the plug-in registers them. A
// member's place is the beginning plus the row times the length of a row.
namespace cached
{
// Each family starts where the one before it ends, except gates, which lies inside the stretch
// that begins at layers. With rows and columns counted from 0, the gain of the third pickup is at
// pickups + 2 * 5 + 2. Effect types count from 1, so the second value of type 3 is at guideEffects
// + (3 - 1) * 4 + 1, and bead 3 of the second rhythm voice at rhythmVoices + 20 + 4 + 3. Lengths
// taken from a table follow it by themselves; those written as numbers must be changed along with
// their rows, or all later families shift against the registration.
inline constexpr std::size_t
    roomSwitches = std::size(singleParameters),           // in the order of the rooms
    probes = roomSwitches + roomCount - firstScienceRoom, // positions of sources and probes, and ring lengths
    pickups = probes + std::size(probeParameters),        // 4 rows of x, y, gain, pan, note
    soundLayers = pickups + 4 * 5,                        // 5 rows of on, shape, frequency, level, phase, duty
    guideEffects = soundLayers + 5 * 6,                   // 21 rows of 4 values; the first row is effect type 1
    windZones = guideEffects + 21 * 4,                    // 3 rows of strength, x, y, half width and height, direction
    walls = windZones + 3 * 6,                            // 6 rows of note, response, voicing, material
    events = walls + 6 * 4,                               // for each type: switch, channel, instrument, note
    layers = events + std::size(eventControls) * 4,       // 6 switches: which layers of bodies meet
    gates = layers + 6,                                   // 3 rows of register, timbre
    suns = layers + std::size(layerAndGateParameters),    // 4 rows of x, y
    windNotes = suns + 4 * 2,
    solarNotes = windNotes + 3,
    trammelNotes = solarNotes + 20,                       // 3 rows of 16
    rhythmVoices = trammelNotes + 3 * 16,                 // 3 rows of division, note, phase, hits and 16 beads
    workshopPlaces = rhythmVoices + 3 * 20,
    waveOscillators = workshopPlaces + std::size(placeParameters),
    listening = waveOscillators + std::size(oscillatorParameters),
    count = listening + std::size(listeningParameters);
} // namespace cached

// Where a single parameter stands; throws for an ID that is none, which the compiler reports where it looks it up.
constexpr std::size_t cachedPlaceOf(std::string_view id)
{
    // A stretch of the cache whose members have IDs listed in a table, in the same order as their
    // places.
    struct Run
    {
        // The place of ids[0]; entry i stands i places further on.
        std::size_t first;
        // Only a view, which suits tables of different lengths and copies none of them. The tables
        // live as long as the program.
        std::span<const std::string_view> ids;
    };
    // Each table must be paired with the beginning that the chain above gives it, or its IDs
    // resolve to the values of another family. The single parameters start at 0 because
    // roomSwitches is their number. One run covers layers and gates: innerGateRegister is entry 6
    // and so lands on cached::gates. Room switches, pickups, walls, events and the other families
    // without a run cannot be found by ID.
    const Run runs[] = { { 0, singleParameters },
                         { cached::probes, probeParameters },
                         { cached::layers, layerAndGateParameters },
                         { cached::workshopPlaces, placeParameters },
                         { cached::waveOscillators, oscillatorParameters },
                         { cached::listening, listeningParameters } };
    // The first match wins, so an ID listed twice would hide its second place. For example,
    // gravity is entry 5 of the first run and gives 5, while seismicAY gives cached::probes + 1.
    // The search is linear, which costs nothing at run time when the lookup is done by the
    // compiler.
    for (const Run& run : runs)
        for (std::size_t i = 0; i < run.ids.size(); ++i)
            if (run.ids[i] == id)
                return run.first + i;
    // A constant expression cannot throw, and that is what turns a misspelt ID into a build error.
    // Called with an ID known only at run time, the function does throw.
    throw std::invalid_argument("no cached parameter has this ID");
}

// A parameter's place in the cache. Written as the ID, value("gravity"), it is looked up by the compiler, so that a
// wrong ID does not build and a read costs no search; a member of a family is its beginning plus an offset.
struct CachedParameter
{
    // Below cached::count in a valid parameter; the reads do not check it.
    std::size_t index;

    // Deliberately not explicit: a sum such as cached::suns + 2 * row + 1 can be passed straight
    // to value(). The place is taken as it is, without a check of its range.
    constexpr CachedParameter(std::size_t place) noexcept : index(place) {}
    // The length of a literal includes its closing zero, which is left out: "gravity" is an array
    // of 8 characters and a view of 7. Being consteval, this accepts only text that the compiler
    // knows; an ID put together at run time has to go through cachedPlaceOf.
    template <std::size_t length>
    consteval CachedParameter(const char (&id)[length]) : index(cachedPlaceOf({ id, length - 1 })) {}
};

// What the player has set, as all simulations and sounds see it for the length of a frame.
struct Parameters
{
    // The round brackets matter: they make count zeros, where braces would ask for a list of
    // elements. Until it is filled every value reads as 0, not as the initial value of its
    // parameter. The length has to stay count, because the indices are fixed when the program is
    // built.
    std::vector<float> values = std::vector<float>(cached::count);    // in the parameters' own units

    // No search, no lock and no check of the range, so that it can be called for single samples;
    // the index must lie inside the vector.
    float value(CachedParameter parameter) const noexcept { return values[parameter.index]; }
    // Rounded, since an automation curve of whole numbers may go on from between two of them.
    std::int32_t whole(CachedParameter parameter) const noexcept
    {
        // Read once, so that the sign and the amount come from the same number.
        const float exact = value(parameter);
        // The cast cuts towards 0, so the half must point away from 0: 2.6 becomes 3.1 and then 3,
        // and -1 becomes -1.5 and then -1. Adding 0.5 regardless of the sign would turn -1 into 0.
        // Halves go outwards, 2.5 to 3 and -2.5 to -3. The value must be finite and fit into 32
        // bits, or the cast has no defined result.
        return (std::int32_t) (exact + std::copysign(0.5f, exact));
    }
    // The same threshold as in chosenLab, and in step with whole(): 0.5 is on and rounds to 1,
    // 0.49 is off and rounds to 0. An automated switch that passes through values in between
    // therefore flips at the middle.
    bool isOn(CachedParameter parameter) const noexcept { return value(parameter) >= 0.5f; }
    // The type cannot be deduced from the argument and has to be named in the call, as in
    // choice<Lab>(place).
    template <typename Choice> Choice choice(CachedParameter parameter) const noexcept
    {
        // The index of the label becomes the enumerator with the same number, so the enumeration
        // must follow the order of the labels: 1.8 rounds to 2, which as a Lab is sound. A number
        // beyond the last enumerator is passed on unchanged.
        return (Choice) whole(parameter);
    }
};

// The four parameters of an event type.
constexpr std::size_t eventPlace(Contact contact) noexcept { return cached::events + 4 * (std::size_t) contact; }
} // namespace kelmo
