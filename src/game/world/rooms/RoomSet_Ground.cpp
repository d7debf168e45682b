/*
 * Answers what ground lies under a point and what a walking body meets on a line, by asking the
 * surface mesh of each room in m_roomsWithGround and keeping the best answer. FindGround is the
 * base: GetRoom adds the choice between rooms, and FindHeight reduces it to a height. TestWalls
 * combines FindHeight with SweepCircle, stride by stride, and calls FindEndOfGround where the
 * ground stops before any wall does. The remaining queries go over the same rooms for wall
 * distance, sight, intersecting boxes and bounds.
 */
#include "game/world/rooms/RoomSet.h"

#include "core/math/Geometry.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/ground/SurfaceMaterials.h"

namespace {

// A line is tested in strides of at most this length, each at the height of its own ground.
constexpr float Stride = 1;
// Walls that lie flat count down to this depth below a body's feet.
constexpr float DepthBelowFeet = 0.5f;
// Floors whose heights differ by less than this are one floor.
constexpr float SameFloor = 0.1f;
// This many halvings of a stride find the border of the ground to a millimetre.
constexpr int BorderHalvings = 10;

// The band spans both ends of the move: feet at 1 and 2 with a height of 1.8 give 0.5 to 3.8.
HeightBand BandOfBody(const Vector& from, const Vector& to, float height) {
    return {std::min(from.z, to.z) - DepthBelowFeet, std::max(from.z, to.z) + height};
}

} // namespace

RoomSet::Ground RoomSet::FindGround(const Vector& point, int flags) const {
    Ground best;
    for (CRoom* room : m_roomsWithGround) {
        CRoomSurfaceMeshHitInfo hit;
        if (room->m_surfaceMesh.FindGround(point, flags, hit) &&
            (!best.room || IsBetterGround(hit.m_vPoint.z, best.hit.m_vPoint.z, point.z)))
            best = {room, hit};
    }
    return best;
}

CRoom* RoomSet::GetRoom(const Vector& point, CRoomSurfaceMeshHitInfo* hit, CRoom* likely) const {
    // Walkable ground wins over any other, and other surfaces count only where there is none. The
    // likely room is preferred only on the same floor: heights of 2.00 and 2.05 keep it, 2.00 and
    // 2.30 don't.
    Ground ground = FindGround(point, Surface_Walkable);
    CRoomSurfaceMeshHitInfo inLikely;
    if (!ground.room)
        ground = FindGround(point, AnySurface);
    else if (likely && likely->m_surfaceMesh.FindGround(point, Surface_Walkable, inLikely) &&
             std::abs(inLikely.m_vPoint.z - ground.hit.m_vPoint.z) < SameFloor)
        ground = {likely, inLikely};
    if (hit)
        *hit = ground.hit;
    return ground.room;
}

int RoomSet::GetRoomIndex(const Vector& point) const {
    // The index counts in m_rooms, not in m_roomsWithGround, so the room that was found is looked
    // up there by its pointer.
    const CRoom* room = GetRoom(point);
    for (int index = 0; index < GetRoomCount(); ++index)
        if (m_rooms[index].get() == room)
            return index;
    return NoRoom;
}

std::optional<float> RoomSet::FindHeight(const Vector& point, int flags) const {
    const Ground ground = FindGround(point, flags);
    return ground.room ? std::optional(ground.hit.m_vPoint.z) : std::nullopt;
}

float RoomSet::ComputeHeight(const Vector& point, int walkable, int drivable) const {
    return FindHeight(point, GroundFlags(walkable, drivable)).value_or(NoHeight);
}

LineResult RoomSet::TestWalls(const Vector& from, const Vector& to, float radius, float height,
                              CWalkHitInfo* wanted) const {
    CWalkHitInfo unwanted;
    // The caller's record is input as well as output, since its blocking mask decides which
    // surfaces can be passed. Without a record the mask of a fresh one applies.
    CWalkHitInfo& hit = wanted ? *wanted : unwanted;
    const int flags = PassableFlags(hit.m_nBlockingMask);
    if (flags == AnySurface)
        return Line_Free;
    const std::optional<float> startHeight = FindHeight(from, flags);
    // The end needs only to be in the world here; whether it has ground shows in the last stride.
    if (!startHeight || !IsInWorld(Flat(to))) {
        hit.m_eKind = WalkHitKind::Other;
        hit.m_vHitPoint = from;
        hit.m_fDistance = 0;
        return Line_NoGround;
    }

    // A flat length of 2.5 gives 3 strides of about 0.83. A length of 0 gives none, so the loop
    // with its division is skipped and the line is free.
    const int strides = FloatToInt(std::ceil(magnitude(Flat(to - from)) / Stride));
    Vector here{from.x, from.y, *startHeight};
    for (int stride = 1; stride <= strides; ++stride) {
        const float share = static_cast<float>(stride) / static_cast<float>(strides);
        // The search for ground starts at the height of the last stride's ground, so the line
        // follows slopes instead of the height of `to`.
        Vector next{std::lerp(from.x, to.x, share), std::lerp(from.y, to.y, share), here.z};
        const std::optional<float> ground = FindHeight(next, flags);
        next.z = ground.value_or(here.z);

        // The wall is looked for even when the stride ends without ground, because a wall on the
        // way there stops the body first.
        const bool metWall = SweepCircle(here, next, radius, height, hit);
        if (!metWall && !ground)
            FindEndOfGround(here, next, flags, hit);
        if (metWall || !ground) {
            // The distance so far counts from the start of this stride. With strides of 1, a
            // border 0.4 into the third one ends up at 2.4.
            hit.m_fDistance += magnitude(Flat(here - from));
            return hit.m_bCorner ? Line_Corner : Line_Wall;
        }
        here = next;
    }
    return Line_Free;
}

