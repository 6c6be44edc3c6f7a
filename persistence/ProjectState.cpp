// Barriers and bodies are stored one by one under readable names, so that a project can be read, and mended, by hand.
#include "persistence/ArchiveText.h"
#include "persistence/ProjectTrees.h"

#include <algorithm>
#include <cmath>

namespace kelmo
{
namespace
{
constexpr int currentVersion = 5;
constexpr size_t maskBytes = 148;   // a bit for each cell, and one byte to spare

float number(const juce::ValueTree& tree, const char* key, float low, float high, float fallback)
{
    // NaN has to be caught before the clamp, since it compares false with both ends and would pass
    // through. A finite value is moved to the nearest end: a mass of 500 comes back as 288.
    const float value = tree.getProperty(key, fallback);
    return std::isfinite(value) ? std::clamp(value, low, high) : fallback;
}

// The stored fields of a record, with the range that is accepted when they are read.
template <typename Visitor>
void visitFields(Barrier& b, Visitor&& field)
{
    // Writing and reading both walk this list, so a key and its field cannot drift apart. After a
    // renamed key, older projects would fall back to the default for that field.
    field("x", b.a.x, -5.0f, 5.0f);
    field("y", b.a.y, -3.2f, 3.2f);
    field("endX", b.b.x, -5.0f, 5.0f);
    field("endY", b.b.y, -3.2f, 3.2f);
    field("kind", b.kind, 0.0f, 6.0f);
    field("tension", b.tension, 0.1f, 2.0f);
    field("deflection", b.deflection, -0.38f, 0.38f);
    field("vibration", b.vibration, -9.0f, 9.0f);
}

template <typename Visitor>
void visitFields(Body& b, Visitor&& field)
{
    // Each field is found by its key, so the order here is free, unlike that of the sections in
    // TakeArchive.
    field("x", b.position.x, -5.0f, 5.0f);
    field("y", b.position.y, -3.3f, 3.3f);
    field("vx", b.velocity.x, -topSpeed, topSpeed);
    field("vy", b.velocity.y, -topSpeed, topSpeed);
    field("radius", b.radius, 0.12f, 0.9f);
    field("note", b.note, -1.0f, 127.0f);
    field("pivotX", b.pivot.x, -5.0f, 5.0f);
    field("pivotY", b.pivot.y, -3.3f, 3.3f);
    field("tether", b.tether, 0.0f, 3.0f);
    field("charge", b.charge, -24.0f, 24.0f);
    field("parked", b.parked, 0.0f, 1.0f);
    field("dormant", b.dormant, 0.0f, 1.0f);
    field("hits", b.hits, 0.0f, 32.0f);
    field("ghosts", b.ghosts, 0.0f, 12.0f);
    field("material", b.material, -1.0f, 3.0f);
    field("role", b.role, 0.0f, 4.0f);
    field("layer", b.layer, 0.0f, 2.0f);
    field("spin", b.spin, -topSpin, topSpin);
    field("rotation", b.rotation, -3.142f, 3.142f);
    field("mass", b.mass, 0.0f, 288.0f);
    field("restitution", b.restitution, -1.0f, 1.0f);
}

// The record comes in as a copy because visitFields needs one that it may write to. The limits
// play no part here: a value out of range is stored as it is and clamped when it is read.
template <typename Record>
juce::ValueTree toTree(const char* type, Record record)
{
    juce::ValueTree tree(type);
    visitFields(record, [&](const char* key, auto& value, float, float) { tree.setProperty(key, value, nullptr); });
    return tree;
}

// A missing or unusable number leaves the record's default.
template <typename Record>
Record fromTree(const juce::ValueTree& tree)
{
    Record record;
    visitFields(record, [&]<typename Value>(const char* key, Value& value, float low, float high)
    {
        // A bool has no range to check, and a missing one reads as false. All else passes through
        // number() as a float, and the cast back drops the fraction for whole-number fields: 2.7
        // becomes 2.
        if constexpr (std::is_same_v<Value, bool>)
            value = tree[key];
        else
            value = (Value) number(tree, key, low, high, (float) value);
    });
    return record;
}

template <typename Barriers>
juce::ValueTree barrierList(const Barriers& barriers, int count)
{
    juce::ValueTree list("BARRIERS");
    for (int i = 0; i < count; ++i)
        list.appendChild(toTree("BARRIER", barriers[(size_t) i]), nullptr);
    return list;
}

// Adds behind what count already covers and does not reset it, so it relies on decodeProject
// having put a default project in place. The first child of another type ends the list.
template <typename Barriers>
void readBarriers(const juce::ValueTree& list, Barriers& barriers, std::int32_t& count)
{
    for (const juce::ValueTree& child : list)
    {
        if (!child.hasType("BARRIER") || count == maxBarriers)
            return;
        barriers[(size_t) count++] = fromTree<Barrier>(child);
    }
}

juce::String maskToText(const WaveLab::CellMask& mask)
{
    std::array<char, maskBytes> bits {};
    // Cell 10 goes to bit 2 of byte 1. The remainder is taken first, then the shift, then the
    // "or".
    for (size_t cell = 0; cell < mask.size(); ++cell)
        bits[cell / 8] = (char) (bits[cell / 8] | mask[cell] << cell % 8);
    return toText(bits);
}

void readMask(const juce::String& text, WaveLab::CellMask& mask)
{
    // 148 bytes make 198 characters of six bits; with "148." in front that is 202, within the
    // limit of 280. A text of any other size leaves the mask as it was.
    const auto bits = fromText(text, 280);
    if (!bits || bits->getSize() != maskBytes)
        return;
    // Where char is signed, a byte with its top bit set is negative and shifts in ones from above;
    // the final "and" keeps just the wanted bit.
    for (size_t cell = 0; cell < mask.size(); ++cell)
        mask[cell] = (*bits)[cell / 8] >> cell % 8 & 1;
}

juce::ValueTree poseToTree(const ProjectState::Pose& pose, int slot, Scene projectScene)
{
    juce::ValueTree tree("POSE", { { "slot", slot }, { "radius", pose.radius },
                                   { "elapsed", (juce::int64) pose.elapsed } });
    // Stored only where it differs: decodeProject gives a pose without this property the scene of
    // the project.
    if (pose.world.scene != projectScene)
        tree.setProperty("scene", (int) pose.world.scene, nullptr);
    if (pose.used)
    {
        tree.setProperty("world", encodeWorldPose(pose.world), nullptr);
        tree.setProperty("phase", pose.phase, nullptr);
        tree.setProperty("publishStep", pose.publishStep, nullptr);
        tree.setProperty("slow", pose.slow, nullptr);
    }
    tree.appendChild(barrierList(pose.barriers, pose.barrierCount), nullptr);
    for (int i = 0; i < pose.bodyCount; ++i)
        tree.appendChild(toTree("SPHERE", pose.bodies[(size_t) i]), nullptr);
    return tree;
}

void readWorld(const juce::String& text, Scene scene, ProjectState::Pose& pose)
{
    // Decoded into a World of its own, so that a failed read leaves nothing half filled in the
    // pose. The scene is set even then, because poseToTree compares it when the project is stored
    // again.
    World world;
    if (decodeWorldPose(text, scene, world))
    {
        pose.world = world;
        pose.used = true;
    }
    if (!pose.used)
        pose.world.scene = scene;
}

void readClocks(const juce::ValueTree& tree, ProjectState::Pose& pose)
{
    const double phase = tree["phase"];
    // NaN fails both comparisons and so gives 0.
    pose.phase = phase >= 0.0 && phase < 1.0 ? phase : 0.0;
    pose.publishStep = std::clamp((int) tree["publishStep"], 0, 5);
    pose.slow = std::clamp((int) tree["slow"], 0, 138240);
    pose.radius = number(tree, "radius", 0.0f, 2.9f, 0.0f);
    // Clamped while still signed: -1 becomes 0, where a direct cast would turn it into a huge
    // unsigned number.
    pose.elapsed = (std::uint64_t) std::clamp<juce::int64>(tree["elapsed"], 0, 1000000000);
}

void readBodies(const juce::ValueTree& tree, Scene scene, ProjectState::Pose& pose)
{
    for (const juce::ValueTree& child : tree)
    {
        // The pose's list of barriers is a child of the same tree, so other types are skipped and
        // do not end the walk.
        if (!child.hasType("SPHERE") || pose.bodyCount == maxBodies)
            continue;
        Body& body = pose.bodies[(size_t) pose.bodyCount] = fromTree<Body>(child);
        // Looks at the count before it goes up, so this can only be true for the body at index 0.
        // The next step then gives that body the id 1.
        body.onCurve = scene == Scene::harmonograph && pose.bodyCount == 0;
        body.id = ++pose.bodyCount;
        if (body.mass < lightestBody)
            body.mass = 0.0f;
    }
    // Without a copy of its world, such a pose is worked out from both.
    const bool needsTwo = !pose.used && (scene == Scene::chaosPendulum || scene == Scene::coupledSprings);
    // One body of the two is as good as none. With a count of 0, encodeProject also leaves the
    // pose out.
    if (needsTwo && pose.bodyCount < 2)
        pose.bodyCount = 0;
}
} // namespace

juce::ValueTree encodeProject(const ProjectState& project)
{
    juce::ValueTree tree("LAB_PROJECT", { { "version", currentVersion }, { "wave", maskToText(project.waveMask) } });
    tree.appendChild(barrierList(project.barriers, project.barrierCount), nullptr);
    for (int slot = 0; slot < (int) project.poses.size(); ++slot)
        if (const auto& pose = project.poses[(size_t) slot]; pose.bodyCount > 0)
            tree.appendChild(poseToTree(pose, slot, (Scene) project.scene), nullptr);
    return tree;
}

void decodeProject(const juce::ValueTree& tree, Scene scene, ProjectState& project)
{
    // The reset comes before the version test, so a tree that is refused still leaves an empty
    // layout for the scene. A missing version reads as 0 and is refused too.
    project = {};
    project.scene = (std::int32_t) scene;
    const int version = tree["version"];
    if (version < 1 || version > currentVersion)
        return;
    readBarriers(tree.getChildWithName("BARRIERS"), project.barriers, project.barrierCount);
    readMask(tree["wave"].toString(), project.waveMask);
    for (const juce::ValueTree& child : tree)
    {
        const int slot = child["slot"];
        if (!child.hasType("POSE") || slot < 0 || slot >= (int) project.poses.size())
            continue;
        auto& pose = project.poses[(size_t) slot];
        const auto poseScene = std::clamp((Scene) (int) child.getProperty("scene", (int) scene), Scene::freeFall,
                                          Scene::coupledSprings);
        // Has to run before readBodies, which looks at pose.used to decide whether a single body
        // is enough.
        readWorld(child["world"].toString(), poseScene, pose);
        // The first version kept one list of barriers for all poses.
        readBarriers(version == 1 ? tree.getChildWithName("POSE_BARRIERS") : child.getChildWithName("BARRIERS"),
                     pose.barriers, pose.barrierCount);
        readClocks(child, pose);
        readBodies(child, poseScene, pose);
    }
}
} // namespace kelmo
