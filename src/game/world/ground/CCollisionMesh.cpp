/*
 * Holds a mesh twice: as its file gives it, and as triangles placed in the world, over which a
 * grid index is built. Loading passes through SetGeometry, which places the triangles and then
 * derives a material for each face. Faces, triangles and materials share their numbering, so a
 * change to one list must reach the others. The spatial tests take candidates from the index, sort
 * them by their material flags and then measure exactly; the circle sweep also builds on the
 * distance to the nearest wall.
 */
#include "game/world/ground/CCollisionMesh.h"

#include "core/formats/C2DA.h"
#include "core/math/Geometry.h"
#include "engine/resources/Refusals.h"
#include "game/world/ResourceBytes.h"
#include "game/world/ground/CWalkHitInfo.h"
#include "game/world/ground/FlatGeometry.h"
#include "game/world/ground/SurfaceMaterials.h"

namespace {

// Ground up to this far above a point still counts as under it.
constexpr float GroundReach = 1;
// A circle that overlaps a wall is taken as this much smaller than the room it has.
constexpr float Skin = 1e-3f;
// Where an edge and its end are touched at once the edge wins, because a body slides better along it.
constexpr float CornerHandicap = 1e-4f;

template <RESTYPE type>
std::optional<WalkMeshData> LoadWalkMesh(const CResRef& name, WalkMeshKind kind, const char* extension) {
    const ResourceBytes<type> file(name);
    std::optional<WalkMeshData> data = ReadWalkMesh(file.Reader(), kind);
    if (file.Found() && !data)
        ReportRefusal(name.GetResRefStr(), extension, "the walk mesh is damaged");
    return data;
}

} // namespace

bool IsBetterGround(float height, float other, float z) {
    // For z = 0 the limit is 1. Heights 0.8 and -2 are both within it, so the higher wins; of 3
    // and 0.5 the lower wins, because 3 is out of reach. Equal heights give false, so the ground
    // found first stays.
    const float reach = z + GroundReach;
    return height <= reach && other <= reach ? height > other : height < other;
}

bool CCollisionMesh::Load(const CResRef& name, WalkMeshKind kind) {
    std::optional<WalkMeshData> data = kind == WalkMeshKind::Room
                                           ? LoadWalkMesh<RESTYPE_WOK>(name, kind, ".wok")
                                           : LoadWalkMesh<RESTYPE_PWK>(name, kind, ".pwk");
    SetGeometry(data ? std::move(*data) : WalkMeshData());
    return data.has_value();
}

void CCollisionMesh::SetGeometry(WalkMeshData data) {
    m_data = std::move(data);
    TransformToWorld(m_pose);
    CreateNewMaterialIDs();
}

void CCollisionMesh::TransformToWorld(const Pose& pose) {
    m_pose = pose;
    m_triangles.clear();
    // A position outside the world leaves no triangles, though faces and materials remain.
    // HasTriangle goes by the triangles, so lookups by number then find nothing.
    if (IsInWorld(pose.position)) {
        const auto place = [&](uint32_t vertex) { return pose.Apply(m_data.vertices[vertex]); };
        for (const WalkMeshData::Face& face : m_data.faces)
            m_triangles.push_back(
                {place(face.vertices[0]), place(face.vertices[1]), place(face.vertices[2])});
    }
    m_index = TriangleIndex(m_triangles);
}

void CCollisionMesh::CreateNewMaterialIDs() {
    m_materials.clear();
    for (const WalkMeshData::Face& face : m_data.faces)
        m_materials.push_back(SurfaceMaterialOfRow(static_cast<int>(face.row)));
}

int CCollisionMesh::GetTriangleMaterial(int triangle) const {
    return HasTriangle(triangle) ? m_materials[triangle] : 0;
}

float CCollisionMesh::GetWaterPlaneHeight(int triangle) const {
    if (!HasTriangle(triangle) || m_data.faces[triangle].water == WalkMeshData::NoWater)
        return NoWaterPlane;
    return m_data.waterHeights[m_data.faces[triangle].water] + m_pose.position.z;
}

CResRef CCollisionMesh::GetTriangleFootstepVisualEffect(int triangle, const C2DA& surfaceMaterials) const {
    CExoString effect;
    const bool found =
        HasTriangle(triangle) &&
        surfaceMaterials.GetCExoStringEntry(RowOfSurfaceMaterial(m_materials[triangle]), "Footstep", &effect);
    return found ? CResRef(effect) : CResRef();
}

