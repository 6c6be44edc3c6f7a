/*
 * Computes the Zeeman pattern of a chosen atomic line and turns it into sound. spectrumOf lists
 * the allowed transitions between sublevels, sorts them by frequency and gathers close ones into
 * peaks. The room keeps that spectrum beside its settings and renews it in configure when the
 * source changes. A key or gesture either starts a scan, which later steps carry across the span,
 * or reads the intensity at the slit at once. Both ways end in report, while measure sums up the
 * spectrum without changing anything.
 */
#include "rooms/Zeeman.h"

#include <cmath>
#include <numbers>
#include <utility>

namespace kelmo::zeeman
{
namespace
{
constexpr int slitKey = 48;
constexpr int filtered[] = { 0, 0, -1, 1 };            // the polarization that a filter lets pass; the first takes all
static_assert(std::size(filtered) == std::size(filters));

// How likely a transition is, from the sublevel m of the lower level, seen from all sides.
double likelihood(const Level& lower, const Level& upper, double m, int polarization)
{
    // These are squared Clebsch-Gordan coefficients, with separate formulas for J rising, staying
    // or falling by one. Negating m for sigma minus lets one sigma formula serve both senses. From
    // j = 1/2, m = 1/2 to J = 3/2 they give 2/3 for pi, 1 for sigma plus and 1/3 for sigma minus.
    const double j = lower.twiceJ / 2.0, towards = polarization * m;
    const int change = (upper.twiceJ - lower.twiceJ) / 2;
    if (polarization == 0)
        return change > 0    ? ((j + 1.0) * (j + 1.0) - m * m) / ((2.0 * j + 1.0) * (j + 1.0))
               : change == 0 ? m * m / (j * (j + 1.0))
                             : (j * j - m * m) / (j * (2.0 * j + 1.0));
    return change > 0    ? (j + towards + 2.0) * (j + towards + 1.0) / (2.0 * (j + 1.0) * (2.0 * j + 1.0))
           : change == 0 ? (j - towards) * (j + towards + 1.0) / (2.0 * j * (j + 1.0))
                         : (j - towards - 1.0) * (j - towards) / (2.0 * j * (2.0 * j + 1.0));
}

// Merges transitions that coincide in frequency and polarization, so the red line's nine become
// three. The twelve slots suffice because the lines in the table yield at most nine transitions; a
// line between larger levels may need more.
void add(Spectrum& spectrum, const Component& component)
{
    constexpr double same = 1.0e-7;
    if (component.strength < same)
        return;
    for (int i = 0; i < spectrum.componentCount; ++i)
    {
        Component& other = spectrum.components[(std::size_t) i];
        if (other.polarization == component.polarization && std::abs(other.frequency - component.frequency) <= same)
        {
            other.strength += component.strength;
            return;
        }
    }
    spectrum.components[(std::size_t) spectrum.componentCount++] = component;
}

void addComponents(Spectrum& spectrum, const Source& source)
{
    const auto& [wavelength, wavenumber, mass, lower, upper] = lines[(std::size_t) source.line];
    const double lowerFactor = landeFactor(lower), upperFactor = landeFactor(upper);
    const double cosine = std::cos(source.observer * std::numbers::pi / 180.0);
    // Sigma light is strongest along the field and pi light vanishes there. At 90 degrees the
    // weights are 0.5 and 1, at 0 degrees 1 and 0, so a pi filter then leaves the spectrum empty.
    const double sigma = (cosine * cosine + 1.0) / 2.0, pi = 1.0 - cosine * cosine;
    // The sublevels are counted in doubled m to keep half-integers whole, hence the half. At 0.3 T
    // this is about 2.1 GHz, and the red line, whose factors are both 1, splits by twice that, to
    // -4.2, 0 and 4.2 GHz.
    const double perHalf = source.field * splitting * 0.5;         // GHz for half a unit of m
    for (int twiceM = -lower.twiceJ; twiceM <= lower.twiceJ; twiceM += 2)
        for (const int polarization : { -1, 0, 1 })
        {
            const int above = twiceM + 2 * polarization;
            // Filter 0 needs its own test, since its entry in the table is 0 and would otherwise
            // mean pi only.
            const bool passes = source.filter == 0 || polarization == filtered[source.filter];
            if (std::abs(above) > upper.twiceJ || !passes)
                continue;
            add(spectrum, { (above * upperFactor - twiceM * lowerFactor) * perHalf,
                            likelihood(lower, upper, twiceM / 2.0, polarization) * (polarization == 0 ? pi : sigma)
                                / (upper.twiceJ + 1.0),
                            polarization });
        }
}

// Needs components sorted by frequency. Each is compared with its predecessor, not with the peak's
// centre, so a chain of close components becomes one peak even if its ends lie further apart than
// the limit.
void findPeaks(Spectrum& spectrum)
{
    for (std::size_t i = 0; i < (std::size_t) spectrum.componentCount; ++i)
    {
        const auto& [frequency, strength, polarization] = spectrum.components[i];
        if (i == 0 || frequency - spectrum.components[i - 1].frequency >= 0.76 * spectrum.width)
        {
            spectrum.peaks[(std::size_t) spectrum.peakCount++] = { frequency, strength, polarization, 1 };
            continue;
        }
        Peak& peak = spectrum.peaks[(std::size_t) spectrum.peakCount - 1];
        // The centre is weighted by strength and must be updated before the strength grows: 1 at 0
        // GHz and 3 at 4 GHz give 3 GHz.
        peak.frequency = (peak.frequency * peak.strength + frequency * strength) / (peak.strength + strength);
        peak.strength += strength;
        ++peak.multiplicity;
    }
}
} // namespace

double landeFactor(const Level& level)
{
    const double s = level.spin, l = level.orbital, j = level.twiceJ / 2.0;
    // A level without angular momentum has a single sublevel at m = 0, and the formula below would
    // divide by zero.
    if (level.twiceJ == 0)
        return 0.0;
    return 1.0 + (s * (s + 1.0) + j * (j + 1.0) - l * (l + 1.0)) * 1.0023193043599998 / (2.0 * j * (j + 1.0));
}

Spectrum spectrumOf(const Source& source)
{
    constexpr double boltzmann = 1.380649e-23, atomicUnit = 1.66053906892e-27;                 // J/K, kg
    constexpr double fullWidth = 2.354820045;                                                  // standard deviations
    const Line& line = lines[(std::size_t) source.line];
    Spectrum spectrum;
    // The root is the thermal speed along the view in m/s; times 1/cm it needs 1e-7 to become GHz.
    // Cadmium red at 500 K: 192 m/s gives 0.30 GHz, or 0.70 GHz at full width.
    spectrum.dopplerWidth = std::sqrt(source.temperature * boltzmann / (line.mass * atomicUnit)) * line.wavenumber
                            * 1.0e-7 * fullWidth;
    // Widths of Gaussian profiles add as squares: 0.70 and 0.9 GHz make 1.14 GHz.
    spectrum.width = std::hypot(spectrum.dopplerWidth, source.resolution);
    addComponents(spectrum, source);
    // Polarization breaks ties, so the first component of a peak is well defined. Without a field
    // all lie at 0, and an unfiltered peak takes the lowest polarization present.
    std::sort(spectrum.components.begin(), spectrum.components.begin() + spectrum.componentCount,
              [](const Component& a, const Component& b)
              { return std::pair(a.frequency, a.polarization) < std::pair(b.frequency, b.polarization); });
    findPeaks(spectrum);
    return spectrum;
}

double intensityAt(const Spectrum& spectrum, double frequency, int polarization)
{
    double sum = 0.0;
    for (int i = 0; i < spectrum.componentCount; ++i)
    {
        const Component& component = spectrum.components[(std::size_t) i];
        const double distance = (frequency - component.frequency) / spectrum.width;
        if (polarization == allPolarizations || polarization == component.polarization)
            sum += component.strength * std::exp(-4.0 * std::numbers::ln2 * distance * distance);
    }
    return sum;
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    const Source source { .field = p.value("zeemanField"),
                          .observer = p.value("zeemanObserver"),
                          .temperature = p.value("zeemanTemperature"),
                          .resolution = p.value("zeemanResolution"),
                          .line = p.whole("zeemanSource"),
                          .filter = p.whole("zeemanFilter") };
    // Compare before the settings are replaced. Span, sweep and probe don't shape the spectrum, so
    // changing them leaves it as it is.
    if (source != settings.source)
        spectrum = spectrumOf(source);
    settings = { .source = source,
                 .span = p.value("zeemanSpan"),
                 .sweep = p.value("zeemanSweep"),
                 .probe = p.value("zeemanProbe"),
                 .repeats = p.isOn("zeemanAutomatic"),
                 .showsSublevels = p.isOn("zeemanSublevels") };
    return false;
}

void Room::reset()
{
    state = {};
    clock = {};
}

void Room::press(const Key& key, Impacts& impacts)
{
    if (key.note == slitKey)
        read(key.root, impacts);
    else
        scan(std::clamp(key.note - 60, -24, 24), 0.35f * key.velocity + 0.65f);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture)
        scan(0, 1.0f);
    else if (gesture.code == readSlit)
        read(gesture.root, impacts);
}

