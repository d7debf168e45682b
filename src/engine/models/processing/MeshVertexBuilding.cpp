// From the raw lists of a mesh to its processed vertices and faces: normals, shadow fins, bounds and welding.

#include "engine/models/ModelDiagnostics.h"
#include "engine/models/processing/PostProcess.h"
#include "engine/models/processing/TextMesh.h"

#include <map>

namespace {

using Lists = MdlNodeTriMesh_PostProcess;

// All three corners of a face share one normal index, which lets AddShadowFins take normals[0] as
// the normal of the whole face.
void AddFlatNormals(Lists& lists) {
    for (MaxFace_PostProcess& face : lists.faces) {
        const auto& [a, b, c] = face.vertices;
        // The index is the size before the push, so the push has to come second.
        face.normals.fill(static_cast<int32_t>(lists.normals.size()));
        lists.normals.push_back(NormalOf(lists.positions[a], lists.positions[b], lists.positions[c]));
    }
}

// The last corner of the face at that raw vertex, or -1.
int CornerAt(const MaxFace_PostProcess& face, int vertex) {
    int corner = 2;
    while (corner >= 0 && face.vertices[corner] != vertex)
        --corner;
    return corner;
}

// A corner takes the normal that an earlier face of its smoothing groups has there. Otherwise it gets a new
// one, to which its face and the later ones of its groups contribute by their areas.
int32_t SmoothNormalOf(Lists& lists, size_t faceIndex, int vertex, const std::vector<size_t>& facesAtVertex) {
    Vector sum{};
    for (const size_t otherIndex : facesAtVertex) {
        const MaxFace_PostProcess& other = lists.faces[otherIndex];
        if (!(other.smoothingGroups & lists.faces[faceIndex].smoothingGroups))
            continue;
        // Faces of lower index already have their normals, since AddSmoothNormals goes through the
        // faces in order.
        if (otherIndex < faceIndex)
            return other.normals[CornerAt(other, vertex)];
        const auto& [a, b, c] = other.vertices;
        // The length of the cross product is twice the area, so large faces weigh more: a right
        // triangle with legs of 2 adds a vector of length 4, one with legs of 1 a vector of length
        // 1.
        sum += cross(lists.positions[b] - lists.positions[a], lists.positions[c] - lists.positions[b]);
    }
    lists.normals.push_back(normalize(sum));
    return static_cast<int32_t>(lists.normals.size() - 1);
}

void AddSmoothNormals(Lists& lists) {
    // SmoothNormalOf also needs the later faces of a vertex, so these lists are complete before
    // the first normal is made.
    std::vector<std::vector<size_t>> facesAt(lists.positions.size());
    for (size_t face = 0; face < lists.faces.size(); ++face)
        for (const int vertex : lists.faces[face].vertices)
            facesAt[vertex].push_back(face);

    for (size_t face = 0; face < lists.faces.size(); ++face)
        for (int corner = 0; corner < 3; ++corner) {
            const int vertex = lists.faces[face].vertices[corner];
            lists.faces[face].normals[corner] = SmoothNormalOf(lists, face, vertex, facesAt[vertex]);
        }
}

// The positions must not be empty, because front() and the division rely on at least one.
void MeasureBounds(MdlNodeTriMesh& mesh, const std::vector<Vector>& positions) {
    mesh.m_boxMin = mesh.m_boxMax = positions.front();
    Vector sum{};
    for (const Vector& position : positions) {
        mesh.m_boxMin = VectorMin(mesh.m_boxMin, position);
        mesh.m_boxMax = VectorMax(mesh.m_boxMax, position);
        sum += position;
    }
    // This is the mean of the raw positions, not the middle of the box. For x values 0, 0, 0 and 4
    // it is 1, and the radius measured from it is 3.
    mesh.m_average = sum / static_cast<float>(positions.size());
    for (const Vector& position : positions)
        mesh.m_radius = std::max(mesh.m_radius, magnitude(position - mesh.m_average));
}

int WeldCorner(Lists& lists, const MaxFace_PostProcess& face, int corner) {
    const VertexData data = lists.CornerOf(face, corner);
    const int raw = face.vertices[corner];
    // A linear search for the first vertex within the tolerances; a result equal to the size means
    // that there is none. The first corner's values stay, so the order of the faces can affect
    // what is welded.
    const auto vertex = static_cast<int>(std::ranges::find(lists.vertices, data) - lists.vertices.begin());
    if (vertex == std::ssize(lists.vertices)) {
        lists.vertices.push_back(data);
        lists.rawOfVertex.push_back(raw);
    }
    if (lists.vertexOfRaw[raw] == Lists::Unused)
        lists.vertexOfRaw[raw] = vertex;
    return vertex;
}

// Meant for welded indices: a face with three different raw vertices becomes degenerate when two
// of them weld into one.
bool IsDegenerate(const MaxFace& face) {
    const auto& [a, b, c] = face.vertices;
    return a == b || b == c || c == a;
}

} // namespace

