// The worlds that can be rewound to lie in one store, each with the number of those who keep it.
#include "world/PastWorlds.h"

namespace kelmo
{
struct PastWorlds::Store
{
    static constexpr std::size_t capacity = 4 * length;    // now, where the player was, and where two takes began

    Store()
    {
        worlds.reserve(capacity);    // their memory is touched when they come
        users.reserve(capacity);
        free.reserve(capacity);
    }

    Place add(const World& world) noexcept
    {
        if (free.empty())
        {
            worlds.push_back(world);
            users.push_back(1);
            return (Place) (worlds.size() - 1);
        }
        const Place place = free.back();
        free.pop_back();
        worlds[place] = world;
        users[place] = 1;
        return place;
    }
    void release(Place place) noexcept
    {
        if (--users[place] == 0)
            free.push_back(place);
    }

    std::vector<World> worlds;
    std::vector<std::uint8_t> users;
    std::vector<Place> free;
};

PastWorlds::PastWorlds() : store(std::make_shared<Store>()) {}
PastWorlds::PastWorlds(const PastWorlds& other) : store(other.store) { *this = other; }
PastWorlds::~PastWorlds() { clear(); }

PastWorlds& PastWorlds::operator=(const PastWorlds& other) noexcept
{
    if (this == &other)
        return *this;
    clear();
    store = other.store;
    places = other.places;
    oldest = other.oldest;
    count = other.count;
    for (int slot = 0; slot < count; ++slot)
        ++store->users[at(slot)];
    return *this;
}

void PastWorlds::clear() noexcept
{
    while (count > 0)
        store->release(at(--count));
}

void PastWorlds::remember(const World& world) noexcept
{
    if (count == length)
    {
        store->release(at(0));
        oldest = (oldest + 1) % length;
        --count;
    }
    at(count++) = store->add(world);
}

const World& PastWorlds::operator[](int slot) const noexcept { return store->worlds[places[wrapped(oldest + slot)]]; }

const World* PastWorlds::stepBack() noexcept
{
    if (count < 2)
        return nullptr;
    store->release(at(--count));
    return &store->worlds[at(count - 1)];
}
} // namespace kelmo
