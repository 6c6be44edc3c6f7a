// The barrier with the wave that runs against it, and how much of it comes through at each energy.
#include "rooms/Tunneling.h"

#include "editor/rooms/RoomPage.h"

#include <cmath>
#include <tuple>

namespace kelmo::tunneling
{
namespace
{
using namespace hues;

// ---- Controls

// Where none is in reach, all stays as it is.
float resonance(const Editor& editor)
{
    const auto value = [&](const char* id) { return editor.processor.storedValue(id); };
    // The values go in by position, so their order has to match the fields of Settings. The double
    // flag is not set here; the button is enabled just for double barriers.
    const Settings settings { value("tunnelEnergy"), value("tunnelHeight"), value("tunnelWidth"), value("tunnelGap"),
                              value("tunnelMass") };
    return (float) resonanceGap(settings).value_or(settings.gap);
}

bool isDouble(const Editor& editor) { return editor.processor.storedValue("tunnelDouble") >= 0.5f; }

constexpr ControlRow controls[] = {
    fader("tunnelEnergy", "Incident energy (eV)")
        .help("Set the incoming particle energy or pick it directly from the transmission plot."),
    fader("tunnelHeight", "Barrier height (eV)"),
    fader("tunnelWidth", "Barrier width (nm)"),
    fader("tunnelGap", "Barrier separation (nm)").enabledWhen(isDouble)
        .help("Set the free-space gap between the two barriers. At certain separations the cavity resonantly transmits."),
    fader("tunnelMass", "Effective mass (mₑ)")
        .help("The particle mass in electron masses. A larger mass usually suppresses tunneling away from resonances."),
    fader("tunnelFlux", "Beam trials / s"),
    button("tunnelInject", "Inject particle").gesture(mainGesture)
        .help("Run one experiment using the displayed transmission probability. MIDI notes also inject particles."),
    toggle("tunnelBeam", "Beam").help("Send trials continuously at the chosen rate."),
    toggle("tunnelDouble", "Double barrier")
        .help("Use two identical potential barriers with an adjustable well between them."),
    toggle("tunnelLog", "Log spectrum")
        .help("Show transmission in decibels down to −60 dB. The probability readout stays in percent."),
    button("tunnelTune", "Tune gap to resonance").writes("tunnelGap", resonance).enabledWhen(isDouble)
        .help("If a resonance falls within the allowed gap range, tune to the nearest one at the current incident energy."),
};
constexpr LayoutRow rows[] = {
    { 36, { "tunnelEnergy" } },
    { 36, { "tunnelHeight" } },
    { 36, { "tunnelWidth" } },
    { 36, { "tunnelGap" } },
    { 36, { "tunnelMass" } },
    { 36, { "tunnelFlux" } },
    { 25, { "tunnelInject", "tunnelBeam" } },  { 5 },
    { 25, { "tunnelDouble", "tunnelLog" } },   { 5 },
    { 27, { "tunnelTune" } },                  { 6 },
    eventSwitches(Room::card.events),
};

// ---- The picture

const Colour violet { 0xffbba9ff }, cyan { 0xff80f5e8 }, orange { 0xffffbc8b }, dark { 0xff121122 };
constexpr float edge = 4.4f;                   // nm from the middle that are shown
constexpr float source = -4.0f, detector = 4.0f;
// The spectrum is sampled between these, and onPlot and the drag on the plot use the same ends, so
// a picked point gives the energy drawn there.
constexpr float lowestEnergy = 0.02f, highestEnergy = 3.0f;            // eV

class View : public RoomView<Picture>
{
public:
    using RoomView::RoomView;

