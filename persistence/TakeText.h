// A take as the text that the project file keeps.
#pragma once

#include "performance/Take.h"

#include <juce_audio_processors/juce_audio_processors.h>

#include <memory>
#include <span>

namespace kelmo
{
using TakeParameters = std::span<juce::RangedAudioParameter* const>;    // in the order in which takes number them

// The first blocks of a take, which may grow or replay meanwhile, and a copy of its start that nobody else uses. An
// empty text: it has none, or is in no state to be stored.
juce::String encodeTake(Take&, std::size_t blockCount, Running& start, TakeParameters, const Piano&);

// Null for a text that holds no complete take.
std::unique_ptr<Take> decodeTake(const juce::String&, TakeParameters, const Piano&);
} // namespace kelmo
