// The Particle Lab: up to 24 bodies that fall, swing, collide, split and fuse in a container; what they touch sounds.
//
// One plain value without pointers. Rewinding, poses, takes and the editor's picture copy it whole, and a take replays
// by running it again: the order of every operation and the rounding of every float are behaviour.
// x grows to the right, y DOWNWARDS. Metres, seconds and radians, unless a comment says otherwise.
#pragma once

#include "common/Events.h"
#include "common/Vec.h"

#include <array>
#include <cstdint>
#include <span>
#include <type_traits>

namespace kelmo
{
inline constexpr int maxBodies = 24;
inline constexpr int maxBarriers = 96;
inline constexpr int maxCorners = 48;
inline constexpr int trailLength = 192;

inline constexpr int stepsPerSecond = 360;
inline constexpr float stepSeconds = 0.0027777778f;
inline constexpr float topSpeed = 88.0f;
inline constexpr float topSpin = 150.0f;           // rad/s, either way
inline constexpr int soundCooldown = 9;            // steps of silence after a contact that sounded
inline constexpr int passCooldown = 14;            // steps after passing through a wall or barrier
inline constexpr float passClearance = 0.045f;     // left between a body and the line that it passed through
inline constexpr float plinkoPegRadius = 0.145f;
inline constexpr int resonatorInstrument = 2;      // the tuning fork: what a resonating wall or barrier asks for
inline constexpr float halfArea = 0.70710677f;     // radius of each half of a body that splits
inline constexpr float smallestHalf = 0.16f;       // a body whose halves would be smaller stays whole
inline constexpr Vec pendulumPivot { 0.0f, -0.68f };   // of the Chaos Pendulum
inline constexpr float pendulumArm = 1.24f;            // length of each of its two arms
inline constexpr std::array<float, 3> ringRadii { 0.85f, 1.58f, 2.31f };        // of the Escape Arena, inner ring first
inline constexpr std::array<double, 3> ringRates { 0.85, -0.56, 0.41 };         // rad/s

// Stored projects and the choice parameters address all of these by number: append, never reorder.
enum class Shape : std::int32_t
{
    chamber, triangle, hexagon, circle, contracting, expanding, square, pentagon, ellipse
};
enum class Material : std::int32_t { wood, glass, steel, rubber };
enum class Scene : std::int32_t
{
    freeFall, ricochet, fission, orbit, pulseCircle, plinkoLab, pendulumWave, chargeLab, newtonsCradle, harmonograph,
    cyclotron, wormhole, chaosPendulum, escapeArena, dominoChain, coupledSprings
};
// These are held as plain integers, because a value outside the list has a meaning of its own ("no force", "plain").
enum Field : std::int32_t { gravityField, springField, orbitalField, chargeField, magneticField };
enum Role : std::int32_t { normalRole, bassRole, trebleRole, collisionRole, arpeggioRole };
enum WallResponse : std::int32_t
{
    materialResponse, trampolineResponse, mudResponse, iceResponse, resonatorResponse
};
enum BarrierKind : std::int32_t
{
    wallBarrier, stringBarrier, trampolineBarrier, mudBarrier, iceBarrier, resonatorBarrier, rubberBandBarrier
};

struct Surface
{
    float density;
    float restitution;
    float friction;
};
Surface surface(Material) noexcept;   // 0 to 3 only: replace a body's -1 by the ball material first

struct WindZone                // a box in which the wind blows
{
    Vec centre;
    float halfWidth = 0.78f;
    float halfHeight = 1.35f;
    float direction = 0.0f;    // DEGREES; 0 blows to the right, 90 down
    float strength = 0.0f;     // m/s²; 0: off

    bool operator==(const WindZone&) const = default;
    bool contains(Vec point) const noexcept;   // strictly inside
    Vec acceleration() const noexcept;
};

struct Boundary                // the container: a convex polygon, or a circle when the radius is above 0
{
    std::array<Vec, maxCorners> vertices;
    std::array<Vec, maxCorners> normals;   // of the edge from vertex k to the next one, pointing INTO the container
    std::int32_t count = 0;
    float radius = 0.0f;

    bool operator==(const Boundary&) const = default;
    bool isRound() const noexcept { return radius > 0.0f; }
    Vec contain(Vec centre, float bodyRadius) const noexcept;       // the nearest centre at which the body fits
    bool hasRoom(Vec centre, float bodyRadius) const noexcept;
    Vec rayEnd(Vec origin, Vec unitDirection) const noexcept;       // where a ray from inside meets the wall
};
Boundary makeBoundary(Shape) noexcept;
const std::array<Vec, 18>& plinkoPegs() noexcept;

struct Barrier                 // a line that the player has drawn
{
    Vec a;
    Vec b;
    std::int32_t kind = wallBarrier;
    float tension = 1.0f;      // of strings and rubber bands
    float deflection = 0.0f;   // sideways displacement of their middle
    float vibration = 0.0f;    // rate of change of the deflection

