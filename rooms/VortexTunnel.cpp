/*
 * Simulates air streaming past a cylinder by the lattice Boltzmann method and turns the forces and
 * swirls into sounds. Each cell holds nine portions of air; in a step they relax towards a
 * balance, move one cell on and are mended at walls, cylinder and open ends. Air keeps two sets of
 * planes, reads the current one, writes the other and swaps them at the end. Room::advance paces
 * the steps, and Room::step smooths the force into lift and drag, from which watchLift and
 * readProbe make their reports once the first air has left. Places are shares of the tunnel's
 * width and height, and y grows downwards.
 */
#include "rooms/VortexTunnel.h"

#include <cmath>
#include <utility>

namespace kelmo::vortex
{
namespace
{
// Index 0 rests, 1 to 4 go right, down, left and up, 5 to 8 go diagonally. The tables below, the
// sums in momentsOf and the formulas in openEnds all rely on this order.
constexpr int dx[] = { 0, 1, 0, -1, 0, 1, -1, -1, 1 };             // where each portion moves; rows count downwards
constexpr int dy[] = { 0, 0, 1, 0, -1, 1, 1, -1, -1 };
constexpr std::size_t reverse[] = { 0, 3, 4, 1, 2, 7, 8, 5, 6 };
constexpr std::size_t mirrored[] = { 0, 1, 4, 3, 2, 8, 7, 6, 5 };  // by the floor or the ceiling
constexpr float weights[] = { 4.0f / 9.0f,  1.0f / 9.0f,  1.0f / 9.0f,  1.0f / 9.0f, 1.0f / 9.0f,
                              1.0f / 36.0f, 1.0f / 36.0f, 1.0f / 36.0f, 1.0f / 36.0f };
// The balance for density 1 and a velocity of 0.085 to the right. For portion 1 that is (1 + 3 *
// 0.085 + 4.5 * 0.085² - 1.5 * 0.085²) / 9 = 0.14185. These are literals and do not follow a
// change of streamSpeed.
constexpr float inflow[] = { 0.4396278f, 0.1418528f, 0.1099069f, 0.0851861f, 0.1099069f,
                             0.0354632f, 0.0212965f, 0.0212965f, 0.0354632f };

// The number of columns has to be a multiple of this, since Air::step goes through a row in whole
// groups.
constexpr int lanes = 32;          // cells that are worked out side by side
constexpr int firstDamped = 102;   // from this column on the air calms down, so that the outlet sends nothing back

constexpr auto damping = []        // of the last group in a row; 0 leaves a portion exactly as it is
{
    std::array<float, lanes> shares {};
    for (int i = 0; i < lanes; ++i)
    {
        // The share grows with the square of the depth, so the damping sets in without an edge
        // that would itself throw waves back. Column 112 has depth 10 / 25 = 0.4 and share 0.016.
        const float depth = (float) std::max(columns - lanes + i - firstDamped, 0) / 25.0f;
        shares[(std::size_t) i] = 0.1f * (depth * depth);
    }
    return shares;
}();

// Built by position, so the order of the members matters. Velocities are in cells per step.
struct Moments
{
    float density;
    float x;                       // velocity
    float y;
};
// These are inline, or the compiler could not work out several cells side by side.
inline Moments momentsOf(const std::array<float, 9>& f)
{
    // A density of 0 makes the velocity infinite or NaN; nothing is caught here, but collide's
    // limits notice it.
    const float density = f[0] + f[1] + f[2] + f[3] + f[4] + f[5] + f[6] + f[7] + f[8];
    return { density, (f[1] + f[5] + f[8] - f[3] - f[6] - f[7]) / density,
             (f[2] + f[5] + f[6] - f[4] - f[7] - f[8]) / density };
}

// The portion that moves in a direction when the air is in balance. A product with 0 would cost as much as any other.
template <int k> inline float balance(const Moments& air)
{
    float along = 0.0f;
    if constexpr (dx[k] != 0 && dy[k] != 0)
        along = dx[k] * air.x + dy[k] * air.y;
    else if constexpr (dx[k] != 0)
        along = dx[k] * air.x;
    else if constexpr (dy[k] != 0)
        along = dy[k] * air.y;
    const float squaredSpeed = air.x * air.x + air.y * air.y;
    return weights[k] * air.density * (1.0f + 3.0f * along + 4.5f * (along * along) - 1.5f * squaredSpeed);
}
inline std::array<float, 9> balanced(const Moments& air)
{
    return { balance<0>(air), balance<1>(air), balance<2>(air), balance<3>(air), balance<4>(air),
             balance<5>(air), balance<6>(air), balance<7>(air), balance<8>(air) };
}
} // namespace

// ---- The cylinder in the lattice

void Air::place(const Cylinder& body)
{
    const float centreX = (columns - 1.0f) * body.x, centreY = (rows - 1.0f) * body.y, radius = body.diameter / 2.0f;
    // With the air that touches it.
    const int top = (int) (centreY - radius) - 1, bottom = (int) (centreY + radius) + 2;
    const int left = (int) (centreX - radius) - 1, right = (int) (centreX + radius) + 2;
    cylinder = {};
    for (int row = top; row <= bottom; ++row)
        for (int column = left; column <= right; ++column)
        {
            const float x = (float) column - centreX, y = (float) row - centreY;
            // An end of 0 means that the row has no solid cell yet. The first one sets begin,
            // later ones only move end: with diameter 12 around column 40, the middle row gets 35
            // to 46, the end not included.
            Span& span = cylinder[(std::size_t) row];
            if (x * x + y * y < body.diameter * body.diameter / 4.0f)
                span = { span.end == 0 ? column : span.begin, column + 1 };
        }
    // This needs a pass of its own, as a neighbour in a later row is known to be solid only when
    // all spans are complete. An entry is one air cell with one direction that leads into the
    // cylinder, so a cell can occur several times; what exceeds the array is left out.
    touchCount = 0;
    for (int row = top; row <= bottom; ++row)
        for (int column = left; column <= right; ++column)
            for (int k = 1; k < directions; ++k)
                if (!isSolid(row, column) && isSolid(row + dy[k], column + dx[k]) && touchCount < touches.size())
                    touches[touchCount++] = { (std::int16_t) row, (std::int16_t) column, (std::int16_t) k };
}

// Its cells are worked out like all others, which is quicker than to leave them out. At rest they never blow up.
void Air::settleCylinder(Planes& planes) const
{
    for (int row = 0; row < rows; ++row)
        for (std::size_t k = 0; k < directions; ++k)
        {
            // Rows without solid cells have begin and end at 0, and nothing is filled. The weights
            // alone are the balance of resting air with density 1.
            const auto [begin, end] = cylinder[(std::size_t) row];
            std::fill_n(planes[k].begin() + (std::ptrdiff_t) at(row, begin), end - begin, weights[k]);
        }
}

void Air::fill(const Cylinder& body)
{
    place(body);
    Planes& planes = sets[current];
    const float squaredRadius = body.diameter * body.diameter / 4.0f;
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
        {
            const float x = (float) column - (columns - 1.0f) * body.x, y = (float) row - (rows - 1.0f) * body.y;
            // The start is the ideal flow round a cylinder: the stream stands still at its front
            // and runs at twice streamSpeed at its top. Raising squared to the squared radius
            // avoids a division by 0 at the centre; the solid cells are overwritten by
            // settleCylinder anyway.
            const float squared = std::max(x * x + y * y, squaredRadius), bend = squaredRadius / (squared * squared);
            const auto portions = balanced({ 1.0f, streamSpeed * (1.0f - bend * (x * x - y * y)),
                                             -2.0f * streamSpeed * bend * x * y });
            for (std::size_t k = 0; k < directions; ++k)
                planes[k][at(row, column)] = portions[k];
        }
    settleCylinder(planes);
}

// ---- A step

struct Air::Relaxation
{
    // Portions relax in pairs that move against each other: their sum by the viscosity, their difference so that the
    // cylinder's wall stays in its place.
    Relaxation(float diameter, float reynolds)
    {
        // 0.255 is 3 * 0.085, from the viscosity speed * diameter / reynolds. The product of both
        // times, each less 0.5, is held at 3/16, which sets the wall halfway between two cells.
        // Diameter 16 and reynolds 85 give sum 0.548 and difference 4.406, hence own 1.026 and
        // other 0.799.
        const float sum = 0.255f * diameter / reynolds + 0.5f, difference = 0.1875f / (sum - 0.5f) + 0.5f;
        own = (1.0f / sum + 1.0f / difference) / 2.0f;
        other = (1.0f / sum - 1.0f / difference) / 2.0f;
    }
    float own;                             // how far a portion goes to its balance
    float other;                           // and how far with the portion that moves against it
};

// Returns the force on the cylinder, or nothing if some cell has left its limits. In that case the
// sets are not swapped and the other one is left half finished; Room::step then starts anew.
std::optional<Vec> Air::step(float diameter, float reynolds)
{
    const Relaxation relaxation(diameter, reynolds);
    bool isCalm = true;
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; column += lanes)
            isCalm &= collide(row, column, relaxation);
    if (!isCalm)
        return {};
    // The order counts. Open ends come after the walls, because they read mirrored portions in the
    // corners and replace those that no cell has sent. The cylinder has to give its portions back
    // before settleCylinder overwrites them.
    Planes& next = sets[1 - current];
    reflectAtWalls(next);
    const Vec force = reflectAtCylinder(next);
    settleCylinder(next);
    openEnds(next);
    current = 1 - current;
    return force;
}

