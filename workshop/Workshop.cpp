// The workshop asks the open room, and a room answers only what it has.
#include "workshop/Workshop.h"

#include "workshop/Rooms.h"

namespace kelmo
{
namespace
{
constexpr double picturesPerSecond = 60.0;
constexpr int mostAnswers = 24;    // events of one key or gesture that sound

// A few rooms go on where they were when the player comes back.
template <typename Room> constexpr bool restartsOnEntry = !requires { Room::goesOn; };
} // namespace

// The header only declares this, so that whoever includes it need not compile every room.
struct Workshop::AllRooms
{
    Rooms all;
};

Workshop::Workshop() : rooms(std::make_unique<AllRooms>()) {}
// Stands here because the unique_ptr can delete AllRooms only where that type is complete.
Workshop::~Workshop() = default;
Workshop::Workshop(const Workshop& other) : Workshop() { *this = other; }

// Copies into the rooms that are already there. `events` stays behind, as every call that fills it
// empties it first.
Workshop& Workshop::operator=(const Workshop& other)
{
    *rooms = *other.rooms;
    tone = other.tone;
    openRoom = other.openRoom;
    silenced = other.silenced;
    pictureClock = other.pictureClock;
    pictureDue = other.pictureDue;
    return *this;
}

void Workshop::configure(const Parameters& parameters, WorkshopMode chosen)
{
    // Taken before the next lines overwrite all three members: a change of room or an earlier
    // silence() counts as entering.
    const Pass pass { .entered = chosen != openRoom || silenced, .pictureDue = pictureDue };
    openRoom = chosen;
    silenced = pictureDue = false;
    ask(rooms->all, openRoom, [&](auto& room)
    {
        using Room = std::remove_reference_t<decltype(room)>;
        // Settings come first, so that a reset starts from the new ones.
        const bool anew = room.configure(parameters, pass);
        if (anew || (pass.entered && restartsOnEntry<Room>))
            room.reset();
    });
}

void Workshop::reset()
{
    // Those that go on when the player comes back start anew, too, whichever room is open.
    forEachRoom(rooms->all, [](auto& room)
    {
        // The two passes exclude each other, so no room is reset twice. A closed room without
        // goesOn is left alone: configure() resets it when it is entered.
        if constexpr (!restartsOnEntry<std::remove_reference_t<decltype(room)>>)
            room.reset();
    });
    ask(rooms->all, openRoom, [](auto& room)
    {
        if constexpr (restartsOnEntry<std::remove_reference_t<decltype(room)>>)
            room.reset();
    });
    pictureClock = 0.0;
    pictureDue = true;
}

// The rooms keep their state for now; the flag makes the next configure() reset the open one,
// unless it has goesOn.
void Workshop::silence() noexcept
{
    tone = {};
    silenced = true;
}

bool Workshop::countSample(double seconds) noexcept
{
    // Counts in pictures: at 48000 samples a second each call adds 0.00125, so about every 800th
    // returns true.
    pictureClock += picturesPerSecond * seconds;
    if (pictureClock < 1.0)
        return false;
    // The remainder is kept, or the rate would fall behind where a picture is no whole number of
    // samples.
    pictureClock -= 1.0;
    // An assignment: the flag also waits for the next configure(), which hands it to the room.
    return pictureDue = true;
}

// The callable writes to `events` itself, so the limit can only be applied after the call: of 30
// events the first 24 remain. advance() has no such limit.
template <typename Trigger> const Impacts& Workshop::trigger(Trigger pull)
{
    events.count = 0;
    ask(rooms->all, openRoom, pull);
    events.count = std::min(events.count, mostAnswers);
    return events;
}

const Impacts& Workshop::press(const Key& key)
{
    return trigger([&](auto& room) { room.press(key, events); });
}

const Impacts& Workshop::gesture(const Gesture& gesture)
{
    // This resets more than the open room, so it is handled here and kept from the room below.
    // trigger() still runs, to return an empty list instead of the previous one.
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
        using Room = std::remove_reference_t<decltype(room)>;
        // For a room without a launchAction, or with another kind, the list stays empty.
        if constexpr (requires { Room::launchAction; })
            if (kind == Room::launchAction)
                room.launch(gesture, events);
    });
}

const Impacts& Workshop::advance(const Tick& tick)
{
    events.count = 0;
    ask(rooms->all, openRoom, [&](auto& room) { advanceRoom(room, tick, events); });
    return events;
}

Stereo Workshop::sound(const Tick& tick)
{
    return ask(rooms->all, openRoom, [&](auto& room)
    {
        // Both branches return a Stereo because ask() takes one answer type, that of the first
        // room, for its whole table.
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
        // The card decides while compiling, so a room whose card names no observable needs no
        // measure().
        if constexpr (std::remove_reference_t<decltype(room)>::card.observable.name != nullptr)
            return room.measure();
        else
            return Reading {};
    });
}

