// Writes pictures of every page, tab and view of the window into a folder, in its smallest, usual and largest size:
//   QuorvaneEditorPictures <folder>
// or, quicker, only of some rooms of the Experiments page, each played for three seconds and with all its tabs:
//   QuorvaneEditorPictures <folder> "RLC Circuit" "Solar System"
#include "editor/rooms/RoomPage.h"
#include "tests/support/Tour.h"

#include <cstdio>

namespace
{
using namespace kelmo;

// A view deserves a picture when it shows a control that no view before it had.
bool showsSomethingNew(const Window& window, std::set<std::string>& seen)
{
    bool isNew = false;
    for (const juce::Component* const control : window.controls())
        isNew |= seen.insert(Window::nameOf(*control)).second;
    return isNew;
}

juce::String titleOf(const Steps& path)
{
    juce::StringArray parts;
    if (path.empty())
        return "Particle Lab";
    for (const Step& step : path)
    {
        const juce::String name = juce::String(step.control).fromFirstOccurrenceOf(" ", false, false);
        parts.add(step.item == 0 ? name : name + " " + juce::String(step.item));
    }
    return juce::File::createLegalFileName(parts.joinIntoString(" - ").replaceCharacter('/', '-'));
}

void writePicture(juce::Component& window, const juce::File& file)
{
    file.deleteFile();
    juce::FileOutputStream stream(file);
    juce::PNGImageFormat().writeImageToStream(window.createComponentSnapshot(window.getLocalBounds()), stream);
}

void writeAllSizes(Window& window, const juce::File& folder, const juce::String& title)
{
    constexpr struct
    {
        int width;
        int height;
    } sizes[] = { { 940, 708 }, { 1360, 740 }, { 1610, 1000 } };
    for (const auto& size : sizes)
    {
        window.editor->setSize(size.width, size.height);
        window.editor->refreshEditor();
        writePicture(*window.editor, folder.getChildFile(title + " " + juce::String(size.width) + ".png"));
    }
}

void writeRoom(const juce::File& folder, const juce::String& title)
{
    const auto room = std::find_if(roomCards.begin(), roomCards.end(), [&](const auto& card) { return title == card.title; });
    if (room == roomCards.end())
        return (void) std::printf("no room is called %s\n", title.toRawUTF8());

    Window window;
    window.open({ { "button Experiments" }, { "chooser Room", (int) (room - roomCards.begin()) + 1 } });
    for (int tick = 0; tick < 180; ++tick)
    {
        if (tick % 45 == 0)
            window.host.send(juce::MidiMessage::noteOn(1, 60 + tick / 15, 0.8f));
        window.host.render(800);
        window.editor->refreshEditor();
    }
    const auto tabs = pageOf((WorkshopMode) (room - roomCards.begin())).tabs;
    for (std::size_t tab = 0; tab < std::max<std::size_t>(tabs.size(), 1); ++tab)
    {
        if (!tabs.empty())
            window.take({ std::string("button ") + tabs[tab].name });
        writeAllSizes(window, folder, tabs.empty() ? title : title + " - " + tabs[tab].name);
    }
}
} // namespace

int main(int count, char** arguments)
{
    if (count < 2)
        return std::puts("usage: QuorvaneEditorPictures <folder> [room ...]"), 1;
    const juce::File folder = juce::File::getCurrentWorkingDirectory().getChildFile(arguments[1]);
    folder.createDirectory();
    for (int room = 2; room < count; ++room)
        writeRoom(folder, arguments[room]);
    if (count > 2)
        return 0;

    Window camera;                       // its simulations run, while those of the tour stand still
    for (const char* const overlay : { "button Browse", "button About" })
    {
        camera.open({ { overlay } });
        writeAllSizes(camera, folder, titleOf({ { overlay } }));
    }
    for (const auto* starts : { &particleLab, &waveTank, &soundPage, &experiments })
    {
        Tour tour;
        std::set<std::string> seen;
        tour.onView = [&](const Steps& path)
        {
            if (!showsSomethingNew(tour.window, seen))
                return;
            camera.open(path);
            camera.host.render(48000);
            writeAllSizes(camera, folder, titleOf(path));
        };
        tour.explore(*starts);
    }
    return 0;
}
