// The search for places where a creature can stand.

#include "game/Game.h"
#include "game/creatures/CCreature.h"
#include "game/world/CArea.h"
#include "game/world/CObjectStorage.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/paths/CGrid.h"
#include "game/world/things/CArtPlaceable.h"

#include <algorithm>

namespace {

// The share of its personal space that a creature needs between its centre and a wall. A creature that
// overlaps a wall so little can still walk away from it.
constexpr float WallClearance = 0.5f;
// Row r has 2r + 1 places, so rows 0 to 16 come to at most 289 tests before the search gives up on
// the direction.
constexpr int MostRows = 16;
// The directions in which a creature may flee, in degrees from the straight one.
constexpr float AwayTurns[] = {0, 30, -30, 60, -60, 90, -90, 120, -120};

// Both the path and its creature may be null. The search then works for a creature of the usual
// size.
float SpaceOf(const CPathInfo* path) {
    return path && path->m_pCreature ? path->m_pCreature->GetPersonalSpace() : CCreature::UsualPersonalSpace;
}

bool TouchesPlaceable(const Vector& point, float radius) {
    return std::ranges::any_of(Objects().GetAll(ObjectType::ArtPlaceable), [&](CGameObject* object) {
        return object->AsCArtPlaceable()->Covers(point, radius);
    });
}

} // namespace

bool CArea::IsStandable(const Vector& point, const CPathInfo* path, Vector& onGround) const {
    // Written even when the answer is no, so the callers pass in a local vector and copy it out
    // only on success.
    onGround = {point.x, point.y, ComputeHeight(point)};
    const float clearance = SpaceOf(path) * WallClearance;
    // The height is tested first, so that the tests after it work with a real point on the ground.
    // A creature with a personal space of 0.6 needs 0.3 free around it.
    return onGround.z != NoHeight &&
           m_pRooms->DistanceToWall(onGround, clearance, CGrid::WalkerHeight) >= clearance &&
           !TouchesPlaceable(onGround, clearance) &&
           (!path || !path->m_pCreature || path->m_pCreature->SafePoint(onGround, true));
}

int CArea::ComputeSafeLocation(const Vector& point, float range, const CPathInfo* path, int reachable,
                               Vector* out) const {
    Vector found{};
    // The point itself is tried first, and neither range nor reachability is asked of it. On
    // failure the function returns 0 and leaves out untouched.
    if (IsStandable(point, path, found)) {
        *out = found;
        return 1;
    }
    std::vector<std::pair<float, int>> cells;
    for (int cell = 0; cell < m_pGrid->GetCellCount(); ++cell)
        if (const float distance = magnitude(m_pGrid->GetCenterOfCell(cell) - Flat(point));
            distance <= range && m_pGrid->GetCost(cell) <= Cost_Dearest)
            cells.emplace_back(distance, cell);
    // Pairs sort by distance and then by cell number, so equally near cells are always tried in
    // the same order.
    std::ranges::sort(cells);

    // From a point beside the ground every place counts as reachable.
    const auto isReachable = [&] {
        const LineResult line = m_pRooms->TestWalls(point, found, 0, CGrid::WalkerHeight, nullptr);
        return line == Line_Free || line == Line_NoGround;
    };
    for (const auto& [distance, cell] : cells) {
        // The order matters: isReachable reads found, which IsStandable has just filled in for
        // this cell.
        if (IsStandable(m_pGrid->GetCenterOfCell(cell) + zaxis * point.z, path, found) &&
            (!reachable || isReachable())) {
            *out = found;
            return 1;
        }
    }
    return 0;
}

int CArea::ComputeSafeLocationInDirection(const Vector& from, const Vector& direction, float range,
                                          const CPathInfo* path, int reachable, Vector* out) const {
    const float step = SpaceOf(path);
    // The second vector is the first one turned by 90 degrees. For the direction (0, 2) and a step
    // of 0.5 they are (0, 0.5) and (-0.5, 0).
    const Vector along = normalize(Flat(direction)) * step, across{-along.y, along.x, 0};
    // A step of 0 would divide by zero, so then only the middle of row 0 is tried. A range of 3
    // with a step of 0.5 gives 6 rows, and a range of 10 is cut from 20 to 16.
    const int rows = step > 0 ? std::min(FloatToInt(range / step), MostRows) : 0;
    for (int row = 0; row <= rows; ++row) {
        // The places of a row are tried from its middle outwards: 0, 1, -1, 2, -2 and so on.
        for (int place = 0; place <= 2 * row; ++place) {
            const int aside = place % 2 ? (place + 1) / 2 : -place / 2;
            // Row 0 starts at the full, unnormalized direction from the start. Each row reaches
            // one step farther to both sides, so the places form a wedge.
            const Vector point =
                from + direction + along * static_cast<float>(row) + across * static_cast<float>(aside);
            // Stricter than ComputeSafeLocation: a line that ends with Line_NoGround doesn't count
            // as reachable here.
            if (Vector found{}; IsStandable(point, path, found) &&
                                (!reachable || m_pRooms->TestWalls(from, found, 0, CGrid::WalkerHeight,
                                                                   nullptr) == Line_Free)) {
                *out = found;
                return 1;
            }
        }
    }
    // Nothing stood free in the wedge, so the direction is given up and any place around the start
    // will do.
    return ComputeSafeLocation(from, range, path, reachable, out);
}

Vector CArea::ComputeAwayVector(CObjectId self, const Vector& from, const Vector& away, float distance,
                                float personalSpace) const {
    const Vector straight = normalize(Flat(from - away));
    for (const float degrees : AwayTurns) {
        // The distance counts from the point to flee, not from the creature. With away at (0, 0),
        // from at (2, 0) and a distance of 10, the straight goal is (10, 0), which is 8 farther
        // on.
        Vector goal = away + Quaternion(zaxis, DegToRad(degrees)) * straight * distance;
        goal.z = ComputeHeight({goal.x, goal.y, from.z});
        if (m_pGrid->GetCost(m_pGrid->GetCellAtPoint(goal.x, goal.y)) <= Cost_Dearest &&
            TestDirectLine(from, goal, personalSpace, CGrid::WalkerHeight, nullptr, self) == Line_Free)
            return goal;
    }
    // No direction was free. A result equal to from therefore means that the creature stays where
    // it is.
    return from;
}
