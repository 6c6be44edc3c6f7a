// The trap against the known borders of Mathieu's equation, and the ions against what they foretell.
#include "rooms/PaulTrap.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::paul
{
TEST(PaulTrap, knowsWhichFieldsHoldAnIon)
{
    // For a = 0 the border lies near q = 0.908, and for q = 0.706 near a = 0.237, so the cases
    // stand closely on either side. Without any field, a = q = 0, nothing holds the ion.
    constexpr struct { double a, q; bool isStable; } cases[] = { { 0.0, 0.0, false }, { 0.0, 0.907, true },
                                                                 { 0.0, 0.909, false }, { 0.23, 0.706, true },
                                                                 { 0.24, 0.706, false } };
    for (const auto& [a, q, isStable] : cases)
        EXPECT_EQ(axis(a, q).stable && axis(-a, -q).stable, isStable) << a << " " << q;
    // For a weak field beta comes close to q / sqrt(2), here 0.0707.
    EXPECT_NEAR(axis(0.0, 0.1).beta, 0.1 / std::sqrt(2.0), 1.0e-3);
    EXPECT_NEAR(firstDomainHalfWidth(0.706), 0.2369, 1.0e-3);
}

TEST(PaulTrap, whatIsNotHeldEscapes)
{
    // q grows in proportion to the drive: 0.49 * 37 / 16 = 1.13, beyond the border near 0.908.
    constexpr struct { float drive; bool held; } cases[] = { { 16.0f, true }, { 37.0f, false } };    // q = 0.49 and 1.13
    for (const auto& [drive, held] : cases)
    {
        RoomBench<Room> bench;
        bench.set("paulDrive", drive);
        bench.run(5.0);
        EXPECT_EQ(bench.room->species[0].isConfined(), held);
        EXPECT_EQ(bench.room->state.ions[0].alive, held);
        // The bool counts as 0 or 1: an ion that is lost reports its escape exactly once.
        EXPECT_EQ(bench.count(Contact::paulEscape), !held);
        // Even the ion that escapes has to cross the gate at least once on its way.
        EXPECT_GT(bench.count(Contact::paulGateX), held ? 5 : 0);
        // Eight strobes a second for 5 s, whether the ion is held or not.
        EXPECT_NEAR(bench.count(Contact::paulStrobe), 40, 1);
    }
}

TEST(PaulTrap, tellsWhetherAnIonWillStay)
{
    RoomBench<Room> bench;
    bench.run(0.01);
    // Each of the three ions reports once at the start. Clearing the list leaves only what the new
    // mass brings about.
    EXPECT_EQ(bench.count(Contact::paulStable), 3);
    bench.events.clear();
    bench.set("paulMassA", 9.0f);
    bench.run(0.01);
    // Only the ion whose verdict changed reports again; the other two stay silent.
    ASSERT_EQ(bench.events.size(), 1u);
    EXPECT_EQ(bench.events[0].contact, Contact::paulUnstable);

    bench.gesture(launchA + 1, { 1.2f, 0.0f }, { 0.0f, 0.5f });
    // A launch from x = 1.2 is pulled back to 0.91, while the speed still follows the gesture: 2.4
    // * 0.5 * 0.06 = 0.072.
    EXPECT_EQ(bench.room->state.ions[1].position, (Vec { 0.91f, 0.0f }));
    EXPECT_NEAR(bench.room->state.ions[1].velocity.y, 2.4f * 0.5f * 0.06f, 1.0e-6f);
}
} // namespace kelmo::paul
