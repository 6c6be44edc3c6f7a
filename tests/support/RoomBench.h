// A room by itself, without the plug-in around it: one sets its parameters, plays it, and sees what it reports.
#pragma once

#include "rooms/Room.h"

#include <gtest/gtest.h>

#include <vector>

namespace kelmo
{
template <typename Room> struct RoomBench
{
    struct Event : Impact
    {
        std::int64_t sample;               // since the beginning
    };

    // The parameters stand at their first values.
    RoomBench()
    {
        for (const ParameterRow& row : Room::card.parameters)
            if (const auto place = placeOf(row.id); place < cached::count)
                parameters.values[place] = row.values.initial;
        configure(true);
    }

    void set(const char* id, float value)
    {
        parameters.values[cachedPlaceOf(id)] = value;
        configure(false);
    }
    void press(int note, float velocity = 1.0f) { take([&](Impacts& impacts) { room->press({ note, velocity, root }, impacts); }); }
    void gesture(int code, Vec point = {}, Vec drag = {})
    {
        take([&](Impacts& impacts) { room->gesture({ code, point, drag, true, root }, impacts); });
    }
    void run(double seconds)
    {
        for (auto samples = (std::int64_t) (seconds * sampleRate); samples-- > 0; ++sample)
            take([&](Impacts& impacts) { advanceRoom(*room, tick(), impacts); });
    }
    // As a host moves it along a line: a new value with each picture.
    void draw(const char* id, float from, float to, int pictures)
    {
        for (int picture = 0; picture < pictures; ++picture)
        {
            set(id, from + (to - from) * (float) picture / (float) pictures);
            run(1.0 / 60.0);
        }
    }
    Tick tick() const
    {
        return { .seconds = 1.0 / sampleRate, .steps = roomStepsPerSecond / sampleRate * timeScale,
                 .timeScale = timeScale, .root = root, .clock = {}, .running = true, .audible = true };
    }
    // How many there were of a type.
    int count(Contact type) const
    {
        return (int) std::count_if(events.begin(), events.end(), [type](const Event& e) { return e.contact == type; });
    }

    static constexpr double sampleRate = 48000.0;
    std::unique_ptr<Room> room = std::make_unique<Room>();
    Parameters parameters;
    std::vector<Event> events;
    std::int64_t sample = 0;
    float timeScale = 1.0f;
    int root = 0;

private:
    static std::size_t placeOf(const char* id)
    {
        try { return cachedPlaceOf(id); }
        catch (const std::invalid_argument&) { return cached::count; }    // the room's own switch
    }
    void configure(bool entered)
    {
        if (room->configure(parameters, { .entered = entered, .pictureDue = true }) || entered)
            room->reset();
    }
    template <typename Happening> void take(Happening happening)
    {
        auto impacts = std::make_unique<Impacts>();
        happening(*impacts);
        for (const Impact& impact : *impacts)
            events.push_back({ impact, sample });
    }
};
} // namespace kelmo
