// The wake behind the cylinder: what flows in flows out, and vortices come at the pace that wind tunnels know.
#include "rooms/VortexTunnel.h"
#include "tests/support/RoomBench.h"

#include <cmath>
#include <cstring>
#include <string>

namespace kelmo::vortex
{
TEST(VortexTunnel, shedsVorticesToBothSides)
{
    RoomBench<Room> bench;
    bench.set("flowRate", 950.0f);
    bench.set("flowProbeAY", 0.3f);
    bench.run(9.0);
    const Room& room = *bench.room;
    // 950 steps a second for 9 s make 8550; one more or less is left for rounding.
    EXPECT_NEAR((double) room.state.steps, 8550.0, 1.0);
    EXPECT_GT(room.state.strouhal, 0.15f);     // 0.17 in open air; the walls add to it
    EXPECT_LT(room.state.strouhal, 0.28f);
    EXPECT_GT(room.state.drag, 1.3f);
    EXPECT_LT(room.state.drag, 2.6f);

    // Neither side yet, so the first lift event passes the comparison, whichever side it belongs
    // to.
    int sign = 0;
    for (const auto& event : bench.events)
    {
        // In integers this is sample 56993, about 1.19 s after the start.
        EXPECT_GE(event.sample, 1128 * 48000 / 950) << "the first six passages of the cylinder are silent";
        const int now = event.contact == Contact::flowLiftUp ? -1 : event.contact == Contact::flowLiftDown ? 1 : 0;
        if (now == 0)
            continue;
        // Lift has to change sides each time: two events in a row from the same side would mean a
        // missed or a doubled vortex.
        EXPECT_NE(now, sign);
        EXPECT_EQ(event.note, now > 0 ? 60 : 67);
        sign = now;
    }
    // The checks in the loop also hold for an empty list, so the counts show that the wake really
    // sheds.
    EXPECT_GT(bench.count(Contact::flowLiftUp), 5);
    EXPECT_GT(bench.count(Contact::flowProbeA), 5);

    for (const auto& event : bench.events)
        EXPECT_TRUE(event.contact != Contact::flowProbeA || event.note == 74) << "above the wake they turn clockwise";
    const Picture picture = room.picture();
    // The cells lie row by row, so a place is row * columns + column. Rows count downwards, and
    // the air turns in opposite senses above and below.
    EXPECT_GT(picture.cells[22 * columns + 33].curl, 0) << "as the air does above the cylinder";
    EXPECT_LT(picture.cells[41 * columns + 33].curl, 0);

    // As much air passes each column ahead of the calmed outlet.
    const auto flux = [&](int column)
    {
        float sum = 0.0f;
        for (int row = 0; row < rows; ++row)
            sum += room.air.velocityAt(row, column).x;
        return sum;
    };
    // A ratio of two columns needs no knowledge of the speed itself. Column 3 lies near the inlet,
    // column 90 still ahead of the outlet.
    EXPECT_NEAR(flux(90) / flux(3), 1.0f, 0.03f);
}

TEST(VortexTunnel, gustsPushTheAirWhereOneClicks)
{
    // Each case uses either a gesture or a key; -1 marks the one that is not used. A positive sign
    // pushes downwards.
    constexpr struct { int gesture, key; Vec place; int note; float sign; } cases[] = {
        { gustDown, -1, { 0.7f, 0.5f }, 72, 1.0f },
        { gustUp, -1, { 0.7f, 0.2f }, 67, -1.0f },
        { -1, 59, { 0.86f, 0.5f }, 67, -1.0f },            // B, below the middle C: far back, and upwards
        { -1, 60, { 0.355f, 0.5f }, 72, 1.0f },
    };
    for (const auto& [gesture, key, place, note, sign] : cases)
    {
        RoomBench<Room> bench;
        const int row = (int) (place.y * rows), column = (int) (place.x * columns);
        // The speed is read just before the gust and again without running the bench in between,
        // so the difference is the gust alone and the flow cancels out.
        const float before = bench.room->air.velocityAt(row, column).y;
        key < 0 ? bench.gesture(gesture, place) : bench.press(key);
        ASSERT_EQ(bench.events.size(), 1u);
        EXPECT_EQ(bench.events[0].note, note);
        EXPECT_NEAR(bench.room->air.velocityAt(row, column).y - before, 0.07f * sign, 0.002f);
    }
    RoomBench<Room> bench;
    bench.gesture(gustDown, { 0.23f, 0.5f });
    EXPECT_TRUE(bench.events.empty()) << "inside the cylinder there is no air";
}

TEST(VortexTunnel, aHostsCurveFillsTheTunnelOncePerPicture)
{
    RoomBench<Room> bench;
    int fillings = 0;
    for (int sample = 0; sample <= 100; ++sample)
    {
        // The value is written straight into the parameters, so that it moves with every sample,
        // as a host's curve does.
        bench.parameters.values[cachedPlaceOf("flowX")] = 0.24f + 0.001f * (float) sample;
        // True means that the tunnel has to be filled anew, which is left to the caller. Pictures
        // are due at samples 0, 50 and 100, hence three fillings for 101 values.
        if (bench.room->configure(bench.parameters, { .pictureDue = sample % 50 == 0 }))
        {
            bench.room->reset();
            ++fillings;
        }
    }
    EXPECT_EQ(fillings, 3);
    // The last sample has a picture due, so the state has caught up with the settings by then.
    EXPECT_EQ(bench.room->state.cylinder, bench.room->settings.cylinder);
}

// Speeds that a damaged take may hold: the tunnel starts anew.
TEST(VortexTunnel, wildAirStartsAnew)
{
    RoomBench<Room> bench;
    bench.run(1.0);
    Archive taken;
    bench.room->archive(taken);
    std::string bytes(taken.written().begin(), taken.written().end());
    // Huge but still finite, so a test for infinity or NaN alone would let it through.
    const float wild = 1.0e14f;
    // This replaces one float 25200 bytes before the end and leaves the length as it is, so the
    // archive still reads as complete.
    std::memcpy(bytes.data() + bytes.size() - 4 * 9 * 700, &wild, sizeof wild);
    Archive damaged(bytes, Archive::currentVersion);
    bench.room->archive(damaged);
    EXPECT_TRUE(damaged.isComplete());
    bench.run(0.1);
    // The count of steps begins again with the new tunnel, so the second that ran before is no
    // longer in it.
    EXPECT_LT(bench.room->state.steps, 100u);
    EXPECT_TRUE(std::isfinite(bench.room->state.lift));
}
} // namespace kelmo::vortex
