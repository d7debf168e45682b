/*
 * Finds what first stops a line in the active area: walls room by room, placeables with one query
 * to the area. The wall searches ask each room on its own and keep the hit nearest to `from`.
 * Without an active area the searches find nothing.
 */
#include "game/cameras/SightLine.h"

#include "game/Game.h"
#include "game/world/CArea.h"
#include "game/world/ground/FlatGeometry.h"

#include <algorithm>

namespace {

// Walls count from this far below the line to this far above it.
constexpr float HeightMargin = 1;

std::optional<Vector> FindWallIn(const CRoom& room, const Vector& from, const Vector& to, float radius) {
    CWalkHitInfo hit;
    hit.m_nBlockingMask = Blocking_Camera;
    // True means that the way is free. A line from height 1 to height 3 is tested against walls
    // between 0 and 4.
    if (room.NoNonWalkPolysOnRoom(from, to, std::min(from.z, to.z) - HeightMargin,
                                  std::max(from.z, to.z) + HeightMargin, radius, &hit))
        return std::nullopt;
    // The hit's distance is measured flat, so it serves as a share of the sloping line: 4 of 10
    // puts the point at 40% of the climb too.
    return from + (to - from) * (hit.m_fDistance / FlatDistance(from, to));
}

void KeepNearer(std::optional<Vector>& nearest, const std::optional<Vector>& hit, const Vector& from) {
    if (IsNearer(hit, nearest, from))
        nearest = hit;
}

} // namespace

bool IsNearer(const std::optional<Vector>& hit, const std::optional<Vector>& other, const Vector& from) {
    return hit && (!other || magnitudesqr(*hit - from) < magnitudesqr(*other - from));
}

std::optional<Vector> FindWallOnLine(const Vector& from, const Vector& to, float radius) {
    const CRoom* first = ActiveArea() ? ActiveArea()->GetRoom(from) : nullptr;
    if (!first)
        return std::nullopt;
    std::optional<Vector> nearest = FindWallIn(*first, from, to, radius);
    for (const CRoom* room : ActiveArea()->GetRooms().GetListOfIntersectingRooms(from, to)) {
        // The starting room has been tested already.
        if (room != first)
            KeepNearer(nearest, FindWallIn(*room, from, to, radius), from);
    }
    return nearest;
}

std::optional<Vector> FindWallOnLineBothWays(const Vector& from, const Vector& to, float radius) {
    std::optional<Vector> nearest;
    if (!ActiveArea())
        return nearest;
    for (const CRoom* room : ActiveArea()->GetRooms().GetListOfIntersectingRooms(from, to)) {
        const std::optional<Vector> hit = FindWallIn(*room, from, to, radius);
        // The reversed test runs only for a room where the forward one found nothing. Its hit
        // still competes by its distance from `from`.
        KeepNearer(nearest, hit ? hit : FindWallIn(*room, to, from, radius), from);
    }
    return nearest;
}

std::optional<Vector> FindPlaceableOnLine(const Vector& from, const Vector& to, float radius, bool mark) {
    CWalkHitInfo hit;
    hit.m_nBlockingMask = Blocking_Camera;
    if (!ActiveArea() || ActiveArea()->NoPlaceablesOnLine(from, to, radius, &hit, mark, {}))
        return std::nullopt;
    return hit.m_vHitPoint;
}

std::optional<float> FindGroundUnder(const Vector& point) {
    // The area's special value for no ground becomes an empty result, so that callers can't reckon
    // with it as a height.
    const float height = ActiveArea() ? ActiveArea()->ComputeHeight(point) : NoHeight;
    return height == NoHeight ? std::nullopt : std::optional(height);
}
