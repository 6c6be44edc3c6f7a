// Small worlds for the tests of the Particle Lab.
#pragma once

#include "world/World.h"

#include <gtest/gtest.h>

#include <vector>

namespace kelmo
{
inline World emptyWorld(Scene scene = Scene::ricochet, std::int32_t field = gravityField, float strength = 0.0f)
{
    World world;
    Controls controls;
    controls.field = field;
    controls.strength = strength;
    world.configure(controls);
    world.reset(scene);
    // Bodies are counted from the front of the array, so a count of 0 drops whatever the scene
    // brought along and keeps its other settings.
    world.count = 0;
    return world;
}

// The new body is the last one counted. The reference points into `world`, so it is valid no
// longer than that is.
inline Body& place(World& world, Vec position, Vec velocity = {}, float radius = 0.2f)
{
    EXPECT_TRUE(world.spawn(position, velocity, 60, radius));
    return world.bodies[world.count - 1];
}

inline std::vector<Impact> run(World& world, int steps)
{
    // Impacts are copied out after each step, in the order in which they happened.
    std::vector<Impact> heard;
    for (int i = 0; i < steps; ++i)
        for (const Impact& impact : world.step())
            heard.push_back(impact);
    return heard;
}

inline Impacts fullList()
{
    Impacts impacts;
    // add() answers false once there is no more room.
    while (impacts.add({})) {}
    return impacts;
}

inline void expectNear(Vec actual, Vec expected, float tolerance = 1.0e-4f)
{
    // Each axis has the whole tolerance to itself.
    EXPECT_NEAR(actual.x, expected.x, tolerance);
    EXPECT_NEAR(actual.y, expected.y, tolerance);
}
} // namespace kelmo
