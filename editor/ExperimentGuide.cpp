// Articles of a few plain sentences each, for people who play rather than calculate.
#include "editor/ExperimentGuide.h"

namespace kelmo::experimentGuide
{
namespace
{
constexpr Article unwritten;
constexpr Article orbit = {
    "A central force can bend a moving sphere into orbit. Radius and tangential speed set the path.",
    "Wall impacts, orbital events and sphere collisions use independent cues.",
    "Throw along the tangent for a wide arc. Adjust the attraction and compare a close pass with an escape."
};
} // namespace

const Article* workshop(WorkshopMode, int) { return &unwritten; }
const Article* particles(Scene scene) { return scene == Scene::orbit ? &orbit : &unwritten; }
const Article* waves(WaveExperiment) { return &unwritten; }
const Article* sound(bool, bool) { return &unwritten; }
} // namespace kelmo::experimentGuide
