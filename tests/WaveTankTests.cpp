// The water of the Wave Tank by itself: where it lies, what stirs it, how it moves and what it reports to be heard.
#include "world/WaveSurface.h"
#include "world/World.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <string>
#include <vector>

using namespace kelmo;
using enum WaveExperiment;

namespace
{
struct Tank
{
    // What set returns is dropped: a new tank that already is as asked for is no failure.
    explicit Tank(WaveExperiment experiment = openTank, TankShape shape = TankShape::square) { set(experiment, shape); }

    // Returns what configure returns: whether a setting that counts has changed. That is not the
    // same as stilled water, as going from slit 1.0 to 1.5 shows below. The speed of 0.71 stays
    // fixed, so a test that bends it must call configure itself.
    bool set(WaveExperiment experiment, TankShape shape = TankShape::square, float slit = 1.0f, float dispersion = 0.0f,
             Material wall = Material::steel)
    {
        return lab->configure(shape, wall, 0.71f, 0.18f, experiment, slit, dispersion);
    }

    // Steps the visual grid alone; the audio grid stays where excite or configure left it. The
    // contacts come back in the order of their steps, but without the number of the step.
    std::vector<Impact> run(int steps, float sensitivity = 1.0f)
    {
        std::vector<Impact> heard;
        for (int i = 0; i < steps; ++i)
            for (const Impact& impact : lab->advanceVisual(false, sensitivity))
                heard.push_back(impact);
        return heard;
    }

    // Const holds for the Tank and not for its water: the lab can be changed through a const Tank
    // too.
    WaveLab* operator->() const { return lab.get(); }
    WaveLab& operator*() const { return *lab; }

    std::unique_ptr<WaveLab> lab = std::make_unique<WaveLab>();
};

// The wet rows of the column in which the obstacles stand.
std::string openRows(const WaveLab& lab)
{
    // Cells lie row after row, so row 14 of this column is at 14 * columns + 21. A space follows
    // each number, also the last, so the expected lists end in one and a closed column gives an
    // empty string.
    std::string open;
    for (int row = 0; row < WaveLab::rows; ++row)
        if (lab.wet[(std::size_t) (row * WaveLab::columns + 21)])
            open += std::to_string(row) + " ";
    return open;
}

float energyOf(const WaveLab::FieldGrid& grid, float fromX = -5.0f)
{
    // Not a physical energy but a sum of absolute heights and velocities. Crests and troughs
    // cannot cancel in it, so exactly 0 means that each counted cell is at rest. Cells whose
    // centre lies at fromX or left of it are left out.
    float energy = 0.0f;
    for (int cell = 0; cell < WaveLab::gridSize; ++cell)
        if (WaveLab::centreOf(cell).x > fromX)
            energy += std::abs(grid.height[(std::size_t) cell]) + std::abs(grid.velocity[(std::size_t) cell]);
    return energy;
}

int busySources(const WaveLab::FieldGrid& grid)
{
    // An age of 0 or less marks a free place.
    return (int) std::count_if(grid.sources.begin(), grid.sources.end(), [](const auto& s) { return s.age > 0; });
}

int count(const std::vector<Impact>& heard, Contact contact)
{
    return (int) std::count_if(heard.begin(), heard.end(), [=](const Impact& i) { return i.contact == contact; });
}
} // namespace

// Each opening is reached in two ways: from an open tank, and from one that has the obstacle at
// slit 1.0 and is then resized. Both must end with the same wet rows and the same cellCount, so
// nothing of the former width may remain.
TEST(WaveTank, obstaclesLeaveTheirOpenings)
{
    const struct
    {
        WaveExperiment experiment;
        float slit;
        const char* openRows;
    } cases[] = {
        { openTank, 1.0f, "2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20 21 22 23 24 25 " },
        { singleSlit, 1.0f, "12 13 14 15 " },
        { singleSlit, 0.55f, "13 14 " },
        { singleSlit, 1.85f, "11 12 13 14 15 16 " },
        { doubleSlit, 1.0f, "9 10 17 18 " },
        { solidBarrier, 1.0f, "" },
    };
    for (const auto& c : cases)
    {
        Tank tank, resized(c.experiment);
        for (Tank* each : { &tank, &resized })
        {
            each->set(c.experiment, TankShape::square, c.slit);
            EXPECT_EQ(openRows(**each), c.openRows) << (int) c.experiment << " at " << c.slit;
        }
        EXPECT_EQ(tank->cellCount, resized->cellCount);
    }
    // Rows 2 to 25 are 24 rows, and 24 columns of them make 576 cells.
    EXPECT_EQ(Tank()->cellCount, 576);
    // speedMap multiplies the square of the speed, so with 0.43 waves run here at about 0.66 of
    // their usual speed.
    EXPECT_EQ(Tank(refraction)->speedMap[14 * WaveLab::columns + 21], 0.43f);
}

