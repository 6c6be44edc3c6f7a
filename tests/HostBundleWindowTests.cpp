// The finished plug-in opens its window inside that of a host, paints it and keeps it up to date.
#ifdef __linux__
#include "tests/support/Bundle.h"

#include <gtest/gtest.h>
#include <pluginterfaces/gui/iplugview.h>

#include <chrono>
#include <cstdlib>
#include <functional>
#include <map>
#include <poll.h>

#include <X11/Xlib.h>       // last: these define words like None and Success
#include <X11/Xutil.h>

// Defines the IRunLoop::iid that Frame compares with below.
DEF_CLASS_IID(Steinberg::Linux::IRunLoop)

namespace kelmo
{
namespace
{
// On Linux the host waits for the plug-in's events and hands them over.
struct RunLoop : Local<Steinberg::Linux::IRunLoop>
{
    // Kept by file, so a second handler for the same file takes the place of the first.
    Steinberg::tresult PLUGIN_API registerEventHandler(Steinberg::Linux::IEventHandler* handler, int file) override
    {
        handlers[file] = handler;
        return Steinberg::kResultTrue;
    }
    Steinberg::tresult PLUGIN_API unregisterEventHandler(Steinberg::Linux::IEventHandler* handler) override
    {
        // One handler may serve several files, and this removes it from each of them.
        std::erase_if(handlers, [handler](const auto& entry) { return entry.second == handler; });
        return Steinberg::kResultTrue;
    }
    // Timers are turned down, so what the plug-in does on its window has to be driven by its
    // files.
    Steinberg::tresult PLUGIN_API registerTimer(Steinberg::Linux::ITimerHandler*, Steinberg::uint64) override
    {
        return Steinberg::kNotImplemented;
    }
    Steinberg::tresult PLUGIN_API unregisterTimer(Steinberg::Linux::ITimerHandler*) override
    {
        return Steinberg::kNotImplemented;
    }

    // Polls the registered files in turn, waiting up to 1 ms for each, until the time is over. The
    // clock is read between rounds, so a slow handler can make it last longer. With a duration of
    // 0 it returns without a round.
    void run(std::chrono::milliseconds duration)
    {
        const auto end = std::chrono::steady_clock::now() + duration;
        while (std::chrono::steady_clock::now() < end)
            for (const auto& [file, handler] : std::map(handlers))     // a copy: handlers come and go meanwhile
                if (pollfd waiting { file, POLLIN, 0 }; poll(&waiting, 1, 1) > 0)
                    handler->onFDIsSet(file);
    }

    std::map<int, Steinberg::Linux::IEventHandler*> handlers;
};

// The plug-in is given this object as its frame and can ask it for the run loop. Any other
// interface is refused, with a null pointer.
struct Frame : Local<Steinberg::IPlugFrame>
{
    Steinberg::tresult PLUGIN_API queryInterface(const Steinberg::TUID id, void** object) override
    {
        const bool asksForLoop = Steinberg::FUnknownPrivate::iidEqual(id, Steinberg::Linux::IRunLoop::iid);
        *object = asksForLoop ? &loop : nullptr;
        return asksForLoop ? Steinberg::kResultTrue : Steinberg::kNoInterface;
    }
    // Agrees to a new size but leaves the host's window as it is.
    Steinberg::tresult PLUGIN_API resizeView(Steinberg::IPlugView*, Steinberg::ViewRect*) override
    {
        return Steinberg::kResultTrue;
    }
    RunLoop loop;
};

// Where a host hears that a song has unsaved work, or that it has to start the plug-in anew.
struct ChangeHandler : Local<vst::IComponentHandler>
{
    // Counts the calls that report unsaved work. hear runs within the call, so a test can look at
    // the state at the very moment the host is told.
    struct Marks : Local<vst::IComponentHandler2>
    {
        Steinberg::tresult PLUGIN_API setDirty(Steinberg::TBool state) override
        {
            count += state != 0 ? 1 : 0;
            hear();
            return Steinberg::kResultOk;
        }
        Steinberg::tresult PLUGIN_API requestOpenEditor(Steinberg::FIDString) override { return Steinberg::kResultOk; }
        Steinberg::tresult PLUGIN_API startGroupEdit() override { return Steinberg::kResultOk; }
        Steinberg::tresult PLUGIN_API finishGroupEdit() override { return Steinberg::kResultOk; }
        int count = 0;
        // Does nothing until a test sets it, since setDirty calls it without asking.
        std::function<void()> hear = [] {};
    };

