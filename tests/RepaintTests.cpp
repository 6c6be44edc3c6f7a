// What an open window costs: it is painted again only where it would look different, and never waits for the sound.
#include "editor/DisplayPicture.h"
#include "editor/Editor.h"
#include "editor/Pace.h"
#include "tests/support/Host.h"

#include <gtest/gtest.h>

#include <future>

namespace kelmo
{
namespace
{
// It counts requests to paint, not paintings. JUCE passes a repaint of the component or of any
// visible child up to this object, so one refresh that touches three separate parts may add three.
struct Repaints : juce::CachedComponentImage       // of a component and all that lies in it
{
    explicit Repaints(int& counter) : count(counter) {}
    void paint(juce::Graphics&) override {}
    // The comma counts first and then yields false, which tells JUCE that the request goes no
    // further up. Nothing is therefore painted as a result of it.
    bool invalidateAll() override { return ++count, false; }
    bool invalidate(const juce::Rectangle<int>&) override { return ++count, false; }
    void releaseResources() override {}

    int& count;
};

using Settings = std::vector<std::pair<const char*, float>>;    // in the parameters' own units

struct OpenWindow
{
    // The settings go in before the host is prepared and the editor is built, so the window opens
    // on the view in question. It has to be visible, because JUCE drops repaints of a hidden
    // component.
    explicit OpenWindow(const Settings& settings)
    {
        for (const auto& [id, value] : settings)
            host.set(id, value);
        host.prepare();
        editor = std::make_unique<Editor>(*host.processor);
        editor->setVisible(true);
        play();
        // Attached only after a first round of play, so that the painting that comes with opening
        // is not counted. The editor takes ownership of the pointer.
        editor->setCachedComponentImage(new Repaints(repaints));
    }
    // Renders ten blocks and refreshes after each. It returns only what this call added, so
    // callers can compare one call with zero and ignore the result of another.
    int play()                                     // how often it was painted meanwhile
    {
        const int before = repaints;
        for (int tick = 0; tick < 10; ++tick)
        {
            host.render(800);
            editor->refreshEditor();
        }
        return repaints - before;
    }

