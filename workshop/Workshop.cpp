// The workshop asks the open room, and a room answers only what it has.
#include "workshop/Workshop.h"

#include "workshop/Rooms.h"

namespace kelmo
{
namespace
{
constexpr double picturesPerSecond = 60.0;
constexpr int mostAnswers = 24;    // events of one key or gesture that sound

template <typename Room> void restart(Room& room)
{
    if constexpr (requires { room.reset(); })
        room.reset();
}

// A few rooms go on where they were when the player comes back.
template <typename Room> constexpr bool restartsOnEntry = !requires { Room::goesOn; };
} // namespace

struct Workshop::AllRooms
{
    Rooms all;
};

Workshop::Workshop() : rooms(std::make_unique<AllRooms>()) {}
Workshop::~Workshop() = default;
Workshop::Workshop(const Workshop& other) : Workshop() { *this = other; }

Workshop& Workshop::operator=(const Workshop& other)
{
    *rooms = *other.rooms;
    tone = other.tone;
    restored = other.restored;
    openRoom = other.openRoom;
    pictureClock = other.pictureClock;
    pictureDue = other.pictureDue;
    return *this;
}

void Workshop::configure(const Parameters& parameters, WorkshopMode chosen)
{
    const Pass pass { chosen != openRoom, restored, pictureDue };
    openRoom = chosen;
    restored = pictureDue = false;
    ask(rooms->all, openRoom, [&](auto& room)
    {
        using Room = std::remove_reference_t<decltype(room)>;
        bool anew = pass.entered && restartsOnEntry<Room>;
        if constexpr (requires { room.configure(parameters, pass); })
            anew |= room.configure(parameters, pass);
        if (anew && !pass.restored)
            restart(room);
    });
}

void Workshop::reset()
{
    // Those that go on when the player comes back start anew, too, whichever room is open.
    std::apply([](auto&... room)
    {
        const auto restartIfOpen = [](auto& each)
        {
            if constexpr (!restartsOnEntry<std::remove_reference_t<decltype(each)>>)
                restart(each);
        };
        (restartIfOpen(room), ...);
    }, rooms->all);
    ask(rooms->all, openRoom, [](auto& room)
    {
        if constexpr (restartsOnEntry<std::remove_reference_t<decltype(room)>>)
            restart(room);
    });
    pictureClock = 0.0;
    pictureDue = true;
}

bool Workshop::countSample(double seconds) noexcept
{
    pictureClock += picturesPerSecond * seconds;
    if (pictureClock < 1.0)
        return false;
    pictureClock -= 1.0;
    return pictureDue = true;
}

template <typename Trigger> const Impacts& Workshop::trigger(Trigger pull)
{
    events.count = 0;
    ask(rooms->all, openRoom, pull);
    events.count = std::min(events.count, mostAnswers);
    return events;
}

const Impacts& Workshop::press(const Key& key)
{
    return trigger([&](auto& room)
    {
        if constexpr (requires { room.press(key, events); })
            room.press(key, events);
    });
}

const Impacts& Workshop::gesture(const Gesture& gesture)
{
    if (gesture.code == resetGesture)
        reset();
    return trigger([&](auto& room)
    {
        if constexpr (requires { room.gesture(gesture, events); })
            if (gesture.code != resetGesture)
                room.gesture(gesture, events);
    });
}

const Impacts& Workshop::throwInto(ActionKind kind, const Gesture& gesture)
{
    return trigger([&](auto& room)
    {
        if constexpr (requires { room.launch(gesture, events); })
            if (kind == std::remove_reference_t<decltype(room)>::launchAction)
                room.launch(gesture, events);
    });
}

const Impacts& Workshop::advance(const Tick& tick)
{
    events.count = 0;
    ask(rooms->all, openRoom, [&](auto& room)
    {
        if constexpr (requires { room.advance(tick, events); })
            room.advance(tick, events);
    });
    return events;
}

Stereo Workshop::sound(const Tick& tick)
{
    return ask(rooms->all, openRoom, [&](auto& room)
    {
        if constexpr (requires { room.sound(tick); })
            return room.sound(tick);
        else
            return Stereo {};
    });
}

Reading Workshop::measure() const
{
    return ask(rooms->all, openRoom, [](const auto& room)
    {
        if constexpr (requires { room.measure(); })
            return room.measure();
        else
            return Reading {};
    });
}

void Workshop::archive(Archive& archive)
{
    ask(rooms->all, openRoom, [&](auto& room)
    {
        if constexpr (requires { room.archive(archive); })
            room.archive(archive);
    });
}

void Workshop::show(RoomPicture& picture, const Tick& tick) const
{
    ask(std::as_const(rooms->all), openRoom, [&](const auto& room)
    {
        if constexpr (requires { room.picture(tick); })
            picture.fill(openRoom, [&] { return room.picture(tick); });
        else if constexpr (requires { room.picture(); })
            picture.fill(openRoom, [&] { return room.picture(); });
        else
            picture.mode = openRoom;
    });
}
} // namespace kelmo