// Starts from the lower end even when a scan is under way, which is then dropped.
void Room::scan(int noteOffset, float speed)
{
    state.position = 0.0;
    state.speed = speed;
    state.noteOffset = noteOffset;
    state.scanning = true;
    ++state.generation;
}

void Room::step(int root, Impacts& impacts)
{
    if (!state.scanning && settings.repeats)
        scan(0, 1.0f);
    if (!state.scanning)
        return;
    const double before = state.position;
    state.position = std::min(before + (float) roomStep * settings.sweep * state.speed, 1.0);
    // Position 0 to 1 maps to -span to span: from 0.5 to 0.51 with a span of 18 GHz covers 0 to
    // 0.36 GHz.
    const double from = (2.0 * before - 1.0) * settings.span, to = (2.0 * state.position - 1.0) * settings.span;
    for (int i = 0; i < spectrum.peakCount; ++i)
    {
        const auto& [frequency, strength, polarization, multiplicity] = spectrum.peaks[(std::size_t) i];
        // The interval below leaves out its lower end so that a peak on the border of two steps
        // sounds once. A peak exactly at the start of the scan would be missed without this case.
        const bool isAtStart = frequency == from && from == -settings.span;
        if (!isAtStart && !(from < frequency && frequency <= to))
            continue;
        ++state.peaksPassed;
        // The sum relies on the contacts for sigma minus, pi and sigma plus following one another
        // in that order.
        report(multiplicity > 1 ? Contact::zeemanBlend : (Contact) ((int) Contact::zeemanPi + polarization), frequency,
               strength, root + state.noteOffset, impacts);
    }
    state.scanning = state.position < 1.0;
}

