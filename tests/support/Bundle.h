// The finished plug-in, loaded from its folder the way a host loads it, with nothing but the VST3 interfaces in between.
#pragma once

#include <pluginterfaces/vst/ivstaudioprocessor.h>
#include <pluginterfaces/vst/ivsteditcontroller.h>
#include <pluginterfaces/vst/ivstevents.h>
#include <pluginterfaces/vst/ivstmessage.h>
#include <pluginterfaces/vst/ivstparameterchanges.h>
#include <public.sdk/source/common/memorystream.h>
#include <public.sdk/source/vst/hosting/hostclasses.h>
#include <public.sdk/source/vst/hosting/module.h>

#include <algorithm>
#include <array>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

namespace kelmo
{
namespace vst = Steinberg::Vst;

// An object that lives on the stack, whatever the plug-in does with its references.
template <typename Interface> struct Local : Interface
{
    // Offers no further interface, so the plug-in has to work with the one that it was handed. The
    // pointer is cleared first, as the caller may look at it in spite of the answer.
    Steinberg::tresult PLUGIN_API queryInterface(const Steinberg::TUID, void** object) override
    {
        *object = nullptr;
        return Steinberg::kNoInterface;
    }
    // The count stands at 1 and release() deletes nothing. The object's scope alone ends its life,
    // so it has to outlast the call that it is passed to.
    Steinberg::uint32 PLUGIN_API addRef() override { return 1; }
    Steinberg::uint32 PLUGIN_API release() override { return 1; }
};

// The points of one parameter for one block, in order.
struct PointQueue final : Local<vst::IParamValueQueue>
{
    struct Point
    {
        int offset;
        double value;
    };
    PointQueue(vst::ParamID parameterId, std::vector<Point> pointList) : id(parameterId), points(std::move(pointList)) {}

    vst::ParamID PLUGIN_API getParameterId() override { return id; }
    Steinberg::int32 PLUGIN_API getPointCount() override { return (Steinberg::int32) points.size(); }
    Steinberg::tresult PLUGIN_API getPoint(Steinberg::int32 index, Steinberg::int32& offset,
                                           vst::ParamValue& value) override
    {
        // Tested while the index is still signed: a negative one would turn into a huge position
        // after the cast.
        if (index < 0 || index >= getPointCount())
            return Steinberg::kResultFalse;
        offset = points[(std::size_t) index].offset;
        value = points[(std::size_t) index].value;
        return Steinberg::kResultTrue;
    }
    Steinberg::tresult PLUGIN_API addPoint(Steinberg::int32, vst::ParamValue, Steinberg::int32&) override
    {
        // These queues carry automation towards the plug-in only, so the points stay those given
        // to the constructor.
        return Steinberg::kNotImplemented;
    }

    vst::ParamID id;
    std::vector<Point> points;
};

// The queues are held by value and handed out by address. Those addresses stay good because
// nothing adds to the vector during a block.
struct Changes : Local<vst::IParameterChanges>
{
    explicit Changes(std::vector<PointQueue> all) : queues(std::move(all)) {}

    Steinberg::int32 PLUGIN_API getParameterCount() override { return (Steinberg::int32) queues.size(); }
    vst::IParamValueQueue* PLUGIN_API getParameterData(Steinberg::int32 index) override
    {
        return &queues[(std::size_t) index];
    }
    vst::IParamValueQueue* PLUGIN_API addParameterData(const vst::ParamID&, Steinberg::int32&) override { return nullptr; }

    std::vector<PointQueue> queues;
};

// Serves both directions: the bench fills it with keys for the plug-in, and the plug-in adds its
// own notes through addEvent().
struct Notes : Local<vst::IEventList>
{
    Steinberg::int32 PLUGIN_API getEventCount() override { return (Steinberg::int32) events.size(); }
    Steinberg::tresult PLUGIN_API getEvent(Steinberg::int32 index, vst::Event& event) override
    {
        if (index < 0 || index >= getEventCount())
            return Steinberg::kResultFalse;
        event = events[(std::size_t) index];
        return Steinberg::kResultTrue;
    }
    Steinberg::tresult PLUGIN_API addEvent(vst::Event& event) override
    {
        // Stored as a copy, so the plug-in may pass an event from its own stack.
        events.push_back(event);
        return Steinberg::kResultTrue;
    }

    std::vector<vst::Event> events;
};

inline std::string plainText(const vst::String128 text)
{
    std::string plain;
    // Each UTF-16 unit is cut down to one char up to the closing zero. That keeps ASCII as it is,
    // so titles to be looked up should hold nothing else.
    for (const vst::TChar* letter = text; *letter != 0; ++letter)
        plain += (char) *letter;
    return plain;
}

// Construction loads the module and joins its two halves. start() has to come before the first
// play() or process(); press() only queues a key for the block that follows.
struct Bundle
{
    // Announced to the plug-in as the largest block, so process() may be given shorter spans but
    // no longer ones.
    static constexpr int blockLength = 512;

