// The Experiments page on the audio thread: which room is open, its time, and the tone that follows its measurement.
#include "plugin/Processor.h"

namespace kelmo
{
WorkshopMode Processor::shownRoom() const
{
    return chosenRoom([this](CachedParameter parameter) { return latestValue(parameter); });
}

RoomPart Processor::shownPart() const
{
    return partOf(cardOf(shownRoom()), [this](CachedParameter parameter) { return latestValue(parameter); });
}

// The other parameters stay as they are, so that a host sees no more edits than it takes.
void Processor::openRoom(WorkshopMode mode)
{
    const auto chosen = (int) mode;
    if (chosen < 3)
        writeParameter("workshopMode", (float) chosen);
    if (chosen < firstScienceRoom)
        writeParameter("workshopExtended", (float) std::max(chosen - 2, 0));
    for (int room = firstScienceRoom; room < (int) roomCount; ++room)
        writeParameter(roomCards[(std::size_t) room].toggle, room == chosen ? 1.0f : 0.0f);
}

WorkshopMode Processor::frameRoom() const noexcept
{
    return chosenRoom([this](CachedParameter parameter) { return value(parameter); });
}

void Processor::configureWorkshop(const Frame& frame)
{
    const WorkshopMode chosen = frameRoom();
    const bool roomChanged = chosen != workshop.mode();
    if (roomChanged || workshopEntered || frame.restart != Restart::none)
    {
        nextStrikeAt.fill(0);
        workshop.refreshPicture();
    }
    if (roomChanged)
    {
        clearWaveFlares();
        releaseOutputNotes = true;
        outputBridge.raise();
        changed = true;
    }
    workshop.configure(*this, chosen);

    roomTick = { .seconds = 1.0 / sampleRate, .steps = frameStepsPerSample, .timeScale = frameTimeScale,
                 .root = whole("root"), .clock = frame.clock, .running = frameRun, .audible = isOn("audio") };
}

// Some rooms let an automated change wait for the next picture. It would end what the player has started meanwhile.
void Processor::followSettings()
{
    workshop.refreshPicture();
    workshop.configure(*this, frameRoom());
}

void Processor::advanceWorkshop(int offset)
{
    if (workshop.countSample(roomTick.seconds))
    {
        changed = true;
        workshop.configure(*this, workshop.mode());    // with what a room has put off until now
    }
    if (!frameRun)
        return;
    roomTick.clock.ppqPosition = (offset - frameOffset) * frameClock.quarterNotesPerSample + frameClock.ppqPosition;
    for (const Impact& impact : workshop.advance(roomTick))
        schedule(impact, frameMidiOut, offset);
}

bool Processor::listens() const noexcept
{
    return isOn("run") && isOn("workshopListen") && workshop.card().observable.name != nullptr;
}

// After another page has come, what still sounds of the tone fades out.
Stereo Processor::playLiveTone() noexcept
{
    const bool listening = lab == Lab::workshop && listens();
    if (!listening && !workshop.tone.sounds())
        return {};

    Listening settings { .root = whole("root"), .sampleRate = sampleRate, .glide = toneGlide };
    if (listening)
    {
        settings.observable = &workshop.card().observable;
        settings.level = value("workshopListenGain") * (isOn("workshopCueDensity") ? settings.observable->gain : 1.0f);
        if (workshop.tone.isDue() && isOn("workshopTuneLive"))
            settings.pitchClasses = pitchClasses(isOn("chord"));
    }
    return workshop.tone.next(settings, [this] { return workshop.measure(); });
}
} // namespace kelmo