TEST(WaveTank, outlinesReachAsFarAsTheyAreDrawn)
{
    // The square must end between 2.93 and 2.95, the hexagon's side between 2.75 and 2.8. The
    // point (2.2, 2.2) is 3.11 from the middle and so outside the circle, though both its
    // coordinates are smaller than 2.97. Negative y is up.
    const struct
    {
        TankShape shape;
        Vec inside, outside;
    } cases[] = {
        { TankShape::square, { 2.93f, -2.93f }, { 2.95f, 0.0f } },
        { TankShape::circle, { 2.97f, 0.0f }, { 2.2f, 2.2f } },
        { TankShape::ellipse, { 4.6f, 0.0f }, { 0.0f, 2.82f } },
        { TankShape::pentagon, { 0.0f, -3.0f }, { 0.0f, 2.5f } },    // a corner above, a side below
        { TankShape::hexagon, { 2.75f, 0.0f }, { 2.8f, 0.0f } },     // sides left and right
    };
    for (const auto& c : cases)
    {
        EXPECT_TRUE(WaveLab::contains(c.shape, c.inside)) << (int) c.shape;
        EXPECT_FALSE(WaveLab::contains(c.shape, c.outside)) << (int) c.shape;
    }
}

TEST(WaveTank, onlyAChangeOfGeometryStillsTheWater)
{
    Tank tank;
    tank->excite({}, Exciter::waterDrop, 1.0f);
    tank.run(5);
    // An open tank has no slit, so a new width for it changes nothing.
    EXPECT_FALSE(tank.set(openTank, TankShape::square, 1.5f));
    // This stroke is about 0.07 long, the root of 0.05² + 0.05². A refused stroke must leave the
    // water moving as well.
    EXPECT_FALSE(tank->addBarrier({ 0.0f, 0.0f }, { 0.05f, 0.05f }, true)) << "too short";
    EXPECT_GT(energyOf(tank->visual), 0.0f);

    // Cells turn dry now, and both grids start afresh: the heights of the visual one as well as
    // the sources of the audio one.
    EXPECT_TRUE(tank.set(singleSlit));
    EXPECT_EQ(energyOf(tank->visual), 0.0f);
    EXPECT_EQ(busySources(tank->audio), 0);
    EXPECT_FALSE(tank.set(singleSlit));

    tank->excite({ 1.0f, 0.0f }, Exciter::waterDrop, 1.0f);
    tank.run(5);
    // True, since the width counts here, yet rows 12 to 15 stay the open ones and the wave goes
    // on. At 1.85 rows 11 and 16 open too, and that stills the water.
    EXPECT_TRUE(tank.set(singleSlit, TankShape::square, 1.5f));
    EXPECT_GT(energyOf(tank->visual), 0.0f) << "the slit is wider, but by no whole cell";
    EXPECT_TRUE(tank.set(singleSlit, TankShape::square, 1.85f));
    EXPECT_EQ(energyOf(tank->visual), 0.0f);
}