// What a group of cells sends out lands in the next step's air, in one piece for each direction. There is no branch in
// the loop and all results wait in a small array: so the compiler works out several cells at a time.
bool Air::collide(int row, int column, const Relaxation& relaxation)
{
    const Planes& now = sets[current];
    // The results also wait here because a group writes one row or column beyond itself, up to the
    // margin round the lattice.
    std::array<std::array<float, lanes>, directions> sent;
    const float* from[directions];
    for (std::size_t k = 0; k < directions; ++k)
        from[k] = now[k].data() + at(row, column);

    int wild = 0;
    const auto [own, other] = relaxation;
    for (std::size_t i = 0; i < lanes; ++i)
    {
        const std::array<float, 9> f { from[0][i], from[1][i], from[2][i], from[3][i], from[4][i],
                                       from[5][i], from[6][i], from[7][i], from[8][i] };
        const Moments air = momentsOf(f);
        const float squaredSpeed = air.x * air.x + air.y * air.y;
        // Written as negated comparisons so that NaN counts as wild too, and joined with | instead
        // of || to stay free of branches. 0.1225 is a speed of 0.35.
        wild |= !(air.density >= 0.55f) | !(air.density <= 1.55f) | !(squaredSpeed <= 0.1225f);
        const std::array<float, 9> aim = balanced(air);
        [&]<std::size_t... k>(std::index_sequence<k...>)
        {
            ((sent[k][i] = f[k] + own * (aim[k] - f[k]) + other * (aim[reverse[k]] - f[reverse[k]])), ...);
        }(std::make_index_sequence<directions>());
    }
    // Only the last group is damped. It is pulled towards inflow before it is sent, so the change
    // already counts in the next step.
    if (column == columns - lanes)
        for (std::size_t k = 0; k < directions; ++k)
            for (std::size_t i = 0; i < lanes; ++i)
                sent[k][i] += damping[i] * (inflow[k] - sent[k][i]);
    // Neighbours in a row move alike, so a whole group needs one copy per direction. Each
    // direction has its own plane, and therefore no two cells write to the same place.
    for (std::size_t k = 0; k < directions; ++k)
        std::copy(sent[k].begin(), sent[k].end(),
                  sets[1 - current][k].begin() + (std::ptrdiff_t) at(row + dy[k], column + dx[k]));
    return wild == 0;
}

