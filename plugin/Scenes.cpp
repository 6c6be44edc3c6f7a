// Choosing one of the Particle Lab's scenes, or the gravity of another planet: both are presets that go through the
// parameters, so that the host sees, records and undoes them like a turn of a knob. Message thread.
#include "plugin/Processor.h"
#include "world/ParticleParameters.h"

namespace kelmo
{
namespace
{
// One scene's own values, which loadScene turns into parameter writes. The rows below fill the
// members by position, so a member added or moved here must be added or moved in every row too.
struct Patch
{
    // Shape, materials, field and scale reach their parameters as the number of the enumerator or
    // index, cast to float.
    Shape shape;
    Material ball;
    Material wall;
    Field field;
    // Goes to "gravity" when the field is gravityField and to "strength" otherwise. The parameter
    // that is not chosen keeps its value, as neither list below names it.
    float strength;    // m/s² for gravity
    float bounce;
    float decay;
    int root;          // semitones above C
    int scale;
    bool split;
};
// The scene's number is the index, so the rows must stand in the order of the Scene values.
constexpr Patch patches[] = {
    { Shape::chamber, Material::glass, Material::wood, gravityField, 9.81f, 1.0f, 1.0f, 0, 0, false },
    { Shape::hexagon, Material::rubber, Material::steel, gravityField, 2.5f, 1.06f, 1.0f, 5, 2, false },
    { Shape::triangle, Material::glass, Material::glass, gravityField, 3.8f, 1.18f, 1.15f, 2, 1, true },
    { Shape::circle, Material::steel, Material::glass, orbitalField, 6.1f, 1.09f, 1.4f, 9, 0, false },
    { Shape::contracting, Material::rubber, Material::glass, gravityField, 3.5f, 1.18f, 0.85f, 0, 1, false },
    { Shape::chamber, Material::wood, Material::steel, gravityField, 9.81f, 0.93f, 0.68f, 7, 0, false },
    { Shape::chamber, Material::steel, Material::wood, gravityField, 9.81f, 1.0f, 0.74f, 4, 0, false },
    { Shape::hexagon, Material::glass, Material::steel, chargeField, 3.7f, 0.93f, 1.32f, 1, 1, false },
    { Shape::chamber, Material::steel, Material::wood, gravityField, 9.81f, 1.2f, 0.68f, 4, 0, false },
    { Shape::chamber, Material::glass, Material::wood, springField, 9.5f, 0.93f, 1.05f, 5, 0, false },
    { Shape::chamber, Material::glass, Material::glass, magneticField, 4.0f, 0.98f, 1.15f, 2, 1, false },
    { Shape::chamber, Material::rubber, Material::steel, gravityField, 0.0f, 1.2f, 0.72f, 7, 2, false },
    { Shape::chamber, Material::steel, Material::wood, gravityField, 9.81f, 0.95f, 0.82f, 2, 1, false },
    { Shape::circle, Material::rubber, Material::steel, gravityField, 0.0f, 1.2f, 0.74f, 0, 0, false },
    { Shape::chamber, Material::steel, Material::wood, gravityField, 0.0f, 1.11f, 0.69f, 2, 0, false },
    { Shape::chamber, Material::steel, Material::wood, springField, 11.0f, 0.96f, 1.2f, 5, 2, false },
};
// Compares the counts only: a scene without a patch stops the build, but two rows in the wrong
// order do not.
static_assert(std::size(patches) == std::size(sceneNames));

// A parameter id and the plain value to write to it; switches are 0 or 1.
struct Setting
{
    const char* id;
    float value;
};
// What every scene starts with. The wind stands between the two lists.
constexpr Setting beforeWind[] = {
    { "fuse", 0.0f }, { "splitSpeed", 1.65f }, { "cradleMass", 1.0f }, { "curveRatio", 1.5f }, { "portalGain", 1.0f },
    { "portalAngle", 0.0f }, { "laserAngle", 0.0f }, { "massGrowth", 0.0f }, { "portalAX", -2.65f },
    { "portalAY", -0.72f }, { "sunAX", -0.72f }, { "sunAY", 0.0f }, { "portalBX", 2.62f }, { "portalBY", 0.72f },
    { "sunBX", 0.72f }, { "sunBY", 0.0f }, { "sunCX", 1.6f }, { "sunCY", -1.1f }, { "sunCWeight", 0.0f },
    { "sunDX", -1.6f }, { "sunDY", 1.1f }, { "sunDWeight", 0.0f }, { "sunAWeight", 1.0f }, { "wallResponse", 0.0f },
    { "gravitySpin", 0.0f }, { "gravitySync", 0.0f }, { "autoSlow", 0.0f },
};
// The angle here and gravitySpin and gravitySync in the first list are the three that
// fixGravityDirection sets to 0, so a new scene drops any direction set before.
constexpr Setting afterWind[] = {
    { "vortex", 0.0f }, { "polygonRings", 0.0f }, { "ringGap", 0.55f }, { "quadratic", 0.0f }, { "buoyancy", 0.0f },
    { "life", 0.0f }, { "ghosts", 0.0f }, { "tunnelling", 0.0f }, { "innerGateRegister", 12.0f },
    { "middleGateRegister", 24.0f }, { "outerGateRegister", 36.0f }, { "layerAA", 1.0f }, { "layerAB", 1.0f },
    { "layerBB", 1.0f }, { "layerAC", 1.0f }, { "layerBC", 1.0f }, { "layerCC", 1.0f }, { "growth", 0.0f },
    { "binary", 0.0f }, { "coupling", 3.6f }, { "mixedBodies", 0.0f }, { "angle", 0.0f }, { "drag", 0.0f },
};
} // namespace

// Writes the scene's own values, the common ones and the default wind, then names the scene and
// asks for the restart. The number of the scene is not checked here, so it must have a row in the
// table.
void Processor::loadScene(Scene next)
{
    // Generic, because the three lists are arrays of different lengths and each must keep its size
    // for the loop.
    const auto write = [this](const auto& settings)
    {
        for (const Setting& setting : settings)
            writeParameter(setting.id, setting.value);
    };
    const Patch& patch = patches[(std::size_t) next];
    const bool hasGravity = patch.field == gravityField;
    // The comparison is exact: a strength that differs from Earth's in the last digit gives -1,
    // and so does one that equals another planet's. A scene with a different field leaves the
    // reference as it was.
    if (hasGravity)
        gravityReference = patch.strength == gravities[earthGravity].acceleration ? earthGravity : -1;

    // The fifth id depends on the field: the fourth patch, with orbitalField and 6.1, writes 6.1
    // to "strength" and does not touch "gravity".
    const Setting ownSettings[] = {
        { "shape", (float) patch.shape }, { "ball", (float) patch.ball }, { "wall", (float) patch.wall },
        { "field", (float) patch.field }, { hasGravity ? "gravity" : "strength", patch.strength },
        { "bounce", patch.bounce }, { "decay", patch.decay }, { "root", (float) patch.root },
        { "scale", (float) patch.scale }, { "split", patch.split ? 1.0f : 0.0f } };
    write(ownSettings);
    write(beforeWind);
    // The wind comes from freshly made Controls, so its starting values need no second copy here.
    const Controls defaults;
    for (std::size_t zone = 0; zone < defaults.wind.size(); ++zone)
    {
        const WindZone& wind = defaults.wind[zone];
        // The order must be that of the ids in windParameters[zone], for the loop below pairs them
        // by index alone.
        const float windValues[] = { wind.strength, wind.centre.x, wind.centre.y, wind.halfWidth, wind.halfHeight,
                                     wind.direction };
        for (std::size_t k = 0; k < std::size(windValues); ++k)
            writeParameter(windParameters[zone][k], windValues[k]);
    }
    write(afterWind);

    scene = next;    // before the wish: the block that takes the wish reads the scene after it
    requestRestart(Restart::byPlayer);
    hasUnsavedWork = true;
}

// A row of the planet table sets gravity and its direction; a negative row only marks that no
// planet is chosen and leaves the parameters alone. The scene goes on, as no restart is requested.
void Processor::chooseGravity(int row)
{
    // Without the cast, -1 would be compared as a huge unsigned number and return here, before the
    // reference could be cleared.
    if (row >= (int) std::size(gravities))
        return;
    // Stored before the test for negative rows, so that -1 is kept as well.
    gravityReference = row;
    if (row < 0)
        return;
    // The field itself is not switched: under another field, this changes the gravity parameter
    // and nothing of which field is chosen.
    writeParameter("gravity", gravities[row].acceleration);
    fixGravityDirection();
}

// Uses writeParameter like the rest, so the three zeros take the same way as the gravity value
// before them.
void Processor::fixGravityDirection()
{
    for (const char* id : { "gravitySpin", "gravitySync", "angle" })
        writeParameter(id, 0.0f);
}
} // namespace kelmo