    // The marks are an object of their own, so they have to be handed out here; a cast of the
    // handler would not find them.
    Steinberg::tresult PLUGIN_API queryInterface(const Steinberg::TUID id, void** object) override
    {
        const bool asksForMarks = Steinberg::FUnknownPrivate::iidEqual(id, vst::IComponentHandler2::iid);
        *object = asksForMarks ? &marks : nullptr;
        return asksForMarks ? Steinberg::kResultTrue : Steinberg::kNoInterface;
    }
    Steinberg::tresult PLUGIN_API beginEdit(vst::ParamID) override { return Steinberg::kResultOk; }
    Steinberg::tresult PLUGIN_API performEdit(vst::ParamID, vst::ParamValue) override { return Steinberg::kResultOk; }
    Steinberg::tresult PLUGIN_API endEdit(vst::ParamID) override { return Steinberg::kResultOk; }
    Steinberg::tresult PLUGIN_API restartComponent(Steinberg::int32) override
    {
        ++restarts;
        return Steinberg::kResultOk;
    }
    Marks marks;
    int restarts = 0;
};

struct HostWindow
{
    HostWindow(int left, unsigned width, unsigned height)
        : id(XCreateSimpleWindow(display, DefaultRootWindow(display), left, 0, width, height, 0, 0, 0))
    {
        XMapWindow(display, id);
        // Waits until the server has made the window, because its id is passed on to the plug-in
        // right after.
        XSync(display, 0);
    }
    ~HostWindow() { XDestroyWindow(display, id), XCloseDisplay(display); }

    // Gives red, green and blue as 0xRRGGBB, or 0 (black) if the image cannot be read.
    unsigned long colourAt(int x, int y)
    {
        XImage* const image = XGetImage(display, id, x, y, 1, 1, AllPlanes, ZPixmap);
        const unsigned long colour = image != nullptr ? XGetPixel(image, 0, 0) & 0xffffff : 0;
        if (image != nullptr)
            XDestroyImage(image);
        return colour;
    }

    // On what lies in the window, as a mouse does.
    void click(int x, int y)
    {
        Window root = 0, parent = 0, *children = nullptr;
        unsigned count = 0;
        // The plug-in's window is a child of this one, and the events go straight to it, wherever
        // the real pointer is. Without a child the assertion leaves this method, but the test that
        // called it goes on.
        XQueryTree(display, id, &root, &parent, &children, &count);
        ASSERT_GT(count, 0u);
        for (const int type : { ButtonPress, ButtonRelease })
        {
            XEvent event {};
            event.type = type;
            event.xbutton.window = children[0];
            event.xbutton.root = root;
            event.xbutton.x = event.xbutton.x_root = x;
            event.xbutton.y = event.xbutton.y_root = y;
            event.xbutton.button = Button1;
            XSendEvent(display, children[0], 0, ButtonPressMask, &event);
        }
        XFree(children);
        XSync(display, 0);
    }

    // Has to stay above id: members are initialised in the order of their declaration, and the
    // window is made with this display.
    Display* display = XOpenDisplay(nullptr);
    Window id;
};

// The plug-in's window within that of a host.
struct OpenWindow
{
    // The size is asked first because the host's window is made to fit it. The frame is set before
    // the view is attached, so that the run loop can be had while attaching. The loop then runs
    // for 1.5 seconds, in which the plug-in can paint.
    explicit OpenWindow(Bundle& bundle, int left = 0)
        : view(Steinberg::owned(bundle.controller->createView(vst::ViewType::kEditor)))
    {
        using namespace std::chrono_literals;
        // A bare display lacks names that a window manager would bring, and an error would end the program.
        XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
        view->getSize(&size);
        window = std::make_unique<HostWindow>(left, (unsigned) size.getWidth(), (unsigned) size.getHeight());
        view->setFrame(&frame);
        EXPECT_EQ(view->attached((void*) window->id, Steinberg::kPlatformTypeX11EmbedWindowID), Steinberg::kResultTrue);
        frame.loop.run(1500ms);
    }
    // The view leaves the window and lets go of the frame before the members are destroyed, which
    // happens in reverse order: the frame first, then the window, and the view last.
    ~OpenWindow()
    {
        view->removed();
        view->setFrame(nullptr);
    }