bool CCollisionMesh::FindGround(const Vector& point, int flags, CRoomSurfaceMeshHitInfo& hit) const {
    bool found = false;
    m_index.ForEachNear(point, point, 0, [&](int triangle) {
        if (!Counts(triangle, flags))
            return;
        const std::optional<float> height = HeightInTriangle(m_triangles[triangle], point);
        // The caller's hit may hold an old point, so its height is compared only once this search
        // has filled it.
        if (height && (!found || IsBetterGround(*height, hit.m_vPoint.z, point.z))) {
            hit = {triangle, {point.x, point.y, *height}};
            found = true;
        }
    });
    return found;
}

bool CCollisionMesh::CrossSegment(const Vector& from, const Vector& to, int flags,
                                  CRoomSurfaceMeshHitInfo& hit) const {
    float nearest = FLT_MAX;
    m_index.ForEachNear(from, to, 0, [&](int triangle) {
        const TriangleCorners& corners = m_triangles[triangle];
        Vector point{};
        const auto crosses = [&](const Vector& front, const Vector& back) {
            return polyhit(corners.data(), static_cast<int>(corners.size()), front, back, &point, nullptr);
        };
        // The segment is tried both ways round, but the distance is measured from its start in
        // either case, so the nearest crossing wins.
        if (Counts(triangle, flags) && (crosses(from, to) || crosses(to, from)) &&
            magnitudesqr(point - from) < nearest) {
            nearest = magnitudesqr(point - from);
            hit = {triangle, point};
        }
    });
    return nearest < FLT_MAX;
}

template <class Visit>
void CCollisionMesh::ForEachWallEdge(const Vector& from, const Vector& to, float margin, HeightBand band,
                                     int blockingMask, Visit visit) const {
    const int passable = PassableFlags(blockingMask);
    m_index.ForEachNear(from, to, margin, [&](int triangle) {
        const auto& [a, b, c] = m_triangles[triangle];
        // A face that fits the passable flags is no wall, so with AnySurface there are none. Faces
        // wholly outside the band are skipped too: for a band from 0.5 to 2, one whose top is at
        // 0.3.
        if (Counts(triangle, passable) || std::max({a.z, b.z, c.z}) < band.low ||
            std::min({a.z, b.z, c.z}) > band.high)
            return;
        visit(a, b);
        visit(b, c);
        visit(c, a);
    });
}

float CCollisionMesh::DistanceToWall(const Vector& point, float limit, HeightBand band,
                                     int blockingMask) const {
    // Measured to the outlines of wall faces, so a point in the middle of one gets the distance to
    // its border, not 0.
    float nearest = limit;
    ForEachWallEdge(point, point, limit, band, blockingMask, [&](const Vector& a, const Vector& b) {
        nearest = std::min(nearest, FlatDistance(point, a, b));
    });
    return nearest;
}

bool CCollisionMesh::SweepCircle(const Vector& from, const Vector& to, float radius, HeightBand band,
                                 CWalkHitInfo& hit) const {
    const float length = magnitude(Flat(to - from));
    if (!(length > 0))
        return false;
    // TouchEdge ignores an edge that the circle already overlaps, so the circle shrinks to fit.
    // With radius 0.5 and a wall at 0.3 it becomes 0.299; with none near, room is 0.502 and the
    // radius stays 0.5.
    const float room = DistanceToWall(from, radius + 2 * Skin, band, hit.m_nBlockingMask);
    const MovingCircle circle{from, Flat(to - from) / length, std::max(std::min(radius, room - Skin), 0.0f)};

    std::optional<MovingCircle::Contact> first;
    bool atCorner = false;
    float bestRank = FLT_MAX;
    const auto consider = [&](const std::optional<MovingCircle::Contact>& contact, bool corner) {
        if (!contact || contact->distance > length)
            return;
        // An edge at 1.00005 beats a corner at 1, whose rank is 1.0001.
        if (const float rank = contact->distance + (corner ? CornerHandicap : 0); rank < bestRank) {
            bestRank = rank;
            first = contact;
            atCorner = corner;
        }
    };
    ForEachWallEdge(from, to, radius, band, hit.m_nBlockingMask, [&](const Vector& a, const Vector& b) {
        consider(circle.TouchEdge(a, b), false);
        // One end is enough, since each corner of a triangle comes first in one of its three
        // edges.
        consider(circle.TouchPoint(a), true);
    });
    if (!first)
        return false;

    // The length is flat but the step is not, so the centre's height follows the slope of the
    // path.
    const Vector centre = from + (to - from) * (first->distance / length);
    hit.m_eKind = WalkHitKind::Edge;
    hit.m_vHitPoint = atCorner ? centre : centre - first->normal * circle.radius;
    hit.m_vNormal = first->normal;
    hit.m_bCorner = atCorner;
    hit.m_fDistance = first->distance;
    hit.m_oidHitObject = CObjectId::INVALID_OID;
    return true;
}
