// One click and the Particle Lab is another: a new scene, with materials, key, gravity, winds and a wall by chance.
#pragma once

namespace kelmo
{
class Processor;
void startNewExperiment(Processor&);
} // namespace kelmo
