// Every experiment of the four labs in one list, with what the library searches.
#pragma once

#include "common/Lab.h"
#include "editor/ExperimentGuide.h"

#include <juce_core/juce_core.h>

#include <vector>

namespace kelmo
{
struct Experiment
{
    Lab lab;
    int number;                // of the scene, the experiment in the tank, the view of the sound or the room
    int variant;               // a ready-made sound, or one of the experiments that a room holds; -1: none
    juce::String name;
    const experimentGuide::Article* article;
    juce::String searchText;   // in small letters: lab, name and article

    juce::String mark() const { return juce::String(labTitles[(int) lab]) + "/" + name; }    // as a favourite
};

const std::vector<Experiment>& allExperiments();       // made by the first call; message thread
} // namespace kelmo
