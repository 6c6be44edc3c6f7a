// The list follows the labs' own tables: a new scene or room is in it by itself.
#include "editor/Experiments.h"

#include "editor/SoundControls.h"
#include "editor/Theme.h"
#include "world/WaveParameters.h"

namespace kelmo
{
namespace
{
using experimentGuide::Article;

constexpr const char* soundViews[] = { "Oscilloscope", "Waveguide", "Waveguide effects" };
constexpr const char* machines[] = {
    "Pendulum keys", "Archimedes trammel", "Double pendulum harp", "Coupled pendulums"
};

struct Builder
{
    std::vector<Experiment> list;

    void add(Lab lab, int number, int variant, const char* name, const Article* article, const char* searchWord = "")
    {
        juce::StringArray words { labTitles[(int) lab], utf8(name), searchWord };
        for (const char* const text : { article->physics, article->sound, article->use })
            words.add(utf8(text));
        list.push_back({ lab, number, variant, utf8(name), article, words.joinIntoString(" ").toLowerCase() });
    }

    void addSounds()
    {
        for (int view = 0; view < (int) std::size(soundViews); ++view)
            add(Lab::sound, view, -1, soundViews[view], experimentGuide::sound(view > 0, view > 1));
        for (int demo = 0; demo < (int) std::size(soundControls::demoNames); ++demo)
            add(Lab::sound, 0, demo, soundControls::demoNames[demo], experimentGuide::sound(false, false), "demo");
    }

    void addRoom(int room)
    {
        const auto mode = (WorkshopMode) room;
        if (mode != experimentGuide::machineRoom)
            return add(Lab::workshop, room, -1, cardOf(mode).title, experimentGuide::workshop(mode, 0));
        for (int machine = 0; machine < (int) std::size(machines); ++machine)
            add(Lab::workshop, room, machine, machines[machine], experimentGuide::workshop(mode, machine), "mechanics");
    }
};

std::vector<Experiment> listAll()
{
    Builder all;
    for (int scene = 0; scene < (int) std::size(sceneNames); ++scene)
        all.add(Lab::particles, scene, -1, sceneNames[scene], experimentGuide::particles((Scene) scene));
    for (int each = 0; each < (int) std::size(waveExperimentNames); ++each)
        all.add(Lab::waves, each, -1, waveExperimentNames[each], experimentGuide::waves((WaveExperiment) each));
    all.addSounds();
    for (int room = 0; room < (int) roomCount; ++room)
        all.addRoom(room);
    return std::move(all.list);
}
} // namespace

const std::vector<Experiment>& allExperiments()
{
    static const std::vector<Experiment> all = listAll();
    return all;
}
} // namespace kelmo
