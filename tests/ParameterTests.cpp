// What a host lists, automates and stores. It finds a value by the ID, and some hosts by the place in the list.
#include "plugin/Processor.h"
#include "rooms/Rhythm.h"
#include "workshop/RoomCards.h"
#include "world/WaveParameters.h"

#include <gtest/gtest.h>

#include <cmath>
#include <set>
#include <span>
#include <stdexcept>

namespace kelmo
{
namespace
{
struct Parameters : testing::Test
{
    // Throws on an unknown ID, so a test fails with the name of the parameter instead of reading
    // through a null pointer.
    juce::RangedAudioParameter& find(const juce::String& id)
    {
        juce::RangedAudioParameter* parameter = processor.parameters.getParameter(id);
        if (parameter == nullptr)
            throw std::runtime_error("no parameter " + id.toStdString());
        return *parameter;
    }

    // JUCE needs its message manager while a processor lives, so this comes first and is destroyed
    // last.
    juce::ScopedJuceInitialiser_GUI messageThread;
    Processor processor;
};

TEST_F(Parameters, keepTheirPlaceInTheHostsList)
{
    const auto& all = processor.getParameters();
    // Later parameters may follow at the end. The test stops here if the list is shorter, since
    // the places below reach up to 2025.
    ASSERT_GE(all.size(), 2026);

    // Samples along the list. One parameter put in at 100 would leave the first three right and
    // move quantize from 245 to 246, so that the check at 245 fails.
    constexpr struct { int index; const char* id; const char* name; } places[] = {
        { 0, "shape", "Chamber shape" },
        { 25, "instrument", "Event instrument" },
        { 26, "evtWall", "Wall contact" },
        { 245, "quantize", "Event timing" },
        { 682, "workshopExtended", "Additional experiment room" },
        { 897, "workshopDiffusion", "Brownian Diffusion room" },
        { 1240, "workshopDecay", "Radioactive Decay room" },
        { 1703, "workshopListen", "Listen to the experiment measurement" },
        { 1706, "evtWallNote", "Wall contact note override" },
        { 2025, "guidePitchLock", "Waveguide MIDI pitch lock" } };
    for (const auto& place : places)
    {
        const auto* parameter = dynamic_cast<juce::RangedAudioParameter*>(all[place.index]);
        EXPECT_EQ(parameter->getParameterID(), place.id);
        EXPECT_EQ(parameter->getName(100), place.name);
    }
}

TEST_F(Parameters, haveIdsOfTheirOwnAndUnitsWhereTheyWerePromised)
{
    std::set<juce::String> ids;
    int numbers = 0, wholes = 0, toggles = 0, choices = 0;
    for (auto* parameter : processor.getParameters())
    {
        // The kinds are counted for the first 2026. ID, version hint and unit are checked for
        // later ones too.
        const bool isLater = parameter->getParameterIndex() >= 2026;    // and may be of any kind
        const juce::String id = dynamic_cast<juce::RangedAudioParameter*>(parameter)->getParameterID();
        EXPECT_TRUE(ids.insert(id).second) << id;
        EXPECT_EQ(parameter->getVersionHint(), 1) << id;
        const char* unit = id == "gravity" ? "m/s²" : id == "gain" ? "dB" : "";
        EXPECT_EQ(parameter->getLabel(), juce::String::fromUTF8(unit)) << id;
        numbers += !isLater && dynamic_cast<juce::AudioParameterFloat*>(parameter) != nullptr;
        wholes += !isLater && dynamic_cast<juce::AudioParameterInt*>(parameter) != nullptr;
        toggles += !isLater && dynamic_cast<juce::AudioParameterBool*>(parameter) != nullptr;
        choices += !isLater && dynamic_cast<juce::AudioParameterChoice*>(parameter) != nullptr;
    }
    // 616 + 425 + 394 + 591 = 2026, so each of those parameters is one of the four kinds. If one
    // changes its kind, two of the sums fail.
    EXPECT_EQ(numbers, 616);
    EXPECT_EQ(wholes, 425);
    EXPECT_EQ(toggles, 394);
    EXPECT_EQ(choices, 591);
}

TEST_F(Parameters, startWithTheirDefaultsInTheirRanges)
{
    // ID, range, step, skew and default in plain units. A change to range or skew gives a stored
    // normalised value another meaning.
    constexpr struct { const char* id; float minimum, maximum, step, skew, value; } cases[] = {
        { "gravity", 0.0f, 300.0f, 0.01f, 0.31f, 9.81f },
        { "windDirection", -180.0f, 180.0f, 0.001f, 1.0f, -79.796f },
        { "bodyEditMass", -0.05f, 12.0f, 0.05f, 1.0f, -0.05f },
        { "pickupDY", -10.0f / 3.0f, 10.0f / 3.0f, 0.001f, 1.0f, 0.94f },
        { "pickupMask", 3.0f, 15.0f, 1.0f, 1.0f, 3.0f },
        { "pickupCNote", 24.0f, 108.0f, 1.0f, 1.0f, 68.0f },
        { "windNote3", 0.0f, 127.0f, 1.0f, 1.0f, 0.0f },
        { "rhythmClave", 0.0f, 65535.0f, 1.0f, 1.0f, 5193.0f },
        { "rhythmDivisionC", 1.0f, 24.0f, 1.0f, 1.0f, 1.0f },
        { "soundBHz", 1.0f, 6000.0f, 0.1f, 0.32f, 220.0f },
        { "soundWindow", 0.5f, 1000.0f, 0.1f, 0.185f, 24.0f },
        { "guideFxHard0", 0.0f, 36.0f, 0.1f, 1.0f, 15.0f },
        { "solarNote19", -2.0f, 127.0f, 1.0f, 1.0f, -1.0f },
        { "trammelNote2_15", -1.0f, 127.0f, 1.0f, 1.0f, -1.0f },
        { "decaySample", 0.0f, 384.0f, 1.0f, 1.0f, 128.0f },
        { "stirlingGate", 0.0f, 359.9f, 0.1f, 1.0f, 45.0f } };
    for (const auto& expected : cases)
    {
        const auto& parameter = find(expected.id);
        const auto& range = parameter.getNormalisableRange();
        EXPECT_EQ(range.start, expected.minimum) << expected.id;
        EXPECT_EQ(range.end, expected.maximum) << expected.id;
        EXPECT_EQ(range.interval, expected.step) << expected.id;
        EXPECT_EQ(range.skew, expected.skew) << expected.id;
        const float value = parameter.convertFrom0to1(parameter.getValue());
        // Half a step is the most that rounding can move a value, with a little over for float:
        // 0.0051 for gravity.
        EXPECT_NEAR(value, expected.value, 0.51f * expected.step) << expected.id;   // the framework rounds to a step
    }
    // JUCE raises the share of the range to the power of the skew: 9.81 / 300 is 0.0327, and to
    // the power of 0.31 about 0.346. Low gravities thus get more of the slider.
    EXPECT_NEAR(find("gravity").getDefaultValue(), std::pow(9.81f / 300.0f, 0.31f), 1.0e-5f);
    EXPECT_EQ(find("evtCancel").getValue(), 0.0f);
    EXPECT_EQ(find("evtCircuitRelease").getValue(), 1.0f);
}

// A rounding error is enough for other notes in a song that was saved and opened again.
TEST_F(Parameters, comeBackToTheDefaultThatTheyStartWith)
{
    for (auto* const each : processor.getParameters())
    {
        auto& parameter = dynamic_cast<juce::RangedAudioParameter&>(*each);
        // A reference to the live atomic value, which follows each change, while before is a copy.
        const auto& value = *processor.parameters.getRawParameterValue(parameter.paramID);
        const float before = value, normalised = parameter.getDefaultValue();
        // Goes to the end that is farther from the default, so that the value really moves:
        // gravity, at about 0.346, goes to 1.
        parameter.setValueNotifyingHost(normalised > 0.5f ? 0.0f : 1.0f);
        EXPECT_NE(value, before) << parameter.paramID;
        parameter.setValueNotifyingHost(normalised);
        // Compared without a tolerance: the way from the normalised default to the plain value
        // must give the same float as at the start.
        EXPECT_EQ(value, before) << parameter.paramID;
    }
}

TEST_F(Parameters, showAZeroWithoutASign)
{
    for (const auto* each : processor.getParameters())
    {
        const auto& parameter = dynamic_cast<const juce::RangedAudioParameter&>(*each);
        // Zero goes to the normalised scale and back, and may return as a tiny negative number,
        // which would read -0.0. Where the range has no zero, its nearest end is shown.
        const juce::String text = parameter.getText(parameter.convertTo0to1(0.0f), 0);
        // A minus sign is allowed with a digit other than 0 after it, as in -1.
        EXPECT_TRUE(!text.startsWith("-") || text.containsAnyOf("123456789")) << parameter.getParameterID();
    }
    const auto& drift = find("canalDrift");
    EXPECT_EQ(drift.getText(drift.convertTo0to1(0.0f), 0), "0.0000");
}

TEST_F(Parameters, offerTheirChoicesInOrder)
{
    // The value is an index into the labels, so their order counts. With a new label before Steel,
    // a stored 2 for ball would mean another material.
    constexpr struct { const char* id; const char* chosen; const char* labels; } cases[] = {
        { "ball", "Glass", "Wood|Glass|Steel|Rubber" },
        { "sideMaterial6", "Global wall", "Global wall|Wood|Glass|Steel|Rubber" },
        { "sideResponse1", "Global", "Global|Material|Trampoline|Mud|Ice|Resonator" },
        { "evtPickupCrestCChannel", "Off", "Off|1|2|3|4|5|6|7|8|9|10|11|12|13|14|15|16" },
        { "evtWallInstrument", "Global",
          "Global|Grand Piano|Resonators|Tuning fork|Gong|Plucked string|Water drop|Air pad" },
        { "soundObstacleMaterialB", "Custom", "Custom|Steel|Glass|Wood|Felt|Acoustic foam" },
        { "guideFxType", "Bypass",
          "Bypass|Delay|Reverb|Soft clip|Hard clip|Foldback|Chorus|Flanger|Tremolo" },
        { "guideFxAdditional", "Use original effect",
          "Use original effect|Diode overdrive|Gated fuzz|Tape saturation|Sine shaper|Rectifier|Bitcrush"
          "|Sample-rate reducer|Slew limiter|Ring modulation|Phaser|Comb filter|Resonant low-pass|Compressor" },
        { "jetMode", "3 waves", "1 wave|2 waves|3 waves|4 waves|6 waves|8 waves|12 waves" } };
    for (const auto& expected : cases)
    {
        // A cast of a reference throws if the parameter is of another kind.
        const auto& parameter = dynamic_cast<juce::AudioParameterChoice&>(find(expected.id));
        EXPECT_EQ(parameter.choices.joinIntoString("|"), expected.labels);
        EXPECT_EQ(parameter.getCurrentChoiceName(), expected.chosen) << expected.id;
    }
}

// Scenes, resets and the editor write through these tables.
TEST_F(Parameters, existForEveryIdInTheTablesOfFamilies)
{
    // No expectation is needed: find throws at the first ID that does not exist.
    for (const auto& zone : windParameters)
        for (const char* id : zone)
            find(id);
    // Of each row, the first five entries are looked up.
    for (const auto& pickup : pickupParameters)
        for (const char* id : std::span(pickup).first(5))
            find(id);
    for (const auto& oscillator : waveOscillatorIds)
        for (const char* id : oscillator)
            find(id);
    for (const auto& ring : rhythm::ringIds)
        for (const char* id : ring)
            find(id);
    // Lists of IDs without rows, brought to one type so that one loop can walk them.
    for (const Labels ids : { Labels(portalParameters), Labels(sunParameters), Labels(sunWeightParameters),
                              Labels(gateTimbreParameters), Labels(waveBurstIds), Labels(rhythm::beadIds),
                              Labels(soundWaves::obstacleIds) })
        for (const char* id : ids)
            find(id);
}
} // namespace
} // namespace kelmo
