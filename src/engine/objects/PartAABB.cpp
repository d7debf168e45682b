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

// Large instead of infinite for 0, because infinity times 0 is no number.
float Reciprocal(float value) {
    constexpr float Tiny = 1e-20f;
    return 1 / (std::abs(value) < Tiny ? Tiny : value);
}

// One segment on its way through the tree of boxes. It works in the mesh's own units.
class WalkMeshSearch {
public:
    WalkMeshSearch(const MdlNodeAABB& mesh, const CHitInfo& query, const Vector& start, const Vector& end)
        : m_mesh(mesh)
        , m_query(query)
        , m_start(start)
        , m_end(end)
        , m_stepsPerUnit{Reciprocal(end.x - start.x), Reciprocal(end.y - start.y),
                         Reciprocal(end.z - start.z)}
        , m_directions(DirectionsOf(start, end)) {}

    // The number of faces hit, each nearer than the one before.
    int HitCheckAABBnode(const AABB& box) {
        if (!Meets(box))
            return 0;
        if (box.faceIndex != AABB::Inner)
            return HitCheckFace(box.faceIndex);

        // The right child lies far away in memory, and fetching it is most of the cost of a search.
        __builtin_prefetch(box.right.get());

        // A hit in the nearer child shortens the segment, which often spares the other one.
        const bool leftIsNearer = box.splitFlags & m_directions;
        const int hits = HitCheckAABBnode(leftIsNearer ? *box.left : *box.right);
        return hits + HitCheckAABBnode(leftIsNearer ? *box.right : *box.left);
    }

    int NearestFace() const { return m_nearestFace; }
    const Vector& End() const { return m_end; }

private:
    // Whether the stretches of the segment that lie within the box's range on each axis overlap. The box is
    // taken a little wider, so that a segment along its border meets it.
    bool Meets(const AABB& box) const {
        constexpr Vector Margin{1e-4f, 1e-4f, 1e-4f};
        const Vector a = cmul(box.min - m_start - Margin, m_stepsPerUnit);
        const Vector b = cmul(box.max - m_start + Margin, m_stepsPerUnit);
        const float enters = std::max({0.0f, std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)});
        const float leaves = std::min({m_reach, std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)});
        return enters <= leaves;
    }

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
        m_reach = magnitude(m_end - m_start) / m_fullLength;
        return true;
    }

    const MdlNodeAABB& m_mesh;
    const CHitInfo& m_query;
    Vector m_start, m_end;
    Vector m_stepsPerUnit; // The whole segment is one step.
    uint32_t m_directions;
    float m_fullLength = magnitude(m_end - m_start);
    float m_reach = 1; // the share of the segment that lies before the nearest hit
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
