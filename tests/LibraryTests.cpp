// One finds every experiment in the library, and gets what its name says.
#include "editor/SoundControls.h"
#include "tests/support/Tour.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sys/resource.h>

namespace kelmo
{
namespace
{
// Looks through the direct children in order and takes the first that fits, so a name is needed
// where several share a type. Where none fits it throws, and the test fails with a message instead
// of a null pointer.
template <typename Type> Type& childOf(juce::Component& parent, const char* name = nullptr)
{
    for (juce::Component* const child : parent.getChildren())
        if (auto* const found = dynamic_cast<Type*>(child))
            if (name == nullptr || child->getName() == name)
                return *found;
    throw std::out_of_range(name != nullptr ? name : "no such child");
}

struct Folder                  // a new one, which goes with the test
{
    Folder() { path.createDirectory(); }
    ~Folder() { path.deleteRecursively(); }
    juce::File path = juce::File::createTempFile({});
    // Built from path, so it must be declared after it. Nobody has made the folder marks yet: the
    // first save has to.
    juce::File file = path.getChildFile("marks/Favourites.txt");
};

struct Reader                  // at a library of his own
{
    // The callback holds a pointer to this Reader, which must therefore not be copied or moved. It
    // writes to opened, declared before the library and so destroyed after it.
    explicit Reader(const juce::File& favourites)
        : library([this](const Experiment& experiment) { opened = experiment.name; }, favourites)
    {
        library.setSize(940, 708);
        library.browse();
    }

    void type(const char* text)
    {
        auto& search = childOf<juce::TextEditor>(library);
        // JUCE posts a text change for later. Here the text is set quietly and the callback run by
        // hand, so the list is narrowed when type returns.
        search.setText(text, false);
        search.onTextChange();
    }
    void choose(int lab) { childOf<juce::ComboBox>(library).setSelectedId(lab, juce::sendNotificationSync); }
    void click(const char* name)
    {
        juce::Component& button = childOf<juce::Button>(library, name);
        button.mouseDown(Window::clickOn(button));
        button.mouseUp(Window::clickOn(button));
    }
    juce::ListBox& list() { return childOf<juce::ListBox>(library); }
    juce::StringArray names()
    {
        juce::StringArray found;
        for (int row = 0; row < list().getListBoxModel()->getNumRows(); ++row)
            found.add(list().getListBoxModel()->getNameForRow(row));
        return found;
    }

