/*
 * Draws single photons from Planck's spectrum at a set temperature and turns each into an impact,
 * lower in note the longer its wave. Keys, gestures and the stream that step runs all end either
 * in emit, which draws, sorts and counts a photon, or in read, which sounds the probe and leaves
 * the state alone. The functions for radiance, power and colour depend on their arguments only and
 * take wavelengths in nm. configure replaces the settings without touching the state, which reset
 * renews.
 */
#include "rooms/Blackbody.h"

#include <cmath>

namespace kelmo::blackbody
{
namespace
{
constexpr double planck = 14387768.775039338;      // nm K: light of this wavelength times temperature has the energy kT
constexpr double wien = 2897771.9551851726;        // nm K
constexpr double fourthPowerOfPi = 97.40909103400242;
constexpr double axisLength = 5.075173854827881;   // ln 160, in single precision
constexpr double violet = 380.0, red = 780.0;      // nm: the ends of what the eye sees
// This key reads the probe instead of sending a photon.
constexpr int probeKey = 48;

// The number of photons over x = planck / (wavelength * temperature) is a sum of gamma distributions, the k-th with the
// weight 1/k³. These are the sums of the weights.
constexpr auto weightSums = []
{
    // The sums rise: 1, 1.125, 1.162 and so on. What lies beyond the 64th is about a
    // ten-thousandth of the whole and is left out.
    std::array<double, 64> sums {};
    double sum = 0.0;
    for (std::size_t i = 0; i < sums.size(); ++i)
    {
        const auto k = (double) (i + 1);
        sums[i] = sum += 1.0 / (k * k * k);
    }
    return sums;
}();

double randomWavelength(Random& random, double temperature)
{
    const double chosen = random.share() * weightSums.back();
    // The first sum that reaches the chosen one gives k. A share of 0.9 chooses 1.082, which lies
    // between 1 and 1.125, so k is 2.
    const auto k = std::ranges::lower_bound(weightSums, chosen) - weightSums.begin() + 1;
    const double first = random.share(), second = random.share(), third = random.share();
    // The negative logarithm of a product of three even shares follows a gamma distribution of
    // shape 3; dividing by k gives it the rate k.
    const double x = -std::log(first * second * third) / (double) k;
    return planck / (temperature * x);
}

void report(Contact contact, double wavelength, float strength, int root, Impacts& impacts)
{
    // For 500 nm the share is 0.317, which gives the place -1.54 and the note root + 73. The whole
    // axis runs from root + 88 down to root + 42.
    const double share = axisShare(wavelength);
    impacts.add({ .position = { (float) ((share - 0.5) * 8.4), 0.0f }, .energy = strength, .speed = strength,
                  .note = root + 88 - (int) std::lround(46.0 * share), .contact = contact });
}
} // namespace

// ---- Planck's law

double peakWavelength(double temperature) { return wien / temperature; }

double radiance(double wavelength, double temperature, double emissivity)
{
    const double metres = wavelength * 1.0e-9;
    const double x = 0.014387768775039337 / (temperature * metres);
    // expm1 would overflow a little above 709. At 800 K and 100 nm, the lowest that the parameters
    // allow, x is only about 180.
    if (x > 700.0)                                 // too little to be a number
        return 0.0;
    // expm1 keeps its digits for a small x, where exp(x) - 1 would lose them.
    return emissivity * 1.1910429723971884e-25 / (std::pow(metres, 5.0) * std::expm1(x));
}

double exitance(double temperature, double emissivity)
{
    // Twice the temperature gives sixteen times the power; 5772 K with emissivity 1 gives about
    // 6.29e7 W/m².
    return emissivity * 5.670374419e-8 * std::pow(temperature, 4.0);
}

double powerBetween(double low, double high, double temperature)
{
    // Must stay even, since the rule takes the parts in pairs.
    constexpr int parts = 160;                     // of Simpson's rule
    const auto xOf = [=](double wavelength) { return std::clamp(planck / (wavelength * temperature), 0.0, 50.0); };
    // For a tiny x the quotient tends to x², which also avoids 0/0 at x = 0.
    const auto power = [](double x) { return x < 1.0e-8 ? x * x : x * x * x / std::expm1(x); };
    // x falls as the wavelength grows, so the long end is the lower limit. Limits in the wrong
    // order, or both cut off at 50, give 0.
    const double from = xOf(high), to = xOf(low);
    if (from >= to)
        return 0.0;
    const double width = (to - from) / parts;
    double sum = power(from) + power(to);
    for (int i = 1; i < parts; ++i)
        sum += (i % 2 == 1 ? 4.0 : 2.0) * power(from + i * width);
    // The integral over all x is π⁴/15; dividing by it makes the result a share.
    return std::clamp(width / 3.0 * sum * 15.0 / fourthPowerOfPi, 0.0, 1.0);
}

// ---- Colour

namespace
{
// The three sensitivities of the eye (CIE 1931), as the sums of lopsided bells that Wyman, Sloan and Shirley fitted.
struct Bell
{
    // May be negative, to take away from the other bells.
    double height;
    double centre;                                 // nm
    double below;                                  // steepness, 1/nm
    double above;
};
// One row for each of the sensitivities x, y and z. The second and third rows have two bells; the
// third is all zero there and adds nothing.
constexpr Bell eye[3][3] = {
    { { 1.056, 599.8, 0.0264, 0.0323 }, { 0.362, 442.0, 0.0624, 0.0374 }, { -0.065, 501.1, 0.049, 0.0382 } },
    { { 0.821, 568.8, 0.0213, 0.0247 }, { 0.286, 530.9, 0.0613, 0.0322 } },
    { { 1.217, 437.0, 0.0845, 0.0278 }, { 0.681, 459.0, 0.0385, 0.0725 } },
};

double sensitivity(const Bell (&bells)[3], double wavelength)
{
    double sum = 0.0;
    for (const Bell& bell : bells)
    {
        // Each side has its own steepness: 30 nm below 599.8 the first bell gives 0.772, 30 nm
        // above it 0.660.
        const double distance = (wavelength - bell.centre) * (wavelength < bell.centre ? bell.below : bell.above);
        sum += bell.height * std::exp(-0.5 * distance * distance);
    }
    return sum;
}

float forScreen(double brightness)
{
    // The sRGB curve, straight near black: a brightness of 0.5 becomes 0.735.
    return (float) (brightness <= 0.0031308 ? 12.92 * brightness : 1.055 * std::pow(brightness, 1.0 / 2.4) - 0.055);
}
} // namespace

Rgb colourAt(double temperature)
{
    double seen[3] {};
    for (double wavelength = violet; wavelength <= red; wavelength += 5.0)
        for (std::size_t i = 0; i < 3; ++i)
            seen[i] += radiance(wavelength, temperature, 1.0) * sensitivity(eye[i], wavelength);
    // The width of the wavelength steps is left out of the sums, since the division by the
    // brightest part cancels any common factor.
    const auto [x, y, z] = seen;
    const double r = 3.2406 * x - 1.5372 * y - 0.4986 * z;
    const double g = -0.9689 * x + 1.8758 * y + 0.0415 * z;
    const double b = 0.0557 * x - 0.204 * y + 1.057 * z;
    const double brightest = std::max({ r, g, b, 1.0e-30 });
    // A part below zero is a colour that the screen cannot show, and is cut to 0.
    const auto shown = [brightest](double part) { return forScreen(std::clamp(part / brightest, 0.0, 1.0)); };
    return { shown(r), shown(g), shown(b) };
}

double axisShare(double wavelength) { return std::clamp(std::log(wavelength / 100.0) / axisLength, 0.0, 1.0); }
// The inverse of axisShare within the axis: 0.5 gives about 1265 nm.
double wavelengthAt(double share) { return 100.0 * std::pow(160.0, std::clamp(share, 0.0, 1.0)); }

// ---- The room

bool Room::configure(const Parameters& p, const Pass&)
{
    // The two edges may be set either way round: 780 and 380 still let through 380 to 780.
    const auto [low, high] = std::minmax({ p.value("blackbodyFilterLow"), p.value("blackbodyFilterHigh") });
    settings = { .temperature = p.value("blackbodyTemperature"),
                 .emissivity = p.value("blackbodyEmissivity"),
                 .referenceTemperature = p.value("blackbodyReferenceTemp"),
                 .filterLow = low,
                 .filterHigh = high,
                 .probe = p.value("blackbodyProbe"),
                 .rate = p.value("blackbodyRate"),
                 .showsReference = p.isOn("blackbodyReference"),
                 .filters = p.isOn("blackbodyFilter"),
                 .streams = p.isOn("blackbodyStream") };
    return false;
}

void Room::reset()
{
    // The random state goes back to its seed too, so the same photons follow after every reset.
    state = {};
    clock = {};
}

void Room::press(const Key& key, Impacts& impacts)
{
    if (key.note == probeKey)
        read(key.root, impacts);
    else
        emit(key.velocity, key.root + std::clamp(key.note - 60, -12, 12), impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    if (gesture.code == mainGesture)
        emit(1.0f, gesture.root, impacts);
    else if (gesture.code == readProbe)
        read(gesture.root, impacts);
}

void Room::step(int root, Impacts& impacts)
{
    if (!settings.streams)
        return;
    state.streamPhase += (float) roomStep * settings.rate;
    if (state.streamPhase < 1.0f)
        return;
    // Taking 1 away rather than setting 0 keeps the remainder, so that the stream holds its rate.
    state.streamPhase -= 1.0f;
    emit(1.0f, root, impacts);
}

bool Room::passes(double wavelength) const
{
    return !settings.filters || (settings.filterLow <= wavelength && wavelength <= settings.filterHigh);
}

void Room::emit(float strength, int root, Impacts& impacts)
{
    // Only an emissivity of zero matters here; a grey body otherwise has the same spectrum and
    // draws the same photons.
    if (settings.emissivity <= 0.0f)
        return;
    const double wavelength = randomWavelength(state.random, settings.temperature);
    // The filter is asked first, so a blocked photon is counted as blocked whatever its colour.
    // 380 and 780 nm themselves are visible.
    const Light kind = !passes(wavelength)   ? Light::blocked
                       : wavelength < violet ? Light::ultraviolet
                       : wavelength <= red   ? Light::visible
                                             : Light::infrared;
    state.lastWavelength = wavelength;
    ++state.counts[(std::size_t) kind];
    const float loudness = kind == Light::blocked ? 2.8f : 4.7f;
    // Relies on the contacts after blackbodyUV standing in the order of Light.
    report((Contact) ((int) Contact::blackbodyUV + (int) kind), wavelength, (0.35f * strength + 0.65f) * loudness, root,
           impacts);
}

void Room::read(int root, Impacts& impacts) const
{
    const double temperature = settings.temperature;
    const double seen = radiance(settings.probe, temperature, settings.emissivity);
    // Measured against a black body at its peak: there an emissivity of 1 gives a strength of 5.5,
    // and 0.5 gives 3.875.
    const double most = radiance(peakWavelength(temperature), temperature, 1.0);
    report(Contact::blackbodyRead, settings.probe, (float) (seen / most) * 3.25f + 2.25f, root, impacts);
}

Reading Room::measure() const
{
    const double wavelength = settings.probe;
    const double comparison = settings.showsReference ? settings.referenceTemperature : 5772.0;
    const double reference = radiance(wavelength, comparison, 1.0);
    const double seen = radiance(wavelength, settings.temperature, settings.emissivity);
    // Equal radiances give ln 2, or 0.693, and so a level of 0.433. The floor keeps a vanishing
    // reference from dividing by zero.
    const double brightness = std::log1p(seen / std::max(reference, 1.0e-15));
    return { .value = wavelength,
             .pitch = 0.64 - 0.45 * std::log(wavelength / 530.0),
             .level = passes(wavelength) ? brightness / 1.6 : 0.0,
             .brightness = 0.5 * brightness,
             .pan = 0.0 };
}

void Room::archive(Archive& archive)
{
    archive(state.counts, state.random.state);
    archive.require(state.random.state != 0);
    archive.within(state.streamPhase, 0.0f, 1.0f);
    archive(state.lastWavelength);
    // Zero is allowed, because it stands for no photon yet.
    archive.require(state.lastWavelength >= 0.0);
}
} // namespace kelmo::blackbody
