// The picture of the four mechanisms, with the handles on all that swings and turns. Mechanics.cpp has what they share.
#pragma once

#include "editor/rooms/RoomView.h"
#include "rooms/Mechanics.h"

#include <vector>

namespace kelmo::mechanics
{
// One view for all four mechanisms, with a drawing and a press method for each, reached through
// face(). The places of the handles are worked out anew from settings and state at each call, so
// that drawing and hit-testing can share the same points.
class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void paintStill(Graphics&) const override;
    float stillDependsOn() const override { return (float) settings().mechanism; }
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    void wheel(const juce::MouseEvent&, int steps) override;
    // This is the number of the mechanism and not a count: it differs as soon as another mechanism
    // brings other handles.
    int handles() const override { return (int) settings().mechanism; }
    String help() const override
    {
        return settings().mechanism == Mechanism::coupled
                   ? "Pull either bob sideways and release. The spring transfers energy between the pendulums."
                   : "";
    }

private:
    struct Face
    {
        const char* title;
        const char* formula;
        const char* hint;
        // Both pointers are to const methods, so a face can't change the view's members. What a
        // drag does goes out through the grip.
        void (View::*draw)(Graphics&) const;
        std::optional<Grip> (View::*press)(const juce::MouseEvent&) const;
    };
    static const Face faces[];
    // The index isn't checked, so the table needs an entry for each mechanism, in the order of the
    // enum.
    const Face& face() const { return faces[(std::size_t) settings().mechanism]; }

    const Settings& settings() const { return picture.settings; }
    Point toScreen(Vec place) const { return RoomMap(area).toScreen(place); }
    Vec toWorld(Point place) const { return RoomMap(area).toWorld(place); }
    Grip hold(int drag) const;
    struct Handle
    {
        Point place;
        Grip grip;
    };
    static std::optional<Grip> nearestOf(Point mouse, float reach, const std::vector<Handle>&);

    // Where the handles are.
    Point bob(int i) const { return toScreen(pendulumAt(settings(), i, picture.state.pendulums[(std::size_t) i].angle)); }
    // Same reckoning as for the bob, but with the key's angle from the settings, so the tab stays
    // put while the bob swings past.
    Point keyTab(int i) const { return toScreen(pendulumAt(settings(), i, settings().keys[(std::size_t) i])); }
    Point keyFoot(int i) const             // on the piano, where the mouse finds it however far the pendulum reaches
    {
        const float x = pendulumAt(settings(), i, settings().keys[(std::size_t) i]).x;
        // The position is held between the first and the last key, hence the minus 1: 88 keys from
        // number 21 would end at 108. The height is fixed.
        return toScreen({ std::clamp(x, pianoPosition(lowestKey), pianoPosition(lowestKey + keyCount - 1)), 2.54f });
    }
    Point link(int links) const { return toScreen(joint(settings(), picture.state, links)); }
    Point string(int i) const { return toScreen({ settings().strings[(std::size_t) i], 2.52f }); }
    Point onTrack(double turns, int track) const { return toScreen(trackPoint(settings(), turns, track)); }
    // The pen runs on track 0, at the phase of the moment.
    Point pen() const { return onTrack(picture.state.phase, 0); }
    Point slider() const;
    Point upright() const;

    void drawPiano(Graphics&) const;
    void drawKeys(Graphics&) const;
    void drawKeyTab(Graphics&, int i) const;
    std::optional<Grip> pressKeys(const juce::MouseEvent&) const;
    Grip moveKey(int i) const;

    void drawHarp(Graphics&) const;
    std::optional<Grip> pressHarp(const juce::MouseEvent&) const;

    void drawTrammel(Graphics&) const;
    void drawSlots(Graphics&) const;
    void drawDetectors(Graphics&) const;
    std::optional<Grip> pressTrammel(const juce::MouseEvent&) const;

    struct Detector
    {
        // A detector made without values means none, so test the track before using the place.
        int track = -1;                    // none
        int place = 0;
    };
    Detector detectorAt(Point, float reach, bool alsoFree) const;
    Grip moveDetector(Detector) const;
    double turnsAt(Point, int track) const;

    void drawCoupled(Graphics&) const;
    void drawSpring(Graphics&) const;
    void drawEnergies(Graphics&) const;
    std::optional<Grip> pressCoupled(const juce::MouseEvent&) const;
};

// ---- Strokes that all of them are made of

inline void line(Graphics& g, Point from, Point to, Colour colour, float width)
{
    g.setColour(colour);
    g.drawLine({ from, to }, width);
}
inline Rectangle<float> around(Point centre, float width, float height)
{
    return Rectangle<float>(width, height).withCentre(centre);
}
} // namespace kelmo::mechanics