    juce::String opened;
    Library library;
};

TEST(Library, everyArticleIsItsOwnAndFitsThePanel)
{
    std::set<juce::String> texts;
    std::set<const experimentGuide::Article*> articles;
    // Entries may share an article. The set lets its texts through once, since a second visit
    // would fail the check for distinct texts.
    for (const Experiment& experiment : allExperiments())
        if (articles.insert(experiment.article).second)
            for (const char* text : { experiment.article->physics, experiment.article->sound, experiment.article->use })
            {
                const int length = utf8(text).length();
                EXPECT_TRUE(length >= 67 && length <= 297) << text;
                EXPECT_TRUE(texts.insert(utf8(text)).second) << text;
                // A comparison of pointers, which is enough as text is a copy of this one. The
                // physics text is spared the check of its height.
                if (text == experiment.article->physics)
                    continue;
                juce::GlyphArrangement lines;
                lines.addJustifiedText(textFont(15.0f), utf8(text), 0.0f, 15.0f, 384.0f, juce::Justification::left,
                                       2.0f);
                EXPECT_LE(lines.getBoundingBox(0, -1, true).getBottom(), 108.0f) << text;
            }
    EXPECT_EQ(allExperiments().size(), 77u);
    EXPECT_EQ(articles.size(), 72u);               // the ready-made sounds share that of the oscilloscope
}

int openNumber(const Window& window, Lab lab)
{
    const Processor& processor = *window.host.processor;
    switch (lab)
    {
        case Lab::particles: return (int) processor.currentScene();
        case Lab::waves:     return (int) processor.storedValue("waveExperiment");
        // With its effects on, a sound page counts one further: a stored 1 gives 2.
        case Lab::sound:     return (int) processor.storedValue("soundGuide") + (int) window.editor->isOn("soundEffects");
        case Lab::workshop:  return (int) processor.shownRoom();
    }
    return -1;
}

bool isOpen(const Window& window, Lab lab, int variant)
{
    const auto stored = [&](const char* id) { return (int) window.host.processor->storedValue(id); };
    // A coupled mode above 0 goes before the style: mode 1 with style 0 is variant 3, not 0.
    if (lab == Lab::workshop)
        return (stored("coupledMode") > 0 ? 3 : stored("mechanicStyle")) == variant;
    // Here variant is an index, so a caller must keep negative ones away.
    const auto& layers = soundWaves::presets[variant];
    const auto holds = [&](const soundWaves::Layer& layer, const auto& ids)
    {
        return stored(ids[0]) == (int) layer.on && stored(ids[2]) == (int) layer.frequency;
    };
    // The length comes from the layers alone, so the table of parameters needs at least as many
    // rows.
    return std::equal(std::begin(layers), std::end(layers), std::begin(soundWaves::parameters), holds);
}

TEST(Library, everyEntryOpensWhatItNames)
{
    Window window;
    window.editor->setSize(1360, 740);             // with room for the guide
    auto& library = childOf<Library>(*window.editor);
    auto& guide = *childOf<juce::Viewport>(childOf<LabGuide>(*window.editor)).getViewedComponent();
    // The row of the list serves as index into allExperiments, so both must keep the same order.
    for (std::size_t row = 0; row < allExperiments().size(); ++row)
    {
        window.take({ "button Browse" });
        childOf<juce::ListBox>(library).selectRow((int) row);
        window.take({ "button Open" });
        EXPECT_FALSE(library.isVisible());
        const Experiment& chosen = allExperiments()[row];
        EXPECT_EQ(window.editor->shownLab(), chosen.lab) << chosen.name;
        EXPECT_EQ(openNumber(window, chosen.lab), chosen.number) << chosen.name;
        EXPECT_TRUE(chosen.variant < 0 || isOpen(window, chosen.lab, chosen.variant)) << chosen.name;
        EXPECT_TRUE(guide.getDescription().startsWith(utf8(chosen.article->physics))) << chosen.name;
    }
}

TEST(Library, wordsLabAndFavouritesNarrowTheListTogether)
{
    const Folder folder;
    Reader reader(folder.file);
    EXPECT_EQ(reader.names().size(), 77);
    expectSpokenNames(reader.library);
    const juce::StringArray sounds(soundControls::demoNames, (int) std::size(soundControls::demoNames));
    const juce::StringArray machines { "Pendulum keys", "Archimedes trammel", "Double pendulum harp",
                                       "Coupled pendulums" };
    reader.type("demo");
    EXPECT_EQ(reader.names(), sounds);
    reader.type(" \tMECHANICS  ");
    EXPECT_EQ(reader.names(), machines);
    // Nothing here has chosen a row. The favourite found below is Pendulum keys, so narrowing must
    // have selected the first.
    reader.click("Favourite");

    reader.type("pendulum");
    EXPECT_TRUE(reader.names().contains("Pendulum Wave"));
    reader.choose(5);                              // Experiments
    EXPECT_FALSE(reader.names().contains("Pendulum Wave"));
    // Otherwise the next click would have nothing to take away.
    EXPECT_GT(reader.names().size(), 1);
    reader.click("Favourites");
    EXPECT_EQ(reader.names(), juce::StringArray("Pendulum keys"));
    reader.choose(2);                              // Particle Lab
    EXPECT_EQ(reader.names().size(), 0);
    EXPECT_FALSE(childOf<juce::Button>(reader.library, "Open").isEnabled());
    reader.click("Clear all");
    EXPECT_EQ(reader.names().size(), 77);

    reader.list().selectRow(40);
    auto& search = childOf<juce::TextEditor>(reader.library);
    for (const Experiment& experiment : allExperiments())    // also where the articles of others have the word
    {
        // The lower-case copy is a temporary that lives until this statement ends, so its pointer
        // serves for the call.
        reader.type(experiment.name.toLowerCase().toRawUTF8());
        search.onReturnKey();
        EXPECT_EQ(reader.opened, experiment.name);
    }

    reader.library.browse();
    search.focusGained(juce::Component::focusChangedDirectly);
    search.insertTextAtCaret("canal");
    EXPECT_EQ(search.getText(), "canal") << "a new search takes the place of the last";
}

TEST(Library, favouritesKeepWhatOthersWrote)
{
    const Folder folder;
    folder.file.create();
    // A crash has left a zero.
    constexpr char marks[] = "Wave Tank/Open tank\nA later lab/Something\0\nExperiments/Optics ";
    // sizeof - 1 leaves off the terminator of the literal but keeps the zero within, where a
    // string length would stop.
    folder.file.replaceWithData(marks, sizeof marks - 1);
    Favourites here(folder.file), there(folder.file);
    here.read();
    there.read();
    EXPECT_TRUE(here.contains("Wave Tank/Open tank"));
    EXPECT_FALSE(here.contains("Experiments/Optics"));

    // there read the file before here wrote to it. Both calls must still add the mark, and the
    // file holds it once.
    EXPECT_TRUE(here.toggle("Experiments/Rhythm") && there.toggle("Experiments/Rhythm"));
    EXPECT_TRUE(here.toggle("Wave Tank/Open tank"));
    // The zero has become a line break, hence the empty line. The unknown lab and the blank after
    // Optics stay.
    EXPECT_EQ(folder.file.loadFileAsString(), "A later lab/Something\r\n\r\nExperiments/Optics \r\nExperiments/Rhythm");
}

// A disk without any room.
struct FullDisk
{
    FullDisk()
    {
        getrlimit(RLIMIT_FSIZE, &before);
        // The hard limit stays, because a process without privileges could not raise it again.
        const rlimit none { 0, before.rlim_max };
        setrlimit(RLIMIT_FSIZE, &none);
    }
    ~FullDisk()
    {
        setrlimit(RLIMIT_FSIZE, &before);
        std::signal(SIGXFSZ, handler);
    }
    // A write past the limit raises SIGXFSZ, which by default ends the process; ignored, it leaves
    // a write that fails. As a member initialiser this runs before the constructor lowers the
    // limit.
    void (*handler)(int) = std::signal(SIGXFSZ, SIG_IGN);
    rlimit before {};
};

TEST(Library, aMarkThatCannotBeSavedCostsNoOther)
{
    const Folder folder;
    Favourites favourites(folder.file);
    ASSERT_TRUE(favourites.toggle("Experiments/Optics"));
    {
        const FullDisk disk;
        EXPECT_FALSE(favourites.toggle("Experiments/Rhythm"));
    }
    EXPECT_EQ(folder.file.loadFileAsString(), "Experiments/Optics");
    // The failed save leaves no second file beside the first.
    EXPECT_EQ(folder.file.getParentDirectory().getNumberOfChildFiles(juce::File::findFiles), 1);
    EXPECT_FALSE(favourites.contains("Experiments/Rhythm"));
    EXPECT_TRUE(favourites.toggle("Experiments/Rhythm"));

    // One path is a folder, and the other has a file in place of its folder, so neither can be
    // written.
    Favourites unreadable(folder.path), withoutFolder(folder.file.getChildFile("Favourites.txt"));
    EXPECT_FALSE(unreadable.toggle("Experiments/Optics"));
    EXPECT_FALSE(withoutFolder.toggle("Experiments/Optics"));
    EXPECT_TRUE(folder.file.existsAsFile());
}

TEST(Library, theKeyboardOpensAndClosesIt)
{
    Window window;
    auto& library = childOf<Library>(*window.editor);
    for (const int letter : { 'F', 'f' })
    {
        EXPECT_TRUE(window.editor->keyPressed({ letter, juce::ModifierKeys::commandModifier, 0 }));
        EXPECT_TRUE(library.isVisible());
        EXPECT_TRUE(library.keyPressed(juce::KeyPress(juce::KeyPress::escapeKey)));
        EXPECT_FALSE(library.isVisible());
    }
    // Returned false, so the plain letter remains for the host.
    EXPECT_FALSE(window.editor->keyPressed({ 'f', {}, 'f' }));

    window.take({ "button About" });
    window.editor->setSize(1610, 1000);
    EXPECT_EQ(library.getBounds(), window.editor->getLocalBounds());
    EXPECT_TRUE(childOf<juce::Button>(library, "Close").isVisible());
    // About uses the same component as the library, with Close but without Open.
    EXPECT_FALSE(childOf<juce::Button>(library, "Open").isVisible());
}
} // namespace
} // namespace kelmo
