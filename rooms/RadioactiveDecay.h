// Nuclei decay one by one in front of a detector; each decay sounds, and so does what the detector notices.
#pragma once

#include "common/Random.h"
#include "rooms/Room.h"

namespace kelmo::decay
{
struct Chain
{
    const char* parent;
    const char* daughter;
    const char* product;                   // decays so slowly that it stays
    double parentHalfLife;                 // s
    double daughterHalfLife;
    double branch;                         // share of the parents that become daughters; the others skip that stage
    double gammaEnergy;                    // keV
    double gammaYield;                     // gammas for each daughter that decays
};
inline constexpr Chain chains[] = {
    { "Mo-99", "Tc-99m", "Tc-99", 237418.56, 21624.12, 0.876, 140.511, 0.885 },
    { "Ba-140", "La-140", "Ce-140", 1101824.64, 145022.4, 1.0, 1596.21, 0.954 },
    { "Cs-137", "Ba-137m", "Ba-137", 947296036.8, 153.27, 0.9457, 661.657, 0.8989572096368212 },
};
inline constexpr const char* presets[] = { "Mo-99 / Tc-99m", "Ba-140 / La-140", "Cs-137 / Ba-137m" };
inline constexpr const char* materials[] = { "Clear path", "Aluminum", "Lead" };
inline constexpr const char* counterTypes[] = { "Non-extending dead time", "Extending dead time" };
inline constexpr int capacity = 384;   // nuclei

inline constexpr ParameterRow parameters[] = {
    { "workshopDecay", "Radioactive Decay room", toggle(false) },
    { "decayChain", "Radioactive chain", choice(presets) },
    { "decayMaterial", "Gamma shield material", choice(materials) },
    { "decayCounter", "Detector dead-time model", choice(counterTypes) },
    { "decayHalfLife", "Accelerated parent half-life (s)", number(3.0f, 60.0f, 0.05f, 8.0f, 0.55f) },
    { "decayDistance", "Source to detector distance (cm)", number(0.8f, 32.0f, 0.05f, 3.4f, 0.58f) },
    { "decayAperture", "Detector aperture radius (cm)", number(0.6f, 10.0f, 0.05f, 4.5f) },
    { "decayEfficiency", "Intrinsic detector efficiency", number(0.0f, 1.0f, 0.01f, 0.9f) },
    { "decayThickness", "Shield thickness (mm)", number(0.0f, 70.0f, 0.05f, 0.0f, 0.58f) },
    { "decayDeadTime", "Lab detector dead time (ms)", number(0.0f, 280.0f, 1.0f, 24.0f, 0.52f) },
    { "decaySample", "Initial parent count", whole(0, capacity, 128) },
    { "decayAddition", "Parent nuclei per load", whole(1, 96, 24) },
    { "decaySeed", "Random sample seed", whole(1, 9999, 27) },
    { "decayStretch", "Stretch the fastest daughters", toggle(false) },
};

enum class Material : std::int32_t { none, aluminium, lead };
enum class Counter : std::int32_t { nonExtending, extending };         // extending: each gamma prolongs the dead time

struct Bench
{
    float halfLife = 8.0f;         // s, of the parents; the daughters keep their proportion to it
    float distance = 3.4f;         // cm, from the source to the detector
    float aperture = 4.5f;         // cm, the detector's radius
    float efficiency = 0.9f;
    float thickness = 0.0f;        // mm, of the shield
    std::int32_t chain = 0;
    Material material = Material::none;
    bool stretches = false;        // daughters that would live too briefly to be seen

    bool operator==(const Bench&) const = default;
};

struct Settings
{
    Bench bench;
    float deadTime = 24.0f;        // ms
    Counter counter = Counter::nonExtending;
    std::int32_t sample = 128;     // parents at the start
    std::int32_t addition = 24;    // parents in each load
    std::int32_t seed = 27;
};

struct Model
{
    double parentRate;             // decays of each nucleus per second
    double daughterRate;
    double daughterHalfLife;       // s
    double geometry;               // share of the gammas that head for the detector
    double opticalDepth;           // of the shield, straight through
    double transmission;           // share of those gammas that pass it, most of them aslant
    double detection;              // share of all gammas that are counted, but for the dead time
};
Model modelOf(const Bench&);

template <typename Number> struct Population
{
    Number parents {};
    Number daughters {};
    Number products {};

    Number total() const { return parents + daughters + products; }
    bool operator==(const Population&) const = default;
};

struct State
{
    Population<std::int32_t> nuclei;
    Population<double> expected;           // what very many samples have on average
    Random decayChance { 7 };
    Random detectorChance { 13 };          // its own, so that another detector leaves the decays as they are
    double work = 0.0;                     // decays to be expected until the next one
    double time = 0.0;                     // s
    double deadUntil = 0.0;                // of the detector
    std::int64_t gammas = 0;
    std::int64_t counts = 0;
    std::int64_t deadLosses = 0;
    std::int64_t shieldHits = 0;
    std::int64_t generation = 0;           // starts so far; 0: never filled
};

struct Picture
{
    Settings settings;
    Model model;
    State state;
};

enum { loadParents = 50, clearProducts = 51 };     // gestures

struct Room
{
    static constexpr RoomCard card {
        .title = "Radioactive Decay",
        .key = "decay",
        .events = { Contact::decayParent, Contact::decayLoad },
        .observable = { "Expected detector rate", "s⁻¹", Timbre::warm },
        .parameters = parameters,
        .toggle = "workshopDecay",
    };
    static const RoomPage& page();

    bool configure(const Parameters&, const Pass&);
    void reset();
    void press(const Key&, Impacts&);
    void gesture(const Gesture&, Impacts&);
    void step(int root, Impacts&);
    Reading measure() const;
    Picture picture() const { return { settings, model, state }; }
    void archive(Archive&);

    Settings settings;
    Model model = modelOf(settings.bench);
    State state;
    StepClock clock;

private:
    const Chain& chain() const { return chains[settings.bench.chain]; }
    double activity() const;               // decays per second
    void load(int count, int root, Impacts&);
    void clearProduct();
    void expect();
    void decayParent(int root, Impacts&);
    void decayDaughter(int root, Impacts&);
    void detect(int gammaNote, Impacts&);
};
} // namespace kelmo::decay