    bool operator==(const Barrier&) const = default;
    bool vibrates() const noexcept { return kind == stringBarrier || kind == rubberBandBarrier; }
    float nearestShare(Vec point) const noexcept;   // where the foot of the perpendicular lies: 0 at a, 1 at b
    Vec pointAt(float share) const noexcept;        // on the line, or on the bow of a string that vibrates
};

struct Box                     // around a barrier and the bow of its string
{
    float left, top, right, bottom;
};
using BarrierBoxes = std::array<Box, maxBarriers>;   // as the barriers: the first `barrierCount`

struct Body
{
    Vec position;
    Vec velocity;
    float radius = 0.31f;
    std::int32_t note = -1;            // MIDI note of its events; -1: derived from the position
    std::int32_t id = 0;
    std::int32_t wallCooldown = 0;     // the cooldowns count steps down to 0
    std::int32_t mergeCooldown = 0;    // until it can split or fuse again
    bool parked = false;               // held in place until dropped or grabbed
    Vec pivot;                         // fixed end of its rod
    float tether = 0.0f;               // length of the rod; 0: none
    float charge = 1.0f;
    std::int32_t portalCooldown = 0;   // while it runs, portals ignore the body and it does not age
    bool onCurve = false;              // the pen of the Harmonograph
    bool dormant = false;              // rests until something hits it or the player grabs it
    std::int32_t hits = 0;             // contacts counted for the life setting
    std::int32_t ghosts = 0;           // passes through walls and bodies that are left
    std::array<std::int32_t, 4> sunCooldowns {};
    std::int32_t material = -1;        // -1: the ball material of the lab
    std::int32_t role = normalRole;
    std::int32_t layer = 0;            // A, B, C
    float spin = 0.0f;                 // rad/s
    float rotation = 0.0f;
    float mass = 0.0f;                 // 0: follows from radius and material; World::mass() gives the one in force
    float restitution = -1.0f;         // below 0: that of the material

    bool operator==(const Body&) const = default;
};
using Bodies = std::array<Body, maxBodies>;

struct BodyEdit                // what the body editor wants changed
{
    std::int32_t material = -1;
    std::int32_t role = normalRole;
    std::int32_t layer = 0;
    float radius = 0.0f;       // 0: keep
    float charge = 0.0f;
    bool setCharge = false;
    float mass = -1.0f;        // below 0: keep; 0: derived again
    float restitution = -2.0f; // below -1: keep; -1: the material's again
};

struct Controls                // what the player chooses; filled from the parameters before every frame
{
    Shape shape = Shape::chamber;
    Material ball = Material::glass;
    Material wall = Material::wood;
    std::int32_t field = gravityField;
    float strength = 9.81f;            // of the field; m/s² for gravity
    float bounce = 1.0f;
    float angle = 0.0f;                // of gravity; 0 pulls down
    float drag = 0.0f;
    bool split = false;
    bool fuse = false;
    float splitSpeed = 1.65f;
    std::int32_t splitLimit = 24;
    std::int32_t spawnLimit = 24;
    float cradleMass = 1.0f;
    float curveRatio = 1.5f;
    float portalGain = 1.0f;
    float gravitySpin = 0.0f;          // rad/s
    bool quadratic = false;
    bool buoyancy = false;
    std::int32_t wallResponse = materialResponse;
    std::int32_t life = 0;             // contacts until a body is reborn; 0: never
    std::int32_t ghosts = 0;
    float growth = 0.0f;
    float binary = 0.0f;               // weight of sun B
    float coupling = 3.6f;
    bool mixedBodies = false;
    bool polygonRings = false;
    float ringGap = 0.55f;             // half of the opening
    float vortex = 0.0f;
    std::array<WindZone, 3> wind { WindZone { { 0.0f, 0.0f }, 0.78f, 2.5f, -79.796f, 0.0f },
                                   WindZone { { -2.35f, -0.45f }, 0.78f, 1.35f, -35.0f, 0.0f },
                                   WindZone { { 2.35f, 0.45f }, 0.78f, 1.35f, -145.0f, 0.0f } };
    std::array<std::int32_t, 6> sideResponse {};   // 0: as wallResponse; else the response + 1
    std::array<std::int32_t, 6> sideMaterial {};   // 0: as wall; else the material + 1
    std::array<bool, 6> layerContacts { true, true, true, true, true, true };   // AA, AB, BB, AC, BC, CC
    float tunnelling = 0.0f;
    std::array<std::int32_t, 3> gateRegisters { 12, 24, 36 };                   // semitones; inner ring first
    std::array<Vec, 2> portals { Vec { -2.65f, -0.72f }, Vec { 2.62f, 0.72f } };
    std::array<Vec, 4> suns { Vec { -0.72f, 0.0f }, Vec { 0.72f, 0.0f }, Vec { 1.6f, -1.1f }, Vec { -1.6f, 1.1f } };
    float sunCWeight = 0.0f;
    float sunDWeight = 0.0f;
    float sunAWeight = 1.0f;
    float laserAngle = 0.0f;
    float portalAngle = 0.0f;
    float massGrowth = 0.0f;

