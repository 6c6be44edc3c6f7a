// Writes pictures of every page, tab and view of the window into a folder, in its smallest, usual and largest size:
//   QuorvaneEditorPictures <folder>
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

juce::String titleOf(const Path& path)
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
} // namespace

int main(int count, char** arguments)
{
    if (count < 2)
        return std::puts("usage: QuorvaneEditorPictures <folder>"), 1;
    const juce::File folder = juce::File::getCurrentWorkingDirectory().getChildFile(arguments[1]);
    folder.createDirectory();

    constexpr struct
    {
        int width;
        int height;
    } sizes[] = { { 940, 708 }, { 1360, 740 }, { 1610, 1000 } };
    Window camera;                       // its simulations run, while those of the tour stand still
    for (const auto* starts : { &particleLab, &waveTank, &soundPage })
    {
        Tour tour;
        std::set<std::string> seen;
        tour.onView = [&](const Path& path)
        {
            if (!showsSomethingNew(tour.window, seen))
                return;
            camera.open(path);
            camera.host.render(48000);
            for (const auto& size : sizes)
            {
                camera.editor->setSize(size.width, size.height);
                camera.editor->refreshEditor();
                const juce::String name = titleOf(path) + " " + juce::String(size.width) + ".png";
                writePicture(*camera.editor, folder.getChildFile(name));
            }
        };
        tour.explore(*starts);
    }
    return 0;
}
