// The finished plug-in opens its window inside that of a host, paints it and keeps it up to date.
#ifdef __linux__
#include "tests/support/Bundle.h"

#include <gtest/gtest.h>
#include <pluginterfaces/gui/iplugview.h>

#include <chrono>
#include <cstdlib>
#include <map>
#include <poll.h>

#include <X11/Xlib.h>       // last: these define words like None and Success
#include <X11/Xutil.h>

DEF_CLASS_IID(Steinberg::Linux::IRunLoop)

namespace kelmo
{
namespace
{
// On Linux the host waits for the plug-in's events and hands them over.
struct RunLoop : Local<Steinberg::Linux::IRunLoop>
{
    Steinberg::tresult PLUGIN_API registerEventHandler(Steinberg::Linux::IEventHandler* handler, int file) override
    {
        handlers[file] = handler;
        return Steinberg::kResultTrue;
    }
    Steinberg::tresult PLUGIN_API unregisterEventHandler(Steinberg::Linux::IEventHandler* handler) override
    {
        std::erase_if(handlers, [handler](const auto& entry) { return entry.second == handler; });
        return Steinberg::kResultTrue;
    }
    Steinberg::tresult PLUGIN_API registerTimer(Steinberg::Linux::ITimerHandler*, Steinberg::uint64) override
    {
        return Steinberg::kNotImplemented;
    }
    Steinberg::tresult PLUGIN_API unregisterTimer(Steinberg::Linux::ITimerHandler*) override
    {
        return Steinberg::kNotImplemented;
    }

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

struct Frame : Local<Steinberg::IPlugFrame>
{
    Steinberg::tresult PLUGIN_API queryInterface(const Steinberg::TUID id, void** object) override
    {
        const bool asksForLoop = Steinberg::FUnknownPrivate::iidEqual(id, Steinberg::Linux::IRunLoop::iid);
        *object = asksForLoop ? &loop : nullptr;
        return asksForLoop ? Steinberg::kResultTrue : Steinberg::kNoInterface;
    }
    Steinberg::tresult PLUGIN_API resizeView(Steinberg::IPlugView*, Steinberg::ViewRect*) override
    {
        return Steinberg::kResultTrue;
    }
    RunLoop loop;
};

struct HostWindow
{
    HostWindow(unsigned width, unsigned height)
        : id(XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, width, height, 0, 0, 0))
    {
        XMapWindow(display, id);
        XSync(display, 0);
    }
    ~HostWindow() { XDestroyWindow(display, id), XCloseDisplay(display); }

    unsigned long colourAt(int x, int y)
    {
        XImage* const image = XGetImage(display, id, x, y, 1, 1, AllPlanes, ZPixmap);
        const unsigned long colour = image != nullptr ? XGetPixel(image, 0, 0) & 0xffffff : 0;
        if (image != nullptr)
            XDestroyImage(image);
        return colour;
    }

    Display* display = XOpenDisplay(nullptr);
    Window id;
};
} // namespace

TEST(HostBundle, opensItsWindowAndFollowsTheHost)
{
    if (std::getenv("DISPLAY") == nullptr)
        GTEST_SKIP() << "needs a display: run the tests with xvfb-run";
    using namespace std::chrono_literals;
    Bundle bundle;
    bundle.start();
    const auto view = Steinberg::owned(bundle.controller->createView(vst::ViewType::kEditor));
    ASSERT_NE(view, nullptr);
    Steinberg::ViewRect size;
    view->getSize(&size);
    EXPECT_GE(size.getWidth(), 940);
    EXPECT_GE(size.getHeight(), 708);

    // A bare display lacks names that a window manager would bring, and an error would end the program.
    XSetErrorHandler([](Display*, XErrorEvent*) { return 0; });
    HostWindow window((unsigned) size.getWidth(), (unsigned) size.getHeight());
    Frame frame;
    view->setFrame(&frame);
    ASSERT_EQ(view->attached((void*) window.id, Steinberg::kPlatformTypeX11EmbedWindowID), Steinberg::kResultTrue);
    frame.loop.run(1500ms);
    EXPECT_EQ(window.colourAt(34, 23), 0x372820u) << "the badge beside the title";

    // The button of the Wave Tank lights up when the host chooses that lab.
    const int waveTank = size.getWidth() - 18 - std::clamp(size.getWidth() - 774, 166, 236) - 12 - 412 + 105 + 8;
    const auto before = window.colourAt(waveTank, 40);
    bundle.controller->setParamNormalized(bundle.find("Laboratory"), 1.0);
    frame.loop.run(500ms);
    EXPECT_NE(window.colourAt(waveTank, 40), before);

    view->removed();
    view->setFrame(nullptr);
}
} // namespace kelmo
#endif
