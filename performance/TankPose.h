// What a pose keeps of the wave tank: all that moves the water, and the settings that belong to it.
#pragma once

#include "common/Parameters.h"
#include "performance/Running.h"

#include <vector>

namespace kelmo
{
void keepTank(const TankState&, const Parameters&, WavePose&) noexcept;
void bringBackTank(const WavePose&, TankState&) noexcept;         // all but the settings: the parameters bring those

struct PoseSetting
{
    CachedParameter parameter;
    float value;                   // in the parameter's own unit
};
std::vector<PoseSetting> settingsOf(const WavePose&);
} // namespace kelmo
