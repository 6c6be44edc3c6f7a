// The Experiments page stays musical when a room reports hundreds of events: rare ones are lifted, dense ones spaced.
#pragma once

#include "common/Events.h"

namespace kelmo::workshopSound
{
// Gives an event its minimum spacing in seconds and its gain by looking it up in two tables of
// ranges. A range covers neighbouring values of Contact, both ends included, and the first row
// that matches decides. What no row covers takes a neutral value instead. The tables therefore
// lean on the numeric order of Contact: a value added inside a range takes on that row's number.
struct CueRow
{
    Contact first;
    Contact last;
    float value;
};

inline constexpr CueRow cueSpacings[] = {   // seconds between two sounds of one type
    { Contact::optReflect, Contact::optArrival, 0.18f },
    { Contact::gravlensMinimum, Contact::gravlensMaximum, 0.16f },
    { Contact::crystalPulse, Contact::crystalBackConversion, 0.16f },
    { Contact::spinSource, Contact::spinBDown, 0.16f },
    { Contact::photoPhoton, Contact::photoBlocked, 0.13f },
    { Contact::blackbodyUV, Contact::blackbodyBlocked, 0.13f },
    { Contact::gravlensFlash, Contact::gravlensFlash, 0.13f },
    { Contact::decayParent, Contact::decayBusy, 0.13f },
    { Contact::magnetLayer, Contact::magnetLayer, 0.11f },
    { Contact::gasThermal, Contact::gasMolecule, 0.11f },
    { Contact::rocheCollision, Contact::rocheFar, 0.11f },
    { Contact::rochePrimary, Contact::rochePrimary, 0.11f },
    { Contact::junctionPhaseUp, Contact::junctionPhaseDown, 0.11f },
    { Contact::junctionStrobe, Contact::junctionStrobe, 0.11f },
    { Contact::jetProbeA, Contact::jetProbeB, 0.11f },
};

// Factors above 1 lift a type and those below 1 hold it back, so 0.5 halves it.
inline constexpr CueRow cueGains[] = {
    { Contact::relativityLab, Contact::relativityReunion, 2.0f },
    { Contact::cycloidRelease, Contact::cycloidFinishC, 2.0f },
    { Contact::canalLaunch, Contact::canalReference, 2.0f },
    { Contact::circuitRelease, Contact::probeImpact, 1.6f },
    { Contact::seismicSource, Contact::seismicFix, 1.6f },
    { Contact::foucaultRelease, Contact::foucaultGate, 1.6f },
    { Contact::reactionSeed, Contact::rotorFlipPositive, 1.6f },
    { Contact::zeemanMinus, Contact::zeemanProbe, 1.6f },
    { Contact::plasmaKick, Contact::plasmaDecay, 1.6f },
    { Contact::dopplerLaunch, Contact::dopplerAbeamB, 1.6f },
    { Contact::jetSeed, Contact::jetLimit, 1.6f },
    { Contact::solarPlanet, Contact::lorenzB, 1.38f },
    { Contact::tideHighA, Contact::tideNeap, 1.38f },
    { Contact::helmholtzA, Contact::helmholtzExchange, 0.52f },
    { Contact::tunnelSource, Contact::tunnelOver, 0.5f },
};

// The table comes by reference, so the compiler deduces its length, and both tables share one
// search that can also run at compile time.
template <std::size_t rows>
constexpr float cueValue(const CueRow (&table)[rows], Contact contact, float otherwise) noexcept
{
    for (const CueRow& row : table)
        if (contact >= row.first && contact <= row.last)
            return row.value;
    // The caller picks this, since neutral is 0 for a spacing and 1 for a factor.
    return otherwise;
}

// Seconds, 0 for no limit.
constexpr float cueSpacing(Contact contact) noexcept { return cueValue(cueSpacings, contact, 0.0f); }
constexpr float cueGain(Contact contact) noexcept { return cueValue(cueGains, contact, 1.0f); }
} // namespace kelmo::workshopSound