// A wave speed that keeps changing pumps energy into the water, as a child does on a swing.
TEST(WaveTank, noCurveOfAHostBlowsTheWaterUp)
{
    for (const bool overSpeed : { true, false })    // otherwise over the dispersion
    {
        Tank tank;
        tank->excite({ -0.13f, 0.0f }, Exciter::waterDrop, 1.0f);
        // At 72 steps a second 8 Hz is 2 pi * 8 / 72 = 0.698 a step, so the curve takes nine steps
        // from crest to crest. It runs between 0 and 1.
        for (int step = 0; step < 30 * WaveLab::stepsPerSecond; ++step)
        {
            const float curve = 0.5f + 0.5f * std::sin(0.69813170f * (float) step);    // 8 Hz
            tank->configure(TankShape::square, Material::steel, overSpeed ? curve : 0.71f, 0.18f, openTank, 1.0f,
                            overSpeed ? 0.0f : curve);
            tank.run(1);
        }
        // A NaN fails here too, because no number compares as greater than it.
        EXPECT_LT(energyOf(tank->visual), 1.0e6f) << overSpeed;
    }
}

TEST(WaveTank, aBarrierAcrossTheTankKeepsWavesOnOneSide)
{
    Tank tank;
    // The last argument tells whether the stroke ends. With false the piece is taken but changes
    // no cell until commitBarriers.
    EXPECT_TRUE(tank->addBarrier({ 0.8f, -3.0f }, { 0.8f, 3.0f }, false));
    EXPECT_EQ(tank->cellCount, 576) << "before the stroke is finished";
    tank->commitBarriers();
    tank->excite({ -1.0f, 0.0f }, Exciter::waterDrop, 1.0f);
    tank.run(200);
    EXPECT_GT(energyOf(tank->visual), 0.01f);
    // Exactly 0 and not nearly: a single cell stirred beyond the barrier would show in the sum.
    EXPECT_EQ(energyOf(tank->visual, 0.8f), 0.0f);

    tank.set(openTank, TankShape::ellipse);
    EXPECT_FALSE(tank->canExcite({ 0.8f, 0.0f })) << "barriers stay in another tank";
    // Clearing takes effect at once and needs no commit.
    tank->clearBarriers();
    EXPECT_TRUE(tank->canExcite({ 0.8f, 0.0f }));
}

// The plain form of the rule that the tank follows several cells at a time: to the last bit the same.
TEST(WaveTank, wavesFollowTheRuleCellByCell)
{
    // Between them the cases take both branches of the rule: walls amid the water without
    // dispersion, then a zone of other speed with dispersion and another wall material.
    const struct
    {
        TankShape shape;
        WaveExperiment experiment;
        float dispersion;
        Material wall;
    } cases[] = { { TankShape::square, doubleSlit, 0.0f, Material::steel },
                  { TankShape::ellipse, refraction, 0.5f, Material::rubber } };
    for (const auto& c : cases)
    {
        Tank tank;
        tank.set(c.experiment, c.shape, 1.0f, c.dispersion, c.wall);
        WaveLab& lab = *tank;
        // The squares of the cell numbers give a rough pattern that is the same on each run. The
        // loop takes the whole array and not just its first cellCount entries, so the check for
        // wet keeps dry cells untouched.
        for (const std::int32_t cell : lab.cells)
            if (lab.wet[(std::size_t) cell])
                lab.audio.height[(std::size_t) cell] = std::sin((float) (cell * cell));
        auto height = lab.audio.height;
        auto velocity = lab.audio.velocity;

        // The four neighbours less four times the cell itself: how strongly the surface bends
        // there. For a dry neighbour the cell's own value times wallSign stands in. With a sign of
        // 1, a height of 0.5 and four dry neighbours that is 4 * 0.5 - 2.0 = 0, no pull at all;
        // with -1 the wall answers with the opposite height. The steps of 42 lead to the rows
        // above and below.
        const auto bend = [&](const WaveLab::Field& field, std::size_t cell)
        {
            const auto neighbour = [&](std::size_t n) { return lab.wet[n] ? field[n] : lab.wallSign * field[cell]; };
            // Keep the order of these additions: float sums depend on it, and the result is
            // compared to the last bit.
            return neighbour(cell - 1) + neighbour(cell + 1) + neighbour(cell - 42) + neighbour(cell + 42)
                   - 4.0f * field[cell];
        };
        for (int step = 0; step < 50; ++step)
        {
            WaveLab::Field curvature {};
            const auto before = height;
            // Curvature is finished for the listed cells before a height moves, since the
            // dispersion below needs that of the neighbours too, and from the same step.
            for (int n = 0; n < lab.cellCount; ++n)
            {
                const auto cell = (std::size_t) lab.cells[(std::size_t) n];
                curvature[cell] = bend(before, cell);
            }
            for (int n = 0; n < lab.cellCount; ++n)
            {
                const auto cell = (std::size_t) lab.cells[(std::size_t) n];
                float push = lab.speedMap[cell] * lab.speedSquared * curvature[cell];
                // The bending of the bending, taken with a minus: at dispersion 0.5 its factor is
                // -0.009. It makes short ripples run faster than long ones.
                if (c.dispersion > 0.0f)
                    push += -0.018f * c.dispersion * bend(curvature, cell);
                // A cell with even one dry neighbour is slowed by wallLoss on top of the damping.
                const bool inner = lab.wet[cell - 1] && lab.wet[cell + 1] && lab.wet[cell - 42] && lab.wet[cell + 42];
                velocity[cell] = lab.damping * (inner ? 1.0f : lab.wallLoss) * (velocity[cell] + push);
                // The height takes the velocity just computed. With the old one, such a stepwise
                // swing would gain energy by itself.
                height[cell] += velocity[cell];
            }
            lab.advance(lab.audio);
        }
        EXPECT_EQ(lab.audio.height, height);
        EXPECT_EQ(lab.audio.velocity, velocity);
    }
}

