// Articles of a few plain sentences each, for people who play rather than calculate.
#include "editor/ExperimentGuide.h"

namespace kelmo::experimentGuide
{
namespace
{
constexpr Article unwritten;
} // namespace

const Article* workshop(WorkshopMode, int) { return &unwritten; }
} // namespace kelmo::experimentGuide