    void update(const Picture& before, const Picture& now) override;
    float stillDependsOn() const override { return (float) spectraSoFar; }
    void paintStill(Graphics&) const override;
    void paint(Graphics&) const override;
    std::optional<Grip> press(const juce::MouseEvent&) override;
    int handles() const override { return picture.settings.isDouble; }
    String help() const override
    {
        return "Drag the top of a barrier to set its height, or its outer edge to set its width. Pick an incident energy "
               "from the lower plot. Click the source to inject a particle.";
    }

private:
    Rectangle<float> stage() const
    {
        // Top is capped at bottom, so the stage's height does not become negative. An area 600
        // high gives a stage from 99 to 390; one 100 high gives 65 to 65, which is empty and makes
        // hasRoom false.
        const float bottom = 0.65f * area.getHeight(), top = std::min(99.0f, bottom);
        return { 22.0f, top, std::max(area.getWidth() - 44.0f, 0.0f), bottom - top };
    }
    Rectangle<float> plot() const
    {
        // Capped like the stage: an area 600 high puts the plot from 426 to 552, and the 36 px
        // above it leave room for the captions.
        const float bottom = area.getHeight() - 48.0f, top = std::min(stage().getBottom() + 36.0f, bottom);
        return stage().withY(top).withHeight(bottom - top);
    }
    bool hasRoom() const { return !stage().isEmpty() && !plot().isEmpty(); }
    float unit() const { return 0.5f * stage().getWidth() / edge; }    // px per nm
    float stageX(double x) const { return stage().getCentreX() + (float) x * unit(); }
    // The scale leaves 24 percent above the higher of energy and barrier and does not drop below
    // 0.6 eV, so levelOf has no zero to divide by.
    float highest() const { return std::max({ 0.6f, 1.24f * picture.settings.energy, 1.24f * picture.settings.height }); }
    float levelOf(double energy) const         // on the stage
    {
        // Zero energy lies at 0.91 of the stage's height and highest() at 0.63. With an energy of
        // 0.4 and a barrier of 0.5 eV the scale is 0.62, and the barrier's top comes to 0.684.
        return stage().getRelativePoint(0.0f, 0.91f - 0.28f * (float) energy / highest()).y;
    }
    float beamY() const { return stage().getRelativePoint(0.0f, 0.63f).y; }
    Point onPlot(float energy, double transmission) const;

    void drawSpectrum(Graphics&) const;
    void drawProbabilities(Graphics&) const;
    void drawBarriers(Graphics&) const;
    void drawWave(Graphics&) const;
    void drawParticles(Graphics&) const;
    void drawCounts(Graphics&) const;
    std::optional<Grip> pressBarrier(Point) const;