TEST(WaveTank, sourcesActForTheirTimeAndThenFreeTheirPlace)
{
    const struct
    {
        Exciter exciter;
        int steps;
    } cases[] = {
        { Exciter::waterDrop, 28 }, { Exciter::sineBurst, 96 }, { Exciter::pulse, 12 }, { Exciter::movingTone, 195 }
    };
    for (const auto& c : cases)
    {
        Tank tank;
        tank->excite({}, c.exciter, 1.0f);
        EXPECT_EQ(tank->visual.sources[0].tapCount, 25);
        // One step before its end a source is still busy, and the next step frees it. At 72 steps
        // a second the 28 steps of a drop are about 0.39 s, the 195 of a moving tone about 2.7 s.
        tank.run(c.steps - 1);
        EXPECT_EQ(busySources(tank->visual), 1) << (int) c.exciter;
        EXPECT_GT(energyOf(tank->visual), 0.01f) << (int) c.exciter;
        tank.run(1);
        EXPECT_EQ(busySources(tank->visual), 0) << (int) c.exciter;
        EXPECT_EQ(busySources(tank->audio), 1) << "the audio grid runs on its own clock";
    }
}

TEST(WaveTank, aStoredSourceOfNegativeAgeIsAFreePlace)
{
    Tank tank;
    tank->excite({}, Exciter::waterDrop, 1.0f);
    // Such an age must not count up towards a start: twenty steps stir nothing, and the next
    // excite takes place 0 as an empty one.
    tank->visual.sources[0].age = -1000;
    tank.run(20);
    EXPECT_EQ(energyOf(tank->visual), 0.0f);
    tank->excite({}, Exciter::pulse, 1.0f);
    EXPECT_EQ(tank->visual.sources[0].kind, (int) Exciter::pulse);
}

TEST(WaveTank, theOldestSourceAndTheOldestLayerGiveWay)
{
    Tank tank;
    tank->excite({}, Exciter::sineBurst, 1.0f);
    // This step makes the burst older than the drops, so it is the one that must go once the
    // places run out.
    tank.run(1);
    for (int i = 0; i < 12; ++i)
        tank->excite({}, Exciter::waterDrop, 1.0f);
    for (const auto& source : tank->visual.sources)
        EXPECT_EQ(source.kind, (int) Exciter::waterDrop);
    // Thirteen calls have been made. The layers form a ring of eight: the count stops at 8, and
    // the next goes to 13 % 8 = 5.
    EXPECT_EQ(tank->layerCount, 8u);
    EXPECT_EQ(tank->nextLayer, 13u % 8u);
}