// Floor and ceiling are smooth: what has reached the margin there comes back as in a mirror.
void Air::reflectAtWalls(Planes& planes)
{
    for (std::size_t k = 0; k < directions; ++k)
        if (dy[k] != 0)
        {
            // Portions with negative dy have landed in the margin above row 0, the others in the
            // one below the last row. Portion 8 from row 0, column 10 lands above column 11 and
            // returns as portion 5 in row 0, column 11: the speed along the wall is kept.
            const int inside = dy[k] < 0 ? 0 : rows - 1;
            std::copy_n(planes[k].begin() + (std::ptrdiff_t) at(inside + dy[k], 0), columns,
                        planes[mirrored[k]].begin() + (std::ptrdiff_t) at(inside, 0));
        }
}

// Portions that have just landed in a solid cell go back to the air cell they came from, in the
// opposite direction. Turning one round changes its momentum by twice its size, which adds up to
// the force. Reads touch only solid cells and writes only air cells, so the order of the entries
// has no effect on the planes.
Vec Air::reflectAtCylinder(Planes& planes) const
{
    Vec force {};
    for (std::size_t i = 0; i < touchCount; ++i)
    {
        const auto [row, column, k] = touches[i];
        const float portion = planes[(std::size_t) k][at(row + dy[k], column + dx[k])];
        planes[reverse[k]][at(row, column)] = portion;
        force.x += 2.0f * portion * (float) dx[k];
        force.y += 2.0f * portion * (float) dy[k];
    }
    return force;
}

