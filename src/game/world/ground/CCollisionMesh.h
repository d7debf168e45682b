#pragma once

// A walk mesh in the world: triangles with surface materials, for tests of heights, walls and lines of sight.
//
// Ground is made of walkable (or drivable) faces. Every other face is a wall, whether it stands upright or
// lies flat: a body may not enter its outline, seen from above. Rooms and placeables each own one mesh.

#include "core/resources/CResRef.h"
#include "engine/objects/Pose.h"
#include "game/world/ground/TriangleIndex.h"
#include "game/world/ground/WalkMeshFile.h"

class C2DA;
class CWalkHitInfo;

// What ComputeHeight answers where there is no ground. As a point's height it means "any height".
inline constexpr float NoHeight = -9;

class CRoomSurfaceMeshHitInfo {
public:
    static constexpr int NoTriangle = -1;

    void ClearAll() { *this = {}; }

    int m_nTriangle = NoTriangle;
    Vector m_vPoint{};
};

// Only faces that reach into this range of heights are walls for a body.
struct HeightBand {
    float low, high;
};

// Whether a body at height z stands on ground at `height` rather than on ground at `other`. It stands on the
// highest ground that is not out of reach above it, and without any on the lowest.
bool IsBetterGround(float height, float other, float z);

class CCollisionMesh {
public:
    static constexpr float NoWaterPlane = -1;

    // Reads the .wok or .pwk of that name. When it is missing or damaged the mesh is empty, and the result
    // false.
    bool Load(const CResRef& name, WalkMeshKind kind);
    // The mesh stays where it was placed.
    void SetGeometry(WalkMeshData data);
    // Places the mesh, always starting from the coordinates of its file.
    void TransformToWorld(const Pose& pose);
    // Takes the flags of every triangle anew from the table of surface materials.
    void CreateNewMaterialIDs();

    int GetNumTriangles() const { return static_cast<int>(m_triangles.size()); }
    const Vector& GetMin() const { return m_index.Min(); }
    const Vector& GetMax() const { return m_index.Max(); }

    // These three accept a triangle that doesn't exist, and give 0, NoWaterPlane and an empty name for it.
    int GetTriangleMaterial(int triangle) const;
    float GetWaterPlaneHeight(int triangle) const;
    CResRef GetTriangleFootstepVisualEffect(int triangle, const C2DA& surfaceMaterials) const;

    // The tests below fill `hit` only when they find something. A face counts when it has one of `flags`
    // (SurfaceFlag), and every face counts for AnySurface.

    // The face that a body at the point stands on.
    bool FindGround(const Vector& point, int flags, CRoomSurfaceMeshHitInfo& hit) const;
    // The first face that the segment crosses, from either side.
    bool CrossSegment(const Vector& from, const Vector& to, int flags, CRoomSurfaceMeshHitInfo& hit) const;

    // The first wall that a moving circle touches. A circle that overlaps a wall at the start may move along
    // it and away from it, but no closer.
    bool SweepCircle(const Vector& from, const Vector& to, float radius, HeightBand band,
                     CWalkHitInfo& hit) const;
    // The distance to the nearest wall, or `limit` when none is nearer. The mask is a BlockingMask.
    float DistanceToWall(const Vector& point, float limit, HeightBand band, int blockingMask) const;

private:
    bool HasTriangle(int triangle) const { return triangle >= 0 && triangle < GetNumTriangles(); }
    bool Counts(int triangle, int flags) const { return flags == 0 || (m_materials[triangle] & flags); }
    // Calls `visit` with both ends of each edge of the walls near the segment.
    template <class Visit>
    void ForEachWallEdge(const Vector& from, const Vector& to, float margin, HeightBand band,
                         int blockingMask, Visit visit) const;

    WalkMeshData m_data;
    Pose m_pose;
    std::vector<TriangleCorners> m_triangles; // in the world
    std::vector<int> m_materials;
    TriangleIndex m_index;
};
