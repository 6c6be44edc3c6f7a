// The 39 science rooms of the Experiments page, in the order in which stored projects number them.
#pragma once

#include "sound/Events.h"

namespace kelmo
{
// Ties each science room to its switch, its parameters and its events, so that code can go from a
// stored room number, a parameter ID or an event to the room without knowing the room's own type.
// The rows are constants made of literals and enumerators. The rotor's row repeats the toggle,
// title, key and event range of the card in its own header, so a change to one of them has to be
// made in both places.
struct ScienceRoom
{
    // A full ID, which has to be spelt out because the key does not give it: workshopVortexTunnel
    // goes with flow, and workshopSpin with spinLab. It does not begin with the key either, so a
    // search by key misses the switch.
    const char* id;      // parameter of the room's switch
    const char* title;
    // No key here is the beginning of another one. A new key has to keep to that, or a parameter's
    // ID would match two rooms.
    const char* key;     // what the IDs of the room's parameters begin with
    // With lastEvent this marks the ends of a run of Contact values, so the order of that
    // enumeration matters: an event outside the two ends does not count as the room's.
    Contact firstEvent;
    Contact lastEvent;
};

// The position in the array is the number: counted from 0, the seismic room is 8 and the rotor 17.
// A row put in the middle would shift the number of each room behind it, and stored projects would
// open a different one. New rows therefore belong at the end, and the title can change without
// touching the numbers.
inline constexpr ScienceRoom scienceRooms[] = {
    { "workshopCircuit", "RLC Circuit", "circuit", Contact::circuitRelease, Contact::circuitFalling },
    { "workshopProbe", "Three-Body Lab", "probe", Contact::probeSection, Contact::probeImpact },
    { "workshopPolar", "Polarization Bench", "polar", Contact::polarReading, Contact::polarMinimum },
    { "workshopMagnet", "Magnetic Spectrometer", "magnet", Contact::magnetLaunch, Contact::magnetExit },
    { "workshopGas", "Gas Kinetics", "gas", Contact::gasPiston, Contact::gasMolecule },
    { "workshopIsing", "Ising Magnetism", "ising", Contact::isingReversal, Contact::isingSeed },
    { "workshopRelativity", "Relativity Clocks", "relativity", Contact::relativityLab, Contact::relativityReunion },
    { "workshopPhoto", "Photoelectric Cell", "photo", Contact::photoPhoton, Contact::photoBlocked },
    { "workshopSeismic", "Seismic Array", "seismic", Contact::seismicSource, Contact::seismicFix },
    { "workshopElectric", "Electrostatic Bench", "electric", Contact::electricLaunch, Contact::electricGround },
    { "workshopMichelson", "Michelson Interferometer", "michelson", Contact::michelsonBright, Contact::michelsonRead },
    { "workshopTunneling", "Quantum Tunneling", "tunnel", Contact::tunnelSource, Contact::tunnelOver },
    { "workshopFoucault", "Foucault Pendulum", "foucault", Contact::foucaultRelease, Contact::foucaultGate },
    { "workshopFaraday", "Faraday Coil", "faraday", Contact::faradayRelease, Contact::faradayCurrent },
    { "workshopDiffusion", "Brownian Diffusion", "diffusion", Contact::diffusionInject, Contact::diffusionOut },
    { "workshopBlackbody", "Blackbody Spectrum", "blackbody", Contact::blackbodyUV, Contact::blackbodyRead },
    { "workshopReaction", "Reaction-Diffusion", "reaction", Contact::reactionSeed, Contact::reactionDecrease },
    { "workshopRotor", "Rigid Body Rotation", "rotor", Contact::rotorLaunch, Contact::rotorFlipPositive },
    { "workshopGravlens", "Gravitational Lens", "gravlens", Contact::gravlensFlash, Contact::gravlensRing },
    { "workshopCrystal", "Nonlinear Crystal", "crystal", Contact::crystalPulse, Contact::crystalProbe },
    { "workshopOil", "Millikan Oil Drop", "oil", Contact::oilRelease, Contact::oilPlate },
    { "workshopBuckling", "Euler Buckling", "buckling", Contact::bucklingOnset, Contact::bucklingProbe },
    { "workshopZeeman", "Zeeman Spectrum", "zeeman", Contact::zeemanMinus, Contact::zeemanProbe },
    { "workshopHelmholtz", "Helmholtz Resonance", "helmholtz", Contact::helmholtzA, Contact::helmholtzExchange },
    { "workshopVortexTunnel", "Vortex Tunnel", "flow", Contact::flowLiftUp, Contact::flowGust },
    { "workshopStirling", "Stirling Engine", "stirling", Contact::stirlingExpand, Contact::stirlingWork },
    { "workshopDecay", "Radioactive Decay", "decay", Contact::decayParent, Contact::decayLoad },
    { "workshopTides", "Tidal Forces", "tide", Contact::tideHighA, Contact::tideNeap },
    { "workshopSpin", "Stern-Gerlach", "spinLab", Contact::spinSource, Contact::spinBDown },
    { "workshopPlasma", "Plasma Streams", "plasma", Contact::plasmaKick, Contact::plasmaDecay },
    { "workshopCycloid", "Cycloid Race", "cycloid", Contact::cycloidRelease, Contact::cycloidFinishC },
    { "workshopDoppler", "Doppler & Mach", "doppler", Contact::dopplerLaunch, Contact::dopplerAbeamB },
    { "workshopTorsion", "Cavendish Balance", "torsion", Contact::torsionCalibrate, Contact::torsionGravity },
    { "workshopRoche", "Roche Limit", "roche", Contact::rocheKick, Contact::rochePrimary },
    { "workshopJunction", "Josephson Junction", "junction", Contact::junctionPulse, Contact::junctionStrobe },
    { "workshopPaul", "Paul Ion Trap", "paul", Contact::paulLaunch, Contact::paulStrobe },
    { "workshopJet", "Capillary Jet", "jet", Contact::jetSeed, Contact::jetLimit },
    { "workshopEcho", "Spin Echo", "echo", Contact::echoTip, Contact::echoGateDown },
    { "workshopCanal", "Soliton Canal", "canal", Contact::canalLaunch, Contact::canalReference },
};
} // namespace kelmo