// At the inlet the speed is given, at the outlet the pressure (Zou and He).
void Air::openEnds(Planes& f)
{
    for (int row = 0; row < rows; ++row)
    {
        const std::size_t in = at(row, 0), out = at(row, columns - 1);
        // Portions 1, 5 and 8 would have come from outside and are unknown. The known ones and the
        // given speed determine the density, and entering is that density times the speed. The
        // portions of inflow at 0.085 give 0.915 * 0.085 / 0.915 = 0.085, and portion 1 becomes
        // 0.08519 + 0.05667 = 0.14185.
        const float entering = (f[0][in] + f[2][in] + f[4][in] + 2.0f * (f[3][in] + f[6][in] + f[7][in])) * streamSpeed
                               / (1.0f - streamSpeed);
        f[1][in] = f[3][in] + 2.0f / 3.0f * entering;
        f[5][in] = f[7][in] + (f[4][in] - f[2][in]) / 2.0f + entering / 6.0f;
        f[8][in] = f[6][in] + (f[2][in] - f[4][in]) / 2.0f + entering / 6.0f;

        // Here the density is held at 1 and the flow follows from it; portions 3, 6 and 7 are the
        // unknown ones.
        const float leaving = f[0][out] + f[2][out] + f[4][out] + 2.0f * (f[1][out] + f[5][out] + f[8][out]) - 1.0f;
        f[3][out] = f[1][out] - 2.0f / 3.0f * leaving;
        f[6][out] = f[8][out] + (f[4][out] - f[2][out]) / 2.0f - leaving / 6.0f;
        f[7][out] = f[5][out] + (f[2][out] - f[4][out]) / 2.0f - leaving / 6.0f;
    }
}

// ---- Touching and measuring

namespace
{
template <typename Planes> std::array<float, 9> portionsAt(const Planes& planes, std::size_t cell)
{
    std::array<float, 9> portions;
    for (std::size_t k = 0; k < portions.size(); ++k)
        portions[k] = planes[k][cell];
    return portions;
}

int cellAt(float place, int edge, int count)       // at least `edge` cells from either end
{
    // Clamped before the conversion, as a float too large for an int must not be converted. With
    // count 100 and edge 5 the result lies between 5 and 94.
    return (int) std::clamp(place, (float) edge, (float) (count - 1 - edge));
}
} // namespace

// Blows on a round patch, downwards for a positive speed. Returns false and changes nothing if its
// middle lies in the cylinder. The edge of 5 cells keeps the reach of 4 inside the lattice.
bool Air::push(Vec place, float speed)
{
    constexpr float fastest = 0.19f;
    constexpr int reach = 4;
    const int middleRow = cellAt(place.y * rows, 5, rows), middleColumn = cellAt(place.x * columns, 5, columns);
    if (isSolid(middleRow, middleColumn))
        return false;
    for (int row = middleRow - reach; row <= middleRow + reach; ++row)
        for (int column = middleColumn - reach; column <= middleColumn + reach; ++column)
        {
            const int down = row - middleRow, right = column - middleColumn, squared = down * down + right * right;
            if (squared > 24 || isSolid(row, column))
                continue;
            const std::size_t cell = at(row, column);
            Moments air = momentsOf(portionsAt(sets[current], cell));
            const auto before = balanced(air);
            // The gust fades from the middle to 0 at a distance of 5: four cells away it has 1 -
            // 16 / 25 = 0.36 of its speed. The limit holds for the sum, so repeated gusts cannot
            // drive the air out of collide's range by themselves.
            air.y = std::clamp(air.y + speed * (1.0f - (float) squared / 25.0f), -fastest, fastest);
            const auto after = balanced(air);
            // Adding only the difference of two balances keeps the density, the sideways velocity
            // and whatever the cell was out of balance by.
            for (std::size_t k = 0; k < directions; ++k)
                sets[current][k][cell] += after[k] - before[k];
        }
    return true;
}

