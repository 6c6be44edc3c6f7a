// Everything that happens in a simulation and can be heard is reported as an Impact: where, how hard, and what it was.
#pragma once

#include "common/Vec.h"

#include <cstdint>
#include <iterator>

namespace kelmo
{
// What happened. Stored takes address these by number: append, never reorder.
enum class Contact : std::int32_t
{
    // Particle Lab
    wall, sphere, split, peg, orbit, pendulum, turn, magnetic, portal, fusion, string, gate, nova, wind, periapsis,
    // These take 15 and 16, as the numbering starts at wall = 0 and no value is written out. One
    // more name here would push drop from 17 to 18 and shift everything below it, so a further
    // event for this lab belongs at the end of the list.
    alignment, curveCross,
    // Wave Tank
    drop, reflect, overlap, cancel,
    // Optics
    optReflect, optRefract, optArrival,
    // Rhythm
    rhythmStep, rhythmAlign,
    // Mechanics
    mechanicKey, mechanicAxis, mechanicSensor,
    // Wave Tank surface
    pickupCrest, grainSettled,
    // Mechanics
    harpString, trammelArm,
    // Wave Tank surface
    pickupCrestC, pickupCrestD,
    // Mechanics
    coupledLeft, coupledRight,
    // Solar System
    solarPlanet, solarMoon,
    // Lorenz Attractor
    lorenzA, lorenzB,
    // RLC Circuit
    circuitRelease, circuitRising, circuitFalling,
    // Three-Body Lab
    probeSection, probeImpact,
    // Polarization Bench
    polarReading, polarMaximum, polarMinimum,
    // Magnetic Spectrometer
    magnetLaunch, magnetLayer, magnetFit, magnetExit,
    // Gas Kinetics
    gasPiston, gasThermal, gasMolecule,
    // Ising Magnetism
    isingReversal, isingOrder, isingBurst, isingSeed,
    // Relativity Clocks
    relativityLab, relativityTraveler, relativitySignal, relativityTurn, relativityReunion,
    // Photoelectric Cell
    photoPhoton, photoEmit, photoCollect, photoBlocked,
    // Seismic Array
    seismicSource, seismicP, seismicS, seismicFix,
    // Electrostatic Bench
    electricLaunch, electricLevel, electricSource, electricGround,
    // Michelson Interferometer
    michelsonBright, michelsonDark, michelsonRead,
    // Quantum Tunneling
    tunnelSource, tunnelReflect, tunnelPass, tunnelOver,
    // Foucault Pendulum
    foucaultRelease, foucaultCentre, foucaultTurn, foucaultPeg, foucaultGate,
    // Faraday Coil
    faradayRelease, faradayPositive, faradayNegative, faradayCentre, faradayCurrent,
    // Brownian Diffusion
    diffusionInject, diffusionPass, diffusionReject, diffusionProbeA, diffusionProbeB, diffusionOut,
    // Blackbody Spectrum
    blackbodyUV, blackbodyVisible, blackbodyIR, blackbodyBlocked, blackbodyRead,
    // Reaction-Diffusion
    reactionSeed, reactionWash, reactionRising, reactionFalling, reactionIncrease, reactionDecrease,
    // Rigid Body Rotation
    rotorLaunch, rotorGate, rotorFlipNegative, rotorFlipPositive,
    // Gravitational Lens
    gravlensFlash, gravlensMinimum, gravlensSaddle, gravlensMaximum, gravlensRing,
    // Nonlinear Crystal
    crystalPulse, crystalFundamental, crystalHarmonic, crystalBackConversion, crystalProbe,
    // Millikan Oil Drop
    oilRelease, oilUpperGate, oilLowerGate, oilGainElectron, oilLoseElectron, oilMeasurement, oilPlate,
    // Euler Buckling
    bucklingOnset, bucklingStraighten, bucklingUp, bucklingDown, bucklingProbe,
    // Zeeman Spectrum
    zeemanMinus, zeemanPi, zeemanPlus, zeemanBlend, zeemanProbe,
    // Helmholtz Resonance
    helmholtzA, helmholtzB, helmholtzLow, helmholtzHigh, helmholtzExchange,
    // Vortex Tunnel
    flowLiftUp, flowLiftDown, flowProbeA, flowProbeB, flowGust,
    // Stirling Engine
    stirlingExpand, stirlingCompress, stirlingHigh, stirlingLow, stirlingGate, stirlingWork,
    // Radioactive Decay
    decayParent, decayDaughter, decayGamma, decayCount, decayShield, decayBusy, decayLoad,
    // Tidal Forces
    tideHighA, tideLowA, tideHighB, tideLowB, tideSpring, tideNeap,
    // Stern-Gerlach
    spinSource, spinAUp, spinADown, spinBlocked, spinBUp, spinBDown,
    // Plasma Streams
    plasmaKick, plasmaProbeA, plasmaProbeB, plasmaGrowth, plasmaDecay,
    // Cycloid Race
    cycloidRelease, cycloidGateA, cycloidGateB, cycloidGateC, cycloidFinishA, cycloidFinishB, cycloidFinishC,
    // Doppler & Mach
    dopplerLaunch, dopplerFirstA, dopplerFirstB, dopplerMachA, dopplerMachB, dopplerAbeamA, dopplerAbeamB,
    // Cavendish Balance
    torsionCalibrate, torsionPlace, torsionPluck, torsionGateUp, torsionGateDown, torsionCrest, torsionTrough,
    // These two still belong to the run that starts with torsionCalibrate. A range over the whole
    // balance has to end at torsionGravity, not at the last name of the line above.
    torsionPeriod, torsionGravity,
    // Roche Limit
    rocheKick, rocheCollision, rocheBond, rocheNear, rocheFar, rocheFragment, rochePrimary,
    // Josephson Junction
    junctionPulse, junctionPhaseUp, junctionPhaseDown, junctionLock, junctionUnlock, junctionVoltageUp,
    // The run that starts with junctionPulse ends here, with junctionStrobe. Its eight events are
    // neighbours, so one EventRange covers them.
    junctionVoltageDown, junctionStrobe,
    // Paul Ion Trap
    paulLaunch, paulGateX, paulGateY, paulEscape, paulStable, paulUnstable, paulStrobe,
    // Capillary Jet
    jetSeed, jetImpulse, jetNeck, jetBulge, jetProbeA, jetProbeB, jetLimit,
    // Spin Echo
    echoTip, echoRefocus, echoRephase, echoGateUp, echoGateDown,
    // Soliton Canal
    canalLaunch, canalProbeA, canalProbeB, canalMerge, canalSeparate, canalMinimum, canalReference,
    // Not an event but the number of events, because the values above run from 0 without a gap. It
    // has to stay last: new events go directly above it, and each needs its row in eventControls,
    // or the assertion below stops the build.
    count
};

// A run of neighbouring events, kept as its two ends, so that a whole group can be tested with two
// comparisons. It suits groups that stand together in Contact, such as rotorLaunch to
// rotorFlipPositive. The Wave Tank does not: its events lie at 17 to 20, 29 to 30 and 33 to 34,
// and a single range from drop to pickupCrestD would also take in Optics, Rhythm and some of
// Mechanics. Such a lab needs several ranges.
struct EventRange
{
    // Has to be the end with the lower number. If the two ends are swapped, nothing fails to
    // compile, but the range contains no event.
    Contact first;
    // Belongs to the range itself, unlike the end of an iterator pair. A range of one event
    // therefore has the same value in both fields, and an event appended to a group has to be
    // entered here to be covered.
    Contact last;

