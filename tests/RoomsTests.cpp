// What holds for every room of the Experiments page, whoever wrote it: one loop over the list.
#include "tests/support/Allocations.h"
#include "workshop/Rooms.h"
#include "workshop/Workshop.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <random>
#include <vector>

namespace kelmo
{
namespace
{
constexpr double sampleRate = 48000.0;

// The test parameter is a WorkshopMode as an integer. The instantiation at the end hands in 0 up
// to roomCount - 1, so each test below runs once per room and the cast in mode() stays within the
// list.
class EveryRoom : public testing::TestWithParam<int>
{
protected:
    WorkshopMode mode() const { return (WorkshopMode) GetParam(); }
};

// A room of its own workshop, with a player who sets, presses and drags at random.
struct Player
{
    // The order matters: the initial values of the card go into parameters first, configure passes
    // them to the workshop, and reset then starts the room from them. The seed feeds nothing but
    // the random choices. Reserving the events here keeps take() from allocating later, while
    // play() is being watched for allocations.
    Player(WorkshopMode room, unsigned seed) : mode(room), chance(seed)
    {
        for (const ParameterRow& row : cardOf(room).parameters)
            setParameter(row, row.values.initial);
        workshop->configure(parameters, mode);
        workshop->reset();
        events.reserve(100000);
    }

    void play(double seconds)
    {
        // The time is cut into 20 equal stretches, each opened by at most one action. For
        // play(1.0) that is 20 times 2400 samples, for play(0.5) 20 times 1200.
        for (int action = 0; action < 20; ++action)
        {
            switch (among(4))
            {
                case 0: setSomething(); break;
                // Arguments in braces are evaluated from left to right, so the same seed draws the
                // same key, strength and last number in the same order. With ordinary call
                // arguments the order would be up to the compiler, and playsTheSameAgain relies on
                // it.
                case 1: take(workshop->press({ among(128), share(), among(12) })); break;
                case 2: take(workshop->gesture({ gestureCode(), place(), place(), true, among(12) })); break;
                // One draw in four does nothing, so the room also runs on undisturbed for a
                // stretch.
                default: break;
            }
            for (int sample = 0; sample < (int) (seconds * sampleRate / 20.0); ++sample)
                advance();
        }
    }

    // Gives 0 to count - 1. The count must be above zero, as it is the divisor.
    int among(int count) { return (int) (chance() % (unsigned) count); }
    // Gives thousandths from 0.001 to 1.0, so zero is not among them and a random press has some
    // strength.
    float share() { return (float) (chance() % 1000u + 1u) / 1000.0f; }
    Vec place() { return { 10.0f * share() - 5.0f, 6.0f * share() - 3.0f }; }
    // Codes run from 0 to 161, and the reset gesture is replaced by the main one, so that a random
    // gesture does not put the room back to its start.
    int gestureCode()
    {
        const int code = among(162);
        return code == resetGesture ? mainGesture : code;
    }

    void setSomething()
    {
        const auto rows = cardOf(mode).parameters;
        const ParameterRow& row = rows[(std::size_t) among((int) rows.size())];
        const auto& [kind, minimum, maximum, step, initial, skew, labels, unit] = row.values;
        // Snaps a random point of the range to the grid of steps that begins at the minimum. With
        // a range of 0 to 10, a step of 0.5 and a share of 0.33 the quotient 6.6 rounds to 7,
        // which gives 3.5.
        setParameter(row, minimum + std::round(share() * (maximum - minimum) / step) * step);
        workshop->configure(parameters, mode);
    }
    // Finds the place of a row by its id: single parameters lie at their own index, those of the
    // probes behind them from cached::probes on. An id in neither table changes nothing. The
    // workshop learns of the value at the next configure.
    void setParameter(const ParameterRow& row, float value)
    {
        for (std::size_t i = 0; i < std::size(singleParameters); ++i)
            if (singleParameters[i] == row.id)
                parameters.values[i] = value;
        for (std::size_t i = 0; i < std::size(probeParameters); ++i)
            if (probeParameters[i] == row.id)
                parameters.values[cached::probes + i] = value;
    }

