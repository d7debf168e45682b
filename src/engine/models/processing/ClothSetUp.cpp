// The post-processing of cloth: its constraints follow their vertices through merging and welding, and the
// simulation gets its tables.

#include "engine/models/MeshVertices.h"
#include "engine/models/ModelDiagnostics.h"
#include "engine/models/processing/PostProcess.h"
#include "engine/models/processing/TextMesh.h"

namespace {

// Constraint ends and attachments start as raw vertex numbers. Merging maps them through its
// groups, the making of processed vertices maps them again, and each time Renumber drops the ones
// that no longer join anything. Once the mesh's own pass is over, the rest positions are read from
// the finished vertices, and the later tables and the check of rest distances build on them.
constexpr float ShortestRestDistance = 0.001f;
constexpr int NoVertex = MdlNodeTriMesh_PostProcess::Unused;

template <class T, class Predicate>
void RemoveIf(List<T>& list, Predicate predicate) {
    // The kept elements move forward in their old order, and the length of the leftover tail comes
    // off the count.
    list.count -= static_cast<int>(std::ranges::remove_if(list, predicate).size());
}

// Drops what is left without a vertex, and the constraints whose ends have become one.
template <class Map>
void Renumber(MdlNodeCloth& cloth, Map newNumber) {
    const auto renumberEnds = [&](auto& constraints) {
        for (MdlNodeCloth::ClothConstraint& link : constraints) {
            link.a = newNumber(link.a);
            link.b = newNumber(link.b);
        }
        // With groups {0, 1, 0}, a link from 0 to 2 becomes 0 to 0 and goes.
        RemoveIf(constraints, [](const auto& link) {
            return link.a == link.b || link.a == NoVertex || link.b == NoVertex;
        });
    };
    renumberEnds(cloth.movableconstraints);
    renumberEnds(cloth.fixedconstraints);
    for (MdlNodeCloth::tmpHardConstraint& pin : cloth.attachments)
        pin.vertex = newNumber(pin.vertex);
    RemoveIf(cloth.attachments, [](const auto& pin) { return pin.vertex == NoVertex; });
}

// Needs at least one vertex, both for the division and for the elements looked up below.
void MeasureRestShape(MdlNodeCloth& cloth) {
    const MeshVertices vertices(cloth);
    Vector center{};
    for (int vertex = 0; vertex < vertices.Count(); ++vertex) {
        cloth.m_restPositions.Add(vertices.Position(vertex));
        cloth.m_vertexForces.Add({});
        center += vertices.Position(vertex);
    }
    center /= static_cast<float>(vertices.Count());

    const auto distance = [&](const Vector& point) { return magnitude(point - center); };
    const Vector* nearest = std::ranges::min_element(cloth.m_restPositions, {}, distance);
    const Vector* farthest = std::ranges::max_element(cloth.m_restPositions, {}, distance);
    cloth.m_centerVertex = static_cast<int32_t>(nearest - cloth.m_restPositions.begin());
    // By the triangle inequality no vertex at rest is farther than this from the centre vertex:
    // with 1 for the nearest to the centroid and 5 for the farthest, the radius is 6.
    cloth.m_radius = distance(*farthest) + distance(*nearest);
}

void ListFacesOfVertices(MdlNodeCloth& cloth) {
    cloth.m_facesOfVertex.allocate(cloth.m_vertexCount);
    cloth.m_facesOfVertex.count = cloth.m_vertexCount;
    for (int face = 0; face < cloth.m_faces.count; ++face) {
        const auto& corners = cloth.m_faces[face].vertices;
        for (int corner = 0; corner < 3; ++corner) {
            // Face (4, 7, 9) gives (4, 7, 9), (7, 9, 4) and (9, 4, 7), so each corner leads once
            // and the winding stays.
            cloth.m_normalTriples.AddUnique(
                {{corners[corner], corners[(corner + 1) % 3], corners[(corner + 2) % 3]}});
            cloth.m_facesOfVertex[corners[corner]].Add(face);
        }
    }
}

// A vertex is compared only with those already kept, so the first at a place stands for it. With
// vertices in a row at 0, 0.8 and 1.6 times SamePlace, the second is dropped and the third is
// kept.
void ListUniqueVertices(MdlNodeCloth& cloth) {
    constexpr float SamePlace = MdlNodeCloth::cm_fBBoxOverflow / 2;
    const List<Vector>& positions = cloth.m_restPositions;
    for (int vertex = 0; vertex < positions.count; ++vertex)
        if (std::ranges::none_of(cloth.m_uniqueVertices, [&](int other) {
                return magnitudesqr(positions[other] - positions[vertex]) < SamePlace * SamePlace;
            }))
            cloth.m_uniqueVertices.Add(vertex);
}

// Reads the rest positions for its message, so MeasureRestShape has to come first and the ends
// must be final vertex numbers.
void RaiseRestDistance(const MdlNodeCloth& cloth, MdlNodeCloth::ClothConstraint& link, const char* kind) {
    if (link.restDistance >= ShortestRestDistance)
        return;
    const Vector &a = cloth.m_restPositions[link.a], &b = cloth.m_restPositions[link.b];
    ModelDiagnostic("Cloth node %s, %s constraint between vertex at (%f,%f,%f) and vertex at (%f,%f,%f) has "
                    "too small of a restdist (%f).  Setting to %f.",
                    cloth.TranslateNodeName(), kind, a.x, a.y, a.z, b.x, b.y, b.z, link.restDistance,
                    ShortestRestDistance);
    link.restDistance = ShortestRestDistance;
}

} // namespace

void MdlNodeCloth::InternalUpdateIndicesForMergedAsciiPositions(const List<int>& groups) {
    MdlNodeTriMesh::InternalUpdateIndicesForMergedAsciiPositions(groups);
    // The mesh's checks cover the corners of faces but not these ends, so a number outside the
    // groups becomes NoVertex and its constraint is dropped.
    Renumber(*this, [&](int raw) { return raw >= 0 && raw < groups.count ? groups[raw] : NoVertex; });
}

void MdlNodeCloth::InternalCreateProcessedVertices() {
    MdlNodeTriMesh::InternalCreateProcessedVertices();
    // ProcessedVertexOf needs the vertices that the base call has just made.
    Renumber(*this, [this](int raw) { return m_textRecord->ProcessedVertexOf(raw); });
}

void MdlNodeCloth::InternalPostProcess(int pass, MdlNode* roomObject) {
    // Taken before the base call, which sets the vertex count; a later pass would otherwise add to
    // the tables a second time.
    const bool wasBuilt = m_vertexCount > 0;
    MdlNodeTriMesh::InternalPostProcess(pass, roomObject);
    if (pass != NodePass || wasBuilt)
        return;
    if (m_vertexCount == 0) {
        // The mesh failed its checks or got no room in the pool, so no end has a vertex to refer
        // to.
        Renumber(*this, [](int) { return NoVertex; });
        return;
    }

    MeasureRestShape(*this);
    ListFacesOfVertices(*this);
    ListUniqueVertices(*this);
    for (ClothConstraint& link : fixedconstraints)
        RaiseRestDistance(*this, link, "fixed");
    for (ClothConstraint& link : movableconstraints)
        RaiseRestDistance(*this, link, "movable");
}
