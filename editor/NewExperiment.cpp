// What chance decides, and how far it may go for each scene to stay playable.
#include "editor/NewExperiment.h"

#include "plugin/Processor.h"
#include "world/ParticleParameters.h"

#include <iterator>

namespace kelmo
{
namespace
{
struct Chance
{
    juce::Random& random = juce::Random::getSystemRandom();

    // From 0 to count - 1, so count must be at least 1.
    int below(int count) { return random.nextInt(count); }
    bool coin() { return random.nextBool(); }
    float between(float low, float high) { return low + (high - low) * random.nextFloat(); }
};

// The host hears of it even where chance hit upon the value that was there.
void write(Processor& processor, const char* id, float value) { processor.resendParameter(id, value); }

void chooseSounds(Processor& processor, Chance& chance)
{
    // The second number is how many values there are, not the highest: { 48, 24 } gives 48 to 71.
    constexpr struct
    {
        const char* id;
        int lowest;
        int count;
    } draws[] = { { "ball", 0, 4 },        { "wall", 0, 4 },       { "root", 0, 12 },
                  { "scale", 0, 5 },       { "wallResponse", 0, 4 }, { "mixedBodies", 0, 2 },
                  { "wallNote1", 48, 24 }, { "wallNote2", 48, 24 }, { "sideVoicing1", 0, 3 } };
    for (const auto& draw : draws)
        write(processor, draw.id, (float) (draw.lowest + chance.below(draw.count)));
}

void chooseForces(Processor& processor, Chance& chance)
{
    // Skips entry 0: with five entries, below(4) gives 0 to 3 and so the choice is 1 to 4.
    processor.chooseGravity(1 + chance.below((int) std::size(gravities) - 1));      // never none at all
    constexpr struct
    {
        const char* id;
        float weakest;
        float strongest;
    } winds[] = { { "wind", 8.0f, 27.0f }, { "windB", 5.0f, 17.0f }, { "windC", 4.0f, 14.0f } };
    // Each wind has its own coin. The losing side writes zero, so that a wind from before does not
    // go on blowing.
    for (const auto& wind : winds)
        write(processor, wind.id, chance.coin() ? chance.between(wind.weakest, wind.strongest) : 0.0f);
}

void drawWall(Processor& processor, Chance& chance)
{
    const int kind = chance.below((int) std::size(barrierNames));
    const float height = chance.between(0.7f, 1.3f);
    // One coin gives both horizontal values below the same sign.
    const float side = chance.coin() ? 1.0f : -1.0f;
    processor.post({ ActionKind::addBarrierOfKind, { 0.85f * side, 1.0f }, kind, { 2.4f * side, height } });
}
} // namespace

void startNewExperiment(Processor& processor)
{
    Chance chance;
    const int scenes = (int) std::size(sceneNames);
    // Never the current scene again. With 16 scenes and number 4 on screen, the sum runs from 5 to
    // 19 and the remainder gives 5 to 15 or 0 to 3. The scene has to be asked for before
    // loadScene() changes it.
    const auto scene = (Scene) (((int) processor.currentScene() + 1 + chance.below(scenes - 1)) % scenes);
    processor.loadScene(scene);
    chooseSounds(processor, chance);

    // From the Pendulum Wave on, the scenes are built for their own container.
    const bool fitsAnyShape = scene <= Scene::plinkoLab;
    if (fitsAnyShape && chance.coin())
        write(processor, "shape", (float) chance.below((int) std::size(shapeNames)));
    // Read after the scene is loaded, since the choice of scene may decide the field. With another
    // field, gravity and winds are left alone.
    if (processor.storedValue("field") == (float) gravityField)
        chooseForces(processor, chance);
    // The Domino Chain may get a wall although it keeps its own container.
    if (chance.coin() && (fitsAnyShape || scene == Scene::dominoChain))
        drawWall(processor, chance);
}
} // namespace kelmo