    bool operator==(const Controls&) const = default;
};

struct PredictedPath           // where a body is heading: one point every 0.075 s
{
    std::array<Vec, 24> points;
    std::int32_t count = 0;
    bool blocked = false;      // it ends where the body would touch something
};

// The ids stay unique over scene resets. Only a damaged project gets to the last one.
constexpr std::int32_t idAfter(std::int32_t id) noexcept { return id < INT32_MAX ? id + 1 : 1; }

struct World
{
    template <typename T>
    using PairTable = std::array<std::array<T, maxBodies>, maxBodies>;   // by body index: [lower][higher]

    Controls controls;
    Boundary boundary;
    Bodies bodies;                             // the first `count`, in the order in which they were made
    PairTable<std::uint64_t> pairNextSound {}; // the step before which a pair stays silent
    std::uint64_t steps = 0;                   // since the scene started
    std::int32_t nextId = 1;                   // goes on over a scene reset
    std::int32_t heldId = 0;                   // the body that the player drags; 0: none
    std::int32_t count = 0;
    std::int32_t drops = 0;
    bool plinko = false;
    std::array<float, 4> rotorAngles {};       // spinning cross, two paddles, trampoline cross
    std::array<float, 4> rotorRates {};
    std::array<Barrier, maxBarriers> barriers;
    std::int32_t barrierCount = 0;
    float rotation = 0.0f;                     // how far gravity has turned from the angle of the controls
    std::array<float, 4> pendulum {};          // angles of both arms from straight down, then their rates
    std::int32_t pendulumCooldown = 0;
    std::int32_t alignCooldown = 0;
    PairTable<std::int8_t> alignSide {};
    PairTable<bool> passing {};                // pairs that overlap as ghosts
    Scene scene = Scene::freeFall;
    std::array<float, 2> curvePhases {};
    float curveAmplitude = 1.0f;
    std::array<Vec, trailLength> trail;
    std::int32_t trailCount = 0;
    std::int32_t trailHead = 0;                // next place to write
    std::int32_t curveCooldown = 0;

    World() noexcept;
    bool operator==(const World&) const = default;

    // Settings and scenes (Scenes.cpp)
    void configure(Controls) noexcept;
    void reset(Scene) noexcept;
    bool spawn(Vec centre, Vec velocity, int note, float radius) noexcept;   // ignores the spawn limit
    void showDoublePendulum() noexcept;        // places both bobs as the angles say

    // One step of 1/360 s (Step.cpp)
    Impacts step() noexcept;

    // Forces (Forces.cpp)
    std::array<float, 4> sunWeights() const noexcept;
    std::array<Vec, 4> sunPositions() const noexcept;
    Vec laserOrigin() const noexcept;
    Vec orbitalAcceleration(Vec point) const noexcept;
    float orbitTide(Vec point) const noexcept;
    Vec gravity(float lookAhead = 0.0f) const noexcept;   // as it will have turned by then, in seconds
    std::array<Vec, 3> windVectors() const noexcept;
    Vec gravityAt(Vec point, const Body&, Vec pull, const std::array<Vec, 3>& wind) const noexcept;
    Vec fieldAt(Vec point) const noexcept;
    Vec accelerationFor(int index, Vec position, Vec velocity, float lookAhead) const noexcept;
    Vec accelerationAt(int index) const noexcept;
    std::array<Vec, maxBodies> chargeAccelerations() const noexcept;   // of all bodies on each other
    std::array<float, 3> windOccupancy() const noexcept;
    static std::array<Vec, 5> lagrangePoints(Vec primary, Vec secondary, float weight) noexcept;

    // The player's hand on the bodies (Editing.cpp)
    bool addSphere(Vec centre, Vec velocity, int note, float radius) noexcept;   // keeps to the spawn limit
    void eraseSphere(std::uint32_t id) noexcept;
    void removeBody(int index) noexcept;
    bool editBody(int index, const BodyEdit&) noexcept;
    bool setBodyNote(int index, int note) noexcept;
    void drop() noexcept;
    void grab(std::uint32_t id, Vec point) noexcept;
    void move(Vec point) noexcept;
    void release(Vec throwVelocity) noexcept;