void MdlNodeTriMesh::PostProcessAsciiVertices() {
    Lists& lists = *m_textRecord;
    lists.ConsolidateAsciiFaces();
    // The test needs the bits that ConsolidateAsciiFaces sets. Without indices of its own, set 1
    // is looked up with those of set 0, but still in its own coordinate list.
    if (IsLightMapped() && !lists.HasTexIndices(1)) {
        for (MaxFace_PostProcess& face : lists.faces)
            face.SetTexIndices(1, face.texIndices[0]);
        lists.SetHasTexIndices(1);
    }
    MergeAsciiVertices();
    if (shadow && !IsMdlNodeSkin()) {
        // Fins need one normal per face, so the flat normals must exist before AddShadowFins reads
        // them.
        AddFlatNormals(lists);
        AddShadowFins();
    } else {
        AddSmoothNormals(lists);
    }
    MeasureBounds(*this, lists.positions);
}

// Each edge between two faces gets a quad without area, which opens when the vertex program pushes one of the
// faces away from the light.
void MdlNodeTriMesh::AddShadowFins() {
    using ShadowEdge = std::pair<int32_t, int32_t>;
    std::map<ShadowEdge, int32_t> openEdges; // With the normal of the face that they came from.
    std::vector<MaxFace_PostProcess> fins;
    for (const MaxFace_PostProcess& face : m_textRecord->faces)
        for (int corner = 0; corner < 3; ++corner) {
            const int32_t a = face.vertices[corner], b = face.vertices[(corner + 1) % 3];
            const int32_t own = face.normals[0];
            // The sorted pair makes both directions of an edge one key, as neighbouring faces
            // usually run along it in opposite directions.
            const auto [edge, isNew] = openEdges.try_emplace(std::minmax(a, b), own);
            if (isNew)
                continue;
            const int32_t other = edge->second;
            // If a face with normal 0 has the edge 3 to 7 and one with normal 1 has 7 to 3, the
            // fins are {7, 3, 7} with normals {0, 1, 1} and {3, 7, 3} with {1, 0, 0}. Where the
            // two normals are nearly equal, welding merges the repeated corners, and the fin is
            // dropped as degenerate unless the node is an AABB one.
            fins.push_back({.vertices = {a, b, a}, .normals = {other, own, own}});
            fins.push_back({.vertices = {b, a, b}, .normals = {own, other, other}});
            // A closed edge is forgotten, so a third face opens it again and a fourth closes it
            // with a second quad. What remains at the end has an odd number of faces.
            openEdges.erase(edge);
        }

    if (const NodeNames names(*this); !openEdges.empty())
        ModelDiagnostic("Part %s in Model %s has %d non-manifold edges.", names.node, names.model,
                        static_cast<int>(openEdges.size()));
    // The fins are appended after the loop, since growing the list during it would invalidate the
    // iteration.
    m_textRecord->faces.insert(m_textRecord->faces.end(), fins.begin(), fins.end());
}

void MdlNodeTriMesh::CreateProcessedVerticesDispatch() {
    if (MdlNodeSkin* skin = AsMdlNodeSkin())
        skin->InternalCreateProcessedVertices();
    else if (MdlNodeCloth* cloth = AsMdlNodeCloth())
        cloth->InternalCreateProcessedVertices();
    else
        InternalCreateProcessedVertices();
}

// Welds the corners face by face and fills m_faces with the resulting indices. The vertices of a
// dropped face stay in the list, because its corners are welded before the test.
void MdlNodeTriMesh::InternalCreateProcessedVertices() {
    Lists& lists = *m_textRecord;
    lists.vertexOfRaw.assign(lists.positions.size(), Lists::Unused);
    for (const MaxFace_PostProcess& raw : lists.faces) {
        MaxFace face{.surface = raw.surface};
        for (int corner = 0; corner < 3; ++corner)
            face.vertices[corner] = static_cast<uint16_t>(WeldCorner(lists, raw, corner));

        // The boxes of a walk mesh name its faces by their places in the text.
        if (IsMdlNodeAABB() || !IsDegenerate(face)) {
            // Both lists grow together, so that an index into one fits the other.
            m_faces.Add(face);
            lists.smoothingOfFace.push_back(raw.smoothingGroups);
        }
        // The count has to fit an int16_t. Checking after each face lets the list reach 32770 at
        // most, so the uint16_t indices above can't wrap. On overflow the mesh ends up with no
        // vertices and no faces.
        if (lists.vertices.size() > INT16_MAX) {
            const NodeNames names(*this);
            ModelDiagnostic("Trimesh %s on model %s has too many vertices.", names.node, names.model);
            lists.vertices = {};
            lists.rawOfVertex = lists.vertexOfRaw = {};
            m_faces = {};
            break;
        }
    }
    m_vertexCount = static_cast<int16_t>(lists.vertices.size());
}

void MdlNodeTriMesh::CalculatePlaneValues() {
    const std::vector<VertexData>& vertices = m_textRecord->vertices;
    for (MaxFace& face : m_faces) {
        const auto& [a, b, c] = face.vertices;
        face.normal = NormalOf(vertices[a].m_position, vertices[b].m_position, vertices[c].m_position);
        // Points p of the plane satisfy dot(normal, p) + distance = 0. A face at z = 5 with normal
        // (0, 0, 1) gets -5.
        face.distance = -dot(face.normal, vertices[a].m_position);
    }
}
