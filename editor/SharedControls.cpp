// What more than one lab has: time and gravity, level and timing, the route of each event type, and the poses.
#include "editor/Editor.h"
#include "world/ParticleParameters.h"

#include <cmath>

namespace kelmo
{
using juce::String;

namespace
{
constexpr auto gravityNames = namesOf(gravities);
// Puts "Custom" in row 0, so gravity i stands in row i + 1. The handler in addSharedControls() and
// refreshGravityReference() both rely on this shift.
constexpr auto gravityChoices = labelsAfter("Custom", std::span(gravityNames));

// The ids are what the lookups in this file ask for, so a renamed row needs its lookups renamed
// too. Rows with posts() name their action here; "manualSlow", "renamePose" and "recallPose" get
// their handlers in the bind methods below. The evtWall rows serve all event types:
// selectEventRoute() attaches them to the parameters of the chosen one.
constexpr ControlRow shared[] = {
    fader("globalTime", "Global time scale", { 2, "x" })
        .help("Set global simulation speed. Sound Waves pitch follows this speed. Use the arrow keys for 0.01x steps. "
              "Click the value to type it. Double-click for 1x."),
    caption("timeNote", ""),
    button("manualSlow", "Hold slow")
        .help("Hold for quarter-speed physics. This control is recorded and automatable."),

    toggle("audio", "Audio"),
    toggle("midi", "MIDI"),
    toggle("run", "Pause"),
    toggle("split", "Split on collision"),
    button("restartScene", "Reset").posts(ActionKind::restartScene),
    button("dropBall", "Drop sphere").posts(ActionKind::dropBall),

    fader("gravity", "Gravity", { 2, " m/s²" }),
    selector("gravityReference", "Gravity reference", gravityChoices)
        .help("Apply a celestial body's surface gravity and point it down. Turning gravity is configured in Rules."),
    caption("gravityCaption", "Gravity preset"),

    heading("audibleEvents", "AUDIBLE EVENTS"),
    choice("instrument", "Event instrument"),
    fader("gain", "Level", { 1, " dB" }),
    choice("quantize", "Timing"),
    toggle("chord", "Follow incoming chord"),
    toggle("constrainExplicit", "Constrain assigned notes"),

    selector("eventType", "Event type").help("Set event type for the selected event."),
    choice("evtWallChannel", "MIDI channel").help("Set midi channel for the selected event."),
    choice("evtWallInstrument", "Instrument override").help("Set instrument override for the selected event."),
    noteFader("evtWallNote", "Event note")
        .help("Auto uses the source note or position mapping. An explicit MIDI note overrides this event type."),

    choice("poseSlot", "Pose slot")
        .help("Choose one of three poses. A pose is a snapshot of the lab in mid-motion, to which you can return."),
    button("renamePose", "Rename").help("Give the chosen pose a name."),
    button("savePose", "Save")
        .help("Save the lab as it is now, with all that moves in it, in the chosen pose. What the pose held is lost.")
        .posts(ActionKind::savePose),
    button("recallPose", "Recall")
        .help("Put the lab back to the moment at which the chosen pose was saved. This works in the experiment where "
              "you saved it."),
};
} // namespace

// The rows have to be added first, because all that follows looks controls up by id. The switches
// of the single events come from eventControls and not from the table, so a new event there gets
// its switch and tooltip by itself.
void Editor::addSharedControls()
{
    add(shared);
    for (const EventControl& event : eventControls)
    {
        add(toggle(event.id, event.name));
        button(event.id).setTooltip(String("Enable audio and MIDI for ") + event.name
                                    + ". Choose its instrument in Routing.");
    }
    button("dropBall").setName(Theme::dropButton);
    choice("gravityReference").onChange = [this]
    {
        // Row 0, "Custom", passes on -1, and row 3 passes on gravity 2. A negative row means that
        // nothing is chosen and changes nothing.
        if (const int row = chosen("gravityReference"); row >= 0)
            processor.chooseGravity(row - 1);
    };
    bindTime();
    bindHoldSlow();
    bindEventRouting();
    bindPoses();
}

void Editor::refreshSharedControls()
{
    // The button names what a click will do, not the present state: it says "Pause" while the lab
    // runs.
    button("run").setButtonText(isOn("run") ? "Pause" : "Run");
    Fader& time = fader("globalTime");
    // Left alone while the user drags or types, or each refresh would pull the value out of their
    // hands. During a replay the recorded pace is shown. Without dontSendNotification,
    // onValueChange would write the shown value back into the parameter.
    if (!timeDragging && !time.readout.isBeingEdited())
        time.slider.setValue(isReplaying() ? latest->timeScale : processor.shownTimeScale(),
                             juce::dontSendNotification);
    refreshGravityReference();
    refreshPoses();
    if (choice("eventType").box.isVisible())
        refreshEventChoices();             // a room's events can depend on its settings
}

// ---- Time

void Editor::bindTime()
{
    // Its parameter begins at 0, where an older control sets the pace; the slider does not, so it is driven by hand.
    Fader& time = fader("globalTime");
    // The fader's usual link to its parameter has to go before the slider gets a range of its own;
    // from here on only the handlers below write to it.
    time.detach();
    time.slider.setRange(0.15, 10.0, 0.01);
    // Puts 1x in the middle of the track. Otherwise the slow speeds, 0.15 to 1, would share less
    // than a tenth of the way.
    time.slider.setSkewFactorFromMidPoint(1.0);
    time.slider.setDoubleClickReturnValue(true, 1.0);
    time.slider.setWantsKeyboardFocus(true);

    // Serves for writing only. The empty callback ignores changes from outside, since
    // refreshSharedControls() fetches the value to show.
    timeAttachment = std::make_unique<juce::ParameterAttachment>(*processor.parameters.getParameter("globalTime"),
                                                                 [](float) {});
    time.slider.onDragStart = [this]
    {
        // Until onDragEnd, the flag makes every change part of this one gesture and keeps
        // refreshSharedControls() off the slider.
        timeDragging = true;
        timeAttachment->beginGesture();
    };
    time.slider.onValueChange = [this, &slider = time.slider]
    {
        // Within a drag the gesture is already open. A change without a drag has none, so it opens
        // and closes its own.
        const auto value = (float) slider.getValue();
        if (timeDragging)
            timeAttachment->setValueAsPartOfGesture(value);
        else
            timeAttachment->setValueAsCompleteGesture(value);
    };
    time.slider.onDragEnd = [this]
    {
        timeDragging = false;
        timeAttachment->endGesture();
    };
}

void Editor::bindHoldSlow()
{
    // A button also reports a state change when the mouse merely passes over it. The comparison
    // with slowHeld lets only a real press or release through, so gestures begin and end in pairs.
    button("manualSlow").onStateChange = [this]
    {
        const bool down = button("manualSlow").isDown();
        if (down == slowHeld)
            return;
        slowHeld = down;
        auto& slow = *processor.parameters.getParameter("manualSlow");
        // The gesture encloses both values: it begins before the 1 is sent and ends after the 0.
        if (down)
            slow.beginChangeGesture();
        slow.setValueNotifyingHost(down ? 1.0f : 0.0f);
        if (!down)
            slow.endChangeGesture();
    };
}

// Finishes whatever the user is still holding, so that no typed value is lost and no gesture stays
// open.
void Editor::letGo()
{
    for (Fader* const each : faders)
    {
        each->readout.hideEditor(false);               // takes what was typed
        each->letGo();
    }
    // Taken off first, so that a late state change of the button cannot end the gesture a second
    // time. The button has no effect on the parameter after this.
    button("manualSlow").onStateChange = nullptr;
    // Let go on the user's behalf: without it, the parameter would stay at quarter speed and the
    // host would wait for the end of the gesture.
    if (slowHeld)
    {
        auto& slow = *processor.parameters.getParameter("manualSlow");
        slow.setValueNotifyingHost(0.0f);
        slow.endChangeGesture();
    }
}

// ---- Gravity

void Editor::refreshGravityReference()
{
    const int row = processor.chosenGravity();
    // The chosen body is shown only while the gravity parameter still agrees with it. With an
    // acceleration of 9.81, a stored 9.813 still holds, while 9.82 falls back to row 0, "Custom".
    // The test for row >= 0 has to come first, as it guards the index.
    const bool holds = row >= 0 && std::abs(gravities[row].acceleration - processor.storedValue("gravity")) < 0.004f;
    choice("gravityReference").show(holds ? row + 1 : 0);
}

// ---- The route of an event type: its MIDI channel, instrument and note

void Editor::bindEventRouting()
{
    button("chord").setButtonText("Follow chord");
    button("constrainExplicit").setButtonText("Constrain notes");
    choice("eventType").onChange = [this] { selectEventRoute(); };
}

void Editor::selectEventRoute()
{
    // Without a chosen type the three controls stay attached to the route they had.
    const int type = chosen("eventType");
    if (type < 0)
        return;
    // The number of the type is its index in eventControls, and the parameter names are built from
    // the id found there: "evtWall" would give "evtWallChannel". The controls keep their own ids
    // whatever they are attached to, so the lookups below always say evtWall.
    const String id = eventControls[type].id;
    choice("evtWallChannel").attach(id + "Channel");
    choice("evtWallInstrument").attach(id + "Instrument");
    fader("evtWallNote").attach(id + "Note");
}

// Offers only the events that the present page can make. It runs at every refresh while the list
// is visible, so it returns early unless the set has changed or nothing is chosen.
void Editor::refreshEventChoices()
{
    std::vector<int> types;
    for (int type = 0; type < (int) Contact::count; ++type)
        if (page()->makesEvent((Contact) type))
            types.push_back(type);
    Choice& list = choice("eventType");
    if (types == eventChoiceTypes && list.chosen() >= 0)       // an old item that comes late leaves it empty
        return;

    // Remembered before clear() empties the list, so that the same type can be chosen again if it
    // is still offered.
    const int before = list.chosen();
    list.box.letGo();                  // it offers the old items
    list.box.clear(juce::dontSendNotification);
    // Item ids start at 1, because a ComboBox takes 0 for "nothing chosen"; hence type + 1.
    for (const int type : types)
        list.box.addItem(eventControls[type].name, type + 1);
    eventChoiceTypes = std::move(types);
    list.show(before);
    // The former type is gone or there was none, so the first one on offer steps in. On a page
    // without events the list stays empty.
    if (list.chosen() < 0 && !eventChoiceTypes.empty())
        list.show(eventChoiceTypes.front());
    // Called outright, so that the three controls follow even if show() reports no change.
    selectEventRoute();
}

void Editor::showEventRoute(Contact type)
{
    // The list has to be up to date first, or the type might have no item to show yet.
    refreshEventChoices();
    choice("eventType").show((int) type);
    selectEventRoute();
}

// The page adds its own rows below the shared ones. Those take 307 of the height, gaps included;
// an entry with nothing but a number is a gap. The choices are refreshed before anything is
// placed.
void Editor::placeEventRouting(juce::Rectangle<int>& area, std::span<const LayoutRow> below)
{
    std::vector<LayoutRow> rows {
        { 50, { "eventType" } },         { 8 },
        { 50, { "evtWallChannel" } },    { 8 },
        { 50, { "evtWallInstrument" } }, { 8 },
        { 35, { "evtWallNote" } },       { 13 },
        { 51, { "quantize" } },          { 6 },
        { 28, { "chord", "constrainExplicit" }, nullptr, 5 },
    };
    rows.insert(rows.end(), below.begin(), below.end());
    refreshEventChoices();
    place(rows, area);
}

// ---- Poses: three snapshots of the lab on screen

void Editor::bindPoses()
{
    button("renamePose").onClick = [this] { renamePose(); };
    button("recallPose").onClick = [this] { recallPose(); };
}

void Editor::refreshPoses()
{
    Choice& slots = choice("poseSlot");
    if (!slots.box.isVisible())
        return;
    // Taken before the loop, because show() has to put this slot back after each changed name.
    const int slot = poseSlot();
    // Only names that differ are touched, so a refresh without news leaves the list as it is.
    for (int i = 0; i < slots.box.getNumItems(); ++i)
        if (const String name = processor.poseName(i); name != slots.box.getItemText(i))
        {
            slots.box.changeItemText(i + 1, name);
            slots.show(slot);      // a list whose chosen item has another text counts as empty
        }
    button("recallPose").setEnabled(latest->poseRecallable[(std::size_t) slot]);
}

void Editor::recallPose()
{
    // The wave lab is asked directly and is told the slot. The other labs get an action without
    // one.
    if (lab != Lab::waves)
        processor.post({ .kind = ActionKind::recallPose });
    else
        processor.requestWavePoseRecall(poseSlot());
    refreshEditor();
}

void Editor::renamePose()
{
    // The answer comes later. The slot is captured by value, so the name reaches the pose that was
    // asked about even if another is chosen meanwhile.
    const int slot = poseSlot();
    const String name = processor.poseName(slot);      // "A  Sunrise", or "A" for one without a name
    // Cuts the letter off at 1 and the name off at 3: "A  Sunrise" gives "A" and "Sunrise". A bare
    // "A" is shorter than 3, so the field starts empty.
    question.ask("Name pose " + name.substring(0, 1), name.substring(3), 24,
                 [this, slot](const String& answer) { processor.renamePose(slot, answer); });
}
} // namespace kelmo