// The first three rooms have no blocks of their own: here, their values come in the order in which they were built.
void Workshop::archiveFirstRooms(Archive& archive)
{
    double& flash = std::get<optics::Room>(rooms->all).clock;
    rhythm::State& rings = std::get<rhythm::Room>(rooms->all).state;
    mechanics::State& parts = std::get<mechanics::Room>(rooms->all).state;
    double stepPhase = ask(rooms->all, openRoom, [](auto& room)
    {
        if constexpr (requires { room.clock.phase; })
            return room.clock.phase;
        else
            return 0.0;
    });
    double followedPosition = rings.position;    // where the rings were when they last followed the host

    // The same calls write and read, so their order is the format: a value moved or added here
    // would shift all that follow in older takes.
    archive(flash, rings.position, followedPosition);
    archive.fraction(parts.phase);
    archive.fraction(stepPhase);
    archive.within(parts.heldPendulum, -1, 3);
    archive(rings.synced, parts.penHeld);
    archive.fraction(pictureClock);
    // All angles, then all rates: joining the two loops would change the format.
    for (mechanics::Swing& pendulum : parts.pendulums)
        archive(pendulum.angle);
    for (mechanics::Swing& pendulum : parts.pendulums)
        archive(pendulum.rate);
    archive(rings.lastHits, rings.lastAlignment);
    // What follows alters the rooms, which writing a take must not do.
    if (!archive.isReading())
        return;

    flash = std::clamp(flash, optics::Room::flash, optics::Room::longestFlash);
    // From version 6 on archiveLaterMechanics() reads hostPosition itself, so it has to run after
    // this.
    rings.hostPosition = followedPosition;
    // Which room is open is known only in restore(), so every room with such a clock gets the one
    // stored phase.
    forEachRoom(rooms->all, [stepPhase](auto& room)
    {
        if constexpr (requires { room.clock.phase; })
            room.clock.phase = stepPhase;
    });
}

void Workshop::archiveLaterMechanics(Archive& archive)
{
    mechanics::State& parts = std::get<mechanics::Room>(rooms->all).state;
    auto& [one, two, three] = parts.links;
    if (archive.version >= 5)
    {
        archive(one.angle, two.angle, one.rate, two.rate);
        // Version 5 stored two links, 0 and 1; the third came with version 6.
        archive.within(parts.heldLink, -1, archive.version == 5 ? 1 : 2);
    }
    if (archive.version >= 6)
        archive(three.angle, three.rate, parts.arm.angle, parts.arm.rate, parts.armHeld,
                std::get<rhythm::Room>(rooms->all).state.hostPosition);
}

void Workshop::archiveOtherRooms(Archive& archive)
{
    // Version 16 reaches 5 rooms: those at 3 and 4 are read, and from 5 on they keep what they
    // have. Version 13 reaches 3, so none is read here.
    const std::size_t storedRooms = reachOf(archive.version).rooms;
    forEachRoom(rooms->all, [&](auto& room)
    {
        constexpr WorkshopMode mode = modeOf<std::remove_reference_t<decltype(room)>>;
        if constexpr (mode > modeOf<mechanics::Room>)
            if ((std::size_t) mode < storedRooms)
                room.archive(archive);
    });
}

// Of what still glides towards a setting, nothing is stored: it arrives. That is why a recording, too, begins with this.
// The rooms that start anew when the player enters them need nothing.
void Workshop::restore(const Parameters& parameters)
{
    openRoom = chosenRoom([&](CachedParameter parameter) { return parameters.value(parameter); });
    // Otherwise the next configure() would take the room as entered and could reset what was just
    // read.
    silenced = false;
    pictureDue = true;                                       // as in a take that was reopened
    tone.reading.gain = std::min(tone.reading.gain, LiveTone::loudestInTake);
    tone.level = std::min(tone.level, LiveTone::loudestInTake);
    constexpr Pass pass { .restored = true, .pictureDue = true };
    forEachRoom(rooms->all, [&](auto& room)
    {
        using Room = std::remove_reference_t<decltype(room)>;
        // The answer of configure() is left unused on purpose: a reset would discard the restored
        // state.
        if (modeOf<Room> == openRoom || !restartsOnEntry<Room>)
            room.configure(parameters, pass);
    });
}

void Workshop::show(RoomPicture& picture, const Tick& tick) const
{
    // A const unique_ptr still gives access to changeable rooms; as_const makes the compiler
    // refuse a picture() that alters one.
    ask(std::as_const(rooms->all), openRoom, [&](const auto& room)
    {
        if constexpr (requires { room.picture(tick); })
            picture.fill(openRoom, [&] { return room.picture(tick); });
        else
            picture.fill(openRoom, [&] { return room.picture(); });
    });
}
} // namespace kelmo