    Solution solution;
    std::array<Amplitude, 360> wave;           // over the stage
    // Kept as plain transmission; onPlot applies the logarithm, so switching the scale needs no
    // new solving.
    std::array<float, 480> spectrum;           // transmission, from the lowest to the highest energy
    int spectraSoFar = 0;
};

Point View::onPlot(float energy, double transmission) const
{
    // Six powers of ten make up the 60 dB: a transmission of 1 gives share 1, 0.001 gives 0.5 and
    // 0.000001 gives 0. The floor also keeps log10 from receiving zero.
    const double share = picture.settings.logScale ? 1.0 + std::log10(std::max(transmission, 1.0e-6)) / 6.0 : transmission;
    const Rectangle<float> inner = inset(plot(), 0.0f, 6.0f);
    return { inner.getX() + inner.getWidth() * (energy - lowestEnergy) / (highestEnergy - lowestEnergy),
             inner.getBottom() - inner.getHeight() * (float) share };
}

void View::update(const Picture& before, const Picture& now)
{
    // The energy is not among these because the spectrum runs over its whole range and does not
    // depend on the chosen one.
    const auto barriers = [](const Settings& s) { return std::tuple(s.height, s.width, s.gap, s.mass, s.isDouble); };
    // A count of 0 means that nothing has been solved yet, so the first update fills everything
    // even when the settings are unchanged.
    const bool isOther = solution.count == 0 || barriers(now.settings) != barriers(before.settings);
    const auto shareOfAll = [](std::size_t i, std::size_t count) { return (double) i / (double) (count - 1); };
    if (isOther)
        for (std::size_t i = 0; i < spectrum.size(); ++i)
        {
            const double energy = lowestEnergy + (highestEnergy - lowestEnergy) * shareOfAll(i, spectrum.size());
            spectrum[i] = (float) solve(now.settings, energy).transmitted();
        }
    // The scale alone changes the drawing but not the numbers, so it raises the counter without
    // touching the spectrum.
    if (isOther || now.settings.logScale != before.settings.logScale)
        ++spectraSoFar;
    // A new energy on its own gets past this point, and then just one solution and the wave are
    // worked out again.
    if (!isOther && now.settings.energy == before.settings.energy)
        return;
    solution = solve(now.settings, now.settings.energy);
    for (std::size_t i = 0; i < wave.size(); ++i)
        wave[i] = waveAt(solution, edge * (2.0 * shareOfAll(i, wave.size()) - 1.0));
}

// ---- What stands still

void View::paintStill(Graphics& g) const
{
    drawTitle(g, area, stage().getCentre(),
              { .title = "Quantum Tunneling", .accent = violet, .subject = "QUANTUM MECHANICS",
                .hint = "Click the source to inject  /  Drag a barrier  /  Pick energy on the spectrum",
                .inner = 0xff30334e, .outer = 0xff121122, .edge = violet.withAlpha(0.24f) });
    if (!hasRoom())
        return;
    for (const Rectangle<float>& face : { stage(), plot() })
        drawBox(g, face, 9.0f, dark.withAlpha(0.7f), violet.withAlpha(0.21f));
    drawSpectrum(g);
}

void View::drawSpectrum(Graphics& g) const
{
    const Rectangle<float> face = plot();
    caption(g, picture.settings.logScale ? "TRANSMISSION (dB) VS ENERGY" : "TRANSMISSION VS ENERGY",
            face.translated(0.0f, -22.0f).withHeight(18.0f).withWidth(0.39f * face.getWidth()), cyan, 10.7f, true);
    g.setColour(violet.withAlpha(0.22f));
    g.drawLine(face.getX() + 6.0f, face.getCentreY(), face.getRight() - 6.0f, face.getCentreY(), 1.0f);
    for (const float energy : { 1.0f, 2.0f })
        g.drawLine(onPlot(energy, 0.0).x, face.getY() + 5.0f, onPlot(energy, 0.0).x, face.getBottom() - 5.0f, 1.0f);
    if (const float height = picture.settings.height; height > lowestEnergy)
    {
        g.setColour(orange.withAlpha(0.27f));
        g.drawLine(onPlot(height, 0.0).x, face.getY() + 3.0f, onPlot(height, 0.0).x, face.getBottom() - 3.0f, 1.0f);
    }
    Path curve;
    for (std::size_t i = 0; i < spectrum.size(); ++i)
    {
        const float share = (float) i / (float) (spectrum.size() - 1);
        const Point point = onPlot(lowestEnergy + (highestEnergy - lowestEnergy) * share, spectrum[i]);
        i == 0 ? curve.startNewSubPath(point) : curve.lineTo(point);
    }
    luminousPath(g, curve, cyan);
}

// ---- What moves

void View::paint(Graphics& g) const
{
    drawProbabilities(g);
    if (!hasRoom())
        return;
    drawBarriers(g);
    drawWave(g);
    drawParticles(g);
    drawCounts(g);

    const float energy = picture.settings.energy;
    // The marker uses the solution for the exact energy and not the nearest sample, so beside a
    // narrow peak it can stand a little off the drawn curve.
    const Point now = onPlot(energy, solution.transmitted());
    g.setColour(cyan.withAlpha(0.45f));
    g.drawLine(now.x, plot().getY(), now.x, plot().getBottom(), 1.0f);
    light(g, now, ivory, 4.4f);
}

void View::drawProbabilities(Graphics& g) const
{
    const float column = std::min(0.17f * area.getWidth(), 114.0f);
    drawBadge(g, area.withTrimmedRight(column), "TRANSMISSION", cyan);
    drawReading(g, area.withTrimmedRight(column), fixed(100.0 * solution.transmitted(), 2) + "%", ivory, 21.0f);
    drawBadge(g, area, "REFLECTION", orange);
    drawReading(g, area, fixed(100.0 * solution.reflected(), 2) + "%", ivory, 21.0f);
}

void View::drawBarriers(Graphics& g) const
{
    const float ground = levelOf(0.0), left = stage().getX() + 5.0f, right = stage().getRight() - 5.0f;
    for (const Region& region : solution)
    {
        if (region.potential <= 0.0)
            continue;
        const float top = levelOf(region.potential), sky = stage().getY() + 27.0f;
        const auto barrier = Rectangle<float>::leftTopRightBottom(stageX(region.left), top, stageX(region.right), ground);
        const auto fill = [&g](Rectangle<float> box, float above, float below)
        {
            g.setGradientFill({ violet.withAlpha(above), box.getTopLeft(), violet.withAlpha(below), box.getBottomLeft(),
                                false });
            g.fillRect(box);
        };
        fill(barrier.withTop(sky).withBottom(top), 0.025f, 0.17f);
        fill(barrier, 0.53f, 0.16f);
        g.setColour(violet.withAlpha(0.85f));
        g.drawRect(barrier, 1.1f);
        g.fillRoundedRectangle(Rectangle<float>(16.0f, 4.0f).withCentre({ barrier.getCentreX(), top }), 1.6f);
    }
    const float energy = picture.settings.energy, level = levelOf(energy);
    g.setColour(orange.withAlpha(0.45f));
    g.drawLine(left, level, right, level, 1.0f);
    caption(g, "E = " + fixed(energy, 3) + " eV", { stageX(detector) - 160.0f, level - 19.0f, 112.0f, 16.0f }, orange, 10.7f,
            true, Justification::centredRight);
    g.setColour(violet.withAlpha(0.28f));
    g.drawLine(left, ground, right, ground, 1.0f);
}

// How likely the particle is at each place, and the wave as it swings.
void View::drawWave(Graphics& g) const
{
    // Starting from 1 keeps a wave that is weak all over from being stretched to full height, and
    // it rules out a division by zero.
    double highestDensity = 1.0;
    for (const Amplitude& height : wave)
        highestDensity = std::max(highestDensity, std::norm(height));

    const Rectangle<float> space = stage();
    const float middle = space.getRelativePoint(0.0f, 0.54f).y;
    // One common phase factor for all samples turns the wave without changing its density, so just
    // the real part moves. At a phase of 0 it shows the real part as solved, a quarter turn later
    // the imaginary part.
    const Amplitude turn = std::polar(1.0, -(double) picture.state.phase);
    Path density, swing;
    for (std::size_t i = 0; i < wave.size(); ++i)
    {
        const float x = space.getX() + space.getWidth() * (float) i / (float) (wave.size() - 1);
        const auto add = [&](Path& path, double height)
        {
            const Point point(x, middle - space.getHeight() * (float) height);
            i == 0 ? path.startNewSubPath(point) : path.lineTo(point);
        };
        add(density, 0.36 * std::norm(wave[i]) / highestDensity);
        // Density grows with the square of the wave, so the wave is scaled by the root. With a
        // highest density of 4 an amplitude of 2 reaches the full 0.095 of the stage's height,
        // just as the density there reaches 0.36.
        add(swing, 0.095 * std::real(turn * wave[i]) / std::sqrt(highestDensity));
    }
    // The fill needs a closed shape, but closing density itself would give it an outline along the
    // baseline too, hence the copy.
    Path body = density;
    body.lineTo(space.getRight(), middle);
    body.lineTo(space.getX(), middle);
    body.closeSubPath();
    const float top = middle - 0.36f * space.getHeight();
    g.setGradientFill({ cyan.withAlpha(0.22f), { 0.0f, top }, cyan.withAlpha(0.015f), { 0.0f, middle }, false });
    g.fillPath(body);
    luminousPath(g, density, cyan);
    g.setColour(violet.withAlpha(0.83f));
    g.strokePath(swing, juce::PathStrokeType(1.0f));

    Rectangle<float> names = inset(space, 12.0f, 6.0f).withHeight(19.0f);
    caption(g, utf8("|ψ|² probability density"), names.removeFromLeft(172.0f), cyan, 11.0f, true);
    caption(g, utf8("Re ψ"), names, violet, 11.0f, true);
}

void View::drawParticles(Graphics& g) const
{
    light(g, { stageX(source), beamY() }, violet, 4.0f);
    light(g, { stageX(detector), beamY() }, cyan, 4.0f);
    const double way = solution.begin()->left - source;
    // A packet's time counts down from flight to 0. With the source at -4 and the first edge at -1
    // the way is 3 nm, so at half time the dot is at -2.5; at 0 it has arrived and is no longer
    // drawn.
    for (const Packet& packet : picture.state.packets)
        if (packet.time > 0.0f)
            light(g, { stageX(source + way * (1.0f - packet.time / flight)), beamY() }, violet, 2.5f);

    eachFlash(Room::card.events, 660.0, [&](const Flash& flash, float age)
    {
        const Colour colour = flash.contact == Contact::tunnelReflect ? orange
                              : flash.contact == Contact::tunnelSource ? violet : cyan;
        g.setColour(colour.withAlpha(0.85f * (1.0f - age)));
        ring(g, { stageX(flash.position.x), beamY() }, 4.0f + 24.0f * age, 1.5f);
    });
}

void View::drawCounts(Graphics& g) const
{
    const State& state = picture.state;
    const String counts = "DETECTED  /  " + String(state.tunnelled) + " tunnel   " + String(state.over) + " above   "
                          + String(state.reflected) + " reflect";
    // Starts at 39 percent of the width, where the spectrum's own title ends, so the two share the
    // line without meeting.
    caption(g, counts, plot().translated(0.0f, -22.0f).withHeight(18.0f).withTrimmedLeft(0.39f * plot().getWidth()), pale,
            10.4f, true, Justification::centredRight);
}

// ---- The mouse

std::optional<Grip> View::press(const juce::MouseEvent& event)
{
    // Without room the stage could be 0 px wide, and pressBarrier would divide by a unit of zero.
    if (!event.mods.isLeftButtonDown() || !hasRoom())
        return {};
    if (plot().contains(event.position))
        return Grip { .x = "tunnelEnergy",
                      .valueAt = [face = plot()](Point point) -> std::optional<Vec>
                      {
                          // Holding the share between 0 and 1 lets the drag leave the plot; the
                          // energy then stays at 0.02 or 3 eV. The middle gives 1.51 eV.
                          const float share = std::clamp(shareOf(face, point).x, 0.0f, 1.0f);
                          return Vec { lowestEnergy + (highestEnergy - lowestEnergy) * share, 0.0f };
                      },
                      .jumps = true };
    if (!stage().contains(event.position))
        return {};
    // The left 10.5 percent, up to about -3.48 nm, belong to the source at -4 nm; a press there
    // posts the same gesture as the inject button.
    if (event.position.x >= stage().getRelativePoint(0.105f, 0.0f).x)
        return pressBarrier(event.position);
    post(mainGesture);
    return {};
}

// Its outer edge follows the mouse, or its top. On the other side of the middle the edge runs the other way.
std::optional<Grip> View::pressBarrier(Point point) const
{
    const Settings& settings = picture.settings;
    const float place = (point.x - stage().getCentreX()) / unit(), distance = std::abs(place);
    // The first region begins at the outer edge of the left barrier, and the barriers lie evenly
    // about 0, so its negated left end is the distance for both sides.
    const auto outer = (float) -solution.begin()->left;
    const float inner = settings.isDouble ? 0.5f * settings.gap : 0.0f;
    const float top = levelOf(settings.height);
    // The edge is tried before the top, so at a corner the width wins. The difference is in nm and
    // is turned to pixels for the 11 px reach.
    if (point.y >= top - 8.0f && std::abs(distance - outer) * unit() < 11.0f)
    {
        // A single barrier grows to both sides, so its edge moves by half the change in width and
        // the rate is doubled; with two, the gap holds the inner edges still. At 100 px per nm, 10
        // px outwards add 0.2 nm to a single barrier and 0.1 nm to each of two.
        const float rate = (settings.isDouble ? 1.0f : 2.0f) / unit() * (place < 0.0f ? -1.0f : 1.0f);
        // Each move is counted from the width at the press, so rounding on the way does not add
        // up.
        return Grip { .x = "tunnelWidth",
                      .valueAt = [rate, from = point.x, start = settings.width](Point now) -> std::optional<Vec>
                      { return Vec { start + (now.x - from) * rate, 0.0f }; } };
    }
    if (distance > outer || distance < inner || std::abs(point.y - top) >= 12.0f)
        return {};
    // Undoes levelOf, with the sign turned because y grows downwards. At a scale of 0.62 eV and a
    // stage 291 px high, 10 px upwards add about 0.076 eV. The rate is fixed at the press,
    // although highest() may change while the barrier grows.
    const float rate = -highest() / (0.28f * stage().getHeight());
    return Grip { .x = "tunnelHeight",
                  .valueAt = [rate, from = point.y, start = settings.height](Point now) -> std::optional<Vec>
                  { return Vec { start + (now.y - from) * rate, 0.0f }; } };
}
} // namespace

const RoomPage& Room::page()
{
    static constexpr RoomPage page { controls, rows, makeRoomView<View> };
    return page;
}
} // namespace kelmo::tunneling
