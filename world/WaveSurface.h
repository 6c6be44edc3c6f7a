// Crests that pass under the pickups play a note, and so does sand on the plate when it comes to rest.
#pragma once

#include "world/WaveLab.h"

namespace kelmo
{
// A plain value; all zero is a surface without sand. The editor draws a copy.
struct WaveSurface
{
    static constexpr std::array<Contact, WaveLab::pickupCount> crestEvents {
        Contact::pickupCrest, Contact::pickupCrest, Contact::pickupCrestC, Contact::pickupCrestD
    };
    using Notes = std::array<std::int32_t, WaveLab::pickupCount>;     // of the crests, by pickup
    static constexpr Notes defaultNotes { 64, 76, 68, 72 };

    struct Grain
    {
        float x = 0.0f;
        float y = 0.0f;
        std::int32_t still = 0;                                       // steps spent near a still line, up to 11
    };

    std::array<Grain, 156> grains {};
    std::array<bool, WaveLab::pickupCount> crestLatched {};           // heard, and the surface has not fallen back yet
    std::array<std::int32_t, WaveLab::pickupCount> crestCooldown {};  // steps until the next crest may sound
    std::int32_t grainCount = 0;                                      // none before the first scattering
    std::int32_t settledCount = 0;
    std::int32_t settleCooldown = 0;

    void scatter() noexcept;

    // One visual step, right after the tank's own. crest: the height that counts as one.
    ExperimentEvents advance(const WaveLab&, bool plate, bool grainsOn, float crest, const Notes&) noexcept;

private:
    void detectCrest(ExperimentEvents&, const WaveLab&, std::size_t pickup, float crest, std::int32_t note) noexcept;
    void moveGrains(ExperimentEvents&, const WaveLab&) noexcept;
    static void slide(Grain&, const WaveLab&) noexcept;
    void rest(Grain&, ExperimentEvents&, const WaveLab&) noexcept;
};
} // namespace kelmo
