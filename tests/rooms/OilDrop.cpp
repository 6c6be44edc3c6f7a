// Millikan's two trials: what they tell of a drop is what was put into it.
#include "rooms/OilDrop.h"
#include "tests/support/RoomBench.h"

#include <cmath>

namespace kelmo::oil
{
// Puts drops of known radius and charge between the plates and checks that the timed trials lead
// back to these values. Key 60 starts the fall without a field and key 62 the trial with it; the
// estimate needs both for the charge. Further tests compare the forces with Stokes' law and the
// balance of weight and field, and change a drop in flight by keys, settings and hand.
TEST(OilDrop, twoTrialsTellRadiusAndCharge)
{
    // The charge setting counts electrons while the estimate is in coulombs. Dividing by this
    // negative value gives the setting back, sign included.
    constexpr double electron = -1.602176634e-19;
    constexpr struct { float radius, charge, voltage; } cases[] = { { 1.4f, 3.0f, 900.0f },
                                                                    { 0.8f, -2.0f, -600.0f },
                                                                    { 2.0f, 1.0f, 50.0f } };       // too little to rise
    for (const auto& [radius, charge, voltage] : cases)
    {
        RoomBench<Room> bench;
        bench.set("oilRadius", radius);
        bench.set("oilCharge", charge);
        bench.set("oilVoltage", voltage);
        // Random jolts would shift the times at the detectors, and the narrow tolerances below
        // would not hold.
        bench.set("oilBrownian", 0.0f);
        bench.press(60);
        EXPECT_GT(bench.room->state.y, 0.64f) << "above the upper detector";
        bench.run(12.0);
        ASSERT_FALSE(bench.events.empty());
        EXPECT_EQ(bench.events.back().contact, Contact::oilPlate);
        const Sample fall = bench.room->state.samples[0];
        // The detectors lie at 0.64 and -0.64, so the timed way is 1.28. A falling drop has a
        // negative velocity, hence the minus.
        EXPECT_NEAR(fall.duration, 1.28 / -forcesOn(bench.room->settings, 0, false).velocity, 0.001);

        bench.press(62);
        bench.run(20.0);
        EXPECT_EQ(bench.count(Contact::oilMeasurement), 2);
        // Two detectors in each of two trials. This also holds for the drop that the field cannot
        // lift: it falls through both again, at another speed.
        EXPECT_EQ(bench.count(Contact::oilUpperGate) + bench.count(Contact::oilLowerGate), 4);
        const auto [foundRadius, foundCharge] = estimate(bench.room->state);
        ASSERT_TRUE(foundRadius && foundCharge);
        EXPECT_NEAR(*foundRadius, radius, 0.0005);
        EXPECT_NEAR(*foundCharge / electron, charge, 0.003);

        bench.press(64);
        EXPECT_FALSE(estimate(bench.room->state).charge) << "another electron, another trial";
    }
}

// A micrometre drop falls some 0.1 mm in a second, as in the textbooks.
TEST(OilDrop, fallsAsStokesSays)
{
    const Forces forces = forcesOn({ .radius = 1.0f, .slip = false }, 0, false);
    // 2/9 · density difference · g · r² / viscosity, with r² = 1.0e-12 m², is 1.058e-4 m/s. The
    // factor 1000 turns it into 0.1058 mm/s.
    EXPECT_NEAR(forces.velocity, -2.0 / 9.0 * (890.0 - 1.19) * 9.80665 * 1.0e-12 / 18.3e-6 * 1000.0, 1.0e-5);
    // The slip correction is 1 + 1.257 times the ratio of the air's mean free path to the radius,
    // 0.0673 at 1 µm, and comes to about 1.085.
    EXPECT_NEAR(forcesOn({ .radius = 1.0f }, 0, false).slip, 1.0 + 1.257 * 0.0673, 0.0001);
    // The field is the voltage over a gap of 0.002 m. Three electrons in it carry the weight when
    // the voltage is weight · gap / (3e), and the drop then hangs still.
    const double balance = forces.weight * 0.002 / (3 * 1.602176634e-19);
    EXPECT_NEAR(forcesOn({ .radius = 1.0f, .voltage = (float) balance, .slip = false }, 3, true).velocity, 0.0, 1.0e-6);
}

TEST(OilDrop, anElectronStopsTheTimingAndHandsChangeTheDrop)
{
    RoomBench<Room> bench;
    bench.press(64);                       // there is no drop yet
    EXPECT_TRUE(bench.events.empty());
    bench.press(62);
    bench.run(0.5);
    // The key takes one electron from a drop under way. Its speed changes between the detectors,
    // so no measurement may come of this trial.
    bench.press(65);
    EXPECT_EQ(bench.room->state.charge, 2);
    bench.run(20.0);
    EXPECT_EQ(bench.count(Contact::oilMeasurement), 0);

    // By hand, every setting acts at once.
    for (const float speed : { 1.0f, 10.0f })
    {
        bench.gesture(releaseDrop, { 0.5f, 0.0f });
        const float start = bench.room->state.y;
        bench.set("oilBrownian", 0.0f);
        bench.set("oilField", 0.0f);
        bench.set("oilSpeed", speed);
        bench.run(0.3);
        const double velocity = forcesOn(bench.room->settings, 0, false).velocity;
        // Distance over velocity is the time that passed for the drop, 0.3 s at speed 1 and 3 s at
        // speed 10. Both are negative in a fall, so the quotient is positive.
        EXPECT_NEAR((bench.room->state.y - start) / velocity, 0.3 * speed, 0.01 * speed);
    }
    bench.gesture(discardDrop);
    EXPECT_FALSE(bench.room->state.present);
}
} // namespace kelmo::oil
