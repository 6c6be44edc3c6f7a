// What the host lists, put together from the tables of all subjects.
#include "plugin/Processor.h"

#include "sound/SoundParameters.h"
#include "workshop/Rooms.h"
#include "workshop/WorkshopParameters.h"
#include "world/ParticleParameters.h"
#include "world/WaveParameters.h"

#include <algorithm>
#include <cmath>
#include <string_view>

namespace kelmo
{
namespace
{
using juce::String;
using Layout = juce::AudioProcessorValueTreeState::ParameterLayout;
using Rows = std::span<const ParameterRow>;

// From one row to another, both included. The compiler refuses an ID that the table does not have.
consteval Rows rows(Rows table, std::string_view first, std::string_view last)
{
    std::size_t begin = 0;
    // The search has no end test. An ID that is missing runs past the table, which is no constant
    // expression, so the build stops here.
    while (table[begin].id != first)
        ++begin;
    // Starts at the first row, so a last row that stands above it is refused as well. With the
    // same ID for both, the range is one row.
    std::size_t end = begin;
    while (table[end].id != last)
        ++end;
    return table.subspan(begin, end + 1 - begin);
}
consteval Rows rows(Rows table, std::string_view only) { return rows(table, only, only); }

String letter(int index) { return String::charToString((juce::juce_wchar) ('A' + index)); }

// With the decimals of its step. A float that steps through 0 may stop a little below it, but never reads "-0.00".
String textOf(float value, float step)
{
    int decimals = 0;
    // Multiplies the step by ten until it is whole: 0.25 goes to 2.5 and 25, which makes two
    // decimals. The tolerance is relative, because a float such as 0.01 is not exact and would
    // otherwise go on past 1.
    for (double scaled = step; std::abs(scaled - std::round(scaled)) > 1.0e-5 * scaled; scaled *= 10.0)
        ++decimals;
    const String text(value, decimals);
    return text.containsAnyOf("123456789") ? text : text.trimCharactersAtStart("-");
}

// The framework starts some parameters a rounding error beside the step of their default. Whoever moves back there gets
// that value again: where spheres collide, the step itself would soon play other notes.
juce::NormalisableRange<float> rangeOf(const ParameterValues& values)
{
    const juce::NormalisableRange<float> steps(values.minimum, values.maximum, values.step, values.skew);
    // The default takes the way through 0 to 1 and back that the framework sends it, and so picks
    // up the same rounding error.
    const float start = steps.convertFrom0to1(steps.convertTo0to1(steps.snapToLegalValue(values.initial)));
    // The two null functions leave the conversion to the framework's own formula. This constructor
    // takes no step or skew, so both are set below; without the skew the formula would be linear.
    juce::NormalisableRange<float> range(values.minimum, values.maximum, nullptr, nullptr, [=](float, float, float value)
    {
        const float step = steps.snapToLegalValue(value);
        return juce::approximatelyEqual(step, start) ? start : step;
    });
    range.interval = values.step;
    range.skew = values.skew;
    return range;
}

std::unique_ptr<juce::RangedAudioParameter> make(const String& id, const String& name, const ParameterValues& values)
{
    const juce::ParameterID versioned(id, 1);
    const int minimum = (int) values.minimum, maximum = (int) values.maximum, initial = (int) values.initial;
    switch (values.kind)
    {
        case ParameterKind::whole:
            return std::make_unique<juce::AudioParameterInt>(versioned, name, minimum, maximum, initial);
        case ParameterKind::toggle:
            return std::make_unique<juce::AudioParameterBool>(versioned, name, initial == 1);
        case ParameterKind::choice:
        {
            const juce::StringArray labels(values.labels.data(), (int) values.labels.size());
            return std::make_unique<juce::AudioParameterChoice>(versioned, name, labels, initial);
        }
        case ParameterKind::number:
            break;
    }
    // The text function keeps its own copy of the step: the parameter outlives the values it is
    // made from, which can be a temporary such as number(...).
    const auto attributes =
        juce::AudioParameterFloatAttributes()
            .withLabel(String::fromUTF8(values.unit))
            .withStringFromValueFunction([step = values.step](float value, int) { return textOf(value, step); });
    return std::make_unique<juce::AudioParameterFloat>(versioned, name, rangeOf(values), values.initial, attributes);
}

void add(Layout& layout, const String& id, const String& name, const ParameterValues& values)
{
    layout.add(make(id, name, values));
}

void add(Layout& layout, Rows table)
{
    for (const ParameterRow& row : table)
        for (int copy = 0; copy < row.copies; ++copy)
        {
            // # becomes the copy's number from 1, @ its letter from A: the third copy of
            // sideResponse# is sideResponse3. The copies of a row stand together in the list,
            // before the next row.
            const auto numbered = [copy](const char* pattern)
            { return String::fromUTF8(pattern).replace("#", String(copy + 1)).replace("@", letter(copy)); };
            add(layout, numbered(row.id), numbered(row.name), row.values);
        }
}

// The index is the MIDI channel itself, with 0 for off, so a default can be written as a channel
// number.
constexpr const char* channelNames[] = {
    "Off", "1", "2", "3", "4", "5", "6", "7", "8", "9", "10", "11", "12", "13", "14", "15", "16"
};

void addEventControls(Layout& layout, int first, Contact last)
{
    // Rows of eventControls are addressed by the value of their Contact, and both ends are
    // included. When first lies beyond last, nothing is added.
    for (int type = first; type <= (int) last; ++type)
    {
        const EventControl& event = eventControls[type];
        const String id = event.id, name = event.name;
        add(layout, id, name, toggle(event.onByDefault));
        add(layout, id + "Channel", name + " MIDI channel", choice(channelNames, isWaveEvent(event.contact) ? 0 : 1));
        add(layout, id + "Instrument", name + " instrument", choice(eventInstrumentNames));
    }
}

void addRhythmRings(Layout& layout)
{
    const Rows lanes[] = { rows(rhythm::parameters, "rhythmDivisionA", "rhythmHitsA"),
                           rows(rhythm::parameters, "rhythmDivisionB", "rhythmHitsB"),
                           rows(rhythm::parameters, "rhythmDivisionC", "rhythmHitsC") };
    // Each ring's own settings come first, then its 16 bead notes. IDs count from 0 and names from
    // 1: rhythmBeadNote0_0 reads as Ring 1 bead 1. registerParameters asks for the same numbers
    // and throws when one is not here.
    for (int ring = 0; ring < 3; ++ring)
    {
        add(layout, lanes[ring]);
        for (int bead = 0; bead < 16; ++bead)
            add(layout, "rhythmBeadNote" + String(ring) + "_" + String(bead),
                "Ring " + String(ring + 1) + " bead " + String(bead + 1) + " note (0 = ring note)", whole(0, 127, 0));
    }
}

void addSoundLayers(Layout& layout)
{
    for (int i = 0; i < (int) soundWaves::layerCount; ++i)
    {
        const auto& id = soundWaves::parameters[i];
        const soundWaves::Layer& layer = soundWaves::presets[0][(std::size_t) i];
        const String name = "Sound " + letter(i);
        add(layout, id[0], name + " enabled", toggle(layer.on));
        add(layout, id[1], name + " waveform", choice(soundWaves::names, layer.shape));
        // The skew gives low frequencies more of the control's travel: its middle is 1 + 5999 *
        // 0.5^(1 / 0.32), about 689, instead of 3000.
        add(layout, id[2], name + " frequency", number(1.0f, 6000.0f, 0.1f, layer.frequency, 0.32f));
        add(layout, id[3], name + " amplitude", number(0.0f, 1.0f, 0.01f, layer.level));
        add(layout, id[4], name + " phase in degrees", number(0.0f, 360.0f, 1.0f, layer.phase));
        add(layout, id[5], name + " pulse width", number(0.05f, 0.95f, 0.01f, layer.duty));
    }
}

void addGuideEffects(Layout& layout)
{
    for (const guideEffects::Effect& effect : std::span(guideEffects::effects).subspan(1))   // the bypass has none
        for (int i = 0; i < 4; ++i)
        {
            // The ID holds the effect's key and the setting's place from 0 to 3, so swapping two
            // settings of an effect would give the stored value of one to the other.
            const guideEffects::Parameter& setting = effect.parameters[(std::size_t) i];
            add(layout, "guideFx" + String(effect.key) + String(i), "FX " + String(effect.name) + " " + setting.name,
                number(setting.minimum, setting.maximum, setting.step, setting.initial));
        }
}

// The event controls of a room follow its own parameters, or wait for those of a later room. Whatever came after
// these 39 stands at the end of the list.
void addScienceRooms(Layout& layout, int nextEvent)
{
    // A card added after these 39 needs its parameters appended in createParameters:
    // registerParameters looks up the toggle of each card from firstScienceRoom on, and throws for
    // an unknown ID.
    for (const RoomCard& room : std::span(roomCards).subspan(firstScienceRoom, 39))
    {
        add(layout, room.parameters);
        // nextEvent stays where it is, so the next room with eventsFollow adds the skipped events
        // too. With nextEvent at 20, a skipped room that ends at 22 and a following one that ends
        // at 25, the latter adds 20 to 25.
        if (!room.eventsFollow)
            continue;
        addEventControls(layout, nextEvent, room.events.last);
        // Never goes back: a room whose last event has been added already adds nothing and leaves
        // the count alone, so no event is added twice.
        nextEvent = std::max(nextEvent, (int) room.events.last + 1);
    }
}

// Notes that replace the computed ones; -1 leaves them alone.
constexpr ParameterValues ownNote = whole(-1, 127, -1);

void addEventNotes(Layout& layout, int first, Contact last)
{
    for (int type = first; type <= (int) last; ++type)
    {
        const EventControl& event = eventControls[type];
        add(layout, String(event.id) + "Note", String(event.name) + " note override", ownNote);
    }
}

void addNotes(Layout& layout)
{
    addEventNotes(layout, 0, Contact::canalReference);
    add(layout, rows(particleParameters, "bodyEditNote"));

    // Counts on from the planets into the moons, so the first moon takes the number after the last
    // planet. A planet added to its list would renumber each moon.
    int body = 0;
    for (const Labels names : { Labels(solar::planetNames), Labels(solar::moonNames) })
        for (const char* name : names)
            add(layout, "solarNote" + String(body++), String(name) + " orbital note", whole(-2, 127, -1));

    for (int track = 0; track < 3; ++track)
        for (int detector = 0; detector < 16; ++detector)
            add(layout, "trammelNote" + String(track) + "_" + String(detector),
                "Tracer track " + String(track + 1) + " detector " + String(detector + 1) + " note", ownNote);
}
} // namespace

// Hosts may address parameters by their place in this list: append, never reorder.
Layout Processor::createParameters()
{
    Layout layout;
    const auto addAll = [&layout](std::initializer_list<Rows> tables)
    {
        for (const Rows table : tables)
            add(layout, table);
    };

    // The tables go by subject, the host's list does not, so a table is taken in several slices. A
    // row put inside a slice moves each later parameter just as a new entry here would, and a row
    // in two slices would add its ID twice.
    addAll({ rows(particleParameters, "shape", "lab"),
             rows(waveParameters, "tank", "pickupMix"),
             rows(soundParameters, "instrument") });
    addEventControls(layout, 0, Contact::seismicFix);
    addAll({ rows(particleParameters, "quantize", "motionBody"),
             rows(waveParameters, "waveExperiment", "pickupDNote"),
             rows(particleParameters, "fuse", "autoSlow"),
             rows(waveParameters, "plateHz"),
             rows(particleParameters, "sideResponse#", "space"),
             rows(waveParameters, "slitWidth", "dispersion"),
             rows(particleParameters, "portalAX", "portalBY"),
             rows(waveParameters, "sourceSpeed"),
             rows(particleParameters, "vortex", "constrainExplicit"),
             rows(waveParameters, "dropHeight"),
             rows(particleParameters, "windPadMix", "manualSlow"),
             rows(workshopParameters, "workshopActive", "workshopMode"),
             rows(optics::parameters, "optShape"),
             rows(particleParameters, "spawnLimit", "splitLimit"),
             rows(waveParameters, "dropLimit", "waveCrest"),
             rows(optics::parameters, "optProbeMask", "optProbeBY"),
             rows(rhythm::parameters, "rhythmBeadLimit", "rhythmBeadsC"),
             rows(mechanics::parameters, "trammelSensorsA", "harpThirdLength"),
             rows(particleParameters, "displayWind"),
             rows(optics::parameters, "optFocus", "optSensorY"),
             rows(rhythm::parameters, "rhythmStyle", "rhythmClave") });
    addRhythmRings(layout);
    addAll({ rows(mechanics::parameters, "mechanicStyle", "trammelSensor"),
             rows(waveParameters, "waveView", "plateSustain"),
             rows(mechanics::parameters, "harpStringA", "harpStringD"),
             rows(waveParameters, "waveTilt", "waveContours"),
             rows(workshopParameters, "globalTime"),
             rows(soundParameters, "soundWavesActive", "soundWindow") });
    addSoundLayers(layout);
    addAll({ rows(soundParameters, "soundMultiReflect", "guideFxDry") });
    addGuideEffects(layout);
    addAll({ rows(soundParameters, "soundGuideKeys"),
             rows(waveParameters, "waveOscAX", "waveOscDuration"),
             rows(workshopParameters, "workshopExtended"),
             solar::parameters,
             lorenz::parameters });
    // The events up to seismicFix were added above, between the instrument and quantize, so the
    // rooms go on with the one after it.
    addScienceRooms(layout, (int) Contact::seismicFix + 1);
    addAll({ rows(workshopParameters, "workshopListen", "workshopTuneLive") });
    addNotes(layout);
    addAll({ rows(workshopParameters, "workshopCueDensity"),
             echo::laterParameters,
             rows(soundParameters, "soundPitchLock", "guidePitchLock") });
    return layout;
}
} // namespace kelmo