void Room::read(int root, Impacts& impacts) const
{
    constexpr double faintest = 0.003;
    if (const double strength = intensityAt(spectrum, settings.probe); strength >= faintest)
        report(Contact::zeemanProbe, settings.probe, strength, root, impacts);
}

void Room::report(Contact contact, double frequency, double strength, int root, Impacts& impacts) const
{
    // The slit may lie outside the span, so the offset is held at the edge. At 9 GHz of 18 it is
    // 0.5, which raises the note by 7.
    const double offset = std::clamp(frequency / settings.span, -1.0, 1.0);
    const auto loudness = (float) (std::sqrt(std::min(strength, 1.0)) * 3.3 + 2.4);
    impacts.add({ .position = { (float) (4.3 * offset), 0.0f }, .energy = loudness, .speed = loudness,
                  .note = std::clamp(root + 64 + (int) std::round(14.0 * offset), 0, 127), .contact = contact });
}

Reading Room::measure() const
{
    double weights = 0.0, squares = 0.0;
    for (int i = 0; i < spectrum.componentCount; ++i)
    {
        const Component& component = spectrum.components[(std::size_t) i];
        weights += component.strength;
        squares += component.strength * component.frequency * component.frequency;
    }
    // Root mean square about the unshifted line, weighted by strength; an empty spectrum gives 0.
    // Strengths 1/6, 1/3, 1/6 at -4.2, 0 and 4.2 GHz give about 2.97 GHz.
    const double shift = weights > 0.0 ? std::sqrt(squares / weights) : 0.0;
    return { .value = shift,
             .pitch = 0.22 + 0.49 * std::tanh(shift / 9.0) + 0.24 * std::tanh(settings.probe / 16.0),
             .level = std::sqrt(std::max(0.0, intensityAt(spectrum, settings.probe))),
             .brightness = 0.0625 * shift + 0.18,
             .pan = settings.probe / 65.0 };
}

void Room::archive(Archive& archive)
{
    // These limits must enclose what press and scan can set; the spectrum isn't stored, as it
    // follows from the settings.
    archive.within(state.position, 0.0, 1.0);
    archive.within(state.speed, 0.64f, 1.01f);
    archive.within(state.noteOffset, -24, 24);
    archive(state.generation, state.peaksPassed, state.scanning);
}
} // namespace kelmo::zeeman
