// What all rooms' views ask of the instrument and of the screen.
#include "editor/rooms/RoomView.h"

#include "plugin/Processor.h"

namespace kelmo
{
// The gesture's number travels as the argument of a workshopGesture action.
void AnyRoomView::post(int gesture, Vec point, Vec drag) const
{
    post(ActionKind::workshopGesture, point, drag, gesture);
}

void AnyRoomView::post(ActionKind kind, Vec point, Vec drag, int argument) const
{
    processor.post({ kind, point, argument, drag });
}

// Differs from post() by the isStep mark and by having no drag.
void AnyRoomView::postStep(int gesture, Vec point) const
{
    processor.post({ .kind = ActionKind::workshopGesture, .p = point, .argument = gesture, .isStep = true });
}

float AnyRoomView::value(const char* parameter) const { return processor.storedValue(parameter); }

void AnyRoomView::set(const char* parameter, float newValue) const { processor.writeParameter(parameter, newValue); }

// The frame is widened by 4 px, so a press just beside the map still counts.
bool AnyRoomView::isOnMap(const juce::MouseEvent& event) const
{
    return RoomMap(area).frame().expanded(4.0f).contains(event.position);
}

bool AnyRoomView::takesAway(const juce::MouseEvent& event) { return event.mods.isPopupMenu() || event.mods.isCtrlDown(); }

int AnyRoomView::semitones(const juce::MouseEvent& event, int steps)
{
    return event.mods.isShiftDown() ? 12 * steps : steps;
}

void AnyRoomView::drawFlashes(Graphics& g, Point shift) const
{
    const RoomMap map(area);
    // The range spans the whole enumeration, so each kind of contact flashes here, whichever room
    // sent it.
    eachFlash({ Contact {}, Contact::count }, 510.0, [&](const Flash& flash, float age)
    {
        const bool isGold = flash.contact == Contact::optArrival || flash.contact == Contact::rhythmAlign
                            || flash.contact == Contact::solarPlanet;
        const Colour colour = isGold ? hues::gold : flash.contact == Contact::lorenzB ? hues::lavender : hues::teal;
        // The ring grows from 5 to 29 px while it fades from 0.58 to nothing; after 255 ms it has
        // a radius of 17 and an alpha of 0.29.
        g.setColour(colour.withAlpha((1.0f - age) * 0.58f));
        ring(g, map.toScreen(flash.position) + shift, 5.0f + 24.0f * age, 1.35f);
    });
}
} // namespace kelmo
