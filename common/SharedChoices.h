// What all labs offer alike, in words: the key and the scale, when an event sounds, and on what instrument.
#pragma once

namespace kelmo
{
inline constexpr const char* rootNames[] = { "C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B" };
inline constexpr const char* scaleNames[] = { "Major pent.", "Minor pent.", "Dorian", "Major", "Chromatic" };
inline constexpr const char* timingNames[] = {
    "Free", "Next 1/16", "Next 1/8 triplet", "Nearest 1/16", "Nearest 1/8 triplet"
};
inline constexpr const char* instrumentNames[] = {
    "Grand Piano", "Resonators", "Tuning fork", "Gong", "Plucked string", "Water drop", "Air pad"
};
} // namespace kelmo