    Host host;
    std::unique_ptr<Editor> editor;
    int repaints = 0;
};

// Goes byte by byte through the channels, so 200 against 197 gives 3. Both images must have the
// same size and pixel format, as the loops take their limits from the first.
int largestDifference(const juce::Image& first, const juce::Image& second)     // between two colours, up to 255
{
    const juce::Image::BitmapData a(first, juce::Image::BitmapData::readOnly);
    const juce::Image::BitmapData b(second, juce::Image::BitmapData::readOnly);
    int largest = 0;
    for (int y = 0; y < a.height; ++y)
        for (int byte = 0; byte < a.width * a.pixelStride; ++byte)
            largest = std::max(largest, std::abs(a.getLinePointer(y)[byte] - b.getLinePointer(y)[byte]));
    return largest;
}
} // namespace

TEST(Repaints, comeOnlyWhereSomethingMoves)
{
    const struct
    {
        const char* name;
        Settings settings;
        // A button to switch on once the window is open, or null where the settings alone lead to
        // the view.
        const char* latch = nullptr;
        // Checked both ways: a view marked true must not ask for a single repaint while running,
        // and one marked false must ask for at least one.
        bool restsWhileRunning = false;
    } views[] = {
        { "Particle Lab", {} },
        { "Wave Tank", { { "lab", 1.0f } }, "measure", true },
        { "beads", { { "lab", 1.0f }, { "waveView", 1.0f } }, nullptr, true },
        { "oscilloscope", { { "soundWavesActive", 1.0f } }, nullptr, true },
        { "waveguide", { { "soundWavesActive", 1.0f }, { "soundGuide", 1.0f } } },
        { "effects", { { "soundWavesActive", 1.0f }, { "soundGuide", 1.0f } }, "soundEffects", true },
    };
    // The windows stay open together so that one wait further down serves all six. Each lies on
    // the heap, because its counter is held by reference and must not move when the vector grows.
    std::vector<std::unique_ptr<OpenWindow>> paused;
    for (const auto& view : views)
    {
        OpenWindow& window = *paused.emplace_back(std::make_unique<OpenWindow>(view.settings));
        if (view.latch != nullptr)
            window.editor->button(view.latch).setToggleState(true, juce::sendNotificationSync);
        for (int second = 0; second < 12; ++second)        // until the record of the pickups is full
            window.play();
        EXPECT_EQ(window.play() == 0, view.restsWhileRunning) << view.name;

        window.host.send(juce::MidiMessage::noteOn(1, 60, 0.8f));
        EXPECT_GT(window.play(), 0) << view.name;
        window.host.set("run", 0.0f);
        // Takes up the repaints that the switch to pause itself causes.
        window.play();
    }
    juce::Thread::sleep(700);                              // until the last flash of a sound has faded
    for (std::size_t i = 0; i < paused.size(); ++i)
    {
        // This round is not counted, since it may still have to paint what changed during the
        // wait. Only the next one must be still.
        paused[i]->play();
        EXPECT_EQ(paused[i]->play(), 0) << views[i].name << " pauses";
    }
}

TEST(Repaints, areFewerWhereTheyTakeLong)
{
    struct View : juce::Component
    {
        void paint(juce::Graphics&) override
        {
            // It needs a name to live until the end of paint, so that the 7 ms of sleep fall
            // within its lifetime.
            const Pace::Painting painting(pace);
            juce::Thread::sleep(7);
        }
        Pace pace { *this };
    } view;
    int repaints = 0;
    view.setVisible(true);
    view.setCachedComponentImage(new Repaints(repaints));
    juce::Image image(juce::Image::RGB, 1, 1, true);
    juce::Graphics g(image);
    const auto refresh = [&](bool hasChanged)
    {
        const int before = repaints;
        view.pace.refresh(hasChanged);
        // The counting image stops each request, so the painting that would follow in a real
        // window is done here by hand.
        if (repaints > before)
            view.paint(g);
        juce::Thread::sleep(4);
    };
    // Thirty slow paintings come first, so that the pace has met their length before anything is
    // measured.
    for (int picture = 0; picture < 30; ++picture)
        view.paint(g);

    const double begin = juce::Time::getMillisecondCounterHiRes();
    while (juce::Time::getMillisecondCounterHiRes() < begin + 400.0)
        refresh(true);
    // The clock is read again because the loop overruns its 400 ms. After 411 ms, for example, 1 +
    // 10 = 11 repaints are allowed, the 1 being for a repaint right at the start.
    EXPECT_LE(repaints, 1 + (int) ((juce::Time::getMillisecondCounterHiRes() - begin) / 40.0));

    repaints = 0;
    refresh(true);
    // One change is followed by at least 80 ms without any. It must be painted exactly once,
    // whether at once or later: a pace that forgot a postponed change would leave the window out
    // of date.
    for (int later = 0; later < 20; ++later)
        refresh(false);
    EXPECT_EQ(repaints, 1) << "the last change";
}

TEST(Repaints, enlargeSmallImagesLikeTheFramework)
{
    // Fractions put the edges between pixels. At scale 2 the place ends at 129.4 by 91.8, still
    // inside the image of 140 by 100.
    const juce::Rectangle<float> place(3.3f, 5.7f, 61.4f, 40.2f);
    juce::Random random(1);
    for (const auto format : { juce::Image::RGB, juce::Image::ARGB })
        for (const float scale : { 1.0f, 2.0f })
        {
            juce::Image small(format, 8, 5, true);
            for (int pixel = 0; pixel < 40; ++pixel)
                small.setPixelAt(pixel % 8, pixel / 8, juce::Colour((juce::uint32) random.nextInt()));
            const auto paint = [&](const auto& draw)
            {
                juce::Image image(juce::Image::RGB, 140, 100, true);
                juce::Graphics g(image);
                g.addTransform(juce::AffineTransform::scale(scale));
                // A coloured ground makes the translucent pixels of the ARGB image count in the
                // comparison.
                g.fillAll(juce::Colours::orange);
                draw(g);
                return image;
            };
            const juce::Image expected = paint([&](juce::Graphics& g) { g.drawImage(small, place); });
            const juce::Image image = paint([&](juce::Graphics& g)
            {
                g.setColour(juce::Colours::white.withAlpha(0.2f));     // left over from what was drawn before
                drawEnlarged(g, small, place);
            });
            EXPECT_LE(largestDifference(image, expected), 3) << "format " << format << ", scale " << scale;
        }
}

TEST(Repaints, neverWaitForABlockOfTheSound)
{
    OpenWindow window({ { "lab", 1.0f } });
    window.editor->choice("poseSlot").place({ 0, 0, 100, 30 });
    std::promise<void> blockRuns, refreshed;
    // The lock has to be held by another thread, because the same thread could enter it again
    // without waiting. If the refresh did wait for it, the wait here would run out after five
    // seconds and free the lock, so the test fails instead of hanging.
    auto block = std::async(std::launch::async, [&]
    {
        const juce::ScopedLock lock(window.host.processor->getCallbackLock());
        blockRuns.set_value();
        return refreshed.get_future().wait_for(std::chrono::seconds(5)) == std::future_status::ready;
    });
    // Without this the refresh might be over before the lock is even taken, and the test would
    // prove nothing.
    blockRuns.get_future().wait();
    window.editor->refreshEditor();
    refreshed.set_value();
    EXPECT_TRUE(block.get());
}
} // namespace kelmo