    Steinberg::IPtr<Steinberg::IPlugView> view;
    Steinberg::ViewRect size;
    std::unique_ptr<HostWindow> window;
    Frame frame;
};
} // namespace

TEST(HostBundle, opensItsWindowAndFollowsTheHost)
{
    if (std::getenv("DISPLAY") == nullptr)
        GTEST_SKIP() << "needs a display: run the tests with xvfb-run";
    using namespace std::chrono_literals;
    Bundle bundle;
    bundle.start();
    OpenWindow open(bundle);
    const int width = open.size.getWidth();
    EXPECT_GE(width, 940);
    EXPECT_GE(open.size.getHeight(), 708);
    EXPECT_EQ(open.window->colourAt(34, 23), 0x372820u) << "the badge beside the title";

    // The button of the Wave Tank lights up when the host chooses that lab.
    const int waveTank = width - 18 - std::clamp(width - 774, 166, 236) - 12 - 412 + 105 + 8;
    const auto before = open.window->colourAt(waveTank, 40);
    bundle.controller->setParamNormalized(bundle.find("Laboratory"), 1.0);
    // The new colour can appear only if the plug-in's events are handed over for a while.
    open.frame.loop.run(500ms);
    EXPECT_NE(open.window->colourAt(waveTank, 40), before);
}

// As a player does it: record, save, open the project another day, and replay.
TEST(HostBundle, keepsAPerformanceWithTheProject)
{
    if (std::getenv("DISPLAY") == nullptr)
        GTEST_SKIP() << "needs a display: run the tests with xvfb-run";
    using namespace std::chrono_literals;
    constexpr int record = 296, replay = 370, footer = 36;    // middles of the two buttons, from the left and from below
    constexpr int besideTheOtherTests = 3000;                 // px; these look at what their windows show
    const auto hear = [](Bundle& bundle, std::vector<float>& heard)
    {
        const auto sound = bundle.play();
        heard.insert(heard.end(), sound.begin(), sound.end());
    };

    std::vector<float> original;
    Steinberg::MemoryStream project;
    ChangeHandler player, listener;
    {
        Bundle bundle;
        bundle.controller->setComponentHandler(&player);
        bundle.start();
        OpenWindow open(bundle, besideTheOtherTests);
        // Writes the state into project and tells whether it holds a take. The stream is emptied
        // first, or the end of a longer, older state could remain. Each call replaces project, so
        // the second half of the test loads what was saved last.
        const auto save = [&]
        {
            project.setSize(0);
            project.seek(0, Steinberg::IBStream::kIBSeekSet, nullptr);
            bundle.component->getState(&project);
            return std::string_view(project.getData(), (std::size_t) project.getSize()).find("PERFORMANCE_TAKE")
                   != std::string_view::npos;
        };
        EXPECT_FALSE(save());
        EXPECT_EQ(player.marks.count, 0);
        bool isInState = false;
        player.marks.hear = [&] { isInState = save(); };
        open.window->click(record, open.size.getHeight() - footer);
        // The click takes effect at some later time, so window events and audio blocks take turns
        // until the take shows up in the state. After 200 rounds, about 10 seconds, it gives up,
        // and the assertion below fails if there is still no take.
        for (int wait = 0; wait < 200 && !save(); ++wait)
        {
            open.frame.loop.run(50ms);
            bundle.play();
        }
        bundle.press(60, 0.9f);
        bundle.press(67, 0.5f);
        for (int block = 0; block < 60; ++block)
            hear(bundle, original);
        ASSERT_TRUE(save());
        // Gives the plug-in time to tell the host, which has to happen exactly once for the whole
        // take.
        open.frame.loop.run(100ms);
        EXPECT_EQ(player.marks.count, 1);
        EXPECT_TRUE(isInState) << "when the host heard of it";
        EXPECT_EQ(player.restarts, 0) << "some hosts would write the old state back";
    }
    // Silence would be easy to find again, so the recording has to be audible for the search below
    // to mean anything.
    EXPECT_GT(*std::ranges::max_element(original), 0.01f);

    // A new instance, made after the first one and its window are gone, so it knows the take from
    // project alone.
    Bundle bundle;
    bundle.controller->setComponentHandler(&listener);
    project.seek(0, Steinberg::IBStream::kIBSeekSet, nullptr);
    ASSERT_EQ(bundle.component->setState(&project), Steinberg::kResultOk);
    bundle.start();
    OpenWindow open(bundle, besideTheOtherTests);
    open.window->click(replay, open.size.getHeight() - footer);
    std::vector<float> again;
    for (int block = 0; block < 1000; ++block)
    {
        // The first 200 blocks leave 10 ms each for the click, 2 seconds in all. After that a
        // duration of 0 returns at once, and the remaining blocks are played without waiting.
        open.frame.loop.run(block < 200 ? 10ms : 0ms);        // the click arrives when it arrives
        hear(bundle, again);
    }
    // It is not known in which block the replay begins, so the recording is searched for in the
    // whole. It has to be there sample for sample.
    EXPECT_FALSE(std::ranges::search(again, original).empty());
    // Loading and replaying change nothing that would need saving.
    EXPECT_EQ(listener.marks.count, 0);
}
} // namespace kelmo
#endif