    // An enum class compares by its numbers, so this follows the order of declaration. With first
    // = drop (17) and last = cancel (20), overlap (19) is inside and optReflect (21) is not. Being
    // constexpr, it can also be checked at compile time.
    constexpr bool contains(Contact type) const noexcept { return first <= type && type <= last; }
};

// One event as a plain value, without pointers or ownership, so it can be copied into a list and
// outlive the step that made it. A simulation sets what it knows and leaves the rest at the
// defaults. Most of the numbers that select something use -1 for "not given", because 0 is a valid
// choice there: test for negative, not for zero. A new field is best added at the end, as
// initialisers without field names depend on the order.
struct Impact
{
    // Simulations need not share a scale or an origin, so positions from two of them cannot be
    // compared, nor drawn together, without converting them first.
    Vec position {};                  // in the coordinates of the simulation that reports it
    // A negative value would turn into NaN under the square root, so a reporter has to keep it at
    // 0 or above. The root also means that four times the energy gives twice the loudness: 0.25
    // leads to 0.5, and 1 to 1.
    float energy = 0.0f;              // never negative; loudness follows its square root
    // Just the part that drives the two together. A body moving at 5, with 3 of it along the
    // normal and 4 across, reports 3 here; the sideways motion shows in grazing instead.
    float speed = 0.0f;               // closing speed along the contact normal
    // Has no mark for "not given": a reader cannot tell an impulse of 0 from one that the
    // simulation never filled in.
    float impulse = 0.0f;
    // MIDI notes run from 0 to 127, so -1 can never be a real one, while 0 can. A reader has to
    // resolve -1 to a note before calculating with it.
    std::int32_t note = -1;           // MIDI note; -1: derived from the position and the scale
    // The default is also the enumerator with the value 0. An impact whose reporter forgets this
    // field is not invalid but passes as a wall contact, under that event's switch and settings.
    Contact contact = Contact::wall;
    // An offset and not a note of its own: note 60 with step 7 means 67. It has to be added after
    // a note of -1 has been resolved, since -1 + 7 would give 6, which looks like a valid note.
    // Here 0 simply means no shift.
    std::int32_t step = 0;            // semitones above the note
    // Describes the body that strikes, while wallMaterial further down describes the side that was
    // hit. One impact can carry both, and each falls back to a different setting of the lab.
    std::int32_t material = -1;       // of the body; -1: the ball material of the lab
    // Side 0 is a real side, so the field cannot be used as a yes or no. Check for -1 before using
    // it as an index into six entries.
    std::int32_t sector = -1;         // side 0 to 5 of the container that was struck
    // Numbered in the order given, from 0 for normal to 4 for treble with arpeggio. There is no
    // "not given" here: an impact without a body counts as normal.
    std::int32_t role = 0;            // of the body: normal, bass, treble, collision only, treble with arpeggio
    // A number set here takes precedence over the route of the event. The drum voice lies outside
    // 0 to 6, so a table of the seven instruments must not be indexed with 7.
    std::int32_t instrument = -1;     // 0 to 6, or 7 for the drum voice; -1: chosen by the event's route
    // An index from 0, separate from the type of event: contact tells what happened, and this
    // tells at which ring. It stays at -1 for impacts that crossed none.
    std::int32_t gate = -1;           // ring 0 to 2 that was crossed
    // Has its own field instead of sharing gate, although both run from 0 to 2, so a reader need
    // not look at the contact to know which of the two a number refers to.
    std::int32_t windZone = -1;       // wind zone 0 to 2 that was entered
    // Complements speed, which leaves the sideways motion out. As a share it has no unit and does
    // not grow with the speed: a slow and a fast hit at the same angle carry the same value.
    float grazing = 0.0f;             // tangential share of the speed: 0 head-on, towards 1 grazing
    // Unlike mass, this has no value for "not given". An impact that leaves it alone reads exactly
    // like one from a body of radius 0.31, and a reader never meets 0 unless a reporter sets it.
    float radius = 0.31f;
    // A position in a list and not a lasting identity: once barriers are removed or reordered, the
    // same number can mean another one. Use it while the list is still as it was at the impact.
    std::int32_t barrier = -1;        // index of the barrier that was struck
    // Since 0 stands for unknown, check for it before dividing by the mass or scaling with it;
    // otherwise an unknown mass acts like a weightless body.
    float mass = 0.0f;                // 0: not given
    // Resolved independently of material: if both are -1, the body takes the ball material and the
    // side takes the wall material, which can differ.
    std::int32_t wallMaterial = -1;   // of the struck side; -1: the wall material of the lab
};

// A fixed number of events: what does not fit is dropped, so that a step never allocates.
template <int capacity>
struct EventList
{
    // The storage lies inside the object, so the list needs no heap and its entries never move.
    // The price is that even an empty list has its full size, and that copying a list copies all
    // of its slots. Just the first count entries are meaningful; those behind hold defaults or
    // leftovers.
    Impact events[capacity];
    // Both the number of valid entries and the index of the next free slot, from 0 to capacity.
    // Setting it to 0 empties the list, as the old entries are then overwritten one by one.
    // Whoever reuses a list has to do that, because add only ever appends.
    std::int32_t count = 0;

