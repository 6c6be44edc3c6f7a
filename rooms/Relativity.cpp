#include "rooms/Relativity.h"

#include <cmath>

namespace kelmo::relativity
{
namespace
{
constexpr double longestPause = 0.8;
constexpr Vec station { -3.0f, 1.55f }, ship { 2.7f, -1.6f }, turn { 3.0f, 0.15f }, reunion { -3.0f, -1.55f };

bool ticks(double period, double from, double to) { return std::floor(from / period) < std::floor(to / period); }
} // namespace

double lorentzFactor(const Settings& s) { return 1.0 / std::sqrt((1.0 + s.speed) * (1.0 - s.speed)); }
double restPeriod(const Settings& s) { return 2.0 * s.gap; }
double shipPeriod(const Settings& s) { return lorentzFactor(s) * restPeriod(s); }

double distance(const Settings& s, double time) { return s.speed * std::max(0.0, s.leg - std::abs(time - s.leg)); }

double properTime(const Settings& s, double time)
{
    return std::min(time, s.reunion()) / lorentzFactor(s) + std::max(0.0, time - s.reunion());
}

double arrival(const Settings& s, double sent) { return sent + distance(s, sent); }

double emission(const Settings& s, double received)
{
    if (received <= (1.0 + s.speed) * s.leg)
        return received / (1.0 + s.speed);
    return received <= s.reunion() ? (received - s.speed * s.reunion()) / (1.0 - s.speed) : received;
}

double doppler(const Settings& s, bool returning)
{
    return 1.0 / (lorentzFactor(s) * (returning ? 1.0 - s.speed : 1.0 + s.speed));
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    const Settings before = settings;
    settings = { p.value("relativitySpeed"), p.value("relativityLeg"), p.value("relativityGap"),
                 p.value("relativityRate"), p.isOn("relativityLoop") };
    return settings.speed != before.speed || settings.leg != before.leg || settings.gap != before.gap
           || settings.rate != before.rate;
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

void Room::advance(const Tick& tick, Impacts& impacts)
{
    clock.run(tick.steps, [&] { step(tick.root, impacts); });
}

void Room::step(int root, Impacts& impacts)
{
    if (!state.running)
        return;
    if (state.time >= settings.reunion())
        return rest();
    const double before = state.time;
    state.time = std::min(before + roomStep * settings.rate, settings.reunion());
    soundJourney(before, root, impacts);
}

void Room::rest()
{
    state.running = settings.loop;
    if (settings.loop)
        state.pause += roomStep * settings.rate;
    if (state.pause >= longestPause)
        state = { .time = 0.0, .pause = 0.0, .running = true };
}

void Room::soundJourney(double before, int root, Impacts& impacts) const
{
    const double now = state.time, leg = settings.leg, period = shipPeriod(settings);
    const auto sound = [&](Contact contact, Vec place, float strength, int note)
    {
        impacts.add({ .position = place, .energy = strength, .speed = strength, .note = root + note,
                      .contact = contact });
    };
    if (ticks(restPeriod(settings), before, now))
        sound(Contact::relativityLab, station, 3.5f, 55);
    if (ticks(period, before, now))
        sound(Contact::relativityTraveler, ship, 4.0f, 67);

    // The ship sends a signal with each of its ticks.
    const double sent = emission(settings, now);
    if (ticks(period, emission(settings, before), sent))
    {
        const bool returning = std::floor(sent / period) * period > leg;
        const double shift = 12.0 * std::log2(doppler(settings, returning));
        sound(Contact::relativitySignal, station, 4.7f, 64 + (int) std::lround(shift));
    }
    if (before < leg && leg <= now)
        sound(Contact::relativityTurn, turn, 5.4f, 74);
    if (now == settings.reunion())
        sound(Contact::relativityReunion, reunion, 5.8f, 60);
}

Reading Room::measure() const
{
    const double slowness = lorentzFactor(settings);
    const double beats = properTime(settings, state.time) / restPeriod(settings);
    const double sinceTick = beats - std::floor(beats);
    const double journey = settings.reunion() / (slowness * settings.rate);    // seconds of ours, by the ship's clock
    return { .value = 100.0 / slowness,
             .pitch = 0.68 / slowness + 0.14 - 0.17 * std::tanh(std::log(journey / 5.0)),
             .level = 0.5 * std::exp(-6.0 * sinceTick) + 0.4,
             .brightness = 1.0 - 1.0 / slowness,
             .pan = 0.38 };
}

void Room::archive(Archive& archive)
{
    archive.within(state.time, 0.0, 24.0);
    archive(state.pause, state.running);
    archive.require(state.pause >= 0.0 && state.pause < longestPause);
}
} // namespace kelmo::relativity