Vec Air::velocityAt(int row, int column) const
{
    if (isSolid(row, column))
        return {};
    const Moments air = momentsOf(portionsAt(sets[current], at(row, column)));
    return { air.x, air.y };
}

std::array<Vec, columns> Air::velocitiesIn(int row) const
{
    const float* f[directions];
    for (std::size_t k = 0; k < directions; ++k)
        f[k] = sets[current][k].data() + at(row, 0);
    std::array<Vec, columns> velocities;
    for (std::size_t i = 0; i < columns; ++i)
    {
        const Moments air = momentsOf({ f[0][i], f[1][i], f[2][i], f[3][i], f[4][i],
                                        f[5][i], f[6][i], f[7][i], f[8][i] });
        velocities[i] = { air.x, air.y };
    }
    // Solid cells were worked out with the others to keep the loop free of branches, and are set
    // to 0 afterwards.
    const auto [begin, end] = cylinder[(std::size_t) row];
    std::fill(velocities.begin() + begin, velocities.begin() + end, Vec {});
    return velocities;
}

// Differences across two cells, scaled by diameter / speed to have no unit. With y downwards, a
// positive result turns clockwise in the picture. The edge of 1 makes sure that all four
// neighbours exist.
float curlAt(const Air& air, Vec place, float diameter)
{
    const int column = cellAt(place.x * (columns - 1) + 0.5f, 1, columns);
    const int row = cellAt(place.y * (rows - 1) + 0.5f, 1, rows);
    if (air.isSolid(row, column))
        return 0.0f;
    return diameter / (2.0f * streamSpeed)
           * ((air.velocityAt(row, column + 1).y - air.velocityAt(row, column - 1).y)
              - (air.velocityAt(row + 1, column).x - air.velocityAt(row - 1, column).x));
}

// Only the current set is kept, since the next step writes the other one afresh. Spans and touches
// are derived from the body again, but not after a failure, when its place may lie outside the
// lattice.
void Air::archive(Archive& archive, const Cylinder& body)
{
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            for (Plane& plane : sets[current])
                archive(plane[at(row, column)]);
    if (!archive.ok)
        return;
    place(body);
    settleCylinder(sets[current]);
}

// ---- The room

bool Room::configure(const Parameters& p, const Pass& pass)
{
    settings = { .cylinder = { p.value("flowDiameter"), p.value("flowX"), p.value("flowY") },
                 .reynolds = p.value("flowReynolds"),
                 .rate = p.value("flowRate"),
                 .liftThreshold = p.value("flowLift"),
                 .probeThreshold = p.value("flowProbeLevel"),
                 .gust = p.value("flowPulse"),
                 .probes { { { p.value("flowProbeAX"), p.value("flowProbeAY") },
                             { p.value("flowProbeBX"), p.value("flowProbeBY") } } },
                 .view = p.choice<FlowView>("flowView"),
                 .vectors = p.isOn("flowVectors") };
    if (!state.ready)                      // also in a take that was recorded before anyone had been here
        reset();
    // Another cylinder needs new air. A single change counts at once, but of a host's curve only one value for each
    // picture: to fill the tunnel for every sample would halt the sound.
    mayStartAnew |= pass.pictureDue || pass.entered || pass.restored;
    // The permission is spent only when the cylinder really differs; until then it waits. Without
    // it the old cylinder stays in state and the air flows on round it.
    return settings.cylinder != state.cylinder && std::exchange(mayStartAnew, false);
}

void Room::reset()
{
    // Clearing the steps also silences lift and probes until the new air has passed.
    state = { .cylinder = settings.cylinder, .ready = true };
    air.fill(state.cylinder);
    air.push(behindCylinder(), 0.046f);    // from perfect symmetry no vortex would ever come
}

Vec Room::behindCylinder() const
{
    const Cylinder& cylinder = settings.cylinder;
    // One diameter behind the centre, and so half a diameter behind the surface.
    return { cylinder.x + cylinder.diameter / columns, cylinder.y };
}

