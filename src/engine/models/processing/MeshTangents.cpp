// The tangent bases of a mesh with a bump map.

#include "engine/models/MeshVertices.h"
#include "engine/models/processing/TextMesh.h"

namespace {

// A basis is first worked out for each face from its positions and first texture set. Each corner
// then blends the bases of the faces that meet there, and the result goes into the vertex data.
// The faces and their smoothing groups must be in the same final order, and the vertices must
// already be laid out. Every corner looks through all faces, so the time grows with the square of
// their number.
struct TangentBasis {
    Vector tangent{};
    Vector binormal{};
    Vector normal{};
};

// The vector in the plane of two edges whose dot products with them are the two changes.
Vector TriangleGradient(const Vector& edge1, const Vector& edge2, float change1, float change2) {
    const Vector normal = cross(edge1, edge2);
    const float squaredArea = magnitudesqr(normal);
    // A triangle without area has no such vector, and the division below would be by zero.
    if (squaredArea == 0)
        return xaxis;
    // Each cross product is at right angles to one edge. Edges (2, 0, 0) and (0, 1, 0) with
    // changes 1 and 0 give (2, 0, 0) / 4 = (0.5, 0, 0), whose dot product with the first edge is
    // 1.
    return (cross(edge2, normal) * change1 + cross(normal, edge1) * change2) / squaredArea;
}

TangentBasis BasisOfFace(const VertexData& a, const VertexData& b, const VertexData& c) {
    const Vector edge1 = b.m_position - a.m_position, edge2 = c.m_position - a.m_position;
    const Vector step1 = b.m_texCoords[0] - a.m_texCoords[0], step2 = c.m_texCoords[0] - a.m_texCoords[0];
    const Vector tangent = normalize(TriangleGradient(edge1, edge2, step1.x, step2.x));
    const Vector binormal = normalize(TriangleGradient(edge1, edge2, step1.y, step2.y));
    const Vector normal = cross(tangent, binormal);
    // A mirrored texture makes the normal point away from that of the vertex. Turning the binormal
    // along with it keeps the normal the cross product of the other two.
    return dot(normal, a.m_normal) < 0 ? TangentBasis{tangent, -binormal, -normal}
                                       : TangentBasis{tangent, binormal, normal};
}

struct FaceShape {
    float AngleAt(size_t corner) const {
        const auto toward = [&](size_t step) {
            return normalize(corners[(corner + step) % 3] - corners[corner]);
        };
        // Rounding can push the dot product just past 1, where acos gives NaN.
        return std::acos(std::clamp(dot(toward(1), toward(2)), -1.f, 1.f));
    }

    std::array<Vector, 3> corners;
    uint32_t smoothingGroups;
    TangentBasis basis;
};

// The faces of the same smoothing groups that meet at the corner count by their angles there.
TangentBasis BasisOfCorner(const std::vector<FaceShape>& faces, const FaceShape& own, size_t ownCorner) {
    TangentBasis sum;
    for (const FaceShape& face : faces) {
        // The face itself always counts, even with no smoothing group, when the bit test would
        // fail.
        if (&face != &own && !(face.smoothingGroups & own.smoothingGroups))
            continue;
        // Other faces are matched by position rather than vertex number, so vertices split at a
        // texture seam still blend.
        const size_t corner =
            &face == &own ? ownCorner
                          : std::ranges::find(face.corners, own.corners[ownCorner]) - face.corners.begin();
        if (corner == face.corners.size())
            continue;
        // Weighting by angle keeps the way a surface is cut from mattering: two flat triangles
        // with 45 degrees each count as much as one with 90.
        const float angle = face.AngleAt(corner);
        sum.tangent += face.basis.tangent * angle;
        sum.binormal += face.basis.binormal * angle;
        sum.normal += face.basis.normal * angle;
    }
    return {normalize(sum.tangent), normalize(sum.binormal), normalize(sum.normal)};
}

} // namespace

void MdlNodeTriMesh::CalculateTangentSpaceBasis() {
    const std::vector<VertexData>& vertices = m_textRecord->vertices;
    std::vector<FaceShape> faces;
    for (int face = 0; face < m_faces.count; ++face) {
        const auto& [a, b, c] = m_faces[face].vertices;
        faces.push_back({{vertices[a].m_position, vertices[b].m_position, vertices[c].m_position},
                         m_textRecord->smoothingOfFace[face],
                         BasisOfFace(vertices[a], vertices[b], vertices[c])});
    }

    MeshVertices out(*this, MeshVertices::Access::Write);
    // Starts once all shapes are gathered, because a corner may need any of them. Corners that
    // share a vertex write to the same place, and the last one stays.
    for (int face = 0; face < m_faces.count; ++face)
        for (size_t corner = 0; corner < 3; ++corner)
            out.Set(m_faces[face].vertices[corner], m_offsets.tangentBasis,
                    BasisOfCorner(faces, faces[face], corner));
}
