// The column against Euler's formula and against its own curve, and what one hears of it.
#include "rooms/Buckling.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::buckling
{
namespace
{
using Bench = RoomBench<Room>;

// Keeps the order of the events, so one comparison checks sequence, pitch and number together.
std::vector<int> notesOf(const Bench& bench)
{
    std::vector<int> notes;
    for (const auto& event : bench.events)
        notes.push_back(event.note);
    return notes;
}
} // namespace

TEST(Buckling, BowsAsTheElasticColumnDoes)
{
    EXPECT_NEAR(equilibrium({}, 0.9).critical, 25.616, 0.001);     // newton: pi² E I / L²
    // Load is a multiple of the critical one. At exactly 1 the column is still straight, and its
    // chord is the full length.
    EXPECT_EQ(equilibrium({}, 1.0).chord, 1.0);
    EXPECT_NEAR(equilibrium({}, highestLoad).modulus, 0.6996, 0.0001);

    for (const int mode : { 1, 2, 3 })
        for (const double load : { 1.001, 1.1, 1.38 })
        {
            const Equilibrium column = equilibrium({ .mode = mode }, load);
            const Shape shape = shapeOf(column, -1);
            float widest = 0.0f;
            // Higher modes bow to both sides, hence the absolute value. The points may miss the
            // crest itself, so the check of the width is looser than those of the end point.
            for (const Vec& point : shape)
                widest = std::max(widest, std::abs(point.y));
            EXPECT_NEAR(shape.back().x, column.chord, 0.0001) << mode << " " << load;
            EXPECT_NEAR(shape.back().y, 0.0, 0.0001) << mode << " " << load;
            EXPECT_NEAR(widest, column.deflection, 0.0005) << mode << " " << load;
            // The first point after the end shows the side: -1 must start downwards.
            EXPECT_LT(shape[1].y, 0.0f);
            // The critical load grows with the square of the mode, so mode 3 carries nine times as
            // much as mode 1.
            EXPECT_NEAR(column.critical / equilibrium({}, 0.0).critical, mode * mode, 1.0e-9);
        }
}

TEST(Buckling, APushBowsItOnceToTheSideOfItsKey)
{
    const struct
    {
        int key;
        float mode;
        // Key 61 raises every note by 1 against key 60, but its side note is 61 and not 72: the
        // other side sounds from 60 instead of 71.
        std::vector<int> notes;    // begins, side, sensor, straight again
    } cases[] = { { 60, 0.0f, { 54, 71, 79, 49 } },
                  { 61, 0.0f, { 55, 61, 80, 50 } },
                  { 100, 1.0f, { 54 + 23, 71 + 23, 79 + 23, 49 + 23 } } };
    for (const auto& [key, mode, notes] : cases)
    {
        Bench bench;
        bench.set("bucklingMode", mode);
        bench.press(key);
        bench.run(1.5);
        EXPECT_EQ(notesOf(bench), notes) << key;
    }
}

TEST(Buckling, ChangesSidesWithoutBucklingAgain)
{
    Bench bench;
    bench.set("bucklingLoad", 1.3f);
    bench.run(0.5);
    EXPECT_EQ(notesOf(bench), (std::vector { 54, 71, 79 }));
    // The load stays above critical, so the column snaps across and adds only the side note 60,
    // with no new onset.
    bench.gesture(chooseLower);
    bench.run(0.5);
    EXPECT_EQ(notesOf(bench), (std::vector { 54, 71, 79, 60 }));
    EXPECT_LT(bench.room->measure().value, -100.0);                // mm
}

TEST(Buckling, ACyclingLoadBowsItOncePerCycle)
{
    Bench bench;
    bench.set("bucklingCycle", 1.0f);
    bench.set("bucklingRate", 2.0f);
    // Two cycles a second for 2 s make four, each with one onset and one return.
    bench.run(2.0);
    EXPECT_EQ(bench.count(Contact::bucklingOnset), 4);
    EXPECT_EQ(bench.count(Contact::bucklingStraighten), 4);
}
} // namespace kelmo::buckling