void Room::press(const Key& key, Impacts& impacts)
{
    const auto [nearest, height] = behindCylinder();
    const float speed = settings.gust * (0.75f * key.velocity + 0.25f);
    // The twelve semitones spread evenly along the wake: the first blows right behind the
    // cylinder, the last at 0.86 of the width. Notes below 60 blow upwards.
    blow({ nearest + (float) (key.note % 12) * (0.86f - nearest) / 11.0f, height }, key.note < 60 ? -speed : speed,
         key.root, impacts);
}

void Room::gesture(const Gesture& gesture, Impacts& impacts)
{
    const Vec place = gesture.point == Vec {} ? behindCylinder() : gesture.point;          // of a button
    if (gesture.code == mainGesture || gesture.code == gustUp || gesture.code == gustDown)
        blow(place, gesture.code == gustUp ? -settings.gust : settings.gust, gesture.root, impacts);
}

namespace
{
// Steps that the stream takes past the cylinder's diameter.
std::uint64_t passage(float diameter) { return (std::uint64_t) (diameter / streamSpeed); }

void report(Contact contact, Vec place, float share, int note, Impacts& impacts)
{
    // Shares become places in a field of 5 by 3 round the middle, and the energy lies between 0.65
    // and 8.25.
    impacts.add({ .position = { (place.x - 0.5f) * 5.0f, (place.y - 0.5f) * 3.0f },
                  .energy = 0.65f + 7.6f * std::min(1.0f, share), .note = std::clamp(note, 0, 127),
                  .contact = contact });
}
} // namespace

void Room::blow(Vec place, float speed, int root, Impacts& impacts)
{
    if (air.push(place, speed))
        report(Contact::flowGust, place, 8.0f * std::abs(speed), root + (speed > 0.0f ? 72 : 67), impacts);
}

void Room::advance(const Tick& tick, Impacts& impacts)
{
    constexpr float mostSteps = 950.0f;    // per second: each costs as much as many samples
    if (state.clock.isDue(std::min(settings.rate * tick.timeScale, mostSteps) * tick.seconds))
        step(tick.root, impacts);
}

void Room::step(int root, Impacts& impacts)
{
    constexpr float smoothing = 0.055f;
    const float diameter = state.cylinder.diameter;
    const std::optional<Vec> force = air.step(diameter, settings.reynolds);
    if (!force)
    {
        // The air has gone wild: it starts again, and with it lift, drag and all the waiting
        // times.
        reset();
        return;
    }
    ++state.steps;
    // Half the square of the speed 0.085 times the diameter. Dividing the force by it gives the
    // usual coefficients of lift and drag, which do not depend on the cylinder's size.
    const float pressure = 0.0036125f * diameter;          // of the stream on the cylinder
    state.lift += smoothing * (force->y / pressure - state.lift);
    state.drag += smoothing * (force->x / pressure - state.drag);
    if (state.steps < 6 * passage(diameter))               // the first air has not yet left
        return;
    watchLift(root, impacts);
    for (std::size_t probe = 0; probe < settings.probes.size(); ++probe)
        readProbe(probe, root, impacts);
}

void Room::watchLift(int root, Impacts& impacts)
{
    const auto& [diameter, x, y] = state.cylinder;
    const std::uint64_t shortest = 2 * passage(diameter), longest = 9 * shortest;          // time between two vortices
    const int sign = state.lift > settings.liftThreshold ? 1 : state.lift < -settings.liftThreshold ? -1 : 0;
    std::uint64_t& latest = state.liftSteps[sign > 0 ? 1 : 0];
    // A swing counts when it reaches the side opposite to the last one counted. If it comes too
    // early, liftSign stays as it is and the next step tries again.
    if (sign != 0 && sign != state.liftSign && (latest == 0 || state.steps - latest >= shortest))
    {
        const std::uint64_t before = std::exchange(latest, state.steps);
        state.liftSign = sign;
        if (before != 0 && state.steps - before <= longest)
        {
            // The interval runs between two swings to the same side, a full period. Diameter 16,
            // speed 0.085 and 940 steps give 16 / 79.9 = 0.2.
            const float strouhal = diameter / ((float) (state.steps - before) * streamSpeed);
            state.strouhal = state.strouhal > 0.0f ? 0.65f * state.strouhal + 0.35f * strouhal : strouhal;
        }
        report(sign > 0 ? Contact::flowLiftDown : Contact::flowLiftUp, { x, y + 0.1f * (float) sign },
               2.0f * std::abs(state.lift), root + (sign > 0 ? 60 : 67), impacts);
    }
    // Neither side has swung for too long, so the last frequency no longer holds.
    if (state.steps - std::ranges::max(state.liftSteps) > longest)
        state.strouhal = 0.0f;
}