TEST(WaveTank, aMovingToneSwimsToTheWallAndSoundsOnThere)
{
    Tank tank;
    Vec position;
    EXPECT_FALSE(tank->movingSource(position));
    tank->excite({ 2.5f, 0.0f }, Exciter::movingTone, 1.0f);
    // The tone lasts 195 steps, so after 100 it still sounds. The square ends between 2.93 and
    // 2.95, so a place up to 2.94 means that it halted at the wall.
    tank.run(100);
    ASSERT_TRUE(tank->movingSource(position));
    EXPECT_GT(position.x, 2.85f);
    EXPECT_LE(position.x, 2.94f);
}

TEST(WaveTank, oscillatorsKeepWithinTheirRanges)
{
    Tank tank;
    EXPECT_FALSE(tank->exciteOscillator({}, 3.0f, 0.0f, 0.0f, 2.0f)) << "no level";
    EXPECT_FALSE(Tank(chladniPlate)->exciteOscillator({}, 3.0f, 0.0f, 1.0f, 2.0f));
    // Out of range is held at the limit and not refused: 12 Hz becomes 8, a level of 3 becomes 1,
    // and 10 s become 4 s or 4 * 72 = 288 steps. The 0.1 s of the next call are raised to 0.25 s,
    // 18 steps.
    EXPECT_TRUE(tank->exciteOscillator({}, 12.0f, 0.0f, 3.0f, 10.0f));
    EXPECT_TRUE(tank->exciteOscillator({}, 3.0f, 0.0f, 0.5f, 0.1f));
    // Refused calls take no place, so the first accepted one is at 0.
    const WaveLab::Source& longest = tank->visual.sources[0];
    const WaveLab::Source& shortest = tank->visual.sources[1];
    EXPECT_EQ(longest.hz, 8.0f);
    EXPECT_EQ(longest.gain, 1.0f);
    EXPECT_EQ(longest.frames, 288);
    EXPECT_EQ(shortest.frames, 18);
    EXPECT_EQ(busySources(tank->visual), 2);
}

TEST(WaveTank, whatIsAimedAtAWallFindsTheNearestWater)
{
    Tank tank(solidBarrier);
    Vec point { 0.1f, 0.0f };
    // excite does not look for water: in the barrier it does nothing and begins no layer. The
    // caller asks nearestExcitation first, which moves the point it is given.
    tank->excite(point, Exciter::waterDrop, 1.0f);
    EXPECT_EQ(tank->layerCount, 0u);
    EXPECT_TRUE(tank->nearestExcitation(point));
    EXPECT_NEAR(point.x, -0.119f, 0.001f);
    EXPECT_NEAR(point.y, -0.119f, 0.001f);
    // This search has a limit: the square's edge is more than 1.5 away from here.
    Vec farAway { 4.5f, 0.0f };
    EXPECT_FALSE(tank->nearestExcitation(farAway));

    // Pickups go to the water from anywhere, but only those that are on.
    const Vec dry { 4.5f, 0.0f };
    EXPECT_TRUE(tank->configurePickups({ dry, dry, dry, dry }, 4));
    // 7 is binary 0111: three pickups are on, and the fourth keeps the dry place it was given.
    EXPECT_EQ(tank->pickupMask, 7u);
    EXPECT_EQ(tank->pickups[0], WaveLab::point(32, 13));
    EXPECT_EQ(tank->pickups[2], WaveLab::point(32, 13));
    EXPECT_EQ(tank->pickups[3], dry);
    // The same wish again is no change, although the pickups now stand elsewhere than was asked.
    EXPECT_FALSE(tank->configurePickups({ dry, dry, dry, dry }, 4));

    // A wider slit frees a pickup's place even where it opens no cell.
    const Vec edge { 0.12f, 0.5f };
    for (const float slit : { 1.0f, 1.5f })
    {
        tank.set(singleSlit, TankShape::square, slit);
        tank->configurePickups({ edge, edge, edge, edge }, 0);
        // Half a slit of 1.5 reaches to 0.75, past y = 0.5, so the pickup may stay; at 1.0 it is
        // moved. The slit's own width decides, for rows 12 to 15 are the open ones both times.
        EXPECT_EQ(tank->pickups[0] == edge, slit == 1.5f);
    }
}

