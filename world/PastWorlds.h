// The last six seconds of the Particle Lab, for the player to run backwards through.
#pragma once

#include "world/World.h"

#include <array>
#include <cstdint>
#include <memory>
#include <vector>

namespace kelmo
{
// Copies share their worlds, so that a take can begin and end within a block: to copy 360 of 14 KB would take longer.
// One thread at a time may use a family of copies, but a world can be read beside it while a copy keeps it. Assigning
// takes no memory; whoever leaves his family as its last member frees it.
class PastWorlds
{
public:
    static constexpr int length = 360;

    PastWorlds();
    PastWorlds(const PastWorlds&);
    PastWorlds& operator=(const PastWorlds&) noexcept;
    ~PastWorlds();

    void clear() noexcept;
    void remember(const World&) noexcept;        // the oldest makes room
    const World* stepBack() noexcept;            // null at the oldest, which stays
    int size() const noexcept { return count; }
    const World& operator[](int slot) const noexcept;    // 0: the oldest

private:
    struct Store;
    using Place = std::uint16_t;                 // in the store

    static std::size_t wrapped(int slot) noexcept { return (std::size_t) (slot % length); }
    Place& at(int slot) noexcept { return places[wrapped(oldest + slot)]; }

    std::shared_ptr<Store> store;
    std::array<Place, length> places {};         // a ring
    int oldest = 0;
    int count = 0;
};
} // namespace kelmo
