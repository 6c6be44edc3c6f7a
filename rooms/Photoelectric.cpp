/*
 * Follows up to 24 shots at a time, first as photons on their way to the cathode, then as
 * electrons that cross the gap or fall back. Each step feeds the lamp, ages the shots and hands
 * those whose time is up to reachCathode or land, which add the sounds and free places. A shot
 * keeps the wavelength it was sent with and the voltage it was freed at, so a moved control bends
 * no path already begun. The free functions give the ideal values for the same settings.
 */
#include "rooms/Photoelectric.h"

#include <cmath>

namespace kelmo::photoelectric
{
namespace
{
using Stage = Shot::Stage;

constexpr auto stepLength = (float) roomStep;          // seconds
constexpr double lightQuantum = 1239.8419843320025;    // eV nm
constexpr float shortestFlight = 0.12f, longestFlight = 0.95f;     // seconds
constexpr float halfBeam = 1.65f;
constexpr float cathodeX = -1.55f, collectorX = 3.8f;  // where it sounds

// How long the electron is on its way, in units in which the gap, the electron's mass and its charge are 1.
double flightOf(double kinetic, double voltage, bool collected)
{
    // Under an even pull the mean speed lies halfway between the first and the last, so a
    // collected electron needs 2 / (v0 + v1), which holds at voltage 0 too. A blocked one takes v0
    // / voltage to stop and as long again to return. With kinetic 2, voltage 0 gives 2 / (2 + 2) =
    // 0.5 and voltage 4 gives 2 * 2 / 4 = 1.
    const double speed = std::sqrt(2.0 * kinetic);
    return collected ? 2.0 / (speed + std::sqrt(2.0 * (kinetic - voltage))) : 2.0 * speed / voltage;
}

bool isWithin(float value, float lowest, float highest) { return lowest <= value && value <= highest; }

// Can a stored one be played on?
bool isValid(const Shot& shot)
{
    // The electron's values are set only at the cathode, so a photon is not held to them. An age
    // at or past the end of its stage is refused, as step would already have moved that shot on.
    const bool isPhoton = shot.stage == Stage::photon;
    return shot.age >= 0.0f && shot.age < (isPhoton ? photonFlight : shot.flight) && std::abs(shot.offset) <= 1.66f
           && isWithin(shot.wavelength, 220.0f, 780.0f) && isWithin(shot.intensity, 0.0f, 1.0f)
           && (isPhoton || (shot.kinetic > 0.0f && shot.kinetic < 6.0f && isWithin(shot.voltage, -2.0f, 7.0f)
                            && isWithin(shot.flight, shortestFlight, longestFlight)
                            && shot.collected == (shot.kinetic > shot.voltage)));
}

void report(Contact contact, const Shot& shot, float strength, int note, Impacts& impacts)
{
    const float loudness = strength * shot.intensity;
    impacts.add({ .position = { contact == Contact::photoCollect ? collectorX : cathodeX, shot.offset },
                  .energy = loudness, .speed = loudness, .note = note, .contact = contact });
}
} // namespace

float workFunction(const Settings& settings)
{
    const bool isCustom = settings.cathode == (std::int32_t) std::size(cathodes) - 1;
    return isCustom ? settings.workFunction : cathodes[settings.cathode].workFunction;
}

double photonEnergy(double wavelength) { return lightQuantum / wavelength; }
double maxKinetic(const Settings& s) { return std::max(0.0, photonEnergy(s.wavelength) - workFunction(s)); }
double cutoff(const Settings& settings) { return lightQuantum / workFunction(settings); }

double idealCurrent(const Settings& settings, double voltage)
{
    const double most = maxKinetic(settings);
    if (most <= 0.0 || voltage >= most)
        return 0.0;
    // Of energies spread evenly from 0 to most, 1 - voltage / most lie above the voltage; below 0
    // V the clamp keeps this at 1. At 405 nm, 2.1 eV and 0.35 V, most is 0.96 and the share 0.64,
    // so 4 photons a second at 0.85 give 2.16.
    const double share = settings.distribution == 1 ? std::clamp(1.0 - voltage / most, 0.0, 1.0) : 1.0;
    return (double) settings.flux * settings.efficiency * share;
}

float electronPosition(const Shot& shot)
{
    // Turns the elapsed part of flight back into unscaled time, so the limits on flight change the
    // pace but not the path. A blocked electron turns at kinetic / voltage of the gap: 2 against 4
    // gets halfway. Only for electrons, as a photon's flight is still 0.
    const double time = std::min(1.0f, shot.age / shot.flight) * flightOf(shot.kinetic, shot.voltage, shot.collected);
    const double way = std::sqrt(2.0 * shot.kinetic) * time - 0.5 * shot.voltage * time * time;
    return (float) std::clamp(way, 0.0, 1.0);
}

bool Room::configure(const Parameters& p, const Pass&)
{
    settings = { p.whole("photoCathode"), p.value("photoFunction"), p.value("photoWavelength"), p.value("photoVoltage"),
                 p.value("photoEfficiency"), p.value("photoFlux"), p.whole("photoSpectrum"), p.isOn("photoLamp") };
    return false;
}

void Room::reset()
{
    clock = {};
    state = {};
}

void Room::gesture(const Gesture& gesture, Impacts&)
{
    if (gesture.code == mainGesture)
        send(1.0f);
}

// More photons at once than there are places are lost.
void Room::send(float intensity)
{
    const auto free = std::ranges::find(state.shots, Stage::none, &Shot::stage);
    if (free == state.shots.end())
        return;
    const auto offset = (float) (2.0 * halfBeam * state.random.share() - halfBeam);
    *free = { .stage = Stage::photon, .offset = offset, .wavelength = settings.wavelength, .intensity = intensity };
}

void Room::step(int root, Impacts& impacts)
{
    constexpr float memory = 0.8f;                     // seconds
    runLamp();
    // An arrival adds 1.25, which is 1 / memory, so a steady n electrons a second settles around
    // n.
    state.current *= std::exp(-stepLength / memory);
    for (Shot& shot : state.shots)
    {
        if (shot.stage == Stage::none)
            continue;
        shot.age += stepLength;
        if (shot.stage == Stage::photon && shot.age >= photonFlight)
            reachCathode(shot, root, impacts);
        // Not an else: the stage is read again, as reachCathode has made the shot an electron or
        // emptied its place.
        if (shot.stage == Stage::electron && shot.age >= shot.flight)
            land(shot, root, impacts);
    }
}

// Photons come by chance, as from any lamp: the time to the next has no memory.
void Room::runLamp()
{
    if (!settings.lamp || settings.flux <= 0.0f)
        return;
    // Counts in photons, not seconds, so a new flux acts at once on the wait that is left.
    state.lampClock -= settings.flux * stepLength;
    if (state.lampClock > 0.0f)
        return;
    send(1.0f);
    // Waits 1 photon on average, which is 0.25 s at a flux of 4. Adding to the clock keeps what
    // this step ran over.
    state.lampClock -= (float) std::log(state.random.share());
}

void Room::reachCathode(Shot& shot, int root, Impacts& impacts)
{
    ++state.photons;
    report(Contact::photoPhoton, shot, 2.7f, root + 72, impacts);
    // Takes the wavelength from the shot, but the cathode and efficiency as they are set on
    // arrival.
    const double most = photonEnergy(shot.wavelength) - workFunction(settings);
    if (most <= 0.0 || state.random.share() > settings.efficiency)
    {
        shot = {};
        return;
    }
    ++state.emitted;
    shot.stage = Stage::electron;
    // The time past the photon's arrival already belongs to the electron.
    shot.age -= photonFlight;
    shot.kinetic = (float) (most * (settings.distribution == 1 ? state.random.share() : 1.0));
    shot.voltage = settings.voltage;
    shot.collected = shot.kinetic > shot.voltage;
    shot.flight = std::clamp((float) (0.42 * flightOf(shot.kinetic, shot.voltage, shot.collected)), shortestFlight,
                             longestFlight);
    report(Contact::photoEmit, shot, 3.8f, root + 58 + (int) std::lround(std::min(16.0f, 7.0f * shot.kinetic)), impacts);
}

void Room::land(Shot& shot, int root, Impacts& impacts)
{
    if (shot.collected)
    {
        ++state.collected;
        state.current += 1.25f;                        // one electron in the meter's memory
        report(Contact::photoCollect, shot, 5.0f, root + 67, impacts);
    }
    else
        report(Contact::photoBlocked, shot, 3.4f, root + 45, impacts);
    shot = {};
}

Reading Room::measure() const
{
    const double most = maxKinetic(settings);
    return { .value = most,
             .pitch = std::sqrt(most / 4.0),
             .level = 0.6 * idealCurrent(settings, settings.voltage),
             .brightness = 0.25 * most,
             .pan = 0.0 };
}

void Room::archive(Archive& archive)
{
    archive(state.random.state);
    archive.require(state.random.state != 0);
    archive.within(state.lampClock, -1.0f, 32.0f);
    archive(state.current, state.photons, state.emitted, state.collected);
    // A photon is counted on arrival, before its electron is emitted, and that before it is
    // collected, so the counts can only fall in this order.
    archive.require(state.current >= 0.0f && 0 <= state.collected && state.collected <= state.emitted
                    && state.emitted <= state.photons);
    for (Shot& shot : state.shots)
    {
        archive(shot.stage);
        archive.require(shot.stage <= Stage::electron);
        if (shot.stage == Stage::none)
        {
            // An empty place stores nothing but its stage, so the rest goes back to the defaults.
            shot = {};
            continue;
        }
        archive(shot.age, shot.offset, shot.wavelength, shot.intensity, shot.kinetic, shot.voltage, shot.flight,
                shot.collected);
        archive.require(isValid(shot));
    }
}
} // namespace kelmo::photoelectric
