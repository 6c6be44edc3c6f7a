// The picture of the open room, and the mouse in it.
#pragma once

#include "editor/Backdrop.h"
#include "editor/Pace.h"
#include "editor/rooms/RoomView.h"
#include "plugin/Snapshot.h"

#include <juce_audio_processors/juce_audio_processors.h>

#include <array>
#include <memory>

namespace kelmo
{
class ExperimentView : public juce::Component, public juce::SettableTooltipClient
{
public:
    explicit ExperimentView(Processor&);
    ~ExperimentView() override { cancelDrag(); }

    void update(const Snapshot&);          // repaints where something has changed
    void refresh();                        // 60 times a second: flashes fade
    void cancelDrag();                     // lets go without what a release would mean; a host waits for the end

    void paint(juce::Graphics&) override;
    void resized() override;
    void mouseDown(const juce::MouseEvent&) override;
    void mouseDrag(const juce::MouseEvent&) override;
    void mouseUp(const juce::MouseEvent&) override;
    void mouseWheelMove(const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    void open(WorkshopMode);
    void collectFlashes(const Snapshot&);
    void moveTo(Point);

    Processor& processor;
    std::array<std::unique_ptr<AnyRoomView>, roomCount> views;     // each made when its room is first open
    AnyRoomView* shown = nullptr;          // of the open room; there is always one
    RoomPicture picture;                   // the latest
    int handles = 0;                       // the set that the mouse can hold
    Backdrop backdrop;
    Pace pace { *this };
    Flashes flashes {};
    double lastFlash = 0.0;                // ms
    std::uint64_t seenEvents = 0;
    std::uint64_t seenResets = 0;

    WheelSteps wheelSteps;
    std::optional<Grip> grip;
    std::array<juce::RangedAudioParameter*, 2> held {};            // the grip's parameters; their gestures are open
};
} // namespace kelmo