void Room::readProbe(std::size_t probe, int root, Impacts& impacts)
{
    const Vec place = settings.probes[probe];
    const float curl = curlAt(air, place, state.cylinder.diameter), strength = std::abs(curl);
    // The probe is released well below the level that triggers it, or a swirl near the threshold
    // would sound again and again. At a threshold of 2 it has to fall under 1.3.
    if (strength < 0.65f * settings.probeThreshold)
        state.latched[probe] = false;
    const bool hasPaused = state.steps - state.probeSteps[probe] > passage(state.cylinder.diameter);
    if (strength < settings.probeThreshold || state.latched[probe] || !hasPaused)
        return;
    state.latched[probe] = true;
    state.probeSteps[probe] = state.steps;
    report(probe == 0 ? Contact::flowProbeA : Contact::flowProbeB, place, 0.25f * strength,
           root + (probe == 0 ? 69 : 71) + (curl > 0.0f ? 5 : 0), impacts);
}

Reading Room::measure() const
{
    // Diameters that the stream covers per second, over 3.6. At a pace of 1, reynolds 85 and no
    // lift, the pitch is just 0.42.
    const double pace = streamSpeed * settings.rate / settings.cylinder.diameter / 3.6;
    return { .value = state.lift,
             .pitch = 0.42 + 0.12 * std::tanh(1.8 * state.lift) + 0.3 * std::log(settings.reynolds / 85.0)
                      + 0.3 * std::tanh(std::log(pace)),
             .level = std::abs(state.lift) + 0.32,
             .brightness = 3.5 * state.drag,
             .pan = std::tanh(1.3 * state.lift) };
}

Picture Room::picture() const
{
    const float diameter = state.cylinder.diameter;
    const auto curlOf = [&](std::size_t probe) { return curlAt(air, settings.probes[probe], diameter); };
    Picture picture { settings, {}, { curlOf(0), curlOf(1) }, state.lift, state.drag, state.strouhal, state.steps };
    const auto toByte = [](float value) { return (std::int8_t) std::clamp(value, -127.0f, 127.0f); };
    // Three rows move along together, so each is worked out once in the loop. At the floor and the
    // ceiling a row stands in for its missing neighbour.
    auto above = air.velocitiesIn(0), here = above;
    for (int row = 0; row < rows; ++row)
    {
        const auto below = air.velocitiesIn(std::min(row + 1, rows - 1));
        for (std::size_t column = 0; column < columns; ++column)
        {
            const std::size_t left = column > 0 ? column - 1 : 0, right = column < columns - 1 ? column + 1 : column;
            const float curl = air.isSolid(row, (int) column)
                                   ? 0.0f
                                   : 0.5f * ((here[right].y - here[left].y) - (below[column].x - above[column].x));
            // The stream's own speed becomes 60, so bytes reach their limit at about 2.1 times
            // that speed, and the curl at about 4.5 in curlAt's measure.
            picture.cells[(std::size_t) row * columns + column] = { toByte(here[column].x * 60.0f / streamSpeed),
                                                                    toByte(here[column].y * 60.0f / streamSpeed),
                                                                    toByte(curl * 28.0f * diameter / streamSpeed) };
        }
        above = here;
        here = below;
    }
    return picture;
}

void Room::archive(Archive& archive)
{
    archive(state.ready);
    if (!state.ready)
        return;
    archive.within(state.cylinder.diameter, 12.0f, 20.0f);
    archive(state.steps);
    archive.fraction(state.clock.phase);
    archive(state.lift, state.drag);
    archive.within(state.strouhal, 0.0f, 1.0f);
    archive.within(state.liftSign, -1, 1);
    archive.within(state.cylinder.x, 0.11f, 0.401f);
    archive.within(state.cylinder.y, 0.299f, 0.701f);
    archive(state.liftSteps, state.probeSteps, state.latched);
    // The steps are unsigned: a mark later than the present step would wrap round to a huge
    // interval in watchLift and readProbe.
    archive.require(std::max(std::ranges::max(state.liftSteps), std::ranges::max(state.probeSteps)) <= state.steps);
    air.archive(archive, state.cylinder);
}
} // namespace kelmo::vortex
