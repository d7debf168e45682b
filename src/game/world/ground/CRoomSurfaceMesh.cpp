/*
 * Fills a room's mesh from the engine's model when it has no triangles yet, and finds the triangle
 * under a point, trying walkable faces first.
 */
#include "game/world/ground/CRoomSurfaceMesh.h"

#include "engine/models/MdlNodeMeshKinds.h"
#include "engine/objects/PartAABB.h"
#include "engine/scene/CZypRoom.h"
#include "game/world/ground/SurfaceMaterials.h"

void CRoomSurfaceMesh::SetZypRoom(const CZypRoom* room) {
    if (GetNumTriangles() > 0 || !room || !room->m_pWalkMesh)
        return;
    const PartAABB& part = *room->m_pWalkMesh->AsPartAABB();
    const MdlNodeAABB& node = *part.WalkMeshNode();

    WalkMeshData data;
    data.vertices.assign(node.m_positions.begin(), node.m_positions.end());
    if (!std::ranges::all_of(data.vertices, IsInWorld))
        return;
    for (const MaxFace& face : node.m_faces) {
        const auto [a, b, c] = face.vertices;
        const auto row = static_cast<uint32_t>(face.surface);
        // A face that is dropped here shifts the numbers of those after it, so a triangle's number
        // may differ from its face's in the model.
        if (std::max({a, b, c}) < data.vertices.size() && row <= WalkMeshData::LastRow)
            data.faces.push_back({{a, b, c}, row, WalkMeshData::NoWater});
    }
    // SetGeometry places the triangles by the stored pose, so the pose must be set first.
    TransformToWorld(part.WorldPose());
    SetGeometry(std::move(data));
}

int CRoomSurfaceMesh::FindTriangle(const Vector& point) const {
    CRoomSurfaceMeshHitInfo hit;
    if (!FindGround(point, Surface_Walkable, hit))
        FindGround(point, AnySurface, hit);
    return hit.m_nTriangle;
}

int CRoomSurfaceMesh::GetSurfaceMaterial(const Vector& point) const {
    return RowOfSurfaceMaterial(GetTriangleMaterial(FindTriangle(point)));
}
