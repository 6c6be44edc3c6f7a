// A charged capacitor empties through a coil and a resistor; its voltage sounds whenever it passes zero.
#pragma once

#include "plugin/ParameterRow.h"

namespace kelmo::rlc
{
inline constexpr ParameterRow parameters[] = {
    { "circuitOhms", "Series resistance (ohms)", number(1.0f, 500.0f, 0.01f, 12.0f) },
    { "circuitInductance", "Inductance (mH)", number(4.0f, 24.0f, 0.01f, 10.0f) },
    { "circuitCapacitance", "Capacitance (uF)", number(2.0f, 20.0f, 0.01f, 5.0f) },
    { "circuitVoltage", "Initial capacitor voltage (V)", number(1.0f, 20.0f, 0.01f, 8.0f) },
    { "workshopCircuit", "RLC Circuit room", toggle(false) },
};
} // namespace kelmo::rlc
