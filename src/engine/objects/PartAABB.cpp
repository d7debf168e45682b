#include "engine/objects/PartAABB.h"

#include "core/math/Geometry.h"
#include "engine/models/MdlNodeMeshKinds.h"
#include "engine/objects/CHitInfo.h"
#include "engine/objects/PartDrawing.h"

namespace {

uint32_t DirectionsOf(const Vector& from, const Vector& to) {
    return (to.x > from.x ? AABB::PlusX : AABB::MinusX) | (to.y > from.y ? AABB::PlusY : AABB::MinusY) |
           (to.z > from.z ? AABB::PlusZ : AABB::MinusZ);
}

// One segment on its way through the tree of boxes. It works in the mesh's own units.
class WalkMeshSearch {
public:
    WalkMeshSearch(const MdlNodeAABB& mesh, const CHitInfo& query, const Vector& start, const Vector& end)
        : m_mesh(mesh)
        , m_query(query)
        , m_start(start)
        , m_end(end)
        , m_directions(DirectionsOf(start, end)) {}

    // The number of faces hit, each nearer than the one before.
    int HitCheckAABBnode(const AABB& box) {
        if (!BoxIntersect(m_start, m_end, box.min, box.max))
            return 0;
        if (box.faceIndex != AABB::Inner)
            return HitCheckFace(box.faceIndex);

        // A hit in the nearer child shortens the segment, which often spares the other one.
        const bool leftIsNearer = box.splitFlags & m_directions;
        const int hits = HitCheckAABBnode(leftIsNearer ? *box.left : *box.right);
        return hits + HitCheckAABBnode(leftIsNearer ? *box.right : *box.left);
    }

    int NearestFace() const { return m_nearestFace; }
    const Vector& End() const { return m_end; }

private:
    bool HitCheckFace(int index) {
        if (index < 0 || index >= m_mesh.m_faces.count)
            return false;
        const MaxFace& face = m_mesh.m_faces[index];
        const List<Vector>& positions = m_mesh.m_positions;
        const Vector corners[] = {positions[face.vertices[0]], positions[face.vertices[1]],
                                  positions[face.vertices[2]]};
        if (!m_query.MatchesMaterialRequirements(face.surface) ||
            !polyhit(corners, 3, face.normal, face.distance, m_start, m_end, &m_end))
            return false;
        m_nearestFace = index;
        return true;
    }

    const MdlNodeAABB& m_mesh;
    const CHitInfo& m_query;
    Vector m_start, m_end;
    uint32_t m_directions;
    int m_nearestFace = -1;
};

} // namespace

MdlNodeAABB* PartAABB::WalkMeshNode() const {
    return static_cast<MdlNodeAABB*>(m_node);
}

const Vector* PartAABB::GetVertex(int index) const {
    return &WalkMeshNode()->m_positions[index];
}

bool PartAABB::IsRenderable() {
    return renderaabb && WalkMeshNode()->m_faces.count > 0 && m_alpha > LeastVisibleAlpha;
}

int PartAABB::HitCheckGeom(const Vector& start, Vector& end, Vector* hit, CHitInfo* given, float scale) {
    CHitInfo& query = QueryOrDefault(given);
    const MdlNodeAABB& mesh = *WalkMeshNode();
    if (!query.m_testWalkMeshes || !mesh.aabb || scale == 0)
        return 0;

    WalkMeshSearch search(mesh, query, start / scale, end / scale);
    const int hits = search.HitCheckAABBnode(*mesh.aabb);
    if (hits == 0)
        return 0;

    const MaxFace& face = mesh.m_faces[search.NearestFace()];
    end = search.End() * scale;
    query.ClearOutput();
    query.m_normal = face.normal;
    query.m_material = face.surface;
    query.m_face = search.NearestFace();
    query.m_point = query.m_localPoint = end;
    if (hit)
        *hit = end;
    return hits;
}

int PartAABB::GetTrianglesInCapsule(const Vector& a, const Vector& b, float radius, List<int>& faces) {
    const MdlNodeAABB& mesh = *WalkMeshNode();
    aabb_direction_heuristic = DirectionsOf(a, b);
    return mesh.GetTrianglesInCapsule(mesh.aabb.get(), a, b, normalize(b - a), radius, faces);
}
