// What the host's project file keeps of the labs beside their parameters, as trees and texts.
#pragma once

#include "world/ProjectState.h"

#include <juce_data_structures/juce_data_structures.h>

namespace kelmo
{
// The whole World of a pose; an empty text when it is in no state to be stored.
juce::String encodeWorldPose(World);
bool decodeWorldPose(const juce::String&, Scene expected, World& target);  // false: it may be half filled, drop it

juce::ValueTree encodeWavePoses(WavePoses&);
void decodeWavePoses(const juce::ValueTree&, WavePoses& target);           // starts from empty slots

juce::ValueTree encodeProject(const ProjectState&);
void decodeProject(const juce::ValueTree&, Scene, ProjectState& target);   // nothing readable: the scene's empty layout
} // namespace kelmo