// A drop of full strength where the note F4 falls: the times are visual steps.
TEST(WaveTank, aFrontSoundsWhenItStrikesTheWalls)
{
    Tank tank;
    tank->excite({ -0.13090909f, 0.0f }, Exciter::waterDrop, 1.0f);
    std::vector<int> steps;
    std::vector<Impact> heard;
    // One step at a time, as only so the step of a contact is known.
    for (int step = 1; step <= 75; ++step)
        for (const Impact& impact : tank.run(1))
        {
            steps.push_back(step);
            heard.push_back(impact);
        }
    // Stops the test on a mismatch, since the lines below index into heard. The drop falls left of
    // the middle, and the first contact is on the left.
    ASSERT_EQ(steps, (std::vector { 25, 26, 27, 33, 35 }));
    EXPECT_EQ(count(heard, Contact::reflect), 5);
    EXPECT_LT(heard[0].position.x, -0.9f);
    EXPECT_GT(heard[2].position.x, 0.9f);
}

TEST(WaveTank, wavesOfDifferentOriginLiftOrStillEachOther)
{
    // A second strength of 0 means no second drop. With -1 it makes a trough where the first makes
    // a crest.
    const struct
    {
        const char* name;
        float second;
        bool reinforces, cancels;
    } cases[] = { { "alone", 0.0f, false, false }, { "alike", 1.0f, true, false }, { "opposed", -1.0f, false, true } };
    for (const auto& c : cases)
    {
        Tank tank;
        tank->excite({}, Exciter::waterDrop, 1.0f);
        if (c.second != 0.0f)
            tank->excite({}, Exciter::waterDrop, c.second);
        EXPECT_TRUE(tank.run(3, 3.0f).empty()) << "too early";
        const auto heard = tank.run(100);
        EXPECT_EQ(count(heard, Contact::overlap) > 0, c.reinforces) << c.name;
        EXPECT_EQ(count(heard, Contact::cancel) > 0, c.cancels) << c.name;
    }
}

TEST(WaveTank, aLayerDiesAfterTwelveSeconds)
{
    Tank tank;
    tank->excite({}, Exciter::waterDrop, 1.0f);
    tank.run(863);
    // The age is 1 right after excite, so 863 steps bring it to 864 = 12 * 72. One more sets it to
    // 0, but the layer's place stays counted.
    EXPECT_EQ(tank->layerAge[0], 864);
    tank.run(1);
    EXPECT_EQ(tank->layerAge[0], 0);
    EXPECT_EQ(tank->layerCount, 1u);
}

TEST(ChladniPlate, swingsInThePatternOfItsFrequency)
{
    Tank tank(chladniPlate);
    tank->plateHz = 120.0f;
    // On a plate the strike goes into plateDrive and takes no source. A strength of -3 gives 1.2:
    // the sign is dropped and the size limited.
    tank->excite({}, Exciter::waterDrop, -3.0f);
    EXPECT_EQ(tank->plateDrive, 1.2f);
    EXPECT_EQ(busySources(tank->visual), 0);
    EXPECT_TRUE(tank.run(10).empty());

    // Two half waves each way: still on both middle lines, widest and opposite in the quarters.
    const Vec corner { 1.47f, 1.47f }, beside { -1.47f, 1.47f };
    EXPECT_NEAR(tank->plateAmplitude({}), 0.0f, 0.02f);
    EXPECT_GT(tank->plateAmplitude(corner), 0.9f);
    EXPECT_LT(tank->plateAmplitude(beside), -0.9f);

    const int cell = WaveLab::cellAt(corner);
    // The grid has one height for a cell, taken at its centre, so the pattern is asked there and
    // not at the corner point itself.
    EXPECT_FLOAT_EQ(tank->visual.height[(std::size_t) cell],
                    std::sin(tank->platePhaseVisual) * tank->plateDrive
                        * tank->plateAmplitude(WaveLab::centreOf(cell)));
    const float slow = tank->plateAmplitude(corner);
    tank->plateHz = 270.0f;
    EXPECT_NE(tank->plateAmplitude(corner), slow) << "a new frequency counts at once";
}

