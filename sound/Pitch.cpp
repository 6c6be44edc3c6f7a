// Where something happens decides the note: left is low, right is two octaves higher, in the scale or the held chord.
#include "sound/Pitch.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
// An event becomes a MIDI note in noteOf, which adds octaves for its role and contact to either
// the note it brings or a scale degree found from its horizontal position. Scales and held keys
// can be folded into twelve-bit sets by classesOf, and nearestNote searches such a set around a
// given note. Nothing here keeps state, so the order of calls does not matter.
constexpr int octaveOfRole(int role) noexcept
{
    constexpr int shifts[] = { 0, -12, 12, 0, 12 };   // normal, bass, treble, collision only, treble with arpeggio
    return role >= 0 && role < (int) std::size(shifts) ? shifts[role] : 0;
}

int degreeAt(const Impact& impact, const Scale& scale) noexcept
{
    const float across = impact.position.x / 10.0f + 0.5f;
    // The cap keeps the right edge inside the second octave: with five degrees, 9.999 becomes
    // degree 9, not 10.
    const float share = across > 0.0f ? std::min(across, 0.9999f) : 0.0f;   // also for a position that is not a number
    const auto size = (float) scale.size;
    // The step is in semitones and is scaled to degrees: 12 in a scale of seven moves by 7.
    return (int) (2.0f * size * share) + (int) std::nearbyint(size * (float) impact.step / 12.0f);
}
} // namespace

double hertzOf(int note) noexcept { return 440.0 * std::exp2((note - 69) / 12.0); }

int noteOf(const Impact& impact, const Scale& scale, int root) noexcept
{
    const bool raised = impact.contact == Contact::sphere || impact.contact == Contact::split;
    const int shift = octaveOfRole(impact.role) + (raised ? 12 : 0);
    if (impact.note >= 0)
        return std::clamp(shift + impact.note + impact.step, 0, 127);

    const int degree = degreeAt(impact, scale);
    // The remainder of a negative degree is negative, so it is lifted first: -1 of five becomes
    // degree 4, one octave down.
    const int inOctave = (degree % scale.size + scale.size) % scale.size;
    const int octave = (degree - inOctave) / scale.size;
    // The middle of the tank in a scale of five is degree 5, so with root 0 and no shift the note
    // is 12 + 48 = 60.
    return shift + 12 * octave + root + scale.degrees[(std::size_t) inOctave] + 48;
}

std::uint32_t classesOf(const Scale& scale, int root) noexcept
{
    std::uint32_t classes = 0;
    for (int i = 0; i < scale.size; ++i)
        classes |= 1u << ((scale.degrees[(std::size_t) i] + root) % 12);
    return classes;
}

std::uint32_t classesOf(const HeldInputNotes& held) noexcept
{
    std::uint32_t classes = 0;
    for (std::size_t note = 0; note < held.size(); ++note)
        if (held[note] != 0)
            classes |= 1u << (note % 12);
    return classes;
}

int workshopSound::nearestNote(int note, std::uint32_t classes) noexcept
{
    const int start = std::clamp(note, 0, 127);
    const auto fits = [classes](int candidate)
    {
        // The range is checked first, since a negative candidate would give a negative shift.
        return candidate >= 0 && candidate <= 127 && (classes >> (candidate % 12) & 1u) != 0;
    };
    // Eleven steps are enough to meet any class, even from note 0, where only the upward side
    // counts.
    for (int distance = 0; distance < 12; ++distance)
        for (const int candidate : { start - distance, start + distance })
            if (fits(candidate))
                return candidate;
    return start;
}
} // namespace kelmo
