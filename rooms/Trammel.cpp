// Two blocks in crossed slots lead a rod, and the pen at its end goes round an ellipse, past the axes and the detectors.
#include "rooms/Machines.h"

#include <utility>

namespace kelmo::mechanics
{
namespace
{
// The pen runs from one phase to another, in turns; the second may lie beyond a whole turn, on either side.
struct Run
{
    double from, to;

    bool passes(double mark) const
    {
        const double next = std::floor(from - mark) + mark + 1.0, last = std::ceil(from - mark) + mark - 1.0;
        return from <= to ? from < next && next <= to : to <= last;
    }
};

void soundTrack(const Run& run, const Settings& s, int track, int root, Impacts& impacts)
{
    for (int place = 0; place < 16; ++place)
    {
        const double mark = place / 16.0;
        if (s.hasDetector(track, place) && run.passes(mark))
            sound(impacts, Contact::mechanicSensor, trackPoint(s, mark, track), 5.4f, detectorNote(s, track, place, root));
    }
}

void soundRun(const Run& run, const Settings& s, int root, Impacts& impacts)
{
    for (int quarter = 0; quarter < 4; ++quarter)
        if (run.passes(quarter / 4.0))
            sound(impacts, Contact::mechanicAxis, trackPoint(s, quarter / 4.0, 0), 3.4f,
                  root + (quarter % 2 == 0 ? 60 : 72));
    if (run.passes(s.detector))
        sound(impacts, Contact::mechanicSensor, trackPoint(s, s.detector, 0), 8.5f, root + 79);
    for (int track = 0; track < s.tracks; ++track)
        soundTrack(run, s, track, root, impacts);
}

// The arm hangs from the pen, which shakes it.
void swingArm(State& state, const Settings& s, const Run& run, int root, Impacts& impacts)
{
    const auto acceleration = [&run](float axis, double (*wave)(double))
    {
        const auto at = [wave](double turns) { return wave(fullTurn * turns); };
        const double bend = at(run.to) - 2.0 * at(run.from) + at(2.0 * run.from - run.to);
        return (float) (axis * bend / (roomStep * roomStep));
    };
    const float x = acceleration(s.axes.x, std::cos), y = acceleration(s.axes.y, std::sin);
    auto& [angle, rate] = state.arm;
    const auto [sine, cosine] = down(angle);
    const float pull = (y * sine - s.gravity * sine - x * cosine) / s.armLength;
    rate = std::clamp(rate + step * (pull - s.armDamping * rate), -45.0f, 45.0f);
    const float before = std::exchange(angle, wrapped(angle + rate * step));
    if (swingsPast(before, angle, 0.0f))
        sound(impacts, Contact::trammelArm, trackPoint(s, run.to, 0) + Vec { 0.0f, s.armLength },
              std::clamp(std::abs(rate), 0.5f, 10.0f), root + 53);
}

void turnTrammel(State& state, const Settings& s, int root, Impacts& impacts)
{
    if (state.penHeld)
        return;
    const Run run { state.phase, state.phase + s.rate * roomStep };
    state.phase = fraction(run.to);
    soundRun(run, s, root, impacts);
    if (s.arm == Arm::pendulum && !state.armHeld)
        swingArm(state, s, run, root, impacts);
}

// The shorter way round.
Run runTo(const State& state, double phase)
{
    return { state.phase, state.phase + std::remainder(phase - state.phase, 1.0) };
}

// Each semitone has its place on the ellipse.
void callPen(State& state, const Settings& s, const Key& key, Impacts& impacts)
{
    if (state.penHeld)
        return;
    const double phase = key.note % 12 / 12.0;
    soundRun(runTo(state, phase), s, key.root, impacts);
    state.phase = phase;
}

// Where the pen has to be for the held part to be at the mouse. A slider's place fits two phases: it keeps its side.
double phaseAt(const State& state, const Settings& s, const Gesture& gesture)
{
    const float rod = s.axes.x - s.axes.y;     // between the sliders
    const double now = fullTurn * state.phase;
    const auto share = [rod](float place) { return std::clamp((double) place / rod, -1.0, 1.0); };
    double angle = 0.0;
    if (gesture.code == dragPen)
        angle = std::atan2(gesture.point.y / s.axes.y, gesture.point.x / s.axes.x);
    else if (gesture.code == dragSlider)
        angle = std::copysign(std::acos(share(gesture.point.x)), std::sin(now));
    else
    {
        angle = std::asin(share(-gesture.point.y));
        if (std::cos(now) < 0.0)
            angle = std::numbers::pi - angle;
    }
    return angle / fullTurn;
}

void holdTrammel(State& state, const Settings& s, const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == dragArm && s.arm == Arm::pendulum)
    {
        state.armHeld = true;
        state.arm = { angleOf(gesture.point - trackPoint(s, state.phase, 0)) };
    }
    if (gesture.code < dragPen || gesture.code > dragUpright)
        return;
    const Run run = runTo(state, phaseAt(state, s, gesture));
    state.phase = fraction(run.to);
    if (std::exchange(state.penHeld, true) && gesture.running)     // taking hold of it is no run
        soundRun(run, s, gesture.root, impacts);
}

Reading hearTrammel(const State& state, const Settings& s)
{
    const Vec pen = trackPoint(s, state.phase, 0);
    const double ratio = s.axes.x / s.axes.y;
    const double speed = fullTurn * s.rate * std::hypot(pen.y * ratio, pen.x / ratio);
    return { .value = pen.x, .pitch = 0.45 + 0.22 * pen.x / s.axes.x + 0.11 * pen.y, .level = 0.23 + speed / 13.0,
             .brightness = std::abs(pen.y) / 2.3, .pan = 0.25 * pen.x };
}
} // namespace

const Machine trammel { turnTrammel, callPen, holdTrammel, hearTrammel };
} // namespace kelmo::mechanics
