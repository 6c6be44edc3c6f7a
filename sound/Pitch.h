// Where something happens decides the note: left is low, right is two octaves higher, in the scale or the held chord.
#pragma once

#include "common/Events.h"
#include "common/SharedChoices.h"
#include "sound/Keys.h"

#include <array>
#include <cstdint>

namespace kelmo
{
struct Scale
{
    int size;                      // degrees per octave
    std::array<int, 12> degrees;   // semitones above the root
};
inline constexpr Scale scales[] = {
    { 5, { 0, 2, 4, 7, 9 } },
    { 5, { 0, 3, 5, 7, 10 } },
    { 7, { 0, 2, 3, 5, 7, 9, 10 } },
    { 7, { 0, 2, 4, 5, 7, 9, 11 } },
    { 12, { 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11 } },
};
static_assert(std::size(scales) == std::size(scaleNames));

// The events of the water surface: they have their own loudness, and sink in pitch towards the bottom of the tank.
constexpr bool isWaveEvent(Contact contact) noexcept
{
    return (contact >= Contact::drop && contact <= Contact::cancel) || contact == Contact::pickupCrest
           || contact == Contact::grainSettled || contact == Contact::pickupCrestC || contact == Contact::pickupCrestD;
}

double hertzOf(int note) noexcept;   // in equal temperament

// The note that an event asks for by itself; one that comes from the position may lie outside 0 to 127.
int noteOf(const Impact& impact, const Scale& scale, int root) noexcept;

// Sets of pitch classes: bit k stands for k semitones above C.
std::uint32_t classesOf(const Scale& scale, int root) noexcept;
std::uint32_t classesOf(const HeldInputNotes& held) noexcept;   // empty while no key is held

namespace workshopSound
{
// The nearest note of the set, the lower one of two equally near; the note itself for an empty set.
int nearestNote(int note, std::uint32_t classes) noexcept;
} // namespace workshopSound
} // namespace kelmo
