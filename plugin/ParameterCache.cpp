// What the player turns is copied to the audio thread at fixed moments, so that a whole frame hears the same values.
#include "plugin/Processor.h"
#include "rooms/Rhythm.h"
#include "workshop/RoomCards.h"
#include "world/ParticleParameters.h"
#include "world/WaveParameters.h"

#include <stdexcept>

namespace kelmo
{
namespace
{
juce::String id(std::string_view text) { return juce::String(text.data(), text.size()); }
} // namespace

void Processor::param(const juce::String& parameterId)
{
    const std::size_t place = registeredCount;
    auto* raw = parameters.getRawParameterValue(parameterId);
    if (raw == nullptr || place >= std::min<std::size_t>(values.size(), 65535))   // takes number them with 16 bits
        throw std::logic_error(("Cannot register automation parameter " + parameterId + " at index "
                                + juce::String(place)).toStdString());

    rawValues[place] = raw;
    parameterIds[place] = parameterId;
    rangedParameters[place] = parameters.getParameter(parameterId);
    placeByHostIndex[(std::size_t) rangedParameters[place]->getParameterIndex()] = (int) place;
    // The framework has not rounded it yet, and a few would start beside the default that they come back to.
    *raw = rangedParameters[place]->convertFrom0to1(rangedParameters[place]->getDefaultValue());
    ++registeredCount;
}

void Processor::registerParameters()
{
    const auto all = [this](const auto& ids)
    {
        for (const auto& name : ids)
            param(id(name));
    };
    const auto numbered = [this](const juce::String& stem, int first, int last)
    {
        for (int number = first; number <= last; ++number)
            param(stem + juce::String(number));
    };

    all(singleParameters);
    for (const RoomCard& room : std::span(roomCards).subspan(firstScienceRoom))
        param(room.toggle);
    all(probeParameters);
    for (const auto& pickup : pickupParameters)
        all(std::span(pickup).first(5));    // the last entry is its letter
    for (const auto& layer : soundWaves::parameters)
        all(layer);
    for (std::size_t type = 1; type < std::size(guideEffects::effects); ++type)
        numbered("guideFx" + juce::String(guideEffects::effects[type].key), 0, 3);
    for (const auto& zone : windParameters)
        all(zone);
    for (int wall = 1; wall <= 6; ++wall)
        for (const char* stem : { "wallNote", "sideResponse", "sideVoicing", "sideMaterial" })
            param(stem + juce::String(wall));
    for (const EventControl& event : eventControls)
        for (const char* ending : { "", "Channel", "Instrument", "Note" })
            param(juce::String(event.id) + ending);
    all(layerAndGateParameters);
    all(sunParameters);
    numbered("windNote", 1, 3);
    numbered("solarNote", 0, 19);
    for (int track = 0; track < 3; ++track)
        numbered("trammelNote" + juce::String(track) + "_", 0, 15);
    for (int ring = 0; ring < 3; ++ring)
    {
        all(rhythm::ringIds[ring]);
        numbered("rhythmBeadNote" + juce::String(ring) + "_", 0, 15);
    }
    all(placeParameters);
    all(oscillatorParameters);
    all(listeningParameters);
    jassert(registeredCount == cached::count);
}

void Processor::readLiveParameters(bool keepCurves) noexcept
{
    for (std::size_t place = 0; place < registeredCount; ++place)
        if (const float latest = latestValue(place); latest != values[place] && !(keepCurves && keepsCurve(place, latest)))
            values[place] = latest;
}

// A curve may leave a parameter between two steps, and the framework then puts it on the nearest. A room that would start
// anew for that keeps to the curve until somebody moves the parameter, also behind another page.
bool Processor::keepsCurve(std::size_t place, float step) const noexcept
{
    const RoomCard& room = workshop.card();
    return room.startsAnew && parameterIds[place].startsWith(room.key)
           && rangedParameters[place]->getNormalisableRange().snapToLegalValue(values[place]) == step;
}
} // namespace kelmo
