/*
 * Scrolls the textures of a part tree by rewriting texture coordinates in the vertex pools of its
 * meshes. Meshes without scrolling or coordinates are passed over, and the current scene's list of
 * advanced meshes keeps a shared one from moving twice.
 */
#include "engine/animation/runs/ScrollingTextures.h"

#include "engine/backend/D3DRender.h"
#include "engine/models/MdlNodeTriMesh.h"
#include "engine/objects/PartTree.h"
#include "engine/objects/PartTriMesh.h"
#include "engine/scene/Scene.h"

#include <cstring>

namespace {

// Coordinates jump back by a whole number of repeats before they grow so large that they lose precision.
float BoundedStep(float step, float coordinate) {
    // A step of 0.25 at coordinate 100.5 becomes -99.75 and leads to 0.75, which shows the same
    // spot of a repeating texture as 100.75.
    constexpr float Limit = 100;
    if (step > 0 && coordinate > Limit)
        return step - Limit;
    return step < 0 && coordinate < -Limit ? step + Limit : step;
}

void Scroll(const MdlNodeTriMesh& mesh) {
    const MeshStream stream = mesh.GetStream(mesh.m_streamLayout ? TexCoordStream : PositionStream);
    if (stream.byteCount == 0)
        return;
    auto* bytes =
        static_cast<std::byte*>(D3DRender::LockPool(stream.pool, stream.offset, stream.byteCount, 0));
    if (!bytes)
        return;

    TexCoord step{};
    for (int vertex = 0; vertex < mesh.m_vertexCount; vertex++) {
        std::byte* place = bytes + vertex * stream.vertexSize + mesh.m_offsets.texCoords[0];
        TexCoord coord;
        std::memcpy(&coord, place, sizeof coord);
        // The first vertex decides for the whole mesh. If vertices jumped back one by one, a
        // triangle could span 100 repeats.
        if (vertex == 0)
            step = {BoundedStep(mesh.uvdirection.u, coord.u), BoundedStep(mesh.uvdirection.v, coord.v)};
        coord = {coord.u + step.u, coord.v + step.v};
        std::memcpy(place, &coord, sizeof coord);
    }
    D3DRender::UnlockPool(stream.pool);
}

} // namespace

void ProceduralAnimateHierarchy(Part* root, float) {
    ForEachPart(root, &Part::AsPartTriMesh, [](PartTriMesh* part) {
        MdlNodeTriMesh* mesh = part->MeshNode();
        if (!mesh->HasUVAnimInfo() || !mesh->HasComponent(VertexComponent::TexCoord0))
            return;
        if (currentscene && currentscene->m_advancedMeshes.IndexOf(mesh) >= 0)
            return;
        Scroll(*mesh);
        if (currentscene)
            currentscene->m_advancedMeshes.Add(mesh);
    });
}