    // Stores a copy, so the caller may reuse or change its impact afterwards. Entries keep the
    // order in which they were added, and a full list keeps the early ones: of 65 events in one
    // step, Impacts holds the first 64 and answers false to the last. A caller that ignores the
    // result loses that event without notice.
    bool add(const Impact& impact) noexcept
    {
        // Has to come before the write: with a capacity of 64 the last valid index is 63, so at a
        // count of 64 there is no slot left. A refused event changes nothing, and the list can
        // still be read as before.
        if (count >= capacity)
            return false;
        // The slot is chosen with the old count, which then grows by one: the first event goes to
        // index 0 and leaves a count of 1.
        events[count++] = impact;
        return true;
    }
    // Together with end this lets a range-based for loop go through the events, for reading only.
    // An event added during such a loop is not visited, because the loop takes its end once at the
    // start, but the pointers stay valid as the storage does not move.
    const Impact* begin() const noexcept { return events; }
    // Measured by count and not by capacity, so unused slots are never visited. In an empty list
    // it equals begin, and a loop does nothing.
    const Impact* end() const noexcept { return events + count; }
};

using Impacts = EventList<64>;            // of one simulation step
using ExperimentEvents = EventList<24>;   // of one note or gesture

// What the user can set for one type of event. It is a constant description and does not hold the
// present state of the switch. The two strings are not owned: they point to text that has to live
// as long as the row, as string literals do.
struct EventControl
{
    // Names the event that the row is for. It also makes the row readable by itself, although its
    // place in the table gives the same number.
    Contact contact;
    // One id stands for four parameters: "evtWall" leads to "evtWall", "evtWallChannel",
    // "evtWallInstrument" and "evtWallNote". It must therefore be unique, and must not equal
    // another id with one of these endings, or two settings would share a name.
    const char* id;     // parameter of the switch; with "Channel", "Instrument" and "Note" behind it the three others
    // Text for people, so it can be reworded without touching the id. Some names, such as "Gate A"
    // or "Launch", do not say which lab they belong to and need that context where they are shown.
    const char* name;
    // Concerns the switch alone: a row with false, such as the one for cancel, has the same four
    // parameters as the others and merely starts switched off.
    bool onByDefault;
};

// One row for each event, in exactly the order of Contact, so the number of an event is also the
// index of its row: cancel is 20, and eventControls[20] describes it. Keep it that way when adding
// an event: its row goes to the same place here as its name in the enumeration, which is the end.
inline constexpr EventControl eventControls[] = {
    { Contact::wall, "evtWall", "Wall contact", true },
    { Contact::sphere, "evtSphere", "Sphere contact", true },
    { Contact::split, "evtSplit", "Fission", true },
    { Contact::peg, "evtPeg", "Peg contact", true },
    { Contact::orbit, "evtOrbit", "Orbit crossing", true },
    { Contact::pendulum, "evtPendulum", "Pendulum pass", true },
    { Contact::turn, "evtTurn", "Turning point", true },
    { Contact::magnetic, "evtMagnetic", "Magnetic line", true },
    { Contact::portal, "evtPortal", "Portal exit", true },
    { Contact::fusion, "evtFusion", "Fusion", true },
    { Contact::string, "evtString", "String pluck", true },
    { Contact::gate, "evtGate", "Ring crossing", true },
    { Contact::nova, "evtNova", "Supernova", true },
    { Contact::wind, "evtWind", "Wind entry", true },
    { Contact::periapsis, "evtPeriapsis", "Periapsis", true },
    { Contact::alignment, "evtAlignment", "Alignment", true },
    { Contact::curveCross, "evtCurveCross", "Curve crossing", true },
    { Contact::drop, "evtDrop", "Drop", true },
    { Contact::reflect, "evtReflect", "Reflection", true },
    { Contact::overlap, "evtOverlap", "Reinforcement", true },
    { Contact::cancel, "evtCancel", "Cancellation", false },
    { Contact::optReflect, "evtOptReflect", "Mirror bounce", true },
    { Contact::optRefract, "evtOptRefract", "Refraction", true },
    { Contact::optArrival, "evtOptArrival", "Detector arrival", true },
    { Contact::rhythmStep, "evtRhythmStep", "Rhythm step", true },
    { Contact::rhythmAlign, "evtRhythmAlign", "Rhythm alignment", true },
    { Contact::mechanicKey, "evtMechanicKey", "Key strike", true },
    { Contact::mechanicAxis, "evtMechanicAxis", "Axis crossing", true },
    { Contact::mechanicSensor, "evtMechanicSensor", "Tracer detector", true },
    { Contact::pickupCrest, "evtPickupCrest", "Pickup crest", false },
    { Contact::grainSettled, "evtGrainSettled", "Grain settling", false },
    { Contact::harpString, "evtHarpString", "Harp string", true },
    { Contact::trammelArm, "evtTrammelArm", "Arm centre crossing", true },
    { Contact::pickupCrestC, "evtPickupCrestC", "Pickup C crest", true },
    { Contact::pickupCrestD, "evtPickupCrestD", "Pickup D crest", true },
    { Contact::coupledLeft, "evtCoupledLeft", "Left pendulum crossing", true },
    { Contact::coupledRight, "evtCoupledRight", "Right pendulum crossing", true },
    { Contact::solarPlanet, "evtSolarPlanet", "Planet crossing", true },
    { Contact::solarMoon, "evtSolarMoon", "Moon crossing", true },
    { Contact::lorenzA, "evtLorenzA", "Trajectory A crossing", true },
    { Contact::lorenzB, "evtLorenzB", "Trajectory B crossing", true },
    { Contact::circuitRelease, "evtCircuitRelease", "Capacitor discharge", true },
    { Contact::circuitRising, "evtCircuitRising", "Upward zero crossing", true },
    { Contact::circuitFalling, "evtCircuitFalling", "Downward zero crossing", true },
    { Contact::probeSection, "evtProbeSection", "Section crossing", true },
    { Contact::probeImpact, "evtProbeImpact", "Planet or moon impact", true },
    { Contact::polarReading, "evtPolarReading", "Photodiode reading", true },
    { Contact::polarMaximum, "evtPolarMaximum", "Transmission maximum", true },
    { Contact::polarMinimum, "evtPolarMinimum", "Transmission minimum", true },
    { Contact::magnetLaunch, "evtMagnetLaunch", "Particle injection", true },
    { Contact::magnetLayer, "evtMagnetLayer", "Tracker layer hit", true },
    { Contact::magnetFit, "evtMagnetFit", "Curvature reconstructed", true },
    { Contact::magnetExit, "evtMagnetExit", "Detector exit", true },
    { Contact::gasPiston, "evtGasPiston", "Piston impact", true },
    { Contact::gasThermal, "evtGasThermal", "Heat bath impact", true },
    { Contact::gasMolecule, "evtGasMolecule", "Molecule collision", false },
    { Contact::isingReversal, "evtIsingReversal", "Polarity reversal", true },
    { Contact::isingOrder, "evtIsingOrder", "Ordering threshold", true },
    { Contact::isingBurst, "evtIsingBurst", "Magnetization jump", true },
    { Contact::isingSeed, "evtIsingSeed", "Painted domain", false },
    { Contact::relativityLab, "evtRelativityLab", "Station clock tick", true },
    { Contact::relativityTraveler, "evtRelativityTraveler", "Ship clock tick", true },
    { Contact::relativitySignal, "evtRelativitySignal", "Radio pulse arrival", true },
    { Contact::relativityTurn, "evtRelativityTurn", "Turnaround", true },
    { Contact::relativityReunion, "evtRelativityReunion", "Reunion", true },
    { Contact::photoPhoton, "evtPhotoPhoton", "Photon arrival", false },
    { Contact::photoEmit, "evtPhotoEmit", "Electron emission", true },
    { Contact::photoCollect, "evtPhotoCollect", "Electron collection", true },
    { Contact::photoBlocked, "evtPhotoBlocked", "Electron turned back", true },
    { Contact::seismicSource, "evtSeismicSource", "Quake onset", true },
    { Contact::seismicP, "evtSeismicP", "P-wave arrival", true },
    { Contact::seismicS, "evtSeismicS", "S-wave arrival", true },
    { Contact::seismicFix, "evtSeismicFix", "Hypocentre located", true },
    { Contact::electricLaunch, "evtElectricLaunch", "Tracer launched", true },
    { Contact::electricLevel, "evtElectricLevel", "Equipotential crossed", true },
    { Contact::electricSource, "evtElectricSource", "Charge contacted", true },
    { Contact::electricGround, "evtElectricGround", "Ground contacted", true },
    { Contact::michelsonBright, "evtMichelsonBright", "Bright fringe", true },
    { Contact::michelsonDark, "evtMichelsonDark", "Dark fringe", true },
    { Contact::michelsonRead, "evtMichelsonRead", "Photodiode sample", true },
    { Contact::tunnelSource, "evtTunnelSource", "Particle injected", true },
    { Contact::tunnelReflect, "evtTunnelReflect", "Reflection detected", true },
    { Contact::tunnelPass, "evtTunnelPass", "Tunneling detected", true },
    { Contact::tunnelOver, "evtTunnelOver", "Above-barrier transmission", true },
    { Contact::foucaultRelease, "evtFoucaultRelease", "Bob released", true },
    { Contact::foucaultCentre, "evtFoucaultCentre", "Centre crossing", true },
    { Contact::foucaultTurn, "evtFoucaultTurn", "Swing turnaround", true },
    { Contact::foucaultPeg, "evtFoucaultPeg", "Peg knocked", true },
    { Contact::foucaultGate, "evtFoucaultGate", "Floor gate crossed", true },
    { Contact::faradayRelease, "evtFaradayRelease", "Magnet released", true },
    { Contact::faradayPositive, "evtFaradayPositive", "Positive voltage pulse", true },
    { Contact::faradayNegative, "evtFaradayNegative", "Negative voltage pulse", true },
    { Contact::faradayCentre, "evtFaradayCentre", "Coil plane crossed", true },
    { Contact::faradayCurrent, "evtFaradayCurrent", "Current reversed", true },
    { Contact::diffusionInject, "evtDiffusionInject", "Particles injected", true },
    { Contact::diffusionPass, "evtDiffusionPass", "Membrane passed", true },
    { Contact::diffusionReject, "evtDiffusionReject", "Membrane rejected", true },
    { Contact::diffusionProbeA, "evtDiffusionProbeA", "Probe A first arrival", true },
    { Contact::diffusionProbeB, "evtDiffusionProbeB", "Probe B first arrival", true },
    { Contact::diffusionOut, "evtDiffusionOut", "Wall absorbed particles", true },
    { Contact::blackbodyUV, "evtBlackbodyUV", "Ultraviolet photon", true },
    { Contact::blackbodyVisible, "evtBlackbodyVisible", "Visible photon", true },
    { Contact::blackbodyIR, "evtBlackbodyIR", "Infrared photon", true },
    { Contact::blackbodyBlocked, "evtBlackbodyBlocked", "Photon filtered out", true },
    { Contact::blackbodyRead, "evtBlackbodyRead", "Spectrum probe read", true },
    { Contact::reactionSeed, "evtReactionSeed", "Reagent seeded", true },
    { Contact::reactionWash, "evtReactionWash", "Reagent washed", true },
    { Contact::reactionRising, "evtReactionRising", "Probe concentration rose", true },
    { Contact::reactionFalling, "evtReactionFalling", "Probe concentration fell", true },
    { Contact::reactionIncrease, "evtReactionIncrease", "Island count increased", true },
    { Contact::reactionDecrease, "evtReactionDecrease", "Island count decreased", true },
    { Contact::rotorLaunch, "evtRotorLaunch", "Rotor release", true },
    { Contact::rotorGate, "evtRotorGate", "Optical gate crossing", true },
    { Contact::rotorFlipNegative, "evtRotorFlipNegative", "Flip to opposite side", true },
    { Contact::rotorFlipPositive, "evtRotorFlipPositive", "Flip to original side", true },
    { Contact::gravlensFlash, "evtGravlensFlash", "Source flash", true },
    { Contact::gravlensMinimum, "evtGravlensMinimum", "Minimum image", true },
    { Contact::gravlensSaddle, "evtGravlensSaddle", "Saddle image", true },
    { Contact::gravlensMaximum, "evtGravlensMaximum", "Central maximum", true },
    { Contact::gravlensRing, "evtGravlensRing", "Einstein alignment", true },
    { Contact::crystalPulse, "evtCrystalPulse", "Pump pulse", true },
    { Contact::crystalFundamental, "evtCrystalFundamental", "Fundamental output", true },
    { Contact::crystalHarmonic, "evtCrystalHarmonic", "Second harmonic output", true },
    { Contact::crystalBackConversion, "evtCrystalBackConversion", "Back-conversion begins", true },
    { Contact::crystalProbe, "evtCrystalProbe", "Crystal probe", true },
    { Contact::oilRelease, "evtOilRelease", "Release droplet", true },
    { Contact::oilUpperGate, "evtOilUpperGate", "Upper detector", true },
    { Contact::oilLowerGate, "evtOilLowerGate", "Lower detector", true },
    { Contact::oilGainElectron, "evtOilGainElectron", "Electron captured", true },
    { Contact::oilLoseElectron, "evtOilLoseElectron", "Electron removed", true },
    { Contact::oilMeasurement, "evtOilMeasurement", "Timing complete", true },
    { Contact::oilPlate, "evtOilPlate", "Plate contacted", true },
    { Contact::bucklingOnset, "evtBucklingOnset", "Buckling begins", true },
    { Contact::bucklingStraighten, "evtBucklingStraighten", "Column straightens", true },
    { Contact::bucklingUp, "evtBucklingUp", "Upper branch", true },
    { Contact::bucklingDown, "evtBucklingDown", "Lower branch", true },
    { Contact::bucklingProbe, "evtBucklingProbe", "Deflection detected", true },
    { Contact::zeemanMinus, "evtZeemanMinus", "Sigma minus peak", true },
    { Contact::zeemanPi, "evtZeemanPi", "Pi peak", true },
    { Contact::zeemanPlus, "evtZeemanPlus", "Sigma plus peak", true },
    { Contact::zeemanBlend, "evtZeemanBlend", "Merged peaks", true },
    { Contact::zeemanProbe, "evtZeemanProbe", "Slit reading", true },
    { Contact::helmholtzA, "evtHelmholtzA", "Chamber A pulse", true },
    { Contact::helmholtzB, "evtHelmholtzB", "Chamber B pulse", true },
    { Contact::helmholtzLow, "evtHelmholtzLow", "Lower mode", true },
    { Contact::helmholtzHigh, "evtHelmholtzHigh", "Upper mode", true },
    { Contact::helmholtzExchange, "evtHelmholtzExchange", "Bridge pressure", true },
    { Contact::flowLiftUp, "evtFlowLiftUp", "Upward lift phase", true },
    { Contact::flowLiftDown, "evtFlowLiftDown", "Downward lift phase", true },
    { Contact::flowProbeA, "evtFlowProbeA", "Probe A threshold", true },
    { Contact::flowProbeB, "evtFlowProbeB", "Probe B threshold", true },
    { Contact::flowGust, "evtFlowGust", "Injected gust", true },
    { Contact::stirlingExpand, "evtStirlingExpand", "Expansion begins", true },
    { Contact::stirlingCompress, "evtStirlingCompress", "Compression begins", true },
    { Contact::stirlingHigh, "evtStirlingHigh", "Pressure maximum", true },
    { Contact::stirlingLow, "evtStirlingLow", "Pressure minimum", true },
    { Contact::stirlingGate, "evtStirlingGate", "Crank gate", true },
    { Contact::stirlingWork, "evtStirlingWork", "Cycle work", true },
    { Contact::decayParent, "evtDecayParent", "Parent disintegration", true },
    { Contact::decayDaughter, "evtDecayDaughter", "Daughter disintegration", true },
    { Contact::decayGamma, "evtDecayGamma", "Gamma emission", true },
    { Contact::decayCount, "evtDecayCount", "Detector count", true },
    { Contact::decayShield, "evtDecayShield", "Shield interaction", false },
    { Contact::decayBusy, "evtDecayBusy", "Dead-time loss", false },
    { Contact::decayLoad, "evtDecayLoad", "Load nuclei", true },
    { Contact::tideHighA, "evtTideHighA", "Gauge A high water", true },
    { Contact::tideLowA, "evtTideLowA", "Gauge A low water", true },
    { Contact::tideHighB, "evtTideHighB", "Gauge B high water", true },
    { Contact::tideLowB, "evtTideLowB", "Gauge B low water", true },
    { Contact::tideSpring, "evtTideSpring", "Spring alignment", true },
    { Contact::tideNeap, "evtTideNeap", "Neap alignment", true },
    { Contact::spinSource, "evtSpinSource", "Source trigger", false },
    { Contact::spinAUp, "evtSpinAUp", "First analyzer +", true },
    { Contact::spinADown, "evtSpinADown", "First analyzer -", true },
    { Contact::spinBlocked, "evtSpinBlocked", "Shutter absorption", true },
    { Contact::spinBUp, "evtSpinBUp", "Final analyzer +", true },
    { Contact::spinBDown, "evtSpinBDown", "Final analyzer -", true },
    { Contact::plasmaKick, "evtPlasmaKick", "Impulsive drive", true },
    { Contact::plasmaProbeA, "evtPlasmaProbeA", "Probe A polarity", false },
    { Contact::plasmaProbeB, "evtPlasmaProbeB", "Probe B polarity", false },
    { Contact::plasmaGrowth, "evtPlasmaGrowth", "Field above gate", true },
    { Contact::plasmaDecay, "evtPlasmaDecay", "Field below gate", true },
    { Contact::cycloidRelease, "evtCycloidRelease", "Launch", false },
    { Contact::cycloidGateA, "evtCycloidGateA", "Gate A", true },
    { Contact::cycloidGateB, "evtCycloidGateB", "Gate B", true },
    { Contact::cycloidGateC, "evtCycloidGateC", "Gate C", true },
    { Contact::cycloidFinishA, "evtCycloidFinishA", "Arrival A", true },
    { Contact::cycloidFinishB, "evtCycloidFinishB", "Arrival B", true },
    { Contact::cycloidFinishC, "evtCycloidFinishC", "Arrival C", true },
    { Contact::dopplerLaunch, "evtDopplerLaunch", "Transmitter launch", false },
    { Contact::dopplerFirstA, "evtDopplerFirstA", "First wave at A", false },
    { Contact::dopplerFirstB, "evtDopplerFirstB", "First wave at B", false },
    { Contact::dopplerMachA, "evtDopplerMachA", "Mach front at A", true },
    { Contact::dopplerMachB, "evtDopplerMachB", "Mach front at B", true },
    { Contact::dopplerAbeamA, "evtDopplerAbeamA", "Broadside tone at A", false },
    { Contact::dopplerAbeamB, "evtDopplerAbeamB", "Broadside tone at B", false },
    { Contact::torsionCalibrate, "evtTorsionCalibrate", "Start calibration", false },
    { Contact::torsionPlace, "evtTorsionPlace", "Attractor placement", true },
    { Contact::torsionPluck, "evtTorsionPluck", "Beam release", false },
    { Contact::torsionGateUp, "evtTorsionGateUp", "Laser crosses up", true },
    { Contact::torsionGateDown, "evtTorsionGateDown", "Laser crosses down", true },
    { Contact::torsionCrest, "evtTorsionCrest", "Positive turning point", false },
    { Contact::torsionTrough, "evtTorsionTrough", "Negative turning point", false },
    { Contact::torsionPeriod, "evtTorsionPeriod", "Spring calibrated", true },
    { Contact::torsionGravity, "evtTorsionGravity", "Gravity measured", true },
    { Contact::rocheKick, "evtRocheKick", "Local disturbance", true },
    { Contact::rocheCollision, "evtRocheCollision", "Grain contact", false },
    { Contact::rocheBond, "evtRocheBond", "Cohesive bond snaps", true },
    { Contact::rocheNear, "evtRocheNear", "Planet-side gate", true },
    { Contact::rocheFar, "evtRocheFar", "Outer gate", true },
    { Contact::rocheFragment, "evtRocheFragment", "Main cluster breaks", true },
    { Contact::rochePrimary, "evtRochePrimary", "Impact on primary", true },
    { Contact::junctionPulse, "evtJunctionPulse", "Current impulse", true },
    { Contact::junctionPhaseUp, "evtJunctionPhaseUp", "Phase slips forward", true },
    { Contact::junctionPhaseDown, "evtJunctionPhaseDown", "Phase slips backward", true },
    { Contact::junctionLock, "evtJunctionLock", "Shapiro lock", true },
    { Contact::junctionUnlock, "evtJunctionUnlock", "Shapiro unlock", true },
    { Contact::junctionVoltageUp, "evtJunctionVoltageUp", "Voltage gate rises", false },
    { Contact::junctionVoltageDown, "evtJunctionVoltageDown", "Voltage gate falls", false },
    { Contact::junctionStrobe, "evtJunctionStrobe", "Microwave cycle", false },
    { Contact::paulLaunch, "evtPaulLaunch", "Ion launched", true },
    { Contact::paulGateX, "evtPaulGateX", "X detector crossing", true },
    { Contact::paulGateY, "evtPaulGateY", "Y detector crossing", true },
    { Contact::paulEscape, "evtPaulEscape", "Aperture escape", true },
    { Contact::paulStable, "evtPaulStable", "Confinement predicted", false },
    { Contact::paulUnstable, "evtPaulUnstable", "Instability predicted", true },
    { Contact::paulStrobe, "evtPaulStrobe", "RF strobe", false },
    { Contact::jetSeed, "evtJetSeed", "Wave seeded", true },
    { Contact::jetImpulse, "evtJetImpulse", "Local fluid impulse", true },
    { Contact::jetNeck, "evtJetNeck", "Neck below threshold", true },
    { Contact::jetBulge, "evtJetBulge", "Bulge above threshold", true },
    { Contact::jetProbeA, "evtJetProbeA", "Probe A radius crossing", false },
    { Contact::jetProbeB, "evtJetProbeB", "Probe B radius crossing", false },
    { Contact::jetLimit, "evtJetLimit", "Neck resolution limit", true },
    { Contact::echoTip, "evtEchoTip", "Excitation pulse", true },
    { Contact::echoRefocus, "evtEchoRefocus", "Refocusing pulse", true },
    { Contact::echoRephase, "evtEchoRephase", "Refocused echo", true },
    { Contact::echoGateUp, "evtEchoGateUp", "Signal rises through gate", false },
    { Contact::echoGateDown, "evtEchoGateDown", "Signal falls through gate", false },
    { Contact::canalLaunch, "evtCanalLaunch", "Launch the wave train", true },
    { Contact::canalProbeA, "evtCanalProbeA", "Gauge A threshold", true },
    { Contact::canalProbeB, "evtCanalProbeB", "Gauge B threshold", true },
    { Contact::canalMerge, "evtCanalMerge", "Crests merge", true },
    { Contact::canalSeparate, "evtCanalSeparate", "Crests separate", true },
    { Contact::canalMinimum, "evtCanalMinimum", "Merged height minimum", false },
    { Contact::canalReference, "evtCanalReference", "Incoming references cross", false },
};
// Stops the build when an event was added without its row, or a row without its event. It compares
// the numbers alone: two rows in the wrong order, or one event listed twice in place of another,
// still pass, so the order has to be kept by hand. The cast is needed because an enum class does
// not turn into a number by itself.
static_assert(std::size(eventControls) == (std::size_t) Contact::count);
} // namespace kelmo
