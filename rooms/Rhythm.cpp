#include "rooms/Rhythm.h"

#include "common/Turn.h"

#include <cmath>
#include <optional>
#include <utility>

namespace kelmo::rhythm
{
namespace
{
constexpr double hair = 1.0e-10;           // pulses: a sum of many strides may fall this short of the whole number
constexpr int mostNotes = 24;              // of one moment
constexpr double together = 0.012;         // seconds between strikes that still count as one

void strike(Impacts& impacts, Vec place, float energy, int note, Contact contact = Contact::rhythmStep)
{
    if (impacts.count < mostNotes)
        impacts.add({ .position = place, .energy = energy, .speed = std::sqrt(energy), .note = note, .contact = contact });
}
} // namespace

Vec onRing(int ring, double turns)
{
    const double angle = fullTurn * (turns - 0.25);
    return { radii[ring] * (float) std::cos(angle), radii[ring] * (float) std::sin(angle) };
}

int Settings::pulses(int ring) const noexcept
{
    constexpr int claveRings[] = { 16, 8, 2 };
    switch (pattern)
    {
        case Pattern::clave:  return claveRings[ring];
        case Pattern::melody: return 1;
        default:              return rings[(std::size_t) ring].division;
    }
}

bool Settings::sounds(int ring, int pulse) const noexcept
{
    if (pattern == Pattern::clave)
        return ring == 0 ? (clave >> pulse & 1) != 0 : ring == 1 || pulse % 2 == 0;
    if (pattern != Pattern::euclidean)
        return true;
    const Ring& its = rings[(std::size_t) ring];
    const int sounding = std::min(its.hits, its.division);
    return pulse * sounding % its.division < sounding;     // as evenly spread as whole pulses allow
}

int Settings::beadNote(int ring, int bead) const noexcept
{
    const Ring& its = rings[(std::size_t) ring];
    const int own = its.beadNotes[(std::size_t) bead];
    return pattern == Pattern::melody && own > 0 ? own : its.note;
}

bool Room::configure(const Parameters& p, const Pass& pass)
{
    constexpr CachedParameter beads[] = { "rhythmBeadsA", "rhythmBeadsB", "rhythmBeadsC" };
    const int other = p.whole("rhythmExtended");
    settings.pattern = (Pattern) (other >= 1 ? other + 2 : p.whole("rhythmStyle"));
    std::size_t place = cached::rhythmVoices;
    for (std::size_t i = 0; i < settings.rings.size(); ++i)
    {
        Ring& ring = settings.rings[i];
        ring.division = std::max(p.whole(place++), 1);
        ring.note = p.whole(place++);
        ring.phase = p.value(place++);
        if (pass.entered || pass.restored)
            furthest[i] = ring.phase;
        ring.hits = p.whole(place++);
        ring.beads = p.whole(beads[i]);
        for (std::int32_t& note : ring.beadNotes)
            note = p.whole(place++);
    }
    settings.hands = p.whole("rhythmBaseMask");
    settings.clave = p.whole("rhythmClave");
    settings.bars = p.whole("rhythmBars");
    settings.beadLimit = p.whole("rhythmBeadLimit");
    settings.bpm = p.value("rhythmBpm");
    settings.drift = p.value("rhythmDrift");
    settings.sync = p.isOn("rhythmSync");
    return false;
}

double Room::handOf(int ring) const noexcept
{
    return fraction(settings.rings[(std::size_t) ring].phase + state.position * settings.speed(ring));
}

// A key strikes where the hand of its ring is.
void Room::press(const Key& key, Impacts& impacts)
{
    const int ring = key.note % 3;
    state.lastHits[(std::size_t) ring] = state.position;
    strike(impacts, onRing(ring, handOf(ring)), 9.0f * key.velocity * key.velocity + 0.75f, key.note);
}

void Room::advance(const Tick& tick, Impacts& impacts)
{
    const Stride stride = move(tick);
    if (stride.length == 0.0)
        return;
    int hits = 0;
    for (int ring = 0; ring < 3; ++ring)
        hits += strikeRing(ring, stride.from, impacts);
    if (hits > 0)
        align(stride.length * together / tick.seconds, tick.root, impacts);
}

// One sample on. The rings stand still while a host that they follow does.
Room::Stride Room::move(const Tick& tick)
{
    const HostClock& host = tick.clock;
    const double before = state.position;
    const bool followed = std::exchange(state.synced, settings.sync && host.quarterNotesPerSample > 0.0);
    if (!settings.sync)
    {
        const double length = settings.bpm * (double) tick.timeScale * tick.seconds / (settings.bars * 4.0 * 60.0);
        state.position += length;
        return { before, length };
    }
    if (!state.synced)
        return {};

    const double turn = host.quarterNotesPerBar * settings.bars;       // quarter notes
    const double speed = host.quarterNotesPerSample / turn;
    const double position = host.barPosition / settings.bars + (host.ppqPosition - host.lastBarStartPpq) / turn;
    const double length = speed * tick.timeScale;
    const double jump = position - std::exchange(state.hostPosition, position) - speed;
    if (followed && std::abs(jump) < 0.00002)
    {
        state.position += length;
        return { before, length };
    }
    // What sounded before a jump of the song cannot meet what sounds after it, nor has a hand passed anything there.
    state = { .position = position * tick.timeScale, .hostPosition = position, .synced = true };
    std::ranges::transform(settings.rings, furthest.begin(), &Ring::phase);
    return { state.position - length, length };
}

// How often it struck since the position before: by its hand, and by its beads as they pass the pulses.
int Room::strikeRing(int ring, double before, Impacts& impacts)
{
    const Ring& its = settings.rings[(std::size_t) ring];
    const int pulses = settings.pulses(ring);
    const double speed = settings.speed(ring);

    // A host or a fader may turn the ring, too. Its hand still strikes each pulse once, also one that it is turned back
    // over. Where it leaps by half a pulse or half a bead's place, it passes none.
    double& phase = furthest[(std::size_t) ring];
    if (std::abs(its.phase - phase) * std::max(pulses, 16) > 0.5)
        phase = its.phase;
    const double from = (before * speed + phase) * pulses, to = (state.position * speed + its.phase) * pulses;
    phase = std::max((double) its.phase, phase - (state.position - before) * speed);

    // The pulse that whoever runs so many pulses ahead of the hand has just come to, if one sounds there.
    const auto reached = [&](double ahead) -> std::optional<int>
    {
        const double count = std::floor(to + ahead + hair);
        if (!(count > std::floor(from + ahead + hair)))
            return {};
        const auto pulse = (int) (count - std::floor(count / pulses) * pulses + 0.01);
        return settings.sounds(ring, pulse) ? std::optional(pulse) : std::nullopt;
    };
    const auto place = [&](int pulse) { return onRing(ring, (double) pulse / pulses); };

    const std::optional<int> hand = settings.hasHand(ring) ? reached(0.0) : std::nullopt;
    int hits = hand ? 1 : 0;
    if (hand)
        strike(impacts, place(*hand), *hand == 0 ? 8.0f : 4.5f, settings.beadNote(ring, 0));
    for (int bead = 0; bead < 16; ++bead)
        if ((its.beads >> bead & 1) != 0)
            if (const auto pulse = reached(pulses * bead / 16.0); pulse && pulse != hand)
            {
                strike(impacts, place(*pulse), 3.8f, settings.beadNote(ring, bead));
                ++hits;
            }
    if (hits > 0)
        state.lastHits[(std::size_t) ring] = state.position;
    return hits;
}

// Rings that strike together are heard as one more note.
void Room::align(double window, int root, Impacts& impacts)
{
    const auto isFresh = [&](double hit) { return hit <= state.position && state.position - hit <= window; };
    if (state.position - state.lastAlignment <= window || std::ranges::count_if(state.lastHits, isFresh) < 2)
        return;
    strike(impacts, {}, 7.0f, root + 48, Contact::rhythmAlign);
    state.lastAlignment = state.position;
}

Reading Room::measure() const
{
    const int pulses = settings.pulses(0);
    const double rate = pulses * (settings.bpm / 60.0) / (4.0 * settings.bars);      // hertz
    double ringing = 0.0;                  // of the last stroke
    if (settings.hasHand(0))
    {
        const double count = handOf(0) * pulses;
        ringing = settings.sounds(0, (int) count) ? std::exp(-8.0 * fraction(count)) : 0.0;
    }
    return { .value = rate, .pitch = std::log1p(rate) / 3.0, .level = ringing, .brightness = 3.0 * settings.drift,
             .pan = -0.38 };
}

Picture Room::picture() const
{
    return { settings, { (float) handOf(0), (float) handOf(1), (float) handOf(2) } };
}
} // namespace kelmo::rhythm
