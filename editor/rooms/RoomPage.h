// What the Experiments page shows of a room: its controls, their lines, and its view. Each room has one, in
// editor/rooms/.
#pragma once

#include "editor/Controls.h"
#include "editor/Editor.h"
#include "editor/rooms/RoomView.h"

#include <memory>
#include <span>

namespace kelmo
{
struct RoomTab
{
    const char* name;
    const char* help;
};

struct RoomPage
{
    std::span<const ControlRow> controls;  // made when the room is opened for the first time
    std::span<const LayoutRow> rows;       // from top to bottom
    std::unique_ptr<AnyRoomView> (*makeView)(Processor&);
    std::span<const RoomTab> tabs = {};    // rows ask for theirs with onTab<0>, notOnTab<0> ...
    void (*bind)(Editor&) = nullptr;       // what a control does beyond its row
    void (*refresh)(Editor&) = nullptr;    // 60 times a second while the room is shown
};

template <typename View> std::unique_ptr<AnyRoomView> makeRoomView(Processor& processor)
{
    return std::make_unique<View>(processor);
}

const RoomPage& pageOf(WorkshopMode);

// Conditions for rows.
template <int tab> bool onTab(const Editor& editor) { return editor.roomTab == tab; }
template <int tab> bool notOnTab(const Editor& editor) { return editor.roomTab != tab; }
} // namespace kelmo