bool RoomSet::SweepCircle(const Vector& from, const Vector& to, float radius, float height,
                          CWalkHitInfo& hit) const {
    bool found = false;
    for (const CRoom* room : m_roomsWithGround) {
        // Each room works on a copy, so the mask goes in with it and a farther hit can't spoil the
        // nearest. When nothing is met, `hit` stays as it was.
        CWalkHitInfo inRoom = hit;
        if (room->m_surfaceMesh.SweepCircle(from, to, radius, BandOfBody(from, to, height), inRoom) &&
            (!found || inRoom.m_fDistance < hit.m_fDistance)) {
            hit = inRoom;
            found = true;
        }
    }
    return found;
}

// The border is reported like a corner: its hit point is where the body's centre has to stop.
void RoomSet::FindEndOfGround(Vector inside, Vector outside, int flags, CWalkHitInfo& hit) const {
    const Vector start = inside;
    // The normal is taken before the halving, which draws the two points together until their
    // difference is tiny.
    hit.m_vNormal = normalize(Flat(inside - outside));
    // `inside` must have ground and `outside` none, and each halving keeps it so. With the border
    // at 0.3 of the stride, the middle 0.5 moves `outside`, then 0.25 moves `inside`.
    for (int i = 0; i < BorderHalvings; ++i) {
        const Vector middle = (inside + outside) / 2;
        (FindHeight(middle, flags) ? inside : outside) = middle;
    }
    hit.m_eKind = WalkHitKind::Edge;
    hit.m_vHitPoint = inside;
    hit.m_bCorner = true;
    hit.m_fDistance = magnitude(Flat(inside - start));
    hit.m_oidHitObject = CObjectId::INVALID_OID;
}

float RoomSet::DistanceToWall(const Vector& point, float limit, float height) const {
    // Each room's answer is the limit for the next, so the limit itself comes back when no wall is
    // nearer.
    for (const CRoom* room : m_roomsWithGround)
        limit = room->m_surfaceMesh.DistanceToWall(point, limit, BandOfBody(point, point, height),
                                                   Blocking_NonWalkable);
    return limit;
}

int RoomSet::ClearLineOfSight(const Vector& from, const Vector& to, Vector* hit) const {
    // Each hit shortens the segment, so the last one is the nearest.
    bool clear = true;
    Vector end = to;
    for (const CRoom* room : m_roomsWithGround)
        if (CRoomSurfaceMeshHitInfo crossing; room->CheckAABBAll(from, end, crossing)) {
            end = crossing.m_vPoint;
            clear = false;
        }
    if (!clear && hit)
        *hit = end;
    return clear;
}

std::vector<CRoom*> RoomSet::GetListOfIntersectingRooms(const Vector& from, const Vector& to) const {
    std::vector<CRoom*> rooms;
    for (CRoom* room : m_roomsWithGround) {
        const CCollisionMesh& mesh = room->m_surfaceMesh;
        // Only the flattened bounding box is tested, so a listed room's mesh need not be touched.
        // The box gets some thickness along z, as it would have none otherwise.
        if (BoxIntersect(Flat(from), Flat(to), Flat(mesh.GetMin()) - zaxis, Flat(mesh.GetMax()) + zaxis) != 0)
            rooms.push_back(room);
    }
    return rooms;
}

bool RoomSet::GetBounds(Vector& min, Vector& max) const {
    // The box starts inside out, so the first room sets both corners. Without rooms it stays that
    // way, and the result is false.
    min = {WorldLimit, WorldLimit, WorldLimit};
    max = -min;
    for (const CRoom* room : m_roomsWithGround) {
        min = VectorMin(min, room->m_surfaceMesh.GetMin());
        max = VectorMax(max, room->m_surfaceMesh.GetMax());
    }
    return !m_roomsWithGround.empty();
}
