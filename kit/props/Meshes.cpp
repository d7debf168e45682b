/*
 * Sorts pieces into meshes by material, lightmap and glow, and moves their vertices into the space
 * of one node. Both ways to add a piece ask MeshFor for a mesh with room, then append to it. Take
 * moves the meshes out, so it belongs after the last piece.
 */
#include "kit/props/Meshes.h"

namespace kit {

namespace {

constexpr size_t MostVertices = 32767;

} // namespace

MeshGatherer::MeshGatherer(Job& job, const Placement& origin)
    : m_materials(job)
    , m_toNode(Inverse(origin)) {}

// Indices come before vertices, because the old vertex count is their offset: corner 2 after 4
// vertices becomes 6. A later Add may move the meshes in memory, which ends the use of this
// reference.
ModelMesh& MeshGatherer::Add(const shapes::Piece& piece) {
    ModelMesh& mesh = MeshFor(piece, {}, piece.traits.Vector("glow", {}));
    for (const shapes::Triangle& triangle : piece.triangles)
        for (const uint32_t corner : triangle)
            mesh.indices.push_back(static_cast<uint16_t>(mesh.positions.size() + corner));
    for (const shapes::Vertex& vertex : piece.vertices)
        AddVertex(mesh, vertex);
    return mesh;
}

void MeshGatherer::Add(const shapes::Piece& piece, const std::string& lightmap,
                       const LightmapCorners& corners) {
    // Otherwise a piece without lit triangles could leave an empty mesh behind.
    if (std::ranges::none_of(corners, [](const auto& places) { return places.has_value(); }))
        return;
    ModelMesh& mesh = MeshFor(piece, lightmap, {});
    // Corners share a vertex only if their places in the lightmap are equal too; otherwise the
    // vertex is doubled.
    std::map<std::pair<uint32_t, Vec2>, uint16_t> known;
    for (size_t i = 0; i < corners.size(); ++i)
        for (size_t k = 0; corners[i] && k < 3; ++k) {
            const uint32_t vertex = piece.triangles[i][k];
            const Vec2 place = (*corners[i])[k];
            const auto [entry, isNew] =
                known.try_emplace({vertex, place}, static_cast<uint16_t>(mesh.positions.size()));
            if (isNew) {
                AddVertex(mesh, piece.vertices[vertex]);
                mesh.texCoords[1].push_back(place);
            }
            mesh.indices.push_back(entry->second);
        }
}

ModelMesh& MeshGatherer::MeshFor(const shapes::Piece& piece, const std::string& lightmap, Vec3 glow) {
    const shapes::Value* name = piece.traits.Find("material");
    if (!name)
        piece.where.Fail("the shape has no material");
    const Material& kind = m_materials.Find(name->where, name->Word());
    if (NeedsLightmap(kind) == lightmap.empty())
        piece.where.Fail("the material \"" + name->Word() +
                         (lightmap.empty() ? "\" needs" : "\" can't show") + " baked light");
    const auto material = MaterialId(name->Word());
    // Reckons with three vertices for each triangle, the most that lightmap corners can need:
    // 32000 and 300 triangles make 32900, so a new mesh begins.
    for (ModelMesh& mesh : m_meshes)
        if (mesh.material == material && mesh.lightmap == lightmap && mesh.selfIllumination == glow &&
            mesh.positions.size() + 3 * piece.triangles.size() <= MostVertices)
            return mesh;
    return m_meshes.emplace_back(ModelMesh{.material = material,
                                           .tangents = NeedsTangents(kind),
                                           .lightmap = lightmap,
                                           .selfIllumination = glow});
}

void MeshGatherer::AddVertex(ModelMesh& mesh, const shapes::Vertex& vertex) const {
    mesh.positions.push_back(m_toNode * vertex.position);
    // A normal is a direction, so it is turned but not moved.
    mesh.normals.push_back(m_toNode.orientation * vertex.normal);
    mesh.texCoords[0].push_back(vertex.texture);
}

} // namespace kit