    Bundle()
    {
        std::string error;
        module = VST3::Hosting::Module::create(QUORVANE_BUNDLE, error);
        // A module that does not load comes back as null, with the reason in the text, which
        // becomes the message of the exception.
        if (module == nullptr)
            throw std::runtime_error(error);
        component = create<vst::IComponent>("Audio Module Class");
        controller = create<vst::IEditController>("Component Controller Class");
        // Both halves are initialized before they are connected, as they may exchange messages as
        // soon as they know each other.
        component->initialize(&application);
        controller->initialize(&application);
        connect(component, controller);
        connect(controller, component);
        // The processor is not a third object but another interface of the component, so it needs
        // no initialization of its own.
        processor = Steinberg::FUnknownPtr<vst::IAudioProcessor>(component);
    }
    ~Bundle()
    {
        // Runs while the pointers still hold their objects; the members release them only after
        // this body.
        controller->terminate();
        component->terminate();
    }
    Bundle(const Bundle&) = delete;
    Bundle& operator=(const Bundle&) = delete;

    void start()
    {
        // The order is that of VST3: the setup is given while the component is inactive, then come
        // the bus, activation and at last processing.
        vst::ProcessSetup setup { vst::kRealtime, vst::kSample32, blockLength, 48000.0 };
        processor->setupProcessing(setup);
        component->activateBus(vst::kAudio, vst::kOutput, 0, true);
        component->setActive(true);
        processor->setProcessing(true);
    }

    // The left channel of one block.
    std::array<float, blockLength> play(std::vector<PointQueue> automation = {})
    {
        // Filled with zeros, so a plug-in that writes nothing reads as silence and not as chance
        // values.
        std::array<float, blockLength> left {}, right {};
        process(left, right, std::move(automation));
        return left;
    }
    Steinberg::tresult process(std::span<float> left, std::span<float> right, std::vector<PointQueue> automation = {})
    {
        // A local is enough, as the plug-in may use the changes only until process() returns.
        Changes changes(std::move(automation));
        float* channels[] = { left.data(), right.data() };
        vst::AudioBusBuffers output;
        output.numChannels = 2;
        output.channelBuffers32 = channels;
        vst::ProcessData data;
        data.processMode = mode;
        data.symbolicSampleSize = vst::kSample32;
        // The left span sets the length of the block; the right one must be at least as long.
        data.numSamples = (Steinberg::int32) left.size();
        data.numOutputs = 1;
        data.outputs = &output;
        data.inputParameterChanges = &changes;
        data.inputEvents = &notesIn;
        data.outputEvents = &notesOut;
        // Cleared before the call, so that afterwards it holds the notes of this block alone and a
        // test can read them until the next one.
        notesOut.events.clear();
        const Steinberg::tresult answer = processor->process(data);
        // Cleared after the call; otherwise the same key would be pressed again in each later
        // block.
        notesIn.events.clear();
        return answer;
    }

    // A key pressed at the start of the next block.
    void press(int key, float velocity)
    {
        // Zeroed, which puts the note at offset 0 on the first bus and channel.
        vst::Event event {};
        event.type = vst::Event::kNoteOnEvent;
        event.noteOn.pitch = (Steinberg::int16) key;
        event.noteOn.velocity = velocity;
        // In VST3, -1 stands for a note without an identity of its own.
        event.noteOn.noteId = -1;
        notesIn.addEvent(event);
    }

    vst::ParameterInfo parameter(int index) const
    {
        vst::ParameterInfo info {};
        controller->getParameterInfo(index, info);
        return info;
    }
    vst::ParamID find(const std::string& title) const
    {
        for (int index = 0; index < controller->getParameterCount(); ++index)
            if (const auto info = parameter(index); plainText(info.title) == title)
                return info.id;
        // A title that is not found ends the test at once, instead of automating some other
        // parameter unnoticed.
        throw std::runtime_error("no parameter " + title);
    }

    Notes notesIn, notesOut;    // of the next block, and of the last one
    Steinberg::int32 mode = vst::kRealtime;

    // Declared ahead of the objects made from it. Members go in reverse order, so the plug-in's
    // code stays loaded until the last pointer into it is released.
    VST3::Hosting::Module::Ptr module;
    vst::HostApplication application;
    Steinberg::IPtr<vst::IComponent> component;
    Steinberg::IPtr<vst::IEditController> controller;
    Steinberg::IPtr<vst::IAudioProcessor> processor;

private:
    template <typename Interface> Steinberg::IPtr<Interface> create(const std::string& category)
    {
        // Takes the first class of the category that can be made with the wanted interface; one
        // that yields null is passed over.
        for (const auto& info : module->getFactory().classInfos())
            if (info.category() == category)
                if (auto object = module->getFactory().createInstance<Interface>(info.ID()))
                    return object;
        throw std::runtime_error("the bundle makes no " + category);
    }
    static void connect(Steinberg::FUnknown* from, Steinberg::FUnknown* to)
    {
        // Works in one direction only, so the constructor calls it twice. Both ends have to offer
        // IConnectionPoint.
        Steinberg::FUnknownPtr<vst::IConnectionPoint> source(from), target(to);
        source->connect(target);
    }
};
} // namespace kelmo