    // One sample of the loop: settings are read again whenever countSample says they are due, then
    // the mechanics move, and the sound is taken last from the state that the same tick has
    // produced.
    void advance()
    {
        const Tick tick { .seconds = 1.0 / sampleRate, .steps = roomStepsPerSecond / sampleRate, .timeScale = 1.0f,
                          .root = 0, .clock = {}, .running = true, .audible = true };
        if (workshop->countSample(tick.seconds))
            workshop->configure(parameters, mode);
        take(workshop->advance(tick));
        const Stereo sound = workshop->sound(tick);
        // A NaN compares as false and would leave loudest as it was, so this maximum cannot reveal
        // one. That is what isFinite is for; once false, it stays false.
        loudest = std::max({ loudest, std::abs(sound.left), std::abs(sound.right) });
        isFinite &= std::isfinite(sound.left) && std::isfinite(sound.right);
    }
    void take(const Impacts& impacts)
    {
        const auto read = [this](CachedParameter parameter) { return parameters.value(parameter); };
        for (const Impact& impact : impacts)
        {
            // The part of the card is looked up with the parameters as they are now, because a
            // setting can decide which contacts the room makes.
            isOwn &= partOf(cardOf(mode), read).makes(impact.contact);
            // Events beyond the reserved capacity are dropped. Growing the vector would allocate
            // and be counted against the room.
            if (events.size() < events.capacity())
                events.push_back(impact);
        }
    }

