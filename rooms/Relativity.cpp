/*
 * Flies a ship out and back in station time, and sounds a note when a clock's or the signals'
 * count passes a whole number. step moves the time on, and soundJourney compares the tick counts
 * before and after. Those counts come from the current settings alone, so a change in flight goes
 * through flyOn, which keeps the difference in state.ahead. Once the ship is home, rest ends the
 * run or starts it again.
 */
#include "rooms/Relativity.h"

#include "common/Turn.h"

#include <cmath>

namespace kelmo::relativity
{
namespace
{
constexpr double longestPause = 0.8;
constexpr Vec station { -3.0f, 1.55f }, ship { 2.7f, -1.6f }, turn { 3.0f, 0.15f }, reunion { -3.0f, -1.55f };

// Of a flight that has had these settings from its beginning.
Ticks ticksAt(const Settings& s, double time)
{
    return { time / restPeriod(s), time / shipPeriod(s), emission(s, time) / shipPeriod(s) };
}
} // namespace

double lorentzFactor(const Settings& s) { return 1.0 / std::sqrt((1.0 + s.speed) * (1.0 - s.speed)); }
double restPeriod(const Settings& s) { return 2.0 * s.gap; }
double shipPeriod(const Settings& s) { return lorentzFactor(s) * restPeriod(s); }

double distance(const Settings& s, double time) { return s.speed * std::max(0.0, s.leg - std::abs(time - s.leg)); }

double properTime(const Settings& s, double time)
{
    // Beyond the reunion the ship's clock runs at the station's pace: with speed 0.8 and leg 4,
    // time 10 gives 8 * 0.6 + 2 = 6.8.
    return std::min(time, s.reunion()) / lorentzFactor(s) + std::max(0.0, time - s.reunion());
}

double shipTicks(const Settings& s, const State& state)
{
    return properTime(s, state.time) / restPeriod(s) + state.ahead[shipClock];
}

double arrival(const Settings& s, double sent) { return sent + distance(s, sent); }

double emission(const Settings& s, double received)
{
    // The last signal of the way out leaves at the turn and arrives at (1 + speed) * leg. With
    // speed 0.8 and leg 4 that is 7.2: one heard at 3.6 left at 2, one heard at 7.6 left at (7.6 -
    // 6.4) / 0.2 = 6.
    if (received <= (1.0 + s.speed) * s.leg)
        return received / (1.0 + s.speed);
    return received <= s.reunion() ? (received - s.speed * s.reunion()) / (1.0 - s.speed) : received;
}

double doppler(const Settings& s, bool returning)
{
    return 1.0 / (lorentzFactor(s) * (returning ? 1.0 - s.speed : 1.0 + s.speed));
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    const Settings before = settings;
    settings = { p.value("relativitySpeed"), p.value("relativityLeg"), p.value("relativityGap"),
                 p.value("relativityRate"), p.isOn("relativityLoop") };
    if (pass.restored)
    {
        // Without this, a turn or reunion already behind the ship would sound again.
        state.legs = state.time >= settings.reunion() ? 2 : state.time >= settings.leg ? 1 : 0;
        state.ahead = {};
    }
    else if (state.running)
        flyOn(before);
    return !state.running
           && (settings.speed != before.speed || settings.leg != before.leg || settings.gap != before.gap
               || settings.rate != before.rate);
}

// With other settings, the clocks tick on from where they are, and a ship that is home stays there.
void Room::flyOn(const Settings& before)
{
    const Ticks then = ticksAt(before, state.time);
    if (state.legs == 2)
        state.time = settings.reunion();
    const Ticks now = ticksAt(settings, state.time);
    // Count plus ahead stays the same across the change, so no tick is repeated or skipped. If the
    // gap doubles from 0.36 to 0.72 at time 3.6, the station's 5 ticks become 2.5, and ahead gains
    // 2.5.
    for (std::size_t i = 0; i < now.size(); ++i)
        state.ahead[i] += then[i] - now[i];
}

void Room::reset()
{
    clock = {};
    state = {};
}

void Room::depart()
{
    reset();
    state.running = true;
}

void Room::gesture(const Gesture& gesture, Impacts&)
{
    if (gesture.code == mainGesture)
        depart();
}

void Room::step(int root, Impacts& impacts)
{
    if (!state.running)
        return;
    if (state.legs == 2)
        return rest();
    const double before = state.time;
    // Ends exactly on the reunion, which soundJourney tests with ==.
    state.time = std::min(before + roomStep * settings.rate, settings.reunion());
    soundJourney(before, root, impacts);
}

void Room::rest()
{
    state.running = settings.loop;
    if (settings.loop)
        state.pause += roomStep * settings.rate;
    // Replacing the whole state also clears legs and ahead, and keeps the pause below the limit
    // that archive requires.
    if (state.pause >= longestPause)
        state = { .time = 0.0, .pause = 0.0, .running = true };
}

void Room::soundJourney(double before, int root, Impacts& impacts)
{
    const auto sound = [&](Contact contact, Vec place, float strength, int note)
    {
        impacts.add({ .position = place, .energy = strength, .speed = strength, .note = root + note,
                      .contact = contact });
    };
    const Ticks from = ticksAt(settings, before), to = ticksAt(settings, state.time);
    const auto latest = [&](const Ticks& ticks, Clock which) { return std::floor(ticks[which] + state.ahead[which]); };
    const auto hasTicked = [&](Clock which) { return latest(from, which) < latest(to, which); };
    if (hasTicked(stationClock))
        sound(Contact::relativityLab, station, 3.5f, 55);
    if (hasTicked(shipClock))
        sound(Contact::relativityTraveler, ship, 4.0f, 67);
    if (hasTicked(signals))
    {
        // The pitch depends on when the signal left, not on when it is heard. At speed 0.8 the
        // factor is 1/3 on the way out and 3 on the way back, 19 semitones below or above 64.
        const double sent = (latest(to, signals) - state.ahead[signals]) * shipPeriod(settings);
        const double shift = 12.0 * std::log2(doppler(settings, sent > settings.leg));
        sound(Contact::relativitySignal, station, 4.7f, 64 + (int) std::lround(shift));
    }
    // legs keeps the turn from sounding twice when a longer leg puts it ahead of the ship again.
    if (state.legs == 0 && state.time >= settings.leg)
    {
        state.legs = 1;
        sound(Contact::relativityTurn, turn, 5.4f, 74);
    }
    if (state.time == settings.reunion())
    {
        state.legs = 2;
        sound(Contact::relativityReunion, reunion, 5.8f, 60);
    }
}

Reading Room::measure() const
{
    const double slowness = lorentzFactor(settings);
    const double beats = shipTicks(settings, state);
    const double sinceTick = fraction(beats);
    const double journey = settings.reunion() / (slowness * settings.rate);    // seconds of ours, by the ship's clock
    return { .value = 100.0 / slowness,
             .pitch = 0.68 / slowness + 0.14 - 0.17 * std::tanh(std::log(journey / 5.0)),
             .level = 0.5 * std::exp(-6.0 * sinceTick) + 0.4,
             .brightness = 1.0 - 1.0 / slowness,
             .pan = 0.38 };
}

void Room::archive(Archive& archive)
{
    // 24 is two legs of the longest length the parameter allows, 12.
    archive.within(state.time, 0.0, 24.0);
    archive(state.pause, state.running);
    archive.require(state.pause >= 0.0 && state.pause < longestPause);
}
} // namespace kelmo::relativity