TEST(ChladniPlate, keepsSwingingWhileItIsHeld)
{
    Tank tank(chladniPlate);
    for (int i = 0; i < 300; ++i)
        tank->advanceVisual(true, 1.0f);
    EXPECT_NEAR(tank->plateDrive, 0.70f, 0.01f);
    tank.run(1);
    EXPECT_NEAR(tank->plateDrive, 0.70f * 0.99444f, 0.01f);

    // 5 is binary 0101: pickups 0 and 2 are on, 1 is off. A sample has the index of its pickup.
    tank->pickupMask = 5;
    const auto samples = tank->advanceAudio();
    EXPECT_NE(samples[0], 0.0f);
    EXPECT_EQ(samples[1], 0.0f) << "off";
}

TEST(WaveSurface, aCrestSoundsOnceUntilTheSurfaceHasFallen)
{
    Tank tank;
    WaveSurface surface;
    // Lays the whole surface flat at one height without stepping the water, so the pickups meet
    // just the chosen level. The surface is captured by reference, and what it remembers lasts
    // from call to call.
    const auto stepAt = [&](float height)
    {
        tank->visual.height.fill(height);
        return surface.advance(*tank, false, false, 0.043f, WaveSurface::defaultNotes);
    };
    const auto first = stepAt(0.5f);
    ASSERT_EQ(first.count, 2) << "the other two pickups are off";
    EXPECT_EQ(first.events[0].energy, 7.0f);
    EXPECT_EQ(first.events[1].note, 76);
    EXPECT_EQ(stepAt(0.5f).count, 0);

    // Ten steps let enough time pass, so the silence after them is due to the level alone: 0.02 is
    // not low enough to sound anew, 0.01 is.
    for (int i = 0; i < 10; ++i)
        EXPECT_EQ(stepAt(0.02f).count, 0);
    EXPECT_EQ(stepAt(0.05f).count, 0) << "it had not fallen far enough";
    stepAt(0.01f);
    EXPECT_EQ(stepAt(0.05f).count, 2);
    stepAt(0.01f);
    EXPECT_EQ(stepAt(0.05f).count, 0) << "too soon";

    // 15 is binary 1111. The two pickups now switched on have not sounded yet and speak at once,
    // while the first two stay silent.
    tank->pickupMask = 15;
    const auto others = stepAt(0.05f);
    ASSERT_EQ(others.count, 2);
    EXPECT_EQ(others.events[0].contact, Contact::pickupCrestC);
    EXPECT_EQ(others.events[1].contact, Contact::pickupCrestD);
}

TEST(WaveSurface, sandSettlesOnTheStillLines)
{
    Tank tank(chladniPlate);
    tank->plateHz = 150.0f;
    WaveSurface surface;
    const auto step = [&] { return surface.advance(*tank, true, true, 10.0f, WaveSurface::defaultNotes); };
    // The first step strews the sand in fixed places, so single grains can be checked.
    step();
    EXPECT_EQ(surface.grainCount, 156);
    EXPECT_NEAR(surface.grains[0].x, -2.3125f, 0.0001f);
    EXPECT_NEAR(surface.grains[0].y, -0.69f, 0.0001f);
    EXPECT_NEAR(surface.grains[2].x, 1.0954f, 0.0001f);
    EXPECT_NEAR(surface.grains[2].y, 0.943f, 0.0001f);

    int notes = 0;
    // Far enough back that a note at step 0 keeps the distance of 8. With that distance 400 steps
    // hold 50 notes at most.
    int lastNote = -100;
    for (int i = 0; i < 400; ++i)
    {
        tank->advanceVisual(true, 1.0f);
        if (const int heard = step().count; heard > 0)
        {
            EXPECT_EQ(heard, 1);
            EXPECT_GE(i - lastNote, 8);
            lastNote = i;
            ++notes;
        }
    }
    EXPECT_GT(notes, 3);
    EXPECT_GT(surface.settledCount, 120);
}
