#include "game/cameras/SightLine.h"

#include "engine/scene/CZypCamera.h"
#include "game/Game.h"
#include "game/world/CArea.h"
#include "game/world/ground/FlatGeometry.h"

#include <algorithm>

namespace {

std::optional<Vector> FindWallIn(const CRoom& room, const Vector& from, const Vector& to, float radius,
                                 float below = HeightMargin) {
    CWalkHitInfo hit;
    hit.m_nBlockingMask = Blocking_Camera;
    if (room.NoNonWalkPolysOnRoom(from, to, std::min(from.z, to.z) - below,
                                  std::max(from.z, to.z) + HeightMargin, radius, &hit))
        return std::nullopt;
    return from + (to - from) * (hit.m_fDistance / FlatDistance(from, to));
}

void KeepNearer(std::optional<Vector>& nearest, const std::optional<Vector>& hit, const Vector& from) {
    if (IsNearer(hit, nearest, from))
        nearest = hit;
}

} // namespace

float FromMiddleOfPicture(const Vector& point) {
    CZypCamera* camera = MainCamera();
    if (!camera)
        return 0;
    // Nearer than this, somebody fills the edge of the picture or has faded.
    constexpr float Nearest = 1.5f;
    if (dot(camera->GetLookDir(), point - camera->GetPosition()) < Nearest)
        return OutOfPicture;
    return std::min(std::abs(2 * camera->MapToScreen(point, true).x - 1), OutOfPicture);
}

bool IsNearer(const std::optional<Vector>& hit, const std::optional<Vector>& other, const Vector& from) {
    return hit && (!other || magnitudesqr(*hit - from) < magnitudesqr(*other - from));
}

std::optional<Vector> FindWallOnLine(const Vector& from, const Vector& to, float radius, float below) {
    const CRoom* first = ActiveArea() ? ActiveArea()->GetRoom(from) : nullptr;
    if (!first)
        return std::nullopt;
    std::optional<Vector> nearest = FindWallIn(*first, from, to, radius, below);
    for (const CRoom* room : ActiveArea()->GetRooms().GetListOfIntersectingRooms(from, to)) {
        if (room != first)
            KeepNearer(nearest, FindWallIn(*room, from, to, radius, below), from);
    }
    return nearest;
}

std::optional<Vector> FindWallOnLineBothWays(const Vector& from, const Vector& to, float radius) {
    std::optional<Vector> nearest;
    if (!ActiveArea())
        return nearest;
    for (const CRoom* room : ActiveArea()->GetRooms().GetListOfIntersectingRooms(from, to)) {
        const std::optional<Vector> hit = FindWallIn(*room, from, to, radius);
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
    const float height = ActiveArea() ? ActiveArea()->ComputeHeight(point) : NoHeight;
    return height == NoHeight ? std::nullopt : std::optional(height);
}
