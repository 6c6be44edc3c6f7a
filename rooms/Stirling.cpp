/*
 * Turns a crank and sounds the marks it passes, with the gas of a hot-air engine worked out in
 * closed form. configure calls modelOf only when the engine changes; read then gets volumes and
 * pressure at any crank place from those constants, with no integration over time. step moves the
 * crank and the progress first, because passMarks and countCycle rely on both being new. Keys and
 * gestures only set the state that the next step acts on, and sound nothing themselves. Crank
 * places are kept in turns; radians stay inside modelOf and read.
 */
#include "rooms/Stirling.h"

#include "common/Turn.h"

#include <cmath>

namespace kelmo::stirling
{
namespace
{
constexpr double exchanger = 0.12;         // volume of a side's heat exchanger, as a share of its stroke

// Energies run from 0.7 to 7.9, so even a share of 0 or below gives a faint sound.
float strengthOf(double share) { return (float) (std::clamp(share, 0.0, 1.0) * 7.2 + 0.7); }
} // namespace

Model modelOf(const Engine& e)
{
    const double cold = e.cold, hot = e.hot, lead = e.lead * fullTurn / 360.0;
    const double coldSwing = e.coldStroke / 2.0, hotSwing = e.hotStroke / 2.0;
    const double difference = hot - cold;

    Model model {};
    // Logarithmic mean: 295 K and 675 K give 380 / ln(675 / 295), about 459 K. Equal temperatures
    // would divide 0 by 0, so they take the shared value.
    model.regeneratorTemperature = std::abs(difference) < 1.0e-9 ? cold : difference / std::log1p(difference / cold);
    model.mean = (e.hotStroke / hot + e.coldStroke / cold) * (e.clearance + 0.5 + exchanger)
                 + e.regenerator / model.regeneratorTemperature;
    // cos(angle + lead) is split into its two parts, so that volume over temperature is mean +
    // cosine * cos(angle) + sine * sin(angle), the sum that read evaluates.
    model.cosine = hotSwing * std::cos(lead) / hot + coldSwing / cold;
    model.sine = -hotSwing * std::sin(lead) / hot;
    model.pressureSwing = std::hypot(model.cosine, model.sine);
    model.lowestPressure = fraction(std::atan2(-model.sine, model.cosine) / -fullTurn);

    // Over a turn, 1 / (mean + swing * cos) averages 1 / root, so this charge makes the pressure
    // average e.charge. Clearance and exchanger keep mean above pressureSwing, which keeps the
    // root real and maxPressure finite. The default engine swings from about 226 to 543 kPa around
    // its 350.
    const double root = std::sqrt(model.mean * model.mean - model.pressureSwing * model.pressureSwing);
    model.charge = e.charge * root;
    model.minPressure = model.charge / (model.mean + model.pressureSwing);
    model.maxPressure = model.charge / (model.mean - model.pressureSwing);

    const double together = hotSwing * std::cos(lead) + coldSwing, apart = hotSwing * std::sin(lead);
    model.volumeSwing = std::hypot(together, apart);
    // By default atan2(52.5, 62.5) is 0.699 radians, so the volume peaks at -0.111 turns, which is
    // 0.889.
    model.largestVolume = fraction(std::atan2(apart, together) / -fullTurn);

    // Pressure times change of volume, summed over a turn in closed form; 0.001 makes J of kPa
    // cm³. The defaults give 23.4 J on the hot side and -10.2 J on the cold one, in the ratio of
    // the temperatures. A negative lead flips both signs.
    const double area = e.charge * 0.001 * fullTurn * coldSwing * hotSwing * std::sin(lead) / (model.mean + root);
    model.hotWork = area / cold;
    model.coldWork = -area / hot;
    return model;
}

Reading read(const Engine& e, const Model& model, double crank)
{
    const double angle = fullTurn * crank, hotAngle = angle + e.lead * fullTurn / 360.0;
    const double coldSwing = e.coldStroke / 2.0, hotSwing = e.hotStroke / 2.0;
    const double cold = coldSwing * (1.0 + std::cos(angle)) + e.clearance * e.coldStroke;
    const double hot = hotSwing * (1.0 + std::cos(hotAngle)) + e.clearance * e.hotStroke;
    // Stays above 0, since mean exceeds the swing. The volume rate below is per radian of the
    // crank, not per second.
    const double spread = model.mean + model.cosine * std::cos(angle) + model.sine * std::sin(angle);
    return { .coldVolume = cold,
             .hotVolume = hot,
             .volume = cold + hot + e.regenerator + exchanger * (e.coldStroke + e.hotStroke),
             .pressure = model.charge / spread,
             .volumeRate = -coldSwing * std::sin(angle) - hotSwing * std::sin(hotAngle),
             .hotShare = (exchanger * e.hotStroke + hot) / (e.hot * spread) };
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    const Engine engine { p.value("stirlingCold"), p.value("stirlingHot"), p.value("stirlingPhase"),
                          p.value("stirlingCharge"), p.value("stirlingColdStroke"), p.value("stirlingHotStroke"),
                          p.value("stirlingDeadVolume"), p.value("stirlingClearance") };
    // Must come before settings is overwritten, or no change would ever be seen. The state is left
    // alone, so the crank keeps its place.
    if (engine != settings.engine)
        model = modelOf(engine);
    settings = { engine, p.value("stirlingSpeed"), p.value("stirlingGate"), p.isOn("stirlingCycle") };
    return false;
}

void Room::reset()
{
    state = {};
    clock = {};
}

// The pitch class picks the place: note 63 starts at 3 / 12, a quarter turn. A velocity from 0 to
// 1 gives factors from 0.65 to 1.35, just inside the limits in archive.
void Room::press(const Key& key, Impacts&) { start(key.note % 12 / 12.0, 0.7f * key.velocity + 0.65f); }

void Room::gesture(const Gesture& gesture, Impacts&)
{
    switch (gesture.code)
    {
        case mainGesture:
        case turnCrank: start(state.crank, 1.0f); break;
        case holdCrank:
            // Sets the place without passMarks, so dragging over a mark is silent. remaining
            // stays, and a started turn goes on after release.
            state.crank = fraction(gesture.point.x);
            state.held = true;
            break;
        case letCrankGo:
        case releaseGesture: state.held = false; break;
        default: break;
    }
}

void Room::start(double crank, float speedFactor)
{
    state.crank = fraction(crank);
    state.remaining = 1.0;
    state.progress = 0.0;
    state.speedFactor = speedFactor;
    state.held = false;
}

void Room::step(int root, Impacts& impacts)
{
    const bool isStarted = state.remaining > 0.0;
    if (state.held || (!settings.repeats && !isStarted))
        return;
    double turn = (float) roomStep * settings.speed * (isStarted ? state.speedFactor : 1.0f);
    // The last step is cut short, so that a single turn ends where it began and remaining becomes
    // exactly 0.
    if (!settings.repeats)
        turn = std::min(turn, state.remaining);

    // now is left unwrapped for passMarks, which could not see a mark near 0 being passed
    // otherwise.
    const double before = state.crank, now = before + turn;
    state.crank = fraction(now);
    state.remaining = std::max(state.remaining - turn, 0.0);
    state.progress += turn;
    passMarks(before, now, root, impacts);
    // Many small turns may add up to slightly less than 1; without this margin a single turn could
    // end uncounted.
    if (state.progress >= 0.999999999999)
        countCycle(root, impacts);
}

void Room::passMarks(double before, double now, int root, Impacts& impacts) const
{
    const double stroke = model.volumeSwing / 350.0 + 0.25;
    // Without a swing there is no extreme, and the angle from atan2 would mean nothing.
    const bool breathes = model.volumeSwing > 1.0e-4, presses = model.pressureSwing > 1.0e-6;
    const struct { Contact contact; bool exists; double crank; double strength; float x; int interval; } marks[] = {
        { Contact::stirlingExpand, breathes, fraction(model.largestVolume + 0.5), stroke, 1.7f, 67 },
        { Contact::stirlingCompress, breathes, model.largestVolume, stroke, -1.7f, 60 },
        { Contact::stirlingHigh, presses, fraction(model.lowestPressure + 0.5), model.maxPressure / 1450.0, 0.75f, 72 },
        { Contact::stirlingLow, presses, model.lowestPressure, model.minPressure / 2500.0 + 0.35, -0.75f, 55 },
        { Contact::stirlingGate, true, settings.gate / 360.0,
          read(settings.engine, model, state.crank).pressure / 1450.0, 0.0f, 76 },
    };
    for (const auto& mark : marks)
        if (mark.exists && std::floor(now - mark.crank) > std::floor(before - mark.crank))
            impacts.add({ .position = { mark.x, 0.0f }, .energy = strengthOf(mark.strength),
                          .note = std::clamp(root + mark.interval, 0, 127), .contact = mark.contact });
}

// Counts turns, not places of the crank: to turn it by hand is no cycle.
void Room::countCycle(int root, Impacts& impacts)
{
    // The excess carries over to the next cycle, and max catches a sum that the margin in step let
    // through just below 1.
    state.progress = std::max(state.progress - 1.0, 0.0);
    ++state.cycles;
    const double work = model.work();
    // A turn that gives work sounds high, one that takes work sounds low, and one with almost none
    // is counted in silence.
    if (std::abs(work) > 0.01)
        impacts.add({ .energy = strengthOf(std::abs(work) / 120.0),
                      .note = std::clamp(root + (work > 0.0 ? 79 : 48), 0, 127),
                      .contact = Contact::stirlingWork });
}

kelmo::Reading Room::measure() const
{
    const Reading now = read(settings.engine, model, state.crank);
    return { .value = now.pressure,
             .pitch = std::log1p(std::max(now.pressure, 0.0) / 45.0) / 3.1,
             .level = now.pressure / 1600.0 + 0.46,
             .brightness = now.hotShare,
             .pan = 1.1 * (now.hotShare - 0.5) };
}

void Room::archive(Archive& archive)
{
    archive.fraction(state.crank);
    archive.within(state.remaining, 0.0, 1.0);
    archive.fraction(state.progress);
    archive.within(state.speedFactor, 0.64f, 1.36f);
    archive(state.cycles, state.held);
}
} // namespace kelmo::stirling
