/*
 * Turns the offsets of two mirrors into an interference order at the photodiode, and that order
 * into brightness and notes. The optics sit in observe, which press, step and measure share; step
 * compares the new order with the one kept in the state and sounds a fringe that lies between
 * them. Since only orders are compared, moving a mirror or the probe or changing the wavelength
 * can sound fringes just as the sweep does.
 */
#include "rooms/Michelson.h"

#include "common/Turn.h"

#include <cmath>
#include <optional>

namespace kelmo::michelson
{
namespace
{
constexpr float faintest = 0.04f;                      // visibility of a fringe that still sounds

double visibilityOf(const Settings& s, double order)
{
    // The fringes fade with the detour between the beams, in µm as a share of the coherence
    // length. Order 10 at 632.8 nm is 6.328 µm, and a coherence length of 12 µm then leaves
    // exp(-0.278), about 0.76. Unequal arms lower this further: an armB of 0.25 gives a factor of
    // 0.8.
    const double detour = order * s.wavelength / 1000.0 / s.coherence;
    return 2.0 * std::sqrt(s.armB) / (s.armB + 1.0) * std::exp(-detour * detour);
}

// Fringes of one kind lie an order apart. Gives the last one that was passed on the way from `before`.
std::optional<double> passedFringe(double before, double now, double firstOrder)
{
    const bool rises = now > before;
    // Rising from 0.9 to 2.3 with firstOrder 0 gives 2; the 1 that was passed as well is left out.
    // The end of the way counts and its start does not, so an order that stops exactly on a fringe
    // sounds it once.
    const double nearest = (rises ? std::floor(now - firstOrder) : std::ceil(now - firstOrder)) + firstOrder;
    return (rises ? before < nearest : nearest < before) ? std::optional(nearest) : std::nullopt;
}
} // namespace

double displacement(const Settings& s, const State& state)
{
    return (double) s.mirrorB - s.mirrorA + (s.sweep ? s.amplitude * std::sin(fullTurn * state.phase) : 0.0);
}

Light observe(const Settings& s, const State& state, Vec place)
{
    const double across = s.rings ? (double) place.x * place.x + (double) place.y * place.y : place.x;
    const double order = s.pattern * across + displacement(s, state) * 2000.0 / s.wavelength;    // there and back
    const double visibility = visibilityOf(s, order);
    const double wave = visibility * std::cos(fullTurn * order);
    return { order, visibility, 0.5 + 0.5 * (s.dark ? -wave : wave) };
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    settings = { .mirrorA = p.value("michelsonMirrorA"),
                 .mirrorB = p.value("michelsonMirrorB"),
                 .probe = { p.value("michelsonProbeX"), p.value("michelsonProbeY") },
                 .wavelength = p.value("michelsonWavelength"),
                 .coherence = p.value("michelsonCoherence"),
                 .armB = p.value("michelsonArmB"),
                 .pattern = p.value("michelsonPattern"),
                 .amplitude = p.value("michelsonAmplitude"),
                 .rate = p.value("michelsonRate"),
                 .rings = p.isOn("michelsonRings"),
                 .sweep = p.isOn("michelsonSweep"),
                 .dark = p.isOn("michelsonDark") };
    return false;
}

void Room::reset()
{
    clock = {};
    state = {};
}

void Room::press(const Key& key, Impacts& impacts)
{
    const auto intensity = (float) observe(settings, state, settings.probe).intensity;
    sound((3.0f * intensity + 2.5f) * (0.4f * key.velocity + 0.6f), key.root + 52 + (int) std::lround(19.0f * intensity),
          Contact::michelsonRead, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture)
        press({ .note = 60, .velocity = 1.0f, .root = gesture.root }, impacts);
}

void Room::step(int root, Impacts& impacts)
{
    if (settings.sweep)
        state.phase = std::fmod(state.phase + roomStep * settings.rate, 1.0);
    const double before = state.order, now = observe(settings, state, settings.probe).order;
    const bool isFirst = !state.valid;
    state.order = now;
    state.valid = true;
    // After a reset there is no earlier order to compare with, so the first step only records one.
    // Otherwise the jump from 0 could sound a fringe that nothing moved across.
    if (isFirst || now == before)
        return;

    const struct { double firstOrder; int note; Contact contact; } fringes[] = {
        { settings.dark ? 0.5 : 0.0, 72, Contact::michelsonBright },
        { settings.dark ? 0.0 : 0.5, 54, Contact::michelsonDark },
    };
    for (const auto& [firstOrder, note, contact] : fringes)
    {
        const std::optional<double> fringe = passedFringe(before, now, firstOrder);
        // The visibility is taken at the fringe itself, not where the step ends. A fringe that was
        // not passed gets 0 and so fails the same test as one that is too faint.
        const float visibility = fringe ? (float) visibilityOf(settings, *fringe) : 0.0f;
        if (visibility >= faintest)
            sound(2.5f * visibility + 2.7f, root + note + (now > before ? 0 : 2), contact, impacts);
    }
}

void Room::sound(float strength, int note, Contact contact, Impacts& impacts) const
{
    impacts.add({ .position = { 3.7f * settings.probe.x, 2.6f * settings.probe.y }, .energy = strength, .speed = strength,
                  .note = note, .contact = contact });
}

Reading Room::measure() const
{
    const Light light = observe(settings, state, settings.probe);
    return { .value = 100.0 * light.intensity, .pitch = 0.92 * light.intensity + 0.08, .level = light.intensity,
             .brightness = light.visibility, .pan = 0.25 * settings.probe.x };
}

void Room::archive(Archive& archive)
{
    archive.fraction(state.phase);
    // With the parameters at their limits the order reaches about 46.6: 14 from the rings in a
    // corner of the screen, and 32.6 from 6.2 µm at 380 nm.
    archive.within(state.order, -50.0, 50.0);
    archive(state.valid);
}
} // namespace kelmo::michelson
