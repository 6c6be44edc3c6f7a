// The orbits against their periods, and the gates against what the player asks of them.
#include "rooms/SolarSystem.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::solar
{
namespace
{
struct Bench : RoomBench<Room>
{
    Bench()
    {
        for (std::size_t body = 0; body < planetCount + moonCount; ++body)
            setNote(body, automaticNote);
    }
    void setNote(std::size_t body, int note)
    {
        parameters.values[cached::solarNotes + body] = (float) note;
        set("solarSpeed", 1.0f);
    }
    std::vector<double> timesOf(int note) const
    {
        std::vector<double> times;
        for (const Event& event : events)
            if (event.note == note)
                times.push_back((double) event.sample / sampleRate);
        return times;
    }
};
} // namespace

TEST(SolarSystem, EachBodySoundsOncePerTurn)
{
    constexpr struct { const char* name; int note; float sidereal; double period; int focus; } cases[] = {
        { "Mercury", 60, 0.0f, 2.1203, 4 },  { "Earth", 67, 0.0f, 3.25, 4 },
        { "Callisto", 84, 0.0f, 3.2574, 4 }, { "Triton, backwards", 79, 0.0f, 2.3819, 7 },
        { "Mercury", 60, 1.0f, 3.6654, 4 },  { "Phobos, in five steps", 74, 1.0f, 0.01328, 3 },
    };
    for (const auto& c : cases)
    {
        Bench bench;
        bench.set("solarClock", c.sidereal);
        bench.set("solarFocus", (float) c.focus);
        bench.run(std::max(2.1 * c.period, 0.5));
        const auto times = bench.timesOf(c.note);
        ASSERT_GT(times.size(), 1u) << c.name;
        const auto turns = (double) (times.size() - 1);
        EXPECT_NEAR((times.back() - times.front()) / turns, c.period, roomStep / turns + 0.00001) << c.name;
    }
}

TEST(SolarSystem, OnlyTritonRunsClockwise)
{
    Bench bench;
    const State before = bench.room->state;
    bench.run(0.1);
    const State& now = bench.room->state;
    const auto isClockwise = [](Vec from, Vec to) { return from.x * to.y > from.y * to.x; };    // y points down
    for (std::size_t i = 0; i < planetCount; ++i)
    {
        const Vec from = pointOf(planets[i], before.planets[i], 1.0f), to = pointOf(planets[i], now.planets[i], 1.0f);
        EXPECT_FALSE(isClockwise(from, to)) << planets[i].name;
    }
    for (std::size_t j = 0; j < moonCount; ++j)
    {
        const std::string name = moons[j].name;
        EXPECT_EQ(isClockwise(moonPoint(j, before.moons[j]), moonPoint(j, now.moons[j])), name == "Triton") << name;
    }
}

TEST(SolarSystem, MoonsSoundWhereThePlayerListens)
{
    constexpr struct { float scope; float focus; int moonsHeard; } cases[] = {
        { 0.0f, 4.0f, 0 }, { 1.0f, 4.0f, 4 }, { 1.0f, 0.0f, 0 }, { 1.0f, 7.0f, 1 }, { 2.0f, 4.0f, 12 } };
    for (const auto& c : cases)
    {
        Bench bench;
        for (std::size_t j = 0; j < moonCount; ++j)
            bench.setNote(planetCount + j, 100 + (int) j);
        bench.set("solarMoonMode", c.scope);
        bench.set("solarFocus", c.focus);
        bench.run(4.0);
        int heard = 0;
        for (std::size_t j = 0; j < moonCount; ++j)
            heard += bench.timesOf(100 + (int) j).empty() ? 0 : 1;
        EXPECT_EQ(heard, c.moonsHeard) << c.scope << " " << c.focus;
    }
}

TEST(SolarSystem, AGateWithTwoEndsIsCrossedTwicePerTurn)
{
    Bench bench;
    bench.set("solarMoonMode", 0.0f);
    bench.set("solarDiameter", 1.0f);
    bench.run(6.0);
    const auto times = bench.timesOf(60);
    ASSERT_GE(times.size(), 5u);
    EXPECT_NEAR(times[2] - times[0], 2.1203, 0.003);
    EXPECT_GT(std::abs(times[2] - 2.0 * times[1] + times[0]), 0.1) << "Mercury is slower far from the Sun";
    for (const auto& event : bench.events)
        EXPECT_NEAR(event.position.y, 0.0f, 1.0e-4f) << "on the gate, which lies level";
}

TEST(SolarSystem, BodiesPlayTheNotesTheyWereGiven)
{
    Bench bench;
    bench.root = 2;
    bench.setNote(0, -2);
    bench.setNote(1, 31);
    bench.run(4.0);
    EXPECT_TRUE(bench.timesOf(62).empty()) << "Mercury is off";
    EXPECT_FALSE(bench.timesOf(31).empty());
    EXPECT_FALSE(bench.timesOf(69).empty()) << "Earth follows the root";

    const State start = Bench().room->state;
    bench.press(60);
    EXPECT_EQ(bench.room->state.planets, start.planets) << "a key starts them anew";
    EXPECT_EQ(bench.room->state.moons, start.moons);
}

TEST(SolarSystem, MeasuresTheDistanceFromTheSun)
{
    Bench bench;
    bench.set("solarFocus", 0.0f);
    double nearest = 10.0, farthest = 0.0;
    for (int i = 0; i < 220; ++i)
    {
        bench.run(0.01);
        nearest = std::min(nearest, bench.room->measure().value);
        farthest = std::max(farthest, bench.room->measure().value);
    }
    EXPECT_NEAR(nearest, 0.3075, 0.0002);     // AU, Mercury's perihelion and aphelion
    EXPECT_NEAR(farthest, 0.4667, 0.0002);
}
} // namespace kelmo::solar