    WorkshopMode mode;
    std::minstd_rand chance;
    std::unique_ptr<Workshop> workshop = std::make_unique<Workshop>();
    Parameters parameters;
    std::vector<Impact> events;
    float loudest = 0.0f;
    bool isFinite = true;
    bool isOwn = true;                     // every event belongs to the room
};

// Serves for writing and for reading: a default Archive collects the state, one built from stored
// data gives it back. Both directions go through the same three calls in the same order.
void archiveAll(Workshop& workshop, Archive& archive)
{
    workshop.archiveFirstRooms(archive);
    workshop.archiveLaterMechanics(archive);
    workshop.archiveOtherRooms(archive);
}

// Compares exactly, without a tolerance, since a repeated performance has to agree to the last
// bit.
bool isSame(const Impact& a, const Impact& b)
{
    return a.position == b.position && a.energy == b.energy && a.speed == b.speed && a.note == b.note
           && a.contact == b.contact;
}
} // namespace

// What a key has begun must not end when a host's curve does.
TEST_P(EveryRoom, saysThatItStartsAnewWithASmallChange)
{
    const auto rooms = std::make_unique<Rooms>();
    Player player(mode(), 1);
    const bool startsAnew = ask(*rooms, mode(), [&](auto& room)
    {
        // Sets one parameter and reports whether the room asks for a new start. The reset follows
        // such an answer as it would in use, so the next value meets a room that is ready again.
        const auto startsWith = [&](const ParameterRow& row, float value)
        {
            player.setParameter(row, value);
            const bool isNew = room.configure(player.parameters, { .pictureDue = true });
            if (isNew)
                room.reset();
            return isNew;
        };
        Impacts impacts;
        // The room is entered with its initial values and given a key before anything changes, so
        // there is something sounding that a restart would cut off.
        room.configure(player.parameters, { .entered = true });
        room.press({ 60, 1.0f, 0 }, impacts);
        return std::ranges::any_of(cardOf(mode()).parameters, [&](const ParameterRow& row)
        {
            const auto& [kind, minimum, maximum, step, initial, skew, labels, unit] = row.values;
            // Moves the value by less than half a step and back, for example from 1.0 to 1.03 and
            // again to 1.0 with a step of 0.1. Just the answer to the way back counts, and just
            // for rows that are numbers; the other kinds are still set, because the call stands
            // before the test of the kind.
            startsWith(row, initial + 0.3f * step);
            return startsWith(row, initial) && kind == ParameterKind::number;
        });
    });
    // An implication: a room that restarts here must say so on its card, while a card may say so
    // without a restart being seen here.
    EXPECT_TRUE(cardOf(mode()).startsAnew || !startsAnew);
}

// Ten players, each for a second.
TEST_P(EveryRoom, staysFiniteAndTakesNoMemoryWhateverOneDoes)
{
    for (unsigned seed = 1; seed <= 10; ++seed)
    {
        Player player(mode(), seed);
        // The player is built outside the measured call, so what its constructor allocates is not
        // counted.
        EXPECT_EQ(allocationsOf([&] { player.play(1.0); }), 0) << seed;
        EXPECT_TRUE(player.isFinite) << seed;
        EXPECT_TRUE(player.isOwn) << seed;
        EXPECT_LT(player.loudest, 4.0f) << seed;
        for (const Impact& event : player.events)
        {
            ASSERT_TRUE(std::isfinite(event.position.x) && std::isfinite(event.position.y) && std::isfinite(event.speed))
                << seed << " " << eventControls[(int) event.contact].name;
            // A NaN fails both comparisons, so the energy needs no separate check for being
            // finite.
            ASSERT_TRUE(event.energy >= 0.0f && event.energy < 1000.0f) << seed << " " << event.energy;
            ASSERT_TRUE(event.note >= -1 && event.note <= 127 + 12) << seed << " " << event.note;
        }
    }
}

TEST_P(EveryRoom, playsTheSameAgain)
{
    Player first(mode(), 5), second(mode(), 5);
    first.play(1.0);
    second.play(1.0);
    // The sizes are compared first and end the test if they differ, because std::equal below reads
    // as many events from the second player as the first one has.
    ASSERT_EQ(first.events.size(), second.events.size());
    EXPECT_TRUE(std::equal(first.events.begin(), first.events.end(), second.events.begin(), isSame));
}

TEST_P(EveryRoom, comesBackFromATake)
{
    for (unsigned seed = 1; seed <= 10; ++seed)
    {
        // The second player has not played, so whatever it shares with the first afterwards has
        // come through the parameters and the archive.
        Player player(mode(), seed), other(mode(), seed + 100);
        player.play(0.5);
        Archive kept;
        archiveAll(*player.workshop, kept);
        EXPECT_TRUE(kept.ok) << seed << ": a state that a room can reach must be storable";

        other.parameters = player.parameters;
        other.workshop->configure(other.parameters, mode());
        // Two archives: the first reads what was kept, the second is empty and collects the state
        // of the other workshop once it has been restored.
        Archive stored(kept.written(), Archive::currentVersion), again;
        archiveAll(*other.workshop, stored);
        EXPECT_TRUE(stored.isComplete()) << seed;
        archiveAll(*other.workshop, again);
        // Writing the restored state must give the same data again. A value that is written but
        // not read back shows up here as soon as it differs from that of a fresh room.
        EXPECT_TRUE(std::ranges::equal(kept.written(), again.written())) << seed;
    }
}

// Its parameters can have chosen the room long before anyone came in.
TEST_P(EveryRoom, playsInATakeFromBeforeTheFirstVisit)
{
    Player visitor(mode(), 1), take(mode(), 1);
    const int room = GetParam();
    std::vector<float>& values = take.parameters.values;
    // A science room has a switch of its own. The others are a number in one of two parameters:
    // room 2 is workshopMode 2, while room 3 is workshopExtended 1, as the second count begins
    // anew after the first three.
    if (room >= firstScienceRoom)
        values[cached::roomSwitches + (std::size_t) (room - firstScienceRoom)] = 1.0f;
    else
        values[cachedPlaceOf(room < 3 ? "workshopMode" : "workshopExtended")] = (float) (room < 3 ? room : room - 2);
    for (Player* const player : { &visitor, &take })
    {
        *player->workshop = Workshop();
        // Just the take is restored from its parameters, and before the first configure. The
        // visitor comes to the room through configure alone, and both must then sound alike for a
        // second without any action.
        if (player == &take)
            player->workshop->restore(take.parameters);
        player->workshop->configure(player->parameters, mode());
        for (int sample = 0; sample < (int) sampleRate; ++sample)
            player->advance();
    }
    EXPECT_TRUE(std::ranges::equal(visitor.events, take.events, isSame));
    EXPECT_EQ(visitor.workshop->measure().value, take.workshop->measure().value);
}

// The empty first argument leaves the suite without a prefix. GoogleTest wants names that are
// unique and made of letters, digits or underscores, so spaces and signs are taken out of the
// titles: "Two Words 2" would become TwoWords2.
INSTANTIATE_TEST_SUITE_P(, EveryRoom, testing::Range(0, (int) roomCount), [](const auto& room)
{
    std::string name;
    // The cast to unsigned char is needed because isalnum is undefined for negative values, which
    // a char outside ASCII can have.
    for (const char letter : std::string(roomCards[(std::size_t) room.param].title))
        if (std::isalnum((unsigned char) letter))
            name += letter;
    return name;
});
} // namespace kelmo