    // Barriers, moving obstacles, and putting a stored state back (Barriers.cpp, Rings.cpp, Restoring.cpp)
    bool addBarrier(const Barrier&) noexcept;
    void restoreBarriers(std::span<const Barrier> stored) noexcept;   // in place of those that are there
    std::array<Barrier, 8> plinkoObstacles() const noexcept;
    std::array<float, 3> ringOpenings() const noexcept;   // the direction of each opening, now
    static float ringBoundary(float ringRadius, float angle, bool hexagonal) noexcept;   // angle: from the opening
    bool fitsOpening(float bodyRadius, float angle, float distance) const noexcept;
    float curveRate() const noexcept;                     // rad/s of the Harmonograph
    void restorePose(const Bodies&, int bodyCount, float containerRadius, std::uint64_t elapsedSteps) noexcept;
    void restoreLiveState(const World& saved) noexcept;

    // Where a body is heading (Prediction.cpp)
    PredictedPath predict(int index) const noexcept;

    // What a body is made of (Contacts.cpp)
    Material bodyMaterial(const Body&) const noexcept;
    float restitution(const Body&) const noexcept;
    float mass(const Body&) const noexcept;
    float restingSpeed() const noexcept;       // a slower approach neither rebounds nor sounds nor passes through
    float kineticEnergy() const noexcept;
    bool layersMeet(const Body&, const Body&) const noexcept;   // whether bodies of their layers collide
    int indexOf(std::int32_t id) const noexcept;                // -1: no such body
    bool isFixed(const Body& body) const noexcept { return body.parked || body.id == heldId; }
    // The Chaos Pendulum moves its two bobs itself: nothing else pushes, contains or hits them.
    bool isPendulumBob(int index) const noexcept { return scene == Scene::chaosPendulum && index < 2; }

    // From here on: parts of a step. A full list drops the event and nothing else.

    // Contact with a surface whose unit normal points to the body (Contacts.cpp). `side` is the side 0 to 5 of the
    // container, -1 for pins, rings and barriers. True when the contact sounded, even if the list was full.
    bool hitWall(Body&, Vec normal, Impacts&, Contact, int side) noexcept;
    void collideWithSpin(Body&, Vec normal, float limit) const noexcept;
    bool canTunnel(const Body&, float speed, int side) const noexcept;
    void ageBody(Body&, float speed, Impacts&) noexcept;

    BarrierBoxes barrierBoxes() const noexcept;                             // Barriers.cpp; for the rest of a step
    void solveBarriers(Body&, const BarrierBoxes&, Impacts&) noexcept;      // Barriers.cpp
    void processPortals(Body&, Vec previous, Impacts&) noexcept;            // Portals.cpp
    void solveRings(Body&, Vec previous, Impacts&) noexcept;                // Rings.cpp
    void stepCurve(Body&, Impacts&) noexcept;                               // Curve.cpp
    void stepDoublePendulum(Impacts&) noexcept;                             // Pendulum.cpp
    // The closing speed lies along the line of centres. True: body j is merged into body i and removed.
    bool fuseBodies(int i, int j, float closing, Impacts&) noexcept;        // Fusion.cpp
    void detectOrbitalPasses(Body&, Vec oldPosition, Vec oldVelocity, Impacts&) noexcept;   // Orbits.cpp
    void detectAlignments(Impacts&) noexcept;                                               // Orbits.cpp
    void splitBody(int index, Vec direction, const Impact& contactEvent, Impacts&) noexcept;   // Fusion.cpp

    // Shared by the files above (Scenes.cpp)
    Body& appendBody(Vec centre, Vec velocity, int note, float radius) noexcept;   // asks for count < maxBodies
    void clearPairs() noexcept;                // the pair tables go by index: after every removal or replacement
};
static_assert(std::is_trivially_copyable_v<World>);

// Scales a velocity above the limit down to it.
inline Vec capSpeed(Vec velocity, float limit = topSpeed) noexcept
{
    return dot(velocity, velocity) > limit * limit ? unit(velocity) * limit : velocity;
}

// The share of the approach speed that comes back, from the restitution of both materials and the bounce setting:
// above 1 the setting does not multiply, it moves the result towards a nearly perfect rebound.
constexpr float rebound(float bounce, float restitution) noexcept
{
    return bounce <= 1.0f ? bounce * restitution : restitution + (bounce - 1.0f) / 0.2f * (0.997f - restitution);
}
} // namespace kelmo
